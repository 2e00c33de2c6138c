// A faction's fog of war, links, transport, garrison rules, power and chain of command.
#include "factions/UFactionHistory.h"
#include "factions/military/UStraits.h"
#include "forces/definitions/UModel.h"
#include "support/world/Battlefield.h"
#include "world/map/URegionDefs.h"

namespace {

using Administration = Battlefield;

TEST_F(Administration, RegionsAreKnownOneByOne) {
    Blue.SetRegionUnknown(Field);
    EXPECT_FALSE(Blue.IsRegionKnown(Field));
    EXPECT_TRUE(Blue.IsRegionKnown(Field + 1) && Blue.IsRegionKnown(NoUID) && Blue.IsRegionKnown(RegionDefs.Count()));

    Blue.MergeKnownRegions(Red);
    EXPECT_TRUE(Blue.IsRegionKnown(Field));
    EXPECT_EQ(Blue.Slots[Slot::KnownRegions][Field], '0') << "what a friend tells is not saved";

    Blue.Slots[Slot::KnownRegions] = "01";
    Blue.SetRegionKnown(0);
    EXPECT_TRUE(Blue.IsRegionKnown(0));
    EXPECT_FALSE(Blue.IsRegionKnown(2));
    rulExploration = 0;
    EXPECT_TRUE(Blue.IsRegionKnown(2));
}

TEST_F(Administration, AHiddenStackStaysHidden) {
    FoWActivated = true;
    const TGroup& far = Army("MRV", Rgn("Thornshore"), 1, "MrvSkirmishers");
    const TGroup& near = Army("MRV", Field, 6, "MrvLineBrigade");
    const TGroup& staff = Army("MRV", Field, 1, "General");
    Army("CDV", Field, 2, "CavalryBrigade");
    GameSim->CalcRegionCommons();

    EXPECT_LE(Blue.GetStackVisibility(far), StackVisibility::None);
    EXPECT_EQ(Red.GetStackVisibility(far), StackVisibility::Full);
    EXPECT_EQ(Blue.GetStackVisibility(staff), StackVisibility::Presence);
    EXPECT_EQ(Blue.GetStackVisibility(near), StackVisibility::Full);
    Red.AILevel = PlayedBy::VeryHardAI;
    EXPECT_EQ(Blue.GetStackVisibility(near), StackVisibility::Full - 1);
}

TEST_F(Administration, ShipsCloseAStraitAsOftenAsIsTold) {
    const int west = Rgn("Straitguard"), east = Rgn("Gatehorn"), waters = Rgn("TheNarrows");
    Army("CDV", west, 1, "LineRegiment");
    EXPECT_TRUE(Blue.LinkExists(west, east));
    EXPECT_FALSE(Blue.LinkExists(west, Field));

    constexpr int turns = 2000;
    for (const int chance : {23, 46, 69, 90}) { // the last is the highest
        Army("MRV", waters, 1, "MrvFrigates");
        ASSERT_EQ(GetChanceToCloseStrait(Red, waters), chance);
        int closed = 0, changes = 0;
        bool wasClosed = false;
        for (GameSim->CurrentTurn = 1; GameSim->CurrentTurn <= turns; ++GameSim->CurrentTurn) {
            const bool isClosed = Blue.IsLinkCut(west, east);
            ASSERT_EQ(Blue.IsLinkCut(east, west), isClosed);
            ASSERT_FALSE(Red.IsLinkCut(west, east));
            closed += isClosed;
            changes += isClosed != std::exchange(wasClosed, isClosed);
        }
        constexpr double percent = 100.0 / turns;
        EXPECT_NEAR(percent * closed, chance, 3);
        EXPECT_NEAR(percent * changes, 2.0 * chance * (100 - chance) / 100, 3) << "no turn tells the next";
    }

    while (!Blue.IsLinkCut(west, east)) ++GameSim->CurrentTurn;
    Blue.RebuildPathfinderLinks();
    EXPECT_FALSE(Blue.LinkExists(west, east));
}

TEST_F(Administration, RailRequestsAreGrantedWhileAnythingIsLeft) {
    rulEconomyMode = RuleMode::Simple;
    Blue.SetRail(10);
    TListGroups groups;
    for (int count = 0; count < 3; ++count)
        groups.push_back(&Army("CDV", Rgn("Lockspan"), 1, "LineBrigade")); // weight 8
    for (TGroup* group : groups) group->SpecOrders.push_back(SpecialOrder::RailMove);

    Blue.CalcTransportUse();
    EXPECT_EQ(Blue.GetFreeRail(RawCapacity::Yes), -6);
    EXPECT_EQ(Blue.GetFreeRail(), 0);
    EXPECT_TRUE(groups[1]->HasSpecOrder(SpecialOrder::RailMove));
    EXPECT_FALSE(groups[2]->HasSpecOrder(SpecialOrder::RailMove));

    // The computer opponent may not use more, but always has half of it for supply.
    Blue.AILevel = PlayedBy::EasyAI;
    Blue.SetTrspt(10);
    for (TGroup* group : groups) group->SpecOrders = {SpecialOrder::RailMove, SpecialOrder::RiverTransport};
    Blue.CalcTransportUse();
    for (int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport})
        EXPECT_EQ(std::count_if(groups.begin(), groups.end(),
                                [&](const TGroup* group) { return group->HasSpecOrder(order); }),
                  2);
    EXPECT_EQ(Blue.GetFreeRail(), 5);
}

TEST_F(Administration, ARedeploymentNeedsARailwayAllTheWay) {
    GameSim->Host->Hosting = false;
    rulStratRedeploy = 2;
    rulEconomyMode = RuleMode::Simple;
    rulDirectionalLinkON = false;
    Blue.SetRail(100);
    const int start = Rgn("Crownharbour"), middle = Rgn("Grainheart"), end = Rgn("Millbend"),
              wagons = Id("uniSupplyTrain");
    for (int region : {start, middle, end}) {
        Own("CDV", region);
        GameSim->Regions->GetItem(region).TransportLvl = Transport::Rail;
    }
    Blue.SetTransportAssetsUnitDef(wagons, wagons, wagons, Id("uniTransports"));
    const TGroup& group = Army("CDV", start, 1, "LineBrigade");

    EXPECT_TRUE(Blue.CanRedeployGroupTo(group, end));
    GameSim->Regions->GetItem(middle).TransportLvl = Transport::Road;
    Blue.BuildRailMap();
    EXPECT_FALSE(Blue.CanRedeployGroupTo(group, end));
    EXPECT_EQ(Blue.Groups.Count(), 1);
    EXPECT_EQ(Models.Get(Id("mdlSupplyWagons"))->MoveType, MoveType::Wheeled);
}

TEST_F(Administration, GarrisonRules) {
    const int area = Id("areaMervanth");
    Red.AddGarrisonsInfos(area, 5, 10, 40);
    Red.AddGarrisonsInfos(area, -1, 20, 41);
    Red.AddGarrisonsInfos(area, 5, 25, 42);
    EXPECT_EQ(Red.Slots[Slot::GarrisonRules],
              Concat(area, "|-1|41|20|Gar1|Gar2|Gar3|Gar4&", area, "|5|42|25|Gar1|Gar2|Gar3|Gar4&"));
    EXPECT_EQ(Red.GetGarrisonsCount(), 2);

    EXPECT_EQ(Red.GetGarrisonInfo(Field, 5, GarrisonMatch::Strict).Chance, 25);
    EXPECT_EQ(Red.GetGarrisonInfo(Field, 3, GarrisonMatch::Strict).UnitDefUID, NoUID);
    EXPECT_EQ(Red.GetGarrisonInfo(Field, -1, GarrisonMatch::AnyType).UnitDefUID, 41);
    EXPECT_EQ(Red.GetGarrisonInfo(Rgn("Lockspan"), 5, GarrisonMatch::AnyType).UnitDefUID, NoUID);
}

TEST_F(Administration, TheOrderOfBattleGoesIntoTheHistory) {
    const TGroup& army = Army("CDV", Rgn("Lockspan"), 2, "LineBrigade", {"FieldBattery", "General", "FighterWing"});
    Army("CDV", Rgn("MiddleOcean"), 1, "BattleSquadron", {"Privateer", "Frigates", "Admiral"});
    Build("CDV", Rgn("Lockspan"), "Fort", 2);
    Blue.CalcPowerAndOOBHistory();

    const std::pair<int, int> wanted[] = {
        {Stat::Guns, 12},
        {Stat::ElementsInLoyalRegions, 11},
        {Stat::LandLeadersRank2, 1},
        {Stat::NavalLeadersRank3, 1},
        {Stat::FortLevels, 2},
        {Stat::HeavyShips, 2},
        {Stat::RaiderShips, 1},
        {Stat::LightShips, 2},
        {Stat::FrontStrength, army.GetStrength()},
    };
    for (const auto& [stat, want] : wanted)
        EXPECT_EQ(Blue.History->GetOverTurnsData(stat, GameSim->CurrentTurn), want) << stat;

    const TFaction::TPower power = Blue.Power;
    EXPECT_GT(std::min(power.Ground, power.Naval), 0);
    EXPECT_EQ(power.LandAir, power.Ground + power.Air);
    Blue.Power = {};
    Blue.LoadPowerValues();
    EXPECT_EQ(Blue.Power.Naval, power.Naval);
}

TEST_F(Administration, LeadersTakePrecedenceByRankThenSeniority) {
    const auto leader = [&](std::string_view name) { return Army("CDV", Field, 1, name).GetCommander(); };
    TSubUnit *stonewell = leader("Stonewell"), *aldermoor = leader("Aldermoor"), *harrowgate = leader("Harrowgate");

    EXPECT_EQ(Blue.FindPrevalentLeader(*stonewell, ForceKind::Land, HQRule::No, ExcludeGHQ::No), harrowgate);
    EXPECT_FALSE(Blue.FindPrevalentLeader(*harrowgate, ForceKind::Land, HQRule::No, ExcludeGHQ::No));
    EXPECT_EQ(Blue.FindSeniorLeader("CDV", 2, {}, ForceKind::Land), harrowgate);
    EXPECT_EQ(Blue.FindSeniorLeader("CDV", 2, std::vector{harrowgate->UID}, ForceKind::Land), aldermoor);

    Blue.NoteModelSeen(*stonewell->GetUnit());
    ++GameSim->CurrentTurn;
    Blue.NoteModelSeen(*stonewell->GetUnit());
    EXPECT_EQ(Blue.Military.ModelsSeen, (TDoubleList{{stonewell->ModelUID, 1}}));

    EXPECT_EQ(Blue.GetHQAllowance(CommandLevel::HQ), 9999);
    Blue.Slots[Slot::FormedCommandsMax] = "3|1";
    EXPECT_EQ(Blue.GetHQStacksLeft(CommandLevel::HQ), 3);
    EXPECT_EQ(Blue.GetHQStacksLeft(CommandLevel::GHQ), 1);

    TSubUnit* equal = leader("Harrowgate");
    EXPECT_EQ(Blue.FindPrevalentLeader(*stonewell, ForceKind::Land, HQRule::No, ExcludeGHQ::No), harrowgate);
    equal->UID = harrowgate->UID - 1; // a game that is loaded lists them in another order
    EXPECT_EQ(Blue.FindPrevalentLeader(*stonewell, ForceKind::Land, HQRule::No, ExcludeGHQ::No), equal);
}

} // namespace
