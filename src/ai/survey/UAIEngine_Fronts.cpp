// The fronts of the faction being played, as the steps ask for them. Its guide draws them.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "foundation/UProfiler.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "world/views/URegion.h"

bool TAIEngine::CreateFrontsLists(TFaction& faction) {
    if (!aiUsesFronts) return true;
    const TStopwatch stopwatch;
    LogAI({"Entering CreateFrontsLists (_CFL_)"});
    Pass.Fronts = faction.AI.Guide->CreateFrontsLists();
    LogAI({Concat("Ended CreateFrontsLists ", faction.GetName()), stopwatch.Milliseconds(), "ms"});
    return true;
}

bool TAIEngine::IsFrontRegion(const TFaction& faction, int regionUID) {
    const TRegion* region = faction.Regions->Find(regionUID);
    return aiUsesFronts && region && region->AI.IsFront;
}

bool TAIEngine::IsNearFront(const TFaction& faction, int regionUID) {
    const TRegion* region = faction.Regions->Find(regionUID);
    return aiUsesFronts && region && region->AI.IsFrontZone;
}
