// Which elements can be dragged.
#include "commands/UDrops.h"

#include "commands/USelection.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "windows/UGameStates.h"

bool CanDragGameElt(const TGameElt& elt) {
    constexpr std::string_view Draggable[] = {EltType::Group, EltType::Unit, EltType::UnitDef, EltType::RegionDecision,
                                              EltType::StructEco};
    if (!Contains(Draggable, elt.EltType)) return false;
    if (GameStates.IsInState(stEconomy) && !GameStates.IsBuildingSubMode()) return false;
    if (elt.EltType != EltType::Unit) return true;
    const TUnit* unit = GetUnitFromGME(elt);
    const TGroup* group = unit ? unit->GetParentGroup() : nullptr;
    return group && group->Count() > 1;
}
