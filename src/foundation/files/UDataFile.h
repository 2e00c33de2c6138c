// One data file of "Key = value" lines, or one record of it, with its keys indexed.
// Keys are found in any letter case; of two lines with the same key the first counts.
#pragma once

#include "foundation/texts/UText.h"

#include <optional>
#include <unordered_map>

/// Whether a value ends at "//".
enum class StripComments : bool { No, Yes };

class DataFile {
public:
    DataFile() = default;
    /// Reads the file and replaces its aliases (see TFileParser::AliasParsing). A missing or unreadable file is an
    /// error in the log, and has no keys. `strip` holds for all values.
    explicit DataFile(std::string_view path, StripComments strip = StripComments::No);
    /// Lines that are in memory already, as they are. The path is for messages.
    static DataFile FromLines(Lines lines, std::string_view path = {}, StripComments strip = StripComments::No);

    bool IsLoaded() const { return Loaded; }
    const std::string& Path() const { return FilePath; }
    const Lines& GetLines() const { return FileLines; }

    bool Has(std::string_view key) const { return LineOf(key) >= 0; }
    /// The index of the key's line; -1 when absent.
    int LineOf(std::string_view key) const;
    /// Nothing when the key is absent; "Key =" gives the empty text. The result points into this object.
    std::optional<std::string_view> Find(std::string_view key) const { return Find(key, Strip); }
    std::optional<std::string_view> Find(std::string_view key, StripComments strip) const;

    // --- Each gives `absent` when no line holds the key.

    std::string Text(std::string_view key, std::string_view absent = {}) const;
    std::string Text(std::string_view key, std::string_view absent, StripComments strip) const;
    /// On only for the exact text "1".
    bool Flag(std::string_view key, bool absent = false) const;
    /// By StrToIntDef (takes "+" and hexadecimal forms); a value that is no integer gives `absent` too, or `bad`.
    int Int(std::string_view key, int absent = 0) const { return Int(key, absent, absent); }
    int Int(std::string_view key, int absent, int bad) const;
    /// By SafeStrToInt (only digits and "-").
    int SafeInt(std::string_view key, int absent = 0, int bad = 0) const;

    /// Record n (from 0) with its two tag lines; its values keep their comments. Not loaded when there is none.
    DataFile Record(std::string_view startTag, std::string_view endTag, int n = 0) const;
    /// All whole records, in order.
    std::vector<DataFile> Records(std::string_view startTag, std::string_view endTag) const;

private:
    void IndexKeys();

    std::string FilePath;
    Lines FileLines;
    std::unordered_map<std::string, int, TextHash, TextEqual> LineByKey;
    StripComments Strip = StripComments::No;
    bool Loaded = false;
};
