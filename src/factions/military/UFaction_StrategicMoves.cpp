// Moving forces across the map in one order, by rail or by sea.
#include "factions/UFaction.h"
#include "factions/military/UPathProbe.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* RedeployTest = "TFaction.CanRedeployGroupTo";

bool CanArriveIn(const TFaction& faction, const TGroup& group, int regionUID) {
    const TRegionCmns& regions = *GameSim->Regions;
    if (regions.GetAlliedControl(faction, regionUID) < trsMinCtrlForRailMv) return false;
    if (group.GetUnit(0)->IsRegionClosed(regionUID)) return false;
    if (group.IsNaval() && !regions.GetHarborStructure(regionUID)) return false;
    return !regions.IsAllyBesieged(faction, regionUID);
}

bool CanFlyTo(const TGroup& group, int regionUID) {
    return group.AllUnitsOfMainClass(ModelClass::Air) &&
           Areas.GetGrandAreaOfRegion(group.StartSubSpace) == Areas.GetGrandAreaOfRegion(regionUID);
}

/// Whether a train, or for a fleet a ship, would get there.
bool HasRouteTo(TFaction& faction, const TGroup& group, int regionUID) {
    if (faction.Caches.MoveRegions.empty()) faction.BuildAccessMap();
    const int asset = group.IsLand() ? faction.GetRiverAssetUnitUID() : faction.GetNavalUnitUID();
    if (asset == NoUID) {
        TPathProbe::ReportNoAssetUnit(RedeployTest);
        return false;
    }

    const TPathProbe probe(faction, group.StartSubSpace, asset, "StratRedeployUnit");
    TSubUnit& element = probe.Element();
    element.Probe.PFSeaCrossing = group.IsLand();
    int& moveType = Models.Edit(element.ModelUID).MoveType;
    const ScopedValue onRails(moveType, group.IsLand() ? MoveType::RailBound : moveType);
    return probe.FindWay(group.StartSubSpace, regionUID).has_value();
}

} // namespace

bool TFaction::CanRedeployGroupTo(const TGroup& group, int regionUID) {
    return Guarded(RedeployTest, false, [&] {
        if (rulStratRedeploy != RedeployMode::ByRail || regionUID == group.StartSubSpace || group.IsEmpty())
            return false;
        if (!CanRedeployGroup(group) || !CanArriveIn(*this, group, regionUID)) return false;
        if (IsComputerPlayer() || CanFlyTo(group, regionUID)) return true;
        if (group.IsLand() && !GameSim->Regions->GetItem(regionUID).HasRailway()) return false;
        return HasRouteTo(*this, group, regionUID);
    });
}

void TFaction::RedeployUnitInstantly(TUnit& unit, int regionUID, int days) {
    Guarded("TFaction.RedeployUnitInstantly", [&] {
        TRegion& destination = Regions->At(regionUID);
        TGroup* group = &Need(unit.GetParentGroup(), "group");
        const int originUID = group->StartSubSpace;
        if (group->Count() > 1) {
            TGroup& source = *group;
            group = &Need(
                CreateGroup(Regions->At(originUID), NewUID, source.Posture, Shelter::No, 0, source.GetKind(), GenName),
                "new group");
            group->AddUnit(unit, UpdateLevel::Full);
            source.Update(UpdateLevel::Full);
        }
        destination.MoveGroupInto(*group);
        unit.DaysSpent = -days;
        GameSim->Regions->Update(originUID);
        GameSim->Regions->Update(regionUID);
    });
}
