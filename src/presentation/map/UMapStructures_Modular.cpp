// One picture for each town, named after the style of its country, its size and its fort. What stands alone has its
// own.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/weather/UWeather.h"

namespace {

/// By the style of the region; the size of the city and the level of the fort are filled in.
constexpr std::string_view CityPictures[] = {
    "City\xA4_EuC_Lev\xA4.png", "City\xA4_EuS_Lev\xA4.png",  "City\xA4_Ori_Lev\xA4.png",  "City\xA4_Scan_Lev\xA4.png",
    "City\xA4_Rus_Lev\xA4.png", "City\xA4_Blk_Lev\xA4.png",  "City\xA4_Afri_Lev\xA4.png", "City\xA4_Ind_Lev\xA4.png",
    "City\xA4_SEA_Lev\xA4.png", "City\xA4_Chin_Lev\xA4.png", "City\xA4_Lat_Lev\xA4.png",  "City\xA4_Ame_Lev\xA4.png"};

bool IsSingle(const TStructure* structure) {
    return structure && structure->HasAttribute("*NoModularDisplay*");
}

int LimitStyle(int cityStyle) {
    if (inoCSE_CityStyleEncode != 0)
        LogOnce({"City style encoding 1+ (adv Eco), not yet handled by the code."}, Warning);
    return std::clamp(cityStyle, 0, std::clamp(inoCSE_MaxCSStyle, 0, CountOf(CityPictures) - 1));
}

int GetCitySize(const TStructure* city) {
    if (!city) return 0;
    const int highestLevels[] = {inoCSE_MaxCityLvlSize1, inoCSE_MaxCityLvlSize2, inoCSE_MaxCityLvlSize3};
    return 1 +
           static_cast<int>(std::ranges::count_if(highestLevels, [&](int highest) { return city->Level > highest; }));
}

std::string GetHarborPicture(const TTown& town) {
    return GetHarborPicture(*town.Harbor, town.Region.GetDef().SprFacing,
                            GameSim->Weather->GetWeather(town.Region.UID));
}

void AddHarbor(TListThings& list, const TTown& town, int level) {
    const std::string picture = GetHarborPicture(town);
    const TPoint slot = GetTownSlot(town, Indicator::Harbor);
    AddStructureElt(list, town,
                    {.Structure = *town.Harbor,
                     .Place = inoCSE_RecenterSprite ? GetCornerOf(picture, slot) : slot,
                     .Level = level + 1,
                     .Picture = picture});
}

void AddStores(TGameElt& elt, const TTown& town) {
    const bool isStocked = !town.IsPlayers() || town.Region.SupplyStock > inoCSE_SupplyThresoldLow;
    if (isStocked) AddStructureLayer(elt, inoCSE_ModDepotNorm, {}, town.Depot->UID);
    if (!isStocked || inoCSE_ModDepotBoth) AddStructureLayer(elt, inoCSE_ModDepotLow, {}, town.Depot->UID);
}

// --- Who is in there

/// How far up or down the numbers beside the town make way for the sign of its harbour.
int GetShiftOffHarbor(const TTown& town) {
    if (!town || !town.Harbor || !Media) return 0;
    constexpr int column = 13, bullets = 12; // half a number, and the height of the bullets
    const int sign = Media->GetImageHeight(GetHarborPicture(town)) / 2;
    const TPoint corner = GetTownCorner(GetTownSlot(town, Indicator::Cityscape)),
                 harbor = GetTownSlot(town, Indicator::Harbor);
    const int aside = harbor.X - corner.X - inoCSE_GPLandIconOffsetX - column, y = harbor.Y - corner.Y;
    const int top = inoCSE_UnitLandBulletsOffsY, foot = inoCSE_UnitNavBulletsOffsY + bullets;
    if (std::abs(aside) > sign + column || y + sign < top || y - sign > foot) return 0;
    return 2 * y < top + foot ? y + sign - top : y - sign - foot;
}

/// Tells where it is on the town's picture.
TRect AddGroupCount(TGameElt& elt, GroupsIn where, int groups, int structureUID, int shift) {
    const bool inTown = where == GroupsIn::Town;
    const TPoint place = inTown ? TPoint{inoCSE_GPLandIconOffsetX, inoCSE_GPLandIconOffsetY + shift}
                                : TPoint{inoCSE_GPNavIconOffsetX, inoCSE_GPNavIconOffsetY + shift};
    const std::string picture =
        Concat(inTown ? "CS_Flag_unit" : "CS_Flag_fleet", std::min(groups, inoCSE_GPIconMaxVal), ".png");
    AddStructureLayer(elt, picture, place, structureUID);
    return {place.X, place.Y, place.X + Media->GetImageWidth(picture), place.Y + Media->GetImageHeight(picture)};
}

void AddBullets(TGameElt& elt, const TTown& town, GroupsIn where, TPoint place) {
    if (!inoCSE_UnitBulletsPlate.empty()) elt.AddSprite(place.X, place.Y, inoCSE_UnitBulletsPlate, GetPlateColor(town));
    elt.AddSprite(place.X, place.Y, GetStructureBulletsImage(town, where));
}

/// Tells where the numbers are on the town's picture.
std::vector<TRect> ExportGroupsInStructure_SplMod(TGameElt& elt, const TTown& town) {
    std::vector<TRect> counts;
    const int shift = GetShiftOffHarbor(town);
    const TPoint land{inoCSE_UnitLandBulletsOffsX, inoCSE_UnitLandBulletsOffsY + shift},
        naval{inoCSE_UnitNavBulletsOffsX, inoCSE_UnitNavBulletsOffsY + (inoCSE_UnitBulletsStacked ? 0 : shift)};
    TPoint harborBullets = inoCSE_UnitBulletsStacked ? land : naval;
    const bool withBullets = RenderInfos.Zoom >= inoCSE_UnitBulletNoShowZoom && AreNamePlatesShown();
    for (const GroupsIn where : {GroupsIn::Town, GroupsIn::Harbor}) {
        const bool inTown = where == GroupsIn::Town;
        if (inTown ? !town : !town.Harbor) continue;
        const int groups = CountGroupsInside(town, where).Groups;
        if (groups == 0) continue;
        if (RenderInfos.Zoom >= inoCSE_GpIconNoShowZoom)
            counts.push_back(AddGroupCount(elt, where, groups, inTown ? elt.UID : town.Harbor->UID, shift));
        if (!withBullets) continue;
        AddBullets(elt, town, where, inTown ? land : harborBullets);
        if (inTown && inoCSE_UnitBulletsStacked) harborBullets = {land.X + naval.X, land.Y + naval.Y};
    }
    return counts;
}

// --- What the town means to the player, beside its name

Renown GetRenown(const TTown& town) {
    if (town.IsCapital()) return Renown::Capital;
    if (town.IsObjectiveHeld()) return Renown::ObjectiveHeld;
    return town.IsObjective() ? Renown::Objective : Renown::None;
}

void AddTown(TListThings& list, const TTown& town) {
    const int level = GetTownLevel(town, *town.Main);
    if (town.Harbor) AddHarbor(list, town, level);
    const TTownPicture view =
        ChooseTownPicture(town.View.Structures, town.Region.CityStyle, GameSim->Weather->GetWeather(town.Region.UID));
    if (!view.Structure) return;

    const TPoint slot = GetTownSlot(town, Indicator::Cityscape);
    const TPoint corner = inoCSE_RecenterSprite ? GetTownCorner(slot) : slot;
    TGameElt& elt = AddStructureElt(list, town,
                                    {.Structure = *view.Structure,
                                     .Place = corner,
                                     .Level = view.Modular ? level : level + 1,
                                     .Picture = view.Picture});
    if (view.Modular && town.Depot) AddStores(elt, town);
    AddRegionFlag(elt, town);
    const std::vector<TRect> counts = ExportGroupsInStructure_SplMod(elt, town);
    const TPlateElt plate =
        AddNamePlate(list, town, corner, level, town.View.GetMainStructureLabel(GetNameFont()).Text, counts);
    AddStar(list, plate, town, GetNamePlateWidth(plate.LabelWidth),
            GetTownSymbol(GetRenown(town), town.Owner.GetDef()));
}

void AddTownWithHint(TListThings& list, const TTown& town) {
    AddTown(list, town);
    for (const TStructure* structure : {town.Main, town.City, town.Fort, town.Depot, town.Harbor})
        if (ShowStructureToolTip(list, town, structure)) return;
}

std::string InWeather(std::string picture, int weather) {
    return inoCSE_HaveHarshStyleCS && weather > 0 ? "Harsh_" + picture : picture;
}

} // namespace

// --- What a replay shows too

std::string GetHarborPicture(const TStructure& harbor, int facing, int weather) {
    return InWeather(FormatLocal(harbor.GetDef().Bitmap, {facing}), weather);
}

TTownPicture ChooseTownPicture(const TStructureList& structures, int cityStyle, int weather) {
    const int style = LimitStyle(cityStyle);
    const TStructure *city = structures.FindCity(), *fort = structures.FindFort(), *depot = structures.FindDepot(),
                     *main = structures.GetMainStructure();
    const auto single = [&](const TStructure* structure) {
        return TTownPicture{structure, InWeather(FormatLocal(structure->GetDef().Bitmap, {style}), weather)};
    };
    if (IsSingle(city)) return single(city);
    if (!city && IsSingle(fort)) return single(fort);
    if (!city && !fort && depot) {
        const std::string& picture = depot->GetDef().Bitmap;
        const bool byStyle = std::ranges::count(picture, '\xA4') == 2;
        return {depot,
                InWeather(byStyle ? FormatLocal(picture, {style, depot->Level}) : FormatLocal(picture, {depot->Level}),
                          weather)};
    }
    if (city || fort) {
        const int walls = fort ? std::clamp(fort->Level, 0, inoCSE_MaxFortLevel) : 0;
        return {main, InWeather(FormatLocal(CityPictures[style], {GetCitySize(city), walls}), weather), true};
    }
    return IsSingle(main) ? single(main) : TTownPicture{};
}

std::string_view GetTownSymbol(Renown renown, const TFactionDef& owner) {
    const std::string_view symbols[] = {{},
                                        inoCSE_SmthNotReceiveImg,
                                        inoCSE_ObjReceiveImg,
                                        owner.CapitalSymbol.empty() ? std::string_view(inoCSE_GenericCapitalImg)
                                                                    : owner.CapitalSymbol};
    return symbols[int(renown)];
}

void ExportStructures_SplMod(TListThings& list) {
    if (HasLayer(Indicator::Cityscape)) ForEachTown("TGameSim.ExportStructures_SplMod", AddTownWithHint, list);
}
