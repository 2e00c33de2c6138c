// The canvas and the pen that all pictures are drawn with: a thin layer over Cairo, whose own calls work on a TPen too.
#pragma once

#include "makegame/pictures/kit/Colours.h"

#include <cairo.h>

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace paint {

struct TPoint {
    double X = 0, Y = 0;

    friend TPoint operator+(TPoint a, TPoint b) { return {a.X + b.X, a.Y + b.Y}; }
    friend TPoint operator-(TPoint a, TPoint b) { return {a.X - b.X, a.Y - b.Y}; }
    friend TPoint operator*(TPoint a, double factor) { return {a.X * factor, a.Y * factor}; }
};

double Length(TPoint vector);

using TPoints = std::vector<TPoint>;

/// Parted by blanks and commas.
std::vector<double> Numbers(std::string_view text);
/// "x,y x,y ..."
TPoints Points(std::string_view text);

struct TKnot {
    TPoint Point;
    bool IsCorner = false;
};

class TPicture {
public:
    TPicture(int width, int height, cairo_format_t format = CAIRO_FORMAT_ARGB32);

    int Width() const { return cairo_image_surface_get_width(Image.get()); }
    int Height() const { return cairo_image_surface_get_height(Image.get()); }
    cairo_surface_t* Surface() const { return Image.get(); }

    /// Four bytes a pixel: blue, green, red, alpha, the colours multiplied by alpha. One byte in a mask.
    unsigned char* Row(int y);
    /// To be called after rows were written.
    void Changed() { cairo_surface_mark_dirty(Image.get()); }

private:
    std::shared_ptr<cairo_surface_t> Image;
};

/// The bytes of its file. Not for masks.
std::string AsPng(TPicture picture);

/// A colour, a gradient or a picture to draw with.
class TPaint {
public:
    TPaint(const TColour& colour) : Colour(colour) {}
    /// The picture, which must outlive the paint. Several pens may draw with one picture at the same time.
    explicit TPaint(const TPicture& picture, cairo_extend_t extend = CAIRO_EXTEND_NONE);
    explicit TPaint(cairo_pattern_t* owned) : Pattern(owned, cairo_pattern_destroy) {}

    void Use(cairo_t* pen, double alpha) const;

private:
    TColour Colour;
    std::shared_ptr<cairo_pattern_t> Pattern;
};

struct TStop {
    double Place; ///< 0 to 1
    TColour Colour;
    double Alpha = 1;
};

/// A gradient along a line.
TPaint Ramp(TPoint from, TPoint to, const std::vector<TStop>& stops);
/// A gradient between two circles.
TPaint RoundRamp(TPoint from, double fromRadius, TPoint to, double toRadius, const std::vector<TStop>& stops);

enum class Close : bool { No, Yes };

class TPen {
public:
    explicit TPen(TPicture& picture);

    operator cairo_t*() const { return Context.get(); }

    /// Until the returned object goes, all is drawn from a moved, scaled, turned or mirrored origin. Clips, operators
    /// and the like that are set in the meantime end with it.
    enum class Flip : bool { No, Yes };
    class TStay {
    public:
        TStay(cairo_t* pen, double x, double y, double scale, double turn, Flip flip);
        TStay(const TStay&) = delete;
        ~TStay() { cairo_restore(Pen); }

    private:
        cairo_t* Pen;
    };
    [[nodiscard]] TStay At(double x = 0, double y = 0, double scale = 1, double turn = 0, Flip flip = Flip::No) {
        return {*this, x, y, scale, turn, flip};
    }

    // The path.
    void Poly(const TPoints& points, Close close = Close::No);
    void Poly(std::string_view points, Close close = Close::No) { Poly(Points(points), close); }
    /// A closed smooth line through "x,y x,y ..."; a point that ends in "!" is a corner.
    void Curve(std::string_view points);
    void Curve(const std::vector<TKnot>& knots);
    void Oval(double x, double y, double radius) { Oval(x, y, radius, radius); }
    void Oval(double x, double y, double radiusX, double radiusY);
    void Rectangle(double x, double y, double width, double height);
    /// A rectangle with cut corners.
    void Box(double x, double y, double width, double height, double cut = 0);

    // What becomes of it. The path is gone afterwards, or kept for the next call.
    void Fill(const TPaint& paint, double alpha = 1);
    void FillAndKeep(const TPaint& paint, double alpha = 1);
    void Stroke(const TPaint& paint, double width = 1, double alpha = 1, std::initializer_list<double> dash = {});
    void StrokeAndKeep(const TPaint& paint, double width = 1, double alpha = 1,
                       std::initializer_list<double> dash = {});
    void Clip() { cairo_clip(*this); }

    /// A line that swells or thins like the cut of a graver.
    void Taper(const TPoints& points, double start, double end, const TPaint& paint, double alpha = 1);
    void Put(const TPicture& picture, double x, double y, double scale = 1, double alpha = 1);
    /// Its mirror images go on as far as the clip.
    void PutMirrored(const TPicture& picture, double x, double y, double scale);
    /// Covers everything that the clip leaves.
    void Cover(const TPaint& paint, double alpha = 1);
    /// Rubs out what is drawn next; ends with the stay.
    void Erase() { cairo_set_operator(*this, CAIRO_OPERATOR_DEST_OUT); }

    /// What is drawn between the two is no part of the picture, but is returned as a paint or a mask.
    void BeginGroup() { cairo_push_group(*this); }
    TPaint EndGroup() { return TPaint(cairo_pop_group(*this)); }
    /// Draws with the first paint where the second is opaque.
    void Mask(const TPaint& paint, double alpha, const TPaint& shape);

private:
    std::shared_ptr<cairo_t> Context;
};

} // namespace paint
