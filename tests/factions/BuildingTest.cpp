// Structures, regional decisions and game actors: what is allowed, and what it costs.
#include "Nations.h"

#include "factions/economy/UStockArrival.h"
#include "factions/politics/UDecisionRefusals.h"
#include "rules/URegionDecisionsDef.h"

namespace {

class Building : public Nations {
protected:
    Building() {
        // With this the nations' missing rulers change no cost and no pool.
        rulerChangeStrucCosts = rulerChangeStrucsFP = 0;
        Cdv().UpdateBalance();
    }

    static int Stc(std::string_view name) { return Id(Concat("stc", name)); }
    static TStructure* Order(std::string_view structure, std::string_view region) {
        return Cdv().BuildStructure(Stc(structure), Rgn(region), GenName, BuildEffects::Run, CheckFirst::Yes, 100, 1);
    }
};

} // namespace

TEST_F(Building, AStructureIsRefusedByTheFirstTestThatFails) {
    using enum BuildCode;
    for (const char* pooled :
         {"Fort", "Harbor", "Shipyard", "IronMine", "Factory", "Railway", "DoubleRailway", "Outpost"})
        Cdv().ChangeStructurePool(Stc(pooled), 5);
    Region("Saltspire").BlockState = Block::ByEvent;
    Region("Lockspan").SetDevelopment(10);
    Region("Ironcrest").ResourcesFound = Region("Grainheart").ResourcesFound = {{Mer("Iron"), 1}};
    Region("Grainheart").Pop = {};
    Region("Oakmantle").TransportLvl = Transport::DestroyedRail;

    const struct {
        const char *Structure, *Region;
        BuildCode Want;
    } cases[] = {
        {"Fort", "Mistmoor", Allowed},
        {"Depot", "LongRiver", NotInPool},
        {"Fort", "LongRiver", Water},
        {"Harbor", "Ironcrest", NoCoast},
        {"Fort", "Saltspire", RegionBlocked},
        {"Fort", "Riverseat", OwnerOrCity},
        {"Factory", "Mistmoor", OwnerOrCity},
        {"Harbor", "Crownharbour", Duplicate},
        {"Factory", "Riverseat", NoInvestmentRight},
        {"Railway", "Lockspan", NotDeveloped},
        {"Shipyard", "Millbend", LacksStructure},
        {"Shipyard", "Sandstep", Allowed},
        {"Railway", "Oakmantle", TransportLevel},
        {"DoubleRailway", "Millbend", TransportLevel},
        {"IronMine", "Millbend", NoFreeResource},
        {"IronMine", "Grainheart", NoWorkers},
        {"IronMine", "Ironcrest", Allowed},
        {"Outpost", "Redferry", ColonialPoints},
        {"Outpost", "Millbend", NotColonial},
    };
    const TDoubleList stocks = Cdv().Economy.Stocks;
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Structure, " in ", c.Region));
        EXPECT_EQ(Cdv().CanBuildStructure(Rgn(c.Region), *StrucDefs.Get(Stc(c.Structure))), c.Want);
        if (c.Want != Allowed) {
            EXPECT_EQ(Order(c.Structure, c.Region), nullptr);
        }
    }
    EXPECT_EQ(Cdv().Economy.Stocks, stocks);
    EXPECT_EQ(Cdv().ListStructures().size(), 5u);
}

TEST_F(Building, NothingIsBuiltWhereTheHolderOfTheLandWouldCloseIt) {
    Cdv().ChangeStructurePool(Stc("Factory"), 5);
    const auto mayBuild = [] { return Cdv().CanBuildStructure(Rgn("Riverseat"), *StrucDefs.Get(Stc("Factory"))); };
    // Mervanth welcomes everybody's money, but Ormivel holds its land.
    Region("Riverseat").LegitOwner = &Nation("MRV");
    EXPECT_EQ(mayBuild(), BuildCode::NoInvestmentRight);
    Region("Riverseat").Owner = &Nation("MRV");
    EXPECT_NE(mayBuild(), BuildCode::NoInvestmentRight);
}

TEST_F(Building, ThePoolAndTheResourceAreUsedUpButTheMineMayStay) {
    Cdv().ChangeStructurePool(Stc("IronMine"), 1);
    Region("Ironcrest").ResourcesFound = Region("Millbend").ResourcesFound = {{Mer("Iron"), 1}};
    const TStructure* mine = Order("IronMine", "Ironcrest");
    ASSERT_TRUE(mine);
    EXPECT_EQ(Cdv().CanBuildStructure(Rgn("Millbend"), mine->GetDef()), BuildCode::NotInPool);
    EXPECT_EQ(Cdv().CanBuildStructure(Rgn("Ironcrest"), *mine, BuildCheck::Full), BuildCode::Allowed);

    rulUIExtStrucPool = 2;
    EXPECT_EQ(Cdv().GetFamilyLeftToBuild(Stc("IronMine"), HideUnlisted::No), 1);
    EXPECT_EQ(Cdv().CanBuildStructure(Rgn("Ironcrest"), mine->GetDef()), BuildCode::NoFreeResource);
    const TDoubleList sites = Cdv().IdentifyProductionStrucsBuild(3, EcoLog::AI, RecalcLevels::Yes, nullptr);
    EXPECT_TRUE(sites.HasKey(Stc("IronMine")));
    EXPECT_EQ(Cdv().ListBuildRegionsForStruc(Stc("IronMine")).KeyAt(0), Rgn("Millbend"));
}

TEST_F(Building, AStructureThatItsRegionRefusesHasNoEffects) {
    auto buildFort = [] {
        return Cdv().BuildStructure(Stc("Fort"), Rgn("Mistmoor"), GenName, BuildEffects::Run, CheckFirst::No, 100, 1);
    };
    ASSERT_TRUE(buildFort());
    const int prestige = Cdv().GetVP();
    AllowLog("");
    EXPECT_EQ(buildFort(), nullptr);
    EXPECT_EQ(Cdv().GetVP(), prestige);
}

TEST_F(Building, CostsRiseWithInflationCrowdingAndForeignSoil) {
    auto capitalFor = [](int region) {
        return Cdv().GetStructureCost(Stc("IronMine"), region, CountNewOne::Yes).Capital;
    };
    EXPECT_EQ(capitalFor(Rgn("Ironcrest")), 45);
    EXPECT_EQ(capitalFor(Rgn("Riverseat")), 90);
    for (int mine = 0; mine < 6; ++mine) Build("CDV", Rgn("Ironcrest"), "IronMine");
    Cdv().RecountStructures();
    EXPECT_EQ(capitalFor(NoUID), 63);
    Cdv().SetInflation(100);
    EXPECT_EQ(capitalFor(NoUID), 126);
}

TEST_F(Building, AnUpgradeRefundsHalfOfTheOldStructure) {
    StrucDefs.Edit(Stc("Depot")).UpgradeTo1 = Stc("Fort");
    const TDoubleList cost = Cdv().GetUpgradeCost1(Stc("Depot"));
    EXPECT_EQ(cost.GetValue(Mer("Money")), 40 - 10);
    EXPECT_EQ(cost.GetValue(Mer("WarSupplies")), 6 - 1);
    EXPECT_TRUE(Cdv().GetUpgradeCost2(Stc("Depot")).IsEmpty());
}

TEST_F(Building, TheTimeOfBuildingIsNeitherStockNorWealth) {
    TStrucDef& depot = StrucDefs.Edit(Stc("Depot"));
    depot.UpgradeTo1 = Stc("Fort");
    Cdv().BuildStructure(depot.UID, Rgn("Lockspan"), GenName, BuildEffects::Skip, CheckFirst::No, 0, 1);
    const int wealth = Cdv().GetWealth();
    depot.Cost.Days = 9000;

    EXPECT_EQ(Cdv().GetWealth(), wealth);
    Cdv().UpdateBalance();
    EXPECT_EQ(Cdv().GetBalanceValue(Mer("Days")), 0);
    EXPECT_TRUE(Cdv().HasResourcesFor(depot.Cost));
    EXPECT_TRUE(Cdv().PayResourcesList(Cdv().GetUpgradeCost1(depot.UID)));
    EXPECT_EQ(Cdv().GetResource(Mer("Days")), 0);
}

TEST_F(Building, AMillThatNobodyCanFeedLacksItsMaterial) {
    const TStrucDef& mill = *StrucDefs.Get(Stc("WoollenMill"));
    for (const auto& [asset, amount] : mill.GetInputs()) Cdv().SetResource(asset, amount);
    Cdv().UpdateBalance();
    EXPECT_TRUE(ListMissingMaterials(Cdv(), mill, mill.GetInputs()).IsEmpty());
    Cdv().SetResource(Mer("Wool"), 0);
    Cdv().UpdateBalance();
    EXPECT_EQ(ListMissingMaterials(Cdv(), mill, mill.GetInputs()), (TDoubleList{{Mer("Wool"), 4}}));
}

TEST_F(Building, ADecisionIsRefusedByTheFirstTestThatFails) {
    using enum DecisionCode;
    Cdv().AddTakenDecision(Rgn("Gullspire"), Id("rgdRoads"), 0);
    Cdv().Economy.DecisionExcludedAreas = {Id("areaSkerries")};
    Cdv().SetRegionUnknown(Rgn("Redclay"));
    Region("Lockspan").TransportLvl = Transport::Road;
    Region("Fenhollow").SetDevelopment(90);
    Region("Oakmantle").SetForage(1);
    Region("Riverseat").ResourcesPotential.Add(Mer("Gold"), 1);
    Raise("CDV", Rgn("Grainheart"), {"CavalryBrigade"});

    const struct {
        const char *Decision, *Region;
        DecisionCode Want;
    } cases[] = {
        {"Roads", "Mistmoor", Valid},
        {"Roads", "Gullspire", ExcludedByOwnDecision},
        {"Roads", "Larkskerry", ExcludedArea},
        {"Roads", "Redclay", RegionBlockedOrUnknown},
        {"Protectorate", "Reedbend", NotColonialCapital},
        {"Roads", "Riverseat", NotOwned},
        {"Agitators", "Millbend", Owned},
        {"Agitators", "LongRiver", NotLand},
        {"Protectorate", "Palmreach", CannotPay},
        {"ScorchedEarth", "Riverseat", Control},
        {"Expedition", "Riverseat", ColonialPoints},
        {"Development", "Fenhollow", Development},
        {"Roads", "Lockspan", TransportLevel},
        {"Requisition", "Mistmoor", CityLevel},
        {"SupplyBase", "Mistmoor", CannotBuild},
        {"Prospecting", "Mistmoor", NothingToDiscover},
        {"Prospecting", "Riverseat", NoRightToMine},
        {"ScorchedEarth", "Mistmoor", LacksFamily},
        {"ScorchedEarth", "Grainheart", Valid},
        {"Development", "Oakmantle", Pillaged},
    };
    const TDoubleList stocks = Cdv().Economy.Stocks;
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Decision, " in ", c.Region));
        EXPECT_EQ(
            Cdv().CanTakeRegionDecision(Rgn(c.Region), Id(Concat("rgd", c.Decision)), 1, DecisionCheck::NewRequest),
            c.Want);
    }
    EXPECT_EQ(Cdv().CanTakeRegionDecision(Rgn("Mistmoor"), 999, 1, DecisionCheck::NewRequest), UnknownDecision);
    const int prospecting = Id("rgdProspecting"), now = GameSim->CurrentTurn;
    Cdv().AddTakenDecision(Rgn("Riverseat"), prospecting, now);
    EXPECT_EQ(Cdv().CanTakeRegionDecision(Rgn("Riverseat"), prospecting, now, DecisionCheck::Continuation),
              NoRightToMine)
        << "an order that the host has read";
    // Nothing raises our influence in a nation's own land, so no bound is told.
    const TRgnDecisionDef& settlers = *RgnDecisionDefs.Get(Id("rgdSettlers"));
    EXPECT_EQ(GetRefusalText(Cdv(), Rgn("Riverseat"), settlers, ColonialPoints).Key, "strRGDReturnCode15");
    EXPECT_EQ(GetRefusalText(Cdv(), Rgn("Palmreach"), settlers, ColonialPoints).Key, "strRGDReturnCode15Low");
    EXPECT_EQ(Cdv().Economy.Stocks, stocks);
}

TEST_F(Building, ADecisionCountsAgainstItsLimitAndRunsItsCourseAcrossASave) {
    const int roads = Id("rgdRoads"), region = Rgn("Mistmoor");
    Cdv().ChangeDecisionLimit(roads, 2);
    EXPECT_TRUE(Cdv().AddTakenDecision(region, roads, 10));
    EXPECT_FALSE(Cdv().AddTakenDecision(region, roads, 11));
    SaveAndLoad();
    EXPECT_EQ(Cdv().GetDecisionsLeft(roads), 1);
    EXPECT_EQ(Cdv().CanTakeRegionDecision(region, roads, 13, DecisionCheck::Continuation), DecisionCode::Valid);
    EXPECT_EQ(Cdv().CanTakeRegionDecision(region, roads, 14, DecisionCheck::Continuation), DecisionCode::RunItsCourse);
    EXPECT_TRUE(Cdv().RemoveTakenDecision(region, roads));
    EXPECT_EQ(Cdv().GetTakenDecisionTurn(region, roads), -1);
}

TEST_F(Building, ARelativeGainFollowsTheCityAndItsLoyalty) {
    const int requisition = Id("rgdRequisition");
    EXPECT_EQ(Cdv().GetDecisionOutputGain(Rgn("Crownharbour"), requisition).Money, 30);
    RgnDecisionDefs.Edit(requisition).Output.RelBaseUseLoyCoeff = true;
    View(Cdv(), "Crownharbour").SetLoyalty(50);
    EXPECT_EQ(Cdv().GetDecisionOutputGain(Rgn("Crownharbour"), requisition).Money, 15);

    View(Orm(), "Riverseat").SetLoyalty(95);
    Cdv().ApplyDecisionSpecialOutputGain(Rgn("Riverseat"), Id("rgdAgitators"));
    EXPECT_EQ(View(Cdv(), "Riverseat").GetLoyalty(), 10);
    EXPECT_EQ(View(Orm(), "Riverseat").GetLoyalty(), 90) << "else both would be scaled, and we kept less than promised";
}

TEST_F(Building, APoolEntryKeepsItsFieldsInPlace) {
    TActorPoolRec pool;
    pool.MaxUse = 2;
    pool.Title = "Bread & Games";
    pool.ImageID = " Bread.png";
    pool.SubType = "";
    pool.Cost = {.Money = 7, .Capital = 8, .EP = 9};
    pool.ToolChoice[3] = "Last";
    Cdv().SetActorPool(5030, pool);
    SaveAndLoad();

    const TActorPoolRec read = Cdv().GetActorPool(5030);
    EXPECT_EQ(read.Title, "Bread _ Games");
    EXPECT_EQ(read.Cost, pool.Cost);
    EXPECT_EQ(read.ToolChoice[3], "Last");
    const std::string& text = Cdv().Economy.ActorPool.TextAt(0);
    EXPECT_EQ(CountFields(text, '&'), 36);
    EXPECT_EQ(TFaction::ParseActorPool(text).ImageID, "Bread.png") << "older games may have a blank there";
    EXPECT_EQ(TFaction::ParseComplexActor(" Silver&NULL&1").SubType, "Silver") << "and here";
    EXPECT_THAT(text, testing::HasSubstr("&&")) << "the sub-type";
    EXPECT_EQ(TFaction::ParseActorPool("1&0&a&b&c&d&0&0&0&0&0&0&0&0&0&e&f&g&h&i&&44").Cost.Capital, 44);
}

TEST_F(Building, ABadRequestIsDroppedAndTheOthersAreStillCharged) {
    TActorPoolRec draft;
    draft.MaxUse = 1;
    draft.Param1 = 50;
    draft.Cost = {.Money = 2, .Morale = 3};
    for (int volunteers : {5001, 5002}) Cdv().SetActorPool(volunteers, draft);
    EXPECT_TRUE(Cdv().IsActorRequested(5002));

    Cdv().Economy.BuiltActors.Add(Id("uniLineBrigade"), "0");
    TComplexActor request;
    request.Count = 1;
    Cdv().ChangeComplexActorBuilt(5001, request);
    EXPECT_FALSE(Cdv().IsActorRequested(5002));

    ExpectLog("is referenced but requested number is 0");
    const TRequestedActorsCosts bill = Cdv().GetRequestedActorsCosts();
    // City levels of 12, at 50 + 100 morale percent.
    EXPECT_EQ(bill.Cost, (TCosts{.Money = 36, .Morale = 3, .Conscripts = -18}));
    EXPECT_EQ(Cdv().Economy.BuiltActors.Count(), 1);
}
