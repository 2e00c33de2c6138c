// Pictures that are put on a region during the game, and may change its terrain.
#include "foundation/texts/UText.h"
#include "world/map/URegionDef.h"
#include "world/regions/URegionRecord.h"

namespace {

constexpr int EntryFields = 12;

// A pair of these in place of X and Y names a place in the region.
constexpr int NearSide = -999, FarSide = -998, OtherAxis = -1;

/// From the top left corner of the region's own picture.
TPoint ResolvePlace(const TRegionDef& def, int x, int y) {
    const TPoint centre{def.XC - def.X, def.YC - def.Y};
    const int left = def.PolyWidth / 4, top = def.PolyHeight / 4;
    if (x == NearSide && y == NearSide) return centre;
    if (x == OtherAxis && y == NearSide) return {left, centre.Y};
    if (x == NearSide && y == OtherAxis) return {centre.X, top};
    if (x == OtherAxis && y == FarSide) return {left + def.PolyWidth / 2, centre.Y};
    if (x == FarSide && y == OtherAxis) return {centre.X, top + def.PolyHeight / 2};
    return {x, y};
}

} // namespace

void TRegionCmn::AddDynGraphic(const TDynImage& image) {
    // An empty field would be passed over, and the layer read as the tooltip.
    std::string entry = Concat(image.Image, '|', image.AltImage, '|', image.Terrain, '|', image.X, '|', image.Y, '|',
                               NullIfEmpty(image.Tooltip), '|', image.Layer, "|PH1|PH2|PH3|PH4|PH5");
    if (Contains(DynGraphics, entry)) return;
    DynGraphics.push_back(std::move(entry));
    BuildDynGraphics();
}

void TRegionCmn::RemoveDynGraphics(std::string_view text) {
    std::erase_if(DynGraphics, [&](const std::string& entry) { return ContainsStr(entry, text); });
    BuildDynGraphics();
}

std::string TRegionCmn::GetDynGraphicsText() const {
    std::string packed;
    for (auto entry = DynGraphics.rbegin(); entry != DynGraphics.rend(); ++entry) packed += *entry + BlockDelimiter;
    return std::string(NullIfEmpty(packed));
}

void TRegionCmn::SetDynGraphicsText(std::string_view packed) {
    DynGraphics.clear();
    for (const std::string_view entry : Fields(packed, BlockDelimiter))
        if (CountFields(entry) == EntryFields) DynGraphics.emplace_back(entry);
    BuildDynGraphics();
}

void TRegionCmn::BuildDynGraphics() {
    DynImages.clear();
    TRegionDef& def = GetDef();
    for (const std::string& entry : DynGraphics) {
        const TPoint place = ResolvePlace(def, GetIntField(entry, 4), GetIntField(entry, 5));
        DynImages.push_back({.Image = std::string(Trim(GetField(entry, 1))),
                             .AltImage = std::string(Trim(GetField(entry, 2))),
                             .Terrain = GetIntField(entry, 3),
                             .X = place.X,
                             .Y = place.Y,
                             .Tooltip = std::string(GetField(entry, 6)),
                             .Layer = GetIntField(entry, 7)});
        def.MakeRoomFor(DynImages.back().Image, def.X + place.X, def.Y + place.Y);
    }
}
