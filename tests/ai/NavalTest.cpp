// The computer opponent at sea: its fleets, their missions, and the troops that they carry.
#include "ai/sea/UAINaval.h"
#include "host/UHost.h"
#include "support/world/World.h"

#include <set>

namespace {

/// Caldrevin at war with the island realm of Sethuane, without fog. Every roll of the dice is a 1.
class AtSea : public World {
protected:
    AtSea() {
        FoWActivated = false;
        SettleNations();
        DeclareWar("CDV", "STU");
        Us.AILevel = 1;
        Us.Diplomacy.MasterFaction = &Them;
        SetLoadedDice([](int) { return 1; });
    }
    ~AtSea() override { SetLoadedDice(nullptr); }

    TRegion& View(std::string_view name) { return Us.Regions->At(Rgn(name)); }
    TArea& TheaterOf(std::string_view name) { return Need(FindAITheaterOfRegion(Us, Rgn(name)), "theater"); }
    TGroup& InPort(std::initializer_list<std::string_view> units) { return Raise("CDV", Port.UID, units); }

    void Survey() {
        Engine.Pass = {};
        Engine.Pass.AtPeace = Us.IsAtPeace();
        for (TFaction* faction : *GameSim->Factions) faction->CalcGuidePowerSums();
        GameSim->Regions->BlockadeUpdates();
        Us.RebuildPathfinderLinks();
        ASSERT_TRUE(Engine.InitAndDumpData(Us));
    }

    void PlanLanding() {
        Survey();
        EXPECT_TRUE(Engine.CalcPlannedLandingRegions(Us));
        EXPECT_TRUE(Engine.EnableStagingRegions(Us));
    }

    void RunAllNavalSteps() {
        Survey();
        EXPECT_TRUE(Engine.ManageFleetsComposition(Us) && Engine.CallFleet(Us) &&
                    Engine.CalcPlannedLandingRegions(Us) && Engine.EnableStagingRegions(Us));
        for (TArea* theater : *Us.AI.Theaters)
            for (auto step : {&TAIEngine::EvacuateForce, &TAIEngine::CheckSimpleLanding, &TAIEngine::AmpibiousStaging,
                              &TAIEngine::AmphibiousLaunching, &TAIEngine::AssignFleetsOperations})
                EXPECT_TRUE((Engine.*step)(Us, *theater));
    }

    std::vector<int> Elements() const {
        std::vector<int> uids;
        for (const TGroup* group : Us.Groups)
            for (const TSubUnit* element : group->Elements()) uids.push_back(element->UID);
        std::sort(uids.begin(), uids.end());
        return uids;
    }

    TGroup* WithGoal(int kind) const {
        return FirstWhere(Us.Groups, [&](const TGroup& group) { return Navy::HasGoal(group, {kind}); });
    }

    static int TargetOf(const TGroup& group, int kind) {
        const TAIAgenda* agenda = group.GetAgendas().BestOfKind(kind);
        return agenda ? agenda->TargetRegion : NoUID;
    }

    static int UnitsOf(const TGroup& group, std::string_view unit) {
        return CountWhere(group.Units, [&](const TUnit& each) { return each.UnitType == Id(Concat("uni", unit)); });
    }

    TFaction &Us = Nation("CDV"), &Them = Nation("STU");
    TAIEngine& Engine = *GameSim->Host->AIEngine;
    TRegion& Port = View("Crownharbour");
};

// --- The make-up of fleets

TEST_F(AtSea, FleetsInPortLandTheirTroopsAndAreSortedByWorkAndCondition) {
    aiCMN_NavComboTransports = 0;
    InPort({"BattleSquadron", "Transports", "LineBrigade"});
    InPort({"BattleSquadron", "BattleSquadron"}).GetUnit(0)->SetHitsAll(1);
    const std::vector<int> before = Elements();
    Survey();
    ASSERT_TRUE(Engine.ManageFleetsComposition(Us));

    std::multiset<std::array<int, 3>> groups;
    for (const TGroup* group : Port.Groups)
        groups.insert(
            {UnitsOf(*group, "BattleSquadron"), UnitsOf(*group, "Transports"), UnitsOf(*group, "LineBrigade")});
    EXPECT_EQ(groups, (std::multiset<std::array<int, 3>>{{2, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}));
    EXPECT_EQ(Elements(), before);
}

TEST_F(AtSea, AFleetThatPreparesALandingIsNeitherMergedAwayNorSplit) {
    TGroup& invasion = InPort({"Frigates", "Transports", "Transports"});
    InPort({"BattleSquadron"});
    Survey();
    TAIEngine::AddAgenda(invasion, {.Kind = Goal::PrepareAmphibious, .Region = Port.UID});
    ASSERT_TRUE(Engine.ManageFleetsComposition(Us));
    EXPECT_FALSE(invasion.Killed);
    EXPECT_EQ(invasion.Count(), 3);
}

TEST_F(AtSea, TheFirstAnswerOnNavalSuperiorityStands) {
    InPort({"Frigates"});
    Survey();
    const std::vector<TArea*> seas = TAIEngine::GetTheatersAround(Us, Port);
    ASSERT_EQ(seas.size(), 1u);
    seas[0]->AI.OwnNavalPower = 120, seas[0]->AI.OppNavalPower = 100;
    EXPECT_TRUE(Engine.HasNavalSuperiority(Us, Port));
    EXPECT_TRUE(Engine.HasNavalSuperiority(Us, Port, 500));
    seas[0]->AI.OwnNavalPower = 119;
    EXPECT_FALSE(Engine.HasNavalSuperiority(Us, View("Sandstep")));
}

// --- Going aboard

TEST_F(AtSea, OfAForceThatIsTooHeavyOnlyWhatFitsGoesAboard) {
    TGroup& fleet = InPort({"Transports", "Transports"});
    TGroup& army = InPort({"LineBrigade", "FieldBattery", "SupplyTrain", "Brigadier"});
    while (army.GetWeight() <= 3 * fleet.GetTransportCapacity()) army.AddGroup(InPort({"LineBrigade"}), FreeEmpty::Yes);
    const std::vector<int> before = Elements();

    ASSERT_TRUE(TAIEngine::LoadIntoFleet(army, fleet));
    EXPECT_GT(UnitsOf(fleet, "LineBrigade"), 0);
    EXPECT_GE(fleet.GetFreeTransportCapacity(), 0);
    EXPECT_LT(fleet.GetFreeTransportCapacity(), 8) << "room for another brigade of four elements weighing 2";
    EXPECT_FALSE(TAIEngine::LoadIntoFleet(army, fleet));
    EXPECT_EQ(Us.Groups.Count(), 2);
    EXPECT_EQ(Elements(), before);
}

TEST_F(AtSea, ABeatenGarrisonIsTakenOffToAnotherPort) {
    TGroup& garrison = Raise("CDV", Rgn("Sandstep"), {"LineBrigade"});
    TGroup& fleet = Raise("CDV", Rgn("Sandstep"), {"Transports", "Transports"});
    Survey();
    TRegion& port = View("Sandstep");
    port.AI.AIThreat = garrison.GetStrength() + 1;
    port.AI.LocalRatio = 0.5;
    port.AI.AIOwnHarbor = 0; // no refuge
    ASSERT_TRUE(Engine.EvacuateForce(Us, TheaterOf("Sandstep")));
    EXPECT_EQ(UnitsOf(fleet, "LineBrigade"), 1);
    EXPECT_EQ(TargetOf(fleet, Goal::Transport), Port.UID);
}

TEST_F(AtSea, SpareTroopsCallAFleetAndItAnswers) {
    Raise("CDV", Rgn("Sandstep"), {"LineBrigade"});
    TGroup& worn = InPort({"LineBrigade"});
    worn.GetUnit(0)->SetHitsAll(1);
    TGroup& fleet = Raise("CDV", Rgn("Sandstep"), {"Frigates", "Transports"});
    Survey();
    ASSERT_TRUE(Engine.CallFleet(Us));
    EXPECT_FALSE(TAIEngine::HasCallingGroup(Port)) << "worn troops recover in the city";
    Engine.DockToHarbor(TheaterOf("Sandstep"), fleet);
    EXPECT_EQ(TargetOf(fleet, Goal::NavalCalling), Rgn("Sandstep"));
    EXPECT_EQ(LockOf(fleet), LockLevel::Weak);
}

// --- Planned landings

TEST_F(AtSea, AnInvasionGathersSailsAndGoesAshore) {
    InPort({"LineBrigade", "LineBrigade", "FieldBattery"});
    InPort({"Transports", "Transports"});
    InPort({"Frigates", "Transports", "Transports"});
    const std::vector<int> before = Elements();
    PlanLanding();
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    ASSERT_EQ(home.AI.StagingRegion, &Port);
    ASSERT_EQ(Engine.Pass.LandingRegions.size(), 1u);
    TRegion& beach = *Engine.Pass.LandingRegions[0];
    EXPECT_EQ(GameSim->Regions->GetOwner(beach.UID), &Them);

    beach.AI.AINeed = 0;
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home) && Engine.AmphibiousLaunching(Us, home));
    ASSERT_EQ(Us.Groups.Count(), 1);
    TGroup& armada = *Us.Groups[0];
    const int water = TargetOf(armada, Goal::AmphibiousOperation);
    ASSERT_TRUE(RegionDefs.RegionAreLinked(water, beach.UID));

    Us.Regions->At(water).MoveGroupInto(armada);
    ++GameSim->CurrentTurn;
    RunAllNavalSteps();
    const TGroup* troops = WithGoal(Goal::Landing);
    ASSERT_TRUE(troops);
    EXPECT_EQ(troops->Count(), 3);
    EXPECT_EQ(Elements(), before);

    // The ships go home by sea once the troops are ashore.
    ASSERT_TRUE(Engine.ApplyAgenda(Us));
    EXPECT_EQ(troops->GetLinkingGroup(), &armada);
    ASSERT_GE(armada.Path.Count(), 2);
    EXPECT_TRUE(Us.Regions->At(armada.EndSubSpace).IsPort());
    for (int leg = 1; leg < armada.Path.Count(); ++leg)
        EXPECT_TRUE(RegionDefs.RegionAreLinked(armada.Path[leg - 1], armada.Path[leg])) << leg;
}

TEST_F(AtSea, ABatteryDoesNotInvadeAlone) {
    TGroup& battery = InPort({"FieldBattery"});
    InPort({"Transports"});
    TGroup& brigade = InPort({"LineBrigade"});
    PlanLanding();
    View("Grainheart").MoveGroupInto(brigade);
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    Engine.Pass.LandingRegions.at(0)->AI.AINeed = 0;
    TAIEngine::AddAgenda(battery, {.Kind = Goal::KeepPosition, .Region = Port.UID});
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home) && Engine.AmphibiousLaunching(Us, home));
    EXPECT_EQ(TargetOf(battery, Goal::PrepareAmphibious), Port.UID);
    EXPECT_FALSE(WithGoal(Goal::AmphibiousOperation));
}

TEST_F(AtSea, NoLoneBrigadeSailsForAnArmyThatHasNoRoomAboard) {
    TGroup& army = InPort({"LineBrigade"});
    for (int more = 0; more < 39; ++more) army.AddGroup(InPort({"LineBrigade"}), FreeEmpty::Yes);
    InPort({"Transports"});
    PlanLanding();
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    TRegion& beach = *Engine.Pass.LandingRegions.at(0);
    Us.AI.Guide->LandingOps.PlannedRegions = {beach.UID};
    beach.AI.AINeed = army.GetStrength() / 3;
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home) && Engine.AmphibiousLaunching(Us, home));
    EXPECT_FALSE(WithGoal(Goal::AmphibiousOperation));
    EXPECT_EQ(CountLogged("Too few troops fit into the fleet"), 1);
}

TEST_F(AtSea, ALandingForceThatStaysTooWeakWaitsAndIsThenReleased) {
    TGroup& army = InPort({"LineBrigade"});
    InPort({"Frigates", "Transports", "Transports"});
    PlanLanding();
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    Us.AI.Guide->LandingOps.PlannedRegions = {Engine.Pass.LandingRegions.at(0)->UID};
    Engine.Pass.LandingRegions[0]->AI.AINeed = 3 * army.GetStrength();
    Engine.Pass.LandingRegions[0]->AI.LandingScore = 100;
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home));

    GameSim->CurrentTurn += 8;
    ASSERT_TRUE(Engine.AmphibiousLaunching(Us, home));
    EXPECT_EQ(TargetOf(army, Goal::PrepareAmphibious), Port.UID);
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(Engine.AmphibiousLaunching(Us, home));
    EXPECT_FALSE(army.Killed);
    EXPECT_FALSE(WithGoal(Goal::PrepareAmphibious));
}

TEST_F(AtSea, ALandingDoesNotWaitForMerchantsAtSea) {
    InPort({"Transports"});
    Raise("CDV", Rgn("WesternShore"), {"Merchantmen", "Merchantmen"});
    Survey();
    const TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(Contains(home, Rgn("WesternShore")));
    EXPECT_EQ(home.AI.TransportPoints, Us.GetGroup(0)->GetTransportCapacity());
}

TEST_F(AtSea, TroopsDontWaitForShipsThatArentComing) {
    TGroup& army = InPort({"LineBrigade"});
    InPort({"Frigates"});
    PlanLanding();
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home));
    ASSERT_EQ(TargetOf(army, Goal::PrepareAmphibious), Port.UID);
    ASSERT_TRUE(Engine.AmphibiousLaunching(Us, home));
    EXPECT_FALSE(WithGoal(Goal::PrepareAmphibious));
}

TEST_F(AtSea, NobodyIsCalledHomeFromTheFrontToSailThere) {
    TGroup& front = Raise("CDV", Rgn("Straitguard"), {"LineBrigade"});
    TGroup& inland = Raise("CDV", Rgn("Grainheart"), {"LineBrigade"});
    InPort({"Frigates", "Transports", "Transports"});
    PlanLanding();
    TArea& home = TheaterOf("Crownharbour");
    ASSERT_TRUE(home.AI.Staging);
    Us.AI.Guide->LandingOps.PlannedRegions = {Rgn("Gatehorn")};
    View("Gatehorn").AI.LandingScore = 100;
    View("Gatehorn").AI.AINeed = 100'000;
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, home));
    EXPECT_EQ(TargetOf(inland, Goal::PrepareAmphibious), Port.UID);
    EXPECT_TRUE(front.GetAgendas().IsEmpty());
}

TEST_F(AtSea, ALandingGoesWhereItsForceSuffices) {
    InPort({"LineBrigade"});
    InPort({"Frigates", "Transports"});
    Raise("CDV", Rgn("Straitguard"), {"LineBrigade"}); // keeps an eye on Gatehorn
    PlanLanding();
    TRegion &prize = View("Gatehorn"), &other = View("Greathaven");
    Us.AI.Guide->LandingOps.PlannedRegions = {prize.UID, other.UID};
    prize.AI.LocalRatio = 1;
    prize.AI.AINeed = other.AI.AINeed = 0;
    prize.AI.LandingScore = 300, other.AI.LandingScore = 100;
    EXPECT_EQ(TAIEngine::GetLandingRegion(Us, Port), &prize);
    prize.AI.AIOppPower = 10 * Port.AI.AIOwnPower;
    EXPECT_EQ(TAIEngine::GetLandingRegion(Us, Port), &other);
}

TEST_F(AtSea, LandingsArePlannedAgainstNationsAndNotAgainstTribes) {
    InPort({"LineBrigade"});
    for (const int kind : {FactionKind::Major, FactionKind::Tribal}) {
        Them.SetKind(kind);
        PlanLanding();
        EXPECT_EQ(Us.AI.Guide->LandingOps.PlannedRegions.empty(), kind == FactionKind::Tribal);
    }
}

TEST_F(AtSea, ALandingKeepsItsAimUnlessAnotherIsClearlyBetter) {
    InPort({"LineBrigade", "LineBrigade"});
    InPort({"Transports", "Transports"});
    PlanLanding();
    ASSERT_TRUE(Engine.AmpibiousStaging(Us, TheaterOf("Crownharbour")));
    TRegion &aim = *Engine.Pass.LandingRegions.at(0), &other = View("Greathaven");
    ASSERT_NE(&aim, &other);
    Us.AI.Guide->LandingOps.PlannedRegions = {other.UID, aim.UID};
    for (TRegion* landing : {&aim, &other}) landing->AI = {.AINeed = 0, .LocalRatio = 1, .LandingScore = 100};
    other.AI.LandingScore = 1000;
    EXPECT_EQ(TAIEngine::GetLandingRegion(Us, Port), &other);
    other.AI.LandingScore = 300; // it is farther away
    EXPECT_EQ(TAIEngine::GetLandingRegion(Us, Port), &aim);
    for (const TGroup* group : Port.Groups) group->GetAgendas().Clear();
    EXPECT_EQ(TAIEngine::GetLandingRegion(Us, Port), &other);
}

TEST_F(AtSea, NoLandingIsStagedAgainstAStrongerNavy) {
    TGroup& army = InPort({"LineBrigade"});
    InPort({"Frigates", "Transports"});
    Raise("STU", Rgn("HavenRoads"), {"StuBattleSquadron", "StuBattleSquadron"});
    TAIEngine::AddAgenda(army, {.Kind = Goal::PrepareAmphibious, .Region = Port.UID, .Turns = 8});
    PlanLanding();
    EXPECT_FALSE(TheaterOf("Crownharbour").AI.Staging);
    EXPECT_FALSE(WithGoal(Goal::PrepareAmphibious));
}

// --- The boxes

TEST_F(AtSea, TheNeedsOfTheBoxes) {
    rulCommerceMode = RuleMode::None;
    const int home = Rgn("WesternTradeSea"), abroad = Rgn("HavenRoads");
    Us.Trade.CommerceZones = {{Rgn("NorthernTradeSea"), 1}, {home, 2}};
    Us.Trade.BlockadeZones = {{home, 3}};
    Them.Trade.BlockadeZones = {{abroad, 4}};
    Them.Trade.CommerceZones = {{abroad, 1}};
    EXPECT_EQ(TAIEngine::CalcTransportNeed(Us).Percent, 60); // 2 x 60 / 2
    EXPECT_EQ(TAIEngine::CalcTransportNeed(Us).Box->UID, home);
    EXPECT_EQ(TAIEngine::CalcBlockadeRunNeed(Us).Percent, 30); // the root of 900
    EXPECT_EQ(TAIEngine::CalcBlockaderNeed(Us).Percent, 18);   // 1000 ^ 0.65 / 5
    EXPECT_FALSE(TAIEngine::CalcEscortNeed(Us).Box);
    EXPECT_FALSE(TAIEngine::CalcConvoyHuntNeed(Us).Box);
}

TEST_F(AtSea, WarshipsBlockadeAndLeaveTheirTransportsAtHome) {
    Them.Trade.BlockadeZones = {{Rgn("HavenRoads"), 100}};
    TGroup& fleet = InPort({"Frigates", "Frigates", "Frigates", "Transports"});
    TGroup& laden = InPort({"Frigates", "Frigates", "Transports", "LineBrigade"});
    TGroup& locked = InPort({"Frigates"});
    Survey();
    TAIEngine::AddAgenda(laden, {.Kind = Goal::Transport, .Region = Rgn("Sandstep")});
    TAIEngine::AddAgenda(locked, {.Kind = Goal::Defend, .Region = Port.UID, .Lock = LockLevel::Locked});
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("Crownharbour")));

    EXPECT_EQ(TargetOf(fleet, Goal::PatrolBlockadeBox), Rgn("HavenRoads"));
    EXPECT_EQ(UnitsOf(fleet, "Frigates"), 2) << "one stays with the transports";
    EXPECT_EQ(UnitsOf(fleet, "Transports"), 0);
    EXPECT_EQ(laden.Count(), 4);
    EXPECT_EQ(laden.GetAgendas().Count(), 1);
    EXPECT_EQ(locked.GetAgendas().Count(), 1);
}

TEST_F(AtSea, TroopshipsRunNoBlockadeFromWhichNothingComesHome) {
    Us.Trade.BlockadeZones = {{Rgn("WesternShore"), 100}};
    TGroup& fleet = InPort({"Frigates", "Frigates", "Transports"});
    Survey();
    rulEconomyMode = RuleMode::Advanced;
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("Crownharbour")));
    EXPECT_EQ(UnitsOf(fleet, "Transports"), 1);
    EXPECT_FALSE(WithGoal(Goal::BlockadeBoxRun));
}

TEST_F(AtSea, TroopsThatCannotLandAreTakenElsewhere) {
    constexpr int Attempts = 20; // the next shore is drawn
    const int roads = Rgn("HavenRoads");
    TGroup& fleet = Raise("CDV", roads, {"Transports", "LineBrigade"});
    InPort({"LineBrigade", "LineBrigade", "LineBrigade", "LineBrigade"});
    Raise("STU", Rgn("Greathaven"), {"StuLineBrigade", "StuLineBrigade"});
    Survey();
    Engine.Pass.AllOwnPowLand = 1000, Engine.Pass.AllOppPowLand = 1;
    for (int attempt = 0; attempt < Attempts; ++attempt) {
        fleet.ClearAgendas();
        ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("HavenRoads")));
        ASSERT_NE(TargetOf(fleet, Goal::Transport), NoUID);
        ASSERT_NE(TargetOf(fleet, Goal::Transport), roads);
    }
}

TEST_F(AtSea, AFleetWhoseTroopsAreAshoreIsFreeAgain) {
    TGroup& fleet = Raise("CDV", Rgn("WesternShore"), {"Transports"});
    Survey();
    TAIEngine::AddAgenda(fleet, {.Kind = Goal::Transport, .Region = Rgn("WesternShore"), .Turns = 3});
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("WesternShore")));
    EXPECT_FALSE(Navy::HasGoal(fleet, {Goal::Transport}));
}

TEST_F(AtSea, ABatteredFleetMakesForPortAndNothingElse) {
    Them.Trade.BlockadeZones = {{Rgn("HavenRoads"), 100}};
    TGroup& fleet = Raise("CDV", Rgn("WesternShore"), {"BattleSquadron"});
    fleet.GetUnit(0)->SetHitsAll(9);
    TAIEngine::AddAgenda(fleet, {.Kind = Goal::PatrolBlockadeBox, .Region = Rgn("WesternShore"), .Turns = 2});
    Survey();
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("WesternShore")));
    EXPECT_TRUE(Us.Regions->At(TargetOf(fleet, Goal::Resupply)).IsPort());
    EXPECT_FALSE(Navy::HasGoal(fleet, {Goal::PatrolBlockadeBox, Goal::NavalSuperiority}));
}

TEST_F(AtSea, ACruiseEndsBeforeTheSeaHasWornTheFleetOut) {
    TGroup& fleet = Raise("CDV", Rgn("NorthernChannel"), {"BattleSquadron", "Frigates", "Frigates"});
    const int waters = fleet.StartSubSpace;
    for (const int condition : {65, 55}) {
        for (TSubUnit* ship : fleet.Elements()) ship->SetHitsPercent(condition);
        fleet.ClearAgendas();
        TAIEngine::AddAgenda(fleet, {.Kind = Goal::NavalSuperiority, .Region = waters, .Turns = 2});
        Survey();
        ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("NorthernChannel")));
        EXPECT_EQ(Navy::HasGoal(fleet, {Goal::NavalSuperiority}), condition == 65);
        EXPECT_TRUE(Us.Regions->At(TargetOf(fleet, Goal::NavalDocking)).IsPort());
    }
}

TEST_F(AtSea, AMinorNationAtPeaceBringsHomeWhoNeedsAPort) {
    TGroup& battered = Raise("CDV", Rgn("WesternShore"), {"BattleSquadron"});
    TGroup& fit = Raise("CDV", Rgn("WesternShore"), {"BattleSquadron"});
    battered.GetUnit(0)->SetHitsAll(9);
    Survey();
    Engine.Pass.AtPeace = true;
    Us.SetKind(FactionKind::Minor);
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("WesternShore")));
    EXPECT_TRUE(Us.Regions->At(TargetOf(battered, Goal::Resupply)).IsPort());
    EXPECT_TRUE(fit.GetAgendas().IsEmpty());
}

TEST_F(AtSea, AFleetWhoseWatersHaveLostTheirLastPortSailsToAnother) {
    TGroup& fleet = Raise("CDV", Rgn("LowerGulf"), {"Transports"});
    View("Sandstep").RemoveStructure(*View("Sandstep").FindHarbor());
    Survey();
    Engine.DockToHarbor(TheaterOf("LowerGulf"), fleet);
    EXPECT_EQ(TargetOf(fleet, Goal::NavalDocking), Port.UID);
}

TEST_F(AtSea, AStarvingFleetWithoutAPortIsFedInFarWaters) {
    TGroup& fleet = Raise("CDV", Rgn("HavenRoads"), {"Frigates"});
    for (TSubUnit* ship : fleet.Elements()) ship->SupplyGen = 0;
    for (const TRegion* view : *Us.Regions)
        if (view->FindHarbor()) GameSim->Regions->TransfertStruc(Them, view->UID, {.FromFaction = Us.UID});
    GameSim->Host->OMBRegions = {Rgn("SouthernTradeSea"), Rgn("WesternTradeSea")};
    Survey();
    ASSERT_TRUE(Engine.AssignFleetsOperations(Us, TheaterOf("HavenRoads")));
    EXPECT_EQ(TargetOf(fleet, Goal::Resupply), Rgn("WesternTradeSea"));
}

// --- All steps together

TEST_F(AtSea, NoStepLosesOrDoublesAnElement) {
    SetLoadedDice(nullptr);
    rulEconomyMode = rulCommerceMode = RuleMode::None;
    Us.Trade.CommerceZones = Them.Trade.CommerceZones = {{Rgn("WesternTradeSea"), 3}};
    Us.Trade.BlockadeZones = Them.Trade.BlockadeZones = {{Rgn("HavenRoads"), 50}};
    Raise("STU", Rgn("WesternTradeSea"), {"StuMerchantmen"});
    for (const char* port : {"Crownharbour", "Sandstep"}) {
        Raise("CDV", Rgn(port), {"BattleSquadron", "Frigates", "Frigates", "Gunboats", "Transports", "Admiral"});
        Raise("CDV", Rgn(port), {"Privateer", "BlockadeRunner", "Merchantmen", "Transports", "Commodore"});
        Raise("CDV", Rgn(port),
              {"LineBrigade", "LineBrigade", "LineBrigade", "FieldBattery", "SupplyTrain", "General"});
    }
    Raise("CDV", Rgn("HavenRoads"), {"Frigates", "Transports", "LineBrigade"});
    const std::vector<int> before = Elements();
    for (int turn = 0; turn < 10; ++turn, ++GameSim->CurrentTurn) {
        RunAllNavalSteps();
        ASSERT_EQ(Elements(), before) << "turn " << turn;
        ASSERT_FALSE(AnyWhere(Us.Groups, &TGroup::IsEmpty)) << "turn " << turn;
    }
}

TEST_F(AtSea, ANationWithoutGroupsHarboursOrEnemyGetsThrough) {
    RunAllNavalSteps();

    for (TRegion* port : {&Port, &View("Sandstep")}) port->RemoveStructure(*port->FindHarbor());
    Raise("CDV", Rgn("WesternShore"), {"Frigates", "Transports", "LineBrigade"}).GetUnit(0)->SetHitsAll(1);
    Us.Diplomacy.MasterFaction = nullptr;
    RunAllNavalSteps();
    EXPECT_FALSE(WithGoal(Goal::NavalDocking));
}

} // namespace
