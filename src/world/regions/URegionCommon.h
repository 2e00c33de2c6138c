// The records of all regions (GameSim->Regions), and the rules and questions that concern all factions in a region.
// Regions and areas are given by UID. A `kind` is a ForceKind or -1 for any, a `type` a SupplyType.
// Of equals, the first wins.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/lists/UOwnedList.h"
#include "world/regions/URegionRecord.h"

class TArea;
enum class TPlanSide : bool;
class TBattlePlanDef;
class TBattlePlans;

/// A region with victory points, and who holds them.
struct TVPRegion {
    int Region = NoUID, HolderUID = NoUID, VP = 0;
};

/// The factions that have some control, loyalty or colonial points in a region, and the sum of these.
struct TFactionShares {
    std::vector<TFaction*> Factions;
    int Total = 0;
};

struct TVPRegions {
    std::vector<int> Regions;
    int Total = 0;
};

struct TSiegeParties {
    TListGroups Besiegers, Defenders;
    explicit operator bool() const { return !Besiegers.empty(); } ///< there is a siege
};

struct TLoyaltyPoints {
    int Loyal = 0, Disloyal = 0;
};

struct TLoyaltyInfos {
    int MaxRegion = NoUID, MinRegion = NoUID;
    int Average = 0, Max = 0, Min = 0;
};

/// Which structures change hands, and how.
struct TStrucTransfer {
    bool EnemiesOnly = false;
    int Day = 0;             ///< for the messages
    int FromFaction = NoUID; ///< -1: from everybody
    bool WithMessages = false;
    bool ExclusiveOnly = false;
    CostsLoser Cost = CostsLoser::Yes;
};

/// The percentages that pass from an absorbed faction.
struct TAbsorption {
    int PercMatAssets = 0, PercImmatAssets = 0, PercLoy = 0, PercMC = 0, PercColPen = 0, PercLand = 0, PercNav = 0;
    int AreaUID = NoUID; ///< -1: everywhere
};

struct TRegionTransfer {
    bool FullLoyalty = false; ///< else at most 5 points pass
    bool WithStructures = false;
};

/// What TRegionCmns::CountGroupsSeen counts.
struct TSeenGroupsFilter {
    bool WithPreviousTarget = false;
    bool UnderFog = false; ///< only what the faction sees
    bool RetreatUndecided = false;
    WallSide Side = WallSide::Any;
};

class TRegionCmns {
public:
    /// While set, no record is refreshed: for loading, and for phases that change many regions.
    bool Frozen = false;
    std::vector<TVPRegion> VPInfos; ///< filled by UpdateVPInfos
    bool CleanUpLoyalty = false;    ///< a switch of the console: absent factions lose their loyalty at once

    // --- The list and the passes over it: world/regions/URegionCommon.cpp
    TRegionCmns() = default;
    TRegionCmns(const TRegionCmns&) = delete;
    TRegionCmns& operator=(const TRegionCmns&) = delete;
    /// Starts again with one fresh record for each region definition.
    void Reset();

    int Count() const { return Items.Count(); }
    TRegionCmn* const* begin() const { return Items.begin(); }
    TRegionCmn* const* end() const { return Items.end(); }
    /// Throws for a UID that is no region; so do the queries below, unless they say otherwise.
    TRegionCmn& GetItem(int region) const { return *Items[region]; }
    /// Nothing for a UID that is no region.
    TRegionCmn* Fetch(int region) const { return Items.TryGet(region); }
    /// The same of the game in play; nothing while there is none.
    static TRegionCmn* FindInPlay(int region);

    /// Refreshes one record; see Refresh.
    void Update(int region, int flags = Refresh::Structures);
    /// Rebuilds all records from the factions' views.
    bool BaseUpdates();
    /// Works out which harbors operate.
    bool BlockadeUpdates();
    /// Works out which sea lanes and railways are in use.
    bool ZekLanesUpdates();
    void ClearOverlayMarks();
    void ClearHostFlags();
    bool RecoverTraffic(); ///< once a day

    void AddDistantBlockade(int blockading, int blockaded);
    const std::vector<int>& GetDistantBlockaders(int region) const;
    bool HasDistantBlockaders(int region) const;
    bool IsDistantlyBlockaded(int region) const;
    /// The warships of the faction's enemies, less its own and its allies', in elements.
    int GetEnemyNavalSurplus(int factionUID, int region) const;

    // --- The blocks "{GlobalRegionData}": world/regions/URegionRecord_Save.cpp
    /// The region of such a block; -1, after a critical line, when it names none.
    int GetUIDFromSerializedRegion(LineSpan block) const;
    /// Reads a block into the record that it names.
    bool UnSerializeRegion(LineSpan block);

    // --- Who holds a region: world/regions/URegionCommon_Owners.cpp
    TFaction* GetOwner(int region) const { return GetItem(region).Owner; }
    const TRegionInfos* GetRegionInfos(int region, const TFaction& faction) const;
    int GetMilitaryControl(int region, const TFaction& faction) const;
    int GetAlliedControl(const TFaction& faction, int region) const; ///< its own included
    int GetEnemyControl(const TFaction& faction, int region) const;
    TFactionShares GetControlList(int region) const;
    TFactionShares GetLoyaltyList(int region) const;
    /// The faction of the highest control among the enemies of one, or, without one, among all.
    TFaction* GetDominantHostileFaction(int region, const TFaction* faction = nullptr) const;
    TFaction* GetSecondControlFaction(int region) const; ///< with less control than the first
    /// By loyalty, among the enemies of a faction, or with -1 among all.
    TFaction* GetMostLoyalEnemyFaction(int region, int factionUID = NoUID) const;
    TFaction* GetSecondLoyalEnemyFaction(int region, int factionUID = NoUID) const;
    TFaction* DrawLoyalFaction(int region, int exceptUID = NoUID) const; ///< by chance, weighted by loyalty

    TFactionShares GetColPenList(int region) const;
    TFaction* GetTopColonialRival(int region, const TFaction* except) const; ///< by colonial points
    int GetMaxRivalColonialPoints(int region, const TFaction* except) const;
    TFaction* GetTopColonialFaction(int region) const; ///< by status, then by points
    int GetMaxColonialStatus(int region) const;
    int GetFriendlyColonialPoints(const TFaction& faction, int region) const; ///< of all but its enemies
    /// Who has the region wholly; without the colonial rules, its owner.
    TFaction* GetColonialOwner(int region) const;
    bool IsColonialRegion(int region) const; ///< open to colonisation

    int GetDetectValue(int region, const TFaction& faction, int kind) const;
    /// How well the faction sees into the region: from within, from its neighbours and from the air. 0: not at all.
    int GetNeighbourhoodValue(int region, const TFaction& faction, int kind) const;
    int GetAirReconModifier(int region, const TFaction& faction) const;

    // --- What regions are worth: world/regions/URegionCommon_Values.cpp
    int GetRegionValue(int region) const;
    int GetMostValuableRegion(RegionSpan regions) const; ///< -1 for none
    bool AllRegionsBlocked(RegionSpan regions) const;
    TFaction* GetVPHolder(int region) const;
    int GetOwnedVP(const TFaction& faction, int region) const;
    int GetOwnedVPInArea(RegionSpan area, const TFaction& faction) const;
    int GetVPInArea(RegionSpan area) const;
    TVPRegions GetVPRegionsOnMap() const;
    void UpdateVPInfos();
    bool IsObjectiveRegion(const TFaction& faction, int region) const; ///< or has victory points
    enum class IgnoreOwner : bool { No, Yes };
    bool IsObjectiveHeld(const TFaction& faction, int region, IgnoreOwner ignore = IgnoreOwner::No) const;
    /// The faction owns an objective or victory points there without a firm hold on them: the people are disloyal, and
    /// no regular troops keep them down.
    bool IsUnsecured(const TFaction& faction, int region) const;
    static int GetValueTier(int value); ///< 0 to 3
    int GetStrategicValue(const TFaction& faction, int region, ValueFor whom) const;
    int SumStrategicValue(const TFaction& faction, const TArea& area, ValueFor whom, OnlyCore core) const;

    // Regions with a city, by its owner.
    std::vector<int> GetEnemyCitiesInArea(int area, OnlyVPHeld held, int factionUID) const;
    std::vector<int> GetOwnedCitiesInArea(int area, OnlyVPHeld held, int factionUID) const;
    std::vector<int> GetFriendlyCitiesInArea(int area, OnlyVPHeld held, int factionUID) const;
    std::vector<int> GetFriendlyCitiesInRegionList(RegionSpan regions, OnlyVPHeld held, int factionUID) const;
    enum class OnlyOperating : bool { No, Yes };
    std::vector<TStructure*> GetOwnedHarborsInArea(int area, OnlyOperating operating, const TFaction& faction) const;
    std::vector<int> GetAreasWithOwnedVPCities(int factionUID) const; ///< mid areas
    int SumCityLevelsOfFaction(int factionUID, BlockedRegions blocked) const;
    int SumCityLevelsOfFactionInArea(int factionUID, int area, BlockedRegions blocked) const;
    double GetAvgCityLevelInArea(int factionUID, int area) const;

    // --- Loyalty; nothing changes while the game's loyalty rule is off: world/regions/URegionCommon_Loyalty.cpp
    void ChangeLoyalty(const TFaction* faction, int region, int amount, OnlyIfLoyal only = OnlyIfLoyal::No);
    /// Its people have but one heart: what they give to a faction beyond the whole, its rivals lose.
    void TakeLoyaltyFromRivals(const TFaction& faction, int region);
    void ChangeLoyaltyInArea(const TFaction* faction, const TArea& area, OnlyIfLoyal only, int amount);
    void LoyaltyOnCaptureCity(const TFaction& faction, int region);
    /// Once a turn: police, leaders and time win the people over to the owner.
    void ConvertLoyalties();
    TFaction* GetLoyalFaction(int region) const;
    TLoyaltyPoints GetLoyaltyPoints(int area) const; ///< only under rulSimpleLoyalty
    TLoyaltyInfos GetLoyaltyInfos(int factionUID, int area) const;

    // --- Structures of all factions; levels are 0 without one: world/regions/URegionCommon_Structures.cpp
    TStructure* GetCityStructure(int region) const;
    TStructure* GetFortStructure(int region) const;
    TStructure* GetDepotStructure(int region) const;
    TStructure* GetHarborStructure(int region) const;
    TStructure* GetSubKind7Structure(int region) const; ///< the railway
    int GetCityLevel(int region) const;
    int GetFortLevel(int region) const;
    int GetDepotLevel(int region) const;
    int GetHarborLevel(int region) const;
    TFaction* GetStructureOwner(int region) const;  ///< of the last exclusive structure
    TStructure* GetMainStructure(int region) const; ///< among those of that owner
    /// Of its main structure, unless that is a harbor; else its own.
    const std::string& GetPlaceName(int region) const;
    TFaction* GetCityOwner(int region) const;
    bool HasStructures(int region) const;
    bool HasSpecialStructure(int region) const; ///< one in which groups can shelter
    int CountCityScapeStructures(int region) const;
    int CountCountrySideStructures(int region) const;
    // Whether such a structure is unfinished.
    bool HasCityScapeWork(int region) const;
    bool HasSubKindWork(int region, int subKind) const;
    bool HasHarborWork(int region) const;

    enum class JudgeBy : bool { AnyStructure, Owner };
    bool IsAlliedStructureRegion(int factionUID, int region, JudgeBy judge) const;
    bool IsEnemyStructureRegion(int factionUID, int region, JudgeBy judge) const;
    TStructure* FindEnemyStructure(int factionUID, int region) const;
    int GetEnemyFortLevel(int factionUID, int region) const;
    int GetEnemyHarborLevel(int factionUID, int region) const;
    // Whether the owner of the exclusive structures is the faction or grants it the right.
    bool HasPassageRight(const TFaction& faction, int region) const;
    bool HasSupplyRight(const TFaction& faction, int region) const;
    TStructure* GetDockableHarbor(const TFaction& faction, int region) const;
    /// On land, for ships to pass.
    bool HasCanal(int region) const;

    TSiegeParties GetSiegeParties(int region) const;
    SiegeState GetSiegeState(int region) const;
    bool IsEnemyBesieged(const TFaction& faction, int region) const;
    bool IsAllyBesieged(const TFaction& faction, int region) const; ///< or the faction itself

    /// The sum of an attribute's values; without a faction over all structures.
    int GetStructureAttribute(int region, std::string_view name, const TFaction* faction = nullptr,
                              Relation relation = Relation::Any) const;
    bool HasStructureAttribute(int region, std::string_view name, const TFaction* faction = nullptr,
                               Relation relation = Relation::Any) const;
    int GetStructureAttributeInRange(int region, std::string_view name, const TFaction* faction, Relation relation,
                                     int range) const;

    /// Turns all groups out when nothing is left to shelter in.
    void UnshelterIfNoCityScape(int region);
    enum class WithPassageGranters : bool { No, Yes };
    /// True when a group left its shelter.
    bool UnshelterGroups(TFaction& faction, int region, WithPassageGranters others);

    /// Whether another structure of the region clashes with this one.
    bool StrucHasDuplicate(int region, const TStructure& structure) const;
    bool HasSimilarStructure(int region, const TStrucDef& def) const;
    TStructure* FindSimilarStructure(int region, const TStrucDef& def, const TStructure* except) const;
    TStructure* FindSameDefStructure(int region, int defUID, const TStructure* except) const;

    // --- Taking a region: world/regions/URegionCommon_Capture.cpp
    /// Gives the structures of other factions to the taker, with all that follows. True when one was taken.
    bool TransfertStruc(TFaction& taker, int region, const TStrucTransfer& transfer);
    /// The victory points, morale and engagement points that its holder would lose to the taker with all he has there.
    TCosts GetLossWith(int region, const TFaction& holder, const TFaction& taker) const;
    /// The victory points that these would bring the taker.
    int GetVPWonWith(int region, const TFaction& holder, const TFaction& taker) const;
    void OnCaptureSupply(int takerUID, int region);
    enum class AsObjective : bool { No, Yes };
    void MoraleEventOnCaptureRegion(TFaction& taker, TFaction& loser, AsObjective objective, int region,
                                    CostsLoser cost = CostsLoser::Yes);

    // --- Handing over: world/regions/URegionCommon_Absorption.cpp
    void AbsorbFaction(TFaction& beneficiary, TFaction& subjected, const TAbsorption& shares);
    void TransferRegion(TFaction& beneficiary, TFaction& previous, int region, TRegionTransfer transfer);
    /// Links every record to its legitimate owner and refills the factions' lists of such regions.
    void UpdateLegitOwners();
    void SetLegitOwnersFromOwners();

    // --- Stocks: world/regions/URegionCommon_Stocks.cpp
    /// For whoever holds its structures.
    TCosts CalcProductionOf(int region) const;
    void AddRegionProduction();
    int GetTotalStock(int region) const;
    bool HasStock(int region) const;
    int GetWantCapacity(int region, int type) const; ///< what the active structures call for
    bool IsSupplySource(int region) const;
    void CutExcessStocks(int region);
    /// What lies in the region and with its groups: of all but the faction's enemies, or its own.
    int GetAvailableStock(int region, int type, const TFaction& faction) const;
    int GetOwnStock(int region, int type, const TFaction& faction) const;
    int GetSupplyStockLimit(int region, int type, const TFaction& faction) const;
    int GetSupplyDecay(int region, int type, const TFaction& faction) const; ///< percent
    int GetSupplyUsers(int region, const TFaction& faction) const;           ///< units
    Lines GetRegionSupplyList() const;                                       ///< for the log

    // --- Peoples, religions and resources; -1 where there is none: world/regions/URegionCommon_Shares.cpp
    enum class ExceptTop : bool { No, Yes };
    int GetTopEntry(int region) const; ///< the largest ethnic group
    int GetSecondEthnic(int region) const;
    int GetEthnicShare(int region, int ethnic) const;
    int GetEthnicTotal(int region) const;
    int GetRandomEthnic(int region, ExceptTop except) const; ///< NotANumber when there is none
    void AddEthnicShare(int region, int ethnic, int amount);
    int GetTopEntryExcept(int region, int exceptReligion = NoUID) const; ///< the largest religion
    int GetReligionShare(int region, int religion) const;
    int GetReligionTotal(int region) const;
    int GetRandomReligion(int region, ExceptTop except) const; ///< NotANumber when there is none
    void AddReligionShare(int region, int religion, int amount);

    TDoubleList GetUndiscoveredResources(int region) const; ///< resource to number of sites
    bool HasUndiscoveredResources(int region) const;
    int GetResourcesFound(int region, int resource) const;
    enum class OnlyActive : bool { No, Yes };
    int CountResourceStructures(int region, int resource, OnlyActive active) const;
    int GetAvailableResource(int region, int resource) const; ///< found sites that no structure uses
    int GetRandomUndiscoveredResource(int region) const;
    int GetRandomFoundResource(int region) const;
    void DiscoverResource(int region, int resource);

    // --- Forces in many regions; a UID that is no region is logged and ends the count:
    // world/regions/URegionCommon_AreaForces.cpp
    /// Groups of nothing but bare leaders and units of sub-type 5.
    enum class SupportGroups : bool { Counted, Ignored };
    int GetNumOfOwnedGroupsInArea(RegionSpan regions, int factionUID, int kind, SupportGroups support) const;
    int GetNumOfEnemyGroupsInArea(RegionSpan regions, int factionUID, int kind, SupportGroups support) const;
    enum class UnitsCountAs : bool { One, CommandSize };
    int GetNumOfUnitsSubTypesInArea(RegionSpan regions, int factionUID, const TCodeSet& subTypes,
                                    UnitsCountAs each) const;
    enum class ElementsCountAs : bool { One, Power }; ///< the power of a leader is his rank
    int GetNumOfSubUnitsFamiliesInArea(RegionSpan regions, int factionUID, const TCodeSet& families,
                                       ElementsCountAs each) const;
    enum class OnlyCallingFleet : bool { No, Yes };
    int GetNumOfSubUnitsSubTypesInArea(RegionSpan regions, int factionUID, const TCodeSet& subTypes,
                                       OnlyCallingFleet calling, FixedForces fixed) const;
    enum class OnlyNaval : bool { No, Yes };
    /// Units that act as supply sources.
    int GetNumOfUnitsWithPropertyInArea(RegionSpan regions, int factionUID, OnlyNaval naval) const;
    int GetTransportPointsInArea(RegionSpan regions, int factionUID) const;

    // The power of the units of a kind; blocked regions are left out.
    int GetFactionPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed, int kind) const;
    int GetAlliedPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed, int kind) const;
    int GetEnemyPowerInRegions(RegionSpan regions, int factionUID, const TFixedWeights& fixed, int kind) const;
    static int GetPowerOfGroups(const TListGroups& groups, const TFixedWeights& fixed, int kind);
    /// Allied over enemy land power, within 0.2 and 10.
    double GetPowerRatioAround(const TFaction& faction, int region, int range) const;

    // At most `limit` groups, the strongest first.
    TListGroups GetMostPowEnemyGroupSeen(int limit, RegionSpan regions, const TFaction& faction, int kind,
                                         OnlySeen seen, std::span<TGroup* const> except = {}) const;
    TListGroups GetMostPowOwnedGroup(int limit, RegionSpan regions, const TFaction& faction, int kind,
                                     FixedForces fixed, std::span<TGroup* const> except = {}) const;
    /// `range` is in links; the region itself is included.
    TListGroups GetGroupsInRange(int region, int kind, Relation relation, const TFaction* faction, int range) const;
    int CountElementsWithAttributeInRange(int region, int range, std::string_view attribute, Relation relation,
                                          const TFaction* faction) const;

    /// The commander with the highest ability of that family.
    TSubUnit* GetLeaderByAbiInArea(int area, int factionUID, int abilityFamily) const;
    TSubUnit* GetLeaderByAbiInRegion(int factionUID, int region, int abilityFamily) const;
    enum class LeaderPost : bool { Commander, GHQ };
    TSubUnit* GetLeaderByPrevalence(int area, int factionUID, LeaderPost post, int kind) const;

    // --- Forces in one region. Without a faction every relation holds: world/regions/URegionCommon_Forces.cpp
    /// Counts groups or their elements; see GroupMask.
    int CountGroups(int kind, const TFaction* faction, Tally tally, int mask, WallSide side, Relation relation,
                    int region) const;
    int CountGroupsSeen(int kind, const TFaction& faction, const TSeenGroupsFilter& filter, Relation relation,
                        int region) const;
    int CountGroupsOfKind(int kind, int region) const;
    // These three count units or their elements, not groups; see UnitMask.
    int GetFriendlyGroupsNb(int kind, int factionUID, Tally tally, int mask, int region) const;
    int GetOwnedUnitsNb(int kind, int factionUID, Tally tally, int mask, int region) const;
    int GetEnemyGroupsNb(int kind, int factionUID, Tally tally, int mask, int region) const;
    /// Leaders on their own do not count.
    bool HasHostileTroops(int factionUID, int region) const;

    int GetEnemyPower(const TFaction& faction, int region, CountTrenches trenches, OnlySeen seen, int kind) const;
    int GetAlliedPower(const TFaction& faction, int region, int kind) const;
    TGroup* GetStrongestAlliedGroup(const TFaction& faction, int region, int kind) const;
    bool HasEnemyNavalPresence(const TFaction& faction, int region) const; ///< in the adjacent waters
    TFaction* GetStrongestEnemyFaction(int kind, int region, PassiveGroups passive, const TFaction* faction,
                                       WallSide side) const;
    /// An enemy group, by chance, weighted by its units.
    TGroup* DrawGroupInRegion(int factionUID, int region, int kind) const;
    /// An enemy faction by chance, weighted by hits, then one of its units. Ignoring leaders spares supply units too.
    TUnit* DrawEnemyUnit(int kind, int region, BareLeaders leaders, PassiveGroups passive, int factionUID) const;

    enum class OfEnemies : bool { No, Yes };
    int GetPoliceValue(int region, int factionUID, OfEnemies enemies = OfEnemies::No) const; ///< No: of everybody
    int GetPatrolValue(int region, int factionUID, OfEnemies enemies = OfEnemies::No) const; ///< No: its own
    /// Elements of these model families.
    int SumGroupStat(const TCodeSet& families, int region, Relation relation, const TFaction* faction) const;
    int CountElementsMatching(std::string_view filter, int region, Relation relation, const TFaction* faction) const;

    std::vector<TFaction*> GetFactionsInRegion(int region) const; ///< those with a view of it
    /// Faction UIDs, ascending.
    std::vector<int> GetFactionWithUnitsList(int kind, int region, PassiveGroups passive) const;
    std::vector<TFaction*> GetFactionsWithUnits(int kind, int region, PassiveGroups passive,
                                                WallSide side = WallSide::Any) const;
    /// Adds the factions with merchant ships here that the list lacks.
    void GetCommerceShipFactions(int region, std::vector<TFaction*>& factions) const;

    // --- Who fights whom: world/regions/URegionCommon_Targets.cpp
    enum class FirstCall : bool { No, Yes }; ///< of a battle: moving groups may slip through
    /// Returns the number of targets given.
    int GiveGroupsTargets(int region, int weather, int day, int round, FirstCall first);
    TGroup* GetTargetForGroup(TGroup& group, int region, int targetFactionUID) const;
    TGroup* GetTargetingGroup(const TGroup& group, int region) const; ///< one by chance
    TListGroups GetTargetingGroups(const TGroup& group, int region) const;
    /// A group without a target turns on one of its attackers.
    bool ReactToAttacker(TGroup& group, int region);
    TListGroups GetGroupsTargetingFaction(int factionUID, int region) const;
    int GetTargetingLineValue(const TGroup& group, int region) const;
    int GetStrengthTargetingFaction(int factionUID, int region) const;
    int GetEngagedStrength(int factionUID, int region) const;
    int GetCommitChance(TGroup& group, int round) const; ///< percent
    std::vector<TFaction*> GetFactionsWithTargets(int region) const;
    /// Inside a place that nobody storms, and not coming out of it.
    bool KeepsToItsWalls(const TGroup& group, int region) const;
    void ResetNonOffensiveTargets();
    std::vector<int> GetRegionsInGunRange(int waters) const; ///< of a fleet that lies there

    // --- Values of a battle: world/regions/URegionCommon_Battle.cpp
    bool HasHostileGroups(int region, PassiveGroups passive = PassiveGroups::Counted) const;
    bool CanBattleStart(int region) const;
    void ResetGroupsBattleVals(int region, int weather);
    void ResetSurprise(int region);
    TGroup* GetBestInitiativeGroup(int region) const;
    int GetRoutingPercent(const TFaction& faction, int region, Relation relation) const;
    /// Groups that are short of cohesion or ammunition stop attacking.
    void CheckAbortPositions(int region);
    void AssignBattlePlanOutcomes(int round, TBattlePlans& plans, int region);
    /// In percent, that all forces of the side carry out the plan in a round in which nothing counters it.
    int GetBattlePlanChance(const TBattlePlanDef& plan, TPlanSide ofSide, int region) const;
    /// Whoever commands in a battle there: nobody who keeps to his walls.
    TSubUnit* GetBestLeaderInRegion(const TFaction& faction, int region, Relation relation) const;
    TGroup* GetBestLeaderGroup(int region, const TFaction& faction, Relation relation) const;
    int GetFriendlyPatrolValue(int factionUID, int region) const;
    /// `comingOut`: those behind walls who are counted as if they had left them.
    int GetEnemyInterceptValue(int factionUID, int region, const TListGroups& comingOut = {}) const;
    int GetGarrisonStrength(int region, BareLeaders leaders = BareLeaders::Ignored) const; ///< elements
    static int GetStructureDefence(const TStructure& structure); ///< the garrison that it has room for
    enum class Firing : bool { Besiegers, Garrison };
    enum class InAssault : bool { No, Yes };
    /// What overcrowding does to fire, in percent: 35 to 300.
    static double GetSiegeRatioCoeff(int garrison, const TStructure* structure, Firing firing, InAssault assault);

    // Percentages by the group's rules of engagement, from the settings.
    static int ROE_GetRetreatWill(const TGroup& group, int round);
    static int ROE_GetRetreatChance(const TGroup& group, int round);
    static int ROE_GetCombatCoeffOwn(const TGroup& group, int round);
    static int ROE_GetCombatCoeffOpp(const TGroup& group, int round);

    // --- Marching to the sound of the guns: world/regions/URegionCommon_Reserves.cpp
    void CheckOperationnalReserve(int day, int round, int region);
    void ReturnOperationnalReserves(int region);

private:
    /// Nothing, after a critical line in the name of `asker`, for a UID that is no region.
    TRegionCmn* FetchOrReport(const char* asker, int region) const;
    void OpenLane(int lane);

    TOwnedList<TRegionCmn> Items;
};

/// Whether `other` stands so to `faction`. Without a faction every relation holds.
bool StandsInRelation(const TFaction& other, Relation relation, const TFaction* faction);

/// None, after a critical line in the name of `asker`, for a UID that is no area.
RegionSpan RegionsOfArea(const char* asker, int area);
