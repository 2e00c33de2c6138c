// Corps: HQ stacks are formed out of their armies and kept at a size that their generals can command.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"
#include "rules/UAIAgentDef.h"

namespace {

using AI = TAIEngine;

// In command points needed
constexpr int SmallCorps = 8, FullCorps = 16;

TUnit* PickSpareLeader(const TGroup& group, int rank, bool byRating) {
    return group.PickLeaderUnit(rank, {.ExcludeCommandUnits = true, .Kind = ForceKind::Land, .Weighted = byRating});
}

/// Troops that are landing stay together: whoever left them now would have no fleet, and could stay behind at sea.
bool MayBeDivided(const TGroup& stack) {
    return stack.Count() >= 2 && !stack.IsToBeUnloaded();
}

// --- Forming a stack around a leader

/// Moves a balanced share of a large stack to a leader who has just left it.
class TStackFiller {
public:
    /// `corpsOf` is the army when the new stack is one of its corps; those have a limit of their own.
    TStackFiller(TGroup& source, TGroup& stack, const TGroup* corpsOf) : Source(source), Stack(stack), Army(corpsOf) {}

    /// True when any troops have moved.
    bool Run() {
        {
            ScopedValue filling(Stack.Merging, true);
            Stack.CopyOrdersFrom(Source);
            if (TakeMixedRound(2, {SubType::Artillery, SubType::Supply}) && TakeMixedRound(1, {SubType::Artillery}) &&
                TakeLineRound(3))
                for (int rank = 1; rank <= TSubUnit::MaxLeaderRank; ++rank) TakeLeaderIfShort(rank);
        }
        Stack.Update(UpdateLevel::Full);
        return MovedTroops;
    }

private:
    bool Take(TUnit* unit) { return unit && Stack.AddUnit(*unit, UpdateLevel::Full); }
    bool SourceIsSpent() const { return Source.Count() < 2; }

    void TakeLineUnit() {
        if (!SourceIsSpent() && Take(Source.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes))) MovedTroops = true;
    }

    void TakeSupport(int subType) {
        if (!SourceIsSpent() &&
            Take(Source.PickUnitOfSubTypes({subType}, SkipLoneLeaders::Yes, PickCriterion::Strength)))
            MovedTroops = true;
    }

    bool IsShortOfCommand() const {
        Stack.CalcCommands();
        return Stack.GetCommandSurplus() < 0;
    }

    void TakeLeaderIfShort(int rank) {
        if (IsShortOfCommand() && !SourceIsSpent()) Take(PickSpareLeader(Source, rank, false));
    }

    bool IsOverLimit() const {
        if (!Army) return false;
        const TSubUnit* general = Army->GetGHQLeader();
        Stack.CalcCommands();
        return Stack.GetCommandCap() + (general ? general->StrategicRating() : 0) + ldrGHQCommandModifier <
               Stack.GetCommandNeed();
    }

    // The rounds give false when the filling is to stop.

    bool TakeMixedRound(int passes, std::initializer_list<int> support) {
        for (int pass = 0; pass < passes; ++pass) {
            TakeLineUnit();
            for (int subType : support) TakeSupport(subType);
            if (SourceIsSpent()) return false;
            TakeLeaderIfShort(1);
            if (IsOverLimit()) return false;
        }
        TakeLeaderIfShort(2);
        return !IsOverLimit() && !IsShortOfCommand();
    }

    bool TakeLineRound(int passes) {
        for (int pass = 0; pass < passes; ++pass) {
            TakeLineUnit();
            if (IsOverLimit()) return false;
        }
        return true;
    }

    TGroup& Source;
    TGroup& Stack;
    const TGroup* Army;
    bool MovedTroops = false;
};

TSubUnit* ChooseCorpsCommander(const TGroup& army) {
    constexpr int LeastRank = 2;
    TSubUnit* best = nullptr;
    for (const TUnit* unit : army.Units)
        if (TSubUnit* leader = unit->IsGHQUnit() ? nullptr : unit->GetLeader();
            leader && leader->GetLeaderRank() >= LeastRank && leader->GetModel().CanBeHQStack &&
            (!best || leader->GetLeaderRatingSum() >= best->GetLeaderRatingSum()))
            best = leader;
    return best;
}

/// True when a corps with troops was formed, so that another may follow.
bool FormCorps(TGroup& army) {
    constexpr int LeastLineSize = 4;
    if (!army.IsGHQStack() || army.CountLineUnits(CountUnitsBy::Size) < LeastLineSize || !MayBeDivided(army) ||
        army.GetFreeChildHQSlots() <= 0 || OwnerOf(army).GetHQStacksLeft(CommandLevel::HQ) <= 0)
        return false;
    const TSubUnit* leader = ChooseCorpsCommander(army);
    if (!leader) return false;
    AI::LogAI({"_MHS_ (Reform HQStack)", leader->UID, leader->GetName(), "will form a stack from", Named(army)});

    TGroup& corps = DetachUnit(*leader->GetUnit());
    if (corps.CreateHQStack(&army, AllowCombined::Yes, WithinGHQRange::No) != HQCreation::Done) {
        LogMsg({"ManageHQStacks", "Erroneous Logic while forming HQStacks, please report to the team.", corps.UID,
                corps.GetName()},
               Error, HostLog);
        army.AddGroup(corps, FreeEmpty::Yes);
        return false;
    }
    const bool hasTroops = TStackFiller(army, corps, &army).Run();
    AI::LogAI({"_MHS_ (Reform HQStack)", corps.GetDebugText(), "formed"});
    return hasTroops;
}

// --- Balancing

void GiveOneUnit(const char* label, TGroup& giver, TGroup& receiver) {
    if (giver.Count() < 2) return;
    TUnit* unit = giver.PickTroopUnit(LineUnitsOnly::No, WeighByHits::No);
    if (unit && unit->HasLeader()) unit = giver.PickTroopUnit(LineUnitsOnly::No, WeighByHits::Yes);
    if (unit && unit->HasLeader()) unit = giver.PickRandomUnit();
    if (unit && !unit->HasLeader() && receiver.AddUnit(*unit, UpdateLevel::Full))
        AI::LogAI({label, Named(receiver), "received", Named(*unit), "from", Named(giver)});
}

void ShareWithSiblings(TGroup& corps) {
    if (corps.GetCommandSurplus() >= 0) return;
    for (TGroup* other : TListGroups(HomeOf(corps).Groups))
        if (other != &corps && other->IsHQStack() && corps.SharesGHQWith(*other) &&
            other->GetCommandNeed() < FullCorps - SmallCorps)
            GiveOneUnit("_MHS_ (HQStack gives)", corps, *other);
}

/// The best stack near by that passes the test and is not full.
template <class Test>
TGroup* FindPartner(AI& engine, TGroup& corps, unsigned filter, int maxLock, Test suits) {
    constexpr int Radius = 3;
    return engine.PickGroup(OwnerOf(corps),
                            {.Reference = &corps,
                             .Centre = corps.StartSubSpace,
                             .Depth = Radius,
                             .MaxLock = maxLock,
                             .Criteria = pgcStrength | pgcTimeToCenter | filter},
                            [&](const TGroup& other) { return other.GetCommandNeed() < FullCorps && suits(other); });
}

/// The orders of this turn are given already, so the request stands for the next.
void RequestMerge(TGroup& group, TGroup& target, int value) {
    if (TAIAgenda* merge = AI::AddGroupAgenda(group, target, Goal::Merge, value, LockLevel::Weak)) ++merge->EndTurn;
}

/// True when the corps has found a stack to take in, or a sibling to join.
bool Strengthen(AI& engine, TGroup& corps, TGroup& army) {
    constexpr int CallValue = 500, JoinValue = 100;
    if (army.StartSubSpace == corps.StartSubSpace && army.GetCommandNeed() >= SmallCorps && IsMobile(army))
        GiveOneUnit("_MHS_ (GHQStack gives)", army, corps);

    if (TGroup* loose =
            FindPartner(engine, corps, pgcPlainStackOnly, LockLevel::Weak, [](const TGroup&) { return true; })) {
        if (loose->StartSubSpace == corps.StartSubSpace) {
            AI::LogAI({"_MHS_", Named(*loose), "has been transferred into", Named(corps), Named(HomeOf(corps))});
            corps.AddGroup(*loose, FreeEmpty::Yes);
        } else {
            RequestMerge(*loose, corps, CallValue);
            AI::LogAI({"_MHS_ (Call distant Indep Stack)", Named(*loose), "will reinforce", Named(corps),
                       Named(HomeOf(corps))});
        }
        return true;
    }
    const auto join = [&](const char* label, const char* remark, TGroup& target) {
        RequestMerge(corps, target, JoinValue);
        AI::LogAI({label, Named(corps), remark, Named(target), Named(HomeOf(target))});
    };
    const auto isSibling = [&](const TGroup& other) { return other.GetGHQGroup() == &army; };
    if (TGroup* sibling = FindPartner(engine, corps, 0, LockLevel::Strong, isSibling)) {
        join("_MHS_ (Merge distant HQ Stack)", "will reinforce HQ Stack", *sibling);
        return true;
    }
    if (army.StartSubSpace != corps.StartSubSpace && engine.GetPathCost(corps, army.StartSubSpace) < Impassable)
        join("_MHS_ (Merge distant GHQ Stack)", "will reinforce GHQ Stack", army);
    return false;
}

void SplitOverloaded(TGroup& corps, TGroup& army) {
    const auto isOverloaded = [&] { return corps.GetCommandSurplus() < 0 && MayBeDivided(corps); };
    if (!isOverloaded() || corps.GetAgendas().HasKindIn({Goal::Intercept})) return;
    TGroup* half = corps.Split(
        {.LineCount = 1, .LineKeep = 1, .ArtilleryCount = 1, .ArtilleryKeep = 1, .SupplyCount = 1, .SupplyKeep = 1});
    if (!half) return;
    const auto move = [&](TUnit* unit) { return unit && half->AddUnit(*unit, UpdateLevel::Full); };
    while (isOverloaded() && half->CountLineUnits() < corps.CountLineUnits())
        if (!move(corps.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::No))) break;
    for (const auto& [rank, command] : {std::pair{2, ldrCommandMaximaRank2}, std::pair{1, ldrCommandMaximaRank1}})
        if (half->GetCommandSurplus() < 0 && corps.GetLeadersCommandSurplus() >= command)
            move(PickSpareLeader(corps, rank, true));

    OrderIfUsable(corps, SpecialOrder::SynchMove);
    half->CreateHQStack(&army, AllowCombined::Yes, WithinGHQRange::No);
    half->CopyOrdersFrom(corps);
    half->Update(UpdateLevel::Full);
    AI::LogAI({"_MHS_ (HQStack create new)", Named(*half), "created from", Named(corps)});
}

void Balance(AI& engine, TGroup& corps, TGroup& army) {
    if (corps.GetCommandNeed() > SmallCorps)
        ShareWithSiblings(corps);
    else if (Strengthen(engine, corps, army))
        return;
    SplitOverloaded(corps, army);
}

void Flock(AI& engine, TGroup& corps, const TGroup& army) {
    if (army.StartSubSpace == corps.StartSubSpace || corps.GetAgendas().HasKindIn(PressingGoals)) return;
    const int days = engine.GetPathCost(corps, army.StartSubSpace);
    if (days >= Impassable || days <= GetFlockingDays(corps, army)) return;
    TAIAgenda& agenda =
        AI::AddAgenda(corps, {.Kind = Goal::Concentrate,
                              .Value = corps.GetStrength(),
                              .Region = army.StartSubSpace,
                              .Fitness = std::min(100, StepsBetween(corps.StartSubSpace, army.StartSubSpace) * 10),
                              .Turns = 2});
    FollowGroup(agenda, army);
    AI::LogAI({"_MHS_ (Flocking)", agenda.GetDebugText(), "concentrating toward", Named(army),
               "in region:", army.GetStartRegionName()});
}

/// Nothing for a group that is no corps, or no longer one.
TGroup* RefreshArmyOf(TGroup& group) {
    if (group.Killed || !group.IsHQStack()) return nullptr;
    group.LinkToGHQ(RefreshChildren::No);
    return group.GetGHQGroup();
}

// --- Stacks beyond their commander

bool IsKeptByAgent(const TGroup& stack) {
    const TAIAgentDef* def = AgentDefOf(stack);
    return def && stack.GetTotalHits() < def->HighHits;
}

/// True when troops have left it, so that more may follow.
bool SplitOffCommand(TGroup& stack) {
    if (!MayBeDivided(stack) || stack.GetStackCmdPenaltyDefault() < 1 || IsKeptByAgent(stack) ||
        stack.CountLeaderUnits() < 2)
        return false;
    constexpr TLeaderPick Deputy{
        .ExcludeCommandUnits = true, .Kind = ForceKind::Land, .IncludeLeadersWithTroops = true, .Weighted = true};
    TUnit* leader = stack.PickLeaderUnit(3, Deputy);
    if (!leader) leader = stack.PickLeaderUnit(2, Deputy);
    if (!leader) return false;
    AI::LogAI({"Splitting stack", stack.GetDebugText(), "Leader", Named(*leader)});
    AI::LogAI({"_SLS_ (Split LargeStack)", Named(*leader), "will form a stack from", Named(stack)});
    TGroup& command = DetachUnit(*leader);
    const bool hasTroops = TStackFiller(stack, command, nullptr).Run();
    AI::LogAI({"Ended splitting stack", stack.GetDebugText()});
    AI::LogAI({"_SLS_ ", command.GetDebugText(), "formed"});
    return hasTroops;
}

} // namespace

bool TAIEngine::ManageHQStacks(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ManageHQStacks", "Entering ManageHQStacks (_MHS_)", "Ended ManageHQStacks", Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        for (TGroup* group : MobileLandGroupsIn(faction, theater))
            while (FormCorps(*group)) {
            }
        for (TGroup* group : LastToFirst(MobileLandGroupsIn(faction, theater)))
            if (TGroup* army = RefreshArmyOf(*group)) Balance(*this, *group, *army);
        for (TGroup* group : MobileLandGroupsIn(faction, theater))
            if (const TGroup* army = RefreshArmyOf(*group)) Flock(*this, *group, *army);
    });
}

bool TAIEngine::SplitLargeStacks(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"SplitLargeStacks", "Entering SplitLargeStacks (_SLS_)", "Ended SplitLargeStacks",
                           Gate::Troops};
    if (rulCommandChain == 0) return true;
    return RunStep(Step, Pass, &theater, [&] {
        for (TGroup* stack : MobileLandGroupsIn(faction, theater)) {
            if (stack->GetStackCmdPenaltyDefault() < faction.GetAILimit() ||
                stack->CountLineUnits(CountUnitsBy::Size) < ldrCommandMaximaRank2)
                continue;
            LogAI({"Adding stack", stack->GetDebugText()});
            while (SplitOffCommand(*stack)) {
            }
        }
    });
}
