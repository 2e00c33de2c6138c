// The seven national scores, and the factions' places by each of them.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/politics/UResearch.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"

#include <numeric>

namespace {

int ColonialScore(const TFaction& faction) {
    constexpr int worthByStatus[] = {1, 3, 9, 6, 12};
    const std::array<int, 5> areas = GameSim->Colonies->CountAreasByStatus(faction);
    return std::inner_product(areas.begin(), areas.end(), worthByStatus, 0);
}

int VictoryScore(const TFaction& faction) {
    const int score = Round(faction.GetVP() / 15.0);
    switch (faction.CheckVictory()) {
    case VictoryState::Victory: return score + 1000;
    case VictoryState::Collapse: return score / 4;
    default: return score;
    }
}

void CalcScores(const TFaction& faction) {
    auto& scores = faction.Victory.Ranking.Scores;
    scores[TRanking::Military] = Round((faction.Power.Ground + faction.Power.Air + faction.Power.Naval) / 50.0);
    scores[TRanking::Industry] = faction.GetEcoBase();
    scores[TRanking::MerchantFleet] = Round(faction.CountCommerceShips() / 20.0);
    scores[TRanking::Research] = 2 * faction.Research->Count();
    scores[TRanking::Colonies] = ColonialScore(faction);
    scores[TRanking::Society] = 2 * (faction.GetAvgContentmentPerc(PopRegions::NationalOnly) +
                                     faction.GetAvgEducationPerc(PopRegions::NationalOnly) / 2);
    scores[TRanking::Victory] = VictoryScore(faction);
    scores[TRanking::Total] = std::accumulate(scores.begin() + TRanking::Military, scores.end(), 0);
}

void RankAll(TFactions& factions) {
    factions.RestorePowerTotals();
    for (const TFaction* faction : factions) CalcScores(*faction);

    for (int field = 0; field < TRanking::FieldCount; ++field) {
        TDoubleList order;
        for (const TFaction* faction : factions) order.Add(order.Count(), faction->Victory.Ranking.Scores[field]);
        order.Sort(Descending::Yes, ByValue::Yes);
        for (int place = 0; place < order.Count(); ++place)
            factions.Get(order.KeyAt(place))->Victory.Ranking.Ranks[field] = place + 1;
    }
}

} // namespace

const TRanking& TFaction::GetRanking() const {
    if (Victory.Ranking.Ranks[TRanking::Total] == 0) RankAll(*OwnerTable);
    return Victory.Ranking;
}
