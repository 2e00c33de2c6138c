// The computer opponent. It works on the live objects of the faction that it plays, and hands in an orders file as a
// player does. Nothing of it is saved: what lasts are the groups' agendas and the faction's guide.
#pragma once

#include "ai/UAIAgenda.h"
#include "foundation/ULists.h"
#include "foundation/ULog.h"

class TArea;
class TFaction;
class TGroup;
class TRegion;
class TSubUnit;
class TUnit;

class TAIEngine {
public:
    /// What is known of the faction being played. Process starts each faction with a fresh one.
    struct TPass {
        bool AtPeace = false;        ///< at war with nobody
        bool AtPeaceWithAll = false; ///< nor is any tribe hostile
        bool Dormant = false;        ///< only its policy is looked after this turn
        int Progress = 0;            ///< percent

        struct TTheater {
            TArea* Area;    ///< the faction's own copy
            int Prevalence; ///< in hundredths
        };
        std::vector<TTheater> Theaters; ///< the most important first
        int AllOwnPowLand = 0, AllOppPowLand = 0, AllOwnPowNav = 0, AllOppPowNav = 0;
        std::vector<std::vector<int>> Fronts;

        /// What may still be spent this turn, by merchandise UID.
        TDoubleList MilitaryAllowance, CivilAllowance;
        /// Strategic moves made, by the rank of the commander from 1.
        std::array<int, 3> Redeployments{};
    } Pass;

    // --- A turn: ai/UAIEngine.cpp
    /// Plays every faction that no human plays, and writes its orders file. False when one of them failed.
    bool Execute();
    bool Process(int factionUID);
    static void LogAI(LogValues values, LogLevel level = Reporting);
    /// The level of a line that only matters with FullDebug.
    static LogLevel ErrorLogLevel();
    void AddProgress(int step, int cap);
    void SetProgress(int percent);
    /// Appends the agendas of the faction's groups to this turn's dump.
    static void DumpAgendas(std::string_view label, const TFaction& faction);

    // --- The order of a faction's steps: ai/UAIEngine_Steps.cpp. ai/UAIStep.h has the frame of a step.
    bool RunSteps(TFaction& faction);

    // ================================================================================================================
    // Looking at the world, and choosing operations
    // ================================================================================================================

    // --- Preparing a faction: ai/UAIEngine_Init.cpp
    bool InitAndDumpData(TFaction& faction);

    // --- Threats: ai/UAIEngine_Threats.cpp
    bool CalcFactionThreat(TFaction& faction);

    // --- Fronts: ai/UAIEngine_Fronts.cpp
    bool CreateFrontsLists(TFaction& faction);

    // --- The main attack-defense algorithm: ai/UAIEngine_Operations.cpp
    bool AttackAndDefend(TFaction& faction);

    // ================================================================================================================
    // Policy
    // ================================================================================================================

    // --- Financial, drafting and political options: ai/UAIEngine_Options.cpp
    bool HandleFinancialsOptions(TFaction& faction);
    bool HandleDraftingOptions(TFaction& faction);
    bool HandlePoliticalOptions(TFaction& faction);
    bool BuildReplacements(TFaction& faction);
    bool HandleEconomicalOptions(TFaction& faction);

    // --- Finances: ai/UAIEngine_Finances.cpp
    bool HandleAdvancedFinances(TFaction& faction);

    // --- Commerce and structures: ai/UAIEngine_Commerce.cpp
    bool HandleAdvancedCommerce(TFaction& faction);
    bool HandleAdvancedStructures(TFaction& faction);

    // --- Diplomacy: ai/UAIEngine_Diplomacy.cpp
    bool HandleAdvancedDiplomacy(TFaction& faction);

    // --- Regional decisions: ai/UAIEngine_Decisions.cpp
    bool HandleRegionsDecisions(TFaction& faction);

    // --- New units and tribes: ai/UAIEngine_NewUnits.cpp
    bool BuildNewUnits(TFaction& faction);
    bool CalcTribalBehavior(TFaction& faction);

    // ================================================================================================================
    // Ordering the army
    // ================================================================================================================

    // --- Agendas become orders: ai/UAIEngine_Orders.cpp
    bool ApplyAgenda(TFaction& faction);

    // --- Agents: ai/UAIEngine_Agents.cpp
    bool ProcessAgents(TFaction& faction);

    // --- Strategic redeployment: ai/UAIEngine_Redeployment.cpp
    bool PrepStratRedeployment(TFaction& faction, TArea& theater);
    bool ExecStratRedeployment(TFaction& faction, TArea& theater);

    // --- Fixed and static units: ai/UAIEngine_Static.cpp
    bool LockFixedGroups(TFaction& faction);
    bool SplitStaticUnits(TFaction& faction);

    // --- Headquarters: ai/UAIEngine_Headquarters.cpp
    bool PoolToGHQStack(TFaction& faction, TArea& theater);
    bool ManageGHQ(TFaction& faction, TArea& theater);

    // --- Combining units: ai/UAIEngine_Combination.cpp
    bool CombineUnitsHQ(TFaction& faction, TArea& theater);
    bool PrivilegedCombine(TFaction& faction, TArea& theater);

    // --- Borders and the capital: ai/UAIEngine_Defence.cpp
    bool GarrisonBorders(TFaction& faction);
    bool DefendCapitalRegion(TFaction& faction, TArea& theater);

    // --- Depots and railways: ai/UAIEngine_Works.cpp
    bool BuildAssets(TFaction& faction, TArea& theater);
    bool RepairRailNetwork(TFaction& faction, TArea& theater);

    // --- Splitting groups: ai/UAIEngine_Splitting.cpp
    bool SplitGroups(TFaction& faction, TArea& theater);
    bool SplitSupports(TFaction& faction, TArea& theater);

    // --- Concentration and resupply: ai/UAIEngine_Concentration.cpp
    bool ConcentrateStacks(TFaction& faction, TArea& theater);
    bool CheckForLandResupply(TFaction& faction, TArea& theater);

    // ================================================================================================================
    // In the field and at sea
    // ================================================================================================================

    // --- Raids: ai/UAIEngine_Raids.cpp
    bool ReconAndRaids(TFaction& faction, TArea& theater);

    // --- Sieges: ai/UAIEngine_Sieges.cpp
    bool CheckBesiegedGroups(TFaction& faction, TArea& theater);
    bool CheckBesieging(TFaction& faction, TArea& theater);

    // --- Garrisons: ai/UAIEngine_Garrisons.cpp
    bool GarrisonObjectives(TFaction& faction, TArea& theater);
    bool DistantGarrison(TFaction& faction, TArea& theater);

    // --- The front: ai/UAIEngine_Front.cpp
    bool KeepPosition(TFaction& faction, TArea& theater);
    bool ReinforceFront(TFaction& faction, TArea& theater);
    bool CheckLocalOpportunities(TFaction& faction, TArea& theater);

    // --- Superior groups: ai/UAIEngine_Superiority.cpp
    bool MakeSuperiorGroup(TFaction& faction, TArea& theater);

    // --- Damaged units: ai/UAIEngine_Recovery.cpp
    bool DetachDamagedUnits(TFaction& faction, TArea& theater);

    // --- Leaders: ai/UAIEngine_Leaders.cpp
    bool CheckLeaders(TFaction& faction, TArea& theater);
    bool CollectLeaders(TFaction& faction);

    // --- The make-up of fleets: ai/UAIEngine_Fleets.cpp
    bool ManageFleetsComposition(TFaction& faction);

    // --- Planning landings: ai/UAIEngine_LandingPlans.cpp
    bool CalcPlannedLandingRegions(TFaction& faction);
    bool EnableStagingRegions(TFaction& faction);

    // --- Evacuation and simple landings: ai/UAIEngine_Ferrying.cpp
    bool CallFleet(TFaction& faction);
    bool EvacuateForce(TFaction& faction, TArea& theater);
    bool CheckSimpleLanding(TFaction& faction, TArea& theater);

    // --- Naval operations: ai/UAIEngine_Naval.cpp
    bool AssignFleetsOperations(TFaction& faction, TArea& theater);

    // --- Amphibious operations: ai/UAIEngine_Amphibious.cpp
    bool AmpibiousStaging(TFaction& faction, TArea& theater);
    bool AmphibiousLaunching(TFaction& faction, TArea& theater);
};
