// Migration, schooling, a people that is fed, and the warriors that a tribe calls up.
#include "CivilPhases.h"
#include "factions/colonies/UAdvRevolts.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "rules/UMerchandise.h"

namespace {

class Society : public CivilPhases {
protected:
    Society() { Nation("CDV").AddFacModGroup(Id("fmdSociety"), Recalc::Yes); }
};

} // namespace

TEST_F(Society, IdleWorkersMoveNextDoorToAMineThatLacksThem) {
    // The mine has room for 30, and the chance is 2 + 2 for each place: 120 in all. That is one worker for certain,
    // and too little for a second.
    for (TRegionCmn* region : *GameSim->Regions) region->Pop = {};
    Region("Millbend").Pop[SocialClass::Workers] = 10;
    Region("Gullspire").Pop[SocialClass::Workers] = 10;
    Build("CDV", Rgn("Ironcrest"), "IronMine");
    AlwaysRoll<100>();
    ASSERT_TRUE(Host().CheckPopulationDynamic());
    EXPECT_EQ(Region("Ironcrest").Pop[SocialClass::Workers], 1);
    EXPECT_EQ(Region("Millbend").Pop[SocialClass::Workers], 9);
    EXPECT_EQ(Region("Gullspire").Pop[SocialClass::Workers], 10) << "it is no neighbour";

    DeclareWar("CDV", "MRV");
    Own("MRV", Rgn("Ironcrest"));
    ASSERT_TRUE(Host().CheckPopulationDynamic());
    EXPECT_EQ(Region("Millbend").Pop[SocialClass::Workers], 9) << "nobody moves to the enemy";
}

TEST_F(Society, EducationRisesByChanceUpToWhatTheClassesCanReach) {
    // Half peasants and half of the middle class: a ceiling of (240 + 540) / 2 / 6, and a chance of (40 + 120) / 2.
    const struct {
        int Before, After;
        void (*LoadDice)();
    } cases[] = {
        {30, 31, AlwaysRoll<80>}, {30, 30, AlwaysRoll<81>}, {65, 65, AlwaysRoll<81>}, {66, 65, AlwaysRoll<80>}};
    TRegionCmn& region = Region("Millbend");
    region.Pop = {0, 100, 0, 100, 0, 0};
    for (const auto& c : cases) {
        region.SetEducation(c.Before);
        c.LoadDice();
        ASSERT_TRUE(Host().CheckPopEducation());
        EXPECT_EQ(region.Education, c.After) << "from " << c.Before;
    }
}

TEST_F(Society, BreadKeepsAPeopleContentThatWouldSinkWithoutIt) {
    // Each turn takes a point by chance; grain, fish and goods give 0.8 back, and goods alone 0.3.
    stcPopMiliContFreq = 1;
    TFaction& nation = Nation("CDV");
    for (const bool fed : {true, false}) {
        Region("Millbend").SetContentment(60);
        AlwaysRoll<40>();
        for (int turn = 0; turn < 10; ++turn) {
            for (const char* food : {"merGrain", "merFish"}) nation.SetResource(Id(food), fed ? 100 : 0);
            nation.Economy.TurnStartStocks = nation.Economy.Stocks;
            ASSERT_TRUE(Host().CheckPopContentment() && Host().CheckNational_Colonial_Markets());
        }
        EXPECT_EQ(Region("Millbend").Contentment, fed ? 60 : 50);
    }
}

TEST_F(Society, FallingContentmentIsToldOnceAYearWherePeopleAreLikelyToProtest) {
    stcPopMiliContFreq = 1;
    AlwaysRoll<40>();
    for (const auto& [contentment, alarms] : {std::pair(70, 0), std::pair(50, 0), std::pair(40, 1)}) {
        for (int turn = 0; turn < TurnsPerYear; ++turn, ++GameSim->CurrentTurn) {
            for (const int region : Nation("CDV").GetNationalRegions())
                GameSim->Regions->GetItem(region).SetContentment(contentment);
            ASSERT_TRUE(Host().CheckPopContentment());
            EXPECT_LT(Region("Millbend").Contentment, contentment);
        }
        EXPECT_EQ(CountMessages("CDV", "strContentmentFalls"), alarms) << contentment;
    }
}

TEST_F(Society, OnceAYearATribeCallsUpWarriorsWhereItIsLovedAsFarAsItsPoolGoes) {
    TFaction& tribe = Nation("IXR");
    TAdvRevolts& revolt = *tribe.Diplomacy.Revolts;
    revolt.RevoltStrength = revolt.RegenAmount = 10;
    revolt.ForcePool = {{Id("uniWarband"), 2}};
    // The chance is a tenth of the loyalty for every thousand people, and at least for one thousand.
    for (int region = Rgn("Palmreach"); region <= Rgn("Redclay"); ++region) tribe.Regions->At(region).SetLoyalty(90);
    View("IXR", "Reedbend").SetLoyalty(100);
    Region("Redclay").Pop[SocialClass::Peasants] = 2000;
    AlwaysRoll<10>();

    GameSim->CurrentTurn = 2;
    ASSERT_TRUE(Host().CheckTribalReinforcements());
    EXPECT_TRUE(tribe.Groups.IsEmpty());

    for (int turn : {13, 25}) {
        GameSim->CurrentTurn = turn;
        ASSERT_TRUE(Host().CheckTribalReinforcements());
        EXPECT_EQ(tribe.GetAllUnits().size(), 2u);
        for (const char* region : {"Reedbend", "Redclay"}) EXPECT_EQ(View("IXR", region).Groups.size(), 1u) << region;
    }
}
