// The scenario's event script, run once a turn.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"

namespace {

bool LoadEventScript(std::string_view name) {
    // The scenario's name comes from the saved game.
    return IsPlainFileName(name) && GameSim->Script->LoadScript(JoinPath(EventsFolder, Concat(name, '.', ScriptExt)));
}

/// What a script changes is booked as its work, also the towns that it hands over.
void BookInOneSum(bool inOneSum) {
    for (TFaction* faction : *GameSim->Factions) faction->History->InOneSum = inOneSum;
}

void RunEventScript() {
    BookInOneSum(true);
    const OnExit booked([] { BookInOneSum(false); });
    const ScopedValue randomGenerals(GameSim->Host->RandomGeneralsMode, rulRandomGenerals > 0);
    // A player may have named his game after another scenario.
    if (LoadEventScript(GameSim->ScenarioName) || LoadEventScript(FileNameNoExt(GameSim->GameFilePath)))
        GameSim->Script->Parse(ScriptReportFile);
    else
        NoteMissingReferences(); // without the events that it has had, the turn is not to be stored
    GameSim->Script->ForcedEvents.clear();
}

} // namespace

bool THost::CheckEvents() {
    return Phase("CheckEvents", [] {
        std::vector<std::pair<TFaction*, int>> pointsBefore;
        for (TFaction* faction : *GameSim->Factions) pointsBefore.emplace_back(faction, faction->GetVP());
        RunEventScript();
        for (const auto& [faction, points] : pointsBefore)
            faction->History->Record(Stat::VPEvents, faction->GetVP() - points);
    });
}
