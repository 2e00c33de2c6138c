// What a group weighs and can carry, the link between a fleet and its cargo, and groups that march together.
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "foundation/UDates.h"
#include "game/UGameSim.h"

namespace {

constexpr int CannotBeCarried = std::numeric_limits<int>::max();
constexpr int LoadingDays = 5, UnloadingDays = 5;

template <class Weigh>
int SumWeights(const TGroup& group, int& cache, Weigh weigh) {
    if (cache != NotComputed) return cache;
    int sum = 0;
    for (const TUnit* unit : group.Units) {
        const int weight = AskItem(weigh, unit);
        if (weight == NotTransportable) return NotTransportable;
        sum += weight;
    }
    return cache = sum;
}

/// The weight of the unit's elements that cannot cross the terrain by themselves.
std::int64_t LoadOf(const TUnit& unit, int terrain, int weather) {
    return SumOver(unit.Elements, [&](const TSubUnit& element) -> std::int64_t {
        if (element.GetTerrainDayCost(terrain, weather) < Impassable) return 0;
        return element.GetWeight() == NotTransportable ? CannotBeCarried : element.GetWeight();
    });
}

bool Follows(const TGroup& follower, const TGroup& leader) {
    if (rulOpReserve == OpReserve::ByChainOfCommand && follower.GetGHQGroup() != &leader) return false;
    if (rulOpReserve == OpReserve::ByRank && follower.GetCommanderRank() >= leader.GetCommanderRank()) return false;
    return !follower.HasFixedUnit() && follower.LinkedGroupUID == NoUID; // who boards a fleet goes on with that
}

enum class NeedsOrder : bool { No, Yes };

/// On a road that both take.
bool KeepsStepWith(const TGroup& other, const TGroup& group, NeedsOrder byRank) {
    if (&other == &group || group.GetGHQGroup() == &other || other.GetGHQGroup() == &group) return true;
    const bool ordered = other.HasSpecOrder(SpecialOrder::SynchMove);
    if (ordered && group.SharesGHQWith(other)) return true;
    return rulOpReserve == OpReserve::ByRank && other.GetCommanderRank() >= 2 && (ordered || byRank == NeedsOrder::No);
}

bool MarchesWith(TGroup& other, const TGroup& group, int nextUID, NeedsOrder byRank) {
    return !other.Killed && other.IsMoving() && other.GetNextSubSpaceUID() == nextUID &&
           KeepsStepWith(other, group, byRank);
}

/// Whether its order to keep step counts for the others.
bool SetsPace(const TGroup& group) {
    return group.HasSpecOrder(SpecialOrder::SynchMove) && CanKeepStep(group);
}

bool KnowsWay(const TGroup& group) {
    return group.Path.Count() > 1 && group.Path.front() == group.StartSubSpace;
}

/// Each day the youngest force of a nation marches first.
bool MarchesBefore(const TGroup& group, const TGroup& other) {
    const TOwnedList<TGroup>& groups = OwnerOf(group).Groups;
    return groups.IndexOf(&group) > groups.IndexOf(&other);
}

/// A fleet does not sail before its troops are aboard, or ashore. It may leave on that very day.
int GetDaysOfLoading(const TGroup& group) {
    if (!group.IsCarrierWithStuckCargo() && !group.IsCarrierWithMovableCargo()) return 0;
    const TGroup& troops = *group.GetLinkingGroup();
    if (!KnowsWay(troops)) return 0;
    return GetDaysOnWay(troops, troops.Path.Count() - 1) - (MarchesBefore(troops, group) ? 1 : 0);
}

int GetDaysBeforeLeaving(const TGroup& group) {
    return GetDaysOfWorks(group) + GetDaysOfLoading(group);
}

int GetDaysOfLeg(const TGroup& group, int leg) {
    const std::vector<int>& known = group.Move.PathCosts;
    const int before = leg == 1 ? GetDaysBeforeLeaving(group) : 0;
    return before + (CountOf(known) == group.Path.Count() ? known[leg] - known[leg - 1]
                                                          : group.GetPathCost(leg) - group.GetPathCost(leg - 1));
}

/// Until it is in its next region, with what it does before.
int GetDaysToNext(const TGroup& group) {
    return int{group.Turn.SkipMove} + group.SpecOrderDays + GetDaysOfWorksAhead(group) +
           GetForceAfterWorks(group)->GetPathCost(1);
}

bool ShareWay(const TGroup& first, const TGroup& second, int leg) {
    return second.Path.Count() > leg &&
           std::equal(first.Path.begin(), first.Path.begin() + leg + 1, second.Path.begin());
}

int GetLongestWaitForOthers(const TGroup& group) {
    const TFaction* faction = group.GetFaction();
    const auto willJoin = [&](const TGroup* other) {
        return other->InterceptFactionUID == group.FactionUID && group.GetUnitByUID(other->InterceptUnitUID);
    };
    if (!faction || !KnowsWay(group) || !AnyWhere(faction->Groups, willJoin)) return 0;
    // Whoever catches up with it has his whole way to the next region before him, however little of it is left to the
    // others.
    const int wholeLeg = group.GetMoveCost(group.StartGameSpace, group.Path[0], group.Path[1]);
    int longest = wholeLeg < Impassable ? wholeLeg : 0;
    for (int leg = 1; leg < group.Path.Count(); ++leg) longest = std::max(longest, GetDaysOfLeg(group, leg));
    return longest - 1;
}

/// Whoever comes to the others looks who is to keep step with him.
bool WaitsFor(const TGroup& group, const TGroup& other, bool otherComes) {
    return otherComes ? SetsPace(other) && KeepsStepWith(group, other, NeedsOrder::No)
                      : SetsPace(group) && KeepsStepWith(other, group, NeedsOrder::Yes);
}

/// The days that it loses when the other, who set out elsewhere, is with it where their ways become one.
int GetWaitOnCommonRoad(const TGroup& group, const TGroup& other) {
    const auto &way = group.Path, &otherWay = other.Path;
    for (int leg = 1; leg < way.Count(); ++leg) {
        const int otherLeg = static_cast<int>(std::ranges::find(otherWay, way[leg - 1]) - otherWay.begin()) + 1;
        int shared = 0;
        while (leg + shared < way.Count() && otherLeg + shared < otherWay.Count() &&
               way[leg + shared] == otherWay[otherLeg + shared])
            ++shared;
        if (shared == 0) continue;
        const int comes = GetDaysOnWay(group, leg - 1), otherComes = GetDaysOnWay(other, otherLeg - 1);
        const bool meet = otherComes <= GetDaysOnWay(group, leg) && comes <= GetDaysOnWay(other, otherLeg);
        if (!meet || !WaitsFor(group, other, otherComes > comes)) return 0;
        return std::max(0, GetDaysOnWay(other, otherLeg + shared - 1) - GetDaysOnWay(group, leg + shared - 1));
    }
    return 0;
}

int GetLongestWaitInStep(const TGroup& group) {
    const TFaction* faction = group.GetFaction();
    if (!faction || !KnowsWay(group)) return 0;
    return MaxOver(faction->Groups, [&](const TGroup& other) {
        return KnowsWay(other) && other.StartSubSpace != group.StartSubSpace ? GetWaitOnCommonRoad(group, other) : 0;
    });
}

/// By a forced march, which can fail.
int GetDaysSavedByForce(const TGroup& group) {
    constexpr int certain = 100;
    if (!group.HasSpecOrder(SpecialOrder::ForcedMarch) || !KnowsWay(group) || group.GetSpecOrderChance() >= certain)
        return 0;
    const std::unique_ptr<TGroup> marching = CopyAfterWorks(group);
    const int forced = marching->GetPathCost();
    std::erase(marching->SpecOrders, int{SpecialOrder::ForcedMarch});
    return std::max(0, marching->GetPathCost() - forced);
}

/// By itself.
int ForecastOwnMarch(const TGroup& group, const TIntList& way) {
    const std::shared_ptr<const TGroup> marching = GetForceAfterWorks(group);
    if (GetStepCost(*marching, way[0], way[1]) >= Impassable) return Impassable;
    return GetDaysBeforeLeaving(group) + ForecastStops(*marching, way).back();
}

} // namespace

TListGroups ListPartners(const TGroup& group) {
    TListGroups present = HomeOf(group).Groups, partners;
    std::erase_if(present, [](const TGroup* other) { return !KnowsWay(*other); });
    const auto self = std::ranges::find(present, &group);
    if (self == present.end()) return {};
    const int nextUID = group.Path[1];
    for (const TGroup* leading : present) {
        if (!SetsPace(*leading) || !MarchesWith(**self, *leading, nextUID, NeedsOrder::No)) continue;
        std::ranges::copy_if(present, std::back_inserter(partners), [&](TGroup* other) {
            return other != &group && MarchesWith(*other, *leading, nextUID, NeedsOrder::Yes);
        });
    }
    return partners;
}

int GetStepCost(const TGroup& group, int from, int to) {
    return OwnerOf(group).IsLinkCut(from, to) ? Impassable : group.GetMoveCost(from, to, WithCrossing::Yes);
}

int GetDaysOnWay(const TGroup& group, int leg) {
    const TListGroups partners = ListPartners(group);
    int days = 0;
    for (int stop = 1; stop <= leg; ++stop)
        days += std::max(GetDaysOfLeg(group, stop), MaxOver(partners, [&](const TGroup& other) {
                             return ShareWay(group, other, stop) ? GetDaysOfLeg(other, stop) : 0;
                         }));
    return days;
}

int ForecastMarch(const TGroup& group, const TIntList& way) {
    const int days = ForecastOwnMarch(group, way);
    if (days >= Impassable) return days;
    return std::max(days, MaxOver(group.ListFollowers(), [&way](const TGroup& follower) {
                        const int itsDays = ForecastOwnMarch(follower, way);
                        return itsDays < Impassable ? itsDays : 0; // else it stays
                    }));
}

// --- Leaving port

int GetDepartureDelay(const TGroup& fleet, int roll) {
    constexpr int daysPerPoint = 2;
    return Clamp(daysPerPoint * (roll - fleet.GetLeadershipValue()), 0, DaysPerTurn);
}

int GetLongestDelay(const TGroup& group) {
    const bool leavesPort = group.IsNaval() && group.IsMoving() && group.IsInHarbor();
    return (leavesPort ? GetDepartureDelay(group, DepartureDie) : 0) + GetDaysSavedByForce(group) +
           GetLongestWaitForOthers(group) + GetLongestWaitInStep(group);
}

int ForecastDelay(const TGroup& group, const TIntList& way) {
    const std::unique_ptr<TGroup> sent = CopyForce(group);
    sent->Path = way;
    return GetLongestDelay(*sent);
}

// --- Weights and loads

int TGroup::GetTransportCapacity() const {
    if (Caches.TransportCapacity == TTerrainCache::Unknown) CalcTransportCapacity();
    return Caches.TransportCapacity;
}

void TGroup::CalcTransportCapacity() const {
    Caches.TransportCapacity = SumOver(Units, &TUnit::GetTransportCapacity);
}

int TGroup::GetWeight() const {
    return SumWeights(*this, Caches.Weight, &TUnit::GetTotalWeight);
}

int TGroup::GetShippingWeight(int percent) const {
    const int weight = SumWeights(*this, Caches.ShippingWeight, &TUnit::GetShippingWeight);
    return weight == NotTransportable ? weight : PercentOf(weight, percent);
}

int TGroup::GetTransportLoad(int terrain) const {
    if (!IsIndexOf(terrain, TerrainDefs)) return CannotBeCarried;
    if (const int known = Caches.TransportLoadByTerrain.Get(terrain); known != TTerrainCache::Unknown) return known;
    const std::int64_t load =
        SumOver(Units, [&](const TUnit& unit) { return LoadOf(unit, terrain, WeatherKind::Fair); });
    return Caches.TransportLoadByTerrain.Put(terrain, ClampToInt(load));
}

void TGroup::CalcTransportLoads() const {
    // Few terrains are ever asked for, so each is worked out on its first use.
    Caches.TransportLoadByTerrain.Reset();
}

int TGroup::GetLocalTransportLoad() const {
    if (!IsInHarbor()) return GetTransportLoad(GetTerrainType());
    for (int water : RegionDefs.GetAdjWaterRegionsList(StartSubSpace)) {
        // The ships decide the way out; the troops aboard are the load.
        const bool open = AllWhere(
            Units, [&](const TUnit& unit) { return unit.GetKind() != ForceKind::Naval || unit.CanEnterRegion(water); });
        if (open) return GetTransportLoad(RegionDefs.Get(water)->GetTerrainType());
    }
    return CannotBeCarried;
}

int TGroup::GetFreeTransportCapacity() const {
    const int load = GetLocalTransportLoad();
    return GetTransportCapacity() - (load == CannotBeCarried ? 0 : load);
}

bool TGroup::CanCarryOnTerrain(int terrain) const {
    return IsNaval() && GetTransportCapacity() >= GetTransportLoad(terrain);
}

bool TGroup::CanTransportInto(int regionUID, const TUnit* leftOut, const TGroup* extra) const {
    const TRegionDef* region = RegionDefs.Get(regionUID);
    if (!region) return false;
    const int terrain = region->GetTerrainType(), weather = WeatherOfRegion(regionUID);
    const auto roomIn = [&](const TGroup& group) {
        return SumOver(group.Units, [&](const TUnit& unit) -> std::int64_t {
            return &unit == leftOut ? 0 : unit.GetTransportCapacity() - LoadOf(unit, terrain, weather);
        });
    };
    return roomIn(*this) + (extra ? roomIn(*extra) : 0) >= 0;
}

int TGroup::GetShipDayCost(int terrain, int weather) const {
    for (const TSubUnit* element : Elements())
        if (element->GetWeight() == NotTransportable)
            if (const int days = element->GetTerrainDayCost(terrain, weather); days != Impassable) return days;
    return Impassable;
}

int TGroup::GetMoveRatioByTransportation() const {
    for (const TSubUnit* element : Elements())
        if (element->GetWeight() == NotTransportable) return element->GetModel().MoveRatio;
    if (!IsBeingLoaded())
        LogMsg({"TGroup.GetMoveRatioByTransportation", "No non-transportable subunit found"}, Critical);
    return 100;
}

bool TGroup::HasLandAndNavalUnits() const {
    return HasUnitOfKind(ForceKind::Naval, SkipLoneLeaders::Yes) &&
           HasUnitOfKind(ForceKind::Land, SkipLoneLeaders::Yes);
}

// --- Boarding and landing

bool TGroup::CanDisembark() const {
    return HasLandAndNavalUnits() && RegionDefs.IsLandRegion(StartSubSpace) && CountLeaderUnits() < Count() &&
           GameSim->Regions->GetDockableHarbor(OwnerOf(*this), StartSubSpace);
}

int TGroup::GetLoadingDays() {
    return std::min(DaysPerTurn - 1, LoadingDays);
}

int TGroup::GetUnloadingDays() {
    return std::min(DaysPerTurn - 1, UnloadingDays);
}

LinkStatus TGroup::GetLinkStatus() const {
    if (LinkedGroupUID == NoUID) return StartSubSpace != EndSubSpace ? LinkStatus::Moving : LinkStatus::Idle;
    const TGroup* partner = GetLinkingGroup();
    if (!partner) return LinkStatus::PartnerGone;
    if (GetKind() == partner->GetKind()) return LinkStatus::Idle;

    const bool carrier = GetKind() > partner->GetKind();
    const TGroup &cargo = carrier ? *partner : *this, &fleet = carrier ? *this : *partner;
    if (cargo.StartSubSpace == fleet.StartSubSpace) // it lands, even if its shore is closed by now
        return carrier ? LinkStatus::CarrierOfMovableCargo : LinkStatus::ToBeUnloaded;
    if (cargo.EndSubSpace == fleet.StartSubSpace)
        return carrier ? LinkStatus::CarrierOfStuckCargo : LinkStatus::BeingLoaded;
    return LinkStatus::Idle; // one of them has been sent elsewhere
}

bool TGroup::IsLoadingEnRoute() {
    return IsBeingLoaded() && IsMoving() && GetNextSubSpaceUID() != EndSubSpace;
}

int TGroup::GetRgnToBeLoaded(LogRefusal log) const {
    if (IsBeingLoaded()) return GetLinkingGroup()->StartSubSpace;
    if (log == LogRefusal::Yes)
        LogMsg({"TGroup.GetRgnToBeLoaded", "Should only be called for a group being loaded, or planned to be loaded"},
               Error);
    return NoUID;
}

int TGroup::GetRgnToBeUnloaded(LogRefusal log) const {
    constexpr const char* Operation = "TGroup.GetRgnToBeUnloaded";
    if (!IsToBeUnloaded()) {
        if (log == LogRefusal::Yes) LogMsg({Operation, "Should only be called for a group being unloaded"}, Error);
        return NoUID;
    }
    if (Path.Count() < 2) {
        LogMsg({Operation, "The path is not complete, # of entries:", Path.Count()});
        return NoUID;
    }
    if (Path[0] != StartSubSpace)
        LogMsg({Operation, "The path is not complete, first entry is not the origin region", Path[0]}, Error);
    return Path[1];
}

// --- Synchronised moves

bool CanKeepStep(const TGroup& group) {
    return rulOpReserve != OpReserve::ByChainOfCommand || !group.IsPlainStack();
}

bool LeadsInStep(const TGroup& group) {
    return group.HasSpecOrder(SpecialOrder::SynchMove) &&
           (rulOpReserve != OpReserve::ByChainOfCommand || group.IsGHQStack());
}

TListGroups TGroup::ListFollowers() const {
    if (!LeadsInStep(*this)) return {};
    TListGroups followers = HomeOf(*this).Groups;
    std::erase_if(followers, [this](const TGroup* other) { return other == this || !Follows(*other, *this); });
    return followers;
}

void TGroup::TakePostureOf(const TGroup& leader) {
    if (Posture == Posture::Passive) SetROE(leader.ROE); // that it evades was nobody's choice
    SetPosture(leader.Posture);
}

void TGroup::SpreadSynchMove() {
    for (TGroup* follower : ListFollowers()) {
        if (follower->GetPathCost(WholePath, &Path) >= Impassable) continue;
        follower->EndGameSpace = MainMapUID;
        follower->SetDestination(EndSubSpace);
        follower->EndX = EndX;
        follower->EndY = EndY;
        follower->Path = Path;
        if (follower->CountLineUnits() > 0) follower->TakePostureOf(*this);
        follower->SetSpecOrder(SpecialOrder::SynchMove, true);
        follower->InterceptFactionUID = InterceptFactionUID;
        follower->InterceptUnitUID = InterceptUnitUID;
    }
}

void TGroup::CheckSynchMoveDelay() {
    if (!IsMoving() || !SetsPace(*this)) return;
    try {
        const int nextUID = GetNextSubSpaceUID();
        const TListGroups present = HomeOf(*this).Groups;
        const int slowest = MaxOver(present, [&](TGroup& other) {
            return MarchesWith(other, *this, nextUID, NeedsOrder::Yes) ? GetDaysToNext(other) : 0;
        });
        for (TGroup* other : present) {
            // Who has works to do waits when they are done.
            if (!MarchesWith(*other, *this, nextUID, NeedsOrder::No) || GetDaysOfWorks(*other) > 0) continue;
            const int wait = slowest - GetDaysToNext(*other);
            if (wait <= 0) continue;
            other->SetSpecOrder(SpecialOrder::Delayed, true);
            other->SpecOrderDays += wait;
        }
    } catch (const std::exception& failure) {
        LogMsg({"THost.MoveGroups", "Exception caught:", failure.what(), UID, GetName()}, Error);
    }
}
