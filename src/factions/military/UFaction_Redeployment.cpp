// Strategic redeployment: moving forces across the map in one order, by rail or by sea.
#include "factions/UFaction.h"

#include "factions/military/UPathProbe.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* RedeployTest = "TFaction.CanRedeployGroupTo";

int OwnControl(const TFaction& faction, int regionUID) {
    const TRegion* view = faction.Regions->Find(regionUID);
    return view ? view->Control : 0;
}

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
