// What follows from the answers to the two small dialogs: the one that asks, and the one that takes a text.
#include "commands/clicks/UDialogs.h"

#include "commands/UAfterOrder.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UPickers.h"
#include "commands/game/UTurnCommands.h"
#include "commands/game/UUnsavedOrders.h"
#include "commands/program/UMultiplayer.h"
#include "commands/states/UGameStates.h"
#include "foundation/texts/UScreenTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

using Input = TGameStatesHandler::Input;

void CloseWithComplaint(std::string_view complaint) {
    LogMsg({"TGameSim.OnYesNoDialogValidate", complaint}, Error);
    GameStates.Show(stYesNoDialog, false);
}

/// The saved game that the dialog was opened for; empty: the one in play.
std::string GetChosenGame() {
    const TFileList& files = Screen.Files;
    return IsIndexOf(files.Chosen, files.Rows) ? files.Rows[files.Chosen].Path : std::string();
}

/// Without a chosen game, that in play is saved again under the new name.
void NameGame() {
    const std::string game = GetChosenGame(), name = GameStates.InputText;
    GameStates.Show(stStringEdit, false);
    game.empty() ? CopyGameInPlay(name) : RenameSavedGameFolder(game, name);
    Screen.Files = {}; // to be listed anew
}

template <bool (*Command)(std::string_view)>
void DoWithChosenGame() {
    const std::string game = GetChosenGame();
    GameStates.Show(stStringEdit, false);
    if (!game.empty()) Command(game);
    Screen.Files = {};
}

struct TInputRow {
    Input For;
    void (*Confirm)();
};

constexpr TInputRow InputRows[] = {
    {Input::FindRegion, [] { GameStates.Show(stStringEdit, false); }},
    {Input::RenameGroup,
     [] {
         NameForce(GameStates.InputText);
         GameStates.Show(stStringEdit, false);
     }},
    {Input::RenameGame, NameGame},
    {Input::NameGame, StartNamedGame},
    {Input::RestoreGame, DoWithChosenGame<RestoreBackupFolder>},
    {Input::DeleteGame, DoWithChosenGame<DeleteSavedGameFolder>},
};

} // namespace

std::string GetQuitQuestion() {
    // Nobody keeps count of what is changed in a scenario.
    const bool losesWork = EditorMode ? GameSim->GameLoaded : HasUnsavedOrders();
    return losesWork ? strDialogTitleQuitGame : GetLocalString("strDialogTitleQuitMenu");
}

void AskWhetherToQuit() {
    constexpr int onlyQuitDialog = 2;
    if (inoNewYesNoDialog == onlyQuitDialog) return GameStates.Show(stGUIQuitDialog, true);
    Screen.Question = GetQuitQuestion();
    GameStates.Show(stYesNoDialog, true);
    GameStates.YesNoKind = Question::Quit;
}

TGroup* GetForceToName() {
    const TFaction* player = GameSim->PlayerFaction;
    return player ? player->GetGroupByUID(GameStates.ForceToName) : nullptr;
}

void NameForce(const std::string& name) {
    TGroup* force = GetForceToName();
    if (!force || name == force->GetName()) return;
    force->CustomName.clear();
    force->UpdateName();
    if (name != force->GetName()) force->CustomName = name;
    force->UpdateDisplay();
    UpdateAfterOrder();
}

void OnYesNoDialogValidate() {
    switch (GameStates.YesNoKind) {
    case Question::NotAsked: return CloseWithComplaint("YesNo Dialog visible, but in uninvoked state");
    case Question::Unknown: return CloseWithComplaint("YesNo Dialog visible, but in unknown state");
    case Question::Quit: return QuitWithSplash();
    case Question::HostWithoutOrders: return EndTurnWithoutMissingOrders();
    case Question::Logout: return LogOut();
    default: return;
    }
}

void OnStringEditValidate() {
    const auto row = std::ranges::find(InputRows, GameStates.InputKind, &TInputRow::For);
    if (row != std::end(InputRows)) row->Confirm();
}
