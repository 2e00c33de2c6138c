// Straits that ships close to the enemy's troops. TFaction::IsLinkCut is with them.
#pragma once

class TFaction;

/// Whether troops cross these waters from shore to shore while no enemy's ships close them.
bool IsCrossedByTroops(int waterUID);

/// In percent: how likely the ships of the faction and its allies there keep an enemy from crossing in a turn.
int GetChanceToCloseStrait(const TFaction& faction, int waterUID);

/// What each further squadron adds to that.
int GetChancePerSquadron();
