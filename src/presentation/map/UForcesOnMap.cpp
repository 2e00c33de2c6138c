// The forces on the map: a counter for each stack that the player sees, and his hidden ones where they can be picked.
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "game/UCounterSize.h"
#include "gui/UClearPlace.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapCounters.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UMoveLegs.h"
#include "settings/UInterfaceSettings.h"

namespace {

int GetLevelOf(const TGroup& group) {
    constexpr int selected = 30, ghq = 16, hq = 15, army = 14, fleet = 13, other = 12, foreignBelow = 2;
    if (&group == GetSelGroup()) return selected;
    const int level = group.IsNaval()      ? fleet
                      : !group.IsLand()    ? other
                      : group.IsGHQStack() ? ghq
                      : group.IsHQStack()  ? hq
                                           : army;
    return group.GetFaction() == GameSim->PlayerFaction ? level : level - foreignBelow;
}

/// What shows where a force goes lies below all counters: each of them takes the mouse for its own force.
int GetLevelOfEnd(const TGroup& group) {
    constexpr int selected = 10, other = 9;
    return &group == GetSelGroup() ? selected : other;
}

/// The others of a stack are drawn by its counter, but can still be found on the map.
void AddHiddenGroup(TListThings& list, const TGroup& group, const TMapCounter& counter) {
    AddGameElt(list, {.UID = group.UID,
                      .FrontEndUID = group.StartGameSpace,
                      .Subspace = group.StartSubSpace,
                      .Level = GetLevelOf(group),
                      .X = counter.Places.Start.X,
                      .Y = counter.Places.Start.Y,
                      .EltType = EltType::Group,
                      .Parent = group.FactionUID,
                      .Pickable = true});
}

/// In hand it is one force: the others stay.
int CountStacked(const TMapCounter& counter) {
    return counter.Group == GetCarriedGroup() ? 1 : CountOf(counter.Stack);
}

void AddCounter(TListThings& list, const TMapCounter& counter) {
    const TGroup& group = *counter.Group;
    const TCounterElt drawn = ExportGroupCounter(list, group,
                                                 {.Place = counter.Places.Start,
                                                  .Region = group.StartSubSpace,
                                                  .Level = GetLevelOf(group),
                                                  .StackedCount = CountStacked(counter),
                                                  .Strength = GetShownStrength(counter),
                                                  .HasMore = HasMoreThanShown(counter)});
    if (Use3D)
        ExportGroupIndicatorsOnMap3D(group, drawn);
    else
        ExportGroupIndicatorsOnMap(group, drawn);
    for (const TGroup* other : counter.Stack)
        if (other != &group) AddHiddenGroup(list, *other, counter);
    if (&group == GetSelGroup()) ExportGroupLinks(list, group, counter.Places);
    for (TGroup* member : counter.Stack) ShowGroupToolTip(list, *member);
}

/// Taken by its tab in the panel, it may come from a place that the view has left.
void AddCarriedFromAfar(TListThings& list) {
    if (TGroup* carried = GetCarriedGroup(); carried && !IsRegionInView(carried->StartSubSpace))
        AddCounter(list, {carried, {carried}, GetGroupPlaces(*carried)});
}

/// By region, found once for each frame: many ways may begin in one.
using TFoundCounters = std::map<int, std::vector<TMapCounter>>;

const std::vector<TMapCounter>& GetCounters(TFoundCounters& found, int region) {
    const auto [counters, isNew] = found.try_emplace(region);
    if (isNew) counters->second = FindCounters(GameSim->Regions->GetItem(region));
    return counters->second;
}

void AddRegion(TListThings& list, int region, TFoundCounters& found) {
    if (IsBeingEdited(region)) return;
    for (const TMapCounter& counter : GetCounters(found, region)) AddCounter(list, counter);
}

/// Regions out of view from which somebody may be marching into it.
std::set<int> FindRegionsAround() {
    std::set<int> around;
    for (int region : GameSim->ExportedRegions)
        for (const TRegionLink& link : RegionDefs.Get(region)->Links)
            if (!IsRegionInView(link.UID)) around.insert(link.UID);
    return around;
}

/// The way begins at the counter, which may have made room for others.
TGroupPlaces GetPlacesOfWay(const TGroup& group, TFoundCounters& found) {
    TGroupPlaces places = GetGroupPlaces(group);
    for (const TMapCounter& counter : GetCounters(found, group.StartSubSpace))
        if (Contains(counter.Stack, &group)) places.Start = counter.Places.Start;
    return places;
}

/// Also of those who start in a town or out of view.
void AddWays(TListThings& list, const TFaction& faction, TFoundCounters& found) {
    for (TGroup* group : faction.Groups) {
        const bool isSelected = group == GetSelGroup(), startsInView = IsRegionInView(group->StartSubSpace),
                   isInView = startsInView || IsRegionInView(group->EndSubSpace);
        if (group->Path.Count() < 2 || group->IsEmpty() ||
            !(isSelected || (isInView && !IsGroupHiddenByMapFilter(*group))))
            continue;
        ExportMoveLegs(list, *group, GetPlacesOfWay(*group, found), GetLevelOfEnd(*group));
        // The mark at its destination answers for a counter that is not there.
        if (!startsInView || (!isSelected && IsGroupInside(*group))) ShowGroupToolTip(list, *group);
    }
}

} // namespace

std::vector<TRect> ListPlacesOfCounters(int region) {
    std::vector<TRect> places;
    for (const TMapCounter& counter : FindCounters(GameSim->Regions->GetItem(region))) {
        const auto [width, height] = GetCounterSize(counter.Group->GetKind());
        const TPoint at = counter.Places.Start;
        places.push_back({at.X, at.Y, at.X + width, at.Y + height});
    }
    return places;
}

bool IsClearOf(const std::vector<TRect>& counters, const TRect& place) {
    return std::ranges::none_of(counters, [&](const TRect& counter) { return DoMeet(place, counter); });
}

TPoint StepAside(const std::vector<TRect>& counters, int region, TPoint corner, TSize size) {
    constexpr int air = 6, gap = 2 * air;
    const auto isFree = [&](TPoint at) {
        return IsClearOf(counters, {at.X - air, at.Y - air, at.X + size.Width + air, at.Y + size.Height + air}) &&
               RegionDefs.FindRegionAt(at.X + size.Width / 2, at.Y + size.Height / 2) == region;
    };
    if (isFree(corner)) return corner;
    std::vector<TPoint> places;
    for (const TRect& counter : counters)
        for (const TPoint at :
             {TPoint{counter.Right + gap, corner.Y}, TPoint{counter.Left - gap - size.Width, corner.Y},
              TPoint{corner.X, counter.Bottom + gap}, TPoint{corner.X, counter.Top - gap - size.Height}})
            if (isFree(at)) places.push_back(at);
    const auto nearest = std::ranges::min_element(
        places, {}, [&](TPoint at) { return std::abs(at.X - corner.X) + std::abs(at.Y - corner.Y); });
    return nearest == places.end() ? corner : *nearest;
}

void ExportMilitary(TListThings& list) {
    ShowGroupTabToolTip(list);
    if (!GameStates.IsInSubState() || GameSim->Regions->Count() == 0) return;
    TFoundCounters found;
    for (int region : GameSim->ExportedRegions) AddRegion(list, region, found);
    if (IsHosting()) {
        for (int region : FindRegionsAround()) AddRegion(list, region, found);
        return;
    }
    AddCarriedFromAfar(list);
    for (const TFaction* faction : *GameSim->Factions)
        if (faction == GameSim->PlayerFaction || EditorMode || GameSim->SeeAll) AddWays(list, *faction, found);
}
