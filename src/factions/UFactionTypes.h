// The small types and named numbers that go with a faction.
#pragma once

#include "foundation/UTypes.h"

#include <array>

/// Whether a look-up that finds nothing says so in the log, at the critical level.
enum class IfMissing : bool { Silent, Log };

/// TFaction::GetKind.
namespace FactionKind {
inline constexpr int Major = 0, Minor = 1, Unstable = 2, Tribal = 3;
}

/// TFaction::GetForeignEntryKind. A seeker courts the foreign powers; a counterer keeps them from its MasterFaction.
namespace ForeignEntryKind {
inline constexpr int None = 0, Seeker = 1, Counterer = 2;
}

/// The values of rulStratRedeploy. The computer opponent's moves are counted under Simple and free under ByRail.
namespace RedeployMode {
inline constexpr int None = 0, Simple = 1, ByRail = 2;
}

/// The values of rulSupply.
namespace SupplyMode {
inline constexpr int None = 0, Simple = 1, Stocks = 2;
}

/// What is destroying a faction's elements at the moment; it chooses the messages about them.
namespace LossCause {
inline constexpr int Weather = 0, Bombardment = 1, Retreat = 2, Siege = 3, OutOfSupply = 4, ForcedMarch = 5;
inline constexpr int NotRecorded = 6;
} // namespace LossCause

/// Who plays a faction: TFaction::AILevel. Every level but Human is the computer opponent.
namespace PlayedBy {
inline constexpr int Human = 0, EasyAI = 1, NormalAI = 2, HardAI = 3, VeryHardAI = 4;
}

/// How the game has ended for a faction.
enum class VictoryState {
    Undecided = 0,
    Victory = 1,
    Collapse = 2,
    BehindOnPoints = 3, ///< the last turn has come without a victory
    AheadOnPoints = 5,
};
constexpr bool HasWon(VictoryState state) {
    return state == VictoryState::Victory || state == VictoryState::AheadOnPoints;
}

/// The values of rulNationalMorale. Anything below Morale goes by objectives.
namespace VictoryMode {
inline constexpr int Objectives = 1, Morale = 2, VictoryPoints = 3;
}

/// The keys of the tax levels.
enum class Tax { Pop, Corp, Excise, Tariff, Income, Transport };
inline constexpr Tax AllTaxes[] = {Tax::Pop, Tax::Corp, Tax::Excise, Tax::Tariff, Tax::Income, Tax::Transport};

/// The two posts of a faction's rulers.
namespace RulerPosition {
inline constexpr int HeadOfState = 0, Cabinet = 1, Count = 2;
}

/// The text slots of a faction's saved block.
namespace Slot {
/// The game goes by the text itself: TFaction::Slots.
enum Live : int {
    VictoryConditions = 1,
    WinParams = 7, ///< the four end-of-game messages: Title|DisplayType|Text|Bitmap|Sound
    LoseParams = 8,
    WinParamsVP = 9,
    LoseParamsVP = 10,
    AssetUnitDefs = 22,    ///< river|second|supply network|naval
    RevolterSettings = 23, ///< unit definition|city raise chance|dismiss chance|convert chance
    CombiUnitsMax = 26,    ///< small|medium|large
    GarrisonRules = 27,
    ScorchedEarth = 28, ///< supply loss|pillage|burn depot|burn fort|burn village|four placeholders
    OneTurnMods = 29,
    GamePassword = 30,      ///< a lock (platform/Passwords.h)
    KnownRegions = 37,      ///< "0" or "1" per region
    FormedCommandsMax = 47, ///< HQ stacks|GHQ stacks
    UprisingSettings = 49,
    MultiplayerSeat = 51,
    PowerTotals = 54, ///< land and air|naval|ground|air
    ObsoleteModelGens = 60,
    ObsoleteStrucGens = 61,
    DisplayTag = 70,
    DisplayNames = 72,
    DisplayForceNames = 73,
    DisplayColors = 74,
};

/// Packed from its object whenever the block is written: ask Economy.Stocks, not for its text.
enum Packed : int {
    Name = 0,
    Replacements = 2,
    AutoRaiseUnitDefs = 3,
    AutoRaiseMaxima = 4,
    AutoRaiseDismissPercs = 5,
    Objectives = 6,
    RegionNativeDefs = 11,
    LoyaltyCoeffs = 12,
    OnAttackRecords = 13,
    CommerceZones = 14,
    BlockadeZones = 15,
    HarborOpenMods = 16,
    HarborBlockedMods = 17,
    ForcePool = 18,
    BuiltActors = 19,
    ActorPool = 20,
    KeyValues = 21,
    KeyRegions = 24,
    AIPoolRatios = 25,
    TaxLevels = 31,
    TradeProduction = 33,
    SellOffers = 34,
    BuyRequests = 35,
    Stocks = 36,
    StructurePool = 38,
    Research = 39,
    AIGuide = 40,
    Attributes = 41,
    History = 42,
    NationalRgns = 43,
    IntrinsicProd = 44,
    Rulers = 45,
    FacModGroups = 48,
    ClaimedRgns = 50,
    UnsoldProduction = 52,
    PopMarketPercs = 53,
    UnreadOrders55 = 55,
    LeadersPool = 56,
    ProvidedLeaders = 57,
    ModelsSeen = 58,
    SpheresOfInfluence = 62,
    Revolts = 63,
    RulerActiveStates = 64,
    UnreadOrders65 = 65,
    ResDiscovery = 66,
    DecisionLimits = 67,
    TakenDecisions = 68,
    DecisionExcludedAreas = 69,
    StrucNames = 71,
    OutgoingDiplomacy = 75,
    IncomingDiplomacy = 76,
    DeJureRgns = 77,
    ConversionPercs = 78,
    ElectionCandidates = 79,
    ElectionResults = 80,
    FAOverrides = 81,
};

inline constexpr int Count = 85;
} // namespace Slot

/// The texts of a faction's saved block:  faction.Slots[Slot::GarrisonRules].
class TFactionSlots {
public:
    std::string& operator[](Slot::Live slot) { return Texts[slot]; }
    const std::string& operator[](Slot::Live slot) const { return Texts[slot]; }

private:
    /// The packed ones were true when the block was last read or written, so only factions/UFaction_Save.cpp has them.
    friend struct TFactionBlock;
    std::array<std::string, Slot::Count> Texts;
};

// --- Flags of the faction's operations

enum class Recalc : bool { No, Yes };
enum class KillWhen : bool { Always, OnlyIfEmpty };
enum class DryRun : bool { No, Yes };
enum class RunScript : bool { No, Yes };
enum class AddToCurrent : bool { No, Yes };
enum class RemoveOld : bool { No, Yes };
enum class ApplyGroups : bool { No, Yes };
enum class NeedCity : bool { No, Yes };
enum class NotContested : bool { No, Yes };
enum class SkipCapitals : bool { No, Yes };
enum class AsTiers : bool { No, Yes };
enum class RankAmong : bool { All, Majors };
enum class PowerSide : bool { LandAndAir, Naval };
enum class Shelter : bool { No, InStructure };
enum class FreshUnit : bool { No, Yes }; ///< still to be raised: its elements start with next to nothing
enum class MarkUnit : bool { No, Yes };  ///< as a new recruit, which the host will charge for
enum class NameAsLand : bool { No, Yes };
enum class Rebuild : bool { IfEmpty, Always };

/// Groups that are never lent; bits.
namespace LendFlag {
inline constexpr int KeepSeniorCommand = 0x8000, KeepCapitalGuard = 0x10000;
}

/// In place of a group or unit kind.
inline constexpr int AnyKind = -1;

/// In place of an amount: clear the value.
inline constexpr int ResetAmount = -9999;

/// Where a new group's counter stands and where it is heading; -1 is the region's usual place.
struct TCounterPlaces {
    int StartX = -1, StartY = -1, EndX = -1, EndY = -1;
};

// --- The lists of the list windows

enum class UnitSort {
    Region,
    Name,
    Elements,
    Hits,
    SubType,
    Power,
    Experience,
    Supply,
    Ammo,
    Seniority,
    Strategic,
    Offensive,
    Defensive,
    Assault,
    Cohesion,
    Cost,
};

/// Filters of the unit list. Besides these, most model families filter for units of their sort.
namespace UnitFilter {
inline constexpr int All = -1, LandLeaders = 0, Headquarters = 11, Combat = 12, LightTroops = 31, Artillery = 61,
                     Ships = 91, NavalLeaders = 198;
}

enum class GroupSort { Region, Name, Units, Hits, Strength, Supply, None, Cohesion, CommandPenalty };

enum class GroupFilter {
    All = -1,
    Land = 501,
    Naval,
    LowSupply,
    LowAmmo,
    LowHits,
    LowCohesion,
    BadlyCommanded,
    InCommandChain,
    OutOfCommandChain,
    Mobile,
    Fixed,
};
/// In percent: what counts as low in these filters, and which penalty as bad command.
inline constexpr int LowGroupPercent = 30, BadCommandPenalty = 5;

// --- Results

/// The upkeep of all units for one charge.
struct TUnitUpkeep {
    int Money = 0, Goods = 0, Conscripts = 0, Officers = 0;
};

/// What unpaid upkeep does: so many points are lost by the first so many percent of the units.
struct TUpkeepShock {
    int CohesionLoss = 0, HitsLoss = 0;
    int HitsShare = 0, CohesionShare = 0;
};

/// A faction's scores and its places among all factions, from 1; 0 before the ranking is made.
struct TRanking {
    enum Field { Total, Military, Industry, MerchantFleet, Research, Colonies, Society, Victory, FieldCount };
    std::array<int, FieldCount> Scores{};
    std::array<int, FieldCount> Ranks{};
};

/// One count of a replacement pool that is not 0.
struct TReplacementEntry {
    std::string Name;
    int Count = 0, Slot = 0;
};
