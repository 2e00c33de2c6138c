// The list of region records, and the passes over all of them: rebuild, blockades, lanes and traffic.
#include "world/regions/URegionCommon.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

/// What the owner of a region at the end of a lane can send along it.
int LaneCapacity(int laneKind, const TRegionCmn& end) {
    const TRegion& view = end.Owner->Regions->At(end.UID);
    if (laneKind == LaneKind::Sea) return view.HarborOperating && view.FindHarbor() ? view.FindHarbor()->Level : 0;
    if (laneKind != LaneKind::Railway || !end.HasRailway()) return 0;
    const TStructure* station = view.FindCity() ? view.FindCity() : view.Structures.GetMainStructure();
    return 1 + (station ? station->Level : 0);
}

int RecoveryByTransport(int level) {
    switch (level) {
    case Transport::Track: return traTrackRecov;
    case Transport::Road: return traRoadRecov;
    case Transport::MajorRoad: return traDRoadRecov;
    case Transport::Rail: return traRailRecov;
    case Transport::DoubleRail: return traDRailRecov;
    case Transport::DestroyedRail: return traRailRecov + traDestRailRecov;
    case Transport::DestroyedDoubleRail: return traDRailRecov + traDestRailRecov;
    default: return 0;
    }
}

int TrafficRecovery(const TRegionCmn& record) {
    constexpr int RecoveryWhenQuiet = 65535;
    auto isMarching = [](const TGroup* group) { return group->IsLand() && group->IsMoving(); };
    if (std::none_of(record.Groups.begin(), record.Groups.end(), isMarching)) return RecoveryWhenQuiet;

    const int byDevelopment[] = {traWildRecov, traClearedRecov, traDevelopRecov, traCivilRecov};
    return byDevelopment[record.GetDevelopmentTier()] + RecoveryByTransport(record.TransportLvl) +
           (record.IsPillaged() ? traPillageRecov : 0) + record.Commons.GetDepotLevel(record.UID) * traDepotRecov;
}

} // namespace

void TRegionCmns::Reset() {
    Items.Clear();
    VPInfos.clear();
    for (int region = 0; region < RegionDefs.Count(); ++region) Items.Add(std::make_unique<TRegionCmn>(region, *this));
}

TRegionCmn* TRegionCmns::FindInPlay(int region) {
    return GameSim && GameSim->Regions ? GameSim->Regions->Fetch(region) : nullptr;
}

TRegionCmn* TRegionCmns::FetchOrReport(const char* asker, int region) const {
    TRegionCmn* record = Fetch(region);
    if (!record) LogMsg({asker, "Region common infos not found for region UID:", region}, Critical);
    return record;
}

void TRegionCmns::Update(int region, int flags) {
    if (TRegionCmn* record = FetchOrReport("TRegionCmns.Update", region)) record->Update(flags);
}

bool TRegionCmns::BaseUpdates() {
    return Frozen || Guarded("TRegionCmns.BaseUpdates", false, [&] {
               for (TRegionCmn* record : Items) {
                   record->BuildDynGraphics();
                   record->Rebuild();
               }
               UpdateLegitOwners();
               return true;
           });
}

bool TRegionCmns::BlockadeUpdates() {
    return Frozen || Guarded("TRegionCmns.BlockadeUpdates", false, [&] {
               for (TRegionCmn* record : Items) {
                   record->DistantBlockadeTargets.clear();
                   record->DistantBlockaders.clear();
               }
               for (const auto& [blockading, blockaded] : GameSim->DistantBlockades) {
                   if (!FetchOrReport("TRegionCmns.BlockadeUpdates", blockading) ||
                       !FetchOrReport("TRegionCmns.BlockadeUpdates", blockaded))
                       continue;
                   GetItem(blockading).DistantBlockadeTargets.push_back(blockaded);
                   GetItem(blockaded).DistantBlockaders.push_back(blockading);
               }
               for (const TFaction* faction : *GameSim->Factions)
                   for (TRegion* view : faction->Regions->Snapshot())
                       if (!view->IsEmpty()) view->CalcOperatingHarbor();
               return true;
           });
}

void TRegionCmns::OpenLane(int lane) {
    TRegionCmn* origin = Fetch(RegionDefs.GetSeaLaneOrigin(lane));
    TRegionCmn* destination = Fetch(RegionDefs.GetSeaLaneDestination(lane));
    if (!origin || !destination || !origin->Owner || !destination->Owner) return;

    const int kind = RegionDefs.SeaLanes[lane].Kind;
    const int outward = LaneCapacity(kind, *origin), inward = LaneCapacity(kind, *destination);
    if (outward <= 0 || inward <= 0) return;
    origin->LaneLevel += outward;
    destination->LaneLevel += inward;
    if (kind == LaneKind::Railway) origin->LandLaneCapacity = outward + inward;
    origin->OutLanes.push_back(lane);
    destination->InLanes.push_back(lane);
}

bool TRegionCmns::ZekLanesUpdates() {
    return Frozen || Guarded("TRegionCmns.ZekLanesUpdates", false, [&] {
               for (TRegionCmn* record : Items) {
                   record->OutLanes.clear();
                   record->InLanes.clear();
                   record->LaneLevel = record->LandLaneCapacity = 0;
               }
               for (int lane = 0; lane < CountOf(RegionDefs.SeaLanes); ++lane) OpenLane(lane);
               return true;
           });
}

void TRegionCmns::ClearOverlayMarks() {
    for (TRegionCmn* record : Items) record->OverlayMark = 0;
}

void TRegionCmns::ClearHostFlags() {
    for (TRegionCmn* record : Items) record->HostFlag = false;
}

bool TRegionCmns::RecoverTraffic() {
    for (TRegionCmn* record : Items) {
        int& weight = record->TrafficWeight;
        if (weight < 0 || !rulTraffic) weight = 0;
        if (weight == 0) continue;
        weight = Round(std::max(0, weight - TrafficRecovery(*record)) * double(traKeepCoeffRecov) / 100);
        LogMsg({record->Name, "After recovery: Traffic weight", weight}, Reporting, HostLog);
    }
    return true;
}

void TRegionCmns::AddDistantBlockade(int blockading, int blockaded) {
    if (!Contains(GameSim->DistantBlockades, TDoubleList::Pair{blockading, blockaded}))
        GameSim->DistantBlockades.Add(blockading, blockaded);
}

const std::vector<int>& TRegionCmns::GetDistantBlockaders(int region) const {
    return GetItem(region).DistantBlockaders;
}

bool TRegionCmns::HasDistantBlockaders(int region) const {
    return !GetDistantBlockaders(region).empty();
}

bool TRegionCmns::IsDistantlyBlockaded(int region) const {
    const TStructure* harbor = HasDistantBlockaders(region) ? GetHarborStructure(region) : nullptr;
    if (!harbor) return false;
    const int owner = harbor->Faction->UID;
    for (const int blockader : GetDistantBlockaders(region)) {
        constexpr int Batteries = UnitMask::NotPassive | UnitMask::SupportOnly;
        if (RegionDefs.IsLandRegion(blockader) &&
            GetEnemyGroupsNb(ForceKind::Land, owner, Tally::Elements, Batteries, blockader) > 0)
            return true;
        if (GetEnemyNavalSurplus(owner, blockader) >= bloMinSUToBlockade) return true;
    }
    return false;
}

int TRegionCmns::GetEnemyNavalSurplus(int factionUID, int region) const {
    return GetEnemyGroupsNb(ForceKind::Naval, factionUID, Tally::Elements, UnitMask::ActiveLine, region) -
           GetFriendlyGroupsNb(ForceKind::Naval, factionUID, Tally::Elements, UnitMask::ActiveLine, region);
}

bool StandsInRelation(const TFaction& other, Relation relation, const TFaction* faction) {
    if (!faction) return true;
    switch (relation) {
    case Relation::Self: return &other == faction;
    case Relation::Allied: return other.IsAllyOf(faction);
    case Relation::Neutral: return other.IsNeutralTo(faction);
    case Relation::Enemy: return other.IsEnemyOf(faction);
    default: return true;
    }
}
