// Military rules that a game may switch on, and what promotions and a GHQ do to leaders.
#include "Campaign.h"

#include "factions/diplomacy/UDiplomacyTypes.h"
#include "factions/military/UMilitaryTypes.h"
#include "factions/politics/URuler.h"

TEST_F(Campaign, MilitiaTurnsOutTwiceAYearAndTheMoreWhereNoTroopsStand) {
    rulSimpleLoyalty = true;
    for (TFaction* faction : *GameSim->Factions) faction->Side = faction == &Nation("CDV") ? 0 : 1;
    Record(Millbend).VP = 2;
    Record(Millbend).Loyalty = 100;
    GameSim->CalcRegionCommons();
    TFaction& nation = Nation("CDV");
    nation.Military.AutoRaiseOn = 1;
    nation.SetAutoRaise(Id("uniMilitia"), 10, 0);
    const auto raisedIn = [&](int turn) {
        GameSim->CurrentTurn = turn;
        const int before = CountOf(nation.GetAllUnits());
        EXPECT_TRUE(Host().CheckAutoRaise());
        return CountOf(nation.GetAllUnits()) - before;
    };

    EXPECT_EQ(raisedIn(1), 5) << "half";
    EXPECT_EQ(raisedIn(2), 0);
    EXPECT_EQ(raisedIn(6), 2) << "a fifth";
    EXPECT_EQ(CountMessages("CDV", MessageType::Reinforcements), 2);
    for (const TUnit* unit : nation.GetAllUnits()) EXPECT_EQ(unit->StartSubSpace, Millbend);
}

TEST_F(Campaign, NewcomersFindTheTrenchesOfTheirFriendsAsFarAsTheyCanUseThem) {
    Nation("CDV").Military.MaxEntrenchBase = 4;
    TGroup& first = Raise("CDV", Millbend, {"LineBrigade", "FieldBattery"});
    TGroup& withGuns = Raise("CDV", Millbend, {"LineBrigade", "FieldBattery"});
    const TGroup& withoutGuns = Raise("CDV", Millbend, {"LineBrigade"});
    first.SetEntrenchment(3);
    ASSERT_TRUE(Host().UpdateEntrenchments());
    EXPECT_EQ(withGuns.Entrenchment, 0);

    rulMutualTrenches = true;
    ASSERT_TRUE(Host().UpdateEntrenchments());
    EXPECT_EQ(withGuns.Entrenchment, 3);
    EXPECT_EQ(withoutGuns.Entrenchment, 1);

    // The works outlast their builders, for whoever controls half the region.
    for (const auto& [control, level] : {std::pair(50, 3), std::pair(49, 0)}) {
        for (TGroup* group : Nation("CDV").Groups) group->SetEntrenchment(0);
        View("CDV", Millbend).SetControl(control);
        ASSERT_TRUE(Host().UpdateEntrenchments());
        EXPECT_EQ(withGuns.Entrenchment, level) << control;
    }
}

TEST_F(Campaign, OnlyAStockAboveItsLimitSpoils) {
    rulSupplyDecay = true;
    const int limit = GameSim->Regions->GetSupplyStockLimit(Millbend, SupplyType::General, Nation("CDV"));
    ASSERT_GT(limit, 100);
    const std::pair<int, double> cases[] = {{limit, 0}, {limit + 100, 0.20}, {2 * limit + 100, 0.25}};
    for (const auto& [stock, share] : cases) {
        Record(Millbend).SupplyStock = stock;
        ASSERT_TRUE(Host().CheckSupplyDecay());
        EXPECT_NEAR(Record(Millbend).SupplyStock, stock * (1 - share), 0.5) << stock;
    }
}

TEST_F(Campaign, ARedeploymentIsMadeAtTheEndOfTheTurnIfTheLineStillStands) {
    rulStratRedeploy = 2;
    rulEconomyMode = RuleMode::Simple;
    TFaction& nation = Nation("CDV");
    nation.SetRail(100);
    const int wagons = Id("uniSupplyTrain");
    nation.SetTransportAssetsUnitDef(wagons, wagons, wagons, Id("uniTransports"));
    for (int region : {Grainheart, Millbend, Ferrygate}) Record(region).TransportLvl = Transport::Rail;
    TGroup& group = Raise("CDV", Grainheart, {"LineBrigade"});
    const auto redeploy = [&](int target) {
        nation.BuildRailMap();
        group.SetSpecOrder(SpecialOrder::StrategicRedeploy, true);
        group.StratRedeployTarget = target;
        EXPECT_TRUE(Host().CheckStratRedeployments());
        EXPECT_FALSE(group.HasSpecOrder(SpecialOrder::StrategicRedeploy));
        return group.StartSubSpace == target;
    };

    EXPECT_TRUE(redeploy(Ferrygate));
    EXPECT_EQ(nation.GetRail(), 100 - redCostMinimum);
    Record(Millbend).TransportLvl = Transport::Road;
    EXPECT_FALSE(redeploy(Grainheart));
    EXPECT_EQ(nation.GetRail(), 100 - redCostMinimum);
}

TEST_F(Campaign, APromotionAngersAMuchMoreSeniorLeaderOfTheSameRank) {
    TGroup& group = Raise("CDV", Millbend, {"Stonewell"});
    TSubUnit& candidate = *group.GetCommander();
    TSubUnit& rival = *Raise("CDV", Millbend, {"Foxleigh"}).GetCommander();
    candidate.SeniorityMod = -4; // 20
    rival.SeniorityMod = -5;     // 15: more than four places ahead
    group.SetPromotionRequests({}, true);
    group.SyncPromotionOrder();
    const int commandBefore = group.GetCommandCapacity();
    Roll({3});
    ASSERT_TRUE(Host().CheckLeaderPromotion());

    EXPECT_EQ(candidate.GetLeaderRank(), 2);
    EXPECT_GT(group.GetCommandCapacity(), commandBefore);
    EXPECT_EQ(candidate.GetSeniority(), 24 + 4);
    EXPECT_EQ(rival.GetSeniority(), 15 + 3);
    EXPECT_EQ(CountMessages("CDV", MessageType::POLCostLowerSenNewRank), 1);
    EXPECT_FALSE(group.HasSpecOrder(SpecialOrder::PromoteLeader));
}

TEST_F(Campaign, ALeaderIsPromotedInTheForceThatHeHasJoinedSinceHeAsked) {
    TGroup& column = Raise("CDV", Millbend, {"LineBrigade"});
    TGroup& staff = Raise("CDV", Millbend, {"Stonewell"});
    const TSubUnit& leader = *staff.GetCommander();
    staff.GetCommander()->SeniorityMod = -4;
    staff.SetPromotionRequests({}, true);
    staff.SyncPromotionOrder();
    column.AddGroup(staff, FreeEmpty::Yes);
    ASSERT_TRUE(Host().CheckLeaderPromotion());
    EXPECT_EQ(leader.GetLeaderRank(), 2);
    EXPECT_FALSE(column.HasSpecOrder(SpecialOrder::PromoteLeader));
}

TEST_F(Campaign, OnlyTroopsOfItsOwnKindRallyToAnAlliedGeneral) {
    rulDiplomacyMode = 1;
    Nation("MRV").AlterRelationship(Nation("STU"), 100, RelationChange::Set);
    ASSERT_TRUE(Nation("MRV").IsAllyOf(Nation("STU")));
    const int harbour = Rgn("Lockspan");
    Own("STU", harbour);
    Build("STU", harbour, "Harbor");
    const TAbiDef& ability = *AbilityDefs.Get(Id("abiRallier"));
    Models.Edit(Id("mdlZhelvan")).Abilities = {{.AbiUID = ability.UID, .Def = &ability, .Level = 1}};
    const TGroup& host = Raise("MRV", harbour, {"Zhelvan", "MrvLineBrigade"});
    TGroup& fleet = Raise("STU", harbour, {"Transports"});
    TGroup& troops = Raise("STU", harbour, {"LineBrigade"});
    for (TGroup* idle : {&fleet, &troops}) idle->SetPosture(Posture::Passive);
    ASSERT_TRUE(Host().GetUnitsFromAllies());
    EXPECT_EQ(host.Count(), 3);
    EXPECT_EQ(fleet.Count(), 1);
}

TEST_F(Campaign, AMarshalLiftsHisGeneralStepByStepWithEverLongerOdds) {
    Nation("CDV").CalcFreeHQNames();
    TGroup& ghq = Raise("CDV", Grainheart, {"Thornevale"}); // rated 5, 4, 3
    ASSERT_TRUE(ghq.CreateGHQStack());
    TGroup& corps = Raise("CDV", Millbend, {"Aldermoor", "LineBrigade"}); // rated 3, 1, 4
    ASSERT_EQ(corps.CreateHQStack(&ghq, AllowCombined::No, WithinGHQRange::No), HQCreation::Done);

    // The strategic steps need 5 and 3 or less, the offensive ones 6, 4 and 2. Nobody rises above the marshal.
    const struct {
        int Die, Strategic, Offensive;
    } cases[] = {{6, 0, 1}, {4, 1, 2}, {3, 2, 2}, {1, 2, 3}};
    for (const auto& c : cases) {
        Roll({c.Die});
        ASSERT_TRUE(Host().GrantGHQStackBonus());
        const TSubUnit& general = *corps.GetCommander();
        EXPECT_EQ(general.GHQStrBonus, c.Strategic) << c.Die;
        EXPECT_EQ(general.GHQOffBonus, c.Offensive) << c.Die;
        EXPECT_EQ(general.GHQDefBonus, 0) << c.Die;
    }
}

TEST_F(Campaign, PoliticsRestWhereTheDiplomacyHasNoRulers) {
    rulDiplomacyMode = DiplomacyMode::ByRelationship;
    EXPECT_TRUE(Host().CheckPoliticalSystem());
    EXPECT_EQ(Nation("STU").Rulers->GetByPosition(RulerPosition::HeadOfState), nullptr);
}
