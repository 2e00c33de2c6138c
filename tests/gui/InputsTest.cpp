// Typing, ticking and choosing.
#include "gui/Fixture.h"

class EditBox : public GuiTest {
protected:
    void LoadBox(std::string_view keys = {}) {
        Paint("Field", 200, 20);
        Load(Concat("object ed: TZekEditBoxD\nLeft = 10\nTop = 10\nImage = 'Field.png'\nFontID = 0\nMaxLength = 8\n",
                    keys, "\nend"));
        Box = &Get<TZekEditBox>("ed");
    }
    void Type(std::string_view text) {
        for (const char c : text) Box->KeyPress(c);
    }
    TZekEditBox* Box = nullptr;
};

TEST_F(EditBox, TakesWhatItsTypeAllows) {
    struct {
        const char *Type, *Typed, *Want;
    } cases[] = {
        {"edtText", "Bath 2!", "Bath2"},    {"edtText", "\xE9t\xE9:", "\xE9t\xE9:"},
        {"edtText", "\bab\bc", "ac"},       {"edtText", "123456789", "12345678"},
        {"edtEmail", "A@b .c:D", "a@b.cd"}, {"edtPassword", "secret", "secret"},
    };
    for (const auto& c : cases) {
        Widgets.Clear();
        LoadBox(Concat("EditBoxType = ", c.Type));
        Type(c.Typed);
        EXPECT_EQ(Box->GetText(), c.Want);
    }
    Frame();
    EXPECT_TRUE(Shows(std::string(6, '\x95')));
}

TEST_F(EditBox, HasTheKeyboardAfterAClick) {
    LoadBox();
    EXPECT_FALSE(Widgets.GetFocusedEditBox());
    Click(20, 20);
    EXPECT_EQ(Widgets.GetFocusedEditBox(), Box);
    Type("ab");
    RenderInfos.FrameCounter = 0;
    Frame();
    EXPECT_TRUE(Shows("ab|"));
    RenderInfos.FrameCounter = 10;
    Frame();
    EXPECT_TRUE(Shows("ab"));
    OpenStates.Set(stOptions, false);
    EXPECT_FALSE(Widgets.GetFocusedEditBox()) << "a closed window takes no keys";
    OpenStates.Set(stOptions, true);
    Widgets.ClearEditFocus();
    EXPECT_FALSE(Box->Focused);
}

TEST_F(EditBox, PastesUpToItsLength) {
    LoadBox("DatasetIdx = 30");
    const Counter changes(Box->OnChange);
    Clipboard = "one two three four";
    EXPECT_FALSE(Box->KeyPress(22)) << "without Ctrl";
    RenderInfos.Ctrl = true;
    EXPECT_TRUE(Box->KeyPress(22));
    EXPECT_EQ(Box->GetText(), "onetwoth");
    EXPECT_EQ(Dataset[30], "onetwoth");
    EXPECT_EQ(changes.Count, 8);
    EXPECT_FALSE(Box->KeyPress(22));
}

TEST_F(GuiTest, CheckBoxesSwitchOnThePress) {
    Paint("Box", 16, 16);
    Paint("Tick", 16, 16);
    Load("object cb: TZekCheckBoxD\nLeft = 10\nTop = 10\nWidth = 100\nFontID = 0\nCbDefaultImg = 'Box.png'\n"
         "CbCheckedImg = 'Tick.png'\nCaption = 'Rested'\nHint = 'A hint'\nend");
    auto& box = Get<TZekCheckBox>("cb");
    const Counter clicks(box.OnClick);
    MoveTo(15, 15);
    EXPECT_EQ(PlaceOf("Box.png"), (TPoint{10, 10}));
    EXPECT_EQ(PlaceOf("Rested"), (TPoint{32, 13}));
    EXPECT_THAT(Hints, testing::ElementsAre("A hint"));
    Press();
    EXPECT_TRUE(box.IsChecked());
    EXPECT_TRUE(Shows("Tick.png"));
    Release();
    Click(15, 15);
    EXPECT_FALSE(box.IsChecked());
    EXPECT_EQ(clicks.Count, 2);
}

class RadioGroup : public GuiTest {
protected:
    void LoadGroup(int items, int columns) {
        Paint("Ring", 16, 16);
        Paint("Dot", 16, 16);
        std::string texts = "Items.Strings = (\n";
        for (int i = 0; i < items; ++i) texts += Concat("'item: ", i, i + 1 < items ? "'\n" : "')\n");
        Load(Concat("object rg: TZekRadioGroupD\nLeft = 20\nTop = 30\nWidth = 200\nHeight = 90\nFontID = 0\n"
                    "RbDefaultImg = 'Ring.png'\nRbCheckedImg = 'Dot.png'\nHint = 'h0|h1|h2|h3|h4'\nItemIndex = 1\n"
                    "Columns = ",
                    columns, '\n', texts, "end"));
    }
};

TEST_F(RadioGroup, FillsItsColumnsRowByRow) {
    struct {
        int Items, Columns;
        TPoint Last; ///< where its text stands
    } cases[] = {{5, 2, {20 + 22, 90}}, {4, 2, {120 + 22, 75}}, {3, 2, {20 + 22, 75}}, {2, 4, {70 + 22, 30}}};
    for (const auto& c : cases) {
        Widgets.Clear();
        LoadGroup(c.Items, c.Columns);
        Frame();
        const int rowHeight = 90 / ((c.Items + c.Columns - 1) / c.Columns);
        EXPECT_EQ(PlaceOf(Concat("item: ", c.Items - 1)), (TPoint{c.Last.X, c.Last.Y + rowHeight / 2 - 5})) << c.Items;
    }
}

TEST_F(RadioGroup, ChoosesTheClickedItem) {
    LoadGroup(5, 2);
    auto& group = Get<TZekRadioGroup>("rg");
    const Counter clicks(group.OnClick);
    EXPECT_EQ(group.GetItemIndex(), 1);
    for (int i = 0; i < 5; ++i) {
        Click(25 + i % 2 * 100, 45 + i / 2 * 30);
        EXPECT_EQ(group.GetItemIndex(), i);
        EXPECT_EQ(clicks.Count, i + 1);
        EXPECT_THAT(Hints, testing::ElementsAre(Concat("h", i)));
        EXPECT_EQ(PlaceOf("Dot.png"), (TPoint{20 + i % 2 * 100, 37 + i / 2 * 30}));
    }
    group.SetItemIndex(5);
    EXPECT_EQ(group.GetItemIndex(), 4);
    group.SetItemIndex(-1);
    Frame();
    EXPECT_FALSE(Shows("Dot.png"));
}

TEST_F(RadioGroup, OnlyOneThatLooksLikeASliderFollowsTheMouse) {
    LoadGroup(4, 5);
    auto& group = Get<TZekRadioGroup>("rg");
    for (const bool isSlider : {false, true}) {
        group.IsSlider = isSlider;
        MoveTo(25, 75);
        Press();
        for (const int x : {105, 65, 350}) MoveTo(x, 75);
        Release();
        MoveTo(65, 75);
        EXPECT_EQ(group.GetItemIndex(), isSlider ? 3 : 0);
    }
}
