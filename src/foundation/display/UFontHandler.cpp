// Reading the fonts file, and measuring and fitting texts.
#include "foundation/display/UFontHandler.h"

#include "foundation/UBaseSettings.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"

#include <algorithm>

TZKFonts Fonts;
int TextZoom = 100;

namespace {

/// Fonts that lack the letters of eastern languages, and the one that is taken in their place.
constexpr std::string_view WesternFonts[] = {Font::Italic, Font::Head, Font::Strong};
constexpr std::string_view EasternFont = Font::Button;

constexpr std::pair<std::string_view, int> Charsets[] = {
    {"ANSI_CHARSET", 0},          {"SYMBOL_CHARSET", 2},
    {"MAC_CHARSET", 77},          {"SHIFTJIS_CHARSET", 128},
    {"JOHAB_CHARSET", 130},       {"GB2312_CHARSET", 134},
    {"CHINESEBIG5_CHARSET", 136}, {"GREEK_CHARSET", 161},
    {"TURKISH_CHARSET", 162},     {"VIETNAMESE_CHARSET", 163},
    {"HEBREW_CHARSET", 177},      {"ARABIC_CHARSET", 178},
    {"BALTIC_CHARSET", 186},      {"RUSSIAN_CHARSET", CyrillicCharset},
    {"THAI_CHARSET", 222},        {"EASTEUROPE_CHARSET", EastEuropeCharset},
    {"OEM_CHARSET", 255}};

enum RecordLine { StartTagLine, FaceLine, FileLine, SizeLine, BoldLine, ItalicLine, EndTagLine, RecordLines };

int CharsetOfLanguage() {
    if (Language == LanguageId::Cyrillic) return CyrillicCharset;
    return Language == LanguageId::EastEuropean ? EastEuropeCharset : DefaultCharset;
}

TZKFont FontOf(const Lines& record) {
    return {.Face = record[FaceLine],
            .FontFile = record[FileLine],
            .Size = SafeStrToInt(record[SizeLine]),
            .Style = {.Bold = StrToBool1(record[BoldLine]), .Italic = StrToBool1(record[ItalicLine])},
            .Charset = CharsetOfLanguage()};
}

std::string Shortened(std::string_view text, std::string_view fontID, int maxWidth) {
    std::string shortened;
    do {
        text = SubText(text, 1, CountOf(text) - 1);
        shortened = Concat(text, ".");
    } while (!text.empty() && TextWidthByFont(shortened, fontID) > maxWidth);
    return shortened;
}

} // namespace

int TZKFont::TextWidth(std::string_view text) const {
    return MulDiv(Display().MeasureText(*this, text).Width, TextLengthCoeff, 100);
}

int TZKFont::TextHeight(std::string_view text) const {
    return Display().MeasureText(*this, text).Height;
}

void TZKFont::SyncFromFont(std::string_view face, int height, TFontStyle style) {
    Face = face;
    FontFile.clear();
    Size = height;
    Style = style;
}

void TZKFonts::Load(std::string_view path) {
    Clear();
    const Lines lines = ReadLines(path).value_or(Lines());
    Lines record;
    for (int number = 0; TFileParser::ReadRecord(lines, "{Font}", "{/Font}", number, record); ++number) {
        if (CountOf(record) != RecordLines) {
            LogMsg({"TZKFonts.Create", "Found", record.size(), "fields, expected:", RecordLines, "in file:", path,
                    "record:", number},
                   Critical);
            continue;
        }
        TZKFont font = FontOf(record);
        if (!font.FontFile.empty() && !Display().HasFontFace(font.Face))
            Display().AddFontFile(JoinPath(FontsFolder, font.FontFile));
        Add(std::move(font));
    }
}

void TZKFonts::TakeWindowSizes(const TZKFonts& from) {
    for (int index = 0; index < std::min(Count(), from.Count()); ++index)
        Items.TryGet(index)->WindowSize = from.Get(index)->Size;
}

int TZKFonts::Add(TZKFont font) {
    Items.Add(std::make_unique<TZKFont>(std::move(font)));
    return Count() - 1;
}

const TZKFont* TZKFonts::Get(int index) const {
    const TZKFont* font = Items.TryGet(index);
    if (!font) LogMsg({"TZKFonts.Get", "Object index", index, "too high"}, Critical);
    return font;
}

std::string FontsFile() {
    const std::string large = JoinPath(GameDataFolder, "Fonts120.ini");
    return fntUse120DPI && FileExists(large) ? large : JoinPath(GameDataFolder, "Fonts.ini");
}

int CharsetFromName(std::string_view name) {
    for (const auto& [known, number] : Charsets)
        if (name == known) return number;
    return DefaultCharset;
}

TFontStyle StyleFromText(std::string_view text) {
    return {ContainsStr(text, "fsBold"), ContainsStr(text, "fsItalic"), ContainsStr(text, "fsUnderline"),
            ContainsStr(text, "fsStrikeOut")};
}

const TZKFont* FontByID(std::string_view fontID) {
    if (Fonts.Count() == 0) return nullptr;
    const bool isMissing = LanguageLacksAccents() && std::ranges::count(WesternFonts, fontID) > 0;
    const int index = StrToIntDef(isMissing ? EasternFont : fontID, 0);
    return Fonts.Get(index >= 0 && index < Fonts.Count() ? index : 0);
}

int TextWidthByFont(std::string_view text, std::string_view fontID) {
    const TZKFont* font = FontByID(fontID);
    return font ? font->TextWidth(text) : 0;
}

int LettersWidthByFont(int letters, std::string_view fontID) {
    constexpr std::string_view ordinary =
        "When the king's men had crossed the river, they held its ferries for the winter.";
    return MulDiv(TextWidthByFont(ordinary, fontID), letters, CountOf(ordinary));
}

int FontHeightById(std::string_view fontID) {
    const TZKFont* font = FontByID(fontID);
    if (!font) return 0;
    return font->Size < 0 ? -font->Size : Round(double(font->Size) * PixelsPerInch / PointsPerInch);
}

int LetterHeightById(std::string_view fontID) {
    const TZKFont* font = FontByID(fontID);
    return font ? font->TextHeight("M") : 0;
}

int LineStepById(std::string_view fontID) {
    constexpr int Gap = 3;
    // Some fonts reach farther up and down than their height says.
    return std::max(FontHeightById(fontID) + Gap, LetterHeightById(fontID));
}

std::string FitTextToWidth(std::string_view text, std::string_view fontID, int limit) {
    return TextWidthByFont(text, fontID) < limit ? std::string(text) : Shortened(text, fontID, limit - 1);
}

std::string ClipTextToWidth(std::string_view text, std::string_view fontID, int limit) {
    return limit == 0 || TextWidthByFont(text, fontID) < limit ? std::string(text) : Shortened(text, fontID, limit);
}
