// The flags, codes and small results of a faction's economy.
#pragma once

#include "foundation/URecords.h"
#include "foundation/UTypes.h"

#include <array>

/// The inflation stock never goes lower.
inline constexpr int InflationFloor = -90;

/// A structure pool or a limit of regional decisions from this number on has no end.
inline constexpr int UnlimitedPool = 999;

/// In place of a price: the current market price.
inline constexpr int MarketPrice = -1;

// --- Payment and balance

enum class ForcePayment : bool { No, Yes };
enum class DeferInflation : bool { No, Yes };

/// Which stocks a rule starts from.
enum class StockBase : bool { Current, TurnStart };
/// Whether a rule changes the stocks or only tells what it would do.
enum class StockEffect : bool { Forecast, Apply };
enum class WhichStructures : bool { ThoseThatProduced, AllActive };
enum class IntrinsicFor : bool { Goods, Money };
enum class StockTarget : bool { Maintain, Stockpile };
enum class EcoLog { None, Main, AI };

/// What a balance takes in:  GetOverallBalance({.Revenue = true, .CostSide = true})
struct TBalanceScope {
    bool AddStocks = false; ///< the stocks are part of Net
    bool Revenue = false;   ///< what comes and goes every turn
    bool CostSide = false;  ///< what this turn's orders will cost
    bool ProdSites = false; ///< with Revenue: the structures' upkeep and output
    bool Markets = false;   ///< with Revenue: the sell offers and buy requests
};

/// Amounts by merchandise UID. Costs and Income are positive; Net may hold any sign.
struct TBalance {
    TDoubleList Costs, Income, Net;
};

namespace Availability {
enum : int { None, VeryLow, Low, Average, High, VeryHigh, Plentiful };
}

// --- Trade

/// How well a faction reaches a trade area. "Home" areas hold a national region or border one that does.
namespace TradeAreaState {
enum : int { Unowned = -1, Unlinked, LandLocked, SeaExport, HomeByLand, HomeByLandAndSea };
}

enum class ForceRequest : bool { No, Yes };
enum class CapOffers : bool { No, Yes };
enum class RefreshPrices : bool { No, Yes };
enum class CountDown : bool { No, Yes };
enum class IncludeIntrinsic : bool { No, Yes };
enum class ZeroStocks : bool { No, Yes };
enum class WithLinks : bool { No, Yes };
enum class WithOutputOnly : bool { No, Yes };
enum class TradeableOnly : bool { No, Yes };
enum class RecalcLevels : bool { No, Yes };

/// The regions of a trade area where a faction's production is gathered, and the regions linked to them.
struct TCollectionPoints {
    int AreaUID = NoUID;
    std::vector<int> Regions;
    std::vector<int> Links; ///< a region stands here once for each point that it is linked to
};

/// Quantities to buy and to sell, by merchandise UID.
struct TResourceNeeds {
    TDoubleList Needs, Surplus;
};

// --- Population

/// The population buys foods, goods and luxuries: the merchandise kinds 0, 1 and 2.
inline constexpr int PopGoodsKinds = 3;
using TByGoodsKind = std::array<int, PopGoodsKinds>;
/// Serviles, peasants, workers, middle class, upper class, aristocrats.
using TByClass = std::array<int, 6>;

namespace PopMarket {
enum : int { National, Colonial, Count };
}

struct TPopNeeds {
    /// The national needs are those left by the internal market penalty.
    std::array<TByGoodsKind, PopMarket::Count> Total{};
    /// What the penalty took from the national needs.
    TByGoodsKind Lost{};
    /// [market][kind][class]
    std::array<std::array<TByClass, PopGoodsKinds>, PopMarket::Count> ByClass{};
};

struct TPurchaseValues {
    TByGoodsKind Contentment{}; ///< in hundredths of a percentage point
    TByGoodsKind Value{};
};

enum class PopRegions : bool { AllOwned, NationalOnly };
enum class ContentmentUnit : bool { Points, Hundredths };

/// Which regions a population sum leaves out, and what it is weighted by.
struct TPopFilter {
    bool SkipNational = false;   ///< colonial status 6
    bool SkipIntegrated = false; ///< colonial status 5
    bool SkipColonial = false;   ///< colonial status 4 and below
    bool ByLoyalty = false;
    bool ByControl = false;
};

// --- Taxes

/// [class][tax], the taxes in the order pop, corporate, excise, tariff, income, transport.
using TTaxContentment = std::array<std::array<int, 6>, 6>;

struct TPopTaxRevenue {
    int NationalCensus = 0, ColonialCensus = 0, ColonialIncome = 0, NationalIncome = 0;
};

struct TForeignInvestments {
    int Value = 0;
    class TFaction* Investor = nullptr; ///< drawn among the owners of the structures
};

// --- Regional decisions

/// Why a decision is refused. Players read the text "strRGDReturnCode" and the number.
enum class DecisionCode {
    UnknownDecision = -1,
    Valid = 0,
    RunItsCourse = 1,
    ExcludedArea = 2,
    RegionBlockedOrUnknown = 3,
    LacksFamily = 4,
    LacksAttribute = 5,
    NotHeadOfArea = 6,
    NotCapital = 7,
    NotColonialCapital = 8,
    NotOwned = 9,
    NotLand = 10,
    NotWater = 11,
    CannotPay = 12,
    Control = 13,
    Loyalty = 14,
    ColonialPoints = 15,
    Development = 16,
    TransportLevel = 17,
    CityLevel = 18,
    AverageColonialPoints = 19,
    OwnerKind = 20,
    NoRevolt = 21,
    LacksOwnDecision = 22,
    ExcludedByOwnDecision = 23,
    LacksOtherDecision = 24,
    ExcludedByOtherDecision = 25,
    NotColonialOwner = 26,
    ColonialStatusTooLow = 27,
    ColonialStatusTooHigh = 28,
    ColonyOfAnother = 29,
    WrongRegion = 30,
    WrongArea = 31,
    CannotBuild = 32,
    NothingToDiscover = 33,
    Terrain = 34,
    HostileNatives = 35,
    Pillaged = 38,
    Owned = 39,
    LacksStructure = 40,
    Besieged = 41,
    OwnNotBesieged = 42,
    OpponentNotBesieged = 43,
    NoRightToMine = 44,
    NoneLeft = 45,
};

/// May the decision be taken now, or may one that was taken go on?
enum class DecisionCheck : bool { Continuation, NewRequest };
enum class TakenWhen { AnyTurn, ThisTurn, EarlierTurn };
enum class DecisionCount : bool { Left, RawLimit };

struct TTakenDecision {
    int RegionUID = NoUID;
    int DecisionUID = NoUID;
    int Turn = 0;
};

// --- Structures

/// Why a structure is refused.
enum class BuildCode {
    Allowed = 0,
    NotInPool = 1,
    Water = 2,
    RegionBlocked = 3,
    OwnerOrCity = 4,
    EnemyControl = 5,
    Contested = 7,
    LacksStructure = 17,
    NoWorkers = 18,
    NoFreeResource = 19,
    NoCoast = 20,
    Duplicate = 21,
    NoInvestmentRight = 22,
    TooDeveloped = 23,
    NotDeveloped = 24,
    ColonialPoints = 25,
    NoRoomInCity = 26,
    TransportLevel = 27,
    LacksRequired = 28,
    ExcludedByOther = 29,
    NotColonial = 30,
    AverageColonialPoints = 32,
    ColonyOfAnother = 33,
    NotColonialCapital = 34,
    NoCollectionPoint = 35,
};

/// Every test, or only those that a standing structure must go on passing.
enum class BuildCheck : bool { Standing, Full };
/// An existing structure already has its place in the pool and its unit of the natural resource.
enum class AlreadyExists : bool { No, Yes };
enum class CountNewOne : bool { No, Yes };
/// Whether definitions that the windows hide count as having none left.
enum class HideUnlisted : bool { No, Yes };
enum class CountBy : bool { Definition, Family };
enum class BuildEffects : bool { Skip, Run };
enum class CheckFirst : bool { No, Yes };
enum class ActiveOrUnbuiltOnly : bool { No, Yes };

/// Which built structures are switched, and which way.
struct TStructureSwitch {
    bool Production = false, Depots = false, Others = false;
    bool SwitchOff = false;
};
