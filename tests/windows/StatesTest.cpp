// Which screens, map modes and windows open and close each other.
#include "windows/Screens.h"

#include "commands/clicks/UOverlayButtons.h"
#include "commands/messages/UOpenMessages.h"
#include "factions/messages/UGameEvent.h"
#include "forces/elements/USubUnit.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"

using testing::ElementsAre;

TEST_F(Screens, LargeWindowsMakeRoomForEachOther) {
    Open({stWarmap, stGUIMsgCat});
    Open({stLedger});
    EXPECT_FALSE(IsOpen(stWarmap));
    // Something of the map may be open beside a large window, but no second one.
    OpenStates.Set(stWarmap, true);
    Open({stForcesList});
    EXPECT_TRUE(IsOpen(stForcesList));
    EXPECT_FALSE(IsOpen(stLedger));
    EXPECT_FALSE(IsOpen(stWarmap));
    EXPECT_FALSE(IsOpen(stGUIMsgCat));

    GameStates.Show(stForcesList, false);
    EXPECT_TRUE(IsOpen(stArmyOutliner));
    EXPECT_TRUE(IsOpen(stGUIMsgBar));
}

TEST_F(Screens, TheListOfArmiesStaysWithTheMilitaryMap) {
    GameStates.ToState(stEconomy);
    Open({stWarmap});
    GameStates.Show(stWarmap, false);
    EXPECT_FALSE(IsOpen(stArmyOutliner));

    GameStates.ToState(stMilitary);
    EXPECT_TRUE(IsOpen(stArmyOutliner));
}

TEST_F(Screens, TheListOfArmiesComesBackWhenTheMapIsFree) {
    for (const TGameState window : {stHistory, stSeaTradeBox, stForcesList}) {
        Open({window});
        EXPECT_FALSE(IsOpen(stArmyOutliner)) << window;
    }
    GameStates.Show(stForcesList, false);
    EXPECT_TRUE(IsOpen(stArmyOutliner));
    Open({stSeaTradeBox});
    GameStates.Show(stSeaTradeBox, false);
    EXPECT_TRUE(IsOpen(stArmyOutliner));

    // These leave the other windows open, but would lie over half of the list, whoever asks for it meanwhile.
    for (const TGameState window : {stAssetsBalance, stMultiChEvt, stGUIAdvBattleReport}) {
        Open({window, stArmyOutliner});
        EXPECT_FALSE(IsOpen(stArmyOutliner)) << window;
        GameStates.Show(window, false);
        EXPECT_TRUE(IsOpen(stArmyOutliner)) << window;
    }
    for (const TGameState cover : {stAssetsBalance, stGUIAdvBattleReport}) {
        Open({cover, stHistory});
        EXPECT_FALSE(IsOpen(stArmyOutliner)) << cover;
        GameStates.Show(stHistory, false);
    }
}

TEST_F(Screens, OpeningTheMapModeAgainSwitchesItsSubMode) {
    GameStates.ToState(stEconomy);
    Recorder.Sounds.clear();
    GameStates.ToState(stEconomy);
    EXPECT_TRUE(GameStates.IsBuildingSubMode());
    EXPECT_THAT(Recorder.Sounds, ElementsAre("$sndLever", "$sndToEconomySubState"));

    Recorder.Sounds.clear();
    GameStates.ToState(stEconomy);
    EXPECT_FALSE(GameStates.IsBuildingSubMode());
    EXPECT_THAT(Recorder.Sounds, ElementsAre("$sndLever"));

    // Among the armies it is the panel of recruits.
    GameStates.ToState(stMilitary);
    for (const bool open : {true, false}) {
        GameStates.ToState(stMilitary);
        EXPECT_EQ(IsOpen(stGUIRecruitPanel), open);
        EXPECT_FALSE(GameStates.IsBuildingSubMode());
    }
}

TEST_F(Screens, MapModesExcludeEachOther) {
    GameStates.ToState(stMilitary);
    Recorder.Sounds.clear();
    GameStates.ToState(stEconomy);
    EXPECT_THAT(Recorder.Sounds, ElementsAre("$sndLever"));
    EXPECT_FALSE(IsOpen(stMilitary));
    EXPECT_FALSE(GameStates.IsBuildingSubMode());

    inoEnableMultiMode = false;
    GameStates.ToState(stDiplomacy);
    EXPECT_TRUE(IsOpen(stEconomy));
    ExpectLog("The state 3 is not handled.");
    GameStates.OutState(stEconomy);
}

TEST_F(Screens, TheMainMenuLeavesNoWindowOfTheMap) {
    Open({stGUIStackPanel, stGUIRegionsList, stGUIMsgCat, stTutorWin});
    GameStates.ToMainMenu();
    EXPECT_THAT(GetOpen(), ElementsAre("stMainMenu"));
}

TEST_F(Screens, AWindowThatDoesNotExistCannotBeOpened) {
    Windows.Destroy();
    OpenStates = {};
    Open({stGUIBattlePlanner, stForcesList, stGUIAllyRequest, stBattleReport});
    EXPECT_THAT(GetOpen(), ElementsAre("stMainMenu"));
}

TEST_F(Screens, PanelsAndMessagesTakeTurns) {
    struct {
        int Opened;
        std::vector<int> Open, Closed;
    } cases[] = {
        {stGUIStackPanel, {stGUIInspector}, {}},
        {stGUIRecruitPanel, {stGUIInspector}, {stGUIStackPanel, stGUIMsgBar, stGUIMsgIcons}},
        {stGUIDecisionsPanel, {}, {stGUIRecruitPanel, stGUIInspector, stGUIMsgBar}},
        {stGUIStructuresPanel, {}, {stGUIDecisionsPanel, stGUIMsgBar}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(OpenStates.GetStateName(c.Opened));
        Open({c.Opened});
        EXPECT_TRUE(IsOpen(c.Opened));
        for (const int state : c.Open) EXPECT_TRUE(IsOpen(state)) << state;
        for (const int state : c.Closed) EXPECT_FALSE(IsOpen(state)) << state;
    }
    GameStates.Show(stGUIStructuresPanel, false);
    EXPECT_TRUE(IsOpen(stGUIMsgBar));
}

TEST_F(Screens, OneReportOfABattleShows) {
    GameStates.BattleSummaryWanted = true;
    Open({stGUIAdvBattleReport});
    EXPECT_TRUE(IsOpen(stGUIBattleSummary));
    GameStates.BattleSummaryWanted = false;
    Open({stGUIAdvBattleReport});
    EXPECT_TRUE(IsOpen(stGUIAdvBattleReport));
    EXPECT_FALSE(IsOpen(stGUIBattleSummary));
    GameStates.Show(stGUIBattleSummary, false);
    EXPECT_FALSE(GameStates.IsBattleReportWindowOpen());
}

TEST_F(Screens, PanelsFollowTheScreen) {
    using enum TGameStatesHandler::FrontEndMode;
    struct {
        int Screen;
        TGameStatesHandler::FrontEndMode MainMap, MainMenu, MainBar;
    } cases[] = {{stMilitary, Show, Hide, Show}, {stMainMenu, Hide, Show, Hide}, {stReplay, Show, Hide, Hide}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Screen);
        OpenStates = {};
        OpenStates.Set(stMainMenu, c.Screen == stMainMenu);
        OpenStates.Set(c.Screen, true);
        EXPECT_EQ(GameStates.GetFrontEndMode("MAINMAP"), c.MainMap);
        EXPECT_EQ(GameStates.GetFrontEndMode("MAINMENU"), c.MainMenu);
        EXPECT_EQ(GameStates.GetFrontEndMode("MAINBAR"), c.MainBar);
    }
}

TEST_F(Screens, NamesOfStatesAreExact) {
    EXPECT_EQ(OpenStates.StrStateToGameState("stMilitary"), stMilitary);
    ExpectLog("The state stmilitary is unknown");
    EXPECT_EQ(OpenStates.StrStateToGameState("stmilitary"), stNone);
    EXPECT_FALSE(OpenStates.IsInState(TOpenStates::Count));
}

TEST_F(Screens, EachMessageOpensItsWindow) {
    struct {
        int Type, Window;
    } cases[] = {
        {MessageType::Victory, stScoreWin},
        {MessageType::Defeat, stScoreWin},
        {MessageType::PopUpText, stTutorWin},
        {MessageType::MultipleChoice, stMultiChEvt},
        {MessageType::AirMissionReco, stAirBattle},
        {MessageType::AirCounterOther, stAirBattle},
        {MessageType::CrisisInitiatorPlanning, stCrisisPlan},
        {MessageType::CrisisThirdPartyPlanning, stCrisisPlan},
        {MessageType::CrisisReportNew, stCrisisReport},
        {MessageType::LeaderPromotable, stGUICustomReport},
        {0, stGUIMsgDetail},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Type);
        TGameEvent message;
        message.SubType = c.Type;
        message.DisplayKind = MessageDisplay::Listed;
        OnMessageDoubleClic(message);
        EXPECT_FALSE(IsOpen(c.Window));
        message.DisplayKind = MessageDisplay::PopUp;
        OnMessageDoubleClic(message);
        EXPECT_TRUE(IsOpen(c.Window));
        GameStates.Show(c.Window, false);
        Screen.Selection.Message = nullptr;
    }
}

TEST_F(Screens, ASecondClickTakesBackWhatTheFirstHasChosen) {
    SelectMapFilter("Filter1");
    EXPECT_EQ(Screen.Map.Filter, 0);
    SelectMapFilter("Filter3");
    EXPECT_EQ(Screen.Map.Filter, 2);
    SelectMapFilter("Filter3");
    EXPECT_EQ(Screen.Map.Filter, -1);

    GameSim->LoyaltyRule = false;
    SelectOverlay("Overlay4");
    EXPECT_EQ(Screen.Map.Overlay, 0) << "nobody's loyalty counts";

    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TUnit& unit = *army.GetUnit(0);
    for (const int element : {0, 1, 1}) ToggleUnitDetail(*unit.GetSubUnit(element));
    EXPECT_FALSE(IsOpen(stModelDetail));
    ToggleUnitDetail(*unit.GetSubUnit(1));
    EXPECT_TRUE(IsOpen(stModelDetail));
}
