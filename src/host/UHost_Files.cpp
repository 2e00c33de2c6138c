// The folder of a game: the names of its files, the writing of a new turn, and the backups.
//
// A new turn is first written beside the old one. Only when all of it is there does the host file's draft get the
// name that says so; from that moment on the turn counts, and whoever opens the game next finishes the job.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/UGroup.h"
#include "forces/UModel.h"
#include "foundation/UBlockText.h"
#include "foundation/UDice.h"
#include "foundation/UDisplay.h"
#include "foundation/UFileNames.h"
#include "foundation/UFiles.h"
#include "foundation/UGuard.h"
#include "foundation/ULocalize.h"
#include "foundation/UPaths.h"
#include "foundation/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"

namespace {

constexpr char TagSeparator = '~';
constexpr std::string_view DraftExt = ".new", CompleteExt = ".complete";

Lines FindByExt(std::string_view folder, std::string_view extension) {
    return FindFiles(JoinPath(folder, Concat("*", extension)));
}

void DeleteDrafts(std::string_view folder) {
    for (const std::string& draft : FindByExt(folder, DraftExt)) DeleteFile(draft);
}

// --- Backups

std::string BackupFolder(std::string_view folder, int number) {
    return Concat(folder, BackupSuffix, number);
}

bool CopyTurnInto(std::string_view folder, std::string_view copy) {
    if (!CreateFolders(copy)) return false;
    for (const std::string& file : FindByExt(folder, ""))
        if (!file.ends_with(DraftExt) && !CopyFileTo(file, JoinPath(copy, ExtractFileName(file)), Overwrite::Yes))
            return false;
    const std::string marker =
        Concat(THost::GetScenarioBaseName(GameSim->GameFilePath), " - Turn", GameSim->CurrentTurn - 1, ".tag");
    return WriteFileBytes(JoinPath(copy, marker), "");
}

/// Frees the first backup's name; the oldest goes when there are as many as are kept.
bool ShiftBackups(std::string_view folder) {
    const int kept = std::max(1, sysBackupNum);
    int last = 0;
    while (last < kept && FolderExists(BackupFolder(folder, last + 1))) ++last;
    if (last == kept && !DeleteFolderTree(BackupFolder(folder, last--))) return false;
    for (; last >= 1; --last)
        if (!RenameFile(BackupFolder(folder, last), BackupFolder(folder, last + 1))) return false;
    return true;
}

void MakeBackup(std::string_view folder) {
    const std::string draft = Concat(folder, BackupSuffix, DraftExt);
    DeleteFolderTree(draft);
    if (CopyTurnInto(folder, draft) && ShiftBackups(folder) && RenameFile(draft, BackupFolder(folder, 1))) return;
    DeleteFolderTree(draft);
    LogMsg({"THost.PostHostProcess", "No backup could be made of this turn in", folder}, Error);
}

// --- The files of a new turn

bool GetsTurnFile(const TFaction& faction) {
    return faction.IsActive() && (!rulNoTurnFileForAI || !faction.IsComputerPlayer() || GameSim->MultiplayerGame);
}

std::string TurnFilePath(std::string_view folder, const TFaction& faction) {
    return JoinPath(folder, THost::GetTurnFileName(GameSim->GameFilePath, faction.GetTag()));
}

std::string WholeGameText(THost& host) {
    ScopedValue whole(host.Serializing, true);
    TBlockWriter out;
    GameSim->Serialize(out);
    return out.TakeBytes();
}

bool WriteDrafts(THost& host, std::string_view folder, std::string_view hostFile) {
    if (!WriteGameFile(Concat(hostFile, DraftExt), WholeGameText(host), UsualWrapping())) return false;
    if (sysNFS) return true;
    for (const TFaction* faction : *GameSim->Factions) {
        if (!GetsTurnFile(*faction)) continue;
        ScopedValue viewer(host.CurrentFactionUID, faction->UID);
        TBlockWriter out;
        GameSim->Serialize(out, faction);
        const Wrapped wrapped = GameSim->MultiplayerGame ? Wrapped::Yes : UsualWrapping();
        if (!WriteGameFile(Concat(TurnFilePath(folder, *faction), DraftExt), out.Bytes(), wrapped)) return false;
    }
    return true;
}

/// The host file comes last: until it is in place, this can be done again.
bool PutDraftsInPlace(std::string_view folder, std::string_view hostFile) {
    for (const std::string& draft : FindByExt(folder, DraftExt))
        if (!RenameFile(draft, StripLastExtension(draft), Overwrite::Yes)) return false;
    if (!RenameFile(Concat(hostFile, CompleteExt), hostFile, Overwrite::Yes)) return false;
    for (const std::string& orders : FindByExt(folder, Concat(".", OrdersExt))) DeleteFile(orders);
    return true;
}

} // namespace

// --- Names

std::string THost::GetScenarioBaseName(std::string_view path) {
    const std::string_view name = ExtractFileName(path);
    const auto separator = name.find(TagSeparator);
    return std::string(separator == name.npos ? FileNameNoExt(name) : name.substr(0, separator));
}

std::string THost::GetFactionTagFromFileName(std::string_view path) {
    const std::string_view name = ExtractFileName(path);
    const auto separator = name.find(TagSeparator);
    return std::string(separator == name.npos ? "" : name.substr(separator + 1, 3));
}

std::string THost::GetScenarioFileName(std::string_view gameFile) {
    return Concat(GetScenarioBaseName(gameFile), ".", ScenarioExt);
}

std::string THost::GetHostFileName(std::string_view gameFile) {
    return Concat(GetScenarioBaseName(gameFile), ".", HostExt);
}

std::string THost::GetTurnFileName(std::string_view gameFile, std::string_view tag) {
    return sysNFS ? GetHostFileName(gameFile) : Concat(GetScenarioBaseName(gameFile), TagSeparator, tag, ".", TurnExt);
}

std::string THost::GetOrderFileName(std::string_view gameFile, std::string_view tag) {
    return Concat(GetScenarioBaseName(gameFile), TagSeparator, tag, ".", OrdersExt);
}

// --- A new game

std::string THost::GetGameDirectory(std::string_view gameFile, std::optional<std::string_view> fixedName) {
    const std::string_view name = fixedName.value_or(FileNameNoExt(gameFile));
    if (!IsPlainFileName(name)) return {};
    std::string folder = JoinPath(fixedName ? MPSavesFolder : SavesFolder, name);
    if (fixedName) {
        if (FolderExists(folder) && !DeleteFolderTree(folder)) return {};
    } else {
        for (int number = 0; FolderExists(folder); ++number) folder = JoinPath(SavesFolder, Concat(name, number));
    }
    return CreateFolders(folder) ? folder : std::string();
}

std::string THost::CreateGameFiles(std::string_view gameFile, std::string_view multiplayerName) {
    const std::string folder =
        GetGameDirectory(gameFile, GameSim->MultiplayerGame ? std::optional(multiplayerName) : std::nullopt);
    if (folder.empty() || GenerateTurnFiles(folder)) return folder;
    DeleteFolder(folder);
    return {};
}

void THost::MakeGameOfScenario() {
    RenewSimpleSupply();
    for (TFaction* faction : *GameSim->Factions)
        faction->AILevel = faction->IsPlayerOrMajor() ? PlayedBy::Human : AIDiffLevel;
    Randomize();
    GameSim->RenewGameSeed();
    if (rulRandomGenerals)
        for (TFaction* faction : *GameSim->Factions) faction->RerollRandomGenerals();
    CalcWeatherPatterns();
    // A scenario knows only the models' cohesion; leaders and modifiers have their say now.
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups)
            for (TSubUnit* element : group->Elements())
                element->SetCohesion(element->GetEffectiveCohesion() + element->MaxCohesion() -
                                     element->GetModel().Cohesion);
}

// --- A new turn

bool THost::GenerateTurnFiles(std::string_view folder, KeepBackup backup) {
    if (!FolderExists(folder)) {
        LogMsg({"THost.GenerateTurnFiles", "Game directory doesn't exists", folder}, Critical);
        return false;
    }
    if (GameSim->GameFileKind == GameFile::Turn) {
        LogMsg(
            {"THost.GenerateTurnFiles", "This data type can't be used for hosting, DataType:", GameSim->GameFileKind},
            Critical);
        return false;
    }
    const std::string hostFile = JoinPath(folder, GetHostFileName(GameSim->GameFilePath));
    DeleteDrafts(folder);
    const bool complete = Guarded({"THost.GenerateTurnFiles", Critical}, false, [&] {
        if (GameSim->GameFileKind == GameFile::Scenario) MakeGameOfScenario();
        if (!AIActivated)
            for (TFaction* faction : *GameSim->Factions) faction->AILevel = PlayedBy::Human;
        if (!WriteDrafts(*this, folder, hostFile)) return false;
        if (backup == KeepBackup::Yes) MakeBackup(folder);
        return RenameFile(Concat(hostFile, DraftExt), Concat(hostFile, CompleteExt), Overwrite::Yes);
    });
    if (!complete) DeleteDrafts(folder);
    if (!complete || !PutDraftsInPlace(folder, hostFile)) {
        LogMsg({"THost.GenerateTurnFiles", "Unable to write the game's files in", folder}, Error);
        Display().SetStatusText(GetLocalString("strSaveLocked"));
        UpdateDisplay();
        return false;
    }
    for (const TFaction* faction : *GameSim->Factions)
        if (!sysNFS && !GetsTurnFile(*faction)) DeleteFile(TurnFilePath(folder, *faction));
    return true;
}

bool THost::FinishInterruptedTurn(std::string_view gameFile) {
    const std::string_view folder = ExtractFileDir(gameFile);
    const std::string hostFile = JoinPath(folder, GetHostFileName(gameFile));
    if (!FileExists(Concat(hostFile, CompleteExt))) return false;
    LogMsg({"THost.FinishInterruptedTurn", "Putting the last hosted turn in place in", folder});
    return PutDraftsInPlace(folder, hostFile);
}

bool THost::GenerateNewScen() {
    if (GameSim->GameFileKind != GameFile::Scenario) {
        LogMsg({"THost.GenerateNewScen", "Not a scenario file"}, Error);
        return false;
    }
    return Guarded({"THost.GenerateNewScen", Critical}, false, [&] {
        if (!WriteGameFile(GameSim->GameFilePath, WholeGameText(*this), Wrapped::No))
            throw TFault("Unable to write " + GameSim->GameFilePath);
        return true;
    });
}
