// Moving and zooming the map's view, and what the keys and the mouse do to it.
#include "drawing/URenderer.h"
#include "drawing/UTooltips.h"
#include "foundation/UBaseSettings.h"
#include "foundation/maths/UNumbers.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

#include <algorithm>

namespace {

constexpr int EdgeWidth = 5;           ///< pixels at the window's edges that scroll the map
constexpr int ShortestScrollStep = 30; ///< milliseconds
constexpr int LowestZoom = 2;

constexpr int Darkest = -255, BrightnessStep = 5;

void Brighten(int& level) {
    if (level < 0) level += BrightnessStep;
}

void Darken(int& level) {
    if (level > Darkest) level -= BrightnessStep;
}

/// Of the whole picture, or with Ctrl of the map alone.
void ShadeByKey(const platform::Event& event) {
    int& level = event.Ctrl ? MapBrigthness : BrigthnessLevel;
    if (event.Key == platform::Key::PageUp) Brighten(level);
    if (event.Key == platform::Key::PageDown) Darken(level);
}

/// Of a point of the window.
TPoint GetPlaceOnMap(TPoint point) {
    const auto place = [](int pixels, int offset) { return MulDiv(pixels, 100, RenderInfos.Zoom) - offset; };
    return {place(point.X, RenderInfos.OffsetX), place(point.Y, RenderInfos.OffsetY)};
}

/// Pixels of the window that show the table beyond the map's edges.
struct TStrips {
    int Left, Top, Right, Bottom;
};

constexpr int WidestPanel = 320;
/// So much may be seen, that nothing at an edge has to lie under a panel.
constexpr TStrips RoomForPanels{WidestPanel, WidestPanel, WidestPanel, WidestPanel};

TStrips FindStrips() {
    const TRect view = RenderInfos.GetViewRect();
    const auto strip = [](int beyond) { return std::clamp(MulDiv(beyond, RenderInfos.Zoom, 100), 0, WidestPanel); };
    return {strip(-view.Left), strip(-view.Top), strip(view.Right - sysGameSimWidth),
            strip(view.Bottom - sysGameSimHeight)};
}

enum class Centre : bool { No, WhatFits }; ///< a side of the map that is shorter than the window lies in its middle

void KeepMapInSight(const TStrips& most, Centre centre = Centre::WhatFits) {
    const auto keep = [centre](int& offset, int window, int map, int before, int behind) {
        const int zoom = RenderInfos.Zoom, shown = Round(window * 100.0 / zoom);
        const int lowest = shown - map - behind * 100 / zoom, highest = before * 100 / zoom;
        const bool isCentred = lowest > highest || (shown > map && centre == Centre::WhatFits);
        offset = isCentred ? (shown - map) / 2 : std::clamp(offset, lowest, highest);
    };
    keep(RenderInfos.OffsetX, RenderInfos.ScreenWidth, sysGameSimWidth, most.Left, most.Right);
    keep(RenderInfos.OffsetY, RenderInfos.ScreenHeight, sysGameSimHeight, most.Top, most.Bottom);
}

/// The whole map, with room for the panels round it. Farther away there would be more table than map.
int FindLowestZoom() {
    constexpr int roomPercent = 80;
    const auto whole = [](int window, int map) { return MulDiv(window, roomPercent, std::max(map, 1)); };
    const int fitting =
        std::min(whole(RenderInfos.ScreenWidth, sysGameSimWidth), whole(RenderInfos.ScreenHeight, sysGameSimHeight));
    return std::max({ZoomOut, LowestZoom, std::min(fitting, 100)});
}

} // namespace

// --- The view

void TRenderer::Scroll(Direction direction, int amount, HoldSpeed hold) {
    TRenderInfos& infos = RenderInfos;
    if (!infos.MapInput) return;
    const int step = infos.ScrollStep(amount, hold);
    TPoint offset{infos.OffsetX, infos.OffsetY};
    switch (direction) {
    case Direction::Left: offset.X += step; break;
    case Direction::Right: offset.X -= step; break;
    case Direction::Up: offset.Y += step; break;
    case Direction::Down: offset.Y -= step; break;
    }
    MoveTo(offset);
    infos.LastInputTime = platform::Milliseconds();
}

void TRenderer::MoveTo(TPoint offset) {
    RenderInfos.OffsetX = offset.X;
    RenderInfos.OffsetY = offset.Y;
    KeepMapInSight(RoomForPanels, Centre::No);
    RenderInfos.ViewMoved = true;
}

void TRenderer::ZoomAtCentre(int delta) {
    ZoomAtPoint(delta, {RenderInfos.ScreenWidth / 2, RenderInfos.ScreenHeight / 2});
}

void TRenderer::ZoomAtPoint(int delta, TPoint point) {
    ZoomOut = std::max(ZoomOut, LowestZoom);
    ZoomIn = std::max(ZoomIn, 100);
    TRenderInfos& infos = RenderInfos;
    const TStrips strips = FindStrips(); // and no more afterwards
    const int zoom = delta == ResetZoom ? 100 : Clamp(infos.Zoom + delta, FindLowestZoom(), ZoomIn);
    auto shift = [&](int place) { return Round(place * 100.0 / zoom) - Round(place * 100.0 / infos.Zoom); };
    infos.OffsetX += shift(point.X);
    infos.OffsetY += shift(point.Y);
    infos.Zoom = zoom;
    infos.ZoomChanged = true;
    KeepMapInSight(strips);
}

void TRenderer::CentreOn(int mapX, int mapY) {
    TRenderInfos& infos = RenderInfos;
    if (mapX != -1) infos.OffsetX = Round(infos.ScreenWidth / 2 * 100.0 / infos.Zoom) - mapX;
    if (mapY != -1) infos.OffsetY = Round(infos.ScreenHeight / 2 * 100.0 / infos.Zoom) - mapY;
    KeepMapInSight(RoomForPanels);
    infos.ViewMoved = true;
}

void TRenderer::EdgeScroll() {
    TRenderInfos& infos = RenderInfos;
    if (!infos.MapInput) return;
    const bool left = infos.MouseX <= EdgeWidth, right = infos.MouseX >= infos.ScreenWidth - EdgeWidth;
    const bool up = infos.MouseY <= EdgeWidth, down = infos.MouseY >= infos.ScreenHeight - EdgeWidth;
    const std::int64_t now = platform::Milliseconds();
    if (!MouseInside || MapDragged || !(left || right || up || down)) LastInsideTime = now;
    if (now - LastInsideTime < ScrollDelay || LastInsideTime == now) {
        infos.ScrollSpeed = 0;
        return;
    }
    // While a turn is hosted, frames come more often.
    if (now - LastEdgeScroll < ShortestScrollStep) return;
    LastEdgeScroll = now;
    if (infos.ScrollSpeed < ScrollAmount) infos.ScrollSpeed += ScrollIncrease;
    if (left) Scroll(Direction::Left, 0, HoldSpeed::Yes);
    if (right) Scroll(Direction::Right, 0, HoldSpeed::Yes);
    if (up) Scroll(Direction::Up, 0, HoldSpeed::Yes);
    if (down) Scroll(Direction::Down, 0, HoldSpeed::Yes);
}

// --- The keyboard

void TRenderer::StoreKeys(const platform::Event& event) {
    RenderInfos.Shift = event.Shift;
    RenderInfos.Alt = event.Alt;
    RenderInfos.Ctrl = event.Ctrl;
    RenderInfos.LastInputTime = platform::Milliseconds();
}

void TRenderer::KeyDown(const platform::Event& event, MapKeys keys) {
    StoreKeys(event);
    RenderInfos.LastKeyDown = event.Key;
    if (keys == MapKeys::Ignored) return;
    if (event.Shift && !event.Alt) ShadeByKey(event);
    if (keys == MapKeys::Shade) return;

    namespace Key = platform::Key;
    switch (event.Key) {
    case Key::PageUp:
        if (!event.Shift) ZoomAtCentre(-SmlDelta);
        break;
    case Key::PageDown:
        if (!event.Shift) ZoomAtCentre(SmlDelta);
        break;
    case Key::End: ZoomAtCentre(ResetZoom); break;
    case Key::Up: Scroll(Direction::Up, ScrollAmount / 2); break;
    case Key::Down: Scroll(Direction::Down, ScrollAmount / 2); break;
    case Key::Right: Scroll(Direction::Right, ScrollAmount / 2); break;
    case Key::Left: Scroll(Direction::Left, ScrollAmount / 2); break;
    }
}

void TRenderer::KeyUp(const platform::Event& event) {
    StoreKeys(event);
    RenderInfos.LastKeyUp = event.Key;
}

// --- The mouse

void TRenderer::SetButton(platform::MouseButton button, bool down) {
    switch (button) {
    case platform::MouseButton::Left: RenderInfos.LeftDown = down; break;
    case platform::MouseButton::Right: RenderInfos.RightDown = down; break;
    case platform::MouseButton::Middle: RenderInfos.MiddleDown = down; break;
    }
}

void TRenderer::MouseDown(const platform::Event& event) {
    using platform::MouseButton;
    MouseMove(event);
    TRenderInfos& infos = RenderInfos;
    PressTime = platform::Milliseconds();
    const int uid = FindHovered().UID;
    infos.PressedUID = uid;
    SetButton(event.Button, true);
    if (event.Button == MouseButton::Middle) ZoomAtCentre(infos.Zoom == 100 ? FindLowestZoom() - 100 : ResetZoom);
    if (event.Button != MouseButton::Left) return;

    if (uid == MapUID && MapCanBeDragged) {
        MapDragged = true;
        GrabbedPlace = GetPlaceOnMap({event.X, event.Y});
    }
    if (uid >= 0 && Listener) Listener->OnMouseDown(uid, event.Button);
}

void TRenderer::MouseUp(const platform::Event& event) {
    MouseMove(event);
    PressTime = 0;
    MapDragged = false;
    // A click may draw frames of its own, and these must not see the button held.
    SetButton(event.Button, false);
    RenderInfos.PressedUID = NoUID;
    // A quick mouse may have left what it was on in the last frame: that is not clicked.
    const int uid = FindHovered().UID;
    if (Listener) Listener->OnMouseUp(uid, event.Button);
}

void TRenderer::MouseMove(const platform::Event& event) {
    StoreKeys(event);
    MouseInside = true;
    TRenderInfos& infos = RenderInfos;
    if (event.X == infos.MouseX && event.Y == infos.MouseY) return;
    infos.MouseX = event.X;
    infos.MouseY = event.Y;
    RestartToolTips();
    DragMap({event.X, event.Y});
}

void TRenderer::DragMap(TPoint point) {
    if (!MapDragged || !RenderInfos.MapInput) return;
    const TPoint place = GetPlaceOnMap(point);
    MoveTo({RenderInfos.OffsetX + place.X - GrabbedPlace.X, RenderInfos.OffsetY + place.Y - GrabbedPlace.Y});
}

void TRenderer::MouseWheel(const platform::Event& event) {
    StoreKeys(event);
    TRenderInfos& infos = RenderInfos;
    if (infos.WheelZoom)
        ZoomAtPoint(event.Wheel > 0 ? BigDelta : -BigDelta, {infos.MouseX, infos.MouseY});
    else
        infos.WheelDelta = event.Wheel;
}

void TRenderer::MouseLeft() {
    MouseInside = false;
    HoldToolTips();
}
