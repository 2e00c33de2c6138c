// The line of news that commands, panels and the host tell the player.
#pragma once

#include "commands/states/UWindow.h"

class TGUIStatusMsg final : public TGUIWindow {
public:
    TGUIStatusMsg() : TGUIWindow("GUIStatusMsg"), TopOnMap(Root->Top) {}
    void OnFrame() override;

protected:
    void Fill() override;

private:
    /// The upper edge of a window or dialog that stands there.
    static std::optional<int> FindWindowAt(const TRect& place, int lowestLayer = 110);
    /// At the right of the lower bar, where it covers next to nothing of the map.
    bool FitsBesideBar() const;
    /// Its left edge at the foot of a small screen, and how far above that it stands on a panel. Towns and forces in
    /// the middle of the map stay free.
    std::optional<TPoint> FindPlaceBesideMinimap() const;
    int GetTopOnMap() const;
    /// From the middle to the left, where the map's key stands above a window at the right edge.
    int GetShiftOnMap() const;

    const int TopOnMap;
};
