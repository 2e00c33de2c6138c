// Agendas: the missions that the computer opponent weighs for a group, and the definitions of their kinds.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "foundation/texts/UConvert.h"
#include "rules/UDefList.h"

#include <initializer_list>

class TGroup;

/// The kinds of agenda. Each is the UID of its definition.
namespace Goal {
enum : int {
    None = 0,
    Attack,
    Defend,
    Resupply,
    Transport,
    NavalSuperiority,
    Intercept,
    Merge = 8,
    Recover,
    Landing = 11,
    ReserveArty,
    ReserveSupply,
    GatherToGHQ,
    Any, ///< never an agenda's own kind
    Garrison,
    KeepPosition,
    BreakSiege,
    WaitForHelp,
    AssaultStructure,
    NavalDocking,
    NavalCalling,
    ReconRaid,
    BuildDepot,
    WaitForEmbarkment,
    NavalBlockade,
    Synchronize,
    PatrolConvoyBox,
    PatrolBlockadeBox,
    ConvoyTransport,
    HuntConvoyFleet,
    BlockadeBoxRun,
    RepairRailroad,
    PrepareAmphibious,
    AmphibiousOperation,
    Concentrate,
    Count
};
}

/// How firmly an agenda commits its group. Each step leaves alone the groups at or above a level of its own.
namespace LockLevel {
enum : int { Gathering = 25, Weak = 50, Normal = 100, Strong = 200, Locked = 1000 };
}

std::string_view AgendaKindName(int kind);

///     constexpr TGoalSet Holding{Goal::Defend, Goal::Garrison};
class TGoalSet {
public:
    constexpr TGoalSet() = default;
    constexpr TGoalSet(std::initializer_list<int> kinds) {
        for (int kind : kinds) Bits |= BitOf(kind);
    }
    constexpr bool Has(int kind) const { return Bits & BitOf(kind); }
    constexpr bool IsEmpty() const { return Bits == 0; }
    constexpr TGoalSet operator+(TGoalSet other) const { return other.Bits |= Bits, other; }
    constexpr bool operator==(const TGoalSet&) const = default;

private:
    static constexpr std::uint64_t BitOf(int kind) { return kind >= 0 && kind < 64 ? std::uint64_t{1} << kind : 0; }
    std::uint64_t Bits = 0;
};

/// An agenda is its own creation record: fill one and hand it to TAIAgendas::Add.
struct TAIAgenda {
    int OwnerUID = NoUID;      ///< the group
    int LandingRegion = NoUID; ///< of PrepareAmphibious: where the troops are to land
    int Kind = Goal::None;
    int Value = NotANumber;
    int TargetRegion = NoUID;
    int Fitness = 0; ///< of the group for the mission, in percent
    int Lock = 0;    ///< how firmly the group is committed
    int StartTurn = -1;
    int EndTurn = -1; ///< it expires after this turn
    int TargetFaction = NoUID, TargetUnit = NoUID, TargetGroup = NoUID;
    int NewPosture = -1;                       ///< taken when the agenda is applied
    int Order1 = -1, Order2 = -1, Order3 = -1; ///< special orders that are then switched on

    bool operator==(const TAIAgenda&) const = default;

    /// The value, weighted by fitness and lock.
    int GetValue() const;
    std::string GetDebugText() const;
    std::string ToText() const;
    /// The owner is not read. A malformed text gives the defaults.
    void FromText(std::string_view text);
};

enum class BestOnly : bool { No, Yes };

/// The agendas of one group, in the order added. A removed agenda is retired, so a step that holds it may go on.
class TAIAgendas : public TOwnedList<TAIAgenda> {
public:
    static constexpr int AnyKind = -1;

    TAIAgenda* Add(const TAIAgenda& record);
    /// Replaces the list by copies of the other's agendas, which get the owner.
    void Assign(const TAIAgendas& other, int ownerUID);
    void Remove(const TAIAgenda* agenda) { Retire(Extract(agenda)); }
    void Clear();

    std::string ToText() const;
    void FromText(int ownerUID, std::string_view text);
    /// Appends a line for each agenda and gives their number.
    int DumpTo(Lines& lines) const;

    /// Drops what has expired, has been reached or has become too dangerous. True when something went.
    bool PurgeAgendas(const TGroup& group, int turn);
    void RemoveKinds(TGoalSet kinds);
    void KeepKinds(TGoalSet kinds, BestOnly bestOnly);

    TAIAgenda* PickWeighted() const;
    std::vector<TAIAgenda*> FilterByKinds(TGoalSet kinds) const;
    bool HasKindIn(TGoalSet kinds) const;
    int MaxLock() const;
    int CountLockAtLeast(int lock) const;
    /// By weighted value, which must be at least 0; the first of equals.
    TAIAgenda* BestOfKind(int kind) const;
    /// By weighted value, which must be above 0; the first of equals.
    TAIAgenda* BestOfKinds(TGoalSet kinds) const;
};

/// The fields are named after the keys of the file.
struct TAgendaDef : TUIDObject {
    /// As Lock_F or Duration_F: take the value from Lock_P or Duration_P.
    static constexpr int FromParameter = -1;

    std::string TypeInfoString, Description;
    int Lock_F = 0, Duration_F = 0;
    std::string Lock_P, Duration_P;
    bool ClearIfHostile = false, ClearOnArrival = false;

    void Read(const TDefFile& file);
};

class TAgendaDefs : public TDefList<TAgendaDef> {
public:
    TAgendaDefs();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }

    const TAgendaDef* TypeInfoToDef(std::string_view typeInfo, Silent silent) const;
    /// A new agenda of the kind, with the lock and the duration that its definition gives.
    TAIAgenda InitAIADesc(int kind) const;
    TAIAgenda InitAIADesc(std::string_view typeInfo) const;
};

extern TAgendaDefs AgendaDefs;
