// What a group is made of: its units and elements counted by sort.
#include "forces/groups/UGroup_Common.h"

namespace {

template <class Test>
int CountUnits(const TGroup& group, CountUnitsBy by, Test test) {
    return SumOver(group.Units, [&](const TUnit& unit) {
        return !AskItem(test, &unit) ? 0 : by == CountUnitsBy::Size ? std::max(1, unit.GetSize()) : 1;
    });
}

template <class Test>
bool AllTroopsAre(const TGroup& group, Test test) {
    return !group.IsLeadersOnly() &&
           AllWhere(group.Units, [&](const TUnit& unit) { return unit.IsLeaderOnly() || AskItem(test, &unit); });
}

/// The share of the elements of its line units that `countIn` finds in these units.
template <class Count>
int PercentOfLineElements(const TGroup& group, Count countIn) {
    int found = 0, all = 0;
    for (const TUnit* unit : group.Units) {
        if (unit->IsLeaderOnly() || unit->IsSupportUnit()) continue;
        found += countIn(*unit);
        all += unit->Count();
    }
    return Round(100.0 * found / NonZero(all));
}

bool HasShipOfMoveType(const TGroup& group, int moveType) {
    return AnyWhere(group.Units, [&](const TUnit& unit) {
        return unit.GetKind() == ForceKind::Naval && !unit.HasLeader() && unit.GetMoveType() == moveType;
    });
}

} // namespace

// --- Units

int TGroup::CountLineUnits(CountUnitsBy by) const {
    return CountUnits(*this, by, [](const TUnit& unit) { return unit.IsLineUnit() && !unit.HasNoHits(); });
}

int TGroup::CountSupportUnits(CountUnitsBy by) const {
    return CountUnits(
        *this, by, [](const TUnit& unit) { return unit.IsSupportUnit() && !unit.HasNoHits() && !unit.IsLeaderOnly(); });
}

int TGroup::CountUnitsOfSubTypes(const TCodeSet& subTypes, CountUnitsBy by) const {
    return CountUnits(*this, by,
                      [&](const TUnit& unit) { return !unit.IsLeaderOnly() && subTypes.Has(unit.GetSubType()); });
}

int TGroup::GetDominantSubType(WholeGroup whole) const {
    std::array<int, SubType::Count> counts{};
    for (const TUnit* unit : Units)
        if (!unit->IsLeaderOnly() && IsIndexOf(unit->GetSubType(), counts)) ++counts[unit->GetSubType()];
    const auto most = std::max_element(counts.begin(), counts.end());
    if (*most == 0 || (whole == WholeGroup::Yes && *most + CountLeaderUnits() < Count())) return -1;
    return static_cast<int>(most - counts.begin());
}

bool TGroup::AllUnitsOfMainClass(int modelClass) const {
    return !IsEmpty() && AllWhere(Units, [&](const TUnit& unit) { return unit.GetMainClass() == modelClass; });
}

int TGroup::CountUnitsWithAttribute(std::string_view tag) const {
    return CountWhere(Units, [&](const TUnit& unit) { return unit.HasElementWithAttribute(tag); });
}

int TGroup::CountSupplySources() const {
    return CountWhere(Units, &TUnit::IsSupplySource);
}

int TGroup::CountUnitsOfPowerAffinity(int affinity) const {
    return CountWhere(Units, [&](const TUnit& unit) { return unit.GetUnitDef().AIPowerAffinity == affinity; });
}

int TGroup::GetTotalHits(SkipSupport skip) const {
    return SumOver(Units, [&](const TUnit& unit) { return unit.GetTotalHitsOfNonSupport(skip); });
}

bool TGroup::IsSingleMilitiaUnit() const {
    return Count() == 1 && Units[0]->GetSubType() == SubType::Militia;
}

bool TGroup::HasTrackedUnit() const {
    return AnyWhere(Units, [](const TUnit& unit) { return unit.GetMoveType() == MoveType::RailBound; });
}

bool TGroup::HasUnitShelteredIn(int regionUID) const {
    return AnyWhere(Units, [&](const TUnit& unit) {
        return unit.ShelterRegion == regionUID && !unit.IsLeaderOnly() && unit.GetKind() == GetKind();
    });
}

bool TGroup::AllUnitsHaveValue() const {
    return AllWhere(Units, &TUnit::IsNewRecruit);
}

// --- Elements

int TGroup::GetSubUnitCount() const {
    return SumOver(Units, &TUnit::Count);
}

int TGroup::CountElementsOfClass(int modelClass) const {
    return CountWhere(Elements(), [&](const TSubUnit& element) { return element.GetModelClass() == modelClass; });
}

int TGroup::CountElementsOfFamilies(const TCodeSet& families) const {
    return CountWhere(Elements(), [&](const TSubUnit& element) { return families.Has(element.GetFamily()); });
}

TSubUnit* TGroup::FindElementOfFamily(int family) const {
    return FirstWhere(Elements(), [&](const TSubUnit& element) { return element.GetFamily() == family; });
}

TSubUnit* TGroup::FindElementOfSubTypes(const TCodeSet& subTypes, SkipLoneLeaders skip) const {
    return FirstWhere(Elements(), [&](const TSubUnit& element) {
        return subTypes.Has(element.GetSubType()) && !(skip == SkipLoneLeaders::Yes && element.IsLeaderOnly());
    });
}

int TGroup::CountElementsMatching(std::string_view filter) const {
    return SumOver(Units, [&](const TUnit& unit) { return unit.CountMatchingFilter(filter); });
}

bool TGroup::HasElementMatching(std::string_view filter) const {
    return AnyWhere(Units, [&](const TUnit& unit) { return unit.CountMatchingFilter(filter) > 0; });
}

int TGroup::CountElementsOfNationTag(std::string_view tag) const {
    return CountWhere(Elements(), [&](const TSubUnit& element) { return element.GetNationTag() == tag; });
}

bool TGroup::IsSupportOnly() const {
    return AllWhere(Elements(), &TSubUnit::IsSupport);
}

// --- Raiders and skirmishers

bool TGroup::HasOnlyFamilySetA() const {
    return AllTroopsAre(*this, &TUnit::IsOnlyFamilySetA);
}

bool TGroup::HasOnlyFamilySetB() const {
    return AllTroopsAre(*this, &TUnit::IsOnlyFamilySetB);
}

int TGroup::GetFamilySetAPercent() const {
    return PercentOfLineElements(*this, [](const TUnit& unit) { return unit.IsOnlyFamilySetA() ? unit.Count() : 0; });
}

int TGroup::GetFamilies52To55Percent() const {
    const TCodeSet fast{Family::Cavalry, Family::LightVehicle, Family::MediumVehicle};
    return PercentOfLineElements(*this, [&](const TUnit& unit) { return unit.CountElementsOfFamilies(fast); });
}

bool TGroup::HasFamilySetBUnit() const {
    return AnyWhere(Units, &TUnit::IsOnlyFamilySetB);
}

int TGroup::CountFamilySetBUnits(CountUnitsBy by) const {
    return CountUnits(*this, by, &TUnit::IsOnlyFamilySetB);
}

// --- Ships

bool TGroup::HasSteamShips() const {
    return rulHasSteamShips && AnyWhere(Elements(), [](const TSubUnit& element) { return element.Protection() >= 2; });
}

bool TGroup::HasNoShallowOrCoastalShip() const {
    return !HasShallowShip() && !HasShipOfMoveType(*this, MoveType::CoastalWater);
}

bool TGroup::HasOceanShip() const {
    return HasShipOfMoveType(*this, MoveType::Ocean);
}

bool TGroup::HasShallowShip() const {
    return HasShipOfMoveType(*this, MoveType::Shallow);
}

bool TGroup::IsOpenSeaFleet() const {
    return HasNoShallowOrCoastalShip() || HasNoOceanShip();
}
