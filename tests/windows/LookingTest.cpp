// Every window of the map is opened once, as if by mistake: nothing may break, and nothing may change in the game.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "windows/Windows.h"

namespace {

/// They lead away from the map.
constexpr int OfTheMenu[] = {stMainMenu,      stGUINewScen, stGUILoadGame,      stGUIMenuOptions,
                             stGUILoadReplay, stGUICredits, stGUIQuitDialog,    stGUINameNewGame,
                             stGUIRenameGame, stScoreWin,   stGUIChangeUserPath};

void ReadHints(const TZekMainForm& form) {
    const std::vector<TZekDxComponent*> widgets = form.GetWidgets();
    for (TZekDxComponent* widget : widgets)
        if (widget->OnEnter) widget->OnEnter(*widget);
}

/// Gives how many could be opened.
int OpenAll(Player& p) {
    std::string before = SavedGameText();
    int opened = 0;
    for (const TWindowRow& row : GetWindowRows()) {
        const TGUIWindow* window = Windows.Find(row.State);
        if (!window || Contains(OfTheMenu, row.State)) continue;
        GameStates.Show(row.State, true);
        p.Wait(2);
        if (window->GetRoot() && OpenStates.IsInState(row.State)) {
            ReadHints(*window->GetRoot());
            ++opened;
        }
        p.Wait(1);
        GameStates.Show(row.State, false);
        const std::string now = SavedGameText();
        EXPECT_TRUE(now == before) << window->GetRoot()->Name;
        before = now;
    }
    return opened;
}

TEST(Looking, ChangesNothing) {
    const auto playTurns = [](bool looks) {
        Commander p({1366, 768});
        p.Start();
        p.EndTurn();
        Screen.Selection.Message = nullptr; // the letter that has opened is no crisis
        if (looks) EXPECT_GT(OpenAll(p), 30);
        p.EndTurn();
        return SavedGameText();
    };
    const std::string after = playTurns(true);
    EXPECT_TRUE(playTurns(false) == after) << "the turn comes out as without";
}

} // namespace
