// Chance for pictures and outlines: the same numbers on every machine and with every standard library.
#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace paint {

class TRandom {
public:
    /// Seeds that follow each other give series that have nothing in common.
    explicit TRandom(std::uint32_t seed);
    /// Other series than those of the constructor; the noise and the grain of the paper are made with them.
    static TRandom Plain(std::uint32_t seed);

    std::uint32_t Next();
    double Share(); ///< from 0 up to, but not including, 1
    double Between(double low, double high) { return low + (high - low) * Share(); }
    int Below(int limit);
    int Range(int low, int limit) { return low + Below(limit - low); } ///< without the limit itself
    double Normal();                                                   ///< around 0, with a deviation of 1

    template <class List>
    auto& Pick(const List& list) {
        return *(std::begin(list) + Below(static_cast<int>(std::size(list))));
    }
    template <class Item>
    std::vector<Item> Shuffled(std::vector<Item> pool) {
        std::vector<Item> result;
        while (!pool.empty()) {
            const int taken = Below(static_cast<int>(pool.size()));
            result.push_back(std::move(pool[taken]));
            pool[taken] = std::move(pool.back());
            pool.pop_back();
        }
        return result;
    }

private:
    static constexpr int Size = 624;

    TRandom() = default;
    void Start(std::uint32_t seed);
    void Stir();

    std::array<std::uint32_t, Size> State{};
    int Used = Size;
    double SecondNormal = 0;
    bool HasSecondNormal = false;
};

} // namespace paint
