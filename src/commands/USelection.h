// What the player's clicks select, and the objects behind the elements of the map and the panels.
#pragma once

#include "commands/UScreen.h"

class TFrontEndDef;

// --- The object that an element stands for; nothing, after a critical line, when there is none

TGroup* GetGroupFromGME(const TGameElt& elt);
TUnit* GetUnitFromGME(const TGameElt& elt);
TSubUnit* GetSubUnitFromGME(const TGameElt& elt);
const TModel* GetSubModelFromGME(const TGameElt& elt);
TStructure* GetStrucFromGME(const TGameElt& elt);

// --- Clicks

bool CanSelectGameElt(const TGameElt& elt);
/// Gives the UID of what a drag would carry.
int SelectGameElt(const TGameElt& elt);
void UnSelectGameElt();

// --- The selection

TGroup* GetSelGroup();
/// Orders to a single unit are for that one.
TUnit* GetFirstSelUnit();
/// The windows of the map follow, also when the group is selected already.
void SetSelGroup(TGroup* group);
void SelectSingleUnit(TUnit& unit);
/// Adds a unit of the selected group to the selected ones, or takes it out; the last one stays.
void OnMultiSelect(int unitUID);
/// All between the unit that was selected first and this one, as they stand in their force.
void SelectUnitsUpTo(TUnit& last);
int IndexOfSelUnit(const TUnit& unit);
/// Whether the classic interface has its details open. Where they would lie on the map, the player has to click it.
bool AreUnitDetailsOpen();
/// Of a unit with so many elements the panel is as high as the map, or grows with each.
bool IsDetailLarge(const TFrontEndDef& panel, int elements);
/// Before the objects are freed that have left the game since the last frame.
void ForgetGoneForces();

/// Who owns the region, or the land beside that water; nobody when that is the player.
const TFaction* FindForeignOwner(int region);

/// The window or panel that takes all input, or NoUID. The one before is closed.
void SetActiveWindow(int uid);

/// Its neighbours in the player's log; nothing at the ends.
const TGameEvent* GetPrevMessage(const TGameEvent& message);
const TGameEvent* GetNextMessage(const TGameEvent& message);
