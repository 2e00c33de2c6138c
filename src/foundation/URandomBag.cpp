// How many entries a weight is worth.
#include "foundation/URandomBag.h"

#include "foundation/UBaseSettings.h"
#include "foundation/ULog.h"
#include "foundation/UNumbers.h"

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
