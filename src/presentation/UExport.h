// What the game adds to each frame: the steps of the map and the panels, in their order.
#pragma once

#include "drawing/UThing.h"

/// Runs all steps. One that fails is logged and ends this frame's export.
void ExportData(TListThings& list);

/// Shows the lines once the mouse has rested. `plain` lines go to the tooltip window, if there is one.
void ShowDelayedToolTip(TListThings& list, const Lines& lines, bool plain);
