// Files and folders under the game's own paths: Western bytes, backslashes, any letter case.
// "\home\ann\Games" is absolute; a forward slash separates too. Nothing here throws.
#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// The system's path, without a look at the disk.
std::string PathAsWritten(std::string_view path);
/// The system's path: each name in the spelling under which it exists, or as written when it does not.
std::string RealPath(std::string_view path);
/// The game's form of a path that came from the system.
std::string GamePath(std::string_view realPath);

bool IsFile(std::string_view path);
bool IsFolder(std::string_view path);
/// Whether this user may not read the file or look into the folder, or one that leads to it.
bool IsRefused(std::string_view path);
/// As far as its rights tell. Nothing is written to find out.
bool MayWriteIn(std::string_view folder);
/// A symbolic link, whatever it leads to.
bool IsLink(std::string_view path);
/// Seconds since 1970.
std::optional<std::int64_t> WriteTime(std::string_view path);

struct FolderEntry {
    std::string Name;
    bool IsFolder = false;
};
/// Sorted by name, letter case ignored; empty when the folder cannot be read.
std::vector<FolderEntry> ListFolder(std::string_view folder);

/// At most `limit` bytes from the start.
std::optional<std::string> ReadFile(std::string_view path, std::size_t limit = std::numeric_limits<std::size_t>::max());
/// Writes beside the target and renames over it, so a failure leaves the old file.
bool ReplaceFile(std::string_view path, std::string_view bytes);
bool AppendToFile(std::string_view path, std::string_view bytes);
/// Waits until a file's bytes, or a folder's names, would outlast a power cut.
bool SyncToDisk(std::string_view path);

/// Makes the file if need be. Nobody but its owner can read it then, also after ReplaceFile.
bool MakePrivate(std::string_view path);

bool MakeFolders(std::string_view path);
/// Replaces a file that has the new name.
bool Rename(std::string_view from, std::string_view to);
bool RemoveFile(std::string_view path);
bool RemoveEmptyFolder(std::string_view path);
/// True when nothing is left. Links are removed, not followed.
bool RemoveTree(std::string_view path);
/// A folder goes there with all that is in it.
bool MoveToTrash(std::string_view path);

/// While it lives, no other process gets the folder's lock. It leaves no file behind, however the process ends.
class FolderLock {
public:
    explicit FolderLock(std::string_view folder);
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;
    ~FolderLock();

    /// Never true for a missing folder, or on a file system without locks.
    bool IsHeldByAnother() const { return HeldByAnother; }

private:
    int Handle;
    bool HeldByAnother;
};

/// For tests: while it lives, ReplaceFile and AppendToFile fail part way for every path that holds the text.
class FullDisk {
public:
    explicit FullDisk(std::string_view pathPart = {});
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;
    ~FullDisk();
};

} // namespace platform
