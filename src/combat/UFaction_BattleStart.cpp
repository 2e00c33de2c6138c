// Before the first round: a faction takes stock of both sides, and weighs the battle plans that its commander knows.
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

// --- Taking stock

/// A surprise that takes nobody unawares has no effect, and does not count. An ambush waits for whoever attacks.
int GetTellingSurprise(const TGroup& group) {
    const int surprise = group.Battle.Surprise;
    if (surprise <= 0) return 0;
    const auto isSurprised = [&](const TGroup& enemy) { return surprise > enemy.Battle.BattleValue; };
    const bool tells = surprise > group.GetTargetAlertness() ||
                       (group.HasSpecOrder(SpecialOrder::Ambush) &&
                        AnyWhere(GameSim->Regions->GetTargetingGroups(group, group.StartSubSpace), isSurprised));
    return tells ? surprise : 0;
}

/// Fills what a summary says of one side's state at the start, group by group.
class TMuster {
public:
    TMuster(TSideSummary& side, int kind) : Side(side), Kind(kind) {}

    void Add(const TGroup& group) {
        const int surprise = GetTellingSurprise(group);
        for (const TSubUnit* element : group.Elements()) AddElement(*element, group, surprise);

        const TSubUnit* commander = group.GetCommander();
        if (commander && (!Chief || TakesCommandOf(*commander, *Chief, Kind, HQRule::Yes))) {
            Chief = commander;
            Side.LeaderModelUID = commander->ModelUID;
        }

        CountForces(Side, group);
    }

    void Finish() {
        if (Elements == 0) return;
        Side.SuppliedPercent = 100 * Supplied / Elements;
        Side.AmmoPercent = 100 * WithAmmo / Elements;
        Side.ShelteredPercent = 100 * Sheltered / Elements;
        Side.ForceMarchPercent = 100 * ForceMarching / Elements;
        Side.MeanEntrenchment = 100 * TrenchLevels / Elements;
        Side.MeanHideValue = Surprise / Elements;
        Side.MeanNavalPosition = WindGauge / Elements;
    }

private:
    void AddElement(const TSubUnit& element, const TGroup& group, int surprise) {
        ++Elements;
        Supplied += element.GetUnit()->IsSupplied();
        WithAmmo += element.SupplyAmmo >= element.GetAmmoUsageRounded();
        Sheltered += group.IsSheltered();
        ForceMarching += group.HasSpecOrder(SpecialOrder::ForcedMarch);
        if (group.Posture != Posture::Offensive) TrenchLevels += group.Entrenchment;
        Surprise += surprise;
        WindGauge += group.Battle.WindGauge;
        if (element.IsLeaderOnly())
            Side.LeadersText +=
                Concat(element.ModelUID, '|', element.StrategicRating(), '|', element.OffensiveRating(), '|',
                       element.DefensiveRating(), '|', element.GetLeaderRank(), '|', element.GetExperienceLevel(), '|');
    }

    TSideSummary& Side;
    const int Kind;
    const TSubUnit* Chief = nullptr;
    int Elements = 0, Supplied = 0, WithAmmo = 0, Sheltered = 0, ForceMarching = 0;
    int TrenchLevels = 0, Surprise = 0, WindGauge = 0;
};

TFaction* OpponentOf(const TGroup& group, const TFaction& owner) {
    TFaction* opponent = group.GetFightAgainstFaction();
    return opponent ? opponent
                    : GameSim->Regions->GetStrongestEnemyFaction(group.GetKind(), group.StartSubSpace,
                                                                 PassiveGroups::Counted, &owner, WallSide::Any);
}

/// How the group stands to fight.
void NoteSituation(const TGroup& group, TSideSummary& side) {
    constexpr int AssaultPosture = -1;
    side.LowestPosture =
        std::min(side.LowestPosture, group.HasSpecOrder(SpecialOrder::Assault) ? AssaultPosture : group.Posture);
    side.Strength += group.GetStrength();

    int troops = 0;
    for (const TSubUnit* element : group.Elements())
        troops += !element->IsLeaderOnly() && element->GetSubType() != SubType::Supply;
    const auto countIf = [&](bool holds, int& counter) {
        if (holds) counter += troops;
    };
    const ArrivalStatus arrival = group.GetArrivalStatus();
    const bool arriving = arrival == ArrivalStatus::OverCrossing || arrival == ArrivalStatus::Landing;
    countIf(true, side.Elements);
    countIf(group.GetStackCmdPenaltyDefault() > 0, side.ElementsOutOfCommand);
    countIf(group.Posture != Posture::Offensive && group.IsLand() && !arriving, side.ElementsDefending);
    countIf(arrival == ArrivalStatus::Landing, side.ElementsLanding);
    countIf(group.Battle.CrossingTerrain > 0, side.ElementsCrossing);
}

// --- Plans

const TSubUnit* CommanderOfSide(const TFaction& faction, int regionUID) {
    const TRegion* view = faction.Regions->Find(regionUID);
    if (!view || view->Groups.empty()) return nullptr;
    return GameSim->Regions->GetBestLeaderInRegion(faction, regionUID, Relation::Allied);
}

/// Of the side's groups in the region and next to it.
TArmCounts CountArms(const TFaction& faction, int regionUID, const TSubUnit& commander) {
    const TGroup* own = commander.GetGroup();
    TArmCounts arms;
    for (const TGroup* group :
         GameSim->Regions->GetGroupsInRange(regionUID, own ? own->GetKind() : AnyKind, Relation::Allied, &faction, 1)) {
        arms.Total += group->GetSubUnitCount() - group->CountLeaderUnits();
        for (const TSubUnit* element : group->Elements()) {
            const int family = element->GetFamily();
            arms.Infantry += family >= Family::EliteInfantry && family <= Family::Militia;
            arms.Cavalry += family >= Family::Cavalry && family <= Family::SuperHeavyVehicle;
            arms.Tanks += family >= Family::MediumVehicle && family <= Family::SuperHeavyVehicle;
            arms.Artillery += IsArtilleryFamily(family);
        }
    }
    return arms;
}

int FitnessForArms(const TBattlePlanDef& plan, const TArmCounts& arms) {
    const auto byShare = [&](int elements, int weight) {
        return Round(double(elements) * weight / std::max(1, arms.Total));
    };
    return byShare(arms.Infantry, plan.AIModChanceInfChunk) + byShare(arms.Cavalry, plan.AIModChanceCavChunk) +
           byShare(arms.Artillery, plan.AIModChanceArtChunk) + byShare(arms.Tanks, plan.AIModChanceTankChunk);
}

int FitnessForCommander(const TBattlePlanDef& plan, const TSubUnit& commander) {
    const int byPosture[] = {plan.AIModChancePostureOff, plan.AIModChancePostureDef, plan.AIModChancePosturePas};
    const TGroup* group = commander.GetGroup();
    return commander.StrategicRating() * plan.AIModChanceLdrStr + commander.OffensiveRating() * plan.AIModChanceLdrOff +
           commander.DefensiveRating() * plan.AIModChanceLdrDef +
           (group && IsIndexOf(group->Posture, byPosture) ? byPosture[group->Posture] : 0);
}

int FitnessForOdds(const TBattlePlanDef& plan, const TFaction& faction, int regionUID) {
    constexpr double GreatestOdds = 5;
    const TRegionCmns& regions = *GameSim->Regions;
    const int kind = RegionDefs.GetForceKind(regionUID);
    const int own = std::max(1, regions.GetAlliedPower(faction, regionUID, kind));
    const int enemy = std::max(1, regions.GetEnemyPower(faction, regionUID, CountTrenches::No, OnlySeen::No, kind));
    const double odds = std::min(GreatestOdds, double(std::max(own, enemy)) / std::min(own, enemy));
    return Round(odds * (own > enemy ? plan.AIModChanceHigherDifCbtPwr : plan.AIModChanceLowerDifCbtPwr));
}

} // namespace

TSideSummary TakeStock(const TListGroups& groups, int kind) {
    TSideSummary side;
    TMuster muster(side, kind);
    for (const TGroup* group : groups) {
        muster.Add(*group);
        NoteSituation(*group, side);
    }
    muster.Finish();
    return side;
}

void TFaction::StoreInitialCombatInfos(int regionUID) {
    constexpr const char* Operation = "TFaction.StoreInitialCombatInfos";
    if (!Regions->Find(regionUID)) return LogMsg({Operation, "Missing region data"}, Error);
    TBattleSummary& summary = *Battle.Summary;
    summary.WeatherID = GameSim->Weather->GetWeather(regionUID);

    TMuster own(summary.Own, RegionDefs.GetForceKind(regionUID));
    std::vector<TFaction*> opponents;
    const auto watches = [&](const TGroup& group) { return GameSim->Regions->KeepsToItsWalls(group, regionUID); };
    for (const TGroup* group : GameSim->Regions->GetItem(regionUID).Groups) {
        if (watches(*group)) continue;
        TFaction* owner = group->GetFaction();
        if (owner && group->TargetFactionUID == UID && !Contains(opponents, owner)) opponents.push_back(owner);
        TFaction* opponent = owner && IsAllyOf(owner) ? OpponentOf(*group, *owner) : nullptr;
        if (!opponent) continue;
        own.Add(*group);
        // An ally notes its groups itself.
        if (owner == this)
            for (TSideSummary* side : {&summary.Own, &opponent->Battle.Summary->Enemy}) NoteSituation(*group, *side);
        if (!Contains(opponents, opponent)) opponents.push_back(opponent);
    }
    own.Finish();

    TMuster enemy(summary.Enemy, RegionDefs.GetForceKind(regionUID));
    std::sort(opponents.begin(), opponents.end(), [](const TFaction* a, const TFaction* b) { return a->UID < b->UID; });
    for (const TFaction* opponent : opponents) {
        const TRegion* view = opponent->Regions->Find(regionUID);
        if (!view) return LogMsg({Operation, "Missing region data while checking faction", opponent->GetName()}, Error);
        for (const TGroup* group : view->Groups)
            if (!watches(*group) && (group->IsLand() || OpponentOf(*group, *opponent))) enemy.Add(*group);
    }
    enemy.Finish();
}

bool TFaction::UsesBattlePlanner(int regionUID) const {
    if (!rulUseBattlePlanner || AllAI || GameSim->IsTutorial || !RegionDefs.IsLandRegion(regionUID)) return false;
    // With several players the host cannot stop for one of them.
    if (Display().IsStateOpen(ScreenState::BattleReport) || !GameSim->Factions->HasAtMostOneHuman()) return false;

    constexpr int MiddlingRating = 4;
    const TSubUnit* commander = CommanderOfSide(*this, regionUID);
    const int rank = commander ? commander->GetLeaderRank() : 0;
    return rank > 2 ||
           (rank == 2 && std::max(commander->OffensiveRating(), commander->DefensiveRating()) > MiddlingRating);
}

std::vector<int> TFaction::ListValidBattlePlans(int regionUID, int deployment) const {
    const TSubUnit* commander = CommanderOfSide(*this, regionUID);
    std::vector<int> plans;
    for (const TBattlePlanDef* plan : BattlePlanDefs)
        if (plan->IsAvailable(regionUID, deployment, commander)) plans.push_back(plan->UID);
    return plans;
}

int TFaction::CalcBattlePlanFitness(int plan, int regionUID, const TArmCounts& arms, const TSubUnit& commander) const {
    const TBattlePlanDef* def = BattlePlanDefs.Get(plan);
    if (!def) return 0;
    THost::Log({"Calculating fitness for: ", def->Name});
    const int fitness =
        FitnessForArms(*def, arms) + FitnessForCommander(*def, commander) + FitnessForOdds(*def, *this, regionUID);
    THost::Log({GetName(), def->Name, " - Fitness: ", fitness});
    return fitness;
}

int TFaction::CalcBattlePlanFitnessFor(int plan, int regionUID, const TSubUnit& commander) const {
    return CalcBattlePlanFitness(plan, regionUID, CountArms(*this, regionUID, commander), commander);
}

int TFaction::SelectBattlePlan(int regionUID, const std::vector<int>& plans, const TSubUnit* commander) const {
    if (!commander) return 0;
    THost::Log({GetName(), "Selecting Battle Plan for: ", commander->GetName()});

    const TArmCounts arms = CountArms(*this, regionUID, *commander);
    const TBattlePlanDef* best = nullptr;
    int bestFitness = -999;
    for (int plan : plans) {
        const int fitness = CalcBattlePlanFitness(plan, regionUID, arms, *commander);
        if (fitness <= bestFitness) continue;
        best = BattlePlanDefs.TryGet(plan);
        bestFitness = fitness;
    }

    if (!best) {
        THost::Log({GetName(), "No valid Battle Plan. Something is suspicious! MaxFitness =", bestFitness}, Error);
        return 0;
    }
    THost::Log({GetName(), "Battle Plan selected:", best->Name, "with fitness: ", bestFitness});
    return best->UID;
}
