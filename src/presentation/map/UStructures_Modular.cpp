// One picture for each town, named after the style of its country, its size and its fort. What stands alone has its
// own.
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UStructures.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "windows/UGameStates.h"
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

int GetStyle(const TTown& town) {
    if (inoCSE_CityStyleEncode != 0)
        LogOnce({"City style encoding 1+ (adv Eco), not yet handled by the code."}, Warning);
    return std::clamp(town.Region.CityStyle, 0, std::clamp(inoCSE_MaxCSStyle, 0, CountOf(CityPictures) - 1));
}

int GetCitySize(const TStructure* city) {
    if (!city) return 0;
    const int highestLevels[] = {inoCSE_MaxCityLvlSize1, inoCSE_MaxCityLvlSize2, inoCSE_MaxCityLvlSize3};
    return 1 +
           static_cast<int>(std::ranges::count_if(highestLevels, [&](int highest) { return city->Level > highest; }));
}

std::string InWeather(const TTown& town, std::string picture) {
    const bool isHarsh = inoCSE_HaveHarshStyleCS && GameSim->Weather->GetWeather(town.Region.UID) > 0;
    return isHarsh ? "Harsh_" + picture : picture;
}

void AddHarbor(TListThings& list, const TTown& town, int level) {
    const std::string picture =
        InWeather(town, FormatLocal(town.Harbor->GetDef().Bitmap, {town.Region.GetDef().SprFacing}));
    const TPoint slot = GetTownSlot(town, Indicator::Harbor);
    AddStructureElt(list, town,
                    {.Structure = *town.Harbor,
                     .Place = inoCSE_RecenterSprite ? GetCornerOf(picture, slot) : slot,
                     .Level = level + 1,
                     .Picture = picture});
}

/// Whose picture shows, and which.
struct TView {
    const TStructure* Structure = nullptr;
    std::string Picture;
    bool Modular = false;
};

TView ChooseView(const TTown& town) {
    const int style = GetStyle(town);
    const auto single = [&](const TStructure* structure) {
        return TView{structure, FormatLocal(structure->GetDef().Bitmap, {style})};
    };
    if (IsSingle(town.City)) return single(town.City);
    if (!town.City && IsSingle(town.Fort)) return single(town.Fort);
    if (!town.City && !town.Fort && town.Depot) {
        const std::string& picture = town.Depot->GetDef().Bitmap;
        const bool byStyle = std::ranges::count(picture, '\xA4') == 2;
        return {town.Depot,
                byStyle ? FormatLocal(picture, {style, town.Depot->Level}) : FormatLocal(picture, {town.Depot->Level})};
    }
    if (town) {
        const int fort = town.Fort ? std::clamp(town.Fort->Level, 0, inoCSE_MaxFortLevel) : 0;
        return {town.Main, FormatLocal(CityPictures[style], {GetCitySize(town.City), fort}), true};
    }
    return IsSingle(town.Main) ? single(town.Main) : TView{};
}

void AddStores(TGameElt& elt, const TTown& town) {
    const bool isStocked = town.Region.SupplyStock > inoCSE_SupplyThresoldLow;
    if (isStocked) AddStructureLayer(elt, inoCSE_ModDepotNorm, {}, town.Depot->UID);
    if (!isStocked || inoCSE_ModDepotBoth) AddStructureLayer(elt, inoCSE_ModDepotLow, {}, town.Depot->UID);
}

// --- Who is in there

void AddGroupCount(TGameElt& elt, GroupsIn where, int groups, int structureUID) {
    const bool inTown = where == GroupsIn::Town;
    const TPoint place = inTown ? TPoint{inoCSE_GPLandIconOffsetX, inoCSE_GPLandIconOffsetY}
                                : TPoint{inoCSE_GPNavIconOffsetX, inoCSE_GPNavIconOffsetY};
    AddStructureLayer(elt,
                      Concat(inTown ? "CS_Flag_unit" : "CS_Flag_fleet", std::min(groups, inoCSE_GPIconMaxVal), ".png"),
                      place, structureUID);
}

void AddBullets(TGameElt& elt, const TTown& town, GroupsIn where, TPoint place) {
    if (!inoCSE_UnitBulletsPlate.empty()) elt.AddSprite(place.X, place.Y, inoCSE_UnitBulletsPlate, GetPlateColor(town));
    elt.AddSprite(place.X, place.Y, GetStructureBulletsImage(town, where));
}

void ExportGroupsInStructure_SplMod(TGameElt& elt, const TTown& town) {
    const TPoint land{inoCSE_UnitLandBulletsOffsX, inoCSE_UnitLandBulletsOffsY},
        naval{inoCSE_UnitNavBulletsOffsX, inoCSE_UnitNavBulletsOffsY};
    TPoint harborBullets = inoCSE_UnitBulletsStacked ? land : naval;
    const bool withBullets = RenderInfos.Zoom >= inoCSE_UnitBulletNoShowZoom && AreNamePlatesShown();
    for (const GroupsIn where : {GroupsIn::Town, GroupsIn::Harbor}) {
        const bool inTown = where == GroupsIn::Town;
        if (inTown ? !town : !town.Harbor) continue;
        const int groups = CountGroupsInside(town, where).Groups;
        if (groups == 0) continue;
        if (RenderInfos.Zoom >= inoCSE_GpIconNoShowZoom)
            AddGroupCount(elt, where, groups, inTown ? elt.UID : town.Harbor->UID);
        if (!withBullets) continue;
        AddBullets(elt, town, where, inTown ? land : harborBullets);
        if (inTown && inoCSE_UnitBulletsStacked) harborBullets = {land.X + naval.X, land.Y + naval.Y};
    }
}

// --- What the town means to the player, beside its name

std::string_view GetSymbol(const TTown& town) {
    if (town.IsCapital()) {
        const std::string& own = town.Owner.GetDef().CapitalSymbol;
        return own.empty() ? std::string_view(inoCSE_GenericCapitalImg) : own;
    }
    if (town.IsObjectiveHeld()) return inoCSE_ObjReceiveImg;
    return town.IsObjective() ? std::string_view(inoCSE_SmthNotReceiveImg) : std::string_view();
}

void AddSymbol(const TPlateElt& plate, const TTown& town) {
    const std::string_view symbol = GetSymbol(town);
    if (plate.Elt && !symbol.empty())
        plate.Elt->AddImage(symbol, Unzoomed(GetNamePlateWidth(plate.LabelWidth)), 0, {.Scale = Unzoomed(NaturalSize)});
}

void AddTown(TListThings& list, const TTown& town) {
    const int level = GetTownLevel(town, *town.Main);
    if (town.Harbor) AddHarbor(list, town, level);
    const TView view = ChooseView(town);
    if (!view.Structure) return;

    const TPoint slot = GetTownSlot(town, Indicator::Cityscape);
    const TPoint corner = inoCSE_RecenterSprite ? GetTownCorner(slot) : slot;
    const std::string picture = InWeather(town, view.Picture);
    TGameElt& elt = AddStructureElt(
        list, town,
        {.Structure = *view.Structure, .Place = corner, .Level = view.Modular ? level : level + 1, .Picture = picture});
    if (view.Modular && town.Depot) AddStores(elt, town);
    AddRegionFlag(elt, town);
    ExportGroupsInStructure_SplMod(elt, town);
    AddSymbol(AddNamePlate(list, town, corner, level, town.View.GetMainStructureLabel(GetNameFont()).Text), town);
}

void AddTownWithHint(TListThings& list, const TTown& town) {
    AddTown(list, town);
    if (!ShowStructureToolTip(list, town, town.Main)) ShowStructureToolTip(list, town, town.Harbor);
}

} // namespace

void ExportStructures_SplMod(TListThings& list) {
    if (HasLayer(Indicator::Cityscape)) ForEachTown("TGameSim.ExportStructures_SplMod", AddTownWithHint, list);
}
