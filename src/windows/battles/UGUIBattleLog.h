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
    void FillRow(int row, const TBattleLogUnitInfo* unit, bool withArmy) const;
    /// The army stands in the head of the table when all its side's units are of it.
    bool FillArmy(std::string_view whose, TRecordSide side, int count) const;

    int Round = 0;
};
