// For tools that look for slips in data files: what their readers ask for.
#pragma once

#include <string_view>

/// Whether a value that is no integer would be passed over.
enum class NumberWanted : bool { No, Yes };

/// Hears of each key that a DataFile is asked for, whether it is there or not. One listener at a time, or nothing.
using KeyListener = void (*)(std::string_view path, std::string_view key, NumberWanted number);
void SetKeyListener(KeyListener listener);
