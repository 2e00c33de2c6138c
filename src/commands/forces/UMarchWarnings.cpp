// Looking along the way of a force for what the player should know before it sets out.
#include "commands/forces/UMarchWarnings.h"

#include "commands/UMapForces.h"
#include "commands/forces/USpecialOrders.h"
#include "factions/diplomacy/UFreedLand.h"
#include "factions/diplomacy/UTribes.h"
#include "forces/UDelays.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "forces/marching/UShoreGuns.h"
#include "foundation/UDates.h"
#include "foundation/lists/UListQueries.h"

namespace {

/// In percent of the power of troops. What costs less is not told.
constexpr int NotableLoss = 10;

/// Troops on land and ships at sea, as far as the player sees them.
bool HasEnemiesInTheOpen(int region) {
    const bool onLand = RegionDefs.IsLandRegion(region);
    return AnyWhere(GameSim->Regions->GetItem(region).Groups, [onLand](const TGroup* other) {
        return (onLand ? other->IsLand() : other->IsNaval()) && !other->IsSheltered() && IsEnemyShown(*other);
    });
}

/// Of enemies beside troops that board or land, or beside their fleet: a battle parts the two. Empty without any.
std::string GetEndOfShippingText(const TGroup& troops) {
    const bool boards = troops.IsBeingLoaded();
    if (!troops.IsLand() || (!boards && !troops.IsToBeUnloaded())) return "";
    const TGroup* fleet = troops.GetLinkingGroup();
    for (const TGroup* partner : {&troops, fleet})
        if (partner && !partner->HasSpecOrder(SpecialOrder::EvadeCombat) && HasEnemiesInTheOpen(partner->StartSubSpace))
            return FormatLocal(GetLocalString(boards ? "strBattleStopsBoarding" : "strBattleStopsLanding"),
                               {partner->GetStartRegionName(), troops.GetName()});
    return "";
}

/// On the march nobody storms the walls, unless he is to go all out. An attack on purpose needs scouts who find the
/// enemy, and one that the land forces on us only somebody to fight.
bool FightsBeforeItLeaves(const TGroup& group) {
    const bool attacks = group.Posture == Posture::Offensive;
    if (attacks ? group.CountLineUnits() == 0 : GetForcedAttackText(group).empty()) return false;
    const bool storms = group.HasSpecOrder(SpecialOrder::Assault) && group.GetROE() == Engagement::AllOut;
    return AnyWhere(GameSim->Regions->GetItem(group.StartSubSpace).Groups, [&](const TGroup* other) {
        if (!other->IsLand() || !IsEnemyShown(*other)) return false;
        if (other->IsSheltered()) return storms;
        return !attacks || group.GetDetectLand() >= other->GetHideValue(other->GetWeather());
    });
}

/// Troops on ships that lie at sea tire there until the turn ends, most of all on the attack. Empty when they will
/// still be fit to fight.
std::string GetTiredAtSeaText(TGroup& group) {
    TGroup* fleet = group.IsNaval() ? &group : group.IsBeingLoaded() ? group.GetLinkingGroup() : nullptr;
    if (!fleet || !group.IsMoving()) return "";
    const int waters = fleet->IsMoving() ? fleet->EndSubSpace : fleet->StartSubSpace;
    const int days = DaysToEndOfTurn(std::max(GetDaysLeft(group), GetDaysLeft(*fleet)));
    const int loss = ForecastLossAboard(group, *fleet, waters, days);
    return loss < NotableLoss ? "" : FormatLocal(GetLocalString("strLongAtSea"), {days, group.GetName(), loss});
}

/// Of the power that a march costs. Empty when that is not notable, or a rest soon restores it.
std::string GetLossOnMarchText(TGroup& group) {
    constexpr int daysWithoutFatigue = 20;
    if (!HasEnemiesInTheOpen(group.EndSubSpace) && GetDaysLeft(group) <= daysWithoutFatigue) return "";
    const int loss = ForecastLossOnMarch(group);
    return loss < NotableLoss ? "" : FormatLocal(GetLocalString("strLongMarch"), {group.GetName(), loss});
}

/// To whom the host hands it back at the end of the turn.
const TFaction* FindOwnerToFree(const TFaction& player, const TRegionCmn& region) {
    const TFaction *owner = region.LegitOwner, *holder = region.Owner;
    const bool isTaken = owner && holder && owner != &player && owner != holder && player.IsAtWarWith(*holder);
    return isTaken && FreesLandFor(player, *owner) ? owner : nullptr;
}

} // namespace

int GetDaysLeft(TGroup& group) {
    if (!group.IsMoving()) return 0;
    group.CalcPathCosts();
    return GetDaysOnWay(group, group.Path.Count() - 1);
}

int GetMonthlyLossAboard(const TGroup& group, const TGroup& fleet) {
    const bool liesAtSea = fleet.IsNaval() && !fleet.IsInHarbor();
    const int loss = liesAtSea ? ForecastLossAboard(group, fleet, fleet.StartSubSpace, DaysPerTurn) : 0;
    return loss < NotableLoss ? 0 : loss;
}

std::string GetForcedAttackOnWayText(const TGroup& group) {
    for (int stop = 1; group.IsLand() && stop < group.Path.Count(); ++stop)
        if (const std::string text = GetForcedAttackText(group, group.Path[stop - 1], group.Path[stop]); !text.empty())
            return text;
    return "";
}

std::string GetFortsOnWayText(const TGroup& fleet) {
    for (int stop = 1; fleet.IsNaval() && stop < fleet.Path.Count(); ++stop) {
        const int from = fleet.Path[stop - 1], to = fleet.Path[stop];
        if (const TStructure* fort = FindFortOnStrait(*fleet.GetFaction(), from, to))
            return FormatLocal(GetLocalString("strPassesGuns"),
                               {fort->Name, RegionDefs.Get(from)->Name, RegionDefs.Get(to)->Name});
    }
    return "";
}

std::string GetFightOnLeavingText(const TGroup& group) {
    if (!group.IsLand() || !group.IsMoving() || !FightsBeforeItLeaves(group)) return "";
    const std::string end = GetEndOfShippingText(group);
    return !end.empty()
               ? end
               : FormatLocal(GetLocalString("strFightsBeforeItLeaves"), {group.GetName(), group.GetStartRegionName()});
}

Lines ListWarningsOfMarch(TGroup& group) {
    Lines warnings{GetFortsOnWayText(group), GetTiredAtSeaText(group)};
    if (group.IsLand() && group.IsMoving() && group.Path.Count() > 1) {
        const std::string endOfShipping = GetEndOfShippingText(group);
        warnings.insert(warnings.end(),
                        {endOfShipping.empty() ? GetFightOnLeavingText(group) : endOfShipping,
                         GetForcedAttackOnWayText(group), GetHiddenEnemyText(group, group.EndSubSpace),
                         GetBoatsWarning(group), GetLossOnMarchText(group), WithStayWarning("", group.EndSubSpace)});
    }
    std::erase(warnings, "");
    return warnings;
}

std::string WithStayWarning(std::string_view text, int region) {
    const TFaction& player = *GameSim->PlayerFaction;
    std::string warning;
    if (const TFaction* tribe = FindTribeToProvoke(player, region)) {
        warning = FormatLocal(GetLocalString("strTribeWillFight"),
                              {RegionDefs.Get(region)->Name, tribe->GetNameField4(), tribe->GetRelationship(player)});
    } else if (const TFaction* owner = player.FindOwnerToMakeRoomFor(region)) {
        warning = FormatLocal(GetLocalString("strMayNotStay"), {RegionDefs.Get(region)->Name, owner->GetName()});
    } else if (const TFaction* friendly = FindOwnerToFree(player, GameSim->Regions->GetItem(region))) {
        warning = FormatLocal(GetLocalString("strFreedForOwner"), {RegionDefs.Get(region)->Name, friendly->GetName()});
    }
    return Concat(text, text.empty() || warning.empty() ? "" : " ", warning);
}
