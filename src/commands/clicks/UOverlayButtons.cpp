// Switching the map's overlays and filters, and going where the minimap was clicked.
#include "commands/clicks/UOverlayButtons.h"

#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

struct TOverlayHint {
    const std::string& Text;
    int Milliseconds = 0;
};

/// In the order of MapOverlay.
const TOverlayHint OverlayHints[] = {
    {strNoOverlay},
    {strAllControlsOverlay},
    {strSupplyLevel},
    {strVPOverlay},
    {strLoyaltyLevel},
    {strStatesOverlay},
    {strGrdRegionsOverlay},
    {strWeatherZoneOverlay},
    {strWeatherStatusOverlay},
    {strEcoCollPointsOverlay},
    {strTradeAreaStatusOverlay, 10000},
    {strTradeAreaOverlay},
    {strColPenOverlay},
    {strColoniesOverlay},
    {strSOIWorthOverlay},
    {strRevoltRisksOverlay},
    {strPopEthnicsBehavOverlay},
    {strDiploStatusOverlay, 8000},
    {strMetropolOverlay, 8000},
    {strDeJureOverlay, 8000},
    {strRelationshipsOverlay, 8000},
};

} // namespace

void SelectOverlay(std::string_view buttonText) {
    const int wanted = FirstIntInString(buttonText);
    wanted >= 1 && wanted <= inoOVLNumber ? SwitchOverlay(wanted) : ShowOverlayHint();
}

void SwitchOverlay(int wanted) {
    int& overlay = Screen.Map.Overlay;
    const int reached = std::min(wanted, inoOVLNumber); // there are more keys than overlays
    overlay = overlay == reached ? MapOverlay::None : reached;
    if (overlay == MapOverlay::Loyalty && !GameSim->LoyaltyRule) overlay = MapOverlay::None;
    ShowOverlayHint();
}

void ShowOverlayHint() {
    if (!IsIndexOf(Screen.Map.Overlay, OverlayHints)) return;
    // The card that explains the colours has the same title, unless it is about what the player plans.
    const bool isTold =
        Screen.Map.Overlay != MapOverlay::None && GameStates.GetPlanning() == TGameStatesHandler::Planning::Nothing;
    const TOverlayHint& hint = OverlayHints[Screen.Map.Overlay];
    SetStatusMessage(isTold ? "" : hint.Text, hint.Milliseconds);
}

const std::string& GetOverlayName(int overlay) {
    return OverlayHints[overlay].Text;
}

void SelectMapFilter(std::string_view buttonText) {
    const std::string* const hints[] = {&strMapFilter0Hint, &strMapFilter1Hint, &strMapFilter2Hint, &strMapFilter3Hint};
    int& filter = Screen.Map.Filter;
    if (const int wanted = FirstIntInString(buttonText) - 1; IsIndexOf(wanted, hints))
        filter = filter == wanted ? -1 : wanted;
    SetStatusMessage(IsIndexOf(filter, hints) ? *hints[filter] : "");
}

void OnMinimapClick() {
    const TFrontEndDef* panel = FrontEnds.GetFED("MINIMAP", false);
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    const int x = RenderInfos.MouseX - place.X, y = RenderInfos.MouseY - place.Y;
    if (!panel || !panel->Visible || x < 0 || y < 0 || x >= place.Width || y >= place.Height) return;

    const TGameSim::Minimap& minimap = GameSim->CustomMinimap;
    const int scale = std::max(minimap.Scale / 100, 1);
    TPoint target{int(double(sysGameSimWidth) * x / place.Width / scale) + minimap.OriginX,
                  int(double(sysGameSimHeight) * y / place.Height / scale) + minimap.OriginY};
    if (LimitMapScn) {
        const TGameSim::MapExtent& bounds = GameSim->MapBounds;
        const TPoint inside{std::clamp(target.X, bounds.Left, std::max(bounds.Left, bounds.Right)),
                            std::clamp(target.Y, bounds.Top, std::max(bounds.Top, bounds.Bottom))};
        if (inside != target) SetStatusMessage(strMapJumpBounded);
        target = inside;
    }
    Screen.Map.Jump = {.Middle = target};
}
