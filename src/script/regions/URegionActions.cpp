// The regions that a line means, and its checks.
#include "script/regions/URegionActions.h"

#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

TRegionCmn& CurrentRecord(const TCall& call) {
    return call.Region().GetCmn();
}

bool IsAtSea(const TCall& call) {
    return call.Engine.CurRegion && !RegionDefs.IsLandRegion(call.Region().UID);
}

void WarnIfAtSea(TCall& call, std::string_view name) {
    if (IsAtSea(call)) call.Report({name, "command, not a land region."});
}

void NoteRange(TCall& call, std::string_view what, int value, int least, int most) {
    if (value < least || value > most) call.Report({"=>", what, "is", least, "to", most, "and not", value});
}

int NeedInteger(TCall& call, int index, std::string_view name, std::string_view what) {
    const int value = call.StrictInt(index);
    if (index < call.Count()) call.Check(value != NotANumber, {"=>", name, "command", what, "is not an integer"});
    return value;
}

int ReadRegionValue(TCall& call, std::string_view name, std::string_view keyword, std::string_view what) {
    call.NeedSyntax(1, 1, name, Concat(keyword, " = Value"));
    call.NeedRegion(name);
    return NeedInteger(call, 0, name, what);
}

TRegion* FindNamedOrCurrentRegion(const TCall& call) {
    const TRegion* current = call.Engine.CurRegion;
    return call.Faction().Regions->Fetch(call.Count() == 2 ? call.Int(0) : current ? current->UID : NoUID);
}

void NeedRegionOrNation(TCall& call, std::string_view name) {
    if (!call.Has("ALL") && call.NeedRegion(name)) WarnIfAtSea(call, name);
    call.NeedFaction(name);
}

std::vector<TRegionCmn*> RegionOrNation(TCall& call, MoveSelection move) {
    if (!call.Has("ALL")) return {&CurrentRecord(call)};
    TFaction& faction = call.Faction();
    std::vector<TRegionCmn*> owned;
    for (int uid : faction.GetNationalRegions()) {
        TRegion* view = faction.Regions->Fetch(uid);
        if (!view) continue;
        if (move == MoveSelection::Yes) call.Engine.SetCurRegion(view);
        if (view->GetCmn().Owner == &faction) owned.push_back(&view->GetCmn());
    }
    return owned;
}
