// Finds the courses of ships on a grid of the map's waters, and draws them tight.
#include "world/map/UShipCourses.h"

#include "world/map/URegionDefs.h"

#include <array>
#include <cmath>
#include <map>
#include <queue>
#include <set>
#include <tuple>

namespace {

constexpr int Cell = 16; ///< in points of the map

struct TCell {
    int X = 0, Y = 0;
    auto operator<=>(const TCell&) const = default;
};

TCell CellAt(TPoint point) {
    return {point.X / Cell, point.Y / Cell};
}

TPoint MiddleOf(TCell cell) {
    return {cell.X * Cell + Cell / 2, cell.Y * Cell + Cell / 2};
}

std::array<TCell, 8> Around(TCell cell) {
    const auto [x, y] = cell;
    return {{{x - 1, y - 1},
             {x, y - 1},
             {x + 1, y - 1},
             {x - 1, y},
             {x + 1, y},
             {x - 1, y + 1},
             {x, y + 1},
             {x + 1, y + 1}}};
}

double Distance(TPoint a, TPoint b) {
    return std::hypot(a.X - b.X, a.Y - b.Y);
}

/// The waters of the map, as far as somebody has asked for them.
class TChart {
public:
    const std::vector<TPoint>& Find(TLegAtSea leg, TPoint from, TPoint to) {
        constexpr std::size_t most = 500;
        if (Courses.size() > most) Courses.clear();
        const auto [known, isNew] = Courses.try_emplace({leg, from.X, from.Y, to.X, to.Y});
        std::vector<TPoint>& course = known->second;
        // Counters may reach over the shore. A harbour may lie on other waters than those into which its ships sail,
        // and the middle of a canal further inland.
        struct TAttempt {
            TLegAtSea Through;
            int Reach;
        };
        for (const auto& [through, reach] :
             {TAttempt{leg, 8}, TAttempt{Everywhere, 4}, TAttempt{leg, 32}, TAttempt{Everywhere, 32}}) {
            if (!isNew || !course.empty()) break;
            Leg = through;
            Reach = reach;
            course = Plot(from, to);
        }
        if (course.empty()) course = {from, to};
        return course;
    }

    std::optional<TPoint> FindPassage(int waters, TPoint from, TPoint to) {
        const std::vector<TPoint>& places = ListPlaces(waters);
        const auto lengthOver = [&](TPoint place) { return Distance(from, place) + Distance(place, to); };
        const auto best = std::ranges::min_element(places, {}, lengthOver);
        return best == places.end() ? std::nullopt : std::optional(*best);
    }

private:
    static constexpr TLegAtSea Everywhere{NoUID, NoUID};

    /// Spread over those waters, off their shores and borders.
    const std::vector<TPoint>& ListPlaces(int waters) {
        constexpr int apart = 40, clear = 30;
        const auto [known, isNew] = Places.try_emplace(waters);
        const TRegionDef& def = *RegionDefs.Get(waters);
        const auto hasRoom = [&](int x, int y) {
            return def.Contains(x - clear, y) && def.Contains(x + clear, y) && def.Contains(x, y - clear) &&
                   def.Contains(x, y + clear);
        };
        for (int y = def.PolyMinY; isNew && y <= def.PolyMaxY; y += apart)
            for (int x = def.PolyMinX; x <= def.PolyMaxX; x += apart)
                if (hasRoom(x, y)) known->second.push_back({x, y});
        return known->second;
    }

    /// Water of the leg that is being plotted.
    bool IsOpen(TCell cell) {
        const auto [waters, isNew] = Waters.try_emplace(cell, NoUID);
        if (isNew) {
            const TPoint middle = MiddleOf(cell);
            const int found = RegionDefs.FindRegionAt(middle.X, middle.Y);
            if (found != NoUID && RegionDefs.IsWaterRegion(found)) waters->second = found;
        }
        const int region = waters->second;
        return region != NoUID && (region == Leg.From || region == Leg.To || Leg == Everywhere);
    }

    bool IsClear(TPoint from, TPoint to) {
        const int steps = static_cast<int>(Distance(from, to) * 2 / Cell) + 1;
        for (int step = 0; step <= steps; ++step)
            if (!IsOpen(CellAt({from.X + (to.X - from.X) * step / steps, from.Y + (to.Y - from.Y) * step / steps})))
                return false;
        return true;
    }

    /// Where there is none within reach, the cell of the point.
    TCell FindWaterNear(TPoint point) {
        const TCell centre = CellAt(point);
        TCell nearest = centre;
        double least = Reach * Cell;
        for (int y = -Reach; y <= Reach; ++y)
            for (int x = -Reach; x <= Reach; ++x) {
                const TCell cell{centre.X + x, centre.Y + y};
                const double distance = Distance(point, MiddleOf(cell));
                if (distance >= least || !IsOpen(cell)) continue;
                least = distance;
                nearest = cell;
            }
        return nearest;
    }

    /// Empty when there is no way.
    std::vector<TPoint> Plot(TPoint from, TPoint to) {
        const TCell start = FindWaterNear(from), end = FindWaterNear(to);
        if (IsClear(MiddleOf(start), MiddleOf(end))) return {from, to};
        std::vector<TPoint> way = Search(start, end);
        if (way.size() < 2) return {};
        way.front() = from;
        way.back() = to;
        return Tighten(way);
    }

    /// The waters around a place, filled cell by cell.
    struct TFlood {
        std::set<TCell> Reached;
        std::vector<TCell> Edge;
    };

    /// False when they are full.
    bool Fill(TFlood& flood) {
        if (flood.Edge.empty()) return false;
        const TCell cell = flood.Edge.back();
        flood.Edge.pop_back();
        for (const TCell next : Around(cell))
            if (IsOpen(next) && flood.Reached.insert(next).second) flood.Edge.push_back(next);
        return true;
    }

    /// The shortest way from cell to cell; empty when there is none. The waters at its end are filled meanwhile: where
    /// there is no way, the search stops with the smaller of the two.
    std::vector<TPoint> Search(TCell start, TCell end) {
        struct TVisit {
            double Length = 0;
            TCell Before;
        };
        using TOpen = std::pair<double, TCell>;
        std::map<TCell, TVisit> visits{{start, {}}};
        std::priority_queue<TOpen, std::vector<TOpen>, std::greater<>> open;
        open.push({0, start});
        TFlood aroundEnd{{end}, {end}};
        while (!open.empty() && open.top().second != end) {
            if (!Fill(aroundEnd) && !aroundEnd.Reached.contains(start)) return {};
            const TCell cell = open.top().second;
            open.pop();
            const double length = visits[cell].Length;
            for (const TCell next : Around(cell)) {
                if (!IsOpen(next)) continue;
                const double reached = length + Distance(MiddleOf(cell), MiddleOf(next)),
                             expected = reached + Distance(MiddleOf(next), MiddleOf(end));
                const auto [visit, isNew] = visits.try_emplace(next);
                if (!isNew && visit->second.Length <= reached) continue;
                visit->second = {reached, cell};
                open.push({expected, next});
            }
        }
        std::vector<TPoint> way;
        if (open.empty()) return way;
        for (TCell cell = end; cell != start; cell = visits[cell].Before) way.insert(way.begin(), MiddleOf(cell));
        way.insert(way.begin(), MiddleOf(start));
        return way;
    }

    /// Leaves out what lies between two points that see each other over water.
    std::vector<TPoint> Tighten(const std::vector<TPoint>& way) {
        std::vector<TPoint> course{way.front()};
        std::size_t at = 0;
        while (at + 1 < way.size()) {
            std::size_t next = way.size() - 1;
            while (next > at + 1 && !IsClear(way[at], way[next])) --next;
            course.push_back(way[next]);
            at = next;
        }
        return course;
    }

    TLegAtSea Leg = Everywhere;
    int Reach = 0;                             ///< in cells, from a place ashore to those waters
    std::map<TCell, int> Waters;               ///< the region of each cell; NoUID for land
    std::map<int, std::vector<TPoint>> Places; ///< by region
    std::map<std::tuple<TLegAtSea, int, int, int, int>, std::vector<TPoint>> Courses;
};

/// Tells one map from another.
std::uint64_t FingerprintOfMap() {
    std::uint64_t sum = RegionDefs.Count(); // it may run over
    for (const TRegionDef* def : RegionDefs) sum = sum * 31 + std::uint64_t(def->XC) * 7919 + std::uint64_t(def->YC);
    return sum;
}

TChart& ChartOfMap() {
    static TChart chart;
    static std::uint64_t ofMap = 0;
    if (const std::uint64_t now = FingerprintOfMap(); now != ofMap) {
        chart = {};
        ofMap = now;
    }
    return chart;
}

} // namespace

const std::vector<TPoint>& FindShipCourse(TLegAtSea leg, TPoint from, TPoint to) {
    return ChartOfMap().Find(leg, from, to);
}

std::optional<TPoint> FindPassage(int waters, TPoint from, TPoint to) {
    return ChartOfMap().FindPassage(waters, from, to);
}

TPoint GetPointOnCourse(std::span<const TPoint> course, double share) {
    double length = 0;
    for (std::size_t leg = 1; leg < course.size(); ++leg) length += Distance(course[leg - 1], course[leg]);
    double rest = length * share;
    for (std::size_t leg = 1; leg < course.size(); ++leg) {
        const TPoint from = course[leg - 1], to = course[leg];
        const double ofLeg = Distance(from, to);
        if (rest <= ofLeg && ofLeg > 0)
            return {from.X + Round((to.X - from.X) * rest / ofLeg), from.Y + Round((to.Y - from.Y) * rest / ofLeg)};
        rest -= ofLeg;
    }
    return course.back();
}
