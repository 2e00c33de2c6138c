// Giving the selected group its posture and its orders.
#include "commands/USpecialOrders.h"

#include "commands/USelection.h"

namespace {

/// What one group takes, as of the rails, the others cannot use any more.
void ForgetUsableOrders() {
    for (TGroup* group : GameSim->PlayerFaction->Groups) group->ClearSpecOrderCache();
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
