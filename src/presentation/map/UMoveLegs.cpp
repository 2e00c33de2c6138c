// The ways of the player's forces: lines from region to region, stops with the days until then, and the links that a
// region has.
#include "presentation/map/UMoveLegs.h"

#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "forces/UDelays.h"
#include "foundation/UDates.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UTrigo.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UCounterSize.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/UShipCourses.h"

namespace {

constexpr int LinesLevel = 3, StopLevel = 4, ArrivalLevel = 32, LineWidth = 6;
/// Beside the days on their plate, in pixels.
constexpr int DaysMargin = 4;

/// The inks of the printed map, as far apart as they can be. The pale rim lifts them from woods and mountains.
constexpr TColor RoadColor = MakeRGBA(108, 64, 34, 255), SeaColor = MakeRGBA(30, 70, 112, 255),
                 CrossingColor = MakeRGBA(70, 148, 176, 255), OtherColor = MakeRGBA(102, 100, 94, 255),
                 RailColor = MakeRGBA(28, 24, 22, 255), BarredColor = MakeRGBA(196, 44, 46, 255), RimColor = PaperColor;

// --- Lines

TVertex ToVertex(TPoint point) {
    return {float(point.X), float(point.Y)};
}

void AddLine(TSegments& lines, TPoint from, TPoint to, TColor color) {
    lines.push_back({ToVertex(from), ToVertex(to), "Alpha32b.png", color});
}

void ShowLines(TListThings& list, TSegments lines) {
    if (lines.empty()) return;
    constexpr int narrowest = 4, rim = 2;
    const int width = std::clamp(MulDiv(LineWidth, RenderInfos.Zoom, NaturalSize), narrowest, LineWidth);
    lines.Transform(RenderInfos.OffsetX, RenderInfos.OffsetY, RenderInfos.Zoom);
    TSegments rims = lines;
    for (TSegment& line : rims) line.Color = RimColor;
    TThing& way = AddPlainGameElt(list, LinesLevel, 0, 0, NoPicture);
    way.AddStrokes(std::make_shared<const TSegments>(std::move(rims)), width + 2 * rim);
    way.AddStrokes(std::make_shared<const TSegments>(std::move(lines)), width);
}

bool IsCrossing(int terrain) {
    using namespace Terrain;
    constexpr int Crossings[] = {MinorRiverCrossing, MajorRiverCrossing, StraitCrossing, FerryCrossing};
    return Contains(Crossings, terrain);
}

bool HasRoad(int region) {
    const int network = GameSim->Regions->GetItem(region).TransportLvl;
    return network == Transport::Road || network == Transport::MajorRoad;
}

/// Nothing for a leg without a link, which nobody can march.
const TRegionLink* FindLink(int from, int to) {
    const TRegionLinks& links = RegionDefs.Get(from)->Links;
    const auto link = std::ranges::find(links, to, &TRegionLink::UID);
    return link == links.end() ? nullptr : &*link;
}

bool GoesByRail(const TGroup& group, int from, int to) {
    return group.HasSpecOrder(SpecialOrder::RailMove) &&
           group.GetFaction()->AreRegionsConnected(from, to, UsableRail::Yes);
}

/// By a canal, or from one water into another through a harbour that has both.
bool PassesLand(const TGroup& group, int region) {
    return group.IsNaval() && RegionDefs.IsLandRegion(region);
}

/// Whether two waters follow one another along the outline of a land.
bool ShareShore(int land, int one, int other) {
    const std::vector<int>& ring = RegionDefs.Get(land)->AdjacencyList;
    int last = NoUID;
    for (std::size_t step = 0; step < ring.size() * 2; ++step) { // the shore may run over the ring's end
        const int next = ring[step % ring.size()];
        if (next == NoUID || RegionDefs.IsLandRegion(next)) last = NoUID;
        if (next != one && next != other) continue;
        if (last != NoUID && last != next) return true;
        last = next;
    }
    return false;
}

/// From shore to shore. Along one shore, and between a harbour and a canal in its neighbour, ships follow the coast to
/// the harbour there.
bool PassesCanal(const TGroup& group, int leg) {
    const int region = group.Path[leg], before = group.Path[leg - 1], after = group.Path[leg + 1];
    return PassesLand(group, region) && RegionDefs.IsWaterRegion(before) && RegionDefs.IsWaterRegion(after) &&
           GameSim->Regions->HasCanal(region) && !ShareShore(region, before, after);
}

TColor GetLegColor(const TGroup& group, int leg) {
    const int from = group.Path[leg - 1], to = group.Path[leg];
    if (PassesLand(group, from) || PassesLand(group, to)) return SeaColor;
    const TRegionLink* link = FindLink(from, to);
    if (!link) return OtherColor;
    if (RegionDefs.IsWaterRegion(to) && (link->Kind == NoUID || RegionDefs.IsWaterRegion(from))) return SeaColor;
    if (IsCrossing(link->Kind)) return CrossingColor;
    if (GameSim->Regions->GetItem(to).HasRailway() && GoesByRail(group, from, to)) return RailColor;
    return HasRoad(to) ? RoadColor : OtherColor;
}

// --- The way of a group

TPoint MiddleOf(TPoint counter) {
    return {counter.X + inoMAP_TrajectoryX, counter.Y + inoMAP_TrajectoryY};
}

/// From its counter to where that will be. On land each region has a place for the stop, and fleets pass a harbour
/// where it lies; at sea the way is as straight as it can be.
std::vector<TPoint> ListStops(const TGroup& group, const TGroupPlaces& places) {
    std::vector<TPoint> stops{MiddleOf(places.Start)};
    const TPoint end = MiddleOf(places.End);
    for (int leg = 1; leg + 1 < group.Path.Count(); ++leg) {
        const int region = group.Path[leg];
        const bool isAtSea = group.IsNaval() && RegionDefs.IsWaterRegion(region);
        const std::optional<TPoint> passage = isAtSea ? FindPassage(region, stops.back(), end) : std::nullopt;
        const bool isHarbour = PassesLand(group, region) && !PassesCanal(group, leg);
        const int place = isHarbour ? Indicator::Harbor : Indicator::Waypoint;
        stops.push_back(passage.value_or(GameSim->GetCoo(GameSim->PlayerFaction, region, place)));
    }
    stops.push_back(end);
    return stops;
}

void AddCourse(TSegments& lines, TLegAtSea leg, TPoint from, TPoint to, TColor color) {
    const std::vector<TPoint>& course = FindShipCourse(leg, from, to);
    for (std::size_t point = 1; point < course.size(); ++point) AddLine(lines, course[point - 1], course[point], color);
}

bool IsStraightWay(TLegAtSea leg, TPoint from, TPoint to) {
    constexpr int steps = 32;
    for (int step = 0; step <= steps; ++step) {
        const int region =
            RegionDefs.FindRegionAt(from.X + (to.X - from.X) * step / steps, from.Y + (to.Y - from.Y) * step / steps);
        if (region != leg.From && region != leg.To) return false;
    }
    return true;
}

/// Troops that board a fleet cross their own shore alone, and follow the coast to it.
void AddBoarding(TSegments& lines, TLegAtSea leg, TPoint from, TPoint to, TColor color) {
    const TPoint offshore = FindPassage(leg.To, from, from).value_or(to);
    const std::vector<TPoint>& course = FindShipCourse({leg.To, leg.To}, offshore, to);
    std::size_t point = 0;
    while (point + 1 < course.size() && IsStraightWay(leg, from, course[point + 1])) ++point;
    AddLine(lines, from, course[point], color);
    for (++point; point < course.size(); ++point) AddLine(lines, course[point - 1], course[point], color);
}

/// Back to where the way began.
bool Returns(const TGroup& group, int leg) {
    return group.IsLand() && leg > 1 && group.Path[leg] == group.Path[0] && group.Path[leg - 1] == group.Path[1];
}

void AddLeg(TSegments& lines, const TGroup& group, int leg, TPoint from, TPoint to) {
    const TColor color = GetLegColor(group, leg);
    const TLegAtSea regions{group.Path[leg - 1], group.Path[leg]};
    if (group.IsNaval()) return AddCourse(lines, regions, from, to, color);
    if (group.IsLand() && RegionDefs.IsWaterRegion(regions.To)) return AddBoarding(lines, regions, from, to, color);
    AddLine(lines, from, to, color);
}

TSegments DrawWay(const TGroup& group, const std::vector<TPoint>& stops) {
    TSegments lines;
    const int last = group.Path.Count() - 1;
    for (int leg = 1; leg <= last; ++leg) {
        // Two lines side by side would look like two ways.
        const TPoint from = stops[Returns(group, leg) ? 0 : leg - 1], to = stops[leg];
        const bool isShort = std::hypot(to.X - from.X, to.Y - from.Y) <= inoMaxShowDistStackWaypoint;
        if (isShort || last == 1 || &group == GetSelGroup()) AddLeg(lines, group, leg, from, to);
    }
    return lines;
}

/// How much of the way between two numbers lies outside the range in which the second one is.
float ShareOutside(float from, float to, float low, float high) {
    return from < low ? (low - from) / (to - from) : from > high ? (from - high) / (from - to) : 0;
}

/// Of the plate that holds them, in pixels. The tails of some letters reach below the height of their font.
int GetDaysHeight(std::string_view font) {
    constexpr int forTails = 2;
    return LetterHeightById(font) + forTails;
}

/// The way ends in a point where it reaches the counter, whose middle is its last stop, or the days below that, which
/// may be wider.
void PointAt(TSize counter, int daysWidth, TSegments& lines) {
    constexpr int gap = 5, length = 11; // in points of the screen
    constexpr double spread = 0.5;      // as an angle
    if (lines.empty()) return;
    const TVertex middle = lines.back().B;
    const float up = counter.Height / 2.0F + Unzoomed(gap), down = up + Unzoomed(GetDaysHeight(Font::Text)),
                side = Unzoomed(length);
    const auto getAcross = [&](const TSegment& line) {
        const int days = line.A.Y - middle.Y > up ? Unzoomed(daysWidth + 2 * DaysMargin) : 0;
        return std::max(counter.Width, days) / 2.0F + Unzoomed(gap);
    };
    const auto beginsOutside = [&](const TSegment& line) {
        const float x = line.A.X - middle.X, y = line.A.Y - middle.Y;
        return std::abs(x) > getAcross(line) || y < -up || y > down;
    };
    const auto last = std::find_if(lines.rbegin(), lines.rend(), beginsOutside);
    if (last == lines.rend()) return;
    lines.erase(last.base(), lines.end());

    const TVertex start = lines.back().A, end = lines.back().B;
    const float across = getAcross(lines.back());
    const float share = std::min(1.0F, std::max(ShareOutside(start.X, end.X, middle.X - across, middle.X + across),
                                                ShareOutside(start.Y, end.Y, middle.Y - up, middle.Y + down)));
    const TVertex tip{start.X + (end.X - start.X) * share, start.Y + (end.Y - start.Y) * share};
    lines.back().B = tip;
    const double slope = std::atan2(start.Y - tip.Y, start.X - tip.X);
    for (const double angle : {slope - spread, slope + spread}) {
        TSegment line = lines.back();
        line.A = {float(tip.X + std::cos(angle) * side), float(tip.Y + std::sin(angle) * side)};
        line.B = tip;
        lines.push_back(line);
    }
}

/// Ice, snow or ships may close a way after it was ordered.
std::string TellDays(int days, std::string text) {
    return days < Impassable ? text : GetLocalString("strNoPassage");
}

std::string_view GetStopPicture(const TGroup& group, int leg) {
    const int region = group.Path[leg];
    if (RegionDefs.IsSpecialTerrain(region)) return "mvt-river.png";
    if (RegionDefs.IsWaterRegion(region) || PassesLand(group, region)) return "mvt-sea.png";
    if (GoesByRail(group, region, group.Path[leg - 1])) return "mvt-rail.png";
    const int trains = group.CountElementsOfFamilies({Family::ArmoredTrain});
    const bool isTrain = trains > 0 && 0.8 * group.Count() <= group.CountLeaderUnits() + trains;
    return isTrain ? "mvt-rail.png" : "mvt-road.png";
}

/// In the middle below that point, on a plate.
void AddDays(TGameElt& elt, std::string_view text, std::string_view font, TPoint middle) {
    constexpr TColor plate = LimitAlpha(CardColor, 215);
    const int width = TextWidthByFont(text, font), height = GetDaysHeight(font);
    // Texts keep their size when the map is zoomed.
    const int left = middle.X - Unzoomed(width) / 2;
    elt.AddRectangle(left - Unzoomed(DaysMargin), middle.Y, width + 2 * DaysMargin, height, plate, plate);
    elt.AddText(text, font, left, middle.Y, PanelTextColor);
}

/// Whatever is carried goes to the town, harbour or region beneath.
void LetCarriedThrough(TGameElt& mark) {
    if (Screen.Drag.EltUID != NoUID) mark.Pickable = false;
}

TPoint GetStopSize() {
    return Media ? TPoint{Media->GetImageWidth("mvt-stop.png"), Media->GetImageHeight("mvt-stop.png")} : TPoint{};
}

void ShowStop(TListThings& list, const TGroup& group, int leg, TPoint place) {
    constexpr int lowestZoomForDays = 51, lowestZoomForLargeDays = 71;
    const int region = group.Path[leg], uid = GetSlotUID(PanelSlot::MoveLeg, leg);
    const TPoint size = GetStopSize();
    TGameElt& mark = AddGameElt(list, {.UID = uid,
                                       .FrontEndUID = MainMapUID,
                                       .Subspace = region,
                                       .Level = StopLevel,
                                       .X = place.X - size.X / 2,
                                       .Y = place.Y - size.Y / 2,
                                       .Picture = GetStopPicture(group, leg),
                                       .Pickable = true});
    LetCarriedThrough(mark);
    const bool passesLand = PassesLand(group, region), isCanal = PassesCanal(group, leg);
    if (RenderInfos.HoveredUID == uid) {
        Lines hint{GetLocalString("strDeleteMoveLegs")};
        if (passesLand) hint.insert(hint.begin(), GetLocalString(isCanal ? "strCanalHint" : "strHarbourOnWayHint"));
        ShowDelayedToolTip(list, hint, false);
    }
    if (RenderInfos.Zoom < lowestZoomForDays) return;
    const int days = std::max(GetDaysUntil(group, leg), 1);
    const std::string text = passesLand ? FormatLocal(GetLocalString(isCanal ? "strByCanal" : "strByHarbour"), {days})
                                        : std::to_string(days);
    const std::string_view font = RenderInfos.Zoom < lowestZoomForLargeDays ? Font::Small : Font::Text;
    // Below a harbour stand the name and the numbers of its town.
    const int top = passesLand && !isCanal ? -Unzoomed(GetDaysHeight(font)) : size.Y;
    AddDays(mark, TellDays(days, text), font, {size.X / 2, top});
}

std::string TellArrival(const TGroup& group) {
    const int days = GetDaysUntil(group, group.Path.Count() - 1);
    return TellDays(days, TellJourney(days, GetLongestDelay(group)));
}

/// The counter once more, with the days until it is there. Those lie above all counters, to be read also where it joins
/// or attacks others.
void ShowArrival(TListThings& list, const TGroup& group, const TGroupPlaces& places, std::string_view days, int level) {
    constexpr TColor ghost = MakeRGBA(255, 255, 255, 160);
    // Troops go to the very place of the fleet that they board: below it only their frame would show.
    const TPoint place = group.IsBeingLoaded() ? StepAside(ListPlacesOfCounters(group.EndSubSpace), group.EndSubSpace,
                                                           places.End, GetCounterSize(group.GetKind()))
                                               : places.End;
    const TCounterElt counter = ExportGroupCounter(
        list, group,
        {.Place = place, .Region = group.EndSubSpace, .Level = level, .Strength = group.GetStrength(), .Color = ghost});
    if (!counter.Elt) return;
    LetCarriedThrough(*counter.Elt);
    const bool isPlain = Use3D || !inoUseNewWindowsCW;
    AddDays(AddPlainGameElt(list, ArrivalLevel, counter.Elt->X, counter.Elt->Y, NoPicture), days, Font::Text,
            isPlain ? TPoint{45, counter.Elt->GetHeight() - (Use3D ? 20 : 18)}
                    : TPoint{inoDaysIndicatorX, inoDaysIndicatorY});
}

void ShowDestination(TListThings& list, const TGroup& group, const TGroupPlaces& places, int level) {
    const TPoint size = GetStopSize(), end = MiddleOf(places.End);
    LetCarriedThrough(
        AddGameElt(list, {.UID = group.UID,
                          .FrontEndUID = group.EndGameSpace,
                          .Subspace = group.EndSubSpace,
                          .Level = level,
                          .X = end.X - size.X / 2,
                          .Y = end.Y - size.Y / 2,
                          .Picture = group.IsLand() ? "mvt-stop.png" : "mvt-sea.png",
                          .EltType = EltType::Group,
                          .Parent = group.FactionUID,
                          .Facing = Round(BearingReverse(places.Start.X, places.Start.Y, places.End.X, places.End.Y)),
                          .Pickable = true}));
}

/// Where troops from the sea come ashore on their way into the land.
TPoint FindBeach(int shore, TPoint offshore, TPoint inland) {
    constexpr int step = 8, roomForMark = 48; // in points of the map
    const double length = std::hypot(inland.X - offshore.X, inland.Y - offshore.Y);
    const auto at = [&](double way) {
        const double share = std::min(way / length, 1.0);
        return TPoint{offshore.X + Round((inland.X - offshore.X) * share),
                      offshore.Y + Round((inland.Y - offshore.Y) * share)};
    };
    double way = 0;
    while (way < length && RegionDefs.FindRegionAt(at(way).X, at(way).Y) != shore) way += step;
    return length > 0 ? at(way + roomForMark) : inland;
}

/// Along the coast to the shore where the troops aboard are to land, from where the fleet's way first comes near it.
void ShowLanding(TListThings& list, const TGroup& fleet, const std::vector<TPoint>& stops) {
    const int shore = fleet.GetLandingShore();
    if (shore == NoUID) return;
    const std::vector<int> beside = RegionDefs.GetAdjWaterRegionsList(shore);
    int leg = 0;
    while (leg < fleet.Path.Count() && !Contains(beside, fleet.Path[leg])) ++leg;
    if (leg == fleet.Path.Count()) return;

    const int waters = fleet.Path[leg];
    const TPoint inland = GameSim->GetCoo(GameSim->PlayerFaction, shore, Indicator::Waypoint), size = GetStopSize();
    const TPoint offshore = FindPassage(waters, inland, inland).value_or(stops[leg]);
    const TPoint ashore = FindBeach(shore, offshore, inland);
    const auto distance = [&](int stop) { return std::hypot(offshore.X - stops[stop].X, offshore.Y - stops[stop].Y); };
    const int from = leg > 0 && distance(leg - 1) < distance(leg) ? leg - 1 : leg;
    TSegments lines;
    AddCourse(lines, {fleet.Path[from], waters}, stops[from], offshore, SeaColor);
    AddLine(lines, offshore, ashore, OtherColor);
    ShowLines(list, std::move(lines));
    AddPlainGameElt(list, StopLevel, ashore.X - size.X / 2, ashore.Y - size.Y / 2, "mvt-stop.png");
}

// --- Links

TPoint GetCentre(int region) {
    const TRegionDef& def = *RegionDefs.Get(region);
    return def.DisplaySlots.empty() ? TPoint{def.XC, def.YC} : TPoint{def.DisplaySlots[0].X, def.DisplaySlots[0].Y};
}

TColor GetLinkColor(int region, const TRegionLink& link) {
    if (link.Kind == NoUID) return RegionDefs.IsLandRegion(link.UID) ? RoadColor : SeaColor;
    if (IsCrossing(link.Kind)) return CrossingColor;
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    if (owner && GameSim->Regions->GetItem(link.UID).HasRailway() &&
        owner->AreRegionsConnected(region, link.UID, UsableRail::Yes))
        return RailColor;
    return owner && HasRoad(link.UID) ? RoadColor : OtherColor;
}

TColor GetLinkColorFor(const TGroup& group, const TRegionLink& link) {
    if (link.Kind == NoUID) return RegionDefs.IsLandRegion(link.UID) ? RoadColor : SeaColor;
    if (IsCrossing(link.Kind)) return CrossingColor;
    const int barrier = group.IsNaval() ? Terrain::GuardedStraitCrossing : Terrain::BarredCrossing;
    return link.Kind == barrier ? BarredColor : OtherColor;
}

bool AsksForLinks() {
    return RenderInfos.Shift && Screen.Drag.EltUID == NoUID;
}

} // namespace

int GetDaysUntil(const TGroup& group, int leg) {
    if (CountOf(group.Move.PathCosts) != group.Path.Count()) return 1;
    // Over a strait that the enemy's ships close in this turn it would be turned back.
    for (int stop = 1; stop <= leg; ++stop)
        if (group.GetFaction()->IsLinkCut(group.Path[stop - 1], group.Path[stop]) &&
            GetDaysOnWay(group, stop - 1) < DaysPerTurn)
            return Impassable;
    return GetDaysOnWay(group, leg);
}

void ExportMoveLegs(TListThings& list, const TGroup& group, const TGroupPlaces& places, int level) {
    const bool isShown = EditorMode || GameSim->SeeAll || group.GetFaction() == GameSim->PlayerFaction;
    if (!isShown || IsHosting() || group.Path.Count() < 2 || !GameStates.IsInState(stMilitary)) return;
    const std::vector<TPoint> stops = ListStops(group, places);
    TSegments way = DrawWay(group, stops);
    const bool isSelected = &group == GetSelGroup();
    const std::string days = isSelected ? TellArrival(group) : "";
    if (isSelected) PointAt(GetCounterSize(group.GetKind()), TextWidthByFont(days, Font::Text), way);
    ShowLines(list, std::move(way));
    ShowLanding(list, group, stops);
    if (!isSelected) return ShowDestination(list, group, places, level);
    for (int leg = 1; leg + 1 < group.Path.Count(); ++leg) ShowStop(list, group, leg, stops[leg]);
    // While the counter is dragged, its last destination does not matter.
    if (Screen.Drag.EltUID != group.UID) ShowArrival(list, group, places, days, level);
}

void ExportGroupLinks(TListThings& list, const TGroup& group, const TGroupPlaces& places) {
    if (!AsksForLinks() || group.IsGHQStack()) return;
    const int next = group.IsMoving() && group.Path.Count() > 1 ? group.Path[1] : NoUID;
    TSegments lines;
    for (const TRegionLink& link : RegionDefs.Get(group.StartSubSpace)->Links)
        if (link.UID != next) AddLine(lines, MiddleOf(places.Start), GetCentre(link.UID), GetLinkColorFor(group, link));
    ShowLines(list, std::move(lines));
}

void ExportRegionPathColor(TListThings& list) {
    const int region = Screen.Mouse.HoveredRegion;
    if (!AsksForLinks() || !GameStates.IsInSubState() || RenderInfos.HoveredUID != MainMapUID || GetSelGroup()) return;
    if (region == NoUID || Screen.Console.Edits == TConsoleSwitches::Edit::Sprites || !GameSim->PlayerFaction) return;
    if (!GameSim->PlayerFaction->IsRegionKnown(region) || RegionDefs.Get(region)->IsOffMap()) return;

    constexpr int halfOfMark = 20;
    const TPoint centre = GetCentre(region);
    TSegments lines;
    for (const TRegionLink& link : RegionDefs.Get(region)->Links)
        AddLine(lines, centre, GetCentre(link.UID), GetLinkColor(region, link));
    ShowLines(list, std::move(lines));
    AddPlainGameElt(list, StopLevel, centre.X - halfOfMark, centre.Y - halfOfMark,
                    RegionDefs.IsWaterRegion(region) ? "mvt-sea.png" : "mvt-road.png");
}
