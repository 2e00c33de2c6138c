// The road of a first session, in the real program: menu, map, a turn, and the end.
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "gui/UOpenStates.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Player.h"
#include "support/world/World.h"

namespace {

class Road : public testing::TestWithParam<TSize> {};

/// Fills the window with pictures of the road, to be looked at.
std::string NameOf(std::string_view step) {
    return Concat("road-", RenderInfos.ScreenWidth, "-", step);
}

} // namespace

TEST_P(Road, LeadsFromTheMenuThroughATurnToTheEnd) {
    Player p(GetParam());
    p.Screenshot(NameOf("menu"));
    p.Click("GUIMainMenu.btnContinue");
    EXPECT_TRUE(OpenStates.IsInState(stMilitary));

    const int offset = RenderInfos.OffsetX;
    p.Press("Right");
    EXPECT_LT(RenderInfos.OffsetX, offset);
    p.LookAt(Player::Region("Dustmarket"));
    p.Point(Player::Region("Dustmarket"));
    p.Wheel(-3);
    EXPECT_EQ(RenderInfos.Zoom, 100 - 3 * BigDelta);
    EXPECT_EQ(Screen.Mouse.HoveredRegion, Rgn("Dustmarket"));
    p.Screenshot(NameOf("map"));
    p.Press("End");
    EXPECT_EQ(RenderInfos.Zoom, 100);

    const int turn = GameSim->CurrentTurn;
    p.Press("Ctrl+F9");
    p.WaitUntil("the tenth day", [] { return GameSim->Host->Day >= 10; }, 5000);
    p.Screenshot(NameOf("hosting"));
    // Nothing leads into the half-hosted world.
    p.Press("Ctrl+F9");
    p.Press("Esc");
    EXPECT_TRUE(IsHosting());
    EXPECT_FALSE(OpenStates.IsInState(stMainMenu));
    p.WaitUntil("the next turn", [] { return !IsHosting(); }, 5000);
    EXPECT_EQ(GameSim->CurrentTurn, turn + 1);
    p.Wait(5);
    p.Screenshot(NameOf("turn"));

    p.Press("Shift+Page Down");
    p.Close();
    EXPECT_TRUE(OpenStates.IsInState(stYesNoDialog));
    p.Screenshot(NameOf("quit"));
    p.Press("Enter");
    EXPECT_TRUE(p.HasQuit());
    EXPECT_EQ(TFileParser::GetValue(JoinPath(SettingsFolder, "Display.opt"), "BrigthnessLevel"), "-5");
}

INSTANTIATE_TEST_SUITE_P(Sizes, Road, testing::Values(TSize{1024, 768}, TSize{1366, 768}, TSize{1920, 1080}),
                         [](const auto& info) { return Concat("Width", info.param.Width); });
