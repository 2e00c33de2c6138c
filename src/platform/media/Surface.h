// Between our pictures and the surfaces of the library.
#pragma once

#include "platform/media/Picture.h"

#include <SDL_surface.h>
#include <memory>

namespace platform {

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using SurfacePointer = std::unique_ptr<SDL_Surface, FreeSurface>;

/// From the bytes of a PNG, BMP or JPEG. Nothing when it is damaged.
SurfacePointer DecodeSurface(std::string_view file);

struct CursorPicture {
    SurfacePointer Surface;
    int X = 0, Y = 0; ///< where it points
};
/// The first picture of a cursor file. Any other picture points with its top left corner.
CursorPicture DecodeCursor(std::string file);

/// Reads and writes the picture's own pixels, and must not outlive it.
SurfacePointer SurfaceOver(const Picture& picture);

} // namespace platform
