// Laying the shapes of regions on a small map.
#include "windows/nation/UMapShapes.h"

#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

int PlaceOnMap(int onWarMap, const TZekImage& map) {
    const std::optional<TSize> warMap = Display().ImageSize("Warmap.png");
    return warMap && warMap->Width > 0 ? Round(double(onWarMap) * map.Width / warMap->Width) : onWarMap;
}

/// The shapes are cut out of the war map, where each begins at a whole pixel.
TPoint GetPlaceOfShape(const TRegionDef& region, const TZekImage& map) {
    const TSize warMap = Display().ImageSize("Warmap.png").value_or(TSize{map.Width, map.Height});
    return {PlaceOnMap(region.X * warMap.Width / std::max(sysGameSimWidth, 1), map),
            PlaceOnMap(region.Y * warMap.Height / std::max(sysGameSimHeight, 1), map)};
}

} // namespace

void LayOnMap(TZekImage& shape, const TZekImage& map, int region, TColor color) {
    const TPoint place = GetPlaceOfShape(*RegionDefs.Get(region), map);
    shape.SetImage(GetShapeOf(region));
    shape.ScalePercent = GetShapeScale(map.Width);
    shape.Left = map.Left + place.X;
    shape.Top = map.Top + place.Y;
    shape.Color = color;
}

void LayAreaOnMap(TZekImage& shape, const TZekImage& map, const TArea& area, std::string_view kind) {
    const std::string& outline = area.OutlineImg;
    const std::string picture = Concat(StripLastExtension(outline), kind, ".png");
    const auto inner = Display().ImageSize(outline), outer = Display().ImageSize(picture);
    shape.Show(area.Hierarchy == AreaLevel::Mid && inner && outer);
    if (!shape.Visible) return;
    shape.SetImage(picture);
    shape.ScalePercent = GetShapeScale(map.Width);
    // Whole percents would lay it some pixels beside the land at the far end of the map.
    const auto place = [&](int corner, int innerSize, int outerSize) {
        return PlaceOnMap(corner - (outerSize - innerSize) / 2, map);
    };
    shape.Left = map.Left + place(area.CooX, inner->Width, outer->Width);
    shape.Top = map.Top + place(area.CooY, inner->Height, outer->Height);
}

void TGoldenRing::Show(const TZekImage& map, const TArea* area, int level) {
    if (!Image) {
        Image = &Widgets.Add<TZekImage>(*map.Form, "imgGoldenRing");
        Image->LevelOffset = level;
        Image->ImageUID = NoUID;
        Image->Color = AmberColor;
    }
    Image->Hide();
    if (area) LayAreaOnMap(*Image, map, *area, "_Ring");
}

void THeldLandLayer::Show(const TZekImage& map) {
    Paint(map, FindHeldLand());
}

void THeldLandLayer::Paint(const TZekImage& map, const std::vector<THeldLand>& land) {
    for (TZekImage* shape : Shapes) shape->Clear();
    while (Shapes.size() < land.size()) {
        Shapes.push_back(&Widgets.Add<TZekImage>(*map.Form, Concat("ImgLand", Shapes.size())));
        Shapes.back()->LevelOffset = ShapeLevel;
        Shapes.back()->ImageUID = NoUID;
    }
    for (std::size_t index = 0; index < land.size(); ++index) {
        LayOnMap(*Shapes[index], map, land[index].Region, land[index].Color);
        Shapes[index]->SetImage(GetHeldLandPicture(land[index].Region));
    }
}
