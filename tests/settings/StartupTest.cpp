// The start-up sequence: display options, and the sample game's own settings and texts.
#include "support/Support.h"

#include "foundation/UFoundation.h"
#include "foundation/UGlobConst.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "settings/USettings.h"

namespace {

struct TDesktop : TDisplay {
    bool IsPresent() const override { return true; }
    TSize DesktopSize() const override { return Size; }
    TSize Size{1920, 1080};
};

class Startup : public testing::Test {
protected:
    void TearDown() override {
        ResetFoundation();
        ResetSettings();
        ClearLocalStrings();
        ChooseWeatherTags(AdvancedTerrains::Yes);
    }

    void Start(const std::string& gameFolder) {
        TearDown();
        SetDisplay(&Desktop);
        ASSERT_TRUE(SetGameFolder(gameFolder, Folder.GamePath()));
        StartFoundation();
        EXPECT_TRUE(LoadStartupSettings());
    }

    void StartWithDisplayOptions(std::string_view lines) {
        Folder.Write("Settings/LocalStrings.csv", "");
        Folder.Write("Settings/Display.opt", lines);
        Start(Folder.GamePath());
    }

    void StartSample() { Start(ReplaceEach((BuildDir() / "sample").string(), "/", "\\")); }

    TempFolder Folder;
    TDesktop Desktop;
};

TEST_F(Startup, WithoutOptionsTheDesktopHolds) {
    Folder.Write("Logs/AI/old.txt", "old");
    StartWithDisplayOptions("ScreenHeight = 0");
    EXPECT_EQ(std::pair(ScreenWidth, ScreenHeight), std::pair(1920, 1080));
    EXPECT_TRUE(Borderless && SoftwareCursor && !Windowed && !FullScreen);
    EXPECT_EQ(WeatherOpenTags[3], "{Frozen}");
    EXPECT_EQ(WeatherCloseTags[0], "{/Clear}");
    EXPECT_FALSE(Folder.Has("Logs/AI/old.txt"));
}

TEST_F(Startup, DisplayOptionsAreTakenToTheLetter) {
    StartWithDisplayOptions("ScreenWidth = 1024\nScreenHeight = 768\nFullScreen = 1 // no comments\nCursor = software");
    EXPECT_FALSE(FullScreen || SoftwareCursor);
    EXPECT_EQ(std::pair(ScreenWidth, ScreenHeight), std::pair(1024, 768));
}

TEST_F(Startup, APictureThatCoversTheScreenIsNeitherTooSmallNorTooLargeToRead) {
    constexpr struct {
        TSize Screen;
        std::string_view Options;
        TSize Picture;
    } rows[] = {
        {{1366, 768}, "", {1366, 768}},
        {{2560, 1440}, "", {2560, 1440}},
        {{3840, 2160}, "", {1920, 1080}},
        {{5120, 2160}, "", {2560, 1080}},
        {{1024, 600}, "", {1229, 720}},
        {{3840, 2160}, "ScreenWidth = 1280\nScreenHeight = 720", {1280, 720}},
        {{3840, 2160}, "Windowed = 1", {3840, 2160}},
    };
    for (const auto& [screen, options, picture] : rows) {
        Desktop.Size = screen;
        StartWithDisplayOptions(options);
        EXPECT_EQ(std::pair(ScreenWidth, ScreenHeight), std::pair(picture.Width, picture.Height))
            << screen.Width << ' ' << options;
    }
}

TEST_F(Startup, TheSampleLoadsWithItsTexts) {
    StartSample();
    EXPECT_EQ(WeatherOpenTags[0], "{Fair}");
    EXPECT_EQ(TurnDateLabel(14, WithComma::Yes), "February 1002");
    EXPECT_EQ(FormatLocal(strWillBoardFleet, {"The Guard", "the fleet"}), "The Guard will board the fleet.");
    EXPECT_EQ(PassabilityLabel(MoveType::LightFoot), "Nimble");
}

// The loader passes over a misspelt key, or a row with a field too few, in silence.
TEST_F(Startup, EveryKeyOfTheSampleHasAnEffect) {
    StartSample();
    constexpr std::string_view keys[] = {
#define SETTING(kind, key, ...) #key,
#include "foundation/keys/Base.inc"
#include "foundation/keys/Colors.inc"
#include "settings/keys/All.inc"
#undef SETTING
    };
    constexpr std::string_view tables[] = {
        "AIAffinity",          "inoScriptOption",     "CityPop",        "PopBehaviorMatrix",
        "PopNeedsGoodsMatrix", "PopContentTaxMatrix", "roeRetreatWill", "roeRetreatChance",
        "roeCombatCoeffOwn",   "roeCombatCoeffOpp",   "SpecOrder"};
    for (const std::string& path : FindFiles(SettingsFolder + "\\*.opt")) {
        if (path.ends_with("Display.opt")) continue;
        const DataFile file(path);
        for (const std::string& line : file.GetLines()) {
            const std::string_view key = TFileParser::KeyOfLine(line);
            if (key.empty() || key.starts_with("//")) continue;
            const std::string_view table = key.substr(0, key.find_last_not_of("0123456789") + 1);
            EXPECT_TRUE(Contains(keys, key) || Contains(tables, table)) << key;
        }
    }

    for (const auto& row : PopBehaviorMatrix) EXPECT_EQ(std::accumulate(row.begin(), row.end(), 0), 100);
    for (const TClassTable* table : {&PopNeedsGoodsMatrix, &PopContentTaxMatrix})
        for (const auto& block : *table) EXPECT_NE(block, TClassTable::value_type{});
    for (const TRoundsTable* table : {&roeRetreatWill, &roeRetreatChance, &roeCombatCoeffOwn, &roeCombatCoeffOpp})
        for (const auto& rounds : *table) EXPECT_GE(CountOf(rounds), cbtNbRoundsPerDay);
}

} // namespace
