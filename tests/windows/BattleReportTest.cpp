// A battle is fought in the hosted turn, and its message opens the reports.
#include "combat/records/UBattleSummary.h"
#include "commands/UDialogs.h"
#include "commands/UScreen.h"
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

TEST(BattleReport, ABattlesMessageOpensItsReport) {
    Commander p({1024, 768}, "", "Tutorial");
    p.Start();
    const auto closeLesson = [&] {
        if (p.IsDrawn("GUITutorWin.btnClose")) p.Click("GUITutorWin.btnClose");
    };
    for (int turn = 0; turn < 6 && !FindBattle(); ++turn) {
        p.Wait(5);
        closeLesson();
        p.Send("Army of the River", turn == 0 ? "Lockspan" : "Redferry");
        p.Press("A");
        p.EndTurn();
    }
    TGameEvent& message = Need(FindBattle(), "a battle");
    p.Wait(5);
    closeLesson();
    GameStates.Show(stScoreWin, false); // the battle has won the game
    OpenMessage(message);
    p.WaitFor("GUIAdvBattleReport.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-outcome");
    p.Click("GUIAdvBattleReport.btn_State2");
    p.Wait(3);
    p.Screenshot("battle-round");
    p.Click("GUIAdvBattleReport.btnLog");
    p.WaitFor("GUIBattleLog.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-log");
    p.Click("GUIBattleLog.btnClose");
    p.Click("GUIAdvBattleReport.btnSwitch");
    p.WaitFor("GUIBattleSummary.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-summary");

    // What one side inflicted is what the other's record holds as suffered.
    TBattleSummary battle;
    ASSERT_TRUE(battle.UnSerialize(message.Detail));
    const Lines texts = p.Texts("GUIBattleSummary");
    EXPECT_THAT(texts, testing::Contains("Marshal Edric"));
    EXPECT_THAT(texts, testing::Contains("Brigadier Yevik"));
    EXPECT_THAT(texts, testing::Contains(std::to_string(battle.Enemy.HitsTaken())));
    EXPECT_THAT(texts, testing::Contains(std::to_string(battle.Own.HitsTaken())));
    p.Click("GUIBattleSummary.btnClose");
    EXPECT_FALSE(GameStates.IsBattleReportWindowOpen());

    // A damaged report shows nothing, and harms nobody.
    AllowLog("TBattleSummary.UnSerialize");
    message.Detail = "1|2|3";
    OpenMessage(message);
    p.Wait(3);
}

TEST(BattleReport, TheGaugeFollowsTheFight) {
    Commander p({1024, 768}, "", "Tutorial");
    p.Start();
    p.WaitFor("GUITutorWin.btnClose");
    p.Click("GUITutorWin.btnClose");
    p.Send("Army of the River", "Redferry");
    p.Press("Ctrl+F9");
    p.WaitFor("GUICombatGauge.imgGauge", 8000);
    p.Screenshot("battle-gauge");
}

} // namespace
