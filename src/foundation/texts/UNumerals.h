// The numbers inside shown texts, which have a colour of their own.
#pragma once

constexpr bool IsNumeric(char c) {
    return (c >= '0' && c <= '9') || c == '.';
}

/// Hints also colour signs, the commas of thousands and percentages.
constexpr bool IsNumericInHint(char c) {
    return IsNumeric(c) || c == '+' || c == '-' || c == ',' || c == '%';
}
