// What becomes of land that one nation has taken from the enemy of its owner.
#pragma once

class TDoubleList;
class TFaction;

/// Whether he gets it back at the end of the turn: the nation is his ally, or fights the same enemy.
bool FreesLandFor(const TFaction& nation, const TFaction& owner);

/// In percent, that the rightful owner takes the works of a guest with whom he is at peace, each turn. 0 in the
/// colonies.
int GetChanceOfSeizure(const TFaction& owner, const TFaction& guest, int region);

/// Whether his friends have taken it from the enemy, or alone guard it for him: then he can't cede it to that enemy.
bool IsHeldByFriendsOf(const TFaction& owner, const TFaction& enemy, int region);
/// What the enemy has a claim to and the owner can cede to him, with its worth.
TDoubleList GetCedableRegions(const TFaction& owner, const TFaction& enemy);
