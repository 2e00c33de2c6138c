// What the player drags and drops on the map.
#pragma once

#include "foundation/UTypes.h"

#include <string>

class TFaction;
class TGameElt;
class TGroup;
class TRgnDecisionDef;
class TStrucDef;
class TThing;
enum class DecisionCode;

/// Whether the mouse can take it up at all.
bool CanDragGameElt(const TGameElt& elt);
/// The kind of unit, building or decision on a card; NoUID when it is listed no more.
int GetDefOfCard(const TGameElt& card);
/// Makes an order of the drop. True when that is done, so that the drag ends.
bool DropGameObject(const TGameElt& dropped, const TThing& target);
/// For what was let go over a panel or a window. Its own panel is no mistake.
void ExplainWhereToDrop(const TGameElt& dropped, const TThing* target);

/// Raises the unit in that region; it may gather elsewhere afterwards. True when that is done, or too dear; the status
/// line tells.
bool OrderUnit(int unitDefUID, int region, int gathersIn = NoUID);

/// Whether the player has ordered just that there in this turn. What refuses a second one is no news for him then.
bool IsOrdered(const TStrucDef& def, int region);
bool IsOrdered(const TRgnDecisionDef& def, int region);
std::string GetOrderedText();
/// Whether the player may order the decision there now, if he has any left to order.
DecisionCode CheckDecision(const TRgnDecisionDef& decision, int region);
/// Why the player can't take the decision in that region, or that he can.
std::string DescribeDecisionCode(const TRgnDecisionDef& decision, int region, DecisionCode code);

// --- Forces: commands/forces/USendingForces.cpp. A refused order changes nothing, and the status line gives the
// reason.
/// A group, or the selected units of one.
void DropForce(const TGameElt& dropped, const TThing& target);
/// For a card that was pulled onto the map and cannot be dragged: the only unit of its force.
void ExplainWhyItStays(const TGameElt& held);
/// What it costs troops that their general has gone with the others, or that they belong to no army without them. Empty
/// when it costs nothing.
std::string GetLostGeneralText(const TGroup& troops, const TGroup& others);
/// Its guns, wagons or engineers have gone elsewhere, or it has itself: what it can't build, tear down or repair any
/// more where it was told to is taken back. Gives what the player reads of it.
std::string TakeBackLostWorks(TGroup& group, int givenIn);
/// The selected group goes where the mouse is.
void SendSelGroup();
/// The selected units form a group of their own beside the others.
void DetachSelected();
