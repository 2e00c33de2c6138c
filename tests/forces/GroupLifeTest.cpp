// Making and merging groups, and their saved block.
#include "forces/Troops.h"
#include "foundation/files/UBlockText.h"
#include "foundation/texts/UFields.h"

namespace {

using GroupLife = Troops;

std::string BlockOf(const TGroup& group) {
    TBlockWriter out;
    group.Serialize(out);
    return out.TakeBytes();
}

/// One value a line, from a text in which ";" parts them.
std::string BlockLines(std::string_view values, int indent) {
    std::string lines;
    for (std::string_view value : Fields(values, ';')) lines += Concat(std::string(indent, ' '), value, CRLF);
    return lines;
}

TEST_F(GroupLife, ABadRecordMakesNoGroup) {
    TGroupStruc record{.StartGameSpace = MainMapUID,
                       .StartSubSpace = Home,
                       .EndGameSpace = MainMapUID,
                       .EndSubSpace = Home,
                       .FactionUID = Nation("CDV").UID,
                       .TargetGroupUID = 0};
    const auto group = TGroup::Create(record);
    ASSERT_TRUE(group);
    EXPECT_EQ(group->TargetGroupUID, NoUID);
    EXPECT_NE(group->GetName(), GenName);

    ExpectLog("group creation, EndSubSpace data");
    record.EndSubSpace = NoUID;
    EXPECT_FALSE(TGroup::Create(record));
}

TEST_F(GroupLife, MergingStopsWhenTheGroupIsFull) {
    TGroup &army = Army({"LineBrigade"}), &other = Army({"FieldBattery", "CavalryBrigade"});
    army.MaxUnits = 2;
    EXPECT_FALSE(army.AddGroup(other, FreeEmpty::Yes));
    EXPECT_EQ(std::pair(army.Count(), other.Count()), std::pair(2, 1));
    EXPECT_FALSE(army.BorrowUnit(*other.GetUnit(0), FreeEmpty::Yes));

    army.MaxUnits = -1;
    EXPECT_TRUE(army.AddGroup(other, FreeEmpty::Yes));
    EXPECT_TRUE(other.Killed);
    EXPECT_EQ(Nation("CDV").Groups.Count(), 1);
}

TEST_F(GroupLife, ForeignUnitsAreOnlyTakenOverOnPurpose) {
    TGroup &army = Army({"LineBrigade"}), &allies = Raise("STU", Home, {"StuLineBrigade"});
    TUnit& unit = *allies.GetUnit(0);
    EXPECT_FALSE(army.AddGroup(allies, FreeEmpty::Yes));
    ASSERT_TRUE(army.AddGroup(allies, FreeEmpty::Yes, TakeOver::Yes));
    EXPECT_EQ(unit.GetSubUnit(0)->GetFaction(), &Nation("CDV"));
    EXPECT_EQ(unit.GetPrevOwnerFactionUID(), Nation("STU").UID);
    EXPECT_EQ(Nation("CDV").GetUnitByUID(unit.UID), &unit);
    EXPECT_FALSE(Nation("STU").GetUnitByUID(unit.UID));
    EXPECT_EQ(army.GetUncommandedNationTags().size(), std::string_view("CDV|STU|").size());
}

TEST_F(GroupLife, ARemovedLeaderCommandsNoMore) {
    TGroup& army = Army({"Marshal", "Brigadier", "LineBrigade"});
    ScopedValue merging(army.Merging, true);
    army.RemoveUnit(UnitOf(army, "Marshal"));
    ReleaseRetired();
    EXPECT_EQ(army.GetCommanderRank(), 1);
}

TEST_F(GroupLife, TheBlockKeepsItsFormat) {
    const int wagons = Id("mdlSupplyWagons"), faction = Nation("CDV").UID;
    const std::string block =
        BlockLines(
            Concat("{Group};2000001;-1;50001;7;-1;", faction,
                   ";107;108;50001;8;111;112;113;114;115;116;2;6;1;3;121;122;123;0;1;3;127;1;129;130;131;132;133;"
                   "14;135;Name;Seed;7|8|;7|13|;Note;NULL;Custom;#Kind#0#Kind#;Debug;Spare"),
            0) +
        BlockLines(Concat("{Unit};2000002;1;0;7;1;2000001;", faction,
                          ";208;1;0;8;212;213;214;215;216;217;218;219;220;221;222;"
                          "Name;Short;Combi;Created;One;NULL;Title;Two;NULL;NULL;#CbtPower#0#CbtPower#;Three"),
                   2) +
        BlockLines(Concat("{SubUnit};2000003;", wagons,
                          ";3;4;1;6;7;8;9;10;11;12;13;14;15;16;17;18;19;20;21;22;23;24;25;26;27;NULL;{/SubUnit}"),
                   4) +
        BlockLines("{/Unit}", 2) + BlockLines("{/Group}", 0);

    const auto group = TGroup::CreateFromBlock(TTextLines(block));
    ASSERT_TRUE(group);
    EXPECT_EQ(BlockOf(*group), block);
    EXPECT_EQ(std::tuple(group->EndX, group->InterceptUnitUID, group->DelayedMoveTarget), std::tuple(115, 123, 14));
    EXPECT_EQ(group->Path, (TIntList{7, 8}));
    const TUnit& unit = *group->GetUnit(0);
    EXPECT_EQ(std::tuple(unit.Fixed, unit.RedeployRegion, unit.LeaderTitle), std::tuple(213, 216, "Title"));
    const TSubUnit& element = *unit.GetSubUnit(0);
    EXPECT_EQ(std::tuple(element.Cohesion, element.Promotions, element.SpawnerUID), std::tuple(10, 21, 25));
    EXPECT_GT(Regiment().UID, element.UID);
}

TEST_F(GroupLife, NoNameTearsTheBlock) {
    TGroup& army = Army({"LineBrigade"});
    army.CustomName = "{/Group}\r\nx";
    army.GetUnit(0)->Name = "{Unit}";
    army.GetUnit(0)->HQLink = "Royal Army";
    const auto copy = TGroup::CreateFromBlock(TTextLines(BlockOf(army)));
    ASSERT_TRUE(copy);
    EXPECT_THAT(copy->CustomName, testing::StartsWith("(/Group) "));
    EXPECT_EQ(copy->GetUnit(0)->HQLink, "Royal Army");
    EXPECT_EQ(copy->GetSubUnitCount(), 4);
}

TEST_F(GroupLife, ShortAndDamagedBlocksAreReadAsFarAsTheyGo) {
    const std::string block =
        BlockLines(Concat("{Group};2000001;-1;Old;{Unit};2000002;1;{/Unit};{Unit};2000003;1;{SubUnit};2000004;",
                          Foot.UID, ";5;Reds;{/SubUnit};{SubUnit};2000005;9999;{/SubUnit};{/Unit}"),
                   0);
    const auto group = TGroup::CreateFromBlock(TTextLines(block + "{/Group}"));
    ASSERT_TRUE(group);
    EXPECT_EQ(group->Name, "Old");
    ASSERT_EQ(group->Count(), 1) << "a unit without elements is dropped";
    EXPECT_EQ(group->GetUnit(0)->GetSubUnit(0)->Name, "Reds");
    EXPECT_EQ(group->GetUnit(0)->GetSubUnit(1)->ModelUID, Foot.UID);

    ExpectLog("Wrong end tag");
    EXPECT_FALSE(TGroup::CreateFromBlock(TTextLines(block)));
}

} // namespace
