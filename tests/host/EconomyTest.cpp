// The economy's turn: production, trade, the people's purchases, taxes, upkeep, options and crises.
#include "Campaign.h"

#include "factions/UFactionHistory.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UPopRelease.h"
#include "factions/economy/UStockArrival.h"
#include "factions/messages/UGameEvent.h"
#include "rules/UMerchandise.h"

namespace {

class Treasury : public Campaign {
protected:
    Treasury() {
        Cdv.AddFacModGroup(Id("fmdTaxes"), Recalc::No);
        Cdv.AddFacModGroup(Id("fmdSociety"), Recalc::Yes);
        for (TFaction* faction : *GameSim->Factions) faction->CalcTradeAreas();
    }

    static int Mer(std::string_view name) { return Id(Concat("mer", name)); }
    static bool ProduceAndTrade() { return Host().CheckStructureProductions() && Host().CheckResourcesTransactions(); }

    void OfferAndRequest(int offered, int requested) {
        Cdv.ChangeResourceSold(Westland, Mer("Steel"), offered, MarketPrice, CapOffers::No);
        if (requested > 0)
            ASSERT_TRUE(Orm.ChangeResourceBought(Westland, Mer("Steel"), requested, MarketPrice, ForceRequest::No));
    }

    void Request(TFaction& faction, int uid, TActorPoolRec pool) {
        pool.MaxUse = 1;
        faction.SetActorPool(uid, pool);
        TComplexActor request;
        request.Count = 1;
        faction.ChangeComplexActorBuilt(uid, request);
    }

    TFaction &Cdv = Nation("CDV"), &Orm = Nation("ORM"), &Mrv = Nation("MRV");
    const int Westland = Id("areaWestland");
};

} // namespace

TEST_F(Treasury, AMineAndAFactoryChangeTheStocksByTheirInputsAndOutputsAndNothingElse) {
    Build("CDV", Rgn("Ironcrest"), "City", 6);
    Record(Rgn("Ironcrest")).ResourcesFound.SetValue(Mer("Iron"), 1);
    TStructure* sites[] = {&Build("CDV", Rgn("Ironcrest"), "IronMine"), &Build("CDV", Rgn("Crownharbour"), "Factory")};
    for (TStructure* site : sites) site->UpdateActiveState(Activate::Yes);
    Cdv.CalcTradeAreas();

    TDoubleList expected = Cdv.Economy.Stocks;
    for (const TStructure* site : sites) {
        ASSERT_TRUE(site->HasInputs() && site->HasOutputs());
        AddAmounts(expected, site->BuildInputList(), -1);
        AddAmounts(expected, site->BuildOutputList());
    }
    ASSERT_TRUE(ProduceAndTrade());
    for (const TMerchandise* merchandise : Merchandises)
        EXPECT_EQ(Cdv.GetResource(merchandise->UID), expected.GetValue(merchandise->UID)) << merchandise->Name;
    EXPECT_GT(Cdv.GetResource(Mer("Iron")), 0);
    EXPECT_EQ(Orm.GetSteel(), 1000);
}

// Steel costs 8.
TEST_F(Treasury, ADealMovesGoodsOneWayAndCapitalTheOtherAndDemandRaisesThePrice) {
    Roll({1}); // 8.8 is rounded up
    OfferAndRequest(60, 60);
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Cdv.GetSteel(), 940);
    EXPECT_EQ(Orm.GetSteel(), 1060);
    EXPECT_EQ(Cdv.GetCapital(), 1480);
    EXPECT_EQ(Orm.GetCapital(), 520);
    EXPECT_EQ(CountMessages("ORM", MessageType::ResourcesBought), 3);
    EXPECT_EQ(Cdv.GetSellOffersTotal(Mer("Steel")), 60) << "the offer stands";
    EXPECT_EQ(GameSim->Economy->GetPrice(Mer("Steel")), 9);
}

// Others see a new offer only when its first turn is over.
TEST_F(Treasury, AnOfferForOneTurnStandsUntilOthersHaveSeenIt) {
    const struct {
        int Before, After; // what others bid for in each turn
        int Left, Sold;
    } cases[] = {{0, 100, 100, 100}, {0, 0, 100, 0}, {20, 100, 80, 100}, {100, 100, 0, 100}};
    const int steel = Mer("Steel");
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat("bids for ", c.Before, ", then for ", c.After));
        Cdv.SetResource(steel, 1000);
        Orm.SetCapital(100'000);
        OfferAndRequest(100, c.Before);
        Cdv.FindSellOffer(Westland, steel)->SetTurnsLeft(TEcoResourceInfos::OnceUnseen);
        ASSERT_TRUE(ProduceAndTrade());
        EXPECT_EQ(Cdv.GetSellOffersTotal(steel), c.Left);
        Orm.Trade.BuyRequests->Clear();
        if (c.After > 0) Orm.ChangeResourceBought(Westland, steel, c.After, MarketPrice, ForceRequest::Yes);
        ASSERT_TRUE(ProduceAndTrade());
        EXPECT_EQ(1000 - Cdv.GetSteel(), c.Sold);
        EXPECT_EQ(Cdv.GetSellOffersTotal(steel), 0);
        Orm.Trade.BuyRequests->Clear();
    }
}

TEST_F(Treasury, WorksStandIdleOnlyWhenMoreIsSoldThanTheyCanSpare) {
    const int iron = Mer("Iron");
    Build("CDV", Rgn("Ironcrest"), "City", 6);
    Record(Rgn("Ironcrest")).ResourcesFound.SetValue(iron, 1);
    TStructure &mine = Build("CDV", Rgn("Ironcrest"), "IronMine", 5),
               &mill = Build("CDV", Rgn("Crownharbour"), "Steelworks", 5);
    for (TStructure* site : {&mine, &mill}) site->UpdateActiveState(Activate::Yes);
    Cdv.CalcTradeAreas();
    const struct {
        int Turns, TooMuch;
        bool Works;
    } cases[] = {{1, 0, true},
                 {1, 1, false},
                 {TEcoResourceInfos::Lasting, 0, true},
                 {TEcoResourceInfos::Lasting, 1, false},
                 {TEcoResourceInfos::Lasting, 3, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat("offered for ", c.Turns, " turns, ", c.TooMuch, " too much"));
        Cdv.SetResource(iron, 10);
        Orm.SetCapital(100'000);
        Cdv.UpdateBalance();
        const TSpareGoods spare = ListSpareGoods(Cdv);
        const int sold = (c.Turns == 1 ? spare.Once.GetValue(iron) : spare.GetEachTurn(iron)) + c.TooMuch;
        EXPECT_GT(sold, 1);
        Cdv.ChangeResourceSold(Westland, iron, sold, MarketPrice, CapOffers::No);
        Cdv.FindSellOffer(Westland, iron)->SetTurnsLeft(c.Turns);
        Orm.ChangeResourceBought(Westland, iron, sold, MarketPrice, ForceRequest::Yes);
        int idleIn = 0;
        for (int turn = 0; turn < 15; ++turn) {
            ASSERT_TRUE(Host().CheckIntrinsicProduction() && ProduceAndTrade());
            if (idleIn == 0 && !mill.IsSupplied()) idleIn = turn;
        }
        EXPECT_EQ(idleIn == 0, c.Works);
        const int foretold = spare.CountTurnsUntilShort(iron, sold);
        EXPECT_EQ(idleIn, c.Turns == 1 && foretold > 1 ? 0 : foretold) << "they go short later if it is sold again";
        Cdv.Trade.SellOffers->Clear();
        Orm.Trade.BuyRequests->Clear();
    }
}

TEST_F(Treasury, WhatNobodyWantsComesBackAndGetsCheaper) {
    Roll({100}); // 7.2 is rounded down
    OfferAndRequest(100, 0);
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Cdv.GetSteel(), 1000);
    EXPECT_EQ(GameSim->Economy->GetPrice(Mer("Steel")), 7);
}

TEST_F(Treasury, WithoutCommerceNothingIsTradedAndNoStockIsLost) {
    OfferAndRequest(60, 60);
    rulCommerceMode = RuleMode::None;
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Cdv.GetSteel(), 1000);
    EXPECT_EQ(Orm.GetSteel(), 1000);
}

TEST_F(Treasury, NobodyBuysWhatHeCannotPayFor) {
    OfferAndRequest(60, 60);
    Orm.SetCapital(399);
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Orm.GetSteel(), 1025);
    EXPECT_EQ(Orm.GetCapital(), 199);
    const auto isTold = [](const TFaction& nation, std::string_view text) {
        return AnyWhere(*nation.Events, [&](const TGameEvent& news) { return news.GetDisplayText() == text; });
    };
    EXPECT_TRUE(isTold(Orm, "In Westland we lacked the capital to buy Steel (35)."));
    EXPECT_EQ(CountMessages("CDV", "strUnpaidSellOffer"), 0) << "some was sold";
    Orm.SetCapital(199); // enough for 24
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_TRUE(isTold(Cdv, "In Westland others would buy our Steel, but lack the capital for 25 of it."));
    for (int turn = 0; turn < TurnsPerYear; ++turn) {
        Cdv.Events->Clear();
        ASSERT_TRUE(ProduceAndTrade());
    }
    EXPECT_EQ(CountMessages("CDV", "strUnpaidSellOffer"), 0) << "he knows it by now";
}

TEST_F(Treasury, NobodyBuysFromHisEnemiesAndIsToldWhy) {
    OfferAndRequest(20, 20);
    DeclareWar("ORM", "CDV");
    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Orm.GetSteel(), 1000);
    EXPECT_EQ(CountMessages("ORM", "strHostileBuyRequest"), 1);
}

TEST_F(Treasury, AnOrdersFileTradesOnlyInItsOwnNameAndAtTheMarketPrice) {
    // Caldrevin offers its steel twice, and orders it in Ormen's name at a price of its own choosing.
    const TEcoResourceInfos steel{
        .MerchUID = Mer("Steel"), .Qty = 20, .AreaUID = Westland, .FactionUID = Orm.UID, .Price = 40};
    TEcoResources& offers = *Cdv.Trade.SellOffers;
    offers.Add(steel);
    offers.Add(steel);
    offers.Add(steel)->MerchUID = Mer("Prestige");
    offers.Add(steel)->MerchUID = 9999;
    Cdv.Trade.BuyRequests->Add(steel);
    Host().ReadOrdersFiles();
    Cdv.TakeOverOrderSlots(*Host().RequestFactions->GetFactionByUID(Cdv.UID));
    ASSERT_EQ(Cdv.Trade.SellOffers->Count(), 1);

    ASSERT_TRUE(ProduceAndTrade());
    EXPECT_EQ(Orm.GetCapital(), 1000);
    EXPECT_EQ(Orm.GetSteel(), 1000);
    EXPECT_EQ(Cdv.GetSteel(), 1000);
}

TEST_F(Treasury, ThePeopleBuyNoMoreThanThereIsAndTheSaleIsTaxed) {
    Record(Millbend).Pop[SocialClass::Aristos] = 2000;
    Cdv.SetCorpTax(25);
    Cdv.SetExciseTax(20);
    Cdv.SetTariffTax(1); // too little to bring anything
    Cdv.Economy.TurnStartStocks = {{Mer("Grain"), 1000}, {Mer("Gems"), 1000}, {Mer("Fish"), 1000}};
    Cdv.SetResource(Mer("Grain"), 2);
    Cdv.SetResource(Mer("Gems"), 1);
    ASSERT_TRUE(Host().CheckNational_Colonial_Markets());
    EXPECT_EQ(Cdv.GetResource(Mer("Grain")) + Cdv.GetResource(Mer("Gems")), 0);
    // Grain for 4 and gems for 20: a quarter of 24 and a fifth of 20 are taxes; 3 and 20 - 5 - 3 are left.
    EXPECT_EQ(Cdv.GetMoney(), 1000 + 6 + 4);
    EXPECT_EQ(Cdv.GetCapital(), 1000 + 3 + 12);
    EXPECT_EQ(CountMessages("CDV", MessageType::NationalMarketResult), 1);
    EXPECT_EQ(CountMessages("ORM", MessageType::NationalMarketResult), 0);
}

TEST_F(Treasury, TheTaxesOnSalesAreForetoldAsTheMarketPaysThem) {
    Record(Millbend).Pop[SocialClass::Aristos] = 9000;
    Cdv.SetCorpTax(25);
    Cdv.SetExciseTax(20);
    const auto booked = [this](int stat) { return Cdv.History->GetOverTurnsData(stat, GameSim->CurrentTurn); };
    for (int stock = 20; stock < 60; stock += 5) {
        SCOPED_TRACE(stock);
        ++GameSim->CurrentTurn;
        for (const char* good : {"Grain", "Gems"}) Cdv.SetResource(Mer(good), stock);
        Cdv.Economy.TurnStartStocks = Cdv.Economy.Stocks;
        Cdv.CalcPopNeeds();
        ForecastMarkets(Cdv);
        Cdv.GetOverallBalance({.Revenue = true, .CostSide = true});
        const TBalanceDetails foretold = *Cdv.Economy.BalanceDetails;
        ASSERT_TRUE(Host().CheckNational_Colonial_Markets());
        EXPECT_GT(foretold.CorporateTax, 0);
        EXPECT_EQ(foretold.CorporateTax + foretold.ExciseTax + foretold.TariffTax, booked(Stat::NationalMarketTaxes));
        EXPECT_EQ(foretold.PurchasesTotal, booked(Stat::NationalMarketMoney));
    }
}

TEST_F(Treasury, ForeignersWorksAreTaxedApartFromTheMarketAndOnlyWhenTheyProduce) {
    Roll({100}); // nobody protests
    Cdv.SetCorpTax(25);
    Cdv.SetExciseTax(0);
    Cdv.SetTariffTax(0);
    Cdv.Economy.TurnStartStocks = {{Mer("Grain"), 1000}};
    TStructure& factory = Build("ORM", Millbend, "Factory");
    const int output = GameSim->Economy->GetListValue(factory.BuildOutputList());
    ASSERT_GT(output, 0);
    for (const Activate state : {Activate::No, Activate::Yes}) {
        factory.UpdateActiveState(state);
        Cdv.SetResource(Mer("Grain"), 4);
        Cdv.SetMoney(0);
        Cdv.Events->Clear();
        ASSERT_TRUE(Host().CheckNational_Colonial_Markets());
        EXPECT_EQ(Cdv.GetMoney(), 2 + (state == Activate::Yes ? Round(output / 4.0) : 0));
        const auto isMarket = [](TGameEvent* message) { return message->Title == "strNationalMarketTaxesResult"; };
        EXPECT_THAT(Need(FirstWhere(*Cdv.Events, isMarket), "message").GetDisplayText(),
                    testing::EndsWith("paid its taxes. Corporate tax: 2. In all: 2."));
    }
}

TEST_F(Treasury, TheCensusTaxComesInOnTaxTurns) {
    // 13 regions of 400 * 15 + 100 * 20 + 40 * 60 + 10 * 150 + 2 * 200 thousandths, at 20 %.
    const struct {
        int Frequency, Turn, Revenue;
    } cases[] = {{3, 1, 32}, {3, 2, 0}, {3, 4, 32}, {1, 2, 32}, {0, 1, 0}};
    Cdv.SetPopTax(20);
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat("every ", c.Frequency, ", turn ", c.Turn));
        popTaxesContFrequency = c.Frequency;
        GameSim->CurrentTurn = c.Turn;
        Cdv.SetMoney(0);
        ASSERT_TRUE(Host().CheckOthersTaxes());
        EXPECT_EQ(Cdv.GetMoney(), c.Revenue);
        EXPECT_EQ(Cdv.Economy.OtherTaxes[0], c.Revenue);
    }
}

TEST_F(Treasury, ThePeopleLikeLightTaxesAndResentHeavyOnes) {
    Roll({1}); // fractions are rounded away from 0
    popTaxesContFrequency = 1;
    for (const bool heavy : {false, true}) {
        Cdv.SetPopTax(heavy ? Cdv.GetMaxPopTax() : 0);
        Cdv.SetExciseTax(heavy ? Cdv.GetMaxExciseTax() : 0);
        Record(Grainheart).Contentment = 55;
        ASSERT_TRUE(Host().CheckOthersTaxes());
        EXPECT_EQ(Record(Grainheart).Contentment, heavy ? 54 : 56);
    }
}

TEST_F(Treasury, UnpaidTroopsLoseCohesion) {
    rulUnitMaintainance = 1;
    milMilitaryUnitUpkeepGobalCoeffH = 2000;
    const TGroup& army = Raise("CDV", Millbend, {"LineBrigade", "LineBrigade", "LineBrigade"});
    const TUnitUpkeep due = Cdv.GetUnitUpkeep();
    ASSERT_GE(due.Money, 10);
    Cdv.SetMoney(due.Money);

    ASSERT_TRUE(Host().CalcUpkeepCosts());
    EXPECT_EQ(Cdv.GetMoney(), 0);
    EXPECT_EQ(Cdv.GetConscripts(), 1000 - due.Conscripts);
    EXPECT_EQ(CountMessages("CDV", "strUnitsNotEnoughUpkeep"), 0);

    const int cohesion = army.GetAverageCohesion();
    Cdv.SetMfg(0);
    Cdv.SetConscripts(due.Conscripts);
    Cdv.SetOfficers(due.Officers);
    ASSERT_TRUE(Host().CalcUpkeepCosts());
    EXPECT_EQ(Cdv.History->GetOverTurnsData(Stat::MoneyUpkeep, GameSim->CurrentTurn), -due.Money)
        << "the second time there was nothing to pay with";
    EXPECT_LT(army.GetAverageCohesion(), cohesion);
    EXPECT_EQ(army.GetTotalHits(), 240);
    EXPECT_EQ(CountMessages("CDV", "strUnitsNotEnoughUpkeep"), 1);

    Cdv.Events->Clear();
    const int shaken = army.GetAverageCohesion();
    Cdv.SetMoney(due.Money - 1);
    Cdv.SetMfg(due.Goods);
    Cdv.SetConscripts(due.Conscripts);
    Cdv.SetOfficers(due.Officers);
    ASSERT_TRUE(Host().CalcUpkeepCosts());
    EXPECT_EQ(army.GetAverageCohesion(), shaken);
    const TGameEvent* news =
        FirstWhere(*Cdv.Events, [](const TGameEvent& message) { return message.Title == "strUnitsNotEnoughUpkeep"; });
    ASSERT_TRUE(news);
    EXPECT_EQ(news->Arg1, "0") << "nobody suffers for want of a crown";
}

TEST_F(Treasury, TheForecastTakesOffWhatTheTroopsAreThenPaid) {
    rulUnitMaintainance = 1;
    milMilitaryUnitUpkeepGobalCoeffH = 2000;
    GameSim->CurrentTurn = 6;
    Raise("CDV", Millbend, {"LineBrigade", "LineBrigade", "LineBrigade"});
    for (const int period : {0, 1, 3, 4}) {
        SCOPED_TRACE(period);
        milMilitaryUnitUpkeepFrequency = period;
        Cdv.SetMoney(10000);
        Cdv.GetOverallBalance({.Revenue = true});
        ASSERT_TRUE(Host().CalcUpkeepCosts());
        EXPECT_EQ(Cdv.GetMoney() - 10000, Cdv.Economy.BalanceDetails->UpkeepMoney);
    }
}

TEST_F(Treasury, MissingFuelIsPaidWithCapitalThenMoneyThenPrestige) {
    rulUnitMaintainance = rulPowerUsage = 1;
    for (int region = Rgn("Gullspire"); region <= Rgn("Straitguard"); ++region)
        Record(region).TransportLvl = Transport::Rail;
    Cdv.ResetPrecalcData();
    const int need = Cdv.GetAllPowerUsage();
    ASSERT_GT(need, 0);
    const struct {
        int Coal, Capital, Money, CapitalLeft, MoneyLeft, VP;
    } cases[] = {
        {need, 9, 9, 9, 9, 100}, {need - 1, 9, 9, 4, 9, 100}, {need - 1, 4, 9, 0, 4, 100}, {need - 1, 0, 0, 0, 0, 50}};
    for (const auto& c : cases) {
        Cdv.SetCoal(c.Coal);
        Cdv.SetCapital(c.Capital);
        Cdv.SetMoney(c.Money);
        ASSERT_TRUE(Host().CheckPowerConsumption());
        EXPECT_EQ((std::array{Cdv.GetCoal(), Cdv.GetCapital(), Cdv.GetMoney(), Cdv.GetVP()}),
                  (std::array{0, c.CapitalLeft, c.MoneyLeft, c.VP}));
    }
}

TEST_F(Treasury, MerchantsBringMoneyUnderTheSimpleEconomy) {
    rulEconomyMode = RuleMode::Simple;
    omwRunnerMoneyCoeff = 300;
    const int sea = Rgn("WesternTradeSea");
    Cdv.Trade.CommerceZones = {{sea, 100}};
    const int ships = Raise("CDV", sea, {"Merchantmen"}).GetSubUnitCount();
    ASSERT_TRUE(Host().CheckOMBIncome());
    EXPECT_EQ(Cdv.GetMoney(), 1000 + 3 * ships);
}

// Caldrevin has 12 levels of cities and a morale of 100.
TEST_F(Treasury, ADraftTakesAsManyAsCanBePaidOnceUntilItIsRenewed) {
    TActorPoolRec draft;
    draft.Cost = {.Money = 10, .Morale = 2};
    draft.Param1 = 100;
    draft.ResetFreq = 4;
    Request(Cdv, Actor::FirstDraft, draft);
    Cdv.SetMoney(155);
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Cdv.GetConscripts(), 1015);
    EXPECT_EQ(Cdv.GetMoney(), 5);
    EXPECT_EQ(Cdv.GetMorale(), 98);
    EXPECT_EQ(Cdv.GetComplexActor(Actor::FirstDraft).Active, 1);

    Cdv.SetMoney(1000);
    GameSim->CurrentTurn = 4;
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Cdv.GetMoney(), 1000);
    EXPECT_TRUE(Cdv.IsActorRequested(Actor::FirstDraft)) << "it is on offer again";
}

TEST_F(Treasury, TheNewsOfAFreeDraftTellNoPrice) {
    for (const int price : {0, 1}) {
        TActorPoolRec draft;
        draft.Cost.Money = price;
        draft.Param1 = 100;
        draft.MsgString = "strActDraftDone";
        draft.SParam1 = "strActDraftFree";
        Request(Cdv, Actor::FirstDraft + price, draft);
    }
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(CountMessages("CDV", "strActDraftFree"), 1);
    EXPECT_EQ(CountMessages("CDV", "strActDraftDone"), 1);
}

TEST_F(Treasury, BondsCostMoraleAndLeaveNoInflation) {
    TActorPoolRec bonds;
    bonds.Cost = {.Inflation = 3, .Morale = 2, .VP = 5};
    bonds.Param1 = 1;
    bonds.Param2 = 500;
    Request(Cdv, Actor::Bonds, bonds);
    Request(Cdv, Actor::FirstMoveCapital, {.Cost = {.Money = 100}}); // there is no other objective to move it to
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Cdv.GetMoney(), 1000 + 5 * (12 + Cdv.CalcVPAccrual()));
    EXPECT_EQ(Cdv.History->GetOverTurnsData(Stat::MoneyActorOptions, GameSim->CurrentTurn), Cdv.GetMoney() - 1000);
    EXPECT_EQ(Cdv.GetMorale(), 98);
    EXPECT_EQ(Cdv.GetVP(), 95);
    EXPECT_EQ(Cdv.GetInflation(), 0);
    EXPECT_EQ(Cdv.GetComplexActor(Actor::FirstMoveCapital).Count, 0);
}

TEST_F(Treasury, ReinforcementsAreRaisedAsFarAsThePoolGoes) {
    const int brigade = Id("uniLineBrigade");
    Cdv.SetObjective(Millbend, 5);
    Cdv.SetForcePool(brigade, 3);
    const int room = Cdv.GetForcePoolAvailable(brigade);
    ASSERT_GT(room, 1);
    Cdv.ChangeActorCount(brigade, room + 2);
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Cdv.GetUnitDefCounts(brigade), room);
    EXPECT_EQ(CountWhere(Cdv.GetAllUnits(), &TUnit::HasMarkedElement), room);
    EXPECT_LT(Cdv.GetMoney(), 1000);
    EXPECT_EQ(Cdv.GetActorCount(brigade), 0);
}

TEST_F(Treasury, WhatCannotBePaidIsNews) {
    const int brigade = Id("uniLineBrigade");
    Cdv.SetObjective(Millbend, 5);
    Cdv.SetForcePool(brigade, 3);
    Cdv.ChangeActorCount(brigade, 2);
    Request(Cdv, Actor::FirstMinorityPolicy, {.Cost = {.Money = 1}, .Title = "Schools for all"});
    TComplexActor investment;
    investment.SubType = Concat(Westland);
    investment.Count = 1;
    Cdv.ChangeComplexActorBuilt(Actor::AreaInvestment, investment);
    Cdv.SetMoney(0);
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(CountMessages("CDV", "strOrderUnpaid"), 3);
}

TEST_F(Treasury, PrisonersGoHomeOnlyWhenBothSidesAgree) {
    Cdv.AddPrisonersOf("MRV", 40);
    Request(Cdv, Actor::ExchangePrisoners, {.ResetFreq = 1, .Param1 = 25});
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Mrv.GetConscripts(), 1000);
    EXPECT_EQ(CountMessages("CDV", "strActPrisonersKept"), 1);

    for (TFaction* side : {&Cdv, &Mrv}) Request(*side, Actor::ExchangePrisoners, {.Param1 = 25});
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(CountMessages("CDV", "strActPrisonersKept"), 1) << "the second time they agreed";
    EXPECT_EQ(Mrv.GetConscripts(), 1010);
    EXPECT_EQ(Cdv.GetPrisonersOf("MRV"), 30);
}

TEST_F(Treasury, ACrisisBreaksOutSpreadsAndEnds) {
    auto passTurn = [](int turn, std::deque<int> dice) {
        GameSim->CurrentTurn = turn;
        Roll(std::move(dice));
        ASSERT_TRUE(Host().CheckForInternalCrisis());
    };
    iceAvgCapitalStart = 200;
    Cdv.SetInflation(10);
    Orm.SetCapital(300);
    Orm.SetInflation(100);

    passTurn(71, {1});
    EXPECT_EQ(Cdv.Economy.EconomicCrisis, 0);

    passTurn(72, {1, GameSim->Factions->IndexOf(&Cdv) + 1, 100});
    EXPECT_EQ(Cdv.Economy.EconomicCrisis, 72);
    EXPECT_EQ((std::array{Cdv.GetCapital(), Cdv.GetInflation(), Cdv.GetVP(), Cdv.GetMorale()}),
              (std::array{900, 30, 0, 95}));
    EXPECT_EQ(Cdv.Events->Get(1)->GetDisplayText(),
              "The crisis has hit us. Private capital lost: 100. Victory points lost: 100. Morale lost: 5.");
    EXPECT_EQ(Orm.Economy.EconomicCrisis, 0);

    passTurn(73, {100});
    EXPECT_EQ(Orm.Economy.EconomicCrisis, 73);
    EXPECT_EQ(Orm.GetCapital(), 150);

    passTurn(83, {1});
    EXPECT_EQ(Cdv.GetCapital(), 810);

    passTurn(84, {1});
    EXPECT_EQ(Cdv.Economy.EconomicCrisis, -72);
    EXPECT_EQ(Orm.Economy.EconomicCrisis, 0);
    EXPECT_EQ(Orm.GetCapital(), 135 + 250);
}

TEST_F(Treasury, ReplacementsAreBoughtUpToWhatTheArmyCanUse) {
    Raise("CDV", Millbend, {"LineBrigade", "LineBrigade"});
    Cdv.CalcReplacements();
    const int room = Cdv.GetRemplNumber("CMN", Family::LineInfantry, ReplacementList::Maxima);
    ASSERT_GT(room, 0);
    TComplexActor request;
    request.SubType = "CMN";
    request.SubKey = Concat(int{Family::LineInfantry});
    request.Count = room + 1;
    Cdv.ChangeComplexActorBuilt(Actor::Replacements, request);
    const TCosts price = Cdv.GetReplacementCost("CMN", Family::LineInfantry);

    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(Cdv.GetRemplNumber("CMN", Family::LineInfantry, ReplacementList::Current), room);
    EXPECT_EQ(Cdv.GetMoney(), 1000 - room * price.Money);
    ASSERT_GT(price.WSU, 0);
    EXPECT_EQ(Cdv.History->GetOverTurnsData(Stat::WSUReplacements, GameSim->CurrentTurn), -room * price.WSU);
}

TEST_F(Treasury, AnInvestmentImprovesEachCityOnce) {
    TComplexActor request;
    request.SubType = Concat(Westland);
    request.Count = 3;
    Cdv.ChangeComplexActorBuilt(Actor::AreaInvestment, request);
    Roll({1});
    ASSERT_TRUE(Host().CheckGameActorsTransaction());
    EXPECT_EQ(MaxOver(*GameSim->Regions, [](TRegionCmn* region) { return region->SupplyProd; }), 25);
    EXPECT_LT(Cdv.GetMoney(), 1000);
}
