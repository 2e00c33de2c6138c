// Writing, cutting and reading the blocks of saved games.
#include "foundation/files/UBlockText.h"
#include "foundation/texts/UText.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace {

std::string_view WithoutBlanks(std::string_view line) {
    const char* first = line.data();
    const char* last = first + line.size();
    while (first != last && static_cast<unsigned char>(*first) <= ' ') ++first;
    while (first != last && static_cast<unsigned char>(last[-1]) <= ' ') --last;
    return {first, last};
}

/// A number that is too large for an int leaves the value as it is, and counts as a number all the same.
bool ParseInt(std::string_view line, int& value) {
    line = WithoutBlanks(line);
    const char* end = line.data() + line.size();
    const auto parsed = std::from_chars(line.data(), end, value);
    return parsed.ec != std::errc::invalid_argument && parsed.ptr == end;
}

bool IsTag(std::string_view line, std::string_view tag) {
    if (line.size() < tag.size()) return false;
    line = WithoutBlanks(line);
    return line.size() == tag.size() &&
           std::equal(line.begin(), line.end(), tag.begin(),
                      [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

std::string StartTag(std::string_view tag) {
    return "{" + std::string(tag) + "}";
}
std::string EndTag(std::string_view tag) {
    return "{/" + std::string(tag) + "}";
}

/// The blocks of a saved game and of orders, each with the one that it stands in. Other lines in braces are texts that
/// a player or a scenario has written.
struct TBlockKind {
    std::string_view Tag, Parent;
};
constexpr TBlockKind BlockKinds[] = {{"Gamesim", ""},
                                     {"Faction", "Gamesim"},
                                     {"Group", "Faction"},
                                     {"Unit", "Group"},
                                     {"SubUnit", "Unit"},
                                     {"Region", "Faction"},
                                     {"StrucList", "Region"},
                                     {"Structure", "StrucList"},
                                     {"Event", "Faction"},
                                     {"Orders", "Faction"},
                                     {"GlobalRegionData", "Gamesim"},
                                     {"Weather Patterns", "Gamesim"},
                                     {"EventState", "Gamesim"}};

/// Of "{Kind}" or "{/Kind}"; NoUID for any other line.
int BlockKindOf(std::string_view line, bool& ends) {
    // Nearly all lines end in a digit.
    if (line.empty() || (line.back() != '}' && line.back() > ' ')) return NoUID;
    line = WithoutBlanks(line);
    if (line.size() < 3 || line.front() != '{' || line.back() != '}') return NoUID;
    line = line.substr(1, line.size() - 2);
    ends = line.front() == '/';
    const auto kind =
        std::ranges::find_if(BlockKinds, [&](const auto& each) { return SameText(each.Tag, line.substr(ends)); });
    return kind == std::end(BlockKinds) ? NoUID : static_cast<int>(kind - BlockKinds);
}

/// How many values the blocks of one kind have.
struct TBlockSizes {
    std::size_t Fewest = SIZE_MAX, Most = 0;
    int ShortBlock = 0; ///< its last line

    void Count(std::size_t values, int line) {
        if (values < Fewest) ShortBlock = line;
        Fewest = std::min(Fewest, values);
        Most = std::max(Most, values);
    }
};

void LogFor(LogValues speaker, LogValues fault, LogLevel level) {
    std::string operation, rest;
    speaker.begin()->AppendTo(operation);
    for (auto values : {std::span(speaker).subspan(1), std::span(fault)})
        for (const TLogValue& value : values) {
            if (!rest.empty()) rest += ' ';
            value.AppendTo(rest);
        }
    LogMsg({operation, rest}, level);
}

} // namespace

void TBlockWriter::Indent() {
    if (Depth > 1) Written.append(2 * (Depth - 1), ' ');
}

void TBlockWriter::Begin(std::string_view tag) {
    // Left to double by itself, the text of a large game would be copied once more in all. Unused room costs nothing.
    constexpr std::size_t LongText = 32 * 1024, Growth = 64, MostGrowth = LongText * Growth * Growth;
    if (Written.size() > LongText && Written.capacity() - Written.size() < LongText)
        Written.reserve(Written.size() + std::min(Growth * Written.size(), MostGrowth));
    ++Depth;
    Indent();
    Written.append("{").append(tag).append("}\r\n");
}

void TBlockWriter::End(std::string_view tag) {
    Indent();
    Written.append("{/").append(tag).append("}\r\n");
    --Depth;
}

void TBlockWriter::Line(std::string_view text) {
    // A zero byte in a saved game is taken for damage.
    constexpr std::string_view unfit("\r\n\0", 3);
    Indent();
    if (text.find_first_of(unfit) == text.npos) {
        Written.append(text);
    } else {
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (text.substr(i).starts_with(CRLF)) continue;
            Written += Contains(unfit, text[i]) ? ' ' : text[i];
        }
    }
    Written.append(CRLF);
}

void TBlockWriter::Line(int number) {
    // Most lines of a saved game come through here, so the line is put together in one piece.
    constexpr int MostBlanks = 16;
    char line[MostBlanks + 16];
    std::memset(line, ' ', MostBlanks);
    char* end = std::to_chars(line + std::clamp(2 * (Depth - 1), 0, MostBlanks), std::end(line), number).ptr;
    *end++ = '\r';
    *end++ = '\n';
    Written.append(line, end - line);
}

void TBlockWriter::Text(std::string_view text) {
    if (text.find('{') == text.npos && text.find('}') == text.npos) return Line(text.empty() ? NullText : text);
    std::string safe(text);
    std::replace(safe.begin(), safe.end(), '{', '(');
    std::replace(safe.begin(), safe.end(), '}', ')');
    Line(safe);
}

bool TBlockReader::NextInt(int& value) {
    IntsEnded = IntsEnded || Next >= Block.size() || !ParseInt(Block[Next], value);
    if (!IntsEnded) ++Next;
    return !IntsEnded;
}

void TBlockReader::Text(std::string& text) {
    if (TextsEnded || Next >= Block.size()) return;
    const std::string_view line = WithoutBlanks(Block[Next]);
    TextsEnded = line.find('{') != line.npos;
    if (TextsEnded || line == NullText)
        text.clear();
    else
        text = line;
    if (!TextsEnded) ++Next;
}

void BoundNumbers(std::initializer_list<int*> numbers) {
    constexpr int largest = 10'000;
    for (int* number : numbers) *number = std::clamp(*number, -largest, largest);
}

TTextLines::TTextLines(std::string bytes) {
    Cut = SplitLines(Bytes.emplace_back(std::move(bytes)));
}

LineSpan WithoutBlankEnds(LineSpan lines) {
    while (!lines.empty() && WithoutBlanks(lines.front()).empty()) lines = lines.subspan(1);
    while (!lines.empty() && WithoutBlanks(lines.back()).empty()) lines = lines.first(lines.size() - 1);
    return lines;
}

std::vector<LineSpan> FindBlocks(LineSpan lines, std::string_view tag) {
    const std::string startTag = StartTag(tag), endTag = EndTag(tag);
    // Nearly all lines end in a digit, and are passed over without being trimmed.
    const auto find = [&](const std::string_view* line, std::string_view wanted) {
        for (const std::string_view* end = lines.data() + lines.size(); line != end; ++line)
            if (!line->empty() && (line->back() == '}' || line->back() <= ' ') && IsTag(*line, wanted)) return line;
        return static_cast<const std::string_view*>(nullptr);
    };
    std::vector<LineSpan> blocks;
    for (const std::string_view* first = find(lines.data(), startTag); first;) {
        const std::string_view* last = find(first, endTag);
        if (!last) break;
        blocks.emplace_back(first, last + 1);
        first = find(last, startTag);
    }
    return blocks;
}

int FindDamage(LineSpan lines) {
    struct TOpenBlock {
        int Kind;
        std::size_t Values;
    };
    std::vector<TOpenBlock> open;
    TBlockSizes sizes[std::size(BlockKinds)];
    std::size_t valuesFrom = 0;
    bool isOver = false; // whatever is read from a file is one block
    for (std::size_t index = 0; index < lines.size(); ++index) {
        bool ends = false;
        const int kind = BlockKindOf(lines[index], ends);
        if (kind == NoUID) continue;
        const int line = static_cast<int>(index) + 1;
        if (!open.empty()) open.back().Values += index - valuesFrom;
        valuesFrom = index + 1;
        if (!ends) {
            const bool fits = open.empty() ? !isOver : BlockKinds[open.back().Kind].Tag == BlockKinds[kind].Parent;
            if (!fits) return line;
            open.push_back({kind, 0});
            continue;
        }
        if (open.empty() || open.back().Kind != kind) return line;
        sizes[kind].Count(open.back().Values, line);
        open.pop_back();
        isOver = open.empty();
    }
    if (!open.empty()) return CountOf(lines);
    for (const TBlockSizes& size : sizes)
        if (size.Most > size.Fewest) return size.ShortBlock;
    return 0;
}

bool CheckBlockTags(LineSpan block, std::string_view tag, LogValues speaker, LogLevel tooFewLevel) {
    if (block.size() < 2)
        LogFor(speaker, {"Too few entries", block.size()}, tooFewLevel);
    else if (WithoutBlanks(block.front()) != StartTag(tag))
        LogFor(speaker, {"Wrong start tag, found:", block.front(), "expected:", StartTag(tag)}, Warning);
    else if (WithoutBlanks(block.back()) != EndTag(tag))
        LogFor(speaker, {"Wrong end tag, found:", block.back(), "expected:", EndTag(tag)}, Warning);
    else
        return true;
    return false;
}

int IntOfLine(LineSpan lines, int index, int otherwise) {
    int value = 0;
    return IsIndexOf(index, lines) && ParseInt(lines[index], value) ? value : otherwise;
}
