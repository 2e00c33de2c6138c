// Wrapped game files: the file keeps its name but is a zip archive with the text as its one entry.
// The password is the setting ArchivePassword; an empty one means no encryption.
#pragma once

#include "foundation/UTypes.h"

#include <limits>
#include <optional>

enum class FileKind { Plain = 0, Zip = 1, Rar = 2, Ace = 3, Unreadable = 99 };
FileKind DetectFileKind(std::string_view path);

struct TLoadedFile {
    std::string Bytes;
    bool WasWrapped = false;
};

/// What keeps a game file from being read.
enum class FileFault { None, Missing, Unreadable, BadArchive, TooLarge };

/// As LoadFromArchive, but tells why there is nothing. A larger text is refused before it takes any room.
std::optional<TLoadedFile> LoadFromArchive(std::string_view path, FileFault& fault,
                                           std::size_t mostBytes = std::numeric_limits<std::size_t>::max());

/// The whole text of a plain or wrapped file (SplitLines gives its lines). Nothing when it is missing, or when it
/// is damaged, which is logged.
std::optional<TLoadedFile> LoadFromArchive(std::string_view path);
/// At most `limit` bytes from the start of the same text; none when it cannot be read.
std::string LoadHeadFromArchive(std::string_view path, std::size_t limit);

enum class Wrapped : bool { No, Yes };

/// Replaces the file in one step. After a failure it is as it was, and the caller reports that.
[[nodiscard]] bool SaveToArchive(std::string_view path, std::string_view bytes, Wrapped wrapped);

enum class KeepSource : bool { No, Yes };

/// Makes an archive of one file.
[[nodiscard]] bool ZipFilesTo(std::string_view file, std::string_view archive, std::string_view password,
                              KeepSource keep);

/// Writes the archive's one entry beside it, under the archive's name with the extension ".tmp".
bool ExtractFromZip(std::string_view archive, std::string_view password);
