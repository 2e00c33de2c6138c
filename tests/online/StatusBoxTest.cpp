// The box that tells the host whose orders are in, and the game around it.
#include "commands/UScreen.h"
#include "commands/program/UMultiplayer.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "gui/UOpenStates.h"
#include "gui/UZekDxComponents.h"
#include "host/UHost.h"
#include "online/Servers.h"
#include "platform/Clock.h"
#include "support/screen/Player.h"
#include "support/world/World.h"

using testing::Contains;
using testing::Not;

namespace {

TEST(StatusBox, ShowsWhoseOrdersAreIn) {
    const ScopedValue mode(MultiplayerMode, true);
    const Servers& server = Servers::Get();
    server.Sql("DELETE FROM zek_ord_list");
    Player p({1024, 768}, server.Settings("MPCheckDelay = 1000"));
    p.Click("GUIMainMenu.btnContinue");
    EXPECT_FALSE(OpenStates.IsInState(stMPStatusWin));
    Nation("CDV").Slots[Slot::MultiplayerSeat] = "Narrows-1";
    Nation("STU").Slots[Slot::MultiplayerSeat] = "Narrows-2";
    ZekSql = std::make_unique<TZekSqlInterface>();
    ASSERT_TRUE(ZekSql->IsConnected());
    p.Press("Esc");
    p.Click("GUIMainMenu.btnContinue");
    p.WaitFor("GUIMultiPStatus");
    const auto light = [&] { return Dataset[662]; };
    EXPECT_EQ(light(), "Light OFF.png");
    EXPECT_THAT(p.Texts("GUIMultiPStatus"), Contains(Nation("STU").GetName()));
    p.Wait(5);
    p.Screenshot("multiplayer-off");

    server.Sql("INSERT INTO zek_ord_list (userkey) VALUES ('Narrows-2')");
    platform::Sleep(1000);
    p.Wait(2);
    EXPECT_EQ(light(), "Light ON.png");
    p.Screenshot("multiplayer-on");

    p.Point("GUIMultiPStatus.Status2");
    p.Wait(30);
    p.Screenshot("multiplayer-hint");

    // Away and back.
    p.Click("GUIMultiPStatus.BtnMove");
    p.Wait(30);
    p.Screenshot("multiplayer-moving");
    p.Wait(80);
    EXPECT_THAT(p.Texts("GUIMultiPStatus"), Not(Contains(Nation("STU").GetName())));
    EXPECT_THAT(p.Texts("GUIMultiPStatus"), Contains("Multiplayer game"));
    p.Screenshot("multiplayer-away");
    p.Click("GUIMultiPStatus.BtnMove");
    p.Wait(110);
    EXPECT_THAT(p.Texts("GUIMultiPStatus"), Contains(Nation("STU").GetName()));

    // Nothing hosts such a game from here.
    const int turn = GameSim->CurrentTurn;
    p.Click("GUITopRight.btn_act_EndTurn");
    p.Press("Ctrl+F9");
    p.Wait(5);
    EXPECT_FALSE(IsHosting());
    EXPECT_EQ(GameSim->CurrentTurn, turn);

    // Without the server it goes on, and its orders are saved.
    ExpectLog("TZekSqlInterface Error ");
    server.Sql("KILL USER game");
    platform::Sleep(1000);
    p.Wait(2);
    EXPECT_EQ(light(), "Light OFF.png");
    EXPECT_EQ(CountLogged("TZekSqlInterface Error "), 1);
    p.Click("GUITopRight.btn_act_SaveTurn");
    EXPECT_TRUE(THost::HasOrders(*GameSim->PlayerFaction));

    // A game for one begun afterwards is like any other.
    p.Press("Esc");
    EXPECT_FALSE(OpenStates.IsInState(stMPStatusWin));
    p.Click("GUIMainMenu.btnNewGame");
    p.Wait(2);
    p.Click("GUINewScen.btnFile3");
    p.Wait(2);
    p.Click("GUINewScen.btnSide1");
    p.Wait(2);
    p.Click("GUINewScen.btnGO");
    p.WaitUntil("the map", [] { return OpenStates.IsInSubState(); });
    EXPECT_FALSE(GameSim->MultiplayerGame);
    EXPECT_FALSE(OpenStates.IsInState(stMPStatusWin));
    EXPECT_THAT(GameSim->GameFilePath, testing::StartsWith(SavesFolder + "\\"));
    p.Wait(60);
    p.Press("Ctrl+F9");
    p.WaitUntil("the host", [] { return IsHosting(); });
}

} // namespace
