// Reading cost records, and converting them to and from resource lists.
#include "rules/UCosts.h"

#include "foundation/lists/ULists.h"
#include "rules/UDefFile.h"
#include "rules/UMerchandise.h"

namespace {

constexpr int NoAsset = -1;

constexpr std::array<int, Cost::Count> AssetOfSlot = {
    Asset::Money, Asset::Capital,   Asset::Steel,    Asset::Coal,   Asset::Mfg,  Asset::Mineral,   Asset::Rare,
    Asset::Oil,   Asset::Inflation, Asset::Diplomat, Asset::Morale, Asset::VP,   Asset::Conscript, Asset::Officer,
    Asset::WSU,   NoAsset,          NoAsset,         NoAsset,       Asset::Rail, Asset::Trspt,     Asset::Day,
    Asset::EP,    Asset::FE,        NoAsset,         NoAsset,       NoAsset,     NoAsset};

constexpr TAssetKey CommonKeys[] = {{"Money", &TCosts::Money},
                                    {"Capital", &TCosts::Capital},
                                    {"Steel", &TCosts::Steel},
                                    {"Coal", &TCosts::Coal},
                                    {"Mfg", &TCosts::Mfg},
                                    {"Minerals", &TCosts::Minerals},
                                    {"Rare", &TCosts::Rare},
                                    {"Oil", &TCosts::Oil},
                                    {"Inflation", &TCosts::Inflation},
                                    {"Diplomat", &TCosts::Diplomats},
                                    {"Morale", &TCosts::Morale},
                                    {"Prestige", &TCosts::VP},
                                    {"Conscript", &TCosts::Conscripts},
                                    {"Officer", &TCosts::Officers},
                                    {"WarSupply", &TCosts::WSU},
                                    {"EngagementPts", &TCosts::EP},
                                    {"ForeignEntry", &TCosts::FE}};

} // namespace

TCosts ReadAssets(const TDefFile& file, std::string_view prefix, std::span<const TAssetKey> ownKeys) {
    TCosts assets;
    for (const std::span<const TAssetKey> keys : {std::span<const TAssetKey>(CommonKeys), ownKeys})
        for (const auto& [name, field] : keys) assets.*field = file.StrictInt(Concat(prefix, name), assets.*field);
    return assets;
}

int CostMerchandise(int slot) {
    if (!IsIndexOf(slot, AssetOfSlot) || AssetOfSlot[slot] == NoAsset) return NoUID;
    return AssetMerchandise[AssetOfSlot[slot]];
}

TDoubleList CostRecordToResourceList(const TCosts& costs) {
    TDoubleList list;
    AddCostRecordToResourceList(costs, list);
    return list;
}

void AddCostRecordToResourceList(const TCosts& costs, TDoubleList& list) {
    for (int slot = 0; slot < Cost::Count; ++slot) {
        const int amount = costs.*AssetFields[slot];
        if (amount == 0) continue;
        if (const int merchandise = CostMerchandise(slot); merchandise != NoUID)
            list.SetValue(merchandise, amount, Accumulate::Yes, DropBelowOne::Yes);
    }
}

TCosts ResourceListToCostRecord(const TDoubleList& list) {
    TCosts costs;
    for (const auto& [merchandise, amount] : list) {
        if (merchandise == NoUID) continue;
        for (int slot = 0; slot < Cost::Count; ++slot) {
            if (CostMerchandise(slot) != merchandise) continue;
            costs.*AssetFields[slot] = amount;
            break;
        }
    }
    return costs;
}
