// What a headquarters that marches in step means for the corps beside it.
#include "commands/UCorpsInStep.h"

#include "commands/USpecialOrders.h"
#include "factions/UFaction.h"
#include "foundation/texts/ULocalize.h"

using namespace SpecialOrder;

namespace {

void EndMarch(TGroup& corps, int leg) {
    corps.RemoveWaypointsAfter(leg);
    if (leg == 0) corps.SetSpecOrder(SynchMove, false);
}

bool GoesAlong(const TGroup& corps, const TGroup& leader) {
    return leader.IsMoving() && corps.EndSubSpace == leader.EndSubSpace;
}

/// Whom the corps follow: the staff, or the general where the rules know none.
int FindHead(const TGroup& headquarters) {
    const TUnit* staff = headquarters.GetGHQUnit();
    const TUnit* head = staff ? staff : headquarters.GetCommanderUnit();
    return head ? head->UID : NoUID;
}

/// A force that has joined another is empty first.
bool IsGone(const TGroup& group) {
    return group.Killed || group.IsEmpty();
}

} // namespace

TCorpsInStep::TCorpsInStep(TGroup& headquarters)
    : Headquarters(headquarters), HeadUID(FindHead(headquarters)), Corps(headquarters.ListFollowers()) {
    std::erase_if(Corps, [&](const TGroup* corps) {
        return !corps->HasSpecOrder(SynchMove) || !GoesAlong(*corps, Headquarters);
    });
}

TGroup& TCorpsInStep::GetLeader() const {
    const TUnit* head = Headquarters.GetFaction()->GetUnitByUID(HeadUID);
    return head ? *head->GetParentGroup() : Headquarters;
}

void TCorpsInStep::Follow() const {
    if (TGroup& leader = GetLeader(); !IsGone(leader) && leader.IsMoving()) {
        leader.SpreadSynchMove();
        TCorpsInStep(leader).TakePosture();
    }
    StayUnlessLed();
}

void TCorpsInStep::StayUnlessLed() const {
    const TGroup& leader = GetLeader();
    const TListGroups led = IsGone(leader) ? TListGroups() : leader.ListFollowers();
    for (TGroup* corps : Corps)
        if (corps != &leader && !(Contains(led, corps) && GoesAlong(*corps, leader))) EndMarch(*corps, 0);
}

void TCorpsInStep::EndMarchAt(int leg) const {
    for (TGroup* corps : Corps) EndMarch(*corps, leg);
}

void TCorpsInStep::TakePosture() const {
    for (TGroup* corps : Corps) {
        if (corps->CountLineUnits() == 0) continue;
        corps->TakePostureOf(Headquarters);
        corps->SetSpecOrder(Assault, Headquarters.HasSpecOrder(Assault));
        ReviewPosture(*corps);
        corps->CalcStrength();
    }
}

std::string GetLeftBehindText(const TGroup& headquarters) {
    if (!headquarters.IsMoving()) return "";
    Lines names;
    for (const TGroup* corps : headquarters.ListFollowers())
        if (!GoesAlong(*corps, headquarters)) names.push_back(corps->GetName());
    return names.empty()
               ? ""
               : FormatLocal(GetLocalString("strCannotMarchInStep"), {headquarters.GetName(), Join(names, ", ")});
}
