// Where a unit may go, what each step costs it, and how far it has come.
#include "ai/UAIFactionGuide.h"
#include "forces/UForceRules.h"
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

/// Path searches stop adding to a unit's cache here; the steps out of its own region are always kept.
constexpr std::size_t MostCachedCosts = 512;

const TPathPlanning& Planning() {
    return GameSim->Host->Planning;
}

bool IsMarked(const std::vector<bool>& regions, int region) {
    return IsIndexOf(region, regions) && regions[region];
}

bool IsProbe(const TUnit& unit) {
    return unit.Count() > 0 && unit.GetSubUnit(0)->Probe.PFNoLimits;
}

const TRegionAIValues& ComputerView(const TUnit& unit, int region) {
    static constexpr TRegionAIValues Unknown;
    const TFaction* faction = unit.GetFaction();
    const TRegion* view = faction ? faction->Regions->Find(region) : nullptr;
    return view ? view->AI : Unknown;
}

/// The computer shuns an attack from the water unless it is much stronger than those who wait on the shore.
int WithFearOfDefenders(int cost, const TUnit& unit, int region, int whenEven, int whenStronger) {
    const std::int64_t strength = unit.GetParentGroup()->GetStrength();
    const std::int64_t defenders = ComputerView(unit, region).AIOppPower;
    if (strength < defenders) return Impassable;
    return std::min(Impassable, cost * (strength < 2 * defenders   ? whenEven
                                        : strength < 3 * defenders ? whenStronger
                                                                   : 1));
}

void NoteRefusal(const TUnit& unit, bool byWater) {
    if (const TGroup* group = unit.GetParentGroup())
        group->Move.MoveBlockReason = byWater && group->IsNaval() ? MoveBlock::WrongWater : MoveBlock::WrongLand;
}

/// Whether the computer opponent keeps the unit out of the region while it plans a path. Which regions it wants at all
/// says nothing of the land on the way: else an army abroad would find no way home.
bool PlanAvoids(const TUnit& unit, int region) {
    const TGroup& group = *unit.GetParentGroup();
    const TPathPlanning& plan = Planning();
    const bool onTheWay = region != plan.Target && region != unit.StartSubSpace;
    const TRegionAIValues& view = ComputerView(unit, region);
    if (onTheWay && RegionDefs.IsLandRegion(region)) {
        if (group.GetStrength() < view.AIThreat - view.AIOwnPower) return true;
        // Support troops on their own stay where their faction holds the country.
        return group.IsSupportOnly() && unit.GetFaction()->Regions->At(region).Control <= aiMCThresholdSupportMove;
    }

    auto isClosed = [&](const std::vector<bool>& open) { return IsIndexOf(region, open) && !open[region]; };
    if ((group.IsLand() && isClosed(plan.Pickable)) || isClosed(plan.Passable)) return true;
    if (!onTheWay) return false;
    const bool afloat = group.IsNaval() || group.HasSpecOrder(SpecialOrder::RiverTransport);
    return afloat && !plan.PlanningTransport && group.GetStrength() < view.AIOppPower;
}

/// The days for the leg on which a group boards its fleet or leaves it. All other legs cost what they cost anybody.
std::optional<int> CostOfShipping(const TUnit& unit, int fromUID, int toUID) {
    const TGroup& group = *unit.GetParentGroup();
    if (group.LinkedGroupUID == NoUID) return std::nullopt;
    const LinkStatus status = group.GetLinkStatus();
    if (status == LinkStatus::BeingLoaded && toUID == group.GetRgnToBeLoaded()) return TGroup::GetLoadingDays();
    if (status == LinkStatus::ToBeUnloaded && fromUID == group.StartSubSpace && RegionDefs.IsLandRegion(toUID) &&
        !unit.IsRegionClosed(toUID))
        return TGroup::GetUnloadingDays();
    return std::nullopt;
}

int WithLocalInterest(int cost, const TFaction& faction, int region) {
    const int interest = faction.AI.Guide ? faction.AI.Guide->GetInterest(region) : 100;
    if (cost == Impassable || interest <= TAIFactionGuide::ForbiddenInterest) return Impassable;
    return Clamp(MulDiv(cost, 100, interest), 1, Impassable);
}

} // namespace

TSubUnit* TUnit::GetMoveSubUnit() const {
    if (Elements.IsEmpty()) {
        LogMsg({"TUnit.GetMoveSubUnit", "no SU in unit", UID, GetDisplayName()}, Error);
        return nullptr;
    }
    auto pace = [](const TSubUnit* element) {
        return std::pair(element->GetMoveRatio(), -MoveTypePriority(element->GetMoveType()));
    };
    TSubUnit* slowest = nullptr;
    for (TSubUnit* element : Elements)
        if (!element->IsLeaderOnly() && (!slowest || pace(element) < pace(slowest))) slowest = element;
    return slowest ? slowest : Elements[0];
}

int TUnit::GetMoveType() const {
    return Elements.IsEmpty() ? MoveType::Skirmisher : GetMoveSubUnit()->GetMoveType();
}

int TUnit::GetMinMoveRatio() const {
    if (HasMarkedElement()) return 0;
    int lowest = 100;
    for (const TSubUnit* element : Elements) lowest = std::min(lowest, element->GetMoveRatio());
    return lowest;
}

Barrier TUnit::FindBarrier(int regionUID) const {
    if (IsProbe(*this)) return Barrier::None;
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    const TFaction* faction = GetFaction();
    if (!region || !faction) return Barrier::Blocked;
    if (region->IsBlocked()) {
        if (pParentGroup) pParentGroup->Move.MoveBlockReason = MoveBlock::RegionBlocked;
        return Barrier::Blocked;
    }

    const bool naval = GetKind() == ForceKind::Naval, loneLeader = IsLeaderOnly();
    const bool byCanal =
        (loneLeader || (pParentGroup && pParentGroup->IsNaval())) && GameSim->Regions->HasCanal(regionUID);
    // A declared war closes a canal to fleets at once. To all others it opens the border.
    const auto findEnemy = [&] {
        return faction->Regions->At(regionUID).IsContested({.DeclaredWars = naval}) ? Barrier::Enemy : Barrier::None;
    };
    if (faction->GetEntryRestriction(regionUID, naval || loneLeader ? Traveller::FleetOrLeader : Traveller::Troops) ==
        0) {
        // An enemy's army lets no ship through.
        const TFaction* owner = byCanal && naval ? GameSim->Regions->GetStructureOwner(regionUID) : nullptr;
        return faction->IsFoeAtSea(owner) ? findEnemy() : Barrier::None;
    }

    // Canals and rivers are open to all while nobody fights over them.
    const bool byRiver = RegionDefs.IsWaterRegion(regionUID) && !naval && pParentGroup &&
                         pParentGroup->HasSpecOrder(SpecialOrder::RiverTransport);
    return byCanal || byRiver ? findEnemy() : Barrier::Border;
}

bool TUnit::CanEnterRegion(int regionUID) const {
    if (Elements.IsEmpty() || IsRegionClosed(regionUID)) return false;
    const TSubUnit& last = *Elements[Count() - 1];
    if (last.GetDayCost(regionUID, TerrainOfRegion(regionUID), NoUID, PathStep::No) != Impassable) return true;
    const TFaction* faction = GetFaction();
    if (last.GetKind() == ForceKind::Naval && faction && GameSim->Regions->GetDockableHarbor(*faction, regionUID))
        return true;
    NoteRefusal(*this, RegionDefs.IsWaterRegion(regionUID));
    return false;
}

int TUnit::CalcMoveCost(int fromUID, int toUID, WithCrossing crossing) const {
    if (IsRegionClosed(toUID)) return Impassable;
    const TGroup& group = *pParentGroup;
    const TSubUnit& pacer = *GetMoveSubUnit();
    const bool plansOnLand = Planning().Active && group.IsLand();

    int cost = pacer.GetMoveCost(fromUID, toUID);
    if (plansOnLand && RegionDefs.IsWaterRegion(fromUID) && RegionDefs.IsLandRegion(toUID))
        cost = WithFearOfDefenders(cost, *this, toUID, 5, 3);

    if (const TTerrainDef* river = crossing == WithCrossing::Yes ? RegionDefs.GetCrossing(fromUID, toUID) : nullptr) {
        int across = pacer.GetCrossingMoveCost(river->UID, fromUID, toUID);
        if (plansOnLand && across > 0) across = WithFearOfDefenders(across, *this, toUID, 4, 2);
        if (cost != Impassable && across != Impassable) return Clamp(cost + across, 1, Impassable);
        NoteRefusal(*this, true);
        return Impassable;
    }

    if (cost == Impassable) {
        NoteRefusal(*this, RegionDefs.IsWaterRegion(toUID));
        return cost;
    }
    const bool overloaded = group.IsNaval() && RegionDefs.IsWaterRegion(group.StartSubSpace) &&
                            !group.CanCarryOnTerrain(group.GetTerrainType());
    return overloaded ? std::min(Impassable, 2 * cost) : cost;
}

int TUnit::GetMoveCost(int fromUID, int toUID, WithCrossing crossing) const {
    if (Elements.IsEmpty()) {
        LogMsg({"TUnit.GetMoveCost(1)", "Unit (UID, Name):", UID, GetDisplayName(), "no SU in unit"}, Warning);
        return Impassable;
    }
    if (!pParentGroup) {
        LogMsg({"TUnit.GetMoveCost(2)", "Unit (UID, Name):", UID, GetDisplayName(), "has no parent group"}, Critical);
        return Impassable;
    }
    if (pParentGroup->IsNaval() && Elements[Count() - 1]->GetKind() == ForceKind::Land) return 1;
    if (const std::optional<int> days = CostOfShipping(*this, fromUID, toUID)) return *days;

    const std::uint32_t step = static_cast<std::uint32_t>(fromUID) + static_cast<std::uint32_t>(toUID) * 32768;
    const std::uint32_t key = step << 2 | (crossing == WithCrossing::Yes) << 1 | Planning().Active;
    auto findPlace = [&] {
        return std::partition_point(Caches.MoveCosts.begin(), Caches.MoveCosts.end(),
                                    [&](const TCachedMoveCost& cached) { return cached.Key < key; });
    };
    const bool hosting = TurnIsBeingHosted();
    if (const auto cached = findPlace(); hosting && cached != Caches.MoveCosts.end() && cached->Key == key)
        return cached->Cost;

    const int cost = Guarded({"TUnit.GetMoveCost (FullDebug)", ErrorWhenDebugging()}, Impassable,
                             [&] { return CalcMoveCost(fromUID, toUID, crossing); });
    if (hosting && (fromUID == StartSubSpace || Caches.MoveCosts.size() < MostCachedCosts))
        Caches.MoveCosts.insert(findPlace(), {key, cost});
    return cost;
}

int TUnit::GetNodeCost(int fromUID, int toUID) const {
    const TFaction* faction = GetFaction();
    if (!faction || !pParentGroup) return Impassable;
    // From a besieged harbour the open sea is free, but not the canal.
    const TGroup& group = *pParentGroup;
    if (group.IsNaval() && fromUID == group.StartSubSpace && RegionDefs.IsLandRegion(fromUID) &&
        RegionDefs.IsLandRegion(toUID) && IsHeldByFront(group, toUID))
        return Impassable;
    if (Planning().Active) {
        const int cost = PlanAvoids(*this, toUID) ? Impassable : GetMoveCost(fromUID, toUID);
        return aiLocalInterestMoveCost ? WithLocalInterest(cost, *faction, toUID) : cost;
    }
    if (IsProbe(*this)) {
        if (!IsIndexOf(toUID, faction->Caches.MoveRegions)) {
            if (FullDebug) LogMsg({"TUnit.GetNodeCost", "Erroneous logic in Supply pathfinding."}, Error);
            faction->BuildAccessMap();
        }
        if (!IsMarked(faction->Caches.MoveRegions, toUID)) return Impassable;
    }
    return GetMoveCost(fromUID, toUID);
}

bool TUnit::PathExists(int fromUID, int toUID, FullSearch search, TIntList* path) const {
    auto isRegion = [&](int uid, std::string_view complaint) {
        if (RegionDefs.IsRegion(uid)) return true;
        LogMsg({"TUnit.PathExists", "Unit (UID, Name):", UID, GetDisplayName(), complaint, uid}, Critical);
        return false;
    };
    const TFaction* faction = GetFaction();
    if (!isRegion(toUID, "Target region not found, check is really a region") ||
        !isRegion(fromUID, "Origin region not found, check is really a region") || !faction)
        return false;
    if (fromUID == toUID) return true;

    TPathFinder& finder = faction->GetPathFinder();
    ScopedValue costs(finder.OnGetNodeCost,
                      [this](const TPathNode& from, const TPathNode& to) { return GetNodeCost(from.UID, to.UID); });
    TIntList unwanted;
    return finder.Find(fromUID, toUID, path ? *path : unwanted, ResetCosts::Yes, search);
}

void TUnit::SetMarch(const TMarch& march) {
    NextSubSpace = march.NextSubSpace;
    DaysSpent = march.DaysSpent;
    PrevNextSubSpace = march.PrevNextSubSpace;
    PrevDaysSpent = march.PrevDaysSpent;
}
