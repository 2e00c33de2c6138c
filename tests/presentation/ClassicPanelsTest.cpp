// The classic interface: the same game, played on panels.
#include "commands/UButtonCommands.h"
#include "commands/UDialogs.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/USpecialOrders.h"
#include "drawing/UThing.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

namespace {

TGameEvent* FindBattle() {
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (message->SubType >= MessageType::BattleWon && message->SubType <= MessageType::BattleDraw) return message;
    return nullptr;
}

TEST(ClassicPanels, TheTutorialIsWonOnThem) {
    Commander p({1024, 768}, "", "Tutorial", ClassicPanels);
    p.Start();
    const auto closeLesson = [&] {
        if (p.IsDrawn("TUTORWIN.CancelAction")) p.Click("TUTORWIN.CancelAction");
    };
    EXPECT_THAT(p.Texts("TUTORWIN"), testing::Contains("Your kingdom"));
    for (int turn = 0; turn < 6 && !FindBattle(); ++turn) {
        p.Wait(5);
        closeLesson();
        p.Send("Army of the River", turn == 0 ? "Lockspan" : "Redferry");
        p.Press("A");
        p.EndTurn();
    }
    TGameEvent& message = Need(FindBattle(), "a battle");
    p.Wait(5);
    EXPECT_THAT(p.Texts("SCOREWIN"), testing::Contains("Victory"));
    p.Screenshot("classic-score");
    p.Click("SCOREWIN.CancelAction");

    OpenMessage(message);
    p.WaitFor("BATTLEREPORT.CancelAction");
    p.Wait(3);
    p.Screenshot("classic-battle");
    EXPECT_THAT(p.Texts("BATTLEREPORT"), testing::Contains("Marshal Edric Thornevale"));
    p.Click("BATTLEREPORT.CancelAction");
    EXPECT_FALSE(GameStates.IsInState(stBattleReport));
}

TEST(ClassicPanels, AForceIsOrderedByItsButtons) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    TGroup& army = p.Select("Royal Army");
    const auto click = [&](PanelSlot slot, int index) {
        const TSlaveThing* button = p.GetThings().FindSlaveByUID(GetSlotUID(slot, index));
        ASSERT_TRUE(button) << int(slot) << " " << index;
        DispatchEvent(button->UID);
        p.Wait(2);
    };
    p.Wait(3);
    click(PanelSlot::StackPosture, int(PostureButton::Passive));
    EXPECT_EQ(army.Posture, Posture::Passive);
    click(PanelSlot::StackPosture, int(PostureButton::Defensive));
    click(PanelSlot::SpecialOrder, SpecialOrder::ForcedMarch);
    EXPECT_TRUE(army.HasSpecOrder(SpecialOrder::ForcedMarch));
    click(PanelSlot::SpecialOrderPage, 1);
    EXPECT_FALSE(p.GetThings().FindSlaveByUID(GetSlotUID(PanelSlot::SpecialOrder, SpecialOrder::ForcedMarch)));
    EXPECT_TRUE(p.GetThings().FindSlaveByUID(GetSlotUID(PanelSlot::SpecialOrder, SpecialOrder::CombineUnits)));

    // The list of units leads to the one that is clicked.
    p.Press("F1");
    p.Press("F1");
    p.Wait(2);
    TGroup& fleet = p.Force("Home Fleet");
    click(PanelSlot::UnitFilterButton, 20); // heavy ships
    DispatchEvent(fleet.GetUnit(0)->UID);
    EXPECT_FALSE(GameStates.IsInState(stLedger));
    EXPECT_EQ(GetSelGroup(), &fleet);
}

} // namespace
