// The ways of the player's forces on the map.
#pragma once

class TGroup;
class TListThings;
struct TGroupPlaces;

/// Lines along the way of a group. The selected one also shows its stops, which can be clicked, with the days until
/// then, and itself at its destination; of the others there is a mark.
void ExportMoveLegs(TListThings& list, const TGroup& group, const TGroupPlaces& places, int level);
/// Days until the group is at that stop of its way; 1 while they are not known.
int GetDaysUntil(const TGroup& group, int leg);
/// While Shift is held, where the selected group could go from its region.
void ExportGroupLinks(TListThings& list, const TGroup& group, const TGroupPlaces& places);
