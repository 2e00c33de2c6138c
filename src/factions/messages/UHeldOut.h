// What the message of a battle keeps about the town that it was fought for.
#pragma once

enum HeldOut {
    TownNotHeld = 0,
    TownNotStormed = 1, ///< it was fought outside, and the loser still holds the town
    TownBeatOffStorm = 2,
};
