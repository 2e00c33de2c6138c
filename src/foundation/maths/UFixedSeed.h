// For the tools: a new game takes its first dice from the clock, and they need one that can be played again.
#pragma once

#include <cstdint>
#include <optional>

/// What Randomize takes in place of the clock.
extern std::optional<std::uint32_t> FixedSeed;
