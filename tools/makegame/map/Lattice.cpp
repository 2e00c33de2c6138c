// The spots of the map on which things are placed.
#include "makegame/map/Lattice.h"

#include <algorithm>

namespace makegame {

TFixed Distance(TPixel from, const TPixels& points) {
    std::int64_t least = std::int64_t(1) << 28;
    for (const TPixel point : points) least = std::min(least, SquaredDistance(from, point));
    return Sqrt(TFixed(least));
}

TPixels PixelsOf(const TSpots& line, std::size_t step) {
    TPixels pixels;
    for (std::size_t i = 0; i < line.size(); i += step) pixels.push_back(PixelOf(line[i]));
    return pixels;
}

TLattice::TLattice(const TMapPlan& plan, const TOutlines& outlines)
    : Plan(plan), Outlines(outlines), ColumnCount(plan.Grid.Width * plan.Grid.CellSize / Step + 1),
      RowCount(plan.Grid.Height * plan.Grid.CellSize / Step + 1), Owners(SpotCount(), -1), Rooms(SpotCount(), Blocked),
      Grounds(plan.Regions.size()) {
    for (int region = 0; region < std::ssize(Plan.Regions); ++region) Measure(region);
    MeasureOffing();
}

void TLattice::Measure(int region) {
    TGround& ground = Grounds[region];
    const auto& corners = Outlines.Corners[region];
    int top = corners[0].Point.Y, bottom = top;
    for (const auto& [point, beyond] : corners) {
        top = std::min(top, point.Y);
        bottom = std::max(bottom, point.Y);
    }
    for (int y = (top + Step - 1) / Step * Step; y <= bottom; y += Step) {
        std::vector<TFixed> crossings;
        TPixel from = corners.back().Point;
        for (const auto& [to, beyond] : corners) {
            if ((from.Y > y) != (to.Y > y))
                crossings.push_back(from.X + TFixed(to.X - from.X) * (y - from.Y) / (to.Y - from.Y));
            from = to;
        }
        std::sort(crossings.begin(), crossings.end());
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
            for (int x = (crossings[i].Floor() / Step + 1) * Step; x < crossings[i + 1]; x += Step)
                ground.Spots.push_back({x, y});
    }

    const std::vector<TPixel> border = PixelsOf(Outlines.Rings[region], 6);
    TSpot sum;
    for (const TPixel spot : ground.Spots) {
        ground.Free.push_back(Distance(spot, border));
        Owners[IndexOf(spot)] = region;
        Rooms[IndexOf(spot)] = ground.Free.back();
        sum += SpotOf(spot);
    }
    ground.Middle = ground.Spots.empty() ? corners[0].Point : PixelOf(sum / static_cast<int>(ground.Spots.size()));
}

void TLattice::MeasureOffing() {
    constexpr int far = 1 << 20, straight = Step, slanting = Step * 7 / 5;
    Offing.assign(SpotCount(), far);
    const auto draw = [&](int column, int row, int side) {
        int& offing = Offing[row * ColumnCount + column];
        if (const int owner = Owners[row * ColumnCount + column]; owner >= 0 && IsLand(owner)) offing = 0;
        const auto from = [&](int x, int y, int step) {
            if (x >= 0 && y >= 0 && x < ColumnCount && y < RowCount)
                offing = std::min(offing, Offing[y * ColumnCount + x] + step);
        };
        from(column - side, row, straight);
        from(column, row - side, straight);
        from(column - side, row - side, slanting);
        from(column + side, row - side, slanting);
    };
    for (int row = 0; row < RowCount; ++row)
        for (int column = 0; column < ColumnCount; ++column) draw(column, row, 1);
    for (int row = RowCount - 1; row >= 0; --row)
        for (int column = ColumnCount - 1; column >= 0; --column) draw(column, row, -1);
}

bool TLattice::Contains(int region, TPixel at) const {
    const auto& corners = Outlines.Corners[region];
    bool isInside = false;
    TPixel from = corners.back().Point;
    for (const auto& [to, beyond] : corners) {
        const std::int64_t side = std::int64_t(to.X - from.X) * (at.Y - from.Y) - //
                                  std::int64_t(to.Y - from.Y) * (at.X - from.X);
        if ((from.Y > at.Y) != (to.Y > at.Y) && (side > 0) == (to.Y > from.Y)) isInside = !isInside;
        from = to;
    }
    return isInside;
}

bool TLattice::IsInFrame(TPixel at) const {
    constexpr int width = 50;
    return at.X < width || at.Y < width || at.X > (ColumnCount - 1) * Step - width ||
           at.Y > (RowCount - 1) * Step - width;
}

TFixed TLattice::FreeAt(int region, TPixel at) const {
    const TGround& ground = Grounds[region];
    const TPixel snapped{at.X / Step * Step, at.Y / Step * Step};
    const auto spot = std::lower_bound(ground.Spots.begin(), ground.Spots.end(), snapped,
                                       [](TPixel a, TPixel b) { return std::pair(a.Y, a.X) < std::pair(b.Y, b.X); });
    return spot != ground.Spots.end() && *spot == snapped ? ground.Free[spot - ground.Spots.begin()] : TFixed(-1000);
}

std::vector<TFixed> TLattice::FreeSpotsOf(int region) const {
    const TGround& ground = Grounds[region];
    std::vector<TFixed> free(SpotCount(), Blocked);
    for (std::size_t i = 0; i < ground.Spots.size(); ++i) free[IndexOf(ground.Spots[i])] = ground.Free[i];
    return free;
}

void TLattice::KeepClear(int region, const TPixels& points, int radius) {
    if (points.empty()) return;
    TGround& ground = Grounds[region];
    for (std::size_t i = 0; i < ground.Spots.size(); ++i)
        ground.Free[i] = std::min(ground.Free[i], Distance(ground.Spots[i], points) - radius);
}

void TLattice::DoubleRoom(int region) {
    for (TFixed& free : Grounds[region].Free) free *= 2;
}

void TLattice::Narrow(int region, TPixels spots) {
    constexpr int allFree = 1000;
    Grounds[region].Free.assign(spots.size(), allFree);
    Grounds[region].Spots = std::move(spots);
}

} // namespace makegame
