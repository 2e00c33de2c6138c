// Replays. One that loads is looked through as the screen would, and must be saved and loaded again.
#include "combat/records/UBattleSummary.h"
#include "game/UReplay.h"
#include "platform/FileSystem.h"
#include "support/Games.h"
#include "support/LineMutator.h"
#include "support/Sample.h"
#include "world/structures/UStructures.h"

#include <random>

using namespace fuzz;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace {

constexpr std::size_t KeptOfEach = 3;

std::filesystem::path File() {
    return GameDir() / "Game.rpl";
}

std::string Path() {
    return platform::GamePath(File().string());
}

bool Load(TReplay& replay, std::string_view bytes) {
    WriteBytes(File(), bytes);
    return replay.Load(Path());
}

std::string BytesOf(TReplay& replay) {
    if (!replay.Save(Path())) Fail("The replay was not saved.");
    return ReadBytes(File());
}

void Shorten(TReplayItem& shot) {
    std::erase_if(shot.Regions, [](const TRpRegion& region) { return !region.Capital; });
    shot.Regions.resize(KeptOfEach);
    shot.Groups.resize(KeptOfEach);
}

/// A turn with a battle, of which one day is kept.
void WriteSeeds() {
    const TFreshGame fresh;
    PlayScenario("Narrows", 1);
    BringArmiesTogether();
    inoReplay = true;
    AIActivated = false;
    GameSim->OnSaveGame(); // only a player gets a replay
    TReplay replay;
    if (!HostTurn(Days::All) || !Load(replay, ReadBytes(SavedGameDir() / "Replay_CDV.rpl"))) Fail("No replay.");
    std::erase_if(replay.Days, [](const TReplayItem& shot) { return shot.BattleTexts.empty(); });
    if (replay.Days.empty()) Fail("No battle.");
    replay.Days.resize(1);
    Shorten(replay.Days.front());
    replay.FirstShot = std::exchange(replay.Days.front(), {});
    AddSeed("Battle", BytesOf(replay));
}

void LookThrough(const TReplayItem& shot) {
    for (const TRpRegion& region : shot.Regions) {
        const std::unique_ptr<TStructures> structures = region.ReadStructures();
        structures->FindCity();
        structures->FindFort();
        structures->FindHarbor();
    }
    const TRpGroup group = shot.Groups.empty() ? TRpGroup() : shot.Groups.front();
    shot.FindMostEntrenchedGroup(group.RegionUID, group.OwnerDefUID, OnlySheltered::Yes);
    shot.FindLongestRangeGroup(group.RegionUID, group.OwnerDefUID, OnlySheltered::No);
    shot.ReadBattle(group.RegionUID);
}

/// Bytes that are put into a text or taken out would only make its length wrong.
bool MutateAText(TReplay& replay, unsigned seed) {
    std::vector<std::string*> texts;
    for (TRpRegion& region : replay.FirstShot.Regions) texts.push_back(&region.StructuresText);
    for (std::string& battle : replay.FirstShot.BattleTexts) texts.insert(texts.end(), KeptOfEach, &battle);
    if (texts.empty()) return false;
    std::string& text = *texts[std::minstd_rand(seed)() % texts.size()];
    const std::size_t size = text.size();
    text.resize(2 * size + 1);
    text.resize(MutateLines(reinterpret_cast<std::uint8_t*>(text.data()), size, text.size(), seed));
    return true;
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    StartSample();
    WriteSeedsIfAsked(WriteSeeds);
    static const TFreshGame fresh;
    PlayScenario("Narrows", 0);
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    TReplay replay;
    if (seed % 2 == 0 || !Load(replay, AsText(data, size)) || !MutateAText(replay, seed))
        return LLVMFuzzerMutate(data, size, maxSize);
    return BytesOf(replay).copy(reinterpret_cast<char*>(data), maxSize);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    TReplay replay;
    const bool loaded = Load(replay, AsText(data, size));
    TReplay().LoadInfos(Path());
    if (!loaded) return 0;
    LookThrough(replay.FirstShot);
    for (const TReplayItem& shot : replay.Days) LookThrough(shot);
    if (!Load(replay, BytesOf(replay))) Fail("The saved replay does not load.");
    return 0;
}
