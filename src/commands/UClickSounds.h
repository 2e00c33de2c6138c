// What a click sounds like. A window that is filled anew by it binds it with TGUIWindow::OnChoice.
#pragma once

#include "foundation/display/UDisplay.h"

inline constexpr std::string_view TickSound = "$sndTick";

/// Something was chosen, ordered or taken back.
inline void PlayTick() {
    Display().PlaySound(TickSound);
}

/// The softer one of the bars and panels over the map, and of the menus.
inline void PlaySoftTick() {
    Display().PlaySound("$sndGUIObjSmallClick");
}
