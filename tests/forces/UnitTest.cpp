// Units: supply, damage, the fate of leaders, combining and splitting.
#include "forces/Troops.h"

#include <set>

namespace {

using Unit = Troops;

std::vector<int> StocksOf(const TUnit& unit) {
    std::vector<int> stocks;
    for (const TSubUnit* element : unit.Elements) stocks.push_back(element->SupplyGen);
    return stocks;
}

void SetStocks(const TUnit& unit, std::vector<int> stocks) {
    for (int index = 0; index < unit.Count(); ++index) unit.GetSubUnit(index)->SupplyGen = stocks.at(index);
}

TEST_F(Unit, SharesSupplyInWholeShortfalls) {
    TUnit& brigade = Lone("LineBrigade");
    // Each uses 2 and stores 7.
    const std::pair<std::vector<int>, std::vector<int>> cases[] = {{{7, 0, 0, 1}, {2, 2, 2, 2}},
                                                                   {{3, 0, 0, 1}, {2, 0, 0, 2}},
                                                                   {{6, 2, 2, 2}, {2, 2, 2, 6}},
                                                                   {{2, 2, 2, 13}, {7, 7, 2, 3}},
                                                                   {{30, 7, 7, 7}, {7, 7, 7, 30}}};
    for (const auto& [before, after] : cases) {
        SetStocks(brigade, before);
        brigade.RedistributeSupplies();
        EXPECT_EQ(StocksOf(brigade), after);
    }
}

TEST_F(Unit, UsesOnlyItsExcessButConsumesWhatItHas) {
    TUnit& brigade = Lone("LineBrigade");
    SetStocks(brigade, {2, 2, 2, 5});
    EXPECT_FALSE(brigade.UseSupplies(SupplyType::General, 4));
    EXPECT_TRUE(brigade.UseSupplies(SupplyType::General, 3));
    EXPECT_EQ(StocksOf(brigade), (std::vector{1, 1, 1, 5}));
    EXPECT_TRUE(brigade.ConsumeSupplies(SupplyType::General));
    EXPECT_FALSE(brigade.ConsumeSupplies(SupplyType::General));
    brigade.AddSupplies(SupplyType::General, 6);
    EXPECT_EQ(StocksOf(brigade), (std::vector{2, 2, 1, 1}));

    ExpectLog("Unknown supply type");
    EXPECT_EQ(brigade.GetTotalCurrentSupplies(3), 0);
}

TEST_F(Unit, StarvesFasterWithEveryTurn) {
    Foot.SupHitPen = 10;
    TUnit& regiment = Lone("LineRegiment");
    LoadDice(100);
    EXPECT_EQ(regiment.ApplyUnsuppliedHitLoss(Home), 2);
    regiment.SetHitsAll(20);
    EXPECT_EQ(regiment.ApplyUnsuppliedHitLoss(Home), 3);
    EXPECT_EQ(regiment.GetAverageCohesion(), 75);
}

TEST_F(Unit, RecordsDestroyedElementsAsOneLoss) {
    TFaction& nation = Nation("CDV");
    nation.Losses.Cause = 0;
    TUnit& brigade = Lone("LineBrigade");
    EXPECT_EQ(brigade.ApplyHitDamage({.Hits = 500, .UnitDamageParam = 50}), DamageResult::Survives);
    EXPECT_EQ(brigade.GetTotalHits(), 40) << "none goes below the floor";

    EXPECT_EQ(brigade.ApplyHitDamage({.Hits = 40}), DamageResult::Destroyed);
    ASSERT_EQ(nation.Losses.Pending.Count(), 1);
    EXPECT_EQ(nation.Losses.Pending[0].LostCount, 4);
    EXPECT_EQ(nation.Losses.Pending[0].GroundNames.size(), 4u);
}

TEST_F(Unit, ALeaderWithoutTroopsIsSavedKilledOrCaptured) {
    Build("CDV", Next, "City");
    auto strikeDown = [&]() -> TUnit& {
        TUnit& leader = UnitOf(Army({"Brigadier", "LineRegiment"}), "Brigadier");
        EXPECT_EQ(leader.ApplyHitDamage({.Hits = 1}), DamageResult::OnlyLeadersLeft);
        return leader;
    };

    LoadDice(90);
    TUnit& saved = strikeDown();
    const TGroup& army = *saved.GetParentGroup();
    EXPECT_EQ(saved.ResolveLeaderFate(), DamageResult::OnlyLeadersLeft);
    EXPECT_EQ(std::tuple(saved.StartSubSpace, saved.Fixed, saved.GetTotalHits()), std::tuple(Next, 6, 1));
    EXPECT_FALSE(army.GetCommander());

    LoadDice(91);
    EXPECT_EQ(strikeDown().ResolveLeaderFate(), DamageResult::Destroyed);

    DeclareWar("MRV", "CDV");
    Raise("MRV", Home, {"MrvLineBrigade"});
    Nation("MRV").Military.PrisonersRegion = Rgn("Dustmarket");
    LoadDice(20);
    TUnit& captive = strikeDown();
    EXPECT_EQ(captive.ResolveLeaderFate(), DamageResult::OnlyLeadersLeft);
    EXPECT_EQ(std::pair(captive.StartSubSpace, captive.Fixed), std::pair(Rgn("Dustmarket"), FixedForGood));
    EXPECT_EQ(captive.GetLeader()->CapturedFromFactionUID, Nation("CDV").UID);
}

TEST_F(Unit, ALeaderFindsNoRefugeInACapitalThatHasFallen) {
    Nation("CDV").Victory.KeyRegions.SetValue(Next, 2);
    LoadDice(1);
    TUnit& leader = UnitOf(Army({"Brigadier", "LineRegiment"}), "Brigadier");
    EXPECT_EQ(leader.ApplyHitDamage({.Hits = 1}), DamageResult::OnlyLeadersLeft);
    EXPECT_FALSE(leader.GetRegionForInstantRedeploy({}));
    Build("CDV", Next, "City");
    EXPECT_TRUE(leader.GetRegionForInstantRedeploy({}));
}

TEST_F(Unit, EndsItsRefitAtHalfCohesion) {
    TUnit& brigade = Lone("LineBrigade");
    brigade.SetElementsMarked(true);
    brigade.SetHitsAll(1);
    brigade.SetCohesionAll(50);
    brigade.GetSubUnit(2)->SetCohesion(20);
    EXPECT_EQ(brigade.GetFlaggedPercent(), 40);
    EXPECT_FALSE(brigade.EndRefit());
    brigade.SetCohesionAll(50);
    EXPECT_TRUE(brigade.EndRefit());
    EXPECT_EQ(brigade.GetHitsPercent(), 100);
}

TEST_F(Unit, ABrigadeThatHasLostHalfItsRegimentsIsAtHalfStrength) {
    TUnit& brigade = Lone("LineBrigade");
    while (brigade.Count() > 2) brigade.RemoveSubUnit(*brigade.GetSubUnit(0));
    brigade.GetParentGroup()->Update(UpdateLevel::Full);
    EXPECT_EQ(brigade.GetParentGroup()->GetHitsPercent(HitsAgainst::Nominal), 50);
}

TEST_F(Unit, ADivisionGivesBackWhatItAbsorbed) {
    TGroup& army = Army({"DivisionStaff", "Brigadier", "LineBrigade", "CavalryBrigade"});
    TUnit &division = UnitOf(army, "DivisionStaff"), &foot = UnitOf(army, "LineBrigade");
    foot.Name = "Kings | Queens & Co";
    const int regiment = foot.GetSubUnit(0)->UID;
    ASSERT_TRUE(division.Combine(std::vector{&UnitOf(army, "Brigadier"), &UnitOf(army, "CavalryBrigade"), &foot}));
    ASSERT_EQ(army.Count(), 1);
    EXPECT_EQ(division.GetCombinedCount(), 3);
    EXPECT_EQ(army.GetCommander(), division.GetSubUnit(0));
    EXPECT_EQ(division.GetSubUnit(1)->GetFamily(), Family::HQDiv);
    EXPECT_EQ(division.FindCombinedNameOfElement(regiment), "Kings / Queens / Co");
    EXPECT_FALSE(division.IsInCombinedInfo(regiment % 1000));

    ASSERT_TRUE(division.SplitCombined());
    const TUnit& back = UnitOf(army, "LineBrigade");
    EXPECT_EQ(back.Name, "Kings / Queens / Co");
    EXPECT_EQ(back.CountElementsOfType(Family::LineInfantry), 4);
    EXPECT_EQ(Nation("CDV").GetUnitByUID(back.UID), &back);
    EXPECT_EQ(division.Count(), 5);
}

TEST_F(Unit, RefusesWhatDoesNotFit) {
    const struct {
        const char *Receiver, *Joining;
        bool Fits;
    } cases[] = {{"DivisionStaff", "LineBrigade", true},  {"DivisionStaff", "DivisionStaff", false},
                 {"DivisionStaff", "SupplyTrain", false}, {"DivisionStaff", "ArmouredTrain", false},
                 {"LineBrigade", "LineRegiment", false},  {"ArmyStaff", "Marshal", true},
                 {"ArmyStaff", "LineRegiment", false}};
    for (const auto& c : cases)
        EXPECT_EQ(Lone(c.Receiver).CanCombineWith(Lone(c.Joining)), c.Fits) << c.Receiver << " + " << c.Joining;

    TGroup& army = Army({"DivisionStaff", "Thornevale"});
    TUnit& division = UnitOf(army, "DivisionStaff");
    EXPECT_FALSE(division.CanCombineWith(division));
    ASSERT_TRUE(division.CombineWith(UnitOf(army, "Thornevale")));
    EXPECT_FALSE(division.CanCombineWith(Lone("Brigadier")));
    EXPECT_FALSE(division.CanCombineWith(*Raise("STU", Home, {"StuLineBrigade"}).GetUnit(0)));
}

TEST_F(Unit, ReplacesALostRegimentInItsBrigade) {
    TGroup& army = Army({"DivisionStaff", "LineBrigade"});
    TUnit& division = UnitOf(army, "DivisionStaff");
    ASSERT_TRUE(division.CombineWith(UnitOf(army, "LineBrigade")));
    EXPECT_FALSE(division.HasMissingElements());

    division.RemoveSubUnit(*division.GetSubUnit(2));
    EXPECT_FALSE(division.ReinforceFamily(Family::Cavalry));
    const TSubUnit* replacement = division.ReinforceFamily(Family::LineInfantry);
    ASSERT_TRUE(replacement);
    EXPECT_TRUE(division.IsInCombinedInfo(replacement->UID));
    EXPECT_FALSE(division.HasMissingElements());
}

TEST_F(Unit, AsksForTheArmThatItLacksWhateverTheOthersAreArmedWith) {
    TUnit& mixed = Lone("MixedBrigade");
    auto foot = [&] { return FirstWhere(mixed.Elements, [&](TSubUnit* e) { return e->ModelUID == Foot.UID; }); };
    foot()->ChangeModelType(Id("mdlEliteInfantry"), RenameElement::No);
    Nation("CDV").AddObsoleteModelGen(Foot.Generation);
    mixed.RemoveSubUnit(*FirstWhere(mixed.Elements, [](TSubUnit* e) { return e->GetFamily() == Family::Cavalry; }));
    EXPECT_EQ(mixed.GetMissingModel(Family::LineInfantry), NoUID);
    EXPECT_EQ(mixed.GetMissingModel(Family::Cavalry), Id("mdlCavalry"));

    mixed.RemoveSubUnit(*foot());
    EXPECT_EQ(mixed.GetMissingModel(Family::LineInfantry), Id("mdlRifleInfantry"));
}

TEST_F(Unit, TheLastSurvivorIsAgainOfTheBrigadeThatItCameWith) {
    TGroup& army = Army({"DivisionStaff", "LineBrigade", "LineBrigade"});
    TUnit& division = UnitOf(army, "DivisionStaff");
    for (const char* name : {"First Foot", "Second Foot"}) {
        TUnit& brigade = UnitOf(army, "LineBrigade");
        brigade.Name = name;
        ASSERT_TRUE(division.CombineWith(brigade));
    }
    TSubUnit& survivor = *division.GetByUID(division.GetCombinedUnitInfos(1)->ElementUIDs[0]);
    survivor.ChangeModelType(Id("mdlRifleInfantry"), RenameElement::No);
    for (TSubUnit* element : division.Elements.Snapshot())
        if (element != &survivor) element->SetHits(0);

    EXPECT_EQ(division.RemoveDestroyedElements(UpdateGroup::Yes), DamageResult::Survives);
    EXPECT_EQ(division.GetUnitDef().Name, "Line Brigade");
    EXPECT_EQ(division.GetDisplayName(), "Second Foot");
    EXPECT_TRUE(division.HasMissingElements());
}

TEST_F(Unit, CountsAsWhatItsElementsHaveBecome) {
    TUnit& militia = Lone("Militia");
    ASSERT_EQ(militia.GetSubType(), SubType::Militia);
    for (TSubUnit* element : militia.Elements) element->ChangeModelType(Foot.UID, RenameElement::No);
    EXPECT_EQ(militia.GetSubType(), SubType::Regular);
}

TEST_F(Unit, ShowsTheFlagOfItsOwnerWhenAllNationsHaveItsLike) {
    EXPECT_EQ(Army({"General", "LineBrigade"}).GetDisplayFaction(), &Nation("CDV").GetDef());
}

TEST_F(Unit, KeepsElementsOfAnUnknownFamilyLast) {
    EditModel("Cavalry").Family = Family::None;
    TUnit& mixed = Lone("MixedBrigade");
    ExpectLog("have an erroneous family type");
    mixed.SortSubUnits();
    ASSERT_EQ(mixed.Count(), 5);
    EXPECT_GT(mixed.GetSubUnit(0)->UID, mixed.GetSubUnit(1)->UID);
    EXPECT_EQ(mixed.GetSubUnit(4)->GetFamily(), Family::None);
}

TEST_F(Unit, DropsDamagedEntries) {
    TUnit& brigade = Lone("LineBrigade");
    brigade.CombinedInfo = "Ghosts|99999||1 2&";
    ExpectLog("Erroneous Unit Definition value");
    EXPECT_FALSE(brigade.GetCombinedUnitInfos(0));
    EXPECT_EQ(brigade.GetCombinedCount(), 0);
}

TEST_F(Unit, ItsCostsAreFrozenOnlyWhileATurnIsHosted) {
    TUnit& regiment = Lone("LineRegiment");
    const int fair = regiment.GetMoveCost(Home, Next);
    GameSim->Host->Hosting = true;
    EXPECT_EQ(regiment.GetMoveCost(Home, Next), fair);
    GameSim->Weather->SetWeather(Next, WeatherKind::Mud);
    EXPECT_EQ(regiment.GetMoveCost(Home, Next), fair);
    GameSim->Host->Hosting = false;
    EXPECT_GT(regiment.GetMoveCost(Home, Next), fair);

    GameSim->Regions->GetItem(Next).BlockState = Block::ByEvent;
    EXPECT_EQ(regiment.GetMoveCost(Home, Next), Impassable);
    EXPECT_EQ(regiment.GetParentGroup()->Move.MoveBlockReason, MoveBlock::RegionBlocked);
}

TEST_F(Unit, TheComputerPlansAroundWhatItFears) {
    TUnit& regiment = Lone("LineRegiment");
    TPathPlanning& plan = GameSim->Host->Planning;
    Nation("CDV").Regions->At(Next).AI.AIThreat = 10000;
    EXPECT_LT(regiment.GetNodeCost(Home, Next), Impassable);
    plan.Active = true;
    EXPECT_EQ(regiment.GetNodeCost(Home, Next), Impassable);
    plan.Target = Next;
    EXPECT_LT(regiment.GetNodeCost(Home, Next), Impassable);
    plan.Passable.assign(RegionDefs.Count(), false);
    EXPECT_EQ(regiment.GetNodeCost(Home, Next), Impassable);
}

TEST_F(Unit, AnswersWhenEmptyLeaderlessOrWithoutHits) {
    TGroup& army = Army({"Marshal", "LineRegiment"});
    UnitOf(army, "LineRegiment").SetHitsAll(0);
    army.CreateUnit(Id("uniLineBrigade"));
    for (TUnit* unit : army.Units) {
        SCOPED_TRACE(unit->Name);
        for (auto query :
             {&TUnit::GetPower, &TUnit::GetCohesionPercent, &TUnit::GetAverageCohesion, &TUnit::GetAverageMaxCohesion,
              &TUnit::GetAverageEvasion, &TUnit::GetAverageProtection, &TUnit::GetExperienceLevel, &TUnit::GetHideValue,
              &TUnit::GetMenCount, &TUnit::GetMainFamily, &TUnit::GetUnitFamily, &TUnit::GetSubType,
              &TUnit::GetMoveType, &TUnit::GetMinMoveRatio, &TUnit::GetRecoveryDays, &TUnit::GetFlaggedPercent,
              &TUnit::GetLeaderRecoveryChance, &TUnit::GetLeaderBonusPercent, &TUnit::GetCombiUnitType})
            EXPECT_GE((unit->*query)(), 0);
        EXPECT_EQ(unit->GetAverageDailyRecovery(), 0);
        EXPECT_FALSE(unit->GetDisplayName().empty() || unit->GetShortName().empty() ||
                     unit->GetArmyImageName().empty());
        EXPECT_EQ(unit->CanEnterRegion(Next), unit->Count() > 0);
        unit->NeedsSupplies();
        EXPECT_FALSE(unit->SplitCombined());
    }
}

TEST_F(Unit, NoElementIsLostInALongReorganisation) {
    for (int armies = 0; armies < 3; ++armies)
        Army({"Marshal", "General", "Brigadier", "DivisionStaff", "DivisionStaff", "LineBrigade", "LineBrigade",
              "MixedBrigade", "CavalryBrigade", "FieldBattery", "LineRegiment"});
    const std::multiset<int> all = ElementUIDs(Nation("CDV"));
    auto anyOf = [](const auto& list) { return list[Random(list.Count())]; };

    for (int step = 1; step <= 1500; ++step) {
        TFaction& nation = Nation("CDV");
        TGroup &group = *anyOf(nation.Groups), &other = *anyOf(nation.Groups);
        TUnit& unit = *anyOf(group.Units);
        switch (Random(12)) {
        case 0: unit.SplitCombined(SplitBy::Excess); break;
        case 1: unit.SplitCombined(SplitBy::Share); break;
        case 2:
            unit.SliceToElements(SliceOff::Leaders);
            group.Update(UpdateLevel::Full);
            break;
        case 3: group.AddGroup(other, FreeEmpty::Yes); break;
        case 4: group.Split({.LineCount = 2, .ArtilleryCount = 1}); break;
        case 5:
            if (&other != &group) other.BorrowUnit(unit, FreeEmpty::Yes);
            break;
        case 6:
            if (group.IsGHQStack())
                group.DissolveGHQStack();
            else if (group.CanCreateGHQ())
                group.CreateGHQStack();
            break;
        case 7: group.CreateHQStack(nullptr, AllowCombined::Yes, WithinGHQRange::No); break;
        default:
            for (TUnit* receiver : group.Units.Snapshot())
                if (receiver->IsCombatUnit() && receiver->CombineWith(unit)) break;
        }
        ReleaseRetired();
        if (step % 100 == 0) SaveAndLoad();
        ASSERT_EQ(ElementUIDs(Nation("CDV")), all) << step;
        for (const TGroup* each : Nation("CDV").Groups)
            for (const TUnit* held : each->Units) {
                ASSERT_EQ(Nation("CDV").GetUnitByUID(held->UID), held) << step;
                ASSERT_EQ(held->GetParentGroup(), each) << step;
            }
    }
}

} // namespace
