// What a key holds shows in the other lines that have it. Whoever writes something of another kind is asked, with one
// of them as the example: a unit where all others name a model, a word among numbers, a model without its count. It may
// be right all the same, and what the game can't read its own readers tell.
#include "makegame/GameFolder.h"
#include "makegame/Nearest.h"

#include <algorithm>

namespace makegame {

namespace {

/// What fewer lines do proves nothing.
constexpr std::size_t LeastExamples = 3;

constexpr std::string_view Word = "word", Number = "number", Date = "date", KeyOfText = "key of a text";

using TKinds = std::vector<std::string>;

bool IsAlias(std::string_view kind) {
    return kind.starts_with('$');
}

/// "$mdl" for $mdlLineInfantry: three letters, as the name behind them may begin with any.
std::string KindOf(const std::string& part) {
    if (!part.empty() && part.find_first_not_of("-/0123456789") == std::string::npos)
        return std::string(part.find('/') == std::string::npos ? Number : Date);
    if (IsKeyOfText(part) || (IsAlias(part) && IsKeyOfText(part.substr(1)))) return std::string(KeyOfText);
    if (!IsAlias(part) || !IsName(part.substr(1))) return std::string(Word);
    const auto isCapital = [](char character) { return character >= 'A' && character <= 'Z'; };
    const std::string kind = part.substr(0, 4);
    if (!isCapital(kind.back())) return kind;
    return {part.begin(), std::find_if(part.begin() + kind.size(), part.end(), isCapital)}; // a value of $faTech
}

/// A plain number will do for an alias, and a word may happen to be the key of a text.
bool Suits(const std::string& kind, const std::string& usual) {
    return kind == usual || (kind == Number && IsAlias(usual)) || (kind == KeyOfText && usual == Word);
}

/// "$merGrain|2|$merFish|1" goes round in "$merCoal|4".
bool GoesRound(const TKinds& kinds, const TKinds& circle) {
    for (std::size_t i = 0; i < kinds.size(); ++i)
        if (!Suits(kinds[i], circle[i % circle.size()])) return false;
    return kinds.size() % circle.size() == 0;
}

TKinds Once(TKinds kinds) {
    for (std::size_t length = 1; length < kinds.size(); ++length)
        if (kinds.size() % length == 0 && std::equal(kinds.begin() + length, kinds.end(), kinds.begin()))
            return {kinds.begin(), kinds.begin() + length};
    return kinds;
}

/// Keywords that take an area in place of a region or of the whole map, or do without: most lines prove nothing of it.
constexpr std::string_view AreasMayStandWith[] = {
    "ABSORBFACTION", "ADDGARRISON",   "BLOCKSTATE",   "CHANGELOYALTYFAC", "CHANGESTRUCTYPE", "CHANGEUNITTYPE",
    "CHGONETURNMOD", "CHGPOPULATION", "COUNTUNITDEF", "COUNTUNITS",       "EVALSTRUCCOUNT",  "PICKUNIT"};

/// The lines that have the same key, by what they hold.
class THabit {
public:
    void Add(const TLine& line) {
        std::string value = ValueOf(line);
        std::ranges::replace(value, ';', '|');
        TKinds kinds, aliases;
        for (const std::string& part : Split(value, '|')) kinds.push_back(KindOf(part));
        if (std::ranges::count(AreasMayStandWith, KeyOf(line)) > 0) std::erase(kinds, KindOf("$area"));
        for (const std::string& kind : kinds)
            if (IsAlias(kind) && std::ranges::count(aliases, kind) == 0) aliases.push_back(kind);
        Forms[Once(std::move(kinds))].push_back(line);
        if (!aliases.empty()) Aliases[aliases].push_back(line);
    }

    /// A single number is left to the game's own reader, which knows more about it, and a text may be anything.
    void CheckForms() const {
        const auto isFree = [](const TKinds& usual) {
            return std::ranges::count(usual, Word) > 0 || usual == TKinds{std::string(Number)};
        };
        Check(Forms, isFree, GoesRound);
    }

    /// For scripts, whose keywords count their parameters themselves.
    void CheckOrder() const {
        const auto isFree = [](const TKinds& usual) { return std::ranges::none_of(usual, IsAlias); };
        Check(Forms, isFree, [](const TKinds& some, const TKinds& usual) {
            if (std::ranges::count(some, Word) > 0) return true;
            for (std::size_t i = 0; i < some.size(); ++i)
                if (!Suits(some[i], usual[i % usual.size()])) return false;
            return true;
        });
    }

    void CheckAliases() const {
        const auto areInOrder = [](const TKinds& some, const TKinds& all) {
            auto next = all.begin();
            return std::ranges::all_of(some, [&](const std::string& kind) {
                next = std::find(next, all.end(), kind);
                return next != all.end();
            });
        };
        Check(Aliases, [](const TKinds&) { return false; }, areInOrder);
    }

private:
    using TUses = std::map<TKinds, std::vector<TLine>>;

    /// Only where the others agree.
    static void Check(const TUses& uses, auto isFree, auto fits) {
        const auto isProof = [](const auto& use) { return use.second.size() >= LeastExamples; };
        if (std::ranges::count_if(uses, isProof) != 1) return;
        const auto& [usual, examples] = *std::ranges::find_if(uses, isProof);
        if (isFree(usual)) return;
        const auto isSound = [](const TLine& line) { return !TNotedSlips::Has(line.Place); };
        const auto last = std::ranges::find_if(examples.rbegin(), examples.rend(), isSound);
        const TLine& example = last == examples.rend() ? examples.front() : *last;
        for (const auto& [kinds, lines] : uses)
            for (const TLine& line : lines)
                if (!fits(kinds, usual) && !TNotedSlips::Has(line.Place))
                    Ask(line.Place, line.Text + " is not written like \"" + example.Text + "\" at " +
                                        example.Place.Text() + "; is it meant?");
    }

    TUses Forms, Aliases;
};

/// "MODIFIER" for "Modifier12 = ...".
std::string PlainKeyOf(const TLine& line) {
    std::string key = KeyOf(line);
    key.erase(key.find_last_not_of("0123456789") + 1);
    return key;
}

/// What single words and numbers the lines of a key hold, and how often.
class TVocabulary {
public:
    void Add(const TLine& line) {
        Uses[ValueOf(line)].push_back(line);
        ++Lines;
    }

    /// "UNITS" where all others say UNIT or LEADER.
    void AskForMisspelt() const {
        if (Lines < Many || Uses.size() * LeastExamples > Lines) return;
        std::vector<std::string_view> usual;
        for (const auto& [word, lines] : Uses)
            if (lines.size() >= LeastExamples && KindOf(word) == Word) usual.push_back(word);
        for (const auto& [word, lines] : Uses)
            if (const std::string perhaps = Perhaps(word, usual);
                lines.size() == 1 && KindOf(word) == Word && !perhaps.empty())
                Ask(lines[0].Place, "is \"" + lines[0].Text + "\" meant?" + perhaps);
    }

    /// A number that two have where all others have one of their own.
    void AskForCopies() const {
        if (Lines < Many || Uses.size() + 1 != Lines) return;
        for (const auto& [number, lines] : Uses)
            if (lines.size() == 2 && KindOf(number) == Number)
                Ask(lines[1].Place, "is \"" + lines[1].Text + "\" meant? " + lines[0].Place.Text() +
                                        " has it too, and all others have a number of their own");
    }

private:
    static constexpr std::size_t Many = 8;

    std::map<std::string, std::vector<TLine>> Uses;
    std::size_t Lines = 0;
};

/// The lines of one definition, beside each other.
void CheckDefinition(const std::vector<TLine>& lines) {
    constexpr std::string_view attributes = "$fa";
    std::map<std::string, TLine> numbered; ///< by the key and the name that stands first
    std::string kind;
    for (const TLine& line : lines) {
        if (line.Text.find('=') == std::string::npos) continue;
        const std::string key = PlainKeyOf(line), first = Split(ValueOf(line), '|')[0];
        if (!IsAlias(first)) continue;
        if (key == "KIND") kind = first;
        const bool isNumbered = KeyOf(line).size() > key.size();
        const auto [other, isNew] = numbered.emplace(key + first, line);
        if (isNumbered && !isNew && !(other->second.Place.Text() == line.Place.Text()))
            Ask(line.Place, "is \"" + line.Text + "\" meant? \"" + other->second.Text + "\" names the same");
        if (kind.starts_with(attributes) && first.starts_with(attributes) && !first.starts_with(kind))
            TNotedSlips::Add({line.Place, first + " is none of the values of " + kind});
    }
}

/// The rows of a table among the settings: "roeRetreatWill0 = 0|0|25|50|75|100" and its like.
void CheckRows(const std::vector<TLine>& rows) {
    const auto countOf = [](const TLine& row) { return Split(ValueOf(row), '|').size(); };
    std::map<std::size_t, std::size_t> counts;
    for (const TLine& row : rows) ++counts[countOf(row)];
    const auto usual = std::ranges::max_element(counts, {}, &std::pair<const std::size_t, std::size_t>::second);
    const auto isOfNumbers = [](const TLine& row) { return KindOf(Split(ValueOf(row), '|')[0]) == Number; };
    if (rows.size() <= LeastExamples || usual->second + 1 < rows.size() || usual->first == 1 ||
        !std::ranges::all_of(rows, isOfNumbers))
        return;
    for (const TLine& row : rows) {
        const std::vector<std::string> values = Split(ValueOf(row), '|');
        if (values.size() != usual->first)
            TNotedSlips::Add({row.Place, "this row has " + std::to_string(values.size()) +
                                             " values, and all others of its table " + std::to_string(usual->first)});
        for (const std::string& value : values)
            if (KindOf(value) == Word && !value.empty())
                TNotedSlips::Add({row.Place, "\"" + value + "\" is no number"});
    }
}

/// "CityPop4 = 19" between 85 and 370.
void AskForStep(const std::vector<TLine>& rows) {
    constexpr std::size_t many = 8;
    std::vector<const TLine*> falls;
    for (std::size_t i = 1; i < rows.size(); ++i) {
        const std::string before = ValueOf(rows[i - 1]), value = ValueOf(rows[i]);
        if (KindOf(before) != Number || KindOf(value) != Number || before.empty() || value.empty()) return;
        if (std::atoi(value.c_str()) < std::atoi(before.c_str())) falls.push_back(&rows[i]);
    }
    if (rows.size() >= many && falls.size() == 1)
        Ask(falls[0]->Place, "is \"" + falls[0]->Text + "\" meant? All others are higher than the one before them");
}

/// What the region files hold follows from the picture of the map.
constexpr std::string_view SettingFolder = "Settings/", ListFolder = "GameData/", RegionFolder = "GameData/Regions/",
                           ScriptFolders[] = {"Scripts/", "Includes/", "Events/"};

} // namespace

void CheckHabits(const std::map<std::string, std::vector<TLine>>& files) {
    std::map<std::string, THabit> ofLists, ofScripts;
    std::map<std::string, TVocabulary> vocabularies;
    std::map<std::string, std::vector<TLine>> tables; ///< of the settings
    std::set<std::string> known;                      // an inherited line counts once
    for (const auto& [name, lines] : files) {
        const auto isIn = [&, &name = name](std::string_view folder) { return name.starts_with(folder); };
        const bool isOfList = isIn(ListFolder);
        if (isOfList) CheckDefinition(lines);
        if (isIn(SettingFolder) && name.ends_with(".opt"))
            for (const TLine& line : lines)
                if (const std::size_t equals = line.Text.find('=');
                    equals != std::string::npos && !line.Text.starts_with("//"))
                    tables[name + PlainKeyOf(line)].push_back(line);
        if (!isOfList && std::ranges::none_of(ScriptFolders, isIn)) continue;
        for (const TLine& line : lines) {
            const std::size_t equals = line.Text.find('=');
            if (equals == std::string::npos || !known.insert(line.Place.Text() + line.Text).second) continue;
            const std::string key = PlainKeyOf(line), ofList = name.substr(0, name.rfind('/') + 1) + key;
            (isOfList ? ofLists[ofList] : ofScripts[key]).Add(line);
            // Two lists may share a folder.
            if (isOfList && !isIn(RegionFolder)) vocabularies[ofList + Path(name).extension().string()].Add(line);
        }
    }
    for (const auto& [key, habit] : ofLists) {
        habit.CheckForms();
        habit.CheckAliases();
    }
    for (const auto& [key, vocabulary] : vocabularies) {
        vocabulary.AskForMisspelt();
        vocabulary.AskForCopies();
    }
    for (const auto& [key, rows] : tables) {
        CheckRows(rows);
        AskForStep(rows);
    }
    for (const auto& [key, habit] : ofScripts) {
        habit.CheckAliases();
        habit.CheckOrder();
    }
}

} // namespace makegame
