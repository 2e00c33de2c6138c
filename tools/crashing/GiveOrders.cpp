// giveorders GAME FILE TAG NAME: a player for tools/crash-test. He opens FILE in the saves of the folder GAME, marches
// each force to where another one stands, calls them NAME, and saves his orders.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"

#include <cstdlib>

namespace {

bool MarchOff(TGroup& group, const TFaction& player) {
    for (const TGroup* other : player.Groups) {
        const int target = other->StartSubSpace;
        if (target == group.StartSubSpace || !group.PathExists(target)) continue;
        group.SetDestination(target);
        return true;
    }
    return false;
}

bool Play(const std::string& folder, std::string_view file, std::string_view tag, std::string_view name) {
    if (!SetGameFolder(folder, folder)) return false;
    const OnExit closeLogs(CloseLogs);
    if (!StartProgram() || !LoadDefinitions()) return false;
    TGameSim game;
    if (!game.OnLoadGame_FilePicked(JoinPath(SavesFolder, file))) return false;
    TFaction& player = Need(game.Factions->GetFactionByTag(tag), "the nation");
    if (sysNFS && !game.OnNewGame_FactionPicked(player.UID)) return false;
    for (TGroup* group : player.Groups)
        if (MarchOff(*group, player)) group->CustomName = name;
    return game.OnSaveGame();
}

} // namespace

int main(int argc, char** argv) {
    const Lines arguments = platform::CommandLine(argc, argv);
    const bool done = Guarded({"giveorders", Critical}, false, [&] {
        if (arguments.size() != 4) throw TFault("Usage: giveorders GAME FILE TAG NAME");
        return Play(platform::GamePath(arguments.at(0)), arguments.at(1), arguments.at(2), arguments.at(3));
    });
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
