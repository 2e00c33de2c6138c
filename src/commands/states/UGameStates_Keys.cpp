// The keys: what each does, where, and in which order they are looked for. One press does one thing.
#include "ai/survey/UAITheaters.h"
#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/clicks/UDialogs.h"
#include "commands/clicks/UMapEditing.h"
#include "commands/clicks/UOverlayButtons.h"
#include "commands/forces/UNextForce.h"
#include "commands/game/UPickers.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/KeyRules.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/USysInfo.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameFile.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekInputs.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"

using Input = TGameStatesHandler::Input;

bool RunKeyRule(std::span<const TKeyRule> rules, TKey pressed) {
    const auto rule = std::ranges::find_if(
        rules, [&](const TKeyRule& each) { return each.Key.Fits(pressed) && (!each.When || each.When()); });
    if (rule == rules.end()) return false;
    rule->Do();
    return true;
}

int IndexOfKey(std::span<const TKey> keys, TKey pressed) {
    const auto found = std::ranges::find_if(keys, [&](TKey key) { return key.Fits(pressed); });
    return found == keys.end() ? -1 : static_cast<int>(found - keys.begin());
}

bool IsInputFree() {
    return Screen.ActiveWindowUID == NoUID;
}

namespace {

bool IsOnMap() {
    return OpenStates.IsInSubState();
}

template <int State>
bool Is() {
    return IsOpen(State);
}

template <int State>
void Toggle() {
    GameStates.Toggle(State);
}

// --- Dialogs that take a text

TGUIWindow* GetTextWindow() {
    for (const int state :
         {stGUIRegionFinder, stGUIRenameGame, stGUIRenameGroup, stGUIChangeUserPath, stGUINameNewGame})
        if (IsOpen(state)) return Windows.Find(state);
    return nullptr;
}

} // namespace

bool IsTyping() {
    return GetTextWindow() || IsOpen(stStringEdit) || Widgets.GetFocusedEditBox();
}

namespace {

// --- The classic list of saved games, and that of the load window

const TFileRow* GetHoveredFile() {
    const auto row = std::ranges::find(Screen.Files.Rows, RenderInfos.HoveredUID, &TFileRow::UID);
    return row == Screen.Files.Rows.end() ? nullptr : &*row;
}

bool IsOverSavedGame() {
    return GetPickPurpose() == PickFor::LoadGame && GetHoveredFile();
}

int GetHoveredRow() {
    return static_cast<int>(GetHoveredFile() - Screen.Files.Rows.data());
}

template <SavedGameButton Button>
void AskAboutHoveredGame() {
    AskAboutSavedGame(GetHoveredRow(), Button);
}

void RenameInLoadWindow() {
    Screen.Files.Chosen = GetHoveredRow();
    GameStates.InputText = GetHoveredFile()->Path;
    GameStates.Show(stGUIRenameGame, true);
}

void FindRegion() {
    GameStates.Show(inoUseNewWindowsCW ? stGUIRegionFinder : stStringEdit, true);
    GameStates.InputKind = Input::FindRegion;
}

constexpr TKeyRule TextRules[] = {
    {{Key::Enter, Anyhow}, Is<stStringEdit>, OnStringEditValidate},
    {{'F', WithCtrl}, IsOnMap, FindRegion},
    {{Key::Delete, Anyhow}, IsOverSavedGame, AskAboutHoveredGame<SavedGameButton::Delete>},
    {{Key::Home, Anyhow}, IsOverSavedGame, AskAboutHoveredGame<SavedGameButton::Restore>},
    {{Key::Insert, Anyhow},
     [] { return !inoUseNewWindowsCW && IsOverSavedGame(); },
     AskAboutHoveredGame<SavedGameButton::Rename>},
    {{Key::Insert, Anyhow}, [] { return IsOpen(stGUILoadGame) && GetHoveredFile(); }, RenameInLoadWindow},
};

// --- Esc and Enter in windows

/// Esc closes the first that is open. The stocks and the reports of battles lie over the pages of the ledger, and these
/// over the news.
constexpr TGameState ClosedByEsc[] = {
    stAssetsBalance, stBattleLog,      stGUIAdvBattleReport, stGUIBattleSummary,
    stBattleReport,  stAirBattle,      stAirBombing,         stOMBWarfare,
    stNavBombard,    stResearchWin,    stStructuresInfoWin,  stPopulation,
    stGUILoadReplay, stMultiChEvt,     stNationalSum,        stMilitaryProd,
    stMinistryIndus, stSeaTradeBox,    stGUIAITakeOver,      stWarmap,
    stWMReqs,        stWMCols,         stWMCommerce,         stGameOptions,
    stForcesList,    stGUIUnitsList,   stGUIRegionsList,     stObjectives,
    stBackground,    stHistory,        stGUIDiplomacy,       stCrisisPlan,
    stCrisisReport,  stScoreWin,       stGUICustomReport,    stGUINewScen,
    stGUILoadGame,   stGUIMenuOptions, stGUIQuitDialog,      stGUICredits,
    stTutorWin,      stGUIMsgDetail,   stGUIMsgCat,          stModelDetail,
    stGUICombiUnits, stGUIAllyRequest,
};

/// They lie over a replay, which has the input.
bool CloseBattleOfReplay() {
    constexpr TGameState battles[] = {stBattleLog, stGUIAdvBattleReport, stGUIBattleSummary, stBattleReport};
    const auto* open = std::ranges::find_if(battles, IsOpen);
    const bool isOnTop =
        Screen.ActiveWindowUID == FrontEndUID("REPLAY") || Screen.ActiveWindowUID == FrontEndUID("BATTLEREPORT");
    if (!IsOpen(stReplay) || !isOnTop || open == std::end(battles)) return false;
    GameStates.Show(*open, false);
    return true;
}

TGUIWindow* GetGameChooser() {
    for (const int state : {stGUINewScen, stGUILoadGame, stGUILoadReplay})
        if (IsOpen(state)) return Windows.Find(state);
    return nullptr;
}

bool CloseOneWindow() {
    // What lies on a window that has the input.
    constexpr TGameState covers[] = {stAssetsBalance, stGUIAdvBattleReport, stGUIBattleSummary};
    const bool isPageOpen = IsOpen(stResearchWin) || IsOpen(stLandTradeBox) || IsOpen(stLedger);
    const auto* cover = std::ranges::find_if(covers, IsOpen);
    if (isPageOpen && cover != std::end(covers)) {
        GameStates.Show(*cover, false);
        return true;
    }
    if (IsOpen(stResearchTreeWin) && IsOpen(stResearchWin)) {
        GameStates.Show(stResearchTreeWin, false);
        return true;
    }
    if (CloseBattleOfReplay()) return true;
    if (!IsInputFree()) return GameStates.CloseModalDialog();
    if (TGUIWindow* games = GetGameChooser(); games && games->CloseMenu()) return true;
    // The host waits for the player's plan.
    if (IsOpen(stGUIBattlePlanner)) return true;
    const auto* open = std::ranges::find_if(ClosedByEsc, IsOpen);
    if (open == std::end(ClosedByEsc)) return false;
    if (*open == stTutorWin) TellWhereLessonIs();
    *open == stGUIMsgCat ? GameStates.CloseMessageList() : GameStates.Show(*open, false);
    return true;
}

constexpr TKeyRule AnswerRules[] = {
    {{Key::Enter, Anyhow},
     Is<stGUIQuitDialog>,
     [] {
         GameStates.Show(stGUIQuitDialog, false);
         QuitWithSplash();
     }},
    {{Key::Enter, Anyhow}, Is<stYesNoDialog>, OnYesNoDialogValidate},
};

// --- Replays, automatic turns, and keys that work on the map and in the menu

bool HasIdleGroup() {
    const TFaction* player = GameSim->PlayerFaction;
    return inoUseNewMsgWindows && IsOnMap() && !GetSelGroup() && IsInputFree() && player &&
           (player->HasMobileGroupOfKind(ForceKind::Land) || player->HasMobileGroupOfKind(ForceKind::Naval));
}

void SelectIdleGroup() {
    const TFaction& player = *GameSim->PlayerFaction;
    const int kind = player.HasMobileGroupOfKind(ForceKind::Land) ? ForceKind::Land : ForceKind::Naval;
    PlaySoftTick();
    GameStates.ClearMap(stArmyOutliner);
    SelectNextIdleGroup(kind);
}

bool HasPanelToClose() {
    return IsOnMap() &&
           (GetSelGroup() || Screen.Selection.Structure || GameStates.IsBuildingSubMode() || HasPanelBelowMap());
}

/// Who presses Esc over a panel wants to be rid of it, and not to leave the map, nor what the panel has covered.
void ClosePanel() {
    const bool covers = HasPanelBelowMap() && !IsOpen(stSocial);
    GameStates.CloseAll(PanelsBelowMap);
    if (covers) return;
    if (GetSelGroup()) return UnSelectGameElt();
    if (GameStates.IsBuildingSubMode()) return GameStates.ToState(stMilitary);
    UnSelectStructure();
}

/// One Esc too many leads here as well.
void LeaveMap() {
    GameStates.ToMainMenu();
    if (GameSim->WaitsAsItWasLeft()) return ShowNotice(GetLocalString("strGameWaits"));
    if (GameSim->GameInProgress && !HasFolder(GameSim->GameFilePath))
        ShowNotice(TellWhyNotSaved(GameSim->GameFilePath));
}

bool PlaysByItself() {
    return aiAutoTurn > 0;
}

/// In the menu, a game that was only looked at has no orders yet that could replace those of its player.
bool CanSave() {
    return IsOnMap() || (GameStates.IsMainMenuOnly() && (GameSim->GameInProgress || EditorMode));
}

constexpr TKeyRule ReplayRules[] = {
    {{Key::Space, Anyhow}, Is<stReplay>, ReplayToggle},
    {{Key::F1, Anyhow}, Is<stReplay>, ReplayToggleSheltered},
    {{Key::Escape, Anyhow},
     Is<stReplay>,
     [] {
         ReplayStop();
         GameStates.Show(stReplay, false);
     }},
};

/// They also work while a turn is hosted, which it mostly is.
constexpr TKeyRule AutomaticTurnRules[] = {
    {{Key::Space, Anyhow}, PlaysByItself, [] { ++aiAutoTurnCount; }},
    {{Key::Escape, Anyhow}, [] { return PlaysByItself() && aiAutoTurnCount > 0; }, [] { aiAutoTurnCount = 0; }},
};

constexpr TKeyRule GlobalRules[] = {
    {{'F', WithAlt}, IsDebuggerHooked, [] { aiFlushOnCalc = !aiFlushOnCalc; }},
    {{Key::Enter, Anyhow}, [] { return GetGameChooser() != nullptr; }, [] { GetGameChooser()->Accept(); }},
    {{Key::Escape, Anyhow}, HasPanelToClose, ClosePanel},
    {{Key::Escape, Anyhow}, IsOnMap, LeaveMap},
    {{Key::Escape, Anyhow}, Is<stMPMenu>, [] { GameStates.ToMainMenu(); }},
    {{Key::Escape, Anyhow}, nullptr, AskWhetherToQuit},
    {{Key::Space, Anyhow}, HasIdleGroup, SelectIdleGroup},
    {{'R', Anyhow}, [] { return GameStates.IsMainMenuOnly() && IsInputFree(); }, ContinueGame},
    {{'S', WithCtrl | WithShift}, CanSave, [] { OnSaveGame(); }},
    {{'S', WithCtrl | WithShift | WithAlt}, CanSave, [] { OnSaveGame(); }},
};

/// On the classic panels both are lists of a map mode. The same key leads back.
bool HandleListKey(TKey pressed) {
    const int mode = pressed.Code == keyRecruitPanel     ? stMilitary
                     : pressed.Code == keyDecisionsPanel ? stSocial
                                                         : stNone;
    if (mode == stNone) return false;
    const bool wasCovered = GameStates.ClearMap(stArmyOutliner);
    UnSelectGameElt();
    const bool wasShown = GameStates.IsInState(mode) && GameStates.IsBuildingSubMode();
    if (wasShown && wasCovered) return true;
    if (!GameStates.IsInState(mode)) GameStates.ToState(mode);
    if (mode == stMilitary)
        GameStates.ToState(mode); // once more, which switches the list
    else if (wasShown)
        GameStates.ToState(stMilitary);
    else
        GameStates.SetSubMode(mode);
    return true;
}

/// Their keys are settings.
bool HandlePanelKey(TKey pressed) {
    if (!IsOnMap() || pressed.Code == 0) return false;
    if (!inoUseNewWindowsCW) return HandleListKey(pressed);
    const int panel = pressed.Code == keyRecruitPanel     ? stGUIRecruitPanel
                      : pressed.Code == keyDecisionsPanel ? stGUIDecisionsPanel
                                                          : stNone;
    if (panel == stNone) return false;
    const bool wasCovered = GameStates.ClearMap(stArmyOutliner);
    GameStates.Show(panel, wasCovered || !IsOpen(panel));
    return true;
}

// --- Keys of the map

constexpr TKey OverlayKeys[] = {
    {'1'},           {'2'},           {'3'},           {'4'},           {'5'},           {'6'},
    {'7'},           {'8'},           {'1', WithCtrl}, {'2', WithCtrl}, {'3', WithCtrl}, {'4', WithCtrl},
    {'5', WithCtrl}, {'6', WithCtrl}, {'7', WithCtrl}, {'8', WithCtrl}, {'1', WithAlt},  {'2', WithAlt},
    {'3', WithAlt},  {'4', WithAlt},  {'5', WithAlt},  {'6', WithAlt},  {'7', WithAlt},  {'8', WithAlt},
};

bool HandleOverlayKey(TKey pressed) {
    const int wanted = IndexOfKey(OverlayKeys, pressed) + 1;
    if (wanted == 0 || IsOpen(stLedger) || IsOpen(stYesNoDialog)) return false;
    Display().PlaySound("$sndLever");
    SwitchOverlay(wanted);
    return true;
}

constexpr TKey FilterKeys[] = {
    {Key::F1, WithCtrl}, {Key::F1 + 1, WithCtrl}, {Key::F1 + 2, WithCtrl}, {Key::F1 + 3, WithCtrl}};

bool HandleFilterKey(TKey pressed) {
    const int filter = IndexOfKey(FilterKeys, pressed);
    if (filter == -1) return false;
    SelectMapFilter(std::to_string(filter + 1));
    PlayTick();
    return true;
}

void ToggleAllyRequest() {
    GameStates.Toggle(stGUIAllyRequest);
    const TFaction* player = GameSim->PlayerFaction;
    if (!IsOpen(stGUIAllyRequest) && player && !FindStrongestMilitaryAlly(*player))
        SetStatusMessage(GetLocalString("strNoActiveAlly"));
}

template <int State>
bool HasWindow() {
    return Windows.Find(State);
}

template <int State, int Rows>
void ScrollList() {
    PlaySoftTick();
    Windows.Find(State)->Scroll(Rows);
}

constexpr int PageOfRows = 16;

/// Wherever the button answers, whose hint names the key: the bar stays in reach beside the windows of the nation.
bool CanEndTurn() {
    return IsInputFree() || (inoUseNewWindowsCW && !IsOpen(stYesNoDialog) && !IsOpen(stReplay));
}

constexpr TKeyRule MapRules[] = {
    {{Key::Tab, Anyhow}, [] { return inoCanAllyRequest; }, ToggleAllyRequest},
    {{Key::Delete},
     [] { return IsOpen(stEconomy) && IsInputFree() && Screen.Selection.Structure; },
     [] { ToggleDestroyOrder(*Screen.Selection.Structure); }},
    {{Key::F1 + 8, WithCtrl}, CanEndTurn, EndTurn},
    {{'T'}, HasWindow<stLandTradeBox>, Toggle<stLandTradeBox>},
    {{'H'}, HasWindow<stLandTradeBox>, Toggle<stLandTradeBox>},
    {{'B'}, HasWindow<stAssetsBalance>, Toggle<stAssetsBalance>},
    {{Key::Down, Anyhow}, Is<stForcesList>, ScrollList<stForcesList, PageOfRows>},
    {{Key::Up, Anyhow}, Is<stForcesList>, ScrollList<stForcesList, -PageOfRows>},
    {{Key::Down, Anyhow}, Is<stGUIUnitsList>, ScrollList<stGUIUnitsList, PageOfRows>},
    {{Key::Up, Anyhow}, Is<stGUIUnitsList>, ScrollList<stGUIUnitsList, -PageOfRows>},
    {{Key::Down, Anyhow}, Is<stGUIRegionsList>, ScrollList<stGUIRegionsList, PageOfRows>},
    {{Key::Up, Anyhow}, Is<stGUIRegionsList>, ScrollList<stGUIRegionsList, -PageOfRows>},
};

// --- The console, and what it lets the number pad move

bool IsConsoleKey(TKey pressed) {
    return pressed.Code == Key::Backquote || pressed.Code == Key::Apostrophe;
}

bool MovesCaret(int code) {
    return code == Key::Left || code == Key::Right || code == Key::Home || code == Key::End;
}

/// The key of the number pad that points in the same direction.
int GetPadKey(int code) {
    switch (code) {
    case Key::Left: return Key::Numpad0 + 4;
    case Key::Up: return Key::Numpad0 + 8;
    case Key::Right: return Key::Numpad0 + 6;
    case Key::Down: return Key::Numpad0 + 2;
    default: return code >= Key::Numpad0 && code <= Key::Numpad0 + 9 ? code : 0;
    }
}

bool HandleEditingKey(TKey pressed) {
    using enum TConsoleSwitches::Edit;
    const int key = GetPadKey(pressed.Code), index = Screen.Console.Index;
    if (key == 0) return false;
    switch (Screen.Console.Edits) {
    case RegionPlace: MoveRegionCooSlot(index, key); return true;
    case Decoration: MoveDoodad(index, key); return true;
    case DynamicPicture: MoveDynGx(index, key); return true;
    case Harbor: SetHarborFacing(key - Key::Numpad0); return true;
    case Nothing:
    case Sprites: break;
    }
    return false;
}

// --- Who is asked for a key

bool HandleKeyOfConsole(TKey pressed) {
    if (!Screen.Console.Open) return false;
    if (pressed.Code == Key::Escape || IsConsoleKey(pressed)) Screen.Console.Open = false;
    return true;
}

/// Enter accepts the text, and Esc closes its dialog.
bool HandleTyping(TKey pressed) {
    if (pressed.Code == Key::Enter) {
        TGUIWindow* window = GetTextWindow();
        if (window) window->Accept();
        return window;
    }
    if (pressed.Code == Key::Escape || !IsTyping()) return false;
    if (MovesCaret(pressed.Code)) GameStates.InputIsSelected = false;
    return true;
}

bool HandleEsc(TKey pressed) {
    if (pressed.Code != Key::Escape) return false;
    // A lesson stays when what it speaks of is closed.
    if (!IsOpen(stTutorWin) || IsLargeWindowOpen() || !IsInputFree() || !HasPanelToClose()) return CloseOneWindow();
    ClosePanel();
    return true;
}

bool OpenConsole(TKey pressed) {
    if (!IsConsoleKey(pressed) || IsOpen(stYesNoDialog)) return false;
    Screen.Console.Open = true;
    return true;
}

bool TellThatInputIsTaken(TKey pressed) {
    if (IsInputFree() || !IsOnMap() || IsOpen(stYesNoDialog) || !IsForcesKey(pressed)) return false;
    ShowNotice(GetLocalString("strWindowHasInput"));
    return true;
}

template <const auto& Rules>
bool Run(TKey pressed) {
    return RunKeyRule(Rules, pressed);
}

/// Each is true when the key did something, and the others are not asked any more.
using TKeyHandler = bool (*)(TKey);
constexpr TKeyHandler InDialogs[] = {HandleKeyOfConsole, HandleTyping, HandleEsc, Run<AnswerRules>};
constexpr TKeyHandler Everywhere[] = {Run<TextRules>, Run<ReplayRules>, Run<AutomaticTurnRules>, Run<GlobalRules>,
                                      HandlePanelKey};
constexpr TKeyHandler OnMap[] = {HandleLedgerKey, HandleOverlayKey, HandleFilterKey, HandleCyclingKey, Run<MapRules>};
constexpr TKeyHandler AtLast[] = {OpenConsole, HandleEditingKey, HandleGroupKey, TellThatInputIsTaken};

bool Ask(std::span<const TKeyHandler> handlers, TKey pressed) {
    return std::ranges::any_of(handlers, [&](TKeyHandler handle) { return handle(pressed); });
}

} // namespace

bool TGameStatesHandler::HandleKey(int code, int shift) {
    if (code == Key::Shift || code == Key::Ctrl || code == Key::Alt) return false;
    const TKey pressed{code, shift};
    if (Ask(InDialogs, pressed)) return true;
    // The host is at work on the world that all other keys would change.
    if (IsHosting()) return RunKeyRule(AutomaticTurnRules, pressed);
    return Ask(Everywhere, pressed) || (IsOnMap() && Ask(OnMap, pressed)) || Ask(AtLast, pressed);
}

bool TGameStatesHandler::KeyPress(char character) {
    if (TZekEditBox* box = Widgets.GetFocusedEditBox(); box && box->KeyPress(character)) return true;
    if (!inoUseNewWindowsCW && !IsInState(stStringEdit) && !IsInState(stOptions)) return false;
    LastKey = character;
    return true;
}

void TGameStatesHandler::OpenNameNewGameEdit() {
    Show(stStringEdit, true);
    Screen.Files.Chosen = -1;
    InputKind = Input::NameGame;
}
