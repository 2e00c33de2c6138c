// Where a window lies clear of what else is to be seen.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <vector>

/// Whether one covers a part of the other.
bool DoMeet(const TRect& first, const TRect& second);

int GetArea(const TRect& rect);
/// Of what both cover.
int GetSharedArea(const TRect& first, const TRect& second);

/// `wanted`, if it covers none of the others; else the nearest place within the bounds that does. Where there is none,
/// that which leaves most of each. One that is listed twice counts twice.
TRect FindClearPlace(const TRect& wanted, const TRect& bounds, const std::vector<TRect>& others);
