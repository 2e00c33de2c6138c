// Reading the hand-written sources in data/, and saying where a slip in them stands.
#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace makegame {

using Path = std::filesystem::path;

struct TPlace {
    std::string File;
    int Line = 1;

    std::string Text() const { return File + ":" + std::to_string(Line); }
};

/// A mistake in the sources. It stops the generator before anything is written.
class TSlip : public std::runtime_error {
public:
    /// Told in the game's code page, as lines are.
    TSlip(const TPlace& place, const std::string& what);
    /// Several at once, a line for each.
    explicit TSlip(const std::string& slips) : runtime_error(slips) {}
};

/// The slips after which the rest could still be read. MakeGame throws them together.
class TNotedSlips {
public:
    /// The same one is noted once, however many lines take it in.
    static void Add(const TSlip& slip);
    static bool Has(const TPlace& place);
    /// A line for each. None are left.
    static std::string Take();
};

/// Notes what may be a slip and may be meant. It stops nothing.
void Ask(const TPlace& place, const std::string& question);
/// A line for each. None are left.
std::string TakeQuestions();

/// Notes a slip in the body and goes on behind it.
void Tolerating(auto body) {
    try {
        body();
    } catch (const TSlip& slip) {
        TNotedSlips::Add(slip);
    }
}

/// One line of a source, already in the game's code page.
struct TLine {
    std::string Text;
    TPlace Place;
};

struct TKeyLine {
    std::string Key, Value;
};

/// The files of a folder and its subfolders, sorted; none when the folder is missing. Hidden files are left out.
std::vector<Path> ListSources(const Path& folder);

std::string ReadBytes(const Path& file);
/// What stood there stays until all is written.
void WriteBytes(const Path& file, const std::string& bytes);

/// Every line as it stands.
std::vector<TLine> ReadAllLines(const Path& file);

/// The trimmed lines that are neither empty nor begin with the comment mark.
std::vector<TLine> ReadLines(const Path& file, std::string_view commentMark = "#");

/// Splits "Key = Value"; any other line is a slip.
TKeyLine SplitKeyLine(const TLine& line);

/// The trimmed parts; an empty text has one.
std::vector<std::string> Split(std::string_view text, char separator);

std::string Trimmed(std::string_view text);
std::string UpperCased(std::string_view text);
void ReplaceAll(std::string& text, std::string_view from, std::string_view to);

/// The text before its first "//", trimmed.
std::string WithoutComment(std::string_view text);

/// Of "Key = Value // comment", as the game's own files have it: the key in capitals.
std::string KeyOf(const TLine& line);
/// Empty where there is no "=".
std::string ValueOf(const TLine& line);

/// Letters, digits and "_": what short names, aliases and keys of strings are made of.
bool IsNameChar(char character);
bool IsName(std::string_view text);

} // namespace makegame
