// Where supplies travel, and the trains, boats and ships that must be free for it: UFaction_Transport.cpp beside it
#pragma once

class TFaction;
class TRegion;

bool IsOpenToTraffic(const TRegion& view);

/// For so many rounds of supply. 0 where it needs none.
int GetTrainsForSupply(const TFaction& faction, int rounds);
int GetBoatsForSupply(const TFaction& faction, int rounds);

/// Points of supply that each point of capacity at sea carries in a turn.
inline constexpr int SupplyPerShipCapacity = 20;
