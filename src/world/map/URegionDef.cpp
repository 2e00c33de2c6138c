// Questions to a region definition: its present terrain, its pictures, and whether it holds a point.
#include "world/map/URegionDef.h"

#include "foundation/UGlobConst.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UText.h"
#include "rules/UTerrainDef.h"
#include "world/regions/URegionCommon.h"

namespace {

std::string DefaultBitmapName(int uid) {
    return PadLeft(Concat(uid), 5, '0') + "Region.bmp";
}

} // namespace

int TRegionDef::GetTerrainType() const {
    const TRegionCmn* record = TRegionCmns::FindInPlay(UID);
    if (!record) return TerrainType;
    for (auto image = record->DynImages.rbegin(); image != record->DynImages.rend(); ++image)
        if (TerrainDefs.TryGet(image->Terrain)) return image->Terrain;
    return TerrainType;
}

const TTerrainDef* TRegionDef::GetTerrainDef() const {
    return TerrainDefs.Get(GetTerrainType());
}

const std::string& TRegionDef::GetBitmapName() {
    if (Bitmap.empty()) Bitmap = DefaultBitmapName(UID);
    return Bitmap;
}

const std::string& TRegionDef::GetWinterBitmapName() {
    if (WinterBmp.empty()) WinterBmp = Concat(WinterImagePrefix, DefaultBitmapName(UID));
    return WinterBmp;
}

bool TRegionDef::Contains(int x, int y) const {
    if (x < PolyMinX || x > PolyMaxX || y < PolyMinY || y > PolyMaxY) return false;
    return PointInPolygon(Polygon.ToPointArray(), {x, y});
}

void TRegionDef::MakeRoomFor(std::string_view image, int x, int y) {
    std::optional<TSize> size = Display().ImageSize(image);
    if (!size) size = Display().ImageSize(NoImage).value_or(TSize{});
    DrawMinX = std::min(DrawMinX, x);
    DrawMinY = std::min(DrawMinY, y);
    DrawMaxX = std::max(DrawMaxX, x + size->Width);
    DrawMaxY = std::max(DrawMaxY, y + size->Height);
}
