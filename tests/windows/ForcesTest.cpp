// Commanding forces in their panel, in the real program, and what the host makes of the orders.
#include "commands/USelection.h"
#include "commands/USpecialOrders.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Player.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

using testing::HasSubstr;

namespace {

template <class Widget>
Widget& Get(const std::string& name) {
    return Need(Widgets.Get<Widget>(name), name.c_str());
}

std::string TextOf(const std::string& label) {
    return Get<TZekLabel>(label).GetCaption();
}

/// The button of a special order, on the page that is shown.
std::string ButtonOf(int order) {
    for (int place = 0;; ++place) {
        const std::string name = Concat("GUIStackPanel.btnOrder", place);
        const auto& button = Get<TZekGraphicButton>(name);
        if (button.GetDefaultImage().starts_with(Concat("SO", order, "_"))) return name;
    }
}

struct TCommander : Player {
    using Player::Player;

    /// On the map, with no news before it.
    void Start() {
        Click("GUIMainMenu.btnContinue");
        Wait(60);
    }
    void Select(std::string_view name) {
        LookAt(Group(name));
        Click(Group(name));
        ASSERT_EQ(GetSelGroup()->GetName(), name);
    }
    void EndTurn() {
        Press("Ctrl+F9");
        const int turn = GameSim->CurrentTurn;
        WaitUntil("the next turn", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
    }
};

TEST(Forces, ThePanelShowsAForceAndItsNeighbours) {
    TCommander p({1024, 768});
    p.Start();
    p.Select("Royal Army");
    EXPECT_THAT(TextOf("GUIStackPanel.lbArmyTitle"), HasSubstr("(6 units, power"));
    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit1"), "King's Own Guar.");
    EXPECT_THAT(Get<TZekGraphicButton>("GUIStackPanel.btnUnit1").Hint, HasSubstr("@3 elements (Guard Brigade)"));
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStackPanel.btnGaugeA1").GetDefaultImage(), "Unit_Gauge_5.png");
    EXPECT_EQ(Get<TZekImage>("GUIStackPanel.imgAbies01_0").GetImage(), "Ability_Elite.png");
    p.Screenshot("forces-1024");

    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit4"), "") << "there is room for four";
    p.Click("GUIStackPanel.btnArrowRight");
    p.Click("GUIStackPanel.btnArrowRight");
    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit3"), "4. Supply Train");
    EXPECT_THROW(p.Click("GUIStackPanel.btnArrowRight"), std::exception) << "it was the last";

    p.Click("GUIStackPanel.btnTab1");
    EXPECT_EQ(GetSelGroup()->GetName(), "Royal Air Park");
    // The key goes to those that cannot move.
    for (int presses = 0; GetSelGroup()->GetName() != "City Watch" && presses < 9; ++presses) p.Press("W");
    EXPECT_EQ(Get<TZekImage>("GUIStackPanel.imgLock0").GetImage(), "Fixed_Band.png");
    EXPECT_THAT(Get<TZekImage>("GUIStackPanel.imgLock0").Hint, HasSubstr("held in place"));
    p.Click("GUIStackPanel.btnDbleArrowRight");
    const std::string next = GetSelGroup()->GetName();
    EXPECT_NE(next, "City Watch");
    p.Click("GUIStackPanel.btnSentry");
    p.Click("GUIStackPanel.btnDbleArrowRight");
    p.Click("GUIStackPanel.btnDbleArrowLeft");
    EXPECT_NE(GetSelGroup()->GetName(), next) << "a sentry is passed over";
}

TEST(Forces, OrdersAreGivenTakenBackAndCarriedOut) {
    AllowLog("Not built: TMediaLibrarian"); // the music
    TCommander p({1920, 1080}, "inoFlatUI = 1");
    p.Start();
    p.Select("Royal Army");
    const int army = GetSelGroup()->UID;
    const auto group = [&] { return GameSim->PlayerFaction->GetGroupByUID(army); };

    p.Click("GUIStackPanel.btnStackActionCbt");
    p.Click(ButtonOf(SpecialOrder::ForcedMarch));
    EXPECT_TRUE(group()->HasSpecOrder(SpecialOrder::ForcedMarch));
    p.Screenshot("forces-1920-orders");
    p.Click(ButtonOf(SpecialOrder::ForcedMarch));
    EXPECT_FALSE(group()->HasSpecOrder(SpecialOrder::ForcedMarch));
    const auto& ambush = Get<TZekGraphicButton>(ButtonOf(SpecialOrder::Ambush));
    EXPECT_TRUE(ambush.IsShownDisabled());
    EXPECT_THAT(ambush.Hint, HasSubstr(strSpecAmbushNo));

    p.Click("GUIStackPanel.btnStackActionOrg");
    p.Click("GUIStackPanel.btnStackActionBld");
    p.Click(ButtonOf(SpecialOrder::DestroyRail));
    EXPECT_TRUE(group()->HasSpecOrder(SpecialOrder::DestroyRail));
    p.Click(ButtonOf(SpecialOrder::DestroyRail));
    EXPECT_FALSE(group()->HasSpecOrder(SpecialOrder::DestroyRail));
    p.Click(ButtonOf(SpecialOrder::DestroyRail));
    p.Click("GUIStackPanel.btnStackActionBld");
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStackPanel.btnOrder11").GetDefaultImage(), NoPicture) << "the page is closed";

    p.Click("GUIStackPanel.btnSubPosture1");
    p.Click("GUIStackPanel.btnSubROE0");
    EXPECT_EQ(group()->Posture, Posture::Offensive);
    const int region = group()->StartSubSpace;
    ASSERT_TRUE(GameSim->Regions->GetItem(region).HasRailway());
    p.EndTurn();
    EXPECT_EQ(group()->Posture, Posture::Offensive);
    EXPECT_EQ(group()->GetROE(), Engagement::AllOut);
    EXPECT_FALSE(GameSim->Regions->GetItem(region).HasRailway()) << "the army has torn it up";
}

} // namespace
