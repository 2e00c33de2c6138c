// What the player drags, and where he drops it.
#pragma once

class TGameElt;
class TThing;

/// Whether the mouse can take it up at all.
bool CanDragGameElt(const TGameElt& elt);
/// The kind of unit, building or decision on a card; NoUID when it is listed no more.
int GetDefOfCard(const TGameElt& card);
/// Makes an order of the drop. True when that is done, so that the drag ends.
bool DropGameObject(const TGameElt& dropped, const TThing& target);
/// For what was let go over a panel or a window. Its own panel is no mistake.
void ExplainWhereToDrop(const TGameElt& dropped, const TThing* target);
