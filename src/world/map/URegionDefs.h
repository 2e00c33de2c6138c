// The map as a graph: neighbours, crossings, distances, and what is land and what is water.
// A UID that is no region is logged by TMap::Get and gets the neutral answer.
#pragma once

#include "world/map/UMap.h"

class TArea;

enum class Ships : bool { Any, OceanGoing };
enum class Crossings : bool { Respected, Ignored };
enum class DistanceIn : bool { Pixels, Units };
enum class CapAlpha : bool { No, Yes };

/// The kinds of crossing that do not count as a link.
struct TRefusedCrossings {
    bool Barred = false;        ///< terrain 21
    bool GuardedStrait = false; ///< terrain 26
};

struct TWaterNeighbours {
    int Ocean = 0, Coastal = 0, River = 0;
};

struct TNamedRegion {
    int UID = NoUID;
    std::string Name;
};

class TRegionDefs : public TMap {
public:
    static constexpr int LandDistanceUnit = 192, WaterDistanceUnit = 384; ///< in map pixels

    // --- Loading and map editing: world/map/URegionDefs_Load.cpp
    /// Reads the regions and the lanes of the game folder and ties the regions to their areas.
    /// The terrains, the decorations and the areas must be loaded.
    void Load();
    void Load(std::string_view regionsFolder);
    void WriteRegionListCache(TRegionDef& def, std::string_view path) override;
    void EditDisplaySlot(int region, int slot, int x, int y) const;

    // --- The graph: world/map/URegionDefs.cpp
    /// The region itself, then those within `depth` links, nearest first.
    /// `excluded` only counts while sysEnableRegionSearchCache is off.
    std::vector<int> GetRegionsList(int region, int depth, RegionSpan excluded = {}) const;
    /// Widens a list. With the cache on it gains the neighbourhood of `region`; with the cache off it gains
    /// a copy of itself with the neighbourhood of all its entries.
    void ExtendRegionsList(int region, std::vector<int>& list, int depth, RegionSpan excluded = {}) const;

    /// The linked water that such ships can enter in its present weather. Needs a game in play.
    std::vector<int> GetAdjWaterRegionsList(int region, Ships ships = Ships::Any) const;
    /// The linked land; unless ignored, a crossing that infantry cannot pass parts two regions.
    std::vector<int> GetAdjLandRegionsList(int region, Crossings crossings = Crossings::Respected) const;
    int CountAdjLandRegions(int region, Crossings crossings = Crossings::Respected) const;
    /// The terrain of the n-th entry of GetAdjWaterRegionsList, or -1.
    int GetAdjWaterTerrain(int region, int index) const;
    TWaterNeighbours CountAdjWaterByKind(int region) const;
    /// Whether any navigable water, rivers included, is linked to the region.
    bool HasNeighbour(int region) const;
    bool HasAdjacentSea(int region) const;

    bool RegionAreLinked(int from, int to, TRefusedCrossings refused = {}) const;
    /// The regions that are linked to both.
    std::vector<int> GetCommonRegion(int first, int second) const;
    /// The river or strait between two linked regions, or nothing.
    const TTerrainDef* GetCrossing(int from, int to) const;
    int GetCrossingType(int from, int to) const; ///< its terrain UID, or -1
    int GetTransLink(int from, int to) const;    ///< -1 without one

    int GetDistance(int first, int second, DistanceIn measure = DistanceIn::Pixels) const;
    /// The region itself when it is land or has no land next to it.
    int GetNearestLandRegion(int region) const;
    std::vector<TNamedRegion> FindRegionsByPrefix(std::string_view prefix) const;

    // --- The present terrain: world/map/URegionDefs_Terrain.cpp
    bool IsLandRegion(int region) const;
    bool IsWaterRegion(int region) const;
    /// The ForceKind that is at home there.
    int GetForceKind(int region) const;
    /// Land, or water that ships cannot cross in that weather.
    bool IsShipBarrier(int region, int weather) const;
    bool IsNavigableWater(int region, int weather) const;
    /// Paths through such a region are drawn with the river marker.
    bool IsSpecialTerrain(int region) const;
    bool IsOceanTerrain(int region) const;
    const TTerrainDef* GetTerrainDef(int region) const;
    std::string_view GetTerrainName(int region) const;
    int GetHideBonus(int region, int weather) const;
    TColor GetTerrainColor(int region, CapAlpha cap) const;
    std::string GetMapImageName(int region) const;

private:
    const std::vector<int>* FindCachedList(int region, int depth) const;
    std::vector<int> Search(std::vector<int> found, int depth, RegionSpan excluded) const;

    bool Ready = false; ///< the stored lists of near regions may be used
};

extern TRegionDefs RegionDefs;
