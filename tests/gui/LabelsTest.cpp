// How labels wrap, align and colour their texts.
#include "drawing/UHintCard.h"
#include "gui/Fixture.h"
#include "gui/UHintText.h"

using Labels = GuiTest;
using testing::ElementsAre;

TEST_F(Labels, WrapAtWordsAndSectionSigns) {
    struct {
        const char *Keys, *Caption;
        Lines Want;
    } cases[] = {
        {"MultiLines = True", "one two three", {"one two", "three"}},
        {"MultiLines = True", "one two th", {"one two th"}},
        {"MultiLines = True",
         "a\xA7\xA7"
         "b\xA7",
         {"a", "b"}},
        {"", "one two three", {"one two"}},
        {"",
         "a\xA7"
         "b",
         {"a"}},
        {"MultiLines = True", "unbreakable one", {"unbreakable one"}},
        {"MultiLines = True", "Anglo-Saxon-Isle", {"Anglo", "Saxon Isle"}},
        {"MultiLines = True", "short-one", {"short-one"}},
        {"MultiLines = True", "it costs us 10.", {"it costs", "us 10."}},
        {"MultiLines = True\nAdvText = True", "@color=1|2|3|4@red@color=colToolTip@ and blue", {"red and", "blue"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Caption);
        Widgets.Clear();
        Load(Concat("object lb: TZekLabelD\nWidth = 100\nHeight = 90\nFontID = 0\nFontColor = 0|0|0|255\n", c.Keys,
                    "\nCaption = '", c.Caption, "'\nend"));
        Frame();
        EXPECT_EQ(Texts(), c.Want);
    }
}

TEST_F(Labels, StandWhereTheyAreAligned) {
    struct {
        const char *Alignment, *Layout;
        TPoint Want;
    } cases[] = {
        {"taLeftJustify", "tlTop", {10, 20}},
        {"taCenter", "tlCenter", {10 + 50 - 10, 20 + 25 - 5}},
        {"taRightJustify", "tlBottom", {10 + 100 - 20, 20 + 50 - 10}},
    };
    for (const auto& c : cases) {
        Widgets.Clear();
        Load(Concat("object lb: TZekLabelD\nLeft = 10\nTop = 20\nWidth = 100\nHeight = 50\nFontID = 0\nAlignment = ",
                    c.Alignment, "\nLayout = ", c.Layout, "\nCaption = 'ab'\nend"));
        Frame();
        EXPECT_EQ(PlaceOf("ab"), c.Want) << c.Alignment;
    }
}

TEST_F(Labels, ShowColoursPicturesAndFontsInsideTheText) {
    constexpr TColor ink = MakeRGBA(1, 1, 1, 200);
    Paint("Coin", 16, 16);
    Load("object lb: TZekLabelD\nWidth = 300\nFontID = 0\nFontColor = 1|1|1|200\nAdvText = True\nMultiLines = "
         "True\nend\n"
         "object lbPlain: TZekLabelD\nTop = 90\nWidth = 300\nFontID = 0\nFontColor = 1|1|1|200\nend");
    auto& label = Get<TZekLabel>("lb");
    label.SetCaption("ab@image=Coin.png@cd@Color=colToolTipNb@12@color=ColToolTip@ef\xA7@fontid=1@gh\xA7ij");
    Frame();
    EXPECT_EQ(PlaceOf("coin.png"), (TPoint{20, 0}));
    EXPECT_EQ(PlaceOf("cd"), (TPoint{36, 0}));
    EXPECT_EQ(ColorOf("12"), colToolTipNb);
    EXPECT_EQ(ColorOf("ef"), ink);
    EXPECT_EQ(PlaceOf("gh").Y, LineStepById("0"));
    EXPECT_EQ(PlaceOf("ij").Y, LineStepById("0") + LineStepById("1")) << "the larger font takes more room";

    Get<TZekLabel>("lbPlain").SetCaption("Pay @5,000 of 7");
    Frame();
    EXPECT_EQ(ColorOf("5,000"), LimitAlpha(colToolTipNb, 200));
    EXPECT_EQ(ColorOf("7"), ink);
    EXPECT_EQ(PlaceOf("7").X, 130) << "the mark takes no room";

    ExpectLog("TZekLabel.LabelAddAdvTextBlock Unfinished control code in text x@color=1|2|3|4y");
    label.SetCaption("x@color=1|2|3|4y");
    Frame();
    EXPECT_TRUE(Shows("x"));
}

TEST_F(Labels, KeepParagraphsAndTheWordsBesideASignTogether) {
    Paint("Sign", 16, 16);
    Load("object lb: TZekLabelD\nWidth = 120\nHeight = 90\nFontID = 0\nAdvText = True\nMultiLines = True\nend");
    auto& label = Get<TZekLabel>("lb");
    label.SetCaption("@image=Sign.png@  one two three four five");
    Frame();
    const int besideSign = 16 + TextWidthByFont("  ", "0");
    EXPECT_EQ(PlaceOf("three").X, besideSign);
    EXPECT_EQ(PlaceOf("four").X, besideSign);

    const int step = LineStepById("0");
    label.HasParagraphs = true;
    for (const int room : {0, 6}) {
        label.Height = 3 * step + room;
        label.SetCaption(Concat("one two three ", room, "\xA7then"));
        Frame();
        EXPECT_EQ(PlaceOf("three " + std::to_string(room)).Y, step);
        EXPECT_EQ(PlaceOf("then").Y, 2 * step + room) << "a full page has no room between them";
    }
}

TEST_F(Labels, HintsStandOnPaperInDarkInks) {
    Load("object lb: TZekLabelD\nFontID = 0\nend");
    const std::string red = RGBAToStr(colDarkRed), white = RGBAToStr(colWhite);
    WriteHint(Get<TZekLabel>("lb"),
              Concat("Millbend@Color=", white, "@ (town)@color=colToolTip@\xA7Iron: @12. @color=", red, "@Lost"));
    Frame();
    EXPECT_EQ(std::get<TDrawText>(Find("Millbend")->Slave->Drawing).FontID, "2") << "the heading";
    const TColor ink = InkOnPaper(colToolTip);
    EXPECT_EQ(ColorOf("Millbend"), ink);
    EXPECT_EQ(ColorOf("(town)"), ink) << "white could not be read";
    EXPECT_EQ(ColorOf("12"), ink);
    EXPECT_EQ(std::get<TDrawText>(Find("12")->Slave->Drawing).FontID, Font::Head) << "numbers are bold";
    EXPECT_EQ(ColorOf(". "), ink) << "the point ends the sentence";
    EXPECT_EQ(ColorOf("Lost"), colDarkRed);
}

TEST_F(Labels, HintsTooLongForTheScreenGoOnInColumns) {
    Load("object lb: TZekLabelD\nFontID = 0\nend");
    const auto write = [&](int lines) {
        std::string text = "line 0.";
        for (int line = 1; line < lines; ++line) text += Concat("\xA7line ", line);
        const TSize size = WriteHint(Get<TZekLabel>("lb"), text);
        Frame();
        EXPECT_LE(size.Height, RenderInfos.ScreenHeight);
        return size.Width;
    };
    const int width = write(10), fitting = RenderInfos.ScreenHeight / LineStepById("0") - 5;
    EXPECT_EQ(write(fitting), width);
    EXPECT_GT(write(2 * fitting), 2 * (width - 2 * HintPaddingX));
    EXPECT_EQ(PlaceOf(Concat("line ", fitting)).Y, PlaceOf("line 0.").Y) << "both columns are as long";
    EXPECT_GT(PlaceOf(Concat("line ", fitting)).X, PlaceOf("line 0.").X + TextWidthByFont("line 0.", "0"));
}

TEST_F(Labels, FollowTheirDatasetSlot) {
    Load("object lb: TZekLabelD\nWidth = 300\nFontID = 0\nDatasetIdx = 46\nCaption = 'design'\nend\n"
         "object lbFree: TZekLabelD\nTop = 50\nWidth = 300\nFontID = 0\nDatasetIdx = 0\nCaption = 'unbound'\nend");
    Dataset[0] = "slot 0";
    Frame();
    EXPECT_THAT(Texts(), ElementsAre("unbound"));
    Dataset[46] = "Army";
    Frame();
    EXPECT_THAT(Texts(), ElementsAre("Army", "unbound"));
}

TEST_F(Labels, PulseAndThrowShadows) {
    Load("object lb: TZekLabelD\nWidth = 300\nFontID = 0\nFontColor = 9|9|9|255\nShadow = True\nEmboss = True\n"
         "Caption = 'x'\nend");
    auto& label = Get<TZekLabel>("lb");
    Frame();
    ASSERT_EQ(Things->Count(), 3) << "the window, the shadow and the text";
    EXPECT_EQ(ColorOf("x"), colBlack) << "the shadow lies below";
    label.Shadow = label.Emboss = false;
    label.PulseComponent = TZekLabel::Pulse::Alpha;
    for (const auto& [frame, alpha] : {std::pair(0, 0), {25, 0}, {6, 127}}) {
        RenderInfos.FrameCounter = frame;
        Frame();
        EXPECT_EQ(SplitRGBA(ColorOf("x")).Alpha, 255) << "letters stay to be read";
        const TSlaveThing& line = Find("x")->Slave[1];
        EXPECT_EQ(SplitRGBA(std::get<TDrawLine>(line.Drawing).Color).Alpha, alpha) << "that below them pulses";
    }
}

TEST_F(Labels, WidenAndNarrowToTheirText) {
    Load("object lb: TZekLabelD\nWidth = 100\nFontID = 0\nMultiLines = True\nend");
    auto& label = Get<TZekLabel>("lb");
    label.DesignWidth = -2;
    label.MaximumWidth = 150;
    label.SetCaption("twelve chars\xA7"
                     "b");
    EXPECT_EQ(label.GetTextWidth(), 120);
    EXPECT_EQ(label.GetTextHeight(), 20);
    label.SetCaption("twelve chars and more");
    EXPECT_EQ(label.GetTextWidth(), 150);
    EXPECT_THAT(label.GetShownLines(), ElementsAre("twelve chars", "and more"));
    label.SetCaption("b");
    EXPECT_EQ(label.GetTextWidth(), 10);
    label.DesignWidth = 100;
    label.Width = 60;
    EXPECT_EQ(label.GetTextWidth(), 60) << "a window has made it narrower";
}
