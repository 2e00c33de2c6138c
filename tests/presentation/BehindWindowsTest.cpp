// What is left of the map's panels and of a page while a window lies over them.
#include "commands/states/UGameStates.h"
#include "drawing/UThing.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekMainForm.h"
#include "support/screen/Commander.h"
#include "windows/messages/UGUIMultiChoiceWin.h"

namespace {

bool IsPanelShown(const Player& p, std::string_view name) {
    for (const auto& thing : p.GetThings())
        if (const auto* panel = dynamic_cast<const TFrontEndElt*>(thing.get()); panel && panel->Name == name)
            return panel->Picture != NoPicture;
    return false;
}

/// The levels of the sheets that darken the map or a page.
std::vector<int> ListShades(const Player& p) {
    std::vector<int> levels;
    for (const auto& thing : p.GetThings()) {
        if (thing->Level < Level::FirstOnScreen) continue;
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* box = std::get_if<TDrawRectangle>(&slave.Drawing); box && box->Width > 900)
                levels.push_back(thing->Level);
    }
    return levels;
}

} // namespace

TEST(BehindWindows, NoPanelLooksOutWhereAPageTakesTheScreen) {
    Player p({1024, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_TRUE(IsPanelShown(p, "MINIMAP"));
    EXPECT_FALSE(p.FindPicture("_Short.png"));
    p.Press("1");
    p.Wait(2);
    EXPECT_TRUE(p.FindText("Military control"));
    p.Press("F3");
    p.WaitFor("GUINationalSum");
    EXPECT_FALSE(p.FindText("Military control")) << "the key of the map's colours";
    EXPECT_FALSE(IsPanelShown(p, "MINIMAP"));
    EXPECT_TRUE(p.FindPicture("_Short.png")) << "the banner ends above the window";
    EXPECT_EQ(ListShades(p), std::vector{Level::FirstOnScreen}) << "the map lies in the dark, and no page does";
    OpenStates.Set(stLandTradeBox, true);
    p.Wait(2);
    EXPECT_EQ(std::ranges::count(ListShades(p), Level::FirstOnScreen), 1) << "two windows make it no darker";
    OpenStates.Set(stLandTradeBox, false);
    p.Press("F3");
    p.Wait(2);
    EXPECT_TRUE(IsPanelShown(p, "MINIMAP"));
    EXPECT_TRUE(ListShades(p).empty());
    ASSERT_TRUE(p.FindText("Prairie"));

    GameStates.Show(stAssetsBalance, true);
    p.WaitFor("GUIAssetsBalance");
    EXPECT_FALSE(IsPanelShown(p, "MINIMAP")) << "it would be cut in half";
    EXPECT_FALSE(p.FindText("Prairie")) << "nor does what stands on it stay behind";
}

TEST(BehindWindows, WhatStandsOnTheBarOfMessagesGoesWithIt) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_TRUE(p.FindText("To read"));
    p.Press("F3");
    p.WaitFor("GUINationalSum");
    EXPECT_FALSE(p.FindText("To read"));
}

TEST(BehindWindows, AQuestionWithThreeAnswersLeavesTheBarsAndTheSmallMapInSight) {
    for (const TSize& size : {TSize{1024, 768}, TSize{1280, 720}}) {
        SCOPED_TRACE(size.Width);
        Commander p(size);
        p.Start();
        constexpr int government = 5031;
        Window<TGUIMultiChoiceWin>->Open(government, "Press");
        p.WaitFor("GUIMultiChoiceWin.btnChoice3");
        for (const char* text : {"End turn", "Rail", "Prairie", "To read"}) EXPECT_TRUE(p.FindText(text)) << text;
        EXPECT_TRUE(IsPanelShown(p, "MINIMAP"));
    }
}

TEST(BehindWindows, ALessonThatGrewWithTheScreenGoesWithAllItsWords) {
    Commander p({1920, 1080}, "", "Lesson1", ClassicPanels);
    p.Start();
    ASSERT_TRUE(p.FindText("Here you learn"));
    p.Press("F1");
    p.WaitFor("LEDGER");
    EXPECT_FALSE(p.FindText("Here you learn"));
}

TEST(BehindWindows, ACardThatHasGrownGoesWithAllItsWords) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    const Player::Target division{"a division", p.Select("First Army").GetUnit(1)->UID};
    p.Wait(3);
    p.Click(division);
    p.Wait(2);
    EXPECT_TRUE(p.FindText("3 - 1 - 2")) << "its general's ratings";
    p.Click(division, Player::Button::Right);
    p.Wait(3);
    EXPECT_TRUE(GameStates.IsInState(stModelDetail));
    EXPECT_FALSE(p.FindText("3 - 1 - 2"));
}

TEST(BehindWindows, HintsOfTheMapLeaveLettersFreeAndStayAwayFromADarkMap) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    p.Click("GUIMsgIcons.btnMsg1");
    p.Wait(20);
    ASSERT_TRUE(p.FindText("Next")) << "the task is a page beside its arrow";
    const auto placeOf = [](const char* window) { return Widgets.Get<TZekMainForm>(window)->GetPlaceOnScreen(); };
    const TRect letter = placeOf("GUITutorWin");
    p.Point(TPoint{letter.Left - 20, letter.Top + 60});
    p.Wait(60);
    ASSERT_TRUE(p.IsDrawn("GUITooltip"));
    constexpr int shadow = 12;
    EXPECT_LE(placeOf("GUITooltip").Right, letter.Left + shadow);

    p.Press("F3");
    p.WaitFor("GUINationalSum");
    p.Point(TPoint{placeOf("GUINationalSum").Right + 30, 500});
    p.Wait(60);
    EXPECT_EQ(FrontEnds.HoveredFrontEnd, FrontEndUID("MAINMAP"));
    EXPECT_FALSE(p.IsDrawn("GUITooltip"));
}
