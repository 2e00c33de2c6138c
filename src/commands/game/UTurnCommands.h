// Saving, ending the turn, going on with a game and quitting, as the player asks for them by a button or a key. While a
// turn is hosted these do nothing, but for quitting.
#pragma once

#include "foundation/UTypes.h"

enum class GameMoment;

enum class AskForName : bool { No, Yes };
/// Writes the player's orders; in edit mode, the scenario.
void OnSaveGame(AskForName ask = AskForName::No);

/// In a game that is played by sending files: which file goes to whom, and where it is. A sentence a line.
Lines TellWhatToSend();
/// The hint of the button that ends the turn, with the files that go to and fro.
Lines DescribeEndOfTurn();

/// Hands in the orders, and hosts the turn where the host file is. Does nothing in a multiplayer game, whose turns are
/// not hosted from the map.
void EndTurn();
/// The player has answered that the computer shall play for those who gave no orders.
void EndTurnWithoutMissingOrders();

/// Back to the game in play, or to the one played last, on the same side.
void ContinueGame();

/// Asks a guest who opens a new turn whether he wants to watch the last one, when its replay has come with it.
void OfferReplay();

/// Starts a new game of the scenario, or goes on with the saved game, on that side; with an empty tag, on the one that
/// the file names. False: it could not be read, or its password is another, and no game is loaded.
bool PlayGame(std::string_view path, std::string_view sideTag);

/// On the map, after another nation has become the player's.
void ShowOtherNation();

/// Ends the program, sometimes after a closing picture.
void QuitWithSplash();
/// The shell shows that picture, until a key is pressed or some seconds have passed.
extern void (*ShowClosingPicture)();

/// What the windows do when a turn is handed in and hosted; the display tells of these moments.
void FollowTurn(GameMoment moment);

/// What the player may read while his turn is hosted or his map is loaded, until the next tip.
const std::string& GetTip();
/// None comes twice until all have been shown.
void PickTip();
