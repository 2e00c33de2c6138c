// The drafts of a new turn, putting them in place, and the backups.
#include "host/UTurnDrafts.h"

#include "foundation/ULog.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "platform/Digest.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view DraftExt = ".new", RemovalExt = ".gone", CompleteExt = ".complete";

Lines FindByExt(std::string_view folder, std::string_view extension) {
    return FindFiles(JoinPath(folder, Concat("*", extension)));
}

bool SyncWithFolder(const Lines& files, std::string_view folder) {
    return std::all_of(files.begin(), files.end(), platform::SyncToDisk) && platform::SyncToDisk(folder);
}

// --- Backups

std::string BackupDraft(std::string_view folder) {
    return Concat(folder, BackupSuffix, DraftExt);
}

void LogMissingBackup(std::string_view folder) {
    LogMsg({"THost.PostHostProcess", "No backup could be made of this turn in", folder}, Error);
}

bool CopyTurnInto(std::string_view folder, std::string_view copy) {
    for (const std::string& file : FindByExt(folder, "")) {
        if (file.ends_with(DraftExt) || file.ends_with(RemovalExt) || platform::IsLink(file)) continue;
        if (!CopyFileTo(file, JoinPath(copy, ExtractFileName(file)), Overwrite::Yes)) return false;
    }
    return true;
}

/// Frees the first backup's name. The oldest goes when there are as many as are kept, and with it those that are older
/// still, from a time when more were kept. Cut short, it leaves a gap in the numbers, and goes on from there the next
/// time.
bool ShiftBackups(std::string_view folder) {
    const int kept = std::max(1, sysBackupNum);
    int last = 0;
    while (FolderExists(BackupFolder(folder, last + 1))) ++last;
    for (; last >= kept; --last)
        if (!DeleteFolderTree(BackupFolder(folder, last))) return false;
    for (; last >= 1; --last)
        if (!RenameFile(BackupFolder(folder, last), BackupFolder(folder, last + 1))) return false;
    return true;
}

/// When it fails, the draft stays for as long as the turn is pending, so that the next attempt finds it.
void PutBackupInPlace(std::string_view folder) {
    const std::string draft = BackupDraft(folder);
    if (FolderExists(draft) && ShiftBackups(folder)) RenameFile(draft, BackupFolder(folder, 1));
}

void GiveUpBackupWithoutPlace(std::string_view folder) {
    const std::string draft = BackupDraft(folder);
    if (!FolderExists(draft)) return;
    LogMissingBackup(folder);
    DeleteFolderTree(draft);
}

void FinishRemoval(const std::string& removal) {
    const std::string_view file = StripLastExtension(removal);
    const std::string digest = ReadFileBytes(removal).value_or("");
    if (digest.empty() || digest == DigestOfFile(file)) DeleteFile(file);
    DeleteFile(removal);
}

} // namespace

std::string DraftOf(std::string_view path) {
    return Concat(path, DraftExt);
}

std::string BackupFolder(std::string_view folder, int number) {
    return Concat(folder, BackupSuffix, number);
}

std::string DigestOfFile(std::string_view path) {
    // Many nations have no orders, and reading what is missing searches its folder for other spellings again and again.
    return platform::Fingerprint(FileExists(path) ? ReadFileBytes(path).value_or("") : "");
}

bool DraftRemovalOf(std::string_view path, std::string_view digest) {
    return !FileExists(path) || WriteFileBytes(Concat(path, RemovalExt), digest);
}

void DraftBackup(std::string_view folder, std::string_view tagFileName) {
    const std::string draft = BackupDraft(folder);
    if (CreateFolders(draft) && CopyTurnInto(folder, draft) && WriteFileBytes(JoinPath(draft, tagFileName), "") &&
        SyncWithFolder(FindByExt(draft, ""), draft))
        return;
    DeleteFolderTree(draft);
    LogMissingBackup(folder);
}

void DeleteDrafts(std::string_view folder) {
    for (const std::string_view extension : {DraftExt, RemovalExt})
        for (const std::string& draft : FindByExt(folder, extension)) DeleteFile(draft);
    DeleteFolderTree(BackupDraft(folder));
}

bool CommitDrafts(std::string_view hostFile) {
    const std::string_view folder = ExtractFileDir(hostFile);
    return SyncWithFolder(FindByExt(folder, DraftExt), folder) &&
           SyncWithFolder(FindByExt(folder, RemovalExt), folder) &&
           RenameFile(DraftOf(hostFile), Concat(hostFile, CompleteExt), Overwrite::Yes);
}

bool IsTurnPending(std::string_view hostFile) {
    return FileExists(Concat(hostFile, CompleteExt));
}

bool IsPendingTurnSound(std::string_view hostFile) {
    return ReadGameToLoad(Concat(hostFile, CompleteExt)).size() > 0;
}

bool PutPendingTurnInPlace(std::string_view hostFile) {
    const std::string_view folder = ExtractFileDir(hostFile);
    if (!platform::SyncToDisk(folder)) return false;
    PutBackupInPlace(folder);
    for (const std::string& draft : FindByExt(folder, DraftExt))
        if (!RenameFile(draft, StripLastExtension(draft), Overwrite::Yes)) return false;
    for (const std::string& removal : FindByExt(folder, RemovalExt)) FinishRemoval(removal);
    if (!platform::SyncToDisk(folder) || !RenameFile(Concat(hostFile, CompleteExt), hostFile, Overwrite::Yes))
        return false;
    // Should this fail, the worst that a power cut can do is to make the turn pending again.
    platform::SyncToDisk(folder);
    GiveUpBackupWithoutPlace(folder);
    return true;
}
