// How a group stands: its rules of engagement, the units that are tied to their place, and its shelter.
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"

// --- Rules of engagement

bool TGroup::IsROEAllowed(int roe) const {
    if (Posture == Posture::Passive) return roe == Engagement::Evasive;
    return roe >= Engagement::Cautious || Posture != Posture::Offensive || IsActivated();
}

void TGroup::ValidateROE() {
    using namespace Engagement;
    if (!IsROEAllowed(GetROE())) SetROE(IsROEAllowed(Normal) ? Normal : IsROEAllowed(Cautious) ? Cautious : Evasive);
}

// --- Fixed units

bool TGroup::HasFixedUnit() const {
    return AnyWhere(Units, &TUnit::IsFixed);
}

bool TGroup::HasFixedUnit(int moveRatioThreshold) const {
    return HasFixedUnit() || GetLowestMoveRatio() <= moveRatioThreshold;
}

bool TGroup::AllUnitsFixedOrMarked() const {
    return AllWhere(Units, &TUnit::IsHeldInPlace);
}

int TGroup::GetMaxFixed() const {
    return MaxOver(Units, [](const TUnit& unit) { return std::abs(unit.Fixed); });
}

bool TGroup::MayEverMarch() const {
    return GetMaxFixed() < FixedForGood;
}

bool TGroup::WouldTieDown(const TGroup& joined) const {
    const TGroup& free = MayEverMarch() ? *this : joined;
    return MayEverMarch() != joined.MayEverMarch() && !free.IsLeadersOnly();
}

void TGroup::SetUnitsFixed(int turns) {
    for (TUnit* unit : Units) unit->Fixed = turns;
    ClearSpecOrderCache();
}

void TGroup::Alert() {
    Sentry = 0;
    if (!HasFixedUnit()) return;
    UnfixUnits();
    ClearUnitMarks();
    if (TFaction* faction = GetFaction()) faction->Events->MakeSubtype57Event(GetName(), StartSubSpace);
}

void TGroup::ClearUnitMarks() {
    for (TUnit* unit : Units) unit->SetElementsMarked(false);
}

bool TGroup::HasMarkedUnit() const {
    return AnyWhere(Units, &TUnit::HasMarkedElement);
}

// --- Sieges and structures

bool TGroup::IsBesieged() const {
    const TRegion* region = IsSheltered() ? pStartRegion() : nullptr;
    return region && GameSim->Regions->HasStructures(StartSubSpace) && region->IsContested();
}

bool TGroup::IsInStructureOrHarbor() const {
    return IsSheltered() || IsInHarbor();
}

bool TGroup::CanSeizeEnemyStructures() const {
    const TRegionCmns& regions = *GameSim->Regions;
    if (!regions.IsEnemyStructureRegion(FactionUID, StartSubSpace, TRegionCmns::JudgeBy::Owner)) return false;
    if (Posture == Posture::Passive || IsSupportOnly()) return false;
    return regions.GetEnemyGroupsNb(GetKind(), FactionUID, Tally::Wholes, UnitMask::InTheField, StartSubSpace) == 0;
}

bool TGroup::MayIntercept() const {
    return IsNaval() && !GetLinkingGroup() && HasSpecOrder(SpecialOrder::NavalIntercept) &&
           CanUseSpecOrder(SpecialOrder::NavalIntercept);
}

bool TGroup::FindsShelterIn(int regionUID) const {
    const TRegionCmns& regions = *GameSim->Regions;
    return regions.GetItem(regionUID).Structures.FindCityScape() &&
           (ViewOf(*this, regionUID).FindCityScape() || regions.HasPassageRight(OwnerOf(*this), regionUID));
}
