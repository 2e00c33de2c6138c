// Sieges. The first die is the besiegers', the second the garrison's.
#include "Campaign.h"

namespace {

constexpr int SiegeDie = 99;

class Siege : public Campaign {
protected:
    Siege() {
        sieOutcomeDiceRollSides = SiegeDie;
        Garrison.SetInStructure(true);
        GameSim->Regions->Update(Grainheart);
    }

    /// Loads the dice so that the turn's result is this.
    void Resolve(int result) {
        static std::deque<int> siegeDice;
        SetLoadedDice([](int sides) {
            if (sides != SiegeDie) return 1;
            const int number = siegeDice.at(0);
            siegeDice.pop_front();
            return number;
        });
        const int edge = Besiegers.GetSiegeAttackValue() + Fort.Breaches - Garrison.GetSiegeDefenseValue() - Fort.Level;
        siegeDice = {50 + result - edge, 50};
        ASSERT_TRUE(Host().CheckSiege());
    }

    TStructure& Fort = Build("CDV", Grainheart, "Fort", 2);
    /// Of quality 7.
    TGroup& Garrison = Raise("CDV", Grainheart, {"LineBrigade"});
    TGroup& Besiegers = Raise("MRV", Grainheart, {"MrvLineBrigade", "MrvSiegeBattery"});
};

} // namespace

TEST_F(Siege, HoldsOnAnEvenResult) {
    Resolve(0);
    EXPECT_EQ(Fort.Breaches, 0);
    EXPECT_EQ(Garrison.GetTotalHits(), 80);
    EXPECT_EQ(CountMessages("CDV", MessageType::SiegeNothingOwn), 1);
    EXPECT_EQ(CountMessages("MRV", MessageType::SiegeNothingOpp), 1);

    Garrison.SetInStructure(false);
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    EXPECT_EQ(CountMessages("MRV", MessageType::SiegeNothingOpp), 0) << "the siege is over";
}

TEST_F(Siege, TellsTheBesiegersHowLikelyASurrenderIs) {
    sieOutcomeDiceRollSides = 10;
    SetLoadedDice([](int) { return 1; });
    const int edge = Besiegers.GetSiegeAttackValue() - Garrison.GetSiegeDefenseValue() - Fort.Level;
    Build("CDV", Grainheart, "Depot");
    // One point short of a surrender, until the new breach counts: from then on 55 of 100 throws do.
    constexpr std::tuple<int, const char*, const char*> cases[] = {
        {0, "strSiegeProspects", "55"}, {80, "strSiegeProspects", "10"}, {100, "strSiegeNeedsTime", ""}};
    for (const auto& [protection, prospects, percent] : cases) {
        sieWagonDepotProtectChance = protection;
        Fort.Breaches = Garrison.GetAverageTQ() - edge;
        Nation("MRV").Events->Clear();
        ASSERT_TRUE(Host().CheckSiege());
        ASSERT_FALSE(Garrison.Killed) << protection;
        const TGameEvent* told = FirstWhere(*Nation("MRV").Events, [title = prospects](const TGameEvent& message) {
            return message.Title.starts_with(title);
        });
        ASSERT_TRUE(told) << protection;
        EXPECT_EQ(told->Arg2, percent);
    }

    const auto isTold = [] {
        return AnyWhere(*Nation("MRV").Events,
                        [](const TGameEvent& message) { return message.Title.starts_with("strSiegeNeeds"); });
    };
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    EXPECT_TRUE(isTold());
    Garrison.SetInStructure(false);
    ASSERT_TRUE(Host().UpdateVariousGameObjects());
    EXPECT_FALSE(isTold()) << "the siege is over";
}

TEST_F(Siege, BreachesFromThreeOnAndRepairsBelowZero) {
    Resolve(2);
    EXPECT_EQ(Fort.Breaches, 0);
    EXPECT_EQ(Garrison.GetTotalHits(), 75);
    Resolve(3);
    EXPECT_EQ(Fort.Breaches, 1);
    EXPECT_EQ(Garrison.GetTotalHits(), 70);
    Resolve(-1);
    EXPECT_EQ(Fort.Breaches, 0);
    Resolve(-1);
    EXPECT_EQ(Fort.Breaches, 0) << "whole walls get no better";
    EXPECT_EQ(Nation("CDV").Losses.Cause, LossCause::NotRecorded);
}

TEST_F(Siege, TheFortFallsWhenTheResultExceedsTheGarrisonsQuality) {
    Resolve(7);
    ASSERT_FALSE(Garrison.Killed);
    Resolve(8);
    EXPECT_TRUE(Nation("CDV").Groups.IsEmpty());
    EXPECT_EQ(Nation("MRV").GetVP(), 104);
    EXPECT_EQ(Nation("MRV").GetMorale(), 101);
    EXPECT_EQ(Nation("CDV").GetMorale(), 99);
    EXPECT_EQ(Nation("MRV").GetPrisonersOf("CDV"), 20);
    EXPECT_EQ(CountMessages("CDV", MessageType::SiegeSurrenderOwn), 1);

    ASSERT_TRUE(Host().ChangeStrucOwner());
    EXPECT_EQ(GameSim->Regions->GetStructureOwner(Grainheart), &Nation("MRV"));
}

TEST_F(Siege, AGarrisonThatHasSurrenderedDoesNotHoldOutAsWell) {
    Garrison.GetUnit(0)->Supplied = 0;
    Fort.Breaches = 1;
    sieSurrenderModEndangered = -20; // so that it gives up in a turn that went well for it
    Resolve(-1 - 4);                 // hunger counts 4
    ASSERT_TRUE(Garrison.Killed);
    EXPECT_EQ(Fort.Breaches, 1) << "nobody is left to mend the walls";
    EXPECT_EQ(CountMessages("CDV", MessageType::SiegeRepairOwn), 0);
}

TEST_F(Siege, ASuppliedGarrisonWithADepotDoesNotSurrender) {
    Build("CDV", Grainheart, "Depot");
    Resolve(20);
    EXPECT_FALSE(Garrison.Killed);
}

TEST_F(Siege, HungerIsForetoldToAGarrisonWhoseStoresRunOut) {
    constexpr std::tuple<int, int, const char*> cases[] = {
        {0, 0, "strLastRations"}, {0, 8, "strSiegeRations"}, {500, 0, nullptr}};
    for (const auto& [inTown, carried, warning] : cases) {
        Record(Grainheart).SupplyStock = inTown;
        for (TSubUnit* element : Garrison.Elements()) element->SupplyGen = 0;
        Garrison.GetUnit(0)->AddSupplies(SupplyType::General, carried);
        Nation("CDV").Events->Clear();
        ASSERT_TRUE(Host().CalcGroupsActivations());
        for (const char* each : {"strLastRations", "strSiegeRations"})
            EXPECT_EQ(CountMessages("CDV", each), warning && std::string_view(each) == warning) << inTown << carried;
        const bool willStarve = CountMessages("CDV", "strLastRations") > 0;
        GameSim->Regions->AddRegionProduction();
        ASSERT_TRUE(Host().MakeSupplyDistribution() && Host().CheckAdvResupplyUnits());
        EXPECT_EQ(Garrison.GetSupplyState() != SupplyState::AllSupplied, willStarve) << inTown << carried;
        for (TUnit* unit : Garrison.Units) unit->Supplied = 1;
    }
}

TEST_F(Siege, AnArmyInTheFieldLiftsItAndTheWallsMend) {
    Fort.Breaches = 2;
    Raise("CDV", Grainheart, {"Militia"});
    Resolve(20);
    EXPECT_FALSE(Garrison.Killed);
    EXPECT_EQ(Fort.Breaches, 1);
    EXPECT_EQ(CountMessages("CDV", MessageType::SiegeRepairOwn), 1);
    EXPECT_EQ(CountMessages("MRV", MessageType::SiegeRepairOpp), 1);
}

TEST_F(Siege, GoesOnWhenTheWarHasCooledDown) {
    Nation("CDV").AlterRelationship(Nation("MRV"), -1, RelationChange::Set);
    GameSim->Regions->Update(Grainheart);
    EXPECT_TRUE(Garrison.IsBesieged());
    EXPECT_EQ(GameSim->Regions->GetSiegeState(Grainheart), SiegeState::Besieged);
}

TEST_F(Siege, DislikedTroopsBesiegeNobodyInPeace) {
    Nation("MRV").KillGroup(Besiegers, KillWhen::Always);
    Nation("CDV").AlterRelationship(Nation("ORM"), Relationship::Min, RelationChange::Set);
    Raise("ORM", Grainheart, {"LineBrigade"});
    ASSERT_FALSE(Nation("CDV").IsAtWarWith(Nation("ORM")));
    EXPECT_FALSE(Garrison.IsBesieged());
    EXPECT_FALSE(View("CDV", Grainheart).Contested);
}

TEST_F(Siege, TakesTheGeneralsForGoodAndTellsTheAllies) {
    Nation("CDV").AlterRelationship(Nation("ORM"), Relationship::Max, RelationChange::Set);
    TGroup& guests = Raise("ORM", Grainheart, {"LineBrigade", "General"});
    guests.SetInStructure(true);
    const int general = Models.GetLastTechModel(Need(guests.GetCommander(), "general").GetModel()).UID;
    Resolve(2);
    EXPECT_EQ(CountMessages("ORM", MessageType::SiegeHitsOwn), 1);

    Resolve(50);
    ASSERT_TRUE(Nation("ORM").Groups.IsEmpty());
    EXPECT_EQ(CountMessages("ORM", MessageType::SiegeSurrenderOwn), 1);
    EXPECT_EQ(CountMessages("ORM", MessageType::Surrender), 1);
    EXPECT_TRUE(Nation("ORM").Military.ModelsSeen.HasKey(general));
}

TEST_F(Siege, WithoutAmmunitionMakesNoHeadway) {
    for (const TGroup* group : {&Garrison, &Besiegers})
        for (TSubUnit* element : group->Elements()) element->SupplyAmmo = 0;
    Resolve(1);
    EXPECT_EQ(CountMessages("CDV", MessageType::SiegeNothingOwn), 1);
}

TEST_F(Siege, InATutorialItOnlyBreaches) {
    GameSim->IsTutorial = true;
    Resolve(20);
    Resolve(-20);
    EXPECT_EQ(Fort.Breaches, 2);
    EXPECT_EQ(Garrison.GetTotalHits(), 80);
}

TEST_F(Siege, WhoeverIsNoLongerToStormReadsSo) {
    Besiegers.SetPosture(Posture::Passive); // they are no part of this
    constexpr int hesitates = 6, isReady = 1;
    struct {
        const char* What;
        bool WasToStorm, StillStorms;
        int DieBefore, DieNow;
        const char* News;
        const TNewsKind* HasRead = nullptr;
    } const cases[] = {{"the order stands", true, true, isReady, isReady, ""},
                       {"the order is gone", true, false, isReady, isReady, "strStormIsOver"},
                       {"he has called off the assault", true, false, isReady, isReady, "", &News::AssaultCalledOff},
                       {"he hesitates next month", true, true, isReady, hesitates, "strStormHeldUp"},
                       {"he has hesitated", false, false, hesitates, isReady, ""},
                       {"he had no such order", false, false, isReady, isReady, ""}};
    for (const auto& each : cases) {
        TGroup& army = Raise("MRV", Grainheart, {"Brigadier", "MrvLineBrigade"});
        Roll({each.DieBefore});
        army.CheckActivation(SkipRolls::No);
        army.SetPosture(Posture::Offensive);
        army.SetSpecOrder(SpecialOrder::Assault, each.WasToStorm);
        ASSERT_TRUE(Host().CheckActivation());
        army.SetSpecOrder(SpecialOrder::Assault, each.StillStorms);
        TGameEvents& news = *Nation("MRV").Events;
        news.Clear();
        if (each.HasRead) news.AddMessage(*each.HasRead, Grainheart, {"Grainheart", army.GetName()});
        Roll({each.DieNow});
        ASSERT_TRUE(Host().CalcGroupsActivations());
        const TGameEvent* told =
            FirstWhere(news, [](const TGameEvent& message) { return message.Title.starts_with("strStorm"); });
        EXPECT_EQ(told ? told->Title : "", each.News) << each.What;
        Nation("MRV").KillGroup(army, KillWhen::Always);
    }
}

TEST_F(Siege, WhoHesitatesIsNoNewsWherePlayersLearnItDuringTheTurn) {
    rulActivationLevel = HiddenActivation;
    TGroup& army = Raise("MRV", Grainheart, {"Brigadier", "MrvLineBrigade"});
    army.SetPosture(Posture::Offensive);
    for (const bool storms : {true, false}) {
        army.SetSpecOrder(SpecialOrder::Assault, storms);
        army.Turn.WasToStorm = storms;
        Roll({6});
        ASSERT_TRUE(Host().CalcGroupsActivations());
        EXPECT_EQ(CountMessages("MRV", "strStorm") + CountMessages("MRV", "strCommanderHesitates"), 0) << storms;
    }
}
