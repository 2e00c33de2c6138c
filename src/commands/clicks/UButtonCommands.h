// Clicks that land on no game element: on buttons, on the places of the panels, and on the map.
#pragma once

#include "gui/UButtonDef.h"

class TGroup;

/// Does what a click on the button, place or thing of that UID means. Screen.Mouse tells the mouse button.
void DispatchEvent(int uid);
/// On the card of a unit in the classic panel the right button means its sign, wherever it clicks.
int FindRightClicked(int uid);
/// How a button of the panels looks now, and whether it can be clicked.
TButtonState GetBtnState(int uid);

// --- The groups of the player, one after the other; those that move or stand sentry are passed over
/// The selected one, or else the one that was last, or the first.
TGroup& GetGroupToStartFrom();
void NextGroupClick();
void PrevGroupClick();
void SentryOneTurn();
/// The next one of that kind that has no order.
void SelectNextIdleGroup(int kind);
/// The other modes of the map, and the classic list of recruits, have no panel for a selected force.
void OpenForcePanel();
/// Selects it and shows its counter, which stands elsewhere than the force itself where enemies meet.
void GoToForce(TGroup* group);

/// Disbands a group whose units have all been recruited in this turn. False when nothing was done.
bool CancelRecruit(TGroup* group);

/// Scrolls the list of that panel, and keeps it within its bounds.
void ScrollFrontEnd(int frontEndUID, int rows);
