// The list of region definitions, and finding the region under a point or at the end of a lane.
#include "world/map/UMap.h"

int TMap::Add(std::unique_ptr<TRegionDef> def) {
    Items.Add(std::move(def));
    return Count() - 1;
}

void TMap::Clear() {
    Items.Clear();
    SeaLanes.clear();
    MarketRegions.clear();
    LaneOrigins.clear();
    LaneDestinations.clear();
}

bool TMap::CheckUIDSequence() const {
    for (int index = 0; index < Count(); ++index)
        if (Items[index]->UID != index) return false;
    return true;
}

TRegionDef* TMap::ReportBadIndex(int uid) const {
    LogMsg({"TMap.Get:", "RegionDef Index out of range (Index/MaxIndex):", uid, Count() - 1}, Critical);
    return nullptr;
}

int TMap::FindRegionAt(int x, int y) const {
    for (const TRegionDef* def : Items)
        if (def->Contains(x, y)) return def->UID;
    return NoUID;
}

int TMap::GetLaneEnd(const char* asker, int lane, const std::vector<int>& ends) const {
    if (!IsIndexOf(lane, SeaLanes)) {
        LogMsg({asker, "Index out of range:", lane}, Critical);
        return NoUID;
    }
    for (std::size_t next = LaneOrigins.size(); next < SeaLanes.size(); ++next) {
        const TListCoo& points = SeaLanes[next].Points;
        LaneOrigins.push_back(FindRegionAt(points.front().X, points.front().Y));
        LaneDestinations.push_back(FindRegionAt(points.back().X, points.back().Y));
    }
    return ends[lane];
}

int TMap::GetSeaLaneOrigin(int lane) const {
    return GetLaneEnd("TMap.GetSeaLaneOrigin", lane, LaneOrigins);
}

int TMap::GetSeaLaneDestination(int lane) const {
    return GetLaneEnd("TMap.GetSeaLaneDestination", lane, LaneDestinations);
}
