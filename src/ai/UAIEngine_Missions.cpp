// Giving groups their missions, and counting what is committed already.
#include "ai/UAIEngine.h"
#include "ai/UAIGroups.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

namespace {

constexpr int LeastFitness = 10; ///< by distance

bool IsCommitted(const TGroup& group, int regionUID, TGoalSet goals) {
    const TAIAgendas& agendas = group.GetAgendas();
    if (agendas.IsEmpty()) return goals.Has(Goal::None) && !group.HasFixedUnit();
    return AnyWhere(
        agendas, [&](const TAIAgenda& agenda) { return agenda.TargetRegion == regionUID && goals.Has(agenda.Kind); });
}

int MeasureOf(const TGroup& group, Measure measure) {
    switch (measure) {
    case Measure::Strength: return group.GetStrength();
    case Measure::Weight: return group.GetWeight();
    case Measure::FreeTransport: return group.GetFreeTransportCapacity();
    case Measure::Shipping:
        return (group.CountElementsWithAttribute(CommerceShipTag) + group.GetFreeTransportCapacity()) / 2;
    }
    return 0;
}

} // namespace

TAIAgenda& TAIEngine::AddAgenda(TGroup& group, const TMission& mission) {
    const int fitness = mission.Fitness == FitnessByDistance
                            ? FitnessOverDistance(group.StartSubSpace, mission.Region, LeastFitness)
                            : mission.Fitness;
    return *group.GetAgendas().Add({.OwnerUID = group.UID,
                                    .Kind = mission.Kind,
                                    .Value = mission.Value,
                                    .TargetRegion = mission.Region,
                                    .Fitness = fitness,
                                    .Lock = mission.Lock,
                                    .StartTurn = GameSim->CurrentTurn,
                                    .EndTurn = GameSim->CurrentTurn + mission.Turns});
}

TAIAgenda& TAIEngine::AddRegionAgenda(TGroup& group, int regionUID, int kind, int value, int lock, int fitness) {
    return AddAgenda(group, {.Kind = kind, .Value = value, .Region = regionUID, .Fitness = fitness, .Lock = lock});
}

TAIAgenda* TAIEngine::AddGroupAgenda(TGroup& group, TGroup& target, int kind, int value, int lock, int fitness) {
    const TUnit* followed = target.PickRandomUnit();
    if (!followed) return nullptr;
    if (fitness == FitnessByDistance)
        fitness = FitnessOverDistance(target.StartSubSpace, group.StartSubSpace, LeastFitness);
    TAIAgenda& agenda = AddRegionAgenda(group, target.StartSubSpace, kind, value, lock, fitness);
    agenda.TargetFaction = target.FactionUID;
    agenda.TargetUnit = followed->UID;
    if (kind == Goal::Merge) target.AI.PlannedCommandBonus += group.GetCommandSurplus();
    return &agenda;
}

int TAIEngine::GetCommittedPower(const TFaction& faction, int regionUID, const TCommitment& which) {
    return SumOver(faction.Groups, [&](const TGroup& group) {
        const bool counts = (group.StartSubSpace == regionUID ? which.Here : which.Elsewhere) &&
                            (which.Kind == AnyKind || group.GetKind() == which.Kind) &&
                            IsCommitted(group, regionUID, which.Goals);
        return counts ? MeasureOf(group, which.By) : 0;
    });
}

int TAIEngine::RatioPercent(int have, int need, int percentBelow, int percentAbove) {
    if (have == 0 && need == 0) return 100;
    if (need <= 0) return Clamp(have, 0, 100);
    if (have <= 0) return 0;
    return Round(need < have ? double(need) * percentBelow / have : double(have) * percentAbove / need);
}

bool TAIEngine::HasSlowUnit(const TGroup& group) {
    return AnyWhere(group.Units, [](const TUnit& unit) { return unit.GetMinMoveRatio() <= StaticMoveRatio; });
}
