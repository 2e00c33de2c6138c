// What a frame is made of, and what presses, releases and moves of the mouse mean for the things in it.
#include "shell/UDataParser.h"

#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/clicks/UDrops.h"
#include "commands/clicks/UMapClicks.h"
#include "commands/forces/UNextForce.h"
#include "commands/forces/USendingForces.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "drawing/UTooltips.h"
#include "factions/UFaction.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "game/UCounterSize.h"
#include "game/UGameSim.h"
#include "gui/UClearPlace.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekDxComponents.h"
#include "gui/UZekMainForm.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"

namespace {

using platform::MouseButton;

constexpr int ExportStopwatch = 9;
constexpr int StepsBeforeADrag = 10; ///< map units that the mouse must be passed by
constexpr int ClickReach = 10;       ///< pixels: who has moved the mouse farther has dragged the map

bool IsFartherThan(TPoint from, TPoint to, int distance) {
    return std::abs(to.X - from.X) > distance || std::abs(to.Y - from.Y) > distance;
}

/// The counter in the player's hand has the topmost level already, and zooms with the map as before.
bool IsOfMap(const TThing& thing) {
    return IsMapLayer(thing.Level) || thing.Level == Level::Dragged;
}

TSize SizeOnScreen(const TThing& thing) {
    if (!Media) return {};
    const std::string& picture =
        thing.Picture == NoPicture && !thing.Slaves.empty() ? thing.Slaves.front().Picture : thing.Picture;
    const int scale = &picture == &thing.Picture && IsOfMap(thing) ? RenderInfos.Zoom : NaturalSize;
    return {Media->GetImageWidth(picture) * scale / 100, Media->GetImageHeight(picture) * scale / 100};
}

/// As things of that zoom count it.
TPoint GetMousePlace(int zoom = NaturalSize) {
    return {MulDiv(RenderInfos.MouseX, NaturalSize, zoom), MulDiv(RenderInfos.MouseY, NaturalSize, zoom)};
}

/// While a button is held, the mouse counts beyond the window too.
bool IsMouseInWindow() {
    const auto [x, y] = GetMousePlace();
    return x >= 0 && y >= 0 && x < RenderInfos.ScreenWidth && y < RenderInfos.ScreenHeight;
}

bool IsInEconomy() {
    return GameStates.IsInState(stEconomy);
}

/// Closes the window in front, or else lets go of what is selected.
void LetGo() {
    if (GameStates.IsInState(stModelDetail)) {
        GameStates.Show(stModelDetail, false);
        Screen.Selection.DetailModel = nullptr;
    } else if (GameStates.IsInState(stBattleReport)) {
        GameStates.Show(stBattleReport, false);
    } else if (GameStates.IsBattleReportWindowOpen()) {
        GameStates.Show(stGUIAdvBattleReport, false);
    } else {
        Screen.Drag = {};
        UnSelectStructure();
        if (!IsGroupTab(RenderInfos.HoveredName)) UnSelectGameElt();
    }
}

/// The panels of a force that stands low on the screen or at its right would lie on it, and on the beginning of its
/// way.
void KeepClearOfPanels(const TGroup& group) {
    constexpr int gap = 24;
    const TPoint corner = GetGroupPlaces(group).Start;
    const TSize size = GetCounterSize(group.GetKind());
    const TPoint start = RenderInfos.GetPlaceInView(corner),
                 end = RenderInfos.GetPlaceInView({corner.X + size.Width, corner.Y + size.Height});
    TRect counter{start.X, start.Y, end.X, end.Y};
    TPoint shift;
    if (const TZekMainForm* units = Windows.FindOpenForm(stGUIStackPanel)) {
        const TRect place = units->GetPlaceOnScreen();
        if (counter.Bottom > place.Top && counter.Left < place.Right) shift.Y = counter.Bottom - place.Top + gap;
        counter.Top -= shift.Y;
        counter.Bottom -= shift.Y;
    }
    if (const TZekMainForm* details = Windows.FindOpenForm(stGUIInspector)) {
        const TRect place = details->GetPlaceOnScreen();
        if (DoMeet(counter, place)) shift.X = counter.Right - place.Left + gap;
    }
    if (shift == TPoint{}) return;
    const TRect view = RenderInfos.GetViewRect();
    Screen.Map.Jump = {
        .Middle = {(view.Left + view.Right) / 2 + Unzoomed(shift.X), (view.Top + view.Bottom) / 2 + Unzoomed(shift.Y)}};
}

/// In the economic mode a click on the land shows what stands there.
void ClickMap(MouseButton button) {
    if (StickDrop || !IsInEconomy() || GameStates.IsBuildingSubMode()) return;
    if (button == MouseButton::Left) LookAtStructuresOf(Screen.Mouse.HoveredRegion);
    if (button == MouseButton::Right) UnSelectStructure();
}

/// A thing that belongs to a panel can be dropped there only when that is the map.
bool TakesDrop(const TThing& target, const TGameElt& dropped) {
    const auto* panel = dynamic_cast<const TFrontEndElt*>(&target);
    if (!panel) return true;
    return panel->AcceptsDrop(dropped.EltType) &&
           (panel->UID != dropped.FrontEndUID || dropped.FrontEndUID == FrontEndUID("MAINMAP"));
}

/// The number of those who shelter in a town. By the town itself the player drags the map.
bool IsBadgeOfForces(std::string_view picture) {
    return picture.starts_with("CS_Flag_") || picture == "GrpInd_ArmyNumber.png" || picture == "GrpInd_FleetNumber.png";
}

/// The pictures of cards are clear, and lie on their nation's colour also while the player carries them.
void AddGroundOfCard(TListThings& things, const TThing& carried) {
    constexpr int rim = 2;
    const auto* card = dynamic_cast<const TGameElt*>(&carried);
    if (!card || !inoUseNewWindowsCW || card->EltType == EltType::Group) return;
    const TSize size = SizeOnScreen(carried);
    TGameElt& ground = AddPlainGameElt(things, carried.Level - 1, carried.X - rim, carried.Y - rim, NoPicture);
    ground.Zoom = carried.Zoom;
    const TColor nation = GameSim->PlayerFaction->GetColor1();
    ground.AddRectangle(0, 0, size.Width + 2 * rim, size.Height + 2 * rim, GiltColor, GiltColor);
    ground.AddRectangle(rim, rim, size.Width, size.Height, nation, nation);
}

} // namespace

// --- The list of a frame

void TDataParser::Step(TListThings& things) {
    ProfilerStart(ExportStopwatch);
    if (inoUseNewWindowsCW && Screen.TooltipShownFrame + 1 < RenderInfos.FrameCounter)
        GameStates.Show(stGUITooltip, false);
    if (RenderInfos.ViewMoved || RenderInfos.ZoomChanged || RenderInfos.ViewReset) CalcExportedRegions();

    ExportFrontEnds(things);
    TListThings ofTheGame;
    ::ExportData(ofTheGame);
    Widgets.Export(ofTheGame);
    things.Merge(ofTheGame);
    ExportVisibleButtons();
    SetOffWindows(things);
    ProfilerStop(ExportStopwatch);
}

void TDataParser::ExportData(TListThings& things) {
    if (Screen.Drag.EltUID != NoUID) {
        if (TThing* thing = things.FindByUID(Screen.Drag.EltUID, TListThings::Seek::All)) {
            const bool isOfMap = IsOfMap(*thing);
            thing->Dragged = true;
            if (isOfMap) thing->Zoom = NaturalSize;
            const TSize size = SizeOnScreen(*thing);
            const TPoint hold = Grab.X != 0 ? Grab : TPoint{size.Width / 2, size.Height / 2};
            const TPoint mouse = GetMousePlace(thing->Zoom);
            thing->X = mouse.X - hold.X;
            thing->Y = mouse.Y - hold.Y;
            // The topmost level zooms with the map. Panels and their cards keep their size below it.
            thing->Level = isOfMap ? Level::Dragged : Level::Dragged - 1;
            if (!isOfMap) AddGroundOfCard(things, *thing);
        } else {
            Screen.Drag.EltUID = NoUID; // it has gone under the player's hand
        }
    }
    things.Sort();
}

// --- The mouse

void TDataParser::OnMouseDown(int uid, MouseButton button) {
    PressTime = platform::Milliseconds();
    HoldToolTips();
    PressedUID = uid;
    PressPlace = GetMousePlace();
    Grab = {};
    if (!Screen.ExportStarted || Screen.Drag.EltUID != NoUID) return;

    const TThing* thing = Shown->FindByUID(Widgets.FindHeldBy(uid), TListThings::Seek::All);
    if (const auto* elt = dynamic_cast<const TGameElt*>(thing); elt && CanSelectGameElt(*elt)) PickUp(*elt, button);

    const TFrontEndDef* window = IsFrontEndUID(uid) ? FrontEnds.GetFEDByUID(uid, false) : nullptr;
    if (!window || !window->CanBeMoved) return;
    const TPoint mouse = GetMousePlace(window->Zoom);
    Grab = {mouse.X - window->X, mouse.Y - window->Y};
    Screen.Drag.EltUID = uid;
}

void TDataParser::PickUp(const TGameElt& elt, MouseButton button) {
    const bool hadPanel = GameStates.IsInState(stGUIStackPanel);
    const int carried = SelectGameElt(elt);
    PanelOpened = !hadPanel && GameStates.IsInState(stGUIStackPanel);
    // Also who shelters in the town that was clicked: his counter now covers it, and takes the release.
    const TGroup* group = GetSelGroup();
    const bool isChosen = group && group->UID == carried && button == MouseButton::Left;
    if (group && (isChosen || !GameStates.IsInState(stMilitary)) && !GameStates.IsInState(stReplay)) OpenForcePanel();
    const bool isByBadge = IsBadgeOfForces(RenderInfos.HoveredName) && GetCommandedGroup();
    if (carried == NoUID || StickDrop || button != MouseButton::Left || (!isByBadge && !CanDragGameElt(elt))) return;
    TakeHold(isByBadge ? FindFirstToLeave(*GetCommandedGroup())->UID : carried);
}

void TDataParser::TakeHold(int uid) {
    DragStart = {RenderInfos.MapMouseX, RenderInfos.MapMouseY};
    Screen.Drag.Candidate = uid;
    Screen.Drag.ByTab = IsGroupTab(RenderInfos.HoveredName);
}

void TDataParser::OnHover() {
    const TThing* thing = Shown->FindByUID(RenderInfos.HoveredThingUID, TListThings::Seek::All);
    auto& mouse = Screen.Mouse;
    mouse.EltType = EltType::None;
    mouse.Parent = mouse.Supar = NoUID;
    if (const auto* elt = dynamic_cast<const TGameElt*>(thing)) {
        mouse.EltType = elt->EltType;
        mouse.Parent = elt->Parent;
        mouse.Supar = elt->Supar;
    }
    if (!thing)
        FrontEnds.HoveredFrontEnd = FrontEndUID("MAINMAP");
    else
        FrontEnds.HoveredFrontEnd = IsFrontEndUID(thing->UID) ? thing->UID : thing->FrontEndUID;

    auto& drag = Screen.Drag;
    const TPoint place{RenderInfos.MapMouseX, RenderInfos.MapMouseY};
    if (drag.Candidate != NoUID && !RenderInfos.Ctrl && IsFartherThan(DragStart, place, StepsBeforeADrag)) {
        drag.EltUID = std::exchange(drag.Candidate, NoUID);
        // By the number at a town he takes hold of one that may leave it, and not of the first.
        if (TGroup* carried = GetCarriedGroup(); carried && carried != GetSelGroup()) SetSelGroup(carried);
        // It would cover the land to which the player has begun to drag.
        if (PanelOpened) GameStates.Show(stGUIStackPanel, false);
    }
}

void TDataParser::NoteClick(int uid, MouseButton button) {
    auto& mouse = Screen.Mouse;
    mouse.ClickedUID = uid;
    mouse.Button = static_cast<int>(button);
    mouse.LeftClicked = button == MouseButton::Left;
    mouse.RightClicked = button == MouseButton::Right;

    const std::int64_t now = platform::Milliseconds();
    if (uid == LastClickUID && now - LastClickTime <= DoubleClickTime) {
        mouse.DoubleClickedUID = uid;
    } else {
        LastClickUID = uid;
        LastClickTime = now;
    }
}

bool TDataParser::IsClick(int uid) const {
    const bool draggedMap = uid == FrontEndUID("MAINMAP") && IsFartherThan(PressPlace, GetMousePlace(), ClickReach);
    return uid == PressedUID && !draggedMap;
}

/// Of a press that was no click, and has taken hold of nothing.
void TDataParser::EndPress() {
    if (!StickDrop) Screen.Drag = {};
    const TThing* held = Shown->FindByUID(Widgets.FindHeldBy(PressedUID), TListThings::Seek::All);
    if (const auto* elt = dynamic_cast<const TGameElt*>(held)) ExplainWhyItStays(*elt);
    // The panel that the press has opened may have taken the release.
    if (std::exchange(PanelOpened, false) && GetSelGroup()) KeepClearOfPanels(*GetSelGroup());
}

void TDataParser::OnMouseUp(int uid, MouseButton button) {
    HoldToolTips(); // it would cover what the drop has ordered
    if (!Screen.ExportStarted) return;
    const bool isLeft = button == MouseButton::Left, isRight = button == MouseButton::Right;
    auto& drag = Screen.Drag;
    if (!isLeft && !StickDrop && drag.EltUID != NoUID) { // only the left button drops what is carried
        if (!isRight) return;
        drag = {};
        return ReopenPanel();
    }
    if (isLeft && drag.EltUID == NoUID && !IsClick(uid)) return EndPress();
    if (isRight) uid = FindRightClicked(uid);
    NoteClick(uid, button);

    const std::string picture = RenderInfos.HoveredName;
    if (StickDrop && platform::Milliseconds() - PressTime > LongPressTime) {
        const auto* elt = dynamic_cast<const TGameElt*>(Shown->FindByUID(uid, TListThings::Seek::All));
        if (elt && CanDragGameElt(*elt)) TakeHold(uid);
    }

    if (drag.EltUID != NoUID) {
        // What is let go beyond the window stays where it was.
        if (IsMouseInWindow() && isLeft) OnThingMouseUp();
    } else if ((isLeft || isRight) && (Shown->FindSlaveByUID(uid) || Shown->FindByUID(uid, TListThings::Seek::All))) {
        DispatchEvent(uid);
    }

    // Taking a decision back leaves the panel open from which it came, and a unit's sign shows its elements.
    const bool isUsed = IndexOfSlot(PanelSlot::DecisionMark, uid) >= 0 || IndexOfSlot(PanelSlot::UnitSign, uid) >= 0;
    if (Screen.Mouse.RightClicked && !isUsed && !Widgets.RightClick(uid))
        LetGo();
    else if (!StickDrop)
        drag = {};
    if (drag.EltUID == NoUID) ReopenPanel();
    TZekComponentManager::CloseByName(picture);
    if (uid == FrontEndUID("MAINMAP")) ClickMap(button);
}

void TDataParser::ReopenPanel() {
    if (!std::exchange(PanelOpened, false) || !GetSelGroup()) return;
    GameStates.Show(stGUIStackPanel, true);
    KeepClearOfPanels(*GetSelGroup());
}

void TDataParser::OnThingMouseUp() {
    auto& drag = Screen.Drag;
    const TThing* dropped = Shown->FindByUID(drag.EltUID, TListThings::Seek::Pickable);
    if (!dropped) { // gone since, as the end of a march that was called off
        drag = {};
        return;
    }
    if (const auto* window = dynamic_cast<const TFrontEndElt*>(dropped)) {
        if (TFrontEndDef* moved = FrontEnds.GetFEDByUID(window->UID)) {
            const TPoint mouse = GetMousePlace(moved->Zoom);
            moved->X = mouse.X - Grab.X;
            moved->Y = mouse.Y - Grab.Y;
        }
        drag = {};
        return;
    }
    const auto* elt = dynamic_cast<const TGameElt*>(dropped);
    if (!elt) {
        LogMsg({"TDataParser.OnThingMouseUp", "dropped TThing is not a GME or a FEE"}, Error);
        return;
    }
    // Nothing where a panel has a button. On the map all but the first of a town's works are parts of its picture.
    const int place = Screen.Mouse.ClickedUID;
    const TThing* target = Shown->FindByUID(place, TListThings::Seek::All);
    if (!target && Screen.Mouse.HoveredRegion != NoUID) target = Shown->FindOwnerOfSlave(place);
    const bool isPlace = target && TakesDrop(*target, *elt), taken = isPlace && DropGameObject(*elt, *target);
    if (!isPlace) ExplainWhereToDrop(*elt, target);
    if (!StickDrop || taken) drag.EltUID = NoUID;
}
