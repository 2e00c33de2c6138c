// The search for the cheapest way.
#include "foundation/maths/UPathFinder.h"

#include "foundation/maths/UDice.h"
#include "support/Support.h"

using testing::ElementsAre;

namespace {

constexpr int Ceiling = 3000;

struct Road {
    int From, To, Cost;
};

/// Roads run both ways; node n lies at x = 100 n.
struct Graph {
    Graph(int nodes, const std::vector<Road>& roads, float weight = 0) : Finder(weight, Ceiling, UseHeuristic::Yes) {
        for (int uid = nodes - 1; uid >= 0; --uid) Finder.Add(uid, "", 100 * uid, 0);
        for (const Road& road : roads) {
            Finder.FindNode(road.From)->AddNeighborByUID(road.To, LogRefusal::No);
            Finder.FindNode(road.To)->AddNeighborByUID(road.From, LogRefusal::No);
            Costs[std::minmax(road.From, road.To)] = road.Cost;
        }
        Finder.OnGetNodeCost = [this](const TPathNode& from, const TPathNode& to) {
            ++Asked;
            return Costs.at(std::minmax(from.UID, to.UID));
        };
    }

    TPathFinder Finder;
    std::map<std::pair<int, int>, int> Costs;
    int Asked = 0;
    TIntList Path;
};

} // namespace

TEST(PathFinder, Ways) {
    struct {
        const char* Case;
        std::vector<Road> Roads;
        FullSearch Full;
        bool Found;
        const char* Path;
    } cases[] = {
        {"a cheaper detour", {{0, 3, 9}, {0, 1, 1}, {1, 3, 1}}, FullSearch::Yes, true, "0|1|3|"},
        {"a neighbour at once", {{0, 3, 9}, {0, 1, 1}, {1, 3, 1}}, FullSearch::No, true, "0|3|"},
        {"ties go to the first open", {{0, 2, 1}, {0, 1, 1}, {1, 3, 1}, {2, 3, 1}}, FullSearch::Yes, true, "0|2|3|"},
        {"just below the ceiling", {{0, 1, 2998}, {1, 3, 1}}, FullSearch::Yes, true, "0|1|3|"},
        {"the sum reaches it", {{0, 1, 2999}, {1, 3, 1}}, FullSearch::Yes, false, "0|1|"},
        {"no step is possible", {{0, 3, 3000}}, FullSearch::No, false, "0|"},
        {"the lowest UID reached", {{0, 2, 1}, {2, 1, 1}}, FullSearch::Yes, false, "0|2|1|"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Graph graph(4, c.Roads);
        EXPECT_EQ(graph.Finder.Find(0, 3, graph.Path, ResetCosts::Yes, c.Full), c.Found);
        EXPECT_EQ(graph.Path.ToStr(), c.Path);
    }
}

TEST(PathFinder, FindsTheCheapestWayOnRandomGraphs) {
    constexpr int nodes = 25;
    RandSeed = 1;
    std::vector<Road> roads;
    for (int uid = 0; uid < 3 * nodes; ++uid) roads.push_back({uid % nodes, (uid + Dice(nodes - 1)) % nodes, Dice(50)});
    Graph graph(nodes, roads);

    std::vector<std::vector<int>> best(nodes, std::vector<int>(nodes, Ceiling));
    for (const auto& [ends, cost] : graph.Costs) best[ends.first][ends.second] = best[ends.second][ends.first] = cost;
    for (int via = 0; via < nodes; ++via)
        for (auto& row : best)
            for (int to = 0; to < nodes; ++to) row[to] = std::min(row[to], row[via] + best[via][to]);

    for (int from = 0; from < nodes; ++from) {
        for (int to = from + 1; to < nodes; ++to) {
            ASSERT_TRUE(graph.Finder.Find(from, to, graph.Path));
            int walked = 0;
            for (int step = 1; step < graph.Path.Count(); ++step)
                walked += graph.Costs.at(std::minmax(graph.Path[step - 1], graph.Path[step]));
            ASSERT_EQ(walked, best[from][to]);
            ASSERT_EQ(graph.Finder.FindNode(to)->PathCost(), walked);
        }
    }
}

TEST(PathFinder, KeepsCostsUntilTheyAreReset) {
    Graph graph(3, {{0, 1, 1}, {1, 2, 1}});
    graph.Finder.Find(0, 2, graph.Path);
    graph.Costs[{1, 2}] = Ceiling;
    graph.Asked = 0;
    EXPECT_TRUE(graph.Finder.Find(0, 2, graph.Path, ResetCosts::No));
    EXPECT_EQ(graph.Asked, 0);
    EXPECT_FALSE(graph.Finder.Find(0, 2, graph.Path, ResetCosts::Yes));
}

TEST(PathFinder, TheHeuristicPicksTheClosestNode) {
    const std::vector<Road> roads{{0, 1, 1}, {1, 2, 1}};
    Graph near(4, roads, 1), hopeless(4, roads, 20);
    EXPECT_FALSE(near.Finder.Find(0, 3, near.Path));
    EXPECT_THAT(near.Path, ElementsAre(0, 1, 2));

    ExpectLog("all nodes have an impossible cost");
    EXPECT_FALSE(hopeless.Finder.Find(0, 3, hopeless.Path));
    EXPECT_THAT(hopeless.Path, ElementsAre());
}

TEST(PathFinder, AStartLinkedToItselfIsOnlyReported) {
    Graph graph(3, {{0, 0, 1}, {0, 1, 1}, {1, 2, 1}});
    ExpectLog("is adjacent to itself!");
    EXPECT_TRUE(graph.Finder.Find(0, 2, graph.Path));
    EXPECT_THAT(graph.Path, ElementsAre(0, 1, 2));
}

TEST(PathFinder, RefusesWhatDoesNotFit) {
    for (const char* line : {"The UID 5 is already registered", "UID 99 has not been found",
                             "UID 1 is already registered in node", "max allowed is: 32", "end node of UID 99"})
        ExpectLog(line);
    Graph graph(40, {{0, 1, 1}});
    TPathNode& hub = *graph.Finder.FindNode(0);
    EXPECT_EQ(graph.Finder.Add(5, "", 0, 0), nullptr);
    EXPECT_FALSE(hub.AddNeighborByUID(99));
    for (int uid = 1; uid <= 33; ++uid) EXPECT_EQ(hub.AddNeighborByUID(uid), uid > 1 && uid <= 32);
    EXPECT_FALSE(graph.Finder.Find(0, 99, graph.Path));
}
