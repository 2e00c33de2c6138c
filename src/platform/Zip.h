// Zip archives of one entry, in memory, with the classic encryption when there is a password.
#pragma once

#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::optional<std::string> Zip(std::string_view entryName, std::string_view bytes, std::string_view password);

struct Unzipped {
    /// How many files the archive holds; -1 when it cannot be opened.
    int Entries = -1;
    /// Of its only file. Nothing for a wrong password, a damaged archive or another number of files.
    std::optional<std::string> Bytes{};
    bool TooLarge = false; ///< the file claims more than the caller wants, and was not unpacked
};
/// The entry's name is never looked at, so it cannot lead anywhere.
Unzipped Unzip(std::string_view archive, std::string_view password,
               std::size_t mostBytes = std::numeric_limits<std::size_t>::max());
/// At most `limit` bytes from the start of its only file. Damage behind them goes unnoticed.
std::string UnzipHead(std::string_view archive, std::string_view password, std::size_t limit);

} // namespace platform
