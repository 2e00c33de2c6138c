// Armies in neighbouring regions march to the sound of the guns, and go back when the battle is over.
#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "forces/UFoundWay.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

constexpr int CrossingsWithoutReserves[] = {Terrain::MajorRiverCrossing, Terrain::BarredCrossing, 22};
constexpr int LeastRankOfLeader = 2;
/// What the chance loses when the commanders on the field are of nations that the group does not know.
constexpr int StrangersPenalty = 50;

void RememberState(TGroup& group) {
    group.Reserve.OriginRegion = NoUID;
    group.Reserve.InStructure = group.InStructure;
    group.Reserve.Entrenchment = group.Entrenchment;
    group.Reserve.Posture = group.Posture;
    group.Reserve.Path = group.Path;
    group.Reserve.EndX = group.EndX;
    group.Reserve.EndY = group.EndY;
}

bool HasCommandTies(const TGroup& group, const TRegion& battlefield) {
    if (rulOpReserve == OpReserve::ByChainOfCommand)
        return !group.IsPlainStack() && group.HasLinkedStackInRegion(battlefield.UID);
    return rulOpReserve != OpReserve::ByRank ||
           (group.GetCommanderRank() >= LeastRankOfLeader &&
            battlefield.CountLeaders(LeastRankOfLeader, ForceKind::Land, TRegion::RankMatch::OrAbove) > 0);
}

bool IsOnCall(const TGroup& group, const TRegion& battlefield, int day) {
    return group.IsLand() && !group.HasFixedUnit() && !IsPassive(group) &&
           !group.HasSpecOrder(SpecialOrder::EvadeCombat) && !group.IsLeadersOnly() &&
           HasCommandTies(group, battlefield) && group.GetROE() != Engagement::Evasive && group.Reserve.LastDay < day &&
           !group.IsBesieged();
}

/// The days to the battlefield by the best means at hand; nothing when there is no way. The group's own march stays.
std::optional<int> MeasureMarch(TGroup& group, int region) {
    const TIntList orders = group.SpecOrders;
    const OnExit restore([&] {
        for (const int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport})
            if (group.HasSpecOrder(order) != orders.Contains(order))
                group.SetSpecOrder(order, orders.Contains(order), SideEffects::No);
    });
    for (const int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport})
        if (group.CanUseSpecOrder(order)) group.SetSpecOrder(order, true, SideEffects::No);

    if (!group.GetFaction()->LinkExists(group.StartSubSpace, region) || !group.HasOpMobility(group.StartSubSpace) ||
        group.GetUnit(0)->IsRegionClosed(group.StartSubSpace))
        return std::nullopt;
    const std::optional<TIntList> way = FindOrderedWay(group, region);
    const int days = way ? group.GetPathCost(TGroup::WholePath, &*way) : Impassable;
    return days < Impassable ? std::optional(days) : std::nullopt;
}

int BaseChance(const TGroup& group) {
    if (resBaseChanceOff == 0 || resBaseChanceDef == 0) {
        LogMsg({"resBaseChanceOff_ or resBaseChanceDef_ should be higher than 0."}, Error);
        resBaseChanceOff = resBaseChanceDef = 100;
    }
    return IsOffensive(group) ? resBaseChanceOff : resBaseChanceDef;
}

int CommandBonus(const TGroup& group, int region) {
    int bonus = group.IsGHQStack() ? resModIsGHQ : 0;
    if (const TGroup* ghq = group.GetGHQGroup();
        ghq && (ghq->StartSubSpace == group.StartSubSpace || ghq->StartSubSpace == region))
        bonus += resModAdjGHQ;
    if (const TSubUnit* commander = group.GetCommander()) bonus += commander->StrategicRating() * resModLeaderStrat;
    return bonus;
}

int ControlPenalty(const TRegion& view) {
    return (100 - view.GetOwnerControl()) / std::max(1, resControlChunkMod);
}

int NationPenalty(const TGroup& group, const TRegion& battlefield) {
    std::string callers;
    for (const TGroup* other : battlefield.Groups)
        if (const TSubUnit* commander = other->GetCommander();
            commander && commander->GetLeaderRank() >= LeastRankOfLeader && commander->CanCommandKind(group.GetKind()))
            callers += "|" + commander->GetNationTag();
    if (group.HasCommandNationTag(callers)) return 0;

    LogMsg({"Op Reserve, No coop detected", "Called Group Tags", group.GetCommandNationTags(), "Calling region tags",
            callers, "in region", battlefield.UID, battlefield.Name});
    return ApplyPercent(StrangersPenalty, battlefield.GetFaction().FM_GetFacModValue(Modifier::OperationalReserve));
}

int BattlePlanBonus(const TRegion& battlefield, int round) {
    const TFaction& faction = battlefield.GetFaction();
    const TGroup* leading = GameSim->Regions->GetBestLeaderGroup(battlefield.UID, faction, Relation::Allied);
    const TPlanSide side = faction.IsEnemyOf(GameSim->PlayerFaction) ? TPlanSide::B : TPlanSide::A;
    const TBattlePlanDef* plan = leading ? GameSim->Host->BattleEngine->Plans.GetPlanDef(round, side) : nullptr;
    if (plan) plan = BattlePlanDefs.GetBranch(plan, leading->Battle.BattlePlan);
    return plan ? plan->ModMTTSG : 0;
}

int ChanceToCome(const TGroup& group, const TRegion& battlefield, int days, int round) {
    if (group.Reserve.LastRegion == battlefield.UID) return 100;
    const int chance = BaseChance(group) - days * resCostPerDay + CommandBonus(group, battlefield.UID) -
                       ControlPenalty(*group.pStartRegion()) - ControlPenalty(battlefield);
    return chance - NationPenalty(group, battlefield) + BattlePlanBonus(battlefield, round);
}

void MarchIn(TGroup& group, TRegion& battlefield, int days, int day, int round) {
    group.Reserve.OriginRegion = group.StartSubSpace;
    group.Reserve.LastDay = day;
    group.SaveUnitsMoveProgress();
    if (std::exchange(group.Reserve.LastRegion, battlefield.UID) != battlefield.UID)
        group.AddCohesion(days * resCohCostPerDay);
    battlefield.MoveGroupInto(group);
    group.ResetTarget();
    group.Battle.Routed = false;
    TBattleEngine::RefreshElements(group);
    if (round > 0) CountReserve(group); // the summaries of the first round are made after this
    GameSim->BattleTextEvents.Add(BattleEvent::CommitOpRsv,
                                  Concat(round, '|', group.GetFactionName(), '|', group.GetName()));
}

void MarchBack(TGroup& group) {
    group.GetFaction()->Regions->At(group.Reserve.OriginRegion).MoveGroupInto(group);
    group.Reserve.OriginRegion = NoUID;
    group.ResetTarget();
    group.Battle.RetreatChecked = false; // whatever it did over there, here it stands its ground
    group.SetInStructure(group.Reserve.InStructure);
    group.SetEntrenchment(group.Reserve.Entrenchment);
    group.SetPosture(group.Reserve.Posture);
    if (group.Reserve.Path.Count() > 1) group.SetDestination(group.Reserve.Path.back());
    group.SetEndX(group.Reserve.EndX);
    group.SetEndY(group.Reserve.EndY);
    group.RestoreUnitsMoveProgress();
    group.Path = group.Reserve.Path;
    group.CalcPathCosts();
    GameSim->Regions->Update(group.StartSubSpace);
}

} // namespace

void TRegionCmns::CheckOperationnalReserve(int day, int round, int region) {
    if (rulOpReserve < OpReserve::ByRank) return;
    Guarded("TRegionCmns.CheckOperationnalReserve", [&] {
        const std::vector<int> present = GetFactionWithUnitsList(ForceKind::Land, region, PassiveGroups::Ignored);
        const int weather = GameSim->Weather->GetWeather(region);
        for (const TRegionLink& link : GetItem(region).GetDef().Links) {
            if (!RegionDefs.IsShipBarrier(link.UID, weather) || Contains(CrossingsWithoutReserves, link.Kind)) continue;
            for (TGroup* group : LastToFirst(GetItem(link.UID).Groups)) {
                RememberState(*group);
                if (!Contains(present, group->FactionUID)) continue;
                TRegion& battlefield = group->GetFaction()->Regions->At(region);
                const std::optional<int> days =
                    IsOnCall(*group, battlefield, day) ? MeasureMarch(*group, region) : std::nullopt;
                if (!days) continue;
                const int chance = ChanceToCome(*group, battlefield, *days, round);
                if (chance >= Dice(100) || GameSim->IsTutorial) MarchIn(*group, battlefield, *days, day, round);
            }
        }
    });
}

void TRegionCmns::ReturnOperationnalReserves(int region) {
    if (rulOpReserve < OpReserve::ByRank) return;
    // Fleets that have sallied have an origin, too; they go home when all battles of the day are over.
    for (TGroup* group : LastToFirst(GetItem(region).Groups))
        if (!group->IsNaval() && group->Reserve.OriginRegion != NoUID) MarchBack(*group);
}
