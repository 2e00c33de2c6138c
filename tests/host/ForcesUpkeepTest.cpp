// What happens to the forces before the first day and after the last.
#include "Campaign.h"

#include "factions/military/UShipRepairs.h"

#include <random>

namespace {

TSubUnit& FirstElement(const TGroup& group) {
    return *group.GetUnit(0)->GetSubUnit(0);
}

void StockInfantry(int count) {
    const TModel& model = *Models.Get(Id("mdlLineInfantry"));
    Nation("CDV").SetRemplNumber(model.NationTag, model.Family, ReplacementList::Current, count);
}

int InfantryInPool() {
    const TModel& model = *Models.Get(Id("mdlLineInfantry"));
    return Nation("CDV").GetRemplNumber(model.NationTag, model.Family, ReplacementList::Current);
}

TUnit& DepletedBrigade(int region, int posture) {
    TGroup& group = Raise("CDV", region, {"LineBrigade"});
    group.SetPosture(posture);
    TUnit& unit = *group.GetUnit(0);
    for (int lost = 0; lost < 2; ++lost) unit.RemoveSubUnit(*unit.GetSubUnit(0));
    return unit;
}

} // namespace

TEST_F(Campaign, ReplacementsGoToRestingUnitsInTownsFirst) {
    const TUnit &attacking = DepletedBrigade(Millbend, Posture::Offensive),
                &resting = DepletedBrigade(Millbend, Posture::Passive),
                &inTheField = DepletedBrigade(Grainheart, Posture::Passive);
    StockInfantry(1);
    ASSERT_TRUE(Host().CheckReplacements());
    EXPECT_EQ(resting.Count(), 3);
    EXPECT_EQ(attacking.Count(), 2);
    EXPECT_EQ(InfantryInPool(), 0);

    StockInfantry(10);
    ASSERT_TRUE(Host().CheckReplacements());
    EXPECT_EQ(resting.Count(), 4);
    EXPECT_EQ(attacking.Count(), 3) << "one element a turn";
    EXPECT_EQ(inTheField.Count(), 2);
    EXPECT_EQ(InfantryInPool(), 8);
}

TEST_F(Campaign, ANationIsToldThatNoReplacementsAreReady) {
    rulEconomyMode = 2;
    for (TSubUnit* element : Raise("CDV", Millbend, {"LineBrigade"}).Elements()) element->SetHits(1);
    const auto warnings = [] { return CountMessages("CDV", "strReplacementsLacking"); };
    StockInfantry(1);
    ASSERT_TRUE(Host().CheckReplacements());
    EXPECT_EQ(warnings(), 0);
    StockInfantry(0);
    ASSERT_TRUE(Host().CheckReplacements());
    EXPECT_EQ(warnings(), 1);
}

TEST_F(Campaign, LostHitsComeBackOnlyFromThePool) {
    TSubUnit& regiment = FirstElement(Raise("CDV", Millbend, {"LineRegiment"}));
    regiment.SetHits(10);
    Roll({100});
    ASSERT_TRUE(Host().AdvancedRecoverHits());
    EXPECT_EQ(regiment.Hits, 10);

    // 5% and 2% for each of the town's three levels: 2.2 of 20 hits.
    StockInfantry(1);
    ASSERT_TRUE(Host().AdvancedRecoverHits());
    EXPECT_EQ(regiment.Hits, 12);
    EXPECT_EQ(InfantryInPool(), 1);
    Roll({1});
    ASSERT_TRUE(Host().AdvancedRecoverHits());
    EXPECT_EQ(regiment.Hits, 15);
    EXPECT_EQ(InfantryInPool(), 0);
}

TEST_F(Campaign, AReplacementRestoresOnAverageWhatTheWarMinistryPromises) {
    struct TCase {
        const char *Unit, *Model;
        int Promised;
    };
    for (const auto& [unit, modelName, promised] :
         {TCase{"LineBrigade", "LineInfantry", 40}, TCase{"CavalryBrigade", "Cavalry", 24},
          TCase{"FieldBattery", "FieldArtillery", 12}}) {
        const TGroup& group = Raise("CDV", Millbend, {unit});
        const TModel& model = *Models.Get(Id(Concat("mdl", modelName)));
        constexpr int stock = 100;
        std::minstd_rand chance;
        int restored = 0, used = 0;
        for (int turn = 0; turn < 1000; ++turn) {
            Nation("CDV").SetRemplNumber(model.NationTag, model.Family, ReplacementList::Current, stock);
            for (TSubUnit* element : group.Elements()) element->SetHits(1);
            const int before = group.GetTotalHits();
            std::deque<int> rolls;
            for (int i = 0; i < 50; ++i) rolls.push_back(static_cast<int>(chance() % 100) + 1);
            Roll(rolls);
            ASSERT_TRUE(Host().AdvancedRecoverHits());
            restored += group.GetTotalHits() - before;
            used += stock - Nation("CDV").GetRemplNumber(model.NationTag, model.Family, ReplacementList::Current);
        }
        ASSERT_GT(used, 0);
        EXPECT_NEAR(1.0 * restored / used, promised, promised / 6.0) << unit;
    }
}

TEST_F(Campaign, RepairsOfShipsTellWhatTheyCost) {
    TFaction& nation = Nation("CDV");
    for (TSubUnit* ship : Raise("CDV", Rgn("Crownharbour"), {"Frigates"}).Elements()) ship->SetHits(1);
    nation.SetMoney(1000);
    for (int turn = 0; turn < 4; ++turn) ASSERT_TRUE(Host().AdvancedRecoverHits());
    const int paid = 1000 - nation.GetMoney();
    ASSERT_GT(paid, 0);
    int told = 0;
    for (const TGameEvent* message : *nation.Events)
        if (message->Title == "strShipRepairs") told += StrToIntDef(message->Arg1, 0);
    EXPECT_EQ(told, paid);
}

TEST_F(Campaign, RepairsOfShipsCostOnAverageWhatIsForecast) {
    TFaction& nation = Nation("CDV");
    const TGroup& fleet = Raise("CDV", Rgn("Crownharbour"), {"BattleSquadron", "Frigates", "Frigates"});
    const auto damage = [&] {
        for (TSubUnit* ship : fleet.Elements()) ship->SetHitsPercent(40);
        nation.SetMoney(1000);
    };
    damage();
    const int forecast = ForecastShipRepairs(nation).Money;
    EXPECT_GT(forecast, 3);
    int paid = 0;
    constexpr int turns = 100;
    for (int turn = 0; turn < turns; ++turn) {
        damage();
        std::deque<int> rolls;
        for (int roll = 0; roll < 100; ++roll) rolls.push_back((37 * turn + 61 * roll) % 100 + 1);
        Roll(rolls);
        ASSERT_TRUE(Host().AdvancedRecoverHits());
        paid += 1000 - nation.GetMoney();
    }
    EXPECT_NEAR(1.0 * paid / turns, forecast, 0.6);
}

TEST_F(Campaign, ARecruitIsPaidForOnce) {
    TFaction& nation = Nation("CDV");
    TGroup& group =
        Need(nation.CreateGroupWithUnit(Millbend, Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes), "group");
    const int price = nation.GetUnitDefCost(Id("uniLineBrigade")).Money;
    nation.SetMoney(price - 1);
    ASSERT_TRUE(Host().AdvancedRecoverHits());
    EXPECT_TRUE(group.GetUnit(0)->IsNewRecruit());
    ASSERT_EQ(nation.Events->Count(), 1) << "one line for all its regiments";
    EXPECT_THAT(nation.Events->Get(0)->GetDisplayText(), testing::HasSubstr("could not pay for new recruits"));

    nation.SetMoney(1000);
    for (int turn = 0; turn < 2; ++turn) ASSERT_TRUE(Host().AdvancedRecoverHits());
    EXPECT_EQ(nation.GetMoney(), 1000 - price);
    EXPECT_FALSE(group.GetUnit(0)->IsNewRecruit());
    EXPECT_TRUE(group.IsSheltered());
}

TEST_F(Campaign, ABlizzardStrikesTheInvaderButNotTheTownsOwnTroops) {
    GameSim->Weather->SetWeather(Millbend, WeatherKind::VeryHarsh);
    const TGroup &own = Raise("CDV", Millbend, {"LineBrigade"}), &invader = Raise("MRV", Millbend, {"MrvLineBrigade"});
    const int before = invader.GetTotalHits();
    Roll({100});
    ASSERT_TRUE(Host().CheckHarshnessDamage());
    EXPECT_EQ(own.GetTotalHits(), 80);
    EXPECT_LT(invader.GetTotalHits(), before);
    EXPECT_EQ(CountMessages("MRV", MessageType::WeatherDamages), 1);
}

TEST_F(Campaign, ATemporaryGarrisonComesWithTheEnemyAndGoesWithHim) {
    rulAutoGarrison = 2;
    rulSupply = 1;
    StrucDefs.Edit(Id("stcFort")).Garrison = 100;
    Build("CDV", Grainheart, "Fort", 2);
    Nation("CDV").AddGarrisonsInfos(NoUID, StrucKind::Fort, 100, Id("uniMilitia"));
    TGroup& enemy = Raise("MRV", Grainheart, {"MrvLineBrigade"});

    Repeat(&THost::CheckTempAutoGarrisons, 1, 2);
    ASSERT_TRUE(Host().CleanupTempGarrisons());
    ASSERT_EQ(Nation("CDV").Groups.Count(), 1);
    const TGroup& garrison = *Nation("CDV").Groups[0];
    EXPECT_EQ(garrison.Count(), 2);
    EXPECT_TRUE(garrison.IsSheltered());
    EXPECT_TRUE(garrison.HasFixedUnit());

    Nation("MRV").KillGroup(enemy, KillWhen::Always);
    ASSERT_TRUE(Host().CleanupTempGarrisons());
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
}

TEST_F(Campaign, ALargeCityGetsOnePermanentGarrisonFromThePool) {
    rulAutoGarrison = 1;
    rulSupply = 1;
    Nation("CDV").AddGarrisonsInfos(NoUID, NoUID, 100, Id("uniLineRegiment"));
    StockInfantry(5);
    for (int turn = 0; turn < 2; ++turn) ASSERT_TRUE(Host().CheckPermAutoGarrisons());
    ASSERT_EQ(Nation("CDV").Groups.Count(), 1);
    EXPECT_EQ(Nation("CDV").Groups[0]->StartSubSpace, Rgn("Crownharbour"));
    EXPECT_EQ(InfantryInPool(), 4);
}

TEST_F(Campaign, ForcedMarches) {
    const struct {
        std::deque<int> Dice;
        int Message;
        bool Marches, Stragglers;
    } cases[] = {{{1, 1}, MessageType::SpecForcedSuccess, true, false},
                 {{1, 100}, MessageType::SpecForcedSuccessDmg, true, true},
                 {{100}, MessageType::SpecForcedFail, false, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Message);
        TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
        army.SetSpecOrder(SpecialOrder::ForcedMarch, true);
        ASSERT_TRUE(Host().CheckSpecOrders());
        EXPECT_EQ(CountMessages("CDV", c.Message), 0) << "it stays where it is";
        EXPECT_FALSE(army.HasSpecOrder(SpecialOrder::ForcedMarch)) << "else it could follow others for nothing";
        army.SetSpecOrder(SpecialOrder::ForcedMarch, true);
        Send(army, Ferrygate);
        Roll(c.Dice);
        ASSERT_TRUE(Host().CheckSpecOrders());
        EXPECT_EQ(CountMessages("CDV", c.Message), 1);
        EXPECT_EQ(army.HasSpecOrder(SpecialOrder::ForcedMarch), c.Marches);
        EXPECT_EQ(army.GetTotalHits() < 80, c.Stragglers);
        EXPECT_EQ(Nation("CDV").Losses.Cause, LossCause::NotRecorded);
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
}

TEST_F(Campaign, NobodyLiesInAmbushOnTheMarchNorAsALine) {
    const int woods = Rgn("Oakmantle");
    TGroup &waiting = Raise("CDV", woods, {"Skirmishers"}), &marching = Raise("CDV", woods, {"Skirmishers"}),
           &line = Raise("CDV", woods, {"LineBrigade"});
    for (TGroup* group : {&waiting, &marching, &line}) group->SetSpecOrder(SpecialOrder::Ambush, true);
    Send(marching, Ferrygate);
    Roll({1});
    ASSERT_TRUE(Host().CheckSpecOrders());
    EXPECT_EQ(waiting.Posture, Posture::Offensive);
    EXPECT_EQ(marching.Posture, Posture::Defensive);
    EXPECT_FALSE(line.HasSpecOrder(SpecialOrder::Ambush)) << "it would slip away like one who has struck";
    EXPECT_EQ(CountMessages("CDV", MessageType::SpecAmbushSuccess), 1);
}

TEST_F(Campaign, AnAmbushSucceedsAsOftenAsIsTold) {
    TGroup& rangers = Raise("CDV", Rgn("Oakmantle"), {"Skirmishers"});
    rangers.SetSpecOrder(SpecialOrder::Ambush, true);
    const int chance = rangers.GetAmbushChance();
    ASSERT_LT(chance, 100);
    for (const int roll : {chance + 1, chance}) {
        Roll({roll});
        ASSERT_TRUE(Host().CheckSpecOrders());
        EXPECT_EQ(CountMessages("CDV", MessageType::SpecAmbushSuccess), roll == chance);
        EXPECT_EQ(rangers.Battle.Surprise > 0, roll == chance);
    }
}

TEST_F(Campaign, AnAmbushEndsWithTheMonthInWhichOthersHaveJoinedIt) {
    for (const bool hides : {true, false}) {
        TGroup& rangers = Raise("CDV", Rgn("Oakmantle"), {"Skirmishers"});
        rangers.SetSpecOrder(SpecialOrder::Ambush, true);
        Roll({1});
        ASSERT_TRUE(Host().CheckSpecOrders());
        rangers.AddGroup(Raise("CDV", Rgn("Oakmantle"), {hides ? "Skirmishers" : "LineBrigade"}), FreeEmpty::Yes);
        ASSERT_TRUE(Host().UpdateVariousGameObjects());
        EXPECT_EQ(rangers.HasSpecOrder(SpecialOrder::Ambush), hides);
        EXPECT_EQ(rangers.Posture, Posture::Defensive);
        EXPECT_EQ(CountMessages("CDV", "strAmbushIsOver"), hides ? 0 : 1);
    }
}

TEST_F(Campaign, AnAmbushSurprisesALargeArmy) {
    const int crest = Rgn("Ironcrest");
    TGroup& rangers = Raise("CDV", crest, {"Skirmishers"});
    const TGroup& army = Raise("MRV", crest, {"MrvLineBrigade", "MrvLineBrigade", "MrvLineBrigade", "MrvLineBrigade"});
    rangers.SetSpecOrder(SpecialOrder::Ambush, true);
    Roll({1});
    ASSERT_TRUE(Host().CheckSpecOrders());
    EXPECT_EQ(CountMessages("CDV", MessageType::SpecAmbushSuccess), 1);
    GameSim->Regions->ResetGroupsBattleVals(crest, WeatherKind::Fair);
    EXPECT_GT(rangers.Battle.Surprise, army.Battle.BattleValue);
}

TEST_F(Campaign, AnInactiveGeneralDoesNotAttack) {
    TGroup& army = Raise("CDV", Millbend, {"Brigadier", "LineBrigade"});
    Roll({100});
    ASSERT_TRUE(Host().CalcGroupsActivations());
    army.SetPosture(Posture::Offensive);
    army.SetSpecOrder(SpecialOrder::Assault, true);
    army.SetSpecOrder(SpecialOrder::EnterStructure, true);
    ASSERT_TRUE(Host().CheckActivation());
    EXPECT_EQ(army.Posture, Posture::Defensive);
    EXPECT_EQ(army.SpecOrders, TIntList{SpecialOrder::EnterStructure});
    EXPECT_EQ(CountMessages("CDV", MessageType::OffCleared), 1);
}

TEST_F(Campaign, NorDoesHeForceAMarchOrLayAnAmbush) {
    const int woods = Rgn("Oakmantle");
    TGroup &waiting = Raise("CDV", woods, {"Brigadier", "Skirmishers"}),
           &marching = Raise("CDV", Millbend, {"Brigadier", "LineBrigade"});
    Roll({100});
    ASSERT_TRUE(Host().CalcGroupsActivations());
    waiting.SetSpecOrder(SpecialOrder::Ambush, true);
    marching.SetSpecOrder(SpecialOrder::ForcedMarch, true);
    Send(marching, Ferrygate);
    const int hits = marching.GetTotalHits();
    Roll({1});
    ASSERT_TRUE(Host().CheckSpecOrders() && Host().CheckActivation());
    EXPECT_EQ(CountMessages("CDV", "strOrdersHeldBack"), 2);
    EXPECT_EQ(waiting.Posture, Posture::Defensive);
    EXPECT_LE(waiting.Battle.Surprise, 0);
    EXPECT_EQ(CountMessages("CDV", MessageType::SpecAmbushSuccess), 0);
    EXPECT_FALSE(marching.HasSpecOrder(SpecialOrder::ForcedMarch));
    EXPECT_EQ(marching.GetTotalHits(), hits);
}

TEST_F(Campaign, WhoHadToAttackHasItsOwnStanceBackWhenTheTurnEnds) {
    TGroup& army = Raise("CDV", Ferrygate, {"LineBrigade"});
    Own("MRV", Ferrygate);
    View("CDV", Ferrygate).SetControl(0);
    for (const int later : {Posture::Offensive, Posture::Defensive, Posture::Passive}) {
        army.SetPosture(Posture::Defensive);
        army.SetROE(Engagement::Cautious);
        army.ApplyPostureRules();
        ASSERT_EQ(army.Posture, Posture::Offensive);
        army.SetPosture(later); // as the battle leaves it
        ASSERT_TRUE(Host().UpdateVariousGameObjects());
        const bool isBeaten = later == Posture::Passive;
        EXPECT_EQ(army.Posture, isBeaten ? Posture::Passive : Posture::Defensive);
        if (!isBeaten) EXPECT_EQ(army.GetROE(), Engagement::Cautious);
    }
}

TEST_F(Campaign, WhoHasFoughtHisWayAshoreHoldsHisGroundWhateverHisShipsWereTold) {
    Own("MRV", Ferrygate);
    View("CDV", Ferrygate).SetControl(0);
    for (const bool landsNow : {true, false})
        for (const int later : {Posture::Offensive, Posture::Defensive}) {
            TGroup& army = Raise("CDV", Ferrygate, {"LineBrigade"});
            army.PrevSubSpace = Rgn("SouthernShore");
            army.SetPosture(Posture::Passive);
            landsNow ? (void)army.TriggerGameRulesOnArrival() : army.ApplyPostureRules();
            ASSERT_EQ(army.Posture, Posture::Offensive);
            army.SetPosture(later); // as the battle leaves it
            ASSERT_TRUE(Host().UpdateVariousGameObjects());
            EXPECT_EQ(army.Posture, landsNow ? Posture::Defensive : Posture::Passive) << "passive by its own order";
        }
}

TEST_F(Campaign, FixedUnitsAreReleased) {
    const struct {
        int Before, Alone, WithStrongerFriend;
    } cases[] = {{3, 2, 2}, {1, 0, 0}, {-1, 0, 0}, {-3, -2, 0}, {999, 999, 999}, {-999, -999, 0}};
    TUnit &alone = *Raise("CDV", Grainheart, {"Militia"}).GetUnit(0),
          &joined = *Raise("CDV", Millbend, {"Militia"}).GetUnit(0);
    Raise("CDV", Millbend, {"GuardBrigade"});
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Before);
        alone.Fixed = joined.Fixed = c.Before;
        ASSERT_TRUE(Host().CheckUnFixation());
        EXPECT_EQ(alone.Fixed, c.Alone);
        EXPECT_EQ(joined.Fixed, c.WithStrongerFriend);
    }
}

TEST_F(Campaign, RecruitsInATownSetOutForThePlaceWhereTheyGather) {
    TGroup& recruits = Raise("CDV", Millbend, {"LineBrigade"});
    recruits.SetInStructure(true);
    recruits.DelayedMoveTarget = Ferrygate;
    const TPoint town{recruits.StartX, recruits.StartY};
    recruits.SetUnitsFixed(2);
    ASSERT_TRUE(Host().CheckUnFixation());
    EXPECT_FALSE(recruits.IsMoving()) << "a wounded general would make them wait with their order";
    ASSERT_TRUE(Host().CheckUnFixation());
    EXPECT_EQ(recruits.EndSubSpace, Ferrygate);
    EXPECT_EQ((TPoint{recruits.StartX, recruits.StartY}), town);
    EXPECT_EQ((TPoint{recruits.EndX, recruits.EndY}),
              GameSim->GetCoo(recruits.GetFaction(), Ferrygate, recruits.GetKind()));
}

TEST_F(Campaign, RecruitsWhoCannotGatherTellThatTheyStay) {
    TGroup& recruits = Raise("CDV", Millbend, {"LineBrigade"});
    const auto gather = [&](int region) {
        recruits.DelayedMoveTarget = region;
        ASSERT_TRUE(Host().CheckUnFixation());
        EXPECT_FALSE(recruits.IsMoving());
    };
    TGroup& raiders = Raise("MRV", Millbend, {"MrvRaiders"});
    gather(Ferrygate);
    EXPECT_EQ(CountMessages("CDV", "strGatheringGivenUp"), 1);
    Nation("MRV").KillGroup(raiders, KillWhen::Always);
    Own("ORM", Ferrygate); // by a peace, and Ormivel lets nobody in
    Record(Ferrygate).LegitOwnerUID = Nation("ORM").UID;
    GameSim->Regions->UpdateLegitOwners();
    gather(Ferrygate);
    EXPECT_EQ(CountMessages("CDV", "strGatheringGivenUp"), 2);
    gather(Millbend);
    EXPECT_EQ(CountMessages("CDV", "strGatheringGivenUp"), 2) << "they are there";
}

TEST_F(Campaign, OnlyTheEndOfAQuarantineIsNoNews) {
    const TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    for (const char* hazard : {"strHazardFeverGroup", "strHazardCholeraGroup"}) {
        Nation("CDV").Events->AddMessage(hazard, Millbend, MessageCategory::Movement, {army.GetName()});
        army.GetUnit(0)->Fixed = 1;
        ASSERT_TRUE(Host().CheckUnFixation());
        EXPECT_EQ(CountMessages("CDV", MessageType::GroupUnFixed), 1) << hazard;
    }
}

TEST_F(Campaign, OnlyUnitsThatAreNotHeldAgainMakeNewsOfTheirRelease) {
    rulActivationLevel = 2;
    fixHARuleChanceMC = 0; // whoever is not activated is held in place
    Raise("CDV", Millbend, {"Brigadier", "LineBrigade"});
    constexpr std::pair<int, int> turns[] = {{100, 0}, {100, 0}, {1, 1}};
    for (const auto& [die, news] : turns) {
        Roll({die});
        ASSERT_TRUE(Host().CheckUnFixation());
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("CDV", MessageType::GroupUnFixed), news);
    }
}

TEST_F(Campaign, ObsoleteRegimentsAreRefittedAndTheirBrigadeFollows) {
    TGroup &army = Raise("CDV", Millbend, {"LineBrigade"}), &marching = Raise("CDV", Millbend, {"LineBrigade"});
    Send(marching, Ferrygate);
    Models.Edit(Id("mdlLineInfantry")).TechUpgCost = "20";
    // A chain that runs in a circle must end all the same.
    UnitDefs.Edit(Id("uniRepeaterBrigade")).TechAutoUpg = Id("uniRifleBrigade");
    Nation("CDV").AddObsoleteModelGen("Carbines");
    StockInfantry(1);
    TSubUnit& weak = *army.GetUnit(0)->GetSubUnit(3);
    weak.SetHits(9);
    FirstElement(army).SetExperience(7);

    ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
    EXPECT_EQ(FirstElement(army).ModelUID, Id("mdlRifleInfantry"));
    EXPECT_EQ(FirstElement(army).Hits, 16);
    EXPECT_EQ(FirstElement(army).Experience, 6) << "three quarters of 7 and this turn's point";
    EXPECT_EQ(weak.ModelUID, Id("mdlLineInfantry"));
    EXPECT_EQ(FirstElement(marching).ModelUID, Id("mdlLineInfantry"));
    EXPECT_EQ(FirstElement(marching).Experience, 0);

    weak.SetHits(10);
    ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
    EXPECT_EQ(army.GetUnit(0)->UnitType, Id("uniRifleBrigade"));
}

TEST_F(Campaign, UnderHardAttritionAPlayersTroopsAreRefittedOnlyAtADepot) {
    HardAttrition = 1;
    const TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    Nation("CDV").AddObsoleteModelGen("Carbines");
    StockInfantry(1);
    ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
    EXPECT_EQ(FirstElement(army).ModelUID, Id("mdlLineInfantry"));
    Build("CDV", Millbend, "Depot");
    ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
    EXPECT_EQ(FirstElement(army).ModelUID, Id("mdlRifleInfantry"));
}

TEST_F(Campaign, TheMoreARegimentHasSeenTheLikelierItJoinsTheElite) {
    expAutoGainXPChance = 0;
    TSubUnit& regiment = FirstElement(Raise("CDV", Millbend, {"LineRegiment"}));
    regiment.SetExperience(100);
    const int chance = regiment.GetExperienceLevel() * expChancePerXPLevelTrain;
    ASSERT_GT(chance, expChancePerXPLevelTrain);
    for (const int roll : {chance + 1, chance}) {
        Roll({roll});
        ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
        EXPECT_EQ(regiment.ModelUID, Id(roll > chance ? "mdlLineInfantry" : "mdlEliteInfantry"));
    }
}

TEST_F(Campaign, ABrigadeWhoseRegimentsHaveBecomeGrenadiersGetsNoRifles) {
    TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
    for (TSubUnit* regiment : army.RebuildElementList())
        regiment->ChangeModelType(Id("mdlEliteInfantry"), RenameElement::Yes);
    ASSERT_TRUE(Host().CheckTrainingAndUpgrades());
    EXPECT_EQ(army.GetUnit(0)->UnitType, Id("uniLineBrigade"));
}

TEST_F(Campaign, MeritChangesSeniorityByAtMostFive) {
    TSubUnit& general = FirstElement(Raise("CDV", Millbend, {"Brigadier"}));
    for (const auto& [merit, seniority] : {std::pair{20, 25}, {0, 25}, {-5, 27}}) {
        general.Turn.MeritPoints = merit;
        ASSERT_TRUE(Host().CheckSeniority());
        EXPECT_EQ(general.GetSeniority(), seniority);
        EXPECT_EQ(general.Turn.MeritPoints, 0);
    }
}

TEST_F(Campaign, ARetiredLeaderLeavesHisTroopsAndIsNotReplacedByHimself) {
    TModel& model = Models.Edit(Id("mdlThornevale"));
    model.DateIn = "1001/01/01";
    model.DateOut = "1001/12/31";
    Nation("CDV").Military.LeadersPool.SetValue(model.LeaderRank, 1);
    Nation("CDV").Military.ProvidedLeaders = {Id("uniThornevale")};
    for (const TModel* other : Models)
        if (other != &model) Models.Edit(other->UID).DateOut = NullText;
    Roll({10000});

    ASSERT_TRUE(Host().CheckMortality());
    ASSERT_EQ(Nation("CDV").Groups.Count(), 1);
    TGroup& army = *Nation("CDV").Groups[0];
    EXPECT_EQ(army.StartSubSpace, Rgn("Crownharbour"));
    RaiseUnit(army, Id("uniLineBrigade"));

    GameSim->CurrentTurn = 14;
    ASSERT_TRUE(Host().CheckMortality());
    EXPECT_EQ(army.Count(), 1);
    EXPECT_FALSE(army.GetCommander());
    GameSim->CurrentTurn = 2;
    ASSERT_TRUE(Host().CheckMortality());
    EXPECT_EQ(Nation("CDV").Groups.Count(), 1);
}

TEST_F(Campaign, MilitiaGoesHomeAtTheEndOfTheYear) {
    TGroup& army = Raise("CDV", Grainheart, {"Militia"});
    army.GetUnit(0)->Supplied = 0;
    Nation("CDV").SetAutoRaise(Id("uniMilitia"), 1, 40);
    const struct {
        int Turn, Die;
        bool Gone;
    } cases[] = {{TurnsPerYear - 1, 1, false}, {TurnsPerYear, 51, false}, {TurnsPerYear, 50, true}};
    for (const auto& c : cases) {
        GameSim->CurrentTurn = c.Turn;
        Roll({c.Die});
        ASSERT_TRUE(Host().CheckAutoDismiss());
        EXPECT_EQ(army.Killed, c.Gone) << c.Die;
    }
}

TEST_F(Campaign, AUnitThatSpawnsItsOwnKindDoublesOnceATurn) {
    TAbiDef& ability = AbilityDefs.Edit(Id("abiRecruiter"));
    ability.Params = {Id("uniLineRegiment"), 100};
    ability.Params[TAbiDef::AreaParam] = TAbiDef::Any;
    Models.Edit(Id("mdlLineInfantry")).Abilities = {{.AbiUID = ability.UID, .Def = &ability, .Level = 1}};
    Models.Edit(Id("mdlLineInfantry")).Attributes = TAttributes("*SpawnKillNoParent*");
    TGroup& army = Raise("CDV", Grainheart, {"LineRegiment"});
    TUnit& parent = *army.GetUnit(0);
    ASSERT_TRUE(Host().DoUnitsSpawningFromAbi());
    EXPECT_EQ(army.Count(), 2);

    DismissUnit(parent);
    ASSERT_TRUE(Host().DoUnitsSpawningFromAbi());
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
}

TEST_F(Campaign, TheGroundAloneMayLetAnAbilityRaiseAUnit) {
    const auto raise = [&](const std::vector<int>& pair) {
        TAbiDef& ability = AbilityDefs.Edit(Id("abiRecruiter"));
        ability.Params = {pair[0], pair[1]};
        ability.Params[8] = ability.Params[9] = 100; // in the open and in the wild
        ability.Params[TAbiDef::AreaParam] = TAbiDef::Any;
        Models.Edit(Id("mdlLineInfantry")).Abilities = {{.AbiUID = ability.UID, .Def = &ability, .Level = 1}};
        TGroup& army = Raise("CDV", Grainheart, {"LineRegiment"});
        EXPECT_TRUE(Host().DoUnitsSpawningFromAbi());
        return army.Count() - 1;
    };
    EXPECT_EQ(raise({0, 0}), 0) << "no unit is named";
    EXPECT_EQ(raise({Id("uniLineRegiment"), 0}), 1);
}

TEST_F(Campaign, CiviliansRepairRailwaysByDevelopment) {
    Record(Grainheart).TransportLvl = Transport::DestroyedDoubleRail;
    for (const auto& [die, level] : {std::pair{7, Transport::DestroyedDoubleRail}, {6, Transport::DoubleRail}}) {
        Roll({die});
        ASSERT_TRUE(Host().UpdateVariousGameObjects());
        EXPECT_EQ(Record(Grainheart).TransportLvl, level);
    }
    EXPECT_EQ(CountMessages("CDV", "strRailroadRepairedCivilians"), 1);
}

TEST_F(Campaign, SharedDiscoveriesAreStillKnownInTheTurnThatIsRead) {
    rulExploration = ExplorationMode::Shared;
    TFaction& pupil = Nation("MRV");
    for (TFaction* faction : *GameSim->Factions) faction->SetAllRegionsKnown();
    pupil.Slots[Slot::KnownRegions].clear();
    GameSim->CurrentTurn = 15; // when all of them learn
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    pupil.Military.KnownRegions.clear(); // as when a game is read
    EXPECT_TRUE(pupil.IsRegionKnown(Millbend));
}

TEST_F(Campaign, MoraleAndInflationDriftBack) {
    TFaction &proud = Nation("ORM"), &gloomy = Nation("STU");
    proud.SetMorale(250);
    gloomy.SetMorale(80);
    gloomy.AILevel = PlayedBy::HardAI;
    gloomy.SetInflation(20);
    ASSERT_TRUE(Host().UpdatesBeforeGameLogic());
    Roll({1});
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    EXPECT_EQ(proud.GetMorale(), 190);
    EXPECT_EQ(gloomy.GetMorale(), 81);
    EXPECT_EQ(gloomy.GetInflation(), 10);
}

TEST_F(Campaign, AJuniorChiefOfAnArmyHasHisPrice) {
    Raise("CDV", Grainheart, {"Marshal"});
    TGroup& army = Raise("CDV", Millbend, {"Marshal"});
    FirstElement(army).SeniorityMod = 20;
    rulCommandChain = 1;
    army.GetUnit(0)->GHQText = "First Army";
    ASSERT_TRUE(Host().PayPoliticalCost());
    EXPECT_EQ(Nation("CDV").GetMorale(), 98) << "a fifth of a marshal's political value";
    EXPECT_EQ(CountMessages("CDV", MessageType::POLCostLowerSenNewCmd), 1);
}
