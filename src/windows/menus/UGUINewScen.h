// Choosing a scenario and a side for a new game.
#pragma once

#include "windows/menus/UGameChooser.h"

class TGUINewScen final : public TGameChooser {
public:
    TGUINewScen() : TGameChooser("GUINewScen") {}
    /// Of the game that is chosen when the window opens after the end of another; empty before that.
    std::string NameNextGame();

protected:
    Lines FindGames() const override;
    /// The simplest first.
    void SortGames(std::vector<TChoice>& games) const override;
    bool IsSuggested(const TChoice& choice) const override { return &choice == FindNextGame(); }
    bool IsListed(const std::string& path, LineSpan lines) const override;
    std::string GetCardTitle(const TChoice& choice) const override;
    std::string GetCardHint(const TChoice& choice, int number) const override;
    std::string GetDuration(const TChoice& choice) const override;
    /// Where a newcomer begins.
    std::string GetAdvice() const override;
    void Start() override;

private:
    const TChoice* FindNextGame() const;
};
