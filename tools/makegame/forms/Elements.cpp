// Building the boxes and widgets of a window: repeats, blocks, tables and styles.
#include "makegame/forms/Elements.h"

#include "makegame/forms/Tables.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr std::string_view BoxKeys = "pad gap align";
constexpr std::string_view CommonKeys = "style paint width height";
constexpr std::string_view WidgetKeys = "slot level hint";

constexpr TElementKind Kinds[] = {
    {"==", TUse::Box, "panel movable grows",
     "pad gap align state layer anchor at uid widths linked capacity dragdrop opacity replaces store1 store2 store3 "
     "store4 store5 store6 store7 store8 store9 store10 store11 store12 store13 store14 store15 store16"},
    {"row", TUse::Box, "", BoxKeys},
    {"column", TUse::Box, "", BoxKeys},
    {"grid", TUse::Box, "", BoxKeys},
    {"over", TUse::Box, "", BoxKeys},
    {"at", TUse::Box, "", BoxKeys},
    {"repeat", TUse::Box, "down stacked", "pad gap align from columns"},
    {"space", TUse::Box, "", ""},
    {"art", TUse::Box, "", "icon"},
    {"label", TUse::Widget, "lines rich shadow emboss", "text font color align valign"},
    {"button", TUse::Widget, "closes toggle checked", "text font color align looks icon figure picture"},
    {"image", TUse::Widget, "fixed", "picture color icon facing"},
    {"check", TUse::Widget, "", "text font color"},
    {"radio", TUse::Widget, "boxed", "text font color items columns selected"},
    {"edit", TUse::Widget, "password email", "text font color max"},
    {"scroll", TUse::Widget, "across", ""},
    {"track", TUse::Widget, "", "min max step page"},
    {"cells", TUse::Widget, "headless down", "text font color align valign columns rows lines"},
    {"chart", TUse::Widget, "", "color pie bar font ink"},
    {"grip", TUse::Widget, "", ""},
    {"command", TUse::PanelPart, "", "does sound text hint font color looks icon picture"},
    {"picture", TUse::PanelPart, "", ""},
    {"place", TUse::PanelPart, "", "level"},
    {"text", TUse::PanelPart, "", "value"},
    {"number", TUse::PanelPart, "", "value"},
    {"string", TUse::PanelPart, "", "value"},
};

bool HoldsWord(std::string_view words, std::string_view word) {
    const std::string spaced = " " + std::string(words) + " ";
    return !word.empty() && spaced.find(" " + std::string(word) + " ") != std::string::npos;
}

std::string TwoDigits(int number) {
    return (number < 10 ? "0" : "") + std::to_string(number);
}

/// "120x32", "*x32", "120x" or "x32".
bool IsSize(std::string_view word) {
    const std::size_t middle = word.find('x');
    if (middle == std::string_view::npos || word.size() < 2) return false;
    const auto isLength = [](std::string_view part) {
        return part == "*" || std::ranges::all_of(part, [](char c) { return c >= '0' && c <= '9'; });
    };
    return isLength(word.substr(0, middle)) && isLength(word.substr(middle + 1));
}

TLength ToLength(const std::string& text, const TPlace& place) {
    if (text.empty()) return {};
    if (text == "*") return {TLength::Fill};
    return {TLength::Fixed, ToNumber(text, place)};
}

/// What the words of a line stand for where it is used.
struct TScope {
    TOptions Parameters;
    const TNode* Caller = nullptr; ///< the "use" line whose own lines take the place of "content"
    const TScope* CallerScope = nullptr;
    const TNode* Block = nullptr; ///< whose lines these are
    int OuterNumber = -1, InnerNumber = -1;

    /// A slip in what a block stands for is told of the line that uses it.
    const TPlace& PlaceOf(const TNode& node) const { return Caller ? CallerScope->PlaceOf(*Caller) : node.Place; }
};

class TBuilder {
public:
    explicit TBuilder(const TDesign& design) : Design(design) {}

    void AddAll(const std::vector<TNode>& nodes, const TScope& scope, std::vector<TElement>& out) {
        for (const TNode& node : nodes) Tolerating([&] { Add(node, scope, out); });
    }

    TElement BuildElement(std::string kind, const std::vector<std::string>& words, const TPlace& place) {
        const TElementKind* known = FindKind(kind);
        if (!known) throw TSlip(place, "there is no \"" + kind + "\"");
        TElement element;
        element.Kind = std::move(kind);
        element.Place = place;
        for (const std::string& word : words) TakeWord(element, *known, word);
        TakeStyle(element);
        element.Width = ToLength(element.Text("width"), place);
        element.Height = ToLength(element.Text("height"), place);
        return element;
    }

private:
    void Add(const TNode& node, const TScope& scope, std::vector<TElement>& out) {
        const std::string& kind = node.Kind();
        if (kind == "content") {
            if (scope.Caller) AddAll(scope.Caller->Children, *scope.CallerScope, out);
        } else if (kind == "use")
            UseBlock(node, scope, out);
        else if (kind == "table")
            Add(ExpandTable(node), scope, out);
        else if (kind == "repeat")
            out.push_back(Repeat(WithOwnLine(node), scope));
        else if (kind == "at") {
            const TNode at = WithOwnLine(node);
            out.push_back(BuildElement(kind, Substitute(at, scope), scope.PlaceOf(at)));
            AddAll(at.Children, scope, out.back().Children);
        } else {
            const std::vector<std::string> words = Substitute(node, scope);
            if (IsLeftOut(node, words)) return;
            out.push_back(BuildElement(kind, words, scope.PlaceOf(node)));
            TElement& element = out.back();
            AddAll(node.Children, scope, element.Children);
            if (FindKind(kind)->Use != TUse::Box && !element.Children.empty())
                throw TSlip(element.Children.front().Place, "a " + kind + " holds nothing; use \"over\"");
        }
    }

    /// A widget of a block is there only when its name is given.
    static bool IsLeftOut(const TNode& node, const std::vector<std::string>& words) {
        return node.Words.size() > 1 && node.Words[1].starts_with('{') && words.size() + 1 < node.Words.size() &&
               FindKind(node.Kind()) && FindKind(node.Kind())->Use == TUse::Widget &&
               (words.empty() || IsOption(words.front()) || IsSize(words.front()));
    }

    /// "at 12,40 label lbName" and "repeat 4 button btnName#" hold what follows on their own line.
    static TNode WithOwnLine(const TNode& node) {
        const auto inner = std::find_if(node.Words.begin() + 1, node.Words.end(), [](const std::string& word) {
            return word == "use" || word == "repeat" || FindKind(word);
        });
        if (inner == node.Words.end()) return node;
        return {{node.Words.begin(), inner}, node.Place, {{{inner, node.Words.end()}, node.Place, node.Children}}};
    }

    /// The words after the first.
    static std::vector<std::string> Substitute(const TNode& node, const TScope& scope) {
        std::vector<std::string> words;
        for (std::size_t i = 1; i < node.Words.size(); ++i) {
            std::string word = node.Words[i];
            const bool wasEmpty = word.empty();
            for (const auto& [name, value] : scope.Parameters) ReplaceAll(word, "{" + name + "}", value);
            if (scope.InnerNumber >= 0) {
                ReplaceAll(word, "##", TwoDigits(scope.OuterNumber));
                ReplaceAll(word, "#", std::to_string(scope.InnerNumber));
            }
            if (word.find_first_of("{}#") != std::string::npos)
                throw TSlip(node.Place, "nothing takes the place of " + word.substr(word.find_first_of("{}#")));
            if (!word.empty() || wasEmpty) words.push_back(std::move(word));
        }
        return words;
    }

    /// An option without a value counts as not given, so that blocks can hand on parameters that are empty.
    static void TakeWord(TElement& element, const TElementKind& kind, const std::string& word) {
        const auto fail = [&](const std::string& what) { throw TSlip(element.Place, what); };
        if (IsOption(word)) {
            const TOptionWord option = SplitOption(word);
            if (!HoldsWord(kind.Keys, option.Key) && !HoldsWord(CommonKeys, option.Key) &&
                !(kind.Use == TUse::Widget && HoldsWord(WidgetKeys, option.Key)))
                fail((HoldsWord("art edit image over at", element.Kind) ? "an " : "a ") + element.Kind + " has no \"" +
                     option.Key + "\"");
            if (!option.Value.empty() && !element.Options.emplace(option.Key, option.Value).second)
                fail("\"" + option.Key + "\" is given twice");
        } else if (IsSize(word)) {
            const std::size_t middle = word.find('x');
            element.Options["width"] = word.substr(0, middle);
            element.Options["height"] = word.substr(middle + 1);
            std::erase_if(element.Options, [](const auto& option) { return option.second.empty(); });
        } else if (HoldsWord(kind.Switches, word)) {
            element.Options[word] = "yes";
        } else if (element.Name.empty()) {
            element.Name = word;
        } else
            fail("\"" + word + "\" is neither a size nor something that a " + element.Kind + " can be");
    }

    /// Each kind of widget has a style of its own name, so that plain lines look right.
    void TakeStyle(TElement& element) const {
        std::string name = element.Text("style");
        if (name.empty() && !element.Kind.empty() && element.Kind != "==") {
            name = element.Kind;
            name.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(name.front())));
            if (!Design.HasStyle(name)) return;
            element.Options["style"] = name;
        }
        if (!name.empty()) element.Options.merge(Design.Style(name, element.Place));
        std::erase_if(element.Options,
                      [](const auto& option) { return option.second.empty() || option.second == "no"; });
    }

    void UseBlock(const TNode& node, const TScope& scope, std::vector<TElement>& out) {
        const std::vector<std::string> words = Substitute(node, scope);
        if (words.empty()) throw TSlip(node.Place, "expected \"use Name\"");
        const TNode& block = Design.Block(words[0], node.Place);
        for (const TScope* outer = &scope; outer; outer = outer->CallerScope)
            if (outer->Block == &block) throw TSlip(node.Place, "the block " + words[0] + " uses itself");
        TScope inner{.Caller = &node,
                     .CallerScope = &scope,
                     .Block = &block,
                     .OuterNumber = scope.OuterNumber,
                     .InnerNumber = scope.InnerNumber};
        for (std::size_t i = 2; i < block.Words.size(); ++i) {
            const TOptionWord parameter = SplitOption(block.Words[i]);
            inner.Parameters[parameter.Key] = parameter.Value;
        }
        for (std::size_t i = 1; i < words.size(); ++i) {
            const TOptionWord given = IsOption(words[i]) ? SplitOption(words[i]) : TOptionWord{words[i], ""};
            const auto parameter = inner.Parameters.find(given.Key);
            if (parameter == inner.Parameters.end())
                throw TSlip(node.Place, "the block " + words[0] + " has no \"" + given.Key + "\"");
            parameter->second = given.Value;
        }
        AddAll(block.Children, inner, out);
    }

    TElement Repeat(const TNode& node, const TScope& scope) {
        std::vector<std::string> words = Substitute(node, scope);
        if (words.empty()) throw TSlip(node.Place, "expected \"repeat count\"");
        const int count = ToNumber(words.front(), node.Place);
        words.erase(words.begin());
        TElement box = BuildElement("repeat", words, scope.PlaceOf(node));
        const int first = box.Number("from");
        box.Kind = box.Has("columns") ? "grid" : box.Has("down") ? "column" : box.Has("stacked") ? "over" : "row";
        if (box.Has("columns")) box.Name = box.Text("columns");
        box.IsClipped = box.Kind == "row" && box.Width.Kind == TLength::Fill;
        for (int i = first; i < first + count; ++i) {
            TScope inner = scope;
            inner.InnerNumber = i;
            if (scope.OuterNumber < 0) inner.OuterNumber = i;
            AddAll(node.Children, inner, box.Children);
        }
        return box;
    }

    const TDesign& Design;
};

} // namespace

bool TElement::IsBox() const {
    return FindKind(Kind)->Use == TUse::Box;
}

bool TElement::IsWidget() const {
    return FindKind(Kind)->Use == TUse::Widget;
}

std::string TElement::Text(const std::string& key, const std::string& otherwise) const {
    const auto option = Options.find(key);
    return option == Options.end() ? otherwise : option->second;
}

int TElement::Number(const std::string& key, int otherwise) const {
    return Has(key) ? ToNumber(Text(key), Place) : otherwise;
}

const TElementKind* FindKind(std::string_view name) {
    const auto kind = std::ranges::find(Kinds, name, &TElementKind::Name);
    return kind == std::end(Kinds) ? nullptr : kind;
}

TElement BuildWindow(const TNode& window, const TDesign& design) {
    TBuilder builder(design);
    std::vector<TElement> children; // first, so that their slips are told beside one of the window's own line
    builder.AddAll(window.Children, {}, children);
    TElement root = builder.BuildElement("==", {window.Words.begin() + 1, window.Words.end()}, window.Place);
    root.Children = std::move(children);
    return root;
}

} // namespace makegame
