// The fonts of the game, known everywhere by their index, and fitting texts to a width.
#pragma once

#include "foundation/lists/UOwnedList.h"

inline constexpr int DefaultCharset = 1, CyrillicCharset = 204, EastEuropeCharset = 238;
inline constexpr int PixelsPerInch = 96, PointsPerInch = 72;

struct TFontStyle {
    bool Bold = false, Italic = false, Underline = false, StrikeOut = false;
    bool operator==(const TFontStyle&) const = default;
};

struct TZKFont {
    std::string Face = "Verdana";
    /// In the fonts folder; empty when the system has the face.
    std::string FontFile;
    /// Points; below 0 it is the height in pixels.
    int Size = 10;
    /// In windows that are drawn larger; 0: the same.
    int WindowSize = 0;
    TFontStyle Style;
    int Charset = DefaultCharset;

    /// In pixels, scaled by the setting TextLengthCoeff.
    int TextWidth(std::string_view text) const;
    int TextHeight(std::string_view text) const;
    /// Takes over the font that a widget made from its own keys.
    void SyncFromFont(std::string_view face, int height, TFontStyle style);
};

class TZKFonts {
public:
    /// Empties and refills the list; a missing file leaves it empty.
    void Load(std::string_view path);
    void Clear() { Items.Clear(); }

    int Count() const { return Items.Count(); }
    /// Their windows have letters of the sizes of that list.
    void TakeWindowSizes(const TZKFonts& from);
    /// Gives the new font's index.
    int Add(TZKFont font);
    /// Outside the list: a critical line, and nothing.
    const TZKFont* Get(int index) const;

private:
    TOwnedList<TZKFont> Items;
};

extern TZKFonts Fonts;

/// Percent. Texts are measured as they look in a window that is drawn so large, and in that window's own pixels.
extern int TextZoom;

/// "Fonts.ini", or "Fonts120.ini" when the setting fntUse120DPI asks for it and it exists.
std::string FontsFile();

/// "GREEK_CHARSET" and the like; DefaultCharset for any other text.
int CharsetFromName(std::string_view name);
/// From "[fsBold, fsItalic]" and the like.
TFontStyle StyleFromText(std::string_view text);

// --- A font id is the index as a text; one that names no font counts as font 0. Without fonts all sizes are 0.

/// Nothing without fonts.
const TZKFont* FontByID(std::string_view fontID);
int TextWidthByFont(std::string_view text, std::string_view fontID);
/// In pixels, of so many letters of any text: panels give the room of a line in letters.
int LettersWidthByFont(int letters, std::string_view fontID);
/// In pixels, without the room that belongs between two lines.
int FontHeightById(std::string_view fontID);
/// In pixels, from the top of the tallest letters to below the lowest ones.
int LetterHeightById(std::string_view fontID);
/// From one line of a text to the next.
int LineStepById(std::string_view fontID);
/// Shortened and ended with "." until it is narrower than the limit.
std::string FitTextToWidth(std::string_view text, std::string_view fontID, int limit);
/// The same, but a shortened text may reach the limit, and 0 is no limit.
std::string ClipTextToWidth(std::string_view text, std::string_view fontID, int limit);
