// The cost record: what something costs or yields in each national asset.
#pragma once

#include <array>

/// The slots of a cost record, in the order in which files write them.
namespace Cost {
enum : int {
    Money,
    Capital,
    Steel,
    Coal,
    Mfg,
    Minerals,
    Rare,
    Oil,
    Inflation,
    Diplomats,
    Morale,
    VP,
    Conscripts,
    Officers,
    WSU,
    Supply,
    Ammo,
    Power,
    Rail,
    Transport,
    Days,
    EP,
    FE,
    PHAsset1,
    PHAsset2,
    PHAsset3,
    PHAsset4,
    Count
};
}

/// Read by name (`cost.Money`) or by slot (`cost[Cost::Money]`). Mfg are manufactured goods, VP victory points,
/// WSU war supply units, EP engagement points and FE foreign entry.
struct TCosts {
    int Money = 0, Capital = 0, Steel = 0, Coal = 0, Mfg = 0, Minerals = 0, Rare = 0, Oil = 0;   // slots 0 to 7
    int Inflation = 0, Diplomats = 0, Morale = 0, VP = 0, Conscripts = 0, Officers = 0, WSU = 0; // 8 to 14
    int Supply = 0, Ammo = 0, Power = 0;                                                         // 15 to 17
    int Rail = 0, Transport = 0, Days = 0, EP = 0, FE = 0;                                       // 18 to 22
    /// Charged to the faction's four national pools.
    int PHAsset1 = 0, PHAsset2 = 0, PHAsset3 = 0, PHAsset4 = 0; // 23 to 26

    /// By slot; throws outside 0 to 26.
    int& operator[](int slot);
    int operator[](int slot) const;
    bool operator==(const TCosts&) const = default;
};

/// One field of the record, for tables:  cost.*field
using AssetField = int TCosts::*;

/// The fields by slot.
inline constexpr std::array<AssetField, Cost::Count> AssetFields = {
    &TCosts::Money,      &TCosts::Capital,   &TCosts::Steel,     &TCosts::Coal,      &TCosts::Mfg,    &TCosts::Minerals,
    &TCosts::Rare,       &TCosts::Oil,       &TCosts::Inflation, &TCosts::Diplomats, &TCosts::Morale, &TCosts::VP,
    &TCosts::Conscripts, &TCosts::Officers,  &TCosts::WSU,       &TCosts::Supply,    &TCosts::Ammo,   &TCosts::Power,
    &TCosts::Rail,       &TCosts::Transport, &TCosts::Days,      &TCosts::EP,        &TCosts::FE,     &TCosts::PHAsset1,
    &TCosts::PHAsset2,   &TCosts::PHAsset3,  &TCosts::PHAsset4};

enum class WithDays : bool { No, Yes };

void ClearAssets(TCosts& assets);
bool AssetsAreEmpty(const TCosts& assets);
void AddAssets(TCosts& target, const TCosts& source);
/// Each field is rounded; the days stay as they are unless asked for.
void ScaleAssets(TCosts& assets, WithDays withDays, double factor);
/// What a price takes, and what its negative amounts bring.
struct TPriceAndYield {
    TCosts Price, Yield;
};
TPriceAndYield SplitAssets(const TCosts& costs);
/// The larger of each field; the days are 0 unless asked for.
TCosts MaxAssets(const TCosts& a, const TCosts& b, WithDays withDays);
