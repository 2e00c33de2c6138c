// Where the names of the regions are written on the sheet.
#include "makegame/map/Names.h"

#include <algorithm>
#include <optional>
#include <span>

namespace makegame {

namespace {

constexpr int LinePoints = 11;

/// Half the length of the writing, and the share of the room that a slant costs.
struct TStyle {
    TFixed HalfLetter, SlantCost;
    int EnoughRoom;
};
constexpr TStyle OnLand{.46, .8, 38}, OnWater{.36, .42, 110};

struct TTry {
    int Size, Room; ///< taken when there is as much room
};
constexpr TTry LandSizes[] = {{20, 8}, {17, 6}, {15, 5}};
constexpr TTry WaterSizes[] = {{40, 60}, {25, 10}, {20, 8}, {17, 0}}; ///< the first only on an ocean

struct TSlant {
    double Angle;
    TFixed Along, Across, Steepness;
};
constexpr TSlant Slants[] = {
    {0, 1, 0, 0},
    {-.25, .968912, -.247404, .25},
    {.25, .968912, .247404, .25},
    {-.55, .852525, -.522687, .55},
    {.55, .852525, .522687, .55},
    {-.9, .621610, -.783327, .9},
    {.9, .621610, .783327, .9},
    {-1.45, .120503, -.992713, 1.45},
};

TSpots LineOf(TFixed half, TSpot ahead) {
    TSpots line;
    for (int i = 0; i < LinePoints; ++i) line.push_back(ahead * (half * (2 * i - LinePoints + 1) / (LinePoints - 1)));
    return line;
}

class TNamePlacer {
public:
    TNamePlacer(const TMapPlan& plan, const TLattice& lattice, int region)
        : Lattice(lattice), Region(region), IsLand(lattice.IsLand(region)), Style(IsLand ? OnLand : OnWater),
          Letters(std::ssize(plan.Regions[region].Name)), Free(lattice.FreeSpotsOf(region)) {
        const TPixels& spots = lattice.SpotsOf(region);
        for (const TPixel spot : spots)
            if (lattice.IsInFrame(spot)) Free[lattice.IndexOf(spot)] = TLattice::Blocked;
        // The marks of the land stand before what is north of them, so a name lies best in the south.
        constexpr int south = 40;
        Wanted = lattice.MiddleOf(region) + TPixel{0, IsLand ? south : 0};

        const bool isOcean = plan.GroundOf(region).Kind == GroundKind::Ocean;
        for (const auto& [size, room] : IsLand ? std::span(LandSizes) : std::span(WaterSizes).subspan(!isOcean)) {
            Best = -1000000;
            for (const TSlant& slant : Slants) Try(size, slant);
            HasRoom = Best >= room;
            if (HasRoom) return;
        }
    }

    TNamePlace Place;
    bool HasRoom = false;

private:
    void Try(int size, const TSlant& slant) {
        const TFixed liking = std::max<TFixed>(1 - slant.Steepness * Style.SlantCost, .12);
        const TSpots line = LineOf(Style.HalfLetter * size * Letters, {slant.Along, slant.Across});
        for (const TPixel spot : Lattice.SpotsOf(Region)) {
            TFixed room = Style.EnoughRoom;
            for (const TSpot way : line) {
                const TPixel at = spot + PixelOf(way);
                room = std::min(room, Lattice.IsInside(at) ? Free[Lattice.IndexOf(at)] : TFixed(TLattice::Blocked));
            }
            const TFixed score = (room > 0 ? room * liking : room) - Distance(spot, Wanted) * .02;
            if (score <= Best) continue;
            Best = score;
            Place = {SpotOf(spot), slant.Angle, size, {}};
            for (const TSpot way : line) Place.Line.push_back(SpotOf(spot) + way);
        }
    }

    const TLattice& Lattice;
    int Region;
    bool IsLand;
    const TStyle& Style;
    std::ptrdiff_t Letters;
    std::vector<TFixed> Free;
    TPixel Wanted;
    TFixed Best;
};

/// In the water next to a small island.
std::optional<TNamePlace> PlaceBeside(const TLattice& lattice, TPixel island, std::ptrdiff_t letters, TPixel harbour) {
    constexpr int size = LandSizes[0].Size, far = 400, offshore = 24, harbourRoom = 40, step = TLattice::Step;
    const int half = (OnLand.HalfLetter * size * letters).Rounded();
    const auto isFree = [&](TPixel at) {
        for (int x = -half - step; x <= half + step; x += step)
            if (const TPixel letter = at + TPixel{x, 0}; !lattice.IsInside(letter) || lattice.IsInFrame(letter) ||
                                                         lattice.OffingAt(letter) < offshore ||
                                                         SquaredDistance(letter, harbour) < harbourRoom * harbourRoom)
                return false;
        return true;
    };
    std::optional<TPixel> best;
    std::int64_t least = far * far;
    for (int y = -far; y < far; y += step)
        for (int x = -far; x < far; x += step) {
            // Rather at its side than above or below it.
            const std::int64_t distance = std::int64_t(x) * x + 4 * std::int64_t(y) * y;
            if (distance >= least || !isFree(island + TPixel{x, y})) continue;
            least = distance;
            best = island + TPixel{x, y};
        }
    if (!best) return std::nullopt;
    TNamePlace place{SpotOf(*best), 0, size, {}, true};
    for (const TSpot way : LineOf(half, {1, 0})) place.Line.push_back(place.Middle + way);
    return place;
}

} // namespace

TNamePlace PlaceName(const TMapPlan& plan, const TLattice& lattice, int region, TPixel harbour) {
    const TNamePlacer placer(plan, lattice, region);
    if (!placer.HasRoom && lattice.IsLand(region))
        if (const auto beside =
                PlaceBeside(lattice, lattice.MiddleOf(region), std::ssize(plan.Regions[region].Name), harbour))
            return *beside;
    return placer.Place;
}

} // namespace makegame
