// Raising units and buying replacements: within the force pool, the capacity and the means.
#include "factions/military/URecruitRefusals.h"
#include "factions/military/UTraining.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/UDates.h"
#include "foundation/texts/ULabels.h"
#include "support/world/Battlefield.h"

namespace {

class Recruitment : public World {
protected:
    Recruitment() {
        SettleNations();
        rulerChangeUnitToForcePool = 0;
        Blue.SetForcePool(Brigade, 2);
        Blue.SetInflation(0);
        for (auto set : {&TFaction::SetMoney, &TFaction::SetConscripts, &TFaction::SetOfficers, &TFaction::SetWSU})
            (Blue.*set)(1000);
    }

    TUnit* Recruit(int def) { return Blue.RecruitUnit(Capital, def, CheckRecruit::Yes, PayRecruit::Yes); }

    TFaction& Blue = Nation("CDV");
    const int Capital = Rgn("Crownharbour"), Brigade = Id("uniLineBrigade");
};

TEST_F(Recruitment, ARecruitIsPaidForAndStartsWithNothing) {
    const TUnit* unit = Recruit(Brigade);
    ASSERT_TRUE(unit);
    EXPECT_EQ(Blue.GetMoney(), 1000 - 4 * 10);
    EXPECT_EQ(Blue.GetConscripts(), 1000 - 4 * 5);
    EXPECT_EQ(unit->GetTotalHits(), 4);
    EXPECT_TRUE(unit->HasMarkedElement());
    EXPECT_EQ(unit->GetParentGroup()->Posture, Posture::Passive);
    EXPECT_TRUE(unit->GetParentGroup()->IsSheltered());
    EXPECT_THAT(Blue.ListUnitsInBuild(), testing::ElementsAre(unit));
    EXPECT_EQ(Blue.GetUnitsCurrentForcePool(), (TDoubleList{{Brigade, 1}}));
}

TEST_F(Recruitment, ItKeepsToPoolCapacityAndMeans) {
    UnitDefs.Edit(Brigade).BuildWeight = 0;
    EXPECT_TRUE(Recruit(Brigade) && Recruit(Brigade));
    EXPECT_FALSE(Recruit(Brigade));
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, Brigade), RecruitRefusal::PoolExhausted);

    const int regiment = Id("uniLineRegiment");
    Blue.SetForcePool(regiment, 50);
    UnitDefs.Edit(regiment).BuildWeight = Blue.Regions->At(Capital).SumBuildWeight(ForceKind::Land) / 2 + 1;
    Blue.SetMoney(9);
    EXPECT_FALSE(Recruit(regiment));
    EXPECT_EQ(Blue.GetMoney(), 9);
    Blue.SetMoney(100);
    EXPECT_TRUE(Recruit(regiment));
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, regiment), RecruitRefusal::NoCapacity);
}

TEST_F(Recruitment, ReasonsForARefusal) {
    using namespace RecruitRefusal;
    const int village = Rgn("Mistmoor");
    const struct {
        const char* Unit;
        int Region, Want;
    } cases[] = {
        {"LineBrigade", Capital, None},
        {"LineBrigade", Rgn("LongRiver"), WaterRegion},
        {"LineBrigade", Rgn("Dustmarket"), NotOwned},
        {"MrvMilitia", Capital, OutsideArea},
        {"GuardBrigade", Capital, None},
        {"GuardBrigade", village, NotCapital},
        {"MarineBattalion", village, NoHarbor},
        {"Skirmishers", Capital, NotWild},
        {"SiegeBattery", village, NoIndustry},
        {"CoastalBattery", village, NoFort},
        {"ArmouredTrain", village, NoRailwayCity},
        {"BattleSquadron", village, NoShipyard},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Unit);
        const int def = Id(Concat("uni", c.Unit));
        UnitDefs.Edit(def).BuildWeight = 0;
        Blue.SetForcePool(def, 1);
        EXPECT_EQ(Blue.CanRecruitUnitIn(c.Region, def), c.Want);
    }

    TFaction& stranger = Nation("MRV");
    stranger.SetForcePool(Brigade, 1);
    EXPECT_EQ(stranger.CanRecruitUnitIn(Capital, Brigade), NotOwned);
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, Brigade), None) << "the stranger's answer is not the owner's";

    UnitDefs.Edit(Brigade).BuildAttributes = TAttributes("*Foundry* 2");
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, Brigade), MissingStructure);
    Blue.Regions->At(Capital).SetLoyalty(bldMinLoyaltyBuildUnit - 1);
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, Brigade), LowLoyalty);
}

TEST_F(Recruitment, NoUnitRestsOnWorksThatAreOnlyOrdered) {
    const int village = Rgn("Mistmoor"), battery = Id("uniCoastalBattery");
    UnitDefs.Edit(battery).BuildWeight = 0;
    Blue.SetForcePool(battery, 1);
    TStructure& fort = Build("CDV", village, "Fort");
    fort.BuildDaysLeft = fort.GetDef().Cost.Days;
    EXPECT_EQ(Blue.CanRecruitUnitIn(village, battery), RecruitRefusal::NoFort);
    --fort.BuildDaysLeft;
    EXPECT_EQ(Blue.CanRecruitUnitIn(village, battery), RecruitRefusal::None) << "it is being built";
}

TEST_F(Recruitment, WhoLacksRoomIsToldWhatIsMissing) {
    const int moor = Rgn("Mistmoor"); // without a town
    const auto tell = [&](std::string_view unit) {
        const int def = Id(Concat("uni", unit));
        Blue.SetForcePool(def, 1);
        EXPECT_EQ(Blue.CanRecruitUnitIn(moor, def), RecruitRefusal::NoCapacity);
        return DescribeRefusal(Blue, moor, *UnitDefs.Get(def), RecruitRefusal::NoCapacity);
    };
    EXPECT_EQ(tell("LineBrigade"), "The unit needs a town.");
    EXPECT_EQ(tell("BattleSquadron"), "The unit needs a harbour.");
    EXPECT_EQ(tell("Skirmishers"), "The region has room for 0, and the unit needs 1.") << "a town would not help";

    Build("CDV", moor, "Depot");
    UnitDefs.Edit(Brigade).BuildWeight = 4;
    EXPECT_EQ(tell("LineBrigade"), "The region has room for 3, and the unit needs 4.");
}

TEST_F(Recruitment, OnlyADecreeCallsUpReservistsInPeace) {
    const int reserve = Id("uniReserveBrigade");
    Blue.SetForcePool(reserve, 4);
    EXPECT_EQ(Blue.GetForcePoolAvailable(reserve), 0);
    rulUIExtForcePool = 1;
    EXPECT_EQ(Blue.GetForcePoolAvailable(reserve, IgnorePeace::Yes), 6);

    UnitDefs.Edit(reserve).BuildWeight = 0;
    Blue.SetObjective(Capital, 3);
    EXPECT_EQ(Blue.CanRecruitUnitIn(Capital, reserve), RecruitRefusal::PoolExhausted);
    Blue.Mobilize(50, "*Mobilize*");
    EXPECT_EQ(Blue.GetUnitDefCounts(reserve), 3);
    EXPECT_EQ(Blue.GetUnitDefCounts(Brigade), 0);
    EXPECT_EQ(Blue.GetMoney(), 1000);

    Raise("CDV", Capital, {"LineBrigade"});
    EXPECT_EQ(Blue.Demobilize(100, "*Mobilize*"), 3);
    EXPECT_EQ(CountMessages(Blue, MessageType::UnitDismissed), 3);
    EXPECT_EQ(Blue.GetMoney(), 1000 + 3 * 4 * 6);
    EXPECT_EQ(Blue.Groups.Count(), 1);
}

TEST_F(Recruitment, PoolsMoveOnToNewerUnits) {
    const int rifles = Id("uniRifleBrigade");
    Blue.SetForcePool(Brigade, 5);
    Blue.AI.PoolRatios.SetValue(Brigade, 70);
    EXPECT_TRUE(Blue.TransferForcePool(Brigade, rifles, 2));
    EXPECT_EQ(Blue.Military.ForcePool, (TDoubleList{{Brigade, 3}, {rifles, 2}}));
    EXPECT_TRUE(Blue.UpgradeForcePoolGeneration("Carbines", PoolUpgrade::Main));
    EXPECT_EQ(Blue.Military.ForcePool, (TDoubleList{{rifles, 5}}));
    EXPECT_EQ(Blue.AI.PoolRatios.GetValue(rifles), 70);
}

TEST_F(Recruitment, Prices) {
    const int mixed = Id("uniMixedBrigade"); // 3 x 10, 16 and 14 money; 60, 75 and 75 days
    EXPECT_EQ(Blue.GetUnitDefCost(mixed).Money, 60);
    EXPECT_EQ(Blue.GetUnitDefCost(mixed).Days, 75);
    Blue.SetInflation(10);
    EXPECT_EQ(Blue.GetUnitDefCost(mixed).Money, 3 * 11 + 18 + 15);
    Blue.AILevel = PlayedBy::HardAI;
    EXPECT_EQ(Blue.GetUnitDefCost(mixed).Money, 43);
    EXPECT_EQ(Blue.GetUnitDefCost(mixed).Days, 75);
}

TEST_F(Recruitment, TheSearchForAPlaceLeavesNoTrace) {
    const int wagons = Id("uniSupplyTrain"), target = Rgn("Grainheart");
    Blue.SetTransportAssetsUnitDef(wagons, Id("uniTransports"), wagons, Id("uniTransports"));
    Raise("CDV", target, {"LineRegiment"});
    const TDoubleList places = Blue.CalcListRecruitRegions(Brigade, target, LandTransport::No);

    ASSERT_TRUE(places.HasKey(Capital));
    EXPECT_GT(places.GetValue(Capital), 0);
    EXPECT_TRUE(std::is_sorted(places.begin(), places.end(), [](auto a, auto b) { return a.Value < b.Value; }));
    EXPECT_EQ(Blue.Groups.Count(), 1);
    EXPECT_EQ(CountOf(GameSim->Regions->GetItem(target).Groups), 1);
}

// --- Replacements

TEST_F(Recruitment, ReplacementsAreKeptByNationAndFamily) {
    constexpr auto Current = ReplacementList::Current;
    Blue.SetRemplNumber("CDV", Family::EliteInfantry, Current, 1500);
    EXPECT_EQ(Blue.GetRemplNumber("CDV", Family::EliteInfantry, Current), 999);
    EXPECT_EQ(Blue.GetRemplNumber("CMN", Family::EliteInfantry, Current), 0);
    Blue.ChangeRemplNumber("CDV", Family::EliteInfantry, Current, -5000);
    EXPECT_EQ(Blue.GetRemplNumber("CDV", Family::EliteInfantry, Current), 0);

    rulRPLCategories = true;
    Blue.SetRemplNumber("CDV", Family::EliteInfantry, Current, 7);
    EXPECT_EQ(Blue.GetRemplNumber("CDV", Family::Militia, Current), 7);
    ExpectLog("Erroneous model family:");
    EXPECT_EQ(Blue.GetRemplNumber("CDV", 200, Current), 0);
}

TEST_F(Recruitment, ReplacementsAreOrderedAsFarAsTheBudgetGoes) {
    GameSim->CurrentTurn += 2;
    ASSERT_TRUE(GameSim->IsProductionTurn());
    for (int count = 0; count < 10; ++count) Raise("CDV", Capital, {"LineBrigade"}); // 40 elements want 6 points
    const std::string key = Models.Get(Id("mdlLineInfantry"))->NationTag;
    Blue.SetRemplNumber(key, Family::LineInfantry, ReplacementList::Current, 1);
    EXPECT_EQ(Blue.GetReplacementCost(key, Family::LineInfantry).Money, 10);
    EXPECT_TRUE(AssetsAreEmpty(Blue.GetReplacementCost(key, Family::Cavalry)));
    const auto ordered = [&] {
        return Blue.GetComplexActor(Actor::Replacements, key, Concat(Family::LineInfantry)).Count;
    };

    TDoubleList budget = CostRecordToResourceList({.Money = 35, .Conscripts = 100, .Officers = 100, .WSU = 100});
    ASSERT_TRUE(Blue.BuildReplacements(budget));
    EXPECT_EQ(ordered(), 3);
    EXPECT_EQ(budget.GetValue(CostMerchandise(Cost::Money)), 5);
    EXPECT_EQ(Blue.GetMoney(), 1000) << "the host charges for them";

    budget = Blue.GetResourcesList();
    ASSERT_TRUE(Blue.BuildReplacements(budget));
    EXPECT_EQ(ordered(), 3 + 5);
}

TEST_F(Recruitment, MissingHitsAreListed) {
    (*Raise("CDV", Capital, {"LineBrigade"}).Elements().begin())->SetHits(12);
    Recruit(Brigade);
    const std::vector<TReplacementRecord> missing = Blue.ListMissingElements("CDV CMN");
    ASSERT_EQ(CountOf(missing), 1);
    EXPECT_EQ(missing[0].Slots[Family::LineInfantry], 8) << "recruits lack nothing yet";
}

TEST_F(Recruitment, TheForecastOfTrainingHoldsThroughTheSwayingMoraleOfAWar) {
    const ScopedValue noMoods(rulSocialMode, int(RuleMode::None));
    const auto forecast = [](TUnit& unit) {
        const TTrainingDays days = ForecastTraining(unit);
        return std::pair(days.Soonest / DaysPerTurn, days.Latest / DaysPerTurn);
    };
    const int ships = Id("uniFrigates");
    Blue.SetForcePool(ships, 1);
    Blue.SetMorale(100);
    TUnit& unit = *Recruit(ships);
    for (int cohesion = 1; unit.GetRecoveryDays() > 6 * DaysPerTurn; ++cohesion) unit.SetCohesionAll(cohesion);
    EXPECT_EQ(forecast(unit), std::pair(6, 6));
    DeclareWar("CDV", "STU");
    EXPECT_EQ(forecast(unit), std::pair(6, 7)) << "they are in time by a few days only";
    constexpr int fewDays = 5;
    for (int cohesion = 1; unit.GetRecoveryDays() > 5 * DaysPerTurn + fewDays; ++cohesion)
        unit.SetCohesionAll(cohesion);
    EXPECT_EQ(forecast(unit), std::pair(5, 6)) << "and here they are too late by a few";

    unit.SetCohesionAll(unit.GetAverageMaxCohesion());
    EXPECT_EQ(unit.GetRecoveryDays(), 0);
    EXPECT_EQ(forecast(unit), std::pair(1, 1)) << "nobody is let go before the turn is played";
}

TEST_F(Recruitment, TheForecastOfTrainingKnowsThatTheMoodMayChange) {
    TRegionCmn& people = *GameSim->Regions->Fetch(Capital);
    const int guards = Id("uniGuardBrigade"); // raised in the capital alone
    Blue.SetForcePool(guards, 2);
    const auto forecast = [&](int contentment, int mood) {
        people.Contentment = contentment;
        people.PopBehaviour = mood;
        const TTrainingDays days = ForecastTraining(Blue, *UnitDefs.Get(guards)).value_or(TTrainingDays{});
        return std::pair(days.Soonest, days.Latest);
    };
    while (TurnInYear(GameSim->CurrentTurn + 1) != 0) ++GameSim->CurrentTurn; // moods are drawn as a year begins
    const auto [soonest, latest] = forecast(30, Behaviour::Normal);
    EXPECT_EQ(soonest, latest) << "nobody cheers here";
    EXPECT_EQ(forecast(90, Behaviour::Content), std::pair(latest - DaysPerTurn, latest));
    PopBhv_ProdContent = 105;
    PopBhv_ProdEnthusiast = 111;
    EXPECT_EQ(forecast(90, Behaviour::Content).first, latest) << "they miss the month by half a day";
    PopBhv_ProdEnthusiast = 200;
    EXPECT_LT(forecast(90, Behaviour::Normal).first, latest);
    const auto [first, last] = forecast(90, Behaviour::Normal);
    const TTrainingDays left = ForecastTraining(*Recruit(guards));
    EXPECT_EQ(std::pair(left.Soonest, left.Latest), std::pair(first, last)) << "once it is raised, it is told the same";
    GameSim->CurrentTurn += 2;
    EXPECT_EQ(forecast(90, Behaviour::Normal), std::pair(latest, latest)) << "they keep their mood all year";
}

} // namespace
