// How the game ended: the prestige, rank and scores of the player's nation.
#pragma once

#include "commands/states/UWindow.h"

class TFaction;

class TGUIScoreWin final : public TGUIWindow {
public:
    TGUIScoreWin() : TGUIWindow("GUIScoreWin") {}

protected:
    void Fill() override;

private:
    using TNations = std::vector<const TFaction*>;
    /// The best first.
    static TNations RankNations();
    void ShowBestNations(const TNations& nations) const;
    void ShowCategories(const TNations& nations) const;
    void CompareWithBest(std::string_view name, int field, const TNations& nations) const;
    void ShowRuler() const;
};
