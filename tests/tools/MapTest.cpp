// The map that the generator makes of a grid: natural outlines that fit together, and slots that keep things apart.
#include "support/Support.h"

#include "makegame/Modules.h"
#include "makegame/map/MapPictures.h"
#include "makegame/map/Places.h"

#include <set>

using namespace makegame;
using testing::HasSubstr;

namespace {

using TNeighbours = std::set<std::pair<int, int>>;

/// Regions whose cells share a side.
TNeighbours NeighboursOf(const TGrid& grid) {
    TNeighbours neighbours;
    for (int y = 0; y < grid.Height; ++y)
        for (int x = 0; x < grid.Width; ++x)
            for (const int other : {grid.At(x + 1, y), grid.At(x, y + 1)})
                if (const int region = grid.At(x, y); other >= 0 && other != region)
                    neighbours.insert(std::minmax(region, other));
    return neighbours;
}

TNeighbours NeighboursOf(const TMapShapes& map) {
    TNeighbours neighbours;
    for (int region = 0; region < std::ssize(map.Regions); ++region)
        for (const int other : map.Regions[region].Beyond)
            if (other >= 0) neighbours.insert(std::minmax(region, other));
    return neighbours;
}

using TEdge = std::pair<TPixel, TPixel>;

/// Each edge, from the region that has it on its right to the one on its left.
std::map<TEdge, std::pair<int, int>> EdgesOf(const TMapShapes& map) {
    std::map<TEdge, std::pair<int, int>> edges;
    for (int region = 0; region < std::ssize(map.Regions); ++region) {
        const TShape& shape = map.Regions[region];
        for (std::size_t i = 0; i < shape.Outline.size(); ++i)
            edges[{shape.Outline[i], shape.Outline[(i + 1) % shape.Outline.size()]}] = {region, shape.Beyond[i]};
    }
    return edges;
}

std::int64_t Side(TPixel a, TPixel b, TPixel c) {
    return std::int64_t(b.X - a.X) * (c.Y - a.Y) - std::int64_t(b.Y - a.Y) * (c.X - a.X);
}

bool DoCross(const TEdge& a, const TEdge& b) {
    const auto parts = [](const TEdge& line, const TEdge& other) {
        return Side(line.first, line.second, other.first) * Side(line.first, line.second, other.second) < 0;
    };
    return parts(a, b) && parts(b, a);
}

/// Twice the area, so that it is a whole number.
std::int64_t AreaOf(const std::vector<TPixel>& outline) {
    std::int64_t area = 0;
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) area += Side(outline[0], outline[i], outline[i + 1]);
    return area;
}

void ExpectToFitTogether(const TMapPlan& plan) {
    const TMapShapes map = MakeShapes(plan);
    EXPECT_EQ(NeighboursOf(map), NeighboursOf(plan.Grid));

    const auto edges = EdgesOf(map);
    for (const auto& [edge, regions] : edges) {
        const auto& [region, beyond] = regions;
        const auto back = edges.find({edge.second, edge.first});
        if (beyond < 0)
            EXPECT_EQ(back, edges.end());
        else
            ASSERT_TRUE(back != edges.end() && back->second == std::pair(beyond, region)) << region << " " << beyond;
        for (auto other = edges.upper_bound(edge); other != edges.end(); ++other)
            ASSERT_FALSE(DoCross(edge, other->first)) << region << " " << other->second.first;
    }

    const int width = plan.Grid.Width * plan.Grid.CellSize, height = plan.Grid.Height * plan.Grid.CellSize;
    std::int64_t whole = 0;
    for (const TShape& shape : map.Regions) {
        std::int64_t area = 0;
        for (const auto& [a, b, c] : shape.Triangles) area += Side(a, b, c);
        EXPECT_EQ(area, AreaOf(shape.Outline));
        whole += area;
    }
    EXPECT_EQ(whole, std::int64_t(2) * width * height);
}

TEST(MakeMap, RegionsFitTogetherAndKeepTheirNeighbours) {
    ExpectToFitTogether(ReadMapPlan(SourceDir() / "data/map"));
}

TEST(MakeMap, NarrowLandsAndAWindingRiverFitTogetherToo) {
    constexpr std::string_view rows[] = {
        "aaaaabbbbb", //
        "a111r2222b", //
        "a11rr2332b", //
        "a11r44432b", //
        "a1rr43332b", //
        "a1r444422b", //
        "aaraaabbbb", //
        "aaaaabbbbb",
    };
    constexpr std::string_view signs = "1234rab";
    TMapPlan plan;
    plan.Grounds = {{"Clear", GroundKind::Land}, {"Shallow", GroundKind::River}, {"Ocean", GroundKind::Ocean}};
    for (const char sign : signs) {
        plan.Regions.push_back({std::string(1, sign)});
        plan.Regions.back().Ground = sign < 'a' ? 0 : sign == 'r' ? 1 : 2;
    }
    for (const std::string_view row : rows) {
        plan.Grid.Width = static_cast<int>(row.size());
        ++plan.Grid.Height;
        for (const char sign : row) plan.Grid.Cells.push_back(static_cast<int>(signs.find(sign)));
    }
    ExpectToFitTogether(plan);
}

TEST(MakeMap, ARegionInTwoPiecesIsASlip) {
    TMapPlan plan;
    plan.Regions = {{"Left", "", {}, {"regions.txt", 7}}, {"Right"}};
    plan.Grid = {3, 1, 128, {0, 1, 0}, {{"grid.txt", 4}}};
    EXPECT_THAT([&] { MakeShapes(plan); },
                testing::ThrowsMessage<TSlip>(HasSubstr("grid.txt:4: Left is in two pieces: its sign in column 3")));
}

TEST(MakeMap, IsPaintedOnceAndAgainWhenItChanges) {
    TempFolder data, pictures;
    data.Write("map/regions.txt", "a ; Southland ; $terClear\nb ; Northland ; $terHills\nc ; Sound ; $terOcean\n");
    data.Write("map/grid.txt", "bbbbbb\nbbbbbb\naaaacc\naaaacc\n");
    data.Write("map/ground.txt",
               "Clear ; land ; EADDB2 ; 6 ; field 35 62\nHills ; land ; DCCB9C ; 50 ; snowpeak 39 85\n"
               "Ocean ; ocean\n");
    data.Write("map/title.txt", "A Map of\nTWO LANDS\nand a Sound\n");
    data.Write("map/areas.txt", "The South ; 0 ; Southland\n");
    data.Write("scenarios/One.ini", "SelectFaction = AAA\n@land Southland ; 90 ; 50 ; Road ; 1\n");
    for (const char* empty : {"crossings", "lanes", "climate", "terrain-weather"})
        data.Write(std::string("map/") + empty + ".txt", "");
    const auto paint = [&] {
        const TMapPlan plan = ReadMapPlan(data.Path() / "map");
        PaintMap(plan, {{.Tag = "AAA", .First = paint::Bad}}, pictures.Path(), "");
        TPictureList list;
        ListMapPictures(plan, MakeShapes(plan).Regions, list);
        for (const auto& [key, order] : list.Orders()) EXPECT_TRUE(pictures.Has(order.Name)) << order.Name;
    };

    paint();
    EXPECT_TRUE(pictures.Has("Winter_00001Region.png"));
    EXPECT_FALSE(pictures.Has("Winter_00000Region.png")) << "where no snow falls";
    EXPECT_TRUE(pictures.Has("Area_TheSouth.png"));
    const std::string south = pictures.Read("00000Region.png");
    pictures.Write("00000Region.png", "kept");
    paint();
    EXPECT_EQ(pictures.Read("00000Region.png"), "kept");

    data.Write("scenarios/One.ini", "");
    paint();
    EXPECT_NE(pictures.Read("00000Region.png"), "kept");
    EXPECT_NE(pictures.Read("00000Region.png"), south); // nobody's colour lies on it now
}

/// Whether a picture with its middle there, and half of that size, would cover a letter.
bool DoesCover(TPixel middle, TPixel half, const TNamePlace& name) {
    const int letter = name.Size / 2;
    return std::ranges::any_of(name.Line, [&](TSpot spot) {
        const TPixel way = PixelOf(spot) - middle;
        return std::abs(way.X) < half.X + letter && std::abs(way.Y) < half.Y + letter;
    });
}

TEST(MakeMap, NoTrainOrForceCoversTheNameOfARegion) {
    constexpr TPixel train{23, 13}, counter{33, 33}, aboveTown{0, -94};
    const TMapPlan plan = ReadMapPlan(SourceDir() / "data/map");
    const TPlaces places = MakePlaces(plan, MakeOutlines(plan));
    for (int region = 0; region < std::ssize(plan.Regions); ++region) {
        if (plan.Regions[region].IsOffMap()) continue;
        const TNamePlace& name = places.Regions[region].Name;
        for (std::size_t lane = 0; lane < plan.Lanes.size(); ++lane)
            for (const TSpot point : places.Lanes[lane])
                EXPECT_FALSE(plan.Lanes[lane].HasTrains && DoesCover(PixelOf(point), train, name))
                    << plan.Lanes[lane].Name << " over " << plan.Regions[region].Name;
        const bool isLand = plan.GroundOf(region).Kind == GroundKind::Land;
        const auto expectFree = [&](Slot slot) {
            EXPECT_FALSE(DoesCover(places.SlotOf(region, slot) + (isLand ? aboveTown : TPixel{}), counter, name))
                << plan.Regions[region].Name << " " << static_cast<int>(slot);
        };
        for (const Slot slot : {Slot::Town, Slot::Enemies}) expectFree(slot);
        if (!isLand) expectFree(Slot::Waypoint);
        // In the markets overseas the fleets of further nations lie there.
        if (plan.GroundOf(region).Kind == GroundKind::Ocean)
            for (const Slot slot : {Slot::Harbour, Slot::Marks}) expectFree(slot);
    }
}

} // namespace
