// Who has planes ready, and which of them can reach a region.
#include "combat/air/UAirModule.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

void TAirModule::Trace(LogValues values) {
    if (Verbosity_Air) THost::Log(values);
}

void TAirModule::SpendMissions(TSubUnit& plane, int regionUID) {
    if (const TRegion* home = plane.GetGroup()->pStartRegion())
        plane.AirMissions = std::max(0, plane.AirMissions - home->GetAirRangeClass(regionUID));
}

void TAirModule::CalcAirFactionsList() {
    for (TRegionCmn* region : *GameSim->Regions) {
        std::vector<TFaction*>& factions = region->AirFactions;
        factions.clear();
        for (const TGroup* group : region->Groups) {
            TFaction* faction = group->GetFaction();
            if (faction && !Contains(factions, faction) && group->CountElementsOfClass(ModelClass::Air) > 0 &&
                !group->HasFixedUnit(0))
                factions.push_back(faction);
        }
        if (!factions.empty())
            Trace({"TAirModule.CalcAirFactionsList", region->UID, region->Name, "has", CountOf(factions),
                   "non fixed groups with air units"});
    }
}

void TAirModule::CollectAirElements(TAirCandidates& planes, int mission, const TFaction& faction, const TRegion& target,
                                    int range) const {
    for (const TGroup* group : faction.GetOwnGroupsInRange(target.UID, range, AnyKind)) {
        if (group->CountElementsOfClass(ModelClass::Air) == 0) continue;
        int distance = 1;
        while (distance <= range && !Contains(RegionDefs.GetRegionsList(target.UID, distance), group->StartSubSpace))
            ++distance;
        group->GetAirMissionCandidates(mission, distance, target, planes);
    }
}
