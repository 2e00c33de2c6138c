// Trimming, comparing, joining and changing texts. Texts are bytes of the Windows Western code page.
// A std::string_view result points into the text that was passed: keep that text alive, or copy the result.
#pragma once

#include "foundation/ULog.h"
#include "foundation/UTypes.h"

/// Ends a line in the files that the game writes, and in texts that it shows.
inline constexpr std::string_view CRLF = "\r\n";

enum class IgnoreCase : bool { No, Yes };
enum class Trimmed : bool { No, Yes };

// --- Joining

/// Texts and numbers, with nothing between them. Reals have up to 15 digits, flags read "True" and "False".
std::string ConcatValues(LogValues values);

///     Concat(SavesFolder, "\\", name, turn)
template <class... Values>
std::string Concat(const Values&... values) {
    auto asValue = []<class T>(const T& value) {
        if constexpr (std::same_as<T, char>)
            return TLogValue(std::string_view(&value, 1));
        else
            return TLogValue(value);
    };
    return ConcatValues({asValue(values)...});
}

/// Each value after one blank.
std::string VariantsToText(LogValues values);

/// The separator stands between the items, not after the last.
std::string Join(const Lines& items, std::string_view separator);

// --- Blanks and letter case. Blanks are the space and all control characters; only A to Z have a case.

std::string_view Trim(std::string_view text);
std::string_view TrimLeft(std::string_view text);
std::string_view TrimRight(std::string_view text);

constexpr char UpCase(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}
std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);
/// "Rifled guns" from "rifled guns".
std::string Capitalised(std::string_view text);

/// Equal, letter case ignored.
bool SameText(std::string_view a, std::string_view b);
/// Negative, 0 or positive, letter case ignored.
int CompareText(std::string_view a, std::string_view b);
/// Letter case ignored.
bool StartsWithText(std::string_view text, std::string_view start);
/// Letter case ignored. The empty part is in no text.
bool ContainsText(std::string_view text, std::string_view part);
/// Letter case counts. The empty part is in no text.
bool ContainsStr(std::string_view text, std::string_view part);

/// For tables that find texts in any letter case without copying them:
///     std::unordered_map<std::string, int, TextHash, TextEqual>
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const;
};
struct TextEqual {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return SameText(a, b); }
};

// --- Searching. Positions count from 1.

int CountChar(std::string_view text, char c);
/// -1 when absent.
int LastCharPos(std::string_view text, char c);
/// The first position above `start`; -1 when absent.
int CharPosAfter(std::string_view text, char c, int start);
/// 0 when there are fewer than n; occurrences may overlap.
int PosOfNth(std::string_view part, std::string_view text, int n);

/// Up to `count` characters from `position` on; what lies outside the text is left out.
std::string_view SubText(std::string_view text, int position, int count = std::numeric_limits<int>::max());

/// The whole text when the part is absent.
std::string_view TextBefore(std::string_view text, std::string_view part, IgnoreCase ignoreCase = IgnoreCase::No,
                            Trimmed trimmed = Trimmed::No);
/// Trimmed; without the separator, the text as it is.
std::string_view KeyBefore(std::string_view text, char separator);
/// Trimmed and without its quotes; empty without the separator.
std::string ValueAfter(std::string_view text, char separator);

// --- Changing

void ReplaceChar(std::string& text, char from, char to);
std::string RemoveChar(std::string_view text, char c);
/// Also replaces what a replacement forms with its neighbours, unless `to` itself holds `from`.
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);
/// One pass from left to right.
std::string ReplaceEach(std::string_view text, std::string_view from, std::string_view to,
                        IgnoreCase ignoreCase = IgnoreCase::No);
std::string ReplaceFirst(std::string_view text, std::string_view from, std::string_view to);

/// The common accented letters become plain ones; all else outside printable ASCII is dropped.
std::string StripAccents(std::string_view text);
/// Letters, digits, "!", "-" and "_".
bool IsNameChar(char c);

/// Never cut; empty for a length below 1.
std::string PadRight(std::string_view text, int length, char pad = ' ');
std::string PadLeft(std::string_view text, int length, char pad = ' ');
/// Exactly `length` characters.
std::string PadOrCut(std::string_view text, int length, char pad = ' ');

/// "NULL" for the empty text, and back.
std::string_view NullIfEmpty(std::string_view text);
std::string_view EmptyIfNull(std::string_view text);
/// Neither empty nor "NULL".
bool HasText(std::string_view text);

// --- Lines

/// Lines end at CR LF, LF or CR; the last needs no end.
std::vector<std::string_view> SplitLines(std::string_view text);
/// Every line followed by CR LF.
std::string JoinLines(const Lines& lines);
/// For passing kept lines as a LineSpan.
std::vector<std::string_view> ViewLines(const Lines& lines);

enum class AppendText : bool { No, Yes };
/// Writes into the last line; an error when there is none.
void WriteLast(Lines& lines, std::string_view text, AppendText append);
