// What can be dragged, and which order is given by dropping it.
#include "commands/clicks/UDrops.h"

#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/USendingForces.h"
#include "commands/nation/URegionOrders.h"
#include "commands/states/UGameStates.h"
#include "rules/URegionDecisionsDef.h"

namespace {

struct TPlanRow {
    std::string_view EltType;
    const char* Operation; ///< for the log
    const char* Thing;
    std::vector<int> TPanelRows::* Rows;
    bool (*IsDef)(int uid);
    bool (*Order)(int uid, int region);
};

constexpr TPlanRow PlanRows[] = {
    {EltType::UnitDef, "TGameSim.DropUnit", "Widget unit of UID", &TPanelRows::Recruits,
     [](int uid) { return UnitDefs.TryGet(uid) != nullptr; },
     [](int uid, int region) { return OrderUnit(uid, region); }},
    {EltType::StructEco, "TGameSim.DropStruc", "Widget structure of UID", &TPanelRows::Buildings,
     [](int uid) { return StrucDefs.TryGet(uid) != nullptr; }, OrderStructure},
    {EltType::RegionDecision, "TGameSim.DropDecision", "Widget Decision of UID", &TPanelRows::Decisions,
     [](int uid) { return RgnDecisionDefs.TryGet(uid) != nullptr; }, OrderDecision},
};

const TPlanRow* FindPlanRow(const TGameElt& card) {
    const auto* kind = std::ranges::find(PlanRows, std::string_view(card.EltType), &TPlanRow::EltType);
    return kind == std::end(PlanRows) ? nullptr : kind;
}

bool DropPlan(const TPlanRow& kind, const TGameElt& dropped, const TThing& target) {
    const int region = Screen.Mouse.HoveredRegion;
    const int uid = GetDefOfCard(dropped);
    if (IsHosting() || !GameSim->PlayerFaction || uid == NoUID) return false;
    if (region == NoUID || (target.UID != MainMapUID && target.FrontEndUID != MainMapUID)) {
        ExplainWhereToDrop(dropped, &target);
        return false;
    }
    if (!kind.IsDef(uid)) {
        LogMsg({kind.Operation, kind.Thing, uid, "was not found"}, Critical);
        return false;
    }
    return kind.Order(uid, region);
}

} // namespace

bool CanDragGameElt(const TGameElt& elt) {
    constexpr std::string_view Draggable[] = {EltType::Group, EltType::Unit, EltType::UnitDef, EltType::RegionDecision,
                                              EltType::StructEco};
    if (!Contains(Draggable, elt.EltType)) return false;
    // The panels of recruits and decisions open in every mode.
    if (elt.EltType == EltType::UnitDef || elt.EltType == EltType::RegionDecision) return true;
    if (GameStates.IsInState(stEconomy) && !GameStates.IsBuildingSubMode()) return false;
    if (elt.EltType == EltType::StructEco) return elt.Supar == NoUID; // otherwise it stands on the map already
    // The forces of allies are only looked at.
    const int owner = elt.EltType == EltType::Group ? elt.Parent : elt.Supar;
    if (!GameSim->PlayerFaction || owner != GameSim->PlayerFaction->UID) return false;
    if (elt.EltType == EltType::Group) return true;
    const TUnit* unit = GetUnitFromGME(elt);
    const TGroup* group = unit ? unit->GetParentGroup() : nullptr;
    return group && group->Count() > 1;
}

/// The rows of the classic panels have UIDs of their own; elsewhere a card has that of its definition.
int GetDefOfCard(const TGameElt& card) {
    const TPlanRow* kind = FindPlanRow(card);
    const int row = IndexOfSlot(PanelSlot::ListRow, card.UID);
    if (!kind || row < 0) return card.UID;
    const std::vector<int>& rows = Screen.Rows.*kind->Rows;
    return IsIndexOf(row, rows) ? rows[row] : NoUID;
}

bool DropGameObject(const TGameElt& dropped, const TThing& target) {
    return Guarded({"TGameSim.DropGameObject", Critical}, false, [&] {
        if (dropped.EltType == EltType::Group || dropped.EltType == EltType::Unit) {
            DropForce(dropped, target);
            return false;
        }
        if (const TPlanRow* kind = FindPlanRow(dropped)) return DropPlan(*kind, dropped, target);
        LogMsg({"TGameSim.DropGameObject", "Unknown game object - no drop"}, Warning);
        return false;
    });
}

void ExplainWhereToDrop(const TGameElt& dropped, const TThing* target) {
    const int home = dropped.FrontEndUID;
    const bool isHome = target && home != NoUID && (target->UID == home || target->FrontEndUID == home);
    if (isHome && home != MainMapUID) return;
    const bool isForce = dropped.EltType == EltType::Group || dropped.EltType == EltType::Unit;
    ShowNotice(isForce ? strDropOnMapOnly : GetLocalString("strDropCardOnMap"));
}
