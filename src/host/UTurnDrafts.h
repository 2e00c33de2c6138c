// How a new turn replaces the old one, so that no crash, full disk or power cut leaves a mixture of the two.
//
// Its files and the backup of the old turn are first written as drafts. Only when all are on the disk does the host
// file's draft get the name that says so. From that moment on the turn counts: it is pending until everything is in
// place, and if its host dies, whoever opens the game next finishes the job.
#pragma once

#include <string>
#include <string_view>

/// Where a file of the new turn is written first.
std::string DraftOf(std::string_view path);
/// For a file that the new turn no longer has.
[[nodiscard]] bool DraftRemovalOf(std::string_view path);
/// Copies the old turn with its orders. A failure is logged and costs only the backup.
void DraftBackup(std::string_view folder, std::string_view tagFileName);
/// Below the game's own folder. 1 is the newest.
std::string BackupFolder(std::string_view folder, int number);
void DeleteDrafts(std::string_view folder);

/// Makes the turn count.
[[nodiscard]] bool CommitDrafts(std::string_view hostFile);
bool IsTurnPending(std::string_view hostFile);
/// Can be done again after it failed or was cut short. Orders for any other turn than the new one are deleted.
[[nodiscard]] bool PutPendingTurnInPlace(std::string_view hostFile, int newTurn);
/// Read from its host file. NotANumber, with the reason noted, when that file is none.
int PendingTurn(std::string_view hostFile);
