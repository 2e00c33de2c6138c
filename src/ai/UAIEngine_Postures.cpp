// How a group goes about its mission: posture, shelter and special orders.
#include "ai/UAIEngine.h"
#include "ai/UAIGroups.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

enum class Stance { Defend, Attack, Assault };

/// The superiority that it takes to storm the target's walls.
double GetAssaultOdds(const TFaction& faction, const TGroup& group, int targetUID) {
    constexpr double UsualOdds = 1.4, HasteInBadWeather = 0.8;
    double odds = UsualOdds;
    const int fortLevel = GameSim->Regions->GetEnemyFortLevel(faction.UID, targetUID);
    // Raiders and horsemen are of little use against a fort.
    if (fortLevel > 0 && GameSim->Regions->GetSiegeState(targetUID) != SiegeState::Breached)
        odds = group.GetFamilySetAPercent() / 100.0 + (fortLevel + 1) + group.GetFamilies52To55Percent() / 100.0;
    const int harshness = HarshnessOfRegion(group.StartSubSpace);
    if (harshness >= Harshness::Harsh) odds *= HasteInBadWeather;
    if (harshness >= Harshness::VeryHarsh) odds *= HasteInBadWeather;
    if (GameSim->Weather->GetNoGrowthWindow(group.StartSubSpace, GameSim->CurrentTurn)) odds *= HasteInBadWeather;
    return odds;
}

bool ShouldAssault(const TFaction& faction, const TGroup& group, int targetUID) {
    const TRegionCmns& regions = *GameSim->Regions;
    if (targetUID == NoUID || regions.GetNeighbourhoodValue(targetUID, faction, group.GetKind()) <= 0 ||
        !regions.IsEnemyStructureRegion(faction.UID, targetUID, TRegionCmns::JudgeBy::AnyStructure))
        return false;
    const bool isLastChance = GameSim->CurrentTurn + 1 == GameSim->LastTurn; // the turn of the end isn't played
    if (isLastChance) return true;
    const TRegionAIValues& target = faction.Regions->At(targetUID).AI;
    // Whoever comes by sea has no food for a siege, and his ships are gone when help comes for the town.
    const bool isAtOnce = group.StartSubSpace == targetUID || !RegionDefs.IsLandRegion(group.StartSubSpace);
    const int opposition = isAtOnce ? target.AIOppPower : target.AIThreat;
    return double(group.GetStrength()) / std::max(1, opposition) >= GetAssaultOdds(faction, group, targetUID);
}

/// In percent. Walls and weakness draw a group in; its trenches, its numbers and good ground keep it out.
int GetShelterChance(const TGroup& group) {
    constexpr int PerFortLevel = 25, WithoutLineUnits = 25, PerTrenchLevel = 20, PerHundredStrength = -20,
                  PerLocalRatio = 15;
    const TRegion& region = HomeOf(group);
    int chance = 100;
    if (const TStructure* fort = region.FindFort()) chance += fort->Level * PerFortLevel;
    if (group.CountLineUnits() == 0) chance += WithoutLineUnits;
    chance += group.Entrenchment * (group.IsSheltered() ? PerTrenchLevel : -2 * PerTrenchLevel);
    chance += Round(group.GetStrength() / 100.0 * PerHundredStrength);
    if (const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region.UID))
        chance -= terrain->GetDEFFire(group.GetWeather(), SubType::Regular);
    return chance - Round(region.AI.LocalRatio * PerLocalRatio);
}

Stance HoldGround(TGroup& group) {
    constexpr double RatioToTakeTheField = 2;
    const TRegion& region = HomeOf(group);
    const bool atEase = !AI::IsOutmatchedHere(group) && !group.IsMoving();
    const bool hasWalls = region.FindCityScape(), hasLine = group.CountLineUnits() > 0;
    if (atEase && hasWalls && (group.GetStrength() == 0 || !hasLine)) {
        group.SetInStructure(true);
    } else if (atEase && hasLine && region.AI.LocalRatio > RatioToTakeTheField &&
               region.AI.AIThreat < group.GetStrength()) {
        group.SetInStructure(false);
        return Stance::Attack;
    } else if (group.IsMoving() || !hasWalls) {
        group.SetInStructure(false);
    } else if (GetShelterChance(group) >= Dice(100)) {
        group.SetInStructure(true);
    }
    return Stance::Defend;
}

void SeekShelter(TGroup& group) {
    if (!group.IsMoving()) {
        if (group.CountLineUnits() == 0 && HomeOf(group).FindCityScape()) group.SetInStructure(true);
    } else if (const TRegion* destination = group.pEndRegion(); destination && destination->HasStructures()) {
        group.SetSpecOrder(SpecialOrder::EnterStructure, true);
    }
}

/// Also takes the group into shelter or out of it.
Stance ChooseStance(const TFaction& faction, const TAIAgenda& agenda, TGroup& group) {
    using namespace Goal;
    constexpr TGoalSet Attacking{Attack, Intercept, Landing, BreakSiege};
    constexpr TGoalSet Holding{Defend, Recover, GatherToGHQ, Garrison, KeepPosition, WaitForHelp};
    constexpr TGoalSet Seafaring{NavalDocking,    NavalCalling,    PatrolConvoyBox, PatrolBlockadeBox,
                                 ConvoyTransport, HuntConvoyFleet, BlockadeBoxRun};
    if (Attacking.Has(agenda.Kind))
        return ShouldAssault(faction, group, agenda.TargetRegion) ? Stance::Assault : Stance::Attack;
    if (agenda.Kind == NavalSuperiority) return Stance::Attack;
    if (!group.IsLand() || Seafaring.Has(agenda.Kind)) return Stance::Defend;
    if (Holding.Has(agenda.Kind)) return HoldGround(group);
    SeekShelter(group);
    return Stance::Defend;
}

void OrderPosture(const TFaction& faction, const TAIAgenda& agenda, TGroup& group) {
    Stance stance = Stance::Defend;
    if (agenda.NewPosture == -1) {
        stance = ChooseStance(faction, agenda, group);
        group.SetPosture(stance == Stance::Defend ? Posture::Defensive : Posture::Offensive);
    } else {
        group.SetPosture(agenda.NewPosture);
    }
    if (AI::IsOutmatchedHere(group)) group.SetPosture(Posture::Defensive);
    if (group.IsLand() && group.IsSheltered() && !group.IsMoving() && group.GetStrength() > 0)
        group.SetSpecOrder(SpecialOrder::Sortie, true);
    if (stance != Stance::Assault) return;
    if (group.IsLand()) group.SetSpecOrder(SpecialOrder::Assault, true);
    group.SetPosture(Posture::Offensive);
}

void OrderBombardment(const TFaction& faction, TGroup& group) {
    constexpr int SureStrength = 1000;
    constexpr TCommitment Transports{.Elsewhere = false,
                                     .Kind = ForceKind::Naval,
                                     .By = Measure::FreeTransport,
                                     .Goals = {Goal::Transport, Goal::AmphibiousOperation}};
    const bool fires =
        group.IsLand() ? group.CanBombard() && group.GetStrength() >= Dice(SureStrength)
                       : group.CanNavalBombard() && AI::GetCommittedPower(faction, group.StartSubSpace, Transports) > 0;
    group.SetSpecOrder(SpecialOrder::Bombard, fires);
}

/// What is about to be lost is destroyed, and what is safe is mended.
void OrderWorks(AI& engine, TFaction& faction, const TAIAgenda& agenda, TGroup& group) {
    using namespace SpecialOrder;
    constexpr double DepotLostRatio = 0.2, RailLostRatio = 0.8, SafeWhereLoyal = 1.25, SafeWhereDisloyal = 2.5;
    constexpr int LeastLoyalty = 40, LeastSteelLevel = 3;
    for (int order : {DestroyDepot, DestroyRail, RebuildRail})
        if (order != agenda.Order1) group.SetSpecOrder(order, false); // workers on their way keep the order to work

    const TRegion& region = HomeOf(group);
    const double ratio = region.AI.LocalRatio;
    const bool loyal = region.GetCurrentLoyalty() >= LeastLoyalty;
    if (ratio <= DepotLostRatio && region.FindDepot() && !region.FindFort() && !region.Contested)
        OrderIfUsable(group, DestroyDepot);
    if (ratio <= RailLostRatio && !loyal && group.CanUseSpecOrder(DestroyRail) &&
        AI::CountStructuresAround(faction, region) < 0 && !faction.IsAllyOfOther(region.GetCmn().Owner))
        group.SetSpecOrder(DestroyRail, true);
    if (group.IsLand() && ratio >= (loyal ? SafeWhereLoyal : SafeWhereDisloyal) && group.CanUseSpecOrder(RebuildRail) &&
        engine.GetSteelLevel(faction) >= LeastSteelLevel)
        group.SetSpecOrder(RebuildRail, true);
}

/// These orders go with the mission: an army that was a staff without troops last turn is to fight now.
void OrderEvasion(const TAIAgenda& agenda, TGroup& group) {
    constexpr TGoalSet Stealthy{Goal::Transport,       Goal::AmphibiousOperation, Goal::ReconRaid,
                                Goal::PatrolConvoyBox, Goal::HuntConvoyFleet,     Goal::BlockadeBoxRun};
    if (group.IsLeadersOnly()) group.SetPosture(Posture::Passive);
    const auto orderIf = [&](bool wanted, int order) {
        group.SetSpecOrder(order, wanted && group.CanUseSpecOrder(order));
    };
    orderIf(Stealthy.Has(agenda.Kind) || group.HasOnlyFamilySetA() || group.CountLineUnits() == 0,
            SpecialOrder::EvadeCombat);
    orderIf(agenda.Kind == Goal::NavalSuperiority, SpecialOrder::NavalIntercept);
}

} // namespace

void TAIEngine::FinalizeGroupAgenda(TFaction& faction, TGroup& group, const TAIAgenda& agenda) {
    IssueAgendaOrders(faction, agenda, group);
    if (agenda.Kind == Goal::Attack || agenda.Kind == Goal::Defend) CheckMoveOrders(group, agenda.TargetRegion);
    group.AI.Handled = true;
    TAIAgendas& agendas = group.GetAgendas();
    for (const TAIAgenda* other : agendas.Snapshot())
        if (other != &agenda) agendas.Remove(other);
    if (agendas.Count() != 1) LogMsg({"FinalizeGroupAgenda", "Erroneous logic on", group.UID, group.GetName()}, Error);
}

void TAIEngine::IssueAgendaOrders(TFaction& faction, const TAIAgenda& agenda, TGroup& group) {
    constexpr int UsualROE = 1;
    if (faction.IsAtPeace() && !faction.IsActive() && rulDiplomacyMode < DiplomacyMode::ByTreaties)
        return group.SetPosture(Posture::Passive);
    if (!IsMobile(group)) return;

    group.SetSpecOrder(SpecialOrder::Assault, false);
    for (int order : {agenda.Order1, agenda.Order2, agenda.Order3})
        if (order != -1) group.SetSpecOrder(order, true);
    if (group.IsGHQStack()) group.SetChildHQPosture(0, ForceAction::No);
    OrderPosture(faction, agenda, group);
    OrderBombardment(faction, group);
    OrderWorks(*this, faction, agenda, group);
    OrderEvasion(agenda, group);
    if (rulROE) group.SetROE(UsualROE);
}

bool TAIEngine::IsOutmatchedHere(const TGroup& group) {
    constexpr double EnemyWeight = 1.5;
    const TRegionCmns& regions = *GameSim->Regions;
    const TFaction& faction = OwnerOf(group);
    const int regionUID = group.StartSubSpace, kind = group.GetKind();
    if (!regions.HasHostileGroups(regionUID) || IsFrontRegion(faction, regionUID) ||
        regions.GetStrongestAlliedGroup(faction, regionUID, kind) == &group)
        return false;
    return regions.GetEnemyPower(faction, regionUID, CountTrenches::No, OnlySeen::Yes, kind) * EnemyWeight >
           regions.GetAlliedPower(faction, regionUID, kind);
}

void TAIEngine::CheckMoveOrders(TGroup& group, int regionUID) {
    constexpr int ForcedMarchMalus = 10;
    const int destination = group.EndSubSpace;
    bool couldRide = false;
    for (int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport}) {
        if (!group.CanUseSpecOrder(order)) continue;
        group.SetSpecOrder(order, false);
        couldRide = true;
    }
    if (couldRide) GetPathCost(group, regionUID, RefreshCost::Yes, KeepPath::Yes, UseShared::No);
    if (group.CanUseSpecOrder(SpecialOrder::ForcedMarch) && Dice(100) <= group.GetSpecOrderChance() - ForcedMarchMalus)
        group.SetSpecOrder(SpecialOrder::ForcedMarch, false);
    if (group.EndSubSpace == destination) return;
    group.SetDestination(destination);
    group.ResetEndPosition();
}
