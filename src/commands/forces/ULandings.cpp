// How a fleet puts its troops ashore: from which waters, and what awaits them there.
#include "commands/forces/ULandings.h"

#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/forces/UMarchWarnings.h"
#include "factions/UFaction.h"
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/lists/UListQueries.h"
#include "game/UCounterSize.h"
#include "game/UGameSim.h"
#include "world/map/UShipCourses.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <array>
#include <cmath>

namespace {

/// No corner of a fleet's counter lies on land that has its middle there.
bool HasRoomForCounter(TPoint middle, int waters) {
    const TSize counter = GetCounterSize(ForceKind::Naval);
    const auto [left, top] = CentredOn(middle, ForceKind::Naval);
    const int right = left + counter.Width, bottom = top + counter.Height;
    const std::array corners{TPoint{left, top}, TPoint{right, top}, TPoint{left, bottom}, TPoint{right, bottom}};
    return RegionDefs.FindRegionAt(middle.X, middle.Y) == waters && std::ranges::all_of(corners, [](TPoint corner) {
               return RegionDefs.IsWaterRegion(RegionDefs.FindRegionAt(corner.X, corner.Y));
           });
}

/// Its way leads to where it puts the troops ashore, and not to another end of those waters.
void LieOff(TGroup& fleet, int shore) {
    fleet.ResetEndPosition();
    const TPoint inland = GameSim->GetCoo(fleet.GetFaction(), shore, Indicator::Waypoint);
    const std::optional<TPoint> nearest = FindPassage(fleet.EndSubSpace, inland, inland);
    if (!nearest) return;
    const TSize counter = GetCounterSize(ForceKind::Naval);
    // The counter and its days leave the beach in sight where there is room.
    const double distance = std::hypot(nearest->X - inland.X, nearest->Y - inland.Y);
    const double further = distance > 0 ? 1 + counter.Height / distance : 1;
    const TPoint clear{inland.X + Round((nearest->X - inland.X) * further),
                       inland.Y + Round((nearest->Y - inland.Y) * further)};
    const TPoint place = CentredOn(HasRoomForCounter(clear, fleet.EndSubSpace) ? clear : *nearest, ForceKind::Naval);
    fleet.SetEndX(place.X);
    fleet.SetEndY(place.Y);
}

/// The water from which the fleet can put troops ashore, and which it reaches first. NoUID without one.
int FindLandingWater(const TGroup& fleet, int shore) {
    int nearest = NoUID, fewestDays = Impassable;
    for (const int water : RegionDefs.GetAdjWaterRegionsList(shore)) {
        const std::optional<TIntList> way = CanEnter(fleet, water) ? FindOrderedWay(fleet, water) : std::nullopt;
        if (!way) continue;
        const int days = fleet.GetPathCost(TGroup::WholePath, &*way);
        if (days < fewestDays) nearest = water;
        fewestDays = std::min(fewestDays, days);
    }
    return nearest;
}

/// An enemy's canal is open only while our army stands there, so it is a way and no harbour.
bool CanLieThere(const TGroup& fleet, int region) {
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    return CanEnter(fleet, region) && !(owner && fleet.GetFaction()->IsEnemyOf(*owner));
}

} // namespace

std::optional<TLanding> DecideLanding(const TGroup& fleet, int shore, const TGroup* army) {
    const int from = fleet.StartSubSpace;
    if (!fleet.IsNaval() || !RegionDefs.IsLandRegion(shore) || shore == from) return {};
    const bool isAtSea = !RegionDefs.IsLandRegion(from);
    const bool isBeside = isAtSea && Contains(RegionDefs.GetAdjLandRegionsList(from), shore);
    const bool follows = isBeside && army && army->IsMoving();
    TLanding landing{ListPassengers(fleet)};
    if (landing.Troops.empty() || (CanLieThere(fleet, shore) && !follows)) return {};
    if (isBeside) return landing;
    if (AllWhere(landing.Troops, [shore](const TUnit* unit) { return unit->CanEnterRegion(shore); })) {
        landing.Water = FindLandingWater(fleet, shore);
        if (landing.Water == NoUID) landing.Refusal = GetIceText(from, shore);
    }
    const bool isDecided = landing.Water != NoUID || !landing.Refusal.empty();
    return isDecided || isAtSea ? std::optional(landing) : std::nullopt;
}

std::string LandFromAfar(TGroup& fleet, int shore, const std::vector<TUnit*>& troops) {
    LieOff(fleet, shore);
    fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
    fleet.StratRedeployTarget = shore;
    const TFaction &faction = *fleet.GetFaction(), *owner = GameSim->Regions->GetOwner(shore);
    const bool fights = owner && faction.IsAtWarWith(*owner) && HaveToFightAshore(troops, faction.Regions->At(shore));
    const std::string landing =
        FormatLocal(GetLocalString(fights ? "strSailsToFight" : "strSailsToLand"),
                    {fleet.GetName(), RegionDefs.Get(fleet.EndSubSpace)->Name, RegionDefs.Get(shore)->Name});
    const std::string days = TellJourney(GetDaysLeft(fleet) + TGroup::GetUnloadingDays(), GetLongestDelay(fleet));
    const std::string text =
        JoinSentences({landing, FormatLocal(GetLocalString("strAshoreIn"), {days}), GetFortsOnWayText(fleet)});
    return WithStayWarning(text, shore);
}

std::string TellSiege(int region) {
    return FormatLocal(GetLocalString("strIntoSiege"), {GameSim->Regions->GetMainStructure(region)->Name});
}

std::string GetLandingInPortText(const TGroup& fleet) {
    const TRegionCmns& regions = *GameSim->Regions;
    const int port = fleet.EndSubSpace;
    const bool landsThere = fleet.IsNaval() && fleet.IsMoving() && RegionDefs.IsLandRegion(port) &&
                            !ListPassengers(fleet).empty() && regions.GetDockableHarbor(*fleet.GetFaction(), port);
    if (!landsThere) return "";
    const std::string text =
        FormatLocal(GetLocalString("strWillLandInPort"), {fleet.GetName(), RegionDefs.Get(port)->Name});
    return regions.GetSiegeState(port) == SiegeState::None ? text : Concat(text, " ", TellSiege(port));
}
