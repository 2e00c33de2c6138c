// The numbers, flags and small records that the map shares with the rest of the game.
#pragma once

#include "foundation/lists/ULists.h"

#include <array>
#include <bitset>

/// Region UIDs that are only looked at: an area, a path, the result of a search.
using RegionSpan = std::span<const int>;

inline constexpr int EveryMember = 255;    ///< in a TCodeSet: matches everything
inline constexpr int EveryNonLeader = 254; ///< in a set of element sub-types: everything but leaders

/// How another faction stands to the one that asks. A faction is its own ally.
enum class Relation { Self, Allied, Neutral, Enemy, Any };

/// What changed in a region. Groups and Structures both rebuild its record; anything else only its pictures.
namespace Refresh {
inline constexpr int Groups = 4;
inline constexpr int Structures = 16; ///< also control, loyalty and colonial state
} // namespace Refresh

/// TRegionCmn::BlockState. Scripts may set other numbers; all but Open block the region.
namespace Block {
inline constexpr int Open = 0, ByEvent = 1, ForGood = 2;
}

/// TRegionCmn::TransportLvl.
namespace Transport {
inline constexpr int None = 0, Track = 1, Road = 2, Rail = 3, DoubleRail = 4, MajorRoad = 5;
inline constexpr int Destroyed = 128; ///< added to the level
inline constexpr int DestroyedRail = Destroyed + Rail, DestroyedDoubleRail = Destroyed + DoubleRail;
} // namespace Transport

/// TRegion::ColonialStatus.
namespace ColonyStatus {
inline constexpr int Lowest = -3;
inline constexpr int Unknown = -2; ///< of a region of which no faction has a view
inline constexpr int None = -1, Influence = 0, Protectorate = 1, Colony = 2, Dominion = 4;
inline constexpr int Controlled = 5, National = 6;
} // namespace ColonyStatus

/// Colonial control points run to 100; one more means that the region is wholly the faction's.
inline constexpr int FullColonialCP = 101;

/// In place of a loyalty: the region has none.
inline constexpr int NoLoyalty = -1;

/// TRegionCmn::PopBehaviour.
namespace Behaviour {
inline constexpr int Enthusiast = -2, Content = -1, Normal = 0, Demonstration = 1, LightStrike = 2, SevereStrike = 3,
                     LightRiot = 4, SevereRiot = 5, LightRevolt = 6, SevereRevolt = 7;
}

/// TMap::TLane::Kind.
namespace LaneKind {
inline constexpr int Sea = 0, Railway = 1;
}

/// TArea::Hierarchy. Lower numbers are free groupings.
namespace AreaLevel {
inline constexpr int Grand = 1, Mid = 0, Overlay = -2;
inline constexpr int Any = -1; ///< as a filter
} // namespace AreaLevel

/// TArea::Kind.
namespace AreaKind {
inline constexpr int Undecided = -1, Land = 0, Naval = 2;
}

/// Answers of TWeather::GetHarshness.
namespace Harshness {
inline constexpr int None = 0, Harsh = 1, VeryHarsh = 2;
}

/// The marks that have a display slot in a region; see TGameSim::GetCoo.
namespace Indicator {
inline constexpr int Harbor = 4, Cityscape = 5, Countryscape = 7, Pillage = 8, MiniFlag = 9, Siege = 10, Rail = 11,
                     Decision = 12, Resource = 13, Blockade = 14, Population = 15, Airfield = 16, MapAlea = 17,
                     Waypoint = 18;
}

enum class SiegeState { None, Besieged, PartlyBreached, Breached };

/// How a region's largest ethnic group or religion stands to a faction.
enum class Kinship { Own, Accepted, Foreign };

// --- Population

/// Lowest first. Indexes a TClassValues.
namespace SocialClass {
inline constexpr int Serviles = 0, Peasants = 1, Workers = 2, Middle = 3, Upper = 4, Aristos = 5;
inline constexpr int Count = 6;
} // namespace SocialClass

using TClassValues = std::array<int, SocialClass::Count>;

/// One bit for each SocialClass:  TClassSet().set(SocialClass::Peasants)
using TClassSet = std::bitset<SocialClass::Count>;
inline constexpr TClassSet AllClasses{0b111111};

/// What the six values of a change of mood are divided by.
enum class MoodScale { Percent = 100, PerTenThousand = 10000 };

/// Who works in a structure: its own classes, and those that stand in for them.
struct TStaffing {
    int Peasants = 0, Workers = 0, Middle = 0;
    int WorkersAsPeasants = 0, ServilesAsPeasants = 0;
    int PeasantsAsWorkers = 0, ServilesAsWorkers = 0;
};

// --- Filters of the queries on forces

/// For TRegionCmns::CountGroups: a group counts when every bit holds.
namespace GroupMask {
inline constexpr int Passive = 1, Offensive = 2, Outside = 4, Inside = 8;
inline constexpr int NotOnlyLeaders = 16;
inline constexpr int NotOnlySupport = 32; ///< has a unit that is neither support nor a bare leader
inline constexpr int RetreatUndecided = 512, NotGHQ = 1024, NotPassive = 4096;
} // namespace GroupMask

/// For GetFriendlyGroupsNb, GetOwnedUnitsNb and GetEnemyGroupsNb.
namespace UnitMask {
inline constexpr int NotPassive = 1, Offensive = 2, Outside = 4, Inside = 8;
inline constexpr int NoLeaders = 16, NoSupport = 32, NoSupplySources = 64;
inline constexpr int AbleToCapture = 128, LineOnly = 256, SupportOnly = 2048;
inline constexpr int Fighting = NotPassive | NoLeaders | NoSupport; ///< 49
inline constexpr int InTheField = NotPassive | Outside | NoLeaders;
inline constexpr int ActiveLine = NotPassive | LineOnly; ///< 257
} // namespace UnitMask

/// For TRegion::PickRandomGroup. Without a weight bit every group weighs 1.
namespace PickMask {
inline constexpr int NotPassive = 1, Offensive = 2, Outside = 4, Inside = 8;
inline constexpr int ByTroopUnits = 4096; ///< also leaves out groups of bare leaders
inline constexpr int ByLineUnits = 8192, BySupplySources = 16384;
} // namespace PickMask

/// Whether groups stand inside a structure or in the field.
enum class WallSide { Any, Inside, Outside };

/// The percentages of its power that a fixed unit counts with, by the turns that it stays fixed.
struct TFixedWeights {
    int Longer = 0, FourTurns = 0, ThreeTurns = 0, TwoTurns = 0, OneTurn = 0;
};
inline constexpr TFixedWeights UsualFixedWeights{10, 25, 50, 75, 100};
inline constexpr TFixedWeights WithoutFixedUnits{};

// --- Flags

enum class Tally : bool { Wholes, Elements }; ///< groups or units, or the elements in them
enum class PassiveGroups : bool { Counted, Ignored };
enum class FixedForces : bool { Counted, Ignored };
enum class ShelteredGroups : bool { Counted, Ignored };
enum class BareLeaders : bool { Counted, Ignored };
enum class BlockedRegions : bool { Counted, Ignored };
enum class OnlySeen : bool { No, Yes };
enum class OnlySheltered : bool { No, Yes };
enum class OnlyBuilt : bool { No, Yes };
enum class OnlyCore : bool { No, Yes };
enum class OnlyVPHeld : bool { No, Yes };
enum class OnlyInCommerceZone : bool { No, Yes };
enum class OnlyUncontested : bool { No, Yes };
enum class OnlyIfLoyal : bool { No, Yes }; ///< only where the faction's loyalty is above 0
enum class CountTrenches : bool { No, Yes };
enum class CreateViews : bool { No, Yes };
enum class ValueFor : bool { Faction, AllFactions };

// --- Records

/// The battle summary of one faction for the day's battle in a region.
struct TBattleItem {
    int FactionUID = NoUID;
    int Value = 0;
    std::string Text;
};
