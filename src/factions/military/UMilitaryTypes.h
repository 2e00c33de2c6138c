// The flags and small records of a faction's military administration.
#pragma once

#include "foundation/UAssets.h"
#include "foundation/URecords.h"

#include <array>

// --- Stance

enum class ForceCommit : bool { No, Yes };

// --- Fog of war

/// How much of a foreign stack a faction sees.
namespace StackVisibility {
inline constexpr int None = 0, Presence = 1, Strength = 2, Full = 3;
}

// --- Recruitment

/// Why a unit cannot be raised in a region. The first that applies is given.
namespace RecruitRefusal {
enum : int {
    None = 0,
    PoolExhausted,
    WaterRegion,
    Blocked,
    NotOwned,
    LowControl,
    LowLoyalty,
    Contested,
    NoCapacity,
    OutsideArea,
    NoCity,
    NoHarbor,
    NotWild,
    NotCapital,
    NotStrategic,
    NoIndustry,
    NoShipyard,
    MissingStructure,
    NoPopulation,
    SmallCity,
    NoRailwayCity,
    NoFort,
};
}

/// In a force pool: as many as the faction can pay for.
inline constexpr int UnlimitedForcePool = 999;

/// Whether units that need a mobilisation are counted although the nation is at peace.
enum class IgnorePeace : bool { No, Yes };
enum class CheckRecruit : bool { No, Yes };
enum class PayRecruit : bool { No, Yes };
enum class PoolUpgrade : bool { Main, Alternative };

/// Units owned in percent of those still to be had, averaged over the definitions.
struct TPoolFillRatios {
    int Land = 0, Naval = 0;
};

// --- Costs

/// Whose family decides the modifiers of a model's cost: its own, or that of the model it is upgraded to.
enum class CostFamily : bool { Own, Upgraded };

/// Percentages.
struct TVariableCostFactors {
    int Personnel = 100, Materials = 100, Funds = 100;
};

struct TAssetUnitCosts {
    int Money = 0, WSU = 0;
};

/// What one replacement point of a nation tag and family costs.
struct TReplacementPrice {
    std::string Key;
    int Family = 0;
    TCosts Costs;
};

// --- Replacements

/// The replacement points of the models of one nation tag, by family or, with rulRPLCategories, by its pool.
struct TReplacementRecord {
    static constexpr int SlotCount = 200;
    std::string Key;
    std::array<int, SlotCount> Slots{};
};

enum class ReplacementList : bool { Maxima, Current };

auto& RecordsOf(auto& faction, ReplacementList list) {
    return list == ReplacementList::Current ? faction.Military.Replacements : faction.Military.ReplacementMaxima;
}

/// How well off a faction is, from 0 (nothing) to 6 (plenty).
struct TAssetLevels {
    int Money = 0, Steel = 0, Conscripts = 0;
};

// --- Transport

enum class UsableRail : bool { No, Yes };

/// Whether a recruit on its way is taken to travel by rail.
enum class LandTransport : bool { No, Yes };

enum class TransportMeans : bool { Ship, Rail };

/// Whether free capacity is given as it is, below 0 when more was granted than there is.
enum class RawCapacity : bool { No, Yes };

// --- Battle plans

/// The elements of a side, leaders left out. Tanks are counted as cavalry too.
struct TArmCounts {
    int Infantry = 0, Cavalry = 0, Artillery = 0, Tanks = 0, Total = 0;
};

// --- Garrisons

/// Whether only a rule for exactly that type of structure counts, or also one for any type.
enum class GarrisonMatch : bool { AnyType, Strict };

struct TGarrisonInfo {
    int UnitDefUID = NoUID; ///< NoUID: no rule applies
    int Chance = 0;
};

// --- Command

enum class CommandLevel : bool { GHQ, HQ };
enum class WithinGHQRange : bool { No, Yes };
enum class ExcludeGHQ : bool { No, Yes };
enum class SkipLeaderElements : bool { No, Yes };

struct TCommandStackCounts {
    int GHQStacks = 0, HQStacks = 0, CombiUnits = 0;
};
