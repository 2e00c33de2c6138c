// The steps of the generator. Each reads one folder of data/ and adds its files and aliases to the game folder.
#pragma once

#include "makegame/GameFolder.h"

#include <map>

namespace makegame {

void AddLists(const Path& folder, TGameFolder& game);       // Lists.cpp
void AddMap(const Path& folder, TGameFolder& game);         // MapPlan.cpp
void AddSounds(const Path& folder, TGameFolder& game);      // sounds/Sounds.cpp
void AddAliases(const Path& folder, TGameFolder& game);     // Copies.cpp
void AddSettings(const Path& folder, TGameFolder& game);    // Copies.cpp
void AddStrings(const Path& folder, TGameFolder& game);     // Strings.cpp
void AddScenarios(const Path& folder, TGameFolder& game);   // Scenarios.cpp
void AddWindows(const Path& folder, TGameFolder& game);     // forms/Windows.cpp
void AddPictures(const Path& folder, TGameFolder& game);    // pictures/Pictures.cpp
void AddCopiedFiles(const Path& folder, TGameFolder& game); // Copies.cpp

/// What the scenarios make of a region.
struct TSettlement {
    std::string Nation;   ///< the tag of the one whose land it is at first
    std::string Builder;  ///< who has built there, also on land that is nobody's
    bool HasTown = false; ///< or a farm, a mine and the like
    bool HasHarbour = false, HasRailway = false;
};

/// By the regions' short names.
std::map<std::string, TSettlement> ReadSettlements(const Path& scenarios);

/// Runs all steps on the sources, and adds to what `game` holds already. What has slips is left out; they are noted.
TGameFolder MakeDraft(const Path& data, TGameFolder game);
/// The same, but throws all slips as one.
TGameFolder MakeGame(const Path& data, TGameFolder game = TGameFolder());

} // namespace makegame
