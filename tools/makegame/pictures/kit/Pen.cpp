// The canvas and the pen that all pictures are drawn with.
#include "makegame/pictures/kit/Pen.h"

#include <png.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

/// Takes the number off the text's head.
double TakeNumber(std::string_view& text) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc()) throw std::invalid_argument("no number: \"" + std::string(text) + "\"");
    text.remove_prefix(end - text.data());
    return value;
}

bool Take(std::string_view& text, char character) {
    if (!text.starts_with(character)) return false;
    text.remove_prefix(1);
    return true;
}

std::vector<TKnot> Knots(std::string_view text) {
    std::vector<TKnot> knots;
    while (!text.empty()) {
        if (Take(text, ' ')) continue;
        TKnot knot;
        knot.Point.X = TakeNumber(text);
        Take(text, ',');
        knot.Point.Y = TakeNumber(text);
        knot.IsCorner = Take(text, '!');
        knots.push_back(knot);
    }
    return knots;
}

TPaint WithStops(cairo_pattern_t* pattern, const std::vector<TStop>& stops) {
    for (const auto& [place, colour, alpha] : stops)
        cairo_pattern_add_color_stop_rgba(pattern, place, colour.Red, colour.Green, colour.Blue, alpha);
    return TPaint(pattern);
}

void SetLine(TPen& pen, const TPaint& paint, double width, double alpha, std::initializer_list<double> dash) {
    paint.Use(pen, alpha);
    cairo_set_line_width(pen, width);
    cairo_set_dash(pen, dash.begin(), static_cast<int>(dash.size()), 0);
}

} // namespace

double Length(TPoint vector) {
    return std::hypot(vector.X, vector.Y);
}

std::vector<double> Numbers(std::string_view text) {
    std::vector<double> numbers;
    while (!text.empty())
        if (!Take(text, ' ') && !Take(text, ',')) numbers.push_back(TakeNumber(text));
    return numbers;
}

TPoints Points(std::string_view text) {
    TPoints points;
    for (const TKnot& knot : Knots(text)) points.push_back(knot.Point);
    return points;
}

TPicture::TPicture(int width, int height, cairo_format_t format)
    : Image(cairo_image_surface_create(format, width, height), cairo_surface_destroy) {
    if (cairo_surface_status(Image.get()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("no picture of " + std::to_string(width) + "x" + std::to_string(height) + " pixels");
}

unsigned char* TPicture::Row(int y) {
    cairo_surface_flush(Image.get());
    return cairo_image_surface_get_data(Image.get()) +
           static_cast<std::ptrdiff_t>(y) * cairo_image_surface_get_stride(Image.get());
}

std::string AsPng(TPicture picture) {
    constexpr int blue = 0, red = 2, alpha = 3, opaque = 255, size = 4;
    std::vector<unsigned char> pixels;
    pixels.reserve(std::size_t(picture.Width()) * picture.Height() * size);
    for (int y = 0; y < picture.Height(); ++y) {
        const unsigned char* const row = picture.Row(y);
        for (const unsigned char* pixel = row; pixel != row + picture.Width() * size; pixel += size) {
            const int share = pixel[alpha];
            for (int colour = blue; colour <= red; ++colour)
                pixels.push_back(share == 0 ? 0 : (pixel[colour] * opaque + share / 2) / share);
            pixels.push_back(share);
        }
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.Width();
    image.height = picture.Height();
    image.format = PNG_FORMAT_BGRA;
    image.flags = PNG_IMAGE_FLAG_FAST; // a quarter of the time
    png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(length, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &length, 0, pixels.data(), 0, nullptr))
        throw std::runtime_error("the picture cannot be made a PNG file");
    bytes.resize(length);
    return bytes;
}

TPaint::TPaint(const TPicture& picture, cairo_extend_t extend) {
    // A surface of its own over the same pixels: Cairo's surfaces are not made for several threads.
    cairo_surface_t* const source = picture.Surface();
    cairo_surface_t* const view = cairo_image_surface_create_for_data(
        cairo_image_surface_get_data(source), cairo_image_surface_get_format(source), picture.Width(), picture.Height(),
        cairo_image_surface_get_stride(source));
    Pattern.reset(cairo_pattern_create_for_surface(view), cairo_pattern_destroy);
    cairo_surface_destroy(view);
    cairo_pattern_set_extend(Pattern.get(), extend);
}

void TPaint::Use(cairo_t* pen, double alpha) const {
    if (Pattern)
        cairo_set_source(pen, Pattern.get());
    else
        cairo_set_source_rgba(pen, Colour.Red, Colour.Green, Colour.Blue, alpha);
}

TPaint Ramp(TPoint from, TPoint to, const std::vector<TStop>& stops) {
    return WithStops(cairo_pattern_create_linear(from.X, from.Y, to.X, to.Y), stops);
}

TPaint RoundRamp(TPoint from, double fromRadius, TPoint to, double toRadius, const std::vector<TStop>& stops) {
    return WithStops(cairo_pattern_create_radial(from.X, from.Y, fromRadius, to.X, to.Y, toRadius), stops);
}

TPen::TPen(TPicture& picture) : Context(cairo_create(picture.Surface()), cairo_destroy) {
    cairo_set_line_join(*this, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(*this, CAIRO_LINE_CAP_ROUND);
    const std::unique_ptr<cairo_font_options_t, void (*)(cairo_font_options_t*)> options(cairo_font_options_create(),
                                                                                         cairo_font_options_destroy);
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_SLIGHT);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_ON);
    cairo_set_font_options(*this, options.get());
}

TPen::TStay::TStay(cairo_t* pen, double x, double y, double scale, double turn, Flip flip) : Pen(pen) {
    cairo_save(pen);
    cairo_translate(pen, x, y);
    cairo_rotate(pen, turn);
    cairo_scale(pen, flip == Flip::Yes ? -scale : scale, scale);
}

void TPen::Poly(const TPoints& points, Close close) {
    cairo_new_sub_path(*this);
    for (const auto& [x, y] : points) cairo_line_to(*this, x, y);
    if (close == Close::Yes) cairo_close_path(*this);
}

void TPen::Curve(std::string_view points) {
    Curve(Knots(points));
}

void TPen::Curve(const std::vector<TKnot>& knots) {
    const auto at = [&](std::size_t i) { return knots[i % knots.size()]; };
    cairo_move_to(*this, knots[0].Point.X, knots[0].Point.Y);
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const TPoint before = at(i + knots.size() - 1).Point, after = at(i + 2).Point;
        const TKnot from = at(i), to = at(i + 1);
        const double reach = Length(to.Point - from.Point) / 3;
        const auto along = [&](TPoint way) { return way * (reach / Length(way)); };
        const TPoint u = from.IsCorner ? from.Point : from.Point + along(to.Point - before);
        const TPoint v = to.IsCorner ? to.Point : to.Point - along(after - from.Point);
        cairo_curve_to(*this, u.X, u.Y, v.X, v.Y, to.Point.X, to.Point.Y);
    }
    cairo_close_path(*this);
}

void TPen::Oval(double x, double y, double radiusX, double radiusY) {
    cairo_save(*this);
    cairo_translate(*this, x, y);
    cairo_scale(*this, radiusX, radiusY);
    cairo_new_sub_path(*this);
    cairo_arc(*this, 0, 0, 1, 0, 2 * Pi);
    cairo_restore(*this);
}

void TPen::Rectangle(double x, double y, double width, double height) {
    cairo_rectangle(*this, x, y, width, height);
}

void TPen::Box(double x, double y, double width, double height, double cut) {
    const double right = x + width, foot = y + height;
    Poly({{x + cut, y},
          {right - cut, y},
          {right, y + cut},
          {right, foot - cut},
          {right - cut, foot},
          {x + cut, foot},
          {x, foot - cut},
          {x, y + cut}},
         Close::Yes);
}

void TPen::Fill(const TPaint& paint, double alpha) {
    paint.Use(*this, alpha);
    cairo_fill(*this);
}

void TPen::FillAndKeep(const TPaint& paint, double alpha) {
    paint.Use(*this, alpha);
    cairo_fill_preserve(*this);
}

void TPen::Stroke(const TPaint& paint, double width, double alpha, std::initializer_list<double> dash) {
    SetLine(*this, paint, width, alpha, dash);
    cairo_stroke(*this);
}

void TPen::StrokeAndKeep(const TPaint& paint, double width, double alpha, std::initializer_list<double> dash) {
    SetLine(*this, paint, width, alpha, dash);
    cairo_stroke_preserve(*this);
}

void TPen::Taper(const TPoints& points, double start, double end, const TPaint& paint, double alpha) {
    const std::size_t last = points.size() - 1;
    TPoints outline(points.size() * 2);
    for (std::size_t i = 0; i <= last; ++i) {
        const TPoint way = points[std::min(i + 1, last)] - points[i ? i - 1 : 0];
        const double width = start + (end - start) * i / last;
        const TPoint side = TPoint{way.Y, -way.X} * (width / 2 / (Length(way) + 1e-9));
        outline[i] = points[i] + side;
        outline[2 * last + 1 - i] = points[i] - side;
    }
    Poly(outline, Close::Yes);
    Fill(paint, alpha);
}

void TPen::Put(const TPicture& picture, double x, double y, double scale, double alpha) {
    const TStay stay = At(x, y, scale);
    TPaint(picture).Use(*this, 1);
    cairo_paint_with_alpha(*this, alpha);
}

void TPen::PutMirrored(const TPicture& picture, double x, double y, double scale) {
    const TStay stay = At(x, y, scale);
    TPaint(picture).Use(*this, 1);
    cairo_pattern_set_extend(cairo_get_source(*this), CAIRO_EXTEND_REFLECT);
    cairo_paint(*this);
}

void TPen::Cover(const TPaint& paint, double alpha) {
    paint.Use(*this, alpha);
    cairo_paint(*this);
}

void TPen::Mask(const TPaint& paint, double alpha, const TPaint& shape) {
    // A paint becomes the mask by way of the source, which alone can be set.
    shape.Use(*this, 1);
    const std::unique_ptr<cairo_pattern_t, void (*)(cairo_pattern_t*)> mask(
        cairo_pattern_reference(cairo_get_source(*this)), cairo_pattern_destroy);
    paint.Use(*this, alpha);
    cairo_mask(*this, mask.get());
}

} // namespace paint
