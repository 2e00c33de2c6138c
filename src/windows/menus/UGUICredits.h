// Who made the game.
#pragma once

#include "windows/UWindow.h"

class TGUICredits final : public TGUIWindow {
public:
    TGUICredits() : TGUIWindow("GUICredits") {}

protected:
    void Init() override;
};

/// What kind of game it is, and its version.
std::string DescribeGame();
