// The mutations of texts that are made of lines, fields and "{Tag}" blocks.
#include "support/LineMutator.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <random>
#include <string>
#include <string_view>
#include <vector>

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace {

// clang-format off
constexpr std::string_view EdgeValues[] = {
    "", "0", "1", "-1", "2", "3", "4", "5", "7", "9", "16", "99", "100", "101", "-100", "255", "256", "999", "-999",
    "32768", "65536", "1000000", "1000001", "1000002", "1000003", "1999999", "100000000", "1073741824", "2147483647",
    "-2147483647", "-2147483648", "99999999999", "1e308", "0.5", "NULL", "$", "..\\x", "%s%d"};
// clang-format on

constexpr std::string_view Separators = "|;,=&#[]<>:* \t\r\n\xA4\xA7";
constexpr std::size_t RoomToGrow = 64;

struct TRange {
    std::size_t Start = 0, Length = 0;
};

/// "Unit" for "{Unit}", "/Unit" for "{/Unit}", and nothing for other lines.
std::string_view TagOf(std::string_view line) {
    const std::size_t open = line.find_first_not_of(' ');
    if (open == line.npos || line[open] != '{') return {};
    return line.substr(open + 1, line.find('}') - open - 1);
}

std::vector<TRange> ValuesOf(std::string_view line) {
    std::vector<TRange> values;
    for (std::size_t start = line.find_first_not_of(Separators); start != line.npos;) {
        const std::size_t end = std::min(line.find_first_of(Separators, start), line.size());
        values.push_back({start, end - start});
        start = line.find_first_not_of(Separators, end);
    }
    return values;
}

class TMutator {
public:
    TMutator(std::string_view text, unsigned seed) : Random(seed) {
        while (!text.empty()) {
            const std::size_t length = std::min(text.find('\n'), text.size() - 1) + 1;
            Lines.emplace_back(text.substr(0, length));
            text.remove_prefix(length);
        }
    }

    /// One change or a handful: a game is slow to run, so that it pays to try several at once.
    std::string Mutate() {
        for (std::size_t left = 1 + Below(1 << Below(5)); left > 0; --left) {
            if (Lines.empty()) Lines.emplace_back("\n");
            if (Kinds.empty()) SortLines();
            if (Below(5) > 0) {
                ChangeLine(PickLine());
            } else {
                Rearrange(PickRun());
                Kinds.clear();
            }
        }
        std::string text;
        for (const std::string& line : Lines) text += line;
        return text;
    }

private:
    std::size_t Below(std::size_t limit) { return Random() % limit; }
    const auto& OneOf(const auto& list) { return list[Below(std::size(list))]; }

    /// Lines are of a kind when they stand in blocks of one tag, and both or neither have several values.
    void SortLines() {
        std::map<std::pair<std::string_view, bool>, std::vector<std::size_t>> kinds;
        std::vector<std::string_view> open{""};
        for (std::size_t index = 0; index < Lines.size(); ++index) {
            const std::string_view tag = TagOf(Lines[index]);
            if (!tag.empty() && tag[0] != '/') open.push_back(tag);
            kinds[{open.back(), Lines[index].find('|') != std::string::npos}].push_back(index);
            if (tag.starts_with('/') && open.size() > 1) open.pop_back();
        }
        for (auto& kind : kinds) Kinds.push_back(std::move(kind.second));
    }

    /// A rare kind of line gets as many turns as a common one.
    std::size_t PickLine() { return OneOf(OneOf(Kinds)); }

    std::size_t LineLike(std::size_t index) {
        for (const auto& kind : Kinds)
            if (std::binary_search(kind.begin(), kind.end(), index)) return OneOf(kind);
        return index;
    }

    TRange PickValue(std::size_t index) {
        const std::vector<TRange> values = ValuesOf(Lines[index]);
        return values.empty() ? TRange{} : OneOf(values);
    }

    std::string ValueFrom(std::size_t index) {
        const TRange value = PickValue(index);
        return Lines[index].substr(value.Start, value.Length);
    }

    std::string Nudged(const std::string& value) {
        const long long number = static_cast<int>(std::strtoll(value.c_str(), nullptr, 10));
        return std::to_string(number + static_cast<long long>(Below(9)) - 4);
    }

    static std::string WithOtherBytes(std::string text) {
        const std::size_t size = text.size();
        text.resize(size + RoomToGrow);
        text.resize(LLVMFuzzerMutate(reinterpret_cast<std::uint8_t*>(text.data()), size, text.size()));
        return text;
    }

    std::string OtherValue(std::size_t index, const std::string& value) {
        switch (Below(10)) {
        case 0: return WithOtherBytes(value);
        case 1: return ValueFrom(PickLine());
        case 2: return ValueFrom(LineLike(index));
        case 3: return std::to_string(Below(130));
        case 4:
        case 5: return Nudged(value);
        default: return std::string(OneOf(EdgeValues));
        }
    }

    /// For the many lists that are empty in the sample.
    std::string NewList(std::size_t index) {
        std::string list;
        for (std::size_t left = 2 + Below(12); left > 0; --left)
            list += (Below(2) ? std::to_string(Below(60)) : OtherValue(index, "0")) + (Below(8) ? '|' : '&');
        return list;
    }

    void ChangeLine(std::size_t index) {
        std::string& line = Lines[index];
        const TRange value = PickValue(index);
        const std::string fields = line.substr(value.Start, PickValue(index).Start - value.Start);
        switch (Below(16)) {
        case 0: line = WithOtherBytes(line); break;
        case 1: line = Lines[LineLike(index)]; break;
        case 2: line.erase(value.Start, fields.size() - fields.ends_with('\n')); break;
        case 3: line.insert(value.Start, fields); break;
        case 4: line.replace(value.Start, value.Length, NewList(index)); break;
        default: line.replace(value.Start, value.Length, OtherValue(index, line.substr(value.Start, value.Length)));
        }
    }

    /// The innermost block round a line; the line alone when there is none.
    TRange BlockAround(std::size_t index) const {
        std::size_t first = index, last = index;
        while (first > 0 && TagOf(Lines[first]).empty()) --first;
        const std::string endTag = "/" + std::string(TagOf(Lines[first]));
        while (last < Lines.size() && TagOf(Lines[last]) != endTag) ++last;
        return last < Lines.size() ? TRange{first, last - first + 1} : TRange{index, 1};
    }

    TRange PickRun() {
        const std::size_t index = PickLine();
        if (Below(3) > 0) return BlockAround(index);
        return {index, std::min(1 + Below(1 << Below(4)), Lines.size() - index)};
    }

    /// Drops the lines, doubles them, or copies or moves them to stand before others of their kind.
    void Rearrange(TRange run) {
        const auto first = Lines.begin() + run.Start;
        const std::vector<std::string> copy(first, first + run.Length);
        const std::size_t other = LineLike(run.Start);
        std::size_t place = Below(2) ? run.Start : TagOf(copy[0]).empty() ? other : BlockAround(other).Start;
        if (Below(2)) {
            Lines.erase(first, first + run.Length);
            if (place == run.Start) return;
            if (place > run.Start) place -= std::min(run.Length, place - run.Start);
        }
        Lines.insert(Lines.begin() + place, copy.begin(), copy.end());
    }

    std::mt19937 Random;
    std::vector<std::string> Lines; ///< each with its line end
    std::vector<std::vector<std::size_t>> Kinds;
};

} // namespace

std::size_t fuzz::MutateLines(std::uint8_t* data, std::size_t size, std::size_t maxSize, unsigned seed,
                              std::size_t keptLines) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    for (; keptLines > 0 && text.find('\n') != text.npos; --keptLines) text.remove_prefix(text.find('\n') + 1);
    const std::size_t kept = size - text.size();
    const std::string changed = TMutator(text, seed).Mutate();
    const std::size_t length = std::min(changed.size(), maxSize - std::min(kept, maxSize));
    std::memcpy(data + kept, changed.data(), length);
    return kept + length;
}
