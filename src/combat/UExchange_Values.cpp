// The values that decide an exchange: fire against protection, or quality and assault against their like.
// Each starts from the element's own and passes a chain of modifiers, which FullDebug traces line by line.
#include "combat/UExchange.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/URepeats.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// What is left of a value, in percent.
constexpr int WithoutAmmo = 50, WithSupplyAtHand = 110, WithTheWind = 115, AtEasyTarget = 115;
constexpr int FireOnForcedMarch = 80, QualityOnForcedMarch = 85;
constexpr int FireIntoAmbush = 50, AssaultIntoAmbush = 25;
constexpr int AfterFailedRetreat = 80, WhenPassive = 90;

constexpr int AmbushProtection = 2;
constexpr int MiddlingTQ = 5, FirePercentPerTQ = 5;
constexpr int ReadinessPerTQ = 10;

void Set(double& value, double to, const char* trace) {
    value = to;
    TBattleEngine::Trace({trace, value});
}

void Scale(double& value, double percent, const char* trace) {
    Set(value, PercentStep(value, percent), trace);
}

/// These two say nothing when there is nothing to change.
void ScaleIfAny(double& value, double percent, const char* trace) {
    if (percent != 100) Scale(value, percent, trace);
}

void AddIfAny(double& value, int points, const char* trace) {
    if (points != 0) Set(value, value + points, trace);
}

/// The ground's effect on the quality of troops moves the point at which they count as shaken.
void ScaleByCohesion(double& value, const TSubUnit& element, int range, int terrainTQ, const char* trace) {
    if (rulCohesion) Scale(value, element.GetFireEfficiency(range, ReadinessPerTQ * terrainTQ), trace);
}

/// Its own wagons; for a garrison, any in the place.
bool HasSupplyTrain(const TGroup& group, const TRegion* view) {
    const auto carriesSupply = [](const TGroup* other) { return other->CountSupplySources() > 0; };
    if (!group.IsLand()) return false;
    return carriesSupply(&group) ||
           (group.IsSheltered() && view && std::any_of(view->Groups.begin(), view->Groups.end(), carriesSupply));
}

} // namespace

// --- Fire

void TExchange::CalcFire() {
    const TSubUnit& firer = Firer.Element;
    const TGroup& group = Firer.Group;
    const int range = Setting.Range;
    Set(Fire, Firer.Attacks ? firer.OffFire(range) : firer.DefFire(range), "Firer base fire: ");
    Scale(Fire, TerrainFire.For(Firer.Attacks), "Firer value with terrain: ");
    Scale(Fire, CommandCoeff(Firer), "Firer value with leader tactical rating: ");
    const int ability = Firer.Attacks ? Firer.Bonuses.Off : Firer.Bonuses.Def;
    ScaleIfAny(Fire, ability, "Firer value with leader battle ability: ");
    Sample(Firer, CombatSample::AbilityPercent, ability);

    const int quality = firer.TQ() + Firer.Bonuses.DiscTQ + Firer.TerrainTQ.For(group.Posture == Posture::Offensive);
    Scale(Fire, 100 + (quality - MiddlingTQ) * FirePercentPerTQ, "Firer value with TQ correction: ");
    ScaleByCohesion(Fire, firer, range, Firer.TerrainTQ.For(Firer.Attacks), "Firer value with cohesion: ");

    ApplyCircumstances();
    if (Firer.Model.SubType == SubType::Artillery && group.Posture != Posture::Offensive) FireFromEmplacements();
    ApplyAmbush(Fire, FireIntoAmbush, "Defenser is ambushing us, Firer value: ");
    Scale(Fire, firer.GetStrengthEfficiency(), "Firer value with penalty from losses: ");

    const bool easyTarget = Receiver.Group.Posture == Posture::Passive || Receiver.Element.Battle.BattleOut;
    if (easyTarget) Scale(Fire, AtEasyTarget, "Firer value with bonus from firing on passive posture target: ");
    Sample(Firer, CombatSample::EasyTarget, easyTarget);
    ApplyOvercrowding(Fire, Firer, "Firer value with penalty from being overcrowded ",
                      "Firer value with bonus from firing against overcrowded ");

    if (const int planned = Firer.Planned(&TBattlePlanDef::ModRangedToHit)) {
        Scale(Fire, 100 + planned, "Firer value with modifier from Battleplan ");
        Engine.Trace({"Battleplan and value", Firer.Plan->UID, planned});
    }
    if (IsReceiverOnBoats())
        Set(Fire, Fire + cbtHitModifierRiverMove, "Firer value with modifier coming from defender under River Move ");
    if (group.CbtToHitCoeff != 100) {
        Scale(Fire, group.CbtToHitCoeff, "Firer value with modifier from Regional Decision To Hit Coeff. ");
        Engine.Trace({"To Hit Coeff used:", group.CbtToHitCoeff});
    }
    Engine.Trace({"Firer final fire value: ", Fire});
}

/// The firer's supplies, fatigue and wind.
void TExchange::ApplyCircumstances() {
    const TSubUnit& firer = Firer.Element;
    const TGroup& group = Firer.Group;
    // A circumstance is noted in the log whether it holds or not, and told of when it does.
    const auto circumstance = [&](bool holds, int sample, int event, int percent, const char* trace) {
        Sample(Firer, sample, holds);
        if (!holds) return;
        Scale(Fire, percent, trace);
        Tell(event, Firer);
    };

    circumstance(!Firer.Unit.IsSupplied(), CombatSample::Unsupplied, BattleEvent::Unsupplied,
                 100 - firer.GetSupCbtPen(), "Lacking general supplies, Firer value: ");
    circumstance(!firer.Battle.AmmoSpent, CombatSample::OutOfAmmo, BattleEvent::OutofAmmo, WithoutAmmo,
                 "Lacking Ammos, Firer value: ");
    const TRegion* view = group.pStartRegion();
    const bool train = HasSupplyTrain(group, view);
    circumstance(train || (view && view->FindDepot()), CombatSample::SupplyAtHand, BattleEvent::DrawingAmmo,
                 WithSupplyAtHand,
                 train ? "Firer value with Supply Unit presence: " : "Firer value with Depot presence: ");
    circumstance(group.HasSpecOrder(SpecialOrder::ForcedMarch), CombatSample::ForceMarch, BattleEvent::ExhaustMarch,
                 FireOnForcedMarch, "Force Marching, Firer value: ");
    circumstance(FirerHasTheWind, CombatSample::WindGauge, BattleEvent::WindGauge, WithTheWind,
                 "NAVAL: Wind Gauge bonus, Firer value: ");
}

/// Every level of their trenches gives guns as much as a point of protection would take from them.
void TExchange::FireFromEmplacements() {
    for (int level = 0; level < Repeats(Firer.Group.Entrenchment); ++level) Fire = Fire * (200 - cbtProtCoef) / 100;
    Scale(Fire, 100, "Artillery trench bonus, Firer value: ");
    Tell(BattleEvent::PrePosArty, Firer);
    Sample(Firer, CombatSample::ArtilleryDugIn, 1);
}

bool TExchange::IsReceiverOnBoats() const {
    return Receiver.Group.HasSpecOrder(SpecialOrder::RiverTransport) && Receiver.Element.IsGroundClass() &&
           RegionDefs.IsNavigableWater(Receiver.Group.StartSubSpace, Setting.Weather);
}

void TExchange::CalcProtection() {
    Set(Protection, Receiver.Element.Protection(), "Receiver base protection: ");
    Set(Protection, Protection + TerrainProtection.For(Receiver.Attacks), "Receiver protection with terrain: ");
    Set(Protection, Protection + TrenchBonus, "Receiver protection with entrenchment: ");
    AddIfAny(Protection, Receiver.Bonuses.Prot, "Receiver protection with leader battle ability: ");
    if (IsAmbushed()) AddIfAny(Protection, AmbushProtection, "Defenser is ambushing , Protection with Ambush bonus: ");

    if (const int penetration = mdlAdvCbtDataSet ? Firer.Element.Penetration(Setting.Range) : 0; penetration > 0) {
        Protection -= penetration;
        Engine.Trace({"Receiver with Penetration penalty from attacker: ", Protection, "Penetration:", penetration});
    }
    AddIfAny(Protection, Firer.Planned(&TBattlePlanDef::ModOppProtModifier),
             "Assaulter value modifies defender protection from Battleplan ");
    AddIfAny(Protection, Receiver.Planned(&TBattlePlanDef::ModProtModifier),
             "Defender value modifies own's protection from Battleplan ");
    Engine.Trace({"Receiver final Prot value: ", Protection});
}

// --- Assault

void TExchange::CalcQuality(TSide& side) {
    struct TTraces {
        const char *Base, *Terrain, *Leader, *Unsupplied, *ForcedMarch, *Final;
    };
    static constexpr TTraces OfFirer{"Assaulter base  + BB-abi TQ: ",
                                     "Assaulter TQ with terrain: ",
                                     "Assaulter value with leader tactical rating: ",
                                     "Lacking general supplies, Assaulter value: ",
                                     "Force Marching, Assaulter value: ",
                                     "Assaulter final TQ value: "};
    static constexpr TTraces OfReceiver{"Receiver base  + BB-abi TQ: ",
                                        "Receiver TQ with terrain: ",
                                        "Receiver TQ with leader tactical rating: ",
                                        "Lacking general supplies, Receiver value: ",
                                        "Force Marching, Reicever value: ",
                                        "Receiver final TQ value: "};
    const TTraces& traces = IsFirer(side) ? OfFirer : OfReceiver;
    double& quality = side.Quality;
    const auto circumstance = [&](bool holds, int sample, int event, int percent, const char* trace) {
        Sample(side, sample, holds);
        if (!holds) return;
        Scale(quality, percent, trace);
        if (IsFirer(side)) Tell(event, side);
    };

    Set(quality, side.Element.TQ() + side.Bonuses.DiscTQ, traces.Base);
    Set(quality, quality + side.TerrainTQ.For(side.Attacks), traces.Terrain);
    ScaleIfAny(quality, CommandCoeff(side), traces.Leader);
    circumstance(!side.Unit.IsSupplied(), CombatSample::Unsupplied, BattleEvent::Unsupplied,
                 100 - side.Element.GetSupCbtPen(), traces.Unsupplied);
    circumstance(side.Group.HasSpecOrder(SpecialOrder::ForcedMarch), CombatSample::ForceMarch,
                 BattleEvent::ExhaustMarch, QualityOnForcedMarch, traces.ForcedMarch);
    Engine.Trace({traces.Final, quality});
}

void TExchange::CalcAssault() {
    const TSubUnit& firer = Firer.Element;
    double& assault = Firer.AssaultValue;

    Set(assault, firer.Assault(AssaultRole::Attack), "Assaulter base value : ");
    AddIfAny(assault, TrenchPenalty, "Assaulter Assault with entrench penalty from defender: ");
    ScaleByCohesion(assault, firer, Setting.Range, Firer.TerrainTQ.For(Firer.Attacks),
                    "Assaulter value with cohesion: ");
    ApplyAssaultAbility(Firer, "Assaulter value with leader battle ability: ");
    ApplyAmbush(assault, AssaultIntoAmbush, "Defenser is ambushing us, Assaulter value: ");
    Scale(assault, firer.GetStrengthEfficiency(), "Assaulter value with penalty from losses: ");
    ApplyOvercrowding(assault, Firer, "Assaulter value with penalty from being overcrowded ",
                      "Assaulter value with bonus from assaulting against overcrowded ");
    ScaleIfAny(assault, 100 + Firer.Planned(&TBattlePlanDef::ModAssault),
               "Assaulter value with modifier from Battleplan ");
    ScaleIfAny(assault, Firer.Group.CbtToHitCoeff,
               "Assaulter value with modifier from Regional Decision To Hit Coeff. ");
    Engine.Trace({"Assaulter final Assault value: ", assault});
}

void TExchange::CalcCounterAssault() {
    const TSubUnit& receiver = Receiver.Element;
    double& assault = Receiver.AssaultValue;

    assault = receiver.Assault(AssaultRole::Defence);
    TryCountercharge();
    // Here it is the firer's role that chooses the receiver's table.
    ScaleByCohesion(assault, receiver, Setting.Range, Receiver.TerrainTQ.For(Firer.Attacks),
                    "Receiver value with cohesion: ");
    ApplyAssaultAbility(Receiver, "Receiver value with leader battle ability: ");
    Scale(assault, receiver.GetStrengthEfficiency(), "Receiver value with penalty from losses: ");
    ApplyOvercrowding(assault, Receiver, "Receiver value with penalty from being overcrowded ",
                      "Receiver value with bonus from counter-assaulting against overcrowded ");
    ScaleIfAny(assault, 100 + Receiver.Planned(&TBattlePlanDef::ModAssault),
               "Assaulted value with modifier from Battleplan ");
    Engine.Trace({"Receiver final Assault value: ", assault});
}

void TExchange::ApplyAssaultAbility(TSide& side, const char* trace) {
    if (side.Bonuses.Aslt == 100) return;
    Scale(side.AssaultValue, side.Bonuses.Aslt, trace);
    Sample(side, CombatSample::AbilityPercent, side.Bonuses.Aslt);
}

/// Steady, well-led troops meet a charge in a square.
void TExchange::TryCountercharge() {
    constexpr int Die = 20, CryChance = 30;
    TSubUnit& receiver = Receiver.Element;
    receiver.Battle.CounterCharging = false;
    if (!Firer.Element.Battle.Charging || !receiver.HasAttribute("*countercharge*")) return;

    int steadiness = receiver.TQ() + Receiver.Bonuses.CChargeMod;
    if (const TSubUnit* leader = Receiver.Unit.GetLeader())
        steadiness += leader->DefensiveRating();
    else if (const TSubUnit* commander = Receiver.Group.GetCommander())
        steadiness += Round(commander->DefensiveRating() / 2.0);

    const bool formed = Dice(Die) <= Round(steadiness * receiver.GetCohesionPercent() / 100.0);
    receiver.Battle.CounterCharging = formed;
    if (formed) Cry(Receiver, CryChance, {BattleCry::Stand, BattleCry::FormSquare});
    Engine.Trace({"Countercharge", receiver.GetName(), formed ? "is forming square." : "failed forming square."});
    Sample(Receiver, CombatSample::Countercharge, formed);
}

// --- Both

/// Troops that have their backs turned, or no will to fight, are easier to hurt.
void TExchange::ExposeReceiver() {
    const TGroup& group = Receiver.Group;
    const bool caught = group.GetDisengageState() == DisengageState::FailedToRetreat;
    if (!caught && (group.Posture != Posture::Passive || group.IsSheltered())) return;

    const int percent = caught ? AfterFailedRetreat : WhenPassive;
    Protection = Protection > 0 ? PercentStep(Protection, percent) : Round(Protection / percent * 100 * 100) / 100.0;
    Receiver.Quality = PercentStep(Receiver.Quality, percent);
    Engine.Trace({caught ? "Defender get a prot and TQ penalty for failed retreat"
                         : "Defender get a prot and TQ penalty for being in passive posture"});
    Engine.Trace({"Receiver adjusted Prot: ", Protection});
    if (IsAssault()) Engine.Trace({"Receiver adjusted TQ: ", Receiver.Quality});
}

double TExchange::CommandCoeff(TSide& side) {
    const double coeff = Engine.GetCommanderCoeff(side.Element, OpponentOf(side).Element);
    Sample(side, CombatSample::CommandCoeff, Round(coeff));
    return coeff;
}

bool TExchange::IsAmbushed() const {
    return Receiver.Group.HasSpecOrder(SpecialOrder::Ambush) &&
           Receiver.Group.Battle.Surprise > Firer.Group.Battle.BattleValue;
}

void TExchange::ApplyAmbush(double& value, int percent, const char* trace) {
    Sample(Firer, CombatSample::Ambushed, IsAmbushed());
    if (!IsAmbushed()) return;
    Scale(value, percent, trace);
    AddBattleEventOnce(BattleEvent::Ambushing, Setting.Round, Receiver.Faction, Receiver.Group.GetName());
}

/// A garrison that is too large for its walls is in its own way, and hard to miss.
void TExchange::ApplyOvercrowding(double& value, const TSide& side, const char* crowdedText,
                                  const char* againstCrowdText) {
    const bool inside = side.Group.IsSheltered();
    if (!inside && !OpponentOf(side).Group.IsSheltered()) return;
    const double percent =
        TRegionCmns::GetSiegeRatioCoeff(Setting.GarrisonStrength, Setting.Structure,
                                        inside ? TRegionCmns::Firing::Garrison : TRegionCmns::Firing::Besiegers,
                                        IsAssault() ? TRegionCmns::InAssault::Yes : TRegionCmns::InAssault::No);
    Scale(value, percent, inside ? crowdedText : againstCrowdText);
}
