// Scenario, host and turn files. One that loads is hosted, and the new turn must load again.
#include "game/UGameFile.h"
#include "platform/FileSystem.h"
#include "support/Games.h"
#include "support/LineMutator.h"
#include "support/Sample.h"

using namespace fuzz;

namespace {

void WriteSeeds() {
    for (const char* scenario : {"Lesson1", "Narrows"})
        for (const int turns : {0, 2}) {
            const TFreshGame fresh;
            PlayScenario(scenario, turns);
            AddSeed(Concat(scenario, turns), ShortGameText());
        }
    const TFreshGame fresh;
    PlayScenario("Narrows", 1);
    BringArmiesTogether();
    GiveRareOrders(*GameSim->PlayerFaction);
    AddSeed("BeforeBattle", ShortGameText());
    HostTurn(Days::All);
    AddSeed("AfterBattle", ShortGameText());
}

/// As the lists of games do.
std::string StoreAndList(const std::filesystem::path& file, std::string_view bytes) {
    WriteBytes(file, bytes);
    const std::string path = platform::GamePath(file.string());
    TGameSim::ReadScenInfos(path);
    TGameSim::IsAiFile(path);
    return path;
}

bool StartAsScenario(std::string_view bytes) {
    return GameSim->OnNewGame_FilePicked(StoreAndList(GameDir() / "Scens" / "Game.scn", bytes)) &&
           GameSim->PlayerFaction && GameSim->OnNewGame_FactionPicked(GameSim->PlayerFaction->UID);
}

bool OpenAsPlayer(std::string_view bytes) {
    const std::string path = StoreAndList(HostFile(), bytes);
    return GameSim->OnLoadGame_FilePicked(path) && GameSim->OnSaveGame() && GameSim->OnLoadGame_FilePicked(path);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    StartSample();
    rulReadFromScen = true;
    WriteSeedsIfAsked(WriteSeeds);
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    return MutateLines(data, size, maxSize, seed);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes = AsText(data, size);
    TChoices choices(bytes);
    const TFreshGame fresh;
    const ScopedValue allAI(AllAI, choices.OneIn(2)), replays(inoReplay, choices.OneIn(8));
    const ScopedValue oneFileForAll(sysNFS, !choices.OneIn(8));

    const auto load = choices.OneIn(8) ? StartAsScenario : choices.OneIn(8) ? OpenAsPlayer : LoadAsHost;
    if (load(bytes)) HostTurn(choices.OneIn(4) ? Days::All : Days::FirstAndLast);
    return 0;
}
