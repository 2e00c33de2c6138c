// Fields, conversions and the small text helpers.
#include "foundation/UGuard.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UText.h"
#include "support/Support.h"

using testing::ElementsAre;

TEST(Fields, CollapsedAndExactReadings) {
    struct {
        const char* Text;
        int Count;
        Lines Collapsed, Exact;
    } cases[] = {
        {"", 0, {}, {}},
        {"x", 1, {"x"}, {"x"}},
        {"|", 1, {}, {""}},
        {"a|b|c|", 3, {"a", "b", "c"}, {"a", "b", "c"}},
        {"a||b", 3, {"a", "b"}, {"a", "", "b"}},
        {"|a|b", 3, {"a", "b"}, {"", "a", "b"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Text);
        EXPECT_EQ(CountFields(c.Text), c.Count);
        EXPECT_EQ(SplitToList(c.Text), c.Collapsed);
        EXPECT_EQ(SplitFields(c.Text, '|', Collapse::No), ViewLines(c.Exact));
        for (int n = -1; n <= 4; ++n)
            EXPECT_EQ(GetField(c.Text, n), IsIndexOf(n - 1, c.Collapsed) ? c.Collapsed[n - 1] : "");
    }
}

TEST(Fields, NumbersRowsAndRemoval) {
    EXPECT_EQ(GetIntField("a| 12 ", 2), 12);
    EXPECT_EQ(GetIntField("12a", 1, '|', -7), -7);
    EXPECT_EQ(Fields("2,5|x").NextFloat(), 2.5f);
    EXPECT_EQ(Fields("nan").NextFloat(), 0);
    EXPECT_THAT(SplitIntoRows("1&&3&4&", 2, '&'), ElementsAre("1||", "3|4|"));
    EXPECT_THAT(SplitIntoRows("1|2|3|4|5|", 2), ElementsAre());
    EXPECT_THAT(SplitToListBySet("a, b;c", ",; "), ElementsAre("a", "b", "c"));
    EXPECT_EQ(SplitToList(Join(Lines(20000, "x"), "|")).size(), 16383u);

    std::string list = "a|b|c";
    RemoveField(list, 4);
    EXPECT_EQ(list, "a|b|c");
    RemoveField(list, 2);
    EXPECT_EQ(list, "a|c|");
}

TEST(Fields, MarkedSections) {
    struct {
        std::string Text;
        int N;
        PairedMarkers Paired;
        const char *Section, *Left;
    } cases[] = {
        {"#X#a#X#b#X#", 1, PairedMarkers::No, "a", "#X#b#X#"},
        {"#X#a#X##X#b#X#", 2, PairedMarkers::Yes, "b", "#X#a#X#"},
        {"#X#a#X#", 1, PairedMarkers::No, "a", ""},
        {"#X#a#X#", 2, PairedMarkers::No, "", "#X#a#X#"},
    };
    for (auto& c : cases) {
        EXPECT_EQ(ExtractAndRemoveField(c.Text, "#X#", c.N, c.Paired), c.Section);
        EXPECT_EQ(c.Text, c.Left);
    }
    EXPECT_EQ(PosOfNth("aa", "aaaa", 3), 3);
}

TEST(Convert, EachIntegerReaderHasItsOwnRules) {
    constexpr int bad = -99;
    struct {
        const char* Text;
        int Strict, Lenient, Safe;
    } cases[] = {
        {"42", 42, 42, 42},     {" 42 ", bad, 42, 42},         {" -7", -7, -7, -7},
        {"+7", 7, 7, bad},      {"$10", 16, 16, bad},          {"-0x1F", -31, -31, bad},
        {"4 2", bad, bad, bad}, {"", bad, bad, bad},           {"-", bad, bad, bad},
        {"+-1", bad, bad, bad}, {"2147483648", bad, bad, bad}, {"-2147483648", NotANumber, NotANumber, NotANumber},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Text);
        EXPECT_EQ(ParseInt(c.Text).value_or(bad), c.Strict);
        EXPECT_EQ(StrToIntDef(c.Text, bad), c.Lenient);
        EXPECT_EQ(SafeStrToInt(c.Text, bad), c.Safe);
    }
    EXPECT_THROW(SafeStrToInt("1-2", Silent::No, 0), TFault);
    EXPECT_EQ(SafeStrToInt("abc", Silent::No, 3), 3);

    int value = 0;
    EXPECT_FALSE(TryStrToIntDef("abc", value));
    EXPECT_EQ(value, NotANumber);
    EXPECT_TRUE(TryStrToIntDef("abc", value, 5));
    EXPECT_EQ(value, 5);
}

TEST(Convert, NumbersInNames) {
    EXPECT_EQ(FirstIntInString("Corps -12b 7"), 12);
    EXPECT_EQ(FirstIntInString("Corps"), -1);
    EXPECT_EQ(FirstIntInString("Corps 99999999999"), -1);
    EXPECT_EQ(IntToRoman(1994), "MCMXCIV");
    for (int number = 0; number < 4000; ++number) ASSERT_EQ(RomanToInt(LowerCase(IntToRoman(number))), number);
    EXPECT_EQ(RomanToInt("-XL"), -40);
    EXPECT_EQ(RomanToInt("X1"), 0);
    EXPECT_EQ(LeadingRomanNumeral("xii Corps"), "XII");
}

TEST(Text, Replacing) {
    EXPECT_EQ(ReplaceAll("abb", "ab", "a"), "a");
    EXPECT_EQ(ReplaceAll("aabb", "ab", ""), "");
    EXPECT_EQ(ReplaceAll("a-a", "a", "aa"), "aa-aa");
    EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
    EXPECT_EQ(ReplaceEach("Abb ab", "ab", "a", IgnoreCase::Yes), "ab a");
    EXPECT_EQ(StripAccents("\xC9t\xE9\t\xC4\xFC"), "teAu");
}

TEST(Text, CuttingAndPadding) {
    EXPECT_EQ(ValueAfter(" Key = 'a'b' ", '='), "ab");
    EXPECT_EQ(ValueAfter("Key = a'b", '='), "a'b");
    EXPECT_EQ(KeyBefore(" Key ", '='), " Key ");
    EXPECT_EQ(TextBefore(" a AND b", "and", IgnoreCase::Yes, Trimmed::Yes), "a");
    EXPECT_EQ(CharPosAfter("a|b|", '|', 2), 4);
    EXPECT_EQ(PadRight("abc", 2), "abc");
    EXPECT_EQ(PadRight("abc", 0), "");
    EXPECT_EQ(PadLeft("7", 3, '0'), "007");
}

TEST(Text, LinesAndValues) {
    EXPECT_THAT(SplitLines("a\r\n\nb\rc\r\n\r\n"), ElementsAre("a", "", "b", "c", ""));
    EXPECT_THAT(SplitLines(""), ElementsAre());
    EXPECT_EQ(Concat("a", '|', -3, std::string(" "), 0.1 + 0.2, " ", 1e20, " ", true), "a|-3 0.3 1E20 True");
}

TEST(Markup, ColorsAndCommands) {
    EXPECT_EQ(StrToRGBA("300|x||7"), 44u + (7u << 16));
    EXPECT_EQ(RGBAToStr(LimitAlpha(MakeRGBA(10, 20, 30, 200), 125)), "10|20|30|125");
    EXPECT_EQ(MakeD3DColor(1, 2, 3, 4), 0x04010203u);
    EXPECT_EQ(ColorizeSubstring("to Paris, Paris", "Paris", 1, 2), "to @color=1|0|0|0@Paris@color=2|0|0|0@, Paris");
    EXPECT_EQ(ShadowSubstring("Rome", "Paris"), "Rome");
    EXPECT_EQ(MakeMapViewCommand(1, -2, 3, 4), "&CmdMapView&|1|-2|3|4");
    EXPECT_THAT(ParseMapViewCommand("&CmdMapView&|1|-2|3|4"), ElementsAre(1, -2, 3, 4));
}

TEST(Figures, AreWrittenForTheEye) {
    const struct {
        std::int64_t Number;
        Figure Kind;
        const char *Text, *Cell;
    } cases[] = {
        {0, Figure::Amount, "0", "\x96"},
        {999, Figure::Amount, "999", "999"},
        {1000, Figure::Amount, "1,000", "1,000"},
        {-123456, Figure::Amount, "-123,456", "-123,456"},
        {1234567, Figure::Change, "+1,234,567", "+1,234,567"},
        {-100, Figure::Change, "-100", "-100"},
        {92, Figure::Percent, "92%", "92%"},
        {0, Figure::Percent, "0%", "\x96"},
    };
    for (const auto& [number, kind, text, cell] : cases) {
        SCOPED_TRACE(text);
        EXPECT_EQ(WriteFigure(number, kind), text);
        EXPECT_EQ(WriteCell(number, kind), cell);
    }
}
