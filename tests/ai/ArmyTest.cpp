// How the computer opponent arranges its land forces, and how their agendas become orders.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/survey/UAITheaters.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "support/world/World.h"

namespace {

using AI = TAIEngine;

/// Caldrevin, played by the computer, at war with Mervanth. No test may lose or double an element.
class Army : public World {
protected:
    Army() {
        FoWActivated = AIFullLib = aiUsesFronts = false;
        rulCommandChain = CommandChain::ByLeader;
        rulCombi = false;
        SettleNations();
        DeclareWar("CDV", "MRV");
        Us.AILevel = PlayedBy::NormalAI;
        Us.SetMorale(100);
        CreateFolders(AILogsFolder);
    }

    void TearDown() override {
        EXPECT_EQ(Census(), Mustered);
        for (const TGroup* group : Us.Groups) EXPECT_FALSE(group->IsEmpty()) << group->GetName();
    }

    /// The given units, and that many line brigades.
    TGroup& Force(std::string_view region, int brigades, std::initializer_list<std::string_view> units = {}) {
        TGroup& group =
            units.size() > 0 ? Raise("CDV", Rgn(region), units) : Raise("CDV", Rgn(region), {"LineBrigade"});
        for (int count = units.size() == 0; count < brigades; ++count)
            group.AddGroup(Raise("CDV", Rgn(region), {"LineBrigade"}), FreeEmpty::Yes);
        return group;
    }

    /// Ends the set-up.
    void BeginPass() {
        Mustered = Census();
        Engine.Pass = {};
        Us.CalcGuidePowerSums();
        Us.RebuildPathfinderLinks();
        EXPECT_TRUE(Engine.InitAndDumpData(Us));
    }

    /// The same; gives the home theater.
    TArea& Survey() {
        BeginPass();
        return Need(FindAITheaterOfRegion(Us, Rgn("Millbend")), "theater");
    }

    std::vector<int> Census() const {
        std::vector<int> elements;
        for (const TGroup* group : Us.Groups)
            for (const TSubUnit* element : group->Elements()) elements.push_back(element->UID);
        std::sort(elements.begin(), elements.end());
        return elements;
    }

    TRegion& View(std::string_view name) { return Us.Regions->At(Rgn(name)); }
    TGroup& Newest() { return *Us.Groups[Us.Groups.Count() - 1]; }
    static const TAIAgenda* AgendaOf(const TGroup& group, int kind) { return group.GetAgendas().BestOfKind(kind); }
    static int TargetOf(const TGroup& group, int kind) {
        return AgendaOf(group, kind) ? AgendaOf(group, kind)->TargetRegion : NoUID;
    }
    static TAIAgenda& Order(TGroup& group, int kind, std::string_view region, int value = 100) {
        return AI::AddAgenda(group, {.Kind = kind, .Value = value, .Region = Rgn(region)});
    }

    TFaction& Us = Nation("CDV");
    AI& Engine = *GameSim->Host->AIEngine;
    std::vector<int> Mustered;
};

// --- Agendas become orders

TEST_F(Army, OneAgendaIsDrawnAndBecomesAMarch) {
    TGroup& army = Force("Millbend", 3);
    Survey();
    Order(army, Goal::Attack, "Redferry", 100);
    Order(army, Goal::Attack, "Redferry", 200);
    ASSERT_TRUE(Engine.ApplyAgenda(Us));

    EXPECT_EQ(army.GetAgendas().Count(), 1);
    EXPECT_EQ(army.EndSubSpace, Rgn("Redferry"));
    ASSERT_GE(army.Path.Count(), 2);
    EXPECT_EQ(army.Path.front(), Rgn("Millbend"));
    EXPECT_EQ(army.Path.back(), Rgn("Redferry"));
    EXPECT_EQ(army.Posture, Posture::Offensive);
    const auto table = ReadLines(JoinPath(AILogsFolder, Concat("CDV", GameSim->CurrentTurn, "_Agendas.csv")));
    ASSERT_TRUE(table && table->size() == 2);
    EXPECT_TRUE(table->back().ends_with("Redferry;Attack: 10000|20000;")) << table->back();
}

TEST_F(Army, AGroupStaysWhenItsGoalIsWorthlessOrOutOfReach) {
    TGroup &worthless = Force("Millbend", 1), &overseas = Force("Grainheart", 1), &forbidden = Force("Lockspan", 1);
    Survey();
    aiLocalInterestMoveCost = true;
    Us.AI.Guide->SetInterest(Rgn("Redferry"), 1);
    Order(worthless, Goal::Defend, "Grainheart", 0);
    Order(overseas, Goal::Defend, "Greathaven");
    Order(forbidden, Goal::Attack, "Redferry");
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    for (const TGroup* group : {&worthless, &overseas, &forbidden}) {
        EXPECT_FALSE(group->IsMoving()) << group->GetStartRegionName();
        EXPECT_TRUE(group->AI.Handled);
    }
}

TEST_F(Army, ACapitalKeepsAGuardAgainstTheEnemiesAroundIt) {
    TGroup &guard = Force("Crownharbour", 2), &army = Force("Crownharbour", 8);
    const auto march = [&](int enemies) {
        Survey();
        View("Grainheart").AI.AIOppPower = enemies;
        View("Crownharbour").AI.AISelfVal = 1000;
        for (TGroup* group : {&guard, &army}) {
            group->ClearAgendas();
            Order(*group, Goal::Concentrate, "Oakmantle");
        }
        EXPECT_TRUE(Engine.ApplyAgenda(Us));
        int staying = 0;
        for (const TGroup* group : Us.Groups)
            if (group->EndSubSpace == Rgn("Crownharbour")) staying += group->GetStrength();
        return staying;
    };
    EXPECT_EQ(march(0), 0) << "nobody threatens it";
    const int enemies = army.GetStrength() / 2, staying = march(enemies);
    EXPECT_GE(staying, enemies / 2);
    EXPECT_LT(staying, army.GetStrength()) << "the rest is free to go";
}

TEST_F(Army, NobodyMarchesIntoABattleThatIsLost) {
    TGroup &first = Force("Oakmantle", 2), &second = Force("Millbend", 2);
    for (const bool together : {false, true}) {
        Survey();
        for (TGroup* group : {&first, &second}) group->ClearAgendas();
        Order(first, Goal::Defend, "Grainheart");
        if (together) Order(second, Goal::Defend, "Grainheart");
        View("Grainheart").AI.AIOppPower = 5 * first.GetStrength() / 2;
        ASSERT_TRUE(Engine.ApplyAgenda(Us));
        EXPECT_EQ(first.EndSubSpace, Rgn(together ? "Grainheart" : "Oakmantle"));
    }
}

TEST_F(Army, WhoeverHoldsTheEnemyNextDoorIsNotCalledBackToTheCapital) {
    TGroup& army = Force("Grainheart", 2);
    for (const bool isHeld : {true, false}) {
        Survey();
        View("Grainheart").AI.AIOppPower = (isHeld ? 2 : 5) * army.GetStrength() / 2;
        ASSERT_TRUE(Engine.DefendPrizes(Us));
        EXPECT_EQ(TargetOf(army, Goal::Garrison), isHeld ? NoUID : Rgn("Crownharbour"));
    }
}

TEST_F(Army, ACapitalKeepsAGuardWhenThoseLeaveWhoHeldTheEnemyNextDoor) {
    TGroup &army = Force("Crownharbour", 4), &besiegers = Force("Grainheart", 2);
    for (const bool isLeft : {false, true}) {
        Survey();
        View("Grainheart").AI.AIOppPower = besiegers.GetStrength();
        for (TGroup* group : {&army, &besiegers}) group->ClearAgendas();
        Order(army, Goal::Concentrate, "Oakmantle");
        Order(besiegers, Goal::Concentrate, isLeft ? "Millbend" : "Grainheart");
        ASSERT_TRUE(Engine.ApplyAgenda(Us));
        EXPECT_EQ(AnyWhere(Us.Groups, [](const TGroup& group) { return group.EndSubSpace == Rgn("Crownharbour"); }),
                  isLeft);
    }
}

TEST_F(Army, GuardsAwaitAFarStrongerNeighbourWithinTheirWalls) {
    TGroup &guard = Force("Crownharbour", 2), &raiders = Force("Crownharbour", 4);
    for (const bool isStronger : {false, true}) {
        Survey();
        Order(raiders, Goal::ReconRaid, "Oakmantle");
        ASSERT_TRUE(SendTo(raiders, Rgn("Oakmantle")));
        View("Grainheart").AI.AIOppPower = (isStronger ? 3 : 1) * guard.GetStrength();
        ASSERT_TRUE(Engine.ReviewMarches(Us));
        EXPECT_EQ(guard.IsSheltered(), isStronger);
    }
}

TEST_F(Army, WhoeverIsClearlyStrongerDrivesIntrudersOut) {
    TGroup& army = Force("Grainheart", 4);
    for (const bool weak : {false, true}) {
        Survey();
        army.ClearAgendas();
        army.SetPosture(Posture::Defensive);
        View("Grainheart").AI.AIOppPower = army.GetStrength() / (weak ? 2 : 1);
        ASSERT_TRUE(Engine.ReviewMarches(Us));
        EXPECT_EQ(army.Posture, weak ? Posture::Offensive : Posture::Defensive);
    }
}

TEST_F(Army, WhoeverKnowsNoWayStaysWhereHeIs) {
    TGroup& army = Force("Grainheart", 1);
    for (const auto& [goal, isReached] :
         {std::pair{"Greathaven", false}, {"Millbend", true}}) { // the first is an island
        Survey();
        army.Path.clear();
        army.SetDestination(Rgn(goal));
        ASSERT_TRUE(Engine.ReviewMarches(Us));
        EXPECT_EQ(army.IsMoving(), isReached) << goal;
    }
}

TEST_F(Army, WhoeverIsBeatenAbroadMakesForTheNearestFreeTown) {
    Own("MRV", Rgn("Redferry"));
    TGroup& army = Force("Redferry", 1);
    Survey();
    View("Redferry").AI.AIOppPower = 10 * army.GetStrength();
    View("Millbend").AI.AIThreat = 1000; // others are safer, but farther
    View("Millbend").AI.AIOppPower = 0;
    ASSERT_TRUE(Engine.ReviewMarches(Us));
    EXPECT_EQ(army.EndSubSpace, Rgn("Millbend"));
    EXPECT_EQ(army.Posture, Posture::Passive);
}

TEST_F(Army, RaidersAttackNobodyWhoWouldBeatThem) {
    TGroup& raiders = Force("Millbend", 1);
    for (const bool isStrong : {false, true}) {
        Survey();
        raiders.ClearAgendas();
        Order(raiders, Goal::ReconRaid, "Redferry");
        raiders.SetDestination(Rgn("Redferry"));
        raiders.SetPosture(Posture::Offensive);
        View("Redferry").AI.AIOppPower = isStrong ? 3 * raiders.GetStrength() : 1;
        ASSERT_TRUE(Engine.ReviewMarches(Us));
        EXPECT_EQ(raiders.EndSubSpace, Rgn("Redferry"));
        EXPECT_EQ(raiders.Posture, isStrong ? Posture::Passive : Posture::Offensive);
    }
}

TEST_F(Army, AMergeHappensAtOnceOrFollowsItsMaster) {
    TGroup &master = Force("Millbend", 1), &near = Force("Millbend", 1), &far = Force("Grainheart", 1);
    Survey();
    Order(master, Goal::Defend, "Millbend");
    AI::AddGroupAgenda(near, master, Goal::Merge, 100, LockLevel::Normal);
    AI::AddGroupAgenda(far, master, Goal::Merge, 100, LockLevel::Normal);
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    EXPECT_TRUE(near.Killed);
    EXPECT_EQ(far.EndSubSpace, Rgn("Millbend"));
    EXPECT_TRUE(master.GetUnitByUID(far.InterceptUnitUID));
}

TEST_F(Army, AnArmyAbroadFindsItsWayHomeOverLandThatNobodyWants) {
    TGroup& army = Force("Dustmarket", 3);
    Survey();
    const int home = Rgn("Millbend");
    std::vector<bool> wanted(RegionDefs.Count(), false);
    wanted[home] = true;
    const ScopedValue planning(GameSim->Host->Planning, {.Active = true, .Pickable = wanted, .Passable = wanted});
    EXPECT_LT(Engine.GetPathCost(army, home, RefreshCost::Yes), Impassable);
}

TEST_F(Army, NobodyIsCalledOutOfATownThatAStrongerEnemyBesieges) {
    TGroup &garrison = Force("Millbend", 4), &army = Force("Lockspan", 1, {"Marshal"});
    for (const auto& [enemies, place] : {std::pair{1, "Lockspan"}, {8, "Millbend"}}) {
        for (int brigade = 0; brigade < enemies; ++brigade) Raise("MRV", Rgn("Millbend"), {"MrvLineBrigade"});
        for (const int mission : {Goal::Merge, Goal::Synchronize}) {
            garrison.ClearAgendas();
            garrison.SetInStructure(true);
            ASSERT_TRUE(garrison.IsBesieged());
            Survey();
            AI::AddGroupAgenda(garrison, army, mission, 100, LockLevel::Locked);
            ASSERT_TRUE(Engine.ApplyAgenda(Us));
            EXPECT_EQ(garrison.EndSubSpace, Rgn(place)) << enemies << ' ' << mission;
        }
    }
}

TEST_F(Army, WhoeverFollowsAnArmyForgetsHisEarlierMarch) {
    TGroup &army = Force("Lockspan", 1, {"Marshal"}), &corps = Force("Millbend", 1);
    Survey();
    ASSERT_TRUE(SendTo(corps, Rgn("Redferry")));
    AI::AddGroupAgenda(corps, army, Goal::Synchronize, 100, LockLevel::Normal);
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    corps.Update(UpdateLevel::Full); // as the host does
    EXPECT_EQ(corps.EndSubSpace, Rgn("Lockspan"));
    EXPECT_EQ(corps.Path.back(), Rgn("Lockspan"));
}

TEST_F(Army, ANewMissionEndsAnEarlierPursuit) {
    TGroup &army = Force("Millbend", 3), &quarry = Raise("MRV", Rgn("Redferry"), {"MrvLineBrigade"});
    army.InterceptFactionUID = quarry.FactionUID;
    army.InterceptUnitUID = quarry.GetUnit(0)->UID;
    Survey();
    Order(army, Goal::Defend, "Grainheart");
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    army.UpdateInterceptTarget(1); // as on each day of the march
    EXPECT_EQ(army.EndSubSpace, Rgn("Grainheart"));
}

TEST_F(Army, SmallStacksMergeOnlyWhenTheyGoTheSameWay) {
    TGroup &first = Force("Millbend", 1, {"General"}), &second = Force("Millbend", 2, {"Marshal"});
    TGroup& other = Force("Millbend", 1, {"General"});
    Survey();
    Order(first, Goal::Defend, "Grainheart");
    Order(second, Goal::Defend, "Grainheart");
    Order(other, Goal::Defend, "Crownharbour");
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    EXPECT_TRUE(first.Killed);
    EXPECT_EQ(second.Count(), 5);
    EXPECT_EQ(other.Count(), 2);
}

TEST_F(Army, AnAssaultNeedsBetterOddsAgainstAFort) {
    TGroup& army = Force("Redferry", 6);
    Survey();
    GameSim->LastTurn = GameSim->CurrentTurn + 10;
    const TAIAgenda& attack = Order(army, Goal::Attack, "Redferry");
    const auto assaultsAt = [&](double odds) {
        View("Redferry").AI.AIOppPower = Round(army.GetStrength() / odds);
        Engine.IssueAgendaOrders(Us, attack, army);
        return army.HasSpecOrder(SpecialOrder::Assault);
    };
    // The odds asked for are 1.4, and 3 against two levels of fort; a fifth less before winter.
    EXPECT_TRUE(assaultsAt(1.5));
    EXPECT_FALSE(assaultsAt(1.05));
    Build("MRV", Rgn("Redferry"), "Fort", 2);
    EXPECT_TRUE(assaultsAt(3.2));
    EXPECT_FALSE(assaultsAt(2.2));
    GameSim->LastTurn = GameSim->CurrentTurn + 1;
    EXPECT_TRUE(assaultsAt(0.5)) << "in the last turn that is played";
    GameSim->LastTurn = GameSim->CurrentTurn;
    EXPECT_FALSE(assaultsAt(0.5));
}

TEST_F(Army, GunsTakeShelterWhileStrongTroopsKeepTheField) {
    TGroup &guns = Force("Crownharbour", 0, {"FieldBattery"}), &troops = Force("Crownharbour", 3);
    Survey();
    troops.SetInStructure(true);
    View("Crownharbour").AI.LocalRatio = 2.5;
    for (TGroup* group : {&guns, &troops})
        Engine.IssueAgendaOrders(Us, Order(*group, Goal::Garrison, "Crownharbour"), *group);
    EXPECT_TRUE(guns.IsSheltered());
    EXPECT_EQ(guns.Posture, Posture::Defensive);
    EXPECT_FALSE(troops.IsSheltered());
    EXPECT_EQ(troops.Posture, Posture::Offensive);
}

TEST_F(Army, AnEarlierMissionsOrdersEndWithIt) {
    TGroup& army = Force("Lockspan", 3);
    Survey();
    const auto holdsAfter = [&](int kind, int order) {
        Engine.IssueAgendaOrders(Us, Order(army, kind, "Millbend"), army);
        return army.HasSpecOrder(order);
    };
    EXPECT_TRUE(holdsAfter(Goal::ReconRaid, SpecialOrder::EvadeCombat));
    EXPECT_FALSE(holdsAfter(Goal::Attack, SpecialOrder::EvadeCombat));

    TAIAgenda& repair = Order(army, Goal::RepairRailroad, "Millbend");
    repair.Order1 = SpecialOrder::RebuildRail;
    Engine.IssueAgendaOrders(Us, repair, army);
    EXPECT_TRUE(army.HasSpecOrder(SpecialOrder::RebuildRail));
    EXPECT_FALSE(holdsAfter(Goal::Defend, SpecialOrder::RebuildRail));
}

// --- Agents

TEST_F(Army, AnAgentAttacksItsObjectiveButNotInAnotherFactionsTurn) {
    TGroup& army = Force("Lockspan", 2, {"General"});
    TAIAgent& agent = Need(Us.AI.Guide->AddLeaderAgent(army.GetCommander(), Id("aiaOffensive")), "agent");
    agent.ObjectiveRegions = {Rgn("Redferry")};
    Survey();
    ASSERT_TRUE(Engine.ProcessAgents(Us));
    EXPECT_EQ(TargetOf(army, Goal::Attack), Rgn("Redferry"));

    army.ClearAgendas();
    Order(army, Goal::Resupply, "Millbend").Lock = LockLevel::Strong;
    ASSERT_TRUE(Engine.ProcessAgents(Us));
    EXPECT_FALSE(AgendaOf(army, Goal::Attack));

    army.ClearAgendas();
    ASSERT_TRUE(Engine.UpdateAgents(Nation("MRV")) && Engine.ProcessAgents(Nation("MRV")));
    EXPECT_FALSE(AgendaOf(army, Goal::Attack));
}

// --- Garrisons

TEST_F(Army, FixedUnitsAreSetApartAndLocked) {
    TGroup& army = Force("Millbend", 3);
    TUnit& fixed = *army.GetUnit(0);
    fixed.Fixed = 3;
    Survey();
    Order(army, Goal::Attack, "Redferry");
    ASSERT_TRUE(Engine.LockFixedGroups(Us) && Engine.SplitStaticUnits(Us));
    EXPECT_EQ(army.Count(), 2);
    EXPECT_TRUE(AgendaOf(army, Goal::Attack));
    EXPECT_EQ(LockOf(*fixed.GetParentGroup()), LockLevel::Locked);
}

TEST_F(Army, TheCapitalKeepsNoMoreThanItNeeds) {
    TGroup &large = Force("Crownharbour", 5), &small = Force("Crownharbour", 1), &spare = Force("Crownharbour", 1);
    TArea& theater = Survey();
    theater.AI.OwnCoreLandPower = 1;
    View("Crownharbour").AI.AIThreat = small.GetStrength() * 3 / 2;
    ASSERT_TRUE(Engine.DefendCapitalRegion(Us, theater));
    EXPECT_EQ(LockOf(large), 0);
    EXPECT_EQ(LockOf(small), LockLevel::Locked);
    EXPECT_EQ(LockOf(spare), 0);
}

TEST_F(Army, WhoComesInTimeDefendsWhatTroopsOnShipsPutMostAtRisk) {
    TGroup& near = Force("Sandstep", 4);
    Raise("MRV", Rgn("TheNarrows"), {"MrvTransports", "MrvLineBrigade", "MrvLineBrigade", "MrvLineBrigade"});
    Survey();
    Us.Victory.Objectives.SetValue(Rgn("Straitguard"), 1);
    for (const std::string_view dearest : {"Straitguard", "Crownharbour"}) {
        near.ClearAgendas();
        for (const std::string_view prize : {"Straitguard", "Crownharbour"})
            View(prize).AI.AISelfVal = prize == dearest ? 1000 : 100;
        ASSERT_TRUE(Engine.DefendPrizes(Us));
        EXPECT_EQ(TargetOf(near, Goal::Garrison), Rgn(dearest));
    }
}

TEST_F(Army, TwoCorpsDefendTheCapitalTogetherAgainstWhoeverCouldMarchThereInAMonth) {
    TGroup &first = Force("Millbend", 3), &second = Force("Lockspan", 3);
    for (const bool isInReach : {false, true}) {
        for (TGroup* corps : {&first, &second}) corps->ClearAgendas();
        for (int corps = 0; corps < 2; ++corps)
            Raise("MRV", Rgn(isInReach ? "Sandstep" : "Cutwater"),
                  {"MrvLineBrigade", "MrvLineBrigade", "MrvLineBrigade", "MrvLineBrigade"});
        Survey();
        ASSERT_TRUE(Engine.DefendPrizes(Us));
        for (TGroup* corps : {&first, &second})
            EXPECT_EQ(TargetOf(*corps, Goal::Garrison) == Rgn("Crownharbour"), isInReach);
    }
}

TEST_F(Army, CorpsNextDoorTakeBackATownThatTheEnemyHardlyHolds) {
    TGroup &first = Force("Ironcrest", 3), &second = Force("Ironcrest", 2);
    struct TCase {
        int Holders, Beside; ///< brigades of the enemy in the town and next to it
        bool IsTaken;
    };
    for (const auto& [holders, beside, isTaken] : {TCase{0, 0, true}, {1, 3, true}, {4, 0, false}, {0, 12, false}}) {
        SCOPED_TRACE(Concat(holders, " there and ", beside, " beside"));
        TListGroups enemies;
        for (int brigade = 0; brigade < holders + beside; ++brigade)
            enemies.push_back(&Raise("MRV", Rgn(brigade < holders ? "Ferrygate" : "Millbend"), {"MrvLineBrigade"}));
        for (TGroup* corps : {&first, &second}) corps->ClearAgendas();
        GameSim->Regions->GetItem(Rgn("Ferrygate")).Owner = &Nation("MRV");
        Survey();
        ASSERT_TRUE(Engine.TakeTownsNextDoor(Us));
        EXPECT_EQ(TargetOf(first, Goal::Attack) == Rgn("Ferrygate"), isTaken);
        for (TGroup* enemy : enemies) Nation("MRV").KillGroup(*enemy, KillWhen::Always);
    }
}

TEST_F(Army, AGuardBeatsWhoeverThreatensItsTownUnlessThereAreOthers) {
    TGroup& guard = Force("Ironcrest", 5);
    Us.Victory.Objectives.SetValue(Rgn("Ironcrest"), 1);
    struct TCase {
        std::string_view Nation, Unit, Region;
        bool IsBeaten;
    };
    for (const auto& [nation, unit, region, isBeaten] : {TCase{"MRV", "MrvLineBrigade", "Ferrygate", true},
                                                         {"MRV", "MrvLineBrigade", "Millbend", false},
                                                         {"CDV", "LineBrigade", "Ferrygate", false}}) {
        SCOPED_TRACE(Concat(nation, " comes to ", region));
        Raise(nation, Rgn(region), {unit});
        GameSim->Regions->GetItem(Rgn("Ferrygate")).Owner = &Nation("MRV");
        guard.ClearAgendas();
        Survey();
        ASSERT_TRUE(Engine.TakeTownsNextDoor(Us));
        EXPECT_EQ(TargetOf(guard, Goal::Attack) == Rgn("Ferrygate"), isBeaten);
    }
}

TEST_F(Army, WhileThereIsWarOnlySmallGroupsGoToQuietBorders) {
    TGroup &army = Force("Millbend", 5), &militia = Force("Millbend", 0, {"Militia"});
    Survey();
    Us.AlterRelationship(Nation("ORM"), -100, RelationChange::Set);
    for (const bool atPeace : {false, true}) {
        Engine.Pass.AtPeace = atPeace;
        ASSERT_TRUE(Engine.GarrisonBorders(Us));
        EXPECT_EQ(LockOf(army) > 0, atPeace);
        EXPECT_GT(LockOf(militia), 0);
    }
}

TEST_F(Army, GarrisonsOfOnePlaceJoinInTheDeeperTrenches) {
    TGroup &first = Force("Millbend", 1), &second = Force("Millbend", 1), &leaving = Force("Millbend", 1);
    TArea& theater = Survey();
    second.SetEntrenchment(2);
    Order(first, Goal::Garrison, "Millbend");
    Order(second, Goal::Garrison, "Millbend");
    Order(leaving, Goal::Garrison, "Grainheart");
    ASSERT_TRUE(Engine.GatherGarrisons(Us, theater));
    EXPECT_EQ(first.Count(), 2);
    EXPECT_EQ(first.Entrenchment, 2);
    EXPECT_FALSE(leaving.Killed);
}

// --- The chain of command

TEST_F(Army, AnArmyFormsCorpsAndTakesThemBack) {
    TGroup& army = Force("Millbend", 8, {"Thornevale", "General", "FieldBattery"});
    TArea& theater = Survey();
    ASSERT_TRUE(Engine.ManageGHQ(Us, theater));
    ASSERT_TRUE(army.IsGHQStack());

    ASSERT_TRUE(SendTo(army, Rgn("Grainheart")));
    ASSERT_TRUE(Engine.ManageHQStacks(Us, theater));
    ASSERT_GE(Us.Groups.Count(), 2);
    const TGroup& corps = *Us.Groups[1];
    EXPECT_EQ(corps.GetGHQGroup(), &army);
    EXPECT_GE(corps.CountLineUnits(), 2);
    EXPECT_EQ(corps.EndSubSpace, Rgn("Grainheart"));

    ASSERT_TRUE(Engine.PoolToGHQStack(Us, theater));
    EXPECT_TRUE(corps.Killed);
}

TEST_F(Army, AStackNearAnArmyBecomesItsCorps) {
    TGroup &army = Force("Millbend", 1, {"Thornevale"}), &led = Force("Grainheart", 4, {"General"});
    TGroup& leaderless = Force("Grainheart", 1);
    ASSERT_TRUE(army.CreateGHQStack());
    TArea& theater = Survey();
    ASSERT_TRUE(Engine.DeclareNewHQStacks(Us, theater));
    EXPECT_EQ(led.GetGHQGroup(), &army);
    EXPECT_TRUE(leaderless.IsPlainStack());

    ASSERT_TRUE(Engine.ManageGHQ(Us, theater));
    EXPECT_EQ(TargetOf(army, Goal::Merge), Rgn("Grainheart")) << "it is weaker than its distant corps";
}

TEST_F(Army, ACorpsIsReinforcedInTheTurnAfterItAsked) {
    TGroup &army = Force("Millbend", 4, {"Thornevale"}), &corps = Force("Grainheart", 1, {"General"});
    TGroup& loose = Force("Lockspan", 1);
    ASSERT_TRUE(army.CreateGHQStack());
    ASSERT_EQ(corps.CreateHQStack(&army, AllowCombined::Yes, WithinGHQRange::No), HQCreation::Done);
    ASSERT_TRUE(Engine.ManageHQStacks(Us, Survey()));
    ASSERT_EQ(TargetOf(loose, Goal::Merge), Rgn("Grainheart"));

    ++GameSim->CurrentTurn;
    BeginPass();
    EXPECT_EQ(TargetOf(loose, Goal::Merge), Rgn("Grainheart"));
}

TEST_F(Army, AnIdleStaffIsSetFreeThoughTheFirstTheaterHasNoTroops) {
    TGroup& stack = Force("Millbend", 2, {"ArmyStaff"});
    TArea& theater = Survey();
    TArea* empty = FirstWhere(*Us.AI.Theaters, [](const TArea& area) { return area.AI.OwnCoreLandPower == 0; });
    ASSERT_TRUE(empty);
    Engine.Pass.Theaters = {{empty, 100}, {&theater, 50}};
    ASSERT_TRUE(Engine.ManageGHQ(Us, theater));
    EXPECT_FALSE(stack.HasElementOfFamily(Family::GHQ));
    EXPECT_TRUE(Newest().HasElementOfFamily(Family::GHQ));
}

TEST_F(Army, ADeputyTakesOverAShareOfAnUnwieldyStack) {
    TGroup& horde = Force("Millbend", 20, {"General", "General"});
    TArea& theater = Survey();
    ASSERT_TRUE(Engine.SplitLargeStacks(Us, theater));
    ASSERT_EQ(Us.Groups.Count(), 2);
    EXPECT_TRUE(horde.GetCommander() && Newest().GetCommander());
    EXPECT_GE(Newest().CountLineUnits(), 2);
}

TEST_F(Army, AStaffInvadesOnlyWithItsTroops) {
    const int sea = Rgn("LowerGulf");
    TGroup &fleet = Raise("CDV", sea, {"Transports"}), &brigades = Force("LowerGulf", 8);
    TGroup& staff = Force("LowerGulf", 0, {"Thornevale", "General", "SupplyTrain"});
    ASSERT_TRUE(staff.CreateGHQStack());
    Survey();
    for (int coast : RegionDefs.GetAdjLandRegionsList(sea)) {
        GameSim->Regions->GetItem(coast).Owner = &Nation("MRV");
        Us.Regions->At(coast).AI.PickVal = 5;
    }
    fleet.AddGroup(staff, FreeEmpty::Yes);
    EXPECT_FALSE(Engine.PrepareForDisembark(Us, fleet));
    {
        const ScopedValue besiegers(Us.Regions->At(Rgn("Cutwater")).AI.AIOwnPower, 100);
        EXPECT_TRUE(Engine.PrepareForDisembark(Us, fleet)) << "they wait for their general and his wagons";
        fleet.ClearBothLinking(MergeLinked::Yes);
    }
    fleet.AddGroup(brigades, FreeEmpty::Yes);
    ASSERT_TRUE(Engine.PrepareForDisembark(Us, fleet));
    ASSERT_TRUE(Engine.ManageHQStacks(Us, Need(FindAITheaterOfRegion(Us, sea), "theater")));
    EXPECT_EQ(Need(fleet.GetLinkingGroup(), "troops").CountLineUnits(), 8) << "a corps would be left behind at sea";
}

// --- Divisions

TEST_F(Army, StaffsTakeInBrigadesButNeitherTrainsNorEachOther) {
    TGroup& army = Force("Millbend", 6, {"DivisionStaff", "DivisionStaff", "SupplyTrain"});
    ASSERT_TRUE(Engine.CombineUnitsHQ(Us, Survey()));
    EXPECT_LT(army.Count(), 9);
    EXPECT_EQ(CountWhere(army.Units, &TUnit::IsCombatUnit), 2);
    EXPECT_EQ(army.CountSupplySources(), 1);
}

TEST_F(Army, ALoneStaffSetsOutForTroopsToCommand) {
    TGroup& staff = Force("Grainheart", 0, {"DivisionStaff"});
    Force("Millbend", 5);
    staff.AddGroup(Force("Grainheart", 0, {"FieldBattery"}), FreeEmpty::Yes);
    TUnit& division = *FirstWhere(staff.Units, &TUnit::IsCombatUnit);
    TArea& theater = Survey();
    View("Grainheart").AI.LocalRatio = View("Millbend").AI.LocalRatio = 2;
    ASSERT_TRUE(Engine.CombineUnitsHQ(Us, theater));
    EXPECT_EQ(TargetOf(*division.GetParentGroup(), Goal::Merge), Rgn("Millbend"));
}

TEST_F(Army, ABrigadierGetsADivisionWhileTheAllowanceLasts) {
    rulCombi = true;
    Us.Slots[Slot::CombiUnitsMax] = "0|0|1";
    TGroup& army = Force("Millbend", 6, {"Brigadier", "Brigadier"});
    for (TUnit* unit : army.Units) unit->Activated = 1;
    ASSERT_TRUE(Engine.PrivilegedCombine(Us, Survey()));
    ASSERT_EQ(CountWhere(army.Units, &TUnit::HasCombiKind), 1);
    EXPECT_GT(FirstWhere(army.Units, &TUnit::HasCombiKind)->Count(), 4);
}

// --- Splitting and reserves

TEST_F(Army, NeededSupportRoundsHalvesToEven) {
    constexpr struct {
        int Brigades, Guns, Trains; // a brigade has size 2
    } cases[] = {{1, 1, 0}, {2, 1, 1}, {4, 3, 1}, {6, 3, 2}};
    for (const auto& c : cases) {
        const TGroup& army = Force("Millbend", c.Brigades);
        EXPECT_EQ(AI::GetNeededSupport(army, SubType::Artillery), c.Guns) << c.Brigades;
        EXPECT_EQ(AI::GetNeededSupport(army, SubType::Supply), c.Trains) << c.Brigades;
    }
    Survey();
}

TEST_F(Army, AStackSpreadsOverThePlacesOfValueUnlessItIsThreatened) {
    TGroup& army = Force("Millbend", 6, {"General", "General"});
    TArea& theater = Survey();
    View("Millbend").AI.AIThreat = army.GetStrength() + 1;
    ASSERT_TRUE(Engine.SplitGroups(Us, theater));
    EXPECT_EQ(Us.Groups.Count(), 1);
    View("Millbend").AI.AIThreat = 0;
    ASSERT_TRUE(Engine.SplitGroups(Us, theater));
    EXPECT_GT(Us.Groups.Count(), 1);
}

TEST_F(Army, SurplusGunsGoIntoReserveAndOnToAnAttacker) {
    TGroup& rich = Force("Millbend", 2, {"FieldBattery", "FieldBattery"});
    TGroup& attacker = Force("Grainheart", 2);
    TArea& theater = Survey();
    View("Millbend").AI.LocalRatio = 3;
    Order(attacker, Goal::Attack, "Redferry");
    ASSERT_TRUE(Engine.SplitSupports(Us, theater));
    TGroup& reserve = Newest();
    EXPECT_EQ(rich.Count(), 3);
    ASSERT_TRUE(AgendaOf(reserve, Goal::ReserveArty));

    ASSERT_TRUE(Engine.ReceiveArties(Us, theater));
    EXPECT_FALSE(AgendaOf(reserve, Goal::ReserveArty));
    ASSERT_EQ(TargetOf(reserve, Goal::Merge), Rgn("Grainheart"));
    EXPECT_TRUE(attacker.GetUnitByUID(AgendaOf(reserve, Goal::Merge)->TargetUnit));
}

TEST_F(Army, ASupplyReserveJoinsTheTroopsAtOnceWithFullLiberty) {
    TGroup &train = Force("Millbend", 0, {"SupplyTrain"}), &army = Force("Grainheart", 4);
    TArea& theater = Survey();
    AIFullLib = true;
    View("Millbend").AI.LocalRatio = 2;
    AI::AddReserveAgenda(train);
    ASSERT_TRUE(Engine.ReceiveSupplies(Us, theater));
    EXPECT_EQ(army.CountSupplySources(), 1);
}

TEST_F(Army, ASpareTrainIsRedeployedOnlyWhereThatIsFree) {
    TGroup& army = Force("Crownharbour", 8);
    TUnit& train = *Force("Millbend", 0, {"SupplyTrain"}).GetUnit(0);
    TArea& theater = Survey();
    theater.AI.HQRegion = Rgn("Crownharbour");
    Us.BuildAccessMap();
    for (int rule : {1, 2}) {
        rulStratRedeploy = rule;
        ASSERT_TRUE(Engine.PrepStratRedeployment(Us, theater) && Engine.ExecStratRedeployment(Us, theater));
        EXPECT_EQ(train.GetParentGroup() == &army, rule == 2);
    }
    EXPECT_EQ(train.StartSubSpace, Rgn("Crownharbour"));
}

TEST_F(Army, WhoIsThereAlreadySpendsNoRedeployment) {
    TGroup &present = Force("Millbend", 1), &away = Force("Grainheart", 1);
    Survey();
    rulStratRedeploy = RedeployMode::Simple;
    const auto spent = [&](TGroup& group) {
        const auto before = Engine.Pass.Redeployments;
        Engine.StratRedeployToRegion(group, Rgn("Millbend"));
        return Engine.Pass.Redeployments != before;
    };
    away.GetUnit(0)->DaysSpent = 4;
    EXPECT_FALSE(spent(present));
    EXPECT_TRUE(spent(away));
    EXPECT_EQ(away.StartSubSpace, Rgn("Millbend"));
    EXPECT_EQ(away.GetMaxUnitDaysSpent(), 0) << "that march began elsewhere";
}

// --- Gathering and supply

TEST_F(Army, IdleGroupsGatherAtTheHeadquarters) {
    TGroup &idle = Force("Grainheart", 1), &busy = Force("Lockspan", 1);
    TArea& theater = Survey();
    theater.AI.HQRegion = Rgn("Crownharbour");
    Order(busy, Goal::Defend, "Lockspan");
    ASSERT_TRUE(Engine.GatherUnits(Us, theater));
    EXPECT_EQ(TargetOf(idle, Goal::GatherToGHQ), Rgn("Crownharbour"));
    EXPECT_EQ(busy.GetAgendas().Count(), 1);
}

TEST_F(Army, TheWeakerAGroupStandsTheMoreFirmlyItClosesUp) {
    TGroup& group = Force("Grainheart", 1);
    Force("Millbend", 3);
    TArea& theater = Survey();
    theater.AI.LandRatio = 1;
    for (const auto& [ratio, lock] : {std::pair{0.5, 200}, {0.75, 100}, {1.0, 50}, {2.0, 25}, {3.0, 0}}) {
        group.ClearAgendas();
        View("Grainheart").AI.LocalRatio = ratio;
        ASSERT_TRUE(Engine.ConcentrateStacks(Us, theater));
        EXPECT_EQ(LockOf(group), lock) << ratio;
    }
}

TEST_F(Army, AHungryGroupRefillsAtItsDepotUnlessItIsLocked) {
    rulSupply = 1;
    Build("CDV", Rgn("Millbend"), "Depot");
    TGroup &hungry = Force("Millbend", 1), &locked = Force("Millbend", 1), &fed = Force("Millbend", 1);
    for (const TGroup* group : {&hungry, &locked})
        for (TSubUnit* element : group->Elements()) element->SupplyGen = 0;
    TArea& theater = Survey();
    Order(locked, Goal::Garrison, "Millbend").Lock = LockLevel::Locked;
    ASSERT_TRUE(Engine.CheckForLandResupply(Us, theater));
    EXPECT_EQ(TargetOf(hungry, Goal::Resupply), Rgn("Millbend"));
    EXPECT_FALSE(AgendaOf(locked, Goal::Resupply) || AgendaOf(fed, Goal::Resupply));
}

TEST_F(Army, WhoeverIsWellFedDoesNotLeaveHisTownOpen) {
    rulSupply = 2;
    Build("CDV", Rgn("Grainheart"), "City");
    Build("CDV", Rgn("Millbend"), "Depot");
    View("Millbend").GetCmn().SetStock(SupplyType::General, 500);
    TGroup &guard = Force("Grainheart", 1), &camp = Force("Oakmantle", 1);
    for (const TGroup* group : {&guard, &camp}) --(*group->Elements().begin())->SupplyGen;
    TArea& theater = Survey();
    TAITuning& tuning = Us.AI.Guide->Tuning;
    tuning.aiCLR_LoyMCPerc = 101;    // the people are unruly,
    tuning.aiCLR_AutonomyStd = 9999; // and winter is near
    ASSERT_TRUE(Engine.CheckForLandResupply(Us, theater));
    EXPECT_EQ(TargetOf(camp, Goal::Resupply), Rgn("Millbend"));
    EXPECT_FALSE(AgendaOf(guard, Goal::Resupply));
}

/// Nothing is in store, and the land grows nothing.
class Famine : public Army {
protected:
    Famine() {
        rulSupply = 2;
        GameSim->SupplyProductionMod = 0;
        for (TRegionCmn* region : *GameSim->Regions) region->SetStock(SupplyType::General, 0);
    }
    TGroup& Hungry(std::string_view region, int brigades) {
        TGroup& group = Force(region, brigades);
        for (TUnit* unit : group.Units) unit->Supplied = 0;
        return group;
    }
};

TEST_F(Famine, TheHungryGoWhereTheWagonsOfTheNearestStoreReachThem) {
    TGroup& army = Hungry("Gullspire", 3);
    View("Crownharbour").GetCmn().SetStock(SupplyType::General, 500);
    TArea& theater = Survey();
    ASSERT_TRUE(Engine.CheckForLandResupply(Us, theater));
    EXPECT_EQ(TargetOf(army, Goal::Resupply), Rgn("Saltspire"));
}

TEST_F(Famine, WhoeverIsInASiegeDoesNotGiveUpHisTownForFood) {
    TGroup& garrison = Hungry("Millbend", 4);
    View("Crownharbour").GetCmn().SetStock(SupplyType::General, 500);
    const auto findFood = [&] {
        garrison.ClearAgendas();
        TArea& theater = Survey();
        ASSERT_TRUE(Engine.CheckBesiegedGroups(Us, theater) && Engine.CheckForLandResupply(Us, theater));
    };
    findFood();
    EXPECT_NE(TargetOf(garrison, Goal::Resupply), NoUID);
    for (const auto& [enemies, mission] : {std::pair{1, Goal::BreakSiege}, {8, Goal::WaitForHelp}}) {
        for (int brigade = 0; brigade < enemies; ++brigade) Raise("MRV", Rgn("Millbend"), {"MrvLineBrigade"});
        garrison.SetInStructure(true);
        findFood();
        EXPECT_TRUE(AgendaOf(garrison, mission)) << enemies;
        EXPECT_EQ(garrison.GetAgendas().Count(), 1) << enemies;
    }
}

TEST_F(Famine, OnTheEnemysGroundAnArmyTurnsBackWhileItStillHasFoodForTheWay) {
    DeclareWar("CDV", "MRV");
    Own("MRV", Rgn("Gullspire"));
    TGroup& army = Force("Gullspire", 3);
    for (const auto& [turns, place] : {std::pair{3, "Gullspire"}, {1, "Crownharbour"}}) {
        for (TSubUnit* element : army.Elements())
            element->SupplyGen = Round(turns * element->GetUsage(SupplyType::General));
        army.ClearAgendas();
        Survey();
        Order(army, Goal::KeepPosition, "Gullspire", 1'000'000);
        Order(army, Goal::Resupply, "Crownharbour", 1);
        ASSERT_TRUE(Engine.ApplyAgenda(Us));
        EXPECT_EQ(army.EndSubSpace, Rgn(place)) << turns;
    }
}

TEST_F(Famine, TheStarvingTakeWhatTheyCanHopeToWin) {
    Own("MRV", Rgn("Lockspan"));
    TGroup& army = Hungry("Millbend", 4);
    for (const auto& [enemies, attacks] : {std::pair{70, true}, {90, false}}) {
        army.ClearAgendas();
        TArea& theater = Survey();
        View("Lockspan").AI.AIOppPower = PercentOf(army.GetStrength(), enemies);
        ASSERT_TRUE(Engine.CheckForLandResupply(Us, theater));
        EXPECT_EQ(TargetOf(army, Goal::Attack), attacks ? Rgn("Lockspan") : NoUID) << enemies;
    }
}

TEST_F(Famine, ANeighbourWithAnEmptyStoreFeedsNobodyElse) {
    GameSim->SupplyProductionMod = 100;
    const TGroup& army = Force("Millbend", 1);
    const auto harvestOf = [&](const char* region) { return View(region).CalcSupplyProduction().Supply; };
    for (const int store : {0, 100}) {
        View("Ferrygate").GetCmn().SetStock(SupplyType::General, store);
        EXPECT_EQ(AI::GetFoodFor(army, Rgn("Millbend")),
                  harvestOf("Millbend") + (store > 0 ? store + harvestOf("Ferrygate") : 0));
    }
    BeginPass();
}

TEST_F(Famine, WhoCannotBeFedGoesHomeUnlessAnEnemyIsNear) {
    TGroup& army = Hungry("Millbend", 4);
    const int need = army.GetTotalSupUsage(SupplyType::General);
    for (TSubUnit* element : army.Elements()) element->SupplyGen = 0;
    View("Millbend").GetCmn().SetStock(SupplyType::General, need / 2);
    BeginPass();
    for (const bool isSafe : {false, true}) {
        View("Lockspan").AI.AIOppPower = isSafe ? 0 : army.GetStrength();
        ASSERT_TRUE(Engine.DismissUnfedTroops(Us));
        EXPECT_EQ(army.CountLineUnits(), isSafe ? 2 : 4);
        EXPECT_EQ(Newest().HasSpecOrder(SpecialOrder::Destruct), isSafe);
    }
}

TEST_F(Famine, ALoneBrigadeThatCannotBeFedKeepsItsPostButGoesHomeFromTheMarch) {
    TGroup& brigade = Hungry("Millbend", 1);
    for (TSubUnit* element : brigade.Elements()) element->SupplyGen = 0;
    BeginPass();
    for (const char* goal : {"Millbend", "Ferrygate"}) {
        brigade.SetDestination(Rgn(goal));
        ASSERT_TRUE(Engine.DismissUnfedTroops(Us));
        EXPECT_EQ(brigade.HasSpecOrder(SpecialOrder::Destruct), goal == std::string_view("Ferrygate"));
    }
}

TEST_F(Famine, ADivisionIsTakenApartWhenThereIsNotFoodForAllOfIt) {
    TGroup& army = Hungry("Millbend", 4);
    TUnit& division = *army.GetUnit(0);
    for (TUnit* unit : army.Units.Snapshot())
        if (unit != &division) ASSERT_TRUE(division.CombineWith(*unit, RecordEntries::Yes, SkipCombineTest::Yes));
    for (TSubUnit* element : army.Elements()) element->SupplyGen = 0;
    const int need = army.GetTotalSupUsage(SupplyType::General);
    BeginPass();
    View("Lockspan").AI.AIOppPower = army.GetStrength(); // nobody goes home in the face of an enemy
    for (const auto& [food, units] : {std::pair{2 * need, 1}, {need, 4}}) {
        View("Millbend").GetCmn().SetStock(SupplyType::General, food);
        ASSERT_TRUE(Engine.DismissUnfedTroops(Us));
        EXPECT_EQ(army.Count(), units) << food << " of " << need;
    }
}

// --- Works

TEST_F(Army, ADepotIsPlannedWhereRicherStocksLieAround) {
    rulEconomyMode = RuleMode::Simple;
    rulSupply = 2;
    Us.SetMoney(1000);
    Us.SetWSU(100);
    Us.ChangeStructurePool(Id("stcDepot"), 5);
    TGroup& train = Force("Crownharbour", 0, {"SupplyTrain"});
    Force("Millbend", 2);
    TArea& theater = Survey();
    ASSERT_TRUE(train.CanBuildStruc(SpecialOrder::BuildDepot));
    View("Crownharbour").AI.LocalRatio = 1.2;
    EXPECT_EQ(AI::GetDepotChance(Us, Rgn("Crownharbour")), 0);
    View("Crownharbour").AI.LocalRatio = 1.25;
    const LoadedDice before = SetLoadedDice([](int) { return 1; });
    EXPECT_TRUE(Engine.BuildAssets(Us, theater));
    SetLoadedDice(before);
    ASSERT_EQ(TargetOf(train, Goal::BuildDepot), Rgn("Crownharbour"));
    EXPECT_EQ(AgendaOf(train, Goal::BuildDepot)->Order1, SpecialOrder::BuildDepot);
}

TEST_F(Army, ABrokenRailwayGetsOneCrewATurn) {
    rulEconomyMode = RuleMode::Simple;
    Us.SetWSU(300);
    Us.SetRail(300);
    Force("Millbend", 0, {"Militia"});
    Force("Millbend", 0, {"Militia"});
    TArea& theater = Survey();
    View("Millbend").GetCmn().TransportLvl = Transport::DestroyedRail;
    View("Millbend").AI.LocalRatio = 1;
    ASSERT_TRUE(Engine.RepairRailNetwork(Us, theater) && Engine.RepairRailNetwork(Us, theater));
    EXPECT_EQ(CountWhere(Us.Groups, [](const TGroup& group) { return AgendaOf(group, Goal::RepairRailroad); }), 1);
}

// --- All together

class ArmyUnderRules : public Army, public testing::WithParamInterface<int> {};

TEST_P(ArmyUnderRules, AllStepsKeepEveryElement) {
    RandSeed = GetParam();
    rulCombi = GetParam() & 1;
    AIFullLib = GetParam() & 2;
    rulStratRedeploy = 2;
    const bool hasNothing = GetParam() == 4;
    if (hasNothing) {
        Us.SetCapital(Rgn("Crownharbour"), 0);
    } else {
        Force("Millbend", 14, {"Thornevale", "General", "General", "Brigadier", "DivisionStaff", "FieldBattery"});
        Force("Crownharbour", 1, {"Militia", "Militia", "SupplyTrain", "SupplyTrain", "FieldBattery", "FieldBattery"});
        Force("Lockspan", 3, {"General", "CavalryBrigade"}).GetUnit(2)->Fixed = 2;
        Force("Oakmantle", 0, {"DivisionStaff"});
        Raise("MRV", Rgn("Redferry"), {"MrvLineBrigade", "MrvLineBrigade"});
    }
    BeginPass();
    for (int turn = 0; turn < 3; ++turn, ++GameSim->CurrentTurn) {
        EXPECT_TRUE(Engine.LockFixedGroups(Us) && Engine.SplitStaticUnits(Us) && Engine.GarrisonBorders(Us));
        for (const auto& theater : Engine.Pass.Theaters)
            for (auto step : {&AI::PrepStratRedeployment, &AI::ExecStratRedeployment, &AI::PoolToGHQStack,
                              &AI::ManageGHQ, &AI::CombineUnitsHQ, &AI::PrivilegedCombine, &AI::DefendCapitalRegion,
                              &AI::SplitGroups, &AI::SplitSupports, &AI::CheckForLandResupply, &AI::ConcentrateStacks})
                EXPECT_TRUE((Engine.*step)(Us, *theater.Area));
        EXPECT_TRUE(Engine.AttackAndDefend(Us) && Engine.ApplyAgenda(Us));
        ASSERT_EQ(Census(), Mustered);
        BeginPass();
    }
}

INSTANTIATE_TEST_SUITE_P(Rules, ArmyUnderRules, testing::Range(0, 5));

} // namespace
