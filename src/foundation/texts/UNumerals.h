// The numbers inside shown texts, which have a colour of their own.
#pragma once

#include <algorithm>
#include <string_view>

constexpr bool IsNumeric(char c) {
    return (c >= '0' && c <= '9') || c == '.';
}

/// Hints also colour signs, the commas of thousands and percentages.
constexpr bool IsNumericInHint(char c) {
    return IsNumeric(c) || c == '+' || c == '-' || c == ',' || c == '%';
}

/// How far the number goes that the text begins with, and with it the commas of its thousands.
constexpr std::size_t GetNumberLength(std::string_view text) {
    std::size_t length = 0;
    const auto goesOn = [&] {
        const bool isComma = length > 0 && length + 1 < text.size() && text[length] == ',';
        return length < text.size() && IsNumeric(text[length + isComma]);
    };
    while (goesOn()) ++length;
    return length;
}

/// Calls write(part, isMarked) for each number of the line and for what stands between them. A "@" marks the next
/// number, also one in the next line.
template <class Write>
void PartNumbers(std::string_view line, bool& marked, Write write) {
    constexpr char mark = '@';
    while (!line.empty()) {
        if (line.front() == mark) {
            marked = true;
            line.remove_prefix(1);
            continue;
        }
        const std::size_t number = GetNumberLength(line);
        const auto isEnd = [](char c) { return c == mark || IsNumeric(c); };
        const std::size_t length = number > 0 ? number : std::ranges::find_if(line, isEnd) - line.begin();
        write(line.substr(0, length), number > 0 && marked);
        if (number > 0) marked = false;
        line.remove_prefix(length);
    }
}
