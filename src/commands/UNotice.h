// What the player has to read.
#pragma once

#include "foundation/texts/UText.h"

/// On the status line. The longer the text, the longer it stays.
void ShowNotice(std::string_view text);
/// Leaves out the empty ones.
std::string JoinSentences(Lines sentences);
/// What keeps a game from being read or hosted; that text, if any, when nobody knows. It stays until it is read.
void ShowFault(std::string_view unknown);
