// Armies: forming GHQ stacks, bringing staffs to their generals, and attaching the stacks around them.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"

namespace {

using AI = TAIEngine;

constexpr int TopRank = TSubUnit::MaxLeaderRank;

bool IsFree(const TGroup& group) {
    return LockOf(group) < LockLevel::Weak;
}

TListGroups ArmiesIn(const TFaction& faction, const TArea& theater) {
    TListGroups armies = MobileLandGroupsIn(faction, theater);
    std::erase_if(armies, [](const TGroup* group) { return !group->IsGHQStack(); });
    return armies;
}

// --- Pooling

void TakeBackCorps(TGroup& army) {
    for (TGroup* corps : army.GetChildHQStackListInRadius(army.StartSubSpace, 0)) {
        if (corps->IsGHQStack())
            corps->DetachFromGHQ();
        else if (IsMobile(*corps))
            army.AddGroup(*corps, FreeEmpty::Yes);
    }
    AI::LogAI({"_PGS_", "Gathered this stack", army.GetDebugText()});
}

bool BringsSurplusGenerals(const TGroup& group, const TGroup& army) {
    constexpr int MostOfRank2 = 3, MostOfRank1 = 5;
    const auto tooMany = [&](int rank, int most) {
        return army.CountLeaderUnits(rank) > most && group.CountLeaderUnits(rank) > 0;
    };
    return group.CountLeaderUnits(TopRank) > 0 || tooMany(2, MostOfRank2) || tooMany(1, MostOfRank1);
}

void TakeInLooseStacks(TGroup& army) {
    for (TGroup* group : LastToFirst(HomeOf(army).Groups)) {
        if (army.IsOverCommandCap()) break;
        if (group == &army || !group->IsLand() || !IsFree(*group) || !IsMobile(*group) || !group->IsPlainStack() ||
            BringsSurplusGenerals(*group, army))
            continue;
        AI::LogAI({"_PGS_", "Adding this stack", group->GetDebugText()});
        army.AddGroup(*group, FreeEmpty::Yes);
        AI::LogAI({"_PGS_", "GHQ Stack after add:", army.GetDebugText()});
    }
}

// --- Armies and staffs

/// An army whose corps elsewhere outweigh it goes to the strongest of them.
void RejoinCorps(AI& engine, TGroup& army) {
    constexpr int MergeValue = 500;
    TListGroups distant = army.Chain.ChildHQStacks;
    std::erase_if(distant,
                  [&](const TGroup* corps) { return corps->StartSubSpace == army.StartSubSpace || !IsMobile(*corps); });
    if (SumOver(distant, &TGroup::GetStrength) <= army.GetStrengthWithChildHQs(0)) return;
    AI::LogAI({"_GHQ_", Named(army), "is isolated."});

    TGroup* target = nullptr;
    for (TGroup* corps : distant)
        if ((!target || corps->GetStrength() > target->GetStrength()) &&
            engine.GetPathCost(army, corps->StartSubSpace) < Impassable)
            target = corps;
    if (!target) return;
    AI::AddGroupAgenda(army, *target, Goal::Merge, MergeValue, LockLevel::Weak);
    engine.CheckMoveOrders(army, target->StartSubSpace);
    AI::LogAI({"_GHQ_ (Isolated GHQ)", Named(army), "will seek", Named(*target), Named(HomeOf(*target))});
}

bool IsAtLarge(const TGroup& group) {
    return group.IsLand() && IsMobile(group) && !group.IsBesieged();
}

/// The staffs that serve no army, each as a group of its own.
TListGroups CollectIdleStaffs(const TFaction& faction) {
    TListGroups staffs;
    for (TGroup* group : faction.Groups.Snapshot()) {
        TUnit* staff =
            FirstWhere(group->Units, [](const TUnit& unit) { return unit.HasFamily11Element() && !unit.IsGHQUnit(); });
        if (!staff || !IsFree(*group) || !IsAtLarge(*group)) continue;
        if (group->IsPlainStack() && group->CountLeaderUnits(TopRank) > 0) continue;
        if (group->Count() == 1) {
            staffs.push_back(group);
            AI::LogAI({"_GHQ_", Named(*group), "in", Named(HomeOf(*group)), "ready to seek another group"});
        } else {
            staffs.push_back(&DetachUnit(*staff));
            AI::LogAI({"_GHQ_ (Splitting GHQ)", Named(*staffs.back()), "created in", Named(HomeOf(*group))});
        }
    }
    return staffs;
}

bool LacksOnlyAStaff(const TGroup& group) {
    constexpr int LeastSize = 8;
    constexpr double LeastRatio = 0.5;
    return IsAtLarge(group) && LocalRatioAt(group) > LeastRatio && group.CountLeaderUnits(TopRank) > 0 &&
           !group.HasElementOfFamily(Family::GHQ) && TroopSizeOf(group) >= LeastSize;
}

void SendStaffsToGenerals(AI& engine, const TFaction& faction) {
    const TListGroups staffs = CollectIdleStaffs(faction);
    if (staffs.empty()) return;
    TListGroups candidates;
    for (TGroup* group : faction.Groups)
        if (LacksOnlyAStaff(*group)) {
            candidates.push_back(group);
            AI::LogAI({"_GHQ_ (Finding 3* Candidates)", Named(*group), "added, in", Named(HomeOf(*group))});
        }
    if (candidates.empty()) return;

    for (TGroup* staff : LastToFirst(staffs)) {
        TGroup* best = nullptr;
        for (TGroup* group : candidates)
            if ((!best || group->GetStrength() > best->GetStrength()) &&
                engine.CanStratRedeploy(*staff, group->StartSubSpace))
                best = group;
        if (!best) {
            AI::LogAI({"_GHQ_ (GHQ Redeployment", Named(*staff), "failed to redeploy"});
            continue;
        }
        AI::LogAI({"_GHQ_ (GHQ Redeployment", Named(*staff), "redeploying to", Named(HomeOf(*best))});
        engine.StratRedeployToGroup(*staff, *best);
        std::erase(candidates, best);
    }
}

/// The steps for armies are run neither at sea nor where the faction has no troops.
const TArea* FirstTheaterWithTroops(const AI::TPass& pass) {
    for (const auto& theater : pass.Theaters)
        if (theater.Area->IsKindZero() && theater.Area->AI.OwnCoreLandPower != 0) return theater.Area;
    return nullptr;
}

void AttachStacksAround(AI& engine, TGroup& army, std::vector<int>& tried) {
    constexpr int LeastRadius = 3;
    const int radius =
        std::min(std::max(LeastRadius, army.GetFreeChildHQSlots()), army.GetGHQBonus(GHQRangeFor::Stacks));
    for (int picks = AIExtendTime ? 5 : 3; picks > 0 && army.GetFreeChildHQSlots() > 0; --picks) {
        TGroup* stack = engine.PickGroup(OwnerOf(army), {.Reference = &army,
                                                         .Centre = army.StartSubSpace,
                                                         .Depth = radius,
                                                         .MaxLock = LockLevel::Strong,
                                                         .Criteria = pgcPlainStackOnly | pgcStrength | pgcTimeToCenter,
                                                         .Excluded = tried});
        if (!stack) break;
        tried.push_back(stack->UID);
        if (!stack->CanCreateHQ(AllowCombined::Yes) || stack->CountLineUnits() == 0) continue;
        AI::LogAI({"_DNH_", stack->GetDebugText(), "is attached to GHQ", Named(army)});
        stack->CreateHQStack(&army, AllowCombined::Yes, WithinGHQRange::No);
    }
}

} // namespace

bool TAIEngine::PoolToGHQStack(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"PoolToGHQStack", "Entering PoolToGHQStack (_PGS_)", "Ended PoolToGHQStack", Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        TListGroups armies = ArmiesIn(faction, theater);
        std::erase_if(armies, [](const TGroup* army) { return !IsFree(*army); });
        for (TGroup* army : armies) army->SetSpecOrder(SpecialOrder::SynchMove, true);
        for (TGroup* army : armies) TakeBackCorps(*army);
        for (TGroup* army : armies)
            if (!army->Killed) TakeInLooseStacks(*army);
    });
}

bool TAIEngine::ManageGHQ(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ManageGHQ", "Entering ManageGHQ (_GHQ_)", "Ended ManageGHQ", Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        for (TGroup* group : MobileLandGroupsIn(faction, theater)) {
            if (!IsFree(*group)) continue;
            if (group->IsPlainStack() && group->CanCreateGHQ() && group->CreateGHQStack())
                LogAI({"_GHQ_", Named(*group), "has been formed up into an army"});
            if (group->IsGHQStack() && !group->IsBesieged()) RejoinCorps(*this, *group);
        }
        // Staffs travel between theaters, so this is done once for all.
        if (&theater == FirstTheaterWithTroops(Pass)) SendStaffsToGenerals(*this, faction);
    });
}

bool TAIEngine::SynchHQStacks(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"SynchHQStacks", "Entering SynchHQStacks (_SHS_)", "Ended SynchHQStacks", Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        for (TGroup* army : ArmiesIn(faction, theater)) {
            if (!army->IsMoving()) continue;
            army->SetSpecOrder(SpecialOrder::SynchMove, true);
            army->SpreadSynchMove();
        }
    });
}

bool TAIEngine::DeclareNewHQStacks(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"DeclareNewHQStacks", "Entering DeclareNewHQStacks (_DNH_)", "Ended DeclareNewHQStacks",
                           Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        TRandomPntBag<TGroup> armies;
        for (TGroup* army : ArmiesIn(faction, theater))
            if (const TSubUnit* general = army->GetGHQLeader(); general && army->GetFreeChildHQSlots() > 0)
                armies.Add(army, std::max(general->StrategicRating(), army->GetFreeChildHQSlots()));
        for (std::vector<int> tried; !armies.IsEmpty();) AttachStacksAround(*this, *armies.DrawOnce(), tried);
    });
}
