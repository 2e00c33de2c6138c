// Where a faction may work what the ground holds: factions/economy/UFaction_Building.cpp
#pragma once

class TFaction;
class TRegionCmn;

/// A nation that gives no right to invest keeps its own land to itself, and closes foreign works in land that it holds.
bool IsClosedToInvestors(const TFaction& investor, const TRegionCmn& region);

/// What another has made his protectorate or colony.
bool IsColonyOfAnother(const TFaction& faction, const TRegionCmn& region);
