// Key lines, tagged records, aliases and includes of data files. To read many keys of one file, use a DataFile.
#pragma once

#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"

/// Marks the name of an alias or a parse variable.
inline constexpr char AliasIndicator = '$';
/// How many files one ParseForIncludes takes in.
inline constexpr int incMaxNumber = 128;

enum class Indent : bool { No, Yes };
enum class EmptyWhenAbsent : bool { No, Yes };

class TFileParser {
public:
    TFileParser() = delete;

    /// Change these for a while with a ScopedValue.
    /// PreLoad reads the file even when it is the cached one.
    static inline bool ForceReload = false;
    /// Files get their aliases replaced as they are read.
    static inline bool AliasParsing = true;
    /// A blank does not end the name of an alias.
    static inline bool NamesMayContainBlanks = true;

    /// Starts afresh with the aliases of the aliases folder.
    static void Init();
    /// Forgets the cached file, the aliases and the parse variables.
    static void Done();

    // --- Look-ups through the cache of one file: foundation/files/UFileParser.cpp

    /// True when the file was read now. A failure is an error in the log and leaves the cache empty.
    static bool PreLoad(std::string_view file);
    static void DropCache();
    static const Lines& GetCacheList();

    static bool HasKey(std::string_view file, std::string_view key);
    static std::string GetValue(std::string_view file, std::string_view key, std::string_view fallback = {},
                                StripComments strip = StripComments::No);
    struct ValueWithLine {
        std::string Value;
        /// -1 when no line holds the key.
        int Line = -1;
    };
    static ValueWithLine GetValueWithLine(std::string_view file, std::string_view key, std::string_view fallback,
                                          StripComments strip);
    /// Sets the text from the file and registers it as a parse variable; true when it was set.
    static bool ReadLocalValue(std::string_view file, std::string_view key, Overwrite overwrite, std::string& text);

    /// Replaces or appends the key's line, leaving all others as they are, and gives its index.
    /// -1, with an error in the log, when the file cannot be read or written.
    static int WriteValue(std::string_view file, std::string_view key, std::string_view value,
                          Indent indent = Indent::No);

    /// The same for several keys, in one step.
    static bool WriteValues(std::string_view file, std::span<const std::pair<std::string, std::string>> values);

    // --- Lines in memory; comments stay in the values

    static std::string GetValueFromList(LineSpan lines, std::string_view key, std::string_view fallback = {});
    static std::string GetValueFromList(const Lines& lines, std::string_view key, std::string_view fallback = {});
    static std::string GetValueFromLine(std::string_view key, std::string_view line, std::string_view fallback);
    static std::string GetStrFromLine(std::string_view key, std::string_view line);
    static int GetIntFromLine(std::string_view key, std::string_view line);
    /// Trimmed; empty without "=".
    static std::string_view KeyOfLine(std::string_view line);
    /// Trimmed; the whole line without "=".
    static std::string_view ValueOfLine(std::string_view line);

    /// The key filled to 15 characters, "  = " and the value.
    static std::string FormatKeyLine(std::string_view key, std::string_view value, Indent indent = Indent::No);
    static std::string FormatKeyLineInt(std::string_view key, int value, Indent indent = Indent::No);

    // --- Records: from a line that begins with the start tag to one that begins with the end tag, both included.
    // False when there is no such record (`record` is then empty) or its end tag is missing.

    /// Record n, from 0.
    static bool ReadRecord(const Lines& source, std::string_view startTag, std::string_view endTag, int n,
                           Lines& record);
    static bool ReadRecordFromFile(std::string_view file, std::string_view startTag, std::string_view endTag, int n,
                                   Lines& record);
    /// The first record from `index` on; leaves `index` on its end tag.
    static bool ReadNextRecord(const Lines& source, std::string_view startTag, std::string_view endTag, int& index,
                               Lines& record);
    /// The same without copying.
    static bool ReadRecord(LineSpan source, std::string_view startTag, std::string_view endTag, int n,
                           LineSpan& record);
    static bool ReadNextRecord(LineSpan source, std::string_view startTag, std::string_view endTag, int& index,
                               LineSpan& record);

    // --- Aliases, parse variables and includes: foundation/files/UFileParser_Aliases.cpp
    // Names are found in any letter case, with or without their "$"; the first definition of a name stays.

    /// Replaces all aliases by those of the folder's "ini" files; gives their number.
    static int MakeAliases(std::string_view folder);
    static void AddAlias(std::string_view name, std::string_view value);
    static void AddParseVar(std::string_view name, std::string_view value);
    static void ClearAliases();
    static void ClearParseVars();

    /// Nothing when absent.
    static const std::string* FindAlias(std::string_view name);
    /// An absent name gives itself without its "$", or the empty text.
    static std::string GetAlias(std::string_view name, EmptyWhenAbsent empty = EmptyWhenAbsent::No);
    /// An absent name gives "$NAME", or the empty text.
    static std::string GetParseVar(std::string_view name, EmptyWhenAbsent empty = EmptyWhenAbsent::No);

    /// Replaces every "$Name" after the line's "="; an unknown one by its upper-cased name. True when there was one.
    static bool ParseLine(std::string& line);
    static bool ParseAliasesInList(Lines& lines);
    /// ParseLine of the text, with a "$" in front when it has none there.
    static std::string ResolveAlias(std::string_view text);

    /// Trims the lines, and replaces each that holds the keyword and names exactly one file below the folder by
    /// that file's lines and a blank one. Gives the number of files.
    static int ParseForIncludes(Lines& lines, std::string_view folder, std::string_view keyword, Recurse recurse);
};

/// The number in the list of sounds that an alias such as "$sndVictory" stands for; 0 for an unknown one.
int SoundIndexOf(std::string_view alias);
