// The date, and the buttons that end the turn, save it and lead to the main menu.
#pragma once

#include "commands/states/UWindow.h"

class TGUITopRight final : public TGUIWindow {
public:
    TGUITopRight() : TGUIWindow("GUITopRight") {}
    /// Unlit, its button can be clicked as before.
    void LightTurnEnd(bool isLit) const;

protected:
    void Init() override;
    void Fill() override;
};
