// The program: with a window, or hosting a turn without one.
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "platform/System.h"
#include "shell/UMain.h"
#include "shell/headless/UHeadless.h"

#include <cstdlib>

namespace {

constexpr std::string_view Usage = "Usage: zek                 plays the game\n"
                                   "       zek modpath FOLDER  plays the game of that folder beside the program\n"
                                   "       zek host GAME       hosts the next turn of a game in the saves folder,\n"
                                   "                           without a display: zek host Narrows/Narrows.hst";

bool Host(const Lines& arguments) {
    const OnExit closeLogs(CloseLogs);
    return Guarded({"Main unexpected exception", Critical}, false, [&] { return StartAndHost(arguments[1]); });
}

bool Play(const Lines& arguments) {
    platform::HearEndRequests();
    std::string reason;
    if (!platform::HasDisplay(&reason)) {
        platform::PrintError(Concat("ZEK needs a display, and cannot open one: ", reason));
        return false;
    }
    const OnExit closeLogs(CloseLogs);
    return TMain().Run(arguments);
}

/// The folder can also stand in the same word, as in "MOD:Foo".
bool WantsToPlay(const Lines& arguments) {
    if (arguments.empty() || SameText(arguments[0], "/updated")) return true;
    if (SameText(arguments[0], "modpath")) return arguments.size() == 2;
    return ContainsText(arguments[0], "mod") && !arguments[0].starts_with("--");
}

bool WantsHelp(const Lines& arguments) {
    return arguments.size() == 1 && Contains(Lines{"--help", "-h", "help"}, arguments[0]);
}

/// A mistyped name would get folders for saved games and logs.
bool HasGame(const Lines& arguments) {
    InitPaths(platform::ProgramFolder(), arguments);
    if (FolderExists(GameFolder())) return true;
    platform::PrintError(
        Concat("There is no game folder ", ExtractFileName(ExtractFileDir(GameFolder())), " beside the program."));
    return false;
}

} // namespace

int main(int argc, char** argv) {
    platform::UseLargePages();
    const Lines arguments = platform::CommandLine(argc, argv);
    if (WantsHelp(arguments)) {
        platform::PrintLine(Usage);
        return EXIT_SUCCESS;
    }
    const bool hosts = arguments.size() == 2 && SameText(arguments[0], "host");
    if (!hosts && !WantsToPlay(arguments)) {
        platform::PrintError(Usage);
        return EXIT_FAILURE;
    }
    if (!HasGame(arguments) || !SetPaths(platform::ProgramFolder(), arguments)) return EXIT_FAILURE;
    return (hosts ? Host(arguments) : Play(arguments)) ? EXIT_SUCCESS : EXIT_FAILURE;
}
