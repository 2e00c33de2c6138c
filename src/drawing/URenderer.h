// Draws the display list, finds what lies under the mouse, and turns input into moves of the map's view. All that
// RenderInfos tells of the mouse, the keyboard and the view is set here.
#pragma once

#include "drawing/UPieChart.h"
#include "foundation/display/URenderInfos.h"
#include "platform/media/Window.h"

/// Hears what the mouse does to the things of the shown frame.
class TMouseListener {
public:
    virtual void OnMouseDown(int uid, platform::MouseButton button) = 0;
    virtual void OnMouseUp(int uid, platform::MouseButton button) = 0;
    /// Once a frame, after RenderInfos got its hovered UIDs.
    virtual void OnHover() = 0;

protected:
    ~TMouseListener() = default;
};

class TRenderer {
public:
    explicit TRenderer(platform::Canvas& canvas, TMouseListener* listener = nullptr);
    TRenderer(const TRenderer&) = delete;

    int MapUID = NoUID;          ///< what the mouse hits where nothing else is: the panel MAINMAP
    bool MapCanBeDragged = true; ///< not while the console edits places on the map
    std::string EditNote;        ///< what it edits meanwhile, for the box that the setting FullDebug shows

    // --- A frame

    /// Draws and shows the sorted things, which stay until the next call. Then tells the listener what the mouse is on.
    /// `shown` is false for a frame that is only counted, which leaves the one before in the window.
    void Render(TListThings&& things, bool shown = true);
    /// The things of the shown frame.
    TListThings& GetThings() { return Things; }
    const TListThings& GetThings() const { return Things; }

    // --- What lies at a point of the window

    enum class DraggedThing : bool { Seen, SeenThrough };
    struct Hit {
        int UID = NoUID; ///< of the slave, else of its thing, else MapUID
        int ThingUID = NoUID, SlaveUID = NoUID;
        std::string_view Picture = NoPicture;
    };
    Hit GetThingAtPos(int x, int y, DraggedThing dragged = DraggedThing::SeenThrough) const;

    // --- The view of the map

    enum class Direction { Left, Right, Up, Down };
    /// Nothing without RenderInfos.MapInput.
    void Scroll(Direction direction, int amount, HoldSpeed hold = HoldSpeed::No);
    /// The offset becomes this, or the nearest that leaves the map in sight.
    void MoveTo(TPoint offset);
    /// To 100 percent.
    static constexpr int ResetZoom = -99;
    void ZoomAtCentre(int delta);
    /// The map stays where it is under that point of the window.
    void ZoomAtPoint(int delta, TPoint point);
    /// -1 leaves a direction alone.
    void CentreOn(int mapX, int mapY);

    // --- Input. The listener hears of the buttons.

    /// Whether the keys that move, zoom and shade the map do so, only shade it, or belong to an open list.
    enum class MapKeys { Move, Shade, Ignored };
    void KeyDown(const platform::Event& event, MapKeys keys = MapKeys::Move);
    void KeyUp(const platform::Event& event);
    void MouseDown(const platform::Event& event);
    void MouseUp(const platform::Event& event);
    void MouseMove(const platform::Event& event);
    void MouseWheel(const platform::Event& event);
    /// The pointer left the window, or another window is active.
    void MouseLeft();

private:
    // URenderer.cpp
    void Draw(bool shown);
    void DrawThing(TThing& thing);
    void DrawDebugBox();
    void ReportFault(const std::exception& failure);
    void Hover();
    /// Also tells RenderInfos.
    Hit FindHovered();

    // URenderer_Input.cpp
    void EdgeScroll();
    void DragMap(TPoint point);
    void StoreKeys(const platform::Event& event);
    void SetButton(platform::MouseButton button, bool down);

    platform::Canvas& Canvas;
    TMouseListener* Listener;
    TListThings Things;
    TPieCharts Charts;
    std::string DebugMessage;
    std::string Drawn; ///< the picture that is being drawn, for reports of faults

    bool MouseInside = false;
    bool MapDragged = false;
    TPoint GrabbedPlace;             ///< of the map, which stays under the mouse
    std::int64_t PressTime = 0;      ///< 0 when no button is held
    std::int64_t LastInsideTime = 0; ///< when the pointer was last away from the edges
    std::int64_t LastEdgeScroll = 0;
    int Faults = 0;
};
