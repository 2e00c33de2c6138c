// Hosting a turn unattended.
#include "shell/headless/UHeadless.h"

#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UTurnDrafts.h"
#include "platform/CodePage.h"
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

bool Fail(std::string_view reason) {
    Say(reason, Error);
    return false;
}

std::string ForPeople(std::string_view path) {
    return platform::Utf8ToWestern(platform::RealPath(path));
}

/// A log that cannot be written halts the program with a failure code. Once the new turn is in place that would be
/// untrue, and whoever believed it would host one turn too many.
class TUnattendedDisplay : public TDisplay {
public:
    explicit TUnattendedDisplay(std::string hostFile) : HostFile(std::move(hostFile)), OldTurn(Fingerprint()) {
        SetDisplay(this);
    }
    ~TUnattendedDisplay() override { SetDisplay(nullptr); }

    void Halt() override {
        if (Fingerprint() == OldTurn) TDisplay::Halt();
    }

private:
    /// The head of a host file has its turn, or its checksum when it is wrapped.
    std::optional<std::string> Fingerprint() const {
        constexpr std::size_t HeadLength = 4096;
        return platform::ReadFile(HostFile, HeadLength);
    }

    const std::string HostFile;
    const std::optional<std::string> OldTurn;
};

/// Ending the turn would write over them.
bool AreOwnOrdersUnusable(const TFaction& player) {
    const std::string path = THost::GetOrdersPath(player);
    if (!FileExists(path)) return false;
    const OrdersFit fit = CheckOrders(ReadGameFile(path), player);
    return fit == OrdersFit::Damaged || fit == OrdersFit::OtherFaction;
}

bool RunTurn(TGameSim& game) {
    if (AreOwnOrdersUnusable(*game.PlayerFaction))
        return Fail(Concat("The hosting player's orders cannot be read: ",
                           ForPeople(THost::GetOrdersPath(*game.PlayerFaction))));
    switch (game.EndTurn()) {
    case EndTurnResult::NotSaved: return Fail("The hosting player's orders could not be saved.");
    case EndTurnResult::HandedIn: return Fail(Concat("There is no host file ", game.GetHostFilePath()));
    case EndTurnResult::OrdersMissing: return Fail("The turn waits for a player's orders.");
    case EndTurnResult::HostingFailed: return Fail("The turn was not hosted.");
    case EndTurnResult::Hosting: break;
    }
    if (!game.Host->Hosting) return Fail("Hosting stopped after the computer opponent, as aiFlushOnCalc asks.");
    while (game.Host->Hosting) {
        LogMsg({"Host MakeStep"}, Reporting, HostLog);
        if (!game.Host->MakeStep()) return Fail("The turn was not hosted.");
    }
    return true;
}

void TellWhereThingsAre(std::string_view path) {
    platform::PrintLine(Concat("Game files: ", ForPeople(ExtractFileDir(path))));
    platform::PrintLine(Concat("Logs:       ", ForPeople(LogsFolder)));
}

} // namespace

bool StartProgram() {
    StartFoundation();
    return LoadStartupSettings();
}

bool BackgroundHosting(std::string_view savedGame) {
    SayBanner();
    LogMsg({"BgHosting", "Data to Host:", savedGame}, Reporting, HostLog);
    SayRule();
    Say("Initializing...");
    if (!LoadDefinitions([](const char* list) { Say(Concat("Creating ", list)); }))
        return Fail("The game's definitions could not be loaded.");
    Say("Creating GameSim");
    TGameSim game;

    const std::string path = JoinPath(SavesFolder, ReplaceEach(savedGame, "/", "\\"));
    const platform::FolderLock lock(ExtractFileDir(path));
    if (lock.IsHeldByAnother()) return Fail("Another host is at work on this game.");
    const TUnattendedDisplay display(HostFileBeside(path));
    const OnExit closeLogs(CloseLogs);
    if (IsTurnPending(HostFileBeside(path))) {
        if (!THost::FinishInterruptedTurn(path)) return Fail("The last hosted turn could not be put in place.");
        platform::PrintLine("The last hosting was stopped while it stored the new turn. That turn is in place now.");
        TellWhereThingsAre(path);
        return true;
    }
    if (!FileExists(path)) return Fail("Saved Game does not exists...  Exiting.");
    SayRule();
    Say("Loading Game...");
    if (!game.OnLoadGame_FilePicked(path)) return Fail(Concat("Unable to load ", savedGame));

    SayRule();
    Say("Hosting Process...");
    const int turn = game.CurrentTurn;
    if (!RunTurn(game)) return false;
    SayBanner();
    platform::PrintLine(Concat("Hosted turn ", turn - game.StartTurn + 1, " (", TurnDateLabel(turn, WithComma::No),
                               ") of ", THost::GetScenarioBaseName(path), "."));
    TellWhereThingsAre(path);
    return true;
}
