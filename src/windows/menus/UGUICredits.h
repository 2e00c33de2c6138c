// Who made the game.
#pragma once

#include "commands/states/UWindow.h"

class TGUICredits final : public TGUIWindow {
public:
    TGUICredits() : TGUIWindow("GUICredits") {}

protected:
    void Init() override;
};
