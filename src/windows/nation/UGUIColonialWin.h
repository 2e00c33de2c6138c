// The page of the ledger about the colonies: measures, the lands of our sphere of influence, and six views of the map.
#pragma once

#include "factions/colonies/UColonialModule.h"
#include "windows/ledger/ULedgerPage.h"
#include "windows/nation/UMapShapes.h"

class TGUIColonialWin final : public TLedgerPage {
public:
    TGUIColonialWin() : TLedgerPage("GUIColonialWin") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void FillRanking();
    void FillNations() const;
    void ShowRival(const std::string& flag, const std::string& points, const TColonialArea* area,
                   const TSOIRank::TRival& rival);
    const TColonialArea* FindShownLand() const;
    void FillLand();
    void ChooseLand(int areaUID);
    void BindLands(const TZekImage& map);
    void FillMarkers();

    struct TMarker {
        TZekImage *Mark, *Frame;
    };
    std::vector<TMarker> Markers;   ///< one for each colonial area
    std::vector<TZekImage*> Shapes; ///< unseen: they take the clicks on the lands and on their names
    THeldLandLayer HeldLand;
    TGoldenRing Ring;   ///< round the land that the texts are about
    int View = 1;       ///< 1 to 6, as its button
    int Chosen = NoUID; ///< whose influence is shown; NoUID: that of the land which matters most
};
