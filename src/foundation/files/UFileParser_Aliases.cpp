// Aliases, parse variables and include lines.
#include "foundation/UBaseSettings.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t NotFound = std::string_view::npos;
/// What aliases may add to one line. Each that names the one before twice doubles the text.
constexpr std::size_t MostAliasBytes = 1 << 16;

using NameTable = std::unordered_map<std::string, std::string, TextHash, TextEqual>;
NameTable Aliases, ParseVars;

std::string_view Bare(std::string_view name) {
    return name.starts_with(AliasIndicator) ? name.substr(1) : name;
}

const std::string* Lookup(const NameTable& table, std::string_view bareName) {
    const auto found = table.find(bareName);
    return found == table.end() ? nullptr : &found->second;
}

std::string_view WithoutComment(std::string_view text) {
    return TextBefore(text, "//", IgnoreCase::No, Trimmed::Yes);
}

/// Refuses, with a warning, a name whose first indicator is not its first character.
bool AcceptName(std::string_view name, const char* warning) {
    const int position = CharPosAfter(name, AliasIndicator, 0);
    if (position > 1) LogMsg({warning, position}, Warning);
    return position <= 1;
}

/// Where the name stands among all aliases in alphabetical order.
int SortedPosition(std::string_view name) {
    const auto isBefore = [&](const auto& alias) { return CompareText(alias.first, name) < 0; };
    return static_cast<int>(std::count_if(Aliases.begin(), Aliases.end(), isBefore));
}

/// One "$Name" of a value.
struct Reference {
    /// Upper-cased.
    std::string Name;
    /// The index of the character that ends it.
    std::size_t End;
};

Reference ReferenceAt(std::string_view value, std::size_t indicator) {
    std::size_t end = value.find('|', indicator);
    if (end == NotFound) end = value.find(';', indicator);
    if (end == NotFound) end = value.size();

    std::string_view name = WithoutComment(value.substr(indicator + 1, end - indicator - 1));
    // An alias may stand among the words of an entry: "*Bonus* $terForest 10|".
    const std::size_t blank = TFileParser::NamesMayContainBlanks ? NotFound : name.find(' ');
    if (blank != NotFound && !Lookup(Aliases, name)) {
        name = name.substr(0, blank);
        end = name.data() + blank - value.data();
    }
    return {UpperCase(name), end};
}

std::string ReplaceAliases(std::string value) {
    // The aliases whose values are being read, each with the length of the text that follows its value.
    struct Expansion {
        std::string Name;
        std::size_t Tail;
    };
    std::vector<Expansion> chain;
    bool reported = false;
    std::size_t added = 0;

    for (std::size_t at = 0; (at = value.find(AliasIndicator, at)) != NotFound;) {
        while (!chain.empty() && at + chain.back().Tail >= value.size()) chain.pop_back();
        const Reference reference = ReferenceAt(value, at);
        const std::size_t tail = value.size() - reference.End;
        for (Expansion& outer : chain) outer.Tail = std::min(outer.Tail, tail);

        const std::string* replacement = Lookup(Aliases, reference.Name);
        if (std::any_of(chain.begin(), chain.end(),
                        [&](const Expansion& outer) { return outer.Name == reference.Name; })) {
            if (!std::exchange(reported, true))
                LogMsg({"TFileParser.ParseLine", "Alias leads back to itself:", reference.Name}, Error);
            replacement = nullptr;
        }
        if (replacement && (added += replacement->size()) > MostAliasBytes) {
            if (!std::exchange(reported, true))
                LogMsg({"TFileParser.ParseLine", "Aliases make the line too long:", reference.Name}, Error);
            replacement = nullptr;
        }
        value.replace(at, reference.End - at, replacement ? *replacement : reference.Name);
        if (replacement) chain.push_back({reference.Name, tail});
    }
    return value;
}

/// Whether the line defined an alias.
bool ReadAliasLine(std::string_view line, std::string_view file) {
    constexpr const char* operation = "TFileParser.MakeAliases: Adding Alias:";
    line = Trim(line);
    if (!line.starts_with(AliasIndicator)) return false;
    const std::string_view name = TFileParser::KeyOfLine(Bare(line));
    if (name.empty()) return false;
    if (IsInteger(name))
        LogMsg({operation, name, "is a numeric", "in file", file, "this is deemed misleading, please change."});

    const std::string_view written = TFileParser::ValueOfLine(line);
    if (written.empty()) return false;
    std::string value(WithoutComment(written));
    if (Contains(value, AliasIndicator) && !TFileParser::ParseLine(value))
        LogMsg({operation, name, value,
                "is an alias to an unparsed alias (circular reference). Rename your alias files so that the first to "
                "be parsed is read before the second."},
               Error);
    TFileParser::AddAlias(name, value);
    return true;
}

/// Nothing unless the line names exactly one readable file.
std::optional<Lines> IncludedLines(std::string_view line, std::string_view folder, Recurse recurse) {
    if (LeavesFolder(line)) return std::nullopt;
    const Lines files = FindFiles(JoinPath(folder, line), recurse);
    if (files.empty() && !FolderExists(folder) && !Contains(line, ' ')) NoteMissing(folder);
    if (files.size() != 1) return std::nullopt;
    std::optional<Lines> lines = ReadLines(files.front());
    if (!lines) LogMsg({"TFileParser.ParseForIncludes", "Error on loading file: ", files.front()}, Error);
    return lines;
}

} // namespace

int TFileParser::MakeAliases(std::string_view folder) {
    ClearAliases();
    const Lines files = FindFiles(JoinPath(folder, "*.ini"));
    int count = 0;
    for (const std::string& file : files) {
        const std::optional<Lines> lines = ReadLines(file);
        if (!lines) {
            LogMsg({"TFileParser.MakeAliases ", "Error on loading file: ", file}, Error);
            break;
        }
        for (const std::string& line : *lines)
            if (ReadAliasLine(line, file)) ++count;
    }
    if (FullDebug) LogMsg({"TFileParser.MakeAliases ", count, " Aliases loaded, out of ", files.size(), "files "});
    return count;
}

void TFileParser::AddAlias(std::string_view name, std::string_view value) {
    if (!AcceptName(name, "=> TFileParser.AddAlias: Alias has an alias indicator at position:")) return;
    const std::string key = UpperCase(Bare(name));
    if (!Aliases.emplace(key, value).second && MultipleAliasCheck == 1)
        LogMsg({"=> TFileParser.AddAlias", ": Alias already in list:", key, value, "at position", SortedPosition(key)});
}

void TFileParser::AddParseVar(std::string_view name, std::string_view value) {
    if (AcceptName(name, "=> TFileParser.AddParseVar: ParseVar has an ParseVar indicator at position:"))
        ParseVars.emplace(Bare(name), value);
}

void TFileParser::ClearAliases() {
    Aliases.clear();
}

void TFileParser::ClearParseVars() {
    ParseVars.clear();
}

const std::string* TFileParser::FindAlias(std::string_view name) {
    return Lookup(Aliases, Bare(name));
}

std::string TFileParser::GetAlias(std::string_view name, EmptyWhenAbsent empty) {
    if (const std::string* value = FindAlias(name)) return *value;
    return std::string(empty == EmptyWhenAbsent::Yes ? "" : Bare(name));
}

std::string TFileParser::GetParseVar(std::string_view name, EmptyWhenAbsent empty) {
    if (const std::string* value = Lookup(ParseVars, Bare(name))) return *value;
    return empty == EmptyWhenAbsent::Yes ? "" : AliasIndicator + UpperCase(Bare(name));
}

bool TFileParser::ParseLine(std::string& line) {
    const std::string_view written = ValueOfLine(line);
    if (written.find(AliasIndicator) == NotFound) return false;
    if (Aliases.empty()) NoteMissing(AliasesFolder);
    const std::string value = ReplaceAliases(std::string(written));
    const std::string_view key = KeyOfLine(line);
    line = key.empty() ? value : FormatKeyLine(key, value);
    return true;
}

bool TFileParser::ParseAliasesInList(Lines& lines) {
    bool changed = false;
    for (std::string& line : lines)
        if (ParseLine(line)) changed = true;
    return changed;
}

std::string TFileParser::ResolveAlias(std::string_view text) {
    std::string line = Concat(AliasIndicator, Bare(text));
    ParseLine(line);
    return line;
}

int TFileParser::ParseForIncludes(Lines& lines, std::string_view folder, std::string_view keyword, Recurse recurse) {
    int count = 0;
    for (std::size_t index = 0; index < lines.size() && count < incMaxNumber;) {
        std::string& line = lines[index];
        if (const std::string_view trimmed = Trim(line); trimmed.size() != line.size()) line = std::string(trimmed);
        const std::optional<Lines> included =
            ContainsStr(line, keyword) ? IncludedLines(line, folder, recurse) : std::nullopt;
        if (!included) {
            ++index;
            continue;
        }
        // The scan goes on with the included lines, which may include others.
        line = " ";
        lines.insert(lines.begin() + index, included->begin(), included->end());
        ++count;
    }
    if (count == incMaxNumber)
        LogMsg({"TFileParser.ParseForIncludes", "A file located here:", folder,
                "has reached the maximum number of includes allowed:", incMaxNumber,
                "if you are sure there are no cyclical references involved, then increase this variable: incMaxNumber"},
               Error);
    return count;
}

int SoundIndexOf(std::string_view alias) {
    return SafeStrToInt(TFileParser::ResolveAlias(alias));
}
