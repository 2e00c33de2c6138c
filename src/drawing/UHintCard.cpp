// Inks and the card of hints.
#include "drawing/UHintCard.h"

#include "drawing/UMediaLibrarian.h"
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
    TSlaveThing& card = thing.AddRectangle(0, 0, width, height, rim, fill);
    constexpr std::string_view grain = "HintPaper.png";
    if (fill == PaperColor && Media && Media->HasImage(grain)) std::get<TDrawRectangle>(card.Drawing).Texture = grain;
    thing.AddRectangle(lineInside, lineInside, width - 2 * lineInside, height - 2 * lineInside, LimitAlpha(rim, faint),
                       colTransparent);
}

void AddHintRule(TThing& thing, int x, int y, int width, UnderHeading place) {
    if (place == UnderHeading::No) {
        constexpr int faint = 110;
        thing.AddLine(x, y, x + width, y, LimitAlpha(PaperRimColor, faint));
        return;
    }
    constexpr int opaque = 255, steps = 12, clear = 11;
    const int middle = x + width / 2, reach = width / 2 - clear;
    for (int step = 0; step < steps; ++step) {
        const int from = clear + reach * step / steps, to = clear + reach * (step + 1) / steps;
        const TColor ink = LimitAlpha(PaperRimColor, opaque * (steps - step) / steps);
        for (const int left : {middle - to, middle + from})
            thing.AddRectangle(left, y, to - from, 1, colTransparent, ink);
    }
    constexpr int halfWidth = 7, halfHeight = 4;
    thing.AddSprite(middle - halfWidth, y - halfHeight, "HintLozenge.png");
}
