// The colours of water and land, as they lie under all lines.
#include "makegame/map/sheet/Washes.h"

#include "makegame/pictures/kit/Raster.h"

#include <cmath>

namespace paint {

namespace {

constexpr TColour WaterBed = Rgb(0xE8DDB0);

template <class Function>
TField FieldOf(int width, int height, const Function& valueOf) {
    TField field(width, height);
    InParallel(height, [&](int y) {
        for (int x = 0; x < width; ++x) field.At(x, y) = static_cast<float>(valueOf(x, y));
    });
    return field;
}

/// A blur so wide that half the pixels do.
TField Wide(const TField& field, int radius) {
    TField half =
        FieldOf((field.Width + 1) / 2, (field.Height + 1) / 2, [&](int x, int y) { return field.At(2 * x, 2 * y); });
    Blur(half, radius / 4);
    TField whole = FieldOf(field.Width, field.Height, [&](int x, int y) { return half.At(x / 2, y / 2); });
    Blur(whole, 1);
    return whole;
}

TField Blurred(TField field, int radius) {
    Blur(field, radius);
    return field;
}

/// How far a point is from the cracks between plates of ice.
class TCracks {
public:
    double DistanceAt(double x, double y) const {
        const double column = std::floor(x / Plate), row = std::floor(y / Plate);
        double nearest = 3 * Plate, next = nearest;
        for (int i = -1; i <= 1; ++i)
            for (int j = -1; j <= 1; ++j) {
                const double u = column + i, v = row + j;
                const double across = (u + .5 + Chance.At(u * 3.1, v * 3.1) * .47) * Plate - x;
                const double down = (v + .5 + Chance.At(v * 2.7 + 50, u * 2.7) * .47) * Plate - y;
                const double distance = std::hypot(across, down);
                next = std::min(next, std::max(nearest, distance));
                nearest = std::min(nearest, distance);
            }
        return (next - nearest) / 2;
    }

private:
    static constexpr double Plate = 64; ///< its size in pixels of the sheet
    TNoise Chance{1, 61};
};

/// Where water freezes, ice lies firm along the land, and breaks into floes towards open water.
TField BreakIce(const TField& freezing, const TField& land) {
    TField firm = freezing;
    for (std::size_t i = 0; i < firm.Values.size(); ++i) firm.Values[i] += land.Values[i];
    firm = Wide(firm, 40);
    const TCracks cracks;
    const TFractal bends(90, 62, 3);
    TField ice = freezing;
    InParallel(ice.Height, [&](int y) {
        for (int x = 0; x < ice.Width; ++x) {
            if (freezing.At(x, y) == 0) continue;
            constexpr double hairline = .8, widening = 50, firmEnough = .88;
            const double bend = bends.At(2 * x, 2 * y) * 9,
                         width = hairline + std::max(0., firmEnough - firm.At(x, y)) * widening;
            ice.At(x, y) =
                static_cast<float>(std::clamp((cracks.DistanceAt(2 * x + bend, 2 * y - bend) - width) / 2, 0., 1.));
        }
    });
    return ice;
}

TColour Blend(const TColour& a, const TColour& b, double share) {
    return Mix(a, b, std::clamp(share, 0., 1.));
}

/// The rise per pixel.
TPoint Gradient(const TField& field, int x, int y) {
    const int left = std::max(x - 1, 0), right = std::min(x + 1, field.Width - 1);
    const int top = std::max(y - 1, 0), foot = std::min(y + 1, field.Height - 1);
    return {(field.At(right, y) - field.At(left, y)) / (right - left),
            (field.At(x, foot) - field.At(x, top)) / (foot - top)};
}

} // namespace

template <class Function>
TField TWashes::FieldOf(const Function& valueOf) const {
    return paint::FieldOf(Width, Height, valueOf);
}

TWashes::TWashes(const TAtlas& atlas)
    : Atlas(atlas), Width(atlas.Width / 2), Height(atlas.Height / 2), NearLand(0, 0), FarLand(0, 0), Beach(0, 0),
      Ice(0, 0), Mottle(0, 0), Light(0, 0), Verge(Width, Height), Falls(0, 0) {
    DrawRegions();
    DrawVerges();
    const auto ofRegion = [&](const auto& valueOf) {
        std::vector<float> values;
        for (const TAtlas::TRegion& region : Atlas.Regions) values.push_back(static_cast<float>(valueOf(region)));
        return FieldOf([&](int x, int y) { return values[Regions[std::size_t(y) * Width + x]]; });
    };
    const TField land = ofRegion([](const TAtlas::TRegion& region) { return region.IsLand; });
    NearLand = Blurred(land, 4);
    FarLand = Wide(land, 110);
    Beach = Wide(land, 20);
    Ice = BreakIce(ofRegion([](const TAtlas::TRegion& region) { return !region.IsLand && region.Ground->Freezes; }),
                   land);
    const TFractal mottle(260, 40, 6, .62);
    Mottle = FieldOf([&](int x, int y) { return mottle.At(2 * x, 2 * y); });

    for (const auto part : {&TColour::Red, &TColour::Green, &TColour::Blue})
        Ground.push_back(Wide(ofRegion([&](const TAtlas::TRegion& region) {
                                  return (region.IsLand ? Rgb(region.Ground->Colour) : WaterBed).*part;
                              }),
                              24));
    Light = Wide(
        ofRegion([](const TAtlas::TRegion& region) { return region.IsLand ? region.Ground->Relief / 100. : 0; }), 36);
    ShadeHills();
    for (int home = 0; home < std::ssize(Atlas.Homes); ++home) {
        const TField mask = ofRegion([&](const TAtlas::TRegion& region) { return region.Home == home; });
        const TField wide = Wide(mask, 16), edge = Blurred(mask, 4);
        HomeStrength.push_back(FieldOf([&](int x, int y) {
            const double band = (1 - wide.At(x, y)) * .8 + (edge.At(x, y) < .93) * .15;
            return band * mask.At(x, y) * (1 + Mottle.At(x, y) * .35);
        }));
    }

    Falls = TField(Width / 4, Height / 4);
    TField shelf = Falls;
    for (int y = 0; y < Falls.Height; ++y)
        for (int x = 0; x < Falls.Width; ++x) {
            Falls.At(x, y) = NearLand.At(4 * x, 4 * y);
            shelf.At(x, y) = FarLand.At(4 * x, 4 * y);
        }
    Blur(Falls, 5);
    for (std::size_t i = 0; i < Falls.Values.size(); ++i) Falls.Values[i] += shelf.Values[i] * 2;
}

void TWashes::DrawRegions() {
    TPicture picture(Width, Height, CAIRO_FORMAT_RGB24);
    TPen pen(picture);
    cairo_set_antialias(pen, CAIRO_ANTIALIAS_NONE);
    const auto stay = pen.At(0, 0, .5);
    for (std::size_t i = 0; i < Atlas.Regions.size(); ++i) {
        pen.Poly(Atlas.Regions[i].Outline, Close::Yes);
        pen.Fill(Rgb(static_cast<unsigned>(i)));
    }
    Regions.resize(std::size_t(Width) * Height);
    for (int y = 0; y < Height; ++y) {
        const unsigned char* pixel = picture.Row(y);
        for (int x = 0; x < Width; ++x, pixel += 4)
            Regions[std::size_t(y) * Width + x] = static_cast<std::uint16_t>(pixel[0] + 256 * pixel[1]);
    }
}

/// 1 along the borders of the land, fading to both sides.
void TWashes::DrawVerges() {
    constexpr double lineWidth = 24;
    constexpr int softness = 6;
    TPicture picture(Width, Height, CAIRO_FORMAT_A8);
    TPen pen(picture);
    const auto stay = pen.At(0, 0, .5);
    for (const TAtlas::TBorder& border : Atlas.Borders)
        if (border.A->IsLand || border.B->IsLand) pen.Poly(border.Line);
    pen.Stroke(Ink, lineWidth);
    for (int y = 0; y < Height; ++y) {
        const unsigned char* const row = picture.Row(y);
        for (int x = 0; x < Width; ++x) Verge.At(x, y) = row[x] / 255.f;
    }
    Blur(Verge, softness);
}

/// Ridges in rough country, lit from the upper left.
void TWashes::ShadeHills() {
    std::vector<TNoise> noises;
    for (int k = 0; k < 4; ++k) noises.emplace_back(150. / (1 << k), 50 + k);
    const TField height = Blurred(FieldOf([&](int x, int y) {
                                      double ridges = 0, strength = 1;
                                      for (const TNoise& noise : noises) {
                                          ridges += (1 - std::abs(noise.At(2 * x, 2 * y))) * strength;
                                          strength *= .46;
                                      }
                                      const double relief = Light.At(x, y);
                                      return (relief + .14) * ridges * 22 + relief * 30;
                                  }),
                                  1);
    Light = FieldOf([&](int x, int y) {
        const TPoint rise = Gradient(height, x, y);
        return (rise.X + rise.Y) * .5;
    });
}

TPicture TWashes::Sea(Season season) const {
    return Raster(Width, Height, [&](int x, int y) {
        const double mottle = Mottle.At(x, y), shelf = std::max(FarLand.At(x, y), 0.f);
        TColour sea = Blend(Deep, Shallow, std::pow(shelf, .6) * 1.05 + Beach.At(x, y) * .6 + mottle * .09 + .06);
        const double rim = 2. * std::min(std::min(x, Width - x), std::min(y, Height - y));
        sea = Blend(sea, Rgb(0x56767A), std::exp(-rim / 130) * (.42 + mottle * .2));
        if (season == Season::Summer) return sea;
        return Blend(Blend(sea, Rgb(0xDDE7E8), shelf + .1), Rgb(0xEDF2F1), Ice.At(x, y) * (.86 + mottle * .2));
    });
}

TPicture TWashes::Land(Season season) const {
    return Raster(Width, Height, [&](int x, int y) {
        const double mottle = Mottle.At(x, y), light = Light.At(x, y);
        TColour ground{Ground[0].At(x, y), Ground[1].At(x, y), Ground[2].At(x, y)};
        ground = Blend(ground, Paper, mottle * .35 + .08);
        // A region may have snow and its neighbour none, so the snow gives way towards the borders.
        if (season == Season::Winter) ground = Blend(ground, Rgb(0xF4F5F2), mottle * .2 + .72 - Verge.At(x, y) * .5);
        ground = Blend(Blend(ground, Rgb(0xFFF8DE), light * .9), Rgb(0x7A6B58), std::min(-light * .7, .4));
        for (std::size_t home = 0; home < HomeStrength.size(); ++home)
            if (const double strength = HomeStrength[home].At(x, y); strength > 0) {
                const TColour tint = Blend(White, Mix(Atlas.Homes[home], White, .12), strength);
                ground = {ground.Red * tint.Red, ground.Green * tint.Green, ground.Blue * tint.Blue};
            }
        return ground;
    });
}

TPoint TWashes::Slope(TPoint point) const {
    const TPoint rise = Gradient(Falls, std::clamp(static_cast<int>(point.X / 8), 0, Falls.Width - 1),
                                 std::clamp(static_cast<int>(point.Y / 8), 0, Falls.Height - 1));
    return rise * -1;
}

} // namespace paint
