// Changes a text as a slip or a forger would: values, fields, lines and whole blocks, where libFuzzer knows only bytes.
#pragma once

#include <cstddef>
#include <cstdint>

namespace fuzz {

/// The body of a target's LLVMFuzzerCustomMutator. The first `keptLines` lines stay as they are.
std::size_t MutateLines(std::uint8_t* data, std::size_t size, std::size_t maxSize, unsigned seed,
                        std::size_t keptLines = 0);

} // namespace fuzz
