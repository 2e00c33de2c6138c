// Making a scenario out of an empty world with a script.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UWeather.h"

namespace {

/// What a script changes of them counts for its scenario alone.
class TRulesBefore {
public:
    void Restore() const {
        const ScopedValue alsoThoseOfFiles(rulReadFromScen, true);
        TGameSim::ReadOptionFlags(Options);
        UseCalendar(Calendar);
    }

private:
    const std::string Options = TGameSim::WriteOptionFlags();
    const int Calendar = TurnsPerYear;
};

void FinishScenario(TGameSim& game) {
    game.PlayerFaction = FirstWhere(*game.Factions, [](TFaction* faction) { return faction->Seat.Eliminated == 0; });
    game.Weather->Roll(game.CurrentTurn);
    game.Regions->AddRegionProduction();
    game.FinalizeLoading();
    game.ScenarioGenerated = true;
    game.GameInProgress = true;
    Display().SetStatusText(FormatLocal(GetLocalString("strScriptFound"), {game.GameFilePath}));
}

} // namespace

Lines TGameSim::ListGenerationScripts() {
    if (!FileExists(ScriptBatchFile)) return FileExists(ScriptIniFile) ? Lines{ScriptIniFile} : Lines{};
    Lines scripts;
    for (std::string_view name : ReadLines(ScriptBatchFile).value_or(Lines{})) {
        std::string path = JoinPath(ScriptsFolder, name);
        if (name.ends_with(".ini") && !LeavesFolder(name) && FileExists(path)) scripts.push_back(std::move(path));
    }
    return scripts;
}

bool TGameSim::GenerateScenario(std::string_view scriptPath) {
    if (!Script->LoadScript(scriptPath)) return false;
    ScriptHasRun = true;
    GameFileKind = GameFile::Scenario;
    LoyaltyRule = true;
    if (const int errors = Script->Parse(ScriptReportFile); errors > 0) {
        Display().SetStatusText(Concat("Scenario creation can't be completed, Error(s) Found: ", errors));
        Flush();
        return false;
    }
    FinishScenario(*this);
    return true;
}

bool TGameSim::CheckScript() {
    if (!EditorMode || ScriptHasRun) return false;
    return Guarded({"TGameSim.CheckScript", Critical}, false, [&] {
        const Lines scripts = ListGenerationScripts();
        const TRulesBefore rules;
        bool generated = false;
        for (const std::string& script : scripts) {
            if (&script != &scripts.front()) {
                ClearForNextScenario();
                rules.Restore();
            }
            generated = GenerateScenario(script);
            if (generated && scripts.size() > 1) OnSaveGame();
        }
        return generated;
    });
}

void TGameSim::ClearForNextScenario() {
    Flush();
    *Script = {};
    Scenario = {};
    CustomMinimap = {};
    UseDefaultMapBounds();
    SupplyProductionMod = SupplyConsumptionMod = 100;
    Weather->SetForcedWeatherText("");
    CurrentTurn = StartTurn = LastTurn = 0;
    GameFilePath.clear();
    IsTutorial = false;
}
