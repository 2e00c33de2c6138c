// Models: the types of elements (regiments, ships, air wings, leaders), as the data files define them.
#pragma once

#include "forces/UAbilities.h"
#include "forces/UForceTypes.h"
#include "foundation/UAssets.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

#include <array>

/// The combat values of one range band. In the close band, fire and defence are the assault values.
struct TRangeBandValues {
    int Fire = 0, Defence = 0, Range = 0, Initiative = 0, ROF = 0, Penetration = 0, DmgDone = 0, CohDone = 0;
};

inline constexpr std::string_view InvalidModelImage = "InvalidBitmap.bmp";

/// The defaults are those of a model file that gives no key.
class TModel {
public:
    int UID = NoUID;
    std::string Name = "InvalidString", ShortName = "InvalidString", CounterName, Text;
    int Family = Family::None;
    int Kind = ForceKind::Land, Class = ModelClass::Ground, SubType = SubType::Supply; ///< From the family.
    bool IsSupport = true;
    std::string NationTag; ///< "CMN": common to all nations.
    TAttributes Attributes;
    std::vector<TAbiModel> Abilities;
    TMixedDoubleList CustomNames; ///< Names for its elements; the key is an area, or -1 for anywhere.
    int HomeArea = NoUID;

    // Pictures and sounds
    std::string ImageID{InvalidModelImage}, Portrait, Sound_FactionTag;
    TColor Color = 0xFFFFFFFF;
    int natoSize = 4;
    int SoundRangedRare = -1, SoundRangedCmn = -1, SoundCloseRare = -1, SoundCloseCmn = -1;
    int SoundDamaged = -1, SoundDestroyed = -1;

    // Combat
    int OffFire = 1, DefFire = 1, Initiative = 1, Range = 1, ROF = 1, Protection = 1, Penetration = 0;
    int TQ = 1, Assault = 1;
    int DmgDone = 1, AsltDmgDone = 1, CohDone = 1, AsltCohDone = 1;
    std::array<TRangeBandValues, 4> RangeBands; ///< Close, short, medium, long; only with mdlAdvCbtDataSet.
    int TargetType = -1, CbtSignature = 100, FirstShockCoeff = 100, CapturePerc = 0;
    bool WindGauge = true;

    // Strength and wear
    int Hits = 1, Cohesion = 100;
    int MenPerHit = 50, GunsPerHit = 0, HorsesPerHit = 0, PlanesPerHit = 0, ArmouredPerHit = 0, VehiclesPerHit = 0;
    int HitsPerShip = 0;
    int CohMove = 100, AtrMove = 100, BaseCohLoss = 100, BaseAttrition = 20;
    bool SurvivesZeroHits = false;

    // Movement and detection
    int MoveType = MoveType::MediumFoot;
    int MoveRatio = 100; ///< Speed in percent; 0 or less: it cannot move.
    int Weight = 1;      ///< NotTransportable for ships.
    int Police = 1, Patrol = 1, Evasion = 1, Blockade = 0, DetectLand = 2, DetectSea = 2, HideValue = 1;

    // Supply
    int SupplyUsage = 0, PowerUsage = 0, AmmoUsage = 0, SupplyStore = 0, PowerStore = 0, AmmoStore = 0;
    bool ShareSupply = true;
    int SupHitPen = 0, SupMovePen = 0, SupCbtPen = 0;

    // Leaders
    int LeaderRank = 0, Seniority = 0;
    bool LandLeader = false, NavalLeader = false, CanBeGHQStack = false, CanBeHQStack = false;
    int Strategic = 0, Offensive = 0, Defensive = 0;
    int CombatDeathChance = 20, DeathChance = 0, DeathChanceInc = 1, DeathBySicknessThresold = 10000;
    int GenPromotable = 0;
    std::string Title, ProvLeaderTag;
    std::string DateIn = "0001\\01\\01", DateOut{NullText}; ///< "YYYY/MM/DD" or "NULL".

    // Air
    int AirCombat = 0, AirRecon = 0, AirSpotting = 0, AirBombing = 0, AirTacRange = 0, AirStratRange = 0;
    int AirMissionNb = 0;

    // Price, worth and upgrades
    TCosts Cost;
    TDoubleList CostList; ///< The same as merchandise UID and amount.
    int UpkeepCoeff = 100;
    int RateOverride = 0; ///< Not 0: percent built per turn, whatever the days of the cost.
    int VPValue = 0, POLValue = 0;
    int ProgRate = -1; ///< Experience points for the first level; -1: it gains none.
    int TechUpg = NoUID, TrainUpg = NoUID, TechLevel = -1;
    std::string TechUpgCost = "100", Generation;

    // Computer opponent
    int AIRole_Raider = 0, AIRole_Skirmisher = 0, AIAffinity = -1;

    bool ReservedFlag = false; ///< Only kept in the cache file.

    // --- Queries: forces/definitions/UModel.cpp
    bool IsLeader() const { return LeaderRank > 0; }
    bool IsLeaderOnly() const { return IsLeader() && Hits == 1; }
    int GetLeaderRatingSum() const { return IsLeader() ? Strategic + Offensive + Defensive : 0; }
    /// Letter case is ignored. Tags are written with stars: "*ArmoredShip*".
    bool HasAttribute(std::string_view tag) const { return Attributes.Contains(tag); }
    /// Any code other than short, medium and long reads the close band.
    const TRangeBandValues& GetBand(int band) const;
    /// The end of the portrait's name from its first "_" on, which names the counters of units.
    std::string_view GetPortraitSuffix() const;
    /// Days to cross a region of that terrain.
    int GetDayCost(int terrain, int weather) const;
    double GetPowerValue() const;
    /// Its abilities for battles, sieges, surprise and retreat.
    int CountBattleAbilities() const;

    // At full strength
    int GetMen() const { return Hits * MenPerHit; }
    int GetGuns() const { return Hits * GunsPerHit; }
    int GetHorses() const { return Hits * HorsesPerHit; }
    int GetPlanes() const { return Hits * PlanesPerHit; }
    int GetArmoured() const { return Hits * ArmouredPerHit; }
    int GetVehicles() const { return Hits * VehiclesPerHit; }
    int GetShips() const;

    // --- Loading: forces/definitions/UModel_Files.cpp
    /// Derives kind, class and sub type, and corrects what the rules could not live with.
    void FinishLoading();
    /// In the texts that the cache file keeps for every language.
    void ResolveAliases();
};

class TModels : public TDefList<TModel> {
public:
    TModels();

    /// From the folder's model files, or from its cache file. Needs the abilities and merchandises.
    /// False when the UIDs do not run from 0 without gaps: the program cannot go on.
    bool Load();
    bool LoadFromFile(std::string_view folder);

    /// Logs an unknown UID.
    const TModel* Get(int uid) const;
    /// The end of the model's chain of technology upgrades.
    const TModel& GetLastTechModel(const TModel& model) const;
    bool CheckDatas() const;

    // --- The cache file: forces/definitions/UModel_Cache.cpp
    Lines WriteCache() const;
    /// False when the lines are damaged; the list is then empty.
    bool Unserialize(const Lines& lines);

private:
    bool LoadCache(std::string_view path);
    void ReadModelFiles(std::string_view folder);
};

extern TModels Models;

/// The localised label of a sub type.
std::string GetSubTypeName(int subType);
