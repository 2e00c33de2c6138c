// Orders that the player gives by dragging forces over the map, played as he does, and followed through the hosted
// turn.
#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "world/map/UShipCourses.h"

using testing::ElementsAre;

namespace {

class Drops : public testing::Test {
protected:
    Drops() { P.Start(); }

    /// The number of those who are in the town.
    TPoint FindNumberAt(std::string_view region) const {
        constexpr int half = 13;
        for (const auto& thing : P.GetThings())
            for (const TSlaveThing& part : thing->Slaves)
                if (thing->Subspace == Rgn(region) && part.Picture.starts_with("CS_Flag_unit"))
                    return {thing->X + part.X + half + RenderInfos.OffsetX,
                            thing->Y + part.Y + half + RenderInfos.OffsetY};
        return {};
    }

    Commander P{{1920, 1080}};
};

/// On the same counter.
TGroup& RaiseBeside(const TGroup& army) {
    TGroup& brigade =
        *GameSim->PlayerFaction->CreateGroupWithUnit(army.StartSubSpace, Id("uniMilitia"), MarkUnit::No, FreshUnit::No);
    std::tie(brigade.StartX, brigade.StartY) = std::tie(army.StartX, army.StartY);
    std::tie(brigade.EndX, brigade.EndY) = std::tie(army.StartX, army.StartY);
    return brigade;
}

Player::Target HarbourOf(const char* region) {
    return {region, GameSim->Regions->GetHarborStructure(Rgn(region))->UID};
}

} // namespace

TEST_F(Drops, LegsAreAddedAndTakenBack) {
    const int lockspan = Rgn("Lockspan"), grainheart = Rgn("Grainheart"), ironcrest = Rgn("Ironcrest");
    TGroup& army = P.Show("First Army", "Ironcrest");
    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    P.Drag(P.Group("First Army"), P.Region("Ironcrest"));
    EXPECT_THAT(army.Path, ElementsAre(lockspan, grainheart, ironcrest));
    P.Screenshot("path");
    P.Press("Delete");
    EXPECT_THAT(army.Path, ElementsAre(lockspan, grainheart));

    P.Drag(P.Group("First Army"), P.Region("Ironcrest"));
    P.Drag(P.Group("First Army"), P.Region("Mistmoor"));
    P.Click({"the first stop", GetSlotUID(PanelSlot::MoveLeg, 1)});
    EXPECT_THAT(army.Path, ElementsAre(lockspan, grainheart));
    EXPECT_EQ(Screen.Status.Text, "The last legs of the move are cancelled.");

    P.Drag(P.Group("First Army"), P.Region("Lockspan"));
    EXPECT_FALSE(army.IsMoving());
    inoClickAndMove = true;
    P.Click(P.Region("Grainheart"));
    EXPECT_THAT(army.Path, ElementsAre(lockspan, grainheart));
}

TEST_F(Drops, ShipsSailRoundTheLand) {
    const auto isWater = [](TPoint point) {
        const int region = RegionDefs.FindRegionAt(point.X, point.Y);
        return region != NoUID && RegionDefs.IsWaterRegion(region);
    };
    const TPoint port = GameSim->GetCoo(GameSim->PlayerFaction, Rgn("Gatehorn"), Indicator::Harbor),
                 strait = GameSim->GetCoo(GameSim->PlayerFaction, Rgn("TheNarrows"), Indicator::Waypoint),
                 farCoast = GameSim->GetCoo(GameSim->PlayerFaction, Rgn("WesternShore"), Indicator::Waypoint);
    const std::vector<TPoint>& course = FindShipCourse({Rgn("Gatehorn"), Rgn("TheNarrows")}, port, strait);
    EXPECT_GT(course.size(), 2U);
    EXPECT_EQ(course.front(), port);
    EXPECT_EQ(course.back(), strait);
    for (const double share : {.2, .4, .6, .8}) EXPECT_PRED1(isWater, GetPointOnCourse(course, share)) << share;
    EXPECT_EQ(FindShipCourse({Rgn("Gatehorn"), Rgn("TheNarrows")}, strait, {strait.X + 10, strait.Y}).size(), 2U);

    const TLegAtSea alongTheShores{Rgn("SouthernShore"), Rgn("WesternShore")};
    const std::vector<TPoint>& longWay = FindShipCourse(alongTheShores, port, farCoast);
    EXPECT_GT(longWay.size(), 2U) << "round the whole continent";
    for (const double share : {.2, .4, .6, .8}) {
        const TPoint place = GetPointOnCourse(longWay, share);
        EXPECT_THAT(RegionDefs.FindRegionAt(place.X, place.Y), testing::AnyOf(alongTheShores.From, alongTheShores.To));
    }
}

TEST_F(Drops, WhereAMarchEndsThereIsNoForceToJoin) {
    const TGroup& first = P.Show("First Army", "Grainheart");
    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    ASSERT_TRUE(first.IsMoving());
    const TGroup& royal = P.Select("Royal Army"); // of others there is a mark
    const TPoint end = GetGroupPlaces(first).End;
    const auto onScreen = [](int place, int offset) { return (place + offset) * RenderInfos.Zoom / 100; };
    const TPoint mark{onScreen(end.X + inoMAP_TrajectoryX, RenderInfos.OffsetX),
                      onScreen(end.Y + inoMAP_TrajectoryY, RenderInfos.OffsetY)};
    P.Drag(P.Group("Royal Army"), mark);
    EXPECT_FALSE(royal.IsMoving()) << Screen.Status.Text;
}

TEST_F(Drops, WhoStandsWhereOthersGoIsSentByHisCounterAndTheyKeepTheirOrder) {
    GameSim->PlayerFaction->Regions->At(Rgn("SouthernShore")).MoveGroupInto(P.Force("Transport Fleet"));
    const struct {
        const char *Comer, *Host, *Place, *Beyond;
    } cases[] = {{"Second Army", "First Army", "Lockspan", "Grainheart"},
                 {"Southern Column", "Transport Fleet", "SouthernShore", "DuskOcean"}};
    for (const auto& c : cases)
        for (const bool isComerSelected : {true, false}) {
            SCOPED_TRACE(Concat(c.Comer, isComerSelected ? " is selected" : ""));
            TGroup &comer = P.Show(c.Comer, c.Place), &host = P.Force(c.Host);
            const TPoint counter = P.Find(P.Group(c.Host));
            P.Drag(P.Group(c.Comer), counter);
            const TIntList way = comer.Path;
            ASSERT_EQ(way.Count(), 2) << Screen.Status.Text;
            if (!isComerSelected) P.Click(P.Region(c.Beyond), Player::Button::Right);
            P.Wait(2);
            P.Drag(counter, P.Region(c.Beyond));
            EXPECT_EQ(host.EndSubSpace, Rgn(c.Beyond)) << Screen.Status.Text;
            EXPECT_EQ(comer.Path, way);
            for (TGroup* force : {&comer, &host}) force->CancelMove();
        }
}

TEST_F(Drops, ForcesAreSentOnFromWhereTheyGoAndTheSelectedOneFirst) {
    const int grainheart = Rgn("Grainheart"), ironcrest = Rgn("Ironcrest");
    const TGroup &first = P.Show("First Army", "Ironcrest"), &second = P.Force("Second Army");
    const TPoint place = P.Find(P.Region("Grainheart"));
    for (const char* force : {"Second Army", "First Army"}) P.Drag(P.Group(force), place);
    P.Wait(2);
    P.Drag(place, P.Region("Ironcrest"));
    EXPECT_THAT(first.Path, ElementsAre(Rgn("Lockspan"), grainheart, ironcrest));
    EXPECT_THAT(second.Path, ElementsAre(Rgn("Millbend"), grainheart));

    P.Click(P.Region("Ironcrest"), Player::Button::Right);
    P.Wait(2);
    P.Drag(place, P.Region("Ironcrest")); // by its mark
    EXPECT_THAT(second.Path, ElementsAre(Rgn("Millbend"), grainheart, ironcrest));
}

TEST_F(Drops, AWindowIsNoPlaceForAForce) {
    const TGroup& army = P.Show("First Army", "Ironcrest");
    const TPoint place{army.StartX, army.StartY};
    P.Select("First Army");
    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    ASSERT_TRUE(army.IsMoving());
    const std::pair<Player::Target, const char*> drops[] = {{P.Group("First Army"), "GUITopRight.lb_Date"},
                                                            {"GUIStackPanel.btnTab0", "GUIStackPanel.btnUnit1"}};
    for (const auto& [held, window] : drops) {
        SetStatusMessage("");
        P.Drag(held, window);
        EXPECT_EQ(Screen.Status.Text, "Drop the force on the map.") << window;
        EXPECT_EQ((TPoint{army.StartX, army.StartY}), place) << window;
        EXPECT_TRUE(army.IsMoving()) << window;
    }
}

TEST_F(Drops, ThePanelOfAForceMakesWayForWhatIsCarried) {
    P.Select("First Army");
    P.Click("GUIStackPanel.btnUnit1");
    P.Hold("Shift");
    P.Click("GUIStackPanel.btnUnit3");
    P.Hold("");
    EXPECT_EQ(Screen.Selection.Units.size(), 3u) << "all from the one to the other";
    const TPoint belowPanel = P.Find("GUIStackPanel.btnUnit3");
    EXPECT_EQ(Screen.Mouse.HoveredRegion, NoUID);
    P.Carry(P.Group("First Army"), belowPanel);
    EXPECT_NE(Screen.Mouse.HoveredRegion, NoUID);
    EXPECT_TRUE(P.IsDrawn("GUIStackPanel.btnTab0")) << "others can still be joined";
}

TEST_F(Drops, TheHintOfARegionIsAboutWhatIsCarriedThere) {
    const auto readHint = [this] {
        P.Wait(30);
        return Join(P.Texts("GUITooltip"), " ");
    };
    const Player::Target land = P.Region("Millbend"),
                         town("the town", GameSim->Regions->GetItem(Rgn("Millbend")).Structures.FindCity()->UID);
    P.LookAt(land);
    P.Select("First Army");
    TPoint hand = P.Carry(P.Group("First Army"), land);
    const std::string march = readHint();
    EXPECT_THAT(march, testing::HasSubstr("First Army gets there"));
    P.Point(town);
    EXPECT_THAT(readHint(),
                testing::AllOf(testing::StartsWith(march), testing::HasSubstr("Release to enter the town.")));
    P.Click(hand, Player::Button::Right);
    P.Press("U");
    P.Wait(2);
    for (const Player::Target& place : {land, town}) {
        hand = P.Carry("GUIRecruitPanel.btnUnit0", place);
        EXPECT_THAT(readHint(), testing::HasSubstr("The unit can be raised here.")) << place.Name;
        P.Click(hand, Player::Button::Right);
    }
    P.Select("First Army").GetUnit(1)->SetElementsMarked(true);
    P.Carry(P.Group("First Army"), land);
    EXPECT_THAT(readHint(), testing::HasSubstr("is still in training, and cannot move")) << "the land keeps nobody out";
}

TEST_F(Drops, TheHintPromisesTheDaysThatTheMapShowsOnceTheForceIsSent) {
    P.Select("First Army");
    P.GiveOrder(SpecialOrder::ForcedMarch);
    const auto expectPromise = [this](const Player::Target& held, const char* region) {
        const TPoint hand = P.Carry(held, P.Region(region));
        P.Wait(30);
        const std::string hint = Join(P.Texts("GUITooltip"), " ");
        P.Click(hand, Player::Button::Right);
        P.Drag(held, P.Region(region));
        P.Wait(2);
        const TGroup& force = *GetSelGroup();
        const std::string days = TellJourney(GetDaysOnWay(force, force.Path.Count() - 1), GetLongestDelay(force));
        EXPECT_TRUE(P.FindText(days));
        EXPECT_THAT(hint, testing::AllOf(testing::HasSubstr(force.GetName()), testing::HasSubstr(days)));
        return days;
    };
    P.Show("First Army", "Millbend");
    EXPECT_THAT(expectPromise(P.Group("First Army"), "Millbend"), testing::HasSubstr(" to ")) << "the march may fail";
    expectPromise(P.Group("First Army"), "Grainheart"); // by Millbend
    expectPromise("GUIStackPanel.btnUnit1", "Grainheart");
    P.Show("Home Fleet", "WesternShore");
    EXPECT_THAT(expectPromise(P.Group("Home Fleet"), "WesternShore"), testing::HasSubstr(" to "))
        << "it may start late";
}

TEST_F(Drops, AHarbourWithoutRoomSaysSoBeforeTheDropAndIsNotHidden) {
    P.Select("Royal Army");
    P.LookAt(P.Region("Crownharbour"));
    const TPoint hand = P.Carry(P.Group("Royal Army"), HarbourOf("Crownharbour"));
    P.Wait(30);
    EXPECT_THAT(Join(P.Texts("GUITooltip"), " "),
                testing::AllOf(testing::HasSubstr("The fleet cannot carry so many troops. The force weighs "),
                               testing::Not(testing::HasSubstr("gets there"))));
    P.Click(hand, Player::Button::Right);

    const TGroup& army = P.Select("First Army");
    const std::pair place(army.StartX, army.StartY);
    P.Drag(P.Group("First Army"), HarbourOf("Lockspan"));
    EXPECT_EQ(Screen.Status.Text, "None of our ships is in the harbour of Lockspan.");
    EXPECT_EQ(std::pair(army.StartX, army.StartY), place) << "it would lie on the anchor";
}

TEST_F(Drops, OnlyTheLeftButtonDropsAForce) {
    const TGroup& army = P.Show("First Army", "Grainheart");
    P.Click(P.Region("Grainheart"), Player::Button::Right);
    ASSERT_FALSE(GameStates.IsInState(stGUIStackPanel));
    const TPoint hand = P.Carry(P.Group("First Army"), P.Region("Grainheart"));
    P.Click(hand, Player::Button::Middle);
    EXPECT_FALSE(army.IsMoving()) << "it changes the scale of the map";
    EXPECT_EQ(Screen.Drag.EltUID, army.UID);
    P.Click(hand, Player::Button::Right);
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(Screen.Drag.EltUID, NoUID);
    EXPECT_TRUE(GameStates.IsInState(stGUIStackPanel)) << "it is still selected";
}

TEST_F(Drops, AForceThatEntersATownComesOutAgain) {
    const int ferrygate = Rgn("Ferrygate");
    const TStructure& city = *GameSim->Regions->GetItem(ferrygate).Structures.FindCity();
    const Player::Target town("the town", city.UID);
    TGroup& guard = P.Show("Border Guard", "Ferrygate");
    P.Drag(P.Group("Border Guard"), town);
    EXPECT_TRUE(guard.IsSheltered());
    P.Click(P.Region("Mistmoor"), Player::Button::Right);
    EXPECT_EQ(GetSelGroup(), nullptr);
    P.Screenshot("sheltered");

    P.Click(town);
    EXPECT_EQ(GetSelGroup(), &guard);
    P.Drag(P.Group("Border Guard"), P.Region("Ferrygate"));
    EXPECT_FALSE(guard.IsSheltered());
}

TEST_F(Drops, WhoSheltersIsSentByTheNumberBesideTheTown) {
    const TGroup& guard = P.Show("Border Guard", "Ferrygate");
    const Player::Target town("the town", GameSim->Regions->GetItem(Rgn("Ferrygate")).Structures.FindCity()->UID);
    P.Drag(P.Group("Border Guard"), town);
    P.Click(P.Region("Mistmoor"), Player::Button::Right);
    P.Wait(2);
    P.Drag(FindNumberAt("Ferrygate"), P.Region("Mistmoor"));
    EXPECT_THAT(guard.Path, ElementsAre(Rgn("Ferrygate"), Rgn("Mistmoor")));
}

TEST_F(Drops, TheNumberBesideATownSendsOneOfThoseWhoMayLeaveIt) {
    const int capital = Rgn("Crownharbour");
    for (int count = 0; count < 3; ++count) {
        TGroup& recruits =
            *GameSim->PlayerFaction->CreateGroupWithUnit(capital, Id("uniMilitia"), MarkUnit::No, FreshUnit::No);
        recruits.SetInStructure(true);
    }
    GameSim->Regions->Update(capital);
    const TGroup &engineers = P.Show("Royal Engineers", "Crownharbour"), &watch = Commander::Force("City Watch");
    const int before = engineers.Count();
    for (const int joined : {1, 2}) {
        P.Drag(FindNumberAt("Crownharbour"), P.Group("Royal Engineers"));
        EXPECT_EQ(engineers.Count(), before + joined) << Screen.Status.Text;
        P.Wait(2);
    }
    EXPECT_EQ(watch.Count(), 1) << "it has to stay";
    EXPECT_TRUE(watch.IsSheltered());

    // Whoever is there already is told so.
    P.Drag("GUIStackPanel.btnTab0", FindNumberAt("Crownharbour"));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("is there already."));
}

TEST_F(Drops, ATownElsewhereIsEnteredOnArrivalAlsoByThoseWhoFollowThere) {
    const TGroup& army = P.Show("First Army", "Grainheart");
    const std::array brigades{&RaiseBeside(army), &RaiseBeside(army)};
    const int grainheart = Rgn("Grainheart");
    GameSim->Regions->Update(army.StartSubSpace);
    P.Wait(2);
    const TPoint town =
        P.Find(Player::Target("the town", GameSim->Regions->GetItem(grainheart).Structures.FindCity()->UID));
    P.Drag(P.Group("First Army"), town);
    EXPECT_TRUE(army.HasSpecOrder(SpecialOrder::EnterStructure));

    // The sign of that order lies on the town now.
    P.Drag("GUIStackPanel.btnTab1", town);
    const bool isFirst = brigades[0]->IsMoving();
    const TGroup& sent = *brigades[isFirst ? 0 : 1];
    EXPECT_THAT(sent.Path, ElementsAre(army.StartSubSpace, grainheart)) << Screen.Status.Text;
    EXPECT_TRUE(sent.HasSpecOrder(SpecialOrder::EnterStructure));

    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    EXPECT_TRUE(army.IsMoving());
    EXPECT_FALSE(army.HasSpecOrder(SpecialOrder::EnterStructure)) << Screen.Status.Text;
}

TEST_F(Drops, ACounterSendsOnlyTheForceWhoseItIsAndTheOthersCanJoinItByTheirTabs) {
    TGroup& army = P.Show("First Army", "Grainheart");
    const TGroup& brigade = RaiseBeside(army);
    GameSim->Regions->Update(army.StartSubSpace);
    P.Wait(2);
    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    EXPECT_TRUE(army.IsMoving());
    EXPECT_FALSE(brigade.IsMoving());
    P.Press("Delete");
    ASSERT_FALSE(army.IsMoving());

    const int before = army.Count();
    P.Drag("GUIStackPanel.btnTab1", P.Find(P.Group("First Army")));
    EXPECT_EQ(army.Count(), before + 1) << Screen.Status.Text;
}

TEST_F(Drops, AnImpossibleOrderChangesNothingAndSaysWhy) {
    struct {
        const char *Force, *Region, *Reason;
    } cases[] = {
        {"First Army", "UpperGulf", "Troops cross the sea only on ships."},
        {"First Army", "Redferry", "We have no right of passage there."},
        {"Home Fleet", "Grainheart", "Ships stay at sea."},
        {"City Watch", "Crownharbour", "This force is held in place."},
        {"City Watch", "Grainheart", "This force is held in place."},
        {"First Army", "Highcanopy", "That land is unexplored."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Force, " to ", c.Region));
        P.Show(c.Force, c.Region);
        const std::string before = SavedGameText();
        Screen.Status.Text.clear();
        P.Drag(P.Group(c.Force), P.Region(c.Region));
        EXPECT_EQ(Screen.Status.Text, c.Reason);
        EXPECT_TRUE(SavedGameText() == before);
    }
}

TEST_F(Drops, TroopsGoByFleet) {
    const int saltspire = Rgn("Saltspire");
    P.Select("Southern Column");
    P.Drag(P.Group("Southern Column"), HarbourOf("Sandstep"));
    const int fleet = P.Force("Transport Fleet").UID;
    EXPECT_EQ(GetSelGroup()->UID, fleet);
    EXPECT_EQ(GetSelGroup()->Count(), 8);
    P.Send("Transport Fleet", "WesternShore");
    P.EndTurn();

    // One brigade lands by being dragged ashore, the others by an order of the fleet.
    const auto shore = [&] {
        int units = 0;
        for (const TGroup* group : GameSim->PlayerFaction->Groups)
            if (group->StartSubSpace == saltspire) units += group->Count();
        return units;
    };
    const auto getFleet = [&] { return GameSim->PlayerFaction->GetGroupByUID(fleet); };
    ASSERT_EQ(getFleet()->StartSubSpace, Rgn("WesternShore"));
    P.Show("Transport Fleet", "Saltspire");
    const TPoint hand = P.Carry(P.Group("Transport Fleet"), P.Region("Saltspire"));
    P.Wait(30);
    EXPECT_THAT(P.Texts("GUITooltip"),
                testing::Contains(testing::HasSubstr("Transport Fleet will land its troops in Saltspire.")));
    P.Screenshot("landing-hint");
    P.Click(hand, Player::Button::Right);
    P.Screenshot("sea-offshore");
    P.Drag("GUIStackPanel.btnUnit3", P.Region("Saltspire"));
    EXPECT_TRUE(GetSelGroup()->IsToBeUnloaded());
    P.Screenshot("sea-landing");
    P.EndTurn();
    EXPECT_EQ(shore(), 1);

    P.Show("Transport Fleet", "Saltspire");
    P.GiveOrder(SpecialOrder::DistantUnload);
    P.Click(P.Region("Saltspire"));
    P.EndTurn();
    EXPECT_EQ(shore(), 6);
    EXPECT_EQ(getFleet()->Count(), 2);
}

TEST_F(Drops, AFleetOffTheShoreTakesTroopsAboardAndAwayInOneTurn) {
    P.Send("Transport Fleet", "SouthernShore");
    P.EndTurn();
    const int fleet = P.Show("Transport Fleet", "Sandstep").UID;
    const TPoint hand = P.Carry(P.Group("Southern Column"), P.Group("Transport Fleet"));
    P.Wait(30);
    EXPECT_THAT(P.Texts("GUITooltip"), testing::Contains(testing::HasSubstr("Release to board the fleet.")));
    P.Click(hand, Player::Button::Right);
    P.Drag(P.Group("Southern Column"), P.Group("Transport Fleet"));
    P.Wait(2);
    P.Drag(P.Group("Transport Fleet"), P.Region("DuskOcean"));
    P.Point(P.Group("Transport Fleet"));
    P.Wait(30);
    EXPECT_THAT(P.Texts("GUITooltip"), testing::Contains(testing::HasSubstr("It waits for Southern Column")));
    P.EndTurn();
    const TGroup& loaded = *GameSim->PlayerFaction->GetGroupByUID(fleet);
    EXPECT_EQ(loaded.StartSubSpace, Rgn("DuskOcean"));
    EXPECT_EQ(loaded.Count(), 8);
}

TEST_F(Drops, AFleetThatLeavesWithoutItsTroopsIsTold) {
    P.Send("Southern Column", "Straitguard");
    P.EndTurn();
    P.Show("Southern Column", "Sandstep");
    P.Drag(P.Group("Southern Column"), HarbourOf("Sandstep"));
    EXPECT_THAT(Screen.Status.Text,
                testing::HasSubstr("Southern Column will go to Sandstep, where it can board Transport Fleet."));
    const TPoint anchor = GameSim->GetCoo(GameSim->PlayerFaction, Rgn("Sandstep"), Indicator::Harbor),
                 end = GetGroupPlaces(P.Force("Southern Column")).End;
    EXPECT_GT(std::hypot(end.X - anchor.X, end.Y - anchor.Y), 100) << "there it would hide the anchor";
    for (const char* goal : {"SouthernShore", "Crownharbour"}) {
        P.Send("Transport Fleet", goal);
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Southern Column was to join Transport Fleet")) << goal;
    }
    P.EndTurn();
    EXPECT_EQ(P.Force("Southern Column").StartSubSpace, Rgn("Sandstep")) << "as it was told";
}

TEST_F(Drops, TroopsAreAshoreOverseasWhenTheOrderSaid) {
    P.Select("Southern Column");
    P.Drag(P.Group("Southern Column"), HarbourOf("Sandstep"));
    P.Send("Transport Fleet", "Saltspire");
    P.Screenshot("sea-far-shore");
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("The troops are ashore in 9 to 17 days."));
    P.EndTurn();
    const TGameEvent* landing = FirstWhere(*GameSim->PlayerFaction->Events, [](const TGameEvent* message) {
        return message->SubType == MessageType::GroupArrived && message->RegionUID == Rgn("Saltspire");
    });
    ASSERT_TRUE(landing);
    EXPECT_GE(landing->Day, 9);
    EXPECT_LE(landing->Day, 17);
}

TEST_F(Drops, ByRailAndByBoat) {
    P.Select("Royal Army");
    P.Press("Shift+R");
    EXPECT_FALSE(GetSelGroup()->HasSpecOrder(SpecialOrder::RailMove)) << "it is too heavy";
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("not enough trains"));

    const int engineers = P.Select("Royal Engineers").UID;
    P.Press("Shift+R");
    EXPECT_TRUE(GetSelGroup()->HasSpecOrder(SpecialOrder::RailMove));
    P.Send("Royal Engineers", "Ferrygate");
    P.Screenshot("by-rail");

    const int watch = P.Select("Coast Watch").UID;
    P.GiveOrder(SpecialOrder::RiverTransport);
    EXPECT_TRUE(GetSelGroup()->HasSpecOrder(SpecialOrder::RiverTransport));
    P.Send("Coast Watch", "Crownharbour");
    P.Screenshot("by-boat");
    P.EndTurn();
    const auto placeOf = [](int group) { return GameSim->PlayerFaction->GetGroupByUID(group)->StartSubSpace; };
    EXPECT_EQ(placeOf(engineers), Rgn("Ferrygate"));
    EXPECT_EQ(placeOf(watch), Rgn("Crownharbour"));
}

TEST_F(Drops, ABrigadeIsRedeployedAndTakenBack) {
    TGroup& army = P.Show("Second Army", "Straitguard");
    const int units = army.Count(), brigade = army.GetUnit(2)->UID;
    const auto placeOf = [&] { return GameSim->PlayerFaction->GetUnitByUID(brigade)->StartSubSpace; };
    P.Click("GUIStackPanel.btnUnit2");
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Straitguard"));
    EXPECT_EQ(placeOf(), Rgn("Straitguard"));
    P.Screenshot("redeployed");
    P.Select("Second Army");
    EXPECT_THROW(P.GiveOrder(SpecialOrder::StrategicRedeploy), TFault) << "one in a turn";
    P.Select(GameSim->PlayerFaction->GetUnitByUID(brigade)->GetParentGroup()->GetName());
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    EXPECT_EQ(placeOf(), Rgn("Millbend"));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("Now a separate force in Millbend."));
    EXPECT_EQ(P.Force("Second Army").Count(), units - 1);
}

TEST_F(Drops, AGarrisonWhoseRedeploymentIsCalledOffIsBackInItsTown) {
    TGroup& watch = P.Show("Coast Watch", "Mistmoor");
    ASSERT_TRUE(watch.IsSheltered());
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Mistmoor"));
    ASSERT_EQ(watch.StartSubSpace, Rgn("Mistmoor"));
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    EXPECT_EQ(watch.StartSubSpace, Rgn("Gullspire"));
    EXPECT_TRUE(watch.IsSheltered());

    watch.AddUnit(*P.Force("Second Army").GetUnit(2), UpdateLevel::Full);
    P.Select("Coast Watch");
    const TUnit& brigade = *watch.GetUnit(1);
    P.Click("GUIStackPanel.btnUnit1");
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Mistmoor"));
    ASSERT_EQ(brigade.StartSubSpace, Rgn("Mistmoor"));
    brigade.GetParentGroup()->AddUnit(*P.Force("Second Army").GetUnit(2), UpdateLevel::Full);
    P.Select(brigade.GetParentGroup()->GetName());
    P.Click("GUIStackPanel.btnUnit1");
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    EXPECT_EQ(brigade.StartSubSpace, Rgn("Gullspire"));
    EXPECT_TRUE(brigade.GetParentGroup()->IsSheltered()) << "though some stayed there, and others had joined it";

    P.Select("Coast Watch");
    watch.GetUnit(0)->NewRecruit = 1;
    EXPECT_FALSE(DecideOrder(watch, SpecialOrder::StrategicRedeploy).IsOffered())
        << "elsewhere nobody would raise them";
}

TEST_F(Drops, ARedeployedBrigadeLeavesItsTrenchesBehind) {
    const Player::Target town("the town", GameSim->Regions->GetItem(Rgn("Sandstep")).Structures.FindCity()->UID);
    TGroup& army = P.Show("Second Army", "Sandstep");
    army.Turn.EntrenchmentAtStart = 4;
    army.Turn.InStructureAtStart = true;
    const TUnit& brigade = *army.GetUnit(2);
    P.Click("GUIStackPanel.btnUnit2");
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Sandstep"));
    TGroup& group = *brigade.GetParentGroup();
    const auto placeAndTrenches = [&] { return std::pair(group.StartSubSpace, group.Entrenchment); };
    const std::pair without(Rgn("Sandstep"), 0);
    P.Drag(P.Group(group.GetName()), P.Region("Straitguard"));
    ASSERT_TRUE(group.IsMoving()) << Screen.Status.Text;
    P.Press("Delete");
    ASSERT_FALSE(group.IsMoving());
    EXPECT_EQ(placeAndTrenches(), without);
    P.Drag(P.Group(group.GetName()), town);
    ASSERT_TRUE(group.IsSheltered());
    EXPECT_EQ(placeAndTrenches(), without);
}

TEST_F(Drops, WhoIsSplitOffReadsWhatThatCosts) {
    const TGroup& corps = P.Select("First Army");
    P.Click("GUIStackPanel.btnStackSplit"); // its general, who is not the only one
    ASSERT_TRUE(corps.GetCommander());
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("On its own, First Army fights"));
}

TEST_F(Drops, ALandingWithoutACoastIsForgotten) {
    P.Select("Southern Column");
    P.Drag(P.Group("Southern Column"), "GUIStackPanel.btnTab1");
    const TGroup& fleet = *GetSelGroup();
    P.GiveOrder(SpecialOrder::DistantUnload);
    ASSERT_TRUE(fleet.HasSpecOrder(SpecialOrder::DistantUnload));
    P.Select("First Army");
    EXPECT_FALSE(fleet.HasSpecOrder(SpecialOrder::DistantUnload));
}

TEST_F(Drops, WorksEndWhenWhoeverIsNeededForThemIsRedeployed) {
    using namespace SpecialOrder;
    constexpr const char* end = "can no longer carry out its works (depot)";
    TGroup& army = P.Show("First Army", "Millbend");
    P.GiveOrder(BuildDepot);
    TUnit& wagons = *ListUnitsForBuilding(army, BuildDepot).at(0);
    P.Click(Concat("GUIStackPanel.btnUnit", army.Units.IndexOf(&wagons)));
    P.GiveOrder(StrategicRedeploy);
    P.Click(P.Region("Millbend"));
    EXPECT_FALSE(army.HasSpecOrder(BuildDepot));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(end));

    P.GiveOrder(BuildDepot);
    ASSERT_TRUE(wagons.GetParentGroup()->HasSpecOrder(BuildDepot));
    P.GiveOrder(StrategicRedeploy);
    EXPECT_FALSE(wagons.GetParentGroup()->HasSpecOrder(BuildDepot)) << "they would build it where they come from";
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(end));
}

TEST_F(Drops, AGeneralWhoIsRedeployedIsToldToLeadWorseThisMonth) {
    TGroup& army = P.Show("Second Army", "Straitguard");
    const TSubUnit& general = *army.GetCommander();
    const auto ratings = [&] {
        return Concat(general.StrategicRating(), "-", general.OffensiveRating(), "-", general.DefensiveRating());
    };
    const std::string before = ratings();
    P.Click(Concat("GUIStackPanel.btnUnit", army.Units.IndexOf(general.GetUnit())));
    EXPECT_THAT(TellOrder(DecideOrder(army, SpecialOrder::StrategicRedeploy)), testing::HasSubstr("leads much worse"));
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Gatehorn"));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("cannot be sent to that region. We control 0% of Gatehorn"));
    EXPECT_EQ(ratings(), before);
    P.GiveOrder(SpecialOrder::StrategicRedeploy);
    P.Click(P.Region("Straitguard"));
    EXPECT_NE(ratings(), before);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat("defence are ", ratings(), " instead of ", before)));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(Concat("Without its general, ", army.GetName(), " fights")));
    P.Screenshot("redeployed-general");
}

TEST(FleetDrops, AFleetJoinsAnotherByItsTab) {
    Commander p({1920, 1080});
    p.StartNew(2);
    const int ships = p.Select("Transport Fleet").Count() + p.Select("Grand Fleet").Count();
    p.Drag(p.Group("Grand Fleet"), p.Group("Transport Fleet")); // in port, forces are found by their tabs
    EXPECT_EQ(GetSelGroup()->Count(), ships) << Screen.Status.Text;
}

TEST(Redeployment, AForceGoesByRailAtTheEndOfTheTurn) {
    Commander p({1920, 1080}, "rulStratRedeploy = 2");
    p.Start();
    const int engineers = p.Show("Royal Engineers", "Ferrygate").UID;
    const auto group = [&]() -> TGroup& { return *GameSim->PlayerFaction->GetGroupByUID(engineers); };
    const int home = group().StartSubSpace;
    const auto redeploy = [&](const char* region, const char* answer) {
        p.GiveOrder(SpecialOrder::StrategicRedeploy);
        p.Click(p.Region(region));
        EXPECT_EQ(Screen.Status.Text, answer);
    };
    redeploy("UpperGulf", "They cannot be sent to that region.");
    EXPECT_FALSE(group().HasSpecOrder(SpecialOrder::StrategicRedeploy));
    redeploy("Ferrygate", "Royal Engineers will be redeployed to Ferrygate.");
    p.GiveOrder(SpecialOrder::StrategicRedeploy);
    EXPECT_EQ(Screen.Status.Text, "Redeployment called off: Royal Engineers.");
    EXPECT_EQ(group().StratRedeployTarget, NoUID);

    redeploy("Ferrygate", "Royal Engineers will be redeployed to Ferrygate.");
    p.Screenshot("redeployed-by-rail");
    EXPECT_EQ(group().StartSubSpace, home);
    p.EndTurn();
    EXPECT_EQ(group().StartSubSpace, Rgn("Ferrygate"));
}
