// What all that stands on the map shares: whether a region is shown, and the pulse of selected things.
#pragma once

#include "commands/UMapForces.h"
#include "drawing/UThing.h"
#include "foundation/display/UDisplay.h"

#include <set>

class TRegionDef;
struct TMapJump;

/// The signs of its places stand there instead of what the map shows: USpriteEdit.cpp
bool IsBeingEdited(int region);
/// What PanelSlot::RegionMark counts: the kinds of marks, and behind them the signs of the region's places. The region
/// under the mouse tells whose is meant.
enum class RegionMark {
    Blockade,
    Pillage,
    BrokenRail,
    RailSite,
    Siege,
    Hazard,
    Airfield,
    MiniFlag,
    Yields,
    Revolt,
    Mood,
    BlockedTrade,
    FirstSign
};
/// The marks of all regions share their UIDs, and on a small island they stand out over the sea:
/// presentation/map/URegionIndicators.cpp
bool IsMarkHovered(const TGameElt& mark);
/// The level of the marks.
inline constexpr int AboveTowns = 8;
/// A length on the map that takes so many pixels of the window. What is written keeps its size when the map is zoomed.
int Unzoomed(int pixels);
/// What the counters of the region take up on the map: UForcesOnMap.cpp
std::vector<TRect> ListPlacesOfCounters(int region);
bool IsClearOf(const std::vector<TRect>& counters, const TRect& place);
/// The corner of a sign that would stand there: beside the counters, where its region has room for it.
TPoint StepAside(const std::vector<TRect>& counters, int region, TPoint corner, TSize size);
/// The middle of the view after the jump. Where that may choose, the list of armies at the window's left edge covers no
/// force, no town and no name: UMapJump.cpp
TPoint ClearOfPlates(const TMapJump& jump);
/// Rises from 0 to 255 and falls again once a second.
int Pulse();
/// The same, but never below `least`.
int PulseAbove(int least);

// --- The sheet itself, in play and in a replay: UMainMap.cpp
struct TRegionLook {
    bool Winter = false;
    TColor Tint = colWhite;
    std::string_view Prefix = {}; ///< of another picture
};
/// What lies below the sheet.
void TileMapBackground(TThing& map);
bool ShowsWinter(const TRegionDef& def, int weather);
/// Not in the colour of its terrain. A painted region bears its name.
bool IsPainted(TRegionDef& def);
/// With its decorations.
void AddRegionPicture(TThing& map, TListThings& list, TRegionDef& def, const TRegionLook& look);
/// Indexes of the map's lanes.
void AddRailways(TListThings& list, int level, const std::set<int>& lanes);
void AddUnknownRegion(TThing& map, const TRegionDef& def);
void HighlightRegionUnderMouse(TThing& map, const TRegionDef& def);

// --- The minimap: UMiniMap.cpp
inline constexpr int OnMinimap = 93; ///< the level of what lies on it; the player's own squares lie above
/// In pixels of the window.
TPoint MapToMinimap(TPoint point);
/// A scenario may have one of a part of the world, and what lies elsewhere has no place there.
bool IsOnMinimap(TPoint point);
/// The white picture of a region's shape, in the size of the war map.
std::string GetShapeOf(int region);
/// The same land with its relief and borders, for the colour of its holder.
std::string GetHeldLandPicture(int region);
/// In percent, on a picture of the whole map that is so wide.
int GetShapeScale(int mapWidth);
/// As the small maps are painted where it is at home.
TColor GetLandColor(const TFaction& holder);
/// Land in other hands than its nation's. The small maps are painted in the colours of the homelands.
struct THeldLand {
    int Region;
    TColor Color; ///< of who holds it
};
std::vector<THeldLand> FindHeldLand();

// --- In words: UGroupToolTip.cpp
/// "at war with us", "friendly"
std::string DescribeStance(const TFaction& nation, const TFaction& player);
