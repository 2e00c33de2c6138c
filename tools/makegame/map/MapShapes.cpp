// Outlines, triangles and display slots of regions. All without floating point, so that every machine makes the same
// map.
#include "makegame/map/MapShapes.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <set>

namespace makegame {

namespace {

using Area = std::int64_t;

/// One side of a cell, between two corners of the grid.
struct TSide {
    TPixel To;
    int Beyond = -1;
};

/// Above 0 when the way from a over b to c turns right.
Area Turn(TPixel a, TPixel b, TPixel c) {
    return Area(b.X - a.X) * (c.Y - a.Y) - Area(b.Y - a.Y) * (c.X - a.X);
}

Area SquaredDistanceToEdge(TPixel point, TPixel from, TPixel to) {
    const Area along = Area(point.X - from.X) * (to.X - from.X) + Area(point.Y - from.Y) * (to.Y - from.Y);
    const Area length = SquaredDistance(from, to);
    if (along <= 0) return SquaredDistance(point, from);
    if (along >= length) return SquaredDistance(point, to);
    return Turn(from, to, point) * Turn(from, to, point) / length;
}

/// The middle of a side, pushed aside by a number made from its ends: both neighbours get the same point.
TPixel Bend(TPixel from, TPixel to, int cellSize) {
    std::uint32_t noise = std::uint32_t(from.X + to.X) * 73856093u ^ std::uint32_t(from.Y + to.Y) * 19349663u;
    noise = (noise ^ noise >> 15) * 2246822519u;
    const int reach = cellSize / 5;
    const int push = static_cast<int>((noise >> 13) % (2 * reach + 1)) - reach;
    const TPixel middle{(from.X + to.X) * cellSize / 2, (from.Y + to.Y) * cellSize / 2};
    return from.X == to.X ? TPixel{middle.X + push, middle.Y} : TPixel{middle.X, middle.Y + push};
}

/// The cells of each region, by its UID.
std::vector<std::vector<TPixel>> CellsOfRegions(const TGrid& grid, int regionCount) {
    std::vector<std::vector<TPixel>> cells(regionCount);
    for (int y = 0; y < grid.Height; ++y)
        for (int x = 0; x < grid.Width; ++x) cells.at(grid.At(x, y)).push_back({x, y});
    return cells;
}

/// Fails for a region without cells, in several pieces, with a hole, or that touches itself at a corner.
bool TraceOutline(const TGrid& grid, const std::vector<TPixel>& cells, TShape& shape) {
    std::map<TPixel, TSide> sides; // by the corner at which they start
    for (const TPixel cell : cells) {
        const int x = cell.X, y = cell.Y;
        const TPixel corners[] = {{x, y}, {x + 1, y}, {x + 1, y + 1}, {x, y + 1}};
        const int beyond[] = {grid.At(x, y - 1), grid.At(x + 1, y), grid.At(x, y + 1), grid.At(x - 1, y)};
        for (int side = 0; side < 4; ++side)
            if (beyond[side] != grid.At(x, y) &&
                !sides.insert({corners[side], {corners[(side + 1) % 4], beyond[side]}}).second)
                return false;
    }
    if (sides.empty()) return false;

    for (auto side = sides.begin(); side != sides.end();) {
        const TPixel from = side->first;
        const TSide way = side->second;
        shape.Outline.push_back({from.X * grid.CellSize, from.Y * grid.CellSize});
        if (way.Beyond >= 0) shape.Outline.push_back(Bend(from, way.To, grid.CellSize));
        shape.Beyond.resize(shape.Outline.size(), way.Beyond);
        sides.erase(side);
        side = sides.find(way.To);
    }
    return sides.empty();
}

bool IsEar(const std::vector<TPixel>& ring, TPixel a, TPixel b, TPixel c) {
    return Turn(a, b, c) > 0 && std::none_of(ring.begin(), ring.end(), [&](TPixel point) {
               const bool isCorner = point == a || point == b || point == c;
               return !isCorner && Turn(a, b, point) >= 0 && Turn(b, c, point) >= 0 && Turn(c, a, point) >= 0;
           });
}

/// A simple outline always has an ear.
std::vector<std::array<TPixel, 3>> ClipEars(std::vector<TPixel> ring) {
    std::vector<std::array<TPixel, 3>> triangles;
    for (std::size_t tip = 0; ring.size() >= 3; ++tip) {
        tip %= ring.size();
        const TPixel before = ring[(tip + ring.size() - 1) % ring.size()], after = ring[(tip + 1) % ring.size()];
        if (!IsEar(ring, before, ring[tip], after)) continue;
        triangles.push_back({before, ring[tip], after});
        ring.erase(ring.begin() + tip);
    }
    return triangles;
}

/// What follows from the outline.
void Complete(TShape& shape) {
    shape.Min = shape.Max = shape.Outline.front();
    for (const TPixel point : shape.Outline) {
        shape.Min = {std::min(shape.Min.X, point.X), std::min(shape.Min.Y, point.Y)};
        shape.Max = {std::max(shape.Max.X, point.X), std::max(shape.Max.Y, point.Y)};
    }
    shape.Triangles = ClipEars(shape.Outline);
}

/// The squared distance from the border; 0 for a point outside.
Area Depth(TPixel point, const std::vector<TPixel>& outline) {
    Area depth = std::numeric_limits<Area>::max();
    bool inside = false;
    TPixel from = outline.back();
    for (const TPixel to : outline) {
        depth = std::min(depth, SquaredDistanceToEdge(point, from, to));
        if ((from.Y > point.Y) != (to.Y > point.Y) && (Turn(from, to, point) > 0) == (to.Y > from.Y)) inside = !inside;
        from = to;
    }
    return inside ? depth : 0;
}

/// Far from the border and from each other.
std::vector<TPixel> PlaceSlots(const std::vector<TPixel>& cells, int cellSize, const TShape& shape) {
    struct TSpot {
        TPixel Point;
        Area Room;
    };
    constexpr int SpotsPerSide = 5;
    std::vector<TSpot> spots;
    for (const TPixel cell : cells)
        for (int spot = 0; spot < SpotsPerSide * SpotsPerSide; ++spot) {
            auto place = [&](int start, int step) {
                return start * cellSize + (2 * step + 1) * cellSize / (2 * SpotsPerSide);
            };
            const TPixel point{place(cell.X, spot % SpotsPerSide), place(cell.Y, spot / SpotsPerSide)};
            // The border crowds a counter from one side only, so it counts as twice as far as another counter.
            if (const Area depth = Depth(point, shape.Outline); depth > 0) spots.push_back({point, 4 * depth});
        }

    // Of spots with equal room, the one nearer to the middle wins.
    const TPixel middle{(shape.Min.X + shape.Max.X) / 2, (shape.Min.Y + shape.Max.Y) / 2};
    std::stable_sort(spots.begin(), spots.end(), [&](const TSpot& a, const TSpot& b) {
        return SquaredDistance(a.Point, middle) < SquaredDistance(b.Point, middle);
    });

    std::vector<TPixel> slots;
    while (slots.size() < static_cast<std::size_t>(Slot::Count)) {
        const auto lessRoom = [](const TSpot& a, const TSpot& b) { return a.Room < b.Room; };
        slots.push_back(std::max_element(spots.begin(), spots.end(), lessRoom)->Point);
        for (TSpot& spot : spots) spot.Room = std::min(spot.Room, SquaredDistance(spot.Point, slots.back()));
    }
    return slots;
}

/// The cells that hang together with the first one.
std::set<TPixel> PieceOf(const std::vector<TPixel>& cells) {
    const std::set<TPixel> all(cells.begin(), cells.end());
    std::set<TPixel> piece;
    std::vector<TPixel> next{cells.front()};
    while (!next.empty()) {
        const TPixel cell = next.back();
        next.pop_back();
        if (!all.contains(cell) || !piece.insert(cell).second) continue;
        const auto [x, y] = cell;
        next.insert(next.end(), {{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}});
    }
    return piece;
}

TSlip WhyNoOutline(const TMapPlan& plan, int region, const std::vector<TPixel>& cells) {
    const std::string& name = plan.Regions[region].Name;
    const auto placeOf = [&](TPixel cell) { // a made world has no file
        return cell.Y < std::ssize(plan.Grid.Rows) ? plan.Grid.Rows[cell.Y] : plan.Regions[region].Place;
    };
    if (cells.empty()) return {plan.Regions[region].Place, "grid.txt has no cell with the sign of this region"};
    const std::set<TPixel> piece = PieceOf(cells);
    const auto apart = std::ranges::find_if_not(cells, [&](TPixel cell) { return piece.contains(cell); });
    if (apart == cells.end())
        return {placeOf(cells.front()), name + " encloses another region, or touches itself at a corner"};
    const TPixel stray = 2 * piece.size() < cells.size() ? cells.front() : *apart;
    return {placeOf(stray), name + " is in two pieces: its sign in column " + std::to_string(stray.X + 1) +
                                " does not hang together with the others"};
}

TMapShapes MakePlainShapes(const TMapPlan& plan, const std::vector<std::vector<TPixel>>& cells,
                           std::vector<TShape> shapes) {
    for (std::size_t region = 0; region < shapes.size(); ++region)
        shapes[region].Slots = PlaceSlots(cells[region], plan.Grid.CellSize, shapes[region]);
    TMapShapes map{std::move(shapes), {}};
    for (const TMapPlan::TLane& lane : plan.Lanes) {
        std::vector<TPixel>& points = map.Lanes.emplace_back();
        for (const int region : lane.Regions) points.push_back(map.Regions[region].Slots.front());
    }
    return map;
}

} // namespace

TMapShapes MakeShapes(const TMapPlan& plan, const TOutlines& outlines, const TPlaces& places) {
    TMapShapes map;
    for (std::size_t region = 0; region < plan.Regions.size(); ++region) {
        TShape& shape = map.Regions.emplace_back();
        for (const auto& [point, beyond] : outlines.Corners[region]) {
            shape.Outline.push_back(point);
            shape.Beyond.push_back(beyond);
        }
        Complete(shape);
        shape.Slots = places.Regions[region].Slots;
        shape.HarbourFacing = places.Regions[region].HarbourFacing;
    }
    for (const TSpots& lane : places.Lanes) {
        std::vector<TPixel>& points = map.Lanes.emplace_back();
        for (const TSpot spot : lane) points.push_back({spot.X.Rounded(), spot.Y.Rounded()});
    }
    return map;
}

TMapShapes MakeShapes(const TMapPlan& plan) {
    const std::vector<std::vector<TPixel>> cells = CellsOfRegions(plan.Grid, std::ssize(plan.Regions));
    std::vector<TShape> shapes(cells.size());
    for (std::size_t region = 0; region < cells.size(); ++region) {
        if (!TraceOutline(plan.Grid, cells[region], shapes[region]))
            throw WhyNoOutline(plan, static_cast<int>(region), cells[region]);
        if (plan.Grounds.empty()) Complete(shapes[region]);
    }
    if (plan.Grounds.empty()) return MakePlainShapes(plan, cells, std::move(shapes));
    const TOutlines outlines = MakeOutlines(plan);
    return MakeShapes(plan, outlines, MakePlaces(plan, outlines));
}

TPictureArea PictureAreaOf(const TShape& shape, const TGrid& grid) {
    constexpr int margin = 5; // the outline that is painted has more points, and its line some width
    return {{std::max(shape.Min.X - margin, 0), std::max(shape.Min.Y - margin, 0)},
            {std::min(shape.Max.X + margin, grid.Width * grid.CellSize),
             std::min(shape.Max.Y + margin, grid.Height * grid.CellSize)}};
}

} // namespace makegame
