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

/// Where only strips of the map are left, no piece of a name shall look like a word of the window. On large screens
/// more of it is in sight, and stays to be read.
constexpr TColor ShadeOfStrips = MakeRGBA(17, 23, 27, 205), ShadeOfMap = MakeRGBA(17, 23, 27, 115),
                 ShadeOfPage = MakeRGBA(17, 23, 27, 165);

/// Letters, the ledger's pages and whatever lies on them; above them are notices and hints. Lessons stand beside pages.
constexpr int Letters = 105, FirstWindow = 110, BesidePages = 115, Menu = 150, FirstNotice = 180;

TWindowsOnMap OnMap;

struct TOpenWindow {
    int Level;
    TRect Place;
    bool operator==(const TOpenWindow&) const = default;
};

/// What stands round the map, and the panels below it.
bool IsBehindWindows(const TThing& thing) {
    return thing.Level >= Level::FirstOnScreen && thing.Level < FirstWindow;
}

/// It has no picture: its widgets lie on the map, or on a panel that the game draws.
bool IsLoose(const TZekMainForm& form) {
    return !form.PlainBox && (form.CurrentPicture.empty() || form.CurrentPicture == NoPicture);
}

/// What is drawn larger on large screens counts in pixels of its own.
TRect PlaceOnScreen(const TThing& thing, const TRect& place) {
    const auto onScreen = [&](int length) { return MulDiv(length, thing.Zoom, NaturalSize); };
    return {onScreen(place.Left), onScreen(place.Top), onScreen(place.Right), onScreen(place.Bottom)};
}

/// The panel that the thing is, or the window that it is a part of; nothing for others, as the buttons of panels.
std::optional<TOpenWindow> FindGround(const TThing& thing) {
    if (const TZekMainForm* form = Widgets.GetFormByUID(thing.UID)) return {{form->Layer, form->GetPlaceOnScreen()}};
    if (!dynamic_cast<const TFrontEndElt*>(&thing)) return std::nullopt;
    return {{thing.Level,
             PlaceOnScreen(thing, {thing.X, thing.Y, thing.X + thing.GetWidth(), thing.Y + thing.GetHeight()})}};
}

/// Without the shadows that they throw.
std::vector<TOpenWindow> ListWindows(const TListThings& list) {
    constexpr int shadow = 12;
    std::vector<TOpenWindow> windows;
    for (const auto& thing : list) {
        if (thing->Level < Letters || thing->Level >= FirstNotice) continue;
        auto window = FindGround(*thing);
        if (!window || window->Level == Menu) continue;
        const int rim = MulDiv(shadow, thing->Zoom, NaturalSize);
        TRect& place = window->Place;
        place = {place.Left + rim, place.Top + rim, place.Right - rim, place.Bottom - rim};
        if (!Contains(windows, *window)) windows.push_back(*window);
    }
    return windows;
}

/// More than its rim, so that what is left looks cut off. The bars at the top of the screen stay.
constexpr int Rim = 3, Third = 33, AllButRim = 80; // in percent
bool IsCutBy(const TRect& window, const TRect& place, int percent = Rim) {
    return place.Top > 0 && GetArea(place) < GetArea(window) &&
           100LL * GetSharedArea(place, window) > static_cast<long long>(percent) * GetArea(place);
}

/// What a card of the map, such as its key, covers with its boxes.
TRect FindCard(const TThing& thing) {
    TRect card{thing.X, thing.Y, thing.X, thing.Y};
    for (const TSlaveThing& slave : thing.Slaves)
        if (const auto* box = std::get_if<TDrawRectangle>(&slave.Drawing)) {
            card.Right = std::max(card.Right, thing.X + slave.X + box->Width);
            card.Bottom = std::max(card.Bottom, thing.Y + slave.Y + box->Height);
        }
    return PlaceOnScreen(thing, card);
}

/// In the panel of a force the player goes from unit to unit while the card of one is open.
int GetLimit(const TThing& thing) {
    const auto* panel = dynamic_cast<const TFrontEndElt*>(&thing);
    return panel && panel->Name == "STACKWIN" ? AllButRim : Rim;
}

/// Of a picture that counts from the thing's corner.
TRect GetPlaceOf(const TThing& thing, std::string_view picture, TPoint fromCorner = {}) {
    const int x = thing.X + fromCorner.X, y = thing.Y + fromCorner.Y;
    const bool hasPicture = picture != NoPicture;
    return PlaceOnScreen(thing, {x, y, x + (hasPicture ? Media->GetImageWidth(picture) : 1),
                                 y + (hasPicture ? Media->GetImageHeight(picture) : 1)});
}

TRect GetPlaceOf(const TThing& thing, const TSlaveThing& slave) {
    return GetPlaceOf(thing, slave.Picture, {slave.X, slave.Y});
}

/// As the button for idle forces stands on the bar of messages, and would hang in the air without it. What begins at
/// the top of the screen hangs there.
bool StandsOn(const TRect& place, const TRect& panel) {
    return place.Top > 0 && place.Bottom == panel.Top && place.Left < panel.Right && panel.Left < place.Right;
}

/// With all that stands on them. Their rims would look out beside the window.
void HidePanelsBehind(const TRect& window, TListThings& list) {
    std::vector<TRect> covered;
    const auto addCovered = [&](const TRect& place, int limit) {
        if (IsCutBy(window, place, limit)) covered.push_back(place);
    };
    const auto isLoose = [](const TThing& thing) {
        const TZekMainForm* form = Widgets.GetFormByUID(thing.UID);
        return form && IsLoose(*form);
    };
    for (const auto& thing : list) {
        if (!IsBehindWindows(*thing)) continue;
        if (isLoose(*thing))
            for (const TSlaveThing& slave : thing->Slaves) addCovered(GetPlaceOf(*thing, slave), Rim);
        else if (const auto panel = FindGround(*thing))
            addCovered(panel->Place, GetLimit(*thing));
    }
    for (const auto& thing : list) {
        const auto panel = IsBehindWindows(*thing) && !isLoose(*thing) ? FindGround(*thing) : std::nullopt;
        if (panel && std::ranges::any_of(covered, [&](const TRect& below) { return StandsOn(panel->Place, below); }))
            covered.push_back(panel->Place);
    }
    // Some have grown beyond their own place, with pictures that reach out of it.
    std::vector<TRect> grown;
    for (const auto& thing : list) {
        const auto panel = IsBehindWindows(*thing) && !isLoose(*thing) ? FindGround(*thing) : std::nullopt;
        if (!panel || !Contains(covered, panel->Place)) continue;
        for (const TSlaveThing& slave : thing->Slaves) grown.push_back(GetPlaceOf(*thing, slave));
    }
    covered.insert(covered.end(), grown.begin(), grown.end());
    const auto beginsOnCovered = [&](const TRect& place) {
        const TRect corner{place.Left, place.Top, place.Left + 1, place.Top + 1};
        return std::ranges::any_of(covered, [&](const TRect& panel) { return DoMeet(panel, corner); });
    };
    for (const auto& thing : list) {
        if (!IsBehindWindows(*thing)) continue;
        const auto panel = FindGround(*thing);
        if (isLoose(*thing))
            std::erase_if(thing->Slaves,
                          [&](const TSlaveThing& slave) { return beginsOnCovered(GetPlaceOf(*thing, slave)); });
        else if (panel ? Contains(covered, panel->Place)
                       : IsCutBy(window, FindCard(*thing)) || beginsOnCovered(FindCard(*thing)))
            thing->Hide();
    }
}

/// What hangs down from a bar, as the nation's banner does, has a second picture that ends with it, named "..._Short".
void ShortenWhatHangsOver(const TRect& window, TListThings& list) {
    const auto shorten = [&](std::string& picture, const TRect& place) {
        if (picture == NoPicture || !DoMeet(place, window)) return;
        const std::string brief = Concat(picture.substr(0, picture.rfind('.')), "_Short.png");
        if (Media->HasImage(brief)) picture = brief;
    };
    for (const auto& thing : list) {
        if (!IsBehindWindows(*thing)) continue;
        shorten(thing->Picture, GetPlaceOf(*thing, thing->Picture));
        for (TSlaveThing& slave : thing->Slaves) shorten(slave.Picture, GetPlaceOf(*thing, slave));
    }
}

void AddShade(TListThings& list, int level, const TRect& place, TColor color) {
    AddPlainGameElt(list, level, place.Left, place.Top, NoPicture)
        .AddRectangle(0, 0, place.Right - place.Left, place.Bottom - place.Top, colTransparent, color);
}

} // namespace

void SetOffWindows(TListThings& list) {
    OnMap = {};
    if (!Media) return;
    std::vector<TOpenWindow> windows = ListWindows(list);
    for (const TOpenWindow& window : windows) OnMap.Places.push_back(window.Place);
    std::erase_if(windows,
                  [](const TOpenWindow& window) { return window.Level < FirstWindow || window.Level == BesidePages; });
    const TRect screen{0, 0, RenderInfos.ScreenWidth, RenderInfos.ScreenHeight};
    constexpr int large = 25, wide = 30, fillsScreen = 70, ofPage = 10; // in percent of the screen, and of a page
    const auto takes = [](const TRect& place, int percent, const TRect& whole) {
        return 100LL * GetArea(place) > static_cast<long long>(percent) * GetArea(whole);
    };
    const auto isAsWideAsScreen = [&](const TRect& place) {
        constexpr int almost = 90; // in percent
        return 100 * (place.Right - place.Left) > almost * screen.Right;
    };
    bool isMapCovered = false, areStripsLeft = false;
    for (const TOpenWindow& window : windows) {
        if (window.Level >= Menu || !takes(window.Place, large, screen)) continue;
        ShortenWhatHangsOver(window.Place, list);
        HidePanelsBehind(window.Place, list);
        isMapCovered |= takes(window.Place, wide, screen);
        areStripsLeft |= takes(window.Place, fillsScreen, screen) || isAsWideAsScreen(window.Place);
    }
    OnMap.DarkenMap = isMapCovered || areStripsLeft;
    if (OnMap.DarkenMap) AddShade(list, Level::FirstOnScreen, screen, areStripsLeft ? ShadeOfStrips : ShadeOfMap);
    for (const TOpenWindow& page : windows) {
        const auto card = std::ranges::find_if(windows, [&](const TOpenWindow& other) {
            return other.Level > page.Level && IsCutBy(page.Place, other.Place, Third) &&
                   takes(other.Place, ofPage, page.Place);
        });
        if (card != windows.end()) AddShade(list, card->Level - 1, page.Place, ShadeOfPage);
    }
}

const TWindowsOnMap& GetWindowsOnMap() {
    return OnMap;
}
