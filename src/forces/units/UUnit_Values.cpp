// A unit's values as sums, averages and extremes over its elements, and the tests of what it is made of.
#include "combat/plans/UBattlePlanDef.h"
#include "forces/UForceRules.h"
#include "foundation/texts/UFields.h"
#include "world/map/UArea.h"

namespace {

int RoundedMean(double sum, int count) {
    return count == 0 ? 0 : Round(sum / count);
}

/// Every element but a bare commander.
bool IsTroop(const TSubUnit* element) {
    return !element->IsLeaderOnly();
}

template <class Value>
double SumOverDefinition(const TUnit& unit, Value value) {
    double sum = 0;
    for (const TElementQuota& quota : unit.GetUnitDef().Models)
        if (const TModel* model = Models.TryGet(quota.Key)) sum += quota.Count * value(*model);
    return sum;
}

template <class Test>
int WeightOf(const TUnit& unit, Test counts) {
    int weight = 0;
    for (const TSubUnit* element : unit.Elements) {
        if (!counts(element)) continue;
        if (element->GetWeight() == NotTransportable) return NotTransportable;
        weight += element->GetWeight();
    }
    return weight;
}

bool Pillages(const TSubUnit* element) {
    return element->HasAttribute("*pillage*") || element->HasAttribute("*fullpillage*");
}

/// Whether all elements are of the families, but for at most one companion beside them.
bool ConsistsOf(const TUnit& unit, const TCodeSet& families, const TCodeSet& companions) {
    const int others = unit.Count() - unit.CountElementsOfFamilies(families);
    return others == 0 || (others == 1 && unit.Count() > 1 && unit.CountElementsOfFamilies(companions) == 1);
}

} // namespace

// --- Strength and cohesion

int TUnit::GetTotalHits(CapHits cap) const {
    const int hits = GetTotalHitsOfNonSupport(SkipSupport::No);
    return cap == CapHits::At256 ? std::min(hits, 256) : hits;
}

int TUnit::GetTotalHitsOfNonSupport(SkipSupport skip) const {
    return SumOver(Elements, [&](TSubUnit* element) {
        return skip == SkipSupport::Yes && element->IsSupport() ? 0 : element->Hits;
    });
}

int TUnit::GetHitsPercent(HitsAgainst reference) const {
    const int full = reference == HitsAgainst::Nominal
                         ? GetNominalHits()
                         : SumOver(Elements, [](TSubUnit* element) { return element->GetModel().Hits; });
    return Clamp(Round(GetTotalHits() * 100.0 / std::max(1, full)), 0, 100);
}

int TUnit::GetStrengthPercent(ConditionBy rule) const {
    const int hits = GetHitsPercent();
    if (!rulCohesion) return hits;
    const int cohesion = GetCohesionPercent();
    return rule == ConditionBy::Minimum ? std::min(hits, cohesion) : RoundedMean(hits + cohesion, 2);
}

int TUnit::GetCohesionPercent() const {
    const int troops = rulCohesion ? CountWhere(Elements, IsTroop) : 0;
    if (troops == 0) return 100;
    return RoundedMean(SumOver(Elements, [](TSubUnit* e) { return IsTroop(e) ? e->GetCohesionPercent() : 0; }), troops);
}

int TUnit::GetAverageCohesion() const {
    return RoundedMean(GetTotalCohesion(), Count());
}

int TUnit::GetAverageMaxCohesion() const {
    return RoundedMean(SumOver(Elements, &TSubUnit::MaxCohesion), Count());
}

int TUnit::GetTotalCohesion() const {
    return SumOver(Elements, &TSubUnit::GetEffectiveCohesion);
}

double TUnit::GetAverageDailyRecovery() const {
    const int troops = Count() - (HasLeader() ? 1 : 0);
    if (troops == 0) return 0;
    return SumOver(Elements, &TSubUnit::GetDailyCohesionRecovery) / troops;
}

void TUnit::SetCohesionAll(int cohesion) {
    for (TSubUnit* element : Elements) element->SetCohesion(std::min(cohesion, element->MaxCohesion()));
}

void TUnit::SetHitsAll(int hits) {
    for (TSubUnit* element : Elements) element->SetHits(std::min(hits, element->MaxHits()));
}

void TUnit::StoreTurnStartCohesion() {
    for (TSubUnit* element : Elements) {
        element->Turn.CohesionAtTurnStart = element->GetEffectiveCohesion();
        element->Turn.MaxCohesionAtTurnStart = element->MaxCohesion();
        element->Turn.TrafficPenalty = 0;
    }
}

// --- Power and size

int TUnit::GetPower() const {
    const double power = SumOver(Elements, &TSubUnit::GetPower);
    const TSubUnit* leader = GetLeader();
    return Round(leader ? power * leader->GetLeaderValue() / 100 : power);
}

int TUnit::GetCachedPower() const {
    if (Caches.Power == NotComputed) Caches.Power = GetPower();
    return Caches.Power;
}

int TUnit::GetNominalPower() const {
    return Round(SumOverDefinition(*this, [](const TModel& model) { return model.GetPowerValue(); }));
}

int TUnit::GetPowerRating() const {
    return std::min(30, GetPower() + 1);
}

int TUnit::GetExperienceLevel() const {
    return RoundedMean(SumOver(Elements, &TSubUnit::GetExperienceLevel), Count());
}

int TUnit::GetNominalSize() const {
    return GetUnitDef().GetModelCount();
}

int TUnit::GetNominalHits() const {
    return Round(SumOverDefinition(*this, [](const TModel& model) { return model.Hits; }));
}

int TUnit::GetSize() const {
    return !CombinedInfo.empty() && IsCombatUnit() ? ldrCommandCostCombiUnit : GetUnitDef().CmdCost;
}

// --- Detection, transport and blockade

int TUnit::GetMaxDetectLand() const {
    return MaxOver(Elements, &TSubUnit::DetectLand);
}

int TUnit::GetMaxDetectSea() const {
    return MaxOver(Elements, &TSubUnit::DetectSea);
}

int TUnit::GetHideValue() const {
    if (pParentGroup && pParentGroup->IsSheltered() && !IsLeaderOnly()) return 1;
    if (HideOverride != 0) return HideOverride;
    int lowest = std::numeric_limits<int>::max();
    for (const TSubUnit* element : Elements) lowest = std::min(lowest, element->HideValue());
    return Elements.IsEmpty() ? 0 : lowest;
}

int TUnit::GetAverageEvasion() const {
    const int sum = SumOver(Elements, [](TSubUnit* element) { return IsTroop(element) ? element->Evasion() : 0; });
    return sum / std::max(1, CountWhere(Elements, IsTroop));
}

int TUnit::GetTransportCapacity() const {
    return SumOver(Elements, [](TSubUnit* element) {
        const TAbiSubU* hold = element->GetBestAbility(Appliance::Group, AbilityKind::Transport);
        return hold ? hold->Def->Params[0] : 0;
    });
}

int TUnit::GetTotalWeight() const {
    return WeightOf(*this, [](const TSubUnit*) { return true; });
}

int TUnit::GetShippingWeight() const {
    return WeightOf(*this, [](const TSubUnit* element) { return element->GetMoveType() != MoveType::RailBound; });
}

int TUnit::GetTotalBlockade() const {
    return SumOver(Elements, &TSubUnit::GetBlockade);
}

int TUnit::GetCombatSignature(const TTerrainDef* battleground, const TBattlePlanDef* plan) const {
    const int signature = SumOver(Elements, [&](TSubUnit* element) {
        if (battleground && !element->CanAssault(*battleground)) return 0;
        const int percent = plan && plan->IsFamilyAllowed(element->GetFamily()) ? plan->ModSignature : 100;
        return Round(static_cast<double>(element->GetCbtSignature()) * element->Hits * percent / 10000);
    });
    return Clamp(signature, 1, 256);
}

// --- Counts

int TUnit::GetMenCount() const {
    return SumOver(Elements, &TSubUnit::GetMenCount);
}

int TUnit::GetGunsCount() const {
    return SumOver(Elements, &TSubUnit::GetGunsCount);
}

int TUnit::GetHorsesCount() const {
    return SumOver(Elements, &TSubUnit::GetHorsesCount);
}

int TUnit::GetPlanesCount() const {
    return SumOver(Elements, &TSubUnit::GetPlanesCount);
}

int TUnit::GetArmouredCount() const {
    return SumOver(Elements, &TSubUnit::GetArmouredCount);
}

int TUnit::GetVehiclesCount() const {
    return SumOver(Elements, &TSubUnit::GetVehiclesCount);
}

int TUnit::GetShipCount() const {
    return SumOver(Elements, &TSubUnit::GetShipCount);
}

std::vector<TElementQuota> TUnit::FillModelCounts() const {
    std::vector<TElementQuota> counts;
    for (const TSubUnit* element : Elements) {
        const int uid = element->GetModel().UID;
        auto known = std::find_if(counts.begin(), counts.end(), [&](const auto& quota) { return quota.Key == uid; });
        if (known == counts.end())
            counts.push_back({uid, 1});
        else
            ++known->Count;
    }
    return counts;
}

int TUnit::CountDefModelsOfSubTypes(const TCodeSet& subTypes) const {
    return Round(SumOverDefinition(
        *this, [&](const TModel& model) { return !model.IsLeaderOnly() && subTypes.Has(model.SubType) ? 1 : 0; }));
}

int TUnit::CountElementsOfSubTypes(const TCodeSet& subTypes) const {
    return CountWhere(Elements,
                      [&](TSubUnit* element) { return subTypes.Has(element->GetSubType()) && IsTroop(element); });
}

int TUnit::CountElementsOfType(int family) const {
    return CountWhere(Elements, [&](TSubUnit* element) { return element->GetFamily() == family; });
}

int TUnit::CountElementsOfFamilies(const TCodeSet& families) const {
    return CountWhere(Elements, [&](TSubUnit* element) { return families.Has(element->GetFamily()); });
}

int TUnit::CountMatchingFilter(std::string_view filter) const {
    return CountWhere(Elements, [&](TSubUnit* element) { return element->MatchesFilter(filter); });
}

int TUnit::SumAttributeMatches(std::string_view tags) const {
    return SumOver(Elements, [&](TSubUnit* element) { return element->CountAttributeMatches(tags); });
}

// --- What it is

int TUnit::GetMainClass() const {
    int counts[ModelClass::Count] = {};
    for (const TSubUnit* element : Elements) ++counts[Clamp(element->GetModelClass(), 0, ModelClass::Count - 1)];
    const auto [ground, air, naval] = counts;
    if (naval >= std::max(ground, air)) return ModelClass::Naval;
    return air >= ground ? ModelClass::Air : ModelClass::Ground;
}

int TUnit::GetUnitFamily() const {
    if (IsLeaderOnly()) return Family::Leader;
    std::optional<int> shared;
    for (const TSubUnit* element : Elements) {
        if (!IsTroop(element)) continue;
        const int family = element->GetFamily();
        const bool blendsIn = (family == Family::EliteInfantry && shared == Family::LineInfantry) ||
                              (family == Family::Raider && shared == Family::Skirmisher);
        if (!shared)
            shared = family;
        else if (family != *shared && !blendsIn)
            return Family::None;
    }
    return shared.value_or(Family::None);
}

int TUnit::GetMainFamily() const {
    if (IsLeaderOnly()) return Family::Leader;
    const TSubUnit* main = GetFirstNonSupportElement();
    if (!main) main = FirstWhere(Elements, IsTroop);
    return main ? main->GetFamily() : Family::None;
}

int TUnit::GetSubType() const {
    if (Caches.SubType == NotComputed) CalcSubType();
    return Caches.SubType;
}

int TUnit::GetPrevOwnerFactionUID() const {
    const TSubUnit* taken = FirstWhere(Elements, [](TSubUnit* element) { return element->PrevOwnerFactionUID > 0; });
    return taken ? taken->PrevOwnerFactionUID : NoUID;
}

TSubUnit* TUnit::GetLeader() const {
    return FirstWhere(Elements, &TSubUnit::IsLeader);
}

int TUnit::GetLeaderRank() const {
    const TSubUnit* leader = GetLeader();
    return leader ? leader->GetLeaderRank() : 0;
}

int TUnit::CountLeaders() const {
    return CountWhere(Elements, &TSubUnit::IsLeader);
}

bool TUnit::HasTroopsWithLeader() const {
    return HasLeader() && (Count() > 1 || Elements[0]->MaxHits() > 1);
}

bool TUnit::IsLeaderOnly() const {
    return Count() == 1 && Elements[0]->IsLeaderOnly();
}

bool TUnit::IsCombatUnit() const {
    return (HasCombiKind() || HasElementOfType12()) && CountElementsOfType(Family::ArmoredTrain) == 0;
}

bool TUnit::IsSupportUnit() const {
    return !GetFirstNonSupportElement() || HasFamily11Element();
}

TSubUnit* TUnit::GetFirstNonSupportElement() const {
    return FirstWhere(Elements, &TSubUnit::IsNotSupport);
}

bool TUnit::HasFamily11Element() const {
    return CountElementsOfType(Family::GHQ) > 0;
}

bool TUnit::HasElementOfType12() const {
    return CountElementsOfType(Family::HQDiv) > 0;
}

bool TUnit::IsValidGHQUnit() const {
    return IsGHQUnit() && (rulCommandChain == CommandChain::ByLeader || HasFamily11Element()) &&
           GetLeaderRank() >= GHQLeaderRank;
}

bool TUnit::IsValidHQUnit() const {
    return IsHQUnit() && GetLeaderRank() >= HQLeaderRank;
}

bool TUnit::HasElementWithAttribute(std::string_view tag) const {
    return AnyWhere(Elements, [&](TSubUnit* element) { return element->HasAttribute(tag); });
}

bool TUnit::CannotCapture() const {
    return !AnyWhere(Elements, [](TSubUnit* element) {
        return element->IsNotSupport() && !element->HasAttribute("*NoCapture*") && !Pillages(element);
    });
}

bool TUnit::CanPillage() const {
    return GetUnitDef().Pillage > 0 || AnyWhere(Elements, Pillages);
}

bool TUnit::IsInDefArea() const {
    const int area = GetUnitDef().Area;
    return area >= 0 && Areas.RegionInList(area, StartSubSpace);
}

bool TUnit::HasSameNationTag(const TUnit& other) const {
    return GetUnitDef().NationTag == other.GetUnitDef().NationTag;
}

bool TUnit::IsOnlyFamilySetA() const {
    return ConsistsOf(*this, {Family::Raider, Family::RaiderShip, Family::Submarine},
                      {Family::Leader, Family::Cavalry});
}

bool TUnit::IsOnlyFamilySetB() const {
    return ConsistsOf(*this,
                      {Family::LightInfantry, Family::Raider, Family::Cavalry, Family::LightVehicle, Family::RaiderShip,
                       Family::Submarine},
                      {Family::Leader, Family::Skirmisher});
}

bool TUnit::IsOnlyFamilySetC() const {
    return ConsistsOf(*this, {Family::LightWarship, Family::LightCoastalShip}, {Family::Leader});
}
