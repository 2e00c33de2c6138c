// Supply: from the depots to the troops, and what happens where none arrives.
#include "Campaign.h"

#include "factions/messages/UGameEvent.h"
#include "world/map/URegionDefs.h"

namespace {

class Supply : public Campaign {
protected:
    Supply() {
        const int wagons = Id("uniSupplyTrain"), ships = Id("uniTransports");
        Nation("CDV").SetTransportAssetsUnitDef(wagons, ships, wagons, ships);
        Roll({100}); // nobody finds anything in the fields
    }

    static TGroup& RaiseEmpty(int region, std::initializer_list<std::string_view> units) {
        TGroup& group = Raise("CDV", region, units);
        for (TSubUnit* element : group.Elements()) element->SupplyGen = 0;
        return group;
    }

    static int Carried(const TGroup& group) { return group.GetTotalCurrentSupplies(SupplyType::General); }

    static int StockOnMap() {
        return SumOver(*GameSim->Regions, [](TRegionCmn* region) { return region->SupplyStock; });
    }

    const int Crownharbour = Rgn("Crownharbour");
};

} // namespace

// A line brigade has four elements of 20 hits, each carrying 4 points and eating 2 a turn.
TEST_F(Supply, AnArmyThatIsCutOffEatsItsRationsAndThenStarves) {
    Record(Crownharbour).SupplyStock = 500;
    const TGroup& army = Raise("CDV", Rgn("Dustmarket"), {"LineBrigade"});
    const struct {
        int Carried, Hits;
        bool Supplied;
    } turns[] = {{8, 80, true}, {0, 80, true}, {0, 72, false}, {0, 64, false}}; // 10 % of 20, then 15 % of 18
    for (const auto& turn : turns) {
        ASSERT_TRUE(Host().MakeSupplyDistribution() && Host().CheckAdvResupplyUnits() &&
                    Host().CalcGroupsActivations());
        EXPECT_EQ(Carried(army), turn.Carried);
        EXPECT_EQ(army.GetTotalHits(), turn.Hits);
        EXPECT_EQ(army.GetUnit(0)->IsSupplied(), turn.Supplied);
        EXPECT_EQ(CountMessages("CDV", "strLowRations"), 1) << "while it can still march to a depot";
    }
    EXPECT_EQ(CountMessages("CDV", "strLastRations"), 1);
    EXPECT_EQ(CountMessages("CDV", "strUnSupplyHits"), 2);
    EXPECT_EQ(CountMessages("CDV", MessageType::OutOfSupply), 2);

    for (int turn = 0; turn < 16; ++turn) ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
    EXPECT_EQ(CountMessages("CDV", MessageType::DeadNoSupply), 1);
    EXPECT_EQ(Nation("CDV").Losses.Cause, LossCause::NotRecorded);
}

TEST_F(Supply, WhoeverLeavesHisShipsAtSeaIsToldWhatItCosts) {
    const struct {
        std::string_view Unit;
        int Cohesion; ///< of what the ships can have, in percent
        int Told;
    } fleets[] = {{"Frigates", 80, 0}, {"Frigates", 40, 1}, {"Merchantmen", 40, 0}};
    for (const auto& fleet : fleets) {
        SCOPED_TRACE(Concat(fleet.Unit, ", ", fleet.Cohesion));
        TGroup& group = Raise("CDV", Rgn("LowerGulf"), {fleet.Unit});
        for (TSubUnit* element : group.Elements()) element->Cohesion = element->MaxCohesion() * fleet.Cohesion / 100;
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strWornAtSea"), fleet.Told);
        group.RemoveUnit(*group.GetUnit(0));
    }
}

// Under a good quartermaster all eat less, and each element rounds its own ration. Units of one kind change places from
// month to month.
TEST_F(Supply, HungerIsForetoldTwoTurnsBeforeItAndAgainInTheLastWhateverTheRations) {
    const struct {
        std::string_view Region;
        std::initializer_list<std::string_view> Units;
    } forces[] = {{"LowerGulf", {"Frigates", "Frigates"}},
                  {"LowerGulf", {"BattleSquadron", "Merchantmen", "Frigates", "Frigates"}},
                  {"LowerGulf", {"Transports", "LineBrigade", "LineBrigade", "Frigates"}},
                  {"Dustmarket", {"CavalryBrigade", "CavalryBrigade", "SupplyTrain", "FieldBattery"}}};
    for (const auto& force : forces) {
        TGroup& group = Raise("CDV", Rgn(force.Region), force.Units);
        const bool atSea = RegionDefs.IsWaterRegion(group.StartSubSpace);
        const char *low = atSea ? "strLowSeaRations" : "strLowRations",
                   *last = atSea ? "strLastSeaRations" : "strLastRations";
        for (const int rations : {100, 90, 75}) {
            GameSim->SupplyConsumptionMod = rations;
            for (int stores = 158; stores < 400; stores += 37) {
                SCOPED_TRACE(Concat(force.Units.begin()[0], ", rations ", rations, ", stores ", stores));
                for (TSubUnit* element : group.Elements()) {
                    element->SetHitsPercent(100);
                    element->SupplyGen = 0;
                }
                group.GetUnit(0)->GetSubUnit(0)->SupplyGen = stores;
                group.ShareSupply();
                std::string turns;
                while (!turns.ends_with('H')) {
                    Nation("CDV").Events->Clear();
                    group.AddUnit(group.ExtractUnit(*group.GetUnit(0)), UpdateLevel::None);
                    ASSERT_TRUE(Host().CheckAdvResupplyUnits() && Host().CalcGroupsActivations());
                    turns += CountMessages("CDV", low)                            ? 'l'
                             : CountMessages("CDV", last)                         ? 'L'
                             : group.GetSupplyState() == SupplyState::AllSupplied ? '.'
                                                                                  : 'H';
                }
                EXPECT_THAT(turns, testing::MatchesRegex("\\.*lLH"));
            }
        }
        while (group.Count() > 0) group.RemoveUnit(*group.GetUnit(0));
    }
}

TEST_F(Supply, WhoeverIsInReachOfAStockWhenTheMonthEndsIsNotWarned) {
    ASSERT_TRUE(RegionDefs.RegionAreLinked(Millbend, Grainheart));
    Record(Millbend).SupplyStock = 100;
    constexpr std::pair<const char*, int> places[] = {{"Dustmarket", 1}, {"Grainheart", 0}, {"Millbend", 0}};
    for (const auto& [place, warnings] : places) {
        TGroup& army = RaiseEmpty(Rgn("Dustmarket"), {"LineBrigade"});
        army.GetUnit(0)->AddSupplies(SupplyType::General, 8);
        ASSERT_TRUE(Host().CheckAdvResupplyUnits());
        View("CDV", Rgn(place)).MoveGroupInto(army);
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastRations"), warnings) << place;
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
}

TEST_F(Supply, AHarbourFillsTheShipsInItButNotThoseInTheSeaBesideIt) {
    const int sea = Rgn("WesternShore");
    ASSERT_TRUE(RegionDefs.RegionAreLinked(Crownharbour, sea));
    for (const int place : {sea, Crownharbour}) {
        Record(Crownharbour).SupplyStock = 500;
        TGroup& fleet = RaiseEmpty(sea, {"Frigates"});
        fleet.GetUnit(0)->Supplied = 1;
        View("CDV", place).MoveGroupInto(fleet);
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastSeaRations"), place == sea);
        ASSERT_TRUE(Host().CheckAdvResupplyUnits());
        EXPECT_EQ(Carried(fleet), place == sea ? 0 : fleet.GetTotalSuppliesStorage(SupplyType::General));
        Nation("CDV").KillGroup(fleet, KillWhen::Always);
    }
}

// The first fills up with 16, and the second needs 8.
TEST_F(Supply, ForcesThatShareAStockAreWarnedWhenItFeedsOnlyOneOfThem) {
    GameSim->SupplyProductionMod = 0;
    std::vector<TGroup*> armies;
    for (int army = 0; army < 2; ++army) {
        armies.push_back(&RaiseEmpty(Rgn("Dustmarket"), {"LineBrigade"}));
        armies.back()->GetUnit(0)->AddSupplies(SupplyType::General, 8);
    }
    ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    for (TGroup* army : armies) View("CDV", Grainheart).MoveGroupInto(*army);
    for (const auto& [stock, warnings] : {std::pair{23, 2}, {24, 0}}) {
        Record(Millbend).SupplyStock = stock;
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastRations"), warnings) << stock;
    }
}

// A brigade eats 8 a turn.
TEST_F(Supply, HungerIsForetoldAsTheStoresTheYieldsTheWagonsAndTheGuestsWillHaveIt) {
    rulDiplomacyMode = DiplomacyMode::ByRelationship;
    Nation("CDV").AlterRelationship(Nation("ORM"), 100, RelationChange::Set);
    Nation("ORM").AlterRelationship(Nation("CDV"), 100, RelationChange::Set);
    ASSERT_TRUE(GameSim->Regions->HasSupplyRight(Nation("ORM"), Millbend));
    const struct {
        const char* Case;
        int Stock, YieldPercent, StockInReach, Guests;
        bool Hungers;
        int WagonDays = 30;
    } cases[] = {{"an empty town", 0, 0, 0, 0, true},
                 {"its stock", 8, 0, 0, 0, false},
                 {"its yield", 0, 100, 0, 0, false},
                 {"wagons", 0, 0, 900, 0, false},
                 {"a guest who eats last", 31, 0, 0, 1, true},
                 {"enough for both", 32, 0, 0, 1, false},
                 {"wagons that are too slow", 0, 0, 900, 0, true, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        supMaxDistanceInDays = c.WagonDays;
        for (TRegionCmn* region : *GameSim->Regions) region->SupplyStock = 0;
        std::vector<TGroup*> armies{&RaiseEmpty(Millbend, {"LineBrigade"})};
        for (int guest = 0; guest < c.Guests; ++guest) armies.push_back(&Raise("ORM", Millbend, {"LineBrigade"}));
        for (TGroup* army : armies)
            for (TSubUnit* element : army->Elements()) element->SupplyGen = 0;
        for (TGroup* army : armies)
            for (TUnit* unit : army->Units) unit->Supplied = 1;
        Record(Millbend).SupplyStock = c.Stock;
        GameSim->SupplyProductionMod = c.YieldPercent;
        Record(Crownharbour).SupplyStock = c.StockInReach;
        for (const char* nation : {"CDV", "ORM"}) Nation(nation).Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastRations"), c.Hungers && c.Guests == 0);
        EXPECT_EQ(CountMessages("ORM", "strLastRations"), c.Hungers && c.Guests > 0);

        GameSim->Regions->AddRegionProduction();
        if (c.StockInReach > 0) ASSERT_TRUE(Host().MakeSupplyDistribution()); // else they would take from here
        ASSERT_TRUE(Host().CheckAdvResupplyUnits());
        const bool hungers =
            AnyWhere(armies, [](const TGroup* army) { return army->GetSupplyState() != SupplyState::AllSupplied; });
        EXPECT_EQ(hungers, c.Hungers);
        for (TGroup* army : armies) army->GetFaction()->KillGroup(*army, KillWhen::Always);
    }
}

// Three full brigades eat up the one store, and the other has enough for the fourth.
TEST_F(Supply, AStoreNextDoorThatOthersEatUpTakesNothingFromTheNext) {
    GameSim->SupplyProductionMod = 0;
    for (const auto& [crowded, quiet] : {std::pair{Millbend, Crownharbour}, {Crownharbour, Millbend}}) {
        SCOPED_TRACE(RegionDefs.Get(crowded)->Name);
        std::vector<TGroup*> armies{&RaiseEmpty(Grainheart, {"LineBrigade"})};
        for (int guest = 0; guest < 3; ++guest) armies.push_back(&Raise("CDV", crowded, {"LineBrigade"}));
        for (const int stock : {7, 8}) {
            for (TSubUnit* element : armies[0]->Elements()) element->SupplyGen = 0;
            armies[0]->GetUnit(0)->Supplied = 1;
            Record(crowded).SupplyStock = 1;
            Record(quiet).SupplyStock = stock;
            Nation("CDV").Events->Clear();
            ASSERT_TRUE(Host().CalcGroupsActivations());
            EXPECT_EQ(CountMessages("CDV", "strLastRations"), stock < 8);
            ASSERT_TRUE(Host().CheckAdvResupplyUnits());
            EXPECT_EQ(armies[0]->GetUnit(0)->IsSupplied(), stock >= 8);
        }
        for (TGroup* army : armies) Nation("CDV").KillGroup(*army, KillWhen::Always);
    }
}

// Its garrison is as hungry, but no wagon gets in to it.
TEST_F(Supply, ABesiegedTownTakesNothingFromAStoreNextDoor) {
    GameSim->SupplyProductionMod = 0;
    Build("CDV", Grainheart, "Depot").UpdateActiveState(Activate::Yes);
    TGroup &garrison = RaiseEmpty(Millbend, {"LineBrigade"}), &army = RaiseEmpty(Crownharbour, {"LineBrigade"});
    garrison.SetInStructure(true);
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    ASSERT_TRUE(View("CDV", Millbend).Contested);
    garrison.GetUnit(0)->Supplied = 0;
    army.GetUnit(0)->Supplied = 1;
    for (TRegionCmn* region : *GameSim->Regions) region->SupplyStock = 0;
    for (const int stock : {7, 8}) {
        Record(Grainheart).SupplyStock = stock;
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastRations"), stock < 8);
    }
    ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    EXPECT_TRUE(army.GetUnit(0)->IsSupplied());
}

TEST_F(Supply, NobodyIsWarnedOfHungerUnderRulesWithoutStocks) {
    for (const int rules : {SupplyMode::None, SupplyMode::Simple, SupplyMode::Stocks}) {
        rulSupply = rules;
        RaiseEmpty(Rgn("Dustmarket"), {"LineBrigade"});
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", "strLastRations") > 0, rules == SupplyMode::Stocks) << rules;
    }
}

TEST_F(Supply, AStarvingArmyIsOutOfSuppliesThoughItsGeneralNeedsNone) {
    TGroup& army = RaiseEmpty(Rgn("Dustmarket"), {"General", "LineBrigade"});
    ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    EXPECT_TRUE(army.GetUnit(0)->IsSupplied());
    EXPECT_EQ(CountMessages("CDV", MessageType::OutOfSupply), 1);
    EXPECT_EQ(CountMessages("CDV", MessageType::PartialSupply), 0);
}

TEST_F(Supply, TroopsDrawOnTheStockOfTheirRegionOrOfTheNext) {
    ASSERT_TRUE(RegionDefs.RegionAreLinked(Millbend, Grainheart));
    for (int region : {Millbend, Grainheart}) {
        SCOPED_TRACE(region);
        Record(Millbend).SupplyStock = 100;
        TGroup& army = RaiseEmpty(region, {"LineBrigade"});
        ASSERT_TRUE(Host().CheckAdvResupplyUnits());
        EXPECT_TRUE(army.GetUnit(0)->IsSupplied());
        EXPECT_EQ(Carried(army), 16);
        EXPECT_EQ(Record(Millbend).SupplyStock, 100 - 16 - 8);
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
    EXPECT_EQ(Record(Grainheart).SupplyFlow.LandReceived[SupplyType::General], 24);
}

TEST_F(Supply, EnemyShipsInTheStraitKeepSuppliesFromTheArmyBeyond) {
    const int strait = Rgn("Straitguard"), gatehorn = Rgn("Gatehorn");
    Own("CDV", strait);
    Build("CDV", strait, "Depot");
    View("CDV", gatehorn).SetControl(50);
    bloValueBySU_LinkCut = bloMaxPerc_LinkCut = 100;
    const auto carriedAfterATurn = [&] {
        Record(strait).SupplyStock = 200;
        TGroup& army = RaiseEmpty(gatehorn, {"LineBrigade"});
        EXPECT_TRUE(Host().CheckAdvResupplyUnits());
        const int carried = Carried(army);
        Nation("CDV").KillGroup(army, KillWhen::Always);
        return carried;
    };
    EXPECT_EQ(carriedAfterATurn(), 16);
    Raise("CDV", strait, {"SupplyTrain"});
    Raise("MRV", Rgn("TheNarrows"), {"MrvFrigates"});
    EXPECT_EQ(carriedAfterATurn(), 0);
}

TEST_F(Supply, NothingGetsOutOfABesiegedTown) {
    Record(Millbend).SupplyStock = 100;
    TGroup& wagons = Raise("CDV", Millbend, {"SupplyTrain"});
    wagons.SetInStructure(true);
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    const TGroup& relief = RaiseEmpty(Grainheart, {"LineBrigade"});
    ASSERT_TRUE(View("CDV", Millbend).Contested);
    ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    EXPECT_EQ(Record(Millbend).SupplyStock, 100);
    EXPECT_EQ(Carried(relief), 0);
}

TEST_F(Supply, WagonsFeedTheirNeighboursUpToThreeQuarters) {
    const TGroup& wagons = Raise("CDV", Grainheart, {"SupplyTrain"});
    const TGroup& army = RaiseEmpty(Grainheart, {"LineBrigade"});
    ASSERT_TRUE(Host().CheckAdvResupplyUnits());
    // Three hand-overs of 5 pass 75 % of 16; then the brigade eats.
    EXPECT_EQ(Carried(wagons), 80 - 15);
    EXPECT_EQ(Carried(army), 15 - 8);
}

TEST_F(Supply, StocksTravelToDepotsAndWagonsWithinReachAndNothingIsLost) {
    Build("CDV", Grainheart, "Depot").UpdateActiveState(Activate::Yes);
    const TGroup& wagons = RaiseEmpty(Millbend, {"SupplyTrain"});
    const TGroup& loading = RaiseEmpty(Crownharbour, {"SupplyTrain"});
    Record(Crownharbour).SupplyStock = 400;

    supMaxDistanceInDays = 0;
    ASSERT_TRUE(Host().MakeSupplyDistribution());
    EXPECT_GT(Carried(loading), 0);
    EXPECT_EQ(Record(Crownharbour).SupplyStock, 400 - Carried(loading));
    EXPECT_EQ(Record(Crownharbour).SupplyFlow.LandSent[SupplyType::General], 0) << "it was loaded on the spot";

    supMaxDistanceInDays = 30;
    Verbosity_Supp = true;
    ASSERT_TRUE(Host().MakeSupplyDistribution());
    EXPECT_GT(Record(Grainheart).SupplyStock, 0);
    EXPECT_GT(Carried(wagons), 0);
    EXPECT_EQ(StockOnMap() + Carried(wagons) + Carried(loading), 400);
    EXPECT_EQ(Record(Rgn("Redferry")).SupplyStock, 0) << "the enemy's town";
    EXPECT_EQ(Nation("CDV").Groups.Count(), 2) << "the wagon that measured the ways is gone";
    EXPECT_TRUE(Verbosity_Supp);
}

TEST_F(Supply, TroopsAtRestKeepConqueredLandOpen) {
    GameSim->LoyaltyRule = true;
    const int redferry = Rgn("Redferry");
    GameSim->Regions->TransfertStruc(Nation("CDV"), redferry, {});
    View("CDV", redferry).SetControl(100);
    Build("CDV", redferry, "Depot").UpdateActiveState(Activate::Yes);
    TGroup& army = Raise("CDV", redferry, {"LineBrigade"});
    for (const int posture : {Posture::Defensive, Posture::Passive}) {
        army.SetPosture(posture);
        Record(redferry).SupplyStock = 0;
        Record(Crownharbour).SupplyStock = 400;
        ASSERT_TRUE(Host().MakeSupplyDistribution());
        EXPECT_GT(Record(redferry).SupplyStock, 0) << posture;
    }
}

TEST_F(Supply, MerchantShipsCarrySupplyToAPortOverseas) {
    const int gatehorn = Rgn("Gatehorn"), sea = RegionDefs.GetAdjWaterRegionsList(Crownharbour).at(0);
    Own("CDV", gatehorn);
    GameSim->Regions->TransfertStruc(Nation("CDV"), gatehorn, {});
    Nation("CDV").Trade.CommerceZones = {{sea, 10}};
    Raise("CDV", sea, {"Transports"});
    GameSim->CalcRegionCommons();
    supMaxDistanceInDays = 0;
    Record(Crownharbour).SupplyStock = 600;

    ASSERT_TRUE(Host().MakeSupplyDistribution());
    const int shipped = Record(Crownharbour).SupplyFlow.NavalSent[SupplyType::General];
    EXPECT_GT(shipped, 0);
    EXPECT_LE(shipped, 20 * Nation("CDV").GetSeaSupplyCapacity(0));
    EXPECT_EQ(StockOnMap(), 600);
    EXPECT_EQ(CountMessages("CDV", "strNPSUsed"), 1);
}

TEST_F(Supply, UnderTheSimpleRulesATownFeedsAndEnemyLandDoesNot) {
    rulSupply = 1;
    Record(Millbend).SupplyProd = 10;
    const TGroup& atHome = RaiseEmpty(Millbend, {"LineBrigade"});
    const TGroup& abroad = RaiseEmpty(Rgn("Dustmarket"), {"LineBrigade"});
    ASSERT_TRUE(Host().RenewSimpleSupply() && Host().CheckAdvResupplyUnits() && Host().CheckUnitsSupply());
    EXPECT_EQ(atHome.GetTotalHits(), 80);
    EXPECT_EQ(Carried(atHome), 16);
    EXPECT_EQ(abroad.GetTotalHits(), 72);
    EXPECT_EQ(CountMessages("CDV", "strUnSupplyHits"), 0);
}
