// The paper card on which hints stand. Their words have colours made for dark panels, which become inks here.
#pragma once

#include "drawing/UThing.h"

/// Between the edge of a card and its text.
inline constexpr int HintPaddingX = 14, HintPaddingY = 9;

/// The first line of a longer hint stands out, unless it is a sentence.
inline constexpr std::string_view HintHeadingFontID = "2";
bool IsHintHeading(std::string_view firstLine);

/// Dark enough to be read on paper: what is nearly white becomes plain ink, and other colours keep their hue.
TColor InkOnPaper(TColor color);
/// The same for every "@color=1|2|3|4@" of a text.
std::string InkTagsOnPaper(std::string_view text);

/// A box with a shadow and a fine second line inside its rim.
void AddCard(TThing& thing, int width, int height, TColor rim, TColor fill);
