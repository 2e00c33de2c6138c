// Trade areas, offers and requests, prices and the blockade.
#include "Nations.h"

#include "factions/UFactionHistory.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/USalesForecast.h"
#include "factions/economy/UStockArrival.h"
#include "world/map/URegionDefs.h"

namespace {

class Markets : public Nations {
protected:
    Markets() {
        for (TFaction* faction : *GameSim->Factions) faction->CalcTradeAreas();
    }

    void Resolve(std::string_view merchandise, int demand, int supply) {
        TEcoResources buyers, sellers;
        buyers.Add({.MerchUID = Mer(merchandise), .Qty = demand});
        sellers.Add({.MerchUID = Mer(merchandise), .Qty = supply});
        Module.ResetPriceCoeffs();
        Module.AlterNewPricesCoeffs(buyers.Snapshot(), sellers.Snapshot());
    }

    /// He orders anew, or only buys what he has ordered; and founds no works, which would take a part of his capital.
    static void SkipToTurnWhen(const TFaction& buyer, bool trades) {
        while (TradesInTurn(buyer, GameSim->CurrentTurn) != trades || FoundsWorksInTurn(buyer, GameSim->CurrentTurn))
            ++GameSim->CurrentTurn;
    }

    /// They order none of it anew.
    static void GiveEverybodyPlenty(int good) {
        for (TFaction* faction : *GameSim->Factions) faction->SetResource(good, 10'000);
    }

    TEcoModule& Module = *GameSim->Economy;
    const int Westland = Id("areaWestland"), Heartland = Id("areaHeartland"), Isles = Id("areaIsles");
};

} // namespace

TEST_F(Markets, LandLiesInItsTradeAreaAndSeasServeTheirs) {
    EXPECT_EQ(RegionDefs.Get(Rgn("Millbend"))->TradeArea->AreaUID, Westland);
    const TRegionDef& sound = *RegionDefs.Get(Rgn("EasternSound"));
    EXPECT_TRUE(sound.IsMarket);
    EXPECT_EQ(sound.TradeArea->AreaUID, Heartland);
    EXPECT_EQ(sound.TradeAreas.size(), 2u);

    EXPECT_EQ(Cdv().GetTradeAreaState(Westland), TradeAreaState::HomeByLand);
    EXPECT_EQ(Cdv().GetTradeAreaState(Heartland), TradeAreaState::Unowned);
    EXPECT_TRUE(Module.GetTradeAreaByAreaUID(Heartland)->IsTradeAllowed(Cdv()));
    EXPECT_FALSE(Module.GetTradeAreaByAreaUID(Isles)->IsTradeAllowed(Cdv()));
}

TEST_F(Markets, GoodsGoAbroadThroughOpenHarboursOnly) {
    Raise("CDV", Rgn("WesternTradeSea"), {"Merchantmen"});
    const auto getState = [&] {
        Cdv().CalcTradeAreas();
        const int state = Cdv().GetTradeAreaState(Westland);
        EXPECT_EQ(ForecastTradeAreaState(Cdv(), *Module.GetTradeAreaByAreaUID(Westland)), state);
        return state;
    };
    GameSim->Regions->BlockadeUpdates();
    EXPECT_EQ(getState(), TradeAreaState::HomeByLandAndSea);
    for (TRegion* view : *Cdv().Regions) view->HarborOperating = false;
    EXPECT_EQ(getState(), TradeAreaState::HomeByLand);
}

TEST_F(Markets, TheWayHomeOfAFirstWorkAbroadIsForeseen) {
    EXPECT_EQ(Cdv().GetTradeAreaState(Heartland), TradeAreaState::Unowned);
    const int foreseen = ForecastTradeAreaState(Cdv(), *Module.GetTradeAreaByAreaUID(Heartland));
    EXPECT_EQ(foreseen, TradeAreaState::HomeByLand) << "towns of Mervanth collect for everybody";
    Build("CDV", Rgn("Riverseat"), "Vineyard");
    Cdv().CalcTradeAreas();
    EXPECT_EQ(Cdv().GetTradeAreaState(Heartland), foreseen);
    EXPECT_LT(ForecastTradeAreaState(Cdv(), *Module.GetTradeAreaByAreaUID(Isles)), TradeAreaState::SeaExport);
}

TEST_F(Markets, APlayerSeesWhoIsAtHomeThere) {
    StartGame("CDV");
    std::vector<TFaction*> nations;
    GameSim->Economy->GetTradeAreaByAreaUID(Heartland)->ListTradingFactions(nations);
    EXPECT_TRUE(Contains(nations, &Nation("MRV")));
}

TEST_F(Markets, BadLinesOfTheFileAreLoggedAndSkipped) {
    ExpectLog("Unable to find the UID for Trade Area of alias");
    ExpectLog("This trade area -3 is not defined as an area");
    ExpectLog("Wrong alias for a MTB in string");
    Module.LoadTradeAreas(Folder.Write("Trade.ini", "$areaNowhere|44\n-3|44\n\n$areaIsles|0|9999|$rgnEasternSound\n"));
    ASSERT_EQ(Module.Count(), 1);
    EXPECT_EQ(Module.Get(0)->MTBRegions, std::vector{Rgn("EasternSound")});
    EXPECT_EQ(RegionDefs.Get(Rgn("Millbend"))->TradeArea, nullptr);
}

TEST_F(Markets, APersonIsPromisedOnlySalesThatGoodsAndBuyersAllow) {
    const int gems = Mer("Gems"); // nobody here digs for them
    SkipToTurnWhen(Orm(), false);
    const struct {
        int Stock, ForThePeople, Offered, Wanted, Percent, Sold;
    } cases[] = {{100, 0, 50, 80, 100, 50}, {100, 0, 50, 30, 100, 30}, {20, 0, 50, 80, 100, 20},
                 {20, 15, 50, 80, 100, 5},  {100, 0, 50, 0, 100, 0},   {5, 9, 50, 80, 100, 0},
                 {100, 0, 50, 30, 50, 15}};
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Offered, " offered of ", c.Stock, ", ", c.Wanted, " wanted"));
        Cdv().Trade.SellOffers->Clear();
        Orm().Trade.BuyRequests->Clear();
        Cdv().SetResource(gems, c.Stock);
        Cdv().Population.PopNationalPurchases.SetValue(gems, c.ForThePeople);
        Cdv().ChangeResourceSold(Westland, gems, c.Offered, MarketPrice, CapOffers::No);
        Orm().ChangeResourceBought(Westland, gems, c.Wanted, MarketPrice, ForceRequest::Yes);

        Cdv().AILevel = PlayedBy::Human;
        Cdv().UpdateBalance();
        const TDoubleList sales = Cdv().GetExpectedSales(c.Percent);
        EXPECT_EQ(sales.GetValue(gems), -c.Sold);
        EXPECT_EQ(sales.GetValue(Mer("Capital")), c.Sold * Module.GetPrice(gems));
    }
}

TEST_F(Markets, NoSalesArePromisedToThePoorOrToTheEnemy) {
    Cdv().AILevel = PlayedBy::Human;
    SkipToTurnWhen(Orm(), false);
    const int gems = Mer("Gems"), price = Module.GetPrice(gems);
    Cdv().SetResource(gems, 100);
    const auto sold = [&](int offered, int canPay) {
        Cdv().Trade.SellOffers->Clear();
        Cdv().ChangeResourceSold(Westland, gems, offered, MarketPrice, CapOffers::No);
        Cdv().UpdateBalance();
        Orm().SetCapital(canPay * price);
        return -Cdv().GetExpectedSales(100).GetValue(gems);
    };
    Orm().ChangeResourceBought(Westland, gems, 60, MarketPrice, ForceRequest::Yes);
    EXPECT_EQ(sold(20, 20), 20);
    EXPECT_EQ(sold(20, 19), 0) << "a deal is paid for as a whole";
    EXPECT_EQ(sold(60, 59), 50) << "of 25, 25 and 10";
    DeclareWar("CDV", "ORM");
    EXPECT_EQ(sold(20, 20), 0);
}

TEST_F(Markets, TheCheapestSellerIsExpectedToSellMost) {
    Cdv().AILevel = PlayedBy::Human;
    SkipToTurnWhen(Orm(), false);
    const int gems = Mer("Gems"), price = Module.GetPrice(gems);
    Cdv().SetResource(gems, 100);
    Cdv().ChangeResourceSold(Westland, gems, 20, price, CapOffers::No);
    Stu().ChangeResourceSold(Westland, gems, 20, price, CapOffers::No);
    Orm().ChangeResourceBought(Westland, gems, 20, price, ForceRequest::Yes);
    Cdv().UpdateBalance();
    for (const auto& [rivalPrice, sold] : TDoubleList{{price, 10}, {2 * price, 16}}) {
        Stu().FindSellOffer(Westland, gems)->Price = rivalPrice;
        EXPECT_EQ(Cdv().GetExpectedSales(100).GetValue(gems), -sold);
    }
}

TEST_F(Markets, OffersAreExpectedToSellWhenOthersHaveSeenThemAndSeeToTheirTrade) {
    Cdv().AILevel = PlayedBy::Human;
    const int gems = Mer("Gems");
    Merchandises.Edit(gems).AIStockpileCoeff = 1000; // they lack more than we offer
    for (TFaction* faction : *GameSim->Factions) faction->SetCapital(0);
    Orm().SetCapital(10'000);
    Cdv().SetResource(gems, 100);
    Cdv().ChangeResourceSold(Westland, gems, 20, MarketPrice, CapOffers::No);
    Cdv().UpdateBalance();
    using Infos = TEcoResourceInfos;
    const struct {
        int TurnsLeft, Ordered, Sold, SoldWhenTheyTrade;
    } cases[] = {{Infos::Lasting, 0, 0, 0},      {Infos::Lasting, 15, 15, 15}, {Infos::Lasting - 1, 0, 0, 20},
                 {Infos::Lasting - 2, 5, 5, 20}, {Infos::OnceUnseen, 0, 0, 0}, {Infos::Once, 0, 0, 20}};
    for (const auto& c : cases)
        for (const bool trade : {false, true}) {
            SCOPED_TRACE(Concat(c.TurnsLeft, " turns left, ", c.Ordered, " ordered, they trade: ", trade));
            SkipToTurnWhen(Orm(), trade);
            Cdv().FindSellOffer(Westland, gems)->SetTurnsLeft(c.TurnsLeft);
            Orm().Trade.BuyRequests->Clear();
            Orm().ChangeResourceBought(Westland, gems, c.Ordered, MarketPrice, ForceRequest::Yes);
            EXPECT_EQ(Cdv().GetExpectedSales(100).GetValue(gems), trade ? -c.SoldWhenTheyTrade : -c.Sold);
        }
}

TEST_F(Markets, AllThatOthersBuyIsPaidFromOnePurse) {
    Cdv().AILevel = PlayedBy::Human;
    const int gems = Mer("Gems"), gold = Mer("Gold"), price = Module.GetPrice(gems);
    SkipToTurnWhen(Orm(), true);
    for (TFaction* faction : *GameSim->Factions) faction->SetCapital(0);
    for (const int good : {gems, gold}) {
        Merchandises.Edit(good).AIStockpileCoeff = 1000;
        Cdv().SetResource(good, 100);
        Cdv().ChangeResourceSold(Westland, good, 20, price, CapOffers::No);
        Cdv().FindSellOffer(Westland, good)->SetTurnsLeft(TEcoResourceInfos::Lasting - 1);
    }
    Cdv().UpdateBalance();
    TCapitalPlans plans;
    const auto sold = [&](int good) {
        TEcoResources offers;
        offers.Merge(*Cdv().Trade.SellOffers, MergeEntries::No);
        LowerToForecastSales(Cdv(), offers, plans);
        return offers.SumQty(good);
    };
    const TTradeAreaInfo& market = *Module.GetTradeAreaByAreaUID(Westland);
    const auto countWanted = [&](int good) { return CountWantedByOthers(Cdv(), market, good, plans); };
    Orm().SetCapital(9999);
    const int forGems = 20 * price, forGold = 20 * Module.GetPrice(gold);
    const TDoubleList needs{{gems, 50}, {gold, 50}}, goldFirst{{gold, 50}, {gems, 50}};
    const struct {
        int Funds, Gems, Gold;
    } cases[] = {{0, 0, 0}, {forGems / 2, 10, 0}, {forGems, 20, 0}, {forGems + forGold / 2, 20, 10}, {9999, 20, 20}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Funds);
        plans[&Orm()] = {.ForTrade = c.Funds, .Needs = needs}; // the rest is kept
        EXPECT_EQ(sold(gems), c.Gems);
        EXPECT_EQ(sold(gold), c.Gold);
        EXPECT_EQ(countWanted(gold) > 0, c.Gold > 0) << "the gems take what they can pay";
    }

    plans[&Orm()] = {.ForTrade = forGold, .Needs = goldFirst};
    EXPECT_EQ(sold(gold), 20) << "what they need most is ordered first";
    EXPECT_EQ(sold(gems), 0);

    plans[&Orm()] = {.ForTrade = forGold, .ForWorks = 1, .Needs = needs};
    EXPECT_EQ(countWanted(gems), 0) << "they pay for all else first";
    Orm().SetCapital(forGold);
    Orm().ChangeResourceBought(Westland, gold, 20, MarketPrice, ForceRequest::Yes);
    EXPECT_EQ(sold(gold), 20) << "what is ordered comes first";
    EXPECT_EQ(sold(gems), 0);
    EXPECT_EQ(countWanted(gems), 0);
    EXPECT_TRUE(IsWantedByOthers(Cdv(), market, gems, plans)) << "but for the gold";

    Orm().Trade.BuyRequests->Clear();
    for (const int good : {gems, gold}) Orm().ChangeResourceBought(Westland, good, 20, MarketPrice, ForceRequest::Yes);
    EXPECT_EQ(sold(gold), 20) << "a market serves first what was offered last";
    EXPECT_EQ(sold(gems), 0);
    while (!FoundsWorksInTurn(Orm(), GameSim->CurrentTurn)) ++GameSim->CurrentTurn;
    EXPECT_EQ(sold(gold), 0) << "works are paid for before";

    SkipToTurnWhen(Orm(), true);
    Orm().Trade.BuyRequests->Clear();
    plans[&Orm()].Needs = {{gold, 50}};
    EXPECT_EQ(sold(gems), 0) << "they have plenty";
    EXPECT_GT(sold(gold), 0);
    EXPECT_GT(countWanted(gold), 0);
    DeclareWar("CDV", "ORM");
    EXPECT_EQ(sold(gold), 0);
    EXPECT_EQ(countWanted(gold), 0);
}

TEST_F(Markets, PricesFollowOfferAndRequest) {
    RollHigh();
    const struct {
        int Price, Demand, Supply, Coeff, NewPrice;
    } cases[] = {
        {20, 90, 100, 110, 22}, {20, 89, 100, 106, 21}, {20, 50, 100, 102, 20}, {20, 49, 100, 98, 19},
        {20, 0, 100, 90, 18},   {20, 3, 3, 103, 20},    {20, 500, 0, 100, 20},  {40, 100, 100, 105, 40},
        {40, 0, 100, 80, 32},   {11, 0, 100, 95, 11},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat("gems at ", c.Price, ", ", c.Demand, " wanted of ", c.Supply));
        Module.SetPrice(Mer("Gems"), c.Price);
        Resolve("Gems", c.Demand, c.Supply);
        EXPECT_EQ(Module.PriceCoeffs.GetValue(Mer("Gems")), c.Coeff);
        Module.UpdatePrices();
        EXPECT_EQ(Module.GetPrice(Mer("Gems")), c.NewPrice);
    }
}

TEST_F(Markets, WithoutPressureAPriceDriftsHome) {
    RollLow();
    Module.SetPrice(Mer("Gems"), 21);
    Module.ResetPriceCoeffs();
    Module.UpdatePrices();
    EXPECT_EQ(Module.GetPrice(Mer("Gems")), 20);
    EXPECT_EQ(CountMessages(Orm(), "strMerchPriceNominal"), 1);
}

TEST_F(Markets, SavingTenTimesChangesNoPriceAndNoStock) {
    Module.SetPrice(Mer("Wool"), 5);
    Cdv().ChangeResourceBought(Heartland, Mer("Wool"), 12, 10, ForceRequest::No);
    Cdv().FindBuyRequest(Heartland, Mer("Wool"))->PriceMarkup = true;
    Cdv().ChangeResourceSold(Westland, Mer("Steel"), 30, MarketPrice, CapOffers::Yes);
    const TDoubleList stocks = Cdv().Economy.Stocks;

    for (int round = 0; round < 10; ++round) SaveAndLoad();

    EXPECT_EQ(Module.GetPrice(Mer("Wool")), 5);
    EXPECT_EQ(Cdv().Economy.Stocks, stocks);
    EXPECT_EQ(Cdv().Trade.BuyRequests->Serialize(),
              Concat(Mer("Wool"), "|12|", Heartland, '|', Cdv().UID, "|10|1|9999|PH1|PH2|PH3&"));
    EXPECT_EQ(Cdv().FindBuyRequest(Heartland, Mer("Wool"))->GetEffectivePrice(), 12);
    EXPECT_EQ(Cdv().FindSellOffer(Westland, Mer("Steel"))->Price, 8);
}

TEST_F(Markets, OffersAndRequestsKeepToWhatThereIs) {
    EXPECT_FALSE(Cdv().ChangeResourceBought(Isles, Mer("Coal"), 5, MarketPrice, ForceRequest::No));
    Orm().SetCoal(8);
    Orm().ChangeResourceSold(Heartland, Mer("Coal"), 50, MarketPrice, CapOffers::Yes);
    EXPECT_EQ(Orm().GetSellOffersTotal(Mer("Coal")), 8);

    Cdv().ChangeResourceBought(Heartland, Mer("Coal"), 20, MarketPrice, ForceRequest::No);
    Cdv().ChangeResourceBought(Heartland, Mer("Wool"), 20, MarketPrice, ForceRequest::No);
    Cdv().UpdateMarketOffers(CapOffers::No, RefreshPrices::Yes, CountDown::Yes);
    ASSERT_EQ(Cdv().Trade.BuyRequests->Count(), 1);
    EXPECT_EQ(Cdv().GetBuyRequestsTotal(Mer("Coal")), 8);
    EXPECT_EQ(CountMessages(Cdv(), "strAbortBuyRequest"), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strLowerBuyRequest"), 1);

    Cdv().ChangeResourceBought(Heartland, Mer("Coal"), -50, MarketPrice, ForceRequest::No);
    EXPECT_TRUE(Cdv().Trade.BuyRequests->IsEmpty());

    Orm().SetCoal(0);
    Orm().UpdateMarketOffers(CapOffers::Yes, RefreshPrices::Yes, CountDown::No);
    EXPECT_TRUE(Orm().Trade.SellOffers->IsEmpty());
    EXPECT_EQ(CountMessages(Orm(), "strWithdrawnSellOffer"), 1);
}

TEST_F(Markets, WithItsCapitalANationLosesItsDealsAndReadsSo) {
    Orm().SetCoal(8);
    Orm().ChangeResourceSold(Heartland, Mer("Coal"), 8, MarketPrice, CapOffers::No);
    Cdv().ChangeResourceBought(Heartland, Mer("Coal"), 5, MarketPrice, ForceRequest::No);
    Cdv().Territory.CapitalRegion = nullptr;
    for (int month = 0; month < 2; ++month) Cdv().UpdateMarketOffers(CapOffers::No, RefreshPrices::Yes, CountDown::Yes);
    EXPECT_TRUE(Cdv().Trade.BuyRequests->IsEmpty());
    EXPECT_EQ(CountMessages(Cdv(), "strDealsEndWithCapital"), 1)
        << "where nothing was ordered there is nothing to tell";
}

TEST_F(Markets, ASellerFavoursFriendsTreatiesAndMarkups) {
    Cdv().ChangeResourceBought(Heartland, Mer("Coal"), 5, MarketPrice, ForceRequest::No);
    TEcoResourceInfos& request = *Cdv().FindBuyRequest(Heartland, Mer("Coal"));
    request.PriceMarkup = true;
    Sign(Cdv(), Orm(), "CommercialTreaty");
    Orm().AlterRelationship(Cdv(), 40, RelationChange::Set);
    Orm().SetTransportTax(0);
    Orm().SetBuyerWeights(Cdv().ListBuyRequestsInArea(Heartland), *Module.GetTradeAreaByAreaUID(Heartland));
    EXPECT_EQ(request.Weight, 100 + 100 + 20 + 50);
}

TEST_F(Markets, TheForecastCountsWhatAHigherBidCosts) {
    GiveEverybodyPlenty(Mer("Wool"));
    Orm().ChangeResourceSold(Heartland, Mer("Wool"), 10, MarketPrice, CapOffers::No);
    Cdv().ChangeResourceBought(Heartland, Mer("Wool"), 10, MarketPrice, ForceRequest::No);
    for (const auto& [price, high, cost] : {std::tuple(8, false, 80), {8, true, 100}, {4, true, 50}}) {
        Module.SetPrice(Mer("Wool"), price);
        Cdv().FindBuyRequest(Heartland, Mer("Wool"))->PriceMarkup = high;
        EXPECT_EQ(Cdv().GetExpectedPurchases(100), (TDoubleList{{Mer("Wool"), 10}, {Mer("Capital"), -cost}}));
    }
}

TEST_F(Markets, ForecastPurchasesAreWhatOthersLeaveOrAFairShare) {
    GiveEverybodyPlenty(Mer("Wool"));
    Orm().ChangeResourceSold(Heartland, Mer("Wool"), 12, MarketPrice, CapOffers::No);
    Cdv().ChangeResourceBought(Heartland, Mer("Wool"), 10, MarketPrice, ForceRequest::No);
    const auto expected = [] { return Cdv().GetExpectedPurchases(100).GetValue(Mer("Wool")); };
    EXPECT_EQ(expected(), 10);
    {
        const ScopedValue lost(Orm().Territory.CapitalRegion, nullptr);
        EXPECT_EQ(expected(), 0) << "the host lets no nation sell without its capital";
    }
    Stu().ChangeResourceBought(Heartland, Mer("Wool"), 4, MarketPrice, ForceRequest::Yes);
    EXPECT_EQ(expected(), 12 - 4);
    Stu().ChangeResourceBought(Heartland, Mer("Wool"), 7, MarketPrice, ForceRequest::Yes);
    EXPECT_EQ(expected(), 12 / 2) << "the sellers draw lots";
    Cdv().FindBuyRequest(Heartland, Mer("Wool"))->PriceMarkup = true;
    EXPECT_EQ(expected(), 12 * 2 / 3) << "a higher bid wins more often";
}

TEST_F(Markets, AutomaticTradeBuysAThirdOfTheShortfallWhereItMay) {
    // An economic base of 106 wants 106 wool, and keeps 159 steel.
    Cdv().Economy.ResourceLevels = {{Mer("Capital"), 3}, {Mer("Wool"), 1}, {Mer("Steel"), 6}};
    const TResourceNeeds wishes = Cdv().IdentifyResourcesNeeds(1, TradeableOnly::Yes, RecalcLevels::No);
    EXPECT_EQ(wishes.Needs, (TDoubleList{{Mer("Wool"), 35}}));
    EXPECT_EQ(wishes.Surplus, (TDoubleList{{Mer("Steel"), 280}}));

    for (TFaction* seller : {&Orm(), &Stu()}) {
        seller->SetResource(Mer("Wool"), 12);
        seller->SellSurplus(Mer("Wool"), 12, EcoLog::None);
    }
    EXPECT_EQ(Cdv().AddNewTrades(Mer("Wool"), 35, EcoLog::AI), 12);
    EXPECT_EQ(Cdv().GetBuyRequestsTotal(Mer("Wool")), 12);
    EXPECT_EQ(Cdv().ReduceBuyTransactions(Mer("Wool"), 5), 0);
    EXPECT_EQ(Cdv().ReduceBuyTransactions(Mer("Wool"), 10), 3);
}

TEST_F(Markets, HarborsMoveTheBlockadeWithinItsBounds) {
    Cdv().Trade.BlockadeZones = {{Rgn("WesternShore"), 1}};
    for (const auto& [closedHarbor, percent] : TDoubleList{{30, 20}, {130, 95}, {5, 0}}) {
        Cdv().Trade.HarborOpenMods = {{Rgn("Crownharbour"), -10}, {Rgn("Mistmoor"), 50}};
        Cdv().Trade.HarborBlockedMods = {{Rgn("Mistmoor"), closedHarbor}, {Rgn("Crownharbour"), 50}};
        Cdv().CalcBlockadePerc();
        EXPECT_EQ(Cdv().Trade.BlockadePercent, percent);
    }
}
