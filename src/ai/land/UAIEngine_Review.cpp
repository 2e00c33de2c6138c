// The last look at the marches, when every group has its orders: nobody goes into a battle that is lost by the
// faction's own estimate, and no capital or objective is left open to the enemies around it.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "game/UGameSim.h"

#include <map>
#include <set>

namespace {

using AI = TAIEngine;

/// Who follows another group of his nation goes where that one goes.
const TGroup& GuideOf(const TFaction& faction, const TGroup& group) {
    const TUnit* unit =
        group.InterceptFactionUID == group.FactionUID ? faction.GetUnitByUID(group.InterceptUnitUID) : nullptr;
    return unit && unit->GetParentGroup() ? *unit->GetParentGroup() : group;
}

/// Of the nation and its allies, without those of its own who march away.
int GetStayingPower(const TRegion& region) {
    const int leaving = SumOver(region.Groups, [](const TGroup& group) {
        return group.IsLand() && group.IsMoving() ? group.GetStrength() : 0;
    });
    return std::max(0, region.AI.AIOwnPower - leaving);
}

class TReview {
public:
    TReview(AI& engine, TFaction& faction) : Engine(engine), Faction(faction) {}

    void Run() {
        HoldWhoKnowNoWay();
        for (int round = 0; round < 2; ++round) { // who was to come may have been told to guard another place
            CallOffLostBattles();
            for (TRegion* region : Faction.Regions->Snapshot())
                if (AI::IsPrize(Faction, *region)) Guard(*region);
        }
        CallOffLostBattles(); // the guards may be missed there
        ShelterGuards();
        DriveOutIntruders();
    }

private:
    struct TBattle {
        int Power = 0; ///< of the faction and its allies
        TListGroups Marching, Present;
    };

    int Enemies(int regionUID) const { return Faction.Regions->At(regionUID).AI.AIOppPower; }

    static bool IsTroops(const TGroup& group) {
        return !group.Killed && !group.IsEmpty() && group.IsLand() && group.GetStrength() > 0;
    }

    /// Scouts slip past the enemy, and who lands is bound to his fleet.
    static bool MayBeHeld(const TGroup& group) {
        return IsMobile(group) && group.LinkedGroupUID == NoUID && !group.GetAgendas().HasKindIn({Goal::ReconRaid});
    }

    static bool GoesForFood(const TGroup& group) {
        return HasGoneHungry(group) && group.GetAgendas().HasKindIn({Goal::Resupply});
    }

    /// With enemies around it, who would hold whoever fights them.
    bool LeavesForFood(const TGroup& group) const {
        return group.GetAgendas().HasKindIn({Goal::Resupply}) && Enemies(group.StartSubSpace) > 0;
    }

    /// Where the group meets enemies first; its destination when the way is free.
    int BattlefieldOf(const TGroup& group) const {
        const TGroup& guide = GuideOf(Faction, group);
        for (int region : guide.Path)
            if (region != guide.StartSubSpace && RegionDefs.IsLandRegion(region) && Enemies(region) > 0) return region;
        return guide.EndSubSpace;
    }

    void FindBattles() {
        Battles.clear();
        for (TGroup* group : Faction.Groups) {
            if (!IsTroops(*group)) continue;
            const int battlefield = BattlefieldOf(*group);
            if (Enemies(battlefield) == 0 || !RegionDefs.IsLandRegion(battlefield)) continue;
            TBattle& battle = Battles[battlefield];
            battle.Power += group->GetStrength();
            if (group->StartSubSpace == battlefield)
                battle.Present.push_back(group);
            else if (MayBeHeld(*group))
                battle.Marching.push_back(group);
        }
        for (auto& [region, battle] : Battles) battle.Power += AlliesIn(region);
    }

    int AlliesIn(int regionUID) const {
        const TRegion& region = Faction.Regions->At(regionUID);
        return std::max(0, region.AI.AIOwnPower - region.SumStrengthOfKind(ForceKind::Land));
    }

    /// The host would find them one, through the enemy.
    void HoldWhoKnowNoWay() {
        for (TGroup* group : Faction.Groups) {
            if (!IsTroops(*group) || !group->IsMoving() || !group->Path.empty() || !MayBeHeld(*group) ||
                &GuideOf(Faction, *group) != group)
                continue;
            const int goal = group->EndSubSpace;
            if (Engine.GetPathCost(*group, goal, RefreshCost::Yes, KeepPath::Yes, UseShared::No) >= Impassable)
                Hold(*group, "knows no way to", goal);
        }
    }

    void CallOffLostBattles() {
        FindBattles();
        for (const auto& [region, battle] : Battles) {
            if (!AI::IsLostBattle(Enemies(region), battle.Power)) continue;
            for (TGroup* group : battle.Marching) Hold(*group, "would march into a lost battle in", region);
            for (TGroup* group : battle.Present) BreakOff(*group);
        }
        FindBattles();
        for (TGroup* group : Faction.Groups)
            if (IsTroops(*group) && group->IsMoving() &&
                (IsOutnumbered(*group) || LeavesForFood(*group) || SlipsPast(*group)))
                group->SetPosture(Posture::Passive);
    }

    /// A raider attacks nobody who would beat him.
    bool SlipsPast(const TGroup& group) const {
        const auto battle = Battles.find(BattlefieldOf(group));
        return group.GetAgendas().HasKindIn({Goal::ReconRaid}) && battle != Battles.end() &&
               AI::IsLostBattle(Enemies(battle->first), battle->second.Power);
    }

    /// Who has to fight his way out would never get away.
    bool IsOutnumbered(const TGroup& group) const {
        return AI::IsLostBattle(Enemies(group.StartSubSpace), HomeOf(group).AI.AIOwnPower);
    }

    /// In hostile country whoever doesn't shun the enemy has to attack him, and whoever came over water the more so.
    static bool MayStandStill(const TGroup& group) {
        const ArrivalStatus arrival = group.GetArrivalStatus();
        const bool cameOverWater = arrival == ArrivalStatus::OverCrossing || arrival == ArrivalStatus::Landing;
        return HomeOf(group).GetOwnerControl() >= (cameOverWater ? ctlNoBeachHead : ctlContested);
    }

    /// The nearest friendly town that no enemy holds or besieges; of those as near, the safest.
    const TRegion* FindRefuge(TGroup& group) {
        constexpr int Farthest = 4;
        TIntList lost;
        for (int region : RegionDefs.GetRegionsList(group.StartSubSpace, Farthest))
            if (Enemies(region) > 0) lost.push_back(region);
        for (int radius : {1, 2, Farthest})
            if (const TRegion* refuge = Engine.PickRegionNear(Faction, group.StartSubSpace, radius, &group,
                                                              rpcFriendlyStruc | rpcLowThreat | rpcTravelTime, &lost))
                return refuge;
        return nullptr;
    }

    /// Walls are the best place then.
    void BreakOff(TGroup& group) {
        if (!MayBeHeld(group)) {
            // A garrison that can't march doesn't sally either.
            if (group.Posture == Posture::Offensive) group.SetPosture(Posture::Defensive);
            return;
        }
        if (HomeOf(group).FindCityScape()) group.SetInStructure(true);
        if (group.IsSheltered() || MayStandStill(group)) {
            if (group.Posture == Posture::Offensive) group.SetPosture(Posture::Defensive);
            return;
        }
        const TRegion* refuge = FindRefuge(group);
        const TRegion& goal = refuge ? *refuge : HomeOf(group);
        AI::LogAI({"_RVM_", group.GetDebugText(), "gives way to a stronger enemy, towards", Named(goal)});
        Order(group, {.Kind = Goal::Recover, .Region = goal.UID}, Posture::Passive);
    }

    /// Or they would rest before the walls, and their friends would come. Who leaves doesn't count.
    void DriveOutIntruders() {
        constexpr double SureOdds = 1.5;
        for (const auto& [regionUID, battle] : Battles) {
            const TRegion& region = Faction.Regions->At(regionUID);
            if (region.GetCmn().Owner != &Faction || battle.Power < SureOdds * region.AI.AIOppPower) continue;
            for (TGroup* group : battle.Present) {
                if (group->IsMoving() || !MayBeHeld(*group) || group->CountLineUnits() == 0) continue;
                AI::LogAI({"_RVM_", group->GetDebugText(), "drives the enemy out of", Named(region)});
                group->SetInStructure(false);
                group->SetPosture(Posture::Offensive);
            }
        }
    }

    void Hold(TGroup& group, const char* reason, int regionUID) {
        AI::LogAI({"_RVM_", group.GetDebugText(), reason, Named(Faction.Regions->At(regionUID))});
        Order(group, {.Kind = Goal::KeepPosition, .Region = group.StartSubSpace});
    }

    /// In place of what it has been told before.
    void Order(TGroup& group, const TMission& mission, int posture = -1) {
        group.CancelMove(Unlink::No);
        group.ClearAgendas();
        TAIAgenda& agenda = AI::AddAgenda(group, mission);
        agenda.NewPosture = posture;
        if (mission.Region != group.StartSubSpace &&
            Engine.GetPathCost(group, mission.Region, RefreshCost::Yes, KeepPath::Yes) < Impassable) {
            group.SetDestination(mission.Region);
            group.ResetCounterPositions();
        }
        Engine.FinalizeGroupAgenda(Faction, group, agenda);
    }

    // --- Prizes

    /// Without the neighbours who are being beaten.
    int DangerTo(const TRegion& prize) const {
        int danger = Engine.GetDangerTo(Faction, prize.UID);
        for (int near : RegionDefs.GetAdjLandRegionsList(prize.UID))
            if (const auto battle = Battles.find(near);
                battle != Battles.end() && AI::IsLostBattle(battle->second.Power, Enemies(near)))
                danger -= AI::CountFreeEnemies(Faction.Regions->At(near));
        return danger;
    }

    void Guard(const TRegion& prize) {
        int missing = PercentOf(DangerTo(prize), AI::GuardPercent);
        if (missing == 0) return;
        TListGroups leaving;
        for (TGroup* group : Faction.Groups) {
            if (!IsTroops(*group)) continue;
            const bool isHere = group->StartSubSpace == prize.UID;
            const bool isNear = isHere || RegionDefs.RegionAreLinked(group->StartSubSpace, prize.UID);
            if (GuideOf(Faction, *group).EndSubSpace == prize.UID)
                missing -= isNear ? group->GetStrength() : 0;
            else if (isHere && MayBeHeld(*group))
                leaving.push_back(group);
        }
        while (missing > 0 && !leaving.empty()) {
            TGroup& group = BestFor(missing, leaving, [](const TGroup& each) { return each.GetStrength(); });
            std::erase(leaving, &group);
            missing -= LeaveGuard(group, missing, prize);
        }
    }

    /// Walls make up for what they lack against those who could come within the month.
    void ShelterGuards() {
        for (TGroup* group : Faction.Groups) {
            const TRegion& home = HomeOf(*group);
            if (IsTroops(*group) && !group->IsMoving() && AI::IsPrize(Faction, home) && home.FindCityScape() &&
                AI::IsLostBattle(DangerTo(home), GetStayingPower(home)))
                BreakOff(*group);
        }
    }

    /// To a place that is clearly worth more, and that wants help or is the enemy's.
    bool GoesForMore(const TGroup& group, const TRegion& prize) const {
        constexpr int ClearlyMore = 125; // percent
        const TRegion& goal = Faction.Regions->At(GuideOf(Faction, group).EndSubSpace);
        return goal.AI.AISelfVal > PercentOf(prize.AI.AISelfVal, ClearlyMore) &&
               (Faction.IsAtWarWith(goal.GetCmn().Owner) ||
                PercentOf(Engine.GetDangerTo(Faction, goal.UID), AI::GuardPercent) > goal.AI.AIOwnPower);
    }

    /// Gives the strength that stays. A big force leaves a part behind, unless it needs all for its own battle.
    int LeaveGuard(TGroup& group, int missing, const TRegion& prize) {
        constexpr int MostOfWhoMustGo = 3; // parts
        const bool mustGo = GoesForFood(group) || GoesForMore(group, prize);
        if (mustGo) missing = std::min(missing, group.GetStrength() / MostOfWhoMustGo);
        const auto battle = Battles.find(BattlefieldOf(group));
        const bool needsAll = battle != Battles.end() && battle->second.Power - missing <= Enemies(battle->first);
        if (!needsAll && group.GetStrength() >= 2 * missing && group.CountLineUnits() > 0)
            if (TGroup* guard = SplitOffStrength(group, missing)) {
                Hold(*guard, "is left to guard", prize.UID);
                return guard->GetStrength();
            }
        if (mustGo) return 0;
        Hold(group, "stays to guard", prize.UID);
        return group.GetStrength();
    }

    AI& Engine;
    TFaction& Faction;
    std::map<int, TBattle> Battles; ///< by region UID
};

} // namespace

bool TAIEngine::IsPrize(const TFaction& faction, const TRegion& region) {
    return region.GetCmn().Owner == &faction && !region.GetCmn().IsBlocked() &&
           (faction.IsCapital(region.UID) || faction.IsObjectiveRegion(region.UID));
}

bool TAIEngine::IsLostBattle(int enemies, int own) {
    constexpr int LostOdds = 2, Handful = 30;
    return enemies >= Handful && enemies > LostOdds * own;
}

int TAIEngine::CountFreeEnemies(const TRegion& region) {
    return std::max(0, region.AI.AIOppPower - GetStayingPower(region));
}

int TAIEngine::GetDangerTo(const TFaction& faction, int regionUID) const {
    const std::vector<int> near = RegionDefs.GetAdjLandRegionsList(regionUID);
    std::set<int> reach(near.begin(), near.end());
    // Nothing makes up for a lost capital, and in a month an army comes through a whole region.
    if (faction.IsCapital(regionUID))
        for (int gate : near)
            for (int beyond : RegionDefs.GetAdjLandRegionsList(gate)) reach.insert(beyond);
    reach.erase(regionUID);
    int danger = faction.Regions->At(regionUID).AI.AIOppPower + GetLandingThreat(regionUID);
    for (int region : reach) danger += CountFreeEnemies(faction.Regions->At(region));
    return danger;
}

bool TAIEngine::ReviewMarches(TFaction& faction) {
    constexpr TAIStep Step{"ReviewMarches", "Entering ReviewMarches (_RVM_)", "Ended ReviewMarches", Gate::Enemy};
    return RunStep(Step, Pass, nullptr, [&] { TReview(*this, faction).Run(); });
}
