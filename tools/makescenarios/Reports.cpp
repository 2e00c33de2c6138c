// What the keywords complain of when a script runs: that of a scenario, or the events of its history.
#include "makescenarios/Scripts.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UDates.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UKeywords.h"

namespace {

struct TSlip {
    int Line; ///< of the script, or -1
    std::string Text;
};

constexpr std::string_view NotCreated = "the scenario does not create ";

/// Of an entry such as "Line 705:  => ..."; -1 for any other.
int LineOf(std::string_view entry) {
    constexpr std::string_view start = "Line ";
    return entry.starts_with(start) ? StrToIntDef(TextBefore(entry.substr(start.size()), ":"), -1) : -1;
}

/// What the report complains of.
std::vector<TSlip> SlipsIn(const Lines& report) {
    constexpr std::string_view mark = "=>";
    std::vector<TSlip> slips;
    bool isCustomUnit = false;
    for (const std::string& entry : report) {
        const int line = LineOf(entry);
        // The blocks that follow fill it. The game counts it as an error all the same.
        const bool isFilledLater = isCustomUnit && ContainsStr(entry, "has not subunits");
        isCustomUnit = ContainsStr(entry, "created from template in unit");
        if (isFilledLater) continue;
        // The game only warns of it, but what follows is done for nobody.
        if (ContainsStr(entry, "[WARNING] SelectFaction")) slips.push_back({line, std::string(NotCreated)});
        const std::size_t text = entry.find(mark);
        // Both are told with the words and the order of the lines.
        if (text == entry.npos || ContainsStr(entry, "=> Unknown keyword") || ContainsStr(entry, "being parsed"))
            continue;
        slips.push_back({line, std::string(Trim(entry.substr(text + mark.size())))});
    }
    return slips;
}

/// Words that the handlers of the keywords know. One of them may depend on the game.
constexpr std::string_view WordsOfTheScripts[] = {
#include "WordsOfTheScripts.inc"
    "Minus", "PerUnit", // say what happens without them as well
};

/// As it is written, and not with the numbers that stand for the names.
std::string_view AsWritten(std::string_view parameter, const std::vector<std::string_view>& parameters) {
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    for (const std::string_view written : parameters) {
        std::string parsed(written);
        TFileParser::ParseLine(parsed);
        if (SameText(parsed, parameter)) return written;
    }
    return parameter;
}

/// "Line 12: [WARNING] EvalRgnOwned has no use for 4". What a keyword compares it may leave alone in some games.
void AskForPassedOver(const Lines& report, const std::vector<TScriptLine>& script) {
    for (const std::string& entry : report) {
        const std::size_t at = entry.find(PassedOver);
        const int line = at == entry.npos ? -1 : LineOf(entry);
        if (!IsIndexOf(line, script)) continue;
        const std::string_view parameter = Trim(std::string_view(entry).substr(at + PassedOver.size()));
        const auto parameters = ParametersOf(TFileParser::ValueOfLine(script[line].Text));
        const auto isKnown = [&](std::string_view word) { return SameText(word, parameter); };
        const auto compares = [](std::string_view word) { return Compare(0, word, 0).has_value(); };
        if (parameter == "0" || std::ranges::any_of(WordsOfTheScripts, isKnown) ||
            std::ranges::any_of(parameters, compares))
            continue;
        Ask(script[line].Place,
            Concat(KeywordOf(script[line].Text), " ", PassedOver, " \"", AsWritten(parameter, parameters), '"'));
    }
}

/// A set-up that does less than its lines say, such as a decision whose conditions don't hold.
void AskForWarnings(const Lines& report, const std::vector<TScriptLine>& script) {
    constexpr std::string_view mark = "[WARNING]";
    for (const std::string& entry : report)
        if (const std::size_t at = entry.find(mark);
            at != entry.npos && IsIndexOf(LineOf(entry), script) && !ContainsStr(entry, PassedOver))
            Ask(script[LineOf(entry)].Place, Trim(std::string_view(entry).substr(at + mark.size())));
}

std::vector<TScriptLine> Examples; ///< all lines of all scripts

/// For a complaint that only gives the syntax: how another line has the keyword.
std::string ExampleFor(const TSlip& slip, std::string_view line) {
    if (!ContainsText(slip.Text, "syntax")) return {};
    const auto countOf = [](std::string_view text) { return ParametersOf(TFileParser::ValueOfLine(text)).size(); };
    for (const TScriptLine& other : Examples)
        if (SameText(KeywordOf(other.Text), KeywordOf(line)) && countOf(other.Text) != countOf(line))
            return Concat(" (as in \"", Trim(other.Text), "\")");
    return {};
}

/// Some complaints begin with an old name of the keyword, such as TriggerAdvRev for TriggerTribalRevolt.
std::string WithNameOf(std::string_view keyword, const std::string& complaint) {
    const std::string name = complaint.substr(0, complaint.find_first_of(" ,:"));
    const auto isCapital = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
    const bool isKeyword = std::ranges::count_if(name, isCapital) > 1;
    return isKeyword && FindKeyword(keyword) && !FindKeyword(name) ? ReplaceEach(complaint, name, keyword) : complaint;
}

void TellSlip(const TSlip& slip, const std::vector<TScriptLine>& script) {
    if (!IsIndexOf(slip.Line, script)) return Tell("data/scenarios", slip.Text);
    const std::string &text = script[slip.Line].Text, &place = script[slip.Line].Place;
    const std::string_view value = TFileParser::ValueOfLine(text);
    if (slip.Text == NotCreated) return TellOfScenario(place, Concat(NotCreated, value));
    const auto isCreated = [&](std::string_view tag) {
        return GameSim->Factions->GetFactionByTag(tag) || std::ranges::any_of(script, [&](const TScriptLine& line) {
                   return SameText(KeywordOf(line.Text), "CreateFaction") && SameText(FirstOf(line.Text), tag);
               });
    };
    for (const std::string_view tag : ParametersOf(value))
        if (FactionDefs.GetByTag(tag) && tag != FactionTag::Common && !isCreated(tag))
            return TellOfScenario(place, Concat(NotCreated, tag));
    if (!IsTold(place)) Tell(place, Concat(WithNameOf(KeywordOf(text), slip.Text), ExampleFor(slip, text)));
}

/// Without it, all lines fail that work on it.
constexpr struct {
    std::string_view What, Keyword;
} Selections[] = {
    {"event", "StartEvent"}, {"faction", "SelectFaction"}, {"region", "SelectRegion"}, {"group", "CreateGroup"}};

/// What fails because something was not selected is held back, up to the next line that selects such a thing: the cause
/// stands alone.
class TCauses {
public:
    explicit TCauses(const std::vector<TScriptLine>& script) : Script(script) {}

    /// In the order of the lines.
    bool IsOne(const TSlip& slip) {
        if (IsSpoilt(slip.Text)) return false;
        if (!Lacking.empty() && !SelectsAgain(slip.Line)) return false;
        Lacking = {};
        const std::string_view word = IsIndexOf(slip.Line, Script) ? KeywordOf(Script[slip.Line].Text) : "";
        for (const auto& [what, keyword] : Selections)
            if (SameText(word, keyword) || ContainsText(slip.Text, Concat("no ", what, " selected"))) Lacking = keyword;
        Since = slip.Line;
        return true;
    }

private:
    bool SelectsAgain(int end) const {
        for (int line = Since + 1; line <= end && IsIndexOf(line, Script); ++line)
            if (SameText(KeywordOf(Script[line].Text), Lacking)) return true;
        return false;
    }

    const std::vector<TScriptLine>& Script;
    std::string_view Lacking; ///< the keyword that would select it
    int Since = 0;
};

// --- Trying events out

/// Whether the event has tried to select something before that line.
bool HasSelected(const std::vector<TScriptLine>& script, int line) {
    for (; line >= 0; --line) {
        const std::string_view word = KeywordOf(script[line].Text);
        // Another nation drops what was selected before.
        if (SameText(word, "StartEvent") || SameText(word, "SelectFaction")) return false;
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

/// The file that a history takes in has been tried out with it, in the scenario to which it belongs.
bool IsPartOfHistory(const std::string& path, const TSources& sources, const Lines& scenarios) {
    const std::string firstLine = sources.PlaceOf(path, 0);
    return std::ranges::any_of(scenarios, [&](const std::string& scenario) {
        const std::string history = JoinPath(EventsFolder, Concat(FileNameNoExt(scenario), ".", ScriptExt));
        return std::ranges::count(ReadScript(sources, history), firstLine, &TScriptLine::Place) > 0;
    });
}

void Rehearse(TScriptEngine& engine, const std::vector<TScriptLine>& script) {
    Lines texts;
    GameSim->Script->ForcedEvents.clear();
    for (const TScriptLine& line : script) {
        texts.push_back(line.Text);
        if (SameText(KeywordOf(line.Text), "StartEvent"))
            GameSim->Script->ForcedEvents.emplace_back(FirstOf(line.Text));
    }
    engine.SetScript(std::move(texts));
    engine.Parse("");
    TCauses causes(script);
    const int toldBefore = CountToldSlips();
    for (const TSlip& slip : SlipsIn(engine.Report))
        if (!DependsOnTheGame(slip, script) && causes.IsOne(slip)) TellSlip(slip, script);
    if (CountToldSlips() == toldBefore) AskForPassedOver(engine.Report, script); // a slip may be why it is of no use
}

} // namespace

void NoteExamples(const std::vector<TScriptLine>& lines) {
    Examples = lines;
}

bool TellReport(const Lines& report, const std::vector<TScriptLine>& script) {
    const std::vector<TSlip> slips = SlipsIn(report);
    TCauses causes(script);
    for (const TSlip& slip : slips)
        if (causes.IsOne(slip)) TellSlip(slip, script);
    if (slips.empty()) {
        AskForPassedOver(report, script);
        AskForWarnings(report, script);
    }
    return !slips.empty();
}

void RemoveFaultyLines(const Lines& report, std::vector<TScriptLine>& script) {
    for (const TSlip& slip : SlipsIn(report))
        if (IsIndexOf(slip.Line, script)) script[slip.Line].Text.clear();
}

void RehearseHistory(TGameSim& game, const TSources& sources, std::string_view scenario, std::string_view file) {
    const std::string path = JoinPath(EventsFolder, Concat(FileNameNoExt(scenario), ".", ScriptExt));
    if (!FileExists(path) || !game.OnNewGame_FilePicked(file)) return;
    const std::vector<TScriptLine> script = ReadScript(sources, path);
    for (const TScriptLine& line : script)
        if (const std::string_view word = KeywordOf(line.Text);
            SameText(word, "MinDate") || SameText(word, "FixedDate"))
            if (const std::string_view date = FirstOf(line.Text);
                !IsTold(line.Place) && DateToTurn(date) > game.LastTurn)
                Tell(line.Place, Concat("the scenario ends before ", date));
    TScriptEngine engine; // that of the game still has the last nation of the set-up selected
    Rehearse(engine, script);
}

void RehearseSharedEvents(TGameSim& game, const TSources& sources, const Lines& scenarios) {
    if (scenarios.empty() || !game.OnNewGame_FilePicked(JoinPath(ScensFolder, scenarios.front()))) return;
    TFaction* nation =
        FirstWhere(*game.Factions, [](TFaction* each) { return each->Territory.CapitalRegion != nullptr; });
    const TFaction* other = FirstWhere(*game.Factions, [&](TFaction* each) { return each != nation; });
    if (!nation || !other) return;
    for (const std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) {
        if (IsPartOfHistory(path, sources, scenarios)) continue;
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
