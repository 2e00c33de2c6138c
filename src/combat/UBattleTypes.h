// The small enums and records of combat that other classes keep or pass on.
#pragma once

#include "foundation/UTypes.h"

#include <array>

/// What a faction's side means to do in a round of battle.
enum class TCombatStance { Retreat = 0, AutoRetreat = 1, Stay = 2, Routed = 5 };

/// Whether a faction's guard elements take part in the battle being fought.
enum class TCommitState { Unchecked, HeldBack, Committed };

/// The two sides of a battle record, as the faction that keeps the record sees them.
enum class TRecordSide : bool { Enemy, Own };

/// Side A is the side of the player's faction and its allies, side B everybody else.
enum class TPlanSide : bool { A, B };

/// How a group's battle plan fared in a round.
namespace PlanResult {
inline constexpr int Countered = -1, Failed = 0, Succeeded = 1;
}

/// How a battle ended for a faction.
namespace BattleResult {
inline constexpr int Lost = -1, Drawn = 0, Won = 1;
}

/// A faction's side in the air battle being fought.
namespace AirSide {
inline constexpr int Mission = 0, Intercept = 1;
}

/// The keys of GameSim->BattleTextEvents: things worth telling that happened in the current round.
namespace BattleEvent {
enum : int {
    // The text is the round, a faction's name and one more name (two for the first two), joined by "|".
    CommitHelp = 1,
    CommitEnemy,
    CommitOpRsv,
    FactionRout,
    FactionAutoRetreat,
    GroupRetreatOK,
    GroupRetreatFail,
    LeaderWounded,
    UnitDestroyed,
    UnitSunk,
    GroupDestroyed,
    UnitCaptured,
    WindGauge,
    EnterBreach,
    MakeCrossing,
    MakeLanding,
    Unsupplied,
    OutofAmmo,
    DrawingAmmo,
    ExhaustMarch,
    PrePosArty,
    Ambushing,
    MajorShipSunk,
    DumbHit,
    CriticalHit,
    LightHit,
    DevastatingHit,

    // Air battles. The text starts with a faction's definition UID and name.
    AirPoorStart = 50,
    AirGoodStart,
    AirFumble,
    AirMasterStroke,
    AirShotDown,
    AirPlaneHit,
    AirNewAce,
    AirAceShotDown,
    AirMissionAborted,
    AirMissionWipedOut,
    AirInterceptorsWipedOut,
    AirOutnumbering,
};
}

/// What the battle gauge shows while the host fights a battle of the player's side.
struct TCombatGaugeInfos {
    struct TSide {
        std::string Flag;
        std::string Portrait;
        std::string Name; ///< of the leader, or of the faction when there is none
        int Strength = 0; ///< men, or ships
        int Entrenchment = 0;
    };
    using TTexts = std::array<std::string, 3>;

    int ForceRatio = 0; ///< 33 when the sides are even
    TSide Friendly, Enemy;
    int Day = 0;
    int Range = 0;
    TTexts CurrentTexts, PreviousTexts, OlderTexts; ///< of this round and of the two before it
    int DisplayedRegion = NoUID;                    ///< set only while the battle is being drawn
};
