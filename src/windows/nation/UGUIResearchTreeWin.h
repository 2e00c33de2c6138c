// One research among its neighbours: what it needs, what it leads to, and what it rules out.
#pragma once

#include "commands/states/UWindow.h"

class TGUIResearchTreeWin final : public TGUIWindow {
public:
    TGUIResearchTreeWin() : TGUIWindow("GUIResearchTreeWin") {}

    /// Shows it at once if the window is open. Another UID than a research's changes nothing.
    void SetTech(int defUID);

protected:
    void Fill() override;

private:
    void FillNeighbours(std::string_view family, const TIntList& defUIDs);

    int Shown = 20;
};
