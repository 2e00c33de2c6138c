// The line of news.
#include "windows/messages/UGUIStatusMsg.h"

#include "commands/UScreen.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "gui/UClearPlace.h"
#include "gui/UFrontEnd.h"

namespace {

constexpr int TopBesideBar = 48, LastPanel = 109;

/// Panels have rows for tabs and menus above them, which are clear while those are closed.
TRect FindCover(const TZekMainForm& form) {
    constexpr int rim = 12;
    TRect place = form.GetPlaceOnScreen();
    if (form.Layer > LastPanel) return place;
    int top = place.Bottom;
    for (const TZekDxComponent* widget : form.GetWidgets())
        if (widget->Visible && widget->AbsoluteY >= place.Top) // those without content have no place
            top = std::min(top, widget->AbsoluteY);
    place.Top = std::max(place.Top, top - rim);
    return place;
}

/// The lists of what can be built or decided are panels of the map, and no windows.
std::optional<int> FindListAt(const TRect& place) {
    for (const std::string_view name : CardPanels) {
        const TFrontEndDef* list = FrontEnds.GetFED(name, false);
        if (!list || !list->Visible) continue;
        if (DoMeet({list->X, list->Y, list->X + list->GetWidth(), list->Y + list->GetHeight()}, place)) return list->Y;
    }
    return std::nullopt;
}

/// Large windows have their titles in its place on the map, and the main menu its name: below those then.
bool BelongsAtFoot() {
    return IsLargeWindowOpen() || (!OpenStates.IsInSubState() && !GameStates.IsInState(stReplay));
}

} // namespace

/// It covers no more of the map than its text needs. Below a large window there is room for one line, and a low one.
void TGUIStatusMsg::Fill() {
    constexpr int padding = 20;
    const int mostWidth = BelongsAtFoot() ? 900 : 530, lineHeight = BelongsAtFoot() ? 18 : 24;
    auto* label = Find<TZekLabel>("lbTitle", Missing::Ignore);
    if (!label) return;
    label->Width = label->DesignWidth = GetEvenWidth(Screen.Status.Text, label->FontID, mostWidth);
    label->Left = padding;
    label->MultiLines = true;
    label->SetCaption(Screen.Status.Text);
    const int height = std::max(lineHeight, label->GetTextHeight());
    Root->Height += height - label->Height;
    label->Height = height;
    Root->Width = label->Width + 2 * padding;
    Root->PlainBox = true;
    Root->BoxFill = CardColor;
    Root->BoxRim = CardRimColor;
}

std::optional<int> TGUIStatusMsg::FindWindowAt(const TRect& place, int lowestLayer) {
    constexpr int lastDialog = 170;
    std::optional<int> top;
    for (const TWindowRow& row : Windows.GetRows()) {
        const TZekMainForm* form = Windows.FindOpenForm(row.State);
        if (!form || form->Layer < lowestLayer || form->Layer > lastDialog) continue;
        const TRect taken = FindCover(*form);
        if (DoMeet(taken, place)) top = std::min(top.value_or(taken.Top), taken.Top);
    }
    return top;
}

bool TGUIStatusMsg::FitsBesideBar() const {
    constexpr int topOfMapKey = 96;
    const TZekMainForm* bar = Windows.FindOpenForm(stTopBarUpg);
    if (!bar || OpenStates.IsInState(stMPStatusWin) || TopBesideBar + Root->Height > topOfMapKey) return false;
    const int left = RenderInfos.ScreenWidth - Root->Width;
    return left > bar->AbsoluteX + bar->Width &&
           !FindWindowAt({left, TopBesideBar, RenderInfos.ScreenWidth, TopBesideBar + Root->Height});
}

std::optional<TPoint> TGUIStatusMsg::FindPlaceBesideMinimap() const {
    constexpr int lowestPanel = 0;
    const TZekMainForm* minimap = Windows.FindOpenForm(stGUIBottomLeft);
    if (!minimap || GameStates.IsInState(stReplay)) return std::nullopt;
    const int left = minimap->GetPlaceOnScreen().Right, foot = RenderInfos.ScreenHeight;
    const auto findPanel = [&](int bottom) {
        const TRect place{left, bottom - Root->Height, left + Root->Width, bottom};
        const std::optional<int> list = FindListAt(place);
        return list ? list : FindWindowAt(place, lowestPanel);
    };
    const int bottom = findPanel(foot).value_or(foot);
    return findPanel(bottom) ? std::nullopt : std::optional(TPoint{left, foot - bottom});
}

/// Below the bars, and the days of a turn that is hosted; closer to them, or over the lower one, where a window or
/// dialog begins there.
int TGUIStatusMsg::GetTopOnMap() const {
    constexpr int endOfBars = 86, topOnBar = 48, windowShadow = 12;
    if (const TZekMainForm* days = Windows.FindOpenForm(stProgress)) return days->GetPlaceOnScreen().Bottom;
    const int left = (RenderInfos.ScreenWidth - Root->Width) / 2;
    const auto window = FindWindowAt({left, TopOnMap, left + Root->Width, TopOnMap + Root->Height});
    const int top = window ? std::min(TopOnMap, *window + windowShadow - Root->Height) : TopOnMap;
    return top >= endOfBars || !window ? top : topOnBar;
}

int TGUIStatusMsg::GetShiftFrom(int state) const {
    constexpr int gap = 10;
    const TZekMainForm* form = Windows.FindOpenForm(state);
    if (!form || FindWindowAt(form->GetPlaceOnScreen())) return 0;
    const int middle = (RenderInfos.ScreenWidth - Root->Width) / 2;
    return std::clamp(form->GetPlaceOnScreen().Left - gap - Root->Width - middle, -std::max(middle, 0), 0);
}

int TGUIStatusMsg::GetFoot() const {
    constexpr int edge = 1, windowsOfMenu = 160;
    if (IsLargeWindowOpen()) return edge;
    const int inPicture = RenderInfos.ScreenHeight / 27; // which is as high as the screen
    const int left = (RenderInfos.ScreenWidth - Root->Width) / 2, bottom = RenderInfos.ScreenHeight - inPicture;
    const TRect place{left, bottom - Root->Height, left + Root->Width, bottom};
    return FindWindowAt(place, windowsOfMenu) ? edge : inPicture;
}

void TGUIStatusMsg::OnFrame() {
    const bool atBottom = BelongsAtFoot(), besideBar = !atBottom && FitsBesideBar();
    const std::optional<TPoint> besideMinimap = atBottom || besideBar ? std::nullopt : FindPlaceBesideMinimap();
    Root->Anchor = besideMinimap ? TAnchor::DownLeft
                   : atBottom    ? TAnchor::DownCenter
                   : besideBar   ? TAnchor::TopRight
                                 : TAnchor::TopCenter;
    Root->Left = besideMinimap ? besideMinimap->X
                 : besideBar   ? 0
                               : GetShiftFrom(atBottom ? stGUIMsgBar : stGUIInspector);
    Root->Top = besideMinimap ? besideMinimap->Y : atBottom ? GetFoot() : besideBar ? TopBesideBar : GetTopOnMap();
}
