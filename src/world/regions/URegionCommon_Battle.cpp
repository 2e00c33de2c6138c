// What the battle engine asks of a region: whether there is a battle, the groups' values in it, leaders, garrisons.
#include "combat/plans/UBattlePlanDef.h"
#include "combat/plans/UBattlePlans.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

/// At this percentage of its cohesion or ammunition a group stops attacking.
constexpr int ExhaustedPercent = 15;
/// How much of its control a side adds to its patrols.
constexpr int ControlSharePercent = 33;

/// A group that has to carry out the plan of its side.
struct TPlanTrial {
    TGroup* Group;
    TPlanSide Side;
    const TSubUnit* Leader;
};

/// Nobody does without a general.
std::vector<TPlanTrial> ListPlanTrials(int region) {
    std::vector<TPlanTrial> trials;
    for (TGroup* group : GameSim->Regions->GetItem(region).Groups) {
        const TFaction& faction = *group->GetFaction();
        if (const TSubUnit* leader = GameSim->Regions->GetBestLeaderInRegion(faction, region, Relation::Allied))
            trials.push_back({group, TBattlePlans::GetSideOf(faction), leader});
    }
    return trials;
}

int CalcBattleValue(const TGroup& group, int weather) {
    int sight = 1;
    if (group.IsLand()) sight = group.GetHideValue(weather) + group.GetDetectLand();
    if (group.IsNaval()) sight = group.GetHideValue(weather) + group.GetDetectSea();
    const TSubUnit* commander = group.GetCommander();
    return std::max(1, 10 * sight - group.GetCommandNeed() + 1 + (commander ? 3 * commander->StrategicRating() : 0));
}

int WindGaugeBonus(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    if (!commander || !commander->IsNavalLeader() || !group.HasEntriesAt(AbilityKind::Battle)) return 0;
    int bonus = commander->GetModel().Strategic;
    for (const TAbiSubU* ability : group.GetCommanderAbilities(AbilityKind::Battle))
        bonus += ability->Def->GetParam0() + ability->Value - 1;
    return bonus;
}

void CheckFleetAborts(TGroup& fleet, int region) {
    const bool lacksAmmo = fleet.GetSupplyPercent(SupplyType::Ammo) <= ExhaustedPercent;
    if (!lacksAmmo && fleet.GetCohesionPercent() > ExhaustedPercent) return;
    if (!IsOffensive(fleet) && fleet.GetROE() != Engagement::AllOut) return;
    if (IsOffensive(fleet)) fleet.SetPosture(Posture::Defensive);
    if (fleet.GetROE() == Engagement::AllOut) fleet.SetROE(Engagement::Normal);
    fleet.GetFaction()->Events->MakeAbortPositionEvent(lacksAmmo ? AbortReason::NavalAmmo : AbortReason::NavalCohesion,
                                                       fleet.GetName(), region);
}

void CheckArmyAborts(TGroup& army, int region) {
    const bool assaults = army.HasSpecOrder(SpecialOrder::Assault);
    if (army.GetCohesionPercent() > ExhaustedPercent || (!IsOffensive(army) && !assaults)) return;
    if (IsOffensive(army)) {
        if (army.GetROE() == Engagement::AllOut) army.SetROE(Engagement::Normal);
        army.SetPosture(Posture::Defensive);
    }
    if (assaults) army.SetSpecOrder(SpecialOrder::Assault, false);
    army.GetFaction()->Events->MakeAbortPositionEvent(AbortReason::LandCohesion, army.GetName(), region);
}

bool CanOpenBattleOn(const TGroup& attacker, const TGroup& target) {
    return target.FactionUID != attacker.FactionUID && target.GetKind() == attacker.GetKind() &&
           IsEnemyOf(target, attacker.FactionUID) && !target.IsLeadersOnly() &&
           (!attacker.IsSheltered() || target.IsSheltered()) &&
           (!target.IsSheltered() || attacker.HasSpecOrder(SpecialOrder::Assault)) &&
           target.IsSeenBy(*attacker.GetFaction());
}

bool IsOnPatrol(const TGroup& group, int region) {
    return !group.IsSheltered() && !IsPassive(group) && !IsOutOfItsElement(group, region);
}

/// The watch that one side keeps over a region.
struct TWatch {
    int Region;
    int Value = 0;
    const TFaction* Controller = nullptr;

    int Control() const { return Controller->Regions->At(Region).GetOwnerControl(); }
    void AddFort(const TStructure& fort) {
        Controller = fort.Faction;
        Value += Control() * fort.Level;
    }
    int Total() const {
        return Value != 0 && Controller ? Value + std::min(Round(Control() * ControlSharePercent / 100.0), Value)
                                        : Value;
    }
};

int LookUpROE(const TRoundsTable& table, const char* asker, const TGroup& group, int round) {
    constexpr int DefensiveRows = 4;
    if (!rulROE) return 100;
    const int row = group.GetROE() + (IsOffensive(group) ? 0 : DefensiveRows);
    if (IsIndexOf(row, table) && IsIndexOf(round, table[row])) return table[row][round];
    LogMsg({asker, "Round number not defined", round}, Error);
    return 100;
}

} // namespace

bool TRegionCmns::HasHostileGroups(int region, PassiveGroups passive) const {
    const TListGroups& groups = GetItem(region).Groups;
    return AnyWhere(groups, [&](const TGroup& first) {
        auto isOpponent = [&](const TGroup& second) {
            return second.FactionUID != first.FactionUID && !IsIgnored(second, passive) &&
                   (IsEnemyOf(first, second.FactionUID) || IsEnemyOf(second, first.FactionUID)) &&
                   !second.IsLeadersOnly();
        };
        return !IsPassive(first) && AnyWhere(groups, isOpponent) && !first.IsLeadersOnly();
    });
}

bool TRegionCmns::CanBattleStart(int region) const {
    const TListGroups& groups = GetItem(region).Groups;
    return AnyWhere(groups, [&](const TGroup& attacker) {
        return IsOffensive(attacker) && !attacker.IsLeadersOnly() && !attacker.IsSupportOnly() &&
               AnyWhere(groups, [&](const TGroup& target) { return CanOpenBattleOn(attacker, target); });
    });
}

void TRegionCmns::ResetGroupsBattleVals(int region, int weather) {
    for (TGroup* group : GetItem(region).Groups) {
        if (group->Battle.Surprise == 0) group->Battle.Surprise = group->GetSurpriseChance();
        group->Battle.BattleValue = 1;
        if (group->GetKind() < 0) {
            LogMsg({"TRegionCmns.ResetGroupsBattleVals", "This kind of group is not handled", group->GetName(),
                    group->GetKind()},
                   Error);
            continue;
        }
        group->Battle.BattleValue = CalcBattleValue(*group, weather);
        group->Battle.WindGauge = Dice(10) + WindGaugeBonus(*group);
    }
}

void TRegionCmns::ResetSurprise(int region) {
    for (TGroup* group : GetItem(region).Groups) group->Battle.Surprise = 0;
}

TGroup* TRegionCmns::GetBestInitiativeGroup(int region) const {
    return FindBestGroup(
        GetItem(region).Groups, [](const TGroup&) { return true; },
        [](const TGroup& group) { return group.Battle.WindGauge; });
}

int TRegionCmns::GetRoutingPercent(const TFaction& faction, int region, Relation relation) const {
    if (!rulCohesion) return 0;
    int engaged = 0, routing = 0;
    for (const TGroup* group : GetItem(region).Groups) {
        if (!HasTarget(*group) || !StandsInRelation(*group, relation, &faction)) continue;
        const int weight = std::max(1, group->CountLineUnits(CountUnitsBy::Size)) + (group->CountSupportUnits() > 0);
        engaged += weight;
        if (group->Battle.Routed) routing += weight;
    }
    return Round(double(routing) / std::max(1, engaged) * 100);
}

void TRegionCmns::CheckAbortPositions(int region) {
    for (TGroup* group : TListGroups(GetItem(region).Groups)) {
        if (group->IsNaval()) CheckFleetAborts(*group, region);
        if (group->IsLand()) CheckArmyAborts(*group, region);
    }
}

void TRegionCmns::AssignBattlePlanOutcomes(int round, TBattlePlans& plans, int region) {
    if (!plans.GetPlanDef(round, TPlanSide::A)) return; // both sides have plans, or neither
    const std::vector<TPlanTrial> trials = ListPlanTrials(region);
    // A plan is rolled again, or replaced, when it fails; each pass looks at the plan as it then stands.
    for (const int counters : {1, 2, 3, 0})
        for (const auto& [group, side, leader] : trials) {
            const TBattlePlanDef* plan = plans.GetPlanDef(round, side);
            if (plan && plan->CountCounters() == counters)
                group->Battle.BattlePlan = plans.RollPlan(round, side, leader, group);
        }
}

int TRegionCmns::GetBattlePlanChance(const TBattlePlanDef& plan, TPlanSide ofSide, int region) const {
    double chance = 100;
    for (const auto& [group, side, leader] : ListPlanTrials(region))
        if (side == ofSide)
            chance *= std::clamp(TBattlePlans::GetUncounteredChance(plan, leader, group), 0, 100) / 100.0;
    return Round(chance);
}

TSubUnit* TRegionCmns::GetBestLeaderInRegion(const TFaction& faction, int region, Relation relation) const {
    const int kind = RegionDefs.GetForceKind(region);
    return FindPrevailingLeader(GetItem(region).Groups, kind, [&](const TGroup& group) {
        return StandsInRelation(group, relation, &faction) && !KeepsToItsWalls(group, region) ? group.GetCommander()
                                                                                              : nullptr;
    });
}

TGroup* TRegionCmns::GetBestLeaderGroup(int region, const TFaction& faction, Relation relation) const {
    const TSubUnit* leader = GetBestLeaderInRegion(faction, region, relation);
    return leader ? leader->GetGroup() : nullptr;
}

int TRegionCmns::GetFriendlyPatrolValue(int factionUID, int region) const {
    TWatch watch{region};
    if (const TStructure* fort = GetFortStructure(region); fort && fort->Faction->IsAllyOfUID(factionUID))
        watch.AddFort(*fort);
    for (const TGroup* group : GetItem(region).Groups)
        if (IsAllyOf(*group, factionUID) && IsOnPatrol(*group, region)) watch.Value += SumPatrol(*group);
    return watch.Total();
}

int TRegionCmns::GetEnemyInterceptValue(int factionUID, int region, const TListGroups& comingOut) const {
    TWatch watch{region};
    if (const TStructure* fort = GetFortStructure(region); fort && fort->Faction->IsEnemyOfUID(factionUID))
        watch.AddFort(*fort);
    for (const TGroup* group : GetItem(region).Groups)
        if (IsEnemyOf(*group, factionUID) && (IsOnPatrol(*group, region) || Contains(comingOut, group)) &&
            !group->HasFixedUnit()) {
            watch.Value += group->GetPatrolValue();
            watch.Controller = group->GetFaction();
        }
    return watch.Total();
}

int TRegionCmns::GetGarrisonStrength(int region, BareLeaders leaders) const {
    return std::max(0, SumOver(GetItem(region).Groups, [&](const TGroup& group) {
                        return (group.IsSheltered() ? group.GetSubUnitCount() : 0) -
                               (leaders == BareLeaders::Ignored ? group.CountElementsOfFamilies({Family::Leader}) : 0);
                    }));
}

int TRegionCmns::GetStructureDefence(const TStructure& structure) {
    const bool isFortified = !structure.IsCity() && (structure.IsFort() || structure.GetGarrison() >= 100);
    return structure.Level * (isFortified ? 25 : 10);
}

double TRegionCmns::GetSiegeRatioCoeff(int garrison, const TStructure* structure, Firing firing, InAssault assault) {
    const int room = structure ? GetStructureDefence(*structure) : 0;
    if (room == 0 || garrison <= room) return 100;
    const bool isAssault = assault == InAssault::Yes;
    const float slope = firing == Firing::Garrison ? (isAssault ? -20 : -10) : (isAssault ? 30 : 20);
    return Clamp(100 + float(garrison - room) / float(room) * slope, 35, 300);
}

int TRegionCmns::ROE_GetRetreatWill(const TGroup& group, int round) {
    return LookUpROE(roeRetreatWill, "TRegionCmns.ROE_GetRetreatWill", group, round);
}

int TRegionCmns::ROE_GetRetreatChance(const TGroup& group, int round) {
    return LookUpROE(roeRetreatChance, "TRegionCmns.ROE_GetRetreatChance", group, round);
}

int TRegionCmns::ROE_GetCombatCoeffOwn(const TGroup& group, int round) {
    return LookUpROE(roeCombatCoeffOwn, "TRegionCmns.ROE_GetCombatCoeffOwn", group, round);
}

int TRegionCmns::ROE_GetCombatCoeffOpp(const TGroup& group, int round) {
    return LookUpROE(roeCombatCoeffOpp, "TRegionCmns.ROE_GetCombatCoeffOpp", group, round);
}
