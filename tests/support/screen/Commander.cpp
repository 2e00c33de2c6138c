// Games, forces and turns, handled by their buttons and keys.
#include "support/screen/Commander.h"

#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "game/UGameFile.h"
#include "gui/UZekButton.h"
#include "gui/UZekDxComponents.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "world/map/URegionDefs.h"

Commander::Commander(TSize window, std::string_view settings, std::string_view game,
                     const std::function<void(TGameFiles&)>& change)
    : Player(window, Concat(settings, "\r\nFocusDelay = 0\r\nrulUseBattlePlanner = 0\r\n"), change, game) {
    if (!ContainsStr(settings, "PauseAfterBattle")) PauseAfterBattle = false;
}

void Commander::Start() {
    constexpr int framesOfNews = 60;
    Click(inoUseNewEntryMenus ? "GUIMainMenu.btnContinue" : "MAINMENU.ContinueGame");
    Wait(framesOfNews);
}

void Commander::StartNew(int side) {
    // As long as there is nothing to continue, the first button starts a new game.
    const std::string newGame = FindLastPlayed().empty() ? "btnContinue" : "btnNewGame";
    for (const std::string& button : {"GUIMainMenu." + newGame, std::string("GUINewScen.btnFile3"),
                                      Concat("GUINewScen.btnSide", side), std::string("GUINewScen.btnGO")}) {
        Click(button);
        Wait(2);
    }
    WaitUntil("the map", [] { return OpenStates.IsInSubState(); });
}

void Commander::OpenSavedGames() {
    GameStates.ToMainMenu();
    Wait(2);
    Click("GUIMainMenu.btnLoadGame");
    Wait(2);
}

int Commander::FindSavedGame(std::string_view name) {
    // The card shows the name of the scenario, and its hint also that of the folder, unless it can't be played.
    for (int row = 1; const auto* card = Widgets.Get(Concat("GUILoadGame.btnFile", row), Missing::Ignore); ++row)
        if (card->Hint.find(Concat("[", name, "]")) != std::string::npos ||
            Widgets.Get<TZekLabel>(Concat("GUILoadGame.lbFile", row))->GetCaption().starts_with(Concat(name, "\xA7")))
            return row;
    throw TFault(Concat(name, " is not listed"));
}

void Commander::TakeUp(std::string_view game, int side) {
    OpenSavedGames();
    for (const std::string& button :
         {Concat("btnFile", FindSavedGame(game)), Concat("btnSide", side), std::string("btnGO")}) {
        Click("GUILoadGame." + button);
        Wait(2);
    }
    WaitUntil("the map", [] { return OpenStates.IsInSubState(); });
}

TGroup& Commander::Force(std::string_view name) {
    for (TGroup* group : GameSim->PlayerFaction->Groups)
        if (SameText(group->GetName(), name)) return *group;
    throw TFault(Concat("The player has no force called ", name));
}

TGroup& Commander::Select(std::string_view force) {
    TGroup& group = Force(force);
    SetSelGroup(&group);
    LookAt(Group(force));
    return group;
}

TGroup& Commander::Show(std::string_view force, std::string_view region) {
    TGroup& group = Force(force);
    SetSelGroup(&group);
    const TRegionDef& target = *RegionDefs.Get(Rgn(region));
    // The lower part of the map lies under panels, its upper edge under the bars.
    constexpr int margin = 200, panels = 320, bars = 110;
    const TRenderInfos& view = RenderInfos;
    const int across = std::abs(group.StartX - target.XC) + margin, down = std::abs(group.StartY - target.YC) + margin;
    const int zoom = std::min(100 * view.ScreenWidth / across, 100 * (view.ScreenHeight - panels) / down);
    RenderInfos.Zoom = std::clamp(zoom, 35, 100);
    RenderInfos.ZoomChanged = true;
    const int halfway = (down - margin) * RenderInfos.Zoom / 200;
    const int shift = std::min(panels / 2, view.ScreenHeight / 2 - bars - halfway);
    Screen.Map.Jump = {
        .Middle = {(group.StartX + target.XC) / 2, (group.StartY + target.YC) / 2 + shift * 100 / RenderInfos.Zoom}};
    Wait(3);
    return group;
}

TGroup& Commander::Send(std::string_view force, std::string_view region) {
    TGroup& group = Show(force, region);
    Drag(Group(force), Region(region));
    return group;
}

std::string Commander::FindOrderButton(int order) {
    for (int place = 0;; ++place) {
        const std::string name = Concat("GUIStackPanel.btnOrder", place);
        const auto* button = Widgets.Get<TZekGraphicButton>(name, Missing::Ignore);
        if (!button || button->GetDefaultImage().starts_with(Concat("SO", order, "_"))) return button ? name : "";
    }
}

void Commander::GiveOrder(int order) {
    constexpr const char* pages[] = {"btnStackActionCbt", "btnStackActionOrg", "btnStackActionBld"};
    if (FindOrderButton(order).empty()) Click(Concat("GUIStackPanel.", pages[SpecOrder[order]]));
    Click(FindOrderButton(order));
}

void Commander::EndTurn() {
    const int turn = GameSim->CurrentTurn;
    BeginHosting();
    WaitForNextTurn(turn);
}

void Commander::BeginHosting() {
    constexpr int mostQuestions = 5;
    const int turn = GameSim->CurrentTurn;
    for (int asked = 0; asked <= mostQuestions && !IsHosting() && GameSim->CurrentTurn == turn; ++asked) {
        // The classic panel of a question has the keys as long as it is open.
        if (IsDrawn("MULTICHOICEEVENT.CancelAction")) Click("MULTICHOICEEVENT.CancelAction");
        Press("Ctrl+F9");
    }
}

void Commander::ReadNews() {
    constexpr int mostPages = 4;
    for (int page = 0; page < mostPages; ++page) {
        Wait(2);
        for (const int state :
             {stGUIMsgDetail, stEvtWindow, stMultiChEvt, stGUIDiplomacy, stCrisisPlan, stCrisisReport})
            GameStates.Show(state, false);
    }
}

void Commander::WaitForNextTurn(int turn) {
    const auto isPlanning = [] { return OpenStates.IsInState(stGUIBattlePlanner); };
    const auto isOver = [&] { return GameSim->CurrentTurn > turn && !IsHosting(); };
    RepeatUntil("the next turn", isOver, [&] {
        WaitUntil("the next turn", [&] { return isOver() || isPlanning(); }, 8000);
        if (!isPlanning()) return;
        Click("GUIBattlePlanner.btnHelper");
        Click("GUIBattlePlanner.btnCommitSelection");
    });
    ReadNews();
}

void Commander::CloseLesson() {
    Wait(5);
    for (const char* button : {"GUITutorWin.btnClose", "TUTORWIN.CancelAction"})
        if (IsDrawn(button)) Click(button);
}

TGameEvent& Commander::FightAtRedferry() {
    constexpr int longest = 6;
    for (int turn = 0; turn < longest && !FindBattle(); ++turn) {
        CloseLesson();
        Send("Army of the River", turn == 0 ? "Lockspan" : "Redferry");
        Press("A");
        EndTurn();
    }
    CloseLesson();
    return Need(FindBattle(), "a battle");
}
