// Marches, voyages and what stops them, on the sample map.
#include "Troops.h"
#include "factions/messages/UGameEvent.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/marching/UArrival.h"
#include "foundation/texts/ULocalize.h"

using testing::ElementsAre;

namespace {

class March : public Troops {
protected:
    March() {
        for (const char* name : {"Millbend", "Riverseat", "Lanternbay", "Thornshore", "Lockspan", "Redferry",
                                 "Dustmarket", "Wallpeaks", "Straitguard"})
            Own("CDV", Rgn(name));
    }

    static void Order(TGroup& group, int region) {
        group.GetFaction()->SnapshotElementCohesion();
        group.SetDestination(region);
        ASSERT_TRUE(group.PathExists(region));
    }

    /// Moves it as the host does, until it stands still. Gives the days.
    static int MarchOn(TGroup& group) {
        int day = 0;
        while (group.IsMoving() && !group.IsEmpty() && day < 100) {
            const int next = group.GetNextSubSpaceUID();
            if (!group.MoveTowardDestination(++day) || group.IsEmpty()) continue;
            group.GetFaction()->Regions->At(next).SetGroupHome(group);
            if (group.TriggerGameRulesOnArrival()) break;
        }
        return day;
    }

    /// Two prairies, the river and the clear beyond it, a plain beside the Wallpeaks, and the bocage.
    void ExpectJourneyOf(int days, TGroup& army) {
        Order(army, Rgn("Thornshore"));
        EXPECT_THAT(army.Path, ElementsAre(Home, Next, Rgn("Millbend"), Rgn("Riverseat"),
                                           testing::AnyOf(Rgn("Lanternbay"), Rgn("Dustmarket")), Rgn("Thornshore")));
        EXPECT_EQ(army.GetPathCost(), days);
        EXPECT_EQ(MarchOn(army), days);
        EXPECT_EQ(army.StartSubSpace, Rgn("Thornshore"));
        EXPECT_TRUE(army.Path.empty());
    }

    /// A fort of the League at war with us, whose guns command the Narrows.
    TGroup& GuardTheNarrows() {
        const int shore = Rgn("Gatehorn");
        Own("STU", shore);
        Build("STU", shore, "Fort");
        TGroup& battery = Raise("STU", shore, {"CoastalBattery"});
        battery.SetInStructure(true);
        DeclareWar("STU", "CDV");
        FoWActivated = false;
        return battery;
    }

    /// Ordered into enemy land, past cavalry that holds everybody up.
    TGroup& ArmyBeforePatrols() {
        FoWActivated = false;
        Own("STU", Next);
        Raise("STU", Home, {"CavalryBrigade"});
        EditModel("Cavalry").Patrol = 500;
        DeclareWar("STU", "CDV");
        TGroup& army = Army({"LineBrigade"});
        Order(army, Next);
        return army;
    }
};

TEST_F(March, GoesRoundTheMountainsAndOverTheRiver) {
    ExpectJourneyOf(5 + 5 + (2 + 5) + 5 + 6, Army({"General", "LineBrigade"}));
}

TEST_F(March, MudSlowsIt) {
    for (int region = 0; region < RegionDefs.Count(); ++region) GameSim->Weather->SetWeather(region, WeatherKind::Mud);
    ExpectJourneyOf(8 + 8 + (3 + 8) + 8 + 9, Army({"General", "LineBrigade"}));
}

TEST_F(March, AForcedMarchIsAQuarterFaster) {
    TGroup& army = Army({"General", "LineBrigade"});
    army.SetSpecOrder(SpecialOrder::ForcedMarch, true);
    ExpectJourneyOf(4 + 4 + (1 + 4) + 4 + 5, army);
}

TEST_F(March, ARailwayTakesADayForEachRegion) {
    rulEconomyMode = RuleMode::Simple;
    for (int region : {Home, Next, Rgn("Millbend")}) GameSim->Regions->GetItem(region).TransportLvl = Transport::Rail;
    Nation("CDV").BuildRailMap();
    TGroup& army = Army({"General", "LineBrigade"});
    Nation("CDV").SetRail(7);
    EXPECT_FALSE(army.CanUseSpecOrder(SpecialOrder::RailMove)) << "four regiments weigh 8";
    Nation("CDV").SetRail(8);
    army.ClearSpecOrderCache();
    ASSERT_TRUE(army.CanUseSpecOrder(SpecialOrder::RailMove));
    army.SetSpecOrder(SpecialOrder::RailMove, true);
    ExpectJourneyOf(1 + 1 + (2 + 5) + 5 + 6, army);
}

TEST_F(March, NoPathLeadsOntoThePeaks) {
    TGroup& army = Army({"LineBrigade"});
    EXPECT_FALSE(army.PathExists(Rgn("Wallpeaks")));
    EXPECT_TRUE(army.Path.empty());
    EXPECT_EQ(army.GetMoveCost(Rgn("Riverseat"), Rgn("Wallpeaks"), WithCrossing::Yes), Impassable);
    EXPECT_EQ(army.GetMoveRefusalText(), strImpWrongLand);
}

TEST_F(March, TheSlowestUnitSetsThePaceAndProgressSurvivesATurnAside) {
    TGroup& army = Army({"General", "LineBrigade"});
    const TUnit &foot = UnitOf(army, "LineBrigade"), &general = UnitOf(army, "General");
    Order(army, Next);
    for (int day = 1; day <= 3; ++day) EXPECT_FALSE(army.MoveTowardDestination(day));
    EXPECT_EQ(foot.DaysSpent, 3);
    EXPECT_EQ(general.DaysSpent, 1);
    EXPECT_EQ(army.GetPathCost(), 5 - 3);
    EXPECT_DOUBLE_EQ(army.GetMoveProgress(), 0.6);

    army.GetMaxDaysSpent(Rgn("Oakmantle"), AddDay::Yes);
    EXPECT_EQ(foot.DaysSpent, 1);
    army.GetMaxDaysSpent(Next, AddDay::No);
    EXPECT_EQ(foot.DaysSpent, 3);
}

TEST_F(March, WhoJoinsItHasTheWholeWayBeforeHimUntilHeIsSentBack) {
    TGroup &army = Army({"General", "LineBrigade"}), &late = Army({"LineBrigade"});
    Order(army, Next);
    for (int day = 1; day <= 3; ++day) army.MoveTowardDestination(day);
    const auto daysLeft = [&] {
        army.CalcPathCosts();
        return army.Move.PathCosts.back();
    };
    EXPECT_EQ(daysLeft(), 5 - 3);
    TUnit& newcomer = *late.GetUnit(0);
    ASSERT_TRUE(army.AddUnit(newcomer, UpdateLevel::Full));
    EXPECT_EQ(daysLeft(), 5);
    ASSERT_TRUE(late.AddUnit(newcomer, UpdateLevel::Full));
    EXPECT_EQ(daysLeft(), 5 - 3);
    army.CreateUnit(Id("uniLineBrigade"))->Reinforce();
    EXPECT_EQ(daysLeft(), 5 - 3) << "raised in its ranks, or split off from a division";
}

TEST_F(March, TheForecastIsKeptWhenSomeHaveGrownTired) {
    Foot.MoveRatio = 20;
    for (int marched = 1; marched <= 20; ++marched) {
        EditModel("Cavalry").MoveRatio = 40;
        TGroup& army = Army({"LineBrigade", "CavalryBrigade"});
        Order(army, Next);
        for (int day = 1; day <= marched; ++day) ASSERT_FALSE(army.MoveTowardDestination(day));
        EditModel("Cavalry").MoveRatio = 33;
        army.CalcPathCosts();
        int days = 1;
        while (days < 100 && !army.MoveTowardDestination(days)) ++days;
        EXPECT_EQ(army.Move.PathCosts.back(), days) << marched;
    }
}

TEST_F(March, WaypointsAreAddedAndTakenBack) {
    TGroup& army = Army({"General", "LineBrigade"});
    army.Turn.EntrenchmentAtStart = 2;
    Order(army, Next);
    army.SetDestination(Rgn("Millbend"));
    ASSERT_TRUE(army.PathExists(Rgn("Millbend"), ReplacePath::No));
    army.CalcPathCosts();
    EXPECT_THAT(army.Move.PathCosts, ElementsAre(0, 5, 10));

    EXPECT_TRUE(army.RemoveLastWaypoint());
    EXPECT_EQ(army.EndSubSpace, Next);
    EXPECT_TRUE(army.RemoveLastWaypoint());
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(army.Entrenchment, 2);
    EXPECT_FALSE(army.RemoveLastWaypoint());
}

TEST_F(March, AFleetThatStopsShortOfItsShoreIsNoLongerToLandThere) {
    for (const auto& [shore, lands] : {std::pair("Redferry", false), {"Dustmarket", true}}) {
        SCOPED_TRACE(shore);
        TGroup& fleet = Raise("CDV", Rgn("TheNarrows"), {"Transports"});
        Order(fleet, Rgn("UpperGulf"));
        fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
        fleet.StratRedeployTarget = Rgn(shore);
        ASSERT_TRUE(fleet.RemoveLastWaypoint());
        ASSERT_EQ(fleet.EndSubSpace, Rgn("LowerGulf"));
        EXPECT_EQ(fleet.HasSpecOrder(SpecialOrder::DistantUnload), lands);
        EXPECT_EQ(fleet.StratRedeployTarget, lands ? Rgn(shore) : NoUID);
    }
}

TEST_F(March, KeepsToItsWaypointsOnTheWay) {
    TGroup& army = Army({"General", "LineBrigade"});
    Order(army, Rgn("Millbend"));
    army.SetDestination(Rgn("Lockspan")); // which is next to Grainheart too
    ASSERT_TRUE(army.PathExists(Rgn("Lockspan"), ReplacePath::No));
    EXPECT_EQ(MarchOn(army), 5 + 5 + 6);
    EXPECT_EQ(army.PrevSubSpace, Rgn("Millbend"));
}

TEST_F(March, AWayMayPassItsDestinationAndComeBackToIt) {
    TGroup& army = Army({"General", "LineBrigade"});
    Order(army, Rgn("Millbend"));
    for (const char* region : {"Lockspan", "Millbend"}) {
        army.SetDestination(Rgn(region));
        ASSERT_TRUE(army.PathExists(Rgn(region), ReplacePath::No));
    }
    army.CalcPathCosts();
    const int foretold = army.Move.PathCosts.back();
    EXPECT_EQ(MarchOn(army), foretold);
    EXPECT_EQ(army.PrevSubSpace, Rgn("Lockspan"));
}

TEST_F(March, AFailedExtensionKeepsThePath) {
    TGroup& army = Army({"LineBrigade"});
    Order(army, Next);
    EXPECT_FALSE(army.PathExists(Rgn("Wallpeaks"), ReplacePath::No));
    EXPECT_THAT(army.Path, ElementsAre(Home, Next));
}

TEST_F(March, EnemyPatrolsHoldItAtTheFront) {
    TGroup& army = ArmyBeforePatrols();
    army.SetPosture(Posture::Defensive);
    EXPECT_FALSE(army.MoveTowardDestination(1));
    EXPECT_TRUE(army.IsMoving()) << "on the first day it waits for another chance";
    EXPECT_FALSE(army.MoveTowardDestination(2));
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(army.Posture, Posture::Defensive) << "it seeks no battle that nobody has ordered";
    EXPECT_EQ(CountMessages(Nation("CDV"), MessageType::GroupBlockByFront), 1) << "told when it gives up";
}

TEST_F(March, GoesOnOnceTheEnemyHasLeft) {
    FoWActivated = false;
    Own("STU", Next);
    TGroup& enemy = Raise("STU", Home, {"CavalryBrigade"});
    EditModel("Cavalry").Patrol = 500;
    DeclareWar("STU", "CDV");
    TGroup& army = Army({"LineBrigade"});
    Order(army, Next);
    EXPECT_FALSE(army.MoveTowardDestination(1));
    EXPECT_EQ(army.GetMaxUnitDaysSpent(), 0);

    Nation("STU").KillGroup(enemy, KillWhen::Always);
    EXPECT_TRUE(GameSim->Host->UpdateDailyCohesion());
    EXPECT_FALSE(army.MoveTowardDestination(2));
    EXPECT_EQ(army.GetMaxUnitDaysSpent(), 1);
}

TEST_F(March, TheFrontThatHoldsOneOfThoseInStepHoldsAll) {
    rulOpReserve = 1;
    FoWActivated = false;
    Own("STU", Next);
    Raise("STU", Home, {"CavalryBrigade"});
    EditModel("Cavalry").Patrol = 500;
    EditModel("Cavalry").Evasion = 100;
    DeclareWar("STU", "CDV");
    for (const auto& [leading, following] :
         {std::pair("LineBrigade", "CavalryBrigade"), {"CavalryBrigade", "LineBrigade"}}) {
        SCOPED_TRACE(leading);
        TGroup &leader = Army({"Marshal", leading}), &follower = Army({"General", following});
        leader.SetSpecOrder(SpecialOrder::SynchMove, true);
        const int promised = ForecastMarch(leader, {Home, Next});
        Order(leader, Next);
        leader.SpreadSynchMove();
        ASSERT_TRUE(follower.IsMoving());
        EXPECT_EQ(GetDaysOnWay(leader, 1), promised) << "in step with the slowest";
        ASSERT_NE(leader.HasOpMobility(Next), follower.HasOpMobility(Next));

        for (const int day : {1, 2})
            for (TGroup* group : {&leader, &follower}) {
                EXPECT_FALSE(group->MoveTowardDestination(day));
                EXPECT_EQ(group->GetMaxUnitDaysSpent(), 0);
                EXPECT_EQ(group->IsMoving(), day == 1);
            }
        for (TGroup* group : {&leader, &follower}) Nation("CDV").KillGroup(*group, KillWhen::Always);
    }
    EXPECT_EQ(CountMessages(Nation("CDV"), MessageType::GroupBlockByFront), 2) << "only of whom it held itself";
}

TEST_F(March, ADaysWearFollowsPostureAndOrders) {
    Foot.CohMove = 400;
    Foot.AtrMove = 500;
    LoadDice(100); // fractions are dropped
    struct {
        const char* Case;
        int Posture;
        bool Forced;
        int AILevel, Cohesion, Hits;
    } cases[] = {{"plain", Posture::Defensive, false, PlayedBy::Human, 96, 19},
                 {"offensive: a quarter more cohesion", Posture::Offensive, false, PlayedBy::Human, 95, 19},
                 {"forced: twice of both", Posture::Defensive, true, PlayedBy::Human, 92, 18},
                 {"the computer loses no men", Posture::Defensive, true, PlayedBy::NormalAI, 95, 20}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Nation("CDV").AILevel = c.AILevel;
        TSubUnit& regiment = Regiment();
        regiment.Cohesion = 100;
        TGroup& group = *regiment.GetGroup();
        group.Posture = c.Posture;
        group.SetSpecOrder(SpecialOrder::ForcedMarch, c.Forced);
        group.ApplyMoveAttrition();
        EXPECT_EQ(regiment.Cohesion, c.Cohesion);
        EXPECT_EQ(regiment.Hits, c.Hits);
        EXPECT_EQ(group.AttritionLosses, regiment.MaxHits() - c.Hits) << "the month's news add them up";
    }
}

TEST_F(March, WhatItWillCostIsForetold) {
    TGroup& army = Army({"LineBrigade"});
    for (const int wear : {200, 400}) {
        Foot.CohMove = Foot.AtrMove = wear;
        Order(army, Rgn("Millbend"));
        army.CalcPathCosts();
        const int before = army.GetStrength(), foretold = ForecastLossOnMarch(army);
        EXPECT_EQ(army.GetStrength(), before);
        MarchOn(army);
        army.ResetAllCaches();
        EXPECT_NEAR(100 - 100 * army.GetStrength() / before, foretold, 6);
        EXPECT_GT(foretold, wear / 40);
        Order(army, Home);
        MarchOn(army);
        for (TSubUnit* element : army.Elements()) {
            element->SetCohesion(element->MaxCohesion());
            element->SetHits(element->MaxHits());
        }
        army.ResetAllCaches();
    }
}

TEST_F(March, DaysOfWorksBeforeAMarchWearNobodyOut) {
    TGroup& army = Army({"LineBrigade"});
    Foot.CohMove = Foot.AtrMove = 400;
    Order(army, Rgn("Millbend"));
    army.CalcPathCosts();
    const int foretold = ForecastLossOnMarch(army), days = GetDaysOnWay(army, 1);
    ASSERT_GT(foretold, 0);
    army.SpecOrders = {SpecialOrder::DestroyFort};
    army.SpecOrderDays = Works::FortDemolitionDays;
    ASSERT_EQ(GetDaysOnWay(army, 1), days + Works::FortDemolitionDays);
    EXPECT_EQ(ForecastLossOnMarch(army), foretold);
}

TEST_F(March, AFleetThatWaitsForTroopsReckonsWithThatTime) {
    for (const bool fleetIsOlder : {true, false}) {
        TGroup& first = Raise("CDV", fleetIsOlder ? Rgn("LowerGulf") : Rgn("Straitguard"),
                              {fleetIsOlder ? "Transports" : "LineBrigade"});
        TGroup& second = Raise("CDV", fleetIsOlder ? Rgn("Straitguard") : Rgn("LowerGulf"),
                               {fleetIsOlder ? "LineBrigade" : "Transports"});
        TGroup &fleet = fleetIsOlder ? first : second, &troops = fleetIsOlder ? second : first;
        troops.MakeLinking(fleet);
        Order(troops, fleet.StartSubSpace);
        Order(fleet, Rgn("TheNarrows"));
        ASSERT_TRUE(fleet.IsCarrierWithStuckCargo());
        const int promised = GetDaysOnWay(fleet, 1);
        EXPECT_EQ(ForecastMarch(fleet, {fleet.StartSubSpace, Rgn("TheNarrows")}), promised) << "the hint of the region";

        int day = 0;
        for (bool arrived = false; !arrived && day < 100;) {
            ++day;
            for (TGroup* group : {&second, &first}) // as the host does
                if (!group->IsEmpty() && group->MoveTowardDestination(day)) arrived |= group == &fleet;
        }
        EXPECT_EQ(day, promised) << (fleetIsOlder ? "troops march first" : "ships sail first");
    }
}

TEST_F(March, TroopsBoardRunTheNarrowsUnderFireAndLand) {
    GuardTheNarrows();
    bmbHitCoeffLand = 30;
    LoadDice(1); // nobody slips past
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Transports", "Frigates"});
    TGroup& troops = Raise("CDV", Rgn("Straitguard"), {"LineBrigade"});
    troops.MakeLinking(fleet);
    Order(troops, fleet.StartSubSpace);
    ASSERT_TRUE(troops.IsBeingLoaded());
    EXPECT_EQ(MarchOn(troops), 5);
    EXPECT_TRUE(troops.IsEmpty());
    Nation("CDV").KillGroup(troops);
    ASSERT_EQ(fleet.Count(), 3);
    EXPECT_EQ(fleet.LinkedGroupUID, NoUID);
    EXPECT_EQ(fleet.GetFreeTransportCapacity(), 2 * 20 - 4 * 2);

    const int hitsOfShips = UnitOf(fleet, "Frigates").GetTotalHits() + UnitOf(fleet, "Transports").GetTotalHits();
    Order(fleet, Rgn("TheNarrows"));
    MarchOn(fleet);
    ASSERT_EQ(fleet.StartSubSpace, Rgn("TheNarrows"));
    EXPECT_EQ(CountMessages(Nation("CDV"), MessageType::Bombarded), 1);
    EXPECT_EQ(CountMessages(Nation("STU"), MessageType::Bombarding), 1);
    EXPECT_LT(UnitOf(fleet, "Frigates").GetTotalHits() + UnitOf(fleet, "Transports").GetTotalHits(), hitsOfShips - 4);

    TGroup& landing = Need(fleet.SplitLandFromNav(), "landing party");
    landing.MakeLinking(fleet);
    Order(landing, Rgn("Gatehorn"));
    ASSERT_TRUE(landing.IsToBeUnloaded());
    EXPECT_FALSE(fleet.HasLandAndNavalUnits());
    EXPECT_EQ(MarchOn(landing), 5);
    EXPECT_EQ(landing.StartSubSpace, Rgn("Gatehorn"));
    EXPECT_EQ(landing.LinkedGroupUID, NoUID);
    EXPECT_EQ(landing.GetArrivalStatus(), ArrivalStatus::Landing);
    EXPECT_EQ(landing.Posture, Posture::Offensive) << "a hostile beach has to be taken";
}

TEST_F(March, TroopsWhoseShoreIsClosedWhileTheyLandGoBackAboard) {
    FoWActivated = false;
    const int shore = Rgn("Lockspan");
    const TGroup& visitors = Raise("STU", shore, {"LineBrigade"});
    for (const bool follows : {false, true}) {
        TGroup &fleet = Raise("CDV", Rgn("UpperGulf"), {"Transports"}),
               &landing = Raise("CDV", fleet.StartSubSpace, {"LineBrigade"});
        landing.MakeLinking(fleet);
        Order(landing, shore);
        EXPECT_FALSE(landing.MoveTowardDestination(1));
        ASSERT_EQ(fleet.Count(), 1);
        GameSim->Regions->GetItem(shore).LegitOwner = &Nation("STU"); // by a peace
        if (follows) {
            landing.InterceptFactionUID = visitors.FactionUID;
            landing.InterceptUnitUID = visitors.GetUnit(0)->UID;
            landing.SetDestination(Rgn("Straitguard")); // where they were
            EXPECT_TRUE(landing.UpdateInterceptTarget(2));
        } else {
            EXPECT_FALSE(landing.MoveTowardDestination(2));
        }
        EXPECT_EQ(fleet.Count(), 2) << "they would be left in the water";
        GameSim->Regions->GetItem(shore).LegitOwner = &Nation("CDV");
    }
}

TEST_F(March, AFleetWhosePortIsClosedStillLandsItsTroops) {
    const int port = Rgn("Redferry");
    Own("CDV", port);
    Build("CDV", port, "Harbor");
    TGroup &fleet = Raise("CDV", Rgn("UpperGulf"), {"Transports"}),
           &landing = Raise("CDV", fleet.StartSubSpace, {"LineBrigade"});
    landing.MakeLinking(fleet);
    Order(landing, Rgn("Lockspan"));
    Order(fleet, port);
    ASSERT_TRUE(fleet.IsMoving());
    GameSim->Regions->GetItem(port).LegitOwner = &Nation("STU");
    fleet.PathExists(port);
    EXPECT_FALSE(fleet.IsMoving());
    EXPECT_TRUE(landing.IsToBeUnloaded());
}

TEST_F(March, WhoeverLandsGoesAroundAClosedShore) {
    TGroup &fleet = Raise("CDV", Rgn("UpperGulf"), {"Transports"}),
           &landing = Raise("CDV", fleet.StartSubSpace, {"LineBrigade"});
    for (const char* shore : {"Redferry", "Dustmarket"})
        GameSim->Regions->GetItem(Rgn(shore)).LegitOwner = &Nation("STU");
    landing.MakeLinking(fleet);
    Order(landing, Rgn("Riverseat"));
    EXPECT_EQ(landing.Path[1], Rgn("Lockspan")) << "it would be stopped there, and go back aboard";
}

TEST_F(March, TheShipsThatAStraitCostsAreNamed) {
    GuardTheNarrows();
    bmbHitCoeffLand = 30;
    LoadDice(1);
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Transports", "Frigates"});
    for (TUnit* unit : fleet.Units) unit->SetHitsAll(1);
    const int ships = fleet.GetSubUnitCount();
    Order(fleet, Rgn("TheNarrows"));
    MarchOn(fleet);
    ASSERT_LT(fleet.GetSubUnitCount(), ships);
    EXPECT_GT(CountMessages(Nation("CDV"), MessageType::NavalBombardLoss) +
                  CountMessages(Nation("CDV"), MessageType::LightBombardLoss),
              0);
}

TEST_F(March, TroopsWalkToADistantFleetAsFarAsThereIsLand) {
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Transports"});
    TGroup& troops = Raise("CDV", Rgn("Gullspire"), {"LineBrigade"});
    troops.MakeLinking(fleet);
    Order(troops, fleet.StartSubSpace);
    for (int stage = 0; stage < troops.Path.Count() - 1; ++stage)
        EXPECT_TRUE(RegionDefs.IsLandRegion(troops.Path[stage])) << RegionDefs.Get(troops.Path[stage])->Name;
}

TEST_F(March, ALuckyFleetSlipsPastAndUnmarkedWatersAreFree) {
    const TGroup& battery = GuardTheNarrows();
    TGroup& fleet = Raise("CDV", Rgn("TheNarrows"), {"Frigates"});
    fleet.PrevSubSpace = Rgn("LowerGulf");
    EXPECT_THAT(fleet.GetStraitBlockers(Rgn("LowerGulf"), Rgn("TheNarrows")), ElementsAre(&battery));
    EXPECT_FALSE(fleet.HasStraitBlockers(Rgn("LowerGulf"), Rgn("SouthernShore")));

    LoadDice(100);
    EXPECT_FALSE(fleet.StraitCrossingFire(ForceAction::No));
    EXPECT_EQ(fleet.GetHitsPercent(), 100);
    EXPECT_EQ(CountMessages(Nation("CDV"), MessageType::DefenceRunning), 1);
}

TEST_F(March, AFleetPutsItsTroopsAshoreInHarbour) {
    Build("CDV", Home, "City");
    Build("CDV", Home, "Harbor");
    TGroup& fleet = Raise("CDV", Rgn("WesternShore"), {"Transports", "Admiral", "General", "LineBrigade"});
    Order(fleet, Home);
    for (const int region : {fleet.StartSubSpace, Home}) {
        fleet.SetDestination(region);
        ASSERT_TRUE(fleet.PathExists(region, ReplacePath::No, FullSearch::Yes, ForceAction::Yes));
    }
    fleet.GetFaction()->Regions->At(Home).SetGroupHome(fleet);
    fleet.TriggerGameRulesOnArrival();
    EXPECT_EQ(fleet.Count(), 4) << "it sails on, and comes back";

    MarchOn(fleet);
    EXPECT_TRUE(fleet.IsInHarbor());
    EXPECT_EQ(fleet.Count(), 2);
    const TGroup& ashore = Need(fleet.pStartRegion()->FindGroupOfKind(ForceKind::Land), "troops");
    EXPECT_EQ(ashore.Count(), 2);
    EXPECT_TRUE(ashore.IsSheltered());
}

TEST_F(March, OnlyTroopsMustFightForTheLandThatTheyStandIn) {
    TGroup &fleet = Raise("CDV", Home, {"Frigates"}), &army = Army({"LineBrigade"});
    DeclareWar("MRV", "CDV");
    Own("MRV", Home);
    army.pStartRegion()->SetControl(0);
    for (TGroup* group : {&fleet, &army}) group->ApplyPostureRules();
    EXPECT_EQ(fleet.Posture, Posture::Defensive);
    EXPECT_EQ(army.Posture, Posture::Offensive);
}

TEST_F(March, WhoGoesBackTheWayHeCameNeedNotFightToBeLetGo) {
    const int water = Rgn("WesternShore");
    DeclareWar("MRV", "CDV");
    Own("MRV", Home);
    const struct {
        const char* Case;
        TIntList Path;
        int Posture;
        bool Attacks;
    } cases[] = {{"he stays", {}, Posture::Passive, true},
                 {"he goes on", {Home, Next}, Posture::Passive, true},
                 {"he goes back", {Home, water}, Posture::Passive, false},
                 {"he goes back, and wants land", {Home, water}, Posture::Defensive, true}};
    for (const auto& each : cases) {
        TGroup& army = Army({"LineBrigade"});
        army.pStartRegion()->SetControl(0);
        army.PrevSubSpace = water;
        army.SetPosture(each.Posture);
        army.Path = each.Path;
        EXPECT_EQ(IsForcedToAttack(army), each.Attacks) << each.Case;
    }
}

TEST_F(March, WhoeverCameOverWaterFightsForTheLandUnlessHeIsBehindHisWalls) {
    DeclareWar("MRV", "CDV");
    Own("MRV", Home);
    for (const bool isInside : {false, true}) {
        TGroup& army = Army({"LineBrigade"});
        army.pStartRegion()->SetControl(0);
        army.PrevSubSpace = Rgn("WesternShore");
        army.SetPosture(Posture::Passive);
        army.SetInStructure(isInside);
        EXPECT_EQ(FindReasonToAttack(army, army.PrevSubSpace, *army.pStartRegion()), ReasonToAttack::WayIn)
            << "and the player is told so before";
        army.ApplyPostureRules();
        EXPECT_EQ(army.Posture, isInside ? Posture::Passive : Posture::Offensive);
    }
}

TEST_F(March, AGroupJoinsTheFriendItIntercepts) {
    TGroup &target = Raise("CDV", Next, {"LineBrigade"}), &chaser = Army({"CavalryBrigade", "General"});
    const std::string name = target.GetName();
    chaser.InterceptFactionUID = target.FactionUID;
    chaser.InterceptUnitUID = target.GetUnit(0)->UID;
    EXPECT_FALSE(chaser.UpdateInterceptTarget(1));
    EXPECT_EQ(chaser.EndSubSpace, Next);
    MarchOn(chaser);
    EXPECT_TRUE(chaser.UpdateInterceptTarget(4));
    EXPECT_EQ(target.Count(), 3);
    EXPECT_NE(target.GetName(), name);
    const TGameEvents& news = *Nation("CDV").Events;
    ASSERT_EQ(news.Count(), 1);
    EXPECT_EQ(news.Get(0)->Name2, name) << "not that of its new commander";
    EXPECT_EQ(news.Get(0)->Name3, target.GetName()) << "which is told as well";
}

TEST_F(March, WhoFollowsTroopsIsNotLedToTheShipsThatLandedThem) {
    TGroup &fleet = Army({"Transports"}), &troops = Army({"LineBrigade", "LineBrigade"});
    TGroup& follower = Raise("CDV", Next, {"LineBrigade"});
    follower.InterceptFactionUID = troops.FactionUID;
    follower.InterceptUnitUID = troops.GetUnit(0)->UID;
    ASSERT_TRUE(fleet.AddGroup(troops, FreeEmpty::No));
    const TGroup* landed = fleet.SplitLandFromNav();
    ASSERT_TRUE(landed);
    const TUnit* followed = Nation("CDV").GetUnitByUID(follower.InterceptUnitUID);
    ASSERT_TRUE(followed);
    EXPECT_EQ(followed->GetParentGroup(), landed);
}

TEST_F(March, ShipsAndTroopsJoinOnlyForAVoyage) {
    TGroup &fleet = Army({"Transports"}), &troops = Army({"LineBrigade"}), &admiral = Army({"Admiral"});
    const auto joins = [](TGroup& follower, const TGroup& friendly) {
        follower.InterceptFactionUID = friendly.FactionUID;
        follower.InterceptUnitUID = friendly.GetUnit(0)->UID;
        return follower.UpdateInterceptTarget(1);
    };
    EXPECT_FALSE(joins(fleet, troops)) << "a harbour would part them again";
    EXPECT_FALSE(joins(troops, fleet));
    EXPECT_TRUE(joins(admiral, fleet));
    fleet.SetDestination(Next);
    fleet.Path = {fleet.StartSubSpace, Next};
    EXPECT_TRUE(joins(troops, fleet));
}

TEST_F(March, OfTwoForcesTheOneWhoseNameStaysHasBeenJoined) {
    int told = 0;
    for (const char* unit : {"Transports", "LineBrigade"}) {
        TGroup &target = Army({unit}), &chaser = Army({unit});
        const std::string name = target.GetName(), given = Concat("Home ", unit);
        chaser.Name = chaser.CustomName = given;
        chaser.InterceptFactionUID = target.FactionUID;
        chaser.InterceptUnitUID = target.GetUnit(0)->UID;
        ASSERT_TRUE(chaser.UpdateInterceptTarget(1));
        ASSERT_EQ(target.GetName(), given);
        const TGameEvent& news = *Nation("CDV").Events->Get(told++);
        EXPECT_EQ(news.Name1, name);
        EXPECT_EQ(news.Name2, given);
    }
}

TEST_F(March, TheForecastReckonsWithThoseWhoAreStillToJoinIt) {
    TGroup &army = Army({"LineBrigade"}), &late = Army({"LineBrigade"});
    Order(army, Next);
    const int wholeWay = army.GetPathCost();
    for (int day = 1; day <= 3; ++day) army.MoveTowardDestination(day);
    EXPECT_EQ(GetLongestDelay(army), 0);
    late.InterceptFactionUID = army.FactionUID;
    late.InterceptUnitUID = army.GetUnit(0)->UID;
    EXPECT_EQ(GetLongestDelay(army), wholeWay - 1) << "though it has three days less before it itself";
}

TEST_F(March, TheDaysThatItLosesByThoseWhoJoinItAreToldOnce) {
    TGroup& army = Army({"LineBrigade"});
    Order(army, Next);
    for (int day = 1; day <= 3; ++day) army.MoveTowardDestination(day);
    for (int late = 0; late < 2; ++late) {
        TGroup& brigade = Army({"LineBrigade"});
        brigade.InterceptFactionUID = army.FactionUID;
        brigade.InterceptUnitUID = army.GetUnit(0)->UID;
        brigade.UpdateInterceptTarget(4);
    }
    EXPECT_EQ(army.Count(), 3);
    EXPECT_EQ(CountMessages(Nation("CDV"), "strMarchBeginsAnew"), 1);
}

TEST_F(March, AMilitiaThatNeverLeavesHoldsNobodyWhoWasToJoinIt) {
    TGroup &army = Army({"LineBrigade"}), &militia = Army({"Militia"});
    militia.SetUnitsFixed(FixedForGood);
    army.InterceptFactionUID = militia.FactionUID;
    army.InterceptUnitUID = militia.GetUnit(0)->UID;
    EXPECT_FALSE(army.UpdateInterceptTarget(1));
    EXPECT_EQ(militia.Count(), 1);
    EXPECT_FALSE(army.HasInterceptTarget());
}

TEST_F(March, AMarchTakesInNobodyWhoIsInTraining) {
    TGroup &army = Army({"LineBrigade"}), &recruits = Army({"CavalryBrigade"});
    Order(army, Next);
    recruits.InterceptFactionUID = army.FactionUID;
    recruits.InterceptUnitUID = army.GetUnit(0)->UID;
    recruits.GetUnit(0)->SetElementsMarked(true);
    for (TSubUnit* element : recruits.GetUnit(0)->Elements) element->Cohesion = 1;
    ASSERT_TRUE(recruits.HasFixedUnit(0));
    EXPECT_FALSE(recruits.UpdateInterceptTarget(1));
    EXPECT_EQ(army.Count(), 1);
    MarchOn(army);
    recruits.UpdateInterceptTarget(2);
    EXPECT_FALSE(recruits.HasInterceptTarget());
    EXPECT_EQ(CountMessages(Nation("CDV"), "strCannotFollow"), 1);
}

TEST_F(March, AFleetTakesNobodyAboardWhoHasSetOutByLand) {
    TGroup &army = Army({"LineBrigade"}), &fleet = Army({"Transports"});
    Order(army, Next);
    fleet.InterceptFactionUID = army.FactionUID;
    fleet.InterceptUnitUID = army.GetUnit(0)->UID;
    EXPECT_FALSE(fleet.UpdateInterceptTarget(1));
    EXPECT_EQ(fleet.Count(), 1);
    EXPECT_TRUE(army.IsMoving());
}

TEST_F(March, APursuerIsToldWhenItsPreyIsGone) {
    TGroup &prey = Raise("MRV", Next, {"LineBrigade"}), &chaser = Army({"LineBrigade"});
    chaser.InterceptFactionUID = prey.FactionUID;
    chaser.InterceptUnitUID = prey.GetUnit(0)->UID;
    chaser.UpdateInterceptTarget(1);
    EXPECT_TRUE(chaser.IsMoving());
    TGroup& victor = Raise("CDV", Next, {"LineBrigade"});
    victor.InterceptFactionUID = prey.FactionUID;
    victor.InterceptUnitUID = chaser.InterceptUnitUID;
    Nation("MRV").KillGroup(prey, KillWhen::Always);
    for (int day = 2; day <= 3; ++day) EXPECT_FALSE(chaser.UpdateInterceptTarget(day));
    EXPECT_EQ(CountMessages(Nation("CDV"), "strPreyLost"), 1);
    victor.UpdateInterceptTarget(2);
    EXPECT_EQ(CountMessages(Nation("CDV"), "strPreyLost"), 1) << "who stands where it fell knows";
}

TEST_F(March, WhoWasToJoinAForceFollowsItAndIsToldWhenItHasFallen) {
    TGroup &beaten = Raise("CDV", Next, {"LineBrigade"}), &late = Army({"LineBrigade"});
    late.InterceptFactionUID = beaten.FactionUID;
    late.InterceptUnitUID = beaten.GetUnit(0)->UID;
    late.UpdateInterceptTarget(1);
    ASSERT_EQ(late.EndSubSpace, Next);
    Order(beaten, Rgn("Oakmantle"));
    MarchOn(beaten);
    late.UpdateInterceptTarget(2);
    EXPECT_EQ(late.EndSubSpace, Rgn("Oakmantle"));
    EXPECT_TRUE(late.HasInterceptTarget());

    Nation("CDV").KillGroup(beaten, KillWhen::Always);
    for (int day = 3; day <= 4; ++day) late.UpdateInterceptTarget(day);
    EXPECT_EQ(CountMessages(Nation("CDV"), "strFriendLost"), 1);
}

TEST_F(March, WhoFollowsAForceIsNotMisledByTheUnitsThatItLoses) {
    for (const char* tag : {"CDV", "MRV"}) {
        TGroup &force = Raise(tag, Next, {"LineBrigade", "General", "LineBrigade"}), &follower = Army({"LineBrigade"});
        follower.InterceptFactionUID = force.FactionUID;
        follower.InterceptUnitUID = force.GetUnit(0)->UID;
        force.RemoveUnit(*force.GetUnit(0));
        follower.UpdateInterceptTarget(1);
        ASSERT_EQ(follower.EndSubSpace, Next) << tag << ": one has fallen";

        TUnit& noted = *Nation(tag).GetUnitByUID(follower.InterceptUnitUID);
        ASSERT_TRUE(Raise(tag, Home, {"General"}).AddUnit(noted, UpdateLevel::Full));
        follower.UpdateInterceptTarget(2);
        EXPECT_EQ(follower.EndSubSpace, Next) << tag << ": another has been sent elsewhere";
    }
    EXPECT_EQ(Nation("CDV").Events->Count(), 0);
}

TEST_F(March, APursuerIsToldWhenNoWayLeadsToItsPrey) {
    TGroup &prey = Raise("MRV", Rgn("WesternShore"), {"Transports"}), &chaser = Army({"LineBrigade"});
    Raise("CDV", Rgn("WesternShore"), {"Transports"}); // which sees it
    chaser.InterceptFactionUID = prey.FactionUID;
    chaser.InterceptUnitUID = prey.GetUnit(0)->UID;
    for (int day = 1; day <= 2; ++day) EXPECT_FALSE(chaser.UpdateInterceptTarget(day));
    EXPECT_FALSE(chaser.HasInterceptTarget());
    EXPECT_EQ(CountMessages(Nation("CDV"), "strPreyOutOfReach"), 1);
}

TEST_F(March, NobodyInterceptsHimselfOrAnUnknownFaction) {
    TGroup& army = Army({"LineBrigade"});
    army.InterceptFactionUID = army.FactionUID;
    army.InterceptUnitUID = army.GetUnit(0)->UID;
    EXPECT_FALSE(army.UpdateInterceptTarget(1));
    EXPECT_FALSE(army.HasInterceptTarget());
    EXPECT_EQ(army.Count(), 1);

    ExpectLog("Unknown faction");
    army.InterceptFactionUID = 77;
    EXPECT_FALSE(army.UpdateInterceptTarget(1));
}

TEST_F(March, StrandedTroopsAreDisplacedOrDrownAtSea) {
    TGroup& lucky = Raise("CDV", Rgn("TheNarrows"), {"LineBrigade"});
    TUnit& brigade = *lucky.GetUnit(0);
    brigade.PrevNextSubSpace = Next;
    brigade.PrevDaysSpent = 4;
    EXPECT_TRUE(lucky.CheckLockedInstantMove());
    EXPECT_TRUE(RegionDefs.IsLandRegion(lucky.StartSubSpace));
    EXPECT_EQ(brigade.PrevDaysSpent, 0) << "that march began elsewhere";

    movArmyInstantRedeployDist = 0;
    EXPECT_FALSE(Raise("CDV", Rgn("TheNarrows"), {"LineBrigade", "Militia"}).CheckLockedInstantMove());
    EXPECT_EQ(CountMessages(Nation("CDV"), MessageType::UnitDrown), 2);

    rulDiplomacyMode = DiplomacyMode::ByTreaties;
    GameSim->Regions->GetItem(Rgn("Gatehorn")).LegitOwner = &Nation("STU");
    TGroup& guests = Raise("CDV", Rgn("Gatehorn"), {"LineBrigade"});
    ASSERT_FALSE(guests.CanAllUnitsMove(guests.StartSubSpace, WithPartner::Yes));
    EXPECT_TRUE(guests.CheckLockedInstantMove()) << "nobody drowns on dry land";
}

TEST_F(March, NobodyIsDisplacedIntoTheArmsOfTheEnemy) {
    GuardTheNarrows();
    for (int seed = 1; seed <= 20; ++seed) {
        RandSeed = seed;
        TGroup& stranded = Raise("CDV", Rgn("TheNarrows"), {"LineBrigade"});
        ASSERT_TRUE(stranded.CheckLockedInstantMove());
        EXPECT_NE(stranded.StartSubSpace, Rgn("Gatehorn"));
    }

    // A town of our own, in land that they have overrun.
    const int overrun = Rgn("Straitguard");
    Build("CDV", overrun, "City");
    Nation("CDV").Regions->At(overrun).SetControl(20);
    Nation("STU").Regions->At(overrun).SetControl(80);
    GameSim->Regions->Update(overrun);
    for (int seed = 1; seed <= 20; ++seed) {
        RandSeed = seed;
        TGroup& stranded = Raise("CDV", Rgn("TheNarrows"), {"LineBrigade"});
        ASSERT_TRUE(stranded.CheckLockedInstantMove());
        EXPECT_NE(stranded.StartSubSpace, overrun);
    }
}

TEST_F(March, FollowersTakeTheLeadersPathAndWaitForTheSlowest) {
    rulOpReserve = 1;
    TGroup &leader = Army({"Marshal", "LineBrigade"}), &horse = Army({"General", "CavalryBrigade"});
    leader.SetSpecOrder(SpecialOrder::SynchMove, true);
    Order(leader, Rgn("Millbend"));
    leader.SpreadSynchMove();
    EXPECT_THAT(leader.Path, ElementsAre(Home, Next, Rgn("Millbend")));
    EXPECT_EQ(horse.Path, leader.Path);

    leader.CheckSynchMoveDelay();
    EXPECT_FALSE(leader.HasSpecOrder(SpecialOrder::Delayed));
    EXPECT_TRUE(horse.HasSpecOrder(SpecialOrder::Delayed));
    EXPECT_EQ(horse.SpecOrderDays + horse.GetPathCost(1), 5);
}

} // namespace
