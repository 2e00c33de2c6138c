// Key lines and tagged records: finding, reading and writing them.
#include "foundation/files/UFileParser.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"

#include <algorithm>

namespace {

constexpr int KeyColumnWidth = 15;

DataFile Cache;

std::string_view SkipLeading(std::string_view text, char c) {
    return text.substr(std::min(text.find_first_not_of(c), text.size()));
}

std::optional<std::string_view> ValueIfKey(std::string_view line, std::string_view key) {
    key = Trim(key);
    line = Trim(line);
    if (key.empty() || !StartsWithText(line, key) || TFileParser::KeyOfLine(line).size() != key.size())
        return std::nullopt;
    return SkipLeading(SkipLeading(SkipLeading(line.substr(key.size()), ' '), '='), ' ');
}

template <class Source>
std::string FirstValue(const Source& lines, std::string_view key, std::string_view fallback) {
    for (const std::string_view line : lines)
        if (const auto value = ValueIfKey(line, key)) return std::string(*value);
    return std::string(fallback);
}

/// The count of lines when there is none.
template <class Source>
int NextTagLine(const Source& lines, std::string_view tag, int index) {
    while (index < CountOf(lines) && !StartsWithText(TrimLeft(lines[index]), tag)) ++index;
    return std::min(index, CountOf(lines));
}

template <class Source>
int NthTagLine(const Source& lines, std::string_view tag, int n) {
    int index = n < 0 ? CountOf(lines) : NextTagLine(lines, tag, 0);
    for (; n > 0 && index < CountOf(lines); --n) index = NextTagLine(lines, tag, index + 1);
    return index;
}

template <class Source>
bool CutRecord(const Source& lines, std::string_view startTag, std::string_view endTag, int& index, Source& record) {
    const int start = NextTagLine(lines, startTag, std::max(index, 0));
    index = NextTagLine(lines, endTag, start);
    const bool whole = index < CountOf(lines);
    record = Source(lines.begin() + start, lines.begin() + index + (whole ? 1 : 0));
    return whole;
}

std::optional<Lines> ReadLinesToChange(std::string_view file) {
    std::optional<Lines> lines = FileExists(file) ? ReadLines(file) : Lines();
    if (!lines) LogMsg({"TFileParser.WriteValue", "Error on loading file: ", file}, Error);
    return lines;
}

bool WriteChangedLines(std::string_view file, const Lines& lines) {
    if (!WriteLines(file, lines)) {
        LogMsg({"TFileParser.WriteValue", "Error on writing file: ", file}, Error);
        return false;
    }
    TFileParser::DropCache();
    return true;
}

/// Replaces or appends the key's line, and gives its index.
int SetKeyLine(Lines& lines, std::string_view key, std::string keyLine) {
    // A line end inside a value that a player typed would smuggle in a key of its own.
    for (const char lineEnd : CRLF) ReplaceChar(keyLine, lineEnd, ' ');
    int index = 0;
    while (index < CountOf(lines) && !ValueIfKey(lines[index], key)) ++index;
    if (index == CountOf(lines)) lines.emplace_back();
    lines[index] = std::move(keyLine);
    return index;
}

} // namespace

void TFileParser::Init() {
    Done();
    MakeAliases(AliasesFolder);
}

void TFileParser::Done() {
    DropCache();
    ClearAliases();
    ClearParseVars();
    ForceReload = false;
    AliasParsing = NamesMayContainBlanks = true;
}

bool TFileParser::PreLoad(std::string_view file) {
    if (!ForceReload && Cache.IsLoaded() && Cache.Path() == file) return false;
    Cache = DataFile(file);
    return Cache.IsLoaded();
}

void TFileParser::DropCache() {
    Cache = {};
}

const Lines& TFileParser::GetCacheList() {
    return Cache.GetLines();
}

bool TFileParser::HasKey(std::string_view file, std::string_view key) {
    PreLoad(file);
    return key == Trim(key) && Cache.Has(key);
}

std::string TFileParser::GetValue(std::string_view file, std::string_view key, std::string_view fallback,
                                  StripComments strip) {
    PreLoad(file);
    return Cache.Text(key, fallback, strip);
}

TFileParser::ValueWithLine TFileParser::GetValueWithLine(std::string_view file, std::string_view key,
                                                         std::string_view fallback, StripComments strip) {
    PreLoad(file);
    return {Cache.Text(key, fallback, strip), Cache.LineOf(key)};
}

bool TFileParser::ReadLocalValue(std::string_view file, std::string_view key, Overwrite overwrite, std::string& text) {
    if (overwrite == Overwrite::No && !text.empty()) return false;
    ValueWithLine found = GetValueWithLine(file, key, {}, StripComments::No);
    if (found.Line < 0) return false;
    text = std::move(found.Value);
    AddParseVar(key, text);
    return true;
}

int TFileParser::WriteValue(std::string_view file, std::string_view key, std::string_view value, Indent indent) {
    std::optional<Lines> lines = ReadLinesToChange(file);
    if (!lines) return -1;
    const int index = SetKeyLine(*lines, key, FormatKeyLine(key, value, indent));
    return WriteChangedLines(file, *lines) ? index : -1;
}

bool TFileParser::WriteValues(std::string_view file, std::span<const std::pair<std::string, std::string>> values) {
    std::optional<Lines> lines = ReadLinesToChange(file);
    if (!lines) return false;
    for (const auto& [key, value] : values) SetKeyLine(*lines, key, FormatKeyLine(key, value));
    return WriteChangedLines(file, *lines);
}

std::string TFileParser::GetValueFromList(LineSpan lines, std::string_view key, std::string_view fallback) {
    return FirstValue(lines, key, fallback);
}

std::string TFileParser::GetValueFromList(const Lines& lines, std::string_view key, std::string_view fallback) {
    return FirstValue(lines, key, fallback);
}

std::string TFileParser::GetValueFromLine(std::string_view key, std::string_view line, std::string_view fallback) {
    return std::string(ValueIfKey(line, key).value_or(fallback));
}

std::string TFileParser::GetStrFromLine(std::string_view key, std::string_view line) {
    return GetValueFromLine(key, line, {});
}

int TFileParser::GetIntFromLine(std::string_view key, std::string_view line) {
    return SafeStrToInt(ValueIfKey(line, key).value_or("0"));
}

std::string_view TFileParser::KeyOfLine(std::string_view line) {
    const std::size_t equals = line.find('=');
    return equals == line.npos ? std::string_view() : Trim(line.substr(0, equals));
}

std::string_view TFileParser::ValueOfLine(std::string_view line) {
    const std::size_t equals = line.find('=');
    return Trim(equals == line.npos ? line : line.substr(equals + 1));
}

std::string TFileParser::FormatKeyLine(std::string_view key, std::string_view value, Indent indent) {
    return Concat(indent == Indent::Yes ? "  " : "", PadRight(key, KeyColumnWidth), "  = ", value);
}

std::string TFileParser::FormatKeyLineInt(std::string_view key, int value, Indent indent) {
    return FormatKeyLine(key, IntToStrZ(value), indent);
}

bool TFileParser::ReadRecord(const Lines& source, std::string_view startTag, std::string_view endTag, int n,
                             Lines& record) {
    int index = NthTagLine(source, startTag, n);
    return CutRecord(source, startTag, endTag, index, record);
}

bool TFileParser::ReadRecord(LineSpan source, std::string_view startTag, std::string_view endTag, int n,
                             LineSpan& record) {
    int index = NthTagLine(source, startTag, n);
    return CutRecord(source, startTag, endTag, index, record);
}

bool TFileParser::ReadRecordFromFile(std::string_view file, std::string_view startTag, std::string_view endTag, int n,
                                     Lines& record) {
    PreLoad(file);
    return ReadRecord(Cache.GetLines(), startTag, endTag, n, record);
}

bool TFileParser::ReadNextRecord(const Lines& source, std::string_view startTag, std::string_view endTag, int& index,
                                 Lines& record) {
    return CutRecord(source, startTag, endTag, index, record);
}

bool TFileParser::ReadNextRecord(LineSpan source, std::string_view startTag, std::string_view endTag, int& index,
                                 LineSpan& record) {
    return CutRecord(source, startTag, endTag, index, record);
}
