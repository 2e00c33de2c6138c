// The criteria, switches and small records by which the steps of the computer opponent ask for regions and groups.
#pragma once

#include "ai/UAIAgenda.h"
#include "forces/UForceTypes.h"

#include <functional>

/// As a fitness: 100, less 10 for each region on the way, but at least 10.
inline constexpr int FitnessByDistance = -1;

/// An agenda in short:  AddAgenda(group, {.Kind = Goal::Recover, .Value = 200, .Region = depot, .Turns = 2})
struct TMission {
    int Kind = Goal::None;
    int Value = 100;
    int Region = NoUID;
    int Fitness = 100;
    int Lock = LockLevel::Normal;
    int Turns = 0; ///< how long it outlives this turn
};

enum class Operation { Attack = 1, Defend = 2 };
/// Below it a group is unfit for the operation: ai/survey/UAIEngine_Fitness.cpp
int GetLeastFitness(Operation type);

/// The HQ stacks within so many links of their GHQ stack count towards its strength.
inline constexpr int CorpsAtHandRadius = 1;

enum class RefreshCost : bool { No, Yes };
enum class KeepPath : bool { No, Yes };
enum class UseShared : bool { No, Yes };
enum class SearchNeighbours : bool { No, Yes };

/// For TAIEngine::PickRegion, joined with "|".
enum RegionCriterion : unsigned {
    // What is collected; only the first of these that is set counts.
    rpcAddAllLand = 0x0001,
    rpcFriendlyStruc = 0x4000,
    rpcEnemyStruc = 0x8000,
    rpcAddAllWater = 0x0002,
    rpcAnyOwnHarbor = 0x2000,
    rpcOwnHarbor = 0x0008, ///< by its level
    rpcOppHarbor = 0x0010, ///< by its level
    rpcSupply = 0x0004,
    // What weighs, each by its square root
    rpcThreat = 0x0040,
    rpcLowThreat = 0x0080,
    rpcNeed = 0x0100,
    rpcSelfVal = 0x0200,
    rpcOwnerVal = 0x0400,
    rpcOwnPower = 0x1000,
    // These need a group
    rpcAdjWater = 0x0800, ///< the water beside the region, instead of the region
    rpcTravelTime = 0x0020,
};

/// For TAIEngine::PickGroup, joined with "|".
enum GroupCriterion : unsigned {
    // What a group is worth; only the first of these that is set counts.
    pgcLineUnits = 0x0004,
    pgcSubTypeUnits = 0x0008, ///< artillery
    pgcSupplySources = 0x1000,
    pgcStrength = 0x0010,
    pgcRootStrength = 0x0100,
    pgcGHQStrength = 0x2000,
    pgcAnyGroup = 0x0080,
    // Filters
    pgcActivated = 0x0200,
    pgcNoPlainStack = 0x4000,
    pgcPlainStackOnly = 0x8000,
    // Only groups that are short of command
    pgcCmdPenalty = 0x0400,
    pgcCommandFit = 0x0800, ///< with the leaders of the reference group
    // Weights
    pgcThreatCap = 0x0020,    ///< less when it is too weak for the threat where it stands
    pgcThreatScale = 0x0040,  ///< by that threat
    pgcTimeFromRef = 0x0001,  ///< the reference group's way to it
    pgcTimeToCenter = 0x0002, ///< its own way to the centre
};

/// What TAIEngine::PickGroup looks for.
struct TGroupSearch {
    TGroup* Reference = nullptr; ///< never picked itself
    int Centre = NoUID;          ///< a region
    int Depth = 0;               ///< in links
    int Kind = ForceKind::Land;
    int MaxLock = 0;
    TGoalSet Goals{}; ///< it has an agenda of one of these kinds; empty: no matter
    unsigned Criteria = 0;
    std::span<const int> Excluded{}; ///< group UIDs
};

using TGroupTest = std::function<bool(TGroup&)>;

enum class Measure {
    Strength,
    Weight,
    FreeTransport,
    Shipping, ///< half of its merchant ships and its free transport capacity
};

/// What TAIEngine::GetCommittedPower sums.
struct TCommitment {
    bool Elsewhere = true, Here = true; ///< where the groups stand now
    int Kind = -1;                      ///< a ForceKind; -1 is any
    Measure By = Measure::Strength;
    TGoalSet Goals{}; ///< aimed at the region; with Goal::None also mobile groups without an agenda
};
