// Reading settings files: the kinds of values, the order of files, the tables.
#include "support/Support.h"

#include "foundation/UFoundation.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UNetworkSettings.h"
#include "settings/USettings.h"

using testing::ElementsAre;

namespace {

class Settings : public testing::Test {
protected:
    void SetUp() override {
        ResetFoundation();
        ResetSettings();
        TurnExt = "trn";
    }
    void TearDown() override { SetUp(); }

    /// Loads the files in this order.
    static void Load(const Lines& files) {
        TempFolder folder;
        for (int i = 0; i < CountOf(files); ++i) folder.Write(Concat(i, ".opt"), files[i]);
        LoadSettings(folder.GamePath());
    }

    static void ExpectCounts(int settings, int files) {
        ExpectLog(Concat(" ", settings, "  settings loaded, out of  ", files, " "));
    }
};

TEST_F(Settings, WithoutFilesTheDefaultsStay) {
    ExpectCounts(0, 0);
    Load({});
    EXPECT_EQ(rulSupply, 2);
    EXPECT_EQ(cohCityScapeMod, -144);
    EXPECT_TRUE(rulCohesion && MusicOn);
    EXPECT_EQ(popDefaultTagLoyalty, "REB");
    EXPECT_EQ(colOcean, MakeRGBA(0, 17, 119, 255));
    EXPECT_EQ(colImpMount, 0u);
    EXPECT_EQ(AIAffinity[63][200], NoAffinity);
}

TEST_F(Settings, EachKindOfNumberReadsItsOwnWay) {
    const struct {
        const char* Line;
        int& Setting;
        int Want;
    } cases[] = {
        {"cbtHitCoef =  -12  // why", cbtHitCoef, -12},
        {"\tCBTHITCOEF=7", cbtHitCoef, 7},
        {"cbtHitCoef = +5", cbtHitCoef, 0},
        {"cbtHitCoef = 1.5", cbtHitCoef, 0},
        {"// cbtHitCoef = 3", cbtHitCoef, 200},
        {"cbtHitCoef = 1\ncbtHitCoef = 2", cbtHitCoef, 1},
        {"cbtPowerFormulaFireDiv = 0", cbtPowerFormulaFireDiv, 1},
        {"rulSupply = many", rulSupply, NotANumber},
        {"MusicDelayLong = long", MusicDelayLong, 4000},
        {"MusicDelayLong = 0x10", MusicDelayLong, 16},
        {"FocusDelay = soon", FocusDelay, 1},
        {"Language = 3", Language, 3},
        {"aiAutoTurn = 5", aiAutoTurnCount, 5},
        {"RandomGenerals = 2", rulRandomGenerals, 2},
        {"rulRandomGenerals = 3\nRandomGenerals = 1", rulRandomGenerals, 3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Line);
        ResetSettings();
        Load({c.Line});
        EXPECT_EQ(c.Setting, c.Want);
    }
}

TEST_F(Settings, FlagsTextsAndColours) {
    TFileParser::AddAlias("Blue", "0|0|255");
    Load({"rulBlockade = 1 // on\nrulCohesion = true\nkeyRecruitPanel = 65601\nsysScriptForceTurn = a//b\n"
          "colPlain = 256|-1|3\ncolSOIFilterColorLow = 1|2|3|200\ncolRiver = $Blue|9\nWinterized = 1|2\n"});
    EXPECT_TRUE(rulBlockade);
    EXPECT_FALSE(rulCohesion);
    EXPECT_EQ(keyRecruitPanel, 65);
    EXPECT_EQ(sysScriptForceTurn, "a");
    EXPECT_EQ(colPlain, MakeRGBA(0, 255, 3, 0));
    EXPECT_EQ(colSOIFilterColorLow, MakeRGBA(1, 2, 3, 125));
    EXPECT_EQ(colRiver, MakeRGBA(0, 0, 255, 9));
    EXPECT_EQ(WeatherResistance1, "1|2");
}

TEST_F(Settings, AddressesPathsAndPasswordsAreTakenAsWritten) {
    Load({"sysPatchURL = https://example.org/a // ours\nsysVersionsURL = //https://example.org\n"
          "MPSqlPassword = a//b\nMPFtpPassword = http:\\\\c\nPassword = pa$word // mine\nArchivePassword = $a//b\n"
          "LastPlayedGame = CDV|\\my $aves\\a.trn\n"});
    EXPECT_EQ(sysPatchURL, "https://example.org/a");
    EXPECT_EQ(sysVersionsURL, "");
    EXPECT_EQ(MPSqlPassword, "a//b");
    EXPECT_EQ(MPFtpPassword, "http:\\\\c");
    EXPECT_EQ(Password, "pa$word");
    EXPECT_EQ(ArchivePassword, "$a//b");
    EXPECT_EQ(LastPlayedGame, "CDV|\\my $aves\\a.trn");
}

TEST_F(Settings, AFileWithAPasswordIsForItsOwnerAlone) {
    using std::filesystem::perms;
    for (const char* key : {"Password", "FormerPasswords", "MultiplayerPass", "MPSqlPassword", "MPFtpPassword",
                            "ArchivePassword", "Seed"}) {
        TempFolder folder;
        folder.Write("a.opt", Concat(key, " = sesame\n"));
        permissions(folder.Path() / "a.opt", perms::owner_all | perms::group_read | perms::others_read);
        LoadSettings(folder.GamePath());
        const bool isPrivate = (status(folder.Path() / "a.opt").permissions() & ~perms::owner_all) == perms::none;
        EXPECT_EQ(isPrivate, std::string_view(key) != "Seed") << key;
    }
}

TEST_F(Settings, LaterFilesWinWhereverTheyWereWritten) {
    TempFolder folder;
    folder.Write("Settings/a.opt", "cbtHitCoef = 1\ncbtMinToHit = 1\ncbtAsltCoef = 1\n");
    folder.Write("Settings/B/deep.OPT", "cbtHitCoef = 2\r\ncbtMinToHit = 2\r\nGameAcronym = \xC9t\xE9\r\n");
    folder.Write("Settings/C.Opt", "cbtHitCoef = 3");
    folder.Write("Settings/d.txt", "cbtHitCoef = 4");
    ExpectCounts(7, 3);
    LoadSettings(folder.GamePath("settings"));
    EXPECT_THAT((std::array{cbtHitCoef, cbtMinToHit, cbtAsltCoef}), ElementsAre(3, 2, 1));
    EXPECT_EQ(GameAcronym, "\xC9t\xE9");
}

TEST_F(Settings, EmptyBinaryAndUnreadableFilesCostNothing) {
    TempFolder folder;
    folder.Write("a.opt", "");
    folder.Write("b.opt", std::string("\0\xFF=\0$\n=$=\x01", 10));
    folder.Write("c.opt", "cbtHitCoef = 1");
    folder.Write("d.opt", "cbtMinToHit = 2");
    permissions(folder.Path() / "c.opt", std::filesystem::perms::none);
    const bool unreadable = !std::ifstream(folder.Path() / "c.opt"); // the superuser reads it all the same
    AllowLog("c.opt");
    LoadSettings(folder.GamePath());
    EXPECT_EQ(CountLogged("c.opt"), unreadable ? 1 : 0);
    EXPECT_EQ(cbtMinToHit, 2);
}

TEST_F(Settings, TheCountFollowsTheKindOfKey) {
    ExpectCounts(1 + 2 + 3 + 1, 1);
    Load({"cbtHitCoef = 1\nweaLandHarshDmgH = 1\nroeRetreatWill7 = 80|x|100\nSpecOrder34 = -1\nSpecOrder35 = 1\n"
          "PopBehaviorMatrix0 = 1|2|3|4|5|6|7|8|9|10\nArchivePassword = sesame\n"});
    EXPECT_THAT(roeRetreatWill[7], ElementsAre(80, 0, 100));
    EXPECT_EQ(SpecOrder[34], -1);
    EXPECT_EQ(ArchivePassword, "sesame");
    EXPECT_EQ(CountLogged("sesame"), 0);
}

TEST_F(Settings, AnAffinityStopsAtItsFirstBadPair) {
    ExpectLog("Erroneous value or family alias while reading an AI Affinity");
    Load({"AIAffinity0 = 23|150|52\nAIAffinity1 = 23|10|horse|20|52|30\nAIAffinity2 = 201|5|23|5\n"
          "AIAffinity3 = -2|5\nAIAffinity63 = 23|1\n"});
    EXPECT_EQ(CountLogged("Reading Affinity"), 3);
    EXPECT_EQ(AIAffinity[0][23], 150);
    EXPECT_EQ(AIAffinity[1][23], 10);
    int cellsSet = 0;
    for (const auto& row : AIAffinity) cellsSet += CountOf(row) - std::count(row.begin(), row.end(), NoAffinity);
    EXPECT_EQ(cellsSet, 2);
}

TEST_F(Settings, MatricesTakeOnlyWholeRows) {
    Load({"PopBehaviorMatrix20 = 1|2|3|4|5|6|7|8|9|10\nPopBehaviorMatrix1 = 1|2|3|4|5|6|7|8|9\n"
          "PopContentTaxMatrix5 = 1|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16|17|18\nPopNeedsGoodsMatrix0 = 1|2\n"});
    EXPECT_EQ(PopBehaviorMatrix[20][9], 10);
    EXPECT_EQ(PopBehaviorMatrix[1][0], 0);
    EXPECT_THAT(PopContentTaxMatrix[5][2], ElementsAre(13, 14, 15, 16, 17, 18));
    EXPECT_EQ(PopNeedsGoodsMatrix, TClassTable{});
}

TEST_F(Settings, AHigherCityLevelHoldsFromTheNextFile) {
    Load({"stcCityMaxLevel = 25\nCityPop1 = 10\nCityPop21 = 5", "CityPop23 = 7\nCityPop26 = 9"});
    ASSERT_EQ(CountOf(CityPop), 24);
    EXPECT_THAT((std::array{CityPop[1], CityPop[21], CityPop[23]}), ElementsAre(10, 0, 7));
}

TEST_F(Settings, TheLastFileDecidesAllScriptOptions) {
    Load({"inoMaxScriptOptions = 3\ninoScriptOption0 = 1", "inoScriptOption2 = 1"});
    EXPECT_THAT(inoScriptOption, ElementsAre(false, false, true));
}

TEST_F(Settings, SomeKeysBearOnOthers) {
    Load({"Use3D = 0\ninoCanUse3DStuff = 0\nMusicDelay = 0\nsysNFS = 1", "sysNFS = 0"});
    EXPECT_TRUE(Use3D);
    EXPECT_FALSE(MusicOn);
    EXPECT_EQ(TurnExt, "hst");
}

} // namespace
