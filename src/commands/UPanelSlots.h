// The places of the panels that a player can click: rows, tabs and buttons that are no defined buttons.
#pragma once

#include "foundation/UTypes.h"

/// Each kind is a row of places. To add one, give its size in commands/UPanelSlots.cpp.
enum class PanelSlot {
    MessageRow,
    MessageFilter, ///< of the classic list, by category
    YesNoValidate,
    StringEditValidate,
    Capital,
    ColonialMode,
    SeaTradeBox,
    CapitalMark,  ///< beside the names of towns: the way to their nation
    ListRow,      ///< of the panels of recruits, buildings and decisions; see TPanelRows
    MoveLeg,      ///< a stop on the way of the selected group
    DecisionMark, ///< what has been decided for the region under the mouse, as TGameSim::GetDecision counts
    LedgerPicker, ///< a group of options; the next five are clicked as commands/ULedgerCommands.h tells
    EventChoice,  ///< 0 is the event itself
    LedgerReplacement,
    LedgerInvestment,
    LedgerLoyalty,
    LedgerOption,
    RegionMark,   ///< a mark on the map that only tells something
    ReplayButton, ///< see commands/UReplayCommands.h
    ReplayBattle, ///< of the day that a replay shows, as TReplayPlayer::GetBattles counts
    Kinds
};

/// The UIDs last as long as the program.
int GetSlotUID(PanelSlot kind, int index = 0);
/// -1 when the UID is no place of that kind.
int IndexOfSlot(PanelSlot kind, int uid);
