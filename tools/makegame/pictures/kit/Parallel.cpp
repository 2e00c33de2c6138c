// Spreading work over the processors.
#include "makegame/pictures/kit/Parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace paint {

namespace {

/// Work that is already one of several parts is not spread further.
thread_local bool IsHelper = false;

} // namespace

void InParallel(int count, const std::function<void(int)>& work) {
    if (IsHelper) {
        for (int i = 0; i < count; ++i) work(i);
        return;
    }
    std::atomic<int> next = 0;
    std::mutex guard;
    std::exception_ptr failure;
    int failed = count;
    const auto run = [&] {
        IsHelper = true;
        for (int i = next++; i < count; i = next++) {
            try {
                work(i);
            } catch (...) {
                const std::lock_guard lock(guard);
                if (i < failed) failure = std::current_exception();
                failed = std::min(i, failed);
            }
        }
    };
    std::vector<std::jthread> helpers;
    const int helperCount = std::min<int>(std::thread::hardware_concurrency(), count) - 1;
    for (int i = 0; i < helperCount; ++i) helpers.emplace_back(run);
    run();
    IsHelper = false;
    helpers.clear();
    if (failure) std::rethrow_exception(failure);
}

} // namespace paint
