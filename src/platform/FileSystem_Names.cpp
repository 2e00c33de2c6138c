// Between the game's paths and the system's, and the listing of folders.
#include "platform/CodePage.h"
#include "platform/FileSystem.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace platform {
namespace {

/// A name that the code page cannot spell, such as a Greek home folder, must still lead back to its file. In the
/// game's form each of its foreign bytes is this character and two hexadecimal digits.
constexpr char Escape = '\x7F';

bool NeedsEscape(unsigned char byte) {
    return byte >= 0x80 || byte == '\\' || byte == Escape;
}

std::string GameName(std::string_view realName) {
    if (realName.find_first_of("\\\x7F") == realName.npos)
        if (std::optional<std::string> western = TryUtf8ToWestern(realName)) return *western;

    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string name;
    for (const unsigned char byte : realName) {
        if (NeedsEscape(byte))
            name += {Escape, digits[byte >> 4], digits[byte & 0xF]};
        else
            name += static_cast<char>(byte);
    }
    return name;
}

std::string Unescape(std::string text) {
    for (std::size_t at = text.find(Escape); at != text.npos && at + 2 < text.size(); at = text.find(Escape, at + 1)) {
        unsigned char byte = 0;
        const char* end = std::from_chars(&text[at + 1], &text[at + 3], byte, 16).ptr;
        if (end == &text[at + 3] && NeedsEscape(byte)) text.replace(at, 3, 1, static_cast<char>(byte));
    }
    return text;
}

/// Upper case, accented letters included.
std::string Folded(std::string name) {
    for (char& c : name) {
        const unsigned char byte = c;
        const bool accented = byte >= 0xE0 && byte <= 0xFE && byte != 0xF7;
        if (accented || (c >= 'a' && c <= 'z')) c = static_cast<char>(byte - ('a' - 'A'));
    }
    return name;
}

/// Archives made on Windows leave names on the disk that are Western bytes already.
std::string ComparableName(const std::string& realName) {
    return Folded(TryUtf8ToWestern(realName).value_or(realName));
}

bool Exists(const std::string& realPath) {
    struct stat status;
    return lstat(realPath.c_str(), &status) == 0;
}

/// Of several spellings the first in byte order is taken, so that every run finds the same file.
std::string ExistingSpelling(const std::string& folder, const std::string& name) {
    if (name.empty() || Exists(folder + name)) return name;
    const std::string wanted = ComparableName(name);
    std::string best;
    std::error_code error;
    for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; entry != end;
         entry.increment(error)) {
        const std::string candidate = entry->path().filename();
        if (ComparableName(candidate) == wanted && (best.empty() || candidate < best)) best = candidate;
    }
    return best.empty() ? name : best;
}

/// Following such a link would list the same folders without end.
bool LinksToOwnAncestor(const fs::directory_entry& entry) {
    std::error_code error;
    if (!entry.is_symlink(error)) return false;
    const std::string target = fs::canonical(entry.path(), error) / "";
    const std::string folder = fs::canonical(entry.path().parent_path(), error) / "";
    return folder.starts_with(target);
}

} // namespace

std::string PathAsWritten(std::string_view path) {
    // The system would take the path to end there, and so name another file.
    if (path.find('\0') != path.npos) return {};
    std::string written = WesternToUtf8(path);
    std::replace(written.begin(), written.end(), '\\', '/');
    return Unescape(std::move(written));
}

std::string RealPath(std::string_view path) {
    std::string written = PathAsWritten(path);
    if (written.empty() || Exists(written)) return written;

    std::string real;
    for (std::size_t start = 0;;) {
        const std::size_t end = written.find('/', start);
        real += ExistingSpelling(real, written.substr(start, end - start));
        if (end == written.npos) return real;
        real += '/';
        start = end + 1;
    }
}

std::string GamePath(std::string_view realPath) {
    std::string path;
    for (std::size_t start = 0;;) {
        const std::size_t end = realPath.find('/', start);
        path += GameName(realPath.substr(start, end - start));
        if (end == realPath.npos) return path;
        path += '\\';
        start = end + 1;
    }
}

std::vector<FolderEntry> ListFolder(std::string_view folder) {
    std::vector<std::pair<std::string, FolderEntry>> keyed;
    std::error_code error, ignored;
    for (fs::directory_iterator entry(RealPath(folder), error), end; entry != end; entry.increment(error)) {
        const bool isFolder = entry->is_directory(ignored);
        if (isFolder && LinksToOwnAncestor(*entry)) continue;
        const std::string name = GameName(entry->path().filename().native());
        keyed.push_back({Folded(name), {name, isFolder}});
    }
    std::sort(keyed.begin(), keyed.end(), [](const auto& a, const auto& b) {
        return std::tie(a.first, a.second.Name) < std::tie(b.first, b.second.Name);
    });

    std::vector<FolderEntry> entries;
    for (auto& [key, entry] : keyed) entries.push_back(std::move(entry));
    return entries;
}

} // namespace platform
