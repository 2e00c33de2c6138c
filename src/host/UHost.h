// The turn host: it reads everybody's orders, resolves the turn day by day and writes the next one.
#pragma once

#include "foundation/ULog.h"
#include "foundation/UTypes.h"
#include "foundation/lists/UOwnedList.h"

#include <map>
#include <optional>

class TAIEngine;
class TBattleEngine;
class TFaction;
class TFactions;
class TGroup;
class TReplay;
class TUnit;
struct TPhaseRow;

/// How many turns one hosting resolves: 1, 2 or 4.
inline constexpr int NumTurnsInRow = 1;

enum class KeepBackup : bool { No, Yes };
enum class AsDrafts : bool { No, Yes };

/// What the computer opponent keeps its units' paths away from, while it plays a faction.
struct TPathPlanning {
    bool Active = false;
    int Target = NoUID;             ///< the end of the path being searched, which is entered whatever waits there
    bool PlanningTransport = false; ///< fleets do not shun stronger enemies
    /// By region UID: open to land units, and to any unit. Beyond their ends all is open.
    std::vector<bool> Pickable, Passable;
};

class THost {
public:
    THost();
    ~THost();

    std::unique_ptr<TFactions> RequestFactions; ///< the factions as their orders files describe them
    std::unique_ptr<TBattleEngine> BattleEngine;
    std::unique_ptr<TAIEngine> AIEngine;

    bool Hosting = false; ///< from the loading of the host file to the end of the last day
    int Day = 0;          ///< -1 during the phases before the first day, then 1 to DaysPerTurn
    int TurnAtStart = 0;
    int AirReconDay = 0;
    int ComputedAIFactions = 0;
    int SpeedHosting = 0;             ///< a debugging aid: 1 skips supply and the days, 2 the events too
    int BusyDepth = 0;                ///< above 0 the frame loop starts no day
    bool Unattended = false;          ///< nobody plays on afterwards, or has to have given orders for his own nation
    bool RandomGeneralsMode = false;  ///< leaders who are created now get random ratings
    std::vector<int> GrantedResearch; ///< a debugging aid: the player masters these in the next research phase
    TPathPlanning Planning;
    LogLevel DebugLevel = Reporting;
    std::vector<int> OMBRegions; ///< the sea boxes where commerce is fought over

    /// The faction whose turn file is being written, or whose state stands in for missing orders.
    int CurrentFactionUID = NoUID;
    /// The whole game is being written for the host file.
    bool Serializing = false;

    // --- The pipeline: host/UHost.cpp
    /// Loads the host file, lets the computer play, reads the orders and runs the phases before the first day.
    bool StartProcess();
    /// The first half of StartProcess; PreHostProcess is the second.
    bool LoadHostFile();
    bool PreHostProcess();
    /// Resolves one day; after the last, ends the turn and writes the new one. False when hosting broke off.
    bool MakeStep();
    bool PostHostProcess();
    void AbortProcess(std::string_view step);

    /// A line of the host log.
    static void Log(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);
    /// Draws a frame when the interval has passed since the last one; -1 draws now.
    bool UpdateDisplay(int intervalMs = -1);
    void SetBusyDepth(int depth) { BusyDepth = depth; }
    /// Whether something that happens every `period` turns is due.
    static bool FrequencyIsRight(int period);
    static int DivByTurnsInRow(int quantity);
    /// With FullDebug, notes memory and time at a point of the pipeline.
    void TraceData(std::string_view label, int number = 0);
    /// Notes every faction's stock of a merchandise in its history; tribes keep none.
    static void StoreFactionHistory(int stat, int merchandiseUID);

    // --- The sequences of phases: host/UHost_Phases.cpp
    static std::span<const TPhaseRow> PhasesBeforeTheDays();
    static std::span<const TPhaseRow> PhasesOfADay();
    static std::span<const TPhaseRow> PhasesAfterTheDays();

    // --- Orders files: host/UHost_OrdersFiles.cpp
    /// Fills RequestFactions. A faction without usable orders is copied as it stands. False, and the reason noted, when
    /// these are a person's.
    bool ReadOrdersFiles();
    /// Where the faction's orders for the game in play belong.
    static std::string GetOrdersPath(const TFaction& faction);
    /// Whether that file holds the faction's whole block for the current turn.
    static bool HasOrders(const TFaction& faction);
    /// Writes the faction's block there, replacing the file in one step.
    static bool WriteOrders(TFaction& faction);
    /// The same, but what a person has handed in stays where it is: should the hosting fail, it still counts.
    bool WriteComputerOrders(TFaction& faction);
    /// When the hosting has come to nothing.
    void DeleteComputerOrders();

    // --- A game's files: host/UHost_Files.cpp. The names come without folder.
    static std::string GetScenarioFileName(std::string_view gameFile);
    static std::string GetHostFileName(std::string_view gameFile);
    static std::string GetTurnFileName(std::string_view gameFile, std::string_view tag);
    static std::string GetOrderFileName(std::string_view gameFile, std::string_view tag);
    static std::string GetScenarioBaseName(std::string_view path);
    static std::string GetFactionTagFromFileName(std::string_view path);
    /// Makes the folder of a new game and gives it; empty on failure. A multiplayer game has a fixed name.
    static std::string GetGameDirectory(std::string_view gameFile, std::optional<std::string_view> fixedName);
    /// Turns the scenario in play into a game with a folder of its own, and gives that; empty on failure.
    std::string CreateGameFiles(std::string_view gameFile, std::string_view multiplayerName);
    /// Writes the host file, the turn files and the replays: all of them, or none.
    bool GenerateTurnFiles(std::string_view folder, KeepBackup backup = KeepBackup::No);
    bool GenerateNewScen();
    /// Puts in place a new turn that was complete on disk when its host was stopped. True when there was one.
    static bool FinishInterruptedTurn(std::string_view gameFile);

    // --- Replays, with the option inoReplay: host/UHost_Replays.cpp
    void StartReplays();
    void ShootReplays();
    bool SaveReplays(std::string_view folder, AsDrafts drafts = AsDrafts::No);

    // ================================================================================================================
    // The phases. False breaks the hosting off; host/UPhase.h has their common frame.
    // ================================================================================================================

    // --- Order intake: host/UHost_Intake.cpp
    bool CheckStructures();
    bool CheckRegions();
    bool CheckGroups();
    bool CheckUnits();

    // --- The opening state, training and refit: host/military/UHost_Training.cpp
    bool UpdatesBeforeGameLogic();
    bool CheckTrainingAndUpgrades();

    // --- The careers of leaders: host/military/UHost_Leaders.cpp
    bool CheckLeaderPromotion();
    bool CheckSeniority();
    bool CheckMortality();

    // --- Special orders and activation: host/military/UHost_SpecialOrders.cpp
    bool CheckSpecOrders();
    bool CheckActivation();
    bool CheckUnFixation();

    // --- Sieges: host/military/UHost_Sieges.cpp
    bool CheckSiege();

    // --- Hardship: host/military/UHost_Attrition.cpp
    bool CheckHarshnessDamage();
    bool ApplyHardenedAttrition();

    // --- Lost hits: host/military/UHost_Recovery.cpp
    bool SimpleRecoverHits();
    bool AdvancedRecoverHits();

    // --- Replacements and garrisons: host/military/UHost_Replacements.cpp
    bool CheckReplacements();
    bool CheckPermAutoGarrisons();
    bool CheckTempAutoGarrisons();
    bool CleanupTempGarrisons();

    // --- Allied units and high command: host/military/UHost_Command.cpp
    bool GetUnitsFromAllies();
    bool GrantGHQStackBonus();
    bool PayPoliticalCost();

    // --- The day's marches: host/military/UHost_Movement.cpp
    bool RebuildPathfindersNodes();
    bool MoveGroups();

    // --- The day's work on structures: host/economy/UHost_Building.cpp
    bool BuildStructures();

    // --- The day's special orders: host/military/UHost_DailyOrders.cpp
    bool CheckTimeUsingSpecOrders();
    bool CheckSpecOrdersByStep();

    // --- The day's battles: host/military/UHost_Battles.cpp
    bool CheckBattle();
    /// Before the battles fleets sally against enemies in neighbouring waters; afterwards they come back.
    void CheckAutoIntercept();
    void RestoreAutoIntercept();
    /// How tempting a target is, from 1; an even match weighs most.
    static int GetGroupsStrengthRatio(const TGroup& interceptor, const TGroup& target);

    // --- Bombardment and commerce warfare: host/military/UHost_Bombardment.cpp
    bool CheckBombardment();
    bool CheckOMBWarfare();

    // --- Control of regions: host/military/UHost_Control.cpp
    bool ChangeControl();
    bool ChangeStrucOwner();
    bool CheckPillagers();
    bool CheckFleets();
    bool UpdateEntrenchments();

    // --- Cohesion and air reconnaissance: host/military/UHost_Daily.cpp
    bool UpdateDailyCohesion();
    bool CheckAirRecons();

    // --- Militia that comes and goes by itself: host/military/UHost_Militia.cpp
    bool CheckAutoRaise();
    bool CheckAutoDismiss();

    // --- Units that abilities raise: host/military/UHost_Spawning.cpp
    bool DoUnitsSpawningFromAbi();

    // --- Strategic redeployment: host/military/UHost_Redeployment.cpp
    bool CheckStratRedeployments();

    // --- The end of the turn for the forces: host/military/UHost_TurnEnd.cpp
    bool CalcGroupsActivations();
    bool UpdateVariousGameObjects();

    // --- Supply in the regions: host/military/UHost_Supply.cpp
    bool RenewSimpleSupply();
    bool CheckSupplyProduction();
    bool MakeSupplyDistribution();
    bool CheckSupplyDecay();

    // --- Supply of the units: host/military/UHost_UnitSupply.cpp
    bool CheckAdvResupplyUnits();
    bool CheckUnitsSupply();

    // --- Production and upkeep: host/economy/UHost_Production.cpp
    bool CheckStructureScriptsAndSimpleProd();
    bool CheckIntrinsicProduction();
    bool CalcUpkeepCosts();
    bool CheckStructureProductions();

    // --- Runners and merchants of the simple economy: host/economy/UHost_SeaTrade.cpp
    bool CheckOMBIncome();

    // --- Trade: host/economy/UHost_Trade.cpp
    bool CheckResourcesTransactions();
    bool CheckTransportFees();

    // --- The people's purchases: host/economy/UHost_Markets.cpp
    bool CheckNational_Colonial_Markets();

    // --- Taxes: host/economy/UHost_Taxes.cpp
    bool CheckOthersTaxes();

    // --- Economic crises: host/economy/UHost_EconomicCrisis.cpp
    bool CheckForInternalCrisis();

    // --- The options of the ledger: host/economy/UHost_Actors.cpp
    bool CheckGameActorsTransaction();
    bool ResetGenericOptionsTransaction();

    // --- National stocks: host/economy/UHost_Stocks.cpp
    bool CheckConscriptsOfficersVariation();
    bool CheckPowerConsumption();
    bool CheckMerchandisesConversion();
    bool CheckMerchandisesWastage();

    // --- Colonies: host/civil/UHost_Colonies.cpp
    bool CheckColonialChanges();

    // --- Diplomacy: host/civil/UHost_Diplomacy.cpp
    bool CheckDiplomacy();

    // --- Causes for war, diplomats and engagement points: host/civil/UHost_CasusBelli.cpp
    bool GiveCasusBelli();
    bool MakeDiplomatsGain();
    bool CheckEngagementPtsGain();

    // --- Politics and victory: host/civil/UHost_Politics.cpp
    bool CheckPoliticalSystem();
    bool ApplyAllyAIRequests();
    bool CheckVictory();

    // --- Cities and people: host/civil/UHost_Population.cpp
    bool CheckCityDynamic();
    bool CheckPopulationDynamic();

    // --- The people's mood: host/civil/UHost_Attitudes.cpp
    bool CheckPopMilitantism();
    bool CheckPopContentment();
    bool CheckPopContentmentEffects();
    bool CheckPopEducation();
    bool CheckPopEthnicsAndReligions();

    // --- Development and discovery: host/civil/UHost_Development.cpp
    bool CheckDevelopmentLevel();
    bool CheckResourcesDiscovery();

    // --- Regional decisions: host/civil/UHost_Decisions.cpp
    bool CheckRegionalDecisions();

    // --- Revolts: host/civil/UHost_Revolts.cpp
    bool CheckAdvancedRevolts();
    bool CheckTribalReinforcements();

    // --- Weather and hazards: host/civil/UHost_Weather.cpp
    bool CalcWeatherPatterns();
    bool CheckMapAleas();

    // --- Research: host/civil/UHost_Research.cpp
    bool CheckResearch();

    // --- Scripted events: host/UHost_Events.cpp
    bool CheckEvents();

    // --- The regions at the end of the turn: host/civil/UHost_Regions.cpp
    bool NormalizeRegionalData();
    bool CheckLoyaltyEffects();

private:
    bool RunPhases(std::span<const TPhaseRow> phases);
    void LetComputerPlay();
    void NoteOrdersFile(const TFaction& faction);
    void PrepareTurn();
    bool WriteNewTurn();
    bool ReloadNewTurn();
    void MakeGameOfScenario();

    bool TurnFilesWanted = true; ///< else a scenario is being hosted, and is written anew
    std::int64_t LastRefresh = 0;
    std::string LastTraceLabel;
    TOwnedList<TReplay> Replays;               ///< of the turn being hosted
    std::map<int, std::string> ComputerOrders; ///< by faction UID, until the host has read them
    /// The digests of the orders files that this turn has read or passed over, by path. They go with it; whatever comes
    /// while it is being hosted stays.
    std::map<std::string, std::string> KnownOrders;
    TOwnedList<TUnit> PendingUnits; ///< taken out of their groups between CheckGroups and CheckUnits
};
