// Finding what stands in a region, whose it is, and the parts that all looks put together.
#include "presentation/map/UMapStructures.h"

#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// By inoStructureExportStyle; the towns are only shown when there is one.
constexpr void (*Looks[])(TListThings& list) = {ExportHarborsAndCityScapes, ExportStructures, ExportStructures_SplMod,
                                                ExportStructures_AdvMod};
static_assert(std::size(Looks) == TownLooks);

TFaction* FindOwner(const TRegionCmn& region) {
    TFaction* owner = GameSim->Regions->GetStructureOwner(region.UID);
    return owner ? owner : region.Structures.GetStructure(0)->Faction;
}

std::optional<TTown> FindTown(int uid) {
    TRegionCmn& region = GameSim->Regions->GetItem(uid);
    if (region.Structures.IsEmpty() || !IsRegionExplored(uid)) return std::nullopt;
    TFaction* owner = FindOwner(region);
    TRegion* view = owner ? owner->Regions->Find(uid) : nullptr;
    if (!view) {
        LogOnce({"TGameSim.ExportStructures", "Unknown faction in region", uid}, FullDebug ? Error : Reporting);
        return std::nullopt;
    }
    const TStructures& structures = view->Structures;
    TStructure* main = structures.GetMainStructure();
    if (!main) return std::nullopt;
    return TTown{region,
                 *owner,
                 *view,
                 main,
                 structures.FindCity(),
                 structures.FindFort(),
                 structures.FindDepot(),
                 structures.FindHarbor(),
                 GetNativeNation(*owner, uid)};
}

// --- Plates come in widths of 40 to 180

constexpr int NarrowestPlate = 40, WidestPlate = 180, PlateStep = 20;

int PlateSizeFor(int labelWidth) {
    constexpr int margin = 5;
    return std::clamp((labelWidth + margin + PlateStep - 1) / PlateStep * PlateStep, NarrowestPlate, WidestPlate);
}

int GetTextY() {
    const int zoom = RenderInfos.Zoom;
    return zoom <= 40   ? inoCSE_VertOffsetNameZoom40
           : zoom <= 60 ? inoCSE_VertOffsetNameZoom60
           : zoom <= 80 ? inoCSE_VertOffsetNameZoom80
                        : inoCSE_VertOffsetNameZoom100;
}

} // namespace

void ExportStructuresOfMap(TListThings& list) {
    if (Media && AreTownsShown() && GameStates.IsInSubState()) Looks[inoStructureExportStyle](list);
}

bool HasLayer(int kind) {
    return GameSim->HasIndicatorSlot(GameStates.GetOpenSubState(), kind);
}

void ForEachTown(const char* step, void (*draw)(TListThings& list, const TTown& town), TListThings& list) {
    int region = NoUID;
    try {
        for (int uid : GameSim->ExportedRegions) {
            region = uid;
            if (IsBeingEdited(uid)) continue;
            if (const auto town = FindTown(uid)) draw(list, *town);
        }
    } catch (const std::exception& failure) {
        LogOnce({step, "Exception caught, ExportStep:", "CityScape", "Region", region, failure.what()}, Critical);
    }
}

TTownOnMap FindTownOnMap(int region) {
    constexpr int summer = 0;
    const std::optional<TTown> town = FindTown(region);
    if (!town || !*town) return {};
    return {ChooseTownPicture(town->View.Structures, town->Region.CityStyle, summer).Picture,
            GetTownSlot(*town, Indicator::Cityscape)};
}

// --- The nation

TNativeNation GetNativeNation(const TFaction& owner, int region) {
    const TFactionDef* def = FactionDefs.TryGet(owner.Territory.RegionNativeDefs.GetValue(region, NoUID));
    if (!def || def->UID == owner.DefUID) return {&owner, &owner.GetDef()};
    return {GameSim->Factions->GetFactionByDef(*def), def};
}

const std::string& TNativeNation::GetName() const {
    return Faction ? Faction->GetName() : Def->Name;
}

const std::string& TNativeNation::GetTag() const {
    return Faction ? Faction->GetTag() : Def->FactionTag;
}

TColor TNativeNation::GetColor1() const {
    return Faction ? Faction->GetColor1() : Def->Color;
}

TColor TNativeNation::GetColor2() const {
    return Faction ? Faction->GetColor2() : Def->SecondaryColor;
}

// --- The town

int TTown::GetLevel() const {
    const TStructure* shown = City ? City : Fort ? Fort : Depot;
    return shown ? shown->Level : 0;
}

bool TTown::IsCapital() const {
    return Owner.IsCapital(Region.UID);
}

bool TTown::IsObjective() const {
    const TFaction* player = GameSim->PlayerFaction;
    return player && player->IsObjectiveRegion(Region.UID);
}

bool TTown::IsObjectiveHeld() const {
    const TFaction* player = GameSim->PlayerFaction;
    return player && GameSim->Regions->IsObjectiveHeld(*player, Region.UID);
}

bool TTown::IsPlayers() const {
    return &Owner == GameSim->PlayerFaction;
}

// --- Its parts

TGameElt& AddStructureElt(TListThings& list, const TTown& town, const TStructureElt& from) {
    return AddGameElt(list, {.UID = from.Structure.UID,
                             .FrontEndUID = FrontEndUID("MAINMAP"),
                             .Subspace = town.Region.UID,
                             .Level = from.Level,
                             .X = from.Place.X,
                             .Y = from.Place.Y,
                             .Picture = from.Picture,
                             .EltType = from.EltType,
                             .Parent = town.Region.UID,
                             .Supar = town.Owner.UID,
                             .Facing = from.Facing,
                             .Pickable = true});
}

TSlaveThing& AddStructureLayer(TGameElt& elt, std::string_view picture, TPoint place, int structureUID) {
    return elt.AddImage(picture, place.X, place.Y,
                        {.HasEvent = true, .UID = structureUID == NoUID ? elt.UID : structureUID});
}

TPoint GetTownSlot(const TTown& town, int kind) {
    return GameSim->GetCoo(&town.Owner, town.Region.UID, kind);
}

TPoint GetCornerOf(std::string_view picture, TPoint middle) {
    return {middle.X - Media->GetImageWidth(picture) / 2, middle.Y - Media->GetImageHeight(picture) / 2};
}

TPoint GetTownCorner(TPoint place) {
    const auto city = std::ranges::find_if(StrucDefs, [](const TStrucDef* def) { return def->IsCity; });
    return city == StrucDefs.end() ? place : GetCornerOf(FormatLocal((*city)->Bitmap, {1, 0}), place);
}

int GetTownLevel(const TTown& town, const TStructure& structure) {
    constexpr int belowCounters = 1;
    const TGroup* selected = GetSelGroup();
    const bool isInside = selected && selected->StartSubSpace == town.Region.UID && selected->IsSheltered();
    return isInside ? belowCounters : structure.GetDef().Layer;
}

bool HasFleetForSelection(const TTown& town) {
    const TFaction* player = GameSim->PlayerFaction;
    TGroup* selected = GetSelGroup();
    if (!selected || selected->GetFaction() != player || selected->StartSubSpace != town.Region.UID || !town.Harbor ||
        town.Harbor->Faction != player)
        return false;
    TGroupDrop drop{.Group = selected, .Aim = {.Region = town.Region.UID, .Building = town.Harbor}};
    DecideDrop(drop);
    return drop.Refusal.empty() && drop.JoinsFleet();
}

std::string GetTownFlag(const TFactionDef& nation, int townLevel) {
    if (townLevel == 0 || nation.CSFlagImg.empty()) return {};
    return FormatLocal(nation.CSFlagImg, {std::min(nation.CSFlagNb, townLevel)});
}

int GetPlateLevel(const TFactionDef& nation, int townLevel) {
    return ContainsStr(nation.CSFlagImg, "\xA4") ? 0 : townLevel;
}

void AddRegionFlag(TGameElt& elt, const TTown& town) {
    const std::string flag = GetTownFlag(*town.Native.Def, town.GetLevel());
    if (flag.empty()) return;
    TSlaveThing& layer = AddStructureLayer(elt, inoPillageFlag && town.Region.IsPillaged() ? "Pillage_" + flag : flag,
                                           {inoCSE_CSFlagOffsetX, inoCSE_CSFlagOffsetY}, town.Main->UID);
    if (IsHosting()) layer.AnimTick = 0;
}

// --- Plates

std::string_view GetNameFont() {
    return RenderInfos.Zoom <= inoCSE_NameZoomLevelVSmall ? Font::Small : Font::Text;
}

bool AreNamePlatesShown() {
    constexpr int lowestZoom = 50;
    // That overlay has names of its own.
    const bool areReplaced = GameStates.IsInState(stMilitary) && Screen.Map.Overlay == MapOverlay::Control &&
                             RenderInfos.Zoom >= LowestZoomOfControlNames;
    return RenderInfos.Zoom >= lowestZoom && !areReplaced;
}

TColor GetPlateColor(const TTown& town) {
    return town.IsProminent() ? town.Native.GetColor1() : town.Native.GetColor2();
}

TPlateElt AddNamePlate(TListThings& list, const TPlateLook& look, TPoint corner, int level, const std::string& name) {
    constexpr int aboveTowns = 2, gap = 1;
    if (name.empty() || !AreNamePlatesShown()) return {};
    const TPoint shift = look.Low ? TPoint{inoCSE_PlateNameOffsAltX, inoCSE_PlateNameOffsAltY}
                                  : TPoint{inoCSE_PlateNameOffsX, inoCSE_PlateNameOffsY};
    const std::string_view font = GetNameFont();
    const int width = TextWidthByFont(name, font);

    // Long names reach out to both sides.
    const int overhang = (Unzoomed(GetNamePlateWidth(width)) - GetNamePlateWidth(0)) / 2;
    TPoint place{corner.X + shift.X - overhang, corner.Y + shift.Y};
    const int foot = shift.Y + Unzoomed(Media->GetImageHeight(GetNamePlateImage(width)));
    for (const TRect& other : look.Beside)
        if (other.Top < foot && other.Bottom > shift.Y) place.X = std::max(place.X, corner.X + other.Right + gap);
    TGameElt& plate = AddPlainGameElt(list, level + aboveTowns, place.X, place.Y, GetNamePlateImage(width), look.Color);
    plate.Scale = Unzoomed(NaturalSize);

    const auto write = [&](std::string_view text, int x) {
        plate.AddFormattedText(text, font, Unzoomed(x), Unzoomed(GetTextY()), look.WhiteWords ? colWhite : colBlack,
                               {.Shadow = look.WhiteWords});
    };
    if (look.TownLevel > 0) write(std::to_string(look.TownLevel), inoCSE_StrucLevelOnPlateOffsX);
    constexpr int rim = 6;
    const int spare = GetNamePlateWidth(width) - rim - inoCSE_StrucNameOnPlateOffsX - width; // plates come in steps
    write(name, inoCSE_StrucNameOnPlateOffsX + std::max(spare, 0) / 2);
    return {&plate, place, width};
}

TPlateElt AddNamePlate(TListThings& list, const TTown& town, TPoint corner, int level, const std::string& name,
                       std::vector<TRect> beside) {
    return AddNamePlate(list,
                        {.TownLevel = GetPlateLevel(*town.Native.Def, town.GetLevel()),
                         .Color = GetPlateColor(town),
                         .WhiteWords = town.IsProminent(),
                         .Low = town.Main->GetDef().AltPlateNameOffs,
                         .Beside = std::move(beside)},
                        corner, level, name);
}

void AddObjectiveStar(TListThings& list, const TPlateElt& plate, const TTown& town) {
    constexpr int beside = 20;
    if (town.IsProminent())
        AddStar(list, plate, town, beside,
                GetObjectiveStarImage(plate.LabelWidth, town.IsObjectiveHeld(), town.IsCapital(), true));
}

void AddStar(const TPlateElt& plate, int x, std::string_view picture) {
    if (plate.Elt && !picture.empty()) plate.Elt->AddImage(picture, Unzoomed(x), 0, {.Scale = Unzoomed(NaturalSize)});
}

void AddStar(TListThings& list, const TPlateElt& plate, const TTown& town, int x, std::string_view picture) {
    if (inoUseNewWindowsCW) // whose bars have a button for diplomacy
        AddStar(plate, x, picture);
    else if (plate.Elt && !picture.empty())
        AddCapitalMark(list, town, {plate.Place.X + Unzoomed(x), plate.Place.Y}, plate.Elt->Level + 1, picture);
}

void AddCapitalMark(TListThings& list, const TTown& town, TPoint place, int level, std::string_view picture) {
    const int region = town.Region.UID, uid = GetSlotUID(PanelSlot::CapitalMark, region);
    AddGameElt(list, {.UID = uid,
                      .FrontEndUID = FrontEndUID("MAINMAP"),
                      .Subspace = region,
                      .Level = level,
                      .X = place.X,
                      .Y = place.Y,
                      .Picture = picture,
                      .EltType = EltType::Capital,
                      .Parent = region,
                      .Supar = town.Owner.UID,
                      .Pickable = true})
        .Scale = Unzoomed(NaturalSize);
    if (RenderInfos.HoveredUID != uid || Screen.Mouse.EltType != EltType::Capital) return;
    ShowDelayedToolTip(list, {GetLocalString(FindForeignOwner(region) ? "strCapitalClick" : "strToDiplomacyMode")},
                       false);
}

std::string GetNamePlateImage(int labelWidth) {
    return Concat("Plate_", PlateSizeFor(labelWidth), ".png");
}

int GetNamePlateWidth(int labelWidth) {
    return Media->GetImageWidth(GetNamePlateImage(labelWidth));
}

std::string GetObjectiveStarImage(int labelWidth, bool held, bool capital, bool showNotHeld) {
    const std::string_view star = capital ? "Star7_" : !held && showNotHeld ? "Star2_" : held ? "Star5_" : "";
    return star.empty() ? std::string(NoPicture) : Concat(star, PlateSizeFor(labelWidth), ".png");
}
