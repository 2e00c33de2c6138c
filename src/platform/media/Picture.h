// Pictures in memory, as they come from files and go to textures.
#pragma once

#include "platform/media/Window.h"

#include <span>
#include <vector>

namespace platform {

/// Red in the lowest byte, then green, blue and alpha.
using Color = std::uint32_t;

class Picture {
public:
    Picture(int width, int height, Color fill = 0) : Width(width), Height(height), Pixels(width * height, fill) {}

    /// PNG or BMP; fuchsia becomes clear. Nothing, with the reason, for a file that is missing or damaged.
    static std::optional<Picture> Read(std::string_view path, std::string* reason = nullptr);
    /// From the head of the file.
    static std::optional<PixelSize> ReadSize(std::string_view path);
    bool WritePng(std::string_view path) const;

    Color& At(int x, int y) { return Pixels[y * Width + x]; }
    Color At(int x, int y) const { return Pixels[y * Width + x]; }

    int Width, Height;
    std::vector<Color> Pixels; ///< row by row
};

/// Which pixels stop the mouse; a bit for each.
class HitMask {
public:
    HitMask() = default;
    HitMask(const Picture& picture, int solidity);

    /// False outside the picture.
    bool IsSolid(int x, int y) const;

private:
    int Width = 0, Height = 0;
    std::vector<bool> Solid;
};

} // namespace platform
