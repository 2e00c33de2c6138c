// Colours, fonts, styles and blocks, as the window sources define them.
#include "makegame/forms/Design.h"

#include <algorithm>

namespace makegame {

namespace {

template <class Map>
const auto& Find(const Map& map, const std::string& name, const char* kind, const TPlace& place) {
    const auto found = map.find(name);
    if (found == map.end()) throw TSlip(place, "there is no " + std::string(kind) + " " + name);
    return found->second;
}

void NeedWords(const TNode& node, std::size_t count, const char* form) {
    if (node.Words.size() < count) throw TSlip(node.Place, "expected \"" + std::string(form) + "\"");
}

} // namespace

std::vector<TNode> TDesign::Take(std::vector<TNode> definitions) {
    std::vector<TNode> windows;
    const auto take = [&](TNode& node) {
        NeedWords(node, 2, "== Name, style Name, colour Name, font Name or block Name");
        if (node.Kind() == "==") return windows.push_back(std::move(node));
        Names.Add(node.Kind() + " " + node.Words[1], node.Place);
        if (node.Kind() == "colour")
            TakeColor(node);
        else if (node.Kind() == "font")
            TakeFont(node);
        else if (node.Kind() == "style")
            TakeStyle(node);
        else
            Blocks[node.Words[1]] = std::move(node);
    };
    for (TNode& node : definitions) Tolerating([&] { take(node); });
    return windows;
}

void TDesign::TakeColor(const TNode& node) {
    NeedWords(node, 3, "colour Name red|green|blue|alpha");
    const std::vector<std::string> parts = Split(node.Words[2], '|');
    if (parts.size() != 4) throw TSlip(node.Place, "a colour is red|green|blue|alpha");
    for (const std::string& part : parts)
        if (const int value = ToNumber(part, node.Place); value < 0 || value > 255)
            throw TSlip(node.Place, "a part of a colour is 0 to 255");
    Colors[node.Words[1]] = node.Words[2];
}

void TDesign::TakeFont(const TNode& node) {
    NeedWords(node, 4, "font Name \"Face\" points bold italic tight");
    TFont font{node.Words[1], node.Words[2], ToNumber(node.Words[3], node.Place)};
    for (std::size_t i = 4; i < node.Words.size(); ++i) {
        font.Bold |= node.Words[i] == "bold";
        font.Italic |= node.Words[i] == "italic";
        font.Tight |= node.Words[i] == "tight";
    }
    AllFonts.push_back(std::move(font));
}

void TDesign::TakeStyle(const TNode& node) {
    TStyle style;
    for (std::size_t i = 2; i < node.Words.size(); ++i) {
        const std::string& word = node.Words[i];
        if (word == ":" && i + 1 < node.Words.size()) {
            style.Base = node.Words[++i];
            Find(Styles, style.Base, "earlier style", node.Place);
        } else if (IsOption(word)) {
            const TOptionWord option = SplitOption(word);
            style.Options[option.Key] = option.Value;
        } else
            style.Options[word] = "1";
    }
    Styles[node.Words[1]] = std::move(style);
}

std::string TDesign::Color(const std::string& name, const TPlace& place) const {
    return Find(Colors, name, "colour", place);
}

int TDesign::FontID(const std::string& name, const TPlace& place) const {
    const auto font = std::ranges::find(AllFonts, name, &TFont::Name);
    if (font == AllFonts.end()) throw TSlip(place, "there is no font " + name);
    return static_cast<int>(font - AllFonts.begin());
}

TOptions TDesign::Style(const std::string& name, const TPlace& place) const {
    const TStyle& style = Find(Styles, name, "style", place);
    TOptions options = style.Options;
    if (!style.Base.empty()) options.merge(Style(style.Base, place));
    return options;
}

const TNode& TDesign::Block(const std::string& name, const TPlace& place) const {
    return Find(Blocks, name, "block", place);
}

} // namespace makegame
