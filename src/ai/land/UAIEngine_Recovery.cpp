// Worn-out groups, or the worst units of a stack, are pulled back to recover where there is supply.
#include "ai/land/UAIFieldStep.h"

namespace {

class TRecovery : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void WithdrawAll() {
        constexpr int Sound = 75;
        ForLandGroups(Walk::LastToFirst, [&](TGroup& group) {
            if (group.LinkedGroupUID != NoUID || !CanMarch(group) || Health(group) >= Sound) return;
            Handling(group, "Checking ");
            if (Health(group) <= Threshold())
                Withdraw(group);
            else if (TGroup* worst = group.IsPlainStack() ? SplitOffWorstUnits(group) : nullptr)
                Withdraw(*worst);
        });
    }

private:
    static int Hits(const TGroup& group) { return group.GetHitsPercent(HitsAgainst::Present); }
    static int Health(const TGroup& group) { return HealthOf(group, HitsAgainst::Present); }

    /// The health at which troops leave the line. The stronger side can afford to rest them earlier.
    int Threshold() const {
        constexpr int InBalance = 30, PerRatio = 5;
        return InBalance + Round(PerRatio * (Theater.AI.LandRatio - 1));
    }

    /// A split always leaves a unit behind, so the group goes on.
    TGroup* SplitOffWorstUnits(TGroup& group) const {
        TGroup* worst = group.Split({.LineCount = group.CountLineUnits(),
                                     .ArtilleryCount = group.CountUnitsOfSubTypes({SubType::Artillery}),
                                     .MaxHitsPercent = Threshold(),
                                     .HitsAgainstCurrentMax = false,
                                     .LeaderOnlyUnitsToo = false});
        if (!worst) return nullptr;
        Log({"_DDU_", worst->GetName(), "created in region", worst->GetStartRegionName(), "with", worst->Count(),
             "unit(s), Health:", Hits(*worst), "%"});
        Log({"_DDU_", group.GetName(), group.UID, "has now", group.Count(), "units, Health:", Hits(group), "%"});
        return worst;
    }

    TRegion* FindRestingPlace(TGroup& group) const {
        if (rulSupply >= SupplyMode::Stocks && HomeOf(group).GetNetStock(SupplyType::General) > 0)
            return &HomeOf(group);
        for (int radius : {3, 5, 7})
            if (TRegion* region = Engine.PickRegionNear(Faction, group.StartSubSpace, radius, &group,
                                                        rpcSupply | rpcLowThreat | rpcSelfVal | rpcTravelTime))
                return region;
        return nullptr;
    }

    void Withdraw(TGroup& group) {
        constexpr int Value = 100;
        constexpr double SafeRatio = 3.0;
        Handling(group, "Recover ");
        const int health = Health(group);
        // No fault: a unit is split off for the elements that it lacks, and those that it has left may be fit.
        if (health > Threshold())
            Log({"_DDU_ Erroneous logic for group", group.UID, group.GetName(), "too healthy/Too much cohesion"});
        const TRegion* region = FindRestingPlace(group);
        if (!region) return;

        TAIEngine::AddRegionAgenda(group, region->UID, Goal::Recover, Value, LockLevel::Weak, 100 - health).NewPosture =
            region->AI.LocalRatio >= SafeRatio ? Posture::Passive : Posture::Defensive;
        Log({"_DDU_, Standard Recover segment: Group", group.UID, group.GetName(), "in region",
             group.GetStartRegionName(), "will recover in region", region->Name, "% Health", Hits(group), "% Cohesion",
             group.GetCohesionPercent()});
    }
};

} // namespace

bool TAIEngine::DetachDamagedUnits(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"DetachDamagedUnits", "Detach Damaged Units (_DDU_)", "Ended Damaged Units", Gate::Troops};
    TRecovery recovery(*this, faction, theater);
    return recovery.Run(Step, [&] { recovery.WithdrawAll(); });
}
