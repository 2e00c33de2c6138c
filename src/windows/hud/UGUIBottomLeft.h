// Below the small map: the region under the mouse, and the menu of the map's overlays.
#pragma once

#include "commands/states/UWindow.h"

class TRegion;

class TGUIBottomLeft final : public TGUIWindow {
public:
    TGUIBottomLeft() : TGUIWindow("GUIBottomLeft") {}

    /// Follows the mouse, and the keys that change the overlay.
    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void ShowFilters(bool shown) const;
    void FillRegion() const;
    void SetStocks(const TRegion* view) const;
    /// In the middle of the foot when no stocks stand beside it.
    void PlaceTerrain(bool isAlone) const;

    int ShownRegion = NoUID, ShownOverlay = 0;
};
