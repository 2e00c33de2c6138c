// Finding the fonts of the system, putting texts together from their characters, and keeping what was drawn.
#include "platform/media/Font.h"

#include "platform/FileSystem.h"
#include "platform/media/Surface.h"

#include <SDL_ttf.h>
#include <algorithm>
#include <fontconfig/fontconfig.h>
#include <unordered_map>

namespace platform {
namespace {

constexpr int DotsPerInch = 96;

unsigned DotsFor(const Font::Description& font) {
    return unsigned(DotsPerInch * font.Percent / 100);
}

struct PatternEnd {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternEnd>;

const FcChar8* ToFc(const std::string& text) {
    return reinterpret_cast<const FcChar8*>(text.c_str());
}

/// What the library keeps is given back when the program ends.
struct FontConfig {
    FontConfig() { FcInit(); }
    FontConfig(const FontConfig&) = delete;
    ~FontConfig() { FcFini(); }
};

/// The system's font that comes nearest; nothing when it has none at all.
Pattern FindFont(std::string_view face, bool bold = false, bool italic = false) {
    static const FontConfig config;
    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, ToFc(WesternToUtf8(face)));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    return Pattern(FcFontMatch(nullptr, wanted.get(), &result));
}

struct FontEnd {
    void operator()(TTF_Font* font) const { TTF_CloseFont(font); }
};
using FontPointer = std::unique_ptr<TTF_Font, FontEnd>;

FontPointer OpenSystemFont(const Font::Description& from) {
    const Pattern found = FindFont(from.Face, from.Bold, from.Italic);
    FcChar8* file = nullptr;
    int index = 0;
    if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &file) != FcResultMatch) return nullptr;
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
    return FontPointer(
        TTF_OpenFontIndexDPI(reinterpret_cast<const char*>(file), from.Points, index, DotsFor(from), DotsFor(from)));
}

FontPointer Open(const Font::Description& from) {
    static const bool started = TTF_Init() == 0;
    if (!started) return nullptr;
    FontPointer font;
    if (!from.Path.empty())
        font.reset(TTF_OpenFontDPI(RealPath(from.Path).c_str(), from.Points, DotsFor(from), DotsFor(from)));
    if (!font) font = OpenSystemFont(from);
    if (font) {
        TTF_SetFontKerning(font.get(), 0);
        TTF_SetFontStyle(font.get(), (from.Bold ? TTF_STYLE_BOLD : 0) | (from.Italic ? TTF_STYLE_ITALIC : 0) |
                                         (from.Underline ? TTF_STYLE_UNDERLINE : 0) |
                                         (from.StrikeOut ? TTF_STYLE_STRIKETHROUGH : 0));
    }
    return font;
}

struct Glyph {
    int Advance = 0;
    int Left = 0; ///< from the pen to the picture
    SurfacePointer Ink;
};

struct DrawnText {
    std::unique_ptr<Texture> Ink; ///< nothing for blanks
    int Left = 0;
};
using DrawnTexts = std::unordered_map<std::string, DrawnText>;

/// So many texts are kept after the last time that they were drawn.
constexpr int KeptTexts = 2000;

} // namespace

struct Font::Loaded {
    explicit Loaded(const Description& from) : File(Open(from)), Page(from.Page) {}

    const Glyph& GetGlyph(char c) {
        Glyph& glyph = Glyphs[static_cast<unsigned char>(c)];
        if (glyph.Ink || !File) return glyph;
        const std::uint32_t letter = ToUnicode(c, Page);
        int left = 0;
        TTF_GlyphMetrics32(File.get(), letter, &left, nullptr, nullptr, nullptr, &glyph.Advance);
        glyph.Left = std::min(left, 0);
        glyph.Ink.reset(TTF_RenderGlyph32_Blended(File.get(), letter, {255, 255, 255, 255}));
        return glyph;
    }

    DrawnText Write(Canvas& canvas, std::string_view text);
    const DrawnText& GetDrawn(Canvas& canvas, std::string_view text);

    FontPointer File;
    CodePage Page;
    std::array<Glyph, 256> Glyphs;
    DrawnTexts Recent, Older;
};

Font::Font(const Description& description) : Own(std::make_unique<Loaded>(description)) {}

Font::~Font() = default;

bool Font::HasFace(std::string_view face) {
    const Pattern found = FindFont(face);
    FcChar8* family = nullptr;
    const std::string wanted = WesternToUtf8(face);
    for (int i = 0; found && FcPatternGetString(found.get(), FC_FAMILY, i, &family) == FcResultMatch; ++i)
        if (FcStrCmpIgnoreCase(family, ToFc(wanted)) == 0) return true;
    return false;
}

bool Font::AddFile(std::string_view path) {
    return FcConfigAppFontAddFile(nullptr, ToFc(RealPath(path)));
}

int Font::Width(std::string_view text) {
    int width = 0;
    for (const char c : text) width += Own->GetGlyph(c).Advance;
    return width;
}

int Font::Height() const {
    return Own->File ? TTF_FontHeight(Own->File.get()) : 0;
}

DrawnText Font::Loaded::Write(Canvas& canvas, std::string_view text) {
    int pen = 0, left = 0, right = 0, height = 0;
    for (const char c : text) {
        const Glyph& glyph = GetGlyph(c);
        left = std::min(left, pen + glyph.Left);
        if (glyph.Ink) {
            right = std::max(right, pen + glyph.Left + glyph.Ink->w);
            height = std::max(height, glyph.Ink->h);
        }
        pen += glyph.Advance;
    }
    if (right <= left || height == 0) return {};

    Picture picture(right - left, height, White & ~AlphaMask);
    pen = -left;
    for (const char c : text) {
        const Glyph& glyph = GetGlyph(c);
        for (int y = 0; glyph.Ink && y < glyph.Ink->h; ++y) {
            const auto* row =
                reinterpret_cast<const Color*>(static_cast<const char*>(glyph.Ink->pixels) + y * glyph.Ink->pitch);
            for (int x = 0; x < glyph.Ink->w; ++x) {
                // Where letters touch, they are as dark as both together.
                Color& pixel = picture.At(pen + glyph.Left + x, y);
                const Color ink = std::min((pixel >> 24) + (row[x] >> 24), 255U);
                pixel = (pixel & ~AlphaMask) | ink << 24;
            }
        }
        pen += glyph.Advance;
    }
    return {canvas.MakeTexture(std::move(picture)), left};
}

const DrawnText& Font::Loaded::GetDrawn(Canvas& canvas, std::string_view text) {
    const std::string key(text);
    const auto found = Recent.find(key);
    if (found != Recent.end()) {
        if (!found->second.Ink || found->second.Ink->IsOn(canvas)) return found->second;
        Recent.clear();
        Older.clear();
    }
    if (Recent.size() >= KeptTexts) {
        Older = std::move(Recent);
        Recent.clear();
    }
    const auto older = Older.find(key);
    DrawnText drawn = older != Older.end() ? std::move(older->second) : Write(canvas, text);
    if (older != Older.end()) Older.erase(older);
    return Recent.emplace(key, std::move(drawn)).first->second;
}

void Font::Draw(Canvas& canvas, int x, int y, std::string_view text, Color color) {
    const DrawnText& drawn = Own->GetDrawn(canvas, text);
    if (!drawn.Ink) return;
    const PixelRect all{0, 0, drawn.Ink->Width(), drawn.Ink->Height()};
    canvas.Draw(*drawn.Ink, all, {x + drawn.Left, y, all.Width, all.Height}, {.Tint = color});
}

} // namespace platform
