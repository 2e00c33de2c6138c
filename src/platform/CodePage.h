// Between the Windows Western code page, in which the game keeps its texts, and the system's UTF-8.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::string WesternToUtf8(std::string_view western);

/// Nothing when the text is not UTF-8 or holds a character that the code page lacks.
std::optional<std::string> TryUtf8ToWestern(std::string_view utf8);

/// What cannot be converted becomes "?".
std::string Utf8ToWestern(std::string_view utf8);

/// Texts in other languages are drawn by other code pages.
enum class CodePage { Western, EastEuropean, Cyrillic };
char32_t ToUnicode(char c, CodePage page);

} // namespace platform
