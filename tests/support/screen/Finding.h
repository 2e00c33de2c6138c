// Where on the screen the things stand that a test names.
#pragma once

#include "drawing/URenderer.h"
#include "support/screen/Player.h"

/// A point where the mouse would hit the target. Throws with the reason where there is none.
TPoint FindOnScreen(const TRenderer& renderer, const Player::Target& target);
bool IsOnScreen(const TRenderer& renderer, const Player::Target& target);
/// Of a window or a panel: "GUIMainMenu", "MAPMENU".
int GetWindowUID(const std::string& name);
