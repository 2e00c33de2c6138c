// Keeping a faction or a region aside, and making it the selection again.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "settings/USettings.h"
#include "world/views/URegion.h"

namespace {

/// An error, but the keyword goes on.
void CheckNoParams(TCall& call) {
    call.Check(call.Count() < 2, {Concat("=> ", call.Keyword, ": Syntax don't need any parameter.")});
}

bool CheckStored(TCall& call, std::string_view what, int uid) {
    const std::string name = Concat("=> ", call.Keyword, ':');
    return call.Check(uid != NoUID, {name, what, "was not set before."}) &&
           call.Check(uid != 0 || !sysErroneousZero, {name, what, "was 0 and Erroneous ZERO detection is active."});
}

void StoreFactionRef(TCall& call) {
    CheckNoParams(call);
    if (CheckFaction(call)) call.Engine.StoredFac = call.Faction().UID;
}

void RestoreFactionRef(TCall& call) {
    CheckNoParams(call);
    if (CheckStored(call, "StoredFac", call.Engine.StoredFac))
        call.Engine.CurFaction = GameSim->Factions->GetFactionByUID(call.Engine.StoredFac);
}

void StoreRegionRef(TCall& call) {
    CheckNoParams(call);
    if (CheckRegion(call)) call.Engine.StoredRgn = call.Region().UID;
}

void RestoreRegionRef(TCall& call) {
    CheckNoParams(call);
    TScriptEngine& engine = call.Engine;
    const TFaction* viewer = engine.CurFaction;
    if (!viewer && engine.NoFaction && GameSim->Factions->Count() > 0) viewer = GameSim->Factions->Get(0);
    if (call.Check(viewer, {"=> RestoreRegionRef: No faction selected"}) &&
        CheckStored(call, "StoredRgn", engine.StoredRgn))
        engine.SetCurRegion(viewer->Regions->Fetch(engine.StoredRgn));
}

constexpr TKeyword Keywords[] = {
    {"StoreFactionRef", InBoth, StoreFactionRef},
    {"RestoreFactionRef", InBoth, RestoreFactionRef},
    {"StoreRegionRef", InBoth, StoreRegionRef},
    {"RestoreRegionRef", InBoth, RestoreRegionRef},
};

} // namespace

std::span<const TKeyword> ReferencesKeywords() {
    return Keywords;
}
