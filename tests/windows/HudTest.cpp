// The bars, messages and panels round the map, played in the real program, and what the host makes of the orders.
#include "commands/USelection.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "support/screen/Player.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

template <class Widget>
Widget& Get(const std::string& name) {
    return Need(Widgets.Get<Widget>(name), name.c_str());
}

std::string TextOf(const std::string& label) {
    return Get<TZekLabel>(label).GetCaption();
}

struct TRuler : Player {
    using Player::Player;

    void Start() {
        Click("GUIMainMenu.btnContinue");
        Wait(60);
    }
    void EndTurn() {
        const int turn = GameSim->CurrentTurn;
        Click("GUITopRight.btn_act_EndTurn");
        WaitUntil("the next turn", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
        Wait(5);
    }
};

TEST(Hud, BarsTellOfTheNationTheTurnAndTheMap) {
    AllowLog("Not built: TMediaLibrarian"); // the music
    TRuler p({1024, 768});
    p.Start();
    const TFaction& player = *GameSim->PlayerFaction;
    EXPECT_EQ(TextOf("GUITopLeft.lb_Money"), std::to_string(player.GetMoney()));
    EXPECT_EQ(TextOf("GUITopRight.lb_Date"), "1001, January");

    p.Click("GUITopLeft.btn_Flag");
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn(p.Region("Crownharbour")));
    p.Point(p.Region("Crownharbour"));
    p.Wait(2);
    EXPECT_NE(TextOf("GUIBottomLeft.lb_region_Supply"), "0");

    p.Click("GUIBottomLeft.btn_FilterMenu");
    p.Click("GUIBottomLeft.btn_Filter3");
    EXPECT_EQ(Screen.Map.Overlay, 3);
    p.Press("5");
    p.Wait(2);
    EXPECT_TRUE(Get<TZekGraphicButton>("GUIBottomLeft.btn_Filter5").Checked);
    p.Click("GUIBottomLeft.btn_Filter0");
    EXPECT_EQ(Screen.Map.Overlay, 0);

    p.EndTurn();
    EXPECT_THAT(Get<TZekGraphicButton>("GUITopLeft.btn_Money").Hint, HasSubstr("Upkeep of forces"));
    EXPECT_EQ(TextOf("GUITopRight.lb_Date"), "1001, February");
}

TEST(Hud, MessagesAreListedAndRead) {
    AllowLog("Not built: TMediaLibrarian"); // the music
    TRuler p({1366, 768});
    p.Start();
    p.EndTurn();
    p.EndTurn();
    ASSERT_TRUE(GameStates.IsInState(stGUIMsgBar));
    p.Click("GUIMsgBar.btnMsgCat1");
    EXPECT_EQ(TextOf("GUIMsgCat.lbTitle"), "Events");
    EXPECT_FALSE(GameStates.IsInState(stGUIMsgBar)) << "the list has taken its place";
    p.Click("GUIMsgCat.btnMsgCat1");
    EXPECT_EQ(CountOf(Screen.Messages.ShownMessages), GameSim->PlayerFaction->Events->Count());

    p.Click("GUIMsgIcons.btnMsg1");
    EXPECT_EQ(TextOf("GUIMsgDetail.lbTitle"), "Outrage at Redferry");
    p.Click("GUIMsgDetail.btnClose");
    p.Click("GUIMsgIcons.btnMsg1");
    ASSERT_NE(GetSelGroup(), nullptr) << "all is read, so the icon leads to those without orders";
    EXPECT_FALSE(GetSelGroup()->IsNaval());
}

} // namespace
