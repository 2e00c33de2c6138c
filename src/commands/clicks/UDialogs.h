// The questions that the player answers, and the texts that he is asked for.
#pragma once

#include <string>

/// What GameStates.YesNoKind can be.
namespace Question {
inline constexpr int NotAsked = 0, Unknown = 1, Quit = 2, RestoreGame = 6, HostWithoutOrders = 7, Logout = 11,
                     Other = 12;
}

/// It warns of lost orders only while there is a game that could lose them.
std::string GetQuitQuestion();
/// In the dialog of the interface that is played.
void AskWhetherToQuit();
/// A click on the mark that confirms, by what the dialog is open for.
void OnYesNoDialogValidate();
void OnStringEditValidate();
