// Outlines, angles and the view.
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UTrigo.h"
#include "support/Support.h"

TEST(Geometry, ReadsAndScalesCoordinates) {
    EXPECT_EQ(TCoo::CreateFromStr("7||-8|x").ToStr(), "7|-8|0|");
    TListCoo list;
    ReadListCoo("10|20|0&30|40&", list, 25);
    EXPECT_EQ(list, (TListCoo{{2, 5, 0}, {8, 10, 0}}));
    list.FromText("1|2|3|4|5|6|7|");
    EXPECT_EQ(list, (TListCoo{{1, 2, 3}, {4, 5, 6}}));
    EXPECT_EQ(CooListToPoints(list, {10, 0}, {3, 5}, 1, 200), (TPointArray{{23, 5}, {27, 10}}));
}

TEST(Geometry, OnlyTrulyEqualSegmentsAreDropped) {
    const TSegments thereAndBack = TListCoo{{1, 23, 0}, {5, 5, 0}}.ToSegments(ClosedOutline::Yes);
    ASSERT_EQ(thereAndBack.size(), 2u);
    TSegments border;
    TSeenSegments seen;
    border.Assign(thereAndBack, &seen, ClearFirst::Yes, RemoveDuplicates::Yes);
    border.Assign({TSegment{{12, 3, 0}, {5, 5, 0}}}, &seen, ClearFirst::No, RemoveDuplicates::Yes);
    ASSERT_EQ(border.size(), 2u);
    border.Transform(2, 1, 50);
    EXPECT_EQ(border[1].A, (TVertex{7, 2, 0}));
}

TEST(Geometry, LeftAndTopEdgesAreInside) {
    const TPointArray square{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    for (const TPoint point : {TPoint{5, 5}, {0, 5}, {5, 0}}) EXPECT_TRUE(PointInPolygon(square, point));
    for (const TPoint point : {TPoint{10, 5}, {5, 10}, {-1, 5}}) EXPECT_FALSE(PointInPolygon(square, point));
    EXPECT_TRUE(PointInPolygon(TPointArray{{0, 0}, {200000, 200000}, {0, 200000}}, {99999, 100000}));
}

TEST(Geometry, PointsAlongSegments) {
    EXPECT_EQ(PointAlongSegment({0, 0}, {100, 3}, 1, 2), (TPoint{67, 2}));
    EXPECT_EQ(PointAlongSegment({0, 4}, {10, 4}, 1, 5), (TPoint{2, 4}));
    EXPECT_EQ(PointAlongSegment({3, 0}, {3, 10}, 1, 2), (TPoint{3, 5}));
    EXPECT_EQ(PointAlongSegment({1, 2}, {9, 9}, 1, 0), (TPoint{1, 2}));
}

TEST(Trigo, BearingsLeadBackToTheirPoints) {
    struct {
        int X, Y;
        float Degrees;
    } cases[] = {{-10, 0, 0}, {-10, 10, 45}, {0, 10, 90}, {10, 10, 135}, {10, 0, 180}, {10, -10, 225}, {-10, -10, 315}};
    for (const auto& c : cases) {
        EXPECT_FLOAT_EQ(Bearing(0, 0, c.X, c.Y), c.Degrees);
        float x = 0, y = 0;
        MovePoint(x, y, BearingReverse(0, 0, c.X, c.Y), Distance(0, 0, c.X, c.Y));
        EXPECT_NEAR(Distance(x, y, c.X, c.Y), 0, 1e-3);
    }
    for (const auto& [degrees, direction] : {std::pair{22, 0}, {23, 1}, {337, 7}, {338, 0}, {-90, 0}, {400, 0}})
        EXPECT_EQ(AngleToDirection(degrees), direction);
    EXPECT_EQ(NormalizeAngle(-90), 270);
    EXPECT_EQ(NormalizeAngle(359.5), 359.5);
}

TEST(View, FollowsZoomAndOffset) {
    const TRenderInfos view{.ScreenWidth = 800, .ScreenHeight = 600, .Zoom = 200, .OffsetX = -100, .OffsetY = -50};
    EXPECT_EQ(view.GetViewRect(), (TRect{100, 50, 500, 350}));
    EXPECT_FALSE(view.IsPointOutOfView(500, 350));
    EXPECT_TRUE(view.IsPointOutOfView(501, 350));
    EXPECT_FALSE(view.IsRectOutOfView({0, 0, 101, 51}));
    EXPECT_TRUE(view.IsRectOutOfView({0, 0, 100, 400}));
}
