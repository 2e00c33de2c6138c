// The saved games, with what can be done to their files.
#include "windows/menus/UGUILoadGame.h"

#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view FileButtons[] = {"btnFileDelete", "btnFileRename", "btnFileRestore"};

/// Its own calendar may differ from those of the others in the list, and of the game in play, which keeps its own.
std::string GetTurnDate(const TScenInfos& infos) {
    const OnExit restore([before = TurnsPerYear] { UseCalendar(before); });
    UseCalendar(infos.TurnsPerYear);
    return TurnDateLabel(infos.CurrentTurn, WithComma::Yes);
}

constexpr std::string_view FileOfOneNation = "trn";

/// A guest has been sent the turn files of his own side alone.
const TFactionDef* FindOnlySide(std::string_view turnFile) {
    const std::string tag = THost::GetFactionTagFromFileName(turnFile);
    const Lines files = FindFiles(JoinPath(ExtractFileDir(turnFile), Concat("*", ExtractFileExt(turnFile))));
    const auto isHis = [&](const std::string& file) { return THost::GetFactionTagFromFileName(file) == tag; };
    return !tag.empty() && std::ranges::all_of(files, isHis) ? FactionDefs.GetByTag(tag) : nullptr;
}

/// The one nation that a person plays. Nobody does so for good before the first turn is hosted.
const TFactionDef* FindOnlyPlayed(std::string_view path) {
    const TTextLines lines = ReadGameFile(path);
    const TFactionDef* only = nullptr;
    for (const LineSpan faction : FindBlocks(lines, "Faction")) {
        if (TFaction::PeekBlockAILevel(faction) != PlayedBy::Human) continue;
        if (only) return nullptr;
        only = FactionDefs.TryGet(TFaction::PeekBlockDef(faction));
        if (!only) return nullptr;
    }
    return only;
}

/// The files of that kind, one for each game, the latest first. Where one side's is damaged, another's stands for all.
Lines FindGamesWith(std::string_view extension) {
    Lines files = FindFiles(JoinPath(SavesFolder, Concat("*.", extension)), Recurse::Yes);
    std::erase_if(files, IsInBackup);
    Lines games;
    std::ranges::reverse(files); // of several games of one scenario, the latest has the highest number
    for (const std::string& file : files) {
        const bool isNew = games.empty() || HostFileBeside(games.back()) != HostFileBeside(file);
        if (isNew) games.emplace_back();
        if (isNew || !TGameSim::IsValidGameFile(games.back())) games.back() = NewestTurnFile(file);
    }
    return games;
}

} // namespace

// --- What saved games and replays share

void TSavedGameChooser::Init() {
    TGameChooser::Init();
    if (!EditorMode) GameSim->GameFileKind = GameFile::Turn; // a scenario that is edited stays one
}

Lines TSavedGameChooser::FindGames() const {
    return FindGamesWith(TurnExt);
}

bool TSavedGameChooser::IsSuggested(const TChoice& choice) const {
    return SameText(HostFileBeside(FindLastPlayed()), HostFileBeside(choice.Path));
}

const TFactionDef* TSavedGameChooser::FindSide(const TChoice& choice) const {
    if (IsSuggested(choice)) return FactionDefs.GetByTag(LastPlayedGame.substr(0, LastPlayedGame.find('|')));
    if (const TFactionDef* only = FindOnlySide(choice.Path)) return only;
    const TFactionDef* played = FindOnlyPlayed(choice.Path);
    return played ? played : TGameChooser::FindSide(choice);
}

std::string TSavedGameChooser::GetCardHint(const TChoice& choice, int number) const {
    return Concat(number, "/", CountOf(Choices), " ", choice.Infos.DisplayName, " [", NameOfGame(choice.Path), "]\xA7",
                  FormatLocal(GetLocalString("strGUILG_Saved"), {GetTurnDate(choice.Infos), FileDateText(choice.Path)}),
                  "\xA7\xA7", GetLocalString("$strGUINS_OpenFolder"));
}

std::string TSavedGameChooser::GetDuration(const TChoice& choice) const {
    if (!choice.Fault.empty()) return GetLocalString("$strGUILG_Unusable");
    if (choice.Infos.Length <= 0) return strGameEnded; // the turn of the end is not played
    const int turn = choice.Infos.CurrentTurn - choice.Infos.StartTurn + 1;
    return FormatLocal(GetLocalString("$strGUILG_Turn"), {turn, turn - 1 + choice.Infos.Length});
}

std::string TSavedGameChooser::GetAdvice() const {
    return Choices.empty() ? GetLocalString("$strGUILG_NoGames") : std::string();
}

std::string TSavedGameChooser::GetTitleWith(std::string_view remark, const TChoice& choice) const {
    const std::string name = TitleOfGame(choice.Path, choice.Infos);
    const auto* label = Find<TZekLabel>("lbFile1");
    return Concat(label ? FitTextToWidth(name, label->FontID, label->Width) : name, "\xA7", remark);
}

void TSavedGameChooser::OnChosen(const TChoice& choice) const {
    if (RenderInfos.Ctrl) platform::ShowFolder(ExtractFileDir(choice.Path));
}

void TSavedGameChooser::LockMenus(bool locked) {
    TGameChooser::LockMenus(locked);
    for (const std::string_view name : FileButtons) Unlock(name, !locked);
    auto* restore = Find<TZekGraphicButton>("btnFileRestore", Missing::Ignore);
    if (locked || !restore || !GetChosen()) return;
    const bool canRestore = HasBackup(GetChosen()->Path);
    restore->HintWhenDisabled = true;
    restore->SetHint(GetLocalString(canRestore ? "strGUINS_FileRestore" : "strGUINS_FileRestore_fail"));
    if (!canRestore) restore->ShowDisabled();
}

// --- The saved games

void TGUILoadGame::Init() {
    TSavedGameChooser::Init();
    OnClick("btnFileRestore", [this] { Restore(); });
    OnClick("btnFileDelete", [this] { Delete(); });
    OnClick("btnFileRename", [this] { Rename(); });
    OnClick("btnFileService", [this] {
        PlaySoftTick();
        const auto* first = Find<TZekGraphicButton>(FileButtons[0]);
        const bool isOpen = first && !first->IsShownDisabled();
        LockMenus(isOpen);
    });
}

void TGUILoadGame::Fill() {
    for (const std::string_view orders : {"btnOrders1", "btnOrders2"}) SetVisible(orders, false);
    SetVisible("btnFileService", GetChosen());
    TSavedGameChooser::Fill();
}

Lines TGUILoadGame::FindGames() const {
    Lines games = TSavedGameChooser::FindGames();
    for (std::string& other : FindGamesWith(sysNFS ? FileOfOneNation : HostExt)) {
        const auto isSame = [&](const std::string& game) { return HostFileBeside(game) == HostFileBeside(other); };
        if (std::ranges::none_of(games, isSame)) games.push_back(std::move(other));
    }
    return games;
}

std::string TGUILoadGame::FindFault(const std::string& path, LineSpan lines) const {
    if (!SameText(ExtractFileExt(path), Concat(".", TurnExt)))
        return FormatLocal(GetLocalString("$strGUILG_OtherMode"),
                           {WithoutSavesFolder(ShownPath(path)), sysNFS ? 0 : 1});
    if (TGameSim::IsValidGameLines(lines)) return {};
    return WithoutSavesFolder(Concat(ShownPath(path), " ", ReadSoundGame(path).Fault, "."));
}

std::string TGUILoadGame::GetCardHint(const TChoice& choice, int number) const {
    return choice.Fault.empty() ? TSavedGameChooser::GetCardHint(choice, number) : choice.Fault;
}

std::string TGUILoadGame::GetCardTitle(const TChoice& choice) const {
    return GetTitleWith(choice.Fault.empty() ? GetTurnDate(choice.Infos) : GetLocalString("$strGUILG_Unusable"),
                        choice);
}

std::string TGUILoadGame::GetAdvice() const {
    return Choices.empty() ? TSavedGameChooser::GetAdvice() : GetLocalString("$strGUILG_Advice");
}

void TGUILoadGame::ShowSide(const TChoice& choice, int side, TSideNations nations) const {
    const auto hasOrders = [&](const TFactionDef* nation) {
        return HasOrders(choice.Path, nation->FactionTag, choice.Infos.CurrentTurn);
    };
    SetVisible(Concat("btnOrders", side), !nations.empty() && std::ranges::all_of(nations, hasOrders));
}

void TGUILoadGame::Start() {
    const std::string& listed = GetChosen()->Path;
    const std::string name(FileNameNoExt(listed)), side = Side ? Side->FactionTag : "";
    // Each side may have a file of its own.
    const std::string path =
        Side ? NewestTurnFile(JoinPath(ExtractFileDir(listed), THost::GetTurnFileName(listed, side))) : listed;
    if (PlayGame(path, side)) {
        GameStates.Show(stGUILoadGame, false);
        return OfferReplay();
    }
    TellWhyNotOpened(name);
}

void TGUILoadGame::Delete() {
    if (!GetChosen()) return;
    PlaySoftTick();
    DeleteSavedGameFolder(GetChosen()->Path);
    OnOpen();
}

void TGUILoadGame::Restore() {
    if (!GetChosen()) return;
    PlaySoftTick();
    using enum DialogButton;
    const std::string question =
        FormatLocal(GetLocalString("$strGUINS_AskToRestore"), {TitleOfGame(GetChosen()->Path, GetChosen()->Infos)});
    if (ZekMessageDlg(question, DialogType::Confirmation, {Yes, No}) != Yes) return;
    RestoreBackupFolder(GetChosen()->Path);
    OnOpen();
}

void TGUILoadGame::Rename() {
    if (!GetChosen()) return;
    PlaySoftTick();
    GameStates.InputText = GetChosen()->Path;
    GameStates.Show(stGUIRenameGame, true);
}

// --- The replays

namespace {

/// That of any side.
bool HasReplay(std::string_view turnFile) {
    return !FindFiles(JoinPath(ExtractFileDir(turnFile), Concat("*.", ReplayExt))).empty();
}

/// The last turn is the one that was recorded.
std::string GetRecordedDate(TScenInfos infos) {
    --infos.CurrentTurn;
    return GetTurnDate(infos);
}

} // namespace

bool TGUILoadReplay::IsListed(const std::string& /*path*/, LineSpan lines) const {
    return TGameSim::IsValidGameLines(lines);
}

std::string TGUILoadReplay::GetCardTitle(const TChoice& choice) const {
    return GetTitleWith(HasReplay(choice.Path) ? GetRecordedDate(choice.Infos) : GetLocalString("strGUILR_NoTurn"),
                        choice);
}

std::string TGUILoadReplay::FindReplay() const {
    if (!GetChosen() || !Side) return {};
    const std::string path = JoinPath(ExtractFileDir(GetChosen()->Path), TReplay::FileNameFor(*Side));
    return FileExists(path) ? path : std::string();
}

void TGUILoadReplay::Fill() {
    TSavedGameChooser::Fill();
    if (auto* watch = Find<TZekGraphicButton>("btnGO"); watch && FindReplay().empty()) watch->ShowDisabled();
}

void TGUILoadReplay::Start() {
    if (OnReplay_FilePicked(FindReplay())) GameStates.Show(stGUILoadReplay, false);
}

std::string TGUILoadReplay::GetDuration(const TChoice& choice) const {
    const bool isRecorded = Side ? !FindReplay().empty() : HasReplay(choice.Path);
    return isRecorded ? FormatLocal(GetLocalString("strGUILR_Shows"), {GetRecordedDate(choice.Infos)})
                      : GetLocalString("strReplayMissing");
}
