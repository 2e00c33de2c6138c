// The classic interface: the same game, played on panels.
#include "commands/UDialogs.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "factions/messages/UGameEvent.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

namespace {

TGameEvent* FindBattle() {
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (message->SubType >= MessageType::BattleWon && message->SubType <= MessageType::BattleDraw) return message;
    return nullptr;
}

TEST(ClassicPanels, TheTutorialIsWonOnThem) {
    Commander p({1024, 768}, "", "Tutorial", ClassicPanels);
    p.Start();
    const auto closeLesson = [&] {
        if (p.IsDrawn("TUTORWIN.CancelAction")) p.Click("TUTORWIN.CancelAction");
    };
    for (int turn = 0; turn < 6 && !FindBattle(); ++turn) {
        p.Wait(5);
        p.Screenshot(Concat("classic-turn", turn));
        closeLesson();
        p.Send("Army of the River", turn == 0 ? "Lockspan" : "Redferry");
        p.Press("A");
        p.EndTurn();
    }
    TGameEvent& message = Need(FindBattle(), "a battle");
    p.Wait(5);
    p.Screenshot("classic-score");
    closeLesson();
    GameStates.Show(stScoreWin, false);
    OpenMessage(message);
    p.WaitFor("BATTLEREPORT.CancelAction");
    p.Wait(3);
    p.Screenshot("classic-battle");
    p.Click("BATTLEREPORT.CancelAction");
    EXPECT_FALSE(GameStates.IsInState(stBattleReport));
}

} // namespace
