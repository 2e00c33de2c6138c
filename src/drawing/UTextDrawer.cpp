// Opening the game's fonts when they are first measured or drawn.
#include "drawing/UTextDrawer.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/UBaseSettings.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "platform/media/Font.h"
#include "settings/UInterfaceSettings.h"

#include <deque>

namespace {

constexpr int EastEuropeCharset = 238, CyrillicCharset = 204;

platform::CodePage PageOf(int charset) {
    if (charset == EastEuropeCharset) return platform::CodePage::EastEuropean;
    return charset == CyrillicCharset ? platform::CodePage::Cyrillic : platform::CodePage::Western;
}

struct TOpenFont {
    explicit TOpenFont(const TZKFont& font)
        : Key(font), Drawn({.Face = font.Face,
                            .Path = font.FontFile.empty() ? "" : JoinPath(FontsFolder, font.FontFile),
                            .Points = font.Size >= 0 ? font.Size : MulDiv(-font.Size, PointsPerInch, PixelsPerInch),
                            .Bold = font.Style.Bold,
                            .Italic = font.Style.Italic,
                            .Underline = font.Style.Underline,
                            .StrikeOut = font.Style.StrikeOut,
                            .Page = PageOf(font.Charset)}) {}

    bool IsFor(const TZKFont& font) const {
        return Key.Size == font.Size && Key.Style == font.Style && Key.Charset == font.Charset &&
               Key.Face == font.Face && Key.FontFile == font.FontFile;
    }

    TZKFont Key;
    platform::Font Drawn;
};

platform::Font& Open(const TZKFont& font) {
    static std::deque<TOpenFont> fonts;
    for (TOpenFont& open : fonts)
        if (open.IsFor(font)) return open.Drawn;
    return fonts.emplace_back(font).Drawn;
}

} // namespace

TSize MeasureDrawnText(const TZKFont& font, std::string_view text) {
    platform::Font& drawn = Open(font);
    return {drawn.Width(text), drawn.Height()};
}

void DrawTextByFont(platform::Canvas& canvas, int x, int y, std::string_view fontID, TColor color,
                    std::string_view text) {
    if (const TZKFont* font = FontByID(fontID))
        Open(*font).Draw(canvas, x, y, text, ShadeColor(color, BrigthnessLevel));
}
