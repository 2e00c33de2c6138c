// A campaign of The Narrows in which Caldrevin has enemies: at war with one, or in a crisis with the League.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"

/// Nobody is played by the computer, every general is active, the march into enemy land tires nobody, and nobody
/// retreats, so that battles come as planned.
class AtWar : public Commander {
public:
    /// From the second turn on, which has begun. `more` are lines of the event that starts the war.
    AtWar(TSize window, std::string_view enemy, std::string_view settings = {}, const Lines& more = {},
          const std::function<void(TGameFiles&)>& change = {});

    /// Sends the force there turn by turn, until `isOver` or for some turns. That may be in the middle of one.
    bool MarchUntil(std::string_view force, std::string_view region, const std::function<bool()>& isOver);
};

/// Lines of a script that gives a nation a force: "Land" or "Nav", with the units "LineBrigade" and so on.
Lines RaiseForce(std::string_view nation, std::string_view region, std::string_view kind,
                 std::initializer_list<std::string_view> units, std::string_view posture = "Offensive");

/// The League challenges Caldrevin over Palmreach, or has done so and the crisis is over. Gives the message that opens
/// its window.
TGameEvent& ChallengeOverPalmreach(DiploState state);
