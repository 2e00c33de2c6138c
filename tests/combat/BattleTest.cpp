// Whole battles: they go as a player expects, their records add up, and they always end.
#include "combat/plans/UBattlePlans.h"
#include "factions/messages/UNews.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "script/UEventStates.h"
#include "settings/UInterfaceSettings.h"
#include "support/world/Battlefield.h"

#include <functional>
#include <set>

namespace {

class Battle : public Battlefield {
protected:
    struct TTally {
        int BlueWins = 0, RedWins = 0, BlueLosses = 0, RedLosses = 0;

        /// The hits that Red lost for each of Blue's.
        double ExchangeRate() const { return double(RedLosses) / std::max(1, BlueLosses); }
    };
    static constexpr int Battles = 60;

    /// Each battle on an empty field, with other dice.
    void ForEachSeed(int seeds, const std::function<void()>& battle) {
        for (int seed = 1; seed <= seeds; ++seed) {
            SCOPED_TRACE(seed);
            ClearField();
            RandSeed = seed;
            battle();
        }
    }

    TTally FightMany(const std::function<void()>& deploy, int region) {
        TTally tally;
        ForEachSeed(Battles, [&] {
            deploy();
            const int blueHits = HitsOf(Blue), redHits = HitsOf(Red);
            EXPECT_TRUE(Fight(region));
            tally.BlueWins += Blue.Battle.Result == BattleResult::Won;
            tally.RedWins += Red.Battle.Result == BattleResult::Won;
            tally.BlueLosses += blueHits - HitsOf(Blue);
            tally.RedLosses += redHits - HitsOf(Red);
        });
        return tally;
    }

    TGroup& Attackers(int brigades, std::string_view leader = "General") {
        return Attacking(Army("CDV", Field, brigades, "LineBrigade", {leader}));
    }
    TGroup& Defenders(int brigades, std::string_view leader = "General") {
        return Army("MRV", Field, brigades, "MrvLineBrigade", {leader});
    }
};

TEST_F(Battle, TheSideTwiceAsStrongMostlyWins) {
    RetreatRule = false;
    EXPECT_GE(FightMany([&] { Attackers(4), Defenders(2); }, Field).BlueWins, Battles * 3 / 4);
    EXPECT_GE(FightMany([&] { Attackers(2), Defenders(4); }, Field).RedWins, Battles * 3 / 4);
}

TEST_F(Battle, TheStrongerFleetMostlyWins) {
    RetreatRule = false;
    const int sea = Rgn("MiddleOcean");
    const TTally tally = FightMany(
        [&] {
            Attacking(Army("CDV", sea, 4, "Frigates", {"Commodore"}));
            Army("MRV", sea, 2, "MrvFrigates", {"Commodore"});
        },
        sea);
    EXPECT_GE(tally.BlueWins, Battles * 3 / 4);
    EXPECT_GT(tally.ExchangeRate(), 1.3);
}

TEST_F(Battle, TrenchesARiverAndABetterLeaderEachHelp) {
    RetreatRule = false;
    const auto rateOf = [&](const std::function<void()>& deploy) { return FightMany(deploy, Field).ExchangeRate(); };
    const double even = rateOf([&] { Attackers(3), Defenders(3); });
    ASSERT_GT(even, 0.2);

    EXPECT_LT(rateOf([&] { Attackers(3), Defenders(3).SetEntrenchment(4); }), even);
    EXPECT_LT(rateOf([&] { Attackers(3).PrevSubSpace = Rgn("Lockspan"), Defenders(3); }), even);
    EXPECT_GT(rateOf([&] { Attackers(3, "Thornevale"), Defenders(3); }), even);
}

TEST_F(Battle, AFortHelpsItsGarrisonUntilItIsBreached) {
    RetreatRule = false;
    const double inTheOpen = FightMany([&] { Attackers(3), Defenders(2); }, Field).ExchangeRate();
    TStructure& fort = Build("MRV", Field, "Fort", 2);
    const auto assault = [&] {
        Attackers(3).SpecOrders.push_back(SpecialOrder::Assault);
        Defenders(2).SetInStructure(true);
    };

    const TTally behindWalls = FightMany(assault, Field);
    EXPECT_GT(behindWalls.BlueLosses, 0);
    EXPECT_LT(behindWalls.ExchangeRate(), inTheOpen * 0.7);
    fort.Breaches = 2;
    EXPECT_GT(FightMany(assault, Field).ExchangeRate(), behindWalls.ExchangeRate() * 1.2);
}

TEST_F(Battle, ASideThatGivesUpRetreats) {
    int retreats = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        RandSeed = seed;
        Attackers(6);
        const int uid = Defenders(1).UID;
        ASSERT_TRUE(Fight(Field));
        const TGroup* beaten = Red.GetGroupByUID(uid);
        if (!beaten || beaten->GetDisengageState() != DisengageState::Retreated) continue;
        ++retreats;
        EXPECT_EQ(beaten->EndSubSpace, Rgn("Dustmarket"));
        EXPECT_EQ(beaten->Posture, Posture::Passive);
        EXPECT_GE(CountMessages(Red, MessageType::OwnRetBeforeDone) + CountMessages(Red, MessageType::OwnRetreatDone) +
                      CountMessages(Red, MessageType::OwnRouting),
                  1);
    }
    EXPECT_GE(retreats, 15);
}

TEST_F(Battle, WhoMustHoldAtAllCostsStaysWithoutAGeneralToo) {
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        RandSeed = seed;
        TGroup &enemy = Attackers(4), &rearguard = Army("MRV", Field, 2, "MrvLineBrigade");
        ASSERT_FALSE(rearguard.GetCommander());
        rearguard.SetROE(Engagement::AllOut);
        rearguard.SetTarget(enemy);
        enemy.SetTarget(rearguard);
        EXPECT_EQ(Red.CheckCombatStance(Field, 0), TCombatStance::Stay) << seed;
    }
}

TEST_F(Battle, AGarrisonThatHoldsAtAllCostsDoesNotBindTheArmyOutside) {
    Build("MRV", Field, "Fort", 2);
    int retreats = 0;
    ForEachSeed(20, [&] {
        TGroup &enemy = Attackers(6), &garrison = Defenders(1, "Marshal"), &army = Defenders(2);
        garrison.SetInStructure(true);
        garrison.SetROE(Engagement::AllOut);
        army.SetTarget(enemy);
        enemy.SetTarget(army);
        retreats += Red.CheckCombatStance(Field, 0) == TCombatStance::Retreat;
    });
    EXPECT_GT(retreats, 0) << "though its marshal outranks their general";
}

TEST_F(Battle, AGarrisonHoldsAtAllCostsOnlyWhileItFights) {
    RetreatRule = false;
    Build("MRV", Field, "Fort", 2);
    Attackers(3).SpecOrders.push_back(SpecialOrder::Assault);
    TGroup& garrison = Defenders(4);
    garrison.SetInStructure(true);
    garrison.SetROE(Engagement::Cautious);
    ASSERT_TRUE(Fight(Field));
    EXPECT_EQ(garrison.GetROE(), Engagement::Cautious);
}

TEST_F(Battle, AStormThatFailedIsNotedForTheReplay) {
    RetreatRule = false;
    Build("MRV", Field, "Fort", 2);
    int failed = 0;
    ForEachSeed(20, [&] {
        Attackers(3).SpecOrders.push_back(SpecialOrder::Assault);
        Defenders(2).SetInStructure(true);
        ASSERT_TRUE(Fight(Field));
        const bool heldOut = Blue.Battle.Result == BattleResult::Won &&
                             !AllWhere(Red.Groups, [](const TGroup& group) { return group.IsLeadersOnly(); });
        EXPECT_EQ(Blue.Battle.Summary->StormFailed, heldOut);
        failed += heldOut;
    });
    EXPECT_GT(failed, 0);
}

TEST_F(Battle, OnlyTroopsBehindWallsDefendThemselvesThoughTheyWereToBePassive) {
    Build("MRV", Field, "Fort", 2);
    const TGroup& enemy = Attackers(3);
    TGroup &garrison = Defenders(4), &army = Defenders(4);
    garrison.SetInStructure(true);
    for (TGroup* group : {&garrison, &army}) {
        group->SetPosture(Posture::Passive);
        group->SetTarget(enemy);
    }
    Engine.CheckRetreats(Field, WeatherKind::Fair, 0, 1, 0);
    EXPECT_EQ(garrison.Posture, Posture::Defensive);
    EXPECT_EQ(army.Posture, Posture::Passive);
}

TEST_F(Battle, AGarrisonThatNobodyAttacksHoldsNoFieldForWhoeverRetreats) {
    Build("MRV", Field, "Fort", 2);
    int retreats = 0;
    ForEachSeed(40, [&] {
        Attackers(4);
        TGroup& garrison = Defenders(1);
        garrison.SetInStructure(true);
        const int army = Defenders(3).UID, hits = garrison.GetTotalHits();
        Fight(Field);
        const TGroup* beaten = Red.GetGroupByUID(army);
        if (!beaten || beaten->GetDisengageState() != DisengageState::Retreated) return;
        if (garrison.GetTotalHits() < hits) return;
        ++retreats;
        EXPECT_NE(Red.Battle.Result, BattleResult::Won);
    });
    EXPECT_GT(retreats, 0);
}

TEST_F(Battle, WhoeverWithdrawsIntoTheTownHasNotWon) {
    Build("MRV", Field, "Fort", 2);
    int withdrawals = 0;
    ForEachSeed(40, [&] {
        Attackers(4);
        Defenders(6).SetInStructure(true); // a strong garrison that nobody attacks
        TGroup& army = Defenders(2);
        for (TUnit* unit : army.Units) unit->ShelterRegion = Field;
        const int uid = army.UID;
        Fight(Field);
        const TGroup* beaten = Red.GetGroupByUID(uid);
        if (!beaten || !beaten->IsSheltered()) return;
        ++withdrawals;
        EXPECT_NE(Red.Battle.Result, BattleResult::Won);
    });
    EXPECT_GT(withdrawals, 0);
}

TEST_F(Battle, AGarrisonThatNobodyAttacksDoesNotWinForTheFallen) {
    Build("MRV", Field, "Fort", 2);
    int fallen = 0;
    ForEachSeed(40, [&] {
        Attackers(8);
        Defenders(6).SetInStructure(true);
        const int uid = Defenders(1).UID;
        Fight(Field);
        if (Red.GetGroupByUID(uid)) return;
        ++fallen;
        EXPECT_EQ(Red.Battle.Result, BattleResult::Lost);
    });
    EXPECT_GT(fallen, 0);
}

TEST_F(Battle, AGarrisonThatHasFoughtHoldsTheFieldWhenItsLastRoundBringsItNoEnemy) {
    Build("MRV", Field, "Fort", 2);
    TGroup &attacker = Attackers(2), &garrison = Defenders(6), &runaways = Defenders(1);
    garrison.SetInStructure(true);
    runaways.Battle.RetreatChecked = true;
    ASSERT_EQ(runaways.GetDisengageState(), DisengageState::Retreated);
    const std::vector<TFaction*> sides{&Blue, &Red};
    for (TFaction* side : sides) Engine.OpenRecord(*side, Field);
    garrison.SetTarget(attacker);
    for (int round = 0; round < 2; ++round) garrison.ClearTarget();
    Engine.ConcludeBattle(Field, 0, 1, sides);
    EXPECT_EQ(Red.Battle.Result, BattleResult::Won);
}

TEST_F(Battle, WhoeverIsToBeAttackedHearsThatItIsCalledOff) {
    int calledOff = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        for (const TFaction* side : {&Blue, &Red}) side->Events->Clear();
        RandSeed = seed;
        Attackers(1);
        Defenders(8);
        Fight(Field);
        if (CountMessages(Blue, "strShunBattle") == 0) continue;
        ++calledOff;
        EXPECT_EQ(CountMessages(Red, MessageType::OppRetBeforeDone), 1);
    }
    EXPECT_GT(calledOff, 0);
}

TEST_F(Battle, ASupplyTrainHasNoAttackToCallOff) {
    int kept = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        Blue.Events->Clear();
        RandSeed = seed;
        Attacking(Army("CDV", Field, 1, "SupplyTrain")).CustomName = "Wagons";
        Attackers(1);
        Defenders(8);
        Fight(Field);
        for (const TGameEvent* message : *Blue.Events) {
            kept += message->Title == "strKeptAway";
            EXPECT_THAT(message->GetDisplayText(), testing::Not(testing::HasSubstr("Wagons called off")));
        }
    }
    EXPECT_GT(kept, 0);
}

TEST_F(Battle, ASupplyTrainThatStopsItsMarchForTheEnemySaysSo) {
    sysDebugAlwaysWantRetreat = 0;
    TGroup& wagons = Attacking(Army("CDV", Field, 1, "SupplyTrain"));
    wagons.SetTarget(Army("MRV", Field, 3, "LineBrigade"));
    ASSERT_TRUE(SendTo(wagons, Rgn("Lockspan")));
    Engine.CheckRetreats(Field, WeatherKind::Fair, 0, 1, 0);
    EXPECT_FALSE(wagons.IsMoving());
    EXPECT_EQ(CountMessages(Blue, "strHaltedForEnemy"), 1);
}

TEST_F(Battle, WhoeverEndsItsAttackBesideTheEnemySaysSoOnce) {
    int ended = 0;
    for (int seed = 1; seed <= 40; ++seed) {
        ClearField();
        Blue.Events->Clear();
        RandSeed = seed;
        const int army = Attackers(3).UID, enemy = Defenders(3).UID;
        Fight(Field);
        const TGroup *attacker = Blue.GetGroupByUID(army), *defender = Red.GetGroupByUID(enemy);
        if (!attacker || attacker->Posture != Posture::Defensive || !defender || defender->IsMoving()) continue;
        ++ended;
        EXPECT_EQ(CountMessages(Blue, "strCallOffAttack") + CountMessages(Blue, "strShunBattle") +
                      CountMessages(Blue, "strRestsAfterVictory"),
                  1)
            << seed;
    }
    EXPECT_GT(ended, 0);
}

TEST_F(Battle, WhoCallsOffHisAttackBeforeTheFirstShotWasStillOrderedToAttack) {
    RetreatRule = false;
    int fought = 0;
    ForEachSeed(20, [&] {
        for (TSubUnit* element : Attackers(3).Elements()) element->Cohesion /= 2;
        Defenders(3);
        Fight(Field);
        if (!Engine.Battle.Fought || Engine.Battle.CalledOff.empty()) return;
        ++fought;
        EXPECT_EQ(Blue.Battle.Summary->Own.LowestPosture, Posture::Offensive);
        EXPECT_EQ(Red.Battle.Summary->Enemy.LowestPosture, Posture::Offensive);
    });
    EXPECT_GT(fought, 0);
}

TEST_F(Battle, WhoMarchesOnAfterTheFightIsNotSaidToStay) {
    TGroup& army = Attackers(3);
    Defenders(3);
    ASSERT_TRUE(SendTo(army, Rgn("Lockspan")));
    Engine.Battle.CalledOff = {{&Blue, &army, &News::AttackCalledOff, 2}};
    Engine.TellOfCalledOffAttacks(Field);
    EXPECT_EQ(CountMessages(Blue, "strMarchesOn"), 1);
    EXPECT_EQ(CountMessages(Blue, "strCallOffAttack"), 0);
}

TEST_F(Battle, WhoHasGotAwayIsNotPursuedAgainWhenOthersTryTo) {
    sysDebugAlwaysWantRetreat = 0;
    const TGroup& enemy = Attackers(3);
    TGroup &rearguard = Defenders(3), &gone = Defenders(3);
    rearguard.SetTarget(enemy);
    gone.Battle.RetreatChecked = true;
    const int hits = gone.GetTotalHits();
    FixDice(1);
    Engine.CheckRetreats(Field, WeatherKind::Fair, 1, 1, 0);
    EXPECT_EQ(rearguard.GetDisengageState(), DisengageState::Retreated);
    EXPECT_EQ(gone.GetTotalHits(), hits);
    EXPECT_FALSE(gone.IsMoving()) << "it has its own way out";
}

TEST_F(Battle, WhoBreaksOffLosesHisRouteAndSaysSo) {
    sysDebugAlwaysWantRetreat = 0;
    for (const int posture : {Posture::Offensive, Posture::Defensive, Posture::Passive}) {
        ClearField();
        Red.Events->Clear();
        TGroup& marching = Defenders(3);
        marching.SetTarget(Army("CDV", Field, 3, "LineBrigade"));
        ASSERT_TRUE(SendTo(marching, Rgn("Dustmarket")));
        marching.SetPosture(posture);
        Engine.CheckRetreats(Field, WeatherKind::Fair, 1, 1, 0);
        EXPECT_FALSE(marching.IsMoving());
        EXPECT_EQ(marching.Posture, Posture::Defensive);
        EXPECT_EQ(CountMessages(Red, "strCallOffMarch"), 1);
    }
}

TEST_F(Battle, AGarrisonThatHasSalliedGoesBackInsideAndSaysSo) {
    sysDebugAlwaysWantRetreat = 0;
    Build("MRV", Field, "Fort", 2);
    TGroup& garrison = Defenders(3);
    for (TUnit* unit : garrison.Units) unit->ShelterRegion = Field;
    garrison.SetTarget(Army("CDV", Field, 3, "LineBrigade"));
    Engine.CheckRetreats(Field, WeatherKind::Fair, 1, 1, 0);
    EXPECT_TRUE(garrison.IsSheltered());
    EXPECT_EQ(CountMessages(Red, "strBackIntoTown"), 1);
}

TEST_F(Battle, AFightAtSeaCallsOffALandingAndSaysSo) {
    const int sea = Rgn("UpperGulf");
    TGroup &fleet = Army("CDV", sea, 2, "Transports"), &troops = Army("CDV", sea, 1, "LineBrigade");
    troops.MakeLinking(fleet);
    troops.SetDestination(Rgn("Redferry"));
    ASSERT_TRUE(troops.IsToBeUnloaded());
    fleet.SetTarget(Army("MRV", sea, 1, "MrvFrigates"));
    Engine.CheckRetreats(sea, WeatherKind::Fair, 1, 1, 0);
    EXPECT_TRUE(fleet.HasLandAndNavalUnits());
    EXPECT_EQ(CountMessages(Blue, "strLandingStopped"), 1);
}

TEST_F(Battle, AnAttackerWhoShunsAStrongerEnemySaysSo) {
    int shunned = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        RandSeed = seed;
        const int uid = Attackers(1).UID;
        Defenders(6);
        Fight(Field);
        const TGroup* group = Blue.GetGroupByUID(uid);
        if (!group || group->Posture == Posture::Offensive || Blue.Battle.Summary->Own.HitsTaken() > 0) continue;
        ++shunned;
        EXPECT_TRUE(std::any_of(Blue.Events->begin(), Blue.Events->end(), [](auto* event) {
            return event->GetDisplayText().find("called off the attack") != std::string::npos;
        }));
    }
    EXPECT_GT(shunned, 0);
}

TEST_F(Battle, NobodyTellsOfACalledOffAssaultOnceEitherSideIsGone) {
    TGroup &lost = Attackers(2), &corps = Attackers(2), &garrison = Defenders(1);
    for (const TGroup* group : {&lost, &corps})
        Engine.Battle.CalledOff.push_back({&Blue, group, &News::AssaultCalledOff, 2});
    Blue.KillGroup(lost, KillWhen::Always);
    const auto countTold = [&] {
        Blue.Events->Clear();
        Engine.TellOfCalledOffAttacks(Field);
        return Blue.Events->Count();
    };
    EXPECT_EQ(countTold(), 1);
    Red.KillGroup(garrison, KillWhen::Always);
    EXPECT_EQ(countTold(), 0);
}

TEST_F(Battle, WhoIsRousedByAnAttackAndFallsIsNotToldToMoveAgain) {
    TGroup &fallen = Defenders(1), &standing = Defenders(2);
    for (TGroup* group : {&fallen, &standing}) {
        group->SetName(group == &fallen ? "Town Militia" : "Grenadiers");
        group->SetUnitsFixed(FixedForGood);
        group->Alert();
    }
    ASSERT_EQ(CountMessages(Red, MessageType::GroupUnFixed), 2);
    TBattleEngine::KillGroup(fallen);
    ASSERT_EQ(CountMessages(Red, MessageType::GroupUnFixed), 1);
    EXPECT_TRUE(AnyWhere(*Red.Events, [](const TGameEvent& event) { return event.Name1 == "Grenadiers"; }));
}

TEST_F(Battle, OfALeaderWhoWasAloneOnlyHisFateIsTold) {
    TGroup& alone = Raise("MRV", Field, {"General"});
    alone.UpdateName();
    TUnit& general = *alone.GetUnit(0);
    general.GetLeader()->SetHits(0);
    general.ResolveLeaderFate();
    const int told = Red.Events->Count();
    ASSERT_GT(told, 0);
    TBattleEngine::KillGroup(alone);
    EXPECT_EQ(Red.Events->Count(), told);
    TBattleEngine::KillGroup(Defenders(1));
    EXPECT_EQ(Red.Events->Count(), told + 1);
}

TEST_F(Battle, WhoJoinsAFightIsToldOfOnce) {
    RetreatRule = false;
    TRegionCmns& regions = *GameSim->Regions;
    TGroup *starter = &Attackers(2), *helper = &Attackers(2);
    TGroup &fallen = Defenders(1), &standing = Defenders(1);
    const auto giveTargets = [&](int round) {
        regions.GiveGroupsTargets(Field, WeatherKind::Fair, 1, round, TRegionCmns::FirstCall::No);
    };
    giveTargets(0);
    ASSERT_EQ(CountMessages(Blue, MessageType::JoiningFight), 1);
    if (!helper->Battle.Supporting) std::swap(starter, helper);

    starter->SetTarget(standing);
    helper->SetTarget(fallen);
    Red.KillGroup(fallen, KillWhen::Always);
    giveTargets(1);
    EXPECT_EQ(helper->TargetGroupUID, standing.UID);
    EXPECT_EQ(CountMessages(Blue, MessageType::JoiningFight), 1);
}

TEST_F(Battle, ARoutEndsWithItsBattle) {
    cbtNbRoundsPerDay = 1;
    Attackers(1);
    TGroup& rallied = Defenders(4);
    rallied.Battle.Routed = true;
    ASSERT_TRUE(Fight(Field));
    EXPECT_FALSE(rallied.Battle.Routed);
    EXPECT_FALSE(rallied.IsMoving()) << "it does not run again before the first shot";
}

TEST_F(Battle, WhoFailedToGetAwayIsFoughtAgainTheNextDay) {
    RetreatRule = false;
    Attackers(3);
    TGroup& caught = Defenders(3);
    caught.Battle.RetreatChecked = true;
    caught.Disengage = Blue.UID;
    ASSERT_EQ(caught.GetDisengageState(), DisengageState::FailedToRetreat);
    const int hits = HitsOf(Red);
    ASSERT_TRUE(Fight(Field));
    EXPECT_LT(HitsOf(Red), hits);
}

TEST_F(Battle, WithNoWayOutItFightsOnInDefence) {
    const int island = Rgn("Stormskerry");
    cbtNbRoundsPerDay = 1;
    const TGroup* trapped = nullptr;
    for (int seed = 1; seed <= 20 && Red.Battle.Summary->Own.GroupsCornered == 0; ++seed) { // not all try to leave
        ClearField();
        RandSeed = seed;
        Own("MRV", island);
        Attacking(Army("CDV", island, 6, "LineBrigade", {"General"}));
        trapped = &Attacking(Army("MRV", island, 2, "MrvLineBrigade", {"General"}));
        ASSERT_TRUE(Fight(island));
    }
    EXPECT_GT(Red.Battle.Summary->Own.RetreatDecisions, 0) << "also those made before the first shot";
    EXPECT_GT(Red.Battle.Summary->Own.GroupsCornered, 0);
    EXPECT_EQ(trapped->EndSubSpace, island);
    EXPECT_EQ(trapped->Posture, Posture::Defensive);
    EXPECT_GT(Blue.Battle.Summary->Own.HitsTaken(), 0);
}

TEST_F(Battle, TheSummaryHoldsTheHitsThatWereLost) {
    RetreatRule = false; // no pursuit and no surrender; and no leaders, who fall by dice of their own
    for (int seed = 1; seed <= 20; ++seed) {
        ClearField();
        RandSeed = seed;
        Attacking(Army("CDV", Field, 3, "LineBrigade", {"HeavyCavalryBrigade"}));
        Army("MRV", Field, 2, "MrvLineBrigade", {"MrvCavalryBrigade"});
        const int blueHits = HitsOf(Blue), redHits = HitsOf(Red);
        ASSERT_TRUE(Fight(Field));

        for (const auto& [faction, lost] : {std::pair(&Blue, blueHits - HitsOf(Blue)), {&Red, redHits - HitsOf(Red)}}) {
            const TBattleSummary& summary = *faction->Battle.Summary;
            EXPECT_EQ(summary.Own.HitsTaken(), lost);
            EXPECT_EQ((faction == &Blue ? Red : Blue).Battle.Summary->Enemy.HitsTaken(), lost);
            EXPECT_EQ(summary.Own.MenLost, 50 * lost);
            int logged = 0;
            for (int round = 0; round < cbtNbRoundsPerDay; ++round)
                for (int n = 0; const auto* entry = summary.Log.GetNthRoundEntry(n, round, TRecordSide::Own); ++n)
                    logged += entry->HitsReceived;
            EXPECT_EQ(logged, lost);
        }
    }
}

TEST_F(Battle, WhenAGeneralFallsTheReportStillHasHisTroops) {
    RetreatRule = false;
    TGroup& army = Attacking(Army("CDV", Field, 1, "DivisionStaff", {"Brigadier", "LineBrigade"}));
    const auto unitOf = [&](std::string_view type) {
        return FirstWhere(army.Units, [&](const TUnit* unit) { return unit->UnitType == Id(type); });
    };
    ASSERT_TRUE(unitOf("uniDivisionStaff")->Combine(std::vector{unitOf("uniBrigadier"), unitOf("uniLineBrigade")}));
    Defenders(1);
    FixDice(100); // nobody hits
    ASSERT_TRUE(Fight(Field));
    SetLoadedDice(nullptr);

    ASSERT_EQ(CountMessages(Blue, MessageType::LeaderLostBatl1), 1);
    const auto* told = FirstWhere(
        *Blue.Events, [](const TGameEvent* message) { return message->SubType == MessageType::LeaderLostBatl1; });
    EXPECT_EQ(told->Body, "strForceLeaderlessPage");
    EXPECT_EQ(told->Name2, army.GetName());
    EXPECT_EQ(Blue.Battle.Summary->Log.GetNthRoundEntry(0, 0, TRecordSide::Own)->HitsReceived, 0);
}

TEST_F(Battle, ControlPassesFromOneSideToTheOther) {
    const TRegion &ours = Blue.Regions->At(Field), &theirs = Red.Regions->At(Field);
    ASSERT_EQ(theirs.Control, 100);
    for (const auto& [where, gained] :
         {std::pair{InStructure::No, ctlContested}, {InStructure::No, 1}, {InStructure::Yes, 3}}) {
        const int before = ours.Control;
        Engine.ChangeRegionControl(Field, Blue, Red, where);
        EXPECT_EQ(ours.Control, before + gained);
        EXPECT_EQ(theirs.Control, 100 - ours.Control);
    }
}

TEST_F(Battle, TheWinnerTakesControlAndBothAreTold) {
    RetreatRule = false;
    const int men = Attackers(6, "Marshal").GetMenCount();
    Army("MRV", Field, 1, "MrvMilitia");
    ASSERT_TRUE(Fight(Field));

    EXPECT_THAT(Involved, testing::UnorderedElementsAre(&Blue, &Red));
    EXPECT_EQ(CountMessages(Blue, MessageType::BattleWon), 1);
    EXPECT_EQ(CountMessages(Red, MessageType::BattleLost), 1);
    EXPECT_NE(Red.Events->Get(Red.Events->Count() - 1)->SubType, MessageType::BattleLost)
        << "what it cost him is read after it";
    EXPECT_GE(Blue.Regions->At(Field).Control, 50);
    EXPECT_LE(Red.Regions->At(Field).Control, 50);

    const std::string text = Blue.Battle.Summary->GetText();
    EXPECT_TRUE(
        std::any_of(Blue.Events->begin(), Blue.Events->end(), [&](auto* event) { return event->Detail == text; }));
    TBattleSummary read;
    ASSERT_TRUE(read.UnSerialize(text));
    EXPECT_EQ(read.Result, BattleResult::Won);
    EXPECT_EQ(read.Enemy.FactionDefUID, Red.DefUID);
    EXPECT_EQ(read.Own.StartElements.Total(), 24);
    EXPECT_EQ(read.Own.StartLeaders, std::vector{Id("mdlMarshal")});
    EXPECT_EQ(read.Own.StartMen, men);
}

TEST_F(Battle, OneThatAFaultBreaksOffIsClosedLikeAnyOther) {
    ExpectLog("Exception caught: a broken die");
    RetreatRule = false;
    Attackers(3);
    Defenders(3);
    static int rounds;
    rounds = 0;
    SetLoadedDice([](int sides) {
        // Each round begins with one of 1000 for the fields.
        if (sides == 1000 && ++rounds == 2) throw std::runtime_error("a broken die");
        return 1 + Random(sides);
    });
    EXPECT_TRUE(Fight(Field)) << "the turn goes on";
    SetLoadedDice(nullptr);
    EXPECT_EQ(rounds, 2);
    EXPECT_THAT(Involved, testing::UnorderedElementsAre(&Blue, &Red));
    for (const TFaction* side : {&Blue, &Red})
        EXPECT_EQ(CountMessages(*side, MessageType::BattleWon) + CountMessages(*side, MessageType::BattleLost) +
                      CountMessages(*side, MessageType::BattleDraw),
                  1);
}

TEST_F(Battle, NumbersAloneMakeNoVictoryOfABloodyRepulse) {
    RetreatRule = false;
    int repulses = 0;
    ForEachSeed(40, [&] {
        Attackers(8);
        Army("MRV", Field, 2, "MrvRepeaterBrigade", {"MrvGuardBrigade", "General"}).SetEntrenchment(6);
        ASSERT_TRUE(Fight(Field));
        const TBattleSummary& summary = *Blue.Battle.Summary;
        if (summary.Own.HitsTaken() <= 2 * summary.Enemy.HitsTaken()) return;
        ++repulses;
        EXPECT_NE(Blue.Battle.Result, BattleResult::Won);
    });
    EXPECT_GT(repulses, 0);
}

TEST_F(Battle, ShipsInPortAndAGarrisonThatNobodyStormsDecideNoBattleOnLand) {
    Build("MRV", Field, "Fort", 2);
    const std::vector<TFaction*> sides{&Blue, &Red};
    for (const bool ships : {true, false}) {
        ClearField();
        Attackers(3);
        Defenders(2);
        if (ships)
            Army("MRV", Field, 6, "MrvFrigates");
        else
            Defenders(6).SetInStructure(true);
        for (TFaction* side : sides) Engine.OpenRecord(*side, Field);
        Engine.ConcludeBattle(Field, 0, 1, sides);
        EXPECT_EQ(Blue.Battle.Result, BattleResult::Won) << "ships: " << ships;
        EXPECT_EQ(Blue.Battle.Summary->Enemy.StartTotals, Red.Battle.Summary->Own.StartTotals) << "ships: " << ships;
    }
}

TEST_F(Battle, WhoFightsTheSameEnemySharesTheVictoryAndItsReport) {
    RetreatRule = false;
    DeclareWar("CDV", "STU");
    TFaction& other = Nation("STU");
    Attacking(Army("MRV", Field, 4, "MrvLineBrigade", {"General"}));
    Attacking(Army("STU", Field, 4, "LineBrigade", {"General"}));
    Army("CDV", Field, 1, "LineBrigade");
    ASSERT_FALSE(Red.IsAllyOf(other));
    ASSERT_TRUE(Fight(Field));

    for (const TFaction* victor : {&Red, &other}) {
        EXPECT_EQ(victor->Battle.Result, BattleResult::Won);
        EXPECT_EQ(victor->Battle.Summary->Log.CountRoundEntries(0, TRecordSide::Enemy), 1);
    }
    EXPECT_EQ(Blue.Battle.Result, BattleResult::Lost);
    EXPECT_EQ(Blue.Battle.Summary->Enemy.StartElements.Total(),
              Red.Battle.Summary->Own.StartElements.Total() + other.Battle.Summary->Own.StartElements.Total());
    EXPECT_EQ(CountMessages(Blue, MessageType::StartingFight), 1);
}

TEST_F(Battle, WhoMeetsWhomIsToldBeforeWhoWonAndAlsoWithoutAFight) {
    DelayedCommit = 3;
    int meetingsWithoutFight = 0;
    ForEachSeed(40, [&] {
        Own("CDV", Rgn("Dustmarket")); // the defender has nowhere to go
        Attackers(4, "Brigadier");
        Defenders(1);
        ASSERT_TRUE(Fight(Field));
        if (Engine.Battle.Fought)
            EXPECT_NE(Red.Events->Get(Red.Events->Count() - 1)->SubType, MessageType::StartingFight);
        else
            meetingsWithoutFight += CountMessages(Red, MessageType::StartingFight);
    });
    EXPECT_GT(meetingsWithoutFight, 0);
}

TEST_F(Battle, AnotherWarInTheSameRegionIsNotInTheReport) {
    RetreatRule = false;
    DeclareWar("STU", "ORM");
    Attacking(Army("MRV", Field, 2, "MrvLineBrigade"));
    Army("CDV", Field, 1, "LineBrigade");
    Attacking(Army("STU", Field, 2, "StuLineBrigade"));
    Army("ORM", Field, 1, "OrmLineBrigade");
    ASSERT_TRUE(Fight(Field));

    const TBattleLog& log = Blue.Battle.Summary->Log;
    EXPECT_EQ(log.CountRoundEntries(0, TRecordSide::Own), 1);
    EXPECT_EQ(log.CountRoundEntries(0, TRecordSide::Enemy), 2);
}

TEST_F(Battle, ASurpriseThatIsTooWeakToHelpIsNotInTheReport) {
    RetreatRule = false;
    struct {
        int Surprise;
        bool Ambush, Told;
    } cases[] = {{1, false, false}, {1000, false, true}, {1, true, false}, {1000, true, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Surprise, " in ambush: ", c.Ambush));
        ClearField();
        TGroup &attackers = Attackers(2), &defenders = Defenders(2);
        TGroup& hidden = c.Ambush ? defenders : attackers;
        hidden.Battle.Surprise = c.Surprise;
        if (c.Ambush) hidden.SetSpecOrder(SpecialOrder::Ambush, true);
        ASSERT_TRUE(Fight(Field));
        const TFaction &own = c.Ambush ? Red : Blue, &enemy = c.Ambush ? Blue : Red;
        for (const TSideSummary* side : {&own.Battle.Summary->Own, &enemy.Battle.Summary->Enemy})
            EXPECT_EQ(side->MeanHideValue, c.Told ? c.Surprise : 0);
    }
}

TEST_F(Battle, APassiveSideGetsAFreshSummary) {
    RetreatRule = false;
    Red.Battle.Summary->Own.FireHitsTaken = 1000; // of some earlier battle
    Attackers(2);
    Defenders(2).SetPosture(Posture::Passive);
    ASSERT_TRUE(Fight(Field));
    EXPECT_EQ(Red.Battle.Summary->Own.FireHitsTaken, Blue.Battle.Summary->Enemy.FireHitsTaken);
}

/// In some of these battles the attackers turn to the bystanders only after they have taken the wagons.
TEST_F(Battle, WhoIsAttackedInALaterRoundGetsAFreshSummaryToo) {
    RetreatRule = false;
    DeclareWar("CDV", "STU");
    const auto firstRoundOf = [](const TFaction& faction) {
        int round = 0;
        while (round < cbtNbRoundsPerDay && faction.Battle.Summary->Log.CountRoundEntries(round, TRecordSide::Own) == 0)
            ++round;
        return round;
    };
    int attackedLater = 0;
    for (int seed = 1; seed <= 8; ++seed) {
        SCOPED_TRACE(seed);
        ClearField();
        RandSeed = seed;
        Red.Battle.Summary->Own.FireHitsTaken = 1000; // of some earlier battle
        Attackers(3);
        Army("STU", Field, 1, "SupplyTrain");
        Army("MRV", Field, 2, "MrvLineBrigade").SetPosture(Posture::Passive); // leaders fall by dice of their own
        const int hits = HitsOf(Red);
        ASSERT_TRUE(Fight(Field));
        EXPECT_EQ(Red.Battle.Summary->Own.HitsTaken(), hits - HitsOf(Red));
        attackedLater += firstRoundOf(Red) > firstRoundOf(Blue);
    }
    EXPECT_GT(attackedLater, 0);
}

TEST_F(Battle, BothFleetsReportWhoHadTheWind) {
    const int sea = Rgn("MiddleOcean");
    Attacking(Army("CDV", sea, 2, "Frigates", {"Commodore"}));
    Army("MRV", sea, 2, "MrvFrigates", {"Commodore"});
    ASSERT_TRUE(Fight(sea));
    const TBattleSummary &blue = *Blue.Battle.Summary, &red = *Red.Battle.Summary;
    EXPECT_GT(blue.Own.MeanNavalPosition, 0);
    EXPECT_GT(red.Own.MeanNavalPosition, 0);
    EXPECT_EQ(blue.Enemy.MeanNavalPosition, red.Own.MeanNavalPosition);
}

TEST_F(Battle, UnescortedWagonsAreCaptured) {
    RetreatRule = false;
    Attackers(2);
    Army("MRV", Field, 1, "MrvSupplyTrain").UpdateName();
    FixDice(50);
    ASSERT_TRUE(Fight(Field));
    EXPECT_TRUE(Red.Groups.IsEmpty());
    EXPECT_EQ(CountMessages(Red, MessageType::Surrender), 1);
    EXPECT_EQ(CountMessages(Red, "strForceDestroyed"), 0) << "that tells of its end";
    EXPECT_EQ(Blue.CountElementsOfFamilies(TFamilySet().set(Family::Supply)), 4);
    const TUnit& prize = *Blue.Groups[Blue.Groups.Count() - 1]->GetUnit(0);
    EXPECT_NE(prize.GetDisplayName(), prize.Name) << "it is known for what it is";
    const TBattleSummary& summary = *Blue.Battle.Summary;
    EXPECT_EQ(summary.Own.ElementsCaptured, 4);
    const TBattleLogUnitInfo& train = *summary.Log.GetNthRoundEntry(0, 0, TRecordSide::Enemy);
    EXPECT_EQ(train.HitsReceived, train.Start.Hits) << "what was captured is lost, in every figure of the report";
    EXPECT_GE(summary.Enemy.LossTotals.Men, summary.Enemy.StartTotals.Men);
    EXPECT_EQ(summary.Enemy.MenLost, summary.Enemy.LossTotals.Men);
}

TEST_F(Battle, OnlyWhatFitsTheFrontageFights) {
    TGroup& host = Attackers(40);
    Defenders(1);
    const TListGroups engaged{&host};
    const TTerrainDef& terrain = Engine.GetBattleTerrain(GameSim->Regions->GetItem(Field), engaged);
    const TRoundList list =
        Engine.GetRoundSubList({&Blue}, Engine.CollectSubUnits(engaged, 1), terrain, Field, 1, 0, 1);

    EXPECT_GT(CountOf(list.Elements), 10);
    EXPECT_LT(CountOf(list.Elements), 160);
    EXPECT_EQ(std::set(list.Elements.begin(), list.Elements.end()).size(), list.Elements.size());
    for (const TSUBattleInfos& values : list.Values)
        EXPECT_THAT(values.Initiative, testing::AllOf(testing::Ge(3), testing::Le(15)));
}

/// The widths are those of the ground's hint.
TEST_F(Battle, AsManyFightAsFitIntoTheWidthsOfTheGround) {
    TGroup& army = Attackers(40);
    const TListGroups engaged{&army};
    for (const std::string_view ground : {"Fort", "Hills", "MinorRiverCrossing"}) {
        const TTerrainDef& terrain = *TerrainDefs.Get(Id(Concat("ter", ground)));
        army.Battle.Terrain = terrain.UID;
        const double room = army.GetAverageLocalDayCost(TroopRole::NonSupport, terrain.UID);
        const auto expectWidth = [&](int posture, int width) {
            army.Posture = posture;
            const TRoundList list =
                Engine.GetRoundSubList({&Blue}, Engine.CollectSubUnits(engaged, 1), terrain, Field, 1, 0, 1);
            const auto line = std::ranges::count_if(list.Elements, [](auto* element) { return !element->IsSupport(); });
            EXPECT_NEAR(line, width / room, 0.15 * width / room) << ground << ", posture " << posture;
        };
        expectWidth(Posture::Offensive, terrain.GetCombatQuotaCost(WeatherKind::Fair));
        expectWidth(Posture::Defensive, terrain.GetCombatQuota(WeatherKind::Fair));
    }
}

TEST_F(Battle, AnAttackLetsItsEventsRun) {
    Red.Military.OnAttackRecords = {Concat(Id("areaMervanth")), "Invasion", Concat(Id("areaCaldrevin")), "Elsewhere"};
    Red.TriggerRulesOnAttack(Field);
    ASSERT_TRUE(GameSim->EventStates->FindByName("Invasion"));
    EXPECT_EQ(GameSim->EventStates->FindByName("Invasion")->MaxOccurs, 1);
    EXPECT_FALSE(GameSim->EventStates->FindByName("Elsewhere"));
    Attackers(2);
    Defenders(2);
    ASSERT_TRUE(Fight(Field));
    EXPECT_EQ(GameSim->EventStates->FindByName("Invasion")->MaxOccurs, 2);
}

/// The same forces and seed, once unseen and once before a player who chooses plans that change nothing.
TEST_F(Battle, WatchingChangesNothing) {
    struct TViewer : TDisplay {
        int Frames = 0, PlannerWaits = 0, GaugeFrames = 0;
        bool PlannerOpen = false;

        bool IsPresent() const override { return true; }
        bool IsStateOpen(int state) const override { return state == ScreenState::BattlePlanner && PlannerOpen; }
        void OpenBattlePlanner(int, int) override { PlannerOpen = true; }
        void ProcessMessages() override { PlannerOpen = ++PlannerWaits < 3; }
        void ShowFrames(int) override { RenderFrame(); }
        void RenderFrame() override {
            ++Frames;
            EXPECT_GT(GameSim->Host->BusyDepth, 0);
            const TCombatGaugeInfos::TTexts& texts = GameSim->BattleDisplay.CurrentTexts;
            for (const std::string& text : texts) EXPECT_FALSE(text.starts_with("Round 0")) << text;
            if (!texts.front().empty()) EXPECT_EQ(std::set(texts.begin(), texts.end()).size(), texts.size());
            GaugeFrames += GameSim->BattleDisplay.DisplayedRegion != NoUID && GameSim->BattleDisplay.Enemy.Strength > 0;
        }
    } viewer;
    RetreatRule = false; // or there may be nothing to watch
    for (TFaction* faction : *GameSim->Factions)
        faction->AILevel = faction == &Blue ? PlayedBy::Human : PlayedBy::EasyAI;
    const auto fight = [&] {
        ClearField();
        RandSeed = 5;
        Attackers(3, "Marshal");
        Defenders(3);
        EXPECT_TRUE(Fight(Field));
        return std::tuple(HitsOf(Blue), HitsOf(Red), RandSeed);
    };

    fight(); // the first battle leaves its traces in the land
    const auto unseen = fight();
    SetDisplay(&viewer);
    EXPECT_EQ(fight(), unseen);
    EXPECT_EQ(viewer.PlannerWaits, 3);
    ClearField(); // a lone general is no battle to be planned
    Attackers(3, "Marshal");
    Army("MRV", Field, 1, "General");
    EXPECT_TRUE(Fight(Field));
    ClearField(); // nor is a battle that others fight beside his camp his own
    DeclareWar("STU", "MRV");
    Army("CDV", Field, 3, "LineBrigade", {"Marshal"});
    Attacking(Army("STU", Field, 3, "LineBrigade", {"General"}));
    Defenders(3);
    EXPECT_TRUE(Fight(Field));
    EXPECT_TRUE(Engine.Battle.Fought);
    SetDisplay(nullptr);
    EXPECT_EQ(viewer.PlannerWaits, 3);
    EXPECT_GT(viewer.GaugeFrames, 0);
    EXPECT_THAT(GameSim->BattleDisplay.CurrentTexts[0], testing::StartsWith("Round "));
    EXPECT_EQ(GameSim->Host->BusyDepth, 0);
    EXPECT_EQ(GameSim->BattleDisplay.DisplayedRegion, NoUID);
}

TEST_F(Battle, IsShownAsLongAsThePlayerWants) {
    struct TClock : TDisplay {
        int Frames = 0, Sounds = 0;
        bool IsPresent() const override { return true; }
        void ShowFrames(int count) override { Frames += count; }
        void PlayBattleNoise(BattleNoise, int) override { ++Sounds; }
    };
    RetreatRule = false;
    std::vector<int> frames;
    for (const int step : {0, 1, 2, 3}) {
        HostScaleDelay = step;
        ClearField();
        RandSeed = 5;
        Attackers(8);
        Defenders(8);
        TClock clock;
        SetDisplay(&clock);
        EXPECT_TRUE(Fight(Field));
        SetDisplay(nullptr);
        frames.push_back(clock.Frames);
        EXPECT_EQ(clock.Sounds > 0, step > 0) << "all at once when nothing is shown";
    }
    EXPECT_EQ(frames[0], 0);
    for (const int step : {1, 2, 3}) EXPECT_NEAR(frames[step], step * frames[1], frames[1] / 4) << step;
}

TEST_F(Battle, BattlesOfOddForcesAlwaysEnd) {
    DeclareWar("STU", "MRV");
    DeclareWar("STU", "CDV");
    Build("MRV", Field, "Fort", 1);
    const std::vector<std::string_view> land = {"LineBrigade",    "MixedBrigade", "GuardBrigade", "HeavyCavalryBrigade",
                                                "CavalryBrigade", "Skirmishers",  "FieldBattery", "SupplyTrain",
                                                "ArmyStaff",      "Thornevale",   "Brigadier",    "Teyalo",
                                                "BomberWing",     "FighterWing",  "Engineers",    "LineRegiment"};
    const std::vector<std::string_view> naval = {"Frigates", "Ironclad", "Transports", "Submarine", "Admiral"};

    for (int seed = 1; seed <= 400; ++seed) {
        SCOPED_TRACE(seed);
        ClearField();
        RandSeed = seed;
        const bool atSea = Dice(4) == 1, frail = Dice(3) == 1;
        const int region = atSea ? Rgn("MiddleOcean") : Field;
        const auto anyUnit = [&] { return atSea ? naval[Random(CountOf(naval))] : land[Random(CountOf(land))]; };
        FullDebug = Dice(8) == 1;
        cbtMinToHit = frail ? 100 : 10;
        Engine.Plans.Clear();
        for (int round = 0; round < 3 && seed % 3 == 0; ++round) {
            Engine.Plans.AddPlanA(Random(8));
            Engine.Plans.AddPlanB(Random(8));
        }

        for (const char* tag : {"CDV", "MRV", "STU", "CDV", "MRV"}) {
            if (Dice(5) == 1) continue;
            TGroup& group = Army(tag, region, 1, anyUnit());
            for (int more = Random(4); more > 0; --more) group.CreateUnit(Id(Concat("uni", anyUnit())))->Reinforce();
            group.Update(UpdateLevel::Full);
            group.SetPosture(std::max(0, Random(4) - 1));
            group.SetEntrenchment(Random(3));
            if (!atSea && group.GetFaction() == &Red) group.SetInStructure(Dice(3) == 1);
            if (!atSea && group.Posture == Posture::Offensive && Dice(2) == 1)
                group.SpecOrders.push_back(SpecialOrder::Assault);
            if (frail)
                for (TUnit* unit : group.Units) unit->SetHitsAll(1);
        }

        ASSERT_TRUE(Fight(region));
        for (const TGroup* group : GameSim->Regions->GetItem(region).Groups) {
            EXPECT_FALSE(group->Killed || group->IsEmpty());
            for (const TSubUnit* element : group->Elements())
                EXPECT_FALSE(element->IsDestroyed()) << element->GetName();
        }
    }
}

} // namespace
