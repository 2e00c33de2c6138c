// The rules of the air war: who can fly where, dogfights, and the bombing of battlefields.
#pragma once

#include "combat/UBattleTypes.h"

class TFaction;
class TRegion;
class TSubUnit;

using TPlanes = std::vector<TSubUnit*>;

/// The planes that can fly a mission: [0] holds those of category 1, the fittest, [2] those of category 3.
using TPlanesByCategory = std::array<TPlanes, 3>;

/// Decides which message tells of an air battle.
enum class TAirBattleKind { Reconnaissance, TacticalSupport };

class TAirModule {
public:
    // --- Who can fly: combat/UAirModule.cpp
    /// Lists in every region's record the factions that have planes ready there.
    void CalcAirFactionsList();
    /// Adds the faction's planes within `range` links of the target, its own record of that region. A plane that is in
    /// the lists already keeps the better of its categories.
    void CollectAirElements(TPlanesByCategory& planes, int missionType, const TFaction& faction, TRegion& target,
                            int range) const;

    // --- Dogfights: combat/UAirModule_Battle.cpp
    /// Takes the planes that were hit or shot down out of the two lists; the others go on with their mission.
    void MakeAirBattle(int regionUID, int turn, int day, TPlanes& missionPlanes, TPlanes& interceptPlanes,
                       TAirBattleKind kind);

    // --- Bombing a battlefield: combat/UAirModule_TacSupport.cpp
    /// True when planes came and found something to attack.
    bool PerformTacSupport(int regionUID, int turn, int day, const std::vector<TFaction*>& battleFactions);
};
