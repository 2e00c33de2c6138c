// What a faction decides during a battle: whether its side stays, and when its guard goes in.
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

bool IsEngaged(const TGroup* group) {
    return group->TargetFactionUID != NoUID;
}

int HitsInflictedBy(const TFaction& faction) {
    return faction.Battle.Summary->Enemy.HitsTaken();
}

/// Success makes a side look stronger than it is, up to twice as strong.
int Emboldened(int power, int hitsInflicted) {
    return power + std::min(2 * hitsInflicted, power);
}

/// A side weighing whether to stay for one more round.
class TCouncilOfWar {
public:
    TCouncilOfWar(TFaction& faction, int regionUID, int round)
        : Faction(faction), RegionUID(regionUID), Round(round), Groups(GroupsOf(faction, regionUID)),
          Chief(GameSim->Regions->GetBestLeaderInRegion(faction, regionUID, Relation::Self)) {
        std::copy_if(Groups.begin(), Groups.end(), std::back_inserter(Engaged), IsEngaged);
        for (const TFaction* other : GameSim->Regions->GetFactionsWithTargets(regionUID))
            if (faction.IsEnemyOf(other)) HitsTaken += HitsInflictedBy(*other);
    }

    TCombatStance Decide() {
        const TRegionCmns& regions = *GameSim->Regions;
        const int own = Emboldened(regions.GetEngagedStrength(Faction.UID, RegionUID), HitsInflictedBy(Faction));
        const int enemy = Emboldened(regions.GetStrengthTargetingFaction(Faction.UID, RegionUID), HitsTaken);
        if (own < 0 || enemy < 0) {
            for (LogChannel channel : {BattleLog, MainLog})
                LogMsg({"TFaction.CheckCombatStance: Erroneous logic, FacPower", own, "OppPower:", enemy}, Critical,
                       channel);
            return TCombatStance::Stay;
        }
        if (own == 0) return Concluding(TCombatStance::Retreat, {"Retreating from this battle (we are at 0 power)."});
        if (enemy == 0)
            return Concluding(TCombatStance::Stay, {"No need to retreat from this battle (enemy at 0 power)."});
        if (rulCohesion && Breaks()) return TCombatStance::Routed;
        if (HasLostTooMuch()) return TCombatStance::AutoRetreat;
        if (enemy <= own)
            return Concluding(TCombatStance::Stay, {"Preliminary test: No need to retreat from this battle: OppPower:",
                                                    enemy, "FacPower:", own, "."});

        const int chance = RetreatChance(100.0 * enemy / own);
        const int roll = Dice(100);
        LogBattle({"Dice rolled:", roll});
        if (chance > roll) return Concluding(TCombatStance::Retreat, {"=> We will try to retreat"});
        LogBattle({"=> We want to stay in battle"});
        RecallOneRetreat();
        return TCombatStance::Stay;
    }

private:
    static TCombatStance Concluding(TCombatStance stance, LogValues reason) {
        LogBattle(reason);
        return stance;
    }

    /// The mean of a value over the engaged groups, each counting by its strength.
    template <class Value>
    double MeanByStrength(Value value) const {
        double sum = 0;
        int strength = 0;
        for (const TGroup* group : Engaged) {
            sum += value(*group, group->GetStrength());
            strength += group->GetStrength();
        }
        return sum / std::max(1, strength);
    }

    int ShelteredPercent() const {
        return ::Round(
            MeanByStrength([](const TGroup& group, int strength) { return group.IsSheltered() ? 100 * strength : 0; }));
    }

    /// In percent, by the rules of engagement of its commander; where nobody commands, by those of each force.
    int OrderedWill() const {
        if (!rulROE) return 100;
        if (Chief) return TRegionCmns::ROE_GetRetreatWill(*Chief->GetGroup(), Round);
        return ::Round(MeanByStrength([&](const TGroup& group, int strength) {
            return double(strength) * TRegionCmns::ROE_GetRetreatWill(group, Round);
        }));
    }

    /// The side routs when more than half of it does.
    bool Breaks() {
        int size = 0, routing = 0;
        for (TGroup* group : Groups) {
            const int weight = std::max(1, group->CountLineUnits(CountUnitsBy::Size));
            if (IsEngaged(group) && !group->KeepsFighting()) {
                group->Battle.Routed = true;
                LogBattle({"Stack:", group->UID, group->GetName(), "is routing"});
            }
            size += weight;
            if (group->Battle.Routed) routing += weight;
        }
        if (routing <= size / 2) return false;

        LogBattle({"Side:", Faction.UID, Faction.GetName(), "is routing!"});
        if (!Engaged.empty()) Engaged.front()->Battle.Routed = true;
        Faction.Battle.Routed = true;
        return true;
    }

    bool HasLostTooMuch() const {
        int hitsLeft = 0;
        double cohesionSum = 0;
        for (const TGroup* group : Groups) {
            const int line = group->GetTotalHits(SkipSupport::Yes);
            const int hits = line + ::Round((group->GetTotalHits() - line) * cbtSupportCoeffAutoRet / 100.0);
            hitsLeft += hits;
            cohesionSum += group->GetCohesionPercent() * hits;
        }
        const int cohesion = ::Round(cohesionSum / std::max(1, hitsLeft));

        int hitsFelt = ::Round(HitsTaken * OrderedWill() / 100.0);
        if (Chief) hitsFelt = ::Round(hitsFelt * Chief->GetGroup()->CbtRetPercCoeff / 100.0);
        if (hitsFelt <= (cbtCohBonusrAutoRetCoeff + cohesion) * hitsLeft / 100.0 * cbtBasePercentAutoRet / 100)
            return false;

        if (ShelteredPercent() >= 100) {
            LogBattle({"Auto retreat deactivated, everyone in CS."});
            return false;
        }
        LogBattle({"Auto retreat triggered, TotalHits remaining: ", hitsLeft, "Avg Cohesion%: ", cohesion,
                   "Base AutoRet%: ", cbtBasePercentAutoRet, "Hits taken: ", hitsFelt});
        if (Chief)
            LogBattle({"Auto retreat: Hits received altered by the CiC's ROE retreat will", Chief->UID,
                       Chief->GetName(), OrderedWill()});
        return true;
    }

    /// In percent. Walls lessen it, empty pouches raise it.
    int RetreatWill() const {
        const int sheltered = ShelteredPercent();
        int will = ::Round(OrderedWill() * (100 - sheltered) / 100.0);
        LogBattle({"InCS %:", sheltered, "New Retreat Will %:", will});

        const int ammo = std::max(1, ::Round(MeanByStrength([](const TGroup& group, int strength) {
                                      return 100 * ::Round(group.GetSupplyPercent(SupplyType::Ammo) * strength / 100.0);
                                  })));
        will = ::Round(will * 100.0 / ammo);
        LogBattle({"Ammo %:", ammo, "New Retreat Will %:", will});
        return will;
    }

    int RetreatChance(double enemyPercent) const {
        const int will = RetreatWill();
        const int trench =
            ::Round(MeanByStrength([](const TGroup& group, int strength) { return group.Entrenchment * strength; }));
        LogBattle({"Weighted average of Trench levels:", trench});

        int chance =
            std::min(100, RandomRound(CompoundPercent(cbtRetreatEntrenchWillMod, trench) * (enemyPercent - 100) / 100));
        chance = std::min(100, RandomRound(will * chance / 100.0));

        const auto allEngaged = [&](auto test) { return std::all_of(Engaged.begin(), Engaged.end(), test); };
        // An ambush strikes once and is gone.
        if (allEngaged([](const TGroup* group) { return group->HasSpecOrder(SpecialOrder::Ambush); }))
            chance = Round == 0 ? 0 : 100;
        if (allEngaged([](const TGroup* group) { return group->Posture == Posture::Passive; }))
            chance = std::min(2 * chance, 100);
        LogBattle({"Power of opponents compared to us:", FormatFixed(enemyPercent, 2), "%",
                   "Base Retreat Will:", FormatFixed(chance, 2), "%"});
        return chance;
    }

    /// A group that had failed to get away turns round again.
    void RecallOneRetreat() {
        for (TGroup* group : Groups) {
            if (group->GetDisengageState() != DisengageState::FailedToRetreat || group->Battle.Routed) continue;
            group->Battle.RetreatChecked = false;
            group->Disengage = NoUID;
            group->SetPosture(Posture::Defensive);
            return LogBattle({group->GetName(), "is no longer willing to retreat, switching to Defensive posture"});
        }
    }

    TFaction& Faction;
    const int RegionUID, Round;
    const TListGroups Groups;
    TListGroups Engaged;
    const TSubUnit* const Chief;
    int HitsTaken = 0;
};

/// The parameters of an ability of the kind Guard. The first four are two pairs of routing percentages, own and the
/// enemy's; the guard is held back when both of either pair are reached.
namespace GuardParam {
enum : int { FirstPair = 0, SecondPair = 2, RoundsHeld = 4, Weight, CohesionWhileHeld, CohesionOnceIn, MostElements };
}

const TAbiDef* GuardAbilityIn(const TFaction& faction, int regionUID) {
    const TRegion* view = faction.Regions->Find(regionUID);
    const TSubUnit* leader = view ? view->FindSubUnitInGroups(ForceKind::Land) : nullptr;
    if (!leader || !leader->GetGroup()->HasEntriesAt(AbilityKind::Guard)) return nullptr;
    const TAbiSubU* ability = leader->GetBestAbility(Appliance::Leader, AbilityKind::Guard);
    return ability ? ability->Def : nullptr;
}

void AllowOnceMore(std::string_view eventName) {
    constexpr int Unlimited = -999;
    TEventState* state = GameSim->EventStates->FindByName(eventName);
    if (!state) {
        GameSim->EventStates->Add({.Name = std::string(eventName), .MaxOccurs = 1});
    } else if (state->MaxOccurs >= state->Occurences && state->MaxOccurs != Unlimited) {
        ++state->MaxOccurs;
        if (FullDebug)
            THost::Log({"TFaction.TriggerRulesOnAttack", eventName, "max occurences now at", state->MaxOccurs,
                        "currently at:", state->Occurences});
    }
}

} // namespace

TCombatStance TFaction::CheckCombatStance(int regionUID, int round) {
    if (round >= sysDebugAlwaysWantRetreat) return TCombatStance::Retreat;
    if (!RetreatRule || (GameSim->IsTutorial && round == 0)) return TCombatStance::Stay;

    LogBattle(
        {"Checking combat stance for", GetName(), "in region", regionUID, GameSim->Regions->GetItem(regionUID).Name});
    const TCombatStance stance = TCouncilOfWar(*this, regionUID, round).Decide();
    if (stance != TCombatStance::Stay) NoteRetreatDecision(regionUID);
    return stance;
}

void TFaction::NoteRetreatDecision(int regionUID) {
    ++Battle.Summary->Own.RetreatDecisions;
    std::vector<TFaction*> told;
    for (const TGroup* group : GroupsOf(*this, regionUID)) {
        TFaction* opponent = group->GetFightAgainstFaction();
        if (!opponent || Contains(told, opponent)) continue;
        ++opponent->Battle.Summary->Enemy.RetreatDecisions;
        told.push_back(opponent);
    }
}

TCommitState TFaction::CheckCommitGuard(int regionUID) {
    if (Battle.CommitState != TCommitState::Unchecked) {
        LogMsg({"TFaction.CheckCommitGuard", "Unexpected value to Faction commit", GetName(), regionUID,
                Battle.CommitState},
               Error);
        return TCommitState::Unchecked;
    }
    const TAbiDef* ability = GuardAbilityIn(*this, regionUID);
    if (!ability) return TCommitState::Unchecked;

    int guards = 0;
    for (const TGroup* group : GroupsOf(*this, regionUID))
        if (IsEngaged(group)) guards += group->CountElementsMatching("*guard*");
    if (guards > ability->GetParam(GuardParam::MostElements)) return TCommitState::Unchecked;

    const int ownRouting = GameSim->Regions->GetRoutingPercent(*this, regionUID, Relation::Self);
    const int enemyRouting = GameSim->Regions->GetRoutingPercent(*this, regionUID, Relation::Enemy);
    const auto reached = [&](int pair) {
        return ownRouting >= ability->GetParam(pair) && enemyRouting >= ability->GetParam(pair + 1);
    };
    if (!reached(GuardParam::FirstPair) && !reached(GuardParam::SecondPair)) return TCommitState::Unchecked;

    Battle.RoundsHeld = 0;
    Battle.CohesionMod = ability->GetParam(GuardParam::CohesionWhileHeld);
    Battle.GuardWeight = ability->GetParam(GuardParam::Weight);
    return TCommitState::HeldBack;
}

void TFaction::UpdateCommitGuard(int regionUID, int rounds, ForceCommit force) {
    if (Battle.CommitState != TCommitState::HeldBack) return;
    Battle.RoundsHeld += rounds;

    const TAbiDef* ability = GuardAbilityIn(*this, regionUID);
    if (ability && force == ForceCommit::No && Battle.RoundsHeld <= ability->GetParam(GuardParam::RoundsHeld)) return;
    // When the leader who held them back is gone, the confidence that he gave turns into twice as much dismay.
    Battle.CohesionMod = ability ? ability->GetParam(GuardParam::CohesionOnceIn) : -2 * Battle.CohesionMod;
    Battle.CommitState = TCommitState::Committed;
}

void TFaction::TriggerRulesOnAttack(int regionUID) {
    if (!GameSim->Host->Hosting)
        return LogMsg({"TFaction.TriggerRulesOnAttack", "This function must only be called while hosting."}, Error);

    const Lines& rules = Military.OnAttackRecords;
    for (int line = 0; line + 1 < CountOf(rules); ++line) {
        const std::optional<int> areaUID = ParseInt(rules[line]);
        if (!areaUID) continue;
        const std::string& eventName = rules[++line];
        if (Areas.IsArea(*areaUID) && Areas.RegionInList(*areaUID, regionUID)) AllowOnceMore(eventName);
    }
}
