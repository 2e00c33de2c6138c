// The keys, defaults and queries of the smaller kinds of definitions.
#include "RulesFixture.h"
#include "foundation/files/UFileParser.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "rules/UAIAgentDef.h"
#include "rules/UAbilityDef.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMapAleaDef.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/URulerDef.h"
#include "settings/UInterfaceSettings.h"

using Definitions = RulesTest;

TEST(Attributes, EachQueryMatchesInItsOwnWay) {
    const TAttributes attributes("*Bare*||*Cold* 30|*Odd* x|*Need*  *Port* 7|*cold* 5");
    EXPECT_EQ(attributes.GetValue("*BARE*"), 1);
    EXPECT_EQ(attributes.GetValue("*cold*"), 30);
    EXPECT_EQ(attributes.GetValue("*Odd*"), 0);
    EXPECT_EQ(attributes.GetValue("*Port*"), 0);
    EXPECT_FALSE(attributes.HasTag("*Port*"));
    EXPECT_TRUE(attributes.Contains("*port*"));
    EXPECT_TRUE(attributes.Contains("*COLD* 5"));
    EXPECT_FALSE(attributes.Contains("*cold* 50"));
    EXPECT_FALSE(attributes.ContainsExactly("*port*"));
    EXPECT_TRUE(attributes.HasAnyTag("*Hot* 1|*odd* 2"));
    EXPECT_EQ(attributes.GetParam("*Need*", 1), "*Port*");
    EXPECT_EQ(attributes.GetParam("*Need*", 3), "");
    EXPECT_EQ(attributes.GetIntParam("*cold*", 1), 5);
}

TEST_F(Definitions, AbilityParameters) {
    const auto battle = Read<TAbiDef>("Kind = 0\nParam8 = 4\nParam3 = x\nParam4 =\nParam30 = 9\nAppliance = leader\n"
                                      "ListParams0 = 5|-999\nListParams1 = 5|-999");
    EXPECT_EQ(battle.Appliance, Appliance::Leader);
    EXPECT_EQ(battle.GetParam(7), -1);
    EXPECT_EQ(battle.GetParam(8), 4);
    EXPECT_EQ(battle.GetParam(3), NotANumber);
    EXPECT_EQ(battle.GetParam(4), 0);
    EXPECT_EQ(battle.GetEffectivity(), Effectivity::Always);
    EXPECT_EQ(battle.GetParam(40), TAbiDef::Any);
    EXPECT_TRUE(battle.AllowsValue(7));
    EXPECT_FALSE(battle.InList1(7));
    EXPECT_TRUE(battle.InList2(7));

    ExpectLog("Family number to high");
    const auto transport = Read<TAbiDef>("Kind = 2\nAppliance = UNIT\nFamily = 150\nArea = x\nListParams0 = 5");
    EXPECT_EQ(transport.Appliance, Appliance::Group);
    EXPECT_EQ(transport.Family, 99);
    EXPECT_EQ(transport.GetParam(TAbiDef::AreaParam), NoUID);
    EXPECT_FALSE(transport.AllowsValue(7));
    EXPECT_EQ(Read<TAbiDef>("Kind = 19\nParam4 = 1\nParam5 = 1").ModelKind(), Appliance::StackIfGHQ);
}

TEST_F(Definitions, FactionDefaultsFollowOtherKeys) {
    ExpectLog("Unit numbering is not a numeric");
    ExpectLog("Erroneous FactionDef GHQ definitions");
    const auto def =
        Read<TFactionDef>("Kind = 1\nGroupNumbering = 1\nFactionTag = ABC\nCoopTag =\nForceName = Army\n"
                          "DetachName = Band\nNationResilience = 5\nWarWearyness = 20\nMiniFlagImg = F.png\n"
                          "GHQInfos = ABC|Arm\xE9"
                          "e|Text|12|XYZ|Second");
    EXPECT_EQ(def.CoopTag, "ABC");
    EXPECT_EQ(def.Leader2Force, "Army");
    EXPECT_EQ(def.Leader1ColoForce, "Band");
    EXPECT_EQ(def.NationResilienceAIN, 5);
    EXPECT_EQ(def.NationResilienceAIH, 6);
    EXPECT_EQ(def.WarWeariness, 20);
    EXPECT_EQ(def.CountGHQ(), 2);
    EXPECT_EQ(def.CountGHQ("XYZ"), 1);
    EXPECT_EQ(def.GetGHQ(def.FindGHQ("ARMEE")).RegionUID, 12);
    ExpectLog("Too Low/ Too high GHQ index");
    EXPECT_EQ(def.GetGHQ(2).Name, "");
    EXPECT_EQ(def.MiniFlagImage(), "F.png");
    inoFactionAutocalcImgName = true;
    EXPECT_EQ(def.MiniFlagImage(), "MiniFlag_ABC");
}

TEST_F(Definitions, FactionsAreFoundByTagAndByTheirFiles) {
    const Lines tags = {"FactionTag = ABC", "FactionTag = CMN", "FactionTag = XYZ\nFactionFileID = ABC"};
    for (int uid = 0; uid < CountOf(tags); ++uid)
        Folder.Write(Concat(uid, ".fac"),
                     Concat("Kind = 0\nGroupNumbering = 0\nUnitNumbering = 0\nUID = ", uid, "\n", tags[uid]));
    FactionDefs.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(FactionDefs.Common->UID, 1);
    EXPECT_EQ(FactionDefs.GetByTag("abc"), nullptr);
    EXPECT_EQ(FactionDefs.GetByFileID("ABC", TFactionDefs::OwnTagOnly::No)->UID, 2);
    EXPECT_EQ(FactionDefs.GetByFileID("ABC", TFactionDefs::OwnTagOnly::Yes)->UID, 0);
    ExpectLog("The faction of UID 3 was not found");
    EXPECT_EQ(FactionDefs.GetFactionByUID(3, TFactionDefs::LogMissing::Yes), nullptr);
}

TEST_F(Definitions, AgentsAreCheckedExceptTheFirst) {
    EXPECT_EQ(Read<TAIAgentDef>("Kind = 0", 0).HandledKind, -1);
    const auto good = Read<TAIAgentDef>("Kind = 0\nObjectiveRule = 3\nPriority = high\nRemObjOnAchieve = yes");
    EXPECT_EQ(good.HandledKind, 0);
    EXPECT_EQ(good.Priority, 300);
    EXPECT_FALSE(good.RemObjOnAchieve);
    ExpectLog("Kind not handled");
    ExpectLog("Objective Rule not handled");
    EXPECT_EQ(Read<TAIAgentDef>("ObjectiveRule = 4").HandledKind, -1);
}

TEST_F(Definitions, MerchandisesAndTheirAssets) {
    Folder.Write("0.mer", "UID = 0\nKind = 4\nPrice = 1\nCanTrade = 1 // yes\nAttributes = *MoneyAsset*|*CoalAsset*");
    Folder.Write("1.mer",
                 "UID = 1\nKind = 4\nPrice = 10 // no\nAIStockpileCoeff = -7\nAttributes = *CoalAsset* *oilasset*");
    ExpectLog("Incorrect Value for database object in file");
    ExpectLog("Missing merchandise equivalent for asset Oil.");
    AllowLog("Missing merchandise");
    Merchandises.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(CountLogged("Missing merchandise"), Asset::Count - 3);
    EXPECT_TRUE(Merchandises.Get(0)->CanTrade);
    EXPECT_EQ(Merchandises.Get(1)->Price, NotANumber);
    EXPECT_EQ(Merchandises.Get(1)->AIMaintainCoeff, -3);
    EXPECT_EQ(Merchandises.GetCoalMerchandise()->UID, 1);

    const TDoubleList list = CostRecordToResourceList({.Money = 5, .Coal = 2, .Oil = 9, .Supply = 3});
    EXPECT_EQ(list, (TDoubleList{{0, 5}, {1, 2}}));
    EXPECT_EQ(ResourceListToCostRecord({{1, 4}, {7, 1}, {NoUID, 8}, {0, 3}, {1, 2}}), (TCosts{.Money = 3, .Coal = 2}));

    Folder.Write("2.mer", "UID = 3\nKind = 4\nPrice = 1");
    ExpectLog("discrepancies");
    Merchandises.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(AssetMerchandise[Asset::Money], NoUID);
}

TEST_F(Definitions, Rulers) {
    FullDebug = true;
    ExpectLog("(FactionTag) in file");
    ExpectLog("(StartDate): Length <> 10");
    ExpectLog("(AbsEndDate): Length <> 10");
    ExpectLog("(Tech) in file");
    const auto def =
        Read<TRulerDef>("Imperialism = 12\nDiplomacy = -4\nAdministration = 5\nSeniority = 1\nPosition = 0\n"
                        "IsActive = 1\nStartDate = 1936/1/1\nRemChanceEndDate = 150\nGovernmentType = 2\n"
                        "TechnologicalApproach = x\nFacModAdd = 12|x||7|\n"
                        "ElectionAttributes = *eaTaxes* 3|*eaFreeTrade* -2");
    EXPECT_EQ(def.Imperialism, 9);
    EXPECT_EQ(def.Diplomacy, -4);
    EXPECT_EQ(def.RemChanceEndDate, 100);
    EXPECT_EQ(def.EndDate, "0001/01/01");
    EXPECT_EQ(def.GetFacAttrib(FacAttrib::Government), 2);
    EXPECT_EQ(def.FacModAdd, (TIntList{12, 0, 7, 0}));
    EXPECT_EQ(def.GetElectionAttributeValue("*EATAXES*"), 3);
    EXPECT_EQ(def.GetElectionAttributeValue("*eaFreeTrade*"), 0);
}

TEST_F(Definitions, FactionAttributesAndOverrides) {
    FullDebug = true;
    ExpectLog("(Name): Length < 3");
    ExpectLog("Alias not parsed correctly NOWHERE");
    const auto def = Read<TFacAttribDef>("Kind = 30\nSubType = 2\nName = Eco\nModifier0 = 4\nModifier1 = $nowhere\n"
                                         "Modifier2 = 7\nModifier4 = 9");
    EXPECT_EQ(def.Modifiers, (TIntList{4, 7}));
    EXPECT_EQ(Read<TFacAttribsOverride>("Kind = 30\nValue = 1\nName = Econ\nPriority = 25").Priority, 10);
    ExpectLog("must be a positive value");
    EXPECT_EQ(Read<TFacAttribsOverride>("Kind = 30\nValue = 1\nName = Econ\nPriority = -1").Priority, -1);
}

TEST_F(Definitions, ModifiersKeepWhatTheFileSays) {
    EXPECT_EQ(Read<TFactionMod>("Scope = 21|10000").Scope.Count(), 32);
    EXPECT_EQ(Read<TFactionMod>("Scope = 11000").Scope, (TIntList{91, 98, 92, 93, 94, 96, 97, 99, 100, 95}));
    EXPECT_EQ(Read<TFactionMod>("Scope = 12000").Scope.Count(), 11);
    ExpectLog("Incorrect Value for Scope in file");
    const auto def = Read<TFactionMod>("Scope = 5||7\nModifier0 = 250|5\nModifier1 = 12\nModifier3 = 1|1");
    EXPECT_EQ(def.Scope, (TIntList{5, 7, -1}));
    EXPECT_EQ(def.Modifiers, (TDoubleList{{250, 5}, {12, NotANumber}}));
    EXPECT_EQ(CountLogged("Incorrect Value for database object"), 2);
}

TEST_F(Definitions, EffectTextListsValuesAndScope) {
    Merchandises.Clear();
    for (const char* name : {"Wool", "Wine"}) Merchandises.Add(std::make_unique<TMerchandise>())->Name = name;
    TFileParser::AddAlias("strFMText12", "\xA4 more \xA4");
    TFileParser::AddAlias("strFMScopeCommercial", "of:");
    EXPECT_EQ(Read<TFactionMod>("Kind = 2\nScope = 1|0\nModifier0 = 12|25").GetEffectText(),
              "\xA7strFMEffectFacMods\xA7"
              "+25 more of:Wine, Wool\xA7");
    EXPECT_EQ(Read<TFactionMod>("Kind = 2").GetEffectText(), "strFMEffectNoModifiers");
    EXPECT_THAT(Read<TFactionMod>("Kind = 0\nScope = 10000|91|11\nModifier0 = 12|5").GetEffectText(),
                testing::EndsWith("strFMScopeMilitarystrFMAllLand, " + ModelFamilyLabel(91) + "\xA7"));
}

TEST_F(Definitions, Decisions) {
    const auto def = Read<TRgnDecisionDef>(
        "Duration = -3\nMustBeWithinRange = -2\nEffect_RevoltTriggerChance = 250\nCanAbortPostRequest = 2\nMaxCP = x\n"
        "Inp_Abs_Money = lots\nOut_Abs_VP = 3\nOut_Abs_Prestige = 7\nOut_Rel_Prestige = 7\nInp_Rel_Officer = 2\n"
        "SpecialInputCost_OnArea = 1\nSpecialOutputGain_Control = 4\nSoundsPlayed = a|b|c\nAIModChanceCitylevel = 6");
    EXPECT_EQ(def.Duration, 1);
    EXPECT_EQ(def.MustBeWithinRange, 0);
    EXPECT_EQ(def.Effect_RevoltTriggerChance, 100);
    EXPECT_FALSE(def.CanAbortPostRequest);
    EXPECT_TRUE(def.MustBeLand);
    EXPECT_EQ(def.MaxCP, 101);
    EXPECT_EQ(def.Input.Abs, TCosts{.Money = NotANumber});
    EXPECT_EQ(def.Input.Rel, TCosts{.Officers = 2});
    EXPECT_EQ(def.Output.Abs, TCosts{.VP = 3});
    EXPECT_EQ(def.Output.Rel, TCosts{.VP = 7});
    EXPECT_TRUE(def.Input.OnArea && !def.Output.OnArea);
    EXPECT_EQ(def.Output.Control, 4);
    EXPECT_EQ(def.AIModChanceCitylevel, 6);
    SetLoadedDice([](int sides) { return sides; });
    EXPECT_EQ(def.GetRandomSound(), "c");
    EXPECT_EQ(def.GetLargePanelImage(), "NothingBitmap");
}

TEST_F(Definitions, Hazards) {
    const auto def = Read<TMapAleaDef>("Attributes = NULL\nEffect_CanKill = 01\nLocalEnable_Range = 7\nMaxWeather = x");
    EXPECT_TRUE(def.Attributes.IsEmpty());
    EXPECT_FALSE(def.Effect_CanKill);
    EXPECT_EQ(def.LocalEnable_Range, 3);
    EXPECT_EQ(def.MaxWeather, 99);
}
