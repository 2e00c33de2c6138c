// The values of single elements: troops and leaders.
#include "forces/Troops.h"

namespace {

using Element = Troops;

TEST_F(Element, IsCreatedFromItsRecordOrNotAtAll) {
    TSubUnitStruc record{.ModelUID = Foot.UID, .HitsPerc = 0, .CohesionPerc = 45, .FactionUID = Nation("CDV").UID};
    const auto element = TSubUnit::Create(nullptr, record);
    EXPECT_EQ(std::tuple(element->Hits, element->Cohesion, element->SupplyGen), std::tuple(1, 45, 7));
    EXPECT_EQ(element->GetName(), Foot.Name);

    ExpectLog("SubUnit creation, Model data");
    record.ModelUID = Models.Count();
    EXPECT_FALSE(TSubUnit::Create(nullptr, record));
}

TEST_F(Element, LevelsCostEverMoreExperience) {
    TSubUnit& element = Regiment();
    for (auto [points, level, next] : {std::tuple{9, 0, 10}, {10, 1, 30}, {29, 1, 30}, {30, 2, 60}, {150, 5, 210}}) {
        element.SetExperience(points);
        EXPECT_EQ(std::pair(element.GetExperienceLevel(), element.GetExperienceToNextLevel()), std::pair(level, next));
    }
    // Level 5: 2.5 points of fire round to 2, and a veteran fires once more.
    EXPECT_EQ(element.OffFire(RangeBand::Medium), 10);
    EXPECT_EQ(element.ROF(RangeBand::Medium), Foot.ROF + 1);
    EXPECT_EQ(element.Assault(AssaultRole::Attack), 15 + 2 + 3);
    EXPECT_EQ(element.MaxCohesion(), 125);

    expProgCoeff = 0;
    expMaxLevel = 9;
    element.SetExperience(1);
    EXPECT_EQ(element.GetExperienceLevel(), 9);
}

TEST_F(Element, LosesQualityAndAlertnessWithItsCohesion) {
    TSubUnit& element = Regiment();
    for (auto [cohesion, tq, patrol] : {std::tuple{100, 8, 10}, {51, 8, 5}, {50, 7, 5}, {26, 7, 3}, {25, 6, 2}}) {
        element.SetCohesion(cohesion);
        EXPECT_EQ(std::pair(element.TQ(), element.Patrol()), std::pair(tq, patrol)) << cohesion;
    }
}

TEST_F(Element, PowerFollowsStrengthAndCohesion) {
    TSubUnit& element = Regiment();
    // Weight 2 + 1 + 2 + 2, quality 1 + 2 + 1 + 1.
    EXPECT_DOUBLE_EQ(element.GetPower(), 35 * 20.5 / 20);
    element.SetHits(10);
    element.SetCohesion(60);
    EXPECT_DOUBLE_EQ(element.GetPower(), 21 * 10.5 / 20);

    Foot.Hits = 0;
    EXPECT_EQ(element.GetPower(), 0);
    EXPECT_EQ(element.GetHitsPercent(), 0);
}

TEST_F(Element, ADistanceSelectsItsRangeBand) {
    mdlAdvCbtDataSet = true;
    for (int band = 0; band < 4; ++band) Foot.RangeBands[band] = {.Fire = 10 + band, .Range = 2 * band};
    const TSubUnit& element = Regiment();
    for (auto [range, fire] : {std::pair{0, 10}, {2, 11}, {3, 12}, {4, 12}, {5, 13}, {-3, 12}, {-7, 10}})
        EXPECT_EQ(element.OffFire(range), fire) << range;
}

TEST_F(Element, ServesWorseAwayFromHome) {
    Foot.HomeArea = Id("areaIxoruma");
    Teach(Foot, Appliance::Self, AbilityKind::Battle, {});
    Teach(Foot, Appliance::Group, AbilityKind::Battle, {});
    const TSubUnit& element = Regiment();
    EXPECT_EQ(element.TQ(), 5);
    EXPECT_EQ(element.MaxCohesion(), 115);
    EXPECT_FALSE(element.GetBestAbility(Appliance::Self, AbilityKind::Battle));
    EXPECT_TRUE(element.GetBestAbility(Appliance::Group, AbilityKind::Battle));

    Foot.HomeArea = Id("areaCaldrevin");
    EXPECT_EQ(element.TQ(), 8);
    EXPECT_EQ(element.MaxCohesion(), 110);
}

TEST_F(Element, OnlyTheBestAbilityOfAFamilyCounts) {
    Teach(Foot, Appliance::Unit, AbilityKind::Cohesion, {5});
    Teach(Foot, Appliance::Unit, AbilityKind::Cohesion, {20, 150}, 2);
    Teach(Foot, Appliance::Unit, AbilityKind::Cohesion, {1}).Family = 91;
    TAbiDef& entrenched = Teach(Foot, Appliance::Unit, AbilityKind::Scouting, {0, 0, 0, 100, 200, 0, 1});
    TUnit& brigade = Lone("LineBrigade");
    TSubUnit& element = *brigade.GetSubUnit(0);
    EXPECT_EQ(element.MaxCohesion(), 181);

    element.SetCohesion(181);
    EXPECT_EQ(element.Patrol(), 10);
    brigade.GetParentGroup()->Entrenchment = 1;
    EXPECT_EQ(element.Patrol(), 20);
    entrenched.ListParams[1] = {SubType::Cavalry};
    EXPECT_EQ(element.Patrol(), 10);
}

TEST_F(Element, RecoversByWhereAndHowItStands) {
    TSubUnit& element = Regiment();
    TGroup& group = *element.GetGroup();
    rulerChangeCohesionRegain = 0;
    EXPECT_EQ(element.GetDailyCohesionRecovery(), 0) << "at its maximum";

    element.SetCohesion(10);
    // 100 on land and 50 for a wholly loyal region.
    for (auto [posture, trenches, points] :
         {std::tuple{Posture::Defensive, 0, 1.5}, {Posture::Offensive, 0, 1.0}, {Posture::Passive, 2, 3.0}}) {
        group.Posture = posture;
        group.Entrenchment = trenches;
        EXPECT_DOUBLE_EQ(element.GetDailyCohesionRecovery(), points);
    }

    // Half of 100 in 30 days, at the build rate of a model that takes two turns.
    Foot.Cost.Days = 60;
    element.Refit = 1;
    EXPECT_DOUBLE_EQ(element.GetDailyCohesionRecovery(), 1.67 / 2);
    element.GetUnit()->Supplied = 0;
    EXPECT_EQ(element.GetDailyCohesionRecovery(), 0);
}

TEST_F(Element, FiresWorseWhenItIsNotReady) {
    TSubUnit& element = Regiment();
    element.SetCohesion(20);
    element.SetHits(5);
    // 20 cohesion, 10 off for a quarter of its hits, 5 on for TQ 6.
    EXPECT_EQ(element.GetReadinessPercent(0), 15);
    EXPECT_EQ(element.GetFireEfficiency(0, 0), 78);
    EXPECT_EQ(element.GetFireEfficiency(3, 0), 88);
    EXPECT_EQ(element.GetStrengthEfficiency(), 50);
}

TEST_F(Element, RoadsMudAndTrafficChangeItsDays) {
    TSubUnit& element = Regiment();
    TRegionCmn& region = GameSim->Regions->GetItem(Next);
    auto setDays = [](int terrain, int weather, int days) {
        TerrainDefs.Edit(terrain).Rows[weather].DayCosts[MoveType::MediumFoot] = days;
    };
    setDays(TerrainOfRegion(Next), WeatherKind::Fair, 12);
    setDays(TerrainOfRegion(Next), WeatherKind::Mud, 20);
    setDays(Terrain::Clear, WeatherKind::Fair, 6);
    Nation("CDV").AILevel = PlayedBy::NormalAI;

    for (auto [network, newCalc, days] : {std::tuple{Transport::None, 0, 12},
                                          {Transport::Track, 0, 9},
                                          {Transport::Road, 0, 6},
                                          {Transport::Track, 1, 8},
                                          {Transport::MajorRoad, 0, 4}}) {
        region.TransportLvl = network;
        terNewRoadCalc = newCalc;
        rulDirectionalLinkON = false;
        EXPECT_EQ(element.GetMoveCost(Home, Next), days) << network;
    }
    region.TransportLvl = Transport::None;
    GameSim->Weather->SetWeather(Next, WeatherKind::Mud);
    EXPECT_EQ(element.GetMoveCost(Home, Next), 20);
    element.GetGroup()->SpecOrders = {SpecialOrder::ForcedMarch};
    EXPECT_EQ(element.GetMoveCost(Home, Next), 16);
    element.Refit = 1;
    EXPECT_EQ(element.GetMoveCost(Home, Next), Impassable);
}

TEST_F(Element, ALaterLegCostsWhatItWillCostWhenItIsMarched) {
    TGroup& militia = Army({"Militia"});
    TSubUnit& element = *militia.GetUnit(0)->GetSubUnit(0);
    const int abroad = Rgn("Redferry"), beyond = Rgn("Dustmarket");
    const int forecast = element.GetMoveCost(abroad, beyond);
    Nation("CDV").Regions->At(abroad).MoveGroupInto(militia);
    EXPECT_EQ(element.GetMoveCost(abroad, beyond), forecast);
}

TEST_F(Element, APlayersWornTroopsMarchSlowly) {
    TUnit& regiment = UnitOf(Army({"LineRegiment", "General"}), "LineRegiment");
    TSubUnit& element = *regiment.GetSubUnit(0);
    EXPECT_EQ(element.GetFinalMoveRatio(Next), 100);
    element.SetCohesion(0);
    regiment.StoreTurnStartCohesion();
    EXPECT_EQ(element.GetFinalMoveRatio(Next), 50);
    rulTraffic = 1;
    element.Turn.TrafficPenalty = 45;
    EXPECT_EQ(element.GetFinalMoveRatio(Next), 16);

    // Rest counts, and the roads are clear again, only from the next turn on.
    element.SetCohesionPercent(100);
    EXPECT_EQ(element.GetFinalMoveRatio(Next), 16);
    Nation("CDV").ResetPrecalcData();
    EXPECT_EQ(element.GetFinalMoveRatio(Next), 100);
}

TEST_F(Element, WearsAwayInTheFieldButKeepsItsLastHit) {
    HardAttrition = 1;
    cohCityScapeMod = atrCityScapeMod = cohLoyaltyMod = atrLoyaltyMod = 0;
    Foot.BaseCohLoss = 100;
    TSubUnit& element = Regiment();
    element.SetCohesion(100);
    // 30 days of a point of cohesion and of 1 percent of its 20 hits; then of more than it has.
    for (const auto& [attrition, hits, cohesion] : {std::tuple{100, 14, 70}, {1000, 1, 40}}) {
        Foot.BaseAttrition = attrition;
        EXPECT_EQ(element.GetUnit()->ApplyHardAttrition(Home), 2);
        EXPECT_EQ(element.Hits, hits);
        EXPECT_EQ(element.Cohesion, cohesion);
    }
}

TEST_F(Element, ShowsNoGunsThatItDoesNotHave) {
    const TSubUnit& element = Regiment();
    EXPECT_EQ(element.GetGunsCount(), 0);
    EXPECT_NEAR(element.GetMenCount(), 20 * Foot.MenPerHit, Foot.MenPerHit);
    Foot.Cost.Days = 0;
    EXPECT_EQ(element.GetBuildRate(), 3000);
    EXPECT_EQ(Foot.Cost.Days, 0);
}

TEST_F(Element, AnAirWingSuitsMissionsByItsValues) {
    TModel& plane = EditModel("Fighters");
    plane.AirCombat = 10;
    plane.AirRecon = 7;
    plane.AirSpotting = 4;
    plane.AirBombing = 1;
    air2ndStatMinPerc = 70;
    air3rdStatMinPerc = 40;
    air2ndNbMissionMinPerc = air3rdNbMissionMinPerc = 100;
    const TSubUnit& wing = *Lone("FighterWing").GetSubUnit(0);
    EXPECT_EQ(wing.GetAirMissionStatus(AirMission::Fighter, 2), AirSuitability::Primary);
    EXPECT_EQ(wing.GetAirMissionStatus(AirMission::LandRecon, 2), AirSuitability::Secondary);
    EXPECT_EQ(wing.GetAirMissionStatus(AirMission::Spotting, 2), AirSuitability::Tertiary);
    EXPECT_EQ(wing.GetAirMissionStatus(AirMission::LandBombing, 2), AirSuitability::Unsuitable);
    EXPECT_EQ(wing.GetAirMissionStatus(AirMission::Fighter, 99), AirSuitability::Unsuitable);
}

// --- Leaders

class Leader : public Troops {
protected:
    Leader() {
        Model.Strategic = 5;
        Model.Offensive = 2;
        Model.Defensive = 6;
        Model.Seniority = 10;
        Model.POLValue = 20;
    }
    TSubUnit& Appoint(std::string_view name = "Brigadier") { return *Lone(name).GetSubUnit(0); }

    TModel& Model = EditModel("Brigadier");
};

TEST_F(Leader, RatingsGrowWithExperienceAndSufferFromDistraction) {
    TSubUnit& leader = Appoint();
    auto ratings = [&] {
        return std::tuple(leader.StrategicRating(), leader.OffensiveRating(), leader.DefensiveRating());
    };
    EXPECT_EQ(leader.GetLeaderValue(), 126);
    leader.GetUnit()->GrantExperienceLevels(5, ElementsOf::Leaders);
    EXPECT_EQ(ratings(), std::tuple(6, 4, 7));
    leader.GetUnit()->CombiKind = 3;
    EXPECT_EQ(ratings(), std::tuple(4, 2, 6));
    leader.GetUnit()->RedeployRegion = Next;
    EXPECT_EQ(ratings(), std::tuple(2, 0, 5));
}

TEST_F(Leader, IsPromotedOnceHeHasGainedSeniority) {
    TSubUnit& leader = Appoint();
    leader.SeniorityMod = -3;
    EXPECT_FALSE(leader.IsPromotable());
    leader.SeniorityMod = -4;
    EXPECT_TRUE(leader.IsPromotable());
    EXPECT_EQ(leader.PoliticalValue(), 24);

    leader.SetExperience(25);
    ASSERT_TRUE(leader.Promote());
    EXPECT_EQ(std::tuple(leader.GetLeaderRank(), leader.GetSeniority(), leader.Experience), std::tuple(2, 14, 12));
    EXPECT_EQ(leader.GetRankTitle(), "General");
    EXPECT_TRUE(leader.Promote());
    EXPECT_FALSE(leader.Promote());

    leader.SeniorityMod = NotANumber;
    EXPECT_EQ(leader.GetSeniority(), 1);
    ExpectLog("Conversion of a leader into a non leader");
    leader.SetModelUID(Foot.UID);
    EXPECT_TRUE(leader.IsLeader());
}

TEST_F(Leader, RandomRatingsSpareTheBestAndTheWorst) {
    rulRandomGenerals = 3;
    LoadDice(1);
    GameSim->Host->RandomGeneralsMode = true;
    const TSubUnit& leader = Appoint();
    EXPECT_EQ(std::tuple(leader.StrategicRnd, leader.OffensiveRnd, leader.DefensiveRnd), std::tuple(-3, 0, 1));
    EXPECT_EQ(leader.PoliticalMod, -6);
}

TEST_F(Leader, CommandGoesByKindThenRankThenSeniority) {
    TSubUnit &first = Appoint(), &second = Appoint(), &general = Appoint("General"), &admiral = Appoint("Admiral");
    auto prevails = [](const TSubUnit& one, const TSubUnit& other) {
        return one.LeaderIsPrevalent(&other, ForceKind::Land, HQRule::Yes);
    };
    EXPECT_FALSE(prevails(first, second) || prevails(second, first));
    second.SeniorityMod = -1;
    EXPECT_TRUE(prevails(second, first));
    EXPECT_TRUE(prevails(general, second));
    EXPECT_TRUE(prevails(first, admiral));
    EXPECT_FALSE(prevails(admiral, first));
}

} // namespace
