// Orders to raise troops: the host makes them itself, as the player's program did, where and when he could have.
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "factions/military/URecruitRefusals.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UIntake.h"
#include "world/views/URegion.h"

namespace {

/// The player's machine has handed out UIDs without knowing what the others took, and what the host will.
void RenumberNewForces(const TFaction& faction, TFaction& request) {
    std::unordered_map<int, int> renumbered;
    const auto renew = [&](int uid) { return renumbered[uid] = MakeGameUID(); };
    for (TGroup* group : request.Groups) {
        for (TUnit* unit : group->Units)
            if (!faction.GetUnitByUID(unit->UID)) unit->UID = renew(unit->UID);
        request.RenumberGroup(*group, faction.GetGroupByUID(group->UID) ? group->UID : renew(group->UID));
    }
    for (TGroup* group : request.Groups) {
        if (const auto partner = renumbered.find(group->LinkedGroupUID); partner != renumbered.end())
            group->LinkedGroupUID = partner->second;
        const auto target = renumbered.find(group->InterceptUnitUID);
        if (group->InterceptFactionUID == request.UID && target != renumbered.end())
            group->InterceptUnitUID = target->second;
    }
}

/// They would still fill the pool and the yard of those that were ordered in their place.
void DropRecruitsCalledOff(TFaction& faction, const TFaction& request) {
    for (TUnit* unit : faction.GetAllUnits()) {
        if (!unit->IsNewRecruit() || request.GetUnitByUID(unit->UID)) continue;
        TGroup& group = *unit->GetParentGroup();
        group.RemoveUnit(*unit);
        if (group.IsEmpty()) faction.KillGroup(group);
    }
}

void RefuseRecruit(const TFaction& faction, int region, const TUnit& requested, int refusal) {
    const std::string reason = DescribeRefusal(faction, region, requested.GetUnitDef(), refusal);
    THost::Log({"Faction", faction.GetName(), "Region", region, "Unable to raise", requested.Name, reason});
    TellOfRefusal(faction, News::RecruitsRefused, region, requested.Name, reason);
}

/// From here on the request means the unit of the game, so that whatever else it was ordered works by itself.
void Identify(TFaction& request, TUnit& requested, const TUnit& unit) {
    for (TGroup* other : request.Groups)
        if (other->InterceptFactionUID == request.UID && other->InterceptUnitUID == requested.UID)
            other->InterceptUnitUID = unit.UID;
    requested.UID = unit.UID;
    request.RegisterUnit(requested, *requested.GetParentGroup());
    for (int index = 0; index < std::min(requested.Count(), unit.Count()); ++index)
        requested.GetSubUnit(index)->UID = unit.GetSubUnit(index)->UID;
}

void RaiseRecruit(TFaction& faction, TFaction& request, TUnit& requested) {
    const int region = requested.GetParentGroup()->StartSubSpace;
    faction.RefreshUnitDefCounts();
    if (const int refusal = faction.CanRecruitUnitIn(region, requested.UnitType); refusal != RecruitRefusal::None)
        return RefuseRecruit(faction, region, requested, refusal);
    const TGroup* raised = faction.CreateGroupWithUnit(region, requested.UnitType, MarkUnit::Yes, FreshUnit::Yes);
    if (!raised) return;
    TUnit& unit = *raised->GetUnit(0);
    unit.CreationName = requested.CreationName;
    Identify(request, requested, unit);
}

} // namespace

void RaiseRecruits(TFaction& faction, TFaction& request) {
    RenumberNewForces(faction, request);
    DropRecruitsCalledOff(faction, request);
    for (TGroup* group : request.Groups)
        for (TUnit* requested : group->Units)
            if (requested->IsNewRecruit() && !faction.GetUnitByUID(requested->UID))
                RaiseRecruit(faction, request, *requested);
}
