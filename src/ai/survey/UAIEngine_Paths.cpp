// How long a group needs to get somewhere. Searches are the dearest thing that the computer opponent does, so each
// group keeps its answers for the turn and shares them with the groups that are no stronger.
#include "ai/UAIEngine.h"
#include "ai/UAIGroups.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

#include <limits>

namespace {

using TKnownPath = TAIEngine::TPass::TKnownPath;

bool IsForeignLandInPeace(const TFaction& faction, int regionUID) {
    return RegionDefs.IsLandRegion(regionUID) && !faction.GetNationalRegions().Contains(regionUID) &&
           faction.IsAtPeace() && !GameSim->Regions->IsColonialRegion(regionUID);
}

/// A path leads around the enemies that its finder was too weak for, so a stronger group may find a better one.
bool Serves(const TKnownPath& known, const TGroup& group) {
    const bool usable =
        GameSim->Host->Planning.PlanningTransport ? known.Cost < Impassable : group.GetStrength() <= known.Strength;
    return usable && known.Kind == group.GetKind() &&
           known.ByRiver == group.HasSpecOrder(SpecialOrder::RiverTransport) &&
           known.ByRail == group.HasSpecOrder(SpecialOrder::RailMove);
}

/// Leaves the group's orders as they are.
TKnownPath Search(TGroup& group, int targetUID) {
    TKnownPath found{.From = group.StartSubSpace,
                     .Kind = group.GetKind(),
                     .Strength = group.GetStrength(),
                     .Cost = Impassable,
                     .ByRiver = group.HasSpecOrder(SpecialOrder::RiverTransport),
                     .ByRail = group.HasSpecOrder(SpecialOrder::RailMove),
                     .Path = {}};
    // From or to a closed region, PathExists would cancel the group's move and report success.
    const TUnit& first = *group.GetUnit(0);
    if (first.IsRegionClosed(targetUID) || first.IsRegionClosed(group.StartSubSpace)) return found;

    ScopedValue target(GameSim->Host->Planning.Target, targetUID);
    ScopedValue path(group.Path, group.Path);
    ScopedValue destination(group.EndSubSpace, group.EndSubSpace);
    if (group.PathExists(targetUID)) {
        found.Cost = std::min(group.GetPathCost(), Impassable);
        found.Path = group.Path;
    }
    return found;
}

int Use(const TKnownPath& known, TGroup& group, KeepPath keep) {
    if (keep == KeepPath::Yes) {
        group.Path = known.Path;
        if (known.From != group.StartSubSpace) std::reverse(group.Path.begin(), group.Path.end());
    }
    return known.Cost;
}

} // namespace

int TAIEngine::GetPathCost(TGroup& group, int targetUID, RefreshCost refresh, KeepPath keep, UseShared shared) {
    return Guarded({"TAIEngine.GetPathCost", Critical}, Impassable, [&] {
        if (group.IsEmpty() || !IsMobile(group)) return Impassable;
        if (targetUID == group.StartSubSpace) return 0;
        if (IsTrapped(group)) return Impassable;

        TDoubleList& own = group.AI.PathCostCache;
        if (refresh == RefreshCost::Yes) own.Delete(own.IndexOfKey(targetUID));
        if (keep == KeepPath::No && IsForeignLandInPeace(Need(group.GetFaction(), "faction of a group"), targetUID))
            return Impassable;
        if (int cost = 0; !AIExtendTime && own.TryGetValue(targetUID, cost)) return cost;

        std::vector<TKnownPath>& paths = Pass.KnownPaths[std::minmax(group.StartSubSpace, targetUID)];
        if (shared == UseShared::Yes)
            for (const TKnownPath& known : paths)
                if (Serves(known, group)) return Use(known, group, keep);

        paths.push_back(Search(group, targetUID));
        own.SetValue(targetUID, paths.back().Cost);
        return Use(paths.back(), group, keep);
    });
}

int TAIEngine::GetTravelTimeGap(TGroup& first, TGroup& second) {
    constexpr int NoMatch = std::numeric_limits<int>::max();
    if (!first.IsMoving() || !second.IsMoving()) return first.IsMoving() == second.IsMoving() ? 0 : NoMatch;
    const int firstDays = GetPathCost(first, first.EndSubSpace);
    const int secondDays = GetPathCost(second, second.EndSubSpace);
    const auto [shorter, longer] = std::minmax(firstDays, secondDays);
    if (shorter <= 0 || longer >= Impassable) return NoMatch;
    return Round(double(longer) / shorter * 100) - 100;
}

double TAIEngine::ApplyTimePenalty(int days, int percentPerTurn, double value) {
    if (days <= 0) return value;
    double turns = double(days) / DaysPerTurn;
    for (; turns > 1; --turns) value = (100 - percentPerTurn) * value / 100;
    return (100 - turns * percentPerTurn) * value / 100;
}
