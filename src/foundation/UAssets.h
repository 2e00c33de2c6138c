// The cost record: what something costs or yields in each national asset.
#pragma once

#include <array>

struct TAssets {
    int Money = 0, Capital = 0, Steel = 0, Coal = 0, Goods = 0, Minerals = 0, RareGoods = 0, Oil = 0; // slots 0 to 7
    int Inflation = 0, Diplomats = 0, Morale = 0, VP = 0, Conscripts = 0, Officers = 0, WSU = 0;      // 8 to 14
    int Supply = 0, Ammo = 0, Power = 0;                                                              // 15 to 17
    int Rail = 0, Transport = 0, Days = 0, EP = 0, FE = 0;                                            // 18 to 22
    /// Charged to the faction's four national pools.
    int PHAsset1 = 0, PHAsset2 = 0, PHAsset3 = 0, PHAsset4 = 0; // 23 to 26

    /// By slot; throws outside 0 to 26.
    int& operator[](int slot);
    int operator[](int slot) const;
    bool operator==(const TAssets&) const = default;
};

/// One field of the record, for tables:  cost.*field
using AssetField = int TAssets::*;

/// The fields by slot.
inline constexpr std::array<AssetField, 27> AssetFields = {
    &TAssets::Money,    &TAssets::Capital,   &TAssets::Steel,      &TAssets::Coal,      &TAssets::Goods,
    &TAssets::Minerals, &TAssets::RareGoods, &TAssets::Oil,        &TAssets::Inflation, &TAssets::Diplomats,
    &TAssets::Morale,   &TAssets::VP,        &TAssets::Conscripts, &TAssets::Officers,  &TAssets::WSU,
    &TAssets::Supply,   &TAssets::Ammo,      &TAssets::Power,      &TAssets::Rail,      &TAssets::Transport,
    &TAssets::Days,     &TAssets::EP,        &TAssets::FE,         &TAssets::PHAsset1,  &TAssets::PHAsset2,
    &TAssets::PHAsset3, &TAssets::PHAsset4};

enum class WithDays : bool { No, Yes };

void ClearAssets(TAssets& assets);
bool AssetsAreEmpty(const TAssets& assets);
void AddAssets(TAssets& target, const TAssets& source);
/// Each field is rounded; the days stay as they are unless asked for.
void ScaleAssets(TAssets& assets, WithDays withDays, double factor);
/// The larger of each field; the days are 0 unless asked for.
TAssets MaxAssets(const TAssets& a, const TAssets& b, WithDays withDays);
