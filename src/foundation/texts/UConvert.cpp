// Numbers from texts and texts from numbers.
#include "foundation/texts/UConvert.h"

#include "foundation/UGuard.h"
#include "foundation/texts/UText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace {

constexpr std::string_view Digits = "0123456789";

template <class Number, class... Options>
std::optional<Number> ParseWhole(std::string_view text, Options... options) {
    Number value{};
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, value, options...);
    if (result.ec != std::errc() || result.ptr != end) return std::nullopt;
    return value;
}

bool TakeHexPrefix(std::string_view& text) {
    for (const std::string_view prefix : {"$", "x", "0x"}) {
        if (!StartsWithText(text, prefix)) continue;
        text.remove_prefix(prefix.size());
        return true;
    }
    return false;
}

[[noreturn]] void ThrowNoInteger(std::string_view text) {
    throw TFault(Concat("'", text, "' is not a valid integer value"));
}

/// 0 for any other character.
int RomanDigit(char letter) {
    switch (UpCase(letter)) {
    case 'I': return 1;
    case 'V': return 5;
    case 'X': return 10;
    case 'L': return 50;
    case 'C': return 100;
    case 'D': return 500;
    case 'M': return 1000;
    default: return 0;
    }
}

} // namespace

std::optional<int> ParseInt(std::string_view text) {
    if (const std::optional<int> plain = ParseWhole<int>(text)) return plain;

    while (text.starts_with(' ')) text.remove_prefix(1);
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+')) text.remove_prefix(1);
    const bool hexadecimal = TakeHexPrefix(text);
    const std::optional<std::uint32_t> magnitude = ParseWhole<std::uint32_t>(text, hexadecimal ? 16 : 10);
    if (!magnitude) return std::nullopt;

    // Eight hexadecimal digits are a pattern of bits: $FFFFFFFF is -1.
    const std::int64_t value = negative ? -std::int64_t{*magnitude} : *magnitude;
    if (!hexadecimal && !std::in_range<int>(value)) return std::nullopt;
    return static_cast<int>(value);
}

int StrToInt(std::string_view text) {
    const std::optional<int> value = ParseInt(text);
    if (!value) ThrowNoInteger(text);
    return *value;
}

int StrToIntDef(std::string_view text, int fallback) {
    return ParseInt(Trim(text)).value_or(fallback);
}

bool TryStrToIntDef(std::string_view text, int& value, int fallback) {
    const std::optional<int> parsed = ParseInt(Trim(text));
    value = parsed.value_or(fallback);
    return parsed || fallback != NotANumber;
}

int SafeStrToInt(std::string_view text, int fallback) {
    return ParseWhole<int>(Trim(text)).value_or(fallback);
}

int SafeStrToInt(std::string_view text, Silent silent, int fallback) {
    const std::string_view trimmed = Trim(text);
    if (const std::optional<int> value = ParseWhole<int>(trimmed)) return *value;
    const bool onlyNumberCharacters = trimmed.find_first_not_of("-0123456789") == trimmed.npos;
    if (silent == Silent::No && !text.empty() && onlyNumberCharacters) ThrowNoInteger(trimmed);
    return fallback;
}

void AppendInt(std::string& text, std::int64_t value) {
    char digits[24];
    text.append(digits, std::to_chars(digits, std::end(digits), value).ptr - digits);
}

std::string IntToStrZ(std::int64_t value) {
    return std::to_string(value);
}

std::optional<double> ParseFloat(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    const std::optional<double> value = ParseWhole<double>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::string FloatToStr(double value) {
    if (value == 0) return "0";
    char buffer[32];
    const std::string_view text(buffer,
                                std::to_chars(buffer, std::end(buffer), value, std::chars_format::general, 15).ptr);
    const std::size_t exponent = text.find('e');
    if (exponent == text.npos) return UpperCase(text);
    return Concat(text.substr(0, exponent), "E", StrToInt(text.substr(exponent + 1)));
}

std::string FormatFixed(double value, int decimals) {
    // Most numbers fit into a string that needs no memory of its own.
    for (std::string text(15, '\0');; text.resize(2 * text.size())) {
        const auto [end, error] = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed,
                                                std::max(decimals, 0));
        if (error == std::errc()) return text.substr(0, end - text.data());
    }
}

int FirstIntInString(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_of(Digits), text.size()));
    return ParseWhole<int>(text.substr(0, text.find_first_not_of(Digits))).value_or(-1);
}

std::string IntToRoman(int value) {
    constexpr std::pair<int, std::string_view> numerals[] = {
        {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
        {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
    std::string text;
    for (const auto& [worth, letters] : numerals)
        for (; value >= worth; value -= worth) text += letters;
    return text;
}

int RomanToInt(std::string_view text) {
    const bool negative = text.starts_with('-');
    if (negative) text.remove_prefix(1);
    int total = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const int digit = RomanDigit(text[at]);
        if (digit == 0) return 0;
        const int next = at + 1 < text.size() ? RomanDigit(text[at + 1]) : 0;
        total += next > digit ? next - digit : digit;
        if (next > digit) ++at;
    }
    return negative ? -total : total;
}

std::string LeadingRomanNumeral(std::string_view text) {
    return UpperCase({text.begin(), std::find_if_not(text.begin(), text.end(), RomanDigit)});
}
