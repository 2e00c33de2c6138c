// Where things stand in the regions: towns and harbours, names, the slots of counters and marks, and the lanes.
#pragma once

#include "makegame/map/Names.h"

namespace makegame {

/// The order of a region's display slots. data/settings/Interface.opt names them by these numbers (riHarbor and so on).
enum class Slot {
    Town,    ///< and the region's own forces, by ino2DArmyShiftX and Y beside it
    Enemies, ///< shifted in the same way
    Harbour,
    Marks, ///< a row of them, to the right
    Countryside,
    Decisions,
    Resources,
    Airfield,
    MiniFlag,
    SeaTrade, ///< fixed by the game
    Hazard,
    Waypoint, ///< for marches that go on from here
    Spare,
    // Last: those before it are spread over the region, and counted by its number.
    Siege, ///< or a battle: beside the town, on water at the marks
    Count
};

/// The middle of a town, from the middle of its picture, which is the slot.
inline constexpr TPixel TownShift{0, 13};

struct TPlaces {
    struct TRegion {
        std::vector<TPixel> Slots;
        TNamePlace Name;
        int HarbourFacing = 0; ///< where the sea is, in eighths of a turn: 0 east, 2 north, 4 west, 6 south
    };

    std::vector<TRegion> Regions;
    std::vector<TSpots> Lanes; ///< in the order of the plan

    TPixel SlotOf(int region, Slot slot) const { return Regions[region].Slots[static_cast<int>(slot)]; }
};

TPlaces MakePlaces(const TMapPlan& plan, const TOutlines& outlines);

} // namespace makegame
