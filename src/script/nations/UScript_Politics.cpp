// Actions on a faction's government and knowledge: rulers, elections, attribute overrides and research.
#include "factions/UFaction.h"
#include "factions/politics/UResearchDef.h"
#include "factions/politics/URuler.h"
#include "foundation/texts/UText.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionDef.h"
#include "rules/URulerDef.h"
#include "script/UActionParams.h"

namespace {

bool NeedInteger(TCall& call, int index, std::string_view error) {
    return call.Check(call.StrictInt(index) != NotANumber, {error, call.Text(index)});
}

void AddRulerToFac(TCall& call) {
    const int uid = call.StrictInt(0), position = call.StrictInt(1);
    if (!call.Check(call.Count() == 2 || call.Count() == 3, {"=> AddRulerToFac: Wrong number of parameters. Syntax: "
                                                             "AddRulerToFac = <RulerUID>;<Position> [;NoReplace]"}) ||
        !CheckFaction(call) ||
        !NeedInteger(call, 0, "=> AddRulerToFac: Ruler UID is no integer (check alias). Ruler UID:") ||
        !NeedInteger(call, 1, "=> AddRulerToFac: Ruler Position is no integer (check alias). Ruler UID:") ||
        !call.Check(RulerDefs.HasUID(uid), {"=> AddRulerToFac: Ruler UID was not found in Ruler DB. Ruler UID:", uid}))
        return;

    TRulerList& rulers = *call.Faction().Rulers;
    if (rulers.GetByPosition(position)) {
        if (SameText(call.Text(2), "NoReplace"))
            return call.Report(
                {"AddRulerToFac: Ruler Position already taken and parameter 'NoReplace' set: Nothing will be done."});
        call.Report({"AddRulerToFac: Ruler Position already taken: Will be replaced."});
    }
    const TRulerItem* ruler = rulers.SetRulerOnPosition(uid, position, RemoveOld::Yes, ApplyGroups::Yes);
    call.Report({"AddRulerToFac: New Ruler added to Faction. Ruler UID:", ruler->UID,
                 "Faction:", call.Faction().GetDef().Name});
}

void SetRulerItemActiveState(TCall& call) {
    const int uid = call.StrictInt(0), state = call.StrictInt(1);
    if (!call.Check(call.Count() >= 2, {"=> SetRulerItemActiveState: Wrong number of parameters. Syntax: "
                                        "SetRulerItemActiveState = <RulerUID>;<ActiveState>"}) ||
        !CheckFaction(call) ||
        !NeedInteger(call, 0, "=> SetRulerItemActiveState: Ruler UID is no integer (check alias). Ruler UID:") ||
        !NeedInteger(call, 1,
                     "=> SetRulerItemActiveState: Ruler ActiveState is no integer (0 or 1). ActiveState entered:") ||
        !call.Check(
            state == 0 || state == 1,
            {"=> SetRulerItemActiveState: Ruler ActiveState is not valid, should be 0 or 1. ActiveState entered:",
             call.Text(1)}) ||
        !call.Check(RulerDefs.HasUID(uid),
                    {"=> SetRulerItemActiveState: Ruler UID was not found in Ruler DB. Ruler UID:", uid}))
        return;
    call.Report({"SetRulerItemActiveState: Adding new ActiveState to Ruler. RulerItem:", RulerDefs.Get(uid)->Name,
                 "Faction:", call.Faction().GetName()});
    call.Faction().SetRulerActiveState(uid, state);
}

void SetNextElection(TCall& call) {
    call.Check(call.Count() == 2, {"=> SetNextElection: Syntax is SetNextElection = <Position>;<Period>"});
    CheckFaction(call);
    if (call.Failed()) return;
    const int position = call.Int(0, -1), turns = call.Int(1, -1);
    if (position < 0 || position >= RulerPosition::Count) return call.Report({"=> SetNextElection: Invalid Position"});
    if (turns <= 0) return call.Report({"=> SetNextElection: The Period must be an integer value higher than zero"});
    call.Faction().SetNextElection(position, turns);
    call.Report({"SetNextElection: ", call.Faction().GetName(), "new election for position", call.Text(0), "after",
                 call.Text(1), "turns"});
}

template <void (TFaction::*change)(int)>
void ChangeFAOverride(TCall& call) {
    const std::string name = Concat("=> ", call.Keyword, ':');
    if (call.Check(call.Count() > 0, {name, "Wrong number of parameters. Syntax:", call.Keyword, "= <FAOID>"}) &&
        CheckFaction(call) &&
        call.Check(FacAttribsOverrides.TryGet(call.StrictInt(0)),
                   {name, "FAOID is no integer (check alias). FAOID entered:", call.Text(0)}))
        (call.Faction().*change)(call.StrictInt(0));
}

// --- Research

bool AsksForScript(const TCall& call, int index) {
    return SameText(call.Text(index), "RunScript");
}

bool CheckResearchOptions(TCall& call) {
    if (call.Count() == 3)
        return AsksForScript(call, 2) || NeedInteger(call, 2,
                                                     "=> MakeTechKnown: Incorrect Parameter (3). Not a valid "
                                                     "DiscoveryPerc (no integer) nor \"RunScript\". Parameter:");
    if (call.Count() == 4)
        return NeedInteger(call, 2,
                           "=> MakeTechKnown: Discovery Percentage is no integer. Check if correct alias used. "
                           "DiscoveryPerc:") &&
               call.Check(AsksForScript(call, 3),
                          {"=> MakeTechKnown: Invalid optional parameter (4). Must be \"RunScript\". Parameter:",
                           call.Text(3)});
    return true;
}

void MakeTechKnown(TCall& call) {
    call.Report({"MakeTechKnown: Begin"});
    const TResearchDef* def = ResearchDefs.TryGet(call.StrictInt(0));
    const std::string mode = LowerCase(call.Text(1));
    if (!call.Check(call.Count() >= 2 && call.Count() <= 4,
                    {"=> MakeTechKnown: Wrong number of parameters. Syntax: MakeTechKnown = <RIUID>; "
                     "<Change/Ignore/Replace> [;DiscoveryPerc] [;RunScript]"}) ||
        !CheckFaction(call) ||
        !NeedInteger(call, 0,
                     "=> MakeTechKnown: Research Item UID is no integer. Check if correct alias used. RIUID:") ||
        !call.Check(
            def, {"=> MakeTechKnown: Research Item UID was not found in database. Check if correct alias used. RIUID:",
                  call.Text(0)}) ||
        !call.Check(
            mode == "change" || mode == "replace" || mode == "ignore",
            {"=> MakeTechKnown: Incorrect parameter (2). Must be \"Ignore\", \"Change\" or \"Replace\". Parameter:",
             mode}) ||
        !CheckResearchOptions(call))
        return;
    const int percent = call.StrictInt(2) == NotANumber ? def->BasePerc : call.StrictInt(2);
    call.Faction().GiveResearch(def->UID, AddToCurrent{mode == "change"}, Bounded(percent),
                                RunScript{AsksForScript(call, call.Count() - 1)});
}

constexpr TKeyword Keywords[] = {
    {"AddRulerToFac", InActions, AddRulerToFac},
    {"SetRulerItemActiveState", InActions, SetRulerItemActiveState},
    {"SetNextElection", InActions, SetNextElection},
    {"SetFAOverride", InActions, ChangeFAOverride<&TFaction::SetFAOverride>},
    {"RemFAOverride", InActions, ChangeFAOverride<&TFaction::RemFAOverride>},
    {"MakeTechKnown", InActions, MakeTechKnown},
};

} // namespace

std::span<const TKeyword> PoliticsKeywords() {
    return Keywords;
}
