// Looking along the way of a force for what the player should know before it sets out.
#include "commands/UMarchWarnings.h"

#include "commands/UMapForces.h"
#include "commands/UMarchRefusals.h"
#include "commands/USpecialOrders.h"
#include "factions/diplomacy/UFreedLand.h"
#include "factions/diplomacy/UTribes.h"
#include "factions/messages/UJoinedNews.h"
#include "forces/UDelays.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/UDates.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UPathFinder.h"

namespace {

/// Whoever marches longer is told what it costs him.
constexpr int DaysWithoutFatigue = 20;

/// In percent of the power of troops. What costs less is not told.
constexpr int NotableLoss = 10;

/// In days. Whoever could save as much is told so.
constexpr int NotableGain = 5;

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
                               {partner->GetStartRegionName(), (boards ? *partner : troops).GetName()});
    return "";
}

/// Who may attack it before it has to attack anybody itself.
std::string GetEnemiesOnWayText(const TGroup& group) {
    if (group.Posture == Posture::Offensive || group.IsLeadersOnly()) return "";
    for (int stop = 1; stop < group.Path.Count(); ++stop) {
        const int from = group.Path[stop - 1], region = group.Path[stop];
        if (!GetForcedAttackText(group, from, region).empty()) break;
        if (const std::string text = GetEnemiesText(region); !text.empty()) return text;
    }
    return "";
}

/// Of an enemy fort whose guns reach the ships on their way. Empty when they pass none.
std::string GetFortsOnWayText(const TGroup& fleet) {
    for (int stop = 1; stop < fleet.Path.Count(); ++stop) {
        const int from = fleet.Path[stop - 1], to = fleet.Path[stop];
        if (const TStructure* fort = FindFortOnStrait(*fleet.GetFaction(), from, to))
            return FormatLocal(GetLocalString("strPassesGuns"),
                               {fort->Name, RegionDefs.Get(from)->Name, RegionDefs.Get(to)->Name});
    }
    return "";
}

/// Of a canal on their way that an army may close to them. Empty when they pass none.
std::string GetCanalOnWayText(const TGroup& fleet) {
    for (int stop = 1; stop + 1 < fleet.Path.Count(); ++stop) {
        const int region = fleet.Path[stop];
        if (MayArmiesCloseCanal(*fleet.GetFaction(), region))
            return FormatLocal(GetLocalString("strPassesCanal"), {RegionDefs.Get(region)->Name});
    }
    return "";
}

/// The land forces it to attack, and lets go who is passive.
bool IsSparedWhenPassive(const TGroup& group) {
    return group.Posture == Posture::Defensive &&
           FindReasonToAttack(group, GetContestedWayIn(group), *group.pStartRegion()) == ReasonToAttack::Foothold;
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

/// In days. Impassable also where the enemy's ships close a strait.
int GetStepCost(const TGroup& group, int from, int to) {
    return group.GetFaction()->IsLinkCut(from, to) ? Impassable : group.GetMoveCost(from, to, WithCrossing::Yes);
}

/// The way by land through the fewest regions, be it closed or not; of several the quickest. Empty without one.
TIntList FindDirectWay(const TGroup& group, int to) {
    constexpr int perRegion = 100 * Impassable;
    TPathFinder map(0, std::numeric_limits<int>::max(), UseHeuristic::No);
    for (const TRegionDef* region : RegionDefs) map.Add(region->UID, region->Name, region->XC, region->YC);
    for (const TRegionDef* region : RegionDefs)
        for (const int next : RegionDefs.GetAdjLandRegionsList(region->UID))
            map.FindNode(region->UID)->AddNeighborByUID(next);
    map.OnGetNodeCost = [&group](const TPathNode& from, const TPathNode& next) {
        return perRegion + GetStepCost(group, from.UID, next.UID);
    };
    TIntList way;
    return map.Find(group.StartSubSpace, to, way) ? way : TIntList();
}

/// Empty when the whole way is open.
std::string TellWhatCloses(const TGroup& group, const TIntList& way) {
    for (int stop = 1; stop < way.Count(); ++stop) {
        const int from = way[stop - 1], next = way[stop];
        if (GetStepCost(group, from, next) < Impassable) continue;
        const std::string &name = RegionDefs.Get(next)->Name, &before = RegionDefs.Get(from)->Name;
        return group.GetFaction()->IsLinkCut(from, next)
                   ? FormatLocal(GetLocalString("strStraitClosed"), {name})
                   : FormatLocal(GetLocalString("strDirectWayClosed"), {before, name, GetBarText(group, next)});
    }
    return "";
}

/// Empty when it goes that way already.
TIntList FindShorterWay(const TGroup& group) {
    const bool isByLand = std::ranges::all_of(group.Path, [](int region) { return RegionDefs.IsLandRegion(region); });
    const TIntList direct = isByLand ? FindDirectWay(group, group.EndSubSpace) : TIntList();
    return direct.Count() < group.Path.Count() ? direct : TIntList();
}

/// Why a march goes round. Empty when it does not.
std::string GetDetourText(const TGroup& group, int days) {
    const TIntList direct = FindShorterWay(group);
    if (direct.empty()) return "";
    if (const std::string closed = TellWhatCloses(group, direct); !closed.empty()) return closed;
    const int directDays = days + group.GetPathCost(TGroup::WholePath, &direct) - group.GetPathCost();
    if (directDays > days) return FormatLocal(GetLocalString("strDirectWaySlower"), {directDays});
    // It has been sent elsewhere before, and goes there first.
    return directDays + NotableGain <= days ? FormatLocal(GetLocalString("strDirectWayQuicker"), {directDays}) : "";
}

/// Of patrols that may keep it where it is. Empty when they can't.
std::string GetPatrolsText(const TGroup& group) {
    const int next = group.Path[1], lack = GetUnmetControlNeed(group, next);
    return lack > 0
               ? FormatLocal(GetLocalString("strPatrolsMayHoldUs"), {group.GetName(), lack, RegionDefs.Get(next)->Name})
               : "";
}

/// Of the power that a march costs. Empty when that is not notable, or a rest soon restores it.
std::string GetLossOnMarchText(const TGroup& group, int days) {
    const bool fights = HasEnemiesInTheOpen(group.EndSubSpace);
    if (!fights && days <= DaysWithoutFatigue) return "";
    const int loss = ForecastLossOnMarch(group, fights ? AfterMarch::Fights : AfterMarch::Rests);
    if (loss < NotableLoss) return "";
    return fights ? FormatLocal(GetLocalString("strMarchIntoBattle"), {days, loss})
                  : FormatLocal(GetLocalString(days > DaysPerTurn ? "strLongerMarch" : "strLongMarch"),
                                {days, group.GetName(), loss});
}

/// Of a town whose last defenders leave it to enemies who stand beside it.
std::string GetTownLeftOpenText(const TGroup& group) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TRegionCmn& region = regions.GetItem(group.StartSubSpace);
    const TStructure* town =
        regions.GetCityOwner(region.UID) == group.GetFaction() ? regions.GetCityStructure(region.UID) : nullptr;
    if (!town || group.CountLineUnits() == 0 || !HasEnemiesInTheOpen(region.UID)) return "";
    const bool isHeld = AnyWhere(region.Groups, [&](const TGroup* other) {
        return other != &group && other->FactionUID == group.FactionUID && other->IsLand() && !other->IsMoving() &&
               other->CountLineUnits() > 0;
    });
    return isHeld ? "" : FormatLocal(GetLocalString("strLeavesTownOpen"), {town->Name});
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

std::string GetClosedWayText(const TGroup& group, int region) {
    return TellWhatCloses(group, FindDirectWay(group, region));
}

std::string GetEnemiesText(int region) {
    return RegionDefs.IsLandRegion(region) && HasEnemiesInTheOpen(region)
               ? FormatLocal(GetLocalString("strEnemiesStandThere"), {RegionDefs.Get(region)->Name})
               : "";
}

std::string GetForcedAttackOnWayText(const TGroup& group) {
    for (int stop = 1; group.IsLand() && stop < group.Path.Count(); ++stop)
        if (const std::string text = GetForcedAttackText(group, group.Path[stop - 1], group.Path[stop]); !text.empty())
            return text;
    return "";
}

std::string GetFightOnLeavingText(const TGroup& group) {
    if (!group.IsLand() || !group.IsMoving() || !FightsBeforeItLeaves(group)) return "";
    if (const std::string end = GetEndOfShippingText(group); !end.empty()) return end;
    const std::string text =
        FormatLocal(GetLocalString("strFightsBeforeItLeaves"), {group.GetName(), group.GetStartRegionName()});
    return IsSparedWhenPassive(group) ? Concat(text, " ", GetLocalString("strPassiveNeedNotFight")) : text;
}

TListGroups ListOnlookers(const TGroup& group, int region) {
    const bool attacks = group.IsLand() && group.Posture == Posture::Offensive && group.CountLineUnits() > 0;
    if (!attacks || !RegionDefs.IsLandRegion(region) || !HasEnemiesInTheOpen(region)) return {};
    TListGroups onlookers = GameSim->Regions->GetItem(region).Groups;
    std::erase_if(onlookers, [&](const TGroup* other) {
        return other == &group || other->FactionUID != group.FactionUID || !other->IsLand() || other->IsSheltered() ||
               other->IsMoving() || other->Posture == Posture::Offensive || other->CountLineUnits() == 0;
    });
    return onlookers;
}

std::string GetOnlookersText(const TGroup& group) {
    if (!GetHiddenEnemyText(group, group.EndSubSpace).empty()) return ""; // it will attack nobody
    TIntList way{group.StartSubSpace};
    if (group.IsMoving()) std::ranges::copy(group.Path, std::back_inserter(way));
    for (const int region : way) {
        Lines names;
        for (const TGroup* onlooker : ListOnlookers(group, region)) names.push_back(onlooker->GetName());
        if (!names.empty())
            return FormatLocal(GetLocalString("strAttacksWithoutThese"),
                               {group.GetName(), RegionDefs.Get(region)->Name, NameForces(names)});
    }
    return "";
}

/// An enemy's land looks empty where our scouts would miss even an army.
std::string GetUnseenLandText(const TFaction& faction, int region) {
    constexpr int HidingOfAnArmy = 2;
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    const bool isUnseen = owner && faction.IsAtWarWith(*owner) && !HasEnemiesInTheOpen(region) &&
                          GameSim->Regions->GetNeighbourhoodValue(region, faction, ForceKind::Land) < HidingOfAnArmy;
    return isUnseen ? FormatLocal(GetLocalString("strNobodySeesThere"), {RegionDefs.Get(region)->Name}) : "";
}

Lines ListWarningsOfVoyage(const TGroup& fleet) {
    if (!fleet.IsNaval() || !fleet.IsMoving()) return {};
    const int shore = fleet.GetLandingShore();
    Lines warnings{fleet.MayIntercept() ? FormatLocal(GetLocalString("strStillIntercepts"), {fleet.GetName()}) : "",
                   GetFortsOnWayText(fleet), GetCanalOnWayText(fleet),
                   shore == NoUID ? "" : GetUnseenLandText(*fleet.GetFaction(), shore)};
    std::erase(warnings, "");
    return warnings;
}

Lines ListWarningsOfMarch(TGroup& group) {
    Lines warnings = ListWarningsOfVoyage(group);
    warnings.push_back(GetTiredAtSeaText(group));
    if (group.IsLand() && group.IsMoving() && group.Path.Count() > 1) {
        const std::string endOfShipping = GetEndOfShippingText(group);
        const int days = GetDaysLeft(group);
        warnings.insert(warnings.end(),
                        {GetPatrolsText(group), endOfShipping.empty() ? GetFightOnLeavingText(group) : endOfShipping,
                         GetEnemiesOnWayText(group), GetUnseenLandText(*group.GetFaction(), group.EndSubSpace),
                         GetForcedAttackOnWayText(group), GetOnlookersText(group), GetTownLeftOpenText(group),
                         GetHiddenEnemyText(group, group.EndSubSpace), GetBoatsWarning(group),
                         GetLossOnMarchText(group, days), days > DaysWithoutFatigue ? GetDetourText(group, days) : "",
                         WithStayWarning("", group.EndSubSpace)});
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
