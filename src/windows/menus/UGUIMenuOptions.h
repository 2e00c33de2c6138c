// The options of the program, on five pages. A click counts at once and is written to the settings files.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMenuOptions final : public TGUIWindow {
public:
    TGUIMenuOptions() : TGUIWindow("GUIMenuOptions") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void SpaceRows(int count);
    void ShowRow(int row);
    void Choose(int row, int item);
    void RestoreDefaults();

    int Page = 0;
    std::optional<int> RowHeight; ///< of a full page
    int FirstShift = 0;           ///< of the first row, below where it stands on a full page
};
