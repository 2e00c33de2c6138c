// A faction's statistics, turn by turn and year by year.
#pragma once

#include "foundation/files/UFiles.h"
#include "foundation/lists/ULists.h"

class TFaction;

/// What is counted. Saved games keep the numbers.
namespace Stat {
enum : int {
    // Add the UID of the asset or merchandise:  Stat::StockAtStart + merchandiseUID
    StockAtStart = 0,
    Traded = 150,
    WorksIdleFor = 300, ///< works that stood idle for want of the merchandise
    ChangeByEvents = 500,
    ChangeByReinforcements = 650,
    ChangeByStructures = 800,
    ChangeByAutoRaise = 1500,
    ChangeByActorOptions = 1600,

    TransportFees = 1000,
    NationalMarketMoney = 1010,
    NationalMarketTaxes,
    NationalMarketQuantity,
    NationalMarketPrice,
    ColonialMarketMoney,
    ColonialMarketTaxes,
    ColonialMarketQuantity,
    NationalCensusTax = 1017,
    NationalIncomeTax,
    ColonialCensusTax,
    ColonialIncomeTax,
    MaritimeTax,
    QuantityBought = 1022,
    MoneySpentOnPurchases,
    QuantitySold,
    MoneyEarnedBySales,

    VPAtStart = 1050,
    VPStructureProduction,
    VPDecisions,
    VPColonies,
    VPStructuresLost,
    VPStructuresBuilt,
    VPBattles,
    VPEvents,
    VPObjectives,
    VPDecay,
    VPPettyWar = 1060,
    VPLeaderPromotions,
    VPSurrenders,
    VPActorOptions,
    VPDiplomacy,
    VPUpkeepPenalties,
    VPInternalCrisis,
    VPReplacements,
    VPAtEnd = 1075,

    MoneyRunners = 1100,
    MoneyMerchants,
    MoneyUpkeep,
    MoneyAtEnd = 1104,
    MoneyDecisions,
    MoneyReplacements,
    MoneyActorOptions,
    MoneyStudies,

    EPRunners = 1200,
    EPMerchants,
    EPMainIncome,
    EPAtEnd,
    EPDecisions,
    EPObjectives,

    MoraleBattles = 1301,
    MoraleNatural,
    MoraleResilience,
    MoraleWeariness,
    MoraleLeaderPromotions,
    MoraleDecisions,
    MoraleSurrenders,
    MoraleActorOptions,
    MoraleInternalCrisis,
    MoraleReplacements = 1310,
    MoraleObjectives,
    MoraleDiplomacy,
    MoraleAtEnd = 1350,

    ConscriptsReplacements = 1352,
    ConscriptsDecisions,
    ConscriptsUpkeep,
    ConscriptsActorOptions,
    ConscriptsTrickleBack,
    ConscriptsAtEnd = 1400,

    WSUReplacements = 1402,
    WSUDecisions,
    WSUCaptured,
    WSURunners,
    WSUMerchants,
    WSUAtEnd = 1450,

    MfgReplacements = 1652,
    MfgDecisions,
    MfgAtEnd = 1660,

    // The order of battle; these are overwritten, not added to.
    LandPower = 1700,
    NavalPower,
    BlockadedNavalPower,
    FrontStrength,
    EmbarkableStrength,
    Men,
    Horses,
    Guns,
    HeavyShips,
    LightShips,
    TransportShips = 1710,
    CommerceShips,
    RaiderShips,
    Elements,
    ElementsInLoyalRegions,
    ElementsInHostileRegions,
    SupplyPerElement,
    AmmoPerElement,
    DepotLevels,
    FortLevels,
    CityLevels = 1720,
    HarborLevels,
    LandLeadersRank1,
    LandLeadersRank2,
    LandLeadersRank3,
    NavalLeadersRank1,
    NavalLeadersRank2,
    NavalLeadersRank3,
    ControlledRegions,
    LoyalRegions,
    ReplacementEntries = 1730,

    Falls = 1740, ///< the loss of the last land
};
}

class TFactionHistory {
public:
    explicit TFactionHistory(const TFaction& owner) : Owner(owner) {}

    /// Adds the amount to the turn's statistic and to its year's. Nothing is kept for a turn before the first.
    void SetOverTurnsData(int stat, int turn, int amount, Overwrite overwrite = Overwrite::No);
    /// The same for the current turn.
    void Record(int stat, int amount);
    /// The same for the turn that is being hosted, whose last steps belong to the next one by the calendar.
    void RecordForHostedTurn(int stat, int amount);
    /// Set while all that happens is booked in one sum: its parts are not added once more.
    bool InOneSum = false;
    /// 0 for what was never recorded, or is forgotten.
    int GetOverTurnsData(int stat, int turn) const;
    /// Forgets old turns and years; the lesser the kind of faction, the sooner.
    void PurgeData(int turn, int factionKind);
    void EnsureTurn(int turn);
    void ClearStores();

    // The hits of this turn's battles, by the family or the attributes of the element that dealt them.
    void AddKillsByFamily(int family, int hits);
    void AddLossesByFamily(int family, int hits);
    void AddKillsByAttribute(std::string_view attributes, int hits);
    void AddLossesByAttribute(std::string_view attributes, int hits);
    int GetKillsByFamily(int family) const;
    int GetKillsByAttribute(std::string_view tag) const;
    void ClearCombatCounters();

    std::string Serialize() const;
    bool UnSerialize(std::string_view text);

private:
    const TFaction& Owner;
    TDoubleList KillsByFamily, LossesByFamily;
    TMixedDoubleList KillsByAttribute, LossesByAttribute; ///< (hits, tag)
    std::vector<TDoubleList> TurnStore, YearStore;        ///< counted from the game's first turn
};
