// Input that comes faster than the program draws.
#pragma once

#include <string_view>

/// A key is struck and the left button clicks where the mouse is, both before the program shows what the key has done.
/// It takes them as soon as the player waits or does something else.
void StrikeAndClick(std::string_view key);
