// The pictures of the map: each region in summer and winter, cut from one painted sheet, and small maps of the whole.
#pragma once

#include "makegame/map/MapShapes.h"
#include "makegame/pictures/PictureList.h"

namespace makegame {

/// The map made small, with pictures that lie on it.
struct TMapView {
    int Width, Height;

    TPixel PlaceOf(TPixel point, const TGrid& grid) const {
        return {point.X * Width / (grid.Width * grid.CellSize), point.Y * Height / (grid.Height * grid.CellSize)};
    }
    /// In pixels of the view; of the points, each lies inside.
    TPictureArea AreaOf(const TPictureArea& area, const TGrid& grid) const;
};
inline constexpr TMapView Minimap{280, 210}, WarMap{688, 516}, StoryMap{616, 462};

/// An area that is coloured on the war map.
struct TAreaOutline {
    int Area;
    std::string Picture;
    TPixel Place, Mark; ///< of the picture, and of the sign of a decision on it
    TPictureArea Box;
};
/// Of the mid areas with land.
std::vector<TAreaOutline> AreaOutlines(const TMapPlan& plan, const std::vector<TShape>& regions);

/// Lists them, so that windows can show them; they are painted by the function below.
void ListMapPictures(const TMapPlan& plan, const std::vector<TShape>& regions, TPictureList& list);

/// Paints into the graphics folder, unless all that the map is painted from is as it was. `painters` stands for the
/// painting code.
void PaintMap(const TMapPlan& plan, const std::vector<paint::TNation>& nations, const Path& folder,
              const std::string& painters);

} // namespace makegame
