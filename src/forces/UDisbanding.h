// What it means to send a force home.
#pragma once

#include "forces/groups/UGroup.h"

/// Undisturbed, in a region that its nation holds.
bool IsOnHomeGround(const TGroup& group);

/// The victory points and the morale that its nation loses by it.
TCosts GetPriceOfDisbanding(const TGroup& group);

/// What goes back to the stocks, if the force shelters on home ground.
TCosts GetRefundOfDisbanding(const TGroup& group);
bool IsRefunded(const TGroup& group);
