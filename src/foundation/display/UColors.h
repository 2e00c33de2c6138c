// Packed colours and their text form "red|green|blue|alpha".
#pragma once

#include "foundation/UTypes.h"

#include <algorithm>

/// Red in the lowest byte, then green, blue and alpha; alpha 255 is opaque.
using TColor = std::uint32_t;

constexpr TColor MakeRGBA(int red, int green, int blue, int alpha) {
    return TColor(red & 0xFF) | TColor(green & 0xFF) << 8 | TColor(blue & 0xFF) << 16 | TColor(alpha & 0xFF) << 24;
}

struct TColorParts {
    int Red = 0, Green = 0, Blue = 0, Alpha = 0;
};

constexpr TColorParts SplitRGBA(TColor color) {
    return {int(color & 0xFF), int(color >> 8 & 0xFF), int(color >> 16 & 0xFF), int(color >> 24)};
}

constexpr TColor LimitAlpha(TColor color, int maxAlpha) {
    const TColorParts parts = SplitRGBA(color);
    return parts.Alpha > maxAlpha ? MakeRGBA(parts.Red, parts.Green, parts.Blue, maxAlpha) : color;
}

constexpr TColor WithAlpha(TColor color, int alpha) {
    const TColorParts parts = SplitRGBA(color);
    return MakeRGBA(parts.Red, parts.Green, parts.Blue, std::clamp(alpha, 0, 255));
}

/// So many percent of each colour.
constexpr TColor Mix(TColor first, int firstPercent, TColor second, int secondPercent) {
    const auto channel = [&](int one, int other) {
        return std::min((one * firstPercent + other * secondPercent) / 100, 255);
    };
    const TColorParts a = SplitRGBA(first), b = SplitRGBA(second);
    return MakeRGBA(channel(a.Red, b.Red), channel(a.Green, b.Green), channel(a.Blue, b.Blue),
                    channel(a.Alpha, b.Alpha));
}

/// The other order: alpha in the highest byte, then red, green and blue.
constexpr std::uint32_t MakeD3DColor(int red, int green, int blue, int alpha) {
    return MakeRGBA(blue, green, red, alpha);
}

/// Missing fields and those that are no number give 0.
TColor StrToRGBA(std::string_view text);
std::string RGBAToStr(TColor color);
