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

platform::CodePage PageOf(int charset) {
    if (charset == EastEuropeCharset) return platform::CodePage::EastEuropean;
    return charset == CyrillicCharset ? platform::CodePage::Cyrillic : platform::CodePage::Western;
}

int SizeAt(const TZKFont& font, int zoom) {
    return zoom == 100 || font.WindowSize == 0 ? font.Size : font.WindowSize;
}

struct TOpenFont {
    TOpenFont(const TZKFont& font, int zoom)
        : Key(font), Zoom(zoom), Size(SizeAt(font, zoom)),
          Drawn({.Face = font.Face,
                 .Path = font.FontFile.empty() ? "" : JoinPath(FontsFolder, font.FontFile),
                 .Points = Size >= 0 ? Size : MulDiv(-Size, PointsPerInch, PixelsPerInch),
                 .Percent = zoom,
                 .Bold = font.Style.Bold,
                 .Italic = font.Style.Italic,
                 .Underline = font.Style.Underline,
                 .StrikeOut = font.Style.StrikeOut,
                 .Page = PageOf(font.Charset)}) {}

    bool IsFor(const TZKFont& font, int zoom) const {
        return Zoom == zoom && Size == SizeAt(font, zoom) && Key.Style == font.Style && Key.Charset == font.Charset &&
               Key.Face == font.Face && Key.FontFile == font.FontFile;
    }

    TZKFont Key;
    int Zoom, Size;
    platform::Font Drawn;
};

platform::Font& Open(const TZKFont& font, int zoom) {
    static std::deque<TOpenFont> fonts;
    for (TOpenFont& open : fonts)
        if (open.IsFor(font, zoom)) return open.Drawn;
    return fonts.emplace_back(font, zoom).Drawn;
}

} // namespace

TSize MeasureDrawnText(const TZKFont& font, std::string_view text) {
    platform::Font& drawn = Open(font, TextZoom);
    const auto inWindow = [](int length) { return (length * 100 + TextZoom - 1) / TextZoom; };
    return {inWindow(drawn.Width(text)), inWindow(drawn.Height())};
}

void DrawTextByFont(platform::Canvas& canvas, int x, int y, std::string_view fontID, TColor color,
                    std::string_view text, int zoom) {
    if (const TZKFont* font = FontByID(fontID))
        Open(*font, zoom).Draw(canvas, x, y, text, ShadeColor(color, BrigthnessLevel));
}
