// The date, and the buttons that end the turn, save it and lead to the main menu.
#pragma once

#include "commands/states/UWindow.h"

class TGUITopRight final : public TGUIWindow {
public:
    TGUITopRight() : TGUIWindow("GUITopRight") {}

protected:
    void Init() override;
    void Fill() override;
};
