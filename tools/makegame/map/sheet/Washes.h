// The colours of water and land, as they lie under all lines. They are worked out at half the size of the sheet.
#pragma once

#include "makegame/map/sheet/Sheet.h"
#include "makegame/pictures/kit/Noise.h"

#include <algorithm>

namespace paint {

class TWashes {
public:
    explicit TWashes(const TAtlas& atlas);

    TPicture Sea(Season season) const;
    TPicture Land(Season season) const;

    /// The region at a point of the sheet.
    int RegionAt(TPoint point) const { return Regions[IndexOf(point)]; }
    /// 1 on land, 0 on water, and between them near the coast.
    float Shore(TPoint point) const { return NearLand.Values[IndexOf(point)]; }
    /// The same, fading over hundreds of pixels.
    float Shelf(TPoint point) const { return FarLand.Values[IndexOf(point)]; }
    /// The way down to the water, for brooks.
    TPoint Slope(TPoint point) const;

private:
    std::size_t IndexOf(TPoint point) const {
        const int x = std::clamp(static_cast<int>(point.X / 2), 0, Width - 1);
        const int y = std::clamp(static_cast<int>(point.Y / 2), 0, Height - 1);
        return std::size_t(y) * Width + x;
    }
    template <class Function>
    TField FieldOf(const Function& valueOf) const;
    void DrawRegions();
    void DrawVerges();
    void ShadeHills();

    const TAtlas& Atlas;
    int Width, Height;
    std::vector<std::uint16_t> Regions;
    TField NearLand, FarLand, Beach, Ice, Mottle, Light, Verge;
    std::vector<TField> Ground;       ///< red, green and blue
    std::vector<TField> HomeStrength; ///< of each nation's colour
    TField Falls;                     ///< high far from the water, for brooks, at an eighth of the sheet's size
};

} // namespace paint
