// A faction's sell offers and buy requests, and the way of its goods to the markets and back.
#include "factions/UFaction.h"

#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UMissingMoney.h"
#include "factions/economy/USalesForecast.h"
#include "factions/economy/UStockArrival.h"
#include "factions/messages/UNews.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "world/map/UArea.h"

#include <cmath>

namespace {

/// What makes a seller favour a buyer, besides their relationship and the buyer's ships.
constexpr int MarkupFavour = 100, TreatyFavour = 50;
/// A seller's weight grows by this percentage of what he offers.
constexpr int QuantityBonusPercent = 20;

/// The national stocks are sold in the capital's trade area.
int AvailableForSale(const TFaction& faction, int areaUID, int merchUID) {
    return faction.GetTradeProduction(merchUID, areaUID) +
           (faction.IsCapitalTradeArea(areaUID) ? faction.GetResource(merchUID) : 0);
}

void ChangeEntry(TEcoResources& entries, const TFaction& faction, int areaUID, int merchUID, int delta, int price,
                 int limit) {
    const bool isNew = !entries.Find(merchUID, areaUID);
    if (isNew && delta <= 0) return;
    TEcoResourceInfos& entry = entries.Fetch(merchUID, areaUID, faction.UID);
    if (isNew && price != MarketPrice) entry.Price = price;
    entry.Qty = Clamp(entry.Qty + delta, 0, limit);
    if (!isNew && entry.Qty == 0) entries.Remove(&entry);
}

/// False when the entry has run out.
bool Renew(TEcoResourceInfos& entry, RefreshPrices refresh, CountDown countDown) {
    if (refresh == RefreshPrices::Yes) entry.Price = GameSim->Economy->GetPrice(entry.MerchUID);
    return countDown == CountDown::No || --entry.TurnsLeft > 0;
}

void TellOfDeal(const TFaction& faction, const TNewsKind& news, const TTradeAreaInfo& tradeArea,
                const TEcoResourceInfos& deal) {
    const int region = tradeArea.Area->IsEmpty() ? NoUID : tradeArea.Area->front();
    faction.Events->AddMessage(news, region, {tradeArea.Name, deal.GetMerchName(), WriteFigure(deal.Qty)});
}

/// There is nothing left to be sold.
void Withdraw(const TFaction& faction, const TEcoResourceInfos& offer) {
    if (const TTradeAreaInfo* tradeArea = GameSim->Economy->GetTradeAreaByAreaUID(offer.AreaUID))
        TellOfDeal(faction, News::OfferWithdrawn, *tradeArea, offer);
    faction.Trade.SellOffers->Remove(&offer);
}

/// Nobody can ask for more than is offered. False when nothing is left of the request.
bool FitToOffers(TFaction& faction, TEcoResourceInfos& request) {
    const TTradeAreaInfo* tradeArea = GameSim->Economy->GetTradeAreaByAreaUID(request.AreaUID);
    if (!tradeArea) {
        LogMsg({"TFaction.UpdateMarketOffers", faction.GetName(), "has a buy request in unknown trade area",
                request.AreaUID},
               Warning);
        return false;
    }
    const int offered = tradeArea->OfferTotals.GetValue(request.MerchUID);
    if (offered <= 0 || offered < request.Qty) {
        request.Qty = offered;
        TellOfDeal(faction, offered <= 0 ? News::RequestWithdrawn : News::RequestLowered, *tradeArea, request);
    }
    return request.Qty > 0;
}

/// This turn's orders, the nation's own works and its people are served from the same stocks.
int ForecastAvailable(const TFaction& seller, const TEcoResources& production, const TDoubleList& usedByWorks,
                      const TEcoResourceInfos& offer) {
    const int merchUID = offer.MerchUID, produced = production.SumQty(merchUID, offer.AreaUID);
    if (!seller.IsCapitalTradeArea(offer.AreaUID)) return produced;
    return produced + GetStockAfterOrders(seller, merchUID) + seller.GetIntrinsicProd(merchUID) -
           usedByWorks.GetValue(merchUID) - seller.Population.PopNationalPurchases.GetValue(merchUID) -
           seller.Population.PopColonialPurchases.GetValue(merchUID);
}

/// `sign` is 1 for goods that come in, -1 for goods that go out.
TDoubleList ExpectedDeals(const TEcoResources& entries, int percent, int sign) {
    const int capital = AssetMerchandise[Asset::Capital];
    TDoubleList changes;
    std::int64_t spent = 0;
    bool isPriced = false;
    for (const TEcoResourceInfos* entry : entries) {
        const int amount = sign * PercentOf(entry->Qty, percent);
        changes.SetValue(entry->MerchUID, amount, Accumulate::Yes);
        if (entry->MerchUID == capital || entry->MerchUID == AssetMerchandise[Asset::Money]) continue;
        spent += entry->GetCostNow(amount);
        isPriced = true;
    }
    if (isPriced) changes.SetValue(capital, -ClampToInt(spent), Accumulate::Yes);
    return changes;
}

bool ComesHome(const TFaction& faction, int merchUID, int areaUID, int state) {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return merchandise &&
           (merchandise->Immaterial || faction.IsCapitalTradeArea(areaUID) || state >= TradeAreaState::SeaExport);
}

} // namespace

bool ReachesStocks(const TFaction& faction, const TEcoResourceInfos& produced) {
    return ComesHome(faction, produced.MerchUID, produced.AreaUID, faction.GetTradeAreaState(produced.AreaUID));
}

bool WillReachStocks(const TFaction& faction, int merchUID, const TTradeAreaInfo& tradeArea) {
    return ComesHome(faction, merchUID, tradeArea.AreaUID, ForecastTradeAreaState(faction, tradeArea));
}

TSpareGoods ListSpareGoods(TFaction& player) {
    TBalanceDetails& items = *player.Economy.BalanceDetails;
    const ScopedValue kept(items, items); // those of the balance that was last asked for
    const TDoubleList unsold =
        ForecastBalance(player, {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true}).Net;
    const int fuel = AssetMerchandise[rulPowerUsageIsCoal ? Asset::Coal : Asset::Oil];
    const TDoubleList idle = ListFedWorks(player).Missing;
    TDoubleList used = player.GetStructuresUpkeep(NoUID);
    AddAmounts(used, idle);
    const int equipment = AssetMerchandise[Asset::Mfg]; // the forces get theirs right after the markets
    used.SetValue(equipment, 0, Accumulate::Yes);

    TSpareGoods spare;
    for (const auto& [good, amount] : used) {
        const int ofLand = player.GetIntrinsicProd(good), forForces = good == equipment ? -items.UpkeepMfg : 0;
        if (ofLand >= amount && forForces == 0) continue; // it can't be sold before they take theirs
        spare.Needed.SetValue(good, amount + forForces);
        const int next = unsold.GetValue(good), burnt = good == fuel ? -items.CoalPower - items.OilPower : 0;
        const int gained = next - player.GetBalanceValue(good) - burnt - idle.GetValue(good);
        spare.Once.SetValue(good, std::max(0, next + ofLand - amount));
        spare.Gained.SetValue(good, gained);
    }
    return spare;
}

int TSpareGoods::GetEachTurn(int good) const {
    return Clamp(Gained.GetValue(good), 0, Once.GetValue(good));
}

int TSpareGoods::CountTurnsUntilShort(int good, int sold) const {
    if (!Once.HasKey(good) || sold <= GetEachTurn(good)) return 0;
    const int left = Once.GetValue(good) - sold;
    return left < 0 ? 1 : 2 + left / (sold - Gained.GetValue(good));
}

bool TFaction::ChangeResourceBought(int areaUID, int merchUID, int delta, int price, ForceRequest force) {
    if (force == ForceRequest::No) {
        const TTradeAreaInfo* tradeArea = GameSim->Economy->GetTradeAreaByAreaUID(areaUID);
        if (!tradeArea) LogMsg({"TFaction.ChangeResourceBought", "Erroneous logic for faction", UID, GetName()}, Error);
        if (!tradeArea || !tradeArea->IsTradeAllowed(*this)) return false;
    }
    ChangeEntry(*Trade.BuyRequests, *this, areaUID, merchUID, delta, price, std::numeric_limits<int>::max());
    return true;
}

bool TFaction::ChangeResourceSold(int areaUID, int merchUID, int delta, int price, CapOffers cap) {
    const int limit =
        cap == CapOffers::Yes ? AvailableForSale(*this, areaUID, merchUID) : std::numeric_limits<int>::max();
    ChangeEntry(*Trade.SellOffers, *this, areaUID, merchUID, delta, price, limit);
    return true;
}

void TFaction::UpdateMarketOffers(CapOffers cap, RefreshPrices refresh, CountDown countDown) {
    if (!Territory.CapitalRegion && !(Trade.SellOffers->IsEmpty() && Trade.BuyRequests->IsEmpty())) {
        Trade.SellOffers->Clear();
        Trade.BuyRequests->Clear();
        Events->AddMessage(News::DealsEndWithCapital, NoUID);
    }
    for (TEcoResourceInfos* offer : LastToFirst(*Trade.SellOffers)) {
        if (cap == CapOffers::Yes)
            offer->Qty = std::min(offer->Qty, AvailableForSale(*this, offer->AreaUID, offer->MerchUID));
        if (cap == CapOffers::Yes && offer->Qty <= 0)
            Withdraw(*this, *offer);
        else if (!Renew(*offer, refresh, countDown))
            Trade.SellOffers->Remove(offer);
    }
    GameSim->Economy->UpdateTradeAreaTotals();
    for (TEcoResourceInfos* request : LastToFirst(*Trade.BuyRequests))
        if (!Renew(*request, refresh, countDown) || !FitToOffers(*this, *request)) Trade.BuyRequests->Remove(request);
}

std::vector<TEcoResourceInfos*> TFaction::GetResourceInfos(int areaUID, CapOffers cap, IncludeIntrinsic intrinsic) {
    const bool hosting = GameSim->Host->Hosting;
    // Between turns there is no production yet, so offers are held to its forecast.
    if (cap == CapOffers::Yes && !hosting && Trade.TradeProduction->IsEmpty()) {
        CalcTradeAreas();
        CalcProduction(*Trade.TradeProduction, areaUID, WhichStructures::AllActive);
    }
    // While hosting, the stocks are on the market already.
    auto available = [&](int merchUID) {
        if (hosting) return GetTradeProduction(merchUID, areaUID);
        const bool withIntrinsic = intrinsic == IncludeIntrinsic::Yes && IsCapitalTradeArea(areaUID);
        return AvailableForSale(*this, areaUID, merchUID) + (withIntrinsic ? GetIntrinsicProd(merchUID) : 0);
    };

    std::vector<TEcoResourceInfos*> offers;
    for (TEcoResourceInfos* offer : LastToFirst(*Trade.SellOffers)) {
        if (offer->AreaUID != areaUID) continue;
        if (cap == CapOffers::Yes) offer->Qty = std::min(offer->Qty, available(offer->MerchUID));
        if (cap == CapOffers::No || offer->Qty > 0)
            offers.push_back(offer);
        else
            Withdraw(*this, *offer);
    }
    return offers;
}

void TFaction::RemoveForbiddenBuyRequests() {
    for (const TEcoResourceInfos* request : LastToFirst(*Trade.BuyRequests)) {
        const TTradeAreaInfo* tradeArea = GameSim->Economy->GetTradeAreaByAreaUID(request->AreaUID);
        if (tradeArea && tradeArea->IsTradeAllowed(*this)) continue;
        if (tradeArea) TellOfDeal(*this, News::RequestBarred, *tradeArea, *request);
        Trade.BuyRequests->Remove(request);
    }
}

std::vector<TTradeAvail> TFaction::GetTradeAvailability(int merchUID, RefreshPrices refresh) const {
    if (refresh == RefreshPrices::Yes) GameSim->Economy->UpdateTradeAreaTotals();
    std::vector<TTradeAvail> markets;
    for (const TTradeAreaInfo* tradeArea : GameSim->Economy->TradeAreas) {
        const int offered = tradeArea->OfferTotals.GetValue(merchUID);
        if (offered == 0) continue;
        const bool allowed = tradeArea->IsTradeAllowed(*this);
        const int ownRequest = allowed ? GetEntryQty(*Trade.BuyRequests, tradeArea->AreaUID, merchUID) : 0;
        markets.push_back({.MerchUID = merchUID,
                           .AreaUID = tradeArea->AreaUID,
                           .TradeAllowed = allowed,
                           .Offered = offered,
                           .Requested = tradeArea->RequestTotals.GetValue(merchUID),
                           .OwnRequest = std::min(ownRequest, offered)});
    }
    std::stable_sort(markets.begin(), markets.end(),
                     [](const auto& a, const auto& b) { return a.Offered > b.Offered; });
    return markets;
}

TDoubleList TFaction::GetExpectedPurchases(int percent) const {
    if (IsComputerPlayer()) return ExpectedDeals(*Trade.BuyRequests, percent, 1);

    TEcoResources purchases;
    purchases.Merge(*Trade.BuyRequests, MergeEntries::No);
    if (!purchases.IsEmpty()) LowerToForecastPurchases(*this, purchases, ForecastCapitalPlans(*this));
    return ExpectedDeals(purchases, percent, 1);
}

TDoubleList TFaction::GetExpectedSales(int percent) const {
    // The computer plans with all that it offers.
    if (IsComputerPlayer()) return ExpectedDeals(*Trade.SellOffers, percent, -1);

    const TDoubleList usedByWorks = GetStructuresUpkeep(NoUID);
    TEcoResources production, sales;
    TIntList areas;
    for (const TEcoResourceInfos* offer : *Trade.SellOffers) {
        if (areas.AddUnique(offer->AreaUID)) ForecastProduction(*this, production, offer->AreaUID);
        const int offered = std::min(offer->Qty, ForecastAvailable(*this, production, usedByWorks, *offer));
        if (offered > 0) sales.Add(*offer)->Qty = offered;
    }
    if (!sales.IsEmpty()) LowerToForecastSales(*this, sales, ForecastCapitalPlans(*this));
    return ExpectedDeals(sales, percent, -1);
}

void TFaction::SetBuyerWeights(std::span<TEcoResourceInfos* const> requests, const TTradeAreaInfo& tradeArea) const {
    for (TEcoResourceInfos* request : requests) {
        const TFaction* buyer = request->GetFaction();
        if (!buyer) continue;
        const bool hasTreaty = GameSim->DiploObjects->Joins(UID, buyer->UID, DiploTrait::Commerce);
        const int weight =
            Round(buyer->GetTradePercB() + (request->PriceMarkup ? MarkupFavour : 0) + GetRelationship(*buyer) / 2.0 +
                  (hasTreaty ? TreatyFavour : 0) + 2 * std::sqrt(std::max(0, tradeArea.GetCommerceShips(*buyer))) -
                  GetTransportTaxLevel());
        request->Weight = std::max(1, weight);
    }
}

void SetSellerWeights(std::span<TEcoResourceInfos* const> offers) {
    if (offers.empty()) return;
    const double lowestPrice = LowestOfferPrice(offers.front()->MerchUID, offers);
    for (TEcoResourceInfos* offer : offers) {
        const double ratio = lowestPrice / NonZero(offer->GetEffectivePrice());
        const int byPrice = Round(100 * ratio * ratio);
        const int byQuantity = std::min(byPrice, Round(QuantityBonusPercent / 100.0 * offer->Qty));
        const int skill = Round(Need(offer->GetFaction(), "selling faction").GetTradePercA() / 100.0);
        offer->Weight = std::max(1, (byPrice + byQuantity) * skill);
    }
}

TEcoResourceInfos* TFaction::FindBuyRequest(int areaUID, int merchUID) const {
    return Trade.BuyRequests->Find(merchUID, areaUID);
}

TEcoResourceInfos* TFaction::FindSellOffer(int areaUID, int merchUID) const {
    return Trade.SellOffers->Find(merchUID, areaUID);
}

int TFaction::GetBuyRequestsTotal(int merchUID) const {
    return Trade.BuyRequests->SumQty(merchUID);
}

int TFaction::GetSellOffersTotal(int merchUID) const {
    return Trade.SellOffers->SumQty(merchUID);
}

int TFaction::GetTradeProduction(int merchUID, int areaUID) const {
    return Trade.TradeProduction->SumQty(merchUID, areaUID);
}

int TFaction::GetEntryQty(const TEcoResources& entries, int areaUID, int merchUID) {
    int quantity = 0;
    for (const TEcoResourceInfos* entry : entries)
        if (entry->AreaUID == areaUID && entry->MerchUID == merchUID) quantity = entry->Qty;
    return quantity;
}

std::vector<TEcoResourceInfos*> TFaction::ListBuyRequestsInArea(int areaUID) const {
    std::vector<TEcoResourceInfos*> requests = Trade.BuyRequests->Snapshot();
    std::erase_if(requests, [&](const TEcoResourceInfos* request) { return request->AreaUID != areaUID; });
    return requests;
}

void TFaction::CopyUnsoldProduction(int areaUID) {
    Trade.UnsoldProduction->Clear();
    for (const TEcoResourceInfos* produced : *Trade.TradeProduction) {
        if (produced->AreaUID != areaUID) continue;
        const int offered = GetEntryQty(*Trade.SellOffers, areaUID, produced->MerchUID);
        Trade.UnsoldProduction->Add(*produced)->Qty = std::max(0, produced->Qty - offered);
    }
}

void TFaction::AddStocksToTradeProduction(ZeroStocks zero) {
    if (!Territory.CapitalTradeArea) return;
    for (auto& [merchUID, stock] : Economy.Stocks) {
        const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
        if (!merchandise || !merchandise->CanTrade) continue;
        Trade.TradeProduction->Fetch(merchUID, Territory.CapitalTradeArea->AreaUID, UID).Qty += stock;
        if (zero == ZeroStocks::Yes) stock = 0;
    }
}

void TFaction::TradeProductionToStock() {
    for (const TEcoResourceInfos* entry : *Trade.TradeProduction) {
        if (!ReachesStocks(*this, *entry)) continue;
        const TArea* area = entry->GetArea();
        ChangeResource(entry->MerchUID, entry->Qty);
        TEcoResources::LogEco({"Production from:", entry->AreaUID, area ? std::string_view(area->Name) : "",
                               "added to stock:", entry->GetMerchName(), "Qte:", entry->Qty});
    }
    Trade.TradeProduction->Clear();
}
