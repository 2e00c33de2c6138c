// The classic list of messages, where the game has no windows for them.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "factions/messages/UGameEvent.h"
#include "gui/UFrontEnd.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

const TThing& GetPanel(Commander& p) {
    return *p.GetThings().FindByUID(FrontEndUID("MESSAGES"), TListThings::Seek::All);
}

void ClickCategory(Commander& p, int category) {
    const TThing& panel = GetPanel(p);
    const auto button =
        std::ranges::find(panel.Slaves, GetSlotUID(PanelSlot::MessageFilter, category), &TSlaveThing::UID);
    ASSERT_NE(button, panel.Slaves.end());
    p.Click(TPoint{panel.X + button->X + 15, panel.Y + button->Y + 15});
    p.Wait(2);
}

} // namespace

TEST(MessageList, FiltersScrollsAndLeadsToTheRegion) {
    Commander p({1024, 768}, "inoUseNewMsgWindows = 0\r\n");
    p.Start();
    constexpr int war = 1;
    ClickCategory(p, war);
    EXPECT_THAT(p.Texts("MESSAGES"), testing::Contains(testing::HasSubstr("War: nothing new")));
    ClickCategory(p, war);
    p.EndTurn();
    p.Wait(5);
    const std::vector<int>& shown = Screen.Messages.ShownMessages;
    const std::size_t all = shown.size();
    ASSERT_GT(all, 7U);
    p.Click("MESSAGES.ScrollRight");
    p.Wait(2);
    EXPECT_EQ(FrontEnds.GetFED("MESSAGES")->ScrollPos, 1);

    ClickCategory(p, 0);
    EXPECT_LT(shown.size(), all);

    int row = 0;
    const auto messageAt = [&](int index) { return GameSim->PlayerFaction->Events->Get(shown[index]); };
    while (row + 1 < int(shown.size()) && messageAt(row)->GetRegionX() < 0) ++row;
    p.Click(Player::Target("a message", GetSlotUID(PanelSlot::MessageRow, row)));
    p.Wait(3);
    EXPECT_EQ(Screen.Selection.Message, messageAt(row));
}
