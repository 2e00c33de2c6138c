// Shapes of regions on the small maps of the windows.
#pragma once

#include "gui/UZekButton.h"
#include "presentation/map/UMapView.h"

class TArea;

inline constexpr int ShapeLevel = 1; ///< above the window; what else a map tells lies higher

/// Lays the region's shape on its place, in that colour.
void LayOnMap(TZekImage& shape, const TZekImage& map, int region, TColor color);

/// Lays an area's shape on its place, or with "_Ring" or "_Border" the line round it. Hidden for an area without any.
void LayAreaOnMap(TZekImage& shape, const TZekImage& map, const TArea& area, std::string_view kind);

/// Round the land that a window tells of.
class TGoldenRing {
public:
    /// So many levels above the window. Without an area there is none.
    void Show(const TZekImage& map, const TArea* area, int level);

private:
    TZekImage* Image = nullptr;
};

/// Regions of a small map in colours of their own.
class THeldLandLayer {
public:
    /// Land that another nation has taken, in the colour of that nation.
    void Show(const TZekImage& map);
    void Paint(const TZekImage& map, const std::vector<THeldLand>& land);

private:
    std::vector<TZekImage*> Shapes; ///< used again
};
