// Works, farms, mines and the other structures: small sights in the manner of the towns.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

/// About 90 wide and 64 high round x, y, which is the middle of its ground. Throws for an unknown name.
void DrawSite(TPen& pen, std::string_view name, double x, double y, double scale = 1);

} // namespace paint
