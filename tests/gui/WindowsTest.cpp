// Forms: their picture and place, and what they mean to their widgets.
#include "gui/Fixture.h"

#include "foundation/UGuard.h"
#include "gui/UScreenVariants.h"

using Forms = GuiTest;

TEST_F(Forms, ShowThePictureOfTheirWidth) {
    Paint("Back", 300, 200);
    Paint("Wide", 500, 200);
    Load("object lb: TZekLabelD\nWidth = 90\nFontID = 0\nCaption = 'x'\nend",
         "BackImage = 'Back.png'\nBg1280 = 'Wide.png'\nZekAnchors = aaCenterCenter\n");
    const auto& form = *Widgets.Get<TZekMainForm>("Main");
    for (const auto& [width, picture, left] : {std::tuple(1279, "Back.png", 1279 / 2 - 150), {1280, "Wide.png", 390}}) {
        RenderInfos.ScreenWidth = width;
        Frame();
        EXPECT_EQ(form.CurrentPicture, picture);
        EXPECT_EQ(PlaceOf(picture).X, left) << width;
        EXPECT_EQ(PlaceOf("x").X, left);
    }
}

TEST_F(Forms, InTheMiddleGrowWithTheScreenAndTheirWidgetsWithThem) {
    Paint("Back", 800, 600);
    Load("object img: TZekImageD\nLeft = 40\nTop = 20\nWidth = 8\nHeight = 4\nend",
         "BackImage = 'Back.png'\nZekAnchors = aaCenterCenter\n");
    const auto& form = *Widgets.Get<TZekMainForm>("Main");
    for (const auto& [width, height, largerText, zoom] : {std::tuple(1366, 768, false, 100),
                                                          {1920, 1080, false, 125},
                                                          {1920, 800, false, 100}, // it would cover the bars
                                                          {2560, 1440, false, 150},
                                                          {1280, 720, true, 100}, // it would not fit
                                                          {1366, 768, true, 125},
                                                          {1920, 1080, true, 150},
                                                          {2560, 1440, true, 150}}) {
        SCOPED_TRACE(Concat(width, "x", height));
        const ScopedValue larger(WantsLargerWindows, largerText);
        RenderInfos.ScreenWidth = width;
        RenderInfos.ScreenHeight = height;
        Frame();
        EXPECT_EQ(Things->FindByUID(FormUID, TListThings::Seek::All)->Zoom, zoom);
        const TRect place = form.GetPlaceOnScreen();
        EXPECT_NEAR(place.Right - place.Left, 800 * zoom / 100, 1);
        RenderInfos.MouseX = place.Left + 40 * zoom / 100;
        EXPECT_NEAR(Get<TZekImage>("img").GetMouse().X, form.AbsoluteX + 40, 1);
    }
}

TEST_F(Forms, PlaceTheirWidgetsByAnchors) {
    struct {
        const char* Anchor;
        TPoint Want;
    } cases[] = {{"", {10, 20}},
                 {"aaTopCenter", {200 - 50 + 10, 20}},
                 {"aaCenterRight", {400 - 100 - 10, 150 - 20 + 20}},
                 {"aaDownRight", {400 - 100 - 10, 300 - 40 - 20}}};
    Paint("Box", 100, 40);
    for (const char* ownThing : {"0", "1"})
        for (const auto& c : cases) {
            Widgets.Clear();
            Load(Concat("object img: TZekImageD\nLeft = 10\nTop = 20\nImage = 'Box.png'\nLevelOffset = ", ownThing,
                        "\nZekAnchors = ", c.Anchor, "\nend"));
            Frame();
            EXPECT_EQ(PlaceOf("Box.png"), c.Want) << c.Anchor;
        }
}

TEST_F(Forms, HiddenOnesLeaveTheirWidgetsThingsOfTheirOwn) {
    for (const char* name : {"Box", "Cursor"}) Paint(name, 20, 20);
    Load("object img: TZekImageD\nImage = 'Box.png'\nend\n"
         "object ed: TZekEditBoxD\nImage = 'Box.png'\nend\n"
         "object sb: TZekScrollBarD\nHeight = 90\nCursorDefaultImage = 'Cursor.png'\nend\n"
         "object sg: TZekStringGridD\nend");
    auto& form = *Widgets.Get<TZekMainForm>("Main");
    form.RowCount = 1;
    Frame();
    form.Hide();
    for (int i = 0; i < 2; ++i) Frame();
    EXPECT_TRUE(Shows("Cursor.png"));
    EXPECT_FALSE(form.GetThing());
    OpenStates.Set(stOptions, false);
    Frame();
    EXPECT_EQ(Things->Count(), 0);
}

TEST_F(Forms, KeepValuesForTheirWindow) {
    Load("", "ZA_StorageVal1 = '5|x|7'\nZP_StorageVal16 = 'last'\nLayer = 120\n");
    auto& form = *Widgets.Get<TZekMainForm>("Main");
    EXPECT_EQ(form.GetStorageInt(1, 3), 7);
    EXPECT_EQ(form.GetStorageInt(1, 2), 0);
    EXPECT_EQ(form.GetStorageValue(16), "last");
    EXPECT_EQ(Widgets.GetFormByUID(FormUID), &form);

    form.PlainBox = true;
    form.BoxFill = colRed;
    Frame();
    const TThing& thing = Things->Get(0);
    EXPECT_EQ(thing.Level, 120);
    EXPECT_EQ(std::get<TDrawRectangle>(thing.Slaves.front().Drawing).Width, 400);
}

TEST_F(Forms, HintsAreLocalisedAndSplit) {
    Load("object img: TZekImageD\nHint = 'first|second'\nend");
    auto& image = Get<TZekImage>("img");
    EXPECT_EQ(image.Hint, "first");
    EXPECT_EQ(image.SecondHint, "second");
    image.PlainHint = true;
    image.SetHint("@color=1|2|3|4@red");
    EXPECT_EQ(image.Hint, "@color=1|2|3|4@red");
}
