// Builds the display list of each frame, and makes clicks, drags and drops of what the mouse does to it.
#pragma once

#include "drawing/URenderer.h"

class TDataParser : public TMouseListener {
public:
    /// Fills the list with all that the frame shows. Other frames may be drawn meanwhile.
    void Step(TListThings& things);
    /// Puts what is dragged under the mouse, and sorts.
    void ExportData(TListThings& things);

    /// The things of the shown frame.
    const TListThings* Shown = nullptr;

    void OnMouseDown(int uid, platform::MouseButton button) override;
    void OnMouseUp(int uid, platform::MouseButton button) override;
    void OnHover() override;

private:
    void PickUp(const TGameElt& elt, platform::MouseButton button);
    void TakeHold(int uid);
    void NoteClick(int uid, platform::MouseButton button);
    /// Not where the player lets go of the map that he has dragged, or of a press on something else.
    bool IsClick(int uid) const;
    void EndPress();
    void OnThingMouseUp();
    /// Shows the panel of the selected force again, if it was closed while the force was dragged.
    void ReopenPanel();

    TPoint DragStart;         ///< in map units
    TPoint Grab;              ///< where in a window the mouse holds it; 0 for things of the map
    bool PanelOpened = false; ///< by the button that is held
    int PressedUID = NoUID;   ///< where a button went down last
    TPoint PressPlace;        ///< in the window
    std::int64_t PressTime = 0;
    int LastClickUID = NoUID;
    std::int64_t LastClickTime = 0;
};
