// Opening and closing each window, and which windows make room for which.
#include "ai/survey/UAITheaters.h"
#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/clicks/UDialogs.h"
#include "commands/game/UReplayCommands.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UTooltips.h"
#include "factions/economy/UEconomy.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum : unsigned {
    ClearsMap = 1,        ///< the other large windows close when it opens, and the army outliner until it closes
    ClearsMapAgain = 2,   ///< and also when it closes
    HidesMessages = 4,    ///< they come back when it closes
    OutlinerBack = 8,     ///< brings back the army outliner as well
    TakesInput = 16,      ///< nothing else answers while it is open
    PanelTakesInput = 32, ///< the same, but only where the classic panel shows it
    InMenus = 64,         ///< it may be open outside the game
    DisablesMenu = 128,   ///< the buttons of the main menu wait until it closes
    Passing = 256,        ///< comes and goes while the player points at something, whose hint stays
    LeavesButtons = 512,  ///< takes the input of the map and its keys, but the panels beside it answer
    HidesOutliner = 1024, ///< on a small screen it would cut through its plates; they come back when it closes
    CoversPages = 2048,   ///< lies over the large windows, and makes way when another of them opens
};

struct TWindowState {
    TGameState State;
    unsigned Flags = 0;
    /// What shows it when there is no window object: a classic panel, or a form that is filled in each frame.
    std::string_view Panel = {};
    TGameState Spares = stNone; ///< the other window that need not make room
};

constexpr TWindowState WindowStates[] = {
    // Details, reports and small dialogs
    {stModelDetail, ClearsMap | ClearsMapAgain | TakesInput, "MODELDETAIL"},
    {stBattleReport, ClearsMap | ClearsMapAgain | CoversPages, "BATTLEREPORT"},
    {stEvtWindow, TakesInput | CoversPages, "EVENTWINDOW"},
    {stMultiChEvt, TakesInput | HidesOutliner | CoversPages, "MULTICHOICEEVENT"},
    {stYesNoDialog, TakesInput | DisablesMenu | InMenus, "YESNODIALOG"},
    {stStringEdit, TakesInput | InMenus, "STRINGEDIT"},
    {stTutorWin, ClearsMap, "TUTORWIN", stArmyOutliner},
    {stHostScale, 0, "HOSTSCALE"},
    {stProgress, PanelTakesInput | InMenus | Passing, "PROGRESS"},
    {stMPStatusWin, 0, "GUIMULTIPSTATUS"},
    {stGUIAITakeOver},
    {stGUIStatusMsg, InMenus | Passing},
    {stGUITooltip, InMenus | Passing},

    // The pages of the ledger, and the other large windows of the nation
    {stLedger, ClearsMap | ClearsMapAgain | TakesInput | LeavesButtons, "LEDGER"},
    {stForcesList, ClearsMap | HidesMessages},
    {stGUIUnitsList, ClearsMap},
    {stGUIRegionsList, ClearsMap | ClearsMapAgain | HidesMessages},
    {stNationalSum, ClearsMap},
    {stMilitaryProd, ClearsMap | HidesMessages},
    {stMinistryIndus, ClearsMap},
    {stResearchWin, ClearsMap | TakesInput | LeavesButtons, "GUIRESEARCHWIN"},
    {stResearchTreeWin},
    {stPopulation, ClearsMap},
    {stWarmap, ClearsMap | HidesMessages},
    {stWMReqs, ClearsMap},
    {stWMCols, ClearsMap | ClearsMapAgain},
    {stWMCommerce, ClearsMap},
    {stObjectives, ClearsMap | HidesMessages},
    {stBackground, ClearsMap | HidesMessages},
    {stHistory, ClearsMap},
    {stGameOptions, ClearsMap | HidesMessages},
    {stGUIDiplomacy, ClearsMap},
    {stCrisisPlan, ClearsMap},
    {stCrisisReport, ClearsMap},
    {stScoreWin, ClearsMap | ClearsMapAgain | PanelTakesInput, "SCOREWIN"},
    {stStructuresInfoWin, ClearsMap | ClearsMapAgain},
    {stAssetsBalance, HidesOutliner | CoversPages, "GUIASSETSBALANCE"},
    {stLandTradeBox, ClearsMap | TakesInput, "GUILANDTRADEBOX", stMinistryIndus},
    {stSeaTradeBox, ClearsMap},
    {stGUIAllyRequest, ClearsMap | ClearsMapAgain},

    // Battles
    {stGUIAdvBattleReport, HidesOutliner | CoversPages},
    {stGUIBattleSummary, HidesOutliner | CoversPages},
    {stBattleLog, ClearsMap | CoversPages},
    {stAirBattle, ClearsMap | CoversPages},
    {stAirBombing, ClearsMap | CoversPages},
    {stOMBWarfare, ClearsMap | CoversPages},
    {stNavBombard, ClearsMap | CoversPages},
    {stGUIBattlePlanner, ClearsMap | ClearsMapAgain},
    {stReplay, TakesInput, "REPLAY"},

    // Round the map
    {stArmyOutliner},
    {stTopBarUpg},
    {stGUIMsgBar},
    {stGUIMsgCat},
    {stGUIMsgDetail, ClearsMap, {}, stArmyOutliner},
    {stGUIMsgIcons},
    {stGUITopLeft},
    {stGUITopRight},
    {stGUIBottomLeft},
    {stGUIStackPanel},
    {stGUIInspector},
    {stGUIStructuresPanel},
    {stGUIRecruitPanel, OutlinerBack},
    {stGUIDecisionsPanel, OutlinerBack},
    {stGUICombiUnits, Passing},
    {stGUICustomReport, OutlinerBack},

    // Dialogs that take a text
    {stGUIRegionFinder, TakesInput},
    {stGUIRenameGroup, TakesInput},
    {stGUIRenameGame, TakesInput | DisablesMenu | InMenus},
    {stGUIChangeUserPath, TakesInput | DisablesMenu | InMenus},
    {stGUINameNewGame, TakesInput | DisablesMenu | InMenus},

    // Of the main menu
    {stFactionPick, TakesInput | DisablesMenu | InMenus, "FACTIONPICK"},
    {stFilePick, TakesInput | DisablesMenu | InMenus, "FILEPICK"},
    {stOptions, TakesInput | InMenus, "OPTIONS"},
    {stCredits, TakesInput | InMenus, "CREDITS"},
    {stGUINewScen, DisablesMenu | InMenus},
    {stGUILoadGame, DisablesMenu | InMenus},
    {stGUIMenuOptions, DisablesMenu | InMenus},
    {stGUIQuitDialog, DisablesMenu | InMenus},
    {stGUICredits, DisablesMenu | InMenus},
    {stGUILoadReplay, DisablesMenu | InMenus},
};

/// The windows that exclude each other, in the order in which they close.
constexpr TGameState LargeWindows[] = {
    stLedger,         stForcesList,      stNationalSum,
    stMilitaryProd,   stMinistryIndus,   stGUIUnitsList,
    stResearchWin,    stPopulation,      stWarmap,
    stWMReqs,         stWMCols,          stWMCommerce,
    stObjectives,     stBackground,      stHistory,
    stGameOptions,    stGUIDiplomacy,    stCrisisPlan,
    stCrisisReport,   stScoreWin,        stStructuresInfoWin,
    stGUIRegionsList, stGUICustomReport, stLandTradeBox,
    stSeaTradeBox,
    stArmyOutliner, // which the others bring back
};

// --- What single windows need and bring about

void RefreshMessageIcons() {
    if (GameStates.IsInState(stGUIMsgIcons)) Windows.Find(stGUIMsgIcons)->Update();
}

bool HaveMessagesRoom() {
    return GameStates.IsInSubState() && !GetSelGroup() && !HasPanelBelowMap();
}

/// The list takes the place of the bar, and stands below the icons.
void BringMessageBarBack() {
    if (!HaveMessagesRoom()) return;
    GameStates.Show(stGUIMsgIcons, true);
    if (!GameStates.IsInState(stGUIMsgCat)) GameStates.Show(stGUIMsgBar, true);
}

/// The force that is still selected comes first.
void BringMessagesBack() {
    if (GetSelGroup() && GameStates.IsInState(stMilitary) && !HasPanelBelowMap())
        GameStates.Show(stGUIStackPanel, true);
    GameStates.BringMessagesBack();
}

/// Its lists are made anew when it shows them.
void OpenLedger() {
    UnSelectGameElt();
    if (TFaction* player = GameSim->PlayerFaction) {
        player->CalcReplacements();
        player->Listed.UnitsList.clear();
        player->Listed.GroupsList.clear();
    }
}

/// Before the first day there is no battle to be shown.
bool HasBattleToReport() {
    PlayTick();
    return !IsHosting() || GameSim->Host->Day > 0;
}

int OverlayBeforeTrade = MapOverlay::None;

/// Another that the player has chosen meanwhile stays.
void HideTradeAreas() {
    if (Screen.Map.Overlay == MapOverlay::TradeAreas) Screen.Map.Overlay = OverlayBeforeTrade;
}

/// Elsewhere the map shows where the markets are, until he asks again.
bool IsOverTradeArea() {
    const bool shown = Screen.Map.Overlay == MapOverlay::TradeAreas;
    if (!shown) OverlayBeforeTrade = std::exchange(Screen.Map.Overlay, MapOverlay::TradeAreas);
    const int region = Screen.GetMarketRegion();
    if (region != NoUID && GameSim->Economy->GetTradeAreaOfRegion(region)) return true;
    if (shown) HideTradeAreas();
    SetStatusMessage(strNotOverLandArea);
    return false;
}

bool CanReplay() {
    if (!inoReplay) return false;
    for (int mode = stMilitary; mode <= stSocial; ++mode) GameStates.Show(mode, false);
    GameStates.CloseMapWindows();
    SetSelGroup(nullptr);
    return true;
}

/// Over a replay, which has the input otherwise.
void OpenBattleReport() {
    GameStates.BattleReportOpened = true;
    if (GameStates.IsInState(stReplay)) Screen.ActiveWindowUID = FrontEndUID("BATTLEREPORT");
}

void CloseBattleReport() {
    if (!GameStates.IsInState(stReplay)) return;
    Screen.ReplayBattle = nullptr;
    Screen.ActiveWindowUID = FrontEndUID("REPLAY");
}

bool HasAlly() {
    const TFaction* player = GameSim->PlayerFaction;
    return player && FindStrongestMilitaryAlly(*player);
}

/// The panels below the map, the selected force and the messages take turns.
template <TGameState Panel>
void TakePlaceBelowMap() {
    for (const TGameState other : PanelsBelowMap)
        if (other != Panel) GameStates.Show(other, false);
    GameStates.CloseAll({stGUIStackPanel, stGUIInspector});
    GameStates.CloseAll(MessagePanels);
}

/// Its region is no longer marked on the map, and the economic mode has no structure to show.
void CloseStructuresPanel() {
    UnSelectStructure();
    BringMessagesBack();
}

void OpenRecruitPanel() {
    TakePlaceBelowMap<stGUIRecruitPanel>();
    GameStates.ClearMap(stNone);
    GameStates.Show(stGUIInspector, true);
}

void CloseRecruitPanel() {
    BringMessagesBack();
    // A force that was chosen meanwhile keeps it.
    if (!GameStates.IsInState(stGUIStackPanel)) GameStates.Show(stGUIInspector, false);
}

void OpenDecisionsPanel() {
    TakePlaceBelowMap<stGUIDecisionsPanel>();
    GameStates.ClearMap(stNone);
}

bool HasOutlinerRoom() {
    const auto hidesIt = [](const TWindowState& row) {
        return row.Flags & HidesOutliner && GameStates.IsInState(row.State);
    };
    return !IsLargeWindowOpen() && std::ranges::none_of(WindowStates, hidesIt);
}

struct TConsequences {
    TGameState State;
    bool (*MayOpen)() = nullptr; ///< asked after the others have made room
    void (*Opened)() = nullptr;  ///< both are called after the window was filled or reset
    void (*Closed)() = nullptr;
};

const TConsequences Consequences[] = {
    // Both lie over the plates of the units, and the card tells more.
    {stGUICombiUnits, [] { return !GameStates.IsInState(stModelDetail); }},
    {stModelDetail, nullptr, [] { GameStates.CloseAll({stArmyOutliner, stGUICombiUnits}); }},
    {stBattleReport, HasBattleToReport, OpenBattleReport, CloseBattleReport},
    {stEvtWindow, nullptr, [] { ScrollToTop("EVENTWINDOW"); }},
    {stFactionPick, nullptr, nullptr, [] { Screen.Selection.ListedRow = NoUID; }},
    {stFilePick, nullptr, nullptr,
     [] {
         Screen.Selection.ListedRow = NoUID;
         ScrollToTop("FILEPICK");
     }},
    {stMultiChEvt, nullptr, nullptr, [] { LedgerChoices.Asked = {}; }},
    {stLedger, nullptr, OpenLedger, [] { GameStates.OpenMessagesIfNeeded(); }},
    {stYesNoDialog, nullptr, [] { GameStates.YesNoKind = Question::Unknown; },
     [] { GameStates.YesNoKind = Question::NotAsked; }},
    {stStringEdit, nullptr,
     [] {
         GameStates.InputText.clear();
         Screen.Map.RememberView();
     }},
    {stReplay, CanReplay, nullptr, ForgetReplay},
    {stLandTradeBox, IsOverTradeArea, nullptr, HideTradeAreas},
    {stResearchWin, nullptr, nullptr, [] { GameStates.Show(stResearchTreeWin, false); }},
    // Whatever closes brings it back. The other modes have no armies.
    {stArmyOutliner, [] { return GameStates.IsInState(stMilitary) && !IsHosting() && HasOutlinerRoom(); }},
    {stGUIMsgCat, nullptr,
     [] {
         GameStates.Show(stGUIMsgBar, false);
         RefreshMessageIcons();
     },
     [] {
         RefreshMessageIcons();
         BringMessageBarBack();
     }},
    {stGUIStackPanel, nullptr, [] { GameStates.Show(stGUIInspector, true); },
     [] { GameStates.CloseAll({stGUICombiUnits, stGUIInspector}); }},
    {stGUIStructuresPanel, nullptr, TakePlaceBelowMap<stGUIStructuresPanel>, CloseStructuresPanel},
    {stGUIRecruitPanel, nullptr, OpenRecruitPanel, CloseRecruitPanel},
    {stGUIDecisionsPanel, nullptr, OpenDecisionsPanel, BringMessagesBack},
    {stGUIAllyRequest, HasAlly, [] { UnSelectGameElt(); }},
};

using Input = TGameStatesHandler::Input;

struct TTextDialog {
    TGameState State;
    Input For;
};

constexpr TTextDialog TextDialogs[] = {
    {stStringEdit, Input::Plain},         {stGUIRegionFinder, Input::FindRegion},
    {stGUIRenameGame, Input::RenameGame}, {stGUIRenameGroup, Input::RenameGroup},
    {stGUIChangeUserPath, Input::None},   {stGUINameNewGame, Input::NameGame},
};

/// Nothing that was typed before belongs to the dialog. In a window the present name gives way to a new one.
void StartInput(Input kind) {
    GameStates.InputKind = kind;
    GameStates.InputIsSelected = kind != Input::None && kind != Input::Plain;
    GameStates.LastKey = 0;
}

template <class Rows>
const auto* FindRow(const Rows& rows, int state) {
    const auto* row = std::ranges::find_if(rows, [&](const auto& each) { return each.State == state; });
    return row == std::end(rows) ? nullptr : row;
}

bool CoversMenu(const TWindowState& row) {
    return row.Flags & DisablesMenu && GameStates.IsInState(row.State);
}

void LockMainMenu(bool locked) {
    if (TGUIWindow* menu = Windows.Find(stMainMenu)) menu->LockButtons(locked);
}

/// The UID under which it takes all input; NoUID when it does not.
int GetModalUID(const TWindowState& row) {
    const TGUIWindow* window = Windows.Find(row.State);
    const bool modal = row.Flags & TakesInput || (row.Flags & PanelTakesInput && !window);
    if (!modal) return NoUID;
    return window && window->GetRoot() ? window->GetRoot()->UID : FrontEndUID(row.Panel);
}

/// Below a question the list may wait that it was asked in.
int FindWaitingModal() {
    const auto* waiting = std::ranges::find_if(WindowStates, [](const TWindowState& row) {
        return GameStates.IsInState(row.State) && GetModalUID(row) != NoUID;
    });
    return waiting == std::end(WindowStates) ? NoUID : GetModalUID(*waiting);
}

void MakeRoomFor(const TWindowState& row) {
    GameStates.CloseOtherWindows(row.Spares != stNone ? row.Spares : row.State);
}

/// What lies in its place closes, before it is asked whether it can open now.
bool TakePlace(const TWindowState& row, const TConsequences* own) {
    const bool clearsMap = row.Flags & ClearsMap;
    if (clearsMap && Contains(LargeWindows, row.State)) GameStates.UncoverPages(); // brings the list of armies back
    if (clearsMap) MakeRoomFor(row);
    if (own && own->MayOpen && !own->MayOpen()) return false;
    if (clearsMap) Screen.Status = {}; // what was said of the map would lie over the window
    return true;
}

void Open(const TWindowState& row) {
    TGUIWindow* window = Windows.Find(row.State);
    const TConsequences* own = FindRow(Consequences, row.State);
    if ((!window && FrontEndUID(row.Panel) == NoUID) || !TakePlace(row, own)) return;
    if (!(row.Flags & Passing)) HoldToolTips();
    if (const int uid = GetModalUID(row); uid != NoUID) SetActiveWindow(uid);
    if (row.Flags & HidesMessages) GameStates.HideMessageWindows();
    if (row.Flags & DisablesMenu) LockMainMenu(true);
    if (const TTextDialog* dialog = FindRow(TextDialogs, row.State)) StartInput(dialog->For);
    OpenStates.Set(row.State, true);
    if (window) window->OnOpen();
    if (row.Flags & HidesOutliner) GameStates.Show(stArmyOutliner, false);
    if (own && own->Opened) own->Opened();
}

void Close(const TWindowState& row) {
    const TConsequences* own = FindRow(Consequences, row.State);
    OpenStates.Set(row.State, false);
    if (row.Flags & ClearsMapAgain) MakeRoomFor(row);
    if (const int uid = GetModalUID(row); uid != NoUID && uid == Screen.ActiveWindowUID)
        Screen.ActiveWindowUID = FindWaitingModal();
    if (FindRow(TextDialogs, row.State)) {
        StartInput(Input::None);
        GameStates.InputText.clear();
    }
    if (row.Flags & DisablesMenu) LockMainMenu(std::ranges::any_of(WindowStates, CoversMenu));
    if (row.Flags & (ClearsMap | OutlinerBack | HidesOutliner) && inoArmyOutlinerStatus > 0)
        GameStates.Show(stArmyOutliner, true);
    if (row.Flags & HidesMessages) GameStates.RestoreMessageWindows();
    if (TGUIWindow* window = Windows.Find(row.State)) window->OnClose();
    if (own && own->Closed) own->Closed();
}

} // namespace

bool TGameStatesHandler::ShowWindow(int state, bool open) {
    if (state == stGUIAdvBattleReport || state == stGUIBattleSummary) {
        ShowBattleReports(open);
        return true;
    }
    const TWindowState* row = FindRow(WindowStates, state);
    if (!row) return false;
    if (IsInState(state) != open) open ? Open(*row) : Close(*row);
    return true;
}

/// One of the two shows, and either may be open already. Without the detailed report the summary stands in for it.
void TGameStatesHandler::ShowBattleReports(bool open) {
    const bool summary = BattleSummaryWanted || !Windows.Find(stGUIAdvBattleReport);
    const TGameState shown = summary ? stGUIBattleSummary : stGUIAdvBattleReport;
    if (open) Open(*FindRow(WindowStates, shown)); // also when it shows another battle
    for (const TGameState state : {stGUIAdvBattleReport, stGUIBattleSummary})
        if (IsInState(state) && !(open && state == shown)) Close(*FindRow(WindowStates, state));
}

void TGameStatesHandler::CloseOtherWindows(int keptState) {
    for (const TGameState state : LargeWindows)
        if (state != keptState) Show(state, false);
}

bool TGameStatesHandler::UncoverPages() {
    bool wereCovered = false;
    for (const TWindowState& row : WindowStates) {
        if (!(row.Flags & CoversPages) || !IsInState(row.State)) continue;
        Show(row.State, false);
        wereCovered = true;
    }
    return wereCovered;
}

bool TGameStatesHandler::ClearMap(int keptState) {
    const bool wasPageOpen = IsLargeWindowOpen(), wereCovered = UncoverPages();
    CloseOtherWindows(keptState);
    return wasPageOpen || wereCovered;
}

void TGameStatesHandler::ShowOnMap(const TRegionDef& place) {
    ClearMap(stArmyOutliner);
    Display().CentreMap(place.XC, place.YC);
}

TGameState FindStateOfPanel(std::string_view panel) {
    const auto* row = std::ranges::find_if(
        WindowStates, [&](const TWindowState& each) { return !panel.empty() && SameText(each.Panel, panel); });
    return row == std::end(WindowStates) ? stNone : row->State;
}

bool IsLargeWindowOpen() {
    const auto isOpen = [](TGameState state) { return state != stArmyOutliner && OpenStates.IsInState(state); };
    return std::ranges::any_of(LargeWindows, isOpen);
}

bool HasPanelBelowMap() {
    return std::ranges::any_of(PanelsBelowMap, [](TGameState panel) { return OpenStates.IsInState(panel); });
}

bool AreButtonsTaken() {
    const auto leavesThem = [](const TWindowState& row) {
        return row.Flags & LeavesButtons && GetModalUID(row) == Screen.ActiveWindowUID;
    };
    return Screen.ActiveWindowUID != NoUID && std::ranges::none_of(WindowStates, leavesThem);
}

void TGameStatesHandler::CloseMapWindows() {
    for (const TWindowState& row : WindowStates)
        if (!(row.Flags & InMenus)) Show(row.State, false);
}

bool TGameStatesHandler::IsKeyboardListOpen() {
    return IsInState(stForcesList) || IsInState(stGUIUnitsList) || IsInState(stGUIRegionsList);
}

void TGameStatesHandler::HideMessageWindows() {
    SavedMsgCatOpen = IsInState(stGUIMsgCat);
    Show(stGUIMsgCat, false);
}

void TGameStatesHandler::BringMessagesBack() {
    OpenMessagesIfNeeded();
    BringMessageBarBack();
}

void TGameStatesHandler::RestoreMessageWindows() {
    if (SavedMsgCatOpen) OpenMessagesIfNeeded();
    BringMessageBarBack();
}

void TGameStatesHandler::CloseMessageList() {
    MsgCatKeptClosed = true;
    Show(stGUIMsgCat, false);
}

void TGameStatesHandler::OpenMessagesIfNeeded() {
    const auto hides = [](const TWindowState& row) { return row.Flags & HidesMessages && IsInState(row.State); };
    const bool isHidden = IsInState(stLedger) || std::ranges::any_of(WindowStates, hides);
    if (HaveMessagesRoom() && !MsgCatKeptClosed && !isHidden) Show(stGUIMsgCat, true);
}
