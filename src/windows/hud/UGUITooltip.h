// The hint beside the mouse.
#pragma once

#include "commands/states/UWindow.h"

class TGUITooltip final : public TGUIWindow {
public:
    TGUITooltip();

protected:
    void Fill() override;
};
