// Model files, unit-definition files and their cache files.
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

class ForceFiles : public World {
protected:
    /// Model 0 is added. Lines are parted by ";".
    bool LoadModels(std::initializer_list<std::string_view> files) {
        WriteAll("mdl", "UID = 0;ImageID = none.png", files);
        return Models.LoadFromFile(Folder.GamePath("Data"));
    }
    bool LoadUnits(std::initializer_list<std::string_view> files) {
        WriteAll("uni", "UID = 0", files);
        return UnitDefs.LoadFromFile(Folder.GamePath("Data"));
    }

private:
    void WriteAll(std::string_view extension, std::string_view first, std::initializer_list<std::string_view> files) {
        int number = 10;
        auto write = [&](std::string_view text) {
            Folder.Write(Concat("Data/", ++number, ".", extension), ReplaceEach(text, ";", CRLF));
        };
        write(first);
        for (std::string_view text : files) write(text);
    }
};

TEST_F(ForceFiles, AModelWithoutKeysTakesTheDefaults) {
    ASSERT_TRUE(LoadModels({"UID = 1;ShortName = Foot;DateIn = 1850;SoundCloseCmn = 4;SoundDamaged = 6"}));
    const TModel& model = *Models.Get(1);
    EXPECT_EQ(model.Name, "InvalidString");
    EXPECT_EQ(model.CounterName, "Foot");
    EXPECT_EQ(model.Portrait, "InvalidBitmap.bmp");
    EXPECT_EQ(model.SubType, SubType::Supply);
    EXPECT_TRUE(model.IsSupport);
    EXPECT_FALSE(model.WindGauge);
    EXPECT_EQ(model.DateIn, "1850/01/01");
    EXPECT_EQ(model.DateOut, "NULL");
    EXPECT_EQ(model.SoundRangedCmn, 4);
    EXPECT_EQ(model.SoundDestroyed, 6);
}

TEST_F(ForceFiles, ATemplateGivesWhatTheFileLacks) {
    // The template's file comes later, and is read first all the same.
    ASSERT_TRUE(LoadModels({"UID = 2;TemplateUID = 1;Hits = 9;VPTotal = 5;DateOut = 1870",
                            "UID = 1;Name = Foot;Family = 33;Hits = 20;TQ = 8;Prestige = 3;Days = 40;Ability0 = 1 |4;"
                            "CustomNames = 5|Red|Blue\xA7"
                            "7|Green",
                            "UID = 3;TemplateUID = 3"}));
    const TModel& model = *Models.Get(2);
    EXPECT_EQ(std::tuple(model.Name, model.Hits, model.TQ, model.SubType),
              std::tuple("Foot", 9, 8, SubType::Irregular));
    EXPECT_EQ(std::pair(model.Cost.VP, model.Cost.Days), std::pair(5, 40));
    EXPECT_EQ(model.DateOut, "1870/12/31");
    ASSERT_EQ(model.Abilities.size(), 1u);
    EXPECT_EQ(model.Abilities[0].Level, 4);
    EXPECT_EQ(model.CustomNames.Serialize(), "5|Red|5|Blue|7|Green|");
    EXPECT_EQ(Models.Get(3)->Hits, 1);
}

TEST_F(ForceFiles, BadValuesAreCorrected) {
    const struct {
        const char *Keys, *Log;
        int TModel::* Field;
        int Want;
    } cases[] = {
        {"Hits = 150", "has a Max Hits of", &TModel::Hits, 99},
        {"Hits = 0", "has to few Hits:", &TModel::Hits, 1},
        {"Cohesion = 0", "has a Max Cohesion", &TModel::Cohesion, 1},
        {"Move Type = 14", "erroneous Move Type", &TModel::MoveType, MoveType::Wheeled},
        {"Family = 95;Move Type = 2", "has a land move type", &TModel::MoveType, MoveType::AllWater},
        {"Family = 23;Move Type = 8", "has a naval move type", &TModel::MoveType, MoveType::Wheeled},
        {"TechUpg = typo", "has a TechUpg value", &TModel::TechUpg, NoUID},
        {"HomeArea = typo", "Bad HomeArea alias", &TModel::HomeArea, NoUID},
        {"Seniority = 4", "leader rank is 0", &TModel::Seniority, 0},
        {"LeaderRank = 1;Seniority = old", "Erroneous Seniority", &TModel::Seniority, 0},
        {"MenPerHit = many", "Not a number: MenPerHit", &TModel::MenPerHit, 50},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Keys);
        ExpectLog(c.Log);
        ASSERT_TRUE(LoadModels({Concat("UID = 1;", c.Keys)}));
        EXPECT_EQ(Models.Get(1)->*c.Field, c.Want);
    }
}

TEST_F(ForceFiles, BandsKeepTheirOrderOfRange) {
    mdlAdvCbtDataSet = true;
    ASSERT_TRUE(
        LoadModels({"UID = 1;Close_Atk = 7;Close_Range = 3;Short_Range = 4;Medium_Range = 2;Long_DefFire = 6"}));
    const auto& [close, shortBand, medium, longBand] = Models.Get(1)->RangeBands;
    EXPECT_EQ(std::tuple(close.Fire, close.Range, close.ROF), std::tuple(7, 0, 1));
    EXPECT_EQ(std::tuple(shortBand.Range, medium.Range, longBand.Range), std::tuple(4, 4, 4));
    EXPECT_EQ(std::pair(longBand.Fire, longBand.Defence), std::pair(10, 6));
}

TEST_F(ForceFiles, AGapInTheUIDsFailsAndLeavesNoCache) {
    sysCachedModels = true;
    ExpectLog("has an erroneous UID");
    ExpectLog("will now terminate");
    EXPECT_FALSE(LoadModels({"UID = 2"}));
    EXPECT_FALSE(LoadUnits({"UID = 2"}));
    EXPECT_FALSE(Folder.Has("Data/Models.Cached"));
    EXPECT_FALSE(Folder.Has("Data/Units.Cached"));
}

TEST_F(ForceFiles, UpgradeChainsAlwaysEnd) {
    ExpectLog("Self Referencing");
    ExpectLog("Circular Reference");
    ASSERT_TRUE(LoadModels({"UID = 1;TechUpg = 1", "UID = 2;TechUpg = 3", "UID = 3;TechUpg = 4", "UID = 4;TechUpg = 2",
                            "UID = 5;TechUpg = 6", "UID = 6;TechUpg = 99"}));
    EXPECT_EQ(Models.GetLastTechModel(*Models.Get(1)).UID, 1);
    EXPECT_EQ(Models.GetLastTechModel(*Models.Get(5)).UID, 6);
}

TEST_F(ForceFiles, TheModelCacheServesTheSecondStart) {
    sysCachedModels = true;
    TFileParser::AddAlias("txtFoot", "Foot Soldiers");
    ASSERT_TRUE(LoadModels({"UID = 1;Name = $txtFoot;ImageID = a.png;Title = Sword & Shield;Ability0 = 1 |4|2|3;"
                            "Hits = 12;Penetration = 5;CounterName = Ft;Money = 7"}));
    EXPECT_EQ(Models.Get(1)->Name, "Foot Soldiers");
    const std::string cache = Folder.Read("Data/Models.Cached");
    const std::string_view line = SplitLines(cache).at(1);
    for (auto [field, want] : {std::pair{3, "$txtFoot"},
                               {27, "12"},
                               {77, "Sword _ Shield"},
                               {110, "NULL"},
                               {121, "5"},
                               {122, "Ft"},
                               {123, "4|2|3|"}})
        EXPECT_EQ(GetField(line, field, '&'), want) << field;

    ASSERT_TRUE(LoadModels({"UID = 1;ImageID = a.png;Hits = 50"}));
    const TModel& cached = *Models.Get(1);
    EXPECT_EQ(std::tuple(cached.Name, cached.Hits, cached.Cost.Money), std::tuple("Foot Soldiers", 12, 7));
    const TAbiModel& ability = cached.Abilities.at(0);
    EXPECT_EQ(std::tuple(ability.Level, ability.ProgRate, ability.MaxUse), std::tuple(4, 2, 3));

    // A cache of the older form has no levels.
    Folder.Write("Data/Models.Cached", ReplaceFirst(cache, "4|2|3|&", ""));
    ASSERT_TRUE(LoadModels({}));
    EXPECT_EQ(Models.Get(1)->Abilities.at(0).Level, 1);

    ExpectLog("Damaged cache");
    Folder.Write("Data/Models.Cached", cache.substr(0, cache.size() - 40));
    ASSERT_TRUE(LoadModels({}));
    EXPECT_EQ(Models.Get(1)->Hits, 50);
}

TEST_F(ForceFiles, TheSampleSurvivesBothCaches) {
    const Lines models = Models.WriteCache(), units = UnitDefs.WriteCache();
    const double power = Models.Get(Id("mdlIronclad"))->GetPowerValue();
    ASSERT_TRUE(Models.Unserialize(models));
    ASSERT_TRUE(UnitDefs.ReadCache(units));
    EXPECT_EQ(Models.WriteCache(), models);
    EXPECT_EQ(UnitDefs.WriteCache(), units);
    EXPECT_EQ(Models.Get(Id("mdlIronclad"))->GetPowerValue(), power);

    EXPECT_FALSE(UnitDefs.ReadCache({units[0], units[2]}));
    EXPECT_FALSE(UnitDefs.ReadCache({units[0], units[1].substr(0, 30)}));
}

TEST_F(ForceFiles, NoModelOfTheSampleServesTheUnitsOfTwoNations) {
    for (const TModel* model : Models) EXPECT_TRUE(UnitDefs.FindSingleModelDef(model->UID)) << model->Name;
    for (const TUnitDef* def : UnitDefs)
        for (const TElementQuota& quota : def->Models)
            EXPECT_EQ(UnitDefs.FindSingleModelDef(quota.Key)->NationTag, def->NationTag) << def->Name;
}

TEST_F(ForceFiles, UnitAreasAreCompletedAndChecked) {
    ExpectLog("has an autoraise rule but no area");
    ExpectLog("has an invalid area");
    ExpectLog("No Specified number of models");
    ExpectLog("Not a number: BuildWeight");
    ASSERT_TRUE(LoadUnits({"UID = 1;Area = 5;RaiseRule = 2;BuildRule = 4;NationTag = CDV", "UID = 2;AltArea = 7",
                           "UID = 3;AutoRaise = 2", "UID = 4;Area = 500;ModelType0 = 3;ModelType1 = 2|5",
                           "UID = 5;BuildWeight = heavy"}));
    for (auto [uid, area] : {std::pair{0, NoUID}, {1, 5}, {2, 7}, {3, 0}, {4, 0}})
        EXPECT_EQ(std::pair(UnitDefs.Get(uid)->Area, UnitDefs.Get(uid)->AltArea), std::pair(area, area)) << uid;
    EXPECT_EQ(UnitDefs.Get(1)->RaiseRule, 4);
    EXPECT_EQ(UnitDefs.Get(1)->OverrideTag, "CDV");
    EXPECT_EQ(UnitDefs.Get(4)->GetModelCount(), 5);
    EXPECT_EQ(UnitDefs.Get(5)->BuildWeight, 0);
}

TEST_F(ForceFiles, AUnitDefinitionAnswersFromItsModels) {
    ASSERT_TRUE(LoadModels({"UID = 1;Family = 62;Portrait = Gun_Field;Money = 5",
                            "UID = 2;Family = 23;IsSupport = 0;Portrait = Inf_Line;Money = 10;OffFire = 8;DefFire = 16;"
                            "Assault = 15;Protection = 0;Hits = 10;TQ = 8;Initiative = 8;Range = 2",
                            "UID = 3;Family = 95;Move Type = 10;Portrait = Barge"}));
    ASSERT_TRUE(LoadUnits({"UID = 1;ModelType0 = 1|2;ModelType1 = 2|1;ModelType2 = 99|1;ModelType3 = 2|1;"
                           "BuildAttributes = Harbor 3|Fort",
                           "UID = 2;ModelType0 = 3|1;DoubleLength = 1"}));
    // (1 + 2 + 1 + 1) * (1 + 1 + 0.5 + 0.5) * 10.5 / 10
    EXPECT_DOUBLE_EQ(Models.Get(2)->GetPowerValue(), 15.75);

    const TUnitDef &mixed = *UnitDefs.Get(1), &barge = *UnitDefs.Get(2);
    EXPECT_EQ(mixed.GetUnitName(), "Unit_Line") << "as many as the guns, and no support";
    EXPECT_EQ(mixed.GetCost(50).Money, 45);
    EXPECT_EQ(mixed.GetCountDifference(2, 4), 3);
    EXPECT_EQ(mixed.GetBuildAttribute("harbor"), 3);
    EXPECT_EQ(mixed.GetBuildAttribute("Fort 9"), 1);
    EXPECT_EQ(barge.GetArmyOrFleetName(), "FleetBarge");
    EXPECT_EQ(barge.GetSubType(), 6);
    EXPECT_EQ(UnitDefs.Get(0)->GetSubType(), -1);
    EXPECT_EQ(UnitDefs.CountFitting(std::vector{1, 1, 2}, 0, 3), 2);
    EXPECT_EQ(UnitDefs.CountFitting(std::vector{1, 2, 1}, 0, 3), 2);
}

} // namespace
