// A town put together from the pictures of its parts: houses, walls, trenches, guns, stores and quays.
#include "commands/UMapForces.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/map/UMapStructures.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int LowStock = 20, HighStock = 40;

std::vector<TTownPiece> ListLoneFort(const TTownState& town) {
    Lines layers;
    if (town.Supply >= LowStock)
        layers.emplace_back(town.Supply >= HighStock ? "PrewarFort_supply2.png" : "PrewarFort_supply1.png");
    if (town.HasArtillery) layers.emplace_back("PrewarFort_arty.png");
    std::vector<TTownPiece> pieces{{town.Fort, 0, "PrewarFort_Base.png", layers}};
    if (town.Harbor) pieces.push_back({town.Harbor, 1, "PrewarFort_Harbor.png"});
    return pieces;
}

std::string_view GetStores(const TTownState& town) {
    if (town.Depot)
        return town.Supply >= HighStock ? "CS_Depot3.png" : town.Supply < LowStock ? "CS_Depot1.png" : "CS_Depot2.png";
    if (town.Supply >= HighStock) return "CS_supply.png";
    return town.Ammo >= LowStock ? "CS_ammo.png" : "";
}

/// From the back to the front.
Lines ListLayers(const TTownState& town) {
    constexpr int muchIndustry = 10, mostCityPictures = 7;
    Lines parts{"CS_accessories.png"};
    if (town.WarSupplies > 0)
        parts.emplace_back(town.WarSupplies > muchIndustry ? "CS_Factory1.png" : "CS_Factory2.png");
    if (town.City) parts.push_back(Concat("CS_City", std::clamp(town.City->Level, 1, mostCityPictures), ".png"));
    if (const std::string_view stores = GetStores(town); !stores.empty()) parts.emplace_back(stores);
    const std::string_view guns = town.HasHeavyGuns ? "Arty" : "";
    if (town.Entrenchment > 1)
        parts.push_back(Concat("CS_Trench", guns, std::clamp(town.Entrenchment - 1, 1, 4), ".png"));
    if (town.Fort) parts.push_back(Concat("CS_Fort", guns, town.Fort->Level == 1 ? 1 : 2, ".png"));
    if (town.Conscripts > 0) parts.emplace_back("CS_Conscript1.png");
    if (!town.Harbor) parts.emplace_back("CS_chariot.png");
    return parts;
}

/// Of others the picture doesn't tell who hides there.
TTownState GetState(const TTown& town) {
    const auto ifShown = [](const TGroup* group) { return group && IsGroupShown(*group) ? group : nullptr; };
    const TGroup* trench = ifShown(town.View.FindMostEntrenchedGroup(OnlySheltered::Yes));
    const TGroup* guns = ifShown(town.View.FindLongestRangeGroup(OnlySheltered::Yes));
    const TGroup* garrison = ifShown(town.View.FindMostEntrenchedGroup(OnlySheltered::No));
    return {.Main = town.Main,
            .City = town.City,
            .Fort = town.Fort,
            .Depot = town.Depot,
            .Harbor = town.Harbor,
            .StoresAreKnown = town.IsPlayers(),
            .Supply = town.Region.SupplyStock,
            .Ammo = town.Region.AmmoStock,
            .WarSupplies = town.Region.WSUProd,
            .Conscripts = town.Region.ConsProd,
            .Entrenchment = trench ? trench->Entrenchment : 0,
            .HasHeavyGuns = guns && guns->GetMaxRange() >= bmbRange,
            .HasArtillery = garrison && garrison->CountUnitsOfSubTypes({SubType::Artillery}) > 0};
}

// --- What lies on it

void ExportGroupsInStructure_ZEK2(TGameElt& elt, const TTown& town, GroupsIn where) {
    constexpr int lowestZoom = 50, mostGroups = 10, unitsPerBullet = 3, mostBullets = 8;
    const auto [groups, units] = CountGroupsInside(town, where);
    if (groups == 0 || RenderInfos.Zoom < lowestZoom) return;
    const bool inTown = where == GroupsIn::Town;
    const int uid = inTown ? elt.UID : town.Harbor->UID;
    const TPoint badge = inTown ? TPoint{inoCSE_GPLandIconOffsetX, inoCSE_GPLandIconOffsetY}
                                : TPoint{inoCSE_GPNavIconOffsetX, inoCSE_GPNavIconOffsetY};
    TPoint bullets{inoCSE_UnitLandBulletsOffsX, inoCSE_UnitLandBulletsOffsY};
    if (!inTown) bullets = {bullets.X + inoCSE_UnitNavBulletsOffsX, bullets.Y + inoCSE_UnitNavBulletsOffsY};
    AddStructureLayer(elt, Concat(inTown ? "CS_Flag_unit" : "CS_Flag_fleet", std::min(groups, mostGroups), ".png"),
                      badge, uid);
    AddStructureLayer(elt,
                      Concat(inTown ? "CityBullets_Green_" : "CityBullets_Blue_",
                             std::clamp(units / unitsPerBullet, 1, mostBullets), ".png"),
                      bullets, uid);
}

void AddTown(TListThings& list, const TTown& town) {
    const TPoint corner = GetTownCorner(GetTownSlot(town, Indicator::Cityscape));
    const int level = GetTownLevel(town, *town.Main);
    TGameElt* sight = nullptr;
    for (const TTownPiece& piece : ListTownPieces(GetState(town))) {
        TGameElt& elt = AddStructureElt(
            list, town,
            {.Structure = *piece.Structure, .Place = corner, .Level = level + piece.Above, .Picture = piece.Picture});
        for (const std::string& layer : piece.Layers) AddStructureLayer(elt, layer);
        if (!sight) sight = &elt;
    }
    TGameElt& elt = *sight;
    AddRegionFlag(elt, town);
    if (town) ExportGroupsInStructure_ZEK2(elt, town, GroupsIn::Town);
    if (town.Harbor) ExportGroupsInStructure_ZEK2(elt, town, GroupsIn::Harbor);
    if (!ShowStructureToolTip(list, town, town.View.Structures.FindByUID(elt.UID)))
        ShowStructureToolTip(list, town, town.Harbor);
    const std::string& name = town.View.GetMainStructureLabel(GetNameFont()).Text;
    AddObjectiveStar(list, AddNamePlate(list, town, corner, level, name), town);
}

} // namespace

std::vector<TTownPiece> ListTownPieces(TTownState town) {
    constexpr int largeHarbor = 5;
    if (!town.StoresAreKnown) {
        town.Supply = LowStock;
        town.Ammo = 0;
    }
    if (town.City && town.City->DefUID == NativeCityDef)
        return {{town.City, 1, "CS_Teepees.png"}, {town.City, 0, "City.png"}};
    if (!town.City && town.Fort) return ListLoneFort(town);
    if (!town.City && !town.Depot && town.Harbor) return {{town.Harbor, 0, "Anchorage.png"}};

    std::vector<TTownPiece> pieces{{town.Main, 0, "City.png", ListLayers(town)}};
    if (town.Harbor)
        pieces.push_back({town.Harbor, 1, town.Harbor->Level > largeHarbor ? "CS_Harbor2.png" : "CS_Harbor1.png"});
    return pieces;
}

void ExportStructures(TListThings& list) {
    if (HasLayer(Indicator::Cityscape)) ForEachTown("TGameSim.ExportStructures", AddTown, list);
}
