// The last step of a faction's turn: each group draws one of its agendas and is sent on its way.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

using AI = TAIEngine;

// --- What is written down

/// The missions of a faction's groups: one table of all, and with FullDebug a list for each kind.
class TMissionReport {
public:
    void AddSummary(int kind, const std::string& summary) {
        if (!FullDebug || !IsIndexOf(kind, ByKind)) return;
        ByKind[kind].push_back(summary);
        ByKind[kind].push_back(" ");
    }

    void AddRow(const TGroup& group, const TAIAgenda& chosen, const TRegion& target) {
        std::string row =
            Concat(group.UID, ';', group.GetName(), ';', group.IsLand() ? "LAND" : "NAV", ';', group.GetStrength(), ';',
                   group.GetStartRegionName(), ";Count: ", group.Count(), "(l ", group.CountLeaderUnits(), "/L ",
                   group.CountLineUnits(), "/S ", group.CountSupportUnits(), ");", AgendaKindName(chosen.Kind), " > ",
                   Named(target), ';');
        for (int kind : Columns) {
            std::string values;
            for (const TAIAgenda* agenda : group.GetAgendas())
                if (agenda->Kind == kind) values += Concat(values.empty() ? "" : "|", agenda->GetValue());
            if (!values.empty()) row += Concat(AgendaKindName(kind), ": ", values, ';');
        }
        Table.push_back(std::move(row));
    }

    void Save(const TFaction& faction) const {
        const auto write = [&](std::string_view name, std::string_view extension, const Lines& lines) {
            const std::string path =
                JoinPath(AILogsFolder, TAIEngine::ReportFileName(faction, Concat(name, extension)));
            // The orders are worth more than the report on them.
            if (!WriteLines(path, lines)) LogMsg({"TAIEngine.ApplyAgenda", "Unable to write", path}, Error);
        };
        for (int kind = 0; kind < Goal::Count; ++kind)
            if (!ByKind[kind].empty()) write(AgendaKindName(kind), ".txt", ByKind[kind]);
        write("Agendas", ".csv", Table);
    }

private:
    // clang-format off
    static constexpr int Columns[] = {
        Goal::Attack, Goal::Defend, Goal::Intercept, Goal::Merge, Goal::Landing, Goal::KeepPosition, Goal::BreakSiege,
        Goal::AssaultStructure, Goal::ReconRaid, Goal::Resupply, Goal::Recover, Goal::GatherToGHQ, Goal::Garrison,
        Goal::WaitForHelp, Goal::NavalSuperiority, Goal::Transport, Goal::NavalDocking, Goal::NavalCalling,
        Goal::Landing, Goal::WaitForEmbarkment, Goal::NavalBlockade, Goal::PatrolConvoyBox, Goal::PatrolBlockadeBox,
        Goal::PrepareAmphibious, Goal::AmphibiousOperation, Goal::ConvoyTransport, Goal::HuntConvoyFleet,
        Goal::BlockadeBoxRun, Goal::ReserveArty, Goal::ReserveSupply, Goal::BuildDepot, Goal::Synchronize,
        Goal::RepairRailroad, Goal::Concentrate};
    // clang-format on

    std::array<Lines, Goal::Count> ByKind;
    Lines Table{"UID;Name;Type;Power;Location;Stats;Selected Mission;AGENDAS; "};
};

// --- One group

/// Chooses a group's mission and turns it into orders.
class TDispatch {
public:
    TDispatch(AI& engine, TFaction& faction, TGroup& group, TMissionReport& report, std::string& stage)
        : Engine(engine), Faction(faction), Group(group), Agendas(group.GetAgendas()), Report(report), Stage(stage) {}

    void Run() {
        AI::LogAI({" "});
        Enter("Trimming agendas ");
        TrimAgendas();

        Enter("Picking an agenda ");
        const TAIAgenda* agenda = Agendas.PickWeighted();
        if (!agenda || agenda->Kind == Goal::None || agenda->Value == 0) {
            AI::LogAI({Named(Group), "is doing nothing in", Group.GetStartRegionName(), " Power:", Group.GetStrength(),
                       " HealthPerc:", Group.GetHitsPercent()});
            ForgetOtherWays();
            Group.AI.Handled = true;
            return;
        }
        if (agenda->Lock != LockLevel::Locked) LogChoice(*agenda);
        // Or it would still follow whom it followed last turn, wherever it is sent now.
        Group.ClearInterceptTarget();

        Enter("Handling Merging Agenda for");
        if (agenda->TargetFaction != NoUID && agenda->TargetUnit != NoUID && !FollowTarget(*agenda)) return;
        if (agenda->TargetRegion == NoUID) return;
        TRegion* target = Faction.Regions->Fetch(agenda->TargetRegion);
        if (!target)
            return AI::LogAI({Named(Group), "is targeting an unknown region (UID)", agenda->TargetRegion},
                             AI::ErrorLogLevel());

        Enter("PF'ing ");
        const bool takesAnothersWay = agenda->Kind == Goal::Synchronize && !IsTrapped(Group);
        if (!takesAnothersWay && !FindWayTo(*target)) {
            Group.AI.Handled = true;
            Group.CancelMove(Unlink::No); // the troops that it lands go ashore all the same
            return;
        }
        SetOutFor(*target);

        if (FollowsAGroup(*agenda) && !Group.HasInterceptTarget()) {
            Group.AI.Handled = true;
            return;
        }
        Summarize(*agenda, *target);
        Enter("FinalizeGroupAgenda ");
        Engine.FinalizeGroupAgenda(Faction, Group, *agenda);
    }

private:
    void Enter(std::string_view stage) { Stage = Concat(stage, Named(Group)); }
    const TAIAgenda* Best(int kind) const { return Agendas.BestOfKinds({kind}); }
    void KeepOnly(int kind) { Agendas.KeepKinds({kind}, BestOnly::Yes); }

    bool IsAimedHere(int kind) const {
        const TAIAgenda* agenda = Best(kind);
        return agenda && agenda->TargetRegion == Group.StartSubSpace;
    }

    static bool FollowsAGroup(const TAIAgenda& agenda) {
        return TGoalSet{Goal::Intercept, Goal::Merge, Goal::Synchronize}.Has(agenda.Kind);
    }

    /// Some missions are not left to chance.
    void TrimAgendas() {
        if (Agendas.HasKindIn({Goal::Landing})) {
            KeepOnly(Goal::Landing);
            AI::LogAI({Group.GetDebugText(), "Keeping only Disembark goal."});
        }
        if (JoinsAnInterception()) {
            KeepOnly(Goal::Merge);
            AI::LogAI({Group.GetDebugText(), "Keeping only Merge tw Master goal."});
        }
        if (IsLastGuard()) {
            KeepOnly(Goal::Garrison);
            AI::LogAI({Group.GetDebugText(), "Keeping only the Garrison goal for", Named(HomeOf(Group))});
        }
        DropNeedlessCall();
        // Later steps may have taken its troops away.
        if (Group.IsLand() && !Group.IsGHQStack() && Group.CountLineUnits() == 0) Agendas.RemoveKinds({Goal::Attack});
        if (CoversALanding()) {
            Agendas.RemoveKinds({Goal::NavalDocking, Goal::NavalCalling});
            AI::LogAI({Group.GetDebugText(),
                       "a landing is planned, aborting Docking&Calling ops in favor of Naval Superiority"});
        }
        if (IsAimedHere(Goal::Attack)) {
            KeepOnly(Goal::Attack);
            AI::LogAI(
                {Group.GetDebugText(), "Keeping only the Best Attack (is Assault) goal for", Named(HomeOf(Group))});
        }
        if (IsStarving() && Best(Goal::Resupply)) KeepOnly(Goal::Resupply);
        DropLostCauses();
    }

    /// The enemy's country feeds nobody.
    bool IsStarving() const {
        return Group.GetSupplyState() == SupplyState::Unsupplied ||
               (Group.IsLand() && MustGoForFood(Group) && Faction.IsAtWarWith(HomeOf(Group).GetCmn().Owner));
    }

    bool JoinsAnInterception() const {
        const TAIAgenda* merge = Best(Goal::Merge);
        const TUnit* unit =
            merge && merge->TargetFaction == Faction.UID ? Faction.GetUnitByUID(merge->TargetUnit) : nullptr;
        return unit && unit->GetParentGroup()->GetAgendas().BestOfKinds({Goal::Intercept});
    }

    /// A small group that alone holds a place of value.
    bool IsLastGuard() const {
        constexpr double SafeRatio = 3;
        const double ratio = LocalRatioAt(Group);
        if (!IsAimedHere(Goal::Garrison) || ratio >= SafeRatio || Group.GetStrength() > ratio * 100) return false;
        const TCommitment guards{.Elsewhere = false, .Kind = ForceKind::Land, .Goals = {Goal::None, Goal::Garrison}};
        return GameSim->Regions->GetStrategicValue(Faction, Group.StartSubSpace, ValueFor::Faction) > 0 &&
               AI::GetCommittedPower(Faction, Group.StartSubSpace, guards) == Group.GetStrength();
    }

    /// So that it gets a mission that can succeed.
    void DropLostCauses() {
        constexpr TGoalSet Attacks{Goal::Attack, Goal::Intercept, Goal::BreakSiege};
        constexpr TGoalSet Marches = Attacks + TGoalSet{Goal::Defend, Goal::Garrison, Goal::Concentrate};
        for (const TAIAgenda* agenda : Agendas.Snapshot()) {
            const TRegion* target = Faction.Regions->Find(agenda->TargetRegion);
            if (!Group.IsLand() || !target || !(target == &HomeOf(Group) ? Attacks : Marches).Has(agenda->Kind))
                continue;
            if (!AI::IsLostBattle(target->AI.AIOppPower, PowerFor(*target, Marches))) continue;
            AI::LogAI({Group.GetDebugText(), "gives up a lost cause:", agenda->GetDebugText()});
            Agendas.Remove(agenda);
        }
    }

    /// What fights there already, and the group with all who want to go.
    int PowerFor(const TRegion& target, TGoalSet goals) const {
        if (&target == &HomeOf(Group)) return target.AI.AIOwnPower;
        const TCommitment comers{.Here = false, .Kind = ForceKind::Land, .Goals = goals};
        return target.AI.AIOwnPower + std::max(Group.GetStrengthWithChildHQs(CorpsAtHandRadius),
                                               AI::GetCommittedPower(Faction, target.UID, comers));
    }

    void DropNeedlessCall() {
        TAIAgenda* call = Agendas.BestOfKinds({Goal::NavalCalling});
        if (!call || Group.GetTransportCapacity() <= 0) return;
        TRegion* port = Faction.Regions->Fetch(call->TargetRegion);
        if (!port || AI::HasCallingGroup(*port)) return;
        call->Value = 0;
        AI::LogAI({Group.GetDebugText(),
                   "had a naval docking mission but no group is waiting anymore, setting to 0 the value",
                   Named(*port)});
    }

    const std::vector<int>& PlannedLandings() const { return Faction.AI.Guide->LandingOps.PlannedRegions; }

    bool CoversALanding() const {
        const TAIAgenda* patrol = Best(Goal::NavalSuperiority);
        if (!patrol) return false;
        for (int beach : PlannedLandings())
            if (const TRegion* water = AI::GetLandingWaterRegion(Faction, Faction.Regions->At(beach));
                water && water->UID == patrol->TargetRegion)
                return true;
        return false;
    }

    void LogChoice(const TAIAgenda& chosen) const {
        AI::LogAI({"List of Agendas for", Group.GetDebugText()});
        int number = 0;
        for (const TAIAgenda* agenda : Agendas) AI::LogAI({"Agenda ", ++number, " :", agenda->GetDebugText()});
        AI::LogAI({"Choosen Agenda:", chosen.GetDebugText()});
    }

    TUnit* FindTargetUnit(const TAIAgenda& agenda, const char* purpose) const {
        const TFaction* owner = GameSim->Factions->GetFactionByUID(agenda.TargetFaction);
        TUnit* unit = owner ? owner->GetUnitByUID(agenda.TargetUnit) : nullptr;
        if (!owner)
            AI::LogAI({purpose, Named(Group), "is targeting an unknown Faction (UID)", agenda.TargetFaction});
        else if (!unit)
            AI::LogAI({purpose, Named(Group), "is targeting an unknown Unit (UID)", agenda.TargetUnit, "Faction",
                       owner->GetName()});
        return unit;
    }

    void AimAt(const TAIAgenda& agenda) {
        Group.InterceptFactionUID = agenda.TargetFaction;
        Group.InterceptUnitUID = agenda.TargetUnit;
    }

    /// False when there is nothing left to order: the target is gone, or the group has joined it.
    bool FollowTarget(const TAIAgenda& agenda) {
        const bool intercepts = agenda.Kind == Goal::Intercept;
        if (!intercepts && agenda.Kind != Goal::Synchronize) return HeadForMaster(agenda);
        if (!FindTargetUnit(agenda, intercepts ? "(intercept)" : "(synchronize)")) return false;
        AimAt(agenda);
        if (intercepts && Group.IsGHQStack()) Group.SpreadSynchMove();
        return true;
    }

    bool HeadForMaster(const TAIAgenda& agenda) {
        if (agenda.TargetFaction != Faction.UID) {
            AI::LogAI({"(agregate)", Named(Group), "is targeting another Faction (UID)", agenda.TargetFaction});
            return false;
        }
        const TUnit* unit = FindTargetUnit(agenda, "(agregate)");
        if (!unit || unit->GetParentGroup() == &Group) return false;
        TGroup& master = *unit->GetParentGroup();
        if (master.StartSubSpace == Group.StartSubSpace) {
            AI::LogAI({Named(Group), Group.GetStartRegionName(), "has been merged in ", Named(master)});
            master.AddGroup(Group, FreeEmpty::Yes);
            return false;
        }
        AI::LogAI({Named(Group), Group.GetStartRegionName(), "Health:", Group.GetHitsPercent(), "% will target ",
                   Named(master)});
        AimAt(agenda);
        return true;
    }

    /// Whether the fleet's business takes it past stronger enemies.
    bool BravesThreats(TRegion& target) const {
        if (Agendas.BestOfKinds({Goal::HuntConvoyFleet, Goal::BlockadeBoxRun})) return true;
        if (!Engine.HasNavalSuperiority(Faction, target))
            AI::LogAI({"ApplyAgenda, Full Pathfinding:", Named(Group),
                       ", destination,  is not in friendly water and the mission is not ignoring threats.",
                       Named(target)});
        return Best(Goal::AmphibiousOperation) || (!PlannedLandings().empty() && Best(Goal::NavalSuperiority));
    }

    /// Its beach is next door. The fleet that lands it goes further.
    bool IsGoingAshore() const { return Group.IsLand() && Group.LinkedGroupUID != NoUID; }

    /// Gives the group its path. Whatever it has left of an earlier march leads elsewhere.
    bool FindWayTo(TRegion& target) {
        ScopedValue fearless(GameSim->Host->Planning.PlanningTransport, Group.IsNaval() && BravesThreats(target));
        if (IsGoingAshore()) return true;
        Group.Path.clear();
        if (target.UID == Group.StartSubSpace) return true;
        if (Engine.GetPathCost(Group, target.UID, RefreshCost::Yes, KeepPath::Yes) >= Impassable) {
            AI::LogAI({"ApplyAgenda, Full Pathfinding:", Named(Group), "unable to reach", target.Name,
                       "(can be too much threat along the path)"});
            return false;
        }
        const auto isForbidden = [&](int regionUID) {
            return Faction.AI.Guide->GetInterest(regionUID) <= TAIFactionGuide::ForbiddenInterest;
        };
        if (!aiLocalInterestMoveCost || std::none_of(Group.Path.begin(), Group.Path.end(), isForbidden)) return true;
        AI::LogAI({"ApplyAgenda, Full Pathfinding:", Named(Group),
                   "is prohibited from entering a region along the path toward", target.Name, "cancelling agenda."});
        return false;
    }

    /// Some steps ask for the way to a place and leave it with the group, which would then march by that place.
    void ForgetOtherWays() {
        if (!Group.Path.empty() && Group.Path.back() != Group.EndSubSpace) Group.Path.clear();
    }

    void SetOutFor(const TRegion& target) {
        Group.SetDestination(target.UID);
        ForgetOtherWays();
        Group.ResetCounterPositions();
        if (IsGoingAshore() && target.UID != Group.StartSubSpace) Group.Path = {Group.StartSubSpace, target.UID};
    }

    void Summarize(const TAIAgenda& agenda, const TRegion& target) {
        std::string summary =
            Concat(Group.UID, '-', Group.GetName(), " Power:", Group.GetStrength(), " Health:", Group.GetHitsPercent(),
                   "% ", Group.GetStartRegionName(), '>', target.Name, " Mission:", AgendaKindName(agenda.Kind));
        if (FollowsAGroup(agenda) && Group.InterceptFactionUID != Faction.UID)
            if (const TUnit* quarry = GameSim->Factions->GetUnitByUID(Group.InterceptUnitUID))
                summary += Concat(' ', quarry->GetName());
        summary += Concat(" Fitness:", agenda.Fitness, "% Need:", target.AI.AINeed, " Threat:", target.AI.AIThreat,
                          " GoalValue: ", agenda.GetValue());
        if (IsMobile(Group)) AI::LogAI({summary});
        Report.AddSummary(agenda.Kind, summary);
        Group.AIComment = std::move(summary);
        if (!Group.HasFixedUnit()) Report.AddRow(Group, agenda, target);
    }

    AI& Engine;
    TFaction& Faction;
    TGroup& Group;
    TAIAgendas& Agendas;
    TMissionReport& Report;
    std::string& Stage;
};

// --- Small stacks that go the same way

bool IsLooseStack(const TGroup& group) {
    return group.IsPlainStack() && group.CountLineUnits() > 0 && group.GetStackCmdPenaltyDefault() < 1 &&
           group.LinkedGroupUID == NoUID && IsMobile(group);
}

bool MergeOnePair(AI& engine, const TRegion& region, std::string& stage) {
    constexpr int MostTimeGap = 25;
    TListGroups stacks = LastToFirst(region.Groups);
    std::erase_if(stacks, [](const TGroup* group) { return !IsLooseStack(*group); });
    for (TGroup* first : stacks)
        for (TGroup* second : stacks) {
            if (first == second || first->EndSubSpace != second->EndSubSpace || first->GetKind() != second->GetKind() ||
                second->HasFixedUnit(AI::StaticMoveRatio) || engine.GetTravelTimeGap(*first, *second) > MostTimeGap)
                continue;
            stage = "Merging-AutoMerge|" + region.Name;
            if (first->Count() < second->Count()) std::swap(first, second);
            AI::LogAI({Named(*second), "will be merged into", Named(*first), "in region", region.Name});
            return first->AddGroup(*second, FreeEmpty::Yes);
        }
    return false;
}

void AutoMerge(AI& engine, const TFaction& faction, std::string& stage) {
    AI::LogAI({" "});
    AI::LogAI({"ApplyAgenda", "AutoMerge"});
    for (const TRegion* region : faction.Regions->Snapshot()) {
        if (region->Groups.size() < 2) continue;
        stage = "AutoMerge|" + region->Name;
        while (MergeOnePair(engine, *region, stage)) {
        }
    }
}

// --- The theaters

struct TTheaterStep {
    const char* Name;
    bool (AI::*Run)(TFaction&, TArea&);
};

/// These still give agendas.
constexpr TTheaterStep BeforeOrders[] = {
    {"ReceiveArties", &AI::ReceiveArties},
    {"ReceiveSupplies", &AI::ReceiveSupplies},
    {"GatherUnits", &AI::GatherUnits},
    {"GatherGarrisons", &AI::GatherGarrisons},
};

/// The stacks that these form take over the orders of those that they come from.
constexpr TTheaterStep AfterOrders[] = {
    {"ManageHQStacks", &AI::ManageHQStacks},
    {"SynchHQStacks", &AI::SynchHQStacks},
    {"DeclareNewHQStacks", &AI::DeclareNewHQStacks},
    {"SplitLargeStacks", &AI::SplitLargeStacks},
};

void RunAll(AI& engine, std::span<const TTheaterStep> steps, TFaction& faction, TArea& theater, std::string& stage) {
    for (const TTheaterStep& step : steps) {
        stage = step.Name;
        (engine.*step.Run)(faction, theater);
    }
}

bool IsOrderedFrom(const TArea& theater, const TGroup& group) {
    if (group.IsLand()) return theater.IsCoreRegion(group.StartSubSpace);
    return !group.IsNaval() || theater.ContainsRegion(group.StartSubSpace);
}

void OrderTheater(AI& engine, TFaction& faction, TArea& theater, TMissionReport& report, std::string& stage) {
    const TTheaterFigures& figures = theater.AI;
    AI::LogAI({" "});
    AI::LogAI({"*** Theater: ", theater.Name,
               Concat("(Ext:", FormatFixed(figures.LandRatio, 2), " - Core:", FormatFixed(figures.LandCoreRatio, 2),
                      " - Nav:", FormatFixed(figures.NavalRatio, 2), ") ***")});
    RunAll(engine, BeforeOrders, faction, theater, stage);
    for (TGroup* group : LastToFirst(faction.Groups))
        if (!group->Killed && !group->AI.Handled && !group->IsEmpty() && IsOrderedFrom(theater, *group))
            TDispatch(engine, faction, *group, report, stage).Run();
}

} // namespace

bool TAIEngine::ApplyAgenda(TFaction& faction) {
    std::string stage;
    try {
        LogAI({" "});
        LogAI({"############ Starting ApplyAgenda: ", faction.GetName(), " ############"});
        LogAI({" "});
        stage = "BlockadeHarbors";
        for (const auto& [theater, prevalence] : Pass.Theaters) {
            if (theater->IsKindZero()) continue;
            LogAI({" "});
            LogAI({"*** Theater: ", theater->Name, "( NavRatio:", FormatFixed(theater->AI.NavalRatio, 2), ") ***"});
            BlockadeHarbors(faction, *theater);
        }

        TMissionReport report;
        for (const auto& theater : Pass.Theaters) OrderTheater(*this, faction, *theater.Area, report, stage);

        SplitStaticUnits(faction);
        for (const auto& theater : Pass.Theaters) RunAll(*this, AfterOrders, faction, *theater.Area, stage);
        stage = "ReviewMarches"; // when the corps know whether they march with their armies
        ReviewMarches(faction);
        PromoteLeaders(faction);
        for (TGroup* group : LastToFirst(faction.Groups)) group->UpdateName();
        AutoMerge(*this, faction, stage);
        stage = "DismissUnfedTroops"; // or they would be merged into others again
        DismissUnfedTroops(faction);
        report.Save(faction);
        return true;
    } catch (const std::exception& failure) {
        LogMsg({"TAIEngine.ApplyAgenda", "Exception caught:", failure.what(), "LogStep:", stage}, Error);
        return false;
    }
}
