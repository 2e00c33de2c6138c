// What the scripted events of both scenarios do in hosted turns, and how the campaign ends.
#include "SampleNations.h"

#include "factions/diplomacy/UDiploObject.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"

namespace {

class SampleEvents : public SampleNations {
protected:
    static int ByEvents(std::string_view tag, std::string_view merchandise) {
        return Booked(tag, Stat::ChangeByEvents + Mer(merchandise));
    }
    static VictoryState Outcome(std::string_view tag) { return Nation(tag).Victory.State; }
};

} // namespace

TEST_F(SampleEvents, AKingWithoutAPlayerBeginsHisOwnWars) {
    Begin("Narrows", "STU");
    auto goesToWar = [&](const char* enemy, int roll) {
        Nation("CDV").AILevel = PlayedBy::NormalAI;
        Arrange();
        Play(roll);
        return Nation("CDV").IsAtWarWith(Nation(enemy));
    };
    ArrangeOn("1001/10/01");
    EXPECT_FALSE(goesToWar("MRV", 13));
    EXPECT_TRUE(goesToWar("MRV", 12));

    ArrangeOn("1002/05/01");
    EXPECT_FALSE(goesToWar("STU", 9));
    EXPECT_TRUE(goesToWar("STU", 8));
    EXPECT_TRUE(Nation("ORM").IsAtWarWith(Nation("CDV"))) << "by its pact with the League";
}

TEST_F(SampleEvents, TheTollsWaitATurnForAnAnswerHoweverLateTheyAreAsked) {
    ArrangeOn("1001/07/01");
    for (int refusals = 0; refusals <= 1; ++refusals) {
        Play();
        EXPECT_EQ(Occurrences("evt_GatehornTolls"), 1);
        EXPECT_EQ(Occurrences("evt_TollsRefused"), refusals);
    }
}

TEST_F(SampleEvents, TheStraitPaysWhoeverHasItsFortAndAWarshipThereAndFeedsTheShip) {
    Begin("Narrows", "STU");
    const auto sign = [] { return Region("TheNarrows").DynImages.back().Image; };
    Play();
    EXPECT_EQ(sign(), "Strait_Open.png");
    EXPECT_EQ(Occurrences("evt_StraitHeldByLeague"), 0);
    ASSERT_TRUE(SendTo(Force("STU", "Strait Squadron"), Rgn("TheNarrows")));
    Play();
    EXPECT_EQ(sign(), "Strait_STU.png");
    EXPECT_EQ(Occurrences("evt_StraitHeldByLeague"), 1);
    EXPECT_EQ(Occurrences("evt_StraitTaskDone"), 1);
    for (int month = 0; month < 2; ++month) Play();
    EXPECT_EQ(Force("STU", "Strait Squadron").GetSupplyPercent(SupplyType::General), 100);
}

TEST_F(SampleEvents, ALeagueThatLeavesTheTollsAsTheyAreHasItsQuarrelAYearLater) {
    Begin("Narrows", "STU");
    ArrangeOn("1001/02/01");
    Play();
    ASSERT_EQ(Occurrences("evt_LeagueTolls"), 1);
    Answer("STU", "LeagueTolls", 2);
    Play();
    EXPECT_EQ(Occurrences("evt_TollsKept"), 1);
    EXPECT_EQ(Occurrences("evt_GatehornTolls"), 0);
    ArrangeOn("1002/05/01");
    Play();
    EXPECT_EQ(Occurrences("evt_GatehornTolls"), 1);
    EXPECT_EQ(Occurrences("evt_TollsVoted"), 0) << "it gave its answer";
}

TEST_F(SampleEvents, NobodyComesBackToTheTollsAfterAWarOverTheStrait) {
    Begin("Narrows", "STU");
    ArrangeOn("1001/02/01");
    Play();
    Answer("STU", "LeagueTolls", 2);
    Play();
    ASSERT_EQ(Occurrences("evt_TollsKept"), 1);
    DeclareWar("STU", "CDV");
    Arrange();
    Play();
    ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
    ArrangeOn("1002/05/01");
    for (int month = 0; month < 3; ++month) Play();
    for (const char* event : {"evt_PatienceEnds", "evt_GatehornTolls", "evt_Convoy"})
        EXPECT_EQ(Occurrences(event), 0) << event;
}

TEST_F(SampleEvents, PiratesAreWorthTheirFlagToWhoeverSinksThemOrSailAwayWithTheirPrize) {
    Begin("Narrows", "STU");
    ArrangeOn("1001/05/01");
    Play();
    const auto pirates = [] { return Nation("REB").GetGroup(0); };
    ASSERT_TRUE(pirates());
    EXPECT_EQ(pirates()->StartSubSpace, Rgn("LowerGulf"));
    EXPECT_EQ(pirates()->GetName(), "Black Petrel");
    const auto expectEnd = [](const char* event) {
        for (const char* end : {"evt_PetrelSunk", "evt_PetrelLost", "evt_PetrelGone"})
            EXPECT_EQ(Occurrences(end), std::string_view(end) == event) << end;
    };
    Arrange();
    const std::string atLarge = SavedGameText();
    const auto sink = [&] {
        Rewind(atLarge);
        Nation("REB").KillGroup(*pirates(), KillWhen::Always);
    };
    sink();
    Nation("STU").Victory.TurnBattleValues = {0};
    ASSERT_TRUE(GameSim->Host->CheckEvents());
    expectEnd("evt_PetrelSunk");

    sink();
    const int points = Nation("STU").GetVP();
    ASSERT_TRUE(GameSim->Host->CheckEvents());
    EXPECT_EQ(Occurrences("evt_PetrelLost"), 1);
    EXPECT_EQ(Nation("STU").GetVP(), points);
    Nation("STU").Victory.TurnBattleValues = {0};
    ASSERT_TRUE(GameSim->Host->CheckEvents());
    EXPECT_EQ(Occurrences("evt_PetrelSunk"), 0) << "others have sunk them before";

    Rewind(atLarge);
    ArrangeOn("1001/08/01");
    Play();
    expectEnd("evt_PetrelGone");
    EXPECT_FALSE(AnyWhere(Nation("REB").Groups, [](const TGroup& group) { return group.GetName() == "Black Petrel"; }));
}

TEST_F(SampleEvents, TheLeagueIsLedTowardsItsGoals) {
    Begin("Narrows", "STU");
    ArrangeOn("1001/08/01");
    Play();
    EXPECT_EQ(Occurrences("evt_Muster"), 1);
    EXPECT_EQ(Occurrences("evt_CanalTaken"), 0);
    const TGroup& army = Raise("STU", Rgn("Gatehorn"), {"StuLineBrigade", "StuLineBrigade"});
    for (TUnit* brigade : army.Units) {
        brigade->SetElementsMarked(true);
        brigade->SetCohesionAll(1);
    }
    Conquer("CDV", "Cutwater");
    ArrangeOn("1001/10/01");
    Play();
    EXPECT_EQ(Occurrences("evt_MusterHeld"), 0) << "while they are in training";
    Play();
    EXPECT_EQ(Occurrences("evt_MusterHeld"), 1);
    EXPECT_EQ(Occurrences("evt_CanalTaken"), 1);

    ASSERT_EQ(Occurrences("evt_Exiles"), 1);
    ASSERT_FALSE(Nation("STU").HasCBAgainst(Nation("CDV")));
    Answer("STU", "Exiles", 1);
    Play();
    EXPECT_TRUE(Nation("STU").HasCBAgainst(Nation("CDV")));
}

TEST_F(SampleEvents, BothSidesAreAskedToBorrowWhatTheyEarnByTheirSales) {
    constexpr int industry = 5034;
    const auto isAsked = [](std::string_view tag) {
        return Nation(tag).GetActorPool(Actor::Missions, "Loan").MaxUse > 0;
    };
    Play();
    for (const char* tag : {"CDV", "STU"}) {
        SCOPED_TRACE(tag);
        EXPECT_TRUE(isAsked(tag));
        Nation(tag).SetCapital(1000);
    }
    Arrange();
    for (const char* tag : {"CDV", "STU"})
        Nation(tag).ChangeComplexActorBuilt(industry, {.SubType = "LargeLoan", .Count = 1});
    Play();
    for (const char* tag : {"CDV", "STU"}) {
        SCOPED_TRACE(tag);
        EXPECT_EQ(ByEvents(tag, "Money"), 200);
        EXPECT_FALSE(isAsked(tag)) << "it is done";
    }
}

TEST_F(SampleEvents, WhoeverHasFarTooManyManufacturesAuctionsThemInsteadOfImportingMore) {
    constexpr int industry = 5034;
    constexpr const char* sides[] = {"CDV", "STU"};
    const auto playWith = [&](int manufactures, bool isAuctioned) {
        for (const char* tag : sides) Nation(tag).SetResource(Mer("Goods"), manufactures);
        Arrange();
        Play();
        for (const char* tag : sides) {
            SCOPED_TRACE(tag);
            EXPECT_EQ(Nation(tag).GetActorPool(industry, "Auction").MaxUse > 0, isAuctioned);
            EXPECT_EQ(Nation(tag).GetActorPool(industry, "Imports").MaxUse > 0, !isAuctioned);
        }
    };
    playWith(400, true);
    for (const char* tag : sides) Nation(tag).ChangeComplexActorBuilt(industry, {.SubType = "Auction", .Count = 1});
    Play();
    for (const char* tag : sides) {
        SCOPED_TRACE(tag);
        EXPECT_EQ(ByEvents(tag, "Money"), 40);
        EXPECT_EQ(ByEvents(tag, "Goods"), -60);
    }
    playWith(20, false);
}

TEST_F(SampleEvents, WhatATownWasToBuildIsToldAsLostWithIt) {
    const struct {
        const char *Nation, *Order, *Town, *Built, *Lost;
    } rows[] = {{"STU", "Yards", "Greathaven", "evt_YardsBuild", "evt_YardsLost"},
                {"CDV", "Foundry", "Millbend", "evt_FoundryCasts", "evt_FoundryLost"}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.Order);
        Answer(row.Nation, row.Order, 1);
        GameSim->Regions->TransferRegion(Nation("MRV"), Nation(row.Nation), Rgn(row.Town), {.WithStructures = true});
        ASSERT_TRUE(GameSim->Host->CheckEvents());
        EXPECT_EQ(Occurrences(row.Built), 0);
        EXPECT_EQ(Occurrences(row.Lost), 1);
    }
}

TEST_F(SampleEvents, WhatIdleMoneyBuildsWaitsOnTheDefensive) {
    const struct {
        const char *Nation, *Order, *Town;
        int Kind;
    } rows[] = {{"STU", "Yards", "Greathaven", ForceKind::Naval}, {"CDV", "Foundry", "Millbend", ForceKind::Land}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.Order);
        TFaction& nation = Nation(row.Nation);
        nation.Economy.Stocks.SetValue(Id("merCapital"), 300);
        Answer(row.Nation, row.Order, 1);
        const int before = CountOf(nation.Groups);
        ASSERT_TRUE(GameSim->Host->CheckEvents());
        ASSERT_EQ(CountOf(nation.Groups), before + 1);
        const TGroup& built = *nation.Groups.Snapshot().back();
        EXPECT_EQ(built.GetKind(), row.Kind);
        EXPECT_EQ(built.Posture, Posture::Defensive);
    }
}

TEST_F(SampleEvents, TwoBrigadesRelieveNarowaAlsoWhenTheyHaveFought) {
    Begin("Narrows", "STU");
    ArrangeOn("1001/07/01");
    Play();
    ASSERT_EQ(Occurrences("evt_NarowaCalls"), 1);
    for (TGroup* group : Nation("IXR").Groups.Snapshot()) Nation("IXR").KillGroup(*group, KillWhen::Always);
    const auto relieve = [](int losses) {
        TGroup& group = Raise("STU", Rgn("Pearlmouth"), {"StuLineBrigade"});
        for (; losses > 0; --losses) group.GetUnit(0)->RemoveSubUnit(*group.GetUnit(0)->GetSubUnit(0));
    };
    relieve(0);
    Arrange();
    Play();
    EXPECT_EQ(Occurrences("evt_NarowaRelieved"), 0) << "one brigade is too few";
    Disband("STU", "Pearl Garrison"); // and is not needed for it
    relieve(2);
    Arrange();
    Play();
    EXPECT_EQ(Occurrences("evt_NarowaRelieved"), 1);
}

TEST_F(SampleEvents, AQuarrelGivesACauseForAWholeYearAlsoWhereOneIsRunning) {
    const auto monthsLeft = [] {
        const TDiploObjects causes = Nation("STU").GetTreatyAttribWith(Nation("CDV"), "*CB*");
        return causes.size() == 1 ? causes.front()->EndTurn - GameSim->CurrentTurn : 0;
    };
    Begin("Narrows", "STU");
    ArrangeOn("1001/04/01");
    Play();
    Play();
    ASSERT_EQ(Occurrences("evt_TollsRefused"), 1);
    ASSERT_TRUE(Nation("STU").GiveCBAgainst(Nation("CDV"), "*AutoCB*"));
    ArrangeOn("1001/12/01");
    EXPECT_EQ(monthsLeft(), 12 - 6);
    Play();
    Answer("STU", "Exiles", 1);
    Play();
    EXPECT_EQ(monthsLeft(), 12);
    ArrangeOn("1002/04/01");
    Play();
    ASSERT_EQ(Occurrences("evt_GatehornCrisis"), 1);
    EXPECT_EQ(monthsLeft(), 12);
}

TEST_F(SampleEvents, NobodyOffersACauseThatAPeaceTreatyForbids) {
    Begin("Narrows", "STU");
    DeclareWar("STU", "CDV");
    Arrange();
    Play();
    ASSERT_TRUE(Nation("STU").MakeWhitePeaceWith(Nation("CDV")));
    ArrangeOn("1001/11/01");
    Play();
    EXPECT_EQ(Occurrences("evt_Exiles"), 0);
}

TEST_F(SampleEvents, NobodyAsksForAStraitThatIsFree) {
    const auto tasks = [] { return Nation("CDV").ListActorPoolTexts().Titles; };
    ASSERT_THAT(tasks(), Contains(HasSubstr("Gatehorn")));
    GameSim->Regions->TransfertStruc(Nation("CDV"), Rgn("Gatehorn"), {});
    ASSERT_TRUE(GameSim->Host->CheckEvents());
    EXPECT_THAT(tasks(), ElementsAre(HasSubstr("bread"), HasSubstr("Lockspan")));
}

TEST_F(SampleEvents, TheLeagueCollectsItsTollsByWarButNeverInATimeOfTreaty) {
    ArrangeOn("1001/03/01");
    Play();
    Play();
    ArrangeOn("1002/04/01");
    Play();
    const std::string crisis = SavedGameText();
    const auto leagueAttacks = [] {
        const TDiploObject* war = Nation("CDV").GetWarObject(Nation("STU"));
        return war && war->GetFromFaction() == &Nation("STU");
    };
    ArrangeOn("1002/08/01");
    Nation("STU").AILevel = PlayedBy::NormalAI;
    Arrange();
    Play(8);
    EXPECT_TRUE(leagueAttacks());
    Play(8);
    EXPECT_FALSE(Nation("ORM").IsAtWarWith(Nation("CDV"))) << "its pact is for defence only";

    Rewind(crisis);
    Propose("CDV", "STU", "DeclareWar");
    Play();
    ASSERT_TRUE(Nation("CDV").IsAtWarWith(Nation("STU")));
    ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
    ArrangeOn("1002/09/01");
    for (const char* king : {"CDV", "STU"}) Nation(king).AILevel = PlayedBy::NormalAI;
    Arrange();
    Play(8);
    EXPECT_FALSE(Nation("CDV").IsAtWarWith(Nation("STU")));
}

TEST_F(SampleEvents, NoOldQuarrelBreaksIntoAPeaceThatHasBeenFoughtFor) {
    DeclareWar("CDV", "MRV");
    ArrangeOn("1002/02/01");
    Play();
    Play();
    ASSERT_EQ(Occurrences("evt_TollsRefused"), 1);
    DeclareWar("CDV", "STU");
    Arrange();
    Play();
    for (const char* enemy : {"STU", "MRV"}) ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation(enemy)));
    Arrange();
    Play();
    EXPECT_EQ(Occurrences("evt_GatehornCrisis"), 0);
    EXPECT_EQ(Occurrences("evt_FerryIncident"), 0);
}

TEST_F(SampleEvents, ACampaignThatIsSavedAsALessonKeepsItsHistory) {
    const std::string folder = JoinPath(SavesFolder, "Lesson1");
    ASSERT_TRUE(CreateFolders(folder));
    GameSim->GameFilePath = JoinPath(folder, "Lesson1.hst");
    ArrangeOn("1001/03/01");
    Play();
    EXPECT_EQ(Occurrences("evt_GatehornTolls"), 1);
    EXPECT_EQ(Occurrences("evt_LessonMarch"), 0);
}

TEST_F(SampleEvents, TheShorefolkRiseAndTheHarvestFails) {
    const int forces = Nation("MRV").GetAllUnits().size();
    ArrangeOn("1002/07/01");
    Play();
    EXPECT_FALSE(View("REB", "Thornshore").Groups.empty());
    EXPECT_EQ(Nation("MRV").GetAllUnits().size(), forces);
    EXPECT_EQ(Region("Thornshore").Militancy, 30 - 1) << "a band that rises takes a point with it";
    EXPECT_EQ(Region("Thornshore").Contentment, 35 - 15);

    // 85 % of Grainheart's people are peasants, 8 % workers and 5 % of the middle class: 8.5 + 0.96 + 0.2.
    const int contentment = Region("Grainheart").Contentment;
    Play();
    EXPECT_LT(ByEvents("CDV", "Grain"), 0);
    EXPECT_EQ(Nation("CDV").GetResource(Mer("Grain")), 0);
    EXPECT_EQ(Region("Grainheart").Contentment, contentment - 9);
}

TEST_F(SampleEvents, CoalIsFoundByChanceGemsOnTheirDayAndHerringEveryAutumn) {
    auto found = [](const char* region, const char* merchandise) {
        return Region(region).ResourcesFound.GetValue(Mer(merchandise));
    };
    ArrangeOn("1001/09/01");
    Play(16);
    EXPECT_EQ(found("Mistmoor", "Coal"), 0);
    EXPECT_EQ(ByEvents("STU", "Fish"), 15);
    EXPECT_EQ(ByEvents("STU", "Capital"), 30);
    Play(15);
    EXPECT_EQ(found("Mistmoor", "Coal"), 1);
    EXPECT_EQ(ByEvents("STU", "Fish"), 0);

    ArrangeOn("1003/01/01");
    const int influence = View("STU", "Redclay").ColonialCP;
    Play();
    EXPECT_EQ(found("Redclay", "Gems"), 1);
    EXPECT_EQ(View("STU", "Redclay").ColonialCP, influence + 10);
}

TEST_F(SampleEvents, TheClansAnswerAWarWithTheLeague) {
    Nation("STU").AlterRelationship(Nation("IXR"), 10, RelationChange::Set);
    Arrange();
    Play();
    EXPECT_EQ(Occurrences("evt_CallOfTheClans"), 0);
    Propose("STU", "IXR", "DeclareWar");
    Play();
    EXPECT_EQ(Occurrences("evt_CallOfTheClans"), 1);
    EXPECT_GT(Nation("IXR").GetMorale(), 100);
}

TEST_F(SampleEvents, AnEmpireWithoutTownsDoesNotLiveOnInPeaksThatNobodyCanEnter) {
    for (const char* province : {"Redferry", "Dustmarket", "Thornshore", "Cutwater"}) {
        EXPECT_TRUE(Nation("MRV").OwnsAnyRegion());
        GameSim->Regions->TransferRegion(Nation("CDV"), Nation("MRV"), Rgn(province), {.WithStructures = true});
    }
    Arrange();
    Play();
    EXPECT_FALSE(Nation("MRV").OwnsAnyRegion());
}

TEST_F(SampleEvents, CholeraLandsAndPutsGreathavenInQuarantine) {
    ArrangeOn("1004/04/01");
    Play();
    ArrangeOn("1004/06/01");
    const int contentment = Region("Greathaven").Contentment - Region("Sunhook").Contentment;
    Play(10);
    int struck = 0;
    for (const TGameEvent* ill : News("STU", "strHazardCholeraGroup"))
        if (ill->RegionUID == Rgn("Greathaven")) struck += 1 + CountChar(ill->Arg1, '\xA6'); // one line for all forces
    ASSERT_GT(struck, 0);
    EXPECT_EQ(Region("Greathaven").Contentment - Region("Sunhook").Contentment, contentment - 2 * struck);
    EXPECT_THAT(Told("STU", MessageType::GroupUnFixed), IsEmpty()) << "the quarantine ends with the month";
}

TEST_F(SampleEvents, ACharterThatCanWinNothingIsNotPaidForAndToldOf) {
    for (const int influence : {95, 100}) {
        Nation("CDV").Regions->At(Rgn("Palmreach")).SetColonialCP(influence);
        Arrange();
        Nation("CDV").ChangeComplexActorBuilt(Id("actColonies"), {.SubType = "Charter", .Count = 1});
        Play();
        EXPECT_EQ(Occurrences("evt_Charter"), 1) << influence;
        EXPECT_EQ(Occurrences("evt_CharterNeedless"), influence == 100) << influence;
    }
}

TEST_F(SampleEvents, ACharterIsPaidForOnceAndWorksForThreeMonths) {
    Arrange();
    EXPECT_EQ(Occurrences("evt_CharterWorks"), 0);
    Nation("CDV").ChangeComplexActorBuilt(Id("actColonies"), {.SubType = "Charter", .Count = 1});
    for (const int works : {1, 2, 3, 3}) {
        Play();
        EXPECT_EQ(Occurrences("evt_Charter"), 1);
        EXPECT_EQ(Occurrences("evt_CharterWorks"), works);
        EXPECT_EQ(Occurrences("evt_CharterOver"), works == 3);
    }
}

TEST_F(SampleEvents, TheCampaignIsWonByItsObjectivesOrElseOnPoints) {
    Nation("STU").SetVP(1000);
    ArrangeOn("1004/11/01");
    Play();
    EXPECT_FALSE(GameSim->IsGameOverTurn());
    const std::string lastTurn = SavedGameText();
    Play();
    EXPECT_EQ(Outcome("STU"), VictoryState::AheadOnPoints);
    EXPECT_THAT(Told("STU", MessageType::Victory), SizeIs(1));
    EXPECT_THAT(Told("CDV", MessageType::Defeat), SizeIs(1));
    for (const char* tag : {"CDV", "ORM", "MRV", "REB"}) EXPECT_EQ(Outcome(tag), VictoryState::BehindOnPoints) << tag;

    Rewind(lastTurn);
    for (const char* objective : {"Riverseat", "Gatehorn", "Cutwater", "Pearlmouth"}) Conquer("CDV", objective);
    Arrange();
    Play();
    EXPECT_EQ(Outcome("CDV"), VictoryState::Victory);
    EXPECT_THAT(Told("CDV", MessageType::Victory), SizeIs(1));
}

TEST_F(SampleEvents, EachLessonOfTheTutorialComesWhenThePlayerIsReadyAndIsToldAgain) {
    Begin("Lesson1");
    const struct {
        const char* MarchTo;
        Lines Lessons;
    } turns[] = {{nullptr, {"On the march"}},
                 {"Lockspan", {"Feeding an army", "Crossing the river"}},
                 {nullptr, {"Crossing the river"}},
                 {"Redferry", {"Making good your losses", "The siege"}},
                 {nullptr, {"The siege"}}};
    for (const auto& turn : turns) {
        if (turn.MarchTo) ASSERT_TRUE(SendTo(Force("CDV", "Army of the River"), Rgn(turn.MarchTo)));
        Play();
        Lines lessons;
        for (const TGameEvent* message : *Nation("CDV").Events)
            if (message->SubType == MessageType::PopUpText) lessons.push_back(message->Title);
        EXPECT_EQ(lessons, turn.Lessons);
    }
}

TEST_F(SampleEvents, WhoHasNotTakenRedferryByTheWinterHasLost) {
    Begin("Lesson1");
    ArrangeOn("1001/11/01");
    Play();
    EXPECT_EQ(Outcome("CDV"), VictoryState::BehindOnPoints);
    EXPECT_THAT(Told("CDV", MessageType::Defeat), SizeIs(1));
    EXPECT_THAT(Told("CDV", MessageType::PopUpText), IsEmpty());
}
