// Garrisons for the faction's valuable towns: from the troops that stand there, and from farther away.
#include "ai/land/UAIFieldStep.h"
#include "foundation/lists/URandomBag.h"

namespace {

class TGarrisons : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void UseTroopsOnTheSpot() {
        for (Choosy choosy : {Choosy::Yes, Choosy::No})
            ForLandGroups(Walk::FirstToLast, [&](TGroup& group) { KeepSmallGroup(group, choosy); });
        for (int mostHealth : {50, 100}) // worn units are left behind first
            ForLandGroups(Walk::FirstToLast, [&](TGroup& group) { LeaveDetachment(group, mostHealth); });
        ForLandGroups(Walk::FirstToLast, [&](TGroup& group) { LeaveWeakenedUnits(group); });
    }

    void BringTroopsFromAfar() {
        std::vector<TRegion*> regions;
        TIntList weights;
        for (int regionUID : Theater) {
            TRegion& region = View(regionUID);
            if (!NeedsGarrison(region) || IsQuiet(region)) continue;
            regions.push_back(&region);
            weights.push_back(region.AI.AISelfVal);
        }
        weights.ScaleToMax(100);
        for (int& weight : weights) weight = std::max(1, weight);
        for (int index : DrawAllByWeight(weights)) FindGarrisonFor(*regions[index]);
    }

private:
    /// Yes: a disloyal objective takes only regulars.
    enum class Choosy : bool { No, Yes };

    // --- Regions

    bool NeedsGarrison(const TRegion& region) const {
        return region.HasStructures() && region.AI.AINeed >= region.AI.GarrisonValue &&
               StrategicValue(region.UID, ValueFor::Faction) != 0;
    }

    static bool IsDisloyal(const TRegion& region) { return region.GetLoyalty() < popLoyaltyStratControl; }

    bool IsQuiet(const TRegion& region) const {
        constexpr int MostThreat = 25; // in a theater in balance
        return region.AI.AIThreat * Theater.AI.LandRatio <= MostThreat && !IsDisloyal(region);
    }

    /// Quiet and of little worth: militia will do.
    bool IsBackwater(const TRegion& region) const {
        return IsQuiet(region) && StrategicValue(region.UID, ValueFor::Faction) < 2;
    }

    // --- Missions and detachments

    const TAIAgenda& Garrison(TGroup& group, TRegion& region, int fitness) const {
        const int lock = Theater.AI.LandRatio > 1 ? LockLevel::Weak : LockLevel::Normal;
        Assign(group, region);
        return TAIEngine::AddRegionAgenda(group, region.UID, Goal::Garrison, MissionValue(region), lock, fitness);
    }

    const TAIAgenda& GarrisonOnTheSpot(TGroup& group) const {
        constexpr int LeastFitness = 25;
        TRegion& region = HomeOf(group);
        return Garrison(group, region, std::max(LeastFitness, FitnessFor(group, Operation::Defend, region)));
    }

    /// One line unit, with guns and supplies unless the theater is safe.
    TSplitOrder DetachmentFor(const TRegion& region, int supportsKept, int mostHealth) const {
        constexpr double SafeWithoutGuns = 3, SafeWithoutSupplies = 4;
        return {.LineCount = 1,
                .LineKeep = 1,
                .ArtilleryCount = Theater.AI.LandRatio < SafeWithoutGuns ? 1 : 0,
                .ArtilleryKeep = supportsKept,
                .SupplyCount = Theater.AI.LandRatio < SafeWithoutSupplies ? 1 : 0,
                .SupplyKeep = supportsKept,
                .ZeroSubTypeLimit = IsDisloyal(region) ? 1 : 0,
                .MaxHitsPercent = mostHealth,
                .HitsAgainstCurrentMax = false,
                .LeaderOnlyUnitsToo = false,
                .MaxPower = aiCMN_CbtPwrBigLine - 1};
    }

    static bool CanSpareAUnit(const TGroup& group) {
        return group.GetStrength() - group.GetAverageLinePower() >= HomeOf(group).AI.AIThreat;
    }

    static bool IsFreeToMoveOn(const TGroup& group) {
        return CanMarch(group) && LockOf(group) < LockLevel::Normal && !HasGoal(group, Goal::Garrison) &&
               !HasGoal(group, Goal::Recover) && !HasGoal(group, Goal::KeepPosition);
    }

    // --- On the spot

    void KeepSmallGroup(TGroup& group, Choosy choosy) {
        if (!CanMarch(group) || group.CountLineUnits() == 0 || group.IsGHQStack() || HasGoal(group, Goal::Garrison) ||
            IsLight(group) || FacesEnemy(group) || group.GetStrength() >= aiCMN_CbtPwrBigLine)
            return;
        const TRegion& region = HomeOf(group);
        if (!NeedsGarrison(region) || (IsBackwater(region) && !group.IsSingleMilitiaUnit())) return;
        if (choosy == Choosy::Yes && Regions.IsObjectiveRegion(Faction, region.UID) && IsDisloyal(region) &&
            group.CountUnitsOfSubTypes({SubType::Regular}) == 0)
            return;

        const TAIAgenda& agenda = GarrisonOnTheSpot(group);
        Log({"_GAO_ Step 1", group.GetDebugText(), "is garrisoning region", region.UID, region.Name, "SelfVal",
             region.AI.AISelfVal});
        LogAgenda(agenda);
    }

    /// Nothing, and the stack is whole, when no line unit would go.
    static TGroup* SplitWithLineUnit(TGroup& stack, const TSplitOrder& order) {
        TGroup* detachment = stack.Split(order);
        if (!detachment || detachment->CountLineUnits() > 0) return detachment;

        // Its line units are all too big: one of them may be made of smaller ones.
        TUnit* unit = stack.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes);
        stack.AddGroup(*detachment, FreeEmpty::Yes);
        if (!unit || !unit->CanSplitCombined() || !unit->SplitCombined()) return nullptr;
        unit->UpdateCombinedInfo();
        detachment = stack.Split(order);
        if (!detachment || detachment->CountLineUnits() > 0) return detachment;
        stack.AddGroup(*detachment, FreeEmpty::Yes);
        return nullptr;
    }

    void LeaveDetachment(TGroup& stack, int mostHealth) {
        constexpr int LineUnitsPerSupport = 4;
        const TRegion& region = HomeOf(stack);
        const int lineUnits = stack.CountLineUnits();
        if (lineUnits < 2 || !IsFreeToMoveOn(stack) || !NeedsGarrison(region) || IsBackwater(region) ||
            !CanSpareAUnit(stack))
            return;
        const int supportsKept = std::max(1, lineUnits / LineUnitsPerSupport);
        TGroup* detachment = SplitWithLineUnit(stack, DetachmentFor(region, supportsKept, mostHealth));
        if (!detachment) return;

        const TAIAgenda& agenda = GarrisonOnTheSpot(*detachment);
        Log({"_GAO_ Step 2", detachment->GetDebugText(), "is garrisoning region", region.UID, region.Name,
             "New PickVal", region.AI.PickVal});
        LogAgenda(agenda);
    }

    /// Militia first; never all of them.
    static std::vector<TUnit*> WeakenedUnitsOf(const TGroup& stack) {
        std::vector<TUnit*> weakened;
        const auto collect = [&](const TCodeSet& subTypes, int mostCondition) {
            for (TUnit* unit : stack.Units) {
                if (CountOf(weakened) >= stack.Count() - 1 || !subTypes.Has(unit->GetSubType())) continue;
                const int condition = unit->GetStrengthPercent(ConditionBy::Minimum);
                if (condition > mostCondition) continue;
                Log({"Adding", unit->UID, unit->GetDisplayName(), unit->GetPower(), condition});
                weakened.push_back(unit);
            }
        };
        collect({SubType::Militia}, 40);
        collect({SubType::Regular, SubType::Cavalry, SubType::Artillery}, 35);
        return weakened;
    }

    void LeaveWeakenedUnits(TGroup& stack) {
        const TRegion& region = HomeOf(stack);
        if (!region.FindCityScape() || !IsFreeToMoveOn(stack) || stack.GetStackCmdPenaltyDefault() <= 0) return;
        const std::vector<TUnit*> weakened = WeakenedUnitsOf(stack);
        if (weakened.empty()) return;

        TGroup& garrison = CreateGroupBeside(stack);
        garrison.SetPosture(Posture::Passive);
        for (TUnit* unit : weakened) garrison.AddUnit(*unit, UpdateLevel::None);
        garrison.Update(UpdateLevel::Full);
        stack.Update(UpdateLevel::Full);
        TAIEngine::AddRegionAgenda(garrison, region.UID, Goal::Garrison, MissionValue(region), LockLevel::Weak, 100)
            .NewPosture = Posture::Passive;
        Log({"_GAO_ Step 3", garrison.UID, garrison.GetName(), "in region", garrison.GetStartRegionName(),
             "will garrison weakened units in region", region.Name, "% Health",
             garrison.GetHitsPercent(HitsAgainst::Present), "% Cohesion", garrison.GetCohesionPercent()});
    }

    // --- From afar

    bool CanSendGarrison(const TGroup& group) const {
        return group.IsPlainStack() && !IsLight(group) && !HasGoal(group, Goal::Garrison) && !HostsAgent(group) &&
               CanSpareAUnit(group) && LockOf(group) <= LockLevel::Weak;
    }

    /// A small group goes itself; a big one sends its militia, or else what it has.
    TGroup* GarrisonOutOf(TGroup& group, const TRegion& region) const {
        if (group.GetStrength() < aiCMN_CbtPwrBigLine && group.CountSupportUnits() <= 1) return &group;
        const TSplitOrder any = DetachmentFor(region, 1, 100);
        TSplitOrder militia = any;
        militia.OnlySubType2 = true;
        TGroup* detachment = group.Split(militia);
        return detachment ? detachment : group.Split(any);
    }

    void FindGarrisonFor(TRegion& region) {
        constexpr int Radius = 6;
        std::vector<int> tried;
        const auto canSend = [&](const TGroup& group) { return CanSendGarrison(group); };
        while (TGroup* group = PickUntried(region.UID, Radius, pgcRootStrength | pgcTimeToCenter, tried, canSend)) {
            TGroup* garrison = GarrisonOutOf(*group, region);
            if (!garrison) continue;
            if (const int fitness = FitnessFor(*garrison, Operation::Defend, region); fitness != 0) {
                LogAgenda(Garrison(*garrison, region, fitness));
                Log({"_DGA_", garrison->GetDebugText(), "will garrison region", region.UID, region.Name});
                return;
            }
            Log({"DistantGarrison", "RollBack of", garrison->GetDebugText(), "Fitness 0 toward", region.UID,
                 region.Name, "can be a PF problem"});
            if (garrison == group) return;
            group->AddGroup(*garrison, FreeEmpty::Yes);
        }
    }
};

} // namespace

bool TAIEngine::GarrisonObjectives(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"GarrisonObjectives", "Entering GarrisonObjectives (_GAO_)", "Ended GarrisonObjectives",
                           Gate::Troops};
    TGarrisons garrisons(*this, faction, theater);
    return garrisons.Run(Step, [&] { garrisons.UseTroopsOnTheSpot(); });
}

bool TAIEngine::DistantGarrison(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"DistantGarrison", "Entering DistantGarrison (_DGA_)", "Ended DistantGarrison"};
    if (theater.AI.OwnLandPower == 0 && faction.GetKind() != FactionKind::Major) return true;
    TGarrisons garrisons(*this, faction, theater);
    return garrisons.Run(Step, [&] { garrisons.BringTroopsFromAfar(); });
}
