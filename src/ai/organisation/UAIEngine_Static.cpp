// Units that cannot move, or hardly, are set apart as garrisons, so that no operation is built around them.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"

namespace {

using AI = TAIEngine;

void Lock(TGroup& group, const char* tag, const char* remark) {
    group.ClearAgendas();
    AI::AddGarrisonAgenda(OwnerOf(group), group, nullptr, LockLevel::Locked);
    AI::LogAI({tag, group.GetDebugText(), remark});
}

TGroup* SplitOffFixedUnits(TGroup& group) {
    TGroup* garrison = nullptr;
    for (TUnit* unit : LastToFirst(group.Units)) {
        if (!unit->IsFixed() || group.Count() < 2) continue;
        if (!garrison) garrison = &CreateGroupBeside(group);
        garrison->AddUnit(*unit, UpdateLevel::Full);
    }
    if (!garrison) return nullptr;
    if (HomeOf(group).FindCityScape() && LocalRatioAt(group) < 1) garrison->SetInStructure(true);
    garrison->UpdateName();
    return garrison;
}

} // namespace

bool TAIEngine::LockFixedGroups(TFaction& faction) {
    constexpr TAIStep Step{"LockFixedGroups", "Entering LockFixedGroups (_LFG_)", "Ended LockFixedGroups"};
    return RunStep(Step, Pass, nullptr, [&] {
        for (TGroup* group : faction.Groups.Snapshot()) {
            if (!group->Killed && !IsMobile(*group) && group->IsMoving()) group->CancelMove();
            if (group->Killed || !group->HasFixedUnit()) continue;
            if (group->AllUnitsFixedOrMarked())
                Lock(*group, "_LFG_", "is fixed (garrisoning)");
            else if (TGroup* garrison = SplitOffFixedUnits(*group))
                Lock(*garrison, "_LFG_", "created in region and fixed (garrisoning)");
        }
    });
}

bool TAIEngine::SplitStaticUnits(TFaction& faction) {
    constexpr TAIStep Step{"SplitStaticUnits", "Entering SplitStaticUnits (_SSU_)", "Ended SplitStaticUnits"};
    return RunStep(Step, Pass, nullptr, [&] {
        for (TGroup* group : faction.Groups.Snapshot()) {
            if (!group->IsLand() || LockOf(*group) == LockLevel::Locked) continue;
            if (!group->HasFixedUnit(StaticMoveRatio) && !group->HasTrackedUnit()) continue;
            if (group->IsBesieged())
                LogAI({"_SSU_", group->GetDebugText(), "qualify as static but is besieged, eval skipped."});
            else if (group->AllUnitsFixedOrMarked())
                Lock(*group, "_SSU_", "is made entiredly of fixed units (garrisoning)");
            else if (TGroup* slow = group->SplitOffSlowUnits(StaticMoveRatio, ShelterSplit::Yes, TrackedToo::Yes))
                Lock(*slow, "_SSU_", "created in region and locked (garrisoning)");
        }
    });
}
