// How many messages there are of each kind, while their list is closed.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMsgBar final : public TGUIWindow {
public:
    TGUIMsgBar() : TGUIWindow("GUIMsgBar") {}

protected:
    void Init() override;
    void Fill() override;
};
