// What regions are worth: victory points, objectives, strategic value, and the cities and harbors of an area.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/military/UKnowledge.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

constexpr int HighestTier = 3;

int ValueOfTransport(int level) {
    switch (level) {
    case Transport::Track: return 3;
    case Transport::Road: return 6;
    case Transport::MajorRoad: return 9;
    case Transport::Rail:
    case Transport::DestroyedRail: return 18;
    case Transport::DoubleRail:
    case Transport::DestroyedDoubleRail: return 27;
    default: return 0;
    }
}

/// Under the loyalty rule, disloyal land only counts for a faction with regulars or cavalry in it.
bool HasFirmHold(const TFaction& faction, int region) {
    if (!GameSim->LoyaltyRule || AreForcesLeftOut(faction)) return true;
    const TRegion& view = faction.Regions->At(region);
    return view.GetLoyalty() >= popLoyaltyStratControl ||
           view.CountUnitsOfSubTypes({SubType::Regular, SubType::Cavalry}) > 0;
}

int ObjectiveTier(const TFaction& faction, int region) {
    if (faction.Victory.KeyRegions.HasKey(region)) return HighestTier;
    return faction.IsObjectiveRegion(region) ? TRegionCmns::GetValueTier(faction.GetObjectiveValue(region)) : 0;
}

template <class OwnerTest>
std::vector<int> ListCities(const TRegionCmns& records, RegionSpan regions, OnlyVPHeld held, OwnerTest test) {
    std::vector<int> cities;
    for (const int region : regions)
        if (const TFaction* owner = records.GetCityOwner(region);
            owner && test(*owner) && (held == OnlyVPHeld::No || records.GetVPHolder(region) == owner))
            cities.push_back(region);
    return cities;
}

struct TCityLevels {
    int Sum = 0, Cities = 0;

    void Add(const TRegionCmn& record, int factionUID, BlockedRegions blocked) {
        if (blocked == BlockedRegions::Ignored && record.BlockState == Block::ForGood) return;
        const TStructure* city = record.Structures.FindCity();
        if (!city || city->FactionUID != factionUID) return;
        Sum += city->Level;
        ++Cities;
    }
};

TCityLevels CityLevelsIn(const TRegionCmns& records, int area, int factionUID, BlockedRegions blocked) {
    TCityLevels levels;
    if (const TArea* regions = Areas.Get(area))
        for (const int region : *regions) levels.Add(records.GetItem(region), factionUID, blocked);
    return levels;
}

} // namespace

RegionSpan RegionsOfArea(const char* asker, int area) {
    if (Areas.IsArea(area)) return *Areas.Get(area);
    LogMsg({asker, "Unknown area", area}, Critical);
    return {};
}

int TRegionCmns::GetRegionValue(int region) const {
    const TRegionCmn& record = GetItem(region);
    int value =
        record.VP * 10 + record.Development / 5 + ValueOfTransport(record.TransportLvl) + record.GetPopTotal() / 50;
    for (const TStructure* structure : record.Structures)
        value += std::max(2, structure->GetDef().VPGainOnStcBuilt) * structure->Level / 2;
    return record.Owner ? value + record.Owner->GetObjectiveValue(region) : value;
}

int TRegionCmns::GetMostValuableRegion(RegionSpan regions) const {
    int best = NoUID, highest = NotANumber;
    for (const int region : regions)
        if (const int value = GetRegionValue(region); value > highest) {
            best = region;
            highest = value;
        }
    return best;
}

bool TRegionCmns::AllRegionsBlocked(RegionSpan regions) const {
    return std::all_of(regions.begin(), regions.end(), [&](int region) { return GetItem(region).IsBlocked(); });
}

TFaction* TRegionCmns::GetVPHolder(int region) const {
    const TRegionCmn& record = GetItem(region);
    if (record.VP == 0 || record.IsBlocked() || !record.Owner) return nullptr;
    return HasFirmHold(*record.Owner, region) ? record.Owner : nullptr;
}

int TRegionCmns::GetOwnedVP(const TFaction& faction, int region) const {
    return GetVPHolder(region) == &faction ? GetItem(region).VP : 0;
}

int TRegionCmns::GetOwnedVPInArea(RegionSpan area, const TFaction& faction) const {
    int points = 0;
    for (const int region : area) points += GetOwnedVP(faction, region);
    return points;
}

int TRegionCmns::GetVPInArea(RegionSpan area) const {
    int points = 0;
    for (const int region : area) points += GetItem(region).VP;
    return points;
}

TVPRegions TRegionCmns::GetVPRegionsOnMap() const {
    TVPRegions found;
    for (const TRegionCmn* record : Items)
        if (record->VP > 0) {
            found.Regions.push_back(record->UID);
            found.Total += record->VP;
        }
    return found;
}

void TRegionCmns::UpdateVPInfos() {
    VPInfos.clear();
    for (const TRegionCmn* record : Items) {
        if (record->VP == 0) continue;
        const TFaction* holder = GetVPHolder(record->UID);
        VPInfos.push_back({record->UID, holder ? holder->UID : NoUID, record->VP});
    }
}

bool TRegionCmns::IsObjectiveRegion(const TFaction& faction, int region) const {
    const TRegionCmn& record = GetItem(region);
    return !record.IsBlocked() && (record.VP > 0 || faction.IsObjectiveRegion(region));
}

bool TRegionCmns::IsObjectiveHeld(const TFaction& faction, int region, IgnoreOwner ignore) const {
    if (!faction.IsObjectiveRegion(region) || GetItem(region).IsBlocked()) return false;
    if (ignore == IgnoreOwner::Yes) return true;
    if (const TFaction* owner = GetStructureOwner(region)) return owner == &faction && HasFirmHold(faction, region);
    return GetFriendlyGroupsNb(ForceKind::Land, faction.UID, Tally::Wholes, UnitMask::Fighting, region) > 0;
}

bool TRegionCmns::IsUnsecured(const TFaction& faction, int region) const {
    return GetOwner(region) == &faction && IsObjectiveRegion(faction, region) && !HasFirmHold(faction, region);
}

int TRegionCmns::GetValueTier(int value) {
    if (value == 0) return 0;
    return value <= 2 ? 1 : value <= 5 ? 2 : HighestTier;
}

int TRegionCmns::GetStrategicValue(const TFaction& faction, int region, ValueFor whom) const {
    const TRegionCmn& record = GetItem(region);
    if (record.BlockState == Block::ForGood || !RegionDefs.IsLandRegion(region)) return 0;

    int objectiveTier = ObjectiveTier(faction, region);
    if (whom == ValueFor::AllFactions)
        for (const TFaction* other : *GameSim->Factions)
            objectiveTier = std::max(objectiveTier, ObjectiveTier(*other, region));
    const TAITuning& tuning = faction.AI.Guide->Tuning;
    int value = Round(std::sqrt(GetValueTier(record.VP))) +
                Round(double(objectiveTier) * tuning.aiLRV_ObjValue / std::max(1, tuning.aiLRV_VPValue));

    constexpr int LevelsOfGreatPlace = 10;
    int levels = 0;
    for (const TStructure* structure : record.Structures) {
        if (whom == ValueFor::Faction && structure->Faction != &faction) continue;
        if (structure->Level >= 1 && structure->IsFort()) value += structure->Level;
        if (structure->Level >= 1 && structure->IsDepot()) ++value;
        levels += structure->Level;
    }
    return levels >= LevelsOfGreatPlace ? value + 1 : value;
}

int TRegionCmns::SumStrategicValue(const TFaction& faction, const TArea& area, ValueFor whom, OnlyCore core) const {
    const CreateViews create = faction.GetKind() < FactionKind::Unstable ? CreateViews::Yes : CreateViews::No;
    int value = 0;
    for (const int region : core == OnlyCore::Yes ? area.CoreRegions : area)
        if (faction.Regions->Fetch(region, create)) value += GetStrategicValue(faction, region, whom);
    return value;
}

std::vector<int> TRegionCmns::GetEnemyCitiesInArea(int area, OnlyVPHeld held, int factionUID) const {
    return ListCities(*this, RegionsOfArea("TRegionCmns.GetEnemyCitiesInArea", area), held,
                      [&](const TFaction& owner) { return owner.IsEnemyOfUID(factionUID); });
}

std::vector<int> TRegionCmns::GetOwnedCitiesInArea(int area, OnlyVPHeld held, int factionUID) const {
    return ListCities(*this, RegionsOfArea("TRegionCmns.GetOwnedCitiesInArea", area), held,
                      [&](const TFaction& owner) { return owner.UID == factionUID; });
}

std::vector<int> TRegionCmns::GetFriendlyCitiesInArea(int area, OnlyVPHeld held, int factionUID) const {
    return GetFriendlyCitiesInRegionList(RegionsOfArea("TRegionCmns.GetFriendlyCitiesInArea", area), held, factionUID);
}

std::vector<int> TRegionCmns::GetFriendlyCitiesInRegionList(RegionSpan regions, OnlyVPHeld held, int factionUID) const {
    return ListCities(*this, regions, held, [&](const TFaction& owner) { return owner.IsAllyOfUID(factionUID); });
}

std::vector<TStructure*> TRegionCmns::GetOwnedHarborsInArea(int area, OnlyOperating operating,
                                                            const TFaction& faction) const {
    std::vector<TStructure*> harbors;
    for (const int region : RegionsOfArea("TRegionCmns.GetOwnedHarborsInArea", area))
        if (TStructure* harbor = GetHarborStructure(region);
            harbor && harbor->Faction == &faction &&
            (operating == OnlyOperating::No || faction.Regions->At(region).HarborOperating))
            harbors.push_back(harbor);
    return harbors;
}

std::vector<int> TRegionCmns::GetAreasWithOwnedVPCities(int factionUID) const {
    std::vector<int> areas;
    for (int area = 0; area < Areas.Count(); ++area)
        if (Areas.Get(area)->Hierarchy == AreaLevel::Mid &&
            !GetOwnedCitiesInArea(area, OnlyVPHeld::Yes, factionUID).empty())
            areas.push_back(area);
    return areas;
}

int TRegionCmns::SumCityLevelsOfFaction(int factionUID, BlockedRegions blocked) const {
    TCityLevels levels;
    for (const TRegionCmn* record : Items) levels.Add(*record, factionUID, blocked);
    return levels.Sum;
}

int TRegionCmns::SumCityLevelsOfFactionInArea(int factionUID, int area, BlockedRegions blocked) const {
    return CityLevelsIn(*this, area, factionUID, blocked).Sum;
}

double TRegionCmns::GetAvgCityLevelInArea(int factionUID, int area) const {
    const TCityLevels levels = CityLevelsIn(*this, area, factionUID, BlockedRegions::Counted);
    return double(levels.Sum) / std::max(1, levels.Cities);
}
