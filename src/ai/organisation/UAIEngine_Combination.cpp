// Divisions that are built around a staff element are filled up, or sent to where there are troops to fill them.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "ai/organisation/UAIUnitMerger.h"
#include "foundation/lists/UListQueries.h"

namespace {

using AI = TAIEngine;
using TUnits = std::vector<TUnit*>;

constexpr int WeakPercent = 50;

TUnits ListUnfedDivisions(const TListGroups& groups) {
    TUnits divisions;
    for (const TGroup* group : groups) {
        if (group->IsBesieged() || group->GetNonCombatSize() > DivisionFodder) continue;
        for (TUnit* unit : group->Units)
            if (unit->IsCombatUnit() && unit->Count() * WeakPercent / 100 < subMaxNbPerUnit) divisions.push_back(unit);
    }
    return divisions;
}

/// The most junior; of the higher ranks the group keeps one.
TUnit* PickLeaderFor(const TGroup& group) {
    constexpr TLeaderPick Pick{.ExcludeStackHQUnits = true, .Kind = ForceKind::Land, .IncludeLeadersWithTroops = true};
    TUnit* unit = group.PickLeaderUnit(1, Pick);
    for (int rank = 2; !unit && rank <= TSubUnit::MaxLeaderRank; ++rank)
        if (group.CountLeaderUnits(rank) > 1) unit = group.PickLeaderUnit(rank, Pick);
    return unit;
}

bool FillFirstDivision(const TGroup& group) {
    TUnit* division = FirstWhere(group.Units, [](const TUnit& unit) { return IsOpenDivision(unit); });
    if (!division) return false;
    TAIUnitMerger merger(*division, DivisionsBy::Staff);
    return (!division->HasLeader() && merger.MergeIntoUnit(PickLeaderFor(group))) || merger.MergeDrawnUnit();
}

/// Sends weak divisions to groups that have troops to spare; each such group gets at most one.
class TDistantSearch {
public:
    TDistantSearch(AI& engine, TFaction& faction) : Engine(engine), Faction(faction) {}

    void Run(const TUnits& divisions) {
        TUnits unplaced;
        for (TUnit* division : LastToFirst(divisions))
            if (MayTravel(*division) && !SendNearby(*division)) unplaced.push_back(division);
        for (TGroup* group : Faction.Groups.Snapshot())
            if (!unplaced.empty() && !Contains(Tried, group->UID) && group->IsLand() && IsMobile(*group) &&
                !group->IsBesieged() && CanFeed(*group))
                SendNearest(unplaced, *group);
    }

private:
    static bool MayTravel(const TUnit& division) {
        // One that has been merged into another has no group any more.
        const TGroup* group = division.GetParentGroup();
        return group && division.GetCombinedCount() == 0 && IsSmallerThan(division, WeakPercent) &&
               LocalRatioAt(*group) > 1 && !group->IsBesieged();
    }

    static bool CanFeed(const TGroup& group) {
        constexpr int TooFew = 3;
        const int regulars = group.Count() - group.CountLeaderOnlyUnits() -
                             group.CountElementsOfFamilies({Family::GHQ, Family::HQDiv}) -
                             group.CountUnitsOfSubTypes({SubType::Supply});
        return group.CountLineUnits() > 0 && regulars > TooFew && LocalRatioAt(group) > 1;
    }

    static TGroup& Send(TUnit& division, TGroup& target) {
        constexpr int MergeValue = 500;
        TGroup& source = *division.GetParentGroup();
        TGroup& traveller = source.Count() == 1 ? source : DetachUnit(division);
        source.UpdateName();
        traveller.UpdateName();
        AI::AddGroupAgenda(traveller, target, Goal::Merge, MergeValue, LockLevel::Normal);
        return traveller;
    }

    bool SendNearby(TUnit& division) {
        constexpr int Radius = 6;
        TGroup& own = *division.GetParentGroup();
        while (TGroup* target = Engine.PickGroup(Faction, {.Reference = &own,
                                                           .Centre = own.StartSubSpace,
                                                           .Depth = Radius,
                                                           .MaxLock = LockLevel::Strong,
                                                           .Criteria = pgcStrength | pgcTimeFromRef,
                                                           .Excluded = Tried})) {
            Tried.push_back(target->UID);
            if (target->StartSubSpace == own.StartSubSpace || !CanFeed(*target)) continue;
            Send(division, *target);
            AI::LogAI({"_CUH_ (Distant Seek, Medium)", Named(division), "will target", Named(*target),
                       Named(HomeOf(*target))});
            return true;
        }
        return false;
    }

    void SendNearest(TUnits& divisions, TGroup& target) {
        constexpr int TooFar = 35;
        TUnit* nearest = nullptr;
        int least = TooFar;
        for (TUnit* division : divisions) {
            TGroup& own = *division->GetParentGroup();
            const int distance = StepsBetween(own.StartSubSpace, target.StartSubSpace);
            if (&own == &target || distance >= least || Engine.GetPathCost(own, target.StartSubSpace) >= Impassable)
                continue;
            nearest = division;
            least = distance;
        }
        if (!nearest) return;
        const TGroup& traveller = Send(*nearest, target);
        AI::LogAI(
            {"_CUH_ (Distant Seek, Long)", Named(traveller), "will target", Named(target), Named(HomeOf(target))});
        std::erase(divisions, nearest);
    }

    AI& Engine;
    TFaction& Faction;
    std::vector<int> Tried; ///< group UIDs
};

} // namespace

bool TAIEngine::CombineUnitsHQ(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"CombineUnitsHQ", "Entering CombineUnitsHQ (_CUH_)", "Ended CombineUnitsHQ", Gate::Troops};
    if (rulCommandChain == 0 || rulCombi) return true;
    return RunStep(Step, Pass, &theater, [&] {
        TUnits unfed = ListUnfedDivisions(MobileLandGroupsIn(faction, theater));
        for (TUnit* division : LastToFirst(unfed))
            if (TGroup* host = DrawHostFor(*division)) {
                TransferDivision("_CUH_", *division, *host);
                std::erase(unfed, division);
            }
        for (const TGroup* group : MobileLandGroupsIn(faction, theater))
            while (FillFirstDivision(*group)) {
            }
        TDistantSearch(*this, faction).Run(unfed);
    });
}
