// The generators and the dice.
#include "foundation/maths/UDice.h"

#include "foundation/UBaseSettings.h"
#include "foundation/ULog.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UFixedSeed.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "platform/Clock.h"

#include <cmath>
#include <utility>

std::uint32_t RandSeed = 0;
std::optional<std::uint32_t> FixedSeed;
int LcgSeed = 0;
std::vector<int> PreRolledDice;
int PreRolledIndex = -1;

namespace {

/// A roll moves up to this many places ahead in the pre-rolled list.
constexpr int PreRolledStride = 10;

LoadedDice Loaded = nullptr;

constexpr std::uint32_t Stride = 0x9E3779B9;

/// Neighbouring numbers give unrelated ones, and no two the same.
std::uint32_t Scramble(std::uint32_t bits) {
    bits = (bits ^ bits >> 16) * 0x21F0AAAD;
    bits = (bits ^ bits >> 15) * 0x735A2D97;
    return bits ^ bits >> 15;
}

/// The counter visits every 32-bit value.
std::uint32_t NextBits() {
    return Scramble(RandSeed += Stride);
}

/// 0 to count - 1.
int Scale(std::uint32_t bits, int count) {
    return count < 1 ? 0 : static_cast<int>(std::uint64_t{bits} * count >> 32);
}

/// The step comes from the generator, so that a seed repeats a turn with a list too.
int NextPreRolled() {
    const int step = Random(PreRolledStride) + 1;
    PreRolledIndex += step;
    if (!IsIndexOf(PreRolledIndex, PreRolledDice)) PreRolledIndex = step;
    if (FullDebug && CountOf(PreRolledDice) <= PreRolledStride)
        LogMsg({"Dice & sysPreRolledDices: too short array of dices"}, Critical);
    if (PreRolledDice.empty()) return Random(100) + 1;
    return PreRolledDice[PreRolledIndex % PreRolledDice.size()];
}

} // namespace

void Randomize() {
    RandSeed = FixedSeed.value_or(static_cast<std::uint32_t>(platform::Nanoseconds() ^ platform::Now()));
}

int Random(int count) {
    return Scale(NextBits(), count);
}

int RollFor(std::initializer_list<int> numbers, int count) {
    std::uint32_t bits = 0;
    for (const int number : numbers) bits = Scramble(bits + Stride + number);
    return Scale(bits, count);
}

int Dice(int sides) {
    if (Loaded) return Loaded(sides);
    if (sides == 100 && PreRolledIndex != -1) return NextPreRolled();
    return Random(sides) + 1;
}

int Dice(int sides, Precise precise) {
    if (precise == Precise::No) return Dice(sides);
    return sides < 1 ? 1 : static_cast<int>(platform::Nanoseconds() % sides) + 1;
}

int RandomRound(double value) {
    const int whole = Trunc(value);
    // The wider type keeps 0.3, which a double holds as 0.2999..., below 30.
    const long double chance = std::abs((static_cast<long double>(value) - whole) * 100);
    const bool away = Dice(100) <= chance;
    return away ? ClampToInt(std::int64_t{whole} + (value > 0 ? 1 : -1)) : whole;
}

int RandomSign() {
    return Random(2) == 0 ? -1 : 1;
}

int LcgRandom(int count) {
    const std::uint32_t seed = static_cast<std::uint32_t>(LcgSeed) * 1664525 + 1013904223;
    LcgSeed = static_cast<int>(seed);
    return static_cast<int>(std::int64_t{seed >> 16} * count / 65536);
}

void LoadPreRolledDice(std::string_view path) {
    PreRolledDice.clear();
    for (const std::string& line : ReadLines(path).value_or(Lines())) {
        const int roll = SafeStrToInt(line, NotANumber);
        PreRolledDice.push_back(roll == NotANumber ? Dice(99) : roll);
    }
    PreRolledIndex = 0;
}

LoadedDice SetLoadedDice(LoadedDice dice) {
    return std::exchange(Loaded, dice);
}
