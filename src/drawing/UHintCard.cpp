// Inks and the card of hints.
#include "drawing/UHintCard.h"

#include "drawing/UPalette.h"

#include <algorithm>

namespace {

/// Without a part of its white a pale colour keeps its hue when it becomes dark.
constexpr TColorParts TakeWhite(TColorParts color) {
    const int white = std::min({color.Red, color.Green, color.Blue}) * 2 / 5;
    return {color.Red - white, color.Green - white, color.Blue - white, color.Alpha};
}

constexpr TColor Shade(TColorParts color, int percent) {
    return MakeRGBA(color.Red * percent / 100, color.Green * percent / 100, color.Blue * percent / 100, color.Alpha);
}

/// How bright the eye takes it for, up to 10000 for white.
constexpr int Brightness(TColor color) {
    const TColorParts parts = SplitRGBA(color);
    return (21 * parts.Red * parts.Red + 72 * parts.Green * parts.Green + 7 * parts.Blue * parts.Blue) * 100 /
           (255 * 255);
}

constexpr bool IsNearlyWhite(TColorParts color) {
    constexpr int palest = 200, mostHue = 45;
    const auto [least, most] = std::minmax({color.Red, color.Green, color.Blue});
    return most > palest && most - least < mostHue;
}

} // namespace

TColor InkOnPaper(TColor color) {
    constexpr int brightest = 1150; // stands out from paper about five times
    const TColorParts parts = SplitRGBA(color);
    if (color == colToolTip || IsNearlyWhite(parts)) return LimitAlpha(InkColor, parts.Alpha);
    if (color == colToolTipNb) return LimitAlpha(InkWarningColor, parts.Alpha);
    if (Brightness(color) <= brightest) return color;
    const TColorParts hue = TakeWhite(parts);
    int percent = 100;
    while (Brightness(Shade(hue, percent)) > brightest) percent -= 4;
    return Shade(hue, percent);
}

void AddCard(TThing& thing, int width, int height, TColor rim, TColor fill) {
    constexpr TColor shadow = MakeRGBA(0, 0, 0, 26);
    constexpr int shadowWidth = 5, lineInside = 3, faint = 90;
    for (int beyond = 1; beyond <= shadowWidth; ++beyond)
        thing.AddRectangle(beyond, beyond, width, height, colTransparent, shadow);
    thing.AddRectangle(0, 0, width, height, rim, fill);
    thing.AddRectangle(lineInside, lineInside, width - 2 * lineInside, height - 2 * lineInside, LimitAlpha(rim, faint),
                       colTransparent);
}
