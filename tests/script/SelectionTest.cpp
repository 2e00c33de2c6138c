// The keywords that select factions, regions and forces, and those that remove forces.
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "script/Scripts.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

class Selection : public World {
protected:
    Selection() { SettleNations(); }

    static std::vector<int> Regions(std::initializer_list<std::string_view> names) {
        std::vector<int> uids;
        for (std::string_view name : names) uids.push_back(Rgn(name));
        return uids;
    }
    static int SelectedRegion() { return Engine().CurRegion ? Engine().CurRegion->UID : NoUID; }
    static void Invade(std::string_view region) {
        if (!Nation("CDV").IsAtWar()) DeclareWar("MRV", "CDV");
        Raise("MRV", Rgn(region), {"MrvLineBrigade"});
    }
    static void Run(std::string_view actions) { EXPECT_EQ(RunActions(actions), 0) << ReportText(); }
};

TEST_F(Selection, AnotherFactionDropsTheRegion) {
    Run("SelectRegion = $rgnMillbend\nSelectFaction = cdv");
    EXPECT_EQ(SelectedRegion(), Rgn("Millbend"));
    Run(Concat("SelectRegion = $rgnMillbend\nSelectFaction = ORM;", Nation("STU").UID));
    EXPECT_EQ(Engine().CurFaction, &Nation("STU"));
    EXPECT_EQ(SelectedRegion(), NoUID);
    Run("SelectFaction = CMN");
    EXPECT_TRUE(!Engine().CurFaction && Engine().NoFaction);
}

TEST_F(Selection, RegionsHeldByTheEnemy) {
    Invade("Millbend");
    Run("SelectRegion = $rgnMillbend;NotEnemy;NotAdj");
    EXPECT_EQ(SelectedRegion(), NoUID);
    Run("SelectRegion = $rgnMillbend;NotEnemy");
    EXPECT_TRUE(Contains(Nation("CDV").Regions->At(Rgn("Millbend")).Neighbours, Engine().CurRegion));
    Run("SelectRegion = $rgnSandstep\nSelectRegion = $rgnFerrygate;CondSkip");
    EXPECT_EQ(SelectedRegion(), Rgn("Sandstep"));
    EXPECT_EQ(RunActions("SelectRegion = 99999\nAddToRegList = 1;99999\nSelectRegInArea = 99999"), 3);
    EXPECT_TRUE(Engine().RegionList.empty());
}

TEST_F(Selection, OptionsOfTheDrawInAnArea) {
    TRegionCmns& commons = *GameSim->Regions;
    Invade("Ferrygate");
    Build("CDV", Rgn("Straitguard"), "Fort");
    Raise("CDV", Rgn("Crownharbour"), {"LineBrigade"}).SetInStructure(true);
    commons.GetItem(Rgn("Lockspan")).TransportLvl = commons.GetItem(Rgn("Oakmantle")).TransportLvl = Transport::Rail;
    commons.GetItem(Rgn("Oakmantle")).BlockState = Block::ByEvent;
    commons.GetItem(Rgn("Ironcrest")).WSUProd = 2;
    commons.GetItem(Rgn("Millbend")).VP = 1;
    Nation("CDV").SetObjective(Rgn("Millbend"), 2);
    commons.BlockadeUpdates();

    const std::pair<const char*, std::vector<int>> cases[] = {
        {"$areaWestland;OwnedCities", Regions({"Ferrygate", "Millbend", "Crownharbour"})},
        {"$areaWestland;OwnedCities;NotEnemy", Regions({"Millbend", "Crownharbour"})},
        {"$areaWestland;OwnedCitiesEmptyFirst;NotEnemy", Regions({"Millbend"})},
        {"$areaCrownLands;OwnedCitiesEmptyFirst", Regions({"Crownharbour"})},
        {"$areaWestland;OpenHarbor", Regions({"Crownharbour"})},
        {"$areaWestland;OpenHarborWSU", Regions({"Crownharbour"})},
        {"$areaNorthCaldrevin;WarSupplies", Regions({"Ferrygate", "Ironcrest", "Millbend"})},
        {"$areaWestland;OwnedVPCities", Regions({"Millbend"})},
        {"$areaWestland;OwnedObjCities", Regions({"Millbend"})},
        {"$areaWestland;OwnedFort", Regions({"Straitguard"})},
        {"$areaWestland;HasRR", Regions({"Lockspan"})},
        {"$areaHeartland;OwnedCities", {}},
    };
    for (const auto& [params, candidates] : cases) {
        SCOPED_TRACE(params);
        Run(Concat("SelectRegInArea = ", params));
        EXPECT_EQ(Engine().RegionList, candidates);
        EXPECT_TRUE(candidates.empty() ? !Engine().CurRegion : Contains(candidates, SelectedRegion()));
    }
}

TEST_F(Selection, LargeCitiesAreDrawnMoreOftenAndDisloyalOnesNeverForRecruits) {
    TFaction& nation = Nation("CDV");
    nation.Regions->At(Rgn("Ferrygate")).SetLoyalty(10);
    // Levels 6 and 3, squared: four draws in five.
    int capitals = 0;
    for (int draw = 0; draw < 1000; ++draw) {
        const int region = TScriptEngine::SelectRegionInArea(nation, Id("areaWestland"), "OwnedCities;Squared")->UID;
        ASSERT_NE(region, Rgn("Ferrygate"));
        capitals += region == Rgn("Crownharbour");
    }
    EXPECT_NEAR(capitals, 800, 50);
    EXPECT_EQ(TScriptEngine::SelectRegionInArea(nation, NoUID, "OwnedCities"), nullptr);
}

TEST_F(Selection, TheRegionList) {
    Run("AddToRegList = $rgnSandstep;word\nAddToRegListFromAreas = $areaHornCoast\n"
        "AddToRegListFromAreas = $areaCrownLands;AreaCapitalOnly");
    EXPECT_EQ(Engine().RegionList, Regions({"Sandstep", "Gatehorn", "Crownharbour"}));

    Run("AddToRegList = $rgnMistmoor;$rgnFenhollow;$rgnMillbend\nPickFromRegList = FavorCityLevel");
    EXPECT_EQ(SelectedRegion(), Rgn("Millbend"));
    Run("AddToRegList = $rgnRedferry\nPickFromRegList = NoLowMC;NotAdj");
    EXPECT_TRUE(!Engine().CurRegion && Engine().RegionList.empty());
    Run("AddToRegList = $rgnRedferry\nPickFromRegList = NoLowMC");
    EXPECT_TRUE(Contains(Nation("CDV").Regions->At(Rgn("Redferry")).Neighbours, Engine().CurRegion));
}

TEST_F(Selection, GroupsAndUnits) {
    TGroup& small = Raise("CDV", Rgn("Sandstep"), {"FieldBattery"});
    TGroup& large = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "General"});
    TUnit* battery = small.GetUnit(0);

    Engine().BindAlias("Guns", small.UID);
    Run(Concat("SelectGroup = Guns\nSelectUnit = ", battery->UID));
    EXPECT_EQ(Engine().CurUnit, battery);
    EXPECT_EQ(RunActions("SelectGroup = 99999\nSelectUnit = 1"), 2);

    Run("PickUnit = $areaWestland;1;4");
    EXPECT_EQ(Engine().CurUnit, battery);
    EXPECT_EQ(Engine().RegionList, Regions({"Sandstep"}));
    Run("SelUnitsInArea = $areaWestland;4;-1");
    EXPECT_TRUE(Engine().CurUnit == battery && !Engine().CurGroup);

    Run("SelMostNumGroup");
    EXPECT_EQ(Engine().CurGroup, &large);
    EXPECT_EQ(Engine().SubUnitList.size(), 5u);
    Run("SelMostNumGroup = Area $areaSouthCaldrevin");
    EXPECT_EQ(Engine().CurGroup, &small);
    large.SetUnitsFixed(2);
    Run("SelMostNumGroup");
    EXPECT_EQ(Engine().CurGroup, &small);
}

TEST_F(Selection, ByName) {
    TUnit* guard = Raise("STU", Rgn("Greathaven"), {"StuLineBrigade"}).GetUnit(0);
    guard->Name = "Sea Guard";
    guard->Fixed = 2;
    guard->GetSubUnit(1)->Name = "Old Blues";

    EXPECT_TRUE(Holds("SelUnqUnit = Sea Guard;OnlyFixed"));
    EXPECT_EQ(Engine().CurUnit, guard);
    EXPECT_EQ(Engine().CurRegion, Nation("STU").Regions->Find(Rgn("Greathaven")));
    for (const char* lines :
         {"SelectUnqUnit = Old Blues", "SelUnqSubUnit = Old Blues;Area $areaIsles", "EvalUnqUnit = Old Blues;FIXED"}) {
        EXPECT_TRUE(Holds(lines)) << lines;
        EXPECT_EQ(Engine().CurSubUnit, guard->GetSubUnit(1)) << lines;
    }
    EXPECT_TRUE(Holds("EvalUnqUnit = Sea Guard;0;NOT"));
    for (const char* lines :
         {"SelUnqUnit = Sea Guard;OnlyUnfixed", "SelUnqUnit = Sea Guard;RestrictFac", "SelUnqUnit = sea guard",
          "SelUnqSubUnit = Old Blues;Region $rgnMillbend", "EvalUnqUnit = Sea Guard;3", "EvalUnqUnit = Sea Guard;NOT"})
        EXPECT_FALSE(Holds(lines)) << lines;
}

TEST_F(Selection, FiltersOfElements) {
    Invade("Ferrygate");
    Raise("STU", Rgn("Greathaven"), {"StuFieldBattery"});
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    army.Entrenchment = 2;
    army.GetUnit(0)->GetSubUnit(0)->SetCohesionPercent(30);
    army.GetUnit(0)->GetSubUnit(1)->Name = "Old Blues";
    army.GetUnit(0)->GetSubUnit(2)->SupplyGen = 0;
    Raise("CDV", Rgn("Sandstep"), {"FieldBattery"}).SetUnitsFixed(FixedForGood);

    const std::pair<const char*, int> cases[] = {
        {"", 5},
        {"Area $areaNorthCaldrevin", 4},
        {"Region $rgnSandstep", 1},
        {"Families $famLineInfantry", 4},
        {"Models $mdlFieldArtillery $mdlGeneral", 1},
        {"Models -1;Domains 0", 5},
        {"Domain 2", 0},
        {"EveryOne", 10},
        {"EveryOne;FactionTags stu", 1},
        {"Enemy", 4},
        {"FriendOnly", 0},
        {"FriendAndSelf", 5},
        {"OnlyPermFixed", 1},
        {"OnlyNotFixed", 4},
        {"UniqueName old  blues", 1},
        {"HealthCohPerc 0 100 0 50", 1},
        {"TrenchLevel 1", 4},
        {"SupplyLevel 0 0;Region $rgnMillbend", 1},
        {"Attributes *NoSuch*", 0},
        {"OnlyGHQCommand", 0},
        {"Group", 0},
    };
    for (const auto& [options, count] : cases) {
        Run(Concat("RegInit = 1\nSelectSubUnits = ", options));
        EXPECT_EQ(CountOf(Engine().SubUnitList), count) << options;
        EXPECT_EQ(Engine().Registries[1], count) << options;
    }

    Run("SelectSubUnits = Enemy");
    EXPECT_EQ(Engine().CurFaction, &Nation("MRV"));
    EXPECT_EQ(Engine().RegionList, Regions({"Ferrygate"}));
    Run("SelMostNumGroup\nSelectSubUnits = Enemy;noSelectorUpdate");
    EXPECT_TRUE(Engine().CurFaction == &Nation("CDV") && Engine().CurGroup == &army);
    EXPECT_EQ(
        RunActions("SelectSubUnits = Area 99999\nSelectSubUnits = Region 99999\nSelectSubUnits = Enemy;FriendOnly"), 3);
}

TEST_F(Selection, WhatIsRemovedLeavesTheWholeSelection) {
    for (const char* removal :
         {"RemoveCuUnit", "RemoveCuSubUnit", "RemoveSubUnits", "RemoveUnqUnit = Doomed", "RemUnqUnit = Doomed"}) {
        SCOPED_TRACE(removal);
        Raise("CDV", Rgn("Millbend"), {"FieldBattery"}).GetUnit(0)->Name = "Doomed";
        Run(Concat("SelectSubUnits\n", removal));
        EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
        EXPECT_TRUE(GameSim->Regions->GetItem(Rgn("Millbend")).Groups.empty());
        EXPECT_TRUE(!Engine().CurGroup && !Engine().CurUnit && !Engine().CurSubUnit && Engine().SubUnitList.empty());
    }

    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery"});
    Run("SelectSubUnits = Families $famLineInfantry\nRemoveSubUnits");
    EXPECT_EQ(army.GetSubUnitCount(), 1);
    EXPECT_EQ(Engine().CurGroup, &army);
}

} // namespace
