// Where a faction can move: the links of its path finder, the straits that enemy fleets close, and its railways.
#include "factions/UFaction.h"
#include "factions/military/UStraits.h"
#include "factions/military/USupplyTransport.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UPathFinder.h"
#include "game/UGameSim.h"
#include "rules/UTerrainTypes.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The crossings, by terrain UID, that ships can close, and the waters from which they can.
constexpr int CuttableCrossings[] = {
    Terrain::MajorRiverCrossing, Terrain::BarredCrossing, 22, Terrain::StraitCrossing, 27, 28, 42};
constexpr int NarrowWaters[] = {Terrain::FreezingShallow, Terrain::Shallow, Terrain::CoastalWaters};

/// 0 to 99, and the same all turn long and both ways, so that every path search agrees with the moves that follow it.
int RollOfTheTurn(int fromUID, int toUID, int waterUID) {
    const auto [first, second] = std::minmax(fromUID, toUID);
    return RollFor({GameSim->CurrentTurn, first, second, waterUID}, 100);
}

/// Of the squadrons that close a strait.
int GetBlockadeMask() {
    return UnitMask::NoLeaders | UnitMask::NoSupport |
           (rulAllowStaticFire ? UnitMask::Offensive : UnitMask::NotPassive);
}

int ToCutChance(int squadrons) {
    return std::min(squadrons * bloValueBySU_LinkCut, bloMaxPerc_LinkCut);
}

int CutChance(int factionUID, int waterUID) {
    return ToCutChance(
        GameSim->Regions->GetEnemyGroupsNb(ForceKind::Naval, factionUID, Tally::Wholes, GetBlockadeMask(), waterUID));
}

/// Also one that is torn up.
bool HasRailwayLine(int regionUID) {
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    return region && (region->HasRailway() || region->HasBrokenRailway());
}

bool CanBeCut(int fromUID, int toUID) {
    return Contains(CuttableCrossings, RegionDefs.GetCrossingType(fromUID, toUID));
}

} // namespace

bool IsOpenToTraffic(const TRegion& view) {
    if (view.IsContested({.LowLoyaltyCounts = true})) return false;
    return RegionDefs.IsLandRegion(view.UID) ? view.GetOwnerControl() >= supMinCtrlForMoving
                                             : !view.HasEnemyBombardAdjacent();
}

bool IsCrossedByTroops(int waterUID) {
    if (!Contains(NarrowWaters, RegionDefs.Get(waterUID)->GetTerrainType())) return false;
    const auto& shores = RegionDefs.GetAdjLandRegionsList(waterUID);
    return std::ranges::any_of(shores, [&](int from) {
        return std::ranges::any_of(shores, [&](int to) { return from != to && CanBeCut(from, to); });
    });
}

int GetChanceToCloseStrait(const TFaction& faction, int waterUID) {
    return ToCutChance(GameSim->Regions->GetFriendlyGroupsNb(ForceKind::Naval, faction.UID, Tally::Wholes,
                                                             GetBlockadeMask(), waterUID));
}

int GetChancePerSquadron() {
    return ToCutChance(1);
}

bool TFaction::IsLinkCut(int fromUID, int toUID) const {
    if (!CanBeCut(fromUID, toUID)) return false;
    const bool overLand = RegionDefs.IsLandRegion(fromUID);
    if (RegionDefs.IsLandRegion(toUID) != overLand) return false;

    for (int between : RegionDefs.GetCommonRegion(fromUID, toUID)) {
        if (RegionDefs.IsLandRegion(between) == overLand) continue;
        if (!Contains(NarrowWaters, RegionDefs.Get(between)->GetTerrainType())) continue;
        if (CutChance(UID, between) > RollOfTheTurn(fromUID, toUID, between)) return true;
    }
    return false;
}

void TFaction::ClearPFLinks() const {
    TPathFinder* finder = Caches.PathFinder.get();
    if (!finder || finder->Count() == 0) return;
    if (finder->Count() == RegionDefs.Count())
        finder->ClearLinks();
    else
        LogMsg({"TFaction.ClearPFLinks", "Pathfinder and RegionDefs dont have the same number of nodes/terrains, PF:",
                finder->Count(), "RD:", RegionDefs.Count()},
               Critical);
}

void TFaction::RebuildPathfinderLinks() const {
    ClearPFLinks();
    TPathFinder* finder = Caches.PathFinder.get();
    if (!finder || finder->Count() != RegionDefs.Count() || Groups.IsEmpty() || IsDormant()) return;

    for (const TRegionDef* region : RegionDefs) {
        TPathNode& node = *finder->Get(region->UID);
        for (const TRegionLink& link : region->Links)
            if (!IsLinkCut(region->UID, link.UID)) node.AddNeighborByUID(link.UID);
    }
}

bool TFaction::LinkExists(int fromUID, int toUID) const {
    if (fromUID == NoUID || toUID == NoUID) {
        LogMsg({"TRegionDefs.LinkingExsts", "Undefined regions: start", fromUID, "end:", toUID}, Critical);
        return false;
    }
    const TPathNode* node = GetPathFinder().FindNode(fromUID);
    for (int slot = 0; node && slot < node->NeighborCount(); ++slot)
        if (node->Neighbor(slot)->UID == toUID) return true;
    return false;
}

void TFaction::BuildAccessMap() const {
    Caches.MoveRegions.assign(GameSim->Regions->Count(), false);
    for (const TRegion* view : Regions->Snapshot()) Caches.MoveRegions[view->UID] = IsOpenToTraffic(*view);
}

void TFaction::BuildRailMap() const {
    Caches.Connectivity.assign(GameSim->Regions->Count(), false);
    for (const TRegion* view : Regions->Snapshot()) Caches.Connectivity[view->UID] = view->CanUseRailMove();
}

bool TFaction::IsDirectionalLinkOpen(int fromUID, int toUID) {
    return !rulDirectionalLinkON || RegionDefs.GetTransLink(fromUID, toUID) >= 1;
}

bool TFaction::AreRegionsConnected(int fromUID, int toUID, UsableRail usable) const {
    if (usable == UsableRail::No)
        return HasRailwayLine(fromUID) && HasRailwayLine(toUID) &&
               (fromUID == toUID || IsDirectionalLinkOpen(fromUID, toUID));

    if (Caches.Connectivity.empty()) BuildRailMap();
    const auto isUsable = [&](int region) {
        return IsIndexOf(region, Caches.Connectivity) && Caches.Connectivity[region];
    };
    return isUsable(fromUID) && isUsable(toUID) && IsDirectionalLinkOpen(fromUID, toUID);
}
