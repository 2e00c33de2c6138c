// A faction's groups: finding, naming, lending, keeping up and showing them.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct FactionForces : World {
    TFaction& Realm = Nation("CDV");
    const int Home = Rgn("Millbend");
    TUnitDef* Column = nullptr; ///< one element, with a round price

    FactionForces() {
        TModel model = *UnitDefs.Get(Id("uniLineBrigade"))->GetFirstModel();
        model.NationTag = "CDV";
        model.CustomNames = {};
        model.Cost = {.Money = 100, .Steel = 30, .Conscripts = 50, .WSU = 10};
        model.UpkeepCoeff = 100;
        TUnitDef def;
        def.Name = "Column";
        def.NationTag = "CDV";
        model.UID = Models.Count();
        def.UID = UnitDefs.Count();
        def.Models = {{Models.Add(std::make_unique<TModel>(model))->UID, 1}};
        Column = UnitDefs.Add(std::make_unique<TUnitDef>(def));
    }

    TGroup& Army(int columns, int region = NoUID) {
        TGroup& group =
            *Realm.CreateGroupWithUnit(region == NoUID ? Home : region, Column->UID, MarkUnit::No, FreshUnit::No);
        while (group.Count() < columns) group.CreateUnit(Column->UID)->Reinforce();
        group.Update(UpdateLevel::Full);
        return group;
    }
    TGroup& ArmyAt(int x, const char* name) {
        TGroup& group = Army(1);
        group.StartX = x;
        group.StartY = 500;
        group.CustomName = name;
        return group;
    }
};

TEST_F(FactionForces, AUnitIsFoundWhereverItGoes) {
    TGroup &first = Army(2), &second = Army(1), &foreign = Raise("ORM", Home, {"LineBrigade"});
    TUnit& unit = *first.GetUnit(0);
    second.AddUnit(unit, UpdateLevel::Full);
    EXPECT_EQ(Realm.GetUnitByUID(unit.UID), &unit);

    ASSERT_TRUE(foreign.BorrowUnit(unit, FreeEmpty::No, TakeOver::Yes));
    EXPECT_EQ(Realm.GetUnitByUID(unit.UID), nullptr);
    EXPECT_EQ(GameSim->Factions->GetUnitByUID(unit.UID), &unit);

    Nation("ORM").RenumberGroup(foreign, 1000999);
    EXPECT_EQ(GameSim->Factions->GetGroupByUID(1000999), &foreign);
    EXPECT_EQ(Nation("ORM").GetUnitByUID(unit.UID), &unit);
}

TEST_F(FactionForces, AKilledGroupLeavesEveryListAtOnceButCanStillBeRead) {
    TGroup& army = Army(1);
    Realm.FillUnitsList();
    Realm.FillGroupsList();
    Realm.BuildGroupGrid(nullptr);
    ExpectLog("Group is not empty");
    EXPECT_FALSE(Realm.KillGroup(army));

    GameSim->Regions->Frozen = true;
    ASSERT_TRUE(Realm.KillGroup(army, KillWhen::Always));
    EXPECT_TRUE(army.Killed);
    EXPECT_EQ(Realm.GetGroupByUID(army.UID), nullptr);
    EXPECT_EQ(Realm.GetUnitByUID(army.GetUnit(0)->UID), nullptr);
    EXPECT_THAT(GameSim->Regions->GetItem(Home).Groups, IsEmpty());
    EXPECT_THAT(Realm.Listed.UnitsList, IsEmpty());
    EXPECT_THAT(Realm.Listed.GroupsList, IsEmpty());
    EXPECT_THAT(Realm.Listed.GroupGrid, IsEmpty());
}

TEST_F(FactionForces, TheLastElementTakesItsUnitAndGroupAlong) {
    TGroup& army = Army(2);
    Realm.FillUnitsList();
    EXPECT_FALSE(Realm.RemoveSubUnit(*army.GetUnit(0)->GetSubUnit(0)));
    EXPECT_THAT(Realm.Listed.UnitsList, ElementsAre(army.GetUnit(0)));
    EXPECT_TRUE(Realm.RemoveSubUnit(*army.GetUnit(0)->GetSubUnit(0)));
    EXPECT_TRUE(Realm.Groups.IsEmpty());
}

TEST_F(FactionForces, ARecruitStartsWeakAndUnpaid) {
    const TUnit& unit = *Realm.CreateGroupWithUnit(Home, Column->UID, MarkUnit::Yes, FreshUnit::Yes)->GetUnit(0);
    EXPECT_TRUE(unit.IsNewRecruit());
    EXPECT_TRUE(unit.HasMarkedElement());
    EXPECT_EQ(unit.GetTotalHits(), 1);
}

TEST_F(FactionForces, UnitsTakeTheFreeNamesAndThenTheFreeNumbers) {
    FactionDefs.Edit(Realm.DefUID).UnitNumbering = 0;
    Column->CustomNames = {{NoUID, " Old Guard"}, {999, "Elsewhere"}, {NoUID, "OLD GUARD"}};
    TGroup& army = Army(4);
    Lines names;
    for (const TUnit* unit : army.Units) names.push_back(unit->Name);
    EXPECT_THAT(names, testing::UnorderedElementsAre("Old Guard", "I. Column", "II. Column", "III. Column"));

    for (TUnit* unit : army.Units.Snapshot())
        if (unit->Name == "II. Column") army.RemoveUnit(*unit);
    EXPECT_EQ(Realm.GetNewUnitName(*Column), "II. Column");
}

TEST_F(FactionForces, StacksWithoutALeaderAreNumbered) {
    FactionDefs.Edit(Realm.DefUID).GroupNumbering = 1;
    ldrCommandMaximaRank2 = 99;
    rulColonialMode = RuleMode::None;
    TGroup& first = Army(2);
    const TGroup &second = Army(2), &single = Army(1);
    Realm.UpdateGroupNames();
    EXPECT_EQ(first.GetName(), "1st Detachment");
    EXPECT_EQ(second.GetName(), "2nd Detachment");
    EXPECT_EQ(single.GetName(), single.GetUnit(0)->GetDisplayName());

    first.CustomName = "Old Guard";
    Realm.UpdateGroupNames();
    EXPECT_EQ(second.GetName(), "2nd Detachment") << "the player knows it by that name";
}

TEST_F(FactionForces, BorrowedFleetsCanBeToldApart) {
    const TGroup &first = Raise("ORM", Rgn("MiddleOcean"), {"StuFrigates", "StuFrigates"}),
                 &second = Raise("ORM", Home, {"StuFrigates", "StuFrigates"});
    Nation("ORM").UpdateGroupNames();
    EXPECT_NE(first.GetName(), second.GetName());
}

TEST_F(FactionForces, StructuresTakeTheFactionsNamesInTurn) {
    const TStrucDef& fort = *StrucDefs.Get(Id("stcFort"));
    for (const char* name : {"Fort Oak", "", "Fort Ash"}) Realm.mdlStrucCustName(fort.Family, name);
    EXPECT_EQ(Build("CDV", Home, "Fort").Name, "Fort Oak");
    EXPECT_EQ(Build("CDV", Rgn("Ferrygate"), "Fort").Name, "Fort Ash");
    EXPECT_EQ(Realm.GetNewStrucName(fort), fort.Name);
}

TEST_F(FactionForces, TheGroupThatFitsIsLentAndComesBack) {
    Army(8);
    const int strength = Army(3).GetStrength();
    Army(1);
    TFaction& ally = Nation("ORM");
    EXPECT_TRUE(Realm.CanLendForces(ally, ForceKind::Land, strength, strength, 0));
    EXPECT_FALSE(Realm.CanLendForces(ally, ForceKind::Naval, strength, 1, 0));

    const TFaction::TLease lease = Realm.LeaseGroups(ally, strength, 0, ForceKind::Land, DryRun::No);
    EXPECT_EQ(lease.UnitsMoved, 3);
    EXPECT_EQ(lease.Groups, ally.Groups.Snapshot());
    EXPECT_EQ(Realm.Groups.Count(), 2);
    EXPECT_GT(ally.GetLentPower(Realm, AnyKind), 0);

    EXPECT_EQ(Realm.GetBackUnits(ally, AnyKind), 3);
    EXPECT_TRUE(ally.Groups.IsEmpty());
    EXPECT_EQ(Realm.GetAllUnits().size(), 12u);
}

TEST_F(FactionForces, AGroupCountsOnceAmongWhatCanBeLent) {
    const int strength = Army(3).GetStrength(), wanted = strength * 10 / 3; // fits the second pass and the third
    EXPECT_TRUE(Realm.CanLendForces(Nation("ORM"), ForceKind::Land, wanted, strength, 0));
    EXPECT_FALSE(Realm.CanLendForces(Nation("ORM"), ForceKind::Land, wanted, strength + 1, 0));
}

TEST_F(FactionForces, WhoeverLendsTroopsKeepsHisPlanes) {
    Army(2);
    const TGroup& wing = Raise("CDV", Home, {"ScoutWing", "Airfield"});
    EXPECT_EQ(Realm.LeaseUnits(Nation("ORM"), ForceKind::Land, 0), 2);
    EXPECT_THAT(Realm.Groups.Snapshot(), ElementsAre(&wing));
}

TEST_F(FactionForces, WhoeverLendsShipsKeepsHisMerchantsAndGetsHisAdmiralBack) {
    const TGroup& merchants = Raise("CDV", Home, {"Merchantmen"});
    Raise("CDV", Home, {"Commodore", "Frigates"});
    TFaction& ally = Nation("ORM");
    EXPECT_EQ(Realm.LeaseUnits(ally, ForceKind::Naval, 0), 2);
    EXPECT_THAT(Realm.Groups.Snapshot(), ElementsAre(&merchants));
    EXPECT_EQ(Realm.GetBackUnits(ally, ForceKind::Land), 0);
    EXPECT_EQ(Realm.GetBackUnits(ally, ForceKind::Naval), 2);
}

TEST_F(FactionForces, WhatAnAllyHasMergedComesHomeAsTheForcesThatWereLent) {
    for (const char* name : {"First Column", "Second Column"}) {
        Raise("CDV", Home, {"LineBrigade", "LineBrigade"}).CustomName = name;
        Raise("CDV", Home, {"Frigates", "Frigates"}).DebugName =
            Concat(name, " at Sea|", TGroup::NoLeaderName, '|', Home, "|2|");
    }
    TFaction& ally = Nation("ORM");
    ASSERT_EQ(Realm.LeaseUnits(ally, AnyKind, 0), 8);
    for (const int kind : {ForceKind::Land, ForceKind::Naval}) {
        TListGroups lent = ally.Groups.Snapshot();
        std::erase_if(lent, [&](const TGroup* group) { return group->GetKind() != kind; });
        ASSERT_EQ(lent.size(), 2u);
        lent[0]->AddGroup(*lent[1], FreeEmpty::Yes);
    }
    ASSERT_EQ(ally.Groups.Count(), 2);

    EXPECT_EQ(Realm.GetBackUnits(ally, AnyKind), 8);
    Lines names;
    for (const TGroup* group : Realm.Groups) names.push_back(group->GetName());
    EXPECT_THAT(names, testing::UnorderedElementsAre("First Column", "Second Column", "First Column at Sea",
                                                     "Second Column at Sea"));
}

TEST_F(FactionForces, LentTroopsKeepTheNameOfTheirForceWhenAnAllyShipsThem) {
    Raise("CDV", Home, {"LineBrigade"}).CustomName = "First Column";
    TFaction& ally = Nation("ORM");
    ASSERT_EQ(Realm.LeaseUnits(ally, AnyKind, 0), 1);
    TGroup& guests = *ally.Groups[0];
    guests.CustomName = "Guests";
    TGroup& fleet = Raise("ORM", Home, {"Transports"});
    fleet.AddGroup(guests, FreeEmpty::Yes);
    fleet.SplitLandFromNav();

    EXPECT_EQ(Realm.GetBackUnits(ally, AnyKind), 1);
    EXPECT_EQ(Realm.Groups[0]->GetName(), "First Column");
}

TEST_F(FactionForces, LentTroopsComeHomeAboardTheirShips) {
    TGroup& fleet = Raise("CDV", Home, {"Transports", "Transports"});
    TGroup& column = Raise("CDV", Home, {"LineBrigade"});
    TUnit& brigade = *column.GetUnit(0);
    fleet.AddGroup(column, FreeEmpty::Yes);
    brigade.ForceName = "First Column"; // as noted when it boarded
    TFaction& ally = Nation("ORM");
    ASSERT_EQ(Realm.LeaseUnits(ally, AnyKind, 0), 3);
    EXPECT_EQ(brigade.ForceName, "First Column");

    EXPECT_EQ(Realm.GetBackUnits(ally, AnyKind), 3);
    EXPECT_EQ(Realm.Groups.Count(), 1) << "nobody is left in the water";
}

TEST_F(FactionForces, TroopsAboardLentShipsStayWhereTheseAreCalledHome) {
    Raise("CDV", Home, {"Transports", "Transports"});
    TFaction& ally = Nation("ORM");
    ASSERT_EQ(Realm.LeaseUnits(ally, ForceKind::Naval, 0), 2);
    TGroup& fleet = *ally.Groups[0];
    fleet.AddGroup(Raise("ORM", Home, {"OrmLineBrigade", "OrmLineBrigade"}), FreeEmpty::Yes);
    const std::string ofShips = fleet.GetName();

    EXPECT_EQ(Realm.GetBackUnits(ally, ForceKind::Naval), 2);
    ASSERT_EQ(ally.Groups.Count(), 1);
    EXPECT_EQ(ally.Groups[0]->Count(), 2);
    EXPECT_NE(ally.Groups[0]->GetName(), ofShips);
}

TEST_F(FactionForces, TheGuardOfTheCapitalCanBeKeptBack) {
    SettleNations();
    const TGroup& guard = Army(1, Rgn("Crownharbour"));
    Army(2);
    EXPECT_EQ(Realm.LeaseUnits(Nation("ORM"), AnyKind, LendFlag::KeepCapitalGuard), 2);
    EXPECT_THAT(Realm.Groups.Snapshot(), ElementsAre(&guard));
}

TEST_F(FactionForces, UpkeepIsAShareOfThePriceAndLessInTrenches) {
    rulUnitMaintainance = true;
    milPercUnitUpkeep = 10;
    milTrenchReductionUpkeep = 20;
    milMilitaryUnitUpkeepGobalCoeffH = 200;
    const TGroup& inTheOpen = Army(1);
    TGroup& dugIn = Army(1);
    dugIn.Entrenchment = 9;

    // 110 percent of one element, of which a tenth, doubled.
    const TUnitUpkeep upkeep = Realm.GetUnitUpkeep();
    EXPECT_THAT((std::array{upkeep.Money, upkeep.Goods, upkeep.Conscripts, upkeep.Officers}),
                ElementsAre(22, 9, 11, 0));
    const auto sumUpElements = [&] {
        double sum = 0;
        for (const TGroup* group : {&inTheOpen, static_cast<const TGroup*>(&dugIn)})
            for (const TSubUnit* element : group->Elements())
                sum += Realm.GetMoneyUpkeep(element->GetModel(), element->GetCosts(), group);
        return std::lround(sum);
    };
    EXPECT_EQ(sumUpElements(), 22);
    rulEconomyMode = RuleMode::Simple;
    EXPECT_EQ(Realm.GetUnitUpkeep().Money, 31);
    EXPECT_EQ(sumUpElements(), 31);
    GameSim->IsTutorial = true;
    EXPECT_EQ(Realm.GetUnitUpkeep().Money, 0) << "a lesson charges none";
    GameSim->IsTutorial = false;
    rulUnitMaintainance = false;
    EXPECT_EQ(Realm.GetUnitUpkeep().Money, 0);
}

TEST_F(FactionForces, NoMoreConscriptsGoHomeThanThereAre) {
    rulUnitMaintainance = true;
    milConscriptBasePeaceDecay = milConscriptBaseLimitedWarDecay = milConscriptBaseFullWarDecay = 100;
    Realm.SetMorale(50);
    EXPECT_EQ(Realm.GetConscriptDecay(500), 50);
    Realm.SetMorale(0);
    EXPECT_EQ(Realm.GetConscriptDecay(500), 500);
}

TEST_F(FactionForces, UnpaidUpkeepHitsTheFirstShareOfTheUnits) {
    rulUnitMaintainance = true;
    const TGroup& army = Army(4);
    const int full = army.GetUnit(0)->GetTotalHits();
    EXPECT_EQ(Realm.ApplyUpkeepShock({.HitsLoss = 999, .HitsShare = 60}), 2);
    std::vector<int> hits;
    for (const TUnit* unit : army.Units) hits.push_back(unit->GetSubUnit(0)->Hits);
    EXPECT_THAT(hits, ElementsAre(1, 1, full, full));
}

TEST_F(FactionForces, RailwaysBurnFuelUnlessDestroyed) {
    rulUnitMaintainance = rulPowerUsage = true;
    SettleNations();
    for (int region = Rgn("Gullspire"); region <= Rgn("Straitguard"); ++region) {
        GameSim->Regions->GetItem(region).TransportLvl = region < 11 ? Transport::DoubleRail : Transport::DestroyedRail;
        GameSim->Regions->GetItem(region).SetDevelopment(75);
    }
    EXPECT_EQ(Realm.GetAllPowerUsage(), 9);
    Realm.AILevel = PlayedBy::VeryHardAI;
    EXPECT_EQ(Realm.GetAllPowerUsage(), 3);
}

TEST_F(FactionForces, SimpleRedeploymentsAreCounted) {
    rulStratRedeploy = 1;
    Redeployment = 1;
    const TGroup& army = Army(1);
    EXPECT_FALSE(Realm.CanRedeployGroup(army)) << "without control of the region";
    Own("CDV", Home);
    EXPECT_TRUE(Realm.CanRedeployGroup(army));
    Realm.Military.StratRedeploysUsed = 1;
    EXPECT_FALSE(Realm.CanRedeployGroup(army));
}

TEST_F(FactionForces, ListsSortNamesByTheirFirstThreeCharacters) {
    TGroup &alpha = ArmyAt(0, "Alpha"), &twelfth = ArmyAt(0, "12th"), &fifth = ArmyAt(0, "5th"),
           &hundredth = ArmyAt(0, "100th");
    Realm.FillGroupsList(GroupSort::Name);
    EXPECT_THAT(Realm.Listed.GroupsList, ElementsAre(&fifth, &hundredth, &twelfth, &alpha));

    alpha.GetUnit(0)->Fixed = 3;
    Realm.FillGroupsList(GroupSort::Name, GroupFilter::Fixed);
    EXPECT_THAT(Realm.Listed.GroupsList, ElementsAre(&alpha));
    Realm.FillUnitsList(UnitSort::Hits, Family::Cavalry);
    EXPECT_THAT(Realm.Listed.UnitsList, IsEmpty());

    TGroup& battered = Raise("CDV", Home, {"LineBrigade"});
    TUnit& remnant = *battered.GetUnit(0);
    while (remnant.Count() > 1) remnant.RemoveSubUnit(*remnant.GetSubUnit(0));
    Realm.FillGroupsList(GroupSort::Name, GroupFilter::LowHits);
    EXPECT_THAT(Realm.Listed.GroupsList, ElementsAre(&battered)) << "lost regiments count as well";
}

TEST_F(FactionForces, CyclingReachesEveryGroupOfTheSpot) {
    TGroup &small = ArmyAt(500, "van"), &first = ArmyAt(501, "Main"), &twin = ArmyAt(502, "Main");
    TGroup& apart = ArmyAt(600, "Picket");
    EXPECT_EQ(Realm.GetNextGroup(first), &twin);
    EXPECT_EQ(Realm.GetNextGroup(twin), &small);
    EXPECT_EQ(Realm.GetNextGroup(small), &first);
    EXPECT_EQ(Realm.GetNextGroup(apart), &apart);
}

TEST_F(FactionForces, GroupsCloseTogetherShareACounter) {
    TGroup &one = ArmyAt(500, "One"), &other = ArmyAt(505, "Other");
    Realm.BuildGroupGrid(nullptr);
    ASSERT_EQ(Realm.Listed.GroupGrid.size(), 1u);
    EXPECT_EQ(Realm.Listed.GroupGrid[0]->Display.StackedCount, 2);

    Realm.BuildGroupGrid(&one);
    EXPECT_THAT(Realm.Listed.GroupGrid, ElementsAre(&one));
    EXPECT_EQ(one.Display.StackedCount, 2);

    other.StartX = 511;
    Realm.BuildGroupGrid(nullptr);
    EXPECT_EQ(Realm.Listed.GroupGrid.size(), 2u);
}

} // namespace
