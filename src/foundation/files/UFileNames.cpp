// Paths as texts, and file masks.
#include "foundation/files/UFileNames.h"

#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

constexpr std::string_view Separators = "\\/";

bool InSet(char c, std::string_view set) {
    const bool negated = set.starts_with('!');
    if (negated) set.remove_prefix(1);
    const auto rank = [](char letter) { return static_cast<unsigned char>(UpCase(letter)); };
    while (!set.empty()) {
        const std::string_view range = set.substr(0, set.size() >= 3 && set[1] == '-' ? 3 : 1);
        if (rank(c) >= rank(range.front()) && rank(c) <= rank(range.back())) return !negated;
        set.remove_prefix(range.size());
    }
    return negated;
}

/// The length of the mask's first item when the character matches it, else 0. An unclosed "[" stands for itself.
std::size_t MatchItem(char c, std::string_view mask) {
    if (mask.empty()) return 0;
    const std::size_t closing = mask.front() == '[' ? mask.find(']') : mask.npos;
    if (closing != mask.npos) return InSet(c, mask.substr(1, closing - 1)) ? closing + 1 : 0;
    return mask.front() == '?' || UpCase(mask.front()) == UpCase(c) ? 1 : 0;
}

} // namespace

std::string_view ExtractFilePath(std::string_view path) {
    const std::size_t last = path.find_last_of(Separators);
    return path.substr(0, last == path.npos ? 0 : last + 1);
}

std::string_view ExtractFileName(std::string_view path) {
    return path.substr(ExtractFilePath(path).size());
}

std::string_view ExtractFileDir(std::string_view path) {
    const std::string_view folder = ExtractFilePath(path);
    return folder.size() > 1 ? folder.substr(0, folder.size() - 1) : folder;
}

std::string_view ExtractFileExt(std::string_view path) {
    return ExtractFileName(path).substr(FileNameNoExt(path).size());
}

std::string_view FileNameNoExt(std::string_view path) {
    return StripLastExtension(ExtractFileName(path));
}

std::string_view LastFolderName(std::string_view path) {
    const std::string_view folder = ExtractFileDir(path);
    if (folder.size() <= 1) return {};
    const std::size_t last = folder.find_last_of(Separators);
    return last == folder.npos ? folder : folder.substr(last);
}

std::string_view StripLastExtension(std::string_view text) {
    return text.substr(0, text.rfind('.'));
}

std::string ChangeFileExt(std::string_view path, std::string_view extension) {
    return Concat(ExtractFilePath(path), FileNameNoExt(path), extension);
}

std::string JoinPath(std::string_view folder, std::string_view name) {
    std::string path(folder);
    EnsureTrailingBackslash(path);
    while (name.starts_with('\\')) name.remove_prefix(1);
    return path.append(name);
}

void RemoveTrailingBackslashes(std::string& path) {
    while (path.ends_with('\\')) path.pop_back();
}

void EnsureTrailingBackslash(std::string& path) {
    RemoveTrailingBackslashes(path);
    path += '\\';
}

bool IsPlainFileName(std::string_view name) {
    const auto isForbidden = [](unsigned char c) {
        return c < ' ' || Contains(std::string_view("\\/:*?\"<>|\x7F"), c);
    };
    const bool onlyDotsAndBlanks = name.find_first_not_of(". ") == name.npos;
    return !onlyDotsAndBlanks && std::none_of(name.begin(), name.end(), isForbidden);
}

bool LeavesFolder(std::string_view path) {
    return Contains(SplitToListBySet(path, Separators), "..");
}

bool MatchesMask(std::string_view name, std::string_view mask) {
    // After a mismatch the last "*" takes one character more.
    bool starSeen = false;
    std::string_view maskAfterStar, nameAfterStar;
    while (!name.empty()) {
        if (mask.starts_with('*')) {
            mask.remove_prefix(1);
            starSeen = true;
            maskAfterStar = mask;
            nameAfterStar = name;
        } else if (const std::size_t length = MatchItem(name.front(), mask)) {
            mask.remove_prefix(length);
            name.remove_prefix(1);
        } else if (starSeen) {
            nameAfterStar.remove_prefix(1);
            name = nameAfterStar;
            mask = maskAfterStar;
        } else {
            return false;
        }
    }
    return mask.find_first_not_of('*') == mask.npos;
}

std::string ToPlainFileName(std::string_view text) {
    std::string name(text);
    for (char& c : name)
        if (c != ' ' && (c == '!' || !IsNameChar(c))) c = '_';
    return name;
}
