// What the game adds to each frame: the panels with the map in theirs, then the steps in their order.
#pragma once

#include "drawing/UThing.h"
#include "world/regions/URegionRecord.h"

/// The panels that are open, the status line and the progress of a hosted turn: presentation/UFrontEnds.cpp
void ExportFrontEnds(TListThings& list);
/// The place of the notice that the classic panels show over the map.
std::optional<TRect> FindNotice();
/// The right edge of the place below the classic bar for the view of the land, shown or not; 0 where it has none:
/// presentation/classic/UMainBar.cpp
int FindLandPictureEnd();
/// Puts the buttons on them. Runs after all steps, since these move and change panels.
void ExportVisibleButtons();
/// Darkens what lies behind a window, and leaves out what would look out at its rims: presentation/UBehindWindows.cpp
void SetOffWindows(TListThings& list);
/// The windows, letters and lessons of the last frame, on the screen, and whether the map lay in the dark behind them.
struct TWindowsOnMap {
    std::vector<TRect> Places;
    bool DarkenMap = false;
};
const TWindowsOnMap& GetWindowsOnMap();

/// Runs all steps of the table in presentation/UExport.cpp. One that fails is logged and ends this frame's export; so
/// does one that draws frames itself, since this frame is out of date then.
void ExportData(TListThings& list);

/// The map itself, on the thing of the panel MAINMAP: presentation/map/UMainMap.cpp
void ExportMainMap(TThing& map, TListThings& list);

/// Finds the regions that are in view. Whoever moves the view or loads a world calls it.
void CalcExportedRegions(ForceRebuild borders = ForceRebuild::No);
/// The same when the view has moved since.
void RefreshExportedRegions();
/// The same as GameSim->IsExportedRegion, without a search.
bool IsRegionInView(int regionUID);

/// Reads the picture of the nearest region out of view that has none yet, so that the map scrolls smoothly. False when
/// all around are there. In presentation/map/UMainMap.cpp.
bool ReadNextRegionPicture();
/// Loads the pictures of a small map before it opens, if the player wants that; the display tells again of the opened
/// map when they are there. In presentation/classic/UProgressPanel.cpp.
bool StartPreloading();

/// Whether the mouse has rested long enough. Long hints are put together only then. In presentation/UMouseHints.cpp.
bool IsToolTipDue();
/// Shows the lines once the mouse has rested. `plain` lines go to the tooltip window, if there is one. In
/// presentation/UMouseHints.cpp.
void ShowDelayedToolTip(TListThings& list, const Lines& lines, bool plain);
