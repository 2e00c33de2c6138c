// How a fleet puts its troops ashore: from which waters, and what awaits them there.
#pragma once

#include <string>
#include <vector>

class TGroup;
class TUnit;

/// The water from which the fleet can put troops ashore, and which it reaches first. NoUID without one.
int FindLandingWater(const TGroup& fleet, int shore);
/// Of a fleet that sails to such a water: there it puts them ashore. Gives what the player reads of it.
std::string LandFromAfar(TGroup& fleet, int shore, const std::vector<TUnit*>& troops);

/// To whoever will be inside the walls.
std::string TellSiege(int region);
/// A harbour parts ships and troops, who are then inside its walls if it has any. Empty for a fleet that goes
/// elsewhere.
std::string GetLandingInPortText(const TGroup& fleet);
