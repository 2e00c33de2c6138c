// Questions, details and messages that the player opens and answers, and the way the map is shown.
#pragma once

#include <string>
#include <string_view>

class TGameEvent;
class TModel;
class TSubUnit;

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

/// Opens the window that the message asks for. It counts as read.
void OnMessageDoubleClic(TGameEvent& message);
/// The player has clicked it in the list. When a message is open, that one is only closed.
void OpenMessage(TGameEvent& message);
/// False when none was open.
bool CloseMessage();
/// The model window of an element or a model; a second time closes it.
void ToggleUnitDetail(TSubUnit& element);
void ToggleModelDetail(const TModel& model);

// --- The map's overlays and filters, by the number in the text of their button. The one that is shown is switched off.
void SelectOverlay(std::string_view buttonText);
void SwitchOverlay(int wanted);
void ShowOverlayHint();
const std::string& GetOverlayName(int overlay);
void SelectMapFilter(std::string_view buttonText);
void OnMinimapClick();
