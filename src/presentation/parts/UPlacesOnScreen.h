// Where windows and panels lie over the map.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <vector>

/// Where on the screen lies what opens and closes round the map. The bars always stay.
std::vector<TRect> ListPanelsOnMap();
/// With messages and the bars, between which wide screens leave a gap.
std::vector<TRect> ListCoversOfMap();
