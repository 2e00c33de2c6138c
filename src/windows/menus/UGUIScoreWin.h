// How the game ended: the prestige, rank and scores of the player's nation.
#pragma once

#include "commands/states/UWindow.h"

class TFaction;
class TGameEvent;

class TGUIScoreWin final : public TGUIWindow {
public:
    TGUIScoreWin() : TGUIWindow("GUIScoreWin") {}
    void OnOpen() override;
    void OnClose() override;

protected:
    void Init() override;
    void Fill() override;

private:
    using TNations = std::vector<const TFaction*>;
    void ShowVerdict(const TGameEvent& message) const;
    static void TellEnding(TZekLabel& text, const std::string& story, const std::string& holdings);
    void ShowGoals() const;
    void ShowGoal(int place, int region) const;
    void ShowMark(const std::string& image, bool isReached) const;
    void ShowStandings(const TNations& nations) const;
    void ShowBestNations(const TNations& nations, bool byGoals) const;
    void ShowCategories() const;
    void ArrangeLines(const TNations& nations) const;
    void CompareWithRival(std::string_view name, int field) const;
    void ShowRuler() const;
};
