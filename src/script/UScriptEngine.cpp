// Running a script line by line, and the report of a run.
#include "script/UKeywords.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

void Save(const Lines& lines, std::string_view path) {
    if (!CreateFolders(ExtractFileDir(path)) || !WriteLines(path, lines))
        LogMsg({"TScriptEngine.Parse", "Unable to write", path}, Warning);
}

std::string SixDigits(int number) {
    return PadLeft(std::to_string(number), 6, '0');
}

void SaveNumbered(const Lines& script, std::string_view path) {
    Lines numbered;
    for (const std::string& line : script) numbered.push_back(Concat(SixDigits(CountOf(numbered)), ' ', line));
    Save(numbered, path);
}

std::string TurnReportPath() {
    return Concat(ScriptReportFile, GameSim->CurrentTurn, ".txt");
}

std::string FindReport(std::string_view path) {
    return path == ScriptReportFile ? TurnReportPath() : std::string(path);
}

void ExpandIncludes(Lines& script) {
    // Files that include each other from the two folders by turns stay below the limit of a single call.
    for (int round = 0; round < incMaxNumber; ++round) {
        const int scripts = TFileParser::ParseForIncludes(script, EventsFolder, Concat('.', ScriptExt), Recurse::Yes);
        const int includes = TFileParser::ParseForIncludes(script, IncludesFolder, ".inc", Recurse::No);
        if (scripts + includes == 0 || std::max(scripts, includes) == incMaxNumber) return;
    }
}

/// These keywords have words of their own that begin with "$", and resolve their aliases themselves.
bool KeepsItsAliases(std::string_view line) {
    return ContainsStr(line, "SelectSubUnit") || ContainsStr(line, "AI.AddLeaderAgent");
}

std::string_view ValueOf(std::string_view line, std::string_view keyword) {
    line = Trim(line).substr(keyword.size());
    const std::size_t start = std::min(line.find_first_not_of(" \t="), line.size());
    // In "EvalMoney = =;5" the second sign is the first parameter.
    const bool beginsWithEquals = start < line.size() && Contains(std::string_view(";|"), line[start]) &&
                                  CountChar(line.substr(0, start), '=') > 1;
    return line.substr(beginsWithEquals ? line.rfind('=', start) : start);
}

bool MayRun(const TKeyword& keyword, const TScriptEngine::TEvent& event) {
    if (keyword.Runs == Anywhere) return true;
    if (event.Name.empty()) return false;
    return keyword.Runs == InEvent ||
           (keyword.Runs & InConditions && event.InConditions && event.State != CondState::Failed) ||
           (keyword.Runs & InActions && event.InActions && event.State == CondState::None);
}

bool IsInGame(const TGroup* group) {
    return group && !group->Killed;
}

bool IsInGame(const TUnit* unit) {
    return unit && IsInGame(unit->GetParentGroup());
}

bool IsInGame(const TSubUnit* element) {
    return element && IsInGame(element->GetUnit());
}

} // namespace

bool TScriptEngine::LoadScript(std::string_view path) {
    auto lines = ReadLines(path);
    if (lines) Script = std::move(*lines);
    return lines.has_value();
}

int TScriptEngine::Parse(std::string_view reportPath) {
    ScopedValue parsing(Parsing, true);
    Report.clear();
    SavedLines = 0;
    int errors = 0;
    if (!Script.empty()) {
        if (!SubScript) CurFaction = GameSim->Factions->GetFactionByUID(CurFactionUID);
        const TStopwatch stopwatch;
        RunLines(errors);
        Event = {}; // one that was left open must not go on in the next run
        CurFactionUID = CurFaction ? CurFaction->UID : NoUID;

        if (!SubScript) {
            LogMsg({"Scripting ended", stopwatch.Milliseconds(), "ms"});
            FinalizeParsing();
        }
        if (std::exchange(RegionsChanged, false)) {
            GameSim->Regions->SetLegitOwnersFromOwners();
            GameSim->Regions->UpdateLegitOwners();
        }
        if (errors > 0) LogMsg({"Errors found in script:", errors, " Check", FindReport(reportPath)}, Error);
    }
    CompleteReport(errors);
    if (!reportPath.empty()) Save(Report, FindReport(reportPath));
    return errors;
}

void TScriptEngine::PrepareScript() {
    if (!SubScript) SaveNumbered(Script, ScriptPreParseFile);
    ExpandIncludes(Script);
    if (!SubScript) SaveNumbered(Script, ScriptPostParseFile);
    // Aliases stand among the blank-separated words of the options.
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    for (std::string& line : Script) {
        if (!KeepsItsAliases(line)) TFileParser::ParseLine(line);
        if (LanguageLacksAccents()) line = StripAccents(line);
    }
    ScriptTurn = sysScriptForceTurn.empty() ? GameSim->CurrentTurn : DateToTurn(sysScriptForceTurn);
    LastGroup = nullptr;
    PendingUIDs.clear(); // after a reload, those that no object took are handed out again
    ResetCreation(SubScript ? ClearSelection::No : ClearSelection::Yes);
}

void TScriptEngine::RunLines(int& errors) {
    const bool showsProgress = EditorMode && !SubScript && sysScriptMemoPeriodicity > 0;
    CurLine = 0;
    try {
        PrepareScript();
        for (; CurLine < CountOf(Script); ++CurLine) {
            errors += RunLine(Script[CurLine]);
            if (showsProgress && CurLine % sysScriptMemoPeriodicity == 0)
                Display().SetStatusText(
                    Concat("[Length: ", SixDigits(CountOf(Script)), "]  ", Report.empty() ? "" : Report.back()));
        }
    } catch (const std::exception& failure) {
        ++errors; // half a scenario is no scenario
        LogMsg({"TScriptEngine.Parse", "Exception caught:", failure.what(), "while parsing line", CurLine, ":",
                KeywordOf(Script[CurLine])},
               Critical);
    }
}

int TScriptEngine::RunLine(std::string_view line) {
    const std::string_view keyword = KeywordOf(line);
    if (keyword.empty()) return 0;
    if (!FindKeyword(keyword)) {
        Report.push_back(Concat("=> Unknown keyword at line ", CurLine, ' ', keyword));
        LogMsg({"FullDebug: Script Engine, while parsing line", CurLine, "Unknown Keyword: ", keyword}, Reporting,
               PadFirst::No, ForceFlush::Yes, MainLog);
        return 0;
    }
    const int errors = ExecuteLine(keyword, ValueOf(line, keyword));
    if (FullDebug && errors > 0)
        LogMsg({"FullDebug: Script Engine Error(s), while parsing line", CurLine, line}, Error, PadFirst::No,
               ForceFlush::Yes, MainLog);
    return errors;
}

int TScriptEngine::ExecuteLine(std::string_view name, std::string_view value) {
    const TKeyword* keyword = FindKeyword(name);
    if (!keyword || !MayRun(*keyword, Event)) return 0;
    const bool asCondition = keyword->Runs & InConditions && Event.InConditions;
    TCall call(*this, keyword->Name, value);
    const int reported = CountOf(Report);
    try {
        keyword->Handle(call);
    } catch (const TNoNumber& word) {
        call.Error({"=>", Concat(keyword->Name, ':'), word.Text, "is no number"});
    }
    // Who found nothing selected has looked at no parameter.
    const bool warned = CountOf(Report) > reported && ContainsText(Report.back(), "[WARNING]");
    if (TCall::ReportsPassedOver && !call.Failed() && !warned) call.ReportPassedOver();
    if (asCondition) CheckForcedEvent();
    DropRemovedFromSelection();
    return call.Errors;
}

void TScriptEngine::CheckForcedEvent() {
    const Lines& forced = GameSim->Script->ForcedEvents;
    const auto isThisOne = [&](const std::string& name) { return SameText(name, Event.Name); };
    if (Event.State != CondState::Failed || std::none_of(forced.begin(), forced.end(), isThisOne)) return;
    Event.State = CondState::Satisfied;
    AddReportLine({"Switched Forced Event To True:", Event.Name});
}

void TScriptEngine::DropRemovedFromSelection() {
    if (!IsInGame(CurGroup)) CurGroup = nullptr;
    if (!IsInGame(LastGroup)) LastGroup = nullptr;
    if (!IsInGame(CurUnit)) CurUnit = nullptr;
    if (!IsInGame(CurSubUnit)) CurSubUnit = nullptr;
    std::erase_if(SubUnitList, [](const TSubUnit* element) { return !IsInGame(element); });
}

void TScriptEngine::FinalizeParsing() {
    Guarded("TScriptEngine.FinalizeParsing", [] {
        for (TFaction* faction : *GameSim->Factions) {
            faction->Regions->AddNeighbourViews();
            faction->CalcBlockadePerc();
            faction->RecountStructures();
            for (TGroup* group : faction->Groups.Snapshot())
                if (std::exchange(group->RefreshAfterScript, false)) group->Update(UpdateLevel::Full);
        }
        GameSim->Colonies->SetColonyStatus(NoUID, RivalDecay::No);
        GameSim->CalcRegionCommons();
    });
}

void TScriptEngine::AddReportLine(LogValues values) {
    Report.push_back(Concat("Line ", CurLine, ": ", VariantsToText(values)));
    // Whatever happens to the rest of the run, the author finds his errors on disk.
    if (ContainsStr(Report.back(), "=>")) SaveReportSoFar();
}

void TScriptEngine::SaveReportSoFar() {
    const bool continues = SavedLines > 0 && SavedLines < CountOf(Report) && SavedTurn == GameSim->CurrentTurn;
    if (!continues || !AppendFileBytes(TurnReportPath(), JoinLines(Lines(Report.begin() + SavedLines, Report.end()))))
        Save(Report, TurnReportPath());
    SavedLines = CountOf(Report);
    SavedTurn = GameSim->CurrentTurn;
}

void TScriptEngine::CompleteReport(int errors) {
    const auto warnings = std::count_if(Report.begin(), Report.end(),
                                        [](const std::string& line) { return ContainsText(line, "[WARNING]"); });
    const std::string errorCount = Concat("Error(s) found: ", errors);
    Report.insert(Report.begin(), {errors > 0 ? errorCount : "No error in this script",
                                   "--------------START OF SCRIPT----------------"});
    Report.insert(Report.end(), {std::string(30, '-'), errorCount, Concat("Warning(s) found: ", warnings),
                                 "--------------END OF SCRIPT----------------"});
}

void TScriptEngine::ResetCreation(ClearSelection clear) {
    Pending = {};
    if (clear == ClearSelection::No) return;
    CurRegion = nullptr;
    CurGroup = LastGroup = nullptr;
    CurUnit = nullptr;
    CurSubUnit = nullptr;
    RegionList.clear();
    SubUnitList.clear();
}

void TScriptEngine::ResetCreationRecord() {
    ResetCreation(ClearSelection::Yes);
    PendingUIDs.clear();
}

TFaction* TScriptEngine::GetFactionByTag(std::string_view tag) {
    for (TFaction* faction : *GameSim->Factions)
        if (SameText(faction->GetTag(), tag)) return faction;
    return nullptr;
}
