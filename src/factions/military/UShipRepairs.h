// The repairs of damaged ships: how fast they go, and what they take.
#pragma once

struct TCosts;
class TFaction;
class TRegion;
class TStructure;
class TSubUnit;

/// The values of rulRecoverHit.
inline constexpr int SimpleRecovery = 1, AdvancedRecovery = 2;

/// What a building adds to the percentage of lost hits that are regained in a turn.
int GetRecoveryValue(const TStructure& structure);
/// The percentage of a ship that is repaired there in a turn.
int GetShipRepairRate(const TRegion& view);
bool FindsDock(const TSubUnit& ship, const TRegion& view);

/// Fractions are paid by chance.
struct TRepairPrice {
    double Money, WSU, Conscripts;
};
/// Of that share of the ship.
TRepairPrice GetRepairPrice(const TSubUnit& ship, double share);

/// What this turn's repairs will take on average.
TCosts ForecastShipRepairs(const TFaction& faction);
