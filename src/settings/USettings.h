// Every rule value and option, as a global variable named like its key. The rows stand in settings/keys/; those of the
// screen and the network are declared in UInterfaceSettings.h, UPictureSettings.h and UNetworkSettings.h.
#pragma once

#include "foundation/UBaseSettings.h"
#include "foundation/display/UFrontEndVars.h"
#include "settings/URuleModes.h"

#include <array>
#include <string_view>
#include <vector>

#define SETTING DECLARE_SETTING
#include "settings/keys/Game.inc"
#undef SETTING

// --- Tables. Their keys are the name and an index: "CityPop3".

/// [row][model family]: how well the family suits a task of the computer opponent.
using TAffinityTable = std::array<std::array<int, 201>, 64>;
inline constexpr int NoAffinity = -1;
extern TAffinityTable AIAffinity;

/// As many as inoMaxScriptOptions.
extern std::vector<bool> inoScriptOption;

/// The population of each city level, from 1. Empty until a file names one.
extern std::vector<int> CityPop;

extern std::array<std::array<int, 10>, 21> PopBehaviorMatrix;

/// One block of 3 rows by 6 columns for each of the six social classes.
using TClassTable = std::array<std::array<std::array<int, 6>, 3>, 6>;
extern TClassTable PopNeedsGoodsMatrix;
extern TClassTable PopContentTaxMatrix;

/// [rule of engagement][combat round]. A list is empty until a file names it.
using TRoundsTable = std::array<std::vector<int>, 8>;
extern TRoundsTable roeRetreatWill;
extern TRoundsTable roeRetreatChance;
extern TRoundsTable roeCombatCoeffOwn;
extern TRoundsTable roeCombatCoeffOpp;

/// The page on which the button of each special order stands; -1 hides it.
extern std::array<int, 35> SpecOrder;

// --- Values that follow from keys

extern int aiAutoTurnCount; ///< Automatic turns still to play; starts at aiAutoTurn.
extern bool MusicOn;        ///< MusicDelay is not 0.

// --- The display, from "Display.opt"

extern int ScreenWidth, ScreenHeight;
extern bool Windowed, Borderless, FullScreen, SoftwareCursor;
/// The panels of the desktop and all. Some would lie over a window that is only as large as the screen.
inline bool CoversScreen() {
    return FullScreen || (Borderless && !Windowed);
}

// --- Loading

/// Reads every "opt" file of the folder and its subfolders. A later file overrides an earlier one.
void LoadSettings(std::string_view folder);

/// The start of a run, once paths, logs and parser are set up: empties the logs folder, then loads the settings, the
/// localised strings and the display options.
bool LoadStartupSettings();

/// Puts every setting back to its default.
void ResetSettings();
