// The objectives of agents: which are achieved, and which comes next.
#include "ai/UAIAgent.h"
#include "ai/UAIEngine.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "rules/UAIAgentDef.h"

namespace {

namespace ObjectiveRule {
enum : int { Random = 1, FIFO = 2, FollowTrack = 3 };
}

const TGroup* HostGroup(const TAIAgent& agent, const char* asker) {
    if (!agent.IsLeaderHosted(RequireHost::No)) {
        LogMsg({asker, "Is not hosted by leader."}, Error);
        return nullptr;
    }
    const TSubUnit* leader = agent.LeaderHost();
    return leader ? leader->GetGroup() : nullptr;
}

bool IsEnemyLand(const TFaction& faction, int regionUID) {
    const TRegionCmn* record = GameSim->Regions->Fetch(regionUID);
    return record && record->Owner && record->Owner->IsEnemyOf(faction);
}

/// The choice of an agent's next objective.
struct TObjectiveChoice {
    const TAIAgent& Agent;
    const TAIAgentDef& Def;
    TZEKStringList& Log;
    int ThreatLimit;
    TGroup* Group;

    int FailuresAllowed() const { return std::max(1, Agent.Priority / 100); }
    TRegion& ViewOf(int regionUID) const { return Agent.GetFaction().Regions->At(regionUID); }

    bool IsTooDefended(const TRegion& region) const {
        return Def.RecklessDuration + Agent.TurnAdded < GameSim->CurrentTurn && region.AI.AIThreat > ThreatLimit;
    }

    bool IsUnreachable(const TRegion& region) const {
        return Group && GameSim->Host->AIEngine->GetPathCost(*Group, region.UID, RefreshCost::Yes, KeepPath::No,
                                                             UseShared::No) >= Impassable;
    }

    TRegion* Picked(const char* how, TRegion& region) const {
        Log.AddVariants({"Agent", Agent.UID, Agent.Name, "Host:", Agent.HostUID, how, region.UID, region.Name});
        return &region;
    }

    /// An unreachable region counts as two failures.
    TRegion* ByChance() const {
        TRandomPntBag<TRegion> bag;
        for (int regionUID : Agent.ObjectiveRegions)
            if (IsEnemyLand(Agent.GetFaction(), regionUID)) bag.Add(&ViewOf(regionUID));
        for (int failures = 0; !bag.IsEmpty() && failures < FailuresAllowed(); ++failures) {
            TRegion& region = *bag.Draw(RemoveDrawn::Yes);
            if (IsTooDefended(region)) continue;
            if (!IsUnreachable(region)) return Picked("Picked region (Random)", region);
            ++failures;
        }
        return nullptr;
    }

    /// The hour of the day chooses among the first few, so that the choice holds from turn to turn of one sitting.
    TRegion* AmongTheFirst() const {
        std::vector<TRegion*> candidates;
        int failures = 0;
        const TIntList& objectives = Agent.ObjectiveRegions;
        for (int index = 0; index < objectives.Count() && failures <= FailuresAllowed(); ++index) {
            if (Agent.IsAchievedRegion(objectives[index])) continue;
            TRegion& region = ViewOf(objectives[index]);
            if (IsTooDefended(region) || IsUnreachable(region)) {
                ++failures;
                continue;
            }
            candidates.push_back(&region);
            Log.AddVariants({"Agent", Agent.UID, Agent.Name, "Host:", Agent.HostUID, "Adding region (FIFO)", region.UID,
                             region.Name, "SearchDepth (cu/max)", candidates.size(), Def.FIFODepth});
            if (CountOf(candidates) == Def.FIFODepth || index == objectives.Count() - 1)
                return Picked("Picking region (FIFO)", *candidates[platform::LocalTime().Hour % candidates.size()]);
        }
        return candidates.empty() ? nullptr : candidates.back();
    }

    TRegion* NextOnTrack() const {
        const TIntList& objectives = Agent.ObjectiveRegions;
        TRegion* current = Agent.CurrentLeaderObj();
        if (!current) return &ViewOf(objectives.front());
        if (Group && Group->IsMoving()) return Group->pEndRegion();
        if (!Agent.IsAchievedRegion(current->UID)) return current;
        if (Group) return &ViewOf(objectives[(objectives.IndexOf(current->UID) + 1) % objectives.Count()]);
        LogMsg({"TAIAgent.PickNextObj", "Follow Track", "Weird case not planned, please log and report."}, Error);
        return nullptr;
    }

    TRegion* AlongTheTrack() const {
        if (TRegion* region = NextOnTrack(); region && !IsTooDefended(*region) && !IsUnreachable(*region))
            return Picked("Picked region (Follow Track)", *region);
        Log.AddVariants({"Agent", Agent.UID, Agent.Name, "Host:", Agent.HostUID,
                         "No candidate region found (can be lack of path / Too much defense)"});
        return nullptr;
    }
};

void DropAchievedObjectives(TAIAgent& agent, const TAIAgentDef& def, TZEKStringList& log) {
    TIntList& objectives = agent.ObjectiveRegions;
    const auto dropIfAchieved = [&](int regionUID, const char* rule) {
        if (!agent.IsAchievedRegion(regionUID) || !objectives.RemoveInt(regionUID)) return;
        log.AddVariants(
            {"Agent", agent.UID, agent.Name, rule, "for region", regionUID, GameSim->Regions->GetItem(regionUID).Name});
    };
    if (def.RemObjOnAchieve)
        dropIfAchieved(Need(agent.LeaderHost()->GetGroup(), "group of a leader").StartSubSpace, "RemObjOnAchieve");
    if (def.RemAllControlObj)
        for (int regionUID : std::vector(objectives.rbegin(), objectives.rend()))
            dropIfAchieved(regionUID, "RemAllControlObj");

    const auto isEnemys = [&](int regionUID) { return IsEnemyLand(agent.GetFaction(), regionUID); };
    if (def.DormantOnAllDone && std::none_of(objectives.begin(), objectives.end(), isEnemys)) {
        agent.State = AgentState::Dormant;
        log.AddVariants(
            {"Agent", agent.UID, agent.Name, "DormantOnAllDone", "No more (enemy) region in list, is now dormant."});
    }
}

const char* StateText(AgentState state) {
    switch (state) {
    case AgentState::Active: return " ,Active.";
    case AgentState::Dormant: return " ,Dormant.";
    case AgentState::Dead: return " ,Dead.";
    }
    return " ,Unknown.";
}

} // namespace

TRegion* TAIAgent::CurrentLeaderObj() const {
    if (State != AgentState::Active || ObjectiveRegions.empty()) return nullptr;
    const TGroup* group = HostGroup(*this, "TAIAgent.CurrentLeaderObj");
    if (!group) return nullptr;
    if (group->IsMoving() && ObjectiveRegions.Contains(group->EndSubSpace)) return group->pEndRegion();
    return ObjectiveRegions.Contains(group->StartSubSpace) ? group->pStartRegion() : nullptr;
}

bool TAIAgent::IsAchievedRegion(int regionUID) const {
    const TGroup* group = HostGroup(*this, "TAIAgent.IsAchievedRegion");
    const TRegionCmn* record = GameSim->Regions->Fetch(regionUID);
    if (!group || !record) return false;
    if (!record->Owner) return true;
    return record->Owner->IsAllyOf(Faction) &&
           GameSim->Regions->GetEnemyPower(*Faction, regionUID, CountTrenches::No, OnlySeen::No, group->GetKind()) == 0;
}

TRegion* TAIAgent::PickNextObj(TZEKStringList& log, int threatLimit, TGroup* group) const {
    if (State != AgentState::Active || ObjectiveRegions.empty()) return nullptr;
    return Guarded("TAIAgent.PickNextObj", nullptr, [&]() -> TRegion* {
        const TObjectiveChoice choice{*this, Need(GetDefinition(), "agent definition"), log, threatLimit, group};
        switch (choice.Def.ObjectiveRule) {
        case ObjectiveRule::Random: return choice.ByChance();
        case ObjectiveRule::FIFO: return choice.AmongTheFirst();
        case ObjectiveRule::FollowTrack: return choice.AlongTheTrack();
        }
        log.AddVariants({"Agent has unknown objective rule, skipped", UID, Name, "Host:", HostUID});
        return nullptr;
    });
}

std::string TAIAgent::GetDescription() const {
    const TAIAgentDef* def = GetDefinition();
    std::string text = Concat("Agent: ", def ? def->Name : Name);
    if (const TSubUnit* host = FindHost()) text += Concat(" on ", host->GetName());
    text +=
        Concat(StateText(State), " Priority: ", Priority, " Added since: ", GameSim->CurrentTurn - TurnAdded, " turns.",
               " Objectives regions ", ObjectiveRegions.ToStr(), " Restriction areas: ", RestrictionAreas.ToStr());
    if (const TRegion* current = CurrentLeaderObj()) text += Concat(" Current Obj.: ", current->Name);
    return text;
}

bool TAIAgents::CheckAchievedObjectives(TZEKStringList& log) {
    return Guarded("TAIAgents.CheckAchievedObjectives", false, [&] {
        for (TAIAgent* agent : *this) {
            if (agent->State != AgentState::Active || !agent->IsHosted()) continue;
            if (agent->IsLeaderHosted(RequireHost::No))
                DropAchievedObjectives(*agent, *agent->GetDefinition(), log);
            else
                LogMsg({"TAIAgents.CheckAchievedObjectives", "This kind of Agent not handled."}, Error);
        }
        return true;
    });
}
