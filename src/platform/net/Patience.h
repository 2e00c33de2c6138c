// How long servers may take, and waiting for work that may never end.
#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <optional>
#include <thread>

namespace platform {

/// For all that is asked of a server at once. The tests shorten it.
inline std::chrono::milliseconds Patience{4000};

/// Does the work on a thread of its own. Nothing when it takes too long: the thread is left to itself, so the work must
/// own all that it uses.
template <class Work, class Result = std::invoke_result_t<Work&>>
std::optional<Result> DoWithPatience(Work work) {
    auto task = std::make_shared<std::packaged_task<Result()>>(std::move(work));
    std::future<Result> result = task->get_future();
    std::thread([task = std::move(task)] { (*task)(); }).detach();
    if (result.wait_for(Patience) != std::future_status::ready) return std::nullopt;
    return result.get();
}

} // namespace platform
