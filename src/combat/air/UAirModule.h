// The rules of the air war: who can fly where, dogfights, and the bombing of battlefields.
#pragma once

#include "combat/UBattleTypes.h"
#include "forces/UForceTypes.h"
#include "foundation/ULog.h"

class TFaction;
class TRegion;

/// Decides which message tells of an air battle.
enum class TAirBattleKind { Reconnaissance, TacticalSupport };

class TAirModule {
public:
    // --- Who can fly: combat/air/UAirModule.cpp
    /// Lists in every region's record the factions that have planes ready there.
    void CalcAirFactionsList();
    /// Adds the faction's planes within `range` links of the target, its own record of that region. A plane that is in
    /// the lists already keeps the better of its places. `mission` is an AirMission.
    void CollectAirElements(TAirCandidates& planes, int mission, const TFaction& faction, const TRegion& target,
                            int range) const;
    /// What a flight to that region takes off the missions that the plane has left in this turn.
    static void SpendMissions(TSubUnit& plane, int regionUID);
    /// A line of the host log, with Verbosity_Air.
    static void Trace(LogValues values);

    // --- Dogfights: combat/air/UAirModule_Battle.cpp
    /// Takes the planes that were hit or shot down out of the two lists; the others go on with their mission.
    void MakeAirBattle(int regionUID, int turn, int day, TSubUnits& missionPlanes, TSubUnits& interceptPlanes,
                       TAirBattleKind kind);

    // --- Bombing a battlefield: combat/air/UAirModule_TacSupport.cpp
    /// True when planes came and found something to attack.
    bool PerformTacSupport(int regionUID, int turn, int day, const std::vector<TFaction*>& battleFactions);
};
