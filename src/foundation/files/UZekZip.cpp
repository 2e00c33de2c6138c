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

std::optional<std::string> Unwrap(std::string_view archive, std::string_view password) {
    platform::Unzipped unzipped = platform::Unzip(archive, password);
    if (unzipped.Entries == 0 || unzipped.Entries > 1)
        LogMsg({"UZekZip.ExtractFromZip", "None or more than one extracted file"}, Critical);
    return std::move(unzipped.Bytes);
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

std::optional<TLoadedFile> LoadFromArchive(std::string_view path) {
    if (!FileExists(path)) return std::nullopt;
    std::optional<std::string> bytes = ReadFileBytes(path);
    const bool wrapped = bytes && KindOf(*bytes) == FileKind::Zip;
    if (wrapped) bytes = Unwrap(*bytes, ArchivePassword);
    if (bytes) return TLoadedFile{std::move(*bytes), wrapped};

    LogMsg({"LoadFromArchive", path, "seems corrupted (error message only in IDE, otherwise reporting)"},
           IsDebuggerHooked() ? Error : Reporting);
    return std::nullopt;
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
    if (bytes) bytes = Unwrap(*bytes, password);
    return bytes && WriteFileBytes(ChangeFileExt(archive, UnwrappedExt), *bytes);
}
