// What the player reads of the drop of a force.
#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/forces/ULandings.h"
#include "commands/forces/UMarchWarnings.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UPassengers.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

// --- What is given up

std::string TellGivenUp(const Lines& works) {
    return works.empty() ? "" : FormatLocal(GetLocalString("strWorksGivenUp"), {Join(works, ", ")});
}

/// The armies whose headquarters no longer lead those who are with the force now, such as troops aboard a fleet.
Lines ListArmiesLeft(const std::vector<const TGroup*>& armies, const TGroup& force) {
    Lines left;
    for (const TGroup* army : armies) {
        if (!army || army == &force || army == force.GetGHQGroup() || army->IsEmpty()) continue;
        if (const std::string place = TellOf("strPlaceInArmyAsWork", {army}); !Contains(left, place))
            left.push_back(place);
    }
    return left;
}

/// Within a sentence.
std::string NameOrder(int order) {
    return LowerCase(GetLocalString(Concat("strOrderName", order)));
}

Lines ListWorksGivenUp(const TGroup& joining, const TGroup& force) {
    Lines works;
    for (const int order : Works::All)
        if (joining.HasSpecOrder(order) && !force.HasSpecOrder(order)) works.push_back(NameWork(order));
    if (LeadsInStep(joining) && !LeadsInStep(force)) works.push_back(NameOrder(SpecialOrder::SynchMove));
    return works;
}

/// Of two forces that become one, only the second keeps its works, its trenches, and the place where it is to gather.
/// The works of a part that was split off before are left to the others. Whoever must stay in place ends its march,
/// recruits only for a while; and these have dug no trenches.
Lines ListGivenUp(const TGroupDrop& drop) {
    const TGroup &joining = *drop.Group, &force = *drop.Target;
    Lines works = drop.Source ? Lines() : ListWorksGivenUp(joining, force);
    if (force.IsMoving() && AnyWhere(joining.Units, &TUnit::IsHeldInPlace)) {
        if (joining.HasFixedUnit() && !joining.HasMarkedUnit())
            works.push_back(FormatLocal(GetLocalString("strMarchAsWork"), {RegionDefs.Get(force.EndSubSpace)->Name}));
        for (const int order : OrdersOfMarch)
            if (force.HasSpecOrder(order)) works.push_back(NameOrder(order));
    }
    const bool isInTraining = AllWhere(joining.Units, &TUnit::HasMarkedElement);
    if (joining.IsLand() && !isInTraining && !force.IsSheltered() && joining.Entrenchment > force.Entrenchment)
        works.push_back(GetLocalString("strTrenchesAsWork"));
    if (const int place = joining.DelayedMoveTarget; place > 0 && place != force.DelayedMoveTarget)
        works.push_back(FormatLocal(GetLocalString("strGatheringAsWork"), {RegionDefs.Get(place)->Name}));
    return works;
}

// --- What comes of it

/// Those without a general are only gathering, and a general alone needs no command.
int GetLowerPenalty(const TGroup& group, const TGroup& other) {
    int penalty = 100;
    for (const TGroup* force : {&group, &other})
        if (force->GetCommandNeed() > 0) penalty = std::min(penalty, force->GetStackCmdPenaltyDefault());
    return penalty;
}

/// Of a force that has become too large for its general.
std::string TellLackOfCommand(const TGroup& force, int penaltyBefore) {
    const int penalty = force.GetCommander() ? force.GetStackCmdPenaltyDefault() : 0;
    if (penalty <= penaltyBefore) return "";
    return FormatLocal(GetLocalString("strFightsBeyondCommand"),
                       {force.GetName(), penalty, force.GetCommandNeed(), force.GetCommandCapacity()});
}

std::string TellJoining(const TGroupDrop& drop) {
    TGroup& target = *drop.Target;
    const auto& [first, second, held, daysBefore, penalty, gathersIn, ambush, givenUp, armies] = drop.Before;
    const std::string newName = target.GetName();
    const bool keepsFirst = !drop.PartInPort && newName == first; // the larger has given its name
    const std::string &name = keepsFirst ? second : first, &joined = keepsFirst ? first : second;
    // Whoever has not marched with it yet has the whole way to the next region before him.
    const int days = daysBefore > 0 ? GetDaysLeft(target) : 0;
    Lines sentences{FormatLocal(drop.PartInPort ? strHasBoardedFleet : strGroupsMergedNoDay,
                                {name, joined, target.GetStartRegionName()})};
    if (days > daysBefore && days < Impassable)
        sentences = {FormatLocal(GetLocalString("strJoinedMarch"), {name, joined, days, daysBefore})};
    if (!drop.PartInPort && newName != joined) sentences.push_back(TellOf("strNowCalled", {&target}));
    Lines lost = givenUp;
    if (ambush && !target.HasSpecOrder(SpecialOrder::Ambush)) lost.push_back(NameOrder(SpecialOrder::Ambush));
    std::ranges::copy(ListArmiesLeft(armies, target), std::back_inserter(lost));
    sentences.insert(sentences.end(), {TellGivenUp(lost), held});
    if (const int goal = target.DelayedMoveTarget; goal > 0 && goal != gathersIn)
        sentences.push_back(FormatLocal(GetLocalString("strAllGoOnTo"), {RegionDefs.Get(goal)->Name}));
    sentences.push_back(TellLackOfCommand(target, penalty));
    return JoinSentences(sentences);
}

std::string TellMeeting(const TGroupDrop& drop) {
    const TGroup &group = *drop.Group, &target = *drop.Target;
    const bool isAtGoal = drop.To == target.EndSubSpace;
    const char* joins = isAtGoal ? "strWillJoinAtGoal" : "strWillJoinMarch";
    // In a harbour nobody boards a fleet that stays there.
    const bool staysInPort = isAtGoal && group.IsLand() && target.IsNaval() && RegionDefs.IsLandRegion(drop.To);
    return JoinSentences({FormatLocal(GetLocalString(drop.IsThere() ? "strWaitsForMarch" : joins),
                                      {group.GetName(), target.GetName(), RegionDefs.Get(drop.To)->Name}),
                          staysInPort ? GetLocalString("strBoardsIfItSailsOn") : "", GetFixedText(group)});
}

/// Empty for a fleet that lands troops, which is told of whatever brings it there.
std::string TellMeetingInPort(const TGroup& group, const TGroup& other) {
    if (group.IsNaval() && !ListPassengers(group).empty()) return "";
    return FormatLocal(GetLocalString(group.IsNaval() ? "strWillMeetTroops" : "strWillMeetFleet"),
                       {group.GetName(), other.GetStartRegionName(), other.GetName()});
}

std::string TellPursuit(const TGroup& group, const TGroup& target) {
    const bool canFight =
        group.CanChase() && group.IsNaval() == target.IsNaval() && group.GetFaction()->IsAtWarWith(target.GetFaction());
    if (canFight && group.Posture == Posture::Offensive)
        return FormatLocal(StrIntercept, {GetKnownName(target), group.GetName()});
    const bool shadows = canFight && GetForcedAttackOnWayText(group).empty();
    return FormatLocal(GetLocalString(shadows ? "strWillShadowForce" : "strWillFollowForce"),
                       {group.GetName(), GetKnownName(target)});
}

std::string TellFollowing(const TGroupDrop& drop) {
    const TGroup &group = *drop.Group, &target = *drop.Target;
    if (!drop.IsOnFriend()) return TellPursuit(group, target);
    if (drop.PartInPort) return TellMeetingInPort(group, target);
    if (!drop.Quarry) return TellWhoWouldStay(group, target);
    // Whoever joins a force that is besieged or held in place shares its lot.
    return JoinSentences({TellOf("strWillJoinForce", {&group, &target}), GetFixedText(target),
                          group.IsLand() && target.IsBesieged() ? TellSiege(drop.To) : ""});
}

std::string TellDeed(const TGroupDrop& drop) {
    const TGroup &group = *drop.Group, *target = drop.Target;
    switch (drop.Deed) {
    case DropDeed::EndsShipping: return drop.IsThere() ? strAbortingDisembark : strLoadingGrpNewOp;
    case DropDeed::Joins: return TellJoining(drop);
    case DropDeed::Boards:
        return JoinSentences({FormatLocal(strWillBoardFleet, {group.GetName(), target->GetName()}),
                              TellGivenUp(ListArmiesLeft({group.GetGHQGroup()}, *target))});
    case DropDeed::Meets: return TellMeeting(drop);
    case DropDeed::Follows: return TellFollowing(drop);
    default: return drop.Remark;
    }
}

} // namespace

std::string TellOf(std::string_view key, std::initializer_list<const TGroup*> forces) {
    Lines names;
    for (const TGroup* force : forces) names.push_back(force->GetName());
    return FormatLocal(GetLocalString(key), names);
}

std::string TellOfEmptyHarbour(int region) {
    return FormatLocal(GetLocalString("strNobodyInHarbour"), {RegionDefs.Get(region)->Name});
}

std::string TellOfForeigners(const TGroup& group, const TGroup& target) {
    // Enemies in one region fight by their postures.
    const bool isEnemy = group.GetFaction()->IsAtWarWith(target.GetFaction());
    return FormatLocal(GetLocalString(isEnemy ? "strAttacksHere" : "strJoinsNoForeigners"),
                       {group.GetName(), GetKnownName(target)});
}

std::string TellWhoWouldStay(const TGroup& group, const TGroup& other) {
    return group.MayEverMarch() ? TellOf("strStaysApart", {&other, &group}) : TellOf("strStaysApart", {&group, &other});
}

TBeforeJoining NoteBeforeJoining(const TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    TGroup& target = *drop.Target;
    const std::string fixed = GetFixedText(group), held = GetFixedText(target);
    return {.Name = group.GetName(),
            .Joined = target.GetName(),
            .Held = fixed.empty() || held.empty() ? fixed + held : "",
            .Days = GetDaysLeft(target),
            .Penalty = group.IsNaval() == target.IsNaval() ? GetLowerPenalty(group, target) : 100,
            .GathersIn = group.DelayedMoveTarget,
            .Ambush = group.HasSpecOrder(SpecialOrder::Ambush) || target.HasSpecOrder(SpecialOrder::Ambush),
            .GivenUp = ListGivenUp(drop),
            .Armies = {group.GetGHQGroup(), target.GetGHQGroup()}};
}

std::string TellDrop(const TGroupDrop& drop) {
    return JoinSentences({TellDeed(drop), drop.EndsShelling ? TellGivenUp({GetLocalString("strShellingAsWork")}) : ""});
}
