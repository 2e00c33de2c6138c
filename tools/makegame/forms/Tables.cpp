// A table is written column by column, and becomes a row of heads with rows of cells below it.
#include "makegame/forms/Tables.h"

#include <algorithm>
#include <cctype>

namespace makegame {

namespace {

using TWords = std::vector<std::string>;

/// The words of a line: those that stand alone in their order, and the options.
class TLineWords {
public:
    TLineWords(const TNode& node, std::initializer_list<std::string_view> known) {
        for (auto word = node.Words.begin() + 1; word != node.Words.end(); ++word) {
            if (!IsOption(*word)) {
                Plain.push_back(*word);
                continue;
            }
            Options.push_back(SplitOption(*word));
            if (std::ranges::find(known, Options.back().Key) == known.end())
                throw TSlip(node.Place, "a " + node.Kind() + " has no \"" + Options.back().Key + "\"");
        }
    }

    std::string Word(std::size_t index) const { return index < Plain.size() ? Plain[index] : ""; }
    std::string Value(std::string_view key, const std::string& otherwise = "") const {
        const auto option = std::ranges::find(Options, key, &TOptionWord::Key);
        return option == Options.end() ? otherwise : option->Value;
    }

private:
    TWords Plain;
    std::vector<TOptionWord> Options;
};

class TTableWriter {
public:
    explicit TTableWriter(const TNode& table)
        : Table(table), Words(table, {"row", "head", "from", "bar", "style", "stripes"}),
          RowHeight(Words.Value("row", "28")), HeadHeight(Words.Value("head", "30")), Count(Words.Word(0)) {
        if (Count.empty()) throw TSlip(table.Place, "expected \"table rows\"");
        for (const TNode& column : table.Children)
            if (column.Kind() != "col") throw TSlip(column.Place, "a table holds \"col width\" lines");
    }

    TNode Write() const {
        TNode paper = Node({"over", "style=" + Words.Value("style", "Sheet")});
        if (Words.Value("stripes") == "drawn") {
            TNode place = Node({"at", "0," + HeadHeight});
            place.Children = {Node({"image", "imgStripes", "1x1", "picture=blank.png"})};
            paper.Children.push_back(std::move(place));
        }
        TNode lines = Node({"column"});
        lines.Children = {Heads(), Rows()};
        paper.Children.push_back(std::move(lines));
        if (HasBar()) {
            TNode place = Node({"at", "-2," + HeadHeight});
            place.Children = {Node({"scroll", Words.Value("bar", "sbRows"), "16x*"})};
            paper.Children.push_back(std::move(place));
        }
        return paper;
    }

private:
    TNode Node(TWords words) const { return {std::move(words), Table.Place, {}}; }

    bool HasBar() const { return Words.Value("bar") != "no"; }
    /// The scroll bar stands on the paper, which shows in its place while there is nothing to scroll.
    void LeaveRoomForBar(TNode& row) const {
        if (HasBar()) row.Children.push_back(Node({"space", "20"}));
    }

    static TLineWords ColumnWords(const TNode& column) {
        return {column, {"text", "align", "slot", "icon", "hint", "pad", "gap", "font"}};
    }

    TNode Heads() const {
        TNode heads = Node({"row", "style=TableHead"});
        for (const TNode& column : Table.Children) heads.Children.push_back(Head(column));
        LeaveRoomForBar(heads);
        return heads;
    }

    /// A button draws its text in its middle, so heads have a label that stands like the cells below.
    TNode Head(const TNode& column) const {
        const TLineWords words = ColumnWords(column);
        const std::string name = words.Word(1);
        TNode head{{"over", "width=" + words.Word(0), "height=" + HeadHeight, "align=center"}, column.Place, {}};
        if (const std::string icon = words.Value("icon"); !icon.empty())
            head.Children.push_back({{"art", "style=HeadIcon", "icon=" + icon}, column.Place, {}});
        if (!name.empty())
            head.Children.push_back({{"button", name, "*x*", "style=ColumnHead", "slot=" + words.Value("slot"),
                                      "hint=" + words.Value("hint")},
                                     column.Place,
                                     {}});
        if (const std::string text = words.Value("text"); !text.empty()) {
            TNode padded{{"row", "*x*", "pad=" + words.Value("pad", "8,0")}, column.Place, {}};
            std::string label = "lbText" + (name.empty() ? text : name);
            std::erase_if(label, [](unsigned char letter) { return !std::isalnum(letter); });
            padded.Children.push_back({{"label", label, "*x*", "style=InkHead", "text=" + text,
                                        "align=" + words.Value("align"), "font=" + words.Value("font")},
                                       column.Place,
                                       {}});
            head.Children.push_back(std::move(padded));
        }
        return head;
    }

    TNode Rows() const {
        TNode rows = Node({"repeat", Count, "down", "from=" + Words.Value("from", "1")});
        if (Words.Value("stripes").empty()) rows.Words.push_back("paint=rows " + RowHeight);
        TNode row = Node({"row"});
        for (const TNode& column : Table.Children) {
            const TLineWords words = ColumnWords(column);
            row.Children.push_back({{"row", "width=" + words.Word(0), "height=" + RowHeight,
                                     "pad=" + words.Value("pad", "8,0"), "gap=" + words.Value("gap", "4")},
                                    column.Place,
                                    column.Children});
        }
        LeaveRoomForBar(row);
        rows.Children.push_back(std::move(row));
        return rows;
    }

    const TNode& Table;
    TLineWords Words;
    std::string RowHeight, HeadHeight, Count;
};

} // namespace

TNode ExpandTable(const TNode& table) {
    return TTableWriter(table).Write();
}

} // namespace makegame
