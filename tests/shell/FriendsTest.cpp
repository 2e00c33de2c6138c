// Two friends send each other the files of a game. They know docs/playing.md, and make the usual mistakes.
#include "commands/UScreen.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "platform/FileSystem.h"
#include "support/screen/Commander.h"

#include <fstream>

namespace {

using testing::HasSubstr;
namespace fs = std::filesystem;

constexpr const char *Host = "CDV", *Guest = "STU";

/// One machine, with the game installed and its own saved games.
class TMachine {
public:
    TMachine() {
        fs::copy(BuildDir() / "zek", Folder.Path() / "zek");
        fs::copy(BuildDir() / "sample", Folder.Path() / "Game",
                 fs::copy_options::recursive | fs::copy_options::skip_symlinks);
        Folder.Write("ModPath.ini", "Game\n");
        UseTurnFiles(Folder.Read("Game/Settings/Game.opt"),
                     [&](std::string_view text) { Folder.Write("Game/Settings/Game.opt", text); });
        fs::create_directory(Saves());
    }

    fs::path Saves() const { return Folder.Path() / "Game/Saves"; }

    /// He starts the program, plays, and quits.
    void Play(const std::function<void(Commander&)>& play) const {
        Commander p({1024, 768}, "", "Narrows", [](TGameFiles& game) {
            UseTurnFiles(game.Read("Settings/Game.opt"),
                         [&](std::string_view text) { game.Write("Settings/Game.opt", text); });
        });
        const fs::path used = platform::RealPath(SavesFolder);
        fs::remove_all(used);
        fs::copy(Saves(), used, fs::copy_options::recursive);
        p.Wait(30); // the menu looks once a second what is there
        play(p);
        fs::remove_all(Saves());
        fs::copy(used, Saves(), fs::copy_options::recursive);
    }

    /// The error output; empty when the turn was hosted.
    std::string HostWithoutWindow(const std::string& game) const {
        const std::string command = Concat("cd '", Folder.Path().string(), "' && ./zek host ", game, " >out 2>err");
        const int status = std::system(command.c_str());
        const std::string errors = Folder.Read("err");
        EXPECT_EQ(status == 0, errors.empty()) << errors;
        return errors;
    }
    std::string GetOutput() const { return Folder.Read("out"); }

private:
    static void UseTurnFiles(const std::string& options, const auto& write) {
        write(ReplaceEach(options, "sysNFS = 1", "sysNFS = 0"));
    }

    TempFolder Folder;
};

void Send(const fs::path& file, const fs::path& target) {
    fs::create_directories(target.parent_path());
    fs::copy_file(file, target, fs::copy_options::overwrite_existing);
}

std::string OrderOf(std::string_view nation, int month) {
    return Concat("Column ", month, " of ", nation);
}

/// An order that is there next month: the largest force gets that name.
void GiveOrders(int month) {
    TGroup* largest = nullptr;
    for (TGroup* group : GameSim->PlayerFaction->Groups)
        if (!largest || group->Count() > largest->Count()) largest = group;
    largest->CustomName = OrderOf(GameSim->PlayerFaction->GetTag(), month);
}

bool IsCarriedOut(std::string_view nation, int month) {
    const TFaction& faction = *GameSim->Factions->GetFactionByTag(nation);
    return std::ranges::any_of(faction.Groups,
                               [&](const TGroup* group) { return group->CustomName == OrderOf(nation, month); });
}

bool Heard(const std::string& text) {
    return std::ranges::any_of(*GameSim->PlayerFaction->Events,
                               [&](const TGameEvent* message) { return ContainsStr(message->GetDisplayText(), text); });
}

/// Nobody else's turn file tells where a player has looked.
int FindViewInWholeGame(std::string_view nation) {
    constexpr int viewLine = 7;
    const int uid = GameSim->Factions->GetFactionByTag(nation)->UID;
    const TTextLines game = ReadGameFile(GameSim->GetHostFilePath());
    const auto blocks = FindBlocks(game, "Faction");
    return IntOfLine(*std::ranges::find(blocks, uid, TFaction::PeekBlockUID), viewLine);
}

/// Whoever has left a question open or a page unread is told first.
void PressEndTurn(Commander& p) {
    constexpr int mostQuestions = 5;
    for (int press = 0; press <= mostQuestions; ++press) {
        p.Press("Ctrl+F9");
        p.Wait(5);
        const std::string& told = Screen.Status.Text;
        if (!ContainsStr(told, "waits for") && !ContainsStr(told, "This page has come too")) return;
    }
}

/// The guest has the files of his own side alone, which is chosen for him.
void OpenMail(Commander& p) {
    p.OpenSavedGames();
    for (const std::string& button : {Concat("btnFile", Commander::FindSavedGame("Duel")), std::string("btnGO")}) {
        p.Click("GUILoadGame." + button);
        p.Wait(2);
    }
}

/// The news of the new turn would tell how the replay ends. The map is where he left it a month ago.
void WatchReplay(Commander& p) {
    p.WaitUntil("the replay", [] { return GameStates.IsInState(stReplay); });
    p.Wait(30);
    EXPECT_FALSE(IsReadingPage());
    p.Press("Escape");
    p.WaitUntil("the news", [] { return IsReadingPage(); });
    EXPECT_EQ(RenderInfos.OffsetX, GameSim->PlayerFaction->Seat.ViewX);
}

class Friends : public testing::Test {
protected:
    const TMachine Hosts, Guests;
    const fs::path Game = Hosts.Saves() / "Narrows", Mail = Guests.Saves() / "Duel";

    void SendTurn(const std::string& as = "Narrows~STU.trn") const {
        Send(Game / "Narrows~STU.trn", Mail / as);
        if (fs::exists(Game / "Replay_STU.rpl")) Send(Game / "Replay_STU.rpl", Mail / "Replay_STU.rpl");
    }
    void SendOrders(const std::string& as = "Narrows~STU.ord") const { Send(Mail / "Narrows~STU.ord", Game / as); }

    /// The guest opens the new turn, sees what came of his last orders, and ends it.
    void AnswerTurn(int month, bool isSecondTime = false) const {
        Guests.Play([&](Commander& p) {
            const bool watches = month == 3 && !isSecondTime;
            if (month > 1 && !isSecondTime)
                p.ExpectBox("Do you want to watch it?", watches ? DialogButton::Yes : DialogButton::No);
            OpenMail(p);
            if (watches) WatchReplay(p);
            p.WaitUntil("the map", [] { return OpenStates.IsInSubState(); });
            EXPECT_TRUE(p.HasSeenBoxes()) << month;
            ASSERT_EQ(GameSim->CurrentTurn, month);
            EXPECT_EQ(GameSim->PlayerFaction->GetTag(), Guest);
            if (month > 1) EXPECT_TRUE(IsCarriedOut(Guest, isSecondTime ? month : month - 1)) << month;
            GiveOrders(month);
            PressEndTurn(p);
            p.Wait(5);
            EXPECT_THAT(Screen.Status.Text, HasSubstr("Send Narrows~STU.ord to the host"));
            p.Screenshot(Concat("friends-", month));
        });
    }

    void ExpectRefused(const std::string& reason) const {
        EXPECT_THAT(Hosts.HostWithoutWindow("Narrows/Narrows~CDV.trn"), HasSubstr(reason));
    }
};

} // namespace

TEST_F(Friends, LoseNoOrdersInTenMonths) {
    AllowLog("No orders yet from");
    AllowLog("is no longer in turn");
    int month = 1;
    const auto end = [&](Commander& p) {
        GiveOrders(month);
        p.EndTurn();
        EXPECT_TRUE(IsCarriedOut(Host, month)) << month;
        EXPECT_THAT(Join(TellWhatToSend(), " "), HasSubstr("Send Narrows~STU.trn"));
        TReplay ofGuest;
        EXPECT_TRUE(ofGuest.LoadInfos(JoinPath(SavesFolder, "Narrows\\Replay_STU.rpl")));
        EXPECT_EQ(ofGuest.Infos.OffsetX, FindViewInWholeGame(Guest)) << "where he was";
        p.Screenshot("friends-hosted");
        ++month;
    };
    const auto hostMonth = [&] {
        Hosts.Play([&](Commander& p) {
            p.TakeUp("Narrows", 1);
            end(p);
        });
    };

    // January: the host ends his turn before his friend has had a chance.
    Hosts.Play([&](Commander& p) {
        p.StartNew(1);
        PressEndTurn(p);
        p.WaitFor("GUIAITakeOver.btnCancel");
        EXPECT_THAT(Screen.Status.Text, HasSubstr("No orders yet from the Sethuane League"));
        p.Screenshot("friends-asked");
        p.Click("GUIAITakeOver.btnCancel");
        p.Point("GUITopRight.btn_act_EndTurn");
        p.Wait(60);
        p.Screenshot("friends-whose-turn");
    });
    // The browser gives a second download another name.
    SendTurn("Narrows~STU (1).trn");
    AnswerTurn(month);
    SendOrders();
    hostMonth();

    // February: the file of January is still there. The orders come while the host is asked whether to do without.
    SendTurn("Narrows~STU (2).trn");
    AnswerTurn(month);
    Hosts.Play([&](Commander& p) {
        p.TakeUp("Narrows", 1);
        PressEndTurn(p);
        p.WaitFor("GUIAITakeOver");
        Send(Mail / "Narrows~STU.ord", fs::path(platform::RealPath(SavesFolder)) / "Narrows/Narrows~STU.ord");
        end(p);
        EXPECT_FALSE(GameStates.IsInState(stGUIAITakeOver)) << "that was about February";
    });
    fs::remove(Mail / "Narrows~STU (1).trn");
    fs::remove(Mail / "Narrows~STU (2).trn");

    // March: he has changed his mind, and sends his orders twice.
    SendTurn();
    AnswerTurn(month);
    SendOrders();
    AnswerTurn(month, true);
    SendOrders("Narrows~STU (1).ord");
    Hosts.Play([&](Commander& p) {
        p.TakeUp("Narrows", 1);
        GiveOrders(month);
        p.Press("Ctrl+Shift+S");
        p.Wait(3);
    });
    ExpectRefused("Narrows~STU (1).ord also holds orders of the Sethuane League");
    fs::rename(Game / "Narrows~STU (1).ord", Game / "Narrows~STU.ord");

    // The host has left his window open meanwhile, and saves once more.
    Hosts.Play([&](Commander& p) {
        p.TakeUp("Narrows", 1);
        const fs::path program = platform::RealPath(SavesFolder);
        EXPECT_EQ(Hosts.HostWithoutWindow("Narrows/Narrows~CDV.trn"), "");
        EXPECT_THAT(Hosts.GetOutput(),
                    HasSubstr("Send Narrows~STU.trn and Replay_STU.rpl to the player of the Sethuane League"));
        fs::remove_all(program);
        fs::copy(Hosts.Saves(), program, fs::copy_options::recursive);
        p.Press("Ctrl+Shift+S");
        p.Wait(3);
        EXPECT_THAT(Screen.Status.Text, HasSubstr("hosted already"));
        p.Press("Escape");
        EXPECT_TRUE(GameStates.IsMainMenuOnly());
        EXPECT_EQ(Screen.Status.Text, "") << "\"Continue\" leads to the next month, and not back";
        EXPECT_FALSE(fs::exists(program / "Narrows/Narrows~CDV.ord"));
    });
    ++month;

    // April: he sends the orders of March once more, and the host has not saved his own.
    const fs::path spent = Game / "Backup1/Narrows~STU.ord";
    Send(spent, Game / "Narrows~STU.ord");
    ExpectRefused("No orders yet from the Kingdom of Caldrevin");
    SendTurn();
    AnswerTurn(month);
    SendOrders();
    hostMonth();

    // May: the mail has cut the orders short. So is what the host has kept of his friend's turn, but he has his own.
    SendTurn();
    AnswerTurn(month);
    SendOrders();
    fs::resize_file(Game / "Narrows~STU.trn", 300);
    fs::resize_file(Game / "Narrows~STU.ord", fs::file_size(Game / "Narrows~STU.ord") / 2);
    Hosts.Play([&](Commander& p) {
        p.TakeUp("Narrows", 1);
        GiveOrders(month);
        PressEndTurn(p);
        p.Wait(5);
        EXPECT_THAT(Screen.Status.Text, HasSubstr("The orders of the Sethuane League can't be used"));
        EXPECT_EQ(GameSim->CurrentTurn, month);
    });
    SendOrders();
    hostMonth();

    // June: the friend is on holiday, and the computer plays for him.
    Hosts.Play([&](Commander& p) {
        p.TakeUp("Narrows", 1);
        GiveOrders(month);
        PressEndTurn(p);
        p.WaitFor("GUIAITakeOver.btnAccept");
        p.Click("GUIAITakeOver.btnAccept");
        p.WaitForNextTurn(month);
        EXPECT_TRUE(IsCarriedOut(Host, month));
        ++month;
    });
    SendTurn();
    Guests.Play([&](Commander& p) {
        p.ExpectBox("Do you want to watch it?", DialogButton::No);
        p.TakeUp("Duel", 2);
        EXPECT_TRUE(Heard("The computer gave them"));
        GiveOrders(month);
        PressEndTurn(p);
        p.Wait(5);
    });
    SendOrders();
    hostMonth();

    // August: the host takes the last turn back, and hosts it again.
    SendTurn();
    AnswerTurn(month);
    SendOrders();
    Hosts.Play([&](Commander& p) {
        p.OpenSavedGames();
        p.Click(Concat("GUILoadGame.btnFile", Commander::FindSavedGame("Narrows")));
        p.Click("GUILoadGame.btnFileService");
        p.ExpectBox("Take back the last turn", DialogButton::No);
        p.Click("GUILoadGame.btnFileRestore");
        p.Wait(3);
    });
    hostMonth();

    // September and October go by without a mistake.
    for (int quiet = 0; quiet < 2; ++quiet) {
        SendTurn();
        AnswerTurn(month);
        SendOrders();
        hostMonth();
    }
    EXPECT_EQ(month, 11);
}
