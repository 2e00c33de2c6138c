// What the player knows of the enemies in a region, and what they keep his forces from.
#pragma once

class TGroup;
class TRegionCmn;

/// One whom the player sees without knowing how strong it is.
bool IsEnemyOfUnknownPower(const TGroup& group);
/// Of the enemies whom the player sees there, as far as he knows how strong they are. Generals count as
/// on the counters. The kind is that of the units.
int GetShownEnemyPower(const TRegionCmn& region, int kind);
/// The player sees more enemies there than that power counts.
bool HasEnemiesOfUnknownPower(const TRegionCmn& region, int kind);

/// The enemy's patrols where the force stands, once those whom the player sees behind walls there have come out.
int GetPatrolAfterSally(const TGroup& group);
/// The control of a region that it then needs to go there.
int GetNeedAfterSally(const TGroup& group);
/// That which it, or one whom it takes along, needs and may lack to get past the enemy's patrols; 0 when all may go.
int GetUnmetControlNeed(const TGroup& group, int region);
