// A walk through everything that the screen can show, with a game behind it, in both interfaces and at every size. It
// leaves a picture of each stop in the folder "screenshots" of the build, and fails where one has a slip.
#include "commands/USelection.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "game/UGameFile.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/AtWar.h"
#include "support/screen/Flaws.h"
#include "support/world/World.h"
#include "windows/Windows.h"

namespace {

struct TStage {
    TSize Size;
    bool Classic = false;
    bool LargerLetters = false;
};

class Tour : public testing::TestWithParam<TStage> {
protected:
    static std::string GetSettings() { return GetParam().LargerLetters ? "fntUse120DPI = 1\r\n" : ""; }

    static void Visit(Player& p, std::string_view stop, const std::string& window = {}) {
        p.Point(TPoint{GetParam().Size.Width - 300, 24}); // on the date, which has no hint
        p.Wait(4);
        LookAround(p, stop, window);
    }

    /// What shows only while the mouse stays where it is.
    static void LookAround(Player& p, std::string_view stop, const std::string& window) {
        const auto& [size, classic, larger] = GetParam();
        SCOPED_TRACE(stop);
        p.Screenshot(Concat("tour/", size.Width, classic ? "-classic" : "", larger ? "-larger-" : "-", stop));
        EXPECT_THAT(FindFlaws(p, window), testing::IsEmpty());
    }

    /// The buttons that lead to the further pages of a window.
    static void VisitFurtherPages(Player& p, const std::string& window) {
        constexpr std::pair<std::string_view, std::string_view> pages[] = {
            {"GUIMenuOptions", "btnTab1"},
            {"GUIMenuOptions", "btnTab2"},
            {"GUIMenuOptions", "btnTab3"},
            {"GUIMenuOptions", "btnTab4"},
            {"GUIHistory", "btnHistory4"},
            {"GUIHistory", "imgNationFlag2"},
            {"GUIAdvBattleReport", "btn_State1"},
            {"GUIAdvBattleReport", "btn_State2"},
            {"GUIPopulation", "btnPage1"},
            {"GUIPopulation", "btnPage2"},
            {"GUIPopulation", "btnPage3"},
            {"GUIWMReqs", "imgArea1"},
            {"GUIWMReqs", "imgArea8"},
            {"GUIColonialWin", "btn_Col_Stat5"},
            {"GUIDiplomacy", "btTreatyAvailable"},
            {"GUIDiplomacy", "btTreatyToReply"},
            {"GUIDiplomacy", "btTreatySent"},
        };
        for (const auto& [owner, button] : pages) {
            if (owner != window) continue;
            p.Click(Concat(owner, ".", button));
            Visit(p, Concat(owner, "-", button), window);
        }
    }

    /// Opens the state and closes it again.
    static void Visit(Player& p, TGameState state) {
        const bool wasOpen = GameStates.IsInState(state);
        GameStates.Show(state, true);
        const TGUIWindow* window = Windows.Find(state);
        if (GameStates.IsInState(state)) {
            const std::string name = window && window->GetRoot() ? window->GetRoot()->Name : "";
            Visit(p, OpenStates.GetStateName(state).substr(2), name);
            VisitFurtherPages(p, name);
        }
        if (!wasOpen) GameStates.Show(state, false);
        p.Wait(1);
    }

    /// What is about a place on the map or a subject.
    static void VisitPlacesAndSubjects(Player& p) {
        p.LookAt(Player::Region("Crownharbour"));
        p.Point(Player::Region("Crownharbour"));
        p.Wait(2);
        p.Press("H");
        p.WaitFor("GUILandTradeBox");
        Visit(p, "market", "GUILandTradeBox");
        p.Press("Escape");
        p.LookAt(Player::Region("WesternTradeSea"));
        p.Point(Player::Region("WesternTradeSea"));
        p.Wait(2);
        Visit(p, stSeaTradeBox);
        Screen.Selection.Region = GameSim->PlayerFaction->Regions->Find(Rgn("Crownharbour"));
        Visit(p, stGUIStructuresPanel);
        GameStates.Show(stResearchWin, true);
        p.WaitFor("GUIResearch");
        p.Click("GUIResearch.imgTech1a");
        p.WaitFor("GUIResearchTreeWin");
        Visit(p, "research-tree", "GUIResearchTreeWin");
        GameStates.Show(stResearchWin, false);
    }

    /// What the mouse brings up about a force, and the news of a command.
    static void VisitDetails(Commander& p) {
        p.Select("First Army");
        const struct {
            const char *Place, *Window;
        } hints[] = {{"GUIStackPanel.btnNATO1", "GUICombiUnits"}, {"GUITopLeft.btn_Money", "GUITooltip"}};
        for (const auto& [place, window] : hints) {
            p.Point(place);
            p.Wait(25);
            EXPECT_THAT(p.Texts(window), testing::Not(testing::IsEmpty())) << window;
            LookAround(p, window, window);
        }
        GameStates.InputText = p.Force("First Army").GetName();
        Visit(p, stGUIRenameGroup);
        p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
        for (int page = 0; page < 4; ++page) {
            if (auto* pages = Widgets.Get<TZekRadioGroup>("GUIModelDetail.rgDataTab"))
                if (const TZekGraphicButton* next = pages->GetButton(page)) {
                    const TRect place = next->GetPlaceOnScreen();
                    p.Click(TPoint{(place.Left + place.Right) / 2, (place.Top + place.Bottom) / 2});
                }
            Visit(p, Concat("ModelDetail-", page), "GUIModelDetail");
        }
        GameStates.Show(stModelDetail, false);
        UnSelectGameElt();
        SetStatusMessage(GetLocalString("strSaveFinish"), 60000);
        Visit(p, "GUIStatusMsg", "GUIStatusMsg");
        SetStatusMessage("", 1);
    }

    static void VisitMessages(Player& p) {
        std::set<std::string> seen;
        for (TGameEvent* message : *GameSim->PlayerFaction->Events) {
            if (message->DisplayKind != MessageDisplay::PopUp) continue;
            OpenMessage(*message);
            for (const TGameState state : {stEvtWindow, stGUIMsgDetail, stMultiChEvt, stTutorWin, stGUIAdvBattleReport,
                                           stBattleReport, stGUICustomReport, stScoreWin}) {
                if (!GameStates.IsInState(state)) continue;
                if (seen.insert(Concat(state, " ", message->SubType)).second)
                    Visit(p, Concat("message-", message->SubType, "-", OpenStates.GetStateName(state).substr(2)));
                GameStates.Show(state, false);
            }
        }
    }

    static void SetVictoryPoints(int points) {
        GameSim->PlayerFaction->SetVP(points);
        GameSim->PlayerFaction->UpdateBalance(); // which the classic bar shows
        for (const TFaction* nation : *GameSim->Factions) nation->Victory.Ranking = {};
        for (const char* bar : {"TGUITopLeft", "TGUITopRight"}) Display().RefreshWindow(bar);
    }

    /// A lesson's end leaves out how the nations stand. Here we lead when time runs out.
    static void VisitEndOfCampaign(Player& p) {
        const int points = GameSim->PlayerFaction->GetVP(), turn = GameSim->CurrentTurn;
        int most = points;
        for (const TFaction* nation : *GameSim->Factions) most = std::max(most, nation->GetVP());
        constexpr int lead = 38;
        GameSim->CurrentTurn = GameSim->LastTurn;
        SetVictoryPoints(most + lead);
        GameSim->PlayerFaction->Victory.State = VictoryState::AheadOnPoints;
        TGameEvent won;
        won.SubType = MessageType::Victory;
        won.DisplayKind = MessageDisplay::PopUp;
        won.Title = "strEndVictory";
        won.Body = "strCongressWonText";
        won.Name1 = "News_Victory.png";
        OpenMessage(won);
        Visit(p, "victory", "");
        GameStates.Show(stScoreWin, false);
        Screen.Selection.Message = nullptr;
        GameSim->CurrentTurn = turn;
        GameSim->PlayerFaction->Victory.State = VictoryState::Undecided;
        SetVictoryPoints(points);
    }
};

TEST_P(Tour, TheMenus) {
    const auto& [size, classic, larger] = GetParam();
    Commander p(size, GetSettings(), "Narrows", classic ? ClassicPanels : nullptr);
    p.Wait(10);
    Visit(p, "menu", "GUIMainMenu");
    if (classic) {
        for (const char* button :
             {"MAINMENU.NewGame", "MAINMENU.LoadGame", "MAINMENU.GeneralOptions", "MAINMENU.Credits"}) {
            p.Click(button);
            Visit(p, Concat("menu-", std::string_view(button).substr(9)));
            p.Press("Escape");
            p.Wait(2);
        }
        return;
    }
    for (const TGameState state : {stGUINewScen, stGUILoadGame, stGUIMenuOptions, stGUILoadReplay, stGUICredits,
                                   stGUIQuitDialog, stGUINameNewGame, stGUIChangeUserPath})
        Visit(p, state);
    GameStates.InputText = FindLastPlayed(); // as the list of saved games does
    Visit(p, stGUIRenameGame);
}

TEST_P(Tour, TheMapAndItsWindows) {
    const auto& [size, classic, larger] = GetParam();
    Commander p(size, GetSettings(), "Narrows", classic ? ClassicPanels : nullptr);
    p.Start();
    if (!classic) VisitDetails(p);
    for (int turn = 0; turn < 3; ++turn) p.EndTurn();
    Visit(p, "map");
    for (const TGameState mode : {stEconomy, stDiplomacy, stSocial, stColonial, stMilitary}) {
        GameStates.ToState(mode);
        if (mode == stSocial) GameStates.SetSubMode(mode); // as its button does
        Visit(p, Concat("mode-", OpenStates.GetStateName(mode).substr(2)));
    }
    VisitMessages(p);
    VisitEndOfCampaign(p);
    for (const TWindowRow& row : GetWindowRows()) {
        // They lead away from the map, or need what the other stops give them.
        constexpr TGameState elsewhere[] = {
            stMainMenu,         stGUINewScen,    stGUILoadGame,    stGUIMenuOptions,    stGUILoadReplay,
            stGUICredits,       stGUIQuitDialog, stGUINameNewGame, stGUIRenameGame,     stGUIMsgDetail,
            stScoreWin,         stTutorWin,      stMultiChEvt,     stGUIChangeUserPath, stGUIAdvBattleReport,
            stGUIBattleSummary, stBattleLog,     stCrisisPlan,     stCrisisReport,      stGUIStackPanel,
            stGUIInspector,     stLandTradeBox,  stSeaTradeBox,    stResearchTreeWin,   stGUIStructuresPanel,
            stHostScale,        stAirBattle,     stAirBombing,     stOMBWarfare,        stNavBombard,
            stGUICombiUnits,    stGUITooltip,    stModelDetail,    stGUIStatusMsg,      stWMCommerce,
            stGUIRenameGroup};
        if (Windows.Find(row.State) && !Contains(elsewhere, row.State)) Visit(p, TGameState(row.State));
    }
    if (!classic) VisitPlacesAndSubjects(p);
    for (const char* force : {"Royal Army", "Home Fleet"}) {
        p.Select(force);
        Visit(p, force, classic ? "" : "GUIStackPanel");
    }
    p.Send("Royal Army", "Lockspan");
    Visit(p, "march");
    UnSelectGameElt();
    for (const char* nation : {"MRV", "REB", "STU", "ORM", "IXR"})
        GameSim->PlayerFaction->AddPrisonersOf(nation, 130); // whom the page of goals lists
    for (int page = 0; classic && page < ledBookmarkNb; ++page) {
        p.Press(TGameStatesHandler::GetFunctionKeyName(page));
        Visit(p, Concat("ledger-", page + 1));
        if (page != ledForcesList) continue;
        p.Press(TGameStatesHandler::GetFunctionKeyName(page));
        Visit(p, "ledger-units");
    }
}

TEST_P(Tour, ABattleAndItsReports) {
    const auto& [size, classic, larger] = GetParam();
    Commander p(size, GetSettings(), "Lesson1", classic ? ClassicPanels : nullptr);
    p.Start();
    Visit(p, "lesson");
    p.FightAtRedferry();
    Visit(p, "score");
    VisitMessages(p);
    if (classic) return;
    const ScopedValue inShort(GameStates.BattleSummaryWanted, true);
    for (const TGameState state : {stGUIBattleSummary, stBattleLog}) Visit(p, state);
}

/// What a war, a crisis and an alliance bring. The classic panels have windows of their own for these, or none.
class TourOfWar : public Tour {
protected:
    static void VisitNews(Player& p, TGameEvent& message, TGameState state) {
        OpenMessage(message);
        EXPECT_TRUE(GameStates.IsInState(state));
        Visit(p, state);
        GameStates.Show(state, false);
    }
};

TEST_P(TourOfWar, ItsBattlesAndQuarrels) {
    Lines enemies{"AddDiploItem = STU|$dplWar|NULL|150"};
    for (const Lines& force : {RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}),
                               RaiseForce("STU", "Gatehorn", "Land", {"StuAirfield", "StuFighterWing"})})
        enemies.insert(enemies.end(), force.begin(), force.end());
    AtWar p(GetParam().Size, "MRV", GetSettings() + "rulUseBattlePlanner = 1\r\n", enemies);
    VisitNews(p, ChallengeOverPalmreach(DiploState::CrisisEnded), stCrisisReport);
    VisitNews(p, ChallengeOverPalmreach(DiploState::InEffect), stCrisisPlan);

    const int turn = GameSim->CurrentTurn;
    ASSERT_TRUE(p.MarchUntil("Royal Army", "Redferry", [] { return GameStates.IsInState(stGUIBattlePlanner); }));
    p.Click("GUIBattlePlanner.btnHelper");
    Visit(p, "GUIBattlePlanner", "GUIBattlePlanner");
    p.Click("GUIBattlePlanner.btnCommitSelection");
    p.WaitFor("GUICombatGauge.imgGauge", 8000);
    LookAround(p, "GUICombatGauge", "GUICombatGauge");
    p.WaitForNextTurn(turn);
    VisitNews(p, Need(FindBattle(), "the battle"), stGUIAdvBattleReport);

    const auto findFight = [] { return FindNews(MessageType::AirMissionReco, MessageType::AirCounterOther); };
    for (int waited = 0; waited < 6 && !findFight(); ++waited) p.EndTurn();
    VisitNews(p, Need(findFight(), "a fight in the air"), stAirBattle);
}

TEST_P(TourOfWar, RequestsToAnAlly) {
    Commander p(GetParam().Size, GetSettings());
    p.StartNew(2);
    p.WaitFor("GUITutorWin.btnClose"); // the player's task
    p.Click("GUITutorWin.btnClose");
    p.Press("Tab");
    p.WaitFor("GUIAllyRequest.btnPaintSingle");
    Visit(p, "GUIAllyRequest", "GUIAllyRequest");
}

std::string NameOf(const testing::TestParamInfo<TStage>& stage) {
    const auto& [size, classic, larger] = stage.param;
    return Concat(classic ? "Classic" : "", larger ? "Larger" : "", "At", size.Width);
}

INSTANTIATE_TEST_SUITE_P(, Tour,
                         testing::Values(TStage{{1024, 768}}, TStage{{1280, 720}}, TStage{{1366, 768}},
                                         TStage{{1440, 900}}, TStage{{1920, 1080}}, TStage{{2560, 1440}},
                                         TStage{{1024, 768}, true}, TStage{{1366, 768}, true},
                                         TStage{{1920, 1080}, true}, TStage{{2560, 1440}, true},
                                         TStage{{1024, 768}, false, true}, TStage{{1366, 768}, false, true},
                                         TStage{{1920, 1080}, false, true}, TStage{{1920, 1080}, true, true}),
                         NameOf);
INSTANTIATE_TEST_SUITE_P(, TourOfWar,
                         testing::Values(TStage{{1024, 768}}, TStage{{1366, 768}}, TStage{{1920, 1080}},
                                         TStage{{2560, 1440}}, TStage{{1024, 768}, false, true},
                                         TStage{{1366, 768}, false, true}, TStage{{1920, 1080}, false, true}),
                         NameOf);

} // namespace
