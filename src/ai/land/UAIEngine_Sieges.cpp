// Sieges: the faction's own garrisons break out or are relieved, and its besiegers storm or cover the enemy's towns.
#include "ai/land/UAIFieldStep.h"

namespace {

class TBesieged : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void HelpAll() {
        ForLandGroups(Walk::FirstToLast, [&](TGroup& group) {
            Handling(group);
            if (IsShutIn(group)) Help(group, HomeOf(group));
        });
    }

private:
    // In percent of the region's threat
    static constexpr int Enough = 125, TooMuch = 350, LeastPartialRelief = 20;
    static constexpr int LeastFitness = 50;

    struct TRelief {
        TGroup* Single = nullptr;
        TListGroups Partial;
    };

    bool IsShutIn(const TGroup& group) const {
        return CanMarch(group) && LockOf(group) < LockLevel::Strong && !group.IsLeadersOnly() && FacesEnemy(group) &&
               HomeOf(group).FindCityScape() && HomeOf(group).AI.AIThreat != 0;
    }

    static double PercentOfThreat(int strength, const TRegion& region) { return 100.0 * strength / region.AI.AIThreat; }

    /// Hungry troops dare twice as much, unless the walls of a town or fort still hold.
    static bool CanBreakOut(const TGroup& group, const TRegion& region) {
        const TStructure* main = region.Structures.GetMainStructure();
        const bool wallsHold = main && (main->IsCity() || main->IsFort()) && !main->IsFullyBreached();
        const bool desperate = !wallsHold && HasGoneHungry(group);
        return Round((desperate ? 2 : 1) * PercentOfThreat(group.GetStrength(), region)) >= Enough;
    }

    void Help(TGroup& group, TRegion& region) {
        const auto fitness = [&] { return std::max(LeastFitness, FitnessFor(group, Operation::Attack, region)); };
        const int value = MissionValue(region);
        if (CanBreakOut(group, region)) {
            TAIEngine::AddRegionAgenda(group, region.UID, Goal::BreakSiege, value, LockLevel::Strong, fitness());
            group.SetInStructure(false);
            Assign(group, region);
            Log({"_CBG_", group.GetDebugText(), "Will break siege alone"});
            return;
        }

        if (TRelief relief = FindRelief(group, region); relief.Single) {
            TAIEngine::AddRegionAgenda(*relief.Single, region.UID, Goal::Attack, value, LockLevel::Strong, fitness())
                .OwnerUID = group.UID;
            Log({"_CBG_", relief.Single->GetDebugText(), "Sent as relief in region", region.UID, region.Name});
        } else {
            SendTogether(relief.Partial, region);
        }
        TAIEngine::AddRegionAgenda(group, region.UID, Goal::WaitForHelp, value, LockLevel::Weak, 100);
        Assign(group, region);
        Log({"_CBG_", group.GetDebugText(), "Will wait for help"});
    }

    /// The more the region is worth, the farther the search goes and the more groups may share the task.
    TRelief FindRelief(const TGroup& besieged, const TRegion& region) const {
        constexpr int RadiusPerValue = 4, MostValue = 3;
        const int worth = StrategicValue(region.UID, ValueFor::Faction);
        const int radius = RadiusPerValue * Clamp(worth, 1, MostValue);
        TRelief relief;
        std::vector<int> tried{besieged.UID};
        while (TGroup* group = PickUntried(region.UID, radius, pgcLineUnits | pgcTimeToCenter, tried)) {
            if (LockOf(*group) > LockLevel::Weak) continue;
            const int strength = group->GetStrength();
            const double together = PercentOfThreat(strength + besieged.GetStrength(), region);
            if (together >= Enough && together <= TooMuch && strength >= region.AI.AIOppPower) return {group, {}};
            if (CountOf(relief.Partial) < worth && PercentOfThreat(strength, region) >= LeastPartialRelief)
                relief.Partial.push_back(group);
        }
        return relief;
    }

    void SendTogether(TListGroups& groups, const TRegion& region) {
        constexpr double AlwaysInTime = 2; // turns
        const auto worthSending = [&] {
            return PercentOfThreat(SumOver(groups, &TGroup::GetStrength), region) >= Enough ||
                   Faction.GetCapitalRegion() == &region;
        };
        if (!worthSending()) return;
        std::reverse(groups.begin(), groups.end());
        std::erase_if(groups, [&](TGroup* group) {
            const double turns = double(Engine.GetPathCost(*group, region.UID)) / NonZero(DaysPerTurn);
            return turns > std::max(group->GetSupplyDays(SupplyType::General), AlwaysInTime);
        });
        if (!worthSending()) return;
        for (TGroup* group : groups)
            TAIEngine::AddRegionAgenda(*group, region.UID, Goal::Attack, MostMissionValue, LockLevel::Normal);
    }
};

class TBesiegers : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void PressAll() {
        for (TRegion* region : Faction.Regions->Snapshot())
            if (!region->Groups.empty() && region->AI.PickVal != 0 && region->AI.AIOppPower != 0 &&
                Theater.IsCoreRegion(region->UID) &&
                Regions.IsEnemyStructureRegion(Faction.UID, region->UID, TRegionCmns::JudgeBy::Owner))
                Press(*region);
    }

private:
    enum class Storm : bool { No, Yes };

    struct TSiege {
        TRegion& Region;
        int FortLevel;
        int Needed; ///< for an assault

        bool IsOverkill(int strength) const {
            constexpr std::int64_t MostPercent = 250;
            return std::int64_t{100} * strength > MostPercent * Needed;
        }
        /// Those present that could take the town.
        TListGroups Besiegers() const {
            TListGroups groups = Region.Groups;
            std::erase_if(groups,
                          [&](TGroup* group) { return !CanMarch(*group) || !group->CanTakeMainStructure(Region.UID); });
            return groups;
        }
    };

    void Press(TRegion& region) {
        constexpr int Margin = 75, MarginPerFortLevel = 75; // percent of the defenders
        const bool breached = Regions.GetSiegeState(region.UID) == SiegeState::Breached;
        const int fortLevel = breached ? 0 : Regions.GetEnemyFortLevel(Faction.UID, region.UID);
        const bool needsBreach = rulBreachForAssault > 0 && fortLevel >= rulBreachForAssault;
        if (needsBreach && HarshnessOfRegion(region.UID) >= Harshness::Harsh) return;

        const int needed = PercentOf(region.AI.AIOppPower, 100 + Margin + fortLevel * MarginPerFortLevel);
        const TSiege siege{region, fortLevel, std::max(needed, region.AI.AIThreat)};
        if (StormAlone(siege) || StormWithDetachment(siege)) return;
        StormTogether(siege);
        Cover(siege);
    }

    void Commit(TGroup& group, TRegion& region, Storm storm) {
        Handling(group);
        TAIAgenda& attack =
            TAIEngine::AddRegionAgenda(group, region.UID, Goal::Attack, MissionValue(region), LockLevel::Strong, 100);
        if (storm == Storm::Yes && group.IsActivated()) {
            attack.NewPosture = Posture::Offensive;
            attack.Order1 = SpecialOrder::Assault;
        }
        Log({"_CBE_ Cover/Besiege/Assault:", group.UID, group.GetName(), "in", region.UID, region.Name,
             "PickVal:", region.AI.PickVal, "SelfVal", region.AI.AISelfVal, "Opp Power:", region.AI.AIOppPower});
        region.AI.PickVal = 0; // no later step is to send more
    }

    bool StormAlone(const TSiege& siege) {
        TGroup* group = FirstWhere(siege.Besiegers(), [&](const TGroup& each) {
            return each.CountLineUnits() > 0 && each.GetStrength() >= siege.Needed &&
                   !siege.IsOverkill(each.GetStrength());
        });
        if (!group) return false;
        Log({"_CBE_ Check Besieging, stand-alone assault step (1)."});
        Commit(*group, siege.Region, Storm::Yes);
        return true;
    }

    bool StormWithDetachment(const TSiege& siege) {
        TGroup* army = FirstWhere(siege.Besiegers(), [&](const TGroup& each) {
            return each.IsPlainStack() && each.CountLineUnits() >= ldrCommandMaximaRank1 &&
                   each.GetStrength() >= siege.Needed;
        });
        if (!army) return false;
        Handling(*army);
        TGroup* party = army->Split({.LineCount = 2,
                                     .LineKeep = 1,
                                     .ArtilleryCount = 2 + 2 * siege.FortLevel,
                                     .SupplyCount = 1,
                                     .SupplyKeep = 1,
                                     .LeaderOnlyUnitsToo = false});
        if (!party) return false;

        while (army->Count() > 1 && party->GetStrength() < siege.Needed && MoveLineUnit(*army, *party)) {
        }
        if (party->GetStackCmdPenaltyDefault() > 0 && army->GetStackCmdPenaltyDefault() == 0 && army->Count() > 1) {
            constexpr TLeaderPick Spare{
                .ExcludeCommandUnits = true, .Kind = ForceKind::Land, .IncludeLeadersWithTroops = true};
            if (TUnit* leader = army->PickLeaderUnitByCommand(ldrCommandMaximaRank1, Spare))
                party->AddUnit(*leader, UpdateLevel::Full);
        }
        Log({"Check Besieging, Detach for assault step (2)."});
        Commit(*party, siege.Region, Storm::Yes);
        return true;
    }

    void StormTogether(const TSiege& siege) {
        const TListGroups besiegers = siege.Besiegers();
        TListGroups party;
        int total = 0;
        for (int index = CountOf(besiegers) - 1; index >= 0; --index) {
            TGroup* group = besiegers[index];
            if (LockOf(*group) > LockLevel::Weak || siege.IsOverkill(total + group->GetStrength())) continue;
            total += group->GetStrength();
            party.insert(party.begin(), group);
        }
        if (party.empty() || total < siege.Needed) return;
        for (TGroup* group : std::span(party).subspan(1)) party.front()->AddGroup(*group, FreeEmpty::Yes);
        Log({"Check Besieging, concentrated assault"});
        Commit(*party.front(), siege.Region, Storm::Yes);
    }

    /// Also beside a common assault, by one who takes no part in it.
    void Cover(const TSiege& siege) {
        TGroup* group = FirstWhere(siege.Besiegers(), [&](const TGroup& each) {
            return LockOf(each) <= LockLevel::Weak && each.CountLineUnits() >= ldrCommandMaximaRank1 &&
                   each.GetStrength() >= siege.Region.AI.AIOppPower;
        });
        if (!group) return;
        Log({"Check Besieging, Cover siege step (3)."});
        Commit(*group, siege.Region, Storm::No);
    }
};

} // namespace

bool TAIEngine::CheckBesiegedGroups(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"CheckBesiegedGroups", "Entering CheckBesiegedGroups (_CBG_)", "Ended CheckBesiegedGroups",
                           Gate::Troops};
    TBesieged besieged(*this, faction, theater);
    return besieged.Run(Step, [&] { besieged.HelpAll(); });
}

bool TAIEngine::CheckBesieging(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"CheckBesieging", "Entering CheckBesieging (_CBE_)", "Ended CheckBesieging", Gate::Troops};
    if (!AIFullLib || Pass.AtPeace) return true;
    TBesiegers besiegers(*this, faction, theater);
    return besiegers.Run(Step, [&] { besiegers.PressAll(); });
}
