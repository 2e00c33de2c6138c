// What becomes of land that one nation has taken from the enemy of its owner.
#pragma once

class TFaction;

/// Whether he gets it back at the end of the turn: the nation is his ally, or fights the same enemy.
bool FreesLandFor(const TFaction& nation, const TFaction& owner);

/// Whether his friends have taken it from the enemy, or alone guard it for him: then he can't cede it to that enemy.
bool IsHeldByFriendsOf(const TFaction& owner, const TFaction& enemy, int region);
