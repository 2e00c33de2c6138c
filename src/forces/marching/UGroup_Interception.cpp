// What moves a group besides its own orders: following a target, and being displaced.
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/UPassengers.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

// --- Interception

/// The days toward its next region that the group loses to whoever joins it: none, when others have joined it before.
int GetDaysToLose(TGroup& group) {
    if (!group.IsMoving()) return 0;
    const int next = group.GetNextSubSpaceUID();
    const auto isOnWay = [next](const TUnit& unit) { return unit.NextSubSpace == next && unit.DaysSpent > 0; };
    return AllWhere(group.Units, isOnWay) ? group.GetMaxUnitDaysSpent() : 0;
}

/// True when the group is empty afterwards.
bool Join(TGroup& group, TGroup& target, int day) {
    const TSubUnit* commander = group.GetCommander();
    std::string name = group.Count() == 1 && commander ? commander->GetName() : group.GetName();
    std::string joinedName = target.GetName(); // the new commander may give it his own
    const bool areFleets = group.IsNaval() && target.IsNaval();
    const int daysLost = GetDaysToLose(target);
    const std::string leader = LeadsInStep(group) ? group.GetName() : "";
    const bool joined = target.AddGroup(group, FreeEmpty::No);
    if (target.InterceptFactionUID == target.FactionUID && target.GetUnitByUID(target.InterceptUnitUID))
        target.ClearInterceptTarget();
    // Joining has renewed the rest, but for what a headquarters makes of the corps that it has now.
    if (target.IsPlainStack())
        MendPath(target);
    else
        target.Update(UpdateLevel::Full);
    const bool isNamed =
        areFleets || target.IsGHQStack() || !target.CustomName.empty() || GetField(target.DebugName, 1) == name;
    if (isNamed && target.GetName() == name) std::swap(name, joinedName); // the larger has given its name
    TGameEvents& events = *OwnerOf(target).Events;
    const std::string newName = target.GetName();
    events.MakeGroupsMergedEvent(name, joinedName, target.StartSubSpace, day, newName == joinedName ? "" : newName);
    if (daysLost > 1) events.AddMessage(News::MarchBeginsAnew, target.StartSubSpace, {joinedName, Concat(daysLost)});
    if (joined && !leader.empty() && !LeadsInStep(target))
        events.AddMessage(News::StepEndsByJoining, target.StartSubSpace, {leader});
    return joined;
}

/// Whether the friend will come to where the group has been sent to meet him.
bool IsMetAhead(const TGroup& group, const TGroup& target) {
    return target.FactionUID == group.FactionUID && target.IsMoving() && !target.Path.empty() &&
           Contains(std::span(target.Path).subspan(1), group.EndSubSpace);
}

/// The days until it could be there, after the way that it has been shown. Impassable when it finds none.
int GetDaysTo(TGroup& copy, int region) {
    const ScopedValue drawn(copy.Path, copy.Path);
    if (!copy.PathExists(region, ReplacePath::No)) return Impassable;
    return copy.Path.empty() && region != copy.StartSubSpace ? Impassable : copy.GetPathCost();
}

/// A friend is met on his way. Who can't follow him goes on to where he was to be met, or back aboard when he is
/// landing. True when that merged the group into its carrier.
bool AimAt(TGroup& group, TGroup& target) {
    const bool isFriend = target.FactionUID == group.FactionUID;
    const int aim = isFriend && target.IsMoving() ? target.GetNextSubSpaceUID() : target.StartSubSpace;
    if (isFriend && group.IsMoving() && group.LinkedGroupUID == NoUID && !FindOrderedWay(group, aim)) {
        OwnerOf(group).Events->AddMessage(News::GoesOnAlone, group.StartSubSpace,
                                          {group.GetName(), target.GetName(), group.GetEndRegionName()});
        group.ClearInterceptTarget();
        return false;
    }
    group.SetDestination(aim);
    if (aim == group.StartSubSpace) {
        if (group.LinkedGroupUID != NoUID) return group.CancelMove();
        group.Path.clear();
    } else if (!group.PathExists(aim)) {
        OwnerOf(group).Events->AddMessage(isFriend ? News::CannotFollow : News::PreyOutOfReach, group.StartSubSpace,
                                          {group.GetName(), target.GetName()});
        return group.CancelMove();
    }
    if (group.Killed) return true; // the way there is closed, and it has gone back aboard
    const TPoint place = GameSim->GetCoo(group.GetFaction(), group.EndSubSpace, target.GetKind());
    group.EndX = place.X;
    group.EndY = place.Y;
    return false;
}

// --- Displacement

bool IsHostile(const TGroup& group, int region) {
    const TFaction &faction = OwnerOf(group), *owner = GameSim->Regions->GetOwner(region);
    return (owner && faction.IsEnemyOf(*owner)) ||
           GameSim->Regions->GetEnemyControl(faction, region) > ViewOf(group, region).GetOwnerControl() ||
           AnyWhere(GameSim->Regions->GetItem(region).Groups,
                    [&](const TGroup& other) { return faction.IsEnemyOfUID(other.FactionUID); });
}

/// One of the nearest regions where it can stay, by chance. It goes among enemies only if there is no other.
TRegion* DrawRefuge(const TGroup& group) {
    const int reach = group.IsLand() ? movArmyInstantRedeployDist : movFleetInstantRedeployDist;
    TRandomPntBag<TRegion> safe, hostile;
    for (int radius = 1; radius <= std::min(reach, MaxRegionListDepth) && safe.IsEmpty(); ++radius) {
        const bool isNearest = hostile.IsEmpty();
        for (int uid : RegionDefs.GetRegionsList(group.StartSubSpace, radius)) {
            if (!group.CanAllUnitsMove(uid, WithPartner::Yes)) continue;
            const bool isHostile = IsHostile(group, uid);
            if (isHostile && !isNearest) continue;
            TRegion& region = ViewOf(group, uid);
            (isHostile ? hostile : safe)
                .Add(&region, Clamp(GameSim->Regions->GetRegionValue(uid) + region.GetOwnerControl(), 1, MaxBagWeight));
        }
    }
    return (safe.IsEmpty() ? hostile : safe).Draw();
}

/// Ships are battered where they lie; troops drown, unless they stand on dry land. True when the group survives.
bool SufferStranding(TGroup& group) {
    if (group.IsLand() && RegionDefs.IsLandRegion(group.StartSubSpace)) return true;
    TGameEvents& events = *OwnerOf(group).Events;
    if (!group.IsNaval()) {
        for (int index = group.Count() - 1; index >= 0; --index)
            events.MakeUnitDrownEvent(group.GetUnit(index)->GetDisplayName(), group.StartSubSpace);
        return false;
    }
    TDamageRecord damage{.Hits = group.CountTroopUnits()};
    const bool destroyed = group.MakeDamage(damage);
    events.AddMessage(News::StrandedFleetWears, group.StartSubSpace,
                      {group.GetStartRegionName(), Concat(damage.Losses), group.GetName()});
    return !destroyed;
}

/// Snow that closes a region keeps those who are in it where they are.
bool IsSnowedIn(const TGroup& group, int regionUID) {
    return group.IsLand() && RegionDefs.IsLandRegion(regionUID) &&
           AllWhere(group.Units, [&](const TUnit& unit) { return !unit.IsRegionClosed(regionUID); });
}

bool Displace(TGroup& group) {
    const int from = group.StartSubSpace;
    if (group.CanAllUnitsMove(from, WithPartner::Yes) || group.HasFixedUnit(0) || IsSnowedIn(group, from)) return true;
    if (group.CanTransportInto(from) && GameSim->Regions->GetItem(from).IsBlocked()) return true;
    if (const LinkStatus link = group.GetLinkStatus();
        link == LinkStatus::CarrierOfMovableCargo || link == LinkStatus::ToBeUnloaded) {
        group.ClearBothLinking(MergeLinked::Yes);
        if (link == LinkStatus::ToBeUnloaded) return true;
    }

    TRegion* refuge = DrawRefuge(group);
    if (!refuge) return SufferStranding(group);
    refuge->MoveGroupInto(group);
    const TFaction* owner = GameSim->Regions->GetItem(from).LegitOwner;
    const bool hasNoLeave = owner && OwnerOf(group).GetEntryRestriction(from, Traveller::Troops) != 0;
    const TRefuge place{group.GetStartRegionName(), hasNoLeave ? owner->GetName() : ""};
    TGameEvents& events = *OwnerOf(group).Events;
    if (group.IsLand())
        events.MakeArmyDisplacedEvent(group.GetName(), from, place);
    else
        events.MakeFleetDisplacedEvent(group.GetName(), from, place);
    return true;
}

} // namespace

int FindMeetingPlace(const TGroup& group, const TGroup& friendly) {
    if (!friendly.IsMoving() || friendly.Path.Count() < 2) return friendly.StartSubSpace;
    const std::unique_ptr<TGroup> copy = CopyAfterWorks(group);
    copy->LinkedGroupUID = NoUID;
    const int works = GetDaysOfWorks(group);
    for (int stop = 0; stop + 1 < friendly.Path.Count(); ++stop)
        // On the day after its arrival it joins whoever is still there.
        if (works + GetDaysTo(*copy, friendly.Path[stop]) + 1 < GetDaysOnWay(friendly, stop + 1))
            return friendly.Path[stop];
    return friendly.Path.back();
}

bool IsLeftBehind(const TGroup& group, const TGroup& friendly) {
    const int meeting = FindMeetingPlace(group, friendly);
    if (meeting == group.EndSubSpace) return false;
    // When he has left, it is sent after him from region to region.
    for (int stop = 2; stop < friendly.Path.Count() && friendly.Path[stop - 1] != meeting; ++stop)
        if (!FindOrderedWay(group, friendly.Path[stop])) return true;
    return !FindOrderedWay(group, meeting);
}

bool TGroup::UpdateInterceptTarget(int day) {
    if (!HasInterceptTarget()) return false;
    if (IsNaval() && GetLinkingGroup()) return false; // it first waits for those who board it or land
    const TFaction* faction = GameSim->Factions->GetFactionByUID(InterceptFactionUID);
    if (!faction) {
        LogMsg({"TGroup.UpdateInterceptTarget", "Unknown faction", InterceptFactionUID}, Error);
        return false;
    }
    const TUnit* unit = faction->GetUnitByUID(InterceptUnitUID);
    TGroup* target = unit ? unit->GetParentGroup() : nullptr;
    if (!target || target == this || !target->IsSeenBy(OwnerOf(*this))) {
        const bool isFriend = InterceptFactionUID == FactionUID;
        const bool hasBeatenIt = !target && !IsMoving(); // or it fell to others where this force stands
        if (isFriend ? !target : !hasBeatenIt)
            OwnerOf(*this).Events->AddMessage(isFriend ? News::FriendLost : News::PreyLost, StartSubSpace, {GetName()});
        ClearInterceptTarget();
        return false;
    }

    if (target->StartSubSpace != StartSubSpace)
        return EndSubSpace != target->StartSubSpace && !IsMetAhead(*this, *target) && AimAt(*this, *target);
    const bool isFriend = target->FactionUID == FactionUID;
    if (isFriend && target->IsMoving() && HasFixedUnit(0)) return false; // recruits would hold it in place
    if (CancelMove()) return true;
    if (isFriend && WouldTieDown(*target)) {
        ClearInterceptTarget();
        return false;
    }
    return isFriend && !target->Killed && WouldStayTogether(*this, *target) && Join(*this, *target, day);
}

void TGroup::KeepFollowers(int leftUnitUID) const {
    const TFaction* owner = GetFaction();
    const bool isInGame = owner && owner->GetGroupByUID(UID) == this; // and no copy, nor out of an orders file
    const TUnit* other = isInGame ? GetUnitWithMostHits() : nullptr;
    if (!other) return;
    const TUnit* left = owner->GetUnitByUID(leftUnitUID);
    const bool hasLanded = IsNaval() && left && left->GetKind() == ForceKind::Land;
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* follower : faction->Groups)
            if (follower->InterceptFactionUID == FactionUID && follower->InterceptUnitUID == leftUnitUID &&
                !(hasLanded && follower->IsLand()))
                follower->InterceptUnitUID = other->UID;
}

bool TGroup::IsFollowed() const {
    const auto follows = [this](const TGroup& other) {
        return other.InterceptFactionUID == FactionUID && GetUnitByUID(other.InterceptUnitUID);
    };
    return AnyWhere(*GameSim->Factions, [&](const TFaction& faction) { return AnyWhere(faction.Groups, follows); });
}

bool TGroup::CheckLockedInstantMove() {
    return Guarded("THost.CheckLockedGroupsInstantMove", true, [&] { return Displace(*this); });
}

bool TGroup::CanChase() const {
    return AnyWhere(Units, [&](const TUnit& unit) {
        return unit.GetKind() == GetKind() && unit.IsLineUnit() && !unit.HasNoHits();
    });
}
