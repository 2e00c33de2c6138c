// The terrain numbers and the weathers that the rules know by number.
#pragma once

/// Terrain UIDs that the rules count on. A game may add terrains of its own after them.
namespace Terrain {
enum : int {
    Clear = 0,
    Ocean = 1,
    FreezingOcean = 2,
    FreezingShallow = 3,
    Shallow = 4, ///< navigable rivers and lakes
    Prairie = 5,
    Forest = 6,
    Wood = 7,
    Wilderness = 8,
    Mountain = 9,
    Desert = 10,
    ImpassableMountain = 11,
    Marsh = 12,
    CoastalWaters = 13,
    Hills = 14,
    WoodedHills = 15,
    Swamp = 16,
    MinorRiverCrossing = 17,
    MajorRiverCrossing = 18,
    BarredCrossing = 21, ///< neither supply nor emigrants pass
    City = 23,           ///< the battleground inside a city
    StraitCrossing = 24,
    FerryCrossing = 25,
    GuardedStraitCrossing = 26,
    Steppe = 29,
    Alpine = 30,
    Bocage = 31,
    Moor = 32,
};
}

/// The weather of a region, which is also the row of a terrain's tables.
namespace WeatherKind {
enum : int { Unknown = -1, Fair, Mud, Snow, Harsh, VeryHarsh, Count };
}

/// The day cost of what cannot be crossed.
inline constexpr int Impassable = 3000;
