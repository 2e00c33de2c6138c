// Objectives, capitals, victory and rank, and the regions that a nation calls its own.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

struct Victory : World {
    Victory() { SettleNations(); }
    TFaction& Realm = Nation("CDV");
};

TEST_F(Victory, ANationWinsByHoldingAllItsObjectives) {
    rulNationalMorale = VictoryMode::Objectives;
    Realm.Victory.VictoryEveryTurn = 1;
    Realm.SetObjective(Rgn("Millbend"), 2);
    Realm.SetObjective(Rgn("Redferry"), 6);
    EXPECT_EQ(Realm.CheckVictory(), VictoryState::Undecided);
    EXPECT_EQ(Realm.GetObjectiveVPHeldBy(Nation("MRV"), AsTiers::Yes), 3);

    Own("CDV", Rgn("Redferry"));
    GameSim->Regions->TransfertStruc(Realm, Rgn("Redferry"), {});
    EXPECT_EQ(Realm.CheckVictory(), VictoryState::Undecided) << "until the host counts again";
    Realm.RecountHeldObjectives();
    EXPECT_EQ(Realm.CheckVictory(), VictoryState::Victory);

    Realm.Victory.VictoryEveryTurn = 0;
    EXPECT_EQ(Realm.CheckVictory(), VictoryState::Undecided);
}

TEST_F(Victory, MoraleWinsOrCollapses) {
    rulNationalMorale = VictoryMode::Morale;
    Realm.Victory.VictoryEveryTurn = 1;
    Realm.Victory.MoraleWinLevel = 150;
    Realm.Victory.MoraleLoseLevel = 40;
    const std::pair<int, VictoryState> cases[] = {
        {150, VictoryState::Victory}, {149, VictoryState::Undecided}, {40, VictoryState::Collapse}};
    for (const auto& [morale, state] : cases) {
        Realm.SetMorale(morale);
        EXPECT_EQ(Realm.CheckVictory(), state) << morale;
    }
    Realm.Seat.Eliminated = 1;
    EXPECT_EQ(Realm.CheckVictory(), VictoryState::Undecided);
}

TEST_F(Victory, AtTheLastTurnThePointsDecide) {
    rulNationalMorale = VictoryMode::VictoryPoints;
    GameSim->CurrentTurn = GameSim->LastTurn;
    GameSim->LeadingFaction = &Realm;
    GameSim->SecondFaction = &Nation("STU");
    Realm.Victory.VPRank = 1;
    Realm.Victory.ObjectivesToWin = 50;
    EXPECT_EQ(Realm.GetRequiredVP(), 101);

    Realm.Victory.ObjectivesToWin = 200;
    Nation("IXR").SetVP(900);
    const std::pair<int, VictoryState> cases[] = {
        {100, VictoryState::BehindOnPoints}, {101, VictoryState::AheadOnPoints}, {200, VictoryState::Victory}};
    for (const auto& [points, state] : cases) {
        Realm.SetVP(points);
        EXPECT_EQ(Realm.CheckVictory(), state) << points;
    }
    EXPECT_EQ(Nation("ORM").CheckVictory(), VictoryState::Undecided);
    EXPECT_EQ(Realm.GetVPRank(RankAmong::All), 2);
    EXPECT_EQ(Realm.GetVPRank(RankAmong::Majors), 1);
}

TEST_F(Victory, ObjectivesAndRegionsEarnPoints) {
    rulDiplomacyMode = DiplomacyMode::ByRelationship;
    vicVPGainFromObjCoeff = 200;
    eptEngagementPtsStrat = 50;
    eptEngagementPtsObj = 2;
    GameSim->Regions->GetItem(Rgn("Crownharbour")).VP = 7;
    Realm.SetObjective(Rgn("Millbend"), 6);
    Realm.SetObjective(Rgn("Redferry"), 6);
    Realm.RecountHeldObjectives();

    EXPECT_EQ(Realm.CalcVPAccrual(), (7 + 3) * 2);
    EXPECT_EQ(Realm.CalcEngagementPointsGain(), 4 + 3 * 2);
    Realm.AILevel = PlayedBy::VeryHardAI;
    EXPECT_EQ(Realm.CalcVPAccrual(), 29);
}

TEST_F(Victory, MoraleAndPointsScaleOtherValues) {
    for (const auto& [morale, percent] : {std::pair{100, 100}, {45, 70}, {55, 80}, {200, 125}}) {
        Realm.SetMorale(morale);
        EXPECT_EQ(Realm.GetMoraleEfficiency(), percent) << morale;
    }
    EXPECT_EQ(Realm.ScaleByVP(10), 10);
    Realm.SetVP(700);
    EXPECT_EQ(Realm.ScaleByVP(10), 35);
}

TEST_F(Victory, TheCapitalMovesToTheBestLoyalCity) {
    for (const auto& [region, value] :
         {std::pair{"Crownharbour", 9}, {"Millbend", 2}, {"Ferrygate", 4}, {"Redferry", 9}, {"Oakmantle", 9}})
        Realm.SetObjective(Rgn(region), value);
    EXPECT_THAT(Realm.FillBestObjectiveCities(5),
                ElementsAre(Realm.Regions->Find(Rgn("Ferrygate")), Realm.Regions->Find(Rgn("Millbend"))));

    Realm.SetCapital(Rgn("Ferrygate"), 2);
    EXPECT_EQ(Realm.GetCapitalRegion()->UID, Rgn("Ferrygate"));
    EXPECT_EQ(Realm.GetObjectiveValue(Rgn("Ferrygate")), 8);
    Realm.SetCapital(Rgn("Ferrygate"), 0);
    EXPECT_EQ(Realm.GetCapitalRegion(), nullptr);
}

TEST_F(Victory, OneRequestRanksEverybodyOnce) {
    Nation("ORM").SetVP(1500);
    Nation("ORM").Slots[Slot::PowerTotals] = "400|100|300|100";
    EXPECT_EQ(Realm.GetRanking().Scores[TRanking::Society], 2 * (60 + 30 / 2));

    const TRanking& ormivel = Nation("ORM").Victory.Ranking;
    EXPECT_EQ(ormivel.Scores[TRanking::Victory], 100);
    EXPECT_EQ(ormivel.Scores[TRanking::Military], 10);
    EXPECT_EQ(ormivel.Ranks[TRanking::Total], 1);
    Realm.SetVP(9000);
    EXPECT_NE(Realm.GetRanking().Ranks[TRanking::Victory], 1);
}

struct Territory : World {
    TFaction& Realm = Nation("CDV");

    Territory() {
        Own("CDV", Rgn("Crownharbour"));
        Realm.SetCapital(Rgn("Crownharbour"), 1);
    }
    TRegion& Colonise(const char* name, int points) {
        Own("CDV", Rgn(name));
        GameSim->Regions->GetItem(Rgn(name)).Ethnics = {{Realm.GetNationality(), 100}};
        TRegion& view = Realm.Regions->At(Rgn(name));
        view.ColonialCP = points;
        view.ColonialStatus = ColonyStatus::Dominion;
        return view;
    }
};

TEST_F(Territory, ARipeColonyJoinsTheNationWhereItTouchesIt) {
    const TRegion& near = Colonise("Grainheart", 96);
    const TRegion& beyond = Colonise("Lockspan", 96);
    const TRegion& unripe = Colonise("Saltspire", 94);
    const TRegion& overseas = Colonise("Pearlmouth", 96);
    Realm.CalcNationalRgns();

    EXPECT_THAT(Realm.GetNationalRegions(), UnorderedElementsAre(Rgn("Crownharbour"), near.UID, beyond.UID));
    EXPECT_EQ(beyond.ColonialStatus, ColonyStatus::National);
    EXPECT_EQ(overseas.ColonialStatus, ColonyStatus::Controlled);
    EXPECT_EQ(unripe.ColonialStatus, ColonyStatus::Dominion);

    rulSimpleLoyalty = true;
    Realm.CalcNationalRgns();
    EXPECT_TRUE(Realm.GetNationalRegions().IsEmpty());
}

TEST_F(Territory, WhatIsNationalIsNotClaimed) {
    Realm.Territory.ClaimedRgnsScript = {Rgn("Crownharbour"), Rgn("Gatehorn")};
    Realm.Territory.DeJureRgnsScript = {Rgn("Gatehorn"), Rgn("Redferry")};
    Realm.Regions->At(Rgn("Amberfold")).SetLoyalty(natMinPercClaimed);
    Realm.CalcNationalRgns();
    EXPECT_THAT(Realm.GetClaimedRegions(), ElementsAre(Rgn("Gatehorn"), Rgn("Redferry"), Rgn("Amberfold")));
}

TEST_F(Territory, TheFrontIsWhereItsControlEnds) {
    SettleNations();
    Realm.ClearFrontRegions();
    EXPECT_TRUE(Realm.GetFrontRegions().Contains(Rgn("Ferrygate")));
    EXPECT_FALSE(Realm.GetFrontRegions().Contains(Rgn("Crownharbour")));
}

TEST_F(Territory, ARegionsNativesNeedAFactionInPlay) {
    Realm.Territory.RegionNativeDefs = {{Rgn("Amberfold"), Nation("ORM").DefUID}, {Rgn("Redferry"), Id("facCMN")}};
    EXPECT_EQ(Realm.GetRegionNativeFaction(Rgn("Amberfold")), &Nation("ORM"));
    EXPECT_EQ(Realm.GetRegionNativeFaction(Rgn("Redferry")), &Realm);
}

} // namespace
