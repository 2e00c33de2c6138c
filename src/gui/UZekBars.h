// Bars that scroll a window's list, choose a value, or drag the window.
#pragma once

#include "gui/UZekButton.h"

/// Scrolls the list of its form.
class TZekScrollBar : public TZekDxComponent {
public:
    TZekScrollBar();

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    void PlaceParts();
    void CheckTrack();
    void Drag(TPoint start, TPoint current);
    void EndDrag();
    int GetTrackLength() const;

    bool Vertical = false;
    TZekImage Background;
    TZekGraphicButton UpArrow, DownArrow, Cursor;
    bool Dragging = false;
    int Grab = 0; ///< where the cursor is held, in pixels from its start
};

/// A slider. It raises its form's OnUpdate after the player has moved it.
class TZekTrackBar : public TZekDxComponent {
public:
    TZekTrackBar();

    TWidgetEvent OnChange, OnHover;
    int PageSize = 1; ///< of a step of the mouse wheel

    int GetPosition() const { return Value; }
    /// Raises OnChange when it is another value.
    void SetPosition(int value);
    int GetMin() const { return Min; }
    int GetMax() const { return Max; }
    /// These keep at least 1 between the two.
    void SetMin(int value);
    void SetMax(int value);
    /// The value at the place under the mouse.
    int GetHoverValue() const { return HoverValue; }
    bool CheckOver() const;
    /// The mouse wheel, while the mouse is on the bar.
    void Step(int wheelDelta);

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    void CheckMouse();
    void Drag(TPoint start, TPoint current);
    void TellForm();
    int GetTrackLength() const;
    int GetValueAt(int pixels) const;
    void DrawTicks(TThing& thing) const;
    void PlaceCursor();

    TZekGraphicButton Cursor;
    std::string TrackImage = std::string(NoPicture);
    TColor LineColor = colBlack;
    int LineSize = 1, Min = 0, Max = 100, Frequency = 10, Value = 0, HoverValue = 0;
    bool Vertical = false, Dragging = false, Pressed = false;
    enum class Ticks { BottomRight, TopLeft, Both } TickMarks = Ticks::BottomRight;
    int Grab = 0;
};

/// An invisible handle by which the player drags the window.
class TZekGripBar : public TZekDxComponent {
protected:
    void Export(TListThings& list) override;

private:
    void CheckMoves();
    void Begin();
    void End();

    bool Dragging = false;
    TPoint LastMouse;
};
