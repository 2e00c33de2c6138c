// What the player does with structures: he looks at those of a region, switches, raises and tears them down, and
// chooses what to build.
#pragma once

#include "commands/UPanelSlots.h"

#include <string>

class TRegion;
class TStrucDef;
class TStructure;
enum class BuildCode;

/// The panel shows its region, and of that the town or the countryside, as where it stands.
void SelectStructure(TStructure& structure);
void UnSelectStructure();
/// Selects the first one that stands there; none when there is none, or the land is unknown.
void LookAtStructuresOf(int region);
/// Whether it belongs to the part of its region, town or countryside, that the panel shows.
bool IsInShownPart(const TStructure& structure);

/// For the player (factions/UOrderChecks.h).
bool MayTearDown(const TStructure& structure);
/// It shall be torn down, or no more; one that is not begun yet goes at once.
void ToggleDestroyOrder(TStructure& structure);
/// The last one that the player has ordered there, and that is not begun yet.
TStructure* FindOrderedStructure(int region);
/// Gives that one up; false when there is none.
bool TakeBackStructure(int region);
/// Rebuilds it along an UpgradePath, or takes that order back. What can't be paid for is refused.
void OrderUpgrade(TStructure& structure, int path);

// --- Places of the panels below the map (PanelSlot), by their index
/// A plate in one of the lists: what it stands for is selected.
After ClickListRow(int row);
/// Production starts or stops; what is not yet built, or shall be torn down, is given up or kept.
After SwitchStructure(int row);
After UpgradeStructure(int row);
After UpgradeStructureOtherwise(int row);
/// In the panel of a region's structures it chooses the part that shows.
After FilterBuildings(int filter);
