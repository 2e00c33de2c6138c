// Counts, power and draws among the forces of all factions in one region.
#include "factions/UFactions.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

bool PassesGroupMask(const TGroup& group, int mask) {
    auto fails = [&](int bit, auto holds) { return (mask & bit) && !holds(); };
    auto isTroop = [](const TUnit* unit) { return !unit->IsLeaderOnly() && !unit->IsSupportUnit(); };
    return !(
        fails(GroupMask::Passive, [&] { return IsPassive(group); }) ||
        fails(GroupMask::NotPassive, [&] { return !IsPassive(group); }) ||
        fails(GroupMask::Offensive, [&] { return IsOffensive(group); }) ||
        fails(GroupMask::Outside, [&] { return !group.IsSheltered(); }) ||
        fails(GroupMask::Inside, [&] { return group.IsSheltered(); }) ||
        fails(GroupMask::NotOnlyLeaders, [&] { return !group.IsLeadersOnly(); }) ||
        fails(GroupMask::NotOnlySupport,
              [&] { return std::any_of(group.Units.begin(), group.Units.end(), isTroop); }) ||
        fails(GroupMask::RetreatUndecided, [&] { return group.GetDisengageState() == DisengageState::NotChecked; }) ||
        fails(GroupMask::NotGHQ, [&] { return !group.IsGHQStack(); }));
}

bool PassesUnitMask(const TGroup& group, int mask) {
    return !((mask & UnitMask::NotPassive && IsPassive(group)) || (mask & UnitMask::Offensive && !IsOffensive(group)) ||
             (mask & UnitMask::Outside && group.IsSheltered()) || (mask & UnitMask::Inside && !group.IsSheltered()));
}

bool PassesUnitMask(const TUnit& unit, int mask) {
    return !((mask & UnitMask::NoLeaders && unit.IsLeaderOnly()) ||
             (mask & (UnitMask::NoSupport | UnitMask::LineOnly) && unit.IsSupportUnit()) ||
             (mask & UnitMask::NoSupplySources && unit.IsSupplySource()) ||
             (mask & UnitMask::AbleToCapture && (unit.GetUnitDef().Pillage > 0 || unit.CannotCapture())) ||
             (mask & UnitMask::SupportOnly && !unit.IsSupportUnit()));
}

bool PassesUnitMask(const TSubUnit& element, int mask) {
    return !((mask & UnitMask::NoLeaders && element.IsLeaderOnly()) ||
             (mask & (UnitMask::NoSupport | UnitMask::LineOnly) && element.IsSupport()) ||
             (mask & UnitMask::NoSupplySources &&
              (element.GetFamily() == Family::Supply || element.GetFamily() == Family::TransportShip)));
}

template <class Test>
int CountUnits(const TRegionCmn* record, int kind, Tally tally, int mask, Test test) {
    int count = 0;
    if (!record) return count;
    for (const TGroup* group : record->Groups) {
        if (!IsOfKind(*group, kind) || !PassesUnitMask(*group, mask) || !test(*group)) continue;
        for (const TUnit* unit : group->Units) {
            if (!PassesUnitMask(*unit, mask)) continue;
            if (tally == Tally::Wholes)
                ++count;
            else
                for (const TSubUnit* element : unit->Elements) count += PassesUnitMask(*element, mask);
        }
    }
    return count;
}

int EntrenchedStrength(const TGroup& group) {
    if (group.Entrenchment <= 0) return group.GetStrength();
    const int exposure = Round(100 * std::pow(cbtProtCoef / 100.0, group.Entrenchment));
    return Round(double(group.GetStrength()) / std::max(1, exposure) * 100);
}

int PoliceOf(const TGroup& group) {
    const int police = SumOver(group.Elements(), &TSubUnit::Police);
    const TAbiSubU* ability = group.GetBestCommanderAbility(AbilityKind::Loyalty);
    return ability ? police * Round(ability->Def->GetParam(LoyaltyParam::Police) / 100.0) : police;
}

bool IsActiveArmy(const TGroup& group) {
    return group.IsLand() && !IsPassive(group);
}

} // namespace

int TRegionCmns::CountGroups(int kind, const TFaction* faction, Tally tally, int mask, WallSide side, Relation relation,
                             int region) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        if (!IsOfKind(group, kind) || !IsOnSide(group, side) || !StandsInRelation(group, relation, faction) ||
            !PassesGroupMask(group, mask))
            return 0;
        return tally == Tally::Elements ? group.GetSubUnitCount() : 1;
    });
}

int TRegionCmns::CountGroupsSeen(int kind, const TFaction& faction, const TSeenGroupsFilter& filter, Relation relation,
                                 int region) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        return IsOfKind(group, kind) && IsOnSide(group, filter.Side) && StandsInRelation(group, relation, &faction) &&
               (!filter.RetreatUndecided || group.GetDisengageState() == DisengageState::NotChecked) &&
               (!filter.WithPreviousTarget || group.Battle.PrevTargetFactionUID != NoUID) &&
               (!filter.UnderFog || !FoWActivated || group.IsSeenBy(faction));
    });
}

int TRegionCmns::CountGroupsOfKind(int kind, int region) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) { return IsOfKind(group, kind); });
}

int TRegionCmns::GetFriendlyGroupsNb(int kind, int factionUID, Tally tally, int mask, int region) const {
    return CountUnits(FetchOrReport("TRegionCmns.GetFriendlyGroupsNb", region), kind, tally, mask,
                      [&](const TGroup& group) { return IsAllyOf(group, factionUID); });
}

int TRegionCmns::GetOwnedUnitsNb(int kind, int factionUID, Tally tally, int mask, int region) const {
    return CountUnits(FetchOrReport("TRegionCmns.GetOwnedUnitsNb", region), kind, tally, mask,
                      [&](const TGroup& group) { return group.FactionUID == factionUID; });
}

int TRegionCmns::GetEnemyGroupsNb(int kind, int factionUID, Tally tally, int mask, int region) const {
    return CountUnits(FetchOrReport("TRegionCmns.GetEnemyGroupsNb", region), kind, tally, mask,
                      [&](const TGroup& group) { return IsEnemyOf(group, factionUID); });
}

bool TRegionCmns::HasHostileTroops(int factionUID, int region) const {
    return GetEnemyGroupsNb(ForceKind::Land, factionUID, Tally::Wholes, UnitMask::NoLeaders, region) > 0;
}

int TRegionCmns::GetEnemyPower(const TFaction& faction, int region, CountTrenches trenches, OnlySeen seen,
                               int kind) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        if (!IsOfKind(group, kind) || !StandsInRelation(group, Relation::Enemy, &faction)) return 0;
        if (seen == OnlySeen::Yes && FoWActivated && !group.IsSeenBy(faction)) return 0;
        return trenches == CountTrenches::Yes ? EntrenchedStrength(group) : group.GetStrength();
    });
}

int TRegionCmns::GetAlliedPower(const TFaction& faction, int region, int kind) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        return IsOfKind(group, kind) && StandsInRelation(group, Relation::Allied, &faction) ? group.GetStrength() : 0;
    });
}

TGroup* TRegionCmns::GetStrongestAlliedGroup(const TFaction& faction, int region, int kind) const {
    return FindBestGroup(
        GetItem(region).Groups,
        [&](const TGroup& group) { return IsOfKind(group, kind) && IsAllyOf(group, faction.UID); },
        [](const TGroup& group) { return group.GetStrength(); });
}

bool TRegionCmns::HasEnemyNavalPresence(const TFaction& faction, int region) const {
    for (const int water : RegionDefs.GetAdjWaterRegionsList(region))
        if (GetEnemyPower(faction, water, CountTrenches::No, OnlySeen::No, ForceKind::Naval) > 0) return true;
    return false;
}

TFaction* TRegionCmns::GetStrongestEnemyFaction(int kind, int region, PassiveGroups passive, const TFaction* faction,
                                                WallSide side) const {
    const std::vector<TFaction*> present = GetFactionsWithUnits(kind, region, passive, side);
    if (!faction && present.size() == 1) return present.front(); // as nearly everywhere: nobody need be counted
    TFaction* strongest = nullptr;
    int highest = 0;
    for (TFaction* other : present) {
        if (faction && !faction->IsEnemyOf(other)) continue;
        if (const int strength = other->Regions->At(region).SumStrengthOfKind(kind); !strongest || strength > highest) {
            strongest = other;
            highest = strength;
        }
    }
    return strongest;
}

TGroup* TRegionCmns::DrawGroupInRegion(int factionUID, int region, int kind) const {
    TRandomPntBag<TGroup> bag;
    for (TGroup* group : GetItem(region).Groups)
        if (IsOfKind(*group, kind) && IsEnemyOf(*group, factionUID))
            bag.Add(group, std::max(1, group->CountTroopUnits()));
    return bag.Draw();
}

TUnit* TRegionCmns::DrawEnemyUnit(int kind, int region, BareLeaders leaders, PassiveGroups passive,
                                  int factionUID) const {
    TRandomPntBag<TFaction> bag;
    for (const TGroup* group : GetItem(region).Groups) {
        if (!IsOfKind(*group, kind) || IsIgnored(*group, passive) || !IsEnemyOf(*group, factionUID)) continue;
        for (const TUnit* unit : group->Units)
            if (leaders == BareLeaders::Counted || (!unit->IsLeaderOnly() && !unit->IsSupplySource()))
                bag.Add(group->GetFaction(), unit->GetTotalHits(CapHits::At256));
    }
    const TFaction* drawn = bag.Draw();
    return drawn ? drawn->Regions->At(region).PickRandomUnit(-1, leaders, kind) : nullptr;
}

int TRegionCmns::GetPoliceValue(int region, int factionUID, OfEnemies enemies) const {
    const TRegionCmn* record = FetchOrReport("TRegionCmns.GetPoliceValue", region);
    if (!record) return 0;
    return SumOver(record->Groups, [&](const TGroup& group) {
        const bool counts =
            enemies == OfEnemies::No || (group.FactionUID != factionUID && IsEnemyOf(group, factionUID));
        return counts && IsActiveArmy(group) ? PoliceOf(group) : 0;
    });
}

int TRegionCmns::GetPatrolValue(int region, int factionUID, OfEnemies enemies) const {
    const TRegionCmn* record = FetchOrReport("TRegionCmns.GetPatrolValue", region);
    if (!record) return 0;
    return SumOver(record->Groups, [&](const TGroup& group) {
        const bool counts = enemies == OfEnemies::No ? group.FactionUID == factionUID : IsEnemyOf(group, factionUID);
        return counts && IsActiveArmy(group) ? SumPatrol(group) : 0;
    });
}

int TRegionCmns::SumGroupStat(const TCodeSet& families, int region, Relation relation, const TFaction* faction) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        return StandsInRelation(group, relation, faction) ? group.CountElementsOfFamilies(families) : 0;
    });
}

int TRegionCmns::CountElementsMatching(std::string_view filter, int region, Relation relation,
                                       const TFaction* faction) const {
    return SumOver(GetItem(region).Groups, [&](const TGroup& group) {
        return StandsInRelation(group, relation, faction) ? group.CountElementsMatching(filter) : 0;
    });
}

std::vector<TFaction*> TRegionCmns::GetFactionsInRegion(int region) const {
    std::vector<TFaction*> factions;
    for (const TRegionInfos& infos : GetItem(region).Infos) factions.push_back(infos.Faction);
    return factions;
}

std::vector<TFaction*> TRegionCmns::GetFactionsWithUnits(int kind, int region, PassiveGroups passive,
                                                         WallSide side) const {
    std::vector<TFaction*> factions;
    if (const TRegionCmn* record = FetchOrReport("TRegionCmns.GetFactionWithUnitsList", region))
        for (const TGroup* group : record->Groups)
            if (IsOfKind(*group, kind) && !IsIgnored(*group, passive) && IsOnSide(*group, side))
                AddFactionOf(*group, factions);
    return factions;
}

std::vector<int> TRegionCmns::GetFactionWithUnitsList(int kind, int region, PassiveGroups passive) const {
    std::vector<int> uids;
    for (const TFaction* faction : GetFactionsWithUnits(kind, region, passive)) uids.push_back(faction->UID);
    std::sort(uids.begin(), uids.end());
    return uids;
}

void TRegionCmns::GetCommerceShipFactions(int region, std::vector<TFaction*>& factions) const {
    for (const TGroup* group : GetItem(region).Groups)
        if (group->CountElementsWithAttribute(CommerceShipTag) > 0) AddFactionOf(*group, factions);
}
