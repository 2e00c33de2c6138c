// What wins a game by objectives: factions/politics/UFaction_Victory.cpp
#pragma once

class TFaction;

/// Under the other rules, objectives and towns only bring victory points.
bool IsWonByObjectives();
/// Whether its objectives and towns would win the game if this were the last turn.
bool HoldsEnoughToWin(const TFaction& nation);
