// Trade between nations: offers meet requests in each trade area, and the shippers earn their fees.
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "foundation/UDates.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UFigures.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UMerchandise.h"

#include <map>
#include <set>

namespace {

/// So often is a nation told in turn why an order that stands finds no partner. Later once a year will do.
constexpr int TurnsToTell = 2;
constexpr const char* TradeLabel = "THost.CheckResourcesTransactions";

struct TTurnover {
    int Bought = 0, Spent = 0, Sold = 0, Earned = 0;
};
using TTurnovers = std::map<int, TTurnover>; ///< by faction UID

/// The turn's dealing in one trade area. It works on copies, since offers and requests stand for many turns.
class TExchange {
public:
    TExchange(const TTradeAreaInfo& area, TTurnovers& turnovers) : Area(area), Turnovers(turnovers) {}

    void Admit(TFaction& faction) {
        for (const TEcoResourceInfos* request : faction.ListBuyRequestsInArea(Area.AreaUID))
            if (request->Qty > 0) Requests.Add(*request)->FactionUID = faction.UID;
        for (const TEcoResourceInfos* offer :
             faction.GetResourceInfos(Area.AreaUID, CapOffers::Yes, IncludeIntrinsic::No))
            Offers.Add(*offer)->FactionUID = faction.UID;
    }

    void Resolve() {
        GameSim->Economy->AlterNewPricesCoeffs(Requests.Snapshot(), Offers.Snapshot());
        while (!Offers.IsEmpty() && !Requests.IsEmpty()) {
            TEcoResourceInfos& offer = DrawOffer(Offers[0]->MerchUID);
            if (TEcoResourceInfos* request = DrawRequest(offer))
                Deal(offer, *request);
            else
                GiveUp(offer); // another seller may be nobody's enemy
        }
        TellOfFailedRequests();
    }

private:
    static TFaction& FactionOf(const TEcoResourceInfos& entry) { return Need(entry.GetFaction(), "trading faction"); }

    static int DealSize(const TEcoResourceInfos& offer, const TEcoResourceInfos& request) {
        return std::min({offer.Qty, request.Qty, LargestDeal});
    }

    /// Nothing from an empty list.
    static TEcoResourceInfos* DrawByWeight(std::span<TEcoResourceInfos* const> entries) {
        TRandomPntBag<TEcoResourceInfos> bag;
        for (TEcoResourceInfos* entry : entries) bag.Add(entry, entry->Weight);
        return bag.Draw();
    }

    TEcoResourceInfos& DrawOffer(int merchUID) const {
        std::vector<TEcoResourceInfos*> offers = Offers.Snapshot();
        std::erase_if(offers, [&](const TEcoResourceInfos* offer) { return offer->MerchUID != merchUID; });
        SetSellerWeights(offers);
        return *DrawByWeight(offers);
    }

    static bool IsFor(const TEcoResourceInfos& request, const TEcoResourceInfos& offer) {
        return request.MerchUID == offer.MerchUID && request.FactionUID != offer.FactionUID;
    }

    static bool AreEnemies(const TEcoResourceInfos& request, const TEcoResourceInfos& offer) {
        return FactionOf(request).IsEnemyOf(&FactionOf(offer));
    }

    /// Among the other nations that can pay. Nobody sells to the enemy.
    TEcoResourceInfos* DrawRequest(const TEcoResourceInfos& offer) {
        std::vector<TEcoResourceInfos*> bidders;
        for (TEcoResourceInfos* request : Requests) {
            if (!IsFor(*request, offer)) continue;
            if (AreEnemies(*request, offer)) {
                Barred.insert(request);
                continue;
            }
            const auto cost = std::int64_t{DealSize(offer, *request)} * request->GetEffectivePrice();
            if (FactionOf(*request).GetCapital() >= cost)
                bidders.push_back(request);
            else
                Unpaid.insert(request);
        }
        Bidders.insert(bidders.begin(), bidders.end());
        FactionOf(offer).SetBuyerWeights(bidders, Area);

        return DrawByWeight(bidders);
    }

    /// Nobody bids for it. Whoever has sold none though others want it, and the price may even rise, is told why: they
    /// may pay for other goods, but not for the smallest deal in this one.
    void GiveUp(const TEcoResourceInfos& offer) {
        int unpaid = 0;
        for (const TEcoResourceInfos* request : Requests)
            if (IsFor(*request, offer) && !AreEnemies(*request, offer))
                unpaid = std::min(unpaid > 0 ? unpaid : LargestDeal, DealSize(offer, *request));
        if (unpaid > 0 && !Served.contains(&offer) && !IsOldNews(offer)) Tell(News::OfferUnpaid, offer, unpaid);
        Offers.Remove(&offer);
    }

    static bool IsOldNews(const TEcoResourceInfos& entry) {
        const int turns = entry.CountTurnsHosted();
        return turns >= TurnsToTell && turns % NonZero(TurnsPerYear) != 0;
    }

    void Tell(const TNewsKind& news, const TEcoResourceInfos& entry, int quantity) const {
        FactionOf(entry).Events->AddMessage(news, NoUID, {Area.Name, entry.GetMerchName(), WriteFigure(quantity)});
    }

    /// The text that tells the buyer; nothing when he got some, or nobody had any.
    const TNewsKind* WhyInVain(const TEcoResourceInfos* request) const {
        if (Unpaid.contains(request)) return &News::RequestUnpaid;
        if (Served.contains(request)) return nullptr;
        if (Bidders.contains(request)) return &News::RequestOutbid;
        return Barred.contains(request) && !IsOldNews(*request) ? &News::RequestToEnemies : nullptr;
    }

    void TellOfFailedRequests() const {
        for (const TEcoResourceInfos* request : Requests)
            if (const TNewsKind* news = WhyInVain(request)) Tell(*news, *request, request->Qty);
    }

    void Deal(TEcoResourceInfos& offer, TEcoResourceInfos& request) {
        TFaction &seller = FactionOf(offer), &buyer = FactionOf(request);
        TEcoResourceInfos* goods = seller.Trade.TradeProduction->Find(offer.MerchUID, Area.AreaUID);
        if (!goods) {
            LogMsg({TradeLabel, "Erroneous logic while fetching a resource in the production list, Seller:",
                    seller.GetName(), "Area", Area.Name},
                   Error);
            return Offers.Remove(&offer);
        }

        const int quantity = std::min(DealSize(offer, request), goods->Qty);
        const int cost = quantity * request.GetEffectivePrice();
        buyer.SetCapital(buyer.GetCapital() - cost);
        seller.SetCapital(seller.GetCapital() + cost);
        buyer.ChangeResource(offer.MerchUID, quantity);
        Book(seller, buyer, request, quantity, cost);
        Served.insert({&offer, &request});
        TakeFromNewOffer(seller, offer.MerchUID, quantity);

        if ((goods->Qty -= quantity) < 1) seller.Trade.TradeProduction->Remove(goods);
        if ((offer.Qty -= quantity) < 1) Offers.Remove(&offer);
        if ((request.Qty -= quantity) < 1) Requests.Remove(&request);
    }

    /// One for a single turn stands until others have seen it. What it has sold before is not offered again.
    void TakeFromNewOffer(const TFaction& seller, int merchUID, int quantity) const {
        TEcoResourceInfos* offer = seller.FindSellOffer(Area.AreaUID, merchUID);
        if (!offer || offer->TurnsLeft != TEcoResourceInfos::OnceUnseen) return;
        offer->Qty -= quantity;
        if (offer->Qty < 1) offer->SetTurnsLeft(TEcoResourceInfos::Once);
    }

    void Book(TFaction& seller, TFaction& buyer, const TEcoResourceInfos& request, int quantity, int cost) {
        const int merchUID = request.MerchUID;
        buyer.Events->MakeResourcesBoughtEvent(seller.UID, quantity, merchUID, cost);
        seller.Events->MakeResourcesSoldEvent(buyer.UID, quantity, merchUID, cost);
        buyer.History->Record(Stat::Traded + merchUID, quantity);
        seller.History->Record(Stat::Traded + merchUID, -quantity);
        Turnovers[buyer.UID].Bought += quantity;
        Turnovers[buyer.UID].Spent += cost;
        Turnovers[seller.UID].Sold += quantity;
        Turnovers[seller.UID].Earned += cost;
        if (Verbosity_Econ)
            THost::Log({"Transaction Area", Area.AreaUID, Area.Name,
                        Concat(request.GetMerchName(), " [UID ", merchUID, "]"), "sold by", seller.UID,
                        seller.GetName(), "quantity", quantity, "at", Concat(request.GetEffectivePrice(), "\xA3"),
                        "bought by", buyer.UID, buyer.GetName()});
    }

    const TTradeAreaInfo& Area;
    TTurnovers& Turnovers;
    TEcoResources Offers, Requests;
    std::set<const TEcoResourceInfos*> Unpaid, Bidders; ///< requests whose nation could not pay, or could
    std::set<const TEcoResourceInfos*> Barred;          ///< requests for which an enemy had goods
    std::set<const TEcoResourceInfos*> Served;          ///< the offers and requests that have met
};

void HoldMarkets(TTurnovers& turnovers) {
    GameSim->Economy->ResetPriceCoeffs();
    for (TFaction* faction : *GameSim->Factions) faction->RemoveForbiddenBuyRequests();
    for (const TTradeAreaInfo* area : GameSim->Economy->TradeAreas) {
        TExchange exchange(*area, turnovers);
        for (TFaction* faction : *GameSim->Factions)
            if (TakesPartInTrade(*faction)) exchange.Admit(*faction);
        exchange.Resolve();
    }
    GameSim->Economy->UpdatePrices();
}

void BringProductionHome() {
    for (TFaction* faction : NationsWithEconomy()) {
        const int victoryPoints = faction->GetVP();
        faction->TradeProductionToStock();
        faction->Trade.UnsoldProduction->Clear();
        faction->UpdateMarketOffers(CapOffers::No, RefreshPrices::Yes, CountDown::Yes);
        faction->History->Record(Stat::VPStructureProduction, faction->GetVP() - victoryPoints);
    }
}

void ReportTurnover(TFaction& faction, const TTurnover& turnover) {
    if (turnover.Bought > 0) {
        ReportFigures(faction, News::PurchasesOfTurn, turnover.Bought, turnover.Spent);
        faction.History->Record(Stat::QuantityBought, turnover.Bought);
        faction.History->Record(Stat::MoneySpentOnPurchases, turnover.Spent);
    }
    if (turnover.Sold > 0) {
        ReportFigures(faction, News::SalesOfTurn, turnover.Sold, turnover.Earned);
        faction.History->Record(Stat::QuantitySold, turnover.Sold);
        faction.History->Record(Stat::MoneyEarnedBySales, turnover.Earned);
    }
}

/// A lone carrier gets all; several share by their ships. `fees` is by faction UID.
void PayCarriers(const TTradeAreaInfo& area, std::span<TFaction* const> carriers, TDoubleList& fees) {
    int allShips = 0;
    for (const TFaction* carrier : carriers) allShips += area.GetCommerceShips(*carrier);
    const bool alone = carriers.size() == 1;
    if (!alone && allShips == 0) return;
    for (TFaction* carrier : carriers) {
        const double share = alone ? 1 : double(area.GetCommerceShips(*carrier)) / allShips;
        const double skill = (carrier->GetTradePercA() + carrier->GetTradePercB()) / 200.0;
        const int fee = RandomRound(skill * share * area.TransportVolume * comTransportFeeValueH / 100);
        carrier->SetCapital(carrier->GetCapital() + fee);
        fees.SetValue(carrier->UID, fee, Accumulate::Yes);
    }
}

} // namespace

bool THost::CheckResourcesTransactions() {
    if (rulEconomyMode != RuleMode::Advanced) return true;
    // The production phase has put the stocks on the market: they must come back also where nobody trades.
    if (rulCommerceMode != RuleMode::Advanced) return QuietPhase("CheckResourcesTransactions", BringProductionHome);
    const bool done = QuietPhase("CheckResourcesTransactions", [] {
        TTurnovers turnovers;
        HoldMarkets(turnovers);
        BringProductionHome();
        for (TFaction* faction : *GameSim->Factions) ReportTurnover(*faction, turnovers[faction->UID]);
    });
    if (done) LogPhaseEnd("CheckResourcesTransactions");
    return done;
}

bool THost::CheckTransportFees() {
    if (rulEconomyMode != RuleMode::Advanced) return true;
    return TimedPhase("CheckTransportFees", [] {
        std::vector<TFaction*> carriers; // grows from area to area
        TDoubleList fees;
        for (const TTradeAreaInfo* area : GameSim->Economy->TradeAreas) {
            area->ListCommerceFactions(carriers);
            PayCarriers(*area, carriers, fees);
        }
        for (TFaction* faction : NationsWithEconomy()) {
            const int earned = fees.GetValue(faction->UID);
            if (earned <= 0) continue;
            ReportFigures(*faction, News::FreightEarned, earned);
            faction->History->Record(Stat::TransportFees, earned);
        }
    });
}
