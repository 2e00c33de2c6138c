// What the windows of the nation share.
#pragma once

#include "gui/UZekButton.h"

/// One of several tabs of which one is shown; that one is of paper, and has dark letters.
inline void ShowTab(TZekGraphicButton& tab, bool isShown) {
    tab.Checked = isShown;
    tab.SetCaptionColor(isShown ? MakeRGBA(42, 33, 25, 255) : MakeRGBA(242, 234, 211, 255));
}
