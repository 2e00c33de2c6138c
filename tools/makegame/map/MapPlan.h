// A map as its maker describes it: a grid of cells, and tables. All else is worked out from these.
#pragma once

#include "makegame/GameFolder.h"

#include <array>

namespace makegame {

struct TPixel {
    int X = 0, Y = 0;
    auto operator<=>(const TPixel&) const = default;
};

enum class GroundKind { Land, Coast, Ocean, River };
enum class MarkKind { Field, Grass, Tree, Fir, Palm, Hill, Peak, SnowPeak, Reed, Dune };

/// What a terrain is on the map, and how it is painted.
struct TGround {
    struct TMark {
        MarkKind Kind;
        double Spacing = 0; ///< in pixels
        int Share = 0;      ///< percent of the ground
    };
    std::string Terrain;
    GroundKind Kind = GroundKind::Land;
    bool Freezes = false; ///< water that ice covers in winter
    unsigned Colour = 0;  ///< RRGGBB
    int Relief = 0;       ///< percent
    std::vector<TMark> Marks;
};

/// Which region each cell belongs to.
struct TGrid {
    int Width = 0, Height = 0;
    int CellSize = 128;     ///< in map pixels
    std::vector<int> Cells; ///< region UIDs, row by row
    std::vector<TPlace> Rows;

    /// -1 outside the grid.
    int At(int x, int y) const { return x < 0 || y < 0 || x >= Width || y >= Height ? -1 : Cells[y * Width + x]; }
};

/// Regions and areas are named by their index, which becomes their UID.
struct TMapPlan {
    static constexpr int WeatherCount = 5;
    using TByWeather = std::array<int, WeatherCount>;

    struct TRegion {
        std::string Name, Terrain;
        std::vector<std::string> Keys; ///< further "Key = Value" lines
        TPlace Place;
        int Ground = -1;
        // What the scenarios make of it.
        std::string Nation;   ///< the tag of the first owner
        std::string Colonist; ///< of land without one
        bool HasTown = false, HasHarbour = false, HasRailway = false;
        bool HasSnow = false; ///< in some month

        /// Stands for what lies beyond the map.
        bool IsOffMap() const;
    };
    struct TArea {
        std::string Name;
        int Level = -1;
        std::vector<int> Regions, SubAreas;
        std::vector<std::string> Keys;
        TPlace Place;
    };
    struct TCrossing {
        int From = 0, To = 0;
        std::string Terrain;
        TPlace Place;
    };
    struct TLane {
        bool IsRailway = false;
        std::string Name;
        std::vector<int> Regions;
        bool IsLater = false;   ///< not in the table, but somebody may lay the rails
        bool HasTrains = false; ///< from the beginning
        TPlace Place;
    };
    struct TClimate {
        int Area = 0;
        std::array<TByWeather, 12> Months{}; ///< percent, for open country
    };
    struct TWeatherCategory {
        std::string Name;
        TByWeather Becomes{}; ///< for each weather of open country
    };

    std::vector<std::string> Title; ///< what stands above the name of the map, the name, and what stands below
    TGrid Grid;
    std::vector<TGround> Grounds; ///< without them the regions get plain outlines, which is all that a big world needs
    std::vector<TRegion> Regions;
    std::vector<TArea> Areas;
    std::vector<TCrossing> Crossings;
    std::vector<TLane> Lanes;
    std::vector<TClimate> Climates;
    std::vector<TWeatherCategory> WeatherCategories;
    const TGround& GroundOf(int region) const { return Grounds.at(Regions.at(region).Ground); }

    TPlace Place; ///< what slips and files without a row of their own are put down to
};

inline constexpr std::array<std::string_view, 12> MonthNames = {"January",   "February", "March",    "April",
                                                                "May",       "June",     "July",     "August",
                                                                "September", "October",  "November", "December"};

/// "Long River" gives "LongRiver".
std::string ShortName(std::string_view name);

TMapPlan ReadMapPlan(const Path& folder);                  // MapPlan.cpp
void AddMapFiles(const TMapPlan& plan, TGameFolder& game); // MapFiles.cpp

} // namespace makegame
