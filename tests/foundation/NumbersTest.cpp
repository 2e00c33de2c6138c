// Rounding, dice, bags, UIDs and dates.
#include "foundation/Fixture.h"
#include "foundation/UAssets.h"
#include "foundation/UDates.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"

TEST(Numbers, RoundingAndPercentages) {
    for (const auto& [real, whole] : {std::pair{2.5, 2}, {3.5, 4}, {-2.5, -2}, {-2.6, -3}, {1e30, 2147483647}})
        EXPECT_EQ(Round(real), whole);
    EXPECT_EQ(Clamp(5, 10, 3), 10);
    EXPECT_EQ(ApplyPercent(30'000'000, 100), 60'000'000);
    EXPECT_EQ(ApplyPercent(5, -50), 2);
    EXPECT_EQ(CompoundPercent(50, 3), 12);
    EXPECT_EQ(CompoundPercent(50, std::numeric_limits<int>::max()), 0) << "and at once";
    EXPECT_EQ(ScalePercentModifier(80, 50), 90);
    EXPECT_EQ(StepsAffordable(10, 3), 6);
    EXPECT_EQ(StepsAffordable(12, 3), 7);
    for (const auto& [value, percent] : {std::pair{0, 0}, {5, 50}, {10, 100}, {25, 50}})
        EXPECT_EQ(TrianglePercent(value, 20), percent);
    EXPECT_EQ(TrianglePercent(3, 1), 100);
}

TEST(Costs, DaysOnlyCountOnRequest) {
    TCosts costs{.Money = 5, .Days = 9, .PHAsset4 = 7};
    ScaleAssets(costs, WithDays::No, 0.5);
    EXPECT_EQ(costs, (TCosts{.Money = 2, .Days = 9, .PHAsset4 = 4}));
    EXPECT_EQ(costs[20], 9);
    EXPECT_EQ(MaxAssets(costs, {.Money = 3}, WithDays::No), (TCosts{.Money = 3, .PHAsset4 = 4}));
}

using Chance = FoundationTest;

TEST_F(Chance, DiceAreFairAndASeedRepeatsThem) {
    const auto roll = [] {
        RandSeed = 7;
        std::map<int, int> counts;
        for (int count = 0; count < 6000; ++count) ++counts[Dice(6)];
        return counts;
    };
    EXPECT_EQ(roll(), roll());
    for (const auto& [face, count] : roll()) {
        EXPECT_TRUE(face >= 1 && face <= 6);
        EXPECT_NEAR(count, 1000, 120);
    }
    EXPECT_EQ(Dice(0), 1);
}

TEST_F(Chance, RandomRoundComparesTheRollWithTheFraction) {
    struct {
        double Value;
        int Roll, Want;
    } cases[] = {{2.25, 25, 3}, {2.25, 26, 2}, {-2.25, 25, -3}, {3.0, 1, 3}, {0.3, 29, 1}, {0.3, 30, 0}};
    static int roll;
    SetLoadedDice([](int) { return roll; });
    for (const auto& c : cases) {
        roll = c.Roll;
        EXPECT_EQ(RandomRound(c.Value), c.Want) << c.Value;
    }
}

TEST_F(Chance, PreRolledListsOfAnyLengthServeOnlyRollsOfAHundred) {
    for (const int length : {0, 1, 10, 25}) {
        std::string file;
        for (int line = 0; line < length; ++line) file += "777\r\n";
        LoadPreRolledDice(Temp.Write("PRDices.ini", file));
        for (int count = 0; count < 100; ++count) ASSERT_EQ(Dice(100) == 777, length > 0);
        EXPECT_LE(Dice(99), 99);
    }
}

TEST_F(Chance, TheBlurGeneratorFollowsItsFormula) {
    EXPECT_EQ(LcgRandom(65536), 1013904223 / 65536);
    EXPECT_EQ(LcgSeed, 1013904223);
}

TEST_F(Chance, BagsRoundCapAndRemove) {
    TRandomBag bag;
    bag.Add(1, 2.5);
    bag.Add(2, 0.4);
    bag.Add(3, 1000);
    bag.Add(4, LargeBag::Yes, 9000);
    EXPECT_EQ(bag.Count(), 2 + 256 + 2560);
    bag.Draw(RemoveDrawn::Yes);
    EXPECT_EQ(bag.Count(), 2817);
    EXPECT_THAT((std::vector{bag.DrawOnce(), bag.DrawOnce(), bag.DrawOnce()}), testing::UnorderedElementsAre(1, 3, 4));
    EXPECT_EQ(bag.Draw(), NotANumber);

    TRandomPntBag<TRandomBag> objects;
    EXPECT_EQ(objects.Draw(), nullptr);
    objects.Add(&bag, LargeBag::Yes, 5000);
    EXPECT_EQ(objects.Count(), 4096);
}

TEST_F(Chance, DrawingAllByWeightIsLikeEmptyingABag) {
    const std::vector weights{3, 0, 40, 1, 7, 7, 120, 2};
    for (int seed = 1; seed <= 20; ++seed) {
        TRandomBag bag;
        for (int index = 0; index < CountOf(weights); ++index) bag.Add(index, weights[index]);
        RandSeed = seed;
        std::vector<int> drawn;
        while (!bag.IsEmpty()) drawn.push_back(bag.DrawOnce());
        RandSeed = seed;
        EXPECT_EQ(DrawAllByWeight(weights), drawn);
    }
}

using UIDs = FoundationTest;

TEST_F(UIDs, TheGameCounterMovesPastExplicitOnes) {
    EXPECT_EQ(MakeGameUID(), 1000001);
    EXPECT_EQ(MakeGameUID(2000000), 2000000);
    EXPECT_EQ(MakeGameUID(5), 5);
    ExpectLog("the UID is lower than the current usable UID: 5 cuUID 2000001");
    EXPECT_EQ(MakeGameUID(5, CheckUID::Yes), 2000001);
    GameUIDFrozen = true;
    EXPECT_EQ(MakeGameUID(), NewUID);
    MakeGameUID(3000000);
    EXPECT_EQ(GameUIDCounter, 2000002);
}

TEST_F(UIDs, SystemUIDsLeapOverTheGameRange) {
    ExpectLog("Make System UID is coming within higher limit!");
    EXPECT_EQ(MakeSystemUID(), 500001);
    while (MakeSystemUID() != 999999) {
    }
    EXPECT_EQ(MakeSystemUID(), 1500000001);
}

using Dates = FoundationTest;

TEST_F(Dates, FallIntoTurns) {
    struct {
        int TurnsPerYear;
        const char* Date;
        int Turn;
    } cases[] = {
        {12, "1805/01/16", 1},  {12, "1805/01/17", 2}, {12, "1805/02/16", 3}, {0, "1806/01/01", 13},
        {12, "1804/12/31", 1},  {12, "1805/1/1", 1},   {48, "1805/01/08", 2}, {48, "1805/01/31", 4},
        {48, "01.02.1806", 53}, {4, "01/07/1805", 3},
    };
    YearFirstTurn = 1805;
    for (const auto& c : cases) {
        SetTurnsPerYear(c.TurnsPerYear);
        EXPECT_EQ(DateToTurn(NormalizeDate(c.Date)), c.Turn) << c.Date;
    }
}
