// The mood of a region's people, which is drawn anew once a year, and what it does to the troops among them.
#pragma once

#include <span>

/// How likely each mood is among people so content, from Behaviour::Enthusiast on.
std::span<const int> GetMoodChances(int contentment);

/// How fast troops recover and recruits train there, in percent.
int GetRecoveryPercent(int behaviour);
