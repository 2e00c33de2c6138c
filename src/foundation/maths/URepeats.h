// The bound of loops that run once for each point of some amount, which a file can make as large as it likes.
#pragma once

/// The amount, but no more than any sensible game comes near.
constexpr int Repeats(int amount) {
    constexpr int Most = 10'000;
    return amount < Most ? amount : Most;
}
