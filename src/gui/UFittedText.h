// Texts that are longer than their label. The hint beside them has the rest.
#pragma once

#include "gui/UZekLabel.h"

/// Leaves out the last lines, as long as more than one is there, and says so with `more`. Without that it leaves out
/// those that are too long for the room left.
void ShowLinesThatFit(TZekLabel& label, Lines lines, int height, std::string_view more = {});
/// False when only one is there.
bool DropLastSentence(std::string& text);
/// Leaves out the last sentences, all but the first.
void ShowSentencesThatFit(TZekLabel& label, std::string text);
