// Copying, renaming, restoring and deleting saved games. Each command works beside the game first, so that a full disk
// or a crash leaves either the old files or the new ones.
#include "commands/game/UGameFolders.h"

#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameFile.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "host/UTurnDrafts.h"
#include "platform/FileSystem.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view Draft = ".restored";

/// `deed` as the names of the texts have it.
bool Tell(std::string_view deed, bool isDone) {
    ShowNotice(GetLocalString(Concat("$strGUINS_File", deed, isDone ? "_done" : "_fail")));
    return isDone;
}

/// The game's folder while nobody else works on it; empty when it is no saved game, or is being hosted.
class TSavedGame {
public:
    explicit TSavedGame(std::string_view gameFile) : Path(ExtractFileDir(gameFile)), Lock(Path) {
        const std::string_view name = ExtractFileName(Path);
        if (!FolderExists(Path) || name.empty() || ContainsStr(name, "Saves") || Lock.IsHeldByAnother() ||
            GameSim->GameFileKind == GameFile::Scenario)
            Path.clear();
    }
    explicit operator bool() const { return !Path.empty(); }

    std::string Path;

private:
    platform::FolderLock Lock;
};

/// "Narrows~CDV.ord", "Narrows.hst" and "Narrows - Turn 3.rpl" begin with the name of their game; "Narrowsea.txt" does
/// not.
std::string WithNewBase(std::string_view file, std::string_view oldBase, std::string_view newBase) {
    if (!StartsWithText(file, oldBase)) return std::string(file);
    const std::string_view rest = file.substr(oldBase.size());
    const bool isOfGame = rest.starts_with('~') || rest.starts_with('.') || StartsWithText(rest, " - Turn");
    return isOfGame ? Concat(newBase, rest) : std::string(file);
}

bool IsGoodName(std::string_view name) {
    return IsPlainFileName(name) && !ContainsStr(name, "~") && !ContainsStr(name, "Saves");
}

bool TakeBack(const Lines& files) {
    for (const std::string& file : files) DeleteFile(file);
    return false;
}

bool CopyFolder(const std::string& from, const std::string& to, std::string_view oldBase, std::string_view newBase) {
    if (!CreateFolders(to)) return false;
    for (const platform::FolderEntry& entry : platform::ListFolder(from)) {
        const std::string source = JoinPath(from, entry.Name);
        if (platform::IsLink(source)) continue;
        if (entry.IsFolder
                ? !CopyFolder(source, JoinPath(to, entry.Name), oldBase, newBase)
                : !CopyFileTo(source, JoinPath(to, WithNewBase(entry.Name, oldBase, newBase)), Overwrite::No))
            return false;
    }
    return true;
}

using TRenames = std::vector<std::pair<std::string, std::string>>;

void Undo(const TRenames& done) {
    for (auto rename = done.rbegin(); rename != done.rend(); ++rename) RenameFile(rename->second, rename->first);
}

bool RenameFilesIn(const std::string& folder, std::string_view oldBase, std::string_view newBase, TRenames& done) {
    for (const platform::FolderEntry& entry : platform::ListFolder(folder)) {
        const std::string file = JoinPath(folder, entry.Name);
        if (platform::IsLink(file)) continue;
        if (entry.IsFolder) {
            if (!RenameFilesIn(file, oldBase, newBase, done)) return false;
            continue;
        }
        const std::string_view name = ExtractFileName(file);
        const std::string newName = WithNewBase(name, oldBase, newBase);
        if (newName == name) continue;
        const std::string target = JoinPath(ExtractFileDir(file), newName);
        if (!RenameFile(file, target)) return false;
        done.emplace_back(file, target);
    }
    return true;
}

/// Going on with a game whose files are gone, or of another turn, would give orders to nobody. It is read anew then.
void ForgetIfInPlay(const std::string& folder) {
    if (SameText(ExtractFileDir(GameSim->GameFilePath), folder)) GameSim->Flush();
}

std::string Follow(std::string_view path, const std::string& oldFolder, const std::string& newFolder,
                   std::string_view oldBase, std::string_view newBase) {
    if (!SameText(ExtractFileDir(path), oldFolder)) return std::string(path);
    return JoinPath(newFolder, WithNewBase(ExtractFileName(path), oldBase, newBase));
}

/// Files that are written beside those whose place they will take.
struct TDrafts {
    Lines Targets, Files;
};

bool CopyBackup(const std::string& backup, const std::string& folder, TDrafts& drafts) {
    for (const std::string& file : FindFiles(JoinPath(backup, "*"))) {
        if (SameText(ExtractFileExt(file), ".tag") || platform::IsLink(file)) continue;
        drafts.Targets.push_back(JoinPath(folder, ExtractFileName(file)));
        drafts.Files.push_back(drafts.Targets.back() + std::string(Draft));
        if (!CopyFileTo(file, drafts.Files.back(), Overwrite::Yes)) return false;
    }
    return !drafts.Targets.empty();
}

bool PutInPlace(const TDrafts& drafts, const std::string& folder) {
    for (int index = 0; index < CountOf(drafts.Targets); ++index) {
        if (!RenameFile(drafts.Files[index], drafts.Targets[index], Overwrite::Yes)) return false;
        if (index == 0) ForgetIfInPlay(folder);
    }
    return true;
}

/// The replay of the turn that has been taken back would pass for the last one.
void DeleteLaterReplays(const std::string& folder, const Lines& restored) {
    for (const TFactionDef* nation : FactionDefs) {
        const std::string replay = JoinPath(folder, TReplay::FileNameFor(*nation));
        if (!Contains(restored, replay) && FileExists(replay)) DeleteFile(replay);
    }
}

bool RestoreBackup(std::string_view gameFile) {
    const TSavedGame game(gameFile);
    const std::string newest = game ? BackupFolder(game.Path, 1) : std::string();
    if (!game || !FolderExists(newest)) return false;
    // The backup stays until all are in place, so a second try can finish what breaks off here.
    TDrafts drafts;
    if (!CopyBackup(newest, game.Path, drafts) || !PutInPlace(drafts, game.Path)) return TakeBack(drafts.Files);
    DeleteLaterReplays(game.Path, drafts.Targets);
    if (!DeleteFolderTree(newest)) return true; // the turn is back all the same
    for (int number = 2; FolderExists(BackupFolder(game.Path, number)); ++number)
        if (!RenameFile(BackupFolder(game.Path, number), BackupFolder(game.Path, number - 1))) break;
    return true;
}

bool RenameGame(std::string_view gameFile, std::string_view newName) {
    const TSavedGame game(gameFile);
    if (!game || !IsGoodName(newName)) return false;
    const std::string target = JoinPath(ExtractFileDir(game.Path), newName);
    if (FolderExists(target) || FileExists(target)) return false;

    const std::string oldBase = THost::GetScenarioBaseName(gameFile), played = FindLastPlayed();
    TRenames done;
    if (!RenameFilesIn(game.Path, oldBase, newName, done) || !RenameFile(game.Path, target)) {
        Undo(done);
        return false;
    }
    GameSim->GameFilePath = Follow(GameSim->GameFilePath, game.Path, target, oldBase, newName);
    const std::size_t bar = LastPlayedGame.find('|'); // the side comes before, if at all
    if (const std::string path = Follow(played, game.Path, target, oldBase, newName); path != played)
        RememberLastPlayed(bar == std::string::npos ? "" : LastPlayedGame.substr(0, bar), path);
    return true;
}

/// Where the name is in use, a number is added.
bool CopyGame(const std::string& game, std::string_view newName) {
    const std::string wanted = JoinPath(ExtractFileDir(game), newName);
    std::string target = wanted;
    for (int number = 0; FolderExists(target) || FileExists(target); ++number) target = Concat(wanted, number);
    if (CopyFolder(game, target, THost::GetScenarioBaseName(GameSim->GameFilePath), newName)) return true;
    DeleteFolderTree(target);
    return false;
}

} // namespace

std::string GetGameInPlay() {
    return Concat(GameSim->PlayerFaction->GetTag(), ExtractFileDir(GameSim->GameFilePath));
}

std::string WithoutSavesFolder(std::string_view sentence) {
    const std::string folder = ShownPath(SavesFolder) + "/";
    return std::string(sentence.starts_with(folder) ? sentence.substr(folder.size()) : sentence);
}

/// A game can have the name of such a folder; it is no backup.
bool IsInBackup(std::string_view file) {
    const std::string_view folder = LastFolderName(file);
    return StartsWithText(folder, BackupSuffix) && IsInteger(folder.substr(BackupSuffix.size())) &&
           ExtractFileDir(ExtractFileDir(file)) != SavesFolder;
}

bool HasOrders(std::string_view gameFile, std::string_view tag, int turn) {
    const std::string orders = JoinPath(ExtractFileDir(gameFile), THost::GetOrderFileName(gameFile, tag));
    return FileExists(orders) && PeekOrdersTurn(orders) == turn;
}

bool DeleteSavedGameFolder(std::string_view gameFile) {
    const TSavedGame game(gameFile);
    const bool isDeleted = game && RecycleFile(game.Path);
    if (isDeleted) ForgetIfInPlay(game.Path);
    return Tell("Delete", isDeleted);
}

bool HasBackup(std::string_view gameFile) {
    return FolderExists(BackupFolder(ExtractFileDir(gameFile), 1));
}

bool RestoreBackupFolder(std::string_view gameFile) {
    return Tell("Restore", RestoreBackup(gameFile));
}

bool RenameSavedGameFolder(std::string_view gameFile, std::string_view newName) {
    return Tell("Rename", RenameGame(gameFile, newName));
}

std::string ProposeNameOfCopy() {
    const auto endingOf = [](int turn) {
        std::string date = Concat("-", TurnDateLabel(turn, WithComma::No));
        std::erase_if(date, [](char c) { return !IsNameChar(c); });
        return date;
    };
    std::string name = NameOfGame(GameSim->GameFilePath);
    // That of a copy ends with a date already.
    for (int turn = GameSim->CurrentTurn; turn > 0; --turn)
        if (const std::size_t date = name.find(endingOf(turn)); date != name.npos) name.erase(date);
    name += endingOf(GameSim->CurrentTurn);
    std::string free = name;
    for (int number = 2; FolderExists(JoinPath(SavesFolder, free)); ++number) free = Concat(name, "-", number);
    return free;
}

bool CopyGameInPlay(std::string_view newName) {
    const TSavedGame game(GameSim->GameFilePath);
    if (!game || !IsGoodName(newName) || !CopyGame(game.Path, newName)) return Tell("Copy", false);
    ShowNotice(FormatLocal(GetLocalString("strSaveFinish"), {newName}));
    return true;
}
