// The pictures of the map: each region in summer and winter, cut from one painted sheet, and the small map.
#pragma once

#include "makegame/map/MapPlan.h"
#include "makegame/pictures/kit/Nations.h"

namespace makegame {

/// Paints into the graphics folder, unless all that the map is painted from is as it was. `painters` stands for the
/// painting code.
void PaintMap(const TMapPlan& plan, const std::vector<paint::TNation>& nations, const Path& folder,
              const std::string& painters);

} // namespace makegame
