// Texts that are longer than their label. The hint beside them has the rest.
#pragma once

#include "gui/UZekLabel.h"

/// Leaves out those that are too long for the room left: a short one may still fit after them. The first always stays.
void ShowLinesThatFit(TZekLabel& label, const Lines& lines, int height);
/// Leaves out the last lines, as long as more than one is there, and says so with `more`.
void ShowFirstLines(TZekLabel& label, Lines lines, int height, std::string_view more);
/// False when only one is there.
bool DropLastSentence(std::string& text);
/// Leaves out the last sentences, all but the first.
void ShowSentencesThatFit(TZekLabel& label, std::string text);
