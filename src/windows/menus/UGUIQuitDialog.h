// The question before the program ends.
#pragma once

#include "commands/states/UWindow.h"

class TGUIQuitDialog final : public TGUIWindow {
public:
    TGUIQuitDialog() : TGUIWindow("GUIQuitDialog") {}

protected:
    void Init() override;
    void Fill() override;
};
