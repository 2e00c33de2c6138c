// The days that an element needs to enter a region, and the speed at which it moves.
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

namespace {

constexpr int ForcedMarchBonus = 25;

bool TravelsByRiver(const TSubUnit& element) {
    const TGroup* group = element.GetGroup();
    return group && (element.Probe.PFRiverTransport || group->HasSpecOrder(SpecialOrder::RiverTransport));
}

/// Whether it rides a railway from one region into the other.
bool TravelsByRail(const TSubUnit& element, int origin, int region) {
    const TGroup* group = element.GetGroup();
    if (!group || origin == NoUID) return false;
    const bool mayRide = element.Probe.PFSeaCrossing || element.GetMoveType() == MoveType::RailBound ||
                         group->HasSpecOrder(SpecialOrder::RailMove);
    const TFaction* faction = mayRide ? group->GetFaction() : nullptr;
    return faction && faction->AreRegionsConnected(origin, region, UsableRail::Yes);
}

bool IsNavigable(int region) {
    return RegionDefs.IsNavigableWater(region, WeatherOfRegion(region));
}

/// A leader without troops gets through anything that can be crossed at all.
int LoneLeaderDays(int days, const TRegionCmn& region) {
    const bool inWilderness = region.GetDevelopmentTier() <= 0 && days > terLeaderCostWild;
    return inWilderness ? terLeaderCostWild : std::min(days, terLeaderCostOther);
}

int TrainDays(int days, const TFaction& faction, int origin, int region) {
    constexpr int DestroyedRailFactor = 10;
    if (!faction.AreRegionsConnected(origin, region, UsableRail::No)) return Impassable;
    auto isDestroyed = [](int uid) { return GameSim->Regions->GetItem(uid).HasBrokenRailway(); };
    return std::min(Impassable, isDestroyed(origin) || isDestroyed(region) ? days * DestroyedRailFactor : days);
}

/// A road brings the cost of any terrain toward that of clear terrain.
int DaysOnRoads(const TSubUnit& element, int days, int terrain, int origin, const TRegionCmn& region) {
    struct TRoad {
        int PercentOfReal, PercentOfClear;
    } road{terPercCostRealRoad, terPercCostClearRoad};
    if (region.TransportLvl == Transport::Track)
        road = {terPercCostRealTrack, terPercCostClearTrack};
    else if (region.TransportLvl == Transport::MajorRoad && origin != NoUID &&
             TFaction::IsDirectionalLinkOpen(origin, region.UID))
        road = {terPercCostRealMajorRoad, terPercCostClearMajorRoad};

    const double clear = element.GetTerrainDayCost(Terrain::Clear, WeatherOfRegion(region.UID));
    double cost = std::min<double>(days, road.PercentOfClear * clear / 100);
    if (terNewRoadCalc == 1) {
        double real = static_cast<double>(days) * road.PercentOfReal / 100;
        if (terrain != Terrain::Clear) real = std::max(real, clear);
        cost = ((100 - terPercCostPercUseClear) * real + terPercCostPercUseClear * cost) / 100;
    }
    return std::max(1, Round(cost));
}

int WithDevelopment(int days, const TRegionCmn& region) {
    if (GameSim->IsTutorial) return days;
    if (rulColonialMode >= RuleMode::Advanced && GameSim->Regions->IsColonialRegion(region.UID))
        return PercentOf(days, 200 - region.Development);
    return rulRgnDevMoveSpeed ? Round(days * 100.0 / std::max(1, region.GetDevMoveSpeed())) : days;
}

/// What landing, sailing with the group's ships and boarding make of the element's own cost.
int WithShipping(const TSubUnit& element, int days, int terrain, int region, PathStep step) {
    const TGroup& group = *element.GetGroup();
    const bool linked = step == PathStep::Yes && group.LinkedGroupUID != NoUID;
    if (linked && group.IsToBeUnloaded() && RegionDefs.RegionAreLinked(group.StartSubSpace, region) &&
        RegionDefs.IsLandRegion(region) && Need(TerrainDefs.Get(terrain), "terrain").IsLand())
        days = TGroup::GetUnloadingDays();

    if (days == Impassable && element.GetWeight() != NotTransportable) {
        days = group.GetShipDayCost(terrain, WeatherOfRegion(region));
        if (days == Impassable && linked && region == group.EndSubSpace && group.IsBeingLoaded())
            days = TGroup::GetLoadingDays();
    }
    return Clamp(days, 1, Impassable);
}

int BaseMoveRatio(const TSubUnit& element, const TFaction* faction) {
    const int ratio = element.GetMoveRatio();
    if (ratio == 0) return 0;
    switch (faction ? faction->AILevel : PlayedBy::Human) {
    case PlayedBy::EasyAI: return std::max(0, ratio - 15);
    case PlayedBy::HardAI: return std::max(0, ratio + 10);
    case PlayedBy::VeryHardAI: return std::max(0, ratio + 20);
    default: return std::max(0, ratio);
    }
}

int AbilityMoveBonus(const TSubUnit& element, int terrain) {
    const TGroup& group = *element.GetGroup();
    return element.GetMoveAbiBonus(terrain) + element.GetUnit()->GetMoveAbilityBonus(terrain) +
           group.GetUnitsTerrainMoveBonus(terrain) + group.GetLeaderTerrainMoveBonus(terrain);
}

int WithCommand(int ratio, const TGroup& group, const TFaction& faction) {
    return PercentOf(ratio, 100 - (group.IsActivated() ? group.GetStackCmdPenaltyDefault() : faction.GetAILimit()));
}

/// In percent: an element that began the turn without cohesion moves at half speed.
int FreshnessOf(const TSubUnit& element) {
    constexpr int CohesionWeight = 50;
    return 100 - CohesionWeight * (100 - element.GetCohesionPercent(CohesionAt::TurnStart)) / 100;
}

int WithFuelShortage(int ratio, const TModel& model, const TFaction& faction) {
    const bool needsFuel = model.Kind == ForceKind::Naval && model.PowerStore <= 0 && model.PowerUsage > 1;
    if (!needsFuel || rulEconomyMode < RuleMode::Advanced || rulPowerUsage <= 0) return ratio;
    return PercentOf(ratio, faction.IsComputerPlayer() ? milUnsuppliedNavalMovementPercAI
                                                       : milUnsuppliedNavalMovementPercHuman);
}

/// `from` is the region where it stands, or where a later leg of its way begins.
int MoveRatioInto(const TSubUnit& element, int regionUID, int from) {
    const TGroup* group = element.GetGroup();
    const TFaction* faction = group ? group->GetFaction() : nullptr;
    int ratio = BaseMoveRatio(element, faction);
    if (!faction || element.GetMoveRatio() == 0 || element.Probe.PFNoLimits) return ratio;

    const int terrain = TerrainOfRegion(regionUID);
    if (group->IsNaval() && element.GetWeight() != NotTransportable &&
        element.GetTerrainDayCost(terrain, WeatherOfRegion(regionUID)) == Impassable)
        return group->GetMoveRatioByTransportation();
    if (group->IsLand() && TravelsByRiver(element) && IsNavigable(regionUID)) return 100;
    if (element.GetUnit()->HasMarkedElement()) return 0;

    const bool human = !faction->IsComputerPlayer();
    if (element.IsOutsideHomeArea(from)) ratio = PercentOf(ratio, areaOutsideHomeMR);
    if (human) ratio += AbilityMoveBonus(element, terrain);
    if (GameSim->IsTutorial || group->HasSpecOrder(SpecialOrder::ForcedMarch)) ratio += ForcedMarchBonus;
    if (human) {
        ratio = WithCommand(ratio, *group, *faction);
        ratio = MulDiv(ratio, FreshnessOf(element), 100);
        if (rulTraffic > 0 && element.Turn.TrafficPenalty > 0)
            ratio = std::max(ratio / 3, ratio - element.Turn.TrafficPenalty);
    }
    ratio = element.WithPercentModifier(ratio, Modifier::MoveRatio);
    return std::max(0, WithFuelShortage(ratio, element.GetModel(), *faction));
}

} // namespace

int TSubUnit::GetMoveType() const {
    return GetModel().MoveType;
}

int TSubUnit::GetMoveRatio() const {
    return GetModel().MoveRatio;
}

int TSubUnit::GetTerrainDayCost(int terrain, int weather) const {
    const TTerrainDef* def = TerrainDefs.Get(terrain);
    if (!def) return Impassable;
    const int moveType = GetMoveType();
    int days = def->GetDayCost(weather, moveType);
    if (days == Impassable && TravelsByRiver(*this)) days = def->GetDayCost(weather, MoveType::Shallow);

    // Troops that set out from a town are never shut in by the weather alone.
    if (const TGroup* group = GetGroup(); days == Impassable && group && def->IsLand() &&
                                          GetKind() == ForceKind::Land && RegionDefs.IsRegion(group->StartSubSpace) &&
                                          GameSim->Regions->HasSpecialStructure(group->StartSubSpace))
        for (int milder = WeatherKind::Harsh; milder >= WeatherKind::Fair && days == Impassable; --milder)
            days = def->GetDayCost(milder, moveType);

    if (days != Impassable && !Probe.PFNoLimits && IsLeaderOnly()) days = std::min(days, terLeaderCostOther);
    return days;
}

int TSubUnit::GetDayCost(int regionUID, int terrain, int originUID, PathStep step) const {
    return Guarded({"TSubUnit.GetDayCost", Critical}, Impassable, [&] {
        int days = GetTerrainDayCost(terrain, WeatherOfRegion(regionUID));
        const TGroup* group = GetGroup();
        const TFaction* faction = group ? group->GetFaction() : nullptr;
        if (!faction) return days;

        const TRegionCmn& region = GameSim->Regions->GetItem(regionUID);
        if (days != Impassable && pUnit->Supplied == 0 && !faction->IsComputerPlayer())
            days = ApplyPercent(days, GetSupMovePen());
        if (days != Impassable && IsLeaderOnly()) days = LoneLeaderDays(days, region);

        if (group->IsLand() && originUID != NoUID) {
            if (TravelsByRiver(*this) && !IsNavigable(regionUID) && IsNavigable(originUID))
                return TGroup::GetUnloadingDays();
            if (GetMoveType() == MoveType::RailBound) return TrainDays(days, *faction, originUID, regionUID);
        }

        if (days != Impassable) {
            if (region.TransportLvl > Transport::None && GetKind() == ForceKind::Land &&
                !TerrainDefs.Get(terrain)->IsCrossing)
                days = DaysOnRoads(*this, days, terrain, originUID, region);
            days = WithDevelopment(days, region);
        }
        return Probe.PFNoLimits ? days : WithShipping(*this, days, terrain, regionUID, step);
    });
}

int TSubUnit::GetFinalMoveRatio(int regionUID) const {
    return MoveRatioInto(*this, regionUID, GetRegionUID());
}

int TSubUnit::GetFinalMoveRatio_ForCrossing(int terrain, int originUID) const {
    const TGroup* group = GetGroup();
    const TFaction* faction = group ? group->GetFaction() : nullptr;
    int ratio = BaseMoveRatio(*this, faction);
    if (!faction || GetMoveRatio() == 0 || Probe.PFNoLimits) return ratio;

    const int marchBonus = group->HasSpecOrder(SpecialOrder::ForcedMarch) ? ForcedMarchBonus : 0;
    if (faction->IsComputerPlayer()) return ratio + marchBonus;
    if (IsOutsideHomeArea(originUID)) ratio = PercentOf(ratio, areaOutsideHomeMR);
    ratio = WithCommand(ratio + AbilityMoveBonus(*this, terrain) + marchBonus, *group, *faction);
    return PercentOf(ratio, FreshnessOf(*this));
}

int TSubUnit::GetMoveCost(int originUID, int regionUID) const {
    return Guarded({"TSubUnit.GetMoveCost", Critical}, Impassable, [&] {
        const int ratio = MoveRatioInto(*this, regionUID, originUID == NoUID ? GetRegionUID() : originUID);
        if (ratio == 0) return Impassable;

        int cost = GetDayCost(regionUID, TerrainOfRegion(regionUID), originUID, PathStep::Yes);
        const TFaction* faction = GetGroup() ? GetGroup()->GetFaction() : nullptr;
        if (faction && cost != Impassable)
            cost = TravelsByRail(*this, originUID, regionUID) ? 1 : Round(cost * 100.0 / ratio);

        if (faction && cost == Impassable && GetKind() == ForceKind::Naval &&
            GameSim->Regions->GetDockableHarbor(*faction, regionUID))
            cost = std::min(GetModel().GetDayCost(Terrain::Ocean, WeatherKind::Fair),
                            GetModel().GetDayCost(Terrain::Shallow, WeatherKind::Fair));

        if (cost == Impassable) return cost;
        return sysSimplePFCost ? 1 : std::min(movMaxDayCost, std::max(1, cost));
    });
}

int TSubUnit::GetCrossingMoveCost(int terrain, int originUID, int regionUID) const {
    const int ratio = GetFinalMoveRatio_ForCrossing(terrain, originUID);
    if (ratio <= 0) return Impassable;
    int days = GetDayCost(regionUID, terrain, NoUID, PathStep::No);
    if (days == Impassable) return days;

    if (IsLeader()) days = std::min(days, terLeaderCostOther);
    days = days > 0 ? MulDiv(days, 100, ratio) : MulDiv(days, ratio, 100);
    return sysSimplePFCost || (days > 0 && TravelsByRail(*this, originUID, regionUID)) ? 0 : days;
}

const TAbiSubU* TSubUnit::GetMoveAbility(int appliance, int terrain) const {
    if (Abilities.empty()) return nullptr;
    const bool servesGroup = appliance == Appliance::Group || appliance == Appliance::Leader;
    if (servesGroup && GetGroup() && !GetGroup()->HasEntriesAt(AbilityKind::Movement)) return nullptr;
    const TAbiSubU* best = GetBestAbility(appliance, AbilityKind::Movement);
    return best && best->Def->AllowsValue(terrain) ? best : nullptr;
}

int TSubUnit::GetMoveAbiBonus(int terrain) const {
    const TAbiSubU* ability = GetMoveAbility(Appliance::Self, terrain);
    return ability ? MoveBonusOf(*ability) : 0;
}

int TSubUnit::GetLocalDayCost(int terrain, int weather) const {
    const TGroup* group = GetGroup();
    const TTerrainDef* def = group && GetFaction() ? TerrainDefs.Get(terrain) : nullptr;
    if (!def) return DaysPerTurn;

    int days = def->GetDayCost(weather, GetMoveType());
    if (GetKind() == ForceKind::Land) days = ApplyPercent(days, GetCicBonus(CicSlot::Frontage));
    const bool onSortie = !group->IsSheltered() && group->HasUnitShelteredIn(group->StartSubSpace);
    return std::min(onSortie ? PercentOf(days, 133) : days, DaysPerTurn);
}
