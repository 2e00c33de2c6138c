// makescenarios: runs the generation scripts of a game folder and saves their
// scenarios, as the game's edit mode does.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UFixedSeed.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "makescenarios/Scripts.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"

#include <cstdlib>
#include <map>

namespace {

constexpr std::string_view Usage = "Usage: makescenarios GAME WORK                      makes the scenarios "
                                   "of the folder GAME; logs go below WORK\n"
                                   "       makescenarios GAME WORK SCENARIO TAG [SEED]  starts a game in "
                                   "WORK/Saves, with one nation for the player";

/// The same scripts give the same scenarios.
constexpr int ScenarioSeed = 1001;

bool Fail(std::string_view reason) {
    platform::PrintError(reason);
    return false;
}

std::string FirstError;

void HearError(LogLevel level, LogChannel, std::string_view line) {
    if (level >= Error && FirstError.empty()) FirstError = line;
}

/// The first line of the script that begins with the keyword, if any.
const TScriptLine* FindLine(std::string_view keyword, const std::vector<TScriptLine>& script) {
    const auto line =
        std::ranges::find_if(script, [&](const TScriptLine& each) { return SameText(KeywordOf(each.Text), keyword); });
    return line == script.end() ? nullptr : &*line;
}

/// The place of that line, or of the script.
const std::string& PlaceOf(std::string_view keyword, const std::vector<TScriptLine>& script) {
    const TScriptLine* line = FindLine(keyword, script);
    return (line ? *line : script.front()).Place;
}

constexpr int SidesShown = 4;

/// What a scenario needs so that it can be offered, played and saved.
void CheckFrame(const TGameSim& game, std::string_view name, const std::vector<TScriptLine>& script) {
    std::string missing;
    for (const std::string_view keyword :
         {"ScenName", "ScenDispName", "ScenStart", "ScenEnd", "Side1", "Side2", "SetAllRegionsToDefaultOwner"})
        if (!FindLine(keyword, script)) missing += Concat(missing.empty() ? "" : ", ", keyword);
    if (!missing.empty()) Tell(script.front().Place, Concat("the scenario has no ", missing));
    if (!name.empty() && !SameText(ExtractFileExt(name), Concat(".", ScenarioExt)))
        Tell(PlaceOf("ScenName", script),
             Concat(name, " is no ScenName: ", FileNameNoExt(name), ".", ScenarioExt, " is one"));
    if (game.LastTurn <= game.StartTurn)
        Tell(PlaceOf("ScenEnd", script), "it has no ScenEnd after its ScenStart, and could not be played");
    for (const std::string_view one : Fields(game.Scenario.Side1))
        for (const std::string_view other : Fields(game.Scenario.Side2))
            if (SameText(one, other)) Tell(PlaceOf("Side2", script), Concat(one, " can't be on both sides"));
    const bool lacksInclude =
        std::ranges::any_of(script, [](const TScriptLine& line) { return IsInclude(KeywordOf(line.Text)); });
    for (const auto& [keyword, side] : {std::pair("Side1", &game.Scenario.Side1), {"Side2", &game.Scenario.Side2}}) {
        for (const std::string_view tag : Fields(*side))
            if (!game.Factions->GetFactionByTag(tag))
                TellOfScenario(PlaceOf(keyword, script), Concat("the scenario does not create ", tag));
        const TFaction* leader = game.Factions->GetFactionByTag(GetField(*side, 1));
        if (leader && leader->Slots[Slot::VictoryConditions].empty() && !lacksInclude &&
            !IsTold(PlaceOf("ScenVictoryCond", script)))
            Tell(PlaceOf(keyword, script), Concat("whoever chooses this side is not told how it wins: ",
                                                  leader->GetTag(), " has no ScenVictoryCond"));
        if (const std::string_view last = GetField(*side, SidesShown + 1); !last.empty())
            Tell(PlaceOf(keyword, script), Concat("\"New game\" shows the first ", SidesShown,
                                                  " nations of a side, and ", last, " could not be chosen"));
        if (leader && leader->IsTribal())
            Ask(PlaceOf(keyword, script), Concat("is ", leader->GetTag(),
                                                 " meant to lead this side? Whoever plays a tribe (Kind = 3) has no "
                                                 "crowns, conscripts or research"));
        for (const std::string_view tag : Fields(*side))
            if (const TFaction* ally = game.Factions->GetFactionByTag(tag);
                leader && ally && ally != leader && !ally->Slots[Slot::VictoryConditions].empty())
                Ask(PlaceOf(keyword, script), Concat("nobody reads the ScenVictoryCond of ", ally->GetTag(),
                                                     ": a side shows that of its first nation, ", leader->GetTag()));
    }
}

bool Generate(TGameSim& game, std::string_view script) {
    game.ClearForNextScenario();
    RandSeed = game.Seed = ScenarioSeed;
    FirstError.clear();
    return game.GenerateScenario(script);
}

constexpr std::string_view Rehearsal = "Rehearsal of ";

/// Made without the lines that have slips, so that the events of its history
/// can be tried out all the same.
std::string MakeForRehearsal(TGameSim& game, std::string_view name, std::vector<TScriptLine> script) {
    const std::string repaired = JoinPath(ScriptsFolder, Concat(Rehearsal, name, ".ini"));
    const OnExit remove([&] { DeleteFile(repaired); });
    for (int attempt = 0; attempt < 5; ++attempt) {
        RemoveFaultyLines(game.Script->Report, script);
        Lines texts;
        for (const TScriptLine& line : script) texts.push_back(line.Text);
        if (!WriteLines(repaired, texts)) return {};
        if (!Generate(game, repaired)) continue;
        game.GameFilePath = JoinPath(ScensFolder, Concat(Rehearsal, name, ".", ScenarioExt));
        return game.OnSaveGame() ? game.GameFilePath : "";
    }
    return {};
}

struct TMadeScenario {
    std::string Name; ///< that of its file
    std::string File; ///< where it is; empty when it could not be made at all
    bool Sound = false;
};

TMadeScenario MakeScenario(TGameSim& game, const TSources& sources, const std::string& path) {
    const std::vector<TScriptLine> script = ReadScript(sources, path);
    if (std::ranges::all_of(script, [](const TScriptLine& line) { return KeywordOf(line.Text).empty(); }))
        Tell(sources.PlaceOf(path, 0), "the script is empty");
    const bool isEndless = std::ranges::any_of(script, &TScriptLine::TakesInItself);
    if (isEndless || !FindLine("StartEvent", script) || !FindLine("Actions", script)) { // none of its lines would run
        const TScriptLine* name = FindLine("ScenName", script);
        return {name ? std::string(TFileParser::ValueOfLine(name->Text)) : ""};
    }
    const int toldBefore = CountToldSlips();
    const bool generated = Generate(game, path);
    const std::string error = FirstError;
    TMadeScenario made{std::string(ExtractFileName(game.GameFilePath)), game.GameFilePath};
    const bool hasSlips = TellReport(game.Script->Report, script);
    if (!generated) made.File = MakeForRehearsal(game, FileNameNoExt(path), script);
    if (generated || !made.File.empty()) CheckFrame(game, made.Name, script);
    // A line that is told may be why something is missing.
    const auto isTold = [](const TScriptLine& line) { return IsTold(line.Place); };
    if (generated && !hasSlips && std::ranges::none_of(script, isTold)) CheckNations(game, script);
    if (hasSlips || CountToldSlips() > toldBefore || made.Name.empty()) return made;
    if (!generated || !error.empty())
        Fail(Concat(ExtractFileName(path), " has not become a scenario. ", error));
    else if (!game.OnSaveGame())
        Fail(Concat("The scenario of ", ExtractFileName(path), " could not be saved."));
    else
        made.Sound = true;
    return made;
}

/// Removes those that an earlier run has made and this one has not. What
/// somebody has made by hand stays.
bool ForgetOldScenarios(const Lines& made) {
    const std::string list = JoinPath(ScensFolder, ".made");
    for (const std::string& name : ReadLines(list).value_or(Lines{}))
        if (!name.empty() && !Contains(made, name)) DeleteFile(JoinPath(ScensFolder, name));
    return WriteLines(list, made);
}

/// The scripts whose ScenName is that of another. Of two the one that is called like its scenario has the right to it.
Lines TellCopiedNames(const TSources& sources, const Lines& scripts) {
    std::map<std::string, std::string> owners; ///< by the name in capitals
    for (const std::string& path : scripts) {
        const std::vector<TScriptLine> script = ReadScript(sources, path);
        const TScriptLine* line = FindLine("ScenName", script);
        if (line && SameText(FileNameNoExt(FirstOf(line->Text)), FileNameNoExt(path)))
            owners.emplace(UpperCase(FirstOf(line->Text)), path);
    }
    Lines copies;
    for (const std::string& path : scripts) {
        const std::vector<TScriptLine> script = ReadScript(sources, path);
        const TScriptLine* line = FindLine("ScenName", script);
        if (!line) continue;
        const std::string& owner = owners.emplace(UpperCase(FirstOf(line->Text)), path).first->second;
        if (owner == path) continue;
        Tell(line->Place, Concat("another scenario has its ScenName: ", ExtractFileName(owner)));
        copies.push_back(path);
    }
    return copies;
}

/// All slips are told before it gives up, as far as one does not hide another.
bool MakeScenarios() {
    StartFoundation();
    const TSources sources;
    if (!LoadChecked(sources)) return Fail("The definitions could not be loaded.");
    CheckScripts(sources);
    if (!CreateFolders(ScensFolder)) return Fail("The folder of the scenarios could not be made.");
    const TQuietDisplay display;
    TGameSim game;
    SetLogListener(HearError);
    EditorMode = TCall::ReportsPassedOver = true;
    bool sound = true;
    Lines made;
    std::vector<TMadeScenario> scenarios;
    const Lines scripts = TGameSim::ListGenerationScripts();
    const Lines copies = TellCopiedNames(sources, scripts);
    for (const std::string& script : scripts) {
        if (Contains(copies, script)) continue;
        TMadeScenario scenario = MakeScenario(game, sources, script);
        sound &= scenario.Sound;
        if (!scenario.Name.empty()) {
            made.push_back(scenario.Name);
            scenarios.push_back(std::move(scenario));
        }
    }
    // Afterwards, since events may change the rules.
    for (const TMadeScenario& scenario : scenarios) {
        if (!scenario.File.empty()) RehearseHistory(game, sources, scenario.Name, scenario.File);
        if (FileNameNoExt(scenario.File).starts_with(Rehearsal)) DeleteFile(scenario.File);
    }
    for (const std::string& script : copies) made.push_back(Concat(FileNameNoExt(script), ".", ScenarioExt));
    CheckEventFiles(sources, made);
    RehearseSharedEvents(game, sources, made);
    WarnOfUnusedAttributes();
    WarnOfOddNumbers();
    AskForLongTexts();
    return sound && CountToldSlips() == 0 && ForgetOldScenarios(made);
}

bool StartGame(std::string_view scenario, std::string_view tag) {
    if (!StartProgram() || !LoadDefinitions()) return false;
    const std::string file = JoinPath(ScensFolder, Concat(scenario, ".", ScenarioExt));
    if (!FileExists(file)) return Fail(Concat("There is no scenario ", scenario));
    TGameSim game;
    if (!game.OnNewGame_FilePicked(file)) return false;
    const TFaction* player = game.Factions->GetFactionByTag(tag);
    if (!player) return Fail(Concat("There is no nation ", tag, " in ", scenario));
    if (!game.OnNewGame_FactionPicked(player->UID)) return false;
    platform::PrintLine(Concat("Started a game in ", platform::RealPath(ExtractFileDir(game.GameFilePath))));
    return true;
}

bool Run(const Lines& arguments) {
    if (arguments.size() != 2 && arguments.size() != 4 && arguments.size() != 5) return Fail(Usage);
    // It would get folders for saved games and logs.
    if (!platform::IsFolder(platform::GamePath(arguments[0])))
        return Fail(Concat("There is no game folder ", arguments[0]));
    if (arguments.size() == 5) FixedSeed = StrToIntDef(arguments[4], 0);
    if (!SetGameFolder(platform::GamePath(arguments[0]), platform::GamePath(arguments[1]))) return false;
    const OnExit closeLogs(CloseLogs);
    return arguments.size() == 2 ? MakeScenarios() : StartGame(arguments[2], arguments[3]);
}

} // namespace

int main(int argc, char** argv) {
    const bool done =
        Guarded({"makescenarios", Critical}, false, [&] { return Run(platform::CommandLine(argc, argv)); });
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
