// data/strings/: the English texts, joined into the one file of strings that the game reads.
#include "makegame/Modules.h"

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

bool IsCapital(char character) {
    return character >= 'A' && character <= 'Z';
}

bool IsSmall(char character) {
    return character >= 'a' && character <= 'z';
}

/// "strNotEnoughRoom" gives "Not enough room", "strVPTitle" gives "VP title".
std::string TextFromKey(std::string_view key) {
    const std::string_view name = key.substr(std::string_view("str").size());
    std::string text(1, name.front());
    for (std::size_t i = 1; i < name.size(); ++i) {
        const bool startsWord = IsCapital(name[i]) && i + 1 < name.size() && IsSmall(name[i + 1]);
        const bool endsWord = IsSmall(name[i - 1]) && !IsSmall(name[i]);
        if ((startsWord || endsWord || name[i] == '_') && text.back() != ' ') text += ' ';
        if (name[i] != '_') text += startsWord ? static_cast<char>(name[i] - 'A' + 'a') : name[i];
    }
    return text;
}

void CheckRow(const TKeyLine& row, const TPlace& place) {
    if (!IsName(row.Key) || row.Key.size() < ShortestKey)
        throw TSlip(place, "a key is four or more letters, digits and \"_\"");
    for (const std::string forbidden : {";", "//", "$"})
        if (row.Value.find(forbidden) != std::string::npos)
            throw TSlip(place, "the game cannot read a text that holds \"" + forbidden + "\"");
}

} // namespace

void AddStrings(const Path& folder, TGameFolder& game) {
    std::set<std::string> variables;
    for (std::string_view key : TextVariables) variables.insert(UpperCased(key));

    TUniqueNames keys("string");
    std::vector<TLine> rows, aliasRows;
    for (const Path& file : ListSources(folder))
        for (const TLine& line : ReadLines(file)) {
            const TKeyLine row = SplitKeyLine(line);
            CheckRow(row, line.Place);
            keys.Add(row.Key, line.Place);
            game.AddText(row.Key);
            const bool isVariable = variables.contains(UpperCased(row.Key));
            if (!isVariable) game.ReserveAlias(row.Key, line.Place);
            (isVariable ? rows : aliasRows).push_back({row.Key + ";" + row.Value, line.Place});
        }

    for (std::string_view key : TextVariables) {
        game.AddText(key);
        if (!keys.Has(key)) rows.push_back({std::string(key) + ";" + TextFromKey(key), {}});
    }
    rows.push_back({AliasMarker, {}});
    rows.insert(rows.end(), aliasRows.begin(), aliasRows.end());
    game.AddTextFile("Settings/LocalStrings.csv", rows, {folder.string()});
}

} // namespace makegame
