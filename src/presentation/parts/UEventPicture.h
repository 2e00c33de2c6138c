// A picture of the times, for pages that have room for one.
#pragma once

#include <string>

/// Another one each time that it has been asked for so often. Empty when the game has none.
std::string GetEventPicture(int period);
