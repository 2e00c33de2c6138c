// The trade of a sea: the merchant fleets there, and the markets to which it leads.
#pragma once

#include "commands/states/UWindow.h"

class TArea;
class TFaction;

class TGUISeaTradeBox final : public TGUIWindow {
public:
    TGUISeaTradeBox() : TGUIWindow("GUISeaTradeZone") {}

    /// With the sea under the mouse.
    void OnOpen() override;

protected:
    void Fill() override;

private:
    void FoldEmptyLines(int fleets, int markets) const;
    void ShowFleet(int place, const TFaction* nation) const;
    void DrawMoreShips(int place, int merchants, std::string_view picture) const;
    void ShowZone(const TArea& zone);

    int Sea = NoUID;
    int LargestFleet = 0; ///< of those there
};
