// The numbers of the faction modifiers: what each row of a faction's modifier table adjusts.
#pragma once

/// Most values are percent offsets: the base becomes (100 + value) percent of itself.
/// A name that heads a run is followed by its variants: `Modifier::CensusYield + socialClass`.
/// Social classes run Serviles, Peasants, Workers, Middle, Upper, Aristos.
namespace Modifier {
enum : int {
    Unconverted = 0, ///< what a misspelt alias reads as; never to be used
    WarWeariness = 11,
    MoraleRecoveryRolls = 12,
    MaxEntrenchment = 14,

    // Elements, scoped by model family.
    CohesionAdd = 15,
    PostureCohesionAdd = 16,
    CohesionPercent = 17,
    PostureCohesionPercent = 18,
    MaxHits = 19,
    Evasion = 20,
    Patrol = 21,
    Police = 22,
    PenetrationLong = 24,
    PenetrationMedium = 25,
    PenetrationShort = 26,
    PenetrationClose = 27,
    DamageClose = 28,
    CohDamageClose = 29,
    DamageLong = 30,
    DamageMedium = 31,
    DamageShort = 32,
    CohDamageLong = 33,
    CohDamageMedium = 34,
    CohDamageShort = 35,
    OffFireClose = 36,
    DefFireClose = 37,
    TQ = 38,
    Protection = 39,
    ROFLong = 40,
    ROFMedium = 41,
    ROFShort = 42,
    ROFClose = 43,
    RangeLong = 44,
    RangeMedium = 45,
    RangeShort = 46,
    InitiativeLong = 47,
    InitiativeMedium = 48,
    InitiativeShort = 49,
    InitiativeClose = 50,
    OffFireLong = 51,
    OffFireMedium = 52,
    OffFireShort = 53,
    DefFireLong = 54,
    DefFireMedium = 55,
    DefFireShort = 56,
    CohMove = 57,
    AtrMove = 58,
    DetectLandAdd = 59,
    DetectLandPercent = 60,
    DetectSeaAdd = 61,
    DetectSeaPercent = 62,
    HideAdd = 63,
    HidePercent = 64,
    ProgRateAdd = 65,
    ProgRatePercent = 66,
    LeaderStrategic = 67,
    LeaderOffensive = 68,
    LeaderDefensive = 69,
    LeaderPolitical = 70,
    Blockade = 71,
    SupplyUsage = 72,
    AmmoUsage = 73,
    PowerUsage = 74,
    SupplyStore = 75,
    AmmoStore = 76,
    PowerStore = 77,

    // Structures, scoped by structure family.
    StructureInput = 78,
    StructureOutput = 79,

    TradeSell = 80,
    TradeBuy = 81,

    // Raising units, scoped by model family.
    UnitMoneyCost = 82,
    UnitDaysPercent = 83,
    UnitDaysAdd = 84,
    UnitGoodsCost = 85,

    // Population.
    GrowthByReligion = 87,    ///< + religion status 0..2
    GrowthByNationality = 90, ///< + nationality status 0..2
    ServilesToPeasants = 93,
    ServilesToWorkers = 94,
    PeasantsToWorkers = 95,
    WorkersToPeasants = 96,
    WorkersToMiddle = 97,
    MiddleToUpper = 98,
    AristosToUpper = 99,
    UpperToAristos = 100,
    EmigrationPeasants = 101,
    EmigrationWorkers = 102,
    EmigrationMiddle = 103,
    EmigrationUpper = 104,
    ImmigrationPeasants = 105,
    ImmigrationWorkers = 106,
    ImmigrationMiddle = 107,
    ImmigrationUpper = 108,
    MilitancyByClass = 109, ///< + social class
    PoliceEffect = 115,
    PoliceDiscontent = 116,
    ContentmentByClass = 117,     ///< + social class
    ContentmentByMilitancy = 123, ///< + social class
    EducationByClass = 129,       ///< + social class
    EducationCeiling = 135,       ///< + social class
    ContentmentByReligion = 141,  ///< + religion status 0..2
    ContentmentByEthnic = 144,    ///< + ethnic status 0..2
    ReligiousConversion = 147,    ///< + religion status 0..2
    EthnicAssimilation = 150,     ///< + ethnic status 0..2

    MaxDiplomats = 153,
    DiplomatGain = 154,
    DiplomatGainByRuler = 155,
    NationalNeeds = 156, ///< + MerchKind
    ColonialNeeds = 159, ///< + MerchKind
    InternalMarketPenalty = 162,
    ForcePool = 163, ///< scoped by model family
    RebuiltExperienceLand = 165,
    RebuiltExperienceAir = 166,
    RebuiltExperienceNaval = 167,

    // The share of its production that a region delivers, by its transport network.
    ProductionNoNetwork = 168,
    ProductionTrack = 169,
    ProductionRoad = 170,
    ProductionMajorRoad = 171,
    ProductionRailRoad = 172,
    ProductionDoubleRailRoad = 173,

    // Taxes.
    CensusYield = 174,         ///< + social class
    ColonialCensusYield = 180, ///< + social class
    MaxPopTax = 186,
    MaxIncomeTax = 187,
    MaxExciseTax = 188,
    MaxTariffTax = 189,
    MaxCorpTax = 190,
    MaxTransportTax = 191,

    StructureUpgradeRefund = 192,
    UpgradeExperienceKept = 193, ///< scoped by model family
    ReplacementsLand = 195,
    ReplacementsNaval = 196,
    ReplacementsAir = 197,
    IntrinsicProduction = 198, ///< scoped by merchandise
    CohesionRecovery = 199,    ///< scoped by model family
    StructureCost = 200,       ///< scoped by structure family
    StructureDays = 201,       ///< scoped by structure family
    VPAccrual = 202,
    SOIValue = 203,
    SupplyStockLimit = 204, ///< + supply type 0..2
    StructurePool = 207,    ///< scoped by structure family
    ColonialUpkeep = 208,
    TribalRevolt = 209,
    ConscriptProduction = 210,
    ConscriptDecay = 211,
    OfficerProduction = 212,
    OfficerDecay = 213,

    // Upkeep of units, scoped by model family.
    UpkeepMoney = 214,
    UpkeepGoods = 215,
    UpkeepConscripts = 216,
    UpkeepOfficers = 217,

    PowerCoefficient = 219,
    ForeignInvestmentCost = 220,
    MobilizationPool = 221,
    RailCapacity = 222,
    SeaCapacity = 223,
    StockpileTarget = 224, ///< scoped by merchandise
    MaintainTarget = 225,  ///< scoped by merchandise
    OperationalReserve = 226,
    MoveRatio = 227, ///< scoped by model family
    EntrenchTime = 228,

    // Unit costs by the share of the force pool in use, scoped by model family. Each is the personnel cost;
    // the number before it is that of the funds, the one after it that of the materials.
    PoolHighCost = 230,
    PoolFullCost = 233,
    PoolLowCost = 236,
    PoolEmptyCost = 239,

    Count = 241
};

/// The columns of the table: model families, structure families or merchandises.
inline constexpr int ScopeCount = 201;
/// Asks for the value that holds for the whole faction, which stands in UnscopedSlot.
inline constexpr int Unscoped = -1;
inline constexpr int UnscopedSlot = 199;
} // namespace Modifier
