// Where forces stand on the map, and what the player knows of them.
#include "commands/UMapForces.h"

#include "commands/USelection.h"
#include "factions/UFactions.h"
#include "factions/military/UKnowledge.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "game/UCounterSize.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/URegionDefs.h"
#include "world/map/UShipCourses.h"
#include "world/regions/URegionCommon.h"

namespace {

TPoint HalfCounter(int forceKind) {
    const TSize size = GetCounterSize(forceKind);
    return {size.Width / 2, size.Height / 2};
}

} // namespace

TPoint CentredOn(TPoint point, int forceKind) {
    const TPoint half = HalfCounter(forceKind);
    return {point.X - half.X, point.Y - half.Y};
}

namespace {

/// Of the player's filter (TMapLook::Filter).
enum Filter : int { Immobile, Enemies, Friends, All };

// --- Places

bool IsPortOf(const TGroup& group, int region) {
    const TRegion* view = group.GetFaction()->Regions->Find(region);
    return view && view->IsPort();
}

TPoint PlaceInHarbor(const TGroup& group, int region) {
    const auto slot = [&](int indicator) { return GameSim->GetCoo(group.GetFaction(), region, indicator); };
    const TPoint harbour = slot(Indicator::Harbor), berth = CentredOn(harbour, ForceKind::Naval);
    // A town has the number of its garrison at its left, where the harbour may lie too.
    constexpr int clearOfNumbers = 14;
    const int aside = harbour.X < slot(Indicator::Cityscape).X ? clearOfNumbers : 0;
    return {berth.X + ino2DFleetHarborShiftX - aside, berth.Y + ino2DFleetHarborShiftY};
}

/// The player may put his own counters anywhere in a region. The computer's, and all where enemies meet, have their
/// slots.
bool StandsOnSlot(const TGroup& group, int region) {
    const TFaction& faction = *group.GetFaction();
    const bool byComputer = faction.IsComputerPlayer();
    if (RegionDefs.Get(region)->FixedSprite != 0 || (byComputer && &faction != GameSim->PlayerFaction)) return true;
    return (inoContestedRgnsFixSprite || byComputer) && GameSim->Regions->HasHostileGroups(region);
}

TPoint PlaceIn(const TGroup& group, int region, TPoint stored) {
    const bool isKnown = stored.X != NoUID || stored.Y != NoUID;
    if (group.IsNaval() && IsPortOf(group, region)) return PlaceInHarbor(group, region);
    const bool hasBerth = group.IsNaval() && RegionDefs.Get(region)->IsMarket;
    if (isKnown && !hasBerth && !StandsOnSlot(group, region)) return stored;
    return GameSim->GetCoo(group.GetFaction(), region, group.GetKind());
}

/// The share of the way to the next region that the slowest unit has covered.
double GetProgress(const TGroup& group, int next) {
    double progress = 1;
    for (const TUnit* unit : group.Units)
        progress =
            std::min(progress, double(unit->DaysSpent) / std::max(1, unit->GetMoveCost(group.StartSubSpace, next)));
    return progress;
}

TPoint PlaceOnTheMarch(const TGroup& group, TGroupPlaces places) {
    const int next = group.Path[1];
    const TPoint target = next == group.EndSubSpace ? places.End : PlaceIn(group, next, {NoUID, NoUID});
    const double progress = GetProgress(group, next);
    if (group.IsNaval()) {
        const TPoint half = HalfCounter(ForceKind::Naval), start = places.Start;
        const TPoint place =
            GetPointOnCourse(FindShipCourse({group.StartSubSpace, next}, {start.X + half.X, start.Y + half.Y},
                                            {target.X + half.X, target.Y + half.Y}),
                             progress);
        return {place.X - half.X, place.Y - half.Y};
    }
    return {places.Start.X + Round((target.X - places.Start.X) * progress),
            places.Start.Y + Round((target.Y - places.Start.Y) * progress)};
}

} // namespace

bool IsRegionHidden(int regionUID) {
    const TFaction* player = GameSim->PlayerFaction;
    return player && !EditorMode && !GameSim->SeeAll &&
           (!player->IsRegionKnown(regionUID) || GameSim->IsRegionFogged(regionUID));
}

bool IsGroupShown(const TGroup& group) {
    const TFaction* player = GameSim->PlayerFaction;
    const int region = group.StartSubSpace;
    const bool isForeign = player && group.FactionUID != player->UID && !EditorMode && !GameSim->SeeAll;
    // First what most groups of a large world fail.
    if (isForeign && IsRegionHidden(region)) return false;
    const TFaction* owner = group.GetFaction();
    if (group.IsEmpty() || !owner || group.StartGameSpace != MainMapUID) return false;
    return !isForeign || KnowsOfForce(*player, group);
}

bool IsGroupHiddenByMapFilter(const TGroup& group) {
    const TFaction *player = GameSim->PlayerFaction, *owner = group.GetFaction();
    const bool isEnemy = player && owner && player->IsEnemyOf(*owner);
    switch (Screen.Map.Filter) {
    case Filter::Immobile: return group.AllUnitsFixedOrMarked();
    case Filter::Enemies: return isEnemy;
    case Filter::Friends: return !isEnemy && group.IsLand();
    case Filter::All: return true;
    default: return false;
    }
}

bool IsGroupInside(const TGroup& group) {
    if (group.IsNaval()) return group.IsInHarbor() && GameSim->Regions->GetHarborStructure(group.StartSubSpace);
    return group.IsSheltered() && GameSim->Regions->HasStructures(group.StartSubSpace);
}

bool IsTouring() {
    return Screen.Map.RandomJumps > 0;
}

bool IsRegionExplored(int region) {
    return IsTouring() || sysIsPrototype || !GameSim->PlayerFaction || GameSim->PlayerFaction->IsRegionKnown(region);
}

int GetIntelLevel(const TGroup& group) {
    const TFaction* player = GameSim->PlayerFaction;
    return player ? std::max(player->GetStackVisibility(group), 0) : StackVisibility::Full;
}

std::string GetKnownName(const TGroup& group) {
    const TFaction* owner = group.GetFaction();
    if (!owner || GetIntelLevel(group) > 0) return group.GetName();
    return group.IsNaval() ? owner->GetFleetName() : owner->GetForceName();
}

TGroup* GetCarriedGroup() {
    const TFaction* player = GameSim->PlayerFaction;
    return player ? player->GetGroupByUID(Screen.Drag.EltUID) : nullptr;
}

bool IsEnemyShown(const TGroup& group) {
    return group.GetFaction()->IsEnemyOf(GameSim->PlayerFaction) && IsGroupShown(group);
}

bool IsMarching(const TGroup& group) {
    return IsHosting() && GameSim->Host->Day > 0 && group.IsMoving() && group.Path.Count() > 1 &&
           group.TargetGroupUID == NoUID;
}

bool IsOneSpot(TPoint a, TPoint b, int reach) {
    return std::abs(a.X - b.X) <= reach && std::abs(a.Y - b.Y) <= reach;
}

TGroupPlaces GetGroupPlaces(const TGroup& group) {
    const int region = group.StartSubSpace;
    TGroupPlaces places{PlaceIn(group, region, {group.StartX, group.StartY}),
                        PlaceIn(group, group.EndSubSpace, {group.EndX, group.EndY})};
    if (group.IsLand() && IsGroupInside(group))
        places.Start = CentredOn(GameSim->GetCoo(group.GetFaction(), region, Indicator::Cityscape), ForceKind::Land);
    if (IsMarching(group)) places.Start = PlaceOnTheMarch(group, places);
    return places;
}

bool AreTownsShown() {
    const int lowestZooms[] = {0, 30, inoCSE_ZoomNoShow, 41}; // by inoStructureExportStyle
    static_assert(std::size(lowestZooms) == TownLooks);
    return IsIndexOf(inoStructureExportStyle, lowestZooms) && RenderInfos.Zoom >= lowestZooms[inoStructureExportStyle];
}

TListGroups ListNeighbours(const TGroup& group) {
    constexpr int covered = 20; // of a counter: what is left of it looks like a part of the other
    const bool isInside = IsGroupInside(group);
    TListGroups neighbours = GameSim->Regions->GetItem(group.StartSubSpace).Groups;
    std::erase_if(neighbours, [&](const TGroup* other) {
        return other == &group || other->IsEmpty() || other->FactionUID != group.FactionUID ||
               other->IsNaval() != group.IsNaval() || IsGroupInside(*other) != isInside ||
               (!isInside && !IsOneSpot(GetGroupPlaces(group).Start, GetGroupPlaces(*other).Start, covered));
    });
    return neighbours;
}

TGroup* FindFirstToLeave(TGroup& inside) {
    const auto mayLeave = [](const TGroup* group) { return !group->HasFixedUnit(0); };
    TGroup* other = mayLeave(&inside) ? nullptr : FirstWhere(ListNeighbours(inside), mayLeave);
    return other ? other : &inside;
}
