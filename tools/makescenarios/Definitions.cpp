// What the readers of the data files ask for shows which keys and values nobody could use.
#include "makescenarios/Definitions.h"

#include "factions/politics/UResearchDef.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UGuard.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UKeyListener.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "makegame/Nearest.h"
#include "rules/UAbilityTypes.h"
#include "rules/UFactionDef.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

#include <map>
#include <set>

namespace {

/// The players' own, which may be older than the game.
constexpr std::string_view OwnOptions[] = {"Settings/General.opt", "Settings/Display.opt"};

/// In the game's folder.
constexpr std::string_view KeyListName = "Keys.txt";

/// Whose value is the tag of a nation.
constexpr std::string_view KeysOfTags[] = {"NationTag", "FactionTag"};

constexpr std::string_view KeysOfTexts[] = {"Name", "ShortName", "Title", "Text"};

/// A number outside would be taken, and make the thing vanish from its lists. The heads of data/lists/ tell what they
/// say.
constexpr struct {
    std::string_view Folder, Key;
    int Least, Most;
} Ranges[] = {
    {"Diplomacy", "Kind", 0, 4},
    {"Factions", "Kind", 0, 3},
    {"Merchandises", "Kind", 0, 4},
    {"Research", "Category", 0, 4},
    {"Research", "Kind", 0, 1},
    {"RgnDecisions", "Kind", 1, 3},
    {"RgnDecisions", "SubType", 0, 5},
    {"Rulers", "Position", 0, 1},
    {"Structures", "Kind", 0, 5},
    {"Units", "RaiseRule", 0, 9},
    {"Abilities", "Kind", 0, AbilityKind::Count - 1},
    {"Models", "LeaderRank", 0, 3},
    {"Models", "Hits", 1, 99},
    {"Rulers", "Imperialism", 0, 9},
    {"Rulers", "Diplomacy", 0, 9},
    {"Rulers", "Administration", 0, 9},
    {"Rulers", "RemChanceEndDate", 0, 100},
    {"RgnDecisions", "BaseSuccess", 0, 100},
    {"RgnDecisions", "Effect_*Mod", -100, 100},
    {"RgnDecisions", "Effect_*Change", -100, 100},
    {"RgnDecisions", "Effect_*Chance", 0, 100},
    {"RgnDecisions", "Effect_*Cap", 0, 100},
    {"RgnDecisions", "M*CP", 0, 101},
    {"RgnDecisions", "M*Control", 0, 100},
    {"RgnDecisions", "M*Loyalty", 0, 100},
    {"RgnDecisions", "DevLevel*", 0, 100},
    {"Research", "BasePerc", 0, 100},
    {"BattlePlans", "SuccessBase", 0, 100},
    {"FacAttOverride", "Priority", 0, 10},
    {"MapAleas", "TurnProba", 0, 100},
    {"MapAleas", "RegionProba", 0, 100},
    {"MapAleas", "MinWeather", 0, 4},
    {"MapAleas", "Effect_*Perc", 0, 100},
    {"Merchandises", "PercentUse", 0, 100},
    {"Merchandises", "MilitaryUsage", 0, 100},
    {"Settings", "YearFirstTurn", 1, 9999},
    {"Settings", "dipCrisisMinChance", 0, 100},
    {"Settings", "expAutoGainXPChance", 0, 100},
    {"Settings", "popRebelsJoinChance", 0, 100},
    {"Settings", "sieWagonDepotProtectChance", 0, 100},
    {"Settings", "rulSupply", 0, 3},
    {"Settings", "rulNationalMorale", -1, 3},
    {"Settings", "rulOpReserve", 0, 3},
    {"Settings", "rulRandomGenerals", 0, 3},
    {"Settings", "rulForeignEntry", 0, 3},
    {"Settings", "rulAutoGarrison", 0, 2},
    {"Settings", "rulActivationLevel", 0, 3},
    {"Settings", "rulEngagementPts", 0, 1},
    {"Settings", "rulEconomyMode", 0, 2},
    {"Settings", "rulCommerceMode", 0, 2},
    {"Settings", "rulColonialMode", 0, 2},
    {"Settings", "rulDiplomacyMode", 0, 2},
    {"Settings", "rulSocialMode", 0, 2},
    {"Settings", "rulPoliticalMode", 0, 2},
    {"Settings", "rulExploration", 0, 2},
    {"Settings", "rulStratRedeploy", 0, 2},
    {"Settings", "rulCommandChain", 0, 2},
    {"Settings", "rulAirRules", 0, 1},
    {"Settings", "rulPowerUsage", 0, 1},
    {"Settings", "rulUnitMaintainance", 0, 1},
    {"Settings", "rulRecoverHit", 0, 2},
};

constexpr bool IsNumberKind(std::string_view kind) {
    return kind == "Int" || kind == "Checked" || kind == "Positive" || kind == "Short";
}

constexpr ValueWanted WantedBy(std::string_view kind) {
    return IsNumberKind(kind) ? ValueWanted::Number : kind == "Flag" ? ValueWanted::Flag : ValueWanted::Text;
}

constexpr std::pair<std::string_view, ValueWanted> Settings[] = {
#define SETTING(kind, key, ...) {#key, WantedBy(#kind)},
#include "foundation/keys/Base.inc"
#include "settings/keys/All.inc"
#undef SETTING
};

/// Attributes for which the game's code asks, without their stars and numbers.
constexpr std::string_view AttributesOfTheRules[] = {
#include "AttributesOfTheRules.inc"
};

/// What the readers of the data files do, and say.
struct {
    std::map<std::string, std::map<std::string, ValueWanted>> KeysByFile;
    std::string File, Key; ///< the last that was asked for
    const TSources* Sources = nullptr;
    struct TComplaint {
        std::string File, Text;
        int Line;
    };
    std::vector<TComplaint> Complaints;          ///< of the readers
    std::map<std::string, std::string> Spelling; ///< of the keys, by their capitals
    /// By folder and key, with the place of each.
    std::map<std::string, std::map<std::string, int>> Numbers;
    std::string Scripts;                           ///< the values and lines that name one
    std::map<std::string, std::string> Attributes; ///< of the definitions, with the place that gives it first
    std::string Values;                            ///< all other values and lines, which may ask for an attribute
} Reading;

int LineOfKey(std::string_view path, std::string_view key) {
    const Lines lines = ReadLines(path).value_or(Lines{});
    const auto found = std::ranges::find_if(
        lines, [&](const std::string& line) { return SameText(TFileParser::KeyOfLine(line), key); });
    return found == lines.end() ? 0 : static_cast<int>(found - lines.begin());
}

/// Of two numbered keys the reader has asked for the one behind the last.
int LineOfValue(std::string_view path, std::string_view key) {
    if (const int line = LineOfKey(path, key); line > 0 || key.empty() || key.back() < '1' || key.back() > '9')
        return line;
    std::string before(key);
    --before.back();
    return LineOfKey(path, before);
}

void HearKey(std::string_view path, std::string_view key, ValueWanted value) {
    if (path.empty()) return;
    ValueWanted& wanted = Reading.KeysByFile[std::string(path)][UpperCase(key)];
    Reading.Spelling.emplace(UpperCase(key), key);
    if (value != ValueWanted::Text) wanted = value;
    Reading.File = path;
    Reading.Key = key;
}

/// A reader complains of a value right after it has asked for it. What is said after the summary of a list concerns the
/// list as a whole.
void HearComplaint(LogLevel level, LogChannel, std::string_view line) {
    if (level < Error) return Reading.File.clear();
    if (!Reading.File.empty() && Contains(OwnOptions, ShownPath(Reading.File))) return;
    // Makers need neither the name of the operation nor the path of the file that was made.
    if (const std::size_t blank = line.find(' '); line.substr(0, blank).find('.') != line.npos)
        line.remove_prefix(blank);
    const std::string_view complaint = Trim(line.substr(0, line.find(" in file ")));
    if (Reading.File.empty()) return Tell("data/lists", complaint);
    const int valueLine = LineOfValue(Reading.File, Reading.Key);
    Reading.Complaints.push_back(
        {Reading.File, Concat(complaint, valueLine > 0 ? "" : Concat(" (", Reading.Key, ")")), valueLine});
}

/// What stands behind an attribute may name another one.
void NoteAttributes(std::string_view value, const std::string& place) {
    for (const std::string_view entry : Fields(value)) {
        const std::string_view attribute = TextBefore(entry, " ");
        if (attribute.starts_with('*')) Reading.Attributes.emplace(attribute, place);
        Reading.Values += Concat(entry.substr(attribute.size()), "\n");
    }
}

bool IsAskedByTheRules(std::string_view attribute) {
    std::string name(attribute);
    std::erase_if(name, [](char c) { return Contains(std::string_view("*0123456789"), c); });
    return std::ranges::any_of(AttributesOfTheRules, [&](std::string_view asked) { return SameText(asked, name); });
}

/// "84|96|124|255"
bool IsColour(std::string_view text) {
    int parts = 0;
    for (Fields fields(text); !fields.AtEnd(); ++parts)
        if (const int part = StrToIntDef(fields.Next(), -1); part < 0 || part > 255) return false;
    return parts == 4;
}

bool IsIn(std::string_view folder, std::string_view path) {
    return ContainsStr(path, Concat('\\', folder, '\\'));
}

/// "Effect_*Mod" stands for all keys that begin and end so.
bool Fits(std::string_view key, std::string_view pattern) {
    const std::string_view start = TextBefore(pattern, "*"),
                           end = pattern.substr(std::min(start.size() + 1, pattern.size()));
    return start == pattern ? SameText(key, pattern) : StartsWithText(key, start) && key.ends_with(end);
}

/// What the key takes, when the value is none of it.
std::string ExpectationOf(std::string_view path, std::string_view key, std::string_view value, ValueWanted wanted) {
    if (wanted == ValueWanted::Flag && value != "0" && value != "1") return "1 for yes or 0 for no";
    if (wanted == ValueWanted::Text && key.ends_with("Color") && !IsColour(value))
        return "a colour, red|green|blue|alpha, each from 0 to 255";
    const int number = StrToIntDef(value, NotANumber);
    if (wanted == ValueWanted::Number && number == NotANumber) return "a number";
    for (const auto& range : Ranges)
        if (Fits(key, range.Key) && IsIn(range.Folder, path) && number != NotANumber &&
            (number < range.Least || number > range.Most))
            return Concat(range.Least, " to ", range.Most);
    return {};
}

/// "FactionTagMustBe" has "Faction", "Tag" and "Must", and "Be" is too short.
std::vector<std::string_view> LongWordsOf(std::string_view key) {
    constexpr std::size_t leastLetters = 3;
    std::vector<std::string_view> words;
    for (std::size_t start = 0, end = 0; start < key.size(); start = end) {
        end = start + 1;
        while (end < key.size() && key[end] >= 'a' && key[end] <= 'z') ++end;
        if (end - start >= leastLetters) words.push_back(key.substr(start, end - start));
    }
    return words;
}

/// Those that share most words with the key, which somebody has guessed.
std::string KeysLike(std::string_view key, const std::vector<std::string_view>& keys) {
    constexpr int most = 6;
    const std::vector<std::string_view> words = LongWordsOf(key);
    const auto likeness = [&](std::string_view known) {
        return std::ranges::count_if(words, [&](std::string_view word) { return ContainsText(known, word); });
    };
    std::ptrdiff_t best = 1;
    for (const std::string_view known : keys) best = std::max(best, likeness(known));
    std::string like;
    int count = 0;
    for (const std::string_view known : keys)
        if (likeness(known) == best && count++ < most) like += Concat(like.empty() ? "; there are " : ", ", known);
    return Concat(like, "; ", KeyListName, " in the game's folder lists all");
}

std::string WhyNobodyReads(std::string_view key, const std::map<std::string, ValueWanted>& keysRead) {
    const std::size_t digits = key.find_last_not_of("0123456789") + 1;
    if (digits < key.size() && keysRead.contains(UpperCase(Concat(key.substr(0, digits), "0"))))
        return ": such keys are numbered without a gap";
    std::vector<std::string_view> keys;
    for (const auto& [known, kind] : keysRead) keys.push_back(Reading.Spelling[known]);
    const std::string perhaps = makegame::Perhaps(key, keys);
    return perhaps.empty() ? KeysLike(key, keys) : perhaps;
}

/// The last number of a line as it is written: "ModelType0 = $mdlFrigate|3".
void NoteCount(const std::string& path, int index, std::string_view line) {
    const std::size_t bar = line.rfind('|');
    const int count = bar == line.npos ? NotANumber : StrToIntDef(Trim(line.substr(bar + 1)), NotANumber);
    if (count == NotANumber) return;
    const std::string_view key = TFileParser::KeyOfLine(line);
    Reading.Numbers[Concat(ExtractFileDir(path), ' ', key.substr(0, key.find_last_not_of("0123456789") + 1))].emplace(
        Reading.Sources->PlaceOf(path, index), count);
}

void CheckLine(const std::string& path, int index, std::string_view line, std::string_view written,
               const std::map<std::string, ValueWanted>& keysRead) {
    const std::string_view key = TFileParser::KeyOfLine(line),
                           value = Trim(TextBefore(TFileParser::ValueOfLine(line), "//"));
    if (key.empty() || key.starts_with("//")) return;
    if (ContainsText(value, ".sct")) Reading.Scripts += Concat(value, "\n");
    const std::string place = Reading.Sources->PlaceOf(path, index);
    const auto read = keysRead.find(UpperCase(key));
    if (read == keysRead.end())
        return Tell(place, Concat("nothing reads the key ", key, WhyNobodyReads(key, keysRead)));
    const auto setting = std::ranges::find(Settings, key, &std::pair<std::string_view, ValueWanted>::first);
    const ValueWanted wanted =
        read->second == ValueWanted::Text && setting != std::end(Settings) ? setting->second : read->second;
    if (const std::string expected = ExpectationOf(path, key, value, wanted); !expected.empty()) {
        Reading.Sources->NoteSpoilt(path);
        Tell(place, Concat(key, " is ", expected, ", and not \"", value, "\""));
    } else if (const int number = StrToIntDef(value, NotANumber);
               wanted == ValueWanted::Number && !ContainsStr(written, "$")) // that of an alias says nothing
        Reading.Numbers[Concat(ExtractFileDir(path), ' ', key)].emplace(place, number);
    if (Contains(KeysOfTexts, key)) NoteLength(Concat(ExtractFileDir(path), ' ', key), place, value);
    if (key == "Attributes" || key == "ElectionAttributes")
        NoteAttributes(value, place);
    else
        Reading.Values += Concat(value, "\n");
    if (Contains(KeysOfTags, key) && !FactionDefs.GetByTag(value))
        TellOnce(place, Concat("no nation has the tag ", value));
}

void CheckWhole(const std::string& path, const DataFile& file) {
    if (IsIn("Units", path) && !file.Has("ModelType0"))
        Tell(Reading.Sources->PlaceOf(path, 0), "a unit is made of models, and needs a ModelType0");
    if (IsIn("Units", path) && Trim(GetField(file.Text("ModelType0"), 2)) == "0")
        Tell(Reading.Sources->PlaceOf(path, file.LineOf("ModelType0")), "a unit has at least one element of its model");
    constexpr std::pair<std::string_view, std::string_view> dates[] = {
        {"StartDate", "AbsEndDate"}, {"StartDate", "EndDate"}, {"DateIn", "DateOut"}};
    for (const auto& [first, last] : dates)
        if (const std::string start = file.Text(first), end = file.Text(last); !end.empty() && start > end)
            Tell(Reading.Sources->PlaceOf(path, file.LineOf(first)),
                 Concat(first, " is ", start, ", and ", last, ' ', end, " lies before it"));
}

bool HasToldLine(const std::string& path) {
    for (int line = 0; line < CountOf(ReadLines(path).value_or(Lines{})); ++line)
        if (IsTold(Reading.Sources->PlaceOf(path, line))) return true;
    return false;
}

void CheckLines() {
    const auto keysByFile = Reading.KeysByFile; // checking them asks for more
    for (const auto& [path, keysRead] : keysByFile) {
        if (Contains(OwnOptions, ShownPath(path)) || path.ends_with(".csv")) continue;
        const DataFile file(path); // with its aliases replaced
        const Lines& lines = file.GetLines();
        const Lines written = ReadLines(path).value_or(Lines{});
        for (int line = 0; line < CountOf(lines); ++line) CheckLine(path, line, lines[line], written[line], keysRead);
        if (!ContainsStr(path, "GameData")) continue;
        for (int line = 0; line < CountOf(written); ++line) NoteCount(path, line, written[line]);
        CheckWhole(path, file);
    }
    // What a reader says of a line that is told already, or of a file whose line it can't tell, follows from that.
    for (const auto& [path, text, line] : Reading.Complaints) {
        const std::string place = Reading.Sources->PlaceOf(path, line);
        if (!IsTold(place) && (line > 0 || !HasToldLine(path))) Tell(place, text);
        Reading.Sources->NoteSpoilt(path);
    }
}

/// For makers: what each list and each file of settings can say.
void WriteKeys() {
    std::map<std::string, std::set<std::string>> keysBySource;
    for (const auto& [path, keysRead] : Reading.KeysByFile) {
        const std::string place = Reading.Sources->PlaceOf(path, 0);
        if (!place.starts_with("data/lists/")) continue;
        for (const auto& [key, wanted] : keysRead) {
            const std::size_t digits = key.find_last_not_of("0123456789") + 1;
            const bool isCounted = digits < key.size() && keysRead.contains(Concat(key.substr(0, digits), "0"));
            if (isCounted && !key.ends_with("0")) continue;
            constexpr std::string_view kinds[] = {"", " (a number)", " (1 or 0)"};
            const int kind = wanted == ValueWanted::Number ? 1 : wanted == ValueWanted::Flag ? 2 : 0;
            keysBySource[std::string(TextBefore(place, ":"))].insert(
                Concat("  ", Reading.Spelling[key], isCounted ? " ..." : "", kinds[kind]));
        }
    }
    Lines lines{"The keys that a block of each list may have. Those that count go on with 1, 2 and so on."};
    for (const auto& [source, keys] : keysBySource) {
        lines.push_back("");
        lines.push_back(source);
        lines.insert(lines.end(), keys.begin(), keys.end());
    }
    if (!WriteLines(JoinPath(GameFolder(), KeyListName), lines)) Tell(std::string(KeyListName), "can't be written");
}

/// The line with the key in the file that defines the research.
std::string PlaceOfResearch(int uid, std::string_view key) {
    for (const std::string& path : FindFiles(JoinPath(ResearchFolder, "*.res")))
        if (DataFile(path).Int("UID", NoUID) == uid) return Reading.Sources->PlaceOf(path, LineOfKey(path, key));
    return "data/lists/Research.txt";
}

/// Whether the research can only be mastered after itself.
bool NeedsItself(const TResearchDef& research) {
    TIntList needed = research.GetPrerequisites();
    for (int index = 0; index < CountOf(needed); ++index) {
        if (needed[index] == research.UID) return true;
        const TResearchDef* def = ResearchDefs.TryGet(needed[index]);
        if (!def) continue;
        for (const int uid : def->GetPrerequisites())
            if (!Contains(needed, uid)) needed.push_back(uid);
    }
    return false;
}

/// The markets, or the lands for colonies: an area in each line, and the regions that serve it.
void CheckAreas(const TSources& sources, const std::string& path, bool areMarkets) {
    const Lines lines = ReadLines(path).value_or(Lines{});
    for (int line = 0; line < CountOf(lines); ++line) {
        std::string areas = lines[line];
        if (Trim(areas).empty()) continue;
        const bool isParted = std::ranges::count(areas, '$') <= std::ranges::count(areas, '|') + 1;
        TFileParser::ParseLine(areas);
        Fields fields(areas);
        bool isSound = isParted && Areas.IsArea(fields.NextInt(NotANumber)) && !fields.AtEnd();
        while (!fields.AtEnd()) {
            const int region = fields.NextInt(NotANumber);
            isSound &= RegionDefs.IsRegion(region);
            if (isSound && areMarkets && RegionDefs.IsLandRegion(region))
                Ask(sources.PlaceOf(path, line),
                    Concat("is ", RegionDefs.Get(region)->Name, " meant? Merchant ships serve a market from a sea"));
        }
        if (!isSound)
            Tell(sources.PlaceOf(path, line),
                 areMarkets ? "expected an area and its seas, as in $areaMainland|$rgnEastWater|$rgnWestWater"
                            : "expected an area and its capital, as in $areaMainland|$rgnKelder");
    }
}

/// Whether the file holds the events of one of the scenarios: the two have the same name.
bool IsHistoryOfAny(std::string_view events, const Lines& scenarios) {
    return std::ranges::any_of(scenarios, [&](const std::string& scenario) {
        return SameText(FileNameNoExt(events), FileNameNoExt(scenario));
    });
}

} // namespace

bool LoadChecked(const TSources& sources) {
    const TQuietDisplay display;
    const OnExit endListening([] {
        SetLogListener(nullptr);
        SetKeyListener(nullptr);
    });
    Reading.Sources = &sources;
    SetKeyListener(HearKey);
    SetLogListener(HearComplaint);
    if (!LoadStartupSettings()) return false;
    const ScopedValue complaintsAreErrors(FullDebug, true);
    if (!LoadDefinitions()) return false;
    CheckLines();
    WriteKeys();
    for (const TResearchDef* research : ResearchDefs)
        if (NeedsItself(*research))
            Tell(PlaceOfResearch(research->UID, "RIMustMaster"), Concat(research->Name, " needs itself"));
    CheckAreas(sources, JoinPath(EcoDataFolder, "TradeAreas.ini"), true);
    CheckAreas(sources, JoinPath(ColonialDataFolder, "ColonialAreas.ini"), false);
    return true;
}

void NoteWhatScriptsName(std::string_view line) {
    Reading.Values += Concat(line, "\n");
    if (const std::string_view word = KeywordOf(line); word.ends_with(".sct")) Reading.Scripts += Concat(word, "\n");
}

void NoteNumberInScript(const std::string& place, std::string_view line) {
    const std::string_view value = TFileParser::ValueOfLine(line);
    const int number = StrToIntDef(value.substr(value.find_last_of("|;") + 1), NotANumber);
    constexpr int allThereIs[] = {-999, 999, 1000, NotANumber};
    if (!Contains(allThereIs, number)) Reading.Numbers[Concat("Scripts ", KeywordOf(line))].emplace(place, number);
}

void WarnOfOddNumbers() {
    constexpr int none = -1;
    constexpr std::size_t few = 8, many = 64;
    for (const auto& [key, numbers] : Reading.Numbers) {
        if (numbers.size() < 2) continue;
        const int farAbove = numbers.size() < few ? 100 : numbers.size() < many ? 8 : 4;
        std::vector<int> sorted;
        for (const auto& [place, number] : numbers) sorted.push_back(number);
        std::ranges::sort(sorted);
        const int least = sorted[0], second = sorted[1], last = sorted.back(), lastButOne = *(sorted.end() - 2);
        // What changes a stock gives and takes.
        const bool mayTake = key.starts_with("Scripts Change") || key.starts_with("Scripts Chg");
        const bool isFirstOdd = numbers.size() >= few && least < (mayTake ? -last : none) && second >= none,
                   isLastOdd = lastButOne > 0 && last / farAbove >= lastButOne;
        for (const auto& [place, number] : numbers)
            if ((isFirstOdd && number == least) || (isLastOdd && number == last))
                Ask(place, Concat("is ", number, " meant? All others have ", isFirstOdd ? second : least, " to ",
                                  isLastOdd ? lastButOne : last, " for ", key.substr(key.find(' ') + 1)));
    }
}

void WarnOfUnusedAttributes() {
    for (const auto& [attribute, place] : Reading.Attributes)
        if (!IsAskedByTheRules(attribute) && !ContainsText(Reading.Values, attribute))
            Ask(place, Concat("nothing asks for the attribute ", attribute));
}

void CheckEventFiles(const TSources& sources, const Lines& scenarios) {
    for (const std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) {
        if (IsHistoryOfAny(path, scenarios) || ContainsText(Reading.Scripts, ExtractFileName(path))) continue;
        Tell(sources.PlaceOf(path, 0),
             Concat("nothing runs these events; no scenario has the ScenName ", FileNameNoExt(path), ".", ScenarioExt));
    }
}
