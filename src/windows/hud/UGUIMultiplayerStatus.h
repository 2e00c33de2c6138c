// The box of a multiplayer game that tells the host whose orders are in.
#pragma once

#include "commands/program/UThreadTimer.h"
#include "commands/states/UWindow.h"

class TGUIMultiplayerStatus final : public TGUIWindow {
public:
    TGUIMultiplayerStatus();

    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void OnMove();
    void OnTimer();
    void Place();
    void ShowPlayers(bool shown);

    TThreadTimer Timer;
    bool Moving = false, Collapsed = false;
    int Offset = 0; ///< 0 when it is fully shown
    int Step = 0;
    int RowCount = 1;
};
