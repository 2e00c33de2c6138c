// Messages: their block, the makers that choose something, and the texts of the sample game.
#include "factions/UFaction.h"
#include "factions/messages/UBattleNews.h"
#include "factions/messages/UJoinedNews.h"
#include "factions/messages/UNews.h"
#include "foundation/files/UBlockText.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/structures/UStructures.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Messages : World {
    TGameEvents& Log = *Nation("CDV").Events;

    TGameEvent& Last() const { return *Log.Get(Log.Count() - 1); }
    std::vector<int> TakeSubTypes() {
        std::vector<int> subTypes;
        for (const TGameEvent* message : Log) subTypes.push_back(message->SubType);
        Log.Clear();
        return subTypes;
    }
};

TEST_F(Messages, TheBlockKeepsItsLayout) {
    const std::string block =
        ReplaceEach("{Event}|-1|2|23|19|4|1000003|1000006|7|3|12|1|2|40|22|9|Title|Body|One|Two|Three|a||c|"
                    "Arg1|Arg2|Arg3|Arg4|Detail|d|e|f|g|h|{/Event}|",
                    "|", CRLF);
    TGameEvent message;
    ASSERT_TRUE(message.UnSerialize(TTextLines(block)));
    EXPECT_THAT(
        (std::array{message.Importance, message.SubType, message.RegionUID, message.OtherFactionUID, message.Turn,
                    message.Day, message.Value1, message.Value2, message.Value3, message.Value4, message.SoundIndex}),
        ElementsAre(2, 23, 19, 1000006, 7, 12, 1, 22, 3, 4, 40));
    EXPECT_EQ(message.Name3 + message.Arg4 + message.Detail, "ThreeArg4Detail");

    TBlockWriter out;
    message.Serialize(out);
    EXPECT_EQ(out.Bytes(), block);

    ExpectLog("Wrong nb of records in container data found: 34 expected: 33");
    EXPECT_FALSE(message.UnSerialize(TTextLines(ReplaceFirst(block, "Body\r\n", ""))));
    EXPECT_EQ(message.Body, "Body");
}

TEST_F(Messages, EverySubtypeShowsItsValuesInAWrittenText) {
    const auto hasNoWording = [](int subType) {
        return subType < 5 || (subType >= 204 && subType <= 217) ||
               Contains(std::array{27, 65, 66, 67, 125, 184}, subType) || (subType >= 191 && subType <= 198);
    };
    const auto namesFactions = [](int subType) {
        return Contains(std::array{18, 166, 167, 168, 177, 222, 223}, subType);
    };
    const int league = Nation("STU").UID;

    for (int subType = 0; subType <= MessageType::FMSummary; ++subType) {
        if (hasNoWording(subType)) continue;
        const TGameEventStruc full{.RegionUID = Rgn("Millbend"),
                                   .OtherFactionUID = Nation("MRV").UID,
                                   .Day = 4,
                                   .Value1 = namesFactions(subType) ? league : 2,
                                   .Value2 = namesFactions(subType) ? league : 3,
                                   .Value3 = 5,
                                   .Body = "Kites",
                                   .Name1 = "First",
                                   .Name2 = "Second",
                                   .Name3 = "Third",
                                   .Arg4 = "1.50"};
        std::vector<TGameEventStruc> variants = {full};
        const auto vary = [&]() -> TGameEventStruc& { return variants.emplace_back(full); };
        if (subType == MessageType::BattleWon || subType == MessageType::BattleLost) vary().Value1 = 1;
        if (subType == MessageType::OffCleared) vary().Name2 = {};
        if (subType == MessageType::OMWMerchantIncome) vary().Value3 = 0;
        if (subType == MessageType::CrisisStartInitiator || subType == MessageType::CrisisStartReceiver)
            vary().Value2 = NoUID;
        if (subType >= MessageType::CrisisInitiatorPlanning && subType <= MessageType::CrisisThirdPartyPlanning) {
            for (int stake = 1; stake <= dipCrisisNumGeneric; ++stake) {
                vary().RegionUID = NoUID;
                variants.back().Value2 = stake;
            }
        }

        for (const TGameEventStruc& fields : variants) {
            const std::string text = TGameEvent(subType, Log.OwnerFactionUID, fields).GetDisplayText();
            SCOPED_TRACE(Concat(subType, ": ", text));
            EXPECT_THAT(text, testing::ContainsRegex("First|Second|Millbend|Mervanth|Kites|2"));
            EXPECT_THAT(text, testing::Not(testing::AnyOf(testing::StartsWith("str"), HasSubstr("\xA4"),
                                                          HasSubstr("InvalidString"), HasSubstr("unknown"))));
        }
    }
}

TEST_F(Messages, AVictoryOutsideATownTellsThatTheTownHoldsOut) {
    DeclareWar("CDV", "MRV");
    for (const char* unit : {"MrvLineBrigade", "MrvSupplyTrain"}) { // wagons alone keep the gates shut too
        TGroup& army = Raise("MRV", Rgn("Millbend"), {unit});
        for (const bool isInside : {false, true}) {
            army.SetInStructure(isInside);
            Log.MakeBattleWonEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 9});
            EXPECT_EQ(Last().GetDisplayText().ends_with(" They still hold Millbend."), isInside);
        }
        Nation("MRV").KillGroup(army, KillWhen::Always);
    }
    Raise("MRV", Rgn("Millbend"), {"MrvSupplyTrain"}).SetInStructure(true);
    TGroup& stormers = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    stormers.Posture = Posture::Offensive;
    stormers.SetSpecOrder(SpecialOrder::Assault, true);
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 9});
    EXPECT_THAT(Last().GetDisplayText(), testing::Not(HasSubstr("still hold"))) << "but not in a storm";

    // A fort without a garrison stays theirs until it falls.
    Build("MRV", Rgn("Gullspire"), "Fort").Name = "Fort Gull";
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Gullspire"), .EnemyUID = Nation("MRV").UID, .Day = 9});
    const TGameEvent& victory = Last();
    DeclareWar("CDV", "STU");
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Gullspire"), .EnemyUID = Nation("STU").UID, .Day = 9});
    ReviewVictories(9);
    EXPECT_THAT(victory.GetDisplayText(), testing::EndsWith(" They still hold Fort Gull."));
    EXPECT_THAT(Last().GetDisplayText(), testing::Not(HasSubstr("still hold"))) << "another enemy's fort";
    for (const auto& [taker, day] : {std::pair("CDV", 10), {"MRV", 20}}) { // and is lost again
        GameSim->Regions->TransfertStruc(Nation(taker), Rgn("Gullspire"), {.Day = day});
        ReviewVictories(day);
        EXPECT_THAT(victory.GetDisplayText(), testing::Not(HasSubstr("still hold")));
    }
}

TEST_F(Messages, AStormThatFailedIsNoVictoryForAnybody) {
    DeclareWar("CDV", "MRV");
    TGroup& garrison = Raise("MRV", Rgn("Millbend"), {"MrvLineBrigade"});
    garrison.SetInStructure(true);
    garrison.SetTarget(Raise("CDV", Rgn("Millbend"), {"LineBrigade"}));
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 9});
    EXPECT_EQ(Last().GetDisplayText(),
              FormatLocal("We stormed Millbend on day 9, but the garrison of the Empire of Mervanth held out. Men left "
                          "inside: \xA4.",
                          {garrison.GetMenCount()}));
    TGameEvents& theirs = *Nation("MRV").Events;
    theirs.MakeBattleLostEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("CDV").UID, .Day = 9});
    EXPECT_THAT(theirs.Get(theirs.Count() - 1)->GetDisplayText(), HasSubstr("and our garrison held out"));

    garrison.Battle.FledInside = true; // after a battle in the field
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 10});
    EXPECT_THAT(Last().GetDisplayText(), testing::StartsWith("We defeated"));
}

TEST_F(Messages, RebelsAtSeaArePirates) {
    for (const auto& [place, name] : {std::pair{"LowerGulf", "the pirates"}, {"Millbend", "the Committee of Revolt"}}) {
        Log.MakeBattleWonEvent({.RegionUID = Rgn(place), .EnemyUID = Nation("REB").UID, .Day = 2});
        EXPECT_THAT(Last().GetDisplayText(), HasSubstr(name));
    }
}

TEST_F(Messages, ValuesComeInTheOrderOfTheirText) {
    rulNationalMorale = 1;
    Build("CDV", Rgn("Millbend"), "Fort").Name = "Fort Mill";
    Log.MakeBattleWonEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 9, .Morale = 3});
    EXPECT_EQ(Last().GetDisplayText(), "We defeated the Empire of Mervanth at Fort Mill on day 9. Morale: +3.");
    EXPECT_EQ(Last().Title, "Battle report: Millbend");
    EXPECT_EQ(Last().SoundIndex, Id("sndVictory"));

    Log.MakeBattleLostEvent({.RegionUID = Rgn("Millbend"), .EnemyUID = Nation("MRV").UID, .Day = 9, .Morale = -3});
    EXPECT_THAT(Last().GetDisplayText(), testing::EndsWith("Morale: -3."));
    EXPECT_EQ(Last().SoundIndex, Id("sndDefeat"));

    Log.MakeResourcesSoldEvent(Nation("ORM").UID, 12, Id("merCoal"), 90);
    EXPECT_EQ(Last().GetDisplayText(), "We have sold 12 Coal to the Duchy of Ormivel for 90 private capital.");
    EXPECT_EQ(Last().GetImportance(), 5);

    Log.MakeGroupArrivedEvent("1. Army", 5000, 3);
    EXPECT_EQ(Last().GetDisplayText(), "1. Army reached InvalidString on day 3.");
    Last().SubType = 500;
    EXPECT_EQ(Last().GetDisplayText(), "A message of unknown kind (500).");
    EXPECT_EQ(Last().GetImportance(), 0);
}

TEST_F(Messages, WhatWasNotLostIsNotTold) {
    const auto told = [&](int hits, int points, int morale) {
        Log.MakeOwnRetreatDoneEvent(Rgn("Millbend"), 9, 2, hits);
        const std::string retreat = Last().GetDisplayText();
        Log.MakePOLCostDismissedArmyEvent("Harrow", Rgn("Millbend"), points, morale);
        return Concat(retreat, ' ', Last().GetDisplayText());
    };
    const std::string retreat = "Our forces retreated from Millbend on day 9, in round 2.",
                      slight = " Harrow resents the loss of the army.", where = " Region: Millbend.";
    EXPECT_EQ(told(0, 0, 0), Concat(retreat, slight, where));
    EXPECT_EQ(told(10, 0, 3), Concat(retreat, " Hits lost to pursuit: 10.", slight, " Morale lost: 3.", where));
    Log.AddMessage("strShipRepairs", NoUID, MessageCategory::Forces, {"7", "0", "0"});
    EXPECT_EQ(Last().GetDisplayText(), "Our ships have been repaired. Crowns: 7.");
    Log.AddMessage("strTacS_MessageOwnSuccess", Rgn("Millbend"), MessageCategory::Combat, {"Millbend", "2", "5", "0"});
    EXPECT_THAT(Last().GetDisplayText(), testing::EndsWith("Wings: 2. Hits: 5."));
}

TEST_F(Messages, AGenericMessageSkipsEmptyArguments) {
    TGameEvents::AddMessageToAllBut("$Snow in \xA4 and \xA4", NoUID, MessageCategory::Movement, {"", "May", "June"},
                                    &Nation("ORM"));
    EXPECT_EQ(Last().GetDisplayText(), "Snow in May and June");
    EXPECT_TRUE(Nation("ORM").Events->IsEmpty());

    Log.AddMessage("Later", NoUID, static_cast<MessageCategory>(8));
    Log.AddMessage("Urgent", NoUID, MessageCategory::Politics);
    Log.MoveLastTo(0);
    EXPECT_THAT(TakeSubTypes(), ElementsAre(198, 193, 191));
}

TEST_F(Messages, EveryKindOfNewsHasItsTextsAndIsFoundAgain) {
    constexpr const TNewsKind* kinds[] = {
#define NEWS(name, ...) &News::name,
#include "factions/messages/News.inc"
#undef NEWS
    };
    for (const TNewsKind* kind : kinds) {
        SCOPED_TRACE(kind->Key);
        const std::string first = Concat(kind->Key, 1);
        const bool isNumbered = GetLocalString(first) != first;
        for (int number = 1; number <= std::max(1, kind->Wordings); ++number) {
            const TGameEvent& message =
                *Log.AddMessage(isNumbered ? kind->Numbered(number) : *kind, NoUID, {"One", "Two", "Three", "Four"});
            EXPECT_NE(message.GetDisplayText(), message.Title);
            ASSERT_TRUE(FindNewsKind(message));
            EXPECT_EQ(FindNewsKind(message)->Key, kind->Key);
        }
    }
}

TEST_F(Messages, TheEndOfTheGameComesFirst) {
    Log.MakeTechKnownEvent("Kites");
    Log.MakeDefeatMessage("Lost|2|All is over|lost.png");
    Log.MakeVictoryMessage("Won|2|All is well|won.png|7|");
    EXPECT_EQ(Log.Get(0)->Name1, "won.png");
    EXPECT_EQ(Log.Get(0)->SoundIndex, 7);
    EXPECT_THAT(TakeSubTypes(), ElementsAre(65, 141));
}

TEST_F(Messages, OneLineTellsOfATownAndItsWorks) {
    for (const char* name : {"Vigil", "Fort Vigil", "Grain Farms", "Grain Farms"})
        Log.MakeStrucGainedEvent(name, Nation("MRV").UID, Rgn("Straitguard"), 3);
    EXPECT_EQ(Log.Count(), 1);
    EXPECT_EQ(Last().Name1, "Vigil, Fort Vigil, Grain Farms");
}

TEST_F(Messages, OneLineTellsOfAllThatBefellThingsOfOneName) {
    const int region = Rgn("Millbend"), enemy = Nation("MRV").UID;
    for (int each = 0; each < 3; ++each) Log.MakeUnitCapturedEvent("Supply Train", enemy, region);
    EXPECT_EQ(Last().Name1, "Supply Train (3)");
    Log.MakeUnitCapturedEvent("Supply Train", enemy, Rgn("Lockspan"));
    EXPECT_EQ(Last().Name1, "Supply Train");

    for (const char* prey : {"Cotton Ships", "Pearl Merchants", "Cotton Ships"})
        Log.MakeSeaExchangeEvent("Home Fleet", prey, region, 1, 3);
    EXPECT_EQ(Log.Get(2)->Value2, 6);
    EXPECT_EQ(Log.Count(), 4);
}

TEST_F(Messages, EachBatteryThatAFleetSlipsPastIsTold) {
    for (const char* guns : {"Fort Mill", "Fort Mill", "Mill Battery"})
        Log.MakeDefenceRunningEvent("Home Fleet", guns, Rgn("Millbend"));
    EXPECT_EQ(Log.Count(), 2);
    EXPECT_EQ(Last().GetDisplayText(), "Home Fleet slipped past the guns of Mill Battery.");
}

TEST_F(Messages, OneLineADayTellsWhomAForceFights) {
    const int enemy = Nation("MRV").UID, region = Rgn("Millbend");
    Log.MakeStartingFightEvent("First Army", enemy, region, 9);
    for (const char* name : {"First Army", "Second Army", "Second Army"})
        Log.MakeJoiningFightEvent(name, enemy, region, 9);
    EXPECT_EQ(Log.Count(), 2);
    Log.MakeJoiningFightEvent("First Army", enemy, region, 10);
    EXPECT_EQ(Log.Count(), 3);
}

TEST_F(Messages, OneLineTellsOfForcesThatDoTheSame) {
    const int millbend = Rgn("Millbend");
    int wording = 0;
    for (const std::string force : {"1st", "2nd", "3rd", "4th"}) {
        Log.MakeGroupArrivedEvent(force, millbend, force == "1st" ? 7 : 8);
        Log.AddMessage(Concat("strCallOffAttack", wording++ % 3 + 1), millbend, MessageCategory::Combat,
                       {"Millbend", force});
        Log.AddMessage("strAttritionLoss", millbend, MessageCategory::Movement, {"300", force});
        Log.MakeWeatherDamagesEvent(force, millbend, 2);
        Log.AddMessage("strMarchBeginsAnew", millbend, MessageCategory::Movement, {force, "2"});
    }
    Log.AddMessage("strCallOffAttack1", Rgn("Lockspan"), MessageCategory::Combat, {"Lockspan", "5th"});
    JoinNewsOfForces(Log);

    Lines texts;
    for (const TGameEvent* message : Log)
        if (message->Title != "strMarchBeginsAnew") texts.push_back(message->GetDisplayText());
    EXPECT_THAT(texts, ElementsAre("1st reached Millbend on day 7.", "2nd, 3rd and 4th reached Millbend on day 8.",
                                   "In Millbend, 1st, 2nd and 2 others have ended their attack and stand on the "
                                   "defensive.",
                                   "Wear and sickness (hits: 1,200) have weakened 1st, 2nd and 2 others.",
                                   "1st, 2nd and 2 others suffered from the weather. Hits lost: 8.",
                                   "In Lockspan, 5th has ended its attack and stands on the defensive."));
    EXPECT_EQ(Log.Count(), 6 + 4) << "what is told of each stays apart";
    EXPECT_TRUE(AnyWhere(Log, [](const TGameEvent& line) { return ListCountedForces(line) == "1st, 2nd, 3rd, 4th"; }));
}

TEST_F(Messages, AJoinedLineStandsAfterAllThatCameBeforeTheLastOfIt) {
    const int millbend = Rgn("Millbend");
    const auto callOff = [&](const char* force) { Log.AddMessage(News::AssaultCalledOff, millbend, {"", force}); };
    callOff("1st");
    Log.MakeBattleDrawEvent({.RegionUID = millbend, .EnemyUID = Nation("MRV").UID, .Day = 9});
    callOff("2nd");
    JoinNewsOfForces(Log);
    ASSERT_EQ(Log.Count(), 2);
    EXPECT_EQ(Log.Get(0)->SubType, MessageType::BattleDraw);
}

TEST_F(Messages, ReinforcementsListTheirUnits) {
    Log.MakeRenforcementEvent(std::vector(6, 7), Lines(6, "2&Guards"));
    EXPECT_EQ(Last().SoundIndex, Id("sndReinforce1"));
    EXPECT_EQ(Last().GetDisplayText(), Concat("Reinforcements have arrived (6 ", strUnits, ")."));
    EXPECT_EQ(Last().GetRenforcementList().UnitCount, 6);

    Log.MakeRenforcementEvent(std::vector{7}, {"2&Guards"});
    EXPECT_EQ(Last().RegionUID, 7);
    EXPECT_THAT(Last().GetRenforcementList().Fields, ElementsAre("7", "2&Guards", ""));
}

TEST_F(Messages, ARecordOfLossesReportsOneSortOnly) {
    const struct {
        int Cause, Plain, Ships;
        std::vector<int> SubTypes;
    } cases[] = {{LossCause::Bombardment, 2, 1, {151}},  {LossCause::Bombardment, 2, 0, {152}},
                 {LossCause::Weather, 2, 1, {155}},      {LossCause::Siege, 0, 2, {162}},
                 {LossCause::Retreat, 0, 0, {156, 156}}, {LossCause::ForcedMarch, 0, 1, {159, 159}},
                 {LossCause::OutOfSupply, 1, 0, {149}}};
    for (const auto& c : cases) {
        Nation("CDV").Losses.Pending.Add({.GroupName = "Army",
                                          .Kind = c.Cause,
                                          .PlainCount = c.Plain,
                                          .NavalNames = Lines(c.Ships, "Ship"),
                                          .GroundNames = {"Regiment", "Battery", "Regiment"}});
        Nation("CDV").FlushLossEvents();
        EXPECT_EQ(TakeSubTypes(), c.SubTypes);
    }
}

TEST_F(Messages, MakersChooseTheirSubtype) {
    for (int gains = 0; gains < 8; ++gains) Log.MakeEcoImpactEvent("Town", 7, gains & 1, gains & 2, gains & 4, 0);
    EXPECT_THAT(TakeSubTypes(), ElementsAre(110, 110, 111, 113, 112, 114, 115, 116));

    for (int kind : {0, 1, 5})
        for (AirReport report : {AirReport::Mission, AirReport::Counter})
            Log.MakeAirBattleEvent(kind, report, 7, NoUID, 1, 0, 0, "");
    EXPECT_THAT(TakeSubTypes(), ElementsAre(200, 201, 202, 203, 218, 219));

    Log.MakeMoraleObjectiveEvent(MessageTrend::Gain, 2, "", "", 7);
    Log.MakeMoraleObjectiveEvent(MessageTrend::Loss, 3, "", "", 7);
    Log.MakeSpecForcedEvent(ForcedMarchResult::Failure, "", 7);
    Log.MakeAbortPositionEvent(AbortReason::NavalCohesion, "", 7);
    Log.MakeCityDynamicEvent(CityChange::Created, "", 7, 1);
    EXPECT_THAT(TakeSubTypes(), ElementsAre(99, 103, 76, 170, 174));
}

} // namespace
