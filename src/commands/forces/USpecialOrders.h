// Posture, engagement and special orders of the selected group.
#pragma once

#include <functional>
#include <string>

class TGroup;
class TUnit;

/// The selected group, if it takes orders: that of an ally can only be looked at, and a hosted turn has begun already.
TGroup* GetCommandedGroup();

/// The four buttons, in their order.
enum class PostureButton { Assault, Offensive, Defensive, Passive };
PostureButton GetPostureButton(const TGroup& group);
void SetPostureButton(PostureButton button);
/// Its general hesitates, or it has units in training.
bool IsKeptFromAttack(const TGroup& group);
/// It gives up the posture that it can't take.
void ReviewPosture(TGroup& group);
/// Why the group can be told neither to attack nor to storm; empty when it can.
std::string GetAttackRefusal(const TGroup& group);
void SetROEButton(int roe);
/// Why it will have to attack there against its orders; empty when it need not. `from` may be NoUID.
std::string GetForcedAttackText(const TGroup& group, int from, int region);
/// The same where it stands: in enemy land it has to fight every month.
std::string GetForcedAttackText(const TGroup& group);

/// Why it will attack nobody in the region, though the player sees an enemy there: its own scouts do not find him.
/// Empty when they do.
std::string GetHiddenEnemyText(const TGroup& group, int region);

/// Which ports of an enemy its boats will pass, with no ship to guard them; empty when there are none.
std::string GetBoatsWarning(const TGroup& group);

/// Gives the order, if it can be given, or takes it back. Some are carried out at once. True when the player reads what
/// comes of it.
bool SetSpecOrder(int order, bool on);
bool ToggleSpecOrder(int order);
/// Asks for the promotion of this unit's leader, who need not be selected, or takes that back.
void TogglePromotion(TUnit& unit);
/// The map tells the days of each march, which depend on who commands whom.
void ForecastMarches();
/// Does what closes canals to our fleets, or opens them again: a declaration of war, or its recall. They find new ways.
void FindWaysAfter(const std::function<void()>& change);
/// It is to disband or surrender, and does nothing else in this turn.
bool IsGivingUp(const TGroup& group);
/// Takes that back, if it was ordered.
void LetServeOn(TGroup& group);

/// When a turn opens for the player: his groups give up what they cannot carry out any more.
void ReviewOrders();
