// Which forces share a counter of the map, and which stand apart.
#include "presentation/map/UMapCounters.h"

#include "commands/USelection.h"
#include "factions/UFaction.h"
#include "foundation/lists/UListQueries.h"
#include "game/UCounterSize.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

#include <functional>

namespace {

/// Counters that are no farther apart either way are one stack.
constexpr int StackReach = 10;

bool IsSeenAsOwn(const TFaction& faction) {
    const TFaction* player = GameSim->PlayerFaction;
    return IsHosting() || EditorMode || !player || player->ReceivesIntelFrom(faction);
}

/// Then it can be dropped on those whose counter it shares.
bool IsCarriedByTab(const TGroup& group) {
    return Screen.Drag.ByTab && GetCarriedGroup() == &group;
}

/// Also while the mouse carries one of them by that counter: an unsteady hand would else drop it on the others, and
/// merge them.
bool ShareCounter(const TMapCounter& counter, const TGroup& group, const TGroupPlaces& places) {
    if (counter.Group->FactionUID != group.FactionUID) return false;
    if (!IsSeenAsOwn(*group.GetFaction())) return counter.Group->GetKind() == group.GetKind();
    return IsOneSpot(counter.Places.Start, places.Start, StackReach);
}

using TIsFree = std::function<bool(TPoint spot, int reach)>;

/// Beside the slot, and still in the region where there is room.
TPoint FindSpotBeside(TPoint slot, int region, const TIsFree& isFree) {
    constexpr int width = 70, mostSteps = 4;
    const TSize counter = GetCounterSize(ForceKind::Land);
    for (int step = 1; step <= mostSteps; ++step)
        for (const int x : {slot.X + step * width, slot.X - step * width})
            if (isFree({x, slot.Y}, width - 1) &&
                RegionDefs.FindRegionAt(x + counter.Width / 2, slot.Y + counter.Height / 2) == region)
                return {x, slot.Y};
    while (!isFree(slot, StackReach)) slot.X += width / 2;
    return slot;
}

using TWouldHide = std::function<bool(const TMapCounter& other)>;

/// Moves the counter beside those that would hide it, or that it would hide.
void SetApart(TMapCounter& counter, const std::vector<TMapCounter>& counters, int region, const TWouldHide& wouldHide) {
    constexpr int visible = 50; // of a counter: the rest may lie under another
    const auto isFree = [&](TPoint spot, int reach) {
        return std::ranges::none_of(counters, [&](const TMapCounter& other) {
            return wouldHide(other) && IsOneSpot(other.Places.Start, spot, reach);
        });
    };
    TPoint& place = counter.Places.Start;
    if (!isFree(place, visible)) place = FindSpotBeside(place, region, isFree);
}

/// The player drops his own anywhere, and nations share the few slots of a region: his stay as near as they can to
/// where he put them, and the others make room.
void SetApart(std::vector<TMapCounter>& counters, int region) {
    const auto isOwn = [](const TMapCounter& counter) { return counter.Group->GetFaction() == GameSim->PlayerFaction; };
    const auto isOwnArmy = [&](const TMapCounter& counter) {
        const TGroup& group = *counter.Group;
        return isOwn(counter) && group.IsLand() && !IsGroupInside(group) && !IsMarching(group) &&
               !IsCarriedByTab(group);
    };
    for (TMapCounter& counter : counters)
        if (isOwnArmy(counter))
            SetApart(counter, counters, region,
                     [&](const TMapCounter& other) { return &other != &counter && isOwnArmy(other); });
    for (TMapCounter& counter : counters)
        if (!isOwn(counter) && !IsMarching(*counter.Group))
            SetApart(counter, counters, region,
                     [&](const TMapCounter& other) { return other.Group->FactionUID != counter.Group->FactionUID; });
}

int GetProminence(const TGroup& group) {
    constexpr int selected = 1'000'000'000, ghq = 100'000'000, hq = 10'000'000;
    return std::min(group.GetStrength(), hq - 1) + (group.IsHQStack() ? hq : 0) + (group.IsGHQStack() ? ghq : 0) +
           (&group == GetSelGroup() ? selected : 0);
}

} // namespace

std::vector<TMapCounter> FindCounters(const TRegionCmn& region) {
    std::vector<TMapCounter> counters;
    const TGroup* selected = GetSelGroup();
    for (TGroup* group : region.Groups) {
        if (!IsGroupShown(*group)) continue;
        // A town on land that is not explored can't show who is inside.
        const bool isInTown =
            IsGroupInside(*group) && !IsMarching(*group) && IsRegionExplored(region.UID) && AreTownsShown();
        if (group != selected && (IsGroupHiddenByMapFilter(*group) || isInTown)) continue;
        const TGroupPlaces places = GetGroupPlaces(*group);
        const auto counter = std::ranges::find_if(counters, [&](const TMapCounter& counter) {
            return !IsCarriedByTab(*group) && !IsCarriedByTab(*counter.Group) && ShareCounter(counter, *group, places);
        });
        if (counter == counters.end()) {
            counters.push_back({group, {group}, places});
            continue;
        }
        counter->Stack.push_back(group);
        if (GetProminence(*group) <= GetProminence(*counter->Group)) continue;
        counter->Group = group;
        counter->Places = places;
    }
    SetApart(counters, region.UID);
    return counters;
}

int GetShownStrength(const TMapCounter& counter) {
    if (counter.Group->GetFaction() == GameSim->PlayerFaction) return counter.Group->GetStrength();
    return SumOver(counter.Stack, [](const TGroup* group) {
        return GetIntelLevel(*group) < StackVisibility::Strength ? 0 : group->GetStrength();
    });
}

bool HasMoreThanShown(const TMapCounter& counter) {
    return counter.Group->GetFaction() != GameSim->PlayerFaction && AnyWhere(counter.Stack, [](const TGroup* group) {
               return !group->IsLeadersOnly() && GetIntelLevel(*group) < StackVisibility::Strength;
           });
}
