// What the player has to read.
#pragma once

#include <string_view>

/// On the status line. The longer the text, the longer it stays.
void ShowNotice(std::string_view text);
/// What keeps a game from being read or hosted; that text, if any, when nobody knows.
void ShowFault(std::string_view unknown);
