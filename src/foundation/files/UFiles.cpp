// Finding, reading, writing and deleting files.
#include "foundation/files/UFiles.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"

namespace {

/// `folder` ends with its backslash, or is empty for the current one.
void CollectFiles(const std::string& folder, std::string_view mask, Recurse recurse, Lines& found) {
    if (platform::IsRefused(folder)) NoteUnreadable(folder);
    for (const platform::FolderEntry& entry : platform::ListFolder(folder.empty() ? "." : folder)) {
        if (!entry.IsFolder && MatchesMask(entry.Name, mask)) found.push_back(folder + entry.Name);
        if (entry.IsFolder && recurse == Recurse::Yes) CollectFiles(folder + entry.Name + '\\', mask, recurse, found);
    }
}

bool RemoveEach(const Lines& files, bool (*remove)(std::string_view)) {
    bool allGone = true;
    for (const std::string& file : files)
        if (!remove(file)) allGone = false;
    return allGone;
}

} // namespace

bool FileExists(std::string_view path) {
    return platform::IsFile(path);
}

bool FolderExists(std::string_view path) {
    return platform::IsFolder(path);
}

bool CreateFolders(std::string_view path) {
    return platform::MakeFolders(path);
}

bool CanWriteIn(std::string_view folder) {
    const std::string probe = JoinPath(folder, "!");
    if (!FolderExists(folder) || !WriteFileBytes(probe, "")) return false;
    DeleteFile(probe);
    return true;
}

Lines FindFiles(std::string_view pathWithMask, Recurse recurse) {
    // Only a backslash ends the folder: no file fits the mask of a line that starts with "//".
    const std::size_t folderSize = pathWithMask.rfind('\\') + 1;
    const std::string_view mask = pathWithMask.substr(folderSize);
    Lines found;
    // As on Windows, "*.*" also stands for names without a dot.
    CollectFiles(std::string(pathWithMask.substr(0, folderSize)), mask == "*.*" ? "*" : mask, recurse, found);
    return found;
}

std::optional<std::string> ReadFileBytes(std::string_view path) {
    std::optional<std::string> bytes = platform::ReadFile(path);
    if (!bytes && (FileExists(path) || platform::IsRefused(path))) NoteUnreadable(path);
    return bytes;
}

std::optional<Lines> ReadLines(std::string_view path) {
    const std::optional<std::string> bytes = ReadFileBytes(path);
    if (!bytes) return std::nullopt;
    const std::vector<std::string_view> lines = SplitLines(*bytes);
    return Lines(lines.begin(), lines.end());
}

bool WriteFileBytes(std::string_view path, std::string_view bytes) {
    return platform::ReplaceFile(path, bytes);
}

bool WriteLines(std::string_view path, const Lines& lines) {
    return WriteFileBytes(path, JoinLines(lines));
}

bool AppendFileBytes(std::string_view path, std::string_view bytes) {
    return platform::AppendToFile(path, bytes);
}

bool CopyFileTo(std::string_view source, std::string_view target, Overwrite overwrite) {
    if (overwrite == Overwrite::No && FileExists(target)) return false;
    const std::optional<std::string> bytes = ReadFileBytes(source);
    return bytes && WriteFileBytes(target, *bytes);
}

bool RenameFile(std::string_view from, std::string_view to, Overwrite overwrite) {
    if (overwrite == Overwrite::No && (FileExists(to) || FolderExists(to))) return false;
    return platform::Rename(from, to);
}

bool MoveFileToFolder(std::string_view path, std::string_view folder) {
    return RenameFile(path, JoinPath(folder, ExtractFileName(path)));
}

bool DeleteFile(std::string_view path) {
    return platform::RemoveFile(path);
}

bool RecycleFile(std::string_view path) {
    return platform::MoveToTrash(path);
}

bool DeleteFolder(std::string_view folder, ToRecycleBin recycle) {
    if (folder.empty()) return false;
    const bool allGone =
        RemoveEach(FindFiles(JoinPath(folder, "*")), recycle == ToRecycleBin::Yes ? RecycleFile : DeleteFile);
    platform::RemoveEmptyFolder(folder);
    return allGone;
}

bool DeleteMatchingFiles(std::string_view pathWithMask) {
    return RemoveEach(FindFiles(pathWithMask), DeleteFile);
}

void EmptyFolder(std::string_view folder) {
    if (platform::IsLink(folder)) return;
    for (const platform::FolderEntry& entry : platform::ListFolder(folder)) {
        const std::string path = JoinPath(folder, entry.Name);
        entry.IsFolder ? EmptyFolder(path) : static_cast<void>(DeleteFile(path));
    }
}

bool DeleteFolderTree(std::string_view folder) {
    return platform::RemoveTree(folder);
}

std::optional<std::int64_t> FileTime(std::string_view path) {
    return platform::WriteTime(path);
}

std::string FileDateText(std::string_view path) {
    const std::optional<std::int64_t> written = FileTime(path);
    return written ? platform::DateText(*written) + " " + platform::TimeText(*written) : "";
}
