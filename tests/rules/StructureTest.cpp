// Reading the definitions of structures.
#include "RulesFixture.h"
#include "foundation/files/UFileParser.h"
#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"

namespace {

constexpr std::string_view Complete = "\nName = Mill\nBitmap = Mill.png\nz = 2\n";

class Structures : public RulesTest {
protected:
    TStrucDef Structure(std::string_view lines) { return Read<TStrucDef>(Concat(lines, Complete)); }
    void Write(int uid, std::string_view lines) {
        Folder.Write(Concat(uid, ".str"), Concat("UID = ", uid, "\n", lines, Complete));
    }
};

} // namespace

TEST_F(Structures, KindDecidesTheDerivedFlags) {
    const struct {
        const char* Lines;
        int Kind;
        bool Exclusive, Duplicate, Pillager, Erroneous;
    } cases[] = {
        {"IsFort = 1", StrucKind::Fort, true, false, false, false},
        {"IsCity = 1\nIsFort = 1", StrucKind::Fort, true, false, false, true},
        {"", StrucKind::Various, true, false, false, true},
        {"Kind = 7\nIsCity = 1", StrucKind::Various, true, false, false, false},
        {"Kind = 2\nIsExclusive = 0\nCanDuplicate = 1", StrucKind::City, true, false, false, false},
        {"Kind = 4\nIsExclusive = 0\nCanDuplicate = 1", StrucKind::ProdSite, false, true, true, false},
    };
    AllowLog("kind definition is erroneous");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Lines);
        const int before = CountLogged("erroneous for: (UID/Name): 1 Mill");
        const TStrucDef def = Structure(c.Lines);
        EXPECT_EQ(def.Kind, c.Kind);
        EXPECT_EQ(def.IsExclusive, c.Exclusive);
        EXPECT_EQ(def.CanDuplicate, c.Duplicate);
        EXPECT_EQ(def.PillagerCanCapture, c.Pillager);
        EXPECT_EQ(CountLogged("erroneous for: (UID/Name): 1 Mill") - before, c.Erroneous);
    }
}

TEST_F(Structures, OfTwoKeysForOneValueTheRightOneWins) {
    const TStrucDef both = Structure("Kind = 5\nStateFunds = 25\nMoneyCost = 40\nEltSubType1 = 5\nModelType1 = 3\n"
                                     "UnitCost1 = 4\nModelType0 = 2\nEltAmount0 = 3\nInp_WSU = 6\nInp_WarSupply = 4\n"
                                     "InCityScape = 1\nIsCityScape = 0\nMaxLevel = ten\n"
                                     "GarrisonLossChanceDestroy = 0\nOnGarrisonLossChanceLoseLvl = 30");
    EXPECT_EQ(both.Cost.Money, 25);
    EXPECT_EQ(both.Elements[1].Type, 5);
    EXPECT_EQ(both.InputAssets.WSU, 6);
    EXPECT_FALSE(both.InCityScape);
    EXPECT_EQ(both.MaxLevel, NotANumber);
    EXPECT_EQ(both.GarrisonLossChanceDestroy, 0);

    const TStrucDef one =
        Structure("Kind = 5\nMoneyCost = 40\nInp_WarSupply = 4\nInCityScape = 1\nOnGarrisonLossChanceLoseLvl = 30");
    EXPECT_EQ(one.Cost, (TCosts{.Money = 40, .Days = 15}));
    EXPECT_EQ(one.InputAssets.WSU, 4);
    EXPECT_TRUE(one.InCityScape);
    EXPECT_EQ(one.GarrisonLossChanceDestroy, 30);
    EXPECT_FALSE(one.IsBuildableByUnits());
}

TEST_F(Structures, InputsAreAssetsThenGoods) {
    AssetMerchandise[Asset::Coal] = 7;
    AssetMerchandise[Asset::Steel] = 8;
    ExpectLog("a merchandise (Input) has an improper UID");
    ExpectLog("a merchandise (Output) has an improper amount");
    const TStrucDef def = Structure("Kind = 4\nInp_Coal = 2\nInp_Steel = -1\nInp_Goods0 = 7|10\nInp_Goods1 = $none|1\n"
                                    "Inp_Goods2 = 7|5\nInp_Goods4 = 9|9\nOut_Goods0 = |10");
    EXPECT_EQ(def.GetInputs(), (TDoubleList{{7, 2}, {7, 10}, {7, 5}}));
    EXPECT_TRUE(def.IsSpecial());
    EXPECT_FALSE(Structure("Kind = 4\nOut_Money = 10").IsSpecial());
    EXPECT_FALSE(Structure("Kind = 3").IsSpecial());
}

TEST_F(Structures, AnIncompleteFileIsReported) {
    ExpectLog("StrucDef layer is not a numeric in file");
    ExpectLog("not complete, (UID/Name): 1");
    ExpectLog("not complete, (UID/Bitmap): 1 NothingBitmap.bmp");
    EXPECT_EQ(Read<TStrucDef>("Kind = 5").Layer, 1);
}

TEST_F(Structures, LoadingResolvesAliasesAmongAttributesAndChecksWhatTheRulesNeed) {
    TFileParser::AddAlias("merGrain", "12");
    Write(0, "Kind = 1\nAttributes = *ChangeOutput1* $merGrain 25 3|*changeoutput2* 1 2 3|*ecc*");
    Write(1, "Kind = 3\nModelType0 = 5");
    Write(2, "Kind = 2");
    Write(3, "Kind = 2");
    rulSocialMode = RuleMode::Simple;
    ExpectLog("Spec Order 3 has no related structure");
    ExpectLog("defined as a city. Nb found: 2");
    StrucDefs.LoadFromFile(Folder.GamePath());

    EXPECT_EQ(StrucDefs.Get(0)->OutputChanges, (TDoubleList{{12, 25}, {0, 0}}));
    EXPECT_EQ(StrucDefs.Get(0)->OutputChangeParams, (TIntList{3, 0}));
    EXPECT_TRUE(StrucDefs.Get(0)->IsECC());
    EXPECT_EQ(StrucDefs.GetSpecOpStruc(TStrucDefs::BuildDepotOrder)->UID, 1);
    EXPECT_EQ(StrucDefs.GetCity()->UID, 2);
    EXPECT_TRUE(TFileParser::NamesMayContainBlanks);
}
