// Words and signs in the game's three fonts.
#include "makegame/pictures/kit/Lettering.h"

#include <fontconfig/fontconfig.h>

#include <array>
#include <cmath>
#include <mutex>
#include <stdexcept>
#include <unordered_map>

namespace paint {

namespace {

struct TFace {
    const char* Family;
    cairo_font_slant_t Slant;
    cairo_font_weight_t Weight;
    const char* Package;
};

constexpr auto Plain = CAIRO_FONT_SLANT_NORMAL, Slanted = CAIRO_FONT_SLANT_ITALIC;
constexpr auto Thin = CAIRO_FONT_WEIGHT_NORMAL, Thick = CAIRO_FONT_WEIGHT_BOLD;

/// In the order of Face.
constexpr TFace Faces[] = {
    {"Linux Libertine O", Plain, Thin, "fonts-linuxlibertine"},
    {"Linux Libertine O", Plain, Thick, "fonts-linuxlibertine"},
    {"Linux Libertine O", Slanted, Thin, "fonts-linuxlibertine"},
    {"Old Standard TT", Plain, Thick, "fonts-oldstandard"},
    {"Old Standard TT", Plain, Thin, "fonts-oldstandard"},
    {"Old Standard TT", Slanted, Thin, "fonts-oldstandard"},
    {"Symbola", Plain, Thin, "fonts-symbola"},
};

/// The font libraries keep what they have read; at the end it is given back, so that leak checks stay clean.
struct TFontLibraries {
    ~TFontLibraries() {
        cairo_debug_reset_static_data();
        FcFini();
    }
};

using TFonts = std::unique_ptr<FcFontSet, void (*)(FcFontSet*)>;

TFonts FontsOf(const char* family) {
    static const TFontLibraries libraries;
    FcPattern* const wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family, nullptr);
    FcObjectSet* const fields = FcObjectSetBuild(FC_FAMILY, FC_CHARSET, nullptr);
    TFonts found(FcFontList(nullptr, wanted, fields), FcFontSetDestroy);
    FcObjectSetDestroy(fields);
    FcPatternDestroy(wanted);
    return found;
}

void CheckInstalled(Face face) {
    static const auto installed = [] {
        std::array<bool, std::size(Faces)> result;
        for (std::size_t i = 0; i < std::size(Faces); ++i) result[i] = FontsOf(Faces[i].Family)->nfont > 0;
        return result;
    }();
    const auto [family, slant, weight, package] = Faces[int(face)];
    if (!installed[int(face)])
        throw std::runtime_error("the font " + std::string(family) + " is missing; Debian has it in " + package);
}

/// All threads share one of each. The library ends the program when one thread lets go of the last use of a face while
/// another asks for the same.
cairo_font_face_t* KeptFace(Face face) {
    using TKept = std::unique_ptr<cairo_font_face_t, void (*)(cairo_font_face_t*)>;
    static const auto kept = [] {
        std::vector<TKept> faces;
        for (const auto& [family, slant, weight, package] : Faces)
            faces.emplace_back(cairo_toy_font_face_create(family, slant, weight), cairo_font_face_destroy);
        return faces;
    }();
    return kept[int(face)].get();
}

/// The same holds for each size and slope that a face is drawn at.
void KeepFontOf(TPen& pen) {
    using TKept = std::unique_ptr<cairo_scaled_font_t, void (*)(cairo_scaled_font_t*)>;
    static std::mutex mutex;
    static std::unordered_map<cairo_scaled_font_t*, TKept> kept;
    cairo_scaled_font_t* const font = cairo_get_scaled_font(pen);
    const std::scoped_lock lock(mutex);
    if (!kept.contains(font)) kept.emplace(font, TKept(cairo_scaled_font_reference(font), cairo_scaled_font_destroy));
}

void AddLetters(TPen& pen, const std::string& letters) {
    KeepFontOf(pen);
    cairo_text_path(pen, letters.c_str());
}

cairo_text_extents_t ExtentsOf(TPen& pen, const std::string& words) {
    KeepFontOf(pen);
    cairo_text_extents_t extents;
    cairo_text_extents(pen, words.c_str(), &extents);
    return extents;
}

std::vector<std::string> LettersOf(std::string_view words) {
    std::vector<std::string> letters;
    for (const char byte : words) {
        const bool goesOn = (byte & 0xC0) == 0x80;
        if (!goesOn) letters.emplace_back();
        letters.back() += byte;
    }
    return letters;
}

std::string Utf8(char32_t sign) {
    if (sign < 0x80) return {char(sign)};
    std::string bytes;
    int rest = sign < 0x800 ? 1 : sign < 0x10000 ? 2 : 3;
    constexpr int marks[] = {0, 0xC0, 0xE0, 0xF0};
    bytes += char(marks[rest] | sign >> 6 * rest);
    while (rest-- > 0) bytes += char(0x80 | (sign >> 6 * rest & 0x3F));
    return bytes;
}

} // namespace

void UseFace(TPen& pen, Face face, double size) {
    CheckInstalled(face);
    cairo_set_font_face(pen, KeptFace(face));
    cairo_set_font_size(pen, size);
}

double WidthOf(TPen& pen, std::string_view words, double size, Face face) {
    UseFace(pen, face, size);
    return ExtentsOf(pen, std::string(words)).x_advance;
}

double Write(TPen& pen, std::string_view words, double x, double y, const TWriting& how) {
    UseFace(pen, how.Face, how.Size);
    const std::vector<std::string> parts =
        how.Space != 0 ? LettersOf(words) : std::vector<std::string>{std::string(words)};
    std::vector<double> starts{0};
    for (const std::string& part : parts) starts.push_back(starts.back() + ExtentsOf(pen, part).x_advance + how.Space);
    x = std::round(x - (starts.back() - how.Space) * how.Align);

    const auto write = [&](double drop, const TPaint& paint, double alpha) {
        paint.Use(pen, alpha);
        for (std::size_t i = 0; i < parts.size(); ++i) {
            cairo_move_to(pen, x + starts[i] + drop, y + drop);
            cairo_show_text(pen, parts[i].c_str());
        }
        cairo_new_path(pen);
    };
    if (how.Shadow) write(1, Black, .7);
    write(0, how.Paint, how.Alpha);
    return x + starts.back();
}

void WriteOnArc(TPen& pen, std::string_view words, double x, double y, const TArc& how) {
    UseFace(pen, how.Face, how.Size);
    const std::vector<std::string> letters = LettersOf(words);
    std::vector<double> widths;
    double start = how.Space / 2;
    for (const std::string& letter : letters) {
        widths.push_back(ExtentsOf(pen, letter).x_advance);
        start -= (widths.back() + how.Space) / 2;
    }
    {
        const auto stay = pen.At(x, y, 1, how.Turn);
        if (how.Band) {
            const double middle = how.Size * .05; // between those of small letters and of capitals
            pen.Poly({{start, middle}, {-start, middle}});
            pen.StrokeAndKeep(*how.Band, how.Size * .95, .4);
            pen.Stroke(*how.Band, how.Size * .7, .75);
        }
        for (std::size_t i = 0; i < letters.size(); ++i) {
            const double middle = start + widths[i] / 2;
            const auto letterStay = pen.At(middle, how.Bend * middle * middle / 2, 1, how.Bend * middle);
            cairo_move_to(pen, -widths[i] / 2, how.Size * .34);
            AddLetters(pen, letters[i]);
            start += widths[i] + how.Space;
        }
    }
    if (how.Halo) {
        pen.StrokeAndKeep(*how.Halo, 7, .25);
        pen.StrokeAndKeep(*how.Halo, 3.5, .6);
    }
    pen.Fill(how.Paint);
}

void AddSign(TPen& pen, char32_t sign, double x, double y, double size) {
    UseFace(pen, Face::Sign, 200);
    const std::string text = Utf8(sign);
    const cairo_text_extents_t extents = ExtentsOf(pen, text);
    const auto stay = pen.At(x, y, size / std::max(extents.width, extents.height));
    cairo_move_to(pen, -extents.x_bearing - extents.width / 2, -extents.y_bearing - extents.height / 2);
    AddLetters(pen, text);
}

bool HasSign(char32_t sign) {
    const TFonts fonts = FontsOf(Faces[int(Face::Sign)].Family);
    FcCharSet* signs = nullptr;
    return fonts->nfont > 0 && FcPatternGetCharSet(fonts->fonts[0], FC_CHARSET, 0, &signs) == FcResultMatch &&
           FcCharSetHasChar(signs, sign);
}

void FillContoursAndKeep(TPen& pen, const TPaint& paint) {
    const std::unique_ptr<cairo_path_t, void (*)(cairo_path_t*)> path(cairo_copy_path_flat(pen), cairo_path_destroy);
    cairo_new_path(pen);
    for (int i = 0; i < path->num_data; i += path->data[i].header.length) {
        const cairo_path_data_t* part = &path->data[i];
        if (part->header.type == CAIRO_PATH_CLOSE_PATH)
            pen.Fill(paint);
        else if (part->header.type == CAIRO_PATH_MOVE_TO)
            cairo_move_to(pen, part[1].point.x, part[1].point.y);
        else
            cairo_line_to(pen, part[1].point.x, part[1].point.y);
    }
    cairo_new_path(pen);
    cairo_append_path(pen, path.get());
}

} // namespace paint
