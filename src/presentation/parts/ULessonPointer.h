// The picture with which a lesson of the tutorial points at something.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <optional>
#include <string>

struct TLessonPointer {
    std::string Picture;
    int X = 0, Y = 0;            ///< on the screen
    std::optional<TPoint> OnMap; ///< what it means there
};

/// "Picture x y": from the right and the bottom when below 0. "Picture x y MAP": a point of the map.
std::optional<TLessonPointer> ReadLessonPointer(const std::string& text);
/// The town or the force that it means, on the screen.
std::optional<TRect> FindPointedPlace(const std::string& pointer);
/// Scrolls the map to what it points at there, unless that is in view, above panels that cover the foot of the screen.
void ScrollToPointedPlace(const std::string& pointer, int panelHeight = 0);

/// Where the lands lie in view that a text speaks of.
std::vector<TRect> FindNamedLands(const std::string& text);

/// With its rim and its stars, where it is drawn now.
std::optional<TRect> FindCounter(const class TGroup& group);
/// Those of the player in view, which he may have to take hold of.
std::vector<TRect> ListCounters();
