// A town put together from the pictures of its parts: houses, walls, trenches, guns, stores and quays.
#include "foundation/display/URenderInfos.h"
#include "presentation/map/UStructures.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int NativeCityDef = 4;
constexpr int LowStock = 20, HighStock = 40;

const TGroup* FindDeepestTrench(const TTown& town) {
    return town.View.FindMostEntrenchedGroup(OnlySheltered::Yes);
}

bool HasHeavyGuns(const TTown& town) {
    const TGroup* group = town.View.FindLongestRangeGroup(OnlySheltered::Yes);
    return group && group->GetMaxRange() >= bmbRange;
}

void AddHarborPart(TListThings& list, const TTown& town, TPoint corner, int level, std::string_view picture) {
    AddStructureElt(list, town, {.Structure = *town.Harbor, .Place = corner, .Level = level + 1, .Picture = picture});
}

// --- The four kinds of places

TGameElt& AddNativeTown(TListThings& list, const TTown& town, TPoint corner, int level) {
    AddStructureElt(list, town, {.Structure = *town.City, .Place = corner, .Level = level, .Picture = "City.png"});
    return AddStructureElt(list, town,
                           {.Structure = *town.City, .Place = corner, .Level = level + 1, .Picture = "CS_Teepees.png"});
}

TGameElt& AddLoneFort(TListThings& list, const TTown& town, TPoint corner, int level) {
    TGameElt& elt = AddStructureElt(
        list, town, {.Structure = *town.Fort, .Place = corner, .Level = level, .Picture = "PrewarFort_Base.png"});
    const int supply = town.Region.SupplyStock;
    if (supply >= LowStock)
        AddStructureLayer(elt, supply >= HighStock ? "PrewarFort_supply2.png" : "PrewarFort_supply1.png");
    const TGroup* garrison = town.View.FindMostEntrenchedGroup(OnlySheltered::No);
    if (garrison && garrison->CountUnitsOfSubTypes({SubType::Artillery}) > 0)
        AddStructureLayer(elt, "PrewarFort_arty.png");
    if (town.Harbor) AddHarborPart(list, town, corner, level, "PrewarFort_Harbor.png");
    return elt;
}

std::string_view GetStores(const TTown& town) {
    const int supply = town.Region.SupplyStock;
    if (town.Depot)
        return supply >= HighStock ? "CS_Depot3.png" : supply < LowStock ? "CS_Depot1.png" : "CS_Depot2.png";
    if (supply >= HighStock) return "CS_supply.png";
    return town.Region.AmmoStock >= LowStock ? "CS_ammo.png" : "";
}

/// From the back to the front.
std::vector<std::string> ListParts(const TTown& town) {
    constexpr int muchIndustry = 10, mostCityPictures = 7;
    std::vector<std::string> parts{"CS_accessories.png"};
    if (town.Region.WSUProd > 0)
        parts.emplace_back(town.Region.WSUProd > muchIndustry ? "CS_Factory1.png" : "CS_Factory2.png");
    if (town.City) parts.push_back(Concat("CS_City", std::clamp(town.City->Level, 1, mostCityPictures), ".png"));
    if (const std::string_view stores = GetStores(town); !stores.empty()) parts.emplace_back(stores);
    const std::string_view guns = HasHeavyGuns(town) ? "Arty" : "";
    if (const TGroup* trench = FindDeepestTrench(town); trench && trench->Entrenchment > 1)
        parts.push_back(Concat("CS_Trench", guns, std::clamp(trench->Entrenchment - 1, 1, 4), ".png"));
    if (town.Fort) parts.push_back(Concat("CS_Fort", guns, town.Fort->Level == 1 ? 1 : 2, ".png"));
    if (town.Region.ConsProd > 0) parts.emplace_back("CS_Conscript1.png");
    if (!town.Harbor) parts.emplace_back("CS_chariot.png");
    return parts;
}

TGameElt& AddWholeTown(TListThings& list, const TTown& town, TPoint corner, int level) {
    constexpr int largeHarbor = 5;
    TGameElt& elt =
        AddStructureElt(list, town, {.Structure = *town.Main, .Place = corner, .Level = level, .Picture = "City.png"});
    for (const std::string& part : ListParts(town)) AddStructureLayer(elt, part);
    if (town.Harbor)
        AddHarborPart(list, town, corner, level,
                      town.Harbor->Level > largeHarbor ? "CS_Harbor2.png" : "CS_Harbor1.png");
    return elt;
}

TGameElt& AddPlace(TListThings& list, const TTown& town, TPoint corner, int level) {
    if (town.City && town.City->DefUID == NativeCityDef) return AddNativeTown(list, town, corner, level);
    if (!town.City && town.Fort) return AddLoneFort(list, town, corner, level);
    if (town || !town.Harbor) return AddWholeTown(list, town, corner, level);
    return AddStructureElt(list, town,
                           {.Structure = *town.Harbor, .Place = corner, .Level = level, .Picture = "Anchorage.png"});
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
    TGameElt& elt = AddPlace(list, town, corner, level);
    AddRegionFlag(elt, town);
    if (town) ExportGroupsInStructure_ZEK2(elt, town, GroupsIn::Town);
    if (town.Harbor) ExportGroupsInStructure_ZEK2(elt, town, GroupsIn::Harbor);
    if (!ShowStructureToolTip(list, town, town.View.Structures.FindByUID(elt.UID)))
        ShowStructureToolTip(list, town, town.Harbor);
    const std::string& name = town.View.GetMainStructureLabel(GetNameFont()).Text;
    AddObjectiveStar(AddNamePlate(list, town, corner, level, name), town);
}

} // namespace

void ExportStructures(TListThings& list) {
    if (HasLayer(Indicator::Cityscape)) ForEachTown("TGameSim.ExportStructures", AddTown, list);
}
