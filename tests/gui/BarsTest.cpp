// Scroll bars, track bars and the grips of windows.
#include "gui/Fixture.h"

class ScrollBar : public GuiTest {
protected:
    /// 200 pixels high with arrows and a cursor of 20: the cursor has 140 pixels to move. 10 of 50 rows are shown.
    void SetUp() override { LoadBar(20); }
    void LoadBar(int cursorHeight) {
        Widgets.Clear();
        for (const char* name : {"Up", "Dn"}) Paint(name, 16, 20);
        Paint("Cursor", 16, cursorHeight);
        Paint("Track", 16, 200);
        Load("object sb: TZekScrollBarD\nLeft = 10\nTop = 50\nWidth = 16\nHeight = 200\nKind = sbVertical\n"
             "ScrollBarBgImage = 'Track.png'\nUpArrowDefaultImage = 'Up.png'\nDownArrowDefaultImage = 'Dn.png'\n"
             "CursorDefaultImage = 'Cursor.png'\nend");
        Form = &Get<TZekScrollBar>("sb").Form[0];
        Form->RowCount = 50;
        Form->VisibleRows = 10;
        Form->OnScrollUp = [](TZekDxComponent& form) { --static_cast<TZekMainForm&>(form).ScrollPos; };
        Form->OnScrollDown = [](TZekDxComponent& form) { ++static_cast<TZekMainForm&>(form).ScrollPos; };
    }
    int CursorY() { return PlaceOf("Cursor.png").Y; }
    TZekMainForm* Form = nullptr;
};

TEST_F(ScrollBar, FollowsTheListAndScrollsIt) {
    Form->ScrollPos = 20;
    Frame();
    EXPECT_EQ(CursorY(), 50 + 20 + 70);
    Click(15, 55);
    Click(15, 55);
    Click(15, 245);
    Frame();
    EXPECT_EQ(Form->ScrollPos, 19);

    const Counter updates(Form->OnUpdate);
    MoveTo(15, CursorY() + 3);
    Press();
    EXPECT_EQ(Form->ScrollPos, 19);
    MoveTo(15, 50 + 20 + 35 + 3);
    EXPECT_EQ(Form->ScrollPos, 10);
    EXPECT_EQ(CursorY(), 50 + 20 + 35);
    EXPECT_GE(updates.Count, 1);
    MoveTo(15, 51);
    EXPECT_EQ(Form->ScrollPos, 10) << "above the track";
    Release();
    Form->ScrollPos = 0;
    Frame();
    EXPECT_EQ(CursorY(), 50 + 20);
}

TEST_F(ScrollBar, JumpsToAClickOnItsTrack) {
    const Counter updates(Form->OnUpdate);
    MoveTo(15, 50 + 20 + 140 + 10);
    Press();
    EXPECT_EQ(Form->ScrollPos, 40);
    MoveTo(15, 50 + 20 + 70 + 10);
    EXPECT_EQ(Form->ScrollPos, 20) << "the cursor stays with the mouse";
    Release();
    Form->ScrollPos = 0;
    Frame();
    EXPECT_EQ(CursorY(), 50 + 20) << "the wheel moves the cursor again";
    Form->RowCount = 10;
    Click(15, 150);
    EXPECT_EQ(Form->ScrollPos, 0) << "nothing to scroll";
    EXPECT_FALSE(Shows("Cursor.png"));
    Form->RowCount = 11;
    Frame();
    EXPECT_TRUE(Shows("Cursor.png"));
}

TEST_F(ScrollBar, ShortensALongCursorToThePartThatIsSeen) {
    const int track = 160;
    LoadBar(track);
    const auto seenLength = [&] {
        for (const auto& thing : *Things)
            if (thing->Picture == "Cursor.png") return track - thing->Fold.Height;
        return 0;
    };
    Frame();
    EXPECT_EQ(seenLength(), track * 10 / 50);
    Form->ScrollPos = 40;
    Frame();
    EXPECT_EQ(CursorY(), 50 + 20 + track - track * 10 / 50) << "its end is that of the track";
    MoveTo(15, 50 + 20 + 5);
    Press();
    EXPECT_EQ(Form->ScrollPos, 0) << "a click at the end leads there, though the cursor's middle can't follow";
    Release();
    Form->RowCount = 1000;
    Form->ScrollPos = 0;
    Frame();
    EXPECT_EQ(seenLength(), 32) << "large enough for the mouse";
}

class TrackBar : public GuiTest {
protected:
    /// The cursor has 200 pixels to move.
    void LoadBar(std::string_view keys = {}) {
        Paint("Bar", 220, 30);
        Paint("Cursor", 20, 30);
        Load(Concat("object tb: TZekTrackBarD\nLeft = 10\nTop = 10\nWidth = 220\nHeight = 30\nLevelOffset = 1\n"
                    "TrackBarImage = 'Bar.png'\nCursorDefaultImage = 'Cursor.png'\nPageSize = 5\n",
                    keys, "\nend"));
        Bar = &Get<TZekTrackBar>("tb");
    }
    int CursorX() { return PlaceOf("Cursor.png").X; }
    TZekTrackBar* Bar = nullptr;
};

TEST_F(TrackBar, FollowsMouseAndWheel) {
    LoadBar();
    const Counter updates(Bar->Form->OnUpdate), changes(Bar->OnChange);
    Bar->SetPosition(10);
    MoveTo(150, 20);
    EXPECT_EQ(Bar->GetHoverValue(), 70);
    EXPECT_EQ(Widgets.GetTrackBarUnderMouse(), Bar);
    Bar->Step(1);
    EXPECT_EQ(Bar->GetPosition(), 15);
    Bar->Step(-1);
    Bar->Step(-1);
    EXPECT_EQ(Bar->GetPosition(), 5);
    EXPECT_EQ(updates.Count, 3);
    EXPECT_EQ(changes.Count, 4);

    Press();
    EXPECT_EQ(Bar->GetPosition(), 70);
    MoveTo(110, 20);
    EXPECT_EQ(Bar->GetPosition(), 50);
    EXPECT_EQ(CursorX(), 110);
    Release();
    MoveTo(115, 20);
    Press();
    EXPECT_EQ(Bar->GetPosition(), 50) << "taking hold of the cursor moves nothing";
    MoveTo(300, 200);
    EXPECT_EQ(Bar->GetPosition(), 100) << "a quick mouse has left the bar";
    MoveTo(135, 20);
    EXPECT_EQ(Bar->GetPosition(), 60);
    Release();

    MoveTo(300, 200);
    Press();
    MoveTo(150, 20);
    EXPECT_EQ(Bar->GetPosition(), 60) << "the press began elsewhere";
    Release();
    MoveTo(300, 200);
    EXPECT_FALSE(Widgets.GetTrackBarUnderMouse());
}

TEST_F(TrackBar, CoversItsWholeRange) {
    struct {
        const char* Keys;
        int Value, X, Ticks;
    } cases[] = {
        {"", 50, 110, 11},
        {"Min = 10\nMax = 20\nFrequency = 5", 15, 110, 3},
        {"Min = -50\nMax = 50\nFrequency = 100", 0, 110, 2},
        {"Min = 7\nMax = 7", 7, 10, 0},
        {"Frequency = 0", 100, 210, 0},
        {"Frequency = 1000", 0, 10, 0},
        {"LineSize = 0", 0, 10, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Keys);
        Widgets.Clear();
        LoadBar(c.Keys);
        Bar->SetPosition(c.Value);
        Click(300, 200);
        EXPECT_EQ(CursorX(), c.X);
        int ticks = 0;
        for (const auto& thing : *Things)
            for (const TSlaveThing& slave : thing->Slaves) ticks += std::holds_alternative<TDrawLine>(slave.Drawing);
        EXPECT_EQ(ticks, c.Ticks);
    }
    Bar->SetMax(-5);
    EXPECT_EQ(Bar->GetMax(), Bar->GetMin() + 1);
}

TEST_F(GuiTest, AGripDragsItsWindowAndThoseThatAreLinked) {
    Paint("Wall", 400, 300);
    Temp.Write("Forms/Other.dfm", "object F: TMainForm\n  Caption = 'Other'\nobject Data: TZekDxFormDataD\n"
                                  "  GameState = stLedger\n  ZekAnchors = aaCenterCenter\n  UID = 50901\nend");
    Load("object grip: TZekGripBarD\nWidth = 400\nHeight = 20\nHint = 'Drag'\nend",
         "BackImage = 'Wall.png'\nOffsetX = 7\nOffsetY = 5\nLinkedForms = 50901|50902\n");
    const auto& form = *Widgets.Get<TZekMainForm>("Main");
    MoveTo(50, 10);
    EXPECT_THAT(Hints, testing::ElementsAre("Drag"));
    EXPECT_EQ(PlaceOf("Wall.png"), (TPoint{7, 5}));
    Press();
    EXPECT_EQ(PlaceOf("Wall.png"), (TPoint{7, 5})) << "taking hold of the grip moves nothing";
    MoveTo(90, 110);
    EXPECT_EQ(PlaceOf("Wall.png"), (TPoint{47, 105})) << "also when the mouse is quicker than the window";
    Release();
    Frame();
    EXPECT_EQ(PlaceOf("Wall.png"), (TPoint{47, 105}));
    EXPECT_EQ(form.Left, FormX + 40);
    const auto* other = Widgets.Get<TZekMainForm>("Other");
    EXPECT_EQ(other->Left, form.Left);
    EXPECT_EQ(other->Anchor, TAnchor::TopLeft);
    MoveTo(300, 200);
    EXPECT_EQ(PlaceOf("Wall.png"), (TPoint{47, 105}));
}
