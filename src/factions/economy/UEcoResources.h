// Offers, requests and production lines of the markets, the balance sheet, and rules on lists of merchandises.
#pragma once

#include "factions/economy/UEconomyTypes.h"
#include "foundation/ULog.h"
#include "foundation/lists/UOwnedList.h"

class TArea;
class TFaction;
struct TCosts;

/// One sell offer, buy request or production line of a faction in a trade area.
struct TEcoResourceInfos {
    /// TurnsLeft of an entry that is meant to last.
    static constexpr int Lasting = 9999;
    /// Of one for a single turn, and of such an offer that is new: others see it only in its second turn.
    static constexpr int Once = 1, OnceUnseen = 2;

    int MerchUID = NoUID;
    int Qty = 0;
    int AreaUID = NoUID;
    int FactionUID = NoUID;
    int Price = 0; ///< without the markup
    bool PriceMarkup = false;
    int TurnsLeft = Lasting;
    int Weight = 0; ///< among competing buyers or sellers, at least 1; not saved

    /// Price, or a quarter more with the markup.
    int GetEffectivePrice() const;
    /// Of so much, at what the market asks now.
    std::int64_t GetCostNow(int amount) const;
    void SetTurnsLeft(int turns) { TurnsLeft = turns; }
    bool IsOnce() const { return TurnsLeft <= OnceUnseen; }
    /// For how long it stands, when it is an offer.
    int CountTurnsHosted() const { return (IsOnce() ? OnceUnseen : Lasting) - TurnsLeft; }
    std::string GetMerchName() const;
    const TArea* GetArea() const;
    TFaction* GetFaction() const;

    std::string Serialize() const;
    void UnSerialize(std::string_view text);
};

/// No deal of the markets moves more. A buyer pays for a whole one, or gets nothing.
inline constexpr int LargestDeal = 25;

enum class MergeEntries : bool { No, ByMerchandise };

class TEcoResources : public TOwnedList<TEcoResourceInfos> {
public:
    /// Appends a copy.
    TEcoResourceInfos* Add(const TEcoResourceInfos& entry);
    void Remove(const TEcoResourceInfos* entry);
    /// Out of range: logs, and gives the first entry if there is one.
    TEcoResourceInfos* Get(int index) const;
    /// The first entry that matches; NoUID matches any area or faction.
    TEcoResourceInfos* Find(int merchUID, int areaUID = NoUID, int factionUID = NoUID) const;
    /// The entry of that merchandise and area; a missing one is added, empty and at the market price.
    TEcoResourceInfos& Fetch(int merchUID, int areaUID, int factionUID);
    /// The quantity of all entries of the merchandise; NoUID matches any area.
    int SumQty(int merchUID, int areaUID = NoUID) const;
    void Merge(const TEcoResources& other, MergeEntries merge);

    /// Empty for an empty list.
    std::string Serialize() const;
    void UnSerialize(std::string_view text);

    /// A line of the host log, with Verbosity_Econ only.
    static void LogEco(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);
};

/// Where the figures of the last balance came from. Unless said otherwise, what is spent is negative.
class TBalanceDetails {
public:
    TDoubleList IntrinsicProd;
    TDoubleList ProdSiteUpkeep; ///< positive
    TDoubleList ProdSiteProduction;
    TDoubleList ExpectedPurchases; ///< goods positive, capital negative
    TDoubleList ExpectedSales;     ///< as costs: goods positive, capital negative
    TDoubleList PopNationalMarket, PopColonialMarket;
    TDoubleList ActorsCosts, UnitRequests, StrucRequests, StrucUpgrades;
    TDoubleList Conversions, Research, Wastage, DecisionCosts, ShipRepairs;

    /// The capital that the population's purchases bring after taxes.
    int NatFoods = 0, NatGoods = 0, NatLuxuries = 0, NatTotal = 0;
    int ColFoods = 0, ColGoods = 0, ColLuxuries = 0, ColTotal = 0;
    int PurchasesTotal = 0;
    int CensusTax = 0, IncomeTax = 0, CorporateTax = 0, ExciseTax = 0, TariffTax = 0, MaritimeTax = 0;
    int TransportFees = 0;
    int ColonialUpkeep = 0;
    int CoalPower = 0, OilPower = 0;
    int BusinessmenCapital = 0;
    int UpkeepConscripts = 0, UpkeepOfficers = 0, UpkeepMoney = 0, UpkeepMfg = 0;

    void Clear() { *this = {}; }
};

/// Writes a line to the main log, to the computer opponent's, or nowhere.
void WriteEcoLog(EcoLog log, LogValues values);

/// The largest int when no entry is of that merchandise.
int LowestOfferPrice(int merchUID, std::span<TEcoResourceInfos* const> entries);
/// Sets the Weight of competing offers of one good. Cheap and large ones are drawn more often.
void SetSellerWeights(std::span<TEcoResourceInfos* const> offers);

/// Whether `percent` of each stock covers the cost. Inflation, victory points, foreign entry and days are free.
bool CanAffordCostRecord(const TDoubleList& stocks, const TCosts& cost, int percent);
/// Takes the cost from the stocks; nothing when they cannot afford it.
void PayCostRecord(TDoubleList& stocks, const TCosts& cost);

/// Adds the amounts, times the sign, to those of the target. Results below 1 are kept.
void AddAmounts(TDoubleList& target, const TDoubleList& amounts, int sign = 1);

/// One of the levels of Availability.
int GetAvailabilityLevel(int quantity, int target);
