// The map: the pictures of the regions with their tints, decorations, overlays, borders and railways, and the marks
// that lead to other modes.
#include "ai/UAIFactionGuide.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapTraffic.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UPaperShadow.h"
#include "presentation/map/URegionOverlay.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/UArea.h"
#include "world/weather/UWeather.h"

namespace {

// --- The view

TColor Shaded(TColor color) {
    return ShadeColor(color, MapBrigthness);
}

void AddShape(TThing& map, const TRegionDef& def, TColor color, std::string_view texture) {
    map.AddTexture({.Triangles = &def.Triangles,
                    .Color = color,
                    .Frame = {def.PolyMinX, def.PolyMinY, def.PolyMaxX, def.PolyMaxY},
                    .Texture = std::string(texture)});
}

// --- Regions

bool IsWinter(const TRegionDef& def) {
    if (IsTouring() && !NoWinterBitmaps) return Screen.Map.RandomJumps % 2 == 0;
    return ShowsWinter(def, GameSim->Weather->GetWeather(def.UID));
}

/// Large pictures are too much for some machines. A region without one shows in the colour of its terrain.
bool IsShownAsPicture(std::string_view picture) {
    constexpr int SizeLimits[] = {768, 1024, 1512}; // by TextureLevel
    if (UseTexOnly || !Media->HasImage(picture)) return false;
    if (!IsIndexOf(TextureLevel, SizeLimits)) return true;
    const int limit = SizeLimits[TextureLevel];
    return Media->GetImageWidth(picture) < limit && Media->GetImageHeight(picture) < limit;
}

std::string ChoosePicture(TRegionDef& def, const TRegionLook& look) {
    std::string picture = look.Winter ? def.GetWinterBitmapName() : def.GetBitmapName();
    if (!look.Prefix.empty()) picture = Concat(look.Prefix, def.GetBitmapName());
    // Waters mostly look the same all year.
    return look.Winter && !Media->HasImage(picture) ? def.GetBitmapName() : picture;
}

void AddDoodads(TThing& map, TListThings& list, const TRegionDef& def, bool winter) {
    for (const TDoodad& doodad : def.Doodads) {
        if (!doodad.Def) continue;
        const std::string& picture = winter ? doodad.Def->AltImageID : doodad.Def->ImageID;
        if (doodad.Def->Layer < 1)
            map.AddSprite(doodad.X, doodad.Y, picture);
        else
            AddPlainGameElt(list, doodad.Def->Layer, doodad.X, doodad.Y, picture);
    }
}

/// Of a region that pulses. Full colours would flash, and hide its name.
int GetPaleShade() {
    return PulseAbove(170);
}

/// Of what nobody sees. It is fainter on the waters, whose borders cross the ornaments of the sheet.
TColor GetFogTint(int region) {
    if (RegionDefs.IsLandRegion(region)) return colFoW;
    return WithAlpha(Mix(colFoW, 25, colWhite, 75), SplitRGBA(colFoW).Alpha);
}

TColor TintByOrders(const TRegionDef& def) {
    const TGroup* group = GetSelGroup();
    const bool hovered = def.UID == Screen.Mouse.HoveredRegion;
    if (!hovered && group && Contains(group->Move.AdjacentRegions, def.UID) && GetUnmetControlNeed(*group, def.UID) > 0)
        return MakeRGBA(255, 172, 156, 255);
    // The fog would give what an overlay tells two colours.
    if (!IsTouring() && GameSim->IsRegionFogged(def.UID) && !IsLandTinted()) return GetFogTint(def.UID);
    const auto isTargetOf = [&](int order) {
        return group && group->StratRedeployTarget == def.UID && group->HasSpecOrder(order);
    };
    const int shade = GetPaleShade();
    if (group && group->IsNaval() && isTargetOf(SpecialOrder::DistantUnload)) return MakeRGBA(shade, shade, 255, 255);
    if (!hovered && isTargetOf(SpecialOrder::StrategicRedeploy)) return MakeRGBA(shade, 255, shade, 255);
    return colWhite;
}

/// The first reason for a tint wins.
TColor TintOf(const TRegionDef& def, const TRegionCmn& region) {
    const bool closed = region.BlockState == Block::ForGood;
    if ((def.IsOffMap() && FoWActivated) || (closed && inoPeriodMapOverlay)) return colWhite;
    if (Screen.Selection.Region && Screen.Selection.Region->UID == def.UID && !GameStates.IsBuildingSubMode())
        return MakeRGBA(255, GetPaleShade(), GetPaleShade(), 255);
    if (closed && FoWActivated) return colPermaBlock;
    if (region.IsBlocked() && FoWActivated) return colEventBlock;
    return TintByOrders(def);
}

// --- Overlays

void TintOverlay(TRegionCmn& region, TColor color) {
    region.OverlayMark = 1;
    region.OverlayColour1 = color;
    region.OverlayPicture1 = NoPicture;
}

/// What the player asks of an ally there, painted in the ally's colours.
void MarkAllyRequest(TRegionCmn& region, const TFaction& ally) {
    constexpr int neutral = 100, low = 51, high = 201, pale = 135, strong = 200;
    const int interest = ally.AI.Guide->GetInterest(region.UID);
    const int request = GameSim->PlayerFaction->AI.Guide->GetEntryValue(ally.UID, region.UID);
    const int asked = request == 0 ? interest : request; // what he has heeded before stays as it is
    if (asked == neutral && interest == neutral) return;
    const auto withAlpha = [](TColor color, int alpha) { return LimitAlpha(color | MakeRGBA(0, 0, 0, 255), alpha); };
    TintOverlay(region, asked < neutral || interest < neutral
                            ? withAlpha(ally.GetColor2(), asked < low ? pale : strong)
                            : withAlpha(ally.GetColor1(), asked < high ? pale : strong));
}

void MarkByMouse(TThing& map, const TRegionDef& def, TRegionCmn& region) {
    constexpr int rangeAlpha = 150;
    const bool hovered = def.UID == Screen.Mouse.HoveredRegion;
    const TGroup* group = GetSelGroup();
    const bool onlyShift = RenderInfos.Shift && !RenderInfos.Ctrl && !RenderInfos.Alt;
    if (onlyShift && !hovered && group && group->IsGHQStack() && Contains(group->Chain.GHQRangeRegions, def.UID)) {
        if (const TFaction* owner = group->GetFaction())
            TintOverlay(region, LimitAlpha(owner->GetColor1(), rangeAlpha));
    } else {
        HighlightRegionUnderMouse(map, def);
    }
}

TRegionLook LookOf(const TRegionDef& def, const TRegionCmn& region) {
    const bool flavoured = inoPeriodMapOverlay && !def.IsOffMap() && region.BlockState == Block::ForGood;
    return {IsWinter(def), TintOf(def, region), flavoured ? "flavor_" : ""};
}

void AddRegion(TThing& map, TListThings& list, TRegionDef& def, TRegionCmn& region) {
    AddRegionPicture(map, list, def, LookOf(def, region));
    if (!GameStates.IsInState(stGUIAllyRequest))
        MarkByMouse(map, def, region);
    else if (const TFaction* ally = Screen.Selection.Ally; ally && GameSim->PlayerFaction)
        MarkAllyRequest(region, *ally);
}

/// What scripts and buildings have put there. It may stand out over the next region.
void AddSights(const TThing& map, TListThings& list) {
    int slot = 0;
    for (int uid : GameSim->ExportedRegions) {
        const TRegionDef& def = *RegionDefs.Get(uid);
        if (!IsRegionExplored(uid)) continue;
        for (const TDynImage& image : GameSim->Regions->GetItem(uid).DynImages) {
            const bool hasHint = HasText(image.Tooltip);
            const int sight = hasHint ? GetSlotUID(PanelSlot::RegionSight, slot++) : NoUID;
            AddGameElt(list, {.UID = sight,
                              .FrontEndUID = map.UID,
                              .Subspace = uid,
                              .Level = std::max(map.Level + 1, image.Layer),
                              .X = def.X + image.X,
                              .Y = def.Y + image.Y,
                              .Picture = IsWinter(def) ? image.AltImage : image.Image,
                              .Pickable = sight != NoUID});
            if (sight != NoUID && RenderInfos.HoveredUID == sight)
                ShowDelayedToolTip(list, {GetLocalString(image.Tooltip)}, true);
        }
    }
}

bool IsUnexploredLand(int region) {
    return RegionDefs.IsLandRegion(region) && !IsRegionExplored(region);
}

TSize GetSizeOnMap(int region) {
    const TRegionDef& def = *RegionDefs.Get(region);
    return {def.PolyMaxX - def.PolyMinX, def.PolyMaxY - def.PolyMinY};
}

/// The largest region of each blank on the paper. One name is enough for several lands.
std::vector<int> FindLargestOfTheUnexplored() {
    const auto byArea = [](int region) {
        const TSize size = GetSizeOnMap(region);
        return std::pair(size.Width * size.Height, region);
    };
    std::vector<int> found;
    std::set<int> seen;
    for (const TRegionDef* def : RegionDefs) {
        if (!IsUnexploredLand(def->UID) || !seen.insert(def->UID).second) continue;
        std::vector<int> blank{def->UID};
        for (std::size_t next = 0; next < blank.size(); ++next)
            for (const int other : RegionDefs.Get(blank[next])->AdjacencyList)
                if (other != NoUID && IsUnexploredLand(other) && seen.insert(other).second) blank.push_back(other);
        found.push_back(*std::ranges::max_element(blank, {}, byArea));
    }
    return found;
}

std::vector<int> Unexplored, LargestOfTheUnexplored; ///< until somebody has explored more

/// In the manner of the names that are painted on the map.
std::string Spaced(std::string_view name) {
    std::string spaced;
    for (const char letter : UpperCase(name)) spaced += {letter, ' '};
    return std::string(TrimRight(spaced));
}

/// So that nobody takes the blank paper for a map that is still being drawn.
void AddNamesOfTheUnknown(TListThings& list, int level) {
    constexpr int lowestZoom = 25;
    if (RenderInfos.Zoom < lowestZoom) return;
    constexpr TColor sepia = MakeRGBA(91, 69, 45, 210);
    const std::string name = Spaced(GetLocalString("strUnexplored"));
    const int half = TextWidthByFont(name, Font::Heading) / 2;
    for (int uid : GameSim->ExportedRegions) {
        const TRegionDef& def = *RegionDefs.Get(uid);
        const int room = GetSizeOnMap(uid).Width * 6 / 10; // from coast to coast a name would run into the sea
        if (2 * Unzoomed(half) > room || !Contains(LargestOfTheUnexplored, uid)) continue;
        AddPlainGameElt(list, level, def.XC - Unzoomed(half), def.YC, NoPicture)
            .AddText(name, Font::Heading, 0, 0, sepia);
    }
}

/// From afar, where the names of the regions are too small to read: on the sea above the theatre's lands.
void AddNamesOfTheatres(TListThings& list, int level) {
    constexpr int highestZoom = 34, aboveCoast = 32;
    constexpr TColor ink = MakeRGBA(42, 33, 25, 165);
    if (RenderInfos.Zoom > highestZoom) return;
    for (const TArea* area : Areas) {
        if (!area->IsTheater()) continue;
        std::vector<const TRegionDef*> lands;
        for (const int region : *area)
            if (RegionDefs.IsLandRegion(region)) lands.push_back(RegionDefs.Get(region));
        if (lands.empty()) continue;
        const std::string name = Spaced(area->Name);
        const int half = Unzoomed(TextWidthByFont(name, Font::Heading) / 2);
        const int left = (*std::ranges::min_element(lands, {}, &TRegionDef::PolyMinX))->PolyMinX,
                  right = (*std::ranges::max_element(lands, {}, &TRegionDef::PolyMaxX))->PolyMaxX,
                  middle = (left + right) / 2;
        int coast = sysGameSimHeight;
        for (const TRegionDef* land : lands)
            if (land->PolyMinX < middle + half && land->PolyMaxX > middle - half)
                coast = std::min(coast, land->PolyMinY);
        AddPlainGameElt(list, level, middle - half, coast - Unzoomed(aboveCoast), NoPicture)
            .AddText(name, Font::Heading, 0, 0, ink);
    }
}

void AddOverlay(TThing& map, const TRegionDef& def, TColor color, std::string_view picture) {
    AddShape(map, def,
             Shaded(ThinWash(color, picture == NoPicture || picture == PaintPicture ? DensestWash : DensestStripes)),
             picture);
}

void AddOverlays(TThing& map) {
    for (int uid : GameSim->ExportedRegions) {
        const TRegionDef& def = *RegionDefs.Get(uid);
        const TRegionCmn* region = GameSim->Regions->Fetch(uid);
        if (!region || region->OverlayMark == 0 || def.IsOffMap()) continue;
        if (region->OverlayMark > 1) AddOverlay(map, def, region->OverlayColour2, region->OverlayPicture2);
        AddOverlay(map, def, region->OverlayColour1, region->OverlayPicture1);
    }
}

// --- Borders and railways

/// Lines of the map, kept in screen points until the view moves.
class TMapLines {
public:
    explicit TMapLines(int thickness) : Thickness(thickness) {}

    void Rebuild(TSegments lines) {
        OnMap = std::move(lines);
        Shown = nullptr;
    }
    void Add(TListThings& list, int level) {
        if (OnMap.empty()) return;
        const View now{RenderInfos.OffsetX, RenderInfos.OffsetY, RenderInfos.Zoom};
        if (!Shown || now != ShownIn) {
            auto moved = std::make_shared<TSegments>(OnMap);
            moved->Transform(now.X, now.Y, now.Zoom);
            Shown = std::move(moved);
            ShownIn = now;
        }
        AddPlainGameElt(list, level, 0, 0, NoPicture)
            .AddSegmentList(Shown, std::max(MulDiv(Thickness, now.Zoom, 100), 2));
    }

private:
    struct View {
        int X = 0, Y = 0, Zoom = 0;
        bool operator==(const View&) const = default;
    };

    int Thickness; ///< at zoom 100
    TSegments OnMap;
    std::shared_ptr<const TSegments> Shown;
    View ShownIn;
};

TMapLines Borders(4), Railways(8);
/// Round land that nobody knows.
TMapLines EndsOfTheKnown(3);
TPaperShadow ShadowOnPaper;
std::set<int> RailwaysShown;

/// The picture is stretched along each segment, so long ones are cut to its length.
void AddInSteps(TSegments& lines, TSegment line, std::string_view picture) {
    const float length = std::hypot(line.B.X - line.A.X, line.B.Y - line.A.Y);
    const int steps = std::max(Round(double(length) / Media->GetImageWidth(picture)), 1);
    const TVertex step{(line.B.X - line.A.X) / float(steps), (line.B.Y - line.A.Y) / float(steps)};
    line.Text = picture;
    line.Color = colWhite;
    for (int index = 0; index < steps; ++index) {
        line.B = {line.A.X + step.X, line.A.Y + step.Y};
        lines.push_back(line);
        line.A = line.B;
    }
}

bool HasAllBorders(TRegionCmn& region, const TRegionDef& def) {
    region.CalcBorders(ForceRebuild::No);
    if (region.Borders.size() == def.PolygonEdges.size()) return true;
    LogMsg({"TFrontEnd.ExportData", "Region Common", region.Name, "has", region.Borders.size(),
            "borders infos while corresponding Region Def has", def.PolygonEdges.size()},
           Error);
    return false;
}

/// Only where two owners meet; all other borders are part of the pictures.
TSegments CollectBorders() {
    TSegments found;
    TSeenSegments seen;
    for (TRegionCmn* region : *GameSim->Regions) {
        const TRegionDef& def = region->GetDef();
        if (!IsRegionExplored(def.UID) || !HasAllBorders(*region, def)) continue;
        TSegments own;
        for (std::size_t index = 0; index < def.PolygonEdges.size(); ++index)
            if (region->Borders[index].Kind == BorderKind::OtherOwner) own.push_back(def.PolygonEdges[index]);
        found.Assign(own, &seen, ClearFirst::No, RemoveDuplicates::Yes);
    }
    TSegments lines;
    for (const TSegment& segment : found) AddInSteps(lines, segment, "RedAlt32.bmp");
    return lines;
}

/// Where the drawing ends at land that nobody knows. The coast has a line of its own.
TSegments CollectEndsOfTheKnown(const std::vector<int>& unexplored) {
    constexpr TColor ink = MakeRGBA(42, 33, 25, 190);
    TSegments found;
    for (const int region : unexplored) {
        const TRegionDef& def = *RegionDefs.Get(region);
        for (std::size_t index = 0; index < std::min(def.PolygonEdges.size(), def.AdjacencyList.size()); ++index) {
            const int beyond = def.AdjacencyList[index];
            if (beyond == NoUID || !RegionDefs.IsLandRegion(beyond) || !IsRegionExplored(beyond)) continue;
            TSegment& edge = found.emplace_back(def.PolygonEdges[index]);
            edge.Text = "White32.bmp";
            edge.Color = ink;
        }
    }
    return found;
}

std::set<int> FindRailways() {
    std::set<int> shown;
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (!IsRegionExplored(region->UID)) continue;
        for (int lane : region->OutLanes)
            if (DebugShowAllLanes || RegionDefs.SeaLanes.at(lane).Kind == LaneKind::Railway) shown.insert(lane);
        for (int lane : region->InLanes)
            if (RegionDefs.SeaLanes.at(lane).Kind == LaneKind::Railway) shown.insert(lane);
    }
    return shown;
}

TSegments CollectRailways(const std::set<int>& lanes) {
    TSegments found;
    for (int lane : lanes)
        for (const TSegment& segment : RegionDefs.SeaLanes.at(lane).Points.ToSegments(ClosedOutline::No))
            AddInSteps(found, segment, "Railway32.bmp");
    return found;
}

/// While a turn is hosted the borders are looked at each day, and most days nobody explores anything.
void RefreshUnexplored() {
    std::vector<int> unexplored;
    for (const TRegionDef* def : RegionDefs)
        if (IsUnexploredLand(def->UID)) unexplored.push_back(def->UID);
    if (std::exchange(Unexplored, unexplored) == unexplored) return;
    const TSegments ends = CollectEndsOfTheKnown(unexplored);
    ShadowOnPaper.Rebuild(ends);
    EndsOfTheKnown.Rebuild(ends);
    LargestOfTheUnexplored = FindLargestOfTheUnexplored();
}

void RefreshBorders() {
    if (!std::exchange(Screen.Map.BordersChanged, false)) return;
    Borders.Rebuild(CollectBorders());
    RefreshUnexplored();
}

void AddLines(TListThings& list, int level) {
    constexpr int lowestZoom = 30;
    if (!RegionsBorders || RenderInfos.Zoom < lowestZoom) return;
    static std::set<int> railways;
    if (std::exchange(Screen.Map.LanesChanged, false)) railways = FindRailways();
    EndsOfTheKnown.Add(list, level);
    Borders.Add(list, level);
    AddRailways(list, level, railways);
}

// --- Marks that lead to other modes

constexpr int LowestZoomForMarks = 50;

/// By the index of the list of regions where such animals live.
constexpr std::string_view AnimalPictures[] = {
    "lionAnimfull_SE.png", "2Sheeps.png",    "Cow.png",        "tigeranimfull_SW.png",
    "Whale.png",           "blackbirds.png", "Whitebirds.png", "Horse.png",
    "MonkeyAnimSE.png",    "BearAnimSW.png", "WolfAnimSE.png", "CamelAnimSW.png",
    "lionAnimfull_SE.png",
};

TGameElt& AddMark(TThing& map, TListThings& list, PanelSlot slot, int region, TPoint place, std::string_view picture) {
    return AddGameElt(list, {.UID = GetSlotUID(slot),
                             .FrontEndUID = map.UID,
                             .Subspace = region,
                             .Level = map.Level + 1,
                             .X = place.X,
                             .Y = place.Y,
                             .Picture = picture,
                             .Pickable = true});
}

bool IsHovered(PanelSlot slot) {
    return RenderInfos.HoveredUID == GetSlotUID(slot);
}

/// In the middle of the region it would lie under the town; it stands over the marks of what the land yields, and
/// beside counters.
TPoint GetAnimalPlace(int region) {
    constexpr int aboveMarks = 48;
    constexpr TSize size{44, 32};
    const TPoint place = GameSim->GetCoo(GameSim->PlayerFaction, region, Indicator::Resource);
    return StepAside(ListPlacesOfCounters(region), region, {place.X, place.Y - aboveMarks}, size);
}

/// What a click on an animal does now.
std::string_view GetAnimalHint() {
    if (!GameStates.IsInState(stColonial)) return "strToColonialMode";
    return GameStates.IsBuildingSubMode() ? "strFromColonialDecisions" : "strToColonialDecisions";
}

void AddAnimals(TThing& map, TListThings& list) {
    for (std::size_t kind = 0; kind < std::size(AnimalPictures); ++kind)
        for (int region : FrontEnds.AnimalRegionLists[kind])
            if (IsRegionInView(region) && IsRegionExplored(region))
                AddMark(map, list, PanelSlot::ColonialMode, region, GetAnimalPlace(region), AnimalPictures[kind]);
    if (rulColonialMode == RuleMode::Advanced && IsHovered(PanelSlot::ColonialMode))
        ShowDelayedToolTip(list, {GetLocalString(GetAnimalHint())}, false);
}

void AddSeaTradeMarks(TThing& map, TListThings& list) {
    constexpr int markerSlot = 9;
    const bool hovered = IsHovered(PanelSlot::SeaTradeBox);
    const std::string_view picture = !hovered               ? "Goto_SeaBox_OFF.png"
                                     : RenderInfos.LeftDown ? "Goto_SeaBox_ON.png"
                                                            : "Goto_SeaBox_HL.png";
    const TSize size = Display().ImageSize(picture).value_or(TSize{});
    for (int region : GameSim->ExportedRegions) {
        const TRegionDef& def = *RegionDefs.Get(region);
        if (!def.IsMarket || def.DisplaySlots.Count() <= markerSlot || !IsRegionExplored(region)) continue;
        const TCoo& slot = def.DisplaySlots[markerSlot];
        const TPoint place = StepAside(ListPlacesOfCounters(region), region, {slot.X, slot.Y}, size);
        AddMark(map, list, PanelSlot::SeaTradeBox, region, place, picture);
    }
    if (hovered) ShowDelayedToolTip(list, {strGoToSeaTradeBox}, false);
}

/// In points of the map, along the axis on which they are farther apart; 0 when they touch.
int GetGap(const TRect& a, const TRect& b) {
    return std::max({0, a.Left - b.Right, b.Left - a.Right, a.Top - b.Bottom, b.Top - a.Bottom});
}

void RefreshSelectedGroup() {
    TGroup* group = GetSelGroup();
    if (!group) return;
    if (group->Move.AdjacentRegions.empty()) group->RefreshAdjacentRegions();
    if (group->IsGHQStack() && group->GetCommander() && group->Chain.GHQRangeRegions.empty()) group->RefreshGHQRange();
}

} // namespace

void AddAnimalInView(std::vector<TSignInKey>& signs) {
    if (RenderInfos.Zoom < LowestZoomForMarks) return;
    for (std::size_t kind = 0; kind < std::size(AnimalPictures); ++kind)
        for (const int region : FrontEnds.AnimalRegionLists[kind])
            if (IsRegionInView(region) && IsRegionExplored(region) && IsOpenToView(GetAnimalPlace(region)))
                return signs.push_back({std::string(AnimalPictures[kind]), GetLocalString("strMapKeyAnimals")});
}

int Unzoomed(int pixels) {
    const int zoom = std::max(RenderInfos.Zoom, 1);
    return (pixels * 100 + zoom - 1) / zoom;
}

int Pulse() {
    constexpr int period = 25;
    return TrianglePercent(RenderInfos.FrameCounter, period) * 255 / 100;
}

int PulseAbove(int least) {
    return least + Pulse() * (255 - least) / 255;
}

// --- What a replay shows too

namespace {

/// On the table, farther below and at the right: light comes from the upper left.
void AddShadowOfSheet(TThing& map) {
    constexpr int steps = 7, stepSize = 4, alpha = 26;
    const int width = MulDiv(sysGameSimWidth, RenderInfos.Zoom, NaturalSize),
              height = MulDiv(sysGameSimHeight, RenderInfos.Zoom, NaturalSize);
    const auto add = [&](int x, int y, int across, int down) {
        map.AddRectangle(x, y, across, down, colTransparent, MakeRGBA(0, 0, 0, alpha));
    };
    for (int step = 1; step <= steps; ++step) {
        const int far = step * stepSize, near = far / 3;
        add(-Unzoomed(near), -Unzoomed(near), near, height + near + far);
        add(sysGameSimWidth, -Unzoomed(near), far, height + near + far);
        add(0, -Unzoomed(near), width, near);
        add(0, sysGameSimHeight, width, far);
    }
}

} // namespace

void TileMapBackground(TThing& map) {
    const std::string& picture = FrontEnds.MapTexture;
    if (picture == NoPicture || sysMapBackTexSize < 1) return;
    const auto tilesAcross = [](int pixels) {
        return Round(100.0 * pixels / sysMapBackTexSize / RenderInfos.Zoom) + 1;
    };
    const int columns = tilesAcross(RenderInfos.ScreenWidth), rows = tilesAcross(RenderInfos.ScreenHeight);
    for (int column = 0; column <= columns; ++column)
        for (int row = 0; row <= rows; ++row)
            map.AddSprite(column * sysMapBackTexSize - RenderInfos.OffsetX,
                          row * sysMapBackTexSize - RenderInfos.OffsetY, picture);
    AddShadowOfSheet(map);
}

bool ShowsWinter(const TRegionDef& def, int weather) {
    return !NoWinterBitmaps && weather >= (RegionDefs.IsLandRegion(def.UID) ? WeatherKind::Snow : WeatherKind::Harsh);
}

bool IsPainted(TRegionDef& def) {
    return Media && IsShownAsPicture(def.GetBitmapName());
}

void AddRegionPicture(TThing& map, TListThings& list, TRegionDef& def, const TRegionLook& look) {
    const std::string picture = ChoosePicture(def, look);
    if (IsShownAsPicture(picture))
        map.AddSprite(def.X, def.Y, picture, Shaded(look.Tint)).Joined = true;
    else
        AddShape(map, def, Shaded(RegionDefs.GetTerrainColor(def.UID, CapAlpha::No)), NoPicture);
    AddDoodads(map, list, def, look.Winter);
}

void AddRailways(TListThings& list, int level, const std::set<int>& lanes) {
    // No train goes on where the rails have been torn up.
    if (!std::ranges::includes(lanes, RailwaysShown)) ClearTraffic();
    if (lanes != RailwaysShown) Railways.Rebuild(CollectRailways(RailwaysShown = lanes));
    Railways.Add(list, level);
}

/// Blank paper.
void AddUnknownRegion(TThing& map, const TRegionDef& def) {
    // Its lines run on from land to land: they repeat after each step.
    constexpr int step = 32, size = 1024;
    const int left = def.PolyMinX / step * step, top = def.PolyMinY / step * step;
    map.AddTexture({.Triangles = &def.Triangles,
                    .Frame = {left, top, std::max(left + size, def.PolyMaxX), std::max(top + size, def.PolyMaxY)},
                    .Texture = "MapBack.bmp"});
}

void HighlightRegionUnderMouse(TThing& map, const TRegionDef& def) {
    constexpr int highlightAlpha = 150, glimmer = 45;
    if (def.UID != Screen.Mouse.HoveredRegion || FrontEnds.HoveredFrontEnd != map.UID || def.IsOffMap()) return;
    // Where the land is tinted, each colour stands in the key of the map.
    const TColor color = IsLandTinted()
                             ? LimitAlpha(colWhite, glimmer)
                             : LimitAlpha(RegionDefs.GetTerrainColor(def.UID, CapAlpha::Yes), highlightAlpha);
    AddShape(map, def, Shaded(color), NoPicture);
}

namespace {

/// The blank paper lies below all that is drawn on it.
void AddRegions(TThing& map, TListThings& list) {
    for (const int uid : GameSim->ExportedRegions)
        if (!IsRegionExplored(uid)) AddUnknownRegion(map, *RegionDefs.Get(uid));
    ShadowOnPaper.Add(map);
    for (const int uid : GameSim->ExportedRegions)
        if (IsRegionExplored(uid)) AddRegion(map, list, *RegionDefs.Get(uid), GameSim->Regions->GetItem(uid));
}

} // namespace

void ExportMainMap(TThing& map, TListThings& list) {
    if (!Media) return;
    TileMapBackground(map);
    if (GameSim->Regions->Count() == 0) return;
    RefreshExportedRegions();
    RefreshSelectedGroup();
    RefreshBorders();
    AddRegions(map, list);
    AddSights(map, list);
    AddOverlays(map);
    AddNamesOfTheUnknown(list, map.Level + 1);
    AddNamesOfTheatres(list, map.Level + 1);
    AddLines(list, map.Level + 1);
    if (RenderInfos.Zoom < LowestZoomForMarks) return;
    AddAnimals(map, list);
    if (Windows.Find(stSeaTradeBox)) AddSeaTradeMarks(map, list);
}

bool ReadNextRegionPicture() {
    constexpr int reach = 800; // points of the map
    if (!Media || !GameStates.IsInSubState() || GameSim->Regions->Count() == 0) return false;
    constexpr int pause = 10'000; // milliseconds, once all are there
    static TRect completeFrom;
    static std::int64_t nextLook = 0;
    const TRect view = RenderInfos.GetViewRect();
    const std::int64_t now = platform::Milliseconds();
    if (view == completeFrom && now < nextLook) return false;

    std::vector<std::pair<int, TRegionDef*>> around;
    for (TRegionDef* def : RegionDefs) {
        const int gap = GetGap(view, {def->DrawMinX, def->DrawMinY, def->DrawMaxX, def->DrawMaxY});
        if (gap <= reach && !IsRegionInView(def->UID) && IsRegionExplored(def->UID)) around.emplace_back(gap, def);
    }
    std::ranges::sort(around, {}, &std::pair<int, TRegionDef*>::first);
    const bool hasRead = std::ranges::any_of(around, [](const auto& near) {
        TRegionDef& def = *near.second;
        const std::string picture = ChoosePicture(def, LookOf(def, GameSim->Regions->GetItem(def.UID)));
        return IsShownAsPicture(picture) && Media->ReadAhead(picture);
    });
    if (!hasRead) {
        completeFrom = view;
        nextLook = now + pause;
    }
    return hasRead;
}
