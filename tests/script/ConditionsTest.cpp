// The conditions of events, by family: each row is a few lines of script and whether they hold.
#include "factions/UFaction.h"
#include "factions/politics/UResearch.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/maths/UDice.h"
#include "rules/UFactionDef.h"
#include "script/Scripts.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

class Conditions : public World {
protected:
    Conditions() { SettleNations(); }
    ~Conditions() override { SetLoadedDice(nullptr); }

    using Cases = std::initializer_list<std::string_view>;

    /// `setting` is run before each case.
    static void Expect(bool holds, Cases cases, std::string_view setting, std::string_view tag) {
        for (std::string_view lines : cases)
            EXPECT_EQ(Holds(Concat(setting, '\n', lines), tag), holds) << lines << '\n' << ReportText();
    }
    static void ExpectTrue(Cases cases, std::string_view setting = {}, std::string_view tag = "CDV") {
        Expect(true, cases, setting, tag);
    }
    static void ExpectFalse(Cases cases, std::string_view setting = {}, std::string_view tag = "CDV") {
        Expect(false, cases, setting, tag);
    }
    static int ErrorsOf(std::string_view conditions) {
        return RunLines(Concat("SelectFaction = CDV\nStartEvent = Test|99999|0|NULL|NULL|NULL|NULL\nConditions\n",
                               conditions, "\nActions\nEndEvent"));
    }
    template <int Roll>
    static void DiceShow() {
        SetLoadedDice([](int) { return Roll; });
    }
    static TRegionCmn& Record(std::string_view region) { return GameSim->Regions->GetItem(Rgn(region)); }
};

constexpr std::string_view InMillbend = "SelectRegion = $rgnMillbend";

TEST_F(Conditions, Calendar) {
    SetTurnsPerYear(12);
    GameSim->CurrentTurn = 7; // July 1001
    ExpectTrue({"FixedDate = 1001/07/12", "FixedDate = 12/07/1001", "FixedDate = 1001.07.12", "MinDate = 1001/07/01",
                "MaxDate = 1001/07/01", "MinDate = 1001/04/12;STEP 90", "MinDate = 1001/06/12;step 5",
                "TurnIndex = 0;6"});
    ExpectFalse({"FixedDate = 1001/08/12", "MinDate = 1001/08/01", "MaxDate = 1001/06/12",
                 "MinDate = 1001/05/12;STEP 90", "MinDate = 1001/05/12;step 90", "MinDate = 1001/10/12;STEP 90",
                 "TurnIndex = 7", "TurnIndex"});
}

TEST_F(Conditions, ChanceAndOtherEvents) {
    DiceShow<50>();
    Engine().ExposedVars[2] = 4;
    RunLines("StartEvent = Once|1|0|NULL|NULL|NULL|NULL\nActions\nEndEvent");
    ExpectTrue({"Probability = 50", "Probability = 30;esvIntVar2;5", "EvalEvent = Once;>=;1", "EvalEvent = Once; = ;1",
                "EvalNatThreats = 0|0|0|50"});
    ExpectFalse({"Probability = 49", "Probability = 29;esvIntVar2;5", "EvalEvent = Once;>;1", "EvalEvent = Never;=;0",
                 "EvalNatThreats = 100|100|100|49"});
    DeclareWar("CDV", "MRV");
    ExpectTrue({"EvalNatThreats = 50|50|0|0"});
    ExpectFalse({"EvalNatThreats = 49|49|100|100"});
}

TEST_F(Conditions, WhoHoldsARegion) {
    Nation("CDV").RecountHeldObjectives(); // as a phase before the days does; the events come after the conquests
    Record("Millbend").VP = 2;
    Record("Redferry").VP = 1;
    Nation("CDV").SetObjective(Rgn("Millbend"), 3);
    Nation("CDV").SetObjective(Rgn("Redferry"), 3);
    ExpectTrue({"EvalRgnOwned = $rgnMillbend", "EvalRgnOwned = $rgnRedferry;NOT", "EvalRgnVP = $rgnMillbend",
                "EvalRgnVP = $rgnRedferry;NOT", "EvalRgnObj = $rgnMillbend", "NotEnemy = $rgnMillbend",
                "EvalRgnOwnerKind = 0", "EvalRgnOwnerKind = 3;not", "EvalBesieged = NOT", "EvalBlockaded = ALL;NOT",
                "EvalHasCapital"},
               InMillbend);
    ExpectFalse({"EvalRgnOwned = $rgnRedferry;FriendToo", "EvalRgnVP = $rgnFerrygate", "EvalRgnObj = $rgnRedferry",
                 "EvalRgnOwnerKind = 3", "EvalBesieged = ALL", "EvalBlockaded = ALL", "EvalHasCapital = NOT"},
                InMillbend);

    EXPECT_EQ(
        RunActions("CountVP = esvIntVar1\nCountCtrlAreas = esvIntVar2;$areaWestland;$areaMervanth;999;$areaIsles"), 1);
    EXPECT_EQ(Engine().ExposedVars[1], 1);
    EXPECT_EQ(Engine().ExposedVars[2], 2) << "an area without victory points counts";

    DeclareWar("MRV", "CDV");
    for (const char* region : {"Millbend", "Crownharbour"}) {
        Raise("MRV", Rgn(region), {"MrvLineBrigade"});
        Nation("CDV").Regions->At(Rgn(region)).UpdateContested();
    }
    ExpectTrue({"EvalBesieged", "EvalHasCapital = NOT"}, InMillbend);
    ExpectFalse({"NotEnemy = $rgnMillbend"});
    ExpectTrue({"EvalBesieged = ALL", "EvalBesieged = NOT"}, InMillbend, "MRV");
}

TEST_F(Conditions, StateOfARegion) {
    DiceShow<45>();
    Nation("CDV").Regions->At(Rgn("Millbend")).SetLoyalty(45);
    Record("Millbend").Militancy = 30;
    Record("Millbend").TransportLvl = Transport::DestroyedRail;
    GameSim->Weather->SetWeather(Rgn("Millbend"), 2);
    ExpectTrue({"EvalLoyalty = =;45", "EvalLoyalty = dice;60", "EvalLoyalty = !=;45", "EvalControl = >=;100",
                "EvalMilitancy = >;30;NOT", "EvalContentment = =;60;ALL", "EvalEducation = =;30",
                "EvalTransportLvl = =;3;Both", "EvalTransportLvl = =;3;OnlyDestRR",
                "EvalRgnWeather = $rgnMillbend;=;2"},
               InMillbend);
    ExpectFalse({"EvalLoyalty = >;45", "EvalControl = <;100", "EvalMilitancy = =;30;ALL", "EvalContentment = <;60",
                 "EvalTransportLvl = =;3;OnlyFuncRR", "EvalRgnWeather = $rgnMillbend;<;2"},
                InMillbend);
    DiceShow<46>();
    ExpectFalse({"EvalLoyalty = DICE;60"}, InMillbend);
}

TEST_F(Conditions, Structures) {
    Build("STU", Rgn("Millbend"), "GrainFarm");
    ExpectTrue({"EvalRgnStruc = $rgnMillbend;CDV;STRUCKIND 2", "EvalRgnStruc = $rgnMillbend;CDV;STRUCSUB 1;NOT",
                "EvalRgnStruc = -1;FACALL;STRUCDEF $stcGrainFarm", "EvalStrucCount = $areaWestland;FACALL;Any;=;6",
                "EvalStrucCount = MAP;CDV;STRUCDEF $stcCity;=;3",
                "EvalStrucCount = $areaWestland;STU;STRUCFAM $sfamCereal;=;1"},
               InMillbend);
    ExpectFalse({"EvalRgnStruc = $rgnMillbend;STU;STRUCKIND 2", "EvalRgnStruc = $rgnMillbend;FACALL;STRUCATR *None*",
                 "EvalStrucCount = $areaWestland;STU;STRUCKIND 2;>;0"});

    Holds("EvalRgnStruc = $rgnMillbend;FACALL;STRUCSUB 1");
    EXPECT_EQ(Engine().CurFaction, &Nation("STU"));

    RunActions("RegInit = 1\nEvalStrucCount = MAP;CDV;STRUCKIND 0;>;2\nSelectRegion = $rgnMillbend");
    EXPECT_EQ(Engine().Registries[1], 2);
    EXPECT_TRUE(Engine().RegionList.empty()) << "a count that fails ends the actions";
}

TEST_F(Conditions, ProductionIsMeasuredWithoutTouchingTheGoods) {
    ExpectFalse({"EvalStrucProduction = $merGrain;>;0"});
    Build("CDV", Rgn("Crownharbour"), "GrainFarm").UpdateActiveState(Activate::Yes);
    Nation("CDV").CalcTradeAreas();
    const std::string before = SavedGameText();
    Engine().CurFaction = &Nation("CDV");
    Engine().Event = {.Name = "Test", .InConditions = true, .State = CondState::Satisfied};
    EXPECT_EQ(Engine().ExecuteLine("EvalStrucProduction", Concat(Id("merGrain"), ";>;0")), 0);
    EXPECT_EQ(Engine().Event.State, CondState::Satisfied) << ReportText();
    EXPECT_TRUE(SavedGameText() == before);
}

TEST_F(Conditions, NumbersOfUnits) {
    DiceShow<4>();
    Raise("CDV", Rgn("Millbend"), {"LineBrigade", "LineBrigade", "FieldBattery", "General"});
    Raise("CDV", Rgn("Sandstep"), {"LineBrigade"});
    ExpectTrue({"CountUnits = $rgnMillbend;0;CDV;-1;=;3", "CountUnits = $areaWestland;1;CDV;0;>=;3",
                "CountUnits = $rgnMillbend;0;CDV;-1;DICE;10", "CountUnits = $rgnMillbend;0;CDV;-1;>;9",
                "CountUnitDef = MAP;$uniLineBrigade;=;3", "CountUnitDef = REG;$uniLineBrigade;<=;2",
                "CountUnitDef = $areaSouthCaldrevin;$uniLineBrigade;=;1", "EvalGroupSel = NOT", "EvalRegionSel",
                "EvalFactionSel", "SelectSubUnits\nEvalSubUnitCount = =;14\nEvalUnitSel\nEvalSubUnitSel",
                "SelectSubUnits = Region $rgnSandstep\nEvalSubUnitCount = DICE_NOT;6", "EvalSubUnitCount = <"},
               InMillbend);
    ExpectFalse({"CountUnits = $rgnMillbend;0;STU;-1;>=;1", "CountUnits = $areaWestland;1;CDV;-1;DICE;10",
                 "CountUnitDef = REG;$uniLineBrigade;<;2", "EvalGroupSel", "EvalUnitSel", "EvalSubUnitSel",
                 "EvalRegionSel = NOT", "EvalFactionSel = NOT", "SelectSubUnits\nEvalSubUnitCount = DICE_NOT;6"},
                InMillbend);
}

TEST_F(Conditions, PowerRatios) {
    DeclareWar("CDV", "MRV");
    TGroup& own = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "LineBrigade"});
    ExpectTrue({"CheckPowerRatio = LAND|0|1000|>|100"}, InMillbend); // no enemy at all
    Raise("MRV", Rgn("Ferrygate"), {"LineBrigade"});
    ExpectTrue({"CheckPowerRatio = land|9|150|>|100", "EvalAreaPowerRatio = LAND|$areaWestland|250|<|100",
                "EvalAreaPowerRatio = NAV|$areaWestland|0|=|100"},
               InMillbend);
    own.SetUnitsFixed(FixedForGood);
    ExpectTrue({"EvalAreaPowerRatio = LAND|$areaWestland|0|=|100|0", "EvalAreaPowerRatio = LAND|$areaWestland|0|=|0"});
    ExpectFalse({"EvalAreaPowerRatio = LAND|$areaWestland|150|<|0|100"});
}

TEST_F(Conditions, FiguresOfAFaction) {
    TFaction& nation = Nation("CDV");
    nation.SetMoney(1200);
    nation.SetEP(7);
    nation.SetInflation(3);
    nation.Victory.TurnBattleValues = {-8, 2, -6, -5};
    nation.AddPrisonersOf("STU", 5);
    nation.AddPrisonersOf("MRV", 2);
    nation.SetRemplNumber("CDV", Id("famLineInfantry"), ReplacementList::Current, 4);
    nation.GiveResearch(Id("resTelegraph"), AddToCurrent::No, 60, RunScript::No);
    nation.AddObsoleteModelGen("Carbines");
    ExpectTrue({"EvalMoney = >;STU", "EvalMoney = <;1201", "EvalMorale = =;STU", "EvalVP = =;100", "EvalWSU = =;1000",
                "EvalConscript = =;1000", "EvalEngagementPts = =;7", "EvalResource = $merSteel;=;STU",
                "EvalInflation = =;3", "EvalBattles = =;2;<;-5", "EvalPrisoners = XXX;=;7", "EvalPrisoners = STU;=;5",
                "EvalReplacement = CDV;$famLineInfantry;=;4", "EvalTechKnown = $resTelegraph;=;60",
                "EvalTechKnown = $resTelegraph;>;STU", "IsObsoleteModelGen = Carb",
                "IsObsoleteStrucGen = Carbines;NOT"});
    ExpectFalse({"EvalMoney = <=;STU", "EvalResource = $merSteel;>;1000", "EvalBlockade = >;40",
                 "EvalBattles = >=;3;<;-5", "EvalReplacement = STU;$famLineInfantry;>;0",
                 "EvalTechKnown = $resVaccination;>=;0", "IsObsoleteModelGen = Carbines;NOT"});

    nation.Trade.BlockadeZones = {{Rgn("WesternShore"), 1}}; // the figure of the last turn is out of date
    nation.Trade.HarborBlockedMods = {{Rgn("Mistmoor"), 40}};
    ExpectTrue({"EvalBlockade = =;40"});

    Holds("EvalMoney = >;STU");
    EXPECT_TRUE(ContainsStr(ReportText(), Concat("EvalMoney: ", nation.GetName(),
                                                 " Money: 1200 against 1000  - Operator: > Result: True")));
}

TEST_F(Conditions, ForeignEntry) {
    EXPECT_EQ(ErrorsOf("EvalForeignEntry = >;0"), 1);
    FactionDefs.Edit(Nation("CDV").DefUID).ForeignEntryKind = 1;
    FactionDefs.Edit(Nation("STU").DefUID).ForeignEntryKind = 2;
    Nation("CDV").SetFE(20);
    ExpectTrue({"EvalForeignEntry = =;20", "EvalForeignEntry = <;max"});
    EXPECT_EQ(ErrorsOf("EvalForeignEntry = >;STU\nEvalForeignEntry = >;XYZ"), 2);

    ExpectTrue({"EvalForeignEntry = =;77"}, {}, "STU"); // without an enemy there is no test
    Nation("STU").Diplomacy.MasterFaction = &Nation("CDV");
    ExpectTrue({"EvalForeignEntry = =;CDV"}, {}, "STU");
    ExpectFalse({"EvalForeignEntry = =;77"}, {}, "STU");
}

TEST_F(Conditions, Politics) {
    TFaction& nation = Nation("CDV");
    nation.AssignRuler(Id("rulAldrec"), RulerPosition::HeadOfState);
    nation.Attributes.SetValue(30, 2);
    nation.AlterRelationship(Nation("ORM"), 25, RelationChange::Set);
    DeclareWar("CDV", "MRV");
    EXPECT_EQ(RunActions("AddFacModifiers = $fmdTribal;$fmdUnstable\nRemFacModifiers = $fmdUnstable"), 0);
    ExpectTrue({"CheckIsPlayer", "EvalRuler = $rulAldrec;0", "EvalRuler = $rulAldrec;-1",
                "EvalRuler = $rulAldrec;1;not", "EvalFacAttribute = 30;1;2", "EvalFacAttribute = 30;1;NOT",
                "FacModifierExists = $fmdTribal", "FacModifierExists = $fmdUnstable;NOT", "EvalIsAtWarWith = MRV",
                "EvalIsAtWarWith = CMN", "EvalIsAtPeaceWith = STU", "EvalFacRelationships = ORM;=;25"});
    ExpectFalse({"CheckIsPlayer = NOT", "CheckAILevel = 0", "EvalRuler = $rulMaelis;-1", "EvalFacAttribute = 30;2;NOT",
                 "FacModifierExists = $fmdUnstable;not", "EvalIsAtWarWith = STU", "EvalIsAtPeaceWith = CMN",
                 "EvalFacRelationships = ORM;>;25"});
    AIActivated = true;
    nation.AILevel = PlayedBy::NormalAI;
    ExpectTrue({"CheckAILevel = 2", "CheckIsPlayer = NOT"});
    ExpectFalse({"CheckAILevel = 3"});
}

TEST_F(Conditions, OptionsAndDecisions) {
    TFaction& nation = Nation("CDV");
    TActorPoolRec loan;
    loan.MaxUse = 1;
    loan.Cost.Money = 1500;
    nation.SetActorPool(5011, loan);
    TComplexActor inUse;
    inUse.Count = inUse.Active = 1;
    nation.ChangeComplexActorBuilt(5011, inUse);
    nation.ChangeDecisionLimit(Id("rgdRequisition"), 2);
    nation.AddTakenDecision(Rgn("Millbend"), Id("rgdProspecting"), 1);
    EXPECT_EQ(RunActions("ChangeOption = 5100;Roads;3\nChgOption = 5100;Roads;-1"), 0);
    ExpectTrue({"ActorEnabled = 5011", "ActorDisabled = 5012", "ActorUnderUse = 5011", "ActorUnderUse = 5012;NOT",
                "CheckOption = 5100;Roads;=;2", "CanPayOption = 5011;NULL;50", "CanPayOption = 5012",
                "EvalRgnDecisionDef = $rgdRequisition;=;2", "EvalRgnDecisionAct = $rgdProspecting;1",
                "EvalRgnDecisionAct = *Prospector*;1", "EvalRgnDecisionAct = $rgdRoads;0",
                "EvalRgnDecisionAct = $rgdRoads;2",
                "SelectRegion = $rgnFerrygate\nIsRgnDecisionActValid = $rgdRequisition"},
               InMillbend);
    ExpectFalse({"ActorEnabled = 5012", "ActorDisabled = 5011", "ActorUnderUse = 5011;NOT",
                 "CheckOption = 5100;Roads;<;2", "CanPayOption = 5011", "EvalRgnDecisionAct = $rgdProspecting;0",
                 "EvalRgnDecisionAct = $rgdRoads;1",
                 "SelectRegion = $rgnRedferry\nIsRgnDecisionActValid = $rgdRequisition"},
                InMillbend);
}

TEST_F(Conditions, Colonies) {
    Nation("CDV").Diplomacy.SpheresOfInfluence.SetValue(Id("areaDryCoast"), 3);
    // A run ends by settling the colonies, so each starts from fresh figures.
    const auto holds = [](std::string_view lines, std::string_view tag) {
        for (const char* nation : {"CDV", "STU", "IXR"}) {
            TRegion& view = Nation(nation).Regions->At(Rgn("Pearlmouth"));
            const bool leads = &view.GetFaction() == &Nation("CDV");
            view.ColonialStatus = leads ? ColonyStatus::Colony : ColonyStatus::Influence;
            view.ColonialCP = leads ? 70 : 20;
        }
        GameSim->Regions->Update(Rgn("Pearlmouth"));
        return Holds(lines, tag);
    };
    const struct {
        const char *Tag, *Lines;
        bool Holds;
    } cases[] = {
        {"CDV", "EvalColStatus = $rgnPearlmouth;=;2", true},    {"STU", "EvalColStatus = $rgnPearlmouth;=;2", false},
        {"CMN", "EvalColStatusArea = $areaDryCoast;=;2", true}, {"STU", "EvalColStatusArea = $areaDryCoast;>;0", false},
        {"CDV", "EvalColStatus = $rgnMillbend;=;-3", true}, // no colonial area, no test
        {"STU", "EvalColPen = $rgnPearlmouth;=;20", true},      {"CMN", "EvalColPen = $rgnPearlmouth;=;70", true},
        {"CMN", "EvalColPen = $rgnPearlmouth;>;20;CDV", false}, {"CDV", "EvalSOI = $areaDryCoast;>;3", false},
        {"CDV", "EvalSOI = $areaGreenCoast;=;-5", true},
    };
    for (const auto& c : cases) EXPECT_EQ(holds(c.Lines, c.Tag), c.Holds) << c.Tag << ": " << c.Lines;
}

TEST_F(Conditions, ASlipIsCountedAndDoesNotStopTheEvent) {
    const std::pair<const char*, int> cases[] = {
        {"FixedDate = 1001/4/12", 1},
        {"Probability = 0;esvIntVar200;5", 1},
        {"EvalRgnOwned = 99999", 1},
        {"EvalRgnOwned = $rgnNowhere", 1},
        {"EvalRgnWeather = 99999;=;1", 1},
        {"EvalLoyalty = >", 2},
        {"EvalMorale = =;stu", 1},
        {"CountUnits = 99999;0;CDV;-1;>=;1", 1},
        {"CountUnits = 99999;1;XYZ;7;>=;1", 3},
        {"CountUnitDef = -3;99999;>;1", 2},
        {"EvalRgnStruc = 1;XYZ;STRUCKIND 2", 1},
        {"EvalStrucCount = map;FACALL;Any;>;999", 1},
        {"EvalResource = 99999;>;1", 1},
        {"EvalTechKnown = 99999;>;1", 1},
        {"EvalIsAtWarWith = mrv", 1},
        {"EvalColStatusArea = 99999;>;9", 2},
        {"EvalRgnDecisionDef = 99999;>;1", 1},
        {"EvalAreaPowerRatio = AIR|99999|1|>|100", 2},
        {"EvalRuler = 99999;0", 1},
    };
    for (const auto& [lines, errors] : cases) {
        EXPECT_EQ(ErrorsOf(lines), errors) << ReportText();
        EXPECT_TRUE(Engine().ActionsRun) << lines;
    }
}

TEST_F(Conditions, AWordInPlaceOfAnAliasIsReportedAsWhatItShouldHaveBeen) {
    for (const auto& [line, told] : {std::pair("FacModifierExists = Tribal", "not a known Faction Modifier"),
                                     {"EvalRgnDecisionDef = Roads;>;1", "Invalid decision, UID found Roads"}}) {
        EXPECT_EQ(ErrorsOf(line), 1);
        EXPECT_THAT(ReportText(), testing::HasSubstr(told));
    }
}

} // namespace
