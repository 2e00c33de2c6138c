// What anybody would call a slip on the screen.
#pragma once

#include "support/screen/Player.h"

/// Texts that are keys, that leave what they stand on or run into each other, and buttons of the window that the mouse
/// can't reach. Whatever lies under something else is none of them. An empty name leaves the buttons out.
Lines FindFlaws(const Player& player, const std::string& window);
