// How a fleet puts its troops ashore: from which waters, and what awaits them there.
#pragma once

#include "world/URegionTypes.h"

#include <optional>
#include <string>
#include <vector>

class TGroup;
class TUnit;

/// All the troops of a fleet.
struct TLanding {
    std::vector<TUnit*> Troops;
    int Water = NoUID;   ///< from which they land, if the fleet has to sail there first
    std::string Refusal; ///< otherwise empty
};
/// What comes of a fleet with troops that is sent to a shore where it can't lie, or from beside it to an army of its
/// own that marches on from there. Nothing of any other: a harbour is the quicker way, and leads behind its walls.
std::optional<TLanding> DecideLanding(const TGroup& fleet, int shore, const TGroup* army = nullptr);
/// Of a fleet that sails to such a water: there it puts them ashore. Gives what the player reads of it.
std::string LandFromAfar(TGroup& fleet, int shore, const std::vector<TUnit*>& troops);

/// To whoever will be inside the walls.
std::string TellSiege(int region);
/// A harbour parts ships and troops, who are then inside its walls if it has any. Empty for a fleet that goes
/// elsewhere.
std::string GetLandingInPortText(const TGroup& fleet);
