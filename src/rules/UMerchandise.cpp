// Reading merchandises, and finding those that stand for the national assets.
#include "rules/UMerchandise.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TMerchandises.LoadFromFile",
    .Extension = "mer",
    .Loaded = " Merchandises loaded, from ",
    .Files = " Merchandises files.",
    .GapIn = "Merchandises definitions",
    .Getter = "TMerchandises.Get",
    .OutOfRange = "Merchandises Index out of range (Index/MaxIndex):",
};

struct TAssetTag {
    std::string_view Tag;
    std::string_view Label; ///< empty for an asset that a game may do without
};

/// In the order of Asset.
constexpr std::array<TAssetTag, Asset::Count> AssetTags = {{
    {"*MoneyAsset*", "Money"},
    {"*CapitalAsset*", "Capital"},
    {"*SteelAsset*", "Steel"},
    {"*CoalAsset*", "Coal"},
    {"*SupplyAsset*", "Supply"},
    {"*AmmoAsset*", "Ammo"},
    {"*InflationAsset*", "Inflation"},
    {"*VPAsset*", "VP/Prestige"},
    {"*RailAsset*", "Rail pt"},
    {"*TrsptAsset*", "River/Trspt pt"},
    {"*MoraleAsset*", "Morale"},
    {"*ConscriptAsset*", "Conscript"},
    {"*WSUAsset*", "WarSupply"},
    {"*FEAsset*", "ForeignEntry"},
    {"*RareAsset*", "Rare Material"},
    {"*DiplomatAsset*", "Diplomat"},
    {"*OfficerAsset*", ""},
    {"*EPAsset*", "Eng. pts"},
    {"*MineralAsset*", "Minerals"},
    {"*MfgAsset*", "Mfg. Goods"},
    {"*OilAsset*", "Oil"},
    {"*DayAsset*", "Day"},
}};

constexpr std::array<int, Asset::Count> NoAssets() {
    std::array<int, Asset::Count> none{};
    none.fill(NoUID);
    return none;
}

} // namespace

std::array<int, Asset::Count> AssetMerchandise = NoAssets();
TMerchandises Merchandises;

void TMerchandise::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind");
    Name = DisplayName = file.Text("Name");
    Text = file.Text("Text");
    PercentUse = file.CheckedInt("PercentUse");
    Contentment = file.CheckedInt("Contentment");
    Price = file.RequiredInt("Price");
    CanTrade = file.Find("CanTrade", StripComments::Yes) == "1";
    Immaterial = file.Find("Immaterial", StripComments::Yes) == "1";
    DisplayTab = file.Int("DisplayTab");
    IntrinsicProdCoeff = file.CheckedInt("IntrinsicProdCoeff");
    MilitaryUsage = file.Int("MilitaryUsage");
    AIStockpileCoeff = file.Int("AIStockpileCoeff", 100);
    AIMaintainCoeff = file.Int("AIMaintainCoeff", AIStockpileCoeff / 2);
    GenericDisplayID = file.Int("GenericDisplayID");
    ConvertToMerc = file.Int("ConvertToMerc", NoUID);
    MaxConversionPerc = file.Int("MaxConversionPerc");
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");
    Attributes = TAttributes(file.Text("Attributes"));
}

TMerchandises::TMerchandises() : TDefList(ListInfo) {}

void TMerchandises::Load() {
    LoadFromFile(MerchandisesFolder);
}

void TMerchandises::LoadFromFile(std::string_view folder) {
    AssetMerchandise = NoAssets();
    if (!LoadFiles(folder)) return;

    for (int asset = 0; asset < Asset::Count; ++asset) {
        const auto [tag, label] = AssetTags[asset];
        for (const TMerchandise* merchandise : *this)
            if (merchandise->HasAttribute(tag)) AssetMerchandise[asset] = merchandise->UID;
        if (AssetMerchandise[asset] != NoUID || label.empty()) continue;
        if (IsEmpty()) NoteNothingIn(folder);
        LogMsg({Info.Loader, Concat("Missing merchandise equivalent for asset ", label, ".")}, Critical);
    }
}

const TMerchandise* TMerchandises::FindByAttribute(std::string_view text) const {
    return FindIf([&](const TMerchandise& merchandise) { return merchandise.HasAttribute(text); });
}

const TMerchandise* TMerchandises::FindByDisplayID(int id) const {
    return FindIf([&](const TMerchandise& merchandise) { return merchandise.GenericDisplayID == id; });
}
