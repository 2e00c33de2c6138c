// Starting, loading and looking after games, played from the main menu.
#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "commands/program/UOptionTable.h"
#include "commands/states/UGameStates.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UGameFile.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

#include <functional>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

using testing::HasSubstr;

namespace {

/// Root may write anywhere. While this lives, the permissions of his files hold for him too.
class HeldToPermissions {
public:
    HeldToPermissions() {
        syscall(SYS_capget, &Head, Rights);
        const auto all = Rights[0].effective;
        Rights[0].effective &= ~(1U << CAP_DAC_OVERRIDE);
        syscall(SYS_capset, &Head, Rights);
        Rights[0].effective = all;
    }
    ~HeldToPermissions() { syscall(SYS_capset, &Head, Rights); }

private:
    __user_cap_header_struct Head{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct Rights[_LINUX_CAPABILITY_U32S_3] = {};
};

/// Chooses the game that stands in that row, and its first or second side.
void Choose(Player& p, const std::string& window, int row, int side) {
    p.Click(Concat(window, ".btnFile", row));
    p.Wait(2);
    p.Click(Concat(window, ".btnSide", side));
    p.Wait(2);
    p.Click(window + ".btnGO");
    p.WaitUntil("the map", [] { return GameStates.IsInSubState(); });
}

std::string SavedGame(const std::string& folder, const std::string& base) {
    return JoinPath(JoinPath(SavesFolder, folder), base + ".hst");
}

TEST(Menus, AGameIsBegunOnEitherSideAndTakenUpAgain) {
    Player p;
    p.Click("GUIMainMenu.btnNewGame");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUINewScen.lbScenChoosen"), "Over the Long River");
    EXPECT_FALSE(Widgets.Get<TZekGraphicButton>("GUINewScen.btnGO")->IsShownDisabled()) << "newcomers just begin";
    Choose(p, "GUINewScen", 3, 2);
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
    EXPECT_FALSE(GameStates.IsInState(stGUINewScen));
    // The sample's game has that name already.
    EXPECT_TRUE(FileExists(SavedGame("Narrows0", "Narrows")));
    EXPECT_THAT(LastPlayedGame, HasSubstr("STU|"));

    GameStates.ToMainMenu();
    p.Wait(2);
    p.Click("GUIMainMenu.btnLoadGame");
    p.Wait(2);
    Choose(p, "GUILoadGame", 3, 1);
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "CDV");
}

TEST(Menus, WhoeverHasNotPlayedYetIsLedToTheTutorial) {
    Player p({1024, 768});
    LastPlayedGame.clear();
    p.Wait(3);
    p.Screenshot("first-start");
    // The red button offers to continue only where there is a game.
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    p.Screenshot("first-game");
    EXPECT_EQ(TextOf("GUINewScen.lbScenChoosen"), "Over the Long River");
    p.Press("Enter");
    p.WaitFor("GUITutorWin.lbTitle");
    EXPECT_EQ(GameSim->ScenarioName, "Lesson1");

    GameStates.ToMainMenu();
    p.Wait(2);
    p.Click("GUIMainMenu.btnNewGame");
    p.Wait(2);
    p.DoubleClick("GUINewScen.btnFile2");
    p.WaitFor("GUITutorWin.lbTitle");
    EXPECT_EQ(GameSim->ScenarioName, "Lesson2");
}

TEST(Menus, TheListHoldsTheKindsThatAreAskedFor) {
    Player p;
    p.Click("GUIMainMenu.btnNewGame");
    p.Wait(2);
    p.Click("GUINewScen.btnTypeScen");
    p.Wait(2);
    p.Press("Escape");
    EXPECT_FALSE(p.IsDrawn("GUINewScen.btnTutorials"));
    EXPECT_TRUE(p.IsDrawn("GUINewScen")) << "its menu has closed first";
    p.Click("GUINewScen.btnTypeScen");
    p.Wait(2);
    p.Click("GUINewScen.btnTutorials");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUINewScen.lbFile1"), "Over the Long River");
    EXPECT_EQ(TextOf("GUINewScen.lbFile2"), "At the King's Desk");
    p.Click("GUINewScen.lbFile2");
    EXPECT_EQ(TextOf("GUINewScen.lbScenChoosen"), "At the King's Desk") << "a game's name answers as its picture does";
    EXPECT_EQ(TextOf("GUINewScen.lbFile3"), "");
    p.Click("GUINewScen.btnFile1");
    p.Wait(2);
    // A tutorial is for one side.
    EXPECT_NE(Widgets.Get<TZekGraphicButton>("GUINewScen.btnSide1")->GetDefaultImage(), NoPicture);
    EXPECT_EQ(Widgets.Get<TZekGraphicButton>("GUINewScen.btnSide2")->GetDefaultImage(), NoPicture);
    EXPECT_FALSE(Widgets.Get<TZekGraphicButton>("GUINewScen.btnGO")->IsShownDisabled());

    p.Press("Escape");
    p.Click("GUIMainMenu.btnNewGame");
    p.Wait(2);
    EXPECT_NE(TextOf("GUINewScen.lbFile3"), "") << "the next time it holds all of them";
}

TEST(Menus, TheEditorsScenarioStaysOneWhileSavedGamesAreListed) {
    Player p;
    const ScopedValue editing(EditorMode, true);
    GameSim->GameFileKind = GameFile::Scenario;
    p.Click("GUIMainMenu.btnLoadGame");
    p.Wait(2);
    EXPECT_EQ(GameSim->GameFileKind, GameFile::Scenario);
}

TEST(Menus, TheEditorGoesBackToAScenarioThatWasNeverPlayed) {
    Player p;
    const ScopedValue editing(EditorMode, true);
    const ScopedValue<std::string> played(LastPlayedGame, "");
    p.WaitUntil("its map", [] { return OpenStates.IsInSubState(); });
    p.Press("Escape");
    p.WaitFor("GUIMainMenu.btnContinue");
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_TRUE(OpenStates.IsInSubState());
}

TEST(Menus, InTheEditorAScenarioWithoutScenNameTakesNoOthersPlace) {
    AllowLog("Unable to save");
    Player p({1366, 768}, "EditorMode = 1", [](TGameFiles& game) {
        game.Write("Scripts/scriptbatch.ini", "Lesson1.ini\nDraft.ini\n");
        game.Write("Scripts/Draft.ini",
                   "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nCreateFaction = CDV\nEndEvent\n");
    });
    p.WaitUntil("its map", [] { return OpenStates.IsInSubState(); });
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strScenarioHasNoName"));
    EXPECT_TRUE(TGameSim::IsTutorialScenario(JoinPath(ScensFolder, "Lesson1.scn")));
}

TEST(Menus, TheEditorOpensNoMapWithoutANation) {
    Player p({1366, 768}, "EditorMode = 1", [](TGameFiles& game) {
        game.Write("Scripts/scriptbatch.ini", "Draft.ini\n");
        game.Write("Scripts/Draft.ini", "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nEndEvent\n");
    });
    p.WaitUntil("the scenario", [] { return GameSim->ScenarioGenerated; });
    p.Press("F1"); // on the map, the list of forces
    p.Wait(2);
    EXPECT_TRUE(GameStates.IsMainMenuOnly());
}

TEST(Menus, WithCtrlAGameShowsItsFolder) {
    // In place of the desktop's program, one that notes what it is asked to open.
    const TempFolder programs;
    programs.Write("xdg-open", "#!/bin/sh\necho \"$1\" > \"$(dirname \"$0\")/new\"\nmv \"$(dirname \"$0\")/new\" "
                               "\"$(dirname \"$0\")/opened\"\n");
    permissions(programs.Path() / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", Concat(programs.Path().string(), ":", path).c_str(), 1);
    Player p;
    p.Click("GUIMainMenu.btnLoadGame");
    p.Wait(2);
    p.Hold("Ctrl");
    p.Click(Concat("GUILoadGame.btnFile", Commander::FindSavedGame("Narrows")));
    p.Hold("");
    for (int tries = 0; !programs.Has("opened") && tries < 1000; ++tries) usleep(10'000);
    setenv("PATH", path.c_str(), 1);
    EXPECT_THAT(programs.Read("opened"), testing::EndsWith("/Saves/Narrows\n"));
}

TEST(Menus, ADamagedGameStaysInTheList) {
    AllowLog("");
    Player p;
    const std::string text = *ReadFileBytes(SavedGame("Narrows", "Narrows"));
    ASSERT_TRUE(WriteFileBytes(SavedGame("Narrows", "Narrows"), text.substr(0, text.find("{Faction}") + 4000)));
    const std::string played = LastPlayedGame;
    p.Click("GUIMainMenu.btnLoadGame");
    p.Wait(2);
    p.Click(Concat("GUILoadGame.btnFile", Commander::FindSavedGame("Narrows")));
    p.Wait(2);
    p.Click("GUILoadGame.btnSide2");
    p.Wait(2);
    p.Click("GUILoadGame.btnGO");
    p.Wait(5);
    constexpr int shadow = 12;
    EXPECT_GE(Get<TZekMainForm>("GUIStatusMsg").GetPlaceOnScreen().Top,
              Get<TZekMainForm>("GUILoadGame").GetPlaceOnScreen().Bottom - shadow)
        << "never on the window's frame";
    EXPECT_TRUE(GameStates.IsInState(stGUILoadGame));
    EXPECT_THAT(Screen.Status.Text, HasSubstr("Narrows.hst is damaged near line"));
    p.Screenshot("damaged-game");
    EXPECT_EQ(LastPlayedGame, played);
    EXPECT_FALSE(GameSim->GameLoaded);
    EXPECT_FALSE(GameSim->OnSaveGame()) << "there is nothing to be saved over it";
}

TEST(Menus, AFileThatIsNoGameIsNeitherOpenedNorMended) {
    AllowLog("");
    Player p;
    const std::string game = SavedGame("Narrows", "Narrows"), played = LastPlayedGame;
    const std::string backup = JoinPath(JoinPath(ExtractFileDir(game), "Backup1"), "Narrows.hst");
    const std::string text = *ReadFileBytes(game);
    const auto openList = [&] {
        GameStates.Show(stGUILoadGame, false);
        p.Wait(2);
        p.Click("GUIMainMenu.btnLoadGame");
        p.Wait(2);
    };
    openList();
    p.Click(Concat("GUILoadGame.btnFile", Commander::FindSavedGame("Narrows")));
    p.Wait(2);
    p.Click("GUILoadGame.btnSide1");
    p.Wait(2);
    ASSERT_TRUE(DeleteFile(game));
    p.Click("GUILoadGame.btnGO");
    p.Wait(5);
    EXPECT_TRUE(GameStates.IsInState(stGUILoadGame)) << "it has vanished";
    EXPECT_THAT(Screen.Status.Text, HasSubstr("Narrows"));
    EXPECT_EQ(LastPlayedGame, played);

    platform::MakeFolders(ExtractFileDir(backup));
    ASSERT_TRUE(WriteFileBytes(game, "a letter") && WriteFileBytes(backup, text));
    for (int time = 0; time < 3; ++time) openList();
    EXPECT_TRUE(TextOf(Concat("GUILoadGame.lbFile", Commander::FindSavedGame("Narrows")))
                    .starts_with("Narrows\xA7"
                                 "Can't be played"));
    EXPECT_EQ(ReadFileBytes(game), "a letter") << "to take back a turn is for the player to decide";
}

TEST(Menus, ARestoredDefaultTakesEffectAtOnce) {
    Player p({1024, 768});
    p.Click("GUIMainMenu.btnOptions");
    p.Wait(2);
    const auto options = GetOptions(OptionPage::General);
    const auto music = std::ranges::find(options, "MusicDelay", &TMenuOption::Key);
    ASSERT_NE(music, options.end());
    music->SetStep(0);
    ASSERT_FALSE(MusicOn);
    p.Click("GUIMenuOptions.btnRestore");
    p.Wait(2);
    EXPECT_THAT(TextOf("GUIMenuOptions.lbUserPath"), testing::StartsWith("Saved games and settings are in /"));
    EXPECT_TRUE(MusicOn);
}

TEST(Menus, EveryOptionCountsAtOnceIsKeptAndHasItsDefault) {
    Player p({1024, 768});
    /// What the program reads at its next start.
    const auto startAgain = [] {
        ResetSettings();
        LoadSettings(SettingsFolder);
    };
    p.Click("GUIMainMenu.btnOptions");
    p.Wait(2);
    for (const OptionPage page : {OptionPage::General, OptionPage::Rules, OptionPage::Computer, OptionPage::System}) {
        p.Click(Concat("GUIMenuOptions.btnTab", static_cast<int>(page)));
        p.Wait(2);
        const auto shown = GetShownOptions(page);
        for (const TMenuOption* option : shown)
            EXPECT_EQ(option->Value.Get(), option->Default) << option->Key << " of a game that nobody has changed";
        std::map<const TMenuOption*, int> chosen;
        for (int row = 0; row < CountOf(shown); ++row) {
            const TMenuOption& option = *shown[row];
            SCOPED_TRACE(option.Key);
            const int step = (option.GetStep() + 1) % option.Steps;
            auto& group = *Widgets.Get<TZekRadioGroup>(Concat("GUIMenuOptions.rgOption", row));
            ASSERT_TRUE(group.GetButton(option.Steps - 1)->Visible);
            EXPECT_NE(TextOf(Concat("GUIMenuOptions.lbOption", row)), "");
            EXPECT_NE(option.GetHint(), "");
            group.SetItemIndex(step);
            Raise(group.OnClick, group);
            EXPECT_EQ(option.GetStep(), step);
            chosen[&option] = option.Value.Get();
            const std::string file = JoinPath(SettingsFolder, option.InDisplayFile ? "Display.opt" : "General.opt");
            EXPECT_EQ(TFileParser::GetValue(file, option.Key), std::to_string(option.Value.Get()));
        }
        startAgain();
        for (const auto& [option, value] : chosen) EXPECT_EQ(option->Value.Get(), value) << option->Key;
        p.Click("GUIMenuOptions.btnRestore");
        p.Wait(2);
        for (const TMenuOption& option : GetOptions(page)) EXPECT_EQ(option.Value.Get(), option.Default) << option.Key;
    }
    p.Click("GUIMenuOptions.btnTab4");
    p.Wait(2);
    auto& second = *Widgets.Get<TZekRadioGroup>("GUIMenuOptions.rgOption1");
    Raise(second.OnClick, second);
    EXPECT_EQ(TextOf("GUIMenuOptions.lbState1"), "On");
    startAgain();
    EXPECT_THAT(inoScriptOption, testing::ElementsAre(false, true));
    EXPECT_FALSE(Widgets.Get<TZekRadioGroup>("GUIMenuOptions.rgOption2")->GetButton(0)->Visible);
}

TEST(Menus, OddSettingsAndAFolderThatMayNotBeWrittenBreakNoPage) {
    Player p({1366, 768},
             "MusicDelay = 99\r\nToolTipDelay = -3\r\nFocusDelay = 77\r\nDelayedCommit = -1\r\nrulTraffic = 9"
             "\r\nAIDiffLevel = 0\r\nAIAgressivity = 1000\r\nsysBackupNum = 5\r\nMemUsage = 30\r\n"
             "TextureLevel = -2147483648");
    const std::filesystem::path settings = platform::RealPath(SettingsFolder);
    const auto stepOf = [](int row) {
        return Widgets.Get<TZekRadioGroup>(Concat("GUIMenuOptions.rgOption", row))->GetItemIndex();
    };
    p.Click("GUIMainMenu.btnOptions");
    p.Wait(2);
    EXPECT_EQ(stepOf(0), -1);
    for (int page = 1; page <= 4; ++page) {
        p.Click(Concat("GUIMenuOptions.btnTab", page));
        p.Wait(2);
    }
    p.Click("GUIMenuOptions.btnTab2");
    p.Wait(2);
    EXPECT_EQ(stepOf(2), -1);
    p.Screenshot("odd-options");

    const HeldToPermissions likeEverybody;
    permissions(settings, std::filesystem::perms::owner_read | std::filesystem::perms::owner_exec);
    const std::string before = ReadFileBytes(JoinPath(SettingsFolder, "General.opt")).value_or("");
    auto& difficulty = *Widgets.Get<TZekRadioGroup>("GUIMenuOptions.rgOption2");
    ExpectLog("Error on writing file");
    difficulty.SetItemIndex(3);
    Raise(difficulty.OnClick, difficulty);
    p.Wait(2);
    EXPECT_EQ(AIDiffLevel, 4);
    EXPECT_THAT(Screen.Status.Text, HasSubstr("can't be written"));
    EXPECT_EQ(ReadFileBytes(JoinPath(SettingsFolder, "General.opt")), before);
    permissions(settings, std::filesystem::perms::owner_all);
}

TEST(Menus, WithoutGamesTheListTakesNoClick) {
    Player p;
    ASSERT_TRUE(DeleteFolderTree(JoinPath(SavesFolder, "Narrows")) &&
                DeleteFolderTree(JoinPath(SavesFolder, "Lesson1")));
    p.Click("GUIMainMenu.btnLoadGame");
    p.Wait(2);
    p.Screenshot("no-games");
    EXPECT_EQ(TextOf("GUILoadGame.lbFile1"), "");
    EXPECT_FALSE(Widgets.Get<TZekGraphicButton>("GUILoadGame.btnFile1")->OnClick);
    EXPECT_TRUE(Widgets.Get<TZekGraphicButton>("GUILoadGame.btnGO")->IsShownDisabled());
}

// --- The folders of saved games

class GameFolders : public World {
protected:
    GameFolders() {
        const std::string turn = StartGame();
        Game = std::string(ExtractFileDir(turn));
        File = turn;
        platform::MakeFolders(JoinPath(Game, "Backup1"));
        platform::MakeFolders(JoinPath(Game, "Backup2"));
        Put("Backup1", "before");
        Put("Backup2", "long before");
    }
    void Put(std::string_view folder, std::string_view bytes) const {
        ASSERT_TRUE(WriteFileBytes(JoinPath(JoinPath(Game, folder), ExtractFileName(File)), bytes));
    }
    std::string Game, File;
};

TEST_F(GameFolders, TheNewestBackupComesBackAndTheOthersMoveUp) {
    sysBackupNum = 1; // the other is from a time when more were kept
    const std::string replay = JoinPath(Game, "Replay_CDV.rpl"), kept = JoinPath(Game, "Narrows - Turn 3.rpl");
    ASSERT_TRUE(WriteFileBytes(replay, "of the turn that is taken back") && WriteFileBytes(kept, "of old days"));
    EXPECT_TRUE(RestoreBackupFolder(File));
    EXPECT_EQ(ReadFileBytes(File), "before");
    EXPECT_FALSE(FileExists(replay));
    EXPECT_TRUE(FileExists(kept));
    EXPECT_TRUE(RestoreBackupFolder(File));
    EXPECT_EQ(ReadFileBytes(File), "long before");
    EXPECT_FALSE(RestoreBackupFolder(File));
    EXPECT_EQ(ReadFileBytes(File), "long before");
}

TEST_F(GameFolders, AFullDiskCostsNothing) {
    const auto before = ReadFileBytes(File);
    const platform::FullDisk full;
    EXPECT_FALSE(RestoreBackupFolder(File));
    EXPECT_FALSE(CopyGameInPlay("Copy"));
    EXPECT_EQ(ReadFileBytes(File), before);
    EXPECT_TRUE(FolderExists(JoinPath(Game, "Backup1")));
    EXPECT_FALSE(FolderExists(JoinPath(ExtractFileDir(Game), "Copy")));
}

TEST_F(GameFolders, ARenamedGameIsFoundByItsNewName) {
    LastPlayedGame = "CDV|" + File;
    EXPECT_TRUE(RenameSavedGameFolder(File, "Heritage"));
    EXPECT_FALSE(FolderExists(Game));
    EXPECT_EQ(ExtractFileName(GameSim->GameFilePath).substr(0, 8), "Heritage");
    EXPECT_TRUE(FileExists(GameSim->GameFilePath));
    EXPECT_EQ(FindLastPlayed(), GameSim->GameFilePath);
    // "tag" is in its name, which was once taken for a marker.
    EXPECT_TRUE(RestoreBackupFolder(GameSim->GameFilePath));
}

TEST_F(GameFolders, NamesThatLeadElsewhereAreRefused) {
    platform::MakeFolders(JoinPath(ExtractFileDir(Game), "Taken"));
    const std::string longest(255, 'a'); // for a folder, but its files have longer names
    for (const char* name : {"", "..", "a\\b", "a/b", "a~b", "Saves", "Taken", "c:d", longest.c_str()}) {
        SCOPED_TRACE(name);
        EXPECT_FALSE(RenameSavedGameFolder(File, name));
        EXPECT_TRUE(FileExists(File));
    }
}

TEST_F(GameFolders, WhatMayNotBeWrittenIsNeitherLostNorReportedAsDone) {
    using std::filesystem::perms;
    const auto rename = [this] { return RenameSavedGameFolder(File, "Heritage"); };
    const auto restore = [this] { return RestoreBackupFolder(File); };
    const auto copy = [] { return CopyGameInPlay("Copy"); };
    const auto remove = [this] { return DeleteSavedGameFolder(File); };
    const struct {
        const char* ReadOnly;
        std::vector<std::function<bool()>> Commands;
    } cases[] = {{"..", {rename, copy, remove}}, {".", {rename, restore, remove}}, {"Backup2", {rename}}};
    const std::filesystem::path game = platform::RealPath(Game);
    const auto readAll = [&] {
        std::map<std::string, std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(game.parent_path()))
            files[entry.path()] = ReadFileBytes(platform::GamePath(entry.path().native())).value_or("a folder");
        return files;
    };
    setenv("XDG_DATA_HOME", (Folder.Path() / "Data").c_str(), 1);
    const auto before = readAll();
    const HeldToPermissions likeEverybody;
    for (const auto& [folder, commands] : cases) {
        SCOPED_TRACE(folder);
        const std::filesystem::path place = std::filesystem::weakly_canonical(game / folder);
        permissions(place, perms::owner_read | perms::owner_exec);
        for (const auto& command : commands) EXPECT_FALSE(command());
        permissions(place, perms::owner_all);
        EXPECT_EQ(readAll(), before);
    }
}

TEST_F(GameFolders, ATurnIsBackAlsoWhenItsBackupCanNotBeDeleted) {
    const std::filesystem::path backup = platform::RealPath(JoinPath(Game, "Backup1"));
    const HeldToPermissions likeEverybody;
    permissions(backup, std::filesystem::perms::owner_read | std::filesystem::perms::owner_exec);
    EXPECT_TRUE(RestoreBackupFolder(File));
    permissions(backup, std::filesystem::perms::owner_all);
    EXPECT_EQ(ReadFileBytes(File), "before");
    EXPECT_TRUE(GameSim->Factions->Count() == 0) << "orders would go to the turn that is taken back";
}

TEST_F(GameFolders, NothingIsTouchedThroughALink) {
    const TempFolder elsewhere;
    const std::string letter = elsewhere.Write("Test.txt", "a letter");
    const std::filesystem::path game = platform::RealPath(Game);
    setenv("XDG_DATA_HOME", (Folder.Path() / "Data").c_str(), 1);
    create_directory_symlink(elsewhere.Path(), game / "Letters");
    ASSERT_TRUE(DeleteFolderTree(JoinPath(Game, "Backup1")));
    create_directory_symlink(elsewhere.Path(), game / "Backup1");
    EXPECT_TRUE(RenameSavedGameFolder(File, "Heritage"));
    RestoreBackupFolder(GameSim->GameFilePath);
    EXPECT_TRUE(DeleteSavedGameFolder(GameSim->GameFilePath));
    EXPECT_FALSE(FolderExists(ExtractFileDir(GameSim->GameFilePath)));
    EXPECT_EQ(ReadFileBytes(letter), "a letter");
}

TEST_F(GameFolders, AGameThatIsBeingHostedIsLeftAlone) {
    const platform::FolderLock host(Game);
    EXPECT_FALSE(DeleteSavedGameFolder(File));
    EXPECT_FALSE(RestoreBackupFolder(File));
    EXPECT_FALSE(RenameSavedGameFolder(File, "Other"));
    EXPECT_FALSE(CopyGameInPlay("Other"));
    EXPECT_TRUE(FileExists(File));
}

} // namespace
