// What the canvas puts on the screen, and what it spares itself.
#include "drawing/Fixture.h"
#include "platform/Clock.h"
#include "platform/media/Font.h"
#include "platform/media/Surface.h"

#include <SDL.h>

using platform::Picture;

namespace {

constexpr TColor Red = colRed, Blue = colBlue;

class CanvasTest : public DrawingTest {};

TEST_F(CanvasTest, WithoutACardOnlyTheDriverHasAName) {
    const platform::GraphicsDriver driver = Canvas.GetDriver();
    EXPECT_EQ(driver.Name, "software");
    EXPECT_EQ(driver.Adapter + driver.Version, "");
}

TEST_F(CanvasTest, AnUnchangedFrameIsNotPaintedAgain) {
    const auto picture = Canvas.MakeTexture(Picture(4, 4, Red));
    auto show = [&](int x) {
        Canvas.Clear(colBlack);
        Canvas.Draw(*picture, {0, 0, 4, 4}, {x, 0, 4, 4});
        Canvas.Present();
    };
    show(0);
    const int painted = Canvas.PaintCount();
    show(0);
    EXPECT_EQ(Canvas.PaintCount(), painted);
    show(1);
    EXPECT_EQ(Canvas.PaintCount(), painted + 1);
    EXPECT_EQ(ColorAt(0, 0), colBlack);
    EXPECT_EQ(ColorAt(4, 0), Red);
}

/// All kinds of steps lie below, on and above what moves.
TEST_F(CanvasTest, WhatIsPaintedInPartsLooksLikeTheWhole) {
    Picture pattern(60, 40);
    for (int i = 0; i < 60 * 40; ++i) pattern.Pixels[i] = MakeRGBA(i * 7 % 256, i * 13 % 256, i % 256, i * 3 % 256);
    const auto texture = Canvas.MakeTexture(pattern), mover = Canvas.MakeTexture(Picture(7, 5, Red));
    const auto show = [&](int step) {
        Canvas.Clear(colWhite);
        for (int i = 0; i < 12; ++i) {
            const int x = i % 4 * 60, y = i / 4 * 45;
            Canvas.Draw(*texture, {0, 0, 60, 40}, {x, y, 60, 40});
            Canvas.Draw(*texture, {5, 0, 50, 40}, {x + 9, y + 5, 31, 23}, {.Mirror = i % 2 == 1, .Filtered = true});
        }
        // Stretched, and a slanted line.
        Canvas.Draw(*texture, {3, 3, 20, 10}, {20, 20, 37, 23}, {.Filtered = true});
        Canvas.DrawLine(100, 60, 141, 87, colGreen);
        if (step % 5 != 4) Canvas.Draw(*mover, {0, 0, 7, 5}, {step * 11, 20 + step * 5, 7, 5});
        const platform::Corner corners[] = {{10.5F, 8, 0, 0}, {110, 12.3F, 1, 0}, {40, 99.1F, .5F, 1}};
        Canvas.DrawTriangles(texture.get(), corners, {.Filtered = true});
        Canvas.DrawTriangles(nullptr, corners, {.Tint = MakeRGBA(200, 40, 90, 128), .Wash = true});
        Canvas.DrawTriangles(nullptr, corners, {.Tint = MakeRGBA(20, 140, 90, 100)});
        Canvas.FillRectangle({60, 30, 50, 50}, MakeRGBA(0, 90, 0, 77));
        Canvas.DrawRectangle({step, 70, 20, 20}, colBlue);
        Canvas.Present();
    };
    for (int step = 0; step < 20; ++step) {
        show(step);
        const Picture inParts = Canvas.ReadPixels();
        SDL_Event uncovered{};
        uncovered.type = SDL_WINDOWEVENT;
        uncovered.window.event = SDL_WINDOWEVENT_EXPOSED;
        SDL_PushEvent(&uncovered);
        EXPECT_EQ(inParts.Pixels, Canvas.ReadPixels().Pixels) << step;
        show(step);
    }
}

TEST_F(CanvasTest, PicturesKeepTheirColoursAtEverySize) {
    // Stripes of two colours, with a clear right half.
    Picture stripes(8, 8);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 4; ++x) stripes.At(x, y) = y % 2 ? Red : Blue;
    const auto texture = Canvas.MakeTexture(stripes);

    Canvas.Clear(colWhite);
    Canvas.Draw(*texture, {0, 0, 8, 8}, {0, 0, 8, 8});
    Canvas.Draw(*texture, {0, 0, 8, 8}, {20, 0, 4, 4}, {.Filtered = true});
    Canvas.Draw(*texture, {0, 0, 8, 8}, {40, 0, 8, 8}, {.Mirror = true});
    Canvas.Draw(*texture, {0, 0, 8, 8}, {60, 0, 8, 8}, {.Tint = MakeRGBA(255, 255, 255, 128)});
    Canvas.Present();
    const Picture shown = Canvas.ReadPixels();
    EXPECT_EQ(shown.At(3, 0), Blue);
    EXPECT_EQ(shown.At(3, 1), Red);
    EXPECT_EQ(shown.At(4, 0), colWhite);
    EXPECT_EQ(shown.At(20, 0), MakeRGBA(128, 0, 128, 255)) << "reduced: the mean of its pixels";
    EXPECT_EQ(shown.At(22, 0), colWhite) << "clear pixels leave no shade";
    EXPECT_EQ(shown.At(40, 0), colWhite);
    EXPECT_EQ(shown.At(44, 1), Red);
    EXPECT_NEAR(SplitRGBA(shown.At(60, 1)).Green, 127, 1);
}

TEST_F(CanvasTest, ALargePictureIsWholeWhereverItLies) {
    Picture large(900, 700);
    for (int i = 0; i < 900 * 700; ++i) large.Pixels[i] = MakeRGBA(i * 7 % 256, i / 900 * 13 % 256, i % 251, 255);
    const auto texture = Canvas.MakeTexture(large);
    const platform::PixelRect part{30, 20, 800, 650};
    for (const auto& [left, top] : {std::pair(0, 0), {-250, -220}, {-411, -397}, {-640, -530}}) {
        Canvas.Clear(colBlack);
        Canvas.Draw(*texture, part, {left, top, part.Width, part.Height});
        Canvas.Present();
        const Picture shown = Canvas.ReadPixels();
        int wrong = 0;
        for (int y = 0; y < std::min(shown.Height, top + part.Height); ++y)
            for (int x = 0; x < std::min(shown.Width, left + part.Width); ++x)
                wrong += shown.At(x, y) != large.At(x - left + part.X, y - top + part.Y);
        EXPECT_EQ(wrong, 0) << left;
    }
}

TEST_F(CanvasTest, WhatLiesBesideAPictureIsNoPartOfIt) {
    const auto picture = Canvas.MakeTexture(Picture(4, 4, Red));
    Canvas.Clear(colBlack);
    for (const platform::PixelRect part : {platform::PixelRect{0, 0, 5, 4}, {-1, 0, 4, 4}, {0, 3, 4, 4}, {9, 9, 4, 4}})
        Canvas.Draw(*picture, part, {0, 0, 4, 4});
    Canvas.Present();
    EXPECT_EQ(ColorAt(0, 0), colBlack);
}

TEST_F(CanvasTest, ATextureMayOutliveItsCanvas) {
    auto second = std::make_unique<platform::Window>(platform::Window::Options{.Width = 10, .Height = 10});
    auto canvas = std::make_unique<platform::Canvas>(*second);
    const auto texture = canvas->MakeTexture(Picture(4, 4, Red));
    canvas.reset();
    second.reset();
    Canvas.Clear(colBlack);
    Canvas.Draw(*texture, {0, 0, 4, 4}, {0, 0, 4, 4});
    Canvas.Present();
    EXPECT_EQ(ColorAt(0, 0), colBlack);
    EXPECT_EQ(texture->Pixels().At(0, 0), Red);
}

TEST_F(CanvasTest, RunsOfATextAreAsWideAsTheWhole) {
    platform::Font font({.Face = "Linux Libertine O", .Points = 12, .Italic = true});
    EXPECT_EQ(font.Width("official AVATAR"), font.Width("of") + font.Width("ficial AV") + font.Width("ATAR"));

    auto inked = [&](auto draw) {
        Canvas.Clear(colBlack);
        draw();
        Canvas.Present();
        return Canvas.ReadPixels().Pixels;
    };
    const auto whole = inked([&] { font.Draw(Canvas, 5, 5, "Lief nach Tal", colWhite); });
    const auto runs = inked([&] {
        font.Draw(Canvas, 5, 5, "Lief n", colWhite);
        font.Draw(Canvas, 5 + font.Width("Lief n"), 5, "ach Tal", colWhite);
    });
    EXPECT_GT(std::ranges::count_if(whole, [](TColor pixel) { return pixel != colBlack; }), 100);
    EXPECT_EQ(whole, runs);
}

TEST_F(CanvasTest, AMissingFaceIsReplaced) {
    platform::Font font({.Face = "No such face", .Path = "\\no\\such\\file.ttf"});
    EXPECT_GT(font.Width("Text"), 10);
    EXPECT_FALSE(platform::Font::HasFace("No such face"));
    EXPECT_TRUE(platform::Font::HasFace("dejavu sans"));
}

// --- The window's events

void Press(SDL_Keycode key, int modifiers = 0) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {SDL_GetScancodeFromKey(key), key, std::uint16_t(modifiers), 0};
    SDL_PushEvent(&event);
}

TEST_F(CanvasTest, KeysHaveTheirCodes) {
    const struct {
        const char* Case;
        SDL_Keycode Key;
        int Modifiers, Code;
        char Character;
    } cases[] = {
        {"letter", SDLK_a, 0, 'A', 0},
        {"digits stand in a row that ends with 0", SDLK_0, 0, '0', 0},
        {"digit", SDLK_8, 0, '8', 0},
        {"left of 1", SDLK_BACKQUOTE, 0, 192, 0},
        {"F11", SDLK_F11, 0, 122, 0},
        {"number pad", SDLK_KP_4, KMOD_NUM, 100, 0},
        {"number pad without its lock", SDLK_KP_4, 0, 37, 0},
        {"escape", SDLK_ESCAPE, 0, 27, 27},
        {"pasting", SDLK_v, KMOD_LCTRL, 'V', 22},
    };
    while (Window.WaitEvent()) {
    }
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Press(c.Key, c.Modifiers);
        const auto key = Window.WaitEvent();
        ASSERT_TRUE(key && key->Kind == platform::Event::Kinds::KeyDown);
        EXPECT_EQ(key->Key, c.Code);
        EXPECT_EQ(key->Ctrl, (c.Modifiers & KMOD_CTRL) != 0);
        const auto character = Window.WaitEvent();
        EXPECT_EQ(character ? character->Character : 0, c.Character);
    }
}

/// A list of its pictures, each with the spot that points; then the head of the only one, which may claim to be wider
/// by thousands of pixels; and these with their mask.
std::string MakeCursorFile(char thousands = 0) {
    const std::string list{0, 0, 2, 0, 1, 0, 4, 4, 0, 0, 3, 0, 1, 0, 0, 0, 0, 0, 22, 0, 0, 0},
        head{40, 0, 0, 0, 4, 0, thousands, 0, 8, 0, 0, 0, 1, 0, 32, 0};
    return list + head + std::string(24, '\0') + std::string(4 * 4 * 4 + 4 * 4, '\x7F');
}

TEST_F(CanvasTest, CursorsAreCursorFilesOrOtherPictures) {
    const auto arrow = platform::DecodeCursor(MakeCursorFile());
    ASSERT_TRUE(arrow.Surface);
    EXPECT_EQ(arrow.Surface->w, 4);
    EXPECT_EQ(arrow.Surface->h, 4);
    EXPECT_EQ(arrow.X, 3);
    EXPECT_EQ(arrow.Y, 1);
    Paint("Hand.png", 5, 5, Red);
    const auto hand = platform::DecodeCursor(Temp.Read("Hand.png"));
    EXPECT_TRUE(hand.Surface && hand.Surface->w == 5 && hand.X == 0 && hand.Y == 0);
    for (const std::string& damaged :
         {std::string(), MakeCursorFile(127), MakeCursorFile().substr(0, 21), MakeCursorFile().substr(0, 60)})
        EXPECT_FALSE(platform::DecodeCursor(damaged).Surface) << damaged.size();
}

TEST_F(CanvasTest, APictureWithoutItsWholeHeadIsNotBelieved) {
    const std::string head = "BM" + std::string(12, '\0') + '\x0C' + std::string(3, '\0') + std::string(4, '\xFF');
    EXPECT_FALSE(platform::DecodeSurface(head));
    EXPECT_THAT(SDL_GetError(), testing::HasSubstr("size in its head")) << "the library would ask for 16 GB";
}

TEST_F(CanvasTest, WaitingEndsAtTheEventOrAtTheTime) {
    while (Window.WaitEvent()) {
    }
    platform::FixClock(1'000'000);
    const std::int64_t start = platform::Milliseconds();
    EXPECT_FALSE(Window.WaitEvent(start + 40));
    EXPECT_EQ(platform::Milliseconds(), start + 40);
    Press(SDLK_b);
    EXPECT_TRUE(Window.WaitEvent(start + 80));
    EXPECT_EQ(platform::Milliseconds(), start + 40);
    platform::FixClock({});
}

} // namespace
