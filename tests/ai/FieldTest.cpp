// The computer opponent's troops in the field: raids, sieges, garrisons, the front, recovery and leaders.
#include "ai/UAIEngine.h"
#include "ai/UAIGroups.h"
#include "ai/survey/UAITheaters.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "support/world/World.h"

namespace {

using TStep = bool (TAIEngine::*)(TFaction&, TArea&);
constexpr TStep FieldSteps[] = {
    &TAIEngine::ReconAndRaids,      &TAIEngine::CheckBesiegedGroups,    &TAIEngine::DetachDamagedUnits,
    &TAIEngine::GarrisonObjectives, &TAIEngine::CheckBesieging,         &TAIEngine::CheckLeaders,
    &TAIEngine::MakeSuperiorGroup,  &TAIEngine::KeepPosition,           &TAIEngine::ReinforceFront,
    &TAIEngine::DistantGarrison,    &TAIEngine::CheckLocalOpportunities};

/// Caldrevin at war with Mervanth, in one theater over both. Each test sets the values of the regions that it needs.
class Field : public World {
protected:
    Field() {
        FoWActivated = false;
        SettleNations();
        DeclareWar("CDV", "MRV");
        Us.AILevel = 1;
        Us.RebuildPathfinderLinks();
        Theater.Kind = AreaKind::Land;
        for (int region = Rgn("Gullspire"); region <= Rgn("Cutwater"); ++region) Theater.push_back(region);
        Theater.CoreRegions.AssignInts(Theater);
        Theater.AI.OwnLandPower = Theater.AI.OwnCoreLandPower = Theater.AI.Leaders = 1;
    }

    TRegionAIValues& Values(std::string_view region) { return Us.Regions->At(Rgn(region)).AI; }

    static TGroup& Ours(std::string_view region, std::initializer_list<std::string_view> units) {
        TGroup& group = Raise("CDV", Rgn(region), units);
        for (TUnit* unit : group.Units) unit->Activated = 1;
        return group;
    }
    static TGroup& Army(std::string_view region, int brigades) {
        TGroup& army = Ours(region, {"LineBrigade"});
        while (army.Count() < brigades) army.AddGroup(Ours(region, {"LineBrigade"}), FreeEmpty::Yes);
        return army;
    }
    static TGroup& Enemy(std::string_view region) { return Raise("MRV", Rgn(region), {"MrvLineBrigade"}); }
    static void Wear(TUnit& unit) {
        unit.SetHitsAll(1);
        unit.ResetAllCaches();
        unit.GetParentGroup()->Update(UpdateLevel::Full);
    }

    std::vector<int> Elements() const {
        std::vector<int> uids;
        for (const TGroup* group : Us.Groups) {
            EXPECT_FALSE(group->IsEmpty());
            for (const TSubUnit* element : group->Elements()) uids.push_back(element->UID);
        }
        std::sort(uids.begin(), uids.end());
        return uids;
    }
    /// No step may fail, or lose or double an element.
    void Run(TStep step, TArea* theater = nullptr) {
        const std::vector<int> before = Elements();
        EXPECT_TRUE((Engine.*step)(Us, theater ? *theater : Theater));
        EXPECT_EQ(Elements(), before);
    }

    static const TAIAgenda& Mission(const TGroup& group, int kind) {
        return Need(group.GetAgendas().BestOfKind(kind), "mission of that kind");
    }
    static bool IsIdle(const TGroup& group) { return group.GetAgendas().IsEmpty(); }
    TGroup& Newest() { return *Us.GetGroup(Us.Groups.Count() - 1); }

    TFaction& Us = Nation("CDV");
    TAIEngine& Engine = *GameSim->Host->AIEngine;
    TArea Theater;
};

// --- Raids

TEST_F(Field, LightTroopsLeaveTheirStackOnlyWhereItIsSafe) {
    TGroup& stack = Ours("Gullspire", {"LineBrigade", "Raiders", "Raiders"});
    Run(&TAIEngine::ReconAndRaids);
    EXPECT_EQ(stack.Count(), 3);

    Values("Gullspire").LocalRatio = 1;
    Run(&TAIEngine::ReconAndRaids);
    EXPECT_EQ(stack.Count(), 1);
    ASSERT_EQ(Us.Groups.Count(), 2); // the two have formed one party
    EXPECT_TRUE(Newest().HasOnlyFamilySetA());
}

TEST_F(Field, AStrongStackGetsOneScout) {
    TGroup& stack = Army("Gullspire", ldrCommandMaximaRank2);
    TGroup &first = Ours("Mistmoor", {"CavalryBrigade"}), &second = Ours("Mistmoor", {"CavalryBrigade"});
    ScopedValue longTurns(DaysPerTurn, 90);
    ldrCommandMaximaRank1 = 1; // keeps the two apart
    Run(&TAIEngine::ReconAndRaids);
    EXPECT_EQ(Mission(second, Goal::Merge).Value, (stack.GetStrength() + second.GetStrength()) / 2);
    EXPECT_TRUE(IsIdle(first));
}

TEST_F(Field, RaidersAttackAWeakTownAndOnlyApproachAGuardedOne) {
    ScopedValue longTurns(DaysPerTurn, 90);
    Build("MRV", Rgn("Redferry"), "Fort");
    Values("Dustmarket").AIOppPower = 9999;
    TGroup& raiders = Ours("Lockspan", {"Raiders"});
    const int mostOpposition = raiders.GetStrength() / 5; // 300%, and 200% for the fort

    Values("Redferry").AIOppPower = mostOpposition;
    Run(&TAIEngine::ReconAndRaids);
    EXPECT_EQ(Mission(raiders, Goal::Attack).TargetRegion, Rgn("Redferry"));
    EXPECT_EQ(Mission(raiders, Goal::Attack).Order1, SpecialOrder::Assault);

    raiders.ClearAgendas();
    Values("Redferry").AIOppPower = mostOpposition + 1;
    Run(&TAIEngine::ReconAndRaids);
    EXPECT_EQ(raiders.GetAgendas().Count(), 1);
    EXPECT_EQ(Mission(raiders, Goal::ReconRaid).NewPosture, Posture::Passive);
    EXPECT_FALSE(raiders.IsMoving()); // it has asked for the way, and has no orders yet
}

// --- Sieges

TEST_F(Field, TheBesiegedBreakOutWhenStrongAndAreRelievedWhenWeak) {
    TGroup &garrison = Army("Millbend", 1), &relief = Army("Grainheart", 2);
    Enemy("Millbend");
    garrison.SetInStructure(true);

    Values("Millbend").AIThreat = garrison.GetStrength();
    Run(&TAIEngine::CheckBesiegedGroups);
    EXPECT_EQ(Mission(garrison, Goal::WaitForHelp).Lock, LockLevel::Weak);
    EXPECT_EQ(Mission(relief, Goal::Attack).Lock, LockLevel::Strong);
    EXPECT_EQ(Values("Millbend").GarrisonValue, garrison.GetStrength());
    EXPECT_TRUE(garrison.IsSheltered());

    Values("Millbend").AIThreat = garrison.GetStrength() * 4 / 5;
    Run(&TAIEngine::CheckBesiegedGroups);
    EXPECT_EQ(Mission(garrison, Goal::BreakSiege).Lock, LockLevel::Strong);
    EXPECT_FALSE(garrison.IsSheltered());
}

TEST_F(Field, HungerDrivesTheBesiegedOutOnlyOnceTheirWallsAreBreached) {
    TGroup& garrison = Army("Millbend", 1);
    Enemy("Millbend");
    garrison.SetInStructure(true);
    garrison.GetUnit(0)->Supplied = 0;
    Values("Millbend").AIThreat = garrison.GetStrength() * 8 / 5; // twice what it dares otherwise
    for (const int breaches : {0, 1}) {
        Us.Regions->At(Rgn("Millbend")).FindCity()->Breaches = breaches;
        Run(&TAIEngine::CheckBesiegedGroups);
        EXPECT_EQ(garrison.IsSheltered(), breaches == 0);
    }
}

class Besieging : public Field {
protected:
    /// So that an assault needs this strength, and covering the siege next to nothing.
    void Besiege(int needed) {
        Values("Redferry") = {.AISelfVal = 700, .PickVal = 50, .AIThreat = needed, .AIOppPower = 1};
        Run(&TAIEngine::CheckBesieging);
        EXPECT_EQ(Values("Redferry").PickVal, 0);
    }
    static bool Storms(const TGroup& group) { return Mission(group, Goal::Attack).Order1 == SpecialOrder::Assault; }
};

TEST_F(Besieging, AnArmyOfTheRightSizeStormsAlone) {
    TGroup& army = Army("Redferry", 2);
    Besiege(army.GetStrength());
    EXPECT_TRUE(Storms(army));
    EXPECT_EQ(Mission(army, Goal::Attack).Value, 500);
}

TEST_F(Besieging, ABigArmySendsADetachment) {
    TGroup& army = Army("Redferry", 6);
    Besiege(army.GetStrength() / 10);
    EXPECT_TRUE(IsIdle(army));
    EXPECT_EQ(Newest().Count(), 2);
    EXPECT_TRUE(Storms(Newest()));
}

TEST_F(Besieging, SmallGroupsStormTogether) {
    TGroup& first = Army("Redferry", 1);
    Besiege(first.GetStrength() + Army("Redferry", 1).GetStrength());
    EXPECT_EQ(first.Count(), 2);
    EXPECT_TRUE(Storms(first));
}

TEST_F(Besieging, AWeakArmyOnlyCovers) {
    TGroup& army = Army("Redferry", ldrCommandMaximaRank1);
    Besiege(army.GetStrength() + 1);
    EXPECT_FALSE(Storms(army));
}

TEST_F(Besieging, WhoIsNotNeededForTheCommonAssaultCovers) {
    TGroup &spare = Army("Redferry", ldrCommandMaximaRank1), &first = Army("Redferry", ldrCommandMaximaRank1);
    Army("Redferry", ldrCommandMaximaRank1);
    Besiege(first.GetStrength() * 10 / 9); // all three are more than two and a half times that
    EXPECT_EQ(first.Count(), 2 * ldrCommandMaximaRank1);
    EXPECT_TRUE(Storms(first));
    EXPECT_FALSE(Storms(spare));
}

TEST_F(Besieging, WhoIsFarTooStrongAndTooSmallToBeDividedIsLeftToTheLaterSteps) {
    TGroup& army = Army("Redferry", 1);
    Values("Redferry") = {.PickVal = 50, .AIThreat = army.GetStrength() / 3, .AIOppPower = 1};
    Run(&TAIEngine::CheckBesieging);
    EXPECT_TRUE(IsIdle(army));
    EXPECT_EQ(Values("Redferry").PickVal, 50);
}

// --- Garrisons

TEST_F(Field, SmallGroupsStayUntilTheNeedIsMet) {
    Build("CDV", Rgn("Millbend"), "Fort", 2);
    TGroup &first = Army("Millbend", 1), &second = Army("Millbend", 1);
    aiCMN_CbtPwrBigLine = first.GetStrength() + 1;
    Values("Millbend") = {.AISelfVal = 80, .AINeed = first.GetStrength()};
    Run(&TAIEngine::GarrisonObjectives);
    EXPECT_EQ(Mission(first, Goal::Garrison).Value, 80);
    EXPECT_EQ(Mission(first, Goal::Garrison).Lock, LockLevel::Normal);
    EXPECT_EQ(Values("Millbend").AINeed, 0);
    EXPECT_TRUE(IsIdle(second));
}

TEST_F(Field, AStackLeavesALineUnitButNeverGunsAlone) {
    Build("CDV", Rgn("Millbend"), "Fort", 2);
    TGroup& stack = Ours("Millbend", {"LineBrigade", "LineBrigade", "FieldBattery", "FieldBattery"});
    const int brigade = stack.GetStrongestUnit()->GetPower();
    aiCMN_CbtPwrBigLine = brigade;
    Run(&TAIEngine::GarrisonObjectives);
    EXPECT_EQ(Us.Groups.Count(), 1);

    aiCMN_CbtPwrBigLine = brigade + 1;
    Run(&TAIEngine::GarrisonObjectives);
    EXPECT_EQ(stack.Count(), 2);
    EXPECT_EQ(Newest().CountLineUnits(), 1);
    EXPECT_EQ(Mission(Newest(), Goal::Garrison).TargetRegion, Rgn("Millbend"));
}

TEST_F(Field, AnOverloadedStackLeavesItsWreckedUnitsButOne) {
    TGroup& stack = Army("Millbend", 8);
    for (TUnit* unit : stack.Units.Snapshot()) Wear(*unit);
    Values("Millbend").GarrisonValue = 1; // no garrison is needed
    Run(&TAIEngine::GarrisonObjectives);
    EXPECT_EQ(stack.Count(), 1);
    EXPECT_EQ(Mission(Newest(), Goal::Garrison).NewPosture, Posture::Passive);
}

TEST_F(Field, AThreatenedTownGetsMilitiaFromAfarOrTheSplitIsUndone) {
    Build("CDV", Rgn("Millbend"), "Fort", 2);
    TGroup& stack = Ours("Grainheart", {"LineBrigade", "LineBrigade", "Militia", "Militia"});
    aiCMN_CbtPwrBigLine = stack.GetStrength();
    Values("Millbend").AIThreat = 100;
    Run(&TAIEngine::DistantGarrison); // without a need nobody is fit
    EXPECT_EQ(Us.Groups.Count(), 1);

    Values("Millbend").AINeed = stack.PickUnitOfSubTypes({SubType::Militia}, SkipLoneLeaders::Yes, 0)->GetPower();
    Run(&TAIEngine::DistantGarrison);
    EXPECT_TRUE(Newest().IsSingleMilitiaUnit());
    EXPECT_EQ(Mission(Newest(), Goal::Garrison).TargetRegion, Rgn("Millbend"));
}

// --- The front

TEST_F(Field, APositionIsKeptWhileItIsNeitherSafeNorHopeless) {
    TGroup& army = Army("Grainheart", 1);
    const struct {
        double Ratio;
        int Fitness;
    } cases[] = {{0.39, 0}, {0.4, 40}, {2, 100}, {2.01, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Ratio);
        army.ClearAgendas();
        Values("Grainheart") = {.LocalRatio = c.Ratio};
        Run(&TAIEngine::KeepPosition);
        EXPECT_EQ(IsIdle(army) ? 0 : Mission(army, Goal::KeepPosition).Fitness, c.Fitness);
    }
}

TEST_F(Field, TrenchesAndAStrongNeighbourRaiseTheWorthOfAPosition) {
    aiUsesFronts = false;
    TGroup& army = Army("Gullspire", 2);
    army.SetEntrenchment(2);
    Values("Gullspire").LocalRatio = 1;
    Values("Mistmoor").AIOppPower = 100 * army.GetStrength();
    Run(&TAIEngine::KeepPosition);
    const int score = 2 * 25 + army.GetAverageDefenseFirePercent(Rgn("Gullspire"));
    EXPECT_EQ(Mission(army, Goal::KeepPosition).Value, PercentOf(army.GetStrength() + 100, score) / 2);
}

TEST_F(Field, AGreatArmyValuesItsPositionNoMoreThanAnyMission) {
    TGroup& army = Army("Gullspire", 12);
    army.SetEntrenchment(2);
    Values("Gullspire").LocalRatio = 1;
    Values("Mistmoor").AIOppPower = 100 * army.GetStrength();
    Run(&TAIEngine::KeepPosition);
    EXPECT_EQ(Mission(army, Goal::KeepPosition).Value, 500);
}

TEST_F(Field, TheFrontIsReinforcedUnlessTheCoreIsSafe) {
    aiUsesFronts = true;
    TGroup& army = Army("Grainheart", 5);
    Values("Lockspan") = {.AISelfVal = 30, .AINeed = 1, .IsFront = true};
    Theater.AI.LandCoreRatio = 3;
    Run(&TAIEngine::ReinforceFront);
    EXPECT_EQ(army.Count(), 5);

    Theater.AI.LandCoreRatio = 2.9;
    Run(&TAIEngine::ReinforceFront);
    EXPECT_EQ(army.Count(), 5) << "in a war the armies are needed where the enemy is";

    Values("Redferry").AIOppPower = 1;
    Run(&TAIEngine::ReinforceFront);
    EXPECT_EQ(army.Count(), 3);
    EXPECT_EQ(Mission(Newest(), Goal::Garrison).Value, 130);
    EXPECT_EQ(Mission(Newest(), Goal::Garrison).EndTurn, GameSim->CurrentTurn + 1);
}

TEST_F(Field, WhoHoldsAFrontRegionIsNotCalledToAnother) {
    aiUsesFronts = true;
    TGroup& guard = Army("Grainheart", 1);
    aiCMN_CbtPwrBigLine = guard.GetStrength();
    Values("Lockspan") = {.AISelfVal = 300, .AINeed = 1, .IsFront = true};
    Values("Grainheart") = {.AISelfVal = 30, .AINeed = 1, .IsFront = true};
    for (const std::string_view front : {"Lockspan", "Grainheart"}) Values(front).AIOppPower = 1;
    Run(&TAIEngine::ReinforceFront);
    ASSERT_EQ(guard.GetAgendas().Count(), 1);
    EXPECT_EQ(Mission(guard, Goal::Garrison).TargetRegion, Rgn("Grainheart"));
}

TEST_F(Field, ABesiegedGarrisonStaysTogetherWhereverTheFrontNeedsTroops) {
    aiUsesFronts = true;
    TGroup& garrison = Army("Millbend", 5);
    garrison.SetInStructure(true);
    Enemy("Millbend");
    for (const std::string_view front : {"Millbend", "Lockspan"})
        Values(front) = {.AISelfVal = 30, .AINeed = 1, .AIOppPower = 1, .IsFront = true};
    ASSERT_TRUE(garrison.IsBesieged());
    Run(&TAIEngine::ReinforceFront);
    EXPECT_EQ(garrison.Count(), 5);
    EXPECT_EQ(Mission(garrison, Goal::Garrison).TargetRegion, Rgn("Millbend"));
}

TEST_F(Field, GunsAloneDontReinforceTheFront) {
    aiUsesFronts = true;
    aiCMN_CbtPwrBigLine = 1;
    TGroup& stack = Ours("Grainheart", {"LineBrigade", "FieldBattery", "FieldBattery"});
    Values("Lockspan") = {.AISelfVal = 30, .AINeed = 1, .IsFront = true};
    Values("Redferry").AIOppPower = 1;
    Run(&TAIEngine::ReinforceFront);
    EXPECT_EQ(stack.Count(), 3);
}

TEST_F(Field, AComfortableStackSendsItsMilitiaAgainstAWeakNeighbour) {
    TGroup& stack = Ours("Lockspan", {"LineBrigade", "LineBrigade", "LineBrigade", "LineBrigade", "Militia"});
    Values("Lockspan") = {.AIOwnPower = 100, .LocalRatio = 1.49};
    Values("Dustmarket").AIThreat = 999;
    Run(&TAIEngine::CheckLocalOpportunities);
    EXPECT_EQ(stack.Count(), 5);

    Values("Lockspan").LocalRatio = 1.5;
    Run(&TAIEngine::CheckLocalOpportunities);
    EXPECT_TRUE(Newest().IsSingleMilitiaUnit());
    EXPECT_EQ(Mission(Newest(), Goal::Attack).TargetRegion, Rgn("Redferry"));
    EXPECT_EQ(Mission(Newest(), Goal::Attack).Value, 100);
}

// --- Superior groups

TEST_F(Field, GroupsGatherAgainstAnEnemyThatNoneCanBeatAlone) {
    ScopedValue longTurns(DaysPerTurn, 90);
    TGroup &enemy = Enemy("Lockspan"), &first = Army("Grainheart", 1);
    ASSERT_LT(first.GetStrength(), enemy.GetStrength() * 1.4);
    Run(&TAIEngine::MakeSuperiorGroup);
    EXPECT_TRUE(IsIdle(first));

    TGroup& second = Army("Grainheart", 1);
    Theater.AI.LandRatio = 0.49;
    Run(&TAIEngine::MakeSuperiorGroup);
    EXPECT_TRUE(IsIdle(first) && IsIdle(second));

    Theater.AI.LandRatio = 0.5;
    Run(&TAIEngine::MakeSuperiorGroup);
    const bool firstLeads = first.GetAgendas().HasKindIn({Goal::Intercept});
    const TGroup &master = firstLeads ? first : second, &slave = firstLeads ? second : first;
    EXPECT_EQ(Mission(master, Goal::Intercept).Value, enemy.GetStrength());
    EXPECT_EQ(Mission(master, Goal::Intercept).TargetUnit, enemy.GetUnit(0)->UID);
    EXPECT_EQ(Mission(slave, Goal::Merge).TargetUnit, master.GetUnit(0)->UID);
}

// --- Recovery

TEST_F(Field, AWreckedGroupRecoversWholeAndAMixedOneShedsItsWorst) {
    TGroup &wrecked = Army("Crownharbour", 1), &mixed = Army("Crownharbour", 2);
    Wear(*wrecked.GetUnit(0));
    TUnit& worst = *mixed.GetUnit(0);
    Wear(worst);
    GameSim->Regions->AddRegionProduction();
    Values("Crownharbour").LocalRatio = 3;
    Run(&TAIEngine::DetachDamagedUnits);
    EXPECT_EQ(Mission(wrecked, Goal::Recover).Fitness, 100 - wrecked.GetHitsPercent());
    EXPECT_EQ(Mission(wrecked, Goal::Recover).NewPosture, Posture::Passive);
    EXPECT_TRUE(IsIdle(mixed));
    EXPECT_EQ(Mission(*worst.GetParentGroup(), Goal::Recover).TargetRegion, Rgn("Crownharbour"));
}

TEST_F(Field, TheFitRemnantOfABrigadeIsWithdrawnWithoutAWarning) {
    TGroup& army = Army("Crownharbour", 2);
    TUnit& remnant = *army.GetUnit(0);
    while (remnant.Count() > 1) remnant.RemoveSubUnit(*remnant.Elements[0]);
    for (TSubUnit* element : army.GetUnit(1)->Elements) element->Hits = element->Hits * 2 / 5;
    army.Update(UpdateLevel::Full);
    GameSim->Regions->AddRegionProduction();
    Run(&TAIEngine::DetachDamagedUnits);
    ASSERT_NE(remnant.GetParentGroup(), &army);
    EXPECT_EQ(Mission(*remnant.GetParentGroup(), Goal::Recover).Fitness, 0) << "in full health";
}

// --- Leaders

TEST_F(Field, SpareLeadersGoToTheArmyThatLacksThem) {
    TGroup& overstaffed = Ours("Grainheart", {"Militia", "Brigadier", "Brigadier"});
    TGroup& leaderless = Army("Millbend", 6);
    Ours("Lockspan", {"Brigadier"});
    Run(&TAIEngine::CheckLeaders);
    EXPECT_EQ(overstaffed.CountLeaderUnits(), 1);
    EXPECT_EQ(leaderless.CountLeaderUnits(), 2);
    EXPECT_EQ(Us.Groups.Count(), 2);
}

TEST_F(Field, AtMostTwoUnwantedLeadersGoToAnotherTheater) {
    rulStratRedeploy = 2;
    TArea other;
    other.AssignInts(Theater);
    other.CoreRegions = Theater.CoreRegions;
    other.AI = {.OwnLandPower = 100, .HQRegion = Rgn("Millbend")};
    Theater.OverlappingAreas = {&other};
    Ours("Gullspire", {"Brigadier", "Brigadier", "Brigadier"});
    Run(&TAIEngine::CheckLeaders);
    EXPECT_EQ(CountWhere(Us.Regions->At(Rgn("Millbend")).Groups, [](TGroup* group) { return group->IsSheltered(); }),
              2);
}

TEST_F(Field, IdleLeadersGatherAtTheHeadquartersWhenThereIsOne) {
    TGroup &idle = Ours("Gullspire", {"Brigadier"}), &busy = Ours("Gullspire", {"Brigadier"});
    TAIEngine::AddRegionAgenda(busy, Rgn("Mistmoor"), Goal::Merge, 100, LockLevel::Weak);
    ASSERT_TRUE(AIInitTheaters(Us));
    EXPECT_TRUE(Engine.CollectLeaders(Us));
    EXPECT_EQ(idle.StartSubSpace, Rgn("Gullspire"));

    Need(idle.GetFactionArea(), "theater").AI.HQRegion = Rgn("Millbend");
    EXPECT_TRUE(Engine.CollectLeaders(Us));
    EXPECT_EQ(idle.StartSubSpace, Rgn("Millbend"));
    EXPECT_EQ(busy.StartSubSpace, Rgn("Gullspire"));
}

// --- All steps

TEST_F(Field, ANationWithoutTroopsGetsThrough) {
    for (TStep step : FieldSteps) Run(step);
    EXPECT_TRUE(Engine.CollectLeaders(Us));
}

TEST_F(Field, NoStepLosesAnElementInAWar) {
    aiUsesFronts = true;
    for (const char* region : {"Millbend", "Lockspan", "Redferry", "Crownharbour"}) {
        Wear(*Ours(region, {"LineBrigade", "LineBrigade", "LineBrigade", "Militia", "CavalryBrigade", "Raiders",
                            "FieldBattery", "SupplyTrain", "Brigadier", "Brigadier", "General"})
                  .PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::No));
        Army(region, 1);
    }
    for (const char* region : {"Millbend", "Redferry", "Dustmarket"}) Enemy(region);
    for (int turn = 0; turn < 5; ++turn) {
        for (TGroup* group : Us.Groups) group->ClearAgendas();
        Engine.Pass = {};
        Engine.CreateFrontsLists(Us);
        ASSERT_TRUE(Engine.InitAndDumpData(Us));
        for (const auto& theater : Engine.Pass.Theaters)
            for (TStep step : FieldSteps) Run(step, theater.Area);
    }
}

} // namespace
