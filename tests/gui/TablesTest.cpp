// Grids, combo boxes and charts.
#include "gui/Fixture.h"

using Tables = GuiTest;

TEST_F(Tables, GridsFillTheirCellsRowByRow) {
    Paint("Cell", 50, 20);
    Paint("Head", 50, 20);
    Paint("Coin", 10, 10);
    Load("object sg: TZekStringGridD\nLeft = 10\nTop = 10\nWidth = 150\nHeight = 40\nFontID = 0\nRowCount = 2\n"
         "ColCount = 3\nBgTexture = 'Cell.png'\nBgHeadTexture = 'Head.png'\nCellAlign = taCenter\nDatasetIdx = "
         "569\nend");
    auto& grid = Get<TZekStringGrid>("sg");
    Dataset[569] = "a\nb\nc\nd\n@Coin.png|Money";
    Frame();
    EXPECT_FALSE(Shows("a")) << "a line too few";
    Dataset[569] += "\nf";
    Frame();
    EXPECT_EQ(PlaceOf("a"), (TPoint{10 + 20, 11}));
    EXPECT_EQ(PlaceOf("d"), (TPoint{10 + 20, 31}));
    EXPECT_EQ(PlaceOf("Coin.png"), (TPoint{10 + 50 + 20, 30}));
    MoveTo(82, 32);
    EXPECT_THAT(Hints, testing::ElementsAre("Money"));

    int clicks = 0, presses = 0;
    auto& cell = *grid.GetCell(1, 2);
    cell.OnClick = [&](TZekStringGrid&, TZekStringGrid::TCell&) { ++clicks; };
    cell.OnPress = [&](TZekStringGrid&, TZekStringGrid::TCell&) { ++presses; };
    MoveTo(120, 40);
    Press();
    Frame();
    Release();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(presses, 2);
    EXPECT_FALSE(grid.GetCell(2, 0));
}

TEST_F(Tables, GridsCanBeFilledColumnByColumn) {
    Load("object sg: TZekStringGridD\nWidth = 150\nHeight = 40\nFontID = 0\nRowCount = 2\nColCount = 3\n"
         "Headers = False\nDefaultColWidth = 50\nDefaultRowHeight = 20\nFillsDown = True\nend");
    Get<TZekStringGrid>("sg").SetText("a\nb\nc\nd\ne\nf");
    Frame();
    EXPECT_THAT(Texts(), testing::ElementsAre("ace", "bdf"));
}

TEST_F(Tables, ComboBoxesShowTheChosenItem) {
    for (const char* name : {"Top", "Arrow", "Gray"}) Paint(name, name[0] == 'T' ? 60 : 20, 20);
    Load("object cb: TZekComboBoxD\nLeft = 10\nTop = 10\nCharCase = ecUpperCase\nend");
    ExpectLog("TZekComboBox.Draw Missing Texture definition");
    Frame();
    auto& box = Get<TZekComboBox>("cb");
    box.SetTextures({"Top.png", "Top.png", "Arrow.png", "Gray.png", "Arrow.png", "Top.png"});
    box.Items = {"Caldrevin"};
    box.ItemIndex = 0;
    Frame();
    EXPECT_EQ(box.Width, 80);
    EXPECT_TRUE(Shows("CALD."));
    EXPECT_EQ(PlaceOf("Gray.png"), (TPoint{70, 10}));
    box.Items.push_back("Mervanth");
    Frame();
    EXPECT_TRUE(Shows("Arrow.png"));
}

TEST_F(Tables, ChartsNameTheSliceUnderTheMouse) {
    Load("object ch: TZekChartD\nLeft = 10\nTop = 10\nWidth = 100\nHeight = 120\nDatasetIdx = 581\nend");
    Dataset[581] = "50*1|1|1|255*half\n30*2|2|2|255*third\n0*3|3|3|255*none\n20*4|4|4|255*fifth";
    Frame();
    const auto& pie = std::get<TDrawPie>(Things->Get(Things->Count() - 1).Slaves.front().Drawing);
    EXPECT_EQ(pie.Radius, 50);
    ASSERT_EQ(pie.Slices.size(), 3u);
    EXPECT_EQ(pie.Slices[0].Color, MakeRGBA(4, 4, 4, 255));
    EXPECT_EQ(pie.Slices[2].Share, 0.5);

    struct {
        TPoint Mouse;
        const char* Want;
    } cases[] = {{{20, 55}, "fifth"}, {{60, 20}, "third"}, {{100, 70}, "half"}, {{60, 100}, "half"}};
    for (const auto& c : cases) {
        RenderInfos.MouseX = FormX + c.Mouse.X;
        RenderInfos.MouseY = FormY + c.Mouse.Y;
        RenderInfos.HoveredUID = Things->Get(Things->Count() - 1).UID;
        Frame();
        EXPECT_THAT(Hints, testing::ElementsAre(c.Want));
    }
}

TEST_F(Tables, AChartCanSayWhatItsColoursMean) {
    Load("object ch: TZekChartD\nLeft = 10\nTop = 10\nWidth = 100\nHeight = 120\nPieSize = 40\nFontID = 0\n"
         "FontColor = '9|9|9|255'\nDatasetIdx = 581\nend");
    Dataset[581] = "70*1|1|1|255*most\n0*3|3|3|255*none\n30*2|2|2|255*rest";
    Frame();
    EXPECT_FALSE(Shows("none"));
    EXPECT_GE(PlaceOf("most").Y, 10 + 40) << "below the pie";
    EXPECT_GE(PlaceOf("rest").Y, PlaceOf("most").Y + 10) << "in the given order";
    const auto& slaves = Things->Get(Things->Count() - 1).Slaves;
    const auto square = std::ranges::find_if(
        slaves, [](const TSlaveThing& slave) { return std::holds_alternative<TDrawRectangle>(slave.Drawing); });
    EXPECT_EQ(std::get<TDrawRectangle>(square->Drawing).Fill, MakeRGBA(1, 1, 1, 255));
}
