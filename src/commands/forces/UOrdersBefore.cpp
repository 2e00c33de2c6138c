// Keeping what a force has been told to do, and putting it back.
#include "commands/forces/UOrdersBefore.h"

#include "forces/groups/UGroup.h"

namespace {

constexpr int TGroup::* OrderFields[] = {&TGroup::InStructure,
                                         &TGroup::Entrenchment,
                                         &TGroup::StartX,
                                         &TGroup::StartY,
                                         &TGroup::EndX,
                                         &TGroup::EndY,
                                         &TGroup::EndGameSpace,
                                         &TGroup::EndSubSpace,
                                         &TGroup::SpecOrderDays,
                                         &TGroup::InterceptFactionUID,
                                         &TGroup::InterceptUnitUID};

} // namespace

TOrdersBefore::TOrdersBefore(const TGroup& group)
    : Path(group.Path), SpecOrders(group.SpecOrders), Stance{group.Posture, group.ROE} {
    for (const auto field : OrderFields) Values.emplace_back(field, group.*field);
}

void TOrdersBefore::PutBack(TGroup& group) const {
    for (const int order : SpecOrders) group.SetSpecOrder(order, true); // what hangs on them is worked out anew
    for (const auto& [field, value] : Values) group.*field = value;
    group.Posture = Stance.Posture;
    group.ROE = Stance.ROE;
    group.Path = Path;
    group.SpecOrders = SpecOrders;
}
