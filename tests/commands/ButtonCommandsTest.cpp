// What the buttons of the panels do, and how they look.
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/forces/UNextForce.h"
#include "commands/game/UPickers.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UPaths.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "support/world/World.h"

namespace {

class ButtonCommands : public World {
protected:
    ButtonCommands() {
        constexpr std::string_view frame = "Bitmap = NothingBitmap.bmp\nx = 0\ny = 0\nz = 95\nCapacity = 0\n";
        std::string panel = Concat("UID = 50010\n", frame);
        int place = 0;
        for (const char* command : {"ScrollLeft", "ScrollRight", "ToFilter2", "ToMainMenu", "ToBattleLog",
                                    "NoSuchCommand", "SwitchMilitary", "SwitchEconomy", "SeeAIFiles"})
            panel += Concat("Btn", ++place, " = b|0|0\n{ButtonDef}\nImage = NothingBitmap.bmp\nUpAction = ", command,
                            "\n{/ButtonDef}\n");
        Folder.Write("FrontEnd/MESSAGES.fte", panel);
        Folder.Write("FrontEnd/MAINMAP.fte", Concat("UID = 50001\n", frame));
        Folder.Write("FrontEnd/FILEPICK.fte", Concat("UID = 50011\n", frame));
        Buttons.Load(Folder.GamePath("FrontEnd"), 1024);
        FrontEnds.Load(Folder.GamePath("FrontEnd"), 1024, 768);

        struct TBattleLog : TGUIWindow {
            TBattleLog() : TGUIWindow("") {}
        };
        Windows.Add(stBattleLog, MakeWindow<TBattleLog>());
        inoUseNewWindowsCW = true;
        GameSim->PlayerFaction = &Nation("CDV");
        GameStates.ToState(stMilitary);
        GameStates.Show(stMainMenu, false);
    }
    ~ButtonCommands() override {
        Screen = {};
        RenderInfos = {};
        OpenStates = {};
        GameStates = {};
        Windows.Destroy();
        FrontEnds.Clear();
        Buttons = {};
        ForgetSlots();
    }

    static int ButtonOf(std::string_view command) {
        return Buttons.GetUIDFromAction(FrontEndUID("MESSAGES"), command, TListButtons::By::UpAction);
    }
    static void Click(std::string_view command) { DispatchEvent(ButtonOf(command)); }
    static bool IsOpen(int state) { return OpenStates.IsInState(state); }
};

} // namespace

TEST_F(ButtonCommands, ArrowsEndWithTheList) {
    TFrontEndDef& panel = *FrontEnds.GetFED("MESSAGES");
    panel.Capacity = 10;
    panel.ItemCount = 11;
    EXPECT_EQ(GetBtnState(ButtonOf("ScrollLeft")), TButtonState::Disabled);
    EXPECT_EQ(GetBtnState(ButtonOf("ScrollRight")), TButtonState::Normal);
    Click("ScrollRight");
    Click("ScrollRight");
    EXPECT_EQ(panel.ScrollPos, 1);
    EXPECT_EQ(GetBtnState(ButtonOf("ScrollRight")), TButtonState::Disabled);
}

TEST_F(ButtonCommands, TheListOfGamesIsMadeAnewWhenThoseOfTheComputerAreAskedFor) {
    ScopedValue folder(SettingsFolder, Folder.GamePath(""));
    OpenStates.Set(stFilePick, true);
    FrontEnds.GetFED("FILEPICK")->SetReturnTarget(NoUID, PickFor::LoadGame);
    Screen.Files.Rows = {{.UID = 1, .Path = "a game"}};
    Click("SeeAIFiles");
    EXPECT_TRUE(Screen.Pages.SeeAIFiles);
    EXPECT_TRUE(Screen.Files.Rows.empty());

    Screen.Pages.SeeAIFiles = false; // as at the next start
    PickFile(PickFor::LoadGame);
    EXPECT_TRUE(Screen.Pages.SeeAIFiles);
}

TEST_F(ButtonCommands, AButtonShowsThatItIsPressedOnlyWhereThePressBegan) {
    const int uid = ButtonOf("ToMainMenu");
    RenderInfos.HoveredUID = uid;
    EXPECT_EQ(GetBtnState(uid), TButtonState::Hovered);
    RenderInfos.LeftDown = true;
    RenderInfos.PressedUID = ButtonOf("ScrollLeft");
    EXPECT_EQ(GetBtnState(uid), TButtonState::Hovered);
    RenderInfos.PressedUID = uid;
    EXPECT_EQ(GetBtnState(uid), TButtonState::Pressed);
    Screen.ActiveWindowUID = 50118;
    EXPECT_EQ(GetBtnState(uid), TButtonState::Disabled);
}

TEST_F(ButtonCommands, TheButtonOfTheOpenMapModeStaysDown) {
    EXPECT_EQ(GetBtnState(ButtonOf("SwitchMilitary")), TButtonState::Pressed);
    EXPECT_EQ(GetBtnState(ButtonOf("SwitchEconomy")), TButtonState::Normal);
    Click("SwitchEconomy");
    EXPECT_EQ(GetBtnState(ButtonOf("SwitchMilitary")), TButtonState::Normal);
    EXPECT_EQ(GetBtnState(ButtonOf("SwitchEconomy")), TButtonState::Pressed);
}

TEST_F(ButtonCommands, AnOverlayIsSwitchedOnAndOff) {
    Click("ToFilter2");
    EXPECT_EQ(Screen.Map.Overlay, 2);
    EXPECT_EQ(GetBtnState(ButtonOf("ToFilter2")), TButtonState::Pressed);
    Click("ToFilter2");
    EXPECT_EQ(Screen.Map.Overlay, 0);
}

TEST_F(ButtonCommands, AMarchThatHasCostAsMuchAsABattleStandsAmongTheNewsOfTheWar) {
    TGameEvents& news = *GameSim->PlayerFaction->Events;
    news.Clear();
    for (const char* hits : {"9", "10", "1,234"})
        news.AddMessage("strAttritionLoss", Rgn("Millbend"), MessageCategory::Movement, {hits, "First Army"});
    EXPECT_THAT(ListMessages(AllMessages), testing::ElementsAre(1, 2, 0));
}

TEST_F(ButtonCommands, AMessageThatIsGoneIsNotOpened) {
    Screen.Messages.ShownMessages = {GameSim->PlayerFaction->Events->Count()};
    DispatchEvent(GetSlotUID(PanelSlot::MessageText, 0));
    EXPECT_EQ(Screen.Selection.Message, nullptr);
}

TEST_F(ButtonCommands, WhileATurnIsHostedOnlyWindowsOfItsBattlesOpen) {
    GameSim->GameLoaded = true;
    GameSim->Host->Hosting = true;
    const std::string before = SavedGameText();
    Screen.Status.Text.clear();
    Click("ToMainMenu");
    EXPECT_FALSE(IsOpen(stMainMenu));
    EndTurn();
    OnSaveGame();
    ContinueGame();
    NextGroupClick();
    EXPECT_EQ(GetSelGroup(), nullptr);
    EXPECT_EQ(SavedGameText(), before);
    EXPECT_TRUE(Screen.Status.Text.empty());
    Click("ToBattleLog");
    EXPECT_TRUE(IsOpen(stBattleLog));
    GameSim->Host->Hosting = false;
}

TEST_F(ButtonCommands, TheNextForceIsOfTheSameKind) {
    TGroup& home = Raise("CDV", Rgn("LowerGulf"), {"Frigates"});
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TGroup& away = Raise("CDV", Rgn("TheNarrows"), {"Frigates"});
    SetSelGroup(&home);
    NextGroupClick();
    EXPECT_EQ(GetSelGroup(), &away);
    PrevGroupClick();
    EXPECT_EQ(GetSelGroup(), &home);
    for (TGroup* fleet : {&home, &away}) fleet->SetSentry(-999);
    EXPECT_FALSE(Nation("CDV").HasMobileGroupOfKind(ForceKind::Naval)) << "sentries wait for no orders";
    EXPECT_TRUE(Nation("CDV").HasMobileGroupOfKind(ForceKind::Land));
    army.DelayedMoveTarget = Rgn("Lockspan");
    EXPECT_FALSE(Nation("CDV").HasMobileGroupOfKind(ForceKind::Land)) << "nor does who goes on with his recruits";
    army.DelayedMoveTarget = NoUID;
    army.GetUnit(0)->SetElementsMarked(true);
    EXPECT_FALSE(Nation("CDV").HasMobileGroupOfKind(ForceKind::Land)) << "nor do recruits in training";

    // A window that has the input keeps the forces waiting, and says so.
    Screen.ActiveWindowUID = FrontEndUID("FILEPICK");
    NextGroupClick();
    EXPECT_EQ(GetSelGroup(), &home);
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strWindowHasInput"));
}

TEST_F(ButtonCommands, AnOrderedStructureThatIsNotBegunGoesAtOnce) {
    TFaction& player = Nation("CDV");
    TStructure& begun = Build("CDV", Rgn("Millbend"), "Depot");
    TStructure& ordered = Build("CDV", Rgn("Millbend"), "Railway");
    ordered.BuildDaysLeft = ordered.GetDef().Cost.Days;
    Screen.Selection.Region = player.Regions->Find(Rgn("Millbend"));

    Screen.Selection.Structure = &ordered;
    ToggleDestroyOrder(ordered);
    EXPECT_EQ(Screen.Selection.Structure, nullptr);
    EXPECT_EQ(Screen.Selection.Region->Structures.Count(), 1);

    begun.Level = begun.GetDef().NoRazeLevel - 1;
    ToggleDestroyOrder(begun);
    EXPECT_TRUE(begun.IsToBeRazed());
    ToggleDestroyOrder(begun);
    EXPECT_FALSE(begun.IsToBeRazed());

    TStructure& another = Build("CDV", Rgn("Millbend"), "Railway");
    another.BuildDaysLeft = another.GetDef().Cost.Days;
    const bool shown = Screen.Pages.Countryside = another.IsInCityScape();
    EXPECT_TRUE(TakeBackStructure(Rgn("Millbend")));
    EXPECT_FALSE(TakeBackStructure(Rgn("Millbend"))) << "the depot is begun";
    EXPECT_EQ(Screen.Pages.Countryside, shown) << "nobody has looked at the other part";
}

TEST_F(ButtonCommands, NoTipComesTwiceBeforeAllWereSeen) {
    const ScopedValue tips(TipTexts, {"rest", "dig in", "build depots", "", "never shown"});
    const auto dice = RandSeed;
    do PickTip(); // those of another test may be left
    while (!Contains(TipTexts, GetTip()));
    std::set<std::string> seen{GetTip()};
    for (int turn = 0; turn < 2; ++turn) {
        PickTip();
        seen.insert(GetTip());
    }
    EXPECT_EQ(seen, (std::set<std::string>{"rest", "dig in", "build depots"}));
    EXPECT_EQ(RandSeed, dice) << "the turn comes out as without them";
}
