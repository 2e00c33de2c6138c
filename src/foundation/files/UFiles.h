// Finding, reading, writing and deleting files. Names are found in any letter case. Nothing here logs or throws.
#pragma once

#include "foundation/files/UFileNames.h"

#include <optional>

bool FileExists(std::string_view path);
bool FolderExists(std::string_view path);
/// With all that lead to it; true when it exists afterwards.
bool CreateFolders(std::string_view path);
/// Tries it, with a file named "!".
bool CanWriteIn(std::string_view folder);

enum class Recurse : bool { No, Yes };

/// The full paths that match "folder\*.ter": by name, letter case ignored, each subfolder's files in its place.
Lines FindFiles(std::string_view pathWithMask, Recurse recurse = Recurse::No);

/// Nothing when the file is missing or unreadable.
std::optional<std::string> ReadFileBytes(std::string_view path);
std::optional<Lines> ReadLines(std::string_view path);

/// These replace the file in one step: after a failure it is as it was. The folder must exist.
[[nodiscard]] bool WriteFileBytes(std::string_view path, std::string_view bytes);
[[nodiscard]] bool WriteLines(std::string_view path, const Lines& lines);
[[nodiscard]] bool AppendFileBytes(std::string_view path, std::string_view bytes);

enum class Overwrite : bool { No, Yes };
bool CopyFileTo(std::string_view source, std::string_view target, Overwrite overwrite);
/// Files and folders.
bool RenameFile(std::string_view from, std::string_view to, Overwrite overwrite = Overwrite::No);
bool MoveFileToFolder(std::string_view path, std::string_view folder);

/// False when the file is missing or stays.
bool DeleteFile(std::string_view path);
/// Moves it to the desktop's trash.
bool RecycleFile(std::string_view path);

/// These delete all they can, and give false when a file stays.
enum class ToRecycleBin : bool { No, Yes };
/// The files directly in it, then the folder if that leaves it empty.
bool DeleteFolder(std::string_view folder, ToRecycleBin recycle = ToRecycleBin::No);
bool DeleteMatchingFiles(std::string_view pathWithMask);
/// All files in it and in its subfolders, which stay. What a link leads to is left alone.
void EmptyFolder(std::string_view folder);
bool DeleteFolderTree(std::string_view folder);

/// When it was last written, in seconds since 1970; nothing when it is missing.
std::optional<std::int64_t> FileTime(std::string_view path);
/// The same as local date and time; empty when it is missing.
std::string FileDateText(std::string_view path);
