// Asking whether two of 60 nations are at war or allied costs the same however many treaties there are.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/USymMatrix.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "platform/FileSystem.h"
#include "rules/UFactionDef.h"
#include "shell/headless/UHeadless.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

constexpr int NationCount = 60;

using TPairs = std::vector<std::pair<const TFaction*, const TFaction*>>;

TPairs MakeNationsInPairs(TGameSim& game) {
    TPairs pairs;
    for (int index = 0; index < NationCount; ++index) {
        const TFaction* nation = game.Factions->CreateFromDef(FactionDefs.GetByTag("CDV")->UID);
        game.Relations->AddColumn(nation->UID, 0);
        for (const TFaction* other : *game.Factions)
            if (other != nation) pairs.emplace_back(nation, other);
    }
    return pairs;
}

/// A third of the pairs are at war, a third allied; when the pairs run out they get a second treaty.
void SignTreaties(TGameSim& game, const TPairs& pairs, int count) {
    const char* const kinds[] = {"*War*", "*Military*", "*Commerce*"};
    for (int index = 0; index < count; ++index) {
        const auto [first, second] = pairs[index % CountOf(pairs)];
        const char* kind = index < CountOf(pairs) ? kinds[index % CountOf(kinds)] : "*Passage*";
        game.DiploObjects->AddFromStruc(
            TDiploObjectStruc::Starting(*first, *second, *DiplomacyDefs.GetByAttribute(kind), DiploState::InEffect));
    }
}

template <bool (TFaction::*Test)(const TFaction*) const>
void Ask(benchmark::State& state) {
    TGameSim game;
    const TPairs pairs = MakeNationsInPairs(game);
    SignTreaties(game, pairs, static_cast<int>(state.range(0)));

    int index = 0;
    for ([[maybe_unused]] auto run : state) {
        benchmark::DoNotOptimize((pairs[index].first->*Test)(pairs[index].second));
        if (++index == CountOf(pairs)) index = 0;
    }
}

} // namespace

BENCHMARK(Ask<&TFaction::IsAtWarWith>)->Arg(5)->Arg(2000);
BENCHMARK(Ask<&TFaction::IsAllyOf>)->Arg(5)->Arg(2000);
BENCHMARK(Ask<&TFaction::IsMilitaryAllyOf>)->Arg(5)->Arg(2000);

int main(int argc, char** argv) {
    const std::filesystem::path here = std::filesystem::absolute(argv[0]).parent_path();
    SetGameFolder(platform::GamePath((here.parent_path() / "sample").string()),
                  platform::GamePath((here / "Relations").string()));
    if (!StartProgram() || !LoadDefinitions()) return 1;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
