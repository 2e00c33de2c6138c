// The pages that teach the player.
#include "windows/hud/UGUITutorWin.h"

#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/states/LargeWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "presentation/parts/ULessonPointer.h"

namespace {

/// Places on the screen as lessons number them, clockwise from the top; any other is the top left corner.
TAnchor GetAnchor(int place) {
    constexpr TAnchor anchors[] = {TAnchor::TopCenter,  TAnchor::TopRight, TAnchor::CenterRight, TAnchor::DownRight,
                                   TAnchor::DownCenter, TAnchor::DownLeft, TAnchor::CenterLeft};
    constexpr int first = 2;
    return IsIndexOf(place - first, anchors) ? anchors[place - first] : TAnchor::TopLeft;
}

/// Clear of the bars, the flag and the panels at the edges.
int GetShift(TAnchor anchor) {
    constexpr int belowFlag = 122, belowBars = 78, aboveMinimap = -58, abovePanels = -224;
    if (anchor == TAnchor::TopLeft) return belowFlag;
    const int row = static_cast<int>(anchor) / 3;
    return row == 0 ? belowBars : row == 2 ? abovePanels : anchor == TAnchor::CenterLeft ? aboveMinimap : 0;
}

/// In which the map may still move.
constexpr int FramesOfMap = 20;

const TGameEvent* GetLesson() {
    const TGameEvent* message = Screen.Selection.Message;
    return message && message->SubType == MessageType::PopUpText ? message : nullptr;
}

/// From where to where his forces go.
std::vector<TPoint> ListWays() {
    std::vector<TPoint> ways;
    for (const TGroup* group : GameSim->PlayerFaction->Groups)
        ways.push_back({group->StartSubSpace, group->EndSubSpace});
    return ways;
}

bool PointsAtMap(std::string_view pointer) {
    return pointer.ends_with("MAP");
}

/// Whether the page would lie over what the pointer means, a town or a force.
bool Covers(const TZekMainForm& page, int place, const TLessonPointer& pointer) {
    constexpr int around = 60;
    const TAnchor anchor = GetAnchor(place);
    const int column = static_cast<int>(anchor) % 3, row = static_cast<int>(anchor) / 3;
    const int left = column * (RenderInfos.ScreenWidth - page.Width) / 2,
              top = row * (RenderInfos.ScreenHeight - page.Height) / 2 + GetShift(anchor);
    return pointer.X + around > left && pointer.X - around < left + page.Width && pointer.Y + around > top &&
           pointer.Y - around < top + page.Height;
}

/// An arrow on the map that the panels of the selected force would cover lies below them.
bool IsBehindPanel(const TLessonPointer& pointer) {
    const int right = pointer.X + PictureWidth(pointer.Picture), bottom = pointer.Y + PictureHeight(pointer.Picture);
    return std::ranges::any_of(std::array{stGUIStackPanel, stGUIInspector}, [&](TGameState state) {
        const TGUIWindow* window = GameStates.IsInState(state) ? Windows.Find(state) : nullptr;
        const TZekMainForm* root = window ? window->GetRoot() : nullptr;
        return root && right > root->AbsoluteX && pointer.X < root->AbsoluteX + root->Width &&
               bottom > root->AbsoluteY && pointer.Y < root->AbsoluteY + root->Height;
    });
}

bool IsLesson(const TGameEvent* message) {
    return message && message->SubType == MessageType::PopUpText;
}

} // namespace

TGUITutorWin::TGUITutorWin() : TGUIWindow("GUITutorWin") {
    SetHint("btnLeft", "$strPrevLesson");
    SetHint("btnRight", "$strNextLesson");
    OnClick("btnLeft", [this] { TurnPage(GetPrevMessage); });
    OnClick("btnRight", [this] { TurnPage(GetNextMessage); });
    // The mouse reaches what it points at.
    if (auto* pointer = Find<TZekGraphicButton>("btnExtraImage")) pointer->ButtonUID = NoUID;
    for (std::string_view side : {"Top", "Right", "Bottom", "Left"}) {
        auto* arrow = Find<TZekGraphicButton>(Concat("btnArrow", side));
        if (!arrow) continue;
        OnClick(*arrow, [this, place = std::abs(arrow->DatasetIdx)] {
            PlaySoftTick();
            FramesToSettle = 0;
            MoveTo(place);
        });
    }
}

void TGUITutorWin::Init() {
    IsBesideWindow = false;
    if (const TGameEvent* lesson = GetLesson()) MoveTo(StrToIntDef(lesson->Name3, 0));
    WaysBefore = ListWays();
    FramesToSettle = FramesOfMap;
    // In a tutorial it is read beside the window that it speaks of, and can be moved aside. The task of a campaign
    // stays below the lists.
    constexpr int belowWindows = 105, aboveWindows = 115;
    const int layer = GameSim->IsTutorial ? aboveWindows : belowWindows;
    Root->SetLayer(layer);
    for (TZekDxComponent* widget : Root->GetWidgets()) widget->SetLayer(layer);
    // What points at the map lies on it, below all panels.
    constexpr int onMap = 90;
    if (auto* pointer = Find<TZekGraphicButton>("btnExtraImage"))
        if (const TGameEvent* lesson = GetLesson(); lesson && PointsAtMap(lesson->Name1)) pointer->SetLayer(onMap);
}

/// What a window tells stands at its top and on its left; the lesson waits in the other corner, and comes back.
void TGUITutorWin::MakeWayForWindow() {
    const TGameEvent* lesson = GetLesson();
    const bool isOpen = GameSim->IsTutorial && IsLargeWindowOpen();
    if (!lesson || isOpen == IsBesideWindow) return;
    constexpr int bottomRight = 5;
    IsBesideWindow = isOpen;
    MoveTo(isOpen ? bottomRight : StrToIntDef(lesson->Name3, 0));
    if (!isOpen) FramesToSettle = FramesOfMap;
}

/// The map may still be on its way to what the lesson speaks of.
void TGUITutorWin::ClearTheView() {
    const TGameEvent* lesson = GetLesson();
    if (FramesToSettle == 0 || !lesson || !PointsAtMap(lesson->Name1)) return;
    --FramesToSettle;
    const auto pointer = ReadLessonPointer(lesson->Name1);
    const int wanted = StrToIntDef(lesson->Name3, 0);
    if (!pointer || !Covers(*Root, wanted, *pointer)) return;
    constexpr int top = 2, right = 4, left = 8;
    for (const int place : {top, left, right})
        if (!Covers(*Root, place, *pointer)) return MoveTo(place);
}

void TGUITutorWin::MoveTo(int place) {
    Root->Anchor = GetAnchor(place);
    Root->Left = Root->Top = Root->OffsetX = 0;
    const bool isAtBottom = static_cast<int>(Root->Anchor) / 3 == 2;
    Root->OffsetY = IsBesideWindow && isAtBottom ? 0 : GetShift(Root->Anchor);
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
    // Once the force has its orders, the arrow would point at an empty spot.
    const bool isDone = lesson && PointsAtMap(lesson->Name1) && ListWays() != WaysBefore;
    const auto pointer = lesson && !isDone ? ReadLessonPointer(lesson->Name1) : std::nullopt;
    const bool isHidden = !pointer || (PointsAtMap(lesson->Name1) && IsBehindPanel(*pointer));
    image->SetAllImages(isHidden ? "blank" : pointer->Picture);
    if (isHidden) return;
    image->Left = pointer->X - std::max(Root->AbsoluteX, 0);
    image->Top = pointer->Y - std::max(Root->AbsoluteY, 0);
}

void TGUITutorWin::TurnPage(const TGameEvent* (*neighbour)(const TGameEvent&)) {
    const TGameEvent* lesson = GetLesson();
    const TGameEvent* next = lesson ? neighbour(*lesson) : nullptr;
    if (!IsLesson(next)) return;
    PlaySoftTick();
    Screen.Selection.Message = next;
    Reset();
    Update();
}
