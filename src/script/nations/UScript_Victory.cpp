// How a faction wins or loses, what it is told then, and whether anybody plays it.
#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/regions/URegionActions.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

bool NeedFaction(TCall& call, std::string_view speaker) {
    return call.Check(call.Engine.CurFaction, {"=>", speaker, "No faction selected"});
}

bool NeedOneValue(TCall& call, std::string_view speaker, std::string_view what) {
    NeedFaction(call, speaker);
    call.Check(call.Count() == 1, {"=>", speaker, "You need to specify", what});
    return !call.Failed();
}

void Store(TCall& call, std::string_view speaker, int& value) {
    value = call.Int(0);
    call.Report({speaker, call.Faction().GetName(), " set to:", value});
}

void SetWinLevel(TCall& call) {
    if (!NeedOneValue(call, "SetWinLevel:", "the number of Strat regions required to win")) return;
    call.Faction().Victory.ObjectivesToWin = call.Int(0);
    call.Report({"SetWinLevel:", call.Faction().GetName(), "Level set to:", call.Int(0)});
}

void ChangeVPCount(TCall& call) {
    if (!NeedOneValue(call, "ChangeVPCount:", "a number of VP")) return;
    TFaction& faction = call.Faction();
    faction.SetVP(Plus(faction.GetVP(), call.Int(0)));
    call.Report({"ChangeVPCount:", faction.GetName(), "new value: ", faction.GetVP()});
}

void RulSuddenDeath(TCall& call) {
    if (NeedOneValue(call, "RulSuddenDeath:", "if the rule is activated or not with 1 or 0"))
        Store(call, "RulSuddenDeath:", call.Faction().Victory.VictoryEveryTurn);
}

void RulPettyWar(TCall& call) {
    if (NeedOneValue(call, "SetPettyWar:", "if the rule is activated or not with 1 or 0"))
        Store(call, "SetPettyWar:", call.Faction().Victory.PettyWar);
}

void SetFacPassive(TCall& call) {
    if (!NeedOneValue(call, "SetFacPassive:", "if the faction is passive (1) or not (0), 0 being the default")) return;
    Store(call, "SetFacPassive:", call.Faction().Seat.Eliminated);
    // One that wakes up during a game has no player.
    if (GameSim->GameFileKind != GameFile::Scenario && call.Int(0) == 0) call.Faction().AILevel = AIDiffLevel;
}

void SetFacUnselect(TCall& call) {
    if (NeedOneValue(call, "SetFacUnselect:",
                     "if the faction is not selectable (1) or can be selected (0), 0 being the default"))
        Store(call, "SetFacUnselect:", call.Faction().Seat.Inactive);
}

// --- Objectives

void ReportObjectives(TCall& call, std::string_view speaker) {
    call.Report({speaker, call.Faction().GetName(), call.Faction().GetObjectivesCount(), "Objectives defined"});
}

void SetObjectives(TCall& call) {
    constexpr std::string_view syntax =
        "=> SetObjectives, Specify a list of paired values: region UID (or alias) | objective value";
    NeedFaction(call, "SetObjectives:");
    call.Check(call.Count() % 2 == 0, {syntax});
    if (call.Failed()) return;
    for (int pair = 0; pair < call.Count(); pair += 2) {
        if (!RegionDefs.IsRegion(call.Int(pair))) return call.Error({syntax, call.Text(pair)});
        call.Faction().SetObjective(call.Int(pair), call.Int(pair + 1));
    }
    ReportObjectives(call, "SetObjectives:");
}

void ChgObjective(TCall& call) {
    NeedFaction(call, "ChgObjective:");
    call.Check(call.Count() == 1 || call.Count() == 2,
               {"=> ChgObjective, Specify a region UID (or alias) and objective "
                "value (if 0 then it will deletes the objective)"});
    if (call.Failed()) return;
    const TRegion* region = FindNamedOrCurrentRegion(call);
    if (!region) return call.Error({"=> ChgObjective, No region specified and no region currently in selection."});
    call.Faction().SetObjective(region->UID, call.Int(call.Count() - 1));
    ReportObjectives(call, "ChgObjective:");
}

// --- The messages at the end of the game

struct TEnding {
    Slot::Live Message;
    // What the report lines call it
    std::string_view Keyword, WithoutFaction, InSyntax, Speaker, Reported;
};
constexpr TEnding Win{
    Slot::WinParams, "WinParams", "SetWinParams:", "WinParams:", "SetWinParams:", "WinParams set to:"};
constexpr TEnding WinOnPoints{Slot::WinParamsVP, "WinParamsVP",     "SetWinParamsVP:",
                              "SetWinParamsVP:", "SetWinParamsVP:", "SetWinParamsVP set to:"};
constexpr TEnding Lose{
    Slot::LoseParams, "LoseParams", "LoseParams:", "LoseParams:", "SetLoseParams:", "LoseParams set to:"};
constexpr TEnding LoseOnPoints{
    Slot::LoseParamsVP, "LoseParamsVP", "LoseParamsVP:", "LoseParamsVP:", "SetLoseParamsVP:", "LoseParamsVP set to:"};

template <const TEnding& ending>
void SetEnding(TCall& call) {
    NeedFaction(call, ending.WithoutFaction);
    call.Check(call.Count() == 5, {"=>", ending.InSyntax, "Need 5 parameters, Syntax is:", ending.Keyword,
                                   "Title|DisplayTypeUID|Text|Bitmap|Sound"});
    if (call.Failed()) return;
    const std::string& text = call.Faction().Slots[ending.Message] = call.PackedParams();
    call.Report({ending.Speaker, call.Faction().GetName(), ending.Reported, text});
}

void ScenVictoryCond(TCall& call) {
    NeedFaction(call, "ScenVicCondition:");
    call.Check(call.Count() == 1, {"=> ScenVicCondition: Need to give the text describing the victory conditions."});
    if (call.Failed()) return;
    call.Faction().Slots[Slot::VictoryConditions] = call.Text(0);
    call.Report({"ScenVicCondition:", call.Faction().GetName(), "Textual Victory Conditions set to:", call.Text(0)});
}

constexpr TKeyword Keywords[] = {
    {"SetWinLevel", InActions, SetWinLevel},
    {"ChangeVPCount", InActions, ChangeVPCount},
    {"ChgVPCount", InActions, ChangeVPCount},
    {"RulSuddenDeath", InActions, RulSuddenDeath},
    {"RulPettyWar", InActions, RulPettyWar},
    {"SetFacPassive", InActions, SetFacPassive},
    {"SetFacUnselect", InActions, SetFacUnselect},
    {"Objectives", InActions, SetObjectives},
    {"SetObjectives", InActions, SetObjectives},
    {"SetObjective", InActions, SetObjectives},
    {"ChgObjective", InActions, ChgObjective},
    {"WinParams", InActions, SetEnding<Win>},
    {"WinParamsVP", InActions, SetEnding<WinOnPoints>},
    {"LoseParams", InActions, SetEnding<Lose>},
    {"LooseParams", InActions, SetEnding<Lose>},
    {"LoseParamsVP", InActions, SetEnding<LoseOnPoints>},
    {"LooseParamsVP", InActions, SetEnding<LoseOnPoints>},
    {"ScenVictoryCond", InActions, ScenVictoryCond},
};

} // namespace

std::span<const TKeyword> VictoryKeywords() {
    return Keywords;
}
