// The ways on which trains and ships are shown.
#include "makegame/map/Lanes.h"

#include "makegame/map/Rivers.h"

#include <algorithm>
#include <queue>

namespace makegame {

namespace {

/// Cuts the corners off, time and again.
TSpots Rounded(TSpots line, int times) {
    for (; times > 0; --times) {
        TSpots next{line.front()};
        for (std::size_t i = 0; i + 1 < line.size(); ++i) {
            next.push_back(line[i] * .75 + line[i + 1] * .25);
            next.push_back(line[i] * .25 + line[i + 1] * .75);
        }
        next.push_back(line.back());
        line = std::move(next);
    }
    return line;
}

TPixel NearestWater(const TLattice& lattice, TPixel point) {
    TPixel best = point;
    std::int64_t least = std::int64_t(1) << 40;
    for (int index = 0; index < lattice.SpotCount(); ++index) {
        const TPixel at = lattice.SpotAt(index);
        if (SquaredDistance(at, point) >= least || !lattice.IsWater(at)) continue;
        least = SquaredDistance(at, point);
        best = at;
    }
    return best;
}

/// The spots from the start to the end of the cheapest way over the water; none when there is no way.
TPixels SearchWay(const TLattice& lattice, TPixel start, TPixel end, const std::vector<int>& waters) {
    constexpr int far = 1 << 30, keptOff = 45, straight = 10, slanting = 14, otherWaters = 10;
    constexpr int step = TLattice::Step;
    constexpr TPixel ways[] = {{step, 0},    {0, step},     {-step, 0},     {0, -step},
                               {step, step}, {-step, step}, {-step, -step}, {step, -step}};
    std::vector<int> costs(lattice.SpotCount(), far);
    TPixels before(lattice.SpotCount());
    using TEntry = std::pair<int, int>; // the cost so far, and the index of the spot
    std::priority_queue<TEntry, std::vector<TEntry>, std::greater<>> open;
    const auto reach = [&](TPixel at, TPixel previous, int cost) {
        const int index = lattice.IndexOf(at);
        if (cost >= costs[index]) return;
        costs[index] = cost;
        before[index] = previous;
        open.push({cost, index});
    };
    reach(start, start, 0);
    while (!open.empty()) {
        const auto [cost, index] = open.top();
        open.pop();
        const TPixel at = lattice.SpotAt(index);
        if (at == end) break;
        if (cost > costs[index]) continue;
        for (const TPixel way : ways) {
            const TPixel next = at + way;
            if (!lattice.IsWater(next)) continue;
            const bool isWanted = std::find(waters.begin(), waters.end(), lattice.OwnerOf(next)) != waters.end();
            const int shore = std::max(keptOff - lattice.OffingAt(next), 0);
            const int length = way.X && way.Y ? slanting : straight;
            reach(next, at, cost + length * (straight + shore) * (isWanted ? 1 : otherWaters));
        }
    }
    if (costs[lattice.IndexOf(end)] == far) return {};
    TPixels way{end};
    while (way.back() != start) way.push_back(before[lattice.IndexOf(way.back())]);
    std::reverse(way.begin(), way.end());
    return way;
}

} // namespace

TSpots LayTrack(const TOutlines& outlines, const TStop& from, const TStop& to) {
    constexpr int railLength = 36; // of its picture
    const TSpot start = SpotOf(from.Town), end = SpotOf(to.Town);
    const auto border = std::find_if(outlines.Borders.begin(), outlines.Borders.end(), [&](const auto& line) {
        return line.Region == std::min(from.Region, to.Region) && line.Other == std::max(from.Region, to.Region);
    });
    if (border == outlines.Borders.end()) return WithEvenSteps({start, end}, railLength);
    const std::size_t quarter = border->Line.size() / 4;
    const auto detour = [&](TSpot gate) { return Length(gate - start) + Length(gate - end); };
    const TSpot gate = *std::min_element(border->Line.begin() + quarter, border->Line.end() - quarter,
                                         [&](TSpot a, TSpot b) { return detour(a) < detour(b); });
    const TSpot lead = (end - start) * .16;
    return WithEvenSteps(Rounded({start, gate - lead, gate + lead, end}, 4), railLength);
}

TSpots FindRoute(const TLattice& lattice, const TStop& from, const TStop& to, const std::vector<int>& waters) {
    constexpr int legLength = 60, kept = 6; // a few of its spots are enough for a smooth line
    const TPixels way =
        SearchWay(lattice, NearestWater(lattice, from.Harbour), NearestWater(lattice, to.Harbour), waters);
    TSpots route{SpotOf(from.Harbour)};
    for (std::size_t i = kept; i + kept < way.size(); i += kept) route.push_back(SpotOf(way[i]));
    route.push_back(SpotOf(to.Harbour));
    route = Rounded(std::move(route), 3);
    // A lane belongs to the regions in which it begins and ends.
    route.insert(route.begin(), SpotOf(from.Town));
    route.push_back(SpotOf(to.Town));
    return WithEvenSteps(route, legLength);
}

} // namespace makegame
