// Making, using and removing the unit that tries a path.
#include "factions/military/UPathProbe.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "settings/USettings.h"

namespace {

TGroup& CreateProbeGroup(TFaction& faction, int regionUID, int unitDefUID) {
    TGroup& group = Need(faction.CreateGroupWithUnit(regionUID, unitDefUID, MarkUnit::No, FreshUnit::No), "asset unit");
    if (group.GetSubUnitCount() == 0) {
        faction.KillGroup(group, KillWhen::Always);
        ThrowMissing("element of the asset unit");
    }
    return group;
}

} // namespace

TPathProbe::TPathProbe(TFaction& faction, int regionUID, int unitDefUID, const char* name)
    : Faction(faction), Group(CreateProbeGroup(faction, regionUID, unitDefUID)) {
    Group.GetUnit(0)->SetName(name);
    Element().Probe.PFNoLimits = true;
}

TPathProbe::~TPathProbe() {
    Guarded("TPathProbe.Destroy", [&] { Faction.KillGroup(Group, KillWhen::Always); });
}

TSubUnit& TPathProbe::Element() const {
    return **Group.Elements().begin();
}

std::optional<int> TPathProbe::FindWay(int fromUID, int toUID) const {
    if (fromUID == toUID) return 0;
    TUnit& unit = *Group.GetUnit(0);
    unit.ClearMoveCostCache(); // the caller may have changed how the element travels
    TIntList path;
    if (!unit.PathExists(fromUID, toUID, FullSearch::Yes, &path)) return std::nullopt;

    int days = 0;
    for (int leg = 1; leg < path.Count(); ++leg) days += unit.GetMoveCost(path[leg - 1], path[leg]);
    return days;
}

void TPathProbe::ReportNoAssetUnit(const char* operation) {
    LogMsg({operation, "Error on Full Debug only: There is no defined Asset Unit, so pathfinding can't be done."},
           FullDebug ? Error : Reporting);
}
