// For tools that look for slips in data files: what their readers ask for.
#pragma once

#include <string_view>

/// A value of another kind would be passed over, or count as 0.
enum class ValueWanted { Text, Number, Flag };

/// Hears of each key that a DataFile is asked for, whether it is there or not. One listener at a time, or nothing.
using KeyListener = void (*)(std::string_view path, std::string_view key, ValueWanted value);
/// Told by the readers of data files: foundation/files/UDataFile.cpp
void SetKeyListener(KeyListener listener);
