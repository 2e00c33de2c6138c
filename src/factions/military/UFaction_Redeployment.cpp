// What a faction can move in a turn: strategic redeployment, transport in use, and the ways that are open to it.
#include "factions/UFaction.h"

#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UPathFinder.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

int OwnControl(const TFaction& faction, int regionUID) {
    const TRegion* view = faction.Regions->Find(regionUID);
    return view ? view->Control : 0;
}

int TotalStock(const TFaction& faction, int type) {
    std::array<int, 3>& totals = faction.Caches.StockTotals;
    if (totals[type] != NotComputed) return totals[type];

    totals = {};
    for (const TRegion* view : *faction.Regions) {
        const TRegionCmn& region = view->GetCmn();
        if (!view->Structures.FindExclusive() || region.BlockState == Block::ForGood) continue;
        totals[SupplyType::General] += region.SupplyStock;
        totals[SupplyType::Ammo] += region.AmmoStock;
        totals[SupplyType::Power] += region.PowerStock;
    }
    return totals[type];
}

} // namespace

int TFaction::GetMaxEntrenchLevel() const {
    return Military.MaxEntrenchBase + FM_GetFacModValue(Modifier::MaxEntrenchment);
}

// --- Strategic redeployment

int TFaction::GetRedeployMax() const {
    if (IsComputerPlayer()) return Redeployment == 3 ? 6 : 3;
    if (Redeployment == 1) return 1;
    return Redeployment == 2 || Redeployment == 3 ? 3 : 0;
}

bool TFaction::CanRedeployElement(const TSubUnit& element) const {
    const TUnit& unit = *element.GetUnit();
    if (unit.IsNewRecruit() || unit.IsFixed()) return false; // it is raised where it was ordered, or held in place
    if (rulStratRedeploy == RedeployMode::Simple && unit.GetUnitDef().GetKind() != ForceKind::Land) return false;
    constexpr int allowed[] = {Family::Leader,  Family::GHQ,      Family::Supply,
                               Family::Service, Family::Engineer, Family::NavalEngineer};
    return !redRestrictedFamilies || Contains(allowed, element.GetFamily());
}

bool TFaction::CanRedeployAsUnit(const TUnit& unit) const {
    return rulStratRedeploy != RedeployMode::None && !(redRestrictedFamilies && unit.IsHQKind()) &&
           AllWhere(unit.Elements, [&](const TSubUnit* element) { return CanRedeployElement(*element); });
}

bool TFaction::CanRedeployGroupSimple(const TGroup& group) const {
    return rulStratRedeploy == RedeployMode::Simple && group.IsLand() && !group.HasFixedUnit() &&
           GetRedeploysLeft() > 0 && !group.IsBesieged() &&
           OwnControl(*this, group.StartSubSpace) >= trsMinCtrlForRailMv;
}

bool TFaction::CanRedeployGroup(const TGroup& group) const {
    if (rulStratRedeploy == RedeployMode::None) return false;
    if (rulStratRedeploy == RedeployMode::Simple) return CanRedeployGroupSimple(group);
    if (group.IsEmpty() || group.HasFixedUnit()) return false;

    // The regions' records know nothing of a faction that is still being read.
    const int regionUID = group.StartSubSpace;
    const int control = Loading ? OwnControl(*this, regionUID) : GameSim->Regions->GetMilitaryControl(regionUID, *this);
    if (control < trsMinCtrlForRailMv) return false;
    if (IsComputerPlayer() || group.IsLeadersOnly()) return true;

    if (group.IsNaval() || (group.IsLand() && !GameSim->Regions->GetItem(regionUID).HasRailway())) return false;
    if (group.GetShippingWeight() + GetRailInUse() > GetRailPool()) return false;
    return std::all_of(group.Units.begin(), group.Units.end(),
                       [&](const TUnit* unit) { return CanRedeployAsUnit(*unit); });
}

// --- Transport and stocks

int TFaction::GetRailInUse() const {
    if (Caches.RailInUse == NotComputed) CalcTransportUse();
    return Caches.RailInUse;
}

int TFaction::GetTransportInUse() const {
    if (Caches.TransportInUse == NotComputed) CalcTransportUse();
    return Caches.TransportInUse;
}

int TFaction::GetTotalSupplyStock() const {
    return TotalStock(*this, SupplyType::General);
}

int TFaction::GetTotalAmmoStock() const {
    return TotalStock(*this, SupplyType::Ammo);
}

int TFaction::GetTotalPowerStock() const {
    return TotalStock(*this, SupplyType::Power);
}

int TFaction::CountTransportRegions() const {
    int count = 0;
    for (const TRegion* view : Regions->Snapshot())
        count += view->GetCmn().HasRailway() && (view->HasStructures() || view->CanUseRailMove());
    return count;
}

bool TFaction::HasMobileGroupOfKind(int kind) const {
    return std::any_of(Groups.begin(), Groups.end(), [&](const TGroup* group) {
        return group->GetKind() == kind && !group->HasFixedUnit() && group->Sentry == 0 && !group->IsMoving() &&
               !group->AllUnitsFixedOrMarked();
    });
}

TPathFinder& TFaction::GetPathFinder() const {
    TPathFinder& finder = *Caches.PathFinder;
    if (finder.Count() == 0 && RegionDefs.Count() > 0) {
        for (const TRegionDef* region : RegionDefs) finder.Add(region->UID, region->Name, region->XC, region->YC);
        RebuildPathfinderLinks();
    }
    return finder;
}
