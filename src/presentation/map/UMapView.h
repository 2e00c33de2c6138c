// What all that stands on the map shares: whether a region is shown, and the pulse of selected things.
#pragma once

/// The player has explored it, or everything is shown.
bool IsRegionExplored(int region);
/// Rises from 0 to 255 and falls again once a second.
int Pulse();
