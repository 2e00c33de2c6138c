// Production, the population's purchases, taxes, and the balance that sums them up.
#include "Nations.h"

#include "factions/economy/UEcoResources.h"
#include "factions/economy/UStockArrival.h"
#include "factions/messages/UMessageTypes.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/UDates.h"
#include "rules/UMerchandise.h"

namespace {

class Production : public Nations {
protected:
    Production() {
        Cdv().AddFacModGroup(Id("fmdTaxes"), Recalc::No);
        Cdv().AddFacModGroup(Id("fmdSociety"), Recalc::Yes);
    }

    static TStructure& Open(std::string_view structure, std::string_view region, std::string_view resource = {}) {
        if (!resource.empty()) Region(region).ResourcesFound.SetValue(Mer(resource), 1);
        TStructure& site = Build("CDV", Rgn(region), structure);
        site.UpdateActiveState(Activate::Yes);
        for (TFaction* nation : {&Cdv(), &Orm()}) nation->CalcTradeAreas();
        return site;
    }

    static void Produce() {
        Cdv().CalcStructuresProduction(*Cdv().Trade.TradeProduction, Id("areaWestland"));
        Cdv().AddStocksToTradeProduction(ZeroStocks::Yes);
        Cdv().TradeProductionToStock();
    }
};

} // namespace

TEST_F(Production, StocksChangeByWhatSitesUseAndMakeAsForecast) {
    Build("CDV", Rgn("Ironcrest"), "City", 6);
    const TStructure& mine = Open("IronMine", "Ironcrest", "Iron");
    const TStructure& factory = Open("Factory", "Crownharbour");
    ASSERT_GT(mine.GetOutput(Mer("Iron")), 0);
    ASSERT_GT(factory.GetOutput(Mer("Goods")), 0);
    ASSERT_GT(factory.BuildInputList().GetValue(Mer("Steel")), 0);
    const TDoubleList before = Cdv().Economy.Stocks;
    TDoubleList change;
    for (const TStructure* site : {&mine, &factory}) {
        AddAmounts(change, site->BuildInputList(), -1);
        AddAmounts(change, site->BuildOutputList());
    }
    const TDoubleList forecast = Cdv().GetProdSitesEconomics().Net;

    Produce();

    for (const TMerchandise* merchandise : Merchandises) {
        SCOPED_TRACE(merchandise->Name);
        const int uid = merchandise->UID;
        EXPECT_EQ(Cdv().GetResource(uid) - before.GetValue(uid), change.GetValue(uid));
        EXPECT_EQ(forecast.GetValue(uid), change.GetValue(uid));
    }
    EXPECT_TRUE(mine.IsSupplied() && factory.IsSupplied());
}

TEST_F(Production, MaterialsForOneOfTwoWorksKeepOneGoing) {
    const int steel = Mer("Steel"), goods = Mer("Goods");
    const TStructure& factory = Open("Factory", "Crownharbour");
    Open("Factory", "Millbend");
    Merchandises.Edit(steel).IntrinsicProdCoeff = 0;
    const int used = factory.BuildInputList().GetValue(steel), made = factory.GetOutput(goods);
    Cdv().SetResource(steel, 2 * used);
    Cdv().UpdateBalance();
    ASSERT_EQ(Cdv().GetProdSitesEconomics().Net.GetValue(steel), -2 * used);
    Cdv().SetResource(steel, 2 * used - 1);
    Cdv().UpdateBalance();
    const TDoubleList forecast = Cdv().GetProdSitesEconomics().Net;
    EXPECT_EQ(forecast.GetValue(steel), -used);
    EXPECT_EQ(forecast.GetValue(goods), made);

    Produce();
    EXPECT_EQ(Cdv().GetResource(steel), used - 1);
}

TEST_F(Production, WorksHaveWhatThePlayersOrdersLeave) {
    const int steel = Mer("Steel");
    const int used = Open("Factory", "Crownharbour").BuildInputList().GetValue(steel);
    Merchandises.Edit(steel).IntrinsicProdCoeff = 0;
    Cdv().SetResource(steel, used);
    Cdv().UpdateBalance();
    EXPECT_EQ(Cdv().GetProdSitesEconomics().Costs.GetValue(steel), used);

    Cdv().BuildStructure(Id("stcHarbor"), Rgn("Lockspan"), GenName, BuildEffects::Skip, CheckFirst::No, 0, 1);
    Cdv().UpdateBalance();
    ASSERT_LT(Cdv().GetBalanceValue(steel), used);
    EXPECT_EQ(Cdv().GetProdSitesEconomics().Costs.GetValue(steel), 0);
}

TEST_F(Production, WorksAreFedBeforeStudiesArePaid) {
    const TStructure &arsenal = Open("Arsenal", "Crownharbour"), &factory = Open("Factory", "Millbend");
    for (const int good : {Mer("Money"), Mer("Capital")}) Merchandises.Edit(good).IntrinsicProdCoeff = 0;
    Cdv().Economy.Stocks = arsenal.BuildInputList();
    AddAmounts(Cdv().Economy.Stocks, factory.BuildInputList());
    const auto study = std::ranges::find_if(
        ResearchDefs, [](const auto* def) { return def->BoostCost.Money > 0 && def->BoostCost.Capital > 0; });
    Cdv().Research->AddNew(**study)->BoostRequested = true;
    Cdv().UpdateBalance();
    const TFedWorks fed = ListFedWorks(Cdv());
    EXPECT_THAT(fed.Works, testing::IsSupersetOf({&arsenal, &factory}));
    EXPECT_EQ(fed.NewCapital, 0);
}

TEST_F(Production, WhatWorksUseIsNotPromisedToBuyers) {
    const int steel = Mer("Steel"), stock = 50, market = Id("areaWestland");
    const int used = Open("Factory", "Crownharbour").BuildInputList().GetValue(steel);
    ASSERT_GT(used, 0);
    Cdv().SetResource(steel, stock);
    Cdv().ChangeResourceSold(market, steel, 2 * stock, MarketPrice, CapOffers::No);
    Orm().ChangeResourceBought(market, steel, 2 * stock, MarketPrice, ForceRequest::Yes);
    Cdv().AILevel = PlayedBy::Human;
    Cdv().UpdateBalance();
    const int sold = -(stock + Cdv().GetIntrinsicProd(steel) - used);
    EXPECT_EQ(Cdv().GetExpectedSales(100).GetValue(steel), sold);
    Cdv().Economy.Balance.Clear();
    GameSim->PlayerFaction = &Orm();
    EXPECT_EQ(Cdv().GetExpectedSales(100).GetValue(steel), sold) << "only the player's balance is kept up to date";
}

TEST_F(Production, IdleWorksAreForecastToUseAndMakeNothing) {
    const TStructure& factory = Open("Factory", "Crownharbour");
    Cdv().SetCoal(0);
    Merchandises.Edit(Mer("Coal")).IntrinsicProdCoeff = 0;
    const int steel = factory.BuildInputList().GetValue(Mer("Steel"));
    EXPECT_EQ(Cdv().GetProdSitesEconomics().Income.GetValue(Mer("Goods")), 0);
    EXPECT_EQ(Cdv().GetProdSitesEconomics().Costs.GetValue(Mer("Steel")), 0);

    Merchandises.Edit(Mer("Coal")).IntrinsicProdCoeff = 10000; // now the land gives it in time
    EXPECT_EQ(Cdv().GetProdSitesEconomics().Costs.GetValue(Mer("Steel")), steel);
}

TEST_F(Production, BanksCreateMissingCapitalButNoCoal) {
    TStructure& factory = Open("Factory", "Crownharbour");
    // A major's 100, and 4 + 1 + 1 for its cities.
    ASSERT_EQ(Cdv().GetEcoBase(), 106);
    Cdv().SetCapital(0);
    Cdv().SetCoal(0);
    Produce();
    EXPECT_FALSE(factory.IsSupplied());
    EXPECT_TRUE(factory.IsActive());
    EXPECT_EQ(Cdv().GetCapital(), 0);
    EXPECT_EQ(Cdv().GetSteel(), 1000);
    EXPECT_EQ(Cdv().GetInflation(), 0);

    Cdv().SetCoal(50);
    Merchandises.Edit(Mer("Capital")).IntrinsicProdCoeff = 0;
    const TBalance forecast = Cdv().GetProdSitesEconomics();
    Produce();
    EXPECT_TRUE(factory.IsSupplied());
    EXPECT_EQ(forecast.Income.GetValue(Mer("Goods")), factory.GetOutput(Mer("Goods")));
    EXPECT_EQ(forecast.Net.GetValue(Mer("Capital")), Cdv().GetCapital());
    EXPECT_EQ(Cdv().GetCapital(), 106 - factory.BuildInputList().GetValue(Mer("Capital")));
    EXPECT_EQ(Cdv().GetInflation(), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strInflationForCapital"), 1);
}

TEST_F(Production, ANegativeEconomicBaseCreatesNoCapital) {
    Cdv().SetKind(FactionKind::Unstable);
    for (TStructure* structure : Cdv().ListStructures())
        if (structure->IsCity()) structure->SetLevel(1);
    Open("Factory", "Crownharbour");
    ASSERT_LT(Cdv().GetEcoBase(), 0);
    Cdv().SetCapital(0);
    Produce();
    EXPECT_EQ(Cdv().GetCapital(), 0);
}

TEST_F(Production, SitesThatCannotWorkAreClosedWithAMessage) {
    TStructure& barren = Open("CoalMine", "Millbend");
    TStructure& deserted = Open("IronMine", "Ferrygate", "Iron");
    Region("Ferrygate").Pop = {0, 0, 0, 40, 0, 0};
    TStructure& unlicensed = Open("IronMine", "Amberfold", "Iron");
    Open("Market", "Amberfold"); // never closed, as it makes nothing
    Cdv().CalcStructuresProduction(*Cdv().Trade.TradeProduction, NoUID);

    for (TStructure* site : {&barren, &deserted, &unlicensed}) EXPECT_FALSE(site->IsActive()) << site->GetRegionUID();
    EXPECT_EQ(CountMessages(Cdv(), "strStrucNoNaturalResource"), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strStrucNoWorker"), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strStrucNoInvestmentRights"), 1);
    EXPECT_TRUE(Cdv().Trade.TradeProduction->IsEmpty());
    EXPECT_EQ(Cdv().GetCapital(), 1000);
}

TEST_F(Production, WorksThatGoShortAreNewsOnlyWhenMoreOfThemStandIdleThanBefore) {
    Cdv().SetResource(Mer("Steel"), 0);
    const auto countTold = [] {
        Cdv().Events->Clear();
        Produce();
        ++GameSim->CurrentTurn;
        return CountMessages(Cdv(), MessageType::NoUpkeepProdSite);
    };
    Open("Factory", "Crownharbour");
    EXPECT_EQ(countTold(), 1);
    EXPECT_EQ(countTold(), 0);
    Open("Factory", "Millbend");
    EXPECT_EQ(countTold(), 1);
    EXPECT_EQ(countTold(), 0);
    GameSim->CurrentTurn += TurnsPerYear;
    EXPECT_EQ(countTold(), 2) << "after a long time of plenty";
}

TEST_F(Production, WorksThatWillMakeNothingTellWhy) {
    const TStructure& factory = Open("Factory", "Crownharbour");
    const TStructure& barren = Open("CoalMine", "Millbend");
    const TStructure& irrigation = Open("Irrigation", "Crownharbour");
    ASSERT_FALSE(irrigation.HasInputs());
    const auto why = [](const TStructure& site) { return ListFedWorks(Cdv()).WhyIdle(site); };
    EXPECT_EQ(why(factory), Obstacle::None);
    EXPECT_EQ(why(barren), Obstacle::NoResource);

    TRegionCmn& capital = Region("Crownharbour");
    capital.TransportLvl = Transport::DestroyedRail;
    EXPECT_EQ(why(factory), Obstacle::TornRailway);
    capital.TransportLvl = Transport::Rail;
    capital.PopBehaviour = Behaviour::SevereRevolt;
    for (const TStructure* site : {&factory, &irrigation}) EXPECT_EQ(why(*site), Obstacle::Strike) << site->Name;
    capital.PopBehaviour = Behaviour::Normal;
    Cdv().SetCoal(0);
    Merchandises.Edit(Mer("Coal")).IntrinsicProdCoeff = 0;
    EXPECT_EQ(why(factory), Obstacle::NoMaterials);
}

TEST_F(Production, TheCapitalsMarketAlwaysGivesTheStocksBack) {
    Cdv().Trade.TradeAreaStates = {{Id("areaWestland"), TradeAreaState::LandLocked},
                                   {Id("areaIsles"), TradeAreaState::LandLocked}};
    Cdv().Trade.TradeProduction->Fetch(Mer("Wool"), Id("areaIsles"), Cdv().UID).Qty = 7;
    Cdv().Trade.TradeProduction->Fetch(Mer("Money"), Id("areaIsles"), Cdv().UID).Qty = 7;
    Cdv().AddStocksToTradeProduction(ZeroStocks::Yes);
    EXPECT_EQ(Cdv().GetSteel(), 0);
    Cdv().TradeProductionToStock();
    EXPECT_EQ(Cdv().GetSteel(), 1000);
    EXPECT_EQ(Cdv().GetResource(Mer("Wool")), 0);
    EXPECT_EQ(Cdv().GetMoney(), 1007);
}

TEST_F(Production, NeedsComeFromThePeopleLessWhatForeignersSell) {
    Cdv().SetTariffTax(20);
    // The League's 100, less half the tariff, less half of our own 100.
    ASSERT_EQ(Cdv().GetInternalMarketPenalty(), 40);
    Cdv().CalcPopNeeds();
    // 13 regions of 400/120 + 100/90 + 40/75 + 10/60 + 2/45 need 67.46 food.
    EXPECT_EQ(Cdv().Population.Needs.Total[PopMarket::National][MerchKind::Food], 40);
    EXPECT_EQ(Cdv().Population.Needs.Lost[MerchKind::Food], 27);
    EXPECT_EQ(Cdv().Population.Needs.Total[PopMarket::Colonial], TByGoodsKind{});
}

TEST_F(Production, ThePopulationBuysInBatchesFromWhatIsReleased) {
    Merchandises.Edit(Mer("Grain")).PercentUse = Merchandises.Edit(Mer("Fish")).PercentUse = 100;
    Cdv().Economy.Stocks = {{Mer("Grain"), 50}, {Mer("Steel"), 50}, {Mer("Fish"), 10}};
    Cdv().Population.PopMarketPercs = {{Mer("Fish"), 100}};
    Cdv().Population.Needs.Total = {{{12, 0, 0}, {30, 0, 0}}};

    Cdv().CalcPopBuyAllMarkets(StockBase::Current);

    // 20 grain (40 percent) and 8 fish (80 at most) are on offer; the colonies get what the nation leaves.
    EXPECT_EQ(Cdv().Population.PopNationalPurchases, (TDoubleList{{Mer("Fish"), 7}, {Mer("Grain"), 5}}));
    EXPECT_EQ(Cdv().Population.PopColonialPurchases, (TDoubleList{{Mer("Fish"), 1}, {Mer("Grain"), 15}}));
    const TPurchaseValues values = Cdv().GetNationalPurchaseValues();
    EXPECT_EQ(values.Value[MerchKind::Food], 7 * 3 + 5 * 2);
    EXPECT_EQ(values.Contentment[MerchKind::Food], 20 + 30);
}

TEST_F(Production, TaxesComeInAndAreFeltByBand) {
    Cdv().SetPopTax(20);
    // Of 5200 peasants, 1300 workers and 520 of the middle class at yields of 15, 20 and 60: 15.6 + 5.2 + 6.2.
    for (int region : Cdv().GetNationalRegions()) GameSim->Regions->GetItem(region).Pop = {0, 400, 100, 40, 0, 0};
    EXPECT_EQ(Cdv().GetPopTaxRevenue().NationalCensus, 27);
    EXPECT_EQ(Cdv().GetPopTaxRevenue().NationalIncome, 0);
    for (const char* occupied : {"Ferrygate", "Millbend"})
        GameSim->Regions->GetItem(Rgn(occupied)).Owner = &Nation("MRV");
    EXPECT_EQ(Cdv().GetPopTaxRevenue().NationalCensus, 23) << "two provinces fewer pay";
    for (const char* freed : {"Ferrygate", "Millbend"}) GameSim->Regions->GetItem(Rgn(freed)).Owner = &Cdv();

    for (const auto& [level, burden] : TDoubleList{{13, -12}, {14, 16}, {26, 16}, {27, 60}}) {
        Cdv().SetPopTax(level);
        EXPECT_EQ(Cdv().GetTaxContentmentMatrix()[SocialClass::Peasants][0], burden) << level;
    }
}

TEST_F(Production, TheBalanceAgreesWithItsDetails) {
    TFaction& nation = Cdv();
    Open("IronMine", "Ironcrest", "Iron");
    Open("Factory", "Crownharbour");
    Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery"});
    nation.SetCapital(1800);
    for (const char* good : {"Grain", "Fish", "Wine"}) nation.SetResource(Mer(good), 100);
    nation.SetCorpTax(10);
    nation.SetExciseTax(20);
    nation.CalcPopNeeds();
    nation.CalcPopBuyAllMarkets(StockBase::Current);
    nation.ChangeResourceSold(Id("areaWestland"), Mer("Steel"), 10, MarketPrice, CapOffers::Yes);
    Nation("ORM").ChangeResourceBought(Id("areaWestland"), Mer("Steel"), 10, MarketPrice, ForceRequest::Yes);
    Nation("ORM").ChangeResourceSold(Id("areaHeartland"), Mer("Wool"), 4, MarketPrice, CapOffers::No);
    nation.ChangeResourceBought(Id("areaHeartland"), Mer("Wool"), 4, MarketPrice, ForceRequest::No);
    nation.AddTakenDecision(Rgn("Mistmoor"), Id("rgdRoads"), GameSim->CurrentTurn);
    nation.BuildStructure(Id("stcDepot"), Rgn("Lockspan"), GenName, BuildEffects::Skip, CheckFirst::No, 0, 1);
    nation.ChangeActorCount(Id("uniLineBrigade"), 2);
    const TDoubleList stocks = nation.Economy.Stocks;
    nation.UpdateBalance();

    const TBalance balance =
        nation.GetOverallBalance({.Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});

    const TBalanceDetails& d = *nation.Economy.BalanceDetails;
    EXPECT_EQ(d.ExpectedSales, (TDoubleList{{Mer("Steel"), 10}, {Mer("Capital"), -80}}));
    EXPECT_EQ(d.ExpectedPurchases, (TDoubleList{{Mer("Wool"), 4}, {Mer("Capital"), -12}}));
    EXPECT_EQ(d.DecisionCosts, (TDoubleList{{Mer("Money"), -25}, {Mer("Goods"), -2}}));
    EXPECT_EQ(d.BusinessmenCapital, -75);
    EXPECT_GT(d.CensusTax, 0);
    EXPECT_GT(d.CorporateTax, 0);

    TDoubleList sum{{Mer("Money"), d.CensusTax + d.IncomeTax + d.CorporateTax + d.ExciseTax + d.TariffTax +
                                       d.MaritimeTax + d.ColonialUpkeep + d.UpkeepMoney},
                    {Mer("Capital"), d.PurchasesTotal + d.TransportFees + d.BusinessmenCapital},
                    {Mer("Conscripts"), d.UpkeepConscripts},
                    {Mer("Officers"), d.UpkeepOfficers},
                    {Mer("Goods"), d.UpkeepMfg},
                    {Mer("Coal"), d.CoalPower},
                    {Mer("Oil"), d.OilPower}};
    for (const TDoubleList* item : {&d.IntrinsicProd, &d.ProdSiteProduction, &d.PopNationalMarket, &d.ActorsCosts,
                                    &d.StrucRequests, &d.Conversions, &d.Wastage}) {
        EXPECT_FALSE(item->IsEmpty());
        AddAmounts(sum, *item);
    }
    for (const TDoubleList* item :
         {&d.ExpectedPurchases, &d.PopColonialMarket, &d.UnitRequests, &d.StrucUpgrades, &d.Research, &d.DecisionCosts})
        AddAmounts(sum, *item);
    for (const TDoubleList* item : {&d.ProdSiteUpkeep, &d.ExpectedSales}) AddAmounts(sum, *item, -1);

    for (const TMerchandise* merchandise : Merchandises) {
        SCOPED_TRACE(merchandise->Name);
        const int uid = merchandise->UID;
        EXPECT_EQ(balance.Net.GetValue(uid), sum.GetValue(uid));
        EXPECT_EQ(balance.Net.GetValue(uid), balance.Income.GetValue(uid) - balance.Costs.GetValue(uid));
    }
    EXPECT_EQ(nation.Economy.Stocks, stocks);
}

TEST_F(Production, OnlyWhatOrderedWorksLeaveIsIdleCapital) {
    const auto forecast = [] {
        Cdv().GetOverallBalance({.Revenue = true, .CostSide = true});
        return Cdv().Economy.BalanceDetails->BusinessmenCapital;
    };
    Cdv().SetCapital(1510);
    EXPECT_EQ(forecast(), -75);
    Cdv().BuildStructure(Id("stcFishery"), Rgn("Fenhollow"), GenName, BuildEffects::Skip, CheckFirst::No, 0, 1);
    EXPECT_EQ(forecast(), 0);
}

TEST_F(Production, OrdersOfThisTurnAreNoLongerAvailable) {
    Cdv().AddTakenDecision(Rgn("Mistmoor"), Id("rgdRoads"), GameSim->CurrentTurn);
    Cdv().AddTakenDecision(Rgn("Saltspire"), Id("rgdRoads"), GameSim->CurrentTurn - 1);
    Cdv().UpdateBalance();
    EXPECT_TRUE(Cdv().HasResourcesFor({.Money = 975}));
    EXPECT_FALSE(Cdv().HasResourcesFor({.Money = 976}));
}

TEST_F(Production, WhatAMeasureBringsIsForecastAndPaysForNothingYet) {
    constexpr int industry = Actor::FirstGenericOption;
    TActorPoolRec loan;
    loan.MaxUse = 1;
    loan.SubType = "Loan";
    loan.Cost = {.Money = -40, .Capital = 120, .Steel = -6};
    Cdv().SetActorPool(industry, loan);
    TActorPoolRec secondAnswer;
    secondAnswer.MaxUse = 1;
    secondAnswer.SubType = "Loan2";
    secondAnswer.Cost = {.Coal = 3};
    Cdv().SetActorPool(5060, secondAnswer);
    Cdv().SetCapital(500);
    const auto forecast = [] { return Cdv().GetOverallBalance({.Revenue = true, .CostSide = true}).Net; };
    const TDoubleList before = forecast();
    Cdv().ChangeComplexActorBuilt(industry, {.SubType = "Loan", .Count = 1});

    TDoubleList change = forecast();
    AddAmounts(change, before, -1);
    EXPECT_EQ(change.GetValue(Mer("Money")), 40);
    EXPECT_EQ(change.GetValue(Mer("Steel")), 6);
    EXPECT_EQ(change.GetValue(Mer("Capital")), -120);
    Cdv().UpdateBalance();
    EXPECT_FALSE(Cdv().HasResourcesFor({.Money = Cdv().GetMoney() + 1}));
    EXPECT_FALSE(Cdv().HasResourcesFor({.Capital = 381}));

    EXPECT_EQ(Cdv().GetRequestedActorsCosts().Cost.Coal, 0);
    Cdv().ChangeComplexActorBuilt(industry, {.SubType = "Loan", .Count = 1});
    EXPECT_EQ(Cdv().GetRequestedActorsCosts().Cost.Coal, 3) << "which is the price of the second answer";
}

TEST_F(Production, ALoanPaysForNoOtherOrderOfItsTurn) {
    const int bonds = Actor::FirstFinance;
    Cdv().SetActorPool(bonds, {.MaxUse = 1, .Param1 = 63, .Param2 = 300});
    Cdv().SetMoney(500);
    Cdv().Economy.BuiltActors.Add(Id("uniLineBrigade"), "1");
    const auto left = [] {
        Cdv().UpdateBalance();
        return Cdv().GetBalanceValue(Mer("Money"));
    };
    const int before = left();
    ASSERT_LT(before, 500);

    Cdv().ChangeComplexActorBuilt(bonds, {.Count = 1});

    ASSERT_GT(Cdv().GetRequestedActorsCosts().YieldInCost.Money, 0);
    EXPECT_EQ(left(), before);
}

TEST_F(Production, AutomaticTaxesFollowTheSituation) {
    Cdv().Economy.ResourceLevels = {{Mer("Money"), Availability::Plentiful}};
    Cdv().Helper_AlterTaxes(EcoLog::None);
    EXPECT_EQ(Cdv().GetPopTax(), 0);
    EXPECT_EQ(Cdv().GetTariffTax(), 13);

    Cdv().Economy.ResourceLevels = {{Mer("Money"), Availability::Average}};
    Cdv().Helper_AlterTaxes(EcoLog::None);
    EXPECT_EQ(Cdv().GetPopTax(), 13);
    EXPECT_EQ(Cdv().GetTariffTax(), 13);

    Cdv().Economy.EconomicCrisis = 1;
    DeclareWar("STU", "CDV");
    Cdv().Helper_AlterTaxes(EcoLog::AI);
    EXPECT_EQ(Cdv().GetPopTax(), 13);
    EXPECT_EQ(Cdv().GetCorpTax(), 20);
    EXPECT_EQ(Cdv().GetTariffTax(), 40);
}
