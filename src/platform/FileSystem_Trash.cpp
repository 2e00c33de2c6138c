// The user's trash as Linux desktops share it: the file goes to "files", a note on where it came from to "info".
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "platform/System.h"

#include <cctype>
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

} // namespace

bool MoveToTrash(std::string_view path) {
    const std::string files = DataFolder() + "\\Trash\\files\\", notes = DataFolder() + "\\Trash\\info\\";
    if (!IsFile(path) || !MakeFolders(files) || !MakeFolders(notes)) return false;

    std::error_code ignored;
    const std::filesystem::path origin = std::filesystem::absolute(RealPath(path), ignored);
    const std::string ownName = GamePath(origin.filename().native());
    const auto noteOf = [&](const std::string& name) { return notes + name + ".trashinfo"; };
    std::string name = ownName;
    for (int copy = 2; WriteTime(files + name) || WriteTime(noteOf(name)); ++copy)
        name = ownName + '.' + std::to_string(copy);

    if (!ReplaceFile(noteOf(name), TrashNote(origin))) return false;
    if (Rename(path, files + name)) return true;
    RemoveFile(noteOf(name));
    return false;
}

} // namespace platform
