// Shall the computer play for those who have handed in no orders?
#pragma once

#include "commands/states/UWindow.h"

class TGUIAITakeOver final : public TGUIWindow {
public:
    TGUIAITakeOver() : TGUIWindow("GUIAITakeOver") {}

protected:
    void Init() override;
};
