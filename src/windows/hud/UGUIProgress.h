// How far a hosted turn has come: a ring that moves along a track.
#pragma once

#include "commands/states/UWindow.h"

class TGUIProgress final : public TGUIWindow {
public:
    TGUIProgress() : TGUIWindow("GUIProgress") {}

    void OnOpen() override;
    void OnFrame() override { Update(); }

protected:
    void Fill() override;
};
