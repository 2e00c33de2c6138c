// Taxes, purchases, sales and merchant fleets, managed without a player.
#include "factions/UFaction.h"

#include "factions/UPolicyTurns.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// One level from 0 to 3, or one change of it, for each of these taxes.
using TTaxLevels = std::array<int, 6>;
constexpr Tax TaxOrder[] = {Tax::Corp, Tax::Excise, Tax::Tariff, Tax::Pop, Tax::Income, Tax::Transport};
constexpr int TariffPlace = 2, HighestTaxLevel = 3, PercentPerTaxLevel = 33;

/// A shortfall or an excess is traded away over so many turns.
constexpr double TurnsToBalance = 3;
constexpr int RequestBatch = 5, MaxRequestDraws = 50;
/// So many merchant ships are enough for one sea; the chance that they look for a better one all the same.
constexpr int EnoughCommerceShips = 2, RestlessChance = 5;

TTaxLevels TaxesForWar(const TFaction& faction) {
    if (faction.IsUnderPressure()) return {2, 3, 3, 1, 2, 3};
    if (faction.IsAtWar() || faction.IsThreatened()) return {1, 2, 1, 0, 2, 1};
    return {};
}

TTaxLevels TaxesForMood(int contentment) {
    if (contentment >= 70) return {1, 1, 1, 1, 1, 0};
    if (contentment <= 25) return {-1, -1, -1, -1, -1, 0};
    if (contentment <= 40) return {-1, 0, 0, -1, 0, 0};
    return {};
}

TTaxLevels TaxesForTreasury(int moneyLevel) {
    if (moneyLevel <= Availability::VeryLow) return {2, 2, 2, 1, 2, 2};
    if (moneyLevel == Availability::Low) return {1, 1, 1, 1, 1, 1};
    if (moneyLevel >= Availability::VeryHigh) return {0, 0, 0, -1, -1, 0};
    return {};
}

bool IsCheap(const TMerchandise& merchandise) {
    return GameSim->Economy->GetPrice(merchandise.UID) * 100 <= merchandise.Price * 55;
}

bool IsDear(const TMerchandise& merchandise) {
    return GameSim->Economy->GetPrice(merchandise.UID) * 100 >= merchandise.Price * 150;
}

/// A faction that is rich in capital lays in more.
double Appetite(const TFaction& faction, int capitalLevel) {
    if (capitalLevel <= Availability::Low) return 0.5;
    if (capitalLevel == Availability::High) return 1.25;
    if (!faction.IsComputerPlayer() || capitalLevel == Availability::Average) return 1;
    return capitalLevel == Availability::VeryHigh ? 1.5 : 1.75;
}

int QuantityToBuy(const TFaction& faction, const TMerchandise& merchandise, int normalStock, int capitalLevel) {
    int wanted = Round(normalStock * Appetite(faction, capitalLevel));
    wanted = Round(wanted * (IsDear(merchandise) ? 0.75 : IsCheap(merchandise) ? 1.25 : 1));
    const int lacking = wanted - faction.GetResource(merchandise.UID);
    return lacking < 0 ? 0 : Round(lacking / TurnsToBalance) - faction.GetBuyRequestsTotal(merchandise.UID);
}

int QuantityToSell(const TFaction& faction, const TMerchandise& merchandise, int normalStock, int capitalLevel) {
    const bool needsCapital = capitalLevel <= Availability::Low;
    const double eagerness = needsCapital ? 1.5 : capitalLevel > Availability::Average ? 0.75 : 1;
    const int stock = Round(faction.GetResource(merchandise.UID) * eagerness);
    const int kept = Round(normalStock * (IsCheap(merchandise) ? 0.75 : IsDear(merchandise) ? 1.33 : 1));
    if (stock < (needsCapital ? kept : 1.25 * kept)) return 0;
    return Round((stock - kept) / TurnsToBalance) - faction.GetSellOffersTotal(merchandise.UID);
}

struct TReductionTexts {
    const char *Reducing, *Reduced, *Removing, *Removed;
};

int ReduceEntries(const TFaction& faction, TEcoResources& entries, int merchUID, int quantity,
                  const TReductionTexts& texts) {
    TRandomPntBag<TEcoResourceInfos> bag;
    for (TEcoResourceInfos* entry : entries)
        if (entry->MerchUID == merchUID) bag.Add(entry);

    while (quantity > 0 && !bag.IsEmpty()) {
        TEcoResourceInfos& entry = *bag.DrawOnce();
        const std::string_view area = entry.GetArea() ? std::string_view(entry.GetArea()->Name) : "";
        if (quantity < entry.Qty) {
            entry.Qty -= quantity;
            WriteEcoLog(EcoLog::AI, {"_HAC_ Reduce Trade", faction.GetName(), texts.Reducing, entry.GetMerchName(),
                                     "in area", area, "down to", entry.Qty, texts.Reduced});
            return 0;
        }
        WriteEcoLog(EcoLog::AI, {"_HAC_ Delete Trade", faction.GetName(), texts.Removing, entry.GetMerchName(),
                                 "in area", area, texts.Removed});
        quantity -= entry.Qty;
        entries.Remove(&entry);
    }
    return quantity;
}

int CommerceShipsIn(const TFaction& faction, int regionUID) {
    return GameSim->Regions->CountElementsWithAttributeInRange(regionUID, 0, CommerceShipTag, Relation::Self, &faction);
}

/// What a fleet would gain by opening the trade areas of a sea to the faction.
int RollInterest(const TFaction& faction, const TRegionDef& sea, EcoLog log) {
    int interest = 1;
    for (const TTradeAreaInfo* tradeArea : sea.TradeAreas) {
        if (tradeArea->IsTradeAllowed(faction)) continue;
        int goods = 0;
        for (const auto& offered : tradeArea->OfferTotals) goods += offered.Value;
        for (const auto& requested : tradeArea->RequestTotals) goods -= requested.Value / 3;
        const int half = std::max(goods, 1) / 2;
        interest += half + Dice(half);
        WriteEcoLog(log,
                    {"MTB Redeployment", "This MTB is considered for fleet redeploy", sea.Name, "interest", interest});
    }
    return interest;
}

} // namespace

void TFaction::Helper_AlterTaxes(EcoLog log) {
    const int moneyLevel = GetResourceLevel(AssetMerchandise[Asset::Money]);
    const TTaxLevels war = TaxesForWar(*this), treasury = TaxesForTreasury(moneyLevel);
    const TTaxLevels mood = TaxesForMood(GetAvgContentmentPerc(PopRegions::NationalOnly));

    TTaxLevels levels;
    for (int place = 0; place < CountOf(levels); ++place) {
        const bool protectsInCrisis = place == TariffPlace && Economy.EconomicCrisis > 0;
        levels[place] = protectsInCrisis ? HighestTaxLevel
                                         : Clamp(1 + war[place] + mood[place] + treasury[place], 0, HighestTaxLevel);
        SetTax(TaxOrder[place], Round(GetMaxTax(TaxOrder[place]) * levels[place] * PercentPerTaxLevel / 100.0));
    }
    if (log == EcoLog::None) return;

    constexpr const char* Names[] = {"Corporate", "Excise", "Tariff", "Census", "Income", "Maritime"};
    std::string levelsText = "Levels:", ratesText = "Percentages:";
    for (int place = 0; place < CountOf(levels); ++place) {
        levelsText += VariantsToText({Names[place], levels[place]});
        ratesText += VariantsToText({Names[place], GetTax(TaxOrder[place]), "%"});
    }
    WriteEcoLog(log, {"Helper_AlterTaxes (_HAF_)", GetName(), "Money level is", moneyLevel, "(0 = None, 6 = Plentiful)",
                      levelsText, ratesText});
}

TResourceNeeds TFaction::IdentifyResourcesNeeds(int count, TradeableOnly tradeable, RecalcLevels recalc) {
    if (recalc == RecalcLevels::Yes) CalcResourceLevels(StockTarget::Stockpile, EcoLog::Main);
    const int ecoBase = GetEcoBase();
    const int capitalLevel = GetResourceLevel(AssetMerchandise[Asset::Capital]);
    const bool splashesOut = AILevel > PlayedBy::Human && capitalLevel > Availability::High;

    // Assets count as scarcer than they are, and so does everything for a rich computer player.
    TDoubleList ranked;
    for (auto& [merchUID, level] : Economy.ResourceLevels) {
        const TMerchandise& merchandise = *Merchandises.Get(merchUID);
        level = std::max<int>(Availability::VeryLow, level - merchandise.IsAsset() - splashesOut);
        if (tradeable == TradeableOnly::No || merchandise.CanTrade) ranked.Add(merchUID, level);
    }
    auto collect = [&](auto quantityOf) {
        TDoubleList quantities;
        for (int index = 0; index < std::min(count, ranked.Count()); ++index) {
            const int merchUID = ranked.KeyAt(index);
            const int normalStock = PercentOf(ecoBase, GetStockpileTarget(merchUID));
            if (const int quantity = quantityOf(*this, *Merchandises.Get(merchUID), normalStock, capitalLevel);
                quantity > 0)
                quantities.Add(merchUID, quantity);
        }
        return quantities;
    };

    TResourceNeeds result;
    ranked.Sort(Descending::No, ByValue::Yes);
    result.Needs = collect(QuantityToBuy);
    ranked.Sort(Descending::Yes, ByValue::Yes);
    std::erase_if(ranked.Pairs, [&](const auto& pair) { return GetResource(pair.Key) <= 0; });
    result.Surplus = collect(QuantityToSell);
    return result;
}

bool TakesPartInTrade(const TFaction& faction) {
    return !faction.IsTribal() && faction.Territory.CapitalRegion;
}

bool TradesInTurn(const TFaction& faction, int turn) {
    return IsPolicyTurn(faction, "HandleAdvancedCommerce", turn);
}

bool FoundsWorksInTurn(const TFaction& faction, int turn) {
    return IsKeyTurnFor(faction, PolicyPeriod, "HandleAdvancedStructures", turn);
}

int CountFree(const TTradeAvail& market) {
    return std::max(0, market.Offered - market.OwnRequest - market.Requested / 4);
}

int TFaction::AddNewTrades(int merchUID, int quantity, EcoLog log) {
    std::vector<TTradeAvail> markets = GetTradeAvailability(merchUID, RefreshPrices::No);
    TRandomPntBag<TTradeAvail> bag;
    for (TTradeAvail& market : markets)
        if (market.TradeAllowed && !FindSellOffer(market.AreaUID, merchUID)) bag.Add(&market, CountFree(market));

    int requested = 0;
    for (int draw = 0; draw < MaxRequestDraws && requested < quantity && !bag.IsEmpty(); ++draw) {
        TTradeAvail& market = *bag.Draw(RemoveDrawn::Yes);
        const int batch = std::min({RequestBatch, quantity - requested, market.Offered - market.OwnRequest});
        if (batch <= 0 || !ChangeResourceBought(market.AreaUID, merchUID, batch, MarketPrice, ForceRequest::No))
            continue;
        WriteEcoLog(log, {"AddNewTrades", GetName(), "Added", batch, "buy request of", Merchandises.Get(merchUID)->Name,
                          "in area", Areas.Get(market.AreaUID)->Name});
        market.OwnRequest += batch;
        requested += batch;
    }
    GameSim->Economy->UpdateTradeAreaTotals();
    return requested;
}

void TFaction::SellSurplus(int merchUID, int quantity, EcoLog log) {
    const TTradeAreaInfo* home = Territory.CapitalTradeArea;
    if (!home) return;
    ChangeResourceSold(home->AreaUID, merchUID, quantity, MarketPrice, CapOffers::Yes);
    WriteEcoLog(log, {"Sell surplus", GetName(), "Added", quantity, "sell proposal of",
                      Merchandises.Get(merchUID)->Name, "in area", home->Name});
    GameSim->Economy->UpdateTradeAreaTotals();
}

int TFaction::ReduceSellTransactions(int merchUID, int quantity) {
    return ReduceEntries(*this, *Trade.SellOffers, merchUID, quantity,
                         {"reducing sell transaction of ", "units sold, as country lacks in this good.",
                          "removing sell transaction of ", "as country lacks in this good."});
}

int TFaction::ReduceBuyTransactions(int merchUID, int quantity) {
    return ReduceEntries(*this, *Trade.BuyRequests, merchUID, quantity,
                         {"reducing buy transaction of ", "units bought, as country had too much stock in this good.",
                          "removing buy transaction of ", "as country had too much of this good."});
}

int TFaction::RedeployCommerceFleet(EcoLog log) {
    std::vector<TUnit*> spare;
    std::vector<int> seasLeft;
    for (const TGroup* fleet : Groups) {
        const TRegion* sea = fleet->IsNaval() ? fleet->pStartRegion() : nullptr;
        if (!sea || Contains(seasLeft, sea->UID)) continue;
        const int ships = CommerceShipsIn(*this, sea->UID);
        if (ships <= 0) continue;
        if (sea->IsCommerceZone() && ships <= EnoughCommerceShips && Dice(100) <= 100 - RestlessChance) continue;
        TUnit* unit = fleet->PickUnitWithAttribute(CommerceShipTag, WeighByHits::No, WeighByMatches::No);
        if (!unit) continue;
        WriteEcoLog(log, {unit->Name, "in", sea->UID, sea->Name, "will be relocated", ships, "fleets found there"});
        if (sea->IsCommerceZone()) seasLeft.push_back(sea->UID);
        spare.push_back(unit);
    }
    if (spare.empty()) return 0;

    GameSim->Economy->UpdateTradeAreaTotals();
    TDoubleList& seas = Trade.CommerceZones;
    for (auto& [sea, interest] : seas) {
        const bool unserved = Contains(seasLeft, sea) || CommerceShipsIn(*this, sea) == 0;
        interest = unserved ? RollInterest(*this, *RegionDefs.Get(sea), log) : 1;
    }
    seas.Sort(Descending::Yes, ByValue::Yes);

    const int sent = std::min(CountOf(spare), seas.Count());
    for (int index = 0; index < sent; ++index) {
        TUnit& unit = *spare[index];
        const int sea = seas.KeyAt(index);
        WriteEcoLog(log, {"Redeploying Commerce Fleet for", GetName(), unit.UID, unit.Name, "in", sea,
                          RegionDefs.Get(sea)->Name, "Interest:", seas.ValueAt(index)});
        RedeployUnitInstantly(unit, sea, 0);
    }
    return sent;
}

int TFaction::CountCommerceShips() const {
    int ships = 0;
    for (const TGroup* group : Groups)
        if (group->IsNaval()) ships += group->CountElementsWithAttribute(CommerceShipTag);
    return ships;
}
