// The "{Faction}" block: its layout, what it hides from whom, and damaged ones.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UBlockText.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Passwords.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

using testing::HasSubstr;
using testing::Not;

constexpr int FirstSlotLine = 61;

struct FactionBlock : World {
    FactionBlock() { inoCustomReports = false; }

    static std::string Written(TFaction& faction) {
        TBlockWriter out;
        faction.Serialize(out);
        return out.TakeBytes();
    }
    static Lines LinesOf(TFaction& faction) {
        const std::string text = Written(faction);
        const std::vector<std::string_view> lines = SplitLines(text);
        return {lines.begin(), lines.end()};
    }
    static bool Read(TFaction& faction, const Lines& lines) { return faction.UnSerialize(ViewLines(lines)); }
};

TEST_F(FactionBlock, EveryNumberHasItsLine) {
    // Each line holds 100 more than its place, but for the UID, the kind and the definition.
    const Lines numbers =
        SplitToList("1000900|1|5|103|104|105|106|107|108|109|110|111|112|113|114|115|116|117|118|119|"
                    "120|121|122|123|124|125|126|127|128|129|130|131|132|133|134|135|136|137|138|139|"
                    "140|141|142|143|144|145|146|147|148|149|150|151|152|153|154|155|156|157|158|159");
    Lines block = numbers;
    block.insert(block.begin(), "{Faction}");
    block.push_back("{/Faction}");
    TFaction& faction = *GameSim->Factions->CreateEmpty();
    ASSERT_TRUE(Read(faction, block));

    EXPECT_EQ(GameSim->Factions->GetFactionByUID(1000900), &faction);
    EXPECT_EQ(faction.GetKind(), FactionKind::Minor);
    const auto& seat = faction.Seat;
    const auto& victory = faction.Victory;
    const auto& military = faction.Military;
    const std::pair<int, int> places[] = {{5, faction.AILevel},
                                          {6, seat.ViewX},
                                          {7, seat.ViewY},
                                          {8, faction.Side},
                                          {9, military.AutoRaiseOn},
                                          {10, victory.ObjectivesToWin},
                                          {11, victory.VictoryEveryTurn},
                                          {12, victory.PettyWar},
                                          {14, static_cast<int>(victory.State)},
                                          {15, seat.SavedTurn},
                                          {16, seat.Eliminated},
                                          {17, seat.Inactive},
                                          {20, faction.Trade.BlockadePercent},
                                          {21, victory.MoraleWinLevel},
                                          {22, victory.MoraleLoseLevel},
                                          {26, faction.Economy.PendingFEChange},
                                          {27, victory.LossPoints},
                                          {28, faction.Battle.LossesTowardsMorale},
                                          {29, military.StratRedeploysUsed},
                                          {30, military.MaxEntrenchBase},
                                          {41, faction.Economy.PHAssets[0]},
                                          {45, faction.Economy.EconomicCrisis},
                                          {46, seat.FacStyle},
                                          {47, seat.MPSeatTaken},
                                          {48, seat.MPOrdersIn},
                                          {50, faction.Politics.ElectionCountdown[1]},
                                          {51, military.PrisonersRegion},
                                          {52, faction.Diplomacy.PotentialSatellite}};
    for (const auto& [place, value] : places) EXPECT_EQ(value, 100 + place);

    GameSim->CurrentTurn = 115;
    const Lines again = LinesOf(faction);
    EXPECT_EQ(Lines(again.begin() + 1, again.begin() + FirstSlotLine), numbers);
    EXPECT_EQ(TFaction::PeekBlockUID(ViewLines(again)), 1000900);
    EXPECT_EQ(TFaction::PeekBlockAILevel(ViewLines(again)), 105);
    EXPECT_EQ(TFaction::PeekBlockTurn(ViewLines(again)), 115);
}

TEST_F(FactionBlock, SlotsKeepTheirTexts) {
    const std::pair<int, const char*> slots[] = {{1, "$strHoldTheRiver"},
                                                 {3, "4|7|"},
                                                 {4, "2|9|"},
                                                 {5, "10|20|"},
                                                 {6, "3|9|17|2|"},
                                                 {7, "Won|2|Text|won.png|4"},
                                                 {13, "|2|evt_Alarm"},
                                                 {18, "2|6|"},
                                                 {21, "MRV|30|&"},
                                                 {24, "17|1|"},
                                                 {29, "*forcedmarchmod*&ORM&-1&20|"},
                                                 {31, "0|12|3|5|"},
                                                 {32, "carried"},
                                                 {36, "0|250|4|90|"},
                                                 {39, "0|1|Long-Range Rifles|40|3|-1|1|PH1|PH2|PH3|PH4&"},
                                                 {41, "1|2|1|2|1|2|1|2|1|2|1|1|PH1"},
                                                 {43, "14|15|"},
                                                 {45, "[RISingle]1|0|Council|4|5|6|0[RISingle][RIAttrib][RIAttrib]&"},
                                                 {48, "1|2|"},
                                                 {56, "1|4|"},
                                                 {64, "8|9|"},
                                                 {71, "103|Fort Amber|"},
                                                 {77, "19|"},
                                                 {79, "0|1|0|2|"},
                                                 {84, "last"}};
    TFaction& faction = Nation("ORM");
    Lines block = LinesOf(faction);
    ASSERT_EQ(block.size(), 147u);
    for (const auto& [slot, text] : slots) block[FirstSlotLine + slot] = text;

    ASSERT_TRUE(Read(faction, block));
    EXPECT_EQ(faction.GetMoney(), 250);
    EXPECT_EQ(faction.GetTariffTax(), 5);
    EXPECT_EQ(faction.GetPrisonersOf("MRV"), 30);
    EXPECT_EQ(faction.Military.AutoRaise.GetValue(7), 9);
    EXPECT_TRUE(faction.IsCapital(17));

    const Lines again = LinesOf(faction);
    EXPECT_EQ(again[FirstSlotLine], "Duchy of Ormivel");
    for (const auto& [slot, text] : slots) EXPECT_EQ(again[FirstSlotLine + slot], text) << "slot " << slot;
}

TEST_F(FactionBlock, AnEmptiedListStaysEmptyWhenTheOrdersAreReadBack) {
    TFaction& faction = Nation("ORM");
    const Lines withoutDecisions = LinesOf(faction);
    faction.Economy.TakenDecisions.Add(17, "1&1");
    ASSERT_TRUE(Read(faction, withoutDecisions));
    EXPECT_TRUE(faction.Economy.TakenDecisions.IsEmpty());
}

TEST_F(FactionBlock, BracesAndLineBreaksCostNoLaterSlotOrMessage) {
    TFaction& faction = Nation("ORM");
    faction.Slots[Slot::VictoryConditions] = "Hold {all}\nof it";
    faction.Slots[Slot::DisplayTag] = "ABC";
    faction.Events->MakeTechKnownEvent("two\nlines");
    ASSERT_TRUE(Read(faction, LinesOf(faction)));
    EXPECT_EQ(faction.Slots[Slot::VictoryConditions], "Hold (all) of it");
    EXPECT_EQ(faction.GetDisplayTag(), "ABC");
    EXPECT_EQ(faction.Events->Get(0)->Body, "two lines");
}

TEST_F(FactionBlock, ReplacementsComeInWholeRecords) {
    TFaction& faction = Nation("ORM");
    faction.Military.Replacements = {{"CMN"}, {"ORM"}};
    faction.Military.Replacements[1].Slots[199] = 7;
    Lines block = LinesOf(faction);
    ASSERT_TRUE(Read(faction, block));
    ASSERT_EQ(faction.Military.Replacements.size(), 1u);
    const TReplacementEntry last = faction.GetReplacementEntry(5, ReplacementList::Current);
    EXPECT_EQ(std::tuple(last.Name, last.Slot, last.Count), std::tuple("ORM", 199, 7));

    block[FirstSlotLine + Slot::Replacements] += "1|";
    ExpectLog("Unexpected number of records in the replacement field");
    EXPECT_TRUE(Read(faction, block));
    EXPECT_FALSE(faction.HasReplacements(ReplacementList::Current));
}

TEST_F(FactionBlock, ANumberThatIsTooLargeShiftsNoSlot) {
    TFaction& faction = Nation("ORM");
    faction.Slots[Slot::DisplayTag] = "ABC";
    Lines block = LinesOf(faction);
    block[28] = "99999999999";
    ASSERT_TRUE(Read(faction, block));
    EXPECT_EQ(faction.Victory.LossPoints, 0);
    EXPECT_EQ(faction.GetDisplayTag(), "ABC");
}

TEST_F(FactionBlock, DamagedBlocksAreRefused) {
    TFaction& faction = Nation("ORM");
    Lines block = LinesOf(faction);
    block.insert(block.end(), {"", "  "});
    EXPECT_TRUE(Read(faction, block));

    ExpectLog("Too few entries");
    EXPECT_FALSE(Read(faction, {"{Faction}"}));
    ExpectLog("Wrong end tag");
    EXPECT_FALSE(Read(faction, Lines(block.begin(), block.begin() + 100)));
    EXPECT_FALSE(faction.Loading);

    TFaction& request = *GameSim->Host->RequestFactions->CreateEmpty();
    request.IsRequest = true;
    block[3] = "4000";
    ExpectLog("Unknown faction definition: 4000");
    EXPECT_FALSE(Read(request, block));
}

TEST_F(FactionBlock, ForcesAndViewsSurvive) {
    SettleNations();
    const TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "LineBrigade"});
    const int groupUID = army.UID, unitUID = army.GetUnit(1)->UID;
    TFaction& faction = Nation("CDV");
    ASSERT_TRUE(Read(faction, LinesOf(faction)));

    const TGroup* read = faction.GetGroupByUID(groupUID);
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(GameSim->Factions->GetUnitByUID(unitUID)->GetParentGroup(), read);
    const std::string once = Written(faction);
    ASSERT_TRUE(Read(faction, LinesOf(faction)));
    EXPECT_EQ(Written(faction), once);
}

TEST_F(FactionBlock, ATurnFileHidesWhatItsPlayerMayNotSee) {
    FoWActivated = true;
    SettleNations();
    Raise("CDV", Rgn("Redferry"), {"LineBrigade", "LineBrigade"});
    TFaction& mervanth = Nation("MRV");
    Raise("MRV", Rgn("Redferry"), {"LineBrigade", "LineBrigade", "LineBrigade"}).CustomName = "InSight";
    Raise("MRV", Rgn("Pearlmouth"), {"LineBrigade"}).CustomName = "FarAway";
    mervanth.Events->MakeTechKnownEvent("Secret");
    GameSim->CalcRegionCommons();

    const auto writtenFor = [&](const TFaction& viewer) {
        const ScopedValue viewing(GameSim->Host->CurrentFactionUID, viewer.UID);
        return Written(mervanth);
    };
    EXPECT_THAT(writtenFor(Nation("CDV")),
                AllOf(HasSubstr("InSight"), Not(HasSubstr("FarAway")), Not(HasSubstr("Secret"))));
    EXPECT_THAT(writtenFor(mervanth), AllOf(HasSubstr("FarAway"), HasSubstr("Secret")));
    Nation("ORM").Diplomacy.IntelFrom = {mervanth.UID};
    EXPECT_THAT(writtenFor(Nation("ORM")), AllOf(HasSubstr("FarAway"), Not(HasSubstr("Secret"))));
    FoWActivated = false;
    EXPECT_THAT(writtenFor(Nation("CDV")), AllOf(HasSubstr("FarAway"), Not(HasSubstr("Secret"))));
}

TEST_F(FactionBlock, OnlyTheLockOfThePlayersPasswordIsWritten) {
    Password = "sesame";
    const std::string text = Written(Nation("CDV"));
    EXPECT_THAT(text, Not(HasSubstr("sesame")));
    EXPECT_NE(platform::FindKey("sesame", Nation("CDV").Slots[Slot::GamePassword]), "");
    EXPECT_EQ(Written(Nation("CDV")), text);
    EXPECT_EQ(LinesOf(Nation("STU"))[FirstSlotLine + Slot::GamePassword], "NULL");
}

TEST_F(FactionBlock, OrdersChangeTaxesAndDecisionsButNoStocksAndNotWhatOthersThinkOfUs) {
    TFaction& faction = Nation("CDV");
    const int region = Rgn("Redferry");
    const std::string guide = faction.AI.Guide->Serialize();
    faction.AI.Guide->SetInterest(region, 900);
    faction.AI.Guide->SetAllyRequest(Nation("ORM").UID, region, 250);
    Lines orders = LinesOf(faction);
    faction.AI.Guide->UnSerialize(guide);
    faction.AI.Guide->ClearAllyRequests();
    orders[FirstSlotLine + Slot::TaxLevels] = "0|2|";
    orders[FirstSlotLine + Slot::Stocks] = "0|99999|";
    orders[FirstSlotLine + Slot::TakenDecisions] = "7|1&1|7000|1&1|7|900&1|";
    TFaction& request = *GameSim->Host->RequestFactions->CreateEmpty();
    request.IsRequest = true;
    ASSERT_TRUE(Read(request, orders));

    faction.AddFacModGroup(Id("fmdTaxes"), Recalc::Yes);
    faction.ChangeDecisionLimit(1, 9);
    faction.TakeOverOrderSlots(request);
    EXPECT_EQ(faction.GetPopTax(), 2);
    EXPECT_EQ(faction.GetMoney(), 0);
    EXPECT_EQ(faction.AI.Guide->GetInterest(region), 100);
    EXPECT_EQ(faction.AI.Guide->AllyRequests.Count(), 1) << "which a player can ask for";
    EXPECT_EQ(faction.Economy.TakenDecisions, TMixedDoubleList({{7, "1&1"}}));
}

TEST_F(FactionBlock, AttributesNeedThirteenFields) {
    TFactionAtt attributes;
    EXPECT_EQ(attributes.Serialize(), "-1|-1|-1|-1|-1|-1|-1|-1|-1|-1|-1|-1|PH1");
    ASSERT_TRUE(attributes.UnSerialize("1|2|3|4|5|6|7|8|9|10|11|0|PH1"));
    ExpectLog("String items do not match");
    EXPECT_FALSE(attributes.UnSerialize("0|0|0|0|0|0|0|0|0|0|0|3"));
    EXPECT_EQ(attributes.GetValue(110), 11);
    EXPECT_EQ(attributes.GetValue(120), 0);
    EXPECT_EQ(attributes.GetValue(125), -1);
}

} // namespace
