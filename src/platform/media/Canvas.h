// Drawing into the window. What is drawn is noted down, and painted only where it differs from what is shown.
#pragma once

#include "platform/media/Picture.h"

#include <unordered_set>

struct SDL_Rect;
struct SDL_Renderer;
struct SDL_Texture;

namespace platform {

struct DrawLook {
    Color Tint = White; ///< multiplied with the picture
    bool Mirror = false;
    bool Filtered = false; ///< smooth where it is scaled
    bool Wash = false;     ///< for triangles without a texture: dark lines below stay as dark as they are
    bool operator==(const DrawLook&) const = default;
};

struct Corner {
    float X = 0, Y = 0;
    float U = 0, V = 0; ///< within the texture, 0 to 1
    bool operator==(const Corner&) const = default;
};

/// What paints, as it calls itself. Without a graphics card there is only the name.
struct GraphicsDriver {
    std::string Adapter, Name, Version;
};

class Canvas;
struct Frame;
struct Step;

/// A picture that a canvas can draw. Without that canvas it is only a picture.
class Texture {
public:
    Texture(const Texture&) = delete;
    ~Texture();

    int Width() const { return Source.Width; }
    int Height() const { return Source.Height; }
    const Picture& Pixels() const { return Source; }
    bool IsOn(const Canvas& canvas) const { return Owner == &canvas; }

private:
    friend Canvas;
    Texture(Canvas& owner, Picture source);
    void Leave();

    /// A part of the picture as it was drawn last: reduced, or mirrored.
    struct Variant {
        PixelRect Part;
        PixelSize Extent;
        bool Mirror = false;
        SDL_Texture* Handle = nullptr;
        int LastUse = 0;
    };

    bool IsLarge() const;
    /// Each drops what was not painted since then, as it can be made again: all, or the variants of one part or of all.
    void DropOld(int painting);
    void DropVariants(int painting, const PixelRect* part = nullptr);

    Canvas* Owner;
    Picture Source;
    bool Opaque;
    int Number;                    ///< no two textures of a run have the same
    SDL_Texture* Handle = nullptr; ///< of the picture as it is
    int LastUse = 0;
    std::vector<Variant> Variants;
};

class Canvas {
public:
    explicit Canvas(Window& window);
    Canvas(const Canvas&) = delete;
    ~Canvas();

    PixelSize Size() const { return Extent; }
    GraphicsDriver GetDriver() const;
    /// For each side of a picture.
    PixelSize MaxTextureSize() const;
    /// Nothing when the machine refuses it.
    std::unique_ptr<Texture> MakeTexture(Picture picture);

    bool IsOutside(PixelRect place) const;

    // --- Drawing. Everything is blended over what lies below by its alpha.

    void Clear(Color color);
    /// The part of the texture, scaled to the place.
    void Draw(const Texture& texture, PixelRect part, PixelRect place, const DrawLook& look = {});
    /// Each three corners are a triangle. Without a texture it is filled with the tint.
    void DrawTriangles(const Texture* texture, std::span<const Corner> corners, const DrawLook& look = {});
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
    bool IsPainting() const { return Painting; }
    /// How often something was painted so far.
    int PaintCount() const { return Painted; }

private:
    friend Texture;

    void Forget(Texture& texture);
    void Add(const Step& step);
    void ChooseTarget();
    void Paint(const Frame& frame, const std::vector<PixelRect>& areas);
    void Paint(const Frame& frame, const Step& step);
    void PaintWash(std::span<const Corner> corners, Color tint);
    void PaintCopy(const Step& step);
    void PaintCopy(const Step& step, SDL_Texture* texture, const SDL_Rect* part);
    void PaintTiles(const Step& step);
    SDL_Texture* Upload(const Picture& picture, PixelRect part, bool opaque) const;
    SDL_Texture* GetWhole(const Step& step);
    SDL_Texture* GetVariant(const Step& step);

    SDL_Renderer* Handle = nullptr;
    SDL_Texture* Whole = nullptr; ///< of a picture that is scaled to the window
    PixelSize Extent;
    bool Painting = true;
    bool Outdated = true;     ///< the window lost what it showed
    bool KeepsPixels = false; ///< else each frame is painted as a whole
    int Painted = 0, LastTexture = 0;
    std::unordered_set<Texture*> Textures;
    std::vector<std::vector<float>>
        Crossings; ///< of the sides of triangles with each row of pixels; only while painting
    std::unique_ptr<Frame> Shown, Next;
};

} // namespace platform
