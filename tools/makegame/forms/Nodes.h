// The lines of the window sources, which hold each other by their indentation.
#pragma once

#include "makegame/Source.h"

namespace makegame {

/// One line, split at its blanks; "double quotes" keep blanks together.
struct TNode {
    std::vector<std::string> Words;
    TPlace Place;
    std::vector<TNode> Children; ///< the lines that stand further right below it

    const std::string& Kind() const { return Words.front(); }
};

/// The definitions of a file. They hold the lines up to the next definition, indented or not.
std::vector<TNode> ReadDefinitions(const Path& file);

/// "key=value".
struct TOptionWord {
    std::string Key, Value;
};
bool IsOption(std::string_view word);
TOptionWord SplitOption(std::string_view word);

/// A number, or a small sum such as 252+3*2.
int ToNumber(std::string_view text, const TPlace& place);

} // namespace makegame
