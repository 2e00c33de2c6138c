// The courses of ships on waters of our own making, beyond the edge of the sample's map.
#include "support/world/World.h"
#include "world/map/URegionDefs.h"
#include "world/map/UShipCourses.h"

#include <ctime>

using testing::ElementsAre;

namespace {

using Courses = World;

constexpr int Far = 100'000; ///< no region of the sample lies there

int AddWaters(TPoint from, TPoint to) {
    auto def = std::make_unique<TRegionDef>();
    def->UID = RegionDefs.Count();
    def->TerrainType = RegionDefs.Get(Rgn("WesternShore"))->TerrainType;
    def->XC = (from.X + to.X) / 2;
    def->YC = (from.Y + to.Y) / 2;
    def->PolyMinX = from.X;
    def->PolyMinY = from.Y;
    def->PolyMaxX = to.X;
    def->PolyMaxY = to.Y;
    for (const TPoint corner : {from, {to.X, from.Y}, to, {from.X, to.Y}})
        def->Polygon.AddValues(corner.X, corner.Y, 0);
    return RegionDefs.Add(std::move(def));
}

} // namespace

TEST_F(Courses, WithoutAWayTheLineIsStraightAndTheOceanIsNotSearched) {
    constexpr int width = 8'000;
    const int lake = AddWaters({Far, Far}, {Far + 200, Far + 200}),
              ocean = AddWaters({Far + 400, Far}, {Far + 400 + width, Far + width});
    const TPoint onLake{Far + 100, Far + 100}, onOcean{Far + 800, Far + 100};
    const std::clock_t before = std::clock();
    EXPECT_THAT(FindShipCourse({lake, ocean}, onLake, onOcean), ElementsAre(onLake, onOcean));
    EXPECT_THAT(FindShipCourse({ocean, lake}, onOcean, onLake), ElementsAre(onOcean, onLake));
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC) << "filling the ocean takes several";
}

TEST_F(Courses, FromACanalShipsSailRoundTheLandBesideIt) {
    const int canal = Rgn("Cutwater"), shore = Rgn("SouthernShore");
    const TPoint inland{RegionDefs.Get(canal)->XC, RegionDefs.Get(canal)->YC};
    const std::optional<TPoint> goal = FindPassage(shore, {0, 1900}, {0, 1900}); // west of Sandstep
    ASSERT_TRUE(goal);
    const std::vector<TPoint>& course = FindShipCourse({canal, shore}, inland, *goal);
    for (const double share : {.3, .5, .7, .9}) {
        const TPoint place = GetPointOnCourse(course, share);
        EXPECT_EQ(RegionDefs.FindRegionAt(place.X, place.Y), shore) << share;
    }
}

TEST_F(Courses, FromAHarbourShipsSailRoundItsLandToTheWatersBehindIt) {
    const int land = Rgn("Gatehorn"), gulf = Rgn("LowerGulf");
    const TPoint harbour = GameSim->GetCoo(GameSim->PlayerFaction, land, Indicator::Harbor);
    const std::optional<TPoint> goal = FindPassage(gulf, harbour, harbour);
    ASSERT_TRUE(goal);
    const std::vector<TPoint>& course = FindShipCourse({land, gulf}, harbour, *goal);
    for (const double share : {.2, .4, .6, .8}) {
        const TPoint place = GetPointOnCourse(course, share);
        EXPECT_TRUE(RegionDefs.IsWaterRegion(RegionDefs.FindRegionAt(place.X, place.Y))) << share;
    }
}

TEST_F(Courses, AStraitTooNarrowToSeeThroughJoinsTwoWaters) {
    // Two basins side by side, and a channel that joins them at their far end.
    const int west = AddWaters({Far, Far}, {Far + 400, Far + 2000}),
              east = AddWaters({Far + 800, Far}, {Far + 1200, Far + 2000}),
              channel = AddWaters({Far + 400, Far + 1900}, {Far + 800, Far + 1960});
    const TPoint from{Far + 200, Far + 200}, to{Far + 1000, Far + 200};
    const std::vector<TPoint>& course = FindShipCourse({west, east}, from, to);
    ASSERT_GT(course.size(), 3U) << "by other waters, where the two of the leg don't meet";
    const TPoint middle = GetPointOnCourse(course, .5);
    EXPECT_EQ(RegionDefs.FindRegionAt(middle.X, middle.Y), channel);
}
