// The armies of the sample at work: their leaders, the chain of command, the division, plans, planes and a siege.
#include "SampleOrders.h"

#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "settings/UInterfaceSettings.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class SampleArmies : public SampleOrders {
protected:
    SampleArmies() { StartCampaign(); }

    static TSubUnit* Leader(std::string_view tag, std::string_view name) {
        return Nation(tag).GetSubUnitByModel(Id(Concat("mdl", name)));
    }

    static std::vector<int> SizesOfBrigades(const TGroup& army) {
        std::vector<int> sizes;
        for (const TUnit* unit : army.Units)
            if (unit->UnitType == Id("uniLineBrigade")) sizes.push_back(unit->Count());
        return sizes;
    }
};

/// A screen whose planner lets Caldrevin storm from a forward deployment, and leaves Ormivel's plans to its marshal.
class TPlanner : public TDisplay {
public:
    TPlanner() { SetDisplay(this); }
    ~TPlanner() override { SetDisplay(nullptr); }

    /// The plans that Caldrevin's marshal went by in the first battle.
    const TBattlePlanDef *InFirstRound = nullptr, *WhenCountered = nullptr;

    bool IsPresent() const override { return true; }

    void OpenBattlePlanner(int, int regionUID) override {
        const TFaction &own = Nation("CDV"), &enemy = Nation("ORM");
        EXPECT_THAT(own.ListValidBattlePlans(regionUID, NoUID), testing::Contains(Id("bplForward")));
        EXPECT_THAT(own.ListValidBattlePlans(regionUID, Id("bplForward")), testing::Contains(Id("bplStorm")));
        const TSubUnit* defender = GameSim->Regions->GetBestLeaderInRegion(enemy, regionUID, Relation::Self);
        const auto choose = [&](int deployment) {
            return enemy.SelectBattlePlan(regionUID, enemy.ListValidBattlePlans(regionUID, deployment), defender);
        };
        const int deployment = choose(NoUID);
        for (int round = 0; round < cbtNbRoundsPerDay; ++round) {
            Plans().AddPlanA(Id(round == 0 ? "bplForward" : "bplStorm"));
            Plans().AddPlanB(round == 0 ? deployment : choose(deployment));
        }
        if (!InFirstRound) InFirstRound = Plans().GetFollowedPlan(0, Marshal());
    }

    void ShowFrames(int) override { RenderFrame(); }

    void RenderFrame() override {
        if (InFirstRound && !WhenCountered && Marshal().GetGroup()->Battle.BattlePlan == PlanResult::Countered)
            WhenCountered = Plans().GetFollowedPlan(1, Marshal());
    }

    static TBattlePlans& Plans() { return GameSim->Host->BattleEngine->Plans; }

private:
    static const TSubUnit& Marshal() { return *Nation("CDV").GetSubUnitByModel(Id("mdlThornevale")); }
};

} // namespace

TEST_F(SampleArmies, TheMarshalLiftsTheGeneralsOfBothArmiesUntilOneIsDetached) {
    Arrange();
    const TForce ghq("CDV", "Royal Army"), first("CDV", "First Army"), second("CDV", "Second Army");
    EXPECT_THAT(ghq->Chain.ChildHQStacks, testing::UnorderedElementsAre(&*first, &*second));
    Play();
    // Thornevale's offensive rating of 4 makes the first roll certain.
    EXPECT_GT(Leader("CDV", "Aldermoor")->OffensiveRating(), 1);
    const int capacity = second->GetCommandCapacity();

    ASSERT_TRUE(second->CanUseSpecOrder(SpecialOrder::DetachFromGHQ));
    second->DetachFromGHQ();
    Play();
    EXPECT_THAT(ghq->Chain.ChildHQStacks, ElementsAre(&*first));
    EXPECT_EQ(Leader("CDV", "Aldermoor")->OffensiveRating(), 1);
    EXPECT_EQ(second->GetCommandCapacity(), 3) << "three quarters of a general's 4";
    EXPECT_GT(capacity, 4);
}

TEST_F(SampleArmies, AGeneralWhoGivesUpHisArmyLosesTheMarshalsLift) {
    const TForce first("CDV", "First Army"), second("CDV", "Second Army");
    Put(second, "Lockspan");
    Arrange();
    Play();
    ASSERT_GT(Leader("CDV", "Aldermoor")->OffensiveRating(), 1);

    first->AddGroup(*second, FreeEmpty::Yes);
    Play();
    EXPECT_EQ(Leader("CDV", "Aldermoor")->OffensiveRating(), 1);
}

TEST_F(SampleArmies, AVictorGainsTheSeniorityThatHeLacksAndIsPromoted) {
    const TForce column("CDV", "Southern Column");
    DeclareWar("CDV", "MRV");
    Put(TForce("MRV", "Shore Police"), "Sandstep");
    Put(Detach(TForce("MRV", "Host of the Canal"), "MrvMilitia"), "Sandstep");
    Leader("CDV", "Foxleigh")->SeniorityMod = -3; // four places make a candidate
    Arrange();
    EXPECT_FALSE(column->CanUseSpecOrder(SpecialOrder::PromoteLeader));
    column->SetPosture(Posture::Offensive);
    Play(EverybodyCommits);
    ASSERT_THAT(News("CDV", MessageType::LeaderPromotable), SizeIs(1));

    column->SetPromotionRequests({}, true);
    ASSERT_TRUE(Give(column, SpecialOrder::PromoteLeader));
    Play();
    EXPECT_THAT(News("CDV", MessageType::LeaderPromoted), SizeIs(1));
    EXPECT_EQ(column->GetCommanderRank(), 2);
    EXPECT_TRUE(column->CanUseSpecOrder(SpecialOrder::AttachToGHQ));
}

TEST_F(SampleArmies, ASailorRisesInTheRanksOfTheNavy) {
    TSubUnit& commodore = *Leader("CDV", "Saltmarsh");
    ASSERT_TRUE(commodore.Promote());
    EXPECT_EQ(commodore.GetRankTitle(), "Vice Admiral");
}

TEST_F(SampleArmies, AHospitalHastensRecoveryAndAnAdministratorWinsOverATown) {
    const TGroup& patients = Raise("STU", Rgn("Greathaven"), {"StuLineBrigade", "StuFieldHospital"});
    EXPECT_EQ(patients.GetUnit(0)->GetSubUnit(0)->GetRecoveryModPercent(), 125);

    View("STU", "Gatehorn").SetLoyalty(50); // where Quillane stands
    Arrange();
    Play(10);
    EXPECT_GE(View("STU", "Gatehorn").GetLoyalty(), 60);
}

TEST_F(SampleArmies, TroopsHaveTheStrengthsOnTheirCards) {
    const auto bonusesOf = [](TGroup& group) {
        group.CollectBattleAbilities();
        return group.GetBattleBonuses(group.GetTerrainType(), *group.GetUnit(0)->GetSubUnit(0));
    };
    EXPECT_EQ(bonusesOf(Raise("CDV", Rgn("Crownharbour"), {"GuardBrigade"})).Def, 110) << "steady";
    EXPECT_EQ(bonusesOf(Raise("IXR", Rgn("Highcanopy"), {"Warband"})).Off, 125) << "in their jungle";
    EXPECT_EQ(bonusesOf(Raise("IXR", Rgn("Crownharbour"), {"Warband"})).Off, 100);
    const TGroup& scouts = Raise("CDV", Rgn("Crownharbour"), {"CavalryBrigade"});
    EXPECT_EQ(scouts.GetDetectLand(), Models.Get(Id("mdlCavalry"))->DetectLand + 1);
}

TEST_F(SampleArmies, NobodyIsLessSteadyWhenHeIsToldToAttack) {
    for (const TFaction* nation : *GameSim->Factions)
        for (TGroup* force : nation->Groups)
            for (const TSubUnit* element : force->Elements()) {
                force->SetPosture(Posture::Defensive);
                const int cohesion = element->MaxCohesion();
                force->SetPosture(Posture::Offensive);
                EXPECT_EQ(element->MaxCohesion(), cohesion) << force->GetName() << " of " << nation->GetName();
            }
}

TEST_F(SampleArmies, ABrigadierFallsInBattleAndHisDivisionFallsApart) {
    const TForce army("CDV", "First Army");
    DeclareWar("CDV", "MRV");
    Models.Edit(Id("mdlStonewell")).CombatDeathChance = 10'000;
    Arrange();
    army->SetPosture(Posture::Offensive);
    ASSERT_TRUE(Send(army, "Redferry"));
    Play(70); // too high for the defenders to draw off

    ASSERT_THAT(Battles("CDV", "Redferry"), Not(IsEmpty()));
    EXPECT_FALSE(Leader("CDV", "Stonewell"));
    EXPECT_THAT(SizesOfBrigades(*army), testing::AllOf(SizeIs(3), testing::Each(testing::Le(4))));
    EXPECT_TRUE(Nation("CDV").Military.ModelsSeen.HasKey(Id("mdlStonewell"))) << "or he could take his own place";
    EXPECT_NE(Leader("CDV", "Ravensby") != nullptr, Leader("CDV", "Dunwick") != nullptr) << "one succeeds him";
}

TEST_F(SampleArmies, ADivisionWithoutALeaderFallsApartIntoWhatItWasMadeOf) {
    TGroup& group = Raise("CDV", Rgn("Lockspan"), {"DivisionStaff", "LineBrigade", "LineBrigade"});
    const std::vector<TUnit*> units = group.Units.Snapshot();
    const std::vector<std::string> brigades{units[0]->GetName(), units[1]->GetName()};
    units[0]->CombiKind = 3;
    ASSERT_TRUE(units[0]->Combine(std::vector{units[1], units[2]}));
    const TForce division(group);
    Arrange();
    Play();

    std::vector<std::string> found;
    for (const TUnit* unit : division->Units)
        if (unit->UnitType == Id("uniLineBrigade")) found.push_back(unit->GetName());
    EXPECT_THAT(found, testing::UnorderedElementsAreArray(brigades));
    EXPECT_THAT(SizesOfBrigades(*division), ElementsAre(4, 4));
    EXPECT_EQ(division->Count(), 3);
}

TEST_F(SampleArmies, AldermoorRetiresAfterTheThirdYearAndHisArmyLeavesTheChain) {
    GameSim->CurrentTurn = DateToTurn("1003/12/01");
    Arrange();
    Play();
    ASSERT_TRUE(Leader("CDV", "Aldermoor"));
    Play();

    EXPECT_FALSE(Leader("CDV", "Aldermoor"));
    EXPECT_THAT(News("CDV", GetLocalString("strDeathByRetreat").c_str()), SizeIs(1));
    EXPECT_FALSE(View("CDV", "Millbend").Groups.at(0)->IsHQStack());
}

TEST_F(SampleArmies, OnlyALeaderWhoseServiceHasAnEndDiesOfSickness) {
    for (const char* name : {"Aldermoor", "Harrowgate"}) Leader("CDV", name)->DeathChanceMod = 10'000;
    Arrange();
    Play();

    EXPECT_FALSE(Leader("CDV", "Aldermoor"));
    EXPECT_TRUE(Leader("CDV", "Harrowgate"));
    EXPECT_THAT(News("CDV", GetLocalString("strDeathBySickness").c_str()), SizeIs(1));
}

TEST_F(SampleArmies, DivisionsAreNamedWhenTheyAreFormed) {
    const auto expectNames = [](const char* when) {
        for (const TFaction* faction : *GameSim->Factions) {
            std::set<std::string> names;
            for (const TGroup* group : faction->Groups)
                for (const TUnit* unit : group->Units) {
                    if (unit->IsLeaderOnly()) EXPECT_EQ(unit->GetLeader()->GetName(), unit->GetDisplayName()) << when;
                    if (!unit->IsCombatUnit() || unit->CombinedInfo.empty() || unit->HasElementOfType12()) continue;
                    EXPECT_EQ(unit->CombiName, unit->GetDisplayName()) << when;
                    EXPECT_TRUE(names.insert(unit->CombiName).second) << when << ": " << unit->CombiName;
                }
        }
    };
    expectNames("in a new game");
    for (int turn = 0; turn < 3; ++turn) {
        HostAndReopen();
        expectNames("in a later turn");
    }
    TUnit& division = *Leader("CDV", "Stonewell")->GetUnit();
    ASSERT_TRUE(division.SplitCombined());
    expectNames("after a brigade has left");
    ASSERT_TRUE(division.CombineWith(*Raise("CDV", division.StartSubSpace, {"LineBrigade"}).GetUnit(0)));
    expectNames("after one has joined");
}

TEST_F(SampleArmies, RecruitsGetNoNumberOfABrigadeThatServesInADivision) {
    Arrange();
    const auto numbered = [] {
        Lines names;
        for (const TGroup* group : Nation("CDV").Groups)
            for (const TUnit* unit : group->Units)
                if (FirstIntInString(unit->GetDisplayName()) > 0) names.push_back(unit->GetDisplayName());
        return names;
    };
    Raise("CDV", Rgn("Crownharbour"), {"LineBrigade", "LineBrigade", "LineBrigade"});
    TUnit& division = *Leader("CDV", "Stonewell")->GetUnit();
    while (division.CanSplitCombined()) ASSERT_TRUE(division.SplitCombined());
    const Lines names = numbered();
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), names.size()) << Join(names, ", ");
}

TEST_F(SampleArmies, TheDivisionIsSplitIntoWhatItWasMadeOfAndFormedAgainWithMore) {
    Arrange();
    const TForce army("CDV", "First Army");
    const auto division = [] { return Leader("CDV", "Stonewell")->GetUnit(); };
    ASSERT_EQ(division()->Count(), 1 + 4 + 4 + 1);
    EXPECT_EQ(army->GetCommandNeed(), 4 + 2 + 2);
    while (division()->CanSplitCombined()) ASSERT_TRUE(division()->SplitCombined());
    Play();

    EXPECT_TRUE(division()->IsLeaderOnly());
    EXPECT_THAT(SizesOfBrigades(*army), ElementsAre(4, 4, 4));
    EXPECT_EQ(army->GetCommandNeed(), 3 * 2 + 1 + 2);

    ASSERT_TRUE(division()->CanUseSpecOrder(SpecialOrder::PrivilegedRecombine, ForceAction::No));
    division()->CombiKind = 3;
    std::vector<TUnit*> brigades = army->Units.Snapshot();
    std::erase_if(brigades, [](const TUnit* unit) { return unit->UnitType != Id("uniLineBrigade"); });
    ASSERT_TRUE(division()->Combine(brigades));
    Play();

    EXPECT_EQ(division()->Count(), 1 + 3 * 4);
    EXPECT_EQ(army->GetCommandNeed(), 4 + 1 + 2);
}

TEST_F(SampleArmies, AStormRunsIntoAFeignedRetreatAndEndsInDisorder) {
    const TForce army("CDV", "Royal Army");
    DeclareWar("CDV", "ORM");
    Put(army, "Millbend");
    // A cautious marshal only feigns a retreat before an enemy who is far stronger.
    for (const char* other : {"First Army", "Second Army"}) {
        const TForce joining("CDV", other);
        Put(joining, "Millbend");
        army->AddGroup(*joining, FreeEmpty::Yes);
    }
    // The host stops for a planner only in a game of one player.
    for (TFaction* nation : *GameSim->Factions)
        if (nation != &Nation("CDV")) nation->AILevel = PlayedBy::NormalAI;
    AIActivated = true;
    Arrange();
    AIActivated = false;
    army->SetPosture(Posture::Offensive);
    army->SetROE(0);
    ASSERT_TRUE(Send(army, "Riverseat"));
    FocusDelay = 0;
    TPlanner planner;
    Play(60); // within the chance of 70 that both plans have, until the retreat takes 35 off the storm's

    ASSERT_THAT(Battles("CDV", "Riverseat"), Not(IsEmpty()));
    TBattlePlans reported;
    reported.UnSerialize(ReportOf(*Battles("CDV", "Riverseat")[0]).PlansText);
    EXPECT_EQ(reported.GetPlanInfo(0, TPlanSide::B).PlanUID, Id("bplDepth"));
    EXPECT_EQ(reported.GetPlanInfo(1, TPlanSide::B).PlanUID, Id("bplFeignedRetreat"));
    EXPECT_GT(reported.GetPlanInfo(1, TPlanSide::B).Outcomes.Successes, 0);
    // Caldrevin rolls first, and only a plan that has been brought off counters another.
    EXPECT_EQ(reported.GetPlanInfo(1, TPlanSide::A).Outcomes.Successes, 1);
    EXPECT_EQ(reported.GetPlanInfo(2, TPlanSide::A).Outcomes.Counters, 1);
    EXPECT_EQ(reported.GetPlanInfo(3, TPlanSide::A).PlanUID, Id("bplBalanced"));
    EXPECT_EQ(planner.InFirstRound, BattlePlanDefs.Get(Id("bplForward")));
    EXPECT_EQ(planner.WhenCountered, BattlePlanDefs.Get(Id("bplDisorder")));
}

TEST_F(SampleArmies, PlanesBombInABattleNearbyUnlessTheyAreGrounded) {
    const TForce army("CDV", "First Army"), planes("CDV", "Royal Air Park");
    DeclareWar("CDV", "STU");
    const auto fightAnInvader = [&](const char* name) {
        Put(TForce("STU", name), "Lockspan");
        Arrange();
        army->SetPosture(Posture::Offensive);
    };
    fightAnInvader("Pearl Garrison");
    Play(EverybodyCommits);

    ASSERT_THAT(Battles("CDV", "Lockspan"), Not(IsEmpty()));
    EXPECT_THAT(News("CDV", "strTacS_MessageOwnSuccess"), Not(IsEmpty()));
    EXPECT_THAT(News("STU", "strTacS_MessageOppSuccess"), Not(IsEmpty()));

    fightAnInvader("League Marines");
    planes->SetPosture(Posture::Passive);
    Play(EverybodyCommits);
    ASSERT_THAT(Battles("CDV", "Lockspan"), Not(IsEmpty()));
    EXPECT_THAT(News("CDV", "strTacS_MessageOwnSuccess"), IsEmpty());
}

TEST_F(SampleArmies, TheLeaguesFightersRiseAgainstBombersOverTheNarrows) {
    for (const char* unit : {"uniStuAirfield", "uniStuFighterWing"})
        EXPECT_EQ(Nation("STU").CanRecruitUnitIn(Rgn("Gatehorn"), Id(unit)), RecruitRefusal::None) << unit;
    EXPECT_TRUE(Nation("CDV").ChooseRecruitRegion(*UnitDefs.Get(Id("uniFighterWing"))))
        << "the computer raises them too";
    Raise("STU", Rgn("Gatehorn"), {"StuAirfield", "StuFighterWing"});
    const TForce army("CDV", "First Army"), invader("STU", "League Army");
    DeclareWar("CDV", "STU");
    for (const TForce& force : {army, invader}) Put(force, "Straitguard");
    Put(TForce("CDV", "Royal Air Park"), "Sandstep");
    const std::string start = SavedGameText();
    for (int seed = 1; Battles("CDV", "Straitguard").empty() && seed <= 40; ++seed) { // the invader may draw off
        Rewind(start, seed);
        army->SetPosture(Posture::Offensive);
        invader->SetROE(HoldAtAllCosts);
        Play(30); // low enough for the attacker to engage
    }
    ASSERT_THAT(Battles("CDV", "Straitguard"), Not(IsEmpty()));
    // Chance decides which side counts as the interceptor.
    for (const char* tag : {"STU", "CDV"})
        EXPECT_GT(News(tag, MessageType::AirMissionTacS).size() + News(tag, MessageType::AirCounterTacS).size(), 0u)
            << tag;
}

TEST_F(SampleArmies, AFlightOverAnEnemyFleetShowsMoreThanTheCoastSees) {
    const TForce fleet("STU", "Sound Escort");
    DeclareWar("CDV", "STU");
    Put(fleet, "UpperGulf");
    airReconFirstThreshold = 1; // no die is too high for the planes
    Arrange();
    const int unscouted = fleet->GetSeenLevel(Nation("CDV"));
    Play();

    ASSERT_THAT(News("CDV", "strAirRecoSuccess"), Not(IsEmpty()));
    EXPECT_EQ(News("CDV", "strAirRecoSuccess")[0]->RegionUID, Rgn("UpperGulf"));
    EXPECT_EQ(fleet->GetSeenLevel(Nation("CDV")), unscouted + 1);
}

TEST_F(SampleOrders, InTheTutorialRedferryIsBreachedEveryTurnAndWaitsToBeStormed) {
    StartScenario("Lesson1");
    const TForce army("CDV", "Army of the River"), garrison("MRV", "Redferry Garrison");
    army->SetPosture(Posture::Offensive);
    ASSERT_TRUE(Send(army, "Redferry"));
    Play(50);

    for (int breaches : {1, 2}) {
        Play();
        EXPECT_THAT(News("CDV", MessageType::SiegeBreachOpp), SizeIs(1));
        EXPECT_EQ(GameSim->Regions->GetFortStructure(Rgn("Redferry"))->Breaches, breaches);
    }
    EXPECT_TRUE(garrison.Exists());
}

TEST_F(SampleArmies, InTheCampaignRedferryIsBreachedAndThenSurrenders) {
    const TForce army("CDV", "Royal Army"), garrison("MRV", "Redferry Garrison");
    DeclareWar("CDV", "MRV");
    Put(TForce("MRV", "Host of the Ferry"), "Thornshore");
    Put(army, "Redferry");
    garrison->SetPosture(Posture::Passive); // it has to be besieged all the same
    Arrange();
    // The besiegers' die beats the garrison's by `lead`. Their guns add 2, each breach 1, and the fort takes 1 off.
    const auto besiege = [&](int lead) {
        static int next;
        next = 1 + lead;
        sieOutcomeDiceRollSides = 99;
        SetLoadedDice([](int sides) { return sides == 99 ? std::exchange(next, 1) : Random(sides) + 1; });
        Play();
    };

    besiege(2);
    EXPECT_THAT(News("CDV", MessageType::SiegeBreachOpp), SizeIs(1));
    ASSERT_TRUE(garrison.Exists()) << "3 is not above the militia's quality of 4";

    besiege(3);
    EXPECT_THAT(News("MRV", MessageType::SiegeSurrenderOwn), SizeIs(1));
    EXPECT_FALSE(garrison.Exists());
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Rgn("Redferry")), &Nation("CDV"));
}

TEST_F(SampleArmies, AGarrisonMayLayDownItsArmsToRegularsWithoutAGeneral) {
    const TForce besiegers("CDV", "Border Guard"), host("MRV", "Host of the Ferry");
    const TForce garrison = Detach(host, "MrvLineBrigade");
    DeclareWar("CDV", "MRV");
    Put(host, "Thornshore");
    Put(besiegers, "Redferry");
    garrison->SetInStructure(true);
    Arrange();
    const std::string start = SavedGameText();
    bool holdsOut = false;
    for (int seed = 1; !holdsOut && seed <= 20; ++seed) { // the siege may be over at once
        Rewind(start, seed);
        Play(100);
        holdsOut = garrison.Exists();
    }
    ASSERT_TRUE(holdsOut && Give(garrison, SpecialOrder::Surrender));
    Play(100);
    EXPECT_FALSE(garrison.Exists());
}

TEST_F(SampleArmies, ABrigadeThatLeavesItsTownInPeaceStaysOnTheDefensive) {
    const TForce brigade = Detach(TForce("CDV", "Second Army"), "LineBrigade");
    brigade->SetInStructure(true);
    Arrange();
    brigade->SetPosture(Posture::Defensive);
    Play();
    ASSERT_TRUE(brigade->IsSheltered());
    ASSERT_TRUE(Send(brigade, "Lockspan"));
    Play();
    EXPECT_EQ(brigade.Place(), "Lockspan");
    EXPECT_EQ(brigade->Posture, Posture::Defensive);
}
