// How the game ended: the prestige, rank and scores of the player's nation.
#pragma once

#include "commands/states/UWindow.h"

class TGUIScoreWin final : public TGUIWindow {
public:
    TGUIScoreWin() : TGUIWindow("GUIScoreWin") {}

protected:
    void Fill() override;

private:
    void ShowBestNations() const;
    void ShowCategories() const;
    void ShowRuler() const;
};
