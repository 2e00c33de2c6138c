// What the keys do, and where they do nothing.
#include "windows/Screens.h"

#include "commands/USelection.h"
#include "host/UHost.h"
#include "platform/media/Window.h"

namespace Key = platform::Key;

namespace {

constexpr int Shift = 1, Alt = 2, Ctrl = 4;

bool Press(int key, int with = 0) {
    return GameStates.HandleKey(key, with);
}

} // namespace

TEST_F(Screens, OneEscClosesOneThing) {
    Open({stGUIMsgCat, stResearchWin, stResearchTreeWin, stGUICombiUnits});
    for (const int state : {stResearchTreeWin, stResearchWin, stGUIMsgCat, stGUICombiUnits}) {
        EXPECT_TRUE(IsOpen(state)) << state;
        EXPECT_TRUE(Press(Key::Escape));
        EXPECT_FALSE(IsOpen(state)) << state;
        EXPECT_TRUE(IsOpen(stMilitary));
    }
    for (const int panel : {stGUIRecruitPanel, stGUIDecisionsPanel}) {
        Open({panel});
        Press(Key::Escape);
        EXPECT_FALSE(IsOpen(panel)) << panel;
        EXPECT_TRUE(IsOpen(stMilitary)) << panel;
    }
    for (int click = 0; click < 2; ++click) GameStates.ToState(stDiplomacy);
    ASSERT_TRUE(GameStates.IsBuildingSubMode());
    Press(Key::Escape);
    EXPECT_TRUE(IsOpen(stMilitary)) << "from the decisions of another map mode";
    Press(Key::Escape);
    EXPECT_THAT(GetOpen(), testing::ElementsAre("stMainMenu"));
    Press(Key::Escape);
    EXPECT_TRUE(IsOpen(stYesNoDialog));
    Press(Key::Escape);
    EXPECT_FALSE(IsOpen(stYesNoDialog));
}

TEST_F(Screens, TypingInADialogIsNoCommand) {
    rulEconomyMode = 2;
    keyRecruitPanel = 'U';
    Open({stGUIRenameGroup});
    const Lines before = GetOpen();
    for (const char c : std::string_view("BATH 2U'")) {
        const int key = c == '\'' ? Key::Apostrophe : c;
        GameStates.KeyPress(c);
        EXPECT_EQ(GameStates.LastKey, c);
        EXPECT_TRUE(Press(key, Shift));
        EXPECT_TRUE(Press(key));
    }
    EXPECT_EQ(GetOpen(), before);
    EXPECT_EQ(Screen.Map.Overlay, 0);
    EXPECT_FALSE(Screen.Console.Open);
}

TEST_F(Screens, KeysCommandTheSelectedGroup) {
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    SetSelGroup(&army);
    struct {
        int Key, With, Posture, Sentry;
    } cases[] = {
        {'P', 0, Posture::Passive, 0},
        {'D', 0, Posture::Defensive, 0},
        {'A', Ctrl | Alt, Posture::Defensive, 0},
        {'A', Ctrl | Shift, Posture::Defensive, 0},
        {'S', 0, Posture::Defensive, -999},
        {Key::Space, 0, Posture::Defensive, 1},
        {Key::Space, 0, Posture::Defensive, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Key, "+", c.With));
        Press(c.Key, c.With);
        EXPECT_EQ(army.Posture, c.Posture);
        EXPECT_EQ(army.Sentry, c.Sentry);
    }

    TGroup& allied = Raise("MRV", Rgn("Millbend"), {"LineBrigade"});
    SetSelGroup(&allied);
    Press('P');
    EXPECT_EQ(allied.Posture, Posture::Defensive);
}

TEST_F(Screens, KeysCycleThroughTheGroups) {
    TGroup& first = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TGroup& second = Raise("CDV", Rgn("Lockspan"), {"LineBrigade"});
    Open({stGUIDiplomacy});
    Press('R');
    EXPECT_EQ(GetSelGroup(), &second);
    EXPECT_FALSE(IsOpen(stGUIDiplomacy)) << "it would cover the force";
    Press('R');
    EXPECT_EQ(GetSelGroup(), &first);
    first.SetSentry(1);
    SetSelGroup(&second);
    Press('E');
    EXPECT_EQ(GetSelGroup(), &second) << "nobody else is awake";
}

TEST_F(Screens, OverlaysSwitchOnAndOff) {
    inoOVLNumber = 6;
    struct {
        int Key, With, Want;
    } cases[] = {{'2', 0, 2},    {'2', 0, 0}, {'1', Ctrl, 6}, {'1', Ctrl, 0},
                 {'1', Ctrl, 6}, {'6', 0, 0}, {'2', Shift, 0}};
    for (const auto& c : cases) {
        Press(c.Key, c.With);
        EXPECT_EQ(Screen.Map.Overlay, c.Want) << char(c.Key);
    }
    GameSim->LoyaltyRule = false;
    Press('4');
    EXPECT_EQ(Screen.Map.Overlay, MapOverlay::None) << "nobody's loyalty counts";
}

TEST_F(Screens, TheOverlayChosenBesideAMarketStays) {
    inoOVLNumber = 20;
    Screen.Mouse.HoveredRegion = Rgn("Millbend");
    constexpr int tradeAreas = 11;
    Press('2');
    for (const int chosen : {0, 3}) {
        Open({stLandTradeBox});
        ASSERT_TRUE(IsOpen(stLandTradeBox));
        EXPECT_EQ(Screen.Map.Overlay, tradeAreas);
        if (chosen != 0) Press('0' + chosen);
        GameStates.Show(stLandTradeBox, false);
        EXPECT_EQ(Screen.Map.Overlay, chosen == 0 ? 2 : chosen);
    }
}

TEST_F(Screens, FunctionKeysOpenThePagesOfTheLedger) {
    inoHasZEKComponents = 2;
    ledBookmarkNb = 12;
    for (int* page : {&ledGovernment, &ledMilitaryProd, &ledStructuresInfo}) *page = -1;
    ledForcesList = 0;
    ledWarmap = 1;
    ledGameOpt1 = 10;
    ledGameOpt2 = 11;
    Press(Key::F1);
    EXPECT_TRUE(IsOpen(stForcesList));
    Press(Key::F1 + 1);
    EXPECT_TRUE(IsOpen(stWarmap));
    EXPECT_FALSE(IsOpen(stForcesList));
    Press(Key::F1 + 10);
    Press(Key::F1, Shift);
    EXPECT_TRUE(IsOpen(stGameOptions));
    EXPECT_EQ(GameStates.GameOptionsPage, 2);
    Press(Key::F1, Shift);
    EXPECT_FALSE(IsOpen(stGameOptions));

    EXPECT_EQ(GameStates.GetFunctionKeyName(10), "F11");
    EXPECT_EQ(GameStates.GetFunctionKeyName(11), "Shift+F1");
    EXPECT_EQ(GameStates.GetFunctionKeyName(22), "");
}

TEST_F(Screens, WhatIsOpenedLiesOnTop) {
    inoHasZEKComponents = 2;
    ledBookmarkNb = 1;
    ledForcesList = -1;
    ledResearch = 0;
    keyRecruitPanel = 'U';
    for (const int cover : {stAssetsBalance, stGUIBattleSummary, stBattleLog, stAirBattle, stMultiChEvt}) {
        SCOPED_TRACE(cover);
        Open({cover});
        for (int time = 0; time < 2; ++time) { // what was covered comes to light
            Press(Key::F1);
            EXPECT_FALSE(IsOpen(cover));
            EXPECT_TRUE(IsOpen(stResearchWin));
            Open({cover});
        }
        Press('U');
        EXPECT_FALSE(IsOpen(cover));
        EXPECT_TRUE(IsOpen(stGUIRecruitPanel));
    }
    for (const int page : {stResearchWin, stPopulation, stNationalSum})
        for (const int cover : {stAssetsBalance, stGUIBattleSummary}) {
            SCOPED_TRACE(Concat(cover, " over ", page));
            Open({page, cover});
            Press(Key::Escape);
            EXPECT_FALSE(IsOpen(cover));
            EXPECT_TRUE(IsOpen(page));
        }
}

/// The host draws frames from inside its loops, and takes keys there.
TEST_F(Screens, NoKeyDisturbsTheHost) {
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    SetSelGroup(&army);
    Open({stGUIBattlePlanner});
    GameSim->Host->Hosting = true;
    const Lines before = GetOpen();
    for (int with = 0; with < 8; ++with)
        for (int key = 0; key < 256; ++key) Press(key, with);
    // The close box asks whether to quit.
    Open({stYesNoDialog});
    Press(Key::Escape);
    GameSim->Host->Hosting = false;
    EXPECT_EQ(GetOpen(), before);
    EXPECT_EQ(army.Posture, Posture::Defensive);
    EXPECT_EQ(army.Sentry, 0);
    EXPECT_EQ(GetSelGroup(), &army);
    EXPECT_FALSE(Screen.Console.Open);
}
