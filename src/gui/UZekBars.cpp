// Scrolling a list, sliding to a value, and dragging a window.
#include "gui/UZekBars.h"

#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "gui/UZekMainForm.h"

#include <algorithm>

namespace {

/// value * length / range, rounded; 0 where there is nothing to choose.
int Scaled(int value, int length, int range) {
    return length > 0 && range > 0 ? Round(static_cast<double>(value) * length / range) : 0;
}

/// The looks of a button by the ends of their keys.
bool ReadButtonKey(TZekGraphicButton& button, std::string_view prefix, std::string_view key, std::string_view value) {
    if (!key.starts_with(prefix)) return false;
    const std::string_view look = key.substr(prefix.size());
    if (look == "defaultimage")
        button.SetDefaultImage(value);
    else if (look == "overimage")
        button.SetOverImage(value);
    else if (look == "downimage")
        button.SetDownImage(value);
    else if (look == "disaimage")
        button.SetDisabledImage(value);
    return true;
}

} // namespace

bool TPress::Check(bool over) {
    if (!RenderInfos.LeftDown)
        Began = false;
    else if (!Held)
        Began = over && RenderInfos.PressedUID == RenderInfos.HoveredUID;
    Held = RenderInfos.LeftDown;
    return Began;
}

// --- Scroll bar

TZekScrollBar::TZekScrollBar() {
    UpArrow.OnClick = [this](TZekDxComponent&) { Raise(Form->OnScrollUp, *Form); };
    DownArrow.OnClick = [this](TZekDxComponent&) { Raise(Form->OnScrollDown, *Form); };
    // Over the background, which would take their clicks.
    for (TZekGraphicButton* button : {&UpArrow, &DownArrow, &Cursor}) button->LevelOffset = 1;
}

void TZekScrollBar::ReadKey(std::string_view key, std::string_view value) {
    if (key == "kind")
        Vertical = value != "sbHorizontal";
    else if (key == "scrollbarbgimage")
        Background.SetImage(value);
    else if (!ReadButtonKey(UpArrow, "uparrow", key, value) && !ReadButtonKey(DownArrow, "downarrow", key, value) &&
             !ReadButtonKey(Cursor, "cursor", key, value))
        TZekDxComponent::ReadKey(key, value);
}

bool TZekScrollBar::CanScroll() const {
    return Form->RowCount > Form->VisibleRows;
}

int TZekScrollBar::Along(int across, int down) const {
    return Vertical ? down : across;
}

int TZekScrollBar::GetTrackStart() const {
    return Along(DownArrow.Width, DownArrow.Height);
}

int TZekScrollBar::GetCursorLength() const {
    return Along(Cursor.Width, Cursor.Height - Cursor.Fold.Height);
}

int TZekScrollBar::GetTrackLength() const {
    return Along(Width, Height) - 2 * GetTrackStart() - GetCursorLength();
}

/// Upright bars only: pictures have no other folds.
void TZekScrollBar::FoldParts() {
    if (!Vertical) return;
    const auto shorten = [](int picture, int wanted) { return TFold{wanted / 2, std::max(picture - wanted, 0)}; };
    const int track = Height - 2 * GetTrackStart(), leastCursor = 2 * Cursor.Width;
    Cursor.Fold = shorten(Cursor.Height, std::max(Scaled(Form->VisibleRows, track, Form->RowCount), leastCursor));
    Background.Fold = shorten(Background.Height, Height);
}

void TZekScrollBar::CheckMouse() {
    const bool onCursor = RenderInfos.HoveredUID == Cursor.ButtonUID;
    const bool onTrack = Background.HasImage() ? RenderInfos.HoveredUID == Background.ImageUID
                                               : RenderInfos.HoveredThingUID == GetFormUID() && IsMouseInside();
    SetMouseOver(onTrack);

    const bool held = Press.Check(onCursor || onTrack) && (onCursor || onTrack);
    if (!held) {
        if (std::exchange(Dragging, false)) Raise(Form->OnUpdate, *Form);
        return;
    }
    const TPoint mouse = GetMouse();
    if (!std::exchange(Dragging, true)) {
        Grab = onCursor ? Along(mouse.X - Cursor.AbsoluteX, mouse.Y - Cursor.AbsoluteY) : GetCursorLength() / 2;
        if (onTrack) Raise(OnClick, *this);
    }
    DragTo(Along(mouse.X - AbsoluteX, mouse.Y - AbsoluteY) - Grab - GetTrackStart());
}

void TZekScrollBar::DragTo(int pixels) {
    const int length = GetTrackLength();
    // The middle of a long cursor can't reach the ends of the track, but a click there does.
    if (Cursor.Fold.Height > 0) pixels = Clamp(pixels, 0, std::max(length, 0));
    if (pixels < 0 || pixels > length) return;
    CursorPlace = pixels;
    const int row = Scaled(pixels, Form->RowCount - Form->VisibleRows, length);
    if (row == Form->ScrollPos) return;
    Form->SetScrollPos(row);
    Raise(Form->OnUpdate, *Form);
}

void TZekScrollBar::PlaceParts() {
    const int end = Along(Width - DownArrow.Width, Height - DownArrow.Height);
    // A dragged cursor stays with the mouse, between the places of the rows.
    if (!Dragging) CursorPlace = Scaled(Form->ScrollPos, GetTrackLength(), Form->RowCount - Form->VisibleRows);
    (Vertical ? DownArrow.Top : DownArrow.Left) = end;
    (Vertical ? Cursor.Top : Cursor.Left) = GetTrackStart() + CursorPlace;
}

void TZekScrollBar::Export(TListThings& list) {
    if (!CanScroll()) return;
    CalcAbsolutePos();
    FoldParts();
    CheckMouse();
    TakeThing(list);
    PlaceParts();
    Background.Hint = UpArrow.Hint = DownArrow.Hint = Cursor.Hint = Hint;
    DrawPart(Background, list);
    DrawPart(UpArrow, list);
    DrawPart(DownArrow, list);
    DrawPart(Cursor, list);
}

// --- Track bar

TZekTrackBar::TZekTrackBar() {
    Cursor.LevelOffset = 2;
}

void TZekTrackBar::ReadKey(std::string_view key, std::string_view value) {
    constexpr int Most = 1'000'000'000; // so that Max - Min is a number too
    const auto readValue = [value] { return Clamp(SafeStrToInt(value), -Most, Most); };
    if (key == "trackbarimage")
        TrackImage = value;
    else if (key == "linecolor")
        LineColor = StrToRGBA(value);
    else if (key == "linesize")
        LineSize = SafeStrToInt(value);
    else if (key == "min")
        Min = readValue();
    else if (key == "max")
        Max = readValue();
    else if (key == "frequency")
        Frequency = readValue();
    else if (key == "pagesize")
        PageSize = readValue();
    else if (key == "orientation")
        Vertical = value == "trVertical";
    else if (key == "tickmarks")
        TickMarks = value == "tmBottomRight" ? Ticks::Bottom : value == "tmTopLeft" ? Ticks::Top : Ticks::Both;
    else if (!ReadButtonKey(Cursor, "cursor", key, value))
        TZekDxComponent::ReadKey(key, value);
}

void TZekTrackBar::SetPosition(int value) {
    if (value == Value) return;
    Value = Clamp(value, Min, Max);
    Raise(OnChange, *this);
}

void TZekTrackBar::SetMin(int value) {
    Min = std::min(value, Max - 1);
    Frequency = std::min(Frequency, Max - Min);
}

void TZekTrackBar::SetMax(int value) {
    Max = std::max(value, Min + 1);
    Frequency = std::min(Frequency, Max - Min);
}

bool TZekTrackBar::CheckOver() const {
    if (RenderInfos.HoveredUID == GetFormUID()) return IsMouseInside();
    return RenderInfos.HoveredUID == Cursor.ButtonUID;
}

void TZekTrackBar::Step(int wheelDelta) {
    if (CheckOver()) Move(wheelDelta > 0 ? Value + PageSize : Value - PageSize);
}

void TZekTrackBar::Move(int value) {
    if (value == Value) return;
    SetPosition(value);
    Raise(Form->OnUpdate, *Form);
}

/// A quick mouse may leave the bar before its end is reached, so the cursor follows as long as the button is held.
void TZekTrackBar::CheckMouse() {
    const bool over = CheckOver();
    SetMouseOver(over);
    const bool held = Press.Check(over);
    if (Vertical) return;

    const int length = Width - Cursor.Width, place = GetMouse().X - AbsoluteX;
    const auto valueAt = [&](int pixels) { return Clamp(Min + Scaled(pixels, Max - Min, length), Min, Max); };
    if (over && place >= 0 && place <= length) HoverValue = valueAt(place);
    if (!held) {
        Dragging = false;
        return;
    }
    if (!std::exchange(Dragging, true))
        Grab = RenderInfos.HoveredUID == Cursor.ButtonUID ? GetMouse().X - Cursor.AbsoluteX : 0;
    if (length > 0) Move(valueAt(std::clamp(place - Grab, 0, length)));
}

void TZekTrackBar::DrawTicks(TThing& thing) const {
    constexpr int LeastStep = 5;
    const int steps = Frequency > 0 ? (Max - Min) / Frequency : 0;
    if (LineSize <= 0 || steps <= 0) return;
    const int margin = Cursor.Width / 2, tick = Cursor.Height / 3;
    const int step = std::max((Width - 2 * margin) / steps, LeastStep);
    const int left = AbsoluteX - thing.X, top = AbsoluteY - thing.Y, bottom = top + Height;
    for (int x = left + margin; x < left + Width; x += step) {
        if (TickMarks != Ticks::Top) thing.AddLine(x, bottom - tick, x, bottom, LineColor);
        if (TickMarks != Ticks::Bottom) thing.AddLine(x, top, x, top + tick, LineColor);
    }
}

void TZekTrackBar::PlaceCursor() {
    Cursor.Left = Scaled(Clamp(Value, Min, Max) - Min, Width - Cursor.Width, Max - Min);
    const int below = Height - Cursor.Height;
    Cursor.Top = TickMarks == Ticks::Bottom ? 0 : TickMarks == Ticks::Top ? below : below / 2;
    Cursor.Hint = Hint.empty() ? std::to_string(Value) : Hint;
}

void TZekTrackBar::Export(TListThings& list) {
    CalcAbsolutePos();
    CheckMouse();
    if (MouseOver) {
        Raise(OnHover, *this);
        if (!Cursor.MouseOver) ShowHint(list, SecondHint.empty() ? Hint : SecondHint);
    }

    TThing& thing = TakeThing(list);
    if (TrackImage != NoPicture)
        thing.AddImage(TrackImage, AbsoluteX - thing.X, AbsoluteY - thing.Y, {.HasEvent = true, .UID = GetFormUID()});
    if (Vertical) return;
    DrawTicks(thing);
    PlaceCursor();
    DrawPart(Cursor, list);
}

// --- Grip bar

void TZekGripBar::Export(TListThings& list) {
    CalcAbsolutePos();
    const bool over = RenderInfos.HoveredUID == GetFormUID() && IsMouseInside();
    SetMouseOver(over);
    // A quick mouse may leave the grip before the window has followed it.
    if (Press.Check(over))
        Drag();
    else if (std::exchange(Dragging, false))
        Drop();
    if (over) ShowHint(list, Hint);
}

void TZekGripBar::Drag() {
    const TPoint mouse = GetMouse();
    if (!std::exchange(Dragging, true)) {
        Form->Anchor = TAnchor::TopLeft;
        Form->Left = Form->AbsoluteX - Form->OffsetX;
        Form->Top = Form->AbsoluteY - Form->OffsetY;
        Form->DragShiftX = Form->DragShiftY = 0;
        LastMouse = mouse;
    }
    Form->DragShiftX += mouse.X - LastMouse.X;
    Form->DragShiftY += mouse.Y - LastMouse.Y;
    LastMouse = mouse;
    if (const TDragEvent handler = Form->OnDrag) handler(*Form, {Form->DragShiftX, Form->DragShiftY}, mouse);
}

void TZekGripBar::Drop() {
    Form->Left += std::exchange(Form->DragShiftX, 0);
    Form->Top += std::exchange(Form->DragShiftY, 0);
    for (const int uid : Form->LinkedForms) {
        TZekMainForm* linked = Widgets.GetFormByUID(uid);
        if (!linked) continue;
        linked->Anchor = TAnchor::TopLeft;
        linked->Left = Form->Left;
        linked->Top = Form->Top;
    }
}
