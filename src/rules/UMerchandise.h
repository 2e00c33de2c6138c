// Merchandises: every good and every national asset that a nation stores, uses or trades.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

#include <array>

/// The kinds that the population buys. Any other kind is of use to the state and its industry only.
namespace MerchKind {
enum : int { Food = 0, Common = 1, Luxury = 2 };
}

namespace Asset {
enum : int {
    Money,
    Capital,
    Steel,
    Coal,
    Supply,
    Ammo,
    Inflation,
    VP,
    Rail,
    Trspt,
    Morale,
    Conscript,
    WSU,
    FE,
    Rare,
    Diplomat,
    Officer,
    EP,
    Mineral,
    Mfg,
    Oil,
    Day,
    Count
};
}

/// The merchandise that stands for each asset, NoUID when none does:  AssetMerchandise[Asset::Money]
extern std::array<int, Asset::Count> AssetMerchandise;

/// The fields are named after the keys of the file.
class TMerchandise : public TUIDObject {
public:
    std::string DisplayName, ImageSmall, ImageMedium;
    TAttributes Attributes;
    int Price = 0, PercentUse = 0, Contentment = 0, IntrinsicProdCoeff = 0, MilitaryUsage = 0;
    bool CanTrade = false, Immaterial = false;
    int ConvertToMerc = NoUID, MaxConversionPerc = 0;
    int AIStockpileCoeff = 100, AIMaintainCoeff = 50;
    int DisplayTab = 0, GenericDisplayID = 0;

    void Read(const TDefFile& file);

    bool HasAttribute(std::string_view text) const { return Attributes.ContainsExactly(text); }
    bool IsAsset() const { return Attributes.Contains("asset"); }
};

class TMerchandises : public TDefList<TMerchandise> {
public:
    TMerchandises();
    void Load();
    /// Also fills AssetMerchandise.
    void LoadFromFile(std::string_view folder);

    const TMerchandise* FindByAttribute(std::string_view text) const;
    const TMerchandise* FindByDisplayID(int id) const;

    const TMerchandise* GetMoneyMerchandise() const { return Get(AssetMerchandise[Asset::Money]); }
    const TMerchandise* GetCapitalMerchandise() const { return Get(AssetMerchandise[Asset::Capital]); }
    const TMerchandise* GetSteelMerchandise() const { return Get(AssetMerchandise[Asset::Steel]); }
    const TMerchandise* GetCoalMerchandise() const { return Get(AssetMerchandise[Asset::Coal]); }
    const TMerchandise* GetSupplyMerchandise() const { return Get(AssetMerchandise[Asset::Supply]); }
    const TMerchandise* GetAmmoMerchandise() const { return Get(AssetMerchandise[Asset::Ammo]); }
    const TMerchandise* GetMoraleMerchandise() const { return Get(AssetMerchandise[Asset::Morale]); }
    const TMerchandise* GetRareMerchandise() const { return Get(AssetMerchandise[Asset::Rare]); }
    const TMerchandise* GetDiplomatMerchandise() const { return Get(AssetMerchandise[Asset::Diplomat]); }
    const TMerchandise* GetOfficerMerchandise() const { return Get(AssetMerchandise[Asset::Officer]); }
    const TMerchandise* GetMfgMerchandise() const { return Get(AssetMerchandise[Asset::Mfg]); }
    const TMerchandise* GetOilMerchandise() const { return Get(AssetMerchandise[Asset::Oil]); }
};

extern TMerchandises Merchandises;
