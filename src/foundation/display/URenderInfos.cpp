// Tests against the visible part of the map.
#include "foundation/display/URenderInfos.h"

#include "foundation/UBaseSettings.h"
#include "foundation/maths/UNumbers.h"

#include <algorithm>

TRenderInfos RenderInfos;

TRect TRenderInfos::GetViewRect() const {
    return {-OffsetX, -OffsetY, MulDiv(ScreenWidth, 100, Zoom) - OffsetX, MulDiv(ScreenHeight, 100, Zoom) - OffsetY};
}

bool TRenderInfos::IsRectOutOfView(const TRect& rect) const {
    const TRect view = GetViewRect();
    return std::max(rect.Left, view.Left) >= std::min(rect.Right, view.Right) ||
           std::max(rect.Top, view.Top) >= std::min(rect.Bottom, view.Bottom);
}

bool TRenderInfos::IsPointOutOfView(int x, int y) const {
    const TRect view = GetViewRect();
    return x < view.Left || x > view.Right || y < view.Top || y > view.Bottom;
}

TPoint TRenderInfos::GetPlaceInView(TPoint onMap) const {
    const auto inView = [&](int place, int offset) { return Round((place + offset) * Zoom / 100.0); };
    return {inView(onMap.X, OffsetX), inView(onMap.Y, OffsetY)};
}

int TRenderInfos::ScrollStep(int minimum, HoldSpeed hold) {
    if (hold == HoldSpeed::No) ScrollSpeed = std::max(ScrollSpeed + ScrollIncrease, minimum);
    return MulDiv(ScrollSpeed, 100, Zoom);
}

void TRenderInfos::ResetFrameInput() {
    ViewMoved = ZoomChanged = ViewReset = false;
    WheelDelta = 0;
    HoveredThingUID = HoveredSlaveUID = NoUID;
}
