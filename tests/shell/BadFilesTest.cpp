// Files of the screen that are missing or damaged: most cost only what they hold, and a few the program, with a
// message.
#include "foundation/texts/UText.h"
#include "support/screen/Player.h"

#include <regex>

TEST(BadFiles, CostOnlyWhatTheyHold) {
    ExpectLog("Unable to get the texture");
    ExpectLog("Incorrect File:");
    ExpectLog("Tick.wav not found.");
    Player p({1366, 768}, {}, [](TGameFiles& game) {
        game.Write("Graphics/MenuLogo.png", "no picture");
        game.Write("FrontEnd/AAA.dfm", "");
        game.Remove("Sounds/Tick.wav");
        game.Write("GameData/Fonts.ini",
                   std::regex_replace(game.Read("GameData/Fonts.ini"), std::regex("Linux[^\r\n]*"), "No Such Face"));
    });
    p.Wait(10);
    EXPECT_EQ(CountLogged("Unable to get the texture"), 1);
    p.Screenshot("bad-files");
    p.Click("GUIMainMenu.btnContinue");
    p.WaitFor("MAPMENU");
}

TEST(BadFiles, WithoutThemNothingCanBePlayed) {
    const std::pair<const char*, std::function<void(TGameFiles&)>> cases[] = {
        {"Failed to find ini file for sounds", [](TGameFiles& game) { game.Remove("Sounds/Sounds.ini"); }},
        {"FrontEnd/GUIMainMenu.dfm is missing or damaged.",
         [](TGameFiles& game) { game.Remove("FrontEnd/GUIMainMenu.dfm"); }},
        {"Settings/LocalStrings.csv is damaged",
         [](TGameFiles& game) {
             const std::string texts = game.Read("Settings/LocalStrings.csv");
             game.Write("Settings/LocalStrings.csv", texts.substr(0, texts.find('\n', texts.size() / 2)));
         }},
        {"UID in file",
         [](TGameFiles& game) {
             game.Write("FrontEnd/MAPMENU.fte", ReplaceEach(game.Read("FrontEnd/MAPMENU.fte"), "UID =", "ID ="));
         }},
    };
    for (const char* line : {"Unexpected message box:", "GUIMainMenu is missing."}) AllowLog(line);
    for (const auto& [reason, change] : cases) {
        ExpectLog(reason);
        try {
            Player({1366, 768}, {}, change);
            ADD_FAILURE() << reason;
        } catch (const std::exception& failure) {
            EXPECT_STREQ(failure.what(), "The program ended at its start, with an error");
        }
    }
}
