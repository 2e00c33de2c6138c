// An element's combat, detection and endurance values: the model's, changed by abilities, commanders-in-chief, the
// faction's modifiers, experience and cohesion.
#include "forces/UForceRules.h"

namespace {

constexpr int NoModifier = -1;

/// Where a value that depends on the range is read, and which modifiers change it.
struct TBandedValue {
    int TRangeBandValues::* InBand;
    int TModel::* Plain;
    int LongModifier, MediumModifier, ShortModifier, CloseModifier;

    int ModifierFor(int band) const {
        switch (band) {
        case RangeBand::Long: return LongModifier;
        case RangeBand::Medium: return MediumModifier;
        case RangeBand::Short: return ShortModifier;
        default: return CloseModifier;
        }
    }
};

using Band = TRangeBandValues;
using namespace Modifier;
constexpr TBandedValue OffFireValue{&Band::Fire,   &TModel::OffFire, OffFireLong,
                                    OffFireMedium, OffFireShort,     OffFireClose};
constexpr TBandedValue DefFireValue{&Band::Defence, &TModel::DefFire, DefFireLong,
                                    DefFireMedium,  DefFireShort,     DefFireClose};
constexpr TBandedValue InitiativeValue{&Band::Initiative, &TModel::Initiative, InitiativeLong,
                                       InitiativeMedium,  InitiativeShort,     InitiativeClose};
constexpr TBandedValue RangeValue{&Band::Range, &TModel::Range, RangeLong, RangeMedium, RangeShort, NoModifier};
constexpr TBandedValue ROFValue{&Band::ROF, &TModel::ROF, ROFLong, ROFMedium, ROFShort, ROFClose};
constexpr TBandedValue PenetrationValue{&Band::Penetration, &TModel::Penetration, PenetrationLong,
                                        PenetrationMedium,  PenetrationShort,     PenetrationClose};
constexpr TBandedValue DmgDoneValue{&Band::DmgDone, &TModel::DmgDone, DamageLong,
                                    DamageMedium,   DamageShort,      DamageClose};
constexpr TBandedValue CohDoneValue{&Band::CohDone,  &TModel::CohDone, CohDamageLong,
                                    CohDamageMedium, CohDamageShort,   CohDamageClose};

/// An element with its model and its faction, which are found once for several values.
class TFighter {
public:
    TFighter(const TSubUnit& element) : Element(element), Model(element.GetModel()), Faction(element.GetFaction()) {}

    int GetModifier(int modifier) const { return Faction ? Faction->FM_GetFacModValue(modifier, Model.Family) : 0; }
    int Change(int value, int modifier) const {
        const int percent = GetModifier(modifier);
        return percent == 0 ? value : ApplyPercent(value, percent);
    }
    bool HasCommandersInChief() const { return Faction && !Faction->Military.CommanderMods.empty(); }
    bool IsAtHome() const { return HasHome && Element.IsInHomeArea(Element.GetRegionUID()); }
    bool IsAbroad() const { return HasHome && Element.IsOutsideHomeArea(); }

    const TSubUnit& Element;
    const TModel& Model;
    const TFaction* const Faction;

private:
    const bool HasHome = Element.GetHomeArea() != NoUID;
};

int BandOf(const TSubUnit& element, int range) {
    return mdlAdvCbtDataSet && range >= 0 ? element.GetRangeKind(range) : range;
}

int ModelValue(const TModel& model, const TBandedValue& value, int band) {
    return mdlAdvCbtDataSet ? model.GetBand(band).*value.InBand : model.*value.Plain;
}

int WithBandModifier(const TFighter& fighter, const TBandedValue& value, int band, int amount) {
    const int modifier = value.ModifierFor(band);
    return modifier == NoModifier ? amount : fighter.Change(amount, modifier);
}

int ValueAt(const TFighter& fighter, const TBandedValue& value, int range) {
    const int band = BandOf(fighter.Element, range);
    return WithBandModifier(fighter, value, band, ModelValue(fighter.Model, value, band));
}

int OffFireOf(const TFighter& fighter, int range) {
    return ValueAt(fighter, OffFireValue, range) + fighter.Element.GetExperienceTerm(expGainPtsOffFire);
}

int DefFireOf(const TFighter& fighter, int range) {
    return ValueAt(fighter, DefFireValue, range) + fighter.Element.GetExperienceTerm(expGainPtsDefFire);
}

int RangeOf(const TFighter& fighter, int range) {
    const int band = BandOf(fighter.Element, range);
    int value = ModelValue(fighter.Model, RangeValue, band);
    if (!mdlAdvCbtDataSet) value = fighter.Change(value, Modifier::RangeMedium);
    return WithBandModifier(fighter, RangeValue, band, value) + fighter.Element.GetExperienceTerm(expGainPtsRange);
}

int AssaultOf(const TFighter& fighter, AssaultRole role) {
    const TBandedValue& fire = role == AssaultRole::Attack ? OffFireValue : DefFireValue;
    const int value = mdlAdvCbtDataSet ? ModelValue(fighter.Model, fire, RangeBand::Close) : fighter.Model.Assault;
    return fighter.Change(value + fighter.Element.GetExperienceLevel() / 2, fire.CloseModifier) +
           fighter.Element.GetExperienceTerm(expGainPtsAslt);
}

int AssaultDamage(const TSubUnit& element, const TBandedValue& value, int plain, int range, const char* operation) {
    if (mdlAdvCbtDataSet && range != RangeBand::Close && range != 0)
        LogMsg({operation, "Erroneous data", range, "for element", element.UID, element.GetName()},
               ErrorWhenDebugging());
    const int amount = mdlAdvCbtDataSet ? ModelValue(element.GetModel(), value, RangeBand::Close) : plain;
    return element.WithPercentModifier(amount, value.CloseModifier);
}

/// For the slots that run ground, naval, air.
int CicBonusByClass(const TFighter& fighter, int firstSlot) {
    if (!fighter.HasCommandersInChief()) return 0;
    const int modelClass = fighter.Model.Class;
    return fighter.Element.GetCicBonus(firstSlot + (modelClass == ModelClass::Naval ? 1
                                                    : modelClass == ModelClass::Air ? 2
                                                                                    : 0));
}

int InitiativeOf(const TFighter& fighter, int range) {
    const int band = BandOf(fighter.Element, range);
    const int value = ModelValue(fighter.Model, InitiativeValue, band);
    if (!fighter.Element.GetGroup()) return value;
    return WithBandModifier(fighter, InitiativeValue, band, value + CicBonusByClass(fighter, CicSlot::Initiative)) +
           fighter.Element.GetExperienceTerm(expGainPtsInit);
}

/// Applies one ScoutingParam of the abilities of the commander, the group and the unit, in that order.
int WithScouting(const TSubUnit& element, int value, int param) {
    const TGroup& group = *element.GetGroup();
    auto apply = [&](const TAbiSubU& ability, auto isSwitchOn) {
        const auto& params = ability.Def->Params;
        if (isSwitchOn(params[ScoutingParam::OnlyMoving]) && !group.IsMoving()) return;
        if (isSwitchOn(params[ScoutingParam::OnlyEntrenched]) && group.Entrenchment == 0) return;
        value = param >= ScoutingParam::EvasionPercent ? PercentOf(value, params[param]) : value + params[param];
    };
    auto notZero = [](int setting) { return setting != 0; };
    auto isOne = [](int setting) { return setting == 1; };

    if (group.HasEntriesAt(AbilityKind::Scouting)) {
        if (const TAbiSubU* best = group.GetBestCommanderAbility(AbilityKind::Scouting, &element))
            apply(*best, notZero);
        for (const TAbiSubU* ability : group.GetUnitAbilities(AbilityKind::Scouting, &element)) apply(*ability, isOne);
    }
    if (const TUnit& unit = *element.GetUnit(); unit.HasAbilityKind(AbilityKind::Scouting))
        for (const TAbiSubU* ability : unit.GetApplicableAbilities(AbilityKind::Scouting, &element))
            apply(*ability, isOne);
    return value;
}

/// Patrol and evasion, which fade with cohesion.
int Alertness(const TSubUnit& element, int value, int param, int cicSlot, int modifier, int expGain) {
    if (!element.GetGroup()) return value;
    value = WithScouting(element, value, param) + CicBonusByClass(element, cicSlot) + element.GetModifier(modifier);
    if (value > 0) value += element.GetExperienceTerm(expGain);
    return std::max(0, Round(static_cast<double>(element.GetEffectiveCohesion()) * value / element.MaxCohesion()));
}

int Detection(const TSubUnit& element, int value, int param, int cicSlot, int added, int percent) {
    if (!element.GetGroup()) return value;
    value = WithScouting(element, value, param) + CicBonusByClass(element, cicSlot) + element.GetModifier(added);
    return std::max(0, element.WithPercentModifier(value, percent) + element.GetExperienceTerm(expGainPtsDetect));
}

/// An element of a unit fights worse when it is tired.
int QualityAt(const TFighter& fighter, std::int64_t cohesion, int maxCohesion) {
    int value = fighter.Model.TQ;
    if (fighter.IsAbroad()) value += areaOutsideHomeTQ;

    if (cohesion * 4 <= maxCohesion)
        value -= 2;
    else if (cohesion * 2 <= maxCohesion)
        value -= 1;

    if (!fighter.Element.GetGroup()) return value;
    value = fighter.Change(value + CicBonusByClass(fighter, CicSlot::TQ), Modifier::TQ);
    return std::max(1, value + fighter.Element.GetExperienceTerm(expGainPtsDisc));
}

int WithCohesionAbilities(int cohesion, const TAbilityList& abilities) {
    for (const TAbiSubU* ability : abilities) {
        cohesion += ability->Def->Params[CohesionParam::Points];
        if (const int percent = ability->Def->Params[CohesionParam::Percent]; percent > 0)
            cohesion = PercentOf(cohesion, percent);
    }
    return cohesion;
}

int MaxCohesionOf(const TFighter& fighter) {
    if (!rulCohesion) return 1;
    const TSubUnit& element = fighter.Element;
    int value = fighter.Model.Cohesion;
    const TGroup* group = element.GetGroup();
    if (!group || !fighter.Faction) return std::max(1, value);

    value += CicBonusByClass(fighter, CicSlot::MaxCohesion);
    if (group->HasEntriesAt(AbilityKind::Cohesion))
        value = WithCohesionAbilities(value, group->GetGroupAbilities(AbilityKind::Cohesion, &element));
    if (const TUnit& unit = *element.GetUnit(); unit.HasAbilityKind(AbilityKind::Cohesion))
        value = WithCohesionAbilities(value, unit.GetApplicableAbilities(AbilityKind::Cohesion, &element));

    const bool atHome = fighter.IsAtHome();
    if (atHome && group->HasEntriesAt(AbilityKind::HomeBonus))
        for (const TAbiSubU* ability : group->GetGroupAbilities(AbilityKind::HomeBonus, &element))
            value += ability->Def->Params[HomeBonusParam::Cohesion];
    if (rulNationalMorale >= 0) value = MulDiv(value, fighter.Faction->GetMoraleEfficiency(), 100);
    if (atHome)
        value += cohLocalAreaBonus;
    else if (fighter.IsAbroad())
        value -= 5 * areaOutsideHomeTQ;

    const bool holding = group->Posture == Posture::Defensive || group->Posture == Posture::Passive;
    value += fighter.GetModifier(holding ? Modifier::PostureCohesionAdd : Modifier::CohesionAdd);
    value = fighter.Change(value, holding ? Modifier::PostureCohesionPercent : Modifier::CohesionPercent);
    return std::max(1, value + element.GetExperienceTerm(expGainPtsCoh));
}

} // namespace

int TSubUnit::GetRangeKind(int distance) const {
    if (distance < 0 || !mdlAdvCbtDataSet)
        LogMsg({"TSubUnit.GetRangeKind", "Erroneous data", distance, "for", UID, GetName()}, ErrorWhenDebugging());
    if (distance == 0) return RangeBand::Close;
    const TModel& model = GetModel();
    if (distance <= model.GetBand(RangeBand::Short).Range) return RangeBand::Short;
    return distance > model.GetBand(RangeBand::Medium).Range ? RangeBand::Long : RangeBand::Medium;
}

int TSubUnit::OffFire(int range) const {
    return OffFireOf(*this, range);
}

int TSubUnit::DefFire(int range) const {
    return DefFireOf(*this, range);
}

int TSubUnit::Initiative(int range) const {
    return InitiativeOf(*this, range);
}

int TSubUnit::Range(int range) const {
    return RangeOf(*this, range);
}

int TSubUnit::ROF(int range) const {
    const int veteranShot = GetExperienceLevel() > 4 ? 1 : 0;
    const int value = mdlAdvCbtDataSet ? ValueAt(*this, ROFValue, range)
                                       : WithPercentModifier(GetModel().ROF + veteranShot, Modifier::ROFMedium);
    return value + GetExperienceTerm(expGainPtsROF);
}

int TSubUnit::Penetration(int range) const {
    return ValueAt(*this, PenetrationValue, range);
}

int TSubUnit::DmgDone(int range) const {
    return ValueAt(*this, DmgDoneValue, range);
}

int TSubUnit::CohDone(int range) const {
    return ValueAt(*this, CohDoneValue, range);
}

int TSubUnit::AsltDmgDone(int range) const {
    return AssaultDamage(*this, DmgDoneValue, GetModel().AsltDmgDone, range, "TSubUnit.AsltDmgDone");
}

int TSubUnit::AsltCohDone(int range) const {
    return AssaultDamage(*this, CohDoneValue, GetModel().AsltCohDone, range, "TSubUnit.AsltCohDone");
}

int TSubUnit::Assault(AssaultRole role) const {
    return AssaultOf(*this, role);
}

int TSubUnit::Protection() const {
    return WithPercentModifier(GetModel().Protection, Modifier::Protection);
}

int TSubUnit::TQ() const {
    return pUnit ? QualityAt(*this, GetEffectiveCohesion(), MaxCohesion()) : GetModel().TQ;
}

int TSubUnit::Police() const {
    const int value = GetModel().Police + GetModifier(Modifier::Police);
    return value > 0 ? value + GetExperienceTerm(expGainPtsPolice) : value;
}

int TSubUnit::GetBlockade() const {
    return std::max(0, WithPercentModifier(GetModel().Blockade, Modifier::Blockade));
}

int TSubUnit::GetCbtSignature() const {
    return std::max(1, GetModel().CbtSignature);
}

int TSubUnit::CohMove() const {
    if (!GetFaction()) return GetModel().CohMove;
    return std::max(0, WithPercentModifier(GetModel().CohMove, Modifier::CohMove) - GetExperienceTerm(expGainPtsCoh));
}

int TSubUnit::AtrMove() const {
    if (!GetFaction()) return GetModel().AtrMove;
    const int saved = Round(GetExperienceLevel() * expGainPtsCoh / 200.0);
    return std::max(0, WithPercentModifier(GetModel().AtrMove, Modifier::AtrMove) - saved);
}

int TSubUnit::GetProgRate() const {
    const int rate = GetModel().ProgRate;
    if (!GetGroup() || !GetFaction()) return rate;
    const int led = ApplyPercent(rate, CicBonusByClass(*this, CicSlot::ProgRate));
    return std::max(0, WithPercentModifier(led + GetModifier(Modifier::ProgRateAdd), Modifier::ProgRatePercent));
}

int TSubUnit::Patrol() const {
    if (IsSupport()) return 0;
    return Alertness(*this, GetModel().Patrol, ScoutingParam::PatrolPercent, CicSlot::Patrol, Modifier::Patrol,
                     expGainPtsPatrol);
}

int TSubUnit::Evasion() const {
    return Alertness(*this, GetModel().Evasion, ScoutingParam::EvasionPercent, CicSlot::Evasion, Modifier::Evasion,
                     expGainPtsEvade);
}

int TSubUnit::DetectLand() const {
    return Detection(*this, GetModel().DetectLand, ScoutingParam::LandDetection, CicSlot::DetectLand,
                     Modifier::DetectLandAdd, Modifier::DetectLandPercent);
}

int TSubUnit::DetectSea() const {
    return Detection(*this, GetModel().DetectSea, ScoutingParam::SeaDetection, CicSlot::DetectSea,
                     Modifier::DetectSeaAdd, Modifier::DetectSeaPercent);
}

int TSubUnit::HideValue() const {
    int value = GetModel().HideValue;
    if (!GetGroup()) return value;
    value = WithScouting(*this, value, ScoutingParam::HideBonus) +
            GetCicBonus(CicSlot::Hide + (GetKind() == ForceKind::Naval));
    value = std::max(0, value) + GetModifier(Modifier::HideAdd);
    return WithPercentModifier(value, Modifier::HidePercent) + GetExperienceTerm(expGainPtsHide);
}

int TSubUnit::MaxHits() const {
    return WithPercentModifier(GetModel().Hits, Modifier::MaxHits);
}

int TSubUnit::MaxCohesion() const {
    return MaxCohesionOf(*this);
}

double TSubUnit::GetPower() const {
    const TModel& model = GetModel();
    if (model.Family == Family::Supply || model.Hits == 0 || ((Hits == 1 || model.Hits == 1) && IsLeader())) return 0;

    const TFighter fighter(*this);
    const double protection = fighter.Change(model.Protection, Modifier::Protection);
    const double fireDiv = NonZero(cbtPowerFormulaFireDiv), assaultDiv = NonZero(cbtPowerFormulaAssaultDiv);
    const int assault = AssaultOf(fighter, AssaultRole::Attack) + AssaultOf(fighter, AssaultRole::Defence);
    double weight = assault / assaultDiv + OffFireOf(fighter, RangeBand::Medium) / fireDiv +
                    DefFireOf(fighter, RangeBand::Medium) / fireDiv + protection / 2 + model.Hits / 10.0;
    if (model.HasAttribute("*ArmoredShip*")) weight += 5;

    const int cohesion = GetEffectiveCohesion(), maxCohesion = MaxCohesionOf(fighter);
    const int training = pUnit ? QualityAt(fighter, cohesion, maxCohesion) : model.TQ;
    double quality = InitiativeOf(fighter, RangeBand::Medium) / 8.0 + training / 4.0 +
                     RangeOf(fighter, RangeBand::Medium) / 4.0 + protection / 6 + model.Hits / 20.0;
    if (rulCohesion) quality = (IsLeaderOnly() ? 100 : PercentOfMaximum(cohesion, maxCohesion)) * quality / 100;

    double power = (quality * weight + 2 * model.CountBattleAbilities()) * (Hits + 0.5) / model.Hits;
    // A ship with empty magazines is worth half.
    if (model.Kind == ForceKind::Naval)
        if (const double store = AmmoStore(); store > 0 && GetAmmoUsageRounded() > 0)
            power = (100 - (store - SupplyAmmo) / store * 50) * power / 100;
    return power;
}

int TSubUnit::GetWeight() const {
    return GetModel().Weight;
}

bool TSubUnit::IsSupport() const {
    return GetModel().IsSupport;
}

int TSubUnit::GetCombatDeathChance() const {
    return GetModel().CombatDeathChance;
}

int TSubUnit::GetBaseCohLoss() const {
    return std::max(0, GetModel().BaseCohLoss);
}

int TSubUnit::GetBaseAttrition() const {
    return std::max(0, GetModel().BaseAttrition);
}
