// How many entries a weight is worth.
#include "foundation/lists/URandomBag.h"

#include "foundation/UBaseSettings.h"
#include "foundation/ULog.h"
#include "foundation/maths/UNumbers.h"

#include <bit>

namespace {

constexpr int MaxEntries = 256, MaxLargeIntegerEntries = 2560, MaxLargeObjectEntries = 4096;

} // namespace

void TRandomBag::Add(int value, LargeBag large, double weight) {
    const int entries = Clamp(Round(weight), 0, large == LargeBag::Yes ? MaxLargeIntegerEntries : MaxEntries);
    Entries.insert(Entries.end(), entries, value);
}

int ObjectBagEntries(LargeBag large, double weight) {
    const int entries = Round(weight);
    if (FullDebug && large == LargeBag::No && entries > MaxEntries)
        LogMsg({"TRandomPntBag.Add: Too much occurences:", entries, "max allowed:", MaxEntries}, Error);
    return Clamp(entries, 0, large == LargeBag::Yes ? MaxLargeObjectEntries : MaxEntries);
}

std::vector<int> DrawAllByWeight(std::span<const int> weights) {
    // A binary tree in an array: the leaves hold the weights, every other node the sum of its two children.
    const int firstLeaf = static_cast<int>(std::bit_ceil(weights.size()));
    std::vector<int> sums(2 * firstLeaf);
    for (int index = 0; index < CountOf(weights); ++index) sums[firstLeaf + index] = std::max(0, weights[index]);
    for (int node = firstLeaf - 1; node >= 1; --node) sums[node] = sums[2 * node] + sums[2 * node + 1];

    std::vector<int> order;
    while (sums[1] > 0) {
        int node = 1;
        for (int lot = Random(sums[1]); node < firstLeaf;) {
            node *= 2;
            if (lot >= sums[node]) lot -= sums[node++];
        }
        order.push_back(node - firstLeaf);
        for (const int weight = sums[node]; node >= 1; node /= 2) sums[node] -= weight;
    }
    return order;
}
