// The world-wide side of the economy: trade areas and market prices.
#pragma once

#include "factions/economy/UEcoResources.h"

/// An area of the map with a market. Commerce ships reach it in its MTBs (maritime trade boxes), which are sea regions.
class TTradeAreaInfo {
public:
    std::string Name;
    int AreaUID = NoUID;
    const TArea* Area = nullptr; ///< never missing
    std::vector<int> MTBRegions;
    std::vector<const TArea*> NeighbourAreas; ///< of the trade areas that border this one

    /// By merchandise UID, over all factions, as of TEcoModule::UpdateTradeAreaTotals.
    TDoubleList OfferTotals, RequestTotals;
    /// How much of this turn's production its carriers move; from the host's production phase.
    int TransportVolume = 0;

    /// Adds the factions with commerce ships in an MTB that the list lacks.
    void ListCommerceFactions(std::vector<TFaction*>& factions) const;
    /// Adds the factions at home in or next to the area that the list lacks.
    void ListTradingFactions(std::vector<TFaction*>& factions) const;
    int GetCommerceShips(const TFaction& faction) const;
    bool IsTradeAllowed(const TFaction& faction) const;
    /// The other nations that may buy here what the seller offers. Nobody deals with an enemy.
    std::vector<TFaction*> ListBuyersFrom(const TFaction& seller) const;
};

enum class AppendToFile : bool { No, Yes };
enum class NonZeroOnly : bool { No, Yes };

class TEcoModule {
public:
    /// Reads "TradeAreas.ini" of the game data. Areas and region definitions must be loaded.
    TEcoModule();

    /// Replaces the trade areas, and links the areas and region definitions to the new ones.
    void LoadTradeAreas(std::string_view path);

    /// In the order of the file.
    TOwnedList<TTradeAreaInfo> TradeAreas;

    int Count() const { return TradeAreas.Count(); }
    /// Out of range: logs, and gives the first trade area if there is one.
    TTradeAreaInfo* Get(int index) const;
    TTradeAreaInfo* GetTradeAreaByAreaUID(int areaUID) const;
    TTradeAreaInfo* GetTradeAreaOfMTB(int regionUID) const;
    /// The first one whose area holds the region, else the first one that has it as an MTB.
    TTradeAreaInfo* GetTradeAreaOfRegion(int regionUID) const;

    /// The sell offers in an area of all factions but one (NoUID: of all) and the tribes.
    std::vector<TEcoResourceInfos*> ListOffers(int areaUID, int excludedFactionUID, CapOffers cap,
                                               IncludeIntrinsic intrinsic) const;
    void UpdateTradeAreaTotals();

    // --- Prices: factions/economy/UEconomy_Prices.cpp

    int GetPrice(int merchUID) const;
    /// At least 1.
    void SetPrice(int merchUID, int price);
    /// What amounts of merchandises are worth at current prices.
    int GetListValue(const TDoubleList& amounts) const;

    /// A market is resolved by one reset, one alteration for each trade area, and one update.
    void ResetPriceCoeffs();
    void AlterNewPricesCoeffs(std::span<TEcoResourceInfos* const> buyEntries,
                              std::span<TEcoResourceInfos* const> sellEntries);
    void UpdatePrices();

    /// The merchandises that convert into this one.
    std::vector<int> ListConvertibleMerchandises(int merchUID) const;
    /// Writes the header, then a line "name;amount" for each merchandise.
    void DumpResourceList(std::string_view header, const TDoubleList& amounts, AppendToFile append, NonZeroOnly nonZero,
                          std::string_view path) const;

    /// The prices, as one line of a saved game.
    std::string Serialize() const;
    void UnSerialize(std::string_view text);

    TDoubleList Prices;      ///< a merchandise that is not listed is at its base price
    TDoubleList PriceCoeffs; ///< percent; only while a market is resolved
};
