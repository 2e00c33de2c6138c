// The classic lists from which a game, a replay and a side are picked.
#pragma once

#include "foundation/UTypes.h"

class TFaction;

/// For which the list of files is open: what its panel keeps as ReturnAction.
namespace PickFor {
inline constexpr std::string_view NewGame = "NewGame", LoadGame = "LoadGame", Replay = "Replay";
}

/// Opens the list in the main menu.
void PickFile(std::string_view purpose);
/// In the main menu, in whichever way the menus list them.
void ShowNewGames();
/// Empty while it is closed.
std::string_view GetPickPurpose();
/// Lets the player choose his side in the game that was loaded. Where there is but one, he plays it.
void PickFaction();
/// Those that a player can lead.
std::vector<const TFaction*> ListSides();
/// Lets him type what the game is called that he begins; then he chooses his side.
void NameNewGame();
/// With the name that he has typed.
void StartNamedGame();
/// What can be done to the files of a saved game, by the buttons on its row.
enum class SavedGameButton { Rename, Restore, Delete, Count };
int GetSavedGameButton(int row, SavedGameButton button);
/// Asks him first, or for the new name.
void AskAboutSavedGame(int row, SavedGameButton button);
/// A click on a row of one of the lists. False when the thing is none.
bool ClickPicker(int uid);
