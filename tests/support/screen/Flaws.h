// What anybody would call a slip on the screen.
#pragma once

#include "support/screen/Player.h"

/// Texts that are keys, that leave what they stand on or run into each other, and of the window those that lose words
/// or need more lines than they have room for, and buttons that the mouse can't reach. Whatever lies under something
/// else is none of them.
Lines FindFlaws(const Player& player, const std::string& window);
