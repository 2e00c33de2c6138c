// Hints beside the mouse, once it has rested.
#include "commands/UScreen.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UHintCard.h"
#include "drawing/UPalette.h"
#include "drawing/UTooltips.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "gui/UClearPlace.h"
#include "gui/UFrontEnd.h"
#include "gui/UHintText.h"
#include "gui/UZekMainForm.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/parts/UPlacesOnScreen.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// While a turn is hosted only the windows of its battles have hints there.
bool MayOpenWindow() {
    return !IsHosting() || GameStates.IsInState(stGUIAdvBattleReport) || GameStates.IsInState(stGUIBattleSummary) ||
           GameStates.IsInState(stGUIBattlePlanner);
}

/// Many hints end with a line that is not always there.
std::string WriteLines(Lines lines) {
    while (!lines.empty() && lines.back().empty()) lines.pop_back();
    return Join(lines, "\xA7");
}

bool IsMouseOnMap() {
    return FrontEnds.HoveredFrontEnd == FrontEndUID("MAINMAP");
}

/// Clear of the windows that it doesn't belong to, but still beside the mouse. Nothing where one of the map has no such
/// place. Those of the bars must be read all the same, and only move sideways, or they would cover their bar.
std::optional<TRect> KeepOffWindows(const TRect& wanted) {
    constexpr int reach = 100, edge = 4, hand = 15;
    const int x = RenderInfos.MouseX, y = RenderInfos.MouseY;
    std::vector<TRect> windows = GetWindowsOnMap().Places;
    std::erase_if(windows, [&](const TRect& window) { return DoMeet(window, {x, y, x + 1, y + 1}); });
    const auto isClear = [&](const TRect& place) {
        return std::ranges::none_of(windows, [&](const TRect& window) { return DoMeet(window, place); });
    };
    if (isClear(wanted)) return wanted;

    const int width = wanted.Right - wanted.Left, height = wanted.Bottom - wanted.Top;
    TRect room{std::max(x - reach - width, edge), std::max(y - reach - height, edge),
               std::min(x + reach + width, RenderInfos.ScreenWidth - edge),
               std::min(y + reach + height, RenderInfos.ScreenHeight - edge)};
    std::vector<TRect> others = windows;
    others.push_back({x - edge, y - edge, x + hand, y + hand}); // the mouse itself
    if (IsMouseOnMap())
        std::ranges::copy(ListCoversOfMap(), std::back_inserter(others));
    else
        room = {room.Left, wanted.Top, room.Right, wanted.Bottom};
    const TRect place = FindClearPlace(wanted, room, others);
    if (isClear(place)) return place;
    return IsMouseOnMap() ? std::nullopt : std::optional(wanted);
}

/// Where a box of that length starts on the axis: behind the mouse, or before it where the screen ends.
int PlaceBeside(int mouse, int length, int screenLength, int gap, int gapBefore = 15) {
    constexpr int margin = 15, edge = 4;
    return mouse + gap + length + margin < screenLength ? mouse + gap : std::max(mouse - gapBefore - length, edge);
}

/// False where it has no place.
bool PlaceWindow(TZekMainForm& box) {
    const auto onScreen = [zoom = box.GetZoom()](int length) { return MulDiv(length, zoom, NaturalSize); };
    const auto inOwnPixels = [zoom = box.GetZoom()](int length) { return MulDiv(length, NaturalSize, zoom); };
    const TPoint mouse = box.GetMouse();
    const int carried = Screen.Drag.EltUID == NoUID ? 0 : 26; // the box stands beside that
    box.Left = PlaceBeside(mouse.X, box.Width, inOwnPixels(RenderInfos.ScreenWidth), 30 + carried, 15 + carried);
    box.Top = PlaceBeside(mouse.Y, box.Height, inOwnPixels(RenderInfos.ScreenHeight), 15, 5);
    const TRect wanted{onScreen(box.Left), onScreen(box.Top), onScreen(box.Left + box.Width),
                       onScreen(box.Top + box.Height)};
    const std::optional<TRect> place = KeepOffWindows(wanted);
    if (place && *place != wanted) {
        box.Left = inOwnPixels(place->Left);
        box.Top = inOwnPixels(place->Top);
    }
    return place.has_value();
}

/// False when there is no tooltip window.
bool ShowInWindow(const Lines& lines) {
    Screen.Tooltip = WriteLines(lines);
    GameStates.Show(stGUITooltip, true);
    if (!GameStates.IsInState(stGUITooltip)) return false;
    Screen.TooltipShownFrame = RenderInfos.FrameCounter;
    Display().RefreshWindow("TGUITooltip");
    TZekMainForm* box = Windows.FindOpenForm(stGUITooltip);
    if (box && !PlaceWindow(*box)) GameStates.Show(stGUITooltip, false);
    return true;
}

/// Where the panels begin that stand below the mouse: whoever looks at the map reads them at the same time.
int FindFloor(int left, int right) {
    int floor = RenderInfos.ScreenHeight;
    for (const auto& panel : FrontEnds)
        if (panel->Visible && panel->Zoom == NaturalSize && panel->Y > RenderInfos.MouseY && panel->X < right &&
            left < panel->X + panel->GetWidth())
            floor = std::min(floor, panel->Y);
    return floor;
}

/// Whoever points at a button in a low panel at the foot of the screen still reads what stands above it there.
std::optional<int> FindTopOfLowPanel() {
    constexpr int lowest = 120;
    for (const auto& panel : FrontEnds)
        if (panel->Visible && panel->Zoom == NaturalSize && panel->GetHeight() <= lowest &&
            panel->Y + panel->GetHeight() >= RenderInfos.ScreenHeight && panel->Y <= RenderInfos.MouseY &&
            panel->X <= RenderInfos.MouseX && RenderInfos.MouseX < panel->X + panel->GetWidth())
            return panel->Y;
    return std::nullopt;
}

/// The box lies beside the mouse, so it may move up and down.
int LeaveNoticeFree(const TRect& box, int floor) {
    constexpr int gap = 6;
    const std::optional<TRect> notice = FindNotice();
    if (!notice || !DoMeet(*notice, box)) return box.Top;
    return std::max(box.Top, std::min(notice->Bottom + gap, floor - (box.Bottom - box.Top) - gap));
}

void DrawBox(TListThings& list, const Lines& lines) {
    const std::string words = WriteLines(lines);
    if (words.empty()) return;
    const ScopedValue zoom(list.Zoom, NaturalSize), textZoom(TextZoom, NaturalSize); // whatever it is about
    TZekLabel text;
    text.FontID = ToolTipFontID;
    const TSize size = WriteHint(text, words);
    constexpr int gap = 4;
    const int left = PlaceBeside(RenderInfos.MouseX, size.Width, RenderInfos.ScreenWidth, 35);
    const std::optional<int> panel = FindTopOfLowPanel();
    const int floor = panel ? *panel : FindFloor(left, left + size.Width);
    const int top = panel ? floor - size.Height - gap : PlaceBeside(RenderInfos.MouseY, size.Height, floor, 20);
    const int free = LeaveNoticeFree({left, top, left + size.Width, top + size.Height}, floor);
    const std::optional<TRect> place = KeepOffWindows({left, free, left + size.Width, free + size.Height});
    if (!place) return;
    TGameElt& box = AddPlainGameElt(list, Level::ToolTip - 1, place->Left, place->Top, NoPicture);
    AddCard(box, size.Width, size.Height, PaperRimColor, PaperColor);
    text.Left = box.X + HintPaddingX;
    text.Top = box.Y + HintPaddingY;
    text.SetLayer(Level::ToolTip - 2); // labels draw above their window's background
    text.Draw(list);
}

/// Orders may come while the mouse rests there, but reading them takes too long for every frame.
const Lines& TellAboutEndOfTurn() {
    constexpr int keepTime = 1000; // milliseconds
    static std::int64_t readAt = 0;
    static Lines told;
    const std::int64_t now = platform::Milliseconds();
    if (told.empty() || std::abs(now - readAt) >= keepTime) {
        told = DescribeEndOfTurn();
        readAt = now;
    }
    return told;
}

} // namespace

bool IsToolTipDue() {
    return platform::Milliseconds() - RenderInfos.LastMoveTime >= std::int64_t(ToolTipDelay) * ToolTipDelayInc;
}

void ShowDelayedToolTip(TListThings& list, const Lines& lines, bool plain) {
    if (!IsToolTipDue() || (IsMouseOnMap() && GetWindowsOnMap().DarkenMap)) return;
    if (plain && inoUseNewWindowsCW && (!MayOpenWindow() || ShowInWindow(lines))) return;
    if (GameStates.IsInState(stGUITooltip)) return; // the tab of a force has that of the force, which tells more
    DrawBox(list, lines);
}

void ExportButtonTooltip(TListThings& list) {
    const int uid = RenderInfos.HoveredUID;
    if (uid < 0 || !Buttons.IsButton(uid)) return;
    const std::string hint = Buttons.GetHint(uid);
    if (Trim(hint).empty() || hint == "NoHint" || hint == "NoActionCoded") return;
    const TButtonState state = GetBtnState(uid);
    if (state == TButtonState::Disabled || state == TButtonState::Hidden || !IsToolTipDue()) return;
    const bool endsTurn = Buttons.GetUpAction(uid) == "EndTurn";
    ShowDelayedToolTip(list, endsTurn ? TellAboutEndOfTurn() : Lines{GetLocalString(hint)}, false);
}

/// Those of texts in panels, which were drawn before.
void ExportAutoToolTips(TListThings& list) {
    if (const std::string* text = Tooltips().FindByUID(RenderInfos.HoveredUID))
        ShowDelayedToolTip(list, {*text}, false);
}
