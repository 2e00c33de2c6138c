// Forces, or some of their units, that the player sends somewhere by a drop, a click or a button. A refused order
// changes nothing, and the status line gives the reason. What such an order means is decided in UGroupDrop.h.
#pragma once

#include <string>

class TGameElt;
class TGroup;
class TThing;

/// A group, or the selected units of one.
void DropForce(const TGameElt& dropped, const TThing& target);
/// For a card that was pulled onto the map and cannot be dragged: the only unit of its force.
void ExplainWhyItStays(const TGameElt& held);
/// The selected group goes where the mouse is.
void SendSelGroup();
/// The selected units form a group of their own beside the others.
void DetachSelected();

// --- What the others lose by it
/// What it costs troops that their general has gone with the others, or that they belong to no army without them. Empty
/// when it costs nothing.
std::string GetLostGeneralText(const TGroup& troops, const TGroup& others);
/// Its guns, wagons or engineers have gone elsewhere, or it has itself: what it can't build, tear down or repair any
/// more where it was told to is taken back. Gives what the player reads of it.
std::string TakeBackLostWorks(TGroup& group, int givenIn);
