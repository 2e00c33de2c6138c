// What the game adds to each frame: the steps of the map and the panels, in their order.
#pragma once

#include "drawing/UThing.h"

/// The panels that are open, with the map in its own, the status line and the progress of a hosted turn.
void ExportFrontEnds(TListThings& list);
/// Puts the buttons on them. Runs after all steps, since these move and change panels.
void ExportVisibleButtons();

/// Runs all steps. One that fails is logged and ends this frame's export.
void ExportData(TListThings& list);

/// After the view has moved: which regions are in it.
void CalcExportedRegions();

/// Shows the lines once the mouse has rested. `plain` lines go to the tooltip window, if there is one.
void ShowDelayedToolTip(TListThings& list, const Lines& lines, bool plain);
