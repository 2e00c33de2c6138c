// Measuring what stands round the map.
#include "presentation/parts/UPlacesOnScreen.h"

#include "commands/states/OpenWindows.h"
#include "commands/states/UWindowRegistry.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekMainForm.h"

namespace {

void AddPlaces(std::span<const TGameState> states, std::vector<TRect>& places) {
    for (const TGameState state : states)
        if (const TGUIWindow* window = OpenStates.IsInState(state) ? Windows.Find(state) : nullptr)
            if (const TZekMainForm* root = window->GetRoot(); root && root->Height > 0)
                places.push_back(root->GetPlaceOnScreen());
}

} // namespace

std::vector<TRect> ListPanelsOnMap() {
    constexpr TGameState panels[] = {stGUIBottomLeft,   stArmyOutliner,      stGUIStackPanel, stGUIInspector,
                                     stGUIRecruitPanel, stGUIDecisionsPanel, stGUIMsgCat,     stGUIStructuresPanel,
                                     stModelDetail,     stGUIAllyRequest};
    std::vector<TRect> places;
    AddPlaces(panels, places);
    for (const std::string_view name : CardPanels)
        if (const TFrontEndDef* panel = FrontEnds.GetFED(name, false); panel && panel->Visible)
            places.push_back({panel->X, panel->Y, panel->X + panel->GetWidth(), panel->Y + panel->GetHeight()});
    return places;
}

std::vector<TRect> ListCoversOfMap() {
    constexpr TGameState corners[] = {stGUIMsgBar, stGUIMsgIcons, stGUITopRight, stGUIStatusMsg},
                         secondBar[] = {stTopBarUpg};
    std::vector<TRect> places, bars;
    AddPlaces(secondBar, bars);
    // The first bar is as long. Its window is as tall as the banner that hangs from it.
    for (const TRect& bar : bars) places.push_back({0, 0, bar.Right, bar.Bottom});
    AddPlaces(corners, places);
    std::ranges::copy(ListPanelsOnMap(), std::back_inserter(places));
    return places;
}
