// Finding the slips in scripts.
#include "makescenarios/Scripts.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"

namespace {

bool IsInclude(std::string_view word) {
    return word.ends_with(".inc") || word.ends_with(".sct");
}

std::string_view EventOf(std::string_view line) {
    return Trim(GetField(TFileParser::ValueOfLine(line), 1, '|'));
}

void AddScript(const TSources& sources, std::string_view path, int depth, std::vector<TScriptLine>& script) {
    if (depth > incMaxNumber) return; // the script that includes itself is refused when it runs
    const Lines lines = ReadLines(path).value_or(Lines{});
    for (int line = 0; line < CountOf(lines); ++line) {
        const std::string_view word = KeywordOf(lines[line]);
        const std::string included = JoinPath(word.ends_with(".sct") ? EventsFolder : IncludesFolder, word);
        const bool isInclude = IsInclude(word) && FileExists(included);
        if (isInclude) AddScript(sources, included, depth + 1, script);
        script.push_back({isInclude ? "" : lines[line], sources.PlaceOf(path, line)});
    }
}

// --- The order of an event's lines

/// Follows a script from event to event.
class TEventReader {
public:
    void Read(const TScriptLine& line) {
        const std::string_view word = KeywordOf(line.Text);
        const TKeyword* keyword = FindKeyword(word);
        if (!keyword || IsInclude(word)) return;
        const auto is = [&](std::string_view name) { return SameText(word, name); };
        if (is("StartEvent")) {
            Begin(line);
        } else if (is("EndEvent")) {
            End(line);
        } else if (is("Conditions")) {
            Enter(line, Sections::Conditions);
        } else if (is("Actions")) {
            Enter(line, Sections::Actions);
        } else {
            CheckPlace(line, *keyword);
        }
    }

    void Finish() const {
        if (Section != Sections::Outside) Tell(Start, Concat("the event ", Event, " has no EndEvent"));
    }

private:
    enum class Sections { Outside, Head, Conditions, Actions };

    void Begin(const TScriptLine& line) {
        Finish();
        Event = EventOf(line.Text);
        Start = line.Place;
        Section = Sections::Head;
        const auto [known, isNew] = Known.emplace(UpperCase(Event), line.Place);
        // An include may begin it for one nation after the other.
        if (!isNew && known->second != line.Place)
            Tell(line.Place, Concat("the event ", Event, " is already begun at ", known->second));
    }

    void End(const TScriptLine& line) {
        if (Section == Sections::Outside) Tell(line.Place, "this EndEvent ends no event");
        if (Section == Sections::Head || Section == Sections::Conditions)
            Tell(Start, Concat("the event ", Event, " has no Actions, so it does nothing"));
        Section = Sections::Outside;
    }

    void Enter(const TScriptLine& line, Sections section) {
        if (Section == Sections::Outside) return Tell(line.Place, "this line stands in no event");
        if (Section >= section) Tell(line.Place, "an event has its Conditions once, and then its Actions");
        Section = section;
    }

    void CheckPlace(const TScriptLine& line, const TKeyword& keyword) const {
        if (keyword.Runs == Nowhere || keyword.Runs == Anywhere) return;
        const auto complain = [&](std::string_view what) { Tell(line.Place, Concat(keyword.Name, " ", what)); };
        if (Section == Sections::Outside) return complain("stands in no event");
        if (keyword.Runs == InEvent) return;
        if (Section == Sections::Head) return complain("stands before the Conditions and Actions of its event");
        if (Section == Sections::Conditions && !(keyword.Runs & InConditions))
            return complain("is no condition, and belongs behind Actions");
        if (Section == Sections::Actions && !(keyword.Runs & InActions))
            complain("is a condition, and belongs behind Conditions");
    }

    Sections Section = Sections::Outside;
    std::string Event, Start;
    std::map<std::string, std::string> Known;
};

// --- What the keywords complain of

struct TSlip {
    int Line; ///< of the script, or -1
    std::string Text;
};

/// "Line 705:  => ..." of the report.
std::vector<TSlip> SlipsIn(const Lines& report) {
    constexpr std::string_view start = "Line ", mark = "=>";
    std::vector<TSlip> slips;
    for (const std::string& entry : report) {
        const std::size_t text = entry.find(mark);
        if (text == entry.npos || ContainsStr(entry, "=> Unknown keyword")) continue; // they are told with the words
        const int line = entry.starts_with(start) ? StrToIntDef(TextBefore(entry.substr(start.size()), ":"), -1) : -1;
        slips.push_back({line, std::string(Trim(entry.substr(text + mark.size())))});
    }
    return slips;
}

void TellSlip(const TSlip& slip, const std::vector<TScriptLine>& script) {
    Tell(IsIndexOf(slip.Line, script) ? script[slip.Line].Place : "data/scenarios", slip.Text);
}

/// Three capitals, but for the options of some keywords, and what the events of research and treaties write for a tag.
bool LooksLikeTag(std::string_view text) {
    constexpr std::string_view others[] = {
        FactionTag::Common, "XXX", "YYY", "NOT", "ALL", "MAP", "REG", "AIR", "NAV", "GHQ"};
    return text.size() == 3 && std::ranges::all_of(text, [](char c) { return c >= 'A' && c <= 'Z'; }) &&
           !Contains(others, text);
}

/// Whose parameters are names and texts, which may be three capitals as well.
constexpr std::string_view FreeTexts[] = {"SetName",    "ShortName",       "Text",         "FlavorName",
                                          "GMEParam",   "PlannedCityName", "ScenDispName", "ScenText",
                                          "GenTextMsg", "PopUpText",       "SetActorPool", "ObsoleteModelGen"};

void CheckWords(const TSources& sources, const std::string& path) {
    const Lines lines = ReadLines(path).value_or(Lines{});
    for (int line = 0; line < CountOf(lines); ++line) {
        NoteWhatScriptsName(lines[line]);
        const std::string_view word = KeywordOf(lines[line]);
        if (!word.empty() && !IsInclude(word) && !FindKeyword(word))
            Tell(sources.PlaceOf(path, line), Concat("there is no keyword ", word));
        const auto isWord = [&](std::string_view text) { return SameText(text, word); };
        if (word.empty() || IsInclude(word) || std::ranges::any_of(FreeTexts, isWord)) continue;
        const std::string value = ReplaceEach(TextBefore(TFileParser::ValueOfLine(lines[line]), "//"), ";", "|");
        for (Fields fields(value); !fields.AtEnd();)
            if (const std::string_view tag = Trim(fields.Next()); LooksLikeTag(tag) && !FactionDefs.GetByTag(tag))
                Tell(sources.PlaceOf(path, line), Concat("no nation has the tag ", tag));
    }
}

// --- Trying events out

/// Whether the event has tried to select something before that line.
bool HasSelected(const std::vector<TScriptLine>& script, int line) {
    for (; line >= 0; --line) {
        const std::string_view word = KeywordOf(script[line].Text);
        if (SameText(word, "StartEvent")) return false;
        const auto begins = [&](std::string_view start) { return StartsWithText(word, start); };
        if (begins("Sel") || begins("Pick") || begins("Restore") || ContainsText(script[line].Text, "UpdateSel"))
            return true;
    }
    return false;
}

/// An event may find nobody whom it could select. That is no slip.
bool DependsOnTheGame(const TSlip& slip, const std::vector<TScriptLine>& script) {
    constexpr std::string_view unselected[] = {"no region", "no group", "no unit", "no subunit", "no current"};
    return HasSelected(script, slip.Line) &&
           std::ranges::any_of(unselected, [&](std::string_view words) { return ContainsText(slip.Text, words); });
}

void Rehearse(TScriptEngine& engine, const std::vector<TScriptLine>& script) {
    Lines texts;
    GameSim->Script->ForcedEvents.clear();
    for (const TScriptLine& line : script) {
        texts.push_back(line.Text);
        if (SameText(KeywordOf(line.Text), "StartEvent"))
            GameSim->Script->ForcedEvents.emplace_back(EventOf(line.Text));
    }
    engine.SetScript(std::move(texts));
    engine.Parse("");
    for (const TSlip& slip : SlipsIn(engine.Report))
        if (!DependsOnTheGame(slip, script)) TellSlip(slip, script);
}

} // namespace

std::vector<TScriptLine> ReadScript(const TSources& sources, std::string_view path) {
    std::vector<TScriptLine> script;
    AddScript(sources, path, 0, script);
    return script;
}

void CheckScripts(const TSources& sources) {
    Lines paths = TGameSim::ListGenerationScripts();
    for (std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) paths.push_back(std::move(path));
    for (const std::string& path : FindFiles(JoinPath(IncludesFolder, "*.*"))) CheckWords(sources, path);
    for (const std::string& path : paths) {
        CheckWords(sources, path);
        TEventReader reader;
        for (const TScriptLine& line : ReadScript(sources, path)) reader.Read(line);
        reader.Finish();
    }
}

bool TellReport(const Lines& report, const std::vector<TScriptLine>& script) {
    const std::vector<TSlip> slips = SlipsIn(report);
    for (const TSlip& slip : slips) TellSlip(slip, script);
    return !slips.empty();
}

void RemoveFaultyLines(const Lines& report, std::vector<TScriptLine>& script) {
    for (const TSlip& slip : SlipsIn(report))
        if (IsIndexOf(slip.Line, script)) script[slip.Line].Text.clear();
}

void RehearseHistory(TGameSim& game, const TSources& sources, std::string_view scenario, std::string_view file) {
    const std::string path = JoinPath(EventsFolder, Concat(FileNameNoExt(scenario), ".", ScriptExt));
    if (!FileExists(path) || !game.OnNewGame_FilePicked(file)) return;
    Rehearse(*game.Script, ReadScript(sources, path));
}

void RehearseSharedEvents(TGameSim& game, const TSources& sources, const Lines& scenarios) {
    if (scenarios.empty() || !game.OnNewGame_FilePicked(JoinPath(ScensFolder, scenarios.front()))) return;
    TFaction* nation =
        FirstWhere(*game.Factions, [](TFaction* each) { return each->Territory.CapitalRegion != nullptr; });
    const TFaction* other = FirstWhere(*game.Factions, [&](TFaction* each) { return each != nation; });
    if (!nation || !other) return;
    for (const std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) {
        const std::string name = Concat(FileNameNoExt(path), ".", ScenarioExt);
        if (std::ranges::any_of(scenarios, [&](const std::string& each) { return SameText(each, name); })) continue;
        std::vector<TScriptLine> script = ReadScript(sources, path);
        for (TScriptLine& line : script)
            line.Text = ReplaceEach(ReplaceEach(line.Text, "XXX", nation->GetTag()), "YYY", other->GetTag());
        TScriptEngine engine;
        engine.SubScript = true;
        engine.CurFaction = nation;
        engine.CurRegion = nation->Territory.CapitalRegion;
        Rehearse(engine, script);
    }
}
