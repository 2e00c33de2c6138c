// Forces without a general that are sent all at once: by the counter that stands for them, or by the number beside the
// town or harbour in which they are.
#pragma once

#include <vector>

class TGroup;

/// Of the player's forces in that town or harbour, whom he takes hold of by their number: the first one that is free to
/// leave.
TGroup* FindFirstToLeave(TGroup& inside);
/// Those on the same spot that go where the force is sent. None when it has a general, or they have other orders.
std::vector<TGroup*> ListCompanions(const TGroup& group);
/// Those that the mouse carries with the force.
std::vector<TGroup*> ListCarriedWith(const TGroup& group);
