// data/strings/: the English texts, joined into the one file of strings that the game reads.
#include "makegame/Modules.h"

#include <algorithm>
#include <set>

namespace makegame {

namespace {

constexpr std::string_view TextVariables[] = {
#define LOCAL_TEXT(key) #key,
#include "foundation/texts/All.inc"
#undef LOCAL_TEXT
};

/// The game reads its text variables from anywhere in the file; any other key only from below this line, as an alias.
constexpr const char* AliasMarker = "// GAMESTRINGS";
constexpr std::size_t ShortestKey = 4;

void CheckRow(const TKeyLine& row, const TPlace& place) {
    if (!IsName(row.Key) || row.Key.size() < ShortestKey)
        throw TSlip(place, "a key is four or more letters, digits and \"_\"");
    for (const std::string forbidden : {";", "//", "$"})
        if (row.Value.find(forbidden) != std::string::npos)
            throw TSlip(place, "the game cannot read a text that holds \"" + forbidden + "\"");
    if (std::ranges::count(row.Value, '{') != std::ranges::count(row.Value, '}'))
        throw TSlip(place, "a part of a text begins with \"{\" and ends with \"}\"");
}

/// What the texts call otherwise in the classic interface.
class TOtherWords {
public:
    explicit TOtherWords(const Path& folder) {
        for (const Path& file : ListSources(folder))
            for (const TLine& line : ReadLines(file))
                Tolerating([&] { Words.push_back({SplitKeyLine(line), line.Place}); });
    }

    void Exchange(std::string& text) {
        for (TWords& each : Words) {
            if (text.find(each.Row.Key) == std::string::npos) continue;
            ReplaceAll(text, each.Row.Key, each.Row.Value);
            each.IsUsed = true;
        }
    }

    void CheckUse() const {
        for (const TWords& each : Words)
            if (!each.IsUsed) TNotedSlips::Add({each.Place, "no text has the words \"" + each.Row.Key + "\""});
    }

private:
    struct TWords {
        TKeyLine Row;
        TPlace Place;
        bool IsUsed = false;
    };
    std::vector<TWords> Words;
};

} // namespace

void AddStrings(const Path& folder, TGameFolder& game) {
    std::set<std::string> variables;
    for (std::string_view key : TextVariables) variables.insert(UpperCased(key));

    const bool isClassic = game.PlayedWith == Interface::Classic;
    TOtherWords words(isClassic ? folder.parent_path() / ClassicSources / folder.filename() : Path());
    TUniqueNames keys("string");
    std::vector<TLine> rows, aliasRows;
    for (const Path& file : ListSources(folder))
        for (const TLine& line : ReadLines(file))
            Tolerating([&] {
                if (IsName(line.Text)) { // it lacks its text, but those who name it are right
                    game.AddText(line.Text);
                    game.ReserveAlias(line.Text, line.Place);
                }
                TKeyLine row = SplitKeyLine(line);
                words.Exchange(row.Value);
                keys.Add(row.Key, line.Place);
                game.AddText(row.Key);
                const bool isVariable = variables.contains(UpperCased(row.Key));
                if (!isVariable) game.ReserveAlias(row.Key, line.Place);
                CheckRow(row, line.Place);
                (isVariable ? rows : aliasRows).push_back({row.Key + ";" + row.Value, line.Place});
            });
    words.CheckUse();

    rows.push_back({AliasMarker, {}});
    rows.insert(rows.end(), aliasRows.begin(), aliasRows.end());
    game.AddTextFile("Settings/LocalStrings.csv", rows, {folder.string()});
}

} // namespace makegame
