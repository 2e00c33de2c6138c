// Loading localised texts, looking them up, and the labels made of them.
#include "support/Support.h"

#include "foundation/UAssets.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UDates.h"
#include "foundation/UFoundation.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"

namespace {

class Localize : public testing::Test {
protected:
    void SetUp() override {
        ResetFoundation();
        ResetBaseSettings();
        ClearLocalStrings();
    }
    void TearDown() override { SetUp(); }

    void Load(const Lines& files) {
        for (int i = 0; i < CountOf(files); ++i) Folder.Write(Concat("localstrings", i, ".CSV"), files[i]);
        LocalStringsMask = Folder.GamePath("LocalStrings*.csv");
        LoadLocalStrings();
    }

    TempFolder Folder;
};

TEST_F(Localize, TheLanguagePicksAmongTheCellsThatAreNotEmpty) {
    Language = LanguageId::French;
    Load({"strDay;day;journ\xE9"
          "e;dia\r\nstrDays;;jours;dias\r\nstrTurn;turn\r\nSTRYES = oui\r\nstrDay;other;autre\r\n"});
    EXPECT_EQ(strDay, "journ\xE9"
                      "e");
    EXPECT_EQ(strDays, "dias");
    EXPECT_EQ(GetLocalString("strTurn"), "");
    EXPECT_EQ(strYes, "oui");
    EXPECT_EQ(strNo, "");
    EXPECT_EQ(GetLocalString("strNo"), "strNo");
}

TEST_F(Localize, VariablesKeepTheFirstTextAndTipsTheLast) {
    GameAcronym = "THS";
    Load({"strDay;first\nstrDays;\nstrTip_0_30;first\nstrTurn12_1;first\nstrSortColumn5;Size\nstrMailSend;a\xA7z",
          "strDay;second\nstrDays;second\nstrTip_0_30;second\nstrTurn12_1;second"});
    EXPECT_EQ(strDay, "first");
    EXPECT_EQ(strDays, "second");
    EXPECT_EQ(GetLocalString("strDays"), "");
    EXPECT_EQ(TipTexts.at(30), "second");
    EXPECT_EQ(TurnNames[1], "second");
    EXPECT_EQ(strSortColumnGL[4], "Size");
    EXPECT_EQ(strMailSend, "a\rz");
    EXPECT_EQ(strVersionUpd, "0.7.5.0");
    EXPECT_EQ(strVersionLabel, "THS 1.03  release candidate 2");
}

TEST_F(Localize, RowsAfterTheMarkerAreAliases) {
    ExpectLog("Alias too short at line 4");
    TFileParser::AddAlias("strTaken", "older");
    Load({"strBefore;no\nGAMESTRINGS\nstrAfter;yes\nstrLink;http://x\nabc;short\nstrTaken;newer\n$xyz;marked\n"});
    TFileParser::AddParseVar("strRedirect", "$strAfter");
    TFileParser::AddParseVar("strPrice", "5 $");
    const std::pair<const char*, const char*> cases[] = {{"strBefore", "strBefore"},
                                                         {"$STRAFTER", "yes"},
                                                         {"strLink", "strLink"},
                                                         {"abc", "abc"},
                                                         {"strTaken", "older"},
                                                         {"strRedirect", "yes"},
                                                         {"strPrice", "strPrice"},
                                                         {"xyz", "marked"},
                                                         {"", ""}};
    for (const auto& [key, want] : cases) EXPECT_EQ(GetLocalString(key), want);
}

TEST_F(Localize, WithoutAFileItIsCritical) {
    ExpectLog("ULocalize.LoadLocalStrings, file not found:");
    Load({});
    EXPECT_EQ(strVersionLabel, "");
}

TEST_F(Localize, TurnNamesFollowTheCalendar) {
    YearFirstTurn = 1805;
    Load({"strTurn12_0;January\nstrTurn12_1;February\nstrTurn4_0;Winter", "strDay;day"});
    EXPECT_EQ(TurnDateLabel(13, WithComma::Yes), "1806, January");
    EXPECT_EQ(TurnDateLabel(0, WithComma::No), "1805 February");

    SetTurnsPerYear(4);
    LoadTurnNames();
    EXPECT_EQ(TurnDateLabel(5, WithComma::No), "1806 Winter");

    SetTurnsPerYear(36);
    LoadTurnNames();
    EXPECT_EQ(TurnsPerYear, 36);
    Language = LanguageId::German;
    EXPECT_EQ(TurnDateLabel(36 + 4, WithComma::Yes), "February, 1806");
}

TEST_F(Localize, TextsMayOrderDatesAndNumbers) {
    YearFirstTurn = 1805;
    EXPECT_EQ(NumberedName(4, "Line Brigade"), "4. Line Brigade");
    Load({"strTurn12_3;April\nstrTurnDate;\xA4 \xA4\nstrOrdinals;th|st|nd|rd|th|th|th|th|th|th|th|th|th|th"});
    EXPECT_EQ(TurnDateLabel(4, WithComma::Yes), "April 1805");
    for (const auto& [number, want] :
         {std::pair(1, "1st X"), {2, "2nd X"}, {4, "4th X"}, {12, "12th X"}, {23, "23rd X"}, {111, "111th X"}})
        EXPECT_EQ(NumberedName(number, "X"), want);
}

TEST_F(Localize, PlaceholdersAreFilledInTurn) {
    constexpr const char* text = "\xA4 of \xA4";
    EXPECT_EQ(FormatLocal(text, {3, "us"}), "3 of us");
    EXPECT_EQ(FormatLocal(text, {3}), "3 of \xA4");
    EXPECT_EQ(FormatLocal(text, Lines{"1", "2", "3"}), "1 of 2");
    EXPECT_EQ(FormatLocal(text, {"(\xA4)", "x"}), "(x) of \xA4");
    EXPECT_EQ(FormatLocal("\xA4"
                          "00 of \xA4"
                          "000 men",
                          {12, 1234}),
              "1,200 of 1,234,000 men");

    // Parts that count something.
    const std::string report = "\xA4 is back.{ Lost: \xA4.}{ Won: \xA4.} In \xA4.";
    EXPECT_EQ(FormatLocal(report, {"{A}", 0, 20, "May"}), "{A} is back. Won: 20. In May.");
    EXPECT_EQ(FormatLocal(report, {"0", 10, 0, 0}), "0 is back. Lost: 10. In 0.");
    EXPECT_EQ(FormatLocal(report, {"Ann", 3, "", "Ayr"}), "Ann is back. Lost: 3. In Ayr.") << "older news lack it";
}

TEST_F(Localize, CodesGetTheirLabels) {
    Load({"strUnknown;?\nstrRegularType;regulars\nstrFamCavalry;horse\nstrFamLightVehicle;cars\nstrROEDef4;run\n"
          "strColTypeColony;colony\nstrColTypeVassal;vassal\nstrStructFamOil;oil\nstrMoveLitHorse;light horse\n"
          "strIsActive;active\nstrDay;day\nstrDays;days\nstrRemain;left"});
    const std::pair<std::string, const char*> cases[] = {
        {ModelFamilyLabel(111), "?"},
        {ModelFamilyLabel(193), "regulars"},
        {ModelFamilyListLabel(TFamilySet().set(52).set(54).set(24)), "cars, horse"},
        {StructureFamilyLabel(37), "oil"},
        {StructureFamilyLabel(38), "?"},
        {MovementTypeLabel(11), "light horse"},
        {PassabilityLabel(12), "strPassShip"},
        {AbilityApplyLabel(4), "?"},
        {MessageCategoryLabel(7), "Diplomacy"},
        {EngagementRuleLabel(OffensiveRule::No, 7), "run"},
        {ColonialStatusText("Isle", 2, "second", "first"), "Isle: first colony"},
        {RemainingDaysLabel(0), "active"},
        {RemainingDaysLabel(1), "1 day left"},
        {RemainingDaysLabel(-2), "-2 days left"},
        {SpeedLabel(100), " Fast"},
        {SupplyLevelLabel(5.99), "Plentiful"},
        {AmmoLevelLabel(4), "Good"},
        {CombatValueLabel(3), "Nonexistent"},
        {MoraleRatingLabel(100, 70, 5), "High"},
    };
    for (const auto& [label, want] : cases) EXPECT_EQ(label, want);

    Language = LanguageId::Spanish;
    EXPECT_EQ(ColonialStatusText("Isle", 2, "second", "first"), "Isle: colony second");
    EXPECT_EQ(ColonialStatusText("Isle", 3, "second", "first"), "Isle: vassal first");
}

TEST_F(Localize, AssetsAreListedWithTheirNames) {
    Load({"strMoneys;crowns\nstrOfficer;officer\nstrSteel;ingot\nstrPriceVar;prices"});
    TFileParser::AddAlias("colAlmondGreen2", "1|2|3|4");
    EXPECT_EQ(AssetsToText({.Money = 12, .Steel = 1, .Inflation = 5, .Officers = 1}),
              "12 crowns, 1 officer, 1 ingot, 5 % prices");
    EXPECT_EQ(AssetsToText({.Days = 3, .FE = 1}), "");
    EXPECT_EQ(AssetsToText({.Money = -1}, AssetMarkup::Plain), "@-1 crowns");
    EXPECT_EQ(AssetsToText({.Money = 2}, AssetMarkup::Highlight), "@color=1|2|3|4@2@color=244|226|171|255@ crowns");
}

} // namespace
