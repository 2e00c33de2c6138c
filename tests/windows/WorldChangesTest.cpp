// The world is made anew by every hosted turn and every game that is opened, and forces merge. No window may go on
// showing what was there before.
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "foundation/files/UFileNames.h"
#include "gui/UZekInputs.h"
#include "support/screen/AtWar.h"
#include "support/world/World.h"
#include "windows/Windows.h"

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
    GameStates.Show(stGUIMsgDetail, false); // a letter would lie between the mouse and the capital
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

/// What the map tells of these regions, and how each overlay tints all of them.
std::set<std::string> ReadMap(Player& p, std::initializer_list<std::string_view> regions) {
    constexpr int lastOverlay = 20, mouseRests = 30;
    std::set<std::string> shown;
    for (const std::string_view name : regions) {
        p.LookAt(p.Region(name));
        Screen.Tooltip.clear();
        p.Point(p.Region(name));
        p.Wait(mouseRests);
        shown.insert(Screen.Tooltip);
    }
    for (int overlay = 1; overlay <= lastOverlay; ++overlay) {
        Screen.Map.Overlay = overlay;
        p.Wait(2);
        for (const TRegionCmn* region : *GameSim->Regions)
            shown.insert(Concat("overlay ", overlay, " ", region->Name, " ", region->OverlayMark));
    }
    Screen.Map.Overlay = 0;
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

void OpenGame(Commander& p, std::string_view name) {
    p.TakeUp(name);
    p.Wait(60);
}

TEST(WorldChanges, WindowsShowTheNewTurnAndTheOtherGame) {
    std::set<std::string> tutorial;
    {
        Commander fresh({1366, 768}, "", "Lesson1");
        OpenGame(fresh, "Lesson1");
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
    OpenGame(p, "Narrows");
    ExpectSame(afterTurn, ReadWindows(p));

    LookInto(p, "First Army");
    OpenGame(p, "Lesson1");
    ExpectSame(ReadWindows(p), tutorial);
}

TEST(WorldChanges, AFilterOfBuildingsLastsAsLongAsItsGame) {
    Commander p({1366, 768});
    p.Start();
    Screen.Pages.Buildings = 2;
    p.EndTurn();
    EXPECT_EQ(Screen.Pages.Buildings, 2);
    OpenGame(p, "Lesson1");
    EXPECT_EQ(Screen.Pages.Buildings, 0) << "its list would begin with what the last game asked for";
}

/// What the turns have left in memory must not show: a war and its battles, land that changes hands, a rising.
TEST(WorldChanges, AfterTurnsOfWarAllIsAsInTheSameGameOpenedAnew) {
    AtWar p({1366, 768}, "MRV", "AIActivated = 1\r\n",
            {"SelectFaction = CDV", "SelectRegion = $rgnWallpeaks", "ChangeRgnOwner = ALL", "SelectFaction = REB",
             "SelectRegion = $rgnThornshore", "TriggerTribalRevolt = 15"});
    const auto readAll = [&p] {
        std::set<std::string> shown = ReadWindows(p);
        shown.merge(ReadMap(p, {"Wallpeaks", "Redferry", "Thornshore", "Lockspan", "Crownharbour", "Palmreach"}));
        return shown;
    };
    ASSERT_EQ(GameSim->Regions->GetOwner(Rgn("Wallpeaks")), GameSim->PlayerFaction);
    for (int turn = 0; turn < 3; ++turn) {
        readAll();
        p.Send("First Army", "Redferry");
        p.EndTurn();
    }
    p.Wait(60);
    const std::set<std::string> afterTurns = readAll();
    const std::string game = SavedGameText();
    OpenGame(p, "Narrows");
    ExpectSame(afterTurns, readAll());
    EXPECT_TRUE(SavedGameText() == game);
}

TEST(WorldChanges, TheFirstTurnIsAsInTheSameGameOpenedAnew) {
    Commander p({1366, 768});
    p.StartNew(1);
    p.Wait(60);
    const auto readAll = [&p] {
        std::set<std::string> shown = ReadWindows(p);
        for (const TGroup* group : GameSim->PlayerFaction->Groups)
            shown.insert(Concat(group->GetName(), " ", group->GetStrength()));
        for (const TRegionCmn* region : *GameSim->Regions)
            shown.insert(Concat(region->Name, " airfield ", region->AirfieldMark));
        return shown;
    };
    const std::set<std::string> first = readAll();
    OpenGame(p, std::string(ExtractFileName(ExtractFileDir(GameSim->GameFilePath))));
    ExpectSame(first, readAll());
}

TEST(WorldChanges, AnOrderTakenBackCostsNoTrenchesOfTheLastTurn) {
    Commander p({1366, 768});
    p.Start();
    const int before = p.Force("First Army").Entrenchment;
    p.EndTurn();
    p.Wait(60);
    const int dug = p.Force("First Army").Entrenchment, daysLeft = p.Force("First Army").SpecOrderDays;
    ASSERT_GT(daysLeft, 0);
    TGroup& army = p.Send("First Army", "Millbend");
    EXPECT_GT(dug, before);
    EXPECT_TRUE(army.IsMoving());
    p.Press("Delete");
    EXPECT_FALSE(army.IsMoving());
    EXPECT_EQ(army.Entrenchment, dug);
    EXPECT_EQ(army.SpecOrderDays, daysLeft) << "it digs on where it was";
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
    EXPECT_EQ(GetSelGroup()->Count(), 10);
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
