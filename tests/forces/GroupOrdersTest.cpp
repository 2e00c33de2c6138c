// Special orders, building, supply, hiding and labels of groups; and groups with next to nothing in them.
#include "Troops.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "rules/UStrucDef.h"

namespace {

using GroupOrders = Troops;
using namespace SpecialOrder;

TEST_F(GroupOrders, FixedAndInactiveGroupsLoseMostOrders) {
    rulOpReserve = 1; // by rank: under the chain of command a lone army has nobody to keep step with
    TGroup& army = Army({"General", "LineBrigade"});
    const auto usable = [&] {
        army.ClearSpecOrderCache();
        std::vector<int> orders;
        for (int order : {EnterStructure, Assault, ForcedMarch, SynchMove, DistantUnload, SplitUnit})
            if (army.CanUseSpecOrder(order)) orders.push_back(order);
        return orders;
    };
    EXPECT_THAT(usable(), testing::ElementsAre(EnterStructure, Assault, ForcedMarch, SynchMove, SplitUnit));
    army.GetCommanderUnit()->Activated = 0;
    EXPECT_THAT(usable(), testing::ElementsAre(EnterStructure, SynchMove, SplitUnit));
    army.SetUnitsFixed(2);
    EXPECT_THAT(usable(), testing::ElementsAre(EnterStructure, SplitUnit));
}

TEST_F(GroupOrders, TroopsAboardInterceptNobody) {
    const auto canIntercept = [](std::initializer_list<std::string_view> units) {
        return Raise("CDV", Rgn("LowerGulf"), units).CanUseSpecOrder(NavalIntercept);
    };
    EXPECT_FALSE(canIntercept({"Transports", "LineBrigade"}));
    EXPECT_TRUE(canIntercept({"Transports", "Frigates"}));
}

TEST_F(GroupOrders, DaysRunOnWhileAnOrderOfSeveralDaysRemains) {
    TGroup& army = Army({"LineBrigade"});
    army.SetSpecOrder(Entrench, true);
    army.SpecOrderDays = 4;
    EXPECT_TRUE(army.SetSpecOrder(ForcedMarch, true));
    EXPECT_EQ(army.SpecOrderDays, 4);
    EXPECT_FALSE(army.SetOrderList({ForcedMarch}));
    EXPECT_EQ(army.SpecOrderDays, 0);
    EXPECT_TRUE(army.HasSpecOrder(ForcedMarch));

    army.SpecOrders = {DestroyFort, RebuildRail};
    army.SpecOrderDays = 4;
    EXPECT_TRUE(army.SetOrderList({RebuildRail}));
    EXPECT_EQ(army.SpecOrderDays, 0) << "they were those of the other order";
}

TEST_F(GroupOrders, ChancesAndTimes) {
    TGroup& army = Army({"General", "LineBrigade"});
    EXPECT_EQ(army.GetSpecOrderChance(), 5 * 8 + 5 * 4);
    UnitOf(army, "LineBrigade").Supplied = 0;
    EXPECT_EQ(army.GetSpecOrderChance(), 60 - 15);
    EXPECT_EQ(army.GetAmbushChance(), 0);

    EXPECT_EQ(army.GetEntrenchTime(), 7 - 4);
    EditModel("Engineers").Abilities.clear();
    TGroup& diggers = Raise("CDV", Next, {"LineBrigade", "Engineers"});
    diggers.Entrenchment = 1;
    EXPECT_EQ(diggers.GetEntrenchTime(), (7 + 1) * 2 - 5);

    army.Posture = Posture::Passive;
    army.ValidateROE();
    EXPECT_EQ(army.GetROE(), 3);
}

TEST_F(GroupOrders, AFortCostsGunsAndWarSupplyOrNothingAtAll) {
    TFaction& nation = Nation("CDV");
    TGroup& army = Army({"General", "FieldBattery"});
    nation.SetWSU(5);
    army.BuildStructure(BuildFort);
    EXPECT_EQ(nation.GetWSU(), 5);
    EXPECT_EQ(army.Count(), 2);

    nation.SetWSU(20);
    TStrucDef& def = StrucDefs.Edit(Id("stcFort"));
    def.Elements[2] = {SubType::Artillery, 1};
    army.BuildStructure(BuildFort);
    EXPECT_EQ(nation.GetWSU(), 20) << "one battery does not pay for two";
    EXPECT_EQ(army.pStartRegion()->FindFort(), nullptr);

    def.Elements[2] = {};
    army.BuildStructure(BuildFort);
    EXPECT_EQ(nation.GetWSU(), 14);
    EXPECT_EQ(army.Count(), 1);
    const TStructure& fort = Need(army.pStartRegion()->FindFort(), "fort");
    EXPECT_FALSE(fort.IsBuilt());

    def.MaxLevel = 2;
    for (int attempt = 0; attempt < 2; ++attempt) Army({"FieldBattery"}).BuildStructure(BuildFort);
    EXPECT_EQ(fort.Level, 2);
    EXPECT_EQ(nation.GetWSU(), 8) << "a fort at its highest level takes nothing";
}

TEST_F(GroupOrders, SupplyGoesToTheTroopsBeforeTheWagons) {
    constexpr int General = SupplyType::General;
    TGroup& army = Army({"LineBrigade", "SupplyTrain"});
    for (TSubUnit* element : army.Elements()) element->SupplyGen = element->IsSupport() ? 10 : 0;
    army.ShareSupply();
    EXPECT_EQ(UnitOf(army, "LineBrigade").GetTotalCurrentSupplies(General), 4 * 7);
    EXPECT_EQ(army.GetSourceCurrentSupplies(General), 40 - 28);
    EXPECT_DOUBLE_EQ(army.GetSupplyDays(General), 40.0 / 8);

    TSubUnit& hungry = Regiment();
    hungry.SupplyGen = 2;
    army.TransferSupply(*hungry.GetGroup(), General, SourcesOnly::Yes, 100);
    EXPECT_EQ(hungry.SupplyGen, 7);
    EXPECT_EQ(army.GetSourceCurrentSupplies(General), 7);
    EXPECT_EQ(army.RemoveSupplyPoints(General, 20, SourcesOnly::No), 0);
    EXPECT_EQ(army.GetTotalCurrentSupplies(General), 15);
    EXPECT_EQ(army.GetSourceCurrentSupplies(General), 0);
    EXPECT_EQ(army.AddSupplyPoints(General, 100, SourcesOnly::Yes), 20);

    LoadDice(100);
    EXPECT_EQ(Army({"LineBrigade"}).ApplySupplyDecay(100), 3 * 7) << "the first element keeps its own";
}

TEST_F(GroupOrders, StoresLastAsLongAsTheRationsOfAGoodQuartermasterAllow) {
    Teach(EditModel("General"), Appliance::Group, AbilityKind::SupplyUsage, {-50});
    TGroup& army = Army({"General", "LineBrigade"});
    ASSERT_EQ(army.GetSupUsageModifier(), 50);
    int turns = 0;
    const double promised = army.GetSupplyDays(SupplyType::General);
    for (TUnit& brigade = UnitOf(army, "LineBrigade"); brigade.HasSupplyExcess(); ++turns)
        brigade.ConsumeSupplies(SupplyType::General);
    EXPECT_DOUBLE_EQ(promised, turns);
}

TEST_F(GroupOrders, WhoCarriesNoAmmunitionDoesNotLackIt) {
    TGroup& warriors = Army({"Warband"});
    ASSERT_EQ(warriors.GetTotalSuppliesStorage(SupplyType::Ammo), 0);
    EXPECT_EQ(warriors.GetSupplyPercent(SupplyType::Ammo), 100);
}

TEST_F(GroupOrders, HidingAndPatrolling) {
    TGroup& army = Army({"LineBrigade"});
    EXPECT_EQ(army.GetHideValue(WeatherKind::Fair), 1 + 1) << "its own, and for being small";
    for (const bool isInside : {true, false}) { // whoever has looked at it meanwhile
        army.SetInStructure(isInside);
        EXPECT_EQ(army.GetHideValue(WeatherKind::Fair), isInside ? 1 : 2);
    }
    EXPECT_FALSE(army.IsSeenBy(Nation("STU")));
    EditModel("Cavalry").DetectLand = 9;
    Raise("STU", Home, {"CavalryBrigade"});
    EXPECT_TRUE(army.IsSeenBy(Nation("STU")));

    cbtProtCoef = 80;
    army.Entrenchment = 2;
    EXPECT_EQ(army.GetPatrolValue(), 62) << "40, 50, then 62.5";
    cbtProtCoef = sieValueForSiegeBonus = 0;
    army.ResetCaches();
    EXPECT_EQ(army.GetPatrolValue(), 40 * 100 * 100);
    EXPECT_GT(Army({"FieldBattery"}).GetSiegeAttackValue(), 0);
}

TEST_F(GroupOrders, ALongNameIsBrokenIntoTwoLines) {
    struct TLetters : TDisplay {
        int Width = 0;
        int MapLabelWidth() const override { return Width; }
        TSize MeasureText(const TZKFont&, std::string_view text) const override { return {10 * CountOf(text), 10}; }
    } letters;
    SetDisplay(&letters);
    const OnExit headless([] { SetDisplay(nullptr); });
    TextLengthCoeff = 100;
    if (Fonts.Count() == 0) Fonts.Add({});

    struct {
        int Width;
        const char *Name, *First, *Second;
    } cases[] = {{125, "Royal Army", "Royal Army", ""},
                 {125, "Old Grenadiers", "Old", "Grenadiers"},
                 {125, "Army of the Northern Marches", "Army of the", "Northern Mar"},
                 {3, "Royal Army", "", ""}};
    TGroup& army = Army({"LineBrigade"});
    for (const auto& c : cases) {
        letters.Width = c.Width;
        army.SetName(c.Name);
        EXPECT_EQ(army.Display.DisplayLine1, c.First);
        EXPECT_EQ(army.Display.DisplayLine2, c.Second);
    }
}

// --- Odd groups

template <class... Queries>
void AskAll(TGroup& group, Queries... queries) {
    ((void)(group.*queries)(), ...);
}

void AskEverything(TGroup& group) {
    using G = TGroup;
    AskAll(group, &G::GetStrength, &G::GetMaxRange, &G::GetCohesionPercent, &G::KeepsFighting, &G::GetTrafficWeight,
           &G::GetCommanderRank, &G::GetCommandSurplus, &G::IsOverCommandCap, &G::GetLeadersCommandSurplus,
           &G::GetNonCombatSize, &G::GetLeadershipValue, &G::IsActivated, &G::GetFixationChance, &G::GetNATOSize,
           &G::GetNationTag, &G::GetChiefOfStaff, &G::GetFreeChildHQSlots, &G::GetGHQName, &G::GetDetectLand,
           &G::GetDetectSea, &G::GetEvasionValue, &G::GetPatrolValue, &G::GetFriendlyPatrol, &G::GetOpMobilityNeed,
           &G::GetSupplyState, &G::GetSupUsageFactor, &G::GetLowestSupplyDays, &G::HasSourceFreeStorage,
           &G::GetMissingPower, &G::GetWeatherAttritionBase, &G::GetWeight, &G::GetFreeTransportCapacity,
           &G::GetLinkStatus, &G::GetArrivalStatus, &G::GetLowestMoveRatio, &G::GetMoveSound, &G::GetMoveProgress,
           &G::GetSpecOrderChance, &G::GetAmbushChance, &G::GetSurpriseChance, &G::GetMaxEntrenchment,
           &G::GetEntrenchTime, &G::IsBesieged, &G::CanSeizeEnemyStructures, &G::GetFamilySetAPercent,
           &G::GetFamilies52To55Percent, &G::HasOnlyFamilySetB, &G::IsOpenSeaFleet, &G::HasTrackedUnit,
           &G::PickRandomUnit, &G::GetMenCount, &G::GetAverageTQ, &G::GetBattleTerrain, &G::GetSiegeAttackValue,
           &G::GetSiegeDefenseValue, &G::GetDebugText, &G::GetVPWorth, &G::GetBlockadeValue, &G::CanBreach,
           &G::GetBuildableStrucList, &G::GetCallOffChance, &G::GetCommandEfficiency, &G::CanNavalBombard,
           &G::GetAverageLinePower, &G::CanBombard, &G::IsGroundedForAir, &G::GetDisplayFaction, &G::GetNumberFromName,
           &G::GetFactionArea, &G::ShareSupply, &G::UpdateName, &G::CalcPathCosts, &G::ApplyPostureRules,
           &G::RefreshAdjacentRegions, &G::SpreadSynchMove, &G::ApplyMoveAttrition);
    const int region = group.StartSubSpace;
    for (int order = -1; order <= SpecialOrder::Count; ++order) group.CanUseSpecOrder(order);
    EXPECT_GE(group.GetHideValue(WeatherKind::Fair), 1);
    EXPECT_GE(group.GetRetreatChance(1, WeatherKind::Fair), 0);
    EXPECT_GE(group.GetDamageCapabilityAtRange({.IgnoreEntrenchment = true}), 0);
    EXPECT_GE(group.GetAverageAttackFirePercent(region), 0);
    EXPECT_GE(group.GetAverageLocalDayCost(TroopRole::NonSupport), 0);
    EXPECT_EQ(group.GetPathCost(), 0);
    EXPECT_EQ(group.Split({.LineCount = 1}), nullptr);
    EXPECT_EQ(group.MakeRetreat(0), NoUID);
    EXPECT_FALSE(group.HasStraitBlockers(NoUID, region));
    group.GetStrongestUnitDefUID(ModelClass::Air);
    group.PickUnitByCriteria({}, {PickCriterion::Need, PickCriterion::Hiding});
}

TEST_F(GroupOrders, OddGroupsAnswerEveryQuery) {
    TGroup& empty = Army({"LineRegiment"});
    empty.RemoveUnit(*empty.GetUnit(0));
    empty.ResetAllCaches();
    AskEverything(empty);
    EXPECT_EQ(empty.GetStrength(), 0);
    EXPECT_EQ(empty.GetAverageTQ(), 1);

    AskEverything(Army({"General"}));

    TSubUnit& spent = Regiment();
    spent.Hits = 0;
    spent.GetGroup()->Update(UpdateLevel::Full);
    AskEverything(*spent.GetGroup());

    const int island = Rgn("Stormskerry");
    RegionDefs.Get(island)->Links.clear();
    Nation("CDV").RebuildPathfinderLinks();
    TGroup& marooned = Raise("CDV", island, {"LineBrigade"});
    AskEverything(marooned);
    EXPECT_FALSE(marooned.PathExists(Home));
}

} // namespace
