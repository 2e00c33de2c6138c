// The localised texts of windows, buttons and hints. ULocalize.cpp fills them with all others.
#pragma once

#include <string>

#define LOCAL_TEXT(key) extern std::string key;
#include "foundation/texts/Screen.inc"
#undef LOCAL_TEXT
