// With rulCombi a leader is the core of a division: who gets one, how it is filled, and when it is broken up.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "ai/organisation/UAIUnitMerger.h"
#include "foundation/lists/UListQueries.h"

namespace {

using AI = TAIEngine;

void LogUnit(const TUnit& unit, const TGroup& group, std::string_view what) {
    AI::LogAI({"_PCO_", Named(unit), what, Named(group), Named(HomeOf(group))});
}

bool IsLedOpenDivision(const TUnit& unit) {
    return IsOpenDivision(unit) && unit.HasLeader();
}

/// Senior generals are wasted on a division, and any leader on a handful of men.
bool IsToBeDismissed(const TUnit& unit, const TGroup& group) {
    if (!unit.HasLeader() || unit.IsLeaderOnly() || unit.IsGHQUnit()) return false;
    const int rank = unit.GetLeaderRank();
    if (unit.IsCombatUnit() && rank == 1) return false;
    if (group.IsHQStack() && unit.IsHQUnit() && (rank == 2 || !group.HasElementOfFamily(Family::GHQ))) return false;
    return rank > 2 || IsSmallerThan(unit, aiPCO_DismIntegrated);
}

void DismissIntegratedCommands(TGroup& group) {
    for (TUnit* unit : LastToFirst(group.Units)) {
        if (unit->GetParentGroup() != &group || !IsToBeDismissed(*unit, group)) continue;
        unit->CombiKind = 0;
        if (unit->CanSplitCombined())
            while (unit->HasLeader() && unit->SplitCombined()) {
            }
        else
            unit->SliceToElements(SliceOff::AllElements);
        group.Update(UpdateLevel::Full);
        LogUnit(*unit, group, "Integrated Command Dismissed");
    }
}

/// A corps under a full general, away from its army, had better be an army itself.
void ReleaseSeniorCorps(TGroup& group) {
    if (!group.IsHQStack() || group.GetCommanderRank() != TSubUnit::MaxLeaderRank) return;
    if (rulCommandChain == CommandChain::ByStaffUnit && !group.HasElementOfFamily(Family::GHQ)) return;
    if (group.GetGHQGroup()->StartSubSpace != group.StartSubSpace) group.DetachFromGHQ();
}

void FormArmy(TGroup& group) {
    if (group.IsPlainStack() && group.CanCreateGHQ() && group.CreateGHQStack())
        AI::LogAI({"_PCO_ (after Dismissal phase)", Named(group), "has been formed up into an army"});
}

TUnit* PickDivisionLeader(const TGroup& group) {
    constexpr struct {
        int Rank;
        bool ByRating;
    } Draws[] = {{1, true}, {1, false}, {2, false}};
    for (const auto& draw : Draws)
        if (TUnit* unit = group.PickLeaderUnit(
                draw.Rank, {.ExcludeStackHQUnits = true, .Kind = ForceKind::Land, .Weighted = draw.ByRating});
            unit && unit->CanUseSpecOrder(SpecialOrder::PrivilegedRecombine, ForceAction::No))
            return unit;
    return nullptr;
}

void DeclareDivisions(const TFaction& faction, const TListGroups& groups) {
    constexpr int WeakPercent = 50;
    const auto isWeakDivision = [](const TUnit& unit) {
        return unit.CombiKind > 0 && unit.Privileged == 1 && IsSmallerThan(unit, WeakPercent);
    };
    int allowance = faction.GetCombiUnitsLeft(DivisionCombiKind);
    for (const TGroup* group : groups) {
        if (AnyWhere(group->Units, isWeakDivision)) continue;
        for (; allowance > 0; --allowance) {
            TUnit* unit = PickDivisionLeader(*group);
            if (!unit) break;
            unit->CombiKind = DivisionCombiKind;
            LogUnit(*unit, *group, "is now in Privileged Combine in");
        }
    }
}

void SwitchToBetterStockedGroup(TUnit& division) {
    constexpr int Draws = 6;
    const TGroup& own = *division.GetParentGroup();
    if (own.GetLeadersCommandSurplus() < 0) return;
    for (int draw = 0; draw < Draws; ++draw)
        if (TGroup* host = DrawHostFor(division); host && host->GetNonCombatSize() > own.GetNonCombatSize() &&
                                                  (host->IsSheltered() == own.IsSheltered() || !own.IsBesieged()))
            return TransferDivision("_PCO_", division, *host);
}

void SwitchGroups(const TListGroups& groups) {
    std::vector<TUnit*> divisions;
    for (const TGroup* group : groups)
        for (TUnit* unit : group->Units)
            if (IsLedOpenDivision(*unit) && LockOf(*group) < LockLevel::Normal) divisions.push_back(unit);
    for (TUnit* division : LastToFirst(divisions)) SwitchToBetterStockedGroup(*division);
}

void StrengthenDivisions(const TGroup& group) {
    constexpr int Attempts = 12;
    for (TUnit* unit : group.Units.Snapshot()) {
        if (unit->GetParentGroup() != &group || !IsLedOpenDivision(*unit)) continue;
        TAIUnitMerger merger(*unit, DivisionsBy::Leader);
        // A leader without line troops goes on only once he has found some.
        for (int attempt = 0; attempt < Attempts; ++attempt)
            if (!merger.MergeDrawnUnit() && unit->IsSupportUnit()) break;
    }
}

void RevokeEmptyDivisions(const TFaction& faction, const TListGroups& groups) {
    constexpr int AmpleAllowance = 10, AmplePercent = 33, EmptyPercent = 33;
    const int left = faction.GetCombiUnitsLeft(DivisionCombiKind);
    const bool ample =
        left > AmpleAllowance || left * 100 > faction.GetCombiAllowance(DivisionCombiKind) * AmplePercent;
    for (const TGroup* group : groups)
        for (TUnit* unit : group->Units.Snapshot()) {
            if (!unit->IsCombatUnit() || !unit->HasLeader() || (ample && unit->GetCombinedCount() > 1) ||
                !IsSmallerThan(*unit, EmptyPercent))
                continue;
            LogUnit(*unit, *group, Concat(unit->Count(), " has his Privileged Combine status revoked"));
            unit->CombiKind = 0;
            while (unit->SplitCombined()) unit->UpdateCombinedInfo();
        }
}

} // namespace

bool TAIEngine::PrivilegedCombine(TFaction& faction, TArea& theater) {
    const TAIStep step{"PrivilegedCombine", "Entering PrivilegedCombine (_PCO_)",
                       rulCombi ? "Ended PrivilegedCombine" : nullptr, Gate::Troops};
    return RunStep(step, Pass, &theater, [&] {
        if (!rulCombi) return;
        TListGroups groups = MobileLandGroupsIn(faction, theater);
        for (TGroup* group : groups) DismissIntegratedCommands(*group);
        for (TGroup* group : groups) ReleaseSeniorCorps(*group);
        for (TGroup* group : groups) FormArmy(*group);
        DeclareDivisions(faction, groups);
        SwitchGroups(groups);
        std::erase_if(groups, [](const TGroup* group) { return group->Killed; });
        for (const TGroup* group : groups) StrengthenDivisions(*group);
        RevokeEmptyDivisions(faction, groups);
    });
}
