// The words that a row of the table of pictures gives to its painter.
#pragma once

#include "makegame/pictures/kit/Colours.h"
#include "makegame/pictures/kit/Nations.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace paint {

/// Each word is taken once. What is wrong or left over is thrown as std::invalid_argument.
class TWords {
public:
    explicit TWords(std::vector<std::string> words) : Words(std::move(words)) {}

    /// The next word that is no "key=value".
    std::string Next(std::string_view what);
    std::optional<std::string> TryNext();
    int NextNumber(std::string_view what);
    const TNation& NextNation();
    TColour NextColour();
    /// The next word is "on" or "off".
    bool NextIsOn();

    /// Whether the word is there.
    bool Has(std::string_view word);
    /// What follows "key=".
    std::optional<std::string> Value(std::string_view key);
    double Number(std::string_view key, double standard);
    TColour Colour(std::string_view key, const TColour& standard);

    /// Throws when a word was not understood.
    void ExpectNoMore() const;

private:
    std::vector<std::string> Words;
};

/// Throws std::invalid_argument when it is none of the words, with all that there are.
void NeedOneOf(std::string_view word, const std::vector<std::string_view>& words, const std::string& complaint);

/// A name of the palette, "#AABBCC", or the tag of a nation for its first colour, with a 2 for its second.
TColour ColourNamed(std::string_view name);

} // namespace paint
