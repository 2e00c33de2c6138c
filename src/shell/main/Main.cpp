// The program:  zek host GAME
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "platform/System.h"
#include "shell/headless/UHeadless.h"

#include <cstdlib>

namespace {

constexpr std::string_view Usage = "ZEK has no display yet. It can host the next turn of a game in its saves folder:\n"
                                   "\n"
                                   "    zek host Narrows/Narrows.hst";

bool Host(const Lines& arguments) {
    if (!SetPaths(platform::ProgramFolder(), arguments)) return false;
    const OnExit closeLogs(CloseLogs);
    return Guarded({"Main unexpected exception", Critical}, false,
                   [&] { return StartProgram() && BackgroundHosting(arguments[1]); });
}

} // namespace

int main(int argc, char** argv) {
    const Lines arguments = platform::CommandLine(argc, argv);
    if (arguments.size() == 2 && SameText(arguments[0], "host")) return Host(arguments) ? EXIT_SUCCESS : EXIT_FAILURE;
    platform::PrintError(Usage);
    return EXIT_FAILURE;
}
