// Looking for things in the shown frame, and for a point of them that nothing covers.
#include "support/screen/Finding.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "world/map/URegionDefs.h"

namespace {

using TThings = const TListThings&;

/// What the test wants to hit: any point of the box that passes the test.
struct TSpot {
    TRect Box;
    std::function<bool(const TRenderer::Hit&, TPoint)> IsHit;
};

struct TName {
    explicit TName(const std::string& name) : Window(name.substr(0, name.find('.'))) {
        if (Window.size() < name.size()) Part = name.substr(Window.size() + 1);
    }
    std::string Window, Part;
};

TRect MakeBox(TPoint corner, int width, int height) {
    return {corner.X, corner.Y, corner.X + width, corner.Y + height};
}

/// A box of a window that is drawn larger.
TRect Enlarged(const TRect& box, int zoom) {
    return {box.Left * zoom / 100, box.Top * zoom / 100, box.Right * zoom / 100, box.Bottom * zoom / 100};
}

TPoint ToScreen(int mapX, int mapY) {
    const int zoom = RenderInfos.Zoom;
    return {(mapX + RenderInfos.OffsetX) * zoom / 100, (mapY + RenderInfos.OffsetY) * zoom / 100};
}

TPoint ToMap(TPoint place) {
    const int zoom = RenderInfos.Zoom;
    return {place.X * 100 / zoom - RenderInfos.OffsetX, place.Y * 100 / zoom - RenderInfos.OffsetY};
}

const TThing& NeedThing(TThings things, int uid) {
    const TThing* thing = uid == NoUID ? nullptr : things.FindByUID(uid, TListThings::Seek::All);
    if (!thing) throw TFault("not drawn");
    return *thing;
}

/// Of a force its counter, which lies above what shows where it goes.
const TThing& NeedTopmostOnMap(TThings things, int uid) {
    const TThing* found = &NeedThing(things, uid);
    for (const auto& thing : things)
        if (thing->UID == uid && thing->Level > found->Level && thing->Level < Level::FirstOnScreen)
            found = thing.get();
    return *found;
}

/// A part of a thing that can be clicked by itself.
std::optional<TSpot> FindPart(TThings things, int uid) {
    for (const auto& thing : things)
        for (const TSlaveThing& part : thing->Slaves)
            if (part.UID == uid && part.HasEvent)
                return TSpot{Enlarged(MakeBox({thing->X + part.X, thing->Y + part.Y},
                                              Media->GetImageWidth(part.Picture), Media->GetImageHeight(part.Picture)),
                                      thing->Zoom),
                             [uid](const TRenderer::Hit& hit, TPoint) { return hit.UID == uid; }};
    return {};
}

TSpot FindThing(TThings things, int uid) {
    if (uid != NoUID && !things.FindByUID(uid, TListThings::Seek::All))
        if (const auto part = FindPart(things, uid)) return *part;
    const TThing& thing = NeedTopmostOnMap(things, uid);
    const bool onMap = thing.Level < Level::FirstOnScreen;
    const int zoom = onMap ? RenderInfos.Zoom : 100;
    const TRect box = MakeBox(onMap ? ToScreen(thing.X, thing.Y) : TPoint{thing.X, thing.Y},
                              thing.GetWidth() * zoom / 100, thing.GetHeight() * zoom / 100);
    return {onMap ? box : Enlarged(box, thing.Zoom),
            [uid](const TRenderer::Hit& hit, TPoint) { return hit.ThingUID == uid; }};
}

TSpot FindRegion(TThings things, int regionUID) {
    NeedThing(things, FrontEndUID("MAINMAP"));
    const TRegionDef& def = *RegionDefs.Get(regionUID);
    const TPoint from = ToScreen(def.PolyMinX, def.PolyMinY), to = ToScreen(def.PolyMaxX, def.PolyMaxY);
    return {{from.X, from.Y, to.X, to.Y}, [regionUID](const TRenderer::Hit& hit, TPoint place) {
                const TPoint onMap = ToMap(place);
                return hit.UID == FrontEndUID("MAINMAP") && RegionDefs.FindRegionAt(onMap.X, onMap.Y) == regionUID;
            }};
}

/// A button has a UID of its own; other widgets are hit with their window.
TSpot FindWidget(TThings things, const TZekDxComponent& widget) {
    const int formUID = widget.GetFormUID();
    NeedThing(things, formUID);
    for (const TZekDxComponent* part = &widget; part; part = part->Owner)
        if (!part->Visible) throw TFault("not drawn");
    const TRect box = widget.GetPlaceOnScreen();
    const auto* button = dynamic_cast<const TZekGraphicButton*>(&widget);
    // The text of a check box takes no click.
    if (const auto* check = dynamic_cast<const TZekCheckBox*>(&widget)) button = &check->GetButton();
    const auto* image = dynamic_cast<const TZekImage*>(&widget);
    if (button && button->IsShownDisabled()) throw TFault("disabled");
    const int uid = button ? button->ButtonUID : image ? image->ImageUID : NoUID;
    return {box, [=, &things](const TRenderer::Hit& hit, TPoint) {
                if (uid != NoUID) return hit.UID == uid;
                const TThing* thing = things.FindByUID(hit.ThingUID, TListThings::Seek::All);
                return thing && (thing->UID == formUID || thing->Subspace == formUID);
            }};
}

TSpot FindPanelButton(TThings things, const TFrontEndDef& panel, const std::string& command) {
    const TThing& thing = NeedThing(things, panel.UID);
    for (std::size_t index = 0; index < panel.ButtonUIDs.size(); ++index) {
        const int uid = panel.ButtonUIDs[index];
        if (uid == NoUID || !SameText(Buttons.GetUpAction(uid), command)) continue;
        const TButtonDef& button = *Buttons.Fetch(uid);
        const TCoo& place = panel.ButtonCoords[index];
        return {Enlarged(MakeBox({thing.X + place.X, thing.Y + thing.Fold.Fold(place.Y)}, button.GetImageWidth(),
                                 button.GetImageHeight()),
                         thing.Zoom),
                [uid](const TRenderer::Hit& hit, TPoint) { return hit.UID == uid; }};
    }
    throw TFault("the panel has no such button");
}

TSpot FindNamed(TThings things, const std::string& fullName) {
    const TName name(fullName);
    if (const TZekDxComponent* widget = Widgets.GetComponentByName(fullName, Missing::Ignore))
        return FindWidget(things, *widget);
    const TFrontEndDef* panel = FrontEnds.GetFED(name.Window, false);
    if (!panel) throw TFault("there is no such widget or panel");
    return name.Part.empty() ? FindThing(things, panel->UID) : FindPanelButton(things, *panel, name.Part);
}

TSpot Find(TThings things, const Player::Target& target) {
    if (target.Place) return {MakeBox(*target.Place, 1, 1), [](const TRenderer::Hit&, TPoint) { return true; }};
    if (target.RegionUID != NoUID) return FindRegion(things, target.RegionUID);
    if (target.ThingUID != NoUID) return FindThing(things, target.ThingUID);
    return FindNamed(things, target.Name);
}

/// Those of the box that the window shows, the middle first.
std::vector<TPoint> ListPoints(const TRect& box) {
    constexpr int Steps = 32;
    const TPoint middle{(box.Left + box.Right) / 2, (box.Top + box.Bottom) / 2};
    const int stepX = std::max((box.Right - box.Left) / Steps, 1), stepY = std::max((box.Bottom - box.Top) / Steps, 1);
    std::vector<TPoint> points;
    for (int row = -Steps; row <= Steps; ++row)
        for (int column = -Steps; column <= Steps; ++column) {
            const TPoint point{middle.X + column * stepX, middle.Y + row * stepY};
            const bool inBox = point.X >= box.Left && point.X < box.Right && point.Y >= box.Top && point.Y < box.Bottom;
            const bool inWindow =
                point.X >= 0 && point.X < RenderInfos.ScreenWidth && point.Y >= 0 && point.Y < RenderInfos.ScreenHeight;
            if (inBox && inWindow) points.push_back(point);
        }
    std::ranges::stable_sort(points, {}, [&](TPoint point) {
        const int x = point.X - middle.X, y = point.Y - middle.Y;
        return x * x + y * y;
    });
    return points;
}

std::string DescribeHit(const TRenderer::Hit& hit) {
    for (int i = 0; i < Widgets.Count(); ++i) {
        const TZekDxComponent* widget = Widgets.Get(i);
        const auto* button = dynamic_cast<const TZekGraphicButton*>(widget);
        const auto* image = dynamic_cast<const TZekImage*>(widget);
        const auto* form = dynamic_cast<const TZekMainForm*>(widget);
        if ((button && button->ButtonUID == hit.UID) || (image && image->ImageUID == hit.UID) ||
            (form && form->UID == hit.UID))
            return widget->Name;
    }
    const TFrontEndDef* panel = FrontEnds.GetFEDByUID(hit.UID, false);
    return panel ? panel->Name : Concat(hit.Picture, " (", hit.UID, ")");
}

} // namespace

int GetWindowUID(const std::string& name) {
    const auto* form = Widgets.Get<TZekMainForm>(name, Missing::Ignore);
    return form ? form->UID : FrontEndUID(name);
}

TPoint FindOnScreen(const TRenderer& renderer, const Player::Target& target) {
    const TSpot spot = Find(renderer.GetThings(), target);
    const std::vector<TPoint> points = ListPoints(spot.Box);
    if (points.empty()) throw TFault("off screen");
    for (const TPoint point : points)
        if (spot.IsHit(renderer.GetThingAtPos(point.X, point.Y), point)) return point;
    throw TFault(Concat("covered by ", DescribeHit(renderer.GetThingAtPos(points.front().X, points.front().Y))));
}

bool IsOnScreen(const TRenderer& renderer, const Player::Target& target) {
    try {
        return !ListPoints(Find(renderer.GetThings(), target).Box).empty();
    } catch (const TFault&) {
        return false;
    }
}
