// What the rules of groups share.
#pragma once

#include "factions/messages/UNews.h"
#include "forces/UForceRules.h"

// --- For rules that cannot go on without them; these throw

inline TFaction& OwnerOf(const TGroup& group) {
    return Need(group.GetFaction(), "faction of the group");
}

/// The group's faction's view of a region.
inline TRegion& ViewOf(const TGroup& group, int regionUID) {
    return OwnerOf(group).Regions->At(regionUID);
}

inline TRegion& HomeOf(const TGroup& group) {
    return ViewOf(group, group.StartSubSpace);
}

/// An ability's first parameter, and so much more for each level above the first.
inline int ValueByLevel(const TAbiSubU& ability, int perLevel) {
    return ability.Def->GetParam0() + perLevel * (ability.Value - 1);
}

/// 0 without a commander.
inline int StrategicRatingOf(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return commander ? commander->StrategicRating() : 0;
}

/// DebugName of the force with which the unit went aboard or was lent, by which that keeps a name from a script.
inline std::string& ForceRecordOf(TUnit& unit) {
    return unit.SpareText1;
}

/// It will need the name of its force when it is called home.
inline bool ServesAbroad(const TUnit& unit) {
    const int lender = unit.GetPrevOwnerFactionUID();
    return lender != NoUID && lender != unit.FactionUID;
}

// --- The march: forces/marching/UGroup_Movement.cpp

void TellOfClosedWay(const TGroup& group, int closedUID = NoUID);

/// Enemies who command the region keep the group from going on to that one.
bool IsHeldByFront(const TGroup& group, int nextUID);

/// The days until it is at each stop of that way.
std::vector<int> ForecastStops(const TGroup& group, const TIntList& way);

// --- Keeping step: forces/marching/UGroup_Transport.cpp

/// Those who march in step with it from where it stands, and for whom it will wait.
TListGroups ListPartners(const TGroup& group);

/// Under the chain of command only those who belong to an army wait for each other.
bool CanKeepStep(const TGroup& group);

// --- Each in its own file: forces/groups/UGroup_Trenches.cpp, UGroup_Update.cpp, UGroup_Strength.cpp, UGroup_Split.cpp

/// Then it can dig deeper trenches.
bool HasArtillery(const TGroup& group);

/// With other units, or in new weather, the old path may be closed to it.
void MendPath(TGroup& group);

/// Lets a copy recover for so many days as a part of that group, which may be the fleet that carries it. Whoever is
/// fresh stays so, also at sea.
void RestCopy(TGroup& copy, const TGroup& group, int regionUID, int days);

/// Whoever joins it, it keeps the name that a script gave it: from now on that belongs to a group of this size in this
/// place.
void KeepScriptedName(TGroup& group);
