// The small dialogs, as they are played.
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "settings/USettings.h"
#include "support/screen/Player.h"

TEST(Dialogs, ANameIsTypedIntoTheClassicPanel) {
    Player p({1024, 768}, "", ClassicPanels);
    const std::string played = std::exchange(LastPlayedGame, "");
    p.Click("MAINMENU.ContinueGame");
    p.Wait(3);
    p.Screenshot("classic-menu-at-first");
    EXPECT_FALSE(p.FindText("There is no game")) << "the button is grey";
    LastPlayedGame = played;
    p.Click("MAINMENU.ContinueGame");
    OnSaveGame(AskForName::Yes);
    p.WaitFor("STRINGEDIT");
    p.Type("Bath 2/");
    p.Wait(3);
    p.Screenshot("string-edit");
    EXPECT_EQ(GameStates.InputText, "Bath2") << "blanks and slashes are in no name of a game";
    EXPECT_TRUE(GameStates.IsInState(stMilitary));
    p.Press("Backspace");
    p.Wait(2);
    EXPECT_EQ(GameStates.InputText, "Bath");
    p.Click("STRINGEDIT.CancelAction");
    p.Wait(2);
    EXPECT_FALSE(GameStates.IsInState(stStringEdit));
}
