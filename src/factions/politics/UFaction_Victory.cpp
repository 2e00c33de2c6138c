// A faction's objectives and capitals, what they earn, and whether it has won.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/politics/UVictory.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// What a promise of support brings the nation that has made it goes by the size of the other's capital.
int GetGainBySupporting(const TFaction* supported, const TFaction& faction) {
    constexpr int leastRelationship = 25;
    if (!supported || supported == &faction) return 0;
    if (supported->GetRelationship(faction) < leastRelationship || !supported->OwnsAnyRegion()) return 0;

    const TRegion* capital = supported->Territory.CapitalRegion;
    const TStructure* city = capital ? capital->FindCity() : nullptr;
    return city ? city->Level / 2 : 0;
}

int AccrualBonusOf(int aiLevel) {
    switch (aiLevel) {
    case PlayedBy::NormalAI: return 20;
    case PlayedBy::HardAI: return 30;
    case PlayedBy::VeryHardAI: return 45;
    default: return 0;
    }
}

VictoryState CheckConditions(const TFaction& faction) {
    const TFaction::TVictory& goals = faction.Victory;
    bool won = false;
    if (IsWonByObjectives()) {
        won = HoldsEnoughToWin(faction);
    } else if (rulNationalMorale == VictoryMode::Morale) {
        won = faction.GetMorale() >= goals.MoraleWinLevel;
        if (!won && faction.GetMorale() <= goals.MoraleLoseLevel) return VictoryState::Collapse;
    } else if (rulNationalMorale == VictoryMode::VictoryPoints) {
        won = faction.GetVP() >= faction.GetRequiredVP();
    }
    return won ? VictoryState::Victory : VictoryState::Undecided;
}

} // namespace

// --- Objectives

int TFaction::GetHeldObjectivesVP() const {
    const TRegionCmns& regions = *GameSim->Regions;
    int points = 0;
    for (const auto& [region, value] : Victory.Objectives)
        if (regions.Fetch(region) && regions.IsObjectiveHeld(*this, region)) points += TRegionCmns::GetValueTier(value);
    return points;
}

void TFaction::RecountHeldObjectives() const {
    const TRegionCmns& regions = *GameSim->Regions;
    Caches.HeldRegionVP = Caches.ObjectivesHeld = 0;
    for (int region = 0; region < regions.Count(); ++region) {
        Caches.HeldRegionVP += regions.GetOwnedVP(*this, region);
        Caches.ObjectivesHeld += regions.IsObjectiveHeld(*this, region);
    }
}

int TFaction::GetHeldRegionVP() const {
    if (Caches.HeldRegionVP == NotComputed) RecountHeldObjectives();
    return Caches.HeldRegionVP;
}

int TFaction::GetObjectivesHeld() const {
    if (Caches.ObjectivesHeld == NotComputed) RecountHeldObjectives();
    return Caches.ObjectivesHeld;
}

bool TFaction::IsObjectiveRegion(int regionUID) const {
    return Victory.Objectives.HasKey(regionUID);
}

int TFaction::GetObjectiveValue(int regionUID) const {
    const int value = Victory.Objectives.GetValue(regionUID), priority = Victory.KeyRegions.GetValue(regionUID);
    return priority == 0 ? value : value * priority;
}

int TFaction::GetObjectivesCount() const {
    return Victory.Objectives.Count();
}

int TFaction::GetObjective(int index) const {
    return IsIndexOf(index, Victory.Objectives.Pairs) ? Victory.Objectives.KeyAt(index) : NoUID;
}

int TFaction::GetObjectiveVPByIndex(int index) const {
    return IsIndexOf(index, Victory.Objectives.Pairs) ? Victory.Objectives.ValueAt(index) : -1;
}

void TFaction::SetObjective(int regionUID, int value) {
    Victory.Objectives.SetValue(regionUID, value, Accumulate::No, DropBelowOne::Yes);
}

int TFaction::GetObjectiveVPHeldBy(const TFaction& other, AsTiers asTiers) const {
    int sum = 0;
    for (const auto& [regionUID, value] : Victory.Objectives)
        if (const TRegionCmn* region = GameSim->Regions->Fetch(regionUID); region && region->Owner == &other)
            sum += asTiers == AsTiers::Yes ? TRegionCmns::GetValueTier(value) : value;
    return sum;
}

TRegion* TFaction::FindBestObjectiveCity(std::span<TRegion* const> excluded, SkipCapitals skipCapitals) const {
    constexpr int leastLoyalty = 50;
    TRegion* best = nullptr;
    int bestScore = 0;
    for (const auto& [regionUID, value] : Victory.Objectives) {
        TRegion* view = Regions->Fetch(regionUID);
        const TStructure* city = view ? view->FindCity() : nullptr;
        if (!city || view->GetLoyalty() < leastLoyalty || Contains(excluded, view)) continue;
        if (skipCapitals == SkipCapitals::Yes && IsCapital(regionUID)) continue;

        if (const int score = value + city->Level / 2; !best || score > bestScore) {
            best = view;
            bestScore = score;
        }
    }
    return best;
}

std::vector<TRegion*> TFaction::FillBestObjectiveCities(int count) const {
    std::vector<TRegion*> best;
    while (CountOf(best) < count) {
        TRegion* next = FindBestObjectiveCity(best, SkipCapitals::Yes);
        if (!next) break;
        best.push_back(next);
    }
    return best;
}

// --- Victory

bool IsWonByObjectives() {
    return rulNationalMorale <= VictoryMode::Objectives;
}

bool HoldsEnoughToWin(const TFaction& nation) {
    return IsWonByObjectives() && nation.GetObjectivesHeld() >= nation.GetObjectivesCount() &&
           nation.GetHeldRegionVP() >= nation.Victory.ObjectivesToWin;
}

VictoryState TFaction::CheckVictory() const {
    if (Seat.Eliminated == 1) return VictoryState::Undecided;
    if (rulNationalMorale == VictoryMode::VictoryPoints && GetKind() != FactionKind::Major)
        return VictoryState::Undecided;

    const bool lastTurn = GameSim->CurrentTurn >= GameSim->LastTurn;
    const VictoryState state =
        lastTurn || Victory.VictoryEveryTurn == 1 ? CheckConditions(*this) : VictoryState::Undecided;
    if (state != VictoryState::Undecided || !lastTurn) return state;

    for (const TFaction* other : *OwnerTable)
        if (other != this && !other->IsTribal() && other->GetVP() >= GetVP()) return VictoryState::BehindOnPoints;
    return VictoryState::AheadOnPoints;
}

int TFaction::GetVPRank(RankAmong among) const {
    int rank = 1;
    for (const TFaction* other : *OwnerTable)
        rank += other->GetVP() > GetVP() && (among == RankAmong::All || other->GetKind() == FactionKind::Major);
    return rank;
}

int TFaction::GetRequiredVP() const {
    constexpr int leastPercent = 101, withoutRival = 10000;
    const bool leads = GetKind() == FactionKind::Major && Victory.VPRank == 1 && GameSim->SecondFaction;
    const TFaction* rival = leads ? GameSim->SecondFaction : GameSim->LeadingFaction;
    if (!rival) return withoutRival;

    const double percent = std::max(leastPercent, Victory.ObjectivesToWin);
    return std::max(Round(percent * rival->GetVP() / 100), 1);
}

// --- What a turn earns

int TFaction::CalcVPAccrual() const {
    int base = GetHeldRegionVP() + GetHeldObjectivesVP();
    if (rulDiplomacyMode >= DiplomacyMode::ByTreaties) {
        int gain = 0;
        for (const TDiploObject* treaty : GetTreatyAttribWithAny("*DipSupport*"))
            gain += std::min(GetGainBySupporting(treaty->GetToFaction(), *this), base / 4);
        base += std::min(base, gain);
    }

    const int percent = 100 + FM_GetFacModValue(Modifier::VPAccrual) +
                        (GetRulerDiplomacy() - rulerNoChangeValue) * rulerChangeVPAccrualGain + AccrualBonusOf(AILevel);
    return Round(static_cast<double>(base) * percent / 100 * vicVPGainFromObjCoeff / 100);
}

int TFaction::CalcEngagementPointsGain() const {
    return PercentOf(GetHeldRegionVP(), eptEngagementPtsStrat) + GetHeldObjectivesVP() * eptEngagementPtsObj;
}

int TFaction::ScaleByVP(int value) const {
    constexpr int share = 50;
    return std::max(value, Round(static_cast<double>(value) * GetVP() / 100 * share / 100));
}

int TFaction::GetMoraleEfficiency() const {
    constexpr int lowest = 50, highest = 125, perTenPoints = 5;
    return std::min(lowest + perTenPoints * Round(GetMorale() / 10.0), highest);
}

// --- Capitals

void TFaction::SetCapital(int regionUID, int priority) {
    if (GetMaxCapitalNb() == 0) return;
    if (GetMaxCapitalNb() == 1 && priority > 0) Victory.KeyRegions.Clear();
    Victory.KeyRegions.SetValue(regionUID, priority, Accumulate::No, DropBelowOne::Yes);
}

TFaction::TCapital TFaction::FindCapitalRegion(NeedCity needCity, NotContested notContested) const {
    TCapital best;
    for (const auto& [regionUID, priority] : Victory.KeyRegions) {
        TRegion* view = Regions->Fetch(regionUID);
        if (!view || (best.Region && priority <= best.Priority)) continue;
        if (needCity == NeedCity::Yes && !view->FindCity()) continue;
        if (notContested == NotContested::Yes && view->IsContested()) continue;
        best = {view, priority};
    }
    return best;
}

TRegion* TFaction::GetCapitalRegion(NeedCity needCity, NotContested notContested) const {
    return FindCapitalRegion(needCity, notContested).Region;
}

TStructure* TFaction::GetCapitalCity(NeedCity needCity, NotContested notContested) const {
    const TRegion* capital = GetCapitalRegion(needCity, notContested);
    return capital ? capital->FindCity() : nullptr;
}

bool TFaction::IsCapital(int regionUID) const {
    return Victory.KeyRegions.HasKey(regionUID);
}

bool TFaction::HasCapitalIn(const TIntList& regionUIDs) const {
    return std::any_of(regionUIDs.begin(), regionUIDs.end(), [&](int region) { return IsCapital(region); });
}

void TFaction::RecalcTheaterAreas() {
    Territory.TheaterAreas = GameSim->Regions->GetAreasWithOwnedVPCities(UID);
}
