// What awaits a force where it arrives.
#pragma once

class TGroup;
class TRegion;
class TUnit;

/// Whether it goes over to the attack against its orders when the turn begins, or when it arrives.
bool IsForcedToAttack(const TGroup& group);
/// Whether it has to fight for the land: line troops attack where their side holds nothing, unless they are passive.
bool NeedsFoothold(const TGroup& group, const TRegion& view);
/// Whoever lands there, or comes over a river, has to attack, also when he is passive.
bool FightsItsWayIn(const TGroup& group, int from, const TRegion& view);
/// The same for troops that are still aboard.
bool HaveToFightAshore(const std::vector<TUnit*>& troops, const TRegion& shore);
