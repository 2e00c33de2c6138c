// makescenarios: runs the generation scripts of a game folder and saves their scenarios, as the game's edit mode does.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UFixedSeed.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "makescenarios/Sources.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"

#include <cstdlib>

namespace {

constexpr std::string_view Usage =
    "Usage: makescenarios GAME WORK                      makes the scenarios of the folder GAME; logs go below WORK\n"
    "       makescenarios GAME WORK SCENARIO TAG [SEED]  starts a game in WORK/Saves, with one nation for the player";

/// The same scripts give the same scenarios.
constexpr int ScenarioSeed = 1001;

bool Fail(std::string_view reason) {
    platform::PrintError(reason);
    return false;
}

/// "Line 705:  => ..." of the report, with the line of the source.
std::string WithPlace(std::string_view slip, const Lines& places) {
    constexpr std::string_view start = "Line ", mark = "=>";
    const int line = slip.starts_with(start) ? StrToIntDef(TextBefore(slip.substr(start.size()), ":"), -1) : -1;
    if (!IsIndexOf(line, places)) return std::string(slip);
    return Concat(places[line], ": ", Trim(slip.substr(slip.find(mark) + mark.size())));
}

int ErrorsLogged = 0;

void CountErrors(LogLevel level, LogChannel, std::string_view) {
    ErrorsLogged += level >= Error;
}

/// A nation that the scenario has not created could not be chosen.
bool HasItsSides(const TGameSim& game, std::string_view script) {
    for (const std::string* side : {&game.Scenario.Side1, &game.Scenario.Side2})
        for (Fields tags(*side); !tags.AtEnd();)
            if (const std::string_view tag = Trim(tags.Next()); !tag.empty() && !game.Factions->GetFactionByTag(tag))
                return Fail(Concat(script, ": one of its sides is ", tag, ", which it does not create."));
    return true;
}

bool MakeScenario(TGameSim& game, const TSources& sources, const std::string& script) {
    game.ClearForNextScenario();
    RandSeed = game.Seed = ScenarioSeed;
    const bool generated = game.GenerateScenario(script);
    const Lines places = sources.PlacesOfScript(script);
    bool slips = false;
    for (const std::string& line : game.Script->Report) {
        if (!ContainsStr(line, "=>")) continue;
        platform::PrintError(WithPlace(line, places));
        slips = true;
    }
    if (!generated || slips || ErrorsLogged > 0)
        return Fail(Concat(ExtractFileName(script), " has not become a scenario."));
    if (!HasItsSides(game, ExtractFileName(script))) return false;
    if (game.LastTurn <= game.StartTurn)
        return Fail(
            Concat(ExtractFileName(script), ": it has no ScenEnd after its ScenStart, and could not be played."));
    return game.OnSaveGame() || Fail(Concat("The scenario of ", ExtractFileName(script), " could not be saved."));
}

/// Removes those that an earlier run has made and this one has not. What somebody has made by hand stays.
bool ForgetOldScenarios(const Lines& made) {
    const std::string list = JoinPath(ScensFolder, ".made");
    for (const std::string& name : ReadLines(list).value_or(Lines{}))
        if (!name.empty() && !Contains(made, name)) DeleteFile(JoinPath(ScensFolder, name));
    return WriteLines(list, made);
}

bool MakeScenarios() {
    StartFoundation();
    const TSources sources;
    const bool sound = LoadChecked(sources) && CheckScripts(sources);
    WarnOfUnusedAttributes();
    if (!sound) return Fail("The scenarios wait until this is mended.");
    TGameSim game;
    SetLogListener(CountErrors);
    EditorMode = true;
    if (!CreateFolders(ScensFolder)) return Fail("The folder of the scenarios could not be made.");
    Lines made;
    for (const std::string& script : TGameSim::ListGenerationScripts()) {
        if (!MakeScenario(game, sources, script)) return false;
        std::string name(ExtractFileName(game.GameFilePath));
        if (Contains(made, name)) return Fail(Concat(ExtractFileName(script), ": another scenario has its ScenName"));
        made.push_back(std::move(name));
    }
    return CheckEventFiles(sources, made) && ForgetOldScenarios(made);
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
