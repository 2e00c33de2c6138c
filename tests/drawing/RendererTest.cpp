// Where things appear on the screen, what the mouse finds there, and how the view of the map moves.
#include "drawing/Fixture.h"
#include "foundation/UGuard.h"
#include "platform/Clock.h"

#include <gmock/gmock.h>

namespace {

using platform::Event, platform::MouseButton;

struct Clicks : TMouseListener {
    void OnMouseDown(int uid, MouseButton) override { Heard.push_back("down " + std::to_string(uid)); }
    void OnMouseUp(int uid, MouseButton) override {
        Heard.push_back("up " + std::to_string(uid) + (RenderInfos.LeftDown ? " held" : ""));
    }
    void OnHover() override {}
    Lines Heard;
};

class RendererTest : public DrawingTest {
protected:
    RendererTest() {
        platform::FixClock(1'000'000);
        Renderer.MapUID = 50001;
        RenderInfos.MapInput = true;
        RenderInfos.WheelZoom = true;
        Paint("Red.png", 10, 10, colRed);
        Paint("Blue.png", 10, 10, colBlue);
        LoadMedia();
    }
    ~RendererTest() override { platform::FixClock({}); }

    TThing& Add(std::string_view picture, int uid, int level, int x, int y) {
        return AddGameElt(
            Next, {.UID = uid, .Subspace = 1, .Level = level, .X = x, .Y = y, .Picture = picture, .Pickable = true});
    }
    void Show() {
        Next.Sort();
        Renderer.Render(std::exchange(Next, {}));
    }
    int UIDAt(int x, int y) { return Renderer.GetThingAtPos(x, y).UID; }

    static Event Mouse(int x, int y, MouseButton button = MouseButton::Left) {
        return {.X = x, .Y = y, .Button = button};
    }

    Clicks Listener;
    TRenderer Renderer{Canvas, &Listener};
    TListThings Next;
};

TEST_F(RendererTest, TheMapScrollsAndZoomsUnderTheWindows) {
    RenderInfos.OffsetX = 20;
    RenderInfos.Zoom = 200;
    Add("Red.png", 1, 87, 0, 0).Scale = 50;
    Add("Blue.png", 2, 88, 0, 0).Scale = 50;
    Add("Red.png", 3, Level::Dragged, 100, 0);
    Show();
    const platform::Picture shown = Canvas.ReadPixels();
    EXPECT_EQ(shown.At(9, 9), colBlue);
    EXPECT_EQ(shown.At(39, 0), colBlack);
    EXPECT_EQ(shown.At(40, 0), colRed);
    EXPECT_EQ(RenderInfos.GetPlaceInView({0, 0}), (TPoint{40, 0}));
    EXPECT_EQ(shown.At(49, 9), colRed);
    EXPECT_EQ(shown.At(50, 9), colBlack);
    EXPECT_EQ(shown.At(119, 19), colRed) << "dragged: placed on the screen, zoomed with the map";

    EXPECT_EQ(UIDAt(9, 9), 2);
    EXPECT_EQ(UIDAt(10, 9), 50001);
    EXPECT_EQ(UIDAt(40, 0), 1);
    EXPECT_EQ(UIDAt(48, 8), 1);
    EXPECT_EQ(UIDAt(52, 9), 50001);
}

TEST_F(RendererTest, ReducedPicturesKeepTheirCommonFarEdge) {
    Paint("Tall.png", 10, 12, colBlue);
    LoadMedia();
    RenderInfos.Zoom = 20;
    TThing& map = Add(NoPicture, 1, 0, 0, 0);
    map.AddSprite(0, 82, "Red.png").Joined = true;
    map.AddSprite(50, 80, "Tall.png").Joined = true;
    Show();
    const platform::Picture shown = Canvas.ReadPixels();
    for (const int x : {0, 10}) {
        EXPECT_NE(shown.At(x, 18), colBlack) << x;
        EXPECT_EQ(shown.At(x, 19), colBlack) << x;
    }
}

TEST_F(RendererTest, TheMouseFindsWhatLiesOnTop) {
    platform::Picture hole(10, 10, colBlue);
    hole.At(5, 5) = MakeRGBA(255, 0, 255, 255);
    Save("Hole.png", hole);
    LoadMedia();
    Add("Red.png", 1, 90, 0, 0);
    Add("Hole.png", 2, 91, 0, 0);
    auto& parent = Add("Red.png", 3, 90, 50, 0);
    parent.AddImage("Blue.png", 20, 0, {.HasEvent = true, .UID = 30});
    parent.AddImage("Blue.png", 40, 0);
    auto& dragged = Add("Red.png", 4, Level::Dragged, 0, 0);
    dragged.Dragged = true;
    Show();
    EXPECT_EQ(UIDAt(4, 4), 2);
    EXPECT_EQ(UIDAt(5, 5), 1) << "through the hole";
    EXPECT_EQ(Renderer.GetThingAtPos(4, 4, TRenderer::DraggedThing::Seen).UID, 4);
    const TRenderer::Hit slave = Renderer.GetThingAtPos(80, 10);
    EXPECT_EQ(slave.UID, 30) << "its right and lower ends count";
    EXPECT_EQ(slave.ThingUID, 3);
    EXPECT_EQ(slave.Picture, "Blue.png");
    EXPECT_EQ(UIDAt(60, 0), 50001) << "those of a thing do not";
    EXPECT_EQ(UIDAt(95, 5), 50001) << "a part without an event";
}

TEST_F(RendererTest, EveryKindOfDrawingShows) {
    const TTriangles triangles{{{{100, 100, 0}, {120, 100, 0}, {100, 120, 0}}}};
    auto& thing = Next.Add<TThing>({.Level = 90});
    thing.AddRectangle(0, 0, 10, 10, colWhite, colRed);
    thing.AddLine(20, 0, 29, 0, colBlue);
    thing.AddSegmentList(std::make_shared<TSegments>(TSegments{{{20, 20, 0}, {40, 20, 0}, "Red.png"}}), 4);
    thing.AddStrokes(std::make_shared<TSegments>(TSegments{{{20, 40, 0}, {40, 40, 0}, "Red.png"}}), 8);
    thing.AddPieChart(9, 70, 20, {.Radius = 20, .Slices = {{colRed, 0.25}, {colBlue, 0.75}}, .EdgeWidth = 2});
    thing.AddText("Text", "0", 20, 60, colWhite);
    Next.Add<TThing>({.Level = 10}).AddTexture({&triangles, colGreen});
    Show();
    const platform::Picture shown = Canvas.ReadPixels();
    EXPECT_EQ(shown.At(0, 0), colWhite);
    EXPECT_EQ(shown.At(5, 5), colRed);
    EXPECT_EQ(shown.At(25, 0), colBlue);
    EXPECT_EQ(shown.At(30, 21), colRed);
    for (const TPoint place : {TPoint{30, 37}, {30, 42}, {17, 40}, {42, 40}})
        EXPECT_EQ(shown.At(place.X, place.Y), colRed) << "a stroke lies on its line, and reaches over its ends";
    EXPECT_EQ(shown.At(60, 15), colRed) << "the first slice runs from the left to the top";
    EXPECT_EQ(shown.At(80, 15), colBlue);
    EXPECT_EQ(shown.At(51, 20), colWhite) << "the edge";
    EXPECT_EQ(shown.At(105, 105), colGreen);
    int inked = 0;
    for (int y = 60; y < 80; ++y)
        for (int x = 20; x < 60; ++x) inked += shown.At(x, y) != colBlack;
    EXPECT_GT(inked, 50);
}

TEST_F(RendererTest, ThePatternOfASurfaceStaysOnTheMap) {
    platform::Picture halves(20, 20, colRed);
    for (int y = 0; y < 20; ++y)
        for (int x = 10; x < 20; ++x) halves.At(x, y) = colBlue;
    Save("Halves.png", halves);
    LoadMedia();
    const TTriangles square{{{{0, 0, 0}, {100, 0, 0}, {0, 100, 0}}}, {{{100, 0, 0}, {100, 100, 0}, {0, 100, 0}}}};
    for (const int offset : {0, 30}) {
        RenderInfos.OffsetX = offset;
        Next.Add<TThing>({.Level = 10}).AddTexture({&square, colWhite, {0, 0, 100, 100}, "Halves.png"});
        Show();
        EXPECT_EQ(ColorAt(offset + 40, 50), colRed);
        EXPECT_EQ(ColorAt(offset + 60, 50), colBlue);
    }
}

TEST_F(RendererTest, AClearColourLeavesInkAsDarkAsItWas) {
    Save("Paper.png", platform::Picture(100, 100, colWhite));
    Save("Ink.png", platform::Picture(10, 10, colBlack));
    LoadMedia();
    const TTriangles square{{{{0, 0, 0}, {100, 0, 0}, {0, 100, 0}}}, {{{100, 0, 0}, {100, 100, 0}, {0, 100, 0}}}};
    TThing& map = Next.Add<TThing>({.Level = 10});
    map.AddSprite(0, 0, "Paper.png");
    map.AddSprite(10, 10, "Ink.png");
    map.AddTexture({&square, MakeRGBA(255, 0, 0, 102)});
    Show();
    EXPECT_EQ(ColorAt(15, 15), colBlack);
    EXPECT_EQ(ColorAt(50, 50), MakeRGBA(255, 153, 153, 255));
}

TEST_F(RendererTest, ZoomingKeepsItsPoint) {
    auto mapX = [](int x) { return x * 100 / RenderInfos.Zoom - RenderInfos.OffsetX; };
    RenderInfos.OffsetX = -1000;
    Renderer.MouseMove(Mouse(150, 20));
    const int under = mapX(150);
    Renderer.MouseWheel({.Wheel = -1});
    EXPECT_EQ(RenderInfos.Zoom, 100 - BigDelta);
    EXPECT_NEAR(mapX(150), under, 1);
    Renderer.KeyDown({.Key = platform::Key::End});
    EXPECT_EQ(RenderInfos.Zoom, 100);
    const int centre = mapX(Width / 2);
    Renderer.KeyDown({.Key = platform::Key::PageUp});
    EXPECT_EQ(RenderInfos.Zoom, 100 - SmlDelta);
    EXPECT_NEAR(mapX(Width / 2), centre, 1);
    Renderer.KeyDown({.Key = platform::Key::PageDown});
    Renderer.MouseDown(Mouse(0, 0, MouseButton::Middle));
    EXPECT_EQ(RenderInfos.Zoom, ZoomOut);
    Renderer.MouseDown(Mouse(0, 0, MouseButton::Middle));
    EXPECT_EQ(RenderInfos.Zoom, 100);

    ZoomOut = NotANumber;
    for (int i = 0; i < 20; ++i) Renderer.MouseWheel({.Wheel = -1});
    EXPECT_EQ(RenderInfos.Zoom, 2);
    ZoomOut = 20;
}

TEST_F(RendererTest, AMapThatFitsIntoTheWindowLiesInItsMiddle) {
    ScopedValue narrow(sysGameSimWidth, 2 * Width);
    Renderer.MouseMove(Mouse(0, 20));
    Renderer.KeyDown({.Key = platform::Key::End});
    RenderInfos.OffsetX = 0;
    for (int step = 0; step < 100 && RenderInfos.Zoom > 40; ++step) Renderer.MouseWheel({.Wheel = -1});
    EXPECT_EQ(RenderInfos.OffsetX, Width / 4); // the window shows two and a half widths
    Renderer.CentreOn(0, -1);
    EXPECT_EQ(RenderInfos.OffsetX, Width / 4);
}

TEST_F(RendererTest, BeyondTheMapNoMoreIsSeenThanThePanelsCover) {
    constexpr int panels = 320;
    RenderInfos.OffsetX = 0;
    Renderer.MouseMove(Mouse(150, 20));
    Renderer.MouseWheel({.Wheel = -1});
    EXPECT_EQ(RenderInfos.OffsetX, 0) << "zooming out shows nothing of it";
    Renderer.KeyDown({.Key = platform::Key::End});
    Renderer.CentreOn(-2000, -1);
    EXPECT_EQ(RenderInfos.OffsetX, panels);
    Renderer.CentreOn(sysGameSimWidth + 2000, -1);
    EXPECT_EQ(RenderInfos.OffsetX, Width - sysGameSimWidth - panels);
}

TEST_F(RendererTest, TheEdgesScrollWhileTheMouseIsThere) {
    auto framesAt = [&](int x, int y, bool inside) {
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
        Renderer.MouseMove(Mouse(100, 50));
        Show();
        Renderer.MouseMove(Mouse(x, y));
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
        if (!inside) Renderer.MouseLeft();
        for (int frame = 0; frame < 5; ++frame) {
            platform::Sleep(40);
            Show();
        }
        return std::pair(std::clamp(RenderInfos.OffsetX, -1, 1), std::clamp(RenderInfos.OffsetY, -1, 1));
    };
    EXPECT_EQ(framesAt(5, 50, true), std::pair(1, 0));
    EXPECT_EQ(framesAt(6, 50, true), std::pair(0, 0));
    EXPECT_EQ(framesAt(Width - 5, Height - 5, true), std::pair(-1, -1));
    EXPECT_EQ(framesAt(5, 50, false), std::pair(0, 0));
    RenderInfos.MapInput = false;
    EXPECT_EQ(framesAt(5, 50, true), std::pair(0, 0));
}

TEST_F(RendererTest, TheMapIsDraggedAndThingsAreClicked) {
    Add("Red.png", 1, 90, 0, 0);
    Show();
    Renderer.MouseDown(Mouse(5, 5));
    EXPECT_EQ(RenderInfos.PressedUID, 1);
    Renderer.MouseUp(Mouse(5, 5));
    EXPECT_EQ(RenderInfos.PressedUID, NoUID);
    Renderer.MouseDown(Mouse(5, 5, MouseButton::Right));
    Renderer.MouseUp(Mouse(50, 50, MouseButton::Right));
    EXPECT_THAT(Listener.Heard, testing::ElementsAre("down 1", "up 1", "up 50001"));

    RenderInfos.Zoom = 50;
    Renderer.MouseDown(Mouse(50, 50));
    for (int x = 51; x <= 70; ++x) Renderer.MouseMove(Mouse(x, 50)); // slowly,
    EXPECT_EQ(RenderInfos.OffsetX, 40);
    Renderer.MouseMove(Mouse(60, 80)); // and at once
    EXPECT_EQ(std::pair(RenderInfos.OffsetX, RenderInfos.OffsetY), std::pair(20, 60));
    Renderer.MouseUp(Mouse(60, 80));
    Renderer.MouseMove(Mouse(90, 80));
    EXPECT_EQ(RenderInfos.OffsetX, 20);
}

TEST_F(RendererTest, BrightnessStaysWithinItsLimits) {
    const Event darker{.Key = platform::Key::PageDown, .Shift = true};
    for (int i = 0; i < 60; ++i) Renderer.KeyDown(darker);
    EXPECT_EQ(BrigthnessLevel, -255);
    BrigthnessLevel = -5;
    const Event lighter{.Key = platform::Key::PageUp, .Shift = true};
    for (int i = 0; i < 2; ++i) Renderer.KeyDown(lighter, TRenderer::MapKeys::Shade);
    EXPECT_EQ(BrigthnessLevel, 0);
    Renderer.KeyDown({.Key = platform::Key::PageUp}, TRenderer::MapKeys::Shade);
    EXPECT_EQ(RenderInfos.Zoom, 100);
}

} // namespace
