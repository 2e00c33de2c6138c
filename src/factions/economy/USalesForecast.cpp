// Sales as they can be foreseen without dice: buyers pay for what they have ordered, then order what they lack.
#include "factions/economy/USalesForecast.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UEconomy.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"

#include <set>

namespace {

struct TLot {
    const TFaction* Seller;
    const TTradeAreaInfo* Market;
    int MerchUID, Quantity;
    bool IsSeen; ///< others can order it in the turn that is forecast
    double Asked = 0, Sold = 0;
};
using TLots = std::vector<TLot*>;

int CountOffered(const TLots& lots) {
    return SumOver(lots, [](const TLot& lot) { return lot.Quantity; });
}

struct TWish {
    const TTradeAreaInfo* Market;
    int MerchUID, Quantity, Price;
};

struct TBuyer {
    const TFaction* Nation;
    double Purse;
    std::vector<TWish> Wishes;
};

class TSalesForecast {
public:
    /// `lastGood` is ordered with what the others leave.
    TSalesForecast(const TFaction& seller, const TEcoResources& offers, const TCapitalPlans& plans, int turn,
                   int lastGood = NoUID)
        : Seller(seller), Plans(plans), Turn(turn), LastGood(lastGood) {
        for (const TFaction* faction : *GameSim->Factions)
            for (const TEcoResourceInfos* offer : LastToFirst(faction == &seller ? offers : *faction->Trade.SellOffers))
                if (const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(offer->AreaUID))
                    Lots.push_back({faction, market, offer->MerchUID, offer->Qty, IsSeen(*faction, *offer)});
    }

    /// Each market serves one good after the other, and whoever comes late finds empty purses.
    void Run() {
        for (const TFaction* nation : *GameSim->Factions)
            if (nation != &Seller && TakesPartInTrade(*nation)) Buyers.push_back(ForecastOrders(*nation));
        for (const TTradeAreaInfo* market : GameSim->Economy->TradeAreas) {
            TIntList served;
            for (const TLot& lot : Lots)
                if (lot.Market == market && served.AddUnique(lot.MerchUID)) Serve(*market, lot.MerchUID);
        }
    }

    int GetSold(int areaUID, int merchUID) const {
        double sold = 0;
        for (const TLot& lot : Lots)
            if (lot.Seller == &Seller && lot.Market->AreaUID == areaUID && lot.MerchUID == merchUID) sold += lot.Sold;
        return Round(sold);
    }

private:
    bool IsSeen(const TFaction& owner, const TEcoResourceInfos& offer) const {
        return &owner != &Seller || Turn > GameSim->CurrentTurn || offer.CountTurnsHosted() > 0;
    }

    /// Nobody buys from the enemy.
    TLots ListLots(const TFaction& buyer, const TTradeAreaInfo& market, int merchUID) {
        TLots lots;
        for (TLot& lot : Lots)
            if (lot.Market == &market && lot.MerchUID == merchUID && lot.Seller != &buyer &&
                !lot.Seller->IsEnemyOf(buyer))
                lots.push_back(&lot);
        return lots;
    }

    /// In a later turn at least what one brings in.
    int GetPurse(const TFaction& buyer) const {
        int income = 0;
        if (Turn > GameSim->CurrentTurn)
            for (const int stat : {Stat::TransportFees, Stat::NationalMarketMoney, Stat::ColonialMarketMoney})
                income += buyer.History->GetOverTurnsData(stat, GameSim->CurrentTurn - 1);
        return std::max(income, buyer.GetCapital());
    }

    TBuyer ForecastOrders(const TFaction& nation) {
        TBuyer buyer{&nation, double(GetPurse(nation)), {}};
        for (const TEcoResourceInfos* request : *nation.Trade.BuyRequests) {
            const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(request->AreaUID);
            if (!market || !market->IsTradeAllowed(nation)) continue;
            const int offered = CountOffered(ListLots(nation, *market, request->MerchUID));
            if (offered == 0) continue; // it will lapse
            const int price = request->GetEffectivePrice();
            buyer.Wishes.push_back({market, request->MerchUID, std::min(request->Qty, offered), price});
        }
        const auto plan = Plans.find(&nation);
        if (plan == Plans.end()) return buyer;
        if (TradesInTurn(nation, Turn)) OrderAnew(buyer, plan->second.ForTrade);
        if (FoundsWorksInTurn(nation, Turn)) buyer.Purse -= plan->second.ForWorks;
        return buyer;
    }

    /// Whoever buys at all lacks most goods alike: they are ordered as they are listed, as far as the funds go.
    void OrderAnew(TBuyer& buyer, int funds) {
        std::set<std::pair<bool, int>> goods;
        for (const TLot& lot : Lots)
            if (lot.IsSeen) goods.emplace(lot.MerchUID == LastGood, lot.MerchUID);
        for (const auto& [isLast, good] : goods) {
            const int price = std::max(GameSim->Economy->GetPrice(good), 1);
            int wanted = std::min(CountLacking(*buyer.Nation, good), funds / price);
            for (const TTradeAreaInfo* market : GameSim->Economy->TradeAreas) {
                if (wanted <= 0 || !market->IsTradeAllowed(*buyer.Nation)) continue;
                TLots lots = ListLots(*buyer.Nation, *market, good);
                std::erase_if(lots, [](const TLot* lot) { return !lot->IsSeen; });
                const int ordered = std::min(wanted, CountOffered(lots));
                if (ordered == 0) continue;
                buyer.Wishes.push_back({market, good, ordered, price});
                wanted -= ordered;
                funds -= ordered * price;
            }
        }
    }

    /// A deal is paid for as a whole or not made.
    static int CountPayable(const TBuyer& buyer, const TWish& wish) {
        const int affordable = static_cast<int>(std::max(buyer.Purse, 0.0) / std::max(wish.Price, 1));
        return affordable >= wish.Quantity ? wish.Quantity : affordable / LargestDeal * LargestDeal;
    }

    /// All who offer the good sell their share; where it does not suffice, all who can pay get theirs.
    void Serve(const TTradeAreaInfo& market, int merchUID) {
        struct TBid {
            TBuyer& Buyer;
            TLot& Lot;
            double Quantity;
            int Price;
        };
        std::vector<TBid> bids;
        for (TBuyer& buyer : Buyers) {
            const TLots lots = ListLots(*buyer.Nation, market, merchUID);
            const int offered = CountOffered(lots);
            for (const TWish& wish : buyer.Wishes) {
                if (wish.Market != &market || wish.MerchUID != merchUID) continue;
                const int payable = CountPayable(buyer, wish);
                for (TLot* lot : lots) {
                    bids.push_back({buyer, *lot, double(payable) * lot->Quantity / offered, wish.Price});
                    lot->Asked += bids.back().Quantity;
                }
            }
        }
        for (const TBid& bid : bids) {
            const double sold = bid.Quantity * std::min(1.0, bid.Lot.Quantity / std::max(bid.Lot.Asked, 1.0));
            bid.Lot.Sold += sold;
            bid.Buyer.Purse -= sold * bid.Price;
        }
    }

    const TFaction& Seller;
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
    TSalesForecast forecast(seller, offers, plans, GameSim->CurrentTurn + (isSeen ? 0 : 1), merchUID);
    forecast.Run();
    return forecast.GetSold(market.AreaUID, merchUID);
}

} // namespace

void LowerToForecastSales(const TFaction& seller, TEcoResources& offers, const TCapitalPlans& plans) {
    TSalesForecast forecast(seller, offers, plans, GameSim->CurrentTurn);
    forecast.Run();
    for (TEcoResourceInfos* offer : offers)
        offer->Qty = std::min(offer->Qty, forecast.GetSold(offer->AreaUID, offer->MerchUID));
}

int CountWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID,
                        const TCapitalPlans& plans) {
    return ForecastDemand(seller, market, merchUID, *seller.Trade.SellOffers, plans);
}

bool IsWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TCapitalPlans& plans) {
    return ForecastDemand(seller, market, merchUID, {}, plans) > 0;
}
