// The record of a battle unit by unit and round by round, which the detailed battle reports show.
#pragma once

#include "combat/UBattleTypes.h"

#include <deque>
#include <unordered_map>

class TUnit;

/// Stands between the fields of a battle summary, of which the log is one.
inline constexpr char SummarySeparator = '\xA4';

/// What an exchange can note about a unit. The mean of a round's samples decides the unit's CombatFlag bits.
namespace CombatSample {
enum : int {
    ToHit = 1,
    Cohesion = 4,
    WindGauge = 6,
    StructureProtection = 7,
    EntersBreach = 9,
    Entrenchment = 10,
    CrossesRiver = 12,
    Lands = 13,
    CommandCoeff = 14,
    AbilityPercent = 16,
    Unsupplied = 18,
    OutOfAmmo = 19,
    SupplyAtHand = 20,
    ForceMarch = 21,
    ArtilleryDugIn = 22,
    Ambushed = 23,
    EasyTarget = 24,
    Countercharge = 25,
    LowerQuality = 26,
    HitRoll = 27,
    CriticalHitTaken = 29,
    Charged = 30,
    TakesSurrender = 31,
    Kill = 32,
    Last = Kill
};
}

/// The bits of TBattleLogUnitInfo::CombatFlags.
namespace CombatFlag {
enum : std::uint32_t {
    GoodToHit = 1u << 0,
    FairToHit = 1u << 1,
    PoorToHit = 1u << 2,
    Exhausted = 1u << 3,
    Tired = 1u << 4,
    WindGauge = 1u << 5,
    Sheltered = 1u << 6,
    WellSheltered = 1u << 7,
    EntersBreach = 1u << 8,
    Entrenched = 1u << 9,
    WellEntrenched = 1u << 10,
    CrossesRiver = 1u << 11,
    Lands = 1u << 12,
    WellLed = 1u << 13,
    SuperblyLed = 1u << 14,
    GoodAbility = 1u << 15,
    SuperbAbility = 1u << 16,
    Unsupplied = 1u << 17,
    OutOfAmmo = 1u << 18,
    SupplyAtHand = 1u << 19,
    ForceMarch = 1u << 20,
    ArtilleryDugIn = 1u << 21,
    Ambushed = 1u << 22,
    EasyTarget = 1u << 23,
    Countercharge = 1u << 24,
    LowerQuality = 1u << 25,
    Lucky = 1u << 26,
    Unlucky = 1u << 27,
    CriticalHitTaken = 1u << 28,
    TakesSurrender = 1u << 30,
    Kill = 1u << 31,
};
}

/// The values of an entry that TBattleLog::AddUnitTotal changes: the first three are set, the flags joined, the
/// others added to.
enum class TUnitTotal {
    Hits = 1,
    Cohesion,
    Experience,
    HitsDone,
    CohesionDone,
    HitsReceived,
    CohesionReceived,
    Flags,
    ElementsCommitted
};

/// An entry about one element. No battle writes any, but the text form has room for them.
struct TBattleLogSUInfo {
    std::string Name;
    std::array<int, 4> Values{};
};

/// One unit in one round.
struct TBattleLogUnitInfo {
    struct TCondition {
        int Hits = 0;
        int Cohesion = 0;
        int ExperienceLevel = 0;
    };
    struct TSamples {
        int Sum = 0;
        int Count = 0;
    };

    int UnitUID = NoUID;
    int Round = 0;
    std::string UnitName, GroupName;
    std::string CommanderName; ///< the model name of the group's commander, or "NULL"
    int UnitDefUID = NoUID;
    TCondition Start, Current;
    int HitsDone = 0, CohesionDone = 0, HitsReceived = 0, CohesionReceived = 0;
    int LeaderModelUID = NoUID;
    int LeaderStrategic = 0, LeaderOffensive = 0, LeaderDefensive = 0;
    std::uint32_t CombatFlags = 0;
    int ElementsCommitted = 0;
    int ElementCount = 0;
    std::string Elements; ///< for each element its name, "{", its model UID, "{"

    // Known only while the battle is fought.
    int FactionUID = NoUID;
    std::array<TSamples, CombatSample::Last + 1> Samples{};
};

class TBattleLog {
public:
    void Clear();

    // --- Entries
    bool HasUnitEntry(const TUnit& unit, int round, TRecordSide side) const;
    /// False when the unit has its entry for that round already.
    bool AddUnitEntry(const TUnit& unit, int round, TRecordSide side);
    TBattleLogUnitInfo* FindUnitEntry(const TUnit& unit, int round, TRecordSide side);
    const TBattleLogUnitInfo* FindEntry(TRecordSide side, int unitUID, int round) const;
    /// `n` counts from 0; nothing when the round has fewer entries.
    const TBattleLogUnitInfo* GetNthRoundEntry(int n, int round, TRecordSide side) const;
    int CountRoundEntries(int round, TRecordSide side) const;

    // --- Recording. The first two change nothing and give nothing when the unit has no entry for the round.
    TBattleLogUnitInfo* AddUnitTotal(const TUnit& unit, int round, TRecordSide side, TUnitTotal kind, int value);
    /// `slot` is a CombatSample.
    TBattleLogUnitInfo* UpdateUnitCbtFlag(const TUnit& unit, int round, TRecordSide side, int slot, int value);
    /// Notes what has become of the round's units and turns their samples into flags.
    void CloseRound(int round);

    // --- Text form: combat/records/UBattleLog_Text.cpp
    std::string Serialize() const;
    void UnSerialize(std::string_view text);

private:
    struct TSide {
        std::vector<TBattleLogSUInfo> Elements;
        std::deque<TBattleLogUnitInfo> Units;
        std::unordered_map<std::uint64_t, int> PlaceByUnitAndRound;

        void Add(TBattleLogUnitInfo entry);
        int PlaceOf(int unitUID, int round) const;
    };

    TSide& SideOf(TRecordSide side) { return side == TRecordSide::Own ? Own : Enemy; }
    const TSide& SideOf(TRecordSide side) const { return side == TRecordSide::Own ? Own : Enemy; }

    TSide Own, Enemy;
};
