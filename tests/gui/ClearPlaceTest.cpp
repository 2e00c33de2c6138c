// Where a window lies clear of others.
#include "gui/UClearPlace.h"
#include "support/Support.h"

TEST(ClearPlace, IsTheNearestThatCoversNothing) {
    const TRect wanted{40, 0, 60, 10}, screen{0, 0, 100, 50};
    const struct {
        const char* what;
        std::vector<TRect> others;
        TPoint place;
    } cases[] = {
        {"nothing is in the way", {{0, 20, 100, 50}}, {40, 0}},
        {"beside it", {{55, 0, 100, 50}}, {35, 0}},
        {"below it", {{0, 0, 100, 4}}, {40, 4}},
        {"not beyond the edge", {{35, 0, 100, 50}, {0, 0, 35, 12}}, {15, 12}},
        {"a corner of one, when there is no room", {{0, 0, 100, 42}}, {40, 40}},
        {"the less important one", {{0, 0, 100, 25}, {0, 25, 100, 50}, {0, 0, 100, 25}}, {40, 25}},
    };
    for (const auto& [what, others, place] : cases) {
        const TRect found = FindClearPlace(wanted, screen, others);
        EXPECT_EQ(found, (TRect{place.X, place.Y, place.X + 20, place.Y + 10})) << what;
    }
}
