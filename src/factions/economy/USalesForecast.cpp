// Sales as they can be foreseen without dice: buyers pay for what they have ordered, then order what they lack.
#include "factions/economy/USalesForecast.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"

#include <set>

namespace {

/// On all that it orders anew, a nation spends about this share of the capital that its older orders leave.
constexpr int SpentOnNewOrders = 60;

struct TLot {
    const TFaction* Seller;
    const TTradeAreaInfo* Market;
    int MerchUID, Quantity;
    bool IsSeen; ///< others can order it in the turn that is forecast
    double Sold = 0;
};

class TSalesForecast {
public:
    /// `lastGood` is bought with what the others leave.
    TSalesForecast(const TFaction& seller, int turn, int lastGood = NoUID)
        : Seller(seller), Turn(turn), LastGood(lastGood) {
        for (const TFaction* other : *GameSim->Factions)
            if (other != &seller)
                for (const TEcoResourceInfos* offer : *other->Trade.SellOffers) Add(*other, *offer, true);
    }

    void Add(const TFaction& owner, const TEcoResourceInfos& offer, bool isSeen) {
        if (const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(offer.AreaUID))
            Lots.push_back({&owner, market, offer.MerchUID, offer.Qty, isSeen});
    }

    void Run() {
        for (const TFaction* buyer : *GameSim->Factions)
            if (buyer != &Seller && TakesPartInTrade(*buyer)) Serve(*buyer);
    }

    int GetSold(int areaUID, int merchUID) const {
        double sold = 0;
        for (const TLot& lot : Lots)
            if (lot.Seller == &Seller && lot.Market->AreaUID == areaUID && lot.MerchUID == merchUID) sold += lot.Sold;
        return Round(sold);
    }

private:
    using TLots = std::vector<TLot*>;

    /// Nobody buys from the enemy.
    TLots ListLotsFor(const TFaction& buyer) {
        std::set<const TTradeAreaInfo*> markets;
        for (const TTradeAreaInfo* market : GameSim->Economy->TradeAreas)
            if (market->IsTradeAllowed(buyer)) markets.insert(market);
        TLots lots;
        for (TLot& lot : Lots)
            if (lot.Seller != &buyer && !lot.Seller->IsEnemyOf(buyer) && markets.contains(lot.Market))
                lots.push_back(&lot);
        return lots;
    }

    /// Lets all who offer the good sell their share, and gives the price. A deal is paid for as a whole or not made.
    static int Buy(const TLots& lots, int wanted, int price, int capital) {
        const int offered = SumOver(lots, [](const TLot& lot) { return lot.Quantity; });
        const int affordable = capital / std::max(price, 1);
        int bought = std::min(wanted, offered);
        if (affordable < bought) bought = affordable / LargestDeal * LargestDeal;
        if (bought <= 0) return 0;
        for (TLot* lot : lots) lot->Sold += double(bought) * lot->Quantity / offered;
        return bought * price;
    }

    /// In a later turn at least what one brings in.
    int GetPurse(const TFaction& buyer) const {
        int income = 0;
        if (Turn > GameSim->CurrentTurn)
            for (const int stat : {Stat::TransportFees, Stat::NationalMarketMoney, Stat::ColonialMarketMoney})
                income += buyer.History->GetOverTurnsData(stat, GameSim->CurrentTurn - 1);
        return std::max(income, buyer.GetCapital());
    }

    void Serve(const TFaction& buyer) {
        const TLots lots = ListLotsFor(buyer);
        const int purse = GetPurse(buyer);
        int capital = purse;
        std::int64_t ordered = 0;
        for (const TEcoResourceInfos* request : *buyer.Trade.BuyRequests) {
            TLots offers = lots;
            std::erase_if(offers, [&](const TLot* lot) {
                return lot->MerchUID != request->MerchUID || lot->Market->AreaUID != request->AreaUID;
            });
            if (offers.empty()) continue; // it will lapse
            const int price = request->GetEffectivePrice();
            ordered += std::int64_t{request->Qty} * price;
            capital -= Buy(offers, request->Qty, price, capital);
        }
        if (TradesInTurn(buyer, Turn)) OrderAnew(buyer, lots, capital, purse - ordered);
    }

    /// Whoever buys at all lacks most goods alike: they are ordered as they are listed, as far as the funds go.
    void OrderAnew(const TFaction& buyer, const TLots& lots, int capital, std::int64_t unspent) const {
        int funds = static_cast<int>(std::max<std::int64_t>(0, unspent) * SpentOnNewOrders / 100);
        std::set<std::pair<bool, int>> goods;
        for (const TLot* lot : lots)
            if (lot->IsSeen) goods.emplace(lot->MerchUID == LastGood, lot->MerchUID);
        for (const auto& [isLast, good] : goods) {
            TLots offers = lots;
            std::erase_if(offers, [uid = good](const TLot* lot) { return lot->MerchUID != uid || !lot->IsSeen; });
            const int price = std::max(GameSim->Economy->GetPrice(good), 1);
            const int spent = Buy(offers, std::min(CountLacking(buyer, good), funds / price), price, capital);
            funds -= spent;
            capital -= spent;
        }
    }

    const TFaction& Seller;
    int Turn, LastGood;
    std::vector<TLot> Lots;
};

/// How much would be sold of any amount of the good, beside the other offers. A new one is seen next turn.
int ForecastDemand(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TEcoResources& offers) {
    constexpr int plenty = 10'000;
    const TEcoResourceInfos* offer = seller.FindSellOffer(market.AreaUID, merchUID);
    const bool isSeen = offer && offer->CountTurnsHosted() > 0;
    TSalesForecast forecast(seller, GameSim->CurrentTurn + (isSeen ? 0 : 1), merchUID);
    for (const TEcoResourceInfos* other : offers)
        if (other->MerchUID != merchUID || other->AreaUID != market.AreaUID) forecast.Add(seller, *other, true);
    forecast.Add(seller, {.MerchUID = merchUID, .Qty = plenty, .AreaUID = market.AreaUID}, true);
    forecast.Run();
    return forecast.GetSold(market.AreaUID, merchUID);
}

} // namespace

void LowerToForecastSales(const TFaction& seller, TEcoResources& offers) {
    TSalesForecast forecast(seller, GameSim->CurrentTurn);
    for (const TEcoResourceInfos* offer : offers) forecast.Add(seller, *offer, offer->CountTurnsHosted() > 0);
    forecast.Run();
    for (TEcoResourceInfos* offer : offers)
        offer->Qty = std::min(offer->Qty, forecast.GetSold(offer->AreaUID, offer->MerchUID));
}

int CountWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID) {
    return ForecastDemand(seller, market, merchUID, *seller.Trade.SellOffers);
}

bool IsWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID) {
    return ForecastDemand(seller, market, merchUID, {}) > 0;
}
