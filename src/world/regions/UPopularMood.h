// The mood of a region's people, which is drawn anew from time to time, and what it does to the troops among them.
#pragma once

#include <optional>
#include <span>

/// Whether the people grow, move and change their minds by themselves, in phases of that period.
bool IsSocietyAlive(int period);

/// From that turn on until the one in which all moods are drawn anew. Nothing when they stay for good.
std::optional<int> CountTurnsToNewMoods(int turn);

/// How likely each mood is among people so content, from Behaviour::Enthusiast on.
std::span<const int> GetMoodChances(int contentment);

/// Whether people so content are likely to turn against their nation in one region of ten, or more.
bool MayProtest(int contentment);

/// How fast troops recover and recruits train there, in percent.
int GetRecoveryPercent(int behaviour);
