// What has to be free of trains, boats and ships so that supplies travel: combat/administration/UFaction_Transport.cpp
#pragma once

class TFaction;

/// For so many rounds of supply. 0 where it needs none.
int GetTrainsForSupply(const TFaction& faction, int rounds);
int GetBoatsForSupply(const TFaction& faction, int rounds);

/// Points of supply that each point of capacity at sea carries in a turn.
inline constexpr int SupplyPerShipCapacity = 20;
