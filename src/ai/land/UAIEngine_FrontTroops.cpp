// The front: which groups hold their ground, which go to reinforce it, and which strike at a weak neighbour.
#include "ai/land/UAIFieldStep.h"
#include "foundation/lists/URandomBag.h"

namespace {

class TPositions : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void HoldAll() {
        ForLandGroups(Walk::FirstToLast, [&](TGroup& group) {
            if (ShouldHold(group, HomeOf(group))) Hold(group, HomeOf(group));
        });
    }

private:
    bool ShouldHold(const TGroup& group, const TRegion& region) const {
        constexpr double Safe = 2.0, HopelessInTheOpen = 0.4;
        const double ratio = region.AI.LocalRatio;
        if (!CanMarch(group) || group.CountLineUnits() == 0 || IsRaiders(group) || ratio > Safe) return false;
        const bool inTheOpen = !region.FindFort() && 2 * group.Entrenchment <= Faction.GetMaxEntrenchLevel();
        if (inTheOpen && ratio < HopelessInTheOpen) return false;
        return region.AI.GarrisonValue <= group.GetStrength() * (3 - ratio) && AgentAllows(group, region.UID);
    }

    /// How good the position is, in percent.
    int ScoreOf(const TGroup& group, const TRegion& region) const {
        constexpr int PerEntrenchment = 25, PerFortLevel = 50, PerValue = 30, PerNeighbourValue = 20;
        constexpr int InPeace = 50, OnPressedFront = 100, Tired = 45, Rested = 50;
        constexpr double PressedRatio = 1.5, AmpleSupply = 1.5;
        const auto valueOf = [&](const TRegion& each) {
            return std::max(0, StrategicValue(each.UID, ValueFor::AllFactions));
        };

        int score = (aiUsesFronts ? 0 : 100) + group.Entrenchment * PerEntrenchment;
        if (const TStructure* fort = region.FindFort()) score += fort->Level * PerFortLevel;
        if (const TSubUnit* commander = group.GetCommander()) score += commander->DefensiveRating() * cbtLeaderBonus;
        score += group.GetAverageDefenseFirePercent(region.UID) - 100;
        score += valueOf(region) * PerValue + SumOver(region.Neighbours, valueOf) * PerNeighbourValue;
        if (Engine.Pass.AtPeace) score += InPeace;
        if (region.AI.LocalRatio <= PressedRatio && TAIEngine::IsFrontRegion(Faction, region.UID))
            score += OnPressedFront;
        if (const int cohesion = group.GetCohesionPercent();
            cohesion < Tired && group.GetSupplyDays(SupplyType::General) > AmpleSupply)
            score += Rested - cohesion;
        return score;
    }

    /// The enemy power that the group holds off by staying.
    int ThreatTo(const TGroup& group, const TRegion& region) const {
        constexpr int NeighbourShare = 33;
        int threat = 0;
        if (Regions.GetEnemyGroupsNb(ForceKind::Land, Faction.UID, Tally::Wholes,
                                     UnitMask::Fighting | UnitMask::Outside, region.UID) > 0)
            threat =
                Regions.GetEnemyPower(Faction, region.UID, CountTrenches::No, OnlySeen{FoWActivated}, ForceKind::Land);
        for (const TRegion* neighbour : region.Neighbours)
            if (100 * (neighbour->AI.AIOppPower - neighbour->AI.AIOwnPower) >= NeighbourShare * group.GetStrength())
                threat += PercentOf(neighbour->AI.AIOppPower, NeighbourShare);
        return threat;
    }

    void Hold(TGroup& group, TRegion& region) {
        region.BuildNeighbourList(CreateViews::No);
        const int heldOff = std::min(group.GetStrength(), ThreatTo(group, region));
        // An army that counted its own strength here would stand still beside whatever it could beat.
        const int value = std::min(MostMissionValue, PercentOf(heldOff + 100, ScoreOf(group, region)) / 2);
        const int fitness = std::min(100, Round(region.AI.LocalRatio * 100));
        TAIAgenda& agenda =
            TAIEngine::AddRegionAgenda(group, region.UID, Goal::KeepPosition, value, LockLevel::Weak, fitness);
        agenda.NewPosture = Posture::Defensive;
        Log({group.GetDebugText(), agenda.GetDebugText()});
        region.AI.GarrisonValue += group.GetStrength();
    }
};

class TReinforcements : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void ReinforceAll() {
        constexpr int FrontWeight = 50;
        std::vector<TRegion*> front;
        TIntList weights;
        for (int regionUID : Theater) {
            TRegion& region = View(regionUID);
            const bool served = region.AI.GarrisonValue > std::max(0, region.AI.AINeed);
            // In a war the armies are needed where the enemy is.
            const bool quiet = !Engine.Pass.AtPeace && Engine.GetDangerTo(Faction, regionUID) == 0;
            if (served || quiet || !TAIEngine::IsFrontRegion(Faction, regionUID)) continue;
            front.push_back(&region);
            weights.push_back(region.AI.AISelfVal + FrontWeight);
        }
        weights.ScaleToMax(100);
        for (int index = 0; index < CountOf(front); ++index) {
            Log({"Adding as Front Candidate", front[index]->UID, front[index]->Name, "Value", weights[index]});
            weights[index] = std::max(1, weights[index]);
        }
        for (int index : DrawAllByWeight(weights)) Reinforce(*front[index]);
    }

private:
    /// The more is built there, the farther the search goes.
    TGroup* PickFor(const TRegion& region, std::vector<int>& tried) const {
        const auto within = [&](int radius) {
            return PickUntried(region.UID, radius, pgcRootStrength | pgcTimeToCenter, tried,
                               [&](const TGroup& group) { return CanReinforce(group, region); });
        };
        TGroup* group = within(2);
        if (!group && region.HasStructures()) group = within(4);
        if (!group && region.Structures.FindExclusive()) group = within(6);
        return group;
    }

    bool GoesWhole(const TGroup& group, const TRegion& region) const {
        return group.IsBesieged() || group.GetStrength() <= aiCMN_CbtPwrBigLine || HostsAgent(group) ||
               group.CountSupportUnits() <= 2 * (region.AI.GarrisonValue - region.AI.AINeed);
    }

    bool CanReinforce(const TGroup& group, const TRegion& region) const {
        constexpr int SmallGHQ = 4;
        if ((group.IsGHQStack() && LineSize(group) <= SmallGHQ) || IsLight(group) || !AgentAllows(group, region.UID))
            return false;
        // Or it would march to and fro between the two.
        const bool holdsOther =
            group.StartSubSpace != region.UID && TAIEngine::IsFrontRegion(Faction, group.StartSubSpace);
        return !holdsOther || !GoesWhole(group, region);
    }

    /// The group itself, a part of it, or nothing.
    TGroup* ReinforcementOutOf(TGroup& group, const TRegion& region) const {
        const bool whole = GoesWhole(group, region);
        TGroup* sent = whole ? &group
                             : group.Split({.LineCount = 2,
                                            .LineKeep = 1,
                                            .ArtilleryCount = 2,
                                            .ArtilleryKeep = 1,
                                            .SupplyCount = 1,
                                            .ZeroSubTypeLimit = 2,
                                            .HitsAgainstCurrentMax = false,
                                            .MaxPower = 999});
        // Guns and generals alone reinforce nothing.
        if (LineSize(group) > 1 && sent && sent->CountLineUnits() > 0) return sent;
        if (sent && !whole) group.AddGroup(*sent, FreeEmpty::Yes);
        return nullptr;
    }

    void Reinforce(TRegion& region) {
        constexpr int FrontValue = 100;
        Log({"Selected", region.UID, region.Name});
        std::vector<int> tried;
        while (TGroup* group = PickFor(region, tried)) {
            TGroup* sent = ReinforcementOutOf(*group, region);
            if (!sent) continue;
            const int value = std::min(MostMissionValue, region.AI.AISelfVal + FrontValue);
            LogAgenda(TAIEngine::AddAgenda(*sent,
                                           {.Kind = Goal::Garrison, .Value = value, .Region = region.UID, .Turns = 1}));
            Assign(*sent, region);
            Log({"_RFF_", sent->GetDebugText(), "will reinforce front region", region.UID, region.Name});
            return;
        }
    }
};

class TOpportunities : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void SeizeAll() {
        ForLandGroups(Walk::FirstToLast, [&](TGroup& group) {
            Handling(group);
            TRegion* target = HasTroopsToSpare(group) ? FindTarget(group) : nullptr;
            TGroup* strikers = target ? StrikersOutOf(group, target->AI.AIThreat) : nullptr;
            if (!strikers) return;
            // A few troops can't pass where the whole stack could.
            if (Engine.GetPathCost(*strikers, target->UID) < Impassable)
                Strike(*strikers, *target);
            else if (strikers != &group)
                group.AddGroup(*strikers, FreeEmpty::Yes);
        });
    }

private:
    bool HasTroopsToSpare(const TGroup& group) const {
        constexpr double Comfortable = 1.5, DefendersStayFrom = 2.5;
        return CanMarch(group) && group.GetStrength() > 0 && group.CountLineUnits() > 0 &&
               HomeOf(group).AI.LocalRatio >= Comfortable && LockOf(group) <= LockLevel::Weak &&
               (!HasGoal(group, Goal::Defend) || Theater.AI.LandRatio < DefendersStayFrom);
    }

    /// Any enemy land next door; else an enemy town a little farther, at lower odds against it.
    TRegion* FindTarget(TGroup& group) const {
        constexpr int WideRadius = 3;
        const int surplus = HomeOf(group).AI.AIOwnPower - HomeOf(group).AI.AIOppPower;
        const auto enemyLand = [&](int radius, auto isWeak) {
            std::vector<int> regions = RegionDefs.GetRegionsList(group.StartSubSpace, radius);
            std::erase_if(regions, [&](int region) {
                const TFaction* owner = Regions.GetOwner(region);
                return !owner || !Faction.IsAtWarWith(owner) || !group.HasOpMobility(region) ||
                       !group.CanAllUnitsMove(region, WithPartner::Yes) || !isWeak(View(region));
            });
            return regions;
        };
        const auto near = enemyLand(1, [&](const TRegion& region) { return region.AI.AIThreat / 2 <= surplus; });
        if (TRegion* target =
                near.empty() ? nullptr : Engine.PickRegion(Faction, near, &group, rpcAddAllLand | rpcSelfVal))
            return target->GetCmn().IsBlocked() ? nullptr : target;
        const auto wide = enemyLand(WideRadius, [&](const TRegion& region) {
            return !region.GetCmn().IsBlocked() && region.AI.AIThreat <= surplus;
        });
        return wide.empty() ? nullptr : Engine.PickRegion(Faction, wide, &group, rpcEnemyStruc | rpcSelfVal);
    }

    /// Militia, or else a small unit of regulars, that can do it alone.
    static TUnit* DrawLoneStriker(const TGroup& group, int threat) {
        constexpr int TooBig = 3;
        const auto draw = [&](int subType) {
            TUnit* unit = group.PickUnitOfSubTypes({subType}, SkipLoneLeaders::Yes, PickCriterion::Equal);
            return unit && unit->GetPower() >= threat ? unit : nullptr;
        };
        if (TUnit* militia = draw(SubType::Militia)) return militia;
        TUnit* regulars = draw(SubType::Regular);
        return regulars && regulars->GetSize() < TooBig ? regulars : nullptr;
    }

    TGroup* StrikersOutOf(TGroup& group, int threat) const {
        constexpr int BigEnoughToShare = 3;
        if (TUnit* unit = DrawLoneStriker(group, threat)) {
            const bool shares = LineSize(group) >= BigEnoughToShare || group.Count() > ldrCommandMaximaRank1;
            if (!shares || group.Count() == 1) return &group;
            TGroup& striker = DetachUnit(*unit);
            striker.SetInStructure(false);
            striker.SetEntrenchment(0);
            return &striker;
        }
        if (LineSize(group) <= ldrCommandMaximaRank1 && group.GetStrength() >= threat) return &group;
        return group.IsHQStack() ? nullptr : SplitStrikers(group, threat);
    }

    /// Nothing when the rest would be too weak.
    static TGroup* SplitStrikers(TGroup& group, int threat) {
        constexpr int MostExtraLineUnits = 2;
        TGroup* strikers =
            group.Split({.LineCount = ldrCommandMaximaRank1, .LineKeep = 1, .SupplyCount = 1, .SupplyKeep = 1});
        if (!strikers) return nullptr;
        const auto wantsMore = [&] { return strikers->GetStrength() < threat && group.Count() > 1; };
        for (int extra = 0; extra < MostExtraLineUnits && wantsMore(); ++extra) MoveLineUnit(group, *strikers);
        if (TUnit* support = wantsMore() ? group.PickSupportUnit(SkipLoneLeaders::Yes, WeighByHits::Yes) : nullptr)
            strikers->AddUnit(*support, UpdateLevel::Full);
        if (group.GetStrength() >= threat) return strikers;
        group.AddGroup(*strikers, FreeEmpty::Yes);
        return nullptr;
    }

    void Strike(TGroup& group, TRegion& target) const {
        constexpr int LeastValue = 100, LeastFitness = 50;
        const int fitness = std::max(LeastFitness, FitnessFor(group, Operation::Attack, target));
        Log({" "});
        LogAgenda(TAIEngine::AddAgenda(group, {.Kind = Goal::Attack,
                                               .Value = std::max(LeastValue, MissionValue(target)),
                                               .Region = target.UID,
                                               .Fitness = fitness,
                                               .Lock = LockLevel::Weak,
                                               .Turns = 1}));
        Log({"_CLO_", group.GetDebugText()});
    }
};

} // namespace

bool TAIEngine::KeepPosition(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"KeepPosition", "Entering KeepPosition (_KPP_)", "Ended KeepPosition", Gate::Troops};
    if (!AIFullLib || !Step.IsOpen(Pass, &theater)) return true;
    LogAI({" "});
    TPositions positions(*this, faction, theater);
    return positions.Run(Step, [&] { positions.HoldAll(); });
}

bool TAIEngine::ReinforceFront(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ReinforceFront", "Entering Reinforce Front (_RFF_)", "Ended ReinforceFront"};
    constexpr double SafeCoreRatio = 3.0;
    if (theater.AI.OwnLandPower == 0 && faction.GetKind() != FactionKind::Major) return true;
    if (theater.AI.LandCoreRatio >= SafeCoreRatio) {
        LogAI({Step.Entry});
        LogAI({"Reinforce Front skipped, core ratio is", theater.AI.LandCoreRatio});
        return true;
    }
    TReinforcements reinforcements(*this, faction, theater);
    return reinforcements.Run(Step, [&] { reinforcements.ReinforceAll(); });
}

bool TAIEngine::CheckLocalOpportunities(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"CheckLocalOpportunities", nullptr, "Ended CheckLocalOpportunities", Gate::Troops};
    if (Pass.AtPeace) return true;
    TOpportunities opportunities(*this, faction, theater);
    return opportunities.Run(Step, [&] {
        LogAI({"Evaluating CheckLocalOpportunities (_CLP_), Theater", theater.UID, theater.Name});
        opportunities.SeizeAll();
    });
}
