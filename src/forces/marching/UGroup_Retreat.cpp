// Whether a group gets away from a battle, and what its pursuers do to it.
#include "combat/records/UBattleRecords.h"
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"

namespace {

// --- The chance

std::int64_t ForStealth(const TGroup& group, int weather) {
    const std::int64_t term =
        std::max(std::int64_t{4} * group.GetHideValue(weather), std::int64_t{2} * group.GetEvasionValue());
    const bool retreaters =
        group.CountElementsMatching("*Retreater*") >= group.GetSubUnitCount() - group.CountLeaderOnlyUnits() / 2;
    return retreaters ? 2 * term : term;
}

int ForSmallSize(const TGroup& group) {
    if (!group.IsLand()) return 0;
    const int need = group.GetCommandNeed();
    return need <= ldrCommandMaximaRank1 ? 20 : need <= ldrCommandMaximaRank2 ? 10 : 0;
}

int ForFirstRound(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    const int forPassivity = !rulROE && group.Posture == Posture::Passive ? 10 : 0;
    return std::max(15, commander ? 5 * commander->StrategicRating() : 0) + forPassivity;
}

int ForExample(const TGroup& group) {
    const bool othersHaveGone = AnyWhere(HomeOf(group).Groups, [&](const TGroup& other) {
        return &other != &group && other.GetDisengageState() == DisengageState::Retreated;
    });
    return othersHaveGone ? 15 : 0;
}

int ForAbility(const TGroup& group, int round) {
    const TSubUnit* chief = HomeOf(group).FindSubUnitInGroups(group.GetKind());
    const TAbiSubU* ability = chief ? chief->GetBestAbility(Appliance::Leader, AbilityKind::Retreat) : nullptr;
    if (!ability) ability = group.GetBestCommanderAbility(AbilityKind::Retreat);
    if (!ability) return 0;
    const int lastRound = ability->Def->GetParam(RetreatParam::LastRound);
    const int leastNeed = ability->Def->GetParam(RetreatParam::LeastSize);
    return leastNeed <= group.GetCommandNeed() && (lastRound == 0 || round <= lastRound) ? ValueByLevel(*ability, 10)
                                                                                         : 0;
}

std::int64_t WithWindGauge(std::int64_t chance, const TGroup& group) {
    if (!rulWindGauge || !group.IsNaval() || group.Disengage == NoUID || group.TargetFactionUID == NoUID) return chance;
    const TGroup* pursuer = GameSim->Regions->GetTargetingGroup(group, group.StartSubSpace);
    if (!pursuer || (pursuer->IsNaval() && pursuer->Battle.WindGauge == group.Battle.WindGauge)) return chance;

    const bool windward = !pursuer->IsNaval() || group.Battle.WindGauge > pursuer->Battle.WindGauge;
    chance += windward ? 20 : -20;
    if (FullDebug)
        LogBattle({"NAVAL:", group.GetName(),
                   windward ? "has the wind gauge, Retreat Perc raised to:"
                            : "has NOT the wind gauge, Retreat Perc lowered to:",
                   chance, "%"});
    return chance;
}

int CalcRetreatChance(const TGroup& group, int round, int weather) {
    if (GameSim->NoRetreatRound >= round || !group.CanAllUnitsMove(group.StartSubSpace, WithPartner::Yes)) return 0;
    const int base = 10 + 20 * round;
    if (group.HasSpecOrder(SpecialOrder::RiverTransport) && RegionDefs.IsNavigableWater(group.StartSubSpace, weather))
        return base;

    const bool ambushing = group.HasSpecOrder(SpecialOrder::Ambush);
    std::int64_t chance = base + ForStealth(group, weather) + ForSmallSize(group) +
                          (round == 0 ? ForFirstRound(group) : 0) + (ambushing ? 50 : 0) + ForExample(group) +
                          ForAbility(group, round);
    chance = WithWindGauge(chance, group);
    if (rulROE) {
        chance = Round64(double(chance) * TRegionCmns::ROE_GetRetreatChance(group, round) / 100);
        if (FullDebug) LogBattle({"Retreat Chance after ROE:", chance, "%"});
    }
    return Clamp(Round(double(chance) * group.CbtRetPercCoeff / 100), 0, ambushing ? 100 : cbtRetreatMax);
}

bool MayTryRetreat(const TGroup& group) {
    const char* refusal = group.GetArrivalStatus() == ArrivalStatus::Landing ? "is landing on a beach, wont retreat."
                          : group.IsSheltered()                              ? "is inside CityScape, can't retreat."
                          : group.HasFixedUnit(0) ? "is still fixed or static, can't retreat."
                                                  : nullptr;
    if (refusal) LogBattle({group.GetName(), refusal});
    return !refusal;
}

bool GetsAway(const TGroup& group, TCombatStance stance, int round, int weather) {
    if (!group.FacesOffensiveEnemy()) {
        LogBattle({group.GetName(), "There is no enemy on offensive, retreat is automatic."});
    } else if (group.Battle.Routed || stance == TCombatStance::Routed) {
        LogBattle({"Group", group.UID, group.GetName(), "is routed, retreat is automatic"});
    } else if (stance == TCombatStance::AutoRetreat) {
        LogBattle(
            {"Group", group.UID, group.GetName(), "faction losses reached Auto retreat level, retreat is automatic"});
    } else {
        const int chance = group.GetRetreatChance(round, weather);
        const int roll = Dice(100);
        LogBattle({"Dice rolled:", roll});
        return roll <= chance;
    }
    return true;
}

// --- The pursuit

double GetPursuitHits(const TSubUnit& element, const TGroup& pursuer, int range) {
    if (element.GetSubType() == SubType::Supply || element.IsLeaderOnly() || element.Battle.BattleOut) return 0;
    const int days = element.GetLocalDayCost(pursuer.GetTerrainType(), pursuer.GetWeather());
    if (days >= DaysPerTurn) return 0;

    const AssaultRole role = pursuer.Posture == Posture::Offensive ? AssaultRole::Attack : AssaultRole::Defence;
    const int blow =
        range > 0 ? element.OffFire(range) * element.DmgDone(range) : element.Assault(role) * element.AsltDmgDone();
    const double hits = double(blow) * (DaysPerTurn - days) / DaysPerTurn / 2 * 8 / 100;
    const bool disrupts = element.HasAttribute("*charge*") || element.HasAttribute("*disrupt*");
    return disrupts ? hits * (100 + cbtMaxDmgIncDisrupter) / 100 : hits;
}

int GetScreenPercent(const TGroup& group) {
    const int troops = group.GetSubUnitCount() - group.CountLeaderUnits();
    if (troops <= 0) return 0;
    return std::min(cbtMaxDmgReducScreener, Round(200.0 * group.CountElementsMatching("*Screener*") / troops));
}

/// Small groups slip away, and large ones cannot be overrun.
int GetSizePercent(const TGroup& group) {
    const int excess = group.GetSubUnitCount() - group.CountLeaderOnlyUnits() - cbtRetreatCoeffBaseSize;
    const int chunk = std::max(1, excess < 0 ? cbtRetreatLessSizeChunk : cbtRetreatMoreSizeChunk);
    return excess == 0 ? 100 : Clamp(100 - std::abs(excess) / chunk, cbtRetreatMinSizeMod, cbtRetreatMaxSizeMod);
}

int GetDifficultyPercent(const TFaction& faction) {
    switch (faction.AILevel) {
    case PlayedBy::NormalAI: return 70;
    case PlayedBy::HardAI: return 50;
    case PlayedBy::VeryHardAI: return 30;
    default: return 100;
    }
}

/// Nobody misses those that were about this fight, or that end with the turn.
void DropOrdersInBattle(TGroup& group) {
    using namespace SpecialOrder;
    constexpr std::array Passing{EnterStructure, Entrench, Sortie,  Assault,
                                 ForcedMarch,    Ambush,   Delayed, NavalIntercept};
    group.Turn.LostOrders |= std::ranges::any_of(group.SpecOrders, [&](int order) {
        const bool hasArrived = order == RailMove && !group.IsMoving();
        return !Contains(Passing, order) && !hasArrived;
    });
    group.SetOrderList({EnterStructure});
}

} // namespace

void TGroup::ClearTarget() {
    // Kept for the rest of the battle: whoever has fought in it may have no target in its last round.
    if (TargetFactionUID != NoUID) Battle.PrevTargetFactionUID = TargetFactionUID;
    TargetFactionUID = TargetGroupUID = NoUID;
    for (TUnit* unit : Units) unit->TargetUnitUID = NoUID;
}

void TGroup::ResetTarget() {
    ClearTarget();
    Battle.PrevTargetFactionUID = Disengage = NoUID;
    Battle.BattlePlan = PlanResult::Failed;
    Battle.Supporting = Battle.FledInside = false;
}

DisengageState TGroup::GetDisengageState() const {
    if (!Battle.RetreatChecked) return DisengageState::NotChecked;
    return Disengage == NoUID ? DisengageState::Retreated : DisengageState::FailedToRetreat;
}

bool TGroup::FacesOffensiveEnemy() const {
    return GameSim->Regions->CountGroups(GetKind(), GetFaction(), Tally::Wholes,
                                         GroupMask::Offensive | GroupMask::NotOnlyLeaders, WallSide::Any,
                                         Relation::Enemy, StartSubSpace) > 0;
}

void TGroup::CheckRetreat(int mode, int round, int pursuitRange, int weather) {
    if (!Battle.RetreatChecked && Disengage != NoUID) {
        LogMsg({"TGroup.CheckRetreat", "Group", UID, GetName(), "Erroneous logic: Disengaging", Disengage,
                "with retreat not checked", "correcting data"},
               Error);
        Disengage = NoUID;
    }
    if (!MayTryRetreat(*this)) return;
    Battle.RetreatChecked = true;

    if (!GetsAway(*this, static_cast<TCombatStance>(mode), round, weather)) {
        LogBattle({GetName(), "failed to retreat"});
        // Its own opponent may have got away a moment ago, while others attack it still.
        GameSim->Regions->ReactToAttacker(*this, StartSubSpace);
        if (TargetFactionUID == NoUID) LogBattle({GetName(), ".. but was not engaged (yet)."});
        DropOrdersInBattle(*this);
        if (Posture == Posture::Offensive) SetPosture(Posture::Defensive);
        Disengage = TargetFactionUID;
        ClearTarget();
        return;
    }
    LogBattle({GetName(), "succeeded in retreating"});
    Disengage = NoUID;
    ClearTarget();
    Battle.RetreatHits = GetRetreatHits(pursuitRange, round);
    DropOrdersInBattle(*this);
    for (TGroup* pursuer : GameSim->Regions->GetTargetingGroups(*this, StartSubSpace)) {
        if (pursuer->TargetFactionUID != FactionUID || pursuer->TargetGroupUID != UID)
            LogMsg({"TGroup.CheckRetreat", "The group", pursuer->GetName(), "is supposed to target", GetName(),
                    "but his not"},
                   Error);
        pursuer->ClearTarget();
    }
}

int TGroup::GetRetreatChance(int round, int weather) const {
    const int chance = CalcRetreatChance(*this, round, weather);
    if (FullDebug) LogBattle({"The retreat chance for", UID, GetName(), " is: ", chance, "%"});
    return chance;
}

int TGroup::GetRetreatHits(int pursuitRange, int round) const {
    double total = 0;
    for (const TGroup* pursuer : GameSim->Regions->GetTargetingGroups(*this, StartSubSpace))
        for (const TSubUnit* element : pursuer->Elements()) total += GetPursuitHits(*element, *pursuer, pursuitRange);
    if (Battle.Routed) total = total * cbtRoutCoeffDmg / 100;
    total = total * (100 - GetScreenPercent(*this)) / 100;
    total = total / 100 * cbtRetreatBaseCoeff + cbtRetreatCoeffChangeRnd * round;
    total = total * GetSizePercent(*this) / 100;
    const int hits = Round(total * GetDifficultyPercent(OwnerOf(*this)) / 100);
    LogBattle({GetName(), "will take", hits, "hits while retreating (though no hits can be done on round 0)"});
    return hits;
}
