// Which of the selected units takes in the others, and taking a combined unit apart.
#include "commands/forces/UUnitCombination.h"

#include "commands/USelection.h"
#include "commands/forces/USpecialOrders.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

using Units = std::vector<TUnit*>;

Units AllBut(const Units& units, const TUnit* left) {
    Units others = units;
    std::erase(others, left);
    return others;
}

/// A general headquarters takes no second army commander.
bool AreTwoCommands(const TUnit& first, const TUnit& second) {
    return (first.HasFamily11Element() && second.GetLeaderRank() >= GHQLeaderRank) ||
           (second.HasFamily11Element() && first.GetLeaderRank() >= GHQLeaderRank);
}

/// The first that has room for all others.
TUnit* FindReceiver(const Units& units) {
    return FirstWhere(units, [&](const TUnit* unit) { return unit->CanCombine(AllBut(units, unit)); });
}

/// Of two units, the staff or the leader is asked first.
Units InOrderOfAsking(Units units) {
    if (units.size() != 2) return units;
    const TUnit &first = *units[0], &second = *units[1];
    if (second.HasElementOfType12() || second.HasFamily11Element() ||
        (second.HasLeader() && !first.HasElementOfType12()))
        std::swap(units[0], units[1]);
    return units;
}

bool MakesDivision(const TUnit* unit) {
    return unit->IsCombatUnit() || unit->HasLeader();
}

bool IsLedTroop(const TUnit& unit) {
    return (unit.HasElementOfType12() || unit.HasLeader()) && unit.Count() > 1;
}

/// The key of a text, or nothing when the units don't fit together.
const char* GetPlainReason(const Units& units) {
    if (AnyWhere(units, &TUnit::IsHeldInPlace)) return "strCombFixed";
    if (AreTwoCommands(*units[0], *units[1])) return "strCombTwoCommands";
    const TUnit* division = FirstWhere(units, &TUnit::IsCombatUnit);
    const auto mayFormCommand = [](const TUnit* unit) {
        return unit->CanUseSpecOrder(SpecialOrder::PrivilegedRecombine, ForceAction::Yes);
    };
    if (!division && AnyWhere(units, mayFormCommand)) return "strCombNeedsCommand";
    const TUnit* asked = division ? division : units[0];
    switch (asked->FindCombineBar(AllBut(units, asked))) {
    case CombineBar::Arriving: return "strCombArriving";
    case CombineBar::Supply: return "strCombSupply";
    case CombineBar::SecondPost: return "strCombSecondPost";
    case CombineBar::Foreign: return "strCombForeign";
    default: return nullptr;
    }
}

bool HasRoom(const TUnit& unit) {
    return !unit.IsHQKind() && unit.GetUnitDef().GetFamilyTotal() > unit.Count();
}

std::string DescribeRoom(const TUnit& unit, const std::string& staffText) {
    std::string text = FormatLocal(strCombHQCanReceiveTitle, {unit.GetDisplayName()});
    for (const TElementQuota& quota : unit.GetUnitDef().Families)
        text += "\xA7" + FormatLocal(quota.Key == Family::HQDiv ? staffText : strCombOptionally,
                                     {quota.Count, ModelFamilyLabel(quota.Key)});
    return text;
}

} // namespace

bool CanCombineSelected() {
    const Units& units = Screen.Selection.Units;
    if (units.size() < 2 || !GetCommandedGroup()) return false;
    return !AreTwoCommands(*units[0], *units[1]) && FindReceiver(units);
}

void CombineSelected() {
    if (!CanCombineSelected()) return;
    const Units units = InOrderOfAsking(Screen.Selection.Units);
    TUnit& receiver = *FindReceiver(units);
    receiver.Combine(AllBut(units, &receiver), AnyWhere(units, MakesDivision) ? RecordEntries::Yes : RecordEntries::No);
    receiver.UpdateCombinedInfo();
    SelectSingleUnit(receiver);
    if (TFrontEndDef* stack = inoUseNewWindowsCW ? nullptr : FrontEnds.GetFED("STACKWIN", false))
        stack->SetScrollPos(0);
    GetSelGroup()->UpdateDisplay();
}

std::string GetCombineHint() {
    const Units& units = Screen.Selection.Units;
    if (units.size() < 2) return strCombOnlyOneSelected;
    if (const char* reason = GetPlainReason(units)) return GetLocalString(reason);
    const std::string elements = FormatLocal(strCombNbInCuSelect, {SumOver(units, &TUnit::Count)});
    if (const TUnit* division = FirstWhere(units, &TUnit::IsCombatUnit))
        return strCombSelectionHasHQ + "\xA7" + FormatLocal(strCombMaxAllowed, {subMaxNbPerUnit, ldrMaxNbCombiUnits}) +
               "\xA7" + elements + "\xA7\xA7" + DescribeRoom(*division, strCombMustHave);
    std::string text = strCombCantGeneric + "\xA7" + elements;
    for (const TUnit* unit : units)
        if (HasRoom(*unit)) text += "\xA7\xA7" + DescribeRoom(*unit, strCombMandatory);
    return text;
}

bool CanSplitSelected() {
    const Units& units = Screen.Selection.Units;
    if (units.empty() || !GetCommandedGroup()) return false;
    const TUnit& unit = *units[0];
    if (unit.HasFamily11Element() && unit.IsGHQUnit() && unit.GetLeaderRank() >= GHQLeaderRank) return false;
    return unit.CanBeParted();
}

void SplitSelected() {
    TGroup* group = GetCommandedGroup();
    if (!group || Screen.Selection.Units.empty()) return;
    // The group may be gone, merged into the one that carried it; its units are not.
    TUnit& unit = *Screen.Selection.Units[0];
    if (group->IsMoving()) group->EndMarch();
    while (unit.CanSplitCombined()) {
        if (!unit.SplitCombined(MakesDivision(&unit) ? SplitBy::Excess : SplitBy::Share)) break;
        unit.UpdateCombinedInfo();
    }
    unit.CheckLeaderConsistency();
    unit.UpdateCombinedInfo();
    if (IsLedTroop(unit)) unit.SliceToElements(SliceOff::AllElements);
}
