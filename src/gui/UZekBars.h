// Bars that scroll a window's list, choose a value, or drag the window.
#pragma once

#include "gui/UZekButton.h"

/// The left button on a place that is no thing of its own.
class TPress {
public:
    /// Once in each frame. True while the button is held that went down there.
    bool Check(bool over);

private:
    bool Held = false, Began = false;
};

/// Scrolls the list of its form. It is not there while the whole list is seen. A long cursor is shortened to the part
/// of the track that the list's part in view has of the whole.
class TZekScrollBar : public TZekDxComponent {
public:
    TZekScrollBar();

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    bool CanScroll() const;
    int Along(int across, int down) const;
    int GetTrackStart() const;
    int GetCursorLength() const;
    int GetTrackLength() const;
    void FoldParts();
    void CheckMouse();
    void DragTo(int pixels);
    void PlaceParts();

    bool Vertical = false;
    TZekImage Background;
    TZekGraphicButton UpArrow, DownArrow, Cursor;
    TPress Press;
    bool Dragging = false;
    int CursorPlace = 0, Grab = 0; ///< on the track, and where the cursor is held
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
    void Move(int value);
    void CheckMouse();
    void DrawTicks(TThing& thing) const;
    void PlaceCursor();

    TZekGraphicButton Cursor;
    std::string TrackImage = std::string(NoPicture);
    TColor LineColor = colBlack;
    int LineSize = 1, Min = 0, Max = 100, Frequency = 10, Value = 0, HoverValue = 0;
    bool Vertical = false; ///< shows its picture only
    enum class Ticks { Bottom, Top, Both } TickMarks = Ticks::Bottom;
    TPress Press;
    bool Dragging = false;
    int Grab = 0; ///< where the cursor is held
};

/// An invisible handle by which the player drags the window.
class TZekGripBar : public TZekDxComponent {
protected:
    void Export(TListThings& list) override;

private:
    void Drag();
    void Drop();

    TPress Press;
    bool Dragging = false;
    TPoint LastMouse;
};
