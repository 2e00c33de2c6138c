// What awaits a force where it arrives, and on its way.
#pragma once

#include <vector>

class TGroup;
class TRegion;
class TUnit;

// --- On arrival: forces/marching/UGroup_Arrival.cpp

/// Whether it goes over to the attack against its orders when the turn begins, or when it arrives.
bool IsForcedToAttack(const TGroup& group);
enum class ReasonToAttack {
    None,
    WayIn,   ///< whoever lands there, or comes over a river, has to attack, also when he is passive
    Foothold ///< line troops fight for the land where their side holds nothing, unless they are passive
};
/// Where it came from, or NoUID for who goes back the way he came: beaten troops need not fight to be let go.
int GetContestedWayIn(const TGroup& group);
/// What makes it fight for the land there, when it comes from that region (NoUID: when it is there).
ReasonToAttack FindReasonToAttack(const TGroup& group, int from, const TRegion& view);
/// The same for troops that are still aboard.
bool HaveToFightAshore(const std::vector<TUnit*>& troops, const TRegion& shore);

/// All of it was sent here in this turn, at once: it left its shelter and its trenches elsewhere.
bool IsRedeployed(const TGroup& group);
/// The trenches that it has again when it goes back into the town where it began the turn.
int GetTrenchesInside(const TGroup& group);
/// The group is made of theirs: it began the turn in the same shelter and trenches.
void ShareStartOfTurn(TGroup& group, const TGroup& others);

// --- On the way: forces/groups/UGroup_Strength.cpp

/// The percent of its power that it will lack when it arrives, if it has enough to eat and the weather holds.
int ForecastLossOnMarch(const TGroup& group);
