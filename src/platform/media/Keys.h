// From the keys of the keyboard to the codes that the game knows them by.
#pragma once

#include <SDL_keyboard.h>

namespace platform {

/// 0 for a key without a code.
int KeyCode(const SDL_Keysym& key);

} // namespace platform
