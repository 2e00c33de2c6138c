// A lesson, or the task that opens a campaign: a page that can be moved aside, with a pointer to what it speaks of.
#pragma once

#include "commands/states/UWindow.h"

class TGameEvent;

class TGUITutorWin final : public TGUIWindow {
public:
    TGUITutorWin();

    void OnFrame() override {
        MakeWayForWindow();
        ClearTheView();
        PlacePointer();
    }

protected:
    void Init() override;
    void Fill() override;

private:
    void MoveTo(int place);
    void MakeWayForWindow();
    void ClearTheView();
    void PlacePointer() const;
    void TurnPage(const TGameEvent* (*neighbour)(const TGameEvent&));

    std::vector<TPoint> WaysBefore; ///< of the player's forces, when the page opened
    bool IsBesideWindow = false;    ///< that the lesson has asked for
    int FramesToSettle = 0;         ///< in which it may still move out of the way
};
