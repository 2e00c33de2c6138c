// The frame of a scenario: its calendar, its part of the map, its file and the texts that present it.
#include "factions/UFaction.h"
#include "foundation/UDates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UAmounts.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"

namespace {

bool NeedParams(TCall& call, int count, std::string_view name, std::string_view hint) {
    return call.Check(call.Count() == count, {"=>", name, "command, erroneous number of params", call.Count(), hint});
}

// --- The map

void SetMapOffsets(TCall& call) {
    if (!NeedParams(call, 2, "MapOffsets", "you need the x and y coordinates") || !call.NeedFaction("MapOffsets"))
        return;
    const auto negative = [](int offset) { return offset > 0 ? -offset : offset; };
    auto& seat = call.Faction().Seat;
    seat.ViewX = negative(call.Int(0));
    seat.ViewY = negative(call.Int(1));
    // A player who watches the turn is led there at once.
    if (&call.Faction() == GameSim->PlayerFaction && Display().GetMapOffset())
        Display().SetMapOffset({seat.ViewX, seat.ViewY});
    call.Report({"Faction", call.Faction().GetName(), "Map offsets set to", seat.ViewX, seat.ViewY});
}

void SetMapBounds(TCall& call) {
    if (!NeedParams(call, 4, "MapBounds", "you need 4 coordinates, top left X / Y and bottom right X / Y")) return;
    GameSim->MapBounds = {call.Int(0), call.Int(1), call.Int(2), call.Int(3)};
    GameSim->DefaultMapBounds = false;
    call.Report({"Map boundaries set to", call.Int(0), call.Int(1), call.Int(2), call.Int(3)});
}

// --- The calendar

void ScenTurns(TCall& call) {
    if (!NeedParams(call, 2, "ScenTurns", "you need the current and max turn of the scenario")) return;
    GameSim->CurrentTurn = Bounded(call.Int(0));
    GameSim->LastTurn = call.Int(1);
    call.Report({"Current Turn:", GameSim->CurrentTurn, "Max Turn:", GameSim->LastTurn});
}

void ScenStart(TCall& call) {
    if (!NeedParams(call, 1, "SetScenStart", "you need the start date of the scenario")) return;
    GameSim->CurrentTurn = call.Turn(0);
    if (sysScriptForceTurn.empty()) call.Engine.ScriptTurn = GameSim->CurrentTurn;
    call.Report({"Start scenario Turn:", GameSim->CurrentTurn});
}

void ScenEnd(TCall& call) {
    if (!NeedParams(call, 1, "SetScenEnd", "you need the end date of the scenario")) return;
    GameSim->LastTurn = call.Turn(0);
    call.Report({"End scenario Turn:", GameSim->LastTurn});
}

void ChgScenEnd(TCall& call) {
    if (!NeedParams(call, 1, "ChgScenEnd", "you need to give a number of turns.")) return;
    int& last = GameSim->LastTurn;
    if (GameSim->CurrentTurn < last) last = std::max(GameSim->CurrentTurn, Plus(last, call.Int(0)));
    call.Report({"End scenario Turn:", last});
}

void ForceDateTo(TCall& call) {
    if (!NeedParams(call, 1, "ForceDateTo", "you need to specify a date.")) return;
    GameSim->CurrentTurn = call.Turn(0);
    call.Report({"Current turn is now Turn:", GameSim->CurrentTurn, "current date is", NormalizeDate(call.Text(0))});
}

void SetCalendar(TCall& call) {
    constexpr int calendars[] = {4, 12, 24, 36, 48};
    NeedParams(call, 1, "TurnsPerYear", "you need the turns per year format of the scenario");
    call.Check(call.Count() == 0 || Contains(calendars, call.Int(0)),
               {"=> TurnsPerYear command, the accepted value is 4, 12, 24, 36, 48"});
    if (call.Failed()) return;
    SetTurnsPerYear(call.Int(0));
    LoadTurnNames();
    call.Report({"Turns per year fixed to ", TurnsPerYear, "for this scenario"});
}

// --- Names and texts

void ScenName(TCall& call) {
    if (!NeedParams(call, 1, "ScenName", "you need to enter the scenario name")) return;
    const std::string_view name = call.Text(0);
    const std::string path = name.starts_with('\\') ? std::string(name) : Concat(ScensFolder, '\\', name);
    // In a running game the path says where the player's orders go.
    if (GameSim->GameFileKind == GameFile::Scenario) GameSim->GameFilePath = path;
    call.Report({"Creating scenario, path & name:", path});
}

void ScenDispName(TCall& call) {
    if (!NeedParams(call, 1, "Scen Display Name", "you need to enter the scenario localizable name")) return;
    GameSim->Scenario.DisplayName = call.Text(0);
    call.Report({"Scenario Display Name", call.Text(0)});
}

void SetText(TCall& call, std::string& text, std::string_view speaker, std::string_view what) {
    if (call.Count() != 1) return call.Error({"=>", speaker, "You need to give the scenario", what});
    text = call.Text(0);
    call.Report({speaker, "Set to:", text});
}

void SetSide(TCall& call, std::string& tags, std::string_view speaker, std::string_view side) {
    if (call.Count() == 0) return call.Error({"=>", speaker, "You need to give the list of factions tag for", side});
    tags = call.PackedParams();
    call.Report({speaker, "Set to:", tags});
}

void ScenImageBox(TCall& call) {
    if (call.Count() != 4)
        return call.Error(
            {"=> ScenImageBox: You need to give 4 parameters: pressed Image (ON), highlighted image (HL), "
             "not-over image (OFF), difficulty (1 to 5)"});
    GameSim->Scenario.ImageBox = Join({call.All().begin(), call.All().end()}, "|");
    call.Report({"ScenImageBox:", "Set to:", GameSim->Scenario.ImageBox});
}

void SetRule(TCall& call, bool& rule, std::string_view speaker) {
    if (call.Count() != 1) return call.Error({"=>", speaker, "Need one param"});
    rule = call.Flag(0);
    call.Report({speaker, "Set to:", rule});
}

constexpr TKeyword Keywords[] = {
    {"MapOffSets", InActions, SetMapOffsets},
    {"MapBounds", InActions, SetMapBounds},
    {"ScenTurns", InActions, ScenTurns},
    {"ScenStart", InActions, ScenStart},
    {"ScenEnd", InActions, ScenEnd},
    {"ChgScenEnd", InActions, ChgScenEnd},
    {"ForceDateTo", InActions, ForceDateTo},
    {"TurnsPerYear", InActions, SetCalendar},
    {"ScenName", Anywhere, ScenName},
    {"ScenDispName", Anywhere, ScenDispName},
    {"ScenText", InActions,
     [](TCall& call) { SetText(call, GameSim->Scenario.Description, "SetScenText:", "description"); }},
    {"ScenBackGround1", InActions,
     [](TCall& call) { SetText(call, GameSim->Scenario.Background1, "ScenBGround1:", "background (part 1)"); }},
    {"ScenBackGround2", InActions,
     [](TCall& call) { SetText(call, GameSim->Scenario.Background2, "ScenBGround2:", "background (part 2)"); }},
    {"ScenDuration", InActions,
     [](TCall& call) { SetText(call, GameSim->Scenario.Duration, "ScenDuration:", "textual duration "); }},
    {"ScenFavored", InActions,
     [](TCall& call) { SetText(call, GameSim->Scenario.Favored, "ScenFavored:", "favored side & hints "); }},
    {"Side1", InActions, [](TCall& call) { SetSide(call, GameSim->Scenario.Side1, "SetSide1:", "side 1"); }},
    {"Side2", InActions, [](TCall& call) { SetSide(call, GameSim->Scenario.Side2, "SetSide2:", "side2"); }},
    {"ScenImageBox", InActions, ScenImageBox},
    {"IsTutorial", InActions, [](TCall& call) { SetRule(call, GameSim->IsTutorial, "SetIsTutorial:"); }},
    {"LoyaltyRule", InActions, [](TCall& call) { SetRule(call, GameSim->LoyaltyRule, "SetLoyaltyRule:"); }},
};

} // namespace

std::span<const TKeyword> ScenarioKeywords() {
    return Keywords;
}
