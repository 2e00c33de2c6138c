// Where a faction can move: the links of its path finder, and its railways. UStraits.cpp tells which links ships close.
#include "factions/UFaction.h"
#include "factions/military/USupplyTransport.h"
#include "foundation/maths/UPathFinder.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Also one that is torn up.
bool HasRailwayLine(int regionUID) {
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    return region && (region->HasRailway() || region->HasBrokenRailway());
}

} // namespace

TPathFinder& TFaction::GetPathFinder() const {
    TPathFinder& finder = *Caches.PathFinder;
    if (finder.Count() == 0 && RegionDefs.Count() > 0) {
        for (const TRegionDef* region : RegionDefs) finder.Add(region->UID, region->Name, region->XC, region->YC);
        RebuildPathfinderLinks();
    }
    return finder;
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
