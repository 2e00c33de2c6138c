// Troops that go by sea without a planned operation: calling a fleet, fleeing a lost port, and landing where a fleet
// happens to be at hand.
#include "ai/sea/UAINaval.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "host/UHost.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

bool IsFitToTravel(const TGroup& troops) {
    constexpr int LeastCondition = 75;
    return troops.GetHitsPercent() >= LeastCondition && (!rulCohesion || troops.GetCohesionPercent() >= LeastCondition);
}

bool WantsFleet(AI& engine, const TFaction& faction, const TGroup& troops) {
    const TRegion& port = HomeOf(troops);
    if (!port.FindHarbor() || port.AI.LocalRatio < 1) return false;
    const TArea* theater = FindAITheaterOfRegion(faction, port.UID);
    if (!theater || !engine.HasNavalSuperiority(faction, port)) return false;
    if (troops.IsBesieged()) return true;
    const bool canRecoverHere = !HasGoneHungry(troops) && port.FindCity();
    return theater->AI.LandCoreRatio >= 1 && (!canRecoverHere || IsFitToTravel(troops));
}

/// The theater's troops in a port with a fleet; the heavier are drawn sooner.
template <class Test>
TRandomPntBag<TGroup> BagOfPassengers(const TFaction& faction, const TArea& theater, Test qualifies) {
    constexpr int MostWeight = 255;
    TRandomPntBag<TGroup> bag;
    for (TGroup* group : LastToFirst(faction.Groups)) {
        if (!group->IsLand() || !theater.IsCoreRegion(group->StartSubSpace)) continue;
        const TRegion& port = HomeOf(*group);
        if (port.HasFleetInHarbor() && IsMobile(*group) && port.FindBestTransportFleet() && qualifies(*group, port))
            bag.Add(group, std::min(group->GetWeight(), MostWeight));
    }
    return bag;
}

bool IsFree(const TGroup& fleet) {
    return LockOf(fleet) <= LockLevel::Weak;
}

bool RollToLoad(std::string_view tag, const TGroup& troops, int chance) {
    if (chance < Dice(100)) return false;
    AI::LogAI({tag, troops.GetName(), "trying transportation (no further message if not possible)"});
    return true;
}

void Ferry(std::string_view tag, TGroup& troops, TGroup& fleet, const TRegion& target) {
    const int unitsBefore = fleet.Count();
    if (!AI::LoadIntoFleet(troops, fleet)) return;
    AI::AssignNavalMission(fleet, Goal::Transport, 100, LockLevel::Normal, target);
    AI::LogAI({tag, fleet.UID, fleet.GetName(), "has now", fleet.Count(), "units (was:", unitsBefore,
               "), Transporting to:", target.UID, target.Name});
}

// --- Evacuation

int EvacuationChance(const TGroup& troops, const TRegion& port, const TArea& theater) {
    int chance = 0;
    if (troops.GetSupplyDays(SupplyType::General) < 1 || troops.GetSupplyDays(SupplyType::Ammo) < 1) chance += 50;
    if (troops.CountSupplySources() == 0 && !port.FindDepot()) chance += 25;
    if (const int hits = troops.GetHitsPercent(); hits <= 50) chance += hits <= 25 ? 60 : 30;
    if (port.AI.LocalRatio < 1 && theater.AI.LandCoreRatio < 1) chance += 50;
    return chance;
}

void TryEvacuation(AI& engine, TFaction& faction, const TArea& theater, TGroup& troops) {
    const TRegion& port = HomeOf(troops);
    TGroup* fleet = port.FindBestTransportFleet();
    if (!fleet || !IsFree(*fleet)) return;
    const int chance = EvacuationChance(troops, port, theater);
    AI::LogAI({"_EVA_", troops.GetDebugText(), troops.IsBesieged() ? "(Besieged)" : "", "Loading Chance:", chance});
    if (!RollToLoad("_EVA_", troops, chance)) return;
    const TRegion* refuge = engine.PickLandingRegion(faction, *fleet, AI::MayAttack::No, &troops);
    if (refuge && refuge != &port) Ferry("_EVA_", troops, *fleet, *refuge);
}

// --- Simple landings

bool NeedsTroopsMore(const TRegion& target, const TRegion& port, const TArea& theater) {
    const TArea* there = FindAITheaterOfRegion(port.GetFaction(), target.UID);
    if (there != &theater) return !there || there->AI.LandCoreRatio < theater.AI.LandCoreRatio;
    return port.AI.AISelfVal != 0 && target.AI.AISelfVal != 0 &&
           port.AI.LocalRatio / port.AI.AISelfVal > target.AI.LocalRatio / target.AI.AISelfVal;
}

void TrySimpleLanding(AI& engine, TFaction& faction, const TArea& theater, TGroup& troops) {
    constexpr int ChancePerRatio = 25;
    const TRegion& port = HomeOf(troops);
    TGroup* fleet = port.FindBestTransportFleet();
    if (!fleet || (!IsFree(*fleet) && !HasGoal(*fleet, {Goal::Transport}))) return;

    const TRegion* target = [&] {
        ScopedValue planning(GameSim->Host->Planning.PlanningTransport, true);
        return engine.PickLandingRegion(faction, *fleet, AI::MayAttack::Yes, &troops);
    }();
    if (!target || target == &port || !NeedsTroopsMore(*target, port, theater)) return;

    const int chance = Round((port.AI.LocalRatio + theater.AI.LandCoreRatio) / 2 * ChancePerRatio);
    AI::LogAI({"_CSL_", troops.GetDebugText(), "Loading Chance:", chance});
    if (RollToLoad("_CSL_", troops, chance)) Ferry("_CSL_", troops, *fleet, *target);
}

// --- Where to go

bool HasFightingTroops(const TGroup& group) {
    constexpr int WornHitsPercent = 50;
    return AnyWhere(group.Units, [](const TUnit& unit) {
        return unit.GetKind() == ForceKind::Land && unit.IsLineUnit() && unit.GetHitsPercent() > WornHitsPercent;
    });
}

/// Fighting troops go where the faction is weak; others are not drawn there.
std::vector<TArea*> TheatersByAppeal(const TFaction& faction, bool fighting) {
    constexpr int StagingPercent = 200;
    TShortlist<TArea> ranking;
    for (TArea* theater : Need(faction.AI.Theaters.get(), "theaters")) {
        if (!theater->IsKindZero()) continue;
        const TTheaterFigures& figures = theater->AI;
        const double ratio = fighting ? figures.LandRatio : std::max(figures.LandRatio, 1.0);
        ranking.Add(*theater,
                    PercentOf(Round(figures.GeneralStrategicValue / ratio), figures.Staging ? StagingPercent : 100));
    }
    return ranking.All();
}

bool IsTimeToAttack(const AI::TPass& pass, const TFaction& faction) {
    constexpr int LastTurns = 4;
    return pass.AllOppPowLand < pass.AllOwnPowLand ||
           (GameSim->CurrentTurn + LastTurns >= GameSim->LastTurn && faction.CheckVictory() == VictoryState::Undecided);
}

} // namespace

bool TAIEngine::CallFleet(TFaction& faction) {
    if (Pass.AtPeace) return true;
    constexpr TAIStep Step{"CallFleet", "Evaluating CallFleet (_CLF_)", "Ended CallFleet"};
    LogAI({" "});
    return RunStep(Step, Pass, nullptr, [&] {
        for (TGroup* group : faction.Groups) {
            if (group->AI.CallingFleet || !group->IsLand() || !IsMobile(*group) || !WantsFleet(*this, faction, *group))
                continue;
            group->AI.CallingFleet = true;
            LogAI({group->GetDebugText(), "is calling fleet this turn."});
        }
    });
}

bool TAIEngine::HasCallingGroup(const TRegion& region) {
    return AnyWhere(region.Groups, [&](const TGroup& group) {
        if (!group.AI.CallingFleet) return false;
        const TAIAgenda* best = group.GetAgendas().BestOfKind(TAIAgendas::AnyKind);
        return group.GetAgendas().IsEmpty() || (best && best->TargetRegion == region.UID);
    });
}

bool TAIEngine::EvacuateForce(TFaction& faction, TArea& theater) {
    if (Pass.AtPeace) return true;
    constexpr TAIStep Step{"EvacuateForce", "Entering Evacuate Force (_EVA_)", "Ended Evacuate Force (_EVA_)",
                           Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        auto endangered = BagOfPassengers(faction, theater, [](const TGroup& troops, const TRegion& port) {
            return troops.GetStrength() < port.AI.AIThreat && port.AI.LocalRatio < 1 &&
                   IsFree(*port.FindBestTransportFleet());
        });
        while (TGroup* troops = endangered.DrawOnce()) TryEvacuation(*this, faction, theater, *troops);
    });
}

bool TAIEngine::CheckSimpleLanding(TFaction& faction, TArea& theater) {
    if (Pass.AtPeace) return true;
    constexpr TAIStep Step{"CheckSimpleLanding", "Entering Check Simple Landing (_CSL_)",
                           "Ended Check Simple Landing (_CSL_)", Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        auto spare = BagOfPassengers(faction, theater, [&](const TGroup& troops, const TRegion& port) {
            return troops.GetStrength() >= port.AI.AIThreat && port.AI.LocalRatio >= 1 &&
                   !(theater.AI.Staging && theater.AI.StagingRegion == &port) && HasNavalSuperiority(faction, port);
        });
        while (TGroup* troops = spare.DrawOnce()) TrySimpleLanding(*this, faction, theater, *troops);
    });
}

TRegion* TAIEngine::PickLandingRegion(TFaction& faction, TGroup& fleet, MayAttack attack, const TGroup* troops) {
    constexpr unsigned OffHostileHarbor = rpcOppHarbor | rpcLowThreat | rpcSelfVal | rpcAdjWater | rpcTravelTime;
    constexpr unsigned HarborInNeed = rpcAnyOwnHarbor | rpcThreat | rpcNeed | rpcSelfVal | rpcTravelTime;
    constexpr int SmallIsland = 3; // regions; not worth a garrison from overseas
    try {
        const bool fighting = attack == MayAttack::Yes && HasFightingTroops(troops ? *troops : fleet);
        const bool attacking = fighting && IsTimeToAttack(Pass, faction);
        for (const TArea* theater : TheatersByAppeal(faction, fighting)) {
            if (!attacking && theater->CountLandRegions(OnlyCore::Yes) <= SmallIsland) continue;
            if (TRegion* target = PickRegion(faction, *theater, &fleet, attacking ? OffHostileHarbor : HarborInNeed))
                return target;
        }
    } catch (const std::exception& failure) {
        LogAI({"TAIEngine.PickLandingRegion", "Exception caught:", failure.what(), "Faction", faction.GetName(),
               "Group", fleet.UID, fleet.GetName()},
              Error);
    }
    return nullptr;
}
