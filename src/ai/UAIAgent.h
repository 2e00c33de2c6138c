// Agents: standing missions that a scenario gives to leaders of a computer-played faction.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UOwnedList.h"

#include <array>

class TAIAgentDef;
class TFaction;
class TGroup;
class TRegion;
class TSubUnit;

enum class AgentState { Active, Dormant, Dead };
enum class RequireHost : bool { No, Yes };

class TAIAgent {
public:
    explicit TAIAgent(TFaction& faction, int hostUID = 0, int defIndex = 0);

    int UID; ///< not saved
    std::string Name;

    // Saved
    int DefIndex;
    int HostUID; ///< the leader element
    AgentState State = AgentState::Active;
    int Priority = 0;
    int TurnAdded = 0;
    TIntList ObjectiveRegions;
    TIntList RestrictionAreas; ///< its group stays inside these, when there are any

    // --- Host and text form: ai/UAIAgent.cpp
    TFaction& GetFaction() const { return *Faction; }
    const TAIAgentDef* GetDefinition() const;
    /// The last TAIAgents::CalcAllHosts found its leader, and he is still with the faction.
    bool IsHosted() const { return FindHost() != nullptr; }
    TSubUnit* LeaderHost() const;
    bool IsLeaderHosted(RequireHost require) const;
    bool IsRegionAllowed(int regionUID) const;
    std::string Serialize() const;
    bool UnSerialize(std::string_view text);

    // --- Objectives: ai/UAIAgent_Objectives.cpp
    TRegion* CurrentLeaderObj() const;
    bool IsAchievedRegion(int regionUID) const;
    TRegion* PickNextObj(TZEKStringList& log, int threatLimit, TGroup* group) const;
    std::string GetDescription() const;

private:
    friend class TAIAgents;
    TSubUnit* FindHost() const;

    TFaction* Faction;
    bool HostFound = false;
    std::array<int, 11> ReservedNumbers{};
    std::array<std::string, 2> ReservedTexts;
};

class TAIAgents : public TOwnedList<TAIAgent> {
public:
    explicit TAIAgents(TFaction& faction) : Faction(&faction) {}

    TFaction& GetFaction() const { return *Faction; }
    /// An index outside the list is critical and gives the first agent.
    TAIAgent* Get(int index) const;

    // --- Hosts and text form: ai/UAIAgent.cpp
    std::string Serialize() const;
    void UnSerialize(std::string_view text);
    /// Finds each active agent's leader; one whose leader is gone falls dormant.
    bool CalcAllHosts();
    /// The active agents of a leader.
    std::vector<TAIAgent*> HostedBy(const TSubUnit& leader) const;
    /// The first agent of the group's commander.
    TAIAgent* GetGroupAgent(const TGroup& group) const;
    bool IsGroupHostingAgent(const TGroup& group) const { return GetGroupAgent(group) != nullptr; }
    bool IsRegionAllowedFor(const TGroup& group, int regionUID) const;

    // --- Objectives: ai/UAIAgent_Objectives.cpp
    bool CheckAchievedObjectives(TZEKStringList& log);

private:
    TFaction* Faction;
};
