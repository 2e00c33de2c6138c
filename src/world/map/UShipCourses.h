// Where ships sail between two places: around the land that lies between them.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <optional>
#include <span>
#include <vector>

/// Two neighbouring regions, between which ships sail; one of them may have a harbour only.
struct TLegAtSea {
    int From, To;
    auto operator<=>(const TLegAtSea&) const = default;
};

/// From the first point to the last, through the waters of the two regions alone. The straight line where there is no
/// way.
const std::vector<TPoint>& FindShipCourse(TLegAtSea leg, TPoint from, TPoint to);

/// Where a ship on its way between the two points passes those waters, least out of its way. Nothing where there is no
/// room.
std::optional<TPoint> FindPassage(int waters, TPoint from, TPoint to);

/// The point that lies at that share (0 to 1) of the course's length.
TPoint GetPointOnCourse(std::span<const TPoint> course, double share);
