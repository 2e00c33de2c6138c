// Which screens, map modes and windows are open. Opening and closing them has consequences, so only the state routines
// (commands/states/UGameStates.h) change the set.
#pragma once

#include "foundation/UTypes.h"

#include <array>

enum TGameState : int {
#define GAME_STATE(name, number) name = number,
#include "gui/GameStates.inc"
#undef GAME_STATE
};

class TOpenStates {
public:
    static constexpr int Count = 104;

    bool IsInState(int state) const { return state >= 0 && state < Count && Bits[state]; }
    /// Exact; an unknown name is logged and gives stNone.
    static TGameState StrStateToGameState(std::string_view name);
    static std::string_view GetStateName(int state);

    /// Military to social: one of them is open while the player is on the map.
    bool IsInSubState() const { return GetOpenSubState() != stNone; }
    TGameState GetOpenSubState() const;

    /// Only for the state routines, and for tests without them.
    void Set(int state, bool open) { Bits.at(state) = open; }

private:
    std::array<bool, Count> Bits = {false, true}; ///< the main menu is open at the start
};

extern TOpenStates OpenStates;
