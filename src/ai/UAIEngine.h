// The computer opponent. It works on the live objects of the faction that it plays, and hands in an orders file as a
// player does. Nothing of it is saved: what lasts are the groups' agendas and the faction's guide.
#pragma once

#include "ai/UAITypes.h"
#include "factions/ULastingOrders.h"
#include "foundation/ULog.h"
#include "foundation/lists/ULists.h"

#include <map>

class TAIAgent;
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
        const TFaction* Faction = nullptr;
        bool AtPeace = false;        ///< at war with nobody
        bool AtPeaceWithAll = false; ///< nor is any tribe hostile, or any rebel in the country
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
        std::vector<int> RedeployCandidates; ///< unit UIDs
        std::vector<TAIAgent*> ActiveAgents; ///< the lowest priority first
        TIntList AgentObjectives;            ///< the regions that their groups hold or head for
        TIntList RailRepairs;                ///< the regions that somebody has been sent to

        /// A search that one group has made, for the others to use.
        struct TKnownPath {
            int From, Kind, Strength, Cost;
            bool ByRiver, ByRail;
            TIntList Path;
        };
        /// By the two end regions, the lower UID first.
        std::map<std::pair<int, int>, std::vector<TKnownPath>> KnownPaths;

        std::map<int, bool> NavalSuperiority; ///< by region UID, as first asked
        std::vector<TRegion*> LandingRegions; ///< those for which a force is being gathered
        std::map<int, int> LandingThreats;    ///< by region UID, the enemies on ships who may land there next turn
    } Pass;
    // By faction UID, with what their players had ordered until further notice
    std::map<int, TLastingOrders> LatePersons; ///< the factions that it plays for this turn only
    std::map<int, TLastingOrders> Newcomers;   ///< those that may have a player, who has not handed in any orders yet

    // --- A turn: ai/UAIEngine.cpp
    /// Plays every faction that no human plays, and writes its orders file. False when one of them failed.
    bool Execute();
    bool Process(int factionUID);
    /// And not only for a person who is late.
    bool PlaysForGood(const TFaction& faction) const;
    /// For a player who may come back, and is to find his works as he left them.
    bool StandsIn(const TFaction& faction) const;
    /// The computer has played for persons without orders by the host's leave: the next turn is theirs again, and so
    /// are its events.
    void GiveSeatsBack();
    static void LogAI(LogValues values, LogLevel level = Reporting);
    /// The name of a report's file: the faction's tag, the turn, "_" and `name`.
    static std::string ReportFileName(const TFaction& faction, std::string_view name);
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

    // --- Preparing a faction: ai/UAIEngine_Init.cpp. ai/survey/UAITheaters.h has its theaters.
    bool InitAndDumpData(TFaction& faction);
    static void WriteTheaterMap(const TFaction& faction, const TArea& theater, std::string_view suffix,
                                const Lines& lines);

    // --- Threats: ai/survey/UAIEngine_Threats.cpp
    /// Sets the LandThreat and NavalThreat of its guide.
    static bool CalcFactionThreat(TFaction& faction);
    /// The land power that the faction sees there, scaled by the commanders.
    int GetEnemyPowerInRegion(const TFaction& faction, const TRegion& region) const;
    void CalcBaseThreats(TFaction& faction);
    void SpreadThreats(TFaction& faction);
    static int CalcWeightedThreat(const TFaction& faction, const TArea& theater);
    int GetLandingThreat(int regionUID) const;

    // --- Fronts, with aiUsesFronts: ai/survey/UAIEngine_Fronts.cpp
    bool CreateFrontsLists(TFaction& faction);
    static bool IsFrontRegion(const TFaction& faction, int regionUID);
    /// On a front or next to one.
    static bool IsNearFront(const TFaction& faction, int regionUID);

    // --- What a land region is worth: ai/survey/UAIEngine_RegionValues.cpp
    struct TRegionWorth {
        double ToSelf = 0, ToOwner = 0;
    };
    static TRegionWorth CalcLandRegionValues(const TArea& theater, const TFaction& faction, const TRegion& region);

    // --- The map of a land theater: ai/survey/UAIEngine_LandMap.cpp
    bool PrepareLandTheater(TFaction& faction, TArea& theater);
    static int GetAvgEnemyOwnerVal(const TFaction& faction, const TArea& theater);
    /// Without the regions that are worth no more than that percentage of the average.
    static int SumEnemyOwnerVal(const TFaction& faction, const TArea& theater, int discardPercent);
    static int CalcRegionNeed(const TFaction& faction, const TArea& theater, int enemyOwnerVal, const TRegion& region);
    static bool CalcLandPickValues(TFaction& faction, const TArea& theater);
    /// Sets the theater's special regions.
    bool CalcMaxRegionsAndDump(TFaction& faction, TArea& theater);
    // These four give region 0 when nothing qualifies.
    static TRegion& GetMaxNeedRegion(const TFaction& faction, const TArea& theater);
    static TRegion& GetMaxValueRegion(const TFaction& faction, const TArea& theater);
    static TRegion& GetMaxPickRegion(const TFaction& faction, const TArea& theater);
    static TRegion& PickHQRegion(const TFaction& faction, const TArea& theater, SearchNeighbours search);
    /// False for foreign land while the faction is at peace.
    static bool IsPickable(int regionUID);

    // --- The naval map of a theater: ai/sea/UAIEngine_NavalMap.cpp
    void MakeNavalValuesMap(TFaction& faction, TArea& theater);
    static void CommitNavalValuesMap(TFaction& faction, TArea& theater);

    // --- Travel times, in days: ai/survey/UAIEngine_Paths.cpp
    /// Impassable when the group cannot get there. With KeepPath::Yes the path found becomes the group's.
    int GetPathCost(TGroup& group, int targetUID, RefreshCost refresh = RefreshCost::No, KeepPath keep = KeepPath::No,
                    UseShared shared = UseShared::Yes);
    /// By how many percent the times to their destinations differ: 0 when neither moves, the largest int when one does.
    int GetTravelTimeGap(TGroup& first, TGroup& second);
    /// Gives what is left of the value when each turn of these days takes its percentage.
    [[nodiscard]] static double ApplyTimePenalty(int days, int percentPerTurn, double value);

    // --- Picking regions and groups: ai/survey/UAIEngine_Picking.cpp
    /// `criteria` are RegionCriterion bits. Harbors that the group's agent forbids are added to `excluded`.
    TRegion* PickRegion(TFaction& faction, std::span<const int> regionUIDs, TGroup* group, unsigned criteria,
                        TIntList* excluded = nullptr);
    TRegion* PickRegionNear(TFaction& faction, int centreUID, int depth, TGroup* group, unsigned criteria,
                            TIntList* excluded = nullptr);
    /// The best group that suits, and never one that cannot move. `suits` is asked about the best first, and may
    /// change none of them.
    TGroup* PickGroup(TFaction& faction, const TGroupSearch& search, const TGroupTest& suits = {});

    // --- Going ashore: ai/sea/UAIEngine_Disembarking.cpp
    /// True when the fleet's troops have become a group of their own, with a landing as its agenda.
    bool PrepareForDisembark(TFaction& faction, TGroup& fleet);
    static void ApplyLandingToRegion(TRegion& region, const TGroup& troops, const TAIAgenda& landing);

    // --- The main attack-defense algorithm: ai/land/UAIEngine_Operations.cpp
    bool AttackAndDefend(TFaction& faction);
    /// Gives the fittest group the mission to attack or to defend the region.
    TGroup* CheckRegionForOperation(TFaction& faction, const TArea& theater, TRegion& target);

    // --- How well a group suits an operation: ai/survey/UAIEngine_Fitness.cpp
    /// In percent; 0: unfit.
    int GetGroupFitness(const TFaction& faction, const TArea& theater, int extraStrength, TGroup& group, Operation type,
                        TRegion& target);

    // --- Giving missions: ai/UAIEngine_Missions.cpp
    /// Starts this turn. The result may be filled in further.
    static TAIAgenda& AddAgenda(TGroup& group, const TMission& mission);
    /// These two last for this turn.
    static TAIAgenda& AddRegionAgenda(TGroup& group, int regionUID, int kind, int value, int lock,
                                      int fitness = FitnessByDistance);
    /// Follows a unit of the target; nothing when that has none. A merge promises the target the group's spare command.
    static TAIAgenda* AddGroupAgenda(TGroup& group, TGroup& target, int kind, int value, int lock,
                                     int fitness = FitnessByDistance);
    static int GetCommittedPower(const TFaction& faction, int regionUID, const TCommitment& which);
    /// The smaller of the two as a share of the larger, where equality gives one of the percentages.
    static int RatioPercent(int have, int need, int percentBelow, int percentAbove);
    static constexpr int StaticMoveRatio = 15; ///< a unit that is no faster than this is static
    static bool HasSlowUnit(const TGroup& group);

    // --- Instant moves: ai/organisation/UAIEngine_StrategicMoves.cpp
    bool CanStratRedeploy(const TGroup& group, int regionUID) const;
    /// The group is merged into the target, and gone.
    void StratRedeployToGroup(TGroup& group, TGroup& target);
    void StratRedeployToRegion(TGroup& group, int regionUID);

    // ================================================================================================================
    // Policy
    // ================================================================================================================

    // --- How well off it is, once its requests are paid, as a level of Availability: ai/policy/UFaction_Means.cpp
    int GetConscriptsLevel(TFaction& faction) const;
    /// Of war supplies; in the advanced economy, of steel.
    int GetSteelLevel(TFaction& faction) const;
    int GetMoneyLevel(TFaction& faction) const;
    int GetVPLevel(TFaction& faction) const;
    /// This one has no upper end.
    int GetMoraleLevel(TFaction& faction) const;

    // --- Financial and drafting options: ai/policy/UAIEngine_Options.cpp
    /// The game leaves this off: the four steps that play options then do nothing.
    bool AIPlaysOptions = false;
    /// False when the option may not be requested.
    static bool PlayOption(TFaction& faction, int optionUID);
    /// One of the options is on offer, and none of them is in force.
    static bool IsOptionGroupOpen(const TFaction& faction, std::span<const int> optionUIDs);
    bool HandleFinancialsOptions(TFaction& faction);
    bool HandleDraftingOptions(TFaction& faction);

    // --- Political options: ai/policy/UAIEngine_Politics.cpp
    bool HandlePoliticalOptions(TFaction& faction);

    // --- Transport pools and investments: ai/policy/UAIEngine_Investments.cpp
    bool HandleEconomicalOptions(TFaction& faction);

    // --- Finances: ai/policy/UAIEngine_Finances.cpp
    bool HandleAdvancedFinances(TFaction& faction);
    bool InitializeAdvancedEconomics(TFaction& faction);

    // --- Commerce and structures: ai/policy/UAIEngine_Commerce.cpp
    bool HandleAdvancedCommerce(TFaction& faction);
    bool HandleAdvancedStructures(TFaction& faction);

    // --- Diplomacy: ai/policy/UAIEngine_Diplomacy.cpp
    bool HandleAdvancedDiplomacy(TFaction& faction);

    // --- Regional decisions: ai/policy/UAIEngine_Decisions.cpp
    bool HandleRegionsDecisions(TFaction& faction);

    // --- New units and replacements: ai/policy/UAIEngine_NewUnits.cpp
    bool BuildReplacements(TFaction& faction);
    bool BuildNewUnits(TFaction& faction);

    // --- Promotions and garrison duty: ai/organisation/UAIEngine_Postings.cpp
    bool PromoteLeaders(TFaction& faction);
    /// Without a region, where the group stands. The region needs less from then on.
    static void AddGarrisonAgenda(TFaction& faction, TGroup& group, TRegion* region, int lock);

    // --- The turn of a tribe: ai/land/UAIEngine_Tribes.cpp
    bool CalcTribalBehavior(TFaction& faction);

    // ================================================================================================================
    // Ordering the army
    // ================================================================================================================

    // --- Agendas become orders: ai/UAIEngine_Orders.cpp
    bool ApplyAgenda(TFaction& faction);

    // --- Posture, shelter and special orders: ai/UAIEngine_Postures.cpp
    /// Issues the orders, and leaves the agenda as the group's only one.
    void FinalizeGroupAgenda(TFaction& faction, TGroup& group, const TAIAgenda& agenda);
    void IssueAgendaOrders(TFaction& faction, const TAIAgenda& agenda, TGroup& group);
    /// Troops that expect a fight go on foot: no trains, no boats.
    void CheckMoveOrders(TGroup& group, int regionUID);
    static bool IsOutmatchedHere(const TGroup& group);

    // --- The last look at the marches: ai/land/UAIEngine_Review.cpp
    bool ReviewMarches(TFaction& faction);
    /// An own capital or objective.
    static bool IsPrize(const TFaction& faction, const TRegion& region);
    static bool IsLostBattle(int enemies, int own);
    /// The enemies seen there beyond those whom our own troops hold.
    static int CountFreeEnemies(const TRegion& region);
    /// The enemies seen who may stand there next turn.
    int GetDangerTo(const TFaction& faction, int regionUID) const;
    static constexpr int GuardPercent = 50; ///< of that danger; walls and trenches make up for the rest

    // --- How many the land feeds: ai/land/UAIEngine_Rations.cpp
    /// What others leave to the group in a region and its neighbours: the wagons go no farther.
    static int GetFoodFor(const TGroup& group, int regionUID);
    /// Where a hungry group is fed, which may be here, or at least finds clearly more; nothing without such a place.
    const TRegion* FindLarder(TFaction& faction, TGroup& group);
    static bool FeedsMoreTroops(const TFaction& faction);
    /// Where no enemy is near, the part of a hungry army that the land can't feed goes home. Divisions that can't be
    /// fed whole are taken apart, so that most of their brigades eat.
    bool DismissUnfedTroops(TFaction& faction);

    // --- Agents: ai/land/UAIEngine_Agents.cpp
    bool ProcessAgents(TFaction& faction);
    bool UpdateAgents(TFaction& faction);
    bool AttractToLeaderAgent(const TAIAgent& agent, TZEKStringList& report);

    // --- Handing out reserves of guns and supply: ai/organisation/UAIEngine_Reserves.cpp
    bool ReceiveArties(TFaction& faction, TArea& theater);
    bool ReceiveSupplies(TFaction& faction, TArea& theater);

    // --- Gathering idle groups: ai/land/UAIEngine_Gathering.cpp
    bool GatherUnits(TFaction& faction, TArea& theater);
    bool GatherGarrisons(TFaction& faction, TArea& theater);

    // --- Strategic redeployment: ai/organisation/UAIEngine_Redeployment.cpp
    bool PrepStratRedeployment(TFaction& faction, TArea& theater);
    bool ExecStratRedeployment(TFaction& faction, TArea& theater);

    // --- Fixed and static units: ai/organisation/UAIEngine_Static.cpp
    bool LockFixedGroups(TFaction& faction);
    bool SplitStaticUnits(TFaction& faction);

    // --- Headquarters: ai/organisation/UAIEngine_Headquarters.cpp
    bool PoolToGHQStack(TFaction& faction, TArea& theater);
    bool ManageGHQ(TFaction& faction, TArea& theater);
    bool SynchHQStacks(TFaction& faction, TArea& theater);
    bool DeclareNewHQStacks(TFaction& faction, TArea& theater);

    // --- Forming and balancing corps: ai/organisation/UAIEngine_Corps.cpp
    bool ManageHQStacks(TFaction& faction, TArea& theater);
    bool SplitLargeStacks(TFaction& faction, TArea& theater);

    // --- Combining units: ai/organisation/UAIEngine_Combination.cpp
    bool CombineUnitsHQ(TFaction& faction, TArea& theater);

    // --- Divisions under leaders of their own: ai/organisation/UAIEngine_Divisions.cpp
    bool PrivilegedCombine(TFaction& faction, TArea& theater);

    // --- Borders and the capital: ai/land/UAIEngine_Defence.cpp
    /// Before the theaters share out the troops.
    bool DefendPrizes(TFaction& faction);
    bool TakeTownsNextDoor(TFaction& faction);
    bool GarrisonBorders(TFaction& faction);
    bool DefendCapitalRegion(TFaction& faction, TArea& theater);

    // --- Depots and railways: ai/land/UAIEngine_Works.cpp
    bool BuildAssets(TFaction& faction, TArea& theater);
    bool RepairRailNetwork(TFaction& faction, TArea& theater);
    /// In percent.
    static int GetDepotChance(const TFaction& faction, int regionUID);
    /// How much a railway there is worth to the faction; below 0 it serves the enemy more.
    static int CountStructuresAround(const TFaction& faction, const TRegion& region);

    // --- Splitting groups: ai/organisation/UAIEngine_Splitting.cpp
    bool SplitGroups(TFaction& faction, TArea& theater);
    bool SplitSupports(TFaction& faction, TArea& theater);
    /// The units of SubType::Artillery or SubType::Supply that the group should keep.
    static int GetNeededSupport(const TGroup& group, int subType);
    static void AddReserveAgenda(TGroup& group);

    // --- Concentration and resupply: ai/land/UAIEngine_Concentration.cpp
    bool ConcentrateStacks(TFaction& faction, TArea& theater);
    bool CheckForLandResupply(TFaction& faction, TArea& theater);

    // ================================================================================================================
    // In the field and at sea
    // ================================================================================================================

    // --- Raids: ai/land/UAIEngine_Raids.cpp
    bool ReconAndRaids(TFaction& faction, TArea& theater);

    // --- Sieges: ai/land/UAIEngine_Sieges.cpp
    bool CheckBesiegedGroups(TFaction& faction, TArea& theater);
    bool CheckBesieging(TFaction& faction, TArea& theater);

    // --- Garrisons: ai/land/UAIEngine_Garrisons.cpp
    bool GarrisonObjectives(TFaction& faction, TArea& theater);
    bool DistantGarrison(TFaction& faction, TArea& theater);

    // --- The front: ai/land/UAIEngine_FrontTroops.cpp
    bool KeepPosition(TFaction& faction, TArea& theater);
    bool ReinforceFront(TFaction& faction, TArea& theater);
    bool CheckLocalOpportunities(TFaction& faction, TArea& theater);

    // --- Superior groups: ai/land/UAIEngine_Superiority.cpp
    bool MakeSuperiorGroup(TFaction& faction, TArea& theater);

    // --- Damaged units: ai/land/UAIEngine_Recovery.cpp
    bool DetachDamagedUnits(TFaction& faction, TArea& theater);

    // --- Leaders: ai/organisation/UAIEngine_Leaders.cpp
    bool CheckLeaders(TFaction& faction, TArea& theater);
    bool CollectLeaders(TFaction& faction);

    // --- The make-up of fleets: ai/sea/UAIEngine_Fleets.cpp
    bool ManageFleetsComposition(TFaction& faction);
    static constexpr int SuperiorAtSea = 120; ///< percent of the enemy's naval power
    /// The first answer for a region stands for the whole pass, whatever percentage is asked later.
    bool HasNavalSuperiority(const TFaction& faction, const TRegion& region, int percent = SuperiorAtSea);
    /// The naval theaters that the region touches or lies in.
    static std::vector<TArea*> GetTheatersAround(const TFaction& faction, const TRegion& region);

    // --- Planning landings: ai/sea/UAIEngine_LandingPlans.cpp
    bool CalcPlannedLandingRegions(TFaction& faction);
    bool EnableStagingRegions(TFaction& faction);
    /// The port where the theater's troops and fleets would gather.
    TRegion* GetStagingRegion(TFaction& faction, TArea& theater);
    /// The best of the planned landing regions for a force that sails from there.
    static TRegion* GetLandingRegion(const TFaction& faction, const TRegion& staging);
    static TRegion* GetLandingWaterRegion(const TFaction& faction, const TRegion& landing);

    // --- Evacuation and simple landings: ai/sea/UAIEngine_Ferrying.cpp
    bool CallFleet(TFaction& faction);
    bool EvacuateForce(TFaction& faction, TArea& theater);
    bool CheckSimpleLanding(TFaction& faction, TArea& theater);
    enum class MayAttack : bool { No, Yes };
    /// A friendly harbor, or the water off a hostile one. Without `troops`, those aboard are meant.
    TRegion* PickLandingRegion(TFaction& faction, TGroup& fleet, MayAttack attack, const TGroup* troops = nullptr);
    static bool HasCallingGroup(const TRegion& region);

    // --- The missions of fleets: ai/sea/UAIEngine_Naval.cpp
    bool AssignFleetsOperations(TFaction& faction, TArea& theater);
    /// For this turn and the next two.
    static TAIAgenda& AssignNavalMission(TGroup& fleet, int kind, int fitness, int lock, const TRegion& target);
    /// Does nothing: blockades are kept in the blockade boxes and by the missions of naval superiority.
    bool BlockadeHarbors(TFaction& faction, TArea& theater);

    // --- What the convoy and blockade boxes lack: ai/sea/UAIEngine_NavalNeeds.cpp
    struct TBoxNeed {
        int Percent = 0;        ///< the chance that a fleet is sent
        TRegion* Box = nullptr; ///< where the need is greatest
    };
    static TBoxNeed CalcTransportNeed(const TFaction& faction);
    static TBoxNeed CalcEscortNeed(const TFaction& faction);
    static TBoxNeed CalcBlockaderNeed(const TFaction& faction);
    static TBoxNeed CalcBlockadeRunNeed(const TFaction& faction);
    static TBoxNeed CalcConvoyHuntNeed(const TFaction& faction);
    /// The naval strength still missing in a blockade box of its chief enemy.
    static int GetBlockadeShortfall(const TFaction& faction, const TRegion& box);

    // --- Ports and stations: ai/sea/UAIEngine_NavalStations.cpp
    enum class PortFor : bool { Resupply, Docking };
    TRegion* PickFleetPort(TGroup& fleet, PortFor purpose);
    void DockToHarbor(const TArea& theater, TGroup& fleet);
    void NavalSuperiorityMission(TFaction& faction, const TArea& theater, TGroup& fleet);
    /// Sets the region's AIOwnHarbor and AIOppHarbor.
    void SetHarbourValues(TFaction& faction, TRegion& region);

    // --- Amphibious operations: ai/sea/UAIEngine_Amphibious.cpp
    bool AmpibiousStaging(TFaction& faction, TArea& theater);
    bool AmphibiousLaunching(TFaction& faction, TArea& theater);

    // --- Going aboard: ai/sea/UAIEngine_Embarking.cpp
    /// True when some of the troops went aboard; when all did, their group is gone.
    static bool LoadIntoFleet(TGroup& troops, TGroup& fleet);
};
