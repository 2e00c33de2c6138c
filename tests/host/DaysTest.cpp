// The days of a turn: marches, works, battles, control and capture.
#include "Campaign.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "foundation/display/UDisplay.h"
#include "game/UReplay.h"

TEST_F(Campaign, AnArmyMarchesForTheDaysThatItsPathCosts) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    Send(army, Ferrygate);
    const int days = army.GetPathCost();
    ASSERT_GT(days, 1);

    PassDays(1, days - 1);
    EXPECT_EQ(army.StartSubSpace, Millbend);
    PassDays(days, days);
    EXPECT_EQ(army.StartSubSpace, Ferrygate);
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(Record(Ferrygate).Groups, TListGroups{&army});
    EXPECT_TRUE(Record(Millbend).Groups.empty());
    EXPECT_EQ(CountMessages("CDV", MessageType::GroupArrived), 1);
}

TEST_F(Campaign, AnArmyIsToldWhenItsWayHasBeenClosedSinceItSetOut) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    Send(army, Ferrygate);
    Own("ORM", Ferrygate);
    Record(Ferrygate).LegitOwnerUID = Nation("ORM").UID;
    GameSim->Regions->UpdateLegitOwners();
    ASSERT_NE(Nation("CDV").GetEntryRestriction(Ferrygate, Traveller::Troops), 0);
    PassDays(1, 2);
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(CountMessages("CDV", "strNoPassageAhead"), 1);
}

TEST_F(Campaign, AFleetIsToldWhenAnEnemyArmyBarsTheCanalAhead) {
    const int canal = Rgn("Cutwater");
    Own("MRV", canal);
    for (const char* structure : {"City", "Canal"}) Build("MRV", canal, structure);
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Frigates"});
    Send(fleet, Rgn("EasternSound"));
    ASSERT_TRUE(fleet.Path.Contains(canal));
    DeclareWar("CDV", "MRV");
    Raise("MRV", canal, {"MrvLineBrigade"});
    PassDays(1, DaysPerTurn);
    EXPECT_FALSE(fleet.IsMoving());
    EXPECT_EQ(CountMessages("CDV", "strCanalBarred"), 1);
}

/// Guns that fire on the map are shown for seconds, and the frames would start the next day.
TEST_F(Campaign, NoDayBeginsWithinAnother) {
    struct TViewer : TDisplay {
        int Frames = 0;
        void ProcessMessages() override {
            ++Frames;
            EXPECT_GT(Host().BusyDepth, 0);
        }
    } viewer;
    SetDisplay(&viewer);
    EXPECT_TRUE(Host().MakeStep());
    SetDisplay(nullptr);
    EXPECT_GT(viewer.Frames, 0);
    EXPECT_EQ(Host().BusyDepth, 0);
}

TEST_F(Campaign, AGarrisonOnlySalliesAgainstEnemies) {
    TGroup& garrison = Raise("CDV", Millbend, {"LineBrigade"});
    garrison.SetInStructure(true);
    garrison.SetSpecOrder(SpecialOrder::Sortie, true);
    Raise("CDV", Millbend, {"LineBrigade"}).SetPosture(Posture::Offensive);
    Raise("ORM", Millbend, {"OrmLineBrigade"});
    Repeat(&THost::CheckTimeUsingSpecOrders, 1, 1);
    EXPECT_TRUE(garrison.IsSheltered()) << "they have made peace";
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    Repeat(&THost::CheckTimeUsingSpecOrders, 2, 2);
    EXPECT_FALSE(garrison.IsSheltered());
}

TEST_F(Campaign, FixedAndDelayedGroupsStay) {
    TGroup &fixed = Raise("CDV", Millbend, {"LineBrigade"}), &delayed = Raise("CDV", Millbend, {"LineBrigade"});
    Send(fixed, Ferrygate);
    Send(delayed, Ferrygate);
    fixed.SetUnitsFixed(2);
    delayed.SetSpecOrder(SpecialOrder::Delayed, true);
    delayed.SpecOrderDays = 3;

    PassDays(1, 3);
    EXPECT_EQ(delayed.GetMaxUnitDaysSpent(), 0) << "it also rests on the day that the delay ends";
    PassDays(4, 5);
    EXPECT_EQ(delayed.GetMaxUnitDaysSpent(), 2);
    EXPECT_EQ(fixed.GetMaxUnitDaysSpent(), 0);
}

TEST_F(Campaign, AnArmyStaysWithTheRecruitsInItsRanksAndThenSetsOut) {
    for (const char* kind : {"LineBrigade", "CavalryBrigade"}) {
        SCOPED_TRACE(kind);
        TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &recruits = Raise("CDV", Millbend, {kind});
        Send(army, Ferrygate);
        TUnit& unit = *recruits.GetUnit(0);
        unit.SetElementsMarked(true);
        for (TSubUnit* element : unit.Elements) element->Cohesion = 1;
        ASSERT_TRUE(army.AddGroup(recruits, FreeEmpty::Yes));
        army.Update(UpdateLevel::Full);

        const int hits = army.GetTotalHits();
        int months = 0;
        for (; unit.HasMarkedElement() && months < 6; ++months) {
            EXPECT_FALSE(army.IsMoving()) << "it defends the land with the others";
            PassDays(1, DaysPerTurn);
            EXPECT_EQ(army.StartSubSpace, Millbend);
            ASSERT_TRUE(Host().CheckUnFixation());
        }
        EXPECT_GT(months, 1);
        EXPECT_GE(army.GetTotalHits(), hits) << "the march ahead wears nobody out";
        PassDays(1, DaysPerTurn);
        EXPECT_EQ(army.StartSubSpace, Ferrygate);
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
}

TEST_F(Campaign, ForcesThatMarchTogetherArriveTogether) {
    rulOpReserve = 1;
    TGroup& leader = Raise("CDV", Millbend, {"Marshal", "LineBrigade"});
    TGroup& horse = Raise("CDV", Millbend, {"General", "CavalryBrigade"});
    ASSERT_TRUE(leader.PathExists(Ferrygate));
    leader.Path.push_back(Millbend);
    leader.SetDestination(Millbend);
    leader.SetSpecOrder(SpecialOrder::SynchMove, true);
    leader.SpreadSynchMove();
    ASSERT_LT(horse.GetPathCost(1), leader.GetPathCost(1));

    std::vector<int> arrivals[2];
    for (int day = 1; day <= DaysPerTurn; ++day) {
        const int before[] = {leader.StartSubSpace, horse.StartSubSpace};
        PassDays(day, day);
        if (leader.StartSubSpace != before[0]) arrivals[0].push_back(day);
        if (horse.StartSubSpace != before[1]) arrivals[1].push_back(day);
    }
    EXPECT_EQ(arrivals[0].size(), 2);
    EXPECT_EQ(arrivals[0], arrivals[1]);
}

TEST_F(Campaign, WhoMarchesInStepKeepsItsPromiseWhateverWorksComeFirst) {
    using namespace SpecialOrder;
    rulOpReserve = 1;
    const struct {
        const char* Case;
        std::vector<int> Leader, Horse;
    } cases[] = {{"none", {}, {}},
                 {"the faster one", {}, {DestroyDepot}},
                 {"the slower one", {DestroyDepot}, {}},
                 {"a fort and a depot beside a demolition", {BuildFort, BuildDepot}, {DestroyDepot}},
                 {"two demolitions beside one", {DestroyFort, DestroyDepot}, {DestroyDepot}},
                 {"one beside two", {DestroyDepot}, {DestroyFort, DestroyDepot}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        TRegion& home = View("CDV", Millbend);
        for (TStructure* old : {home.FindFort(), home.Structures.FindDepot()})
            if (old) home.RemoveStructure(*old);
        for (const char* name : {"Fort", "Depot"}) Build("CDV", Millbend, name);
        TGroup* forces[] = {&Raise("CDV", Millbend, {"Marshal", "LineBrigade", "FieldBattery", "SupplyTrain"}),
                            &Raise("CDV", Millbend, {"General", "CavalryBrigade"})};
        Nation("CDV").SetWSU(100);
        for (const char* name : {"Fort", "Depot"}) Nation("CDV").ChangeStructurePool(Id(Concat("stc", name)), 5);
        for (const auto& [force, works] : {std::pair{forces[0], c.Leader}, {forces[1], c.Horse}}) {
            force->SetSpecOrder(SynchMove, true);
            for (const int order : works) {
                ASSERT_TRUE(force->CanUseSpecOrder(order)) << order;
                force->SetSpecOrder(order, true);
            }
            Send(*force, Ferrygate);
            force->CalcPathCosts();
        }
        const int promised[] = {GetDaysOnWay(*forces[0], 1), GetDaysOnWay(*forces[1], 1)};
        int arrivals[] = {0, 0};
        for (int day = 1; day <= 2 * DaysPerTurn && !(arrivals[0] && arrivals[1]); ++day) {
            PassDays(day, day);
            for (int force = 0; force < 2; ++force)
                if (!arrivals[force] && forces[force]->StartSubSpace == Ferrygate) arrivals[force] = day;
        }
        EXPECT_THAT(arrivals, testing::ElementsAreArray(promised));
        EXPECT_EQ(arrivals[0], arrivals[1]);
        for (TGroup* force : forces) Nation("CDV").KillGroup(*force, KillWhen::Always);
    }
}

TEST_F(Campaign, AForceWithSeveralWorksDoesOneAfterTheOther) {
    using namespace SpecialOrder;
    TRegion& home = View("CDV", Millbend);
    Nation("CDV").SetWSU(100);
    for (const char* name : {"Fort", "Depot"}) Nation("CDV").ChangeStructurePool(Id(Concat("stc", name)), 5);
    TGroup& army = Raise("CDV", Millbend, {"General", "LineBrigade", "FieldBattery", "SupplyTrain"});
    int day = 0;
    const auto passDaysUntil = [&](const auto& isDone) {
        const int before = day;
        while (!isDone() && day < before + 3 * DaysPerTurn) {
            ++day;
            PassDays(day, day);
        }
        return day - before;
    };

    for (const int order : {BuildDepot, BuildFort}) army.SetSpecOrder(order, true);
    const int built = GetDaysUntilDone(army, BuildDepot) + StrucDefs.GetSpecOpStruc(BuildDepot)->Cost.Days;
    EXPECT_EQ(passDaysUntil([&] { return home.FindDepot() && home.FindDepot()->BuildDaysLeft == 0; }), built);
    passDaysUntil([&] { return home.FindFort()->BuildDaysLeft == 0; });

    army.SetSpecOrder(Entrench, false);
    for (const int order : {DestroyDepot, DestroyFort}) army.SetSpecOrder(order, true);
    const int burnt = GetDaysUntilDone(army, DestroyDepot);
    EXPECT_EQ(burnt, Works::FortDemolitionDays + Works::DepotDemolitionDays);
    EXPECT_EQ(passDaysUntil([&] { return !home.FindDepot(); }), burnt);
}

TEST_F(Campaign, WhoMarchesInStepIsToldHowLongItMayWaitForThoseWhoComeBy) {
    rulOpReserve = 1;
    TGroup& corps = Raise("CDV", Millbend, {"General", "SupplyTrain"});
    TGroup& army = Raise("CDV", Grainheart, {"Marshal", "LineBrigade"});
    const auto foretell = [&] {
        for (TGroup* force : {&corps, &army}) force->CalcPathCosts();
        return GetDaysOnWay(corps, 1) + GetLongestDelay(corps);
    };
    Send(corps, Ferrygate);
    army.Path = {Grainheart, Millbend, Ferrygate};
    army.SetDestination(Ferrygate);
    corps.SetSpecOrder(SpecialOrder::SynchMove, true);
    const int alone = foretell();
    EXPECT_EQ(alone, corps.GetPathCost()) << "who comes by has no such order";
    army.SetSpecOrder(SpecialOrder::SynchMove, true);
    const int latest = foretell();
    ASSERT_GT(latest, alone);

    int day = 0;
    while (corps.StartSubSpace != Ferrygate && day < DaysPerTurn) {
        ++day;
        PassDays(day, day);
    }
    EXPECT_EQ(day, latest);
    EXPECT_EQ(army.StartSubSpace, Ferrygate);
}

TEST_F(Campaign, WhoJoinsAMarchMeetsItWhereItWasToldTo) {
    const struct {
        int From, Meeting;
    } cases[] = {{Ferrygate, Millbend}, {Millbend, Millbend}, {Rgn("Lockspan"), Millbend}};
    for (const auto& c : cases) {
        SCOPED_TRACE(RegionDefs.Get(c.From)->Name);
        TGroup& army = Raise("CDV", Grainheart, {"LineBrigade"});
        army.Path = {Grainheart, Millbend, Ferrygate};
        army.SetDestination(Ferrygate);
        TGroup& late = Raise("CDV", c.From, {"LineBrigade"});
        ASSERT_EQ(FindMeetingPlace(late, army), c.Meeting);
        if (c.From != c.Meeting) Send(late, c.Meeting);
        late.InterceptFactionUID = army.FactionUID;
        late.InterceptUnitUID = army.GetUnit(0)->UID;
        const int arrival = std::max(late.GetPathCost(), army.GetPathCost(1));

        int day = 0;
        while (army.Count() == 1 && day < DaysPerTurn) {
            ++day;
            PassDays(day, day);
        }
        EXPECT_EQ(army.StartSubSpace, c.Meeting);
        EXPECT_THAT(day, testing::AllOf(testing::Ge(arrival), testing::Le(arrival + 1)));
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
}

TEST_F(Campaign, WhoWaitsForAFleetThatGoesElsewhereIsToldSo) {
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"BattleSquadron"});
    TGroup &troops = Raise("CDV", Millbend, {"LineBrigade"}), &late = Raise("CDV", Grainheart, {"LineBrigade"});
    TGroup &carrier = Raise("CDV", Rgn("UpperGulf"), {"Transports", "Transports"}),
           &landing = Raise("CDV", Rgn("UpperGulf"), {"LineBrigade"});
    landing.MakeLinking(carrier);
    Send(fleet, Rgn("TheNarrows"));
    Send(late, Millbend);
    Send(landing, Rgn("Lockspan"));
    for (TGroup* waiting : {&troops, &late, &landing}) {
        waiting->InterceptFactionUID = fleet.FactionUID;
        waiting->InterceptUnitUID = fleet.GetUnit(0)->UID;
    }
    PassDays(1, 2);
    for (const TGroup* waiting : {&troops, &late}) EXPECT_FALSE(waiting->HasInterceptTarget());
    EXPECT_EQ(CountMessages("CDV", "strCannotFollow"), 2);
    EXPECT_EQ(CountMessages("CDV", "strGoesOnAlone"), 1);
    EXPECT_EQ(late.EndSubSpace, Millbend) << "where it was told to go";
    EXPECT_EQ(carrier.Count(), 3) << "nobody lands alone";
}

/// During a turn each unit remembers what a step costs it.
TEST_F(Campaign, TheWayIsReckonedByHowTheArmyTravelsNow) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    const auto days = [&] { return army.GetMoveCost(Millbend, Ferrygate, WithCrossing::Yes); };
    const int onFoot = days();
    army.SetSpecOrder(SpecialOrder::ForcedMarch, true);
    EXPECT_LT(days(), onFoot);
    army.SetSpecOrder(SpecialOrder::ForcedMarch, false);
    EXPECT_EQ(days(), onFoot);

    rulTraffic = 10;
    for (int day = 0; day < 10; ++day) army.ApplyTrafficPenalty(1000);
    EXPECT_GT(days(), onFoot);
}

TEST_F(Campaign, WhoIsNotCalledToABattleNextDoorGetsNoTrainForIt) {
    rulOpReserve = 3;
    resBaseChanceDef = 1;
    TGroup& army = Raise("CDV", Millbend, {"LineRegiment"});
    Raise("CDV", Ferrygate, {"LineBrigade"});
    for (int region : {Millbend, Ferrygate}) Record(region).TransportLvl = Transport::Rail;
    Nation("CDV").BuildRailMap();
    Nation("CDV").RebuildPathfinderLinks();
    ASSERT_TRUE(army.CanUseSpecOrder(SpecialOrder::RailMove));
    const auto days = [&] { return army.GetMoveCost(Millbend, Ferrygate, WithCrossing::Yes); };
    const int onFoot = days();
    ASSERT_GT(onFoot, 1);
    army.GetUnit(0)->ClearMoveCostCache();

    Roll({100});
    GameSim->Regions->CheckOperationnalReserve(1, 0, Ferrygate);
    ASSERT_EQ(army.StartSubSpace, Millbend);
    EXPECT_EQ(days(), onFoot);
}

TEST_F(Campaign, WhoLosesItsTrainsOnTheWayReadsItsNewDays) {
    rulEconomyMode = RuleMode::Simple;
    TFaction& nation = Nation("CDV");
    nation.SetRail(100);
    for (const int region : {Grainheart, Millbend, Ferrygate}) {
        Own("CDV", region);
        Record(region).TransportLvl = Transport::Rail;
    }
    nation.BuildRailMap();
    nation.RebuildPathfinderLinks();
    TGroup& army = Raise("CDV", Grainheart, {"LineBrigade"});
    army.SetSpecOrder(SpecialOrder::RailMove, true);
    Send(army, Ferrygate);
    PassDays(1, 1);
    ASSERT_EQ(army.StartSubSpace, Millbend);

    nation.SetRail(0);
    int day = 1;
    while (army.IsMoving() && day < DaysPerTurn) {
        ++day;
        PassDays(day, day);
    }
    ASSERT_EQ(army.StartSubSpace, Ferrygate);
    EXPECT_GT(day, 2);
    const TGameEvent& news = Need(
        FirstWhere(*nation.Events, [](const TGameEvent* item) { return item->Title == "strNoMoreTrains"; }), "news");
    EXPECT_EQ(news.Arg2, "2");
    EXPECT_EQ(news.Arg4, Concat(day - 1));
}

TEST_F(Campaign, TroopsAtRestDigIn) {
    Nation("CDV").Military.MaxEntrenchBase = 2;
    TGroup& army = Raise("CDV", Grainheart, {"LineBrigade"});
    const int days = army.GetEntrenchTime();
    Repeat(&THost::CheckTimeUsingSpecOrders, 1, days - 1);
    EXPECT_EQ(army.Entrenchment, 0);
    Repeat(&THost::CheckTimeUsingSpecOrders, days, days);
    EXPECT_EQ(army.Entrenchment, 1);
    Repeat(&THost::CheckTimeUsingSpecOrders, 1, 500);
    EXPECT_EQ(army.Entrenchment, army.GetMaxEntrenchment());
}

TEST_F(Campaign, WhoMarchesOffLeavesHisTrenchesBeforeHisOtherWork) {
    Nation("CDV").Military.MaxEntrenchBase = 2;
    TGroup& army = Raise("CDV", Grainheart, {"LineBrigade"});
    Repeat(&THost::CheckTimeUsingSpecOrders, 1, 1);
    ASSERT_TRUE(army.HasSpecOrder(SpecialOrder::Entrench));
    army.SpecOrderDays = 21;
    Build("CDV", Grainheart, "Depot");
    army.ClearSpecOrderCache();
    army.SetSpecOrder(SpecialOrder::DestroyDepot, true);
    army.SetDestination(Millbend);
    army.Path = {Grainheart, Millbend};
    const int days = GetDaysOfWorks(army);
    ASSERT_GT(days, 0);
    Repeat(&THost::CheckTimeUsingSpecOrders, 1, days);
    EXPECT_FALSE(Record(Grainheart).Structures.FindDepot());
}

TEST_F(Campaign, OnlyASmallFortIsDemolished) {
    for (const auto& [region, level] : {std::pair{Grainheart, 1}, {Rgn("Mistmoor"), 2}}) {
        Build("CDV", region, "Fort", level);
        TGroup& sappers = Raise("CDV", region, {"LineBrigade"});
        sappers.SetInStructure(true);
        sappers.SetSpecOrder(SpecialOrder::DestroyFort, true);
        Repeat(&THost::CheckTimeUsingSpecOrders, 1, 14);
        EXPECT_TRUE(Record(region).Structures.FindFort());
        Repeat(&THost::CheckTimeUsingSpecOrders, 15, 15);
        EXPECT_EQ(Record(region).Structures.FindFort() != nullptr, level == 2);
        EXPECT_EQ(sappers.InStructure, level == 2);
        EXPECT_FALSE(sappers.HasSpecOrder(SpecialOrder::DestroyFort));
    }
    EXPECT_EQ(Nation("CDV").GetVP(), 97);
}

TEST_F(Campaign, FinishedWorksChangeTheRegionAndVanishOnce) {
    rulEconomyMode = RuleMode::Simple;
    const int port = Rgn("Sandstep");
    TStructure &works = Build("CDV", port, "HarborWorks"), &railway = Build("CDV", port, "Railway");
    works.BuildDaysLeft = railway.BuildDaysLeft = 2;
    Build("CDV", Grainheart, "Fort").BuildDaysLeft = 2;

    Repeat(&THost::BuildStructures, 1, 1);
    EXPECT_EQ(Record(port).Structures.Count(), 3);
    railway.SetToBeRazed(true); // finished and razed on the same day
    Repeat(&THost::BuildStructures, 2, 3);
    EXPECT_EQ(Record(port).Structures.Count(), 1);
    EXPECT_EQ(GameSim->Regions->GetHarborLevel(port), 4);
    EXPECT_EQ(Record(port).TransportLvl, Transport::Rail);
    EXPECT_EQ(CountMessages("CDV", MessageType::StrucFinished), 3);
    EXPECT_EQ(Nation("CDV").GetVP(), 102) << "a new fort is worth 2, once";
}

TEST_F(Campaign, RebuildingCostsWhatWasAnnouncedWhicheverWayItGoes) {
    TFaction& owner = Nation("CDV");
    TStructure& depot = Build("CDV", Grainheart, "Depot");
    TStrucDef& def = StrucDefs.Edit(depot.DefUID);
    def.UpgradeTo1 = Id("stcFort");
    def.UpgradeTo2 = Id("stcFactory");
    def.Generation = "Old";
    owner.AddObsoleteStrucGen("Old");
    for (const auto& [path, target] :
         {std::pair{UpgradePath::First, def.UpgradeTo1}, {UpgradePath::Second, def.UpgradeTo2}}) {
        depot.DefUID = def.UID;
        depot.UpgradeOrder = path;
        const int money = owner.GetMoney(), price = owner.GetPriceOfUpgrades().GetValue(AssetMerchandise[Asset::Money]);
        EXPECT_NE(price, 0);
        Repeat(&THost::BuildStructures, 2, 2);
        EXPECT_EQ(depot.DefUID, target);
        EXPECT_EQ(owner.GetMoney(), money - price);
    }
}

TEST_F(Campaign, ADisbandedGroupIsGoneByTheLastDayAndRefundedAtHome) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    army.SetInStructure(true);
    army.SetSpecOrder(SpecialOrder::Destruct, true);
    Roll({DaysPerTurn});
    Repeat(&THost::CheckSpecOrdersByStep, 1, DaysPerTurn - 1);
    ASSERT_FALSE(army.Killed);
    Repeat(&THost::CheckSpecOrdersByStep, DaysPerTurn, DaysPerTurn);
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
    EXPECT_EQ(Nation("CDV").GetMoney(), 1000 + 10);
    EXPECT_EQ(Nation("CDV").GetConscripts(), 1000 + 15);
    EXPECT_EQ(Nation("CDV").GetVP(), 100);
}

TEST_F(Campaign, WhoIsHeldInPlaceBeforeHeIsDisbandedIsToldOnceThatHeStays) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    army.SetSpecOrder(SpecialOrder::Destruct, true);
    army.SetUnitsFixed(2);
    Repeat(&THost::CheckSpecOrdersByStep, 1, DaysPerTurn);
    EXPECT_FALSE(army.Killed);
    EXPECT_EQ(CountMessages("CDV", "strNotDisbanded"), 1);
}

TEST_F(Campaign, AGarrisonWhoseBesiegersHaveLeftIsToldOnceThatItCannotSurrender) {
    TGroup& garrison = Raise("CDV", Millbend, {"LineBrigade"});
    garrison.SetInStructure(true);
    garrison.SetSpecOrder(SpecialOrder::Surrender, true);
    Repeat(&THost::CheckSpecOrdersByStep, 1, DaysPerTurn);
    EXPECT_FALSE(garrison.Killed);
    EXPECT_EQ(CountMessages("CDV", "strNotSurrendered"), 1);
}

TEST_F(Campaign, AnInvaderFightsAndTakesTheTown) {
    Own("MRV", Ferrygate);
    GameSim->Regions->TransfertStruc(Nation("MRV"), Ferrygate, {});
    RetreatRule = false;
    Raise("CDV", Millbend, {"Militia"});
    TGroup& invader = Raise("MRV", Ferrygate, {"Dravosh", "MrvGuardBrigade", "MrvLineBrigade", "MrvFieldBattery"});
    invader.SetPosture(Posture::Offensive);
    invader.CheckActivation(SkipRolls::Yes);
    Send(invader, Millbend);

    PassDays(1, DaysPerTurn);
    EXPECT_EQ(invader.StartSubSpace, Millbend);
    EXPECT_GE(CountMessages("MRV", MessageType::BattleWon), 1);
    EXPECT_GE(CountMessages("CDV", MessageType::BattleLost), 1);
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Millbend), &Nation("MRV"));
    EXPECT_EQ(CountMessages("CDV", MessageType::StrucLost), 1);
    EXPECT_GT(View("MRV", Millbend).Control, 25);
}

TEST_F(Campaign, WhoTakesATown) {
    const struct {
        const char* Case;
        const char *Attacker, *Unit;
        int Posture;
        bool Garrison, Falls;
    } cases[] = {
        {"a neutral", "ORM", "OrmLineBrigade", Posture::Offensive, false, false},
        {"a passive enemy", "MRV", "MrvLineBrigade", Posture::Passive, false, false},
        {"wagons", "MRV", "MrvSupplyTrain", Posture::Offensive, false, false},
        {"against a garrison", "MRV", "MrvLineBrigade", Posture::Offensive, true, false},
        {"an open town", "MRV", "MrvLineBrigade", Posture::Defensive, false, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Raise(c.Attacker, Millbend, {c.Unit}).SetPosture(c.Posture);
        if (c.Garrison) Raise("CDV", Millbend, {"Militia"}).SetInStructure(true);
        ASSERT_TRUE(Host().ChangeStrucOwner());
        EXPECT_EQ(GameSim->Regions->GetCityOwner(Millbend), &Nation(c.Falls ? "MRV" : "CDV"));
        ForEachGroup([](TGroup& group) { FactionOf(group).KillGroup(group, KillWhen::Always); });
    }
}

TEST_F(Campaign, APassiveGarrisonCanBeStormed) {
    rulUseBattlePlanner = false;
    RetreatRule = false;
    TGroup& garrison = Raise("CDV", Millbend, {"Militia"});
    garrison.SetInStructure(true);
    garrison.SetPosture(Posture::Passive);
    TGroup& attacker = Raise("MRV", Millbend, {"MrvGuardBrigade", "MrvLineBrigade", "MrvLineBrigade"});
    attacker.SetPosture(Posture::Offensive);
    attacker.SetSpecOrder(SpecialOrder::Assault, true);
    PassDays(1, 1);
    EXPECT_GE(CountMessages("MRV", MessageType::BattleWon), 1);
}

TEST_F(Campaign, CavalryIsToldThatItCannotStormATown) {
    Raise("CDV", Millbend, {"Militia"}).SetInStructure(true);
    Build("CDV", Millbend, "Fort").Breaches = 1;
    TGroup& riders = Raise("MRV", Millbend, {"CavalryBrigade"});
    riders.SetPosture(Posture::Offensive);
    riders.SetSpecOrder(SpecialOrder::Assault, true);
    PassDays(1, 1);
    EXPECT_EQ(CountMessages("MRV", "strCallOffAssaultLackInfantry"), 1);
}

TEST_F(Campaign, AnArmyWithTheStaffStormsATownThoughOthersStandBy) {
    RetreatRule = false;
    Raise("CDV", Millbend, {"Militia"}).SetInStructure(true);
    TGroup& army = Raise("MRV", Millbend, {"Dravosh", "MrvArmyStaff", "MrvGuardBrigade", "MrvLineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    army.SetPosture(Posture::Offensive);
    army.CheckActivation(SkipRolls::Yes);
    army.SetSpecOrder(SpecialOrder::Assault, true);
    Raise("MRV", Millbend, {"MrvLineBrigade"}).SetPosture(Posture::Defensive);
    PassDays(1, 1);
    EXPECT_GE(CountMessages("MRV", MessageType::BattleWon), 1);
}

TEST_F(Campaign, ATownFallsToTheStrongestNationBeforeItAndTheOthersAreTold) {
    DeclareWar("ORM", "CDV");
    TGroup& stormer = Raise("MRV", Millbend, {"MrvLineBrigade"});
    TGroup& stronger = Raise("ORM", Millbend, {"OrmLineBrigade", "OrmLineBrigade", "OrmLineBrigade"});
    for (TGroup* group : {&stormer, &stronger}) group->SetPosture(Posture::Offensive);
    stormer.SetSpecOrder(SpecialOrder::Assault, true);
    ASSERT_TRUE(Host().ChangeStrucOwner());
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Millbend), &Nation("ORM"));
    EXPECT_EQ(CountMessages("MRV", "strBesiegedForAlly"), 1);
    EXPECT_EQ(CountMessages("ORM", "strBesiegedForAlly"), 0);
}

TEST_F(Campaign, AnEnemyWhoFindsNobodyToFightIsToldOnceARegion) {
    for (int column = 0; column < 2; ++column) Send(Raise("MRV", Rgn("Redferry"), {"MrvLineBrigade"}), Rgn("Lockspan"));
    PassDays(1, DaysPerTurn);
    EXPECT_EQ(CountMessages("CDV", "strEnemyEnters"), 1);
    EXPECT_EQ(CountMessages("MRV", "strEnemyEnters"), 0);
}

TEST_F(Campaign, WorksOfAnotherNationOpenNoGates) {
    const int riverseat = Rgn("Riverseat");
    DeclareWar("MRV", "ORM");
    Build("CDV", riverseat, "Factory");
    Raise("MRV", riverseat, {"MrvLineBrigade"}).SetPosture(Posture::Offensive);
    Raise("ORM", riverseat, {"OrmLineBrigade"}).SetInStructure(true);
    ASSERT_TRUE(Host().ChangeStrucOwner());
    EXPECT_EQ(GameSim->Regions->GetCityOwner(riverseat), &Nation("ORM"));
}

TEST_F(Campaign, PatrolsMoveControlEveryThirdDay) {
    Raise("MRV", Grainheart, {"MrvLineBrigade"});
    Roll({3});
    Repeat(&THost::ChangeControl, 1, 2);
    EXPECT_EQ(View("CDV", Grainheart).Control, 100);
    // Four elements of patrol 4, times 10: two rolls.
    Repeat(&THost::ChangeControl, 3, 3);
    EXPECT_EQ(View("CDV", Grainheart).Control, 94);
    EXPECT_EQ(View("MRV", Grainheart).Control, 6);
    EXPECT_EQ(GameSim->Regions->GetMilitaryControl(Grainheart, Nation("MRV")), 6);
}

TEST_F(Campaign, LandThatIsWonSlowlyIsToldOnce) {
    TRegion& land = View("CDV", Grainheart);
    land.ControlGained = 0; // it was ours before the game began
    Raise("CDV", Grainheart, {"LineBrigade"});
    GameSim->CurrentTurn = GameSim->StartTurn + 1;
    const std::tuple<std::vector<int>, int, const char*> cases[] = {
        {{60, 88, 92, 96, 99}, 1, "won back in small steps"},
        {{97, 99}, 1, "the last points of a siege are no news"},
    };
    for (const auto& [months, told, which] : cases) {
        for (const int control : months) {
            land.SetControl(control);
            ASSERT_TRUE(Host().CheckRegions());
        }
        GameSim->Regions->Update(Grainheart);
        Repeat(&THost::ChangeControl, 3, 3);
        EXPECT_EQ(land.Control, 100);
        EXPECT_EQ(CountMessages("CDV", MessageType::ContIncreased), told) << which;
    }
    const TGameEvent* news = FirstWhere(
        *Nation("CDV").Events, [](const TGameEvent& message) { return message.SubType == MessageType::ContIncreased; });
    EXPECT_THAT(Need(news, "news").GetDisplayText(), testing::HasSubstr("rose from 99% to 100%"))
        << "as it stood the month before";
}

TEST_F(Campaign, LandIsOnlyToldAsWonWholeWhereNobodyElseHasAnyOfIt) {
    TRegion &land = View("CDV", Grainheart), &guests = View("ORM", Grainheart);
    land.SetControl(0);
    land.SetControl(55);
    guests.SetControl(45);
    GameSim->Regions->Update(Grainheart);
    Raise("CDV", Grainheart, {"LineBrigade", "LineBrigade"});
    while (land.Control < 100) Repeat(&THost::ChangeControl, 3, 3);
    EXPECT_EQ(CountMessages("CDV", MessageType::ContIncreased), 0) << "the month's end gives it back to them";
    guests.SetControl(0);
    GameSim->Regions->Update(Grainheart);
    Repeat(&THost::ChangeControl, 6, 6);
    EXPECT_EQ(CountMessages("CDV", MessageType::ContIncreased), 1);
}

TEST_F(Campaign, LandThatTroopsTakeOverInPeaceIsTold) {
    const int redclay = Rgn("Redclay");
    View("IXR", redclay).SetControl(55);
    View("STU", redclay).SetControl(45);
    GameSim->Regions->Update(redclay);
    ASSERT_EQ(GameSim->Regions->GetOwner(redclay), &Nation("IXR"));
    Nation("IXR").AlterRelationship(Nation("STU"), 10, RelationChange::Set);
    Nation("STU").AlterRelationship(Nation("IXR"), 10, RelationChange::Set);
    Raise("STU", redclay, {"LineBrigade", "LineBrigade"});
    for (int month = 0; month < 100 && View("STU", redclay).Control < 90; ++month) Repeat(&THost::ChangeControl, 3, 3);
    EXPECT_EQ(CountMessages("STU", "strRegionPassedToUs"), 1);
    EXPECT_EQ(CountMessages("IXR", "strRegionPassedFromUs"), 1);
}

TEST_F(Campaign, WhatIsWonInTheMonthAndLostAgainAtItsEndIsToldAsLost) {
    TRegion& guests = View("ORM", Grainheart);
    Raise("CDV", Grainheart, {"LineBrigade"});
    ASSERT_TRUE(Host().CheckRegions());
    Repeat(&THost::ChangeControl, 3, 3);
    guests.SetControl(5);
    Repeat(&THost::ChangeControl, DaysPerTurn, DaysPerTurn);
    ASSERT_EQ(guests.Control, 5);
    guests.SetControl(0); // as when the shares are scaled
    ASSERT_TRUE(Host().NormalizeRegionalData());
    EXPECT_EQ(CountMessages("ORM", MessageType::ContReduced), 1);
}

TEST_F(Campaign, TroopsThatCountAsSupplyStillGainTheControlThatTheirPatrolsTake) {
    rulHQActAsSupply = true;
    Raise("MRV", Grainheart, {"MrvLineBrigade"}).Units[0]->HQLink = "Imperial Host";
    Roll({3});
    Repeat(&THost::ChangeControl, 3, 3);
    EXPECT_EQ(View("CDV", Grainheart).Control, 94);
    EXPECT_EQ(View("MRV", Grainheart).Control, 6);
}

TEST_F(Campaign, ARegionThatNobodyControlsGoesToWhoeverIsThere) {
    View("CDV", Grainheart).SetControl(0);
    Raise("ORM", Grainheart, {"OrmLineBrigade"});
    Repeat(&THost::ChangeControl, 3, 3);
    EXPECT_EQ(View("ORM", Grainheart).Control, 100);
}

TEST_F(Campaign, RaidersBurnAnUnguardedFortAndItsStocks) {
    rulSupply = 2;
    Build("CDV", Grainheart, "Fort");
    Record(Grainheart).SupplyStock = 200;
    Raise("MRV", Grainheart, {"MrvLineBrigade"});
    ASSERT_TRUE(Host().CheckPillagers());
    ASSERT_EQ(Record(Grainheart).Structures.Count(), 1) << "regulars do not pillage";

    Raise("MRV", Grainheart, {"MrvRaiders", "General"});
    ASSERT_TRUE(Host().CheckPillagers());
    ASSERT_EQ(Record(Grainheart).Structures.Count(), 1) << "a general of the line keeps them from it";

    Models.Edit(Id("mdlGeneral")).AIRole_Raider = 1;
    Nation("ORM").AlterRelationship(Nation("CDV"), Relationship::Allied, RelationChange::Set);
    TGroup& allies = Raise("ORM", Grainheart, {"OrmLineBrigade"});
    ASSERT_TRUE(Host().CheckPillagers());
    ASSERT_EQ(Record(Grainheart).Structures.Count(), 1) << "an ally guards it";

    allies.SetPosture(Posture::Passive);
    ASSERT_TRUE(Host().CheckPillagers());
    EXPECT_TRUE(Record(Grainheart).Structures.IsEmpty());
    EXPECT_EQ(Record(Grainheart).SupplyStock, 20);
    EXPECT_EQ(CountMessages("CDV", MessageType::StructureOrder), 1);
}

TEST_F(Campaign, AForceTellsWhenItLacksTheMeansForItsWorks) {
    TFaction& nation = Nation("CDV");
    TGroup& army = Raise("CDV", Grainheart, {"LineBrigade", "SupplyTrain"});
    nation.ChangeStructurePool(Id("stcDepot"), 5);
    const auto leftInTheBalance = [&] {
        nation.UpdateBalance();
        return nation.GetBalanceValue(AssetMerchandise[Asset::Money]);
    };
    const int before = leftInTheBalance();
    army.SetSpecOrder(SpecialOrder::BuildDepot, true);
    EXPECT_EQ(leftInTheBalance(), before - 10);

    nation.SetMoney(9);
    ASSERT_TRUE(Host().CheckTimeUsingSpecOrders());
    EXPECT_FALSE(army.HasSpecOrder(SpecialOrder::BuildDepot));
    EXPECT_EQ(CountMessages("CDV", "strWorkGivenUp"), 1);

    nation.SetMoney(100);
    const auto giveUp = [&] {
        army.SetSpecOrder(SpecialOrder::BuildDepot, true);
        EXPECT_TRUE(Host().CheckTimeUsingSpecOrders());
        return (*nation.Events)[nation.Events->Count() - 1]->GetDisplayText();
    };
    army.SetUnitsFixed(2);
    EXPECT_THAT(giveUp(), testing::EndsWith("and gave them up."));
    army.SetUnitsFixed(0);
    Raise("MRV", Grainheart, {"MrvRaiders"});
    EXPECT_THAT(giveUp(), testing::HasSubstr("where hostile troops stand"));
}

TEST_F(Campaign, AForceInQuarantineTellsWhichOrdersItDrops) {
    Build("CDV", Millbend, "Depot");
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &fleet = Raise("CDV", Rgn("LowerGulf"), {"BattleSquadron"});
    army.SetSpecOrder(SpecialOrder::DestroyDepot, true);
    fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
    for (TGroup* group : {&army, &fleet}) group->SetUnitsFixed(1);
    PassDays(1, 2);
    EXPECT_FALSE(army.HasAnySpecOrder() || fleet.HasAnySpecOrder());
    EXPECT_EQ(CountMessages("CDV", "strWorkNotPossible"), 1);
    EXPECT_EQ(CountMessages("CDV", "strLandingStopped"), 1);
}

TEST_F(Campaign, WhoGivesUpHisWorksInABattleSaysSoWhenTheMonthIsOver) {
    TGroup &works = Raise("CDV", Millbend, {"LineBrigade"}), &digs = Raise("CDV", Millbend, {"LineBrigade"}),
           &hasLeftItsTrain = Raise("CDV", Millbend, {"LineBrigade"});
    works.SpecOrders = {SpecialOrder::DestroyDepot};
    digs.SpecOrders = {SpecialOrder::Entrench};
    hasLeftItsTrain.SpecOrders = {SpecialOrder::RailMove};
    for (TGroup* group : {&works, &digs, &hasLeftItsTrain}) {
        group->CheckRetreat(0, 1, 0, WeatherKind::Fair);
        EXPECT_FALSE(group->HasAnySpecOrder());
    }
    for (int turn = 0; turn < 2; ++turn) ASSERT_TRUE(Host().CalcGroupsActivations());
    EXPECT_EQ(CountMessages("CDV", "strOrdersLostInBattle"), 1);
}

TEST_F(Campaign, MarchingInStepEndsWithTheArmyOrWhenItsHeadquartersJoinsOthersAndThatIsTold) {
    TGroup &army = Raise("CDV", Millbend, {"Marshal", "LineBrigade"}), &corps = Raise("CDV", Millbend, {"General"}),
           &others = Raise("CDV", Millbend, {"LineBrigade", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    ASSERT_EQ(corps.CreateHQStack(&army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
    for (TGroup* group : {&army, &corps}) group->SetSpecOrder(SpecialOrder::SynchMove, true);
    const auto tell = [&] { ASSERT_TRUE(Host().CalcGroupsActivations()); };
    tell();
    EXPECT_TRUE(corps.HasSpecOrder(SpecialOrder::SynchMove));
    EXPECT_EQ(CountMessages("CDV", "strStepEndsWithoutArmy"), 0);
    corps.DetachFromGHQ();
    tell();
    tell();
    EXPECT_FALSE(corps.HasSpecOrder(SpecialOrder::SynchMove));
    EXPECT_EQ(CountMessages("CDV", "strStepEndsWithoutArmy"), 1);

    for (const bool hasRoom : {false, true}) {
        others.MaxUnits = hasRoom ? -1 : others.Count();
        army.InterceptFactionUID = others.FactionUID;
        army.InterceptUnitUID = others.GetUnit(0)->UID;
        PassDays(1, 1);
        EXPECT_EQ(CountMessages("CDV", "strStepEndsByJoining"), hasRoom);
    }
}

TEST_F(Campaign, WhenAnArmyLosesItsHeadquartersItsForcesReadSoOnce) {
    TGroup &army = Raise("CDV", Millbend, {"Marshal", "LineBrigade"}), &corps = Raise("CDV", Millbend, {"General"});
    ASSERT_TRUE(army.CreateGHQStack());
    ASSERT_EQ(corps.CreateHQStack(&army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
    ASSERT_TRUE(Host().CheckActivation() && Host().CalcGroupsActivations());
    EXPECT_EQ(CountMessages("CDV", "strNeedsArmy"), 0);
    DismissUnit(*army.GetGHQUnit());
    ASSERT_TRUE(Host().CalcGroupsActivations());
    EXPECT_EQ(CountMessages("CDV", "strNeedsArmy"), 2);
    ASSERT_TRUE(Host().CheckActivation() && Host().CalcGroupsActivations());
    EXPECT_EQ(CountMessages("CDV", "strNeedsArmy"), 2) << "it is news only once";
}

TEST_F(Campaign, AFleetThatHasLandedAnArmyIsNotSaidToHaveLostIt) {
    TGroup &fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports", "Transports"}),
           &army = Raise("CDV", Rgn("Crownharbour"), {"Marshal", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    fleet.AddGroup(army, FreeEmpty::Yes);
    ASSERT_TRUE(Host().CheckActivation());
    ASSERT_TRUE(fleet.SplitLandFromNav());
    ASSERT_TRUE(Host().CalcGroupsActivations());
    EXPECT_EQ(CountMessages("CDV", "strNeedsArmy"), 0);
}

TEST_F(Campaign, TheNewsTellOfTroopsWhoseFleetStayedInItsHarbour) {
    const int harbour = Rgn("Crownharbour");
    TGroup &fleet = Raise("CDV", harbour, {"Transports", "Transports"}), &army = Raise("CDV", harbour, {"LineBrigade"});
    for (const int told : {0, 1, 1}) {
        ASSERT_TRUE(Host().UpdateVariousGameObjects());
        EXPECT_EQ(CountMessages("CDV", "strAshoreAgain"), told);
        if (told == 0) fleet.AddGroup(army, FreeEmpty::Yes);
    }
}

TEST_F(Campaign, AFleetShellsTheShoreOnceATurn) {
    bmbAllowFreeFireAnyCoastal = true;
    FoWActivated = false;
    TGroup& target = Raise("MRV", Rgn("Cutwater"), {"MrvLineBrigade"});
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"BattleSquadron", "BattleSquadron"});
    fleet.SetSpecOrder(SpecialOrder::Bombard, true);
    Repeat(&THost::CheckBombardment, 1, 3);
    EXPECT_LT(target.GetTotalHits(), 80);
    EXPECT_EQ(CountMessages("CDV", MessageType::Bombarding), 1);
    EXPECT_EQ(CountMessages("MRV", MessageType::Bombarded), 1);
    EXPECT_EQ(Nation("MRV").Losses.Cause, LossCause::NotRecorded);
}

TEST_F(Campaign, AnInterceptorSalliesAndComesBack) {
    FoWActivated = false;
    const int station = Rgn("LowerGulf"), narrows = Rgn("TheNarrows");
    TGroup& fleet = Raise("CDV", station, {"Frigates"});
    fleet.SetPosture(Posture::Offensive);
    fleet.SetSpecOrder(SpecialOrder::NavalIntercept, true);
    Raise("MRV", narrows, {"MrvTransports"});
    Roll({1});

    Host().CheckAutoIntercept();
    EXPECT_EQ(fleet.StartSubSpace, narrows);
    EXPECT_EQ(Nation("CDV").Events->Count(), 1) << "nobody else tells where it has fought";
    fleet.Battle.RetreatChecked = true; // it has got away from a fight there
    fleet.Disengage = Nation("MRV").Groups[0]->UID;
    GameSim->Regions->ReturnOperationnalReserves(narrows);
    EXPECT_EQ(fleet.StartSubSpace, narrows) << "armies go home after each battle, fleets after the last";
    Host().RestoreAutoIntercept();
    EXPECT_EQ(Record(station).Groups, TListGroups{&fleet});
    EXPECT_EQ(Record(narrows).Groups.size(), 1u);
    EXPECT_EQ(fleet.Posture, Posture::Offensive);
    EXPECT_FALSE(fleet.IsMoving());
    EXPECT_FALSE(fleet.HasSpecOrder(SpecialOrder::NavalIntercept));
    EXPECT_EQ(fleet.GetDisengageState(), DisengageState::NotChecked) << "it can be attacked at its station";
    EXPECT_EQ(fleet.Disengage, NoUID);
}

TEST_F(Campaign, AnInterceptorStaysWhileItLandsTroopsAndOutOfSeaBoxes) {
    const int station = Rgn("LowerGulf"), narrows = Rgn("TheNarrows");
    TGroup &fleet = Raise("CDV", station, {"Frigates"}), &troops = Raise("CDV", station, {"MarineBattalion"});
    fleet.SetSpecOrder(SpecialOrder::NavalIntercept, true);
    Raise("MRV", narrows, {"MrvTransports"});
    Roll({1});
    const auto sallies = [&] {
        Host().CheckAutoIntercept();
        return fleet.StartSubSpace == narrows;
    };

    fleet.MakeLinking(troops);
    EXPECT_FALSE(sallies());
    fleet.ClearBothLinking(MergeLinked::No);
    Host().OMBRegions = {narrows};
    EXPECT_FALSE(sallies());
    Host().OMBRegions.clear();
    EXPECT_TRUE(sallies());
}

TEST_F(Campaign, InASeaBoxCommerceIsRaidedInPlaceOfBattles) {
    const int box = Rgn("WesternShore");
    Host().OMBRegions = {box};
    Raise("CDV", box, {"Frigates"}).SetPosture(Posture::Offensive);
    Raise("MRV", box, {"MrvMerchantmen"});
    Repeat(&THost::CheckBattle, 1, 1);
    EXPECT_TRUE(Nation("MRV").Events->IsEmpty());

    Roll({1});
    Repeat(&THost::CheckOMBWarfare, 1, 2);
    EXPECT_EQ(CountMessages("MRV", MessageType::SeaExchange), 0);
    Repeat(&THost::CheckOMBWarfare, 3, 3);
    EXPECT_GE(CountMessages("MRV", MessageType::SeaExchange), 1);
}

TEST_F(Campaign, WhoHasNoEngagementPointsIsNotToldThatHeLosesThem) {
    const int box = Rgn("WesternShore");
    Host().OMBRegions = {box};
    rulEngagementPts = 1;
    eptEngagementPtsOMBW = 500;
    Roll({1});
    for (const int points : {0, 3}) {
        Nation("MRV").SetEP(points);
        Nation("MRV").Events->Clear();
        Nation("CDV").Events->Clear();
        Raise("CDV", box, {"Frigates", "Frigates"});
        for (TSubUnit* ship : Raise("MRV", box, {"MrvMerchantmen"}).Elements()) ship->SetHits(1);
        Repeat(&THost::CheckOMBWarfare, 3, 3);
        EXPECT_GE(CountMessages("CDV", MessageType::EPtsGainCorsairs), 1);
        EXPECT_EQ(CountMessages("MRV", MessageType::EPtsLossCorsairs), points > 0);
    }
}

TEST_F(Campaign, ATakenHarborServesItsTakerAtOnce) {
    const int port = Rgn("Sandstep");
    DeclareWar("MRV", "CDV");
    Raise("MRV", port, {"MrvLineBrigade"});
    ASSERT_TRUE(GameSim->Regions->TransfertStruc(Nation("MRV"), port, {}));
    EXPECT_TRUE(View("MRV", port).HarborOperating);
}

TEST_F(Campaign, ABlockadeClosesAHarbor) {
    const int port = Rgn("Sandstep");
    ASSERT_TRUE(View("CDV", port).HarborOperating);
    Nation("CDV").Trade.BlockadeZones.Add(RegionDefs.GetAdjWaterRegionsList(port).at(0), 1);
    for (int water : RegionDefs.GetAdjWaterRegionsList(port))
        for (int squadron = 0; squadron < 4; ++squadron)
            Raise("MRV", water, {"MrvFrigates", "MrvFrigates", "MrvFrigates"});
    GameSim->CalcRegionCommons();
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    EXPECT_FALSE(View("CDV", port).HarborOperating);
    EXPECT_GT(Nation("CDV").Trade.BlockadePercent, 0);
}

TEST_F(Campaign, OnlyTroopsAtRestRegainCohesion) {
    TGroup &resting = Raise("CDV", Millbend, {"LineRegiment"}), &marching = Raise("CDV", Millbend, {"LineRegiment"});
    Send(marching, Ferrygate);
    for (TGroup* group : {&resting, &marching}) group->GetUnit(0)->SetCohesionAll(10);
    resting.Update(UpdateLevel::Full);
    const int strengthOfTired = resting.GetStrength();
    Repeat(&THost::UpdateDailyCohesion, 1, 300);
    const TSubUnit& rested = *resting.GetUnit(0)->GetSubUnit(0);
    EXPECT_EQ(rested.Cohesion, rested.MaxCohesion());
    EXPECT_EQ(marching.GetUnit(0)->GetSubUnit(0)->Cohesion, 10);
    EXPECT_GT(resting.GetStrength(), strengthOfTired) << "who meets it must not take it for the beaten army it was";
}

TEST_F(Campaign, AUnitRaisedForThePoolDissolvesIntoIt) {
    Raise("CDV", Millbend, {"MixedBrigade"}).GetUnit(0)->SetElementsMarked(true);
    ASSERT_TRUE(Host().UpdateDailyCohesion());
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
    const TModel& infantry = *Models.Get(Id("mdlLineInfantry"));
    EXPECT_EQ(Nation("CDV").GetRemplNumber(infantry.NationTag, infantry.Family, ReplacementList::Current), 3);
}

TEST_F(Campaign, PlanesScoutOnTheirDay) {
    Build("CDV", Millbend, "Airfield");
    Raise("CDV", Millbend, {"ScoutWing"});
    Nation("CDV").Groups[0]->SetInStructure(true);
    for (TSubUnit* plane : Nation("CDV").Groups[0]->Elements()) plane->AirMissions = 2;
    Host().AirReconDay = 4;
    Roll({100});
    Repeat(&THost::CheckAirRecons, 1, 4);
    EXPECT_EQ(CountMessages("CDV", MessageType::GenericCombat), 0) << "there is no enemy to tell of";
    EXPECT_EQ((*Nation("CDV").Groups[0]->Elements().begin())->AirMissions, 1) << "but they have flown";
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    Host().AirReconDay = 5;
    Roll({1});
    Repeat(&THost::CheckAirRecons, 5, 5);
    EXPECT_EQ(CountMessages("CDV", MessageType::GenericCombat), 1);
    EXPECT_EQ((*Nation("CDV").Events)[0]->GetDisplayText(), "Day 5: our planes have scouted Millbend.");
    EXPECT_GE(View("CDV", Millbend).AirRecoMod, 1);
}

TEST_F(World, AHostedTurnCarriesOutAMarchAndLeavesAReplay) {
    SettleNations();
    Raise("CDV", Rgn("Millbend"), {"LineBrigade", "SupplyTrain"});
    AllowLog("is EMPTY!"); // nobody rules these nations
    const std::string turnFile = StartGame();
    inoReplay = true;
    TGroup& army = *Nation("CDV").Groups[0];
    ASSERT_TRUE(army.PathExists(Rgn("Ferrygate")));
    army.SetDestination(Rgn("Ferrygate"));
    const int uid = army.UID;

    ASSERT_TRUE(HostTurn());
    ASSERT_EQ(Nation("CDV").Groups.Count(), 1);
    EXPECT_EQ(Nation("CDV").Groups[0]->StartSubSpace, Rgn("Ferrygate"));
    TReplay replay;
    ASSERT_TRUE(replay.Load(JoinPath(ExtractFileDir(turnFile), "Replay_CDV.rpl")));
    ASSERT_EQ(CountOf(replay.Days), DaysPerTurn);
    EXPECT_EQ(Need(replay.FirstShot.FindGroup(uid), "army").RegionUID, Rgn("Millbend"));
    EXPECT_EQ(Need(replay.Days.back().FindGroup(uid), "army").RegionUID, Rgn("Ferrygate"));
}

TEST_F(Campaign, AFleetLandsItsTroopsWhereTheOrdersSay) {
    TGroup& fleet = Raise("CDV", Rgn("WesternShore"), {"Transports", "MarineBattalion"});
    const int marines = fleet.Units[1]->UID;
    fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
    fleet.StratRedeployTarget = Rgn("Saltspire");
    Host().Hosting = false;
    StartGame();

    ASSERT_TRUE(HostTurn());
    const TGroup& landed = *GameSim->Factions->GetUnitByUID(marines)->GetParentGroup();
    EXPECT_EQ(landed.StartSubSpace, Rgn("Saltspire"));
    EXPECT_EQ((TPoint{landed.StartX, landed.StartY}),
              GameSim->GetCoo(landed.GetFaction(), Rgn("Saltspire"), ForceKind::Land))
        << "where an army stands, and not on the anchor of a harbour";
}
