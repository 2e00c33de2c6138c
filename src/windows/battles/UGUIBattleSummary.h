// The short report of a battle: who won, and at what price.
#pragma once

#include "windows/battles/UBattleReport.h"

class TGUIBattleSummary final : public TBattleReportWindow {
public:
    TGUIBattleSummary() : TBattleReportWindow("GUIBattleSummary") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void FillRegion() const;
    void FillTown(TPoint corner, int scale) const;

    std::optional<TPoint> RegionCorner; ///< of the place for its picture
};
