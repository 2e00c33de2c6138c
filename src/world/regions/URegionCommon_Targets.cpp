// Who fights whom in a round of battle: slipping through, committing, supporting, attacking and turning on attackers.
#include "combat/records/UBattleRecords.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

using TGroupBag = TRandomPntBag<TGroup>;

bool HasRetreated(const TGroup& group) {
    return group.GetDisengageState() == DisengageState::Retreated;
}

int LineSize(const TGroup& group) {
    return group.CountLineUnits(CountUnitsBy::Size);
}

/// Troops on river boats can be fought by either arm.
bool IsWithinReach(const TGroup& target, const TGroup& attacker) {
    return (target.GetKind() == attacker.GetKind() || target.HasSpecOrder(SpecialOrder::RiverTransport)) &&
           !HasRetreated(target);
}

TListGroups ListAttackers(const TRegionCmn& record, const TGroup& target, const char* asker) {
    TListGroups attackers;
    for (TGroup* group : record.Groups) {
        if (group->TargetGroupUID != target.UID) continue;
        if (group->TargetFactionUID == target.FactionUID) {
            attackers.push_back(group);
        } else {
            LogMsg({asker, "Data discrepancies for group", group->GetName(), group->UID}, Error);
            group->ClearTarget();
        }
    }
    return attackers;
}

template <class Weight>
TGroup* DrawAmong(const TListGroups& candidates, Weight weight) {
    TGroupBag bag;
    for (TGroup* group : candidates) bag.Add(group, weight(*group));
    return bag.Draw();
}

/// The most aggressive that has not found its match yet, at rest before on the move; else any with line troops.
TGroup* DrawWorthyTarget(const TRegionCmns& records, const TListGroups& candidates, int region) {
    for (const int posture : {Posture::Offensive, Posture::Defensive, Posture::Passive})
        for (const bool mayBeMoving : {false, true})
            if (TGroup* target = DrawAmong(candidates, [&](const TGroup& group) {
                    const bool fits =
                        group.Posture == posture && !group.IsGHQStack() && (mayBeMoving || !group.IsMoving());
                    return fits && records.GetTargetingLineValue(group, region) < LineSize(group) ? group.Count() : 0;
                }))
                return target;
    return DrawAmong(candidates, [](const TGroup& group) { return group.IsGHQStack() ? 0 : LineSize(group); });
}

/// One call of GiveGroupsTargets.
struct TTargeting {
    TRegionCmns& Records;
    int Region, Weather, Day, Round;
    int TargetsGiven = 0;

    const TListGroups& Groups() const { return Records.GetItem(Region).Groups; }

    void Prepare() const {
        for (TGroup* group : Groups()) {
            if (IsPassive(*group) && group->IsSheltered()) group->SetPosture(Posture::Defensive);
            if (group->CountLineUnits() == 0 || group->IsGHQStack()) group->ClearTarget();
        }
    }

    void RollEvasion(TGroup& group) const {
        if (!group.IsMoving() || group.HasUnitShelteredIn(Region) || group.Battle.RetreatChecked ||
            group.Battle.LastInterceptRegion == Region ||
            (!IsPassive(group) && !group.HasSpecOrder(SpecialOrder::EvadeCombat)) ||
            !AnyWhere(Groups(), [&](const TGroup& other) { return IsEnemyOf(group, other.FactionUID); }))
            return;
        group.Battle.LastInterceptRegion = Region;
        const int caught =
            ::Round(Records.GetEnemyInterceptValue(group.FactionUID, Region) * 5.0 / group.GetEvasionValue());
        if (Dice(100) <= caught) return;

        group.Battle.RetreatChecked = true;
        group.Disengage = NoUID;
        group.ClearTarget();
        const EvadingForce force = group.IsNaval() ? EvadingForce::Naval : EvadingForce::Land;
        group.GetFaction()->Events->MakeEvadeOwnEvent(force, group.GetName(), Region, 100 - caught);
        for (const TFaction* other : Records.GetFactionsWithUnits(group.GetKind(), Region, PassiveGroups::Ignored))
            if (other->IsEnemyOfUID(group.FactionUID))
                other->Events->MakeEvadeOppEvent(force, group.GetName(), Region, caught);
    }

    void GiveTargets(int posture) {
        TGroupBag bag;
        for (TGroup* group : Groups())
            if (group->Posture == posture && !group->IsInHarbor() && (Round >= 1 || group->CountLineUnits() > 0))
                bag.Add(group);
        while (TGroup* group = bag.DrawOnce()) {
            const TFaction& faction = *group->GetFaction();
            if (const TRegion* view = faction.Regions->Find(Region))
                GiveTarget(*group, *view);
            else
                LogMsg({"TRegionCmns.GiveGroupsTargets", "Unable to find region of UID", Region,
                        "for Faction (UID/Name)", faction.UID, faction.GetName()},
                       Error);
        }
    }

    void GiveTarget(TGroup& group, const TRegion& view) {
        if (HasRetreated(group)) return;
        if (!IsOffensive(group) && group.IsMoving()) return group.ClearTarget();
        if (StaysEngaged(group)) return;
        if (Records.ReactToAttacker(group, Region)) {
            ++TargetsGiven;
            return;
        }
        if (!WantsToJoin(group) || !RollCommitment(group)) return;
        Support(group, view);
        if (!HasTarget(group)) StartFight(group);
    }

    /// A group whose target is still here may only turn to one of those that attack it.
    bool StaysEngaged(TGroup& group) {
        if (!HasTarget(group)) return false;
        if (!AnyWhere(Groups(), [&](const TGroup& other) { return other.UID == group.TargetGroupUID; })) {
            group.ClearTarget();
            return false;
        }
        if (const TGroup* attacker = Records.GetTargetingGroup(group, Region)) {
            group.SetTarget(*attacker);
            LogBattle({group.UID, group.GetName(), "new target is", attacker->UID, attacker->GetName()});
            ++TargetsGiven;
        }
        return true;
    }

    /// Defenders only come to the help of other defenders; those inside the walls, of others inside.
    bool WantsToJoin(const TGroup& group) const {
        if (IsPassive(group) || group.GetDisengageState() == DisengageState::FailedToRetreat) return false;
        if (IsOffensive(group) || (!group.IsSheltered() && group.Reserve.OriginRegion != NoUID)) return true;
        return AnyWhere(Groups(), [&](const TGroup& other) {
            return other.Posture == Posture::Defensive && (!group.IsSheltered() || other.IsSheltered()) &&
                   IsAllyOf(group, other.FactionUID) && !Records.GetTargetingGroups(other, Region).empty();
        });
    }

    bool RollCommitment(TGroup& group) const {
        const int chance = RetreatRule ? Records.GetCommitChance(group, Round) : 100;
        const int roll = Dice(100);
        LogBattle({"Commit Chance", group.UID, group.GetName(), chance, "%, Rolled:", roll,
                   chance < roll ? "Not commited" : "Commited"});
        return chance >= roll;
    }

    void Engage(TGroup& group, TGroup& target) {
        group.SetTarget(target);
        TargetsGiven += 1 + Records.ReactToAttacker(target, Region);
    }

    void Narrate(int event, const TGroup& group, const TGroup& other) const {
        GameSim->BattleTextEvents.Add(
            event, Concat(Round, '|', group.GetFactionName(), '|', group.GetName(), '|', other.GetName()));
    }

    void Support(TGroup& group, const TRegion& view) {
        const bool followsOthers = group.IsGHQStack() && view.Groups.size() > 1;
        for (TGroup* fellow : view.Groups) {
            if (!HasTarget(*fellow)) continue;
            TGroup* target = followsOthers ? fellow->GetTargetGroup()
                                           : Records.GetTargetForGroup(group, Region, fellow->TargetFactionUID);
            if (!target) continue;

            Engage(group, *target);
            // Whoever needs a new target in a later round is not told of again.
            if (!std::exchange(group.Battle.Supporting, true)) {
                if (!group.IsGHQStack())
                    view.GetFaction().Events->MakeJoiningFightEvent(group.GetName(), group.TargetFactionUID, Region,
                                                                    Day);
                Narrate(BattleEvent::CommitHelp, group, *fellow);
            }
            LogBattle({"GiveGroupsTargets", group.UID, group.GetName(), "supports", fellow->UID, fellow->GetName(),
                       "against", target->UID, target->GetName()});
            return;
        }
    }

    /// A GHQ stack stays behind as long as other troops of its faction stand on its side of the walls.
    bool IsScreenedGHQ(const TGroup& group) const {
        constexpr int Screen = GroupMask::NotPassive | GroupMask::NotOnlyLeaders | GroupMask::NotOnlySupport |
                               GroupMask::RetreatUndecided | GroupMask::NotGHQ;
        return group.IsGHQStack() && Records.CountGroups(ForceKind::Land, group.GetFaction(), Tally::Wholes, Screen,
                                                         group.IsSheltered() ? WallSide::Inside : WallSide::Outside,
                                                         Relation::Self, Region) > 0;
    }

    /// A GHQ stack begins no fight that other troops of its faction can begin. Those who only hold their ground can't.
    bool LeavesAttackToOthers(const TGroup& group) const {
        const bool storms = group.HasSpecOrder(SpecialOrder::Assault);
        return group.IsGHQStack() && AnyWhere(Groups(), [&](const TGroup& other) {
                   return other.FactionUID == group.FactionUID && !other.IsGHQStack() && IsOffensive(other) &&
                          (!storms || other.HasSpecOrder(SpecialOrder::Assault)) && !other.IsLeadersOnly() &&
                          !other.IsSupportOnly() && !HasRetreated(other);
               });
    }

    bool Detects(const TGroup& group, const TGroup& enemy) const {
        if (IsOffensive(enemy)) return true;
        if (group.IsLand()) return enemy.IsSheltered() || group.GetDetectLand() >= enemy.GetHideValue(Weather);
        return !group.IsNaval() || group.GetDetectSea() >= enemy.GetHideValue(Weather);
    }

    bool CanAttack(const TGroup& group, const TGroup& enemy) const {
        if (enemy.FactionUID == group.FactionUID || !IsWithinReach(enemy, group) ||
            !IsEnemyOf(group, enemy.FactionUID) || IsScreenedGHQ(enemy))
            return false;
        // On the march, only a group with all-out orders stops to storm the walls.
        const bool storms =
            group.HasSpecOrder(SpecialOrder::Assault) && (!group.IsMoving() || group.GetROE() == Engagement::AllOut);
        if (enemy.IsSheltered() && !storms) return false;
        if (Detects(group, enemy)) return true;
        LogBattle({"RgnCmn.GiveGroupsTargets", "Group", group.GetName(), "don't see group", enemy.GetName()});
        return false;
    }

    void StartFight(TGroup& group) {
        if (LeavesAttackToOthers(group)) return;
        const TGroup* enemy = DrawAmong(Groups(), [&](const TGroup& other) { return CanAttack(group, other); });
        TGroup* target = enemy ? Records.GetTargetForGroup(group, Region, enemy->FactionUID) : nullptr;
        if (!target) return;

        Engage(group, *target);
        group.Battle.Supporting = false;
        target->GetFaction()->Events->MakeStartingFightEvent(target->GetName(), target->TargetFactionUID, Region, Day);
        LogBattle({"GiveGroupsTargets", group.UID, group.GetName(), "initiating fight against faction",
                   group.TargetFactionUID, "engaging:", target->UID, target->GetName()});
        Narrate(BattleEvent::CommitEnemy, group, *target);
    }

    void RouseTheAttacked() {
        for (TGroup* group : Groups()) {
            if (!Records.ReactToAttacker(*group, Region)) continue;
            ++TargetsGiven;
            group->Alert();
        }
    }
};

int CommitBonusOfCommander(const TGroup& group, const TSubUnit& commander, const TListGroups& fellows, bool engaged) {
    int bonus = 5 * (engaged ? commander.GetRatingFor(group.Posture) : commander.StrategicRating());
    if (commander.GetUnit()->GetActivationValue() == 0) bonus -= DelayedCommit == 3 ? 10 : 5;
    if (AnyWhere(fellows, [&](const TGroup& other) { return &other != &group && group.SharesGHQWith(other); }))
        bonus += 15;
    if (group.IsGHQStack()) bonus += 15;
    if (const TGroup* ghq = group.GetGHQGroup(); ghq && ghq->StartSubSpace == group.StartSubSpace) bonus += 5;
    return bonus;
}

} // namespace

int TRegionCmns::GiveGroupsTargets(int region, int weather, int day, int round, FirstCall first) {
    TTargeting targeting{*this, region, weather, day, round};
    targeting.Prepare();
    if (first == FirstCall::Yes)
        for (TGroup* group : targeting.Groups()) targeting.RollEvasion(*group);
    targeting.GiveTargets(Posture::Offensive);
    targeting.GiveTargets(Posture::Defensive);
    targeting.RouseTheAttacked();
    return targeting.TargetsGiven;
}

bool TRegionCmns::KeepsToItsWalls(const TGroup& group, int region) const {
    return group.IsSheltered() && !IsOffensive(group) && !HasTarget(group) &&
           !AnyWhere(GetItem(region).Groups, [&](const TGroup& other) {
               return other.HasSpecOrder(SpecialOrder::Assault) && IsEnemyOf(other, group.FactionUID);
           });
}

TGroup* TRegionCmns::GetTargetForGroup(TGroup& group, int region, int targetFactionUID) const {
    if (group.GetDisengageState() != DisengageState::NotChecked) {
        LogMsg({"TRegionCmns.GetTargetForGroup", "The group", group.UID, group.GetName(), "is not staying into battle"},
               Error);
        return nullptr;
    }

    TListGroups candidates;
    TGroup* lastResort = nullptr;
    for (const WallSide side : {WallSide::Outside, WallSide::Inside}) {
        for (TGroup* other : GetItem(region).Groups)
            if (other->FactionUID == targetFactionUID && IsOnSide(*other, side) && IsWithinReach(*other, group) &&
                (side == WallSide::Outside || group.HasSpecOrder(SpecialOrder::Assault)) &&
                (group.CountLineUnits() > 0 || HasTarget(*other)))
                candidates.push_back(other);
        if (TGroup* target = DrawWorthyTarget(*this, candidates, region)) return target;
        lastResort = DrawAmong(candidates, [](const TGroup& other) { return other.Count(); });
    }
    return lastResort;
}

TListGroups TRegionCmns::GetTargetingGroups(const TGroup& group, int region) const {
    return ListAttackers(GetItem(region), group, "TRegionCmns.GetTargetingGroups");
}

TGroup* TRegionCmns::GetTargetingGroup(const TGroup& group, int region) const {
    TListGroups attackers = ListAttackers(GetItem(region), group, "TRegionCmns.GetTargetingGroup");
    auto isGHQ = [](const TGroup* attacker) { return attacker->IsGHQStack(); };
    if (!std::all_of(attackers.begin(), attackers.end(), isGHQ)) std::erase_if(attackers, isGHQ);
    return attackers.empty() ? nullptr : attackers.at(Dice(CountOf(attackers)) - 1);
}

bool TRegionCmns::ReactToAttacker(TGroup& group, int region) {
    const TGroup* attacker = group.TargetGroupUID == NoUID ? GetTargetingGroup(group, region) : nullptr;
    if (attacker) group.SetTarget(*attacker);
    return attacker;
}

TListGroups TRegionCmns::GetGroupsTargetingFaction(int factionUID, int region) const {
    TListGroups attackers;
    for (const TGroup* group : GetItem(region).Groups)
        if (group->FactionUID == factionUID)
            for (TGroup* attacker : GetTargetingGroups(*group, region)) attackers.push_back(attacker);
    return attackers;
}

int TRegionCmns::GetTargetingLineValue(const TGroup& group, int region) const {
    return SumOver(GetTargetingGroups(group, region),
                   [](const TGroup& attacker) { return Round(1.5 * LineSize(attacker)); });
}

int TRegionCmns::GetStrengthTargetingFaction(int factionUID, int region) const {
    return SumOver(GetGroupsTargetingFaction(factionUID, region),
                   [&](const TGroup& group) { return IsOutOfItsElement(group, region) ? 0 : group.GetStrength(); });
}

int TRegionCmns::GetEngagedStrength(int factionUID, int region) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        const bool standsAside = !HasTarget(group) && (IsPassive(group) || group.IsSheltered());
        return group.FactionUID != factionUID || standsAside || IsOutOfItsElement(group, region) ? 0
                                                                                                 : group.GetStrength();
    });
}

int TRegionCmns::GetCommitChance(TGroup& group, int round) const {
    if (DelayedCommit == 0 || GameSim->IsTutorial) return 100;
    if (group.IsSupportOnly() && group.CountUnitsOfSubTypes({SubType::Artillery}) == 0) return 0;
    if (const ArrivalStatus arrival = group.GetArrivalStatus();
        arrival == ArrivalStatus::OverCrossing || arrival == ArrivalStatus::Landing)
        return 100;

    const int base = DelayedCommit == 1 ? 30 : DelayedCommit == 2 ? 20 : 10;
    const TListGroups& fellows = group.GetFaction()->Regions->At(group.StartSubSpace).Groups;
    const bool engaged = AnyWhere(fellows, HasTarget);
    int chance = base + 10 * round - (engaged ? 0 : 15);
    if (const TSubUnit* commander = group.GetCommander())
        chance += CommitBonusOfCommander(group, *commander, fellows, engaged);
    return std::max(chance, base);
}

std::vector<TFaction*> TRegionCmns::GetFactionsWithTargets(int region) const {
    std::vector<TFaction*> factions;
    for (const TGroup* group : GetItem(region).Groups)
        if (HasTarget(*group)) AddFactionOf(*group, factions);
    return factions;
}

void TRegionCmns::ResetNonOffensiveTargets() {
    for (const TRegionCmn* record : Items)
        for (TGroup* group : record->Groups)
            if (!IsOffensive(*group)) group->ClearTarget();
}

std::vector<int> TRegionCmns::GetRegionsInGunRange(int waters) const {
    std::vector<int> inRange;
    for (const TRegionLink& link : GetItem(waters).GetDef().Links) {
        const TRegionCmn* region = Fetch(link.UID);
        if (region && !region->IsBlocked() &&
            RegionDefs.GetCrossingType(waters, link.UID) != Terrain::GuardedStraitCrossing)
            inRange.push_back(link.UID);
    }
    return inRange;
}
