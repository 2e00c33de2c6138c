// Records and views, stocks, people, harbors and the choice of targets.
#include "combat/records/UBattleSummary.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/map/URegionDef.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

class RegionRules : public World {
protected:
    RegionRules() { SettleNations(); }

    TRegionCmns& Records = *GameSim->Regions;
    TFaction& Caldrevin = Nation("CDV");
    const int Here = Rgn("Grainheart");
    TRegionCmn& Record = Records.GetItem(Here);
    TRegion& View = Caldrevin.Regions->At(Here);
};

} // namespace

TEST_F(RegionRules, AFrozenRecordStillForgetsWhatLeavesTheGame) {
    TGroup& army = Raise("CDV", Here, {"LineBrigade"});
    TStructure& fort = Build("CDV", Here, "Fort");
    Records.Frozen = true;
    Caldrevin.KillGroup(army, KillWhen::Always);
    View.RemoveStructure(fort);
    EXPECT_TRUE(Record.Groups.empty());
    EXPECT_TRUE(Record.Structures.IsEmpty());
}

TEST_F(RegionRules, APictureOnTheMapGoesWithTheLastStructureThatPutItThere) {
    TStructure& ours = Build("CDV", Here, "Lighthouse");
    TStructure& theirs = Build("MRV", Here, "Lighthouse");
    Record.AddDynGraphic({.Image = "Sight_Lighthouse.png", .AltImage = "Sight_Lighthouse.png"});
    View.RemoveStructure(ours);
    EXPECT_EQ(Record.DynImages.size(), 1u);
    theirs.GetRegion()->RemoveStructure(theirs);
    EXPECT_TRUE(Record.DynImages.empty());
}

TEST_F(RegionRules, AStructureThatIsRefusedElsewhereStaysWhereItIs) {
    TStructure& depot = Build("CDV", Here, "Depot");
    Build("CDV", Rgn("Millbend"), "Depot");
    AllowLog("TStructure.AddStruc");
    EXPECT_FALSE(View.MoveStructureTo(depot, Rgn("Millbend")));
    EXPECT_EQ(Records.GetDepotStructure(Here), &depot);
    EXPECT_TRUE(View.MoveStructureTo(depot, Rgn("Lockspan")));
    EXPECT_EQ(Records.GetDepotStructure(Rgn("Lockspan")), &depot);
    EXPECT_FALSE(Records.HasStructures(Here));
}

TEST_F(RegionRules, AGroupThatMovesLeavesOneRecordAndEntersTheOther) {
    TGroup& army = Raise("CDV", Here, {"LineBrigade"});
    Caldrevin.Regions->At(Rgn("Millbend")).MoveGroupInto(army);
    EXPECT_EQ(army.StartSubSpace, Rgn("Millbend"));
    EXPECT_TRUE(View.Groups.empty() && Record.Groups.empty());
    EXPECT_EQ(Records.GetItem(Rgn("Millbend")).Groups, TListGroups{&army});
}

TEST_F(RegionRules, TheStockLimitGrowsWithDevelopmentAndTitle) {
    rulColonialMode = RuleMode::None;
    Record.SetDevelopment(50);
    EXPECT_EQ(Records.GetSupplyStockLimit(Here, SupplyType::General, Caldrevin), 5 + 50 * 3 + 5000);
    EXPECT_EQ(Records.GetSupplyStockLimit(Here, SupplyType::General, Nation("ORM")), 5 + 50 * 3 + 500);
    DeclareWar("ORM", "CDV");
    Record.SetDevelopment(0);
    Record.SetForage(1);
    EXPECT_EQ(Records.GetSupplyStockLimit(Here, SupplyType::General, Nation("ORM")), supSSLMinimum);
}

TEST_F(RegionRules, AHoardRotsFasterForAPlayer) {
    rulColonialMode = supSSLLandBase = supSSLPerDevH = supSSLMinimum = 0;
    struct Case {
        int Limit, Stock, AILevel, Decay;
    };
    for (const Case& c : {Case{100, 100, 0, 0}, {100, 450, 0, 30}, {100, 450, 2, 20}, {0, 450, 0, 90}, {0, 0, 0, 0}}) {
        supSSLNatSelf = c.Limit;
        Record.SetSupplyStock(c.Stock);
        Caldrevin.AILevel = c.AILevel;
        EXPECT_EQ(Records.GetSupplyDecay(Here, SupplyType::General, Caldrevin), c.Decay) << c.Limit << " " << c.Stock;
    }
}

TEST_F(RegionRules, SomeGovernmentsFearMilitancySoonerThanOthers) {
    for (const auto& [government, dangerous] : {std::pair{0, 30}, {1, 30}, {2, 10}, {3, 1}}) {
        Caldrevin.Attributes.SetValue(FacAttrib::Government, government);
        for (const int militancy : {dangerous - 1, dangerous}) {
            Record.SetMilitancy(militancy);
            EXPECT_EQ(View.IsMilitancyHigh(), militancy == dangerous) << government << " " << militancy;
        }
    }
}

TEST_F(RegionRules, ThePeopleOfPlunderedLandGrowMoreSlowly) {
    popGR_PillageMod = -500;
    const double inPeace = View.GetGrowthRate();
    Record.SetForage(1);
    EXPECT_DOUBLE_EQ(View.GetGrowthRate(), inPeace - 5);
}

TEST_F(RegionRules, WhoeverOwnsAndHoldsARegionCommandsAllItsPeople) {
    Record.Pop = {200, 200, 200, 200, 200, 0};
    ASSERT_EQ(View.Control, 100);
    for (int socialClass = SocialClass::Serviles; socialClass < SocialClass::Aristos; ++socialClass)
        EXPECT_EQ(View.GetClassShare(socialClass), 200) << socialClass;
}

TEST_F(RegionRules, AGrowingShareShrinksTheOthers) {
    Record.Ethnics.UnSerialize("3|60|5|40");
    Records.AddEthnicShare(Here, 5, 20);
    EXPECT_EQ(Records.GetEthnicShare(Here, 5), 60);
    EXPECT_EQ(Records.GetEthnicShare(Here, 3), 50);
    Records.AddEthnicShare(Here, 5, -60);
    EXPECT_EQ(Records.GetEthnicShare(Here, 3), 100);
    EXPECT_EQ(Records.GetRandomEthnic(Here, TRegionCmns::ExceptTop::Yes), NotANumber);
}

TEST_F(RegionRules, PeopleComeAndGoByClass) {
    Record.Pop = {100, 100, 100, 100, 100, 100};
    EXPECT_EQ(Record.GetWeightedPopulation(), 395);
    EXPECT_EQ(Record.GetNonWeightedPopulation(), 205);

    Record.Ethnics.UnSerialize("3|60|5|40");
    Record.ChangePopWithShares(-300, 5, NoUID);
    EXPECT_EQ(Record.GetPopTotal(), 300);
    EXPECT_EQ(Records.GetEthnicShare(Here, 5), 40) << "when half the people leave, the shares stay";

    Record.SetPop(SocialClass::Peasants, 30);
    EXPECT_FALSE(Record.ChangePop(-50, TClassSet().set(SocialClass::Peasants)));
    EXPECT_EQ(Record.Pop[SocialClass::Peasants], 0);
    Record.ResetPopulation();
    EXPECT_FALSE(Record.ChangePop(5));
}

TEST_F(RegionRules, EnemyWarshipsCloseAHarborUntilItsOwnFleetMatchesThem) {
    const TRegion& port = Caldrevin.Regions->At(Rgn("Crownharbour"));
    const TRegion& shore = Nation("STU").Regions->At(Rgn("WesternShore"));
    bloMinSUToBlockade = Raise("STU", Rgn("WesternShore"), {"StuFrigates"}).GetSubUnitCount();
    Records.BlockadeUpdates();
    EXPECT_FALSE(port.HasBlockadedHarbor()) << "at peace";
    DeclareWar("STU", "CDV");
    Records.BlockadeUpdates();
    EXPECT_TRUE(port.HasBlockadedHarbor());
    EXPECT_EQ(shore.GetBlockadeNeed(), 0);
    const int royal = Raise("CDV", Rgn("WesternShore"), {"Frigates"}).GetSubUnitCount();
    Records.BlockadeUpdates();
    EXPECT_FALSE(port.HasBlockadedHarbor());
    EXPECT_EQ(shore.GetBlockadeNeed(), royal);
}

TEST_F(RegionRules, OnlyAnOffensiveGroupStartsAFightAndItsTargetTurnsOnIt) {
    DelayedCommit = 0;
    DeclareWar("MRV", "CDV");
    TGroup& defender = Raise("CDV", Here, {"LineBrigade"});
    TGroup& attacker = Raise("MRV", Here, {"MrvLineBrigade", "MrvCavalryBrigade"});
    TGroup& bystander = Raise("ORM", Here, {"OrmLineBrigade"});
    auto giveTargets = [&] {
        return Records.GiveGroupsTargets(Here, WeatherKind::Fair, 1, 0, TRegionCmns::FirstCall::Yes);
    };
    EXPECT_EQ(giveTargets(), 0);

    attacker.SetPosture(Posture::Offensive);
    EXPECT_GT(giveTargets(), 0);
    EXPECT_EQ(attacker.GetTargetGroup(), &defender);
    EXPECT_EQ(defender.GetTargetGroup(), &attacker);
    EXPECT_FALSE(bystander.GetTargetGroup());
}

TEST_F(RegionRules, UnderSimpleLoyaltyTwoSidesPullAtOneValue) {
    rulSimpleLoyalty = true;
    Caldrevin.Side = 0;
    Nation("MRV").Side = 1;
    Record.SetLoyalty(60);
    Records.ChangeLoyalty(&Nation("MRV"), Here, 20);
    EXPECT_EQ(Record.GetLoyalty(), 40);
    EXPECT_EQ(Nation("MRV").Regions->At(Here).GetLoyalty(), 60);
    Records.ChangeLoyalty(&Caldrevin, Here, 70);
    EXPECT_EQ(Record.GetLoyalty(), 100);
}

TEST_F(RegionRules, WhatANationWinsOthersLose) {
    View.SetLoyalty(96);
    for (const char* tag : {"MRV", "ORM", "STU", "IXR"}) Nation(tag).Regions->At(Here).SetLoyalty(1);
    Records.Update(Here);
    Records.ChangeLoyalty(&Caldrevin, Here, 3);
    EXPECT_EQ(View.GetLoyalty(), 99);
    EXPECT_EQ(Records.GetLoyaltyList(Here).Total, 100);
}

TEST_F(RegionRules, PeopleForgetANationThatHasNothingAmongThem) {
    View.SetLoyalty(70);
    View.SetColonialCP(FullColonialCP);
    Nation("MRV").Regions->At(Here).SetLoyalty(30);
    Records.Update(Here);
    Records.CleanUpLoyalty = true;
    Records.ConvertLoyalties();
    EXPECT_EQ(View.GetLoyalty(), 100);
    EXPECT_EQ(Nation("MRV").Regions->At(Here).GetLoyalty(), 0);
}

TEST_F(RegionRules, TrafficClearsSlowlyWhileTroopsMarch) {
    rulTraffic = 1;
    Record.SetDevelopment(0);
    Record.TransportLvl = Transport::Road;
    TRegionCmn& quiet = Records.GetItem(Rgn("Lockspan"));
    Record.TrafficWeight = quiet.TrafficWeight = 100;
    ASSERT_TRUE(Raise("CDV", Here, {"LineBrigade"}).PathExists(Rgn("Millbend")));
    Records.RecoverTraffic();
    EXPECT_EQ(Record.TrafficWeight, (100 - 10 - 30) * 75 / 100);
    EXPECT_EQ(quiet.TrafficWeight, 0);
}

TEST_F(RegionRules, WorksShareScarceWorkersAndTakeOnSparePeasants) {
    // Each needs 40 workers and 8 of the middle class.
    const TStructure& works = Build("CDV", Here, "Steelworks");
    Build("CDV", Here, "Steelworks");
    Record.Pop = {0, 0, 40, 16, 0, 0};
    EXPECT_EQ(works.CalcStaffing().Workers, 20);
    EXPECT_EQ(works.GetStaffingEfficiency(), 50);
    Record.SetPop(SocialClass::Peasants, 30);
    EXPECT_EQ(works.CalcStaffing().PeasantsAsWorkers, 15);
}

TEST_F(RegionRules, WhatNewWorksWouldUseAndMakeIsForetoldWithTheHandsThatAreLeft) {
    rulEconomyMode = RuleMode::Advanced;
    Build("CDV", Here, "Steelworks");
    Record.Pop = {0, 0, 60, 16, 0, 0};
    const TStrucDef& steelworks = *StrucDefs.Get(Id("stcSteelworks"));
    const TDoubleList forecast = Record.ForecastOutput(steelworks, Nation("CDV"));
    const TDoubleList use = Record.ForecastInput(steelworks, Nation("CDV"));
    EXPECT_EQ(Record.Structures.CountSubKind(StrucSubKind::Industry), 1);
    const TStructure& works = Build("CDV", Here, "Steelworks");
    EXPECT_FALSE(forecast.IsEmpty());
    EXPECT_NE(forecast, works.GetDef().GetOutputs());
    EXPECT_EQ(forecast, works.BuildOutputList());
    EXPECT_NE(use, works.GetDef().GetInputs());
    EXPECT_EQ(use, works.BuildInputList());
}

TEST_F(RegionRules, OfTwoEqualGeneralsTheSameOneCommandsInWhateverOrderTheyStand) {
    for (int general = 0; general < 2; ++general) Raise("CDV", Here, {"General", "LineBrigade"});
    const auto findChief = [&] {
        return Records.GetLeaderByPrevalence(Record.GetDef().GrandArea, Caldrevin.UID,
                                             TRegionCmns::LeaderPost::Commander, ForceKind::Land);
    };
    const TSubUnit* chief = findChief();
    ASSERT_TRUE(chief);
    std::ranges::reverse(Record.Groups);
    EXPECT_EQ(findChief(), chief);
}

TEST_F(RegionRules, AReserveMarchesToTheBattleAndBackIntoItsTrenches) {
    rulOpReserve = 1;
    resBaseChanceDef = 1000;
    Raise("CDV", Here, {"General", "LineBrigade"});
    TGroup& reserve = Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade"});
    const TGroup& leaderless = Raise("CDV", Rgn("Lockspan"), {"LineBrigade"});
    reserve.SetEntrenchment(2);
    reserve.SetSpecOrder(SpecialOrder::Entrench, true);
    reserve.SpecOrderDays = 5;
    const auto ranYesterday = [&] { return reserve.GetUnit(1)->IsHalfOutOfBattle(); };
    for (TSubUnit* element : reserve.Elements()) element->Battle.BattleOut = true;
    ASSERT_TRUE(ranYesterday());

    Records.CheckOperationnalReserve(1, 0, Here);
    EXPECT_EQ(reserve.StartSubSpace, Here);
    EXPECT_FALSE(ranYesterday());
    EXPECT_EQ(reserve.Entrenchment, 0);
    EXPECT_EQ(leaderless.StartSubSpace, Rgn("Lockspan"));

    Records.ReturnOperationnalReserves(Here);
    EXPECT_EQ(reserve.StartSubSpace, Rgn("Millbend"));
    EXPECT_EQ(reserve.Entrenchment, 2);
    EXPECT_EQ(reserve.SpecOrderDays, 5) << "it goes on with the digging";
    EXPECT_FALSE(reserve.IsMoving());
}

TEST_F(RegionRules, WhoCannotReachTheBattleKeepsHisOwnMarch) {
    rulOpReserve = 1;
    resBaseChanceDef = 1000;
    Raise("CDV", Here, {"General", "LineBrigade"});
    TGroup& reserve = Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade"});
    const int goal = Rgn("Lockspan");
    ASSERT_TRUE(reserve.PathExists(goal));
    reserve.SetDestination(goal);
    Record.BlockState = Block::ByEvent;

    Records.CheckOperationnalReserve(1, 0, Here);
    EXPECT_EQ(reserve.StartSubSpace, Rgn("Millbend"));
    EXPECT_EQ(reserve.EndSubSpace, goal);
}

TEST_F(RegionRules, AReserveCountsAmongThoseWhoFought) {
    rulOpReserve = 1;
    resBaseChanceDef = 1000;
    Raise("CDV", Here, {"General", "LineBrigade"});
    const TGroup& reserve = Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade"});
    const TBattleSummary& battle = *Caldrevin.Battle.Summary;

    Records.CheckOperationnalReserve(1, 1, Here);
    EXPECT_EQ(battle.Own.StartTotals.Men, reserve.GetMenCount());
    EXPECT_EQ(battle.Own.StartElements.Total(), reserve.GetSubUnitCount());
    EXPECT_EQ(battle.Enemy.StartTotals.Men, 0);
}
