// Single exchanges with given dice, against numbers worked out by hand.
#include "combat/plans/UBattlePlanDef.h"
#include "factions/UFactionHistory.h"
#include "forces/definitions/UModel.h"
#include "rules/UTerrainDef.h"
#include "support/world/Battlefield.h"

#include <functional>

namespace {

/// A Blue line regiment (fire 10 and 16, quality 7, assault 8, 20 hits) attacks a Red one on featureless ground.
class Exchange : public Battlefield {
protected:
    Exchange() { Muster(); }

    void Muster(std::string_view blue = "LineRegiment", std::string_view red = "LineRegiment", int region = NoUID) {
        ClearField();
        for (int terrain : {int(Terrain::Clear), int(Terrain::MinorRiverCrossing), TerrainDefs.Fort->UID}) {
            TTerrainDef::TRow& row = Ground(terrain);
            row.ATKFire.fill(100);
            row.DEFFire.fill(100);
            row.ATKProt = row.DEFProt = row.ATKTQ = row.DEFTQ = {};
        }
        Engine.Plans.Clear();
        GameSim->BattleTextEvents.Clear();
        Firers = &Attacking(Army("CDV", region == NoUID ? Field : region, 1, blue));
        Receivers = &Army("MRV", region == NoUID ? Field : region, 1, red);
        Firer = *Firers->Elements().begin();
        Receiver = *Receivers->Elements().begin();
        Setting = {.Range = 1, .Terrain = TerrainDefs.Get(Terrain::Clear)};
    }

    static TTerrainDef::TRow& Ground(int terrain = Terrain::Clear) { return TerrainDefs.Edit(terrain).Rows[0]; }

    void Join(TGroup& group, std::string_view unit) {
        group.CreateUnit(Id(Concat("uni", unit)))->Reinforce();
        group.Update(UpdateLevel::Full);
    }

    /// A plan for Blue, which its group has brought off. Red follows one that changes nothing.
    TBattlePlanDef& BluePlan() {
        TBattlePlanDef& plan = BattlePlanDefs.Edit(1) = {};
        plan.UID = 1;
        Engine.Plans.AddPlanA(1);
        Engine.Plans.AddPlanB(0);
        Firers->Battle.BattlePlan = PlanResult::Succeeded;
        return plan;
    }

    void RedHoldsFort(int breaches) {
        Fort = Fort ? Fort : &Build("MRV", Field, "Fort", 3);
        Fort->Breaches = breaches;
        Ground(TerrainDefs.Fort->UID).DEFProt.fill(1);
        Receivers->SetInStructure(true);
        Setting.Terrain = TerrainDefs.Fort;
        Setting.Structure = Fort;
    }

    bool Resolve() {
        Blue.Battle.Summary->Log.AddUnitEntry(*Firer->GetUnit(), 0, TRecordSide::Own);
        Blue.Battle.Summary->Log.AddUnitEntry(*Receiver->GetUnit(), 0, TRecordSide::Enemy);
        return Engine.MakeDamage(*Firer, *Receiver, Setting);
    }

    int ToHitOf(const TSubUnit& element) const {
        const TRecordSide side = &element == Firer ? TRecordSide::Own : TRecordSide::Enemy;
        return Blue.Battle.Summary->Log.FindEntry(side, element.UnitUID, 0)->Samples[CombatSample::ToHit].Sum;
    }

    TGroup *Firers = nullptr, *Receivers = nullptr;
    TSubUnit *Firer = nullptr, *Receiver = nullptr;
    TStructure* Fort = nullptr;
    TExchangeSetting Setting;
};

TEST_F(Exchange, FireModifierByModifier) {
    ldrOutOfChainCmdCoeff = 100;
    // With this coefficient the chance to hit is the fire value in hundredths, less a tenth for each point of
    // protection.
    cbtHitCoef = 10000;
    const struct {
        const char* Case;
        int Want;
        std::function<void()> Arrange;
    } cases[] = {
        {"fire 10, and 110 percent for quality 7", 1100, [] {}},
        {"in defence it is 16", 1760, [&] { Firers->SetPosture(Posture::Defensive); }},
        {"terrain 95 percent", 1045, [&] { Ground().ATKFire.fill(95); }},
        {"terrain takes 2 of quality", 1000, [&] { Ground().ATKTQ.fill(-2); }},
        {"a marshal of rating 3", 1265, [&] { Join(*Firers, "Marshal"); }},
        {"against a general of rating 2", 1155, [&] { Join(*Firers, "Marshal"), Join(*Receivers, "General"); }},
        {"a better enemy leader is no penalty", 1100, [&] { Join(*Receivers, "Marshal"); }},
        {"unsupplied", 825, [&] { Firer->GetUnit()->Supplied = 0; }},
        {"no ammunition", 550, [&] { Firer->SupplyAmmo = 0; }},
        {"wagons at hand", 1210, [&] { Join(*Firers, "SupplyTrain"); }},
        {"forced march", 880, [&] { Firers->SpecOrders.push_back(SpecialOrder::ForcedMarch); }},
        {"half its hits", 825, [&] { Firer->SetHits(10); }},
        {"a passive target", 1265, [&] { Receivers->SetPosture(Posture::Passive); }},
        {"a trench is worth 2 points", 891, [&] { Receivers->SetEntrenchment(1); }},
        {"an ambush halves it and gives 2 points", 446,
         [&] {
             Receivers->SpecOrders.push_back(SpecialOrder::Ambush);
             Receivers->Battle.Surprise = 50;
         }},
        {"over a river of 60 percent", 660,
         [&] {
             Ground(Terrain::MinorRiverCrossing).ATKFire.fill(60);
             Firers->Battle.CrossingTerrain = Terrain::MinorRiverCrossing;
         }},
        {"a plan of 15 percent", 1265, [&] { BluePlan().ModRangedToHit = 15; }},
        {"a plan that takes one of the trench's points", 990,
         [&] {
             BluePlan().ModIgnoreTrench = 1;
             Receivers->SetEntrenchment(3);
         }},
        {"a regional decision of 90 percent", 990, [&] { Firers->CbtToHitCoeff = 90; }},
        {"each step is rounded: 9.5, 10.93, 12.02, 9.02, 7.22", 722,
         [&] {
             Ground().ATKFire.fill(95);
             Join(*Firers, "Marshal");
             Firer->GetUnit()->Supplied = 0;
             Firers->SpecOrders.push_back(SpecialOrder::ForcedMarch);
         }},
        {"in defence of a friend's walls it is 16, too", 1760,
         [&] {
             Blue.AlterRelationshipByTag("STU", Relationship::Allied, RelationChange::Set);
             Firers->SetPosture(Posture::Defensive);
             Setting.Terrain = TerrainDefs.Fort;
             Setting.Structure = &Build("STU", Rgn("Lockspan"), "Fort");
         }},
        {"a fort of level 3 gives 3 points", 803, [&] { RedHoldsFort(0); }},
        {"breached, it gives 1", 990, [&] { RedHoldsFort(3); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Muster();
        c.Arrange();
        ASSERT_TRUE(Resolve());
        EXPECT_EQ(ToHitOf(*Firer), c.Want);
    }
}

TEST_F(Exchange, AShotHitsUpToItsChance) {
    for (int roll : {22, 23}) { // 11 times 200 percent
        Muster();
        const int ammo = Firer->SupplyAmmo, firerCohesion = Firer->Cohesion, receiverCohesion = Receiver->Cohesion;
        FixDice(roll);
        ASSERT_TRUE(Resolve());

        const bool hit = roll == 22;
        EXPECT_EQ(Receiver->Hits, hit ? 19 : 20);
        EXPECT_EQ(Receiver->Cohesion, receiverCohesion - (hit ? 10 : 0));
        EXPECT_EQ(Firer->Cohesion, firerCohesion - 2);
        EXPECT_EQ(Firer->SupplyAmmo, ammo - 1);
        EXPECT_EQ(Red.Battle.Summary->Own.FireHitsTaken, hit);
        EXPECT_EQ(Blue.Battle.Summary->Enemy.MenLost, hit ? 50 : 0);
        EXPECT_EQ(Blue.Battle.Summary->Own.DiceSum, 100 - roll);
        EXPECT_EQ(Red.Battle.Summary->Enemy.DiceSum, roll);

        Resolve();
        EXPECT_EQ(Firer->SupplyAmmo, ammo - 1) << "one payment lasts the day";
    }
}

TEST_F(Exchange, InAnAssaultBothStrike) {
    Muster("LineRegiment", "RebelMilitia"); // quality 4, assault 5, 16 hits
    Setting.Range = 0;
    const int firerCohesion = Firer->Cohesion, receiverCohesion = Receiver->Cohesion;
    FixDice(10, 7);
    ASSERT_TRUE(Resolve());

    EXPECT_EQ(ToHitOf(*Firer), 22);    // 7 x 8 x 0.4
    EXPECT_EQ(ToHitOf(*Receiver), 10); // 4 x 5 x 0.4, 80 percent for the lower quality, raised to the least chance
    EXPECT_EQ(Receiver->Hits, 14);
    EXPECT_EQ(Firer->Hits, 18);
    EXPECT_EQ(Receiver->Cohesion, receiverCohesion - 15 - 1);
    EXPECT_EQ(Firer->Cohesion, firerCohesion - 2 - 15);
    EXPECT_EQ(Blue.Battle.Summary->Own.AssaultHitsTaken, 2);
    EXPECT_EQ(Blue.Battle.Summary->Enemy.AssaultHitsTaken, 2);
}

TEST_F(Exchange, TroopsThatFailTheirQualityCheckDoNotAssault) {
    Setting.Range = 0;
    FixDice(1, 8);
    ASSERT_TRUE(Resolve());
    EXPECT_EQ(Firer->Hits + Receiver->Hits, 40);
    EXPECT_EQ(Blue.Battle.Summary->Own.FailedQualityTests, 1);
    EXPECT_EQ(Red.Battle.Summary->Enemy.FailedQualityTests, 1);
}

TEST_F(Exchange, AChargeHitsHarderUnlessItMeetsASquare) {
    for (bool square : {false, true}) {
        Muster("HeavyCavalryBrigade", square ? "CavalryBrigade" : "LineRegiment");
        Setting.Range = 0;
        FixDice(1, 1);
        TUnit* target = Receiver->GetUnit();
        Receiver = Engine.MakeAttack(*Firer, target, 0, 0);
        ASSERT_TRUE(Firer->Battle.Charging);
        ASSERT_TRUE(Resolve());
        EXPECT_EQ(Receiver->MaxHits() - Receiver->Hits, square ? 2 : 3);
        EXPECT_EQ(Firer->MaxHits() - Firer->Hits, square ? 4 : 2);
    }
}

TEST_F(Exchange, ArmourStopsAllButCriticalHits) {
    const struct {
        const char* Case;
        int DumbChance, CriticalChance, Hits, Cohesion;
    } cases[] = {
        {"the 2 hits of a frigate only shake an ironclad", 0, 0, 0, 12},
        {"a dud", 100, 0, 0, 2},
        {"critical twice over", 0, 100, 8, 40},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Muster("Frigates", "Ironclad", Rgn("MiddleOcean"));
        cbtChanceDumbHit = c.DumbChance;
        cbtChanceCriticalHit = c.CriticalChance;
        const int cohesion = Receiver->Cohesion;
        FixDice(1);
        ASSERT_TRUE(Resolve());
        EXPECT_EQ(Receiver->MaxHits() - Receiver->Hits, c.Hits);
        EXPECT_EQ(cohesion - Receiver->Cohesion, c.Cohesion);
    }
}

TEST_F(Exchange, ADestroyedElementIsPaidFor) {
    Receiver->SetHits(1);
    Red.SetConscripts(0);
    Blue.SetVP(0);
    FixDice(1);
    ASSERT_TRUE(Resolve());

    const TBattleSummary& summary = *Blue.Battle.Summary;
    EXPECT_EQ(summary.Enemy.LostToFire.Total(), 1);
    EXPECT_EQ(summary.Enemy.WarSupplyLost, 2);
    EXPECT_EQ(summary.Enemy.ConscriptsLost, 5);
    EXPECT_EQ(summary.Own.KillValue, 1);
    EXPECT_EQ(Blue.GetVP(), 1);
    EXPECT_EQ(Red.GetConscripts(), 1) << "a third of its men find their way back";
    EXPECT_EQ(Red.History->GetOverTurnsData(Stat::ConscriptsTrickleBack, GameSim->CurrentTurn), 1);
    EXPECT_EQ(Blue.Regions->At(Field).Control, ctlContested);
    EXPECT_EQ(Red.Regions->At(Field).Control, 100 - ctlContested);
}

TEST_F(Exchange, AWornElementRoutsWhenItsNerveFails) {
    Receiver->SetHits(11);
    Receiver->SetCohesion(10);
    FixDice(20);
    ASSERT_TRUE(Resolve());
    EXPECT_TRUE(Receiver->Battle.BattleOut);
    EXPECT_EQ(Blue.Battle.Summary->Enemy.ElementsRouted, 1);
}

TEST_F(Exchange, BrokenTroopsSurrenderOnlyWhenTheirGroupRouts) {
    for (bool routed : {false, true}) {
        Muster();
        Receivers->Battle.Routed = routed;
        for (TSubUnit* element : Receivers->Elements()) element->Battle.BattleOut = true;
        Receiver->SetHits(4); // the hit leaves at most 3, which a roll above 15 takes
        FixDice(20);
        ASSERT_TRUE(Resolve());
        EXPECT_EQ(Receiver->Hits == 0, routed);
    }
}

TEST_F(Exchange, ABattleCostsAtMostATenthOfMorale) {
    Red.SetMorale(50);
    Engine.TransferSummaryPoints(Blue, Red, 250);
    EXPECT_EQ(Red.Battle.Summary->Own.MoraleChange, -2);
    EXPECT_EQ(Red.Battle.LossesTowardsMorale, 50);
    Engine.TransferSummaryPoints(Blue, Red, 1000);
    EXPECT_EQ(Red.Battle.Summary->Own.MoraleChange, -5);
    EXPECT_EQ(Blue.Battle.Summary->Own.MoraleChange, 5);
    EXPECT_EQ(Blue.Battle.Summary->Enemy.MoraleChange, -5);
}

TEST_F(Exchange, AnUnknownRiverBreaksItOff) {
    Firers->Battle.CrossingTerrain = 999;
    ExpectLog("no river found");
    FixDice(1);
    EXPECT_FALSE(Resolve());
    EXPECT_EQ(Receiver->Hits, 20);
}

} // namespace
