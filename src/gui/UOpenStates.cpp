// The names of the states, and which map mode is open.
#include "gui/UOpenStates.h"

#include "foundation/ULog.h"

#include <algorithm>

TOpenStates OpenStates;

namespace {

struct TStateName {
    std::string_view Name;
    TGameState State;
};

constexpr TStateName StateNames[] = {
#define GAME_STATE(name, number) {#name, name},
#include "gui/GameStates.inc"
#undef GAME_STATE
};

/// The order in which an open one is looked for.
constexpr TGameState MapModes[] = {stMilitary, stEconomy, stDiplomacy, stSocial, stColonial, stCommercial};

} // namespace

TGameState TOpenStates::StrStateToGameState(std::string_view name) {
    for (const TStateName& row : StateNames)
        if (row.Name == name) return row.State;
    LogMsg({"TGameStatesHandler.StrStateToGameState", "The state", name,
            "is unknown, check your DFMs. Mistyped or 2+ occurences"},
           Error);
    return stNone;
}

std::string_view TOpenStates::GetStateName(int state) {
    for (const TStateName& row : StateNames)
        if (row.State == state) return row.Name;
    return {};
}

TGameState TOpenStates::GetOpenSubState() const {
    const auto* open = std::ranges::find_if(MapModes, [&](TGameState mode) { return IsInState(mode); });
    return open == std::end(MapModes) ? stNone : *open;
}
