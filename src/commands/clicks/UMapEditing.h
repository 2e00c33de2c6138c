// Moving the places and pictures of a region by keys, for those who make maps. The console switches it on.
#pragma once

#include "foundation/maths/UGeometry.h"

/// `key` is a key of the number pad: 2, 4, 6 and 8 point down, left, right and up. All act on the region under the
/// mouse, and write what they change into its file.
void MoveRegionCooSlot(int slot, int key);
void MoveDoodad(int index, int key);
void MoveDynGx(int index, int key);
void SetHarborFacing(int facing);

/// Until it is written, the region's file keeps the old place.
void ShowRegionPlace(int region, int slot, TPoint place);
void WriteRegionPlace(int region, int slot);
