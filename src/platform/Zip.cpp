// Zip archives through libzip.
#include "platform/Zip.h"

#include "platform/CodePage.h"

#include <memory>
#include <zip.h>

namespace platform {
namespace {

/// A turn writes a file of many megabytes for every nation: speed counts for more than size.
constexpr zip_uint32_t CompressionLevel = 1;
/// Far above any game file. Archives come from other people's machines, and a small one can claim any size.
constexpr zip_uint64_t MaxEntryBytes = 1 << 30;
/// The most that deflating can shrink anything.
constexpr zip_uint64_t BestRatio = 1032;

using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;

Source SourceOf(std::string_view bytes) {
    return {zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr), zip_source_free};
}

/// The archive gets a share of its own in the source.
Archive Open(const Source& source, int flags) {
    Archive archive(source ? zip_open_from_source(source.get(), flags, nullptr) : nullptr, zip_discard);
    if (archive) zip_source_keep(source.get());
    return archive;
}

bool AddEntry(zip_t* archive, std::string_view name, std::string_view bytes, const std::string& password) {
    const Source content = SourceOf(bytes);
    if (!content || zip_file_add(archive, WesternToUtf8(name).c_str(), content.get(), ZIP_FL_ENC_UTF_8) != 0)
        return false;
    zip_source_keep(content.get());
    return zip_set_file_compression(archive, 0, ZIP_CM_DEFLATE, CompressionLevel) == 0 &&
           (password.empty() || zip_file_set_encryption(archive, 0, ZIP_EM_TRAD_PKWARE, password.c_str()) == 0);
}

std::optional<std::string> ReadAll(zip_source_t* source) {
    zip_stat_t status;
    if (zip_source_stat(source, &status) != 0 || zip_source_open(source) != 0) return std::nullopt;
    std::string bytes(status.size, '\0');
    const zip_int64_t got = zip_source_read(source, bytes.data(), bytes.size());
    zip_source_close(source);
    if (got != static_cast<zip_int64_t>(bytes.size())) return std::nullopt;
    return bytes;
}

zip_uint64_t ClaimedSize(zip_t* archive, zip_uint64_t index) {
    zip_stat_t status;
    return zip_stat_index(archive, index, 0, &status) == 0 ? status.size : 0;
}

Entry OpenEntry(zip_t* archive, zip_uint64_t index, const std::string& password) {
    zip_stat_t status;
    // The library would refuse an unknown method too, but loses memory over it.
    const bool canRead = zip_stat_index(archive, index, 0, &status) == 0 &&
                         zip_compression_method_supported(status.comp_method, 0) &&
                         zip_encryption_method_supported(status.encryption_method, 0);
    const char* key = password.empty() ? nullptr : password.c_str();
    return {canRead ? zip_fopen_index_encrypted(archive, index, 0, key) : nullptr, zip_fclose};
}

std::optional<std::string> ReadEntry(zip_t* archive, zip_uint64_t index, const std::string& password,
                                     zip_uint64_t mostBytes) {
    const zip_uint64_t size = ClaimedSize(archive, index);
    const Entry entry = size <= mostBytes ? OpenEntry(archive, index, password) : Entry(nullptr, zip_fclose);
    if (!entry) return std::nullopt;

    std::string bytes(size, '\0');
    if (zip_fread(entry.get(), bytes.data(), bytes.size()) != static_cast<zip_int64_t>(bytes.size()))
        return std::nullopt;
    // The checksum is only compared by the read that meets the end.
    char beyond;
    if (zip_fread(entry.get(), &beyond, 1) != 0) return std::nullopt;
    return bytes;
}

struct Files {
    int Count = 0;
    zip_uint64_t Last = 0;
};

Files FindFiles(zip_t* archive) {
    Files files;
    for (zip_int64_t index = 0; index < zip_get_num_entries(archive, 0); ++index) {
        const char* name = zip_get_name(archive, index, ZIP_FL_ENC_RAW);
        if (name && std::string_view(name).ends_with('/')) continue;
        ++files.Count;
        files.Last = index;
    }
    return files;
}

} // namespace

std::optional<std::string> Zip(std::string_view entryName, std::string_view bytes, std::string_view password) {
    const Source output = SourceOf({});
    Archive archive = Open(output, ZIP_TRUNCATE);
    if (!archive || !AddEntry(archive.get(), entryName, bytes, std::string(password)) || zip_close(archive.get()) != 0)
        return std::nullopt;
    static_cast<void>(archive.release()); // zip_close has freed it
    return ReadAll(output.get());
}

Unzipped Unzip(std::string_view bytes, std::string_view password, std::size_t mostWanted) {
    const Archive archive = Open(SourceOf(bytes), ZIP_RDONLY);
    if (!archive) return {};

    const Files files = FindFiles(archive.get());
    Unzipped result{.Entries = files.Count};
    const zip_uint64_t mostBytes = std::min(MaxEntryBytes, BestRatio * bytes.size());
    result.TooLarge = files.Count == 1 && ClaimedSize(archive.get(), files.Last) > mostWanted;
    if (files.Count == 1 && !result.TooLarge)
        result.Bytes = ReadEntry(archive.get(), files.Last, std::string(password), mostBytes);
    return result;
}

std::string UnzipHead(std::string_view bytes, std::string_view password, std::size_t limit) {
    const Archive archive = Open(SourceOf(bytes), ZIP_RDONLY);
    const Files files = archive ? FindFiles(archive.get()) : Files();
    const Entry entry =
        files.Count == 1 ? OpenEntry(archive.get(), files.Last, std::string(password)) : Entry(nullptr, zip_fclose);
    std::string head(limit, '\0');
    const zip_int64_t got = entry ? zip_fread(entry.get(), head.data(), limit) : 0;
    head.resize(got > 0 ? got : 0);
    return head;
}

} // namespace platform
