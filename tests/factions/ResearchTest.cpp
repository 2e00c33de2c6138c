// Research: reading its definitions, progress, and what mastery does.
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/texts/UText.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

struct Research : World {
    TFaction& Realm = Nation("CDV");

    const TResearchDef& Define(std::string_view keys) {
        FullDebug = false;
        Folder.Write("Research/0.res", Concat("UID = 0\nKind = 1\nName = Kites\n", keys));
        ResearchDefs.LoadFromFile(Folder.GamePath("Research"));
        return *ResearchDefs.Get(0);
    }
};

TEST_F(Research, ADefinitionIsReadAsFarAsItIsSound) {
    const TResearchDef& def = Define("MinDate = 1001/1/1\n"
                                     "FactionKindMustBe = -1\n"
                                     "RIMustMaster = 3|-1|4\n"
                                     "ModByHostileMonopol = 50|90\n"
                                     "ModByFacAttribute1 = 20|1|2|3\n"
                                     "ModByFacAttribute2 = 70|1|2|3|4\n"
                                     "ModByFacAttribute4 = 10|1|2|3|4\n"
                                     "ModByEthnic1 = 2|many\n"
                                     "ModByEthnic2 = 3|40\n"
                                     "ModByMaxStruc1 = *Harbor*|15\n"
                                     "BoostCost = $merMoney|0 50|16 10\n");
    EXPECT_EQ(def.MinDate, "");
    EXPECT_EQ(def.MaxDate, "9999/00/00");
    EXPECT_TRUE(def.FactionKindMustBe.IsEmpty());
    EXPECT_EQ(def.RIMustMaster, TIntList({3, 4}));
    EXPECT_EQ(def.ModByHostileMonopol.Cap, 90);
    EXPECT_EQ(def.ModByFacAttribute.Get(FacAttrib::Trade, 2), 3);
    EXPECT_EQ(def.ModByFacAttribute.Get(FacAttrib::Trade, 3), 0);
    EXPECT_EQ(def.ModByFacAttribute.Get(FacAttrib::Military, 0), 0);
    EXPECT_EQ(def.ModByFacAttribute.Get(FacAttrib::Tech, 0), 0) << "behind a gap";
    EXPECT_EQ(def.ModByEthnic, TDoubleList({{3, 40}}));
    EXPECT_EQ(def.ModByMaxStruc, TMixedDoubleList({{15, "*Harbor*"}}));
    EXPECT_EQ(def.BoostCost, TCosts{.Money = 50});
    for (const char* complaint : {"MinDate: Wrong date length", "(fatMilitary)", "ModByEthnic: non-numerical",
                                  "must be paired", "Incorrect number of parameters (ModByNeutralFaction)"})
        EXPECT_EQ(CountLogged(complaint), 1) << complaint;
}

TEST_F(Research, OrdinaryProgressKeepsWithinTheDefinitionsBounds) {
    TResearchItem& item = *Realm.Research->AddNew(Define("MinPerc = 10\nMaxPerc = 60\n"));
    const struct {
        int From, Asked, Reached;
    } cases[] = {{20, 80, 60}, {60, 80, 60}, {70, 30, 70}, {0, 5, 10}};
    for (const auto& c : cases) {
        item.SetProgress(c.From);
        item.SetProgressBounded(c.Asked);
        EXPECT_EQ(item.Progress, c.Reached) << c.From;
    }
}

TEST_F(Research, MasteryChangesAModifierOnceAndSurvivesSaving) {
    const int fieldWorks = Id("resFieldWorks");
    Realm.GiveResearch(fieldWorks, AddToCurrent::No, 40, RunScript::No);
    Realm.GiveResearch(fieldWorks, AddToCurrent::Yes, 30, RunScript::No);
    EXPECT_EQ(Realm.Research->FindByDef(fieldWorks)->Progress, 70);
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::MaxEntrenchment), 0);

    Realm.GiveResearch(fieldWorks, AddToCurrent::Yes, 50, RunScript::Yes);
    Realm.GiveResearch(fieldWorks, AddToCurrent::No, 10, RunScript::Yes);
    ASSERT_EQ(Realm.Events->Count(), 2);
    EXPECT_EQ(Realm.Events->Get(0)->GetDisplayText(), "Our scholars have begun to study Field Works.");
    EXPECT_EQ(Realm.Events->Get(1)->GetDisplayText(), "We have mastered Field Works.");

    SaveAndLoad();
    EXPECT_TRUE(Nation("CDV").Research->IsMastered(fieldWorks));
    EXPECT_EQ(Nation("CDV").FM_GetFacModValue(Modifier::MaxEntrenchment), 2);
}

TEST_F(Research, ABetterWeaponEndsTheBonusOfTheOld) {
    EXPECT_EQ(ResearchDefs.Get(Id("resLongRangeRifles"))->GetUnlocked(), TIntList({Id("resMagazineRifles")}));
    for (const char* research : {"resLongRangeRifles", "resMagazineRifles"})
        Realm.GiveResearch(Id(research), AddToCurrent::No, 100, RunScript::No);
    EXPECT_EQ(Realm.GetFacModGroups(), TIntList({Id("fmdMagazineRifles")}));
}

TEST_F(Research, OnlyWhatIsNotMasteredKeepsItsBoost) {
    TResearchList& list = *Realm.Research;
    ASSERT_TRUE(list.UnSerialize("0|1|Rifles|40|2|-1|1|PH1|PH2|PH3|PH4&6|1|Steel|100|2|5|1|PH1|PH2|PH3|PH4&"));
    EXPECT_EQ(Realm.GetResearchBoostCost(), TCosts{.Money = 40});

    list.Get(0)->Name = "Lock & Stock|Barrel";
    EXPECT_EQ(list.Serialize(),
              "0|1|Lock _ Stock_Barrel|40|2|-1|1|PH1|PH2|PH3|PH4&6|1|Steel|100|2|5|0|PH1|PH2|PH3|PH4&");

    AllowLog("Unable to unserialize the Research item");
    EXPECT_FALSE(list.UnSerialize(list.Serialize() + "1|1|Short|0&"));
    EXPECT_TRUE(list.IsEmpty());
}

} // namespace
