// Dogfights, their reports, and planes over a battlefield.
#include "combat/air/UAirModule.h"
#include "combat/air/UComplexReport.h"
#include "forces/definitions/UModel.h"
#include "support/world/Battlefield.h"

namespace {

class AirWar : public Battlefield {
protected:
    static TSubUnits Wings(std::string_view tag, int region, int count, std::string_view unit) {
        TGroup& group = Army(tag, region, count, unit, {"Airfield"});
        TSubUnits planes;
        for (TSubUnit* element : group.Elements()) {
            if (!element->IsAirClass()) continue;
            element->AirMissions = element->GetAirMissionNb();
            planes.push_back(element);
        }
        return planes;
    }

    static TComplexReport ReportOf(const TFaction& faction) {
        TComplexReport report;
        for (const TGameEvent* event : *faction.Events)
            if (event->Detail.starts_with("#CoRe#")) report.Parse(event->Detail);
        return report;
    }

    TAirModule& Air = *GameSim->Air;
};

TEST_F(AirWar, ADuelWithGivenDice) {
    TSubUnits bombers = Wings("CDV", Rgn("Lockspan"), 1, "BomberWing"),
              fighters = Wings("MRV", Field, 1, "FighterWing");
    TSubUnit& bomber = *bombers[0];
    const int cohesion = bomber.Cohesion;
    airBaseRndCbtNb = 0;
    airRndCbtNbDiceAdd = 1;
    FixDice(100, 99); // the highest face: air combat 9 against 3, at equal initiative

    Air.MakeAirBattle(Field, 7, 2, bombers, fighters, TAirBattleKind::Reconnaissance);
    EXPECT_EQ(bomber.Hits, 6 - 3);
    EXPECT_EQ(bomber.Cohesion, cohesion - 15 - 2);
    EXPECT_TRUE(bombers.empty()) << "it was hit, and turns back";
    EXPECT_EQ(CountOf(fighters), 1);
    EXPECT_TRUE(GameSim->BattleTextEvents.HasKey(BattleEvent::AirMissionAborted));

    const TComplexReport report = ReportOf(Blue);
    EXPECT_EQ(report.Integers[ReportInt::RegionUID], Field);
    EXPECT_EQ(report.Integers[ReportInt::Turn], 7);
    EXPECT_EQ(report.Integers[ReportInt::RoundsFought], 1);
    EXPECT_EQ(report.Side1.StartPlanes.at(0).Hits, 6);
    EXPECT_EQ(report.Side1.InsertPlanes.at(0).Hits, 3);
    EXPECT_TRUE(report.Side1.EndPlanes.empty());
    EXPECT_EQ(report.Side2.EndPlanes.at(0).ModelUID, Id("mdlFighters"));
    EXPECT_EQ(ReportOf(Red).Side1.StartPlanes.at(0).FactionDefUID, Red.DefUID);
}

TEST_F(AirWar, PlanesThatAreShotDownLeaveTheGame) {
    TSubUnits scouts = Wings("CDV", Rgn("Lockspan"), 2, "ScoutWing"), fighters = Wings("MRV", Field, 10, "FighterWing");
    Air.MakeAirBattle(Field, 1, 1, scouts, fighters, TAirBattleKind::Reconnaissance);
    EXPECT_TRUE(scouts.empty());
    EXPECT_EQ(Blue.CountElementsOfFamilies(TFamilySet().set(Family::AirRecon)), 0);
    EXPECT_TRUE(GameSim->BattleTextEvents.HasKey(BattleEvent::AirOutnumbering));
    EXPECT_TRUE(GameSim->BattleTextEvents.HasKey(BattleEvent::AirMissionWipedOut));
}

TEST_F(AirWar, TrenchesLessenAnAirStrike) {
    const auto cohesionLostAt = [&](int trenches) {
        int lost = 0;
        for (int seed = 1; seed <= 40; ++seed) {
            ClearField();
            RandSeed = seed;
            Wings("CDV", Rgn("Lockspan"), 4, "BomberWing");
            TGroup& troops = Army("MRV", Field, 1, "MrvLineBrigade");
            troops.SetEntrenchment(trenches);
            const int cohesion = troops.GetUnit(0)->GetTotalCohesion();
            EXPECT_TRUE(Air.PerformTacSupport(Field, 1, 1, {&Blue, &Red}));
            lost += cohesion - troops.GetUnit(0)->GetTotalCohesion();
            EXPECT_EQ(Blue.Events->Count(), 1) << "the bombers' side hears of it too";
            EXPECT_EQ(Red.Events->Count(), 1);
        }
        return lost;
    };
    const int inTheOpen = cohesionLostAt(0);
    EXPECT_GT(inTheOpen, 100);
    EXPECT_LT(cohesionLostAt(4), inTheOpen * 0.6); // 41 percent are expected
}

TEST_F(AirWar, EveryHundredOfAChanceIsOneMoreHit) {
    Wings("CDV", Rgn("Lockspan"), 1, "BomberWing");
    TSubUnit& target = **Army("MRV", Rgn("Dustmarket"), 1, "LineRegiment").Elements().begin();
    Own("CDV", Rgn("Redferry"));
    airTacBmbProtCoeff = 0;
    airTacBmbHitCoeff = 30; // 8 x 30 = 240 against a roll of 30
    FixDice(30);
    ASSERT_TRUE(Air.PerformTacSupport(Rgn("Dustmarket"), 1, 1, {&Blue, &Red}));
    EXPECT_EQ(target.Hits, 17);
}

TEST_F(AirWar, AFriendsFortSheltersFromBombsAsOnesOwn) {
    DeclareWar("CDV", "STU");
    Build("MRV", Field, "Fort", 2);
    airTacBmbHitCoeff = 100;
    FixDice(30);
    const auto hitsLeft = [&](std::string_view tag, bool isInside) {
        ClearField();
        Wings("CDV", Rgn("Lockspan"), 1, "BomberWing");
        TGroup& troops = Army(tag, Field, 1, "LineRegiment");
        troops.SetInStructure(isInside);
        EXPECT_TRUE(Air.PerformTacSupport(Field, 1, 1, {&Blue, &Nation(tag)}));
        return troops.GetTotalHits();
    };
    const int behindOwnWalls = hitsLeft("MRV", true);
    EXPECT_GT(behindOwnWalls, hitsLeft("MRV", false));
    EXPECT_EQ(hitsLeft("STU", true), behindOwnWalls);
}

TEST_F(AirWar, TheBattleReportCountsWhatBombsDestroy) {
    Wings("CDV", Rgn("Lockspan"), 1, "BomberWing");
    TSubUnit& target = **Army("MRV", Field, 1, "LineRegiment").Elements().begin();
    target.SetHits(2);
    const int model = target.ModelUID;
    airTacBmbProtCoeff = 0;
    airTacBmbHitCoeff = 100;
    FixDice(30);
    ASSERT_TRUE(Air.PerformTacSupport(Field, 1, 1, {&Blue, &Red}));
    for (const TSideSummary& loser : {Red.Battle.Summary->Own, Blue.Battle.Summary->Enemy}) {
        EXPECT_EQ(loser.FireHitsTaken, 2);
        EXPECT_EQ(loser.MenLost, 2 * Models.TryGet(model)->MenPerHit);
        EXPECT_EQ(loser.LostToFire.Total(), 1);
    }
}

TEST_F(AirWar, ScoutsLookForTheEnemyInTheNextRegionHoweverFarItsMiddleIs) {
    Army("MRV", Field, 1, "MrvLineBrigade");
    constexpr int turn = 1, range = 3;
    const TRegion* target = Blue.Regions->At(Rgn("Lockspan")).PickAirTarget(turn, range);
    ASSERT_TRUE(target);
    EXPECT_EQ(target->Name, "Redferry");
}

TEST_F(AirWar, AWingFliesNoMoreThanItsMissionsOfATurn) {
    Wings("CDV", Rgn("Lockspan"), 1, "BomberWing"); // 4 missions, of which a flight to the next region takes 2
    Army("MRV", Field, 1, "MrvLineBrigade");
    for (const int day : {1, 2, 3}) EXPECT_EQ(Air.PerformTacSupport(Field, 1, day, {&Blue, &Red}), day < 3) << day;
}

TEST_F(AirWar, AWingInTrainingStaysOnTheGround) {
    const TSubUnits wing = Wings("CDV", Rgn("Lockspan"), 2, "ScoutWing");
    TRegion& airfield = Blue.Regions->At(Rgn("Lockspan"));
    ASSERT_FALSE(airfield.PickAirMissionElements(Field, TRegion::WithEscort::No).empty());
    for (TSubUnit* plane : wing) plane->Refit = 1;
    EXPECT_TRUE(airfield.PickAirMissionElements(Field, TRegion::WithEscort::No).empty());
}

TEST_F(AirWar, NoBombFindsAGeneral) {
    Wings("CDV", Rgn("Lockspan"), 1, "BomberWing");
    const TGroup& staff = Army("MRV", Field, 1, "Brigadier");
    airTacBmbHitCoeff = 100;
    ASSERT_TRUE(Air.PerformTacSupport(Field, 1, 1, {&Blue, &Red}));
    EXPECT_EQ(staff.Count(), 1);
}

TEST_F(AirWar, NothingHappensWithoutPlanesInRange) {
    Wings("CDV", Rgn("Gullspire"), 2, "BomberWing");
    Army("MRV", Field, 1, "MrvLineBrigade");
    EXPECT_FALSE(Air.PerformTacSupport(Field, 1, 1, {&Blue, &Red}));
    EXPECT_TRUE(Red.Events->IsEmpty());

    Air.CalcAirFactionsList();
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Gullspire")).AirFactions, std::vector{&Blue});
    EXPECT_TRUE(GameSim->Regions->GetItem(Field).AirFactions.empty());
}

TEST(AirReportText, KeepsItsFormat) {
    TComplexReport report;
    report.Integers[1] = 7;
    report.Integers[32] = 4;
    report.Texts[3] = "#SU#5|Hawks|1|6|70|0|3|PH1|PH2#SU#8|unclosed";
    report.Texts[15] = "#CBT#5|a|b#CBT#6|NULL#CBT#";
    const std::string text = report.Serialize();
    EXPECT_THAT(text, testing::StartsWith("#CoRe#0|7|0|"));
    EXPECT_THAT(text, testing::HasSubstr("0|#CoRe#4|0|"));
    EXPECT_THAT(text, testing::HasSubstr("0|#CoRe#NULL#CoRe#NULL#CoRe#NULL#CoRe##SU#5|"));

    TComplexReport read;
    read.Parse(text);
    EXPECT_EQ(read.Serialize(), text);
    ASSERT_EQ(CountOf(read.Side2.StartPlanes), 1);
    EXPECT_EQ(read.Side2.StartPlanes[0].Name, "Hawks");
    EXPECT_EQ(read.Side2.StartPlanes[0].FactionDefUID, 3);
    ASSERT_EQ(CountOf(read.Combats), 1);
    EXPECT_EQ(read.Combats[0].Text, "a|b");

    read.Parse("#CoRe#1|x|3|#CoRe#");
    EXPECT_EQ(read.Integers[2], 3);
    EXPECT_TRUE(read.Side2.StartPlanes.empty());
}

} // namespace
