// The actions on stocks, pools, structures, game actors and military parameters.
#include "Steps.h"
#include "forces/groups/UGroup.h"
#include "foundation/UActorRecords.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

TEST_F(Steps, NationalAssetsStopAtTheirFloors) {
    rulEconomyMode = RuleMode::Simple;
    rulEngagementPts = 1;
    Us.SetRail(30);
    Us.SetTrspt(30);
    Us.SetEP(0);
    Engine().ExposedVars[3] = 8;
    Take({
        {"ChangeRailPool = -50", GIVES(Us.GetRail(), 0)},
        {"ChangeRiverPool = 5", GIVES(Us.GetTrspt(), 35)},
        {"ChangeMoneyPool = 250", GIVES(Us.GetMoney(), 1250), "New money reserve is 1250"},
        {"ChgMoneyPool = 2147483647", GIVES(Us.GetMoney(), 2147483647)},
        {"ChangeWSUPool = -1", GIVES(Us.GetWSU(), 999)},
        {"ChangeConscriptPool = -2000", GIVES(Us.GetConscripts(), 0)},
        {"ChangePriceInc = -200", GIVES(Us.GetInflation(), -90)},
        {"ChangeFacMorale = 5", GIVES(Us.GetMorale(), 105)},
        {"ChangeFacMorale = 5;5", GIVES(Us.GetMorale(), 105), "=> ChangeMorale, need to have exactly one", 1},
        {"ChgFacEngagementPts = 3", GIVES(Us.GetEP(), 3)},
        {"ChgFacEngagementPts = esvIntVar3;50", GIVES(Us.GetEP(), 7)},
        Refused("ChgFacEngagementPts = 3;50", "not recognized as an exposed var"),
    });
}

TEST_F(Steps, MerchandisesGoToOneFactionAKindOrAList) {
    const auto steel = [] {
        return TIntList{Nation("CDV").GetSteel(), Nation("STU").GetSteel(), Nation("MRV").GetSteel()};
    };
    Take({
        {"ChangeResStock = $merSteel;1", GIVES(steel(), TIntList{1001, 1000, 1000})},
        {"ChangeResStock = $merSteel;10;0", GIVES(steel(), TIntList{1011, 1010, 1000})},
        {"ChangeResStock = $merSteel;100;mrv;ZZZ;STU", GIVES(steel(), TIntList{1011, 1110, 1100}),
         "Faction not found ZZZ"},
        Refused("ChangeResStock = $merSteel;1;MRV", "Erroneous faction kind"),
        Refused("ChangeResStock = Tin;1", "invalid resource UID, found: -1"),
        {"SetAllFacTaxes = x;0;7", GIVES(Them.Economy.TaxLevels.GetValue(0), 7)},
        {"SetTaxes = x;2;4;9;30", GIVES(Us.Economy.TaxLevels.GetValue(2), 4), "Erroneous Tax identifier: 9"},
        Refused("SetTaxes = 0;30", "paired data"),
    });
}

TEST_F(Steps, RegionStocksAndProductions) {
    Select("CDV", "Mistmoor");
    Take({{"ChangeAssetsProd = 1;1;1;1;1;1", {}, "has no structure"}});
    Build("CDV", Rgn("Mistmoor"), "Depot");
    TRegionCmn& moor = GameSim->Regions->GetItem(Rgn("Mistmoor"));
    moor.AmmoStock = moor.PowerStock = 3;
    const auto stocks = [&] { return TIntList{moor.SupplyStock, moor.AmmoStock, moor.PowerStock}; };
    Take({
        {"ChangeSupply = 10;0;-5", GIVES(stocks(), TIntList{10, 3, 0})},
        {"ChangeSupply = 10;0;much", GIVES(stocks(), TIntList{10, 3, 0}), "not an integer", 1},
        {"ChangeAssetsProd = -1;2;3;-1000;5;6",
         GIVES((TIntList{moor.SupplyProd, moor.AmmoProd, moor.PowerProd, moor.MoneyProd, moor.WSUProd, moor.ConsProd}),
               TIntList{-1, 2, 3, 0, 5, 6})},
    });
    Select("CDV", "LongRiver");
    Take({{"ChangeSupply = 1;1;1", GIVES(Engine().CurRegion->GetCmn().SupplyStock, 0), "non land region"}});
}

TEST_F(Steps, ForcePoolsAndLeaders) {
    const int line = Id("uniLineBrigade"), general = Id("uniGeneral");
    const TDoubleList& pool = Us.Military.ForcePool;
    Take({
        {"SetUnitPoolInfos = $uniLineBrigade;3;40", GIVES(Us.AI.PoolRatios.GetValue(line), 40)},
        {"ChgUnitPoolInfos = $uniLineBrigade;2", GIVES(Us.AI.PoolRatios.GetValue(line), 100)},
        {"ChangeUnitPool = $uniLineBrigade;1", GIVES(pool.GetValue(line), 6)},
        {"ChangeUnitPool = $uniLineBrigade;-7", GIVES(pool.HasKey(line), false)},
        Refused("ChangeUnitPool = Dragons;1", "either negative or above"),
        {"ObsoleteModelGen = Gen1;Gen1", GIVES(Us.Slots[Slot::ObsoleteModelGens], "|Gen1")},
        {"ObsoleteStrucGen = Walls", GIVES(Us.Slots[Slot::ObsoleteStrucGens], "|Walls")},
        {"ChangeLeadersPool = 1;4;2;-1;1;-1", GIVES(Us.Military.LeadersPool, TDoubleList{{1, 3}})},
        {"AddProvLeaders = $uniGeneral;$uniGeneral;99999",
         GIVES(Us.Military.ProvidedLeaders, TIntList{general, general}), "", 1},
        {"RemProvLeaders = $uniGeneral", GIVES(Us.Military.ProvidedLeaders, TIntList{general})},
        {"ChangeUnitPool = $uniMilitia;4"},
        {"Mobilize = 100", GIVES(Us.GetAllUnits().empty(), false), "Attributes used: None"},
        {"Demobilize = 100", GIVES(Us.GetAllUnits().empty(), true)},
    });
    Engine().SubScript = true;
    Take({{"ChangeUnitPool = Dragons;1", {}, "exiting silently"}});
}

TEST_F(Steps, UnitsChangeTheirTypeWithinTheScope) {
    const int line = Id("uniLineBrigade"), rifle = Id("uniRifleBrigade"), repeater = Id("uniRepeaterBrigade");
    TUnit& here = *Raise("CDV", Millbend, {"LineBrigade"}).GetUnit(0);
    TUnit& there = *Raise("CDV", Rgn("Grainheart"), {"LineBrigade"}).GetUnit(0);
    here.SetName("Old Guard");
    there.SetName("7th Line Brigade");
    Us.SetForcePool(line, 5);
    const auto types = [&] { return TIntList{here.UnitType, there.UnitType}; };
    Take({
        Refused("ChangeUnitType = $uniLineBrigade;$uniRifleBrigade", "Must be either InFp or OnMap"),
        {"ChangeUnitType = 99999;$uniRifleBrigade;OnMap", GIVES(types(), TIntList{line, line}), "(old) unit"},
        {"ChangeUnitType = $uniLineBrigade;$uniRifleBrigade;OnMap;REG", GIVES(types(), TIntList{rifle, line})},
        {"ChangeUnitType = $uniLineBrigade;$uniRifleBrigade;InFP",
         GIVES(Us.Military.ForcePool, TDoubleList{{rifle, 5}})},
        {"ChangeUnitTypeByGen = Carbines;TechUpgAlt;OnMap", GIVES(types(), TIntList{rifle, line})},
        {"ChangeUnitTypeByGen = Rifles;TechAutoUpg;OnMap;AREA $areaCrownLands", GIVES(types(), TIntList{rifle, line})},
        {"ChangeUnitTypeByGen = Rifles;TechAutoUpg;OnMap;InFP", GIVES(types(), TIntList{repeater, line})},
        {"ChangeUnitTypeByGen = Carbines;TechAutoUpg;OnMap", GIVES(there.GetName(), "7th Rifle Brigade")},
    });
    EXPECT_EQ(Us.Military.ForcePool, (TDoubleList{{repeater, 5}}));
    EXPECT_EQ(Engine().CurUnit, &here);
    EXPECT_EQ(here.GetName(), "Old Guard");
}

TEST_F(Steps, StructuresAreChangedMovedAndRemoved) {
    Select("CDV", "Mistmoor");
    const int moor = Rgn("Mistmoor");
    TStructure& city = Build("CDV", moor, "City", 2);
    Take({
        {"ChangeFortBreach = -1", GIVES(city.Breaches, 0)},
        {"ChangeFortBreach = 2", GIVES(city.Breaches, 2)},
    });
    TStructure& fort = Build("CDV", moor, "Fort", 2);
    Build("MRV", moor, "Ranch");
    TStructure& besideDepot = Build("CDV", Rgn("Redferry"), "Fort");
    Build("CDV", Rgn("Redferry"), "Depot");
    const TStructureList& present = GameSim->Regions->GetItem(moor).Structures;
    Take({
        {"ChangeFortBreach = 1", GIVES((TIntList{fort.Breaches, city.Breaches}), TIntList{1, 2})},
        {"ChangeStrucLevel = ByKind 1;5", GIVES((TIntList{fort.Level, city.Level}), TIntList{3, 2})},
        Refused("ChangeStrucLevel = ByKind 1;up", "Level Change is not valid"),
        {"RemoveStructure = ByDefUID $stcFort;ALL;OWN;LEVEL", GIVES(fort.Level, 2)},
        {"RemoveStructure = ByDefUID $stcRanch;ALL;OWN", GIVES(present.Count(), 3)},
        {"RemoveStructure = ByDefUID $stcRanch;ONE;ANYFAC", GIVES(present.Count(), 2)},
        {"ChangeStrucPool = $stcFort;4"},
        {"ChangeStrucType = $stcFort;$stcDepot;FP", GIVES(fort.DefUID, Id("stcDepot"))},
        {"ChangeStrucType = $stcFort;$stcDepot", GIVES(besideDepot.DefUID, Id("stcFort")), "there is already"},
        {"ChangeStrucPool = $stcDepot;-1", GIVES(Us.Economy.StructurePool, TDoubleList{{Id("stcDepot"), 3}})},
        {"SetStructureCustomNames = 103;Fort Hope;Fort Faith", GIVES(Us.Economy.StrucNames.Count(), 2)},
    });
    Select("CDV", "Mistmoor");
    Take({
        Refused("MoveStruc = $areaGreenCoast;StanceSelf;STRUCDEF $stcDepot", "No region added"),
        {"MoveStruc = $areaCrownLands;StanceSelf;STRUCDEF $stcDepot", GIVES(present.Snapshot(), std::vector{&city})},
    });
    EXPECT_TRUE(Contains(Engine().RegionList, fort.GetRegionUID()));
    Select("CDV", "Mistmoor");
    ExpectLog("don't accept duplicates");
    Take({{"MoveStruc = $areaCrownLands;StanceSelf;STRUCKIND 2", GIVES(city.GetRegionUID(), moor)}});
}

TEST_F(Steps, OptionsAreOfferedAndPaid) {
    Take({
        {"SetActorPool = 5030;MaxUse;2;SubType;A; money ;600;Title;Bread & Games",
         GIVES(Us.GetActorPool(5030, "A").Cost.Money, 600)},
        {"ChangeActorPool = 5030;MaxUse;1;SubType;B;VP;1;Prestige;4", GIVES(Us.GetActorPool(5030, "B").Cost.VP, 4)},
        {"PayOption = 5030;A", GIVES(Us.GetMoney(), 400), "Bread _ Games was paid by"},
        {"PayOption = 5030;A", GIVES(Us.GetMoney(), 400), "was NOT paid"},
        {"PayOption = 5030;A;ForceSpend", GIVES(Us.GetMoney(), 0), "paid partially"},
        {"SetActorPool = 5030", GIVES(Us.GetActorPool(5030).SubType, "B"), "has been deleted"},
        {"SetActorPool = 5030;MaxUse;1;Monney;5", {}, "unknown identifier Monney"},
        {"PayOption = 5031", {}, "not found or is a zero cost"},
        Refused("SetActorPool = 4999", "Erroneous Actor UID"),
    });
}

TEST_F(Steps, MilitaryParameters) {
    const int river = Rgn("LongRiver"), train = Id("uniSupplyTrain");
    Us.Trade.CommerceZones.Clear();
    const auto morale = [&] { return TIntList{Us.Victory.MoraleLoseLevel, Us.Victory.MoraleWinLevel}; };
    Take({
        {"SetTrsAssetsInfos = 1;2;$uniSupplyTrain", GIVES(Us.Slots[Slot::AssetUnitDefs], Concat("1|2|", train, "|-1"))},
        Refused("SetTrsAssetsInfos = 1;2;0", "Supply Asset UnitDef UID given is either equals to zero"),
        {"SetScorchEarthInfos = 1|2|3|4|5|a|b|c|d", GIVES(Us.GetScorchEarthInfos().FortBurnChance, 4)},
        {"SetScorchEarthInfos = NULL", GIVES(Us.GetScorchEarthInfos().FortBurnChance, 0), "VillageBurnChance: 0"},
        {"SetNavalPool = 12;3;13;4;12;0", GIVES(Us.Trade.CommerceZones, TDoubleList{{13, 4}})},
        {"SetBlockades = 12;3;99999;1;13;1", GIVES(Us.Trade.BlockadeZones, TDoubleList{{12, 3}}), "not valid", 1},
        {"AddHarborNoBlock = 5;-10", GIVES(Us.Trade.HarborOpenMods, TDoubleList{{5, -10}})},
        {"AddHarborBlockaded = 5;20", GIVES(Us.Trade.HarborBlockedMods, TDoubleList{{5, 20}})},
        {"SetDistantBlockades = $rgnLongRiver;5;$rgnLongRiver;5;5;0",
         GIVES(GameSim->DistantBlockades, TDoubleList{{river, 5}}), "Destination", 1},
        {"SetMoraleLevels = 20;180", GIVES(morale(), TIntList{20, 180})},
        {"ChgMoraleLevels = 5;-30", GIVES(morale(), TIntList{25, 150})},
        {"SetCapitals = 5;3;$rgnMillbend;2", GIVES(Us.Victory.KeyRegions, TDoubleList{{Millbend, 2}})},
        {"SetCapital = $rgnMillbend;0", GIVES(Us.Victory.KeyRegions.Count(), 0)},
        {"SetFacMaxEntrench = 6", GIVES(Us.Military.MaxEntrenchBase, 6)},
        {"SetCombiUnits = 2;4;six", GIVES(Us.Slots[Slot::CombiUnitsMax], "2|4|six")},
        {"SetFormedCmdMax = 3;1", GIVES(Us.Slots[Slot::FormedCommandsMax], "3|1")},
        {"OnAttack = 8;Alarm"},
    });
    Engine().CurFaction = nullptr;
    Take({
        {"SetFacMaxEntrench = 2", GIVES(Them.Military.MaxEntrenchBase, 2)},
        {"SetNavalPool = 12;3", {}, "[Warning] SetNavalPools: No faction selected"},
    });
    SaveAndLoad();
    EXPECT_EQ(Nation("CDV").Military.OnAttackRecords, (Lines{"8", "Alarm"}));
    EXPECT_EQ(GameSim->DistantBlockades.Count(), 1);
}

TEST_F(Steps, ForeignEntryIsSoughtByOneSideAndOpposedByTheOther) {
    rulForeignEntry = 1;
    FactionDefs.Edit(Us.DefUID).ForeignEntryKind = 0;
    Take({Refused("ChangeForeignEntry = 5", "a faction using Foreign Entry")});
    FactionDefs.Edit(Us.DefUID).ForeignEntryKind = 2;
    FactionDefs.Edit(Them.DefUID).ForeignEntryKind = 1;
    Take({{"ChangeForeignEntry = 5", GIVES(Them.GetFE(), 0), "don't have an enemy"}});
    Raise("MRV", Rgn("Redferry"), {"MrvLineBrigade"});
    Them.CalcPowerValues();
    DeclareWar("CDV", "MRV");
    Take({{"ChangeForeignEntry = 5", GIVES(Them.GetFE(), -5)}});
    Select("MRV", "Redferry");
    Take({{"ChangeForeignEntry = 12", GIVES(Them.GetFE(), 7)}});
}
