// Attribute texts such as "*Railroad1*|*Winterized* 30", split once so that asking for a tag is cheap.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Entries are separated by bars. The first word of an entry is its tag, the others are its parameters.
/// No query allocates. They differ in how they match, since each kind of definition has its own rule.
class TAttributes {
public:
    struct TEntry {
        std::string Tag;
        std::vector<std::string> Params;
        int Value = 1; ///< see GetValue
    };

    TAttributes() = default;
    explicit TAttributes(std::string_view text);

    const std::string& Text() const { return Written; }
    bool IsEmpty() const { return Written.empty(); }
    const std::vector<TEntry>& Entries() const { return Parsed; }

    /// The first entry with this tag, letter case ignored.
    const TEntry* Find(std::string_view tag) const;
    bool HasTag(std::string_view tag) const { return !IsEmpty() && Find(tag); }
    /// The tag of one of the bar-separated entries of `tags` is here, letter case ignored.
    bool HasAnyTag(std::string_view tags) const;
    /// 0 without the tag, 1 for the bare tag, else the integer after it (0 when it is none). Letter case ignored.
    int GetValue(std::string_view tag) const;

    /// The text occurs anywhere, letter case ignored.
    bool Contains(std::string_view text) const;
    /// The text occurs anywhere, letter for letter.
    bool ContainsExactly(std::string_view text) const {
        return !text.empty() && Written.find(text) != std::string::npos;
    }

    /// Parameter `number` (from 1) of the first entry with exactly this tag; empty when there is none.
    std::string_view GetParam(std::string_view tag, int number) const;
    /// The same as an integer; 0 when it is none.
    int GetIntParam(std::string_view tag, int number) const;

private:
    /// A bit for each character; some share one.
    static std::uint64_t BitOf(char letter) { return std::uint64_t{1} << (letter & 63); }

    std::string Written, Uppercased;
    std::uint64_t Letters = 0; ///< the bits of all that occur
    std::vector<TEntry> Parsed;
};
