// The blows of an exchange: the chance to hit, the roll, and the damage that a hit does.
#include "combat/UExchange.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

void ScaleDamage(TDamage& damage, double percent) {
    damage.Hits = Round(damage.Hits * percent / 100);
    damage.Cohesion = Round(damage.Cohesion * percent / 100);
}

/// A plan's change of the hits done, and whose plan it is.
struct TPlanDamage {
    bool OfFirer;
    int TBattlePlanDef::* Field;
    const char* Trace;
};
using TPlanDamages = std::array<TPlanDamage, 4>;

constexpr TPlanDamages OnFire{{
    {true, &TBattlePlanDef::ModRangedHitDmg, "Attacker value with ModRangedHitDmg from Battleplan "},
    {false, &TBattlePlanDef::ModOppRangedHitDmg, "Attacker value with Defender ModOppRangedHitDmg from Battleplan "},
    {true, &TBattlePlanDef::ModRangedCohDmg, "Attacker value with ModRangedCohDmg from Battleplan "},
    {false, &TBattlePlanDef::ModOppRangedCohDmg, "Attacker value with Defender ModOppRangedCohDmg from Battleplan "},
}};
constexpr TPlanDamages OnAssault{{
    {true, &TBattlePlanDef::ModAssaultHitDmg, "Attacker value with ModAssaultHitDmg from Battleplan "},
    {false, &TBattlePlanDef::ModOppAssaultHitDmg, "Attacker value with Defender ModOppAssaultHitDmg from Battleplan "},
    {true, &TBattlePlanDef::ModAssaultCohDmg, "Attacker value with ModAssaultCohDmg from Battleplan "},
    {false, &TBattlePlanDef::ModOppAssaultCohDmg, "Attacker value with Defender ModOppAssaultCohDmg from Battleplan "},
}};
constexpr TPlanDamages OnCounterAssault{{
    {true, &TBattlePlanDef::ModOppAssaultHitDmg, "Defender value with Attacker ModOppAssaultHitDmg from Battleplan "},
    {false, &TBattlePlanDef::ModAssaultHitDmg, "Defender value with ModAssaultHitDmg from Battleplan "},
    {true, &TBattlePlanDef::ModOppAssaultCohDmg, "Defender value with Attacker ModOppAssaultCohDmg from Battleplan "},
    {false, &TBattlePlanDef::ModAssaultCohDmg, "Defender value with ModAssaultCohDmg from Battleplan "},
}};

} // namespace

// --- The chance to hit

void TExchange::CalcToHit() {
    if (!IsAssault()) {
        const int own = TRegionCmns::ROE_GetCombatCoeffOwn(Firer.Group, Setting.Round);
        const int opposing = TRegionCmns::ROE_GetCombatCoeffOpp(Receiver.Group, Setting.Round);
        Engine.Trace({"ToHitCoeff %:", cbtHitCoef, "ATK ROE %:", own, "DEF ROE %:", opposing});
        const double inTheOpen = own * (cbtHitCoef * Fire / 100) / 100 * opposing / 100;
        Firer.ToHit = std::max(cbtMinToHit, Round(CompoundPercent(cbtProtCoef, Round(Protection)) * inTheOpen / 100));
        Engine.Trace({"Attacker final To Hit (%): ", Firer.ToHit});
    } else if (Dice(10) > Firer.Quality) {
        CountFor(Firer.Faction, &Receiver.Faction, &TSideSummary::FailedQualityTests);
        Engine.Trace({"Attacker failed to assault (Quality check failed)"});
    } else {
        Firer.ToHit = AssaultToHit(Firer);
        if (Firer.ToHit > 0) Receiver.ToHit = AssaultToHit(Receiver);
    }
}

double TExchange::AssaultToHit(TSide& side) {
    const TSide& opponent = OpponentOf(side);
    const bool firer = IsFirer(side);
    const int own = TRegionCmns::ROE_GetCombatCoeffOwn(side.Group, Setting.Round);
    const int opposing = TRegionCmns::ROE_GetCombatCoeffOpp(opponent.Group, Setting.Round);
    constexpr const char *Assaulter = "Assaulter ROE %:", *CounterAssaulter = "C-Assaulter ROE %:";
    Engine.Trace({"AssaultCoeff %:", cbtAsltCoef, firer ? Assaulter : CounterAssaulter, own,
                  firer ? CounterAssaulter : Assaulter, opposing});

    double chance = own * (side.Quality * side.AssaultValue * cbtAsltCoef / 100) / 100 * opposing / 100;
    const bool outclassed = side.Quality < opponent.Quality;
    if (outclassed) chance = PercentStep(chance, cbtTQModifierForAssault);
    chance = std::max<double>(cbtMinToHit, chance);

    Sample(side, CombatSample::LowerQuality, outclassed);
    if (firer)
        Engine.Trace(
            {outclassed ? "Attacker assaulting, TQ low, reduced value (%): " : "Attacker assaulting, % chance: ",
             chance});
    else
        Engine.Trace({outclassed ? "Defender defending against assault, TQ low, reduced value (%): "
                                 : "Defender assaulting, % chance): ",
                      chance});
    return chance;
}

// --- The roll

void TExchange::Strike(TSide& striker) {
    if (striker.ToHit <= 0) return;
    const int roll = Dice(100);
    if (!IsFirer(striker) && rulCohesion) {
        const int spent = RandomRound(cbtCohSpentDEFAssault / 100.0);
        striker.Element.ChangeCohesion(-spent);
    }

    // Both are counted so that a high mean is good luck for whoever reads the summary.
    TFaction& opponent = OpponentOf(striker).Faction;
    striker.Faction.Battle.Summary->Own.DiceSum += 100 - roll;
    opponent.Battle.Summary->Enemy.DiceSum += roll;
    CountFor(striker.Faction, &opponent, &TSideSummary::DiceCount);
    Sample(striker, CombatSample::ToHit, Round(striker.ToHit));
    if (IsFirer(striker)) Sample(striker, CombatSample::HitRoll, roll);

    if (roll <= striker.ToHit)
        LandHit(striker, roll);
    else
        Engine.Trace({IsFirer(striker) ? "Attacker rolled a" : "Defender rolled a", roll, "and failed to hit"});
}

void TExchange::LandHit(TSide& striker, int roll) {
    TSide& victim = OpponentOf(striker);
    TSubUnit& target = victim.Element;
    if (IsFirer(striker))
        Cry(striker, 2, {BattleCry::Fire, BattleCry::Cheer, BattleCry::Advance});
    else
        Cry(striker, 20, {BattleCry::Repel});

    TDamage damage = BaseDamage(striker);
    ApplyPlansToDamage(striker, damage.Hits);
    const bool critical = Engine.RollHitQuality(Setting.Round, victim.Faction, target, damage);
    Sample(victim, CombatSample::CriticalHitTaken, critical);
    damage.Hits = WithShock(striker, damage.Hits);
    if (IsFirer(striker) && IsAssault()) Sample(victim, CombatSample::Charged, ChargeGoesHome());

    // What does not pierce armour only shakes the crew.
    if (!critical && target.HasAttribute("*ArmoredShip*") &&
        striker.Element.Penetration(Setting.Range) * (IsAssault() ? 2 : 1) < target.Protection())
        damage.Cohesion += std::exchange(damage.Hits, 0);

    ClampVar(damage.Hits, 0, target.Hits);
    ClampVar(damage.Cohesion, 0, target.GetEffectiveCohesion());
    target.SetHits(target.Hits - damage.Hits);
    if (rulCohesion) {
        damage.Cohesion = WithShock(striker, damage.Cohesion);
        target.ChangeCohesion(-damage.Cohesion);
    }

    BookHit(striker, damage);
    CheckSurrender(striker);
    RewardHit(striker);
    CheckRout(victim);
    LogHit(striker, roll);
}

// --- The damage

TDamage TExchange::BaseDamage(const TSide& striker) {
    const TSubUnit& element = striker.Element;
    const int range = Setting.Range;
    TDamage damage = IsAssault() ? TDamage{element.AsltDmgDone(range), element.AsltCohDone(range)}
                                 : TDamage{element.DmgDone(range), element.CohDone(range)};

    const bool firstAssault = Setting.Round == 0 || (Setting.Round == 1 && Engine.Battle.SkipFirstAssault);
    if (IsAssault() && IsFirer(striker) && firstAssault && striker.Model.FirstShockCoeff != 100) {
        damage.Cohesion = RandomRound(striker.Model.FirstShockCoeff * damage.Cohesion / 100.0);
        Engine.Trace({"Assaulter value first shock coefficient:", striker.Model.FirstShockCoeff});
    }
    if (striker.ToHit > 100) ScaleDamage(damage, striker.ToHit); // a chance beyond certainty is not lost
    return damage;
}

void TExchange::ApplyPlansToDamage(const TSide& striker, int& hits) {
    for (const TPlanDamage& change : !IsAssault() ? OnFire : IsFirer(striker) ? OnAssault : OnCounterAssault) {
        const int percent = (change.OfFirer ? Firer : Receiver).Planned(change.Field);
        if (percent == 0) continue;
        hits = ApplyPercent(hits, percent);
        Engine.Trace({change.Trace, hits});
    }
}

bool TExchange::ChargeGoesHome() const {
    return IsAssault() && Firer.Element.Battle.Charging && !Receiver.Element.Battle.CounterCharging;
}

/// A charge does more harm, and so does the square that breaks it.
int TExchange::WithShock(const TSide& striker, int damage) const {
    if (IsFirer(striker)) return ChargeGoesHome() ? RandomRound(cbtChargeDmgIncCoeff * damage / 100.0) : damage;
    return Receiver.Element.Battle.CounterCharging ? Round(cbtCounterChargeDmgIncCoeff * damage / 100.0) : damage;
}

bool TBattleEngine::RollHitQuality(int round, const TFaction& faction, const TSubUnit& hit, TDamage& damage) {
    if (hit.GetKind() != ForceKind::Naval) return false;
    const auto tell = [&](int event) { AddBattleEventOnce(event, round, faction, hit.GetName()); };

    // Either kind of luck can come twice.
    if (Dice(100) <= cbtChanceDumbHit) {
        const bool twice = Dice(100) <= cbtChanceDumbHit;
        if (twice)
            damage = {1, 1};
        else
            ScaleDamage(damage, cbtDamageDumbHit);
        tell(twice ? BattleEvent::DumbHit : BattleEvent::LightHit);
        return false;
    }
    if (Dice(100) > cbtChanceCriticalHit) return false;
    const bool twice = Dice(100) <= cbtChanceCriticalHit;
    ScaleDamage(damage, twice ? cbtDamageCriticalHit * cbtDamageCriticalHit / 100.0 : cbtDamageCriticalHit);
    tell(twice ? BattleEvent::DevastatingHit : BattleEvent::CriticalHit);
    return true;
}

// --- The books

void TExchange::BookHit(TSide& striker, const TDamage& damage) {
    TSide& victim = OpponentOf(striker);
    CountFor(victim.Faction, &striker.Faction,
             IsAssault() ? &TSideSummary::AssaultHitsTaken : &TSideSummary::FireHitsTaken, damage.Hits);
    CountMaterialLost(victim.Faction, striker.Faction, victim.Model, damage.Hits);

    const std::string& attributes = striker.Element.GetAttributes();
    striker.Faction.History->AddKillsByFamily(striker.Model.Family, damage.Hits);
    striker.Faction.History->AddKillsByAttribute(attributes, damage.Hits);
    victim.Faction.History->AddLossesByFamily(striker.Model.Family, damage.Hits);
    victim.Faction.History->AddLossesByAttribute(attributes, damage.Hits);

    Total(striker, TUnitTotal::HitsDone, damage.Hits);
    Total(striker, TUnitTotal::CohesionDone, damage.Cohesion);
    Total(victim, TUnitTotal::HitsReceived, damage.Hits);
    Total(victim, TUnitTotal::CohesionReceived, damage.Cohesion);
}

/// Routed troops with no way out give themselves up, the more readily the fewer they are.
void TExchange::CheckSurrender(TSide& striker) {
    constexpr int ResolvePerHit = 5;
    TSide& victim = OpponentOf(striker);
    const int hits = victim.Element.Hits;
    if (!victim.Group.Battle.Routed || !victim.Element.Battle.BattleOut || !victim.Unit.IsHalfOutOfBattle() ||
        Dice(100) <= hits * ResolvePerHit)
        return;

    CountSurrender(victim.Faction, victim.Element, striker.Faction, striker.Unit, Setting.Round);
    victim.Element.SetHits(0);
    Sample(striker, CombatSample::TakesSurrender, 1);
}

void TExchange::LogHit(const TSide& striker, int roll) {
    const TSubUnit &element = striker.Element, &target = OpponentOf(striker).Element;
    const bool firer = IsFirer(striker);
    const int range = Setting.Range;
    Engine.Log({firer ? "Attacker DmgDone:" : "Defender DmgDone:", element.DmgDone(range),
                "CohDone:", element.CohDone(range), "AsltDmgDone", element.AsltDmgDone(range),
                "AsltCohDone:", element.AsltCohDone(range)});
    Engine.Log({firer ? "Attacker ToHit: " : "Defender ToHit: ", FormatFixed(striker.ToHit, 2), "rolled a", roll,
                "scoring a hit", firer ? "Defender remaining Health&Cohesion" : "Attacker remaining Health&Cohesion",
                target.Hits, "/", target.GetEffectiveCohesion()});
}
