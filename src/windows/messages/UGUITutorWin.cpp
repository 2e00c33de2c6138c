// The pages that teach the player.
#include "windows/messages/UGUITutorWin.h"

#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "gui/UClearPlace.h"
#include "presentation/parts/ULessonPointer.h"
#include "presentation/parts/UPlacesOnScreen.h"

namespace {

/// Places on the screen as lessons number them, clockwise from the top; any other is the top left corner.
TAnchor GetAnchor(int place) {
    constexpr TAnchor anchors[] = {TAnchor::TopCenter,  TAnchor::TopRight, TAnchor::CenterRight, TAnchor::DownRight,
                                   TAnchor::DownCenter, TAnchor::DownLeft, TAnchor::CenterLeft};
    constexpr int first = 2;
    return IsIndexOf(place - first, anchors) ? anchors[place - first] : TAnchor::TopLeft;
}

constexpr int BelowBars = 78;

/// Clear of the bars, the flag and the panels at the edges.
int GetShift(TAnchor anchor) {
    constexpr int belowFlag = 122, aboveMinimap = -58, abovePanels = -224;
    if (anchor == TAnchor::TopLeft) return belowFlag;
    const int row = static_cast<int>(anchor) / 3;
    return row == 0 ? BelowBars : row == 2 ? abovePanels : anchor == TAnchor::CenterLeft ? aboveMinimap : 0;
}

/// For which all else must rest before it moves, so that it doesn't follow what opens and closes at once.
constexpr int FramesOfRest = 3;

bool IsLesson(const TGameEvent* message) {
    return message && message->SubType == MessageType::PopUpText;
}

const TGameEvent* GetLesson() {
    const TGameEvent* message = Screen.Selection.Message;
    return IsLesson(message) ? message : nullptr;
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

TRect GetPlaceOf(const TLessonPointer& pointer) {
    return {pointer.X, pointer.Y, pointer.X + PictureWidth(pointer.Picture),
            pointer.Y + PictureHeight(pointer.Picture)};
}

/// An arrow on the map lies below the panels of the selected force: the one that covers it.
std::optional<TRect> FindPanelOver(const TLessonPointer& pointer) {
    for (const TGameState state : {stGUIStackPanel, stGUIInspector}) {
        const TZekMainForm* panel = Windows.FindOpenForm(state);
        if (panel && DoMeet(GetPlaceOf(pointer), panel->GetPlaceOnScreen())) return panel->GetPlaceOnScreen();
    }
    return std::nullopt;
}

} // namespace

TGUITutorWin::TGUITutorWin() : TGUIWindow("GUITutorWin") {
    SetHint("btnLeft", "$strPrevLesson");
    SetHint("btnRight", "$strNextLesson");
    OnClick("btnLeft", [this] { TurnPage(GetPrevMessage); });
    OnClick("btnRight", [this] { TurnPage(GetNextMessage); });
    OnClick("btnClose", TellWhereLessonIs);
    if (auto* text = Find<TZekLabel>("lbText")) text->HasParagraphs = true;
    // The mouse reaches what it points at.
    if (auto* pointer = Find<TZekGraphicButton>("btnExtraImage")) pointer->ButtonUID = NoUID;
    for (std::string_view side : {"Top", "Right", "Bottom", "Left"}) {
        auto* arrow = Find<TZekGraphicButton>(Concat("btnArrow", side));
        if (!arrow) continue;
        OnClick(*arrow, [this, place = std::abs(arrow->DatasetIdx)] {
            PlaySoftTick();
            FramesToSettle = 0;
            Place = place;
            PutAt(GetHome());
        });
    }
}

void TGUITutorWin::OnOpen() {
    Update();
    if (const TGameEvent* lesson = GetLesson()) ScrollToPointedPlace(lesson->Name1);
}

void TGUITutorWin::Init() {
    IsBesideWindow = false;
    Around = {ListPanelsOnMap(), GetSelGroup()};
    if (const TGameEvent* lesson = GetLesson()) Place = StrToIntDef(lesson->Name3, 0);
    FramesToSettle = FramesOfRest;
    WaysBefore = ListWays();
    // In a tutorial it is read beside the window that it speaks of, and can be moved aside. The task of a campaign
    // stays below the lists.
    constexpr int belowWindows = 105, aboveWindows = 115;
    const int layer = GameSim->IsTutorial ? aboveWindows : belowWindows;
    Root->SetLayer(layer);
    for (TZekDxComponent* widget : Root->GetWidgets()) widget->SetLayer(layer);
    // What points at the map lies on it, below all panels.
    constexpr int onMap = 90;
    if (auto* pointer = Find<TZekGraphicButton>("btnExtraImage")) {
        const TGameEvent* lesson = GetLesson();
        pointer->LevelOffset = lesson && PointsAtMap(lesson->Name1) ? onMap - layer : 0;
    }
}

/// What a window tells stands at its top and on its left; the lesson waits in the other corner, and comes back.
void TGUITutorWin::MakeWayForWindow() {
    const TGameEvent* lesson = GetLesson();
    const bool isOpen = GameSim->IsTutorial && IsLargeWindowOpen();
    if (!lesson || isOpen == IsBesideWindow) return;
    IsBesideWindow = isOpen;
    if (isOpen)
        PutAt({RenderInfos.ScreenWidth - Root->Width, RenderInfos.ScreenHeight - Root->Height});
    else
        FramesToSettle = FramesOfRest;
}

/// When a panel opens or closes, or another force is chosen, it finds a new place as soon as that and the map are at
/// rest. It never follows the map that the player scrolls.
void TGUITutorWin::WatchSurroundings() {
    TSurroundings now{ListPanelsOnMap(), GetSelGroup()};
    if (now != Around) HasRevealed = false;
    if (now != Around || (FramesToSettle > 0 && RenderInfos.ViewMoved)) FramesToSettle = FramesOfRest;
    Around = std::move(now);
    if (FramesToSettle == 0 || --FramesToSettle > 0) return;
    StepAside();
    if (!HasRevealed) RevealGoal();
}

/// Scrolls the map until what the pointer means comes out from behind the panels of the force: once, so that the player
/// can scroll it back, and never while he holds something.
void TGUITutorWin::RevealGoal() {
    const auto pointer = FindPointer();
    const auto panel = pointer && pointer->OnMap ? FindPanelOver(*pointer) : std::nullopt;
    if (!panel) return;
    FramesToSettle = FramesOfRest;
    if (RenderInfos.LeftDown) return;
    HasRevealed = true;
    // The panels lie in the lower right corner.
    constexpr int margin = 16;
    const TRect place = GetPlaceOf(*pointer);
    const int left = place.Right + margin - panel->Left, up = place.Bottom + margin - panel->Top;
    const bool goesUp = up < left && place.Top - up > BelowBars + margin;
    const auto onMap = [](int pixels) { return pixels * 100 / RenderInfos.Zoom; };
    Screen.Map.Jump = {
        .Middle = {RenderInfos.CentreX + (goesUp ? 0 : onMap(left)), RenderInfos.CentreY + (goesUp ? onMap(up) : 0)}};
}

/// As little as can be, so that the panels, his forces and what the pointer means can be seen.
void TGUITutorWin::StepAside() {
    const TGameEvent* lesson = GetLesson();
    if (!lesson || IsBesideWindow) return;
    std::vector<TRect> others = ListCounters();
    // The head of a panel, with its title or its tabs, counts besides the whole.
    constexpr int head = 32;
    for (const TRect& panel : Around.Panels)
        others.insert(others.end(), {panel, {panel.Left, panel.Top, panel.Right, panel.Top + head}});
    // What is in hand, and where it shall go, must be seen whatever else lies below.
    constexpr int weight = 3;
    const TGroup* selected = GetSelGroup();
    const auto goal = FindPointedPlace(lesson->Name1);
    // Where the player has put it, he has seen what lies below.
    if (!goal && Place == StrToIntDef(lesson->Name3, 0))
        for (const TRect& land : FindNamedLands(GetLocalString(lesson->Body))) others.push_back(land);
    for (const auto& important : {goal, selected ? FindCounter(*selected) : std::nullopt})
        if (important) others.insert(others.end(), weight, *important);
    // The rim that its shadow falls on covers nothing.
    constexpr int shadow = 12;
    const TPoint home = GetHome();
    const TRect wanted{home.X + shadow, home.Y + shadow, home.X + Root->Width - shadow, home.Y + Root->Height - shadow};
    const TRect bounds{0, BelowBars + shadow, RenderInfos.ScreenWidth, RenderInfos.ScreenHeight};
    const TRect place = FindClearPlace(wanted, bounds, others);
    PutAt({place.Left - shadow, place.Top - shadow});
}

/// Where the lesson or the player wants it.
TPoint TGUITutorWin::GetHome() const {
    const TAnchor anchor = GetAnchor(Place);
    const int column = static_cast<int>(anchor) % 3, row = static_cast<int>(anchor) / 3;
    return {column * (RenderInfos.ScreenWidth - Root->Width) / 2,
            row * (RenderInfos.ScreenHeight - Root->Height) / 2 + GetShift(anchor)};
}

void TGUITutorWin::PutAt(TPoint place) const {
    Root->Anchor = TAnchor::TopLeft;
    Root->Left = Root->Top = 0;
    Root->OffsetX = place.X;
    Root->OffsetY = place.Y;
}

void TGUITutorWin::Fill() {
    const TGameEvent* lesson = GetLesson();
    if (!lesson) return;
    FoldEmptyPaper(*lesson);
    SetText("lbTitle", GetLocalString(lesson->Title));
    SetText("lbText", GetLocalString(lesson->Body));
    const auto allow = [&](std::string_view name, const TGameEvent* neighbour) {
        if (auto* button = Find<TZekGraphicButton>(name))
            IsLesson(neighbour) ? button->ShowNormal() : button->ShowDisabled();
    };
    allow("btnLeft", GetPrevMessage(*lesson));
    allow("btnRight", GetNextMessage(*lesson));
    StepAside();
}

/// The page covers no more of the map than its text needs, or the longest of those that it leads to: their buttons stay
/// below the mouse.
void TGUITutorWin::FoldEmptyPaper(const TGameEvent& lesson) const {
    auto* text = Find<TZekLabel>("lbText");
    if (!text) return;
    const TGameEvent* page = &lesson;
    while (IsLesson(GetPrevMessage(*page))) page = GetPrevMessage(*page);
    int used = 0;
    for (; IsLesson(page); page = GetNextMessage(*page)) {
        text->SetCaption(GetLocalString(page->Body));
        used = std::max(used, std::min(text->GetTextHeight(), text->Height));
    }
    Root->FitPicture();
    Root->SetFold({text->Top + used, text->Height - used});
}

/// Once the force has its orders, the arrow would point at an empty spot.
std::optional<TLessonPointer> TGUITutorWin::FindPointer() const {
    const TGameEvent* lesson = GetLesson();
    const bool isDone = lesson && PointsAtMap(lesson->Name1) && ListWays() != WaysBefore;
    return lesson && !isDone ? ReadLessonPointer(lesson->Name1) : std::nullopt;
}

void TGUITutorWin::PlacePointer() const {
    auto* image = Find<TZekGraphicButton>("btnExtraImage");
    if (!image) return;
    const auto pointer = FindPointer();
    image->SetAllImages(pointer ? pointer->Picture : "blank");
    if (!pointer) return;
    image->Left = pointer->X - std::max(Root->AbsoluteX, 0);
    image->Top = pointer->Y - std::max(Root->AbsoluteY, 0);
}

void TGUITutorWin::TurnPage(const TGameEvent* (*neighbour)(const TGameEvent&)) {
    const TGameEvent* lesson = GetLesson();
    const TGameEvent* next = lesson ? neighbour(*lesson) : nullptr;
    if (!IsLesson(next)) return;
    PlaySoftTick();
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (message == next) message->Dismissed = true; // it is read now
    Display().RefreshWindow("TGUIMsgIcons");
    Screen.Selection.Message = next;
    Reset();
    OnOpen();
}
