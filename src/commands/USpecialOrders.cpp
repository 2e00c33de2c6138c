// Giving the selected group its posture and its orders.
#include "commands/USpecialOrders.h"

#include "commands/USelection.h"

namespace {

/// What one group takes, as of the rails, the others cannot use any more.
void ForgetUsableOrders() {
    for (TGroup* group : GameSim->PlayerFaction->Groups) group->ClearSpecOrderCache();
}

void DropOrders(TGroup& group, std::initializer_list<int> orders) {
    for (int order : orders)
        if (group.HasSpecOrder(order)) group.SetSpecOrder(order, false);
}

/// False when the group has gone aboard its carrier.
bool ReviewMove(TGroup& group) {
    if (!group.IsMoving()) return true;
    group.CalcPathCosts();
    const std::vector<int>& days = group.Move.PathCosts;
    if (days.empty() || days.back() < Impassable) return true;
    DropOrders(group, {SpecialOrder::NavalIntercept});
    return !group.CancelMove();
}

void ReviewPosture(TGroup& group) {
    if (group.Posture <= Posture::Offensive && (!group.IsActivated() || group.HasMarkedUnit()))
        group.SetPosture(Posture::Defensive);
    if (group.HasSpecOrder(SpecialOrder::Destruct)) group.SetPosture(Posture::Passive);
    if (group.Posture != Posture::Offensive) DropOrders(group, {SpecialOrder::Assault});
    if (group.IsNaval()) DropOrders(group, {SpecialOrder::ForcedMarch, SpecialOrder::Ambush});
    group.ValidateROE();
}

} // namespace

TGroup* GetCommandedGroup() {
    TGroup* group = GetSelGroup();
    return group && !IsHosting() && group->GetFaction() == GameSim->PlayerFaction ? group : nullptr;
}

void SetPostureButton(PostureButton button) {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    switch (button) {
    case PostureButton::Assault:
    case PostureButton::Offensive: group->SetPosture(Posture::Offensive); break;
    case PostureButton::Defensive: group->SetPosture(Posture::Defensive); break;
    case PostureButton::Passive: group->SetPosture(Posture::Passive); break;
    }
    group->SetSpecOrder(SpecialOrder::Assault, button == PostureButton::Assault);

    if (!group->IsActivated()) {
        if (group->Posture <= Posture::Offensive) group->SetPosture(Posture::Defensive);
        group->SetOrderList({SpecialOrder::Delayed});
    } else if (group->HasSpecOrder(SpecialOrder::Destruct) || group->HasSpecOrder(SpecialOrder::Surrender)) {
        group->SetPosture(Posture::Passive);
    } else {
        group->ValidateROE();
    }
    ForgetUsableOrders();
}

void SetROEButton(int roe) {
    constexpr int HighestROE = 3;
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    group->SetROE(std::clamp(roe, 0, HighestROE));
    group->ValidateROE();
}

void ToggleSpecOrder(int order) {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    if (group->HasSpecOrder(order))
        group->SetSpecOrder(order, false);
    else if (group->CanUseSpecOrder(order))
        group->SetSpecOrder(order, true);
    ForgetUsableOrders();
}

void ReviewOrders() {
    if (!GameSim->PlayerFaction) return;
    for (TGroup* group : GameSim->PlayerFaction->Groups.Snapshot())
        if (!group->IsEmpty() && ReviewMove(*group)) ReviewPosture(*group);
}
