// Hosting a turn unattended.
#include "shell/UHeadless.h"

#include "foundation/UFileNames.h"
#include "foundation/UFiles.h"
#include "foundation/UFoundation.h"
#include "foundation/ULabels.h"
#include "foundation/UPaths.h"
#include "foundation/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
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

bool RunTurn(TGameSim& game) {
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

std::string ForPeople(std::string_view path) {
    return platform::Utf8ToWestern(platform::RealPath(path));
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
    if (THost::FinishInterruptedTurn(path)) {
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
