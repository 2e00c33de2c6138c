// A recorded turn on the map: the sheet, towns, forces and battles as they were on that day.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UBattleTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/structures/UStructures.h"

namespace {

TPoint GetSlot(const TRegionDef& def, int slot) {
    if (!IsIndexOf(slot, def.DisplaySlots)) return {def.XC, def.YC};
    return {def.DisplaySlots[slot].X, def.DisplaySlots[slot].Y};
}

// --- Regions and their towns

void AddRegion(TThing& map, TListThings& list, const TRpRegion& region) {
    TRegionDef& def = *RegionDefs.Get(region.UID);
    if (!region.Known) return AddUnknownRegion(map, def);
    AddRegionPicture(map, list, def, {.Winter = ShowsWinter(def, region.Weather)});
    HighlightRegionUnderMouse(map, def);
}

Renown GetRenown(const TRpRegion& region) {
    return region.Capital            ? Renown::Capital
           : region.ObjectiveHeld    ? Renown::ObjectiveHeld
           : region.ObjectiveNotHeld ? Renown::Objective
                                     : Renown::None;
}

void AddHarbor(TListThings& list, const TRpRegion& region, const TStructure& harbor, int level) {
    const std::string picture = GetHarborPicture(harbor, region.SpriteFacing, region.Weather);
    const TPoint slot = GetSlot(*RegionDefs.Get(region.UID), riHarbor);
    const TPoint corner = inoCSE_RecenterSprite ? GetCornerOf(picture, slot) : slot;
    AddPlainGameElt(list, level + 1, corner.X, corner.Y, picture);
}

int GetLevelOfTown(const TStructures& structures) {
    for (const TStructure* shown : {structures.FindCity(), structures.FindFort(), structures.FindDepot()})
        if (shown) return shown->Level;
    return 0;
}

/// As on the map of the game.
bool AreTownsPutTogether() {
    constexpr int modularTowns = 2;
    return inoStructureExportStyle < modularTowns;
}

/// Of the nation for which the turn was recorded.
bool IsPlayers(int factionDefUID) {
    return factionDefUID == ReplayPlayer.GetReplay()->Infos.FactionDefUID;
}

/// The element that carries the flag.
TGameElt* AddTownFromParts(TListThings& list, const TReplayItem& shot, const TRpRegion& region, TPoint corner,
                           int level) {
    const TStructures& structures = ReplayPlayer.GetStructures(region);
    const TStructure* main = structures.GetMainStructure();
    const int owner = main->FactionDefUID;
    const TRpGroup* trench = shot.FindMostEntrenchedGroup(region.UID, owner, OnlySheltered::Yes);
    const TRpGroup* guns = shot.FindLongestRangeGroup(region.UID, owner, OnlySheltered::Yes);
    const TRpGroup* garrison = shot.FindMostEntrenchedGroup(region.UID, owner, OnlySheltered::No);
    TGameElt* sight = nullptr;
    for (const TTownPiece& piece : ListTownPieces({.Main = main,
                                                   .City = structures.FindCity(),
                                                   .Fort = structures.FindFort(),
                                                   .Depot = structures.FindDepot(),
                                                   .Harbor = structures.FindHarbor(),
                                                   .StoresAreKnown = IsPlayers(owner),
                                                   .Supply = region.SupplyStock,
                                                   .Ammo = region.AmmoStock,
                                                   .WarSupplies = region.WSUProd,
                                                   .Conscripts = region.ConscriptProd,
                                                   .Entrenchment = trench ? trench->Entrenchment : 0,
                                                   .HasHeavyGuns = guns && guns->MaxRange >= bmbRange,
                                                   .HasArtillery = garrison && garrison->ArtilleryUnits > 0})) {
        TGameElt& elt = AddPlainGameElt(list, level + piece.Above, corner.X, corner.Y, piece.Picture);
        for (const std::string& layer : piece.Layers) elt.AddSprite(0, 0, layer);
        if (!sight) sight = &elt;
    }
    return sight;
}

/// Nothing when no town is shown.
TGameElt* AddModularTown(TListThings& list, const TRpRegion& region, TPoint corner, int level) {
    const TStructures& structures = ReplayPlayer.GetStructures(region);
    if (const TStructure* harbor = structures.FindHarbor()) AddHarbor(list, region, *harbor, level);
    const TTownPicture view = ChooseTownPicture(structures, region.CityStyle, region.Weather);
    if (!view.Structure) return nullptr;
    return &AddPlainGameElt(list, view.Modular ? level : level + 1, corner.X, corner.Y, view.Picture);
}

/// False where no town flies the owner's flag.
bool AddTown(TListThings& list, const TReplayItem& shot, const TRpRegion& region) {
    const TStructures& structures = ReplayPlayer.GetStructures(region);
    const TStructure* main = structures.GetMainStructure();
    const TFactionDef* owner = FactionDefs.TryGet(region.OwnerDefUID);
    if (!main || RenderInfos.Zoom < inoCSE_ZoomNoShow) return false;

    const bool fromParts = AreTownsPutTogether();
    const int level = main->GetDef().Layer;
    const TPoint slot = GetSlot(*RegionDefs.Get(region.UID), riCityscape);
    const TPoint corner = fromParts || inoCSE_RecenterSprite ? GetTownCorner(slot) : slot;
    TGameElt* elt =
        fromParts ? AddTownFromParts(list, shot, region, corner, level) : AddModularTown(list, region, corner, level);
    const int townLevel = GetLevelOfTown(structures);
    if (!elt || !owner || townLevel == 0) return false;

    if (const std::string flag = GetTownFlag(*owner, townLevel); !flag.empty())
        elt->AddSprite(inoCSE_CSFlagOffsetX, inoCSE_CSFlagOffsetY, flag);
    const Renown renown = GetRenown(region);
    const bool isProminent = renown != Renown::None;
    const TPlateElt plate = AddNamePlate(list,
                                         {.TownLevel = GetPlateLevel(*owner, townLevel),
                                          .Color = isProminent ? owner->Color : owner->SecondaryColor,
                                          .WhiteWords = isProminent,
                                          .Low = main->GetDef().AltPlateNameOffs},
                                         corner, level, region.Name);
    AddStar(plate, GetNamePlateWidth(plate.LabelWidth), GetTownSymbol(renown, *owner));
    return true;
}

void AddTownOrFlag(TListThings& list, const TReplayItem& shot, const TRpRegion& region) {
    if (!region.Known || AddTown(list, shot, region)) return;
    const TRegionDef& def = *RegionDefs.Get(region.UID);
    const TFactionDef* owner = FactionDefs.TryGet(region.OwnerDefUID);
    if (!owner || def.IsOffMap() || !RegionDefs.IsLandRegion(region.UID)) return;
    const TPoint place = GetSlot(def, riMiniFlag);
    AddPlainGameElt(list, AboveTowns, place.X, place.Y, owner->MiniFlagImage());
}

/// Those whose tracks lay in both regions on that day.
std::set<int> FindRailways(const TReplayItem& shot) {
    const auto hasTrack = [&](int uid) {
        const TRpRegion* region = shot.FindRegion(uid);
        return region && region->Known && ReplayPlayer.GetStructures(*region).CountSubKind(StrucSubKind::Railway) > 0;
    };
    std::set<int> found;
    for (int lane = 0; lane < CountOf(RegionDefs.SeaLanes); ++lane)
        if (RegionDefs.SeaLanes[lane].Kind == LaneKind::Railway && hasTrack(RegionDefs.GetSeaLaneOrigin(lane)) &&
            hasTrack(RegionDefs.GetSeaLaneDestination(lane)))
            found.insert(lane);
    return found;
}

// --- Forces

/// On the way to where it stands on the next day.
TPoint GetPlace(const TRpGroup& group) {
    const double share = ReplayPlayer.GetShareOfDay();
    const TRpGroup* next = share > 0 ? ReplayPlayer.GetNextShot().FindGroup(group.UID) : nullptr;
    if (!next) return {group.X, group.Y};
    return {Round(group.X + (next->X - group.X) * share), Round(group.Y + (next->Y - group.Y) * share)};
}

void AddSquare(TListThings& list, const TRpGroup& group, const TFactionDef& owner) {
    const TPoint middle = MapToMinimap({group.X, group.Y});
    if (!IsOnMinimap(middle)) return;
    AddPlainGameElt(list, OnMinimap + IsPlayers(group.OwnerDefUID), middle.X - 2, middle.Y - 2, "LilSquare.bmp",
                    owner.MinimapColor);
}

void AddForces(TListThings& list, const TReplayItem& shot) {
    for (const TRpGroup& group : shot.Groups) {
        const TFactionDef* owner = FactionDefs.TryGet(group.OwnerDefUID);
        if (!owner) continue;
        AddSquare(list, group, *owner);
        if (!group.InStructure || ReplayPlayer.ShowsSheltered)
            ExportReplayCounter(list, group, *owner, GetPlace(group));
    }
}

// --- Battles

std::string Describe(const TBattleSummary& battle, const TRpRegion& region, int day) {
    return Concat(FormatLocal(strBattleTitle, {region.Name, TurnDateLabel(battle.Turn, WithComma::No), day}), ", ",
                  DescribeBattleResult(battle));
}

void AddBattles(TThing& map, TListThings& list, const TReplayItem& shot) {
    constexpr int aboveForces = 20;
    const std::vector<TBattleSummary>& battles = ReplayPlayer.GetBattles();
    for (int index = 0; index < CountOf(battles); ++index) {
        const TBattleSummary& battle = battles[index];
        const TRpRegion* region = shot.FindRegion(battle.RegionUID);
        const int uid = GetSlotUID(PanelSlot::ReplayBattle, index);
        if (!region || uid == NoUID) continue;
        const TPoint place = GetSlot(*RegionDefs.Get(battle.RegionUID), riSiege);
        const bool isLost = battle.Result == BattleResult::Lost && !battle.StormFailed;
        AddGameElt(list, {.UID = uid,
                          .FrontEndUID = map.UID,
                          .Subspace = battle.RegionUID,
                          .Level = aboveForces,
                          .X = place.X,
                          .Y = place.Y,
                          .Picture = isLost ? "rpBattleLose.png" : "rpBattleWin.png",
                          .Pickable = true});
        if (RenderInfos.HoveredUID == uid) ShowDelayedToolTip(list, {Describe(battle, *region, shot.Day)}, false);
    }
    if (!ReplayPlayer.TakeBattleToShow()) return;
    const TRegionDef& def = *RegionDefs.Get(battles.front().RegionUID);
    Screen.Map.Jump = {.Middle = {def.XC, def.YC}};
}

} // namespace

void ExportReplay(TListThings& list) {
    if (!GameStates.IsInState(stReplay) || !ReplayPlayer.GetReplay() || !Media) return;
    TFrontEndElt* map = FrontEnds.GetFEEByUID(FrontEndUID("MAINMAP"), true);
    if (!map) return;
    ReplayPlayer.Advance();
    RefreshExportedRegions();
    TileMapBackground(*map);
    const TReplayItem& shot = ReplayPlayer.GetShot();
    for (int uid : GameSim->ExportedRegions)
        if (const TRpRegion* region = shot.FindRegion(uid)) AddRegion(*map, list, *region);
    for (int uid : GameSim->ExportedRegions)
        if (const TRpRegion* region = shot.FindRegion(uid)) AddTownOrFlag(list, shot, *region);
    AddRailways(list, map->Level + 1, FindRailways(shot));
    AddForces(list, shot);
    AddBattles(*map, list, shot);
}
