// The words that a row of the table of pictures gives to its painter.
#include "makegame/pictures/kit/Words.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace paint {

namespace {

struct TNamedColour {
    std::string_view Name;
    TColour Colour;
};

constexpr TNamedColour Palette[] = {
    {"black", Black},       {"white", White},        {"paper", Paper},     {"ink", Ink},       {"sepia", Sepia},
    {"shallow", Shallow},   {"deep", Deep},          {"sea-ink", SeaInk},  {"night", Night},   {"slate", Slate},
    {"steel", Steel},       {"brass", Brass},        {"gilt", Gilt},       {"bronze", Bronze}, {"ivory", Ivory},
    {"muted", Muted},       {"good", Good},          {"warning", Warning}, {"bad", Bad},       {"cool", Cool},
    {"red", Rgb(0x8E1F24)}, {"blue", Rgb(0x1F4A66)},
};

[[noreturn]] void Complain(std::string_view before, std::string_view word, std::string_view after = "") {
    throw std::invalid_argument(std::string(before) + "\"" + std::string(word) + "\"" + std::string(after));
}

double ToNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) Complain("no number: ", text);
    return number;
}

} // namespace

std::optional<std::string> TWords::TryNext() {
    const auto found =
        std::find_if(Words.begin(), Words.end(), [](const std::string& word) { return word.find('=') == word.npos; });
    if (found == Words.end()) return {};
    std::string word = std::move(*found);
    Words.erase(found);
    return word;
}

std::string TWords::Next(std::string_view what) {
    if (auto word = TryNext()) return *std::move(word);
    throw std::invalid_argument("a word is missing: " + std::string(what));
}

int TWords::NextNumber(std::string_view what) {
    return static_cast<int>(ToNumber(Next(what)));
}

const TNation& TWords::NextNation() {
    return NationOf(Next("the nation's tag"));
}

TColour TWords::NextColour() {
    return ColourNamed(Next("a colour"));
}

bool TWords::NextIsOn() {
    const std::string word = Next("on or off");
    if (word != "on" && word != "off") Complain("neither on nor off: ", word);
    return word == "on";
}

bool TWords::Has(std::string_view word) {
    return std::erase(Words, word) > 0;
}

std::optional<std::string> TWords::Value(std::string_view key) {
    for (auto word = Words.begin(); word != Words.end(); ++word) {
        if (!word->starts_with(key) || word->size() == key.size() || (*word)[key.size()] != '=') continue;
        std::string value = word->substr(key.size() + 1);
        Words.erase(word);
        return value;
    }
    return {};
}

double TWords::Number(std::string_view key, double standard) {
    const auto value = Value(key);
    return value ? ToNumber(*value) : standard;
}

TColour TWords::Colour(std::string_view key, const TColour& standard) {
    const auto value = Value(key);
    return value ? ColourNamed(*value) : standard;
}

void TWords::ExpectNoMore() const {
    if (!Words.empty()) Complain("it does not know the word ", Words.front());
}

void NeedOneOf(std::string_view word, const std::vector<std::string_view>& words, const std::string& complaint) {
    if (std::ranges::count(words, word) > 0) return;
    std::string all;
    for (const std::string_view each : words) (all += all.empty() ? "" : ", ") += each;
    Complain(complaint + " ", word, "; there are " + all);
}

TColour ColourNamed(std::string_view name) {
    for (const TNamedColour& known : Palette)
        if (known.Name == name) return known.Colour;
    if (name.starts_with('#') && name.size() == 7) {
        unsigned hex = 0;
        const auto [end, error] = std::from_chars(name.data() + 1, name.data() + name.size(), hex, 16);
        if (error == std::errc() && end == name.data() + name.size()) return Rgb(hex);
    }
    if (IsNation(name)) return NationOf(name).First;
    if (name.ends_with('2') && IsNation(name.substr(0, name.size() - 1)))
        return NationOf(name.substr(0, name.size() - 1)).Second;
    Complain("no colour is called ", name);
}

} // namespace paint
