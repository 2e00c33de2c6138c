// The text of a hint on its paper card.
#pragma once

#include "foundation/display/UDisplay.h"
#include "gui/UZekLabel.h"

/// Lays the text out in dark inks, with the colours that its tags ask for. "@12" marks a number, and the first line of
/// a longer hint stands out, unless it is a sentence. Gives the size of the card that it needs.
TSize WriteHint(TZekLabel& label, std::string_view text);
