// What the steps of the computer opponent ask of groups and do to them again and again.
#pragma once

#include "ai/UAIAgenda.h"
#include "forces/UForceRules.h"
#include "forces/groups/UGroup_Common.h"
#include "world/map/UArea.h"

class TAIAgentDef;

/// No unit is fixed or unable to move.
inline bool IsMobile(const TGroup& group) {
    return !group.HasFixedUnit(0);
}
inline int LockOf(const TGroup& group) {
    return group.GetAgendas().MaxLock();
}
/// The way out of its town leads through a stronger enemy.
bool IsTrapped(const TGroup& group);
/// Line and support units together, by their size.
inline int TroopSizeOf(const TGroup& group) {
    return group.CountLineUnits(CountUnitsBy::Size) + group.CountSupportUnits(CountUnitsBy::Size);
}
inline double LocalRatioAt(const TGroup& group) {
    return HomeOf(group).AI.LocalRatio;
}
/// The place has not fed all of it, or it has nothing left and nobody to send it more.
inline bool HasGoneHungry(const TGroup& group) {
    return group.GetSupplyState() != SupplyState::AllSupplied;
}
/// After this turn it has only what the place gives.
inline bool IsNearlyOutOfFood(const TGroup& group) {
    return group.GetSupplyDays(SupplyType::General) < 1;
}
inline bool LacksFood(const TGroup& group) {
    return HasGoneHungry(group) || IsNearlyOutOfFood(group);
}
/// On the enemy's ground it must turn back while its food still lasts for the way.
bool MustGoForFood(const TGroup& group);
/// In regions, roughly.
inline int StepsBetween(int fromUID, int toUID) {
    return RegionDefs.GetDistance(fromUID, toUID, DistanceIn::Units);
}
/// In percent: a tenth is lost with each region on the way.
inline int FitnessOverDistance(int fromUID, int toUID, int least = 1) {
    return std::max(least, 100 - StepsBetween(fromUID, toUID) * 10);
}

/// The definition of the agent that its commander hosts, if he hosts one.
const TAIAgentDef* AgentDefOf(const TGroup& group);

/// Those in its core regions, in the faction's order. A loop that merges groups passes over the Killed.
TListGroups LandGroupsIn(const TFaction& faction, const TArea& theater);
TListGroups MobileLandGroupsIn(const TFaction& faction, const TArea& theater);

/// The weakest that is strong enough, or else the strongest.
template <class Item, class Strength>
Item& BestFor(int need, const std::vector<Item*>& items, Strength strengthOf) {
    return **std::ranges::min_element(items, {}, [&](const Item* item) {
        const int surplus = strengthOf(*item) - need;
        return surplus >= 0 ? std::pair(0, surplus) : std::pair(1, -surplus);
    });
}

/// An empty group with the source's kind, posture, shelter and trenches.
TGroup& CreateGroupBeside(const TGroup& source, std::string_view name = GenName);
/// The unit becomes a group of its own, beside the one that it leaves.
TGroup& DetachUnit(TUnit& unit, std::string_view name = GenName);
/// A unit that is alone takes its group along, which is then gone.
void TransferUnit(TUnit& unit, TGroup& receiver);
/// About so much of the group's strength as a group of its own. Divisions that are too big for it are taken apart.
/// Nothing when the troops are one that can't be.
TGroup* SplitOffStrength(TGroup& group, int strength);
void RefreshRegionOf(const TGroup& group);
/// Counts the group towards what the region needs.
void Assign(const TGroup& group, TRegion& region);

void OrderIfUsable(TGroup& group, int specialOrder);
/// Trains and boats, as far as the group may use them.
void OrderTransport(TGroup& group);
/// Aims the agenda at one of the target's units, by which the target is found again wherever it goes.
void FollowGroup(TAIAgenda& agenda, const TGroup& target);

/// Missions that a group does not break off to close up with others.
inline constexpr TGoalSet PressingGoals{Goal::Resupply, Goal::Transport, Goal::Recover, Goal::BreakSiege};
/// The days of march that an HQ stack may be away from its GHQ stack: the safer both are, the more.
int GetFlockingDays(const TGroup& stack, const TGroup& ghq);

/// UID and name, for the log.
std::string Named(const TGroup& group);
std::string Named(const TUnit& unit);
std::string Named(const TRegion& region);
