// Choosing a scenario and a side for a new game.
#pragma once

#include "windows/menus/UGameChooser.h"

class TGUINewScen final : public TGameChooser {
public:
    TGUINewScen() : TGameChooser("GUINewScen") {}

protected:
    Lines FindGames() const override;
    /// The simplest first.
    void SortGames(std::vector<TChoice>& games) const override;
    bool IsListed(const std::string& path, LineSpan lines) const override;
    std::string GetCardTitle(const TChoice& choice) const override;
    std::string GetCardHint(const TChoice& choice, int number) const override;
    std::string GetDuration(const TChoice& choice) const override;
    /// Where a newcomer begins.
    std::string GetAdvice() const override;
    void Start() override;
};
