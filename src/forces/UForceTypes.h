// The codes, switches and small records of the military forces, for everybody who talks about groups, units and
// elements. Codes that data files, scripts or saved games supply are plain integers.
#pragma once

#include "foundation/UGlobConst.h"
#include "foundation/UTypes.h"
#include "rules/UAbilityTypes.h"
#include "rules/UTerrainTypes.h"

class TGroup;
class TModel;
class TSubUnit;
class TUnit;
class TUnitDef;

/// Groups that are gathered for some purpose; their factions own them.
using TListGroups = std::vector<TGroup*>;
/// Elements that are gathered for some purpose; their units own them.
using TSubUnits = std::vector<TSubUnit*>;

/// In place of a name when an object is created: its faction picks one.
inline constexpr std::string_view GenName = "_genName";
/// The weight of a ship: it is never carried.
inline constexpr int NotTransportable = -999;
/// TUnit::Fixed of a unit that is never released: a prisoner or a garrison.
inline constexpr int FixedForGood = 999;
/// The TUnit::CombiKind of a division.
inline constexpr int DivisionCombiKind = 3;
/// The attribute of a merchant ship.
inline constexpr std::string_view CommerceShipTag = "*CommerceShip*";

// --- Codes

namespace ForceKind {
enum : int { Land = 0, Air = 1, Naval = 2 };
}

namespace ModelClass {
enum : int { Ground = 0, Air = 1, Naval = 2, Count };
}

namespace SubType {
enum : int { Regular, Irregular, Militia, Cavalry, Artillery, Supply, Ship, Count };
}

constexpr bool IsNavalMoveType(int moveType) {
    return moveType >= MoveType::Ocean && moveType <= MoveType::CoastalWater;
}

/// Of the move types in a land group or unit, the one with the highest priority sets its way:
/// forces/definitions/UModel.cpp
int MoveTypePriority(int moveType);

/// Combat values are asked for one of these, or for a distance of 0 or more.
namespace RangeBand {
enum : int { Close = -1, Short = -2, Medium = -3, Long = -4 };
}

namespace SupplyType {
enum : int { General, Ammo, Power, Count };
}

/// Logs a type that is none, under the name of the operation: forces/units/UUnit_Supply.cpp
bool CheckSupplyType(const char* operation, int type);

/// An offensive group that holds SpecialOrder::Assault assaults.
namespace Posture {
enum : int { Offensive = 0, Defensive = 1, Passive = 2 };
}

/// Rules of engagement, from the most stubborn, which attacks all out and holds at all costs, to the most wary.
namespace Engagement {
enum : int { AllOut, Normal, Cautious, Evasive };
}

/// How a force meets an enemy.
struct TStance {
    int Posture, ROE;
};

/// The values of rulCommandChain: what it takes to form a GHQ stack.
namespace CommandChain {
inline constexpr int None = 0, ByLeader = 1, ByStaffUnit = 2;
}

/// The least ranks of the leaders who head a GHQ stack and an HQ stack.
inline constexpr int GHQLeaderRank = 3, HQLeaderRank = 2;

/// The values of rulOpReserve: who marches with whom, and to whose guns.
namespace OpReserve {
inline constexpr int ByRank = 1, ByChainOfCommand = 2;
}

namespace SpecialOrder {
enum : int {
    EnterStructure = 1,
    Entrench = 2,
    BuildFort = 3,
    BuildDepot = 4,
    Sortie = 5,
    Assault = 6,
    ForcedMarch = 7,
    Ambush = 8,
    DestroyFort = 9,
    DestroyDepot = 10,
    Delayed = 11,
    Bombard = 12,
    SynchMove = 13,
    DistantUnload = 14,
    NoAirMissions = 15,
    CreateGHQ = 16,
    DismissGHQ = 17,
    AttachToGHQ = 18,
    DetachFromGHQ = 19,
    RailMove = 20,
    RiverTransport = 21,
    RebuildRail = 22,
    CombineUnits = 23,
    SplitUnit = 24,
    PromoteLeader = 26,
    DestroyRail = 27,
    EvadeCombat = 29,
    Recruit = 30,
    /// The same code, given to a single unit.
    PrivilegedRecombine = 30,
    StrategicRedeploy = 31,
    NavalIntercept = 32,
    Destruct = 33,
    Surrender = 34,
    /// Orders below this code can be tested with TGroup::CanUseSpecOrder.
    Count = 35,
    ShuttleMove = 35
};
}

/// What keeps a garrison from giving itself up; NoQuarter: the besiegers take no prisoners.
enum class SurrenderBar { None, NotBesieged, Unable, NoQuarter };

/// What keeps a unit from taking in others. Unfit: its kind, or theirs, or their number.
enum class CombineBar { None, Unfit, Fixed, Arriving, Supply, SecondPost, Foreign };

namespace AirMission {
enum : int { Fighter, LandRecon, NavalRecon, Spotting, StrategicBombing, LandBombing, NavalBombing, Count };
}

/// How well an air element suits a mission.
enum class AirSuitability { Primary = 1, Secondary, Tertiary, Unsuitable };

/// Weights and filters of TGroup::PickUnitByCriteria.
namespace PickCriterion {
enum : int {
    Equal,
    Need,
    Strength,
    Hiding,
    Detection,
    CommerceShip,
    RaiderShip,
    RunnerShip,
    EscortShip,
    LineOnly,
    SupportOnly,
    NoLoneLeaders
};
}

/// Slots of the bonuses that a faction's commanders-in-chief give in a theater. Where a value has one slot per class
/// or kind, the first is named and the comment gives the order.
namespace CicSlot {
enum : int {
    MaxCohesion = 0,      // ground, naval, air
    CohesionRecovery = 3, // ground, air, naval
    Initiative = 6,       // ground, naval, air
    TQ = 9,               // ground, naval, air
    Patrol = 12,          // ground, naval, air
    Evasion = 15,         // ground, naval, air
    DetectLand = 18,      // ground, naval, air
    DetectSea = 21,       // ground, naval, air
    Hide = 24,            // land, naval
    ProgRate = 26,        // ground, naval, air
    LandStrategic = 29,
    NavalStrategic = 30,
    LandOffensive = 31,
    LandDefensive = 33,
    NavalCombat = 34,
    LandCommand = 35,
    NavalCommand = 36,
    SupplyUsage = 37, // land, naval
    Frontage = 39,
    Count = 40
};
}

/// How deep TGroup::Update goes; each level includes those before it.
enum class UpdateLevel {
    None = 0,
    /// Commander, transport values, main unit definitions, kind and range.
    Basic = 1,
    /// The same as Basic.
    Composition = 2,
    /// Also the order of the units, chain of command, special orders, strength, name and all caches.
    Values = 3,
    /// Also the path.
    Full = 4
};

/// Why the last move was refused.
enum class MoveBlock {
    None = -1,
    AreaBound = 1,
    StraitBlock = 2,
    WrongWater = 3,
    WrongLand = 4,
    Surrounded = 5,
    RegionBlocked = 7
};

/// Where a group stands in the link between a fleet and the land group it carries.
enum class LinkStatus {
    PartnerGone = 0,
    Idle = 1,
    Moving = 2,
    CarrierOfMovableCargo = 3, ///< Of those who go ashore.
    CarrierOfStuckCargo = 4,   ///< Of those who come to board it.
    ToBeUnloaded = 5,
    BeingLoaded = 6
};

enum class ArrivalStatus { NotApplicable = 0, Normal = 1, OverCrossing = 7, Landing = 8 };
enum class DisengageState { NotChecked = 2, Retreated = 3, FailedToRetreat = 4 };
enum class SupplyState { AllSupplied = 0, PartlySupplied = 1, Unsupplied = 2 };
enum class AssaultCheck { GoesOn = 0, NoBreach = 1, LowCohesion = 2, UnfitTroops = 3 };
enum class HQCreation { Done = 0, NotAllowed = 1, NoGHQStack = 2, Failed = 3 };

/// What is left of a unit after damage. With Destroyed the caller removes the unit.
enum class DamageResult { Survives = 0, Destroyed = 1, OnlyLeadersLeft = 2 };

/// Sub types, families, special orders or criteria:  group.CountUnitsOfSubTypes({SubType::Militia, SubType::Cavalry})
class TCodeSet {
public:
    TCodeSet() = default;
    TCodeSet(std::initializer_list<int> codes) {
        for (int code : codes) Add(code);
    }
    TCodeSet(const std::bitset<256>& codes) : Codes(codes) {}

    /// Codes run from 0 to 255; no other is ever in a set.
    bool Has(int code) const { return IsIndexOf(code, Codes) && Codes[code]; }
    bool IsEmpty() const { return Codes.none(); }
    void Add(int code) {
        if (IsIndexOf(code, Codes)) Codes[code] = true;
    }
    void Remove(int code) {
        if (IsIndexOf(code, Codes)) Codes[code] = false;
    }

private:
    std::bitset<256> Codes;
};

// --- Switches

/// Whether a look-up that finds nothing logs it.
enum class OnMiss : bool { Log, Silent };
enum class FreeEmpty : bool { No, Yes };
enum class TakeOver : bool { No, Yes };
enum class MarkPrevOwner : bool { No, Yes };
enum class MergeLinked : bool { No, Yes };
enum class Unlink : bool { No, Yes };
enum class WithPartner : bool { No, Yes };
enum class WithCrossing : bool { No, Yes };
enum class UpdateGroup : bool { No, Yes };
enum class SideEffects : bool { No, Yes };
enum class SourcesOnly : bool { No, Yes };
enum class Redistribute : bool { No, Yes };
enum class SkipRolls : bool { No, Yes };
enum class WeighByHits : bool { No, Yes };
enum class WeighByMatches : bool { No, Yes };
enum class SkipSupport : bool { No, Yes };
enum class SkipLoneLeaders : bool { No, Yes };
enum class ForceAction : bool { No, Yes };
/// Whether a unit counts as 1 or with its command size.
enum class CountUnitsBy : bool { Number, Size };
/// Hits are compared with those of the elements that are there, or with the unit definition's full establishment.
enum class HitsAgainst : bool { Present, Nominal };
/// How hits and cohesion percentages make one figure.
enum class ConditionBy : bool { Mean, Minimum };
/// Which elements a change reaches.
enum class ElementsOf { Troops, TroopsAndLeaders, Leaders };

constexpr ElementsOf SelectElements(bool includeLeaders, bool leadersOnly) {
    return leadersOnly ? ElementsOf::Leaders : includeLeaders ? ElementsOf::TroopsAndLeaders : ElementsOf::Troops;
}

// --- Creation records

struct TSubUnitStruc {
    int UID = NewUID;
    int ModelUID = 0;
    int HitsPerc = -1; ///< -1: full; the same for the cohesion and the three supplies.
    int Experience = 0;
    int SupplyGen = -1, SupplyAmmo = -1, SupplyPower = -1;
    int UnsupplyCount = 0;
    int CohesionPerc = -1;
    std::string Name{GenName};
    int FactionUID = NoUID;
    int UnitUID = NoUID;
    int DeathChanceMod = 0, SeniorityMod = 0;
    int PromoteFlag = 1;
    int AirMissions = 0;
};

struct TUnitStruc {
    int UID = NewUID;
    int UnitType = NoUID;
    int StartSubSpace = NoUID;
    int Activated = 0;
    int ParentGroupUID = NoUID;
    int FactionUID = NoUID;
    int DaysSpent = 0;
    std::string Name{GenName};
    int Supplied = 1;
    int ActedThisTurn = 0;
    int HideOverride = 0;
    int ShelterRegion = NoUID;
};

/// The faction, both game spaces and both regions are required.
struct TGroupStruc {
    int UID = NewUID;
    int StartGameSpace = NoUID, StartSubSpace = NoUID;
    int EndGameSpace = NoUID, EndSubSpace = NoUID;
    int MaxUnits = -1;
    int FactionUID = NoUID;
    int StartX = -1, StartY = -1, EndX = -1, EndY = -1; ///< -1: the region's place for the group's kind.
    int TargetFactionUID = NoUID, TargetGroupUID = NoUID, Disengage = NoUID;
    int CounterParam = 0;
    int Posture = Posture::Defensive;
    int PrevSubSpace = NoUID;
    std::string Name{GenName};
    std::string NameSeed;
    int Entrenchment = 0;
    int SpecOrderDays = 0;
    int InterceptFactionUID = NoUID, InterceptUnitUID = NoUID;
    int StratRedeployTarget = NoUID;
    int HideMod = 0;
    int CbtToHitCoeff = 100, CbtRetPercCoeff = 100;
};

// --- Orders and results

/// A damage order for TGroup::MakeDamage.
struct TDamageRecord {
    int Hits = 0;                  ///< To inflict; afterwards those that could not be inflicted.
    int HitsPerPick = 1;           ///< The most hits that one unit takes when it is picked.
    int UnitDamageParam = 0;       ///< An element at or below this percentage of its model's hits takes no more.
    int Losses = 0;                ///< Grows by the hits really lost.
    bool Attrition = false;        ///< Harsh weather: supply units and cohesion absorb hits.
    bool SpareLoneLeaders = false; ///< They are not picked, and a group of nothing else counts as destroyed.
    bool Bombardment = false;      ///< Ships, then guns are hit first; protection and armour reduce the hits.
};

/// What TGroup::Split takes out of a group: of each sort up to Count units, as long as Keep stay behind.
struct TSplitOrder {
    int LineCount = 0, LineKeep = 0;
    int ArtilleryCount = 0, ArtilleryKeep = 0;
    int SupplyCount = 0, SupplyKeep = 0;
    bool MoveLeaders = true;
    int ZeroSubTypeLimit = 0;  ///< Above 0: regulars count as line units, at most this many as candidates.
    bool OnlySubType1 = false; ///< The line units are only the irregulars.
    bool OnlySubType2 = false; ///< The line units are only the militia.
    int MaxHitsPercent = 100;  ///< Units in a better condition stay.
    bool HitsAgainstCurrentMax = true;
    bool LeaderOnlyUnitsToo = true;
    bool UseCohesion = true; ///< The condition is the lower of the hits and cohesion percentages.
    int MaxPower = 9999;     ///< Stronger units stay; 9999 is no limit.
};

/// Which leader units TGroup::PickLeaderUnit and PickLeaderUnitByCommand draw from.
struct TLeaderPick {
    bool ExcludeCommandUnits = false; ///< Not the commander's unit, no HQ unit, no GHQ unit.
    bool ExcludeStackHQUnits = false; ///< Not the unit that makes the group an HQ or GHQ stack.
    int Kind = -1;                    ///< The leader must be able to command it; -1: any (by command only).
    bool IncludeLeadersWithTroops = false;
    bool Weighted = false; ///< By the sum of the three ratings.
};

/// Air elements that can fly a mission, by how well they suit it.
struct TAirCandidates {
    TSubUnits Primary, Secondary, Tertiary;
};
