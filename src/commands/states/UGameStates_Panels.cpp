// Which panels show, and closing the panel or window that has the input.
#include "commands/USelection.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekMainForm.h"
#include "settings/UInterfaceSettings.h"

namespace {

using Mode = TGameStatesHandler::FrontEndMode;
constexpr Mode AsItIs = Mode::Leave, Shown = Mode::Show, Hidden = Mode::Hide;

bool IsOpen(int state) {
    return OpenStates.IsInState(state);
}

bool SubMode() {
    return GameStates.IsBuildingSubMode();
}

/// A window there would cut through the lines of the list below the map.
bool IsMiddleTaken() {
    constexpr TGameState others[] = {stLedger, stBattleReport, stEvtWindow, stMultiChEvt, stScoreWin, stAssetsBalance};
    return IsLargeWindowOpen() || std::ranges::any_of(others, IsOpen);
}

/// The list stands where the details of a selected group or structure would.
bool HasMessagesShown() {
    if (SubMode() || inoUseNewMsgWindows || !OpenStates.IsInSubState() || IsMiddleTaken()) return false;
    if (IsOpen(stEconomy)) return !Screen.Selection.Structure;
    return !GetSelGroup();
}

/// The windows there take the place of the panels. Nothing can be ordered while a turn is hosted.
bool HasRoomBelowMap() {
    return !IsHosting() && !IsOpen(stGUIStackPanel) && !HasPanelBelowMap();
}

struct TPanelRule {
    std::string_view Panel;
    bool (*IsShown)();
};

constexpr TPanelRule PanelRules[] = {
    {"STACKWIN", [] { return IsOpen(stMilitary) && (GetSelGroup() || SubMode()); }},
    {"DETAILWIN",
     [] {
         if (IsOpen(stMilitary)) return SubMode() || (GetSelGroup() && AreUnitDetailsOpen());
         return SubMode() && (IsOpen(stColonial) || IsOpen(stDiplomacy) || IsOpen(stSocial));
     }},
    {"MESSAGES", HasMessagesShown},
    {"MSGDETAIL", [] { return false; }},
    {"ECONWIN", [] { return IsOpen(stEconomy) && (Screen.Selection.Structure || SubMode()) && HasRoomBelowMap(); }},
    {"ECODETAIL", [] { return IsOpen(stEconomy) && GetSelGroup(); }},
    {"COMMERCWIN", [] { return IsOpen(stCommercial) && GetSelGroup(); }},
    {"COLONIALWIN", [] { return IsOpen(stColonial) && SubMode() && HasRoomBelowMap(); }},
    {"DIPLOWIN", [] { return IsOpen(stDiplomacy) && SubMode() && HasRoomBelowMap(); }},
    {"SOCIALWIN", [] { return IsOpen(stSocial) && SubMode(); }},
    {"MAPFRAME", [] { return OpenStates.IsInSubState(); }},
};

struct TScreenPanel {
    std::string_view Panel;
    Mode InMenu, OnMap, InReplay;
};

/// Without any of these screens they stay as they are.
constexpr TScreenPanel ScreenPanels[] = {
    {"MAINMAP", Hidden, Shown, Shown},       {"MINIMAP", Hidden, Shown, Shown},  {"MAINMENU", Shown, Hidden, Hidden},
    {"MAINMENUBACK", Shown, Hidden, Hidden}, {"MAINBAR", Hidden, Shown, Hidden}, {"MAPMENU", Hidden, Shown, Hidden},
};

template <class Rows>
const auto* FindPanel(const Rows& rows, std::string_view panel) {
    const auto* row = std::ranges::find_if(rows, [&](const auto& each) { return SameText(each.Panel, panel); });
    return row == std::end(rows) ? nullptr : row;
}

/// Of the selected unit, or of what can be raised.
bool HasLargeDetails() {
    const TFrontEndDef* panel = FrontEnds.GetFED("DETAILWIN", false);
    if (!panel || !panel->Visible || !IsOpen(stMilitary)) return false;
    const TUnitDef* recruit = Screen.Selection.Recruit;
    const TUnit* unit = Screen.Selection.DetailUnit;
    if (SubMode()) return recruit && IsDetailLarge(*panel, recruit->GetModelCount());
    return unit && IsDetailLarge(*panel, unit->Count());
}

bool Folded = false; ///< as the player has chosen

/// Cards that are to be dragged onto the map, and the progress of a turn, need all of their panel.
void FoldAsChosen() {
    constexpr int height = 212;
    constexpr std::pair<std::string_view, int> firstLines[] = {{"MESSAGES", 38}, {"STACKWIN", 30}};
    const bool folds = Folded && !SubMode() && !IsHosting();
    for (const auto& [name, firstLine] : firstLines) {
        const int wanted = folds ? height - firstLine : 0;
        if (TFrontEndDef* panel = FrontEnds.GetFED(name, false))
            panel->Y += wanted - std::exchange(panel->FoldedBy, wanted);
    }
}

} // namespace

void ScrollToTop(std::string_view panel) {
    if (TFrontEndDef* found = panel.empty() ? nullptr : FrontEnds.GetFED(panel, false)) found->SetScrollPos(0);
}

bool ArePanelsFolded() {
    return Folded;
}

void FoldPanels(bool folded) {
    Folded = folded;
}

TGameStatesHandler::FrontEndMode TGameStatesHandler::GetFrontEndMode(std::string_view panel) {
    if (const TPanelRule* row = FindPanel(PanelRules, panel)) return row->IsShown() ? Shown : Hidden;
    if (const TGameState state = FindStateOfPanel(panel); state != stNone) return IsOpen(state) ? Shown : Hidden;
    const TScreenPanel* row = FindPanel(ScreenPanels, panel);
    if (!row) return AsItIs;
    if (IsOpen(stReplay)) return row->InReplay;
    if (IsInSubState()) return row->OnMap;
    return IsOpen(stMainMenu) || IsOpen(stMPMenu) ? row->InMenu : AsItIs;
}

void TGameStatesHandler::ArrangePanels() {
    FoldAsChosen();
    const bool hasPanel = std::ranges::any_of(CardPanels, [](std::string_view name) {
        const TFrontEndDef* panel = FrontEnds.GetFED(name, false);
        return panel && panel->Visible;
    });
    if (hasPanel)
        CloseAll(MessagePanels);
    else if (HadPanelBelowMap)
        BringMessagesBack();
    HadPanelBelowMap = hasPanel;

    const bool hasLargeDetails = HasLargeDetails();
    if (inoArmyOutlinerDefined && (hasLargeDetails || HadLargeDetails)) Show(stArmyOutliner, !hasLargeDetails);
    HadLargeDetails = hasLargeDetails;
}

void TGameStatesHandler::CloseFrontEnd(TFrontEndDef& frontEnd) {
    if (frontEnd.GameState == OpenStates.GetStateName(stStringEdit) && InputKind == Input::FindRegion)
        Screen.Map.RestoreView();
    OutStateByName(frontEnd.GameState);
    const TFrontEndDef* opener = frontEnd.ReturnUID == NoUID ? nullptr : FrontEnds.GetFEDByUID(frontEnd.ReturnUID);
    frontEnd.SetReturnTarget(NoUID, NoAction);
    // The main menu was not opened by anything, and stays.
    if (opener && opener->ReturnAction != NoAction) ToStateByName(opener->GameState);
}

void TGameStatesHandler::CloseWidgetWindow(const TZekMainForm& root) {
    OutState(root.GameState);
}

void TGameStatesHandler::Cancel(int buttonUID) {
    if (!Buttons.IsButton(buttonUID)) {
        LogMsg({"TGameStatesHandler.Cancel", "Button not found (UID):", buttonUID}, Critical);
        return;
    }
    if (TFrontEndDef* panel = FrontEnds.GetFEDByUID(Buttons.GetParent(buttonUID))) CloseFrontEnd(*panel);
}

bool TGameStatesHandler::CloseModalDialog() {
    if (TFrontEndDef* panel = FrontEnds.GetFEDByUID(Screen.ActiveWindowUID, false)) {
        CloseFrontEnd(*panel);
        return true;
    }
    if (const TZekMainForm* window = Widgets.GetFormByUID(Screen.ActiveWindowUID)) {
        CloseWidgetWindow(*window);
        return true;
    }
    LogMsg({"TGameStatesHandler.CloseModalDialog", "Front End not found (UID):", Screen.ActiveWindowUID}, Critical);
    return false;
}
