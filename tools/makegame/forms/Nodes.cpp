// Reading the window sources into a tree of lines.
#include "makegame/forms/Nodes.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr std::string_view DefinitionWords[] = {"==", "style", "colour", "font", "block", "texts"};

std::vector<std::string> SplitWords(const TLine& line) {
    std::vector<std::string> words;
    std::string word;
    bool quoted = false, started = false;
    for (const char character : line.Text) {
        if (character == '"') {
            quoted = !quoted;
            started = true;
        } else if (character != ' ' || quoted) {
            word += character;
            started = true;
        } else if (started) {
            words.push_back(std::move(word));
            word.clear();
            started = false;
        }
    }
    if (quoted) throw TSlip(line.Place, "a quote is not closed");
    if (started) words.push_back(std::move(word));
    return words;
}

class TTreeReader {
public:
    std::vector<TNode> Read(const Path& file) {
        for (const TLine& line : ReadAllLines(file)) Tolerating([&] { ReadLine(line); });
        CloseTo(0);
        return std::move(Roots);
    }

private:
    struct TOpenNode {
        int Indent;
        TNode Node;
    };

    void ReadLine(const TLine& line) {
        if (line.Text.find('\t') != std::string::npos) throw TSlip(line.Place, "indent with blanks, not with tabs");
        const std::size_t first = line.Text.find_first_not_of(' ');
        if (first == std::string::npos || line.Text[first] == '#') return;

        TNode node{SplitWords(line), line.Place, {}};
        const bool isDefinition =
            first == 0 && std::ranges::find(DefinitionWords, node.Kind()) != std::end(DefinitionWords);
        const int indent = isDefinition ? -1 : static_cast<int>(first);
        while (!Open.empty() && Open.back().Indent >= indent) CloseTo(Open.size() - 1);
        if (Open.empty() && !isDefinition) throw TSlip(line.Place, "a window begins with \"== Name\"");
        Open.push_back({indent, std::move(node)});
    }

    void CloseTo(std::size_t count) {
        while (Open.size() > count) {
            TNode node = std::move(Open.back().Node);
            Open.pop_back();
            (Open.empty() ? Roots : Open.back().Node.Children).push_back(std::move(node));
        }
    }

    std::vector<TOpenNode> Open;
    std::vector<TNode> Roots;
};

int ToPlainNumber(const std::string& text, const TPlace& place) {
    const std::size_t sign = text.starts_with('-');
    const bool isNumber = text.size() > sign && text.size() < 10 &&
                          std::all_of(text.begin() + sign, text.end(), [](char c) { return c >= '0' && c <= '9'; });
    if (!isNumber) throw TSlip(place, "\"" + text + "\" is no number");
    return std::stoi(text);
}

} // namespace

std::vector<TNode> ReadDefinitions(const Path& file) {
    return TTreeReader().Read(file);
}

bool IsOption(std::string_view word) {
    const std::size_t equals = word.find('=');
    return equals != std::string_view::npos && IsName(word.substr(0, equals));
}

TOptionWord SplitOption(std::string_view word) {
    const std::size_t equals = word.find('=');
    return {std::string(word.substr(0, equals)), std::string(word.substr(equals + 1))};
}

int ToNumber(std::string_view text, const TPlace& place) {
    int sum = 0;
    for (const std::string& summand : Split(text, '+')) {
        int product = 1;
        for (const std::string& factor : Split(summand, '*')) product *= ToPlainNumber(factor, place);
        sum += product;
    }
    return sum;
}

} // namespace makegame
