// What all that stands on the map shares: whether a region is shown, and the pulse of selected things.
#pragma once

/// The player has explored it, or everything is shown.
bool IsRegionExplored(int region);
/// A length on the map that takes so many pixels of the window. What is written keeps its size when the map is zoomed.
int Unzoomed(int pixels);
/// Rises from 0 to 255 and falls again once a second.
int Pulse();
