// One round of a battle: what each unit did and suffered.
#pragma once

#include "windows/battles/UBattleReport.h"

class TGUIBattleLog final : public TBattleReportWindow {
public:
    TGUIBattleLog() : TBattleReportWindow("GUIBattleLog") {}
    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void FillRow(int row, const TBattleLogUnitInfo* unit) const;

    int Round = 0;
};
