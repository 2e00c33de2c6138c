// Drawing one of a group's units by chance.
#include "forces/groups/UGroup_Common.h"
#include "foundation/lists/URandomBag.h"

namespace {

constexpr std::pair<int, std::string_view> ShipRoles[] = {{PickCriterion::CommerceShip, CommerceShipTag},
                                                          {PickCriterion::RaiderShip, "*RaiderShip*"},
                                                          {PickCriterion::RunnerShip, "*RunnerShip*"},
                                                          {PickCriterion::EscortShip, "*EscortShip*"}};

int HitsOf(const TUnit& unit) {
    return unit.GetTotalHits(CapHits::At256);
}

template <class Test>
TUnit* DrawUnit(const TGroup& group, WeighByHits byHits, Test qualifies) {
    TRandomPntBag<TUnit> bag;
    for (TUnit* unit : group.Units)
        if (qualifies(*unit)) bag.Add(unit, byHits == WeighByHits::Yes ? std::min(MaxBagWeight, HitsOf(*unit)) : 1);
    return bag.Draw();
}

bool PassesFilters(const TUnit& unit, const TCodeSet& subTypes, const TCodeSet& criteria) {
    if (!subTypes.IsEmpty() && !subTypes.Has(unit.GetSubType())) return false;
    if (criteria.Has(PickCriterion::NoLoneLeaders) && unit.IsLeaderOnly()) return false;
    if (criteria.Has(unit.IsLineUnit() ? PickCriterion::SupportOnly : PickCriterion::LineOnly)) return false;
    const bool civilian = unit.Count() == 1 && unit.CountElementsOfFamilies({Family::Goods, Family::Service}) == 1;
    return !unit.IsHQKind() && !civilian;
}

int WeighCondition(TUnit& unit, const TCodeSet& criteria) {
    const bool train = unit.GetSubType() == SubType::Supply;
    const auto square = [](int value) { return ClampToInt(std::int64_t{value} * value); };
    std::int64_t weight = 0;
    if (criteria.Has(PickCriterion::Need))
        weight += std::max(1, train ? 100 - unit.GetSupplyPercent() : 16 - HitsOf(unit));
    if (criteria.Has(PickCriterion::Strength))
        weight += train ? unit.GetSupExcess(SupplyType::General, Redistribute::Yes) : HitsOf(unit);
    if (criteria.Has(PickCriterion::Hiding)) weight += square(unit.GetHideValue());
    if (criteria.Has(PickCriterion::Detection))
        weight += square(unit.GetKind() == ForceKind::Land ? unit.GetMaxDetectLand() : unit.GetMaxDetectSea());
    return ClampToInt(weight);
}

int WeighRoles(const TUnit& unit, const TCodeSet& criteria) {
    int weight = 0;
    for (const auto& [criterion, tag] : ShipRoles)
        if (criteria.Has(criterion)) weight += unit.SumAttributeMatches(tag);
    return weight;
}

} // namespace

TUnit* TGroup::PickTroopUnit(LineUnitsOnly lineOnly, WeighByHits byHits) const {
    return DrawUnit(*this, byHits, [&](const TUnit& unit) {
        return !unit.IsLeaderOnly() && (lineOnly == LineUnitsOnly::No || unit.IsLineUnit());
    });
}

TUnit* TGroup::PickSupportUnit(SkipLoneLeaders skip, WeighByHits byHits) const {
    return DrawUnit(*this, byHits, [&](const TUnit& unit) {
        return !unit.IsLineUnit() && !(skip == SkipLoneLeaders::Yes && unit.IsLeaderOnly());
    });
}

TUnit* TGroup::PickRandomUnit() const {
    if (TUnit* unit = PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes)) return unit;
    if (TUnit* unit = PickTroopUnit(LineUnitsOnly::No, WeighByHits::Yes)) return unit;
    return PickSupportUnit(SkipLoneLeaders::No, WeighByHits::Yes);
}

TUnit* TGroup::PickUnitOfSubTypes(const TCodeSet& subTypes, SkipLoneLeaders skip, int criterion) const {
    TCodeSet criteria{criterion};
    if (skip == SkipLoneLeaders::Yes) criteria.Add(PickCriterion::NoLoneLeaders);
    return PickUnitByCriteria(subTypes, criteria);
}

TUnit* TGroup::PickUnitByCriteria(const TCodeSet& subTypes, const TCodeSet& criteria) const {
    TRandomPntBag<TUnit> all, withRole;
    for (TUnit* unit : Units) {
        if (!PassesFilters(*unit, subTypes, criteria)) continue;
        if (criteria.Has(PickCriterion::Equal)) {
            all.Add(unit);
            continue;
        }
        const int forRoles = WeighRoles(*unit, criteria);
        const double weight = double(WeighCondition(*unit, criteria)) + forRoles;
        all.Add(unit, weight);
        if (forRoles > 0) withRole.Add(unit, weight);
    }
    return withRole.IsEmpty() ? all.Draw() : withRole.Draw();
}

TUnit* TGroup::PickUnitWithAttribute(std::string_view tag, WeighByHits byHits, WeighByMatches byMatches) const {
    TRandomPntBag<TUnit> bag;
    for (TUnit* unit : Units)
        if (unit->HasElementWithAttribute(tag))
            bag.Add(unit, WeightByAttribute(HitsOf(*unit), unit->SumAttributeMatches(tag), byHits, byMatches));
    return bag.Draw();
}
