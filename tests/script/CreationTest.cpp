// Scripts create forces and structures, and change the selected ones.
#include "Scripts.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

using testing::HasSubstr;

namespace {

class Creation : public World {
protected:
    static int InMillbend(std::string_view actions) {
        return RunActions(Concat("SelectRegion = $rgnMillbend\n", actions));
    }
    static std::string Unit(std::string_view unit, std::string_view properties = "") {
        return Concat("CreateUnit\nSetType = $uni", unit, '\n', properties, "\nApply\n");
    }
    static std::string Structure(std::string_view type, std::string_view properties = "") {
        return Concat("CreateStruc\nSetType = ", type, '\n', properties, "\nApply\n");
    }
    const std::string Group = "CreateGroup\nApply\n";
};

/// Its army is a brigadier and a brigade of four regiments with 20 hits, 80 cohesion and 4 supply each.
class ForceActions : public World {
protected:
    /// The lines find the army, the brigade and all its regiments selected; the current element is the first.
    int Run(std::string_view keyword, std::string_view value, TSubUnit* element = nullptr) {
        TScriptEngine& engine = Engine();
        engine.Report.clear();
        engine.Event = {.Name = "Test", .InActions = true, .Message = {}};
        engine.CurFaction = &Nation("CDV");
        engine.CurGroup = &Army;
        engine.CurUnit = &Brigade;
        engine.CurSubUnit = element ? element : &Regiment;
        engine.SubUnitList = Brigade.Elements.Snapshot();
        return engine.ExecuteLine(keyword, value);
    }

    TGroup& Army = Raise("CDV", Rgn("Millbend"), {"Brigadier", "LineBrigade"});
    TSubUnit& Leader = *Army.GetCommander();
    TUnit& Brigade = *Army.GetUnit(Army.GetUnit(0)->HasLeader() ? 1 : 0);
    TSubUnit& Regiment = *Brigade.GetSubUnit(0);
};

} // namespace

TEST_F(Creation, ABlockBuildsWhatItDescribesAndSomeValuesLastForTheNext) {
    Build("CDV", Rgn("Millbend"), "City");
    ASSERT_EQ(
        InMillbend("CreateGroup = Army\nSetName = First Army\nPosture = 2\nEntranch = 3\nInCS = 1\nApply\n" +
                   Unit("LineBrigade", "SetName = Old Guard\nSetHealth = 50\nSetCohesion = 25\nSetLevel = 2\n"
                                       "NumCreate = 2\nSUFlavorName = A|B|C\nFixType = 3\nFlavorName = Grumblers") +
                   Unit("LineBrigade", "SetName = Young Guard")),
        0)
        << ReportText();

    const TGroup& army = *Nation("CDV").GetGroupByUID(Engine().ResolveAliasInt("Army"));
    EXPECT_EQ(army.GetName(), "First Army");
    EXPECT_EQ(std::tuple(army.StartSubSpace, army.Posture, army.Entrenchment, army.InStructure),
              std::tuple(Rgn("Millbend"), 2, 3, 1));
    const TUnit& young = *Engine().CurUnit;
    const TUnit& old = *army.GetUnit(army.GetUnit(0) == &young ? 1 : 0);
    ASSERT_EQ(old.Count(), 2);
    const TSubUnit& second = *old.GetSubUnit(1);
    EXPECT_EQ(std::tuple(second.Name, second.Hits, second.Cohesion, second.GetExperienceLevel()),
              std::tuple("B", 10, 20, 2));
    EXPECT_EQ(std::tuple(old.Name, old.LeaderTitle, old.Fixed), std::tuple("Old Guard", "Grumblers", 3));
    EXPECT_EQ(std::tuple(young.Count(), young.GetSubUnit(0)->Hits, young.GetExperienceLevel(), young.Fixed),
              std::tuple(4, 10, 0, 3));
}

TEST_F(Creation, AnEventThatRunsTwiceBuildsTwoGroupsAndTheAliasKeepsTheFirst) {
    for (int run = 0; run < 2; ++run) ASSERT_EQ(InMillbend("CreateGroup = Army\nApply\n" + Unit("LineRegiment")), 0);
    const auto& groups = Nation("CDV").Groups;
    ASSERT_EQ(groups.Count(), 2);
    EXPECT_NE(groups[0]->UID, groups[1]->UID);
    EXPECT_EQ(Engine().ResolveAliasInt("Army"), groups[0]->UID);
}

TEST_F(Creation, ACustomUnitIsFilledByElementBlocksOfAnySize) {
    EXPECT_EQ(InMillbend(Group + "CustomUnit\nSetType = $uniLineBrigade\nApply\n"
                                 "CreateSubUnit = 3\nSetType = $mdlMilitia\nApply"),
              1);
    EXPECT_THAT(ReportText(), HasSubstr("has not subunits"));
    EXPECT_EQ(Engine().CurUnit->Count(), 3);
    EXPECT_EQ(Engine().CurUnit->GetSubUnit(2)->ModelUID, Id("mdlMilitia"));

    EXPECT_EQ(InMillbend(Group + Unit("LineRegiment") + "CreateSubUnit = 2000000000\nSetType = $mdlMilitia\nApply"), 0);
}

TEST_F(Creation, CommitMakesAChainOfCommandOrADivision) {
    ldrOutOfChainCmdCoeff = 50;
    ASSERT_EQ(InMillbend(Group + Unit("ArmyStaff") + Unit("Marshal", "SetCommit = 1\nGMEParam = army of the river") +
                         Group + Unit("General", "SetCommit = 2")),
              0)
        << ReportText();
    ASSERT_TRUE(Engine().LastGroup);
    EXPECT_EQ(Engine().LastGroup->GetGHQName(), "Army of the River");
    EXPECT_EQ(Engine().CurGroup->GetGHQGroup(), Engine().LastGroup);

    ASSERT_EQ(InMillbend(Group + Unit("LineRegiment") + Unit("Brigadier") + Unit("LineBrigade") +
                         Unit("LineBrigade", "SetCommit = 3\nGMEParam = 3")),
              0)
        << ReportText();
    ASSERT_EQ(Engine().CurGroup->Count(), 2);
    const TUnit& division = *Engine().CurGroup->GetCommanderUnit();
    EXPECT_EQ(std::tuple(division.Count(), division.CombiKind, division.Privileged), std::tuple(9, 3, 1));
}

TEST_F(Creation, StructuresAreBuiltByNameOrNumberAndANewHarborReplacesTheOld) {
    Build("STU", Rgn("Millbend"), "Harbor");
    ASSERT_EQ(
        InMillbend(Structure("$stcHarbor", "SetLevel = 4\nSetName = Millport") + Structure("fort", "SetHealth = 50")),
        0)
        << ReportText();
    const TStructureList& built = GameSim->Regions->GetItem(Rgn("Millbend")).Structures;
    ASSERT_EQ(built.Count(), 2);
    EXPECT_EQ(std::tuple(built.FindHarbor()->Faction, built.FindHarbor()->Level, built.FindHarbor()->Name),
              std::tuple(&Nation("CDV"), 4, "Millport"));
    EXPECT_EQ(std::tuple(built.FindFort()->Level, built.FindFort()->IsBuilt()), std::tuple(1, false));
}

TEST_F(Creation, SlipsAreReported) {
    Build("STU", Rgn("Gatehorn"), "City");
    const struct {
        std::string Script;
        int Errors;
        const char* Line;
    } cases[] = {
        {"Apply", 1, "nothing to do"},
        {"CreateGroup\nCreatePop\nApply", 0, "was working on a {Group}"},
        {"SetKind = 3", 1, "failed to recognize this kind"},
        {"CreateUnit\nSetType = Fort", 1, "must have his identifier specified as a numeric"},
        {"CreateSubUnit\nApply", 1, "no unit selected"},
        {Unit("LineBrigade"), 0, "no group selected"},
        {Group + "CreateUnit\nApply", 1, "invalid UnitDef type"},
        {Group + "CreateUnit\nSetType = 9999\nApply", 1, "failed to create unit"},
        {Group + Unit("Brigadier", "SetCommit = 1"), 1, "leader is of too low rank, for GHQGroup"},
        {Group + Unit("General", "SetCommit = 2"), 1, "No GHQ found"},
        {Group + Unit("LineBrigade", "SetCommit = 3\nGMEParam = 2"), 1, "for the recombination: 1"},
        {Structure("9999"), 1, "don't exists as a structure"},
        {Structure("$stcFort") + Structure("$stcFort"), 1, "Duplicate issue"},
        {"SelectRegion = $rgnGatehorn\n" + Structure("$stcFort"), 1, "2 factions have exclusive structures"},
        {"SelectRegion = $rgnUpperGulf\n" + Structure("$stcFort"), 0, "Nothing can be built at sea."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Script);
        EXPECT_EQ(InMillbend(c.Script), c.Errors);
        EXPECT_THAT(ReportText(), HasSubstr(c.Line));
    }
}

TEST_F(ForceActions, EachChangesItsValue) {
    Nation("CDV").SetMorale(100);
    Build("CDV", Rgn("Millbend"), "City");
    const struct {
        const char *Keyword, *Value;
        const int& Changed;
        int Expected;
    } steps[] = {
        {"ChgGroupHealth", "-25", Regiment.Hits, 15},
        {"ChgUnitHealth", "-200", Regiment.Hits, 1},
        {"ChgUnitHealth", "50;OnlyToLeaders", Regiment.Hits, 1},
        {"ChgUnitCoh", "-50", Regiment.Cohesion, 40},
        {"ChgGroupCoh", "2147483647", Regiment.Cohesion, 80},
        {"ChgGroupFixing", "3", Leader.GetUnit()->Fixed, 3},
        {"SetFixing", "999", Brigade.Fixed, 999},
        {"SetLeaderActivity", "1", Brigade.Activated, 1},
        {"AltercuSubUnit", "ChgPtsHealth 99", Regiment.Hits, 20},
        {"AltercuSubUnit", "SetSupplyPerc 300", Regiment.SupplyGen, Regiment.SupplyStore()},
        {"AltercuSubUnit", "SetHealthPerc 50;ChgPtsHealth 3", Regiment.Hits, 10},
        {"AltercuSubUnit", "ChgPtsHealth 3;ChgHealthPerc -10", Regiment.Hits, 11},
        {"AltercuSubUnit", "ChgPtsCohesion -10;ChgCohesionPerc -25", Regiment.Cohesion, 50},
        {"AltercuSubUnit", "SetSupplyPerc 25;ChgSupplyPerc 50", Regiment.SupplyGen, 3},
        {"AltercuSubUnit", "ChgAmmoPerc -500", Regiment.SupplyAmmo, 0},
        {"AltercuSubUnit", "ChgXPValue 7", Regiment.Experience, 7},
        {"AltercuSubUnit", "SetParentGroupFixing 0", Brigade.Fixed, 0},
        {"AltercuSubUnit", "SetParentGroupTrench 2;ChgParentGroupTrench 1", Army.Entrenchment, 3},
        {"AltercuSubUnit", "Move in", Army.InStructure, 1},
        {"AltercuSubUnit", "Move 99999", Army.StartSubSpace, Rgn("Millbend")},
        {"AltercuSubUnit", "Move 0", Army.StartSubSpace, Rgn("Millbend")},
        {"AltercuSubUnit", "Move 8", Army.StartSubSpace, Rgn("Grainheart")},
        {"AltercuSubUnit", "ChgSeniority 2", Regiment.SeniorityMod, 0},
        {"UpgradeUnit", "0", Regiment.ModelUID, Id("mdlEliteInfantry")},
        {"SetBuildFlag", "1", Regiment.Refit, 1},
        {"SubUnitCount", "esvIntVar3", Engine().ExposedVars[3], 4},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(Concat(step.Keyword, " = ", step.Value));
        EXPECT_EQ(Run(step.Keyword, step.Value), 0) << ReportText();
        EXPECT_EQ(step.Changed, step.Expected);
    }
}

TEST_F(ForceActions, SupplyIsMadeAndUsedByTheModifiersOfAllFactions) {
    Build("CDV", Rgn("Millbend"), "City");
    const TRegion& town = Nation("CDV").Regions->At(Rgn("Millbend"));
    const int made = town.CalcSupplyProduction().Supply;
    const double used = Regiment.GetSupplyUsage();
    ASSERT_GT(made, 0);
    Run("SetSupplyMod", "300;50");
    EXPECT_EQ(town.CalcSupplyProduction().Supply, 3 * made);
    EXPECT_EQ(Regiment.GetSupplyUsage(), used / 2);
}

TEST_F(ForceActions, ExperienceReachesLeadersOnlyOnRequest) {
    Run("AddXpToGroup", "2");
    EXPECT_EQ(std::pair(Regiment.GetExperienceLevel(), Leader.GetExperienceLevel()), std::pair(2, 0));
    Run("AddXpToGroup", "1;EvenToLeaders");
    EXPECT_EQ(std::pair(Regiment.GetExperienceLevel(), Leader.GetExperienceLevel()), std::pair(3, 1));
    Run("AltercuSubUnit", "ChgXPLevel 2147483647");
    EXPECT_EQ(Regiment.GetExperienceLevel(), expMaxLevel);
}

TEST_F(ForceActions, AnOptionWithoutItsValueEndsTheLineAndKeepsWhatWasDone) {
    EXPECT_EQ(Run("AltercuSubUnit", "Convert TechUpg Rifles;ChgPtsHealth;SetFixing 2"), 1);
    EXPECT_EQ(std::tuple(Regiment.ModelUID, Regiment.Name, Brigade.Fixed),
              std::tuple(Id("mdlRifleInfantry"), "Rifles", 0));
    EXPECT_EQ(Run("AltercuSubUnit", "ChgSeniority", &Leader), 1);
}

TEST_F(ForceActions, AttemptsAndProbabilityLimitHowManyAreDrawn) {
    Run("AltercuSubUnit", "ApplyToList;Attempts 3;SetHealthPerc 50");
    EXPECT_EQ(Brigade.GetTotalHits(), 3 * 10 + 20);
    Run("AltercuSubUnit", "ApplyToList;Probability 0;Attempts 2147483647;Kill");
    EXPECT_EQ(Brigade.Count(), 4);
}

TEST_F(ForceActions, WhatIsKilledLeavesTheSelection) {
    EXPECT_EQ(Run("AltercuSubUnit", "ApplyToList;Kill"), 0);
    EXPECT_EQ(Army.Count(), 1);
    EXPECT_TRUE(Engine().SubUnitList.empty());
    EXPECT_FALSE(Engine().CurUnit || Engine().CurSubUnit);
    EXPECT_EQ(Engine().CurGroup, &Army);
}
