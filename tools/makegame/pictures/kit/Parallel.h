// Spreading work over the processors.
#pragma once

#include <functional>

namespace paint {

/// Calls work(0) to work(count - 1), several at a time; the order in which they run must not matter. What one of them
/// throws is thrown on, the one with the lowest number first.
void InParallel(int count, const std::function<void(int)>& work);

} // namespace paint
