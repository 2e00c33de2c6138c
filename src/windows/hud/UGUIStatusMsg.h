// The line of news that commands, panels and the host tell the player.
#pragma once

#include "commands/states/UWindow.h"

class TGUIStatusMsg final : public TGUIWindow {
public:
    TGUIStatusMsg() : TGUIWindow("GUIStatusMsg"), TopOnMap(Root->Top) {}
    void OnFrame() override;

protected:
    void Fill() override;

private:
    int GetTopOnMap() const;

    const int TopOnMap;
};
