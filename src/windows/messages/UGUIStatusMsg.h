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
    /// Above the lower edge of the screen: below windows, and within the frame of the main menu's picture.
    int GetFoot() const;
    /// From the middle to the left, so that a window at the right edge stays free: that of a force, and the counts of
    /// news. One that lies under another is not seen.
    int GetShiftFrom(int state) const;

    const int TopOnMap;
};
