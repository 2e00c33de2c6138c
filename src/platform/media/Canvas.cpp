// Noting down what a frame draws, and painting it.
#include "platform/media/Canvas.h"

#include "platform/media/Frame.h"
#include "platform/media/Surface.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

namespace platform {

namespace {

struct Channels {
    std::uint8_t Red, Green, Blue, Alpha;
};
Channels Split(Color color) {
    return {std::uint8_t(color), std::uint8_t(color >> 8), std::uint8_t(color >> 16), std::uint8_t(color >> 24)};
}

bool IsOpaque(const Picture& picture) {
    return std::ranges::all_of(picture.Pixels, [](Color pixel) { return (pixel & AlphaMask) == AlphaMask; });
}

/// What was made of a picture is kept for so many paintings, since animations come back to it. That of a large one goes
/// sooner: a whole map at several sizes would fill the memory.
constexpr int KeptOfSmall = 50, KeptOfLarge = 10, LargePicture = 1 << 18;
/// Of a large one only these squares are made that are in sight: the whole would take longer than a frame may.
constexpr int TileSide = 256;

/// Of a shape, from the upper end to the lower one.
struct Side {
    struct End {
        float Y = 0, X = 0;
        auto operator<=>(const End&) const = default;
    };
    End From, To;
    auto operator<=>(const Side&) const = default;
};

/// Without those between two triangles.
std::vector<Side> FindOuterSides(std::span<const Corner> corners) {
    std::vector<Side> sides;
    sides.reserve(corners.size());
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Corner &a = corners[i], &b = corners[i % 3 == 2 ? i - 2 : i + 1];
        Side side{{a.Y, a.X}, {b.Y, b.X}};
        if (side.To < side.From) std::swap(side.From, side.To);
        sides.push_back(side);
    }
    std::ranges::sort(sides, std::less<>());
    std::vector<Side> outer;
    for (const Side& side : sides)
        if (!outer.empty() && outer.back() == side)
            outer.pop_back();
        else
            outer.push_back(side);
    return outer;
}

SDL_Rect ToRect(PixelRect rect) {
    return {rect.X, rect.Y, rect.Width, rect.Height};
}

PixelSize SizeOf(const PixelRect& rect) {
    return {rect.Width, rect.Height};
}

PixelRect WholeOf(const Picture& picture) {
    return {0, 0, picture.Width, picture.Height};
}

bool Holds(const Picture& picture, PixelRect part) {
    return part.X >= 0 && part.Y >= 0 && part.Width >= 0 && part.Height >= 0 && part.X <= picture.Width - part.Width &&
           part.Y <= picture.Height - part.Height;
}

std::string NameOf(SDL_Renderer* renderer) {
    SDL_RendererInfo info;
    return SDL_GetRendererInfo(renderer, &info) == 0 ? info.name : "";
}

enum class OpenGLText : unsigned { Adapter = 0x1F01, Version = 0x1F02 };

/// What OpenGL says of itself; empty when something else draws.
std::string AskOpenGL(SDL_Renderer* renderer, OpenGLText what) {
    if (!NameOf(renderer).starts_with("opengl")) return {};
    using GetString = const char* (*)(unsigned);
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const char* text = getString ? getString(unsigned(what)) : nullptr;
    return text ? text : "";
}

/// Whether OpenGL is there, but runs on the processor: then the plain renderer gives the same for much less work.
bool IsOpenGLEmulated(SDL_Renderer* renderer) {
    const std::string adapter = AskOpenGL(renderer, OpenGLText::Adapter);
    return adapter.starts_with("llvmpipe") || adapter.starts_with("softpipe");
}

/// Without one there is no use in loading OpenGL, which takes half a second and 60 MB.
bool HasGraphicsCard() {
    const char* const devices[] = {"/dev/dri", "/dev/nvidiactl", "/dev/dxg"};
    return std::ranges::any_of(devices, [](const char* device) { return std::filesystem::exists(device); });
}

SDL_Renderer* OpenRenderer(SDL_Window* window) {
    // The plain renderer would show its frames through OpenGL, too.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    const bool mayBeFast = std::getenv("SDL_RENDER_DRIVER") || HasGraphicsCard();
    SDL_Renderer* renderer = mayBeFast ? SDL_CreateRenderer(window, -1, 0) : nullptr;
    if (renderer && !std::getenv("SDL_RENDER_DRIVER") && IsOpenGLEmulated(renderer)) {
        SDL_DestroyRenderer(renderer);
        renderer = nullptr;
    }
    return renderer ? renderer : SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
}

int SDLCALL WatchWindow(void* outdated, SDL_Event* event) {
    const bool uncovered = event->type == SDL_WINDOWEVENT && (event->window.event == SDL_WINDOWEVENT_EXPOSED ||
                                                              event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED);
    if (uncovered || event->type == SDL_RENDER_TARGETS_RESET) *static_cast<bool*>(outdated) = true;
    return 0;
}

/// By hand, as each frame of the map has many thousand corners.
PixelRect FindBounds(std::span<const Corner> corners) {
    float left = corners.front().X, right = left, top = corners.front().Y, foot = top;
    for (const Corner& corner : corners) {
        if (corner.X < left) left = corner.X;
        if (corner.X > right) right = corner.X;
        if (corner.Y < top) top = corner.Y;
        if (corner.Y > foot) foot = corner.Y;
    }
    const int x = int(std::floor(left)), y = int(std::floor(top));
    return {x, y, int(std::ceil(right)) + 1 - x, int(std::ceil(foot)) + 1 - y};
}

} // namespace

Canvas::Canvas(Window& window)
    : Handle(OpenRenderer(window.Native())), Extent(window.Size()), Shown(std::make_unique<Frame>()),
      Next(std::make_unique<Frame>()) {
    if (!Handle) throw std::runtime_error(SDL_GetError());
    // Places of the mouse are in our size, too, whatever size the desktop gives the window.
    SDL_RenderSetLogicalSize(Handle, Extent.Width, Extent.Height);
    SDL_SetRenderDrawBlendMode(Handle, SDL_BLENDMODE_BLEND);
    SDL_RendererInfo info{};
    KeepsPixels = SDL_GetRendererInfo(Handle, &info) == 0 && info.flags & SDL_RENDERER_SOFTWARE;
    SDL_AddEventWatch(WatchWindow, &Outdated);
}

Canvas::~Canvas() {
    SDL_DelEventWatch(WatchWindow, &Outdated);
    for (Texture* texture : Textures) texture->Leave();
    SDL_DestroyRenderer(Handle);
}

GraphicsDriver Canvas::GetDriver() const {
    return {AskOpenGL(Handle, OpenGLText::Adapter), NameOf(Handle), AskOpenGL(Handle, OpenGLText::Version)};
}

PixelSize Canvas::MaxTextureSize() const {
    SDL_RendererInfo info{};
    SDL_GetRendererInfo(Handle, &info);
    // The plain renderer knows no limit.
    constexpr int unlimited = 1 << 15;
    return {info.max_texture_width ? info.max_texture_width : unlimited,
            info.max_texture_height ? info.max_texture_height : unlimited};
}

// --- Textures

Texture::Texture(Canvas& owner, Picture source)
    : Owner(&owner), Source(std::move(source)), Opaque(IsOpaque(Source)), Number(++owner.LastTexture) {
    owner.Textures.insert(this);
}

Texture::~Texture() {
    if (!Owner) return;
    Owner->Forget(*this);
    Leave();
}

bool Texture::IsLarge() const {
    return Width() * Height() > LargePicture;
}

void Texture::DropVariants(int painting, const PixelRect* part) {
    std::erase_if(Variants, [&](const Variant& variant) {
        if (variant.LastUse >= painting || (part && variant.Part != *part)) return false;
        SDL_DestroyTexture(variant.Handle);
        return true;
    });
}

void Texture::DropOld(int painting) {
    DropVariants(painting);
    if (!Handle || LastUse >= painting) return;
    SDL_DestroyTexture(Handle);
    Handle = nullptr;
}

void Texture::Leave() {
    DropOld(std::numeric_limits<int>::max());
    Owner = nullptr;
}

std::unique_ptr<Texture> Canvas::MakeTexture(Picture picture) {
    const auto [width, height] = MaxTextureSize();
    if (picture.Width < 1 || picture.Height < 1 || picture.Width > width || picture.Height > height) return nullptr;
    return std::unique_ptr<Texture>(new Texture(*this, std::move(picture)));
}

SDL_Texture* Canvas::Upload(const Picture& picture, PixelRect part, bool opaque) const {
    SDL_Texture* texture =
        SDL_CreateTexture(Handle, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, part.Width, part.Height);
    if (!texture) return nullptr;
    SDL_UpdateTexture(texture, nullptr, &picture.Pixels[part.Y * picture.Width + part.X],
                      picture.Width * int(sizeof(Color)));
    SDL_SetTextureBlendMode(texture, opaque ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
    return texture;
}

void Canvas::Forget(Texture& texture) {
    Textures.erase(&texture);
    for (Frame* frame : {Shown.get(), Next.get()})
        for (Step& step : frame->Steps)
            if (step.Source == &texture) {
                step.Source = nullptr;
                step.CornerCount = 0;
                Outdated = true;
            }
}

// --- Noting down

void Canvas::Clear(Color color) {
    Next->Empty();
    Next->Background = color;
}

bool Canvas::IsOutside(PixelRect place) const {
    return place.Width <= 0 || place.Height <= 0 || place.X >= Extent.Width || place.Y >= Extent.Height ||
           place.X + place.Width <= 0 || place.Y + place.Height <= 0;
}

void Canvas::Add(const Step& step) {
    if ((step.Looks.Tint & AlphaMask) != 0 && !IsOutside(step.GetBounds())) Next->Steps.push_back(step);
}

void Canvas::Draw(const Texture& texture, PixelRect part, PixelRect place, const DrawLook& look) {
    if (texture.IsOn(*this) && Holds(texture.Source, part))
        Add({.Source = &texture, .TextureNumber = texture.Number, .Part = part, .Place = place, .Looks = look});
}

void Canvas::DrawTriangles(const Texture* texture, std::span<const Corner> corners, const DrawLook& look) {
    if (corners.empty()) return;
    const PixelRect place = FindBounds(corners);
    if (IsOutside(place)) return;
    Add({.What = Draws::Triangles,
         .Source = texture,
         .TextureNumber = texture ? texture->Number : 0,
         .Place = place,
         .Looks = look,
         .FirstCorner = int(Next->Corners.size()),
         .CornerCount = int(corners.size())});
    Next->Corners.insert(Next->Corners.end(), corners.begin(), corners.end());
}

void Canvas::DrawLine(int x1, int y1, int x2, int y2, Color color) {
    Add({.What = Draws::Line, .Place = {x1, y1, x2 - x1, y2 - y1}, .Looks = {.Tint = color}});
}

void Canvas::DrawRectangle(PixelRect place, Color color) {
    Add({.What = Draws::Box, .Place = place, .Looks = {.Tint = color}});
}

void Canvas::FillRectangle(PixelRect place, Color color) {
    Add({.What = Draws::FilledBox, .Place = place, .Looks = {.Tint = color}});
}

// --- Painting

void Canvas::Present() {
    const PixelRect whole{0, 0, Extent.Width, Extent.Height};
    std::vector<PixelRect> changes;
    if (Painting) changes = Outdated ? std::vector{whole} : FindChanges(*Shown, *Next, Extent);
    std::swap(Next, Shown);
    Next->Empty();
    if (changes.empty()) return;
    if (!KeepsPixels) changes = {whole};
    Outdated = false;
    Paint(*Shown, changes);
    if (SDL_GetRenderTarget(Handle)) {
        SDL_SetRenderTarget(Handle, nullptr);
        SDL_SetRenderDrawColor(Handle, 0, 0, 0, 255);
        SDL_RenderClear(Handle);
        SDL_RenderCopy(Handle, Whole, nullptr, nullptr);
    }
    SDL_RenderPresent(Handle);
}

Picture Canvas::ReadPixels() {
    if (Outdated || !KeepsPixels || !Painting) {
        Paint(*Shown, {{0, 0, Extent.Width, Extent.Height}});
        Outdated = true;
    } else {
        ChooseTarget();
    }
    Picture picture(Extent.Width, Extent.Height);
    SDL_RenderReadPixels(Handle, nullptr, SDL_PIXELFORMAT_RGBA32, picture.Pixels.data(),
                         picture.Width * int(sizeof(Color)));
    SDL_SetRenderTarget(Handle, nullptr);
    return picture;
}

/// Where the window has another size than it was asked for, the picture is painted as a whole and then scaled.
void Canvas::ChooseTarget() {
    PixelSize window;
    SDL_GetRendererOutputSize(Handle, &window.Width, &window.Height);
    if (window == Extent) return;
    if (!Whole) {
        Whole =
            SDL_CreateTexture(Handle, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, Extent.Width, Extent.Height);
        SDL_SetTextureScaleMode(Whole, SDL_ScaleModeLinear);
        SDL_SetTextureBlendMode(Whole, SDL_BLENDMODE_NONE);
    }
    SDL_SetRenderTarget(Handle, Whole);
}

void Canvas::Paint(const Frame& frame, const std::vector<PixelRect>& areas) {
    ++Painted;
    ChooseTarget();
    const auto [red, green, blue, alpha] = Split(frame.Background);
    for (const PixelRect& area : areas) {
        const SDL_Rect place = ToRect(area);
        SDL_RenderSetClipRect(Handle, &place);
        SDL_SetRenderDrawColor(Handle, red, green, blue, alpha);
        SDL_SetRenderDrawBlendMode(Handle, SDL_BLENDMODE_NONE);
        SDL_RenderFillRect(Handle, &place);
        SDL_SetRenderDrawBlendMode(Handle, SDL_BLENDMODE_BLEND);
        for (const Step& step : frame.Steps)
            if (Overlap(step.GetBounds(), area)) Paint(frame, step);
    }
    SDL_RenderSetClipRect(Handle, nullptr);
    // What stands still is not painted, but wanted as soon as the map moves.
    const bool isWhole = areas.front().Width == Extent.Width && areas.front().Height == Extent.Height;
    if (!isWhole) return;
    for (Texture* texture : Textures) texture->DropOld(Painted - (texture->IsLarge() ? KeptOfLarge : KeptOfSmall));
}

void Canvas::Paint(const Frame& frame, const Step& step) {
    const auto [red, green, blue, alpha] = Split(step.Looks.Tint);
    const SDL_Rect place = ToRect(step.Place);
    switch (step.What) {
    case Draws::Copy:
        if (step.Source) PaintCopy(step);
        break;
    case Draws::Triangles: {
        const std::span corners = frame.CornersOf(step);
        if (step.Looks.Wash) return PaintWash(corners, step.Looks.Tint);
        std::vector<SDL_Vertex> vertices;
        vertices.reserve(step.CornerCount);
        for (const Corner& corner : corners)
            vertices.push_back({{corner.X, corner.Y}, {red, green, blue, alpha}, {corner.U, corner.V}});
        SDL_Texture* texture = step.Source ? GetWhole(step) : nullptr;
        if (texture) {
            SDL_SetTextureScaleMode(texture, step.Looks.Filtered ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
            SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
        }
        SDL_RenderGeometry(Handle, texture, vertices.data(), int(vertices.size()), nullptr, 0);
        break;
    }
    case Draws::Line:
        SDL_SetRenderDrawColor(Handle, red, green, blue, alpha);
        SDL_RenderDrawLine(Handle, place.x, place.y, place.x + place.w, place.y + place.h);
        break;
    case Draws::Box:
        SDL_SetRenderDrawColor(Handle, red, green, blue, alpha);
        SDL_RenderDrawRect(Handle, &place);
        break;
    case Draws::FilledBox:
        SDL_SetRenderDrawColor(Handle, red, green, blue, alpha);
        SDL_RenderFillRect(Handle, &place);
        break;
    }
}

/// Row by row: the plain renderer would take ten times as long for the triangles.
void Canvas::PaintWash(std::span<const Corner> corners, Color tint) {
    const auto toPixel = [](float place, int end) { return std::clamp(int(std::ceil(place - .5F)), 0, end); };
    Crossings.resize(Extent.Height);
    int top = Extent.Height, foot = 0;
    for (const auto& [from, to] : FindOuterSides(corners)) {
        const int first = toPixel(from.Y, Extent.Height), end = toPixel(to.Y, Extent.Height);
        const float slope = first < end ? (to.X - from.X) / (to.Y - from.Y) : 0;
        for (int y = first; y < end; ++y) Crossings[y].push_back(from.X + slope * (float(y) + .5F - from.Y));
        top = std::min(top, first);
        foot = std::max(foot, end);
    }

    std::vector<SDL_Rect> rows;
    for (int y = top; y < foot; ++y) {
        std::vector<float>& row = Crossings[y];
        std::ranges::sort(row);
        for (std::size_t i = 0; i + 1 < row.size(); i += 2) {
            const int left = toPixel(row[i], Extent.Width), right = toPixel(row[i + 1], Extent.Width);
            if (left < right) rows.push_back({left, y, right - left, 1});
        }
        row.clear();
    }

    // The clearer the colour, the nearer to white is what the colours below are multiplied with.
    const Channels color = Split(tint);
    const auto mix = [&](int channel) { return std::uint8_t(255 - (255 - channel) * color.Alpha / 255); };
    SDL_SetRenderDrawColor(Handle, mix(color.Red), mix(color.Green), mix(color.Blue), 255);
    SDL_SetRenderDrawBlendMode(Handle, SDL_BLENDMODE_MOD);
    SDL_RenderFillRects(Handle, rows.data(), int(rows.size()));
    SDL_SetRenderDrawBlendMode(Handle, SDL_BLENDMODE_BLEND);
}

void Canvas::PaintTiles(const Step& step) {
    SDL_Rect visible;
    SDL_RenderGetClipRect(Handle, &visible);
    const int right = step.Part.X + step.Part.Width, foot = step.Part.Y + step.Part.Height;
    for (int y = step.Part.Y; y < foot; y += TileSide)
        for (int x = step.Part.X; x < right; x += TileSide) {
            Step tile = step;
            tile.Part = {x, y, std::min(TileSide, right - x), std::min(TileSide, foot - y)};
            tile.Place = {step.Place.X + x - step.Part.X, step.Place.Y + y - step.Part.Y, tile.Part.Width,
                          tile.Part.Height};
            if (Overlap(tile.Place, {visible.x, visible.y, visible.w, visible.h}))
                PaintCopy(tile, GetVariant(tile), nullptr);
        }
}

void Canvas::PaintCopy(const Step& step) {
    const SDL_Rect part = ToRect(step.Part);
    if (step.IsReduced() || step.Looks.Mirror)
        PaintCopy(step, GetVariant(step), nullptr);
    else if (step.Source->IsLarge() && SizeOf(step.Place) == SizeOf(step.Part))
        PaintTiles(step);
    else
        PaintCopy(step, GetWhole(step), &part);
}

void Canvas::PaintCopy(const Step& step, SDL_Texture* texture, const SDL_Rect* part) {
    if (!texture) return;
    const auto [red, green, blue, alpha] = Split(step.Looks.Tint);
    const SDL_Rect place = ToRect(step.Place);
    SDL_SetTextureColorMod(texture, red, green, blue);
    SDL_SetTextureAlphaMod(texture, alpha);
    const bool opaque = step.Source->Opaque && alpha == 255;
    SDL_SetTextureBlendMode(texture, opaque ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, step.Looks.Filtered ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
    SDL_RenderCopy(Handle, texture, part, &place);
}

// Steps name their texture as it is seen from outside; what was made of it is the canvas's own business.

SDL_Texture* Canvas::GetWhole(const Step& step) {
    Texture& texture = const_cast<Texture&>(*step.Source);
    if (!texture.Handle) texture.Handle = Upload(texture.Source, WholeOf(texture.Source), texture.Opaque);
    texture.LastUse = Painted;
    return texture.Handle;
}

SDL_Texture* Canvas::GetVariant(const Step& step) {
    Texture& texture = const_cast<Texture&>(*step.Source);
    const PixelSize size{std::min(step.Place.Width, step.Part.Width), std::min(step.Place.Height, step.Part.Height)};
    auto isWanted = [&](const Texture::Variant& variant) {
        return variant.Part == step.Part && variant.Extent == size && variant.Mirror == step.Looks.Mirror;
    };
    auto found = std::ranges::find_if(texture.Variants, isWanted);
    if (found == texture.Variants.end()) {
        // Zooming makes new ones all the time, and the old ones are hardly ever wanted again.
        texture.DropVariants(Painted, &step.Part);
        Texture::Variant made{step.Part, size, step.Looks.Mirror};
        if (!made.Mirror && size == SizeOf(step.Part)) {
            made.Handle = Upload(texture.Source, step.Part, texture.Opaque);
        } else {
            Picture reduced = texture.Source.Reduced(step.Part, size);
            if (made.Mirror) reduced = reduced.Mirrored();
            made.Handle = Upload(reduced, WholeOf(reduced), texture.Opaque);
        }
        texture.Variants.push_back(made);
        found = texture.Variants.end() - 1;
    }
    found->LastUse = Painted;
    return found->Handle;
}

} // namespace platform
