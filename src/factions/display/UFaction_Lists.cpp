// The filtered and sorted lists of units and groups that the classic ledger shows.
#include "factions/UFaction.h"

#include "forces/groups/UGroup.h"
#include "forces/groups/UGroup_Common.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "world/views/URegion.h"

#include <optional>

namespace {

/// The highest value comes first. What has none is left out of the list.
using TSortValue = std::optional<int>;

template <class Item>
std::vector<Item*> SortedBy(const std::vector<Item*>& items, auto valueOf) {
    std::vector<std::pair<int, Item*>> valued;
    for (Item* item : items)
        if (const TSortValue value = valueOf(*item)) valued.emplace_back(*value, item);
    std::stable_sort(valued.begin(), valued.end(), [](const auto& a, const auto& b) { return a.first > b.first; });

    std::vector<Item*> sorted;
    for (const auto& entry : valued) sorted.push_back(entry.second);
    return sorted;
}

/// Falls as the first three characters rise.
int AlphabeticValue(std::string_view text) {
    const std::string start = PadOrCut(text, 3);
    const auto code = [&](int index) { return static_cast<unsigned char>(start[index]); };
    return 16776705 - (code(0) * 65535 + code(1) * 255 + code(2));
}

/// "5th" comes before "12th".
int NameValue(std::string_view name) {
    const std::string text = PadRight(name, 3);
    const bool singleDigit = text[0] >= '1' && text[0] <= '9' && !(text[1] >= '0' && text[1] <= '9');
    return AlphabeticValue(singleDigit ? "00" + text : text);
}

std::string_view WithoutTitle(std::string_view name) {
    for (std::string_view title : {"VON", "LORD", "SIR"})
        if (ContainsText(name, title)) name.remove_prefix(std::min(name.size(), title.size() + 1));
    return name;
}

// --- Units

bool IsMostly(const TUnit& unit, const TCodeSet& families) {
    return 2 * unit.CountElementsOfFamilies(families) > unit.Count();
}

bool Passes(const TUnit& unit, int filter) {
    using namespace Family;
    const TSubUnit* leader = unit.GetLeader();
    switch (filter) {
    case UnitFilter::LandLeaders: return leader && leader->IsLandLeader();
    case UnitFilter::NavalLeaders: return leader && leader->IsNavalLeader();
    case UnitFilter::Headquarters:
        return rulCommandChain == CommandChain::ByStaffUnit
                   ? unit.HasFamily11Element()
                   : rulCommandChain == CommandChain::ByLeader && unit.GetLeaderRank() == TSubUnit::MaxLeaderRank;
    case UnitFilter::Combat: return unit.IsCombatUnit();
    case UnitFilter::LightTroops: return unit.GetSubType() == SubType::Irregular;
    case UnitFilter::Artillery: return IsMostly(unit, {LightArtillery, MediumArtillery, HeavyArtillery});
    case UnitFilter::Ships: return unit.GetSubType() == SubType::Ship;

    case LineInfantry:
    case Militia: return IsMostly(unit, {filter});
    case Cavalry: return IsMostly(unit, {Cavalry, LightVehicle, MediumVehicle});
    case HeavyCavalry: return IsMostly(unit, {HeavyCavalry, HeavyVehicle, SuperHeavyVehicle, ArmoredTrain});
    case HeavyWarship: return unit.CountElementsOfFamilies({HeavyWarship, HeavyCoastalShip, Carrier}) > 0;
    case LightWarship: return IsMostly(unit, {LightWarship, LightCoastalShip});
    case RaiderShip: return IsMostly(unit, {RaiderShip, Submarine});
    case TransportShip: return IsMostly(unit, {TransportShip, SubTransport});
    }
    constexpr int unmixed[] = {Skirmisher, Raider, LightArtillery, MediumArtillery, HeavyArtillery,
                               Supply,     Goods,  Service,        Engineer,        NavalEngineer};
    return !Contains(unmixed, filter) || unit.GetUnitFamily() == filter;
}

TSortValue ValueOf(const TUnit& unit, UnitSort sort, const TFaction& faction) {
    if (unit.Count() == 0) return std::nullopt;
    const TSubUnit& first = *unit.GetSubUnit(0);
    const TSubUnit* leader = unit.GetLeader();
    switch (sort) {
    case UnitSort::Region: return AlphabeticValue(unit.GetParentGroup()->GetStartRegionName()) + first.GetLeaderRank();
    case UnitSort::Name: return NameValue(WithoutTitle(leader ? leader->GetName() : unit.GetDisplayName()));
    case UnitSort::Elements: return unit.Count();
    case UnitSort::Hits: return unit.GetTotalHits();
    case UnitSort::SubType: return unit.GetSubType();
    case UnitSort::Power: return unit.GetPower();
    case UnitSort::Experience: return first.GetExperienceLevel();
    case UnitSort::Supply: return unit.GetTotalCurrentSupplies(SupplyType::General);
    case UnitSort::Ammo: return unit.GetTotalCurrentSupplies(SupplyType::Ammo);
    case UnitSort::Seniority: return first.GetLeaderRank() * 255 - first.GetSeniority() + 100;
    case UnitSort::Strategic: return first.StrategicRating();
    case UnitSort::Offensive: return first.OffensiveRating();
    case UnitSort::Defensive: return first.DefensiveRating();
    case UnitSort::Assault: return first.Assault(AssaultRole::Attack) * (leader ? 100 : 1);
    case UnitSort::Cohesion: return unit.GetAverageCohesion();
    case UnitSort::Cost: return faction.GetUnitDefCost(unit.UnitType).Money;
    }
    return std::nullopt;
}

// --- Groups

bool Passes(const TGroup& group, GroupFilter filter) {
    const auto isShortOf = [&](int type) {
        return group.GetSupplyPercent(type) <= LowGroupPercent && !group.IsLeadersOnly();
    };
    const auto isFixed = [](const TUnit* unit) { return unit->IsFixed(); };
    switch (filter) {
    case GroupFilter::Land: return group.HasUnitOfKind(ForceKind::Land, SkipLoneLeaders::Yes);
    case GroupFilter::Naval: return group.HasUnitOfKind(ForceKind::Naval, SkipLoneLeaders::Yes);
    case GroupFilter::LowSupply: return isShortOf(SupplyType::General);
    case GroupFilter::LowAmmo: return isShortOf(SupplyType::Ammo);
    case GroupFilter::LowHits: return group.GetHitsPercent(HitsAgainst::Nominal) <= LowGroupPercent;
    case GroupFilter::LowCohesion: return group.GetCohesionPercent() <= LowGroupPercent;
    case GroupFilter::BadlyCommanded: return group.GetStackCmdPenaltyDefault() >= BadCommandPenalty;
    case GroupFilter::InCommandChain: return !group.IsPlainStack();
    case GroupFilter::OutOfCommandChain: return group.IsPlainStack();
    case GroupFilter::Mobile: return !std::all_of(group.Units.begin(), group.Units.end(), isFixed);
    case GroupFilter::Fixed: return std::any_of(group.Units.begin(), group.Units.end(), isFixed);
    default: return true;
    }
}

TSortValue ValueOf(const TGroup& group, GroupSort sort) {
    switch (sort) {
    case GroupSort::Region: return group.IsEmpty() ? TSortValue() : AlphabeticValue(group.GetStartRegionName());
    case GroupSort::Name: return NameValue(group.GetName());
    case GroupSort::Units: return group.Count();
    case GroupSort::Hits: return group.GetHitsPercent(HitsAgainst::Nominal);
    case GroupSort::Strength: return group.GetStrength();
    case GroupSort::Supply: return group.GetSupplyPercent(SupplyType::General);
    case GroupSort::Cohesion: return group.GetCohesionPercent();
    case GroupSort::CommandPenalty: return group.GetStackCmdPenaltyDefault();
    default: return std::nullopt;
    }
}

TListGroups GroupsByRegion(const TFaction& faction) {
    TListGroups groups;
    for (const TRegion* view : *faction.Regions) groups.insert(groups.end(), view->Groups.begin(), view->Groups.end());
    return groups;
}

} // namespace

void TFaction::FillUnitsList(UnitSort sort, int filter) {
    Caches.UnitDefCounts.clear();
    std::vector<TUnit*> units = GetAllUnits();
    std::erase_if(units, [&](const TUnit* unit) { return !Passes(*unit, filter); });
    Listed.UnitsList = SortedBy(units, [&](const TUnit& unit) { return ValueOf(unit, sort, *this); });
}

void TFaction::FillGroupsList(GroupSort sort, GroupFilter filter) {
    TListGroups groups = GroupsByRegion(*this);
    std::erase_if(groups, [&](const TGroup* group) { return !Passes(*group, filter); });
    Listed.GroupsList = SortedBy(groups, [&](const TGroup& group) { return ValueOf(group, sort); });
}
