// What a structure uses and makes each turn, and all that raises or lowers its efficiency.
#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>
#include <numeric>

namespace {

/// Outside the homeland: the least efficiency, and what each percent of revolt risk costs.
constexpr int ColonialFloor = 15, LossPerRiskPercent = 10;

/// One entry for each merchandise.
template <class Scale>
TDoubleList MergeAndScale(const TDoubleList& amounts, Scale scale) {
    TDoubleList merged;
    for (const auto& [merchandise, amount] : amounts) merged.SetValue(merchandise, amount, Accumulate::Yes);
    for (auto& [merchandise, amount] : merged) amount = Round(scale(double(amount)));
    return merged;
}

int TransportCoeffOf(const TRegion& view) {
    if (view.IsCapitalOrKey(OnlyUncontested::Yes)) return 2 * view.GetTransportFactor();
    const TRegion* hub = view.FindBestNeighbourHub(OnlyUncontested::Yes);
    return hub ? view.GetTransportFactor() + hub->GetTransportFactor() : 0;
}

/// The labour of a region: a class that is too small is shared out by need, a surplus in equal parts.
struct TLabourMarket {
    const TRegionCmn& Record;

    int Staff(int socialClass, int need) const {
        const int people = Record.Pop[socialClass], allNeeds = Record.GetClassNeeds(socialClass);
        return need == 0 || people >= allNeeds ? need : Round(double(need) * people / allNeeds);
    }
    int CountEmployers(std::initializer_list<int> classes) const {
        return std::max(1, Record.Structures.CountIf([&](const TStructure& structure) {
            return std::any_of(classes.begin(), classes.end(),
                               [&](int socialClass) { return structure.GetPopNeeds()[socialClass] > 0; });
        }));
    }
    int StandIns(int socialClass, int forClass, int shortfall) const {
        if (shortfall <= 0) return 0;
        const int surplus = Record.Pop[socialClass] - Record.GetClassNeeds(socialClass);
        return Clamp(Round(double(surplus) / CountEmployers({forClass})), 0, shortfall);
    }
    int Serviles(int shortfall) const {
        if (shortfall <= 0) return 0;
        const double serviles = Record.Pop[SocialClass::Serviles];
        return std::min(shortfall, Round(serviles / CountEmployers({SocialClass::Peasants, SocialClass::Workers})));
    }
};

int PercentByBehaviour(int behaviour) {
    const int percents[] = {PopBhv_ProdEnthusiast,    PopBhv_ProdContent,     PopBhv_ProdNormal,
                            PopBhv_ProdDemonstration, PopBhv_ProdStrikeLight, PopBhv_ProdStrikeSevere,
                            PopBhv_ProdRiotLight,     PopBhv_ProdRiotSevere,  PopBhv_ProdRevoltLight,
                            PopBhv_ProdRevoltSevere};
    const bool isKnown = behaviour >= Behaviour::Enthusiast && behaviour <= Behaviour::SevereRevolt;
    return isKnown ? percents[behaviour - Behaviour::Enthusiast] : 0;
}

} // namespace

Amounts GetAmountsInForce() {
    return rulEconomyMode == RuleMode::Advanced ? Amounts::Actual : Amounts::Flat;
}

TDoubleList TStructure::BuildInputList(Amounts amounts) const {
    const TDoubleList inputs = GetDef().GetInputs();
    if (inputs.IsEmpty()) return {};
    const int transport = amounts == Amounts::Flat ? 100 : GetTransportCoeff(), modifier = GetInputModifier();
    return MergeAndScale(inputs, [&](double amount) { return transport * amount / 100 * modifier / 100 * Level; });
}

TDoubleList TStructure::BuildOutputList(Amounts amounts) const {
    const TDoubleList outputs = GetDef().GetOutputs();
    if (outputs.IsEmpty()) return {};
    const int efficiency = amounts == Amounts::Flat ? 100 : GetOutputEfficiency();
    return MergeAndScale(outputs, [&](double amount) { return efficiency * amount / 100 * Level; });
}

int TStructure::GetOutput(int merchandise) const {
    return BuildOutputList().GetValue(merchandise);
}

bool TStructure::HasInputs() const {
    return !GetDef().GetInputs().IsEmpty();
}

bool TStructure::HasOutputs() const {
    return !GetDef().GetOutputs().IsEmpty();
}

bool TStructure::CanPayInputs() const {
    if (!HasInputs()) return true;
    const TRegion* view = GetRegion();
    return view && !view->Contested && IsActive() && view->GetTradeArea() &&
           Faction->HasResourcesList(BuildInputList()) && view->IsNearCapitalOrKey(OnlyUncontested::Yes);
}

bool TStructure::PayInputs() {
    if (!CanPayInputs()) return false;
    if (HasInputs()) Faction->PayResourcesList(BuildInputList());
    return true;
}

TClassValues TStructure::GetPopNeeds() const {
    return GetDef().Population;
}

int TStructure::GetPopNeedsTotal() const {
    const TClassValues needs = GetPopNeeds();
    return std::accumulate(needs.begin(), needs.end(), 0);
}

TStaffing TStructure::CalcStaffing() const {
    using namespace SocialClass;
    const TLabourMarket market{GetRecord()};
    const TClassValues needs = GetPopNeeds();
    TStaffing staff{.Peasants = market.Staff(Peasants, needs[Peasants]),
                    .Workers = market.Staff(Workers, needs[Workers]),
                    .Middle = market.Staff(Middle, needs[Middle])};
    staff.WorkersAsPeasants = market.StandIns(Workers, Peasants, needs[Peasants] - staff.Peasants);
    staff.ServilesAsPeasants = market.Serviles(needs[Peasants] - staff.Peasants - staff.WorkersAsPeasants);
    staff.PeasantsAsWorkers = market.StandIns(Peasants, Workers, needs[Workers] - staff.Workers);
    staff.ServilesAsWorkers = market.Serviles(needs[Workers] - staff.Workers - staff.PeasantsAsWorkers);
    return staff;
}

int TStructure::GetStaffingEfficiency() const {
    const TStrucDef& def = GetDef();
    const TStaffing staff = CalcStaffing();
    auto percent = [&](int socialClass, int proper, int standIns) {
        const int need = def.Population[socialClass];
        return need > 0 ? Round((double(def.Replacement[socialClass]) * standIns + proper * 100.0) / need) : 100;
    };
    const int farming =
        percent(SocialClass::Peasants, staff.Peasants, staff.WorkersAsPeasants + staff.ServilesAsPeasants);
    const int labour = percent(SocialClass::Workers, staff.Workers, staff.PeasantsAsWorkers + staff.ServilesAsWorkers);
    int management = percent(SocialClass::Middle, staff.Middle, 0);
    if (def.Population[SocialClass::Middle] > 0)
        management = std::max(management, def.Replacement[SocialClass::Middle]);
    return Round(farming / 100.0 * labour / 100 * management);
}

int TStructure::GetOutputEfficiency() const {
    const TRegionCmn& record = GetRecord();
    if (!record.Owner) return 0;
    double efficiency = GetStaffingEfficiency();
    auto apply = [&](int percent) { efficiency = efficiency * percent / 100; };
    if (rulSocialMode < RuleMode::Advanced) {
        apply(record.Owner->GetMoraleEfficiency());
        apply(record.Owner->Regions->At(record.UID).GetLoyaltyProdPercent());
    } else {
        apply(GetPopBehaviourProdCoeff());
    }
    if (rulEconomyMode == RuleMode::Advanced) apply(GetOwnerTransportCoeff());
    apply(GetRulerFactor());
    if (rulEconomyMode == RuleMode::Advanced) apply(GetResourceNeedFactor());
    return Round(efficiency);
}

int TStructure::GetTransportCoeff() const {
    const TRegion* view = GetRegion();
    return view ? TransportCoeffOf(*view) : 0;
}

int TStructure::GetOwnerTransportCoeff() const {
    const TRegionCmn& record = GetRecord();
    return record.Owner ? TransportCoeffOf(record.Owner->Regions->At(record.UID)) : 0;
}

int TStructure::GetRulerFactor() const {
    const TFaction* owner = GetRecord().Owner;
    if (!owner) return 0;
    return std::max(0, 100 + owner->FM_GetFacModValue(Modifier::StructureOutput, GetDef().Family) +
                           (owner->GetRulerAdministration() - rulerNoChangeValue) * rulerChangeStrucsOutput);
}

int TStructure::GetPopBehaviourProdCoeff() const {
    const TRegionCmn& record = GetRecord();
    const TFaction* nation =
        rulDiplomacyMode == DiplomacyMode::ByTreaties && record.LegitOwner ? record.LegitOwner : record.Owner;
    if (!nation) return 0;
    if (nation->GetNationalRegions().Contains(record.UID)) return PercentByBehaviour(record.PopBehaviour);
    const int risk = nation->Regions->At(record.UID).GetRevoltRisk();
    return std::max(ColonialFloor, 100 - Round(risk * LossPerRiskPercent / 100.0));
}

int TStructure::GetResourceNeedFactor() const {
    const int resource = GetDef().ResourceNeed;
    if (resource == NoUID) return 100;
    return 100 + 5 * (GetRecord().Commons.GetAvailableResource(GetRegionUID(), resource) - 2);
}

int TStructure::GetInputModifier() const {
    const TFaction* owner = GetRecord().Owner;
    return owner ? std::max(0, 100 + owner->FM_GetFacModValue(Modifier::StructureInput, GetDef().Family)) : 0;
}

int TStructure::GetBuildWeight(int kind) const {
    const TStrucDef& def = GetDef();
    const int weights[] = {def.BuildWeightLand, def.BuildWeightAir, def.BuildWeightNaval};
    return IsIndexOf(kind, weights) ? Round(std::pow(Level, bldStrucLevelPowerH / 100.0) * weights[kind]) : 0;
}
