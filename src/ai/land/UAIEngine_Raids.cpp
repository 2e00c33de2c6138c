// Light troops: parties of raiders and scouts are formed, given leaders and sent against weakly held enemy regions.
#include "ai/land/UAIFieldStep.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "rules/UAIAgentDef.h"

namespace {

constexpr int NearRadius = 2, FarRadius = 5, ExtraLeaderRadius = 3;
/// What a party must have, in percent of the opposition.
constexpr int Superiority = 300, SuperiorityPerFortLevel = 200;
constexpr int LeastHealth = 65, LeastAttackFitness = 50;

/// Raiding or scouting: who is fit for it, and what the log calls it.
struct TTrade {
    bool (TGroup::*Suits)() const;
    int TModel::* Aptitude;
    const char *Gather, *Lead, *LeadHere, *LeadDistant, *Plan, *TargetBeing;
};
constexpr TTrade Raid{&TGroup::HasOnlyFamilySetA, &TModel::AIRole_Raider,      "_RAR_ - GatherForRaid",
                      "_RAR_ - LeadForRaid",      "will lead, in same region", "_RAR_ - LeadForRaid (Distant)",
                      "_RAR_ - Planify Raid",     "raid target being"};
constexpr TTrade Recon{&TGroup::HasOnlyFamilySetB, &TModel::AIRole_Skirmisher, "_RAR_ - GatherForRecon",
                       "_RAR_ - LeadForRecon",     "will lead in same region", "_RAR_ - LeadForRecon (Distant)",
                       "_RAR_ - Planify Recon",    "recon target being"};

class TRaids : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void FormAndSendParties() {
        ForLandGroups(Walk::FirstToLast, [&](TGroup& group) { DetachLightTroops(group); });
        ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { OfferAsScout(group); });
        for (const TTrade& trade : {Raid, Recon})
            ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { GatherParty(group, trade); });
        for (const TTrade& trade : {Raid, Recon})
            for (int leastAptitude : {100, 1}) // the born ones choose first
                ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { OfferAsLeader(group, trade, leastAptitude); });
        ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { PlanAttack(group); });
        ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { PlanApproach(group); });
    }

private:
    // --- Forming parties

    bool AgentAllowsRaiding(const TGroup& group) const {
        const TAIAgent* agent = Agents.GetGroupAgent(group);
        const TAIAgentDef* definition = agent ? agent->GetDefinition() : nullptr;
        return !definition || definition->AllowRaiding;
    }

    static bool LeavesToLeadAParty(const TUnit& unit, const TGroup& group) {
        constexpr int Irresistible = 50; // above this aptitude he leaves even where he is needed
        const TSubUnit* leader = unit.GetLeader();
        if (!leader || !leader->IsLeaderOnly() || unit.IsHQKind()) return false;
        const int aptitude = std::max(leader->GetModel().AIRole_Raider, leader->GetModel().AIRole_Skirmisher);
        return aptitude > 0 && aptitude >= Dice(100) &&
               (group.GetCommandSurplus() >= leader->GetCommand() || aptitude > Irresistible);
    }

    void DetachLightTroops(TGroup& group) {
        if (!RegionDefs.IsLandRegion(group.StartSubSpace) || LockOf(group) >= LockLevel::Strong) return;
        const int lineUnits = group.CountLineUnits();
        const bool isParty = IsLight(group) && lineUnits <= ldrCommandMaximaRank1;
        const bool needsItsScout = lineUnits > ldrCommandMaximaRank2 && group.CountFamilySetBUnits() == 1;
        if (isParty || needsItsScout || !AgentAllowsRaiding(group)) return;

        const std::vector<TUnit*> units = group.Units.Snapshot();
        for (int index = CountOf(units) - 1; index >= 0 && group.Count() > 1; --index) {
            TUnit& unit = *units[index];
            if (LeavesToLeadAParty(unit, group))
                Log({"_RAR_", DetachUnit(unit).GetDebugText(), " leader detached in region"});
            else if (unit.IsOnlyFamilySetB() && Dice(100) <= 100 * HomeOf(group).AI.LocalRatio)
                Log({"_RAR_", DetachUnit(unit).GetDebugText(), "created in region"});
        }
    }

    /// The first that passes the test, in the nearest region that the seeker's agent allows.
    template <class Test>
    TGroup* FindAround(const TGroup& seeker, int radius, Test test) const {
        for (int regionUID : RegionDefs.GetRegionsList(seeker.StartSubSpace, radius)) {
            const TRegion* region = Faction.Regions->Find(regionUID);
            if (!region || region->Groups.empty() || !AgentAllows(seeker, regionUID)) continue;
            if (TGroup* found = FirstWhere(region->Groups, test)) return found;
        }
        return nullptr;
    }

    static void LogMission(const TAIAgenda& agenda) {
        Log({" "});
        LogAgenda(agenda);
    }

    static void SendToJoin(TGroup& group, TGroup& target) {
        const int value = (group.GetStrength() + target.GetStrength()) / 2;
        if (const TAIAgenda* agenda = TAIEngine::AddGroupAgenda(group, target, Goal::Merge, value, LockLevel::Weak))
            LogMission(*agenda);
    }

    void OfferAsScout(TGroup& scout) {
        if (scout.Count() != 1 || !IsLight(scout) || !scout.IsPlainStack()) return;
        const auto lacksScout = [&](const TGroup& stack) {
            return CanMarch(stack) && !stack.HasFamilySetBUnit() && stack.CountLineUnits() >= ldrCommandMaximaRank2 &&
                   !Contains(Helped, stack.UID) && Engine.GetPathCost(scout, stack.StartSubSpace) < DaysPerTurn;
        };
        TGroup* stack = FindAround(scout, NearRadius, lacksScout);
        if (!stack) stack = FindAround(scout, FarRadius, lacksScout);
        if (!stack) return;

        Helped.push_back(stack->UID);
        if (stack->StartSubSpace == scout.StartSubSpace) {
            Log({"_RAR_ - ReconHelper", scout.GetDebugText(), "will join in same region", stack->UID,
                 stack->GetName()});
            stack->AddGroup(scout, FreeEmpty::Yes);
        } else {
            SendToJoin(scout, *stack);
            Log({"_RAR_ - ReconHelper (Distant)", scout.GetDebugText(), "will target", stack->GetName(), "in region",
                 stack->GetStartRegionName()});
        }
    }

    static bool IsFreeLoner(const TGroup& group, const TTrade& trade) {
        return group.IsLand() && group.Count() == 1 && LockOf(group) <= LockLevel::Weak && !group.HasFixedUnit() &&
               (group.*trade.Suits)();
    }

    static void GatherParty(TGroup& party, const TTrade& trade) {
        constexpr int MostAgendas = 3;
        if (!IsFreeLoner(party, trade) || !party.IsPlainStack()) return;
        const TListGroups present = HomeOf(party).Groups;
        for (int index = CountOf(present) - 1; index >= 0 && party.CountLineUnits() < ldrCommandMaximaRank1; --index) {
            TGroup& other = *present[index];
            if (&other == &party || !IsFreeLoner(other, trade) || other.GetAgendas().Count() > MostAgendas) continue;
            Log({trade.Gather, other.GetDebugText(), "will join in same region", party.UID, party.GetName()});
            party.AddGroup(other, FreeEmpty::Yes);
        }
    }

    void OfferAsLeader(TGroup& group, const TTrade& trade, int leastAptitude) {
        if (!IsLoneLeader(group) || !group.IsPlainStack() || LockOf(group) >= LockLevel::Weak || group.HasFixedUnit())
            return;
        const TSubUnit& leader = Need(group.GetUnit(0)->GetLeader(), "leader");
        if (leader.GetModel().*trade.Aptitude < leastAptitude || !leader.CanCommandKind(ForceKind::Land)) return;

        const auto needsLeader = [&](const TGroup& party) {
            return party.IsLand() && (party.*trade.Suits)() && LockOf(party) < LockLevel::Weak &&
                   !party.HasFixedUnit() && (!party.GetCommander() || party.GetStackCmdPenaltyDefault() > 0);
        };
        TGroup* party = FirstWhere(LastToFirst(HomeOf(group).Groups), needsLeader);
        if (!party)
            party = FindAround(group, FarRadius + (AIExtendTime ? ExtraLeaderRadius : 0), [&](const TGroup& other) {
                return needsLeader(other) && Engine.GetPathCost(group, other.StartSubSpace) < Impassable;
            });
        if (!party) return;

        if (party->StartSubSpace == group.StartSubSpace) {
            Log({trade.Lead, group.GetName(), trade.LeadHere, party->GetDebugText()});
            party->AddGroup(group, FreeEmpty::Yes);
        } else {
            SendToJoin(group, *party);
            Log({trade.LeadDistant, group.GetName(), "will target", party->GetDebugText(), "currently in region",
                 party->GetStartRegionName()});
        }
    }

    // --- Sending them out

    static bool IsIdleParty(const TGroup& group) {
        return IsLight(group) && group.GetAgendas().IsEmpty() && group.CountLineUnits() > 0;
    }

    bool IsTooStrongFor(const TGroup& party, int regionUID, int percent = Superiority) const {
        return std::int64_t{percent} * View(regionUID).AI.AIOppPower > std::int64_t{100} * party.GetStrength();
    }

    bool OffersBooty(const TGroup& party, int regionUID) const {
        return Regions.GetTotalStock(regionUID) > 0 || party.CanTakeMainStructure(regionUID) ||
               party.CanRaidRegion(regionUID);
    }

    bool HoldsWeakEnemy(const TGroup& party, int regionUID) const {
        return Regions.GetEnemyGroupsNb(ForceKind::Land, Faction.UID, Tally::Wholes, 0, regionUID) > 0 &&
               Superiority * View(regionUID).AI.AIOppPower < 100 * party.GetStrength();
    }

    /// The nearby regions with enemy structures that pass the test, by their worth.
    template <class Test>
    TRandomBag TargetsAround(const TGroup& party, Test test) const {
        TRandomBag targets;
        for (int region : RegionDefs.GetRegionsList(party.StartSubSpace, NearRadius))
            if (Regions.IsEnemyStructureRegion(Faction.UID, region, TRegionCmns::JudgeBy::AnyStructure) &&
                AgentAllows(party, region) && test(region))
                targets.Add(region, StrategicValue(region, ValueFor::AllFactions) + 1);
        return targets;
    }

    /// From the party's region to the target; empty when it takes longer.
    std::vector<int> WayWithin(int days, TGroup& party, int targetUID) const {
        if (targetUID == party.StartSubSpace) return {targetUID};
        ScopedValue own(party.Path, party.Path); // the party asks, it does not march yet
        // A remembered cost would come without its path.
        if (Engine.GetPathCost(party, targetUID, RefreshCost::Yes, KeepPath::Yes) > days) return {};
        return party.Path;
    }

    bool IsWayBarred(const TGroup& party, const std::vector<int>& way, int firstStage, int percent) const {
        for (int stage = firstStage; stage < CountOf(way) - 1; ++stage)
            if (IsTooStrongFor(party, way[stage], percent)) return true;
        return false;
    }

    void PlanAttack(TGroup& party) {
        if (!IsIdleParty(party)) return;
        TRandomBag targets = TargetsAround(party, [&](int region) {
            return Regions.GetNeighbourhoodValue(region, Faction, ForceKind::Land) != 0 &&
                   (OffersBooty(party, region) || HoldsWeakEnemy(party, region));
        });
        while (!targets.IsEmpty()) {
            TRegion& target = View(targets.DrawOnce());
            const int needed =
                Superiority + SuperiorityPerFortLevel * Regions.GetEnemyFortLevel(Faction.UID, target.UID);
            if (IsTooStrongFor(party, target.UID, needed)) continue;
            const std::vector<int> way = WayWithin(DaysPerTurn, party, target.UID);
            if (way.empty() || IsWayBarred(party, way, 1, needed)) continue;

            const int fitness = std::max(LeastAttackFitness, FitnessFor(party, Operation::Attack, target));
            TAIAgenda& attack =
                TAIEngine::AddRegionAgenda(party, target.UID, Goal::Attack, MostMissionValue, LockLevel::Weak, fitness);
            attack.NewPosture = Posture::Offensive;
            attack.Order1 = SpecialOrder::Assault;
            LogMission(attack);
            Log({"_RAR_ - Attack ", party.GetDebugText(), "will target region", target.UID, target.Name,
                 "Region AI SelfValue", target.AI.AISelfVal});
            return;
        }
    }

    /// The party moves next to a target, from where it can see and strike in a later turn.
    void PlanApproach(TGroup& party) {
        if (!IsIdleParty(party) || !AgentAllowsRaiding(party) || HealthOf(party, HitsAgainst::Nominal) < LeastHealth)
            return;
        TRandomBag targets = TargetsAround(party, [&](int region) {
            return region != party.StartSubSpace &&
                   (OffersBooty(party, region) || StrategicValue(region, ValueFor::AllFactions) > 0);
        });
        const bool raiders = IsRaiders(party);
        while (!targets.IsEmpty()) {
            const TRegion& target = View(targets.DrawOnce());
            const std::vector<int> way = WayWithin(raiders ? 2 * DaysPerTurn : DaysPerTurn, party, target.UID);
            if (way.empty() || (!raiders && IsWayBarred(party, way, 0, Superiority))) continue;

            const TRegion& staging = way.size() < 3 ? target : View(way[way.size() - 2]);
            TAIAgenda& approach =
                TAIEngine::AddRegionAgenda(party, staging.UID, Goal::ReconRaid, MostMissionValue, LockLevel::Weak, 100);
            approach.NewPosture = raiders ? Posture::Passive : Posture::Defensive;
            LogMission(approach);
            const TTrade& trade = raiders ? Raid : Recon;
            Log({trade.Plan, party.GetDebugText(), "will target region", staging.UID, staging.Name, trade.TargetBeing,
                 target.UID, target.Name});
            return;
        }
    }

    std::vector<int> Helped; ///< the stacks that have got a scout
};

} // namespace

bool TAIEngine::ReconAndRaids(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ReconAndRaids", "Entering ReconAndRaids (_RAR_)", "Ended ReconAndRaids", Gate::Troops};
    const bool active = (faction.GetKind() == FactionKind::Major && aiRAR_ReconAndRaidActive) ||
                        (faction.GetKind() == FactionKind::Unstable && aiRAR_ReconAndRaidActiveUnOrg);
    if (Pass.AtPeace || !active) return true;
    TRaids raids(*this, faction, theater);
    return raids.Run(Step, [&] { raids.FormAndSendParties(); });
}
