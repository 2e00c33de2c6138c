// What only the game's own readers can find wrong in a game folder is told with the line of its source.
#include "foundation/texts/UText.h"
#include "support/Support.h"

#include "platform/System.h"

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

struct TSpoiltGame {
    TempFolder Folder;

    TSpoiltGame() {
        for (const char* name : {"Aliases", "Events", "GameData", "Includes", "Scripts", "Settings", ".sources"})
            fs::copy(BuildDir() / "sample" / name, Folder.Path() / name, fs::copy_options::recursive);
    }

    void Replace(const std::string& file, std::string_view text, std::string_view other) {
        std::string bytes = Folder.Read(file);
        ASSERT_NE(bytes.find(text), bytes.npos) << text;
        Folder.Write(file, bytes.replace(bytes.find(text), text.size(), other));
    }

    /// What makescenarios says of it; it must refuse.
    std::string Slips() {
        EXPECT_NE(Run(), 0);
        return Folder.Read("out");
    }
    int Run() const {
        const std::string folder = Folder.Path().string(), out = folder + "/out";
        const std::string command = (BuildDir() / "tools/makescenarios").string() + " " + folder + " " + folder;
        return std::system((command + " >" + out + " 2>&1").c_str());
    }
};

} // namespace

TEST(MakeScenarios, SlipsAreToldWithTheLineOfTheirSource) {
    TSpoiltGame game;
    game.Replace("GameData/Models/001.mdl", "OffFire = 10", "OffFyre = 10");
    game.Replace("GameData/Models/001.mdl", "TechUpg = $mdlRifleInfantry", "TechUpg = $mdlLineInfantry");
    game.Replace("GameData/Models/002.mdl", "NationTag = CMN", "NationTag = CDW");
    game.Replace("GameData/Merchandises/013.mer", "Price = 8", "Price = 8O");
    game.Replace("GameData/Research/000.res", "Kind = 1", "Kind = 1\r\nRIMustMaster = $resMagazineRifles");
    game.Replace("GameData/RgnDecisions/001.rgd", "Inp_Abs_Capital = 15", "Inp_Abs_Capital = l5");
    game.Replace("GameData/Structures/004.str", "*NavalRepair* 1", "*NavalRepear* 1");
    game.Replace("Settings/Game.opt", "rulSocialMode", "rulSocialMood");
    const std::string lists = game.Slips();
    for (const char* slip :
         {"nothing reads the key OffFyre", "no nation has the tag CDW", "Price is a number, and not \"8O\"",
          "Long-Range Rifles needs itself", "Inp_Abs_Capital is a number, and not \"l5\"",
          "nothing reads the key rulSocialMood", "nothing asks for the attribute *NavalRepear*"})
        EXPECT_THAT(lists, HasSubstr(slip));
    for (const char* slip : {"Models.txt:[0-9]+: nothing reads the key OffFyre",
                             "Models.txt:[0-9]+: Model UID 1 Self Referencing", "Research.txt:[0-9]+: .*needs itself"})
        EXPECT_THAT(lists, testing::ContainsRegex(slip));
}

TEST(MakeScenarios, SlipsInScriptsAreToldBeforeAnyRuns) {
    TSpoiltGame game;
    game.Replace("Events/Narrows.sct", "ChangeFacMorale = 3", "ChangeFacMoral = 3");
    game.Replace("Events/Tutorial.sct", "EndEvent", "");
    const std::string slips = game.Slips();
    EXPECT_THAT(slips, testing::ContainsRegex("files/Events/Narrows.sct:[0-9]+: there is no keyword ChangeFacMoral"));
    EXPECT_THAT(slips, HasSubstr("has no EndEvent"));
}

TEST(MakeScenarios, BlanksBesideTheSeparatorsOfScriptsMakeNoDifference) {
    TSpoiltGame game;
    for (const char* folder : {"Events", "Includes", "Scripts"})
        for (const auto& file : fs::directory_iterator(game.Folder.Path() / folder)) {
            const std::string name = Concat(folder, "/", file.path().filename().string());
            game.Folder.Write(name, ReplaceEach(ReplaceEach(game.Folder.Read(name), ";", " ; "), "|", " ; "));
        }
    EXPECT_EQ(game.Run(), 0) << game.Folder.Read("out");
    fs::copy(BuildDir() / "sample/Scens", game.Folder.Path() / "Usual");
    EXPECT_TRUE(game.Folder.Read("Scens/Narrows.scn") == game.Folder.Read("Usual/Narrows.scn"));
}

TEST(MakeScenarios, EventsThatNothingRunsAreTold) {
    TSpoiltGame game;
    game.Folder.Write("Events/Narows.sct", "// Ours\r\n");
    EXPECT_THAT(game.Slips(), HasSubstr("no scenario has the ScenName Narows.scn"));
}

TEST(MakeScenarios, AScenarioNeedsTimeToBePlayed) {
    TSpoiltGame game;
    game.Replace("Scripts/Narrows.ini", "ScenEnd = 1005/01/01", "");
    EXPECT_THAT(game.Slips(), HasSubstr("it has no ScenEnd after its ScenStart"));
}
