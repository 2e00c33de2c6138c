// What a headquarters that marches in step means for the corps beside it.
#include "commands/UCorpsInStep.h"

#include "commands/USpecialOrders.h"

using namespace SpecialOrder;

TCorpsInStep::TCorpsInStep(TGroup& headquarters) : Headquarters(headquarters), Corps(headquarters.ListFollowers()) {
    std::erase_if(Corps, [&](const TGroup* corps) {
        return !corps->IsMoving() || !corps->HasSpecOrder(SynchMove) || corps->EndSubSpace != Headquarters.EndSubSpace;
    });
}

void TCorpsInStep::Follow() const {
    if (Headquarters.Killed) return;
    const bool isOrdered = Headquarters.HasSpecOrder(SynchMove);
    if (isOrdered && Headquarters.IsMoving()) {
        Headquarters.SpreadSynchMove();
        return TCorpsInStep(Headquarters).TakePosture();
    }
    for (TGroup* corps : Corps) {
        while (!corps->Killed && corps->RemoveLastWaypoint()) {
        }
        if (!isOrdered) corps->SetSpecOrder(SynchMove, false);
    }
}

void TCorpsInStep::TakePosture() const {
    for (TGroup* corps : Corps) {
        if (corps->CountLineUnits() == 0) continue;
        corps->SetPosture(Headquarters.Posture);
        corps->SetSpecOrder(Assault, Headquarters.HasSpecOrder(Assault));
        if (corps->GetROE() == Engagement::Evasive) corps->SetROE(Headquarters.GetROE()); // it may have been passive
        ReviewPosture(*corps);
        corps->CalcStrength();
    }
}
