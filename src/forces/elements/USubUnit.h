// An element: one regiment, ship, air wing or leader. A model gives its type, a unit owns it.
#pragma once

#include "forces/UAbilities.h"
#include "forces/UForceTypes.h"

#include <memory>

class TAIAgent;
class TFaction;
class TTerrainDef;
struct TCosts;

enum class RenameElement : bool { No, Yes };
enum class AssaultRole : bool { Defence, Attack };
enum class HQRule : bool { No, Yes };
enum class PathStep : bool { No, Yes };
enum class CohesionAt : bool { Now, TurnStart };
enum class NationTagAs : bool { Resolved, Raw };
/// Whose abilities shield an element from the weather, besides its own resistances.
enum class WeatherShield { None, Group, Unit, GroupAndUnit };

class TSubUnit {
    // What nearly every question needs lies together, since a turn walks over all elements hundreds of times.
    TUnit* pUnit = nullptr;
    mutable int ExpLevel = NotComputed;

public:
    int UID = NoUID;
    int ModelUID = 0; ///< Changed through SetModelUID or ChangeModelType.
    int FactionUID = NoUID;
    int UnitUID = NoUID;
    int Hits = 0, Cohesion = 0, Experience = 0; ///< Changed through their setters.
    int Refit = 0;                              ///< 1 while it is being raised or rebuilt: "marked".
    mutable int Promotions = 0;                 ///< Of a leader. GetLeaderRank brings it into range.

    std::string Name; ///< Empty stands for the model's name.
    int Upgraded = 0; ///< 1 when the refit came with an upgrade.
    int SupplyGen = 0, SupplyAmmo = 0, SupplyPower = 0;
    int UnsupplyCount = 0; ///< Successive turns without supply.
    int AirMissions = 0;   ///< Left in this turn.
    int SpawnCount = 0;    ///< Living elements that it has spawned.
    int SpawnerUID = NoUID;
    int PrevOwnerFactionUID = 0, CapturedFromFactionUID = 0; ///< 0: none.

    // Leaders: what is added to the model's values
    int GHQStrBonus = 0, GHQOffBonus = 0, GHQDefBonus = 0;
    int StrategicRnd = 0, OffensiveRnd = 0, DefensiveRnd = 0;
    mutable int SeniorityMod = 0, DeathChanceMod = 0; ///< Their getters bring them into range.
    int PoliticalMod = 0;
    int PromoteFlag = 0; ///< 1: he may be promoted.

    // Nothing below is saved.

    /// Kept by the battle engine.
    struct {
        int FireCount = 0;
        bool CommittedInRound = false;
        bool AssaultDone = false;
        bool AmmoSpent = false;
        bool BattleOut = false; ///< It has routed.
        bool Charging = false, CounterCharging = false;
    } Battle;

    /// Kept by the host for one turn.
    struct {
        int MeritPoints = 0; ///< A leader's merit or blame in battle; it changes his seniority.
        int CohesionAtTurnStart = 0;
        mutable int MaxCohesionAtTurnStart = 0;
        int TrafficPenalty = 0; ///< Move ratio points lost.
    } Turn;

    /// Set only on the element of a temporary group that probes for paths.
    struct {
        bool PFNoLimits = false;
        bool PFSeaCrossing = false; ///< Moves as if by rail.
        bool PFRiverTransport = false;
    } Probe;

    std::vector<TAbiSubU> Abilities;
    std::vector<int> AbiKind21Params;

    // --- Life and identity: forces/elements/USubUnit.cpp
    /// Nothing when the record is unusable. The owner only lends its area for the name: it adds the element itself.
    static std::unique_ptr<TSubUnit> Create(const TUnit* owner, const TSubUnitStruc& record);
    void BindUnit(TUnit& unit);
    void UnbindUnit() { pUnit = nullptr; }

    /// Without a check, since nothing is asked for as often in a turn: whoever sets ModelUID gives it one of the list.
    const TModel& GetModel() const;
    const TModel* GetModelUnchecked() const;
    int GetKind() const;
    int GetModelClass() const;
    bool IsGroundClass() const { return GetModelClass() == ModelClass::Ground; }
    bool IsAirClass() const { return GetModelClass() == ModelClass::Air; }
    bool IsNavalClass() const { return GetModelClass() == ModelClass::Naval; }
    int GetFamily() const;
    int GetSubType() const;
    TFaction* GetFaction() const;
    TUnit* GetUnit() const { return pUnit; }
    TGroup* GetGroup() const;
    int GetRegionUID() const;
    const std::string& GetName() const;
    bool IsDestroyed() const;
    /// With the faction's cohesion modifier.
    int GetEffectiveCohesion() const;
    int GetExperienceLevel() const;
    /// The total of points at which the next level is reached; NoNextLevel when there is none.
    int GetExperienceToNextLevel() const;
    static constexpr int NoNextLevel = 10000;
    bool IsAmong(ElementsOf selection) const;
    /// The faction's modifier for the model's family; 0 without faction.
    int GetModifier(int modifier) const;
    /// A CicSlot of the faction in the group's theater; 0 without group.
    int GetCicBonus(int slot) const;

    void SetHits(int hits);
    /// A leader who is not at his maximum is put there instead.
    void SetCohesion(int cohesion);
    /// Nothing for an element that cannot gain experience.
    void SetExperience(int points);
    void ChangeCohesion(int points) { SetCohesion(Cohesion + points); }
    void AddExperience(int points) { SetExperience(Experience + points); }
    /// Refuses to turn a leader into troops or troops into a leader.
    void SetModelUID(int uid);

    // --- The saved block: forces/USaveBlocks.cpp
    /// Nothing when the block is unreadable.
    static std::unique_ptr<TSubUnit> CreateFromBlock(int factionUID, int unitUID, LineSpan block);
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(int factionUID, int unitUID, LineSpan block);

    // --- Combat values: forces/elements/USubUnit_Combat.cpp. `range` is a RangeBand or a distance.
    int GetRangeKind(int distance) const;
    int OffFire(int range) const;
    int DefFire(int range) const;
    int Initiative(int range) const;
    int Range(int range) const;
    int ROF(int range) const;
    int Penetration(int range) const;
    int DmgDone(int range) const;
    int CohDone(int range) const;
    int AsltDmgDone(int range = RangeBand::Close) const;
    int AsltCohDone(int range = RangeBand::Close) const;
    int Assault(AssaultRole role) const;
    int Protection() const;
    int TQ() const;
    int Police() const;
    int GetBlockade() const;
    int GetCbtSignature() const;
    int CohMove() const;
    int AtrMove() const;
    int GetProgRate() const;
    int Patrol() const;
    int Evasion() const;
    int DetectLand() const;
    int DetectSea() const;
    int HideValue() const;
    int MaxHits() const;
    int MaxCohesion() const;
    double GetPower() const;
    int GetWeight() const;
    bool IsSupport() const;
    bool IsNotSupport() const { return !IsSupport(); }
    int GetCombatDeathChance() const;
    int GetBaseCohLoss() const;
    int GetBaseAttrition() const;

    // --- Leaders: forces/elements/USubUnit_Leader.cpp
    static constexpr int MaxLeaderRank = 3;
    int GetLeaderRank() const;
    bool IsLandLeader() const;
    bool IsNavalLeader() const;
    bool IsLeader() const;
    bool IsLeaderWithTroops() const;
    /// A bare commander: a leader whose model has one hit.
    bool IsLeaderOnly() const;
    bool CanCommandKind(int kind) const;
    bool IsGHQCommander() const;
    bool IsHQCommander() const;
    /// 1 is the most senior.
    int GetSeniority() const;
    int GetDeathChance() const;
    int StrategicRating() const;
    int OffensiveRating() const;
    int DefensiveRating() const;
    /// The offensive rating for the offensive posture, else the defensive one.
    int GetRatingFor(int posture) const;
    int GetLeaderRatingSum() const;
    /// In percent; 100 is a leader without merit.
    int GetLeaderValue() const;
    int PoliticalValue() const;
    /// Command points.
    int GetCommand() const;
    std::string GetRankTitle() const;
    bool CanBePromoted() const;
    bool IsPromotable() const;
    bool Promote();
    /// Draws the offsets of the ratings, when rulRandomGenerals asks for them.
    void RandomizeLeader();
    /// Whether he takes command of a group of that kind before the other. With the HQ rule, heading a GHQ or HQ
    /// stack decides between equal ranks.
    bool LeaderIsPrevalent(const TSubUnit* other, int kind, HQRule rule) const;

    // --- Movement: forces/elements/USubUnit_Movement.cpp. Costs are days; an origin may be NoUID.
    int GetMoveType() const;
    int GetMoveRatio() const;
    int GetTerrainDayCost(int terrain, int weather) const;
    int GetDayCost(int regionUID, int terrain, int originUID, PathStep step) const;
    int GetFinalMoveRatio(int regionUID) const;
    int GetFinalMoveRatio_ForCrossing(int terrain, int originUID) const;
    int GetMoveCost(int originUID, int regionUID) const;
    int GetCrossingMoveCost(int terrain, int originUID, int regionUID) const;
    /// Its best movement ability of that appliance, when that works on the terrain.
    const TAbiSubU* GetMoveAbility(int appliance, int terrain) const;
    int GetMoveAbiBonus(int terrain) const;
    /// At most the days of a turn; in battle this is the frontage that it takes.
    int GetLocalDayCost(int terrain, int weather) const;

    // --- Stores, price, upgrades and what is shown: forces/elements/USubUnit_Logistics.cpp
    int SupplyStore() const;
    int AmmoStore() const;
    int PowerStore() const;
    double GetSupplyUsage() const;
    double GetAmmoUsage() const;
    double GetPowerUsage() const { return 0; }
    int GetSupplyUsageRounded() const;
    int GetAmmoUsageRounded() const;
    int GetPowerUsageRounded() const { return 0; }
    // The same by SupplyType, which must be a valid one
    int& Stock(int type) {
        return type == SupplyType::General ? SupplyGen : type == SupplyType::Ammo ? SupplyAmmo : SupplyPower;
    }
    int GetStore(int type) const;
    double GetUsage(int type) const;
    int GetUsageRounded(int type) const;
    double GetSupplyAutonomy() const;
    double GetAmmoAutonomy() const;
    /// Gives up what it holds above its usage.
    int GiveExcess(int type);
    bool CanShareSupply() const { return true; }
    int GetSupHitPen() const;
    int GetSupMovePen() const;
    int GetSupCbtPen() const;
    double GetPowerMissing() const;
    void ConsumePower();
    void RefillPower();

    TCosts GetCosts() const;
    /// Percent built in a turn.
    double GetBuildRate() const;
    void ChangeModelType(int modelUID, RenameElement rename);
    void DoTechUpgradeUntilNotObsolete(RenameElement rename);

    /// Resolved: a model common to all nations has its faction's tag.
    const std::string& GetNationTag(NationTagAs form = NationTagAs::Resolved) const;
    std::string GetCounterImage() const;
    int GetMenCount() const;
    int GetGunsCount() const;
    int GetHorsesCount() const;
    int GetPlanesCount() const;
    int GetArmouredCount() const;
    int GetVehiclesCount() const;
    int GetShipCount() const;
    int GetMaxMenCount() const;
    int GetMaxGunsCount() const;
    int GetMaxHorsesCount() const;
    int GetMaxPlanesCount() const;
    int GetMaxArmouredCount() const;
    int GetMaxVehiclesCount() const;
    int GetMaxShipCount() const;

    // --- Abilities, attributes, weather and home area: forces/elements/USubUnit_Abilities.cpp
    void RebuildAbilities();
    int GetAbiValue(const TAbiModel& ability) const;
    int GetAbiUses(const TAbiModel& ability) const;
    /// Those that are in effect.
    TAbilityList GetAbilities(int appliance, int kind) const;
    const TAbiSubU* GetBestAbility(int appliance, int kind) const;

    const std::string& GetAttributes() const;
    bool HasAttribute(std::string_view tag) const;
    /// Whether it carries one of the "|"-separated tags; an empty filter passes all.
    bool MatchesFilter(std::string_view filter) const;
    /// The number behind the tag, 1 when it stands alone, 0 when it is absent.
    int GetAttributeValue(std::string_view tag) const;
    /// How many of the "|"-separated tags it carries; 0 without the first.
    int CountAttributeMatches(std::string_view tags) const;

    int GetWinterResist() const;
    int GetTropicalResist() const;
    int GetDesertResist() const;
    int GetWeatherLossPercent(WeatherShield shield) const;
    /// True when it is left at 0.
    bool ApplyWeatherHitLoss(int loss, WeatherShield shield);
    bool ApplyWeatherCohesionLoss(int loss, WeatherShield shield);

    /// NoUID: none.
    int GetHomeArea() const;
    bool IsInHomeArea(int regionUID) const;
    /// False without a home area.
    bool IsOutsideHomeArea(int regionUID) const;
    bool IsOutsideHomeArea() const { return IsOutsideHomeArea(GetRegionUID()); }

    // --- Condition, recovery and readiness: forces/elements/USubUnit_Cohesion.cpp
    int GetHitsPercent() const;
    void SetHitsPercent(int percent);
    void AddHitsPercent(int percent);
    int GetCohesionPercent(CohesionAt when = CohesionAt::Now) const;
    void SetCohesionPercent(int percent);
    void AddCohesionPercent(int percent);
    /// 50, 75 or 100.
    int GetStrengthEfficiency() const;
    int GetRefitCohesionThreshold() const;
    /// The same in percent of the maximum.
    int GetRefitPercent() const;
    int GetRecoveryModPercent() const;
    double GetDailyCohesionRecovery() const;
    /// What a day at rest would bring an element that is tired, if it were with that force of its nation there. Less
    /// than nothing for troops on ships at sea.
    double ForecastDailyRecovery(const TGroup& group, int regionUID) const;
    /// `base` is ten times the terrain's TQ modifier.
    int GetReadiness(int base) const;
    int GetMaxReadiness(int base) const;
    int GetReadinessPercent(int base) const;
    int GetFireEfficiency(int range, int base) const;
    bool PassesReadinessTest(int base) const;
    bool PassesTQTest() const;
    /// False when it is kept out of assaults and the battleground is that of a city or fort.
    bool CanAssault(const TTerrainDef& battleground) const;

    // --- Air values: forces/elements/USubUnit_Air.cpp
    int GetAceBonus() const;
    int AirCombat() const;
    int AirRecon() const;
    int AirSpotting() const;
    int AirBombing() const;
    int GetAirBestValue() const;
    int AirTacRange() const;
    int GetAirMissionNb() const;
    int GetAvailableAirMissions() const;
    AirSuitability GetAirMissionStatus(int mission, int missionsRequired) const;

    /// What its experience adds to a value that gains so many hundredths for each level.
    int GetExperienceTerm(int hundredthsPerLevel) const;
    /// The value changed by a modifier of its faction that counts in percent.
    int WithPercentModifier(int value, int modifier) const;
};

/// The picture of a leader's rank.
std::string GetGeneralSymbol(bool landLeader, int rank);

/// The longest range in the long band; 0 for an empty list.
int GetMaxLongRange(const TSubUnits& elements);
