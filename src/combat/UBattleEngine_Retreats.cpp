// How forces leave a battle between its exchanges: by calling off an attack, by retreating, or by being wiped out.
#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// --- Getting ready for the round

const TBattlePlanDef* PlanOfSide(const TBattlePlans& plans, const TFaction& faction, int regionUID, int round) {
    const bool againstPlayer = GameSim->PlayerFaction && faction.IsEnemyOf(GameSim->PlayerFaction);
    const TBattlePlanDef* plan = plans.GetPlanDef(round, againstPlayer ? TPlanSide::B : TPlanSide::A);
    const TGroup* leading = plan ? GameSim->Regions->GetBestLeaderGroup(regionUID, faction, Relation::Self) : nullptr;
    return leading ? BattlePlanDefs.GetBranch(plan, leading->Battle.BattlePlan) : plan;
}

void DissolveTransportLinks(const TRegion& view) {
    for (TGroup* group : LastToFirst(view.Groups)) {
        if (group->Killed || !group->GetLinkingGroup() || group->HasSpecOrder(SpecialOrder::EvadeCombat)) continue;
        const bool boards = group->IsBeingLoaded() || group->IsCarrierWithStuckCargo();
        TGroup& troops = group->IsLand() ? *group : *group->GetLinkingGroup();
        view.GetFaction().Events->AddMessage(boards ? News::BoardingStopped : News::LandingStopped, view.UID,
                                             {troops.GetName()});
        group->ClearBothLinking(boards ? MergeLinked::No : MergeLinked::Yes);
        if (boards) troops.CancelMove();
    }
}

void SetRulesOfEngagement(const TRegion& view, const TBattlePlanDef* plan, std::vector<TForcedStance>& forced) {
    for (TGroup* group : view.Groups) {
        const bool garrison = group->IsSheltered();
        const int before = group->GetROE();
        if (garrison && group->Posture == Posture::Passive) group->SetPosture(Posture::Defensive);
        if (plan && plan->SwitchROE != -1 && group->Posture != Posture::Passive) group->SetROE(plan->SwitchROE);
        if (rulROE && garrison && group->GetROE() != Engagement::AllOut) group->SetROE(Engagement::AllOut);
        const int now = group->GetROE();
        if (now == before) continue;
        if (const auto known = std::ranges::find(forced, group, &TForcedStance::Group); known != forced.end())
            known->Forced = now;
        else
            forced.push_back({group, before, now});
    }
}

void TellOfAttacker(const TFaction& faction, int regionUID, std::string_view group, const TNewsKind& news) {
    faction.Events->AddMessage(news, regionUID, {RegionDefs.Get(regionUID)->Name, group});
}

void CallOffAttacks(const TRegion& view, std::vector<TCalledOffAttack>& calledOff) {
    for (TGroup* group : LastToFirst(view.Groups)) {
        const int chance = group->GetCallOffChance();
        if (chance <= 0 || Dice(100) > chance) continue;
        group->SetPosture(Posture::Defensive);
        const bool storms = group->HasSpecOrder(SpecialOrder::Assault);
        const TNewsKind& news = storms ? News::AssaultCalledOff : News::AttackCalledOff;
        calledOff.push_back({&view.GetFaction(), group, &news, Dice(3)});
        group->SetSpecOrder(SpecialOrder::Assault, false);
    }
}

// --- Retreating

/// A side that has decided to leave: each of its groups tries for itself.
struct TRetreat {
    TFaction& Faction;
    const std::vector<TFaction*>& Engaged;
    const TCombatStance Stance;
    const int RegionUID, Weather, Round, Day, Range;
    std::vector<TCalledOffAttack>& EndedAttacks;
    bool AllGotAway = true, CalledOff = false;
    int PursuitLosses = 0;
    std::optional<bool> Rout; ///< whether the first group in the field that tried was routing

    void Try(TGroup& group) {
        if (group.GetDisengageState() == DisengageState::Retreated) return; // it is on its way already
        const bool garrison = group.IsSheltered(), routing = group.Battle.Routed;
        const bool attacking = group.Posture == Posture::Offensive, marching = group.IsMoving();
        if (group.IsNaval() && group.IsInHarbor()) return;
        if (garrison && GameSim->Regions->GetTargetingLineValue(group, RegionUID) == 0) return;

        group.CheckRetreat(static_cast<int>(Stance), Round, Range, Weather);
        const bool brokeOff = group.GetDisengageState() == DisengageState::Retreated;
        if (brokeOff) group.MakeRetreat(static_cast<int>(Stance));
        AddBattleEvent(brokeOff ? BattleEvent::GroupRetreatOK : BattleEvent::GroupRetreatFail, Round, Faction,
                       group.GetName());

        const DisengageState state = group.GetDisengageState();
        if (state == DisengageState::NotChecked) { // it stays in its region
            // No report will tell the player why his army stands beside the enemy and does nothing.
            if (attacking && brokeOff && Round == 0) {
                CalledOff = true;
                TellOfAttacker(Faction, RegionUID, group.GetName(),
                               !group.IsSupportOnly()          ? News::ShunsBattle
                               : marching && !group.IsMoving() ? News::HaltedForEnemy
                                                               : News::KeptAway);
            } else if (marching && !group.IsMoving()) {
                TellOfAttacker(Faction, RegionUID, group.GetName(), News::MarchCalledOff);
            } else if (!garrison && group.IsSheltered()) {
                TellOfAttacker(Faction, RegionUID, group.GetName(), News::BackIntoTown);
            } else if (attacking && group.Posture == Posture::Defensive) {
                EndedAttacks.push_back({&Faction, &group, &News::AttackCalledOff, 1});
            }
            return;
        }
        const bool gotAway = state == DisengageState::Retreated;
        TBattleEngine::Log({"Group", group.GetName(), gotAway ? "has retreated" : "has failed to retreat"});
        AllGotAway = AllGotAway && gotAway;
        if (gotAway && Round > 0) Pursue(group);

        if (!garrison && !Rout) Rout = routing;
    }

    /// Once all groups have tried, so that the figure is that of all.
    void TellAll() const {
        if (!Rout && CalledOff && AllGotAway) return TellAttacked();
        int& lastTold = Faction.Battle.Summary->LastRetreatMessageRound;
        if (!Rout || lastTold >= Round) return;
        lastTold = Round;
        for (TFaction* reader : Engaged) Tell(*reader);
    }

    void Pursue(TGroup& group) {
        TDamageRecord order{.Hits = group.Battle.RetreatHits};
        {
            const ScopedValue cause(Faction.Losses.Cause, LossCause::Retreat);
            if (group.MakeDamage(order)) {
                TBattleEngine::KillGroup(group);
                GameSim->Regions->Update(RegionUID);
            }
        }
        Faction.FlushLossEvents();
        PursuitLosses += order.Losses;
    }

private:
    /// He has read that his troops have met the enemy.
    void TellAttacked() const {
        for (const TFaction* reader : Engaged)
            if (reader != &Faction) reader->Events->MakeOppRetBeforeDoneEvent(Faction.UID, RegionUID, Day);
    }

    void Tell(TFaction& reader) const {
        TGameEvents& log = *reader.Events;
        const bool own = &reader == &Faction;
        if (Round == 0) {
            if (!AllGotAway) return;
            own ? log.MakeOwnRetBeforeDoneEvent(RegionUID, Day)
                : log.MakeOppRetBeforeDoneEvent(Faction.UID, RegionUID, Day);
        } else if (*Rout && (own || reader.IsEnemyOf(Faction))) { // to his friends he has retreated
            own ? log.MakeOwnRoutingEvent(RegionUID, Day, PursuitLosses)
                : log.MakeOppRoutingEvent(RegionUID, Day, PursuitLosses);
        } else if (AllGotAway || PursuitLosses > 0) { // the text of a failed retreat has no place for losses
            own ? log.MakeOwnRetreatDoneEvent(RegionUID, Day, Round, PursuitLosses)
                : log.MakeOppRetreatDoneEvent(Faction.UID, RegionUID, Day, Round, PursuitLosses);
        } else {
            own ? log.MakeOwnRetreatFailEvent(RegionUID, Day, Round)
                : log.MakeOppRetreatFailEvent(Faction.UID, RegionUID, Day, Round);
        }
    }
};

// --- The end of a force

/// Of leaders who were alone, or left without troops, each one's fate is told, and so is a surrender. Whoever is alone
/// gives the group his name.
bool TellsOfEnd(const TGameEvent& message, const TGroup& group) {
    const std::string& name = group.GetName();
    if (const TNewsKind* kind = FindNewsKind(message); kind && kind->Gone)
        return message.RegionUID == group.StartSubSpace && message.*kind->Gone == name;
    if (message.SubType == MessageType::Surrender)
        return message.RegionUID == group.StartSubSpace && message.Name1 == name;
    const bool isFate =
        message.SubType == MessageType::LeaderRecover ||
        (message.SubType >= MessageType::LeaderLostBatl1 && message.SubType <= MessageType::LeaderLostBatl6);
    return isFate && message.Name1 == name;
}

} // namespace

void TBattleEngine::CheckRetreats(int regionUID, int weather, int round, int day, int range) {
    const std::vector<TFaction*> engaged = GameSim->Regions->GetFactionsWithTargets(regionUID);
    for (TFaction* faction : engaged) {
        const TRegion* view = faction->Regions->Find(regionUID);
        if (!view)
            return Log({"TBattleEngine.CheckRetreats", "Unable to find region infos", regionUID, "for faction",
                        faction->GetName()},
                       Error);

        const TBattlePlanDef* plan = PlanOfSide(Plans, *faction, regionUID, round);
        DissolveTransportLinks(*view);
        SetRulesOfEngagement(*view, plan, Battle.ForcedStances);
        CallOffAttacks(*view, Battle.CalledOff);

        const TCombatStance stance = faction->CheckCombatStance(regionUID, round);
        if (stance == TCombatStance::Stay) continue;
        if (stance == TCombatStance::Routed) AddBattleEvent(BattleEvent::FactionRout, round, *faction);
        if (stance == TCombatStance::AutoRetreat) AddBattleEvent(BattleEvent::FactionAutoRetreat, round, *faction);

        TRetreat retreat{*faction, engaged, stance, regionUID, weather, round, day, range, Battle.CalledOff};
        for (TGroup* group : LastToFirst(view->Groups))
            if (!group->Killed) retreat.Try(*group);
        retreat.TellAll();
    }
}

void TBattleEngine::GiveBackStances() const {
    for (const auto& [group, before, forced] : Battle.ForcedStances)
        if (!group->Killed && group->GetROE() == forced) group->SetROE(before);
}

void TBattleEngine::TellOfCalledOffAttacks(int regionUID) const {
    const auto isGone = [](const TGroup* group) {
        return group->Killed || group->GetDisengageState() == DisengageState::Retreated;
    };
    for (const TCalledOffAttack& attack : Battle.CalledOff) {
        const bool enemyStays = AnyWhere(GameSim->Regions->GetItem(regionUID).Groups, [&](const TGroup* group) {
            return !isGone(group) && attack.Faction->IsEnemyOfUID(group->FactionUID);
        });
        // The winner of the day has no reason to be told of a failure, unless he was to storm the walls.
        const bool won = attack.News != &News::AssaultCalledOff && Battle.Fought &&
                         attack.Faction->Battle.Result == BattleResult::Won;
        const TNewsKind news = attack.Group->IsSupportOnly() ? News::KeptAway
                               : attack.Group->IsMoving()    ? News::MarchesOn
                               : won                         ? News::RestsAfterVictory
                                                             : attack.News->Numbered(attack.Wording);
        if (enemyStays && !isGone(attack.Group))
            TellOfAttacker(*attack.Faction, regionUID, attack.Group->GetName(), news);
    }
}

void TBattleEngine::KillGroup(TGroup& group) {
    TFaction* faction = group.GetFaction();
    if (!faction)
        return Log({"TBattleEngine.KillGroup, Faction not found for group (UID/Name):", group.UID, group.GetName()},
                   Error);
    Log({"TBattleEngine.KillGroup, Group killed (UID/Name):", group.UID, group.GetName(), "(Faction", faction->UID,
         ")"});
    faction->Events->TakeBackRelease(group.GetName(), group.StartSubSpace); // the enemy's attack released it
    if (!AnyWhere(*faction->Events, [&](const TGameEvent& message) { return TellsOfEnd(message, group); }))
        faction->Events->AddMessage(News::ForceDestroyed, group.StartSubSpace,
                                    {group.GetName(), group.GetStartRegionName()});
    faction->KillGroup(group, KillWhen::Always);
}

void TBattleEngine::ChangeRegionControl(int regionUID, TFaction& gainer, TFaction& loser, InStructure inStructure) {
    if (!RegionDefs.IsLandRegion(regionUID)) return;
    TRegion& gaining = gainer.Regions->At(regionUID);
    TRegion& losing = loser.Regions->At(regionUID);
    if (gaining.Control < ctlContested) {
        gaining.SetControl(ctlContested);
        losing.SetControl(losing.Control - ctlContested);
        return;
    }

    const int step = inStructure == InStructure::Yes ? 3 : 1;
    losing.SetControl(losing.Control - step);
    gaining.SetControl(gaining.Control + step);
    Log({"Control change in region", regionUID, loser.GetName(), "decrease to", losing.Control, gainer.GetName(),
         "increase to", gaining.Control});
}
