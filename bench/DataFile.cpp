// A key look-up takes the same time in a short data file and in a long one.
#include "foundation/files/UDataFile.h"

#include <benchmark/benchmark.h>

static void LookUpLastKey(benchmark::State& state) {
    Lines lines;
    for (int line = 0; line < state.range(); ++line) lines.push_back(Concat("Key", 1'000'000 + line, " = ", 7));
    const std::string key = Concat("KEY", 1'000'000 + state.range() - 1);
    const DataFile file = DataFile::FromLines(std::move(lines));
    for (auto _ : state) benchmark::DoNotOptimize(file.Int(key));
    state.SetComplexityN(state.range());
}
BENCHMARK(LookUpLastKey)->RangeMultiplier(10)->Range(10, 100'000)->Complexity();

BENCHMARK_MAIN();
