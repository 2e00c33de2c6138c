// The summary and the log of a battle, and the texts in which they travel.
#include "support/world/Battlefield.h"

namespace {

using BattleRecords = Battlefield;

std::string_view FieldOf(const std::string& text, int number) {
    return GetField(text, number, SummarySeparator);
}

TEST_F(BattleRecords, EveryValueOfASummaryHasItsPlaceAndIsReadBack) {
    // Each number of this text is its own place.
    Lines fields = {"3|1|2|4|", "2|7|", "3|2|", "2|3|", "4|5|", "5|6|"};
    for (int place = 7; place <= 82; ++place) fields.push_back(Concat(place));
    for (const char* rest :
         {"9|4|3|2|1|0|", "NoLeader", "#BtlLog#NULL#BtlLog#NULL#BtlLog#NULL#BtlLog#NULL#BtlLog#", "1|2|3|4|5|6|7|8|",
          "1|2|3|4|5|6|7|0|0|0", "11|12|13|14|15|16|17|0|0|0", "21|22|23|24|25|26|27|0|0|0",
          "31|32|33|34|35|36|37|0|0|0", "1", "PH7", "PH8", "PH9", "PH10"})
        fields.push_back(rest);
    const std::string text = Join(fields, "\xA4");

    TBattleSummary summary;
    ASSERT_TRUE(summary.UnSerialize(text));
    EXPECT_EQ(summary.GetText(), text);

    const TSideSummary &own = summary.Own, &enemy = summary.Enemy;
    const std::pair<int, int> places[] = {
        {own.SuppliedPercent, 7},
        {own.MeanEntrenchment, 12},
        {own.LeaderModelUID, 13},
        {own.RetreatDecisions, 14},
        {enemy.LongestRange, 17},
        {own.Elements, 18},
        {own.FailedQualityTests, 22},
        {own.ElementsCaptured, 24},
        {own.ElementsCrossing, 28},
        {own.ElementsLanding, 30},
        {own.DiceSum, 32},
        {own.GroupsCornered, 34},
        {own.LowestPosture, 36},
        {enemy.Strength, 39},
        {own.FireHitsTaken, 40},
        {enemy.FireHitsTaken, 41},
        {own.AssaultHitsTaken, 42},
        {enemy.SuppliedPercent, 44},
        {enemy.LeaderModelUID, 50},
        {summary.WeatherID, 51},
        {own.MeanNavalPosition, 52},
        {enemy.WarSupplyLost, 55},
        {own.ConscriptsLost, 56},
        {own.ElementsRouted, 58},
        {own.KillValue, 60},
        {own.MoraleChange, 62},
        {own.StartMen, 64},
        {own.MenLost, 67},
        {enemy.StartMen, 70},
        {enemy.GunsLost, 75},
        {summary.Result, 76},
        {summary.RegionUID, 77},
        {enemy.FactionDefUID, 79},
        {summary.Turn, 80},
        {summary.ViewY, 82},
        {enemy.LostToFire.Total(), 2},
        {own.LostInAssault.Total(), 6},
        {enemy.LossTotals.Ships, 17},
        {own.StartTotals.Men, 21},
    };
    for (const auto& [value, want] : places) EXPECT_EQ(value, want);
    EXPECT_EQ(summary.PlansText, "1|2|3|4|5|6|7|8|");
}

TEST_F(BattleRecords, ASideThatMostlyHeldItsGroundDidNotAttackUnlessNobodyElseDid) {
    constexpr int assault = -1;
    const struct {
        int Lowest, Defending, Expected;
    } cases[] = {{Posture::Offensive, 2, Posture::Offensive},
                 {Posture::Offensive, 8, Posture::Defensive},
                 {assault, 8, assault},
                 {Posture::Passive, 10, Posture::Passive}};
    for (const auto& [lowest, defending, expected] : cases) {
        TSideSummary side;
        side.Elements = 10;
        side.ElementsDefending = defending;
        side.LowestPosture = lowest;
        TSideSummary enemy;
        enemy.LowestPosture = Posture::Offensive;
        EXPECT_EQ(side.GetPosture(enemy), expected) << lowest << ", " << defending;
        enemy.LowestPosture = Posture::Defensive;
        EXPECT_EQ(side.GetPosture(enemy), lowest) << lowest << ", " << defending;
    }
}

TEST_F(BattleRecords, WritingTwiceGivesTheSameText) {
    TBattleSummary summary;
    summary.Own.DiceSum = 450;
    summary.Own.DiceCount = 6;
    for (int model : {12, 40, 12, 12}) summary.Own.StartElements.AddOne(model);

    const std::string text = summary.GetText();
    EXPECT_EQ(FieldOf(text, 1), "40|1|12|3|");
    EXPECT_EQ(FieldOf(text, 3), " | |");
    EXPECT_EQ(FieldOf(text, 32), "75");
    EXPECT_EQ(FieldOf(text, 83), "NoLeader");
    EXPECT_EQ(FieldOf(text, 86), "BPL");
    EXPECT_EQ(FieldOf(text, 91), "PH6") << "no storm failed";
    EXPECT_EQ(CountFields(text, SummarySeparator), 95);
    EXPECT_EQ(summary.GetText(), text);

    ASSERT_TRUE(summary.UnSerialize(text));
    EXPECT_TRUE(summary.Enemy.LostToFire.Entries.empty());
}

TEST_F(BattleRecords, DamagedSummaries) {
    TBattleSummary summary;
    ExpectLog("Second double-list don't have even number of words");
    EXPECT_FALSE(summary.UnSerialize("-1|9|2|4|\xA4"
                                     "1|2|3|\xA4"));
    EXPECT_EQ(summary.Own.StartElements.Entries, (std::vector<TModelCounts::TEntry>{{2, 4}}));
}

TEST_F(BattleRecords, TheLogSurvivesItsTextAndAnyName) {
    TGroup& group = Army("CDV", Field, 1, "LineBrigade", {"Marshal"});
    group.CustomName = "Left|Right\xA4#BtlLog#";
    TUnit& unit = *group.GetUnitWithMostHits();
    TBattleLog log;
    ASSERT_TRUE(log.AddUnitEntry(unit, 2, TRecordSide::Enemy));
    EXPECT_FALSE(log.AddUnitEntry(unit, 2, TRecordSide::Enemy));
    EXPECT_FALSE(log.AddUnitTotal(unit, 3, TRecordSide::Enemy, TUnitTotal::HitsDone, 1));
    log.AddUnitTotal(unit, 2, TRecordSide::Enemy, TUnitTotal::HitsDone, 4);
    log.AddUnitTotal(unit, 2, TRecordSide::Enemy, TUnitTotal::CohesionReceived, 30);
    for (const auto& [slot, value] : {std::pair<int, int>{CombatSample::ToHit, 30},
                                      {CombatSample::ToHit, 8},
                                      {CombatSample::SupplyAtHand, 0},
                                      {CombatSample::OutOfAmmo, 0},
                                      {CombatSample::TakesSurrender, 1},
                                      {CombatSample::Kill, 1}})
        log.UpdateUnitCbtFlag(unit, 2, TRecordSide::Enemy, slot, value);
    unit.GetSubUnit(0)->SetHits(5);
    log.CloseRound(2);

    const std::string text = log.Serialize();
    EXPECT_THAT(text, testing::StartsWith(Concat("#BtlLog#NULL#BtlLog#NULL#BtlLog#NULL#BtlLog#", unit.UID, "|2|")));
    EXPECT_THAT(text, testing::HasSubstr("|-1073741822|")); // the top two bits and 2
    TBattleLog read;
    read.UnSerialize(text);
    EXPECT_EQ(read.Serialize(), text);

    const TBattleLogUnitInfo* entry = read.FindEntry(TRecordSide::Enemy, unit.UID, 2);
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->GroupName, "Left Right  ");
    EXPECT_EQ(entry->Start.Hits, 80);
    EXPECT_EQ(entry->Current.Hits, 65);
    EXPECT_EQ(entry->HitsDone, 4);
    EXPECT_EQ(entry->CohesionReceived, 30);
    EXPECT_EQ(entry->ElementCount, 4);
    EXPECT_EQ(entry->CombatFlags, CombatFlag::FairToHit | CombatFlag::TakesSurrender | CombatFlag::Kill);
}

} // namespace
