// What a message tells of reinforcements.
#pragma once

#include <string>
#include <vector>

class TGameEvent;
class TUnitDef;

/// A region, or a unit that has arrived there.
struct TArrival {
    int Region;
    const TUnitDef* Unit = nullptr;
    std::string Name;
};

/// Each region stands before its units.
std::vector<TArrival> ListArrivals(const TGameEvent& message);
