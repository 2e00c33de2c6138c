// Numbers from texts and texts from numbers. The readers differ in what they accept; file formats rely on that.
#pragma once

#include "foundation/UTypes.h"

#include <optional>

/// Leading blanks, a sign, then decimal digits or hexadecimal ones after "$", "x" or "0x". Nothing may follow.
std::optional<int> ParseInt(std::string_view text);
inline bool IsInteger(std::string_view text) {
    return ParseInt(text).has_value();
}
/// As ParseInt; throws a TFault for a text that is no integer.
int StrToInt(std::string_view text);

/// ParseInt of the trimmed text, else the fallback.
int StrToIntDef(std::string_view text, int fallback = NotANumber);
/// Stores StrToIntDef. False only when the text is no integer and the fallback is NotANumber.
bool TryStrToIntDef(std::string_view text, int& value, int fallback = NotANumber);

/// The trimmed text when it is only "-" and decimal digits, else the fallback: no "+", no hexadecimal form.
int SafeStrToInt(std::string_view text, int fallback = 0);
/// Silent::No throws a TFault where such characters make no integer ("-", "1-2", too many digits).
enum class Silent : bool { No, Yes };
int SafeStrToInt(std::string_view text, Silent silent, int fallback);

/// Only the exact text "1" is true.
constexpr bool StrToBool1(std::string_view text) {
    return text == "1";
}
constexpr std::string_view BoolToStr1(bool flag) {
    return flag ? "1" : "0";
}

std::string IntToStrZ(std::int64_t value);
void AppendInt(std::string& text, std::int64_t value);

/// A real with "." before its decimals; blanks around it are allowed.
std::optional<double> ParseFloat(std::string_view text);
/// The shortest form with up to 15 significant digits: "2.5", "3", "1E20".
std::string FloatToStr(double value);
/// With exactly this many decimals.
std::string FormatFixed(double value, int decimals);

/// The first run of digits; -1 when there is none or it is too long.
int FirstIntInString(std::string_view text);

/// Empty below 1.
std::string IntToRoman(int value);
/// In any letter case; 0 for a text with other characters.
int RomanToInt(std::string_view text);
/// The Roman-numeral letters that the text begins with, upper-cased.
std::string LeadingRomanNumeral(std::string_view text);
