// The rivers of the grid, and what lies beside a line.
#include "makegame/map/Rivers.h"

#include <algorithm>
#include <optional>

namespace makegame {

namespace {

class TRiverFinder {
public:
    TRiverFinder(const TMapPlan& plan, int region) : Plan(plan), Grid(plan.Grid), Region(region) {}

    std::optional<TRiver> Find() const {
        std::vector<TPixel> ends;
        int cells = 0;
        for (int y = 0; y < Grid.Height; ++y)
            for (int x = 0; x < Grid.Width; ++x)
                if (Grid.At(x, y) == Region) {
                    ++cells;
                    if (NextCells({x, y}).size() < 2) ends.push_back({x, y});
                }
        if (ends.size() != 2) return std::nullopt;
        if (CountWaters(ends[0]) > CountWaters(ends[1])) std::swap(ends[0], ends[1]);

        std::vector<TPixel> way{ends[0]};
        while (way.back() != ends[1] && std::ssize(way) <= cells) {
            const std::vector<TPixel> next = NextCells(way.back());
            way.push_back(way.size() > 1 && next[0] == way[way.size() - 2] ? next.back() : next[0]);
        }
        if (std::ssize(way) != cells) return std::nullopt;
        return TRiver{Region, LineThrough(way)};
    }

private:
    static constexpr TPixel Ways[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

    /// Those of the river.
    std::vector<TPixel> NextCells(TPixel cell) const {
        std::vector<TPixel> cells;
        for (const auto& [x, y] : Ways)
            if (Grid.At(cell.X + x, cell.Y + y) == Region) cells.push_back({cell.X + x, cell.Y + y});
        return cells;
    }

    int CountWaters(TPixel cell) const {
        return static_cast<int>(std::count_if(std::begin(Ways), std::end(Ways), [&](TPixel way) {
            const int other = Grid.At(cell.X + way.X, cell.Y + way.Y);
            return other >= 0 && other != Region && Plan.GroundOf(other).Kind != GroundKind::Land;
        }));
    }

    /// From the outer side of the first cell to that of the last.
    TSpots LineThrough(const std::vector<TPixel>& cells) const {
        TSpots line;
        for (const TPixel cell : cells) line.push_back(TSpot{2 * cell.X + 1, 2 * cell.Y + 1} * Grid.CellSize / 2);
        line.front() += (line[0] - line[1]) / 2;
        line.back() += (line.back() - line[line.size() - 2]) / 2;
        return line;
    }

    const TMapPlan& Plan;
    const TGrid& Grid;
    int Region;
};

} // namespace

std::vector<TRiver> FindRivers(const TMapPlan& plan) {
    std::vector<TRiver> rivers;
    for (int region = 0; region < std::ssize(plan.Regions); ++region)
        if (plan.GroundOf(region).Kind == GroundKind::River)
            if (std::optional<TRiver> river = TRiverFinder(plan, region).Find()) rivers.push_back(std::move(*river));
    return rivers;
}

TBeside Beside(TSpot spot, const TSpots& line) {
    TBeside best;
    TFixed start = 0, least = 0;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        const TSpot side = line[i + 1] - line[i], away = spot - line[i];
        const TFixed length = Length(side);
        const TSpot ahead = side / length, right{ahead.Y, -ahead.X};
        TFixed along = away.X * ahead.X + away.Y * ahead.Y;
        if (i > 0) along = std::max<TFixed>(along, 0);
        if (i + 2 < line.size()) along = std::min(along, length);
        const TSpot across = away - ahead * along;
        const TFixed distance = Length(across);
        if (i == 0 || distance < least) {
            const bool isRight = across.X * right.X + across.Y * right.Y > 0;
            const TSpot way = distance > 0 ? across / distance * (isRight ? 1 : -1) : right;
            best = {start + along, isRight ? distance : -distance, way};
            least = distance;
        }
        start += length;
    }
    return best;
}

TFixed LengthOf(const TSpots& line) {
    TFixed length;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) length += Length(line[i + 1] - line[i]);
    return length;
}

TSpots WithEvenSteps(const TSpots& line, int gap) {
    const TFixed length = LengthOf(line);
    const int steps = std::max((length / gap).Rounded(), 1);
    TSpots result{line.front()};
    TFixed passed;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        const TFixed side = Length(line[i + 1] - line[i]);
        for (TFixed next = length * std::ssize(result) / steps; std::ssize(result) < steps && next <= passed + side;
             next = length * std::ssize(result) / steps)
            result.push_back(line[i] + (line[i + 1] - line[i]) * ((next - passed) / side));
        passed += side;
    }
    result.push_back(line.back());
    return result;
}

} // namespace makegame
