// What a player can order, for his program and for the host who reads his orders file.
#pragma once

#include "foundation/lists/ULists.h"

class TFaction;
class TStructure;
class TUnit;

/// What the game itself held before a faction took over its orders. Only changes to this are a player's doing.
struct TKnownOrders {
    explicit TKnownOrders(const TFaction& faction);

    TDoubleList TaxLevels;
    TMixedDoubleList BuiltActors, TakenDecisions;
};

/// What locks a nation to all who do not know its password (platform/Passwords.h), from its block in a game's file:
/// factions/UFaction_Save.cpp
std::string PeekLock(LineSpan factionBlock);

/// How often a turn's orders can choose one area, to win its people over or to invest there. 0 if it is not on offer.
int GetMostChoicesOfArea(const TFaction& faction, int actorUID);

/// It is the faction's own, and small enough. Where an enemy holds the land, only what is its by right.
bool CanTearDown(const TFaction& faction, const TStructure& structure);

/// By the simple rule of redeployment, which takes single units there at once.
constexpr int ControlToReceive = 25; ///< in percent, of the region that they are sent to
bool CanReceiveUnits(const TFaction& faction, int regionUID);
bool CanRedeployUnits(const TFaction& faction, int fromUID, int toUID);

/// Everybody reads the names of forces and leaders, and none that the game gives or takes is endless.
bool HasReadableNames(const TFaction& request);
/// Orders of another game speak of other troops. Recruits are new to every game, and may be all that a nation has.
bool KnowsTroopsOf(const TFaction& faction, const TFaction& request);
/// Only a redeployment takes troops to another region at once. Where others stand elsewhere, an older game has been
/// hosted anew since, or somebody cheats. Gives the first of them.
const TUnit* FindMisplacedUnit(const TFaction& faction, const TFaction& request);

/// For a faction whose lists are now those of its orders file.
void VetNationalOrders(TFaction& faction, const TKnownOrders& known);
