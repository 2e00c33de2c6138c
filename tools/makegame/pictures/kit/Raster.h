// Pictures that are worked out pixel by pixel, and the grain of the paper.
#pragma once

#include "makegame/pictures/kit/Parallel.h"
#include "makegame/pictures/kit/Pen.h"

#include <algorithm>

namespace paint {

/// An opaque picture of the colours that colourAt(x, y) answers; rows are worked out side by side.
template <class Function>
TPicture Raster(int width, int height, const Function& colourAt) {
    TPicture picture(width, height);
    unsigned char* const first = picture.Row(0);
    const std::ptrdiff_t stride = cairo_image_surface_get_stride(picture.Surface());
    const auto byte = [](double part) { return static_cast<unsigned char>(std::clamp(part, 0., 1.) * 255); };
    constexpr int band = 16;
    InParallel((height + band - 1) / band, [&](int part) {
        for (int y = part * band; y < std::min(height, (part + 1) * band); ++y) {
            unsigned char* pixel = first + y * stride;
            for (int x = 0; x < width; ++x, pixel += 4) {
                const TColour colour = colourAt(x, y);
                pixel[0] = byte(colour.Blue);
                pixel[1] = byte(colour.Green);
                pixel[2] = byte(colour.Red);
                pixel[3] = 255;
            }
        }
    });
    picture.Changed();
    return picture;
}

/// Multiplies the paper's tooth into the current path.
void Grain(TPen& pen);

} // namespace paint
