// A message with a page of its own.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMsgDetail final : public TGUIWindow {
public:
    TGUIMsgDetail();

protected:
    void Init() override;
    void Fill() override;

private:
    void FitPaper() const;

    int RoomForText = 0;
};
