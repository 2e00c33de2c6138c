// A unit: a brigade, division, squadron or lone leader. A group owns it, and it owns its elements.
#pragma once

#include "forces/elements/USubUnit.h"
#include "foundation/lists/UOwnedList.h"

#include <optional>

class TBattlePlanDef;
class TFactionDef;
class TFactions;
class TIntList;
class TRegion;
enum class FullSearch : bool;
struct TElementQuota;

enum class RecordEntries : bool { No, Yes };
enum class SkipCombineTest : bool { No, Yes };
/// How many elements a unit that is split off gets: its share, or what the parent has beyond its own definition.
enum class SplitBy : bool { Share, Excess };
enum class SliceOff : bool { AllElements, Leaders };
enum class CapHits : bool { No, At256 };
enum class SkipLeaders : bool { No, Yes };
enum class UpgradeBy : bool { Training, Technology };
enum class SkipActivated : bool { No, Yes };

/// What a combined unit remembers of a unit that it absorbed.
struct TCombinedEntry {
    std::string Name;
    int DefUID = NoUID;
    std::string LeaderTitle;
    std::vector<int> ElementUIDs;
};

/// How a unit's abilities protect its general supply from decay.
struct TDecayProtection {
    int Percent = 0;
    int SafeAmount = 0;
};

/// What keeps a unit out of a region: its state, its owner, or an enemy on a canal or river that is open to all.
enum class Barrier { None, Blocked, Border, Enemy };

/// How far a unit has come toward the next region, and toward the one it was heading for before.
struct TMarch {
    int NextSubSpace = NoUID, DaysSpent = 0;
    int PrevNextSubSpace = NoUID, PrevDaysSpent = 0;
};

class TUnit {
    friend class TGroup;

    struct TCachedMoveCost {
        std::uint32_t Key;
        int Cost;
    };

    // What nearly every question needs lies together, from the last of the caches to the elements.
    mutable struct {
        std::string GenericSuffix;
        const TFactionDef* NationDef = nullptr;
        std::vector<TCachedMoveCost> MoveCosts; ///< Sorted by key; filled only while a turn is hosted.
        int SubType = NotComputed;
        int Power = NotComputed;
        TAbilityKindCache AbilityKinds;
    } Caches;
    TGroup* pParentGroup = nullptr;

public:
    int UID = NoUID;
    int UnitType = NoUID; ///< Its definition.
    int FactionUID = NoUID;
    int ParentGroupUID = NoUID;
    int StartSubSpace = NoUID;     ///< The region where it stands.
    TOwnedList<TSubUnit> Elements; ///< Changed through AddSubUnit, RemoveSubUnit and ExtractSubUnit.

    std::string Name, ShortName, LeaderTitle;
    std::string CreationName; ///< The display name at creation.
    std::string CombiName;    ///< The generated name of a combined unit.
    std::string GHQText;      ///< Not empty: the unit heads a GHQ stack of that name.
    std::string HQLink;       ///< Not empty: the unit heads an HQ stack attached to the GHQ of that name.

    int CombiKind = 0;                ///< 0: plain; 1 to 3: counted against the faction's allowance of that kind.
    int Privileged = 0;               ///< 1: a combined unit whose integration has been paid for.
    mutable std::string CombinedInfo; ///< The TCombinedEntry texts; dropped by the reader that finds it damaged.

    int Activated = 0;
    int Supplied = 1;
    int ActedThisTurn = 0;
    int Fixed = 0;      ///< Turns that it cannot move; negative: until a friend arrives; +-FixedForGood: no count-down.
    int NewRecruit = 0; ///< 1: raised by the player in this turn, and still to be paid.
    int PromotionRequest = 0;        ///< 1: its leader's promotion is asked for.
    int HideOverride = 0;            ///< Not 0: replaces the elements' hide value.
    int ShelterRegion = NoUID;       ///< Where it was besieged in a structure when the last turn ended.
    int ShelterStructureUID = NoUID; ///< Above 0: the structure that raised it as a temporary garrison.
    int RedeployRegion = NoUID;      ///< Of a pending strategic redeployment.
    /// What it left there, and has again when it is called back. Not saved.
    struct {
        int Entrenchment = 0;
        bool InStructure = false;
    } LeftBehind;
    int SpareInt1 = 0;      ///< Read through GetAppointedLeader.
    std::string ForceName;  ///< Of the force with which it went aboard or was lent, if the player had named that.
    std::string SpareText1; ///< The same for a name from a script; read through ForceRecordOf.
    std::string SpareText2;

    // Its TMarch
    int NextSubSpace = NoUID, DaysSpent = 0;
    int PrevNextSubSpace = NoUID, PrevDaysSpent = 0;

    // Not saved
    TMarch SavedMarch;
    int TargetUnitUID = NoUID; ///< In battle.
    bool Foraged = false;      ///< It took general supply from its region in this turn.
    bool AIMark = false;

    // --- Life, elements and group: forces/units/UUnit.cpp
    /// Without elements; nothing when the record is unusable. Units are made with TGroup::CreateUnit.
    static std::unique_ptr<TUnit> Create(const TUnitStruc& record);
    /// What a player's orders may have changed.
    void CopySettingsFrom(const TUnit& other);

    int Count() const { return Elements.Count(); }
    TSubUnit* GetSubUnit(int index) const { return Elements[index]; }
    int IndexOfSubUnit(const TSubUnit& element) const { return Elements.IndexOf(&element); }
    TSubUnit* GetByUID(int elementUID, OnMiss miss = OnMiss::Silent) const;
    /// -1: no limit.
    int GetCapacity() const;
    bool IsFull() const;
    /// Moves an element here from its unit. False when this one is full.
    bool AddSubUnit(TSubUnit& element);
    /// Nothing when the unit is full.
    TSubUnit* AddSubUnit(std::unique_ptr<TSubUnit> element);
    std::unique_ptr<TSubUnit> ExtractSubUnit(TSubUnit& element);
    /// The object lives until the host step or player command ends.
    void RemoveSubUnit(TSubUnit& element);
    /// Gives the last one created. Percentages of -1 mean full.
    TSubUnit* CreateSubUnits(int modelUID, int count, int hitsPercent = -1, int cohesionPercent = -1,
                             std::string_view name = GenName);
    /// Raises the first `count` elements of the definition, all for -1. The group has to be updated afterwards.
    bool Reinforce(int count = -1, int hitsPercent = -1, int experienceLevels = 0, int cohesionPercent = -1);
    void GrantExperienceLevels(int levels, ElementsOf selection);
    void ChangeHitsPercent(int percent, ElementsOf selection);
    void ChangeCohesionPercent(int percent, ElementsOf selection);

    /// These set only the unit's side of the bond; TGroup::AddUnit moves a unit.
    bool Bind(TGroup& group);
    bool Unbind();
    void SetParentGroupUID(int groupUID);
    void SetParentGroup(const TFactions& factions);
    TGroup* GetParentGroup() const { return pParentGroup; }
    /// The group's destination.
    int cfGetCurrSubSpace() const;
    bool HasMoved() const;

    /// Definition 0 for an unknown UID.
    const TUnitDef& GetUnitDef() const;
    TFaction* GetFaction() const;
    /// The faction's view of its region.
    TRegion* GetRegion() const;
    int GetKind() const;
    int GetActivationValue() const;
    bool IsFixed() const { return Fixed != 0; }
    /// Also while it is being raised or trained.
    bool IsHeldInPlace() const { return IsFixed() || HasMarkedElement(); }
    bool IsNewRecruit() const { return NewRecruit == 1; }
    bool IsTemporaryGarrison() const { return ShelterStructureUID > 0; }
    bool IsSupplied() const { return Supplied == 1; }
    bool IsGHQUnit() const { return !GHQText.empty(); }
    bool IsHQUnit() const { return !HQLink.empty(); }
    bool IsHQKind() const { return IsGHQUnit() || IsHQUnit(); }
    bool HasCombiKind() const { return CombiKind >= 1 && CombiKind <= 3; }

    // --- Names and pictures: forces/units/UUnit_Names.cpp
    const std::string& GetName() const { return Name; }
    void SetName(std::string_view name) { Name = name; }
    std::string GetDisplayName() const;
    /// Gives a new division a name of its own, and a lone leader that of his unit.
    void SettleNames();
    std::string GetShortName() const;
    std::string GetLeaderTitle() const;
    const std::string& GetGenericSuffix() const;
    void ResetGenericSuffix() { Caches.GenericSuffix.clear(); }
    std::string GetGenericName() const;
    std::string GetArmyImageName() const;
    /// The nation whose colours it wears; nothing without faction.
    const TFactionDef* GetNationDef() const;

    // --- The saved block: forces/USaveBlocks.cpp
    /// Nothing when the block is unreadable.
    static std::unique_ptr<TUnit> CreateFromBlock(LineSpan block);
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan block);

    // --- The entries of a combined unit: forces/units/UUnit_Entries.cpp
    int GetCombinedCount() const;
    std::vector<TCombinedEntry> GetCombinedEntries() const;
    void SetCombinedEntries(const std::vector<TCombinedEntry>& entries);
    /// Nothing for a bad index or a damaged entry.
    std::optional<TCombinedEntry> GetCombinedUnitInfos(int index) const;
    std::string GetFirstCombinedName() const;
    const TUnitDef* GetCombinedEntryDef(int index) const;
    void SetCombinedEntry(int index, std::string_view name, const std::vector<int>& elementUIDs,
                          std::string_view leaderTitle);
    void DeleteCombinedEntry(int index);
    void AddCombinedEntry(const TUnit& absorbed);
    bool IsInCombinedInfo(int elementUID) const;
    /// Empty when no entry lists it.
    std::string FindCombinedNameOfElement(int elementUID) const;
    /// Removes those entries with their elements. True when an element went.
    bool RemoveCombinedByName(std::string_view name);
    void PruneCombinedElements();
    /// The definition that it counts as.
    int GetCombiUnitType() const;
    /// Revises the entries after losses and splits.
    void UpdateCombinedInfo();
    bool HasMissingElements();
    /// NoUID when nothing of that family is missing.
    int GetMissingModel(int family);
    TSubUnit* ReinforceFamily(int family);

    // --- Combining and splitting: forces/units/UUnit_Combine.cpp
    CombineBar FindCombineBar(std::span<TUnit* const> units) const;
    bool CanCombine(std::span<TUnit* const> units) const;
    bool CanCombineWith(TUnit& unit) const;
    /// Absorbs the units, which leave their group.
    bool Combine(std::span<TUnit* const> units, RecordEntries record = RecordEntries::Yes,
                 SkipCombineTest skip = SkipCombineTest::No);
    bool CombineWith(TUnit& unit, RecordEntries record = RecordEntries::Yes,
                     SkipCombineTest skip = SkipCombineTest::No);
    /// It is a division, or troops with a leader or a staff of their own. Others stay whole.
    bool CanBeParted() const;
    bool CanSplitCombined() const;
    /// The last entry becomes a unit of the group again.
    bool SplitCombined(SplitBy size = SplitBy::Excess, UpdateGroup update = UpdateGroup::Yes);
    /// Gives the last unit created.
    TUnit* SliceToElements(SliceOff which);
    void SortSubUnits();
    void CalcSubType() const;
    /// Moves surplus leaders into units of their own.
    void CheckLeaderConsistency();
    void CheckConsistency();
    /// Knows only SpecialOrder::PrivilegedRecombine.
    bool CanUseSpecOrder(int order, ForceAction force) const;

    // --- Damage and refit: forces/units/UUnit_Damage.cpp; a leader's fate: forces/units/UUnit_LeaderFate.cpp
    DamageResult ApplyHitDamage(const TDamageRecord& order);
    int GetAverageProtection() const;
    DamageResult RemoveDestroyedElements(UpdateGroup update);
    /// Also puts nullptr in `inUse` in the place of each removed element.
    DamageResult CheckDamages(TSubUnits& inUse, UpdateGroup update);
    /// Destroyed: the caller removes the unit. OnlyLeadersLeft: it has left its group, evacuated or captured.
    DamageResult ResolveLeaderFate();
    TRegion* GetRegionForInstantRedeploy(std::span<const int> excludedRegions) const;
    bool Evacuate(TRegion* region);
    bool TakePrisoner(TFaction& captor, int regionUID);
    int GetLeaderRecoveryChance() const;
    /// Gives the hits lost.
    int ApplyUnsuppliedHitLoss(int regionUID);
    /// Gives the number of losses.
    int ApplyHardAttrition(int regionUID);
    /// An element is in refit.
    bool HasMarkedElement() const;
    void SetElementsMarked(bool marked);
    /// True when the last element has just finished.
    bool EndRefit();
    int GetRecoveryDays() const;
    int GetFlaggedPercent() const;
    /// For sorting: fewer days first.
    static bool CompareByRecoveryDays(const TUnit* first, const TUnit* second);
    bool IsHalfOutOfBattle() const;
    int GetLeaderBonusPercent() const;
    int GetWeatherAbilityBonus() const;

    // --- Supply: forces/units/UUnit_Supply.cpp. `type` is a SupplyType.
    int GetTotalCurrentSupplies(int type) const;
    int GetTotalSuppliesStorage(int type) const;
    /// Of its elements, whatever their force saves or wastes.
    double GetTotalSupUsage(int type) const;
    /// What it needs for a turn in its force, and has to carry if it is to eat.
    int GetRation(int type) const;
    int GetSupplyPercent(int type = SupplyType::General) const;
    /// What it holds beyond its usage; negative when it is short.
    int GetSupExcess(int type, Redistribute first);
    int GetSupFreeStorage(int type) const;
    bool IsFullySupplied(int type, Redistribute first);
    bool HasSupplyExcess();
    bool NeedsSupplies();
    void AddSupplies(int type, int amount);
    void RemoveSupplies(int type, int amount);
    /// Only out of its excess.
    bool UseSupplies(int type, int amount);
    /// One turn's usage. False when an element ran short. A forecast rolls no dice.
    bool ConsumeSupplies(int type, SkipRolls skipRolls = SkipRolls::No);
    void RedistributeSupplies();
    void RedistributeSupplies(int type);
    bool IsSupplySource() const;
    TDecayProtection GetSupplyDecayProtection() const;

    // --- Abilities, activation, upgrades and draws: forces/units/UUnit_Abilities.cpp
    /// The best unit-wide ability of each family that works here, and for the element when one is given.
    TAbilityList GetApplicableAbilities(int kind, const TSubUnit* element = nullptr) const;
    bool HasAbilityKind(int kind) const;
    int GetMoveAbilityBonus(int terrain) const;
    /// The nations that its leaders can command, each followed by "|".
    std::string GetLeaderNationTags() const;
    void RollActivation(SkipActivated skip = SkipActivated::No);
    /// To the given model, or for NoUID each along its own chain.
    void UpgradeElements(UpgradeBy chain, int modelUID = NoUID);
    bool CanBeUpgraded() const;
    TSubUnit* GetRandomElement(SkipLeaders skip = SkipLeaders::No) const;
    TSubUnit* GetRandomElementOfSubTypes(const TCodeSet& subTypes, SkipLeaders skip) const;
    TSubUnit* GetRandomElementWithAttribute(std::string_view tag, WeighByHits byHits, WeighByMatches byMatches) const;

    // --- Sums, averages and tests over the elements: forces/units/UUnit_Values.cpp
    int GetTotalHits(CapHits cap = CapHits::No) const;
    bool HasNoHits() const { return GetTotalHits() == 0; }
    int GetTotalHitsOfNonSupport(SkipSupport skip = SkipSupport::Yes) const;
    int GetHitsPercent(HitsAgainst reference = HitsAgainst::Present) const;
    int GetStrengthPercent(ConditionBy rule) const;
    int GetCohesionPercent() const;
    int GetAverageCohesion() const;
    int GetAverageMaxCohesion() const;
    int GetTotalCohesion() const;
    double GetAverageDailyRecovery() const;
    void SetCohesionAll(int cohesion);
    void SetHitsAll(int hits);
    void StoreTurnStartCohesion();
    int GetPower() const;
    int GetCachedPower() const;
    int GetNominalPower() const;
    int GetPowerRating() const;
    int GetExperienceLevel() const;
    int GetNominalSize() const;
    int GetNominalHits() const;
    /// The command points that it needs.
    int GetSize() const;
    int GetMaxDetectLand() const;
    int GetMaxDetectSea() const;
    int GetHideValue() const;
    int GetAverageEvasion() const;
    int GetTransportCapacity() const;
    /// NotTransportable as soon as an element is.
    int GetTotalWeight() const;
    /// The same without rail-bound elements.
    int GetShippingWeight() const;
    int GetTotalBlockade() const;
    /// 1 to 256, over the elements that may fight on the battleground (all without one).
    int GetCombatSignature(const TTerrainDef* battleground, const TBattlePlanDef* plan) const;
    int GetMenCount() const;
    int GetGunsCount() const;
    int GetHorsesCount() const;
    int GetPlanesCount() const;
    int GetArmouredCount() const;
    int GetVehiclesCount() const;
    int GetShipCount() const;
    /// Elements for each model UID, in the order of their first appearance.
    std::vector<TElementQuota> FillModelCounts() const;
    int CountDefModelsOfSubTypes(const TCodeSet& subTypes) const;
    int CountElementsOfSubTypes(const TCodeSet& subTypes) const;
    int CountElementsOfType(int family) const;
    int CountElementsOfFamilies(const TCodeSet& families) const;
    int CountMatchingFilter(std::string_view filter) const;
    /// Over the elements that carry the first of the "|"-separated tags, how many of the tags each carries.
    int SumAttributeMatches(std::string_view tags) const;
    int GetMainClass() const;
    /// The family that all its troops share; Family::None when they differ.
    int GetUnitFamily() const;
    int GetMainFamily() const;
    int GetSubType() const;
    int GetPrevOwnerFactionUID() const;
    /// Worn units get their replacements first.
    int GetReplacementFactor() const { return 100 - GetHitsPercent(); }
    bool IsCadre() const { return GetHitsPercent() <= 25; }

    bool HasLeader() const { return GetLeader() != nullptr; }
    TSubUnit* GetLeader() const;
    /// Above 0: the UID of the leader whom an order has appointed to it.
    int GetAppointedLeader() const { return SpareInt1; }
    void SetAppointedLeader(int uid) { SpareInt1 = uid; }
    int GetLeaderRank() const;
    int CountLeaders() const;
    bool HasTroopsWithLeader() const;
    /// A lone leader: one element, which is a bare commander.
    bool IsLeaderOnly() const;
    /// A division: it has a headquarters element or a CombiKind.
    bool IsCombatUnit() const;
    bool IsSupportUnit() const;
    bool IsLineUnit() const { return !IsSupportUnit(); }
    TSubUnit* GetFirstNonSupportElement() const;
    /// A GHQ element.
    bool HasFamily11Element() const;
    /// A divisional headquarters element.
    bool HasElementOfType12() const;
    bool IsValidGHQUnit() const;
    bool IsValidHQUnit() const;
    bool HasElementWithAttribute(std::string_view tag) const;
    bool CannotCapture() const;
    bool CanPillage() const;
    bool IsInDefArea() const;
    bool HasSameNationTag(const TUnit& other) const;
    /// Raiders: only raiding troops or raiding ships.
    bool IsOnlyFamilySetA() const;
    /// Skirmishers: only light troops or light ships.
    bool IsOnlyFamilySetB() const;
    /// Light escorts.
    bool IsOnlyFamilySetC() const;

    // --- Movement: forces/units/UUnit_Movement.cpp. Costs are days, Impassable when the move cannot be made.
    /// The element that sets its pace.
    TSubUnit* GetMoveSubUnit() const;
    int GetMoveType() const;
    int GetMinMoveRatio() const;
    Barrier FindBarrier(int regionUID) const;
    bool IsRegionClosed(int regionUID) const { return FindBarrier(regionUID) != Barrier::None; }
    bool CanEnterRegion(int regionUID) const;
    int GetMoveCost(int fromUID, int toUID, WithCrossing crossing = WithCrossing::Yes) const;
    /// The same as the path finder sees it, with what the computer opponent wants to avoid.
    int GetNodeCost(int fromUID, int toUID) const;
    /// Fills the path, when one is given, with the regions from start to end.
    bool PathExists(int fromUID, int toUID, FullSearch search, TIntList* path) const;
    TMarch GetMarch() const { return {NextSubSpace, DaysSpent, PrevNextSubSpace, PrevDaysSpent}; }
    void SetMarch(const TMarch& march);
    void ResetMoveProgress() { SetMarch({}); }
    void SaveMoveProgress() { SavedMarch = GetMarch(); }
    void RestoreMoveProgress() { SetMarch(SavedMarch); }

    // --- Chain of command: forces/groups/UGroup_Headquarters.cpp
    /// Clears GHQText and detaches every HQ stack of its group.
    void DropGHQStatus();

    // --- Caches: forces/units/UUnit.cpp
    void ResetValueCaches() { Caches.Power = NotComputed; }
    void ResetAbilityKindCache() { Caches.AbilityKinds.Reset(); }
    void ClearMoveCostCache() { Caches.MoveCosts.clear(); }
    /// Those of values that are derived from its elements.
    void ResetAllCaches();

private:
    TSubUnit* Adopt(std::unique_ptr<TSubUnit> element);
    bool CanSplitOff(const TCombinedEntry& entry) const;
    int CalcMoveCost(int fromUID, int toUID, WithCrossing crossing) const;
};
