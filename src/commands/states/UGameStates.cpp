// Opening and closing any state by its number.
#include "commands/states/UGameStates.h"

#include "foundation/display/UDisplay.h"

TGameStatesHandler GameStates;

void TGameStatesHandler::Show(int state, bool open) {
    if (ScreenState::IsOfMap(state) && IsInState(state) == open) return;
    ShowAny(state, open);
}

void TGameStatesHandler::ToState(int state) {
    if (!ShowAny(state, true)) LogMsg({"TGameStatesHandler.ToState", "The state", state, "is not handled."}, Error);
}

void TGameStatesHandler::OutState(int state) {
    // Without its map mode the player would see no screen at all.
    const bool leavesNothing = ScreenState::IsOfMap(state) && state != stSocial;
    if (leavesNothing || !ShowAny(state, false))
        LogMsg({"TGameStatesHandler.OutState", "The state", state, "is not handled."}, Error);
}

bool TGameStatesHandler::ShowAny(int state, bool open) {
    return ShowMapMode(state, open) || ShowMenu(state, open) || ShowWindow(state, open);
}
