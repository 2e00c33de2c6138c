// Bars that scroll a window's list, choose a value, or drag the window.
#pragma once

#include "gui/UZekButton.h"

/// Scrolls the list of its form.
class TZekScrollBar : public TZekDxComponent {
public:
    TZekScrollBar();

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    void LayOut();
    void CheckTrack();
    void Drag(TPoint start, TPoint current);

    bool Vertical = false;
    TZekImage Background;
    TZekGraphicButton UpArrow, DownArrow, Cursor;
    int TrackStart = 0, TrackEnd = 0;
    bool Dragging = false;
    TPoint GrabOffset;
};

/// A slider. It raises its form's OnUpdate after the player has moved it.
class TZekTrackBar : public TZekDxComponent {
public:
    TZekTrackBar();

    TWidgetEvent OnChange, OnHover;
    int PageSize = 1;

    int GetPosition() const { return Value; }
    void SetPosition(int value);
    int GetMin() const { return Min; }
    int GetMax() const { return Max; }
    void SetMin(int value);
    void SetMax(int value);
    int GetHoverValue() const { return HoverValue; }
    bool CheckOver() const;
    /// The mouse wheel, while the mouse is on the bar.
    void Step(int wheelDelta);

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    void CheckMouse();
    void Drag(TPoint start, TPoint current);
    void DrawTicks(TThing& thing) const;

    TZekGraphicButton Cursor;
    std::string TrackImage = std::string(NoPicture);
    TColor LineColor = colBlack;
    int LineSize = 1, Min = 0, Max = 100, Frequency = 10, Value = 0, HoverValue = 0;
    bool Vertical = false, Dragging = false;
    enum class Ticks { BottomRight, TopLeft, Both } TickMarks = Ticks::BottomRight;
    TPoint GrabOffset;
};

/// An invisible handle by which the player drags the window.
class TZekGripBar : public TZekDxComponent {
protected:
    void Export(TListThings& list) override;

private:
    bool Dragging = false;
    TPoint LastMouse;
};
