// Which forces the player sees on the map, and where they stand.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <string>
#include <vector>

class TFaction;
class TGroup;
class TRegionCmn;

/// The one test for all that shows, counts or names forces. A foreign group shows when the player's turn file holds it,
/// which in a world with all factions in it has to be asked again.
bool IsGroupShown(const TGroup& group);
/// The player has explored it, or everything is shown.
bool IsRegionExplored(int region);
/// The tour of the console shows all regions, and by turns in winter.
bool IsTouring();
/// Then no foreign group there shows.
bool IsRegionHidden(int regionUID);
/// The player has chosen to see fewer forces.
bool IsGroupHiddenByMapFilter(const TGroup& group);
/// It shelters in a town, or lies in a harbour, and is shown by these.
bool IsGroupInside(const TGroup& group);
/// From farther away towns are too small, and the forces inside have counters of their own: all can be taken hold of.
bool AreTownsShown();
inline constexpr int TownLooks = 4; ///< that inoStructureExportStyle chooses from
/// What the player knows of it: a StackVisibility.
int GetIntelLevel(const TGroup& group);
/// The name under which he knows it: that of any force of its nation, when he has seen no more than its counter.
std::string GetKnownName(const TGroup& group);

/// The player's force that the mouse carries; nothing while it carries anything else.
TGroup* GetCarriedGroup();

/// The player sees it, and is its enemy.
bool IsEnemyShown(const TGroup& group);

/// The corner of a counter that has its middle there.
TPoint CentredOn(TPoint point, int forceKind);

/// The corners of a group's counter: where it stands, and where its order leads. While a turn is hosted, Start moves.
struct TGroupPlaces {
    TPoint Start, End;
};
/// Works them out anew and changes nothing.
TGroupPlaces GetGroupPlaces(const TGroup& group);
/// On a day of the turn that is being hosted.
bool IsMarching(const TGroup& group);
/// Counters that are no farther apart either way.
bool IsOneSpot(TPoint a, TPoint b, int reach);

/// The others of its nation whose counter it shares, or seems to, or who are in the same town or harbour.
std::vector<TGroup*> ListNeighbours(const TGroup& group);
/// Of the player's forces in that town or harbour, whom he takes hold of by their number: the first that may leave it.
TGroup* FindFirstToLeave(TGroup& inside);
