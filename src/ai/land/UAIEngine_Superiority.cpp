// Against each of the strongest enemy stacks of a theater, a master group gathers others until it is the stronger.
#include "ai/land/UAIFieldStep.h"

namespace {

constexpr int MostEnemies = 6;
constexpr int MasterRadius = 6, RecruitRadius = 4;
constexpr int WornOut = 40; ///< a condition, in percent
constexpr unsigned StrongAndNear = pgcStrength | pgcTimeToCenter;

class TSuperiority : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void CounterAll() {
        TListGroups handled;
        while (CountOf(handled) < MostEnemies) {
            const TListGroups strongest =
                Regions.GetMostPowEnemyGroupSeen(1, Theater, Faction, ForceKind::Land, OnlySeen{FoWActivated}, handled);
            if (strongest.empty()) return;
            TGroup& enemy = *strongest.front();
            if (enemy.IsLeadersOnly() || Regions.GetItem(enemy.StartSubSpace).IsBlocked()) return;
            handled.push_back(&enemy);
            Counter(enemy);
        }
    }

private:
    struct TOperation {
        TGroup &Enemy, &Master;
        int Need, Gathered;
        TListGroups Slaves{};
        int LongestMarch = 0; ///< of a slave to the master, in days
    };

    static int ForceOf(const TGroup& group) { return group.GetStrengthWithChildHQs(CorpsAtHandRadius); }
    static bool IsWornOut(const TGroup& group) { return group.GetConditionPercent(ConditionBy::Minimum) <= WornOut; }
    int DaysTo(TGroup& group, const TGroup& other) const { return Engine.GetPathCost(group, other.StartSubSpace); }

    static bool HasAbleCommander(const TGroup& group) {
        constexpr int Mediocre = 3;
        return group.GetCommander() && group.GetCommander()->StrategicRating() > Mediocre;
    }

    int NeedAgainst(const TGroup& enemy) const {
        constexpr int OfItsNeighbours = 50, OfItself = 140, PerEntrenchment = 20; // percent
        const int strength = enemy.GetStrength();
        const int around = Regions.GetEnemyPowerInRegions(RegionDefs.GetRegionsList(enemy.StartSubSpace, 1),
                                                          Faction.UID, UsualFixedWeights, ForceKind::Land);
        return (around - strength) * OfItsNeighbours / 100 + strength * OfItself / 100 +
               strength * enemy.Entrenchment * PerEntrenchment / 100;
    }

    void Counter(TGroup& enemy) {
        const int need = NeedAgainst(enemy);
        TGroup* master = FindMaster(enemy, need);
        if (!master) return;
        TOperation operation{enemy, *master, need, ForceOf(*master)};
        Recruit(operation);
        Log({"_MSG_", "gathered", operation.Gathered, "cbt pts, needing:", need});
        if (operation.Gathered < need) {
            Log({"_MSG_", master->UID, master->GetName(), "abort its operation against", enemy.UID, enemy.GetName(),
                 "not enough forces gathered"});
            return;
        }
        OrderMaster(operation);
        for (TGroup* slave : operation.Slaves) OrderSlave(*slave, operation);
    }

    // --- Who takes part

    bool CanBeMaster(TGroup& group, const TGroup& enemy, int need) const {
        constexpr int MostPercentOfNeed = 450;
        return (group.IsGHQStack() || group.CountLineUnits() > 0) && group.IsActivated() && !IsWornOut(group) &&
               AgentAllows(group, enemy.StartSubSpace) &&
               100 * DaysTo(group, enemy) <= aiMSG_CounterGroupMaxDistanceInPercTurn * DaysPerTurn &&
               ForceOf(group) <= need * MostPercentOfNeed / 100 && LockOf(group) < LockLevel::Normal;
    }

    /// GHQ stacks are asked first.
    TGroup* FindMaster(const TGroup& enemy, int need) const {
        std::vector<int> tried;
        const auto canBeMaster = [&](TGroup& group) { return CanBeMaster(group, enemy, need); };
        for (unsigned criteria : {unsigned{pgcGHQStrength | pgcTimeToCenter}, StrongAndNear})
            if (TGroup* group = PickUntried(enemy.StartSubSpace, MasterRadius, criteria, tried, canBeMaster))
                return group;
        return nullptr;
    }

    bool CanJoin(TGroup& recruit, const TOperation& operation) const {
        TGroup& master = operation.Master;
        return LockOf(recruit) < LockLevel::Normal && recruit.GetStrength() <= ForceOf(master) && !IsWornOut(recruit) &&
               !(master.IsPlainStack() && recruit.IsHQStack()) && IsOnTheWay(recruit, operation);
    }

    bool IsOnTheWay(TGroup& recruit, const TOperation& operation) const {
        const int mastersWay = DaysTo(operation.Master, operation.Enemy);
        const int toMaster = DaysTo(recruit, operation.Master);
        return toMaster + DaysTo(recruit, operation.Enemy) <= 2 * mastersWay;
    }

    void Recruit(TOperation& operation) const {
        TGroup& master = operation.Master;
        std::vector<int> tried{master.UID};
        if (master.IsGHQStack()) {
            operation.Slaves = master.GetChildHQStackListInRadius(master.StartSubSpace, CorpsAtHandRadius);
            Log({"_MSG_", master.GetName(), "recruiting", CountOf(operation.Slaves), "adjacent Child HQStacks"});
            for (const TGroup* corps : operation.Slaves) tried.push_back(corps->UID);
        }
        const auto suffices = [&](TGroup& recruit) {
            if (recruit.IsLeadersOnly()) return true;
            if (!CanJoin(recruit, operation)) return false;
            Log({"_MSG_", master.GetName(), "recruiting", recruit.UID, recruit.GetName(), "in",
                 recruit.GetStartRegionName()});
            operation.Gathered += recruit.GetStrength();
            operation.Slaves.push_back(&recruit);
            operation.LongestMarch = std::max(operation.LongestMarch, DaysTo(recruit, master));
            return operation.Gathered >= operation.Need;
        };
        if (operation.Gathered < operation.Need)
            PickUntried(master.StartSubSpace, RecruitRadius, StrongAndNear, tried, suffices);
    }

    // --- Their missions

    static TAIAgenda& Follow(TGroup& group, const TGroup& target, int kind, int value, int fitness, int posture) {
        TAIAgenda& agenda =
            TAIEngine::AddRegionAgenda(group, target.StartSubSpace, kind, value, LockLevel::Strong, fitness);
        FollowGroup(agenda, target);
        agenda.NewPosture = posture;
        return agenda;
    }

    /// An able commander who is outnumbered lets his reinforcements come up.
    static bool MasterWaits(const TOperation& operation) {
        const TGroup& master = operation.Master;
        return master.GetStrength() != operation.Gathered && operation.LongestMarch > 0 &&
               HomeOf(master).AI.LocalRatio <= 1 && HasAbleCommander(master) && !operation.Slaves.empty() &&
               !operation.Slaves.front()->SharesGHQWith(master);
    }

    void OrderMaster(const TOperation& operation) const {
        constexpr int LeastFitness = 25;
        TGroup &master = operation.Master, &enemy = operation.Enemy;
        const int value = Round(2 * enemy.GetStrength() * std::min(1.0, Theater.AI.LandRatio));
        const int fitness = std::max(LeastFitness, 100 - DaysTo(master, enemy));
        TAIAgenda& agenda = Follow(master, enemy, Goal::Intercept, value, fitness, Posture::Offensive);
        agenda.OwnerUID = enemy.UID;
        if (master.IsGHQStack()) master.SetSpecOrder(SpecialOrder::SynchMove, true);
        LogAgenda(agenda);

        if (MasterWaits(operation)) {
            master.SetSpecOrder(SpecialOrder::Delayed, true);
            master.SpecOrderDays = std::max(master.SpecOrderDays, std::min(operation.LongestMarch, DaysPerTurn));
        } else {
            Engine.CheckMoveOrders(master, enemy.StartSubSpace);
        }
        Log({"_MSG_ - MASTER", master.GetDebugText(), "will target (enemy)", enemy.UID, enemy.GetName(), "Pow.:",
             ForceOf(master), "vs.", enemy.GetStrength(), "mustered", CountOf(operation.Slaves), "other groups"});
    }

    void OrderSlave(TGroup& slave, const TOperation& operation) const {
        constexpr int Value = 1000;
        const TGroup &master = operation.Master, &enemy = operation.Enemy;
        const int fitness = std::max(0, 100 - DaysTo(slave, enemy));
        const auto order = [&](const TGroup& target, int kind, int posture, const char* tag, const char* intent) {
            const TAIAgenda& agenda = Follow(slave, target, kind, Value, fitness, posture);
            Log({tag, slave.GetDebugText(), "in region", slave.GetStartRegionName(), intent, target.GetName()});
            Engine.CheckMoveOrders(slave, enemy.StartSubSpace);
            LogAgenda(agenda);
        };
        if (HasAbleCommander(slave) && HomeOf(slave).AI.LocalRatio > 1 && slave.SharesGHQWith(master))
            order(enemy, Goal::Intercept, Posture::Offensive, "_MSG_ - SLAVE", "will seek target of Master ");
        else if (slave.GetGHQGroup() == &master)
            order(master, Goal::Synchronize, Posture::Defensive, "_MSG_ - SLAVE HQStack", "will synch with (GHQ)");
        else
            order(master, Goal::Merge, Posture::Defensive, "_MSG_ - SLAVE", "will target & merge (master)");
    }
};

} // namespace

bool TAIEngine::MakeSuperiorGroup(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"MakeSuperiorGroup", "Entering Make Superior Group (_MSG_)", "Ended Make Superior Group"};
    constexpr double LeastRatio = 0.5;
    if (theater.AI.OwnLandPower == 0 || Pass.AtPeaceWithAll) return true;
    if (theater.AI.LandRatio < LeastRatio) {
        LogAI({Step.Entry});
        LogAI({"_MSG_", "Too dangerous position, Make Superior Group aborted in", theater.UID, theater.Name});
        return true;
    }
    TSuperiority superiority(*this, faction, theater);
    return superiority.Run(Step, [&] { superiority.CounterAll(); });
}
