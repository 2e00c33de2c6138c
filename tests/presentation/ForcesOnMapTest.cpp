// Which forces the map shows: what the player sees of others, stacks, and the filters.
#include "combat/records/UBattleSummary.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "host/UHost.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapCounters.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMoveLegs.h"
#include "presentation/map/UTipText.h"
#include "presentation/parts/UStackTexts.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "support/world/World.h"
#include "world/weather/UWeather.h"

namespace {

class ForcesOnMap : public World {
protected:
    ForcesOnMap() {
        SettleNations();
        FoWActivated = true;
        GameSim->PlayerFaction = &Nation("CDV");
        Nation("CDV").SetAllRegionsKnown();
        OpenStates.Set(stMilitary, true);
        RenderInfos.ScreenWidth = 4096;
        RenderInfos.ScreenHeight = 3072;
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
    }
    ~ForcesOnMap() override {
        Screen = {};
        RenderInfos = {};
        OpenStates = {};
    }

    static std::vector<TMapCounter> CountersIn(int region) { return FindCounters(GameSim->Regions->GetItem(region)); }
    static void Hide(TGroup& group) {
        constexpr int deep = 1000;
        group.HideMod = deep;
        group.ResetCaches();
    }

    /// What the mouse is told of that part of the region's town.
    template <TStructure* TTown::* Part>
    static std::string GetHintAt(int region) {
        GameSim->ExportedRegions = {region};
        ToolTipDelay = 0;
        inoUseNewWindowsCW = true;
        TListThings things;
        ForEachTown(
            "Test",
            [](TListThings& list, const TTown& town) {
                RenderInfos.HoveredUID = (town.*Part)->UID;
                ShowStructureToolTip(list, town, town.*Part);
            },
            things);
        return Screen.Tooltip;
    }

    /// What the mouse is told of that force where the map shows it.
    static std::string GetHintOf(const TGroup& group) {
        ToolTipDelay = 0;
        inoUseNewWindowsCW = true;
        RenderInfos.Zoom = 100;
        RenderInfos.HoveredUID = group.UID;
        Screen.Mouse.EltType = EltType::Group;
        Screen.Mouse.Parent = group.FactionUID;
        CalcExportedRegions();
        TListThings things;
        ExportMilitary(things);
        return Screen.Tooltip;
    }

    /// All that are drawn on the map.
    static TSegments ListLines(const TListThings& things) {
        TSegments lines;
        for (const auto& thing : things)
            for (const TSlaveThing& slave : thing->Slaves)
                if (const auto* drawn = std::get_if<TDrawSegments>(&slave.Drawing))
                    lines.insert(lines.end(), drawn->Segments->begin(), drawn->Segments->end());
        return lines;
    }

    const int Redferry = Rgn("Redferry"), Millbend = Rgn("Millbend");
};

} // namespace

TEST_F(ForcesOnMap, OfOthersOnlyThoseCountThatArePlainToSee) {
    Raise("CDV", Redferry, {"CavalryBrigade"});
    TGroup &seen = Raise("MRV", Redferry, {"LineBrigade"}), &hidden = Raise("MRV", Redferry, {"LineBrigade"});
    hidden.SetPosture(Posture::Passive);
    Hide(hidden);
    ASSERT_FALSE(GameSim->IsRegionFogged(Redferry));
    EXPECT_TRUE(IsGroupShown(seen));
    EXPECT_FALSE(IsGroupShown(hidden));

    GameSim->PlayerFaction->Diplomacy.IntelFrom = {hidden.FactionUID};
    EXPECT_TRUE(IsGroupShown(hidden)) << "its nation tells us where it is";
    GameSim->PlayerFaction->Diplomacy.IntelFrom.clear();

    const auto counters = CountersIn(Redferry); // the first one is the scouts'
    ASSERT_EQ(counters.size(), 2u);
    EXPECT_EQ(counters[1].Stack, std::vector{&seen});
    EXPECT_EQ(GetShownStrength(counters[1]), seen.GetStrength());

    // Its own player sees it all the same, and with everything shown so does everybody.
    GameSim->SeeAll = true;
    EXPECT_EQ(CountersIn(Redferry)[1].Stack.size(), 2u);
    GameSim->SeeAll = false;
    GameSim->PlayerFaction = &Nation("MRV");
    EXPECT_TRUE(IsGroupShown(hidden));
}

TEST_F(ForcesOnMap, UnderFogNobodyShowsButTheirOwn) {
    const int far = Rgn("Palmreach");
    TGroup &foreign = Raise("IXR", far, {"LineBrigade"}), &own = Raise("CDV", Millbend, {"LineBrigade"});
    EXPECT_TRUE(GameSim->IsRegionFogged(far));
    EXPECT_FALSE(IsGroupShown(foreign));
    EXPECT_TRUE(IsGroupShown(own));
}

TEST_F(ForcesOnMap, OnUnexploredLandThePlayerSeesHisOwn) {
    Nation("CDV").SetRegionUnknown(Redferry);
    Own("CDV", Redferry);
    Build("CDV", Redferry, "City");
    TGroup &own = Raise("CDV", Redferry, {"LineBrigade"}), &foreign = Raise("MRV", Redferry, {"LineBrigade"}),
           &garrison = Raise("CDV", Redferry, {"LineBrigade"});
    garrison.SetInStructure(true);
    RenderInfos.Zoom = 100;
    CalcExportedRegions();
    TListThings things;
    ExportMilitary(things);
    const auto isOnMap = [&](const TGroup& group) {
        return things.FindByUID(group.UID, TListThings::Seek::Pickable) != nullptr;
    };
    EXPECT_TRUE(isOnMap(own));
    EXPECT_TRUE(isOnMap(garrison)) << "the town, which else tells of it, is not drawn";
    EXPECT_FALSE(isOnMap(foreign));
}

TEST_F(ForcesOnMap, GroupsOnOneSpotShareACounterUnderTheSelectedOne) {
    TGroup &small = Raise("CDV", Millbend, {"LineBrigade"}),
           &large = Raise("CDV", Millbend, {"LineBrigade", "LineBrigade", "LineBrigade"});
    auto counters = CountersIn(Millbend);
    ASSERT_EQ(counters.size(), 1u);
    EXPECT_EQ(counters[0].Group, &large);
    EXPECT_EQ(counters[0].Stack.size(), 2u);
    Screen.Selection.Group = &small;
    EXPECT_EQ(CountersIn(Millbend)[0].Group, &small);
    Screen.Drag = {.EltUID = small.UID};
    EXPECT_EQ(CountersIn(Millbend).size(), 1u) << "an unsteady hand must not drop it on the others";

    Screen.Drag.ByTab = true;
    EXPECT_EQ(CountersIn(Millbend).size(), 2u) << "by its tab it can be dropped on them";

    // The player may put his own apart.
    Screen.Drag = {};
    small.SetStartX(small.StartX + 11);
    counters = CountersIn(Millbend);
    ASSERT_EQ(counters.size(), 2u);
    EXPECT_GT(std::abs(counters[0].Places.Start.X - counters[1].Places.Start.X), 50) << "neither hides the other";
}

TEST_F(ForcesOnMap, NationsThatShareASlotDontHideEachOther) {
    const int sea = Rgn("UpperGulf");
    for (const char* nation : {"MRV", "IXR", "ORM"}) Raise(nation, sea, {"Ironclad"});
    GameSim->SeeAll = true;
    const auto counters = CountersIn(sea);
    ASSERT_EQ(counters.size(), 3u);
    std::set<int> columns;
    for (const TMapCounter& counter : counters) columns.insert(counter.Places.Start.X / 20);
    EXPECT_EQ(columns.size(), 3u);
}

TEST_F(ForcesOnMap, TheTabOfAForceTellsOfThatForce) {
    Build("CDV", Millbend, "Fort");
    TGroup &selected = Raise("CDV", Millbend, {"LineBrigade"}), &under = Raise("CDV", Millbend, {"LineBrigade"}),
           &garrison = Raise("CDV", Millbend, {"LineBrigade"});
    garrison.SetInStructure(true);
    Screen.Selection.Group = &selected;
    ToolTipDelay = 0;
    inoUseNewWindowsCW = true;
    RenderInfos.Zoom = 100;
    RenderInfos.HoveredName = "GroupTab.png";
    Screen.Mouse.EltType = EltType::Group;
    Screen.Mouse.Parent = selected.FactionUID;
    CalcExportedRegions();
    for (const TGroup* group : {&under, &garrison}) {
        RenderInfos.HoveredUID = group->UID;
        TListThings things;
        ExportMilitary(things);
        EXPECT_THAT(Screen.Tooltip, testing::HasSubstr(group->GetName()));
    }
}

TEST_F(ForcesOnMap, WhoeverIsInATownIsCountedThereUntilSelected) {
    Build("CDV", Millbend, "Fort");
    TGroup& garrison = Raise("CDV", Millbend, {"LineBrigade"});
    EXPECT_EQ(CountersIn(Millbend).size(), 1u);
    garrison.SetInStructure(true);
    EXPECT_TRUE(CountersIn(Millbend).empty());
    RenderInfos.Zoom = 20;
    EXPECT_EQ(CountersIn(Millbend).size(), 1u) << "the town is too small to be seen";
    RenderInfos.Zoom = 100;
    Screen.Selection.Group = &garrison;
    EXPECT_EQ(CountersIn(Millbend).size(), 1u);
}

TEST_F(ForcesOnMap, EachCounterTellsTheStrengthOfItsOwnStack) {
    ScopedValue editor(EditorMode, true); // in which others' forces stand apart too
    TGroup &one = Raise("MRV", Redferry, {"LineBrigade"}), &two = Raise("MRV", Redferry, {"LineBrigade"});
    one.SetStartX(two.StartX + 11);
    const auto counters = CountersIn(Redferry);
    const auto found = std::ranges::find(counters, &one, &TMapCounter::Group);
    ASSERT_NE(found, counters.end());
    EXPECT_EQ(found->Stack, std::vector{&one});
    EXPECT_EQ(GetShownStrength(*found), one.GetStrength());
}

TEST_F(ForcesOnMap, ACounterTellsWhenItStandsForMoreThanThePlayerKnows) {
    Raise("CDV", Redferry, {"SiegeBattery"}); // which sees them, and can't count their men
    for (int armies = 0; armies < 2; ++armies) Raise("MRV", Redferry, {"LineBrigade", "LineBrigade", "LineBrigade"});
    ASSERT_EQ(CountersIn(Redferry).size(), 2u);
    EXPECT_TRUE(HasMoreThanShown(CountersIn(Redferry)[1]));
    Raise("CDV", Redferry, {"CavalryBrigade"});
    EXPECT_FALSE(HasMoreThanShown(CountersIn(Redferry)[1]));
}

TEST_F(ForcesOnMap, TheGaugeOfAGarrisonTellsNoMoreThanACounter) {
    Raise("CDV", Redferry, {"SiegeBattery"}); // which sees them, and can't count their men
    Raise("MRV", Redferry, {"LineBrigade"}).SetInStructure(true);
    GameSim->ExportedRegions = {Redferry};
    const auto readGauge = [] {
        static std::string gauge;
        TListThings things;
        ForEachTown(
            "Test", [](TListThings&, const TTown& town) { gauge = GetStructureBulletsImage(town, GroupsIn::Town); },
            things);
        return gauge;
    };
    EXPECT_EQ(readGauge(), NoPicture);
    Raise("CDV", Redferry, {"CavalryBrigade"});
    EXPECT_EQ(readGauge(), "CityBullets_Green_1.png");
}

TEST_F(ForcesOnMap, FiltersHideForces) {
    DeclareWar("CDV", "MRV");
    TGroup &own = Raise("CDV", Millbend, {"LineBrigade"}), &fixed = Raise("CDV", Millbend, {"LineBrigade"}),
           &fleet = Raise("CDV", Rgn("UpperGulf"), {"Ironclad"}), &enemy = Raise("MRV", Redferry, {"LineBrigade"});
    fixed.SetUnitsFixed(999);
    const struct {
        int Filter;
        std::vector<TGroup*> Hidden;
    } cases[] = {{-1, {}}, {0, {&fixed}}, {1, {&enemy}}, {2, {&own, &fixed}}, {3, {&own, &fixed, &fleet, &enemy}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Filter);
        Screen.Map.Filter = c.Filter;
        for (const TGroup* group : {&own, &fixed, &fleet, &enemy})
            EXPECT_EQ(IsGroupHiddenByMapFilter(*group), Contains(c.Hidden, group)) << group->GetName();
    }
}

TEST_F(ForcesOnMap, AForceInReachOfAStoreIsToldThatItFillsUpAndDoes) {
    rulSupply = SupplyMode::Stocks;
    const struct {
        int Stock, Carried;
        bool FillsUp;
    } cases[] = {{0, 8, false}, {500, 8, true}, {500, 1000, false}};
    for (const auto& c : cases) {
        TGroup& group = Raise("CDV", Millbend, {"LineBrigade"});
        for (TSubUnit* element : group.Elements()) element->SupplyGen = 0;
        group.GetUnit(0)->AddSupplies(SupplyType::General, c.Carried);
        GameSim->Regions->GetItem(Millbend).SupplyStock = c.Stock;
        const int before = group.GetSupplyPercent(SupplyType::General);
        EXPECT_EQ(DescribeSupply(group).ends_with(GetLocalString("strFillsUpNextTurn")), c.FillsUp);
        ASSERT_TRUE(GameSim->Host->CheckAdvResupplyUnits());
        EXPECT_EQ(group.GetSupplyPercent(SupplyType::General) > before, c.FillsUp);
        Nation("CDV").KillGroup(group, KillWhen::Always);
    }
}

TEST_F(ForcesOnMap, AForceTakenByItsTabIsCarriedAsACounterWhereverItStands) {
    TGroup &carried = Raise("CDV", Millbend, {"LineBrigade"}), &other = Raise("CDV", Millbend, {"LineBrigade"});
    Screen.Selection.Group = &carried;
    RenderInfos.Zoom = 100;
    RenderInfos.ScreenWidth = RenderInfos.ScreenHeight = 1;
    CalcExportedRegions();
    ASSERT_FALSE(IsRegionInView(Millbend));
    for (const bool isCarried : {false, true}) {
        Screen.Drag.EltUID = isCarried ? carried.UID : NoUID;
        TListThings things;
        ExportMilitary(things);
        EXPECT_EQ(things.FindByUID(carried.UID, TListThings::Seek::Pickable) != nullptr, isCarried);
        EXPECT_FALSE(things.FindByUID(other.UID, TListThings::Seek::Pickable));
    }
}

TEST_F(ForcesOnMap, ADraggedForceIsOnlyOfferedWhatItsReleaseDoes) {
    const int port = Rgn("Sandstep");
    ASSERT_TRUE(GameSim->Regions->GetHarborStructure(port));
    TGroup& army = Raise("CDV", port, {"LineBrigade"});
    const auto hintAtHarbor = [port](TGroup& dragged) {
        Screen.Selection.Group = &dragged;
        Screen.Drag.EltUID = dragged.UID;
        return GetHintAt<&TTown::Harbor>(port);
    };
    EXPECT_THAT(hintAtHarbor(army), testing::Not(testing::HasSubstr(strReleaseToLoadIntoFleet)));
    TGroup& warships = Raise("CDV", port, {"Ironclad"});
    EXPECT_THAT(hintAtHarbor(army), testing::Not(testing::HasSubstr(strReleaseToLoadIntoFleet))) << "they have no room";
    Nation("CDV").KillGroup(warships, KillWhen::Always);
    TGroup& fleet = Raise("CDV", port, {"Transports"});
    EXPECT_THAT(hintAtHarbor(army), testing::HasSubstr(strReleaseToLoadIntoFleet));
    EXPECT_THAT(hintAtHarbor(fleet), testing::Not(testing::HasSubstr(strReleaseToLoadIntoFleet)));

    TGroup& siege = Raise("CDV", port,
                          {"LineBrigade", "SiegeBattery", "SiegeBattery", "SiegeBattery", "SiegeBattery",
                           "SiegeBattery", "SiegeBattery", "SiegeBattery"});
    EXPECT_THAT(hintAtHarbor(siege), testing::Not(testing::HasSubstr(strReleaseToLoadIntoFleet)));
    Screen.Selection.Units = {siege.GetUnit(0)};
    Screen.Drag.EltUID = siege.GetUnit(0)->UID;
    const std::string before = SavedGameText();
    EXPECT_THAT(GetHintAt<&TTown::Harbor>(port), testing::HasSubstr(strReleaseToLoadIntoFleet))
        << "one of its brigades has room";
    EXPECT_TRUE(SavedGameText() == before);

    Screen.Drag.EltUID = Id("rgdRoads");
    EXPECT_THAT(GetHintAt<&TTown::Harbor>(port), testing::Not(testing::HasSubstr(strReleaseToLoadIntoFleet)))
        << "he holds the card of a decision";
}

TEST_F(ForcesOnMap, ATownElsewhereIsOfferedToWhomeverTheDropSendsIntoIt) {
    const int port = Rgn("Sandstep");
    TGroup& army = Raise("CDV", port, {"LineBrigade"});
    Screen.Selection.Group = &army;
    Screen.Drag.EltUID = army.UID;
    const auto isOfferedTown = [](int region) {
        return GetHintAt<&TTown::City>(region).find(strReleaseToEnterCS) != std::string::npos;
    };
    EXPECT_TRUE(isOfferedTown(Millbend));
    EXPECT_FALSE(isOfferedTown(Redferry)) << "it is the enemy's";
    const int water = RegionDefs.GetAdjWaterRegionsList(port)[0];
    army.MakeLinking(Raise("CDV", water, {"Transports"}));
    army.SetDestination(water);
    ASSERT_TRUE(army.IsBeingLoaded());
    EXPECT_FALSE(isOfferedTown(Millbend)) << "the drop only ends its boarding";
}

TEST_F(ForcesOnMap, ATownTellsOfEveryForceThatIsSeenInside) {
    Raise("CDV", Redferry, {"SiegeBattery"});
    TGroup& garrison = Raise("MRV", Redferry, {"LineBrigade", "LineBrigade"});
    TGroup* forces[] = {&garrison, &Raise("MRV", Redferry, {"LineBrigade"}), &Raise("MRV", Redferry, {"LineBrigade"}),
                        &Raise("MRV", Redferry, {"LineBrigade"}), &Raise("MRV", Redferry, {"LineBrigade"})};
    for (TGroup* force : forces) force->SetInStructure(true);
    ASSERT_TRUE(IsGroupShown(garrison));
    ASSERT_EQ(GetIntelLevel(garrison), 0);
    const std::string hint = GetHintAt<&TTown::City>(Redferry);
    int told = 0;
    for (std::size_t at = hint.find("of unknown power"); at != hint.npos; at = hint.find("of unknown power", at + 1))
        ++told;
    EXPECT_EQ(told, std::size(forces)) << hint;
    EXPECT_THAT(hint, testing::Not(testing::HasSubstr(garrison.GetName())));
}

TEST_F(ForcesOnMap, ADivisionOfUnknownPowerTellsHowLargeItIs) {
    Raise("CDV", Redferry, {"SiegeBattery"});
    TGroup& enemy = Raise("MRV", Redferry, {"DivisionStaff", "LineBrigade", "LineBrigade"});
    const std::vector<TUnit*> units = enemy.Units.Snapshot();
    ASSERT_TRUE(units[0]->Combine(std::vector{units[1], units[2]}, RecordEntries::Yes, SkipCombineTest::Yes));
    ASSERT_EQ(GetIntelLevel(enemy), 0);
    EXPECT_THAT(GetGroupHoverText(enemy), testing::Contains(testing::HasSubstr("(9 elements)")));
}

TEST_F(ForcesOnMap, AForceTellsWhoLeadsTheOthersWithIt) {
    const TGroup &asked = Raise("CDV", Millbend, {"LineBrigade"}),
                 &led = Raise("CDV", Millbend, {"General", "LineBrigade"});
    EXPECT_THAT(GetGroupHoverText(asked), testing::Contains(testing::HasSubstr(led.GetCommander()->GetName())));
}

TEST_F(ForcesOnMap, TheStarsOfACommanderTellWhetherHeHesitates) {
    TGroup& army = Raise("CDV", Millbend, {"General", "LineBrigade"});
    for (const bool isActive : {true, false}) {
        const std::string star = isActive ? "Rank_active" : "Rank_idle";
        army.GetCommanderUnit()->Activated = isActive;
        inoUseNewWindowsCW = false;
        EXPECT_THAT(GetGroupHoverText(army), testing::Contains(testing::HasSubstr(star)));
        EXPECT_THAT(GetHintOf(army), testing::HasSubstr(star));
    }
}

TEST_F(ForcesOnMap, TheGroundTellsWhatCannotCrossIt) {
    const int region = Rgn("Coldcrest");
    const auto hint = [&](int weather) {
        GameSim->Weather->SetWeather(region, weather);
        Lines lines;
        AddTerrainToolTipLines(lines, region);
        return lines;
    };
    const auto noWay = testing::Contains(testing::HasSubstr("no way through"));
    EXPECT_THAT(hint(WeatherKind::Fair), testing::Not(noWay));
    EXPECT_THAT(hint(WeatherKind::VeryHarsh), noWay);
}

TEST_F(ForcesOnMap, TheHintOfHillsTellsThatFewerFitIntoTheirFrontInAttack) {
    const int hills = Rgn("Gatehorn");
    GameSim->Weather->SetWeather(hills, WeatherKind::Fair);
    Lines lines;
    AddTerrainToolTipLines(lines, hills);
    // Each takes up 125 percent of its room.
    const std::string widths = Concat(" O: ", AsNumber(144), " - D: ", AsNumber(180));
    EXPECT_THAT(lines, testing::Contains(testing::HasSubstr(widths)));
}

TEST_F(ForcesOnMap, AForceWhoseWayHasClosedDoesNotTellWhenItArrives) {
    const int pass = Rgn("Coldcrest");
    DeclareWar("CDV", "ORM");
    TGroup& army = Raise("CDV", RegionDefs.GetAdjLandRegionsList(pass).front(), {"LineBrigade"});
    army.Path = {army.StartSubSpace, pass};
    army.EndSubSpace = pass;
    for (const bool isOpen : {true, false}) {
        GameSim->Weather->SetWeather(pass, isOpen ? WeatherKind::Fair : WeatherKind::VeryHarsh);
        army.CalcPathCosts();
        const std::string hint = GetHintOf(army);
        EXPECT_EQ(hint.find("In Coldcrest in") != hint.npos, isOpen) << hint;
        EXPECT_EQ(hint.find("Coldcrest: no way through") != hint.npos, !isOpen) << hint;
    }
}

TEST_F(ForcesOnMap, AnArmyIsToldThatTheEnemysShipsHaveClosedTheStraitOnItsWay) {
    const int gatehorn = Rgn("Gatehorn");
    DeclareWar("CDV", "STU");
    TGroup& army = Raise("CDV", Rgn("Straitguard"), {"LineBrigade"});
    army.Path = {army.StartSubSpace, gatehorn};
    army.EndSubSpace = gatehorn;
    army.CalcPathCosts();
    bloValueBySU_LinkCut = bloMaxPerc_LinkCut = 100;
    EXPECT_THAT(GetHintOf(army), testing::HasSubstr("In Gatehorn in"));
    Raise("STU", Rgn("TheNarrows"), {"StuBattleSquadron"}).SetPosture(Posture::Offensive);
    GameSim->CalcRegionCommons();
    EXPECT_THAT(GetHintOf(army), testing::HasSubstr("Gatehorn: no way through"));
}

TEST_F(ForcesOnMap, AForceWithRecruitsTellsWhenTheyAreReadyAndWhereItGoesThen) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade", "LineBrigade"});
    ASSERT_TRUE(SendTo(army, Rgn("Ferrygate")));
    army.GetUnit(1)->SetElementsMarked(true);
    for (TSubUnit* element : army.GetUnit(1)->Elements) element->Cohesion = 1;
    army.Update(UpdateLevel::Full);
    const std::string hint = GetHintOf(army);
    EXPECT_THAT(hint, testing::HasSubstr("In training, free to move"));
    EXPECT_THAT(hint, testing::HasSubstr("Will go on to Ferrygate"));
    EXPECT_THAT(hint, testing::Not(testing::HasSubstr("In Ferrygate"))) << "it stays until then";
}

TEST_F(ForcesOnMap, TheMarkAtItsDestinationTellsOfAFleetThatIsStillInHarbor) {
    const int port = Rgn("Sandstep");
    TGroup& fleet = Raise("CDV", port, {"Transports"});
    ASSERT_TRUE(IsGroupInside(fleet));
    fleet.Path = {port, Rgn("SouthernShore")};
    fleet.EndSubSpace = Rgn("SouthernShore");
    EXPECT_THAT(GetHintOf(fleet), testing::HasSubstr(fleet.GetName()));
}

TEST_F(ForcesOnMap, TheMarkAtItsDestinationTellsOfAForceThatLiesBelowOthers) {
    TGroup& brigade = Raise("CDV", Millbend, {"LineBrigade"});
    Raise("CDV", Millbend, {"LineBrigade", "LineBrigade"});
    ASSERT_NE(CountersIn(Millbend)[0].Group, &brigade);
    ASSERT_TRUE(SendTo(brigade, Rgn("Lockspan")));
    EXPECT_THAT(GetHintOf(brigade), testing::HasSubstr("In Lockspan in"));
}

TEST_F(ForcesOnMap, AFleetPassesAHarbourWhereItLiesAndACanalInland) {
    struct TCase {
        std::string_view From, By, To;
        int Place;
    };
    Build("MRV", Rgn("Cutwater"), "Canal");
    for (const TCase& way : {TCase{"SouthernShore", "Sandstep", "TheNarrows", Indicator::Harbor},
                             TCase{"LowerGulf", "Cutwater", "EasternSound", Indicator::Waypoint},
                             TCase{"SouthernShore", "Cutwater", "EasternSound", Indicator::Harbor},
                             TCase{"Gatehorn", "Cutwater", "EasternSound", Indicator::Harbor}}) {
        SCOPED_TRACE(way.From);
        TGroup& fleet = Raise("CDV", Rgn(way.From), {"Frigates"});
        fleet.Path = {Rgn(way.From), Rgn(way.By), Rgn(way.To)};
        fleet.EndSubSpace = Rgn(way.To);
        SetSelGroup(&fleet);
        RenderInfos.Zoom = 100;
        TListThings things;
        ExportMoveLegs(things, fleet, GetGroupPlaces(fleet), 1);
        const TThing* stop = things.FindByUID(GetSlotUID(PanelSlot::MoveLeg, 1), TListThings::Seek::Pickable);
        ASSERT_TRUE(stop);
        EXPECT_EQ((TPoint{stop->X, stop->Y}), GameSim->GetCoo(GameSim->PlayerFaction, Rgn(way.By), way.Place));
    }
}

TEST_F(ForcesOnMap, AWayBeginsWhereTheCounterStandsAlsoBesideOthers) {
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &other = Raise("CDV", Millbend, {"LineBrigade"});
    other.SetStartX(army.StartX + 30);
    ASSERT_TRUE(SendTo(army, Rgn("Lockspan")));
    army.ResetEndPosition();
    RenderInfos.Zoom = 100;
    CalcExportedRegions();
    TListThings things;
    ExportMilitary(things);
    const TMapCounter counter = CountersIn(Millbend)[0];
    ASSERT_EQ(counter.Group, &army);
    ASSERT_NE(counter.Places.Start.X, army.StartX) << "it has made room";
    const TVertex middle{float(counter.Places.Start.X + inoMAP_TrajectoryX),
                         float(counter.Places.Start.Y + inoMAP_TrajectoryY)};
    EXPECT_THAT(ListLines(things), testing::Contains(testing::Field(&TSegment::A, middle)));
}

TEST_F(ForcesOnMap, AWayBackLiesOnTheWayThere) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    const int next = Rgn("Lockspan");
    army.Path = {Millbend, next, Millbend, Rgn("Grainheart")};
    army.EndSubSpace = Rgn("Grainheart");
    RenderInfos.Zoom = 100;
    TListThings things;
    ExportMoveLegs(things, army, GetGroupPlaces(army), 1);
    const TPoint turn = GameSim->GetCoo(GameSim->PlayerFaction, next, Indicator::Waypoint);
    const TVertex there{float(turn.X + RenderInfos.OffsetX), float(turn.Y + RenderInfos.OffsetY)};
    std::set<TVertex> beyond;
    for (const TSegment& line : ListLines(things))
        if (line.A == there || line.B == there) beyond.insert(line.A == there ? line.B : line.A);
    EXPECT_EQ(beyond.size(), 1);
}

TEST_F(ForcesOnMap, TheWayOfAFleetThatLandsTroopsEndsOnTheirShore) {
    const int shore = Rgn("Sandtongue");
    TGroup& fleet = Raise("CDV", Rgn("SouthernShore"), {"Transports"});
    fleet.Path = {Rgn("SouthernShore"), Rgn("CoralBank")};
    fleet.EndSubSpace = Rgn("CoralBank");
    const auto isMarkedAshore = [&] {
        TListThings things;
        ExportMoveLegs(things, fleet, GetGroupPlaces(fleet), 1);
        return std::ranges::any_of(things, [&](const auto& thing) {
            return thing->Picture == "mvt-stop.png" && RegionDefs.FindRegionAt(thing->X, thing->Y) == shore;
        });
    };
    EXPECT_FALSE(isMarkedAshore());
    fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
    EXPECT_FALSE(isMarkedAshore()) << "the player still chooses the shore";
    fleet.StratRedeployTarget = shore;
    EXPECT_TRUE(isMarkedAshore());
}

TEST_F(ForcesOnMap, TroopsThatBoardAFleetBeyondOtherLandFollowTheCoastToIt) {
    const int shore = Rgn("Sandtongue"), waters = Rgn("CoralBank");
    TGroup& troops = Raise("CDV", shore, {"LineBrigade"});
    troops.Path = {shore, waters};
    troops.EndSubSpace = waters;
    troops.ResetEndPosition(); // off Palmreach
    RenderInfos.Zoom = 100;
    TListThings things;
    ExportMoveLegs(things, troops, GetGroupPlaces(troops), 1);
    std::set<int> crossed;
    for (const TSegment& line : ListLines(things))
        for (float share = 0; share <= 1; share += 0.05F)
            crossed.insert(RegionDefs.FindRegionAt(Round(std::lerp(line.A.X, line.B.X, share)),
                                                   Round(std::lerp(line.A.Y, line.B.Y, share))));
    std::erase_if(crossed, [](int region) { return RegionDefs.IsWaterRegion(region); });
    EXPECT_THAT(crossed, testing::ElementsAre(shore));
}

TEST_F(ForcesOnMap, WhoIsToAttackReadsWhomHeFaces) {
    const TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    const auto odds = [&] { return DescribePosture(army, PostureButton::Offensive); };
    EXPECT_THAT(odds(), testing::Not(testing::HasSubstr("beside it")));
    DeclareWar("CDV", "MRV");
    TGroup& enemy = Raise("MRV", Millbend, {"MrvLineBrigade", "MrvLineBrigade"});
    EXPECT_THAT(odds(), testing::HasSubstr("8 elements of unknown power, against its 4"));
    FoWActivated = false;
    const std::string powers = Concat("power ", enemy.GetStrength(), ", against its ", army.GetStrength());
    EXPECT_THAT(odds(), testing::HasSubstr(powers));

    EXPECT_THAT(odds(), testing::Not(testing::HasSubstr("dug in")));
    enemy.SetEntrenchment(2);
    EXPECT_THAT(odds(), testing::HasSubstr("dug in"));
    EXPECT_THAT(DescribePosture(army, PostureButton::Defensive), testing::Not(testing::HasSubstr("dug in")));
    enemy.SetInStructure(true);
    EXPECT_THAT(odds(), testing::Not(testing::HasSubstr("against its"))) << "it stays outside the walls";
    EXPECT_THAT(DescribePosture(army, PostureButton::Assault),
                testing::AllOf(testing::HasSubstr(powers), testing::HasSubstr("behind walls")));
    Build("MRV", Millbend, "Fort").Breaches = 1;
    EXPECT_THAT(DescribePosture(army, PostureButton::Assault), testing::Not(testing::HasSubstr("behind walls")));
    enemy.SetInStructure(false);

    TBattleSummary battle;
    battle.Enemy.FactionDefUID = Nation("MRV").DefUID;
    battle.Own.StartTotals.Men = 5000;
    battle.Enemy.StartTotals.Men = 9000;
    const auto report = [&](int day) {
        const std::string text = battle.GetText();
        Nation("CDV").Events->MakeBattleDrawEvent({Millbend, Nation("MRV").UID, day, GameSim->CurrentTurn, text});
    };
    report(3);
    EXPECT_THAT(odds(), testing::EndsWith("with 9,000 men against our 5,000."));
    battle.Own.LossTotals.Men = 900;
    battle.Enemy.LossTotals.Men = 300;
    report(2);
    EXPECT_THAT(odds(), testing::EndsWith("lost far more than they did."));
}

TEST_F(ForcesOnMap, WhoHasNothingToFightWithIsNotSaidToAttack) {
    const TGroup& engineers = Raise("CDV", Millbend, {"Engineers"});
    EXPECT_THAT(DescribePosture(engineers, PostureButton::Offensive), testing::HasSubstr("attacks nobody"));
    EXPECT_THAT(DescribePosture(engineers, PostureButton::Defensive), testing::Not(testing::HasSubstr("attack.")));
    const TGroup& transports = Raise("CDV", Rgn("LowerGulf"), {"Transports"});
    EXPECT_THAT(DescribePosture(transports, PostureButton::Offensive), testing::HasSubstr("wear out"));
}
