// The game's paths on a Linux disk.
#include "platform/FileSystem.h"

#include "support/Support.h"

using namespace platform;
namespace fs = std::filesystem;

namespace {

std::vector<std::string> Names(std::string_view folder) {
    std::vector<std::string> names;
    for (const FolderEntry& entry : ListFolder(folder)) names.push_back(entry.Name);
    return names;
}

} // namespace

TEST(FileSystem, FindsNamesInAnyLetterCaseAndEncoding) {
    TempFolder temp;
    temp.Write("GameData/R\xC3\xA9gions/One.RGN", "utf-8 name");
    temp.Write("GameData/Caf\xE9.txt", "western name");
    const std::string root = temp.GamePath();

    EXPECT_EQ(ReadFile(root + "\\gamedata\\R\xC9GIONS\\one.rgn"), "utf-8 name");
    EXPECT_EQ(ReadFile(root + "\\GAMEDATA\\caf\xE9.TXT"), "western name");
    EXPECT_EQ(ReadFile(root + "\\gamedata\\two.rgn"), std::nullopt);
    EXPECT_EQ(ReadFile(root + "\\gamedata"), std::nullopt);

    ASSERT_TRUE(ReplaceFile(root + "\\gamedata\\r\xE9gions\\ONE.rgn", "new"));
    EXPECT_EQ(temp.Read("GameData/R\xC3\xA9gions/One.RGN"), "new");
    EXPECT_EQ(Names(root + "\\GameData\\R\xE9gions").size(), 1u);
}

TEST(FileSystem, NamesOutsideTheCodePageLeadBackToTheirFiles) {
    TempFolder temp;
    temp.Write("\xCE\xA9mega/a\\b.txt", "found");
    const std::string folder = temp.GamePath() + "\\" + Names(temp.GamePath()).at(0);
    EXPECT_EQ(ReadFile(folder + "\\" + Names(folder).at(0)), "found");
}

TEST(FileSystem, NoByteOfANameSmugglesInAnotherPath) {
    TempFolder temp;
    const std::string file = temp.Write("a/b", "secret");
    EXPECT_FALSE(IsFile(file + std::string("\0.txt", 5)));
    EXPECT_FALSE(IsFile(temp.GamePath("a") + "\x7F"
                                             "2Fb"));
}

TEST(FileSystem, ListsByNameAndSkipsLinksThatLoop) {
    TempFolder temp;
    for (const char* name : {"b", "C", "_x", "A/inner", "a1"}) temp.Write(name, "");
    fs::create_directory_symlink(temp.Path(), temp.Path() / "A/loop");
    EXPECT_THAT(Names(temp.GamePath()), testing::ElementsAre("A", "a1", "b", "C", "_x"));
    EXPECT_THAT(Names(temp.GamePath("A")), testing::ElementsAre("inner"));
}

TEST(FileSystem, AFullDiskLeavesTheOldFileAndNothingElse) {
    TempFolder temp;
    const std::string file = temp.Write("game.hst", "old turn");
    {
        const FullDisk full(".hst");
        EXPECT_FALSE(ReplaceFile(file, "new turn"));
        EXPECT_FALSE(ReplaceFile(temp.GamePath("other.hst"), "new game"));
    }
    EXPECT_EQ(temp.Read("game.hst"), "old turn");
    EXPECT_THAT(Names(temp.GamePath()), testing::ElementsAre("game.hst"));
    EXPECT_FALSE(AppendToFile("\\dev\\full", "line"));
}

TEST(FileSystem, RemovingATreeTakesReadOnlyFoldersAndFollowsNoLink) {
    TempFolder temp;
    temp.Write("tree/locked/.hidden", "");
    temp.Write("outside/keep", "");
    fs::create_directory_symlink(temp.Path() / "outside", temp.Path() / "tree/link");
    fs::permissions(temp.Path() / "tree/locked", fs::perms::owner_read | fs::perms::owner_exec);

    EXPECT_TRUE(RemoveTree(temp.GamePath("TREE") + "\\"));
    EXPECT_FALSE(temp.Has("tree"));
    EXPECT_TRUE(temp.Has("outside/keep"));
    EXPECT_FALSE(RemoveTree(""));
}

TEST(FileSystem, TrashKeepsFilesOfTheSameNameApart) {
    TempFolder temp;
    setenv("XDG_DATA_HOME", (temp.Path() / "data").c_str(), 1);
    const std::string deep = std::string(200, 'd') + "/" + std::string(200, 'e') + "/my game.hst";
    EXPECT_TRUE(MoveToTrash(temp.Write(deep, "first")));
    EXPECT_TRUE(MoveToTrash(temp.Write(deep, "second")));
    EXPECT_FALSE(MoveToTrash(temp.GamePath(deep)));
    temp.Write("Narrows/Backup1/Narrows.hst", "third");
    EXPECT_TRUE(MoveToTrash(temp.GamePath("Narrows")));
    unsetenv("XDG_DATA_HOME");

    EXPECT_EQ(temp.Read("data/Trash/files/my game.hst"), "first");
    EXPECT_EQ(temp.Read("data/Trash/files/my game.hst.2"), "second");
    EXPECT_EQ(temp.Read("data/Trash/files/Narrows/Backup1/Narrows.hst"), "third");
    EXPECT_FALSE(temp.Has("Narrows"));
    EXPECT_THAT(temp.Read("data/Trash/info/my game.hst.trashinfo"),
                testing::HasSubstr("e/my%20game.hst\nDeletionDate="));
}

TEST(FileSystem, WhatAKilledWriterLeftIsClearedAway) {
    TempFolder temp;
    temp.Write(".new-2000000000", "no process has this number");
    temp.Write(".new-1", "the first process is still at work");
    ASSERT_TRUE(ReplaceFile(temp.GamePath("a.txt"), "a"));
    EXPECT_THAT(Names(temp.GamePath()), testing::ElementsAre(".new-1", "a.txt"));
}
