// The Mersenne twister, with its own ways to a fraction, a choice and the normal distribution.
#include "makegame/pictures/kit/Random.h"

#include <bit>
#include <cmath>

namespace paint {

TRandom TRandom::Plain(std::uint32_t seed) {
    TRandom random;
    random.Start(seed);
    return random;
}

void TRandom::Start(std::uint32_t seed) {
    State[0] = seed;
    for (int i = 1; i < Size; ++i) State[i] = 1812433253u * (State[i - 1] ^ State[i - 1] >> 30) + i;
    Used = Size;
}

TRandom::TRandom(std::uint32_t seed) {
    Start(19650218u);
    int i = 1;
    const auto step = [&](std::uint32_t factor, std::uint32_t plus) {
        State[i] = (State[i] ^ (State[i - 1] ^ State[i - 1] >> 30) * factor) + plus;
        if (++i == Size) {
            State[0] = State[Size - 1];
            i = 1;
        }
    };
    for (int k = 0; k < Size; ++k) step(1664525u, seed);
    for (int k = 1; k < Size; ++k) step(1566083941u, -static_cast<std::uint32_t>(i));
    State[0] = 0x80000000u;
}

void TRandom::Stir() {
    for (int i = 0; i < Size; ++i) {
        const std::uint32_t bits = (State[i] & 0x80000000u) | (State[(i + 1) % Size] & 0x7FFFFFFFu);
        State[i] = State[(i + 397) % Size] ^ bits >> 1 ^ (bits & 1 ? 0x9908B0DFu : 0u);
    }
    Used = 0;
}

std::uint32_t TRandom::Next() {
    if (Used == Size) Stir();
    std::uint32_t bits = State[Used++];
    bits ^= bits >> 11;
    bits ^= bits << 7 & 0x9D2C5680u;
    bits ^= bits << 15 & 0xEFC60000u;
    return bits ^ bits >> 18;
}

double TRandom::Share() {
    const double high = Next() >> 5, low = Next() >> 6;
    return (high * 67108864. + low) / 9007199254740992.;
}

int TRandom::Below(int limit) {
    const int bits = std::bit_width(static_cast<std::uint32_t>(limit));
    for (;;)
        if (const std::uint32_t number = Next() >> (32 - bits); number < static_cast<std::uint32_t>(limit))
            return static_cast<int>(number);
}

double TRandom::Normal() {
    if (std::exchange(HasSecondNormal, false)) return SecondNormal;
    for (;;) {
        const double x = 2 * Share() - 1, y = 2 * Share() - 1, square = x * x + y * y;
        if (square >= 1 || square == 0) continue;
        const double factor = std::sqrt(-2 * std::log(square) / square);
        SecondNormal = factor * x;
        HasSecondNormal = true;
        return factor * y;
    }
}

} // namespace paint
