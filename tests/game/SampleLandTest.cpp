// What the land of the sample does to armies: its river, peaks, railways and wild country.
#include "SampleOrders.h"
#include "forces/UDelays.h"
#include "forces/marching/UArrival.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class SampleLand : public SampleOrders {
protected:
    SampleLand() { StartCampaign(); }
};

} // namespace

TEST_F(SampleLand, BoatsCarryABrigadeDownTheLongRiverAndOnlyShallowShipsSailUpIt) {
    const TForce liners("CDV", "Home Fleet"), troopships("CDV", "Transport Fleet");
    Arrange();
    const TForce army("CDV", "Second Army"), brigade = Detach(army, "LineBrigade");

    EXPECT_FALSE(Send(brigade, "LongRiver"));
    EXPECT_FALSE(Give(army, SpecialOrder::RiverTransport)) << "there are not boats for so many";
    ASSERT_TRUE(Give(brigade, SpecialOrder::RiverTransport));
    ASSERT_TRUE(Send(brigade, "Straitguard"));
    EXPECT_THAT(brigade->Path, ElementsAre(Rgn("Millbend"), Rgn("LongRiver"), Rgn("UpperGulf"), Rgn("Straitguard")));
    EXPECT_FALSE(Send(liners, "LongRiver"));
    ASSERT_TRUE(Send(troopships, "LongRiver"));
    Play();

    EXPECT_EQ(brigade.Place(), "Straitguard");
    EXPECT_EQ(DayOfArrival("CDV", "Straitguard"), 2 + 2 + 6) << "landing takes 5 days, without a leader a ninth more";
    EXPECT_EQ(troopships.Place(), "Long River");
}

TEST_F(SampleLand, AnAttackOverEitherCrossingIsFoughtFromTheRiverAndOneByLandIsNot) {
    DeclareWar("CDV", "MRV");
    DeclareWar("CDV", "ORM");
    Put(TForce("CDV", "Southern Column"), "Ferrygate");
    const TForce ducalArmy("ORM", "Ducal Army");
    // Nobody would attack all of it.
    for (const char* unit : {"OrmLineBrigade", "OrmGrenadierBrigade"}) Put(Detach(ducalArmy, unit), "Lanternbay");
    Arrange();
    const std::tuple<const char*, const char*, bool> attacks[] = {
        {"First Army", "Redferry", true}, {"Second Army", "Riverseat", true}, {"Southern Column", "Amberfold", false}};
    for (const auto& [name, target, overRiver] : attacks) {
        const TForce force("CDV", name);
        force->SetPosture(Posture::Offensive);
        ASSERT_TRUE(Send(force, target));
        ASSERT_EQ(force->Path.Count(), 2);
    }
    for (const TForce& defender : {ducalArmy, TForce("ORM", "Border Brigade"), TForce("MRV", "Host of the Ferry")})
        defender->SetROE(HoldAtAllCosts);
    Play(30); // low enough for the attackers to engage, and too high for them to draw off

    for (const auto& [name, target, overRiver] : attacks) {
        const Messages battles = Battles("CDV", target);
        ASSERT_THAT(battles, Not(IsEmpty())) << target;
        const TBattleSummary report = ReportOf(*battles[0]);
        EXPECT_EQ(report.Own.ElementsCrossing > 0, overRiver) << target;
        EXPECT_EQ(report.Enemy.ElementsCrossing, 0) << target;
    }
}

TEST_F(SampleLand, TheWayToLanternbayLeadsRoundTheWallpeaks) {
    DeclareWar("MRV", "ORM");
    Arrange();
    const TForce host("MRV", "Imperial Host"), horse = Detach(host, "MrvCavalryBrigade");

    EXPECT_FALSE(Send(host, "Wallpeaks"));
    EXPECT_FALSE(Send(horse, "Wallpeaks"));
    ASSERT_TRUE(Send(horse, "Lanternbay"));
    EXPECT_THAT(horse->Path,
                ElementsAre(Rgn("Dustmarket"), testing::AnyOf(Rgn("Thornshore"), Rgn("Riverseat")), Rgn("Lanternbay")));
    // Nor does the host follow a path that no program would have made.
    host->Path = {Rgn("Dustmarket"), Rgn("Wallpeaks")};
    host->SetDestination(Rgn("Wallpeaks"));
    horse->CancelMove();
    ASSERT_TRUE(Send(horse, "Thornshore"));
    ASSERT_TRUE(horse->PathExists(Rgn("Lanternbay"), ReplacePath::No));
    horse->SetDestination(Rgn("Lanternbay"));
    Play();

    EXPECT_EQ(horse.Place(), "Lanternbay");
    EXPECT_EQ(host.Place(), "Dustmarket");
    EXPECT_FALSE(host->IsMoving());
}

TEST_F(SampleLand, TrainsTakeADayForEachRegionUntilTheLineIsTornUpAndAgainWhenItIsMended) {
    Arrange();
    const TForce engineers("CDV", "Royal Engineers");
    const TForce brigade = Detach(TForce("CDV", "Second Army"), "LineBrigade");
    const auto takeTrain = [](const TForce& force, const char* region) {
        return Give(force, SpecialOrder::RailMove) && Send(force, region);
    };
    EXPECT_FALSE(Give(TForce("CDV", "Royal Army"), SpecialOrder::RailMove)) << "there are not wagons for so many";

    ASSERT_TRUE(takeTrain(engineers, "Ferrygate"));
    ASSERT_TRUE(takeTrain(brigade, "Grainheart"));
    Play();
    EXPECT_EQ(DayOfArrival("CDV", "Ferrygate"), 3);
    EXPECT_EQ(DayOfArrival("CDV", "Grainheart"), 1);

    // They walk off, or they would see to it again at once.
    ASSERT_TRUE(Give(engineers, SpecialOrder::DestroyRail));
    ASSERT_TRUE(Send(engineers, "Millbend"));
    const TForce late = Detach(TForce("CDV", "Border Guard"), "LineBrigade");
    ASSERT_TRUE(takeTrain(late, "Millbend"));
    Play(7); // their chance is their strength of 8; that of the people to mend it is 5.5
    ASSERT_TRUE(Region("Ferrygate").HasBrokenRailway());
    EXPECT_GT(DayOfArrival("CDV", "Millbend"), 1) << "no train runs over the line from that day on";
    const auto told = News("CDV", "strTrainsStopped");
    ASSERT_THAT(told, SizeIs(1));
    EXPECT_TRUE(std::ranges::any_of(News("CDV", MessageType::GroupArrived), [&](const TGameEvent* arrival) {
        return arrival->Name1 == told[0]->Arg1 && Concat(arrival->Day) == told[0]->Arg4;
    })) << "its new days are kept";

    ASSERT_TRUE(takeTrain(brigade, "Ferrygate"));
    ASSERT_TRUE(Send(engineers, "Ferrygate"));
    Play(100);
    EXPECT_GT(DayOfArrival("CDV", "Ferrygate"), 1 + 3) << "the last stretch is on foot";
    EXPECT_EQ(brigade.Place(), "Ferrygate");

    ASSERT_TRUE(Give(engineers, SpecialOrder::RebuildRail));
    Play(100);
    EXPECT_THAT(News("CDV", "strStrucRailRepaired"), SizeIs(1));
    EXPECT_TRUE(Nation("CDV").AreRegionsConnected(Rgn("Ferrygate"), Rgn("Millbend"), UsableRail::Yes));
}

TEST_F(SampleLand, TheSouthHasItsRainsWhileTheNorthHasSummer) {
    GameSim->Weather->ForcedWeathers.clear();
    GameSim->CurrentTurn = DateToTurn("1001/06/01");
    Arrange();
    Play(90);
    EXPECT_EQ(GameSim->Weather->GetWeather(Rgn("Ferrygate")), WeatherKind::Fair);
    EXPECT_EQ(GameSim->Weather->GetWeather(Rgn("Palmreach")), WeatherKind::Harsh);

    GameSim->CurrentTurn = DateToTurn("1001/12/01");
    Arrange();
    Play(90);
    EXPECT_EQ(GameSim->Weather->GetWeather(Rgn("Ferrygate")), WeatherKind::VeryHarsh);
    EXPECT_EQ(GameSim->Weather->GetWeather(Rgn("Palmreach")), WeatherKind::Fair);
}

TEST_F(SampleLand, DesertAndJungleWearLineTroopsDownFasterThanColonials) {
    rulRecoverHit = 0; // nobody sends replacements
    const TForce garrison("STU", "Pearl Garrison"), army("STU", "League Army");
    for (const char* model : {"mdlStuLineInfantry", "mdlStuColonialInfantry"}) Models.Edit(Id(model)).AtrMove = 100;
    const char* const wilds[] = {"Sandtongue", "Reedbend"};
    const TForce colonials[] = {Detach(garrison, "StuColonialBattalion"), garrison};
    const TForce line[] = {Detach(army, "StuLineBrigade"), Detach(army, "StuLineBrigade")};
    for (int index : {0, 1}) {
        Put(colonials[index], wilds[index]);
        Put(line[index], wilds[index]);
    }
    ForceWeather("SouthernClimate", WeatherKind::VeryHarsh);
    Arrange();
    Play(80); // the 70 percent of a hit that reach a colonial come to nothing

    // Of the line, each regiment is dealt two hits.
    for (int index : {0, 1}) {
        EXPECT_EQ(line[index]->GetTotalHits(), 4 * (20 - 2)) << wilds[index];
        EXPECT_EQ(colonials[index]->GetTotalHits(), 2 * 14) << wilds[index];
    }
    EXPECT_THAT(News("STU", MessageType::WeatherDamages), SizeIs(2));
}

TEST_F(SampleLand, SnowKeepsTheTroopsOfTheGoldMineWhereTheyAre) {
    const TForce guard("ORM", "Ducal Army");
    Put(guard, "Coldcrest");
    ForceWeather("NorthernClimate", WeatherKind::VeryHarsh);
    Arrange();
    Play();
    EXPECT_EQ(guard->StartSubSpace, Rgn("Coldcrest"));
}

TEST_F(SampleLand, AMarchThroughSnowIntoTheNextMonthCostsWhatWasForetold) {
    const TForce column("CDV", "Southern Column");
    ForceWeather("TemperateClimate", WeatherKind::VeryHarsh);
    Arrange();
    ASSERT_TRUE(Send(column, "Fenhollow"));
    ASSERT_EQ(GetDaysOnWay(*column, 1), DaysPerTurn + 2);
    const int before = column->GetStrength(), foretold = ForecastLossOnMarch(*column);
    Play();
    EXPECT_TRUE(column->IsMoving());
    EXPECT_NEAR(100 - 100 * column->GetStrength() / before, foretold, 5);
}

TEST_F(SampleLand, AnExpeditionMapsTheInteriorForItsOwnNationOnly) {
    Arrange();
    const int jungle = Rgn("Highcanopy"), expedition = Id("rgdExpedition");
    EXPECT_TRUE(Nation("STU").IsRegionKnown(jungle));
    EXPECT_EQ(Nation("STU").GetDecisionsLeft(expedition), 0) << "nothing is left for it to explore";
    ASSERT_FALSE(Nation("CDV").IsRegionKnown(jungle));
    EXPECT_EQ(Nation("CDV").CanTakeRegionDecision(jungle, Id("rgdMerchants"), GameSim->CurrentTurn,
                                                  DecisionCheck::NewRequest),
              DecisionCode::RegionBlockedOrUnknown);

    ASSERT_EQ(Nation("CDV").CanTakeRegionDecision(jungle, expedition, GameSim->CurrentTurn, DecisionCheck::NewRequest),
              DecisionCode::Valid);
    ASSERT_TRUE(Nation("CDV").AddTakenDecision(jungle, expedition, GameSim->CurrentTurn));
    Play(60);
    EXPECT_FALSE(Nation("CDV").IsRegionKnown(jungle));
    Play(60);

    EXPECT_TRUE(Nation("CDV").IsRegionKnown(jungle));
    EXPECT_FALSE(Nation("CDV").IsRegionKnown(Rgn("Sandtongue")));
    EXPECT_FALSE(Nation("ORM").IsRegionKnown(jungle));
    EXPECT_EQ(Nation("CDV").GetDecisionsLeft(expedition), 6 - 1);
    EXPECT_EQ(Nation("CDV").CanTakeRegionDecision(jungle, expedition, GameSim->CurrentTurn, DecisionCheck::NewRequest),
              DecisionCode::NothingToDiscover);
}

TEST_F(SampleLand, APlayersFileHoldsTheTribesOnlyOnceHisTroopsAreNear) {
    sysNFS = false;
    GameSim->GameFilePath = JoinPath(ExtractFileDir(GameSim->GameFilePath), THost::GetTurnFileName("Narrows", "CDV"));
    const TForce horse = Detach(TForce("CDV", "Border Guard"), "CavalryBrigade");
    const TForce guard("IXR", "Palm Guard"), farOff("IXR", "Host of the Sands");
    const TForce fleet("CDV", "Transport Fleet");
    Put(horse, "FarOcean");
    Put(fleet, "FarOcean");
    fleet->AddGroup(*horse, FreeEmpty::Yes);
    Arrange();
    EXPECT_TRUE(GameSim->IsRegionFogged(Rgn("Palmreach")));
    EXPECT_FALSE(guard.Exists());

    ASSERT_TRUE(Send(fleet, "TurtleBank"));
    ASSERT_TRUE(Give(fleet, SpecialOrder::DistantUnload));
    fleet->StratRedeployTarget = Rgn("Palmreach");
    ASSERT_TRUE(HostTurn());

    EXPECT_EQ(horse.Place(), "Palmreach");
    EXPECT_FALSE(GameSim->IsRegionFogged(Rgn("Palmreach")));
    EXPECT_TRUE(guard.Exists());
    EXPECT_FALSE(farOff.Exists());
}

TEST_F(SampleLand, TheLeaguesSpymasterLearnsMoreOfForeignTroopsInHisTheater) {
    const TForce spy("STU", "League Marines"), stranger("CDV", "Border Guard");
    Put(stranger, "Larkskerry");
    Arrange();
    const int withHim = stranger->GetSeenLevel(Nation("STU"));
    Put(spy, "Gatehorn");
    Arrange();
    EXPECT_EQ(stranger->GetSeenLevel(Nation("STU")), withHim - 1);
}
