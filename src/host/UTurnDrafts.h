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
std::string DigestOfFile(std::string_view path);
/// For a file that the new turn no longer has. With its digest it goes only if no other has come in its place by then.
[[nodiscard]] bool DraftRemovalOf(std::string_view path, std::string_view digest = {});
/// Copies the old turn with its orders. A failure is logged and costs only the backup.
void DraftBackup(std::string_view folder, std::string_view tagFileName);
/// Below the game's own folder. 1 is the newest.
std::string BackupFolder(std::string_view folder, int number);
void DeleteDrafts(std::string_view folder);

/// Makes the turn count.
[[nodiscard]] bool CommitDrafts(std::string_view hostFile);
bool IsTurnPending(std::string_view hostFile);
/// Can be done again after it failed or was cut short.
[[nodiscard]] bool PutPendingTurnInPlace(std::string_view hostFile);
/// Whether its host file is one. If not, the reason is noted.
bool IsPendingTurnSound(std::string_view hostFile);
