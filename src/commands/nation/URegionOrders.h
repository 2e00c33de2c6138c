// The nation's orders for a region: to raise a unit there, to build, and to take a decision. Each is decided, done and
// told in one function.
#pragma once

#include "foundation/UTypes.h"

#include <string>

class TGroup;
class TRgnDecisionDef;
class TStrucDef;
enum class DecisionCode;

// --- True when it is done, or too dear; the status line tells

/// The unit may gather elsewhere afterwards.
bool OrderUnit(int unitDefUID, int region, int gathersIn = NoUID);
bool OrderStructure(int strucDefUID, int region);
bool OrderDecision(int decisionUID, int region);

/// Disbands a group whose units have all been recruited in this turn. False when nothing was done.
bool CancelRecruit(TGroup* group);

/// Whether the player has ordered just that there in this turn. What refuses a second one is no news for him then.
bool IsOrdered(const TStrucDef& def, int region);
bool IsOrdered(const TRgnDecisionDef& def, int region);
std::string GetOrderedText();
/// Whether the player may order the decision there now, if he has any left to order.
DecisionCode CheckDecision(const TRgnDecisionDef& decision, int region);
/// Why the player can't take the decision in that region, or that he can.
std::string DescribeDecisionCode(const TRgnDecisionDef& decision, int region, DecisionCode code);
