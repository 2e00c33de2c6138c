// What becomes of units and forces that are dropped, case by case.
#include "commands/UMapForces.h"
#include "commands/USelection.h"
#include "commands/clicks/UDrops.h"
#include "commands/clicks/UMapClicks.h"
#include "commands/forces/UCarriers.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/forces/UMarchWarnings.h"
#include "commands/forces/USendingForces.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/forces/UUnitCombination.h"
#include "commands/states/KeyRules.h"
#include "factions/military/USlights.h"
#include "forces/UDelays.h"
#include "foundation/texts/ULabels.h"
#include "host/UHost.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "presentation/parts/UStackTexts.h"
#include "windows/Screens.h"
#include "world/weather/UWeather.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class DropOrders : public Screens {
protected:
    DropOrders() { Map = &Things.Add<TFrontEndElt>({.UID = MainMapUID}); }

    TGameElt& Counter(const TGroup& group) {
        return AddGameElt(
            Things,
            {.UID = group.UID, .FrontEndUID = MainMapUID, .EltType = EltType::Group, .Parent = group.FactionUID});
    }
    /// The picture on the map of a structure in Lockspan.
    TGameElt& Picture(const TStructure& structure, const char* owner = "CDV") {
        return AddGameElt(Things, {.UID = structure.UID,
                                   .FrontEndUID = MainMapUID,
                                   .EltType = EltType::Structure,
                                   .Parent = Lockspan,
                                   .Supar = Nation(owner).UID});
    }
    TGameElt& Plate(const TUnit& unit) {
        const TGroup& group = *unit.GetParentGroup();
        return AddGameElt(Things,
                          {.UID = unit.UID, .EltType = EltType::Unit, .Parent = group.UID, .Supar = group.FactionUID});
    }
    void Drop(const TGameElt& dropped, int region, const TThing* on = nullptr) {
        Screen.Status.Text.clear();
        Screen.Mouse.HoveredRegion = region;
        DropGameObject(dropped, on ? *on : *Map);
    }
    /// Drags the plates of these units there.
    void DropUnits(TGroup& group, std::initializer_list<int> units, int region, const TThing* on = nullptr) {
        SetSelGroup(&group);
        Screen.Selection.Units.clear();
        for (const int unit : units) Screen.Selection.Units.push_back(group.GetUnit(unit));
        Drop(Plate(*Screen.Selection.Units[0]), region, on);
    }
    static void Train(TGroup& recruits) {
        recruits.SetUnitsFixed(0);
        for (TUnit* unit : recruits.Units) {
            unit->SetElementsMarked(true);
            for (TSubUnit* element : unit->Elements) element->Cohesion = 1;
        }
    }
    /// After a turn it is another object.
    static TGroup& ForceOf(int unit) { return *Nation("CDV").GetUnitByUID(unit)->GetParentGroup(); }
    static std::vector<int> ListUnits(const TGroup& group) {
        std::vector<int> units;
        for (const TUnit* unit : group.Units) units.push_back(unit->UID);
        return units;
    }

    TListThings Things;
    TThing* Map;
    const int Millbend = Rgn("Millbend"), Lockspan = Rgn("Lockspan"), Gulf = Rgn("UpperGulf");
};

} // namespace

TEST_F(DropOrders, UnitsLeaveTheirForceAndJoinAnother) {
    Own("CDV", Millbend);
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade", "FieldBattery", "SupplyTrain"});
    TGroup& guard = Raise("CDV", Millbend, {"LineBrigade"});
    const int battery = army.GetUnit(1)->UID, train = army.GetUnit(2)->UID;

    DropUnits(army, {1}, Lockspan);
    TGroup& column = *GetSelGroup();
    EXPECT_NE(&column, &army);
    EXPECT_THAT(ListUnits(column), ElementsAre(battery));
    EXPECT_EQ(column.EndSubSpace, Lockspan);
    EXPECT_FALSE(army.IsMoving());
    EXPECT_THAT(Screen.Selection.Units, ElementsAre(column.GetUnit(0)));

    DropUnits(army, {1}, Millbend, &Counter(guard));
    EXPECT_EQ(guard.Count(), 2);
    EXPECT_TRUE(guard.GetUnitByUID(train));
    EXPECT_EQ(GetSelGroup(), &army);
    EXPECT_THAT(Screen.Selection.Units, ElementsAre(army.GetUnit(0)));

    SetSelGroup(&guard);
    Drop(Counter(guard), Millbend, &Counter(army));
    EXPECT_TRUE(guard.Killed);
    EXPECT_EQ(GetSelGroup(), &army);
    EXPECT_EQ(army.Count(), 3);
}

TEST_F(DropOrders, WhoeverGivesAGeneralToOthersReadsWhatHisTroopsLose) {
    Own("CDV", Millbend);
    Own("CDV", Lockspan);
    for (const int goal : {Millbend, Lockspan}) {
        TGroup& army = Raise("CDV", Millbend, {"General", "LineBrigade", "LineBrigade", "LineBrigade"});
        DropUnits(army, {0}, goal, &Counter(Raise("CDV", goal, {"LineBrigade"})));
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat("Without its general, ", army.GetName(), " fights")));
    }
}

TEST_F(DropOrders, WhoDragsAllUnitsOfAForceIsSentToItsCounter) {
    Own("CDV", Millbend);
    TGroup& guard = Raise("CDV", Millbend, {"LineBrigade"});
    DropUnits(guard, {0}, Lockspan);
    EXPECT_FALSE(guard.IsMoving());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Drag the counter"));
    Screen.Status.Text.clear();
    ExplainWhyItStays(Plate(*guard.GetUnit(0)));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Drag the counter")) << "its card cannot be carried";
}

TEST_F(DropOrders, WhoJoinsRecruitsReadsWhereTheyWillGather) {
    Own("CDV", Millbend);
    const auto join = [&](bool intoRecruits) {
        TGroup &recruits = Raise("CDV", Millbend, {"Militia"}), &guard = Raise("CDV", Millbend, {"LineBrigade"});
        recruits.DelayedMoveTarget = Lockspan;
        Drop(Counter(intoRecruits ? guard : recruits), Millbend, &Counter(intoRecruits ? recruits : guard));
        return Screen.Status.Text;
    };
    EXPECT_THAT(join(true), testing::EndsWith("all of them go on to Lockspan by the quickest way."));
    EXPECT_THAT(join(false), testing::EndsWith("Given up for that: gathering in Lockspan."));
}

TEST_F(DropOrders, AnAmbushIsGivenUpForThoseWhoCannotHide) {
    const int woods = Rgn("Oakmantle");
    Own("CDV", woods);
    const auto join = [&](std::string_view others, bool intoAmbush) {
        TGroup &rangers = Raise("CDV", woods, {"Skirmishers"}), &fresh = Raise("CDV", woods, {others});
        rangers.SetSpecOrder(SpecialOrder::Ambush, true);
        TGroup &dropped = intoAmbush ? fresh : rangers, &joined = intoAmbush ? rangers : fresh;
        Drop(Counter(dropped), woods, &Counter(joined));
        EXPECT_EQ(joined.Count(), 2) << Screen.Status.Text;
        EXPECT_EQ(ContainsStr(Screen.Status.Text, "Given up for that: ambush."),
                  !joined.HasSpecOrder(SpecialOrder::Ambush));
        return joined.HasSpecOrder(SpecialOrder::Ambush);
    };
    EXPECT_FALSE(join("LineBrigade", true));
    EXPECT_FALSE(join("LineBrigade", false));
    EXPECT_TRUE(join("Skirmishers", true));
    EXPECT_TRUE(join("General", true));
}

TEST_F(DropOrders, RecruitsEndTheMarchOfAGarrisonWhoseGoalBecomesItsGatheringPlace) {
    for (const int region : {Millbend, Lockspan}) Own("CDV", region);
    Build("CDV", Millbend, "City");
    DeclareWar("CDV", "MRV");
    Raise("MRV", Millbend, {"MrvLineBrigade", "MrvLineBrigade"}).SetPosture(Posture::Offensive);
    TGroup &army = Raise("CDV", Millbend, {"Thornevale", "LineBrigade"}),
           &recruits = Raise("CDV", Millbend, {"CavalryBrigade"});
    Train(recruits);
    for (TUnit* unit : army.Units) unit->Activated = 1;
    for (TGroup* group : {&army, &recruits}) group->SetInStructure(true);
    army.Turn.InStructureAtStart = true;
    Drop(Counter(army), Lockspan);
    ASSERT_EQ(army.EndSubSpace, Lockspan);
    ASSERT_EQ(army.Posture, Posture::Offensive);
    rulEconomyMode = RuleMode::Simple;
    GameSim->PlayerFaction->SetRail(1000);
    army.SetSpecOrder(SpecialOrder::RailMove, true);

    Drop(Counter(recruits), Millbend, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Given up for that: travel by rail."));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("is still in training, and cannot move."));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("all of them go on to Lockspan by the quickest way."));
    EXPECT_FALSE(army.IsMoving());
    EXPECT_FALSE(army.HasSpecOrder(SpecialOrder::RailMove)) << "others need the trains";
    EXPECT_TRUE(army.IsSheltered());
    EXPECT_EQ(army.Posture, Posture::Defensive);
    EXPECT_EQ(army.DelayedMoveTarget, Lockspan);

    DropUnits(army, {army.Count() - 1}, Millbend);
    ASSERT_FALSE(army.HasMarkedUnit());
    Drop(Counter(army), Rgn("Grainheart"));
    EXPECT_EQ(army.EndSubSpace, Rgn("Grainheart"));
    EXPECT_EQ(army.DelayedMoveTarget, NoUID) << "it goes elsewhere now";
}

TEST_F(DropOrders, AnArmyThatWaitedWithItsOrderInAnOlderGameStillGoesOn) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade", "LineBrigade"});
    Drop(Counter(army), Lockspan);
    army.GetUnit(1)->SetElementsMarked(true);
    ReviewOrders();
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(army.DelayedMoveTarget, Lockspan);
}

TEST_F(DropOrders, RecruitsKeepNobodyFromThoseWithWhomHeTravels) {
    const int port = Rgn("Crownharbour"), waters = Rgn("WesternShore");
    for (const int region : {Millbend, Lockspan, port}) Own("CDV", region);
    Build("CDV", port, "Harbor");
    const TGroup &fleet = Raise("CDV", Gulf, {"Transports"}), &friendly = Raise("CDV", Millbend, {"LineBrigade"});
    const struct {
        TGroup& Force;
        const char* Recruits;
        int Goal;
        const TThing* On;
    } cases[] = {{Raise("CDV", Lockspan, {"LineBrigade"}), "LineBrigade", Gulf, &Counter(fleet)},
                 {Raise("CDV", Lockspan, {"LineBrigade"}), "LineBrigade", Millbend, &Counter(friendly)},
                 {Raise("CDV", port, {"Transports", "LineBrigade"}), "Transports", waters, nullptr}};
    for (const auto& [force, kind, goal, on] : cases) {
        SCOPED_TRACE(goal);
        TGroup& recruits = Raise("CDV", force.StartSubSpace, {kind});
        Train(recruits);
        Drop(Counter(force), goal, on);
        ASSERT_EQ(force.EndSubSpace, goal) << Screen.Status.Text;
        Drop(Counter(recruits), force.StartSubSpace, &Counter(force));
        EXPECT_EQ(Screen.Status.Text, GetFixedText(recruits));
        EXPECT_EQ(force.EndSubSpace, goal);
    }
}

TEST_F(DropOrders, AWoundedGeneralEndsTheMarchOfThoseWhomHeJoins) {
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &general = Raise("CDV", Millbend, {"General"});
    general.SetUnitsFixed(3);
    Drop(Counter(army), Lockspan);
    ASSERT_EQ(army.EndSubSpace, Lockspan);
    Drop(Counter(general), Millbend, &Counter(army));
    EXPECT_EQ(army.Count(), 2);
    EXPECT_FALSE(army.IsMoving()) << "it would wait with its order, and look on while its friends are beaten";
    EXPECT_EQ(army.DelayedMoveTarget, NoUID);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Given up for that: march to Lockspan."));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("must stay in place."));
}

TEST_F(DropOrders, ARefusedUnitIsBackInItsForce) {
    TGroup& army = Raise("CDV", Millbend, {"Thornevale", "LineBrigade", "FieldBattery"});
    const std::vector<int> units = ListUnits(army);
    const int groups = GameSim->PlayerFaction->Groups.Count();
    DropUnits(army, {0, 1}, Gulf);
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("Troops cross the sea only on ships."));
    EXPECT_EQ(ListUnits(army), units);
    EXPECT_EQ(GameSim->PlayerFaction->Groups.Count(), groups);
    EXPECT_EQ(GetSelGroup(), &army);
    EXPECT_EQ(Screen.Selection.Units.size(), 2u);
}

TEST_F(DropOrders, TroopsAreToldThatNoLandLeadsOverTheSea) {
    const int island = Rgn("Glassquay"), home = Rgn("Greathaven");
    for (const int region : {island, home}) Own("CDV", region);
    const TGroup& marines = Raise("CDV", island, {"LineBrigade"});
    Drop(Counter(marines), home);
    EXPECT_FALSE(marines.IsMoving());
    EXPECT_EQ(Screen.Status.Text, strNoPathFoundArmy);
    DropUnits(Raise("CDV", home, {"Transports", "LineBrigade"}), {1}, Gulf);
    EXPECT_EQ(Screen.Status.Text, strExcludingTransport);
}

TEST_F(DropOrders, ABesiegedGarrisonComesOutAttackingWhenItsCommanderIsReady) {
    Own("CDV", Millbend);
    Build("CDV", Millbend, "City");
    DeclareWar("CDV", "MRV");
    Raise("MRV", Millbend, {"MrvLineBrigade", "MrvLineBrigade"}).SetPosture(Posture::Offensive);
    TGroup& garrison = Raise("CDV", Millbend, {"Thornevale", "LineBrigade"});
    for (const int ready : {0, 1}) {
        garrison.SetPosture(Posture::Defensive);
        garrison.SetInStructure(true);
        for (TUnit* unit : garrison.Units) unit->Activated = ready;
        ASSERT_TRUE(garrison.IsBesieged());
        Drop(Counter(garrison), Millbend);
        EXPECT_FALSE(garrison.IsSheltered());
        EXPECT_EQ(garrison.Posture, ready ? Posture::Offensive : Posture::Defensive);
    }

    // Taken back, the march leaves it defending its walls.
    garrison.SetInStructure(true);
    garrison.Turn.InStructureAtStart = true;
    Drop(Counter(garrison), Rgn("Grainheart"));
    ASSERT_TRUE(garrison.IsMoving());
    ASSERT_EQ(garrison.Posture, Posture::Offensive);
    garrison.RemoveLastWaypoint();
    EXPECT_TRUE(garrison.IsSheltered());
    EXPECT_EQ(garrison.Posture, Posture::Defensive);
}

TEST_F(DropOrders, TroopsBoardAFleetOffshoreAndLandAgain) {
    Own("CDV", Lockspan);
    TGroup& troops = Raise("CDV", Lockspan, {"LineBrigade"});
    TGroup& fleet = Raise("CDV", Gulf, {"Transports"});
    Drop(Counter(troops), Gulf, &Counter(fleet));
    EXPECT_THAT(Screen.Status.Text,
                testing::StartsWith(Concat(troops.GetName(), " will board ", fleet.GetName(), ".")));
    EXPECT_TRUE(troops.IsBeingLoaded());
    EXPECT_THAT(troops.Path, ElementsAre(Lockspan, Gulf));

    // A second order ends that and nothing else.
    Drop(Counter(troops), Millbend);
    EXPECT_EQ(troops.LinkedGroupUID, NoUID);
    EXPECT_EQ(fleet.LinkedGroupUID, NoUID);
    EXPECT_FALSE(troops.IsMoving());

    fleet.AddGroup(troops, FreeEmpty::Yes);
    fleet.Update(UpdateLevel::Full);
    DropUnits(fleet, {1}, Lockspan);
    TGroup& party = *GetSelGroup();
    EXPECT_TRUE(party.IsToBeUnloaded());
    EXPECT_EQ(party.GetLinkingGroup(), &fleet);

    // Dropped at sea again, it stays aboard.
    Drop(Counter(party), Gulf);
    EXPECT_EQ(Screen.Status.Text, "The landing is called off.");
    EXPECT_EQ(fleet.Count(), 2);
    EXPECT_EQ(GetSelGroup(), &fleet);
    DropUnits(fleet, {1}, Lockspan);
    ASSERT_NE(GetSelGroup(), &fleet);
    EndMarchAt(0);
    EXPECT_EQ(fleet.Count(), 2);
    EXPECT_EQ(GetSelGroup(), &fleet) << "the player can go on with it";

    // The whole fleet, dropped on a shore without a harbour, lands all whom it carries.
    fleet.SetPosture(Posture::Passive);
    Drop(Counter(fleet), Lockspan);
    EXPECT_TRUE(GetSelGroup()->IsToBeUnloaded());
    EXPECT_EQ(GetSelGroup()->Posture, Posture::Passive);
    EXPECT_EQ(fleet.Count(), 1);
    EXPECT_FALSE(fleet.CanUseSpecOrder(SpecialOrder::Destruct)) << "it is loaded until they are ashore";
}

TEST_F(DropOrders, TroopsAtSeaJoinTheFriendsAshoreOnWhomTheyAreDropped) {
    const int inland = Rgn("Grainheart"), port = Rgn("Sandstep"), beyond = Rgn("Oakmantle");
    SettleNations();
    for (const int region : {Lockspan, Millbend, inland, port, beyond}) Own("CDV", region);
    const struct {
        int Start, Goal;
        bool WholeFleet;
    } friends[] = {{Lockspan, Lockspan, false}, {Lockspan, inland, false}, {inland, inland, false},
                   {Lockspan, Lockspan, true},  {Lockspan, inland, true},  {port, beyond, true}};
    std::vector<std::array<int, 3>> cases; // the UIDs of units: ships, troops aboard, and their friend
    for (const auto& [start, goal, isWhole] : friends) {
        const TGroup &fleet = Raise("CDV", start == port ? Rgn("SouthernShore") : Gulf,
                                    {"Transports", "LineBrigade", "LineBrigade"}),
                     &army = Raise("CDV", start, {"LineBrigade"});
        cases.push_back({fleet.GetUnit(0)->UID, fleet.GetUnit(1)->UID, army.GetUnit(0)->UID});
    }
    const std::string file = StartGame();
    SetDisplay(&Recorder);
    for (int index = 0; index < CountOf(cases); ++index) {
        const auto& [ships, troops, friendly] = cases[index];
        const auto& [start, goal, isWhole] = friends[index];
        TGroup &fleet = ForceOf(ships), &army = ForceOf(friendly);
        if (goal != start) Drop(Counter(army), goal);
        isWhole ? Drop(Counter(fleet), start, &Counter(army)) : DropUnits(fleet, {1}, start, &Counter(army));
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(" will join ")) << index;
        EXPECT_EQ(ForceOf(troops).GetLinkingGroup(), &fleet) << index;
    }
    ASSERT_TRUE(HostTurn());
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(file));
    for (const auto& [ships, troops, friendly] : cases) EXPECT_EQ(&ForceOf(troops), &ForceOf(friendly));
}

TEST_F(DropOrders, TroopsWhomTheirFleetCannotPutAshoreStayAboardAndAreToldSo) {
    const int port = Rgn("Crownharbour"), shore = Rgn("WesternShore"), waters = Rgn("NorthernChannel");
    for (const int region : {port, Rgn("Saltspire")}) Own("CDV", region);
    Build("CDV", port, "Harbor");
    const TGroup &army = Raise("CDV", Rgn("Saltspire"), {"LineBrigade"}), &ships = Raise("CDV", waters, {"Transports"}),
                 &coming = Raise("CDV", port, {"Transports"});
    Drop(Counter(coming), shore);
    TGroup& fleet = Raise("CDV", shore, {"Transports", "LineBrigade", "LineBrigade"});
    const auto drop = [&](const TGroup& on) {
        DropUnits(fleet, {1}, on.StartSubSpace, &Counter(on));
        EXPECT_EQ(fleet.Count(), 3);
        return Screen.Status.Text;
    };
    EXPECT_EQ(drop(ships), strExcludingTransport);
    EXPECT_EQ(drop(coming), strExcludingTransport) << "nobody waits in the water";
    Drop(Counter(fleet), waters);
    EXPECT_EQ(drop(army), strNoLandMoveAfterFleet);
}

TEST_F(DropOrders, AFleetThatIsToldToStayStillWaitsForThoseWhoBoardItOrLand) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    for (const bool lands : {false, true})
        for (const bool isDropped : {false, true}) {
            TGroup& fleet = Raise("CDV", Gulf, {"Transports", "LineBrigade"});
            if (lands)
                DropUnits(fleet, {1}, Lockspan);
            else
                Drop(Counter(Raise("CDV", Millbend, {"LineBrigade"})), Gulf, &Counter(fleet));
            const TGroup* troops = fleet.GetLinkingGroup();
            ASSERT_TRUE(troops) << Screen.Status.Text;
            Drop(Counter(fleet), Rgn("LowerGulf"));
            ASSERT_TRUE(fleet.IsMoving());
            SetSelGroup(&fleet);
            if (isDropped)
                Drop(Counter(fleet), Gulf);
            else
                EndMarchAt(0);
            EXPECT_FALSE(fleet.IsMoving());
            EXPECT_EQ(fleet.GetLinkingGroup(), troops);
            EXPECT_EQ(troops->EndSubSpace, lands ? Lockspan : Gulf);
        }
}

TEST_F(DropOrders, AFleetReachesAnArmyInAPortByTheHarbour) {
    const int port = Rgn("Sandstep");
    SettleNations();
    TGroup &army = Raise("CDV", port, {"LineBrigade"}),
           &fleet = Raise("CDV", Rgn("SouthernShore"), {"Transports", "LineBrigade"});
    Drop(Counter(fleet), port, &Counter(army));
    EXPECT_EQ(fleet.EndSubSpace, port) << "a landing takes longer, and any battle stops it";
}

TEST_F(DropOrders, AFleetThatOthersComeToJoinTakesItsTroopsAboardFirst) {
    Own("CDV", Lockspan);
    const int ships = Raise("CDV", Gulf, {"Transports"}).GetUnit(0)->UID,
              others = Raise("CDV", Rgn("LowerGulf"), {"Transports"}).GetUnit(0)->UID,
              troops = Raise("CDV", Lockspan, {"LineBrigade"}).GetUnit(0)->UID;
    const std::string file = StartGame();
    SetDisplay(&Recorder);
    Drop(Counter(ForceOf(others)), Gulf);
    Drop(Counter(ForceOf(ships)), Rgn("LowerGulf"), &Counter(ForceOf(others)));
    ASSERT_THAT(Screen.Status.Text, testing::HasSubstr(" will wait for "));
    Drop(Counter(ForceOf(troops)), Gulf, &Counter(ForceOf(ships)));
    ASSERT_TRUE(HostTurn());
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(file));
    EXPECT_EQ(&ForceOf(troops), &ForceOf(ships));
    EXPECT_EQ(&ForceOf(others), &ForceOf(ships));
}

TEST_F(DropOrders, TroopsWhoLeaveTheirBoatsOnARiverBoardAFleetBesideThem) {
    TGroup &fleet = Raise("CDV", Gulf, {"Transports"}), &troops = Raise("CDV", Rgn("LongRiver"), {"LineBrigade"});
    Drop(Counter(troops), Gulf, &Counter(fleet));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(" will board "));
    EXPECT_TRUE(troops.IsBeingLoaded());
}

TEST_F(DropOrders, TroopsWhoMayNotSetFootBesideACanalAreToldThatTheyStayAboard) {
    const int canal = Rgn("Cutwater");
    SettleNations();
    DeclareWar("CDV", "STU");
    TGroup& fleet = Raise("CDV", canal, {"Transports", "LineBrigade", "LineBrigade"});
    DropUnits(fleet, {1}, Rgn("Gatehorn"));
    EXPECT_EQ(Screen.Status.Text, strExcludingTransport);
    EXPECT_EQ(fleet.Count(), 3);
}

TEST_F(DropOrders, TroopsThatBoardOrLandAreToldWhereABattleWouldStopThem) {
    FoWActivated = false;
    Own("CDV", Lockspan);
    DeclareWar("CDV", "MRV");
    TGroup &troops = Raise("CDV", Lockspan, {"LineBrigade"}), &fleet = Raise("CDV", Gulf, {"Transports"});
    const auto board = [&] {
        if (troops.IsMoving()) troops.CancelMove();
        Drop(Counter(troops), Gulf, &Counter(fleet));
        EXPECT_TRUE(troops.IsBeingLoaded());
        return Screen.Status.Text;
    };
    EXPECT_THAT(board(), testing::Not(testing::HasSubstr("any battle")));
    Raise("MRV", Lockspan, {"MrvLineBrigade"});
    for (const int posture : {Posture::Defensive, Posture::Offensive}) {
        troops.SetPosture(posture);
        EXPECT_THAT(board(), testing::EndsWith("Enemies are in Lockspan: any battle there stops the boarding."));
    }
    troops.SetPosture(Posture::Defensive);
    troops.SetSpecOrder(SpecialOrder::EvadeCombat, true);
    EXPECT_THAT(board(), testing::Not(testing::HasSubstr("any battle")));
    Raise("MRV", Gulf, {"MrvTransports"});
    EXPECT_THAT(board(), testing::HasSubstr("Enemies are in Upper Gulf: any battle there stops the boarding"));

    DropUnits(Raise("CDV", Gulf, {"Transports", "LineBrigade"}), {1}, Lockspan);
    ASSERT_TRUE(GetSelGroup()->IsToBeUnloaded());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("any battle there stops the landing"));
}

TEST_F(DropOrders, TroopsWhomAMonthAtSeaWouldTireAreWarned) {
    Own("CDV", Lockspan);
    Build("CDV", Lockspan, "Harbor");
    rulNationalMorale = -1; // which would halve it all
    const int strait = Rgn("TheNarrows");
    const auto isWarned = [&](const TGroup& force, int region, const TThing* on = nullptr) {
        Drop(Counter(force), region, on);
        EXPECT_TRUE(force.IsMoving());
        return ContainsStr(Screen.Status.Text, " days at sea will cost the troops of ");
    };
    for (const int posture : {Posture::Offensive, Posture::Defensive, Posture::Passive}) {
        const bool rests = posture == Posture::Passive;
        TGroup &troops = Raise("CDV", Lockspan, {"LineBrigade"}), &fleet = Raise("CDV", Gulf, {"Transports"});
        fleet.SetPosture(posture);
        EXPECT_FALSE(isWarned(fleet, strait)) << "nobody is aboard";
        fleet.CancelMove();
        EXPECT_EQ(isWarned(troops, Gulf, &Counter(fleet)), !rests);

        TSubUnit& element = *troops.GetUnit(0)->GetSubUnit(0);
        const double forecast = element.ForecastDailyRecovery(fleet, Gulf);
        troops.CancelMove();
        fleet.AddGroup(troops, FreeEmpty::Yes);
        fleet.Update(UpdateLevel::Full);
        element.SetCohesion(10);
        EXPECT_DOUBLE_EQ(element.GetDailyCohesionRecovery(), forecast);
        EXPECT_EQ(forecast > 0, rests);

        EXPECT_EQ(isWarned(fleet, strait), !rests);
        fleet.CancelMove();
        EXPECT_FALSE(isWarned(fleet, Lockspan)) << "they rest in harbour";
    }
}

TEST_F(DropOrders, WhoeverShipsTroopsIntoABesiegedPortIsToldThatTheyWillBeInside) {
    Own("CDV", Lockspan);
    Build("CDV", Lockspan, "City");
    Build("CDV", Lockspan, "Harbor");
    Raise("CDV", Lockspan, {"LineBrigade"}).SetInStructure(true);
    TGroup &relief = Raise("CDV", Gulf, {"Transports", "LineBrigade"}), &empty = Raise("CDV", Gulf, {"Transports"});
    const auto isTold = [&](TGroup& fleet) {
        Drop(Counter(fleet), Lockspan);
        EXPECT_EQ(fleet.EndSubSpace, Lockspan);
        return ContainsStr(Screen.Status.Text, "the troops will be inside its walls");
    };
    EXPECT_FALSE(isTold(relief)) << "nobody besieges it";
    DeclareWar("CDV", "MRV");
    Raise("MRV", Lockspan, {"MrvLineBrigade", "MrvLineBrigade"}).SetPosture(Posture::Offensive);
    EXPECT_TRUE(isTold(relief));
    EXPECT_FALSE(isTold(empty));
}

TEST_F(DropOrders, AFleetLandsItsTroopsBesideAnEnemysCanalAndLiesInThatOfAnyoneElse) {
    const int canal = Rgn("Cutwater");
    Own("MRV", canal);
    Build("MRV", canal, "Canal");
    const auto sendFleet = [&] {
        TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Transports", "LineBrigade"});
        Drop(Counter(fleet), canal);
        return &fleet;
    };
    const TGroup* visitor = sendFleet();
    EXPECT_EQ(visitor->EndSubSpace, canal);
    EXPECT_EQ(visitor->Count(), 2);

    // Our army there keeps it open, so that the fleet could sail in.
    DeclareWar("CDV", "MRV");
    Raise("CDV", canal, {"LineBrigade"});
    const TGroup* invader = sendFleet();
    EXPECT_FALSE(invader->IsMoving());
    EXPECT_EQ(invader->Count(), 1);
    EXPECT_TRUE(GetSelGroup()->IsToBeUnloaded());
    EXPECT_EQ(GetSelGroup()->EndSubSpace, canal);
}

/// It lies over the water, as the mouse does then.
TEST_F(DropOrders, WhoIsDroppedOnTheSignOfAnEnemysHarbourLandsThere) {
    Own("MRV", Lockspan);
    Build("MRV", Lockspan, "City");
    const TStructure& harbour = Build("MRV", Lockspan, "Harbor");
    DeclareWar("CDV", "MRV");
    for (const bool isWhole : {true, false}) {
        TGroup& fleet = Raise("CDV", Gulf, {"Transports", "LineBrigade", "LineBrigade"});
        const TThing& sign = Picture(harbour, "MRV");
        isWhole ? Drop(Counter(fleet), Gulf, &sign) : DropUnits(fleet, {1}, Gulf, &sign);
        EXPECT_EQ(GetSelGroup()->EndSubSpace, Lockspan) << Screen.Status.Text;
        EXPECT_TRUE(GetSelGroup()->IsToBeUnloaded());
    }
}

TEST_F(DropOrders, AFleetSailsToAShoreThatIsFarAwayAndLandsItsTroopsThere) {
    Own("CDV", Lockspan);
    const int start = Rgn("WesternShore");
    TGroup& fleet = Raise("CDV", start, {"Transports", "LineBrigade"});
    Drop(Counter(fleet), Lockspan);
    EXPECT_TRUE(RegionDefs.RegionAreLinked(fleet.EndSubSpace, Lockspan));
    EXPECT_EQ(fleet.Count(), 2);
    EXPECT_TRUE(fleet.HasSpecOrder(SpecialOrder::DistantUnload));
    EXPECT_EQ(fleet.StratRedeployTarget, Lockspan);

    // Another shore is no stop on the way to this one.
    const TIntList way = fleet.Path;
    Own("CDV", Rgn("Lanternbay"));
    Drop(Counter(fleet), Rgn("Lanternbay"));
    EXPECT_EQ(fleet.StratRedeployTarget, Rgn("Lanternbay"));
    Drop(Counter(fleet), Lockspan);
    EXPECT_EQ(fleet.Path, way);

    // Sent elsewhere, it keeps them.
    Drop(Counter(fleet), start);
    Drop(Counter(fleet), Rgn("NorthernChannel"));
    EXPECT_FALSE(fleet.HasSpecOrder(SpecialOrder::DistantUnload));

    // The player is still choosing the shore.
    Drop(Counter(fleet), start);
    fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
    Drop(Counter(fleet), Rgn("NorthernChannel"));
    EXPECT_TRUE(fleet.HasSpecOrder(SpecialOrder::DistantUnload));

    TGroup& farOut = Raise("CDV", Rgn("MiddleOcean"), {"Transports", "LineBrigade"});
    DropUnits(farOut, {1}, Lockspan);
    EXPECT_EQ(Screen.Status.Text, "Troops land only on a shore beside their fleet.");
    EXPECT_EQ(farOut.Count(), 2);
}

TEST_F(DropOrders, AFleetIsToldWhoseGunsItWillPass) {
    const int shore = Rgn("Gatehorn");
    Own("STU", shore);
    Build("STU", shore, "Fort");
    const TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Frigates"});
    const auto isTold = [&](const char* goal) {
        Drop(Counter(fleet), Rgn(goal));
        EXPECT_TRUE(fleet.IsMoving());
        return ContainsStr(Screen.Status.Text, "may fire on us between Lower Gulf and The Narrows");
    };
    EXPECT_FALSE(isTold("TheNarrows")) << "there is peace";
    Drop(Counter(fleet), fleet.StartSubSpace);
    Nation("CDV").CreatePlanObject(Nation("STU"), Id("dplDeclareWar"));
    EXPECT_TRUE(isTold("TheNarrows")) << "war begins before it sails";
    Drop(Counter(fleet), fleet.StartSubSpace);
    DeclareWar("CDV", "STU");
    EXPECT_TRUE(isTold("TheNarrows"));
    Drop(Counter(fleet), fleet.StartSubSpace);
    EXPECT_FALSE(isTold("UpperGulf"));
}

TEST_F(DropOrders, OrdersThatAFleetCannotCarryOut) {
    Own("CDV", Lockspan);
    TGroup& fleet = Raise("CDV", Gulf, {"Transports"});
    TGroup& army = Raise("CDV", Lockspan,
                         {"SiegeBattery", "SiegeBattery", "SiegeBattery", "SiegeBattery", "FieldBattery",
                          "GuardBrigade", "LineBrigade", "LineBrigade", "LineBrigade", "LineBrigade"});
    Drop(Counter(army), Gulf, &Counter(fleet));
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("The fleet cannot carry so many troops. "));
    EXPECT_EQ(army.LinkedGroupUID, NoUID);

    // The troops on a fleet drown when all ships leave them.
    fleet.AddUnit(*army.GetUnit(6), UpdateLevel::Full);
    DropUnits(fleet, {0}, Gulf);
    EXPECT_EQ(Screen.Status.Text, "These troops cannot leave their transports here.");
    EXPECT_EQ(fleet.Count(), 2);
}

TEST_F(DropOrders, WhoeverIsToBoardAFleetGoesThereAsOneForce) {
    Own("CDV", Lockspan);
    TGroup &troops = Raise("CDV", Lockspan, {"LineBrigade", "LineBrigade"}),
           &fleet = Raise("CDV", Gulf, {"Transports"});
    Drop(Counter(troops), Gulf, &Counter(fleet));
    ASSERT_TRUE(troops.IsBeingLoaded());
    DropUnits(troops, {1}, Gulf, &Counter(fleet));
    EXPECT_EQ(Screen.Status.Text, strOnlyOneNavGrpOp);
    EXPECT_EQ(fleet.GetLinkingGroup(), &troops);
    EXPECT_EQ(troops.Count(), 2);
}

TEST_F(DropOrders, ARefusedLandingLeavesTheChosenCardsAlone) {
    TGroup& fleet = Raise("CDV", Gulf, {"Frigates", "Transports", "LineBrigade", "LineBrigade"});
    ASSERT_TRUE(SendTo(fleet, Rgn("TheNarrows"))); // which comes before the landing
    for (const bool isWhole : {true, false}) {
        SetSelGroup(&fleet);
        const std::vector<TUnit*> chosen{fleet.GetUnit(3)}; // a brigade
        Screen.Selection.Units = chosen;
        Drop(isWhole ? Counter(fleet) : Plate(*chosen[0]), Lockspan);
        EXPECT_EQ(Screen.Status.Text, strNoLandMoveAfterFleet);
        EXPECT_EQ(fleet.Count(), 4);
        EXPECT_EQ(Screen.Selection.Units, chosen);
    }
}

TEST_F(DropOrders, AForceThatWillNotAttackIsNamed) {
    TGroup& guard = Raise("CDV", Millbend, {"Thornevale", "LineBrigade"});
    guard.GetCommanderUnit()->Activated = 0;
    SetSelGroup(&guard);
    SetPostureButton(PostureButton::Offensive);
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith(guard.GetName() + ": The commander hesitates"));
}

TEST_F(DropOrders, NobodyJoinsAForceThatCouldThenNotTravelAsOrdered) {
    Own("CDV", Lockspan);
    rulEconomyMode = RuleMode::Simple;
    TFaction& nation = *GameSim->PlayerFaction;
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &others = Raise("CDV", Lockspan, {"SiegeBattery"});
    nation.SetRail(army.GetShippingWeight());
    nation.SetTrspt(army.GetWeight());
    const auto join = [&] {
        nation.CalcTransportUse();
        Drop(Counter(others), Lockspan, &Counter(army));
        EXPECT_EQ(army.Count(), 1);
        return Screen.Status.Text;
    };
    army.SpecOrders = {SpecialOrder::RailMove};
    EXPECT_THAT(join(), testing::HasSubstr("not enough trains"));
    army.SpecOrders = {SpecialOrder::RiverTransport};
    EXPECT_THAT(join(), testing::HasSubstr("not enough river boats"));

    army.SpecOrders.clear();
    TGroup& fleet = Raise("CDV", Gulf, {"Transports"});
    Drop(Counter(army), Gulf, &Counter(fleet));
    ASSERT_TRUE(army.IsBeingLoaded());
    for (int battery = 0; battery < 10; ++battery) others.CreateUnit(Id("uniSiegeBattery"))->Reinforce();
    others.Update(UpdateLevel::Full);
    EXPECT_THAT(join(), testing::StartsWith("The fleet cannot carry so many troops. "));
}

TEST_F(DropOrders, InAHarbourTroopsBoardTheFinishedShipsThatHaveRoomAndFleetsStayApart) {
    Own("CDV", Lockspan);
    const TGameElt& harbor = Picture(Build("CDV", Lockspan, "Harbor"));
    Raise("CDV", Lockspan, {"Transports"}).GetUnit(0)->SetElementsMarked(true);
    const TGroup& warships = Raise("CDV", Lockspan, {"Frigates"});
    const TGroup& transports = Raise("CDV", Lockspan, {"Transports"});
    ASSERT_TRUE(warships.IsInHarbor());
    Drop(Counter(Raise("CDV", Lockspan, {"LineBrigade"})), Lockspan, &harbor);
    EXPECT_EQ(transports.Count(), 2) << Screen.Status.Text;

    TGroup& arriving = Raise("CDV", Gulf, {"Frigates"});
    Drop(Counter(arriving), Lockspan, &harbor);
    EXPECT_EQ(arriving.EndSubSpace, Lockspan);
    EXPECT_FALSE(arriving.HasInterceptTarget());
}

TEST_F(DropOrders, OfTheFleetsThatShareACounterTroopsBoardTheOneThatCanTakeThem) {
    Own("CDV", Lockspan);
    Build("CDV", Lockspan, "Harbor");
    for (const int region : {Gulf, Lockspan}) {
        TGroup &warships = Raise("CDV", region, {"Frigates"}), &locked = Raise("CDV", region, {"Transports"}),
               &transports = Raise("CDV", region, {"Transports"}), &troops = Raise("CDV", Lockspan, {"LineBrigade"});
        locked.SetTabOpen(true);
        EXPECT_EQ(&ChooseFleet(troops, warships), &transports);
        Drop(Counter(troops), region, &Counter(warships));
        EXPECT_TRUE(transports.Count() == 2 || troops.GetLinkingGroup() == &transports) << Screen.Status.Text;
    }
}

TEST_F(DropOrders, TroopsFromInlandAreSentToAFleetInItsHarbour) {
    const int inland = Rgn("Grainheart"), port = Rgn("Crownharbour");
    for (const int region : {inland, port}) Own("CDV", region);
    Build("CDV", port, "Harbor");
    TGroup& troops = Raise("CDV", inland, {"LineBrigade"});
    Drop(Counter(troops), port, &Counter(Raise("CDV", port, {"Transports"})));
    EXPECT_EQ(troops.EndSubSpace, port) << Screen.Status.Text;
}

TEST_F(DropOrders, AForceEntersTheTownAndLeavesIt) {
    Own("CDV", Lockspan);
    TStructure& town = Build("CDV", Lockspan, "City");
    TGroup& guard = Raise("CDV", Lockspan, {"LineBrigade"});
    const TGameElt& city = Picture(town);
    Drop(Counter(guard), Lockspan, &city);
    EXPECT_TRUE(guard.IsSheltered());
    Drop(Counter(guard), Gulf);
    EXPECT_TRUE(guard.IsSheltered()) << "a refused order leaves it where it was";
    Drop(Counter(guard), Lockspan);
    EXPECT_FALSE(guard.IsSheltered());

    Drop(Counter(guard), Lockspan, &city);
    guard.SetUnitsFixed(999);
    Drop(Counter(guard), Lockspan);
    EXPECT_EQ(Screen.Status.Text, "This force is held in place.");
    EXPECT_TRUE(guard.IsSheltered());
}

TEST_F(DropOrders, AForceInATownShowsWhatItIsWorthThere) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    const TStructure& town = Build("CDV", Lockspan, "City");
    TGroup& guard = Raise("CDV", Lockspan, {"LineBrigade"});
    const TGameElt& city = Picture(town);
    // Gives the strength worked out before: it changes only when an order has it worked out anew.
    const auto tire = [&](int percent) {
        for (TSubUnit* element : guard.Elements()) element->SetCohesionPercent(percent);
        return guard.GetStrength();
    };
    const int fresh = tire(50);
    Drop(Counter(guard), Lockspan, &city);
    EXPECT_LT(guard.GetStrength(), fresh);

    guard.Turn.InStructureAtStart = true;
    Drop(Counter(guard), Millbend);
    ASSERT_TRUE(guard.IsMoving()) << Screen.Status.Text;
    const int tired = tire(25);
    guard.RemoveLastWaypoint();
    EXPECT_LT(guard.GetStrength(), tired);
}

TEST_F(DropOrders, TroopsInTrainingAreNotSentToTheSea) {
    Own("CDV", Lockspan);
    TGroup& recruits = Raise("CDV", Lockspan, {"CavalryBrigade"});
    Train(recruits);
    Drop(Counter(recruits), Millbend);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("is still in training"));
    EXPECT_FALSE(recruits.IsMoving());

    // Whoever takes them in can't leave either.
    TGroup& army = Raise("CDV", Lockspan, {"LineBrigade"});
    Drop(Counter(recruits), Lockspan, &Counter(army));
    EXPECT_THAT(Screen.Status.Text,
                testing::AllOf(testing::HasSubstr(" joined "), testing::HasSubstr("still in training")));
    Drop(Counter(army), Millbend);
    EXPECT_EQ(Screen.Status.Text, GetFixedText(army));
    EXPECT_FALSE(army.IsMoving());
}

TEST_F(DropOrders, WhoeverIsDetachedInATownKeepsItsTrenches) {
    Own("CDV", Lockspan);
    const TStructure& town = Build("CDV", Lockspan, "City");
    TGroup& garrison = Raise("CDV", Lockspan, {"LineBrigade", "FieldBattery"});
    garrison.SetInStructure(true);
    garrison.SetEntrenchment(2);
    garrison.Turn.InStructureAtStart = true;
    garrison.Turn.EntrenchmentAtStart = 2;
    DropUnits(garrison, {1}, Lockspan, &Picture(town));
    const TGroup& battery = *GetSelGroup();
    ASSERT_NE(&battery, &garrison);
    EXPECT_TRUE(battery.IsSheltered());
    EXPECT_EQ(battery.Entrenchment, 2);
}

TEST_F(DropOrders, WhoeverIsUsedUpByItsWorksDoesNotMarch) {
    Own("CDV", Millbend);
    Nation("CDV").SetMoney(100);
    Nation("CDV").ChangeStructurePool(Id("stcDepot"), 1);
    TGroup& wagons = Raise("CDV", Millbend, {"SupplyTrain"});
    SetSelGroup(&wagons);
    Drop(Counter(wagons), Lockspan);
    ASSERT_TRUE(wagons.IsMoving());
    SetSpecOrder(SpecialOrder::BuildDepot, true);
    ASSERT_TRUE(wagons.HasSpecOrder(SpecialOrder::BuildDepot));
    EXPECT_FALSE(wagons.IsMoving());

    Drop(Counter(wagons), Lockspan);
    EXPECT_FALSE(wagons.IsMoving());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("used up"));

    Nation("CDV").ChangeStructurePool(Id("stcFort"), 1);
    Nation("CDV").SetWSU(100);
    TGroup& column = Raise("CDV", Millbend, {"SupplyTrain", "FieldBattery"});
    EXPECT_THAT(TellOrder(DecideOrder(column, SpecialOrder::BuildFort)), testing::HasSubstr("Field Battery"))
        << "who has siege guns as well wants to know which are lost";
    SetSelGroup(&column);
    Drop(Counter(column), Lockspan);
    SetSpecOrder(SpecialOrder::BuildDepot, true);
    EXPECT_TRUE(column.IsMoving()) << "the battery is left";
    SetSpecOrder(SpecialOrder::BuildFort, true);
    EXPECT_FALSE(column.IsMoving());
    const auto suppliesLeft = [] { return Nation("CDV").GetBalanceValue(AssetMerchandise[Asset::WSU]); };
    EXPECT_LT(suppliesLeft(), 100) << "the bar shows what it takes";
    DropUnits(column, {0}, Millbend);
    EXPECT_FALSE(column.HasSpecOrder(SpecialOrder::BuildFort)) << "its battery has been detached";
    EXPECT_TRUE(column.HasSpecOrder(SpecialOrder::BuildDepot));
    EXPECT_EQ(suppliesLeft(), 100);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("(fort), and the order is taken back"));
}

TEST_F(DropOrders, WhoJoinsAnotherReadsWhatHeGivesUp) {
    Own("CDV", Millbend);
    Nation("CDV").SetMoney(100);
    Nation("CDV").ChangeStructurePool(Id("stcDepot"), 1);
    TGroup &column = Raise("CDV", Millbend, {"SupplyTrain", "FieldBattery", "LineBrigade"}),
           &guard = Raise("CDV", Millbend, {"LineBrigade"});
    SetSelGroup(&column);
    SetSpecOrder(SpecialOrder::BuildDepot, true);
    column.Entrenchment = 2;
    guard.Entrenchment = 1;
    DropUnits(column, {0}, Millbend, &Counter(guard));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("Given up for that: trenches."));
    EXPECT_TRUE(column.HasSpecOrder(SpecialOrder::BuildDepot));
    Drop(Counter(column), Millbend, &Counter(guard));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("Given up for that: depot, trenches."));
    TGroup& recruits = Raise("CDV", Millbend, {"LineBrigade"});
    Train(recruits);
    recruits.Entrenchment = 2;
    Drop(Counter(recruits), Millbend, &Counter(guard));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("still in training"));
    EXPECT_THAT(Screen.Status.Text, testing::Not(testing::HasSubstr("trenches"))) << "recruits have dug none";
}

TEST_F(DropOrders, ACorpsReadsWhenItLeavesItsArmy) {
    Own("CDV", Lockspan);
    const TGameElt& harbor = Picture(Build("CDV", Lockspan, "Harbor"));
    TGroup& army = Raise("CDV", Lockspan, {"Marshal", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    TGroup* corps[4];
    for (TGroup*& each : corps) {
        each = &Raise("CDV", Lockspan, {"General", "LineBrigade"});
        ASSERT_EQ(each->CreateHQStack(&army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
    }
    const std::string leaves = Concat("Given up for that: its place in ", army.GetName(), ".");
    Drop(Counter(*corps[0]), Lockspan, &Counter(*corps[1]));
    EXPECT_THAT(Screen.Status.Text, testing::Not(testing::HasSubstr("Given up")));
    Drop(Counter(*corps[1]), Lockspan, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::Not(testing::HasSubstr("Given up")));
    Drop(Counter(*corps[2]), Gulf, &Counter(Raise("CDV", Gulf, {"Transports"})));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith(leaves));
    Raise("CDV", Lockspan, {"Transports"});
    Drop(Counter(*corps[3]), Lockspan, &harbor);
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith(leaves));
}

TEST_F(DropOrders, AFleetThatIsSentHomeShellsTheCoastNoMore) {
    Own("CDV", Lockspan);
    Build("CDV", Lockspan, "Harbor");
    TGroup& fleet = Raise("CDV", Rgn("TheNarrows"), {"Frigates"});
    fleet.SetSpecOrder(SpecialOrder::Bombard, true);
    Drop(Counter(fleet), Gulf);
    ASSERT_TRUE(fleet.IsMoving());
    EXPECT_TRUE(fleet.HasSpecOrder(SpecialOrder::Bombard)) << "there it may fire as well";
    Drop(Counter(fleet), Lockspan);
    ASSERT_EQ(fleet.EndSubSpace, Lockspan);
    EXPECT_FALSE(fleet.HasSpecOrder(SpecialOrder::Bombard));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Given up for that: shelling of the coast."));
}

TEST_F(DropOrders, AFleetThatIsSentAwayStillIntercepts) {
    for (const int shore : {Lockspan, Millbend}) Own("CDV", shore);
    Build("CDV", Lockspan, "Harbor");
    for (const int goal : {Gulf, Lockspan, Millbend}) {
        TGroup& fleet = Raise("CDV", Rgn("TheNarrows"), {"Frigates", "Transports", "LineBrigade"});
        fleet.SetSpecOrder(SpecialOrder::NavalIntercept, true);
        Drop(Counter(fleet), goal);
        ASSERT_TRUE(fleet.IsMoving()) << Screen.Status.Text;
        EXPECT_TRUE(fleet.HasSpecOrder(SpecialOrder::NavalIntercept)) << goal;
    }
}

TEST_F(DropOrders, AFleetIsToldWhichCoastsItsGunsReach) {
    TGroup& fleet = Raise("CDV", Rgn("WarmOcean"), {"Frigates"});
    const auto hint = [&] { return TellOrder(DecideOrder(fleet, SpecialOrder::Bombard)); };
    EXPECT_THAT(hint(), testing::EndsWith("From Warm Ocean no coast is in range."));
    Drop(Counter(fleet), Rgn("TheNarrows"));
    ASSERT_TRUE(fleet.IsMoving());
    EXPECT_THAT(hint(), testing::EndsWith("In range from The Narrows: Gatehorn, Straitguard."));
}

TEST_F(DropOrders, AForceThatIsNamedAfterItsNewLeaderIsToldByBothNames) {
    Own("CDV", Millbend);
    TGroup &leader = Raise("CDV", Millbend, {"General"}), &brigade = Raise("CDV", Millbend, {"LineBrigade"});
    const std::string before = brigade.GetName(), joining = leader.GetName();
    Drop(Counter(leader), Millbend, &Counter(brigade));
    ASSERT_NE(brigade.GetName(), before);
    EXPECT_EQ(Screen.Status.Text,
              Concat(joining, " joined ", before, " in Millbend. They are now called ", brigade.GetName(), "."));
}

TEST_F(DropOrders, AnArmyThatJoinsASmallerForceKeepsItsName) {
    Own("CDV", Millbend);
    TGroup &army = Raise("CDV", Millbend, {"General", "LineBrigade", "LineBrigade"}),
           &engineers = Raise("CDV", Millbend, {"LineBrigade"});
    army.Name = "First Army";
    army.DebugName = Concat("First Army|", army.GetCommander()->GetName(), '|', Millbend, "|3|");
    const std::string joined = engineers.GetName();
    Drop(Counter(army), Millbend, &Counter(engineers));
    EXPECT_EQ(engineers.GetName(), "First Army");
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith(Concat(joined, " joined First Army in Millbend.")));
}

TEST_F(DropOrders, WhoeverTakesInMoreThanItsGeneralCommandsReadsHowMuchWorseItFights) {
    Own("CDV", Millbend);
    TGroup& army = Raise("CDV", Millbend, {"General", "LineBrigade"});
    ASSERT_EQ(army.GetStackCmdPenaltyDefault(), 0);
    Drop(Counter(Raise("CDV", Millbend, {"LineBrigade", "LineBrigade", "LineBrigade"})), Millbend, &Counter(army));
    const int penalty = army.GetStackCmdPenaltyDefault();
    EXPECT_GT(penalty, 0);
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith(Concat(army.GetName(), " now fights ", penalty,
                                                             "% worse: it needs ", army.GetCommandNeed(),
                                                             " in command, and has ", army.GetCommandCapacity(), ".")));
}

TEST_F(DropOrders, CorpsInStepMarchOnOnlyWhileTheirHeadquartersLeadsThem) {
    Own("CDV", Lockspan);
    Own("CDV", Millbend);
    TGroup *army = nullptr, *corps = nullptr, *second = nullptr;
    const auto form = [&] {
        army = &Raise("CDV", Lockspan, {"Marshal", "LineBrigade", "FieldBattery"});
        ASSERT_TRUE(army->CreateGHQStack());
        for (TGroup** each : {&corps, &second}) {
            *each = &Raise("CDV", Lockspan, {"General", "LineBrigade"});
            ASSERT_EQ((*each)->CreateHQStack(army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
        }
        army->SetSpecOrder(SpecialOrder::SynchMove, true);
        Drop(Counter(*army), Millbend);
        ASSERT_EQ(corps->EndSubSpace, Millbend);
        ASSERT_EQ(second->EndSubSpace, Millbend);
    };
    const auto join = [&](TGroup& force) { Drop(Counter(*army), Lockspan, &Counter(force)); };
    const struct {
        const char* Case;
        std::function<void()> Act;
        const char* ToldOfStaying;
    } cases[] = {
        {"it boards a fleet offshore",
         [&] { Drop(Counter(*army), Gulf, &Counter(Raise("CDV", Gulf, {"Transports"}))); }, "cannot follow"},
        {"it joins a force that stands", [&] { join(Raise("CDV", Lockspan, {"LineBrigade"})); }, "and they stay"},
        {"it joins another corps in step", [&] { join(*second); }, nullptr},
        {"its general stays alone", [&] { DropUnits(*army, {0}, Lockspan); }, "and they stay"},
        {"its general can't go to sea", [&] { DropUnits(*army, {0}, Gulf); }, nullptr},
        {"a battery stays", [&] { DropUnits(*army, {2}, Lockspan); }, nullptr},
        {"its march is taken back", [&] { EndMarchAt(0); }, "cancelled"},
        {"recruits join it",
         [&] {
             TGroup& recruits = Raise("CDV", Lockspan, {"LineBrigade"});
             Train(recruits);
             Drop(Counter(recruits), Lockspan, &Counter(*army));
         },
         "Given up for that: march in step."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        ASSERT_NO_FATAL_FAILURE(form());
        c.Act();
        const bool goOn = !c.ToldOfStaying;
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(goOn ? "" : c.ToldOfStaying));
        EXPECT_EQ(corps->EndSubSpace, goOn ? Millbend : Lockspan);
        EXPECT_EQ(corps->HasSpecOrder(SpecialOrder::SynchMove), goOn);
        for (TGroup* group : Nation("CDV").Groups.Snapshot()) Nation("CDV").KillGroup(*group, KillWhen::Always);
    }
}

TEST_F(DropOrders, AHeadquartersTakesAlongOnlyCorpsThatCanGoWhereItGoes) {
    Own("CDV", Lockspan);
    TGroup& army = Raise("CDV", Lockspan, {"Marshal", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    TGroup *corps[3], &fleet = Raise("CDV", Gulf, {"Transports"}), &other = Raise("CDV", Gulf, {"Transports"});
    for (TGroup*& each : corps) {
        each = &Raise("CDV", Lockspan, {"General", "LineBrigade"});
        ASSERT_EQ(each->CreateHQStack(&army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
    }
    auto& [boards, evades, rests] = corps;
    Drop(Counter(*boards), Gulf, &Counter(fleet));
    evades->SetROE(Engagement::Evasive);
    evades->InterceptFactionUID = fleet.FactionUID;
    evades->InterceptUnitUID = fleet.GetUnit(0)->UID;
    rests->SetPosture(Posture::Passive);
    rests->SetROE(Engagement::Evasive);
    army.SetSpecOrder(SpecialOrder::SynchMove, true);
    Drop(Counter(army), Millbend);
    EXPECT_EQ(boards->EndSubSpace, Gulf);
    EXPECT_EQ(evades->EndSubSpace, Millbend);
    EXPECT_EQ(evades->GetROE(), Engagement::Evasive);
    EXPECT_EQ(rests->GetROE(), army.GetROE());

    EXPECT_FALSE(evades->HasInterceptTarget()) << "the army has none";

    const int ferrygate = Rgn("Ferrygate");
    Own("CDV", ferrygate);
    Drop(Counter(army), ferrygate);
    ASSERT_EQ(rests->EndSubSpace, ferrygate);
    Drop(Counter(*evades), Lockspan);
    EndMarchAt(1);
    EXPECT_EQ(rests->Path, army.Path);
    EXPECT_TRUE(army.IsMoving());
    EXPECT_FALSE(evades->IsMoving()) << "it has been called back before";

    Drop(Counter(army), Gulf, &Counter(other));
    ASSERT_EQ(army.EndSubSpace, Gulf);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat(army.GetName(), " goes where these cannot follow: ")));
    EXPECT_FALSE(evades->IsMoving() || rests->IsMoving());
}

TEST_F(DropOrders, ACorpsThatLeavesItsTownInStepIsNamedAndStaysWhenDroppedOnIt) {
    Own("CDV", Lockspan);
    Own("CDV", Millbend);
    const TStructure& town = Build("CDV", Lockspan, "City");
    TGroup& army = Raise("CDV", Lockspan, {"Marshal", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    TGroup& corps = Raise("CDV", Lockspan, {"General", "LineBrigade"});
    ASSERT_EQ(corps.CreateHQStack(&army, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);
    corps.SetInStructure(true);
    army.SetSpecOrder(SpecialOrder::SynchMove, true);
    Drop(Counter(army), Millbend);
    ASSERT_EQ(corps.EndSubSpace, Millbend);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat("these leave ", town.Name, ": ", corps.GetName(), ".")));

    Drop(Counter(corps), Lockspan, &Picture(town, "CDV"));
    EXPECT_FALSE(corps.IsMoving());
    EXPECT_TRUE(corps.IsSheltered());
    EXPECT_TRUE(army.IsMoving());
}

TEST_F(DropOrders, WhoTakesNoOrders) {
    Own("CDV", Lockspan);
    TGroup& own = Raise("CDV", Lockspan, {"LineBrigade"});
    TGroup& foreign = Raise("ORM", Rgn("Riverseat"), {"LineBrigade"});
    Drop(Counter(foreign), Rgn("Lanternbay"));
    EXPECT_FALSE(foreign.IsMoving());

    // An ally's can be looked at, and no more.
    rulDiplomacyMode = 1;
    Nation("CDV").AlterRelationship(Nation("STU"), 100, RelationChange::Set);
    ASSERT_TRUE(Nation("CDV").IsAllyOf(Nation("STU")));
    TGroup& ally = Raise("STU", Lockspan, {"LineBrigade"});
    SelectGameElt(Counter(ally));
    EXPECT_EQ(GetSelGroup(), &ally);
    Drop(Counter(ally), Millbend);
    SetSpecOrder(SpecialOrder::EvadeCombat, true);
    EXPECT_FALSE(ally.IsMoving());
    EXPECT_FALSE(ally.HasAnySpecOrder());

    GameSim->Host->Hosting = true;
    Drop(Counter(own), Millbend);
    GameSim->Host->Hosting = false;
    EXPECT_FALSE(own.IsMoving());

    rulExploration = 1;
    Nation("CDV").SetRegionUnknown(Millbend);
    Drop(Counter(own), Millbend);
    EXPECT_FALSE(own.IsMoving());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("unexplored"));
}

TEST_F(DropOrders, PatrolsMayHoldAnArmyAlsoFromBehindWalls) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    Nation("CDV").Regions->At(Millbend).SetControl(0);
    DeclareWar("CDV", "MRV");
    const auto mayBeHeld = [&] { return GetUnmetControlNeed(Raise("CDV", Lockspan, {"LineBrigade"}), Millbend) > 0; };
    EXPECT_FALSE(mayBeHeld());
    TListGroups patrols;
    for (int patrol = 0; patrol < 40; ++patrol) patrols.push_back(&Raise("MRV", Lockspan, {"CavalryBrigade"}));
    EXPECT_TRUE(mayBeHeld());
    for (TGroup* patrol : patrols) patrol->SetInStructure(true);
    EXPECT_TRUE(mayBeHeld()) << "they may come out again";
}

TEST_F(DropOrders, ThoseBehindWallsHinderAsForecastOnceTheyComeOut) {
    Own("CDV", Lockspan);
    DeclareWar("CDV", "MRV");
    TGroup& army = Raise("CDV", Lockspan, {"LineBrigade"});
    TListGroups garrison;
    for (int patrol = 0; patrol < 8; ++patrol) garrison.push_back(&Raise("MRV", Lockspan, {"CavalryBrigade"}));
    const auto move = [&](bool inside) {
        for (TGroup* patrol : garrison) patrol->SetInStructure(inside);
        army.ResetCaches();
    };
    std::set<int> needs;
    for (const int control : {0, 40, 80}) {
        Nation("MRV").Regions->At(Lockspan).SetControl(control);
        GameSim->Regions->Update(Lockspan);
        move(true);
        const int patrols = GetPatrolAfterSally(army), need = GetNeedAfterSally(army);
        ASSERT_EQ(army.GetEnemyPatrol(), 0);
        EXPECT_THAT(DescribeMobility(army), testing::EndsWith(MarkNumber(patrols)));
        move(false);
        EXPECT_EQ(army.GetEnemyPatrol(), patrols);
        EXPECT_EQ(army.GetOpMobilityNeed(), need);
        needs.insert(need);
    }
    EXPECT_EQ(needs.size(), 3) << "control helps them";
}

TEST_F(DropOrders, ANewForceReadsAllThatAwaitsItOnItsMarch) {
    Own("CDV", Lockspan);
    Own("MRV", Millbend);
    DeclareWar("CDV", "MRV");
    DropUnits(Raise("CDV", Lockspan, {"LineBrigade", "LineBrigade"}), {1}, Rgn("Mistmoor"));
    for (const char* part : {"Formed: ", "will have to attack in Millbend", "will arrive with about"})
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(part));
}

TEST_F(DropOrders, WhoMarchesThroughSnowReadsWhatItCosts) {
    FoWActivated = false;
    Own("CDV", Lockspan);
    DeclareWar("CDV", "MRV");
    const TGroup& army = Raise("CDV", Lockspan, {"LineBrigade", "SiegeBattery"});
    const auto isTold = [&](int weather) {
        for (const int region : {Lockspan, Millbend}) GameSim->Weather->SetWeather(region, weather);
        Drop(Counter(army), Lockspan);
        Drop(Counter(army), Millbend);
        EXPECT_EQ(army.Path.Count(), 2);
        return ContainsStr(Screen.Status.Text, "will arrive with about");
    };
    EXPECT_FALSE(isTold(WeatherKind::Fair));
    EXPECT_TRUE(isTold(WeatherKind::VeryHarsh));
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    GameSim->Regions->Update(Millbend);
    EXPECT_TRUE(isTold(WeatherKind::VeryHarsh)) << "it meets the enemy in that state";
}

TEST_F(DropOrders, AnArmyAtAStraitThatTheEnemysShipsCloseIsToldSo) {
    Own("CDV", Rgn("Straitguard"));
    Own("MRV", Rgn("Gatehorn"));
    DeclareWar("CDV", "MRV");
    Raise("MRV", Rgn("TheNarrows"), {"MrvFrigates", "MrvFrigates"}).SetPosture(Posture::Offensive);
    TGroup& army = Raise("CDV", Rgn("Straitguard"), {"LineBrigade"});
    bloValueBySU_LinkCut = bloMaxPerc_LinkCut = 100;
    GameSim->Regions->GetItem(Rgn("Cutwater")).BlockState = Block::ByEvent; // the way round the gulf
    GameSim->CalcRegionCommons();
    Nation("CDV").RebuildPathfinderLinks();
    Drop(Counter(army), Rgn("Gatehorn"));
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("Enemy ships close the strait to Gatehorn."));
    EXPECT_EQ(GetStepCost(army, army.StartSubSpace, Rgn("Gatehorn")), Impassable) << "the hint of the region asks that";
    EXPECT_EQ(GetBarText(army, Rgn("Gatehorn")), "Enemy ships close the strait to Gatehorn.");
}

TEST_F(DropOrders, AnArmyInBoatsIsToldWhoseHomeWatersItPasses) {
    const int island = Rgn("Greathaven"), next = Rgn("Stormskerry"), port = Rgn("Sunhook");
    for (const int region : {island, next}) Own("CDV", region);
    Own("MRV", port);
    Build("MRV", port, "Harbor");
    rulRiverMove = true;
    rulEconomyMode = RuleMode::Simple;
    Nation("CDV").SetTrspt(100);
    TGroup& army = Raise("CDV", island, {"LineBrigade"});
    army.SetSpecOrder(SpecialOrder::RiverTransport, true);
    for (const bool isAtWar : {false, true}) {
        if (isAtWar) DeclareWar("CDV", "MRV");
        Drop(Counter(army), next);
        ASSERT_THAT(army.Path, ElementsAre(island, Rgn("HavenRoads"), next)) << Screen.Status.Text;
        EXPECT_EQ(ContainsStr(Screen.Status.Text, "pass Haven Roads, off the ports of"), isAtWar);
    }
}

TEST_F(DropOrders, AFleetIsToldOfTheIceThatShutsItIn) {
    Build("CDV", Lockspan, "Harbor");
    TGroup& fleet = Raise("CDV", Lockspan, {"BattleSquadron"});
    GameSim->Weather->SetWeather(Gulf, WeatherKind::VeryHarsh);
    Nation("CDV").RebuildPathfinderLinks();
    for (const int sea : {Gulf, Rgn("LowerGulf")}) {
        Drop(Counter(fleet), sea);
        EXPECT_EQ(Screen.Status.Text, "The fleet finds no way there: Upper Gulf is closed by ice.");
    }
}

TEST_F(DropOrders, AnArmyThatStandsInEnemyLandIsToldThatItWillHaveToAttackWhateverItsOrders) {
    Own("MRV", Millbend);
    DeclareWar("CDV", "MRV");
    const auto order = [this](std::string_view unit, PostureButton posture) {
        SetSelGroup(&Raise("CDV", Millbend, {unit}));
        Screen.Status.Text.clear();
        SetPostureButton(posture);
        return Screen.Status.Text;
    };
    EXPECT_THAT(order("LineBrigade", PostureButton::Defensive), testing::HasSubstr("will have to attack in Millbend"));
    EXPECT_THAT(order("LineBrigade", PostureButton::Passive), testing::Not(testing::HasSubstr("attack")));
    EXPECT_THAT(order("CavalryBrigade", PostureButton::Defensive), testing::Not(testing::HasSubstr("attack")));
    Nation("CDV").Regions->At(Millbend).SetControl(100);
    EXPECT_THAT(order("LineBrigade", PostureButton::Defensive), testing::Not(testing::HasSubstr("attack")));
}

TEST_F(DropOrders, WhoWasToRetreatAttacksInEarnestWhenHeIsTold) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    SetSelGroup(&army);
    for (const int before : {Engagement::AllOut, Engagement::Evasive}) {
        SetPostureButton(PostureButton::Defensive);
        army.SetROE(before);
        SetPostureButton(PostureButton::Assault);
        EXPECT_EQ(army.GetROE(), std::min(before, int{Engagement::Normal}));
    }
}

TEST_F(DropOrders, AnArmyThatIsToAttackIsToldOfAnEnemyWhomOnlyOthersFind) {
    Own("CDV", Lockspan);
    DeclareWar("CDV", "MRV");
    const TGroup& scouts = Raise("CDV", Lockspan, {"CavalryBrigade"});
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &raiders = Raise("MRV", Lockspan, {"LineBrigade"});
    ASSERT_GT(scouts.GetDetectLand(), army.GetDetectLand());
    const auto attack = [&](const TGroup& finder) {
        raiders.HideMod += finder.GetDetectLand() - raiders.GetHideValue(raiders.GetWeather());
        raiders.ResetCaches();
        SetSelGroup(&army);
        Screen.Status.Text.clear();
        SetPostureButton(PostureButton::Offensive);
        return Screen.Status.Text;
    };
    EXPECT_THAT(attack(army), testing::Not(testing::HasSubstr("cannot find")));
    EXPECT_THAT(attack(scouts), testing::HasSubstr("cannot find"));
}

TEST_F(DropOrders, WhoMarchesOffOnTheOffensiveIsToldThatHeFightsFirst) {
    for (const int region : {Millbend, Lockspan}) Own("CDV", region);
    DeclareWar("CDV", "MRV");
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &raiders = Raise("MRV", Millbend, {"LineBrigade"});
    const struct {
        PostureButton Posture;
        int Concealment; ///< beyond our scouts
        bool Fights;
    } cases[] = {{PostureButton::Offensive, 0, true},
                 {PostureButton::Offensive, 1, false},
                 {PostureButton::Defensive, 0, false}};
    for (const auto& [posture, concealment, fights] : cases) {
        raiders.HideMod += army.GetDetectLand() + concealment - raiders.GetHideValue(raiders.GetWeather());
        raiders.ResetCaches();
        SetSelGroup(&army);
        SetPostureButton(posture);
        Drop(Counter(army), Lockspan);
        ASSERT_TRUE(army.IsMoving());
        EXPECT_EQ(ContainsStr(Screen.Status.Text, "before it leaves"), fights) << Screen.Status.Text;
    }
    raiders.HideMod -= 1;
    raiders.ResetCaches();
    SetPostureButton(PostureButton::Offensive);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("before it leaves")) << "it was on the march already";
}

TEST_F(DropOrders, OnlyTroopsOfTheLineAreSaidToFightTheirWayIn) {
    const int shore = Rgn("Gatehorn"), water = Rgn("SouthernShore");
    Own("STU", shore);
    DeclareWar("CDV", "STU");
    for (const auto& [unit, fights] : {std::pair{"LineBrigade", true}, {"BomberWing", false}, {"SupplyTrain", false}}) {
        const TGroup& force = Raise("CDV", Lockspan, {unit});
        EXPECT_EQ(ContainsStr(GetForcedAttackText(force, water, shore), "however strong"), fights) << unit;
    }
}

TEST_F(DropOrders, AnArmyThatLeavesEnemyLandByShipNeedNotAttackThere) {
    const int shore = Rgn("Gatehorn"), water = Rgn("SouthernShore");
    Own("STU", shore);
    DeclareWar("CDV", "STU");
    TGroup &army = Raise("CDV", shore, {"LineBrigade"}), &fleet = Raise("CDV", water, {"Transports"});
    army.SetPosture(Posture::Defensive);
    EXPECT_THAT(GetForcedAttackText(army), testing::HasSubstr("will have to attack in Gatehorn"));
    army.MakeLinking(fleet);
    army.SetDestination(water);
    ASSERT_TRUE(army.PathExists(water));
    EXPECT_EQ(GetForcedAttackText(army), "");
}

TEST_F(DropOrders, AnArmyThatIsDroppedOnAnEnemyBesideItIsToldHowItAttacks) {
    Own("CDV", Lockspan);
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &raiders = Raise("MRV", Lockspan, {"CavalryBrigade"});
    Drop(Counter(army), Lockspan, &Counter(raiders));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("which is not ours.")) << "there is peace";
    DeclareWar("CDV", "MRV");
    Drop(Counter(army), Lockspan, &Counter(raiders));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("attacks only when it is on the offensive."));
}

TEST_F(DropOrders, AnArmyThatIsDroppedOnTheTownThatItBesiegesIsToldHowItStorms) {
    Own("MRV", Lockspan);
    DeclareWar("CDV", "MRV");
    const TGameElt& city = Picture(Build("MRV", Lockspan, "City"), "MRV");
    TGroup& army = Raise("CDV", Lockspan, {"LineBrigade"});
    Drop(Counter(army), Lockspan, &city);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("when its posture is \"Assault\""));
    EXPECT_FALSE(army.IsSheltered());
}

TEST_F(DropOrders, WhoHasEarnedAPromotionUnderAnotherIsOnlyPromotedInTheReport) {
    Own("CDV", Lockspan);
    TGroup& army = Raise("CDV", Lockspan, {"Harrowgate", "Foxleigh", "LineBrigade"});
    TUnit& junior = *army.GetUnit(army.GetCommanderUnit() == army.GetUnit(0) ? 1 : 0);
    TSubUnit& brigadier = *junior.GetLeader();
    brigadier.SeniorityMod = -brigadier.GetModel().Seniority;
    ASSERT_TRUE(brigadier.IsPromotable() && !army.GetCommander()->IsPromotable());
    SetSelGroup(&army);
    Screen.Selection.Units = {&junior};
    const auto tell = [&] { return TellOrder(DecideOrder(army, SpecialOrder::PromoteLeader)); };
    EXPECT_THAT(tell(), testing::HasSubstr("needs a command"));
    TogglePromotion(junior);
    EXPECT_THAT(ListPromoted(Nation("CDV")), ElementsAre(&brigadier));
    EXPECT_EQ(tell(), Concat("Promote ", brigadier.GetName(), "."));
    ToggleSpecOrder(SpecialOrder::PromoteLeader);
    EXPECT_THAT(ListPromoted(Nation("CDV")), testing::IsEmpty());

    TogglePromotion(*army.GetCommanderUnit());
    EXPECT_EQ(Screen.Status.Text, "This leader has not earned a promotion.");
    TSubUnit& general = *army.GetCommander();
    general.SeniorityMod = -general.GetModel().Seniority;
    Screen.Selection.Units = {army.GetCommanderUnit()};
    junior.Fixed = 1;
    army.ClearSpecOrderCache();
    EXPECT_EQ(tell(), "This force is held in place.");
}

TEST_F(DropOrders, NoForceHoldsAnOrderThatIsDoneAtOnce) {
    using namespace SpecialOrder;
    TGroup& force = Raise("CDV", Millbend, {"LineBrigade"});
    for (const int order : {CreateGHQ, DismissGHQ, AttachToGHQ, DetachFromGHQ, CombineUnits, SplitUnit}) {
        force.SpecOrders = {};
        force.SpecOrders.push_back(order); // as a file may say
        EXPECT_NE(TellOrder(DecideOrder(force, order)), "") << order;
        EXPECT_FALSE(DecideOrder(force, order).IsGiven()) << order;
    }
}

TEST_F(DropOrders, WhoCannotBeCombinedIsToldSoFirst) {
    Own("CDV", Lockspan);
    TGroup& group = Raise("CDV", Lockspan, {"LineBrigade", "LineBrigade"});
    SetSelGroup(&group);
    Screen.Selection.Units = {group.GetUnit(0), group.GetUnit(1)};
    ASSERT_FALSE(CanCombineSelected());
    EXPECT_EQ(GetCombineHint(), "These units cannot be combined.\xA7"
                                "Elements selected: 8");
    HandleGroupKey({'C', WithCtrl});
    EXPECT_EQ(Screen.Status.Text, "These units cannot be combined.");
}

TEST_F(DropOrders, WhoCannotBeCombinedReadsWhatStandsInTheWay) {
    Own("CDV", Lockspan);
    rulCombi = true;
    Nation("CDV").Slots[Slot::CombiUnitsMax] = "9|9|9|9";
    const struct {
        std::initializer_list<std::string_view> Units;
        void (*Change)(TUnit& second);
        const char* Reason;
    } cases[] = {
        {{"DivisionStaff", "LineBrigade"}, [](TUnit& unit) { unit.Fixed = 1; }, "must stay in place"},
        {{"DivisionStaff", "LineBrigade"}, [](TUnit& unit) { unit.NewRecruit = 1; }, "raised or redeployed"},
        {{"DivisionStaff", "LineBrigade"}, [](TUnit& unit) { unit.RedeployRegion = 1; }, "raised or redeployed"},
        {{"DivisionStaff", "SupplyTrain"}, [](TUnit&) {}, "no supply units"},
        {{"General", "LineBrigade"}, [](TUnit&) {}, "formed a command"},
        {{"ArmyStaff", "Marshal"}, [](TUnit&) {}, "side by side"},
        {{"DivisionStaff", "DivisionStaff"}, [](TUnit&) {}, "one leader and one staff"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Reason);
        TGroup& group = Raise("CDV", Lockspan, c.Units);
        SetSelGroup(&group);
        Screen.Selection.Units = {group.GetUnit(0), group.GetUnit(1)};
        c.Change(*group.GetUnit(1));
        EXPECT_FALSE(CanCombineSelected());
        EXPECT_THAT(GetCombineHint(), testing::HasSubstr(c.Reason));
    }
}

TEST_F(DropOrders, AForceIsBackInItsTownAndTrenchesWhenAKeyTakesADivisionApart) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    Build("CDV", Lockspan, "City");
    TGroup& army = Raise("CDV", Lockspan, {"DivisionStaff", "LineBrigade"});
    army.SetInStructure(true);
    army.Turn.InStructureAtStart = true;
    army.Turn.EntrenchmentAtStart = 2;
    SetSelGroup(&army);
    Screen.Selection.Units = {army.GetUnit(0), army.GetUnit(1)};
    HandleGroupKey({'C', WithCtrl});
    ASSERT_EQ(army.Count(), 1);
    Drop(Counter(army), Millbend);
    ASSERT_FALSE(army.IsSheltered());
    HandleGroupKey({'D', WithCtrl});
    EXPECT_EQ(army.Count(), 2);
    EXPECT_FALSE(army.IsMoving());
    EXPECT_TRUE(army.IsSheltered());
    EXPECT_EQ(army.Entrenchment, 2);
}

TEST_F(DropOrders, ADistantForceIsPursuedUntilAnotherOrder) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &other = Raise("CDV", Millbend, {"LineBrigade"});
    Drop(Counter(army), Millbend, &Counter(other));
    EXPECT_EQ(army.InterceptUnitUID, other.GetUnit(0)->UID);
    EXPECT_EQ(army.EndSubSpace, Millbend);
    Drop(Counter(army), Rgn("Grainheart"));
    EXPECT_FALSE(army.HasInterceptTarget());
    EXPECT_THAT(army.Path, ElementsAre(Lockspan, Millbend, Rgn("Grainheart")));
}

TEST_F(DropOrders, WhoeverIsHeldInPlaceStopsNobodyUntold) {
    const int grainheart = Rgn("Grainheart"), port = Rgn("Crownharbour");
    for (const int region : {Lockspan, Millbend, grainheart, port}) Own("CDV", region);
    Build("CDV", port, "Harbor");
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &recruits = Raise("CDV", Millbend, {"CavalryBrigade"});
    Train(recruits);
    Drop(Counter(army), Millbend, &Counter(recruits));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith(GetFixedText(recruits)));

    Drop(Counter(army), grainheart);
    ASSERT_THAT(army.Path, ElementsAre(Lockspan, Millbend, grainheart));
    Drop(Counter(recruits), Lockspan, &Counter(army));
    EXPECT_EQ(Screen.Status.Text, GetFixedText(recruits));
    EXPECT_FALSE(recruits.HasInterceptTarget());

    TGroup &fleet = Raise("CDV", port, {"Transports"}), &garrison = Raise("CDV", port, {"LineBrigade"});
    garrison.SetUnitsFixed(FixedForGood);
    for (const auto& [dropped, on] : {std::pair(&fleet, &garrison), std::pair(&garrison, &fleet)}) {
        Drop(Counter(*dropped), port, &Counter(*on));
        EXPECT_EQ(Screen.Status.Text, GetFixedText(garrison));
        EXPECT_EQ(fleet.Count(), 1);
    }
}

TEST_F(DropOrders, WhoeverJoinsABesiegedForceIsToldThatItWillBeInside) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    Build("CDV", Millbend, "City");
    DeclareWar("CDV", "MRV");
    Raise("MRV", Millbend, {"MrvLineBrigade", "MrvLineBrigade"}).SetPosture(Posture::Offensive);
    TGroup &garrison = Raise("CDV", Millbend, {"LineBrigade"}), &army = Raise("CDV", Lockspan, {"LineBrigade"});
    garrison.SetInStructure(true);
    ASSERT_TRUE(garrison.IsBesieged());
    Drop(Counter(army), Millbend, &Counter(garrison));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("inside its walls"));
}

TEST_F(DropOrders, AnArmyIsToldWhereItWillFirstHaveToAttack) {
    const int grainheart = Rgn("Grainheart");
    for (const int region : {Lockspan, grainheart}) Own("CDV", region);
    Own("MRV", Millbend);
    DeclareWar("CDV", "MRV");
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &enemy = Raise("MRV", Millbend, {"MrvLineBrigade"});
    Drop(Counter(army), Millbend, &Counter(enemy));
    EXPECT_THAT(Screen.Status.Text, testing::AllOf(testing::HasSubstr("will have to attack in Millbend"),
                                                   testing::Not(testing::HasSubstr("attacks only"))));
    Drop(Counter(army), grainheart);
    ASSERT_THAT(army.Path, ElementsAre(Lockspan, Millbend, grainheart));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will have to attack in Millbend"));

    rulRiverMove = true;
    rulEconomyMode = RuleMode::Simple;
    Nation("CDV").SetTrspt(100);
    for (const bool given : {true, false}) {
        Screen.Status.Text.clear();
        HandleGroupKey({'R', WithCtrl});
        EXPECT_EQ(army.HasSpecOrder(SpecialOrder::RiverTransport), given);
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will have to attack in Millbend"));
    }
}

TEST_F(DropOrders, WhoeverComesAfterOthersIsNotSaidToHaveToAttack) {
    const int oakmantle = Rgn("Oakmantle");
    for (const int region : {Lockspan, Rgn("Grainheart"), oakmantle}) Own("CDV", region);
    Own("MRV", Millbend);
    DeclareWar("CDV", "MRV");
    TGroup &first = Raise("CDV", Lockspan, {"LineBrigade"}), &last = Raise("CDV", oakmantle, {"LineBrigade"});
    Drop(Counter(first), Millbend);
    Drop(Counter(last), Millbend);
    ASSERT_GT(last.Move.PathCosts.back(), first.Move.PathCosts.back());
    EXPECT_THAT(Screen.Status.Text, testing::Not(testing::HasSubstr("will have to attack")));
    first.SetPosture(Posture::Passive);
    Drop(Counter(last), Millbend);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will have to attack")) << "the passive gain no foothold";
    first.CancelMove();
    TGroup& horse = Raise("CDV", Lockspan, {"CavalryBrigade"});
    for (const int posture : {Posture::Defensive, Posture::Offensive}) {
        horse.SetPosture(posture);
        Drop(Counter(horse), Millbend);
        Drop(Counter(last), Millbend);
        EXPECT_EQ(ContainsStr(Screen.Status.Text, "will have to attack"), posture == Posture::Defensive)
            << "cavalry may stay there without a fight";
    }
    horse.CancelMove();
    first.SetPosture(Posture::Defensive);
    for (const TGroup* early : {&first, &Raise("CDV", Lockspan, {"LineBrigade"})}) {
        Drop(Counter(*early), Millbend);
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will have to attack in Millbend"));
    }
}

TEST_F(DropOrders, WhoIsDroppedOnAMarchGoesToWhereTheyMeet) {
    const int grainheart = Rgn("Grainheart"), ferrygate = Rgn("Ferrygate");
    for (const int region : {grainheart, Millbend, ferrygate}) Own("CDV", region);
    TGroup& army = Raise("CDV", grainheart, {"LineBrigade"});
    for (const int region : {Millbend, ferrygate}) Drop(Counter(army), region);
    ASSERT_THAT(army.Path, ElementsAre(grainheart, Millbend, ferrygate));

    TGroup& late = Raise("CDV", ferrygate, {"LineBrigade"});
    Drop(Counter(late), grainheart, &Counter(army));
    EXPECT_THAT(late.Path, ElementsAre(ferrygate, Millbend));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("in Millbend"));

    TGroup& near = Raise("CDV", Millbend, {"LineBrigade"});
    Drop(Counter(near), grainheart, &Counter(army));
    EXPECT_FALSE(near.IsMoving());
    EXPECT_TRUE(near.HasInterceptTarget());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will wait for"));
    Drop(Counter(near), Millbend);
    EXPECT_FALSE(near.HasInterceptTarget()) << "that order can be taken back";
}

TEST_F(DropOrders, ALandingIsTakenBackWithTheVoyageToIt) {
    const int port = Rgn("Crownharbour"), shore = Rgn("Saltspire");
    for (const int region : {port, shore}) Own("CDV", region);
    Build("CDV", port, "Harbor");
    TGroup& fleet = Raise("CDV", port, {"Transports", "LineBrigade"});
    Drop(Counter(fleet), shore);
    ASSERT_TRUE(fleet.HasSpecOrder(SpecialOrder::DistantUnload)) << Screen.Status.Text;
    Drop(Counter(fleet), port);
    EXPECT_FALSE(fleet.IsMoving());
    EXPECT_FALSE(fleet.HasSpecOrder(SpecialOrder::DistantUnload)) << "it would land them on the next voyage";
}

TEST_F(DropOrders, AFleetLiesOffTheShoreWhereItLandsTroopsAndNotAtTheOtherEndOfThoseWaters) {
    const int shore = Rgn("Sandtongue"), waters = Rgn("CoralBank");
    Own("CDV", shore);
    TGroup& fleet = Raise("CDV", Rgn("WarmOcean"), {"Transports", "LineBrigade"});
    Drop(Counter(fleet), shore);
    ASSERT_EQ(fleet.EndSubSpace, waters) << Screen.Status.Text;
    const TPoint inland = GameSim->GetCoo(fleet.GetFaction(), shore, Indicator::Waypoint),
                 usual = GameSim->GetCoo(fleet.GetFaction(), waters, ForceKind::Naval);
    const auto distance = [&](int x, int y) { return std::hypot(x - inland.X, y - inland.Y); };
    EXPECT_LT(distance(fleet.EndX, fleet.EndY), distance(usual.X, usual.Y) / 2);
}

TEST_F(DropOrders, AnArmyAndAMilitiaThatNeverLeavesStayTwoForces) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &militia = Raise("CDV", Millbend, {"Militia"}),
           &distant = Raise("CDV", Lockspan, {"LineBrigade"}), &general = Raise("CDV", Millbend, {"General"});
    militia.SetUnitsFixed(FixedForGood);
    for (const auto& [dropped, on] : {std::pair(&army, &militia), std::pair(&militia, &army)}) {
        Drop(Counter(*dropped), Millbend, &Counter(*on));
        EXPECT_EQ(army.Count(), 1);
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat("would hold ", army.GetName())));
    }
    Drop(Counter(distant), Millbend, &Counter(militia));
    EXPECT_EQ(distant.EndSubSpace, Millbend);
    EXPECT_FALSE(distant.HasInterceptTarget());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("They stay two forces."));

    Drop(Counter(general), Millbend, &Counter(militia));
    EXPECT_EQ(militia.Count(), 2) << "he takes command of it";
}

TEST_F(DropOrders, ATabStandsForItsForceAndNotForTheLandBeneathIt) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &guard = Raise("CDV", Millbend, {"LineBrigade"});
    army.SetTabOpen(true);
    RenderInfos.HoveredName = "GroupTab.png";
    for (const TGroup* tab : {&army, &guard}) {
        Drop(Counter(guard), Lockspan, &Counter(*tab));
        EXPECT_FALSE(guard.IsMoving());
        EXPECT_EQ(Screen.Status.Text.empty(), tab == &guard) << "only a locked force says why it takes nobody in";
    }
    RenderInfos.HoveredName = "NothingBitmap.bmp";
}

TEST_F(DropOrders, TroopsThatWaitForAFleetAreToldThatItMustSailOnWithThem) {
    const int port = Rgn("Crownharbour"), shore = Rgn("WesternShore");
    for (const int harbour : {port, Rgn("Gullspire")}) {
        Own("CDV", harbour);
        Build("CDV", harbour, "Harbor");
    }
    TGroup& fleet = Raise("CDV", Rgn("Gullspire"), {"Transports"});
    TGroup& troops = Raise("CDV", port, {"LineBrigade"});
    Drop(Counter(fleet), port);
    Drop(Counter(troops), Rgn("Gullspire"), &Counter(fleet));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("The troops stay ashore unless it sails on."));
    Drop(Counter(fleet), shore);
    Drop(Counter(troops), Rgn("Gullspire"), &Counter(fleet));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("in Crownharbour, and join it there."));

    Own("CDV", Lockspan);
    TGroup &ships = Raise("CDV", port, {"Transports"}), &late = Raise("CDV", Lockspan, {"LineBrigade"});
    Drop(Counter(ships), shore);
    Drop(Counter(late), port, &Counter(ships));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("can be there."));
}

TEST_F(DropOrders, AHarbourKeepsShipsAndTroopsApart) {
    const int port = Rgn("Crownharbour"), other = Rgn("Gullspire");
    for (const int harbour : {port, other}) {
        Own("CDV", harbour);
        Build("CDV", harbour, "Harbor");
    }
    TGroup &fleet = Raise("CDV", other, {"Transports", "LineBrigade"}), &army = Raise("CDV", port, {"LineBrigade"});
    Drop(Counter(fleet), port, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will land its troops in Crownharbour"));
    EXPECT_TRUE(fleet.IsMoving());
    EXPECT_FALSE(fleet.HasInterceptTarget());

    Drop(Counter(fleet), port, &Counter(Raise("CDV", port, {"General"})));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will land its troops")) << "the general waits for them ashore";

    TGroup &empty = Raise("CDV", port, {"Transports"}), &guard = Raise("CDV", other, {"LineBrigade"});
    Drop(Counter(guard), port, &Counter(empty));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will go to Crownharbour, where it can board "));
    Drop(Counter(fleet), port, &Counter(empty));
    EXPECT_TRUE(fleet.HasInterceptTarget());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("will land its troops")) << "only the ships stay together";

    TGroup& ships = Raise("CDV", port, {"Transports", "Frigates"});
    DropUnits(ships, {0}, port, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("Ships do not join "));
    EXPECT_EQ(army.Count(), 1) << "the ships would sail off with its name";

    empty.SetTabOpen(true);
    Drop(Counter(empty), port, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("is locked"));
    EXPECT_EQ(empty.Count(), 1);
    empty.SetTabOpen(false);

    empty.Name = empty.CustomName = "Home Fleet";
    Drop(Counter(empty), port, &Counter(army));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("They leave it again if it does not sail this turn."));
    EXPECT_EQ(empty.Count(), 2) << "the troops are aboard, and not the ships with the troops";
    EXPECT_EQ(empty.GetName(), "Home Fleet");
}

TEST_F(DropOrders, OnlyAnEnemyWhomItWillAttackIsSaidToBeIntercepted) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    TGroup &army = Raise("CDV", Lockspan, {"LineBrigade"}), &other = Raise("MRV", Millbend, {"LineBrigade"});
    const auto follow = [&] {
        Drop(Counter(army), Millbend, &Counter(other));
        return Screen.Status.Text;
    };
    EXPECT_THAT(follow(), testing::HasSubstr("will follow"));
    DeclareWar("CDV", "MRV");
    EXPECT_THAT(follow(), testing::HasSubstr("attacks only"));
    army.SetPosture(Posture::Offensive);
    EXPECT_THAT(follow(), testing::HasSubstr("is pursued by"));
    const TGroup& train = Raise("CDV", Lockspan, {"SupplyTrain"});
    Drop(Counter(train), Millbend, &Counter(other));
    EXPECT_THAT(Screen.Status.Text, testing::Not(testing::HasSubstr("attacks only"))) << "it begins no fight";

    other.CustomName = "Palm Guard";
    ASSERT_EQ(GetIntelLevel(other), 0);
    EXPECT_THAT(follow(),
                testing::AllOf(testing::HasSubstr("is pursued by"), testing::Not(testing::HasSubstr("Palm Guard"))))
        << "as little as its hint tells";
}

TEST_F(DropOrders, AFarmIsOrderedOnlyWithTheMoneyThatItWillCost) {
    const int farm = Id("stcGrainFarm");
    TFaction& player = Nation("CDV");
    SettleNations();
    for (int count = 0; count < 6; ++count) Build("CDV", Lockspan, "GrainFarm");
    player.ChangeStructurePool(farm, 10);
    GameSim->Regions->GetItem(Millbend).ResourcesFound.SetValue(Id("merGrain"), 5);
    const auto order = [&](int capital) {
        player.SetResource(Id("merCapital"), capital);
        player.UpdateBalance();
        Drop(AddGameElt(Things, {.UID = farm, .EltType = EltType::StructEco}), Millbend);
        return !player.ListStructureBuildRequests().empty();
    };
    player.LocateCapital();
    player.CalcTradeAreas();
    player.RecountStructures();
    const int price = player.GetStructureCost(farm, Millbend, CountNewOne::Yes).Capital;
    EXPECT_FALSE(order(price - 1));
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strNotEnoughAssetStruc") + " Lacking: 1 capital.");
    EXPECT_TRUE(order(price));
}

TEST_F(DropOrders, AGarrisonLeavesItsWallsForNobodyWhoTakesItNotIn) {
    Own("CDV", Lockspan);
    Build("CDV", Lockspan, "City");
    TGroup &garrison = Raise("CDV", Lockspan, {"LineBrigade"}), &locked = Raise("CDV", Lockspan, {"LineBrigade"});
    locked.SetTabOpen(true);
    garrison.SetInStructure(true);
    for (const TGameElt* on : {&Picture(Build("CDV", Lockspan, "Harbor")), &Counter(locked)}) {
        Drop(Counter(garrison), Lockspan, on);
        EXPECT_TRUE(garrison.IsSheltered()) << Screen.Status.Text;
    }
}

TEST_F(DropOrders, OnTheAnchorALockedFleetTakesNobodyInEither) {
    for (const int region : {Lockspan, Millbend}) Own("CDV", region);
    const TGameElt& anchor = Picture(Build("CDV", Lockspan, "Harbor"));
    TGroup& locked = Raise("CDV", Lockspan, {"Transports"});
    locked.SetTabOpen(true);
    for (TGroup* force : {&Raise("CDV", Lockspan, {"LineBrigade"}), &Raise("CDV", Lockspan, {"Frigates"}),
                          &Raise("CDV", Millbend, {"LineBrigade"})}) {
        force->SetTabOpen(true); // so that they don't join each other
        Drop(Counter(*force), Lockspan, &anchor);
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("is locked, and takes nobody in"));
        EXPECT_EQ(force->EndSubSpace, Lockspan);
        EXPECT_FALSE(force->HasInterceptTarget());
    }
    EXPECT_EQ(locked.Count(), 1);
}
