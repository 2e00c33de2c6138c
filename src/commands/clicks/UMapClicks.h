// Clicks on what lies on the map, beside the forces.
#pragma once

#include <string_view>

/// What becomes of a click when somebody has made something of it.
enum class After {
    Commands, ///< the thing may still be a button
    Stop
};

/// Of the mouse button whose click is being answered.
bool IsLeftClick();

/// The click is no longer of use once one of these has taken it.
After ClickMap(int uid);

// --- Places of the map (PanelSlot), by their index
After EndMarchAt(int leg);
After TakeBackDecision(int mark);

/// One of the tabs of the panel of forces.
bool IsGroupTab(std::string_view picture);
