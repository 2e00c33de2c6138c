// What a key holds shows in the other lines that have it. Whoever writes something of another kind is told, with one of
// them as the example: a unit where all others name a model, a word among numbers, a model without its count.
#include "makegame/GameFolder.h"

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

/// "$mdl" for $mdlLineInfantry.
std::string KindOf(const std::string& part) {
    if (!part.empty() && part.find_first_not_of("-/0123456789") == std::string::npos)
        return std::string(part.find('/') == std::string::npos ? Number : Date);
    if (IsKeyOfText(part)) return std::string(KeyOfText);
    if (!IsAlias(part) || !IsName(part.substr(1))) return std::string(Word);
    const auto isCapital = [](char character) { return character >= 'A' && character <= 'Z'; };
    const std::string kind(part.begin(), std::ranges::find_if(part, isCapital));
    if (kind != "$fa" || kind == part) return kind;
    return {part.begin(), std::find_if(part.begin() + kind.size() + 1, part.end(), isCapital)}; // a value of $faTech
}

/// A plain number will do for an alias.
bool Suits(const std::string& kind, const std::string& usual) {
    return kind == usual || (kind == Number && IsAlias(usual));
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

/// The lines that have the same key, by what they hold.
class THabit {
public:
    void Add(const TLine& line) {
        std::string value = WithoutComment(line.Text.substr(line.Text.find('=') + 1));
        std::ranges::replace(value, ';', '|');
        TKinds kinds, aliases;
        for (const std::string& part : Split(value, '|')) kinds.push_back(KindOf(part));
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
                    TNotedSlips::Add({line.Place, line.Text + " is of another kind than \"" + example.Text + "\" at " +
                                                      example.Place.Text()});
    }

    TUses Forms, Aliases;
};

constexpr std::string_view ListFolder = "GameData/", ScriptFolders[] = {"Scripts/", "Includes/", "Events/"};

} // namespace

void CheckHabits(const std::map<std::string, std::vector<TLine>>& files) {
    std::map<std::string, THabit> ofLists, ofScripts;
    std::set<std::string> known; // an inherited line counts once
    for (const auto& [name, lines] : files) {
        const auto isIn = [&, &name = name](std::string_view folder) { return name.starts_with(folder); };
        const bool isOfList = isIn(ListFolder);
        if (!isOfList && std::ranges::none_of(ScriptFolders, isIn)) continue;
        for (const TLine& line : lines) {
            const std::size_t equals = line.Text.find('=');
            if (equals == std::string::npos || !known.insert(line.Place.Text() + line.Text).second) continue;
            std::string key = UpperCased(Trimmed(line.Text.substr(0, equals)));
            key.erase(key.find_last_not_of("0123456789") + 1); // Modifier0, Modifier1 ...
            (isOfList ? ofLists[name.substr(0, name.rfind('/') + 1) + key] : ofScripts[key]).Add(line);
        }
    }
    for (const auto& [key, habit] : ofLists) {
        habit.CheckForms();
        habit.CheckAliases();
    }
    for (const auto& [key, habit] : ofScripts) {
        habit.CheckAliases();
        habit.CheckOrder();
    }
}

} // namespace makegame
