// The event that begins the war, and marching until there is a battle.
#include "AtWar.h"

#include "commands/UScreen.h"

namespace {

std::function<void(TGameFiles&)> AddWar(std::string_view enemy, const Lines& more,
                                        const std::function<void(TGameFiles&)>& change) {
    Lines script{Concat("AddDiploItem = ", enemy, "|$dplWar|NULL|150")};
    script.insert(script.end(), more.begin(), more.end());
    return [script, change](TGameFiles& game) {
        if (change) change(game);
        game.AddEvent(Join(script, "\r\n"));
    };
}

} // namespace

AtWar::AtWar(TSize window, std::string_view enemy, std::string_view settings, const Lines& more,
             const std::function<void(TGameFiles&)>& change)
    : Commander(window, Concat("rulActivationLevel = 0\r\nAIActivated = 0\r\nRetreatRule = 0\r\n", settings), "Narrows",
                AddWar(enemy, more, change)) {
    Start();
    EndTurn();
}

bool AtWar::MarchUntil(std::string_view force, std::string_view region, const std::function<bool()>& isOver) {
    constexpr int longestMarch = 4;
    for (int march = 0; march < longestMarch && !isOver(); ++march) {
        const int turn = GameSim->CurrentTurn;
        Send(force, region);
        Press("O");
        Press("Ctrl+F9");
        WaitUntil("the battle", [&] { return isOver() || (GameSim->CurrentTurn > turn && !IsHosting()); }, 8000);
    }
    return isOver();
}

Lines RaiseForce(std::string_view nation, std::string_view region, std::string_view kind,
                 std::initializer_list<std::string_view> units) {
    Lines script{Concat("SelectFaction = ", nation),
                 Concat("SelectRegion = $rgn", region),
                 "CreateGroup",
                 Concat("SetKind = ", kind),
                 "Posture = $posOffensive",
                 "InCS = 0",
                 "Apply",
                 "FixType = 0"};
    for (const std::string_view unit : units)
        script.insert(script.end(), {"CreateUnit", Concat("SetType = $uni", unit), "Apply"});
    return script;
}
