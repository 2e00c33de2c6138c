// Wrapping and unwrapping game files. It all happens in memory, so no half-done file is ever left behind.
#include "foundation/files/UZekZip.h"

#include "foundation/UBaseSettings.h"
#include "foundation/ULog.h"
#include "foundation/USysInfo.h"
#include "foundation/files/UFiles.h"
#include "platform/FileSystem.h"
#include "platform/Zip.h"

namespace {

constexpr std::string_view UnwrappedExt = ".tmp";
constexpr std::string_view AceSignature = "**ACE**";
constexpr std::size_t AceOffset = 7;

FileKind KindOf(std::string_view bytes) {
    if (bytes.starts_with("PK\x03\x04")) return FileKind::Zip;
    if (bytes.starts_with("Rar!")) return FileKind::Rar;
    if (bytes.size() > AceOffset && bytes.substr(AceOffset).starts_with(AceSignature)) return FileKind::Ace;
    return FileKind::Plain;
}

platform::Unzipped Unwrap(std::string_view archive, std::string_view password,
                          std::size_t mostBytes = std::numeric_limits<std::size_t>::max()) {
    platform::Unzipped unzipped = platform::Unzip(archive, password, mostBytes);
    // Not critical, which would end the program: the archive may be anybody's.
    if (unzipped.Entries == 0 || unzipped.Entries > 1)
        LogMsg({"UZekZip.ExtractFromZip", "None or more than one extracted file"}, Error);
    return unzipped;
}

bool WriteArchive(std::string_view path, std::string_view entryName, std::string_view bytes,
                  std::string_view password) {
    const std::optional<std::string> archive = platform::Zip(entryName, bytes, password);
    return archive && WriteFileBytes(path, *archive);
}

} // namespace

FileKind DetectFileKind(std::string_view path) {
    const std::optional<std::string> head = platform::ReadFile(path, AceOffset + AceSignature.size());
    return head ? KindOf(*head) : FileKind::Unreadable;
}

std::optional<TLoadedFile> LoadFromArchive(std::string_view path, FileFault& fault, std::size_t mostBytes) {
    fault = FileFault::Missing;
    if (!FileExists(path)) return std::nullopt;
    fault = FileFault::Unreadable;
    // One byte more than wanted tells a file that is too large.
    std::optional<std::string> bytes = platform::ReadFile(path, mostBytes + (mostBytes < SIZE_MAX));
    if (!bytes) return std::nullopt;
    fault = bytes->size() > mostBytes ? FileFault::TooLarge : FileFault::None;
    if (fault != FileFault::None) return std::nullopt;
    if (KindOf(*bytes) != FileKind::Zip) return TLoadedFile{std::move(*bytes), false};

    platform::Unzipped unzipped = Unwrap(*bytes, ArchivePassword, mostBytes);
    if (unzipped.Bytes) return TLoadedFile{std::move(*unzipped.Bytes), true};
    fault = unzipped.TooLarge ? FileFault::TooLarge : FileFault::BadArchive;
    return std::nullopt;
}

std::optional<TLoadedFile> LoadFromArchive(std::string_view path) {
    FileFault fault;
    std::optional<TLoadedFile> file = LoadFromArchive(path, fault);
    if (file || fault == FileFault::Missing) return file;
    LogMsg({"LoadFromArchive", path, "seems corrupted (error message only in IDE, otherwise reporting)"},
           IsDebuggerHooked() ? Error : Reporting);
    return std::nullopt;
}

std::string LoadHeadFromArchive(std::string_view path, std::size_t limit) {
    if (DetectFileKind(path) != FileKind::Zip) return platform::ReadFile(path, limit).value_or("");
    return platform::UnzipHead(platform::ReadFile(path).value_or(""), ArchivePassword, limit);
}

bool SaveToArchive(std::string_view path, std::string_view bytes, Wrapped wrapped) {
    if (wrapped == Wrapped::No) return WriteFileBytes(path, bytes);
    return WriteArchive(path, ChangeFileExt(ExtractFileName(path), UnwrappedExt), bytes, ArchivePassword);
}

bool ZipFilesTo(std::string_view file, std::string_view archive, std::string_view password, KeepSource keep) {
    const std::optional<std::string> bytes = ReadFileBytes(file);
    if (!bytes || !WriteArchive(archive, ExtractFileName(file), *bytes, password)) return false;
    if (keep == KeepSource::No && platform::RealPath(file) != platform::RealPath(archive)) DeleteFile(file);
    return true;
}

bool ExtractFromZip(std::string_view archive, std::string_view password) {
    std::optional<std::string> bytes = ReadFileBytes(archive);
    if (bytes) bytes = Unwrap(*bytes, password).Bytes;
    return bytes && WriteFileBytes(ChangeFileExt(archive, UnwrappedExt), *bytes);
}
