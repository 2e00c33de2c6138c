// The course of an exchange, and what is settled before any value is worked out.
#include "combat/UExchange.h"

#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/structures/UStructures.h"

bool TBattleEngine::MakeDamage(TSubUnit& firer, TSubUnit& receiver, const TExchangeSetting& setting) {
    Log({" "});
    Log({"*** Start of action #", ++Battle.Actions, firer.UID, firer.GetName(), "vs", receiver.UID, receiver.GetName(),
         "***"});
    bool resolved = false;
    try {
        resolved = TExchange(*this, firer, receiver, setting).Resolve();
    } catch (const std::exception& failure) {
        LogMsg({"TBattleEngine.MakeDamage", "Exception caught:", failure.what(), "\n\rOpponents:", firer.UID,
                firer.GetName(), "vs.", receiver.UID, receiver.GetName()},
               Error);
    }
    Log({"*** End of action ***"});
    Log({" "});
    return resolved;
}

bool TExchange::Resolve() {
    ChoosePlans();
    CheckPresence();
    AssignRoles();
    PayAmmunition();
    SpendCohesion();
    GatherBonuses();
    if (!ReadGround()) return false;

    if (IsAssault()) {
        CalcQuality(Firer);
        CalcAssault();
        CalcQuality(Receiver);
        CalcCounterAssault();
    } else {
        CalcFire();
        CalcProtection();
    }
    ExposeReceiver();

    // Both chances are fixed before the first blow: even an element that is destroyed strikes back.
    CalcToHit();
    Strike(Firer);
    Strike(Receiver);
    SettleDestroyed();
    return true;
}

TExchange::TSide::TSide(TSubUnit& element)
    : Element(element), Model(element.GetModel()), Unit(Need(element.GetUnit(), "unit")),
      Group(Need(element.GetGroup(), "group")), Faction(Need(Group.GetFaction(), "faction")) {}

TExchange::TExchange(const TBattleEngine& engine, TSubUnit& firer, TSubUnit& receiver, const TExchangeSetting& setting)
    : Engine(engine), Setting(setting), Firer(firer), Receiver(receiver) {
    Need(setting.Terrain, "terrain");
}

// --- Preparations

void TExchange::ChoosePlans() {
    for (TSide* side : {&Firer, &Receiver}) side->Plan = Engine.Plans.GetFollowedPlan(Setting.Round, side->Element);

    const auto sizeOf = [&](const TSide& side) { return side.Unit.GetCombatSignature(Setting.Terrain, side.Plan); };
    for (TSide* side : {&Firer, &Receiver}) {
        if (side->Plan && side->Plan->BranchSmaller != NoUID &&
            side->Group.Battle.BattlePlan == PlanResult::Succeeded && sizeOf(*side) < sizeOf(OpponentOf(*side)))
            side->Plan = BattlePlanDefs.Get(side->Plan->BranchSmaller);
        if (FullDebug)
            Engine.Log({Concat(IsFirer(*side) ? "Attacker" : "Defender", " belong to a ",
                               side->Group.Posture == Posture::Offensive ? "attacking" : " defending", " group"),
                        "SubType:", GetSubTypeName(side->Model.SubType)});
    }
}

void TExchange::CheckPresence() const {
    const auto complain = [](const TGroup& group, const char* text) {
        for (LogChannel channel : {MainLog, BattleLog})
            LogMsg({"TBattleEngine.MakeDamage", "Erroneous logic: The group", group.UID, group.GetName(), text},
                   Critical, channel);
    };
    if (Firer.Group.GetDisengageState() == DisengageState::Retreated && Firer.Group.Posture == Posture::Offensive)
        complain(Firer.Group, "is in offensive posture but is not staying in battle");
    if (Receiver.Group.GetDisengageState() == DisengageState::Retreated)
        complain(Receiver.Group, "is being fired upon /assaulted but is flagged has having retreated from battle");
}

void TExchange::AssignRoles() {
    for (TSide* side : {&Firer, &Receiver}) {
        side->HoldsStructure = Setting.Structure && side->Faction.IsAllyOfUID(Setting.Structure->FactionUID);
        side->Attacks = side->Group.Posture == Posture::Offensive || (Setting.Structure && !side->HoldsStructure);
    }
}

void TExchange::PayAmmunition() {
    if (IsAssault()) return;
    TSubUnit& firer = Firer.Element;
    if (Engine.PaysForEachShot(Firer.Model)) firer.Battle.AmmoSpent = false;
    if (firer.Battle.AmmoSpent) return;

    const int need = firer.GetAmmoUsageRounded();
    if (need > firer.SupplyAmmo) return;
    firer.SupplyAmmo -= need;
    firer.Battle.AmmoSpent = true;
}

void TExchange::SpendCohesion() {
    if (rulCohesion) {
        Firer.Element.ChangeCohesion(-RandomRound((IsAssault() ? cbtCohSpentATKAssault : cbtCohSpentFire) / 100.0));
        if (const int points = Firer.Planned(&TBattlePlanDef::ModExtraCohCbt)) {
            Firer.Element.ChangeCohesion(points);
            Engine.Trace({"The group of the firing/assaulting unit has a BPL adjusting cohesion spending, value:",
                          Firer.Plan->UID, points});
        }
        if (const int points = Firer.Planned(&TBattlePlanDef::ModOppExtraCohCbt)) {
            Receiver.Element.ChangeCohesion(points);
            Engine.Trace(
                {"The group of the firing/assaulting unit has a BPL adjusting opponent cohesion spending, value:",
                 Firer.Plan->UID, points});
        }
    }
    for (const TSide* side : {&Firer, &Receiver})
        Sample(*side, CombatSample::Cohesion, side->Element.GetEffectiveCohesion());
}

void TExchange::GatherBonuses() {
    for (TSide* side : {&Firer, &Receiver}) {
        side->Bonuses = side->Group.GetBattleBonuses(Setting.Terrain->UID, side->Element, &OpponentOf(*side).Element);
        const TBattleBonusAbiDesc& bonuses = side->Bonuses;
        Engine.Trace({IsFirer(*side) ? "Leader Battle Bonus (attacker):" : "Leader Battle Bonus (receiver):",
                      "OffFire(%):", bonuses.Off, "DefFire(%):", bonuses.Def, "Assault(%):", bonuses.Aslt,
                      "TQ Bonus(pts):", bonuses.DiscTQ, "Prot Bonus(pts):", bonuses.Prot});
    }

    FirerHasTheWind = Firer.Model.Kind == ForceKind::Naval && Firer.Model.WindGauge &&
                      Firer.Group.Battle.WindGauge > Receiver.Group.Battle.WindGauge;
    if (FirerHasTheWind)
        Engine.Trace({"Ship", Firer.Element.GetName(), "has the wind gauge over", Receiver.Element.GetName()});
}

// --- Records

void TExchange::Sample(const TSide& side, int slot, int value) {
    side.Faction.Battle.Summary->Log.UpdateUnitCbtFlag(side.Unit, Setting.Round, TRecordSide::Own, slot, value);
    OpponentOf(side).Faction.Battle.Summary->Log.UpdateUnitCbtFlag(side.Unit, Setting.Round, TRecordSide::Enemy, slot,
                                                                   value);
}

void TExchange::Total(const TSide& side, TUnitTotal kind, int value) {
    CountForUnit(side.Faction, side.Unit, OpponentOf(side).Faction, Setting.Round, kind, value);
}

void TExchange::Tell(int event, const TSide& side) const {
    AddBattleEventOnce(event, Setting.Round, side.Faction, side.Element.GetName());
}

void TExchange::Cry(const TSide& side, int chance, std::initializer_list<int> cries) {
    const int cry = cries.begin()[ShowDice(CountOf(cries)) - 1];
    TBattleEngine::PlayUnitSound(side.Group.StartSubSpace, side.Element, chance, cry);
}

// --- Leadership

/// At each level of command only the better-led side gains, by as much as it is better.
double TBattleEngine::GetCommanderCoeff(const TSubUnit& element, const TSubUnit& opponent) {
    for (const TSubUnit* either : {&element, &opponent})
        if (either->IsLeader()) either->GetGroup()->CalcCommander();
    if (!element.GetGroup()->GetCommander() && !opponent.GetGroup()->GetCommander()) return 100;

    const auto groupRating = [](const TSubUnit& subject) {
        const int rating = subject.GetGroup()->GetCommandEfficiency();
        if (const TSubUnit* commander = subject.GetGroup()->GetCommander())
            Log({subject.GetName(), "- Commander: ", commander->GetName(), "Cmd Coeff. %:", rating});
        return rating;
    };
    const auto unitRating = [](const TSubUnit& subject) {
        const int rating = subject.GetUnit()->GetLeaderBonusPercent();
        if (const TSubUnit* leader = subject.GetUnit()->GetLeader())
            Log({subject.GetName(), "- Unit Commander: ", leader->GetName(), "Cmd Coeff. %:", rating});
        return rating;
    };
    const auto lead = [&](auto ratingOf) {
        const int own = ratingOf(element);
        return std::max(0, own - ratingOf(opponent));
    };

    int coeff = 100 + lead(groupRating);
    coeff += lead(unitRating);
    Log({"Battle effectiveness with leader rating:", Concat(coeff, ".00%")});
    return coeff;
}
