// The fonts file, and fitting texts.
#include "foundation/Fixture.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULocalize.h"

using FontList = FoundationTest;

TEST_F(FontList, SkipsBadRecordsAndLoadsUnknownFaces) {
    Language = 4;
    ExpectLog("TZKFonts.Create Found 8 fields, expected: 7");
    Fonts.Load(Temp.Write("Fonts.ini", "{Font}\nKnown\nk.ttf\n8\n1\n0\n{/Font}\n"
                                       "{Font}\n// note\nBad\n\n9\n0\n0\n{/Font}\n"
                                       "{Font}\nOwn\no.ttf\n-12\n0\n1\n{/Font}\n"));
    ASSERT_EQ(Fonts.Count(), 2);
    EXPECT_EQ(Fonts.Get(1)->Style, (TFontStyle{.Italic = true}));
    EXPECT_EQ(Fonts.Get(1)->Charset, 204);
    EXPECT_THAT(Screen.FontFiles, testing::ElementsAre(testing::EndsWith("\\o.ttf")));
    EXPECT_EQ(FontHeightById("1"), 12);
    EXPECT_EQ(FontHeightById("7"), 11) << "8 points of font 0";
    ExpectLog("TZKFonts.Get Object index -1 too high");
    EXPECT_EQ(Fonts.Get(-1), nullptr);
}

TEST_F(FontList, EasternLanguagesLeaveOutFontsWithoutTheirLetters) {
    for (int size = 0; size < 12; ++size) Fonts.Add({.Size = size});
    for (const auto& [language, sizes] : {std::pair(LanguageId::French, std::array{3, 7, 8, 9}),
                                          {LanguageId::Cyrillic, std::array{2, 2, 2, 9}},
                                          {LanguageId::EastEuropean, std::array{2, 2, 2, 9}}}) {
        Language = language;
        EXPECT_THAT((std::array{FontByID("3")->Size, FontByID("7")->Size, FontByID("8")->Size, FontByID("9")->Size}),
                    testing::ElementsAreArray(sizes));
    }
}

TEST_F(FontList, ShortensTextsUntilTheyFit) {
    EXPECT_EQ(TextWidthByFont("no fonts", "0"), 0);
    Fonts.Add({});
    struct {
        int Limit;
        const char *Fitted, *Clipped;
    } cases[] = {{51, "Paris", "Paris"}, {50, "Par.", "Pari."}, {30, "P.", "Pa."}, {5, ".", "."}, {0, ".", "Paris"}};
    for (const auto& c : cases) {
        EXPECT_EQ(FitTextToWidth("Paris", "0", c.Limit), c.Fitted);
        EXPECT_EQ(ClipTextToWidth("Paris", "0", c.Limit), c.Clipped);
    }
    TextLengthCoeff = 115;
    EXPECT_EQ(TextWidthByFont("Paris", "0"), 57);
}

TEST_F(FontList, LongNamesLoseLettersOnlyAsPeopleAbbreviate) {
    Fonts.Add({});
    constexpr int letter = 10;
    struct {
        std::string_view Name;
        int Letters;
        std::string_view Short;
    } cases[] = {{"Military Academy", 16, "Military Academy"},
                 {"Military Academy", 15, "Military Acad."},
                 {"Military Academy", 13, "Mil. Acad."},
                 {"2. Line Brigade", 14, "2. Line Brig."},
                 {"1. Battle Squadron", 17, "1. Battle Squad."},
                 {"King's Own Guards", 16, "King's Own"},
                 {"Army of the River", 16, "River"},
                 {"2nd Army of the River", 16, "2nd Army"},
                 {"Scharfschuetzen", 4, "Sch."}};
    for (const auto& c : cases) EXPECT_EQ(ShortenName(c.Name, "0", c.Letters * letter + 1), c.Short);
    EXPECT_EQ(ShortenSentence("Storms are raging", "0", 15 * letter), "Storms are ...");

    constexpr std::string_view sentence = "The guns may fire on us in the Narrows.";
    EXPECT_THAT(WrapSentence(sentence, "0", 32 * letter), testing::ElementsAre(testing::_, "Narrows."));
    EXPECT_THAT(WrapSentence(sentence, "0", GetEvenWidth(sentence, "0", 32 * letter)),
                testing::ElementsAre("The guns may fire on", "us in the Narrows."));
}
