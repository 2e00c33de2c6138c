// What the player drags and drops on the map.
#pragma once

class TGameElt;
class TThing;

/// Whether the mouse can take it up at all.
bool CanDragGameElt(const TGameElt& elt);
/// Makes an order of the drop. True when that is done, so that the drag ends.
bool DropGameObject(const TGameElt& dropped, const TThing& target);
