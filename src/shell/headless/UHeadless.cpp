// Hosting a turn unattended.
#include "shell/headless/UHeadless.h"

#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "host/UTurnDrafts.h"
#include "host/UWhoseTurn.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "settings/USettings.h"

namespace {

void Say(std::string_view text, LogLevel level = Reporting) {
    LogMsg({"BgHosting", text}, level, HostLog);
}

void SayRule() {
    Say(std::string(80, '*'));
}

void SayBanner() {
    SayRule();
    Say("*****                 ZEK Background Hosting                               *****");
    SayRule();
}

/// Nobody reads a hundred lines, or can answer questions. The log has them all; this is the one that counts.
bool Fail(std::string_view reason) {
    Say(reason, Error);
    platform::PrintError(reason);
    return false;
}

/// Nobody is there to answer.
class TUnattendedDisplay : public TDisplay {
public:
    TUnattendedDisplay() { SetDisplay(this); }
    ~TUnattendedDisplay() override { SetDisplay(nullptr); }

    std::string LastText;

    DialogButton ShowDialog(const TDialog& dialog) override {
        LastText = dialog.Text;
        const bool canRefuse = std::ranges::any_of(
            dialog.Buttons, [](const TDialog::Button& button) { return button.Result == DialogButton::No; });
        return canRefuse ? DialogButton::No : DialogButton::Ok;
    }
};

/// The reason that somebody has noted, or else where it stands.
bool FailToHost() {
    return Fail(DataFault().empty() ? Concat("The turn could not be hosted. The logs tell why: ", WholePath(LogsFolder))
                                    : DataFault());
}

bool RunTurn(THost& host) {
    if (const TLateOrders late = FindLateOrders(); !late.Reason.empty()) return Fail(late.Reason);
    if (!host.StartProcess()) return FailToHost();
    if (!host.Hosting) return Fail("Hosting stopped after the computer opponent, as aiFlushOnCalc asks.");
    while (host.Hosting) {
        LogMsg({"Host MakeStep"}, Reporting, HostLog);
        if (!host.MakeStep()) return FailToHost();
    }
    return true;
}

/// In the saves folder, whether or not the name says so.
std::string PathOfGame(std::string_view savedGame) {
    const std::string path = ReplaceEach(savedGame, "/", "\\");
    return StartsWithText(path, JoinPath(SavesFolder, "")) ? path : JoinPath(SavesFolder, path);
}

/// Why there is no game to be hosted under that name.
std::string WhyMissing(std::string_view savedGame) {
    const std::string path = ReplaceEach(savedGame, "/", "\\");
    return path.starts_with('\\') && FileExists(path)
               ? Concat(savedGame, " is not in the saves folder, ", WholePath(SavesFolder), ".")
               : Concat("There is no saved game ", savedGame, ".");
}

void TellWhereThingsAre(std::string_view path) {
    platform::PrintLine(Concat("Game files: ", WholePath(ExtractFileDir(path))));
    platform::PrintLine(Concat("Logs:       ", WholePath(LogsFolder)));
}

bool HostGame(std::string_view savedGame) {
    const OnExit closeLogs(CloseLogs);
    SayBanner();
    LogMsg({"BgHosting", "Data to Host:", savedGame}, Reporting, HostLog);
    SayRule();
    Say("Initializing...");
    const bool defined = LoadDefinitions([](const char* list) { Say(Concat("Creating ", list)); });
    if (!DataFault().empty()) return Fail(DataFault());
    if (!defined) return Fail("The game's definitions could not be loaded.");
    Say("Creating GameSim");
    TGameSim game;

    const std::string path = PathOfGame(savedGame);
    const platform::FolderLock lock(ExtractFileDir(path));
    if (lock.IsHeldByAnother()) return Fail("Another host is at work on this game.");
    if (!FileExists(path) && !IsTurnPending(HostFileBeside(path))) return Fail(WhyMissing(savedGame));
    if (!platform::MayWriteIn(ExtractFileDir(path)))
        return Fail(Concat(ShownPath(ExtractFileDir(path)), " can't be written in."));
    if (IsTurnPending(HostFileBeside(path))) {
        if (!THost::FinishInterruptedTurn(path)) return FailToHost();
        platform::PrintLine("The last hosting was stopped while it stored the new turn. That turn is in place now.");
        TellWhereThingsAre(path);
        return true;
    }
    SayRule();
    Say("Loading Game...");
    if (!LoadGameToHost(path)) return FailToHost();

    SayRule();
    Say("Hosting Process...");
    const int turn = game.CurrentTurn;
    for (const std::string& line : TellOrdersInVain()) platform::PrintLine(line);
    if (!RunTurn(*game.Host)) return false;
    SayBanner();
    platform::PrintLine(Concat("Hosted turn ", turn - game.StartTurn + 1, " (", TurnDateLabel(turn, WithComma::No),
                               ") of ", THost::GetScenarioBaseName(path), "."));
    if (game.IsGameOverTurn()) platform::PrintLine(Concat(strGameEnded, "."));
    for (const std::string& line : TellWhoseTurnItIs()) platform::PrintLine(line);
    TellWhereThingsAre(path);
    return true;
}

} // namespace

bool StartProgram() {
    StartFoundation();
    return LoadStartupSettings();
}

bool BackgroundHosting(std::string_view savedGame) {
    const TUnattendedDisplay display;
    return HostGame(savedGame);
}

bool StartAndHost(std::string_view savedGame) {
    TUnattendedDisplay display;
    return StartProgram() ? HostGame(savedGame) : Fail(Trim(display.LastText));
}
