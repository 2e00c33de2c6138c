// Trimming, comparing, joining and changing texts.
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

constexpr std::size_t NotFound = std::string_view::npos;

bool IsBlank(char c) {
    return static_cast<unsigned char>(c) <= ' ';
}

bool SameLetter(char a, char b) {
    return UpCase(a) == UpCase(b);
}

std::size_t FindPart(std::string_view text, std::string_view part, IgnoreCase ignoreCase, std::size_t from = 0) {
    if (part.empty()) return NotFound;
    if (ignoreCase == IgnoreCase::No) return text.find(part, from);
    const auto found = std::search(text.begin() + from, text.end(), part.begin(), part.end(), SameLetter);
    return found == text.end() ? NotFound : found - text.begin();
}

int PositionOf(std::size_t index) {
    return index == NotFound ? -1 : static_cast<int>(index) + 1;
}

} // namespace

std::string ConcatValues(LogValues values) {
    std::string text;
    for (const TLogValue& value : values) value.AppendTo(text);
    return text;
}

std::string VariantsToText(LogValues values) {
    std::string text;
    for (const TLogValue& value : values) value.AppendTo(text += ' ');
    return text;
}

std::string Join(const Lines& items, std::string_view separator) {
    std::string text;
    for (const std::string& item : items) {
        if (&item != &items.front()) text += separator;
        text += item;
    }
    return text;
}

std::string_view TrimLeft(std::string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    return text;
}

std::string_view TrimRight(std::string_view text) {
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::string_view Trim(std::string_view text) {
    return TrimRight(TrimLeft(text));
}

std::string UpperCase(std::string_view text) {
    std::string upper(text);
    for (char& c : upper) c = UpCase(c);
    return upper;
}

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

std::string Capitalised(std::string_view text) {
    std::string capitalised(text);
    if (!capitalised.empty()) capitalised.front() = UpCase(capitalised.front());
    return capitalised;
}

bool SameText(std::string_view a, std::string_view b) {
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), SameLetter);
}

int CompareText(std::string_view a, std::string_view b) {
    const auto [inA, inB] = std::mismatch(a.begin(), a.end(), b.begin(), b.end(), SameLetter);
    if (inA == a.end() || inB == b.end()) return CountOf(a) - CountOf(b);
    return static_cast<unsigned char>(UpCase(*inA)) - static_cast<unsigned char>(UpCase(*inB));
}

bool StartsWithText(std::string_view text, std::string_view start) {
    return SameText(text.substr(0, start.size()), start);
}

bool ContainsText(std::string_view text, std::string_view part) {
    return FindPart(text, part, IgnoreCase::Yes) != NotFound;
}

bool ContainsStr(std::string_view text, std::string_view part) {
    return FindPart(text, part, IgnoreCase::No) != NotFound;
}

std::size_t TextHash::operator()(std::string_view text) const {
    std::size_t hash = 0;
    for (const char c : text) hash = hash * 131 + static_cast<unsigned char>(UpCase(c));
    return hash;
}

int CountChar(std::string_view text, char c) {
    return static_cast<int>(std::count(text.begin(), text.end(), c));
}

int LastCharPos(std::string_view text, char c) {
    return PositionOf(text.rfind(c));
}

int CharPosAfter(std::string_view text, char c, int start) {
    return PositionOf(text.find(c, std::max(start, 0)));
}

int PosOfNth(std::string_view part, std::string_view text, int n) {
    int position = 0;
    for (; n > 0; --n) {
        position = PositionOf(FindPart(text, part, IgnoreCase::No, position));
        if (position < 0) return 0;
    }
    return position;
}

std::string_view SubText(std::string_view text, int position, int count) {
    if (position > CountOf(text) || count < 1) return {};
    return text.substr(std::max(position, 1) - 1, count);
}

std::string_view TextBefore(std::string_view text, std::string_view part, IgnoreCase ignoreCase, Trimmed trimmed) {
    const std::string_view before = text.substr(0, FindPart(text, part, ignoreCase));
    return trimmed == Trimmed::Yes ? Trim(before) : before;
}

std::string_view KeyBefore(std::string_view text, char separator) {
    if (text.find(separator) == NotFound) return text;
    text = Trim(text);
    return Trim(text.substr(0, text.find(separator)));
}

std::string ValueAfter(std::string_view text, char separator) {
    text = Trim(text);
    const std::size_t at = text.find(separator);
    if (at == NotFound) return {};
    std::string value(Trim(text.substr(at + 1)));
    for (const char quote : {'"', '\''})
        if (value.starts_with(quote)) std::erase(value, quote);
    return std::string(Trim(value));
}

void ReplaceChar(std::string& text, char from, char to) {
    std::replace(text.begin(), text.end(), from, to);
}

std::string RemoveChar(std::string_view text, char c) {
    std::string rest(text);
    std::erase(rest, c);
    return rest;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    if (from.empty() || ContainsStr(to, from)) return ReplaceEach(text, from, to);
    std::string result(text);
    for (std::size_t at = result.find(from); at != NotFound;) {
        result.replace(at, from.size(), to);
        // A new occurrence can begin no further back than this.
        at = result.find(from, at - std::min(at, from.size() - 1));
    }
    return result;
}

std::string ReplaceEach(std::string_view text, std::string_view from, std::string_view to, IgnoreCase ignoreCase) {
    std::string result;
    for (std::size_t at; (at = FindPart(text, from, ignoreCase)) != NotFound; text.remove_prefix(at + from.size()))
        result.append(text.substr(0, at)).append(to);
    return result.append(text);
}

std::string ReplaceFirst(std::string_view text, std::string_view from, std::string_view to) {
    std::string result(text);
    if (const std::size_t at = FindPart(text, from, IgnoreCase::No); at != NotFound)
        result.replace(at, from.size(), to);
    return result;
}

std::string StripAccents(std::string_view text) {
    constexpr std::string_view accented =
        "\xC2\xC4\xCA\xCB\xCE\xCF\xD4\xD6\xDB\xDC\xE0\xE2\xE4\xE7\xE8\xE9\xEA\xEB\xEE\xEF\xF4\xF6\xF9\xFB\xFC";
    constexpr std::string_view plain = "AAEEIIOOUUaaaceeeeiioouuu";
    static_assert(accented.size() == plain.size());

    std::string result;
    for (const char c : text) {
        if (c >= ' ' && c <= '~')
            result += c;
        else if (const std::size_t at = accented.find(c); at != NotFound)
            result += plain[at];
    }
    return result;
}

bool IsNameChar(char c) {
    return (UpCase(c) >= 'A' && UpCase(c) <= 'Z') || (c >= '0' && c <= '9') || c == '!' || c == '-' || c == '_';
}

std::string PadRight(std::string_view text, int length, char pad) {
    return length < 1 ? std::string() : PadOrCut(text, std::max(length, CountOf(text)), pad);
}

std::string PadLeft(std::string_view text, int length, char pad) {
    if (length < 1) return {};
    return std::string(std::max(length - CountOf(text), 0), pad).append(text);
}

std::string PadOrCut(std::string_view text, int length, char pad) {
    std::string result(text);
    result.resize(std::max(length, 0), pad);
    return result;
}

std::string_view NullIfEmpty(std::string_view text) {
    return text.empty() ? NullText : text;
}

std::string_view EmptyIfNull(std::string_view text) {
    return text == NullText ? std::string_view() : text;
}

bool HasText(std::string_view text) {
    return !EmptyIfNull(text).empty();
}

std::vector<std::string_view> SplitLines(std::string_view text) {
    std::vector<std::string_view> lines;
    lines.reserve(CountChar(text, '\n') + 1);
    const char *at = text.data(), *const end = at + text.size();
    const auto endsLine = [](char c) { return c <= '\r' && (c == '\r' || c == '\n'); }; // one look at most letters
    while (at != end) {
        const char* start = at;
        while (at != end && !endsLine(*at)) ++at;
        lines.emplace_back(start, at - start);
        if (at != end && *at++ == '\r' && at != end && *at == '\n') ++at;
    }
    return lines;
}

std::string JoinLines(const Lines& lines) {
    std::size_t size = 0;
    for (const std::string& line : lines) size += line.size() + CRLF.size();
    std::string text;
    text.reserve(size);
    for (const std::string& line : lines) text.append(line).append(CRLF);
    return text;
}

std::vector<std::string_view> ViewLines(const Lines& lines) {
    return {lines.begin(), lines.end()};
}

void WriteLast(Lines& lines, std::string_view text, AppendText append) {
    if (lines.empty())
        LogMsg({"UGlobProc.WriteLast", "Not enough memory allocated while trying to write", text}, Error);
    else if (append == AppendText::Yes)
        lines.back() += text;
    else
        lines.back() = text;
}
