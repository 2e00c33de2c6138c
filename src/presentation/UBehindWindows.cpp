// What lies behind an open window: nothing of it shall look as if it were cut off.
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "gui/UClearPlace.h"
#include "gui/UZekMainForm.h"
#include "presentation/UExport.h"

namespace {

constexpr TColor ShadeOfMap = MakeRGBA(17, 23, 27, 150), ShadeOfPage = MakeRGBA(17, 23, 27, 165);

/// The ledger's pages and whatever lies on them; above them are notices and hints. Lessons stand beside pages.
constexpr int FirstWindow = 110, BesidePages = 115, Menu = 150, FirstNotice = 180;

struct TOpenWindow {
    int Level;
    TRect Place;
    bool operator==(const TOpenWindow&) const = default;
};

/// What stands round the map, and the panels below it.
bool IsBehindWindows(const TThing& thing) {
    return thing.Level >= Level::FirstOnScreen && thing.Level < FirstWindow;
}

/// The panel that the thing is, or the window that it is a part of; nothing for others, as the buttons of panels.
std::optional<TOpenWindow> FindGround(const TThing& thing) {
    if (const TZekMainForm* form = Widgets.GetFormByUID(thing.UID)) return {{form->Layer, form->GetPlaceOnScreen()}};
    if (!dynamic_cast<const TFrontEndElt*>(&thing)) return std::nullopt;
    const auto onScreen = [&](int length) { return MulDiv(length, thing.Zoom, NaturalSize); };
    return {{thing.Level,
             {onScreen(thing.X), onScreen(thing.Y), onScreen(thing.X + thing.GetWidth()),
              onScreen(thing.Y + thing.GetHeight())}}};
}

/// Without the shadows that they throw.
std::vector<TOpenWindow> ListWindows(const TListThings& list) {
    constexpr int shadow = 12;
    std::vector<TOpenWindow> windows;
    for (const auto& thing : list) {
        if (thing->Level < FirstWindow || thing->Level >= FirstNotice) continue;
        auto window = FindGround(*thing);
        if (!window || window->Level == Menu || window->Level == BesidePages) continue;
        const int rim = MulDiv(shadow, thing->Zoom, NaturalSize);
        TRect& place = window->Place;
        place = {place.Left + rim, place.Top + rim, place.Right - rim, place.Bottom - rim};
        if (!Contains(windows, *window)) windows.push_back(*window);
    }
    return windows;
}

/// More than a third of it, so that what is left is no use. The bars at the top of the screen stay.
bool IsCutBy(const TRect& window, const TRect& place) {
    return place.Top > 0 && GetArea(place) < GetArea(window) && 3 * GetSharedArea(place, window) > GetArea(place);
}

/// With all that stands on them. Their rims would look out beside the window.
void LeaveOutPanelsBehind(const TOpenWindow& window, TListThings& list) {
    std::vector<TRect> covered;
    for (const auto& thing : list)
        if (const auto panel = IsBehindWindows(*thing) ? FindGround(*thing) : std::nullopt;
            panel && IsCutBy(window.Place, panel->Place))
            covered.push_back(panel->Place);
    const auto isCovered = [&](const TThing& thing) {
        if (const auto panel = FindGround(thing)) return IsCutBy(window.Place, panel->Place);
        const TRect corner{thing.X, thing.Y, thing.X + 1, thing.Y + 1};
        const bool isMapKey = thing.Level == Level::FirstOnScreen && DoMeet(window.Place, corner);
        return isMapKey || std::ranges::any_of(covered, [&](const TRect& panel) { return DoMeet(panel, corner); });
    };
    for (const auto& thing : list) {
        if (!IsBehindWindows(*thing) || !isCovered(*thing)) continue;
        thing->Picture = NoPicture;
        thing->Pickable = false;
        thing->Slaves.clear();
    }
}

/// Below a window the nation's banner is short.
void ShortenBanner(const TOpenWindow& window, TListThings& list) {
    constexpr std::string_view banner = "left_banner", ending = ".png";
    const auto shorten = [&](std::string& picture, TPoint place) {
        if (!ContainsText(picture, banner)) return;
        const TRect all{place.X, place.Y, place.X + Media->GetImageWidth(picture),
                        place.Y + Media->GetImageHeight(picture)};
        const std::string brief =
            Concat(picture.substr(0, picture.size() - (picture.ends_with(ending) ? ending.size() : 0)), "_Short.png");
        if (DoMeet(all, window.Place) && Media->HasImage(brief)) picture = brief;
    };
    for (const auto& thing : list) {
        if (!IsBehindWindows(*thing)) continue;
        shorten(thing->Picture, {thing->X, thing->Y});
        for (TSlaveThing& slave : thing->Slaves) shorten(slave.Picture, {thing->X + slave.X, thing->Y + slave.Y});
    }
}

void AddShade(TListThings& list, int level, const TRect& place, TColor color) {
    AddPlainGameElt(list, level, place.Left, place.Top, NoPicture)
        .AddRectangle(0, 0, place.Right - place.Left, place.Bottom - place.Top, colTransparent, color);
}

} // namespace

void SetOffWindows(TListThings& list) {
    if (!Media) return;
    const std::vector<TOpenWindow> windows = ListWindows(list);
    const TRect screen{0, 0, RenderInfos.ScreenWidth, RenderInfos.ScreenHeight};
    constexpr int large = 25, fillsScreen = 70, ofPage = 10; // in percent of the screen, and of a page
    const auto takes = [](const TRect& place, int percent, const TRect& whole) {
        return 100LL * GetArea(place) > static_cast<long long>(percent) * GetArea(whole);
    };
    for (const TOpenWindow& window : windows) {
        if (window.Level >= Menu || !takes(window.Place, large, screen)) continue;
        ShortenBanner(window, list);
        if (!takes(window.Place, fillsScreen, screen)) continue;
        LeaveOutPanelsBehind(window, list);
        AddShade(list, Level::FirstOnScreen, screen, ShadeOfMap);
    }
    for (const TOpenWindow& page : windows) {
        const auto card = std::ranges::find_if(windows, [&](const TOpenWindow& other) {
            return other.Level > page.Level && IsCutBy(page.Place, other.Place) &&
                   takes(other.Place, ofPage, page.Place);
        });
        if (card != windows.end()) AddShade(list, card->Level - 1, page.Place, ShadeOfPage);
    }
}
