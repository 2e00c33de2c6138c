// Where the map stops when it jumps somewhere.
#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/URenderInfos.h"
#include "game/UCounterSize.h"
#include "gui/UClearPlace.h"
#include "gui/UZekButton.h"
#include "presentation/map/UMapView.h"

namespace {

/// Of the army outliner, in pixels of the window.
std::vector<TRect> FindPlates() {
    std::vector<TRect> plates;
    const TGUIWindow* outliner = GameStates.IsInState(stArmyOutliner) ? Windows.Find(stArmyOutliner) : nullptr;
    if (!outliner || !outliner->GetRoot()) return plates;
    for (const TZekDxComponent* widget : outliner->GetRoot()->GetWidgets()) {
        const auto* button = dynamic_cast<const TZekGraphicButton*>(widget);
        if (button && button->GetDefaultImage() != NoPicture) plates.push_back(button->GetPlaceOnScreen());
    }
    return plates;
}

/// Of the player's forces, on the map.
std::vector<TRect> FindOwnCounters() {
    std::vector<TRect> places;
    const TSize size = GetCounterSize(ForceKind::Land);
    for (const TRegionCmn* region : *GameSim->Regions)
        for (const TMapCounter& counter : FindCounters(*region)) {
            const TPoint at = counter.Places.Start;
            if (counter.Group->GetFaction() == GameSim->PlayerFaction)
                places.push_back({at.X, at.Y, at.X + size.Width, at.Y + size.Height});
        }
    return places;
}

} // namespace

TPoint ClearOfPlates(TPoint view) {
    const std::vector<TRect> plates = FindPlates();
    if (plates.empty()) return view;
    const std::vector<TRect> counters = FindOwnCounters();
    const TPoint middle{Unzoomed(RenderInfos.ScreenWidth) / 2, Unzoomed(RenderInfos.ScreenHeight) / 2};
    const auto isClear = [&](TPoint at) {
        return std::ranges::none_of(plates, [&](const TRect& plate) {
            const int left = at.X - middle.X, top = at.Y - middle.Y;
            const TRect onMap{left + Unzoomed(plate.Left), top + Unzoomed(plate.Top), left + Unzoomed(plate.Right),
                              top + Unzoomed(plate.Bottom)};
            return std::ranges::any_of(counters, [&](const TRect& counter) { return DoMeet(onMap, counter); });
        });
    };
    constexpr int step = 8, farthest = 200;
    for (int way = 0; way <= farthest; way += step)
        for (const TPoint shift : {TPoint{-way, 0}, TPoint{0, way}, TPoint{0, -way}})
            if (const TPoint at{view.X + shift.X, view.Y + shift.Y}; isClear(at)) return at;
    return view;
}
