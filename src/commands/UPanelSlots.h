// The places of the panels that a player can click: rows, tabs and buttons that are no defined buttons. And what
// becomes of his click.
#pragma once

#include "foundation/UTypes.h"

/// Each kind is a row of places of any length.
enum class PanelSlot {
    MessageRow,
    MessageText,   ///< the sign on such a row that opens it
    MessageFilter, ///< of the classic list, by category
    YesNoValidate,
    StringEditValidate,
    Capital,
    ColonialMode,
    SeaTradeBox,
    CapitalMark, ///< beside the names of towns, by region: the way to its nation
    ListRow,     ///< of the panels of recruits, buildings and decisions; see TPanelRows
    // Buttons on such a row: to switch a structure off or give it up, and to turn it into its first or second successor
    StructureSwitch,
    StructureUpgrade,
    StructureAltUpgrade,
    BuildFilter, ///< of the list of what can be built; of that of a region's structures the first two: town and country
    Resource,    ///< found in a region; one for each mark on the map
    MoveLeg,     ///< a stop on the way of the selected group
    DecisionMark, ///< what has been decided for the region under the mouse, as TGameSim::GetDecision counts
    LedgerPicker, ///< a group of options; the next five are clicked as commands/nation/ULedgerCommands.h tells
    EventChoice,  ///< 0 is the event itself
    LedgerReplacement,
    LedgerInvestment,
    LedgerLoyalty,
    LedgerOption,
    RegionMark,   ///< a mark on the map that only tells something
    RegionSight,  ///< a picture that was put on a region: TRegionCmn::DynImages
    ReplayButton, ///< see commands/game/UReplayCommands.h
    ReplayBattle, ///< of the day that a replay shows, as TReplayPlayer::GetBattles counts
    NationRank,   ///< of the main bar; these three only tell something
    NationalAsset,
    TurnDate,
    UnitName,     ///< of the units of the selected group: the band with its name,
    UnitSign,     ///< and its staff sign
    AbilityIcon,  ///< only tells something
    StackPosture, ///< as PostureButton counts them
    StackROE,
    StackStatus,  ///< only tells something
    SpecialOrder, ///< by its code
    SpecialOrderPage,
    OptionRow,     ///< of the options
    OptionStep,    ///< one of its values: MostOptionSteps for each row
    RecruitFilter, ///< of the units that can be raised, by type and by nation
    RecruitNation,
    LedgerTab,
    UnitColumn, ///< of the ledger's list of units: what it can be sorted and filtered by
    UnitFilterButton,
    GroupColumn, ///< the same of its list of groups
    GroupFilterButton,
    ListSwitch, ///< 0 to the groups, 1 to the units
    PageArrow,  ///< 0 back, 1 on, in the pages of the ledger that have their own
    ReportMark, ///< of a battle report; the last four only tell something
    ModelMark,
    EventRegion,
    CreditLogo,
    ReplacementSign, ///< only tells something
    SavedGame,       ///< buttons on a row of the list of saved games, as GetSavedGameButton tells
};

inline constexpr int MostOptionSteps = 8;

/// The UIDs last as long as the program.
int GetSlotUID(PanelSlot kind, int index = 0);
/// -1 when the UID is no place of that kind.
int IndexOfSlot(PanelSlot kind, int uid);
/// The UIDs count anew when the program is started again in this process.
void ForgetSlots();

/// One of the tabs of the panel of forces.
bool IsGroupTab(std::string_view picture);

/// What becomes of a click when somebody has made something of it.
enum class After {
    Commands, ///< the thing may still be a button
    Stop
};

/// Of the mouse button whose click is being answered.
bool IsLeftClick();
