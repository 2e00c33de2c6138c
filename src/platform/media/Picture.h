// Pictures in memory, as they come from files and go to textures.
#pragma once

#include "platform/media/Window.h"

#include <span>
#include <vector>

namespace platform {

/// Red in the lowest byte, then green, blue and alpha.
using Color = std::uint32_t;
inline constexpr Color White = 0xFFFFFFFF, Black = 0xFF000000, AlphaMask = 0xFF000000;

struct PixelRect {
    int X = 0, Y = 0, Width = 0, Height = 0;
    bool operator==(const PixelRect&) const = default;
};

class Picture {
public:
    Picture(int width, int height, Color fill = 0) : Width(width), Height(height), Pixels(width * height, fill) {}

    /// PNG or BMP; fuchsia becomes clear. Nothing, with the reason, for a file that is missing or damaged.
    static std::optional<Picture> Read(std::string_view path, std::string* reason = nullptr);
    /// From the head of the file.
    static std::optional<PixelSize> ReadSize(std::string_view path);
    bool WritePng(std::string_view path) const;
    bool WriteBmp(std::string_view path) const;

    /// A part of it at another size, which is at most its own: every pixel is the mean of those that it stands for.
    Picture Reduced(PixelRect part, PixelSize size) const;
    Picture Mirrored() const;

    Color& At(int x, int y) { return Pixels[y * Width + x]; }
    Color At(int x, int y) const { return Pixels[y * Width + x]; }

    int Width, Height;
    std::vector<Color> Pixels; ///< row by row
};

} // namespace platform
