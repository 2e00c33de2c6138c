// The menus outside the game.
#include "commands/USelection.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"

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
