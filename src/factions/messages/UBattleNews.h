// Which messages tell of a battle, and what they keep about the town that it was fought for.
#pragma once

class TGameEvent;

enum HeldOut {
    TownNotHeld = 0,
    TownNotStormed = 1, ///< it was fought outside, and the loser still holds the town
    TownBeatOffStorm = 2,
};

// --- factions/messages/UGameEvent_ComplexMakers.cpp

/// Once the day's towns have fallen: whether those whom we have beaten, or friends of theirs, still hold the one beside
/// the field.
void ReviewVictories(int day);

// --- factions/messages/UGameEvent_Text.cpp

/// Won, lost or drawn; it holds the report.
bool TellsOfBattle(const TGameEvent& message);
