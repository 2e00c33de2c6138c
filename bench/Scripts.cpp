// Finding a keyword does not depend on its place in the table, and a script's cost grows only with its length.
#include "Sample.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UEventStates.h"
#include "script/UKeywords.h"

#include <benchmark/benchmark.h>
#include <chrono>

namespace {

constexpr int ShortScript = 10'000, LongScript = 100'000; ///< lines
constexpr double MostGrowth = 12;
constexpr int KeywordsAtEachEnd = 40;
constexpr double MostDifference = 2; ///< the names differ in length

template <class Work>
double Milliseconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double TimeLookUps(std::span<const TKeyword* const> keywords) {
    return Milliseconds([&] {
        for (const TKeyword* keyword : keywords) benchmark::DoNotOptimize(FindKeyword(keyword->Name));
    });
}

void FindKeywords(benchmark::State& state) {
    const auto keywords = AllKeywords();
    double first = 0, last = 0;
    for ([[maybe_unused]] auto run : state) {
        first += TimeLookUps(std::span(keywords).first(KeywordsAtEachEnd));
        last += TimeLookUps(std::span(keywords).last(KeywordsAtEachEnd));
    }
    state.counters["last_to_first"] = last / first;
    if (state.iterations() >= 1000 && last > MostDifference * first) state.SkipWithError("late keywords cost more");
}

/// Events of ten lines, each with a name of its own.
Lines MakeScript(int length, bool withErrors) {
    Lines script;
    while (CountOf(script) < length)
        script.insert(script.end(),
                      {"// An event", "SelectFaction = CDV",
                       Concat("StartEvent = Event", CountOf(script), "|1|0|NULL|NULL|NULL|NULL"), "Conditions",
                       "Probability = 100", "Actions", "SelectRegion = $rgnMillbend", "ChangeResStock = $merGrain|1",
                       withErrors ? "RegSumNum = 1" : "RegSumNum = 1;1", "EndEvent"});
    return script;
}

double TimeScript(int length, bool withErrors) {
    GameSim->EventStates->Clear();
    TScriptEngine engine;
    engine.SetScript(MakeScript(length, withErrors));
    return Milliseconds([&] { engine.Parse(ScriptReportFile); });
}

void RunScript(benchmark::State& state, bool withErrors) {
    // The best of several runs: the disk is slow now and then.
    double brief = std::numeric_limits<double>::max(), lengthy = brief;
    for ([[maybe_unused]] auto run : state) {
        brief = std::min(brief, TimeScript(ShortScript, withErrors));
        lengthy = std::min(lengthy, TimeScript(LongScript, withErrors));
    }
    state.counters["short_ms"] = brief;
    state.counters["long_ms"] = lengthy;
    if (lengthy > MostGrowth * brief) state.SkipWithError("the long script costs too much");
}

} // namespace

BENCHMARK(FindKeywords);
BENCHMARK_CAPTURE(RunScript, Sound, false)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK_CAPTURE(RunScript, WithErrors, true)->Unit(benchmark::kMillisecond)->Iterations(3);

int main(int argc, char** argv) {
    return RunInSample(argc, argv, [] {
        for (const char* tag : {"NON", "REB", "CDV"}) GameSim->AddFactionByTag(tag);
    });
}
