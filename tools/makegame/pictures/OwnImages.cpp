// Pictures that the maker of a game has drawn himself.
#include "makegame/pictures/OwnImages.h"

#include "makegame/pictures/kit/Painters.h"
#include "platform/Digest.h"

#include <algorithm>

namespace makegame {

namespace {

Path Folder;

/// Fits it into the area, in its middle.
void PaintImage(paint::TPen& pen, const paint::TArea& area, paint::TWords& words) {
    const Path file = Folder / words.Next("the file of the image");
    const std::shared_ptr<cairo_surface_t> image(cairo_image_surface_create_from_png(file.c_str()),
                                                 cairo_surface_destroy);
    if (cairo_surface_status(image.get()) != CAIRO_STATUS_SUCCESS)
        throw std::invalid_argument(exists(file) ? file.string() + " is no PNG file, whatever its name says"
                                                 : "there is no file " + file.string());
    const double width = cairo_image_surface_get_width(image.get()),
                 height = cairo_image_surface_get_height(image.get()),
                 scale = std::min(area.Width / width, area.Height / height);
    const auto stay = pen.At(area.Middle().X - width * scale / 2, area.Middle().Y - height * scale / 2, scale);
    cairo_set_source_surface(pen, image.get(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(pen), CAIRO_FILTER_BEST);
    cairo_paint(pen);
}

constexpr paint::TPainter Painters[] = {{"image", PaintImage}};

} // namespace

void TakeImagesFrom(const Path& folder) {
    if (Folder.empty()) paint::AddPainters(Painters);
    Folder = folder;
}

std::string DigestOfImages(const std::vector<std::string>& words) {
    std::string digest;
    for (const std::string& word : words)
        if (word.ends_with(".png") && exists(Folder / word)) digest += platform::Md5Hex(ReadBytes(Folder / word));
    return digest;
}

} // namespace makegame
