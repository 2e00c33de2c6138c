// Somebody deletes or renames the files of a game while it is open. The player is told so, and loses nothing else.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "support/screen/Commander.h"

namespace {

using testing::HasSubstr;
namespace fs = std::filesystem;

constexpr int LongWhile = 1000; // frames

/// Away, and back again when it is over.
class TMoved {
public:
    explicit TMoved(std::string_view path) : Place(platform::RealPath(path)) { fs::rename(Place, Away()); }
    TMoved(const TMoved&) = delete;
    ~TMoved() { fs::rename(Away(), Place); }

private:
    fs::path Away() const { return Place.string() + "-old"; }
    fs::path Place;
};

class LostFiles : public testing::Test {
protected:
    ~LostFiles() override { EXPECT_FALSE(Display().TerminationRequested); }

    /// Whoever has gone away during the turn finds the reason, and then has the time to read it.
    void ExpectToldUntilRead(const std::string& reason) {
        P.WaitUntil("the refusal", [] { return GameStates.IsMainMenuOnly(); }, 5000);
        P.Wait(LongWhile);
        EXPECT_THAT(Screen.Status.Text, HasSubstr(reason));
        P.Screenshot("lost-files-hosting");
        P.Point(TPoint{500, 20});
        P.Wait(LongWhile);
        EXPECT_EQ(Screen.Status.Text, "");
    }

    Commander P{{1024, 768}, "", "Narrows", [](TGameFiles& game) {
                    for (const char* file : {"Events/Narrows.sct", "Scens/Narrows.scn"})
                        game.Write(file, game.Read(file));
                }};
};

} // namespace

TEST_F(LostFiles, AGameWithoutItsFolderSaysSoAndGoesOnWhenThatIsBack) {
    AllowLog("Unable to save");
    P.Start();
    {
        const TMoved folder(ExtractFileDir(GameSim->GameFilePath));
        for (const char* key : {"Ctrl+Shift+S", "Ctrl+F9"}) {
            Screen.Status = {};
            P.Press(key);
            P.Wait(LongWhile);
            EXPECT_THAT(Screen.Status.Text, HasSubstr("Saves/Narrows is gone")) << key;
        }
        P.Screenshot("lost-files-map");
        P.Press("Escape");
        P.Wait(3);
        ASSERT_TRUE(GameStates.IsMainMenuOnly());
        EXPECT_THAT(Screen.Status.Text, HasSubstr("Saves/Narrows is gone")) << "\"Continue\" can't lead back";
    }
    P.Wait(30); // the menu looks once a second what is there
    P.Click("GUIMainMenu.btnContinue");
    P.WaitUntil("the map", [] { return OpenStates.IsInSubState(); });
}

TEST_F(LostFiles, AHostedTurnIsStoredWholeOrNotAtAll) {
    AllowLog("");
    const std::string hostFile = JoinPath(SavesFolder, "Narrows\\Narrows.hst");
    const std::string before = *platform::ReadFile(hostFile);
    P.Start();
    P.BeginHosting();
    {
        const TMoved events(JoinPath(EventsFolder, "Narrows.sct"));
        ExpectToldUntilRead("Events lacks Narrows.sct");
    }
    EXPECT_TRUE(platform::ReadFile(hostFile) == before);

    P.Start();
    P.BeginHosting();
    const TMoved folder(ExtractFileDir(hostFile));
    ExpectToldUntilRead("Saves/Narrows is gone");
}

TEST_F(LostFiles, AScenarioThatIsGoneIsNotBegun) {
    AllowLog("The game is not opened");
    for (const char* button : {"GUIMainMenu.btnNewGame", "GUINewScen.btnFile3", "GUINewScen.btnSide1"}) {
        P.Click(button);
        P.Wait(2);
    }
    const TMoved scenario(JoinPath(ScensFolder, "Narrows.scn"));
    P.Click("GUINewScen.btnGO");
    P.Wait(5);
    EXPECT_THAT(Screen.Status.Text, HasSubstr("Narrows.scn is missing"));
}
