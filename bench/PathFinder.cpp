// The path finder against a plain Dijkstra on the same 2,000 nodes. The counter "ratio" must stay at or below 2.
#include "foundation/maths/UDice.h"
#include "foundation/maths/UPathFinder.h"
#include "platform/Clock.h"

#include <benchmark/benchmark.h>
#include <queue>

namespace {

constexpr int Width = 50, Height = 40, NodeCount = Width * Height, Ceiling = 3000;

/// Six neighbours to a node, as on a map; a step costs what the node entered costs.
struct Map {
    Map() {
        for (int node = 0; node < NodeCount; ++node) {
            Costs.push_back(Dice(20));
            for (const auto& [dx, dy] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, -1}}) {
                const int x = node % Width + dx, y = node / Width + dy;
                if (x >= 0 && x < Width && y >= 0 && y < Height) Links[node].push_back(y * Width + x);
            }
        }
    }

    std::vector<std::vector<int>> Links{NodeCount};
    std::vector<int> Costs;
};

/// Gives the cost of the way.
int Dijkstra(const Map& map, int start, int end, TIntList& path) {
    std::vector<int> best(NodeCount, Ceiling), parent(NodeCount, -1);
    std::priority_queue<std::pair<int, int>, std::vector<std::pair<int, int>>, std::greater<>> open;
    open.emplace(best[start] = 0, start);
    while (open.top().second != end) {
        const auto [cost, node] = open.top();
        open.pop();
        if (cost > best[node]) continue;
        for (const int next : map.Links[node]) {
            if (cost + map.Costs[next] >= best[next]) continue;
            open.emplace(best[next] = cost + map.Costs[next], next);
            parent[next] = node;
        }
    }
    path.clear();
    for (int node = end; node >= 0; node = parent[node]) path.push_back(node);
    std::reverse(path.begin(), path.end());
    return best[end];
}

void FinderAgainstDijkstra(benchmark::State& state) {
    const Map map;
    TPathFinder finder(0, Ceiling, UseHeuristic::No);
    for (int node = 0; node < NodeCount; ++node) finder.Add(node, "", node % Width, node / Width);
    for (int node = 0; node < NodeCount; ++node)
        for (const int next : map.Links[node]) finder.Get(node)->AddNeighborByUID(next);
    finder.OnGetNodeCost = [&map](const TPathNode&, const TPathNode& to) { return map.Costs[to.UID]; };

    TIntList path;
    double ours = 0, plain = 0;
    for (auto _ : state) {
        const int start = Random(NodeCount), end = (start + Dice(NodeCount - 1)) % NodeCount;
        const std::int64_t before = platform::Nanoseconds();
        finder.Find(start, end, path);
        const std::int64_t between = platform::Nanoseconds();
        const int cost = Dijkstra(map, start, end, path);
        plain += platform::Nanoseconds() - between;
        ours += between - before;
        if (cost != finder.Get(end)->PathCost()) state.SkipWithError("The two disagree");
    }
    state.counters["ratio"] = ours / plain;
}
BENCHMARK(FinderAgainstDijkstra);

} // namespace

BENCHMARK_MAIN();
