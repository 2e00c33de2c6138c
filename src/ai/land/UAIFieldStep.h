// What the steps for the troops in the field work with: the engine, the faction and one of its land theaters.
// For the .cpp files of this folder.
#pragma once

#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "game/UGameSim.h"

#include <stdexcept>

class TFieldStep {
public:
    TFieldStep(TAIEngine& engine, TFaction& faction, TArea& theater);

    /// Runs a step's body. A failure also tells what was being done, and to which group.
    template <class Body>
    bool Run(const TAIStep& step, Body&& body) {
        return RunStep(step, Engine.Pass, &Theater, [&] {
            try {
                body();
            } catch (const std::exception& failure) {
                if (!AtHand) throw;
                throw std::runtime_error(Concat(Activity, Named(*AtHand), " ", failure.what()));
            }
        });
    }

protected:
    static constexpr int MostMissionValue = 500;
    enum class Walk : bool { FirstToLast, LastToFirst };

    static void Log(LogValues values) { TAIEngine::LogAI(values); }
    static void LogAgenda(const TAIAgenda& agenda) { Log({agenda.GetDebugText()}); }
    void Handling(const TGroup& group, const char* activity = "");

    // --- Groups
    /// Visits the land groups that stand in the theater's core now, unless they are gone when their turn comes.
    template <class Visit>
    void ForLandGroups(Walk walk, Visit visit) {
        TListGroups groups = LandGroupsIn(Faction, Theater);
        if (walk == Walk::LastToFirst) std::reverse(groups.begin(), groups.end());
        for (TGroup* group : groups)
            if (!group->Killed && !group->IsEmpty()) visit(*group);
    }
    static bool HasGoal(const TGroup& group, int kind) { return group.GetAgendas().BestOfKind(kind) != nullptr; }
    static bool CanMarch(const TGroup& group) { return group.IsLand() && IsMobile(group); }
    static bool IsRaiders(const TGroup& group) { return group.HasOnlyFamilySetA(); }
    /// Raiders are light troops too.
    static bool IsLight(const TGroup& group) { return group.HasOnlyFamilySetB(); }
    static bool IsLoneLeader(const TGroup& group) { return group.Count() == 1 && group.GetUnit(0)->IsLeaderOnly(); }
    static int LineSize(const TGroup& group) { return group.CountLineUnits(CountUnitsBy::Size); }
    /// The lower of its hits and its cohesion, in percent.
    static int HealthOf(const TGroup& group, HitsAgainst reference);
    bool HostsAgent(const TGroup& group) const { return Agents.IsGroupHostingAgent(group); }
    bool AgentAllows(const TGroup& group, int regionUID) const { return Agents.IsRegionAllowedFor(group, regionUID); }
    int FitnessFor(TGroup& group, Operation type, TRegion& target) const;
    /// Among the groups that are not bound more than normally. Those that do not suit are added to `tried`, and so is
    /// the pick.
    TGroup* PickUntried(int centreUID, int depth, unsigned criteria, std::vector<int>& tried,
                        const TGroupTest& suits = {}) const;

    /// False when no line unit can be drawn.
    static bool MoveLineUnit(TGroup& from, TGroup& to);

    // --- Regions
    TRegion& View(int regionUID) const { return Faction.Regions->At(regionUID); }
    static int MissionValue(const TRegion& region) { return std::min(MostMissionValue, region.AI.AISelfVal); }
    int StrategicValue(int regionUID, ValueFor whom) const {
        return Regions.GetStrategicValue(Faction, regionUID, whom);
    }
    bool FacesEnemy(const TGroup& group) const;

    TAIEngine& Engine;
    TFaction& Faction;
    TArea& Theater;
    TRegionCmns& Regions;
    const TAIAgents& Agents;

private:
    const TGroup* AtHand = nullptr;
    const char* Activity = "";
};
