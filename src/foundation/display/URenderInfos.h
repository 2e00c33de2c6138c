// What the player sees of the map, and what his mouse and keyboard did: read by all that draws.
#pragma once

#include "foundation/maths/UGeometry.h"

enum class HoldSpeed : bool { No, Yes };

/// Map coordinates count in map units, all others in pixels of the window.
struct TRenderInfos {
    int ScreenWidth = 0, ScreenHeight = 0;

    // --- The view of the map: the point (x, y) is drawn at ((x + OffsetX) * Zoom / 100, (y + OffsetY) * Zoom / 100)
    int Zoom = 100; ///< percent
    int OffsetX = -1000, OffsetY = -1000;
    int CentreX = 0, CentreY = 0; ///< the map point in the middle of the window
    int ScrollSpeed = 0;
    bool MapInput = false;  ///< keys, edges and dragging scroll the map
    bool WheelZoom = false; ///< the wheel zooms; otherwise it is left in WheelDelta
    bool MouseOverMap = false;

    // --- What changed since the last frame
    bool ViewMoved = false, ZoomChanged = false, ViewReset = false;
    int WheelDelta = 0;

    // --- Time
    int FrameCounter = 0;
    int RenderTime = 0;  ///< milliseconds of the last frame's drawing
    int TimerRate = 0;   ///< frames in the last full second
    int TargetRate = 25; ///< wanted frames a second
    std::int64_t LastInputTime = 0;
    std::int64_t LastMoveTime = 0; ///< of the mouse; hints wait for it to rest

    // --- The mouse. A thing is whatever the display list holds; a slave is one of its parts.
    int MouseX = 0, MouseY = 0;
    int MapMouseX = 0, MapMouseY = 0;
    /// What the last finished frame had under the mouse: the slave, else its thing, else the map.
    int HoveredUID = NoUID;
    int HoveredThingUID = NoUID, HoveredSlaveUID = NoUID;
    std::string HoveredName = "NothingBitmap.bmp"; ///< its picture
    /// What was under the mouse when the button that is held went down; NoUID when none is held.
    int PressedUID = NoUID;
    bool LeftDown = false, RightDown = false, MiddleDown = false;
    bool LongPress = false; ///< a button has been held for more than LongPressTime

    // --- The keyboard
    bool Ctrl = false, Shift = false, Alt = false;
    int LastKeyDown = 0, LastKeyUp = 0;

    /// The left button is held, and went down on that thing.
    bool IsPressed(int uid) const { return LeftDown && HoveredUID == uid && PressedUID == uid; }

    /// The visible part of the map, in map units.
    TRect GetViewRect() const;
    bool IsRectOutOfView(const TRect& rect) const;
    bool IsPointOutOfView(int x, int y) const;
    /// Where a point of the map is drawn now.
    TPoint GetPlaceInView(TPoint onMap) const;
    /// Speeds the scrolling up, unless held, and gives its step in map units.
    int ScrollStep(int minimum, HoldSpeed hold);
    void ResetFrameInput();
};

inline constexpr int LongPressTime = 175, DoubleClickTime = 500; ///< milliseconds

/// The one view of this window.
extern TRenderInfos RenderInfos;
