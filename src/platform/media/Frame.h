// What a frame draws, and where two frames look different.
#pragma once

#include "platform/media/Canvas.h"

#include <span>
#include <vector>

namespace platform {

enum class Draws { Copy, Triangles, Line, Box, FilledBox };

struct Step {
    Draws What = Draws::Copy;
    const Texture* Source = nullptr;
    int TextureNumber = 0; ///< tells a texture from a later one at the same address
    PixelRect Part;
    PixelRect Place; ///< of triangles what holds them all; a line runs from its corner by its width and height
    DrawLook Looks;
    int FirstCorner = 0, CornerCount = 0;

    PixelRect GetBounds() const;
    /// A picture that is made smaller looks best when each of its pixels counts.
    bool IsReduced() const;
};

struct Frame {
    Color Background = Black;
    std::vector<Step> Steps;
    std::vector<Corner> Corners;

    void Empty();
    std::span<const Corner> CornersOf(const Step& step) const {
        return std::span(Corners).subspan(step.FirstCorner, step.CornerCount);
    }
};

bool Overlap(const PixelRect& first, const PixelRect& second);

/// The places of the window that have to be painted again, none of which overlap. Nothing reaches over the edge of one
/// that would look different when only a part of it is painted.
std::vector<PixelRect> FindChanges(const Frame& before, const Frame& after, PixelSize window);

} // namespace platform
