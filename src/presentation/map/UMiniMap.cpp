// The minimap: a frame round what the window shows, and a square for each force.
#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UColors.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "gui/UFrontEnd.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/UArea.h"

namespace {

constexpr std::string_view UsualPicture = "Minimap.bmp";

/// Of a map that shows only a part of the world, in whole steps.
int GetScale() {
    return std::max(GameSim->CustomMinimap.Scale / 100, 1);
}

void ChoosePicture() {
    const std::string& own = GameSim->CustomMinimap.Image;
    if (TButtonDef* button = Buttons.Fetch(FrontEnds.Minimap.ButtonUID))
        button->Image = HasText(own) ? std::string_view(own) : UsualPicture;
}

/// Where the map is scrolled beyond its edge, the frame ends with the minimap.
void AddViewFrame(TListThings& list) {
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    const TRect view = RenderInfos.GetViewRect();
    const TPoint first = MapToMinimap({view.Left, view.Top}), last = MapToMinimap({view.Right, view.Bottom});
    const auto inside = [](int value, int start, int length) { return std::clamp(value, start, start + length - 1); };
    const int left = inside(first.X, place.X, place.Width), right = inside(last.X, place.X, place.Width),
              top = inside(first.Y, place.Y, place.Height), bottom = inside(last.Y, place.Y, place.Height);
    TGameElt& frame = AddPlainGameElt(list, OnMinimap, left, top, NoPicture);
    frame.AddRectangle(1, 1, right - left, bottom - top, colBlack, colTransparent);
    frame.AddRectangle(0, 0, right - left, bottom - top, colParchment, colTransparent);
}

/// The painted lands are pale too, and their paper is part of the picture.
TColor MakePale(TColor nation) {
    return WithAlpha(Mix(nation, 55, colWhite, 45), 255);
}

/// All land, as it was on that day: a replay needs no world that knows the homelands.
std::vector<THeldLand> FindLandOfReplay() {
    std::vector<THeldLand> found;
    if (!inoWarmapTools || !ReplayPlayer.GetReplay()) return found;
    for (const TRpRegion& region : ReplayPlayer.GetShot().Regions)
        if (const TFactionDef* holder = FactionDefs.TryGet(region.OwnerDefUID);
            holder && region.Known && RegionDefs.IsLandRegion(region.UID))
            found.push_back({region.UID, MakePale(holder->MinimapColor)});
    return found;
}

void AddHeldLand(TListThings& list) {
    const int scale = GetShapeScale(FrontEnds.Minimap.Width * GetScale());
    for (const auto& [region, color] : GameStates.IsInState(stReplay) ? FindLandOfReplay() : FindHeldLand()) {
        const TRegionDef& def = *RegionDefs.Get(region);
        const TPoint place = MapToMinimap({def.X, def.Y});
        const std::string shape = GetHeldLandPicture(region);
        const TSize size = Display().ImageSize(shape).value_or(TSize{});
        if (!IsOnMinimap(place) ||
            !IsOnMinimap({place.X + size.Width * scale / 100, place.Y + size.Height * scale / 100}))
            continue;
        AddPlainGameElt(list, OnMinimap - 1, place.X, place.Y, NoPicture)
            .AddImage(shape, 0, 0, {.Scale = scale, .Color = color});
    }
}

TColor GetSquareColor(const TGroup& group, const TFaction& faction) {
    constexpr int lowestAlpha = 100;
    const TColor color = faction.GetColor3();
    const int alpha = std::max(SplitRGBA(color).Alpha, inoUseNewWindowsCW ? lowestAlpha : 0);
    return WithAlpha(color, group.IsLand() ? alpha : alpha / 2);
}

void AddSquare(TListThings& list, const TGroup& group, TPoint place) {
    const TFaction& faction = *group.GetFaction();
    const TPoint middle = MapToMinimap(place);
    if (!IsOnMinimap(middle)) return;
    AddGameElt(list, {.UID = group.UID,
                      .FrontEndUID = FrontEndUID("MAINMAP"),
                      .Subspace = group.StartSubSpace,
                      .Level = &faction == GameSim->PlayerFaction ? OnMinimap + 1 : OnMinimap,
                      .X = middle.X - 2,
                      .Y = middle.Y - 2,
                      .Picture = "LilSquare.bmp",
                      .EltType = EltType::GroupMM,
                      .Parent = faction.UID,
                      .Color = GetSquareColor(group, faction)});
}

/// Most regions of a large world, and looking at their forces one by one would take longest.
bool HasNoneToShow(const TRegionCmn& region) {
    if (region.Groups.empty()) return true;
    if (!IsRegionHidden(region.UID)) return false;
    const TRegion* own = GameSim->PlayerFaction->Regions->Find(region.UID);
    return !own || own->Groups.empty();
}

/// One square for all groups of a faction and kind in a region.
void AddSquaresOf(TListThings& list, const TRegionCmn& region) {
    if (HasNoneToShow(region)) return;
    std::vector<std::pair<int, int>> done;
    for (const TGroup* group : region.Groups) {
        const std::pair kind{group->FactionUID, group->GetKind()};
        if (Contains(done, kind) || !IsGroupShown(*group) || IsGroupHiddenByMapFilter(*group)) continue;
        done.push_back(kind);
        AddSquare(list, *group, GetGroupPlaces(*group).Start);
    }
}

// --- Of the classic panel

void AddPicture(TListThings& list, const TFrontEndElt& panel, int place, int level, std::string_view picture,
                TColor color = colWhite) {
    TPoint at{Unset, Unset};
    panel.Layout->GetVariousCoo(place, at.X, at.Y);
    if (at.X != Unset) AddPlainGameElt(list, level, panel.X + at.X, panel.Y + at.Y, picture, color);
}

/// The outlines of the provinces or theatres, while their overlay is open.
void AddAreas(TListThings& list, const TFrontEndElt& panel) {
    const int overlay = Screen.Map.Overlay;
    if (!GameStates.IsInState(stMilitary) || (overlay != MapOverlay::Provinces && overlay != MapOverlay::Theaters))
        return;
    const int hierarchy = overlay == MapOverlay::Provinces ? AreaLevel::Mid : AreaLevel::Grand;
    for (const TArea* area : Areas)
        if (area->Hierarchy == hierarchy && !area->SmlOutlineImg.empty())
            AddPicture(list, panel, 0, panel.Level + 1, area->SmlOutlineImg, area->Color);
}

void AddClassicLayers(TListThings& list, const TFrontEndElt& panel, const TFrontEndDef& def) {
    constexpr int replayPlace = 4;
    if (GameStates.IsInState(stReplay) && IsIndexOf(replayPlace, def.VariousCoords))
        AddPicture(list, panel, replayPlace, panel.Level - 1, def.GetStrParam(0));
    AddAreas(list, panel);
}

std::string GetPictureOf(int region, std::string_view kind) {
    const std::string& picture = RegionDefs.Get(region)->GetBitmapName();
    return Concat(std::string_view(picture).substr(0, picture.rfind('.')), kind, ".bmp");
}

/// Those of two nations. Their land is painted in the colour of one of them.
std::set<int> FindSharedPeoples() {
    std::set<int> peoples, shared;
    for (const TFactionDef* nation : FactionDefs)
        if (const int people = nation->StateEthnic; people != NoUID && !peoples.insert(people).second)
            shared.insert(people);
    return shared;
}

} // namespace

TPoint MapToMinimap(TPoint point) {
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    const TGameSim::Minimap& map = GameSim->CustomMinimap;
    const auto scaled = [](double length, int onMap, int whole) {
        return Round(length * GetScale() * onMap / std::max(whole, 1));
    };
    return {scaled(place.Width, point.X - map.OriginX, sysGameSimWidth) + place.X,
            scaled(place.Height, point.Y - map.OriginY, sysGameSimHeight) + place.Y};
}

bool IsOnMinimap(TPoint point) {
    const TFrontEnd::MinimapPlace& map = FrontEnds.Minimap;
    return point.X >= map.X && point.X <= map.X + map.Width && point.Y >= map.Y && point.Y <= map.Y + map.Height;
}

std::string GetShapeOf(int region) {
    return GetPictureOf(region, "Stamp");
}

std::string GetHeldLandPicture(int region) {
    const std::string picture = GetPictureOf(region, "Held");
    return Display().ImageSize(picture) ? picture : GetShapeOf(region);
}

int GetShapeScale(int mapWidth) {
    const std::optional<TSize> warMap = Display().ImageSize("Warmap.png");
    return warMap && warMap->Width > 0 ? Round(100.0 * mapWidth / warMap->Width) : NaturalSize;
}

TColor GetLandColor(const TFaction& holder) {
    return MakePale(holder.GetColor3());
}

std::vector<THeldLand> FindHeldLand() {
    std::vector<THeldLand> found;
    if (!inoWarmapTools) return found; // then there are no shapes
    const std::set<int> shared = FindSharedPeoples();
    for (const TRegionCmn* region : *GameSim->Regions) {
        const TFaction* holder = region->Owner;
        if (!holder || !RegionDefs.IsLandRegion(region->UID) || !IsRegionExplored(region->UID) ||
            (holder->IsHomeland(region->UID) && !shared.contains(holder->GetNationality())))
            continue;
        found.push_back({region->UID, GetLandColor(*holder)});
    }
    return found;
}

void ExportMiniMap(TListThings& list) {
    const bool inReplay = GameStates.IsInState(stReplay), isShown = GameStates.IsInSubState() || inReplay;
    if (!isShown || FrontEnds.Minimap.Width <= 0 || (GameSim->Regions->Count() == 0 && !inReplay)) return;
    if (inoUseNewWindowsCW) {
        ChoosePicture();
    } else {
        const TFrontEndDef* def = FrontEnds.GetFED("MINIMAP", false);
        const TFrontEndElt* panel = def ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
        if (!panel) return;
        AddClassicLayers(list, *panel, *def);
    }
    AddHeldLand(list);
    AddViewFrame(list);
    if (inReplay) return; // it has squares of its own
    for (const TRegionCmn* region : *GameSim->Regions) AddSquaresOf(list, *region);
}
