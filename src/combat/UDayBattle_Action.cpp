// One element's action: it finds a unit to attack, captures it or trades blows with it, and the fallen are cleared
// away.
#include "combat/UDayBattle.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

struct TDayBattle::TParty {
    explicit TParty(TSubUnit& element)
        : Element(element), Unit(Need(element.GetUnit(), "unit")), Group(Need(Unit.GetParentGroup(), "group")),
          Faction(Need(Group.GetFaction(), "faction")), Offensive(Group.Posture == Posture::Offensive) {}

    TSubUnit& Element;
    TUnit& Unit;
    TGroup& Group;
    TFaction& Faction;
    const bool Offensive;
    bool LeaderFell = false;
    int ExperienceForKiller = 0; ///< of a leader who fell
};

namespace {

/// Wagons and guns without an escort are taken rather than shot at.
bool SurrendersTo(const TUnit& prize, const TSubUnit& attacker) {
    if (attacker.GetModel().CapturePerc != 0 || prize.Count() == 0) return false;
    const int chance = prize.GetSubUnit(0)->GetModel().CapturePerc;
    if (chance < 1 || prize.CountElementsOfType(Family::Engineer) > 0) return false;
    const TModel* listed = prize.GetUnitDef().GetFirstModel();
    return listed && listed->IsSupport && Dice(100) <= chance;
}

void TraceCondition(const char* role, const TSubUnit& element) {
    if (!FullDebug) return;
    if (rulCohesion)
        TBattleEngine::Log({role, element.UID, element.GetName(), "health:", element.Hits,
                            " Cohesion:", element.GetEffectiveCohesion()});
    else
        TBattleEngine::Log({role, element.UID, element.GetName(), "health:", element.Hits});
}

void LogTarget(const TUnit& unit, const TGroup& group, const TUnit& target, const TGroup& targetGroup) {
    for (const TUnit* either : {&unit, &target})
        if (FullDebug && either->IsCadre()) TBattleEngine::Log({either->GetDisplayName(), "is at cadre level"});
    TBattleEngine::Log({Concat("Target unit is: ", targetGroup.GetFactionName(), '\\', targetGroup.GetName(), '\\',
                               target.GetDisplayName())});
    if (targetGroup.Disengage == group.FactionUID) TBattleEngine::Log({"Defender failed to disengage."});
}

} // namespace

void TDayBattle::Act(TSubUnit& element) {
    TParty attacker(element);
    Engine.Log({"Picked:", attacker.Faction.GetTag(), attacker.Group.GetName(), element.UID, element.GetName(),
                IsAssault(Range) ? "assaulting" : "firing"});
    if (FullDebug && attacker.Unit.IsSupportUnit()) Engine.Log({"... is an army/fleet asset"});
    NoteRangeOfFire(attacker.Group);

    TUnit* target = FindTargetUnit(attacker.Unit, attacker.Group);
    if (!target) return;
    TGroup& targetGroup = Need(target->GetParentGroup(), "target group");
    if (IsAssault(Range))
        element.Battle.AssaultDone = true;
    else
        ++element.Battle.FireCount;

    ContestRegion(attacker, Need(targetGroup.GetFaction(), "target faction"));
    if (TryCapture(attacker, *target)) return;

    LogTarget(attacker.Unit, attacker.Group, *target, targetGroup);
    if (Engine.IsBattleVisible(RegionUID))
        Engine.PlayBattleSounds(RegionUID, Engaged, Round, Weather, Range, element, targetGroup, DrawsLeft);

    TSubUnit* receiver = Engine.MakeAttack(element, target, Range, Round);
    if (!receiver) return Engine.Log({element.GetName(), "failed to target any defender."});
    TParty defender(*receiver);
    Exchange(attacker, defender);
}

void TDayBattle::NoteRangeOfFire(const TGroup& group) {
    const auto note = [&](TSideSummary& side) { side.LongestRange = std::max(side.LongestRange, Range); };
    note(group.GetFaction()->Battle.Summary->Own);
    if (TFaction* opponent = group.GetFightAgainstFaction()) note(opponent->Battle.Summary->Enemy);
}

// --- The target

/// A unit keeps its target as long as that is there. Without one its whole group waits for the next round, which is
/// what makes every range step come to an end.
TUnit* TDayBattle::FindTargetUnit(TUnit& unit, TGroup& group) {
    const bool hadTarget = unit.TargetUnitUID != NoUID;
    const char* task = hadTarget ? "While checking target of unit" : "While giving a target to unit";
    const auto giveUp = [&] {
        unit.TargetUnitUID = NoUID;
        group.ClearTarget();
        return nullptr;
    };

    const TFaction* enemy = GameSim->Factions->GetFactionByUID(group.TargetFactionUID);
    if (!enemy) {
        LogMsg({task, unit.GetDisplayName(), "Unable to find target faction", group.TargetFactionUID}, Error);
        return giveUp();
    }
    const TGroup* targetGroup = enemy->GetGroupByUID(group.TargetGroupUID);
    if (!targetGroup || targetGroup->StartSubSpace != RegionUID) {
        Engine.Trace({"This group is no more, check if ok", group.TargetGroupUID});
        Engine.Trace(
            {"Group", group.GetName(), "has no more target, will pick a new one next round", unit.GetName(), "iddle."});
        return giveUp();
    }

    if (hadTarget) {
        if (TUnit* target = targetGroup->GetUnitByUID(unit.TargetUnitUID)) return target;
        if (unit.TargetUnitUID == 0) LogMsg({"Erroneous data (0) for ATKUnit.TargetUID", unit.GetDisplayName()}, Error);
        Engine.Trace({"This unit is no more, check if ok", unit.TargetUnitUID});
    }

    TUnit* target = DrawTargetUnit(*targetGroup);
    if (!target) {
        LogMsg({"While giving a target to unit", unit.GetDisplayName(), "The target group is found empty",
                targetGroup->UID},
               Error);
        return giveUp();
    }
    unit.TargetUnitUID = target->UID;
    return target;
}

/// The line units shield the support units, and these the leaders.
TUnit* TDayBattle::DrawTargetUnit(const TGroup& target) const {
    const TBattlePlanDef* plan =
        BattlePlanDefs.GetBranch(Engine.Plans.GetPlanDefForGroup(Round, target), target.Battle.BattlePlan);
    TRandomPntBag<TUnit> bag;
    const auto addBySignature = [&](TUnit* unit) {
        bag.Add(unit, std::max(1, unit->GetCombatSignature(Terrain, plan)));
    };

    for (TUnit* unit : target.Units)
        if (unit->IsLineUnit()) addBySignature(unit);
    if (bag.IsEmpty()) {
        Engine.Trace({"Picking a support unit as target"});
        for (TUnit* unit : target.Units)
            if (!unit->IsLeaderOnly()) addBySignature(unit);
    }
    if (bag.IsEmpty())
        for (TUnit* unit : target.Units) bag.Add(unit);
    return bag.Draw();
}

// --- The attack

/// Whoever attacks gains a foothold.
void TDayBattle::ContestRegion(const TParty& attacker, TFaction& defender) {
    if (!OnLand || attacker.Group.Posture == Posture::Passive) return;
    TRegion& own = attacker.Faction.Regions->At(RegionUID);
    if (own.Control >= ctlContested) return;
    own.SetControl(ctlContested);
    TRegion& theirs = defender.Regions->At(RegionUID);
    theirs.SetControl(theirs.Control - ctlContested);
}

bool TDayBattle::TryCapture(const TParty& attacker, TUnit& prize) {
    if (!SurrendersTo(prize, attacker.Element)) return false;
    TFaction& captor = attacker.Faction;
    TGroup& source = *prize.GetParentGroup();
    TFaction& loser = *source.GetFaction();
    for (TSubUnit* element : prize.Elements) element->SetExperience(0);

    const std::string nameOfLoser = prize.GetDisplayName(); // which may have captured it himself
    const bool goesToTheRear = OnLand && prize.GetKind() == ForceKind::Land;
    TGroup* keeper = goesToTheRear ? captor.CreateGroup(captor.Regions->At(RegionUID), NewUID, Posture::Defensive,
                                                        Shelter::No, 0, ForceKind::Land, GenName)
                                   : &attacker.Group;
    if (!keeper) return false;
    if (!keeper->BorrowUnit(prize, FreeEmpty::No, TakeOver::Yes)) {
        if (goesToTheRear) captor.KillGroup(*keeper, KillWhen::Always);
        return false;
    }

    const std::string name = prize.GetDisplayName();
    Engine.Log({attacker.Unit.GetDisplayName(), "captured", name});
    AddBattleEvent(BattleEvent::UnitCaptured, Round, loser, name);
    captor.Events->MakeUnitCapturedEvent(name, loser.UID, RegionUID);
    loser.Events->MakeSurrenderEvent(nameOfLoser, RegionUID);
    CountFor(captor, attacker.Group.GetFightAgainstFaction(), &TSideSummary::ElementsCaptured, prize.Count());
    for (TSubUnit* element : prize.Elements) {
        element->CapturedFromFactionUID = loser.UID;
        CountSurrender(loser, *element, captor, attacker.Unit, Round);
    }
    if (source.IsEmpty()) {
        Engine.Log({"The group", source.UID, source.GetName(), "has been destroyed"});
        Engine.KillGroup(source);
    }
    GameSim->Regions->Update(RegionUID, Refresh::Groups);
    return true;
}

void TDayBattle::Exchange(TParty& attacker, TParty& defender) {
    TraceCondition("Attacker", attacker.Element);
    TraceCondition("Defender", defender.Element);

    Terrain = &Engine.GetExchangeTerrain(attacker.Group, defender.Group);
    const bool atWalls = Terrain == TerrainDefs.Fort || Terrain == TerrainDefs.City;
    const TStructure* structure = atWalls ? GameSim->Regions->GetMainStructure(RegionUID) : nullptr;
    if (!defender.Element.IsLeaderOnly()) Engine.Battle.Fought = true;

    Engine.MakeDamage(attacker.Element, defender.Element,
                      {Range, Round, Terrain, Weather, structure, GarrisonStrength});

    for (TParty* party : {&attacker, &defender}) {
        const TSubUnit& element = party->Element;
        if (!element.IsLeader() || !element.IsDestroyed()) continue;
        party->LeaderFell = true;
        party->ExperienceForKiller = RandomRound(element.GetModel().GetPowerValue() * expXpGainCoeff / 100);
        AddBattleEvent(BattleEvent::LeaderWounded, Round, party->Faction, element.GetName());
    }
    const InStructure inStructure = structure ? InStructure::Yes : InStructure::No;
    SettleLosses(attacker, defender, inStructure);
    SettleLosses(defender, attacker, inStructure);
}

// --- The losses

void TDayBattle::SettleLosses(const TParty& party, const TParty& opponent, InStructure inStructure) {
    TUnit& unit = party.Unit;
    const bool wereTroops = !unit.IsLeaderOnly();
    DamageResult result = unit.CheckDamages(Committed.Elements, UpdateGroup::No);
    if (result == DamageResult::OnlyLeadersLeft) result = unit.ResolveLeaderFate();

    if (result == DamageResult::Destroyed) {
        const std::string name = unit.GetDisplayName();
        party.Faction.NoteModelSeen(unit);
        Engine.Log({"The unit", unit.UID, name, "has been destroyed"});
        AddBattleEvent(party.Element.GetKind() == ForceKind::Naval ? BattleEvent::UnitSunk : BattleEvent::UnitDestroyed,
                       Round, party.Faction, name);
        for (TSubUnit* element : unit.Elements)
            std::replace(Committed.Elements.begin(), Committed.Elements.end(), element,
                         static_cast<TSubUnit*>(nullptr));
        party.Group.RemoveUnit(unit, RollShelter::Yes);
        if (wereTroops && !party.Group.IsEmpty() && party.Group.IsLeadersOnly())
            party.Faction.Events->AddMessage(News::TroopsDestroyed, RegionUID,
                                             {party.Group.GetName(), party.Group.GetStartRegionName()});

        if (opponent.Offensive) Engine.ChangeRegionControl(RegionUID, opponent.Faction, party.Faction, inStructure);
        if (party.LeaderFell) BookFallenLeader(party, opponent);
    }

    if (party.Group.IsEmpty()) {
        Engine.Log({"The group", party.Group.UID, party.Group.GetName(), "has been destroyed"});
        AddBattleEvent(BattleEvent::GroupDestroyed, Round, party.Faction, party.Group.GetName());
        Engine.KillGroup(party.Group);
    } else if (party.LeaderFell) {
        party.Group.CalcCommander();
    }
}

void TDayBattle::BookFallenLeader(const TParty& party, const TParty& opponent) {
    constexpr double PoliticalValuePerMorale = 10;
    const TModel& model = party.Element.GetModel();
    TFaction &loser = party.Faction, &killer = opponent.Faction;

    Engine.ChangeFactionValue(loser, -model.VPValue);
    Engine.ChangeFactionValue(killer, model.VPValue);
    if (!opponent.Element.IsDestroyed()) opponent.Element.AddExperience(party.ExperienceForKiller);
    CountLoss(loser, killer, model.UID, Range);
    CountFor(loser, &killer, &TSideSummary::KillValue, -model.VPValue);
    CountFor(killer, &loser, &TSideSummary::KillValue, model.VPValue);
    if (rulNationalMorale >= 0 && CanLoseMoreMorale(loser))
        CountFor(loser, &killer, &TSideSummary::MoraleChange, -RandomRound(model.POLValue / PoliticalValuePerMorale));
}
