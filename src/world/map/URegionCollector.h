// Gathering regions, each of them once.
#pragma once

#include "world/URegionTypes.h"

/// Adds regions to a list, each only once, without searching the list.
class TRegionCollector {
public:
    TRegionCollector(std::vector<int>& list, int regionCount) : List(list), Seen(regionCount) { Refuse(list); }

    void Refuse(RegionSpan regions) {
        for (const int region : regions)
            if (IsIndexOf(region, Seen)) Seen[region] = true;
    }
    /// It stands in the list, or was refused.
    bool Has(int region) const { return IsIndexOf(region, Seen) && Seen[region]; }
    void Add(int region) {
        if (!IsIndexOf(region, Seen) || Seen[region]) return;
        Seen[region] = true;
        List.push_back(region);
    }
    void AddAll(RegionSpan regions) {
        for (const int region : regions) Add(region);
    }

private:
    std::vector<int>& List;
    std::vector<bool> Seen;
};
