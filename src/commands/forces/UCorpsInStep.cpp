// What a headquarters that marches in step means for the corps beside it.
#include "commands/forces/UCorpsInStep.h"

#include "commands/UMapForces.h"
#include "commands/forces/USpecialOrders.h"
#include "factions/UFaction.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"

using namespace SpecialOrder;

namespace {

void EndMarch(TGroup& corps, int leg) {
    corps.RemoveWaypointsAfter(leg);
    if (leg == 0) corps.SetSpecOrder(SynchMove, false);
}

bool GoesAlong(const TGroup& corps, const TGroup& leader) {
    return leader.IsMoving() && corps.EndSubSpace == leader.EndSubSpace;
}

bool IsTakenAlong(const TGroup& corps, const TGroup& leader) {
    return corps.HasSpecOrder(SynchMove) && GoesAlong(corps, leader);
}

/// Those that it has taken along, and all that stand beside it while it stands: outside a town, or in it.
TListGroups ListThoseInStep(const TGroup& headquarters) {
    TListGroups corps = headquarters.ListFollowers();
    std::erase_if(corps, [&](const TGroup* each) {
        if (headquarters.IsMoving()) return !IsTakenAlong(*each, headquarters);
        return each->IsMoving() || IsGivingUp(*each) || each->IsSheltered() != headquarters.IsSheltered();
    });
    return corps;
}

/// Whom the corps follow: the staff, or the general where the rules know none.
int FindHead(const TGroup& headquarters) {
    const TUnit* staff = headquarters.GetGHQUnit();
    const TUnit* head = staff ? staff : headquarters.GetCommanderUnit();
    return head ? head->UID : NoUID;
}

/// Into the town where the march ends, or beside it.
void ShareSideOfWalls(const TGroup& headquarters) {
    for (TGroup* corps : ListThoseInStep(headquarters))
        if (corps->FindsShelterIn(headquarters.EndSubSpace))
            corps->SetSpecOrder(EnterStructure, headquarters.HasSpecOrder(EnterStructure));
}

Lines TellOfCorps(const char* text, const TGroup& headquarters, const Lines& names) {
    if (names.empty()) return {};
    return {FormatLocal(GetLocalString(text), {headquarters.GetName(), Join(names, ", ")})};
}

/// Those who have kept a town or fort of ours until now.
Lines TellOfTownLeft(const TGroup& headquarters) {
    Lines names;
    if (headquarters.IsMoving())
        for (const TGroup* corps : ListThoseInStep(headquarters))
            if (IsGroupInside(*corps)) names.push_back(corps->GetName());
    const TStructure* town = GameSim->Regions->GetMainStructure(headquarters.StartSubSpace);
    if (names.empty() || !town) return {};
    return {FormatLocal(GetLocalString("strLeaveTownInStep"),
                        {headquarters.GetName(), town->Name, Join(names, ", "), town->Name})};
}

} // namespace

bool IsGone(const TGroup& group) {
    return group.Killed || group.IsEmpty();
}

TCorpsInStep::TCorpsInStep(TGroup& headquarters)
    : Headquarters(headquarters), HeadUID(FindHead(headquarters)), Corps(headquarters.ListFollowers()) {
    std::erase_if(Corps, [&](const TGroup* corps) { return !IsTakenAlong(*corps, Headquarters); });
}

TGroup& TCorpsInStep::GetLeader() const {
    const TUnit* head = Headquarters.GetFaction()->GetUnitByUID(HeadUID);
    return head ? *head->GetParentGroup() : Headquarters;
}

Lines TCorpsInStep::Follow() const {
    if (TGroup& leader = GetLeader(); !IsGone(leader) && leader.IsMoving()) {
        leader.SpreadSynchMove();
        ShareHeadquartersPosture(leader);
        ShareSideOfWalls(leader);
    }
    return StayUnlessLed();
}

Lines TCorpsInStep::StayUnlessLed() const {
    const TGroup& leader = GetLeader();
    const TListGroups led = IsGone(leader) ? TListGroups() : leader.ListFollowers();
    Lines left;
    for (TGroup* corps : Corps) {
        const bool isLed = Contains(led, corps);
        if (corps == &leader || (isLed && GoesAlong(*corps, leader))) continue;
        EndMarch(*corps, 0);
        if (!isLed && !IsGone(*corps)) left.push_back(corps->GetName());
    }
    return left.empty() ? left : Lines{FormatLocal(GetLocalString("strNoLongerInStep"), {Join(left, ", ")})};
}

void TCorpsInStep::EndMarchAt(int leg) const {
    for (TGroup* corps : Corps) EndMarch(*corps, leg);
}

void ShareHeadquartersPosture(const TGroup& headquarters) {
    for (TGroup* corps : ListThoseInStep(headquarters)) {
        if (corps->CountLineUnits() == 0) continue;
        corps->TakePostureOf(headquarters);
        corps->SetSpecOrder(Assault, headquarters.HasSpecOrder(Assault));
        ReviewPosture(*corps);
        corps->CalcStrength();
    }
}

Lines ListWhoCannotAttackInStep(const TGroup& headquarters) {
    Lines hesitate;
    if (headquarters.Posture == Posture::Offensive)
        for (const TGroup* corps : ListThoseInStep(headquarters))
            if (corps->CountLineUnits() > 0 && IsKeptFromAttack(*corps)) hesitate.push_back(corps->GetName());
    return TellOfCorps("strCannotAttackInStep", headquarters, hesitate);
}

Lines ListWarningsInStep(const TGroup& headquarters) {
    Lines stay;
    if (headquarters.IsMoving())
        for (const TGroup* corps : headquarters.ListFollowers())
            if (!GoesAlong(*corps, headquarters)) stay.push_back(corps->GetName());
    Lines warnings = TellOfTownLeft(headquarters);
    std::ranges::copy(TellOfCorps("strCannotMarchInStep", headquarters, stay), std::back_inserter(warnings));
    std::ranges::copy(ListWhoCannotAttackInStep(headquarters), std::back_inserter(warnings));
    return warnings;
}
