// Saved games as folders: deleting, restoring, renaming and copying one. Each has the host file, the turns and orders
// of its sides, and the backups. Any of its files names it. False: not done, and everything is as it was.
#pragma once

#include <string>
#include <string_view>

/// The player's side and the folder of his game: the same in all its turns.
std::string GetGameInPlay();
/// A sentence about a saved game names it as the list does, by its folder: "Narrows/Narrows.hst is damaged".
std::string WithoutSavesFolder(std::string_view sentence);

/// Whether the file belongs to a backup, and not to the game itself.
bool IsInBackup(std::string_view file);

/// Whether the nation's orders for that turn lie beside the game's file.
bool HasOrders(std::string_view gameFile, std::string_view tag, int turn);

/// To the desktop's trash.
bool DeleteSavedGameFolder(std::string_view gameFile);
/// Whether a turn of the game can be taken back: none can in its first.
bool HasBackup(std::string_view gameFile);
/// The newest backup takes the place of the game's files, and the older ones move up.
bool RestoreBackupFolder(std::string_view gameFile);
/// Refused for a name in use. The game in play and the one played last go by their new name.
bool RenameSavedGameFolder(std::string_view gameFile, std::string_view newName);
/// The present name with the date of the turn, and a number when there is such a game.
std::string ProposeNameOfCopy();
/// A copy of the game in play, under its own name; play goes on in the old one.
bool CopyGameInPlay(std::string_view newName);
