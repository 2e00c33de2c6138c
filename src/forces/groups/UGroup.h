// A group: one stack on the map, be it an army, a fleet, a headquarters or a lone leader. A faction owns it, and it
// owns its units.
#pragma once

#include "forces/units/UUnit.h"
#include "foundation/ULog.h"
#include "foundation/URecords.h"
#include "foundation/lists/ULists.h"
#include "foundation/maths/UPathFinder.h"

class TAIAgendas;
class TArea;
class TStrucDef;
struct TGHQInfo;
enum class WithinGHQRange : bool;

enum class ReplacePath : bool { No, Yes };
enum class AddDay : bool { No, Yes };
enum class RollShelter : bool { No, Yes };
enum class LineUnitsOnly : bool { No, Yes };
enum class SkipFixed : bool { No, Yes };
enum class LoneLeadersOnly : bool { No, Yes };
enum class IncludePlanned : bool { No, Yes };
enum class OnlyTransmissible : bool { No, Yes };
enum class KeepGHQ : bool { No, Yes };
enum class ReuseGHQUnit : bool { No, Yes };
enum class AllowCombined : bool { No, Yes };
enum class RefreshChildren : bool { No, Yes };
enum class GHQRangeFor : bool { Actions, Stacks };
enum class WholeGroup : bool { No, Yes };
enum class HandOnFollowers : bool { No, Yes };
enum class ShelterSplit : bool { No, Yes };
enum class TrackedToo : bool { No, Yes };
enum class TroopRole : bool { Support, NonSupport };

/// How a group bombards.
struct TBombardment {
    int Range = 0;
    /// The ForceKind that is fired at: elements whose model's TargetType excludes it take no part.
    int TargetKind = ForceKind::Land;
    bool IgnoreEntrenchment = false;
    bool Spread = false; ///< The result varies by a die.
    bool UseAmmo = false;
};

struct TBattleTerrain {
    const TTerrainDef* Terrain = nullptr;
    int Cover = 1; ///< How many times the terrain's protection counts: a fort's level, until it is fully breached.
};

/// Which groups the keyboard cycles through.
struct TGroupCycle {
    int Kind = ForceKind::Land;
    bool SkipMoving = false;
    bool SkipFixed = false; ///< Only backwards.
    bool FixedOnly = false;
};

struct TCounterPos {
    int X = 0, Y = 0;
};

/// All elements of a group, unit by unit, without a copy:  for (TSubUnit* element : group.Elements())
class TElementRange {
public:
    class Iterator {
    public:
        Iterator(TUnit* const* unit, TUnit* const* end) : Unit(unit), End(end) { PassEmptyUnits(); }
        TSubUnit* operator*() const { return (*Unit)->Elements.begin()[Index]; }
        bool operator!=(const Iterator& other) const { return Unit != other.Unit; }
        void operator++() {
            ++Index;
            PassEmptyUnits();
        }

    private:
        void PassEmptyUnits() {
            for (; Unit != End && Index >= (*Unit)->Count(); Index = 0) ++Unit;
        }

        TUnit* const* Unit;
        TUnit* const* End;
        int Index = 0;
    };

    explicit TElementRange(const TOwnedList<TUnit>& units) : Units(units) {}
    Iterator begin() const { return {Units.begin(), Units.end()}; }
    Iterator end() const { return {Units.end(), Units.end()}; }

private:
    const TOwnedList<TUnit>& Units;
};

class TGroup {
    struct TCaches {
        int Kind = NotComputed, Strength = NotComputed;
        TSubUnit* Commander = nullptr;
        bool CommanderKnown = false;
        int CommandCapacity = NotComputed, CommandNeed = NotComputed, NATOSize = NotComputed;
        int StrengthRankKey = 0, MaxRange = NotComputed;
        int MainUnitDef[ModelClass::Count] = {NoUID, NoUID, NoUID};
        const TFactionDef* DisplayFaction = nullptr;
        TAbilityKindCache AbilityKinds;
        std::uint64_t SpecOrdersKnown = 0, SpecOrdersUsable = 0; ///< A bit for each order.

        int HideValue = NotComputed, DetectLand = NotComputed, DetectSea = NotComputed, Evasion = NotComputed;
        int Patrol = NotComputed, FriendlyPatrol = NotComputed, EnemyPatrol = NotComputed;

        int MoveType = NotComputed;
        TTerrainCache LeaderTerrainMoveBonus, UnitsTerrainMoveBonus;
        int TransportCapacity = TTerrainCache::Unknown;
        TTerrainCache TransportLoadByTerrain;
        int Weight = NotComputed, ShippingWeight = NotComputed;
    };

public:
    int UID = NoUID;
    int FactionUID = NoUID;
    TOwnedList<TUnit> Units; ///< Changed through the operations of the block "Life and composition".

private:
    mutable TCaches Caches; ///< Here, since its kind and strength are asked for all the time.

public:
    int MaxUnits = -1; ///< -1: no limit.

    std::string Name;       ///< Generated.
    std::string CustomName; ///< Given by the player; it wins.
    std::string NameSeed;
    std::string DebugName; ///< "name|commander|region|units|", by which a name that a script gave is kept.

    /// In DebugName, for a group without commander.
    static constexpr std::string_view NoLeaderName = "NoLeader";

    // Where it stands and where it goes. A sub space is a region. The spaces are changed through their setters.
    int StartGameSpace = NoUID, StartSubSpace = NoUID;
    int EndGameSpace = NoUID, EndSubSpace = NoUID; ///< The same as the start without a move order.
    int PrevSubSpace = NoUID;                      ///< Where it came from.
    int StartX = -1, StartY = -1, EndX = -1, EndY = -1;
    int CounterParam = 0; ///< The heading of its counter.
    TIntList Path;        ///< From its region to the destination.
    int InStructure = 0;  ///< See IsSheltered.
    int Entrenchment = 0;

    // Orders
    int Posture = Posture::Defensive;
    int InitialPosture = Posture::Defensive; ///< Taken back after an ambush.
    int ROE = Engagement::Normal;            ///< Read through GetROE.
    TIntList SpecOrders;                     ///< Read through HasSpecOrder.
    int SpecOrderDays = 0;                   ///< Days that its special orders or its delay still take.
    mutable int LinkedGroupUID = NoUID;      ///< The fleet that carries it, or the group that it carries.
    int InterceptFactionUID = NoUID, InterceptUnitUID = NoUID;
    int StratRedeployTarget = NoUID; ///< Also the shore of a distant unload.
    int DelayedMoveTarget = NoUID;   ///< Above 0: the region where it gathers once it is free to move.
    int Sentry = 0;                  ///< 1: passed over when the player cycles through his groups.
    int TabOpen = 0;

    // Battle, and what regional decisions do to it for a turn
    int TargetFactionUID = NoUID, TargetGroupUID = NoUID;
    int Disengage = NoUID;     ///< The faction from which it failed to retreat.
    int RetreatRegion = NoUID; ///< Where it fell back to from its last battle; it may still be on its way.
    int HideMod = 0, CbtToHitCoeff = 100, CbtRetPercCoeff = 100;
    int AttritionLosses = 0; ///< Hits lost on the march in this turn.

    std::string AIComment;
    int SpareInt = 0;
    std::string SpareText;

    // Nothing below is saved.

    bool Killed = false;                ///< It has left the game; loops over a copied list pass over it.
    bool PositionChangeAllowed = false; ///< Set, with a ScopedValue, around the setters of the spaces.
    bool Loading = false;
    bool Merging = false;            ///< Units are being moved: Update does nothing.
    bool RefreshAfterScript = false; ///< The script engine updates it when the run ends.

    struct {
        bool RetreatChecked = false;
        bool Routed = false;       ///< For the rest of the battle; its elements may surrender.
        bool Supporting = false;   ///< It joined a friend's fight and did not start its own.
        bool HasBombarded = false; ///< In this turn.
        bool FledInside = false;   ///< It has withdrawn from the field into the town.
        int PrevTargetFactionUID = NoUID;
        int RetreatHits = 0;             ///< What its pursuers inflict.
        int Surprise = 0;                ///< From its ambush, below 0 when that failed; else from its commander.
        int BattleValue = 0;             ///< From hiding and detection; decides who finds whom.
        int WindGauge = 0;               ///< Its initiative roll.
        int BattlePlan = 0;              ///< How its side's plan works out: 1 success, 0 failure, -1 countered.
        int LastInterceptRegion = NoUID; ///< Where it last rolled to evade.
        int Terrain = NoUID;             ///< What it fights on in this round.
        int CrossingTerrain = NoUID;     ///< The river that it is attacking across.
        std::vector<TBattleBonusAbiDesc> BattleBonuses; ///< One for each ability source.
    } Battle;

    /// While it marches to the guns as an operational reserve: the state that it goes back to.
    struct {
        int OriginRegion = NoUID; ///< NoUID: it is no reserve.
        int InStructure = 0, Entrenchment = 0, Posture = 0, EndX = -1, EndY = -1;
        TIntList Path;
        int LastDay = 0, LastRegion = NoUID; ///< Of its last call.
    } Reserve;

    struct {
        int EntrenchmentAtStart = 0; ///< As read from the saved game; the same for the next.
        bool InStructureAtStart = false;
        std::optional<TStance> OwnStance; ///< Given by its player, while the land forces it to attack.
        bool SkipMove = false;            ///< A special order has just ended: it stands still for a day.
        bool LostOrders = false;          ///< In a battle: its player has to give them again.
        bool WasToStorm = false;          ///< When the turn began.
        bool WasInArmy = false;           ///< Also then: as its headquarters or as a corps.
        int HarshnessHits = 0;
        int GameGroupUID = NoUID; ///< Of a group in an orders file: the one that stands for it in the game.
    } Turn;

    /// The chain of command, worked out by Update from the units' GHQText and HQLink.
    struct {
        int GHQStackIndex = -1;     ///< Its entry in the faction definition, when it is a GHQ stack.
        TGroup* GHQGroup = nullptr; ///< Of an HQ stack.
        TListGroups ChildHQStacks;
        mutable std::vector<int> GHQRangeRegions;
    } Chain;

    struct {
        mutable MoveBlock MoveBlockReason = MoveBlock::None;
        std::vector<int> PathCosts;       ///< Days to each region of the path.
        std::vector<int> AdjacentRegions; ///< Filled by RefreshAdjacentRegions.
    } Move;

    struct {
        std::string DisplayLine1, DisplayLine2; ///< The label of its counter.
        int StackedCount = 1;                   ///< The groups that its counter stands for.
        bool Hidden = false;                    ///< It is drawn inside another counter.
    } Display;

    /// The computer opponent's notes for one turn.
    struct {
        int PlannedCommandBonus = 0; ///< Command points of leaders on their way to it.
        bool Handled = false;
        bool CallingFleet = false;
        TDoubleList PathCostCache; ///< Days by target region.
    } AI;

    // --- Life and composition: forces/groups/UGroup.cpp
    TGroup();
    ~TGroup();
    /// Nothing when the record is unusable. `nameKind` is the ForceKind that it is named for, -1 by the region.
    /// Groups in play are made by their faction.
    static std::unique_ptr<TGroup> Create(const TGroupStruc& record, int nameKind = -1);

    int Count() const { return Units.Count(); }
    bool IsEmpty() const { return Units.IsEmpty(); }
    bool IsFull() const { return MaxUnits != -1 && Count() >= MaxUnits; }
    TUnit* GetUnit(int index) const { return Units[index]; }
    TElementRange Elements() const { return TElementRange(Units); }
    /// A copy of the same, for loops that add or remove.
    TSubUnits RebuildElementList() const;
    TUnit* GetUnitByUID(int unitUID, OnMiss miss = OnMiss::Silent) const;
    TSubUnit* GetSubUnitByUID(int elementUID, OnMiss miss = OnMiss::Silent) const;
    TSubUnit* GetSubUnitByModelUID(int modelUID, OnMiss miss = OnMiss::Silent) const;
    /// The faction's region that lists it.
    TRegion* FindHoldingRegion() const;

    /// A unit without elements: see TUnit::Reinforce. Nothing when the group is full.
    TUnit* CreateUnit(int defUID, int unitUID = NewUID, std::string_view name = GenName,
                      UpdateLevel level = UpdateLevel::None);
    /// Moves a unit here from its group, which stays even when it is empty. False when this one is full.
    bool AddUnit(TUnit& unit, UpdateLevel level, HandOnFollowers handOn = HandOnFollowers::Yes);
    /// Nothing when the group is full.
    TUnit* AddUnit(std::unique_ptr<TUnit> unit, UpdateLevel level);
    /// Appends and binds without any test or update.
    TUnit* AddUnitObject(std::unique_ptr<TUnit> unit);
    /// Takes it out and unbinds it, without an update.
    std::unique_ptr<TUnit> ExtractUnit(TUnit& unit);
    /// The object lives until the host step or player command ends. With the roll, the loss of a garrison may
    /// damage its structure.
    void RemoveUnit(TUnit& unit, RollShelter roll = RollShelter::No);
    /// Takes the other's units. True when it is empty afterwards.
    bool AddGroup(TGroup& other, FreeEmpty freeEmpty, TakeOver takeOver = TakeOver::No);
    /// Takes one unit of another group, also of another faction. True when it was moved.
    bool BorrowUnit(TUnit& unit, FreeEmpty freeEmpty, TakeOver takeOver = TakeOver::No,
                    MarkPrevOwner mark = MarkPrevOwner::No);
    void RebindUnits();
    void CalcKind() const;

    // --- Transport link, nations, condition and copies: forces/groups/UGroup_Links.cpp
    void MakeLinking(TGroup& other);
    TGroup* GetLinkingGroup() const;
    /// True when this group is empty, or was merged into its carrier and is gone.
    bool ClearBothLinking(MergeLinked merge);
    /// Tags are each followed by "|".
    std::string GetCommandNationTags() const;
    std::string GetUnitNationTags() const;
    std::string GetUncommandedNationTags() const;
    bool HasCommandNationTag(std::string_view tags) const;
    bool HasUncommandedNationTag(std::string_view text) const;
    int GetHitsPercent(HitsAgainst reference = HitsAgainst::Present) const;
    int GetConditionPercent(ConditionBy rule) const;
    int GetAverageCohesion() const;
    TUnit* GetUnitWithMostHits() const;
    /// For a new group that takes the other's place.
    void CopySettingsFrom(const TGroup& other);
    /// The host takes a player's orders from the group as it stands in his orders file.
    void TakeOrdersFrom(const TGroup& other);

    // --- The saved block: forces/USaveBlocks.cpp
    /// Nothing when the block is unreadable.
    static std::unique_ptr<TGroup> CreateFromBlock(LineSpan block);
    void Serialize(TBlockWriter& out) const;
    /// As strangers see it: it does not say where it goes, nor what it is after.
    void SerializeWithoutPlans(TBlockWriter& out);
    bool UnSerialize(LineSpan block);

    // --- Agendas of the computer opponent: forces/groups/UGroup_Links.cpp
    TAIAgendas& GetAgendas() const;
    void ClearAgendas();
    void CopyAgendasFrom(const TGroup& other);

    // --- Place, identity and accessors: forces/marching/UGroup_Position.cpp
    TFaction* GetFaction() const;
    std::string GetFactionName() const;
    /// The faction's views of its regions; nothing off the main map.
    TRegion* pStartRegion() const;
    TRegion* pEndRegion() const;
    TRegion* GetPrevRegion() const;
    std::string GetStartRegionName() const;
    std::string GetEndRegionName() const;
    /// These three refuse unless PositionChangeAllowed is set.
    void SetStartGameSpace(int space);
    void SetStartSubSpace(int regionUID);
    void SetEndSubSpace(int regionUID);
    /// SetEndSubSpace with the permission.
    void SetDestination(int regionUID);
    /// -1: the region's place for the group's kind.
    void SetStartX(int x);
    void SetStartY(int y);
    void SetEndX(int x);
    void SetEndY(int y);
    void ResetCounterPositions();
    /// To the usual place in its destination.
    void ResetEndPosition();
    void SetPosture(int posture) {
        Posture = posture;
        Caches.HideValue = NotComputed;
    }
    /// In a structure of its region.
    bool IsSheltered() const { return InStructure == 1; }
    void SetInStructure(bool inStructure) {
        InStructure = inStructure;
        Caches.HideValue = Caches.Evasion = NotComputed; // whoever has looked at it before
    }
    void SetEntrenchment(int level) { Entrenchment = level; }
    void SetSentry(int sentry) { Sentry = sentry; }
    bool IsTabOpen() const { return TabOpen == 1; }
    void SetTabOpen(bool open) { TabOpen = open; }
    /// Engagement::Normal, and never changed, while rulROE is off.
    int GetROE() const;
    void SetROE(int roe);
    void SetUID(int uid);
    /// A ForceKind; naval when it is empty.
    int GetKind() const {
        if (Caches.Kind == NotComputed) CalcKind();
        return Caches.Kind;
    }
    bool IsLand() const { return GetKind() == ForceKind::Land; }
    bool IsNaval() const { return GetKind() == ForceKind::Naval; }
    int GetWeather() const;
    const TArea* GetGrandArea() const;
    bool IsInRegionList(std::span<const int> regionUIDs) const { return Contains(regionUIDs, StartSubSpace); }
    bool IsInArea(const TArea& area) const;
    void RefreshAdjacentRegions();
    const TFactionDef* GetDisplayFaction() const;
    const std::string& GetName() const { return CustomName.empty() ? Name : CustomName; }
    void SetName(std::string_view name);
    /// -1: none.
    int GetNumberFromName() const;
    bool HasUnitOfKind(int kind, SkipLoneLeaders skip) const;
    /// The sum of the attribute's values.
    int CountElementsWithAttribute(std::string_view tag) const;
    int CountUnitsFitting(int firstIndex, int slots) const;
    void CalcMainUnitDef(int modelClass, SkipSupport skip) const;
    void ResetAbilityKindCache() { Caches.AbilityKinds.Reset(); }
    /// Weights, detection, hiding and patrol values, and the units' values.
    void ResetCaches();
    void ClearSpecOrderCache() { Caches.SpecOrdersKnown = Caches.SpecOrdersUsable = 0; }
    /// Posture, destination, the special orders that it may use, and agendas: for a group split off the source.
    void CopyOrdersFrom(const TGroup& source);
    bool IsInCycle(const TGroupCycle& filter) const;
    /// The group itself when no other qualifies. The map is centred on the result.
    TGroup* CycleNext(const TGroupCycle& filter);
    TGroup* CyclePrevious(const TGroupCycle& filter);
    /// Its faction's own record of the theater that it stands in.
    TArea* GetFactionArea() const;
    bool IsInHarbor() const;
    int GetTerrainType() const;

    // --- Update and naming: forces/groups/UGroup_Update.cpp
    /// Recomputes what is derived from its units. Nothing while Merging, or for an empty group.
    void Update(UpdateLevel level);
    void RevalidateSpecOrders();
    void UpdateName();
    void UpdateDisplay();

    // --- Arrival, posture and raids: forces/marching/UGroup_Arrival.cpp
    /// True when it was destroyed: the caller removes it.
    bool TriggerGameRulesOnArrival();
    void ApplyPostureRules();
    /// Until the turn ends.
    void ForceToAttack();
    void RegainOwnStance();
    /// Drops the order unless it goes on. `fortRegionUID` may be NoUID.
    AssaultCheck CheckAssaultOrder(int fortRegionUID);
    void EnterCity();
    bool CanTakeMainStructure(int regionUID) const;
    bool CanRaidRegion(int regionUID) const;
    ArrivalStatus GetArrivalStatus() const;

    // --- Combat: forces/groups/UGroup_Combat.cpp
    void SetTarget(const TGroup& enemy);
    TFaction* GetFightAgainstFaction() const;
    int GetTargetAlertness() const; ///< what its surprise has to exceed; 0 without a target
    /// Clears the target when that group is gone.
    TGroup* GetTargetGroup();
    int GetCallOffChance() const;
    /// True when the group is destroyed: the caller kills it.
    bool MakeDamage(TDamageRecord& order);
    /// Rolls for its leaders after a battle; gives the model UIDs of those lost.
    std::vector<int> CheckLeaderLosses();
    int GetCommandEfficiency() const;
    int GetDamageCapabilityAtRange(const TBombardment& fire);
    bool CanNavalBombard() const;
    TUnit* GetStrongestUnit(SkipFixed skip = SkipFixed::No) const;
    int GetAverageLinePower() const;

    // --- Battle abilities: forces/groups/UGroup_BattleBonuses.cpp
    /// Rebuilds Battle.BattleBonuses, and reports them when a channel is given.
    void CollectBattleAbilities(std::optional<LogChannel> channel = std::nullopt);
    /// `terrain` -1: any.
    TBattleBonusAbiDesc GetBattleBonuses(int terrain, const TSubUnit& own, const TSubUnit* opposing = nullptr) const;

    // --- Splitting: forces/groups/UGroup_Split.cpp. Each gives the new group, or nothing when no unit moved.
    TGroup* Split(TSplitOrder order);
    TGroup* SplitLandFromNav(LogChannel channel = HostLog);
    /// Troops that come ashore, and forces that come home from an ally, have the name back that they had before.
    void RecallForceName();
    void NoteForceName(); ///< for that day
    /// However far a fleet sails, and whoever joins it on the way, it keeps a name from a script.
    void KeepFleetName();
    TGroup* SplitNavFromLand(LogChannel channel = HostLog);
    /// The units whose move ratio is at most the threshold.
    TGroup* SplitOffSlowUnits(int threshold, ShelterSplit shelter, TrackedToo tracked);

    // --- Retreat: forces/marching/UGroup_Retreat.cpp. `mode` is the faction's retreat decision for the region.
    void CheckRetreat(int mode, int round, int pursuitRange, int weather);
    int GetRetreatChance(int round, int weather) const;
    int GetRetreatHits(int pursuitRange, int round) const;
    /// The region that it retreats to, or NoUID: forces/marching/UGroup_RetreatPath.cpp
    int MakeRetreat(int mode);
    void ClearTarget();
    void ResetTarget();
    bool FacesOffensiveEnemy() const;
    DisengageState GetDisengageState() const;

    // --- The move order: forces/marching/UGroup_Path.cpp. Costs are days, Impassable when the move cannot be made.
    bool IsMoving() const;
    /// Of a land group.
    int GetMoveType() const;
    /// Fills Path, or adds to it. Without force, a target that is its own region cancels the move.
    bool PathExists(int targetUID, ReplacePath replace = ReplacePath::Yes, FullSearch search = FullSearch::Yes,
                    ForceAction force = ForceAction::No);
    /// Into an adjacent region; in a fleet only the ships count.
    int GetMoveCost(int fromUID, int toUID, WithCrossing crossing) const;
    /// The same over all units, with the crossing.
    int GetMoveCost(int gameSpace, int fromUID, int toUID) const;
    static constexpr int WholePath = -1;
    /// Of the first legs of a path, by default its own.
    int GetPathCost(int legs = WholePath, const TIntList* path = nullptr) const;
    bool CanAllUnitsMove(int regionUID, WithPartner partner) const;
    /// Mends the path when it does not fit the order.
    int GetNextSubSpaceUID();
    /// True when unlinking merged it into its carrier: it is gone.
    bool CancelMove(Unlink unlink = Unlink::Yes);
    /// The same, but a fleet still waits for those who board it or land.
    bool EndMarch() { return CancelMove(IsNaval() ? Unlink::No : Unlink::Yes); }
    /// Who stays after all gets back the shelter and the trenches that he left for his march.
    void ReturnToShelter();
    bool RemoveLastWaypoint();
    /// Says how many they were.
    int RemoveWaypointsAfter(int leg);
    /// Where a fleet is to land its troops; NoUID without such an order, and while the player still chooses the shore.
    int GetLandingShore() const;
    void ForgetLanding();
    /// A fleet whose new way leads to no water beside the shore where it was to land its troops keeps them.
    void ForgetMissedLanding();
    void TrimPath();
    int GetLowestMoveRatio() const;
    std::string GetMoveRefusalText() const;
    int GetMoveSound() const;
    void CalcPathCosts();

    // --- The march: forces/marching/UGroup_Movement.cpp
    /// One day's march. True when it has entered the next region: the host then places it there.
    bool MoveTowardDestination(int day);
    /// Brings the units' progress toward the region into step with the slowest.
    void GetMaxDaysSpent(int nextUID, AddDay addDay);
    int GetMaxUnitDaysSpent() const;
    void SetUnitsMoveProgress(int regionUID, int days);
    void ResetUnitsMoveProgress();
    void SaveUnitsMoveProgress();
    void RestoreUnitsMoveProgress();
    /// The share of the current leg that is covered, 0 to 1.
    double GetMoveProgress();
    TCounterPos GetMovingPos(int nextUID);

    // --- Special orders: forces/groups/UGroup_SpecialOrders.cpp
    bool HasSpecOrder(int order) const;
    bool HasAnySpecOrder() const;
    bool HasMultiDayOrder() const;
    /// After a change: whether an order of several days remains.
    bool SetSpecOrder(int order, bool on, SideEffects effects = SideEffects::Yes);
    /// SpecOrderDays are those of the first. False when it does not hold the order.
    bool PutOrderFirst(int order);
    /// Keeps only the orders of the set. True when an order of several days remains.
    bool SetOrderList(const TCodeSet& keep);
    bool CanUseSpecOrder(int order) const;
    /// What forbids it to give itself up.
    SurrenderBar FindSurrenderBar() const;
    /// The computer opponent's best commanders travel by rail without an order.
    bool HasImplicitRailMove() const;
    static bool IsFixedUnitException(int order);
    /// The orders that need no activation.
    static bool IsPlayerOrder(int order);
    static TCodeSet GetPlayerOrderSet();
    static bool IsHiddenWhenUnusable(int order);
    static TCodeSet GetPanelOrderSet(int kind);
    void SetPromotionRequests(std::span<TUnit* const> units, bool on);
    bool SyncPromotionOrder();
    /// Of a forced march.
    int GetSpecOrderChance() const;
    int GetAmbushChance() const;
    /// Gives up an ambush without a chance: it marches, or others have joined it who can't hide. True when it had one.
    bool EndVainAmbush();
    int GetSurpriseChance() const;

    // --- Trenches: forces/groups/UGroup_Trenches.cpp
    int GetMaxEntrenchment() const;
    /// Days to the next level.
    int GetEntrenchTime() const;

    // --- Engagement, fixed units and shelter: forces/groups/UGroup_Stance.cpp
    bool IsROEAllowed(int roe) const;
    void ValidateROE();
    bool HasFixedUnit() const;
    /// The same, or its lowest move ratio is at most the threshold.
    bool HasFixedUnit(int moveRatioThreshold) const;
    bool AllUnitsFixedOrMarked() const;
    int GetMaxFixed() const;
    /// A town's militia never does.
    bool MayEverMarch() const;
    /// Only one of them may, and the other would hold it in place. A general alone may take command of a militia.
    bool WouldTieDown(const TGroup& joined) const;
    void UnfixUnits() { SetUnitsFixed(0); }
    void SetUnitsFixed(int turns);
    /// For a group that is in a fight: a sentry wakes, and units that were tied to their place are free.
    void Alert();
    /// Ends every refit.
    void ClearUnitMarks();
    bool HasMarkedUnit() const;
    bool IsBesieged() const;
    bool IsInStructureOrHarbor() const;
    bool CanSeizeEnemyStructures() const;
    /// Whether it has orders to sail at enemies in neighbouring waters. With troops that board or land it waits for
    /// them.
    bool MayIntercept() const;
    /// There are walls to shelter behind, and they are its faction's or a friend's.
    bool HasShelterAtHand() const { return FindsShelterIn(StartSubSpace); }
    bool FindsShelterIn(int regionUID) const;

    // --- What it is made of: forces/groups/UGroup_Composition.cpp
    int GetSubUnitCount() const;
    int CountLineUnits(CountUnitsBy by = CountUnitsBy::Number) const;
    int CountSupportUnits(CountUnitsBy by = CountUnitsBy::Number) const;
    int CountUnitsOfSubTypes(const TCodeSet& subTypes, CountUnitsBy by = CountUnitsBy::Number) const;
    /// -1: none; for the whole group also when other troops are present.
    int GetDominantSubType(WholeGroup whole) const;
    int CountElementsOfClass(int modelClass) const;
    bool AllUnitsOfMainClass(int modelClass) const;
    int CountElementsOfFamilies(const TCodeSet& families) const;
    bool HasElementOfFamily(int family) const { return FindElementOfFamily(family) != nullptr; }
    TSubUnit* FindElementOfFamily(int family) const;
    TSubUnit* FindElementOfSubTypes(const TCodeSet& subTypes, SkipLoneLeaders skip) const;
    int CountElementsMatching(std::string_view filter) const;
    bool HasElementMatching(std::string_view filter) const;
    int CountUnitsWithAttribute(std::string_view tag) const;
    int CountElementsOfNationTag(std::string_view tag) const;
    int CountSupplySources() const;
    int CountUnitsOfPowerAffinity(int affinity) const;
    int GetTotalHits(SkipSupport skip = SkipSupport::No) const;
    /// Set A are raiders, set B skirmishers: see TUnit::IsOnlyFamilySetA.
    bool HasOnlyFamilySetA() const;
    bool HasOnlyFamilySetB() const;
    int GetFamilySetAPercent() const;
    int GetFamilies52To55Percent() const;
    bool HasFamilySetBUnit() const;
    int CountFamilySetBUnits(CountUnitsBy by = CountUnitsBy::Number) const;
    bool IsSupportOnly() const;
    bool IsSingleMilitiaUnit() const;
    /// A unit of MoveType::RailBound.
    bool HasTrackedUnit() const;
    bool HasUnitShelteredIn(int regionUID) const;
    /// All were raised in this turn.
    bool AllUnitsHaveValue() const;
    bool HasSteamShips() const;
    bool HasNoShallowOrCoastalShip() const;
    bool HasOceanShip() const;
    bool HasNoOceanShip() const { return !HasOceanShip(); }
    bool HasShallowShip() const;
    bool IsOpenSeaFleet() const;

    // --- Abilities that work in its region, and for the element when one is given: forces/groups/UGroup_Abilities.cpp
    /// The best group-wide ability of each family.
    TAbilityList GetUnitAbilities(int kind, const TSubUnit* element = nullptr) const;
    TAbilityList GetCommanderAbilities(int kind, const TSubUnit* element = nullptr) const;
    const TAbiSubU* GetBestCommanderAbility(int kind, const TSubUnit* element = nullptr) const;
    /// The commander's, then the group-wide ones.
    TAbilityList GetGroupAbilities(int kind, const TSubUnit* element = nullptr) const;
    /// Whether GetGroupAbilities finds any of that ability kind; cached.
    bool HasEntriesAt(int abilityKind) const;
    void ResetTerrainMoveBonuses();
    int GetLeaderTerrainMoveBonus(int terrain) const;
    int GetUnitsTerrainMoveBonus(int terrain) const;

    // --- Interception and relocation: forces/marching/UGroup_Interception.cpp
    /// True when it joined its target and is empty: the caller removes it.
    bool UpdateInterceptTarget(int day);
    void ClearInterceptTarget() { InterceptFactionUID = InterceptUnitUID = NoUID; }
    bool HasInterceptTarget() const { return InterceptFactionUID != NoUID; }
    /// Whether any of its own can fight: troops aboard chase nobody.
    bool CanChase() const;
    /// Whoever follows this group has noted one unit of it. When that has left, he goes on after the others.
    void KeepFollowers(int leftUnitUID) const;
    /// Whether anybody does. Before several units leave, that is quicker to ask than to look for him after each.
    bool IsFollowed() const;
    /// Moves it out of a region where it may not stay. False when it is lost: the caller kills it.
    bool CheckLockedInstantMove();

    // --- Guns on the shore: forces/marching/UGroup_ShoreGuns.cpp
    bool CanBombard() const;
    bool IsInFort() const;
    /// `fromUID` NoUID: the same as the other.
    TListGroups GetStraitBlockers(int fromUID, int toUID) const;
    bool HasStraitBlockers(int fromUID, int toUID) const { return !GetStraitBlockers(fromUID, toUID).empty(); }
    /// True when it was destroyed: the caller removes it.
    bool StraitCrossingFire(ForceAction force);

    // --- Drawing a unit: forces/groups/UGroup_Picks.cpp
    TUnit* PickTroopUnit(LineUnitsOnly lineOnly, WeighByHits byHits) const;
    TUnit* PickSupportUnit(SkipLoneLeaders skip, WeighByHits byHits) const;
    TUnit* PickRandomUnit() const;
    /// An empty set is all sub types; criteria are PickCriterion codes.
    TUnit* PickUnitOfSubTypes(const TCodeSet& subTypes, SkipLoneLeaders skip, int criterion) const;
    TUnit* PickUnitByCriteria(const TCodeSet& subTypes, const TCodeSet& criteria) const;
    TUnit* PickUnitWithAttribute(std::string_view tag, WeighByHits byHits, WeighByMatches byMatches) const;

    // --- Sums, averages, siege values and worth: forces/groups/UGroup_Values.cpp
    int GetMenCount() const;
    int GetGunsCount() const;
    int GetHorsesCount() const;
    int GetPlanesCount() const;
    int GetArmouredCount() const;
    int GetVehiclesCount() const;
    int GetShipCount() const;
    int GetVPValue() const;
    int GetConscriptCost() const;
    int GetAverageTQ() const;
    int GetAverageAttackFirePercent(int regionUID) const;
    int GetAverageDefenseFirePercent(int regionUID) const;
    /// `terrain` -1: its own.
    double GetAverageLocalDayCost(TroopRole role, int terrain = -1) const;
    TBattleTerrain GetBattleTerrain() const;
    int GetSiegeAttackValue();
    int GetSiegeDefenseValue();
    int GetStrongestUnitDefUID(int modelClass) const;
    bool IsBlockadeZone() const;
    bool IsCommerceZone() const;
    std::string GetDebugText() const;
    void AddExperience(int points, ElementsOf selection);
    /// The victory points and morale that its faction loses with it.
    TCosts GetVPWorth() const;
    /// Money, conscripts and war supply.
    TCosts GetRecruitWorth() const;
    int GetBlockadeValue() const;
    bool CanBreach() const;
    bool CanBuildRail() const;
    bool CanDestroyRail() const;

    // --- Building forts and depots: forces/groups/UGroup_Building.cpp
    std::vector<const TStrucDef*> GetBuildableStrucList() const;
    bool CanPayStruc(int order) const;
    /// Why the place does not allow it; nothing where it does.
    std::string TellStrucRefusal(int order) const;
    bool CanBuildStruc(int order, LogRefusal log = LogRefusal::No) const;
    void BuildStructure(int order);

    // --- Detection and hiding: forces/groups/UGroup_Detection.cpp. A weather of -1 is that of its region.
    int GetDetectLand() const;
    int GetDetectSea() const;
    int GetHideValue(int weather) const;
    int GetTerrainHideBonus(int weather) const;
    int GetUnitsEvasion() const;
    int GetEvasionValue() const;
    int GetPatrolValue() const;
    int GetFriendlyPatrol() const;
    int GetEnemyPatrol() const;
    /// The military control that it needs in a region to enter it freely.
    int GetOpMobilityNeed() const;
    int GetOpMobilityNeedAgainst(int patrol) const;
    bool HasOpMobility(int regionUID) const;
    /// 255: always seen.
    int GetSeenLevel(const TFaction& observer, int weather = -1) const;
    bool IsSeenBy(const TFaction& observer, int weather = -1) const;

    // --- Command: forces/groups/UGroup_Command.cpp
    TSubUnit* GetCommander() const;
    int GetCommanderRank() const;
    TUnit* GetCommanderUnit() const;
    void CalcCommander() const;
    void CalcCommands() const;
    int GetCommandCapacity() const;
    int GetCommandNeed() const;
    int GetCommandSurplus() const { return GetCommandCapacity() - GetCommandNeed(); }
    int GetCommandCap() const;
    bool IsOverCommandCap() const;
    int GetLeadersCommandSurplus() const;
    int GetNonCombatSize() const;
    /// In percent.
    int GetStackCmdPenalty(IncludePlanned planned) const;
    int GetStackCmdPenaltyDefault() const { return GetStackCmdPenalty(IncludePlanned::No); }
    /// `rank` -1: any.
    int CountLeaderUnits(int rank = -1, LoneLeadersOnly lone = LoneLeadersOnly::No) const;
    int CountLeaderOnlyUnits() const;
    /// All but the lone leaders.
    int CountTroopUnits() const { return Count() - CountLeaderOnlyUnits(); }
    bool IsLeadersOnly() const;
    TUnit* PickLeaderUnit(int rank, const TLeaderPick& pick) const;
    /// Whether that would find one; rolls no dice.
    bool CanPickLeaderUnit(int rank, const TLeaderPick& pick) const;
    TUnit* PickLeaderUnitByCommand(int minCommand, const TLeaderPick& pick) const;
    int GetLeadershipValue() const;
    bool IsActivated() const;
    void CheckActivation(SkipRolls skip);
    int GetFixationChance() const;
    /// They have acted in this turn.
    void MarkUnitsReserved();
    int GetAbiCommandBonus(OnlyTransmissible only, int regionUID = NoUID) const;
    /// 1 to 9.
    int GetNATOSize() const;
    const TFactionDef* GetFactionDef() const;
    std::string GetNationTag() const;
    /// How well the leader suits its troops, in percent.
    int GetLeaderAffinity(const TSubUnit& leader) const;

    // --- HQ and GHQ stacks: forces/groups/UGroup_Headquarters.cpp
    int CalcGHQStackIndex();
    int GetGHQStackIndex() const { return Chain.GHQStackIndex; }
    bool IsGHQStack() const { return Chain.GHQStackIndex != -1; }
    bool IsHQStack() const { return Chain.GHQGroup && GetCommander(); }
    bool IsPlainStack() const { return !IsGHQStack() && !IsHQStack(); }
    TGroup* GetGHQGroup() const { return IsHQStack() ? Chain.GHQGroup : nullptr; }
    const TGHQInfo* GetGHQEntry() const;
    std::string GetGHQName() const;
    TUnit* GetGHQUnit() const;
    TUnit* GetHQUnit() const;
    TSubUnit* GetGHQLeader() const;
    TSubUnit* GetHQLeader() const;
    TSubUnit* GetChiefOfStaff() const;
    bool CanCreateGHQ(KeepGHQ keep = KeepGHQ::No) const;
    /// `entryIndex` -1: the nearest free entry of its nation.
    bool CreateGHQStack(int entryIndex = -1, ReuseGHQUnit reuse = ReuseGHQUnit::No);
    void DissolveGHQStack();
    bool CanCreateHQ(AllowCombined combined) const;
    /// Without a GHQ stack, the nearest that has room.
    HQCreation CreateHQStack(TGroup* ghq, AllowCombined combined, WithinGHQRange range);
    void DetachFromGHQ();
    void LinkToGHQ(RefreshChildren refresh);
    void RebuildChildHQList();
    void RefreshGHQRange() const;
    /// The range of a GHQ stack, in regions.
    int GetGHQBonus(GHQRangeFor purpose) const;
    /// Whether it is a GHQ stack whose range takes in that region, with room for another corps or not.
    bool HasInGHQRange(int regionUID) const;
    int GetChildHQCapacity() const;
    int GetFreeChildHQSlots() const;
    TListGroups GetChildHQStackListInRadius(int regionUID, int radius) const;
    int GetStrengthWithChildHQs(int radius) const;
    bool SharesGHQWith(const TGroup& other) const;
    bool HasLinkedStackInRegion(int regionUID) const;
    void SetChildHQPosture(int radius, ForceAction force);

    // --- Supply: forces/groups/UGroup_Supply.cpp. `type` is a SupplyType.
    SupplyState GetSupplyState() const;
    void ShareSupply();
    /// Gives the points lost.
    int ApplySupplyDecay(int chance, int type = SupplyType::General);
    /// Both in percent.
    int GetSupUsageModifier() const;
    int GetSupUsageFactor() const;
    int GetHarshWeatherProtection() const;
    int GetSupplyDecayProtection() const;
    int GetTotalCurrentSupplies(int type) const;
    int GetTotalSupUsage(int type) const;
    int GetTotalSuppliesStorage(int type) const;
    int GetSupplyPercent(int type) const;
    static constexpr int EndlessSupplyDays = 100; ///< of a force that uses none
    /// In turns of usage.
    double GetSupplyDays(int type) const;
    double GetLowestSupplyDays() const;
    int CountSupplyUsingUnits() const;
    int GetSourceCurrentSupplies(int type) const;
    int GetSourceSuppliesStorage(int type) const;
    int GetSourceFreeStorage(int type) const;
    bool HasSourceFreeStorage() const;
    bool HasFreeStorage(int type) const;
    int GetSourceSupplyShare(int type) const;
    /// Both give the points that are left over.
    int AddSupplyPoints(int type, int count, SourcesOnly sources);
    int RemoveSupplyPoints(int type, int count, SourcesOnly sources);
    bool ConsumeSupplyPercent(int type, int percent);
    void TransferSupply(TGroup& target, int type, SourcesOnly sources, int count);
    double GetMissingPower() const;
    void ConsumeMovePower();
    void RefillPower();
    double GetWeatherAttritionBase() const;
    void CheckForMapAlea();

    // --- Transport and synchronised moves: forces/marching/UGroup_Transport.cpp
    int GetTransportCapacity() const;
    void CalcTransportCapacity() const;
    /// NotTransportable with a ship.
    int GetWeight() const;
    int GetShippingWeight(int percent = 100) const;
    /// The weight of what cannot cross the terrain by itself; the largest int when a ship cannot.
    int GetTransportLoad(int terrain) const;
    void CalcTransportLoads() const;
    int GetLocalTransportLoad() const;
    int GetFreeTransportCapacity() const;
    bool CanCarryOnTerrain(int terrain) const;
    bool CanTransportInto(int regionUID, const TUnit* leftOut = nullptr, const TGroup* extra = nullptr) const;
    int GetShipDayCost(int terrain, int weather) const;
    static int GetLoadingDays();
    static int GetUnloadingDays();
    bool HasLandAndNavalUnits() const;
    /// It has troops aboard, and lies in a harbor where it may dock.
    bool CanDisembark() const;
    /// Those beside it that its order to march in step takes along.
    TListGroups ListFollowers() const;
    /// Whoever can't go there keeps its orders.
    void SpreadSynchMove();
    void TakePostureOf(const TGroup& leader);
    void CheckSynchMoveDelay();
    LinkStatus GetLinkStatus() const;
    bool IsCarrierWithMovableCargo() const { return GetLinkStatus() == LinkStatus::CarrierOfMovableCargo; }
    bool IsCarrierWithStuckCargo() const { return GetLinkStatus() == LinkStatus::CarrierOfStuckCargo; }
    bool IsToBeUnloaded() const { return GetLinkStatus() == LinkStatus::ToBeUnloaded; }
    bool IsBeingLoaded() const { return GetLinkStatus() == LinkStatus::BeingLoaded; }
    bool IsLoadingEnRoute();
    int GetRgnToBeLoaded(LogRefusal log = LogRefusal::No) const;
    int GetRgnToBeUnloaded(LogRefusal log = LogRefusal::No) const;
    /// At which the troops aboard a fleet move.
    int GetMoveRatioByTransportation() const;

    // --- Strength, wear, routing and traffic: forces/groups/UGroup_Strength.cpp
    int GetStrength() const;
    void CalcStrength() const;
    /// For bombardment.
    int GetMaxRange() const;
    void CalcMaxRange() const;
    int GetCohesionPercent() const;
    void AddCohesion(int points);
    void ChangeCohesionPercent(int percent);
    void ApplyMoveAttrition();
    /// False when it routs.
    bool KeepsFighting() const;
    int GetTrafficWeight() const;
    void ApplyTrafficPenalty(int regionTraffic);
    void SortUnits();
    /// For sorting.
    static bool CompareForDisplay(const TGroup* first, const TGroup* second);

    // --- Air missions: forces/groups/UGroup_Air.cpp. Its suitable elements are added to the lists.
    bool IsGroundedForAir() const;
    void GetReconCandidates(const TRegion& target, TAirCandidates& recon, TAirCandidates* fighters) const;
    void GetAirMissionCandidates(int mission, int minRange, const TRegion& target, TAirCandidates& candidates) const;

    /// Forgets everything that is derived from its units and place, except the chain of command.
    void ResetAllCaches() { Caches = {}; }
    /// For whoever puts an element into one of its units.
    void NoticeElement(const TSubUnit& element);
    /// For whoever takes an element out of the group: it may have been the commander.
    void ForgetElement(const TSubUnit& element);

private:
    mutable std::unique_ptr<TAIAgendas> Agendas; ///< Made when first asked for.
};

/// The first unit with that UID in any of the groups.
TUnit* GetUnitByUID(const TListGroups& groups, int unitUID, OnMiss miss = OnMiss::Silent);
/// For sorting: the better commander first.
bool CompareGroupsByCommander(const TGroup* first, const TGroup* second);
bool CompareByUID(const TGroup* first, const TGroup* second);
