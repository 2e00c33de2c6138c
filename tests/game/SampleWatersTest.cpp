// What the waters of the sample do to fleets, and fleets to the land: the strait, the canal, ice, harbours, raiders.
#include "SampleOrders.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class SampleWaters : public SampleOrders {
protected:
    SampleWaters() { StartCampaign(); }

    /// A brigade that the fleet shall land there from the Upper Gulf, in the turn that is played.
    TForce SailToRedferry(const TForce& fleet) {
        Arrange();
        const TForce troops = Detach(TForce("CDV", "Southern Column"), "LineBrigade");
        EXPECT_TRUE(fleet->AddGroup(*troops, FreeEmpty::Yes));
        EXPECT_TRUE(Send(fleet, "UpperGulf"));
        EXPECT_TRUE(Give(fleet, SpecialOrder::DistantUnload));
        fleet->StratRedeployTarget = Rgn("Redferry");
        Play(100);
        return troops;
    }
};

} // namespace

TEST_F(SampleWaters, EachFortOfTheNarrowsFiresOnItsEnemiesUnlessTheySlipPast) {
    const TForce royal("CDV", "Home Fleet"), league("STU", "Grand Fleet"), neutral("ORM", "Bay Squadron");
    DeclareWar("CDV", "STU");
    Put(TForce("STU", "Strait Squadron"), "Greathaven"); // the gunners keep their own lookout
    Put(royal, "SouthernShore");
    Put(neutral, "SouthernShore");
    Arrange();
    const int hits = royal->GetTotalHits();
    ASSERT_TRUE(Send(royal, "TheNarrows"));
    ASSERT_TRUE(Send(neutral, "TheNarrows"));
    Play(20); // with its evasion of 5 the fleet slips past from 21 on

    ASSERT_THAT(News("CDV", MessageType::Bombarded), SizeIs(1));
    EXPECT_THAT(News("CDV", MessageType::Bombarded)[0]->GetDisplayText(), testing::HasSubstr("Fort Corno"));
    EXPECT_LT(royal->GetTotalHits(), hits);
    EXPECT_EQ(neutral.Place(), "The Narrows");
    EXPECT_THAT(News("ORM", MessageType::Bombarded), IsEmpty());

    ASSERT_TRUE(Send(royal, "LowerGulf"));
    Play(21);
    EXPECT_THAT(News("CDV", MessageType::DefenceRunning), SizeIs(1));
    EXPECT_THAT(News("CDV", MessageType::Bombarded), IsEmpty());

    Put(royal, "Crownharbour");
    Put(league, "LowerGulf");
    Arrange();
    ASSERT_TRUE(Send(league, "TheNarrows"));
    Play(20);
    ASSERT_THAT(News("STU", MessageType::Bombarded), SizeIs(1));
    EXPECT_THAT(News("STU", MessageType::Bombarded)[0]->GetDisplayText(), testing::HasSubstr("Fort Vigil"));
}

TEST_F(SampleWaters, ShipsInTheNarrowsKeepAnArmyFromCrossing) {
    const TForce column("CDV", "Southern Column"), squadron("STU", "Strait Squadron");
    DeclareWar("CDV", "STU");
    Put(column, "Straitguard");
    bloValueBySU_LinkCut = bloMaxPerc_LinkCut = 100;
    Arrange();

    ASSERT_TRUE(Send(column, "Gatehorn"));
    ASSERT_EQ(column->Path.Count(), 2);
    ASSERT_TRUE(Send(squadron, "TheNarrows"));
    Play(100);
    EXPECT_EQ(squadron.Place(), "The Narrows");
    EXPECT_EQ(column.Place(), "Straitguard");
    ASSERT_THAT(News("CDV", MessageType::LinkInterdicted), SizeIs(1));
    EXPECT_THAT(News("CDV", MessageType::LinkInterdicted)[0]->GetDisplayText(),
                testing::HasSubstr("the crossing to Gatehorn"));

    bloMaxPerc_LinkCut = 0;
    ASSERT_TRUE(Send(squadron, "Gatehorn"));
    ASSERT_TRUE(Send(column, "Gatehorn"));
    Play(100);
    EXPECT_THAT(Battles("CDV", "Gatehorn"), Not(IsEmpty()));
}

TEST_F(SampleWaters, TheCanalTakesForeignFleetsFromTheGulfToTheSoundUnlessTheyAreAtWarWithItsGuards) {
    const TForce fleet("STU", "Strait Squadron"), disliked("CDV", "Home Fleet");
    Put(fleet, "LowerGulf");
    Put(disliked, "LowerGulf");
    Arrange();
    ASSERT_TRUE(Send(disliked, "EasternSound"));
    EXPECT_THAT(disliked->Path, testing::Contains(Rgn("Cutwater")));
    ASSERT_TRUE(Send(fleet, "Cutwater"));
    Play();
    EXPECT_EQ(fleet.Place(), "Cutwater") << "it may stay without a right to the harbour";

    ASSERT_TRUE(Send(fleet, "EasternSound"));
    EXPECT_THAT(fleet->Path, ElementsAre(Rgn("Cutwater"), Rgn("EasternSound")));
    Play();
    EXPECT_EQ(fleet.Place(), "Eastern Sound");

    DeclareWar("CDV", "MRV");
    Put(disliked, "LowerGulf");
    Arrange();
    ASSERT_TRUE(Send(disliked, "EasternSound"));
    EXPECT_THAT(disliked->Path, Not(testing::Contains(Rgn("Cutwater"))));
}

TEST_F(SampleWaters, AFleetArrivesAsForetoldWhenOurWarClosesTheCanal) {
    const TForce fleet("CDV", "Home Fleet");
    Put(fleet, "LowerGulf");
    Nation("CDV").AlterRelationship(Nation("MRV"), 0, RelationChange::Set);
    Nation("CDV").GiveCBAgainst(Nation("MRV"), "*CB*");
    Arrange();
    ASSERT_TRUE(Send(fleet, "EasternSound"));
    ASSERT_THAT(fleet->Path, testing::Contains(Rgn("Cutwater")));

    Nation("CDV").CreatePlanObject(Nation("MRV"), Id("dplDeclareWar"));
    ASSERT_TRUE(Send(fleet, "EasternSound"));
    const TIntList way = fleet->Path;
    EXPECT_THAT(way, Not(testing::Contains(Rgn("Cutwater"))));
    fleet->CalcPathCosts();
    const int days = fleet->Move.PathCosts.back();
    Play();
    EXPECT_TRUE(Nation("CDV").IsAtWarWith(Nation("MRV")));
    EXPECT_EQ(DayOfArrival("CDV", "EasternSound"), days);
}

TEST_F(SampleWaters, AFleetLeavesABesiegedHarbourByTheOpenSea) {
    const TForce ships("STU", "Transport Fleet");
    DeclareWar("CDV", "STU");
    Put(ships, "Gatehorn");
    Arrange();
    ASSERT_TRUE(Send(ships, "EasternSound"));
    EXPECT_EQ(ships->Path[1], Rgn("Cutwater"));

    ships->CancelMove();
    Put(TForce("STU", "Army of the Horn"), "Greathaven");
    for (const char* besiegers : {"First Army", "Second Army", "Royal Army", "Southern Column", "Border Guard"})
        Put(TForce("CDV", besiegers), "Gatehorn");
    Nation("STU").Regions->At(Rgn("Gatehorn")).SetControl(10);
    Nation("CDV").Regions->At(Rgn("Gatehorn")).SetControl(90);
    Arrange();
    ASSERT_TRUE(Send(ships, "EasternSound"));
    EXPECT_EQ(ships->Path[1], Rgn("SouthernShore")) << "the canal is behind the besiegers";
    Play();
    EXPECT_EQ(ships.Place(), "Eastern Sound");
}

TEST_F(SampleWaters, IceShutsTheRiverPortAndThePolarSeaUntilTheThaw) {
    const TForce troopships("CDV", "Transport Fleet"), fleet("CDV", "Home Fleet");
    Put(troopships, "Lockspan");
    Put(fleet, "IceOcean");
    GameSim->Weather->ForcedWeathers.clear();
    Arrange();
    Play(100); // the worst that February has

    EXPECT_THAT(News("CDV", MessageType::FleetDisplaced), SizeIs(1));
    EXPECT_NE(fleet.Place(), "Ice Ocean");
    EXPECT_FALSE(Send(fleet, "IceOcean"));
    EXPECT_FALSE(Send(troopships, "LowerGulf"));
    TUnit& passengers = *fleet->CreateUnit(Id("uniLineBrigade"));
    passengers.Reinforce();
    EXPECT_FALSE(fleet->CanAllUnitsMove(Rgn("IceOcean"), WithPartner::No));
    EXPECT_EQ(fleet->GetMoveRefusalText(), "Some ships cannot enter these waters.");
    fleet->RemoveUnit(passengers);
    Play(1);

    EXPECT_TRUE(Send(fleet, "IceOcean"));
    ASSERT_TRUE(Send(troopships, "LowerGulf"));
    Play(50);
    EXPECT_EQ(troopships.Place(), "Lower Gulf");
}

TEST_F(SampleWaters, AFleetIsToldWhenIceHasClosedItsWay) {
    const TForce fleet("CDV", "Transport Fleet");
    Put(fleet, "LowerGulf");
    ASSERT_TRUE(Send(fleet, "Lockspan"));
    for (TUnit* unit : fleet->Units) { // under way since last turn
        unit->NextSubSpace = fleet->Path[1];
        unit->DaysSpent = 1;
    }
    ForceWeather("NorthernClimate", WeatherKind::Harsh);
    Arrange();
    fleet->CalcPathCosts();
    ASSERT_THAT(fleet->Move.PathCosts, Not(IsEmpty()));
    EXPECT_GE(fleet->Move.PathCosts.back(), Impassable);
    Play(100);
    EXPECT_EQ(fleet.Place(), "Lower Gulf");
    EXPECT_THAT(News("CDV", "strWayClosed"), SizeIs(1));
}

TEST_F(SampleWaters, TroopsAtSeaAreToldThatTheHarbourAheadIsLost) {
    const TForce fleet("STU", "Transport Fleet");
    Put(fleet, "EasternSound");
    fleet->CreateUnit(Id("uniStuLineBrigade"))->Reinforce();
    for (const char* garrison : {"Pearl Garrison", "Survey Party"}) Put(TForce("STU", garrison), "Greathaven");
    Put(TForce("IXR", "Great Host"), "Pearlmouth");
    Arrange();
    ASSERT_TRUE(Send(fleet, "Pearlmouth"));
    Own("IXR", Rgn("Pearlmouth"));
    GameSim->Regions->TransfertStruc(Nation("IXR"), Rgn("Pearlmouth"), {});
    Play();
    EXPECT_TRUE(RegionDefs.IsWaterRegion(fleet->StartSubSpace));
    EXPECT_THAT(News("STU", "strHarbourLost"), SizeIs(1));
}

TEST_F(SampleWaters, MerchantsSupplyPearlmouthAsLongAsTheyStayOnTheirSeas) {
    const auto landedInATurn = [&] {
        Region("Pearlmouth").SupplyStock = 0;
        Region("Greathaven").SupplyStock = Region("Glassquay").SupplyStock = 1000;
        Arrange();
        Play();
        return Region("Pearlmouth").SupplyFlow.NavalReceived[SupplyType::General];
    };
    EXPECT_GT(landedInATurn(), 0);
    EXPECT_THAT(News("STU", "strNPSUsed"), Not(IsEmpty()));

    for (const char* merchants : {"Sound Merchants", "Western Merchants"}) Put(TForce("STU", merchants), "Greathaven");
    EXPECT_GT(landedInATurn(), 0) << "there are the Pearl Merchants";
    Put(TForce("STU", "Pearl Merchants"), "Greathaven");
    EXPECT_EQ(landedInATurn(), 0);
}

TEST_F(SampleWaters, TroopsBoardAtSandstepAndFightOnTheBeachOfRedferry) {
    DeclareWar("CDV", "MRV");
    SailToRedferry(TForce("CDV", "Transport Fleet"));

    const Messages battles = Battles("CDV", "Redferry");
    ASSERT_THAT(battles, Not(IsEmpty()));
    const TBattleSummary report = ReportOf(*battles[0]);
    EXPECT_EQ(report.Own.ElementsLanding, 4);
    const auto hasLanded = [&](TRecordSide side) {
        bool landed = false;
        for (int round = 0; report.Log.CountRoundEntries(round, side) > 0; ++round)
            for (int n = 0; const auto* unit = report.Log.GetNthRoundEntry(n, round, side); ++n)
                landed |= (unit->CombatFlags & CombatFlag::Lands) != 0;
        return landed;
    };
    EXPECT_TRUE(hasLanded(TRecordSide::Own));
    EXPECT_FALSE(hasLanded(TRecordSide::Enemy)) << "they have held the beach";
}

TEST_F(SampleWaters, AnArmyLeavesAHostileBeachByShipUnlessTheEnemyAttacks) {
    const TForce fleet("CDV", "Transport Fleet"), column("CDV", "Southern Column"), enemy("STU", "Army of the Horn");
    DeclareWar("CDV", "STU");
    for (const int posture : {Posture::Offensive, Posture::Defensive}) {
        Put(fleet, "SouthernShore");
        Put(column, "Gatehorn");
        column->PrevSubSpace = Rgn("SouthernShore");
        Arrange();
        enemy->SetPosture(posture);
        column->SetPosture(Posture::Defensive);
        column->SetROE(HoldAtAllCosts);
        column->MakeLinking(*fleet);
        column->SetDestination(fleet->StartSubSpace);
        ASSERT_TRUE(column->PathExists(fleet->StartSubSpace));
        Play(EverybodyCommits);
        const bool isAttacked = posture == Posture::Offensive;
        EXPECT_EQ(News("CDV", "strBoardingStopped").size(), isAttacked ? 1 : 0);
        EXPECT_THAT(News("CDV", "strWayClosed"), IsEmpty());
        EXPECT_EQ(column.Place(), isAttacked ? "Gatehorn" : "Southern Shore");
    }
}

TEST_F(SampleWaters, AFleetHelpsTheTroopsThatFightAshore) {
    const TForce fleet("CDV", "Home Fleet"), army("CDV", "First Army");
    DeclareWar("CDV", "MRV");
    Put(fleet, "UpperGulf");
    Arrange();
    ASSERT_TRUE(Give(fleet, SpecialOrder::Bombard));
    Play();
    EXPECT_THAT(News("CDV", MessageType::Bombarding), IsEmpty()) << "nobody is there to be helped";
    Put(army, "Redferry");
    Arrange();
    ASSERT_TRUE(Give(fleet, SpecialOrder::Bombard));
    Play();
    EXPECT_THAT(News("CDV", MessageType::Bombarding), Not(IsEmpty()));
}

TEST_F(SampleWaters, AHarbourMendsShipsFasterThanTheOpenSeaAndBuildsNewOnes) {
    const TForce inPort("STU", "Grand Fleet"), atSea("STU", "Sound Escort");
    for (const TForce& fleet : {inPort, atSea})
        for (TSubUnit* ship : fleet->Elements()) ship->SetHitsPercent(50);
    Arrange();
    TFaction& league = Nation("STU");
    const int troopships = Id("uniStuTransports");
    EXPECT_NE(league.CanRecruitUnitIn(Rgn("Sunhook"), troopships), RecruitRefusal::None);
    ASSERT_EQ(league.CanRecruitUnitIn(Rgn("Glassquay"), troopships), RecruitRefusal::None);
    ASSERT_TRUE(league.CreateGroupWithUnit(Rgn("Glassquay"), troopships, MarkUnit::Yes, FreshUnit::Yes));
    Play(100);

    // A harbour of level 6 mends 24 percent of 36 and 16 hits; a crew by itself mends one.
    EXPECT_EQ(inPort->GetTotalHits(), 1 + 4 * (18 + 8) + 4 * (8 + 3));
    EXPECT_EQ(atSea->GetTotalHits(), 2 * (8 + 1));

    // Troopships take 120 days.
    while (News("STU", MessageType::UnitBuilt).empty() && GameSim->CurrentTurn <= 5) Play(100);
    ASSERT_THAT(News("STU", MessageType::UnitBuilt), SizeIs(1));
    EXPECT_GE(GameSim->CurrentTurn, 4);
    EXPECT_TRUE(Send(TForce(*View("STU", "Glassquay").FindGroupOfKind(ForceKind::Naval)), "EasternSound"));
}

TEST_F(SampleWaters, TwelveShipsCloseCrownharbourAndEightOnlyCutItsTrade) {
    const TForce fleet("STU", "Grand Fleet"), squadron("STU", "Strait Squadron");
    DeclareWar("CDV", "STU");
    Arrange();
    ASSERT_TRUE(Send(fleet, "WesternShore"));
    Play(100);
    EXPECT_FALSE(View("CDV", "Crownharbour").HasBlockadedHarbor());
    EXPECT_EQ(Nation("CDV").Trade.BlockadePercent, 11) << "(4 * 8 + 4 * 6) ^ 0.6";
    EXPECT_EQ(Nation("STU").Trade.BlockadePercent, 0);

    ASSERT_TRUE(Send(squadron, "WesternShore"));
    Play(100);
    EXPECT_TRUE(View("CDV", "Crownharbour").HasBlockadedHarbor());
    EXPECT_FALSE(View("CDV", "Sandstep").HasBlockadedHarbor());
}

TEST_F(SampleWaters, TheRaiderHidesFromTheEscortUntilThatComesIntoItsSea) {
    const TForce raider("CDV", "Far Cruisers"), escort("STU", "Sound Escort");
    DeclareWar("CDV", "STU");
    Put(TForce("CDV", "Eastern Merchants"), "Crownharbour"); // they would keep the escort busy
    Arrange();
    EXPECT_FALSE(raider->IsSeenBy(Nation("STU")));
    ASSERT_TRUE(Give(escort, SpecialOrder::NavalIntercept));
    escort->SetPosture(Posture::Offensive);
    Play(1);
    EXPECT_THAT(News("CDV", MessageType::StartingFight), IsEmpty());

    ASSERT_TRUE(Send(escort, "MiddleOcean"));
    Play(1);
    ASSERT_THAT(News("CDV", MessageType::StartingFight), Not(IsEmpty()));
    EXPECT_EQ(News("CDV", MessageType::StartingFight)[0]->RegionUID, Rgn("MiddleOcean"));
}

TEST_F(SampleWaters, APatrolHearsOfTheFleetThatEludesIt) {
    const TForce patrol("STU", "Sound Escort"), fleet("CDV", "Far Cruisers");
    DeclareWar("CDV", "STU");
    Put(patrol, "MiddleOcean");
    Arrange();
    ASSERT_TRUE(Send(fleet, "FarOcean"));
    ASSERT_TRUE(Give(fleet, SpecialOrder::EvadeCombat));
    patrol->SetPosture(Posture::Offensive);
    Play(100);
    EXPECT_THAT(News("CDV", MessageType::EvadeNavOwn), SizeIs(1));
    EXPECT_THAT(News("STU", MessageType::EvadeNavOpp), SizeIs(1));
}

TEST_F(SampleWaters, TroopsThatAreAboutToSailTakeNoPartInTheFightForTheirPort) {
    const TForce fleet("CDV", "Transport Fleet"), column("CDV", "Southern Column"), enemy("MRV", "Imperial Host");
    const TForce troops = Detach(column, "LineBrigade");
    fleet->AddGroup(*troops, FreeEmpty::Yes);
    DeclareWar("CDV", "MRV");
    Put(column, "Sandstep");
    Put(enemy, "Sandstep");
    Arrange();
    ASSERT_TRUE(Send(fleet, "SouthernShore"));
    enemy->SetPosture(Posture::Offensive);
    column->SetROE(HoldAtAllCosts);
    Play(EverybodyCommits);
    ASSERT_THAT(Battles("CDV", "Sandstep"), Not(IsEmpty()));
    EXPECT_EQ(fleet.Place(), "Southern Shore");
    EXPECT_TRUE(fleet->HasLandAndNavalUnits());
}

TEST_F(SampleWaters, AFleetHasToLeaveAPortThatFalls) {
    const TForce fleet("CDV", "Transport Fleet");
    DeclareWar("CDV", "STU");
    GameSim->Regions->TransfertStruc(Nation("STU"), Rgn("Sandstep"), {});
    EXPECT_NE(fleet.Place(), "Sandstep");
    EXPECT_THAT(TextsOf(News("CDV", MessageType::FleetDisplaced)),
                ElementsAre(testing::AllOf(testing::HasSubstr("Transport Fleet could not stay in Sandstep"),
                                           testing::HasSubstr(Concat("is now in ", fleet.Place())))));
}

TEST_F(SampleWaters, TheEscortSalliesAgainstShipsThatItSeesAndComesBack) {
    const TForce prey("CDV", "Eastern Merchants"), escort("STU", "Sound Escort");
    DeclareWar("CDV", "STU");
    Put(prey, "MiddleOcean");
    prey->SetPosture(Posture::Defensive); // passive ships give no battle
    Arrange();
    ASSERT_TRUE(Give(escort, SpecialOrder::NavalIntercept));
    escort->SetPosture(Posture::Offensive);
    Play(2); // (24 / 8) ^ 0.8 percent a day

    ASSERT_THAT(News("STU", MessageType::OppRetBeforeDone), SizeIs(1)) << "the prey takes flight";
    EXPECT_EQ(News("STU", MessageType::OppRetBeforeDone)[0]->RegionUID, Rgn("MiddleOcean"));
    EXPECT_EQ(escort.Place(), "Eastern Sound");
}

TEST_F(SampleWaters, TheGreatFleetsFightForTheWatersOfEitherCapital) {
    const TForce royal("CDV", "Home Fleet"), league("STU", "Grand Fleet");
    DeclareWar("CDV", "STU");
    const std::string fresh = SavedGameText();
    for (const char* waters : {"WesternShore", "HavenRoads"}) {
        Rewind(fresh); // one battle may be the end of a fleet
        Put(royal, waters);
        Put(league, waters);
        Arrange();
        royal->SetPosture(Posture::Defensive);
        royal->SetROE(HoldAtAllCosts);
        league->SetPosture(Posture::Offensive);
        Play(EverybodyCommits);
        EXPECT_THAT(Battles("CDV", waters), Not(IsEmpty())) << waters;
    }
}

TEST_F(SampleWaters, TheRaiderPreysOnMerchantsInATradeSea) {
    const TForce raider("CDV", "Far Cruisers"), merchants("STU", "Pearl Merchants");
    DeclareWar("CDV", "STU");
    Arrange();
    ASSERT_TRUE(Send(raider, "SouthernTradeSea"));
    raider->SetPosture(Posture::Offensive);
    Play(5); // every third day, 12 ^ 1.5 / (8 / 4) percent
    EXPECT_THAT(News("STU", MessageType::SeaExchange), Not(IsEmpty()));
    EXPECT_LT(merchants->GetTotalHits(), 24);
}

TEST_F(SampleWaters, TroopsStayAboardWhereAPeaceClosesTheShore) {
    const TForce fleet("CDV", "Transport Fleet"), troops = SailToRedferry(fleet);

    EXPECT_EQ(fleet.Place(), "Upper Gulf");
    EXPECT_EQ(troops.Place(), "Upper Gulf");
    EXPECT_FALSE(fleet->HasSpecOrder(SpecialOrder::DistantUnload));
    EXPECT_THAT(News("CDV", "strLandingStopped"), SizeIs(1));
}

TEST_F(SampleWaters, TroopsStayAboardInACanalUnlessTheFleetGoesNoFurther) {
    const TForce fleet("STU", "Transport Fleet"), troops("STU", "League Army");
    Arrange();
    ASSERT_TRUE(fleet->AddGroup(*troops, FreeEmpty::Yes));
    const std::string aboard = SavedGameText();
    for (const auto& [goal, name] : {std::pair("SouthernShore", "Southern Shore"), {"Cutwater", "Cutwater"}}) {
        Rewind(aboard);
        ASSERT_TRUE(Send(fleet, goal));
        ASSERT_TRUE(fleet->Path.Contains(Rgn("Cutwater")));
        ASSERT_TRUE(Give(fleet, SpecialOrder::DistantUnload));
        fleet->StratRedeployTarget = Rgn("Gatehorn");
        Play(100);

        EXPECT_THAT(TextsOf(News("STU", MessageType::GroupArrived)),
                    ElementsAre(testing::HasSubstr(name), testing::HasSubstr("Gatehorn")));
        EXPECT_FALSE(fleet->HasSpecOrder(SpecialOrder::DistantUnload));
    }
}

TEST_F(SampleWaters, TroopsLeaveAFleetInPortUnlessItIsAboutToSail) {
    const TForce fleet("CDV", "Transport Fleet"), column("CDV", "Southern Column");
    const TForce troops = Detach(column, "LineBrigade");
    fleet->AddGroup(*troops, FreeEmpty::Yes);
    SetTurnsPerYear(360); // of a day each, which is too short for the first leg
    Arrange();
    ASSERT_TRUE(Send(fleet, "LowerGulf"));
    Play();
    EXPECT_EQ(fleet.Place(), "Sandstep");
    EXPECT_TRUE(fleet->HasLandAndNavalUnits());

    fleet->CancelMove();
    Play();
    EXPECT_FALSE(fleet->HasLandAndNavalUnits());
    EXPECT_EQ(troops.Place(), "Sandstep");
}
