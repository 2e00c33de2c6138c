// What wrapping, unwrapping and splitting 25 megabytes of saved game cost.
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "platform/Zip.h"

#include <benchmark/benchmark.h>

static const std::string& Game() {
    static std::string text;
    while (text.size() < 25'000'000) text += Concat(Dice(4) == 1 ? Random(1000) : 0, CRLF);
    return text;
}

static void Wrap(benchmark::State& state) {
    const std::string& game = Game();
    for (auto _ : state) benchmark::DoNotOptimize(platform::Zip("game.tmp", game, "secret"));
}
BENCHMARK(Wrap)->Unit(benchmark::kMillisecond);

static void Unwrap(benchmark::State& state) {
    const std::string archive = platform::Zip("game.tmp", Game(), "secret").value();
    for (auto _ : state) benchmark::DoNotOptimize(platform::Unzip(archive, "secret"));
}
BENCHMARK(Unwrap)->Unit(benchmark::kMillisecond);

static void Split(benchmark::State& state) {
    const std::string& game = Game();
    for (auto _ : state) benchmark::DoNotOptimize(SplitLines(game));
}
BENCHMARK(Split)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
