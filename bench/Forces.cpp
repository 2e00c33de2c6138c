// The getters that run per element and day allocate nothing, and the forces of a large world fit into 60 MB.
#include "Sample.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <malloc.h>

namespace {

std::int64_t Allocations = 0, BytesInUse = 0;

} // namespace

void* operator new(std::size_t size) {
    void* memory = std::malloc(size);
    if (!memory) throw std::bad_alloc();
    ++Allocations;
    BytesInUse += malloc_usable_size(memory);
    return memory;
}

void operator delete(void* memory) noexcept {
    BytesInUse -= malloc_usable_size(memory);
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept {
    operator delete(memory);
}

namespace {

constexpr int GroupCount = 5000;
constexpr double MostMegabytes = 60;

/// Groups of two brigades of five elements, spread over the land.
void RaiseForces(TFaction& nation) {
    const int firstRegion = Id("rgnGullspire"), regionCount = Id("rgnStraitguard") - firstRegion + 1;
    ScopedValue frozen(GameSim->Regions->Frozen, true);
    for (int made = 0; made < GroupCount; ++made) {
        TRegion& region = nation.Regions->At(firstRegion + made % regionCount);
        TGroup& group =
            *nation.CreateGroup(region, NewUID, Posture::Defensive, Shelter::No, 0, ForceKind::Land, "Column");
        for (int brigade = 0; brigade < 2; ++brigade)
            group.CreateUnit(Id("uniMixedBrigade"), NewUID, "A Mixed Brigade of the Line")->Reinforce(-1, -1, 1, 80);
        group.Update(UpdateLevel::Full);
    }
}

TFaction& Nation() {
    return *GameSim->Factions->GetFactionByTag("CDV");
}

double MegabytesOfForces = 0;

template <class Getter>
void AskEveryElement(benchmark::State& state, Getter getter) {
    std::int64_t asked = 0;
    auto askAll = [&] {
        for (const TGroup* group : Nation().Groups)
            for (const TSubUnit* element : group->Elements()) {
                benchmark::DoNotOptimize(getter(*element));
                ++asked;
            }
    };
    askAll(); // fills the caches
    asked = 0;

    std::int64_t allocated = 0;
    for ([[maybe_unused]] auto run : state) {
        const std::int64_t before = Allocations;
        askAll();
        allocated += Allocations - before;
    }
    state.SetItemsProcessed(asked);
    if (allocated > 0) state.SkipWithError("a getter allocates");
}

void Power(benchmark::State& state) {
    AskEveryElement(state, [](const TSubUnit& element) { return element.GetPower(); });
}

void Detection(benchmark::State& state) {
    AskEveryElement(state, [](const TSubUnit& e) { return e.Patrol() + e.Evasion() + e.DetectLand() + e.HideValue(); });
}

void MoveCost(benchmark::State& state) {
    const int target = Id("rgnGrainheart");
    AskEveryElement(state,
                    [&](const TSubUnit& element) { return element.GetMoveCost(element.GetRegionUID(), target); });
}

void Recovery(benchmark::State& state) {
    AskEveryElement(state, [](const TSubUnit& element) { return element.GetDailyCohesionRecovery(); });
}

void Memory(benchmark::State& state) {
    for ([[maybe_unused]] auto run : state) state.counters["MB"] = MegabytesOfForces;
    if (MegabytesOfForces > MostMegabytes) state.SkipWithError("the forces take more than 60 MB");
}

} // namespace

BENCHMARK(Power)->Unit(benchmark::kMillisecond);
BENCHMARK(Detection)->Unit(benchmark::kMillisecond);
BENCHMARK(MoveCost)->Unit(benchmark::kMillisecond);
BENCHMARK(Recovery)->Unit(benchmark::kMillisecond);
BENCHMARK(Memory)->Iterations(1);

int main(int argc, char** argv) {
    return RunInSample(argc, argv, [] {
        for (const char* tag : {"NON", "REB", "CDV"}) GameSim->AddFactionByTag(tag);
        const std::int64_t before = BytesInUse;
        RaiseForces(Nation());
        MegabytesOfForces = (BytesInUse - before) / 1e6;
    });
}
