// Finding the slips that only the game's own readers can see.
#include "makescenarios/Sources.h"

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
#include "platform/System.h"
#include "rules/UFactionDef.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"

#include <map>
#include <set>

namespace {

/// The players' own, which may be older than the game.
constexpr std::string_view OwnOptions[] = {"Settings/General.opt", "Settings/Display.opt"};

/// Whose value is the tag of a nation.
constexpr std::string_view KeysOfTags[] = {"NationTag", "FactionTag"};

/// A number outside would be taken, and make the thing vanish from its lists. The heads of data/lists/ tell what they
/// say.
constexpr struct {
    std::string_view Folder, Key;
    int Least, Most;
} Ranges[] = {
    {"Diplomacy", "Kind", 0, 4},       {"Factions", "Kind", 0, 3},   {"Merchandises", "Kind", 0, 4},
    {"Research", "Category", 0, 4},    {"Research", "Kind", 0, 1},   {"RgnDecisions", "Kind", 1, 3},
    {"RgnDecisions", "SubType", 0, 5}, {"Rulers", "Position", 0, 1}, {"Structures", "Kind", 0, 5},
    {"Units", "RaiseRule", 0, 9},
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
    std::set<std::string> Told;
    std::string ToldBefore;                        ///< by makegame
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

void HearKey(std::string_view path, std::string_view key, ValueWanted value) {
    if (path.empty()) return;
    ValueWanted& wanted = Reading.KeysByFile[std::string(path)][UpperCase(key)];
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
    Tell(Reading.File.empty() ? "data/lists"
                              : Reading.Sources->PlaceOf(Reading.File, LineOfKey(Reading.File, Reading.Key)),
         complaint);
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

void CheckLine(const std::string& path, int index, std::string_view line,
               const std::map<std::string, ValueWanted>& keysRead) {
    const std::string_view key = TFileParser::KeyOfLine(line),
                           value = Trim(TextBefore(TFileParser::ValueOfLine(line), "//"));
    if (key.empty() || key.starts_with("//")) return;
    if (ContainsText(value, ".sct")) Reading.Scripts += Concat(value, "\n");
    const std::string place = Reading.Sources->PlaceOf(path, index);
    const auto read = keysRead.find(UpperCase(key));
    if (read == keysRead.end()) return Tell(place, Concat("nothing reads the key ", key));
    const auto setting = std::ranges::find(Settings, key, &std::pair<std::string_view, ValueWanted>::first);
    const ValueWanted wanted =
        read->second == ValueWanted::Text && setting != std::end(Settings) ? setting->second : read->second;
    if (wanted == ValueWanted::Number && !value.empty() && StrToIntDef(value, NotANumber) == NotANumber)
        Tell(place, Concat(value, " is no number for ", key));
    if (wanted == ValueWanted::Flag && !value.empty() && value != "0" && value != "1")
        Tell(place, Concat(key, " is 1 for yes or 0 for no, and not ", value));
    if (wanted == ValueWanted::Text && key.ends_with("Color") && Contains(value, '|') && !IsColour(value))
        Tell(place, Concat(key, " is a colour, red|green|blue|alpha, each from 0 to 255"));
    for (const auto& range : Ranges)
        if (key == range.Key && ContainsStr(path, Concat('\\', range.Folder, '\\')))
            if (const int number = StrToIntDef(value, range.Least); number < range.Least || number > range.Most)
                Tell(place, Concat(key, " is ", range.Least, " to ", range.Most, ", and not ", number));
    if (key == "Attributes")
        NoteAttributes(value, place);
    else
        Reading.Values += Concat(value, "\n");
    if (Contains(KeysOfTags, key) && !FactionDefs.GetByTag(value)) Tell(place, Concat("no nation has the tag ", value));
}

void CheckLines() {
    for (const auto& [path, keysRead] : Reading.KeysByFile) {
        if (Contains(OwnOptions, ShownPath(path)) || path.ends_with(".csv")) continue;
        const DataFile file(path); // with its aliases replaced
        const Lines& lines = file.GetLines();
        for (int line = 0; line < CountOf(lines); ++line) CheckLine(path, line, lines[line], keysRead);
    }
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

} // namespace

void Tell(const std::string& place, std::string_view complaint) {
    const std::string slip = Concat(place, ": ", complaint);
    if (ContainsStr(Reading.ToldBefore, Concat(place, ": "))) return;
    if (Reading.Told.insert(slip).second) platform::PrintError(slip);
}

int CountToldSlips() {
    return CountOf(Reading.Told);
}

TSources::TSources() {
    Reading.ToldBefore = Join(ReadLines(JoinPath(GameFolder(), ".slips")).value_or(Lines{}), "\n");
    for (const std::string& row : ReadLines(JoinPath(GameFolder(), ".sources")).value_or(Lines{})) {
        TSource& source = Files[std::string(GetField(row, 1, ';'))];
        source.File = GetField(row, 2, ';');
        for (Fields fields(Trim(GetField(row, 3, ';')), ' '); !fields.AtEnd();)
            source.Lines.push_back(fields.NextInt());
    }
}

std::string TSources::PlaceOf(std::string_view path, int line) const {
    const std::string shown = ShownPath(path);
    const auto found = Files.find(shown);
    if (found == Files.end() || !IsIndexOf(line, found->second.Lines)) return Concat(shown, ':', line + 1);
    return Concat("data/", found->second.File, ':', found->second.Lines[line]);
}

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
    for (const TResearchDef* research : ResearchDefs)
        if (NeedsItself(*research))
            Tell(PlaceOfResearch(research->UID, "RIMustMaster"), Concat(research->Name, " needs itself"));
    return true;
}

void NoteWhatScriptsName(std::string_view line) {
    Reading.Values += Concat(line, "\n");
    if (const std::string_view word = KeywordOf(line); word.ends_with(".sct")) Reading.Scripts += Concat(word, "\n");
}

void WarnOfUnusedAttributes() {
    for (const auto& [attribute, place] : Reading.Attributes)
        if (!IsAskedByTheRules(attribute) && !ContainsText(Reading.Values, attribute))
            platform::PrintError(Concat(place, ": nothing asks for the attribute ", attribute));
}

void CheckEventFiles(const TSources& sources, const Lines& scenarios) {
    for (const std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) {
        const std::string_view file = ExtractFileName(path);
        const std::string scenario = Concat(StripLastExtension(file), ".", ScenarioExt);
        const auto isOurs = [&](const std::string& name) { return SameText(name, scenario); };
        if (std::ranges::any_of(scenarios, isOurs) || ContainsText(Reading.Scripts, file)) continue;
        Tell(sources.PlaceOf(path, 0), Concat("nothing runs these events; no scenario has the ScenName ", scenario));
    }
}
