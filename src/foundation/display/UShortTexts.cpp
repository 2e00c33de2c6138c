// How people write long names in short.
#include "foundation/display/UShortTexts.h"

#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

namespace {

bool IsVowel(char c) {
    constexpr std::string_view vowels =
        "aeiouAEIOU\xE0\xE1\xE2\xE4\xE8\xE9\xEA\xEB\xED\xEE\xEF\xF3\xF4\xF6\xFA\xFB\xFC";
    return vowels.find(c) != std::string_view::npos;
}

/// Up to a consonant before a vowel: "Acad.", "Brig.", "Gren.". Where there is none, up to one before another
/// consonant: "Squad.". Short words stay as they are.
std::string Abbreviate(const std::string& word) {
    constexpr std::size_t leastSaved = 2;
    const auto cut = [&](std::size_t shortest, bool beforeVowel) {
        for (std::size_t length = shortest; length + leastSaved < word.size(); ++length)
            if (!IsVowel(word[length - 1]) && IsVowel(word[length]) == beforeVowel) return word.substr(0, length) + ".";
        return std::string();
    };
    const std::string usual = cut(3, true), other = cut(4, false);
    return !usual.empty() ? usual : !other.empty() ? other : word;
}

/// "of", "the" and the like.
bool IsLink(const std::string& word) {
    return !word.empty() && word.front() >= 'a' && word.front() <= 'z';
}

bool Fits(std::string_view text, std::string_view fontID, int limit) {
    return TextWidthByFont(text, fontID) < limit;
}

} // namespace

std::string ShortenName(std::string_view name, std::string_view fontID, int limit) {
    if (Fits(name, fontID, limit)) return std::string(name);
    Lines words = SplitToList(name, ' ');
    // The last one mostly says what kind of thing it is, and the first ones which of them.
    for (auto word = words.rbegin(); word != words.rend(); ++word) {
        *word = Abbreviate(*word);
        if (const std::string text = Join(words, " "); Fits(text, fontID, limit)) return text;
    }
    // In "Army of the Horn" the last word tells which of them, and in "2nd Army of the Horn" the number does.
    const std::size_t end = name.rfind(' ');
    const bool isNumbered = name.find_first_of("0123456789") != name.npos;
    if (end != name.npos && words.size() > 2 && IsLink(words[words.size() - 2]) && !isNumbered)
        return ShortenName(name.substr(end + 1), fontID, limit);
    while (words.size() > 1) {
        words.pop_back();
        while (words.size() > 1 && IsLink(words.back())) words.pop_back(); // not "Army of the"
        if (const std::string text = Join(words, " "); Fits(text, fontID, limit)) return text;
    }
    return FitTextToWidth(name, fontID, limit);
}

std::string ShortenSentence(std::string_view text, std::string_view fontID, int limit) {
    if (Fits(text, fontID, limit)) return std::string(text);
    for (std::size_t end = text.rfind(' '); end != std::string_view::npos && end > 0; end = text.rfind(' ', end - 1))
        if (const std::string begun = std::string(text.substr(0, end)) + " ..."; Fits(begun, fontID, limit))
            return begun;
    return FitTextToWidth(text, fontID, limit);
}

Lines WrapSentence(std::string_view text, std::string_view fontID, int limit) {
    Lines lines;
    for (const std::string& word : SplitToList(text, ' ')) {
        const std::string longer = lines.empty() ? word : Concat(lines.back(), " ", word);
        if (lines.empty() || !Fits(longer, fontID, limit))
            lines.push_back(word);
        else
            lines.back() = longer;
    }
    return lines;
}

std::string KeepGoodsWhole(std::string price) {
    for (std::size_t i = 1; i < price.size(); ++i)
        if (price[i] == ' ' && price[i - 1] != ',') price[i] = UnbrokenBlank;
    return price;
}

int GetEvenWidth(std::string_view text, std::string_view fontID, int limit) {
    constexpr int step = 8;
    Lines lines = WrapSentence(text, fontID, limit);
    for (int width = limit - step; width > limit / 2; width -= step) {
        const Lines shorter = WrapSentence(text, fontID, width);
        if (shorter.size() > lines.size()) break;
        lines = shorter;
    }
    int widest = 0;
    for (const std::string& line : lines) widest = std::max(widest, TextWidthByFont(line, fontID));
    return std::min(widest + 1, limit);
}
