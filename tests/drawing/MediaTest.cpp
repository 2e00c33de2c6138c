// What the media library knows of its pictures, and how it takes bad ones.
#include "drawing/Fixture.h"
#include "foundation/UGuard.h"
#include "platform/Clock.h"

#include <thread>

namespace {

constexpr TColor Fuchsia = MakeRGBA(255, 0, 255, 255);

class MediaTest : public DrawingTest {};

TEST_F(MediaTest, AnimationsRunEvenly) {
    TMediaInfo info{.Frames = 4, .Animated = true, .Pace = 50};
    std::vector<int> frames;
    for (int tick = -4; tick < 8; ++tick) frames.push_back(info.AnimFrame(tick, 0));
    EXPECT_EQ(frames, (std::vector{2, 2, 3, 3, 0, 0, 1, 1, 2, 2, 3, 3}));
    info.Facings = 8;
    EXPECT_EQ(info.AnimFrame(0, 3), 12);
    info.Facings = 4;
    EXPECT_EQ(info.AnimFrame(0, 3), 4);
}

TEST_F(MediaTest, AFileBesideThePictureDescribesIt) {
    const struct {
        const char *Case, *Ini;
        int Width, Height, Frames, Facings, Pace;
    } cases[] = {
        {"nothing said", "", 64, 32, 1, 1, 100},
        {"a strip", "Frame = 4\r\nPace = 250", 16, 32, 4, 1, 100},
        {"no frames, no pace", "Frame = none\r\nPace = 0", 64, 32, 1, 1, 1},
        {"rows of directions", "Frame = 2\r\nFacing = 4", 32, 8, 2, 4, 100},
        {"one side of a tile", "TileWidth = 16\r\nFacing = 4", 16, 16, 1, 1, 100},
        {"tiles larger than the picture", "TileWidth = 640", 64, 32, 1, 1, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Paint("Sub/Strip.png", 64, 32, colRed);
        Temp.Write("Sub/Strip.ini", c.Ini);
        LoadMedia();
        EXPECT_EQ(Media->GetImageWidth("STRIP"), c.Width);
        EXPECT_EQ(Media->GetImageHeight("Elsewhere\\strip.png|3"), c.Height);
        const TMediaInfo& info = *Media->GetMediaInfo("Strip.png");
        EXPECT_EQ(std::tuple(info.Frames, info.Facings, info.Pace), std::tuple(c.Frames, c.Facings, c.Pace));
    }
    ExpectLog("has a wrong number of faces: 3");
    Temp.Write("Sub/Strip.ini", "Facing = 3");
    LoadMedia();
}

TEST_F(MediaTest, TilesAndFramesAreDrawnFromTheirPlaces) {
    // Four squares: red, blue, and below them green, white.
    platform::Picture squares(20, 20, colRed);
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 20; ++x)
            if (x >= 10 || y >= 10) squares.At(x, y) = y < 10 ? colBlue : x < 10 ? colGreen : colWhite;
    Save("Tiles.png", squares);
    Temp.Write("Tiles.ini", "TileWidth = 10\r\nAnimated = 0");
    Save("Film.png", squares);
    Temp.Write("Film.ini", "Frame = 2\r\nFacing = 1");
    LoadMedia();
    Canvas.Clear(colBlack);
    Media->Draw("Tiles|1", 0, 0, {});
    Media->Draw("Tiles|9", 10, 0, {});
    Media->Draw("Film", 20, 0, {.AnimTick = 3});
    Canvas.Present();
    EXPECT_EQ(ColorAt(5, 5), colBlue);
    EXPECT_EQ(ColorAt(15, 5), colWhite) << "past the last tile: the last";
    EXPECT_EQ(ColorAt(25, 5), colBlue);
    EXPECT_EQ(ColorAt(25, 15), colWhite);
}

TEST_F(MediaTest, APictureIsDrawnFromTheNextLargerPaintingOfIt) {
    Paint("Dot.png", 8, 8, colRed);
    Paint("Dot@125.png", 10, 10, colGreen);
    Paint("Dot@150.png", 12, 12, colBlue);
    LoadMedia();
    const std::pair<int, TColor> cases[] = {{0, colRed},    {80, colRed},   {110, colGreen}, {125, colGreen},
                                            {130, colBlue}, {150, colBlue}, {200, colRed}};
    for (const auto& [scale, color] : cases) {
        Canvas.Clear(colBlack);
        Media->Draw("Dot", 0, 0, {.Scale = scale});
        Canvas.Present();
        EXPECT_EQ(ColorAt(4, 4), color) << scale;
        EXPECT_EQ(ColorAt((scale ? scale : 100) * 8 / 100 + 1, 4), colBlack) << scale;
    }
}

TEST_F(MediaTest, TheMouseFallsThroughWhatCannotBeSeen) {
    platform::Picture picture(4, 1, colRed);
    picture.At(1, 0) = Fuchsia;
    picture.At(2, 0) = MakeRGBA(255, 0, 0, 30);
    picture.At(3, 0) = MakeRGBA(255, 0, 0, 31);
    Save("Seen.png", picture);
    Save("Box.bmp", picture);
    LoadMedia();
    auto hits = [&](std::string_view name) {
        std::string text;
        for (int x = 0; x < 6; ++x) text += Media->IsTransparentAt(name, x, 0, 0, 0) ? '.' : '#';
        return text;
    };
    EXPECT_EQ(hits("Seen.png"), "#..###") << "past the end counts as the last pixel";
    EXPECT_EQ(hits("Box.bmp"), "######");
    EXPECT_EQ(hits("Nowhere.png"), "......");
}

TEST_F(MediaTest, BadPicturesAreReportedOnceAndDrawNothing) {
    Paint("Whole.png", 8, 8, colRed);
    const std::string whole = Temp.Read("Whole.png");
    Temp.Write("Cut.png", whole.substr(0, whole.size() / 2));
    constexpr int secondPart = 33;
    Temp.Write("Long.png", std::string(whole).replace(secondPart, 1, "\x7F"));
    Temp.Write("Empty.bmp", "");
    Paint("Twice.png", 8, 8, colRed);
    Paint("Twice.bmp", 4, 4, colRed);
    LoadMedia();
    EXPECT_EQ(CountLogged("Redundant ImageID: Twice"), 1);
    EXPECT_EQ(Media->GetImageWidth("Twice"), 8);

    ExpectLog("Unable to get the texture Cut");
    ExpectLog("A part of it is longer than the file");
    ExpectLog("Unable to get the texture Empty");
    Canvas.Clear(colBlack);
    for (int frame = 0; frame < 3; ++frame)
        for (std::string_view name : {"Cut.png", "Long.png", "Empty.bmp", "Missing.png", ""}) {
            Media->Draw(name, 0, 0, {});
            EXPECT_TRUE(Media->IsTransparentAt(name, 0, 0, 0, 0));
        }
    Canvas.Present();
    EXPECT_EQ(ColorAt(0, 0), colBlack);
    EXPECT_EQ(CountLogged("texture Cut"), 1);
    EXPECT_EQ(CountLogged("image:  Missing.png"), 1);
}

TEST_F(MediaTest, PicturesThatAreNotSeenForMinutesAreGivenBack) {
    platform::FixClock(1'000'000);
    const OnExit goOn([] { platform::FixClock({}); });
    for (std::string_view name : {"Old.png", "Used.png", "New.png"}) Paint(name, 8, 8, colRed);
    LoadMedia();
    Media->GetTexture("Old");
    platform::Sleep(100'000);
    Media->GetTexture("Used");
    platform::Sleep(100'000);
    Media->GetTexture("New");
    EXPECT_FALSE(Media->FreeTexture("Old"));
    EXPECT_TRUE(Media->FreeTexture("Used"));
}

TEST_F(MediaTest, PicturesAreReadAheadAndKeptWhileTheyAreNear) {
    platform::FixClock(1'000'000);
    const OnExit goOn([] { platform::FixClock({}); });
    for (std::string_view name : {"Near.png", "New.png"}) Paint(name, 8, 8, colRed);
    LoadMedia();
    EXPECT_TRUE(Media->ReadAhead("Near"));
    while (Media->ReadAhead("Near")) std::this_thread::yield();
    platform::Sleep(100'000);
    EXPECT_FALSE(Media->ReadAhead("Near"));
    EXPECT_FALSE(Media->ReadAhead("Missing"));
    platform::Sleep(100'000);
    Media->GetTexture("New");
    EXPECT_TRUE(Media->FreeTexture("Near"));
}

TEST_F(MediaTest, ColoursAreShaded) {
    const TColor color = MakeRGBA(200, 100, 0, 77);
    EXPECT_EQ(ShadeColor(color, 20), MakeRGBA(240, 120, 0, 77));
    EXPECT_EQ(ShadeColor(color, -50), MakeRGBA(100, 50, 0, 77));
    EXPECT_EQ(ShadeColor(color, 100, 0, 255, true), MakeRGBA(255, 200, 100, 77));
    EXPECT_EQ(ShadeColor(color, 0, 120, 130), color);
}

} // namespace
