// Reading a data file and finding its keys.
#include "foundation/files/UDataFile.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UKeyListener.h"
#include "foundation/texts/UConvert.h"

#include <algorithm>

namespace {

KeyListener Listener = nullptr;

} // namespace

void SetKeyListener(KeyListener listener) {
    Listener = listener;
}

DataFile::DataFile(std::string_view path, StripComments strip) : FilePath(path), Strip(strip) {
    NoteFileRead(path);
    std::optional<Lines> lines = ReadLines(path);
    if (!lines) {
        LogMsg({"TFileParser.PreLoad", FileExists(path) ? "Error on loading file: " : "File not found: ", path}, Error);
        return;
    }
    FileLines = std::move(*lines);
    if (TFileParser::AliasParsing) TFileParser::ParseAliasesInList(FileLines);
    IndexKeys();
}

DataFile DataFile::FromLines(Lines lines, std::string_view path, StripComments strip) {
    DataFile file;
    file.FilePath = path;
    file.FileLines = std::move(lines);
    file.Strip = strip;
    file.IndexKeys();
    return file;
}

void DataFile::IndexKeys() {
    LineByKey.reserve(FileLines.size());
    for (int line = 0; line < CountOf(FileLines); ++line)
        if (const std::string_view key = TFileParser::KeyOfLine(FileLines[line]); !key.empty())
            LineByKey.emplace(key, line);
    Loaded = true;
}

int DataFile::LineOf(std::string_view key) const {
    if (Listener) Listener(FilePath, Trim(key), ValueWanted::Text);
    const auto found = LineByKey.find(Trim(key));
    return found == LineByKey.end() ? -1 : found->second;
}

std::optional<std::string_view> DataFile::Find(std::string_view key, StripComments strip) const {
    const int line = LineOf(key);
    if (line < 0) return std::nullopt;
    std::string_view value = TFileParser::ValueOfLine(FileLines[line]);
    if (strip == StripComments::Yes) value = TrimRight(TextBefore(value, "//"));
    return value.substr(std::min(value.find_first_not_of(" =\t"), value.size()));
}

std::string DataFile::Text(std::string_view key, std::string_view absent) const {
    return Text(key, absent, Strip);
}

std::string DataFile::Text(std::string_view key, std::string_view absent, StripComments strip) const {
    return std::string(Find(key, strip).value_or(absent));
}

bool DataFile::Flag(std::string_view key, bool absent) const {
    if (Listener) Listener(FilePath, Trim(key), ValueWanted::Flag);
    const auto value = Find(key);
    return value ? StrToBool1(*value) : absent;
}

int DataFile::Int(std::string_view key, int absent, int bad) const {
    if (Listener) Listener(FilePath, Trim(key), ValueWanted::Number);
    const auto value = Find(key);
    return value ? StrToIntDef(*value, bad) : absent;
}

int DataFile::SafeInt(std::string_view key, int absent, int bad) const {
    if (Listener) Listener(FilePath, Trim(key), ValueWanted::Number);
    const auto value = Find(key);
    return value ? SafeStrToInt(*value, bad) : absent;
}

DataFile DataFile::Record(std::string_view startTag, std::string_view endTag, int n) const {
    Lines record;
    if (!TFileParser::ReadRecord(FileLines, startTag, endTag, n, record)) return {};
    return FromLines(std::move(record), FilePath);
}

std::vector<DataFile> DataFile::Records(std::string_view startTag, std::string_view endTag) const {
    std::vector<DataFile> records;
    Lines record;
    for (int index = 0; TFileParser::ReadNextRecord(FileLines, startTag, endTag, index, record); ++index)
        records.push_back(FromLines(std::move(record), FilePath));
    return records;
}
