// Opening the lists, and what a picked row starts.
#include "commands/game/UPickers.h"

#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/game/UUnsavedOrders.h"
#include "commands/states/UGameStates.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

void PickRow(const std::string& path) {
    const std::string_view purpose = GetPickPurpose();
    if (purpose == PickFor::Replay) {
        OnReplay_FilePicked(path);
        return;
    }
    if (!MayLeaveGame()) return;
    const bool isNew = purpose == PickFor::NewGame;
    const bool opened = isNew ? GameSim->OnNewGame_FilePicked(path) : GameSim->OnLoadGame_FilePicked(path);
    if (!opened) ShowFault("");
    if (!opened || isNew || GameStates.IsInState(stFactionPick)) return;
    GameStates.OutState(stFilePick);
    OfferReplay();
}

bool ClickFile(int uid) {
    const auto& rows = Screen.Files.Rows;
    const auto row = std::ranges::find(rows, uid, &TFileRow::UID);
    if (row == rows.end()) return false;
    PlayTick();
    PickRow(std::string(row->Path));
    return true;
}

bool ClickSavedGameButton(int uid) {
    constexpr int buttons = int(SavedGameButton::Count);
    const int slot = IndexOfSlot(PanelSlot::SavedGame, uid);
    if (!IsIndexOf(slot / buttons, Screen.Files.Rows) || slot < 0) return false;
    PlayTick();
    AskAboutSavedGame(slot / buttons, SavedGameButton(slot % buttons));
    return true;
}

void PlayAs(int factionUID) {
    GameStates.OutState(stFactionPick);
    GameSim->OnNewGame_FactionPicked(factionUID);
}

bool ClickFaction(int uid) {
    if (!GameSim->Factions->GetFactionByUID(uid)) return false;
    PlayTick();
    PlayAs(uid);
    return true;
}

/// Who leaves the panel unanswered is back at the list of files.
void LeadBackToFiles(std::string_view panel) {
    if (TFrontEndDef* open = FrontEnds.GetFED(panel, false))
        open->SetReturnTarget(FrontEndUID("FILEPICK"), PickFor::NewGame);
}

/// The scenario's title, where there is room for it.
std::string ProposeNameOfNewGame() {
    const std::string title = GetLocalString(GameSim->Scenario.DisplayName);
    const bool fits = !title.empty() && CountOf(title) <= TGameStatesHandler::LongestName;
    return fits ? title : std::string(FileNameNoExt(GameSim->GameFilePath));
}

} // namespace

void PickFile(std::string_view purpose) {
    TFrontEndDef* picker = FrontEnds.GetFED("FILEPICK", false);
    if (!picker || IsHosting()) return;
    picker->SetReturnTarget(FrontEndUID("MAINMENU"), purpose);
    // While a scenario is loaded, even if it was only looked at, saved games can't be deleted, restored or renamed.
    if (purpose == PickFor::LoadGame && !EditorMode) GameSim->GameFileKind = GameFile::Turn;
    Screen.Files = {};
    Screen.Pages.SeeAIFiles = TFileParser::GetValue(JoinPath(SettingsFolder, "Display.opt"), "SeeAIFiles") == "1";
    GameStates.Show(stFilePick, true);
}

void ShowNewGames() {
    GameStates.ToState(stMainMenu);
    inoUseNewEntryMenus ? GameStates.Show(stGUINewScen, true) : PickFile(PickFor::NewGame);
}

std::string_view GetPickPurpose() {
    const TFrontEndDef* picker = GameStates.IsInState(stFilePick) ? FrontEnds.GetFED("FILEPICK", false) : nullptr;
    return picker ? std::string_view(picker->ReturnAction) : std::string_view();
}

void PickFaction() {
    GameStates.OutState(stFilePick);
    GameStates.Show(stFactionPick, true);
    LeadBackToFiles("FACTIONPICK");
    // Later it asks for other names.
    if (TFrontEndDef* name = FrontEnds.GetFED("STRINGEDIT", false)) name->SetReturnTarget(NoUID, NoAction);
    if (const auto sides = ListSides(); sides.size() == 1) PlayAs(sides[0]->UID);
}

std::vector<const TFaction*> ListSides() {
    std::vector<const TFaction*> sides;
    for (const TFaction* faction : *GameSim->Factions)
        if (faction->IsOpenToPlayers()) sides.push_back(faction);
    return sides;
}

void NameNewGame() {
    GameStates.OutState(stFilePick);
    GameStates.OpenNameNewGameEdit();
    LeadBackToFiles("STRINGEDIT");
    GameStates.InputText = ProposeNameOfNewGame();
    GameStates.InputIsSelected = true;
}

void StartNamedGame() {
    // Its files are called like the scenario's, unless he has typed another name.
    GameSim->GameName = GameStates.InputText == ProposeNameOfNewGame() ? "" : GameStates.InputText;
    GameStates.Show(stStringEdit, false);
    PickFaction();
}

int GetSavedGameButton(int row, SavedGameButton button) {
    return GetSlotUID(PanelSlot::SavedGame, row * int(SavedGameButton::Count) + int(button));
}

void AskAboutSavedGame(int row, SavedGameButton button) {
    using enum TGameStatesHandler::Input;
    if (button == SavedGameButton::Restore && !HasBackup(Screen.Files.Rows[row].Path))
        return ShowNotice(GetLocalString("strGUINS_FileRestore_fail"));
    constexpr TGameStatesHandler::Input purposes[] = {RenameGame, RestoreGame, DeleteGame};
    GameStates.Show(stStringEdit, true);
    Screen.Files.Chosen = row;
    GameStates.InputKind = purposes[int(button)];
}

bool ClickPicker(int uid) {
    return (GameStates.IsInState(stFactionPick) && ClickFaction(uid)) ||
           (GameStates.IsInState(stFilePick) && (ClickFile(uid) || ClickSavedGameButton(uid)));
}
