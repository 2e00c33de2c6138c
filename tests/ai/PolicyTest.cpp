// What the computer buys, builds and decides for a nation, and that the host carries it out.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UPolicyTurns.h"
#include "factions/economy/UEconomy.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

int Lowest(int) {
    return 1;
}

int Highest(int sides) {
    return sides;
}

TFaction& Us() {
    return Nation("CDV");
}

/// Caldrevin has cities of 12 levels in all.
class Policy : public World {
protected:
    Policy() {
        SettleNations();
        Us().AILevel = PlayedBy::NormalAI;
    }
    ~Policy() override { SetLoadedDice(nullptr); }

    static void Offer(int first, int last) {
        TActorPoolRec pool;
        pool.MaxUse = 1;
        for (int option = first; option <= last; ++option) Us().SetActorPool(option, pool);
    }
    static std::vector<int> Requests() {
        std::vector<int> uids;
        for (const auto& request : Us().Economy.BuiltActors) uids.push_back(request.Key);
        return uids;
    }
    void AllowForces(int amount) {
        for (const TMerchandise* merchandise : Merchandises)
            Engine.Pass.MilitaryAllowance.SetValue(merchandise->UID, amount);
    }
    static void GoToKeyTurn(std::string_view matter) {
        for (int turn = 0; turn < PolicyPeriod && !Us().IsKeyTurn(PolicyPeriod, matter); ++turn) ++GameSim->CurrentTurn;
    }

    TAIEngine Engine;
};

TEST_F(Policy, AStepThatFailsIsLoggedWithItsNation) {
    AllowLog("");
    rulNoOrderFileForAI = true;
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"}).StartSubSpace = 9999;
    Engine.Process(Us().UID);
    EXPECT_GT(CountLogged("Faction Kingdom of Caldrevin"), 0);
}

TEST_F(Policy, StocksAreMeasuredAgainstItsCities) {
    const struct {
        int Stock;
        bool AtPeace;
        int Conscripts, Money; // expected: 12 conscripts, 6 at peace; 14 money
    } cases[] = {{0, false, 0, 0},  {4, false, 2, 1}, {18, false, 3, 3},
                 {19, false, 4, 3}, {19, true, 5, 3}, {50, false, 6, 6}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Stock);
        Us().SetConscripts(c.Stock);
        Us().SetMoney(c.Stock);
        Engine.Pass.AtPeace = c.AtPeace;
        EXPECT_EQ(Engine.GetConscriptsLevel(Us()), c.Conscripts);
        EXPECT_EQ(Engine.GetMoneyLevel(Us()), c.Money);
    }
    EXPECT_EQ(Engine.GetMoneyLevel(Nation("REB")), 6) << "without cities nothing is expected";

    Us().SetMoney(14 + Us().GetUnitDefCost(Id("uniLineBrigade")).Money);
    Us().ChangeActorCount(Id("uniLineBrigade"), 1);
    EXPECT_EQ(Engine.GetMoneyLevel(Us()), 3) << "what is requested is as good as spent";

    Us().SetMoney(4);
    Us().SetSteel(2);
    Us().SetConscripts(19);
    const TAssetLevels levels = Us().GetAssetLevels();
    EXPECT_EQ(std::tuple(levels.Money, levels.Steel, levels.Conscripts), std::tuple(1, 3, 5));
}

TEST_F(Policy, MoraleIsComparedWithTheMainEnemys) {
    Us().Victory.MoraleWinLevel = 175;
    Us().Victory.MoraleLoseLevel = 25;
    Us().SetMorale(124);
    EXPECT_EQ(Engine.GetMoraleLevel(Us()), 8);
    Us().SetMorale(76);
    EXPECT_EQ(Engine.GetMoraleLevel(Us()), 4);
    Us().Diplomacy.MasterFaction = &Nation("MRV");
    for (auto [enemy, level] : {std::pair{77, 3}, {76, 4}, {75, 5}}) {
        Nation("MRV").SetMorale(enemy);
        EXPECT_EQ(Engine.GetMoraleLevel(Us()), level);
    }
}

TEST_F(Policy, OptionsAreOnlyPlayedWhenSwitchedOnAndOneFinancialMeasureATurn) {
    Offer(Actor::FirstFinance, Actor::LastFinance);
    Us().SetMoney(4);
    EXPECT_TRUE(Engine.HandleFinancialsOptions(Us()));
    EXPECT_EQ(CountLogged("_HFO_"), 0);

    Engine.AIPlaysOptions = true;
    EXPECT_TRUE(Engine.HandleFinancialsOptions(Us()));
    EXPECT_EQ(Requests(), (std::vector{5010, 5014, 5011})) << "on the first turn";
    EXPECT_FALSE(Engine.HandleFinancialsOptions(Us())) << "they are requested already";

    Us().Economy.BuiltActors.Clear();
    ++GameSim->CurrentTurn;
    EXPECT_TRUE(Engine.HandleFinancialsOptions(Us()));
    EXPECT_EQ(Requests(), std::vector{5010});
}

TEST_F(Policy, VolunteersAreCalledFromTheSecondTurnAndCountForTheDraft) {
    Engine.AIPlaysOptions = true;
    Offer(Actor::FirstVolunteers, Actor::LastDraft);
    Us().SetConscripts(0);
    Us().Victory.MoraleWinLevel = 100;
    Us().SetMorale(64); // level 3; the volunteers bring 8 men, which is level 2
    Engine.HandleDraftingOptions(Us());
    EXPECT_EQ(Requests(), std::vector{5005});

    Us().Economy.BuiltActors.Clear();
    ++GameSim->CurrentTurn;
    Engine.HandleDraftingOptions(Us());
    EXPECT_EQ(Requests(), (std::vector{5003, 5004}));
}

TEST_F(Policy, AThreatenedCapitalMovesOnlyToAMuchSaferCity) {
    Engine.AIPlaysOptions = true;
    Offer(Actor::FirstMoveCapital, Actor::LastMoveCapital);
    Us().SetObjective(Rgn("Millbend"), 5);
    Us().GetCapitalRegion()->AI.LocalRatio = 0.5;
    SetLoadedDice(Lowest);
    Us().Regions->At(Rgn("Millbend")).AI.LocalRatio = 1;
    Engine.HandlePoliticalOptions(Us());
    EXPECT_EQ(CountLogged("_HPO_ 15 % to move"), 1);
    EXPECT_TRUE(Requests().empty());

    Us().Regions->At(Rgn("Millbend")).AI.LocalRatio = 1.1;
    Engine.HandlePoliticalOptions(Us());
    EXPECT_EQ(Requests(), std::vector<int>{Actor::FirstMoveCapital});
}

TEST_F(Policy, ARichNationWithASafeCapitalBuysTransportAndInvestsAtHome) {
    Engine.AIPlaysOptions = true;
    Offer(Actor::RailPurchase, Actor::TransportPurchase);
    Offer(Actor::AreaInvestment, Actor::AreaInvestment);
    const int train = Id("uniSupplyTrain");
    Us().SetTransportAssetsUnitDef(train, train, train, train);
    Raise("CDV", Rgn("Crownharbour"), {"LineBrigade"});
    GameSim->Regions->GetItem(Rgn("Crownharbour")).VP = 1;
    Us().GetCapitalRegion()->AI.LocalRatio = 2;
    SetLoadedDice(Lowest);
    EXPECT_TRUE(Engine.HandleEconomicalOptions(Us()));
    EXPECT_EQ(Requests(), (std::vector<int>{Actor::RailPurchase, Actor::TransportPurchase, Actor::AreaInvestment}));
    EXPECT_EQ(Us().GetActorCount(Actor::RailPurchase), 3);
    EXPECT_EQ(Us().GetActorCount(Actor::TransportPurchase), 2);
}

TEST_F(Policy, TheWorksOfWhoMayComeBackAreNeitherOpenedNorClosed) {
    TStructure& mill = Build("CDV", Rgn("Millbend"), "Steelworks");
    mill.UpdateActiveState(Activate::No);
    Us().SetResource(Id("merSteel"), 0); // or what is wasted might close it again
    for (const bool mayComeBack : {true, false}) {
        if (mayComeBack) Engine.LatePersons.try_emplace(Us().UID, Us());
        ASSERT_TRUE(Engine.InitializeAdvancedEconomics(Us()));
        EXPECT_EQ(mill.IsActive(), !mayComeBack);
        Engine.LatePersons.clear();
    }
}

TEST_F(Policy, TheAllowancesSplitWhatCanBeSpared) {
    const int officers = Id("merOfficers");
    Merchandises.Edit(officers).MilitaryUsage = 80;
    Us().AI.Guide->LandThreat = 1000;
    ASSERT_TRUE(Engine.InitializeAdvancedEconomics(Us()));
    EXPECT_EQ(CountLogged("Global Military Usage: 75 %"), 1);
    // 80% of 75% against 20% of 25%, of nine tenths of a stock of about 1000
    EXPECT_NEAR(Engine.Pass.MilitaryAllowance.GetValue(officers), 540, 6);
    EXPECT_NEAR(Engine.Pass.CivilAllowance.GetValue(officers), 45, 1);
    EXPECT_FALSE(Engine.Pass.CivilAllowance.HasKey(Id("merOil")));

    Engine.InitializeAdvancedEconomics(Nation("IXR"));
    EXPECT_TRUE(Engine.Pass.MilitaryAllowance.IsEmpty());
}

TEST_F(Policy, LittleIsSpentOfWhatIsScarceAlsoInWar) {
    constexpr int few = 30;
    const int supplies = Id("merWarSupplies");
    Us().AI.Guide->LandThreat = 1000;
    Us().SetResource(supplies, few);
    Engine.Pass.AtPeace = false;
    ASSERT_TRUE(Engine.InitializeAdvancedEconomics(Us()));
    const int spent = Engine.Pass.MilitaryAllowance.GetValue(supplies);
    EXPECT_GT(spent, 0);
    EXPECT_LT(spent, few / 3);
}

TEST_F(Policy, UnitsAreTakenFromTheAllowanceButNotPaidFor) {
    const int brigade = Id("uniLineBrigade"), money = Id("merMoney");
    const int price = Us().GetUnitDefCost(brigade).Money;
    rulerChangeUnitToForcePool = 0;
    Us().SetForcePool(brigade, 4);
    Us().SetObjective(Rgn("Crownharbour"), 5);
    DeclareWar("CDV", "MRV");
    const struct {
        const char* Case;
        int Allowance, Stock, Bought;
    } cases[] = {{"the pool ends", 9 * price, 9 * price, 4},
                 {"the allowance ends", 3 * price - 1, 9 * price, 2},
                 {"the stock ends", 9 * price, 2 * price - 1, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Us().Economy.BuiltActors.Clear();
        Us().SetMoney(c.Stock);
        AllowForces(1000);
        Engine.Pass.MilitaryAllowance.SetValue(money, c.Allowance);
        EXPECT_TRUE(Engine.BuildNewUnits(Us()));
        EXPECT_EQ(Us().GetActorCount(brigade), c.Bought);
        EXPECT_EQ(Engine.Pass.MilitaryAllowance.GetValue(money), c.Allowance - c.Bought * price);
        EXPECT_EQ(Us().GetMoney(), c.Stock);
    }
}

TEST_F(Policy, InPeaceANationArmsItselfEvenWithoutObjectives) {
    const int brigade = Id("uniLineBrigade");
    rulerChangeUnitToForcePool = 0;
    Us().SetForcePool(brigade, 4);
    Us().SetMoney(1000);
    AllowForces(1000);
    ASSERT_EQ(Us().CalcVPAccrual(), 0);
    EXPECT_TRUE(Engine.BuildNewUnits(Us()));
    EXPECT_GT(Us().GetActorCount(brigade), 0);

    Us().Economy.BuiltActors.Clear();
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    rulSupply = 2;
    GameSim->SupplyProductionMod = 0;
    for (TRegionCmn* region : *GameSim->Regions) region->SetStock(SupplyType::General, 0);
    EXPECT_TRUE(Engine.BuildNewUnits(Us()));
    EXPECT_EQ(Us().GetActorCount(brigade), 0) << "nobody would feed them";
}

TEST_F(Policy, WithoutRegionalBuildingItBuysTheFamiliesOfItsRatios) {
    rulRegionalBuild = false;
    const int brigade = Id("uniLineBrigade");
    Us().SetForcePool(brigade, 10);
    Us().SetForcePool(Id("uniCavalryBrigade"), 10);
    GameSim->Regions->GetItem(Rgn("Crownharbour")).VP = 1;
    Us().AI.PoolRatios = {{Family::LineInfantry, 60}};
    EXPECT_TRUE(Engine.BuildNewUnits(Us()));
    EXPECT_EQ(CountLogged("255 [Expected: 0"), 1) << "five times as much in an emergency, and capped";
    EXPECT_EQ(Requests(), std::vector{brigade});

    Us().Economy.BuiltActors.Clear();
    Us().SetConscripts(0);
    Engine.BuildNewUnits(Us());
    EXPECT_TRUE(Requests().empty());
}

TEST_F(Policy, DecisionsAreTakenWithinTheirLimitsWhereTheyAreAllowed) {
    const int works = Id("rgdDevelopment");
    Us().ChangeDecisionLimit(works, 3);
    SetLoadedDice(Highest);
    Us().SetMoney(0);
    Us().UpdateBalance();
    EXPECT_TRUE(Engine.HandleRegionsDecisions(Us()));
    EXPECT_TRUE(Us().GetTakenDecisions().empty());

    SetLoadedDice(Lowest);
    Us().SetMoney(1000);
    Us().UpdateBalance();
    Engine.HandleRegionsDecisions(Us());
    ASSERT_EQ(Us().GetTakenDecisions().size(), 3u);
    for (const TTakenDecision& taken : Us().GetTakenDecisions())
        EXPECT_EQ(GameSim->Regions->GetOwner(taken.RegionUID), &Us());
}

TEST_F(Policy, DecisionsOfOneTurnArePaidFromTheSameStocks) {
    const int works = Id("rgdDevelopment");
    Us().ChangeDecisionLimit(works, 3);
    SetLoadedDice(Lowest);
    Us().SetMoney(2 * Us().GetDecisionInputCost(Rgn("Crownharbour"), works).Money);
    Us().UpdateBalance();
    Engine.HandleRegionsDecisions(Us());
    EXPECT_EQ(Us().GetTakenDecisions().size(), 2u);
}

TEST_F(Policy, SpiesGoWhereAnEnemyStands) {
    DeclareWar("CDV", "MRV");
    Raise("MRV", Rgn("Cutwater"), {"LineBrigade"});
    Us().ChangeDecisionLimit(Id("rgdSpies"), 2);
    Us().SetMoney(1000);
    Us().UpdateBalance();
    Engine.HandleRegionsDecisions(Us());
    ASSERT_EQ(Us().GetTakenDecisions().size(), 1u);
    EXPECT_EQ(Us().GetTakenDecisions().front().RegionUID, Rgn("Cutwater"));
}

TEST_F(Policy, PurchasesStayWithinTheCivilAllowance) {
    StartScenario("Narrows", "MRV");
    const int capital = Id("merCapital"), steel = Id("merSteel");
    Nation("STU").SetSteel(500);
    Nation("STU").SellSurplus(steel, 200, EcoLog::None);
    Us().SetSteel(0);
    for (int allowance : {0, 60}) {
        Us().Trade.BuyRequests->Clear();
        Engine.InitializeAdvancedEconomics(Us());
        Engine.Pass.CivilAllowance.SetValue(capital, allowance);
        EXPECT_TRUE(Engine.HandleAdvancedCommerce(Us()));
        int bill = 0;
        for (const TEcoResourceInfos* request : *Us().Trade.BuyRequests)
            bill += request->Qty * GameSim->Economy->GetPrice(request->MerchUID);
        EXPECT_EQ(bill > 0, allowance > 0);
        EXPECT_LE(bill, allowance);
        EXPECT_EQ(Engine.Pass.CivilAllowance.GetValue(capital), allowance - bill);
        EXPECT_EQ(Us().Population.PopMarketPercs.Count(), Merchandises.Count());
    }
}

TEST_F(Policy, AStructureThatItStartsIsPaidForOnce) {
    StartScenario("Narrows", "MRV");
    GoToKeyTurn("HandleAdvancedStructures");
    for (const char* stock : {"merCapital", "merMoney", "merGoods"}) Us().SetResource(Id(stock), 2000);
    const std::vector<TStructure*> before = Us().ListStructures();
    Engine.InitializeAdvancedEconomics(Us());
    EXPECT_TRUE(Engine.HandleAdvancedStructures(Us()));
    const int started = CountOf(Us().ListStructures()) - CountOf(before);
    ASSERT_GT(started, 0);
    EXPECT_EQ(CountOf(Us().ListStructureBuildRequests()), started);
    const TCosts left = Us().GetAssets();
    EXPECT_LT(left.Capital + left.Money, 4000);

    THost& host = *GameSim->Host;
    ASSERT_TRUE(THost::WriteOrders(Us()));
    host.ReadOrdersFiles();
    ASSERT_TRUE(host.CheckStructures());
    EXPECT_EQ(CountOf(Us().ListStructures()), CountOf(before) + started);
    EXPECT_EQ(Us().GetAssets(), left) << "it is paid for once";
}

TEST_F(Policy, AGarrisonLowersWhatItsRegionNeeds) {
    TGroup& guard = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TRegionAIValues& values = guard.pStartRegion()->AI;
    const int strength = guard.GetStrength();
    values.AISelfVal = 9 * strength;
    values.AINeed = strength + 7;
    TAIEngine::AddGarrisonAgenda(Us(), guard, nullptr, LockLevel::Locked);
    EXPECT_EQ(guard.GetAgendas().BestOfKind(Goal::Garrison)->TargetRegion, Rgn("Millbend"));
    EXPECT_EQ(std::tuple(values.AISelfVal, values.AINeed, values.GarrisonValue), std::tuple(8 * strength, 7, strength));

    values.AISelfVal = 10;
    TAIEngine::AddGarrisonAgenda(Us(), guard, nullptr, LockLevel::Normal);
    EXPECT_EQ(std::tuple(values.AISelfVal, values.AINeed, values.GarrisonValue), std::tuple(6, 0, strength));
}

TEST_F(Policy, OnlyAPromotableCommanderIsPutUp) {
    TGroup& deserving = Raise("CDV", Rgn("Millbend"), {"Brigadier"});
    TGroup& other = Raise("CDV", Rgn("Millbend"), {"Brigadier"});
    rulGenericPromotions = true;
    deserving.GetCommander()->SeniorityMod = other.GetCommander()->SeniorityMod = -4;
    deserving.GetCommander()->PromoteFlag = 1;
    other.GetCommander()->PromoteFlag = 0;
    EXPECT_TRUE(Engine.PromoteLeaders(Us()));
    EXPECT_EQ(deserving.GetCommanderUnit()->PromotionRequest, 1);
    EXPECT_TRUE(deserving.HasSpecOrder(SpecialOrder::PromoteLeader));
    EXPECT_EQ(other.GetCommanderUnit()->PromotionRequest, 0);
}

TEST_F(Policy, ATribeRoamsOnlyAmongItsOwnPeople) {
    TFaction& tribe = Nation("IXR");
    TGroup& band = Raise("IXR", Rgn("Palmreach"), {"Warband"});
    SetLoadedDice(Highest);
    Engine.CalcTribalBehavior(tribe);
    EXPECT_FALSE(band.IsMoving());

    SetLoadedDice(Lowest);
    EXPECT_TRUE(Engine.CalcTribalBehavior(tribe));
    SetLoadedDice(nullptr);
    ASSERT_TRUE(band.IsMoving());
    EXPECT_EQ(GameSim->Regions->GetOwner(band.EndSubSpace), &tribe);
    EXPECT_EQ(band.Posture, Posture::Offensive);
}

TEST_F(World, ANationWithNothingGetsThroughItsPolicy) {
    TAIEngine engine;
    engine.AIPlaysOptions = true;
    for (GameSim->CurrentTurn = 1; GameSim->CurrentTurn <= PolicyPeriod; ++GameSim->CurrentTurn)
        for (auto step :
             {&TAIEngine::InitializeAdvancedEconomics, &TAIEngine::HandleFinancialsOptions,
              &TAIEngine::HandleDraftingOptions, &TAIEngine::HandlePoliticalOptions, &TAIEngine::BuildReplacements,
              &TAIEngine::HandleAdvancedFinances, &TAIEngine::HandleAdvancedCommerce,
              &TAIEngine::HandleAdvancedDiplomacy, &TAIEngine::HandleAdvancedStructures,
              &TAIEngine::HandleRegionsDecisions, &TAIEngine::HandleEconomicalOptions, &TAIEngine::BuildNewUnits,
              &TAIEngine::PromoteLeaders, &TAIEngine::CalcTribalBehavior})
            for (TFaction* faction : *GameSim->Factions) EXPECT_TRUE((engine.*step)(*faction));
}

} // namespace
