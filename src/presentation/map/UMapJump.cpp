// Where the map stops when it jumps somewhere.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "game/UCounterSize.h"
#include "gui/UClearPlace.h"
#include "gui/UZekMainForm.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapCounters.h"
#include "presentation/map/UMapView.h"

namespace {

/// Of the army outliner, in pixels of the window.
std::optional<TRect> FindPlates() {
    const TZekMainForm* outliner = Windows.FindOpenForm(stArmyOutliner);
    if (!outliner || outliner->Height == 0) return std::nullopt;
    return outliner->GetPlaceOnScreen();
}

TRect GetPlaceOf(TPoint corner, TSize size, TPoint rim = {}) {
    return {corner.X + rim.X, corner.Y + rim.Y, corner.X + size.Width - rim.X, corner.Y + size.Height - rim.Y};
}

/// Forces with the signs beside them, towns and their names, on the map.
std::vector<TRect> FindSights() {
    std::vector<TRect> places;
    std::vector<int> regions;
    for (const TRegionCmn* region : *GameSim->Regions) {
        regions.push_back(region->UID);
        for (const TMapCounter& counter : FindCounters(*region)) {
            constexpr int signs = 22;
            places.push_back(GetPlaceOf(counter.Places.Start, GetCounterSize(ForceKind::Land)));
            places.back().Left -= signs;
        }
    }
    const ScopedValue all(GameSim->ExportedRegions, std::move(regions));
    TListThings towns;
    ExportStructuresOfMap(towns);
    for (const auto& thing : towns) {
        if (thing->Level >= Level::FirstOnScreen) continue;
        const TSize size{MulDiv(thing->GetWidth(), thing->Scale, NaturalSize),
                         MulDiv(thing->GetHeight(), thing->Scale, NaturalSize)};
        // Towns and mines fill the middle of their pictures, names the whole plate.
        const TPoint rim = thing->Pickable ? TPoint{size.Width / 4, size.Height / 4} : TPoint{};
        places.push_back(GetPlaceOf({thing->X, thing->Y}, size, rim));
    }
    return places;
}

} // namespace

TPoint ClearOfPlates(const TMapJump& jump) {
    const TPoint view = jump.Middle;
    const auto plates = jump.Room ? FindPlates() : std::nullopt;
    if (!plates) return view;
    constexpr int farthest = 200;
    const TPoint corner{view.X - Unzoomed(RenderInfos.ScreenWidth) / 2,
                        view.Y - Unzoomed(RenderInfos.ScreenHeight) / 2};
    const TRect onMap{corner.X + Unzoomed(plates->Left), corner.Y + Unzoomed(plates->Top),
                      corner.X + Unzoomed(plates->Right), corner.Y + Unzoomed(plates->Bottom)};
    // Not to the right: what the list covers would only leave the window.
    const TRect bounds{onMap.Left - std::min(view.X - jump.Room->Left, farthest),
                       onMap.Top - std::min(view.Y - jump.Room->Top, farthest), onMap.Right,
                       onMap.Bottom + std::min(jump.Room->Bottom - view.Y, farthest)};
    const TRect clear = FindClearPlace(onMap, bounds, FindSights());
    return {view.X + clear.Left - onMap.Left, view.Y + clear.Top - onMap.Top};
}
