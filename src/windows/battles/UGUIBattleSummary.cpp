// The short report of a battle.
#include "windows/battles/UGUIBattleSummary.h"

#include "windows/UGameStates.h"
#include "windows/UWindowRegistry.h"

void TGUIBattleSummary::Init() {
    BindSwitch(false, "strSwitchToBtlReportHint");
    SetVisible("btnSwitch", Windows.Find(stGUIAdvBattleReport));
}

void TGUIBattleSummary::Fill() {
    if (!ReadReport()) return;
    FillHeads();
    FillPostures();
    FillTotals(CountWhole(TRecordSide::Own), CountWhole(TRecordSide::Enemy));
    FillEquipment();
}
