// The war map: all forces that the player knows of, as stamps on a small picture of the world.
#pragma once

#include "windows/ledger/ULedgerPage.h"
#include "windows/nation/UMapShapes.h"

class TClearGround;
class TGroup;

class TGUIWarmap final : public TLedgerPage {
public:
    TGUIWarmap();

    void Reset() override;
    /// The region under the mouse glows, and its neighbours with it.
    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void ShowNations(const std::vector<TGroup*>& forces) const;
    void ShowStamp(TZekImage& stamp, TGroup& group, const std::string& picture, TClearGround& ground);
    int FindRegionUnderMouse() const;
    void ShowGlow(std::size_t index, int region);

    TZekImage* Map = nullptr;
    std::vector<TZekImage*> Stamps; ///< used again, and hidden when there are more than forces
    std::vector<TZekImage*> Glow;
    THeldLandLayer Land;
    int OwnFilter = -1, FilterBefore = -1; ///< what the map hides while this is open, and what it hid before
};
