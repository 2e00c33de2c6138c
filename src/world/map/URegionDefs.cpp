// Neighbours, crossings and distances on the map.
#include "world/map/URegionDefs.h"

#include "foundation/UGlobConst.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionCollector.h"
#include "world/weather/UWeather.h"

#include <cmath>

TRegionDefs RegionDefs;

namespace {

/// None, after the critical line of Get, for a UID that is no region.
const TRegionLinks& LinksOf(const TMap& map, int region) {
    static const TRegionLinks none;
    const TRegionDef* def = map.Get(region);
    return def ? def->Links : none;
}

const TTerrainDef* CrossingOf(const TRegionLink& link) {
    const TTerrainDef* terrain = TerrainDefs.TryGet(link.Kind);
    return terrain && terrain->IsCrossing ? terrain : nullptr;
}

bool IsBarred(const TRegionLink& link, int weather, int moveType) {
    const TTerrainDef* crossing = CrossingOf(link);
    return crossing && crossing->GetDayCost(weather, moveType) == Impassable;
}

bool AreDefined(const char* asker, int from, int to) {
    if (from != NoUID && to != NoUID) return true;
    LogMsg({asker, "Undefined regions: start", from, "end:", to}, Critical);
    return false;
}

} // namespace

const std::vector<int>* TRegionDefs::FindCachedList(int region, int depth) const {
    if (!sysEnableRegionSearchCache || !Ready || depth < 1) return nullptr;
    TRegionDef& def = *Get(region);
    std::vector<int>& cached = def.RegionListCache[depth - 1];
    if (cached.empty()) {
        TIntList parsed;
        parsed.ReadFrmStr(def.RegionListText[depth - 1]);
        TRegionCollector collector(cached, Count());
        for (const int near : parsed) collector.Add(near);
    }
    return &cached;
}

std::vector<int> TRegionDefs::Search(std::vector<int> found, int depth, RegionSpan excluded) const {
    TRegionCollector collector(found, Count());
    collector.Refuse(excluded);
    std::size_t next = 0;
    for (int step = 0; step < depth; ++step)
        for (const std::size_t ringEnd = found.size(); next < ringEnd; ++next)
            for (const TRegionLink& link : LinksOf(*this, found[next])) collector.Add(link.UID);
    return found;
}

std::vector<int> TRegionDefs::GetRegionsList(int region, int depth, RegionSpan excluded) const {
    if (!Get(region)) return {};
    depth = std::min({depth, sysRegMaxListDepth, MaxRegionListDepth});
    const std::vector<int>* cached = FindCachedList(region, depth);
    return cached && !cached->empty() ? *cached : Search({region}, depth, excluded);
}

void TRegionDefs::ExtendRegionsList(int region, std::vector<int>& list, int depth, RegionSpan excluded) const {
    if (depth <= 0) {
        if (list.empty()) list.push_back(region);
        return;
    }
    if (!Get(region)) return;
    depth = std::min({depth, sysRegMaxListDepth, MaxRegionListDepth});
    if (const std::vector<int>* cached = FindCachedList(region, depth)) {
        TRegionCollector collector(list, Count());
        for (const int near : *cached) collector.Add(near);
        return;
    }
    const std::vector<int> widened = Search(list, depth, excluded);
    list.insert(list.end(), widened.begin(), widened.end());
    if (list.size() >= 2 && list[0] == list[1]) list.erase(list.begin());
}

std::vector<int> TRegionDefs::GetAdjWaterRegionsList(int region, Ships ships) const {
    const int moveType = ships == Ships::OceanGoing ? MoveType::Ocean : MoveType::AllWater;
    std::vector<int> waters;
    for (const TRegionLink& link : LinksOf(*this, region)) {
        if (!IsWaterRegion(link.UID)) continue;
        const int weather = Need(GameSim, "game").Weather->GetWeather(link.UID);
        if (!IsBarred(link, weather, moveType) && GetTerrainDef(link.UID)->GetDayCost(weather, moveType) != Impassable)
            waters.push_back(link.UID);
    }
    return waters;
}

std::vector<int> TRegionDefs::GetAdjLandRegionsList(int region, Crossings crossings) const {
    std::vector<int> lands;
    for (const TRegionLink& link : LinksOf(*this, region))
        if (IsLandRegion(link.UID) &&
            (crossings == Crossings::Ignored || !IsBarred(link, WeatherKind::Fair, MoveType::MediumFoot)))
            lands.push_back(link.UID);
    return lands;
}

int TRegionDefs::CountAdjLandRegions(int region, Crossings crossings) const {
    return CountOf(GetAdjLandRegionsList(region, crossings));
}

int TRegionDefs::GetAdjWaterTerrain(int region, int index) const {
    const std::vector<int> waters = GetAdjWaterRegionsList(region);
    return IsIndexOf(index, waters) ? Get(waters[index])->GetTerrainType() : NoUID;
}

TWaterNeighbours TRegionDefs::CountAdjWaterByKind(int region) const {
    TWaterNeighbours counts;
    for (const int water : GetAdjWaterRegionsList(region)) {
        const int terrain = Get(water)->GetTerrainType();
        counts.Ocean += terrain == Terrain::Ocean || terrain == Terrain::FreezingOcean;
        counts.River += terrain == Terrain::Shallow || terrain == Terrain::FreezingShallow;
        counts.Coastal += terrain == Terrain::CoastalWaters;
    }
    return counts;
}

bool TRegionDefs::HasNeighbour(int region) const {
    return GetAdjWaterTerrain(region, 0) != NoUID;
}

bool TRegionDefs::HasAdjacentSea(int region) const {
    const TWaterNeighbours counts = CountAdjWaterByKind(region);
    return counts.Ocean + counts.Coastal > 0;
}

bool TRegionDefs::RegionAreLinked(int from, int to, TRefusedCrossings refused) const {
    if (!AreDefined("TRegionDefs.RegionAreLinked", from, to)) return false;
    const TRegionLink* link = LinksOf(*this, from).FindByUID(to);
    if (!link) return false;
    const bool isRefused = (refused.Barred && link->Kind == Terrain::BarredCrossing) ||
                           (refused.GuardedStrait && link->Kind == Terrain::GuardedStraitCrossing);
    return !isRefused || !CrossingOf(*link);
}

std::vector<int> TRegionDefs::GetCommonRegion(int first, int second) const {
    for (const int region : {first, second})
        if (!Get(region)) {
            LogMsg({"TRegionDefs.GetCommonRegion", "Unknown region", region}, Critical);
            return {};
        }
    std::vector<int> common;
    for (const TRegionLink& link : Get(first)->Links)
        if (Get(second)->Links.FindByUID(link.UID)) common.push_back(link.UID);
    return common;
}

const TTerrainDef* TRegionDefs::GetCrossing(int from, int to) const {
    if (!AreDefined("TRegionDefs.GetCrossing", from, to)) return nullptr;
    const TRegionLink* link = LinksOf(*this, from).FindByUID(to);
    if (!link) return nullptr;
    if (link->Kind >= TerrainDefs.Count())
        LogMsg({"TRegionDefs.GetCrossing", "Undefined terrain type", link->Kind, "between regions", from, "and", to,
                "please check the region files for erroneous terrain type"},
               Critical);
    return CrossingOf(*link);
}

int TRegionDefs::GetCrossingType(int from, int to) const {
    const TTerrainDef* crossing = GetCrossing(from, to);
    return crossing ? crossing->UID : NoUID;
}

int TRegionDefs::GetTransLink(int from, int to) const {
    const TRegionDef* def = Get(from);
    return def ? def->TransLinks.GetValue(to, -1) : -1;
}

int TRegionDefs::GetDistance(int first, int second, DistanceIn measure) const {
    if (first == second) return 0;
    const TRegionDef* a = Get(first);
    const TRegionDef* b = Get(second);
    if (!a || !b) return 0;
    const double across = a->XC - b->XC, down = a->YC - b->YC;
    const double pixels = std::sqrt(across * across + down * down);
    if (measure == DistanceIn::Pixels) return Round(pixels);

    const bool fromLand = IsLandRegion(first);
    if (fromLand != IsLandRegion(second))
        return std::max(1, Round(2 * pixels / (LandDistanceUnit + WaterDistanceUnit)));
    return Round(pixels / (fromLand ? LandDistanceUnit : WaterDistanceUnit));
}

int TRegionDefs::GetNearestLandRegion(int region) const {
    if (!IsWaterRegion(region)) return region;
    const std::vector<int> lands = GetAdjLandRegionsList(region, Crossings::Ignored);
    const auto nearest = std::min_element(
        lands.begin(), lands.end(), [&](int a, int b) { return GetDistance(region, a) < GetDistance(region, b); });
    return nearest == lands.end() ? region : *nearest;
}

std::vector<TNamedRegion> TRegionDefs::FindRegionsByPrefix(std::string_view prefix) const {
    std::vector<TNamedRegion> found;
    for (const TRegionDef* def : *this)
        if (StartsWithText(def->Name, prefix)) found.push_back({def->UID, def->Name});
    return found;
}
