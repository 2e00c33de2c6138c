// Starting the foundation, and bringing it back to its first state.
#pragma once

/// Once the paths are set: the stopwatches, the logs under their start-up names, and the aliases.
void StartFoundation();

/// Resets the logs, aliases, file cache, UID counters, dice, calendar, fonts, display and clock, and frees retired
/// objects. Paths, settings, localised texts and the log listener stay.
void ResetFoundation();
