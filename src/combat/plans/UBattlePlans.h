// The plans that the two sides of a battle follow round by round, and how each of them fared.
#pragma once

#include "combat/UBattleTypes.h"

class TBattlePlanDef;
class TFaction;
class TGroup;
class TSubUnit;

enum class CheckFamily : bool { No, Yes };

/// Every `index` is a round; one past the plans or past the rounds of a day counts as the last.
class TBattlePlans {
public:
    struct TOutcomes {
        int Successes = 0, Failures = 0, Counters = 0;
    };
    struct TPlanInfo {
        int PlanUID = 0;
        TOutcomes Outcomes;
    };

    void Clear();
    void ClearSideA();
    void ClearSideB();
    void AddPlanA(int planUID);
    void AddPlanB(int planUID);
    /// From `index` on the side follows plan 0.
    void ResetLaterPlans(int index, TPlanSide side);
    void AddOutcome(int index, TPlanSide side, int succeeded, int failed, int countered);

    static TPlanSide GetSideOf(const TFaction& faction);
    /// All 0 when there are no plans.
    TPlanInfo GetPlanInfo(int index, TPlanSide side) const;
    /// The three give nothing when there are no plans.
    const TBattlePlanDef* GetPlanDef(int index, TPlanSide side) const;
    const TBattlePlanDef* GetPlanDefForGroup(int index, const TGroup& group) const;
    const TBattlePlanDef* GetPlanDefForElement(int index, const TSubUnit& element, CheckFamily check) const;
    /// The plan that bears on the element, after what its group has made of it; nothing when there is none.
    const TBattlePlanDef* GetFollowedPlan(int index, const TSubUnit& element) const;

    /// In percent, that the group carries out the plan in a round. Beyond 100 it can bear some opposition.
    static int GetUncounteredChance(const TBattlePlanDef& plan, const TSubUnit* leader, const TGroup* group);
    /// Tries the side's plan for one group and gives a PlanResult, which the caller keeps in the group.
    int RollPlan(int index, TPlanSide side, const TSubUnit* leader, TGroup* group);

    std::string Serialize() const;
    void UnSerialize(std::string_view text);

private:
    struct TSide {
        std::vector<int> Plans;
        std::vector<TOutcomes> Outcomes; ///< by round; grows when a round is first counted
    };

    TSide& SideOf(TPlanSide side) { return side == TPlanSide::A ? SideA : SideB; }
    const TSide& SideOf(TPlanSide side) const { return side == TPlanSide::A ? SideA : SideB; }
    int ClampIndex(int index) const;

    TSide SideA, SideB;
};
