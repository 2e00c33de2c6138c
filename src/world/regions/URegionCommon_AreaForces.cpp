// Counts, power and leaders of the forces in many regions: an area, a list, or the surroundings of one.
#include "forces/definitions/UModel.h"
#include "foundation/maths/UNumbers.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

/// Visits the groups of the regions in order. False, after a critical line, when a UID is no region.
template <class Visit>
bool VisitGroups(const TRegionCmns& records, const char* asker, RegionSpan regions, Visit visit) {
    for (const int region : regions) {
        const TRegionCmn* record = records.Fetch(region);
        if (!record) {
            LogMsg({asker, "Unknown region", region}, Critical);
            return false;
        }
        for (TGroup* group : record->Groups) visit(*group);
    }
    return true;
}

template <class Value>
int SumOverOwnGroups(const TRegionCmns& records, const char* asker, RegionSpan regions, int factionUID, Value value) {
    int sum = 0;
    VisitGroups(records, asker, regions, [&](const TGroup& group) {
        if (group.FactionUID == factionUID) sum += value(group);
    });
    return sum;
}

bool CountsAsForce(const TGroup& group, int kind, TRegionCmns::SupportGroups support) {
    auto isTroop = [](const TUnit* unit) { return !unit->IsLeaderOnly() && unit->GetSubType() != SubType::Supply; };
    return IsOfKind(group, kind) && (support == TRegionCmns::SupportGroups::Counted ||
                                     std::any_of(group.Units.begin(), group.Units.end(), isTroop));
}

int WeightedPower(const TUnit& unit, const TFixedWeights& fixed) {
    if (!unit.IsFixed()) return unit.GetPower();
    const int byTurns[] = {fixed.OneTurn, fixed.TwoTurns, fixed.ThreeTurns, fixed.FourTurns};
    const int turns = std::abs(unit.Fixed);
    return MulDiv(unit.GetPower(), IsIndexOf(turns - 1, byTurns) ? byTurns[turns - 1] : fixed.Longer, 100);
}

template <class Test>
int SumPower(const TRegionCmns& records, RegionSpan regions, const TFixedWeights& fixed, int kind, Test test) {
    TListGroups counted;
    for (const int region : regions) {
        const TRegionCmn& record = records.GetItem(region);
        if (record.IsBlocked()) continue;
        for (TGroup* group : record.Groups)
            if (test(*group)) counted.push_back(group);
    }
    return TRegionCmns::GetPowerOfGroups(counted, fixed, kind);
}

TListGroups KeepStrongest(TListGroups groups, int limit) {
    std::stable_sort(groups.begin(), groups.end(),
                     [](const TGroup* a, const TGroup* b) { return a->GetStrength() > b->GetStrength(); });
    groups.resize(Clamp(limit, 0, CountOf(groups)));
    return groups;
}

TListGroups OwnGroupsInArea(const TRegionCmns& records, const char* asker, int area, int factionUID, int kind) {
    TListGroups groups;
    VisitGroups(records, asker, RegionsOfArea(asker, area), [&](TGroup& group) {
        if (group.FactionUID != factionUID || !IsOfKind(group, kind)) return;
        group.CalcCommander();
        groups.push_back(&group);
    });
    return groups;
}

TSubUnit* FindAblestCommander(const TListGroups& groups, int factionUID, int abilityKind) {
    auto level = [&](const TGroup& group) {
        const TAbiSubU* ability = GetCommandersAbility(group, abilityKind);
        return ability ? ability->Value : 0;
    };
    const TGroup* best = FindBestGroup(
        groups, [&](const TGroup& group) { return group.FactionUID == factionUID && level(group) > 0; }, level);
    return best ? best->GetCommander() : nullptr;
}

} // namespace

int TRegionCmns::GetNumOfOwnedGroupsInArea(RegionSpan regions, int factionUID, int kind, SupportGroups support) const {
    return SumOverOwnGroups(*this, "TRegionCmns.GetNumOfOwnedGroupsInArea", regions, factionUID,
                            [&](const TGroup& group) { return CountsAsForce(group, kind, support); });
}

int TRegionCmns::GetNumOfEnemyGroupsInArea(RegionSpan regions, int factionUID, int kind, SupportGroups support) const {
    int count = 0;
    VisitGroups(*this, "TRegionCmns.GetNumOfEnemyGroupsInArea", regions, [&](const TGroup& group) {
        count += IsEnemyOf(group, factionUID) && CountsAsForce(group, kind, support);
    });
    return count;
}

int TRegionCmns::GetNumOfUnitsSubTypesInArea(RegionSpan regions, int factionUID, const TCodeSet& subTypes,
                                             UnitsCountAs each) const {
    const CountUnitsBy by = each == UnitsCountAs::CommandSize ? CountUnitsBy::Size : CountUnitsBy::Number;
    return SumOverOwnGroups(*this, "TRegionCmns.GetNumOfUnitsSubTypesInArea", regions, factionUID,
                            [&](const TGroup& group) { return group.CountUnitsOfSubTypes(subTypes, by); });
}

int TRegionCmns::GetNumOfSubUnitsFamiliesInArea(RegionSpan regions, int factionUID, const TCodeSet& families,
                                                ElementsCountAs each) const {
    auto count = [&](const TGroup& group) {
        if (each == ElementsCountAs::One) return group.CountElementsOfFamilies(families);
        int power = 0;
        for (const TSubUnit* element : group.Elements())
            if (const int family = element->GetFamily(); families.Has(family))
                power += family == Family::Leader ? element->GetLeaderRank() : Round(element->GetPower());
        return power;
    };
    return SumOverOwnGroups(*this, "TRegionCmns.GetNumOfSubUnitsFamiliesInArea", regions, factionUID, count);
}

int TRegionCmns::GetNumOfSubUnitsSubTypesInArea(RegionSpan regions, int factionUID, const TCodeSet& subTypes,
                                                OnlyCallingFleet calling, FixedForces fixed) const {
    auto count = [&](const TGroup& group) {
        int elements = 0;
        if (calling == OnlyCallingFleet::Yes && !group.AI.CallingFleet) return elements;
        for (const TSubUnit* element : group.Elements())
            if (fixed == FixedForces::Counted || !element->GetUnit()->IsFixed())
                elements += subTypes.Has(EveryMember) || subTypes.Has(element->GetSubType()) ||
                            (subTypes.Has(EveryNonLeader) && !element->IsLeader());
        return elements;
    };
    return SumOverOwnGroups(*this, "TRegionCmns.GetNumOfSubUnitsSubTypesInArea", regions, factionUID, count);
}

int TRegionCmns::GetNumOfUnitsWithPropertyInArea(RegionSpan regions, int factionUID, OnlyNaval naval) const {
    return SumOverOwnGroups(*this, "TRegionCmns.GetNumOfUnitsSubTypesInArea", regions, factionUID,
                            [&](const TGroup& group) {
                                return naval == OnlyNaval::No || group.IsNaval() ? group.CountSupplySources() : 0;
                            });
}

int TRegionCmns::GetTransportPointsInArea(RegionSpan regions, int factionUID) const {
    // Merchants have holds too, but they stay with their trade.
    const auto pointsOf = [](const TUnit& unit) {
        return unit.HasElementWithAttribute(CommerceShipTag) ? 0 : unit.GetTransportCapacity();
    };
    return SumOverOwnGroups(*this, "TRegionCmns.GetTransportPointsInArea", regions, factionUID,
                            [&](const TGroup& group) { return SumOver(group.Units, pointsOf); });
}

int TRegionCmns::GetPowerOfGroups(const TListGroups& groups, const TFixedWeights& fixed, int kind) {
    int power = 0;
    for (const TGroup* group : groups)
        for (const TUnit* unit : group->Units)
            if (kind == AnyKind || unit->GetKind() == kind) power += WeightedPower(*unit, fixed);
    return power;
}

int TRegionCmns::GetFactionPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed,
                                          int kind) const {
    return SumPower(*this, regions, fixed, kind, [&](const TGroup& group) { return group.FactionUID == factionUID; });
}

int TRegionCmns::GetAlliedPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed,
                                         int kind) const {
    return SumPower(*this, regions, fixed, kind, [&](const TGroup& group) { return IsAllyOf(group, factionUID); });
}

int TRegionCmns::GetEnemyPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed,
                                        int kind) const {
    return SumPower(*this, regions, fixed, kind, [&](const TGroup& group) { return IsEnemyOf(group, factionUID); });
}

double TRegionCmns::GetPowerRatioAround(const TFaction& faction, int region, int range) const {
    const std::vector<int> regions = RegionDefs.GetRegionsList(region, range);
    const double allied = GetAlliedPowerInRegions(regions, faction.UID, UsualFixedWeights, ForceKind::Land);
    const int enemy = GetEnemyPowerInRegions(regions, faction.UID, UsualFixedWeights, ForceKind::Land);
    return Clamp(allied / std::max(1, enemy), 0.2, 10);
}

TListGroups TRegionCmns::GetMostPowEnemyGroupSeen(int limit, RegionSpan regions, const TFaction& faction, int kind,
                                                  OnlySeen seen, std::span<TGroup* const> except) const {
    TListGroups groups;
    const bool allKnown = VisitGroups(*this, "TRegionCmns.GetMostPowEnemyGroupSeen", regions, [&](TGroup& group) {
        const int fittingKind = RegionDefs.GetForceKind(group.StartSubSpace);
        if (IsOfKind(group, kind) && IsOfKind(group, fittingKind) && IsEnemyOf(group, faction.UID) &&
            !Contains(except, &group) && (seen == OnlySeen::No || group.IsSeenBy(faction)))
            groups.push_back(&group);
    });
    return KeepStrongest(std::move(groups), allKnown ? limit : 0);
}

TListGroups TRegionCmns::GetMostPowOwnedGroup(int limit, RegionSpan regions, const TFaction& faction, int kind,
                                              FixedForces fixed, std::span<TGroup* const> except) const {
    TListGroups groups;
    for (const int region : regions)
        if (const TRegion* view = faction.Regions->Find(region))
            for (TGroup* group : view->Groups)
                if (IsOfKind(*group, kind) && !Contains(except, group) &&
                    (fixed == FixedForces::Counted || !group->HasFixedUnit()))
                    groups.push_back(group);
    return KeepStrongest(std::move(groups), limit);
}

TListGroups TRegionCmns::GetGroupsInRange(int region, int kind, Relation relation, const TFaction* faction,
                                          int range) const {
    TListGroups groups;
    VisitGroups(*this, "TRegionCmns.GetGroupsInRange", RegionDefs.GetRegionsList(region, range), [&](TGroup& group) {
        if (IsOfKind(group, kind) && StandsInRelation(group, relation, faction)) groups.push_back(&group);
    });
    return groups;
}

int TRegionCmns::CountElementsWithAttributeInRange(int region, int range, std::string_view attribute, Relation relation,
                                                   const TFaction* faction) const {
    return SumOver(GetGroupsInRange(region, AnyKind, relation, faction, range),
                   [&](const TGroup& group) { return group.CountElementsWithAttribute(attribute); });
}

TSubUnit* TRegionCmns::GetLeaderByAbiInArea(int area, int factionUID, int abilityFamily) const {
    return FindAblestCommander(OwnGroupsInArea(*this, "TRegionCmns.GetLeaderByAbiInArea", area, factionUID, AnyKind),
                               factionUID, abilityFamily);
}

TSubUnit* TRegionCmns::GetLeaderByAbiInRegion(int factionUID, int region, int abilityFamily) const {
    return FindAblestCommander(GetItem(region).Groups, factionUID, abilityFamily);
}

TSubUnit* TRegionCmns::GetLeaderByPrevalence(int area, int factionUID, LeaderPost post, int kind) const {
    return FindPrevailingLeader(
        OwnGroupsInArea(*this, "TRegionCmns.GetLeaderByPrevalence", area, factionUID, kind), kind,
        [&](const TGroup& group) { return post == LeaderPost::GHQ ? group.GetGHQLeader() : group.GetCommander(); });
}
