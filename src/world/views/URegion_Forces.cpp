// Questions about one faction's groups, units and leaders in a region.
#include "forces/definitions/UUnitDef.h"
#include "foundation/lists/URandomBag.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

/// A group with a slower element does not count as mobile.
constexpr int CrawlingMoveRatio = 20;

template <class Value>
int SumOverUnits(const TListGroups& groups, Value value) {
    return SumOver(groups, [&](const TGroup& group) { return SumOver(group.Units, value); });
}

auto AmongSheltered(OnlySheltered only) {
    return [=](const TGroup& group) { return only == OnlySheltered::No || group.IsSheltered(); };
}

int PickWeight(const TGroup& group, int mask) {
    if ((mask & PickMask::NotPassive && IsPassive(group)) || (mask & PickMask::Offensive && !IsOffensive(group)) ||
        (mask & PickMask::Outside && group.IsSheltered()) || (mask & PickMask::Inside && !group.IsSheltered()) ||
        (mask & PickMask::ByTroopUnits && group.IsLeadersOnly()))
        return 0;
    if (mask & PickMask::ByLineUnits) return group.CountLineUnits();
    if (mask & PickMask::ByTroopUnits) return group.CountTroopUnits();
    return mask & PickMask::BySupplySources ? group.CountSupplySources() : 1;
}

bool IsSuchALeader(const TSubUnit* leader, int rank, int kind, TRegion::RankMatch match) {
    if (!leader || !leader->CanCommandKind(kind)) return false;
    return match == TRegion::RankMatch::OrAbove ? leader->GetLeaderRank() >= rank : leader->GetLeaderRank() == rank;
}

} // namespace

TGroup* TRegion::FindGroupOfKind(int kind) const {
    return FirstWhere(Groups, [&](const TGroup& group) { return IsOfKind(group, kind); });
}

int TRegion::CountGroupsOfKind(int kind, ShelteredGroups sheltered) const {
    return SumOver(Groups, [&](const TGroup& group) {
        return IsOfKind(group, kind) && (sheltered == ShelteredGroups::Counted || !group.IsSheltered());
    });
}

bool TRegion::HasLandGroup() const {
    return FindGroupOfKind(ForceKind::Land);
}

bool TRegion::HasFleet() const {
    return FindGroupOfKind(ForceKind::Naval);
}

bool TRegion::HasFleetInHarbor() const {
    return AnyWhere(Groups, [](const TGroup& group) { return group.IsInHarbor(); });
}

bool TRegion::HasShelteredLandGroup() const {
    return HasStructures() &&
           AnyWhere(Groups, [](const TGroup& group) { return group.IsLand() && group.IsSheltered(); });
}

bool TRegion::HasFieldLandGroup(int posture) const {
    return AnyWhere(Groups, [&](const TGroup& group) {
        return group.IsLand() && !group.IsSheltered() && group.Posture == posture;
    });
}

bool TRegion::HasGroupMovingTo(int region) const {
    return AnyWhere(Groups, [&](TGroup& group) {
        return group.IsLand() && group.IsMoving() && group.GetNextSubSpaceUID() == region &&
               group.GetLinkStatus() != LinkStatus::PartnerGone;
    });
}

TGroup* TRegion::FindBestTransportFleet() const {
    return FindBestGroup(
        Groups, [](const TGroup& group) { return group.IsNaval() && !group.HasFixedUnit(0); },
        [](const TGroup& fleet) { return fleet.GetFreeTransportCapacity(); });
}

TGroup* TRegion::FindLongestRangeGroup(OnlySheltered only) const {
    return FindBestGroup(Groups, AmongSheltered(only), [](const TGroup& group) { return group.GetMaxRange(); });
}

TGroup* TRegion::FindMostEntrenchedGroup(OnlySheltered only) const {
    TGroup* best = FindBestGroup(Groups, AmongSheltered(only), [](const TGroup& group) { return group.Entrenchment; });
    return best && best->Entrenchment > 0 ? best : nullptr;
}

TGroup* TRegion::PickRandomGroup(int mask) const {
    TRandomPntBag<TGroup> bag;
    for (TGroup* group : Groups) bag.Add(group, PickWeight(*group, mask));
    return bag.Draw();
}

int TRegion::SumStrengthOfKind(int kind) const {
    return SumOver(Groups, [&](const TGroup& group) { return IsOfKind(group, kind) ? group.GetStrength() : 0; });
}

int TRegion::SumFleetStrength() const {
    return SumStrengthOfKind(ForceKind::Naval);
}

int TRegion::SumWeightOfKind(int kind) const {
    return SumOver(Groups, [&](const TGroup& group) {
        return IsOfKind(group, kind) && !group.HasFixedUnit(CrawlingMoveRatio) ? group.GetWeight() : 0;
    });
}

std::vector<int> TRegion::GetUnitList() const {
    std::vector<int> uids;
    for (const TGroup* group : Groups)
        for (const TUnit* unit : group->Units) uids.push_back(unit->UID);
    return uids;
}

int TRegion::CountUnitsWithAttribute(std::string_view name) const {
    return SumOver(Groups, [&](const TGroup& group) { return group.CountUnitsWithAttribute(name); });
}

int TRegion::CountUnitsOfSubTypes(const TCodeSet& subTypes) const {
    return SumOverUnits(Groups, [&](const TUnit& unit) {
        return !unit.IsLeaderOnly() && (subTypes.Has(EveryMember) || subTypes.Has(unit.GetSubType()));
    });
}

int TRegion::CountUnitsOfDef(const TUnitDef& def, WithCombined combined) const {
    return SumOverUnits(Groups, [&](const TUnit& unit) {
        int count = unit.UnitType == def.UID;
        if (combined == WithCombined::Yes)
            for (const TCombinedEntry& entry : unit.GetCombinedEntries()) count += entry.DefUID == def.UID;
        return count;
    });
}

TUnit* TRegion::PickRandomUnit(int subType, BareLeaders leaders, int kind) const {
    TRandomPntBag<TUnit> bag;
    for (const TGroup* group : Groups)
        for (TUnit* unit : group->Units)
            if (IsOfKind(*group, kind) && (subType == -1 || unit->GetSubType() == subType) &&
                (leaders == BareLeaders::Counted || !unit->IsLeaderOnly()))
                bag.Add(unit);
    return bag.Draw();
}

int TRegion::CountMatchingElements(const TCodeSet& families) const {
    return SumOver(Groups, [&](const TGroup& group) {
        return families.Has(EveryMember) ? group.GetSubUnitCount() : group.CountElementsOfFamilies(families);
    });
}

int TRegion::CountElements(int kind, SupportElements support, FixedForces fixed) const {
    int count = 0;
    for (const TGroup* group : Groups) {
        if (fixed == FixedForces::Ignored && group->HasFixedUnit()) continue;
        for (const TSubUnit* element : group->Elements())
            count += (kind == AnyKind || element->GetKind() == kind) &&
                     (support == SupportElements::Counted || !element->IsSupport());
    }
    return count;
}

int TRegion::CountLeaders(int rank, int kind, RankMatch match) const {
    return SumOverUnits(Groups, [&](const TUnit& unit) { return IsSuchALeader(unit.GetLeader(), rank, kind, match); });
}

std::string TRegion::GetLeaderNames(int rank, int kind, RankMatch match) const {
    std::string names;
    for (const TGroup* group : Groups)
        if (IsSuchALeader(group->GetCommander(), rank, kind, match))
            names += "|" + group->GetCommanderUnit()->GetName();
    return names;
}

TSubUnit* TRegion::FindSubUnitInGroups(int kind) const {
    return FindPrevailingLeader(
        Groups, kind, [&](const TGroup& group) { return IsOfKind(group, kind) ? group.GetCommander() : nullptr; });
}

const TAbiSubU* TRegion::GetTopLeaderAbility(int kind, int family) const {
    const TSubUnit* commander = FindSubUnitInGroups(kind);
    return commander ? commander->GetBestAbility(Appliance::Leader, family) : nullptr;
}
