// The menus outside the game, and the classic lists to pick a file or a side from.
#include "commands/USelection.h"
#include "commands/UStructureCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"

namespace {

struct TPicker {
    TGameState State;
    std::string_view Panel;
};

constexpr TPicker Pickers[] = {{stFactionPick, "FACTIONPICK"}, {stFilePick, "FILEPICK"}};

} // namespace

bool TGameStatesHandler::ShowMenu(int state, bool open) {
    if (state != stMainMenu && state != stMPMenu) return false;
    if (open)
        ToMenu(TGameState(state));
    else
        OpenStates.Set(state, false);
    return true;
}

/// Leaves the map, and all windows that belong to it.
void TGameStatesHandler::ToMenu(TGameState menu) {
    if (IsHosting()) return;
    if (IsInSubState()) {
        LeftMode = GetOpenSubState();
        Screen.Status = {}; // it was about the map
    }
    OpenStates.Set(menu == stMainMenu ? stMPMenu : stMainMenu, false);
    OpenStates.Set(menu, true);
    for (int mode = stMilitary; mode <= stSocial; ++mode) Show(mode, false);
    CloseMapWindows();
    RenderInfos.MapInput = false;
    UnSelectGameElt();
    UnSelectStructure();
}

bool IsMenuPageOpen() {
    constexpr TGameState pages[] = {stGUINewScen, stGUILoadGame, stGUILoadReplay, stGUIMenuOptions};
    return std::ranges::any_of(pages, [](TGameState page) { return OpenStates.IsInState(page); });
}

bool TGameStatesHandler::IsMainMenuOnly() {
    constexpr TGameState dialogs[] = {stFilePick,       stFactionPick, stOptions,       stStringEdit,
                                      stYesNoDialog,    stMPMenu,      stGUINewScen,    stGUILoadGame,
                                      stGUIMenuOptions, stGUICredits,  stGUIQuitDialog, stGUILoadReplay};
    return IsInState(stMainMenu) && !IsInSubState() && std::ranges::none_of(dialogs, IsInState);
}

void TGameStatesHandler::CloseAllStates() {
    for (int state = stNone; state <= stGUIAllyRequest; ++state) Show(state, false);
    ToMainMenu();
}

bool TGameStatesHandler::ShowPicker(int state, bool open) {
    const auto* picker = std::ranges::find(Pickers, state, &TPicker::State);
    if (picker == std::end(Pickers)) return false;
    TFrontEndDef* panel = FrontEnds.GetFED(picker->Panel, false);
    if (!panel || IsInState(state) == open) return true;

    if (open) SetActiveWindow(panel->UID);
    if (TGUIWindow* menu = Windows.Find(stMainMenu)) menu->LockButtons(open);
    OpenStates.Set(state, open);
    panel->Visible = open;
    if (open) return true;
    Screen.Selection.ListedRow = NoUID;
    if (state == stFilePick) panel->SetScrollPos(0);
    if (Screen.ActiveWindowUID == panel->UID) Screen.ActiveWindowUID = NoUID;
    return true;
}
