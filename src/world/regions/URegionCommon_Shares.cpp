// The shares of ethnic groups and religions in a region, and its sites of natural resources.
#include "foundation/lists/URandomBag.h"
#include "world/regions/URegionCommon.h"

namespace {

int LargestShare(const TDoubleList& shares, int except = NoUID) {
    TDoubleList::Pair largest{NoUID, -1};
    for (const TDoubleList::Pair& share : shares)
        if (share.Key != except && share.Value > largest.Value) largest = share;
    return largest.Key;
}

int SumOfShares(const TDoubleList& shares) {
    int sum = 0;
    for (const auto& [key, share] : shares) sum += share;
    return sum;
}

int DrawByShare(const TDoubleList& shares, TRegionCmns::ExceptTop except) {
    const int leftOut = except == TRegionCmns::ExceptTop::Yes ? LargestShare(shares) : NoUID;
    TRandomBag bag;
    for (const auto& [key, share] : shares)
        if (key != leftOut) bag.Add(key, share);
    return bag.Draw();
}

/// The others make room, but the changed share keeps all its points: the sum can miss 100.
void AddShare(TDoubleList& shares, int changedKey, int amount) {
    if (amount == 0) return;
    shares.SetValue(changedKey, amount, Accumulate::Yes, DropBelowOne::Yes);
    const int total = SumOfShares(shares);
    if (total <= 0) return;
    for (auto& [key, share] : shares)
        if (key != changedKey) share = RandomRound(share * 100.0 / total);
}

} // namespace

int TRegionCmns::GetTopEntry(int region) const {
    return LargestShare(GetItem(region).Ethnics);
}

int TRegionCmns::GetSecondEthnic(int region) const {
    return LargestShare(GetItem(region).Ethnics, GetTopEntry(region));
}

int TRegionCmns::GetEthnicShare(int region, int ethnic) const {
    return GetItem(region).Ethnics.GetValue(ethnic);
}

int TRegionCmns::GetEthnicTotal(int region) const {
    return SumOfShares(GetItem(region).Ethnics);
}

int TRegionCmns::GetRandomEthnic(int region, ExceptTop except) const {
    return DrawByShare(GetItem(region).Ethnics, except);
}

void TRegionCmns::AddEthnicShare(int region, int ethnic, int amount) {
    AddShare(GetItem(region).Ethnics, ethnic, amount);
}

int TRegionCmns::GetTopEntryExcept(int region, int exceptReligion) const {
    return LargestShare(GetItem(region).Religions, exceptReligion);
}

int TRegionCmns::GetReligionShare(int region, int religion) const {
    return GetItem(region).Religions.GetValue(religion);
}

int TRegionCmns::GetReligionTotal(int region) const {
    return SumOfShares(GetItem(region).Religions);
}

int TRegionCmns::GetRandomReligion(int region, ExceptTop except) const {
    return DrawByShare(GetItem(region).Religions, except);
}

void TRegionCmns::AddReligionShare(int region, int religion, int amount) {
    AddShare(GetItem(region).Religions, religion, amount);
}

TDoubleList TRegionCmns::GetUndiscoveredResources(int region) const {
    TDoubleList hidden;
    for (const auto& [resource, sites] : GetItem(region).ResourcesPotential)
        if (const int left = sites - GetResourcesFound(region, resource); left > 0) hidden.Add(resource, left);
    return hidden;
}

bool TRegionCmns::HasUndiscoveredResources(int region) const {
    return !GetUndiscoveredResources(region).IsEmpty();
}

int TRegionCmns::GetResourcesFound(int region, int resource) const {
    return GetItem(region).ResourcesFound.GetValue(resource);
}

int TRegionCmns::CountResourceStructures(int region, int resource, OnlyActive active) const {
    return GetItem(region).Structures.CountIf([&](const TStructure& structure) {
        return structure.GetDef().ResourceNeed == resource && (active == OnlyActive::No || structure.IsActive());
    });
}

int TRegionCmns::GetAvailableResource(int region, int resource) const {
    if (resource == NoUID) return 0;
    return std::max(0, GetResourcesFound(region, resource) - CountResourceStructures(region, resource, OnlyActive::No));
}

int TRegionCmns::GetRandomUndiscoveredResource(int region) const {
    TRandomBag bag;
    for (const auto& [resource, sites] : GetUndiscoveredResources(region)) bag.Add(resource);
    return bag.IsEmpty() ? NoUID : bag.Draw();
}

int TRegionCmns::GetRandomFoundResource(int region) const {
    const TDoubleList& found = GetItem(region).ResourcesFound;
    return found.IsEmpty() ? NoUID : found.KeyAt(Dice(found.Count()) - 1);
}

void TRegionCmns::DiscoverResource(int region, int resource) {
    GetItem(region).ResourcesFound.SetValue(resource, 1, Accumulate::Yes);
}
