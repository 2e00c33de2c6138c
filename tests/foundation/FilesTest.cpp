// Paths, the finding of files, and wrapped files.
#include "foundation/files/UFiles.h"

#include "foundation/Fixture.h"
#include "foundation/files/UPaths.h"
#include "foundation/files/UZekZip.h"
#include "foundation/maths/UDice.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "platform/Zip.h"

using testing::ElementsAre;

TEST(FileNames, PartsOfAPath) {
    EXPECT_EQ(FileNameNoExt("a.b\\Game.old.scn"), "Game.old");
    EXPECT_EQ(ChangeFileExt("a.b\\Game", ".tmp"), "a.b\\Game.tmp");
    EXPECT_EQ(LastFolderName("x\\Saves\\Game.scn"), "\\Saves");
    EXPECT_EQ(LastFolderName("Saves\\Game.scn"), "Saves");
    EXPECT_EQ(LastFolderName("Game.scn"), "");
    EXPECT_EQ(JoinPath("a\\\\", "\\b"), "a\\b");
    EXPECT_TRUE(IsPlainFileName("Caf\xE9 1805~FRA.ord"));
    for (const char* name : {"", "..", "a\\b", "a/b", "c:", "*", "a\n"}) EXPECT_FALSE(IsPlainFileName(name)) << name;
}

TEST(FileNames, Masks) {
    struct {
        const char *Name, *Mask;
        bool Matches;
    } cases[] = {
        {"X.OPT", "*.opt", true}, {"x.opt.bak", "*.opt", false}, {"a.opt.opt", "*.opt", true}, {"ab", "a?*", true},
        {"a", "a?", false},       {"B1", "[a-c][!2]", true},     {"d1", "[a-c]1", false},      {"[x", "[x", true},
    };
    for (const auto& c : cases) EXPECT_EQ(MatchesMask(c.Name, c.Mask), c.Matches) << c.Name << " " << c.Mask;
}

using Files = FoundationTest;

TEST_F(Files, SubfoldersComeInTheirPlace) {
    const std::string d = Temp.Write("d.ter", ""), x = Temp.Write("C/x.ter", ""), b = Temp.Write("b.TER", "");
    Temp.Write("a.txt", "");
    EXPECT_THAT(FindFiles(Temp.GamePath("*.ter"), Recurse::Yes), ElementsAre(b, x, d));
    EXPECT_THAT(FindFiles(Temp.GamePath("*.ter")), ElementsAre(b, d));
}

TEST_F(Files, CopyingAndMovingOverwriteOnlyOnRequest) {
    const std::string a = Temp.Write("a", "new"), taken = Temp.Write("sub/A", "old");
    EXPECT_FALSE(CopyFileTo(a, taken, Overwrite::No));
    EXPECT_FALSE(MoveFileToFolder(a, Temp.GamePath("sub")));
    EXPECT_EQ(Temp.Read("sub/A"), "old");
    EXPECT_TRUE(CopyFileTo(a, taken, Overwrite::Yes));
    EXPECT_EQ(Temp.Read("sub/A"), "new");
    EXPECT_TRUE(DeleteFolder(Temp.GamePath("sub")));
    EXPECT_FALSE(Temp.Has("sub"));
}

TEST_F(Files, AFileThatStaysIsAFailure) {
    EXPECT_FALSE(DeleteMatchingFiles("\\proc\\self\\status"));
}

TEST_F(Files, KindsGoByTheirSignatures) {
    struct {
        const char* Bytes;
        FileKind Kind;
    } cases[] = {{"PK\3\4", FileKind::Zip},   {"Rar!", FileKind::Rar},    {"1234567**ACE**", FileKind::Ace},
                 {"5\r\nV", FileKind::Plain}, {"// $a", FileKind::Plain}, {"PK", FileKind::Plain}};
    for (const auto& c : cases) EXPECT_EQ(DetectFileKind(Temp.Write("file", c.Bytes)), c.Kind) << c.Bytes;
    EXPECT_EQ(DetectFileKind(Temp.GamePath("missing")), FileKind::Unreadable);
}

TEST_F(Files, AWrappedGameSurvivesLeftoversAndAFullDisk) {
    ArchivePassword = "secret";
    const std::string game = Temp.GamePath("game.hst");
    Temp.Write("game.tmp", "leftover");
    ASSERT_TRUE(SaveToArchive(game, "turn 1", Wrapped::Yes));
    {
        const platform::FullDisk full;
        EXPECT_FALSE(SaveToArchive(game, "turn 2", Wrapped::Yes));
    }
    const TLoadedFile loaded = LoadFromArchive(game).value();
    EXPECT_EQ(loaded.Bytes, "turn 1");
    EXPECT_TRUE(loaded.WasWrapped);

    ArchivePassword = "other";
    ExpectLog("seems corrupted");
    EXPECT_FALSE(LoadFromArchive(game));
}

TEST_F(Files, AnEntryNameLeadsNowhere) {
    const std::string archive = Temp.Write("in/game.ord", platform::Zip("../x", "orders", "").value());
    EXPECT_TRUE(ExtractFromZip(archive, ""));
    EXPECT_THAT(FindFiles(Temp.GamePath("*"), Recurse::Yes), ElementsAre(archive, Temp.GamePath("in/game.tmp")));
    EXPECT_EQ(Temp.Read("in/game.tmp"), "orders");
}

TEST_F(Files, AnArchiveOfTwoFilesIsRefused) {
    EXPECT_TRUE(ZipFilesTo(Temp.Write("a", "1"), Temp.GamePath("two.zip"), "", KeepSource::No));
    EXPECT_FALSE(Temp.Has("a"));
    Temp.Write("b", "2");
    ASSERT_EQ(platform::RunProgram("zip", {"-qj", Temp.Path() / "two.zip", Temp.Path() / "b"}).ExitCode, 0);
    ExpectLog("None or more than one extracted file");
    EXPECT_FALSE(ExtractFromZip(Temp.GamePath("two.zip"), ""));
}

class Paths : public FoundationTest {
protected:
    Paths() {
        Temp.Write("config/user-dirs.dirs", "XDG_DOCUMENTS_DIR=\"" + (Temp.Path() / "docs").native() + "\"\n");
        setenv("XDG_CONFIG_HOME", (Temp.Path() / "config").c_str(), 1);
        setenv("XDG_STATE_HOME", (Temp.Path() / "state").c_str(), 1);
    }
    ~Paths() override {
        unsetenv("XDG_CONFIG_HOME");
        unsetenv("XDG_STATE_HOME");
    }
};

TEST_F(Paths, WhoNamesTheModFolder) {
    struct {
        Lines Arguments;
        const char *Ini, *Want;
    } cases[] = {{{"ModPath", "Foo\\"}, "Bar", "Foo\\"}, {{"MOD Foo"}, "Bar", "Foo\\"},
                 {{"mod:Foo"}, "Bar", "Foo\\"},          {{"MOD "}, "Bar", "WEX\\"},
                 {{"host", "Mod"}, "Bar\r\n", "Bar\\"},  {{}, "\r\nBar", "WEX\\"}};
    for (const auto& c : cases) {
        Temp.Write("modpath.ini", c.Ini);
        InitPaths(Temp.GamePath(), c.Arguments);
        EXPECT_EQ(ModFolder, c.Want);
    }
}

TEST_F(Paths, UserPathModeMovesOnlyWhatIsWritten) {
    Temp.Write("Foo/UserPath.ini", "");
    Temp.Write("Foo/WEX/GameData/PRDices.ini", "5\n6\n");
    ASSERT_TRUE(SetPaths(Temp.GamePath("Foo"), {}));
    EXPECT_EQ(TerrainsFolder, Temp.GamePath("Foo/WEX/GameData/Terrains"));
    EXPECT_EQ(AILogsFolder, Temp.GamePath("docs/My Games/Foo/WEX/Logs/AI/"));
    EXPECT_TRUE(Temp.Has("docs/My Games/Foo/WEX/Saves"));
    EXPECT_THAT(PreRolledDice, ElementsAre(5, 6));
}

TEST_F(Paths, FoldersFallBackToTheUsersOwnThenGiveUp) {
    Temp.Write("Foo/WEX/Saves", "a file in the way");
    ASSERT_TRUE(SetPaths(Temp.GamePath("Foo"), {}));
    EXPECT_EQ(SavesFolder, Temp.GamePath("state/ZEK/Saves"));
    EXPECT_EQ(LogsFolder, Temp.GamePath("Foo/WEX/Logs"));

    DeleteFolderTree(Temp.GamePath("state"));
    Temp.Write("state", "another");
    ExpectLog("Unable to create log&save directories");
    EXPECT_FALSE(SetPaths(Temp.GamePath("Foo"), {}));
}
