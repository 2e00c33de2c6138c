// The faction modifiers: what each number adjusts, and the table of a faction's summed values.
#pragma once

#include "factions/UFactionTypes.h"

/// Most values scale their base to (100 + value) percent; those called Add are added to it.
/// A name that ends in "First" starts a run, in the order that its comment gives.
namespace Modifier {
enum : int {
    MoraleLoss = 11,
    MoraleRecovery = 12,
    MaxEntrenchment = 14,

    // Elements, by model family
    OffensiveCohesionAdd = 15,
    DefensiveCohesionAdd = 16,
    OffensiveCohesion = 17,
    DefensiveCohesion = 18,
    MaxHits = 19,
    Evasion = 20,
    Patrol = 21,
    Police = 22,
    PenetrationLong = 24,
    PenetrationMedium,
    PenetrationShort,
    PenetrationClose,
    DmgDoneClose = 28,
    CohDoneClose = 29,
    DmgDoneLong = 30,
    DmgDoneMedium,
    DmgDoneShort,
    CohDoneLong = 33,
    CohDoneMedium,
    CohDoneShort,
    OffFireClose = 36,
    DefFireClose = 37,
    TroopQuality = 38,
    Protection = 39,
    RateOfFireLong = 40,
    RateOfFireMedium,
    RateOfFireShort,
    RateOfFireClose,
    RangeLong = 44,
    RangeMedium,
    RangeShort,
    InitiativeLong = 47,
    InitiativeMedium,
    InitiativeShort,
    InitiativeClose,
    OffFireLong = 51,
    OffFireMedium,
    OffFireShort,
    DefFireLong = 54,
    DefFireMedium,
    DefFireShort,
    CohMove = 57,
    AtrMove = 58,
    DetectLandAdd = 59,
    DetectLand,
    DetectSeaAdd = 61,
    DetectSea,
    HideValueAdd = 63,
    HideValue,
    ProgRateAdd = 65,
    ProgRate,
    LeaderStrategic = 67,
    LeaderOffensive,
    LeaderDefensive,
    LeaderPolitical,
    Blockade = 71,
    SupplyUsage = 72,
    AmmoUsage,
    PowerUsage,
    SupplyStore = 75,
    AmmoStore,
    PowerStore,

    StrucInput = 78,  ///< by structure family
    StrucOutput = 79, ///< by structure family
    TradeSelling = 80,
    TradeBuying = 81,

    // Unit costs, by model family
    UnitCostMoney = 82,
    UnitCostDays,
    UnitCostDaysAdd,
    UnitCostGoods,

    // Population
    GrowthByReligionFirst = 87, ///< three religion relations
    GrowthByEthnicFirst = 90,   ///< three nationality relations
    ServilesToPeasants = 93,
    ServilesToWorkers,
    PeasantsToWorkers,
    WorkersToPeasants,
    WorkersToMiddle,
    MiddleToUpper,
    AristosToUpper,
    UpperToAristos,
    MilitancyByClassFirst = 109, ///< six social classes
    PoliceEffect = 115,
    PoliceDiscontent = 116,
    ContentmentByClassFirst = 117,    ///< six social classes
    EducationByClassFirst = 129,      ///< six social classes
    EducationCeilingFirst = 135,      ///< six social classes
    ContentmentByReligionFirst = 141, ///< three religion relations
    ContentmentByEthnicFirst = 144,   ///< three nationality relations
    ConversionFirst = 147,            ///< three religion relations
    AssimilationFirst = 150,          ///< three nationality relations

    MaxDiplomats = 153,
    DiplomatsGain = 154,
    DiplomatsGainByRulers = 155,
    ClassWealthFirst = 156, ///< six social classes
    InternalMarketPenaltyAdd = 162,
    ForcePool = 163, ///< by model family
    GroundStartExperience = 165,
    OtherStartExperience = 166,
    NavalStartExperience = 167,

    // Production by the region's transport level
    TransportNone = 168,
    TransportTrack,
    TransportRoad,
    TransportMajorRoad,
    TransportRailRoad,
    TransportDoubleRailRoad,

    NationalTaxYieldFirst = 174, ///< six social classes
    ColonialTaxYieldFirst = 180, ///< six social classes
    MaxPopTax = 186,
    MaxIncomeTax,
    MaxExciseTax,
    MaxTariffTax,
    MaxCorpTax,
    MaxTransportTax,

    StrucBuildNeeds = 192,
    UpgradeExperienceKept = 193, ///< by model family
    GroundReplacementsAdd = 195,
    NavalReplacementsAdd,
    AirReplacementsAdd,
    MerchandiseProduction = 198, ///< by merchandise
    CohesionRecovery = 199,      ///< by model family
    StrucCost = 200,             ///< by structure family
    StrucBuildDays = 201,        ///< by structure family
    VPAccrual = 202,
    ColonialControlGain = 203,
    SupplyStockLimit = 204,
    AmmoStockLimit,
    PowerStockLimit,
    StrucPool = 207, ///< by structure family
    ColonialUpkeep = 208,
    TribalRevolts = 209,
    ConscriptProduction = 210,
    ConscriptDecay,
    OfficerProduction,
    OfficerDecay,
    UpkeepMoney = 214, ///< this and the next three by model family
    UpkeepGoods,
    UpkeepConscripts,
    UpkeepOfficers,
    NationalPowerUsage = 219,
    ForeignStrucCost = 220,
    MobilizationPool = 221,
    RailCapacity = 222,
    SeaTransportCapacity = 223,
    StockpileTarget = 224, ///< by merchandise
    MaintainTarget = 225,  ///< by merchandise
    OpReserveCooperation = 226,
    MoveRatio = 227, ///< by model family
    EntrenchTime = 228,
    PoolUsageCostFirst = 229, ///< four bands of three, by model family

    Count = 241,
};
}

/// The summed value of every modifier for every scope. Few modifiers are ever scoped, so only those get a row.
class TModifierTable {
public:
    static constexpr int ScopeCount = 201;
    /// The column that answers when no scope is asked for.
    static constexpr int UnscopedColumn = 199;

    /// 0 outside the table.
    int Get(int modifier, int scope) const {
        if (!IsIndexOf(modifier, Rows) || scope < 0 || scope >= ScopeCount) return 0;
        const TRow& row = Rows[modifier];
        return row.ByScope.empty() ? row.Everywhere : row.ByScope[scope];
    }
    /// Whether a value with a scope went into the modifier.
    bool IsScoped(int modifier) const { return IsIndexOf(modifier, Rows) && Rows[modifier].Scoped; }

    /// Adds to scope 0 and gives every scope that sum: what scoped values came before is lost.
    void AddEverywhere(int modifier, int value);
    /// Numbers outside the table are passed over.
    void AddScoped(int modifier, int scope, int value);
    void Clear() { Rows.fill({}); }

private:
    struct TRow {
        int Everywhere = 0;
        bool Scoped = false;
        std::vector<int> ByScope;
    };
    std::array<TRow, Modifier::Count> Rows;
};
