// Looking up and trying the plans of a battle, and their text inside a battle summary.
#include "combat/plans/UBattlePlans.h"

#include "combat/plans/UBattlePlanDef.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr std::string_view NoPlans = "BPL";
constexpr int FallbackPlan = 0;

TPlanSide Opposite(TPlanSide side) {
    return side == TPlanSide::A ? TPlanSide::B : TPlanSide::A;
}

/// A plan can only be countered by one that its own commander has brought off.
bool EnemyPlanHolds(const TGroup* group) {
    const TFaction* faction = group ? group->GetFaction() : nullptr;
    const TSubUnit* enemyLeader =
        faction ? GameSim->Regions->GetBestLeaderInRegion(*faction, group->StartSubSpace, Relation::Enemy) : nullptr;
    return enemyLeader && enemyLeader->GetGroup()->Battle.BattlePlan == PlanResult::Succeeded;
}

} // namespace

void TBattlePlans::Clear() {
    ClearSideA();
    ClearSideB();
}

void TBattlePlans::ClearSideA() {
    SideA = {};
}

void TBattlePlans::ClearSideB() {
    SideB = {};
}

void TBattlePlans::AddPlanA(int planUID) {
    SideA.Plans.push_back(planUID);
}

void TBattlePlans::AddPlanB(int planUID) {
    SideB.Plans.push_back(planUID);
}

int TBattlePlans::ClampIndex(int index) const {
    return std::max(0, std::min({index, cbtNbRoundsPerDay - 1, CountOf(SideA.Plans) - 1}));
}

void TBattlePlans::ResetLaterPlans(int index, TPlanSide side) {
    std::vector<int>& plans = SideOf(side).Plans;
    for (int later = std::max(0, index); later < CountOf(plans); ++later) plans[later] = FallbackPlan;
}

void TBattlePlans::AddOutcome(int index, TPlanSide side, int succeeded, int failed, int countered) {
    index = ClampIndex(index);
    std::vector<TOutcomes>& outcomes = SideOf(side).Outcomes;
    if (!IsIndexOf(index, outcomes)) outcomes.resize(index + 1);
    outcomes[index].Successes += succeeded;
    outcomes[index].Failures += failed;
    outcomes[index].Counters += countered;
}

TPlanSide TBattlePlans::GetSideOf(const TFaction& faction) {
    return GameSim->PlayerFaction && faction.IsAllyOf(GameSim->PlayerFaction) ? TPlanSide::A : TPlanSide::B;
}

TBattlePlans::TPlanInfo TBattlePlans::GetPlanInfo(int index, TPlanSide side) const {
    if (SideA.Plans.empty()) return {};
    index = ClampIndex(index);
    const TSide& chosen = SideOf(side);
    return {IsIndexOf(index, chosen.Plans) ? chosen.Plans[index] : FallbackPlan,
            IsIndexOf(index, chosen.Outcomes) ? chosen.Outcomes[index] : TOutcomes{}};
}

const TBattlePlanDef* TBattlePlans::GetPlanDef(int index, TPlanSide side) const {
    return SideA.Plans.empty() ? nullptr : BattlePlanDefs.Get(GetPlanInfo(index, side).PlanUID);
}

const TBattlePlanDef* TBattlePlans::GetPlanDefForGroup(int index, const TGroup& group) const {
    const TFaction* faction = SideA.Plans.empty() ? nullptr : group.GetFaction();
    return faction ? GetPlanDef(index, GetSideOf(*faction)) : nullptr;
}

const TBattlePlanDef* TBattlePlans::GetPlanDefForElement(int index, const TSubUnit& element, CheckFamily check) const {
    const TFaction* faction = SideA.Plans.empty() ? nullptr : element.GetFaction();
    const TBattlePlanDef* plan = faction ? GetPlanDef(index, GetSideOf(*faction)) : nullptr;
    return plan && (check == CheckFamily::No || plan->IsFamilyAllowed(element.GetFamily())) ? plan : nullptr;
}

const TBattlePlanDef* TBattlePlans::GetFollowedPlan(int index, const TSubUnit& element) const {
    const TBattlePlanDef* plan = GetPlanDefForElement(index, element, CheckFamily::Yes);
    const TGroup* group = plan ? element.GetGroup() : nullptr;
    return group ? BattlePlanDefs.GetBranch(plan, group->Battle.BattlePlan) : plan;
}

int TBattlePlans::GetUncounteredChance(const TBattlePlanDef& plan, const TSubUnit* leader, const TGroup* group) {
    int chance = plan.SuccessBase;
    if (leader && group) chance += plan.SuccessLdr.ChangeFor(leader->GetRatingFor(group->Posture));
    if (group) chance += plan.SuccessCoh.ChangeFor(group->GetCohesionPercent());
    return chance;
}

int TBattlePlans::RollPlan(int index, TPlanSide side, const TSubUnit* leader, TGroup* group) {
    const TBattlePlanDef* plan = GetPlanDef(index, side);
    if (!plan) return PlanResult::Failed;

    const TBattlePlanDef* enemyPlan = GetPlanDef(index, Opposite(side));
    const bool opposed = enemyPlan && plan->IsCounterPlan(enemyPlan->UID) && EnemyPlanHolds(group);
    const int chance = GetUncounteredChance(*plan, leader, group);
    const int roll = Dice(100);

    const bool succeeded = roll <= chance + (opposed ? enemyPlan->CounterValue : 0);
    const bool countered = !succeeded && roll <= chance;
    AddOutcome(index, side, succeeded, !succeeded && !countered, countered);
    if (group)
        group->AddCohesion(succeeded ? plan->OwnCohSuccess : countered ? plan->OwnCohCountered : plan->OwnCohFail);
    if (!succeeded) ResetLaterPlans(index + 1, side);
    return succeeded ? PlanResult::Succeeded : countered ? PlanResult::Countered : PlanResult::Failed;
}

std::string TBattlePlans::Serialize() const {
    std::string text;
    for (int index = 0; index < std::min(CountOf(SideA.Plans), cbtNbRoundsPerDay); ++index) {
        for (TPlanSide side : {TPlanSide::A, TPlanSide::B}) {
            const auto [planUID, outcomes] = GetPlanInfo(index, side);
            text += Concat(planUID, '|', outcomes.Successes, '|', outcomes.Failures, '|', outcomes.Counters, '|');
        }
    }
    return text.empty() ? std::string(NoPlans) : text;
}

void TBattlePlans::UnSerialize(std::string_view text) {
    constexpr int FieldsPerRound = 8, LongestTextWithoutPlans = 12;
    Clear();
    if (CountOf(text) <= LongestTextWithoutPlans) return;
    const int fieldCount = CountFields(text);
    if (fieldCount % FieldsPerRound != 0) {
        LogMsg({"TBattlePlans.UnSerialize", "Data must be in pack of 8, exiting, data were", text}, Error);
        return;
    }

    Fields fields(text);
    for (int index = 0; index < std::min(fieldCount / FieldsPerRound, cbtNbRoundsPerDay); ++index) {
        for (TSide* side : {&SideA, &SideB}) {
            side->Plans.push_back(fields.NextInt());
            side->Outcomes.push_back({fields.NextInt(), fields.NextInt(), fields.NextInt()});
        }
    }
}
