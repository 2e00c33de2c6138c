// Panels and their buttons, from their files to their places.
#include "gui/Fixture.h"

#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

class Panels : public GuiTest {
protected:
    Panels() {
        inoUseNewWindowsCW = true;
        Paint("Back", 200, 100);
        Paint("Arrow", 20, 10);
        Paint("Minimap", 64, 48);
        Write("MAINMAP", "UID = 50001");
    }
    ~Panels() override {
        FrontEnds.Clear();
        Buttons = {};
        inoUseNewWindowsCW = false;
    }

    /// Keys that come first win over the usual ones behind them.
    void Write(std::string_view name, std::string_view keys) {
        Temp.Write(Concat("Panels/", name, ".fte"),
                   Concat(keys, "\nUID = 50002\nBitmap = Back.png\nx = 10\ny = 20\nz = 95\nCapacity = 0\n"));
    }
    void LoadPanels(int width = 1024, int height = 768) {
        LoadFolder("Nothing");
        Buttons.Load(Temp.GamePath("Panels"), width);
        FrontEnds.Load(Temp.GamePath("Panels"), width, height);
    }
};

TEST_F(Panels, StandWhereTheirAnchorsSay) {
    struct {
        const char* Anchor;
        int X, Y;
    } cases[] = {
        {"", 10, 20}, {"Right Bottom", 814, 648}, {"HCenter", 422, 20}, {"VCenter", 10, 354}, {"right", 10, 20}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Anchor);
        Write("LEDGER", Concat("Anchor = ", c.Anchor));
        LoadPanels();
        const TFrontEndDef& ledger = *FrontEnds.GetFED("LEDGER");
        EXPECT_EQ(ledger.X, c.X);
        EXPECT_EQ(ledger.Y, c.Y);
        EXPECT_EQ(ledger.ParentUID, 50001);
    }
}

TEST_F(Panels, ReadTheirPlaces) {
    Write("MESSAGES",
          "Capacity = 2\nCoo1 = 1|2|3 // first\nCoo2 = 4|5|6\nBtn1 = Up|7|8\nBtn2 = |9|10\nSlave0 = Arrow.png|1|2\n"
          "Caption0 = 11|12\nVarious1 = 13|14\nCaption2 = 15|16\nVarious4 = 0|0\nParam0 = 17 // width\n"
          "Param1 = wide\nStrParam0 = Arrow.png\nOpacity = 128");
    LoadPanels();
    const TFrontEndDef& panel = *FrontEnds.GetFED("messages");
    EXPECT_EQ(*panel.GetCooElt(1), (TCoo{4, 5, 6}));
    EXPECT_EQ(*panel.GetCooBtn(1), (TCoo{9, 10}));
    EXPECT_EQ(panel.VariousCoords.Count(), 3);
    EXPECT_EQ(panel.Params, (std::vector{17, 0}));
    EXPECT_EQ(panel.GetStrParam(0), "Arrow.png");
    EXPECT_EQ(panel.Opacity, 128);

    int x = 0, y = 0;
    panel.GetVariousCoo(-1, x, y);
    EXPECT_EQ(x, Unset);
    ExpectLog("Index out of bound, while trying to retrieve coordinate # 3");
    panel.GetVariousCoo(3, x, y);
    ExpectLog("Erroneous index value when retrieving elt coordinates");
    EXPECT_FALSE(panel.GetCooElt(2));
}

TEST_F(Panels, GiveTheirButtonsPlaces) {
    const std::string arrow = "{ButtonDef}\nImage = Arrow.png\nUpAction = ScrollLeft\n{/ButtonDef}\n";
    const std::string map = "{ButtonDef}\nImage = Minimap.bmp\nUpAction = MiniMapClick\nHint = Map\n{/ButtonDef}\n";
    Write("MINIMAP", "Btn1 = a|1|2\nBtn2 = b|30|40\n" + arrow + map + arrow);
    Write("MAINBAR", "UID = 50003\nBtn1 = a|1|2\nBtn2 = b|3|4\n" + arrow);
    LoadPanels();
    const TFrontEndDef& panel = *FrontEnds.GetFED("MINIMAP");
    ASSERT_EQ(panel.ButtonUIDs.size(), 2u);
    EXPECT_EQ(Buttons.GetUpAction(panel.ButtonUIDs[1]), "MiniMapClick");
    EXPECT_EQ(Buttons.GetParent(panel.ButtonUIDs[1]), panel.UID);
    EXPECT_EQ(FrontEnds.GetFED("MAINBAR")->ButtonUIDs[1], NoUID);
    EXPECT_EQ(FrontEnds.Minimap.ButtonUID, panel.ButtonUIDs[1]);
    EXPECT_EQ(FrontEnds.Minimap.X, 40);
    EXPECT_EQ(FrontEnds.Minimap.Width, 64);

    EXPECT_EQ(Buttons.GetUIDFromAction(panel.UID, "Map", TListButtons::By::Hint), panel.ButtonUIDs[1]);
    ExpectLog("action Fly has no button attached");
    EXPECT_EQ(Buttons.GetUIDFromAction(panel.UID, "Fly", TListButtons::By::UpAction), NoUID);
}

TEST_F(Panels, HaveVariantsForWideWindows) {
    const std::string button = "{ButtonDef}\nImage = Arrow.png\n{/ButtonDef}\n";
    Write("LEDGER", "Btn1 = a|1|1\n" + button);
    Write("LEDGER@1280", "x = 99\nBtn1 = a|2|2\n" + button);
    LoadPanels(1366);
    EXPECT_EQ(FrontEnds.GetFED("LEDGER")->X, 99);
    EXPECT_EQ(Buttons.Count(), 1);
    LoadPanels(1100);
    EXPECT_EQ(FrontEnds.GetFED("LEDGER")->X, 10);

    // One may reach the edge of a window between two classes.
    Write("LEDGER@1366", "x = 98\nBtn1 = a|3|3\n" + button);
    for (const auto& [width, x] : {std::pair(1280, 99), {1366, 98}, {1440, 10}}) {
        LoadPanels(width);
        EXPECT_EQ(FrontEnds.GetFED("LEDGER")->X, x) << width;
        EXPECT_EQ(Buttons.Count(), 1 + (width == 1440) * 2);
    }
}

TEST_F(Panels, BadFilesAreCriticalAndCostOnlyThemselves) {
    struct {
        const char *File, *Keys, *Complaint;
    } cases[] = {
        {"LEDGER", "UID =", "Failed to retrieve key  UID"},
        {"LEDGER", "UID = fifty", "Failed to retrieve key  UID"},
        {"LEDGER", "Bitmap =", "Failed to retrieve key  Bitmap"},
        {"LEDGER", "y =", "Failed to retrieve key y"},
        {"LEDGER", "z = top", "x,y or z is not a numeric"},
        {"LEDGER", "Capacity = many", "Capacity is not a numeric"},
        {"LEDGER", "Capacity = 3\nCoo1 = 1|1|1\nCoo3 = 1|1|1", "Undefined Coordinate # 2"},
        {"STACKWIN", "Capacity = 2000000000\nCoo1 = 1|1|1", "Undefined Coordinate # 2"},
        {"MYPANEL", "", "Failed to bind the front end to a variable, wrong name"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Complaint);
        Write(c.File, c.Keys);
        ExpectLog(c.Complaint);
        LoadPanels();
        EXPECT_EQ(std::distance(FrontEnds.begin(), FrontEnds.end()), 1);
        std::filesystem::remove(Temp.Path() / "Panels" / Concat(c.File, ".fte"));
    }
}

TEST_F(Panels, ScrollWithinTheirLists) {
    Write("LEDGER", "Capacity = 1\nCoo1 = 0|0|0");
    LoadPanels();
    TFrontEndDef& ledger = *FrontEnds.GetFED("LEDGER");
    ledger.ItemCount = 3;
    EXPECT_FALSE(FrontEnds.CanScrollUp(ledger.UID));
    EXPECT_TRUE(FrontEnds.CanScrollDown(ledger.UID));
    ledger.SetScrollPos(2);
    EXPECT_TRUE(FrontEnds.CanScrollUp(ledger.UID));
    EXPECT_FALSE(FrontEnds.CanScrollDown(ledger.UID));
    EXPECT_FALSE(FrontEnds.CanScrollDown(50999));
}
