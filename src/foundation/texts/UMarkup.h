// The tags inside shown texts that switch colour, font and effects, and the texts that are drawing commands.
#pragma once

#include "foundation/display/UColors.h"

#include <array>

/// "@color=255|255|255|255@"
std::string ColorTag(TColor color);
std::string ColorTagText(std::string_view colorText);
/// The colours of a tooltip's text and of its numbers.
std::string DefaultColorTag();
std::string NumberColorTag();
std::string ColorWrap(std::string_view text, TColor before, TColor after);

/// These mark the first occurrence of the part; without one the text stays as it is.
std::string ColorizeSubstring(std::string_view text, std::string_view part, TColor before, TColor after);
std::string ShadowSubstring(std::string_view text, std::string_view part);
std::string EmbossSubstring(std::string_view text, std::string_view part);
std::string FontSubstring(std::string_view text, std::string_view part, std::string_view fontBefore,
                          std::string_view fontAfter);

bool IsCommandText(std::string_view text);
bool IsTextCommand(std::string_view text);
bool IsMapViewCommand(std::string_view text);
bool IsTextureCommand(std::string_view text);
bool IsRectangleCommand(std::string_view text);
bool IsSlavesBatchCommand(std::string_view text);
bool IsCooListCommand(std::string_view text);
bool IsSegmentListCommand(std::string_view text);

std::string MakeMapViewCommand(int a, int b, int c, int d);
std::array<int, 4> ParseMapViewCommand(std::string_view text);

/// Layers below this one scroll and zoom with the map.
inline constexpr int FirstScreenLayer = 88;
constexpr bool IsMapLayer(int layer) {
    return layer < FirstScreenLayer;
}
