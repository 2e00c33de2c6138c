// Drawing into the window. What is drawn is noted down, and painted only when it differs from what is shown.
#pragma once

#include "platform/media/Picture.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace platform {

inline constexpr Color White = 0xFFFFFFFF, Black = 0xFF000000;

struct PixelRect {
    int X = 0, Y = 0, Width = 0, Height = 0;
    bool operator==(const PixelRect&) const = default;
};

class Canvas;

/// A picture that a canvas can draw. It must not outlive its canvas.
class Texture {
public:
    Texture(const Texture&) = delete;
    ~Texture();

    int Width() const { return Extent.Width; }
    int Height() const { return Extent.Height; }

private:
    friend Canvas;
    Texture(Canvas& owner, SDL_Texture* handle, PixelSize size) : Owner(owner), Handle(handle), Extent(size) {}

    Canvas& Owner;
    SDL_Texture* Handle;
    PixelSize Extent;
};

class Canvas {
public:
    explicit Canvas(Window& window);
    Canvas(const Canvas&) = delete;
    ~Canvas();

    PixelSize Size() const { return Extent; }
    /// For both sides of a picture.
    int MaxTextureSize() const;
    /// Nothing when the machine refuses it.
    std::unique_ptr<Texture> MakeTexture(const Picture& picture);

    // --- Drawing. Colours are multiplied with the texture's, and blended over what lies below by their alpha.

    void Clear(Color color);
    struct Look {
        Color Tint = White;
        bool Mirror = false;
        bool Filtered = false; ///< smooth where it is scaled
    };
    /// The part of the texture, scaled to the place.
    void Draw(const Texture& texture, PixelRect part, PixelRect place, const Look& look);
    struct Corner {
        float X = 0, Y = 0;
        float U = 0, V = 0; ///< within the texture, 0 to 1
        bool operator==(const Corner&) const = default;
    };
    /// Each three corners are a triangle. Without a texture it is filled with the tint.
    void DrawTriangles(const Texture* texture, std::span<const Corner> corners, const Look& look);
    /// Both ends are drawn.
    void DrawLine(int x1, int y1, int x2, int y2, Color color);
    void DrawRectangle(PixelRect place, Color color);
    void FillRectangle(PixelRect place, Color color);

    /// Shows what was drawn since the last call.
    void Present();
    /// What the last call showed.
    Picture ReadPixels();

    /// For tests: nothing is painted until somebody reads the pixels.
    void PaintOnlyWhenRead() { Painting = false; }

private:
    friend Texture;
    struct Step;
    struct Frame;
    void Forget(const Texture& texture);
    void Paint(const Frame& frame);

    SDL_Renderer* Handle = nullptr;
    PixelSize Extent;
    bool Painting = true;
    std::unique_ptr<Frame> Shown, Next;
};

} // namespace platform
