// A faction's own view of a region: its groups, structures, control and loyalty there; and the list of its views.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/lists/UOwnedList.h"
#include "world/structures/UStructures.h"

#include <optional>

struct TAbiSubU;
class TListRegions;
class TRegionDef;
class TTradeAreaInfo;

/// What the computer opponent thinks of a region. Only AISelfVal is saved.
struct TRegionAIValues {
    int AISelfVal = 0; ///< its worth to this faction
    int AIOwnVal = 0;  ///< its worth to its owner
    int PickVal = 0;   ///< how good a target it is; 0: none
    int AIBaseThreat = 0, AIThreat = 0, SpreadThreat = 0;
    int AINeed = 0;
    int AIOwnPower = 0, AIOppPower = 0;
    int AIOwnHarbor = 0, AIOppHarbor = 0;
    int AISelfNav = 0, SpreadNavalValue = 0;
    double LocalRatio = 0;
    int GarrisonValue = 0; ///< the strength sent here this turn
    int LandingScore = 0;
    bool IsFront = false, IsFrontZone = false;
};

/// For TRegion::IsContested.
struct TContestRules {
    bool LowLoyaltyCounts = false; ///< disloyal land without friendly troops is contested too
    bool IgnoreOwnGroups = false;  ///< else own troops in the field keep the region open
    bool DeclaredWars = false;     ///< whoever we declare war on this turn is an enemy already
};

struct TStructureLabel {
    std::string Text;
    int Width = -1; ///< in pixels
};

/// A field that has a setter is changed only through it. "Here" means: of this faction in this region.
/// A `kind` is a ForceKind, a `type` a SupplyType.
class TRegion {
public:
    // What the region's record gathers from all nations lies together.
    int UID;
    int Control = 0; ///< military control, 0..100
    int Loyalty = 0; ///< read through GetLoyalty
    int ColonialCP = 0;
    int ColonialStatus = ColonyStatus::None;
    /// In the order of their arrival. A loop that can move or remove groups walks a copy.
    TListGroups Groups;
    TStructures Structures;

    std::string Name;
    std::vector<TRegion*> Neighbours; ///< as BuildNeighbourList left them

    int ControlBefore = 0; ///< the lowest of the month, or since its gain was told; -1 before the first day
    int ControlHeld = 0;   ///< before the day's fighting; whoever had some then is told when it comes to nothing
    int ControlGained = 0; ///< above the lowest since its gain was last told

    bool Contested = false; ///< it has structures here and the enemy holds the field
    bool HarborOperating = false, HarborWithoutWater = false;
    mutable int WasBesieged = 0; ///< 1: its town could not hand out supply when that was last worked out
    int AirRecoMod = 0;          ///< air reconnaissance, 0 to 2
    int LastAirReconTurn = 0;
    int ReservedB = 0; ///< only saved

    TRegionAIValues AI;

    // --- world/views/URegion.cpp
    TRegion(int uid, TListRegions& list);
    TRegion(const TRegion&) = delete;
    TRegion& operator=(const TRegion&) = delete;

    TFaction& GetFaction() const;
    TRegionDef& GetDef() const;
    TRegionCmn& GetCmn() const;
    const std::string& GetName() const { return Name; }
    /// Empty views are not saved.
    bool IsEmpty() const;

    // None of these three refreshes the region's record.
    void SetControl(int control);
    void SetLoyalty(int loyalty);
    void SetAirRecoMod(int level);
    // Each of these two keeps the other value in step.
    void SetColonialCP(int points);
    /// Who has the region wholly keeps it. Without a cap of its own, nobody else comes to have it so.
    void GainColonialCP(int points, int cap = FullColonialCP - 1);
    void SetColonialStatus(int status);
    /// After its loss. Only its homeland still counts as the nation's: else some of the people would stand by a former
    /// occupier for good.
    void GiveUpClaim();

    enum class Complain : bool { No, Yes }; ///< log when the group is already there, or is not
    void AttachGroup(TGroup& group, Complain complain = Complain::Yes);
    /// The group also leaves the region's record at once, frozen or not.
    void DetachGroup(TGroup& group, Complain complain = Complain::Yes);
    TGroup* GetGroupByUID(int factionUID, int groupUID) const;

    bool HasStructures() const { return !Structures.IsEmpty(); }
    TStructure* FindStructureOfDef(int defUID) const { return Structures.FindByDef(defUID); }
    TStructure* FindHarbor() const { return Structures.FindHarbor(); }
    TStructure* FindCity() const { return Structures.FindCity(); }
    TStructure* FindDepot() const { return Structures.FindDepot(); }
    TStructure* FindFort() const { return Structures.FindFort(); }
    TStructure* FindCityScape() const { return Structures.FindCityScape(); }
    /// Nothing, after an error line, for a duplicate.
    TStructure* AddStructure(std::unique_ptr<TStructure> structure);
    void RemoveStructure(TStructure& structure);
    /// False when it is not here or is refused there; it then stays where it is.
    bool MoveStructureTo(TStructure& structure, int region);
    /// The proper name of the city, fort or depot; empty when none has one.
    const TStructureLabel& GetMainStructureLabel(std::string_view font) const;
    enum class OnlyCity : bool { No, Yes };
    /// The region's name when there is no such structure.
    const std::string& GetMainStructureName(OnlyCity city = OnlyCity::No) const;

    void BuildNeighbourList(CreateViews create);
    /// Orders Neighbours by their day cost in fair weather.
    void SortListLinks(int moveType);

    // --- The "{Region}" block: world/views/URegion_Save.cpp
    /// Nothing, after a log line, for a damaged block or a UID that is no region.
    static std::unique_ptr<TRegion> CreateFromBlock(LineSpan lines, TListRegions& list);
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan lines);

    // --- Arrivals, detection and contest: world/views/URegion_Rules.cpp
    /// The group arrives here, from wherever it stands.
    bool SetGroupHome(TGroup& group);
    enum class RefreshRecords : bool { No, Yes };
    /// Sends the group here and puts it here at once, out of shelter and trenches.
    void MoveGroupInto(TGroup& group, RefreshRecords refresh = RefreshRecords::Yes);
    /// All groups leave their shelters. True when one did.
    bool UnshelterGroups();
    enum class WithIntel : bool { No, Yes }; ///< what friends see counts too
    int GetDetectValue(int kind, WithIntel intel) const;
    bool HasNoNeighbourhoodValue(int kind) const; ///< the faction sees nothing here
    bool IsContested(TContestRules rules = {}) const;
    /// However slowly, and not only the last points again that a besieged garrison takes back each month.
    bool HasWonWhole() const;
    void UpdateContested();
    int GetOwnerControl() const; ///< of the faction and its allies
    bool CanUseRailMove() const;
    /// The nearest open and uncontested one; for fleets it needs a working harbor.
    TRegion* FindNearestFreeRegion(int kind, RegionSpan regions) const;
    bool IsObjectiveRegion() const;
    bool IsKeyRegion() const;
    int GetRevoltRisk() const; ///< hundredths of a percent

    // What regional decisions do to the faction's groups here, or to its enemies'; each gives the number changed.
    // Value 1 is hiding (`forScouts` for groups made only of scouts), 2 the chance to hit, 3 the chance to retreat.
    // For both chances, 100 means no change.
    int AddToGroupsValue1(int amount, int forScouts);
    int AddToGroupsValue2(int amount);
    int AddToGroupsValue3(int amount);
    int AddToEnemyHiding(int amount, int forScouts);
    int AddToEnemyHitChance(int amount);
    int AddToEnemyRetreatChance(int amount);

    // --- Harbors, blockades and shipping: world/views/URegion_Naval.cpp
    bool IsPort() const; ///< the faction may dock here
    void CalcOperatingHarbor();
    bool HasBlockadedHarbor() const;
    int GetBlockadeNeed() const; ///< naval elements still missing to blockade this water
    /// For water: whether guns on its shores can fire on it. Their strength is added to `strength`.
    bool HasEnemyBombardAdjacent(int* strength = nullptr) const;
    bool HasAlliedBombardAdjacent(int* strength = nullptr) const;
    enum class AllowCapture : bool { No, Yes };
    /// Fleets that may not stay here are captured, put to sea or destroyed.
    bool CheckEjectFleets(AllowCapture capture);
    bool IsCommerceZone() const;
    bool IsBlockadeZone() const;
    int SumTransportCapacity(OnlyInCommerceZone only) const;
    int SumCommerceShips(OnlyInCommerceZone only) const;
    int GetShippingCapacity(OnlyInCommerceZone only) const;

    // --- Air missions: world/views/URegion_Air.cpp
    TRegion* PickAirTarget(int currentTurn, int range);
    /// What a mission there costs: 1 here, 2 in good flying weather, else 3.
    int GetAirRangeClass(int target) const;
    enum class WithEscort : bool { No, Yes };
    TSubUnits PickAirMissionElements(int target, WithEscort escort) const;
    /// Adds fighters to the list and their air value to `value`, until that suffices against the enemy's.
    void PickAirCombatElements(TSubUnits& elements, int& value, int enemyValue) const;
    bool HasAirbase() const;
    bool HasAirElements() const;

    // --- The groups here; of equals the first wins: world/views/URegion_Forces.cpp
    TGroup* FindGroupOfKind(int kind) const;
    int CountGroupsOfKind(int kind, ShelteredGroups sheltered = ShelteredGroups::Counted) const;
    bool HasLandGroup() const;
    bool HasFleet() const;
    bool HasFleetInHarbor() const;
    bool HasShelteredLandGroup() const;
    bool HasFieldLandGroup(int posture) const;
    bool HasGroupMovingTo(int region) const; ///< a land group whose next step that is
    TGroup* FindBestTransportFleet() const;
    TGroup* FindLongestRangeGroup(OnlySheltered only) const;
    TGroup* FindMostEntrenchedGroup(OnlySheltered only) const;
    TGroup* PickRandomGroup(int mask) const; ///< see PickMask
    int SumStrengthOfKind(int kind) const;
    int SumFleetStrength() const;
    int SumWeightOfKind(int kind) const; ///< of the groups that can move

    std::vector<int> GetUnitList() const; ///< unit UIDs
    int CountUnitsWithAttribute(std::string_view name) const;
    int CountUnitsOfSubTypes(const TCodeSet& subTypes) const; ///< without bare leaders
    enum class WithCombined : bool { No, Yes };
    int CountUnitsOfDef(const TUnitDef& def, WithCombined combined) const;
    /// -1: of any sub-type, in groups of any kind.
    TUnit* PickRandomUnit(int subType, BareLeaders leaders, int kind = -1) const;
    int CountMatchingElements(const TCodeSet& families) const;
    enum class SupportElements : bool { Counted, Ignored };
    int CountElements(int kind, SupportElements support, FixedForces fixed) const;

    enum class RankMatch : bool { Exactly, OrAbove };
    int CountLeaders(int rank, int kind, RankMatch match) const;
    /// The names of the units of such commanders, each after a "|".
    std::string GetLeaderNames(int rank, int kind, RankMatch match) const;
    /// The commander who prevails over all others.
    TSubUnit* FindSubUnitInGroups(int kind) const;
    const TAbiSubU* GetTopLeaderAbility(int kind, int family) const;

    // --- What the region yields: world/views/URegion_Production.cpp
    int GetLoyaltyProdPercent() const { return GetLoyalty() + 50; } ///< what loyalty leaves of production
    enum class OnlyWhenDue : bool { No, Yes }; ///< in the turn of the year that aseTurnIndexProd names
    /// Money, war supplies, conscripts and victory points.
    TCosts GetAssetsProduction(OnlyWhenDue due) const;
    const TCosts& GetCachedAssetsProduction() const;
    /// Supply, ammunition and power.
    TCosts CalcSupplyProduction() const;
    int SumBuildWeight(int kind) const;
    TTradeAreaInfo* GetTradeArea() const;
    /// Whether it is a transport hub, from which structures get their inputs.
    bool IsCapitalOrKey(OnlyUncontested only) const;
    bool IsNearCapitalOrKey(OnlyUncontested only) const;
    TRegion* FindBestNeighbourHub(OnlyUncontested only) const;
    int GetTransportFactor() const;

    // --- Supply for the troops: world/views/URegion_Supply.cpp
    int GetAvailableSupply() const;
    // Simple supply: what is left this turn, and the sums behind it.
    int GetStructureSupply() const;
    int GetCountrySupply() const;
    enum class EvenIfCutOff : bool { No, Yes };
    int CalcStructureSupply(EvenIfCutOff force) const;
    int GetSupplyLevel() const;
    void RefreshSupplyCaches();
    /// True when the structures alone covered it.
    bool ConsumeSupply(int amount);
    bool CanHandOutSupply() const;
    bool HasFillAmmoStructure() const;
    bool CanRecoverKind(int recoveryKind) const;

    TCosts GetStocks() const; ///< nothing without structures
    /// What the groups and structures here leave of a stock; may be negative.
    int GetNetStock(int type) const;
    bool NoNetStockLeft() const;
    int SumNetStocks() const;
    int SumGroupsSupplyUsage(int type) const;
    bool StocksBelowNeeds() const;
    enum class Access : bool { OwnStructures, SupplyRight };
    bool HasStocks(Access access) const;
    bool HasSupplyStock(Access access) const;

    // --- The people: world/views/URegion_Population.cpp
    int GetLoyalty() const; ///< -1..100, under either rule
    int GetCurrentLoyalty() const { return GetLoyalty(); }
    int GetSimpleLoyalty() const;
    /// The people whom the faction commands: as the owner, and by its control.
    int GetFactionPopulation() const;
    int GetOwnerWeightedPopulation() const;
    int GetControlledRestPopulation() const;
    int GetClassShare(int socialClass) const; ///< the same for one class
    double GetGrowthRate() const;             ///< percent a turn
    bool IsMilitancyHigh() const;
    Kinship GetNationalityRelation() const;
    Kinship GetReligionRelation() const;

private:
    TListRegions& List;

    struct TCaches {
        int StructureSupply = -1, CountrySupply = -1;
        std::optional<TCosts> AssetsProduction;
        TStructureLabel Label;
        std::string LabelFont;
    };
    mutable TCaches Caches;
};

/// The views of one faction, in the order of their region UIDs.
/// Almost any rule may create a view: a loop that does more than read fields walks Snapshot().
class TListRegions {
public:
    TFaction& Faction;

    explicit TListRegions(TFaction& faction) : Faction(faction) {}
    TListRegions(const TListRegions&) = delete;
    TListRegions& operator=(const TListRegions&) = delete;

    int Count() const { return Views.Count(); }
    TRegion* const* begin() const { return Views.begin(); }
    TRegion* const* end() const { return Views.end(); }
    std::vector<TRegion*> Snapshot() const { return Views.Snapshot(); }
    TRegion* GetRegion(int index) const { return Views[index]; }

    /// The view, when the faction has one.
    TRegion* Find(int region) const { return IsIndexOf(region, ByUID) ? ByUID[region] : nullptr; }
    /// The view, created when missing. Nothing for a UID that is no region.
    TRegion* Fetch(int region, CreateViews create = CreateViews::Yes) const;
    /// The same, but throws for a UID that is no region.
    TRegion& At(int region) const;

    /// Takes the place of an earlier view of the same region.
    TRegion* Add(std::unique_ptr<TRegion> view);
    void Remove(TRegion& view);
    /// What stood in the views also leaves the regions' records.
    void Clear();
    /// Gives every region next to one where the faction has something a view.
    void AddNeighbourViews();
    bool HasStructureNamed(std::string_view name) const;

private:
    TRegion* Insert(std::unique_ptr<TRegion> view) const;

    // A new view is empty and changes nothing, so a query may create one.
    mutable TOwnedList<TRegion> Views;
    mutable std::vector<TRegion*> ByUID;
};
