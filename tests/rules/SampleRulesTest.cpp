// The lists of the sample game load without a complaint and hold what the rules look for.
#include "RulesFixture.h"
#include "foundation/UGlobConst.h"
#include "foundation/files/UPaths.h"
#include "game/UDefinitions.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMapAleaDef.h"
#include "rules/UMerchandise.h"
#include "rules/URulerDef.h"
#include "rules/UStrucDef.h"
#include "rules/UTerrainDef.h"

namespace {

class SampleRules : public RulesTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(SetGameFolder((BuildDir() / "sample").string(), Folder.GamePath()));
        StartFoundation();
        ASSERT_TRUE(LoadStartupSettings());
        // Turns complaints about values into errors.
        FullDebug = true;
        ASSERT_TRUE(LoadDefinitions());
    }
};

bool HasText(const std::string& key) {
    return key.empty() || GetLocalString(key) != key;
}

} // namespace

TEST_F(SampleRules, FixedNumbersAndTagsHaveTheirCarriers) {
    EXPECT_EQ(TerrainDefs.Get(Terrain::Moor)->Name, "Moor");
    EXPECT_EQ(TerrainDefs.City->Name, "City");
    EXPECT_TRUE(TerrainDefs.Get(Terrain::StraitCrossing)->IsCrossing);
    EXPECT_EQ(TerrainDefs.Get(Terrain::ImpassableMountain)->GetDayCost(0, MoveType::Skirmisher), Impassable);
    for (const char* tag : {"NON", "REB", "CMN"}) EXPECT_TRUE(FactionDefs.GetByTag(tag)) << tag;
    for (const char* tag : {"*ColProtectorate*", "*ColColony*", "*ColDominion*", "*Railroad1*", "*Railroad2*", "*ECC*",
                            "*NavalBuild*", "*NavalRepair*", "*Is_Canal*"})
        EXPECT_TRUE(StrucDefs.FindByAttribute(tag)) << tag;
    for (const char* tag :
         {"*GenericRulerMajor*", "*GenericRulerMinor*", "*GenericRulerUnstable*", "*GenericRulerTribal*",
          "*GenericPMVMajor*", "*GenericPMMinor*", "*GenericPMUnstable*", "*GenericPMTribal*"})
        EXPECT_TRUE(RulerDefs.FindIf([&](const TRulerDef& def) { return def.HasAttribute(tag); })) << tag;
    EXPECT_FALSE(Contains(AssetMerchandise, NoUID));
}

TEST_F(SampleRules, ReferencesLeadSomewhere) {
    for (const TRulerDef* ruler : RulerDefs) {
        EXPECT_TRUE(FactionDefs.GetByTag(ruler->FactionTag)) << ruler->Name;
        for (int kind = FacAttrib::Tech; kind <= FacAttrib::Organization; kind += 10)
            EXPECT_TRUE(FacAttribDefs.Find(kind, ruler->GetFacAttrib(kind))) << ruler->Name << " " << kind;
    }
    for (const TStrucDef* def : StrucDefs)
        for (const char* tag : {"*StrucNeed*", "*LevelUp*", "*ConvertOther*"})
            if (def->HasAttribute(tag))
                EXPECT_TRUE(StrucDefs.FindByAttribute(def->GetAttributeParam(tag, 1))) << def->Name;
    for (const TFactionMod* mod : FactionMods) EXPECT_FALSE(ContainsStr(mod->GetEffectText(), "strFM")) << mod->Name;
    for (const TMapAleaDef* def : MapAleaDefs)
        EXPECT_TRUE(HasText(def->Effect_AreaDesc) && HasText(def->Effect_UnitDesc) && HasText(def->Region_Tooltip))
            << def->Name;
}
