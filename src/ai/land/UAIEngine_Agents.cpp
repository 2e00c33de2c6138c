// The groups of leaders who host an agent gather reinforcements and attack its objectives.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "rules/UAIAgentDef.h"

namespace {

using AI = TAIEngine;

std::string AgentsFile(const TFaction& faction) {
    return JoinPath(AILogsFolder, AI::ReportFileName(faction, "Agents.txt"));
}

const TAIAgentDef& DefinitionOf(const TAIAgent& agent) {
    return Need(agent.GetDefinition(), "definition of an agent");
}

bool IsOverriding(const TAIAgentDef& def) {
    constexpr int LeastPriority = 1000;
    return def.Priority >= LeastPriority;
}

int LockFor(const TAIAgentDef& def) {
    return IsOverriding(def) ? LockLevel::Strong : LockLevel::Normal;
}

bool ServesRivalAgent(const TGroup& group, const TAIAgent& agent) {
    const TSubUnit* commander = group.GetCommander();
    if (!commander) return false;
    const TAIAgent* rival = nullptr;
    for (const TAIAgent* hosted : agent.GetFaction().AI.Guide->Agents.HostedBy(*commander))
        if (!rival || hosted->Priority > rival->Priority) rival = hosted;
    return rival && (!DefinitionOf(*rival).AcceptTakeOver || rival->Priority >= agent.Priority);
}

bool MayReinforce(const TGroup& group, const TGroup& host, const TAIAgent& agent) {
    const TAIAgentDef& def = DefinitionOf(agent);
    if (group.IsGHQStack() || ServesRivalAgent(group, agent)) return false;
    if (!def.AllowTOAllTags && !host.HasCommandNationTag(group.GetUnitNationTags())) return false;
    return def.HighHits < 1 || def.HighHits >= group.GetTotalHits() + host.GetTotalHits();
}

TGroup* FindReinforcement(AI& engine, const TAIAgent& agent, TGroup& host) {
    constexpr int PriorityPerLink = 150, MostLinks = 6;
    return engine.PickGroup(agent.GetFaction(),
                            {.Reference = &host,
                             .Centre = host.StartSubSpace,
                             .Depth = std::min(agent.Priority / PriorityPerLink, MostLinks),
                             .Kind = host.GetKind(),
                             .MaxLock = LockLevel::Weak,
                             .Criteria = pgcStrength | pgcTimeFromRef},
                            [&](const TGroup& group) { return MayReinforce(group, host, agent); });
}

/// What keeps the leader's group from acting for the agent this turn; nothing when it is ready.
const char* HindranceOf(const TGroup& group, const TSubUnit& leader, const TAIAgentDef& def) {
    constexpr int TooSlow = 10;
    if (group.GetCommander() != &leader) return "Agent is not on stack leader, skipped for regions list.";
    if (group.HasFixedUnit(TooSlow)) return "Agent is on a fixed leader (or too static stack), skipped";
    if (LockOf(group) > LockLevel::Normal) return "Agent is on a group with an important mission underway, skipped.";
    if (def.SkipCohesion > 0 && def.SkipCohesion >= group.GetCohesionPercent())
        return "Agent has too low cohesion, skipped this turn.";
    if (def.SkipHealth > 0 && def.SkipHealth >= group.GetHitsPercent())
        return "Agent has too low health, skipped this turn.";
    return nullptr;
}

void PlanAttack(const TAIAgent& agent, TGroup& group, TZEKStringList& report) {
    constexpr int AttackValue = 1000;
    const TAIAgentDef& def = DefinitionOf(agent);
    const TRegion* target = agent.PickNextObj(report, PercentOf(group.GetStrength(), def.Aggressivity), &group);
    if (!target) return report.AddVariants({"Agent has no objective, skipped, still active."});
    report.AddVariants({Need(group.GetCommander(), "commander").GetName(), "commander of", group.UID, group.GetName(),
                        "Pwr", group.GetStrength(), "Hits", group.GetTotalHits(), "planning Attack Move", target->UID,
                        target->Name});
    TAIAgenda& attack = AI::AddRegionAgenda(group, target->UID, Goal::Attack, AttackValue, LockFor(def));
    if (GameSim->Regions->IsEnemyStructureRegion(group.FactionUID, target->UID, TRegionCmns::JudgeBy::AnyStructure) &&
        group.GetStrength() > def.AssaultThreshold / 100.0 * target->AI.AIThreat)
        attack.Order1 = SpecialOrder::Assault;
}

void ProcessAgent(AI& engine, const TAIAgent& agent, TZEKStringList& report) {
    const auto note = [&](const char* text) {
        report.AddVariants({text, agent.UID, agent.Name, "Host:", agent.HostUID});
    };
    report.emplace_back(50, '-');
    note("Processing Agent");
    const TAIAgentDef& def = DefinitionOf(agent);
    if (def.Kind != TAIAgentDef::OnlyKind) return note("Agent Kind not handled, skipped");
    if (!agent.IsLeaderHosted(RequireHost::No)) return note("Agent Host Kind not handled, skipped");
    const TSubUnit* leader = agent.LeaderHost();
    if (!leader) return note("Agent has no valid host, skipped");
    TGroup* group = leader->GetGroup();
    if (!group) return report.AddVariants({"Agent has no group host, skipped."});

    report.AddVariants(
        {"Valid Host", leader->GetName(), "in region", group->StartSubSpace, group->GetStartRegionName()});
    if (const char* hindrance = HindranceOf(*group, *leader, def)) return report.AddVariants({hindrance});
    engine.AttractToLeaderAgent(agent, report);
    PlanAttack(agent, *group, report);
}

} // namespace

bool TAIEngine::UpdateAgents(TFaction& faction) {
    Pass.ActiveAgents.clear();
    Pass.AgentObjectives.clear();
    TAIAgents& agents = faction.AI.Guide->Agents;
    if (agents.IsEmpty()) return true;
    return Guarded("TAIEngine.UpdateAgents", false, [&] {
        TZEKStringList report;
        agents.CalcAllHosts();
        agents.CheckAchievedObjectives(report);
        for (TAIAgent* agent : agents) {
            if (agent->State != AgentState::Active) continue;
            Pass.ActiveAgents.push_back(agent);
            if (const TRegion* objective =
                    agent->IsLeaderHosted(RequireHost::Yes) ? agent->CurrentLeaderObj() : nullptr)
                Pass.AgentObjectives.AddUnique(objective->UID);
        }
        std::stable_sort(Pass.ActiveAgents.begin(), Pass.ActiveAgents.end(),
                         [](const TAIAgent* a, const TAIAgent* b) { return a->Priority < b->Priority; });

        const auto count = [&](AgentState state) {
            return CountWhere(agents, [&](const TAIAgent& agent) { return agent.State == state; });
        };
        report.insert(report.begin(), Concat("Active: ", count(AgentState::Active), " Dormant: ",
                                             count(AgentState::Dormant), " Dead: ", count(AgentState::Dead)));
        if (!WriteLines(AgentsFile(faction), report)) throw TFault("Unable to write " + AgentsFile(faction));
        return true;
    });
}

bool TAIEngine::ProcessAgents(TFaction& faction) {
    constexpr TAIStep Step{"ProcessAgents", "Entering ProcessAgents (_PCA_) - See folder AI\\xxx_Agents for details.",
                           nullptr};
    if (Pass.ActiveAgents.empty()) return true;
    return RunStep(Step, Pass, nullptr, [&] {
        const TStopwatch stopwatch;
        TZEKStringList report;
        for (const TAIAgent* agent : Pass.ActiveAgents) ProcessAgent(*this, *agent, report);
        if (!AppendFileBytes(AgentsFile(faction), JoinLines(report)))
            throw TFault("Unable to write " + AgentsFile(faction));
        LogAI({"Ended ProcessAgents ", faction.GetName(), stopwatch.Milliseconds(), "ms"});
    });
}

bool TAIEngine::AttractToLeaderAgent(const TAIAgent& agent, TZEKStringList& report) {
    constexpr int UrgentPriority = 500, UrgentValue = 1000, UsualValue = 500;
    return Guarded("TAIEngine.AttractToLeaderAgent", false, [&] {
        const TAIAgentDef& def = DefinitionOf(agent);
        TGroup& host = Need(Need(agent.LeaderHost(), "host of an agent").GetGroup(), "group of a leader");
        if (def.LowHits < host.GetTotalHits() || host.GetStackCmdPenaltyDefault() >= 1) return true;
        TGroup* group = FindReinforcement(*this, agent, host);
        if (!group) return true;

        const bool atHand = group->StartSubSpace == host.StartSubSpace;
        report.AddVariants({atHand ? "_ALA_" : "_ALA_ (Call distant Stack)", group->UID, group->GetName(),
                            atHand ? "has been transferred into" : "will reinforce", host.UID, host.GetName(),
                            host.StartSubSpace, host.GetStartRegionName()});
        if (atHand)
            host.AddGroup(*group, FreeEmpty::Yes);
        else
            AddGroupAgenda(*group, host, Goal::Merge, def.Priority >= UrgentPriority ? UrgentValue : UsualValue,
                           LockFor(def));
        return true;
    });
}
