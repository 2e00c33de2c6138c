// The world is made anew by every hosted turn and every game that is opened, and forces merge. No window may go on
// showing what was there before.
#include "commands/USelection.h"
#include "gui/UZekInputs.h"
#include "support/screen/Commander.h"
#include "windows/UGameStates.h"
#include "windows/UWindowRegistry.h"

namespace {

/// Of the menus, about the moment and not the game, or for something that is selected. A game that is loaded tells anew
/// of its messages.
constexpr int LeftOut[] = {stMainMenu,       stGUINewScen,    stGUILoadGame,    stGUIMenuOptions, stGUILoadReplay,
                           stGUICredits,     stGUIQuitDialog, stGUINameNewGame, stGUIRenameGame,  stGUIChangeUserPath,
                           stGUITooltip,     stGUIStatusMsg,  stProgress,       stCrisisPlan,     stCrisisReport,
                           stGUIAllyRequest, stScoreWin,      stGUICombiUnits,  stGUIMsgBar,      stGUIMsgCat,
                           stGUIMsgIcons,    stGUIStackPanel};

std::string Describe(const TZekDxComponent& widget) {
    std::string text = Concat(widget.Name, ": ");
    if (const auto* label = dynamic_cast<const TZekLabel*>(&widget)) text += label->GetCaption();
    if (const auto* image = dynamic_cast<const TZekImage*>(&widget)) text += image->GetImage();
    if (const auto* button = dynamic_cast<const TZekGraphicButton*>(&widget))
        text += Concat(button->GetDefaultImage(), " ", button->GetCaption());
    return Concat(text, " | ", widget.Hint);
}

bool IsBlankOrBlinks(const TZekDxComponent& widget) {
    const auto* image = dynamic_cast<const TZekImage*>(&widget);
    return image && (image->GetImage() == NoPicture || widget.Name.ends_with("imgCaret"));
}

/// All that the windows show, one after the other, while the mouse points at the capital.
std::set<std::string> ReadWindows(Player& p) {
    std::set<std::string> shown;
    p.LookAt(p.Region("Crownharbour"));
    p.Point(p.Region("Crownharbour"));
    for (const TWindowRow& row : GetWindowRows()) {
        const TGUIWindow* window = Windows.Find(row.State);
        if (!window || !window->GetRoot() || Contains(LeftOut, row.State)) continue;
        const bool wasOpen = GameStates.IsInState(row.State);
        GameStates.Show(row.State, true);
        p.Wait(2);
        for (const TZekDxComponent* widget : window->GetRoot()->GetWidgets())
            if (widget->Visible && !IsBlankOrBlinks(*widget) && OpenStates.IsInState(row.State))
                shown.insert(Describe(*widget));
        if (!wasOpen) GameStates.Show(row.State, false);
        p.Wait(1);
    }
    return shown;
}

void ExpectSame(const std::set<std::string>& shown, const std::set<std::string>& expected) {
    Lines old, missing;
    std::ranges::set_difference(shown, expected, std::back_inserter(old));
    std::ranges::set_difference(expected, shown, std::back_inserter(missing));
    EXPECT_THAT(old, testing::IsEmpty());
    EXPECT_THAT(missing, testing::IsEmpty());
}

/// Its card shows a part of the force.
void LookInto(Commander& p, std::string_view force) {
    p.Select(force);
    p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
    p.Wait(2);
    ASSERT_TRUE(Screen.Selection.DetailElement);
}

TEST(WorldChanges, WindowsShowTheNewTurnAndTheOtherGame) {
    const auto open = [](Commander& p, const char* game) {
        p.TakeUp(game);
        p.Wait(60);
    };
    std::set<std::string> tutorial;
    {
        Commander fresh({1366, 768}, "", "Tutorial");
        open(fresh, "Tutorial");
        tutorial = ReadWindows(fresh);
    }
    Commander p({1366, 768});
    p.Start();
    ReadWindows(p);
    LookInto(p, "First Army");
    const int turn = GameSim->CurrentTurn;
    p.Click("GUITopRight.btn_act_EndTurn");
    p.WaitForNextTurn(turn);
    p.Wait(60);
    EXPECT_FALSE(OpenStates.IsInState(stModelDetail));
    const std::set<std::string> afterTurn = ReadWindows(p);
    open(p, "Narrows");
    ExpectSame(afterTurn, ReadWindows(p));

    LookInto(p, "First Army");
    open(p, "Tutorial");
    ExpectSame(ReadWindows(p), tutorial);
}

TEST(WorldChanges, WindowsForgetAForceThatHasJoinedAnother) {
    Commander p({1366, 768});
    p.Start();
    p.Select("Royal Air Park");
    const int gone = GetSelGroup()->UID;
    LookInto(p, "Royal Air Park");
    p.Press("Escape");
    p.Drag(p.Group("Royal Air Park"), "GUIStackPanel.btnTab0");
    p.Wait(3);
    ASSERT_EQ(GameSim->PlayerFaction->GetGroupByUID(gone), nullptr);
    EXPECT_EQ(GetSelGroup()->GetName(), "Royal Army");
    EXPECT_EQ(GetSelGroup()->Count(), 9);
    for (const std::string& text : ReadWindows(p))
        EXPECT_THAT(text, testing::Not(testing::HasSubstr("Royal Air Park")));
}

TEST(WorldChanges, AnArmyForgetsTheCorpsThatHasJoinedItsOwnBrigade) {
    Commander p({1366, 768});
    p.Start();
    p.Select("First Army");
    const int corps = GetSelGroup()->UID;
    p.Click("GUIStackPanel.btnUnit2");
    p.Click("GUIStackPanel.btnStackSplit");
    const int brigade = GetSelGroup()->UID, unit = GetSelGroup()->GetUnit(0)->UID;
    ASSERT_NE(brigade, corps);
    const TRegion& view = *GetSelGroup()->pStartRegion();
    const auto tab = std::ranges::find(view.Groups, brigade, &TGroup::UID) - view.Groups.begin();
    p.Select("First Army");
    p.Drag(p.Group("First Army"), Concat("GUIStackPanel.btnTab", tab));
    p.Wait(3);
    ASSERT_EQ(GameSim->PlayerFaction->GetGroupByUID(corps), nullptr);
    EXPECT_EQ(GetSelGroup()->UID, brigade);
    EXPECT_EQ(GetSelGroup()->Count(), 5);
    UnSelectGameElt();
    p.Wait(3);
    p.Click("GUIArmyOutliner.btCorps0101");
    EXPECT_TRUE(GetSelGroup()->IsHQStack());
    ReadWindows(p);
    p.EndTurn();
    EXPECT_EQ(Need(GameSim->PlayerFaction->GetUnitByUID(unit), "the brigade").GetParentGroup()->Count(), 5);
}

} // namespace
