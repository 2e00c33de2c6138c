// How the computer opponent rates the map, and which groups it chooses for what.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "forces/UForceRules.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UAIAgentDef.h"
#include "support/world/World.h"
#include "world/map/UArea.h"

namespace {

/// Caldrevin at war with Mervanth, both settled, without fog.
class Strategy : public World {
protected:
    Strategy() {
        FoWActivated = false;
        SettleNations();
        DeclareWar("CDV", "MRV");
        Us.AILevel = 1;
    }

    TRegion& View(std::string_view name) { return Us.Regions->At(Rgn(name)); }
    TArea& TheaterOf(std::string_view name) { return Need(FindAITheaterOfRegion(Us, Rgn(name)), "theater"); }
    TGroup& Army(std::string_view region, int brigades = 1, std::string_view tag = "CDV") {
        const std::string_view unit = tag == "CDV" ? "LineBrigade" : "MrvLineBrigade";
        TGroup& army = Raise(tag, Rgn(region), {unit});
        while (army.Count() < brigades) army.AddGroup(Raise(tag, Rgn(region), {unit}), FreeEmpty::Yes);
        return army;
    }
    void Survey() {
        Us.RebuildPathfinderLinks();
        ASSERT_TRUE(AIInitTheaters(Us));
    }

    TFaction& Us = Nation("CDV");
    TAIEngine& Engine = *GameSim->Host->AIEngine;
};

TEST_F(Strategy, TheatersReachOverTheirEdgesAndWeighBothSides) {
    const int own = Army("Lockspan").GetUnit(0)->GetPower();
    const int enemy = SumOver(Army("Redferry", 2, "MRV").Units, &TUnit::GetPower);
    Survey();

    const TArea& abroad = TheaterOf("Redferry");
    EXPECT_TRUE(abroad.ContainsRegion(Rgn("Lockspan")));
    EXPECT_EQ(abroad.AI.OwnLandPower, own);
    EXPECT_EQ(abroad.AI.OwnCoreLandPower, 0);
    EXPECT_DOUBLE_EQ(abroad.AI.LandRatio, 0.85 * own / enemy);
    EXPECT_DOUBLE_EQ(abroad.AI.LandCoreRatio, 0.2);
    EXPECT_DOUBLE_EQ(TheaterOf("Lockspan").AI.LandCoreRatio, 5);

    AIAgressivity = 2;
    Us.AI.Guide->SetRegionFactor(abroad.UID, 200);
    Survey();
    EXPECT_DOUBLE_EQ(TheaterOf("Redferry").AI.LandRatio, 0.85 * 1.25 * 2 * own / enemy);

    Us.SetKind(FactionKind::Minor);
    Survey();
    EXPECT_EQ(Us.AI.Theaters->Count(), 1);
}

TEST_F(Strategy, ThreatSpreadsBackAndForth) {
    // Two regions that know only each other: 1000|0, 1000|400, 1064|560, 1100|628, 1116|656.
    TRegion &source = View("Millbend"), &next = View("Grainheart");
    for (TRegion* region : Us.Regions->Snapshot())
        if (region != &source && region != &next) Us.Regions->Remove(*region);
    source.AI.AIBaseThreat = 1000;
    Engine.SpreadThreats(Us);
    EXPECT_EQ(source.AI.AIThreat, 1116);
    EXPECT_EQ(next.AI.AIThreat, 656);
}

TEST_F(Strategy, TroopsOnShipsThreatenTheCoastsAndMostTheNearest) {
    TGroup& fleet = Raise("MRV", Rgn("TheNarrows"), {"Transports", "MrvLineBrigade", "MrvLineBrigade"});
    const int power = fleet.GetUnit(1)->GetPower() + fleet.GetUnit(2)->GetPower();
    Engine.CalcBaseThreats(Us);
    Engine.SpreadThreats(Us);
    EXPECT_EQ(View("Straitguard").AI.AIThreat, PercentOf(power, 50));
    EXPECT_EQ(View("Sandstep").AI.AIThreat, PercentOf(PercentOf(power, 70), 50)) << "one water farther";
    EXPECT_EQ(View("Grainheart").AI.AIThreat, 0) << "no coast";

    FoWActivated = true;
    Engine.SpreadThreats(Us);
    EXPECT_EQ(View("Straitguard").AI.AIThreat, 0) << "nobody sees them";
}

TEST_F(Strategy, ARegionIsWorthMoreToTheSideThatTheOddsFavour) {
    TAITuning& tuning = Us.AI.Guide->Tuning;
    tuning.aiLRV_ControlVal = 0; // counts as 1
    tuning.aiLRV_OwnStrucVal = tuning.aiLRV_OppStrucVal = tuning.aiLRV_OwnPopVal = tuning.aiLRV_OppPopVal = 0;
    tuning.aiLRV_VPValue = tuning.aiLRV_ObjValue = tuning.aiLRV_ValSupply = tuning.aiLRV_AdjBonusVal = 0;
    tuning.aiLRV_Conscript = tuning.aiLRV_Money = tuning.aiLRV_WSU = tuning.aiLRV_PrevalMaxReducPerc = 0;
    tuning.aiLRV_RegionBaseVal = 1000;
    tuning.aiLRV_NoAdjPerc = 100;
    GameSim->LoyaltyRule = false;
    // Full control makes 210 percent; enemy land off the front counts a tenth.
    const struct {
        const char* Region;
        double Ratio, ToSelf, ToOwner;
    } cases[] = {
        {"Millbend", 1, 2100, 2100}, {"Millbend", 0.5, 4200, 4200}, {"Millbend", 4, 525, 525},
        {"Redferry", 1, 100, 2100},  {"Redferry", 0.5, 50, 2100},   {"Redferry", 4, 420, 2100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Region, ' ', Round(c.Ratio * 100)));
        TArea theater;
        TRegion& region = View(c.Region);
        region.GetCmn().TransportLvl = Transport::None;
        theater.AI.LandCoreRatio = region.AI.LocalRatio = c.Ratio;
        const auto worth = TAIEngine::CalcLandRegionValues(theater, Us, region);
        EXPECT_DOUBLE_EQ(worth.ToSelf, c.ToSelf);
        EXPECT_DOUBLE_EQ(worth.ToOwner, c.ToOwner);
    }
}

TEST_F(Strategy, PickValuesAreScaledToTheBestTarget) {
    TArea theater;
    theater.CoreRegions = {Rgn("Redferry"), Rgn("Millbend"), Rgn("Mistmoor"), Rgn("Gullspire")};
    for (int region : theater.CoreRegions) Us.Regions->At(region).AI = {.AISelfVal = 200, .AINeed = 1};
    View("Mistmoor").AI.AINeed = 0;
    View("Gullspire").GetCmn().BlockState = Block::ByEvent;
    ASSERT_TRUE(TAIEngine::CalcLandPickValues(Us, theater));
    EXPECT_EQ(View("Redferry").AI.PickVal, 100);
    EXPECT_EQ(View("Millbend").AI.PickVal, 38); // (30 / 130) ^ 0.65
    EXPECT_EQ(View("Mistmoor").AI.PickVal, 0);
    EXPECT_EQ(View("Gullspire").AI.PickVal, 0);
}

TEST_F(Strategy, APathSearchLeavesTheOrdersAloneAndServesWeakerGroups) {
    TGroup &army = Army("Gullspire", 2), &weaker = Army("Straitguard"), &stronger = Army("Straitguard", 3);
    Survey();
    ASSERT_TRUE(SendTo(army, Rgn("Mistmoor")));
    const TIntList ordered = army.Path;
    const int days = Engine.GetPathCost(army, Rgn("Straitguard"));
    EXPECT_LT(days, Impassable);
    EXPECT_EQ(army.Path, ordered);
    EXPECT_EQ(army.EndSubSpace, Rgn("Mistmoor"));
    EXPECT_EQ(GameSim->Host->Planning.Target, NoUID);
    EXPECT_EQ(Engine.GetPathCost(army, Rgn("Gullspire")), 0);

    EXPECT_EQ(Engine.GetPathCost(weaker, Rgn("Gullspire"), RefreshCost::No, KeepPath::Yes), days);
    EXPECT_EQ(weaker.Path.front(), Rgn("Straitguard"));
    EXPECT_EQ(weaker.Path.back(), Rgn("Gullspire"));
    EXPECT_TRUE(weaker.AI.PathCostCache.IsEmpty());
    Engine.GetPathCost(stronger, Rgn("Gullspire"));
    EXPECT_FALSE(stronger.AI.PathCostCache.IsEmpty());

    View("Straitguard").GetCmn().BlockState = Block::ByEvent;
    EXPECT_EQ(Engine.GetPathCost(army, Rgn("Straitguard")), days);
    EXPECT_EQ(Engine.GetPathCost(army, Rgn("Straitguard"), RefreshCost::Yes, KeepPath::No, UseShared::No), Impassable);
    EXPECT_EQ(army.Path, ordered);
}

TEST_F(Strategy, EachTurnOfTheWayTakesItsShare) {
    EXPECT_DOUBLE_EQ(TAIEngine::ApplyTimePenalty(0, 50, 80), 80);
    EXPECT_DOUBLE_EQ(TAIEngine::ApplyTimePenalty(DaysPerTurn, 50, 80), 40);
    EXPECT_DOUBLE_EQ(TAIEngine::ApplyTimePenalty(DaysPerTurn * 7 / 3, 60, 100), 100 * 0.4 * 0.4 * 0.8);
}

TEST_F(Strategy, PickersWeighAndFilter) {
    TGroup &small = Army("Millbend"), &large = Army("Grainheart", 3);
    Survey();
    const std::vector<int> regions{Rgn("LowerGulf"), Rgn("Millbend"), Rgn("Grainheart")};
    View("Millbend").AI.AIThreat = 400;
    EXPECT_EQ(Engine.PickRegion(Us, regions, nullptr, rpcAddAllLand), &View("Millbend"));
    EXPECT_EQ(Engine.PickRegion(Us, regions, nullptr, rpcAddAllLand | rpcLowThreat), &View("Grainheart"));
    EXPECT_EQ(Engine.PickRegion(Us, regions, &large, rpcAddAllLand | rpcTravelTime), &View("Grainheart"));
    EXPECT_EQ(Engine.PickRegion(Us, regions, nullptr, rpcOwnHarbor), nullptr);
    ExpectLog("Need a selection criteria");
    EXPECT_EQ(Engine.PickRegion(Us, regions, nullptr, rpcThreat), nullptr);

    TGroupSearch search{.Centre = Rgn("Millbend"), .Depth = 2, .MaxLock = LockLevel::Weak, .Criteria = pgcStrength};
    EXPECT_EQ(Engine.PickGroup(Us, search), &large);
    TAIEngine::AddAgenda(large, {.Kind = Goal::Garrison});
    EXPECT_EQ(Engine.PickGroup(Us, search), &small);
    search.Goals = {Goal::Recover};
    EXPECT_EQ(Engine.PickGroup(Us, search), nullptr);
}

TEST_F(Strategy, TheGroupThatIsJustStrongEnoughAttacks) {
    TGroup &weak = Army("Lockspan"), &fit = Army("Lockspan", 4), &locked = Army("Lockspan", 4);
    TAIEngine::AddAgenda(locked, {.Kind = Goal::Garrison, .Lock = LockLevel::Locked});
    Survey();
    TRegion& target = View("Redferry");
    target.AI.AISelfVal = 900;
    target.AI.AINeed = fit.GetStrength() * 20;
    EXPECT_EQ(Engine.CheckRegionForOperation(Us, TheaterOf("Redferry"), target), nullptr);

    target.AI.AINeed = fit.GetStrength() - 1;
    ASSERT_EQ(Engine.CheckRegionForOperation(Us, TheaterOf("Redferry"), target), &fit);
    const TAIAgenda& attack = Need(fit.GetAgendas().BestOfKind(Goal::Attack), "attack");
    EXPECT_EQ(attack.TargetRegion, target.UID);
    EXPECT_EQ(attack.Value, 500);
    EXPECT_GT(attack.GetValue(), 0);
    EXPECT_GE(attack.EndTurn, GameSim->CurrentTurn);
    EXPECT_FALSE(weak.GetAgendas().HasKindIn({Goal::Attack}));
}

TEST_F(Strategy, AnArmyThatIsFarTooStrongAttacksBeforeItStandsIdle) {
    TGroup& army = Army("Lockspan", 8);
    Raise("CDV", Rgn("Lockspan"), {"FieldBattery"});
    Survey();
    TRegion& target = View("Redferry");
    target.AI.AISelfVal = 100;
    target.AI.AINeed = 1;
    ASSERT_EQ(Engine.CheckRegionForOperation(Us, TheaterOf("Redferry"), target), &army);
    EXPECT_EQ(Engine.CheckRegionForOperation(Us, TheaterOf("Redferry"), target), nullptr)
        << "it has a task now, and guns alone get none";
}

TEST_F(Strategy, GunsThatHaveLostTheirTroopsAttackNobody) {
    TGroup& guns = Raise("CDV", Rgn("Lockspan"), {"FieldBattery"});
    ASSERT_TRUE(Engine.InitAndDumpData(Us));
    TAIEngine::AddAgenda(guns, {.Kind = Goal::Attack, .Region = Rgn("Redferry"), .Lock = LockLevel::Strong});
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    EXPECT_NE(guns.EndSubSpace, Rgn("Redferry"));
}

TEST_F(Strategy, TwoGroupsThatAreTooWeakAloneJoinForAnAttack) {
    TGroup &helper = Army("Lockspan", 2), &main = Army("Lockspan", 5);
    Survey();
    TRegion& target = View("Redferry");
    target.AI.AISelfVal = 100;
    // Alone it has two thirds of the need, which makes a fitness of 44.
    target.AI.AINeed = main.GetStrength() * main.GetAverageAttackFirePercent(target.UID) * 3 / 200;
    ASSERT_EQ(Engine.CheckRegionForOperation(Us, TheaterOf("Redferry"), target), &main);
    EXPECT_GT(Need(main.GetAgendas().BestOfKind(Goal::Attack), "attack").GetValue(), 0);
    const TAIAgenda& merge = Need(helper.GetAgendas().BestOfKind(Goal::Merge), "merge");
    EXPECT_GT(merge.GetValue(), 0);
    EXPECT_TRUE(main.GetUnitByUID(merge.TargetUnit));
}

TEST_F(Strategy, AnAbortedLandingLeavesTheTroopsAboard) {
    TGroup& fleet = Raise("CDV", Rgn("HavenRoads"), {"Transports", "Transports", "LineBrigade"});
    Survey();
    EXPECT_FALSE(Engine.PrepareForDisembark(Us, fleet));
    EXPECT_EQ(fleet.Count(), 3);
    EXPECT_EQ(Us.Groups.Count(), 1);

    TGroup& invaders = Raise("CDV", Rgn("LowerGulf"), {"Transports", "Transports", "LineBrigade"});
    EXPECT_FALSE(Engine.PrepareForDisembark(Us, invaders));
    EXPECT_EQ(invaders.Count(), 3);
    for (int coast : RegionDefs.GetAdjLandRegionsList(Rgn("LowerGulf"))) Us.Regions->At(coast).AI.PickVal = 5;
    ASSERT_TRUE(Engine.PrepareForDisembark(Us, invaders));
    EXPECT_EQ(invaders.Count(), 2);
    EXPECT_TRUE(Need(invaders.GetLinkingGroup(), "troops").GetAgendas().HasKindIn({Goal::Landing}));
}

TEST_F(Strategy, AnInvasionDoesNotLandAtHome) {
    const int sea = Rgn("LowerGulf");
    const std::vector<int> coast = RegionDefs.GetAdjLandRegionsList(sea);
    ASSERT_GE(coast.size(), 2U);
    TGroup& fleet = Raise("CDV", sea, {"Transports", "Transports", "LineBrigade"});
    Survey();
    for (int region : coast) {
        GameSim->Regions->GetItem(region).Owner = &Us;
        Us.Regions->At(region).AI.PickVal = 100;
    }
    GameSim->Regions->GetItem(coast.back()).Owner = &Nation("MRV");
    Us.Regions->At(coast.back()).AI.PickVal = 5;
    ASSERT_TRUE(Engine.PrepareForDisembark(Us, fleet));
    const TAIAgendas& errands = Need(fleet.GetLinkingGroup(), "troops").GetAgendas();
    EXPECT_EQ(Need(errands.BestOfKind(Goal::Landing), "landing").TargetRegion, coast.back());
}

TEST_F(Strategy, FrontsLieOnOurSideOfTheBorder) {
    aiUsesFronts = true;
    Build("CDV", Rgn("Lockspan"), "City");
    Build("CDV", Rgn("Lockspan"), "Fort");
    Engine.CreateFrontsLists(Us);
    EXPECT_EQ(Engine.Pass.Fronts, (std::vector<std::vector<int>>{{Rgn("Lockspan")}}));
    EXPECT_FALSE(TAIEngine::IsFrontRegion(Us, Rgn("Lockspan")));

    DeclareWar("CDV", "ORM");
    Build("CDV", Rgn("Ferrygate"), "Fort");
    Engine.CreateFrontsLists(Us);
    ASSERT_FALSE(Engine.Pass.Fronts.empty());
    for (int region : Engine.Pass.Fronts.front()) {
        EXPECT_TRUE(TAIEngine::IsFrontRegion(Us, region));
        EXPECT_NE(GameSim->Regions->GetOwner(region), &Nation("MRV"));
    }
    EXPECT_TRUE(TAIEngine::IsFrontRegion(Us, Rgn("Millbend")));
    EXPECT_TRUE(TAIEngine::IsNearFront(Us, Rgn("Redferry")));
    EXPECT_TRUE(Nation("STU").AI.Guide->CreateFrontsLists().empty());
}

TEST_F(Strategy, ThreatIsTheEnemysPowerAgainstOurs) {
    Us.SetKind(FactionKind::Minor);
    const struct {
        int Enemy, Threat;
    } cases[] = {{100, 2}, {500, 25}, {2000, 200}, {9000, 500}};
    for (const auto& c : cases) {
        Us.AI.Guide->LandPower = 1000;
        Nation("MRV").AI.Guide->LandPower = c.Enemy;
        TAIEngine::CalcFactionThreat(Us);
        EXPECT_EQ(Us.AI.Guide->LandThreat, c.Threat);
    }
}

TEST_F(Strategy, AnAgentWorksThroughItsObjectives) {
    TGroup& army = Raise("CDV", Rgn("Lockspan"), {"General", "LineBrigade"});
    Survey();
    TAIAgent& agent = *Us.AI.Guide->AddLeaderAgent(army.GetCommander(), Id("aiaOffensive"));
    agent.Priority = 500;
    agent.TurnAdded = -100;
    agent.ObjectiveRegions = {Rgn("Lockspan"), Rgn("Dustmarket"), Rgn("Redferry")};
    Us.AI.Guide->Agents.CalcAllHosts();
    TZEKStringList log;
    ASSERT_TRUE(Us.AI.Guide->Agents.CheckAchievedObjectives(log));
    EXPECT_EQ(agent.ObjectiveRegions, (TIntList{Rgn("Dustmarket"), Rgn("Redferry")}));

    View("Dustmarket").AI.AIThreat = 101;
    EXPECT_EQ(agent.PickNextObj(log, 100, &army), nullptr) << "it passes by no town";
    AIAgentDefs.Edit(Id("aiaOffensive")).ObjectiveRule = 2;
    EXPECT_EQ(agent.PickNextObj(log, 100, &army), &View("Redferry"));
    View("Redferry").AI.AIThreat = 101;
    EXPECT_EQ(agent.PickNextObj(log, 100, &army), nullptr);
}

TEST_F(Strategy, AnAgentThatComesWithTheOrdersFindsItsLeader) {
    const TGroup& army = Raise("CDV", Rgn("Lockspan"), {"General", "LineBrigade"});
    Us.AI.Guide->AddLeaderAgent(army.GetCommander(), Id("aiaOffensive"));
    GameSim->Host->ReadOrdersFiles();
    Us.TakeOverOrderSlots(*GameSim->Host->RequestFactions->GetFactionByUID(Us.UID));
    EXPECT_TRUE(Us.AI.Guide->Agents.IsGroupHostingAgent(army));
}

TEST_F(Strategy, WatersAreWorthOurShoresUntilWeRuleTheSea) {
    const int water = Rgn("LowerGulf"), coast = RegionDefs.GetAdjLandRegionsList(water).front();
    const int garrison = Raise("CDV", coast, {"LineBrigade"}).GetStrength();
    Us.AI.Guide->SetInterest(water, 1000); // so that nothing is rounded away
    TArea theater;
    theater.CoreRegions = {water, coast};
    const auto valueAt = [&](double ratio) {
        theater.AI.NavalRatio = ratio;
        Engine.MakeNavalValuesMap(Us, theater);
        TAIEngine::CommitNavalValuesMap(Us, theater);
        return View("LowerGulf").AI.AISelfNav;
    };
    ASSERT_FALSE(GameSim->Regions->GetHarborStructure(coast));
    EXPECT_EQ(valueAt(1), garrison / 5);
    EXPECT_EQ(valueAt(1.2), 0);
}

TEST_F(Strategy, CommittedPowerIsThatOfTheGroupsBoundForARegion) {
    TGroup &here = Army("Lockspan"), &coming = Army("Millbend", 2), &idle = Army("Millbend", 4);
    const int goal = Rgn("Lockspan");
    TAIEngine::AddAgenda(here, {.Kind = Goal::Defend, .Region = goal});
    TAIEngine::AddAgenda(coming, {.Kind = Goal::Defend, .Region = goal});
    TAIEngine::AddAgenda(Army("Lockspan"), {.Kind = Goal::Defend, .Region = Rgn("Millbend")});
    const auto power = [&](const TCommitment& which) { return TAIEngine::GetCommittedPower(Us, goal, which); };
    EXPECT_EQ(power({.Goals = {Goal::Defend}}), here.GetStrength() + coming.GetStrength());
    EXPECT_EQ(power({.Elsewhere = false, .Goals = {Goal::Defend}}), here.GetStrength());
    EXPECT_EQ(power({.Here = false, .Goals = {Goal::None, Goal::Defend}}), coming.GetStrength() + idle.GetStrength());
    EXPECT_EQ(power({.Kind = ForceKind::Naval, .Goals = {Goal::Defend}}), 0);
}

TEST_F(Strategy, AnArmyAtTheBorderIsGivenWork) {
    TGroup& army = Army("Lockspan", 3);
    Army("Redferry", 2, "MRV");
    TAIEngine::AddAgenda(army, {.Kind = Goal::PrepareAmphibious, .Lock = LockLevel::Gathering});
    TAIEngine::AddAgenda(army, {.Kind = Goal::Recover, .Turns = -1});
    ASSERT_TRUE(Engine.InitAndDumpData(Us));
    ASSERT_EQ(army.GetAgendas().Count(), 1);
    EXPECT_EQ(army.GetAgendas()[0]->Value, 125);
    EXPECT_TRUE(FileExists(JoinPath(AILogsFolder, "CDV1_DataDump.txt")));
    EXPECT_GT(View("Lockspan").AI.AIThreat, 0);
    EXPECT_GT(View("Redferry").AI.PickVal, 0);

    ASSERT_TRUE(Engine.AttackAndDefend(Us));
    EXPECT_TRUE(army.GetAgendas().HasKindIn({Goal::Attack, Goal::Defend}));
}

TEST_F(Strategy, ATownThatRebelsHoldIsATargetInPeaceToo) {
    ASSERT_TRUE(Us.MakeWhitePeaceWith(Nation("MRV")));
    Army("Grainheart");
    EXPECT_FALSE(FacesRebels(Us));
    Own("REB", Rgn("Oakmantle"));
    Raise("REB", Rgn("Oakmantle"), {"Militia"});
    EXPECT_TRUE(FacesRebels(Us));

    Engine.Pass.AtPeace = true;
    ASSERT_TRUE(Engine.InitAndDumpData(Us));
    EXPECT_TRUE(TAIEngine::IsPickable(Rgn("Oakmantle")));
    EXPECT_FALSE(TAIEngine::IsPickable(Rgn("Redferry"))) << "foreign land";
}

TEST_F(Strategy, ANationAtPeaceStaysAtHomeOrReturnsThere) {
    TFaction& neutral = Nation("ORM");
    TGroup& abroad = Army("Grainheart", 1, "ORM");
    const TDiplomacyDef& passage = *DiplomacyDefs.Get(Id("dplAskPassage"));
    GameSim->DiploObjects->AddFromStruc(TDiploObjectStruc::Starting(neutral, Us, passage, DiploState::InEffect));
    neutral.UpdateRightsCaches();
    Engine.Pass.AtPeace = true;
    ASSERT_TRUE(Engine.InitAndDumpData(neutral));
    EXPECT_TRUE(TAIEngine::IsPickable(Rgn("Riverseat")));
    EXPECT_TRUE(TAIEngine::IsPickable(Rgn("LowerGulf")));
    EXPECT_FALSE(TAIEngine::IsPickable(Rgn("Millbend")));

    ScopedValue planning(GameSim->Host->Planning.Active, true);
    EXPECT_LT(Engine.GetPathCost(abroad, Rgn("Amberfold")), Impassable);
    EXPECT_EQ(Engine.GetPathCost(abroad, Rgn("Ferrygate")), Impassable);
}

} // namespace
