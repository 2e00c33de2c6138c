// The user's trash as Linux desktops share it: the file goes to "files", a note on where it came from to "info".
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "platform/System.h"

#include <cctype>
#include <cerrno>
#include <cstdio>
#include <filesystem>

namespace platform {
namespace {

std::string PercentEncoded(std::string_view realPath) {
    std::string encoded;
    for (const unsigned char byte : realPath) {
        char code[4];
        const bool plain = std::isalnum(byte) || std::string_view("/-_.~").find(byte) != std::string_view::npos;
        std::snprintf(code, sizeof code, plain ? "%c" : "%%%02X", byte);
        encoded += code;
    }
    return encoded;
}

std::string TrashNote(const std::filesystem::path& origin) {
    return "[Trash Info]\nPath=" + PercentEncoded(origin.native()) + "\nDeletionDate=" + DateText() + "T" + TimeText() +
           "\n";
}

/// The trash may be on another disk, where only files can be moved.
bool MoveFolder(std::string_view from, std::string_view to) {
    const std::string source = RealPath(from), target = RealPath(to), leaving = source + ".deleted";
    if (std::rename(source.c_str(), target.c_str()) == 0) return true;
    if (errno != EXDEV) return false;
    std::error_code failure;
    constexpr auto options = std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks;
    std::filesystem::copy(source, target, options, failure);
    // One that may not leave its place must not be emptied either.
    if (!failure && std::rename(source.c_str(), leaving.c_str()) == 0) {
        RemoveTree(GamePath(leaving));
        return true;
    }
    RemoveTree(to);
    return false;
}

} // namespace

bool MoveToTrash(std::string_view path) {
    const std::string files = DataFolder() + "\\Trash\\files\\", notes = DataFolder() + "\\Trash\\info\\";
    const bool isFolder = IsFolder(path);
    if ((!isFolder && !IsFile(path)) || !MakeFolders(files) || !MakeFolders(notes)) return false;

    std::error_code ignored;
    const std::filesystem::path origin = std::filesystem::absolute(RealPath(path), ignored);
    const std::string ownName = GamePath(origin.filename().native());
    const auto noteOf = [&](const std::string& name) { return notes + name + ".trashinfo"; };
    std::string name = ownName;
    for (int copy = 2; WriteTime(files + name) || WriteTime(noteOf(name)); ++copy)
        name = ownName + '.' + std::to_string(copy);

    if (!ReplaceFile(noteOf(name), TrashNote(origin))) return false;
    if (isFolder ? MoveFolder(path, files + name) : Rename(path, files + name)) return true;
    RemoveFile(noteOf(name));
    return false;
}

} // namespace platform
