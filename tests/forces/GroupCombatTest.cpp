// Damage, battle abilities, bombardment, routs and retreats of groups.
#include "Troops.h"

namespace {

class GroupCombat : public Troops {
protected:
    /// An enemy brigade that attacks the group in its region.
    static TGroup& Attack(TGroup& group) {
        DeclareWar("STU", "CDV");
        TGroup& enemy = Raise("STU", group.StartSubSpace, {"LineBrigade"});
        enemy.Posture = Posture::Offensive;
        enemy.SetTarget(group);
        group.SetTarget(enemy);
        return enemy;
    }
};

TEST_F(GroupCombat, HitsFallOnTheLineFirstAndTheRestAreGivenBack) {
    TGroup& army = Army({"LineRegiment", "FieldBattery"});
    TDamageRecord some{.Hits = 7, .HitsPerPick = 2};
    EXPECT_FALSE(army.MakeDamage(some));
    EXPECT_EQ(UnitOf(army, "LineRegiment").GetTotalHits(), 13);
    EXPECT_EQ(some.Losses, 7);
    EXPECT_EQ(some.Hits, 0);

    TDamageRecord all{.Hits = 30};
    EXPECT_TRUE(army.MakeDamage(all));
    EXPECT_EQ(all.Losses, 13 + 6);
    EXPECT_EQ(all.Hits, 11);
    EXPECT_EQ(Nation("CDV").Losses.Cause, LossCause::NotRecorded);
}

TEST_F(GroupCombat, DamageEndsWhenNoUnitCanBePicked) {
    TGroup& army = Army({"LineRegiment"});
    army.GetUnit(0)->GetSubUnit(0)->Hits = 0;
    ExpectLog("No unit picked");
    TDamageRecord order{.Hits = 3};
    EXPECT_FALSE(army.MakeDamage(order));
    EXPECT_EQ(order.Hits, 3);
}

TEST_F(GroupCombat, LeadersWhoAreSparedGoWithTheirDestroyedGroup) {
    TGroup& staff = Army({"General"});
    const int uid = staff.UID;
    TDamageRecord order{.Hits = 1, .SpareLoneLeaders = true};
    EXPECT_TRUE(Nation("CDV").DamageGroup(staff, order));
    EXPECT_EQ(Nation("CDV").GetGroupByUID(uid), nullptr);
}

TEST_F(GroupCombat, WagonsAbsorbTheWeatherWhileTheirSupplyLasts) {
    rulCohesion = false;
    TGroup& army = Army({"LineRegiment", "SupplyTrain"});
    TUnit& train = UnitOf(army, "SupplyTrain");
    train.RemoveSupplies(SupplyType::General, train.GetTotalCurrentSupplies(SupplyType::General) - 12);
    TDamageRecord order{.Hits = 5, .Attrition = true};
    army.MakeDamage(order);
    EXPECT_EQ(order.Losses, 3);
    EXPECT_EQ(train.GetTotalCurrentSupplies(SupplyType::General), 2);
}

TEST_F(GroupCombat, AFallenLeaderLeavesHisRegimentsBehind) {
    Nation("CDV").Slots[Slot::CombiUnitsMax] = "9|9|9";
    TGroup& army = Army({"General", "LineBrigade"});
    UnitOf(army, "LineBrigade").CombineWith(UnitOf(army, "General"), RecordEntries::Yes, SkipCombineTest::Yes);
    LoadDice(1);
    EXPECT_THAT(army.CheckLeaderLosses(), testing::ElementsAre(Id("mdlGeneral")));
    EXPECT_EQ(army.GetCommander(), nullptr);
    EXPECT_EQ(army.GetSubUnitCount(), 4);
    EXPECT_THAT(Army({"General"}).CheckLeaderLosses(), testing::IsEmpty());
}

TEST_F(GroupCombat, BattleAbilitiesReachOnlyThoseTheyAreFor) {
    Teach(EditModel("General"), Appliance::Leader, AbilityKind::Battle, {110, 0, 1, 0, 0, 0, 0, -1, -1}, 3);
    Teach(EditModel("Militia"), Appliance::Unit, AbilityKind::Battle, {150, 0, 0, 0, 0, 0, 0, -1, -1});
    Teach(Foot, Appliance::Group, AbilityKind::Battle, {0, 120, 0, 0, 0, 0, 0, -1, -1, 1}); // needs trenches
    TGroup& army = Army({"General", "LineBrigade", "Militia"});
    army.CollectBattleAbilities();
    const auto bonusOf = [&](const char* unit) {
        return army.GetBattleBonuses(NoUID, *UnitOf(army, unit).GetSubUnit(0));
    };

    EXPECT_EQ(bonusOf("LineBrigade").Off, 132);
    EXPECT_EQ(bonusOf("LineBrigade").Init, 2);
    EXPECT_EQ(bonusOf("Militia").Off, 198);
    EXPECT_EQ(bonusOf("Militia").Def, 100);
    army.Entrenchment = 1;
    EXPECT_EQ(bonusOf("Militia").Def, 120) << "once, though four regiments have it";
}

TEST_F(GroupCombat, GunsBombardOnlyFromPreparedPositions) {
    TModel& guns = EditModel("FieldArtillery");
    guns.DefFire = 20;
    guns.ROF = 2;
    guns.TQ = 7;
    bmbHitCoeffLand = 50;
    LoadDice(100);
    TGroup& battery = Army({"FieldBattery", "LineBrigade"});
    const TBombardment fire{.Range = 5, .UseAmmo = true};
    EXPECT_EQ(battery.GetDamageCapabilityAtRange(fire), 0);

    battery.Entrenchment = 2;
    EXPECT_EQ(battery.GetDamageCapabilityAtRange(fire), 26) << "40, a tenth more for quality and each level: 53; half";
    TSubUnit& crew = *UnitOf(battery, "FieldBattery").GetSubUnit(0);
    EXPECT_EQ(crew.SupplyAmmo, 6 - 2);
    crew.SupplyAmmo = 0;
    crew.Battle.AmmoSpent = false;
    EXPECT_EQ(battery.GetDamageCapabilityAtRange(fire), 13);
}

TEST_F(GroupCombat, AShipFiresOffWhatItHasWithHalfTheEffect) {
    TModel& ship = EditModel("Frigate");
    ship.DefFire = 50;
    ship.ROF = 2;
    ship.AmmoUsage = 4;
    ship.AmmoStore = 16;
    bmbMaxHitsDoneByNav = 1000;
    LoadDice(100);
    TGroup& fleet = Raise("CDV", Rgn("UpperGulf"), {"Frigates"});
    const auto bombard = [&](int shots) {
        for (TSubUnit* element : fleet.Elements()) element->SupplyAmmo = shots;
        return fleet.GetDamageCapabilityAtRange({.Range = 1, .UseAmmo = true});
    };
    const int full = bombard(16);
    EXPECT_EQ(bombard(3), full / 2);
    EXPECT_EQ(fleet.GetUnit(0)->GetSubUnit(0)->SupplyAmmo, 0);
}

TEST_F(GroupCombat, RoutsByItsBrokenShareAndItsCommander) {
    struct {
        int Broken, Roll;
        bool Holds;
    } cases[] = {{1, 10, true}, {2, 5, true}, {2, 6, false}, {3, 1, false}}; // of 4; the general's rating is 2
    for (const auto& c : cases) {
        TGroup& army = Army({"General", "LineRegiment", "LineRegiment", "LineRegiment", "LineRegiment"});
        for (int unit = 1; unit <= c.Broken; ++unit) army.GetUnit(unit)->GetSubUnit(0)->Battle.BattleOut = true;
        LoadDice(c.Roll);
        EXPECT_EQ(army.KeepsFighting(), c.Holds) << c.Broken << " broken, roll " << c.Roll;
    }
}

TEST_F(GroupCombat, TheRetreatChanceAddsUp) {
    rulROE = false;
    cbtRetreatMax = 95;
    TGroup& army = Army({"LineBrigade"});
    // Evasion 4 and 3 for being small, counted twice; 20 for needing little command.
    EXPECT_EQ(army.GetRetreatChance(0, WeatherKind::Fair), 10 + 14 + 20 + 15);
    EXPECT_EQ(army.GetRetreatChance(1, WeatherKind::Fair), 10 + 20 + 14 + 20);
    EXPECT_EQ(army.GetRetreatChance(4, WeatherKind::Fair), 95);
    GameSim->NoRetreatRound = 1;
    EXPECT_EQ(army.GetRetreatChance(1, WeatherKind::Fair), 0);

    const TGroup& general = Army({"General"});
    EXPECT_EQ(general.GetEvasionValue(), std::numeric_limits<int>::max());
    EXPECT_EQ(general.GetRetreatChance(2, WeatherKind::Fair), 95) << "the best evaders do not overflow";
}

TEST_F(GroupCombat, AFailedRetreatDisengagesAndASuccessfulOneIsPursued) {
    TGroup& army = Army({"LineBrigade"});
    TGroup& enemy = Attack(army);
    LoadDice(100);
    army.CheckRetreat(int(TCombatStance::Retreat), 1, 0, WeatherKind::Fair);
    EXPECT_EQ(army.GetDisengageState(), DisengageState::FailedToRetreat);

    cbtRetreatCoeffBaseSize = 4;
    army.Battle.Routed = true;
    army.CheckRetreat(int(TCombatStance::Retreat), 2, 0, WeatherKind::Fair);
    EXPECT_EQ(army.GetDisengageState(), DisengageState::Retreated);
    EXPECT_EQ(enemy.TargetGroupUID, NoUID);
    // Each of four pursuers: 2 x 15 x 25/30 x 4% = 1. Routed x 2.5, halved, and 10 for each round.
    EXPECT_EQ(army.Battle.RetreatHits, 25);

    army.CancelMove();
    EXPECT_EQ(army.GetDisengageState(), DisengageState::NotChecked) << "who stays can be attacked again";
}

TEST_F(GroupCombat, RetreatsWhereItCameFromOrStandsWhenCornered) {
    Own("CDV", Rgn("Oakmantle"));
    TGroup& army = Army({"LineBrigade"});
    Attack(army);
    EXPECT_EQ(army.MakeRetreat(int(TCombatStance::Retreat)), Next) << "the prairie is nearer than the forest";
    EXPECT_EQ(army.Posture, Posture::Passive);
    EXPECT_EQ(army.GetMaxUnitDaysSpent(), DaysPerTurn / 2);

    TGroup& second = Army({"LineBrigade"});
    second.PrevSubSpace = Rgn("Oakmantle");
    EXPECT_EQ(second.MakeRetreat(int(TCombatStance::Retreat)), Rgn("Oakmantle"));

    for (int region : {Next, Rgn("Oakmantle")}) Own("STU", region);
    TGroup& cornered = Army({"LineBrigade"});
    EXPECT_EQ(cornered.MakeRetreat(int(TCombatStance::Retreat)), NoUID);
    EXPECT_EQ(cornered.Posture, Posture::Defensive);

    Build("CDV", Home, "City");
    for (const bool ordered : {false, true}) {
        cornered.SetSpecOrder(SpecialOrder::EnterStructure, ordered);
        EXPECT_EQ(cornered.MakeRetreat(int(TCombatStance::Retreat)), NoUID);
        EXPECT_EQ(cornered.IsSheltered(), ordered);
    }
}

TEST_F(GroupCombat, WhoLeavesABattleHidesAsHeThenDoesWhoeverHasLookedAtHimBefore) {
    Foot.HideValue = 5;
    Build("CDV", Home, "City");
    constexpr int beforeATown = 2, passive = 5 + 1;
    const auto look = [](const TGroup& group) { return group.GetHideValue(WeatherKind::Fair); };

    TGroup& beaten = Army({"LineBrigade"});
    TGroup& enemy = Attack(beaten);
    ASSERT_EQ(look(beaten), beforeATown);
    ASSERT_EQ(beaten.MakeRetreat(int(TCombatStance::Retreat)), Next);
    EXPECT_EQ(look(beaten), passive);

    for (const bool isCornered : {true, false}) {
        TGroup& staying = Army({"LineBrigade"});
        staying.SetPosture(Posture::Passive);
        Own("STU", Next);
        if (!isCornered) enemy.SetPosture(Posture::Defensive);
        ASSERT_EQ(look(staying), passive);
        ASSERT_EQ(staying.MakeRetreat(int(TCombatStance::Retreat)), NoUID);
        EXPECT_EQ(look(staying), beforeATown) << isCornered;
    }
}

TEST_F(GroupCombat, ATownThatIsBuiltOrLostChangesAtOnceHowWellAForceHides) {
    Foot.HideValue = 5;
    const TGroup& army = Army({"LineBrigade"});
    const int inTheOpen = army.GetHideValue(WeatherKind::Fair);
    ASSERT_GT(inTheOpen, 2);
    TStructure& town = Build("CDV", Home, "City");
    EXPECT_EQ(army.GetHideValue(WeatherKind::Fair), 2);
    Nation("CDV").Regions->At(Home).RemoveStructure(town);
    EXPECT_EQ(army.GetHideValue(WeatherKind::Fair), inTheOpen);
}

TEST_F(GroupCombat, WhoHasToRetreatIsToldWhomHeWillNotJoin) {
    TGroup &friendly = Raise("CDV", Next, {"LineBrigade"}), &army = Army({"LineBrigade"});
    Attack(army);
    army.InterceptFactionUID = friendly.FactionUID;
    army.InterceptUnitUID = friendly.GetUnit(0)->UID;
    army.MakeRetreat(int(TCombatStance::Retreat));
    EXPECT_FALSE(army.HasInterceptTarget());
    EXPECT_EQ(CountMessages(Nation("CDV"), "strRetreatsFromFriend"), 1);
}

TEST_F(GroupCombat, ARetreatLeavesFixedGunsBehind) {
    TGroup& army = Army({"LineBrigade", "CoastalBattery"});
    Attack(army);
    EXPECT_EQ(army.MakeRetreat(int(TCombatStance::Retreat)), Next);
    EXPECT_EQ(army.Count(), 1);
    EXPECT_EQ(Nation("CDV").Groups.Count(), 2);
}

TEST_F(GroupCombat, AnAssaultNeedsABreachAndCohesion) {
    rulBreachForAssault = 1;
    TStructure& fort = Build("STU", Next, "Fort");
    TGroup& army = Army({"LineBrigade"});
    const auto check = [&] {
        army.SetSpecOrder(SpecialOrder::Assault, true);
        return army.CheckAssaultOrder(Next);
    };
    EXPECT_EQ(check(), AssaultCheck::NoBreach);
    EXPECT_FALSE(army.HasSpecOrder(SpecialOrder::Assault));
    fort.Breaches = 1;
    EXPECT_EQ(check(), AssaultCheck::GoesOn);
    army.AddCohesion(-51);
    EXPECT_EQ(check(), AssaultCheck::LowCohesion);
}

} // namespace
