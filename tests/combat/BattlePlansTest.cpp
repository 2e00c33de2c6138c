// Battle plans: their files, which are on offer, and how they succeed, fail and are countered.
#include "combat/plans/UBattlePlanDef.h"
#include "support/world/Battlefield.h"

namespace {

using BattlePlans = Battlefield;

int Plan(std::string_view name) {
    return Id(Concat("bpl", name));
}

TEST_F(BattlePlans, FilesAreReadWithTheirDefaults) {
    Folder.Write("Plans/a.bpl",
                 "UID = 1\nAllowTerrains = 2|5\nForbidTerrains = 5\nModIgnoreTQLanding = 2\n"
                 "ModIgnoreTQCrossing = 1\nCounterBP2 = 0\nBranchToFailure = 0\nSuccessLdrHighLevel = 4\n"
                 "SuccessLdrHighValue = 15\nSuccessBase = high\n");
    Folder.Write("Plans/more/b.bpl", "UID = 0\nDeployments = 1|3\nBranchToCountered = 9\n");
    BattlePlanDefs.LoadFromFile(Folder.GamePath("Plans"));
    ASSERT_EQ(BattlePlanDefs.Count(), 2);
    const TBattlePlanDef *first = BattlePlanDefs.Get(0), *second = BattlePlanDefs.Get(1);

    EXPECT_TRUE(second->IsTerrainAllowed(2));
    EXPECT_FALSE(second->IsTerrainAllowed(5) || second->IsTerrainAllowed(0) || second->IsTerrainAllowed(300));
    EXPECT_TRUE(second->ModIgnoreTQCrossing && !second->ModIgnoreTQLanding);
    EXPECT_EQ(second->SuccessBase, 100);
    EXPECT_EQ(second->SuccessLdr.ChangeFor(4), 15);
    EXPECT_EQ(second->CountCounters(), 1);
    EXPECT_TRUE(first->CountersPlan(1) && !second->CountersPlan(0));
    EXPECT_TRUE(first->IsDeploymentAllowed(3) && !first->IsDeploymentAllowed(2));

    EXPECT_EQ(BattlePlanDefs.GetBranch(second, PlanResult::Succeeded), second);
    EXPECT_EQ(BattlePlanDefs.GetBranch(second, PlanResult::Failed), first);
    EXPECT_EQ(BattlePlanDefs.GetBranch(second, PlanResult::Countered), first);
    EXPECT_EQ(BattlePlanDefs.GetBranch(first, PlanResult::Countered), first) << "there is no plan 9";
}

TEST_F(BattlePlans, WhatIsOnOfferDependsOnCommanderAndTroops) {
    TGroup& army = Attacking(Army("CDV", Field, 2, "LineBrigade", {"Brigadier"}));
    EXPECT_THAT(Blue.ListValidBattlePlans(Field, NoUID), testing::ElementsAre(Plan("Balanced")));
    EXPECT_THAT(Blue.ListValidBattlePlans(Field, Plan("Forward")), testing::ElementsAre(Plan("SteadyLine")));
    EXPECT_TRUE(Red.ListValidBattlePlans(Field, NoUID).empty());

    Attacking(Army("CDV", Field, 1, "CavalryBrigade", {"Marshal"}));
    const std::vector<int> offered = Blue.ListValidBattlePlans(Field, Plan("Forward"));
    EXPECT_THAT(offered, testing::ElementsAre(Plan("SteadyLine"), Plan("Storm"), Plan("CavalrySweep")));

    // 8 of 11 elements on foot, 3 mounted; rating 1; odds capped at 5.
    const TSubUnit& brigadier = *army.GetCommander();
    EXPECT_EQ(Blue.CalcBattlePlanFitnessFor(Plan("Storm"), Field, brigadier), 4 + 1 + 10);
    EXPECT_EQ(Blue.CalcBattlePlanFitnessFor(Plan("CavalrySweep"), Field, brigadier), 16 + 6);
    EXPECT_EQ(Blue.SelectBattlePlan(Field, offered, &brigadier), Plan("CavalrySweep"));

    Army("MRV", Field, 1, "MrvLineBrigade", {"General"}).SetEntrenchment(3);
    EXPECT_THAT(Blue.ListValidBattlePlans(Field, Plan("Forward")),
                testing::Not(testing::Contains(Plan("CavalrySweep"))));
}

TEST_F(BattlePlans, ARollSucceedsFailsOrIsCountered) {
    TGroup& blue = Army("CDV", Field, 1, "LineBrigade", {"Marshal"});
    TGroup& red = Army("MRV", Field, 1, "MrvLineBrigade", {"General"});
    const struct {
        int Roll, EnemyResult, Want;
        const char* Text;
    } cases[] = {
        // A forward deployment works in 85 of 100, and in 60 against one in depth.
        {60, PlanResult::Succeeded, PlanResult::Succeeded, "1|1|0|0|2|0|0|0|4|0|0|0|3|0|0|0|"},
        {61, PlanResult::Succeeded, PlanResult::Countered, "1|0|0|1|2|0|0|0|0|0|0|0|3|0|0|0|"},
        {86, PlanResult::Succeeded, PlanResult::Failed, "1|0|1|0|2|0|0|0|0|0|0|0|3|0|0|0|"},
        {85, PlanResult::Failed, PlanResult::Succeeded, "1|1|0|0|2|0|0|0|4|0|0|0|3|0|0|0|"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Roll);
        TBattlePlans plans;
        plans.UnSerialize("1|0|0|0|2|0|0|0|4|0|0|0|3|0|0|0|");
        red.Battle.BattlePlan = c.EnemyResult;
        FixDice(c.Roll);
        EXPECT_EQ(plans.RollPlan(0, TPlanSide::A, blue.GetCommander(), &blue), c.Want);
        EXPECT_EQ(plans.Serialize(), c.Text);
        EXPECT_EQ(plans.GetPlanDefForGroup(5, red)->UID, 3) << "the last plan holds for all later rounds";
    }
}

TEST_F(BattlePlans, AllForcesOfASideHaveToCarryOutItsPlan) {
    const auto getChance = [this] {
        return GameSim->Regions->GetBattlePlanChance(*BattlePlanDefs.Get(Plan("Forward")), TPlanSide::A, Field);
    };
    Army("MRV", Field, 1, "MrvLineBrigade", {"General"});
    EXPECT_EQ(getChance(), 100) << "nobody is there to fail";
    Army("CDV", Field, 1, "LineBrigade", {"Marshal"});
    EXPECT_EQ(getChance(), 85);
    Army("CDV", Field, 1, "LineBrigade", {});
    EXPECT_EQ(getChance(), 72) << "the general's friends follow him";
}

TEST_F(BattlePlans, GeneralsBehindWallsThatNobodyStormsHaveNoSay) {
    TGroup& besiegers = Attacking(Army("CDV", Field, 1, "LineBrigade", {"Marshal"}));
    TGroup& garrison = Army("MRV", Field, 1, "MrvLineBrigade", {"Marshal"});
    garrison.SetInStructure(true);
    Army("MRV", Field, 1, "MrvLineBrigade");
    const auto findTheirGeneral = [&] { return GameSim->Regions->GetBestLeaderInRegion(Blue, Field, Relation::Enemy); };
    EXPECT_EQ(findTheirGeneral(), nullptr) << "those in the field fight without him";
    EXPECT_TRUE(Red.ListValidBattlePlans(Field, NoUID).empty());

    besiegers.SpecOrders.push_back(SpecialOrder::Assault);
    EXPECT_EQ(findTheirGeneral(), garrison.GetCommander());
    EXPECT_FALSE(Red.ListValidBattlePlans(Field, NoUID).empty());
    besiegers.SpecOrders.clear();
    Attacking(garrison);
    EXPECT_EQ(findTheirGeneral(), garrison.GetCommander()) << "he comes out";
}

TEST_F(BattlePlans, ReadingKeepsToTheRoundsOfADay) {
    TBattlePlans plans;
    cbtNbRoundsPerDay = 1;
    plans.UnSerialize("1|2|3|4|5|6|7|8|4|0|0|0|3|0|0|0|");
    cbtNbRoundsPerDay = 6;
    EXPECT_EQ(plans.Serialize(), "1|2|3|4|5|6|7|8|");

    ExpectLog("Data must be in pack of 8");
    plans.UnSerialize("1|2|3|4|5|6|7|8|9|");
    EXPECT_EQ(plans.Serialize(), "BPL");
    EXPECT_FALSE(plans.GetPlanDef(0, TPlanSide::A));
}

} // namespace
