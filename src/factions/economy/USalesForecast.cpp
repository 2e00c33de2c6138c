// Trade as it can be foreseen without dice: buyers pay for what they have ordered, then order what they lack.
#include "factions/economy/USalesForecast.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UEconomy.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"

#include <algorithm>

namespace {

struct TLot {
    const TFaction* Seller;
    const TTradeAreaInfo* Market;
    TEcoResourceInfos Offer;
    bool IsSeen; ///< others can order it in the turn that is forecast
    double Left = double(Offer.Qty);
    int BidderWeights = 0; ///< of all who could buy of it next
};
using TLots = std::vector<TLot*>;

int CountOffered(const TLots& lots) {
    return SumOver(lots, [](const TLot& lot) { return lot.Offer.Qty; });
}

struct TWish {
    TEcoResourceInfos Request;
    double Left = double(Request.Qty);
};

struct TBuyer {
    const TFaction* Nation;
    double Purse;
    std::vector<TWish> Wishes;
};

struct TBid {
    TLot& Lot;
    TBuyer& Buyer;
    TWish& Wish;
    int Weight;      ///< with this seller
    double Size = 0; ///< of the deal that may come next

    /// It is paid for as a whole or not made.
    void SizeUp() {
        constexpr double trace = 0.1;
        Size = std::min({Lot.Left, Wish.Left, double(LargestDeal)});
        if (Size < trace || Size * Wish.Request.GetEffectivePrice() > Buyer.Purse) Size = 0;
        if (Size > 0) Lot.BidderWeights += Weight;
    }
    void Deal(double sellerChance) {
        if (Size == 0) return;
        const double sold = Size * sellerChance * Weight / Lot.BidderWeights;
        Lot.Left -= sold;
        Wish.Left -= sold;
        Buyer.Purse -= sold * Wish.Request.GetEffectivePrice();
    }
};

class TTradeForecast {
public:
    /// `lastGood` is ordered with what the others leave.
    TTradeForecast(const TFaction& player, const TEcoResources& offers, const TCapitalPlans& plans, int turn,
                   int lastGood = NoUID)
        : Player(player), Plans(plans), Turn(turn), LastGood(lastGood) {
        for (const TFaction* faction : *GameSim->Factions)
            if (TakesPartInTrade(*faction)) AddLots(*faction, faction == &player ? offers : *faction->Trade.SellOffers);
    }

    /// Each market serves one good after the other, and whoever comes late finds empty purses.
    void Run() {
        for (const TFaction* nation : *GameSim->Factions)
            if (TakesPartInTrade(*nation)) Buyers.push_back(ForecastOrders(*nation));
        for (const TTradeAreaInfo* market : GameSim->Economy->TradeAreas) {
            TIntList served;
            for (const TLot& lot : Lots)
                if (lot.Market == market && served.AddUnique(lot.Offer.MerchUID)) Serve(*market, lot.Offer.MerchUID);
        }
    }

    int GetSold(int areaUID, int merchUID) const {
        double sold = 0;
        for (const TLot& lot : Lots)
            if (lot.Seller == &Player && lot.Offer.AreaUID == areaUID && lot.Offer.MerchUID == merchUID)
                sold += lot.Offer.Qty - lot.Left;
        return Round(sold);
    }

    int GetBought(int areaUID, int merchUID) const {
        for (const TBuyer& buyer : Buyers)
            for (const TWish& wish : buyer.Wishes)
                if (buyer.Nation == &Player && wish.Request.AreaUID == areaUID && wish.Request.MerchUID == merchUID)
                    return Round(wish.Request.Qty - wish.Left);
        return 0;
    }

private:
    void AddLots(const TFaction& seller, const TEcoResources& offers) {
        for (const TEcoResourceInfos* offer : LastToFirst(offers))
            if (const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(offer->AreaUID)) {
                Lots.push_back({&seller, market, *offer, IsSeen(seller, *offer)});
                Lots.back().Offer.FactionUID = seller.UID;
            }
    }

    bool IsSeen(const TFaction& owner, const TEcoResourceInfos& offer) const {
        return &owner != &Player || Turn > GameSim->CurrentTurn || offer.CountTurnsHosted() > 0;
    }

    /// Nobody buys from the enemy.
    TLots ListLots(const TFaction& buyer, const TTradeAreaInfo& market, int merchUID) {
        TLots lots;
        for (TLot& lot : Lots)
            if (lot.Market == &market && lot.Offer.MerchUID == merchUID && lot.Seller != &buyer &&
                !lot.Seller->IsEnemyOf(buyer))
                lots.push_back(&lot);
        return lots;
    }

    /// In a later turn at least what one brings in. The player sees what he orders for, and can still find it.
    int GetPurse(const TFaction& buyer) const {
        if (&buyer == &Player) return std::numeric_limits<int>::max();
        int income = 0;
        if (Turn > GameSim->CurrentTurn)
            for (const int stat : {Stat::TransportFees, Stat::NationalMarketMoney, Stat::ColonialMarketMoney})
                income += buyer.History->GetOverTurnsData(stat, GameSim->CurrentTurn - 1);
        return std::max(income, buyer.GetCapital());
    }

    static void AddWish(TBuyer& buyer, TEcoResourceInfos request, int quantity) {
        request.FactionUID = buyer.Nation->UID;
        request.Qty = quantity;
        buyer.Wishes.push_back({request});
    }

    TBuyer ForecastOrders(const TFaction& nation) {
        TBuyer buyer{&nation, double(GetPurse(nation)), {}};
        for (const TEcoResourceInfos* request : *nation.Trade.BuyRequests) {
            const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(request->AreaUID);
            if (!market || !market->IsTradeAllowed(nation)) continue;
            const int offered = CountOffered(ListLots(nation, *market, request->MerchUID));
            if (offered == 0) continue; // it will lapse
            AddWish(buyer, *request, std::min(request->Qty, offered));
        }
        const auto plan = Plans.find(&nation);
        if (plan == Plans.end()) return buyer;
        if (TradesInTurn(nation, Turn)) OrderAnew(buyer, plan->second);
        if (FoundsWorksInTurn(nation, Turn)) buyer.Purse -= plan->second.ForWorks;
        return buyer;
    }

    void OrderAnew(TBuyer& buyer, const TCapitalPlan& plan) {
        TDoubleList needs = plan.Needs;
        std::stable_partition(needs.begin(), needs.end(), [&](const auto& need) { return need.Key != LastGood; });
        int funds = plan.ForTrade;
        for (const auto& [good, need] : needs) {
            const int price = std::max(GameSim->Economy->GetPrice(good), 1);
            int wanted = std::min(need, funds / price);
            for (const TTradeAreaInfo* market : GameSim->Economy->TradeAreas) {
                if (wanted <= 0 || !market->IsTradeAllowed(*buyer.Nation)) continue;
                TLots lots = ListLots(*buyer.Nation, *market, good);
                std::erase_if(lots, [](const TLot* lot) { return !lot->IsSeen; });
                const int ordered = std::min(wanted, CountOffered(lots));
                if (ordered == 0) continue;
                AddWish(buyer, {.MerchUID = good, .AreaUID = market->AreaUID, .Price = price}, ordered);
                wanted -= ordered;
                funds -= ordered * price;
            }
        }
    }

    std::vector<TBid> ListBids(const TTradeAreaInfo& market, int merchUID) {
        std::vector<TBid> bids;
        std::vector<TEcoResourceInfos*> offers;
        for (TLot& lot : Lots)
            if (lot.Market == &market && lot.Offer.MerchUID == merchUID) offers.push_back(&lot.Offer);
        SetSellerWeights(offers);
        for (TBuyer& buyer : Buyers)
            for (TWish& wish : buyer.Wishes) {
                if (wish.Request.AreaUID != market.AreaUID || wish.Request.MerchUID != merchUID) continue;
                for (TLot* lot : ListLots(*buyer.Nation, market, merchUID)) {
                    lot->Seller->SetBuyerWeights(std::array{&wish.Request}, market);
                    bids.push_back({*lot, buyer, wish, wish.Request.Weight});
                }
            }
        return bids;
    }

    /// Deal after deal as the host draws them, but of all that may come next, each takes place by its chance.
    void Serve(const TTradeAreaInfo& market, int merchUID) {
        std::vector<TBid> bids = ListBids(market, merchUID);
        for (;;) {
            for (TLot& lot : Lots) lot.BidderWeights = 0;
            for (TBid& bid : bids) bid.SizeUp();
            double sellerWeights = 0;
            for (const TLot& lot : Lots)
                if (lot.BidderWeights > 0) sellerWeights += lot.Offer.Weight;
            if (sellerWeights == 0) return;
            for (TBid& bid : bids) bid.Deal(bid.Lot.Offer.Weight / sellerWeights);
        }
    }

    const TFaction& Player;
    const TCapitalPlans& Plans;
    int Turn, LastGood;
    std::vector<TLot> Lots;
    std::vector<TBuyer> Buyers;
};

/// How much would be sold of any amount of the good, beside the other offers. A new one is seen next turn.
int ForecastDemand(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TEcoResources& others,
                   const TCapitalPlans& plans) {
    constexpr int plenty = 10'000;
    const TEcoResourceInfos* offer = seller.FindSellOffer(market.AreaUID, merchUID);
    const bool isSeen = offer && offer->CountTurnsHosted() > 0;
    TEcoResources offers;
    offers.Merge(others, MergeEntries::No);
    TEcoResourceInfos& everything = offers.Fetch(merchUID, market.AreaUID, seller.UID);
    everything.Qty = plenty;
    everything.SetTurnsLeft(TEcoResourceInfos::Lasting - 1); // others have seen it
    TTradeForecast forecast(seller, offers, plans, GameSim->CurrentTurn + (isSeen ? 0 : 1), merchUID);
    forecast.Run();
    return forecast.GetSold(market.AreaUID, merchUID);
}

} // namespace

void LowerToForecastSales(const TFaction& seller, TEcoResources& offers, const TCapitalPlans& plans) {
    TTradeForecast forecast(seller, offers, plans, GameSim->CurrentTurn);
    forecast.Run();
    for (TEcoResourceInfos* offer : offers)
        offer->Qty = std::min(offer->Qty, forecast.GetSold(offer->AreaUID, offer->MerchUID));
}

void LowerToForecastPurchases(const TFaction& buyer, TEcoResources& requests, const TCapitalPlans& plans) {
    TTradeForecast forecast(buyer, *buyer.Trade.SellOffers, plans, GameSim->CurrentTurn);
    forecast.Run();
    for (TEcoResourceInfos* request : requests) request->Qty = forecast.GetBought(request->AreaUID, request->MerchUID);
}

int CountWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID,
                        const TCapitalPlans& plans) {
    return ForecastDemand(seller, market, merchUID, *seller.Trade.SellOffers, plans);
}

bool IsWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TCapitalPlans& plans) {
    return ForecastDemand(seller, market, merchUID, {}, plans) > 0;
}
