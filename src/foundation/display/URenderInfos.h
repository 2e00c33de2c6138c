// Which part of the map is on the screen, and what the mouse did in this frame.
#pragma once

#include "foundation/maths/UGeometry.h"

enum class HoldSpeed : bool { No, Yes };

struct TRenderInfos {
    int ScreenWidth = 0, ScreenHeight = 0;
    /// In percent.
    int Zoom = 100;
    /// In map units.
    int OffsetX = 0, OffsetY = 0;
    int ScrollSpeed = 0;

    int WheelStep = 0;
    bool ViewMoved = false, ZoomChanged = false, ViewChanged = false;
    int HoveredUID = NoUID, HoveredSubUID = NoUID;

    /// The visible part of the map, in map units.
    TRect GetViewRect() const;
    bool IsRectOutOfView(const TRect& rect) const;
    bool IsPointOutOfView(int x, int y) const;
    /// Speeds the scrolling up, unless held, and gives its step in map units.
    int ScrollStep(int minimum, HoldSpeed hold);
    void ResetFrameInput();
};
