// Clicks on what lies on the map, beside the forces.
#pragma once

#include "commands/UPanelSlots.h"

/// The click is no longer of use once one of these has taken it.
After ClickMap(int uid);

// --- Places of the map (PanelSlot), by their index
After EndMarchAt(int leg);
After TakeBackDecision(int mark);
