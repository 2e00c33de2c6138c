// A lesson, or the task that opens a campaign: a page that can be moved aside, with a pointer to what it speaks of.
#pragma once

#include "commands/states/UWindow.h"
#include "presentation/parts/ULessonPointer.h"

class TGameEvent;
class TGroup;

class TGUITutorWin final : public TGUIWindow {
public:
    TGUITutorWin();

    void OnOpen() override;
    void OnFrame() override {
        MakeWayForWindow();
        WatchSurroundings();
        PlacePointer();
    }

protected:
    void Init() override;
    void Fill() override;

private:
    TPoint GetHome() const;
    void FoldEmptyPaper(const TGameEvent& lesson) const;
    void MakeWayForWindow();
    void WatchSurroundings();
    void StepAside();
    void PutAt(TPoint place) const;
    std::optional<TLessonPointer> FindPointer() const;
    void PlacePointer() const;
    void RevealGoal();
    void TurnPage(const TGameEvent* (*neighbour)(const TGameEvent&));

    std::vector<TPoint> WaysBefore; ///< of the player's forces, when the page opened
    bool IsBesideWindow = false;    ///< that the lesson has asked for
    int Place = 0;                  ///< that the lesson or the player has chosen
    struct TSurroundings {
        std::vector<TRect> Panels;
        const TGroup* Selected = nullptr; ///< only compared
        bool operator==(const TSurroundings&) const = default;
    };
    TSurroundings Around;
    int FramesToSettle = 0;   ///< until it steps aside
    bool HasRevealed = false; ///< what it points at, since something around it changed
};
