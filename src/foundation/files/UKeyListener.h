// For tools that look for misspelt keys: what the readers of data files ask for.
#pragma once

#include <string_view>

/// Hears of each key that a DataFile is asked for, whether it is there or not. One listener at a time, or nothing.
using KeyListener = void (*)(std::string_view path, std::string_view key);
void SetKeyListener(KeyListener listener);
