// The console: typed into in the real program, and its commands in a little world.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UScriptEngine.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "shell/UConsole.h"
#include "support/screen/Player.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

namespace {

class Console : public World {
protected:
    ~Console() override { Screen = {}; }

    const std::string& Run(std::string_view line) {
        EXPECT_TRUE(Commands.ExecuteCommand(line)) << line;
        return Commands.GetCaption();
    }

    TConsole Commands;
};

} // namespace

TEST_F(Console, ReadsItsCommands) {
    const ScopedValue debugging(FullDebug, true);
    for (const auto& [line, caption] : std::initializer_list<std::pair<const char*, const char*>>{
             {"rgncoo7", "Editing Region Coordinate 7(Use 2-4-6-8 on NUMPAD)"},
             {"RGNCOOX", "Editing Region Coordinate 0(Use 2-4-6-8 on NUMPAD)"},
             {"rgncoo12", "Editing Region Coordinate 12(Use 2-4-6-8 on NUMPAD)"},
             {"stop rgncoo1", "Console"},
             {"aiflush on", "Set AI Flush on Calc to ON"},
             {"AIFLUSH OFF", "Set AI Flush on Calc to OFF"},
             {"noretreat 3", "No Retreat before Round 4"},
             {"tech 0", "No Retreat before Round 4"},
             {"ForceEvent The Harbor Burns", "Forcing THE HARBOR BURNS Num Forced: 1"},
             {"switchfaction mrv", "Switching next turn to faction Empire of Mervanth"}})
        EXPECT_EQ(Run(line), caption);
    EXPECT_EQ(GameSim->NoRetreatRound, 3);
    EXPECT_EQ(Screen.Console.Edits, TConsoleSwitches::Edit::Nothing);
    EXPECT_FALSE(Commands.ExecuteCommand("make tea"));
}

TEST_F(Console, WhatItAskedForComesWithTheNextTurn) {
    rulExploration = RuleMode::Simple;
    Run("switchfaction MRV");
    Run(Concat("diploadd CDV STU ", Id("dplAlliance")));
    EXPECT_EQ(GameSim->PlayerFaction, &Nation("CDV"));
    Commands.ApplyRequests();
    EXPECT_EQ(GameSim->PlayerFaction, &Nation("MRV"));
    EXPECT_TRUE(GameSim->DiploObjects->FetchDiploObjectUniDir(Nation("CDV"), Nation("STU"), Id("dplAlliance")));
    Commands.ApplyRequests();
    EXPECT_EQ(GameSim->PlayerFaction, &Nation("MRV"));
}

TEST(ConsoleOnScreen, IsOpenedByItsKeyAndTakesAllOthers) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.Press("`");
    ASSERT_TRUE(Screen.Console.Open);
    p.Type("make tea");
    p.Press("Enter");
    p.Type("?");
    p.Press("Enter");
    p.Screenshot("console");
    p.Type("ForceEvent ");
    EXPECT_EQ(Screen.Map.Overlay, 0);
    p.Press("`");
    EXPECT_FALSE(Screen.Console.Open);
}

TEST(ConsoleOnScreen, TheDateChangesWithTheNextTurnAndSoDoesThePlayer) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.Press("`");
    p.ExpectBox("There is no script", DialogButton::Ok);
    for (const char* line :
         {"SpeedHosting 1", "ForceDateTo 1001/06/01", "SwitchFaction STU", "GenerateScen nothing.ini"}) {
        p.Type(line);
        p.Press("Enter");
    }
    p.Press("`");
    for (const int turn : {7, 8}) {
        p.Press("Ctrl+F9");
        p.WaitUntil("the next turn", [=] { return GameSim->CurrentTurn == turn && !IsHosting(); });
        EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    }
}

TEST(ConsoleOnScreen, AScenarioWithoutScenNameIsNotSaved) {
    AllowLog("Unable to save");
    Player p({1366, 768}, "", [](TGameFiles& game) {
        game.Write("Scripts/Draft.ini",
                   "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nCreateFaction = CDV\nEndEvent\n");
    });
    p.Click("GUIMainMenu.btnContinue");
    const std::string campaign = JoinPath(ScensFolder, "Narrows.scn"), bytes = ReadFileBytes(campaign).value();
    p.Press("`");
    p.Type("GenerateScen draft.ini");
    p.Press("Enter");
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strScenarioHasNoName"));
    EXPECT_TRUE(ReadFileBytes(campaign) == bytes);
    GameSim->GameFileKind = GameFile::Turn; // as the list of saved games leaves it
    EXPECT_FALSE(GameSim->OnSaveGame());
}

TEST(ConsoleOnScreen, AScriptThatLeavesNoNationLeadsToTheMenu) {
    AllowLog("Errors found in script");
    AllowLog("Unable to save");
    Player p({1366, 768}, "", [](TGameFiles& game) {
        game.Write("Scripts/Slip.ini",
                   "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nCreateFaction = XYZ\nEndEvent\n");
    });
    for (const auto& [script, reason] :
         {std::pair("slip.ini", "Error(s) Found: 1"), {"scriptbatch.ini", "it has no ScenName"}}) {
        p.Click("GUIMainMenu.btnContinue");
        p.Press("`");
        p.Type(Concat("GenerateScen ", script));
        p.Press("Enter");
        p.Press("`");
        p.Press("F1"); // on the map, the list of forces
        p.Wait(2);
        EXPECT_TRUE(GameStates.IsMainMenuOnly()) << script;
        EXPECT_THAT(Screen.Status.Text, testing::HasSubstr(reason));
    }
}

TEST(ConsoleOnScreen, AutomaticTurnsAreHaltedWhileOneIsHosted) {
    Player p({1366, 768}, "FullDebug = 1");
    p.Click("GUIMainMenu.btnContinue");
    p.Press("`");
    p.Type("AutoTurn 9");
    p.Press("Enter");
    p.WaitUntil("the days", [] { return GameSim->Host->Day > 2; });
    p.Press("Escape");
    EXPECT_EQ(aiAutoTurnCount, 0);
}

TEST(ConsoleOnScreen, AnAutomaticTurnHidesNothingAndAfterItThePlayerCommandsAgain) {
    Player p({1366, 768}, "FullDebug = 1");
    p.Click("GUIMainMenu.btnContinue");
    p.Press("`");
    p.Type("AutoTurn 1");
    p.Press("Enter");
    p.Press("`");
    p.WaitUntil("the days", [] { return GameSim->Host->Day > 2; });
    EXPECT_TRUE(GameSim->SeeAll);
    p.WaitUntil("the next turn", [] { return GameSim->CurrentTurn > GameSim->StartTurn && !IsHosting(); });
    p.Wait(2);
    EXPECT_FALSE(AllAI || GameSim->SeeAll);
}

TEST(ConsoleOnScreen, TheMapStaysWhileItsPlacesAreDragged) {
    Player p({1366, 768}, "FullDebug = 1");
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(p.Region("Lockspan"));
    const auto dragMap = [&] {
        const int before = RenderInfos.OffsetX;
        p.Drag(TPoint{800, 400}, TPoint{700, 400});
        return RenderInfos.OffsetX != before;
    };
    for (const auto& [command, moves] : {std::pair("regionsprite", false), {"dyngx", true}, {"stop", true}}) {
        p.Press("`");
        p.Type(command);
        p.Press("Enter");
        p.Press("`");
        p.Wait(2);
        p.Screenshot(Concat("console-", command));
        EXPECT_EQ(dragMap(), moves) << command;
    }
}
