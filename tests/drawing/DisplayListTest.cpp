// What the things of a frame consist of, and the order in which they lie.
#include "drawing/Fixture.h"
#include "drawing/UTooltips.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

/// Every character is as wide as the font is large.
struct PlainDisplay : TDisplay {
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return {font.Size * CountOf(text), font.Size};
    }
};

class DisplayListTest : public testing::Test {
protected:
    DisplayListTest() {
        SetDisplay(&Screen);
        Fonts.Clear();
        Fonts.Add({.Size = 10});
    }

    static Lines TextsOf(const TThing& thing) {
        Lines texts;
        for (const TSlaveThing& slave : thing.Slaves) texts.push_back(std::get<TDrawText>(slave.Drawing).Text);
        return texts;
    }

    PlainDisplay Screen;
    TListThings List;
};

struct Panel : TFrontEndLayout {
    void GetVariousCoo(int index, int& x, int& y) const override {
        if (index == 1) x = 20, y = 5;
    }
    int GetWidth() const override { return 200; }
};

TEST_F(DisplayListTest, HigherLevelsThenHigherUIDsLieOnTop) {
    AddPlainGameElt(List, 10, 1, 0, NoPicture);
    for (const auto& [uid, level] : {std::pair(7, 9), {900, 9}, {3, 9}, {1, 10}})
        AddGameElt(List, {.UID = uid, .Level = level});
    AddPlainGameElt(List, 10, 2, 0, NoPicture);
    List.Sort();
    std::vector<std::pair<int, int>> order;
    for (const auto& thing : List) order.emplace_back(thing->UID, thing->X);
    EXPECT_THAT(order, ElementsAre(std::pair(3, 0), std::pair(7, 0), std::pair(900, 0), std::pair(NoUID, 1),
                                   std::pair(NoUID, 2), std::pair(1, 0)));
}

TEST_F(DisplayListTest, ThingsAreFoundByUID) {
    AddGameElt(List, {.UID = 5});
    AddGameElt(List, {.UID = 6, .Subspace = 1, .Pickable = true})
        .AddImage(NoPicture, 0, 0, {.HasEvent = true, .UID = 60});
    TListThings all;
    all.Merge(List);
    EXPECT_EQ(List.Count(), 0);
    EXPECT_FALSE(all.FindByUID(5, TListThings::Seek::Pickable));
    EXPECT_TRUE(all.FindByUID(5, TListThings::Seek::All));
    EXPECT_TRUE(all.FindByUID(6, TListThings::Seek::Pickable));
    EXPECT_TRUE(all.FindSlaveByUID(60));
    EXPECT_FALSE(all.FindSlaveByUID(6));
}

TEST_F(DisplayListTest, WhatCanBePickedNeedsItsUIDs) {
    ExpectLog("Thing creation: UID not initialized");
    ExpectLog("Thing creation: Subspace not initialized");
    AddGameElt(List, {.Subspace = 1, .Pickable = true});
    AddGameElt(List, {.UID = 6, .Pickable = true});
    EXPECT_EQ(List.Count(), 2);
}

TEST_F(DisplayListTest, BlocksOfTextAreWrapped) {
    const std::string letters(100, 'a'), early = std::string(9, 'a') + " " + std::string(90, 'b'),
                                         late = std::string(69, 'a') + " " + std::string(15, 'b');
    const struct {
        const char* Case;
        Lines Texts;
        int WrapWidth;
        Lines Want;
    } cases[] = {
        {"an empty line gives none", {"", "x"}, 80, {"x"}},
        {"marks break, and an empty part is a blank",
         {"a\xA7\xA7"
          "b\xA7"},
         80,
         {"a", " ", "b"}},
        {"without a break it stays whole", {letters}, 80, {letters}},
        {"a hard cut", {early}, 80, {early.substr(0, 60), early.substr(60)}},
        {"after the last blank that fits", {late}, 80, {late.substr(0, 70), late.substr(70)}},
        {"a narrow block", {"one two"}, 4, {"one ", "two"}},
        {"a number stays whole", {"one 1,200"}, 6, {"one ", "1,200"}},
        {"a narrow block without a break in reach", {"large two"}, 3, {"large two"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        const TTextBlock block = AddTextBlock(List, c.Texts, {.WrapWidth = c.WrapWidth});
        EXPECT_EQ(TextsOf(block.Elt), c.Want);
        EXPECT_EQ(block.LineCount, CountOf(c.Want));
        EXPECT_EQ(block.Width, 10 * CountOf(std::ranges::max(c.Want, {}, &std::string::size)));
    }
}

TEST_F(DisplayListTest, LinesOfAKnownWidthAreFilled) {
    const int room = LettersWidthByFont(8, Font::Text);
    EXPECT_EQ(room, 80);
    const TTextBlock block = AddTextBlock(List, {"one two three, four", " "}, {.WrapWidth = 4, .Room = room});
    EXPECT_THAT(TextsOf(block.Elt), ElementsAre("one two", "three,", "four", " "));
}

TEST_F(DisplayListTest, MarkedNumbersStandOut) {
    const TTextBlock block = AddTextBlock(List, {"Men @1,200 / 45"}, {.Color = MakeRGBA(1, 2, 3, 200)});
    EXPECT_THAT(TextsOf(block.Elt), ElementsAre("Men ", "1,200", " / ", "45"));
    std::vector<std::pair<int, bool>> runs;
    for (const TSlaveThing& slave : block.Elt.Slaves)
        runs.emplace_back(slave.X, std::get<TDrawText>(slave.Drawing).Color == LimitAlpha(colToolTipNb, 200));
    EXPECT_THAT(runs,
                ElementsAre(std::pair(0, false), std::pair(40, true), std::pair(90, false), std::pair(120, false)));
}

TEST_F(DisplayListTest, TextsStandAtThePlacesOfTheirPanel) {
    const Panel panel;
    auto& thing = List.Add<TFrontEndElt>({.UID = 50001});
    thing.Layout = &panel;
    const struct {
        const char* Case;
        TTextFormat Format;
        int X;
    } cases[] = {
        {"from the layout", {.CooIndex = 1, .Text = "text"}, 20},
        {"given", {.X = 7, .Y = 1, .Text = "text"}, 7},
        {"centred in the panel", {.CooIndex = 1, .Text = "text", .Centre = true}, 20 + (200 - 20 - 40) / 2},
        {"centred up to a right end", {.CooIndex = 1, .Text = "text", .Centre = true, .Right = 60}, 30},
        {"right-aligned", {.X = 100, .Y = 1, .Text = "text", .RightAlign = true}, 60},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        thing.AddFEETextFormatted(c.Format);
        EXPECT_EQ(thing.Slaves.back().X, c.X);
    }
    const std::size_t before = thing.Slaves.size();
    thing.AddFEETextFormatted({.CooIndex = 2, .Text = "nowhere"});
    EXPECT_EQ(thing.Slaves.size(), before);
}

TEST_F(DisplayListTest, HintsOfTextsLastOneFrame) {
    const Panel panel;
    auto& thing = List.Add<TFrontEndElt>({.UID = 50001});
    thing.Layout = &panel;
    auto draw = [&] {
        Tooltips().ClearTexts();
        thing.AddFEETextFormatted({.CooIndex = 1, .Text = "four", .Tooltip = "hint"});
        return thing.Slaves.back();
    };
    const TSlaveThing support = draw();
    EXPECT_EQ(support.Picture, "LineSupport32.bmp");
    ASSERT_TRUE(Tooltips().FindByUID(support.UID));
    EXPECT_EQ(*Tooltips().FindByUID(support.UID), "hint");
    EXPECT_EQ(draw().UID, support.UID);
    while (Tooltips().Add("more") != NoUID) {
    }
    Tooltips().ClearTexts();
    EXPECT_FALSE(Tooltips().FindByUID(support.UID));
}

TEST_F(DisplayListTest, ShadowsAreLeftOutWhereTheyWouldNotShow) {
    auto& thing = List.Add<TThing>({});
    thing.AddFormattedText("a", "0", 0, 0, colBlue, {.Shadow = true, .Emboss = true});
    EXPECT_EQ(thing.Slaves.size(), 3u);
    EXPECT_EQ(std::get<TDrawText>(thing.Slaves.back().Drawing).Color, colBlue);
    thing.AddFormattedText("a", "0", 0, 0, colBlack, {.Shadow = true});
    thing.AddFormattedText("a", "0", 0, 0, colWhite, {.Emboss = true});
    EXPECT_EQ(thing.Slaves.size(), 5u);
}

TEST_F(DisplayListTest, AFullPanelTakesNoDrop) {
    auto& panel = List.Add<TFrontEndElt>({.UID = 50001});
    panel.KindTag = "{Unit}{Group}";
    panel.Capacity = 2;
    EXPECT_TRUE(panel.AcceptsDrop(EltType::Group));
    EXPECT_FALSE(panel.AcceptsDrop(EltType::File));
    panel.ItemCount = 2;
    EXPECT_FALSE(panel.AcceptsDrop(EltType::Group));
    panel.Capacity = -1;
    EXPECT_TRUE(panel.AcceptsDrop(EltType::Group));
}

} // namespace
