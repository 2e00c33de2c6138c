// Posture, engagement and special orders of the selected group.
#pragma once

class TGroup;

/// The selected group, if it takes orders: that of an ally can only be looked at, and a hosted turn has begun already.
TGroup* GetCommandedGroup();

/// The four buttons, in their order.
enum class PostureButton { Assault, Offensive, Defensive, Passive };
void SetPostureButton(PostureButton button);
void SetROEButton(int roe);
/// Off when the group holds the order; otherwise on, if it may use it.
void ToggleSpecOrder(int order);

/// When a turn opens for the player: his groups give up what they cannot carry out any more.
void ReviewOrders();
