// The pages of the tutorial.
#include "windows/hud/UGUITutorWin.h"

#include "commands/USelection.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"

namespace {

/// Places on the screen as lessons number them, clockwise from the top; any other is the top left corner.
TAnchor GetAnchor(int place) {
    constexpr TAnchor anchors[] = {TAnchor::TopCenter,  TAnchor::TopRight, TAnchor::CenterRight, TAnchor::DownRight,
                                   TAnchor::DownCenter, TAnchor::DownLeft, TAnchor::CenterLeft};
    constexpr int first = 2;
    return IsIndexOf(place - first, anchors) ? anchors[place - first] : TAnchor::TopLeft;
}

/// Clear of the bars and panels at the edges.
int GetShift(TAnchor anchor) {
    constexpr int belowBars = 56, abovePanels = -224;
    const int row = static_cast<int>(anchor) / 3;
    return row == 0 ? belowBars : row == 2 ? abovePanels : 0;
}

const TGameEvent* GetLesson() {
    const TGameEvent* message = Screen.Selection.Message;
    return message && message->SubType == MessageType::PopUpText ? message : nullptr;
}

bool IsLesson(const TGameEvent* message) {
    return message && message->SubType == MessageType::PopUpText;
}

/// "Picture x y": from the right and the bottom when below 0. "Picture x y MAP": a point of the map.
struct TPointer {
    std::string Picture;
    int X = 0, Y = 0;
};

std::optional<TPointer> ReadPointer(const std::string& text) {
    const Lines words = SplitToList(text, ' ');
    if (words.size() < 3) return std::nullopt;
    TPointer pointer{words[0], StrToIntDef(words[1], 0), StrToIntDef(words[2], 0)};
    const TRenderInfos& view = RenderInfos;
    if (words.size() > 3 && SameText(words[3], "MAP")) {
        const auto onScreen = [&](int place, int offset) {
            return Round((place + offset) * view.Zoom / 100.0) + view.Zoom - 100;
        };
        pointer.X = onScreen(pointer.X, view.OffsetX);
        pointer.Y = onScreen(pointer.Y, view.OffsetY);
    } else {
        if (pointer.X < 0) pointer.X += view.ScreenWidth;
        if (pointer.Y < 0) pointer.Y += view.ScreenHeight;
    }
    return pointer;
}

} // namespace

TGUITutorWin::TGUITutorWin() : TGUIWindow("GUITutorWin") {
    SetHint("btnLeft", "$strPrevLesson");
    SetHint("btnRight", "$strNextLesson");
    OnClick("btnLeft", [this] { TurnPage(GetPrevMessage); });
    OnClick("btnRight", [this] { TurnPage(GetNextMessage); });
    for (std::string_view side : {"Top", "Right", "Bottom", "Left"}) {
        auto* arrow = Find<TZekGraphicButton>(Concat("btnArrow", side));
        if (!arrow) continue;
        OnClick(*arrow, [this, place = std::abs(arrow->DatasetIdx)] {
            Display().PlaySound("$sndGUIObjSmallClick");
            MoveTo(place);
        });
    }
}

void TGUITutorWin::Init() {
    if (const TGameEvent* lesson = GetLesson()) MoveTo(StrToIntDef(lesson->Name3, 0));
}

void TGUITutorWin::MoveTo(int place) {
    Root->Anchor = GetAnchor(place);
    Root->Left = Root->Top = Root->OffsetX = 0;
    Root->OffsetY = GetShift(Root->Anchor);
}

void TGUITutorWin::Fill() {
    const TGameEvent* lesson = GetLesson();
    if (!lesson) return;
    SetText("lbTitle", GetLocalString(lesson->Title));
    SetText("lbText", GetLocalString(lesson->Body));
    const auto allow = [&](std::string_view name, const TGameEvent* neighbour) {
        if (auto* button = Find<TZekGraphicButton>(name))
            IsLesson(neighbour) ? button->ShowNormal() : button->ShowDisabled();
    };
    allow("btnLeft", GetPrevMessage(*lesson));
    allow("btnRight", GetNextMessage(*lesson));
}

void TGUITutorWin::PlacePointer() const {
    auto* image = Find<TZekGraphicButton>("btnExtraImage");
    if (!image) return;
    const TGameEvent* lesson = GetLesson();
    const auto pointer = lesson ? ReadPointer(lesson->Name1) : std::nullopt;
    image->SetAllImages(pointer ? pointer->Picture : "blank");
    if (!pointer) return;
    image->Left = pointer->X - std::max(Root->AbsoluteX, 0);
    image->Top = pointer->Y - std::max(Root->AbsoluteY, 0);
}

void TGUITutorWin::TurnPage(const TGameEvent* (*neighbour)(const TGameEvent&)) {
    const TGameEvent* lesson = GetLesson();
    const TGameEvent* next = lesson ? neighbour(*lesson) : nullptr;
    if (!IsLesson(next)) return;
    Display().PlaySound("$sndGUIObjSmallClick");
    Screen.Selection.Message = next;
    Reset();
    Update();
}
