// Harbours, and one picture for all that stands in a town. Its name is put together from the parts.
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"

namespace {

/// Definitions with pictures of their own.
namespace CityDef {
constexpr int Village = 3, Settlement = 5, Stockade = 6;
}

bool IsCityOf(const TTown& town, int defUID) {
    return town.City && town.City->DefUID == defUID;
}

bool IsSmallCityOf(const TTown& town, int defUID) {
    return IsCityOf(town, defUID) && town.City->Level == 1;
}

// --- The picture of a town

std::string JoinPictureName(const TTown& town) {
    constexpr int fortress = 3;
    std::string name;
    if (town.Fort) {
        const std::string& own = town.Fort->GetDef().Bitmap;
        const int level = town.Fort->Level;
        name = !Trim(own).empty() ? own : level == 1 ? strgx_Fort : level == 2 ? strgx_Fort2 : strgx_Fortress;
    }
    if (town.City || (town.Fort && town.Fort->Level >= fortress)) name += strgx_City;
    if (town.Depot) name += strgx_Depot;
    return ContainsStr(name, "png") ? name : name + ".png";
}

std::string GetPictureOf(const TTown& town) {
    if (IsCityOf(town, NativeCityDef)) return strgx_Native;
    if (IsSmallCityOf(town, CityDef::Village))
        return town.Fort    ? town.Depot ? strgx_VillageFortDepot : strgx_VillageFort
               : town.Depot ? strgx_VillageDepot
                            : strgx_Village;
    if (IsSmallCityOf(town, CityDef::Settlement)) return strgx_Settlement;
    if (IsSmallCityOf(town, CityDef::Stockade)) return strgx_Stockade;
    return JoinPictureName(town);
}

// --- Who is in there

TPoint GetBadgePlace(const TTown& town, GroupsIn where) {
    if (where == GroupsIn::Harbor) return {-22, 28};
    if (!town.Fort) return {-16, 48};
    return town.Fort->Level > 1 ? TPoint{-26, 40} : TPoint{-21, 48};
}

/// Their number on a badge that glows.
void ExportStructureGroupBadge(TGameElt& elt, const TTown& town, GroupsIn where) {
    constexpr int lowestZoom = 50, glow = 125;
    const bool inTown = where == GroupsIn::Town;
    const int groups = RenderInfos.Zoom < lowestZoom ? 0 : CountGroupsInside(town, where).Groups;
    if (groups == 0) return;
    if (Screen.Map.Overlay != MapOverlay::Supply) {
        const TPoint place = GetBadgePlace(town, where);
        const int alpha = glow * Pulse() / 255;
        AddStructureLayer(elt, inTown ? "GrpInd_ArmyNumber.png" : "GrpInd_FleetNumber.png", place);
        elt.AddSprite(place.X, place.Y, gxGrpPulseIndic,
                      inTown ? MakeRGBA(255, 0, 0, alpha) : MakeRGBA(0, 0, 255, alpha));
        if (RenderInfos.Zoom >= 60)
            elt.AddFormattedText(std::to_string(groups), RenderInfos.Zoom >= 80 ? Font::Text : Font::Small, place.X + 7,
                                 place.Y + 6, colWhite, {.Shadow = true, .Emboss = true});
    }
    if (inTown)
        elt.AddSprite(inoCSE_UnitLandBulletsOffsX, inoCSE_UnitLandBulletsOffsY, GetStructureBulletsImage(town, where));
}

// --- Harbours

void AddHarbor(TListThings& list, const TTown& town) {
    const TStrucDef& def = town.Harbor->GetDef();
    TGameElt& elt = AddStructureElt(list, town,
                                    {.Structure = *town.Harbor,
                                     .Place = GetCornerOf(def.Bitmap, GetTownSlot(town, Indicator::Harbor)),
                                     .Level = def.Layer,
                                     .Picture = def.Bitmap,
                                     .Facing = town.Region.GetDef().GetFacingAngle()});
    if (HasFleetForSelection(town)) {
        const bool isHovered = RenderInfos.HoveredUID == town.Harbor->UID;
        elt.Color = isHovered ? MakeRGBA(255, 0, 0, 125 * Pulse() / 255) : MakeRGBA(255, 255, 255, Pulse());
    }
    ExportStructureGroupBadge(elt, town, GroupsIn::Harbor);
    ShowStructureToolTip(list, town, town.Harbor);
}

// --- Towns

const std::string& GetLabel(const TTown& town) {
    for (const TStructure* structure : {town.City, town.Fort, town.Depot})
        if (structure && structure->Name != structure->GetDef().Name) return structure->Name;
    return town.View.GetName();
}

void AddCityScape(TListThings& list, const TTown& town) {
    const TStructure* sight = town.View.FindCityScape();
    if (!sight) return;
    const int level = GetTownLevel(town, *sight);
    const std::string picture = GetPictureOf(town);
    const TPoint corner = GetCornerOf(picture, GetTownSlot(town, Indicator::Cityscape));
    TGameElt& elt =
        AddStructureElt(list, town, {.Structure = *sight, .Place = corner, .Level = level, .Picture = picture});
    if (town.Fort || town.Depot || !IsCityOf(town, NativeCityDef)) AddRegionFlag(elt, town);
    ExportStructureGroupBadge(elt, town, GroupsIn::Town);
    ShowStructureToolTip(list, town, sight);
    if (town)
        AddObjectiveStar(list, AddNamePlate(list, town, corner, level, GetLabel(town)), town);
    else
        elt.AddText(GetLabel(town), GetNameFont(), 3, 0, colBlack);
}

void AddTown(TListThings& list, const TTown& town) {
    if (town.Harbor && HasLayer(Indicator::Harbor)) AddHarbor(list, town);
    if (HasLayer(Indicator::Cityscape)) AddCityScape(list, town);
}

} // namespace

void ExportHarborsAndCityScapes(TListThings& list) {
    ForEachTown("TGameSim.ExportData", AddTown, list);
}
