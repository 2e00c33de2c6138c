// The texts that players read, in their language: variables named like their keys, and look-up by key.
#pragma once

#include <array>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Empty until LoadLocalStrings has run. The texts of windows and buttons are in UScreenTexts.h.
#define LOCAL_TEXT(key) extern std::string key;
#include "foundation/texts/Reports.inc"
#include "foundation/texts/Words.inc"
#undef LOCAL_TEXT

/// Column titles of the list of groups.
extern std::array<std::string, 9> strSortColumnGL;

extern std::vector<std::string> TipTexts;
extern int TipCount;

/// The names of the turns within a year.
extern std::array<std::string, 48> TurnNames;

/// The game's acronym and version.
extern std::string strVersionLabel;

/// The file of strings that was read last.
extern std::string CurrentLocalFile;

/// In the code pages of some languages the accented letters of the West are other letters, so names lose them.
bool LanguageLacksAccents();

/// The values of the setting Language.
namespace LanguageId {
inline constexpr int English = 0, French = 1, Spanish = 2, German = 3, Cyrillic = 4, EastEuropean = 6;
}

/// Reads all files of strings, once the settings are known.
void LoadLocalStrings();

/// Reads TurnNames for the current TurnsPerYear.
void LoadTurnNames();

/// Empties all texts, so that another game folder can be loaded.
void ClearLocalStrings();

/// The text of a key, or of the alias of that name; the key itself when there is neither. A leading "$" is ignored.
std::string GetLocalString(std::string_view key);

/// Marks the place of an argument in a text.
inline constexpr char Placeholder = '\xA4';

/// What fills a placeholder: a text, or a whole number, which is written as WriteFigure does.
struct TLocalArgument {
    TLocalArgument(std::string text) : Text(std::move(text)) {}
    TLocalArgument(std::string_view text) : Text(text) {}
    TLocalArgument(const char* text) : Text(text) {}
    TLocalArgument(int number) : TLocalArgument(std::int64_t{number}) {}
    TLocalArgument(std::int64_t number);

    std::string Text;
};

/// Fills the placeholders in turn:  FormatLocal(strGroupArrived, {group.Name, region.Name, day})
/// Arguments too many are dropped, placeholders too many stay. A part in braces, "{ Hits lost: \xA4.}", has one figure
/// and is left out when that is 0 or empty.
std::string FormatLocal(std::string_view text, std::initializer_list<TLocalArgument> arguments);
std::string FormatLocal(std::string_view text, std::span<const std::string> arguments);

/// For what may have to be said before the localised texts are loaded.
std::string OrEnglish(std::string_view localised, std::string_view english);
