// What comes of a hit: experience, routs, and for an element that is destroyed its price, its worth and the blame.
#include "combat/UExchange.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "settings/USettings.h"

namespace {

/// What its destroyer learns from it.
int ExperienceWorth(const TSubUnit& element) {
    constexpr int LeadersShare = 10;
    const int worth = RandomRound(element.GetModel().GetPowerValue() * expXpGainCoeff / 100);
    return element.IsLeader() ? worth / LeadersShare : worth;
}

/// Credit or blame for the commander of the group, for his superior, and for the leader of the unit.
void CreditLeaders(const TUnit& unit, const TGroup& group, int points, const char* commanderRole,
                   const char* leaderRole) {
    const auto credit = [&](TSubUnit& leader, const char* role) {
        leader.AddExperience(points);
        leader.Turn.MeritPoints += points;
        TBattleEngine::Trace({role, leader.GetName(), points < 0 ? "has lost" : "gained", std::abs(points), "XPs"});
    };
    if (TSubUnit* commander = group.GetCommander()) {
        credit(*commander, commanderRole);
        const TGroup* ghq = rulHQtoGHQXP && commander->IsHQCommander() ? group.GetGHQGroup() : nullptr;
        if (TSubUnit* superior = ghq ? ghq->GetCommander() : nullptr) superior->Turn.MeritPoints += points;
    }
    if (TSubUnit* leader = unit.GetLeader()) credit(*leader, leaderRole);
}

/// In a petty war the irregulars are what counts.
int KillValueOf(const TModel& model, const TFaction& owner) {
    return model.SubType == SubType::Irregular && owner.Victory.PettyWar == 1 ? 2 * model.VPValue : model.VPValue;
}

} // namespace

void TBattleEngine::TransferSummaryPoints(TFaction& gainer, TFaction& loser, int amount) {
    constexpr int LossesPerPoint = 100;
    if (rulNationalMorale == 0 || !CanLoseMoreMorale(loser)) return;

    int& losses = loser.Battle.LossesTowardsMorale;
    for (losses += amount; losses >= LossesPerPoint && CanLoseMoreMorale(loser); losses -= LossesPerPoint) {
        CountFor(gainer, &loser, &TSideSummary::MoraleChange, 1);
        CountFor(loser, &gainer, &TSideSummary::MoraleChange, -1);
    }
}

// --- After a hit

void TExchange::RewardHit(TSide& striker) {
    TSide& victim = OpponentOf(striker);
    striker.Element.AddExperience(RandomRound(expXPGainWhenHittingH / 100.0));
    Engine.TransferSummaryPoints(striker.Faction, victim.Faction, victim.Model.VPValue);
}

/// An element that is down to half its hits may break.
void TExchange::CheckRout(TSide& victim) {
    constexpr int ReadinessPerPoint = 10, PointsPerTrench = 5, MostTrenches = 4;
    TSubUnit& element = victim.Element;
    if (!rulCohesion || element.Battle.BattleOut || element.Hits > element.MaxHits() / 2) return;

    // Both test on the receiver's ground, but only the receiver has its trenches.
    const bool assaulter = IsFirer(victim);
    const int points = Receiver.TerrainTQ.For(Receiver.Attacks) +
                       (assaulter ? 0 : PointsPerTrench * std::min(TrenchBonus, MostTrenches));
    if (element.PassesReadinessTest(ReadinessPerPoint * points)) return;

    element.Battle.BattleOut = true;
    CountFor(victim.Faction, &OpponentOf(victim).Faction, &TSideSummary::ElementsRouted);
    if (element.HasAttribute("*guard*")) {
        victim.Faction.UpdateCommitGuard(victim.Unit.StartSubSpace, 0, ForceCommit::Yes);
        Engine.Log({assaulter ? "Assaulter is routing and is a Guard Element!"
                              : "Receiver is routing and is a Guard Element!"});
    } else {
        Engine.Log({assaulter ? "Assaulter is routing" : "Receiver is routing"});
    }
    Cry(victim, assaulter ? 20 : 10, {BattleCry::Flee});
}

// --- After both blows

void TExchange::SettleDestroyed() {
    const int worth[] = {ExperienceWorth(Firer.Element), ExperienceWorth(Receiver.Element)};
    for (TSide* victim : {&Firer, &Receiver}) {
        if (!victim->Element.IsDestroyed()) continue;
        const int experience = worth[IsFirer(*victim) ? 0 : 1];
        const bool leader = victim->Element.IsLeader();
        TSide& victor = OpponentOf(*victim);

        if (!leader) BookDestroyed(*victim, experience);
        JudgeLeaders(*victim, experience);
        if (victor.Group.Posture == Posture::Offensive && !(leader && IsFirer(*victim)))
            Engine.ChangeRegionControl(victor.Group.StartSubSpace, victor.Faction, victim->Faction,
                                       Setting.Structure ? InStructure::Yes : InStructure::No);
    }
}

void TExchange::BookDestroyed(TSide& victim, int experience) {
    constexpr int MoraleWeight = 5; ///< of a destroyed element, against that of a hit on it
    TSide& victor = OpponentOf(victim);
    CountLoss(victim.Faction, victor.Faction, victim.Model.UID, Setting.Range);
    BookMaterialLost(victim);
    Engine.Log({IsFirer(victim) ? "Attacker is destroyed " : "Defender is destroyed"});

    victor.Element.AddExperience(experience);
    Engine.Trace(
        {IsFirer(victor) ? "Attacker has now" : "Defender has now", victor.Element.Experience, "experience points"});

    const int killValue = KillValueOf(victim.Model, victim.Faction);
    Engine.ChangeFactionValue(victor.Faction, killValue);
    CountFor(victor.Faction, &victim.Faction, &TSideSummary::KillValue, killValue);
    Engine.TransferSummaryPoints(victor.Faction, victim.Faction, MoraleWeight * victim.Model.VPValue);

    if (victim.Model.Family == Family::HeavyWarship) Tell(BattleEvent::MajorShipSunk, victim);
    Sample(victor, CombatSample::Kill, 1);
}

void TExchange::BookMaterialLost(TSide& victim) {
    constexpr int StragglersPercent = 33;
    TFaction &loser = victim.Faction, &victor = OpponentOf(victim).Faction;
    const TCosts cost = victim.Element.GetCosts();

    // A game without war supplies or conscripts counts a quarter of the price in their place.
    CountFor(loser, &victor, &TSideSummary::WarSupplyLost, aseWSUorSteelInDB ? cost.WSU : cost.Money / 4);
    CountFor(loser, &victor, &TSideSummary::ConscriptsLost, aseConscriptInDB ? cost.Conscripts : cost.Money / 4);

    // All that was paid for long ago. Only those who find their way back change the stocks, and stand in the books.
    if (!victim.Group.IsLand() || victim.Group.IsBesieged()) return;
    const int stragglers = cost.Conscripts * StragglersPercent / 100;
    loser.SetConscripts(loser.GetConscripts() + stragglers);
    loser.History->Record(Stat::ConscriptsTrickleBack, stragglers);
}

void TExchange::JudgeLeaders(TSide& victim, int experience) {
    const auto judge = [&](const TSide& side, int points) {
        if (IsFirer(victim)) {
            const char* role = IsFirer(side) ? "Attacking Leader" : "Defending Leader";
            CreditLeaders(side.Unit, side.Group, points, role, role);
        } else if (IsFirer(side)) {
            CreditLeaders(side.Unit, side.Group, points, "(group) Attacking Leader", "(unit) Attacking Leader");
        } else {
            CreditLeaders(side.Unit, side.Group, points, "(group) Defending Leader", "(unit) Defending Leader");
        }
    };
    judge(OpponentOf(victim), RandomRound(expXpGainCoeffLeaderKill * experience / 100.0));
    judge(victim, -RandomRound(expXpGainCoeffLeaderDie * experience / 100.0));
}
