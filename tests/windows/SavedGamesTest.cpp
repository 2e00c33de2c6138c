// What becomes of a saved game that the player renames, restores, copies and deletes, from the menus to the next turn.
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/clicks/UDialogs.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UTurnCommands.h"
#include "commands/game/UUnsavedOrders.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UDates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameFile.h"
#include "gui/UZekInputs.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

using testing::HasSubstr;

namespace {

std::string Folder(const std::string& game) {
    return JoinPath(SavesFolder, game);
}

/// All files of a game but its backups, by name.
std::map<std::string, std::string> ReadGame(const std::string& folder) {
    std::map<std::string, std::string> files;
    for (const std::string& path : FindFiles(JoinPath(folder, "*")))
        files[std::string(ExtractFileName(path))] = ReadFileBytes(path).value_or("");
    return files;
}

/// In the list of saved games: chooses the one that stands in that row, and what is to be done to its files.
void Manage(Player& p, int row, const std::string& button) {
    p.Click(Concat("GUILoadGame.btnFile", row));
    p.Wait(2);
    p.Click("GUILoadGame.btnFileService");
    p.Wait(2);
    p.Click("GUILoadGame." + button);
    p.Wait(2);
}

void Write(Player& p, const std::string& text) {
    for (const char letter : text) {
        p.Type(std::string(1, letter));
        p.Wait(1);
    }
}

void Rewrite(Player& p, const std::string& text) {
    p.RepeatUntil(
        "an empty line", [] { return GameStates.InputText.empty(); },
        [&] {
            p.Press("Backspace");
            p.Wait(1);
        });
    Write(p, text);
}

/// On the page of the options that is open. The option is the key of its name.
void Choose(Player& p, std::string_view option, int step) {
    for (int row = 0;; ++row) {
        const auto* label = Widgets.Get<TZekLabel>(Concat("GUIMenuOptions.lbOption", row));
        if (Need(label, "the option").GetCaption() != GetLocalString(option)) continue;
        const auto* button = Widgets.Get<TZekRadioGroup>(Concat("GUIMenuOptions.rgOption", row))->GetButton(step);
        p.Click(TPoint{button->AbsoluteX + button->Width / 2, button->AbsoluteY + button->Height / 2});
        return p.Wait(2);
    }
}

TEST(SavedGames, WhatTheOptionsSayCountsFromTheNextGameAndTurnOn) {
    Commander p;
    const auto setOptions = [&](int page, std::initializer_list<std::pair<const char*, int>> options) {
        p.Click(Concat("GUIMenuOptions.btnTab", page));
        p.Wait(2);
        for (const auto& [option, step] : options) Choose(p, option, step);
    };
    const auto openOptions = [&] {
        GameStates.ToMainMenu();
        p.Wait(2);
        p.Click("GUIMainMenu.btnOptions");
        p.Wait(2);
    };
    const auto closeOptions = [&] {
        p.Click("GUIMenuOptions.btnClose");
        p.Wait(2);
    };
    openOptions();
    setOptions(2, {{"strDiffLevel", 3}});
    setOptions(3, {{"strBackupNum", 1}});
    setOptions(4, {{"strScriptOption0", 0}, {"strScriptOption1", 0}});
    p.Screenshot("script-options");
    closeOptions();
    p.StartNew(1);
    EXPECT_EQ(GameSim->Factions->GetFactionByTag("MRV")->AILevel, 4);

    for (int backup = 1; backup <= 6; ++backup)
        platform::MakeFolders(JoinPath(Folder("Narrows0"), Concat("Backup", backup)));
    p.EndTurn();
    EXPECT_TRUE(FolderExists(JoinPath(Folder("Narrows0"), "Backup6")));
    EXPECT_FALSE(FolderExists(JoinPath(Folder("Narrows0"), "Backup7")));
    EXPECT_TRUE(FindNews("The war chest has been opened"));
    EXPECT_TRUE(FindNews("Pilots warn of storms"));
    p.Wait(60);
    p.Screenshot("coastal-storms");

    p.Select("Royal Army");
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIStackPanel.btnStackPosture"));
    openOptions();
    setOptions(0, {{"FlatUIOpt", 1}});
    setOptions(4, {{"strScriptOption1", 1}});
    closeOptions();
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    p.Select("Royal Army");
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("GUIStackPanel.btnStackPosture")) << "the other look needs no restart";
    p.EndTurn();
    EXPECT_TRUE(FindNews("The storms have left the coasts"));
}

TEST(SavedGames, TheLeagueIsTakenUpAgainWithItsOrders) {
    Commander p;
    AIDiffLevel = 4;
    p.StartNew(2);
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    EXPECT_EQ(GameSim->Factions->GetFactionByTag("MRV")->AILevel, 4);
    TGroup& force = *GameSim->PlayerFaction->GetGroup(0);
    const std::string name = force.GetName();
    SetSelGroup(&force);
    p.Press("P");
    ASSERT_EQ(force.Posture, Posture::Passive);
    p.Press("Ctrl+Shift+S");
    p.Wait(2);

    p.OpenSavedGames();
    p.Click(Concat("GUILoadGame.btnFile", p.FindSavedGame("Narrows0")));
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("GUILoadGame.btnOrders2"));
    EXPECT_FALSE(p.IsDrawn("GUILoadGame.btnOrders1"));
    p.Screenshot("orders-in");

    // A side of two nations waits for the orders of both, and those of another turn are none.
    const std::string path = GameSim->GameFilePath, game = ReadFileBytes(path).value();
    const std::pair<int, const char*> changes[] = {{HeaderLine::Side2, "MRV|STU|"}, {HeaderLine::CurrentTurn, "999"}};
    for (const auto& [line, value] : changes) {
        SCOPED_TRACE(value);
        p.Click("GUILoadGame.btnClose");
        ASSERT_TRUE(WriteFileBytes(path, game));
        const TTextLines read = ReadGameFile(path);
        Lines lines(LineSpan(read).begin(), LineSpan(read).end());
        lines[line] = value;
        ASSERT_TRUE(WriteLines(path, lines));
        p.OpenSavedGames();
        p.Click(Concat("GUILoadGame.btnFile", p.FindSavedGame("Narrows0")));
        p.Wait(2);
        EXPECT_FALSE(p.IsDrawn("GUILoadGame.btnOrders2"));
    }
    EXPECT_THAT(p.Texts("GUILoadGame"), testing::Contains("The game has ended"));
    ASSERT_TRUE(WriteFileBytes(path, game));

    p.Click("GUILoadGame.btnClose");
    p.Wait(2);
    p.Click("GUIMainMenu.btnContinue");
    p.WaitUntil("the map", [] { return GameStates.IsInSubState(); });
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    EXPECT_EQ(p.Force(name).Posture, Posture::Passive);

    // The other game was begun by somebody else, who plays Caldrevin.
    p.TakeUp("Narrows", 2);
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    EXPECT_EQ(GameSim->Factions->GetFactionByTag("CDV")->AILevel, 0) << "he stays in the game";
}

TEST(SavedGames, AGameWithAFileForEachSideIsListedOnceAndOpensTheOneChosen) {
    Commander p({1366, 768}, {}, "Narrows", [](TGameFiles& game) {
        const std::string options = "Settings/Game.opt";
        game.Write(options, ReplaceEach(game.Read(options), "sysNFS = 1", "sysNFS = 0"));
    });
    p.StartNew(1);
    ASSERT_TRUE(FileExists(JoinPath(Folder("Narrows0"), "Narrows~STU.trn")));
    p.OpenSavedGames();
    EXPECT_EQ(p.FindSavedGame("Narrows0"), 1);
    EXPECT_EQ(Widgets.Get("GUILoadGame.btnFile2")->Hint.find("[Narrows0]"), std::string::npos);
    p.Click("GUILoadGame.btnClose");
    p.Wait(2);
    for (const auto& [side, tag] : {std::pair{1, "CDV"}, {2, "STU"}}) {
        p.TakeUp("Narrows0", side);
        EXPECT_EQ(GameSim->PlayerFaction->GetTag(), tag);
    }
}

TEST(SavedGames, APasswordGuardsTheSideOfWhoSetIt) {
    constexpr const char* refusal = "The password does not match that of this game.";
    Commander p({1366, 768}, "Password = swordfish");
    p.Start();
    p.EndTurn();
    const std::string played = LastPlayedGame;
    Password = "sesame";
    p.OpenSavedGames();
    const std::string file = Concat("GUILoadGame.btnFile", p.FindSavedGame("Narrows"));
    const auto open = [&](const char* side) {
        p.Click(file);
        p.Wait(2);
        p.Click(side);
        p.Wait(2);
        p.Click("GUILoadGame.btnGO");
        p.Wait(5);
    };
    p.ExpectBox(refusal, DialogButton::Ok);
    open("GUILoadGame.btnSide1");
    EXPECT_TRUE(p.HasSeenBoxes());
    EXPECT_TRUE(GameStates.IsInState(stGUILoadGame));
    EXPECT_THAT(Screen.Status.Text, HasSubstr(refusal));
    EXPECT_EQ(LastPlayedGame, played);
    EXPECT_FALSE(GameSim->GameLoaded);

    // The League has none yet.
    open("GUILoadGame.btnSide2");
    EXPECT_TRUE(GameStates.IsInSubState());
    ASSERT_TRUE(GameSim->PlayerFaction);
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
}

TEST(SavedGames, NobodyContinuesAGameWhoseSideHeHasNotChosen) {
    Commander p({1366, 768});
    p.Start();
    const std::string file = GameSim->GameFilePath;
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(file));
    EXPECT_FALSE(GameSim->GameInProgress) << "its password was not asked yet";
}

/// The campaign, up to the question for which side.
void ChooseInClassicList(Player& p) {
    GameStates.ToMainMenu();
    p.Wait(2);
    p.Click("MAINMENU.LoadGame");
    p.Wait(5);
    const auto row = std::ranges::find_if(Screen.Files.Rows,
                                          [](const TFileRow& file) { return ContainsStr(file.Path, "Narrows."); });
    ASSERT_NE(row, Screen.Files.Rows.end());
    p.Click({"the game", row->UID});
    p.WaitFor("FACTIONPICK");
}

TEST(SavedGames, AWrongPasswordLeadsBackToTheClassicList) {
    Commander p({1024, 768}, "Password = swordfish", "Narrows", ClassicPanels);
    p.Start();
    p.EndTurn();
    Password = "sesame";
    ChooseInClassicList(p);
    p.Wait(3);
    p.ExpectBox("The password does not match that of this game.", DialogButton::Ok);
    p.Click({"Caldrevin", Nation("CDV").UID});
    p.Wait(5);
    EXPECT_TRUE(p.HasSeenBoxes());
    EXPECT_TRUE(GameStates.IsInState(stFilePick));
    EXPECT_FALSE(GameStates.IsInSubState());
    p.Screenshot("classic-wrong-password");
}

TEST(SavedGames, TheClassicListMarksOrdersAndTellsOfDamage) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Click("MAPMENU.SaveGame");
    const std::string path = GameSim->GameFilePath, game = ReadFileBytes(path).value();
    const auto open = [&] {
        GameStates.ToMainMenu();
        p.Wait(2);
        p.Click("MAINMENU.LoadGame");
        p.Wait(5);
        return Player::Target("the game", std::ranges::find(Screen.Files.Rows, path, &TFileRow::Path)->UID);
    };
    const Player::Target row = open();
    EXPECT_EQ(p.GetThings().FindByUID(row.ThingUID, TListThings::Seek::All)->Picture, "FilePicker Line attach.bmp");
    p.Screenshot("classic-orders-in");

    ASSERT_TRUE(WriteFileBytes(path, game.substr(0, game.find("{Faction}") + 4000)));
    AllowLog("");
    p.Click(row);
    p.Wait(5);
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("Narrows/Narrows.hst is damaged near line"));

    ASSERT_TRUE(WriteFileBytes(path, game.substr(0, 500)));
    p.Press("Escape");
    p.Wait(2);
    p.Click("MAINMENU.LoadGame");
    p.Wait(5);
    EXPECT_NE(p.FindText("Damaged, so not in the list: Narrows."), nullptr);
    p.Screenshot("classic-damaged-left-out");
}

TEST(SavedGames, TheClassicListTellsWhoseFileItIs) {
    Commander p({1024, 768}, "", "Narrows", [](TGameFiles& game) {
        game.TakeClassicPanels();
        const std::string options = "Settings/Game.opt";
        game.Write(options, ReplaceEach(game.Read(options), "sysNFS = 1", "sysNFS = 0"));
    });
    ASSERT_TRUE(PlayGame(JoinPath(ScensFolder, "Narrows.scn"), "CDV"));
    GameStates.ToMainMenu();
    p.Wait(2);
    p.Click("MAINMENU.LoadGame");
    p.Wait(5);
    EXPECT_THAT(p.Texts("FILEPICK"), testing::IsSupersetOf({HasSubstr("Narrows~CDV"), HasSubstr("Narrows~STU")}));
    p.Screenshot("classic-turn-files");
}

TEST(SavedGames, ATurnThatCannotBeHostedIsToldOf) {
    AllowLog("");
    Commander p;
    p.Start();
    const std::string path = GameSim->GameFilePath, game = ReadFileBytes(path).value();
    ASSERT_TRUE(WriteFileBytes(path, game.substr(0, game.find("{Faction}") + 4000)));
    p.Press("Ctrl+F9");
    p.WaitFor("GUIMainMenu.btnContinue");
    EXPECT_THAT(Screen.Status.Text, HasSubstr("Narrows.hst is damaged near line"));
    p.Screenshot("not-hosted");
}

TEST(SavedGames, ATurnIsHostedByOneAtATime) {
    Commander p;
    p.Start();
    const std::string folder(ExtractFileDir(GameSim->GameFilePath));
    const int turn = GameSim->CurrentTurn;
    {
        const platform::FolderLock host(folder);
        p.Press("Ctrl+F9");
        p.Wait(3);
        EXPECT_THAT(Screen.Status.Text, HasSubstr("Another host is at work"));
        EndTurnWithoutMissingOrders();
        EXPECT_FALSE(GameSim->Host->Hosting);
        EXPECT_FALSE(GameSim->SkipOrdersCheck) << "the next turn waits for everybody again";
    }
    p.Press("Ctrl+F9");
    p.WaitUntil("the first day", [] { return GameSim->Host->Hosting; });
    EXPECT_TRUE(platform::FolderLock(folder).IsHeldByAnother());
    p.WaitForNextTurn(turn);
    EXPECT_FALSE(platform::FolderLock(folder).IsHeldByAnother());
}

TEST(SavedGames, ARenamedGameIsPlayedOnAndRestored) {
    Commander p;
    p.OpenSavedGames();
    Manage(p, p.FindSavedGame("Narrows"), "btnFileRename");
    EXPECT_EQ(GameStates.InputText, "The Narrows") << "as the list calls it";
    Rewrite(p, "Heritage");
    p.Screenshot("rename-game");
    p.Click("GUIRenameGame.btnAccept");
    p.Wait(2);
    EXPECT_THAT(Screen.Status.Text, HasSubstr("new name"));
    EXPECT_THAT(p.Texts("GUILoadGame"), testing::Contains(HasSubstr("Heritage")));
    EXPECT_FALSE(FolderExists(Folder("Narrows")));
    const auto before = ReadGame(Folder("Heritage"));
    ASSERT_TRUE(before.contains("Heritage.hst"));

    GameStates.Show(stGUILoadGame, false);
    p.Wait(2);
    p.Start();
    EXPECT_EQ(FileNameNoExt(GameSim->GameFilePath).substr(0, 8), "Heritage");
    p.EndTurn();
    EXPECT_NE(ReadGame(Folder("Heritage")).at("Heritage.hst"), before.at("Heritage.hst"));

    p.OpenSavedGames();
    p.ExpectBox("Take back the last turn of Heritage?", DialogButton::Yes);
    Manage(p, p.FindSavedGame("Heritage"), "btnFileRestore");
    EXPECT_THAT(Screen.Status.Text, HasSubstr("back at its last turn"));
    for (const auto& [name, bytes] : ReadGame(Folder("Heritage")))
        if (before.contains(name) && !name.ends_with(".tag")) EXPECT_TRUE(bytes == before.at(name)) << name;
    EXPECT_FALSE(FolderExists(JoinPath(Folder("Heritage"), "Backup1")));
    p.Click("GUILoadGame.btnClose");
    p.Wait(2);
    p.Start();
    EXPECT_EQ(GameSim->CurrentTurn, 1) << "not the turn that was in play";

    p.OpenSavedGames();
    Manage(p, p.FindSavedGame("Heritage"), "btnFileDelete");
    EXPECT_THAT(Screen.Status.Text, HasSubstr("in the trash"));
    EXPECT_FALSE(FolderExists(Folder("Heritage")));
    EXPECT_TRUE(FolderExists(Folder("Lesson1")));
    p.Click("GUILoadGame.btnClose");
    p.Wait(2);
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_TRUE(GameStates.IsInState(stGUINewScen)) << "there is nothing to continue";
}

TEST(SavedGames, ACopyPlaysOnByItself) {
    Commander p;
    p.Start();
    p.Hold("Ctrl");
    p.Click("GUITopRight.btn_act_SaveTurn");
    p.Hold("");
    p.Wait(3);
    ASSERT_TRUE(GameStates.IsInState(stGUINameNewGame));
    EXPECT_EQ(GameStates.InputText, "Narrows-January1001");
    for (const std::string game : {"North-West", "North-West-January1001", "North-West-January1001-2"}) {
        const ScopedValue played(GameSim->GameFilePath, JoinPath(Folder(game), "Narrows.hst"));
        EXPECT_EQ(ProposeNameOfCopy(), "North-West-January1001");
    }
    const std::string name = "Backup1"; // as the folders of its backups are called
    Rewrite(p, name);
    EXPECT_THAT(p.Texts("GUINameNewGame"), testing::Contains(name));
    p.Press("Return");
    p.Wait(3);
    ASSERT_TRUE(FileExists(JoinPath(Folder(name), name + ".hst")));
    const auto first = ReadGame(Folder("Narrows"));

    p.TakeUp(name, 1);
    p.EndTurn();
    EXPECT_EQ(ReadGame(Folder("Narrows")), first);

    // The list tells the date of a game in that game's calendar; the one in play keeps its own.
    const int before = TurnsPerYear;
    const std::string path = JoinPath(Folder("Narrows"), "Narrows.hst");
    std::string text;
    const TTextLines lines = ReadGameFile(path);
    for (int line = 0; line < CountOf(lines); ++line)
        text += (line == HeaderLine::TurnsPerYear ? std::to_string(2 * before) : std::string(lines[line])) + "\r\n";
    ASSERT_TRUE(WriteGameFile(path, text, Wrapped::No));
    p.OpenSavedGames();
    EXPECT_THAT(p.Texts("GUILoadGame"), testing::Contains(HasSubstr("Early January")));
    EXPECT_EQ(TurnsPerYear, before);
}

TEST(SavedGames, AForceKeepsItsNewNameAndARegionIsFound) {
    Commander p({1920, 1080});
    p.Start();
    const TGroup& column = p.Select("Southern Column");
    const auto& forces = column.pStartRegion()->Groups;
    const auto openDialog = [&] {
        p.Hold("Alt");
        p.Click(Concat("GUIStackPanel.btnTab", std::ranges::find(forces, &column) - forces.begin()));
        p.Hold("");
        p.Wait(2);
    };
    const auto getDrawnWidth = [](const TZekLabel& label) {
        const ScopedValue zoom(TextZoom, label.GetZoom());
        return TextWidthByFont(label.GetCaption(), label.FontID);
    };
    // The present name is selected: it can be added to, or a new one takes its place.
    const std::string name = column.GetName();
    for (const bool byMouse : {false, true}) {
        openDialog();
        p.Screenshot("rename-group");
        EXPECT_EQ(TextOf("GUIRenameGroup.lbTextInput"), name) << "also when it was open already";
        EXPECT_EQ(Get<TZekImage>("GUIRenameGroup.imgSelected").Marks.at(0).Width,
                  getDrawnWidth(Get<TZekLabel>("GUIRenameGroup.lbTextInput")));
        byMouse ? p.Click("GUIRenameGroup.btnText") : p.Press("End");
        Write(p, "s");
        EXPECT_EQ(GameStates.InputText, name + "s") << byMouse;
    }
    p.Click("GUIRenameGroup.btnCancel");
    p.Wait(2);
    const auto rename = [&](const std::string& text) {
        openDialog();
        SetSelGroup(&p.Force("First Army"));
        Write(p, text);
        p.Click("GUIRenameGroup.btnAccept");
        p.Wait(2);
        EXPECT_FALSE(GameStates.IsInState(stGUIRenameGroup));
        p.Select(text);
        EXPECT_EQ(GetSelGroup(), &column) << "whoever was chosen meanwhile";
    };
    rename("Tigers");
    rename(name);
    EXPECT_EQ(column.CustomName, "") << "its own name again";
    rename("Host of the Deep South");
    EXPECT_THAT(TextOf("GUIInspector.lbTitle1"), HasSubstr("Host of"));
    p.EndTurn();
    p.Force("Host of the Deep South");

    const TPoint view{RenderInfos.CentreX, RenderInfos.CentreY};
    const auto find = [&] {
        p.Press("Ctrl+F");
        p.Wait(2);
        Rewrite(p, "great");
        p.Wait(10);
        EXPECT_TRUE(p.IsDrawn(p.Region("Greathaven")));
    };
    find();
    p.Click("GUIRegionFinder.btnCancel");
    p.Wait(10);
    EXPECT_EQ((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view);
    find();
    p.Press("Escape");
    p.Wait(10);
    EXPECT_EQ((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view);
    find();
    p.Click("GUIRegionFinder.btnAccept");
    p.Wait(10);
    EXPECT_NE((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view);
}

TEST(SavedGames, TheComputerPlaysForAPersonWhoIsLateForOneTurn) {
    Commander p({1024, 768}, "Password = swordfish");
    p.Start();
    p.EndTurn();
    p.TakeUp("Narrows", 2);
    ASSERT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    p.Click("GUIMsgBar.btnMsgCat1");
    // What has no answer yet is put to him first.
    const auto endTurn = [&] {
        for (int asked = 0; asked < 4 && !p.IsDrawn("GUIAITakeOver"); ++asked) {
            p.Click("GUITopRight.btn_act_EndTurn");
            p.Wait(5);
        }
    };
    for (int turn = 2; turn < 4; ++turn) {
        p.Wait(60);
        for (int asked = 0; asked < 2; ++asked) ExpectLog("No orders yet from the Kingdom of Caldrevin");
        endTurn();
        p.WaitFor("GUIAITakeOver");
        p.Click("GUIAITakeOver.btnCancel");
        p.Wait(5);
        EXPECT_EQ(GameSim->CurrentTurn, turn);
        EXPECT_FALSE(GameStates.IsInState(stGUIAITakeOver));
        EXPECT_TRUE(GameStates.IsInState(stGUIMsgCat)) << "the news come back";
        endTurn();
        p.WaitFor("GUIAITakeOver");
        p.Screenshot(Concat("orders-missing", turn));
        EXPECT_THAT(p.Texts("GUIStatusMsg"), testing::Contains(HasSubstr("Narrows~CDV.ord"))) << "who is late, and why";
        p.Click("GUIAITakeOver.btnAccept");
        p.WaitForNextTurn(turn);
    }
    EXPECT_EQ(GameSim->CurrentTurn, 4);
    EXPECT_FALSE(GameSim->Factions->GetFactionByTag("CDV")->Slots[Slot::GamePassword].empty())
        << "nobody takes his seat";
}

TEST(SavedGames, NobodyWaitsForNationsOfTheComputerWhenItPlaysAgain) {
    Commander p;
    p.Start();
    const int turn = GameSim->CurrentTurn;
    for (const bool active : {false, true, true}) {
        AIActivated = active;
        p.EndTurn();
    }
    EXPECT_EQ(GameSim->CurrentTurn, turn + 3);
}

TEST(SavedGames, TheMapShowsTheSamePlaceAgainAtAnotherZoom) {
    Commander p;
    p.Start();
    const auto zoom = [&](int percent) {
        RenderInfos.Zoom = percent;
        RenderInfos.ZoomChanged = true;
    };
    zoom(50);
    p.LookAt(p.Region("Greathaven"));
    p.Wait(3);
    const TPoint view{RenderInfos.CentreX, RenderInfos.CentreY};
    p.Press("Ctrl+Shift+S");
    p.Wait(2);
    GameStates.ToMainMenu();
    zoom(100);
    p.Wait(2);
    p.TakeUp("Narrows");
    p.Wait(3);
    EXPECT_EQ((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view);
}

TEST(SavedGames, ANewGameThatCannotBeWrittenIsNotBegun) {
    AllowLog("Unable to");
    Commander p;
    p.Wait(2);
    const platform::FullDisk full(".hst");
    for (const char* button :
         {"GUIMainMenu.btnNewGame", "GUINewScen.btnFile1", "GUINewScen.btnSide1", "GUINewScen.btnGO"}) {
        p.Click(button);
        p.Wait(2);
    }
    EXPECT_TRUE(GameStates.IsInState(stGUINewScen));
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strSaveLocked"));
    EXPECT_FALSE(Display().TerminationRequested);
}

TEST(SavedGames, ATurnThatCannotBeRecordedIsRefusedAndTheProgramGoesOn) {
    AllowLog("Unable to");
    AllowLog("Hosting aborted");
    Commander p;
    p.Start();
    const platform::FullDisk full("Replay_");
    p.Press("Ctrl+F9");
    p.WaitUntil("the refusal", [] { return GameStates.IsMainMenuOnly(); });
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strSaveLocked"));
    EXPECT_FALSE(Display().TerminationRequested);
}

TEST(SavedGames, AGameWhoseSideWasNotChosenIsNotSavedOverItsOrders) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Select("Royal Army");
    p.Press("P");
    p.Press("Ctrl+Shift+S");
    p.Wait(2);
    const auto saved = ReadGame(Folder("Narrows"));
    ChooseInClassicList(p);
    for (int back = 0; back < 2; ++back) {
        p.Press("Escape");
        p.Wait(3);
    }
    ASSERT_TRUE(GameStates.IsMainMenuOnly());
    p.Press("Ctrl+Shift+S");
    p.Wait(3);
    EXPECT_TRUE(ReadGame(Folder("Narrows")) == saved);
}

} // namespace

TEST(SavedGames, WhoLeavesAGameIsAskedAboutOrdersThatWereNotSaved) {
    Commander p;
    p.Start();
    p.Press("F1");
    p.Press("Escape");
    p.Select("Royal Army");
    p.Wait(5);
    EXPECT_FALSE(HasUnsavedOrders()) << "he has only looked around";
    EXPECT_EQ(GetQuitQuestion(), "Do you want to quit?");
    p.Press("P");
    EXPECT_TRUE(HasUnsavedOrders());
    EXPECT_EQ(GetQuitQuestion(), strDialogTitleQuitGame);

    const auto take = [&](DialogButton answer) {
        p.OpenSavedGames();
        for (const std::string& button :
             {Concat("btnFile", Commander::FindSavedGame("Lesson1")), std::string("btnSide1")})
            p.Click("GUILoadGame." + button);
        p.ExpectBox("Your last orders in The Narrows are not saved", answer);
        p.Click("GUILoadGame.btnGO");
        p.Wait(5);
        EXPECT_TRUE(p.HasSeenBoxes());
    };
    const std::string orders = JoinPath(Folder("Narrows"), "Narrows~CDV.ord");
    take(DialogButton::Cancel);
    EXPECT_TRUE(HasUnsavedOrders());
    EXPECT_FALSE(FileExists(orders));
    p.Click("GUILoadGame.btnClose");
    p.Wait(2);
    take(DialogButton::Yes);
    EXPECT_TRUE(FileExists(orders));
    EXPECT_TRUE(GameSim->IsTutorial);
}

TEST(SavedGames, WhatCannotBePlayedIsListedWithTheReasonAndLeftAlone) {
    Commander p({1024, 768});
    const std::string path = JoinPath(Folder("Narrows"), "Narrows.hst"), game = ReadFileBytes(path).value();
    const std::string backup = JoinPath(Folder("Narrows"), "Backup1"), duel = Folder("Duel");
    ASSERT_TRUE(CreateFolders(backup) && CreateFolders(duel));
    ASSERT_TRUE(WriteFileBytes(JoinPath(backup, "Narrows.hst"), game));
    ASSERT_TRUE(WriteFileBytes(JoinPath(duel, "Narrows~STU.trn"), game));
    ASSERT_TRUE(WriteFileBytes(path, game.substr(0, 500)));

    p.OpenSavedGames();
    const auto choose = [&](std::string_view name) {
        p.Click(Concat("GUILoadGame.btnFile", Commander::FindSavedGame(name)));
        p.Wait(2);
        p.Screenshot(Concat("not-playable-", name));
        return Join(p.Texts("GUILoadGame"), " ");
    };
    EXPECT_THAT(choose("Narrows"), HasSubstr("is damaged near line"));
    EXPECT_THAT(choose("Duel"), HasSubstr("sysNFS = 0"));
    EXPECT_EQ(ReadFileBytes(path)->size(), 500u);
}
