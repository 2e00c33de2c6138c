// The questions that the player answers, and the texts that he is asked for.
#pragma once

#include <string>

class TGroup;

/// What GameStates.YesNoKind can be.
namespace Question {
inline constexpr int NotAsked = 0, Unknown = 1, Quit = 2, RestoreGame = 6, HostWithoutOrders = 7, Logout = 11,
                     Other = 12;
}

/// It warns of lost orders only while there is a game that could lose them.
std::string GetQuitQuestion();
/// In the dialog of the interface that is played.
void AskWhetherToQuit();
/// Whom the typed name is for, whoever is chosen meanwhile. Nothing when he is gone.
TGroup* GetForceToName();
/// A force that is given back its own name has none from the player.
void NameForce(const std::string& name);
/// A click on the mark that confirms, by what the dialog is open for.
void OnYesNoDialogValidate();
void OnStringEditValidate();
