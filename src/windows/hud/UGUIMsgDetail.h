// A message with a page of its own.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMsgDetail final : public TGUIWindow {
public:
    TGUIMsgDetail() : TGUIWindow("GUIMsgDetail") {}

protected:
    void Fill() override;
};
