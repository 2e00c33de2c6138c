// The small tests and searches that the rules of regions ask of groups again and again.
#pragma once

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

inline bool IsOfKind(const TGroup& group, int kind) {
    return kind == AnyKind || group.GetKind() == kind;
}

inline bool IsPassive(const TGroup& group) {
    return group.Posture == Posture::Passive;
}

inline bool IsOffensive(const TGroup& group) {
    return group.Posture == Posture::Offensive;
}

inline bool IsIgnored(const TGroup& group, PassiveGroups passive) {
    return passive == PassiveGroups::Ignored && IsPassive(group);
}

inline bool IsOnSide(const TGroup& group, WallSide side) {
    return side == WallSide::Any || group.IsSheltered() == (side == WallSide::Inside);
}

/// An army at sea, or a fleet in port.
inline bool IsOutOfItsElement(const TGroup& group, int region) {
    return RegionDefs.IsLandRegion(region) ? group.IsNaval() : group.IsLand();
}

inline bool HasTarget(const TGroup& group) {
    return group.TargetFactionUID != NoUID;
}

/// How the group's faction stands to the other.
inline bool StandsInRelation(const TGroup& group, Relation relation, const TFaction* faction) {
    const TFaction* own = group.GetFaction();
    return own && StandsInRelation(*own, relation, faction);
}

inline bool IsEnemyOf(const TGroup& group, int factionUID) {
    const TFaction* own = group.GetFaction();
    return own && own->IsEnemyOfUID(factionUID);
}

inline bool IsAllyOf(const TGroup& group, int factionUID) {
    const TFaction* own = group.GetFaction();
    return own && own->IsAllyOfUID(factionUID);
}

/// Unless the list has it already.
inline void AddFactionOf(const TGroup& group, std::vector<TFaction*>& factions) {
    if (TFaction* faction = group.GetFaction(); faction && !Contains(factions, faction)) factions.push_back(faction);
}

inline int SumPatrol(const TGroup& group) {
    return SumOver(group.Elements(), &TSubUnit::Patrol);
}

/// The commander's best ability of a kind: as a leader, else as one that serves the group.
inline const TAbiSubU* GetCommandersAbility(const TGroup& group, int abilityKind) {
    const TSubUnit* commander = group.GetCommander();
    if (!commander) return nullptr;
    const TAbiSubU* ability = group.GetBestCommanderAbility(abilityKind);
    return ability ? ability : commander->GetBestAbility(Appliance::Group, abilityKind);
}

/// The first of the highest value among those that pass the test.
template <class Test, class Value>
TGroup* FindBestGroup(const TListGroups& groups, Test test, Value value) {
    TGroup* best = nullptr;
    int highest = 0;
    for (TGroup* group : groups) {
        if (!test(*group)) continue;
        if (const int own = value(*group); !best || own > highest) {
            best = group;
            highest = own;
        }
    }
    return best;
}

/// Who of two commands. Of equals it is the older record: the order of the groups changes when a game is loaded.
inline bool TakesCommandOf(const TSubUnit& leader, const TSubUnit& other, int kind, HQRule rule) {
    return leader.LeaderIsPrevalent(&other, kind, rule) ||
           (leader.UID < other.UID && !other.LeaderIsPrevalent(&leader, kind, rule));
}

/// Of the leaders that `leaderOf` gives, the one who would command all the others.
template <class LeaderOf>
TSubUnit* FindPrevailingLeader(const TListGroups& groups, int kind, LeaderOf leaderOf) {
    TSubUnit* best = nullptr;
    for (TGroup* group : groups)
        if (TSubUnit* leader = leaderOf(*group); leader && (!best || TakesCommandOf(*leader, *best, kind, HQRule::Yes)))
            best = leader;
    return best;
}
