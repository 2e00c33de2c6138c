// What becomes of a group for which the trains or the river boats no longer suffice:
// forces/groups/UGroup_SpecialOrders.cpp
#pragma once

#include "forces/UForceTypes.h"

class TGroup;

/// Takes the order to travel that way from it. While a turn is hosted, its player reads that it marches.
void LoseTransport(TGroup& group, int specialOrder, SideEffects effects = SideEffects::Yes);
