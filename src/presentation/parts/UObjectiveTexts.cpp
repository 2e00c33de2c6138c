// What a nation has won, and what it still needs.
#include "presentation/parts/UObjectiveTexts.h"

#include "factions/UFaction.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"

std::string NameOfPlace(int region) {
    const TStructure* city = GameSim->Regions->GetItem(region).Structures.FindCity();
    return city ? city->Name : RegionDefs.Get(region)->Name;
}

const TFaction* FindObjectiveHolder(int region) {
    const TFaction* player = GameSim->PlayerFaction;
    if (GameSim->Regions->IsObjectiveHeld(*player, region)) return player;
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    return owner == player && player->IsObjectiveRegion(region) ? nullptr : owner;
}

int ForecastVPGain(const TFaction& nation) {
    return GameSim->IsGameOverTurn() || nation.IsTribal() ? 0 : nation.CalcVPAccrual() + nation.GetColonialVPGain();
}

/// That it is a capital as well makes it worth no more.
int GetPointsATurn(const TFaction& nation, int objective) {
    return TRegionCmns::GetValueTier(nation.Victory.Objectives.GetValue(objective));
}

bool HasOtherVPGains(const TFaction& nation) {
    const int gain = ForecastVPGain(nation);
    return gain != 0 && gain != nation.GetHeldRegionVP() + nation.GetHeldObjectivesVP();
}

std::vector<int> ListUnsecuredTowns(const TFaction& nation) {
    std::vector<int> towns = GameSim->Regions->GetVPRegionsOnMap().Regions;
    std::erase_if(towns, [&](int region) { return !GameSim->Regions->IsUnsecured(nation, region); });
    return towns;
}

std::string DescribeVPGain(const TFaction& nation) {
    if (ForecastVPGain(nation) == 0) return "";
    const int towns = nation.GetHeldRegionVP(), goals = nation.GetHeldObjectivesVP();
    const int unsecured = GameSim->Regions->GetVPInArea(ListUnsecuredTowns(nation));
    const struct {
        std::string_view Key;
        int Points;
    } parts[] = {
        {unsecured > 0 ? "strVPOfSomeTowns" : "strVPOfTowns", towns},
        {"strVPOfGoals", goals},
        {"strVPOfColonies", nation.GetColonialVPGain()},
        {"strVPOfDiplomacy", nation.CalcVPAccrual() - towns - goals}}; // of rulers, friends and the nation's rank
    Lines texts;
    for (const auto& [key, points] : parts)
        if (points != 0 || texts.empty())
            texts.push_back(FormatLocal(GetLocalString(key), {points, points + unsecured}));
    return Join(texts, ", ");
}

/// Where all towns of the map are worth less than it asks for, they don't.
static bool CanGoalsWin(const TFaction& nation) {
    return IsWonByObjectives() && nation.Victory.ObjectivesToWin <= GameSim->Regions->GetVPRegionsOnMap().Total;
}

int GetTownsToWin(const TFaction& nation) {
    return CanGoalsWin(nation) ? nation.Victory.ObjectivesToWin : 0;
}

int GetStanding(const TFaction& nation, int asset) {
    const int merchandise = AssetMerchandise[asset];
    return &nation == GameSim->PlayerFaction ? nation.GetBalanceValue(merchandise) : nation.GetResource(merchandise);
}

std::vector<TProgress> ListProgress(const TFaction& nation) {
    std::vector<TProgress> progress;
    const bool decide = CanGoalsWin(nation);
    const auto add = [&](std::string_view key, std::string_view hint, const std::string& figures, int reached,
                         int needed) {
        progress.push_back({GetLocalString(key), figures, decide ? GetLocalString(hint) : "", reached, needed});
    };
    const auto addCount = [&](std::string_view key, std::string_view hint, int reached, int needed) {
        if (needed > 0) add(key, hint, FormatLocal(GetLocalString("strWinCount"), {reached, needed}), reached, needed);
    };
    addCount(decide ? "strWinAllGoals" : "strWinObjectives", "strWinGoalsHint", nation.GetObjectivesHeld(),
             nation.GetObjectivesCount());
    addCount(progress.empty() ? "strWinTowns" : "strWinAndTowns", "strWinTownsHint", nation.GetHeldRegionVP(),
             GetTownsToWin(nation));
    if (decide && GameSim->IsTutorial) return progress; // points win no lesson

    const TFaction* rival = FindBestRival(nation, TRanking::Victory);
    const int points = GetStanding(nation, Asset::VP), most = rival ? GetStanding(*rival, Asset::VP) : 0;
    add(decide && !progress.empty() ? "strWinOrPoints" : "strWinPoints", "strWinPointsHint",
        rival ? FormatLocal(GetLocalString("strWinRival"), {points, rival->GetShortName(), most}) : WriteFigure(points),
        points, most + 1); // who is level doesn't lead
    return progress;
}

std::string DescribeObjectivesHeld(const TFaction& nation) {
    const int held = nation.GetObjectivesHeld(), all = nation.GetObjectivesCount();
    return FormatLocal(IsWonByObjectives() ? strLedgerStratSummary : GetLocalString("strLedgerObjHeld"),
                       {held, all, all});
}

std::string DescribeTownsHeld(const TFaction& nation) {
    const int needed = GetTownsToWin(nation);
    return FormatLocal(GetLocalString(needed > 0 ? "strLedgerTownsToWin" : "strLedgerTownsSummary"),
                       {nation.GetHeldRegionVP(), needed});
}

int GetScore(const TFaction& nation, int field) {
    // One point for twenty ships would leave a small fleet with nothing.
    if (field == TRanking::MerchantFleet) return nation.CountCommerceShips();
    // The score of who has won is lifted above all others, and would tell nothing.
    return std::max(field == TRanking::Victory ? nation.GetVP() : nation.GetRanking().Scores[field], 0);
}

bool IsRanked(const TFaction& faction) {
    return !faction.IsRebelOrNeutral() && faction.GetRanking().Ranks[TRanking::Total] > 0;
}

std::vector<const TFaction*> ListRanked() {
    std::vector<const TFaction*> nations;
    for (const TFaction* faction : *GameSim->Factions)
        if (IsRanked(*faction)) nations.push_back(faction);
    return nations;
}

const TFaction* FindBestRival(const TFaction& nation, int field) {
    const TFaction* best = nullptr;
    for (const TFaction* other : *GameSim->Factions)
        if (other != &nation && IsRanked(*other) && GetScore(*other, field) > (best ? GetScore(*best, field) : 0))
            best = other;
    return best;
}

/// Of several the player, or else the one with the most victory points. None before the end.
static const TFaction* FindWinner() {
    const TFaction* winner = nullptr;
    for (const TFaction* nation : *GameSim->Factions) {
        const VictoryState state = nation->Victory.State;
        if (!HasWon(state) || nation->IsTribal() || nation->CheckVictory() != state) continue;
        if (nation == GameSim->PlayerFaction) return nation;
        if (!winner || nation->GetVP() > winner->GetVP()) winner = nation;
    }
    return winner;
}

static bool HasWonByPoints(const TFaction& winner) {
    return winner.Victory.State == VictoryState::AheadOnPoints || rulNationalMorale == VictoryMode::VictoryPoints;
}

bool IsDecidedByGoals() {
    const TFaction* winner = FindWinner();
    return winner && !HasWonByPoints(*winner);
}

std::string TellWhoWon() {
    const TFaction* winner = FindWinner();
    if (!winner) return "";
    if (!HasWonByPoints(*winner)) return FormatLocal(GetLocalString("strScoreWonByGoals"), {winner->GetShortName()});
    const TFaction* player = GameSim->PlayerFaction;
    const TFaction* other = winner == player ? FindBestRival(*player, TRanking::Victory) : player;
    return FormatLocal(GetLocalString("strScoreWonByPoints"),
                       {winner->GetShortName(), winner->GetVP(), other ? other->GetVP() : 0});
}

Lines TellGoals() {
    const TFaction& player = *GameSim->PlayerFaction;
    Lines held, missed;
    for (int index = 0; index < player.GetObjectivesCount(); ++index) {
        const int region = player.GetObjective(index);
        (GameSim->Regions->IsObjectiveHeld(player, region) ? held : missed).push_back(RegionDefs.Get(region)->Name);
    }
    Lines sentences;
    for (const auto& [key, goals] : {std::pair{"strScoreGoalsHeld", &held}, {"strScoreGoalsMissed", &missed}})
        if (!goals->empty()) sentences.push_back(FormatLocal(GetLocalString(key), {Join(*goals, ", ")}));
    return sentences;
}

std::string TellOfLostCapital() {
    const TFaction& player = *GameSim->PlayerFaction;
    const TRegion* capital = player.GetCapitalRegion();
    return HasWon(player.Victory.State) && capital && GameSim->Regions->GetOwner(capital->UID) != &player
               ? FormatLocal(GetLocalString("strScoreCapitalLost"), {NameOfPlace(capital->UID)})
               : "";
}

std::string TellWhatWeHold() {
    const TFaction& player = *GameSim->PlayerFaction;
    int regions = 0, men = 0;
    for (int region = 0; region < RegionDefs.Count(); ++region)
        regions += GameSim->Regions->GetOwner(region) == &player;
    for (const TGroup* group : player.Groups) men += group->GetMenCount();
    return regions > 1 && men > 0 ? FormatLocal(GetLocalString("strScoreHoldings"), {regions, men}) : "";
}

std::string TellDateAndTurns(std::string_view between) {
    const int now = GameSim->CurrentTurn, played = now - GameSim->StartTurn;
    return Concat(TurnDateLabel(now, WithComma::Yes), between,
                  FormatLocal(GetLocalString(played == 1 ? "strScoreAfterOneTurn" : "strScoreAfterTurns"), {played}));
}
