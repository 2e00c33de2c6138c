// Drawing the frames, and finding what lies under the mouse.
#include "drawing/URenderer.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UTextDrawer.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/UTrigo.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/media/Canvas.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

#include <algorithm>

namespace {

constexpr int RenderSlot = 1;       ///< of the profiler
constexpr int FaultLimit = 100;     ///< then the player is asked whether to go on
constexpr int FramesPerPardon = 50; ///< one fault is forgotten

/// Where a thing or a slave stands on the screen, and how large.
struct TPlacement {
    int X = 0, Y = 0;
    int Zoom = NaturalSize;    ///< of the places of slaves, and of their pictures
    int Scale = NaturalSize;   ///< of its own picture
    int Letters = NaturalSize; ///< of texts and boxes, which do not zoom with the map
};

int Zoomed(int length, int zoom) {
    return zoom == NaturalSize ? length : MulDiv(length, zoom, NaturalSize);
}

TPlacement PlaceOf(const TThing& thing) {
    const TRenderInfos& view = RenderInfos;
    if (thing.Level == Level::Dragged) return {thing.X, thing.Y, view.Zoom, view.Zoom};
    if (!IsMapLayer(thing.Level))
        return {Zoomed(thing.X, thing.Zoom), Zoomed(thing.Y, thing.Zoom), thing.Zoom, thing.Zoom, thing.Zoom};
    return {Zoomed(thing.X + view.OffsetX, view.Zoom), Zoomed(thing.Y + view.OffsetY, view.Zoom), view.Zoom,
            Zoomed(thing.Scale, view.Zoom)};
}

int TickOf(int animTick, int screenX) {
    return animTick == DeriveTick ? RenderInfos.FrameCounter + screenX : animTick;
}

/// Draws what a slave holds in place of a picture.
class TSlaveDrawer {
public:
    TSlaveDrawer(TRenderer& renderer, platform::Canvas& canvas, TPieCharts& charts, TPlacement place,
                 const TSlaveThing& slave)
        : Renderer(renderer), Canvas(canvas), Charts(charts), Place(place), At{slave.X, slave.Y},
          Filtered(slave.Filtered) {}

    void operator()(std::monostate) const {}
    void operator()(const TDrawText& text) const {
        DrawTextByFont(Canvas, Place.X, Place.Y, text.FontID, text.Color, text.Text, Place.Letters);
    }
    void operator()(const TDrawRectangle& box) const {
        const platform::PixelRect place{Place.X, Place.Y, Reach(At.X, box.Width), Reach(At.Y, box.Height)};
        Canvas.FillRectangle(place, Shaded(box.Fill));
        if (box.Texture != NoPicture) Cover(place, box.Texture);
        Canvas.DrawRectangle(place, Shaded(box.Outline));
    }
    void operator()(const TDrawLine& line) const {
        Canvas.DrawLine(Place.X + Zoomed(line.From.X, Place.Zoom), Place.Y + Zoomed(line.From.Y, Place.Zoom),
                        Place.X + Zoomed(line.To.X, Place.Zoom), Place.Y + Zoomed(line.To.Y, Place.Zoom),
                        Shaded(line.Color));
    }
    void operator()(const TDrawSegments& segments) const {
        if (!Media || !segments.Segments) return;
        if (segments.IsBrushed) return Media->DrawStrokes(*segments.Segments, segments.Thickness);
        Media->DrawSegments(*segments.Segments, segments.Thickness, segments.FirstImageOnly);
    }
    void operator()(const TDrawTexture& surface) const;
    void operator()(TDrawPie pie) const {
        pie.Radius = Zoomed(pie.Radius, Place.Letters);
        Charts.Draw(Canvas, {Place.X, Place.Y}, pie, BrigthnessLevel);
    }
    void operator()(const TMoveView& move) const { Renderer.CentreOn(move.X, move.Y); }

private:
    void Cover(platform::PixelRect place, std::string_view picture) const;
    static TColor Shaded(TColor color) { return ShadeColor(color, BrigthnessLevel); }
    /// Up to where the next box begins, however the two are rounded.
    int Reach(int from, int length) const { return Zoomed(from + length, Place.Letters) - Zoomed(from, Place.Letters); }

    TRenderer& Renderer;
    platform::Canvas& Canvas;
    TPieCharts& Charts;
    TPlacement Place;
    TPoint At; ///< of the slave in its thing
    bool Filtered;
};

void TSlaveDrawer::Cover(platform::PixelRect place, std::string_view picture) const {
    const platform::Texture* texture = Media ? Media->GetTexture(picture) : nullptr;
    if (!texture) return;
    for (int y = 0; y < place.Height; y += texture->Height())
        for (int x = 0; x < place.Width; x += texture->Width()) {
            const int width = std::min(texture->Width(), place.Width - x),
                      height = std::min(texture->Height(), place.Height - y);
            Canvas.Draw(*texture, {0, 0, width, height}, {place.X + x, place.Y + y, width, height},
                        {.Tint = Shaded(colWhite)});
        }
}

void TSlaveDrawer::operator()(const TDrawTexture& surface) const {
    if (!surface.Triangles) return;
    const float width = float(surface.Frame.Right - surface.Frame.Left),
                height = float(surface.Frame.Bottom - surface.Frame.Top);
    const bool textured = surface.Texture != NoPicture && width > 0 && height > 0;
    const platform::Texture* texture = textured && Media ? Media->GetTexture(surface.Texture) : nullptr;
    if (textured && !texture) return;

    static std::vector<platform::Corner> corners; // kept: to ask for that much memory in each frame takes longest
    corners.resize(surface.Triangles->size() * 3);
    const float zoom = float(Place.Zoom) / NaturalSize, x = float(RenderInfos.OffsetX), y = float(RenderInfos.OffsetY);
    platform::Corner* corner = corners.data();
    for (const TTriangle& triangle : *surface.Triangles)
        for (const TVertex& vertex : triangle) {
            corner->X = (vertex.X + x) * zoom;
            corner->Y = (vertex.Y + y) * zoom;
            // Its pattern stays on the map, wherever the view is.
            corner->U = texture ? Clamp((vertex.X - float(surface.Frame.Left)) / width, 0.F, 1.F) : 0;
            corner->V = texture ? Clamp((vertex.Y - float(surface.Frame.Top)) / height, 0.F, 1.F) : 0;
            ++corner;
        }
    // The map's names and lines can be read through a clear colour.
    const bool isWash = !texture && SplitRGBA(surface.Color).Alpha < 255;
    Canvas.DrawTriangles(
        texture, corners,
        {.Tint = Shaded(surface.Color), .Filtered = Filtered || Place.Zoom != NaturalSize, .Wash = isWash});
}

} // namespace

TRenderer::TRenderer(platform::Canvas& canvas, TMouseListener* listener) : Canvas(canvas), Listener(listener) {
    const auto [width, height] = canvas.Size();
    RenderInfos.ScreenWidth = width;
    RenderInfos.ScreenHeight = height;
    MouseLeft(); // until it is heard of
}

// --- A frame

void TRenderer::Render(TListThings&& things, bool shown) {
    Things = std::move(things);
    TRenderInfos& infos = RenderInfos;
    infos.LongPress = PressTime != 0 && platform::Milliseconds() - PressTime > LongPressTime;
    infos.ResetFrameInput();
    infos.CentreX = Round(infos.ScreenWidth / 2 * 100.0 / infos.Zoom) - infos.OffsetX;
    infos.CentreY = Round(infos.ScreenHeight / 2 * 100.0 / infos.Zoom) - infos.OffsetY;

    if (infos.FrameCounter % FramesPerPardon == 0 && Faults > 0) --Faults;
    ProfilerStart(RenderSlot);
    try {
        Draw(shown);
    } catch (const std::exception& failure) {
        ReportFault(failure);
    }
    infos.RenderTime = int(ProfilerStop(RenderSlot) / 1000);
    EdgeScroll();
    ++infos.FrameCounter;
    Hover();
}

void TRenderer::Draw(bool shown) {
    Canvas.Clear(colBlack);
    for (const auto& thing : Things) DrawThing(*thing);
    if (FullDebug) DrawDebugBox();
    if (shown) Canvas.Present();
    Drawn.clear();
}

void TRenderer::DrawThing(TThing& thing) {
    Drawn = thing.Picture;
    if (thing.Picture != NoPicture && Media) {
        const TPoint offsets = Media->GetOffsets(thing.Picture);
        thing.X += offsets.X;
        thing.Y += offsets.Y;
    }
    const TPlacement place = PlaceOf(thing);
    const int facing = AngleToDirection(thing.Angle);
    auto draw = [&](std::string_view picture, TPictureLook look, int x, int y, int animTick) {
        look.AnimTick = TickOf(animTick, x);
        look.Facing = facing;
        if (Media) Media->Draw(picture, x, y, look);
    };
    if (thing.Picture != NoPicture)
        draw(thing.Picture, {.Color = thing.Color, .Scale = place.Scale, .Fold = thing.Fold}, place.X, place.Y,
             thing.AnimTick);

    for (const TSlaveThing& slave : thing.Slaves) {
        TPlacement own = place;
        own.X += Zoomed(slave.X, place.Zoom);
        own.Y += Zoomed(slave.Y, place.Zoom);
        if (!std::holds_alternative<std::monostate>(slave.Drawing))
            std::visit(TSlaveDrawer(*this, Canvas, Charts, own, slave), slave.Drawing);
        else if (slave.Picture != NoPicture)
            draw(slave.Picture,
                 {.Color = slave.Color,
                  .Scale = Zoomed(slave.Scale, place.Zoom),
                  .Mirror = slave.Mirror,
                  .Filtered = slave.Filtered,
                  .Fold = slave.Fold,
                  .Corner = slave.Joined ? TPoint{slave.X, slave.Y} : TPoint{}},
                 own.X, own.Y, slave.AnimTick);
    }
}

void TRenderer::ReportFault(const std::exception& failure) {
    if (Faults >= FaultLimit &&
        ZekMessageDlg(Concat("Renderer invalid call (Burst Mode) [ ", Drawn, " ] ",
                             "\n\rWould you like to terminate the application?"),
                      DialogType::Error, {DialogButton::Yes, DialogButton::No}) == DialogButton::Yes)
        Display().RequestTermination();
    LogMsg({"Renderer unexpected exception", failure.what(), "try:", Faults, Drawn}, Reporting, PadFirst::No,
           ForceFlush::Yes, MainLog);
    ++Faults;
}

void TRenderer::DrawDebugBox() {
    constexpr int leastWidth = 250, lineHeight = 12, indent = 5, titleHeight = 14;
    constexpr TColor back = MakeRGBA(0, 0, 0, 128), rim = MakeRGBA(255, 255, 255, 128);
    const int x = sysDebugBoxPosX - 3;
    int y = sysDebugBoxPosY;
    auto write = [&](int indented, TColor color, std::string_view text) {
        DrawTextByFont(Canvas, x + indented, y, Font::Text, color, text);
    };
    write(0, colBlack, "Full Debug:");
    y += titleHeight;
    const TRenderInfos& infos = RenderInfos;
    const std::string lines[] = {
        Concat(infos.TimerRate, " FPS ", infos.RenderTime, " ms"),
        Concat("Map x: ", infos.MouseX - infos.OffsetX, " Map y: ", infos.MouseY - infos.OffsetY),
        Concat("Mouse x: ", infos.MouseX, " Mouse y: ", infos.MouseY), DebugMessage,
        Concat(aiFlushOnCalc ? "aiFlushOnCalc_ " : "", EditNote)};
    const int width = std::max(leastWidth, TextWidthByFont(lines[4], Font::Text) + 2 * indent),
              height = CountOf(lines) * lineHeight + 2;
    Canvas.FillRectangle({x, y, width, height}, back);
    Canvas.DrawRectangle({x, y, width, height}, rim);
    y += 2;
    for (const std::string& line : lines) {
        write(indent, colRed, line);
        y += lineHeight;
    }
}

// --- The mouse

TRenderer::Hit TRenderer::FindHovered() {
    TRenderInfos& infos = RenderInfos;
    const Hit hit = MouseInside ? GetThingAtPos(infos.MouseX, infos.MouseY) : Hit{MapUID, MapUID};
    infos.HoveredUID = hit.UID;
    infos.HoveredThingUID = hit.ThingUID;
    infos.HoveredSlaveUID = hit.SlaveUID;
    infos.HoveredName = hit.Picture;
    return hit;
}

void TRenderer::Hover() {
    TRenderInfos& infos = RenderInfos;
    const Hit hit = FindHovered();
    infos.MapMouseX = infos.MouseX * 100 / infos.Zoom - infos.OffsetX;
    infos.MapMouseY = infos.MouseY * 100 / infos.Zoom - infos.OffsetY;
    if (FullDebug)
        DebugMessage = hit.UID == MapUID
                           ? "On main map"
                           : Concat(hit.SlaveUID == NoUID ? "Thing: " : "Slave: ", hit.Picture, " ", hit.UID);
    if (Listener) Listener->OnHover();
}

namespace {

/// A point seen from the corner of a picture that is scaled and may let the mouse through.
struct TPicturePoint {
    std::string_view Picture;
    int X, Y, Scale = NaturalSize;
};
/// Whether the last column and row of pixels are followed by one more that counts.
enum class BothEnds : bool { No, Yes };

bool IsHit(const TPicturePoint& point, int animTick, int facing, BothEnds ends) {
    const int end = ends == BothEnds::Yes ? 1 : 0;
    if (!Media || point.X < 0 || point.Y < 0 || point.Scale <= 0) return false;
    if (point.X >= Zoomed(Media->GetImageWidth(point.Picture), point.Scale) + end ||
        point.Y >= Zoomed(Media->GetImageHeight(point.Picture), point.Scale) + end)
        return false;
    return !Media->IsTransparentAt(point.Picture, point.X * 100 / point.Scale, point.Y * 100 / point.Scale, animTick,
                                   facing);
}

bool IsSlaveHit(const TSlaveThing& slave, int x, int y, int facing) {
    if (const auto* pie = std::get_if<TDrawPie>(&slave.Drawing)) return x * x + y * y <= pie->Radius * pie->Radius;
    if (slave.Drawing.index() == 0)
        return IsHit({slave.Picture, x, slave.Fold.Unfold(y), slave.Scale}, RenderInfos.FrameCounter, facing,
                     BothEnds::Yes);
    LogMsg({"TRenderer.GetThingUIDAtPos", "SlaveThing, UID:", slave.UID, "is either a text or a graphical command"},
           Critical);
    return false;
}

} // namespace

TRenderer::Hit TRenderer::GetThingAtPos(int x, int y, DraggedThing dragged) const {
    const TRenderInfos& view = RenderInfos;
    const int mapX = Round(double(x) / view.Zoom * 100) - view.OffsetX,
              mapY = Round(double(y) / view.Zoom * 100) - view.OffsetY;
    for (int i = Things.Count() - 1; i >= 0; --i) {
        const TThing& thing = Things.Get(i);
        if (!thing.Pickable || (thing.Dragged && dragged == DraggedThing::SeenThrough)) continue;
        const bool onMap = IsMapLayer(thing.Level);
        const int ownX = (onMap ? mapX : MulDiv(x, NaturalSize, thing.Zoom)) - thing.X,
                  ownY = (onMap ? mapY : MulDiv(y, NaturalSize, thing.Zoom)) - thing.Y;
        const int facing = AngleToDirection(thing.Angle);
        for (const TSlaveThing& slave : thing.Slaves)
            if (slave.HasEvent && IsSlaveHit(slave, ownX - slave.X, ownY - slave.Y, facing))
                return {slave.UID, thing.UID, slave.UID, slave.Picture};
        if (IsHit({thing.Picture, ownX, thing.Fold.Unfold(ownY), onMap ? thing.Scale : NaturalSize}, view.FrameCounter,
                  facing, BothEnds::No))
            return {thing.UID, thing.UID, NoUID, thing.Picture};
    }
    return {MapUID, MapUID};
}
