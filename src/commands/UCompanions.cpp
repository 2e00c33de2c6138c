// Who goes along with a force.
#include "commands/UCompanions.h"

#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"

namespace {

/// An army under its general goes by itself, and a locked force keeps to itself.
bool MayGoAlong(const TGroup& group) {
    return !group.IsEmpty() && !group.GetCommander() && !group.IsGHQStack() && !group.HasFixedUnit(0) &&
           !group.IsTabOpen() && group.LinkedGroupUID == NoUID;
}

template <class Suits>
std::vector<TGroup*> ListOthers(const TGroup& group, Suits suits) {
    std::vector<TGroup*> others;
    for (TGroup* other : GameSim->Regions->GetItem(group.StartSubSpace).Groups)
        if (other != &group && other->FactionUID == group.FactionUID && other->IsNaval() == group.IsNaval() &&
            suits(*other))
            others.push_back(other);
    return others;
}

} // namespace

TGroup* FindFirstToLeave(TGroup& inside) {
    if (!inside.HasFixedUnit(0)) return &inside;
    const auto others =
        ListOthers(inside, [](const TGroup& other) { return IsGroupInside(other) && !other.HasFixedUnit(0); });
    return others.empty() ? &inside : others.front();
}

std::vector<TGroup*> ListCompanions(const TGroup& group) {
    if (!MayGoAlong(group)) return {};
    const bool isInside = IsGroupInside(group);
    return ListOthers(group, [&](const TGroup& other) {
        return MayGoAlong(other) && other.EndSubSpace == group.EndSubSpace && IsGroupInside(other) == isInside &&
               (isInside || AreOnOneSpot(group, other));
    });
}

std::vector<TGroup*> ListCarriedWith(const TGroup& group) {
    return Screen.Drag.WithOthers && Screen.Drag.EltUID == group.UID ? ListCompanions(group) : std::vector<TGroup*>();
}
