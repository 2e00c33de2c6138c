// The paper card on which hints stand. Their words have colours made for dark panels, which become inks here.
#pragma once

#include "drawing/UThing.h"
#include "foundation/display/UFontNames.h"

/// Between the edge of a card and its text.
inline constexpr int HintPaddingX = 14, HintPaddingY = 9;
inline constexpr std::string_view HintHeadingFontID = Font::Button;
/// A thin line between two parts of a hint. On a card it reaches as far as the text.
inline constexpr std::string_view HintRulePicture = "line_separator.png";

/// Dark enough to be read on paper: what is nearly white becomes plain ink, and other colours keep their hue.
TColor InkOnPaper(TColor color);

/// A box with a shadow and a fine second line inside its rim.
void AddCard(TThing& thing, int width, int height, TColor rim, TColor fill);

enum class UnderHeading { No, Yes };
/// Between two parts of a hint. The one under its heading has a lozenge in its middle, and fades to both sides.
void AddHintRule(TThing& thing, int x, int y, int width, UnderHeading place);
