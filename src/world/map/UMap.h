// The static map: the region definitions by UID, and the sea lanes and railways between them.
#pragma once

#include "foundation/lists/UOwnedList.h"
#include "world/map/URegionDef.h"

class TMap {
public:
    struct TLane {
        int Kind = LaneKind::Sea;
        std::string Text;
        TListCoo Points; ///< at least one
    };

    std::vector<TLane> SeaLanes;
    std::vector<int> MarketRegions; ///< filled by the economy module

    virtual ~TMap() = default;

    int Count() const { return Items.Count(); }
    bool IsRegion(int uid) const { return uid >= 0 && uid < Count(); }
    TRegionDef* const* begin() const { return Items.begin(); }
    TRegionDef* const* end() const { return Items.end(); }

    /// Nothing, after a critical line, for a UID that is no region.
    TRegionDef* Get(int uid) const { return IsRegion(uid) ? Items.begin()[uid] : ReportBadIndex(uid); }
    int Add(std::unique_ptr<TRegionDef> def);
    void Clear();
    bool CheckUIDSequence() const;

    /// The first region whose outline holds the point, or -1.
    int FindRegionAt(int x, int y) const;
    /// The regions under the first and the last point of a lane, or -1.
    int GetSeaLaneOrigin(int lane) const;
    int GetSeaLaneDestination(int lane) const;

    // --- Reading: world/map/UMap_Load.cpp
    /// Reads "Regions.Cached" when the folder has it, else the region files.
    void LoadRegionDefs(std::string_view folder);
    void LoadRegionFiles(std::string_view folder);
    /// Reads the lanes of "Map.ini".
    void LoadFromFile(std::string_view path);

    /// Called for every region file when one of them lacks its lists of near regions.
    virtual void WriteRegionListCache(TRegionDef&, std::string_view /*path*/) {}

private:
    TRegionDef* ReportBadIndex(int uid) const;
    void LoadCachedRegions(std::string_view path);
    bool SortAndCheck();
    int GetLaneEnd(const char* asker, int lane, const std::vector<int>& ends) const;

    TOwnedList<TRegionDef> Items;
    mutable std::vector<int> LaneOrigins, LaneDestinations;
};
