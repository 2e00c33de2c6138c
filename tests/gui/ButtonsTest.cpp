// What the mouse does to buttons and pictures.
#include "gui/Fixture.h"

class ButtonTest : public GuiTest {
protected:
    void LoadButton(std::string_view keys = {}) {
        Paint("Up", 40, 20);
        Paint("Down", 40, 20);
        Paint("Off", 40, 20);
        Load(Concat("object btn: TZekButtonD\nLeft = 10\nTop = 10\nDefaultImage = 'Up.png'\nDownImage = 'Down.png'\n"
                    "DisaImage = 'Off.png'\nHint = 'A hint'\n",
                    keys, "\nend\n"));
        Button = &Get<TZekGraphicButton>("btn");
    }
    /// "in", "out", "press", "release"
    void Play(std::string_view steps) {
        for (std::string_view step : Fields(steps, ' ')) {
            if (step == "in") MoveTo(20, 20);
            if (step == "out") MoveTo(200, 200);
            if (step == "press") Press();
            if (step == "release") Release();
        }
    }
    TZekGraphicButton* Button = nullptr;
};

TEST_F(ButtonTest, ClicksWhenAPressBeganAndEndedOnIt) {
    struct {
        const char* Steps;
        int Clicks, Toggles;
    } cases[] = {
        {"in press", 0, 1},
        {"in press release", 1, 1},
        {"in press release press release", 2, 2},
        {"out press in release", 0, 0},
        {"in press out release", 0, 1},
        {"in press out release in", 0, 1},
        {"in press out in release", 1, 1},
        {"out press in out release", 0, 0},
    };
    for (const char* keys : {"", "TwoStates = True"})
        for (const auto& c : cases) {
            SCOPED_TRACE(Concat(c.Steps, keys));
            Widgets.Clear();
            LoadButton(keys);
            const Counter clicks(Button->OnClick);
            Play(c.Steps);
            EXPECT_EQ(clicks.Count, Button->TwoStates ? c.Toggles : c.Clicks);
            EXPECT_EQ(Button->Checked, Button->TwoStates && c.Toggles == 1);
            Play("release out");
        }
}

TEST_F(ButtonTest, TellsOfTheMouse) {
    LoadButton();
    Button->Tag = 7;
    const Counter enter(Button->OnEnter), leave(Button->OnLeave), dragOut(Button->OnDragOut),
        dragEnd(Button->OnDragEnd);
    std::vector<TPoint> drags;
    Button->OnDrag = [&](TZekDxComponent&, TPoint start, TPoint now) {
        drags.push_back({now.X - start.X, now.Y - start.Y});
    };
    Play("in");
    EXPECT_EQ(Button->Form->HoverTag, 7);
    EXPECT_THAT(Hints, testing::ElementsAre("A hint"));
    Play("press");
    EXPECT_TRUE(Shows("Down.png"));
    MoveTo(25, 21);
    EXPECT_EQ(drags.back(), (TPoint{5, 1}));
    Play("release out");
    EXPECT_TRUE(Shows("Up.png"));
    EXPECT_EQ(Button->Form->HoverTag, -1);
    EXPECT_EQ(dragEnd.Count, 1);
    Play("in press out release");
    EXPECT_EQ(dragOut.Count, 1);
    EXPECT_EQ(enter.Count, 2);
    EXPECT_EQ(leave.Count, 2);
}

TEST_F(ButtonTest, DoesNothingWhenDisabledOrLocked) {
    LoadButton();
    const Counter clicks(Button->OnClick);
    Button->ShowDisabled();
    Play("in press release");
    EXPECT_TRUE(Shows("Off.png"));
    EXPECT_TRUE(Hints.empty());
    Button->ShowNormal();
    Button->TwoStates = Button->Locked = true;
    Play("press release");
    EXPECT_EQ(clicks.Count, 0);
    EXPECT_FALSE(Button->Checked);
    Button->Locked = false;
    Play("press release");
    EXPECT_EQ(clicks.Count, 1);
}

TEST_F(ButtonTest, ClosesItsWindowAfterItsClick) {
    LoadButton("ModalResult = 2");
    bool wasOpen = false;
    Button->OnClick = [&](TZekDxComponent& sender) { wasOpen = sender.IsInCurrentState(); };
    Play("in press release");
    EXPECT_TRUE(wasOpen);
    EXPECT_FALSE(OpenStates.IsInState(stOptions));
    Frame();
    EXPECT_EQ(Things->Count(), 0);
}

TEST_F(ButtonTest, ForgetsAPressWhenItsWindowCloses) {
    LoadButton();
    const Counter clicks(Button->OnClick);
    Play("in press");
    OpenStates.Set(stOptions, false);
    Play("release in");
    OpenStates.Set(stOptions, true);
    Play("in in");
    EXPECT_EQ(clicks.Count, 0);
}

TEST_F(ButtonTest, AHandlerMayDrawFramesAndAddWidgets) {
    for (const char* keys : {"", "TwoStates = True"}) {
        Widgets.Clear();
        LoadButton(keys);
        int clicks = 0;
        Button->OnClick = [&](TZekDxComponent& sender) {
            ++clicks;
            Widgets.Add<TZekImage>(*sender.Form, Concat("img", clicks)).SetImage("Off.png");
            EXPECT_TRUE(Widgets.GetComponentByName("main.img1"));
            for (int i = 0; i < 3; ++i) Frame();
        };
        Play("in press release");
        EXPECT_EQ(clicks, 1);
        Frame();
        EXPECT_TRUE(Shows("Off.png"));
        Play("out");
    }
}

TEST_F(ButtonTest, TakesItsPicturesAndCaptionFromTheWindow) {
    LoadButton("Caption = 'End turn'\nFontID = 0\nDatasetIdx = 5");
    Frame();
    EXPECT_EQ(PlaceOf("End turn"), (TPoint{10 + 20 - 40 - 1, 10 + 10 - 5 - 1})) << "one line, in the middle";
    Dataset[5] = "Off.png;;;;1|2|3|4";
    Frame();
    EXPECT_EQ(Find("Off.png")->Slave->Color, MakeRGBA(1, 2, 3, 4));
    Play("in press");
    EXPECT_TRUE(Shows("Off.png"));
    Button->Reset();
    Play("release");
    EXPECT_FALSE(Shows("Off.png"));
    EXPECT_FALSE(Shows("End turn"));
}

TEST_F(ButtonTest, StandsForAnObjectOfTheGame) {
    LoadButton();
    Button->BindGameObject(1000007, EltType::Unit, 3, 4);
    Frame();
    const auto* elt = dynamic_cast<const TGameElt*>(Things->FindByUID(1000007, TListThings::Seek::Pickable));
    ASSERT_TRUE(elt);
    EXPECT_EQ(elt->EltType, EltType::Unit);
    EXPECT_EQ(elt->Supar, 4);
    const Counter clicks(Button->OnClick);
    Play("in press release");
    EXPECT_EQ(clicks.Count, 1);

    // On the map the object has a hint of its own.
    Button->SetHint("Guards");
    Frame();
    EXPECT_THAT(Hints, testing::ElementsAre("Guards"));
    Play("out");
    RenderInfos.HoveredUID = 1000007;
    Frame();
    EXPECT_THAT(Hints, testing::IsEmpty());
}

// --- Pictures

using Pictures = GuiTest;

TEST_F(Pictures, ClickOncePerPress) {
    Paint("Flag", 30, 20);
    Load("object img: TZekImageD\nLeft = 10\nTop = 10\nWidth = 5\nImage = 'Flag.png'\nColor = 9|8|7|255\nend");
    auto& image = Get<TZekImage>("img");
    EXPECT_EQ(image.Width, 30);
    const Counter clicks(image.OnClick);
    MoveTo(20, 15);
    for (const bool left : {true, false}) {
        Press(left);
        Frame();
        Release();
    }
    EXPECT_EQ(clicks.Count, 2);
    MoveTo(200, 200);
    Press();
    MoveTo(20, 15);
    EXPECT_EQ(clicks.Count, 2) << "the press began elsewhere";
    EXPECT_EQ(Find("Flag.png")->Slave->Color, MakeRGBA(9, 8, 7, 255));
}

TEST_F(Pictures, FollowTheirDatasetSlotAndTheirWindow) {
    Paint("Flag", 30, 20);
    Load("object img: TZekImageD\nDatasetIdx = 9\nend\n"
         "object imgStill: TZekImageD\nImage = 'Flag.png'\nCannotMove = 1\nLevelOffset = 1\nTop = 100\nend",
         "OffsetX = 7\nOffsetY = 7\n");
    Dataset[9] = "Flag.png;1|2|3|4;6";
    Frame();
    const auto flag = Find("Flag.png");
    ASSERT_TRUE(flag && flag->Slave);
    EXPECT_EQ(flag->Slave->Color, MakeRGBA(1, 2, 3, 4));
    EXPECT_EQ(flag->Slave->AnimTick, 6);
    EXPECT_EQ((TPoint{flag->X, flag->Y}), (TPoint{7, 7}));
    Get<TZekImage>("img").Hide();
    Frame();
    EXPECT_EQ(PlaceOf("Flag.png"), (TPoint{0, 100}));
}
