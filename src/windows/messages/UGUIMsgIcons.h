// A button for each message that is to be read, and then for the forces that still wait for orders.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMsgIcons final : public TGUIWindow {
public:
    TGUIMsgIcons() : TGUIWindow("GUIMsgIcons") {}

protected:
    void Fill() override;

private:
    void FillMessage(TZekGraphicButton& icon, int index);
    void FillIdleForces(TZekGraphicButton& icon);
    void OpenFromIcon(int index);
};
