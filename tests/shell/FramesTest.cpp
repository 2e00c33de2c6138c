// The pace of the frames, the queue of the player's input, and frames that are drawn inside of long work.
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/program/UOptionTable.h"
#include "commands/program/UThreadTimer.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/USysInfo.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "gui/UOpenStates.h"
#include "gui/UZekButton.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/screen/Player.h"

#include <SDL.h>

namespace {

TZekGraphicButton& Button(std::string_view name) {
    return *Widgets.Get<TZekGraphicButton>(name);
}

/// Frames that the program draws in the next second.
int CountRate(Player& player) {
    const std::int64_t start = platform::Milliseconds();
    int frames = 0;
    for (; platform::Milliseconds() < start + 1000; ++frames) player.Wait(1);
    return frames;
}

/// Another window comes to the front, or ours again.
void PushFocus(Uint8 change) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = change;
    SDL_PushEvent(&event);
}

void PushMouse(Uint32 type, TPoint place) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = place.X;
        event.motion.y = place.Y;
    } else {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = place.X;
        event.button.y = place.Y;
    }
    SDL_PushEvent(&event);
}

} // namespace

TEST(Frames, TheLogSaysWhatPaintsThem) {
    Player p;
    EXPECT_EQ(GraphicsInfo.DriverFile, "software");
    EXPECT_EQ(CountLogged("Graphics: software"), 1);
}

TEST(Frames, NoInputIsLost) {
    Player p;
    int clicks = 0;
    Button("GUIMainMenu.btnCredits").OnClick = [&](auto&) { ++clicks; };
    // The move, both presses and both releases come together.
    p.DoubleClick("GUIMainMenu.btnCredits");
    EXPECT_EQ(clicks, 2);

    // Nothing is clicked again by the frames that a click draws.
    Button("GUIMainMenu.btnCredits").OnClick = [&](auto&) {
        ++clicks;
        Display().ShowFrames(5);
    };
    p.Click("GUIMainMenu.btnCredits");
    p.Wait(10);
    EXPECT_EQ(clicks, 3);

    GameStates.Show(stStringEdit, true);
    GameStates.InputKind = TGameStatesHandler::Input::RenameGroup;
    p.Type("Bath 2");
    EXPECT_EQ(GameStates.InputText, "Bath 2");
}

TEST(Frames, TheyComeSeldomWhenNobodyIsThere) {
    Player p({1024, 768}, "CPUThrottling = 1\r\nCPUSleepMode = 1");
    p.Point(TPoint{500, 500});
    EXPECT_NEAR(CountRate(p), 25, 1);
    platform::Sleep(4000);
    p.Wait(1);
    EXPECT_NEAR(CountRate(p), 20, 1);
    platform::Sleep(30'000);
    p.Wait(1);
    EXPECT_NEAR(CountRate(p), 10, 1);
    p.Point(TPoint{510, 500});
    EXPECT_NEAR(CountRate(p), 25, 1);
}

TEST(Frames, QuittingEndsTheWaitForAnAnswer) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    bool waited = false;
    // As the host does while the player plans a battle.
    Button("GUIMainMenu.btnCredits").OnClick = [&](auto&) {
        GameSim->Host->Hosting = true;
        const ScopedValue busy(GameSim->Host->BusyDepth, 1);
        OpenStates.Set(stGUIBattlePlanner, true);
        while (!Display().TerminationRequested && GameStates.IsInState(stGUIBattlePlanner)) {
            Display().RenderFrame();
            platform::Sleep(1);
            Display().ProcessMessages();
        }
        waited = true;
    };
    p.Press("Esc");
    p.Click("GUIMainMenu.btnCredits");
    const int turn = GameSim->CurrentTurn;
    for (const char* key : {"Ctrl+F9", "Ctrl+Shift+S", "R"}) p.Press(key);
    EXPECT_EQ(GameSim->CurrentTurn, turn);
    EXPECT_FALSE(waited);
    p.Close();
    EXPECT_TRUE(OpenStates.IsInState(stGUIBattlePlanner));
    p.Press("Enter");
    EXPECT_TRUE(p.HasQuit());
    EXPECT_TRUE(waited);
}

TEST(Frames, WhoDragsTheMapClicksNothingWhereHeLetsGo) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    GameStates.Show(stGUIMsgCat, true);
    p.Wait(2);
    p.Drag(TPoint{RenderInfos.ScreenWidth / 2, RenderInfos.ScreenHeight / 3}, "GUIMsgCat.lbTitle");
    EXPECT_TRUE(OpenStates.IsInState(stGUIMsgCat));
    p.Click("GUIMsgCat.lbTitle");
    EXPECT_FALSE(OpenStates.IsInState(stGUIMsgCat));
}

TEST(Frames, AWindowInTheBackgroundRestsAndMissesNothing) {
    Player p({1024, 768}, "CPUSleepMode = 1");
    std::vector<std::int64_t> calls;
    TThreadTimer timer;
    timer.Interval = 10'000;
    timer.OnTimer = [&] {
        calls.push_back(platform::Milliseconds());
        if (calls.size() == 4) PushFocus(SDL_WINDOWEVENT_FOCUS_GAINED);
    };
    timer.SetEnabled(true);
    PushFocus(SDL_WINDOWEVENT_FOCUS_LOST);
    p.WaitUntil("it is in front again", [&] { return calls.size() == 4; }, 200);
    EXPECT_NEAR(calls.back() - calls.front(), 30'000, 500);
}

TEST(Frames, AWindowInTheBackgroundShowsThatTheTurnIsOver) {
    Player p({1024, 768}, "CPUSleepMode = 1");
    p.Click("GUIMainMenu.btnContinue");
    const int turn = GameSim->CurrentTurn;
    p.Press("Ctrl+F9");
    PushFocus(SDL_WINDOWEVENT_FOCUS_LOST);

    // Much later he comes back to it.
    bool wasOver = false, showedProgress = false;
    TThreadTimer timer;
    timer.Interval = 3'600'000;
    timer.OnTimer = [&, calls = 0]() mutable {
        if (++calls == 1) return;
        wasOver = GameSim->CurrentTurn > turn;
        showedProgress = p.IsDrawn("GUIProgress");
        PushFocus(SDL_WINDOWEVENT_FOCUS_GAINED);
    };
    timer.SetEnabled(true);
    p.WaitUntil("he is back", [&] { return wasOver; }, 5000);
    EXPECT_FALSE(showedProgress);
}

TEST(Frames, APressThatEndsOverAnotherButtonClicksNothing) {
    Player p({1024, 768}, "", ClassicPanels);
    p.Click("MAINMENU.ContinueGame");
    p.Wait(2);
    p.Drag("MAPMENU.ToMainMenu", "MAPMENU.ToLedger");
    EXPECT_FALSE(OpenStates.IsInState(stLedger));
    p.Drag("MINIMAP.MiniMapClick", "MAPMENU.ToLedger");
    EXPECT_FALSE(OpenStates.IsInState(stLedger));
    p.Click("MAPMENU.ToLedger");
    EXPECT_TRUE(OpenStates.IsInState(stLedger));
}

TEST(Frames, NoPieceOfMusicBeginsWhileAVoiceSpeaks) {
    Player p({1024, 768}, "MusicDelay = 3");
    RenderInfos.FrameCounter = 3000; // it is quiet before
    p.WaitUntil("music", [] { return Media->IsMusicPlaying(); });
    Media->PauseMusic(true);
    Screen.MusicPausedAt = platform::Milliseconds();
    p.Wait(50);
    EXPECT_FALSE(Media->IsMusicPlaying());
    p.Wait(100);
    EXPECT_TRUE(Media->IsMusicPlaying());

    // Whoever switches it on hears it at once.
    const TMenuOption& music = GetOptions(OptionPage::General).front();
    for (const int seldom : {0, 1}) {
        music.SetStep(seldom);
        EXPECT_EQ(Media->IsMusicPlaying(), seldom == 1);
    }
}

TEST(Frames, KeysMoveNoMapWhileAPlayerTypes) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.Wheel(-2);
    const int zoom = RenderInfos.Zoom, offset = RenderInfos.OffsetX;
    ASSERT_NE(zoom, 100);
    for (const char* opener : {"Ctrl+F", "`"}) {
        p.Press(opener);
        for (const char* key : {"End", "Left", "Page Up"}) p.Press(key);
        EXPECT_EQ(RenderInfos.Zoom, zoom) << opener;
        EXPECT_EQ(RenderInfos.OffsetX, offset) << opener;
        p.Press("Esc");
    }
    p.Press("End");
    EXPECT_EQ(RenderInfos.Zoom, 100);
}

TEST(Frames, ADraggedMapIsNotClicked) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Group("First Army"));
    p.Click(Player::Group("First Army"));
    inoClickAndMove = true;
    const TPoint from = p.Find(Player::Region("Lockspan"));
    p.Drag(from, p.Find(Player::Region("Grainheart")));
    EXPECT_FALSE(GetSelGroup()->IsMoving());

    // An order that waits for a region is not given while the player looks for it.
    Screen.RegionPick.Region = TRegionPick::Waiting;
    const TPoint again = p.Find(Player::Region("Lockspan"));
    p.Drag(again, TPoint{again.X - 60, again.Y + 40});
    EXPECT_EQ(Screen.RegionPick.Region, TRegionPick::Waiting);
}

TEST(Frames, AForceIsNotSentBeyondTheWindow) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Group("First Army"));
    const TPoint army = p.Find(Player::Group("First Army"));
    p.Point(army);
    PushMouse(SDL_MOUSEBUTTONDOWN, army);
    p.Wait(2);
    for (const TPoint place : {TPoint{army.X, army.Y / 2}, TPoint{army.X, -60}}) {
        PushMouse(SDL_MOUSEMOTION, place);
        p.Wait(2);
    }
    EXPECT_NE(Screen.Drag.EltUID, NoUID);
    PushMouse(SDL_MOUSEBUTTONUP, {army.X, -60});
    p.Wait(3);
    EXPECT_EQ(Screen.Drag.EltUID, NoUID);
    EXPECT_FALSE(GetSelGroup()->IsMoving());
}
