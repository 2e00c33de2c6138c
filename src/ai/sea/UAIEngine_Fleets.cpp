// The make-up of fleets: before any mission is chosen, ships are sorted by the water they sail, by their work and by
// their condition.
#include "ai/sea/UAINaval.h"
#include "foundation/lists/UListQueries.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

constexpr std::string_view Tag = "_MFC_";
constexpr TGoalSet Amphibious{Goal::PrepareAmphibious, Goal::AmphibiousOperation};
constexpr int MostEscorts = 2;

/// In command points.
int FullFleetSize() {
    return std::max(ldrCommandMaximaRank3 / 2, 12);
}

bool IsLightEscort(const TUnit& unit) {
    return unit.IsOnlyFamilySetC();
}

/// The fleets there that can move and pass the test, the last first.
template <class Test>
TListGroups FleetsIn(const TRegion& region, Test qualifies) {
    TListGroups fleets = LastToFirst(region.Groups);
    std::erase_if(fleets, [&](TGroup* group) { return !group->IsNaval() || !IsMobile(*group) || !qualifies(*group); });
    return fleets;
}

bool HoldsTheSea(const TRegion& region, double leastRatio) {
    const TArea* theater = FindAITheaterOfRegion(region.GetFaction(), region.UID);
    return theater && theater->AI.NavalCoreRatio >= leastRatio;
}

struct TLeaderRule {
    int MustStay;    ///< units with a leader that the old fleet keeps
    int HighestRank; ///< the lowest rank at hand is taken
};

void GiveLeader(TDetachment& detachment, TLeaderRule rule) {
    if (detachment.Fleet->GetCommander() || detachment.Source.CountLeaderUnits() <= rule.MustStay) return;
    for (int rank = 1; rank <= rule.HighestRank; ++rank)
        if (TUnit* leader =
                detachment.Source.PickLeaderUnit(rank, {.ExcludeStackHQUnits = true, .Kind = ForceKind::Naval}))
            return detachment.Take(*leader);
}

void Commission(TDetachment& detachment, TLeaderRule rule, std::string_view what) {
    TGroup* fleet = detachment.Fleet;
    if (!fleet) return;
    GiveLeader(detachment, rule);
    fleet->UpdateName();
    AI::LogAI({Tag, what, fleet->UID, fleet->GetName(), fleet->Count(), "units", "in region", fleet->StartSubSpace,
               fleet->GetStartRegionName(), "from", detachment.Source.UID, detachment.Source.GetName()});
}

// --- Merging, and sorting by water

void LandTroops(const TRegion& harbor) {
    for (TGroup* group : LastToFirst(harbor.Groups))
        if (const TGroup* troops = IsMobile(*group) ? group->SplitLandFromNav(AILog) : nullptr)
            AI::LogAI({Tag, "Disembarking", troops->UID, troops->GetName(), "in region", harbor.UID, harbor.Name});
}

bool WantsCompany(const TGroup& fleet) {
    const int size = TroopSizeOf(fleet) - fleet.CountLeaderOnlyUnits();
    return fleet.GetConditionPercent(ConditionBy::Minimum) > DamagedCondition &&
           (size < FullFleetSize() || !fleet.IsOpenSeaFleet());
}

/// A merged fleet loses its agendas.
bool WouldLoseItsErrand(const TGroup& fleet, const TGroup& into) {
    if (HasGoal(into, Amphibious)) return false;
    return HasGoal(fleet, Amphibious) || (HasGoal(fleet, {Goal::NavalCalling}) && !HasGoal(into, {Goal::NavalCalling}));
}

void MergeTowardFirst(const TListGroups& fleets) {
    for (int index = CountOf(fleets) - 1; index > 0; --index) {
        TGroup &fleet = *fleets[index], &into = *fleets[index - 1];
        if (WouldLoseItsErrand(fleet, into)) continue;
        AI::LogAI({Tag, "Merging", fleet.UID, fleet.GetName(), "into", into.UID, into.GetName()});
        into.AddGroup(fleet, FreeEmpty::Yes);
    }
}

bool JoinsRiverFleet(const TUnit& unit, const TDetachment& riverine, const TWaterNeighbours& waters) {
    const TSubUnit* leader = unit.GetLeader();
    if (leader && leader->CanCommandKind(ForceKind::Naval) && riverine.Fleet && !riverine.Fleet->GetCommander() &&
        riverine.Source.CountLeaderUnits() > 1)
        return true;
    switch (unit.GetMoveType()) {
    case MoveType::Shallow: return true;
    case MoveType::AllWater: return waters.Ocean + waters.Coastal < waters.River;
    case MoveType::CoastalWater: return waters.River > 0;
    default: return false;
    }
}

void SplitByWater(TGroup& fleet, const TRegion& region) {
    if (fleet.IsOpenSeaFleet()) return AI::LogAI({Tag, "Fleet is homogeneous:", fleet.UID, fleet.GetName()});

    const TWaterNeighbours waters = RegionDefs.CountAdjWaterByKind(region.UID);
    TDetachment riverine(fleet);
    for (TUnit* unit : LastToFirst(fleet.Units))
        if (JoinsRiverFleet(*unit, riverine, waters)) riverine.Take(*unit);

    if (fleet.IsEmpty()) {
        AI::LogAI({Tag, "Erroneous logic when rebuilding fleets, in region", region.UID, region.Name}, Error);
        region.GetFaction().KillGroup(fleet, KillWhen::Always);
    } else if (TGroup* boats = riverine.Fleet) {
        boats->UpdateName();
        AI::LogAI({Tag, "New Fleet managed", "Ocean-going:", fleet.UID, fleet.GetName(), fleet.Count(),
                   "Riverine:", boats->UID, boats->GetName(), boats->Count()});
    }
}

void RebuildFleets(const TRegion& region) {
    if (region.HasFleetInHarbor())
        LandTroops(region);
    else if (!region.IsBlockadeZone() && !region.IsCommerceZone())
        return;
    const TListGroups fleets = FleetsIn(region, WantsCompany);
    if (fleets.empty()) return;
    MergeTowardFirst(fleets);
    SplitByWater(*fleets.front(), region);
}

/// A landing that did not come off last turn is weighed afresh.
void TakeTroopsBackAboard(const TRegion& region) {
    if (RegionDefs.IsLandRegion(region.UID)) return;
    for (TGroup* group : LastToFirst(region.Groups))
        if (!group->Killed && group->IsLand() && IsMobile(*group) && group->IsToBeUnloaded())
            group->CancelMove(Unlink::Yes);
}

// --- Sorting by work and condition. The old fleet always keeps a unit.

bool MixesWarshipsAndFreighters(const TGroup& fleet) {
    return fleet.CountLineUnits() > 0 && !fleet.HasLandAndNavalUnits() && !HasGoal(fleet, Amphibious) &&
           (fleet.GetTransportCapacity() > 0 || fleet.CountElementsWithAttribute(CommerceShipTag) > 0);
}

void SplitOffFreighters(TGroup& fleet) {
    TDetachment freighters(fleet);
    int escorts = 0;
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (fleet.Count() == 1 || escorts > MostEscorts) break;
        if (IsLightEscort(*unit) && escorts > fleet.Count() / 2) continue;
        if (unit->GetTransportCapacity() < 1 && !unit->HasElementWithAttribute(CommerceShipTag)) continue;
        freighters.Take(*unit);
        escorts += IsLightEscort(*unit);
    }
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (!IsLightEscort(*unit) || escorts >= std::min(MostEscorts, fleet.Count() / 2)) continue;
        freighters.Take(*unit);
        ++escorts;
    }
    Commission(freighters, {.MustStay = 2, .HighestRank = 2}, "Transport Fleet created (Segment I):");
}

void SeparateFreighters(const TRegion& region) {
    if (aiCMN_NavComboTransports != 0 || !HoldsTheSea(region, 1)) return;
    for (TGroup* fleet : LastToFirst(FleetsIn(region, MixesWarshipsAndFreighters))) SplitOffFreighters(*fleet);
}

void SplitOffDamaged(TGroup& fleet) {
    TDetachment damaged(fleet);
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (fleet.Count() == 1) break;
        const bool carriesTroops = fleet.HasLandAndNavalUnits() && unit->GetTransportCapacity() >= 1;
        if (unit->GetKind() == ForceKind::Naval && !carriesTroops &&
            unit->GetStrengthPercent(ConditionBy::Minimum) <= DamagedCondition)
            damaged.Take(*unit);
    }
    Commission(damaged, {.MustStay = 2, .HighestRank = 2}, "Damaged Fleet created:");
}

void SeparateDamaged(const TRegion& region) {
    constexpr double SafeForCripples = 2;
    if (!HoldsTheSea(region, region.FindHarbor() ? 0 : SafeForCripples)) return;
    for (TGroup* fleet : LastToFirst(FleetsIn(region, [](const TGroup&) { return true; }))) SplitOffDamaged(*fleet);
}

void SplitOffSpareTransports(TGroup& fleet, int waitingWeight) {
    TDetachment spare(fleet);
    int escorts = 0;
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (fleet.Count() == 1 || fleet.GetFreeTransportCapacity() < waitingWeight) break;
        if (unit->GetTransportCapacity() <= 0) continue;
        spare.Take(*unit);
        escorts += IsLightEscort(*unit);
    }
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (!spare.Fleet || !IsLightEscort(*unit) || escorts >= MostEscorts || fleet.CountLineUnits() <= 1) continue;
        spare.Take(*unit);
        ++escorts;
    }
    Commission(spare, {.MustStay = 1, .HighestRank = 2}, "Transport Fleet created (Segment II):");
}

void SeparateSpareTransports(const TRegion& region) {
    if (aiCMN_NavComboTransports != 0 || !region.FindHarbor() || !region.HasFleetInHarbor() || !HoldsTheSea(region, 1))
        return;
    const int waitingWeight = region.SumWeightOfKind(ForceKind::Land);
    const auto hasRoomToSpare = [&](const TGroup& fleet) {
        return fleet.GetFreeTransportCapacity() >= waitingWeight && !HasGoal(fleet, Amphibious);
    };
    for (TGroup* fleet : LastToFirst(FleetsIn(region, hasRoomToSpare))) SplitOffSpareTransports(*fleet, waitingWeight);
}

// --- Battle fleets that are larger than the enemy calls for

int StrongestEnemyFleetAround(const TRegion& region) {
    const TFaction& faction = region.GetFaction();
    return MaxOver(AI::GetTheatersAround(faction, region), [&](const TArea& theater) {
        return MaxOver(GameSim->Regions->GetMostPowEnemyGroupSeen(1, theater, faction, ForceKind::Naval, OnlySeen::Yes),
                       &TGroup::GetStrength);
    });
}

bool IsLargeBattleFleet(const TGroup& fleet) {
    return !fleet.HasLandAndNavalUnits() && !HasGoal(fleet, Amphibious) &&
           fleet.CountLineUnits(CountUnitsBy::Size) >=
               std::max(FullFleetSize(), fleet.CountSupportUnits(CountUnitsBy::Size));
}

void SplitBattleFleet(TGroup& fleet, int enemyStrength) {
    TDetachment squadron(fleet);
    int escorts = 0;
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        if (fleet.Count() == 1 || (squadron.Fleet && fleet.Count() < squadron.Fleet->Count())) break;
        if (fleet.GetCommandSurplus() >= 0 && enemyStrength > fleet.GetStrength()) break;
        if (squadron.Fleet && IsLightEscort(*unit) && escorts > fleet.Count() / 3) continue;
        squadron.Take(*unit);
        escorts += IsLightEscort(*unit);
    }
    Commission(squadron, {.MustStay = 1, .HighestRank = 3}, "Combat Fleet created:");
}

void SplitBattleFleets(AI& engine, const TRegion& region) {
    const TFaction& faction = region.GetFaction();
    if (!RegionDefs.IsLandRegion(region.UID) && !region.HasFleetInHarbor()) return;
    if (!FindAITheaterOfRegion(faction, region.UID) || !engine.HasNavalSuperiority(faction, region)) return;
    for (TGroup* fleet : LastToFirst(FleetsIn(region, IsLargeBattleFleet)))
        SplitBattleFleet(*fleet, StrongestEnemyFleetAround(region));
}

} // namespace

bool TAIEngine::ManageFleetsComposition(TFaction& faction) {
    constexpr TAIStep Step{"ManageFleetsComposition", "Evaluating ManageFleetsComposition (_MFC_)",
                           "Ended ManageFleetsComposition"};
    return RunStep(Step, Pass, nullptr, [&] {
        std::vector<TRegion*> regions = faction.Regions->Snapshot();
        std::erase_if(regions, [](const TRegion* region) { return !region->HasFleet(); });
        for (auto phase :
             {RebuildFleets, TakeTroopsBackAboard, SeparateFreighters, SeparateDamaged, SeparateSpareTransports})
            for (const TRegion* region : regions) phase(*region);
        for (const TRegion* region : regions) SplitBattleFleets(*this, *region);
    });
}

bool TAIEngine::HasNavalSuperiority(const TFaction& faction, const TRegion& region, int percent) {
    if (const auto known = Pass.NavalSuperiority.find(region.UID); known != Pass.NavalSuperiority.end())
        return known->second;
    int own = 0, opposing = RegionDefs.IsLandRegion(region.UID) ? 0 : region.AI.AIOppPower;
    for (const TArea* theater : GetTheatersAround(faction, region)) {
        own += PercentOf(theater->AI.OwnNavalPower, faction.AI.Guide->GetRegionFactor(theater->UID));
        opposing += theater->AI.OppNavalPower;
    }
    return Pass.NavalSuperiority[region.UID] = own * 100.0 >= double(percent) * std::max(1, opposing);
}

std::vector<TArea*> TAIEngine::GetTheatersAround(const TFaction& faction, const TRegion& region) {
    std::vector<int> regionUIDs = RegionDefs.GetAdjWaterRegionsList(region.UID);
    regionUIDs.push_back(region.UID);
    std::vector<TArea*> theaters;
    for (int regionUID : regionUIDs) {
        TArea* theater = FindAITheaterOfRegion(faction, regionUID);
        if (theater && !theater->IsKindZero() && !Contains(theaters, theater)) theaters.push_back(theater);
    }
    return theaters;
}
