// A group's march, day by day, and how far its units have come toward the next region.
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup_Common.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UTrigo.h"
#include "game/UGameSim.h"

namespace {

/// Changes of cohesion.
constexpr int OnBoarding = -5, OnUnloading = -10, OnRiverLanding = -20, OnRiverDeparture = -10;

void Complain(const TGroup& group, const char* operation, const char* text, LogLevel level = Error) {
    LogMsg({operation, "Group (UID, Name):", group.UID, group.GetName(), text}, level);
}

/// Whom the front keeps here: the group itself, or another without whom it does not go on.
const TGroup* FindHeldByFront(const TGroup& group, int nextUID) {
    if (IsHeldByFront(group, nextUID)) return &group;
    if (group.GetDisengageState() == DisengageState::Retreated) return nullptr;
    const TListGroups partners = ListPartners(group);
    const auto held =
        std::ranges::find_if(partners, [&](const TGroup* other) { return IsHeldByFront(*other, nextUID); });
    return held == partners.end() ? nullptr : *held;
}

void HaltBeforeFront(TGroup& group, const TGroup& held) {
    TGameEvents& events = *OwnerOf(group).Events;
    if (&held == &group)
        events.MakeGroupBlockByFrontEvent(group.GetName(), group.StartSubSpace);
    else
        events.AddMessage(News::HaltsInStep, group.StartSubSpace,
                          {group.GetName(), group.GetStartRegionName(), held.GetName()});
    group.SetSpecOrder(SpecialOrder::Delayed, false); // it waits for nobody any more
    group.CancelMove();
}

/// With all who march in step, or else the next of them would find nobody held.
void GiveUpBeforeFront(TGroup& group, int nextUID) {
    TListGroups army = ListPartners(group);
    army.push_back(&group);
    std::vector<std::pair<TGroup*, const TGroup*>> halts;
    for (TGroup* each : army)
        if (const TGroup* held = FindHeldByFront(*each, nextUID)) halts.emplace_back(each, held);
    for (const auto& [each, held] : halts)
        if (each->IsMoving()) HaltBeforeFront(*each, *held);
}

/// When it may not, it is told so or loses its order.
bool MayMarchOn(TGroup& group, int nextUID, int day) {
    TFaction& faction = OwnerOf(group);
    if (!faction.LinkExists(group.StartSubSpace, nextUID)) {
        faction.Events->MakeLinkInterdictedEvent(group.GetName(), nextUID);
        group.CancelMove();
        return false;
    }
    if (!group.CanAllUnitsMove(nextUID, WithPartner::Yes)) {
        TellOfClosedWay(group, nextUID);
        group.CancelMove();
        return false;
    }
    if (FindHeldByFront(group, nextUID)) {
        if (day > 1) GiveUpBeforeFront(group, nextUID); // on the first day it waits for another chance
        return false;
    }
    return true;
}

void Tire(TGroup& group, int cohesionChange) {
    if (rulCohesion) group.AddCohesion(cohesionChange);
}

/// The group is left empty, for the host to remove.
void Board(TGroup& group, TGroup& carrier) {
    group.ClearBothLinking(MergeLinked::No);
    group.Path.clear(); // it has arrived; by itself it could not have come here
    carrier.AddGroup(group, FreeEmpty::No);
    for (TUnit* unit : carrier.Units) {
        unit->StartSubSpace = carrier.StartSubSpace;
        unit->DaysSpent = 0;
    }
    Display().ClearSelection();
    Tire(carrier, OnBoarding);
}

/// Getting on or off river boats is tiring on a bank that is not secured.
void PassRiverBank(TGroup& group, int nextUID) {
    const bool fromLand = RegionDefs.IsLandRegion(group.StartSubSpace);
    if (fromLand == RegionDefs.IsLandRegion(nextUID)) return;
    if (ViewOf(group, fromLand ? group.StartSubSpace : nextUID).GetOwnerControl() < ctlNoBeachHead)
        Tire(group, fromLand ? OnRiverDeparture : OnRiverLanding);
}

void FinishLeg(TGroup& group, int nextUID) {
    group.ResetUnitsMoveProgress();
    const LinkStatus link = group.GetLinkStatus();
    if (link == LinkStatus::BeingLoaded && nextUID == group.EndSubSpace) {
        Board(group, *group.GetLinkingGroup());
    } else if (link == LinkStatus::ToBeUnloaded) {
        group.ClearBothLinking(MergeLinked::No);
        Tire(group, OnUnloading);
    } else if (group.HasSpecOrder(SpecialOrder::RiverTransport)) {
        PassRiverBank(group, nextUID);
    }
}

/// Progress toward one other region is remembered, in case it turns back.
void HeadFor(TMarch& march, int nextUID, int cost, int addedDays) {
    if (march.NextSubSpace == nextUID) {
        march.DaysSpent = std::min(march.DaysSpent + addedDays, cost);
    } else if (march.PrevNextSubSpace == nextUID) {
        march.DaysSpent = march.PrevDaysSpent;
    } else {
        if (march.DaysSpent > 0) {
            march.PrevNextSubSpace = march.NextSubSpace;
            march.PrevDaysSpent = march.DaysSpent;
        }
        march.DaysSpent = addedDays;
    }
    march.NextSubSpace = nextUID;
}

/// The days that each of its units needs to get there.
std::vector<int> ListMoveCosts(const TGroup& group, int nextUID) {
    std::vector<int> costs;
    for (const TUnit* unit : group.Units) costs.push_back(unit->GetMoveCost(group.StartSubSpace, nextUID));
    return costs;
}

std::vector<TMarch> ListMarches(const TGroup& group) {
    std::vector<TMarch> marches;
    for (const TUnit* unit : group.Units) marches.push_back(unit->GetMarch());
    return marches;
}

/// The days that they have marched, and some more. Nobody gets ahead of the slowest.
void KeepStep(std::vector<TMarch>& marches, int nextUID, const std::vector<int>& costs, int addedDays) {
    // The share of the leg that the slowest unit has covered. As a fraction, so that rounding up is exact.
    std::int64_t covered = 100, whole = 1;
    bool measuring = true;
    for (int index = 0; index < CountOf(marches); ++index) {
        TMarch& march = marches[index];
        const int cost = costs[index];
        HeadFor(march, nextUID, cost, addedDays);
        measuring &= cost != 0;
        if (measuring && march.DaysSpent * whole < covered * cost) {
            covered = march.DaysSpent;
            whole = cost;
        }
    }
    for (int index = 0; index < CountOf(marches); ++index) {
        int& days = marches[index].DaysSpent;
        days = std::min(days, ClampToInt((costs[index] * covered + whole - 1) / whole));
    }
}

int ForecastNextLeg(const TGroup& group, int nextUID) {
    const std::vector<int> costs = ListMoveCosts(group, nextUID);
    if (Contains(costs, Impassable)) return Impassable;
    std::vector<TMarch> marches = ListMarches(group);
    const auto isThere = [&] {
        return std::ranges::equal(marches, costs, std::ranges::greater_equal(), &TMarch::DaysSpent);
    };
    int days = 0;
    do KeepStep(marches, nextUID, costs, 1);
    while (++days < Impassable && !isThere());
    return days;
}

/// Nothing when no border and no enemy closes the land to it. A harbour that is closed to ships is told of otherwise.
const TNewsKind* FindWhatCloses(const TGroup& group, int regionUID) {
    if (regionUID == NoUID || !RegionDefs.IsLandRegion(regionUID)) return nullptr;
    const auto isClosedBy = [&](Barrier barrier) {
        return AnyWhere(group.Units, [&](const TUnit& unit) { return unit.FindBarrier(regionUID) == barrier; });
    };
    if (isClosedBy(Barrier::Enemy)) return &News::CanalBarred;
    return group.IsLand() && isClosedBy(Barrier::Border) ? &News::NoPassageAhead : nullptr;
}

} // namespace

bool IsHeldByFront(const TGroup& group, int nextUID) {
    if (group.GetDisengageState() == DisengageState::Retreated || group.HasOpMobility(nextUID)) return false;
    const TFaction* master = GameSim->Regions->GetDominantHostileFaction(group.StartSubSpace);
    return master && group.IsSeenBy(*master);
}

bool TGroup::MoveTowardDestination(int day) {
    if (!IsMoving()) return false;
    const int nextUID = GetNextSubSpaceUID();
    if (Killed || nextUID == StartSubSpace) return false;
    if (!OwnerOf(*this).Regions->Fetch(nextUID)) {
        Complain(*this, "TGroup.MoveTowardDestination", "Unable to locate next region");
        return false;
    }
    if (IsCarrierWithMovableCargo() || IsCarrierWithStuckCargo() || !MayMarchOn(*this, nextUID, day)) return false;

    GetMaxDaysSpent(nextUID, AddDay::Yes);
    const bool arrives =
        AllWhere(Units, [&](const TUnit& unit) { return unit.DaysSpent >= unit.GetMoveCost(StartSubSpace, nextUID); });
    MarkUnitsReserved();
    Entrenchment = 0;
    ApplyMoveAttrition();
    if (arrives) FinishLeg(*this, nextUID);
    return arrives;
}

void TellOfClosedWay(const TGroup& group, int closedUID) {
    const TFaction& faction = OwnerOf(group);
    const auto tell = [&](const TNewsKind& news, const std::string& place) {
        faction.Events->AddMessage(news, group.StartSubSpace, {group.GetName(), group.GetStartRegionName(), place});
    };
    if (group.RetreatRegion == group.EndSubSpace) // which nobody has ordered
        return tell(News::RetreatClosed, group.GetEndRegionName());
    if (const TNewsKind* reason = FindWhatCloses(group, closedUID))
        return tell(*reason, RegionDefs.Get(closedUID)->Name);
    const bool lostHarbour = group.HasLandAndNavalUnits() && RegionDefs.IsLandRegion(group.EndSubSpace) &&
                             !GameSim->Regions->GetDockableHarbor(faction, group.EndSubSpace);
    tell(lostHarbour ? News::HarbourLost : News::WayClosed, group.GetEndRegionName());
}

// --- The progress of its units

void TGroup::GetMaxDaysSpent(int nextUID, AddDay addDay) {
    const std::vector<int> costs = ListMoveCosts(*this, nextUID);
    if (const auto free = std::ranges::find(costs, 0); free != costs.end())
        LogMsg({"TGroup.GetMaxDaysSpent", "Group (UID, Name):", UID, GetName(), "has a unit with a 0 move cost",
                Units[static_cast<int>(free - costs.begin())]->GetDisplayName()},
               Error);
    std::vector<TMarch> marches = ListMarches(*this);
    KeepStep(marches, nextUID, costs, addDay == AddDay::Yes ? 1 : 0);
    for (int index = 0; index < Count(); ++index) Units[index]->SetMarch(marches[index]);
}

std::vector<int> ForecastStops(const TGroup& group, const TIntList& way) {
    std::vector<int> days(way.Count()); // none to where it stands
    if (days.size() < 2) return days;
    const int wait = ForecastNextLeg(group, way[1]) - group.GetPathCost(1, &way);
    for (int leg = 1; leg < way.Count(); ++leg) days[leg] = wait + group.GetPathCost(leg, &way);
    return days;
}

int TGroup::GetMaxUnitDaysSpent() const {
    return MaxOver(Units, [](const TUnit& unit) { return unit.DaysSpent; });
}

void TGroup::SetUnitsMoveProgress(int regionUID, int days) {
    if (!IsMoving()) return;
    for (TUnit* unit : Units) {
        unit->DaysSpent = days + (unit->NextSubSpace == regionUID ? unit->DaysSpent : 0);
        unit->NextSubSpace = regionUID;
    }
}

void TGroup::ResetUnitsMoveProgress() {
    for (TUnit* unit : Units) unit->ResetMoveProgress();
}

void TGroup::SaveUnitsMoveProgress() {
    for (TUnit* unit : Units) unit->SaveMoveProgress();
}

void TGroup::RestoreUnitsMoveProgress() {
    for (TUnit* unit : Units) unit->RestoreMoveProgress();
}

// --- Its counter on the way

double TGroup::GetMoveProgress() {
    if (!IsMoving()) return 0;
    const int cost = GetMoveCost(StartGameSpace, StartSubSpace, GetNextSubSpaceUID());
    return double(GetMaxUnitDaysSpent()) / std::max(1, cost);
}

TCounterPos TGroup::GetMovingPos(int nextUID) {
    TCounterPos place{StartX, StartY};
    if (!IsMoving()) return place;
    constexpr const char* Operation = "TGroup.GetMovingPos";
    if (!TurnIsBeingHosted()) Complain(*this, Operation, "Invalid call, no hosting is being done.", Warning);
    if (StartGameSpace != MainMapUID) Complain(*this, Operation, "Start position is not the map");
    if (EndGameSpace != MainMapUID) Complain(*this, Operation, "Destination is not the map");
    try {
        const TPoint target =
            nextUID == EndSubSpace ? TPoint{EndX, EndY} : GameSim->GetCoo(GetFaction(), nextUID, GetKind());
        const double progress = GetMoveProgress();
        place = {StartX - Round((StartX - target.X) * progress), StartY - Round((StartY - target.Y) * progress)};
        CounterParam = Round(BearingReverse(StartX, StartY, place.X, place.Y));
    } catch (const std::exception& failure) {
        if (FullDebug)
            LogMsg({"TGroup.GetMovingPos (FullDebug)", "Exception caught", UID, GetName(), failure.what()}, Error);
    }
    return place;
}
