// A log line that is switched off allocates nothing: the counter "allocations" must be 0.
#include "foundation/UBaseSettings.h"
#include "foundation/ULog.h"

#include <benchmark/benchmark.h>
#include <cstdlib>

static long Allocations = 0;

void* operator new(std::size_t size) {
    ++Allocations;
    return std::malloc(size);
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

/// Switched off by its setting (0), or because no log is open (1).
static void SwitchedOffLine(benchmark::State& state) {
    const std::string name(100, 'x');
    FullDebug = state.range() == 1;
    const long before = Allocations;
    for (auto _ : state) {
        if (FullDebug) LogMsg({"TGroup.Update", name, 1000001, 2.5}, Reporting, HostLog);
        benchmark::ClobberMemory();
    }
    const long made = Allocations - before;
    state.counters["allocations"] = made;
}
BENCHMARK(SwitchedOffLine)->Arg(0)->Arg(1);

BENCHMARK_MAIN();
