// The cost record: amounts of the national assets, as prices, upkeep, inputs and gains are written.
#pragma once

#include <string>

class TDoubleList;

/// The places of a cost record, in the order in which files write them.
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

/// Read by name (`cost.Money`) or by place (`cost[Cost::Money]`).
struct TCosts {
    int Money = 0, Capital = 0, Steel = 0, Coal = 0;
    int Mfg = 0; ///< manufactured goods
    int Minerals = 0, Rare = 0, Oil = 0, Inflation = 0, Diplomats = 0, Morale = 0;
    int VP = 0; ///< victory points, also called prestige
    int Conscripts = 0, Officers = 0;
    int WSU = 0;                         ///< war supply units
    int Supply = 0, Ammo = 0, Power = 0; ///< never converted to merchandises
    int Rail = 0, Transport = 0, Days = 0;
    int EP = 0;                                                 ///< engagement points
    int FE = 0;                                                 ///< foreign entry
    int PHAsset1 = 0, PHAsset2 = 0, PHAsset3 = 0, PHAsset4 = 0; ///< spare; never converted either

    int& operator[](int place) { return this->*Fields[place]; }
    int operator[](int place) const { return this->*Fields[place]; }
    bool operator==(const TCosts&) const = default;

private:
    static constexpr int TCosts::*Fields[Cost::Count] = {
        &TCosts::Money,    &TCosts::Capital, &TCosts::Steel,      &TCosts::Coal,      &TCosts::Mfg,
        &TCosts::Minerals, &TCosts::Rare,    &TCosts::Oil,        &TCosts::Inflation, &TCosts::Diplomats,
        &TCosts::Morale,   &TCosts::VP,      &TCosts::Conscripts, &TCosts::Officers,  &TCosts::WSU,
        &TCosts::Supply,   &TCosts::Ammo,    &TCosts::Power,      &TCosts::Rail,      &TCosts::Transport,
        &TCosts::Days,     &TCosts::EP,      &TCosts::FE,         &TCosts::PHAsset1,  &TCosts::PHAsset2,
        &TCosts::PHAsset3, &TCosts::PHAsset4};
};

// --- Arithmetic

enum class WithDays : bool { No, Yes };

void ClearAssets(TCosts& costs);
bool AssetsAreEmpty(const TCosts& costs);
void AddAssets(TCosts& target, const TCosts& source);
/// Rounds each product. Without the days, these stay as they are.
void ScaleAssets(TCosts& costs, WithDays days, double factor);
/// The larger amount at each place. Without the days, these are 0.
TCosts MaxAssets(const TCosts& first, const TCosts& second, WithDays days);

// --- As merchandises: a resource list maps merchandise UIDs to amounts

/// The UID of the merchandise that stands for a place of the record; NoUID when none does.
int CostMerchandise(int place);

/// Amounts below 1 are left out.
TDoubleList CostRecordToResourceList(const TCosts& costs);
/// Adds to what the list holds; a pair that falls below 1 leaves it.
void AddCostRecordToResourceList(const TCosts& costs, TDoubleList& list);
/// Merchandises that are no assets are ignored.
TCosts ResourceListToCostRecord(const TDoubleList& list);

// --- As text

enum class AssetMarkup { None, Plain, Highlight };

/// The amounts that are not 0 with their localised names, such as "12 Pounds, 1 Steel".
std::string AssetsToText(const TCosts& costs, AssetMarkup markup);
