// The look-ups over families, movement types and tag lists.
#include "support/Support.h"

#include "foundation/UBaseSettings.h"
#include "foundation/UGlobConst.h"
#include "foundation/UGuard.h"

TEST(GlobConst, RelatedFamiliesShareAPool) {
    const std::pair<int, int> cases[] = {{21, 21},  {22, 193}, {31, 31},  {34, 193}, {41, 41},  {42, 193},
                                         {51, 51},  {52, 194}, {57, 194}, {61, 61},  {66, 195}, {0, 196},
                                         {12, 196}, {71, 196}, {76, 196}, {92, 92}};
    for (const auto& [family, pool] : cases) EXPECT_EQ(ReplacementFamily(family), pool) << family;
    EXPECT_FALSE(IsValidModelFamily(24));
    EXPECT_TRUE(IsValidModelFamily(121));
}

TEST(GlobConst, NumbersOutsideATableAreNeutral) {
    std::vector<int> classes, columns, percents;
    for (int type = -1; type <= 14; ++type) classes.push_back(PassabilityClass(type));
    for (int number = -1; number <= 4; ++number) {
        const ScopedValue handling(OMBHandling, number);
        columns.push_back(KindCostColumn(number));
        percents.push_back(OMBHandlingPercent());
    }
    EXPECT_THAT(classes, testing::ElementsAre(-1, 0, 0, 1, 1, 1, 2, 2, 3, 3, 3, 3, 0, 3, 1, -1));
    EXPECT_THAT(columns, testing::ElementsAre(-1, 1, 3, 6, 9, -1));
    EXPECT_THAT(percents, testing::ElementsAre(100, 100, 75, 66, 50, 100));
}

TEST(GlobConst, TheFirstEntryWithATagDecidesByItsLevel) {
    constexpr const char* list = "*Elite* 1|*Guard*|*Elite* 5|*Scout* 3|";
    const std::pair<const char*, bool> cases[] = {
        {"*elite*", true}, {"*Elite* 2", false}, {"*Guard* x", true}, {"*Scout* 3", true}, {"*Scout", false}};
    for (const auto& [entry, want] : cases) EXPECT_EQ(TagInList(entry, list), want) << entry;
    EXPECT_TRUE(AnyTagInList("*Elite* 2|*Scout*", list));
    EXPECT_FALSE(AnyTagInList("*Guard*", ""));
}

TEST(GlobConst, NamesTakeOnlySomeCharacters) {
    for (char accepted : std::string_view("aZ9 \\_\xE9")) EXPECT_TRUE(IsTextChar(accepted)) << accepted;
    for (char refused : std::string_view("@(,|\n\xA7\xF8")) EXPECT_FALSE(IsTextChar(refused)) << refused;
}
