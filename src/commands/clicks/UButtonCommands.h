// Clicks that land on no game element: on buttons, on the places of the panels, and on the map.
#pragma once

#include "gui/UButtonDef.h"

/// Does what a click on the button, place or thing of that UID means. Screen.Mouse tells the mouse button.
void DispatchEvent(int uid);
/// On the card of a unit in the classic panel the right button means its sign, wherever it clicks.
int FindRightClicked(int uid);
/// How a button of the panels looks now, and whether it can be clicked.
TButtonState GetBtnState(int uid);

/// Scrolls the list of that panel, and keeps it within its bounds.
void ScrollFrontEnd(int frontEndUID, int rows);
