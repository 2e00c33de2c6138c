// The campaign's economy in hosted turns: mines and farms, prospectors, markets, merchants and their enemies.
#include "SampleNations.h"

#include "factions/economy/UEconomy.h"
#include "factions/economy/UMissingMoney.h"
#include "rules/UMerchandise.h"

namespace {

class SampleEconomy : public SampleNations {
protected:
    static int Stock(std::string_view tag, std::string_view merchandise) {
        return Nation(tag).GetResource(Mer(merchandise));
    }
    static TStructure& Site(std::string_view tag, std::string_view region, std::string_view kind) {
        return Need(View(tag, region).FindStructureOfDef(Id(Concat("stc", kind))), "site");
    }
    static int Found(std::string_view region, std::string_view merchandise) {
        return Region(region).ResourcesFound.GetValue(Mer(merchandise));
    }
};

} // namespace

TEST_F(SampleEconomy, IroncrestAndGrainheartFillTheStocksAndFeedTheWorks) {
    // The land gives 1 iron, 3 coal and 8 grain by itself. Ruler and roads make 92 % of the iron mine's 8 and 97 % of
    // the coal mines' 20; the farms give 130 % of 10. Three works burn 5 coal, the others still lack their materials.
    Play();
    EXPECT_EQ(Stock("CDV", "Iron"), 1 + 7);
    EXPECT_EQ(Stock("CDV", "Coal"), 50 + 3 + 19 - 5);
    EXPECT_EQ(Stock("CDV", "Grain"), 8 + 13);
    EXPECT_THAT(Told("CDV", MessageType::NoUpkeepProdSite),
                testing::Contains("Steelworks in Millbend had to stop work for want of Iron Ore."));

    // The steelworks turn 4 iron into 115 % of 7 steel. The land gives 2, and three works use 5.
    const int steel = Stock("CDV", "Steel");
    Site("CDV", "Ironcrest", "IronMine").UpdateActiveState(Activate::No);
    Play();
    EXPECT_EQ(Stock("CDV", "Iron"), 8 + 1 - 4);
    EXPECT_EQ(Stock("CDV", "Steel"), steel + 8 + 2 - 5);
}

TEST_F(SampleEconomy, TheSurveyPartyFindsOilAndGemsAndTheLeagueDigsThemUp) {
    Nation("STU").AlterRelationship(Nation("IXR"), 10, RelationChange::Set);
    Arrange();
    const struct {
        const char *Region, *Merchandise, *Site;
    } deposits[] = {{"Sandtongue", "Oil", "OilWell"}, {"Redclay", "Gems", "GemMine"}};
    auto order = [](int site, int region) {
        return Nation("STU").BuildStructure(site, region, GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1);
    };
    ASSERT_TRUE(order(Id("stcTradingPost"), Rgn("Sandtongue"))) << "it is too far from Pearlmouth to do without";
    for (const auto& deposit : deposits) {
        SCOPED_TRACE(deposit.Merchandise);
        const int region = Rgn(deposit.Region), site = Id(Concat("stc", deposit.Site));
        ASSERT_TRUE(SendTo(Force("STU", "Survey Party"), region));
        Play();
        ASSERT_EQ(Force("STU", "Survey Party").StartSubSpace, region);
        EXPECT_EQ(Nation("STU").CanBuildStructure(region, *StrucDefs.Get(site)), BuildCode::NoFreeResource);

        Play(1);
        ASSERT_EQ(Found(deposit.Region, deposit.Merchandise), 1);
        EXPECT_THAT(Told("CDV", "strResourceFoundColNorg").back(), HasSubstr(deposit.Region));
        ASSERT_TRUE(order(site, region));
    }
    EXPECT_EQ(Found("Mistmoor", "Coal"), 1) << "at home the owner has a chance without prospectors";

    // A site yields what the roads of the region's holder carry, and the tribe's carry nothing.
    Play();
    for (const auto& deposit : deposits) {
        Site("STU", deposit.Region, deposit.Site).BuildDaysLeft = 1;
        Own("STU", Rgn(deposit.Region));
    }
    Arrange();
    Play();
    const int oil = Stock("STU", "Oil") + Nation("STU").GetIntrinsicProd(Mer("Oil"));
    Play();
    EXPECT_GT(Stock("STU", "Oil"), oil);
    EXPECT_GT(Stock("STU", "Gems"), 0);
}

TEST_F(SampleEconomy, EightFarmsCostWhatTheLedgerShowsAndThoseThatAreTooDearAreToldOf) {
    constexpr const char* Fields[] = {"Grainheart", "Millbend", "Ferrygate", "Mistmoor",
                                      "Lockspan",   "Sandstep", "Oakmantle", "Gullspire"};
    const int capital = Mer("Capital"), farm = Id("stcGrainFarm");
    for (const char* field : Fields) Region(field).ResourcesFound.SetValue(Mer("Grain"), 5);
    Nation("CDV").ChangeStructurePool(farm, 20);
    auto orderFarms = [&] {
        TFaction& nation = Nation("CDV");
        nation.SetResource(capital, 1000);
        nation.UpdateBalance();
        for (const char* field : Fields)
            EXPECT_TRUE(nation.BuildStructure(farm, Rgn(field), GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1));
        nation.UpdateBalance();
        return 1000 - nation.GetBalanceValue(capital);
    };
    Nation("CDV").SetResource(capital, 100);
    Arrange();
    const std::string poor = SavedGameText();
    Nation("CDV").SetResource(capital, 1000);
    Arrange();
    const int price = orderFarms();
    Play();
    EXPECT_EQ(Booked("CDV", Stat::StockAtStart + capital), 1000 - price);

    Rewind(poor);
    orderFarms(); // as if the money had been spent on something else meanwhile
    Play();
    EXPECT_EQ(Booked("CDV", Stat::StockAtStart + capital), 100 - 2 * 34);
    const TGameEvents& messages = *Nation("CDV").Events;
    EXPECT_EQ(std::count_if(messages.begin(), messages.end(),
                            [](const TGameEvent* message) {
                                return message->GetDisplayText() ==
                                       "Grain Farms: We lack the means to build the structure.";
                            }),
              8 - 2);
}

TEST_F(SampleEconomy, AWellMayRelyOnATradingPostThatIsOrderedNextDoor) {
    Nation("STU").AlterRelationship(Nation("IXR"), 10, RelationChange::Set);
    Region("Sandtongue").ResourcesFound.SetValue(Mer("Oil"), 1);
    Arrange();
    auto order = [](const char* site, const char* region) {
        return Nation("STU").BuildStructure(Id(Concat("stc", site)), Rgn(region), GenName, BuildEffects::Run,
                                            CheckFirst::Yes, 0, 1) != nullptr;
    };
    ASSERT_FALSE(order("OilWell", "Sandtongue"));
    ASSERT_TRUE(order("TradingPost", "Redclay"));
    ASSERT_TRUE(order("OilWell", "Sandtongue"));
    Play();
    EXPECT_TRUE(View("STU", "Redclay").FindStructureOfDef(Id("stcTradingPost")));
    EXPECT_TRUE(View("STU", "Sandtongue").FindStructureOfDef(Id("stcOilWell")));
}

TEST_F(SampleEconomy, AHarbourGivesNothingBeforeItStands) {
    Nation("CDV").ChangeStructurePool(Id("stcHarbor"), 10);
    Arrange();
    const std::string start = SavedGameText();
    Play();
    const int supply = View("CDV", "Straitguard").CalcSupplyProduction().Supply;

    Rewind(start);
    ASSERT_TRUE(Nation("CDV").BuildStructure(Id("stcHarbor"), Rgn("Straitguard"), GenName, BuildEffects::Run,
                                             CheckFirst::Yes, 0, 1));
    Play();
    const TRegion& view = View("CDV", "Straitguard");
    ASSERT_TRUE(view.FindHarbor());
    EXPECT_FALSE(SendTo(Force("CDV", "Transport Fleet"), Rgn("Straitguard")));
    EXPECT_EQ(view.CalcSupplyProduction().Supply, supply);
    EXPECT_EQ(view.SumBuildWeight(ForceKind::Naval), 0);
}

TEST_F(SampleEconomy, WhatIsPulledDownIsNamedAndLeavesTheMap) {
    const auto build = [](const char* site, const char* region, int percent) {
        return Nation("CDV").BuildStructure(Id(Concat("stc", site)), Rgn(region), GenName, BuildEffects::Run,
                                            CheckFirst::No, percent, 1);
    };
    ASSERT_TRUE(build("Outpost", "Palmreach", 100));
    View("CDV", "Palmreach").SetColonialCP(10); // 15 are needed
    ASSERT_TRUE(build("Lighthouse", "Crownharbour", 0));
    Site("CDV", "Crownharbour", "Lighthouse").BuildDaysLeft = 1;
    Arrange();
    Play();
    EXPECT_THAT(Told("CDV", "strStrucGivenUp"),
                ElementsAre("Pulled down in Palmreach: Military Outpost. It no longer suits our claim to that land."));
    EXPECT_THAT(Region("Crownharbour").DynGraphics, SizeIs(1));

    Site("CDV", "Crownharbour", "Lighthouse").SetToBeRazed(true);
    Play();
    EXPECT_THAT(Region("Crownharbour").DynGraphics, IsEmpty());
}

TEST_F(SampleEconomy, AnArsenalMakesArmsOnceItStands) {
    const int arsenal = Id("stcArsenal");
    Nation("CDV").ChangeStructurePool(arsenal, 1);
    for (const char* material : {"Steel", "Goods"}) Nation("CDV").SetResource(Mer(material), 100);
    for (int mode : {RuleMode::Simple, RuleMode::Advanced}) {
        rulEconomyMode = mode;
        Arrange();
        const auto madeInATurn = [&] {
            const int before = Stock("CDV", "WarSupplies");
            Play();
            return Stock("CDV", "WarSupplies") - before;
        };
        const int usual = madeInATurn();
        const std::string start = SavedGameText();
        ASSERT_TRUE(
            Nation("CDV").BuildStructure(arsenal, Rgn("Millbend"), GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1));
        EXPECT_EQ(madeInATurn(), usual) << "economy mode " << mode;

        Site("CDV", "Millbend", "Arsenal").BuildDaysLeft = 1;
        Arrange();
        Play();
        EXPECT_GT(madeInATurn(), usual) << "economy mode " << mode;
        Rewind(start);
    }
}

TEST_F(SampleEconomy, MinesAndWorksProduceWithoutTheMarketRulesToo) {
    const std::string start = SavedGameText();
    const auto produce = [&](int commerceMode) {
        Rewind(start);
        rulCommerceMode = commerceMode;
        Arrange();
        Play();
        return Stock("CDV", "Iron");
    };
    EXPECT_EQ(produce(RuleMode::Advanced), 1 + 7);
    EXPECT_EQ(produce(0), 1 + 7);
}

TEST_F(SampleEconomy, TheForecastExpectsTaxesOnlyUnderTheRulesThatCollectThem) {
    const std::string start = SavedGameText();
    for (int* rule : {&rulCommerceMode, &rulSocialMode}) {
        ScopedValue without(*rule, RuleMode::None);
        Rewind(start);
        const TBalance balance = Nation("CDV").GetOverallBalance(
            {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
        Play();
        EXPECT_EQ(Stock("CDV", "Money"), balance.Net.GetValue(Mer("Money")));
    }
}

TEST_F(SampleEconomy, TheForecastLeavesOutWorksThatLackTheirMaterialsAndCountsWhatBondsBring) {
    const auto expectForecast = [this] {
        const TBalance forecast = Nation("CDV").GetOverallBalance(
            {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
        Play();
        for (const char* good : {"Money", "Steel", "Ammo", "Textiles"})
            EXPECT_EQ(Stock("CDV", good), forecast.Net.GetValue(Mer(good))) << good;
    };
    Nation("CDV").ChangeComplexActorBuilt(Actor::Bonds, {.Count = 1});
    expectForecast();

    const int harbour = Id("stcHarbor"), port = Rgn("Straitguard"), steel = Mer("Steel");
    Nation("CDV").ChangeStructurePool(harbour, 10);
    const TDoubleList price = Nation("CDV").GetStructureCostList(harbour, port, CountNewOne::Yes);
    for (const auto& [good, amount] : price)
        if (good == steel || Nation("CDV").GetResource(good) < amount) Nation("CDV").SetResource(good, amount);
    Arrange();
    ASSERT_TRUE(Nation("CDV").BuildStructure(harbour, port, GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1));
    Nation("CDV").UpdateBalance();
    expectForecast(); // the works have what it leaves
}

TEST_F(SampleEconomy, ACapitalRaisesMoreThanAVillageAndMerchantsAndPrestigeAreWorthMoney) {
    const auto buildWeight = [](const char* region) { return View("CDV", region).SumBuildWeight(ForceKind::Land); };
    EXPECT_GT(buildWeight("Crownharbour"), 2 * buildWeight("Gullspire"));

    TFaction& nation = Nation("CDV");
    Raise("CDV", Rgn("WesternTradeSea"), {"Merchantmen", "Merchantmen", "Merchantmen", "Merchantmen"});
    nation.SetTax(Tax::Transport, 100);
    EXPECT_GT(nation.GetMaritimeTaxRevenue(), 0);
    const auto sellBonds = [&](int prestige) {
        nation.SetVP(prestige);
        return nation.CalcIncomeActorGain(63, 300);
    };
    EXPECT_GT(sellBonds(200), sellBonds(50));
}

TEST_F(SampleEconomy, MerchantsOpenDistantMarketsWhereDemandMovesThePrices) {
    const int westland = Id("areaWestland"), isles = Id("areaIsles");
    auto buy = [](const char* tag, int area, const char* merchandise, int quantity) {
        return Nation(tag).ChangeResourceBought(area, Mer(merchandise), quantity, MarketPrice, ForceRequest::No);
    };
    Nation("CDV").ChangeResourceSold(westland, Mer("Steel"), 20, MarketPrice, CapOffers::No);
    Nation("CDV").ChangeResourceSold(westland, Mer("Coal"), 30, MarketPrice, CapOffers::No);
    Nation("STU").ChangeResourceSold(isles, Mer("Oil"), 5, MarketPrice, CapOffers::No);
    EXPECT_TRUE(buy("STU", westland, "Steel", 20));
    EXPECT_TRUE(buy("MRV", isles, "Oil", 5)) << "its ships in the Eastern Sound serve the Isles as well";
    EXPECT_FALSE(buy("CDV", Id("areaWildCoast"), "Coffee", 1)) << "it has no ships there";
    Play(75);

    EXPECT_THAT(Told("STU", "strAllTransactionsBuy"), ElementsAre(HasSubstr("20, for 160")));
    EXPECT_THAT(Told("CDV", "strAllTransactionsSell"), ElementsAre(HasSubstr("20, for 160")));
    EXPECT_THAT(Told("MRV", "strAllTransactionsBuy"), ElementsAre(HasSubstr("5, for 45")));
    EXPECT_EQ(GameSim->Economy->GetPrice(Mer("Steel")), 9); // 8.8
    EXPECT_EQ(GameSim->Economy->GetPrice(Mer("Coal")), 2);  // 2.7
}

TEST_F(SampleEconomy, WithoutMerchantsNoFreightIsEarnedAndNoCoffeeComesHome) {
    const std::string start = SavedGameText();
    Play();
    EXPECT_GT(Booked("MRV", Stat::TransportFees), 0);
    EXPECT_EQ(Stock("STU", "Coffee"), 2); // 57 % of 3
    EXPECT_THAT(Told("STU", "strNPSUsed"), SizeIs(3)) << "each of its merchant fleets carried supplies";

    Rewind(start);
    const auto coffeeForecast = [] {
        Nation("STU").CalcTradeAreas();
        return Nation("STU").GetProdSitesEconomics().Income.GetValue(Mer("Coffee"));
    };
    EXPECT_GT(coffeeForecast(), 0);
    const int isles = Id("areaIsles"), oil = Mer("Oil");
    Nation("STU").ChangeResourceSold(isles, oil, 5, MarketPrice, CapOffers::No);
    EXPECT_TRUE(Nation("MRV").ChangeResourceBought(isles, oil, 5, MarketPrice, ForceRequest::No));
    Disband("MRV", "Cotton Ships");
    for (const char* fleet : {"Pearl Merchants", "Sound Merchants"}) Disband("STU", fleet);
    EXPECT_EQ(coffeeForecast(), 0);
    Play();
    EXPECT_EQ(Booked("MRV", Stat::TransportFees), 0);
    EXPECT_EQ(Stock("STU", "Coffee"), 0);
    EXPECT_THAT(Told("MRV", "strBarredBuyRequest"), ElementsAre(HasSubstr("market of Isles is closed")));
}

TEST_F(SampleEconomy, InWarMerchantsAreHuntedAndTheCoastIsBlockaded) {
    DeclareWar("CDV", "STU");
    ArrangeOn("1001/06/01");
    Force("CDV", "Far Cruisers").SetPosture(Posture::Offensive);
    ASSERT_TRUE(SendTo(Force("CDV", "Far Cruisers"), Rgn("SouthernTradeSea")));
    ASSERT_TRUE(SendTo(Force("STU", "Strait Squadron"), Rgn("WesternShore")));
    Play();
    ASSERT_EQ(Force("CDV", "Far Cruisers").StartSubSpace, Rgn("SouthernTradeSea"));
    EXPECT_GT(Nation("CDV").Trade.BlockadePercent, 0);
    EXPECT_EQ(Nation("STU").Trade.BlockadePercent, 0);

    // A patrol value of 12 against an evasion of 18 gives their privateer 9 chances in 100 every third day.
    const int hits = Force("STU", "Pearl Merchants").GetTotalHits();
    const int freight = Booked("CDV", Stat::TransportFees);
    for (TUnit* merchants : Force("CDV", "Eastern Merchants").Units) merchants->SetHitsAll(1);
    Arrange();
    Play(9);
    EXPECT_THAT(Told("STU", MessageType::SeaExchange), testing::Contains(HasSubstr("Far Cruisers (Caldrevin) caught")));
    EXPECT_LT(Force("STU", "Pearl Merchants").GetTotalHits(), hits);
    EXPECT_FALSE(FindForce("CDV", "Eastern Merchants")) << "sunk by the Sound Escort";

    Play();
    EXPECT_LT(Booked("CDV", Stat::TransportFees), freight);
}

TEST_F(SampleEconomy, RailCapacityIsPaidForOnlyWhereItCanBeBought) {
    Nation("CDV").SetActorPool(Actor::RailPurchase, {.MaxUse = 1});
    const std::string start = SavedGameText();
    for (int mode : {RuleMode::Simple, RuleMode::Advanced}) {
        struct {
            int Money, Rail;
        } after[2];
        for (bool buys : {false, true}) {
            Rewind(start);
            rulEconomyMode = mode;
            Arrange();
            if (buys) Nation("CDV").ChangeActorCount(Actor::RailPurchase, 1);
            Play();
            after[buys] = {Nation("CDV").GetMoney(), Nation("CDV").GetRail()};
        }
        const bool canBuy = mode == RuleMode::Simple;
        EXPECT_EQ(after[true].Rail > after[false].Rail, canBuy) << "economy mode " << mode;
        EXPECT_EQ(after[false].Money > after[true].Money, canBuy) << "economy mode " << mode;
    }
}

TEST_F(SampleEconomy, TheTreasuryHoldsWhatWasForecastWhateverWasOrdered) {
    for (const char* tag : {"CDV", "STU"}) {
        Begin("Narrows", tag);
        for (int turn = 0; turn < 4; ++turn) {
            SCOPED_TRACE(Concat(tag, " in turn ", turn));
            TFaction& nation = Nation(tag);
            if (turn == 1) Decide(tag, "Requisition", tag == std::string("CDV") ? "Lockspan" : "Greathaven");
            nation.CalcPopNeeds();
            nation.CalcPopBuyAllMarkets(StockBase::Current);
            const TBalance next = ForecastBalance(
                nation, {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
            Play();
            // The price of colonies is rounded by chance.
            EXPECT_NEAR(Nation(tag).GetMoney(), next.Net.GetValue(Mer("Money")), 1);
        }
    }
}

TEST_F(SampleEconomy, SalesAreForetoldAsTheOthersSpendTheirCapitalInAnyGame) {
    const ScopedValue computer(AIActivated, true);
    const int capital = Mer("Capital");
    const auto playTurn = [&] {
        if (!HostTurn() || !GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)))
            throw TFault("The turn was not hosted");
    };
    for (TFaction* nation : *GameSim->Factions)
        if (nation != &Nation("CDV")) nation->AILevel = PlayedBy::NormalAI;
    Arrange();
    playTurn();
    const std::string start = SavedGameText();
    for (const int forForces : {Merchandises.Get(capital)->MilitaryUsage, 100}) {
        SCOPED_TRACE(Concat(forForces, " % of the capital may go to the forces"));
        Rewind(start);
        Merchandises.Edit(capital).MilitaryUsage = forForces;
        TFaction& nation = Nation("CDV");
        const int home = Need(nation.Territory.CapitalTradeArea, "home market").AreaUID;
        int foretold = 0, sold = 0;
        for (TFaction* other : *GameSim->Factions) other->Trade.BuyRequests->Clear();
        for (const char* good : {"Coal", "Steel", "Goods", "Grain"}) {
            nation.ChangeResourceSold(home, Mer(good), 10, MarketPrice, CapOffers::Yes);
            if (TEcoResourceInfos* offer = nation.FindSellOffer(home, Mer(good)))
                offer->SetTurnsLeft(TEcoResourceInfos::Lasting - 1); // others have seen it
        }
        Arrange();
        Nation("CDV").UpdateBalance();
        const std::string before = SavedGameText();
        for (const auto& [good, amount] : Nation("CDV").GetExpectedSales(100))
            if (good != capital) foretold -= amount;
        EXPECT_TRUE(SavedGameText() == before) << "a forecast changes nothing";
        playTurn();
        for (const char* good : {"Coal", "Steel", "Goods", "Grain"}) sold -= Booked("CDV", Stat::Traded + Mer(good));
        EXPECT_EQ(foretold > 0, forForces < 100);
        EXPECT_NEAR(foretold, sold, 5);
    }
}

TEST_F(SampleEconomy, SavingsBuyBarracksAndAMuseum) {
    const auto limit = [] { return Nation("CDV").Military.ForcePool.GetValue(Id("uniLineBrigade")); };
    ArrangeOn("1001/07/01");
    Play();
    const int museum = Id("stcMuseum"), home = Rgn("Crownharbour"), brigades = limit(),
              officers = Stock("CDV", "Officers");
    for (const char* asset : {"Money", "Capital", "Steel", "Goods"}) Nation("CDV").SetResource(Mer(asset), 1000);
    Arrange();
    Nation("CDV").ChangeComplexActorBuilt(Id("actWarMinistry"), {.SubType = "Barracks", .Count = 1});
    ASSERT_TRUE(Nation("CDV").BuildStructure(museum, home, GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1));
    const TBalance next = ForecastBalance(
        Nation("CDV"), {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
    Play();
    EXPECT_NEAR(Stock("CDV", "Money"), next.Net.GetValue(Mer("Money")), 1);
    EXPECT_EQ(limit(), brigades + 4);
    EXPECT_GE(Stock("CDV", "Officers"), officers + 6);
    EXPECT_EQ(Booked("CDV", Stat::VPStructureProduction), 0);

    Site("CDV", "Crownharbour", "Museum").BuildDaysLeft = 1;
    Arrange();
    Play();
    Play();
    EXPECT_GE(Booked("CDV", Stat::VPStructureProduction), 4);
}
